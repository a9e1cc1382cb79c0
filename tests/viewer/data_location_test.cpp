/*
 * Checks where a user's lists, notes and prices are kept, and that none gets lost, doubled or
 * brought back, when the catalogue's tables are read-only, away, on a disc, followed by another
 * edition or moved to a server. The tests build throwaway installations with TTestProject and
 * start the data part of the viewer with TRun. Between starts they change rights, file dates,
 * folders or settings, then compare what a later start shows with what an earlier one wrote. Many
 * of these runs are temporaries that end with their statement, so the order of the statements is
 * the order of the starts. TScriptedPrompts answers questions and hands out their texts.
 */
#include "viewer/data_run.h"

#include "database/database_keys.h"
#include "database/installed_tables.h"
#include "database/last_prices.h"
#include "database/price_marks.h"
#include "database/shipped_prices.h"
#include "database/transfer/copied_items.h"
#include "database/transfer/sent_rows.h"
#include "database/transfer/table_conversion.h"
#include "database/transfer/user_computers.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/user_name.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"
#include "sql/many_keys.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "updates/update_database.h"
#include "updates/update_folder.h"
#include "updates/update_imports.h"
#include "updates/updates_keys.h"
#include "viewer/earlier_prices.h"
#include "viewer/lists_on_server.h"
#include "viewer/own_tables.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <filesystem>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// Joins the tables of all kinds of user items into one flat list. Tests go through it to convert
// the tables of a run whose real ones are out of reach.
QStringList UserItemTables()
{
    QStringList tables;
    for (const TUserItemKind& kind : UserItemKinds())
        tables += kind.tables;
    return tables;
}

// The user's tables of an installation, in its LOCAL folder on a share
struct TShare
{
    explicit TShare(TTestProject& project)
        : link(project.folder.filePath("LOCAL")),
          folder(project.folder.filePath("share"))
    {
        // The connection is closed first because the file is moved below. The log has to be
        // written before that move, too, since it is given the path that the file then leaves.
        project.dbs.SetConnected(false);
        TArvConfigXML log(project.folder.filePath("Uninstall.log"));
        NoteInstalledTables(log, ShippedFile(project));
        QDir().mkdir(folder);
        QFile::rename(ShippedFile(project), folder + "/BEST_H.adt");
        // The configuration gets the link and not the folder. When the folder is renamed, the link
        // stays and leads nowhere, which is how a share that is out of reach looks. Messages
        // therefore name the link.
        QFile::link(folder, link);
        project.config.Write(keys::AdsTableLocalFolder, link);
    }
    // Moves the folder aside, or back, by renaming it. Calls have to alternate, as a second one
    // with the same value finds nothing to rename and fails. A failing QVERIFY leaves only this
    // helper; the test goes on with the failure noted.
    void SetAway(bool isAway) const
    {
        QVERIFY(isAway ? QDir().rename(folder, folder + ".off") : QDir().rename(folder + ".off", folder));
    }

    const QString link;
    const QString folder;
};

// Sets the file's date to a number of days from now, negative ones for the past. Whole days put it
// clearly before or after anything that a test writes meanwhile. Append mode keeps the content,
// and the file has to be open for setFileTime() to work.
void SetDate(const QString& fileName, int daysFromNow)
{
    QFile file(fileName);
    QVERIFY(file.open(QFile::Append));
    QVERIFY(file.setFileTime(QDateTime::currentDateTime().addDays(daysFromNow), QFile::FileModificationTime));
}

}  // namespace

class TDataLocationTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs once before the tests. Many of them take away rights and expect this to have an effect,
    // which it wouldn't have for root.
    void initTestCase() { KeepOrdinaryRights(); }

    // With write access CdStart stays false. Once the file is read-only, a start works on a copy
    // in the user's local folder and sets CdStart. The note of the temporary run goes into that
    // copy, where the second run finds it beside the one price of the catalogue.
    void TablesThatCannotBeWrittenAreCopiedAndKept()
    {
        TTestProject project;
        QVERIFY(!TRun(project).config.CdStart);
        QFile::setPermissions(ShippedFile(project), QFile::ReadOwner);
        TRun(project).AddNote();

        TRun second(project);
        QVERIFY(second.config.CdStart);
        QCOMPARE(second.dbs.GetTableRecordCount(NOTIZ), 1);
        QCOMPARE(second.dbs.GetTableRecordCount(PREISE), 1);
        second.dbs.SetConnected(false);

        const QString own = second.config.GetLocalDatabaseDir() + "/BEST_H.adt";
        // An empty file in place of the copy has to be reported with its path, not taken for a
        // user without notes. When it is removed, the next start makes a new copy, which has the
        // price again.
        WriteTextToFile(own, {});
        TScriptedPrompts prompts;
        TRun third(project);
        QVERIFY(prompts.TakeTexts().value(0).contains(own));
        QVERIFY(QFile::remove(own));
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(PREISE), 1);
    }

    void WhatTheAdministratorHasWrittenStaysHisOwn()
    {
        TTestProject project;
        project.config.Write(keys::InstallationTime, "1");
        // Writes a note and a list under the same number, so both kinds of items go through the
        // same steps.
        const auto write = [&](const QString& number, const QString& text) {
            project.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, number}, {NOTIZ::N_TEXT, text}}));
            project.dbs.InsertRecord(BEST_H, MakeRecord({{BEST_H::B_SATZID, number}}));
        };
        write("1", "the maker's");
        // The order decides who owns what: number 1 is in the tables now and is recorded as
        // installed, number 2 comes later and isn't. The new text of note 1 doesn't make it the
        // administrator's, so a user gets it with the correction.
        TCopiedItems::OfInstalled(project.dbs).Write(project.dbs);
        write("2", "the administrator's");
        project.dbs.UpdateRecord(NOTIZ, {{NOTIZ::N_LFDNR, "1"}},
                                 MakeRecord({{NOTIZ::N_TEXT, "the maker's, corrected"}}));
        project.dbs.SetConnected(false);
        const std::string file = ShippedFile(project).toStdString();
        // Giving the file to another user makes the administrator and the one who starts the
        // viewer two persons. gid_t(-1) leaves the group as it is.
        if (chown(file.c_str(), 65534, gid_t(-1)) != 0)
            QSKIP("Only root can act as two users");
        for (const int start : {1, 2}) {
            TRun run(project);
            QVERIFY(run.config.CdStart);
            QCOMPARE(run.dbs.GetTableRecordCount(BEST_H), 1);
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
            QCOMPARE(run.dbs.OpenTable(NOTIZ).ReadQueryField(NOTIZ::N_TEXT), "the maker's, corrected");
            // Rows copied from the catalogue don't count as changes by the user.
            QVERIFY(!HasChanged(run.dbs));
            if (start == 1) {  // who has none gets those that the file has by then
                for (const QString& table : {NOTIZ, BEST_H})
                    run.dbs.EmptyTable(table);
                // A day ahead makes the file newer than the user's copy. The second start then has
                // a reason to look into it again, and must still leave out number 2.
                std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now() + 24h);
            }
        }
    }

    // Without any rights on the folder, its files can't be seen, which is easily mistaken for a
    // folder without tables. The start has to name the folder instead of going on with empty ones.
    void TablesInAFolderThatCannotBeReadAreNotEmpty()
    {
        TTestProject project;
        const QString folder = project.folder.filePath("LOCAL");
        QVERIFY(QDir().mkdir(folder) && QFile::setPermissions(folder, {}));
        project.config.Write(keys::AdsTableLocalFolder, folder);
        TArvConfig config;
        // This test does without TRun and calls SetUpDataLocation() itself, so the project file
        // and the user's file have to be opened by hand before it.
        config.OpenProjectFile(project.File());
        config.MountUserFile();
        TScriptedPrompts prompts;
        TDataLocation().SetUpDataLocation(config);
        QVERIFY(prompts.TakeTexts().value(0).contains(folder));
    }

    void WhatIsWrittenWhileTheTablesAreAwayComesAlongLater()
    {
        TTestProject project;
        const TShare share(project);
        TRun(project).AddNote();
        // Starts once while the share is away, answers the question, and writes a note into the
        // tables that stand in. The share is still away afterwards, so the caller has to bring it
        // back.
        const auto runAway = [&](TPromptButton answer, const QString& note) {
            share.SetAway(true);
            TScriptedPrompts prompts;
            prompts.Answer(answer);
            TRun run(project);
            QVERIFY(prompts.TakeTexts().value(0).contains(share.link));
            // The tables that wait are converted before the note is written. Bringing them home
            // later has to work with converted tables as well.
            for (const QString& table : UserItemTables())
                ConvertTable(run.dbs, table, false);
            run.AddNote(note);
        };
        // Note 1 lies on the share. Each round adds one, so the number of the note is also the
        // expected count: 2 after the first round, 3 after the second. A round that delivered its
        // notes twice would give more.
        for (const QString& note : QStringList{"2", "3"}) {
            runAway(PromptNo, note);
            share.SetAway(false);
            QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), note.toInt());
        }
        // With Yes the user gives up waiting for the old tables. The share stays away, yet the
        // next start asks nothing and shows note 4 alone.
        runAway(PromptYes, "4");
        TScriptedPrompts prompts;
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), 1);
        QVERIFY(prompts.TakeTexts().isEmpty());
    }

    // Three notes and three lists are written with full rights, then two of each are deleted in a
    // read-only run. When the rights are back, these deletions have to reach the shared file,
    // except where a colleague has changed the row since.
    void WhatIsDeletedWhileTheTablesCannotBeWrittenIsDeletedThereLater()
    {
        TTestProject project;
        const auto allow = [&](QFile::Permissions writing) {
            QFile::setPermissions(ShippedFile(project), QFile::ReadOwner | writing);
        };
        {
            // The block ends the run before the rights change; otherwise it would go on with a
            // file that it opened while it could still write.
            TRun run(project);
            TOrderStore lists(run.dbs, GetCurrentUserName());
            for (const QString& number : QStringList{"1", "2", "3"}) {
                run.AddNote(number);
                lists.Insert({.lines = {{.values = {}}}});
            }
        }
        allow({});
        {
            TRun run(project);
            TOrderStore lists(run.dbs, GetCurrentUserName());
            for (const QString& number : QStringList{"1", "2"}) {
                // Lists are numbered with five digits in the order of their insertion, so "1"
                // stands for list "00001". Notes keep the number given to them.
                QVERIFY(lists.Delete(*lists.Read("0000" + number)));
                run.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, number}});
            }
        }
        allow(QFile::WriteOwner);
        // Only note 2 is changed after its deletion elsewhere. It therefore stays, while note 1
        // goes: "2 3" is left. Neither list was changed, so of the lists only "00003" is left.
        project.dbs.UpdateRecord(NOTIZ, {{NOTIZ::N_LFDNR, "2"}},
                                 MakeRecord({{NOTIZ::N_TEXT, "changed by a colleague"}}));
        project.dbs.SetConnected(false);
        TRun run(project);
        QVERIFY(!run.config.CdStart);
        QCOMPARE(ColumnOf(run.dbs.ReadAllRecords(NOTIZ), NOTIZ::N_LFDNR), "2 3");
        QCOMPARE(ColumnOf(run.dbs.ReadAllRecords(BEST_H), BEST_H::B_SATZID), "00003");
    }

    // The folder of his own is in use for another installation.
    void TablesThatCannotBeWrittenForOnceStayThoseOfTheTeam()
    {
        // Both installations have the same InstallFolder and would use the same folder of the
        // user. The second one is read-only from the start and takes it with note 9, so the first
        // has to manage without it when its own rights go.
        TTestProject project, common;
        common.config.Write(keys::InstallFolder, project.config.Read(keys::InstallFolder));
        QFile::setPermissions(ShippedFile(common), QFile::ReadOwner);
        TRun(project).AddNote();
        TRun(common).AddNote("9");
        QFile::setPermissions(ShippedFile(project), QFile::ReadOwner);
        {
            TRun run(project);
            // The count of 1 is the team's note; note 9 from the other installation isn't mixed
            // in.
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
            run.AddNote("2");
        }
        QFile::setPermissions(ShippedFile(project), QFile::ReadOwner | QFile::WriteOwner);
        // While the user's note 2 waits, a colleague adds note 3 and deletes note 1. The last
        // start has to show notes 2 and 3: what waited is added, and the deleted note isn't
        // brought back by it.
        project.dbs.InsertRecord(NOTIZ,
                                 MakeRecord({{NOTIZ::N_LFDNR, "3"}, {NOTIZ::N_TEXT, "a colleague's"}}));
        project.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "1"}});
        TRun run(project);
        QVERIFY(!run.config.CdStart);
        QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 2);
    }

    void NotesAreKeptWhileTheFolderOfTheSettingsIsAway()
    {
        TTestProject project;
        QFile::setPermissions(ShippedFile(project), QFile::ReadOwner);
        TRun(project).AddNote();
        const QString folder = TRun(project).config.Storage().GetUserConfigDir();
        // The folder's name is taken by a link to a folder that doesn't exist. So the settings
        // can't be read, and no empty folder can be made in their place unnoticed.
        QVERIFY(QDir().rename(folder, folder + ".off") && QFile::link(folder + ".gone", folder));
        {
            TScriptedPrompts prompts;
            prompts.Answer(PromptNo);
            TRun run(project);
            QCOMPARE(prompts.TakeTexts().size(), 1);
            // The user's notes are out of sight but not lost. Note 2 is written without them, and
            // the last start has to show both.
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 0);
            run.AddNote("2");
        }
        // QFile::remove() takes away the link itself, which frees the name for the real folder.
        QVERIFY(QFile::remove(folder) && QDir().rename(folder + ".off", folder));
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), 2);
    }

    // The file switches between read-only and writable, and its date between newer and older than
    // the user's copy. Whatever the combination, a start has to find the tables in which the user
    // wrote last.
    void ListsAndNotesStayInSightWhenTheRightsChange()
    {
        TTestProject project;
        const auto allow = [&](bool writes) {
            QFile::setPermissions(ShippedFile(project),
                                  QFile::ReadOwner | (writes ? QFile::WriteOwner : QFile::Permissions()));
        };
        allow(false);
        QVERIFY(TRun(project).config.CdStart);
        allow(true);
        QVERIFY(!TRun(project).config.CdStart);  // nothing has been written yet
        allow(false);
        // The price goes into the user's copy because the file is read-only here. The next start
        // could write to the file again, but must stay with the copy, or the imported price would
        // be out of sight.
        TRun(project).dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "imported"}}));
        allow(true);
        {
            TRun run(project);
            QVERIFY(run.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "imported"}}));
            run.dbs.DeleteRecords(PREISE, {{PREISE::P_MATNR, "imported"}});
        }
        TRun(project).AddNote();
        // One note is written with the right to write and one without it, with the file's date a
        // day ahead in between. Afterwards both notes have to be there with either right, and with
        // the file a day behind as well as a day ahead.
        SetDate(ShippedFile(project), 1);
        allow(false);
        TRun(project).AddNote("2");
        allow(true);
        SetDate(ShippedFile(project), -1);
        for (const bool writes : {false, true}) {
            allow(writes);
            QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), 2);
        }
        SetDate(ShippedFile(project), 1);  // others have gone on there
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), 2);
    }

    void NotesWrittenFromTheDiscComeAlongAndHideNone()
    {
        TTestProject disc, installed, used;
        // The same InstallFolder makes the three count as the same catalogue for this user, so
        // what is written from the disc can be found by the other two.
        for (TTestProject* project : {&installed, &used})
            project->config.Write(keys::InstallFolder, disc.config.Read(keys::InstallFolder));
        disc.config.Write(keys::CdStart, true);
        TRun(disc).AddNote();
        used.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "written there"}}));
        // This installation already has a note in its own tables. Switching to the user's folder
        // would hide that note, so the start stays with the tables and leaves CdStart false.
        QVERIFY(!TRun(used).config.CdStart);
        {
            TRun run(installed);
            QVERIFY(run.config.CdStart);
            // An installation without notes of its own has nothing to hide and takes over the one
            // written from the disc.
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
        }
        used.dbs.SetConnected(false);
        // The log is written while the note is in the table, so the note counts as part of the
        // delivery. Nothing of the user's would then be hidden, and the start goes to his folder.
        TArvConfigXML log(used.folder.filePath("Uninstall.log"));
        NoteInstalledTables(log, ShippedFile(used));  // so that note was shipped
        QVERIFY(TRun(used).config.CdStart);
    }

    // Root has installed it over the last one, with another identifier.
    void ANewEditionBeginsWithTheUsersOwnTables()
    {
        // All three start with the same folder, time and identifier; the test then changes them
        // one at a time. What is checked is whose notes an installation takes over when its
        // identifier is a new one.
        TTestProject project, other, moved;
        for (TTestProject* installed : {&project, &other, &moved}) {
            installed->config.Write(keys::InstallFolder, project.config.Read(keys::InstallFolder));
            installed->config.Write(keys::CdStart, true);
            installed->config.Write(keys::InstallationTime, "1");
            installed->config.Write(keys::CatalogIdentifier, "FIRST");
        }
        TRun(project).AddNote();
        project.config.Write(keys::CatalogIdentifier, "SECOND");
        project.AddPrice("4712", "2.50");
        // The date tells the start that the file is newer than the user's copy. It has to bring in
        // the second price and keep the note.
        SetDate(ShippedFile(project), 1);
        {
            TRun run(project);
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
            QCOMPARE(run.dbs.GetTableRecordCount(PREISE), 2);  // those of the new edition
        }
        other.config.Write(keys::CatalogIdentifier, "OTHER");
        // The catalogue that wrote the note still exists, and goes on using it. Another one beside
        // it with its own identifier begins without notes.
        QCOMPARE(TRun(other).dbs.GetTableRecordCount(NOTIZ), 0);

        TRun(other).dbs.InsertRecord(BESTELL, MakeRecord({{BESTELL::B_KVARI, "MIXER"}}));
        // With the project files gone, the tables of both have lost their catalogue and may be
        // inherited by the next one.
        QVERIFY(QFile::remove(project.File()) && QFile::remove(other.File()));
        const QString damaged = moved.config.Storage().GetUserConfigDir() + "/DAMAGED/ARV1";
        WriteTextToFile(damaged + "/BEST_H.adt", "damaged");
        // The date in the mark makes the damaged tables the latest of all, so a choice by date
        // alone would end with them. The start has to pass them over and find the note, although
        // the other tables left behind have been written to later as well.
        WriteTextToFile(damaged + "/CATALOGUE.mark", "/gone/Arv.nqk\n2999-01-01T00:00:00.000Z");
        moved.config.Write(keys::CatalogIdentifier, "THIRD");
        QCOMPARE(TRun(moved).dbs.GetTableRecordCount(NOTIZ), 1);
        // Only a year is added to the folder's name, together with a new identifier. This still
        // counts as the next edition of the same catalogue, which keeps the note.
        moved.config.Write(keys::InstallFolder, moved.config.Read(keys::InstallFolder) + " 2028");
        moved.config.Write(keys::CatalogIdentifier, "THIRD28");
        QCOMPARE(TRun(moved).dbs.GetTableRecordCount(NOTIZ), 1);
    }

    void AnEditionWithAnotherNameBeginsAsTheLastOneWas()
    {
        TTestProject earlier, last, next;
        for (TTestProject* own : {&earlier, &last, &next}) {
            MoveTablesToLocalFolder(*own);
            // The earlier installation gets time "1", the other two "2". This is what sets them
            // apart below, where their names point the other way.
            own->config.Write(keys::InstallationTime, own == &earlier ? "1" : "2");
        }
        earlier.config.Write(keys::InstallFolder, "renamed/user 2026");
        next.config.Write(keys::InstallFolder, "renamed/user 2028");
        {
            TRun run(earlier);
            run.AddNote("7");
            run.AddNote("8");
            // Here and in other tests, ChooseUpdateFolder() is called in the run of an
            // installation whose tables a later one has to find.
            ChooseUpdateFolder(run.config);
        }
        {
            TRun run(last);
            // The catalogue has another folder name than the earlier one and still takes over its
            // notes 7 and 8. They are then replaced by a single note, so a count of 1 or 2 tells
            // later whose notes have been taken.
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 2);
            run.dbs.EmptyTable(NOTIZ);
            run.AddNote();
            run.config.Write(keys::SentFrom, "a server");
            run.config.SetViewerLanguage("FR");
            ChooseUpdateFolder(run.config);
        }
        {  // a copy of a home may have these dates, too
            // The earlier installation is used once more, which makes its traces the latest ones.
            TRun run(earlier);
            run.config.SetViewerLanguage("EN");
            ChooseUpdateFolder(run.config);
        }
        TRun run(next);
        // The next edition resembles the earlier one in its name, and that one was used last. It
        // still has to follow the one with the later installation time: one note and French, not
        // two notes and English. The server noted in SentFrom concerns that installation alone and
        // isn't taken over.
        QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
        QCOMPARE(run.config.Read(keys::ViewerLanguage), "FR");
        QCOMPARE(run.config.Read(keys::SentFrom), "");
    }

    void ALookAtTheDiscOfTheNextEditionHidesNothing()
    {
        // The editions are either installed for everybody, with read-only files, or by the user,
        // with tables in a LOCAL folder. The disc comes between two editions in both rounds.
        for (const bool isCommon : {false, true}) {
            TTestProject last, disc, next, afterNext;
            // arg() writes the bool as 0 or 1, so the rounds use different names and don't inherit
            // from each other. "2027" becomes the time "20270101000000000", which puts the
            // editions in the order of their years.
            const auto install = [&](TTestProject& edition, const QString& year) {
                edition.config.Write(keys::InstallFolder, QString("looked%1/user ").arg(isCommon) + year);
                edition.config.Write(keys::InstallationTime, year + "0101000000000");
            };
            const auto countNotes = [](const TTestProject& edition) {
                TRun run(edition);
                ChooseUpdateFolder(run.config);
                return run.dbs.GetTableRecordCount(NOTIZ);
            };
            install(last, "2027");
            install(disc, "2028");
            // A disc isn't installed, so it has no time of installation.
            disc.config.DeleteKey(keys::InstallationTime.key);
            install(next, "2028");
            install(afterNext, "2029");
            MoveTablesToLocalFolder(last);
            for (TTestProject* edition : {&next, &afterNext})
                if (isCommon)
                    QVERIFY(QFile::setPermissions(ShippedFile(*edition), QFile::ReadOwner));
                else
                    MoveTablesToLocalFolder(*edition);
            QVERIFY(QFile::setPermissions(ShippedFile(disc), QFile::ReadOwner));
            QCOMPARE(countNotes(last), 0);
            TRun(last).AddNote();
            // The look at the disc shows no notes and leaves its own traces. The next edition, of
            // the same year as the disc, must still follow the last one and get its note and its
            // language.
            QCOMPARE(countNotes(disc), 0);
            TRun(last).config.SetViewerLanguage("FR");
            QCOMPARE(countNotes(next), 1);
            QCOMPARE(TRun(next).config.Read(keys::ViewerLanguage), "FR");
            TRun(next).AddNote("2");
            QCOMPARE(countNotes(next), 2);
            // Both notes reach the edition after the next: the one inherited from 2027 and the one
            // added in 2028. Neither comes twice.
            QCOMPARE(countNotes(afterNext), 2);
        }
    }

    // A home folder that root has copied to a new computer
    void ListsAndNotesThatCannotBeReadComeAlongLater_data()
    {
        // The column says whether the settings are unreadable as well as the file with the lists
        // and notes.
        QTest::addColumn<bool>("alsoSettings");
        QTest::newRow("the file of the lists") << false;
        QTest::newRow("the settings, too") << true;
    }

    void ListsAndNotesThatCannotBeReadComeAlongLater()
    {
        QFETCH(bool, alsoSettings);
        TTestProject last, next;
        for (TTestProject* own : {&last, &next}) {
            MoveTablesToLocalFolder(*own);
            own->config.Write(keys::InstallationTime, "1");
        }
        // Each row of data gets a maker's name of its own, so the second doesn't find what the
        // first has left.
        const QString maker = QString("unreadable%1/user ").arg(alsoSettings);
        last.config.Write(keys::InstallFolder, maker + "2027");
        next.config.Write(keys::InstallFolder, maker + "2028");
        // The path of the settings is known only to a run, so it is added below, while that run is
        // open.
        QStringList files = {last.folder.filePath("LOCAL/BEST_H.adt")};
        {
            TRun run(last);
            run.AddNote();
            run.config.SetViewerLanguage("FR");
            ChooseUpdateFolder(run.config);
            if (alsoSettings)
                files += run.config.Storage().FindUserFile();
        }
        for (const QString& file : std::as_const(files))
            QVERIFY(QFile::setPermissions(file, {}));
        {
            TScriptedPrompts prompts;
            prompts.Answer(PromptNo);
            TRun run(next);
            // One question has to do for both files; with two unreadable files the user isn't
            // asked twice. The answer No means that he wants to wait for them.
            QCOMPARE(prompts.TakeTexts().size(), 1);
            run.AddNote("2");
        }
        for (const QString& file : std::as_const(files))
            QVERIFY(QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner));
        TRun run(next);
        // The old note and the one written meanwhile are both there, and the language set in the
        // last edition has come along, too, although this edition was started before.
        QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 2);
        QCOMPARE(run.config.Read(keys::ViewerLanguage), "FR");
    }

    void ListsAndNotesComeAlongWithoutTheSettings()
    {
        TTestProject last, next;
        for (TTestProject* own : {&last, &next}) {
            MoveTablesToLocalFolder(*own);
            own->config.Write(keys::InstallationTime, "1");
        }
        last.config.Write(keys::InstallFolder, "without settings/user 2027");
        next.config.Write(keys::InstallFolder, "without settings/user 2028");
        {
            TRun run(last);
            run.AddNote();
            ChooseUpdateFolder(run.config);
            // Here just the settings become unreadable; the tables beside them stay as they are.
            QVERIFY(QFile::setPermissions(run.config.Storage().FindUserFile(), {}));
        }
        TScriptedPrompts prompts;
        // Yes goes on without the settings. The note has to come along all the same, and the
        // message has to say what is missing.
        prompts.Answer(PromptYes);
        QCOMPARE(TRun(next).dbs.GetTableRecordCount(NOTIZ), 1);
        QVERIFY(prompts.TakeTexts().value(0).contains("Einstellungen"));
    }

    // The administrator has installed the next edition for everybody.
    void ListsAndNotesOfTheUsersInstallationComeAlongOnce()
    {
        for (const bool isUninstalled : {false, true}) {
            TTestProject own, common;
            MoveTablesToLocalFolder(own);
            {
                TRun run(own);
                run.AddNote();
                ChooseUpdateFolder(run.config);
            }
            // Without its project file the user's installation counts as removed, but its tables
            // still lie in the LOCAL folder.
            if (isUninstalled)
                QVERIFY(QFile::remove(own.File()));

            {  // another catalogue that has been removed since, and was used later
                TTestProject gone;
                gone.config.Write(keys::InstallFolder, own.config.Read(keys::InstallFolder));
                gone.config.Write(keys::CatalogIdentifier, "GONE");
                gone.config.Write(keys::CdStart, true);
                // This catalogue was used after the user's own and then disappears with its block.
                // Its note 7 must not be taken for that of the installation looked for, in spite
                // of the later use.
                TRun(gone).AddNote("7");
            }
            common.config.Write(keys::InstallFolder, own.config.Read(keys::InstallFolder));
            common.config.Write(keys::InstallationTime, "1");
            // The administrator's note and the second price are in the new edition's file. The
            // price has to reach the user, the note must not.
            common.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "the administrator's"}}));
            common.AddPrice("4712", "2.50");
            QFile::setPermissions(ShippedFile(common), QFile::ReadOwner);
            {
                TScriptedPrompts prompts;
                TRun run(common);
                // A message is due only while the user's own installation still exists, since he
                // then has his notes in two places. If it has been removed, they just move on.
                QCOMPARE(prompts.TakeTexts().filter("eigenen Installation").size(), isUninstalled ? 0 : 1);
                QCOMPARE(run.dbs.GetTableRecordCount(PREISE), 2);
                QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
                QCOMPARE(run.dbs.OpenTable(NOTIZ).ReadQueryField(NOTIZ::N_TEXT), "keep me, 1");
                if (!isUninstalled) {  // what he deletes there doesn't come back by the copy
                    // Deleting in the old installation has to hold there: the copy taken by the
                    // common one must not bring the note back.
                    TRun(own).dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "1"}});
                    QCOMPARE(TRun(own).dbs.GetTableRecordCount(NOTIZ), 0);
                }
                run.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "1"}});
            }
            // The copy is made once. The note is still in the tables of the removed installation,
            // yet it must not return after its deletion here.
            QCOMPARE(TRun(common).dbs.GetTableRecordCount(NOTIZ), 0);
        }
    }

    void ListsAndNotesOfAnInstallationThatIsAwayComeAlongLater()
    {
        TTestProject own, common;
        const TShare share(own);
        {
            TRun run(own);
            run.AddNote();
            ChooseUpdateFolder(run.config);
        }
        common.config.Write(keys::InstallFolder, own.config.Read(keys::InstallFolder));
        common.config.Write(keys::InstallationTime, "1");
        QFile::setPermissions(ShippedFile(common), QFile::ReadOwner);
        share.SetAway(true);
        // While the share is away the common installation begins without the old notes. The new
        // one gets number 1, the number that the note on the share already has.
        TRun(common).dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, "1"}, {NOTIZ::N_TEXT, "new"}}));
        QCOMPARE(TRun(common).dbs.GetTableRecordCount(NOTIZ), 1);
        share.SetAway(false);
        {
            TScriptedPrompts prompts;
            TRun run(common);
            QCOMPARE(prompts.TakeTexts().size(), 1);
            // Both notes were number 1, and neither may replace the other. The later deletion goes
            // by the text, because the number doesn't tell which note is meant.
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 2);
            run.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_TEXT, "keep me, 1"}});
        }
        QCOMPARE(TRun(common).dbs.GetTableRecordCount(NOTIZ), 1);
    }

    // The administrator takes away the right to write there, removes the installation, and puts the next
    // edition into another folder.
    void NotesOfASharedInstallationOutliveIt()
    {
        // With 1, nothing is written after the rights have gone. With 2, the user changes the
        // first note and adds another, both of which end up in a copy of his own beside the shared
        // file.
        for (const int notes : {1, 2}) {
            TTestProject shared, next;
            MoveTablesToLocalFolder(shared);
            {
                TRun run(shared);
                run.AddNote();
                ChooseUpdateFolder(run.config);
            }
            QFile::setPermissions(shared.folder.filePath("LOCAL/BEST_H.adt"), QFile::ReadOwner);
            if (notes == 2) {
                TRun run(shared);
                run.dbs.UpdateRecord(NOTIZ, {{NOTIZ::N_LFDNR, "1"}}, MakeRecord({{NOTIZ::N_TEXT, "later"}}));
                run.AddNote("2");
            }
            QVERIFY(QFile::remove(shared.File()));
            next.config.Write(keys::InstallFolder, shared.config.Read(keys::InstallFolder));
            next.config.Write(keys::InstallationTime, "1");
            QFile::setPermissions(ShippedFile(next), QFile::ReadOwner);
            // For notes == 2 there are two records, one of them with the text "later": the changed
            // note takes the place of the shared original and isn't added to it. The second start
            // has to find the same, as nothing may be fetched twice.
            for (int start = 0; start < 2; ++start) {
                TRun run(next);
                QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), notes);
                QCOMPARE(run.dbs.ReadRecords(NOTIZ, {{NOTIZ::N_TEXT, "later"}}).Count(), notes - 1);
            }
        }
    }

    void ListsAndNotesThatComeBackAfterALookAtTheCatalogueAreTaken()
    {
        TTestProject own, common;
        MoveTablesToLocalFolder(own);
        common.config.Write(keys::InstallFolder, own.config.Read(keys::InstallFolder));
        common.config.Write(keys::InstallationTime, "1");
        QFile::setPermissions(ShippedFile(common), QFile::ReadOwner);
        // This first look finds no notes and leaves tables without any. They must not count as the
        // user's decision when notes turn up in his own installation later.
        QCOMPARE(TRun(common).dbs.GetTableRecordCount(NOTIZ), 0);
        {
            TRun run(own);
            run.AddNote();
            ChooseUpdateFolder(run.config);
        }
        TScriptedPrompts prompts;
        {
            TRun run(common);
            // The message names the installation from which the notes come. Once they are taken
            // and deleted here, the last start has to leave them out.
            QVERIFY(prompts.TakeTexts().join(u' ').contains(own.folder.path()));
            QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
            run.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "1"}});
        }
        QCOMPARE(TRun(common).dbs.GetTableRecordCount(NOTIZ), 0);
    }

    void EachRunThatIsToLeaveNothingHasAFolderOfItsOwn()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        project.config.Write(keys::DeleteLocalFiles, true);
        // The first run stays open to the end and keeps its folder. The second has to get another
        // one, and since it is a temporary, its folder must be gone by the next statement. The
        // last note shows that the first run can still write.
        TRun first(project);
        const QString folder = TRun(project).config.GetLocalDatabaseDir();
        QVERIFY(folder.endsWith("/ARV2"));
        QVERIFY(!QFileInfo::exists(folder));
        first.AddNote();
    }

    // The note of installed updates is in the settings, which stay, but the prices are in tables
    // that are deleted with their run. The second start has to notice that update 10 no longer
    // holds and forget it, with one message.
    void PricesOfUpdatesAreOfferedAgainWhenTheirRunHasLeftNothing()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        project.config.Write(keys::DeleteLocalFiles, true);
        TScriptedPrompts prompts;
        for (int run = 0; run < 2; ++run) {
            TRun viewer(project);
            ForgetReplacedPrices(viewer.config, viewer.dbs);
            QCOMPARE(viewer.config.Read(keys::InstalledUpdates), QStringList());
            QCOMPARE(prompts.TakeTexts().size(), run);
            NoteLastPrices(viewer.dbs, {"10"});
            MarkUpdateDone(viewer.config, viewer.dbs,
                           {.number = "10", .folder = {}, .kind = TUpdateKind::Prices});
            // In the run that has just installed the update, its prices are still there, so the
            // same call must leave the note alone.
            ForgetReplacedPrices(viewer.config, viewer.dbs);
            QCOMPARE(viewer.config.Read(keys::InstalledUpdates), QStringList("10"));
        }
    }

    void WhoNeverHadPriceUpdatesLosesNone()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        TScriptedPrompts prompts;
        for (const bool hasNewPrices : {false, false, true}) {
            if (hasNewPrices) {
                project.AddPrice("4712", "2.50");
                // The connection is closed before the date is set, because a later write would
                // change the date again.
                project.dbs.SetConnected(false);
                SetDate(ShippedFile(project), 1);
            }
            TRun run(project);
            ForgetReplacedPrices(run.config, run.dbs);
            // The third start brings new prices into the user's tables. This replaces nothing that
            // came from an update, so there is nothing to tell.
            QCOMPARE(prompts.TakeTexts(), QStringList());
            QCOMPARE(run.config.Read(keys::InstalledPriceUpdates), QStringList());
        }
    }

    void OnlyADiscLeavesNothingByItself()
    {
        for (const bool isDisc : {false, true}) {
            TTestProject project;
            // Without the key the default counts, and this is the point of the test: the note of a
            // disc's run is gone at the next start, that of a read-only installation is still
            // there.
            project.config.DeleteKey(keys::DeleteLocalFiles.key);
            project.config.Write(keys::CdStart, isDisc);
            QFile::setPermissions(ShippedFile(project), QFile::ReadOwner);
            TRun(project).AddNote();
            QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), isDisc ? 0 : 1);
        }
    }

    void EditionsBesideEachOtherShareNotesAndNotPrices()
    {
        TTestProject installed[2];
        for (TTestProject& project : installed) {
            project.config.Write(keys::InstallFolder, installed[0].config.Read(keys::InstallFolder));
            project.config.Write(keys::CdStart, true);
            // The folder is the same for both and the edition differs. This is what lets them
            // share notes and settings while their prices stay apart.
            project.config.Write(keys::CatalogueEdition, project.folder.path());
        }
        installed[1].AddPrice("4712", "2.50");
        for (int time = 0; time < 2; ++time) {
            // Both runs are open at the same time. The second has to see the note that the first
            // writes after both have started: one note in the first round, two in the second.
            TRun first(installed[0]);
            first.config.Write(keys::DateOfPrices, "2027-01-01");
            TRun second(installed[1]);
            first.AddNote(QString::number(time));
            QCOMPARE(second.dbs.GetTableRecordCount(NOTIZ), time + 1);
            QCOMPARE(first.dbs.GetTableRecordCount(PREISE), 1);
            // The second edition begins with two prices, and the first round adds one, so the
            // second round finds 3. The first edition still has its single price.
            QCOMPARE(second.dbs.GetTableRecordCount(PREISE), 2 + time);
            QCOMPARE(second.config.Read(keys::DateOfPrices), "2027-01-01");
            // The mark is 0 at first and is set to 12 at the end of the first round, so the second
            // reads 1 * 12. The marks have to outlive the run like the prices they belong to.
            QCOMPARE(ReadPriceMark(second.dbs, TPriceMark::Update), time * 12);
            second.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, QString::number(time)}}));
            WritePriceMark(second.dbs, TPriceMark::Update, 12);
        }
    }

    void ListsAndNotesFollowTheCatalogueToAServerAndBack()
    {
        TTestServer server;
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        const TArvKey colleagues = {{NOTIZ::N_LFDNR, "9"}};  // goes there with the catalogue
        project.dbs.InsertRecord(NOTIZ, MakeRecord(colleagues));
        TRun(project).AddNote();

        // The catalogue goes to the server by a copy of the project file. The original still
        // describes the tables on disk, which are needed for the way back.
        const QString copy = project.folder.filePath("server.nqk");
        QVERIFY(QFile::copy(project.File(), copy));
        TMovedCatalogue moved(server, copy);
        TArvDbs& dbs = moved.dbs;
        SendOwnTables(dbs);
        QCOMPARE(dbs.GetTableRecordCount(NOTIZ), 1);
        dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "1"}});
        // Clearing this setting makes the second sending start as if nothing had been sent. The
        // note deleted on the server must not arrive again even then.
        moved.config.Write(keys::SentTables, {});
        SendOwnTables(dbs);
        QCOMPARE(dbs.GetTableRecordCount(NOTIZ), 0);

        project.dbs.UpdateRecord(NOTIZ, colleagues, MakeRecord({{NOTIZ::N_TEXT, "written there"}}));
        // Records in the tables on disk what the server held, as happens when the catalogue comes
        // back. A start can then tell a note that was deleted there from one that never got there.
        TCopiedItems::OfServer(dbs, project.dbs).Write(project.dbs);
        SetDate(ShippedFile(project), 1);
        {
            TRun back(project);
            // The user's note 1 is still in his own tables, but it reached the server and was
            // deleted there. So the colleague's note is the only one left, with its text from the
            // server.
            QCOMPARE(back.dbs.GetTableRecordCount(NOTIZ), 1);
            QCOMPARE(back.dbs.OpenTable(NOTIZ).ReadQueryField(NOTIZ::N_TEXT), "written there");
            back.AddNote("2");
            back.dbs.UpdateRecord(NOTIZ, colleagues, MakeRecord({{NOTIZ::N_TEXT, "changed"}}));
        }
        SendOwnTables(dbs);                // by an installation that has stayed there
        SetDate(ShippedFile(project), 2);  // the next edition
        TRun next(project);
        QCOMPARE(next.dbs.GetTableRecordCount(NOTIZ), 2);
        QVERIFY(next.dbs.RecordExists(NOTIZ, {{NOTIZ::N_TEXT, "changed"}}));
    }

    void WhoWasAwayDuringTheServersTimeGetsWhatWasWrittenThere()
    {
        TTestServer server;
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        const auto addNote = [](TArvDbs& dbs, const QString& number, const QString& text) {
            dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, number}, {NOTIZ::N_TEXT, text}}));
        };
        // The user starts with three shipped notes, deletes the second and writes a fourth. The
        // catalogue then goes to the server and comes back without his tables being sent, so both
        // sides have changed on their own.
        for (const QString& number : QStringList{"00001", "00002", "00003"})
            addNote(project.dbs, number, "shipped");
        {
            TRun run(project);
            run.dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "00002"}});
            addNote(run.dbs, "00004", "mine");
        }
        const QString copy = project.folder.filePath("server.nqk");
        QVERIFY(QFile::copy(project.File(), copy));
        TMovedCatalogue moved(server, copy);
        project.dbs.UpdateRecord(NOTIZ, {{NOTIZ::N_LFDNR, "00003"}}, MakeRecord({{NOTIZ::N_TEXT, "there"}}));
        addNote(project.dbs, "00004", "colleague's");
        TCopiedItems::OfServer(moved.dbs, project.dbs).Write(project.dbs);
        // Reads the notes of a start as the last digit of the number with the text, for example
        // "3there". They are sorted, since the order of the records isn't what is tested.
        const auto notesAtStart = [&] {
            QStringList notes;
            for (const TArvRecord& row : TRun(project).dbs.ReadAllRecords(NOTIZ))
                notes += row.GetValue(NOTIZ::N_LFDNR).right(1) + row.GetValue(NOTIZ::N_TEXT);
            notes.sort();
            return notes.join(u' ');
        };
        for (int edition = 1; edition < 3; ++edition) {
            SetDate(ShippedFile(project), edition);
            // Note 2 stays deleted, note 3 has the text from the server, and number 4 belongs to
            // the colleague, so the user's own note moves to 5. The second edition has to give the
            // same result, without joining the notes again.
            QCOMPARE(notesAtStart(), "1shipped 3there 4colleague's 5mine");
        }
        // A note that came from the server can be deleted like any other and must stay away when
        // the next edition arrives.
        TRun(project).dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "00004"}});
        SetDate(ShippedFile(project), 3);
        QCOMPARE(notesAtStart(), "1shipped 3there 5mine");
    }

    void ListsOfTheServersTimeAreKnownThereAgain()
    {
        TTestServer server;
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        const auto insert = [](TArvDbs& dbs, const QString& subject) {
            TOrderList list;
            list.head.Set(BEST_H::B_BETREFF, subject);
            TOrderStore store(dbs, GetCurrentUserName());
            // Each inserted list is made the current one, so the test can follow this choice when
            // the list gets another number.
            store.NoteCurrent(store.Insert(list));
        };
        const auto subjects = [](TArvDbs& dbs) {
            QStringList found;
            for (const TOrderList& list : TOrderStore(dbs, GetCurrentUserName()).ReadHeads())
                found += list.head.Get(BEST_H::B_BETREFF);
            return found.join(u' ');
        };
        {
            TRun run(project);
            insert(run.dbs, "mine");
        }
        const QString copy = project.folder.filePath("server.nqk");
        QVERIFY(QFile::copy(project.File(), copy));
        TMovedCatalogue moved(server, copy);
        for (const QString& subject : QStringList{"changed", "sent"})  // at another computer
            insert(moved.dbs, subject);
        // Lists and what is known of their stay on the server are brought back to the disk
        // together.
        project.dbs.CopyTableFrom(moved.dbs, BEST_H);
        TCopiedItems::OfServer(moved.dbs, project.dbs).Write(project.dbs);
        SetDate(ShippedFile(project), 1);
        {
            TRun run(project);
            QCOMPARE(subjects(run.dbs), "changed sent mine");
            TOrderStore lists(run.dbs, GetCurrentUserName());
            // The number "00001" was given on both sides. The user's list gives way and becomes
            // "00003", and the note of the current list has to follow it there.
            QCOMPARE(lists.ReadCurrent(), "00003");
            run.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                 MakeRecord({{BEST_H::B_BETREFF, "here"}}));
            QVERIFY(lists.Delete(lists.Read("00002").value()));
        }
        SendOwnTables(moved.dbs);
        // On its way back to the server, the list changed here arrives as "here", the deleted one
        // disappears, and the user's own is added. Were the lists not recognised, there would be
        // copies of them instead.
        QCOMPARE(subjects(moved.dbs), "here mine");
    }

    void ListsThatABackupOfTheServerLacksComeBack()
    {
        TTestServer server;
        TTestProject project;
        const QString list = TOrderStore(project.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
        TMovedCatalogue moved(server, project.File());
        IdentifyUserTables(moved.dbs);
        // The notes in KEYVALUE are saved before anything is sent. Put back later, they make the
        // server look as if it came from a backup that knows nothing of the sending.
        const TArvRecords backup = moved.dbs.ReadAllRecords(KEYVALUE);
        SendUserRows(project.dbs, moved.dbs, TFileOf::Installation);
        MoveTablesToLocalFolder(project);
        TScriptedPrompts prompts;
        // Does what a start does with the lists, in this order: forgotten tables are sent first,
        // then lists that may have left are noted.
        const auto listsAtStart = [&] {
            SendForgottenTables(moved.dbs);
            NoteListsThatHaveLeft(moved.dbs);
            return TOrderStore(moved.dbs, GetCurrentUserName()).ReadHeads().size();
        };
        QCOMPARE(listsAtStart(), 1);
        QVERIFY(!MayBeSentElsewhere(moved.config, {.id = list}));
        // The old tables are looked for in two places, first beside the installation and then in
        // the user's own folder for them. The second round moves them there.
        const QString own = OwnTablesFolder(moved.config), beside = project.folder.filePath("LOCAL");
        for (const QString& folder : {beside, own}) {
            if (folder == own)
                QVERIFY(QDir().mkpath(QFileInfo(own).path()) && QDir().rename(beside, own));
            moved.dbs.EmptyTables({KEYVALUE, BEST_H, BESTELL});
            moved.dbs.ReplaceRecordsWithBlobs(KEYVALUE, backup);
            QCOMPARE(listsAtStart(), 1);
            // The list is back, but the server no longer knows what happened to it after the
            // backup. It may therefore have been sent elsewhere, which has to be in doubt now,
            // unlike at the first start.
            QVERIFY(MayBeSentElsewhere(moved.config, {.id = list}));
            QCOMPARE(prompts.TakeTexts().size(), 1);
        }
        // KEYVALUE isn't emptied this time, so the server still knows that the lists had arrived.
        // Their absence is then the user's doing, and they stay away.
        moved.dbs.EmptyTables({BEST_H, BESTELL});  // by their user
        QCOMPARE(listsAtStart(), 0);
    }

    void ListsAreOfferedOnceToADatabaseThatWasMadeAnew()
    {
        TTestServer server;
        TTestProject project;
        TOrderStore(project.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
        TMovedCatalogue moved(server, project.File());
        SendUserRows(project.dbs, moved.dbs, TFileOf::Installation);
        MoveTablesToLocalFolder(project);
        TScriptedPrompts prompts;
        const auto listsAtStart = [&] {
            SendForgottenTables(moved.dbs);
            return TOrderStore(moved.dbs, GetCurrentUserName()).ReadHeads().size();
        };
        QCOMPARE(listsAtStart(), 1);
        for (const TPromptButton answer : {PromptNo, PromptYes}) {
            // Emptying KEYVALUE along with the lists makes the database a new one, which is why
            // the question comes again in the second round after the No of the first.
            moved.dbs.EmptyTables({KEYVALUE, BEST_H, BESTELL});
            prompts.Answer(PromptCancel);  // Esc decides nothing
            QCOMPARE(listsAtStart(), 0);
            prompts.Answer(answer);
            for (int start = 0; start < 2; ++start)
                QCOMPARE(listsAtStart(), answer == PromptYes ? 1 : 0);
            // One question got Esc, the other one the answer. The second start after the answer
            // must not ask again, otherwise there would be three.
            QCOMPARE(prompts.TakeTexts().size(), 2);
        }
        moved.dbs.EmptyTables({KEYVALUE});  // it has all that this computer could bring
        QCOMPARE(listsAtStart(), 1);
        QCOMPARE(prompts.TakeTexts(), QStringList());
    }

    void AnAttachmentThatIsTooLargeForTheServerKeepsNothingElseBack()
    {
        TTestServer server;
        // A global limit holds for connections made after it is set, so this has to come before
        // the catalogue is opened on the server.
        server.Execute("set global max_allowed_packet = 1048576");
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        const QString copy = project.folder.filePath("server.nqk");
        QVERIFY(QFile::copy(project.File(), copy));
        TMovedCatalogue moved(server, copy);
        {
            TRun run(project);
            TOrderList list;
            list.head.Set(BEST_H::B_BETREFF, "pump");
            TOrderStore(run.dbs, GetCurrentUserName()).Insert(list);
            for (const QString& number : {QString("1"), QString("2")})
                run.AddNote(number);
            // One byte more than the server takes is the smallest attachment that has to fail.
            const qsizetype size = moved.dbs.GetDataBase().GetMaxBlobSize() + 1;
            run.dbs.WriteBlob(NOTIZ, {{NOTIZ::N_LFDNR, "1"}}, NOTIZ::N_ATTACH, QByteArray(size, 'x'));
        }
        TScriptedPrompts prompts;
        for (int start = 0; start < 2; ++start) {
            SendOwnTables(moved.dbs);
            // The list and the second note arrive, and only the note with the large attachment
            // stays behind. The message comes at both starts, as long as the note can't be sent.
            QCOMPARE(moved.dbs.GetTableRecordCount(BEST_H), 1);
            QCOMPARE(moved.dbs.GetTableRecordCount(NOTIZ), 1);
            QVERIFY(prompts.TakeTexts().value(0).contains("max_allowed_packet"));
        }
        // With a small attachment the same note can be sent, so the one held back was still
        // waiting for its turn.
        TRun(project).dbs.WriteBlob(NOTIZ, {{NOTIZ::N_LFDNR, "1"}}, NOTIZ::N_ATTACH, "x");
        SendOwnTables(moved.dbs);
        QCOMPARE(moved.dbs.GetTableRecordCount(NOTIZ), 2);
    }

    void TheCurrentListMovesAlongUnlessItsFileIsFromABackup()
    {
        TTestServer server;
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        const auto insert = [](TArvDbs& dbs, const QString& subject) {
            TOrderList list;
            list.head.Set(BEST_H::B_BETREFF, subject);
            TOrderStore(dbs, GetCurrentUserName()).Insert(list);
        };
        QString own;
        {
            TRun run(project);
            own = UserFileIn(run.config.GetLocalDatabaseDir());
            insert(run.dbs, "old");
        }
        // The backup has the list as "old", the file itself soon as "mine". Putting it back later
        // gives a file that is older than what has been sent.
        QVERIFY(QFile::copy(own, own + ".backup"));
        TRun(project).dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, "00001"}},
                                       MakeRecord({{BEST_H::B_BETREFF, "mine"}}));

        TMovedCatalogue moved(server, project.File());
        TOrderStore lists(moved.dbs, GetCurrentUserName());
        insert(moved.dbs, "former");
        insert(moved.dbs, "there");
        // Sends the tables as if for the first time, with list 1 of the file as the current one,
        // and returns the subject of the list that is current on the server. The result is empty
        // if that list can't be read.
        const auto send = [&] {
            lists.NoteCurrent("00001");  // in the file
            moved.config.Write(keys::SentTables, {});
            SendOwnTables(moved.dbs);
            return lists.Read(lists.ReadCurrent()).value_or(TOrderList()).head.Get(BEST_H::B_BETREFF);
        };
        // On the server number 1 is taken by "former". The user's list gets another number, and
        // the choice has to move with it instead of pointing to "former".
        QCOMPARE(send(), "mine");
        for (const QString& number : QStringList{"00001", "00003"})
            moved.dbs.DeleteRecords(BEST_H, {{BEST_H::B_SATZID, number}});
        QVERIFY(QFile::remove(own) && QFile::rename(own + ".backup", own));
        // The list from the backup is sent as well, since two lists are there afterwards and one
        // alone was left before. But its file is from the past, so the choice stays with the list
        // on the server.
        QCOMPARE(send(), "there");
        QCOMPARE(lists.ReadHeads().size(), 2);
    }

    void TheCurrentListMovesAlongWithTheInstallation()
    {
        TTestServer server;
        TTestProject project;
        project.config.Write(keys::InstallationTime, "1");
        // The entries hold a user, an old number and the new one. The user's first entry leads to
        // a number that the second one moves on, and the last belongs to somebody else.
        project.config.Write(keys::MovedOrderLists,
                             {GetCurrentUserName() + "\t00001\t00002",
                              GetCurrentUserName() + "\t00002\t00003", "colleague\t00001\t00004"});
        TMovedCatalogue moved(server, project.File());
        TOrderStore lists(moved.dbs, GetCurrentUserName());
        for (int i = 0; i < 3; ++i)
            lists.Insert({});
        lists.NoteCurrent("00001");
        // List 1 became "00002", and this is the final result. Applying the entries one after the
        // other, or again at the second start, would go on to "00003".
        for (int start = 0; start < 2; ++start) {
            FollowMovedLists(moved.dbs);
            QCOMPARE(lists.ReadCurrent(), "00002");
        }
    }

    void WhoHelpsHimselfWithTheDiscOrdersNothingTwice()
    {
        TTestServer server;
        TTestProject project, disc;
        for (TTestProject* catalogue : {&project, &disc}) {
            // The disc and the installation have the same folder name, so the user's lists are
            // found from both.
            catalogue->config.Write(keys::InstallFolder, "server is away/user");
            catalogue->config.Write(keys::CdStart, true);
        }
        {
            TRun run(project);
            TOrderStore(run.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
        }
        TScriptedPrompts prompts;
        for (const int outage : {1, 2}) {
            {
                TMovedCatalogue moved(server, project.File());
                SendOwnTables(moved.dbs);
            }
            for (int start = 0; start < 2; ++start) {
                TRun run(disc);
                // List 1 has gone to the server, so the disc goes on with a copy under a new
                // number: "00002" in the first outage and "00003" in the second. The second start
                // of an outage must not make another copy.
                QCOMPARE(TOrderStore(run.dbs, GetCurrentUserName()).ReadCurrent().toInt(), outage + 1);
                // The original may have been ordered from the server in the meantime, which is why
                // it has to count as doubtful here.
                QVERIFY(MayBeSentElsewhere(run.config, {.id = "00001"}));
            }
            QCOMPARE(prompts.TakeTexts().size(), 1);
        }

        // The disc's window is still open when the line is back.
        TTestViewer viewer({disc.Option()});
        QVERIFY(viewer.Start() && QTest::qWaitForWindowActive(&viewer.window));
        {
            TMovedCatalogue moved(server, project.File());
            SendOwnTables(moved.dbs);
        }
        const TOrderStore lists(viewer.objects.dbs, GetCurrentUserName());
        // The sending happens while the window is open, so the viewer has to notice it by itself:
        // the list gets number 4. QTRY_COMPARE lets events run until this is so.
        QTRY_COMPARE(lists.ReadCurrent().toInt(), 4);
        // Another idle round must neither make a fifth list nor repeat the message.
        viewer.window.ApplicationIdle();
        QCOMPARE(lists.ReadCurrent().toInt(), 4);
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    void OpenListsOfASharedLoginMayGoOutOnTheServerThatWasLeft()
    {
        TTestServer server;
        TTestProject project;
        project.config.Write(keys::InstallationTime, "1");
        const QString copy = project.folder.filePath("server.nqk");
        QVERIFY(QFile::copy(project.File(), copy));
        TMovedCatalogue moved(server, copy);
        const QByteArray home = qgetenv("HOME");
        // Puts HOME back also when a failing check leaves the test early, so the tests that follow
        // aren't started in a wrong home.
        const auto backHome = qScopeGuard([&] { qputenv("HOME", home); });
        // A different HOME plays another computer with the same login. In the first round this
        // computer alone is known to the server, so its list can't have gone out elsewhere; in the
        // second round another one is known, too, and it can.
        for (const QByteArray& computer : {home, home + "/other"}) {
            qputenv("HOME", computer);
            NoteUserComputer(moved.dbs);
            qputenv("HOME", home);
            const QString list = TOrderStore(project.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
            TCopiedItems::OfServer(moved.dbs, project.dbs).Write(project.dbs);
            QCOMPARE(MayBeSentElsewhere(TRun(project).config, {.id = list}), computer != home);
        }
    }

    void OpenListsMayGoOutOnAComputerThatHasLeftTheServer()
    {
        TTestServer server;
        TTestProject project;
        TMovedCatalogue moved(server, project.File());
        const QString list = TOrderStore(moved.dbs, GetCurrentUserName()).Insert({.lines = {{}}});
        const QByteArray home = qgetenv("HOME"), other = home + "/other";
        const auto backHome = qScopeGuard([&] { qputenv("HOME", home); });
        // Lets a computer, given by its HOME, leave its note on the server, then does what this
        // computer does at a start and asks whether the list may have been sent elsewhere.
        const auto isInDoubt = [&](const QByteArray& computer, void (*note)(TArvDbs&)) {
            qputenv("HOME", computer);
            note(moved.dbs);
            qputenv("HOME", home);
            NoteListsThatHaveLeft(moved.dbs);
            return MayBeSentElsewhere(moved.config, {.id = list});
        };
        // The calls build on each other: each one finds the notes of those before it. Leaving is
        // harmless for this computer, since it knows its own lists; when another one leaves, it
        // may have taken the list with it.
        QVERIFY(!isInDoubt(home, NoteLeaving));  // it was this one, and is back
        QVERIFY(isInDoubt(other, NoteLeaving));
        moved.dbs.ImportMode = true;
        const auto changeLater = [&](const QString& table) {
            // FFFFFFFF is the highest stamp of eight hex digits, so the change counts as later
            // than any leaving. The two tables have these columns in common, hence the names from
            // BEST_H for both.
            moved.dbs.UpdateRecord(table, {{BEST_H::B_SATZID, list}},
                                   MakeRecord({{BEST_H::T_STAMP, "FFFFFFFF"}}));
        };
        changeLater(BEST_H);  // another name, for example
        QVERIFY(isInDoubt(other, NoteLeaving));
        // Only the parts decide. Parts changed after the other computer left can't have gone with
        // it, while a new name in the head says nothing about that.
        changeLater(BESTELL);  // it was emptied, and has other parts
        QVERIFY(!isInDoubt(other, NoteLeaving));
        QVERIFY(!isInDoubt(other, NoteUserComputer));
    }

    void ASendingThatABackupOfTheServerLacksIsKnownOnAllComputers_data()
    {
        QTest::addColumn<bool>("isFromHere");
        QTest::newRow("from here") << true;
        QTest::newRow("from another computer, and seen here") << false;
    }

    void ASendingThatABackupOfTheServerLacksIsKnownOnAllComputers()
    {
        QFETCH(const bool, isFromHere);
        TTestServer server;
        TTestProject project;
        TMovedCatalogue moved(server, project.File());
        TOrderStore lists(moved.dbs, GetCurrentUserName());
        const QString list = lists.Insert({.head = {}, .lines = {{}}});
        // This is more than a query: each call does the step of a start in which this computer
        // looks at the lists. That is how it gets to know the sending that is on the server by
        // then.
        const auto isMarked = [&] {
            NoteListsThatHaveLeft(moved.dbs);
            return !StampOfLeaving(moved.dbs).isEmpty();
        };
        // Whole seconds leave nothing that a text or a stamp could drop, so the comparison at the
        // end can be exact. A minute ahead keeps this time apart from that of the test itself.
        const auto later = QDateTime::fromSecsSinceEpoch(QDateTime::currentSecsSinceEpoch() + 60);
        const QString sent = FormatSent(later, true);
        TOrderList unstored = lists.Read(list).value();
        unstored.head.Set(SentField(), sent);
        NoteUnstoredSending(moved.config, unstored);
        // The sending is noted in this computer's settings, while the list on the server shows
        // none. That puts this one list in doubt but doesn't mark the server for all.
        QVERIFY(!isMarked() &&
                MayBeSentElsewhere(moved.config, {.id = list, .head = lists.Read(list)->head}));
        // Either this computer stores the sending itself, or the row is written past the list
        // store, as if from another computer, and is seen here by the next isMarked().
        if (isFromHere)
            lists.ChangeHead(lists.Read(list).value(), {{SentField(), {.before = {}, .after = sent}}});
        else
            moved.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, list}}, MakeRecord({{SentField(), sent}}));
        QVERIFY(!isMarked());
        // An empty field is what a backup from before the sending would have. The list was known
        // as sent, so the difference shows that the server has gone back in time.
        moved.dbs.UpdateRecord(BEST_H, {{BEST_H::B_SATZID, list}}, MakeRecord({{SentField(), {}}}));
        QVERIFY(isMarked());
        QCOMPARE(StampOfLeaving(moved.dbs), DateTimeToHexStamp(later));  // later lists aren't in doubt
    }

    // The installation on the server has been removed, and the same edition is on another server, or on the
    // disk.
    void WhatHasGoneToAServerIsntTodaysInANewInstallation()
    {
        TTestServer server;
        for (const bool isShared : {false, true}) {
            TTestProject project, other;
            for (TTestProject* installed : {&project, &other}) {
                installed->config.Write(keys::InstallFolder, project.config.Read(keys::InstallFolder));
                installed->config.Write(keys::CdStart, true);
            }
            {
                TRun run(project);
                run.AddNote();
                run.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "imported"}}));
            }
            // The catalogue goes to the server by this very project file, without a copy. Its
            // bytes are kept so the installation on the disk can be put back afterwards.
            const QByteArray onDisk = TSourceFile(project.File()).readAll();
            {
                TMovedCatalogue moved(server, project.File());
                SendOwnTables(moved.dbs);
                QCOMPARE(moved.dbs.GetTableRecordCount(NOTIZ), 1);
            }
            WriteTextToFile(project.File(), onDisk);
            {
                TMovedCatalogue anew(server, project.File());
                SendOwnTables(anew.dbs);
                // The note went to the first server and is therefore no longer the user's present
                // state. A new installation on a server begins without it.
                QCOMPARE(anew.dbs.GetTableRecordCount(NOTIZ), 0);
            }
            WriteTextToFile(project.File(), onDisk);
            // The other installation never went to a server, so the note still counts for it. Its
            // start comes first, and the project then shows the note, too, since they share the
            // user's folder.
            if (isShared)
                QCOMPARE(TRun(other).dbs.GetTableRecordCount(NOTIZ), 1);
            {
                TRun run(project);
                QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), isShared ? 1 : 0);
                // The sending settles notes only; prices that the user imported stay with him in
                // either case.
                QVERIFY(run.dbs.RecordExists(PREISE, {{PREISE::P_MATNR, "imported"}}));
                run.AddNote("2");
            }
            QCOMPARE(TRun(project).dbs.GetTableRecordCount(NOTIZ), isShared ? 2 : 1);
        }
    }

    void WhatWaitsFollowsTheCatalogueToAServer()
    {
        TTestServer server;
        server.Execute("set global max_allowed_packet = 1048576");
        TTestProject project;
        const TShare share(project);
        TRun(project).AddNote();
        share.SetAway(true);
        {
            TScriptedPrompts prompts;
            prompts.Answer(PromptNo);
            TRun run(project);
            for (const QString& table : UserItemTables())
                ConvertTable(run.dbs, table, false);
            run.AddNote("2");
            // The attachment of 1,500,000 bytes is above the first limit of 1,048,576 and well
            // below the later one of 16,777,216, so the limit alone decides whether it can be
            // delivered.
            run.dbs.WriteBlob(NOTIZ, {{NOTIZ::N_LFDNR, "2"}}, NOTIZ::N_ATTACH, QByteArray(1'500'000, 'x'));
            QCOMPARE(prompts.TakeTexts().size(), 1);
        }
        TMovedCatalogue moved(server, project.File());
        TArvDbs& dbs = moved.dbs;
        {
            TScriptedPrompts prompts;
            DeliverWaitingTables(dbs);  // the attachment is too large, so all goes on waiting
            QVERIFY(prompts.TakeTexts().value(0).contains("max_allowed_packet"));
        }
        server.Execute("set global max_allowed_packet = 16777216");
        // The new limit doesn't reach a connection that is already open.
        dbs.Reconnect();
        QCOMPARE(dbs.GetTableRecordCount(NOTIZ), 0);
        DeliverWaitingTables(dbs);
        // Note 2 was waiting and arrives; note 1 is still on the share that is away. Delivering
        // ends the waiting, so the note doesn't come again after its deletion.
        QCOMPARE(dbs.GetTableRecordCount(NOTIZ), 1);
        dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_LFDNR, "2"}});
        DeliverWaitingTables(dbs);
        QCOMPARE(dbs.GetTableRecordCount(NOTIZ), 0);
    }

    void TheUsersOwnPricesOutliveANoteInTheCataloguesFile()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        TRun(project).dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "imported"}}));
        project.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "a colleague's"}}));
        // The colleague's note gives the file a newer date, but its prices are the old ones. The
        // user's imported price must not be thrown away for that: there are still two.
        SetDate(ShippedFile(project), 1);
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(PREISE), 2);
    }

    void OfPricesForAllAndTheUsersOwnTheLaterOnesCount()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        project.AddPrice("4712", "1.00");
        // Sets the price and then its stamp in a statement of its own, since the tests decide by
        // the stamp which price is the later one.
        const auto write = [](TArvDbs& dbs, const QString& part, const QString& price, const QString& stamp) {
            dbs.UpdateRecord(PREISE, {{PREISE::P_MATNR, part}}, MakeRecord({{PREISE::P_PREIS, price}}));
            dbs.ExecuteUpdate(
                {PREISE, PREISE::T_STAMP, stamp, EqualsAnyKey(PREISE, {{{PREISE::P_MATNR, part}}})});
        };
        // Plays the installation of a price update, either for all or in the user's own tables.
        // The price is made from the update's number, so "4.00" shows that it came from update 4.
        const auto install = [&](TArvDbs& dbs, const QString& number, int day, const QStringList& parts) {
            const TPriceOrigin origin = {.update = number, .date = QDate::currentDate().addDays(day)};
            for (const QString& part : parts)
                write(dbs, part, number + ".00", StampOf(dbs, origin));
            NoteLastPrices(dbs, origin);
            MarkUpdateDone(
                dbs.GetConfig(), dbs,
                {.number = number, .folder = {}, .kind = TUpdateKind::Prices, .date = origin.date});
        };
        TScriptedPrompts prompts;
        int day = 0;
        // Starts with a catalogue file that is newer each time and returns the updates that still
        // count, then the prices of 4711 and 4712. "2: 99.00 2.00" means update 2, with 99.00 for
        // 4711 and 2.00 for 4712.
        const auto start = [&] {
            project.dbs.SetConnected(false);
            SetDate(ShippedFile(project), ++day);
            TRun run(project);
            ForgetReplacedPrices(run.config, run.dbs);
            QString state = run.config.Read(keys::InstalledPriceUpdates).join(u' ') + u':';
            for (const QString& part : QStringList{"4711", "4712"})
                state +=
                    u' ' + run.dbs.ReadRecord(PREISE, {{PREISE::P_MATNR, part}})->GetValue(PREISE::P_PREIS);
            project.dbs.SetConnected(true);
            return state;
        };
        const QDateTime installed = QDateTime::currentDateTimeUtc().addDays(-1);
        project.config.Write(keys::InstallationTime, installed.toString("yyyyMMddHHmmsszzz"));
        // The shipped prices are stamped two days back, a day before the installation. That is
        // later than the dates of the updates below, which are 20 to 60 days old.
        const QString madeAfterUpdates = DateTimeToHexStamp(installed.addDays(-1));
        for (const QString& part : QStringList{"4711", "4712"})
            write(project.dbs, part, "1.00", madeAfterUpdates);
        start();
        {
            TRun run(project);
            install(run.dbs, "2", -60, {"4711", "4712"});
        }
        const QString stamp = HexStampNow();
        write(project.dbs, "4711", "99.00", stamp);
        NoteLastPrices(project.dbs, {.replacesUpdates = false});
        NoteLoadedRows(project.dbs, stamp);
        // The loaded price is newer than update 2 and replaces it for 4711. For 4712 nothing was
        // loaded, so the user's update goes on.
        QCOMPARE(start(), "2: 99.00 2.00");
        {
            TRun run(project);
            install(run.dbs, "5", -20, {"4712"});
        }
        install(project.dbs, "3", -40, {"4711"});
        install(project.dbs, "4", -30, {"4711", "4712"});  // in place of what was loaded
        // For 4711 update 4 is the last one for all and replaces both the loaded price and update
        // 3. For 4712 the user's update 5, 20 days old, is later than update 4 with 30 days.
        QCOMPARE(start(), "2 3 4 5: 4.00 5.00");
        QCOMPARE(prompts.TakeTexts(), QStringList());

        project.config.Write(keys::InstallationTime, "later");
        write(project.dbs, "4711", "6.00", {});
        // A new installation time ends the updates in the user's own tables, 2 and 5, and he is
        // told. Those for all, 3 and 4, remain, and so 4712 falls back from 5.00 to 4.00.
        QCOMPARE(start(), "3 4: 6.00 4.00");
        QVERIFY(prompts.TakeTexts().join(u' ').contains("Preisaktualisierungen"));
    }

    void WhoSeesPricesOfAnEarlierEditionIsTold()
    {
        TTestProject project;
        project.config.Write(keys::AdsTableLocalFolder, project.folder.filePath("Data"));
        MarkShippedPrices(project.dbs);
        NoteShippedPrices(project.config, ShippedFile(project));
        const auto isTold = [&] {
            TScriptedPrompts prompts;
            TRun run(project);
            // What is told is worked out from the configuration alone, so the tables are closed
            // before it.
            run.dbs.SetConnected(false);
            TellOfEarlierPrices(run.config);
            return !prompts.TakeTexts().isEmpty();
        };
        QVERIFY(!isTold());
        // A number that doesn't match the mark in the tables stands for an edition with other
        // prices. The message has to come with the tables in place as well as with the user's
        // copy.
        project.config.Write(keys::ShippedPrices, -1);
        QVERIFY(isTold());
        project.config.Write(keys::CdStart, true);
        QVERIFY(isTold());
        TRun(project).dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "imported"}}));
        // With a price of his own the user has prices that aren't simply those of an earlier
        // edition, so he is no longer told.
        QVERIFY(!isTold());
    }

    void NewPricesComeInAndNotesStayAlsoWhenThatFails()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        TRun(project).AddNote();
        const QString own = TRun(project).config.GetLocalDatabaseDir() + "/BEST_H.adt";
        // A copy of the user's file from before the new prices. Putting it back makes the user's
        // tables older than the start that brought the prices in.
        QVERIFY(QFile::copy(own, own + ".backup"));

        project.AddPrice("4712", "2.50");
        project.dbs.SetConnected(false);
        SetDate(ShippedFile(project), 1);
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(PREISE), 2);
        QVERIFY(QFile::remove(own) && QFile::rename(own + ".backup", own));
        // The tables from the backup lack the new price, so it has to be brought in again. A mere
        // note in the settings that it had been done would leave the user with one price.
        QCOMPARE(TRun(project).dbs.GetTableRecordCount(PREISE), 2);

        project.dbs.SetConnected(true);
        project.AddPrice("4713", "2.50");
        project.dbs.SetConnected(false);
        // The file's date goes back, yet its prices are others than those in the user's copy. They
        // have to be taken all the same, which gives three.
        SetDate(ShippedFile(project), -1);  // an older edition is installed again
        TRun older(project);
        QCOMPARE(older.dbs.GetTableRecordCount(PREISE), 3);
        QVERIFY(older.config.Read(keys::OwnPricesWereReplaced));
        older.dbs.SetConnected(false);

        // The catalogue's file is no longer a database, but its new date asks for its prices to be
        // brought in. This has to fail with one message and leave the note and the three prices as
        // they were.
        WriteTextToFile(ShippedFile(project), QByteArray(5000, 'x'));
        QTest::qWait(5);
        SetDate(ShippedFile(project), 1);
        TScriptedPrompts prompts;
        TRun run(project);
        QCOMPARE(prompts.TakeTexts().size(), 1);
        QCOMPARE(run.dbs.GetTableRecordCount(NOTIZ), 1);
        QCOMPARE(run.dbs.GetTableRecordCount(PREISE), 3);
    }
};

ORVANE_TEST(TDataLocationTest)
#include "data_location_test.moc"
