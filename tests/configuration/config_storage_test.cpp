/*
 * Tests the storage that spreads keys over a project file and a mounted user file. The tests cover
 * which file gets a key, where the user's folder lies, what happens when it is moved or out of
 * reach, how the user file is completed from the project, what a checksum notices, and what still
 * works with files that are read-only or damaged. init() gives each test a new user and a project
 * with one user key. MountUserFile() then opens the project, creates or finds the user file and
 * mounts it; calling it again stands for another start of the program.
 */
#include "configuration/config_storage.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "foundation/system/registry.h"
#include "support/child_process.h"
#include "support/new_user.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QScopeGuard>
#include <unistd.h>

class TConfigStorageTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void KeepsUserKeysInTheUserFile();
    void NeedsFile();
    void FindsTheUserFolder_data();
    void FindsTheUserFolder();
    void StaysWithTheSettingsWhenTheDocumentsFolderIsRenamed();
    void StaysWithTheSettingsWhenAnotherCatalogueGetsAFolder();
    void SettingsOnAShareThatIsAwayAreNotReplaced();
    void SettingsThatSomebodyHasMovedAreAwaited();
    void CompletesTheUserFile();
    void FirstStartsAtOnceLoseNothing();
    void SealShowsEveryChange_data();
    void SealShowsEveryChange();
    void SealOverlooksTheOrder();
    void SealHoldsAtTheNextStart();
    void ChangesNothingOnReadOnlyMedium();
    void KeepsSettingsWithoutPlaceForTheirFile();
    void ReplacesAUserFileOfAnotherOwner();
    void DamagedFileHoldsUpNoOther();
    void StoresPathsBelowTheBaseFolder();
    void NamesPlugins();

private:
    // A failing QVERIFY leaves only this helper, not the calling test, which goes on although it
    // already counts as failed.
    void MountUserFile(TArvConfigNat& storage);

    std::unique_ptr<QTemporaryDir> m_folder;
    QString m_project;
};

void TConfigStorageTest::init()
{
    // Has to come first, so that the personal folder asked for in the next step is that of the new
    // user.
    BeginAsNewUser();
    WriteTextToFile(GetPersonalFolder() + "/letter.txt",
                    {});  // an empty folder may be that of a missing disk
    m_folder = std::make_unique<QTemporaryDir>();
    m_project = m_folder->filePath("Arv.nqk");
    // Written straight to the project file, so that no user file exists yet. Several tests count
    // on this being the only key below USER.
    TArvConfigXMLFast(m_project).WriteString("USER\\Preis\\aktwkz", "EUR");
}

void TConfigStorageTest::MountUserFile(TArvConfigNat& storage)
{
    QVERIFY(storage.OpenProjectFile(m_project));
    // The project has to be open before this, since it has a say in where the user's folder lies.
    // Keys whose first part is USER go to the mounted file from here on.
    QVERIFY(storage.MountFile({"USER"}, storage.CreateUserFile()));
}

void TConfigStorageTest::KeepsUserKeysInTheUserFile()
{
    TArvConfigNat storage;
    MountUserFile(storage);
    // Only the first key belongs to the user file. USERX merely begins with the same letters, and
    // in VIEWER\USER the name stands in second place, so the whole first part has to match.
    for (const QString& key : QStringList{"USER\\Preis\\aktwkz", "USERX\\A", "VIEWER\\USER"})
        storage.WriteString(key, "new");
    // Reads the project file by itself, since the storage would show the user's value in place of
    // the project's.
    const TArvConfigXMLFast project(m_project);
    QCOMPARE(project.ReadString("USER\\Preis\\aktwkz"), "EUR");
    QCOMPARE(project.ReadString("USERX\\A"), "new");
    QCOMPARE(project.ReadString("VIEWER\\USER"), "new");
    QCOMPARE(storage.ReadString("USER\\Preis\\aktwkz"), "new");
}

