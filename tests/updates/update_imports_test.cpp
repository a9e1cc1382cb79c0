/*
 * Checks that an update reaches the catalogue whole or not at all, and that the list of installed
 * updates agrees with what is really in the tables. Updates are made in a folder from rows,
 * documents and a full text index, and then imported into a database of their own or into the
 * catalogue's tables. Some tests disturb the import by cancelling, killing, damaged files, a full
 * disk or others who write at the same time, and then look at the parts list, the documents, the
 * index and the list. Others change the installation, the edition or the notes about prices in the
 * database, and run the check that a start makes to see which updates stay listed and what the
 * user is told. Messages are collected by scripted prompts, which must exist before the call that
 * shows them.
 */
#include "updates/update_imports.h"

#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "database/price_marks.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_search.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "imports/imports_keys.h"
#include "search/document_index.h"
#include "support/child_process.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "support/test_server.h"
#include "update_fixture.h"
#include "updates/new_documents.h"
#include "updates/update_files.h"
#include "updates/updates_on_server.h"

#include <csignal>

namespace {

// The materials of positions 00001 to 00004. FillUpdate deletes 00002, the 4711, and adds 00005
// with 4713, which gives the updated list.
const QString shipped = "MOTOR 4711 4712 BEARING";
const QString updated = "MOTOR 4712 BEARING 4713";
// Language, number and version must be those of the manual's row in FillUpdate, or its text would
// not be found under this key.
const QString manualKey = FullTextKeyOf({"DE", "BA", "1"});

// Deletes a position, adds another one, and brings a manual with its text.
void FillUpdate(TArvDbs& rows)
{
    // The stamp "DEL" makes this a deletion, so the row needs no material.
    rows.InsertRecord(KATALOG, TUpdateFixture::Position("00002", {}, "DEL"));
    rows.InsertRecord(KATALOG, TUpdateFixture::Position("00005", "4713"));
    // The row names its file with a backslash, while the file on the disk lies at de/manual.html.
    // The import has to bring the two together.
    rows.InsertRecord(DOKU, MakeRecord({{DOKU::D_SPRACH, "DE"},
                                        {DOKU::D_NR, "BA"},
                                        {DOKU::D_VER, "1"},
                                        {DOKU::D_FILE, "de\\manual.html"},
                                        {DOKU::T_STAMP, "12345678"}}));
}

// With the text of the manual.
void WriteIndex(const QString& folder, const QString& text, const QString& password = {})
{
    TNqLucene index(folder, password);
    index.OpenWriter(true);
    index.AddText(text, manualKey);
    index.CloseWriter();
}

// No row names the picture. It comes along because the manual links to it, so a test that finds it
// has also checked that links are followed.
TChosenUpdate MakeWholeUpdate(const TUpdateFixture& fixture)
{
    const TChosenUpdate update = fixture.MakeUpdate("12", FillUpdate);
    WriteTextToFile(update.folder + "/de/manual.html", "<img src=\"../pictures/a.png\">");
    WriteTextToFile(update.folder + "/pictures/a.png", "picture");
    WriteIndex(update.folder + "/Lucene", "Neuer Dichtring");
    return update;
}

QString IndexedText(const TUpdateFixture& fixture)
{
    // The index lies with the updates or with the catalogue, depending on the settings at the time
    // of the call. Without an index the text is empty, which the tests take as "no text was
    // brought".
    const QString folder = HasSeparateUpdateDatabase(fixture.config) ? GetUpdateIndexFolder(fixture.config)
                                                                     : GetFullTextIndexFolder(fixture.config);
    if (!LuceneIndexExists(folder))
        return {};
    TNqLucene index(folder);
    index.OpenReader();
    return index.GetDocumentInfo(manualKey);
}

}  // namespace

class TUpdateImportsTest : public QObject
{
    Q_OBJECT

private slots:
    void AnUpdateBringsRowsDocumentsAndTexts_data()
    {
        QTest::addColumn<bool>("isSeparate");
        QTest::addColumn<int>("dataVersion");
        QTest::newRow("over the catalogue") << true << 41;
        QTest::newRow("into the catalogue") << false << 41;
        // Catalogues of data version 24 have no stamps in their rows, while the rows of the update
        // do.
        QTest::newRow("over one whose rows have no stamps") << true << 24;
        QTest::newRow("into one whose rows have no stamps") << false << 24;
    }
    void AnUpdateBringsRowsDocumentsAndTexts()
    {
        QFETCH(bool, isSeparate);
        QFETCH(int, dataVersion);
        TUpdateFixture fixture(dataVersion);
        fixture.config.Write(keys::UpdatesMainDatabase, !isSeparate);
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        // Changes the position that the first update has added, deletes 00003 and brings a row of
        // the structure, so the order of the two updates matters.
        const TChosenUpdate newer = fixture.MakeUpdate("13", [](TArvDbs& rows) {
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00005", "4711"));
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00003", {}, "DEL"));
            rows.InsertRecord(STRUKT, MakeRecord({{STRUKT::S_KNOTEN, "TOP"}, {STRUKT::S_LFDNR, "00001"}}));
        });
        TUpdateImports imports(fixture.config, fixture.dbs);
        QVERIFY(imports.ImportDataUpdates({update}));
        // The first update has no row of the structure, the second one has. The same object is
        // used for both imports.
        QVERIFY(!imports.StructureChanged);
        QCOMPARE(fixture.Pump(), updated);
        const QString documents = GetUpdateDocumentFolder(fixture.config);
        QCOMPARE(ContentOf(documents + "/pictures/a.png"), "picture");
        QVERIFY(SafeFileExists(documents + "/de/manual.html"));
        QVERIFY(!TNewDocuments::HasUnfinished(documents));
        QCOMPARE(IndexedText(fixture), "Neuer Dichtring");

        QVERIFY(imports.ImportDataUpdates({update, newer}));  // the first one once more changes nothing
        QVERIFY(imports.StructureChanged);
        // Of the updated list, 00003 with 4712 is deleted and 00005 goes from 4713 to 4711. Had
        // the first update run over the second one, 4713 would be back.
        QCOMPARE(fixture.Pump(), "MOTOR BEARING 4711");
        QCOMPARE(fixture.Installed(), "12 13");
        fixture.dbs.AttachUpdateDataBase(nullptr);
        // With the updates detached, the catalogue's own table shows where the manual's row went.
        QCOMPARE(fixture.dbs.GetTableRecordCount(DOKU), isSeparate ? 0 : 1);
    }

