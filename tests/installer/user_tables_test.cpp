/*
 * Installs over a catalogue in which somebody has worked, and checks that notes, orders and prices
 * outlast updates, aborts, kills, full disks and damaged files. Most tests follow one path:
 * TUsedInstallation installs and adds rows, the test disturbs or repeats the installation, and
 * OwnData is compared with the rows read before. TKiller and IsKilledAt run an installation in a
 * child process and end it at a chosen step. The tests share no installation, so their order
 * doesn't matter.
 */
#include "installer/setup/user_tables.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/installed_tables.h"
#include "database/last_prices.h"
#include "database/price_marks.h"
#include "database/shipped_prices.h"
#include "database/transfer/table_conversion.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/user_name.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/medium_copy.h"
#include "installer/test_installation.h"
#include "old_drivers/apollo_engine.h"
#include "support/child_process.h"
#include "support/full_disk.h"
#include "support/ordinary_rights.h"
#include "support/python_script.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <filesystem>
#include <sys/wait.h>

namespace {

// Has 40 times 36 characters and the 4 of "Ende", 1,444 in all. The umlaut, markup signs, tab and
// line breaks show whether a conversion changes the text, and the last word whether it is cut.
const QString longNote = QString("Lagerspiel prüfen & <nachstellen>\r\n\t").repeated(40) + "Ende";

// An installation in which somebody has worked.
struct TUsedInstallation : TTestInstallation
{
    // Throws on failure, because a QVERIFY would merely leave the constructor and let the test go
    // on. The rows are read back after they are added, so before holds them as they are stored.
    TUsedInstallation()
    {
        if (!Install())
            throw std::logic_error("not installed");
        AddOwnData(Project(), longNote);
        before = OwnData(Project());
    }

    QString Project() const { return InstalledFile("Arv.nqk"); }

    QStringList before;
};

// Counts the steps of an installation, and kills the program at one of them.
class TKiller : public TUserPrompts
{
public:
    explicit TKiller(int step) : m_step(step) { Install(this); }

    // The killer made with step 1 strikes at the first call. SIGKILL can't be handled, so no
    // destructor or cleanup of the installer runs after it.
    void Count()
    {
        if (--m_step == 0)
            raise(SIGKILL);
    }

    void Tell(const QString&, TPromptKind) override { Count(); }
    // Takes the proposed button and is not counted as a step.
    TPromptButton Ask(const QString&, TPromptKind, TPromptButtons, TPromptButton button) override
    {
        return button;
    }
    std::unique_ptr<TProgressPrompt> StartProgress(const QString&, bool) override
    {
        // Counts when the progress starts, at each change and when it ends, so a kill can also
        // fall between two phases of the installation.
        struct TProgress : TProgressPrompt
        {
            explicit TProgress(TKiller& owner) : killer(owner) { killer.Count(); }
            ~TProgress() override { killer.Count(); }
            void SetMessage(const QString&) override {}
            void SetProgress(int, int) override { killer.Count(); }
            bool IsCancelled() override { return false; }
            TKiller& killer;
        };
        return std::make_unique<TProgress>(*this);
    }
    std::optional<TLogin> AskLogin(const QString&, const TLogin&,
                                   const std::function<QString(const TLogin&)>&) override
    {
        return {};
    }

private:
    int m_step;
};

// True if the child was ended by a signal. False means that the installation has fewer steps than
// asked for and ran to its end, which tells the caller to stop.
bool IsKilledAt(int step, TUsedInstallation& installation)
{
    const pid_t process = StartProcess([&] {
        TKiller killer(step);
        TMediumCopy work(installation.parameters, installation.config);
        // Started files and their progress count as well, as the copying may go on for long
        // without a prompt.
        QObject::connect(&work, &TInstallWork::FileStarted, [&] { killer.Count(); });
        QObject::connect(&work, &TInstallWork::FileProgress, [&] { killer.Count(); });
        work.Run();
    });
    int status = 0;
    waitpid(process, &status, 0);
    return WIFSIGNALED(status);
}

}  // namespace

