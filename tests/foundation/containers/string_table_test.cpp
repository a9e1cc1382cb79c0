/*
 * Checks a table of texts addressed by column first and row second. The tests cover its
 * rectangular shape, appending, finding and deleting rows, the messages for wrong indexes, and
 * sorting by several columns. Table builds one from lists of any length; OrderedRows and
 * RandomText serve the last test, which sorts random cells and looks only at whether all rows are
 * still there.
 */
#include "foundation/containers/string_table.h"

#include "support/test_runner.h"

#include <QRandomGenerator>

namespace {

T2DStringArray Table(const std::vector<QStringList>& rows)
{
    T2DStringArray table;
    for (const QStringList& row : rows)
        table.AddRow(row);
    return table;
}

// Gives the rows of a two-column table in an order that does not depend on the table's, so
// contents can be compared before and after sorting. The bar cannot occur in the random cells, so
// different rows never give the same text.
QStringList OrderedRows(const T2DStringArray& table)
{
    QStringList rows;
    for (int row = 0; row < table.RowCount(); ++row)
        rows += table.GetCell(0, row) + "|" + table.GetCell(1, row);
    rows.sort();
    return rows;
}

// Makes up to three characters from a small set, so that numbers, words, empty cells and repeats
// all turn up often.
QString RandomText(QRandomGenerator& random)
{
    static const QString characters = "0159,-aB";
    QString text;
    for (int length = random.bounded(4); length > 0; --length)
        text += characters[random.bounded(int(characters.size()))];
    return text;
}

}  // namespace

class TStringTableTest : public QObject
{
    Q_OBJECT

private slots:
    void EveryRowHasEveryColumn();
    void AppendsTables();
    void FindsAndDeletesRows();
    void RefusesWrongIndexes();
    void SortsByColumns_data();
    void SortsByColumns();
    void SortKeepsEveryRowOfMixedCells();
};

void TStringTableTest::EveryRowHasEveryColumn()
{
    // The widest row has 5 cells, so the row before it and the row after it are both filled up
    // with empty ones.
    T2DStringArray table = Table({{"a", "b", "c"}, {"1", "2", "3", "4", "5"}, {"x"}});
    QCOMPARE(table.ColCount(), 5);
    QCOMPARE(table.GetCell(4, 0), "");
    QCOMPARE(table.GetCell(4, 2), "");

    // A column behind the last one widens the table, and the length of the list sets the number of
    // rows: the third row is lost.
    table.SetColumnFromList(6, {"i", "j"});
    QCOMPARE(table.RowCount(), 2);
    QCOMPARE(table.GetColumn(6), QStringList({"i", "j"}));
    table.SetColCount(1);
    table.SetRowCount(3);
    QVERIFY(table.Equals(Table({{"a"}, {"1"}, {""}})));
    // The cells in common are equal, but an additional empty column makes a different table.
    QVERIFY(!table.Equals(Table({{"a", ""}, {"1", ""}, {"", ""}})));
}

void TStringTableTest::AppendsTables()
{
    T2DStringArray table = Table({{"a"}});
    table.AppendArray(Table({{"b", "c"}}));
    // Only the two rows present at the start may be appended, not those added along the way.
    table.AppendArray(table);
    QVERIFY(table.Equals(Table({{"a", ""}, {"b", "c"}, {"a", ""}, {"b", "c"}})));
}

void TStringTableTest::FindsAndDeletesRows()
{
    T2DStringArray table = Table({{"a", "1"}, {"b", "1"}, {"b", "2"}});
    // Only as many columns as the list has texts are compared, and the first matching row wins.
    // Texts beyond the last column are ignored.
    QCOMPARE(table.FindRow({"b"}), 1);
    QCOMPARE(table.FindRow({"b", "2"}), 2);
    QCOMPARE(table.FindRow({"b", "2", "more"}), 2);
    QCOMPARE(table.FindRow({"B"}), -1);
    table.DeleteRow(1);
    // After the first deletion only rows 0 and 1 are left, so 2 is out of range and is ignored, as
    // is -1.
    table.DeleteRow(2);
    table.DeleteRow(-1);
    QVERIFY(table.Equals(Table({{"a", "1"}, {"b", "2"}})));
}

