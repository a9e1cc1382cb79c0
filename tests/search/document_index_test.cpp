/*
 * Runs document searches against a copy of the demo database: finding words in indexed files,
 * indexing again with one file gone, and laying an update's index over the main one. Find reduces
 * a search to the sorted numbers of the German documents, so a check is a look into one string.
 */
#include "search/document_index.h"

#include "configuration/built_in_tables.h"
#include "database/database_keys.h"
#include "support/demo_copy.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TDocumentIndexTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsWordsInPdfHtmlAndText();
    void GoesOnAfterAMissingFile();
    void PrefersWhatAnUpdateHasBrought();
};

static bool IsGerman(const TDocumentKey& document) { return document.language == "DE"; }

static QString Find(TArvDbs& dbs, const QString& words)
{
    QStringList numbers;
    for (const TFullTextHit& hit : SearchDocuments(dbs, words, IsGerman).hits)
        numbers += hit.document.number;
    // Sorting keeps the checks independent of the order in which the hits are ranked.
    numbers.sort();
    return numbers.join(u' ');
}

void TDocumentIndexTest::FindsWordsInPdfHtmlAndText()
{
    TOpenDemo demo;
    QVERIFY(HasFullTextIndex(demo.dbs));
    QVERIFY(Find(demo.dbs, "gleitringdichtung").contains("RA-4115"));
    QVERIFY(Find(demo.dbs, "anzugsmoment").contains("TB-9000"));
    const TFullTextHit hit = SearchDocuments(demo.dbs, "trockenlauf betriebsanleitung").hits.value(0);
    QCOMPARE(hit.document, (TDocumentKey{"DE", "BA-4100", "3"}));
    QCOMPARE(hit.title, "Betriebsanleitung Mustra K 80-250");
    QVERIFY(hit.line.contains("Trockenlauf"));

    // IndexDocuments is not called after this, so the search itself has to leave out a hit whose
    // DOKU record is gone.
    demo.dbs.DeleteRecords(DOKU, {{DOKU::D_NR, "TB-9000"}});
    QVERIFY(!Find(demo.dbs, "anzugsmoment").contains("TB-9000"));
}

void TDocumentIndexTest::GoesOnAfterAMissingFile()
{
    TOpenDemo demo;
    QVERIFY(QFile::remove(demo.dbs.GetDocumentFilePath({"DE", "BA-4100", "3"})));
    // The missing file must appear exactly once in the returned list, and the remaining documents
    // must still be indexed.
    QCOMPARE(IndexDocuments(demo.dbs).filter("betriebsanleitung.pdf").size(), 1);
    QVERIFY(!Find(demo.dbs, "trockenlauf").contains("BA-4100"));
    QVERIFY(Find(demo.dbs, "anzugsmoment").contains("TB-9000"));
}

void TDocumentIndexTest::PrefersWhatAnUpdateHasBrought()
{
    // Declared before demo and therefore destroyed after it, because demo attaches this database.
    TTestDatabase update;
    TOpenDemo demo;
    TNqLucene index(GetUpdateIndexFolder(demo.config));
    index.OpenWriter(true);
    // The key also exists in the main index, with other text. The update's entry must hide that
    // one, so BA-4100 answers to kavitation and no longer to trockenlauf, while TB-9000, which the
    // update lacks, is still found.
    index.AddText("Kavitation", FullTextKeyOf({"DE", "BA-4100", "3"}));
    index.CloseWriter();
    demo.config.Write(keys::UpdateIsNew, false);
    QVERIFY(demo.dbs.AttachUpdateDataBase(&update.config));
    QCOMPARE(Find(demo.dbs, "kavitation"), "BA-4100");
    QVERIFY(!Find(demo.dbs, "trockenlauf").contains("BA-4100"));
    QVERIFY(Find(demo.dbs, "anzugsmoment").contains("TB-9000"));
}

ORVANE_TEST(TDocumentIndexTest)
#include "document_index_test.moc"