    // The rest of it is in the catalogue.
    void ASinglePageOfAManualIsPutInPlace_data()
    {
        QTest::addColumn<bool>("isSeparate");
        QTest::newRow("over the catalogue") << true;
        QTest::newRow("into the catalogue") << false;
    }
    void ASinglePageOfAManualIsPutInPlace()
    {
        QFETCH(bool, isSeparate);
        TUpdateFixture fixture;
        fixture.config.Write(keys::UpdatesMainDatabase, !isSeparate);
        for (const QString& name : QStringList{"de/manual.html", "de/page.html", "pictures/a.png"})
            WriteTextToFile(fixture.folder.filePath("Doku/" + name), "old");
        const TChosenUpdate update = fixture.MakeUpdate("12", [](TArvDbs& rows) {
            FillUpdate(rows);
            // A row whose document is neither in the update nor in the catalogue, so it must be
            // reported. The manual of the other row is missing in the update as well, but the
            // catalogue has it.
            rows.InsertRecord(DOKU, MakeRecord({{DOKU::D_NR, "X"}, {DOKU::D_FILE, "en\\nowhere.html"}}));
        });
        // Some computers don't tell "Pictures" from "pictures".
        const QStringList brought = {"de/Thumbs.db", "de/page.html", "de/new/a.js", "other/b.txt",
                                     "Pictures/A.png"};
        for (const QString& name : brought)
            WriteTextToFile(update.folder + u'/' + name, "<a href='manual.html'><img src='missing.png'>");
        TUpdateImports imports(fixture.config, fixture.dbs);
        QStringList problems;
        // Keeps the bare file name of a message: what follows the last slash or backslash, up to
        // the first blank. The path en\nowhere.html gives "nowhere.html".
        imports.OnMessage = [&](const QString& text) {
            if (text.contains("gefunden"))
                problems += text.section(u'/', -1).section(u'\\', -1).section(u' ', 0, 0);
        };
        QVERIFY(imports.ImportDataUpdates({update}));
        // Several of the files link to missing.png, but it is reported once. Their link to
        // manual.html is no problem, since the catalogue has this file.
        QCOMPARE(problems, QStringList({"nowhere.html", "missing.png"}));
        QStringList inPlace;
        // New files start with "<", while the old ones contain "old" and absent ones give
        // "missing". The name is looked up in small letters, so "Pictures/A.png" is found
        // whichever spelling is on the disk.
        for (const QString& name : brought)
            if (ContentOf(ToDiskPath(GetUpdateDocumentFolder(fixture.config) + u'/' + name.toLower()))
                    .startsWith('<'))
                inPlace += name;
        // Thumbs.db and the file in the folder "other" are left out. The new folder below "de"
        // comes along, although the catalogue doesn't have it yet.
        QCOMPARE(inPlace, QStringList({"de/page.html", "de/new/a.js", "Pictures/A.png"}));
    }