void TStringTableTest::RefusesWrongIndexes()
{
    T2DStringArray table = Table({{"a", "b", "c"}});
    // Returns the text of the exception, or an empty one if nothing was thrown.
    const auto message = [](const auto& work) {
        try {
            work();
        } catch (const std::out_of_range& error) {
            return QString::fromUtf8(error.what());
        }
        return QString();
    };
    QCOMPARE(message([&] { table.GetCell(3, 0); }),
             "T2DStringArray, Indexfehler Col: Wert 3 liegt nicht zwischen 0 und 2");
    QCOMPARE(message([&] { table.SetCell(0, -1, "x"); }),
             "T2DStringArray, Indexfehler Row: Wert -1 liegt nicht zwischen 0 und 0");
    QVERIFY(!message([&] { table.GetColumn(3); }).isEmpty());
    // Only a negative column is refused here, since one behind the end widens the table.
    QVERIFY(!message([&] { table.SetColumnFromList(-1, {"x"}); }).isEmpty());
}

void TStringTableTest::SortsByColumns_data()
{
    QTest::addColumn<std::vector<TSortColumn>>("columns");
    QTest::addColumn<QString>("expected");

    using TColumns = std::vector<TSortColumn>;
    QTest::newRow("text") << TColumns{{0}} << "3012";
    // Row 3 holds item1, rows 1 and 2 hold item2 in either case and stay in their order, and
    // item10 in row 0 comes last.
    QTest::newRow("natural") << TColumns{{0, TSortKind::Natural}} << "3120";
    // The empty cell counts as 0, so row 2 leads. The two nines are decided by the text downwards,
    // item2 before item1, and the 10 ends the list.
    QTest::newRow("number, then text downwards")
        << TColumns{{1, TSortKind::Number}, {0, TSortKind::Text, true}} << "2130";
    // Downwards must not mean reversing the sorted rows: y comes before x, but 1 stays before 3
    // and 0 before 2.
    QTest::newRow("equal rows keep their order, also downwards")
        << TColumns{{2, TSortKind::Text, true}} << "1302";
    QTest::newRow("no such column") << TColumns{{9}, {-1}} << "0123";
}

void TStringTableTest::SortsByColumns()
{
    QFETCH(const std::vector<TSortColumn>, columns);
    // The last column holds the original row numbers, so after sorting it spells out the new
    // order.
    T2DStringArray table = Table({{"item10", "10", "x", "0"},
                                  {"item2", "9", "y", "1"},
                                  {"Item2", "", "x", "2"},
                                  {"item1", "9", "y", "3"}});
    table.Sort(columns);
    QTEST(table.GetColumn(3).join(""), "expected");
}

void TStringTableTest::SortKeepsEveryRowOfMixedCells()
{
    // The fixed seed gives the same tables on every run, so a failure can be repeated.
    QRandomGenerator random(1);
    for (int run = 0; run < 200; ++run) {
        T2DStringArray table;
        for (int row = random.bounded(60); row > 0; --row)
            table.AddRow({RandomText(random), RandomText(random)});
        const QStringList before = OrderedRows(table);
        // Numbers and words in one column can form a circle: 5 before 10 by value, 10 before 1a
        // and 1a before 5 as text. With such a comparison a sort can lose or double rows, hence
        // the check of the content and not of the order.
        table.Sort({{0, TSortKind(random.bounded(7))}, {1, TSortKind(random.bounded(7)), true}});
        QCOMPARE(OrderedRows(table), before);
    }
}

ORVANE_TEST(TStringTableTest)
#include "string_table_test.moc"
