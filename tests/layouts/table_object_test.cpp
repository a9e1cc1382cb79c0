/*
 * Builds small layouts with tables, prints them and compares the texts, rectangles and lines found
 * on the pages. A run's Print joins the texts of a page with blanks and the pages with bars, so
 * one string shows which cells came where and in which order. The position in the records and the
 * current column page are kept in the run's data object, which the tables of a run share. Many
 * expected values rest on a row being 100 high and a column 500 wide unless a test changes it. A
 * layout can be changed and printed again, as each run starts from the first record.
 */
#include "layouts/layout_band.h"
#include "layouts/test_manual.h"
#include "printing/printed_pages.h"
#include "support/scripted_prompts.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QRandomGenerator>

namespace {

// A column for each letter: its header is the capital, and its cells add the record's number.
TTestTable& AddTable(TPrintConfigBaseObject& parent, const QString& letters, const QRectF& rect)
{
    auto& table = AddAt<TTestTable>(parent, rect);
    table.SetColumnCount(int(letters.size()));
    for (int column = 0; column < letters.size(); ++column) {
        table.Headers.GetCell(column, 0).Text.Format = letters[column].toUpper();
        // The field gets its value anew for each record: column "b" shows "b2" in the second one,
        // unless the test sets valueOf.
        table.Rows.GetCell(column, 0).Text.AddField({TTextDataKind::Variable, letters[column]});
    }
    return table;
}

// Columns that are not fixed are spread over several column pages if the table is too narrow for
// them, while a fixed one is repeated on each. The width of a column stays as it was, since only
// this attribute is given.
void Unfix(TPrintTableObject& table, std::initializer_list<int> columns)
{
    for (const int column : columns)
        table.SetColumnAttributes(column, {.fixed = false});
}

struct TTableRun : TTestPrintRun
{
    explicit TTableRun(int rowCount) { data.rowCount = rowCount; }

    // Initialized after the base class, so the section already exists here.
    TPrintPage& page = section.Add<TPrintPage>();
};

// A table in or outside a band, docked or not, whose columns may need several pages; sums follow the list.
// Any record has room on a page.
void BuildRandomLayout(TTableRun& run, const QString& letters, QRandomGenerator& random)
{
    const auto chance = [&] { return random.bounded(2) == 0; };
    // Gives steps of a quarter, so that edges also fall between whole units and rounding is
    // tested. The upper bound is excluded: 50 to 300 gives 50 to 299.75.
    const auto length = [&](int from, int to) { return random.bounded(from * 4, to * 4) / 4.0; };
    run.page.PageSize.PageSize.SetType(TPageSizeType(random.bounded(1, 5)));
    run.page.QuerDruck.Value = chance();
    run.page.UseDataState.Value = chance();
    TPrintDataTextObject& numbers =
        AddDataText(run.page, {0, 0, 900, length(50, 300)},
                    {{TTextDataKind::Function, "Page"}, {TTextDataKind::Function, "AllPages"}});
    numbers.Text.Format = "%1/%2";
    numbers.Pos.Position.anchor = TPrintAnchor::Top;

    // Drawn once for band and table, so either both are docked or neither is.
    const bool isDocked = chance();
    const auto place = [&](TPrintPageObject& object, const QRectF& rect) {
        TPrintPosition& position = object.Pos.Position;
        position.SetRect(rect);
        position.anchor = isDocked ? TPrintAnchor::Top : TPrintAnchor::None;
        position.autoHeight = chance();
        position.maxHeight = position.autoHeight ? length(1200, 5000) : rect.height();
    };
    // Begins at 300 or lower on the page, while the page number above is less than 300 high, so
    // the two can't overlap even when nothing is docked.
    const QRectF area(length(0, 200), length(300, 400), length(1200, 1900), length(1200, 1600));
    TPrintBand* band = chance() ? &run.page.Add<TPrintBand>() : nullptr;
    if (band)
        place(*band, area);
    // The cast gives both branches of the condition a common type. Within a band the table's
    // position counts from the band's corner, so it starts at 0, 0 there.
    TTestTable& table = AddTable(band ? static_cast<TPrintConfigBaseObject&>(*band) : run.page, letters, {});
    place(table, band ? QRectF({}, area.size()) : area);
    table.PrintAllRows.Value = chance();
    table.PrintOnlyIfDataAvailable.Value = true;
    for (int column = 0; column < letters.size(); ++column) {
        // Only the first column is fixed. It may be printed several times for a record, and the
        // test counts just the others.
        table.SetColumnAttributes(column,
                                  {.width = length(250, 600), .dynamic = chance(), .fixed = column == 0});
        table.Rows.GetCell(column, 0).Font.RowHeight = chance() ? 1 : 1.25;
        table.Rows.GetCell(column, 0).Align.SetMargins({length(0, 20), length(0, 20), length(0, 20), 0});
    }
    SetTableRowHeight(table.Rows, 0, random.bounded(20, 200));

    // The sums are docked below the list, which works only if the list is docked itself. They are
    // the page's third child; the test derives from the child count whether to expect them.
    if (isDocked) {
        auto& sums = run.page.Add<TPrintBand>();
        sums.Pos.SetPosition({0, 0, 900, 100, 100, 100, TPrintAnchor::Top, true, true});
        sums.BandDataControl.Value = TBandDataControl::AtListEnd;
        AddText(sums, "sum");
    }
}

}  // namespace

