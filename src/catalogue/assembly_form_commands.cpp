/*
 * Wires the commands of the assembly window to its own operations and gathers the data that the
 * information, document and print requests need. After each command wired here the toolbar is
 * updated, so a handler need not do so itself. Requests about parts first become a TRelInfoPart,
 * built from a row or from the whole assembly, and then go to the related information or to the
 * host. Requests about drawings and print jobs take their sheet from ChosenSheet, which gives one
 * in the overview as well.
 */
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/list_search_dialog.h"
#include "database/catalogue_database.h"
#include "frame/frame_keys.h"
#include "imaging/image_viewer.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/named_pictures.h"

namespace {

// Used where the viewer cannot focus a part by itself.
constexpr int focusZoom = 200;  // percent

}  // namespace

void TFormStdStueckListe::ConnectActions()
{
    using enum TAssemblyCommand;
    // The handler is captured by value, because it runs long after ConnectActions has returned.
    // The toolbar comes after it and so shows the state the command has left behind.
    const auto on = [this](TAssemblyCommand command, const std::function<void()>& run) {
        connect(&Action(command), &QAction::triggered, this, [this, run] {
            run();
            UpdateToolbar();
        });
    };
    on(ShowTree, [this] { emit ShowTreeToggled(); });
    on(Root, [this] { OpenAssembly(RootAssembly(), false); });
    on(LevelUp, [this] { OpenAssembly(m_trail.FindLevelUp(GetDbs(), Assembly()), false); });
    on(ModuleBack, [this] { emit ModuleStep(false); });
    on(ModuleForward, [this] { emit ModuleStep(true); });
    on(Documents, [this] { ShowAssemblyDocuments(); });
    on(Filter, [this] { EditDisplayFilter(&GetDbs().GetFilter()); });

    // No check for the first or last sheet is needed here: ShowSheet puts the index through
    // ClampSheetIndex.
    on(SheetBack, [this] { ShowSheet(CurrentSheetIndex() - 1, false); });
    on(SheetForward, [this] { ShowSheet(CurrentSheetIndex() + 1, false); });
    // A toggle. Both ways the current sheet becomes the first one, so leaving the overview opens
    // sheet 0 and not the one shown before it.
    on(Preview, [this] { ShowSheet(0, !IsPreviewMode()); });
    on(Show3D, [this] {
        // Qt has already flipped the check mark when it emits triggered, so Use3DVariant answers
        // for the new state. The same sheet is then shown again, because the variant is only
        // resolved while a drawing loads.
        Action(Show3D).setIcon(GetNamedPicture(Use3DVariant() ? "Img3DView" : "Img2DView"));
        ShowSheet(CurrentSheetIndex(), IsPreviewMode());
    });
    on(ItemsOnImage, [this] { ApplyItemsOnImage(); });
    on(ListBelow, [this] { SetPartsListRight(false); });
    on(ListRight, [this] { SetPartsListRight(true); });
    on(Search, [this] { SearchStueliClick(); });
    on(OrderRows, [this] { MenuItemOrderClick(); });
    on(OrderHotspot, [this] { MenuItemOrderClick(); });
    on(FocusPart, [this] { FocusPartInDrawing(); });

    on(AssemblyInfo, [this] { RequestRelatedInfo({}, keys::PartRelatedInfo, true); });
    on(RowInfo, [this] { RequestRelatedInfo({}, keys::PartRelatedInfo); });
    on(RowNotes, [this] { RequestRelatedInfo(keys::NotesPage, keys::PartRelatedInfo); });
    on(RowUsage, [this] { RequestRelatedInfo(keys::UsagePage, keys::PartRelatedInfo); });
    on(RowHistory, [this] { RequestRelatedInfo(keys::HistoryPage, keys::PartRelatedInfo); });
    on(SheetInfo, [this] { RequestRelatedInfo({}, keys::ImageRelatedInfo); });
    on(DrawingInfo, [this] { RequestRelatedInfo({}, keys::ImageRelatedInfo); });
    on(DrawingNotes, [this] { RequestRelatedInfo(keys::NotesPage, keys::ImageRelatedInfo); });

    on(PrintList, [this] { PrintCurrent(TPrintScope::PartsList); });
    on(PrintDrawing, [this] { PrintCurrent(TPrintScope::Drawing); });
    on(PrintSection, [this] { PrintCurrent(TPrintScope::Section); });

    // The handlers below hold this list by reference, so it has to live as long as the connections
    // do.
    const TNqStringGrid& list = Grid().GridListe();
    // The events are optional, and calling an empty std::function throws. They are read when the
    // command runs, so they may be set after ConnectActions.
    const auto tell = [](const std::function<void()>& event) {
        if (event)
            event();
    };
    on(CopyCell, [=, this, &list] {
        CopyGridCellAtPoint(list, m_popupPoint, true);
        tell(OnCopyCell);
    });
    on(CopyRows, [&list] { CopySelectedRowsToClipboard(list, false, true); });
    on(CopyColumn, [this, &list] {
        // The popup point is in screen coordinates, while columnAt wants those of the viewport.
        // Right of the last column it returns -1, and nothing is copied.
        if (const int column = list.columnAt(list.viewport()->mapFromGlobal(m_popupPoint).x()); column >= 0)
            CopyColumnToClipboard(list, column, false, true);
    });
    on(CopyAll, [=, this, &list] {
        CopyGridRowsToClipboard(list, ColumnIcons + 1, false, true);
        tell(OnCopyAll);
    });
    on(CopyDrawing, [=, this] {
        Grid().ImageViewer().CopyToClipboard();
        tell(OnCopyDrawing);
    });
}

