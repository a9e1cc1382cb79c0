/*
 * Shows the sheets of an assembly, one at a time or as an overview, and keeps the parts list in
 * step with them. ShowSheet empties the view and then either fills the overview or loads one
 * drawing. Once a drawing is there, DrawingLoaded reads its hotspots, and FollowDrawing renews the
 * marks, buttons, row colours and filter that depend on them. The viewer may report a drawing
 * during the load or later, so m_hasFollowed records whether this has been done. The remaining
 * methods find the sheets that show a given row.
 */
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/sheet_hotspots.h"
#include "catalogue/sheets_overview.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "frame/plugin_manager.h"
#include "imaging/image_viewer.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/late_input.h"
#include "interface/forms/waiting.h"
#include "interface/grid/string_grid.h"

#include <QBuffer>
#include <QScopeGuard>

namespace {

constexpr qsizetype largeDrawing = 1'000'000;  // bytes; smaller ones would only flicker

// Red is in the lowest byte: 0xFF8000 gives red 0, green 128 and blue 255.
QColor LinkColor(const TEbenenDaten& level, size_t which)
{
    const int stored = level.linkColors.at(which);
    return {stored & 0xFF, (stored >> 8) & 0xFF, (stored >> 16) & 0xFF};
}

// A stored number outside the known styles is brought to the nearest one before the cast.
TLinkStyle LinkStyle(const TEbenenDaten& level, size_t which)
{
    return TLinkStyle(std::clamp<int>(level.linkForms.at(which), lsNone, lsFull));
}

}  // namespace

int TFormStdStueckListe::CurrentSheetIndex() const { return Grid().CurrentSheet(); }

// In the overview the picked entry counts, then the first marked one. With neither, -1 goes
// through ClampSheetIndex. The result may be null, so callers have to check it.
const TImageData* TFormStdStueckListe::ChosenSheet() const
{
    if (!IsPreviewMode())
        return CurrentSheet();
    const TFormPreview& preview = Grid().Preview();
    int chosen = preview.Current();
    for (int i = 0; i < SheetCount() && chosen < 0; ++i)  // a picked part has marked its sheets
        if (preview.IsMarked(i))
            chosen = i;
    return m_sheets.Find(m_sheets.ClampSheetIndex(chosen));
}

bool TFormStdStueckListe::IsPreviewMode() const { return Grid().IsPreviewMode(); }

bool TFormStdStueckListe::Use3DVariant() const
{
    // The action is checked for 2D, so unchecked means 3D, but only where the pool has entries.
    return HasPoolEntries(GetConfig()) && !Action(TAssemblyCommand::Show3D).isChecked();
}

void TFormStdStueckListe::ShowSheet(int index, bool preview)
{
    if (!GetDbs().IsConnected())
        return;
    const auto cursor = CreateWaitCursor();
    Grid().ShowDetailWindow(false);
    // Compared before SetCurrentSheet, which changes the current index. Showing the same sheet
    // again keeps the rows that were asked for.
    if (index != CurrentSheetIndex())
        m_askedFor.clear();
    Grid().SetCurrentSheet(m_sheets.ClampSheetIndex(index));
    const TImageData* sheet = CurrentSheet();
    Grid().Model().SetCurrentSheetId(sheet ? sheet->SheetName : QString());
    // The old drawing and the old overview are dropped before the mode changes, so that nothing of
    // them remains if the new sheet has no drawing.
    Grid().LoadDrawingStream(nullptr, {});
    Grid().Preview().Clear();
    Grid().SetPreviewMode(preview);
    Grid().SetDrawingVisible(HasSheets());
    SetSheetCaption(preview ? QString() : m_sheets.Caption(CurrentSheetIndex()));

    if (preview)
        FillPreview();
    m_hasFollowed = false;  // the viewer tells of most drawings while it loads them
    // Three outcomes: if the viewer has already reported the drawing, nothing is left to do; if it
    // is loaded but unreported, DrawingLoaded is called here; if there is none or it is still
    // loading, the list is updated without hotspots for now.
    const bool isThere = sheet && !preview && LoadDrawing(*sheet);
    if (isThere && !m_hasFollowed)
        DrawingLoaded();
    else if (!isThere)
        FollowDrawing(false);
}

void TFormStdStueckListe::SetSheetCaption(const QString& caption)
{
    if (TArvForm* owner = OwnerForm())
        owner->SetStatusCaption(caption);
    SetStatusCaption(caption);
}

