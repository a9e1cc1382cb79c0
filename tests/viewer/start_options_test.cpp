/*
 * Checks how ReadStartOptions finds the project file among the program's arguments. An empty a.nqk
 * is created in a temporary folder, which becomes the current directory, so that relative names
 * can be found. Each data row then gives the arguments, the expected path and whether the file
 * counts as plainly named.
 */
#include "viewer/start_options.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "support/test_runner.h"

class TStartOptionsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

private slots:
    void initTestCase()
    {
        WriteTextToFile(m_folder.filePath("a.nqk"), "");
        QDir::setCurrent(m_folder.path());
    }

    void FindsTheProject_data()
    {
        QTest::addColumn<QStringList>("arguments");
        QTest::addColumn<QString>("project");
        QTest::addColumn<bool>("isPlain");
        const QString file = m_folder.filePath("a.nqk");
        const QString standard = GetProgramDir() + "/ARV.NQK";
        QTest::newRow("none") << QStringList{"", "-CONFIG:Kurz"} << standard << false;
        QTest::newRow("a path that begins like an option") << QStringList{file} << file << true;
        // The relative name is resolved against the current directory, and the result carries the
        // spelling on disk: "A.NQK" gives the path of a.nqk.
        QTest::newRow("relative, in other letters") << QStringList{"A.NQK", "-LINK:1"} << file << true;
        QTest::newRow("by option") << QStringList{"/startconfig:" + file} << file << false;
        QTest::newRow("a bare name lies beside the program")
            << QStringList{"-STARTCONFIG:a.nqk"} << GetProgramDir() + "/a.nqk" << false;
        // No b.nqk exists, so the file from the first argument is kept, but it no longer counts as
        // plain.
        QTest::newRow("a missing one leaves another that is there")
            << QStringList{file, "-STARTCONFIG:b.nqk"} << file << false;
        QTest::newRow("the dialog wins") << QStringList{file, "/OPENCONFIG"} << file << false;
    }

    void FindsTheProject()
    {
        QFETCH(QStringList, arguments);
        const TStartOptions options = ReadStartOptions(QStringList("arv") + arguments);
        QTEST(options.projectFile, "project");
        QTEST(options.isPlainFile, "isPlain");
        QCOMPARE(options.choosesProject, arguments.contains("/OPENCONFIG"));
    }
};

ORVANE_TEST(TStartOptionsTest)
#include "start_options_test.moc"
