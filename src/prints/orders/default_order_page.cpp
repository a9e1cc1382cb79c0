/*
 * Builds a page for orders from a title, a logo, a foot and a body band between them. The body
 * takes the addresses, the positions, the charges and the totals; each is docked below what was
 * added before, so the order of the calls is the order on paper. The order's data is already read
 * while the page is built, to measure the columns of the positions and to write the totals as
 * fixed text, so the page belongs to that one order.
 */
#include "prints/orders/default_order_page.h"

#include "layouts/layout_band.h"
#include "layouts/layout_looks.h"
#include "printing/simple_printer.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"

#include <algorithm>

namespace {

constexpr double width = 1700;
constexpr double headingHeight = 120;
constexpr double bodyTop = 330;
constexpr double footHeight = 180;
constexpr double longestBody = 2400;
constexpr int measuredFontSize = 8;  // of the lists that measure their columns
constexpr int widerMargins = 12;     // of a cell than theirs

using TField = TPrintPropertyTextDataField;

// Adds a table below the objects that were added before. It grows with its rows.
template <typename TObject>
TObject& Dock(TPrintConfigBaseObject& parent, double minHeight = 0)
{
    auto& object = parent.Add<TObject>();
    // The height of 100 is only a start: autoHeight lets it change, with minHeight and longestBody
    // as the limits.
    object.Pos.Position.SetRect({0, 0, width, 100});
    object.Pos.Position.anchor = TPrintAnchor::Top;
    object.Pos.Position.autoHeight = true;
    object.Pos.Position.minHeight = minHeight;
    object.Pos.Position.maxHeight = longestBody;
    return object;
}

void SetCell(TPrintTableObjectRows& rows, int row, int column, const TField& field, bool isBold = false)
{
    // GetCell takes the column first, the other way round than this function.
    TPrintTableObjectCell& cell = rows.GetCell(column, row);
    cell.Text.Clear();
    cell.Text.AddField(field);
    if (isBold)
        cell.Font.Font.style = TConfigFont::Bold;
}

TPrintOrderHeadObject& AddHeadTable(TPrintConfigBaseObject& parent, int rowCount, const QList<double>& widths)
{
    auto& table = Dock<TPrintOrderHeadObject>(parent);
    table.Headers.SetRowCount(0);
    table.Rows.SetRowCount(rowCount);
    table.SetColumnCount(int(widths.size()));
    for (int column = 0; column < widths.size(); ++column)
        table.SetColumnAttributes(column, {.width = widths[column]});
    for (TPrintTableObjectRow* row : table.Rows.GetRows())
        row->Height.Value = 1;
    return table;
}

void AddAddresses(TPrintConfigBaseObject& parent)
{
    // Two sections share a pair of rows, captions above addresses. Counted from 0, section 3 has
    // its caption in row 2, column 1, and its address in row 3. Six rows are enough for six
    // sections; more would need a higher row count.
    TPrintTableObjectRows& rows = AddHeadTable(parent, 6, {width / 2, width / 2}).Rows;
    for (int i = 0; i < int(orderAddressSections.size()); ++i) {
        const QString& section = orderAddressSections[size_t(i)];
        SetCell(rows, i / 2 * 2, i % 2, {.Name = section + ".CAPTION"}, true);
        SetCell(rows, i / 2 * 2 + 1, i % 2, {.Name = section + ".ADDRESS"});
        rows.GetCell(i % 2, i / 2 * 2 + 1).Align.SetMargins({0, 5, 20, 50});
    }
    TPrintTableObjectRows& details = AddHeadTable(parent, 1, {width}).Rows;
    SetCell(details, 0, 0, {.Name = "MISC.DETAILS"});
    details.GetCell(0, 0).Align.SetMargins({0, 0, 0, 50});
}

// Columns are as wide as their texts, and the widest text takes the rest of the page, or gives way. Captions
// may take several lines. Words that would break get some of the room between the columns.
QList<TListColumn> PositionColumns(const TPrintDataObjectBestell& data, int fontSize)
{
    const IArvOrderData& order = data.GetOrder();
    // This first column keeps the list from ever being empty, which the max_element at the end
    // relies on.
    QList<TListColumn> columns = {{TranslateText("!!Nr."), {.Name = "MISC.POS-NO"}, 0, true}};
    for (const QString& field : order.GetPositionFields()) {
        const QString key = "POS." + field;
        columns +=
            {order.GetFieldCaption("POS", field, data.GetLanguage()), {.Name = key}, 0, order.IsNumber(key)};
    }

    TNqSimplePrinter measurer;
    T2DStringArray texts;
    for (int position = 0; position < order.GetPositionCount(); ++position) {
        QStringList row;
        for (const TListColumn& column : columns) {
            row += order.GetValue(data.GetConfig(), {column.field.Name, position});
            if (column.isNumber)
                row.last().replace(u' ', QChar::Nbsp);  // it is one word, with its currency
        }
        texts.AddRow(row);
    }
    measurer.SetColumnCount(int(columns.size()));
    // A caption can wrap between its words, so only the longest of them has to fit.
    for (int i = 0; i < columns.size(); ++i)
        measurer.SetColumnCaption(i, GetLongestWord(columns[i].caption));
    measurer.MeasureColumnWidths(texts);
    const int count = int(columns.size());
    const auto roomBeside = [&](int margins) {
        // The texts are measured at size 8, so the room is converted to that size. With 5 columns,
        // margins of 12 and a font size of 10 it is (1700 - 60) * 8 / 10 = 1312. The font size
        // must not be 0.
        return (int(width) - count * margins) * measuredFontSize / fontSize;
    };
    // It is all or nothing: if words would break beside the margins, every column gives up its 12,
    // and the left margins below shrink by as much.
    const int margins = measurer.BreaksWordsWithin(roomBeside(widerMargins)) ? 0 : widerMargins;
    const QList<int> widths = measurer.GetWidthsWithin(roomBeside(margins));
    for (int i = 0; i < count; ++i) {
        // Converts back to the real font size. Multiplying first keeps the loss of the integer
        // division small: 100 at font size 10 becomes 125, and 137 with the margins.
        columns[i].width = widths[i] * fontSize / measuredFontSize + margins;
        columns[i].leftMargin -= widerMargins - margins;
    }
    // False sorts before true, so a text column outranks a number column however wide that is. A
    // number column gives way only when there is no text column.
    const auto rank = [](const TListColumn& column) { return std::pair(!column.isNumber, column.width); };
    std::ranges::max_element(columns, {}, rank)->width = 0;  // what the others leave
    return columns;
}

// Each total has a row of its own, so that it stands beside its caption however many lines another takes.
void AddTotals(TPrintConfigBaseObject& parent, const TPrintDataObjectBestell& data)
{
    const QStringList fields = data.GetOrder().GetTotalFields();
    if (fields.isEmpty())
        return;
    auto& band = Dock<TPrintBand>(parent);
    band.BandDataControl.Value = TBandDataControl::AtListEnd;
    const int count = int(fields.size());
    TPrintTableObjectRows& rows = AddHeadTable(band, count, {width - 400, 400}).Rows;
    for (int row = 0; row < count; ++row) {
        const QString caption = data.GetOrder().GetFieldCaption("MISC", fields[row], data.GetLanguage());
        // A total without a value keeps its row and shows missingNumber there.
        const QString total = data.GetValue("MISC." + fields[row]);
        SetCell(rows, row, 0, {TTextDataKind::FixedText, caption}, true);
        SetCell(rows, row, 1, {TTextDataKind::FixedText, total.isEmpty() ? missingNumber : total}, true);
        for (const int column : {0, 1}) {
            TPrintPropertyAlign& align = rows.GetCell(column, row).Align;
            align.SetAlign(TPrintAlignment::TopRight);
            // Only the block as a whole gets room: 30 above its first row and 10 below its last. A
            // single row gets both.
            align.SetMargins({15, row == 0 ? 30.0 : 0.0, 15, row == count - 1 ? 10.0 : 0.0});
        }
    }
}

}  // namespace