void TConfigStorageTest::NeedsFile()
{
    TArvConfigNat storage;
    // Reading without a file is an error of the caller, hence std::logic_error and not the
    // NqException for a bad file name.
    QVERIFY_EXCEPTION_THROWN(storage.ReadString("A"), std::logic_error);
    // The file on disk is Arv.nqk. A name in other case has to find it, and the storage then
    // reports the name as it is on disk.
    QVERIFY(storage.OpenProjectFile(m_folder->filePath("ARV.NQK")));
    QCOMPARE(storage.GetProjectFileName(), m_project);
    QVERIFY_EXCEPTION_THROWN(storage.OpenProjectFile("Arv?.nqk"), NqException);
    // The refused name has left the project opened before in place.
    QVERIFY(storage.HasFiles());
    // An empty name closes the project and returns false, without an exception.
    QVERIFY(!storage.OpenProjectFile(""));
    QCOMPARE(storage.GetProjectFileName(), "");
    QVERIFY(!storage.HasFiles());
}

void TConfigStorageTest::FindsTheUserFolder_data()
{
    QTest::addColumn<QString>("installFolder");
    QTest::addColumn<QString>("below");

    // The drive letter is dropped and the folders behind it are kept.
    QTest::newRow("with drive") << "C:\\Tellmar\\Catalog\\"
                                << "/Tellmar/Catalog";
    QTest::newRow("of this machine") << "\\\\opt\\catalog"
                                     << "/opt/catalog";
    QTest::newRow("relative") << "Catalog"
                              << "/Catalog";
    // Each ".." is dropped, not resolved: of "..", "..", "Catalog", "..", ".." and "x" there
    // remain Catalog and x. Resolving them would lead out of the personal folder.
    QTest::newRow("leads out") << "..\\..\\Catalog\\..\\..\\x"
                               << "/Catalog/x";
    QTest::newRow("empty") << ""
                           << "";
}

void TConfigStorageTest::FindsTheUserFolder()
{
    QFETCH(const QString, installFolder);
    QFETCH(const QString, below);
    TArvConfigNat storage;
    QVERIFY(storage.OpenProjectFile(m_project));
    // The project does not have INSTALL\INSTDIR yet, so a fixed folder name is used.
    QCOMPARE(storage.GetUserConfigDir(), GetPersonalFolder() + "/Tellmar");
    storage.WriteString("INSTALL\\INSTDIR", installFolder);
    QCOMPARE(storage.GetUserConfigDir(), GetPersonalFolder() + below);

    // Once INSTALL\USELOCALPATH is set, this registry value takes the place of the personal
    // folder. The part below it stays the same.
    WriteRegistryWideString(TRegistryRoot::CurrentUser, "SOFTWARE\\Tellmar\\Viewer\\NqPersonalDir",
                            "PersonalDir", m_folder->path());
    storage.WriteBool("INSTALL\\USELOCALPATH", true);
    QCOMPARE(storage.GetUserConfigDir(), m_folder->path() + below);
}

void TConfigStorageTest::StaysWithTheSettingsWhenTheDocumentsFolderIsRenamed()
{
    // Taken before the documents folder changes, as GetPersonalFolder() gives another answer
    // afterwards.
    const QString first = GetPersonalFolder();
    TArvConfigNat storage;
    MountUserFile(storage);
    const QString userDirs = qEnvironmentVariable("XDG_CONFIG_HOME") + "/user-dirs.dirs";
    // A failing check leaves the function at once, so only a guard makes sure that the file goes
    // away again.
    const auto restore = qScopeGuard([&] { QFile::remove(userDirs); });
    WriteTextToFile(userDirs, "XDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\n");
    QVERIFY(GetPersonalFolder() != first);
    // The settings created by the mount still lie in the old folder, and that decides, not the
    // present name of the documents folder.
    QCOMPARE(storage.GetUserConfigDir(), first + "/Tellmar");

    TArvConfigNat other;  // without settings yet
    QVERIFY(other.OpenProjectFile(m_folder->filePath("Other.nqk")));
    other.WriteString("INSTALL\\INSTDIR", "Other");
    // A catalogue without settings gets them in the new documents folder, while the first one
    // stays where it is. The place is thus remembered for each catalogue.
    other.CreateUserFile();
    QCOMPARE(other.GetUserConfigDir(), GetPersonalFolder() + "/Other");
    QCOMPARE(storage.GetUserConfigDir(), first + "/Tellmar");

    // The user moves them by hand.
    QVERIFY(QDir().rename(first + "/Tellmar", GetPersonalFolder() + "/Tellmar"));
    QCOMPARE(storage.GetUserConfigDir(), GetPersonalFolder() + "/Tellmar");
    // Has to happen before the guard removes user-dirs.dirs, since GetPersonalFolder() names the
    // new folder only as long as that file exists.
    QDir(GetPersonalFolder()).removeRecursively();
}