class TUserTablesTest : public QObject
{
    Q_OBJECT

private slots:
    // Matters to TheFileMayLieOnAnotherDisk, which takes the right to write from a folder; root
    // could write there all the same.
    void initTestCase() { KeepOrdinaryRights(); }

    // Installs twice over the used installation: once as it is, and once with an unreadable
    // project file, from which the place of the tables can't be learnt.
    void AnUpdateKeepsAllRows()
    {
        TUsedInstallation installation;
        QVERIFY(installation.before.join(u'\n').contains("Ende"));
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        QCOMPARE(OwnData(installation.Project()), installation.before);
        QVERIFY(prompts.TakeTexts().size() >= 2);
        // The working folder of an update must not be left behind.
        QVERIFY(!QFileInfo::exists(installation.InstalledFile("~Update")));

        WriteFile(installation.Project(), "damaged");  // which a new installation repairs
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    void AnEditionOfAnOlderDataVersionKeepsAllRows()
    {
        TUsedInstallation installation;
        TScriptedPrompts prompts;
        // Each version is installed over the result of the one before, so the rows are converted
        // down to 15 and back up to 41. They are compared after the last step only, when the
        // tables have the newest form again.
        for (const int dataVersion : {31, 24, 15, 41}) {
            installation.config.SetDataVersion(dataVersion);
            installation.config.WriteDataBaseDescription(DeclareBuiltInTables(dataVersion));
            QVERIFY2(installation.Install(), qPrintable(QString::number(dataVersion)));
        }
        prompts.TakeTexts();
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    void AKilledUpdateKeepsAllRows()
    {
        TUsedInstallation installation;
        int step = 1;
        // Goes through steps 1, 21, 41, 61, 67, 73 and so on, until an installation is no longer
        // killed. Each round starts from what the killed one left behind, so the rows must also
        // survive repeated kills.
        for (; IsKilledAt(step, installation); step += step < 60 ? 20 : 6)  // the rows move near the end
            QCOMPARE(OwnData(installation.Project()), installation.before);
        // Proves that the loop got as far as the fine steps, and didn't end early because the
        // installation had become shorter.
        QVERIFY(step > 60);
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    void AnAbortedUpdateKeepsAllRows_data()
    {
        QTest::addColumn<int>("fileCount");
        QTest::newRow("while notes and orders are being saved") << 0;
        QTest::newRow("while files are being copied") << 20;
    }
    void AnAbortedUpdateKeepsAllRows()
    {
        QFETCH(int, fileCount);
        TUsedInstallation installation;
        TScriptedPrompts prompts;
        // In the first case the progress prompt is cancelled before any file is copied. The second
        // leaves the prompt alone and aborts when the 20th file starts.
        if (fileCount == 0)
            prompts.CancelProgressAfter(1);
        TMediumCopy work(installation.parameters, installation.config);
        int count = 0;
        connect(&work, &TInstallWork::FileStarted, [&] {
            if (++count == fileCount)
                work.RequestAbort();
        });
        QVERIFY(!work.Run());
        // No further file may start after the abort: 0 means that the copying was never reached,
        // 20 that the 21st file didn't follow.
        QCOMPARE(count, fileCount);
        prompts.TakeTexts();
        QCOMPARE(OwnData(installation.Project()), installation.before);
        const TArvConfigXML log(installation.parameters.InstallLogFile());
        QCOMPARE(ReadInstallLogList(log, logErrorTexts), {"!!Abbruch durch Anwender."});
        // What was installed before is still known, so that it can be uninstalled.
        QVERIFY(ReadInstallLogList(log, logFiles).contains(installation.Project()));
    }

    void KeptPricesTellTheirLastUpdate()
    {
        TTestInstallation installation;
        installation.config.Write(keys::KeepsOwnPrices, true);
        QVERIFY(installation.Install());
        TArvConfig installed;
        installed.OpenProjectFile(installation.InstalledFile("Arv.nqk"));
        // Notes an update if the number isn't 0, and reads the mark in either case. The connection
        // ends with the call, so the tables are closed when the next installation comes.
        const auto lastUpdate = [&](int noted) {
            TArvDbs dbs(installed);
            dbs.SetConnected(true);
            if (noted != 0)
                WritePriceMark(dbs, TPriceMark::Update, noted);
            return ReadPriceMark(dbs, TPriceMark::Update);
        };
        QCOMPARE(lastUpdate(12), 12);
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        // With 0 nothing is written, so the 12 has to come from before the second installation.
        QCOMPARE(lastUpdate(0), 12);
    }

    // User tables of an earlier edition can turn up again, for example from a backup, and their
    // prices must then be recognised as not belonging to the installed catalogue.
    void PricesOfAnotherEditionAreKnown()
    {
        TTestInstallation installation;
        TScriptedPrompts prompts;
        const QString tables = installation.InstalledFile("LOCAL/" + userTablesFileName);
        const QString backup = installation.home.filePath("backup");
        TArvConfig installed;
        // Makes a new edition by adding a price to the medium, and installs it. The inner block
        // closes the medium's tables before they are copied. After a regular installation the
        // prices count as those of this edition.
        const auto installNext = [&](const QString& price) {
            {
                TArvDbs medium(installation.config);
                medium.SetConnected(true);
                medium.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, price}}));
            }
            installation.config.OpenProjectFile(installation.medium.ProjectFile());
            QVERIFY(installation.InstallAll());
            prompts.TakeTexts();
            installed.OpenProjectFile(installation.InstalledFile("Arv.nqk"));
            QVERIFY(!HasPricesOfOtherEdition(installed, tables));
        };
        // Puts the user tables of the first edition in place and tells whether they are noticed.
        // QFile::copy doesn't overwrite, hence the removal before it.
        const auto putBack = [&] {
            return QFile::remove(tables) && QFile::copy(backup, tables) &&
                   HasPricesOfOtherEdition(installed, tables);
        };
        installNext("1");
        QVERIFY(QFile::copy(tables, backup));
        // The backup is still of the installed edition here. After the second edition is
        // installed, the same file counts as foreign.
        QVERIFY(!putBack());
        installNext("2");
        QVERIFY(putBack());
        {
            TArvDbs dbs(installed);
            dbs.SetConnected(true);
            // Noting the last prices settles the difference, so the same tables are no longer
            // reported.
            NoteLastPrices(dbs, {"12"});
        }
        QVERIFY(!HasPricesOfOtherEdition(installed, tables));