class TTableObjectTest : public QObject
{
    Q_OBJECT

private slots:
    void RepeatsRecordsForEachColumnPage();
    void PrintsEveryCellOnceWhateverTheRoom();
    void PrintsRandomLayouts();
    void StaysOnThePaper();
    void SizesCellsAndRows();
    void FiltersRowsAndFillsUp();
    void PrintsLittleWithoutRecords();
    void WaitsForRoomOrTellsThatThereIsNone();
    void SplitsARecordThatIsTooHigh();
    void GoesOnWithRecordsHigherThanAPage_data();
    void GoesOnWithRecordsHigherThanAPage();
    void KeepsRowsOfFixedHeightWhole();
    void LetsDeferredCellsBeWrittenLater();
    void EditsColumnsAndRows();
    void PrintsAManual();
};

void TTableObjectTest::RepeatsRecordsForEachColumnPage()
{
    TTableRun run(3);
    TTestTable& table = AddTable(run.page, "abcd", {100, 100, 1500, 300});
    Unfix(table, {1, 2, 3});
    table.SetColumnAttributes(3, {.width = 1200, .fixed = false});
    // The height of 300 holds the header and two records. A, B and C fill the width of 1500; D has
    // to wait for a second column page, where records 1 and 2 come again with the fixed column A.
    // Only then does record 3 follow.
    QCOMPARE(run.Print(), "A B C a1 b1 c1 a2 b2 c2|A D a1 d1 a2 d2|A B C a3 b3 c3|A D a3 d3");
    // Text 5 is d2: right of column A at 100 + 500, and below the header and one record at 100 +
    // 200. It keeps its width of 1200 although the table ends at 1600.
    QCOMPARE(run.TextsOn(2).at(5).rect, QRect(600, 300, 1200, 100));
}

// Front and back pages have tables of their own, of different sizes, and rows are not equally high.
void TTableObjectTest::PrintsEveryCellOnceWhateverTheRoom()
{
    QStringList expected;
    for (int row = 1; row <= 17; ++row)
        for (const char16_t letter : {u'a', u'b', u'c'})
            expected << QChar(letter) + QString::number(row);
    expected.sort();

    for (const auto [front, back] : {std::pair(330, 330), {900, 400}, {400, 900}, {2900, 330}, {777, 2900}}) {
        TTableRun run(17);
        run.data.valueOf = [&](const QString& name) {
            // Adds 0 to 4 line breaks, so records differ in height. Print removes them again from
            // the texts it returns, which leaves "a5" for the fifth record.
            return name + QString::number(run.data.row + 1) + QString("\r\n").repeated(run.data.row % 5);
        };
        for (const bool isFront : {true, false}) {
            // The front has room for one column of 500, the back for two. Column pages therefore
            // change their extent from page to page, while both tables go on from the same
            // cursors.
            TTestTable& table =
                AddTable(run.page, "abc", {0, 0, isFront ? 600.0 : 1100.0, double(isFront ? front : back)});
            table.PrintOnPages.SetOptionIndex(isFront ? 2 : 1);
            table.PrintAllRows.Value = isFront;
            Unfix(table, {0, 1, 2});
        }
        QStringList cells = run.Print().split(QRegularExpression("[ |ABC]"), Qt::SkipEmptyParts);
        cells.sort();
        // Sorted lists of all 51 cells are compared, so a cell that is printed twice fails the
        // test just as a missing one does.
        QCOMPARE(cells, expected);
        QCOMPARE(run.data.columnPage, 0);
    }
}

