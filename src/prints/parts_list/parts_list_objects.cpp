#include "prints/parts_list/parts_list_objects.h"

#include "configuration/parts_list_description.h"
#include "foundation/text/numbers.h"
#include "pictures/mixed_string_text.h"
#include "prints/parts_list/parts_list_layout.h"

namespace {

bool IsInPartsListSection(TPrintConfigBaseObject& parent)
{
    return parent.FindSelfOrAncestor<TPrintDataObjectStkListeViewerSection>();
}

int RowHeight(const TConfigFont& font) { return (50 * std::abs(font.size) + 4) / 8; }

void SetUpCell(TPrintTableObjectCell& cell, const TPrintTableObject& table,
               const TPrintPropertyTextDataField& field)
{
    cell.Font.Assign(table.Font);
    cell.Frame.Frame.SetLineWidth(1);
    cell.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
    cell.Align.SetAlign(TPrintAlignment::TopLeft);
    cell.Align.SetMargins({10, 10, 10, 10});
    cell.WordWrap.Value = true;
    cell.Text.Clear();
    cell.Text.AddField(field);
}

}  // namespace

TCropSpec TPrintViewerDrawingObject::GetCropSpec() const
{
    const std::optional<QRectF>& section = DataAs<TPrintDataObjectStkListe>(*this).GetJob().section;
    return section ? TCropSpec{true, section->left(), section->top(), section->right(), section->bottom()}
                   : TCropSpec();
}

bool TPrintViewerDrawingObject::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return IsInPartsListSection(parent);
}

TPrintViewerStkLstObject::TPrintViewerStkLstObject(TPrintConfigBaseObject* owner) : TPrintAssemblyTable(owner)
{
    Name.Visible = false;
}

bool TPrintViewerStkLstObject::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return IsInPartsListSection(parent);
}

TPrintViewerStkLstAutoObject::TPrintViewerStkLstAutoObject(TPrintConfigBaseObject* owner)
    : TPrintViewerStkLstObject(owner)
{
    PrintAllRows.Value = true;  // not its default: stored layouts leave the key out for "no"
}

void TPrintViewerStkLstAutoObject::PrepareData()
{
    if (const TEbenenDaten* level = DataAs<TPrintDataObjectStkListe>(*this).GetLevelSettings())
        BuildColumns(level->fields);
    TPrintViewerStkLstObject::PrepareData();
}

void TPrintViewerStkLstAutoObject::BuildColumns(const TStuecklistenFelder& fields)
{
    const int count = fields.VisibleCount();
    if (count == 0)
        return;
    for (TPrintTableObjectRows* rows : {&Headers, &Rows}) {
        rows->SetRowCount(1);
        SetTableRowHeight(*rows, 0, RowHeight(Font.Font));
    }
    SetColumnCount(count);

    int totalWidth = 0;
    for (int column = 0; column < count; ++column)
        totalWidth += fields.GetVisibleItem(column)->width;
    for (int column = 0; column < count; ++column) {
        const TStuecklistenFeld& field = *fields.GetVisibleItem(column);
        const double share = totalWidth > 0 ? double(field.width) / totalWidth : 1.0 / count;
        SetColumnAttributes(column, {.width = double(RoundToNearest(Pos.Position.width * share))});

        TPrintTableObjectCell& header = Headers.GetCell(column, 0);
        SetUpCell(header, *this, {TTextDataKind::FixedText, field.caption.GetText(Data().GetLanguage())});
        header.Font.Font.style |= TConfigFont::Bold;
        SetUpCell(Rows.GetCell(column, 0), *this,
                  {.Name = field.isUsageField ? field.key + ".V" : field.key});
    }
}

void TPrintViewerStkLstAutoObject::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    LoadProperties(config, path);
    ColumnsChanged();
}

void TPrintViewerStkLstAutoObject::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    SaveClassName(config, path);
    SaveProperties(config, path);
}

bool TPrintViewerStkLstHeading::Print()
{
    if (IsPrintedOnCurrentPage()) {
        m_caption = EscapeMixedStringText(DataAs<TPrintDataObjectStkListe>(*this).GetAssemblyCaption());
        TPrintTextObject::Print();
    }
    return true;
}

bool TPrintViewerStkLstHeading::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return IsInPartsListSection(parent);
}
