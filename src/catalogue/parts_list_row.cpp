#include "catalogue/parts_list_row.h"

#include "foundation/text/numbers.h"

namespace {

// A fixed column is a text or a flag of the row; that of the icons is neither.
struct TFixedCell
{
    QString TStueckRow::*text = nullptr;
    bool TStueckRow::*flag = nullptr;
};

TFixedCell FixedCellOf(int column)
{
    static constexpr std::array<TFixedCell, ColumnFirstField> cells = {{
        {},
        {.flag = &TStueckRow::hasNotes},
        {&TStueckRow::sach},
        {&TStueckRow::sver},
        {&TStueckRow::vari},
        {&TStueckRow::ver},
        {&TStueckRow::lfdNr},
        {&TStueckRow::art},
        {&TStueckRow::matNr},
        {&TStueckRow::mver},
        {&TStueckRow::status},
        {.flag = &TStueckRow::hasDocument},
        {.flag = &TStueckRow::isFromUpdate},
        {&TStueckRow::documentKey},
    }};
    return column >= 0 && column < ColumnFirstField ? cells[size_t(column)] : TFixedCell();
}

void PutFieldText(QStringList& texts, int column, const QString& text)
{
    const int field = column - ColumnFirstField;
    if (field < 0)
        return;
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
    const TFixedCell cell = FixedCellOf(column);
    return cell.text   ? this->*cell.text
           : cell.flag ? BoolToText(this->*cell.flag)
                       : values.value(column - ColumnFirstField);
}

void TStueckRow::SetCellText(int column, const QString& text)
{
    const TFixedCell cell = FixedCellOf(column);
    if (cell.text)
        this->*cell.text = text;
    else if (cell.flag)
        this->*cell.flag = TextToBool(text);
    else
        PutFieldText(values, column, text);
}

void TStueckRow::SetDisplayText(int column, const QString& text) { PutFieldText(displayTexts, column, text); }
