/*
 * Drawings, table and heading fetch what they show from the run's TPrintDataObjectStkListe and may
 * stand only beneath a section for a type of assembly. The automatic table derives its columns
 * from the fields configured for the assembly's level each time PrepareData runs, and only then
 * lets the inherited preparation work on them. Widths, fonts and captions of those columns
 * therefore depend on the settings, the language and the table's own font and width, so they are
 * worked out afresh and not taken from the layout.
 */
#include "prints/parts_list/parts_list_objects.h"

#include "configuration/parts_list_description.h"
#include "foundation/text/numbers.h"
#include "frame/plugin_manager.h"
#include "pictures/mixed_string_text.h"
#include "printing/simple_printer.h"
#include "prints/parts_list/parts_list_layout.h"

namespace {

// The section counts itself, and an object may stand at any depth beneath it.
bool IsInPartsListSection(TPrintConfigBaseObject& parent)
{
    return parent.FindSelfOrAncestor<TPrintDataObjectStkListeViewerSection>();
}

// The sign of the font size doesn't matter. Adding 4 before the division rounds to the nearest
// whole number: size 10 or -10 gives 504 / 8 = 63.
int RowHeight(const TConfigFont& font) { return (50 * std::abs(font.size) + 4) / 8; }

void SetUpCell(TPrintTableObjectCell& cell, const TPrintTableObject& table,
               const TPrintPropertyTextDataField& field)
{
    // The font comes from the table, so anything special to a header, such as bold, must be set
    // after this call. The text is cleared so that a cell set up again doesn't gather a second
    // field.
    cell.Font.Assign(table.Font);
    cell.Frame.Frame.SetLineWidth(1);
    cell.Frame.Frame.SetKind(TPrintFrameKind::AllSides);
    cell.Align.SetAlign(TPrintAlignment::TopLeft);
    cell.Align.SetMargins({10, 10, 10, 10});
    cell.Text.Clear();
    cell.Text.AddField(field);
}

// The caption of a column for a mark would else stand there letter by letter, and make the header high on
// every page.
bool HasRoomForWords(TPrintTableObjectCell& header, double width, const QString& caption)
{
    header.Pos.Position.width = width;
    header.WordWrap.Value = true;
    // Measured with wrapping on, the longest word may take up to the height of two lines, so a
    // single break within it is still accepted. The header keeps the width and the wrapping set
    // here until the caller decides.
    return header.MeasureHeight(EscapeMixedStringText(GetLongestWord(caption))) <=
           header.MeasureHeight("W\r\nW");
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
    if (const TEbenenDaten* level = DataAs<TPrintDataObjectStkListe>(*this).GetLevelSettings()) {
        // A copy, since plug-ins hide fields in it for this print alone; the level's settings stay
        // as they are.
        TStuecklistenFelder fields = level->fields;
        if (TAPIPluginManager* plugins = Data().GetPluginManager())
            plugins->HideRefusedFields(fields);
        BuildColumns(fields);
    }
    // Must follow BuildColumns, so that the inherited preparation meets the new columns. Without
    // level settings it works with those already there.
    TPrintViewerStkLstObject::PrepareData();
}

void TPrintViewerStkLstAutoObject::BuildColumns(const TStuecklistenFelder& fields)
{
    const int count = fields.VisibleCount();
    // With no visible field the table keeps the columns it had.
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
        // Configured widths count only in proportion: 100 and 300 in a table 800 wide become 200
        // and 600. If they are all zero, the columns share the width equally.
        const double share = totalWidth > 0 ? double(field.width) / totalWidth : 1.0 / count;
        const double width = RoundToNearest(Pos.Position.width * share);
        SetColumnAttributes(column, {.width = width});

        const QString caption = field.GetCaption(Data().GetLanguage());
        TPrintTableObjectCell& header = Headers.GetCell(column, 0);
        SetUpCell(header, *this, {TTextDataKind::FixedText, caption});
        // Bold has to be set before HasRoomForWords measures, as bold words are wider.
        header.Font.Font.style |= TConfigFont::Bold;
        header.WordWrap.Value = HasRoomForWords(header, width, caption);
        TPrintTableObjectCell& cell = Rows.GetCell(column, 0);
        // The ending ".V" marks a value of the assembly's header, as TPositionValues reads it.
        SetUpCell(cell, *this, {.Name = field.isUsageField ? field.key + ".V" : field.key});
        cell.WordWrap.Value = width > RowHeight(Font.Font);  // else it would break behind each letter
    }
}

void TPrintViewerStkLstAutoObject::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    LoadProperties(config, path);
    ColumnsChanged();
}

// No columns are written, because PrepareData builds them from the level's settings.
void TPrintViewerStkLstAutoObject::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    SaveClassName(config, path);
    SaveProperties(config, path);
}

QString TPrintViewerStkLstHeading::GetText() const
{
    // Escaped, so that characters of the caption print as they stand instead of being read as
    // markup.
    return EscapeMixedStringText(DataAs<TPrintDataObjectStkListe>(*this).GetAssemblyCaption());
}

bool TPrintViewerStkLstHeading::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return IsInPartsListSection(parent);
}
