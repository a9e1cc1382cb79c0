// The programs of an installation medium, as a user has them: without a display, and without windows.
#include "configuration/config_keys.h"
#include "database/installed_tables.h"
#include "drivers/catalogue_file.h"
#include "drivers/drivers.h"
#include "drivers/folder_use.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/install_log.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/uninstallation.h"
#include "installer/test_installation.h"
#include "sql/driver_registry.h"
#include "support/ordinary_rights.h"
#include "support/test_quotation.h"
#include "support/test_runner.h"

#include <QProcess>
#include <unistd.h>

namespace {

// Only the copy of the environment loses the three variables, so the test process keeps its own.
// The rest, such as PATH and HOME, reaches the started programs unchanged.
QProcessEnvironment WithoutDisplay()
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const QString& name : QStringList{"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
        environment.remove(name);
    return environment;
}

// A medium with the real Install program on it, and a place to install to. The installer runs as a
// process of its own, so a test can influence it only through the medium's files, the target
// folder and the environment. The order of the members matters: target is derived from home and
// must be declared after it.
struct TMedium
{
    TMedium()
    {
        QFile::copy(PROGRAMS_DIR "/Install", demo.folder.filePath("Install"));
        WriteSettings("[PATH]\r\nROOT = " + target.toUtf8());
        config.OpenProjectFile(demo.ProjectFile());
        config.Write(keys::ForAllUsers, false);  // else the machine's menu gets the shortcuts
    }

    // The text has to be complete, with its section, because only the final line break is added
    // here. A test may call it again to have the next installation read other settings.
    void WriteSettings(const QByteArray& text) const
    {
        WriteFile(demo.folder.filePath("INSTALL.INI"), text + "\r\n");
    }

    // The exit code; -1 when it crashed.
    int Install(QString* reason = nullptr) const
    {
        return Run(demo.folder.filePath("Install"), {"0"}, reason);
    }

    // Static, so that a script can be run through a shell in the same way. A program that doesn't
    // start, runs longer than two minutes or crashes gives -1, which no normal exit code on Unix
    // (0 to 255) can be mistaken for.
    static int Run(const QString& program, const QStringList& arguments, QString* reason = nullptr)
    {
        QProcess installer;
        installer.setProcessEnvironment(WithoutDisplay());
        installer.start(program, arguments);
        const bool hasEnded = installer.waitForFinished(120000);
        const QByteArray errors = installer.readAllStandardError();
        // What the program has told also goes into the test's own output, where it explains a
        // wrong exit code even if the caller takes no reason.
        std::fputs(errors.constData(), stderr);
        if (reason)
            *reason = QString::fromUtf8(errors);
        return hasEnded && installer.exitStatus() == QProcess::NormalExit ? installer.exitCode() : -1;
    }

    TDemoCopy demo;
    TArvConfig config;
    QTemporaryDir home;
    // The blank is deliberate: the path passes through INSTALL.INI, the menu's command and a
    // shell, and would fall apart wherever quoting is forgotten.
    QString target = home.filePath("Orvane Katalog");
};

// The command of the shortcut that the installation has put into the menu, for a shell.
QString MenuCommand(const QString& installFolder)
{
    // The log knows which file the shortcut is. Of its text, what follows the first "\nExec=" up
    // to the next line break is taken: "[X]\nExec=a b\nIcon=c" gives "a b". Doubled backslashes,
    // the escape of desktop files, become single ones, since the shell is to see what a menu would
    // run.
    const TArvConfigXML log(installFolder + "/Uninstall.log");
    const QString link = QString::fromUtf8(TSourceFile(log.ReadString("Deinstall\\AppLink")).readAll());
    return link.section("\nExec=", 1).section(u'\n', 0, 0).replace("\\\\", "\\");
}

// Runs the menu's command through a shell with one more argument, in single quotes because of the
// blank in the path. The exit code counts only if the picture was really made: removing a missing
// file fails, and the result is then -1. The picture lies beside the installation folder, so it is
// no leftover inside it.
int StartFromMenu(const QString& installFolder)
{
    const QString picture = installFolder + ".png";
    QProcess viewer;
    viewer.setProcessChannelMode(QProcess::ForwardedChannels);
    viewer.start("sh", {"-c", MenuCommand(installFolder) + " '-PICTURE:" + picture + u'\''});
    const bool hasEnded = viewer.waitForFinished(120000) && viewer.exitStatus() == QProcess::NormalExit;
    return hasEnded && QFile::remove(picture) ? viewer.exitCode() : -1;
}

}  // namespace

