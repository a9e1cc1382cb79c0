/*
 * Checks that a query fetches its rows in blocks and that reading, counting and searching pass
 * over the rows a callback rejects.
 */
#include "foundation/system/errors.h"
#include "sql/query.h"

#include "support/test_runner.h"

class TQueryTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsBlocksAndPassesSkippedRows();
};

void TQueryTest::ReadsBlocksAndPassesSkippedRows()
{
    std::vector<std::vector<QStringList>> blocks{{{"1", "a"}, {"2", "b"}}, {{"3", "c"}, {"4", "b"}}};
    // An empty block tells the query that no more rows follow.
    auto nextBlock = [blocks, next = size_t(0)]() mutable {
        return next < blocks.size() ? blocks[next++] : std::vector<QStringList>();
    };
    TArvDbsQuery query("T", {"ID", "KIND"}, {}, nextBlock);
    query.SetSkipRow(
        [](const QString&, const TArvDbsQuery& row) { return row.ReadQueryField("KIND") == "a"; });

    QCOMPARE(query.ReadQueryField("id"), "2");
    // Row 1 is skipped, so three of the four rows count.
    QCOMPARE(query.GetQueryRecordCount(), 3);
    QCOMPARE(query.ReadQueryField("id"), "2");  // counting doesn't move it

    // KIND alone would fit row 2 too.
    QVERIFY(query.Locate({{"ID", "4"}, {"KIND", "b"}}));
    QCOMPARE(query.ReadQueryRecord().GetValue("ID"), "4");
    // A skipped row can't be found, and the failed search leaves the query at its end.
    QVERIFY(!query.Locate({{"ID", "1"}}));
    QVERIFY(query.Eof());
    query.First();
    QCOMPARE(query.ReadQueryField("ID"), "2");
    QVERIFY_THROWS_EXCEPTION(NqException, query.ReadQueryField("NAME"));
    QVERIFY_THROWS_EXCEPTION(std::out_of_range, query.ReadQueryFieldByIndex(2));
}

ORVANE_TEST(TQueryTest)
#include "query_test.moc"
