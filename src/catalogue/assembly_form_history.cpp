/*
 * Records where the user is in an assembly and brings the window back there. GetPlace takes the
 * snapshot and GoToPlace replays it, for steps in the history as well as for reloads of the same
 * assembly. History entries carry the snapshot in their Data, and entries holding another type are
 * ignored. ReloadRows adds what a snapshot lacks: the sort order, a multiple selection and the
 * horizontal scroll position. FollowNumbering reloads when a running number no longer fits the
 * database.
 */
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/moved_positions.h"
#include "imaging/image_viewer.h"
#include "interface/grid/string_grid.h"

#include <QScrollBar>
#include <array>

// Where the user is. The row is kept by its running number and its part: the list may be sorted or numbered
// otherwise later.
struct TZeichnungsFormHistory
{
    TAssemblyKey assembly;
    TAssemblyPath path;
    int sheet;
    QString sheetName;
    bool isOverview;
    int zoom;
    QPoint scroll;
    int firstRow;      // in view
    QString position;  // empty: no row is selected
    TMaterialKey part;

    // Path, zoom, scroll positions and the selected row do not count. Two entries on the same
    // sheet with different rows selected are the same place.
    bool SameAs(const TZeichnungsFormHistory& other) const
    {
        return assembly == other.assembly && sheet == other.sheet && isOverview == other.isOverview;
    }
};

TZeichnungsFormHistory TFormStdStueckListe::GetPlace() const
{
    const TStueckRow* row = Grid().SelectedRowObject();
    const TImageData* sheet = CurrentSheet();
    // The values follow the order of the fields in the struct. Sheet, zoom and first row are all
    // int, so the compiler would not notice if two of them were swapped.
    return {Assembly(),
            GetPath(),
            CurrentSheetIndex(),
            sheet ? sheet->SheetName : QString(),
            IsPreviewMode(),
            Grid().GetZoom(),
            Grid().GetDrawingScroll(),
            Grid().GridListe().verticalScrollBar()->value(),
            row ? row->position.runningNumber : QString(),
            row ? row->material : TMaterialKey()};
}

void TFormStdStueckListe::GoToPlace(const TZeichnungsFormHistory& place, bool reloadRows)
{
    // ShowAssembly is given only the assembly, so the way that led to it has to be put back here.
    m_trail.path = place.path;
    ShowAssembly(place.assembly, {.sheet = place.sheet,
                                  .preview = place.isOverview,
                                  .reloadRows = reloadRows,
                                  .runningNumber = place.position,
                                  .part = place.part,
                                  .keepsSheet = true,
                                  .sheetName = place.sheetName});
    // Zoom and selection come before the two scroll positions, because either may scroll the
    // drawing or the list. Set last, the saved positions win.
    Grid().SetZoom(place.zoom);
    // The number is read from the row that was found and not from the place, since the part may
    // have another number by now.
    if (const int row = FindRow(place.position, place.part); row >= 0)
        SelectPosition(Grid().Model().Row(row).position.runningNumber, false);
    Grid().SetDrawingScroll(place.scroll);
    Grid().GridListe().verticalScrollBar()->setValue(place.firstRow);
}

// Compares the list with the database. A number missing from the list is current only if the
// database has no such record either. For a listed one, the position where its part stands now
// must be the same: if the part listed under 20 is now found at 30, the answer is false.
bool TFormStdStueckListe::IsNumberCurrent(const QString& runningNumber) const
{
    const TPositionKey position = {Assembly(), runningNumber};
    const int row = FindPosition(runningNumber);
    return row < 0 ? !GetDbs().RecordExists(KATALOG, PositionKey(position))
                   : FindPositionNow(GetDbs(), position, Grid().Model().Row(row).material) == position;
}

void TFormStdStueckListe::FollowNumbering(const QString& runningNumber)
{
    if (!IsNumberCurrent(runningNumber))
        GoToPlace(GetPlace(), true);
}

void TFormStdStueckListe::FillHistoryEntry(THistoryObject& entry)
{
    entry.Data = GetPlace();
    // The place is stored even when no assembly is shown; this flag tells such an entry apart.
    entry.Valid = IsAssemblyShown();
}

bool TFormStdStueckListe::GoToHistoryEntry(const THistoryObject& entry)
{
    // The pointer form of any_cast gives null for another type instead of throwing. The window
    // then stays where it is, and the result is still true.
    if (const auto* place = std::any_cast<TZeichnungsFormHistory>(&entry.Data))
        GoToPlace(TZeichnungsFormHistory(*place), false);  // a copy: the history may change meanwhile
    return true;
}

bool TFormStdStueckListe::SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const
{
    const auto* first = std::any_cast<TZeichnungsFormHistory>(&a.Data);
    const auto* second = std::any_cast<TZeichnungsFormHistory>(&b.Data);
    // Two entries without a place are not the same, even if both are empty.
    return first && second && first->SameAs(*second);
}

// The columns come anew, too, but the user has chosen their order. Where a position can only be hidden, no
// other one of its part is selected instead.
void TFormStdStueckListe::ReloadRows(bool mayBeRenumbered)
{
    if (!IsAssemblyShown())
        return;
    const std::array scrollBars = {Grid().GridListe().verticalScrollBar(),
                                   Grid().GridListe().horizontalScrollBar()};
    const std::array scroll = {scrollBars[0]->value(), scrollBars[1]->value()};
    // A copy, because the reload below replaces the columns in the model.
    const TColDescriptions before = Grid().Model().columns;
    // Running numbers, since row indexes need not mean the same rows after the reload.
    QSet<QString> selected;
    for (const int row : Grid().SelectedRows())
        selected += Grid().Model().Row(row).position.runningNumber;
    TZeichnungsFormHistory place = GetPlace();
    if (!mayBeRenumbered)
        place.part = {};
    GoToPlace(place, true);
    TColDescriptions& columns = Grid().Model().columns;
    // The sort order is matched by column index, so it is taken over only if the number of columns
    // is unchanged. Otherwise the loop does not run and the new columns keep their own order.
    for (int i = 0; columns.Count() == before.Count() && i < columns.Count(); ++i) {
        columns.GetItem(i).sortPosition = before.GetItem(i).sortPosition;
        columns.GetItem(i).sortDescending = before.GetItem(i).sortDescending;
    }
    // Only after the sort positions are back, so that the rows are filled in the user's order.
    Grid().FillGrid();
    // GoToPlace has already selected a single row again. Only a multiple selection needs this
    // step.
    if (selected.size() > 1)
        Grid().AddToSelection(selected);
    // Last, because filling and selecting may scroll the list.
    for (size_t i = 0; i < scroll.size(); ++i)
        scrollBars[i]->setValue(scroll[i]);
}

// Another language may have other drawings too.
void TFormStdStueckListe::RefreshTexts()
{
    ReloadRows();
    UpdateToolbar();
}