void TTableObjectTest::PrintsRandomLayouts()
{
    TTestDatabase store;
    // Also puts the locale back when a failed check leaves the function early.
    const auto restoreLocale = qScopeGuard([] { QLocale::setDefault(QLocale::system()); });
    for (quint32 seed = 1; seed <= 25; ++seed) {
        QRandomGenerator random(seed);
        const QString letters = QString("abcdefg").left(random.bounded(2, 8));
        TTableRun designed(0);
        BuildRandomLayout(designed, letters, random);
        // Saved with a decimal comma and loaded with a decimal point: a width such as 312.25 must
        // not depend on the locale in which it was stored.
        QLocale::setDefault(QLocale::German);
        designed.root.SaveToConfig(store.config, "L");
        QLocale::setDefault(QLocale::English);

        TTestPrintRun run;
        // The section made by the constructor has to go, as the loaded layout brings its own. From
        // here on the layout is reached through root, not through run.section.
        run.root.DeleteChildren();
        run.root.LoadFromConfig(store.config, "L");
        for (TTestPrintData* data : {&run.data, &designed.data}) {
            data->rowCount = 1 + int(seed * 7 % 40);
            // Captures the pointer by value, so each run reads its own row and the function
            // outlives the loop variable.
            data->valueOf = [data](const QString& name) {
                return name + QString::number(data->row + 1) +
                       QString(" mm").repeated((data->row * 7 + name[0].unicode()) % 13);
            };
        }
        const QString printed = run.Print();
        const QByteArray where =
            "seed " + QByteArray::number(seed) + ": " + printed.toUtf8().replace(" mm", "");
        // The loaded layout has to print the same as the one it was saved from.
        QVERIFY2(printed == designed.Print(), where);

        const QStringList words = printed.split(QRegularExpression("[ |]"));
        for (int row = 1; row <= run.data.rowCount; ++row)
            for (const QChar letter : letters.mid(1))
                QVERIFY2(words.count(letter + QString::number(row)) == 1, where);
        // A docked layout has three children and expects one sum; the others have two and expect
        // none.
        QVERIFY2(words.count("sum") == designed.page.GetChildCount() - 2, where);
        for (int page = 1; page <= run.document.GetPageCount(); ++page) {
            const std::vector<TVPEWideStringTextObject> texts = run.TextsOn(page);
            // The page number is the last text of a page although its object is the first child.
            // The total in it is settled only when the last page exists.
            QCOMPARE(texts.back().text, QString("%1/%2").arg(page).arg(run.document.GetPageCount()));
            const TPageFormat paper = run.document.GetPageFormat(page);
            // Holds the part of the paper that no text has taken yet. Each text must lie within it
            // and is then cut out, so one check finds both overlaps and texts beyond the edge.
            // Shrinking the rectangle by one unit on each side tolerates rounding.
            QRegion free(0, 0, paper.width, paper.height);
            for (const TVPEWideStringTextObject& text : texts) {
                QVERIFY2((QRegion(text.rect.adjusted(1, 1, -1, -1)) - free).isEmpty(),
                         text.text.toUtf8() + " " + where);
                free -= text.rect;
                // A text that needs more height at its width than its rectangle has would be cut
                // off.
                QVERIFY2(run.document.MeasureText(text.text, text.format, text.rect.width()).height() <=
                             text.rect.height(),
                         text.text.toUtf8() + " high " + where);
            }
        }
    }
}

// A band that was made for upright paper, and a margin that moves it further down
void TTableObjectTest::StaysOnThePaper()
{
    TTableRun run(3);
    AddTable(AddAt<TPrintBand>(run.page, {0, 1600, 500, 1000}), "a", {0, 0, 500, 1000});
    run.page.QuerDruck.Value = true;
    run.section.POffset.Offset.frontY = 200;
    // With the offset the band begins at 1800. The turned paper then leaves room for the header
    // and two records, not for the 1000 that the band asks for.
    QCOMPARE(run.Print(), "A a1 a2|A a3");
}