void AddDefaultOrderPage(TPrintOrderSection& section, const TPrintDataObjectBestell& data)
{
    auto& page = section.Add<TPrintPage>();
    // Centres the content on the page. The logo and the page numbers both end at left + 1700, the
    // right edge of the body.
    const double left = (page.GetEffectivePageWidth() - width) / 2;
    const double footTop = page.GetEffectivePageHeight() - footHeight;
    TPrintDataTextObject& title =
        AddDataText(page, {left, 150, 1250, headingHeight},
                    {{TTextDataKind::FixedText, section.GetCaption()}, {.Name = "MISC.O_DISPID"}});
    title.Font.Font.size = 14;
    title.Font.Font.style = TConfigFont::Bold;
    // The font has to be set by now, because the room that the title needs depends on it.
    const double growth = GrowWithText(title);
    auto& logo = page.Add<TPrintQuoteIconObject>();
    logo.Pos.Position.SetRect({left + 1300, 120, 400, 160});
    logo.Align.SetAlign(TPrintAlignment::TopRight);
    MakeSecondText(AddDataText(page, {left, footTop, 1200, 50}, {{TTextDataKind::Function, "Date"}}));
    AddPageNumbers(page, {left + 1200, footTop, 500, 50});

    constexpr double gap = 60;
    const double top = bodyTop + growth;
    auto& body = page.Add<TPrintBand>();
    // The foot stays where it is, so the body loses what the title gains: a growth of 40 moves its
    // top from 330 to 370 and takes 40 off its height. The gap of 60 above the foot remains.
    body.Pos.Position.SetRect({left, top, width, footTop - gap - top});
    AddAddresses(body);

    auto& positions = Dock<TPrintViewerBestellLstObject>(body, 150);
    positions.PrintOnlyIfDataAvailable.Value = true;
    // The font size may be negative; PositionColumns scales widths by it and needs the plain
    // amount.
    SetListColumns(positions, PositionColumns(data, std::abs(positions.Font.Font.size)));

    auto& charges = Dock<TPrintViewerBestellQuoteAddCharges>(body, 250);  // or its heading would stand alone
    charges.PrintOnlyIfDataAvailable.Value = true;
    const auto column = [&](const QString& field, int columnWidth, bool isNumber) {
        return TListColumn{data.GetOrder().GetFieldCaption("ADDCHARGES", field, data.GetLanguage()),
                           {.Name = "ADDCHARGES." + field},
                           columnWidth,
                           isNumber};
    };
    // The text column has width 0 and takes what the others leave, 1700 - 250 - 400 = 1050.
    SetListColumns(charges,
                   {column("TEXT", 0, false), column("TAX", 250, true), column("AMOUNT", 400, true)});
    // The 60 at the top set the headings off from the positions above.
    for (TPrintTableObjectCell* cell : charges.Headers.GetShownCells())
        cell->Align.SetMargins({15, 60, 15, 6});
    AddTotals(body, data);
}
