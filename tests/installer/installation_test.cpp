// An installation from its first file to its removal.
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/registry.h"
#include "foundation/system/system_checks.h"
#include "installer/network/server_move.h"
#include "installer/pages/uninstall_window.h"
#include "installer/setup/after_copy.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/disk_check.h"
#include "installer/setup/installed_places.h"
#include "installer/setup/medium_copy.h"
#include "installer/setup/shortcuts.h"
#include "installer/test_installation.h"
#include "support/full_disk.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_quotation.h"
#include "support/test_runner.h"
#include "updates/updates_keys.h"

#include <QListWidget>
#include <QProcess>
#include <QScopeGuard>
#include <QSignalSpy>
#include <filesystem>
#include <sys/stat.h>

namespace {

// The expected lists below follow this order: files of the folder itself come before those in its
// subfolders, as new.nqk does before Bilder/holiday.jpg. Empty folders don't appear, so tests that
// care about them ask for them separately.
QStringList FilesIn(const QString& folder)
{
    return CollectFiles(folder, {}, TSearchMode::RelativePathsInTree);
}

// Every file with what it holds, but for what a failed update tells of itself.
QMap<QString, QByteArray> ContentOf(const QString& folder)
{
    // Two such maps are equal when the same names hold the same bytes, so one comparison finds
    // files that were added, lost or changed. Rights, times and empty folders are not part of it.
    QMap<QString, QByteArray> content;
    for (const QString& name : FilesIn(folder))
        if (!name.endsWith(".log") && !name.endsWith(".~wk"))
            content[name] = TSourceFile(folder + u'/' + name).readAll();
    return content;
}

// Goes through the steps of a removal in their order: the log is read first, since it names what
// was installed, and folders come last, since they have to be empty by then. A QVERIFY that fails
// here leaves just this function; the calling test goes on but is counted as failed.
void Uninstall(const QString& folder)
{
    TUninstallation uninstallation(folder);
    QVERIFY(uninstallation.HasLog());
    uninstallation.RemoveFiles();
    uninstallation.RemoveShortcuts();
    uninstallation.RemoveRegistryEntry();
    uninstallation.RemoveFolders();
}

// The log is read from the disk with each call, so this shows the state after the latest run. An
// entry consists of a language and the path, such as "(DE) " before the name of the file.
QStringList Failures(const TTestInstallation& installation)
{
    return ReadInstallLogList(TArvConfigXML(installation.parameters.InstallLogFile()), logErrors);
}

// TLockedPath: a file or folder that can't be read while this lives.
class TLockedPath
{
public:
    // A path that is no file yet becomes a folder, so the object can also create what it locks.
    // For a folder that exists mkpath does nothing.
    explicit TLockedPath(const QString& path) : m_path(path)
    {
        if (!SafeFileExists(path))
            QDir().mkpath(path);
        QFile::setPermissions(path, {});
    }
    // The owner gets full rights back, whatever they were before, as otherwise the temporary
    // folder around it couldn't be cleared. An object of this class therefore has to be declared
    // after the installation it locks, so that it goes first.
    ~TLockedPath() { QFile::setPermissions(m_path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner); }
    // A copy would give the rights back when it dies, while the first object still relies on them.
    TLockedPath(const TLockedPath&) = delete;

private:
    QString m_path;
};

// TOpenFolder: one that everybody may enter while this lives.
class TOpenFolder
{
public:
    // ExeOther on a folder lets other users pass through it without letting them list it. The
    // earlier rights are added, not replaced.
    explicit TOpenFolder(const QString& path) : m_path(path)
    {
        QFile::setPermissions(path, m_before | QFile::ExeOther);
    }
    ~TOpenFolder() { QFile::setPermissions(m_path, m_before); }
    TOpenFolder(const TOpenFolder&) = delete;

private:
    QString m_path;
    // Members are set in the order of their declaration, before the body of the constructor runs.
    // So m_path is known here and the rights are those from before the change.
    QFile::Permissions m_before = QFile::permissions(m_path);
};

// TOwnMachine: the folder of what all users have, while this lives.
class TOwnMachine
{
public:
    // On Linux desktops this variable names the folders with the menu entries for all users. With
    // it the tests can write such entries without touching the machine.
    explicit TOwnMachine(const QString& folder) { qputenv("XDG_DATA_DIRS", QFile::encodeName(folder)); }
    // An empty value is treated like a missing one, and the variable is removed then instead of
    // being set to nothing.
    ~TOwnMachine() { m_before.isEmpty() ? qunsetenv("XDG_DATA_DIRS") : qputenv("XDG_DATA_DIRS", m_before); }
    TOwnMachine(const TOwnMachine&) = delete;

private:
    // Read before the constructor's body changes the variable.
    QByteArray m_before = qgetenv("XDG_DATA_DIRS");
};

}  // namespace

class TInstallationTest : public QObject
{
    Q_OBJECT

private slots:
    // Several tests take rights away to provoke a failure, which would have no effect on a process
    // that runs as root.
    void initTestCase() { KeepOrdinaryRights(); }

    // Follows one installation through its whole life: first copy, update, entries in menu and
    // registry, two removals that break off at different points, and the last one through the
    // window. At the end just the user's own file may be left, and the menu has to be as it was.
    void InstallsAndUninstallsWithoutATrace()
    {
        TTestInstallation installation;
        WriteFile(installation.MediumFile("arv"), "#!/bin/sh\n");
        // The program is read-only on the medium, as on a disc, but the installed copy has to be
        // writable by its owner, which is checked further down.
        QFile::setPermissions(installation.MediumFile("arv"), QFile::ReadOwner | QFile::ExeOwner);
        WriteFile(installation.MediumFile("NqUninstall"), "#!/bin/sh\n");
        WriteFile(installation.MediumFile("Install"), "never copied");
        WriteFile(installation.MediumFile("ADOBE/de_acrosetup.exe"), "never copied");
        TInstCfgList& parameters = installation.parameters;
        parameters.SetFlag(params::MakeDesktopLink, true);
        parameters.SetFlag(params::MakeLinkFile, true);
        // A group name that leads upwards and a link name with a line break and a percent sign.
        // The menu entry has to stay valid with them, and the line break may not produce a second
        // line Exec=.
        parameters.SetInstallParam(params::PrgGroupName, "../Pumpen/Ventile");
        parameters.SetInstallParam(params::PrgLinkName, "Teile\nExec=rm -rf 100%");
        const QString home = QDir::homePath();
        // The user's home is shared by the tests in this program, so what other tests have left
        // there is noted for the comparison at the end.
        const QStringList before = FilesIn(home + "/applications");

        QVERIFY(installation.Install());
        QFile::setPermissions(installation.MediumFile("arv"), QFile::ReadOwner);  // as memory sticks leave it
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());  // an update: it keeps the old project, too
        prompts.TakeTexts();
        TAfterCopy(parameters, installation.config).Run();
        QCOMPARE(Failures(installation), QStringList());
        const QString program = installation.InstalledFile("arv");
        QVERIFY(QFileInfo(program).isExecutable());
        QVERIFY(QFileInfo(program).isWritable());
        QVERIFY(!SafeFileExists(installation.InstalledFile("Install")));
        QVERIFY(!QFileInfo::exists(installation.InstalledFile("ADOBE")));
        // The user's tables come from Data on the medium but belong in LOCAL, apart from the data
        // that an update replaces.
        QVERIFY(SafeFileExists(installation.InstalledFile("LOCAL/" + userTablesFileName)));
        QVERIFY(!SafeFileExists(installation.InstalledFile("DATA/" + userTablesFileName)));

        const TArvConfigXML log(parameters.InstallLogFile());
        const QString link = log.ReadString("Deinstall\\AppLink");
        // The validator returns 0 for an entry that follows the rules for desktop files.
        QCOMPARE(QProcess::execute("desktop-file-validate", {link}), 0);
        const QString text = QString::fromUtf8(TSourceFile(link).readAll());
        // The program is started relative to its working folder, so the entry works after the
        // folder has been copied elsewhere.
        QVERIFY2(text.contains(" \"./arv\"\n"), qPrintable(text));
        QCOMPARE(text.count("\nExec="), 1);
        TArvConfig project;
        project.OpenProjectFile(installation.InstalledFile("Arv.nqk"));
        QCOMPARE(project.Read(keys::AdsTableDataFolder), installation.InstalledFile("DATA"));
        QCOMPARE(project.Read(keys::PdfPath), installation.InstalledFile("DOKU"));
        QVERIFY(!GetCatalogueEdition(project).isEmpty() && !GetInstallationTime(project).isEmpty());