void TTableObjectTest::SizesCellsAndRows()
{
    TTableRun run(2);
    run.data.valueOf = [&](const QString& name) {
        return name == "b" && run.data.row == 0 ? QString("word ").repeated(60) : name;
    };
    auto& band = AddAt<TPrintBand>(run.page, {100, 200, 1800, 1500});
    TTestTable& table = AddTable(band, "abc", {0, 50, 1800, 2000});
    table.Pos.Position.autoHeight = true;
    table.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
    table.SetColumnAttributes(1, {.width = 299.5, .dynamic = true});
    table.SetColumnAttributes(2, {.dynamic = true});
    run.Print();

    const std::vector<TVPEWideStringTextObject> texts = run.TextsOn(1);
    // The first three texts are headers, so text 4 is the long one of column b in the first
    // record, and text 8 is column c of the second.
    const int height = run.document.MeasureText(texts.at(4).text, texts[4].format, 800).height();
    QVERIFY(height > 100);
    // The columns need 500 + 299.5 + 500 of the 1800. The remaining 500.5 go to column b, which
    // becomes 800 wide. Its top is 200 for the band, 50 for the table and 100 for the header.
    QCOMPARE(texts[4].rect, QRect(600, 350, 800, height));
    QCOMPARE(texts.at(8).rect, QRect(1400, 350 + height, 500, 100));
    // The lower line of the frame follows the rows that were printed, not the table's height of
    // 2000.
    QCOMPARE(run.ObjectsOn<TVPELineObject>(1).at(1).line, QLine(100, 450 + height, 1900, 450 + height));
}

void TTableObjectTest::FiltersRowsAndFillsUp()
{
    TTableRun run(3);
    TTestTable& table = AddTable(run.page, "a", {0, 0, 500, 750});
    table.Rows.SetRowCount(2);
    table.Rows.GetCell(0, 1).Text.Format = "remark";
    DrawLineBelow(table.Rows.GetCell(0, 0), 1);
    const auto filter = [&](int row, const QString& comparison, const QString& value) {
        // No column is named "x". As valueOf is not set, the variable gives "x1", "x2" and "x3"
        // for the three records, so the first filter lets all of them pass and the second only
        // record 2.
        table.Rows.GetRow(row).RowFilter.Items = {
            TPrintPropertyTextDataField{TTextDataKind::Variable, "x"},
            TPrintPropertyRowFilterOperator{comparison},
            TPrintPropertyTextDataField{TTextDataKind::FixedText, value}};
    };
    filter(0, "<", "x4");
    filter(1, "=", "x2");
    table.PrintAllRows.Value = true;
    QCOMPARE(run.Print(), "A a1 a2 remark a3");
    // One line below each of the three records and of two empty rows: header, records and remark
    // take 500 of the 750, and two more rows of 100 fit.
    QCOMPARE(run.ObjectsOn<TVPELineObject>(1).size(), 5u);

    table.Rows.GetRow(0).AutoHeight.Value = false;
    // Rows without height use up no room, yet the run must come to an end and still write their
    // texts. The remark is missing because its cell is deferred and nobody writes it later.
    SetTableRowHeight(table.Rows, 0, 0);
    table.Rows.GetCell(0, 1).DeferredText = true;
    QCOMPARE(run.Print(), "A a1 a2 a3");
}

void TTableObjectTest::PrintsLittleWithoutRecords()
{
    TTableRun run(0);
    TTestTable& table = AddTable(run.page, "ab", {0, 0, 500, 500});
    table.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
    Unfix(table, {0, 1});
    // Two columns of 500 would need two column pages, but without records the header of the first
    // one is enough.
    QCOMPARE(run.Print(), "A");
    QVERIFY(run.ObjectsOn<TVPELineObject>(1).empty());
    table.PrintAllRows.Value = true;
    QCOMPARE(run.Print(), "A");
    QCOMPARE(run.data.columnPage, 0);  // the next list begins with the first columns
    table.PrintOnlyIfDataAvailable.Value = true;
    QCOMPARE(run.Print(), "");
}

