/*
 * Keeps the rows of a parts list beside the descriptions of their columns, and answers from both:
 * sort order, line count, and which row a hotspot means. The order lives in the columns'
 * sortPosition: MakeFirstSortKey changes it, and the rows move when SortRows is called afterwards.
 * Hotspot lookups compare cells of the key and sheet columns with the key and currentSheetId, so
 * these settings must be in place first.
 */
#include "catalogue/parts_list_model.h"

#include "foundation/text/html_text.h"

#include <QRegularExpression>

namespace {

// Amounts come with either decimal mark, and with units. Once their decimals are equally many, natural order
// puts 0.25 before 0,5 and "2 m" before "10 m".
QString WithEvenDecimals(QString amount)
{
    static const QRegularExpression number(R"((\d+)(?:[.,](\d+))?)");
    const QRegularExpressionMatch found = number.match(amount);
    if (!found.hasMatch())
        return amount;
    // The first number alone is rewritten, to exactly six decimals: "0,5" becomes "0.500000", "2
    // m" becomes "2.000000 m", and further decimals are cut off. A text without digits is left as
    // it is.
    return amount.replace(found.capturedStart(), found.capturedLength(),
                          found.captured(1) + u'.' + found.captured(2).leftJustified(6, u'0', true));
}

// Enumerations sort by what the user sees of them, which may be only a picture.
TSortValue SortValueOf(const TStueckRow& row, int column, const TColDescription& key)
{
    if (key.compareKind == TSortKind::Number)
        return {WithEvenDecimals(row.GetCellText(column)), TSortKind::Natural, key.sortDescending};
    if (key.compareKind != TSortKind::Natural5)
        return {row.GetCellText(column), key.compareKind, key.sortDescending};
    const QString shown = row.GetDisplayText(column);
    const QString text = HtmlToPlainText(shown);
    // A display text that holds just a picture leaves no plain text, so its image source is
    // compared instead.
    return {text.isEmpty() ? ExtractHtmlImageSource(shown) : text, key.compareKind, key.sortDescending};
}

}  // namespace

TStueckRow& TPartsListModel::AddRow(TStueckRow row)
{
    return *m_rows.emplace_back(std::make_unique<TStueckRow>(std::move(row)));
}

void TPartsListModel::SetRowCount(int count)
{
    while (RowCount() < count)
        AddRow();
    if (RowCount() > count) {
        // A negative count empties the list. The callback runs after the resize, so it sees the
        // new RowCount; growing the list doesn't call it.
        m_rows.resize(size_t(std::max(0, count)));
        if (OnRowsRemoved)
            OnRowsRemoved();
    }
}

void TPartsListModel::Reset()
{
    ClearRows();
    levelName.clear();
    SetColumnCount(0);
}

int TPartsListModel::LineCount(int row) const
{
    const QStringList& values = Row(row).values;
    qsizetype breaks = 0;
    // A row may hold fewer values than there are columns, or more, so both limit the loop. A cell
    // with 2 line breaks needs 3 lines.
    for (int field = 0; field < std::min(int(values.size()), ColumnCount() - ColumnFirstField); ++field)
        if (columns.GetItem(ColumnFirstField + field).visible)
            breaks = std::max(breaks, values[field].count(u'\n'));
    return int(breaks) + 1;
}

TImagePosRec TPartsListModel::IconOf(int row, int icon) const
{
    return IsValidRow(row) ? Row(row).icons.value(icon) : TImagePosRec();
}

void TPartsListModel::ClearColumnDescriptions()
{
    for (int column = 0; column < ColumnCount(); ++column)
        columns.GetItem(column) = {};
}

std::vector<int> TPartsListModel::SortKeys() const
{
    const auto positionOf = [this](int column) { return columns.GetItem(column).sortPosition; };
    std::vector<int> keys;
    for (int column = 0; column < ColumnCount(); ++column)
        if (positionOf(column) >= 0)
            keys.push_back(column);
    // Columns with equal positions stay in column order.
    std::ranges::stable_sort(keys, {}, positionOf);
    return keys;
}

int TPartsListModel::FirstSortKey() const
{
    const std::vector<int> keys = SortKeys();
    return keys.empty() ? -1 : keys.front();
}

void TPartsListModel::SortRows()
{
    const std::vector<int> keys = SortKeys();
    ::SortRows(m_rows, [&](const std::unique_ptr<TStueckRow>& row) {
        std::vector<TSortValue> values;
        values.reserve(keys.size());
        for (const int column : keys)
            values.push_back(SortValueOf(*row, column, columns.GetItem(column)));
        return values;
    });
}

void TPartsListModel::MakeFirstSortKey(int column)
{
    TColDescription& first = columns.GetItem(column);
    const int former = first.sortPosition;
    if (former == 0) {
        first.sortDescending = !first.sortDescending;
        return;
    }
    // Keys before the column's former place move back by one, and the column then takes 0. With A,
    // B, C at 0, 1, 2, choosing C gives C 0, A 1, B 2. A column that was no key (former below 0)
    // pushes all keys back.
    for (const int key : SortKeys()) {
        int& position = columns.GetItem(key).sortPosition;
        if (former < 0 || position < former)
            ++position;
    }
    first.sortPosition = 0;
}

bool TPartsListModel::BelongsToCurrentSheet(int row) const
{
    // A row number that doesn't exist also yields an empty sheet, and so counts as belonging.
    const QString sheet = GetRowSheetId(row);
    return sheet.isEmpty() || sheet == currentSheetId;
}

int TPartsListModel::IndexOfHotspotKey(const QString& key) const
{
    for (int row = 0; hotspotKeyColumn >= 0 && row < RowCount(); ++row)
        if (GetRowHotspotKey(row) == key && BelongsToCurrentSheet(row))
            return row;
    return -1;
}

const TStueckRow* TPartsListModel::FindRowByHotspotKey(const QString& key) const
{
    const int row = IndexOfHotspotKey(key);
    return row < 0 ? nullptr : &Row(row);
}

QStringList TPartsListModel::HotspotKeysOf(const QList<int>& rows) const
{
    QStringList keys;
    for (const int row : rows)
        if (BelongsToCurrentSheet(row))
            keys += GetRowHotspotKey(row);
    return keys;
}
