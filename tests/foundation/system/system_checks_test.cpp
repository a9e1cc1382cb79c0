/*
 * Checks the grouping of files by extension, the listing of members that scripts can use, and the
 * memory figures. TScriptObject is there to be listed: its members cover the kinds that Qt's
 * meta-object knows, so that the tests can tell which are offered.
 */
#include "foundation/system/system_checks.h"

#include "foundation/files/file_types.h"
#include "support/test_runner.h"

class TScriptObject : public QObject
{
    Q_OBJECT
    Q_PROPERTY(int Count MEMBER m_count)

public:
    // For the default arguments Qt's meta-object holds three entries, Show(int,bool), Show(int)
    // and Show(), yet the list must name it once.
    Q_INVOKABLE void Show(int part = 0, bool alone = false) { m_count += part + alone; }

public slots:
    void Hide() {}

signals:
    void Shown();

private slots:
    void Update() {}

private:
    int m_count = 0;
};

class TSystemChecksTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsFilesByExtension();
    void ListsWhatScriptsCanUse();
    void MeasuresMemory();
};

void TSystemChecksTest::TellsFilesByExtension()
{
    for (const QString& extension : QStringList({".jpg", "jpg", "JPG"}))
        QVERIFY(IsImageExtension(extension));
    QVERIFY(!IsImageExtension(""));
    QVERIFY(IsMediaExtension("wma") && IsMediaExtension("avi") && !IsMediaExtension("svg"));
    QVERIFY(IsGearExtension("JT") && IsGearExtension(".svgz") && IsGearExtension("xv2"));
    QVERIFY(CanShowDocumentEmbedded("C:\\Doku\\Pumpe.Pdf"));
    // Without a dot, "pdf" is a file name that has no extension.
    QVERIFY(!CanShowDocumentEmbedded("Pumpe.doc") && !CanShowDocumentEmbedded("pdf"));
}

void TSystemChecksTest::ListsWhatScriptsCanUse()
{
    const TScriptObject object;
    // The signal, the private slot and what QObject itself brings along, such as deleteLater, are
    // left out.
    QCOMPARE(ListDispatchMembers(&object, true), QStringList({"Hide", "Show"}));
    QCOMPARE(ListDispatchMembers(&object, false), QStringList("Count"));
    QCOMPARE(ListDispatchMembers(&object, false, true), QStringList("1 Count"));
    QVERIFY(HasDispatchFunction(&object, "Show"));
    // Unlike extensions, member names must match in letter case.
    QVERIFY(!HasDispatchFunction(&object, "show"));
    QVERIFY(!HasDispatchFunction(nullptr, "Show"));
}

void TSystemChecksTest::MeasuresMemory()
{
    QVERIFY(GetTotalPhysicalMemory() > 100'000'000);
    QCOMPARE(GetMaxReservableMegabytes(100), 100);
    // A wish is granted as it is up to a ceiling of 4031.
    QCOMPARE(GetMaxReservableMegabytes(100'000), 4031);
    QCOMPARE(GetMaxReservableMegabytes(0), 0);
}

ORVANE_TEST(TSystemChecksTest)
#include "system_checks_test.moc"