void TTableObjectTest::WaitsForRoomOrTellsThatThereIsNone()
{
    TScriptedPrompts prompts;
    TTableRun run(2);
    auto& cover = AddText(run.page, "cover", {0, 0, 500, 2820});
    cover.Pos.Position.anchor = TPrintAnchor::Top;
    auto& table = AddTable(run.page, "a", {});
    table.Pos.SetPosition({0, 0, 500, 100, 2000, 0, TPrintAnchor::Top, true, true});
    cover.PrintOnPages.SetOptionIndex(2);
    // The cover leaves room for the header but not for a record below it. It is printed on front
    // pages only, so the second page belongs to the table.
    QCOMPARE(run.Print(), "cover A|A a1 a2");
    table.Pos.Position.minHeight = 200;
    // The minimum height is more than what is left, so the table now moves to the next page as a
    // whole, header included.
    QCOMPARE(run.Print(), "cover|A a1 a2");
    QVERIFY(prompts.TakeTexts().isEmpty());

    run.page.DeleteChild(0);
    // The header alone is higher than the 2000 the table may grow to, so no record can ever be
    // printed.
    SetTableRowHeight(table.Headers, 0, 2050);
    QCOMPARE(run.Print(), "");
    QVERIFY(
        prompts.TakeTexts().join(u' ').contains("nicht genug Platz um die Daten auszugeben (TTestTable)"));

    AddTable(run.section.Add<TPrintPage>(), "b", {0, 0, 500, 900});
    QCOMPARE(run.Print(), "|B b1 b2");
    QCOMPARE(prompts.TakeTexts(), QStringList());  // nothing is missing
}

// As a list does with the pages of its assemblies, which are printed behind it.
// Each record is five lines, which the table may part.
struct TSplitTable : TTestTable
{
    using TTestTable::TTestTable;

    // The first line of the current record that is not printed yet. It belongs to the table and
    // not to the data, so the start of a run does not reset it.
    int first = 0;
    int limit = 5;
    int misfits = 0;

    int GetRecordPartCount(bool) const override { return 5 - first; }
    void SetRecordPartLimit(bool, int parts) override { limit = parts; }
    void RecordDoesNotFit(bool) override { ++misfits; }
    void FillRowTexts(bool isData, TPrintTableObjectRows& rows) override
    {
        if (!isData)
            return;
        QStringList lines;
        for (int line = first; line < std::min(5, first + limit); ++line)
            lines += QString::number(Records().row) + QChar(u'a' + line);
        rows.GetCell(0, 0).CurrentText = lines.join("\r\n");
    }
    void NextRow() override
    {
        // A limit of 3 leaves first at 3 and the record current, so its rest comes next. With the
        // full limit, first reaches at least 5 and the next record begins.
        first += limit;
        limit = 5;
        if (first >= 5) {
            first = 0;
            TTestTable::NextRow();
        }
    }
};

void TTableObjectTest::SplitsARecordThatIsTooHigh()
{
    TTableRun run(2);
    auto& table = AddAt<TSplitTable>(run.page, {0, 0, 900, 130});
    table.SetColumnCount(1);
    table.Headers.SetRowCount(0);
    SetTableRowHeight(table.Rows, 0, 1);
    const QString pages = run.Print();
    QCOMPARE(QString(pages).replace(u'|', u' '), "0a 0b 0c 0d 0e 1a 1b 1c 1d 1e");
    // Either break is right, as the font decides whether two or three lines fit into 130.
    QVERIFY(pages.contains("0c|0d") || pages.contains("0b|0c"));

    table.Pos.Position.height = 20;  // less than a line
    TScriptedPrompts prompts;
    table.first = 0;
    QCOMPARE(run.Print(), "");
    QVERIFY(table.misfits > 0);
    prompts.TakeTexts();
}

void TTableObjectTest::GoesOnWithRecordsHigherThanAPage_data()
{
    QTest::addColumn<bool>("hasTextAbove");
    QTest::addColumn<bool>("hasColumnPages");
    QTest::addColumn<int>("rowHeight");

    QTest::newRow("long text") << false << false << 1;
    QTest::newRow("behind a shorter row") << true << false << 1;
    QTest::newRow("high row") << true << false << 5000;
    QTest::newRow("cut off") << false << true << 1;
}