    void UpdatesStayWithTheirCatalogue_data()
    {
        QTest::addColumn<bool>("isSeparate");
        QTest::addColumn<bool>("isOtherEdition");
        QTest::addColumn<QString>("installed");
        QTest::newRow("installed once more") << true << false << "12";
        // Updates in the catalogue's tables are lost when the catalogue is installed again, so
        // they must leave the list. Those in a database of their own are still there.
        QTest::newRow("installed once more, without the updates in it") << false << false << "";
        QTest::newRow("a new edition") << true << true << "";
    }
    void UpdatesStayWithTheirCatalogue()
    {
        QFETCH(bool, isSeparate);
        QFETCH(bool, isOtherEdition);
        QFETCH(QString, installed);
        TUpdateFixture fixture;
        fixture.config.Write(keys::UpdatesMainDatabase, !isSeparate);
        NoteInstallation(fixture.config, fixture.folder.filePath("Data"), QDateTime::currentDateTime());
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({MakeWholeUpdate(fixture)}));
        // Marked as done, but the database gets no note of it. That makes this a price update
        // whose prices an installation has replaced.
        MarkUpdateDone(fixture.config, fixture.dbs,
                       {.number = "11", .folder = {}, .kind = TUpdateKind::Prices});
        // Nothing has changed since the installation was noted, so both stay. The list is sorted
        // by number, although 12 was installed first.
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "11 12");

        const QString data = fixture.folder.filePath("Data");
        QFile copy(data + u'/' + catalogueFileName);  // of the same disc
        QVERIFY(copy.open(QFile::ReadWrite));
        // A later time of the catalogue file and a later installation, but the same edition.
        QVERIFY(copy.setFileTime(QDateTime::currentDateTime().addDays(9), QFile::FileModificationTime));
        copy.close();
        NoteInstallation(fixture.config, data, QDateTime::currentDateTime().addDays(9));
        if (isOtherEdition) {
            fixture.config.Write(keys::CatalogueEdition, "other");
            fixture.config.Write(keys::UpdatesMainDatabase, true);  // the user's own one must go, too
        }
        TScriptedPrompts prompts;
        // The second call stands for the next start, which must not repeat the message.
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        // Pump and IndexedText ask this setting where to look, so it must be put back before they
        // are called.
        fixture.config.Write(keys::UpdatesMainDatabase, !isSeparate);
        QCOMPARE(prompts.TakeTexts().size(), 1);  // of the prices, at least
        QCOMPARE(fixture.Installed(), installed);
        // Into the catalogue's tables nothing was really installed again here, so their rows would
        // still show the update.
        if (isSeparate) {
            QCOMPARE(fixture.Pump(), isOtherEdition ? shipped : updated);
            QCOMPARE(IndexedText(fixture).isEmpty(), isOtherEdition);
        }
    }

    void PriceUpdatesStayListedWhenAnInstallationKeepsThePrices()
    {
        TUpdateFixture fixture;
        NoteInstallation(fixture.config, fixture.folder.filePath("Data"), QDateTime::currentDateTime());
        MarkUpdateDone(fixture.config, fixture.dbs,
                       {.number = "11", .folder = {}, .kind = TUpdateKind::Prices});
        NoteLastPrices(fixture.dbs, {"11"});
        fixture.config.Write(keys::CatalogueEdition, "other");
        fixture.config.Write(keys::InstallationTime, "later");
        // Edition and installation are both new, but the database still names 11 as its last price
        // update. The prices are there, so the update stays listed.
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "11");

        // Prices loaded by hand take the place of the price updates, so the list is empty at once,
        // without a start in between.
        NoteLastPrices(fixture.dbs, {});
        NoteLoadedPrices(fixture.dbs);
        QCOMPARE(fixture.Installed(), "");
        fixture.config.Write(keys::InstallationTime, "and later");
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        fixture.config.Write(keys::InstallationTime, "now with prices");
        // The new installation has brought prices without any update, and the loaded ones are
        // gone. The user is told once, not at each of the two starts.
        WritePriceMark(fixture.dbs, TPriceMark::Update, 0);
        TScriptedPrompts prompts;
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        QCOMPARE(prompts.TakeTexts().size(), 1);
    }

    void WhoeverReplacesLoadedPricesTheirOwnerIsTold()
    {
        TUpdateFixture fixture;
        TArvConfig& config = fixture.config;
        // One start of the program. It returns the messages of this start alone, and an empty text
        // if there were none.
        const auto start = [&] {
            TScriptedPrompts prompts;
            RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
            return prompts.TakeTexts().join(u' ');
        };
        MarkUpdateDone(config, fixture.dbs, {.number = "10", .folder = {}, .kind = TUpdateKind::Prices});
        NoteLastPrices(fixture.dbs, {"10"});
        // Must come before the rows are inserted, because NoteLoadedRows counts them by their
        // stamps. There are two rows, so that the loss of one after the other can be told.
        const QString stamp = HexStampNow();
        for (const QString& part : QStringList{"4711", "4712"})
            fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, part}}));
        NoteLastPrices(fixture.dbs, {});
        NoteLoadedRows(fixture.dbs, stamp);
        QCOMPARE(start(), "");  // of a colleague: his update is below those prices
        QCOMPARE(fixture.Installed(), "10");

        const QString folder = QFileInfo(config.GetProjectFileName()).path();
        // The last price file was Liste.txt, and the backup folder holds two files of that name.
        // The message must point to the one with the date, not to the plain one.
        config.Write(keys::LastPriceFile, folder + "/Preise/Liste.txt");
        QVERIFY(QDir().mkpath(folder + "/Backup/Preise"));
        for (const QString& name : QStringList{"Liste.txt_20270110", "Liste.txt"})  // kept by the installer
            WriteTextToFile(folder + "/Backup/Preise/" + name, "mine");
        // From here on the loaded prices are noted as this user's own. Before that the same rows
        // counted as those of a colleague.
        NoteLoadedPrices(fixture.dbs);
        QCOMPARE(start(), "");
        for (const QString& part : QStringList{"4711", "4712"}) {
            // The loss of one loaded row is enough for a message. The start after it is silent,
            // until the next row goes.
            fixture.dbs.DeleteRecords(PREISE, {{PREISE::P_MATNR, part}});
            const QString told = start();
            QVERIFY(told.contains("von Hand geladen") && told.endsWith("/Backup/Preise/Liste.txt_20270110"));
            QCOMPARE(start(), "");
        }
        TScriptedPrompts prompts;
        TellSomeLoadedPricesReplaced(fixture.dbs);  // those of a colleague, by this user
        QVERIFY(!prompts.TakeTexts().value(0).contains("Backup"));

        MarkUpdateDone(config, fixture.dbs, {.number = "11", .folder = {}, .kind = TUpdateKind::Prices});
        // Update 11 is marked as done, but the database has no note of it, as after a backup from
        // before. The message is therefore about price updates and not about loaded prices.
        QVERIFY(start().contains("Preisaktualisierungen"));  // a backup from before the update
    }

    // They are for several countries.
    void PriceListsOfOneDayStayWhenOneIsCorrected()
    {
        TUpdateFixture fixture;
        // An installation as the program does it: the note in the database comes first, then the
        // entry in the user's list.
        const auto install = [&](const QString& number, const QDate& date) {
            NoteLastPrices(fixture.dbs, {.update = number, .date = date});
            MarkUpdateDone(fixture.config, fixture.dbs,
                           {.number = number, .folder = {}, .kind = TUpdateKind::Prices, .date = date});
        };
        for (const QString& number : QStringList{"1", "2", "3"})
            install(number, {2026, 1, 5});
        const QDate later(2026, 1, 20);
        TArvUpdates updates;
        // The source now offers number 1 with a later date, while 2 and 3 still have the day on
        // which they were installed. All three carry the date of the correction.
        for (const QString& number : QStringList{"1", "2", "3"})
            updates.Items.push_back({.Number = number,
                                     .CdId = fixture.config.GetCatalogIdentifier(),
                                     .Date = (number == "1" ? later : QDate(2026, 1, 5)).startOfDay(),
                                     .Kind = TUpdateKind::Prices,
                                     .dateOfCorrected = later});
        // Number 1 was installed with 5 January but is now offered with 20 January, so it alone
        // leaves the list and can be installed again.
        ForgetPricesOfEarlierList(fixture.config, updates);
        QCOMPARE(fixture.Installed(), "2 3");
        install("1", later);
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        ForgetUpdatesReplacedByOthers(fixture.dbs);
        // The corrected list is 15 days newer than the other two, but it must not push them out.
        QCOMPARE(fixture.Installed(), "1 2 3");
        // Number 2 now has an older date than 1 and 3. Its prices lie over theirs, so the newer
        // lists no longer count as installed.
        install("2", {2025, 12, 1});
        QCOMPARE(fixture.Installed(), "2");
        // A date a year ahead can't be right. If it counted, the installation of 4 would drop 3 as
        // a newer list.
        install("3", QDate::currentDate().addYears(1));  // a mistake
        install("4", {2026, 2, 1});
        QCOMPARE(fixture.Installed(), "2 3 4");
        // One day ahead still counts as a real date. So 5 is newer than 4 and goes when 4 is
        // installed again, while 3 with its date of next year stays.
        install("5", QDate::currentDate().addDays(1));
        install("4", {2026, 2, 1});
        QCOMPARE(fixture.Installed(), "2 3 4");
    }

    void PriceUpdatesThatABackupHasReplacedAreOfferedAgain()
    {
        TUpdateFixture fixture;
        for (const QString& number : QStringList{"10", "11"}) {
            MarkUpdateDone(fixture.config, fixture.dbs,
                           {.number = number, .folder = {}, .kind = TUpdateKind::Prices});
            NoteLastPrices(fixture.dbs, {number});
        }
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "10 11");
        // The number in the mark is the last update that the tables contain. With 10 the 11 goes,
        // and with 0 the 10 goes as well, with one message each time.
        for (const int last : {10, 0}) {
            WritePriceMark(fixture.dbs, TPriceMark::Update, last);
            TScriptedPrompts prompts;
            RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
            QCOMPARE(prompts.TakeTexts().size(), 1);
            QCOMPARE(fixture.Installed(), last == 0 ? QString() : QString("10"));
        }
        MarkUpdateDone(fixture.config, fixture.dbs,
                       {.number = "11", .folder = {}, .kind = TUpdateKind::Prices, .date = {2027, 1, 5}});
        // Here the note is missing altogether, not set back to an earlier update. The effect is
        // the same: the update leaves the list.
        fixture.dbs.WriteKeyValue(keys::LastPriceUpdate, {});  // all tables are from before the first update
        TScriptedPrompts prompts;
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        QCOMPARE(prompts.TakeTexts().size(), 1);
        QCOMPARE(fixture.Installed(), "");
    }

    void PriceUpdatesOfAnOwnCopyStayWhileTheyAreInEffect()
    {
        TUpdateFixture fixture;
        TArvConfig& config = fixture.config;
        config.CdStart = true;
        NoteInstallation(config, fixture.folder.filePath("Data"), QDateTime::currentDateTime());
        for (const QString& number : QStringList{"10", "11"}) {
            MarkUpdateDone(config, fixture.dbs,
                           {.number = number, .folder = {}, .kind = TUpdateKind::Prices});
            NoteLastPrices(fixture.dbs, {number});
        }
        QVERIFY(PrepareUpdateDatabase(config, fixture.dbs));
        QCOMPARE(fixture.Installed(), "10 11");
        config.Write(keys::CatalogueEdition, "other");
        // A new edition takes no price updates away from an own copy as long as the database names
        // the last of them.
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "10 11");
        NoteLastPrices(fixture.dbs, {"10"});  // a backup from before the last one
        TScriptedPrompts prompts;
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QVERIFY(prompts.TakeTexts().value(0).contains("Preisaktualisierungen"));
        QCOMPARE(fixture.Installed(), "10");

        // Update 11 returns to the list without being marked as done again. The note in the
        // database is enough.
        NoteLastPrices(fixture.dbs, {"11"});  // in another edition
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "10 11");

        // The user's date is older than that of the administrator's update. The start must take
        // over the later one together with number 12 and the loaded prices.
        config.Write(keys::DateOfPrices, "2027-01-01");
        fixture.dbs.WriteKeyValue("Update\\Prices", "12");  // by the administrator
        fixture.dbs.WriteKeyValue("Update\\PriceDate", "2027-02-01");
        fixture.dbs.WriteKeyValue(keys::LoadedPrices, "2027-02-03 2027-02-03");
        // This flag says that others have replaced the user's own prices. It is set anew before
        // the later starts that have to take over the administrator's state.
        config.Write(keys::OwnPricesWereReplaced, true);
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QCOMPARE(config.Read(keys::OwnLoadedPrices), "2027-02-03 2027-02-03");
        QCOMPARE(fixture.Installed(), "10 11 12");
        QCOMPARE(config.Read(keys::DateOfPrices), "2027-02-01");

        fixture.dbs.WriteKeyValue("Update\\Prices", "LOADED");  // by the administrator, over that update
        // Loaded prices that lie over update 12 leave it in effect below them. So there is no
        // message, and the list stays as it is.
        fixture.dbs.WriteKeyValue("Update\\LoadedPrices\\Below", "12");
        config.Write(keys::OwnPricesWereReplaced, true);
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QCOMPARE(prompts.TakeTexts(), QStringList());
        QCOMPARE(fixture.Installed(), "10 11 12");

        WritePriceMark(fixture.dbs, TPriceMark::Update, 0);  // as an older program has left it
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QCOMPARE(fixture.Installed(), "10 11 12");

        // A whole list with the word UPDATES leaves nothing of the updates below it. All of them
        // leave the list, and the user is told.
        fixture.dbs.WriteKeyValue(keys::LoadedPrices, "2027-02-05 2027-02-05 UPDATES");  // a whole list
        config.Write(keys::OwnPricesWereReplaced, true);
        RemoveUpdatesOfOtherCatalogue(config, fixture.dbs);
        QVERIFY(prompts.TakeTexts().value(0).contains("Preisaktualisierungen"));
        QCOMPARE(fixture.Installed(), "");
    }

    // From another computer, so this one's installation looks as before.
    void UpdatesGoWhenTheirCatalogueIsReplacedOnTheServer_data()
    {
        QTest::addColumn<bool>("isSeparate");
        QTest::newRow("in a database of their own") << true;
        QTest::newRow("in the catalogue's tables") << false;
    }
    void UpdatesGoWhenTheirCatalogueIsReplacedOnTheServer()
    {
        QFETCH(bool, isSeparate);
        TTestServer server;
        TUpdateFixture fixture;
        fixture.config.Write(keys::UpdatesMainDatabase, !isSeparate);
        NoteInstallation(fixture.config, fixture.folder.filePath("Data"), QDateTime::currentDateTime());
        // The installation is noted before the move, so the server starts with empty tables and
        // the settings already know their catalogue.
        fixture.MoveTo(server);
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({MakeWholeUpdate(fixture)}));
        // One start of the program, and the list as it is afterwards.
        const auto installedAtNextStart = [&] {
            RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
            return fixture.Installed();
        };
        QCOMPARE(installedAtNextStart(), "12");
        NoteInstallation(fixture.dbs);  // the same one
        QCOMPARE(installedAtNextStart(), "12");

        MarkUpdateDone(fixture.config, fixture.dbs,
                       {.number = "13", .folder = {}, .kind = TUpdateKind::Prices});
        NoteLastPrices(fixture.dbs, {"13"});
        fixture.dbs.WriteKeyValue(keys::InstallationTime.key, "repaired");
        TScriptedPrompts prompts;
        // The repair costs update 12 if it is in the catalogue's tables, so the list is "13" or
        // "12 13". The prices are still noted in the database and stay in both cases.
        QVERIFY(installedAtNextStart().endsWith("13"));
        QVERIFY(!prompts.TakeTexts().join(u' ').contains("Preisaktualisierungen"));

        // The price update loses its note in the database, while the time of installation stays
        // the same. The note alone must decide.
        fixture.dbs.WriteKeyValue(keys::LastPriceUpdate, {});  // a backup of the server is older
        QVERIFY(!installedAtNextStart().contains("13"));
        QVERIFY(prompts.TakeTexts().join(u' ').contains("Preisaktualisierungen"));

        NoteLastPrices(fixture.dbs, {});
        // Now prices loaded by hand are noted. When this note is lost too, the message must speak
        // of them and no longer of price updates.
        NoteLoadedPrices(fixture.dbs);
        installedAtNextStart();
        QCOMPARE(prompts.TakeTexts(), QStringList());
        fixture.dbs.WriteKeyValue(keys::LastPriceUpdate, {});
        installedAtNextStart();
        QVERIFY(prompts.TakeTexts().join(u' ').contains("von Hand geladen"));

        fixture.dbs.WriteKeyValue(keys::InstallationTime.key, "just after an update was stored");
        MarkUpdateDone(fixture.config, fixture.dbs, {.number = "14", .folder = {}});
        // The time of installation has changed before 14 was marked. In the catalogue's tables it
        // is taken for lost with the former ones, in its own database it stays.
        QCOMPARE(installedAtNextStart().contains("14"), isSeparate);
        prompts.TakeTexts();

        TUpdateImports late(fixture.config, fixture.dbs);
        // The first message of the import comes when it is already running. Another edition that
        // appears at this moment must stop it, or its rows would go into a catalogue that they
        // weren't made for.
        late.OnMessage = [&](const QString&) {
            fixture.dbs.WriteKeyValue(keys::InstallationTime.key, "just before");
            fixture.dbs.WriteKeyValue(keys::CatalogueEdition.key, "next");
        };
        QVERIFY_THROWS_EXCEPTION(NqException, late.ImportDataUpdates({MakeWholeUpdate(fixture)}));

        fixture.dbs.WriteKeyValue(keys::CatalogueEdition.key, "next");
        fixture.dbs.WriteKeyValue(keys::InstallationTime.key, "later");
        // With another edition the updates in their own database go as well. The call at the end
        // shows that they don't come back with the next start.
        QCOMPARE(installedAtNextStart(), "");
        QCOMPARE(prompts.TakeTexts().size(), isSeparate ? 1 : 0);  // those in the tables went with the repair
        QCOMPARE(installedAtNextStart(), "");
    }

    // Its rows are there already, and newer ones may have followed.
    void WhoJoinsAServerIsToldOfPriceUpdatesThatItLacks_data()
    {
        QTest::addColumn<QString>("there");
        QTest::addColumn<QString>("told");
        QTest::addColumn<QString>("installed");
        // The first column has the price updates that the server already knows, the second what
        // the message must contain, and the third the list after joining. The user brings 2 and 3.
        QTest::newRow("no other") << ""
                                  << "noch einmal: 2, 3"
                                  << "";
        // The last one on the server is 2, so 3 is newer and must be installed again. The list
        // becomes that of the server, with the 1 that this user never had.
        QTest::newRow("older ones") << "1 2"
                                    << "noch einmal: 3"
                                    << "1 2";
        // Update 4 is newer than both of the user's, so to install these again would bring back
        // old prices. There is no message.
        QTest::newRow("a newer one") << "4"
                                     << ""
                                     << "4";
        QTest::newRow("the same") << "2 3"
                                  << ""
                                  << "2 3";
    }
    void WhoJoinsAServerIsToldOfPriceUpdatesThatItLacks()
    {
        QFETCH(QString, there);
        QFETCH(QString, told);
        QFETCH(QString, installed);
        const auto originOf = [](const QString& number) {
            // The number serves as the month, so 3 is from 1 March 2020 and a higher number is
            // newer.
            return TPriceOrigin{.update = number, .date = {2020, number.toInt(), 1}};
        };
        TTestServer server;
        TUpdateFixture fixture;
        NoteInstallation(fixture.config, fixture.folder.filePath("Data"), QDateTime::currentDateTime());
        for (const QString& number : QStringList{"2", "3"}) {
            NoteLastPrices(fixture.dbs, originOf(number));
            MarkUpdateDone(
                fixture.config, fixture.dbs,
                {.number = number, .folder = {}, .kind = TUpdateKind::Prices, .date = originOf(number).date});
        }
        fixture.MoveTo(server);
        // The catalogue's own price is newer than the lists that had replaced it.
        fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4711"}}));
        fixture.dbs.WriteKeyValue(keys::InstallationTime.key, "by another site");
        // An empty text gives no number at all, so nothing is noted in the first case.
        for (const QString& number : there.split(u' ', Qt::SkipEmptyParts))
            NoteLastPrices(fixture.dbs, originOf(number));
        TScriptedPrompts prompts;
        RemoveUpdatesOfOtherCatalogue(fixture.config, fixture.dbs);
        const QString texts = prompts.TakeTexts().join(u' ');
        // Any text contains an empty one, so the second condition is needed to find a message
        // where none is expected.
        QVERIFY2(texts.contains(told) && texts.isEmpty() == told.isEmpty(), qPrintable(texts));
        QCOMPARE(fixture.Installed(), installed);
    }

    void OtherComputersInstallAnUpdateOnTheServerForItsFiles()
    {
        TTestServer server;
        TUpdateFixture fixture;
        fixture.config.Write(keys::UpdatesMainDatabase, true);
        fixture.MoveTo(server);
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        const TChosenUpdate newer = fixture.MakeUpdate("13", [](TArvDbs& rows) {
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00005", "4711"));
        });
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update, newer}));
        TScriptedPrompts prompts;
        TellOfMissingFiles(fixture.dbs);
        QCOMPARE(prompts.TakeTexts(), QStringList());

        // Another folder for documents, as on another computer that uses the same server. The rows
        // are there, but the files are not.
        fixture.config.Write(keys::PdfPath, fixture.folder.filePath("elsewhere"));
        for (int start = 0; start < 2; ++start)
            TellOfMissingFiles(fixture.dbs);
        const QStringList told = prompts.TakeTexts();
        // Update 13 has rows but no files, so only 12 is named, and the second start repeats
        // nothing.
        QVERIFY(told.size() == 1 && told[0].endsWith(": 12"));
        QCOMPARE(fixture.Installed(), "");
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}));
        QVERIFY(SafeFileExists(fixture.folder.filePath("elsewhere/de/manual.html")));
        QCOMPARE(IndexedText(fixture), "Neuer Dichtring");
        // Position 00005 keeps the 4711 of update 13. The older 12 was run again for its files and
        // must not bring its 4713 back.
        QCOMPARE(fixture.dbs.OpenTable(KATALOG).ReadQueryField(KATALOG::K_MATNR), "4711");
        TellOfMissingFiles(fixture.dbs);
        QCOMPARE(prompts.TakeTexts(), QStringList());
    }

    void AnUpdateWaitsForOthersWhileTheUserLikes_data()
    {
        QTest::addColumn<bool>("isOnServer");
        QTest::newRow("in a file") << false;
        QTest::newRow("on a server") << true;
    }
    void AnUpdateWaitsForOthersWhileTheUserLikes()
    {
        QFETCH(bool, isOnServer);
        // Declared before the fixture, so that the server outlives the connections to it.
        std::optional<TTestServer> server;
        TUpdateFixture fixture;
        fixture.config.Write(keys::UpdatesMainDatabase, true);
        if (isOnServer)
            fixture.MoveTo(server.emplace());
        // A second connection to the same database, whose open transaction makes the import wait.
        TArvDbs others(fixture.config);
        others.Reconnect();
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        const auto installWhileOthersWrite =
            [&](const std::function<bool(TArvTransaction & theirs)>& goesOn) {
                auto theirs = std::make_unique<TArvTransaction>(others, QStringList(KATALOG));
                bool isCancelled = false;
                TUpdateImports imports(fixture.config, fixture.dbs);
                // The import asks here whether to go on. The flag is set while it waits, so the
                // user's wish ends the waiting.
                imports.OnProgress = [&](int, int) { return !isCancelled; };
                imports.OnMessage = [&](const QString& text) {
                    if (!text.startsWith("!!Warten"))
                        return;
                    isCancelled = !goesOn(*theirs);
                    // The transaction must end here, or an import that goes on would wait for it
                    // without end. What wasn't committed is dropped.
                    theirs.reset();
                };
                return imports.ImportDataUpdates({update});
            };
        QVERIFY(!installWhileOthersWrite([](TArvTransaction&) { return false; }));
        // While this import waits, the others commit a data update 13. What the import knew of the
        // database no longer holds, so it must fail instead of writing 12 over it.
        QVERIFY_THROWS_EXCEPTION(NqException, installWhileOthersWrite([&](TArvTransaction& theirs) {
                                     NoteLastData(others, "13");
                                     theirs.Commit();
                                     return true;
                                 }));
        QCOMPARE(fixture.Installed(), "");
        // The others have ended their transaction without a change, so the import goes on after
        // the waiting and succeeds.
        QVERIFY(installWhileOthersWrite([](TArvTransaction&) { return true; }));
        QCOMPARE(fixture.Installed(), "12");
    }

    void ACancelledUpdateLeavesNothing()
    {
        TUpdateFixture fixture;
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        int lastCall = 0;
        // Cancels at the 1st, 4th, 7th call and so on, until an import ends before it reaches its
        // stop. All attempts use the same fixture, so a leftover of one would show in the next.
        for (int stop = 1; lastCall < stop; stop += 3) {
            TUpdateImports imports(fixture.config, fixture.dbs);
            int calls = 0;
            imports.OnProgress = [&](int, int) { return ++calls < stop; };
            if (imports.ImportDataUpdates({update})) {
                lastCall = stop;
                break;
            }
            QCOMPARE(fixture.Pump(), shipped);
            QCOMPARE(fixture.Installed(), "");
            QCOMPARE(IndexedText(fixture), "");
            QVERIFY(!SafeFileExists(GetUpdateDocumentFolder(fixture.config) + "/de/manual.html"));
        }
        // An import that completes at 13 or later was cancelled at least four times before. Fewer
        // stops would say little about the steps in between.
        QVERIFY(lastCall > 10);
        QCOMPARE(fixture.Pump(), updated);
    }

    void AfterAKillTheUpdateCanBeRunAgain()
    {
        TUpdateFixture fixture;
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        PrepareUpdateDatabase(fixture.config, fixture.dbs);
        // The process is started with the database closed, so that it opens its own connection and
        // doesn't share one with the test.
        fixture.dbs.CloseDataBase(true);
        for (const int stop : {2, 8, 12}) {
            const pid_t process = StartProcess([&] {
                TUpdateImports imports(fixture.config, fixture.dbs);
                int calls = 0;
                imports.OnProgress = [&](int, int) {
                    // SIGKILL can't be caught: no destructor runs and nothing is rolled back by
                    // the program itself. The three stops leave the import at different steps.
                    if (++calls == stop)
                        std::raise(SIGKILL);
                    return true;
                };
                imports.ImportDataUpdates({update});
            });
            // The process must not have succeeded. Otherwise the import had ended before the stop,
            // and the kill would have tested nothing.
            QVERIFY(!WaitForSuccess(process));
        }
        fixture.dbs.SetConnected(true);
        QCOMPARE(fixture.Pump(), shipped);
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}));
        QCOMPARE(fixture.Pump(), updated);
        QVERIFY(!TNewDocuments::HasUnfinished(GetUpdateDocumentFolder(fixture.config)));
    }

    // The program was killed between the commit and the renaming, or before the commit.
    void WaitingDocumentsAndTextsFollowTheirRows()
    {
        TUpdateFixture fixture;
        const QString documents = GetUpdateDocumentFolder(fixture.config);
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        // The database names the folder whose rows are committed. So the documents in
        // .update-stored are put in place, while those in .update-lost have no rows and are thrown
        // away.
        TUpdateTarget(fixture.config, {}).Dbs().WriteKeyValue("Update\\Documents", ".update-stored");
        WriteTextToFile(documents + "/manual.txt", "old");
        WriteTextToFile(documents + "/.update-stored/documents/manual.txt", "new");
        WriteTextToFile(documents + "/.update-lost/documents/manual.txt", "lost");
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        // The file "index" holds the path of the index whose texts still have to be taken over, so
        // the update's folder must still be there.
        WriteTextToFile(documents + "/.update-stored/index", (update.folder + "/Lucene").toUtf8());
        FinishInterruptedUpdate(fixture.config, fixture.dbs);
        QCOMPARE(ContentOf(documents + "/manual.txt"), "new");
        QCOMPARE(IndexedText(fixture), "Neuer Dichtring");
        QVERIFY(!TNewDocuments::HasUnfinished(documents));
    }

    // Here a folder is in the way of a document.
    void WhatFailsAfterTheCommitIsCompletedLater()
    {
        TUpdateFixture fixture;
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        const QString manual = GetUpdateDocumentFolder(fixture.config) + "/de/manual.html";
        // A folder with the manual's name, and not an empty one, so the document can't be put in
        // its place.
        WriteTextToFile(manual + "/other.txt", "");
        QVERIFY_THROWS_EXCEPTION(NqException,
                                 TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}));
        // The rows are committed, but the update isn't listed until its documents are in place
        // too. FinishInterruptedUpdate does the rest without a second import.
        QCOMPARE(fixture.Installed(), "");
        DeleteDirectoryTree(manual, true);
        FinishInterruptedUpdate(fixture.config, fixture.dbs);
        QVERIFY(SafeFileExists(manual));
        QCOMPARE(fixture.Installed(), "12");
        QCOMPARE(fixture.Pump(), updated);
    }

    void ADamagedUpdateChangesNothing_data()
    {
        using TDamage = std::function<void(const QString& folder)>;
        QTest::addColumn<TDamage>("damage");
        QTest::addColumn<QString>("reason");
        // Returns a damage that replaces a text in one file of the update. It copies its
        // arguments, because it runs long after this call has ended.
        const auto replace = [](const QString& name, const QByteArray& old, const QByteArray& text) {
            return [=](const QString& folder) {
                WriteTextToFile(folder + name, ContentOf(folder + name).replace(old, text));
            };
        };
        QTest::newRow("cut off") << TDamage([](const QString& folder) {
            // Without its last 30 bytes the XML ends in the middle, so the error appears after the
            // file has been opened and partly read.
            WriteTextToFile(folder + "/KATALOG1.XML", ContentOf(folder + "/KATALOG1.XML").chopped(30));
        }) << "Fehler in Updatedatei";
        QTest::newRow("tables in another folder") << TDamage([](const QString& folder) {
            // A folder can't be moved into itself, so it takes the way over a second name. The
            // tables then lie in "update", one level too deep.
            QVERIFY(QDir().rename(folder, folder + "~") && QDir().mkpath(folder) &&
                    QDir().rename(folder + "~", folder + "/update"));
        }) << "enthält keine Daten";
        QTest::newRow("missing part")
            << TDamage([](const QString& folder) { QFile::remove(folder + "/KATALOG1.XML"); })
            << "nicht gefunden";
        // Update files name other files, and such a name must not lead out of the update's folder.
        // This one is reported like a part that is missing.
        QTest::newRow("part elsewhere")
            << TDamage(replace("/KATALOG.XML", "KATALOG1.XML", "../KATALOG1.XML")) << "nicht gefunden";
        QTest::newRow("document elsewhere")
            << TDamage(replace("/DOKU1.XML", "de\\manual.html", "..\\..\\manual.html")) << "nicht zulässig";
        QTest::newRow("settings") << TDamage(replace("/DOKU1.XML", "de\\manual.html", "arv.nqk"))
                                  << "nicht zulässig";
        // The forbidden file is not named in a row but reached through a link in the manual, so
        // links need the same check as rows.
        QTest::newRow("settings that a document links to") << TDamage([](const QString& folder) {
            WriteTextToFile(folder + "/arv.nqk", "settings");
            WriteTextToFile(folder + "/de/manual.html", "<a href=\"../arv.nqk\">");
        }) << "nicht zulässig";
        QTest::newRow("missing blob")
            << TDamage(replace("/KATALOG1.XML", "K_VARI=", "X.blob=\"x.blob\" K_VARI=")) << "nicht gefunden";
    }
    void ADamagedUpdateChangesNothing()
    {
        QFETCH(std::function<void(const QString& folder)>, damage);
        QFETCH(QString, reason);
        TUpdateFixture fixture;
        // A good update before the damaged one. It adds 00006 with 4711 and must stay, since a
        // failure undoes just the update in which it happens.
        const TChosenUpdate good = fixture.MakeUpdate("1", [](TArvDbs& rows) {
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00006", "4711"));
        });
        const TChosenUpdate bad = MakeWholeUpdate(fixture);
        damage(bad.folder);
        QString text;
        try {
            TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({good, bad});
        } catch (const NqException& error) {
            text = error.Text();
        }
        QVERIFY2(text.contains(reason), qPrintable(text));
        QCOMPARE(fixture.Pump(), shipped + " 4711");
        QCOMPARE(fixture.Installed(), "1");
        QCOMPARE(IndexedText(fixture), "");
    }

    void ATableThatGoesMeanwhileIsMissed()
    {
        TUpdateFixture fixture;
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        TUpdateImports imports(fixture.config, fixture.dbs);
        // The file goes when the import speaks of the table KATALOG, so after the import has
        // begun. The rows read by then must not stay.
        imports.OnMessage = [&](const QString& text) {
            if (text.contains(KATALOG))
                QFile::remove(update.folder + "/DOKU.XML");
        };
        QVERIFY_EXCEPTION_THROWN(imports.ImportDataUpdates({update}), NqException);
        QCOMPARE(fixture.Pump(), shipped);
        QCOMPARE(fixture.Installed(), "");
    }

    void AnEncipheredUpdateStaysEnciphered()
    {
        TUpdateFixture fixture;
        fixture.config.WriteEncryptedString(keys::AdsTablePassword, "Laufrad", 0);
        const TChosenUpdate update = fixture.MakeUpdate("12", FillUpdate);
        WriteTextToFile(update.folder + "/de/manual.html", "<img src=\"../pictures/a.png\">");
        WriteTextToFile(update.folder + "/pictures/a.png", "picture");
        // Gives the text of the error, "done" after success, or an empty text if the import was
        // cancelled.
        const auto import = [&] {
            try {
                return TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update})
                           ? QString("done")
                           : QString();
            } catch (const NqException& error) {
                return error.Text();
            }
        };
        QVERIFY(import().startsWith("!!Falsches Passwort oder Fehler in Updatedatei: "));  // it is plain
        for (const QString& file : CollectFiles(update.folder, "*", TSearchMode::FullPathsInTree))
            EncryptFileInPlace(file, "Laufrad");
        // The index is written with the password after the files were enciphered. If it came
        // before the loop, it would be enciphered twice.
        WriteIndex(update.folder + "/Lucene", "Neuer Dichtring", "Laufrad");
        WriteIndex(GetFullTextIndexFolder(fixture.config), "Alte Dichtung", "Laufrad");
        QCOMPARE(import(), "done");
        QCOMPARE(fixture.Pump(), updated);
        const QByteArray picture = ContentOf(GetUpdateDocumentFolder(fixture.config) + "/pictures/a.png");
        QCOMPARE(DecryptWithPassword(picture, "Laufrad"), std::optional<QByteArray>("picture"));

        TArvConfig project;
        project.OpenProjectFile(GetUpdateProjectFile(fixture.config));
        fixture.dbs.AttachUpdateDataBase(&project);
        // Both index texts contain "dicht" and belong to the same manual. The one hit shows that
        // the new text hides that of the catalogue.
        QCOMPARE(SearchDocuments(fixture.dbs, "dicht").hits.size(), 1);
        QCOMPARE(SearchDocuments(fixture.dbs, "dicht").hits[0].line, "Neuer Dichtring");
        fixture.dbs.AttachUpdateDataBase(nullptr);
        // The search has read the text with the password, but the file itself must not show it.
        QVERIFY(!ContentOf(GetUpdateIndexFolder(fixture.config) + "/fulltext.db").contains("Dichtring"));
    }

    void AnUnreadableProjectIsMadeAnew()
    {
        TUpdateFixture fixture;
        WriteTextToFile(GetUpdateProjectFile(fixture.config), "<cut off");
        TScriptedPrompts prompts;
        prompts.Answer(PromptYes);
        prompts.Answer(PromptOk);
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        QCOMPARE(prompts.TakeTexts().size(), 3);  // the first says what is wrong with the file
        // No answer is left for this call. The new project must therefore be readable, or the same
        // questions would come again.
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
    }

    void AFullDiskChangesNothing()
    {
        TUpdateFixture fixture;
        const TChosenUpdate update = MakeWholeUpdate(fixture);
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        // First the picture that the manual links to is too large for the disk, then the manual
        // itself. With 4,000,000 bytes on 2,000,000, each round fails while files are copied.
        for (const QString& file : QStringList{"/pictures/a.png", "/de/manual.html"}) {
            WriteTextToFile(update.folder + file, QByteArray(4'000'000, 'x'));
            const TFullDisk disk(2'000'000);
            QVERIFY_EXCEPTION_THROWN(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}),
                                     NqException);
        }
        QCOMPARE(fixture.Pump(), shipped);
        // The limit ends with each round of the loop. The same large files now fit, so nothing of
        // the failed attempts stands in the way.
        QVERIFY(TUpdateImports(fixture.config, fixture.dbs).ImportDataUpdates({update}));
        QCOMPARE(fixture.Pump(), updated);
    }
};

ORVANE_TEST(TUpdateImportsTest)
#include "update_imports_test.moc"
