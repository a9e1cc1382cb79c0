/*
 * Prints an assembly through the section that suits its level, and builds the default layout of a
 * drawing page and a list page. Before its pages print, a section decides how rows are matched to
 * sheets and has the data object load the assembly accordingly. Font, page size and duplex are
 * fixed for every layout, whereas sections and pages come from the configuration or from the
 * default.
 */
#include "prints/parts_list/parts_list_layout.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/parts_list_description.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_looks.h"
#include "prints/parts_list/parts_list_data.h"
#include "prints/parts_list/parts_list_objects.h"
#include "prints/print_fields.h"
#include "prints/prints_keys.h"

namespace {

// Measures of the default pages. The body starts at 200 or lower and ends at 1900, which leaves 50
// before the page numbers at 1950.
constexpr double left = 150;
constexpr double width = 2700;
constexpr double headTop = 120;
constexpr double bodyTop = 200;
constexpr double bodyBottom = 1900;

void AddHead(TPrintPage& page)
{
    auto& heading = page.Add<TPrintViewerStkLstHeading>();
    heading.Pos.Position.SetRect({left, headTop, 1550, 200});
    heading.Font.Font.size = 10;
    heading.Font.Font.style = TConfigFont::Bold;

    const TArvConfig& config = page.GetConfig();
    const bool showsIdentifier = config.Read(keys::ShowsCatalogIdentifier);
    if (showsIdentifier) {
        // Stands beside the heading, which ends at 150 + 1550 = 1700, and at the same height, by
        // which FindBody recognises the texts of the head.
        TPrintDataTextObject& identifier =
            AddDataText(page, {1750, headTop, 950, 200}, {{TTextDataKind::Function, "CD_Kennung"}},
                        TPrintAlignment::TopRight);
        identifier.Name.Value = TranslateText("!!CD-Kennung");
        // The caption depends on the language of the run, so each viewer language gets its own
        // text, with %1 in the place of the value.
        identifier.Text.SetValueType(TPrintPropertyTextData::runLanguage);
        for (const QString& language : config.Read(keys::ViewerLanguages))
            identifier.Text.Formats.SetText(language, TranslateText("!!CD-Kennung", language) + ": %1");
    }
    AddPageNumbers(page, {left, 1950, showsIdentifier ? 950 : width, 100})
        .Align.SetAlign(TPrintAlignment::TopLeft);
}

TPrintPage& AddPage(TPrintSection& section, const QString& name)
{
    auto& page = section.Add<TPrintPage>();
    page.Name.Value = TranslateText(name);
    page.UseDataState.Value = true;
    // The head comes first, because FindBody measures the texts that are already on the page.
    AddHead(page);
    return page;
}

// The list begins below the head, which has several lines for an assembly with a long name.
QRectF FindBody(const TPrintPage& page)
{
    constexpr double gap = 30;
    double top = bodyTop;
    for (TPrintTextObject* text : page.Children<TPrintTextObject>()) {
        // The exact comparison works because the head texts got their height from this same
        // constant. The page numbers at 1950 are passed over.
        if (text->Pos.Position.y != headTop)
            continue;
        // The height depends on the text, so the text has to be filled in before it is measured.
        text->PrepareData();
        // A text 50 high gives 120 + 50 + 30 = 200, the usual top. One of 130 moves the top to 280
        // and leaves a body of 1620, since the bottom stays at 1900.
        top = std::max(top, headTop + text->MeasureHeight() + gap);
    }
    return {left, top, 2550, bodyBottom - top};
}

}  // namespace

TPrintDataObjectStkListeViewerSection::TPrintDataObjectStkListeViewerSection(TPrintConfigBaseObject* owner)
    : TPrintSection(owner)
{
    Name.Visible = false;
    // GetSort and MatchRowsToSheets set these two anew from the assembly's level, so they are
    // neither shown nor stored.
    for (TPrintProperty* ofRun :
         std::initializer_list<TPrintProperty*>{&StuecklistenSortIntern, &UseImageIndex})
        ofRun->Visible = ofRun->Stored = false;
}

// Sort fields of the layout go before the sort field of the level. Without either, the returned
// sort is empty. The reference is to a member, which the next call may refill.
TPrintPropertySort& TPrintDataObjectStkListeViewerSection::GetSort(const TEbenenDaten* level)
{
    if (StuecklistenSort.GetFieldCount() > 0)
        return StuecklistenSort;
    // Without this, the fields of earlier calls would pile up.
    StuecklistenSortIntern.Clear();
    if (level && !level->sortField.isEmpty())
        StuecklistenSortIntern.AddField({.Name = level->sortField});
    return StuecklistenSortIntern;
}

bool TPrintDataObjectStkListeViewerSection::Print()
{
    BeginSection();
    // Loads the assembly again, so it has to come before the loop over the positions.
    MatchRowsToSheets();
    auto& data = DataAs<TPrintDataObjectStkListe>(*this);
    for (data.ResetPositions(); !data.AllPositionsDone(); data.NextPosition())
        if (!PrintPages())
            return false;
    return true;
}

