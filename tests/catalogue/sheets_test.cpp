/*
 * Loads the sheets of an assembly from a test catalogue and checks their order, their captions and
 * the search for the sheets on which a parts list row is drawn. The catalogue is filled once for
 * the first two tests, while the list of sheets is a member that each test loads again before
 * using it. The last test brings its own catalogue, because it counts database queries.
 */
#include "catalogue/sheets.h"

#include "support/select_count.h"
#include "support/test_runner.h"
#include "test_assemblies.h"

using TRowState = TImageDataList::TRowState;

class TSheetsTest : public QObject
{
    Q_OBJECT

    std::optional<TTestCatalogue> m_catalogue;
    TImageDataList m_sheets;

    QString LoadNames(bool useFilter)
    {
        m_sheets.LoadSheets(m_catalogue->dbs, KeyOf("PUMP"), "DE", useFilter);
        QStringList names;
        for (const TImageData& sheet : m_sheets)
            names += sheet.SheetName;
        return names.join(u' ');
    }

private slots:
    void initTestCase()
    {
        m_catalogue.emplace();
        AddSheet(m_catalogue->dbs, "PUMP", "10", {"b", "c"});
        AddSheet(m_catalogue->dbs, "PUMP", "1", {"a", "b"});
        AddSheet(m_catalogue->dbs, "PUMP", "2", {"b", "c"});
        // Sheet 2 is missing only where LoadNames is called with the filter.
        m_catalogue->HideRows(IMAGES, IMAGES::I_BLATT, {"2"});
    }

    void SheetsComeInTheOrderInWhichPeopleCount()
    {
        QCOMPARE(LoadNames(true), "1 10");
        QCOMPARE(LoadNames(false), "1 2 10");
        // An index beyond the end is held at the last sheet: 7 becomes the third of three.
        QCOMPARE(m_sheets.Caption(7), "!!Blatt 3 !!von 3");
    }

    void RowsAreFoundOnSheets_data()
    {
        QTest::addColumn<TRowPlace>("row");
        QTest::addColumn<int>("best");
        QTest::addColumn<QList<int>>("all");
        QTest::addColumn<TRowState>("state");
        using enum TImageDataList::TRowState;
        QTest::newRow("here too") << TRowPlace{"b"} << 0 << QList{0, 1, 2} << OnSheet;
        // Indexes follow the counted order, so 0, 1 and 2 are the sheets 1, 2 and 10. Seen from 0,
        // "c" is on 1 and 2, and 2 is preferred.
        QTest::newRow("only on others") << TRowPlace{"c"} << 2 << QList{1, 2} << Elsewhere;
        QTest::newRow("nowhere") << TRowPlace{"x"} << 0 << QList<int>() << Elsewhere;
        QTest::newRow("names this sheet") << TRowPlace{"a", "1"} << 0 << QList{0} << OnSheet;
        QTest::newRow("names it, but is not drawn") << TRowPlace{"x", "1"} << 0 << QList{0} << Pale;
        QTest::newRow("names another") << TRowPlace{"b", "2"} << 1 << QList{1} << Elsewhere;
        QTest::newRow("names none") << TRowPlace{"c", ""} << 2 << QList{1, 2} << Pale;
    }
    void RowsAreFoundOnSheets()
    {
        QFETCH(TRowPlace, row);
        LoadNames(false);
        TArvDbs& dbs = m_catalogue->dbs;
        const TFoundSheets found = m_sheets.FindSheetsWithKey(dbs, 0, row);
        QTEST(found.best, "best");
        QTEST(found.all, "all");
        // The last argument tells whether the key alone, without the sheet that the row names, is
        // on sheet 0. For {"x", "1"} the full search finds 0 by its name, but "x" is drawn
        // nowhere, so the row is Pale.
        QTEST(
            m_sheets.StateOfRow(0, row, m_sheets.FindSheetsWithKey(dbs, 0, {row.hotspotKey}).all.contains(0)),
            "state");
    }

    void ARowIsLookedForOnAllSheetsAtOnceAndOnlyOnce()
    {
        TSelectCount selects;
        TTestCatalogue catalogue;
        AddSheet(catalogue.dbs, "PUMP", "1", {"a", "b"});
        AddSheet(catalogue.dbs, "PUMP", "2", {"b"});
        m_sheets.LoadSheets(catalogue.dbs, KeyOf("PUMP"), "DE", false);
        // Drops the queries of the set-up, so that only those of the three searches are counted.
        selects.Take();
        for (int i = 0; i < 3; ++i)
            QCOMPARE(m_sheets.FindSheetsWithKey(catalogue.dbs, 0, {"b"}).all, (QList{0, 1}));
        QCOMPARE(selects.Take(), 1);
    }
};

ORVANE_TEST(TSheetsTest)
#include "sheets_test.moc"