        // Where the users keep their own prices, even the tables from two editions ago are not
        // reported.
        installation.config.Write(keys::KeepsOwnPrices, true);
        installNext("3");
        QVERIFY(!putBack());
    }

    // The new edition declares the note text with 50 characters, while the stored one has 1,444.
    // The installation has to keep the larger field, or the text would be cut.
    void NoFieldGetsLessRoom()
    {
        TUsedInstallation installation;
        {
            TArvConfig newEdition;
            newEdition.OpenProjectFile(installation.medium.ProjectFile());
            TArvDataBaseDescription description = newEdition.BuildDataBaseDescription();
            TArvDataBaseField& text = *description.tables.Find(NOTIZ)->fields.Find(NOTIZ::N_TEXT);
            text.SetDataType(TDataType::Text);
            text.SetLength(50);
            newEdition.WriteDataBaseDescription(description);
        }
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    // The limits rise so that the failure comes in a later phase each time. The attachment alone
    // has 100,003 bytes, so tables that hold it can't fit into a file of 50,000.
    void AFailureKeepsAllRows_data()
    {
        QTest::addColumn<int>("largestFile");
        QTest::newRow("no room for the saved tables") << 50'000;
        QTest::newRow("no room for the new tables") << 150'000;
        QTest::newRow("no room for the catalogue") << 1'000'000;
    }

    void AFailureKeepsAllRows()
    {
        QFETCH(const int, largestFile);
        TUsedInstallation installation;
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        {
            // The limit ends with this block, before the rows are read again.
            const TFullDisk disk{rlim_t(largestFile)};
            QVERIFY(!installation.Install());
        }
        prompts.TakeTexts();
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    // LOCAL becomes a link into another file system, where a file can't be brought into place by
    // renaming it from the installation folder.
    void TheFileMayLieOnAnotherDisk()
    {
        TUsedInstallation installation;
        const QTemporaryDir share("/dev/shm/XXXXXX");
        const QString folder = installation.InstalledFile("LOCAL");
        std::filesystem::copy(folder.toStdString(), share.path().toStdString());
        QVERIFY(QDir(folder).removeRecursively() && QFile::link(share.path(), folder));
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        QCOMPARE(OwnData(installation.Project()), installation.before);
        QVERIFY(QFileInfo(folder).isSymLink());
        // Hidden files are listed too, so a temporary file left beside the tables would be found.
        QCOMPARE(QDir(share.path()).entryList(QDir::Files | QDir::Hidden), {userTablesFileName});

        WriteFile(installation.MediumFile("page.txt"), "of the next edition");
        // Without the right to write there, the user tables can't be replaced. The installation
        // must then fail before it copies page.txt, or new files would stand beside old tables.
        QFile::setPermissions(share.path(), QFile::ReadOwner | QFile::ExeOwner);
        QVERIFY(!installation.Install());
        QFile::setPermissions(share.path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        prompts.TakeTexts();
        QVERIFY(!SafeFileExists(installation.InstalledFile("page.txt")));
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    void NothingIsInstalledWhileItsDiskIsAway_data()
    {
        QTest::addColumn<QString>("folder");
        for (const QString& folder : QStringList{"LOCAL", "Data"})
            QTest::newRow(qPrintable(folder)) << folder;
    }

    // An empty folder in place of a filled one looks like a mount point whose disk is not there.
    // The user is asked, and the prompt has to name the folder.
    void NothingIsInstalledWhileItsDiskIsAway()
    {
        QFETCH(const QString, folder);
        TUsedInstallation installation;
        const QString place = installation.InstalledFile(folder);
        const QString disk = installation.home.filePath("disk");
        QVERIFY(QDir().rename(place, disk) && QDir().mkdir(place));
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        QVERIFY(!installation.Install());
        QVERIFY(prompts.TakeTexts().value(0).contains(place));
        // rmdir removes empty folders only, so this also proves that the refused installation
        // wrote nothing into it.
        QVERIFY(QDir().rmdir(place) && QDir().rename(disk, place));
        QCOMPARE(OwnData(installation.Project()), installation.before);
        // Now the folder is really empty, and after a Yes the installation has to go on and fill
        // it.
        QVERIFY(QDir(place).removeRecursively() && QDir().mkdir(place));
        prompts.Answer(PromptYes);
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        QVERIFY(!QDir(place).isEmpty());
    }

    // With a No the installation fails and leaves the unreadable file where it is. With a Yes it
    // goes on with new tables and keeps the old file in Backup, exactly once.
    void ADamagedFileIsPutAsideOnlyWhenTheUserWantsThat()
    {
        TUsedInstallation installation;
        const QString userFile = installation.InstalledFile("LOCAL/" + userTablesFileName);
        WriteFile(userFile, "this is no database, but may be all that is left of one");
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        QVERIFY(!installation.Install());
        QCOMPARE(TSourceFile(userFile).readAll().left(4), QByteArray("this"));

        prompts.Answer(PromptYes);
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        QVERIFY(!OwnData(installation.Project()).isEmpty());  // those of the medium
        const QStringList kept = CollectFiles(installation.InstalledFile("Backup"), userTablesFileName,
                                              TSearchMode::FullPathsInTree);
        QCOMPARE(kept.size(), 1);
        QCOMPARE(TSourceFile(kept[0]).readAll().left(4), QByteArray("this"));
    }

    // The folder stays in use for the whole test, so the Retry meets the same obstacle and asks
    // again; the Cancel then ends the installation with a single entry in the log.
    void AnOpenCatalogueIsNotReplaced()
    {
        TUsedInstallation installation;
        const TFolderUse viewer(installation.InstalledFile("DATA"), TFolderUse::Shared);
        TScriptedPrompts prompts;
        prompts.Answer(PromptRetry);
        prompts.Answer(PromptCancel);
        QVERIFY(!installation.Install());
        prompts.TakeTexts();
        const TArvConfigXML log(installation.parameters.InstallLogFile());
        QCOMPARE(ReadInstallLogList(log, logErrorTexts),
                 {"!!Datei wird evt. von einem anderen Programm benutzt."});
    }

    // The uninstaller deletes tables that are as they were installed.
    void WhatIsWrittenUntilTheViewerClosesCounts()
    {
        struct TLastNote : TScriptedPrompts
        {
            // Plays the user who closes the viewer while the question is open, after writing a
            // last note. The note is thus younger than anything that was read before the question.
            TPromptButton Ask(const QString&, TPromptKind, TPromptButtons, TPromptButton proposed) override
            {
                viewer.reset();
                AddNote(project, "the first one");
                return proposed;
            }
            std::optional<TFolderUse> viewer;
            QString project;
        };
        TTestInstallation installation;
        QVERIFY(installation.Install());
        TLastNote prompts;
        prompts.project = installation.InstalledFile("Arv.nqk");
        prompts.viewer.emplace(installation.InstalledFile("DATA"), TFolderUse::Shared);
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        // The viewer is closed in Ask alone, so this shows that the question was really put.
        QVERIFY(!prompts.viewer);
        // Nobody had written before, so the note is the one difference. If the state were taken
        // before the question, the tables would count as untouched and the uninstaller would
        // delete it.
        QVERIFY(!AreTablesAsInstalled(TArvConfigXML(installation.parameters.InstallLogFile()),
                                      installation.InstalledFile("LOCAL/" + userTablesFileName)));
    }

    // What a viewer had half written when it died is taken back, as the viewer would do it.
    void AJournalIsPlayedBackFirst()
    {
        TUsedInstallation installation;
        const QString userFile = installation.InstalledFile("LOCAL/" + userTablesFileName);
        const pid_t viewer = StartProcess([&] {
            TArvConfig config;
            config.OpenProjectFile(installation.Project());
            TArvDbs dbs(config);
            dbs.GetDataBase().Connect({}, false);
            dbs.StartTransaction();
            // With room for a single page, SQLite has to write changed pages to the file before
            // the transaction ends. The kill then leaves a half changed file and the journal that
            // can undo it.
            dbs.OpenSqlQuery("pragma main.cache_size = 1");
            dbs.EmptyTable(BEST_H);
            for (int i = 0; i < 3000; ++i)
                dbs.InsertRecord(BEST_H,
                                 MakeRecord({{BEST_H::B_USER, "x"}, {BEST_H::B_SATZID, QString::number(i)}}));
            raise(SIGKILL);
        });
        QVERIFY(!WaitForSuccess(viewer));
        // Without a journal there would be nothing to play back, and the test would pass without
        // showing anything.
        QVERIFY(QFileInfo::exists(userFile + "-journal"));
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        QCOMPARE(OwnData(installation.Project()), installation.before);
    }

    // The installer, which may run for all users, can't tell whose they are.
    void OrdersWithoutAUserGetTheOneOfTheNextViewer()
    {
        TUsedInstallation installation;
        // Opens the installed project as a program of the given data version would. The connection
        // is closed when the work is done, so the installation can follow.
        const auto withDatabase = [&](int dataVersion, const auto& work) {
            TArvConfig config;
            QVERIFY(config.OpenProjectFile(installation.Project()));
            config.SetDataVersion(dataVersion);
            TArvDbs dbs(config);
            dbs.GetDataBase().Connect({}, false);
            work(dbs);
        };
        // Leaves a table of orders that has just the number, as there was no field for the user.
        withDatabase(25, [](TArvDbs& dbs) {
            TArvDataBaseTable orders(BEST_H, {}, false);
            orders.fields.Add(TArvDataBaseField(BEST_H::B_SATZID, 5, TDataType::Text));
            dbs.CreateTable(orders);
            dbs.InsertRecord(BEST_H, MakeRecord({{BEST_H::B_SATZID, "00077"}}));
        });
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        withDatabase(41, [](TArvDbs& dbs) {
            // The installer has left the field out. ConvertTable, which runs for the viewer, adds
            // it and fills in the current user.
            QVERIFY(!dbs.FieldExists(BEST_H, BEST_H::B_USER));
            QVERIFY(ConvertTable(dbs, BEST_H, false));
            QCOMPARE(dbs.ReadAllRecords(BEST_H).GetRecord(0).GetValue(BEST_H::B_USER), GetCurrentUserName());
        });
    }

    // The tables of an earlier edition, as other programs write dBASE files
    void AnEarlierApolloInstallationKeepsAllRows()
    {
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        // QFile::copy creates no folders, so the path has to exist before the project is copied.
        QVERIFY(QDir().mkpath(folder + "/LOCAL"));
        QVERIFY(QFile::copy(installation.medium.ProjectFile(), folder + "/Arv.nqk"));
        {
            TArvConfig earlier;
            QVERIFY(earlier.OpenProjectFile(folder + "/Arv.nqk"));
            earlier.Write(keys::DatabaseType, "APOLLO");
            TApolloFolders{folder + "/DATA", folder + "/LOCAL"}.Write(earlier);
        }
        // The tables are written by a dBASE library for Python, in code page 1252 and with a memo
        // field for the long text. Deleting a dBASE row only marks it, so "gelöscht" is still in
        // the file and the conversion has to pass over it.
        QVERIFY(RunPython(folder + "/LOCAL", R"(
import dbf
notes = dbf.Table('NOTIZ.DBF', 'N_SPRACH C(3); N_KVARI C(24); N_LFDNR C(5); N_TITEL C(50); N_TEXT M',
                  dbf_type='db3', codepage='cp1252')
notes.open(dbf.READ_WRITE)
notes.append(('DE', '4711', '001', 'Gehäuse', 'Lagerspiel prüfen ' * 40 + 'Ende'))
notes.append(('DE', '4711', '002', 'gelöscht', None))
dbf.delete(notes[1])
orders = dbf.Table('BEST_H.DBF', 'B_SATZID C(5); B_USER C(50); B_BETREFF C(50)', dbf_type='db3', codepage='cp1252')
orders.open(dbf.READ_WRITE)
orders.append(('00077', 'me', 'Bestellung für März'))
)"));
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        const QString rows = OwnData(folder + "/Arv.nqk").join(u'\n');
        // The umlauts test the code page, and the end of the long text shows that the memo was
        // read to its last word.
        for (const QString& text :
             QStringList{"N_TITEL=Gehäuse", "prüfen Ende", "B_BETREFF=Bestellung für März"})
            QVERIFY2(rows.contains(text), qPrintable(rows));
        QVERIFY(!rows.contains("gelöscht"));
        // The old table stays where it was, beside the new file.
        QVERIFY(SafeFileExists(folder + "/LOCAL/NOTIZ.DBF"));
    }

    // A catalogue that was copied by hand has no log, and may have its tables elsewhere.
    void TablesWithoutALogAreKeptToo()
    {
        TTestInstallation installation;
        const QString folder = installation.parameters.InstallFolder();
        // The copy creates the installation folder itself, and no installer has run there, so the
        // installation that follows finds tables but no log that would name them.
        std::filesystem::copy(installation.medium.folder.path().toStdString(), folder.toStdString(),
                              std::filesystem::copy_options::recursive);
        AddOwnData(folder + "/ARV.NQK", longNote);
        const QStringList before = OwnData(folder + "/ARV.NQK");
        TScriptedPrompts prompts;
        QVERIFY(installation.Install());
        prompts.TakeTexts();
        QCOMPARE(OwnData(folder + "/ARV.NQK"), before);
        // The rows must not only be readable but lie in the usual place after the installation.
        QVERIFY(SafeFileExists(folder + "/LOCAL/" + userTablesFileName));
    }
};

ORVANE_TEST(TUserTablesTest)
#include "user_tables_test.moc"
