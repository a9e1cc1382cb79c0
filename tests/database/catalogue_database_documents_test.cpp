/*
 * Checks how document links, chapters, notes, order lines and document paths are found under
 * different data versions. AddLink writes DOKULINK rows with the key fields of version 41, while
 * the lookups use the key of the version the database was opened with. A value that an older key
 * lacks must therefore not narrow a search. The other cases follow headings down to documents and
 * choose between the folders of a catalogue and its attached update.
 */
#include "database/document_links.h"
#include "database/lookups.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/translation.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

// Rows get the fields of the newest data version: the engine passes over those that a table lacks.
class TDocumentsTest : public QObject
{
    Q_OBJECT

private slots:
    void UsesTheKeysOfTheDataVersion_data();
    void UsesTheKeysOfTheDataVersion();
    void FindsDocumentsBelowHeadings();
    void LocatesDocumentFiles();
};

// Links a document to an item in German. The document also serves as running number, so two links
// of one item below the same node need different documents. A row with "opens" acts as a heading
// that leads on to that node. DocumentLinksKey is dereferenced unchecked, so the item must have a
// key in version 41.
static void AddLink(TArvDbs& dbs, const TLinkedItem& item, const QString& node, const QString& document,
                    const QString& opens = {})
{
    TArvRecord link = MakeRecord(*DocumentLinksKey(item, 41));
    for (const TArvKeyField& field : TArvKey{{DOKULINK::D_SPRACH, "DE"},
                                             {DOKULINK::D_KNOTEN, node},
                                             {DOKULINK::D_LFDNR, document},
                                             {DOKULINK::D_NR, document},
                                             {DOKULINK::D_VKNOTEN, opens}})
        link.SetValue(field.name, field.value);
    dbs.InsertRecord(DOKULINK, link);
}

void TDocumentsTest::UsesTheKeysOfTheDataVersion_data()
{
    QTest::addColumn<int>("dataVersion");
    // The limits checked below are 15, 26 and 32: the first three versions lie just under one
    // each, and 32 is past them all.
    for (const int version : {14, 25, 31, 32})
        QTest::addRow("%d", version) << version;
}

void TDocumentsTest::UsesTheKeysOfTheDataVersion()
{
    QFETCH(int, dataVersion);
    TTestDatabase database(dataVersion);
    TArvDbs& dbs = database.dbs;

    AddLink(dbs, {{"PUMP", "A"}}, "0", "D1");
    QCOMPARE(dbs.ReadDocumentLinks({"DE", "0"}, {{"PUMP", "A"}}, true).Count(), 1);
    // No link was written with "B". Below version 32 this value is not compared, so D1 is found
    // all the same; from 32 on it rules the row out.
    QCOMPARE(dbs.ReadDocumentLinks({"DE", "0", "B"}, {{"PUMP", "A"}}, true).Count(),
             dataVersion < 32 ? 1 : 0);
    QVERIFY(FindLinkedDocument(dbs, {{"0"}, {"PUMP", "A"}}, {"PUMP", "A"}, "DE", true));
    // The link hangs on PUMP itself, so the position of 4711 within PUMP must not find it.
    QVERIFY(!FindLinkedDocument(dbs, {{"PUMP", "A"}, {"4711", "A"}}, {}, "DE", true));

    dbs.InsertRecord(
        KAPITEL, MakeRecord({{KAPITEL::K_SPRACH, "DE"}, {KAPITEL::K_DSPRACH, "EN"}, {KAPITEL::K_NR, "D1"}}));
    // The chapter has two languages: it is found by K_SPRACH, "DE", below version 32 and by
    // K_DSPRACH, "EN", from 32 on.
    QCOMPARE(dbs.ReadDocumentChapters({dataVersion < 32 ? "DE" : "EN", "D1"}).Count(), 1);

    const TNotizParameter subject = {"S", "PUMP", "A", "DE", "00002"};
    // The two notes differ in their running number only, so DeleteNote must compare it to leave
    // the second one.
    for (const QString& number : QStringList{"1", "2"}) {
        TArvRecord note = MakeRecord(NotesKey(subject, 41));
        note.SetValue(NOTIZ::N_LFDNR, number);
        dbs.InsertRecord(NOTIZ, note);
    }
    dbs.DeleteNote(subject, "1");
    QCOMPARE(ColumnOf(dbs.ReadAllRecords(NOTIZ), NOTIZ::N_LFDNR), "2");
    // One subject with notes is enough: 4711 has none, PUMP still has note 2.
    QVERIFY(HasNotes(dbs, {{"M", "4711", "A", "DE"}, subject}));
    // The stored note has "S" where this subject has "B". Only version 14 of the data rows passes
    // over that difference.
    QCOMPARE(HasNotesFor(dbs, {"B", "PUMP", "A", "DE", "00002"}), dataVersion < 15);

    for (const QString& line : QStringList{"9", "10", "x"})
        dbs.InsertRecord(
            BESTELL,
            MakeRecord({{BESTELL::B_USER, "anna"}, {BESTELL::B_SATZID, "1"}, {BESTELL::B_LFDNR, line}}));
    // All three rows belong to anna. Below version 26 the user is not compared, so ben gets them
    // too.
    QCOMPARE(dbs.ReadOrderRecords(false, "ben", "").Count(), dataVersion < 26 ? 3 : 0);
    // The numbers are compared as numbers and "x" is passed over: 9 and 10 give 11, whereas by
    // text 9 would be the highest. An order without lines starts at 1.
    QCOMPARE(NextOrderLineNumber(dbs, "1", "anna"), 11);
    QCOMPARE(NextOrderLineNumber(dbs, "2", "anna"), 1);
}