// The list is there before a drawing that takes seconds. Any may do so that comes from a server.
bool TFormStdStueckListe::LoadDrawing(const TImageData& sheet)
{
    const TSheetFile file = ResolveSheetFile(GetDbs(), sheet, Use3DVariant(), GetDatabaseLanguage());
    // Set before the load, because LoadSheetHotspots reads it and may run while the viewer is
    // still loading.
    m_drawing = file.drawing;
    Grid().ShowLoadingPanel();
    emit DrawingLoading(true, file.type);
    // Runs on each way out, an exception included, so the loading panel cannot stay behind and
    // DrawingLoading(true) is always followed by false.
    const auto end = qScopeGuard([this] {
        Grid().HideLoadingPanel();
        emit DrawingLoading(false, {});
    });
    const auto showList = [this] {
        BuildIconsInView();
        UpdateComponentTree(*window());
    };
    const bool isOnServer = !GetDbs().IsLocal();
    if (isOnServer)
        showList();
    // An unreadable drawing becomes an empty stream and takes the same way as the others.
    QByteArray bytes = GetDbs().ReadPoolImage(m_drawing).value_or(QByteArray());
    const bool isLarge = bytes.size() > largeDrawing;
    // The size is known only after reading. For a server the list was shown before that, so it is
    // not built a second time here.
    if (isLarge && !isOnServer)
        showList();
    // The buffer only points to the bytes, so they must outlive it.
    QBuffer stream(&bytes);
    stream.open(QIODevice::ReadOnly);
    Grid().LoadDrawingStream(&stream, file.type, m_drawing.number);
    TLateInput::NoteNewContent(Grid().ImageViewer());
    const TNqImgViewer& viewer = Grid().ImageViewer();
    // False only while the viewer is still loading in the background. A load that failed at once
    // counts as finished, and DrawingLoaded then finds that nothing is loaded.
    return viewer.IsLoaded() || !viewer.GetAsyncLoading();
}

void TFormStdStueckListe::FillPreview()
{
    std::vector<TSheetFile> files;  // found now, while the rows of all drawings are at hand
    for (int i = 0; i < SheetCount(); ++i)
        files.push_back(ResolveSheetFile(GetDbs(), *m_sheets.Find(i), Use3DVariant(), GetDatabaseLanguage()));
    // The key is the sheet's index as text, as given to AddEntry below: "3" reads files[3]. The
    // list is captured by value because pictures may be asked for after this method has returned.
    // Their bytes are read only then.
    const auto loadPicture = [this, files](const QString& key, QString& fileType, QIODevice& stream) {
        const TSheetFile& file = files.at(key.toUInt());
        fileType = file.type;
        stream.write(GetDbs().ReadPoolImage(file.drawing).value_or(QByteArray()));
    };
    TFormPreview& preview = Grid().Preview();
    preview.CryptPassword = GetDbs().GetDataBase().GetStoredPassword();
    preview.BeginUpdate();
    for (int i = 0; i < SheetCount(); ++i)
        preview.AddEntry(QString::number(i), m_sheets.Caption(i), {}, loadPicture);
    preview.EndUpdate();
}

void TFormStdStueckListe::DrawingLoaded()
{
    // The hotspots come first, since RecolourRows counts them to tell which rows are on the sheet.
    LoadSheetHotspots();
    FollowDrawing(Grid().ImageViewer().IsLoaded());
}

void TFormStdStueckListe::FollowDrawing(bool hasHotspots)
{
    // Tells ShowSheet that the viewer has already reported, so that the same work is not done
    // twice.
    m_hasFollowed = true;
    m_hasHotspots = hasHotspots;
    UpdateDrawingNoteMark();
    ShowDrawingPluginButtons();
    // Sets which rows are hidden; ApplyItemsOnImage then needs this to drop a hidden row from the
    // selection.
    RecolourRows();
    ApplyItemsOnImage();
    Grid().UpdateButtons();
    Grid().ShowSelectedRowInDrawing();
}

void TFormStdStueckListe::LoadSheetHotspots()
{
    const TImageData* sheet = CurrentSheet();
    if (!sheet)
        return;
    THotspotSource source = {m_drawing, LevelFields().fields, GetDatabaseLanguage()};
    for (TStuecklistenFeld& field : source.fields)
        field.isInLinks = field.isInLinks && IsFieldVisibleForPlugins(field.key);
    if (HasApiPluginManager())
        source.AskForHint = [&](const TArvRecord& link) {
            return GetApiPluginManager().GetAssemblyLinkHint(
                Assembly(), sheet->SheetName, link.GetValue(LINKS::L_TEXT), link.GetValue(LINKS::L_TEXTVER));
        };

    // The new links are added to what is there, so a second load would double them without this.
    Grid().ClearHotspots();
    const TEbenenDaten& level = LevelFields();
    for (const TSheetHotspot& hotspot : ReadSheetHotspots(GetDbs(), GetVis(), Grid().Model(), source)) {
        // Colours and styles are stored in pairs: 0 and 1 for ordinary links, 2 and 3 for those
        // that open an assembly.
        const size_t look = hotspot.opensAssembly ? 2 : 0;  // the next one is for when it is marked
        Grid().AddHotspotFromLink(hotspot.link, hotspot.hint, LinkColor(level, look), LinkStyle(level, look),
                                  LinkColor(level, look + 1), LinkStyle(level, look + 1));
    }
}