void TConfigStorageTest::StaysWithTheSettingsWhenAnotherCatalogueGetsAFolder()
{
    const auto choose = [](const QString& folder) {
        WriteRegistryWideString(TRegistryRoot::CurrentUser, "SOFTWARE\\Tellmar\\Viewer\\NqPersonalDir",
                                "PersonalDir", folder);
    };
    choose({});
    // Stands for one start with the given catalogue. The storage is new each time, so where the
    // settings lie has to be known from outside it.
    const auto settingsFolder = [this](const QString& catalogue) {
        TArvConfigNat storage;
        storage.OpenProjectFile(m_project);
        storage.WriteString("INSTALL\\INSTDIR", catalogue);
        storage.WriteBool("INSTALL\\USELOCALPATH", true);
        storage.CreateUserFile();
        return storage.GetUserConfigDir();
    };
    QCOMPARE(settingsFolder("Pumps"), GetPersonalFolder() + "/Pumps");
    choose(m_folder->filePath("company"));
    QCOMPARE(settingsFolder("Valves"), m_folder->filePath("company/Valves"));
    // The registry names the company folder by now, but the settings of Pumps were created before
    // that and keep their place.
    QCOMPARE(settingsFolder("Pumps"), GetPersonalFolder() + "/Pumps");
    choose({});
}

void TConfigStorageTest::SettingsOnAShareThatIsAwayAreNotReplaced()
{
    const QString share = GetPersonalFolder() + "/share", elsewhere = GetPersonalFolder() + "/elsewhere";
    // The share is a link to a folder. Renaming that folder leaves the link without a target, much
    // like a network share that is away.
    QVERIFY(QDir().mkpath(elsewhere) && QFile::link(elsewhere, share));
    const auto choose = [](const QString& folder) {
        WriteRegistryWideString(TRegistryRoot::CurrentUser, "SOFTWARE\\Tellmar\\Viewer\\NqPersonalDir",
                                "PersonalDir", folder);
    };
    const auto settingsFolder = [this] {
        TArvConfigNat storage;
        storage.OpenProjectFile(m_project);
        storage.WriteBool("INSTALL\\USELOCALPATH", true);
        storage.CreateUserFile();
        return storage.GetUserConfigDir();
    };
    choose(share);
    QCOMPARE(settingsFolder(), share + "/Tellmar");
    choose(GetPersonalFolder());  // by the installer of another catalogue
    QVERIFY(QDir().rename(elsewhere, elsewhere + ".off"));
    TScriptedPrompts prompts;
    // The answer No means not to begin anew. The folder then in use must not lie in the personal
    // folder, where new settings would hide those on the share.
    prompts.Answer(PromptNo);
    QVERIFY(!settingsFolder().startsWith(GetPersonalFolder()));
    QVERIFY(prompts.TakeTexts().value(0).contains(share + "/Tellmar"));
    QVERIFY(QDir().rename(elsewhere + ".off", elsewhere));
    // With the share back its settings are used again, although the registry still names the
    // personal folder.
    QCOMPARE(settingsFolder(), share + "/Tellmar");

    QVERIFY(QDir().rename(elsewhere, elsewhere + ".off"));
    prompts.Answer(PromptYes);
    for (int start = 0; start < 2; ++start)
        QCOMPARE(settingsFolder(), GetPersonalFolder() + "/Tellmar");
    // Two starts but one question: after the answer Yes the second start finds the new settings
    // and does not ask again.
    QCOMPARE(prompts.TakeTexts().size(), 1);
    choose({});
}