// Runs the built programs as separate processes and judges them by exit code, printed text and the
// files they leave.
class TInstalledProgramsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Comes first, since several rows rely on files and folders that are protected against
        // writing.
        KeepOrdinaryRights();
        if (!FindDriver("ADSTABLE"))
            RegisterDrivers();
    }

    // Each row names a trouble, the exit code and a part of the printed reason. An empty reason is
    // contained in any text, so the row "none" checks the exit code and the files only.
    void TheExitCodeTellsHowItEnded_data()
    {
        QTest::addColumn<QString>("trouble");
        QTest::addColumn<int>("exitCode");
        QTest::addColumn<QString>("reason");
        QTest::newRow("none") << "" << 0 << "";
        QTest::newRow("no space") << "no space" << 1 << "freien Speicher";
        QTest::newRow("a protected file") << "protected" << 2 << "logo.bmp";
        QTest::newRow("no folder possible") << "folder" << 2 << "Installationspfad";
        QTest::newRow("a folder for a shell") << "shell" << 2 << "Installationspfad";
        QTest::newRow("onto the medium") << "medium" << 2 << "aus dem er kommt";
        QTest::newRow("over quotes") << "quotes" << 2 << "Angebotsdatenbank";
        const bool isRoot = geteuid() == 0;  // for user 4711, to whom root is another one
        QTest::newRow("over an open catalogue")
            << "open" << 2 << (isRoot ? "die ihn geöffnet haben: root" : "noch geöffnet");
        QTest::newRow("over a catalogue on a server") << "server" << 2 << "von einem Server gelesen";
    }

    // Prepares the trouble first, then runs the installer once, and finally looks at the exit
    // code, the text and the catalogue in the target folder.
    void TheExitCodeTellsHowItEnded()
    {
        QFETCH(const QString, trouble);
        QFETCH(const int, exitCode);
        QFETCH(const QString, reason);
        const TMedium medium;
        // Lives outside the branches, because the folder must still be in use while the installer
        // runs.
        std::optional<TFolderUse> viewer;
        // A failed check returns at once, and without the guard the variable would stay set for
        // the rows that follow.
        const auto forgetUser = qScopeGuard([] { qunsetenv("SUDO_UID"); });
        if (trouble == "no space") {
            QFile huge(medium.demo.folder.filePath("huge.bin"));
            // The file claims 2^43 bytes, which is 8 TiB, so the medium seems larger than the free
            // space.
            QVERIFY(huge.open(QFile::WriteOnly) && huge.resize(qint64(1) << 43));  // takes no space itself
        } else if (trouble == "folder") {
            WriteFile(medium.target, "a file in its place");
            const QString locked = medium.home.filePath("locked");  // the installer has more rights here
            QVERIFY(QDir().mkdir(locked) &&
                    QFile::setPermissions(locked, QFile::ReadOwner | QFile::ExeOwner));
            // This part runs in the test's own process, with its rights: a folder without the
            // right to write must be refused.
            TInstCfgList parameters;
            QVERIFY(!CheckFolder(parameters, params::InstDir, locked));
        } else if (trouble == "shell") {
            // Only a shell would replace the tilde by the home folder. Taken literally it is no
            // absolute path.
            medium.WriteSettings("[PATH]\r\nROOT=~/Katalog");
        } else if (trouble == "medium") {
            medium.WriteSettings("[PATH]\r\nROOT=" + medium.demo.folder.path().toUtf8());
        } else if (trouble == "open") {
            QVERIFY(QDir().mkpath(medium.target + "/DATA"));
            viewer.emplace(medium.target + "/DATA", TFolderUse::Shared);
            qputenv("SUDO_UID", "4711");
        } else if (trouble == "quotes") {
            TTestQuotation quotation;
            // The connection is closed before its folder is moved away, so that nothing is still
            // open in there when the installer looks at it.
            quotation.dbs.SetConnected(false);
            QVERIFY(QDir().mkdir(medium.target) &&
                    QDir().rename(quotation.folder.filePath("Data"), medium.target + "/Data"));
        } else if (trouble == "server") {
            QVERIFY(QDir().mkpath(medium.target) &&
                    QFile::copy(medium.demo.ProjectFile(), medium.target + "/Arv.nqk"));
            TArvConfig earlier;
            earlier.OpenProjectFile(medium.target + "/Arv.nqk");
            // Only the type of the database is changed; no server has to run for this row.
            earlier.Write(keys::DatabaseType, TMySqlSettings::typeName);
        } else if (!trouble.isEmpty()) {
            // The remaining row: one file that the installer wants to replace can only be read.
            WriteFile(medium.target + "/Pictures/logo.bmp", "protected");
            QFile::setPermissions(medium.target + "/Pictures/logo.bmp", QFile::ReadOwner);
        }
        QString told;
        QCOMPARE(medium.Install(&told), exitCode);
        QVERIFY2(told.contains(reason), qPrintable(told));
        // One row has put the folder there as "Data" and this asks for "DATA", hence the way
        // through ToDiskPath.
        const QString catalogue = ToDiskPath(medium.target + "/DATA/" + catalogueFileName);
        QCOMPARE(HoldsQuotes(catalogue), trouble == "quotes");
        // With exit code 2 the catalogue is there in two rows only: "protected", where the
        // installation fails at another file, and "quotes", where the user's own has stayed. With
        // "no space" (exit code 1) none has been written.
        QCOMPARE(SafeFileExists(catalogue), exitCode == 0 || trouble == "protected" || trouble == "quotes");
    }

    void AScriptInstallsFromAStickWhereNothingCanBeStarted()
    {
        const TMedium medium;
        const QDir folder(medium.demo.folder.path());
        // The program makes way for the "Install" of the installer component, which a shell can
        // read.
        QVERIFY(QFile::remove(folder.filePath("Install")));
        QCOMPARE(QProcess::execute("cmake", {"--install", BUILD_DIR, "--prefix", folder.path(), "--component",
                                             "installer", "--strip"}),
                 0);
        // Takes the right to execute from the files at the top of the medium, as on a stick that
        // is mounted without it.
        for (const QString& name : folder.entryList(QDir::Files))
            QFile::setPermissions(folder.filePath(name), QFile::ReadOwner | QFile::WriteOwner);
        // Listed when the medium and its target already exist, so that any difference afterwards
        // is a folder that the script has left behind.
        const QStringList before = QDir::temp().entryList(QDir::Dirs);
        QCOMPARE(TMedium::Run("sh", {folder.filePath("Install"), "0"}), 0);
        QVERIFY(SafeFileExists(medium.target + "/Arv.nqk"));
        QCOMPARE(QDir::temp().entryList(QDir::Dirs), before);
    }

    // Small scripts take the place of the programs that would open windows, so that Autostart's
    // decision can be read from its output.
    void AutostartNamesLibrariesThatTheComputerLacks()
    {
        const QTemporaryDir medium;
        const auto script = [&](const QString& name, const QByteArray& text) {
            WriteFile(medium.filePath(name), "#!/bin/sh\n" + text);
            QFile::setPermissions(medium.filePath(name),
                                  QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        };
        const auto start = [&](const QStringList& arguments = {}) {
            QProcess autostart;
            QProcessEnvironment environment = WithoutDisplay();
            // The medium comes first in PATH, so that its xdg-open is found before the one of the
            // machine.
            environment.insert("PATH", medium.path() + u':' + environment.value("PATH"));
            environment.insert("TMPDIR", medium.path());
            autostart.setProcessEnvironment(environment);
            autostart.start(medium.filePath("Autostart"), arguments);
            autostart.waitForFinished();
            return QString::fromUtf8(autostart.readAllStandardError() + autostart.readAllStandardOutput());
        };
        script("xdg-open", "exit 0\n");
        script("StartMedium", "echo started\n");
        for (const QString& name : QStringList{"Autostart", "arv"})  // ArvApiDll.so may be packed
            QVERIFY(QFile::copy(QString(PROGRAMS_DIR "/") + name, medium.filePath(name)));
        QCOMPARE(start(), "started\n");
        // With -CHECK and nothing missing there is silence: neither a message nor a start.
        QCOMPARE(start({"-CHECK"}), "");
        QFile::setPermissions(medium.filePath("StartMedium"), QFile::ReadOwner | QFile::WriteOwner);
        QVERIFY(start().contains("may not be run"));

        QFile program(medium.filePath("arv"));
        QVERIFY(program.open(QFile::ReadWrite));
        QByteArray bytes = program.readAll();
        program.seek(0);
        // Both names have 14 characters, so nothing in the program moves and only the name of the
        // needed library changes. The position has to return to 0 before, as reading has left it
        // at the end.
        program.write(bytes.replace("libQt6Sql.so.6", "libQt6Xyz.so.6"));
        program.close();
        for (const QStringList& arguments : {QStringList(), QStringList("-CHECK")}) {
            const QString told = start(arguments);
            QVERIFY2(told.contains("    libQt6Xyz.so.6\n") && !told.contains("started"), qPrintable(told));
        }
    }

    void TheUninstallerTellsThatItNeedsADisplay()
    {
        QProcess uninstaller;
        uninstaller.setProcessEnvironment(WithoutDisplay());
        uninstaller.start(PROGRAMS_DIR "/NqUninstall");
        QVERIFY(uninstaller.waitForFinished());
        QCOMPARE(uninstaller.exitStatus(), QProcess::NormalExit);
        QCOMPARE(uninstaller.exitCode(), 1);
        QCOMPARE(uninstaller.readAllStandardError(), "This program needs a display.\n");
    }

    // Installs three times into the same folder and then uninstalls. The user's data, his language
    // and the names of the shortcuts must survive the installations, and his data the
    // uninstallation too.
    void NotesAndOrdersOutliveTheNextEdition()
    {
        TMedium medium;
        QCOMPARE(QProcess::execute("cmake", {"--install", BUILD_DIR, "--prefix", medium.demo.folder.path(),
                                             "--component", "viewer", "--strip"}),
                 0);
        QCOMPARE(medium.Install(), 0);
        QCOMPARE(StartFromMenu(medium.target), 0);
        const QString userFile = medium.target + "/LOCAL/" + userTablesFileName;
        // Who only looks leaves nothing behind when he uninstalls.
        QVERIFY(AreTablesAsInstalled(TArvConfigXML(medium.target + "/Uninstall.log"), userFile));
        AddOwnData(medium.target + "/Arv.nqk", "measured: 0.4 mm");
        const QStringList own = OwnData(medium.target + "/Arv.nqk");
        QCOMPARE(OwnData(medium.target + "/angebote.nqk"), own);  // another view of the same catalogue
        const QString menu =
            QFileInfo(TArvConfigXML(medium.target + "/Uninstall.log").ReadString("Deinstall\\AppLink"))
                .path();
        // The number of shortcuts is kept to show later that the French ones have replaced the
        // first ones instead of joining them.
        const qsizetype shortcuts = QDir(menu).entryList(QDir::Files).size();

        // So the shortcuts get other names.
        const QByteArray path = "[PATH]\r\nROOT=\"" + medium.target.toUtf8() + '"';
        medium.WriteSettings(path + "\r\n[LANGUAGE]\r\nVIEWER=fr");
        QCOMPARE(medium.Install(), 0);
        const QStringList inFrench = QDir(menu).entryList(QDir::Files);
        // Without a language in the settings, the third installation must keep the French of the
        // second one.
        medium.WriteSettings(path);
        QCOMPARE(medium.Install(), 0);
        QCOMPARE(QDir(menu).entryList(QDir::Files), inFrench);
        TArvConfig installed;
        installed.OpenProjectFile(medium.target + "/Arv.nqk");
        QCOMPARE(installed.GetViewerLanguage(), "FR");
        QCOMPARE(installed.GetInstallViewerLanguage(), "FR");
        QCOMPARE(OwnData(medium.target + "/Arv.nqk"), own);
        QCOMPARE(inFrench.size(), shortcuts);

        TUninstallation uninstallation(medium.target);
        // The steps end with the folders, which can go only when the files in them are gone. The
        // folder with the user's notes stays, and that doesn't count as a leftover.
        uninstallation.RemoveFiles();
        uninstallation.RemoveShortcuts();
        uninstallation.RemoveRegistryEntry();
        uninstallation.RemoveFolders();
        QVERIFY(SafeFileExists(userFile) && uninstallation.HasKeptNotes());
        QCOMPARE(uninstallation.Leftovers(), QStringList());
        QVERIFY(!QFileInfo::exists(menu));
    }
};

ORVANE_TEST(TInstalledProgramsTest)
#include "installed_programs_test.moc"