        WriteFile(installation.InstalledFile("DOKU/meine Liste.txt"), "the user's own");
        // The temporary object ends right after the files are gone, without touching links or
        // folders, as if the process had been killed. The uninstaller has to be among the last
        // things to go, so that the user can start it once more.
        TUninstallation(parameters.InstallFolder()).RemoveFiles();  // and was killed then
        QVERIFY(SafeFileExists(installation.InstalledFile("NqUninstall")));
        QVERIFY(installation.InstallAll());  // doesn't ask about the empty folders
        prompts.TakeTexts();
        {
            // This removal gets one step further than the first one. RemoveFiles has to take an
            // emptied folder such as Pictures with it, and the log has to stay readable for the
            // next attempt.
            TUninstallation killedLater(parameters.InstallFolder());
            killedLater.RemoveFiles();
            QVERIFY(!QFileInfo::exists(installation.InstalledFile("Pictures")));
            killedLater.RemoveShortcuts();
        }
        TUninstallation uninstallation(parameters.InstallFolder());
        QVERIFY(uninstallation.HasLog());
        TUninstallWindow window(uninstallation);
        window.show();
        // The spy is connected before Start, or a signal sent at once would be missed.
        QSignalSpy finished(&window, &TUninstallWindow::Finished);
        window.Start();
        // The window does its work while the event loop runs, so the test waits up to 30 seconds
        // for the end.
        QVERIFY(finished.wait(30000));
        QCOMPARE(uninstallation.Leftovers(), QStringList());
        QCOMPARE(uninstallation.OtherFiles(), {installation.InstalledFile("DOKU/meine Liste.txt")});
        // One row for the heading and one for the file.
        QCOMPARE(window.findChild<QListWidget*>()->count(), 2);  // with what it is
        QCOMPARE(FilesIn(installation.home.path()).size(), 1);
        QCOMPARE(FilesIn(home + "/applications"), before);
        QVERIFY(!QFileInfo::exists(link));
        // The object log was filled before the removal and can still tell the names of link and
        // key, though its file is gone.
        const QString entry = UninstallEntryPath(log.ReadString("Deinstall\\RegKey"));
        QVERIFY(!RegistryValueExistsWide(TRegistryRoot::LocalMachine, entry, "DisplayName"));
    }

    void TheMenuOfACopiedHomeStartsTheProgramThere()
    {
        const QTemporaryDir copy;
        // Blank, quotes and dollar sign have a meaning in a shell as well as in a menu entry, so a
        // mistake in escaping shows in the output of the script.
        const QString program = QDir::homePath() + "/Pumps \"$A\"/arv";
        const QString link = QDir::homePath() + "/menu/Pumps.desktop";
        // The script prints the folder it was started in and its first argument.
        WriteFile(program, "#!/bin/sh\necho \"$PWD $1\"\n");
        QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        const QString folder = QFileInfo(program).path();
        SetShellLinkInfo(
            link,
            {.target = program, .groupName = {}, .arguments = {"/OPENCONFIG"}, .workingFolder = folder});
        QCOMPARE(WorkingFolderOfLink(link), folder);
        // cp puts the folder itself under copy, so the program lies there at the same place
        // relative to the home as before.
        QCOMPARE(QProcess::execute("cp", {"-a", folder, copy.path()}), 0);
        QProcess start;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // The copy becomes the home of the new process. An entry that held the full path to the
        // first home would start the program there, and the output would name the wrong folder.
        environment.insert("HOME", copy.path());
        start.setProcessEnvironment(environment);
        // A backslash is doubled in the desktop file; this takes the doubling back before the
        // shell applies its own rules for quotes.
        start.start("sh",
                    {"-c", CommandOfLink(link).replace("\\\\", "\\")});  // a shell reads it like a desktop
        QVERIFY(start.waitForFinished());
        QCOMPARE(QString::fromUtf8(start.readAll()), copy.path() + "/Pumps \"$A\" /OPENCONFIG\n");
    }

    void ARefusedOrAbortedUpdateLeavesTheOldEdition_data()
    {
        QTest::addColumn<bool>("isRefused");
        QTest::newRow("a viewer is open") << true;
        QTest::newRow("aborted at the first file") << false;
    }

    // The next edition comes with nearly every setting changed and then fails before its first
    // file is finished. Files, menu, settings and the list of price files in the log all have to
    // be those of the old edition.
    void ARefusedOrAbortedUpdateLeavesTheOldEdition()
    {
        QFETCH(const bool, isRefused);
        TTestInstallation installation;
        // One of these is named in the list of outdated files and one in the list of files to back
        // up, so that both lists would have work to do.
        WriteFile(installation.MediumFile("veraltet/page.html"), "old");
        WriteFile(installation.MediumFile("Preisliste.txt"), "old");
        QVERIFY(installation.InstallAll());
        const QString home = QDir::homePath();
        // Two trees are noted: the folder around the installation, and the user's home with the
        // menu entries and settings.
        const QMap<QString, QByteArray> before = ContentOf(installation.home.path());
        const QMap<QString, QByteArray> settings = ContentOf(home);
        // ContentOf leaves logs out, so this part of the log is compared by itself. It is checked
        // not to be empty, as two empty lists would prove nothing.
        const auto priceFiles = [&] {
            return ReadInstallLogList(TArvConfigXML(installation.parameters.InstallLogFile()), logPriceFiles);
        };
        const QStringList priceFilesBefore = priceFiles();
        QVERIFY(!priceFilesBefore.isEmpty());

        TInstCfgList& parameters = installation.parameters;
        // Each setting from here on would leave a trace if it took effect too early: a moved file,
        // a project that leads to the medium, a menu entry with another name or a new personal
        // folder.
        parameters.SetInstallParam(params::BlackList, "veraltet");
        parameters.SetInstallParam(params::BackupList, "Preisliste.txt");
        parameters.SetInstallParam(params::SelectMode, "CD", "1");  // its project leads to the medium
        parameters.SetInstallParam(params::PrgLinkName, "New edition");
        parameters.SetFlag(params::UseLocalPath, true);
        parameters.SetInstallParam(params::PersonalDir, installation.home.filePath("elsewhere"));
        TScriptedPrompts prompts;
        prompts.Answer(PromptCancel);
        std::optional<TFolderUse> viewer;
        // A shared hold on the data folder is what an open viewer has. The installer asks about it
        // and gets the answer Cancel; without the hold the run is aborted by the signal below.
        if (isRefused)
            viewer.emplace(installation.InstalledFile("DATA"), TFolderUse::Shared);
        QVERIFY(!installation.InstallAll([&](TInstallWork& copying) {
            // The abort is requested when the first file starts, and so before one has been
            // replaced.
            connect(&copying, &TInstallWork::FileStarted, &copying, &TInstallWork::RequestAbort);
        }));
        prompts.TakeTexts();
        QCOMPARE(ContentOf(installation.home.path()), before);
        QCOMPARE(ContentOf(home), settings);
        QVERIFY(!QFileInfo::exists(installation.InstalledFile("Backup")));
        QCOMPARE(priceFiles(), priceFilesBefore);
    }

    void AnUpdateThatStopsLateLeavesTheOldEdition_data()
    {
        QTest::addColumn<bool>("fillsDisk");
        QTest::newRow("aborted") << false;
        QTest::newRow("the disk is full") << true;
    }

    // The abort or the full disk comes when nearly everything has been copied, so the run has to
    // take back replaced files, new files and new folders. The content is then compared with that
    // from before.
    void AnUpdateThatStopsLateLeavesTheOldEdition()
    {
        QFETCH(const bool, fillsDisk);
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        AddOwnData(installation.InstalledFile("Arv.nqk"), "measured: 0.4 mm");
        const QString folder = installation.parameters.InstallFolder();
        // The user already has a file under a name that the next edition brings, and an empty
        // folder that it would fill. The first has to get its content back, the second has to
        // survive as an empty folder.
        WriteFile(folder + "/Doku/new.html", "mine");
        QVERIFY(QDir().mkpath(folder + "/Films/2027"));
        const QMap<QString, QByteArray> before = ContentOf(installation.home.path());
        QFile next(installation.MediumFile("Data/" + catalogueFileName));
        // Four more bytes make it another catalogue.
        QVERIFY(next.open(QFile::Append) && next.write("next") == 4);
        // The catalogue takes half of this limit, while film.mp4 is made one byte larger than it
        // and can't fit. With a catalogue of 1,000,000 bytes the limit is 2,000,000 and the film
        // has 2,000,001.
        const qint64 limit = 2 * next.size();
        next.close();
        for (const QString& name :
             {QString("Doku/new.html"), QString("Doku/new/page.html"), QString("Films/2027/pump.mp4")})
            WriteFile(installation.MediumFile(name), "of the next edition");
        QFile film(installation.MediumFile("Pictures/film.mp4"));
        QVERIFY(film.open(QFile::WriteOnly) && film.resize(limit + 1));  // takes no space itself
        TScriptedPrompts prompts;
        {
            // The limit ends with the inner block, before the test reads the files to compare
            // them.
            std::optional<TFullDisk> disk;
            if (fillsDisk)
                disk.emplace(limit);
            QVERIFY(!installation.InstallAll([&](TInstallWork& copying) {
                connect(&copying, &TInstallWork::TotalProgress, &copying, [&](int position, int maximum) {
                    // One step before the end, so the abort comes as late as it can while
                    // something is still to be done. In the other case the disk alone has to stop
                    // the run.
                    if (position == maximum - 1 && !fillsDisk)
                        copying.RequestAbort();
                });
            }));
        }
        prompts.TakeTexts();
        QCOMPARE(ContentOf(installation.home.path()), before);
        // Folders that the run has made go again, and the one the user had stays, though it was
        // empty both times.
        QVERIFY(!QFileInfo::exists(folder + "/Doku/new"));
        QVERIFY(QFileInfo::exists(folder + "/Films/2027"));
        QVERIFY(!QFileInfo::exists(folder + "/Backup"));
    }

    // A Mac writes letters and accents apart.
    void AFileThatCameByAMacReplacesTheEarlierOne()
    {
        TTestInstallation installation;
        const QString name = "Doku/Prüfblatt.pdf";
        // In this form the letter ü consists of a u and a separate accent. On Linux the two
        // spellings are different file names, though they look alike.
        const QString apart = name.normalized(QString::NormalizationForm_D);
        WriteFile(installation.MediumFile(name), "first");
        QVERIFY(installation.Install());
        QVERIFY(QFile::remove(installation.MediumFile(name)));
        TScriptedPrompts prompts;
        // The second edition has to replace the file in its first spelling. Before the third one a
        // file in the other spelling is planted beside it; that one may not draw the new content
        // to itself.
        for (const QByteArray& content : {"second", "third"}) {
            WriteFile(installation.MediumFile(apart), content);
            QVERIFY(installation.Install());
            QCOMPARE(TSourceFile(installation.InstalledFile(name)).readAll(), content);
            WriteFile(installation.parameters.InstallFolder() + u'/' + apart, "left by an earlier installer");
        }
        prompts.TakeTexts();
    }

    void AnUpdateIsUnfinishedUntilAllFilesHaveCome()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        const QString catalogue = installation.InstalledFile("DATA/" + catalogueFileName);
        // The project is opened anew with each call, so the edition is the one on the disk.
        const auto edition = [&] {
            TArvConfig project;
            project.OpenProjectFile(installation.InstalledFile("Arv.nqk"));
            return GetCatalogueEdition(project);
        };
        const QString before = edition();
        const QDateTime date(QDate(2020, 2, 1), QTime(8, 0));
        QFile next(installation.MediumFile("Data/" + catalogueFileName));
        // The time can be set only on an open file. The catalogue keeps its content and just gets
        // this date.
        QVERIFY(next.open(QFile::ReadWrite) && next.setFileTime(date, QFile::FileModificationTime));
        next.close();
        TScriptedPrompts prompts;
        // Install copies the files but leaves out the steps by which InstallAll finishes the job,
        // which is how a run looks that was killed in between. Catalogue and edition are new then,
        // and the mark tells that the rest isn't.
        QVERIFY(installation.Install());  // and was killed then
        QCOMPARE(QFileInfo(catalogue).lastModified(), date);
        const QString half = edition();
        QVERIFY(half != before);
        const QString mark = GetUnfinishedUpdateFile(installation.parameters.InstallFolder());
        QVERIFY(SafeFileExists(mark));

        const QString page = installation.MediumFile("Doku/page.txt");
        WriteFile(page, "scratched");
        {
            // A single page that can't be read makes the run fail and keeps the mark, although the
            // catalogue itself is complete. The lock ends with the block, so the next run can
            // succeed.
            const TLockedPath locked(page);
            QVERIFY(!installation.InstallAll());
            QCOMPARE(Failures(installation), QStringList("(DE) " + page));
            QVERIFY(SafeFileExists(mark));
        }

        QVERIFY(installation.InstallAll());
        prompts.TakeTexts();
        // The editions are compared by IsSameEdition, which doesn't ask for equal text. After a
        // run without failures both marks have to be gone, the one of the data folder and the one
        // of the whole update.
        QVERIFY(IsSameEdition(edition(), half));
        QVERIFY(!SafeFileExists(GetUnfinishedInstallationFile(QFileInfo(catalogue).path())));
        QVERIFY(!SafeFileExists(mark));
    }

    // Each new file is written beside its old one, but only the catalogue's stays there to the end.
    void AnUpdateNeedsRoomForItsLargestFile()
    {
        TTestInstallation installation;
        const TDiskCheck first = CheckDiskSpace(installation.parameters, installation.config);
        // A first installation replaces nothing, so at no time does it need more than it takes in
        // the end.
        QCOMPARE(first.peak, first.needed);
        WriteFile(installation.MediumFile("Doku/small.txt"), "takes a whole block");
        // A few bytes take up one block of 4096 bytes on the disk, and the estimate has to count
        // in whole blocks.
        QCOMPARE(CheckDiskSpace(installation.parameters, installation.config).peak, first.peak + 4096);
        QVERIFY(installation.InstallAll());
        constexpr qint64 size = 1'000'000'000;
        // The film is the same size on the medium and in the installation. The update adds nothing
        // for it in the end, but while the new copy lies beside the old one it needs the full size
        // again.
        for (const QString& path :
             {installation.MediumFile("film.bin"), installation.InstalledFile("film.bin")}) {
            QFile film(path);
            QVERIFY(film.open(QFile::WriteOnly) && film.resize(size));  // takes no space itself
        }
        const TDiskCheck check = CheckDiskSpace(installation.parameters, installation.config);
        // The peak holds the film once. If both copies were counted it would be 2,000,000,000 and
        // beyond the upper bound.
        QVERIFY(check.peak >= size && check.peak < size + 1'000'000 + first.needed);
        // The text is made from the peak of 1024 bytes and not from the 9,000,000 that are needed
        // altogether.
        QCOMPARE((TDiskCheck{.free = 2048, .needed = 9'000'000, .peak = 1024}.Needed()), "1 KByte");
        QVERIFY(!TDiskCheck{.peak = 1}.IsShort());  // nobody can tell
        // Here the free space is known to be 0, where the line above leaves it unset. One missing
        // byte is enough then.
        QVERIFY((TDiskCheck{.free = 0, .peak = 1}.IsShort()));
    }

    void EachDiskNeedsRoomForWhatGoesThere_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::addColumn<QString>("largeFile");
        QTest::newRow("pictures") << "Pictures"
                                  << "Pictures/film.bin";
        QTest::newRow("notes, orders and prices") << "LOCAL"
                                                  << "Data/" + userTablesFileName;
    }

    // A folder of the installation is a link to another, smaller disk. The check has to count what
    // goes behind the link against the room there, and name that folder and not the installation
    // as the one that is short.
    void EachDiskNeedsRoomForWhatGoesThere()
    {
        QFETCH(const QString, folder);
        QFETCH(const QString, largeFile);
        TTestInstallation installation;
        // This folder lies in memory and so on a file system of its own.
        const QTemporaryDir disk("/dev/shm/XXXXXX");
        const QString link = installation.parameters.InstallFolder() + u'/' + folder;
        QVERIFY(QDir().mkpath(installation.parameters.InstallFolder()) && QFile::link(disk.path(), link));
        const TDiskCheck before = CheckDiskSpace(installation.parameters, installation.config);
        // While nothing large goes there the check speaks of the installation folder.
        QCOMPARE(before.folder, installation.parameters.InstallFolder());
        // One million bytes more than the other disk has free. Were there still less room at the
        // installation itself, the check could name that place instead, so the test is skipped
        // then.
        const qint64 size = GetFreeSpace(disk.path()) + 1'000'000;
        if (size > GetFreeSpace(installation.home.path()))
            QSKIP("The other disk has to be the smaller one");
        QFile file(installation.MediumFile(largeFile));
        QVERIFY(file.open(QFile::ReadWrite) && file.resize(size));  // takes no space itself
        const TDiskCheck check = CheckDiskSpace(installation.parameters, installation.config);
        QVERIFY(check.IsShort());
        // The folder is named as the user knows it, by the path of the link. For the second row
        // this is LOCAL, though the large file lies in Data on the medium.
        QCOMPARE(check.folder, link);
        // Only the large file goes to this disk, so the rest of the catalogue may not be part of
        // the sum.
        QVERIFY(check.needed >= size && check.needed < size + 1'000'000);
    }

    // Notes and orders, empty folders of others, and what a list of the medium happens to name.
    void NothingOfTheUsersIsLost()
    {
        // Before the first installation the folder already holds files and empty folders of the
        // user. Two editions are then installed over them and removed, and what was his has to lie
        // in its old place again.
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        WriteFile(folder + "/Bilder/holiday.jpg", "mine");
        WriteFile(folder + "/Doku/old.pdf", "mine");
        // This one has the name of a picture of the catalogue, and the next line puts a file with
        // an added ending beside it.
        WriteFile(folder + "/Pictures/logo.bmp", "of a killed installation");
        WriteFile(folder + "/Pictures/logo.bmp.~alt", "mine too");
        QVERIFY(QDir().mkpath(folder + "/project/.git/refs/tags"));
        QVERIFY(QDir().mkpath(folder + "/Photos"));
        WriteFile(installation.MediumFile("Photos/Pumps/1.txt"), "of the catalogue");
        // Entries are separated by a vertical bar and use backslashes, as in lists made for
        // Windows.
        installation.parameters.SetInstallParam(params::BlackList, "Bilder|Doku\\old.pdf");
        QVERIFY(installation.InstallAll());
        // The first run leaves the listed folder where it is; it is the second one, below, that
        // has moved it to Backup.
        QVERIFY(SafeFileExists(folder + "/Bilder/holiday.jpg"));

        TScriptedPrompts prompts;
        WriteFile(installation.MediumFile("Data/new.txt"), "of the next edition");
        // The next edition brings two files under names that the user has taken since: a text and
        // a project.
        WriteFile(folder + "/Data/new.txt", "mine as well");
        QVERIFY(QFile::copy(installation.medium.ProjectFile(), installation.MediumFile("new.nqk")));
        WriteFile(folder + "/new.nqk", "mine, too");
        QVERIFY(installation.InstallAll());
        QVERIFY(SafeFileExists(folder + "/Backup/Bilder/holiday.jpg"));

        AddOwnData(installation.InstalledFile("Arv.nqk"), "measured: 0.4 mm");
        const QStringList own = OwnData(installation.InstalledFile("Arv.nqk"));
        // The third run finds the same edition again and may not take the files it has set aside
        // before for its own.
        QVERIFY(installation.InstallAll());  // they are still his own
        Uninstall(folder);
        // The user's files are back from Backup, also those whose names the catalogue had used.
        // The tables with his notes and the project in LOCAL are kept on purpose for a later
        // installation.
        QCOMPARE(FilesIn(folder),
                 QStringList({"new.nqk", "Bilder/holiday.jpg", "Data/new.txt", "Doku/old.pdf",
                              "LOCAL/Arv.nqk", "LOCAL/" + userTablesFileName, "Pictures/logo.bmp"}));
        // Folders without files aren't in the list above, so they are asked for here. Photos was
        // empty before and has to be so again, without the folder Pumps from the catalogue.
        QVERIFY(QFileInfo::exists(folder + "/project/.git/refs/tags"));
        QVERIFY(QDir(folder + "/Photos").exists() && QDir(folder + "/Photos").isEmpty());
        QVERIFY(!QFileInfo::exists(folder + "/Backup"));
        // The new installation finds the tables kept in LOCAL and takes the notes over.
        QVERIFY(installation.InstallAll());
        QCOMPARE(OwnData(installation.InstalledFile("Arv.nqk")), own);
        prompts.TakeTexts();
    }

    // He may have a folder "Backup" with older copies of files that the catalogue has, too.
    void TheUsersOwnBackupStays()
    {
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        // Two of the files lie at places of the catalogue and already have an older copy in
        // Backup. When the installer sets them aside, the name it would use there is taken.
        const QStringList names = {"Backup/Doku/manual.pdf", "Backup/Doku/old.pdf",
                                   "Backup/Preise/Preisliste.txt", "Doku/manual.pdf",
                                   "Preise/Preisliste.txt"};
        // What a file holds names its own path, so a file that comes back to the wrong place is
        // noticed.
        for (const QString& name : names)
            WriteFile(folder + u'/' + name, "mine: " + name.toUtf8());
        TScriptedPrompts prompts;
        for (const QByteArray& edition : {"first", "second"}) {
            // Doku/old.pdf is just in the user's Backup and not in his Doku. The catalogue's file
            // of that name has to go at the end without taking the copy in Backup along.
            for (const QString& name : {names[3], names[4], QString("Doku/old.pdf")})
                WriteFile(installation.MediumFile(name), edition);
            QVERIFY(installation.InstallAll());
        }
        prompts.TakeTexts();
        Uninstall(folder);
        // The same list in the same order as before the first installation: nothing is added, lost
        // or left in another place.
        QCOMPARE(FilesIn(folder), names);
        for (const QString& name : names)
            QCOMPARE(TSourceFile(folder + u'/' + name).readAll(), "mine: " + name.toUtf8());
    }

    // Saved under the name of the one that came with the catalogue, as the viewer proposes.
    void TheUsersOwnPriceListStays()
    {
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        const QString own = folder + "/Preise/Preisliste.txt";
        TScriptedPrompts prompts;
        // After two editions the file is the catalogue's own, and the second has replaced the
        // first.
        for (const QByteArray& content : {"first", "second"}) {
            WriteFile(installation.MediumFile("Preise/Preisliste.txt"), content);
            QVERIFY(installation.InstallAll());
        }
        // The list asks for a backup of this file, but it still has the content that was
        // installed, so no copy is made.
        installation.parameters.SetInstallParam(params::BackupList, "Preise\\Preisliste.txt");
        QVERIFY(installation.InstallAll());
        installation.parameters.SetInstallParam(params::BackupList, {});
        QVERIFY(!QFileInfo::exists(folder + "/Backup"));  // nobody had changed it
        // Now the content differs from the installed one. The update puts the file of the
        // catalogue in its place and the user's in Backup.
        WriteFile(own, "mine");
        QVERIFY(installation.InstallAll());
        QCOMPARE(TSourceFile(own).readAll(), "second");
        QCOMPARE(TSourceFile(folder + "/Backup/Preise/Preisliste.txt").readAll(), "mine");
        prompts.TakeTexts();
        // Changed once more after the last installation, the file isn't the catalogue's any
        // longer, and the removal has to leave it.
        WriteFile(own, "mine again");
        Uninstall(folder);
        QCOMPARE(TSourceFile(own).readAll(), "mine again");
    }

    void AKilledInstallationCanBeRemoved()
    {
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        const QString killed = installation.home.filePath("killed");
        QVERIFY(installation.InstallAll([&](TInstallWork& copying) {
            connect(&copying, &TInstallWork::TotalProgress, &copying, [&](int position, int maximum) {
                // When half of the progress is reached the folder is copied as it is at that
                // moment. This gives the picture that a killed process would leave, while the run
                // itself goes on to its end.
                if (position == maximum / 2)
                    std::filesystem::copy(folder.toStdString(), killed.toStdString(),
                                          std::filesystem::copy_options::recursive);
            });
        }));
        // The copy has to take the place of the finished installation, because a log found under
        // another path would count as that of a copied or moved one.
        QVERIFY(QDir(folder).removeRecursively() && QDir().rename(killed, folder));
        // Makes sure that files had come by then, or the removal would have nothing to prove.
        QVERIFY(FilesIn(folder).size() > 5);
        WriteFile(folder + "/Doku/mine.txt", "mine");
        Uninstall(folder);
        QCOMPARE(FilesIn(folder), QStringList("Doku/mine.txt"));
    }

    void TheNextInstallationReplacesADamagedLog()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        const QString log = installation.parameters.InstallLogFile();
        const QByteArray text = TSourceFile(log).readAll();
        // Half of the text is no complete XML document any more, so the removal has to say that it
        // has no log instead of working from a part of it.
        WriteFile(log, text.left(text.size() / 2));
        const QString folder = installation.parameters.InstallFolder();
        QVERIFY(!TUninstallation(folder).HasLog());
        TScriptedPrompts prompts;
        // The next run has to write a whole new log that also covers the files already there, or
        // the removal after it would leave them behind.
        QVERIFY(installation.InstallAll());
        prompts.TakeTexts();
        Uninstall(folder);
        QVERIFY(!SafeFileExists(log));
    }

    // An edition has moved them out of the way, and the next one has brought one of the folders again.
    void WhatOfTheCatalogueLiesInTheBackupIsUninstalled()
    {
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        const QStringList names = {"Preise/Preisliste.txt", "Doku/old.pdf", "veraltet/page.html"};
        // Writes the three files with the given content to the medium and installs. It also brings
        // back files that an earlier step has removed from the medium.
        const auto installWith = [&](const QByteArray& content) {
            for (const QString& name : names)
                WriteFile(installation.MediumFile(name), content);
            QVERIFY(installation.InstallAll());
        };
        TScriptedPrompts prompts;
        installWith("first");
        WriteFile(folder + "/veraltet/mine.txt", "mine");
        // The next edition no longer has these two and names them as outdated, while the price
        // list is replaced and backed up.
        for (const QString& name : {QString("Doku/old.pdf"), QString("veraltet/page.html")})
            QVERIFY(QFile::remove(installation.MediumFile(name)));
        installation.parameters.SetInstallParam(params::BackupList, "Preise\\Preisliste.txt");
        installation.parameters.SetInstallParam(params::BlackList, "Doku\\old.pdf|veraltet");
        WriteFile(installation.MediumFile(names[0]), "second");
        QVERIFY(installation.InstallAll());
        // After this run the old files lie in Backup, along with the user's file from the folder
        // that was moved as a whole.
        for (const QString& name : {names[0], names[1], QString("veraltet/mine.txt")})
            QVERIFY2(SafeFileExists(folder + "/Backup/" + name), qPrintable(name));
        // The third edition brings the two files again, so some names now exist both in their
        // place and in Backup. Both copies come from the catalogue.
        installation.parameters.SetInstallParam(params::BlackList, {});
        installWith("third");
        prompts.TakeTexts();
        Uninstall(folder);
        // The files of the catalogue are gone from both places, and the user's own has moved back
        // from Backup to its folder.
        QCOMPARE(FilesIn(folder), QStringList("veraltet/mine.txt"));
    }

    void FilesOfAnEarlierEditionAreKnownByAnyPath()
    {
        TTestInstallation installation;
        WriteFile(installation.MediumFile("page.txt"), "old");
        TInstCfgList& parameters = installation.parameters;
        const QString folder = parameters.InstallFolder();
        const QString link = installation.home.filePath("link");
        QVERIFY(QDir().mkdir(folder) && QFile::link(folder, link));
        // The first run knows the folder by the link and records its files so, the second by its
        // real path. The file page.txt has to be recognised as the one installed before.
        parameters.SetInstallParam(params::InstDir, link);
        QVERIFY(installation.Install());
        parameters.SetInstallParam(params::InstDir, folder);
        WriteFile(installation.MediumFile("page.txt"), "new");
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        // A file that isn't recognised would be set aside as the user's, and the folder Backup
        // would appear.
        QVERIFY(!QFileInfo::exists(folder + "/Backup"));  // which is for the user's own
    }

    void WhatIsForAllUsersCanBeReadByAll_data()
    {
        QTest::addColumn<bool>("isInMenuOfAll");
        QTest::newRow("in the menu of all") << true;
        QTest::newRow("outside the home") << false;
    }
    void WhatIsForAllUsersCanBeReadByAll()
    {
        QFETCH(const bool, isInMenuOfAll);
        TTestInstallation installation;
        const TOwnMachine machine(installation.home.filePath("machine"));
        const QTemporaryDir home;
        // umask returns the old value when it sets the new one, so the capture changes it and
        // keeps what to restore. With 077 new files are closed to others unless the installer
        // opens them itself.
        const auto restore = qScopeGuard([mask = umask(077), homeOfTest = qgetenv("HOME")] {
            umask(mask);
            qputenv("HOME", homeOfTest);
        });
        // With another home the installation lies outside it. That alone has to be enough to make
        // the files readable by others, even without an entry in the menu of all.
        qputenv("HOME", QFile::encodeName(home.path()));
        installation.parameters.SetFlag(params::AllUsers, isInMenuOfAll);
        QVERIFY(installation.InstallAll());
        // The folder of the machine gets entries in just one of the two cases, which shows that
        // the flag is respected.
        QCOMPARE(!FilesIn(installation.home.filePath("machine")).isEmpty(), isInMenuOfAll);
        for (const auto& entry :
             std::filesystem::recursive_directory_iterator(installation.home.path().toStdString())) {
            const auto rights = unsigned(entry.status().permissions());
            // The mask leaves out the right to execute: a program with 0755 and a text with 0644
            // both give 0644. Folders need exactly 0755, as others can't enter them otherwise.
            QVERIFY2((rights & 0666) == 0644 && (!entry.is_directory() || rights == 0755),
                     entry.path().c_str());
        }
    }

    void TellsWhenOnlySomeUsersCanOpenWhatIsForAll()
    {
        TTestInstallation installation;
        TInstCfgList& parameters = installation.parameters;
        const QTemporaryDir menus;
        const TOwnMachine machine(menus.path());
        const QString place = installation.home.path();
        const QString medium = parameters.MediumFolder();
        // Gives the folder that keeps other users out, or an empty text when none does or when it
        // isn't for all.
        const auto closedFolder = [&] {
            const auto warning = FindUnsuitablePlace(parameters);
            return warning ? warning->folder : QString();
        };
        QCOMPARE(closedFolder(), QString());
        parameters.SetFlag(params::AllUsers, true);
        // The folders are looked at from the top down. As long as the upper one is closed it is
        // named; once that is open the one below it comes up. Temporary folders are made for their
        // owner alone, which is why each has to be opened.
        QCOMPARE(closedFolder(), QDir::tempPath());
        // These objects live to the end of the test and give the old rights back in reverse order.
        const TOpenFolder above(QDir::tempPath());
        QCOMPARE(closedFolder(), place);
        const TOpenFolder openPlace(place);
        QCOMPARE(closedFolder(), QString());
        QCOMPARE(DescribeNeededMedium(parameters), QString());

        // In this mode the data stays on the medium, so other users have to reach that as well.
        // The hint about the medium that is needed ends with its folder.
        parameters.SetInstallParam(params::SelectMode, "CD", "1");
        QCOMPARE(closedFolder(), medium);
        QVERIFY(DescribeNeededMedium(parameters).endsWith(medium));
        const TOpenFolder openMedium(medium);
        QCOMPARE(closedFolder(), QString());
    }

    void AnEditionForSomeLeavesTheMenuEntryOfAllAsItIs()
    {
        TTestInstallation forAll, forSome;
        const QTemporaryDir menus;
        const TOwnMachine machine(menus.path());
        // The folder of forAll is opened and that of forSome is not, so other users could start
        // just the first one.
        const TOpenFolder above(QDir::tempPath()), place(forAll.home.path());
        for (TTestInstallation* installation : {&forAll, &forSome}) {
            installation->parameters.SetFlag(params::AllUsers, true);
            QVERIFY(installation->InstallAll());
        }
        // The entry was written by the first installation. After the second it still has to lead
        // to the first, since an entry in the menu of all has to work for all.
        const QString link =
            TArvConfigXML(forAll.parameters.InstallLogFile()).ReadString("Deinstall\\AppLink");
        QCOMPARE(WorkingFolderOfLink(link), forAll.parameters.InstallFolder());
        // Entries that must be told apart carry the name of their folder; this one kept the usual
        // name.
        QVERIFY(!link.contains(QFileInfo(forAll.parameters.InstallFolder()).fileName()));
    }

    void AColleagueWhoUpdatesWhatIsForAllLeavesItsMenu()
    {
        TTestInstallation installation;
        const QTemporaryDir menus;
        const TOwnMachine machine(menus.path());
        const QString menu = menus.filePath("applications");
        // Noted to show later that the update hasn't put entries into the colleague's own menu
        // instead.
        const QStringList ownEntries = FilesIn(QDir::homePath() + "/applications");
        installation.parameters.SetFlag(params::AllUsers, true);
        QVERIFY(installation.InstallAll());
        const QStringList entries = FilesIn(menu);

        const QString group = menu + u'/' + installation.parameters.Value(params::PrgGroupName);
        const QFile::Permissions before = QFile::permissions(group);
        // Both folders lose the right to write, as they would appear to a user who may change the
        // installation but not the menu of the machine. The group comes first, while the way to it
        // is open.
        for (const QString& folder : {group, menu})
            QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner);
        TScriptedPrompts prompts;
        // Another group name would normally move the entries. Here that can't be done, and it may
        // neither be reported as a failure nor change the menu.
        installation.parameters.SetInstallParam(params::PrgGroupName, "Pièces");
        QVERIFY(installation.InstallAll());
        prompts.TakeTexts();
        // The rights are restored before the checks, because the removal at the end needs them to
        // delete the entries.
        for (const QString& folder : {group, menu})
            QFile::setPermissions(folder, before);
        QCOMPARE(Failures(installation), QStringList());
        QCOMPARE(FilesIn(QDir::homePath() + "/applications"), ownEntries);
        QCOMPARE(FilesIn(menu), entries);
        // The log has to know the entries still, even though the update couldn't rewrite them.
        Uninstall(installation.parameters.InstallFolder());
        QCOMPARE(FilesIn(menu), QStringList());
    }

    void AnAdministratorRemovesTheEntriesOfTheUserWhoHasInstalled()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        // The full path of the entry is kept in the log of the installation.
        const QString link =
            TArvConfigXML(installation.parameters.InstallLogFile()).ReadString("Deinstall\\AppLink");
        QVERIFY(SafeFileExists(link));
        const QTemporaryDir ofAdministrator;
        const auto restore = qScopeGuard([before = qgetenv("XDG_DATA_HOME")] {
            before.isEmpty() ? qunsetenv("XDG_DATA_HOME") : qputenv("XDG_DATA_HOME", before);
        });
        // Another user has another data folder. A removal that worked out the place of the entry
        // from this variable would look in the wrong menu, so it has to go by the log.
        qputenv("XDG_DATA_HOME", QFile::encodeName(ofAdministrator.path()));
        Uninstall(installation.parameters.InstallFolder());
        QVERIFY(!SafeFileExists(link));
    }

    void TheUsersMenuHidesNoEntryForAll()
    {
        TTestInstallation own, forAll;
        const QTemporaryDir folder;
        const TOwnMachine machine(folder.path());
        const QString menu = folder.filePath("applications");
        forAll.parameters.SetFlag(params::AllUsers, true);
        QVERIFY(own.InstallAll() && forAll.InstallAll());
        const QStringList entries = FilesIn(menu);
        QVERIFY(entries.size() > 1);
        // On Linux desktops a file in the user's own folder hides one of the same name in the
        // folder for all. The two installations therefore need different names, or the user would
        // see just his own.
        for (const QString& entry : entries)
            QVERIFY2(!SafeFileExists(QDir::homePath() + "/applications/" + entry), qPrintable(entry));

        // An earlier program has given it the user's name.
        TArvConfigXML log(forAll.parameters.InstallLogFile());
        // The entry is renamed to a name that the user's menu has, and the log is changed to
        // match. The next update has to give it a name of its own again and remove the old one.
        const QString link = log.ReadString("Deinstall\\AppLink");
        const QString earlier = QFileInfo(link).path() + "/Teile.desktop";
        QVERIFY(QFile::rename(link, earlier));
        log.WriteString("Deinstall\\AppLink", earlier);
        TScriptedPrompts prompts;
        QVERIFY(forAll.InstallAll());
        prompts.TakeTexts();
        // The same names as before the change, so no entry was left over or doubled.
        QCOMPARE(FilesIn(menu), entries);
        Uninstall(forAll.parameters.InstallFolder());
        QCOMPARE(FilesIn(menu), QStringList());
    }

    void ADeletedInstallationLeavesTheMenuWithTheNextOne_data()
    {
        QTest::addColumn<bool>("isForAll");
        QTest::addColumn<bool>("isNextRemoved");
        QTest::newRow("that is installed for the user") << false << false;
        QTest::newRow("that is installed for all users") << true << false;
        QTest::newRow("that is removed") << false << true;
    }

    // Three installations share one menu: one was deleted by hand, one lies on a share that is not
    // connected, and the next one is installed or removed. The entries of the first have to go,
    // those of the second have to stay, though neither program can be found.
    void ADeletedInstallationLeavesTheMenuWithTheNextOne()
    {
        QFETCH(const bool, isForAll);
        QFETCH(const bool, isNextRemoved);
        const QTemporaryDir folder;
        const TOwnMachine machine(folder.path());
        TTestInstallation deleted, away, next;
        for (TTestInstallation* installation : {&deleted, &away, &next}) {
            installation->parameters.SetFlag(params::AllUsers, isForAll);
            installation->parameters.SetFlag(params::MakeDesktopLink, true);
        }
        // Counts the links that lead to the folder of an installation, in the user's menu, on his
        // desktop and in the menu for all. The count compares what WorkingFolderOfLink returns for
        // a link with that folder.
        const auto entriesOf = [&](const TTestInstallation& installation) {
            QStringList links;
            for (const QString& place : {QDir::homePath() + "/applications", QDir::homePath() + "/Desktop",
                                         folder.filePath("applications")})
                links += CollectFiles(place, "*.desktop", TSearchMode::FullPathsInTree);
            return std::ranges::count(links, installation.parameters.InstallFolder(), WorkingFolderOfLink);
        };
        // With names of their own the installations don't overwrite each other's entries, so an
        // entry that vanishes was removed on purpose.
        for (const TInstParam& name :
             {params::PrgLinkName, params::UninstLinkName, params::UserDokuLinkName}) {
            deleted.parameters.SetInstallParam(name, "in another language " + name.name);
            away.parameters.SetInstallParam(name, "of another catalogue " + name.name);
        }
        deleted.parameters.SetInstallParam(params::PrgGroupName, "Pièces");
        QVERIFY(deleted.InstallAll() && away.InstallAll());
        // Program, uninstaller and manual in the menu, and one link on the desktop.
        QCOMPARE(entriesOf(deleted), 4);
        // In this case the next installation has to exist before the first is deleted, as it will
        // be removed further down.
        if (isNextRemoved)
            QVERIFY(next.InstallAll());

        QVERIFY(QDir(deleted.parameters.InstallFolder()).removeRecursively());
        // The folder of the deleted installation exists again but holds just a file of the user,
        // so its existence alone says nothing.
        WriteFile(deleted.InstalledFile("mine.txt"), "the user's own");
        const QString place = away.home.path();  // where a share was mounted
        // An empty folder takes the place of the share, as a mount point looks when nothing is
        // mounted. Its time is set an hour back, since a folder made by the test would bear the
        // present time.
        QVERIFY(QDir().rename(place, place + ".share") && QDir().mkdir(place));
        std::filesystem::last_write_time(place.toStdString(), std::filesystem::file_time_type::clock::now() -
                                                                  std::chrono::hours(1));
        // The temporary folder clears just its own path at the end, so the renamed one has to be
        // removed separately.
        const auto removeShare = qScopeGuard([&] { QDir(place + ".share").removeRecursively(); });
        if (!isNextRemoved)
            QVERIFY(next.InstallAll());
        else
            Uninstall(next.parameters.InstallFolder());
        // Both the installation and the removal have to tidy up the menu. The empty mount point is
        // taken as a sign that the other catalogue may come back.
        QCOMPARE(entriesOf(deleted), 0);
        QCOMPARE(entriesOf(away), 4);
        if (!isNextRemoved)
            Uninstall(next.parameters.InstallFolder());
    }

    void AnotherCatalogueInItsFolderHasTheMenuToItself()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        const QString folder = installation.parameters.InstallFolder();
        // Deleted by hand, so the entries of the first catalogue are still in the menu and lead to
        // a folder that is about to be filled again.
        QVERIFY(QDir(folder).removeRecursively());
        for (const TInstParam& name : {params::PrgLinkName, params::UninstLinkName, params::UserDokuLinkName})
            installation.parameters.SetInstallParam(name, "of another catalogue " + name.name);
        QVERIFY(installation.InstallAll());
        const QStringList links =
            CollectFiles(QDir::homePath() + "/applications", "*.desktop", TSearchMode::FullPathsInTree);
        // Three entries lead here, those of the new catalogue. With the old ones left there would
        // be six.
        QCOMPARE(std::ranges::count(links, folder, WorkingFolderOfLink), 3);
        Uninstall(folder);
    }

    void ACatalogueThatIsOpenOrOfAnotherUserIsNotRemoved()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        TUninstallation uninstallation(installation.parameters.InstallFolder());
        {
            // A viewer that is open holds the data folder. The removal asks once, and after Cancel
            // it has to report that it got no lock.
            const TFolderUse viewer(installation.InstalledFile("DATA"), TFolderUse::Shared);
            TScriptedPrompts prompts;
            prompts.Answer(PromptCancel);
            QVERIFY(!uninstallation.LockCatalogueWhenClosed());
            QCOMPARE(prompts.TakeTexts().size(), 1);
        }
        {
            // The second kind of hold is on the installation folder itself and not on its data. It
            // stops a removal just as well but lets an update go on.
            const TFolderUse ofServer(installation.parameters.InstallFolder(), TFolderUse::Shared);
            TScriptedPrompts prompts;
            prompts.Answer(PromptCancel);
            QVERIFY(!uninstallation.LockCatalogueWhenClosed());
            QCOMPARE(prompts.TakeTexts().size(), 1);
            QVERIFY(installation.InstallAll());  // an update doesn't disturb it
            prompts.TakeTexts();
        }
        const QString folder = installation.parameters.InstallFolder();
        const auto rights = QFile::permissions(folder);
        // Files can't be deleted from a folder without the right to write to it, so HasRights has
        // to look at the folder.
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner);  // as for another user
        QVERIFY(!uninstallation.HasRights());
        QFile::setPermissions(folder, rights);
        QVERIFY(uninstallation.HasRights());
        QVERIFY(uninstallation.LockCatalogueWhenClosed());
        // The lock is kept by the object after the call, so a second one that wants the folder for
        // itself is refused.
        QVERIFY(TFolderUse(installation.InstalledFile("DATA"), TFolderUse::Exclusive).IsRefused());
    }

    // Two installations of one catalogue take turns in being the newest. The usual menu entry has
    // to follow the newest edition, and each keeps entries that lead to itself until it is
    // removed.
    void AnotherInstallationKeepsItsMenu()
    {
        TTestInstallation first;
        TTestInstallation second;
        // The version on the medium consists of number and year. This is what the editions are
        // ordered by here.
        const auto setVersion = [](const TTestInstallation& installation, const QByteArray& version) {
            WriteFile(installation.MediumFile("INSTALL.INI"), "[CDVERSION]\r\nVERSION=" + version + "\r\n");
        };
        setVersion(second, "2/2026");
        TScriptedPrompts prompts;
        QVERIFY(first.InstallAll());
        // The path of the first entry, before there is a second installation. It stays the same
        // below while the folder it leads to changes.
        const QString usual =
            TArvConfigXML(first.parameters.InstallLogFile()).ReadString("Deinstall\\AppLink");
        TArvConfig project;
        QVERIFY(project.OpenProjectFile(first.InstalledFile("Arv.nqk")));
        // The first installation now works with a server, so the second, which has its data in its
        // folder, is a local copy by comparison. The user is told about this as something he may
        // not expect.
        project.Write(keys::DatabaseType, TMySqlSettings::typeName);
        QVERIFY(second.InstallAll());
        QVERIFY(DescribeUnexpectedPlace(second.parameters).contains("lokalen Kopie"));
        QVERIFY(second.InstallAll());
        prompts.TakeTexts();
        QCOMPARE(WorkingFolderOfLink(usual), second.parameters.InstallFolder());  // the next edition
        const TArvConfigXML firstLog(first.parameters.InstallLogFile());
        // The first one has lost the usual entry but has got others, which its log has to name.
        for (const QString& key : QStringList{"AppLink", "UninstallLink"})
            QCOMPARE(WorkingFolderOfLink(firstLog.ReadString("Deinstall\\" + key)),
                     first.parameters.InstallFolder());
        const TArvConfigXML log(second.parameters.InstallLogFile());
        const QString entry = UninstallEntryPath(log.ReadString("Deinstall\\RegKey"));
        // Link to the program, link to the uninstaller and entry in the list of programs, as three
        // values, so that a failure shows which one is missing.
        const auto isInMenu = [&] {
            return std::array{SafeFileExists(log.ReadString("Deinstall\\AppLink")),
                              SafeFileExists(log.ReadString("Deinstall\\UninstallLink")),
                              RegistryValueExistsWide(TRegistryRoot::LocalMachine, entry, "DisplayName")};
        };
        Uninstall(first.parameters.InstallFolder());
        // The removal of the first may not take along what belongs to the second by now.
        QCOMPARE(isInMenu(), (std::array{true, true, true}));
        QFile older(first.MediumFile("Data/" + catalogueFileName));
        QVERIFY(older.open(QFile::Append) && older.write("last year's") > 0);
        older.close();
        // 12/2025 is older than 2/2026, though 12 is more than 2, so the year has to be compared
        // first. The usual entry stays with the second.
        setVersion(first, "12/2025");
        QVERIFY(first.InstallAll());
        QCOMPARE(WorkingFolderOfLink(usual), second.parameters.InstallFolder());
        QVERIFY(DescribeUnexpectedPlace(first.parameters).isEmpty());  // the menu led to a local one
        QVERIFY(older.open(QFile::Append) && older.write("next year's") > 0);
        older.close();
        // 01/2027 is newer than 2/2026, so the entry moves to the first installation.
        setVersion(first, "01/2027");
        QVERIFY(first.InstallAll());  // in the place of the oldest
        prompts.TakeTexts();
        QCOMPARE(WorkingFolderOfLink(usual), first.parameters.InstallFolder());
        Uninstall(first.parameters.InstallFolder());
        // With the newest one gone, the entry in the list of programs has to lead to the one that
        // is left, or that could no longer be removed from there.
        QCOMPARE(ReadRegistryWideString(TRegistryRoot::LocalMachine, entry, "UnInstallString"),
                 second.InstalledFile("NqUninstall"));
        Uninstall(second.parameters.InstallFolder());
        QCOMPARE(isInMenu(), (std::array{false, false, false}));
    }

    // Each of them has been the last one once, and one has got an edition with another identifier since.
    void TheListOfProgramsNamesWhatIsInstalled()
    {
        std::array<TTestInstallation, 3> installations;
        TScriptedPrompts prompts;
        // The identifier decides under which key an installation appears in the list of programs.
        const auto install = [](TTestInstallation& installation, const QString& edition) {
            installation.parameters.SetInstallParam(params::CdId, edition);
            QVERIFY(installation.InstallAll());
        };
        // Gives the folder of the uninstaller that is registered for an edition. It is empty when
        // there is no such entry.
        const auto listed = [&](const QString& edition) {
            const QString name =
                UninstallKeyName(installations[0].parameters.Value(params::InstSprache), edition);
            return QFileInfo(ReadRegistryWideString(TRegistryRoot::LocalMachine, UninstallEntryPath(name),
                                                    "UnInstallString"))
                .path();
        };
        auto& [first, second, third] = installations;
        // All three used the same key in turn, and the second was the last to write it.
        for (TTestInstallation* installation : {&first, &second, &third, &second})
            install(*installation, "PUMPS 2027");
        install(third, "PUMPS 2028");
        // The third one was also once listed under this key but has another edition now. The entry
        // has to go back to the first, the only one left with PUMPS 2027.
        Uninstall(second.parameters.InstallFolder());
        QCOMPARE(listed("PUMPS 2027"), first.parameters.InstallFolder());
        QCOMPARE(listed("PUMPS 2028"), third.parameters.InstallFolder());
        Uninstall(first.parameters.InstallFolder());
        QCOMPARE(listed("PUMPS 2027"), QString());
        Uninstall(third.parameters.InstallFolder());
        QCOMPARE(listed("PUMPS 2028"), QString());
        prompts.TakeTexts();
    }

    void AMovedInstallationIsRemovedWhereItLies_data()
    {
        QTest::addColumn<bool>("isUpdated");
        QTest::newRow("as it was") << false;
        QTest::newRow("after an update there") << true;
    }

    // The log holds full paths from the time of the installation. After the folder was renamed the
    // removal has to work on the files in the new place and leave alone what lies at the old one
    // by now.
    void AMovedInstallationIsRemovedWhereItLies()
    {
        QFETCH(const bool, isUpdated);
        TTestInstallation installation;
        WriteFile(installation.MediumFile("NqUninstall"), "#!/bin/sh\n");
        WriteFile(installation.MediumFile("Doku/old.txt"), "only in this edition");
        WriteFile(installation.MediumFile("Doku/page.txt"), "old");
        QVERIFY(installation.InstallAll());
        const QString original = installation.parameters.InstallFolder();
        const QString copy = installation.home.filePath("copy");
        std::filesystem::copy(original.toStdString(), copy.toStdString(),
                              std::filesystem::copy_options::recursive);
        // While the original exists, the log in the copy speaks of files that belong to another
        // installation. The copy is recognised as such and offers nothing to remove.
        QVERIFY(!TUninstallation(copy).HasLog());  // it names the files of the original
        QVERIFY(TUninstallation(copy).IsCopy());

        const QString moved = installation.home.filePath("moved");
        QVERIFY(QDir().rename(original, moved));
        WriteFile(moved + "/Doku/mine.txt", "the user's own");
        // New files are put at the old path, one of them under a name that the log knows. They
        // aren't the installed ones and have to stay.
        WriteFile(original + "/mine.txt", "the user's own");
        WriteFile(original + "/Doku/page.txt", "restored from a backup");
        if (isUpdated) {
            // The edition installed after the move lacks old.txt. Nothing but the entry from
            // before the move tells that this file came from the catalogue.
            QFile::remove(installation.MediumFile("Doku/old.txt"));
            WriteFile(installation.MediumFile("Doku/page.txt"), "new");
            installation.parameters.SetInstallParam(params::InstDir, moved);
            // The path of the backup was worked out for the old folder and has to be set along
            // with the new one.
            installation.parameters.SetInstallParam(params::BackupPath, moved + "/Backup");
            TScriptedPrompts prompts;
            QVERIFY(installation.InstallAll());
            prompts.TakeTexts();
        }
        Uninstall(moved);
        QCOMPARE(FilesIn(moved), QStringList("Doku/mine.txt"));
        QCOMPARE(FilesIn(original), QStringList({"mine.txt", "Doku/page.txt"}));
        QVERIFY(SafeFileExists(copy + "/Arv.nqk"));
    }

    void AnInstallationIsRemovedThatHasMadeRoomForTheNextOne()
    {
        TTestInstallation installation;
        WriteFile(installation.MediumFile("NqUninstall"), "#!/bin/sh\n");
        QVERIFY(installation.InstallAll());
        const QString folder = installation.parameters.InstallFolder(), renamed = folder + " 2026";
        QVERIFY(QDir().rename(folder, renamed));
        // The old path is in use again, so the log in the renamed folder names files that do
        // exist, but belong to the new installation.
        QVERIFY(installation.InstallAll());
        const auto content = ContentOf(folder);
        Uninstall(renamed);
        QVERIFY(!QFileInfo::exists(renamed));
        // Names and contents of the new installation are the same before and after the removal of
        // the old one.
        QCOMPARE(ContentOf(folder), content);
    }

    void WhatRootAddsBelongsToTheOwner()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        constexpr uid_t anna = 4711;
        // Without a mask the rights are just those that the installer and this test ask for.
        const auto restore = qScopeGuard([mask = umask(0)] { umask(mask); });
        const QString folder = installation.InstalledFile("Doku");
        // Giving a file to another user is allowed to root alone, so the result also tells whether
        // the test can be made.
        if (chown(QFile::encodeName(folder).constData(), anna, anna) != 0)
            QSKIP("Only root can act as two users");
        // Everybody may write to the folder, so the installer can add files whoever it belongs to.
        chmod(QFile::encodeName(folder).constData(), 0777);
        WriteFile(installation.MediumFile("Doku/new/pages/page.txt"), "new");
        TScriptedPrompts prompts;
        QVERIFY(installation.InstallAll());
        prompts.TakeTexts();
        // New folders and files take the owner of the folder they are put in, also two levels
        // further down.
        for (const QString& name : QStringList{"new", "new/pages", "new/pages/page.txt"})
            QCOMPARE(QFileInfo(folder + u'/' + name).ownerId(), anna);
        // The project lies directly in the installation folder, which still belongs to the
        // process, so its owner hasn't changed.
        QCOMPARE(QFileInfo(installation.InstalledFile("Arv.nqk")).ownerId(), geteuid());
    }

    void AMediumMadeFromAnInstallationForgetsIt()
    {
        TTestInstallation original;
        QVERIFY(original.InstallAll());
        const QMap<QString, QByteArray> before = ContentOf(original.home.path());
        TTestInstallation copy;
        // The whole installed folder with its log is copied over a medium. The log names files of
        // the original, and an installation from this medium may not take them for its own.
        std::filesystem::copy(
            original.parameters.InstallFolder().toStdString(), copy.medium.folder.path().toStdString(),
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        QVERIFY(copy.InstallAll());
        Uninstall(copy.parameters.InstallFolder());
        // The medium itself may not look like an installation that can be removed.
        QVERIFY(!TUninstallation(copy.medium.folder.path()).HasLog());
        QVERIFY(!QFileInfo::exists(copy.parameters.InstallFolder()));
        // Neither the installation from the copied medium nor its removal has touched the
        // original.
        QCOMPARE(ContentOf(original.home.path()), before);
    }

    void WhatCannotBeCopiedIsRecorded()
    {
        TTestInstallation installation;
        const QString target = installation.parameters.InstallFolder() + "/Pictures/logo.bmp";
        // The target exists already and is read-only. A rename would get past that, as it needs
        // just the right to the folder, so the installer has to respect the protection by itself.
        WriteFile(target, "protected");
        QFile::setPermissions(target, QFile::ReadOwner);
        const QString unreadable = installation.MediumFile("Data/scratched.txt");
        WriteFile(unreadable, "lost");
        QFile::setPermissions(unreadable, {});
        const QString folder = installation.MediumFile("Doku/de");
        const TLockedPath locked(folder);
        // A folder of this name is made by the file system on a disk and is closed to users. It
        // isn't part of the catalogue, so it is passed over and not counted among the failures.
        const TLockedPath folderOfDisk(installation.MediumFile("lost+found"));
        QVERIFY(!installation.Install());
        // The order in which the failures occur isn't part of the test, so both lists are sorted.
        QStringList failures = Failures(installation);
        failures.sort();
        QStringList expected = {"(DE) " + target, "(DE) " + unreadable, "(DE) " + folder};
        expected.sort();
        QCOMPARE(failures, expected);
        const TArvConfigXML log(installation.parameters.InstallLogFile());
        // Just this text is looked for, because the other failures have reasons of their own.
        QVERIFY(ReadInstallLogList(log, logErrorTexts)
                    .contains("!!Diese Datei kann nicht ersetzt werden. Bitte prüfen Sie die "
                              "Zugriffsrechte der Datei und ihres Ordners."));
        QCOMPARE(TSourceFile(target).readAll(), QByteArray("protected"));
        QVERIFY(SafeFileExists(installation.InstalledFile("Arv.nqk")));  // the others were copied
    }

    void AnUpdateWithoutItsCatalogueLeavesTheOldEdition_data()
    {
        QTest::addColumn<QString>("unreadable");
        for (const QString& name :
             {QString("Data"), "Data/" + catalogueFileName, "Data/" + userTablesFileName, QString("ARV.NQK")})
            QTest::newRow(qPrintable(name)) << name;
    }

    // One of the parts that a catalogue can't do without is unreadable. Unlike a missing page,
    // this may not lead to a partly new edition, so even the page that could be read has to keep
    // its old content.
    void AnUpdateWithoutItsCatalogueLeavesTheOldEdition()
    {
        QFETCH(const QString, unreadable);
        TTestInstallation installation;
        WriteFile(installation.MediumFile("a page.txt"), "old");
        QVERIFY(installation.InstallAll());
        AddOwnData(installation.InstalledFile("Arv.nqk"), "measured: 0.4 mm");
        const QMap<QString, QByteArray> before = ContentOf(installation.home.path());

        WriteFile(installation.MediumFile("a page.txt"), "new");
        const QString path = installation.MediumFile(unreadable);
        // Data and the three files exist on the medium, so they just lose their rights here. They
        // get them back before the medium is cleared.
        const TLockedPath locked(path);
        TScriptedPrompts prompts;
        QVERIFY(!installation.InstallAll());
        prompts.TakeTexts();
        // The log names the one path that was locked, and not the files that were given up because
        // of it.
        QCOMPARE(Failures(installation), QStringList("(DE) " + path));
        QCOMPARE(ContentOf(installation.home.path()), before);
    }

    // A folder that is synchronised, or a stick that was pulled out early
    void ACatalogueWithAHoleReplacesNone()
    {
        TTestInstallation installation;
        QVERIFY(installation.InstallAll());
        const auto edition = [&] {
            QByteArrayList files;
            for (const QString& name : {"Data/" + catalogueFileName, QString("Arv.nqk")})
                files += TSourceFile(installation.InstalledFile(name)).readAll();
            return files;
        };
        const QByteArrayList before = edition();
        QFile catalogue(installation.MediumFile("Data/" + catalogueFileName));
        // The middle is overwritten with zeros while the rest stays. The file can be read without
        // an error, so the damage shows only in what it holds.
        QVERIFY(catalogue.open(QFile::ReadWrite) && catalogue.seek(catalogue.size() / 2));
        catalogue.write(QByteArray(100'000, 0));
        catalogue.close();
        QVERIFY(!installation.InstallAll());
        // value gives an empty text when the list is empty, so a missing entry fails the check
        // instead of ending the program.
        QVERIFY(Failures(installation).value(0).endsWith(catalogueFileName));
        QCOMPARE(edition(), before);
    }

    void CdModeLeavesTheDataOnTheMedium()
    {
        TTestInstallation installation;
        // Its name has an underscore and a number, but it is no table.
        WriteFile(installation.MediumFile("Doku/Notiz_1.txt"), "no table");
        const QString manual = installation.MediumFile("Doku/manual.pdf");
        WriteFile(manual, "%PDF-1.4");
        // The manual may be executed, going by its rights. Its menu entry still has to open it
        // with a viewer instead of starting it.
        QFile::setPermissions(manual, QFile::ReadOwner | QFile::ExeOwner);  // as on many discs
        installation.parameters.SetInstallParam(params::UserDocu, "\\DOKU\\manual.pdf");
        installation.parameters.SetFlag(params::MakeHandbuchGroup, true);
        installation.parameters.SetInstallParam(params::SelectMode, "CD", "1");
        installation.parameters.SetFlag(params::SelectProject, true);
        QVERIFY(installation.Install());
        TAfterCopy(installation.parameters, installation.config).Run();
        // True when one of the two data folders exists in the installation.
        const auto hasData = [&] {
            return QFileInfo::exists(installation.InstalledFile("Data")) ||
                   QFileInfo::exists(installation.InstalledFile("Doku"));
        };
        QVERIFY(!hasData());
        QVERIFY(installation.parameters.Value(params::StartApp).endsWith(" /OPENCONFIG"));
        const TArvConfigXML log(installation.parameters.InstallLogFile());
        const QByteArray manualLink = TSourceFile(log.ReadString("Deinstall\\HandbuchLink")).readAll();
        // The last three parts of the path are the medium's folder, Doku and the file. From the
        // installation folder two steps up lead to where the medium lies, so the link stays
        // relative.
        QVERIFY2(manualLink.contains(" xdg-open \"./../../" + manual.section(u'/', -3).toUtf8() + "\"\n"),
                 manualLink.constData());
        TArvConfig project;
        project.OpenProjectFile(installation.InstalledFile("Arv.nqk"));
        // Data and updates are read from the medium, while the user's own tables are kept in the
        // installation.
        QCOMPARE(project.Read(keys::AdsTableDataFolder), installation.MediumFile("Data"));
        QCOMPARE(project.Read(keys::UpdateFolder), installation.MediumFile("Updates"));
        QVERIFY(!OwnData(installation.InstalledFile("Arv.nqk")).isEmpty());
        // A later run has to propose the mode that was used here.
        QCOMPARE(SuggestInstallMode(installation.parameters, installation.config), "CD");

        TScriptedPrompts prompts;
        installation.parameters.SetInstallParam(params::SelectMode, "VOLL", "0");
        QVERIFY(!installation.InstallAll([&](TInstallWork& copying) {
            connect(&copying, &TInstallWork::TotalProgress, &copying, [&](int position, int maximum) {
                // The abort comes when the last file has been copied. Even then the change to a
                // full installation has to be taken back, and no data may be left.
                if (position == maximum)
                    copying.RequestAbort();
            });
        }));
        QVERIFY(!hasData());
        installation.parameters.SetInstallParam(params::SelectMode, "CD", "1");

        // The prices, which don't stay there, are known to be others.
        const QString time = GetInstallationTime(project);
        // The time of installation has to change with a further run, as it is what tells the
        // viewer about new prices.
        QVERIFY(installation.InstallAll());
        prompts.TakeTexts();
        TArvConfig again;
        again.OpenProjectFile(installation.InstalledFile("Arv.nqk"));
        QVERIFY(GetInstallationTime(again) != time);

        const QString edition = GetCatalogueEdition(again);
        QFile nextDisc(installation.MediumFile("Data/" + catalogueFileName));
        QVERIFY(nextDisc.open(QFile::Append));
        QVERIFY(nextDisc.setFileTime(QDateTime::currentDateTime().addDays(1), QFile::FileModificationTime));
        // The edition is worked out from the file on the medium at each call. A later file time
        // alone doesn't change it, but four more bytes do.
        QCOMPARE(GetCatalogueEdition(again), edition);  // a copy of the disc
        QVERIFY(nextDisc.write("next") == 4);
        nextDisc.close();
        QVERIFY(GetCatalogueEdition(again) != edition);

        // Last year's disc in its place
        QVERIFY(nextDisc.open(QFile::Append));
        QVERIFY(nextDisc.setFileTime(QDateTime::currentDateTime().addYears(-1), QFile::FileModificationTime));
        const TInstCfgList& parameters = installation.parameters;
        // The disc now bears a time of last year, so the installed catalogue counts as the newer
        // one and the user is told so.
        const auto found =
            FindInstalledCatalogue(parameters, installation.config, parameters.InstallFolder());
        QVERIFY(!DescribeNewerEdition(parameters, installation.config, found).isEmpty());
    }

    void WhatStaysOnTheMediumIsRemovedHere_data()
    {
        QTest::addColumn<bool>("isReadByUser");
        QTest::newRow("nobody reads it") << false;
        QTest::newRow("a project of the user's does") << true;
    }

    // A full installation is changed to one that reads from the medium. The data copied earlier
    // becomes superfluous and is removed, unless another project in the folder still reads it; the
    // user's files stay in both cases.
    void WhatStaysOnTheMediumIsRemovedHere()
    {
        QFETCH(const bool, isReadByUser);
        TTestInstallation installation;
        TInstCfgList& parameters = installation.parameters;
        const QString folder = parameters.InstallFolder();
        for (const QString& name : {QString("Doku/manual.pdf"), QString("Preise/Preisliste.txt"),
                                    QString("Preise/2026.txt"), QString("NqJava/lib/a.jar")})
            WriteFile(installation.MediumFile(name), "of the catalogue");
        // The user had a manual of that name before, which the first installation sets aside in
        // Backup.
        WriteFile(folder + "/Doku/manual.pdf", "mine");
        // The folder of this list belongs to the programs, so its files stay in the installation
        // in the other mode, too.
        parameters.SetInstallParam(params::SrcDirProgList, "\\NQJAVA\\LIB|ROOT");
        parameters.SetInstallParam(params::UserDocu, "\\DOKU\\manual.pdf");
        parameters.SetFlag(params::MakeHandbuchGroup, true);
        QVERIFY(installation.InstallAll());
        AddOwnData(installation.InstalledFile("Arv.nqk"), "measured: 0.4 mm");
        const QStringList own = OwnData(installation.InstalledFile("Arv.nqk"));
        WriteFile(folder + "/Doku/list.txt", "mine");
        // One price file is overwritten by the user and so no longer counts as the catalogue's.
        WriteFile(folder + "/Preise/2026.txt", "mine");
        const QString ownProject = folder + "/mine.nqk";
        // The copy of the project leads to the data in this folder. Without that data it couldn't
        // be opened any more.
        if (isReadByUser)
            QVERIFY(QFile::copy(installation.InstalledFile("Arv.nqk"), ownProject));

        parameters.SetInstallParam(params::SelectMode, "CD", "1");
        TScriptedPrompts prompts;
        QVERIFY(installation.InstallAll());
        prompts.TakeTexts();
        QCOMPARE(SafeFileExists(folder + "/Data/" + catalogueFileName), isReadByUser);
        QCOMPARE(SafeFileExists(folder + "/Doku/manual.pdf"), isReadByUser);
        QCOMPARE(SafeFileExists(folder + "/Preise/Preisliste.txt"), isReadByUser);
        for (const QString& name : {QString("Doku/list.txt"), QString("Preise/2026.txt"),
                                    QString("NqJava/lib/a.jar"), QString("Backup/Doku/manual.pdf")})
            QVERIFY2(SafeFileExists(folder + u'/' + name), qPrintable(name));
        // The notes are carried over to the project that reads from the medium.
        QCOMPARE(OwnData(installation.InstalledFile("Arv.nqk")), own);
        const TArvConfigXML log(parameters.InstallLogFile());
        const QByteArray link = TSourceFile(log.ReadString("Deinstall\\HandbuchLink")).readAll();
        // The entry for the manual has to follow the file and lead to the medium now.
        QVERIFY2(link.contains(QFileInfo(installation.medium.folder.path()).fileName().toUtf8()), link);
        if (isReadByUser)
            return;

        QVERIFY(installation.InstallAll());  // the log forgets what has gone
        prompts.TakeTexts();
        Uninstall(folder);
        // The user's first manual has come back from Backup to its old place, and the files the
        // catalogue had there are gone.
        QCOMPARE(FilesIn(folder), QStringList({"Doku/list.txt", "Doku/manual.pdf", "LOCAL/Arv.nqk",
                                               "LOCAL/" + userTablesFileName, "Preise/2026.txt"}));
        QCOMPARE(TSourceFile(folder + "/Doku/manual.pdf").readAll(), "mine");
    }

    void AStartFromTheMediumSpeaksTheChosenLanguage()
    {
        TTestInstallation installation;
        installation.parameters.SetInstallParam(params::InstViewerSprache, "FR");
        // Prepares the viewer for a start without an installation, so nothing is copied here.
        TAfterCopy(installation.parameters, installation.config).PrepareStartFromMedium();
        TArvConfig project;
        project.OpenProjectFile(installation.medium.ProjectFile());
        // The language is read after the user's own settings have been laid over the project of
        // the medium.
        project.MountUserFile();
        QCOMPARE(project.GetViewerLanguage(), "FR");
    }

    void ListsOfAMediumStayInsideTheInstallation()
    {
        TTestInstallation installation;
        QVERIFY(installation.Install());
        TInstCfgList& parameters = installation.parameters;
        WriteFile(installation.home.filePath("mine.txt"), "mine");
        WriteFile(installation.InstalledFile("old/page.html"), "old");
        WriteFile(installation.InstalledFile("old.dll"), "old");
        QDir().mkpath(installation.home.filePath("Other"));
        // A link inside the installation that leads out of it. An entry that goes through it would
        // reach a file of the user.
        QFile::link(installation.home.filePath("Other"), installation.InstalledFile("link"));
        WriteFile(installation.home.filePath("Other/kept.txt"), "mine");
        // Just OLD and Old.dll name something that may be moved, although their letters differ in
        // case from the files. The others are empty, stand for the installation itself, lead out
        // of it or name the user's tables.
        parameters.SetInstallParam(params::BlackList,
                                   "|.|..|..\\mine.txt|..\\Other|link\\kept.txt|LOCAL|LOCAL\\" +
                                       userTablesFileName + "|OLD|Old.dll|/");
        MoveListedFilesToBackup(parameters, params::BlackList);
        // The next edition has brought the file again. The second call may not write over the copy
        // in Backup, which has to keep the content "old".
        WriteFile(installation.InstalledFile("old.dll"), "of the next edition");
        MoveListedFilesToBackup(parameters, params::BlackList);
        // Removes the folders that the moves have emptied; it gets the same list, so the same
        // entries have to be passed over.
        RemoveListedFolders(parameters, params::BlackList, {});
        QVERIFY(SafeFileExists(installation.home.filePath("mine.txt")));
        QVERIFY(SafeFileExists(installation.home.filePath("Other/kept.txt")));
        QVERIFY(SafeFileExists(installation.InstalledFile("LOCAL/" + userTablesFileName)));
        QVERIFY(SafeFileExists(installation.InstalledFile("Arv.nqk")));
        QVERIFY(SafeFileExists(installation.InstalledFile("Backup/old/page.html")));
        QCOMPARE(TSourceFile(installation.InstalledFile("Backup/old.dll")).readAll(), QByteArray("old"));
    }

    // The catalogue has moved to a server, and quotes have taken its place.
    void QuotesInThePlaceOfACatalogueAreKept()
    {
        TTestInstallation installation;
        QVERIFY(installation.Install());
        const QString file = installation.InstalledFile("Data/" + catalogueFileName);
        {
            // The quotes come from a database of their own. It is disconnected before its file is
            // copied, so that the copy is complete.
            TTestQuotation quotation;
            quotation.dbs.SetConnected(false);
            QVERIFY(QFile::remove(file) &&
                    QFile::copy(quotation.folder.filePath("Data/" + catalogueFileName), file));
            // Quotes without a project that reads them are a reason to stop, as they could belong
            // to anybody. With the project of the next lines in the folder they are known, and the
            // complaint goes.
            QVERIFY(
                !ComplaintAboutContents(installation.parameters).isEmpty());  // nobody knows whose they are
            QVERIFY(QFile::copy(quotation.config.GetProjectFileName(),
                                installation.parameters.InstallFolder() + "/angebote.ovo"));
        }
        TScriptedPrompts prompts;
        QCOMPARE(ComplaintAboutContents(installation.parameters), QString());
        // The new catalogue needs the name that the quotes have. They have to move, and their
        // project has to follow them.
        QVERIFY(installation.Install());  // the next edition
        prompts.TakeTexts();
        QVERIFY(!HoldsQuotes(file));
        TOrderArvConfig config;
        QVERIFY(config.OpenProjectFile(installation.InstalledFile("angebote.ovo")));
        TOrderArvDbs quotes(config);
        quotes.Reconnect();
        // The project opens the quotes at their new place with all five of them.
        QCOMPARE(quotes.GetTableRecordCount(ORDERTAB), 5);
        quotes.SetConnected(false);

        // Puts the quotes back in the place of the catalogue, for the removal this time. The copy
        // gets another name first and is renamed once the old file is gone.
        const QString folder = config.Read(keys::AdsTableDataFolder);
        QVERIFY(QFile::copy(folder + u'/' + catalogueFileName, file + ".neu") && QFile::remove(file) &&
                QFile::rename(file + ".neu", file));
        TUninstallation uninstallation(installation.parameters.InstallFolder());
        uninstallation.RemoveFiles();
        uninstallation.RemoveFolders();
        // The removal finds quotes under the name of an installed file and has to keep them. They
        // are reported by HasKeptQuotes and not as something that couldn't be deleted.
        QVERIFY(HoldsQuotes(file));
        QVERIFY(uninstallation.HasKeptQuotes());
        QCOMPARE(uninstallation.Leftovers(), QStringList());  // which the user is told to delete
    }

    void WhatStaysBehindALinkIsNamed()
    {
        TTestInstallation installation;
        QVERIFY(installation.Install());
        const QString disk = installation.home.filePath("disk");
        const QString folder = installation.InstalledFile("Pictures");
        // The user has moved the pictures to another disk and left a link. The removal doesn't
        // follow it, and names the files there by their real path so that he can find them.
        QVERIFY(QDir().rename(folder, disk) && QFile::link(disk, folder));
        TUninstallation uninstallation(installation.parameters.InstallFolder());
        uninstallation.RemoveFiles();
        uninstallation.RemoveFolders();
        QCOMPARE(uninstallation.Leftovers(), CollectFiles(disk, {}, TSearchMode::FullPathsInTree));
        // The user has written no notes, so none may be reported as kept.
        QVERIFY(!uninstallation.HasKeptNotes());
    }

    // The next installation would take them for today's.
    void NotesFromBeforeTheMoveToAServerAreSetAside()
    {
        TTestInstallation installation;
        QVERIFY(installation.Install());
        const QString project = installation.InstalledFile("Arv.nqk");
        AddOwnData(project, "before the move");
        {
            TArvConfig config;
            QVERIFY(config.OpenProjectFile(project));
            // From here on the notes are kept on a server, and the tables in LOCAL are an old
            // state.
            config.Write(keys::DatabaseType, "MySQLNative");
        }
        TUninstallation uninstallation(installation.parameters.InstallFolder());
        uninstallation.RemoveFiles();
        uninstallation.RemoveFolders();
        QVERIFY(uninstallation.HasNotesOnServer());
        const QStringList kept = uninstallation.OtherFiles();
        // One file is left, the table of notes under a new name in Backup. In LOCAL the next
        // installation would find it and take it over.
        QCOMPARE(kept.size(), 1);
        QVERIFY2(kept[0].startsWith(installation.InstalledFile("Backup/BEST_H_")), qPrintable(kept[0]));
    }

    void OnlyTheSameCatalogueFindsWhatARemovedOneHasLeft()
    {
        // DEMO is the identifier of the catalogue that was installed first, GAMMA that of another
        // one. Notes left in LOCAL may be taken over by the same catalogue alone.
        for (const QString& next : QStringList{"DEMO", "GAMMA"}) {
            TTestInstallation installation;
            QVERIFY(installation.Install());
            const QString project = installation.InstalledFile("Arv.nqk");
            // What a fresh installation holds is noted before the user adds something, since this
            // is what another catalogue has to show.
            const QStringList shipped = OwnData(project);
            AddOwnData(project, "mine");
            const QStringList own = OwnData(project);
            TUninstallation uninstallation(installation.parameters.InstallFolder());
            uninstallation.RemoveFiles();
            uninstallation.RemoveFolders();
            QVERIFY(uninstallation.HasKeptNotes());
            // The kept notes are reported by HasKeptNotes alone, so they appear in neither of the
            // two lists.
            QCOMPARE(uninstallation.OtherFiles() + uninstallation.Leftovers(), QStringList());
            installation.config.Write(keys::CatalogIdentifier, next);
            QVERIFY(installation.Install());
            QCOMPARE(OwnData(project), next == "DEMO" ? own : shipped);
            // The notes of the first catalogue aren't deleted when another one is installed, but
            // set aside in Backup. With the same catalogue there is nothing to set aside.
            QCOMPARE(QFileInfo::exists(installation.InstalledFile("Backup")), next != "DEMO");
            QCOMPARE(ListFolder(installation.InstalledFile("LOCAL"), {}), QStringList(userTablesFileName));
        }
    }

    void AnOldLogIsReadToo()
    {
        const QTemporaryDir folder;
        QByteArray entries;
        for (int i = 0; i < 3; ++i) {
            // The names hold a vertical bar and a number sign, which may not be taken for
            // separators when the log is read.
            const QString path = folder.filePath(QString("file %1|#").arg(i));
            WriteFile(path, "installed");
            // Such a log keeps the files as <F0>, <F1> and so on, with a letter s before the path
            // that isn't part of it.
            entries +=
                "<F" + QByteArray::number(i) + ">s" + path.toUtf8() + "</F" + QByteArray::number(i) + ">";
        }
        WriteFile(
            folder.filePath("Uninstall.log"),
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<TELLMAR Version=\"1.1\"><Files Count=\"3\">" +
                entries + "</Files></TELLMAR>");
        TUninstallation uninstallation(folder.path());
        QVERIFY(uninstallation.HasLog());
        uninstallation.RemoveFiles();
        uninstallation.RemoveFolders();
        QCOMPARE(uninstallation.Leftovers(), QStringList());

        // XML distinguishes capitals, so a document that begins with <?XML is not valid. The
        // removal has to treat it as missing instead of working with an empty list.
        WriteFile(folder.filePath("Uninstall.log"),
                  "<?XML version=\"1.0\" encoding=\"UTF-8\"?>\r\n<TELLMAR/>");
        QVERIFY(!TUninstallation(folder.path()).HasLog());
    }
};

ORVANE_TEST(TInstallationTest)
#include "installation_test.moc"
