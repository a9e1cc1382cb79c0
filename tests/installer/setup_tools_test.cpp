#include "installer/setup/setup_tools.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/registry.h"
#include "installer/setup/bigger_ini_file.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/shortcuts.h"
#include "installer/setup/system_queries.h"
#include "installer/test_installation.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"

#include <QScopeGuard>
#include <sys/stat.h>

class TSetupToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void ShortensPathsAndFindsFields()
    {
        QCOMPARE(ShortenPath(QString(50, u'x')), QString(50, u'x'));
        QCOMPARE(ShortenPath(QString(51, u'x')).size(), 48);
        QCOMPARE(NthField("4.0.12.3", 2, u'.'), "0");
        QCOMPARE(NthField("4.0.12.3", 0, u'.'), "4");
        QCOMPARE(NthField("4.0.12.3", 5, u'.'), "");
        QCOMPARE(TakeVersionParts("3.0.4506", 2), "3.0");
        QCOMPARE(TakeVersionParts("4", 2), "4");
    }

    void JoinsVolumesOnlyWithoutAGap()
    {
        const QTemporaryDir folder;
        for (const char* number : {"001", "002", "004"})
            WriteFile(folder.filePath("BIG000.") + QString::fromLatin1(number), number);
        QVERIFY_EXCEPTION_THROWN(JoinVolumes(folder.filePath("BIG000.001"), folder.filePath("BIG.ADT")),
                                 NqException);
        QVERIFY(SafeFileExists(folder.filePath("BIG000.001")));
        QVERIFY(!SafeFileExists(folder.filePath("BIG.ADT")));
        WriteFile(folder.filePath("BIG000.003"), "003");
        JoinVolumes(folder.filePath("BIG000.001"), folder.filePath("BIG.ADT"));
        QCOMPARE(TSourceFile(folder.filePath("BIG.ADT")).readAll(), QByteArray("001002003004"));
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), {"BIG.ADT"});
    }

    void ColleaguesMayReplaceWhatIsNewInTheirFolder()
    {
        const QTemporaryDir folder;
        QCOMPARE(chmod(QFile::encodeName(folder.path()).constData(), 02775), 0);
        const auto restore = qScopeGuard([mask = umask(022)] { umask(mask); });
        TInstalledFile(folder.filePath("new/pages/page.txt")).Commit();
        for (const QString& name : QStringList{"new", "new/pages", "new/pages/page.txt"})
            QVERIFY2(QFileInfo(folder.filePath(name)).permission(QFile::WriteGroup), qPrintable(name));
        QCOMPARE(umask(022), 022);
    }

    void ListsAndDeletesInFolders()
    {
        const QTemporaryDir folder;
        QDir(folder.path()).mkpath("a/x");
        QDir(folder.path()).mkpath("b");
        QCOMPARE(ListFolders(folder.path(), TFolderList::RelativePathsInTree),
                 QStringList({"A", "B", "A/X"}));
        QCOMPARE(ListFolders(folder.path(), TFolderList::RelativePathsInFolder), QStringList({"A", "B"}));
        for (const QString& name : QStringList{"POOL1.ntx", "POOLENTRY1.NTX", "MAT1.ntx"})
            WriteFile(folder.filePath(name), "index");
        QCOMPARE(DeleteMatchingFiles(folder.path(), "POOL*.ntx"), TDeletion::Done);
        QCOMPARE(DeleteMatchingFiles(folder.path(), "POOL*.ntx"), TDeletion::NothingMatched);
        QCOMPARE(DeleteMatchingFiles(folder.filePath("none"), "*"), TDeletion::NoFolder);
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), {"MAT1.ntx"});
    }

    void FindsTheHighestDotNetVersion()
    {
        const QTemporaryDir root;
        constexpr auto machine = TRegistryRoot::LocalMachine;
        for (const QString& name : QStringList{"v1.1.4322", "v2.0.50727", "v10.0.1\\Client", "CDF"})
            CreateRegistryKey(machine, "Software\\Microsoft\\NET Framework Setup\\NDP\\" + name);
        QCOMPARE(GetHighestDotNetVersion(), "");  // without its folder
        WriteRegistryWideString(machine, "Software\\Microsoft\\.NETFramework", "InstallRoot", root.path());
        QCOMPARE(GetHighestDotNetVersion(), "10.0");
    }

    void AnIniFileKeepsFontsAndNumberedLists()
    {
        const QTemporaryDir folder;
        const QString fileName = folder.filePath("x.ini");
        const TConfigFont font = {.charSet = 2,
                                  .color = "clRed",
                                  .name = "Noto, \"Sans\" 2",
                                  .pitch = 1,
                                  .size = 11,
                                  .style = TConfigFont::Bold | TConfigFont::Underline};
        const TNumberedList files = {.section = "List", .prefix = "File", .hasPrefixedCount = true};
        {
            TBiggerIniFile ini(fileName);
            ini.WriteFont("Look", "Font", font);
            ini.WriteHex("Look", "Hex", -1);
            ini.WriteNumberedList(files, {"a", "b", "c"});
            ini.WriteNumberedList(files, {"d", "e"});
        }
        TBiggerIniFile ini(fileName);
        QCOMPARE(ini.ReadFont("Look", "Font"), font);
        QCOMPARE(ini.ReadString("Look", "Hex"), "FFFFFFFF");
        QCOMPARE(ini.ReadHex("Look", "Hex", 0), -1);
        QCOMPARE(ini.ReadHex("Look", "None", 255), 255);
        QCOMPARE(ini.ReadNumberedList(files), QStringList({"d", "e"}));
        QVERIFY(!ini.ValueExists("List", "File3"));
        ini.WriteNumberedList(files, {"d", "e"});
        ini.RenameSection("List", "List");
        QVERIFY(!ini.IsModified());
        ini.RenameSection("Look", "Looks");
        QCOMPARE(ini.ReadSections(), QStringList({"Looks", "List"}));
        QVERIFY_EXCEPTION_THROWN(ini.ReadFont("Look", "Font"), std::out_of_range);
    }

    void TheFolderComesFromTheConfiguration_data()
    {
        QTest::addColumn<QString>("configured");
        QTest::addColumn<QString>("folder");
        QTest::newRow("relative") << "\\Catalog"
                                  << "/programs/Catalog";
        QTest::newRow("without a slash") << "Orvane Demo"
                                         << "/programs/Orvane Demo";
        QTest::newRow("with a drive") << "C:\\Catalog"
                                      << "/programs/Catalog";
        QTest::newRow("absolute") << "/opt/x"
                                  << "/opt/x";
        QTest::newRow("absolute, as it is stored") << "\\\\opt\\x\\"
                                                   << "/opt/x";
        QTest::newRow("missing") << ""
                                 << "/programs/OrvaneKat";
    }

    void TheFolderComesFromTheConfiguration()
    {
        QFETCH(const QString, configured);
        QFETCH(const QString, folder);
        TTestInstallation installation;
        installation.config.WriteString("INSTALL\\INSTDIR", configured);
        installation.config.WriteString("INSTALL\\SELECTMODE", "cd");
        installation.parameters.SetInstallParam(params::ProgramFilesPath, "/programs");
        ReadInstallConfig(installation.parameters, installation.config, false);
        QCOMPARE(installation.parameters.InstallFolder(), folder);
        QCOMPARE(installation.parameters.Value(params::BackupPath), folder + "/Backup");
        QCOMPARE(installation.parameters.Flag(params::SelectMode), "1");

        if (!configured.isEmpty()) {
            WriteFile(installation.MediumFile("INSTALL.INI"), "[PATH]\r\nROOT=" + configured.toUtf8());
            QVERIFY(TakeFolderOfMedium(installation.parameters));
            QCOMPARE(installation.parameters.InstallFolder(), folder);
        }

        // What the user has chosen since survives a change of the language.
        installation.parameters.SetInstallParam(params::InstDir, "/chosen");
        installation.parameters.SetInstallParam(params::InstSprache, "FR");
        ReadInstallConfig(installation.parameters, installation.config, true);
        QCOMPARE(installation.parameters.Value(params::InstSprache), "FR");
        QVERIFY(installation.parameters.Value(params::StartApp).startsWith("/chosen/"));
    }

    void ListsOfFoldersArePathsOfTheMedium()
    {
        TInstCfgList parameters("/cd");
        parameters.SetInstallParam(params::SrcDirProgList, "ROOT|\\LOGO");
        parameters.SetInstallParam(params::SrcDirDataList, "\\DATA|\\ADOBE");
        parameters.SetInstallParam(params::NoCopyDirList, "\\ADOBE");
        QCOMPARE(parameters.ProgramFolders(), QStringList({"/cd", "/cd/LOGO"}));
        QCOMPARE(parameters.DataFolders(), {"/cd/DATA"});

        TScriptedPrompts prompts;
        QCOMPARE(parameters.ViewerLanguage(), "de");
        QCOMPARE(prompts.TakeTexts().size(), 2);
    }

    void AProgramCallIsSplitBehindItsFile()
    {
        const QTemporaryDir folder;
        const QString program = folder.filePath("my viewer");
        WriteFile(program, "");
        QCOMPARE(SplitProgramCall(program + " /OPENCONFIG").program, program);
        QCOMPARE(SplitProgramCall(program + " /OPENCONFIG").arguments, {"/OPENCONFIG"});
        QCOMPARE(SplitProgramCall(program).arguments, QStringList());
    }
};

ORVANE_TEST(TSetupToolsTest)
#include "setup_tools_test.moc"