void TPrintDataObjectStkListeViewerSection::MatchRowsToSheets()
{
    auto& data = DataAs<TPrintDataObjectStkListe>(*this);
    TUseImageIndexValue& matching = UseImageIndex.Value;
    // Clears what an earlier run has set, as the level may have no settings or neither of the two
    // fields.
    matching = {};
    if (const TEbenenDaten* level = data.GetLevelSettings()) {
        // The sheet index goes before the key field. It is also used when all sheets are
        // requested, while matching by key field needs the job's own wish: with all sheets but no
        // wish to match, a level with only a key field loads unmatched.
        if (!level->sheetIndexField.isEmpty())
            matching = {data.MatchDrawing() || data.AllSheetsRequested(), TSheetMatching::BySheetIndex,
                        level->sheetIndexField};
        else if (!level->fields.keyField.isEmpty())
            matching = {data.MatchDrawing(), TSheetMatching::ByPositionNumber, level->fields.keyField};
    }
    // The assembly is loaded in every case, also with matching disabled.
    data.LoadAssembly(matching.Enabled, 1, matching.Field, matching.Typ == TSheetMatching::BySheetIndex);
    // A run that matches only because all sheets are requested keeps the rows that belong to no
    // sheet.
    if (data.MatchDrawing())
        data.DropUnmatchedRows();
}

QString TPrintDataObjectStkListeViewerSection::GetCaption() const
{
    return TranslateText("!!Stücklistentyp") + u' ' + EbenenTyp.Value;
}

bool TPrintDataObjectStkListeViewerSection::AcceptsParent(TPrintConfigBaseObject& parent) const
{
    return parent.FindSelfOrAncestor<TPrintConfigStkListe>();
}

TPrintConfigStkListe::TPrintConfigStkListe(TPrintConfigBaseObject* owner) : TPrintConfigBase(owner)
{
    // As these are not stored, each layout uses the values set below.
    for (TPrintProperty* fixed : std::initializer_list<TPrintProperty*>{&Font, &PageSize, &Duplex})
        fixed->Visible = fixed->Stored = false;
    Font.Font.name = GetPrintFontName();
    Font.Font.size = 8;
    PageSize.PageSize.SetType(TPageSizeType::PrinterDefault);
    Reset();
}

void TPrintConfigStkListe::Reset()
{
    // Removes the sections too, but leaves font and page size as the constructor set them.
    DeleteChildren();
    QuerDruck.Value = true;
    POffset.SetOffset({});
}

void TPrintConfigStkListe::BuildDefault()
{
    Reset();
    // The section gets no level type. As the only one, it still serves every level, since
    // GetSectionForLevel falls back to the first.
    auto& section = Add<TPrintDataObjectStkListeViewerSection>();

    TPrintPage& page = AddPage(section, "!!Zeichnung");
    auto& drawing = page.Add<TPrintViewerDrawingObject>();
    // AddPage has put the head on the page by now, so the body can be measured.
    drawing.Pos.Position.SetRect(FindBody(page));
    drawing.Turn.Value = drawing.Scale.Value = true;
    drawing.Align.SetAlign(TPrintAlignment::Centre);

    auto& list = AddPage(section, "!!Stückliste").Add<TPrintViewerStkLstAutoObject>();
    // The list page has the same head as the drawing page, so the measured body fits both.
    list.Pos.SetPosition(drawing.Pos.Position);
}

void TPrintConfigStkListe::LoadLayout(const TArvConfig& config)
{
    LoadFromConfig(config, keys::PartsListLayout);
}

TPrintDataObjectStkListeViewerSection* TPrintConfigStkListe::GetSectionForLevel(const QString& type) const
{
    TPrintDataObjectStkListeViewerSection* found = nullptr;
    // The first section is kept until one matches, and a later match replaces an earlier one. With
    // the types A, B, B, level B gets the third section and level C the first. Without sections
    // the result is null.
    for (auto* section : Children<TPrintDataObjectStkListeViewerSection>())
        if (!found || section->EbenenTyp.Value == type)
            found = section;
    return found;
}

bool TPrintConfigStkListe::AcceptsChildClass(const QString& className) const
{
    return IsPrintClassOf<TPrintDataObjectStkListeViewerSection>(className);
}

void TPrintConfigStkListe::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    // Loading starts from an empty layout, so that sections of an earlier one do not remain beside
    // the new ones.
    Reset();
    TPrintConfigBase::LoadFromConfig(config, path);
}

QString TPrintConfigStkListe::SelectDatabaseFieldFor(const QStringList& tables, const QString& current,
                                                     TFieldContext context)
{
    return SelectPrintField(*this, {.tables = tables}, current, context);
}

bool TPrintConfigStkListe::PrintSections()
{
    // The level type comes from the header that BeginPrint reads. Without a section nothing is
    // printed, which still counts as success.
    auto* section = GetSectionForLevel(DataAs<TPrintDataObjectStkListe>(*this).GetLevelType());
    return !section || section->Print();
}