// The second of three records has 200 lines of text.
void TTableObjectTest::GoesOnWithRecordsHigherThanAPage()
{
    QFETCH(bool, hasTextAbove);
    QFETCH(bool, hasColumnPages);
    QFETCH(int, rowHeight);
    TScriptedPrompts prompts;
    TTableRun run(3);
    QStringList lines;
    for (int line = 1; line <= 200; ++line)
        lines += "line" + QString::number(line);
    run.data.valueOf = [&](const QString& name) {
        return name == "b" && run.data.row == 1 ? lines.join("\r\n")
                                                : name + QString::number(run.data.row + 1);
    };
    TTestTable& table = AddTable(run.page, "ab", {0, 0, 1000, 2000});
    table.Headers.SetRowCount(0);
    SetTableRowHeight(table.Rows, 0, rowHeight);
    if (hasTextAbove) {
        // Row numbers of the table count the headers first. There are none here, so this becomes
        // the first data row, above the one whose height was just set.
        table.InsertRow(0);
        table.Rows.GetCell(0, 0).Text.Format = "above";
    }
    if (hasColumnPages) {
        // Two columns of 600 don't fit into 1000, which forces a second column page.
        table.SetColumnAttributes(0, {.width = 600, .fixed = false});
        table.SetColumnAttributes(1, {.width = 600, .fixed = false});
    }

    const QString printed = run.Print();
    QStringList words = printed.split(QRegularExpression("[ |]"));
    QCOMPARE(words.count("a2"), 1);
    QCOMPARE(words.count("a3") + words.count("b3"), 2);
    // Once for each record: the row above is not repeated where the long text goes on.
    QCOMPARE(words.count("above"), hasTextAbove ? 3 : 0);
    QCOMPARE(printed.contains(lines.join(u' ').section(u' ', 0, 20)), true);
    words.removeIf([](const QString& word) { return !word.startsWith("line"); });
    // With column pages the long text is not printed in full, and the user is told so once.
    QCOMPARE(words.size() == lines.size(), !hasColumnPages);
    QCOMPARE(prompts.TakeTexts().size(), hasColumnPages ? 1 : 0);
    for (int page = 1; page <= run.document.GetPageCount(); ++page)
        for (const TVPEWideStringTextObject& text : run.TextsOn(page))
            QVERIFY(text.rect.bottom() <= 2000);
}

// Whatever room the text above it leaves on the page.
void TTableObjectTest::KeepsRowsOfFixedHeightWhole()
{
    // The steps move the end of the text down the page, so that the row below meets more or less
    // room than its 300.
    for (int lineCount = 180; lineCount < 240; lineCount += 4) {
        TTableRun run(1);
        run.data.valueOf = [&](const QString&) { return QString("line\r\n").repeated(lineCount); };
        TTestTable& table = AddTable(run.page, "a", {0, 0, 1000, 2000});
        table.Headers.SetRowCount(0);
        table.Rows.InsertRow(1);
        table.Rows.GetCell(0, 1).Text.Format = "below";
        table.Rows.GetRow(1).AutoHeight.Value = false;
        SetTableRowHeight(table.Rows, 1, 300);
        run.Print();
        int found = 0;
        for (int page = 1; page <= run.document.GetPageCount(); ++page)
            for (const TVPEWideStringTextObject& text : run.TextsOn(page))
                found += text.text == "below" && text.rect.height() >= 300;
        QCOMPARE(found, 1);
    }
}

void TTableObjectTest::LetsDeferredCellsBeWrittenLater()
{
    struct TJob : TAfterPrintObject
    {
        // Takes a copy of the cell, its rectangle and the page number, since the cell itself goes
        // on to the next record before the job is executed.
        TJob(const TPrintTableObjectCell& cell)
            : TAfterPrintObject(cell.Data().GetCurrentPage()),
              copy(cell.Clone()),
              rect(cell.GetOutputRect())
        {}
        void Execute(TPrintConfigBase& root, TNqVPEngine& document) override
        {
            // The document may have moved on to another page, so the job first returns to its own.
            TPrintDataObjectBase::SetEnginePage(document, PageIndex);
            copy->SetParentObject(&root);
            const auto& cell = static_cast<TPrintTableObjectCell&>(*copy);
            cell.WriteTextAt(cell.Text.GetText({}, {}) + "!", rect, false);
        }
        std::unique_ptr<TPrintConfigBaseObject> copy;
        QRectF rect;
    };
    struct TTable : TTestTable
    {
        using TTestTable::TTestTable;
        void RowsPrinted(bool isData, TPrintTableObjectRows& rows) override
        {
            TPrintTableObjectCell& cell = rows.GetCell(1, 0);
            // The flag already holds for the record at hand: "b1!" is expected without a plain
            // "b1" before it. Headers are not deferred.
            if ((cell.DeferredText = isData))
                Data().AddAfterPrintJob(std::make_unique<TJob>(cell));
        }
    };

    TTableRun run(3);
    auto& table = AddAt<TTable>(run.page, {100, 200, 1500, 300});
    table.PrintAllRows.Value = true;
    table.Rows.GetCell(1, 0).Text.AddField({TTextDataKind::Variable, "b"});
    QCOMPARE(run.Print(), "b1! b2!|b3!");
    // This is "b2!", below the header and the first record: 200 + 100 + 100.
    QCOMPARE(run.TextsOn(1).at(1).rect, QRect(600, 400, 500, 100));
}