void TConfigStorageTest::SettingsThatSomebodyHasMovedAreAwaited()
{
    const QString place = GetPersonalFolder() + "/Tellmar",
                  archive = GetPersonalFolder() + "/Archive/Tellmar";
    TArvConfigNat storage;
    MountUserFile(storage);
    // The parent has to exist first, since rename() does not create it.
    QVERIFY(QDir().mkpath(QFileInfo(archive).path()) && QDir().rename(place, archive));
    TScriptedPrompts prompts;
    prompts.Answer(PromptNo);
    // MountFile() has to succeed even now, so the program can run. IsUserFileAway() tells that the
    // settings are missing, and nothing may be created in their old place.
    MountUserFile(storage);
    QVERIFY(storage.IsUserFileAway() && !QFileInfo::exists(place));
    QVERIFY(prompts.TakeTexts().value(0).contains(place));
    QVERIFY(QDir().rename(archive, place));
    MountUserFile(storage);
    // The same storage has to reset both marks: the file is there again, and it is the old one,
    // not one just created.
    QVERIFY(!storage.IsUserFileAway() && !storage.WasUserFileCreated());

    // This time the settings are gone for good, and the answer Yes lets new ones be created in the
    // same place.
    QVERIFY(QDir(place).removeRecursively());
    prompts.Answer(PromptYes);  // to begin anew
    for (int start = 0; start < 2; ++start)
        MountUserFile(storage);
    QCOMPARE(prompts.TakeTexts().size(), 1);
    QVERIFY(!storage.IsUserFileAway() && QFileInfo::exists(place));
}

void TConfigStorageTest::CompletesTheUserFile()
{
    TArvConfigNat storage;
    MountUserFile(storage);
    QVERIFY(storage.WasUserFileCreated());
    // A new user file starts with the values of the project.
    QCOMPARE(storage.ReadString("USER\\Preis\\aktwkz"), "EUR");
    storage.WriteString("USER\\Preis\\aktwkz", "CHF");
    storage.WriteString("USER\\Own", "mine");
    storage.WriteString("USER\\Recipients\\Item0\\Name", "Alt GmbH");
    storage.WriteAttributeInt("USER\\Recipients", "Count", 1);
    storage.WriteString("USER\\Sender\\Feld1", "Alt GmbH");

    // Changes the project file behind the back of the storage, as a new edition of the catalogue
    // would.
    TArvConfigXMLFast project(m_project);
    project.WriteString("USER\\New\\A", "a");
    project.SetSubKeyNames("USER\\New\\Names", {"N1", "N2"});
    project.WriteString("USER\\Recipients\\Item0\\Phone", "that of Neu AG");
    project.WriteString("USER\\Sender\\Feld2", "that of Neu AG");
    project.WriteString("USER\\UserSettings\\Empfaenger\\Feld2", "whom the publisher has tried");
    // Without this the storage could still hold the project as it was before the keys above were
    // added.
    storage.ReloadProjectFile();
    storage.CreateUserFile();
    QVERIFY(!storage.WasUserFileCreated());
    QVERIFY(storage.AddMissingUserKeys());
    // A second call finds nothing missing and says so. The first one has to return true, as it did
    // add keys.
    QVERIFY(!storage.AddMissingUserKeys());
    QCOMPARE(storage.ReadString("USER\\New\\A"), "a");
    QCOMPARE(storage.ReadSubKeyNames("USER\\New\\Names"), QStringList({"N1", "N2"}));
    // Phone is missing here but is not added, for it would mix the project's recipient with the
    // user's own. The same goes for the sender below.
    QCOMPARE(storage.ReadSubKeyNames("USER\\Recipients\\Item0"), QStringList("Name"));
    QCOMPARE(storage.ReadSubKeyNames("USER\\Sender"), QStringList("Feld1"));
    // This branch is not taken from the project at all, although the user has none of it.
    QVERIFY(!storage.KeyExists("USER\\UserSettings"));
    QCOMPARE(storage.ReadString("USER\\Preis\\aktwkz"), "CHF");

    // In contrast to AddMissingUserKeys() this replaces the user's values by those of the project,
    // so CHF becomes EUR. Keys that the project lacks, such as USER\Own, stay.
    storage.UpdateUserFileFromProject();
    QCOMPARE(storage.ReadString("USER\\Preis\\aktwkz"), "EUR");
    QCOMPARE(storage.ReadString("USER\\Own"), "mine");
}

