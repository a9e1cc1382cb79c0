/*
 * Gives access to the cells of a row by column number. A column is looked up as a fixed text
 * first, then as a flag, and otherwise counts as a field of the level, found at column -
 * ColumnFirstField in the values. Reading and writing go through the same lookups, so the two
 * can't disagree on where a cell is kept.
 */
#include "catalogue/parts_list_row.h"

#include "foundation/text/numbers.h"

namespace {

// A fixed column is a text or a flag of the row; that of the icons is neither.
QString* FixedTextOf(TStueckRow& row, int column)
{
    switch (column) {
    case ColumnSach:
        return &row.subAssembly.number;
    case ColumnSVer:
        return &row.subAssembly.version;
    case ColumnVari:
        return &row.position.assembly.number;
    case ColumnVer:
        return &row.position.assembly.version;
    case ColumnLfdNr:
        return &row.position.runningNumber;
    case ColumnArt:
        return &row.art;
    case ColumnMatNr:
        return &row.material.number;
    case ColumnMVer:
        return &row.material.version;
    case ColumnStatus:
        return &row.status;
    case ColumnDocumentKey:
        return &row.documentKey;
    default:
        return nullptr;
    }
}

bool* FixedFlagOf(TStueckRow& row, int column)
{
    return column == ColumnNotes      ? &row.hasNotes
           : column == ColumnDocument ? &row.hasDocument
           : column == ColumnUpdate   ? &row.isFromUpdate
                                      : nullptr;
}

void PutFieldText(QStringList& texts, int column, const QString& text)
{
    const int field = column - ColumnFirstField;
    if (field < 0)
        return;
    // The list grows as far as needed: field 4 in a list of 2 texts makes it 5 long, with empty
    // texts at 2 and 3.
    if (field >= texts.size())
        texts.resize(field + 1);
    texts[field] = text;
}

}  // namespace

bool TImagePosRec::IsPartIcon() const
{
    static const QStringList names = {"ImgBaugruppeUser", "ImgBauteilUser", "ImgBaugruppe", "ImgBauteil",
                                      "cImgUserIcon"};
    return names.contains(name, Qt::CaseInsensitive);
}

QString TStueckRow::GetCellText(int column) const
{
    // The lookups hand out writable pointers, which SetCellText needs; the cast lets reading share
    // them.
    auto& row = const_cast<TStueckRow&>(*this);  // which is only read
    if (const QString* text = FixedTextOf(row, column))
        return *text;
    if (const bool* flag = FixedFlagOf(row, column))
        return BoolToText(*flag);
    // A number outside the list gives an empty text, so a row with few values can be read at
    // higher columns too.
    return values.value(column - ColumnFirstField);
}

void TStueckRow::SetCellText(int column, const QString& text)
{
    if (QString* fixedText = FixedTextOf(*this, column))
        *fixedText = text;
    else if (bool* flag = FixedFlagOf(*this, column))
        *flag = TextToBool(text);
    else
        PutFieldText(values, column, text);
}

void TStueckRow::SetDisplayText(int column, const QString& text) { PutFieldText(displayTexts, column, text); }