void TTableObjectTest::EditsColumnsAndRows()
{
    TTableRun run(1);
    TTestTable& table = AddTable(run.page, "abc", {0, 0, 2000, 900});
    table.InsertColumn(1);
    table.SetColumnAttributes(1, {.width = 70, .temporary = true});
    table.Rows.GetCell(1, 0).CopyContentFrom(table.Headers.GetCell(3, 0));
    // The columns were a, new, b, c and are now b, new, a, c.
    table.ExchangeColumns(0, 2);
    table.InsertRow(0);
    table.InsertRow(3);
    table.Headers.GetCell(3, 0).Text.Format = "top";
    QCOMPARE(table.Headers.GetCell(1, 0).Width.Value, 70);
    QCOMPARE(table.GetColumnAttributes(1).width, 70.0);
    QCOMPARE(run.Print(), "top B A C b1 C a1 c1");
    // The temporary column, which showed "C" in the data row, was good for one run only.
    QCOMPARE(run.Print(), "top B A C b1 a1 c1");

    for (int turn = 0; turn < 3; ++turn) {
        table.DeleteColumn(0);
        table.DeleteRow(0);
    }
    QCOMPARE(run.Print(), "c1");

    TTestDatabase store;  // what no longer counts is neither stored nor copied, but can come back
    table.SaveToConfig(store.config, "T");
    TTestTable loaded;
    loaded.LoadFromConfig(store.config, "T");
    QVERIFY(loaded.GetColumnCount() == 1 && loaded.Headers.GetRowCount() == 0);
    const std::unique_ptr<TPrintConfigBaseObject> copy = table.Clone();
    QVERIFY(static_cast<TTestTable&>(*copy).Rows.GetCell(0, 0).Text.Equals(loaded.Rows.GetCell(0, 0).Text));
    table.Headers.SetRowCount(1);
    QCOMPARE(run.Print(), "C c1");

    loaded.SetColumnCount(2);  // a column that comes back has its width also in a row that is new
    loaded.SetColumnAttributes(1, {.width = 70});
    loaded.DeleteColumn(1);
    loaded.Rows.SetRowCount(2);
    loaded.InsertColumn(0);
    loaded.DeleteRow(0);
    // The old row is deleted, so the width comes from the row that was added while the column was
    // away. The column returns at 0 although it was deleted at 1.
    QCOMPARE(loaded.GetColumnAttributes(0).width, 70.0);

    loaded.LoadFromConfig(store.config, "Nothing");
    QVERIFY(loaded.GetColumnCount() == 1 && loaded.Rows.GetRowCount() == 1);
}

void TTableObjectTest::PrintsAManual()
{
    TTestSession session;
    TTestPrintRun run({&session.config, &session.dbs, &session.vis});
    // Enough records for more than one page.
    run.data.rowCount = 70;
    BuildManual(run, {{"Position", {.Name = "KATALOG.P"}, 400}, {"Benennung", {.Name = "MAT.N"}}});
    run.Print();
    const std::vector<TVPELineObject> rules = run.ObjectsOn<TVPELineObject>(1);
    // The size is checked too, because all_of also holds for an empty list.
    QVERIFY(rules.size() > 2 &&
            std::ranges::all_of(rules, [](const auto& r) { return r.line.dx() == 1750; }));
    QCOMPARE(run.ObjectsOn<TVPEBoxObject>(1).at(1).rect.width(), 1751);
    const QTemporaryDir folder;
    run.document.WritePdf(folder.filePath("manual.pdf"));

    const QStringList pages = TPrintedPages(folder.filePath("manual.pdf")).Texts();
    QVERIFY(pages.size() > 1);
    for (int page = 0; page < pages.size(); ++page) {
        QVERIFY(pages[page].contains("Benennung"));
        QVERIFY(pages[page].contains(
            QRegularExpression(QString("Seite %1 \\S+ %2").arg(page + 1).arg(pages.size()))));
    }
    // The header reads "Benennung", so the field's name stands only in the records: once for each,
    // with none lost or repeated at a page break.
    QCOMPARE(pages.join(u' ').count("MAT.N"), 70);
}

ORVANE_TEST(TTableObjectTest)
#include "table_object_test.moc"