void TConfigStorageTest::FirstStartsAtOnceLoseNothing()
{
    QList<pid_t> viewers;
    for (int i = 0; i < 8; ++i)
        viewers += StartProcess([&] {
            // Each child process has a storage of its own, so up to eight of them try to create
            // the same user file at the same time.
            TArvConfigNat storage;
            MountUserFile(storage);
            storage.WriteInteger("USER\\Viewer" + QString::number(i), i);
        });
    // Waiting starts only after the last process has been started; waiting inside the first loop
    // would run them one after the other.
    for (const pid_t viewer : viewers)
        QVERIFY(WaitForSuccess(viewer));
    TArvConfigNat storage;
    MountUserFile(storage);
    // Viewer0 to Viewer7 make eight, and Preis from the project is the ninth. A smaller number
    // would mean that one process has overwritten the file of another.
    QCOMPARE(storage.ReadSubKeyNames("USER").size(), 9);
}

void TConfigStorageTest::SealShowsEveryChange_data()
{
    QTest::addColumn<QString>("key");
    QTest::addColumn<QString>("attribute");

    QTest::newRow("value") << "Security\\A\\B"
                           << "";
    QTest::newRow("value with attributes") << "Security\\Password"
                                           << "";
    QTest::newRow("attribute") << "Security\\Password"
                               << "Version";
    // This key does not exist when the checksum is written, so an added key has to be noticed as
    // well as a changed one.
    QTest::newRow("new key") << "Security\\C"
                             << "";
}

void TConfigStorageTest::SealShowsEveryChange()
{
    QFETCH(const QString, key);
    QFETCH(const QString, attribute);
    TArvConfigNat storage;
    QVERIFY(storage.OpenProjectFile(m_project));
    // Without a stored checksum the branch counts as changed.
    QVERIFY(!storage.VerifyChecksum("Security", "Security\\Pruefsumme"));
    storage.WriteString("Security\\A\\B", "Я");
    storage.WriteString("Security\\Password", "secret");
    storage.WriteAttributeInt("Security\\Password", "Version", 1);
    // The checksum is stored inside the branch that it covers. It must not count itself, or
    // writing it would already break it.
    QVERIFY(storage.WriteChecksum("Security", "Security\\Pruefsumme"));
    // Keys outside Security must not matter.
    storage.WriteString("VIEWER\\A", "elsewhere");
    QVERIFY(storage.VerifyChecksum("Security", "Security\\Pruefsumme"));

    // An empty attribute column means that the value of the key is changed; otherwise only the
    // attribute changes, here from 1 to "0".
    if (attribute.isEmpty())
        storage.WriteString(key, "Ж");
    else
        storage.WriteAttribute(key, attribute, "0");
    QVERIFY(!storage.VerifyChecksum("Security", "Security\\Pruefsumme"));
}

void TConfigStorageTest::SealOverlooksTheOrder()
{
    TArvConfigNat storage;
    QVERIFY(storage.OpenProjectFile(m_project));
    storage.WriteString("S\\A", "1");
    storage.WriteString("S\\B", "2");
    const QString seal = storage.ComputeChecksum("S");
    // With 1 as second argument the order of the keys counts too.
    const QString orderedSeal = storage.ComputeChecksum("S", 1);
    // Deleting and writing A again puts it behind B. The content is the same, only the order has
    // changed from A, B to B, A.
    storage.DeleteKey("S\\A");
    storage.WriteString("S\\A", "1");
    QCOMPARE(storage.ComputeChecksum("S"), seal);
    QVERIFY(storage.ComputeChecksum("S", 1) != orderedSeal);
}