void TFormStdStueckListe::UpdateDrawingNoteMark()
{
    const TImageData* sheet = CurrentSheet();
    // The conditions before HasNotesFor are the cheap ones; the database is asked only when a
    // single sheet is shown and notes are on offer.
    Grid().ShowDrawingNoteMark(
        m_offers.drawingNotes && sheet && !IsPreviewMode() &&
        HasNotesFor(GetDbs(), {"B", sheet->ImageId, sheet->ImageVersion, GetDatabaseLanguage()}));
}

void TFormStdStueckListe::RecolourRows()
{
    using enum TImageDataList::TRowState;
    // Without hotspots or a key field no row can be matched to the sheet. All then count as being
    // on it, and none is greyed or hidden.
    const bool followsSheet = m_hasHotspots && LevelFields().fields.GetKeyFeld();
    for (int i = 0; i < Grid().Model().RowCount(); ++i) {
        TStueckRow& row = Grid().Model().Row(i);
        const bool isHit = m_host.IsSelectedSearchPart(row.position);
        const TRowPlace place = PlaceOfRow(i);
        // A search hit skips the matching and counts as on the sheet, so it keeps its colour and
        // is never hidden.
        const auto state = followsSheet && !isHit
                               ? m_sheets.StateOfRow(CurrentSheetIndex(), place,
                                                     Grid().HotspotCountForKey(place.hotspotKey) > 0)
                               : OnSheet;
        row.look = isHit ? TRowLook::SearchHit : state == OnSheet ? TRowLook::Plain : TRowLook::NotOnSheet;
        // Rows in other states than OnSheet look different, but only those found elsewhere are
        // hidden, unless the user asked for them.
        row.isHidden = state == Elsewhere && !IsAskedFor(row);
    }
    Grid().ApplyRowStyles();
}

void TFormStdStueckListe::ApplyItemsOnImage()
{
    const bool isFiltering = Action(TAssemblyCommand::ItemsOnImage).isChecked();
    Grid().GridListe().SetFilteredVisibility(isFiltering);
    // A selected row that the filter hides could still be ordered or printed unseen, so the
    // selection is cleared.
    if (const TStueckRow* row = Grid().SelectedRowObject(); row && row->isHidden && isFiltering)
        Grid().SelectRow(-1);
    Grid().ShowFirstSelectedRow();
}

TRowPlace TFormStdStueckListe::PlaceOfRow(int row) const
{
    const TPartsListModel& model = Grid().Model();
    // No value means that the list has no sheet column, which differs from a row whose sheet is
    // empty.
    return {model.GetRowHotspotKey(row),
            model.HasSheetColumn() ? std::optional(model.GetRowSheetId(row)) : std::nullopt};
}

TFoundSheets TFormStdStueckListe::FindSheetsForRow(int row) const
{
    return m_sheets.FindSheetsWithKey(GetDbs(), CurrentSheetIndex(), PlaceOfRow(row));
}

// Among the sheets that show a part, in the overview
bool TFormStdStueckListe::OffersChoice(const TFoundSheets& found) const
{
    // One sheet leaves nothing to choose, so it is opened directly.
    return AutoPreview && m_offers.preview && found.all.size() > 1;
}

void TFormStdStueckListe::ShowSheetOfRow(int row, bool mayPreview)
{
    const TFoundSheets found = FindSheetsForRow(row);
    const bool preview = mayPreview && OffersChoice(found);
    // Loads only if something changes: the mode, or the sheet while single drawings are shown. If
    // the overview stays, it is not filled again.
    if (preview != IsPreviewMode() || (!preview && found.best != CurrentSheetIndex()))
        ShowSheet(preview ? 0 : found.best, preview);
}

void TFormStdStueckListe::MarkSheetsOfSelection()
{
    if (!IsPreviewMode())
        return;
    TFormPreview& preview = Grid().Preview();
    preview.ClearMarks();
    if (const int row = Grid().SelectedRow(); row >= 0) {
        // With no current entry, ChosenSheet falls back to the first sheet marked here.
        preview.SetCurrent(-1);
        for (const int sheet : FindSheetsForRow(row).all)
            preview.MarkEntry(sheet);
    }
}

bool TFormStdStueckListe::ShowSheetByIndexText(const QString& index)
{
    bool isNumber = false;
    const int sheet = index.toInt(&isNumber);
    // The text is a zero-based index, "0" being the first sheet. Anything else, or an index
    // outside the sheets, returns false and leaves the view alone.
    if (!isNumber || !m_sheets.IsValidSheet(sheet))
        return false;
    ShowSheet(sheet, false);
    return true;
}