void TFormStdStueckListe::SearchStueliClick()
{
    TFormInfoPanel dialog(*this);
    dialog.Prepare(Assembly(), Grid());
    dialog.ShowModal();
}

void TFormStdStueckListe::FocusPartInDrawing()
{
    // False also leaves the overview, so that there is a single drawing to zoom into. The hotspots
    // are counted after this change of sheet; a part without one on it leaves the zoom as it was.
    ShowSheetOfRow(Grid().SelectedRow(), false);
    if (Grid().HotspotCountForKey(Grid().GetSelectedHotspotKey()) == 0)
        return;
    Grid().WidenStrip();
    if (TNqImgViewer& viewer = Grid().ImageViewer(); viewer.GetCapabilities().testFlag(capFocusPart)) {
        viewer.FocusSelectedPart(true);
    } else {
        // The zoom comes before the row is brought into view, otherwise zooming could move the
        // part out of sight again.
        Grid().SetZoom(focusZoom);
        Grid().ShowSelectedRowInDrawing();
    }
}

// The index goes to the model unchecked, so callers must rule out -1 first. The context is the
// root assembly, not the one on show.
TRelInfoPart TFormStdStueckListe::PartOfRow(int index) const
{
    const TStueckRow& row = Grid().Model().Row(index);
    return {.position = row.position,
            .item = row.subAssembly,
            .material = row.material,
            .contextAssembly = RootAssembly(),
            .path = GetPath()};
}

// Describes the shown assembly as a part of the one above it. The path therefore loses its last
// step: of three steps the first two are handed on. An empty path stays empty, as it has no last
// step to drop.
TRelInfoPart TFormStdStueckListe::PartOfAssembly() const
{
    return {.item = Assembly(),
            .material = m_material,
            .contextAssembly = RootAssembly(),
            .path = GetPath().isEmpty() ? TAssemblyPath() : GetPath().first(GetPath().size() - 1)};
}

// The context decides first: for an image the flag wholeAssembly is not looked at. Without a
// chosen sheet, or without a selected row where one is needed, the request is dropped silently.
void TFormStdStueckListe::RequestRelatedInfo(const QString& preferredKey, const QString& context,
                                             bool wholeAssembly)
{
    if (context == keys::ImageRelatedInfo) {
        if (const TImageData* sheet = ChosenSheet())
            RequestImageRelatedInfo(preferredKey, {sheet->ImageId, sheet->ImageVersion});
    } else if (wholeAssembly) {
        RequestPartRelatedInfo(preferredKey, PartOfAssembly());
    } else if (const int row = Grid().SelectedRow(); row >= 0) {
        RequestPartRelatedInfo(preferredKey, PartOfRow(row));
    }
}

void TFormStdStueckListe::ShowAssemblyDocuments() { ShowDocuments(PartOfAssembly()); }

void TFormStdStueckListe::ShowRowDocuments()
{
    if (const int row = Grid().SelectedRow(); row >= 0)
        ShowDocuments(PartOfRow(row));
}

void TFormStdStueckListe::ShowDocuments(const TRelInfoPart& part)
{
    // With the setting off the host is not even asked. With it on, the page with the links is
    // opened only if the host returns false.
    if (!GetConfig().Read(keys::OpensSingleDocuments) || !m_host.ShowDocumentLinks(*this, part))
        RequestPartRelatedInfo(keys::DocumentLinksPage, part);
}

void TFormStdStueckListe::RefreshNoteMarks()
{
    if (!GetDbs().IsConnected())
        return;
    // The rows are marked first, so that BuildIconsInView finds them due for new icons. The mark
    // on the drawing belongs to no row and is renewed separately.
    MarkAllRowsChanged();
    BuildIconsInView();
    UpdateDrawingNoteMark();
}

TVisibleArea TFormStdStueckListe::GetVisibleDrawingArea() const
{
    return Grid().ImageViewer().GetVisibleArea();
}

void TFormStdStueckListe::PrintCurrent(TPrintScope scope)
{
    TPartsListPrintJob job = {.assembly = Assembly(),
                              .scope = scope,
                              .matchesRowsToSheets = Action(TAssemblyCommand::ItemsOnImage).isChecked(),
                              .viewerLanguage = GetConfig().GetViewerLanguage(),
                              .databaseLanguage = GetDatabaseLanguage()};
    // In the overview this is the picked or marked sheet. Without any sheet the drawing fields of
    // the job keep their defaults.
    if (const TImageData* sheet = ChosenSheet()) {
        job.sheetName = sheet->SheetName;
        job.drawing = sheet->ImageId;
        job.drawingVersion = sheet->ImageVersion;
    }
    // The section is set only when it was asked for and the drawing is zoomed; otherwise the job
    // goes out without one. The rectangle is made from two corners, since the area holds edges and
    // not a width and height.
    if (const TVisibleArea area = GetVisibleDrawingArea(); scope == TPrintScope::Section && area.zoomed)
        job.section = QRectF(QPointF(area.left, area.top), QPointF(area.right, area.bottom));
    m_host.PrintAssemblyPartsList(*this, job);
}