void TConfigStorageTest::SealHoldsAtTheNextStart()
{
    TArvConfigNat storage;
    QVERIFY(storage.OpenProjectFile(m_project));
    // An XML parser turns \r\n into \n unless the carriage return is escaped, so the text could
    // come back from the file in another form. The checksum has to hold after reopening all the
    // same.
    storage.WriteString("S\\A", "one\ntwo\r\nthree");
    QVERIFY(storage.WriteChecksum("S", "S\\Pruefsumme"));
    QVERIFY(storage.OpenProjectFile(m_project));
    QVERIFY(storage.VerifyChecksum("S", "S\\Pruefsumme"));
}

void TConfigStorageTest::ChangesNothingOnReadOnlyMedium()
{
    TScriptedPrompts prompts;
    TArvConfigNat storage;
    MountUserFile(storage);
    QVERIFY(!storage.IsReadOnly(true));

    // The project file itself can still be written here; a folder closed to writing is enough to
    // make the storage read-only.
    QFile::setPermissions(m_folder->path(), QFile::ReadOwner | QFile::ExeOwner);
    // For root the permission bits would not hold, and each write below would succeed.
    KeepOrdinaryRights();
    QVERIFY(storage.IsReadOnly());
    // Now it is the other way round: the file is closed and the folder open, which has to count as
    // read-only too.
    QFile::setPermissions(m_project, QFile::ReadOwner);
    QFile::setPermissions(m_folder->path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    QVERIFY(storage.IsReadOnly(true));
    // Both writes belong to one update. The one to the project is dropped, the one to the user
    // file has to survive it.
    TUpdateGuard update(storage);
    storage.WriteString("VIEWER\\A", "lost");
    storage.WriteString("USER\\A", "kept");
    update.Commit();
    QCOMPARE(storage.ReadString("VIEWER\\A"), "");
    QCOMPARE(storage.ReadString("USER\\A"), "kept");
    // One message for the whole test, however often the storage was asked or written to.
    QCOMPARE(prompts.TakeTexts(), QStringList("!!Die Konfigurationsdatei ist scheibgeschützt !\r\n"
                                              "!!Es sind keine Änderungen möglich."));
}

void TConfigStorageTest::ReplacesAUserFileOfAnotherOwner()
{
    TArvConfigNat storage;
    MountUserFile(storage);
    storage.WriteString("USER\\A", "old");
    // Asks for the file behind the key, so the test need not know where the user file lies.
    const QString fileName = storage.GetFileNameForKey("USER");
    QFile::setPermissions(fileName, QFile::ReadOwner | QFile::ReadOther);
    // Has to happen before the rights of root are given up. If it fails, the test goes on with a
    // file that is the user's own but closed to writing.
    std::ignore = chown(QFile::encodeName(fileName).constData(), 12345, 12345);  // only root can
    KeepOrdinaryRights();
    storage.WriteString("USER\\A", "lost");
    // A write that cannot reach the file must not show in memory either.
    QCOMPARE(storage.ReadString("USER\\A"), "old");

    // Mounting again puts a file that the user can write in the place of the other one, with the
    // same content.
    MountUserFile(storage);
    QCOMPARE(storage.ReadString("USER\\A"), "old");
    storage.WriteString("USER\\A", "new");
    QCOMPARE(storage.ReadString("USER\\A"), "new");
    // The replacement must not leave a *.new file behind.
    QCOMPARE(QDir(QFileInfo(fileName).path()).entryList({"*.new"}), QStringList());
}

void TConfigStorageTest::KeepsSettingsWithoutPlaceForTheirFile()
{
    TArvConfigNat storage;
    MountUserFile(storage);
    const QString folder = GetPersonalFolder();
    QVERIFY(QDir(folder).removeRecursively());
    storage.WriteString("USER\\A", "written again");
    // The file is gone with its folder, yet one write brings back both. The two keys are A and
    // Preis, so what was held in memory is written too, not just the new value.
    QCOMPARE(TArvConfigXMLFast(storage.GetFileNameForKey("USER")).ReadSubKeyNames("USER").size(), 2);

    QVERIFY(QDir(folder).removeRecursively() && QDir().mkpath(folder));
    // Now the folder exists but nothing can be created in it.
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner);
    KeepOrdinaryRights();
    TScriptedPrompts prompts;
    prompts.Answer(PromptYes);
    storage.WriteString("USER\\A", "not written");
    // Though the file cannot be written, the settings already read stay available.
    QCOMPARE(storage.ReadString("USER\\Preis\\aktwkz"), "EUR");
    MountUserFile(storage);
    storage.AddMissingUserKeys();
    QCOMPARE(storage.ReadString("USER\\Preis\\aktwkz"), "EUR");
    // Writing, mounting and completing may together ask only once.
    QCOMPARE(prompts.TakeTexts().size(), 1);
    // Opens the folder again, so that it can be used and cleared away afterwards.
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

void TConfigStorageTest::DamagedFileHoldsUpNoOther()
{
    TScriptedPrompts prompts;
    TArvConfigNat storage;
    MountUserFile(storage);
    // Leaves a cut-off XML text in the project file, which no parser accepts.
    const auto damageProject = [&] {
        QFile file(m_project);
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("<half") > 0);
    };

    storage.BeginUpdate();
    storage.WriteString("A", "lost");
    storage.WriteString("USER\\A", "kept");
    // The damage comes while the update is open, so it shows only when EndUpdate() deals with both
    // files.
    damageProject();
    QVERIFY_EXCEPTION_THROWN(storage.EndUpdate(), NqException);
    // A BeginUpdate() that throws must not leave an update open, as USER\B has to be in the file
    // right after its write.
    QVERIFY_EXCEPTION_THROWN(storage.BeginUpdate(), NqException);
    storage.WriteString("USER\\B", "kept");
    QCOMPARE(TArvConfigXMLFast(storage.GetFileNameForKey("USER")).ReadString("USER\\A"), "kept");
    QCOMPARE(TArvConfigXMLFast(storage.GetFileNameForKey("USER")).ReadString("USER\\B"), "kept");
    QVERIFY(!prompts.TakeTexts().isEmpty());
}

