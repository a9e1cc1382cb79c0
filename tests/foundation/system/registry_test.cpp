/*
 * Checks the typed registry functions, the TNqInstRegistry object with its open key, and the
 * personal folder kept in the registry. The typed functions differ in how they treat a missing
 * value, one of the wrong kind and a failed write. The folder test changes HOME between recording
 * and reading, to see which part of a path follows the user.
 */
#include "foundation/system/registry.h"

#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

#include <QScopeGuard>

class TRegistryTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsOnlyTheRightKind();
    void TellsWhenItCannotWrite();
    void OpensKeysFromTheRootOrTheOpenKey();
    void KnowsThePersonalFolder();
};

static constexpr TRegistryRoot user = TRegistryRoot::CurrentUser;

void TRegistryTest::ReadsOnlyTheRightKind()
{
    WriteRegistryWideString(user, "Werte", "Text", "abc");
    WriteRegistryDword(user, "Werte", "Zahl", 7);
    QCOMPARE(ReadRegistryWideString(user, "Werte", "Text"), "abc");
    QCOMPARE(ReadRegistryWideString(user, "Werte", "fehlt"), "");
    QCOMPARE(ReadRegistryDword(user, "Werte", "Zahl"), 7u);
    // A value of the wrong kind counts as missing for numbers and for reads with a default,
    // whereas the plain text read below throws.
    QVERIFY(!ReadRegistryDword(user, "Werte", "Text"));
    QCOMPARE(ReadRegistryStringDefault(user, "Werte", "Text", "x"), "abc");
    QCOMPARE(ReadRegistryStringDefault(user, "Werte", "Zahl", "x"), "x");
    QCOMPARE(ReadRegistryStringDefault(user, "fehlt", "Zahl", "x"), "x");
    try {
        ReadRegistryWideString(user, "Werte", "Zahl");
        QFAIL("a number was read as a text");
    } catch (const NqException& error) {
        QCOMPARE(error.Text(), "Unable to open key \"Werte\" and access value \"Zahl\"");
    }
}

void TRegistryTest::TellsWhenItCannotWrite()
{
    // A folder in place of the root's file makes the write fail.
    QVERIFY(QDir().mkpath(qEnvironmentVariable("XDG_CONFIG_HOME") + "/orvane/registry/users.ini"));
    try {
        WriteRegistryWideString(TRegistryRoot::Users, "Werte", "Text", "abc");
        QFAIL("a write went nowhere");
    } catch (const NqException& error) {
        QCOMPARE(error.Text(), "Unable to open key \"Werte\" for write");
    }
}

void TRegistryTest::OpensKeysFromTheRootOrTheOpenKey()
{
    TNqInstRegistry registry;
    QVERIFY(!registry.OpenKey("Oben", false));
    QVERIFY(registry.OpenKey("Oben", true));
    // Without a leading backslash the key is opened below the current one, so this makes
    // Oben\Unten. With one, as further down, the path starts at the root.
    QVERIFY(registry.OpenKey("Unten", true));
    QCOMPARE(registry.CurrentPath(), "Oben\\Unten");
    QVERIFY(registry.KeyExists("\\Oben\\Unten"));
    // Looks for Oben\Unten\Oben, as the path is relative to the open key.
    QVERIFY(!registry.KeyExists("Oben"));
    QVERIFY(registry.OpenKey("\\Oben", false));
    QCOMPARE(registry.CurrentPath(), "Oben");

    SetRegistryRootByNumber(registry, 6);
    QCOMPARE(registry.RootKey(), TRegistryRoot::CurrentUser);
    SetRegistryRootByNumber(registry, 4);
    QCOMPARE(registry.RootKey(), TRegistryRoot::LocalMachine);
    // Oben was created before the root changed, so it isn't found here.
    QVERIFY(!registry.KeyExists("Oben"));
}

void TRegistryTest::KnowsThePersonalFolder()
{
    QCOMPARE(GetPersonalFolder(), QDir::homePath() + "/Documents");
    QCOMPARE(GetSpecialFolderPath(TSpecialFolder::CommonPrograms), "/usr/share/applications");
    QCOMPARE(GetSpecialFolderPath(TSpecialFolder::Printers), "");

    const QString key = "SOFTWARE\\Tellmar\\Viewer\\NqPersonalDir";
    WriteRegistryWideString(user, key, "PersonalDir", "");
    // An empty entry counts as none, so the default is returned.
    QCOMPARE(ReadPersonalDir("/daten", true), "/daten");
    WriteRegistryWideString(user, key, "PersonalDir", "\\\\srv\\Katalog");
    // Each run of backslashes, double at the start and single after srv, comes out as one slash.
    QCOMPARE(ReadPersonalDir("/daten", true), "/srv/Katalog");
    // With false the default is returned although an entry exists.
    QCOMPARE(ReadPersonalDir("/daten", false), "/daten");

    const auto restore = qScopeGuard([home = qgetenv("HOME")] { qputenv("HOME", home); });
    for (const QString& folder : QStringList{"", "/Company"}) {
        qputenv("HOME", "/home/b");
        QVERIFY(RecordPersonalDir("/home/b" + folder));
        // A folder in the home is kept relative to it: /home/b/Company, recorded as b, reads as
        // /home/y/Company once HOME is /home/y.
        QCOMPARE(ReadPersonalDir("/daten", true), "/home/b" + folder);
        qputenv("HOME", "/home/y");
        QCOMPARE(ReadPersonalDir("/daten", true), "/home/y" + folder);
    }
    // HOME is still /home/y here, which /home/yard begins with as mere text. If that counted as
    // being inside, the path would read as /home/zard below.
    QVERIFY(RecordPersonalDir("/home/yard"));  // beside it
    qputenv("HOME", "/home/z");
    QCOMPARE(ReadPersonalDir("/daten", true), "/home/yard");
    // Recording an empty path brings the default back.
    QVERIFY(RecordPersonalDir({}));
    QCOMPARE(ReadPersonalDir("/daten", true), "/daten");
}

ORVANE_TEST(TRegistryTest)
#include "registry_test.moc"