void TDocumentsTest::FindsDocumentsBelowHeadings()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    const TLinkedItem screw = {{}, {"4711", "A"}};
    const TLinkedItem position = {{"PUMP", "A"}, {"4711", "A"}};
    QString text;
    const auto find = [&] { return FindLinkedDocument(dbs, position, {}, "DE", true, &text); };

    // The heading opens the node "Care", where a second heading opens "Care" again. The search has
    // to end despite this circle, and finds nothing since neither row names a document.
    AddLink(dbs, screw, "0", "", "Care");
    AddLink(dbs, screw, "Care", "", "Care");
    QVERIFY(!find());
    // D1 is linked to the part alone, yet is found for its position in PUMP. With a single
    // document the text stays empty.
    AddLink(dbs, screw, "Care", "D1");
    QVERIFY(find() && text.isEmpty());
    AddLink(dbs, position, "0", "D2");
    QVERIFY(find() && text == TranslateText("!!Mehrere Dokumente vorhanden"));
    // The pattern covers D1 and D2; the headings that remain are no documents.
    catalogue.HideRows(DOKULINK, DOKULINK::D_NR, {"D?"});
    QVERIFY(!find());

    TDokuLinkKnotenList links;
    // PUMP has no link of its own, the screw has no assembly to form a position, and "47*" must be
    // taken literally and not as a pattern.
    links.LoadForAssembly(dbs, {"PUMP", "A"});
    links.LoadForPosition(dbs, screw);
    links.LoadForMaterial(dbs, {"47*", "A"});
    QCOMPARE(links.Count(), 0);
    links.LoadForMaterial(dbs, {"4711", "A"});
    links.LoadForPosition(dbs, position);
    // The loads add up: three rows of the part and one of its position. D1 and D2 count although
    // they are hidden.
    QCOMPARE(links.Count(), 4);
}

void TDocumentsTest::LocatesDocumentFiles()
{
    // Declared before the database that keeps it attached to the end, so it is destroyed after it.
    TTestDatabase update;
    TTestDatabase database;
    TArvDbs& dbs = database.dbs;
    database.config.SetPdfPath(database.folder.filePath("Doku"));
    update.config.SetPdfPath(update.folder.filePath("New"));
    dbs.InsertRecord(
        DOKU, MakeRecord({{DOKU::D_SPRACH, "DE"}, {DOKU::D_NR, "D1"}, {DOKU::D_FILE, "de\\pump.pdf"}}));
    QCOMPARE(dbs.GetDocumentFilePath({"DE", "D1"}), database.folder.filePath("Doku/de/pump.pdf"));
    // A key that matches no DOKU row gives an empty path.
    QCOMPARE(dbs.GetDocumentFilePath({"DE", "D1", "B"}), "");
    QCOMPARE(dbs.GetDataFilePath("HTTPS://example.org/a.pdf", false), "HTTPS://example.org/a.pdf");
    // Backslashes become slashes, and the leading pair becomes a single one.
    QCOMPARE(dbs.GetDataFilePath("\\\\opt\\a.pdf", false), "/opt/a.pdf");
    QCOMPARE(dbs.GetDataFilePath("a.pdf", true), database.folder.filePath("Doku/a.pdf"));
    dbs.AttachUpdateDataBase(&update.config);
    // The file is in neither folder yet, and the update's folder is then preferred.
    QCOMPARE(dbs.GetDataFilePath("a.pdf", true), update.folder.filePath("New/a.pdf"));
    WriteTextToFile(database.folder.filePath("Doku/a.pdf"), "");  // the update has only its row
    QCOMPARE(dbs.GetDataFilePath("a.pdf", true), database.folder.filePath("Doku/a.pdf"));
    WriteTextToFile(update.folder.filePath("New/a.pdf"), "");  // and then the file without it
    // With the file in both folders the update wins, even when the flag is false.
    QCOMPARE(dbs.GetDataFilePath("a.pdf", false), update.folder.filePath("New/a.pdf"));
}

ORVANE_TEST(TDocumentsTest)
#include "catalogue_database_documents_test.moc"
