/*
 * Builds the parts of default layouts in one common style. SetListColumns shapes a whole table
 * from a list of columns; the other functions add texts to a parent or restyle one that exists.
 * The table's font has to be set before SetListColumns, which copies it into the cells and derives
 * the row heights from it.
 */
#include "layouts/layout_looks.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"

namespace {

constexpr int heightPerPoint = 7;  // a line has room to spare, and so needs no clipping, which is slow
constexpr int leastDynamicWidth = 100;

void SetUpCell(TPrintTableObjectCell& cell, const TPrintTableObject& table, const TListColumn& column,
               const TPrintPropertyTextDataField& field)
{
    cell.Font.Assign(table.Font);
    cell.Align.SetAlign(column.isNumber ? TPrintAlignment::TopRight : TPrintAlignment::TopLeft);
    cell.Align.SetMargins({double(column.leftMargin), 10, 15, 6});
    // Emptied first, so that setting up a cell again does not print its field twice.
    cell.Text.Clear();
    cell.Text.AddField(field);
}

}  // namespace

void SetListColumns(TPrintTableObject& table, const QList<TListColumn>& columns)
{
    for (TPrintTableObjectRows* rows : {&table.Rows, &table.Headers}) {
        rows->SetRowCount(1);
        // The sign of the font size does not matter here: both 10 and -10 give a height of 70.
        SetTableRowHeight(*rows, 0, std::abs(table.Font.Font.size) * heightPerPoint);
    }
    table.SetColumnCount(int(columns.size()));
    for (int index = 0; index < columns.size(); ++index) {
        const TListColumn& column = columns[index];
        // A width of 0 marks a column that takes what is left; it gets 100 as its width and is
        // flagged as dynamic.
        const bool isDynamic = column.width == 0;
        table.SetColumnAttributes(
            index, {.width = double(isDynamic ? leastDynamicWidth : column.width), .dynamic = isDynamic});

        TPrintTableObjectCell& header = table.Headers.GetCell(index, 0);
        SetUpCell(header, table, column, {TTextDataKind::FixedText, column.caption});
        // Bold has to come after SetUpCell, which overwrites the cell's font with that of the
        // table.
        header.Font.Font.style |= TConfigFont::Bold;
        DrawLineBelow(header, 3);

        TPrintTableObjectCell& cell = table.Rows.GetCell(index, 0);
        SetUpCell(cell, table, column, column.field);
        DrawLineBelow(cell, 1);
    }
}

TPrintDataTextObject& AddDataText(TPrintConfigBaseObject& parent, const QRectF& rect,
                                  const std::vector<TPrintPropertyTextDataField>& fields,
                                  TPrintAlignment align)
{
    auto& text = parent.Add<TPrintDataTextObject>();
    text.Pos.Position.SetRect(rect);
    text.Align.SetAlign(align);
    text.Text.Fields = fields;
    return text;
}

TPrintDataTextObject& AddPageNumbers(TPrintConfigBaseObject& parent, const QRectF& rect)
{
    // The order of the fields matters: the page is %1 and the number of pages %2 in the formats
    // below.
    TPrintDataTextObject& text =
        AddDataText(parent, rect, {{TTextDataKind::Function, "Page"}, {TTextDataKind::Function, "AllPages"}},
                    TPrintAlignment::TopRight);
    text.Name.Value = TranslateText("!!Seitenzahl");
    text.Text.SetValueType(TPrintPropertyTextData::runLanguage);
    // Each viewer language gets its own format, in German "Seite %1 von %2", whatever language the
    // program runs in.
    for (const QString& language : parent.GetConfig().Read(keys::ViewerLanguages))
        text.Text.Formats.SetText(language, TranslateText("!!Seite", language) + " %1 " +
                                                TranslateText("!!von", language) + " %2");
    MakeSecondText(text);
    return text;
}

double GrowWithText(TPrintDataTextObject& text)
{
    // The data has to be there before the text is measured, for its height depends on it.
    text.PrepareData();
    double& height = text.Pos.Position.height;
    // The text never shrinks. From a height of 50, a need of 80 gives a growth of 30, and a need
    // of 40 gives 0. Callers can move what lies below by the result.
    const double growth = std::max(0.0, text.MeasureHeight() - height);
    height += growth;
    return growth;
}

void MakeSecondText(TPrintTextObject& text) { text.Font.Font.color = "$006D6255"; }

void DrawLineBelow(TPrintTextObject& text, int width)
{
    text.Frame.Frame.SetKind(TPrintFrameKind::UserDefined);
    text.Frame.Frame.sides[TPrintFrame::Bottom] = {true, width};
}
