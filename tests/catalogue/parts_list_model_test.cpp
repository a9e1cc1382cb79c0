/*
 * Checks the sorting, hotspot lookup and row height of TPartsListModel on small lists held in
 * memory. Fill sets up the columns and rows, and each test then changes sort keys, shown texts or
 * the sheet before it compares. For sorting, OrderOf joins the running numbers of the sorted rows,
 * so "3241" means that the row added third came out first.
 */
#include "catalogue/parts_list_model.h"
#include "support/test_runner.h"

namespace {

constexpr int position = ColumnFirstField;
constexpr int sheet = ColumnFirstField + 1;  // not visible
constexpr int name = ColumnFirstField + 2;

// Rows are given as "position;sheet;name", and numbered from 1.
void Fill(TPartsListModel& model, const QStringList& rows)
{
    model.SetColumnCount(name + 1);
    model.columns.GetItem(ColumnIcons).visible = true;
    // The running number is a sort key from the start and settles ties: rows 2 and 4 both have
    // position 9 and come out as 2, 4.
    model.columns.GetItem(ColumnLfdNr) = {.sortPosition = 0, .compareKind = TSortKind::Natural};
    model.columns.GetItem(position) = {.compareKind = TSortKind::Natural, .visible = true};
    model.columns.GetItem(name) = {.compareKind = TSortKind::Natural, .visible = true};
    model.hotspotKeyColumn = position;
    for (const QString& row : rows)
        model.AddRow({.position = {{}, QString::number(model.RowCount() + 1)}, .values = row.split(u';')});
}

QString OrderOf(TPartsListModel& model)
{
    model.SortRows();
    QString order;
    for (int row = 0; row < model.RowCount(); ++row)
        order += model.Row(row).position.runningNumber;
    return order;
}

}  // namespace

class TPartsListModelTest : public QObject
{
    Q_OBJECT

private slots:
    void FormerSortKeysStandBehindTheNewOne_data()
    {
        QTest::addColumn<QList<int>>("clicks");
        QTest::addColumn<QString>("order");
        QTest::newRow("by number") << QList<int>{position} << "3241";
        QTest::newRow("turned round, equal ones still in order") << QList<int>{position, position} << "1243";
        QTest::newRow("two keys") << QList<int>{name, position} << "3421";
        // Case doesn't count, so the position orders the two bolts (9, 10) and then the two nuts
        // (2, 9). The third click doesn't turn the names round, because name wasn't the first key
        // at that moment.
        QTest::newRow("the second becomes the first") << QList<int>{name, position, name} << "4132";
        QTest::newRow("the direction is kept") << QList<int>{position, position, name} << "1423";
    }

    void FormerSortKeysStandBehindTheNewOne()
    {
        QFETCH(QList<int>, clicks);
        TPartsListModel model;
        Fill(model, {"10;;bolt", "9;;Nut", "2;;nut", "9;;Bolt"});
        for (const int column : clicks)
            model.MakeFirstSortKey(column);
        QTEST(OrderOf(model), "order");
    }

    void EnumerationsSortByWhatIsShown()
    {
        TPartsListModel model;
        Fill(model, {";;a", ";;b", ";;c"});
        // The values a, b, c would give "123". Sorting has to use these texts without their tags,
        // with an image counted by its source: brass, steel, zinc.
        model.SetDisplayText(name, 0, "<html><b>zinc</b></html>");
        model.SetDisplayText(name, 1, "<html><img src=\"steel\"></html>");
        model.SetDisplayText(name, 2, "<html><i>brass</i></html>");
        model.columns.GetItem(name).compareKind = TSortKind::Natural5;
        model.MakeFirstSortKey(name);
        QCOMPARE(OrderOf(model), "321");
    }

    void HotspotsBelongToRowsOfTheSheetShown()
    {
        TPartsListModel model;
        Fill(model, {"1;B", "1;A", "1;A", "2;", "3a;B"});
        QCOMPARE(model.IndexOfHotspotKey("1"), 0);
        // Keys are compared with their case, so "3A" doesn't find "3a".
        QCOMPARE(model.IndexOfHotspotKey("3A"), -1);
        model.sheetColumn = sheet;
        model.SetCurrentSheetId("A");
        QCOMPARE(model.IndexOfHotspotKey("1"), 1);
        // A row with an empty sheet still counts while sheet A is shown.
        QCOMPARE(model.IndexOfHotspotKey("2"), 3);
        QCOMPARE(model.IndexOfHotspotKey("3a"), -1);
        QCOMPARE(model.HotspotKeysOf({2, 3, 4}), QStringList({"1", "2"}));
    }

    void OnlyVisibleCellsMakeARowTall()
    {
        TPartsListModel model;
        // The second row has its line break in the hidden sheet column and so stays one line tall.
        Fill(model, {"1;;a\r\nb\r\nc", "2;a\r\nb;c"});
        QCOMPARE(model.LineCount(0), 3);
        QCOMPARE(model.LineCount(1), 1);
    }
};

ORVANE_TEST(TPartsListModelTest)
#include "parts_list_model_test.moc"