void TConfigStorageTest::StoresPathsBelowTheBaseFolder()
{
    TArvConfigNat storage;
    QVERIFY(storage.OpenProjectFile(m_project));
    storage.SetBasePath("\\\\srv\\base\\");
    // Only the first path lies below the base folder and is stored relative to it, as "a.pdf". The
    // base may be given with backslashes and still match.
    storage.WritePathList("Docs", {"/srv/base/a.pdf", m_folder->filePath("b.pdf")});
    QCOMPARE(storage.ReadStringList("Docs").first(), "a.pdf");
    QCOMPARE(storage.ReadPathList("Docs"), QStringList({"/srv/base/a.pdf", m_folder->filePath("b.pdf")}));
    // Without a base folder, relative paths start from the folder of the project file.
    storage.SetBasePath("");
    QCOMPARE(storage.ReadPathList("Docs").first(), m_folder->filePath("a.pdf"));
}

void TConfigStorageTest::NamesPlugins()
{
    TArvConfigNat storage;
    QVERIFY(storage.OpenProjectFile(m_project));
    QCOMPARE(storage.GetPluginNames(), QStringList());
    storage.WriteAttributeInt("Security\\Plugin", "Count", 2);
    storage.WriteString("Security\\Plugin\\Plug2\\PluginName", "second");
    // Count decides the length of the list. Plug1 has no name and keeps its place as an empty
    // entry, so the positions still match the numbers of the keys.
    QCOMPARE(storage.GetPluginNames(), QStringList({"", "second"}));
}

ORVANE_TEST(TConfigStorageTest)
#include "config_storage_test.moc"
