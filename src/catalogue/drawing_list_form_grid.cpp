// TFormZeichnungStueckliste: its grid, which asks the model for what it paints.
#include "catalogue/drawing_list_form.h"

#include "catalogue/parts_list_search.h"
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "interface/forms/control_tools.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"

#include <QApplication>
#include <QHeaderView>
#include <QMouseEvent>
#include <QScrollBar>
#include <QStyle>
#include <QTimer>
#include <QVBoxLayout>

namespace {

// Shows the model's rows in the grid and turns what the user does there into selection and
// signals. Row i of the grid stands for row i of the model, and texts and styles are fetched
// through callbacks, so the grid must not have more rows than the model. FillGrid sorts, sets the
// count and restores the selection. FollowMouse notes where the mouse is, and the click handlers
// work from that point. Each change of selection passes through FollowSelection, which updates
// buttons and marks; clicks and activations are told only once the grid has finished with the
// event.
bool Shows(const TColDescription& column, const QString& table, const QStringList& fields)
{
    return column.tableName == table && fields.contains(column.fieldName);
}

TNqGridColumn GridColumnOf(const TColDescription& column, const TVisObject* vis)
{
    // Position and quantity are stored as texts, and read as numbers.
    const bool isNumber = Shows(column, KATALOG, {KATALOG::K_POS, KATALOG::K_MENGE});
    // Without a vis, columns other than position and quantity are treated as text.
    return {
        .caption = column.caption,
        .width = column.width,
        .kind = isNumber ? TNqFieldKind::Number
                : vis    ? TVisObject::GetColumnKind(vis->GetFieldType(column.tableName, column.fieldName))
                         : TNqFieldKind::Text,
        .isVisible = column.visible,
        .isResized = column.isResized,
        .isNarrowed = column.isNarrowed,
    };
}

// As the grid sets them: a margin, and a gap behind each.
int WidthOfIcons(qsizetype count)
{
    return Scaled(8) + int(count) * (Scaled(Measure::SmallIcon) + Scaled(3));
}

// Only ever widens, and tells whether it did, so that a caller can spare itself SetColumns. The
// list must not be empty, as the first column is read unasked.
bool MakeRoomForIcons(qsizetype count, QList<TNqGridColumn>& columns)
{
    const int width = WidthOfIcons(count);
    if (width <= columns.constFirst().width)
        return false;
    columns.first().width = width;
    return true;
}

}  // namespace

void TFormZeichnungStueckliste::MakeGrid()
{
    m_grid = new TNqStringGrid;
    m_grid->setObjectName("GridListe");
    m_grid->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_grid->OnTextNeeded = [this](TNqGridItem& item, int column) {
        return m_model.GetDisplayText(column, item.Index());
    };
    m_grid->OnStyleNeeded = [this](TNqGridItem& item, int column, TNqCellStyle& style) {
        StyleCell(item.Index(), column, style);
    };
    m_grid->IsSecondary = [this](const TNqGridItem& item) {
        return m_model.Row(item.Index()).look == TRowLook::NotOnSheet;
    };
    m_grid->SetOnHtmlImageNeeded([this](const QString& source) { return GetVis().GetValueBitmap(source); });
    // The selection is cleared first, since FollowSelection would otherwise look up model rows
    // that are gone. The count can only shrink here; FillGrid lets it grow.
    m_model.OnRowsRemoved = [this] {
        m_grid->SelectItem(nullptr);
        m_grid->SetRowCount(std::min(m_grid->RowCount(), m_model.RowCount()));
        m_grid->scrollToTop();
        m_grid->horizontalScrollBar()->setValue(0);
    };

    m_emptyNotice = new TEmptyNotice;
    (new QVBoxLayout(m_grid->viewport()))->addWidget(m_emptyNotice);
    m_emptyNotice->hide();

    m_itemHintTimer = new QTimer(this);
    // FollowMouse starts it anew at each move, so it runs out only when the mouse rests.
    m_itemHintTimer->setSingleShot(true);
    m_itemHintTimer->setInterval(style()->styleHint(QStyle::SH_ToolTip_WakeUpDelay));
    connect(m_itemHintTimer, &QTimer::timeout, this, [this] {
        // The row is looked up when the time is up, as the list may have scrolled under the
        // resting mouse.
        if (const TPartsListSpot spot = SpotAt(m_mouse); spot.row >= 0)
            emit ItemHintWanted(spot);
    });
    // An item view gets its mouse events on the viewport, not on the grid itself.
    m_grid->viewport()->installEventFilter(this);

    connect(m_grid, &TNqStringGrid::SelectionChanged, this, &TFormZeichnungStueckliste::FollowSelection);
    connect(m_grid, &TNqStringGrid::CellPointed, this, [this] { emit GridMouseMoved(SpotAt(m_mouse)); });
    connect(m_grid, &TNqStringGrid::CellClicked, this,
            [this](const TNqGridSpot&, Qt::KeyboardModifiers modifiers) { TellClickLater(modifiers); });
    connect(m_grid, &TNqStringGrid::CellActivated, this,
            [this](const TNqGridSpot& spot) { ActivateLater(spot.column); });
    connect(m_grid, &TNqStringGrid::NumberNotFound, this, &TFormZeichnungStueckliste::NumberNotFound);
    connect(m_grid, &TNqStringGrid::HeaderClicked, this, [this](int column) {
        if (column != ColumnIcons)
            SortByColumn(column);
    });
    connect(m_grid, &TNqStringGrid::ColumnResized, this, [this](int column) {
        // ApplyColumns takes the widths from the model, so without this copy the next call would
        // undo what the user has set.
        if (column < m_model.ColumnCount()) {
            m_model.columns.GetItem(column).width = m_grid->Columns()[column].width;
            m_model.columns.GetItem(column).isResized = true;
        }
        ColumnWidthsChanged = true;
    });
}

void TFormZeichnungStueckliste::StyleCell(int row, int column, TNqCellStyle& style) const
{
    const TStueckRow& shown = m_model.Row(row);
    if (shown.look == TRowLook::SearchHit) {
        style.color = ColorOf(TSpecialColor::SearchHitText, palette());
        style.background = ColorOf(TSpecialColor::SearchHitGround, palette());
    } else if (shown.look == TRowLook::NotOnSheet) {
        style.color = palette().color(QPalette::PlaceholderText);
    }
    // The columns are those that ApplyColumns has gathered. A selected row that is hidden does not
    // count as selected.
    if (m_namingColumns.contains(column) && IsRowSelected(row))
        style.font.setBold(true);
    if (column == ColumnIcons)
        for (const TImagePosRec& icon : shown.icons)
            style.icons += icon.picture;
}

void TFormZeichnungStueckliste::ApplyColumns()
{
    QList<TNqGridColumn> columns;
    m_namingColumns.clear();
    bool stretches = false;
    for (const TColDescription& column : m_model.columns) {
        // The size before the column is appended is the index that it will get.
        if (Shows(column, MAT, {MAT::M_MATNR, MAT::M_BESTNR, MAT::M_TEXTNR}) ||
            Shows(column, KATALOG, {KATALOG::K_MATNR}))
            m_namingColumns += int(columns.size());
        columns += GridColumnOf(column, GetSession().vis);
        // Only the first visible name column stretches: exchange returns false for it, which gives
        // true, and true for a second one, which gives false.
        if (column.visible && Shows(column, MAT, {MAT::M_TEXTNR}))
            columns.last().stretches = !std::exchange(stretches, true);
    }
    if (!columns.isEmpty()) {
        // Icons come at idle time, and the texts should not jump then: there is room for those that every
        // row has, and for one more.
        const auto isIcon = [](const TFunction& function) { return function.isEnabled && !function.isShown; };
        // With ordering shown as a button and related information as an icon, this is room for 2 +
        // 0 + 1 = 3 icons. It replaces the width from the model, and rows with more icons widen it
        // below.
        columns.first().width = WidthOfIcons(2 + isIcon(m_order) + isIcon(m_relatedInfo));
        for (int row = 0; row < m_model.RowCount(); ++row)
            MakeRoomForIcons(m_model.Row(row).icons.size(), columns);
    }
    if (m_model.hotspotKeyColumn >= ColumnFirstField && m_model.hotspotKeyColumn < columns.size())
        columns[m_model.hotspotKeyColumn].hasItemNumbers = true;
    // The columns have to exist before the header can be told how one of them resizes.
    m_grid->SetColumns(columns);
    if (!columns.isEmpty())
        m_grid->header()->setSectionResizeMode(ColumnIcons, QHeaderView::Fixed);
    ShowSortMark();
}

void TFormZeichnungStueckliste::ShowSortMark()
{
    const int key = m_model.FirstSortKey();
    // A key below 0 means that no column sorts, and then there is none to ask for its direction.
    const bool isDescending = key >= 0 && m_model.columns.GetItem(key).sortDescending;
    m_grid->SetSortMark(key, isDescending ? Qt::DescendingOrder : Qt::AscendingOrder);
}

void TFormZeichnungStueckliste::RefreshHeaderCaptions(bool refill)
{
    ApplyColumns();
    if (refill)
        FillGrid();
}

void TFormZeichnungStueckliste::UpdateIconColumnWidth(int row)
{
    if (!m_model.IsValidRow(row) || m_grid->Columns().isEmpty())
        return;
    // Works on a copy of the columns and hands it back only if the icons need more room. The
    // column does not shrink here when a row has fewer.
    if (QList<TNqGridColumn> columns = m_grid->Columns();
        MakeRoomForIcons(m_model.Row(row).icons.size(), columns))
        m_grid->SetColumns(columns);
    // A row out of view is painted with its icons when it is scrolled in.
    if (IsRowInView(row))
        m_grid->Refresh();
}

int TFormZeichnungStueckliste::CharWidth() const { return GetFontCharWidth(m_grid->font()); }

// Calls may be nested: two Begins count to 2, the first End to 1 with painting still off, the
// second to 0, which turns it on. Each Begin thus needs its End.
void TFormZeichnungStueckliste::BeginGridUpdate() { m_grid->setUpdatesEnabled(++m_gridLocks <= 0); }

void TFormZeichnungStueckliste::EndGridUpdate() { m_grid->setUpdatesEnabled(--m_gridLocks <= 0); }

void TFormZeichnungStueckliste::Reset()
{
    m_model.Reset();
    ApplyColumns();
    FillGrid();
}

void TFormZeichnungStueckliste::FillGrid()
{
    // Sorting changes the indexes, so the selected rows are remembered by address. That holds only
    // as long as SortRows leaves the row objects where they are in memory.
    QSet<const TStueckRow*> selected;
    for (const int row : SelectedRows())
        selected += &m_model.Row(row);
    const TStueckRow* focused = SelectedRowObject();

    m_model.SortRows();
    m_grid->SetRowCount(m_model.RowCount());
    m_grid->ShowWholeNumbers();
    // Has to come before RestoreSelection, which compares with SelectedRows, and that leaves out
    // hidden rows.
    ApplyRowStyles();
    RestoreSelection(selected, focused);
    ShowSortMark();
    const QString reason = GetDbs().IsFilterActive()
                               ? QString("!!Der Anzeigefilter zeigt von dieser Baugruppe keine Teile")
                               : "!!Zu dieser Baugruppe sind keine Teile aufgeführt";
    m_emptyNotice->SetNotice(GetNamedPicture("ImgBauteil"), reason);
    // A list without columns stays blank instead of claiming that there are no parts.
    m_emptyNotice->setVisible(m_model.RowCount() == 0 && m_model.ColumnCount() > 0);
    // RestoreSelection may have left the grid alone, and then no change of selection has updated
    // the marks.
    SyncHotspotsToSelection();
    ShowFirstSelectedRow();
}

// Where no row has moved the grid is left alone, and tells of no change.
void TFormZeichnungStueckliste::RestoreSelection(const QSet<const TStueckRow*>& selected,
                                                 const TStueckRow* focused)
{
    QList<int> rows;
    QList<TNqGridItem*> items;
    int focusedRow = -1;
    // The loop ends only when all selected rows are found, so each must still be in the model. The
    // focused row is one of them and is therefore found too; with nothing selected the loop does
    // not run.
    for (int row = 0; rows.size() < selected.size(); ++row) {
        if (selected.contains(&m_model.Row(row))) {
            rows += row;
            items += &m_grid->Row(row);
        }
        if (&m_model.Row(row) == focused)
            focusedRow = row;
    }
    if (rows == SelectedRows() && focusedRow == SelectedRow())
        return;
    // The focused row comes first and the whole set after it, so that the set decides what ends up
    // selected.
    m_grid->SelectItem(focusedRow < 0 ? nullptr : &m_grid->Row(focusedRow));
    m_grid->SetSelected(items, true);
}

void TFormZeichnungStueckliste::ApplyRowStyles()
{
    bool areAllOneLine = true;
    for (int row = 0; row < m_grid->RowCount(); ++row) {
        TNqGridItem& item = m_grid->Row(row);
        // Height and visibility are set only where they differ, which spares the grid needless
        // work in a long list.
        if (const int lines = m_model.LineCount(row); lines != item.LineCount())
            item.SetLineCount(lines);
        if (item.IsHidden() != m_model.Row(row).isHidden)
            item.SetHidden(m_model.Row(row).isHidden);
        areAllOneLine &= item.LineCount() == 1;
    }
    // Uniform heights let the view measure one row for all. That is right only while each row has
    // a single line, so one row of two lines switches it off.
    if (areAllOneLine != m_grid->uniformRowHeights()) {
        m_grid->setUniformRowHeights(areAllOneLine);
        m_grid->doItemsLayout();  // only that measures the height that all rows share
    }
    m_grid->Refresh();
}

void TFormZeichnungStueckliste::SortByColumn(int column)
{
    m_model.MakeFirstSortKey(column);
    FillGrid();
}

bool TFormZeichnungStueckliste::IsInGrid(int row) const { return row >= 0 && row < m_grid->RowCount(); }

int TFormZeichnungStueckliste::SelectedRow() const
{
    // The focus can be on a row that is not selected: with the focus on 5 and rows 2 and 7
    // selected, the answer is 2.
    const int focused = m_grid->GetSelectedRow();
    return IsRowSelected(focused) ? focused : SelectedRows().value(0, -1);
}

TStueckRow* TFormZeichnungStueckliste::SelectedRowObject()
{
    const int row = SelectedRow();
    return row < 0 ? nullptr : &m_model.Row(row);
}

QList<int> TFormZeichnungStueckliste::SelectedRows() const
{
    QList<int> rows;
    // The ranges come in no fixed order, and a row may be in more than one. Ranges 4 to 5 and 1 to
    // 1 give 1, 4, 5 after sorting; unique needs that order to find the duplicates.
    for (const QItemSelectionRange& range : m_grid->selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row)
            if (!m_grid->isRowHidden(row, {}))
                rows += row;
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    return rows;
}

void TFormZeichnungStueckliste::SelectRow(int row)
{
    // A row past the end is ignored, while a negative one clears the selection. If the row is
    // already the current one, the grid is not touched and other selected rows stay selected.
    if (row >= m_grid->RowCount())
        return;
    if (row < 0)
        m_grid->SelectItem(nullptr);
    else if (row != SelectedRow())
        m_grid->SelectRow(row);
    MakeRowVisible(row);
    // Needed even if the selection has not changed, since FollowSelection is not called then.
    UpdateButtons();
}

void TFormZeichnungStueckliste::AddToSelection(const QSet<QString>& runningNumbers)
{
    QList<TNqGridItem*> items;
    for (int row = 0; row < m_grid->RowCount(); ++row)
        if (runningNumbers.contains(m_model.Row(row).position.runningNumber))
            items += &m_grid->Row(row);
    m_grid->SetSelected(items, true);
}

bool TFormZeichnungStueckliste::IsRowSelected(int row) const
{
    // The range is tested first, because Row must not be asked for a row that the grid lacks.
    return IsInGrid(row) && m_grid->IsSelected(m_grid->Row(row)) && !m_grid->isRowHidden(row, {});
}

// A successor takes the place of a part that can't be ordered. Whoever orders learns when there is none.
bool TFormZeichnungStueckliste::CanOrder() const
{
    // One suitable row among several is enough. With nothing selected any_of is false, and so is
    // the answer.
    return m_order.isEnabled && std::ranges::any_of(SelectedRows(), [this](int row) {
               return m_model.Row(row).isOrderable || m_model.Row(row).HasHistory();
           });
}

bool TFormZeichnungStueckliste::IsRowInView(int row) const
{
    return IsInGrid(row) && m_grid->IsGridItemInView(m_grid->Row(row));
}

void TFormZeichnungStueckliste::MakeRowVisible(int row)
{
    if (IsInGrid(row))
        m_grid->MakeVisible(m_grid->Row(row));
}

void TFormZeichnungStueckliste::ShowFirstSelectedRow() { MakeRowVisible(SelectedRows().value(0, -1)); }

void TFormZeichnungStueckliste::FocusGrid() { m_grid->setFocus(); }

int TFormZeichnungStueckliste::IconAtPosition(int row, int x) const
{
    if (!IsInGrid(row))
        return -1;
    // Only x is given, so the middle of the cell serves as height for SpotAt, which knows where
    // the icons are.
    const QRect cell = m_grid->visualRect(m_grid->model()->index(row, ColumnIcons));
    return cell.isValid() ? SpotAt({x, cell.center().y()}).icon : -1;
}

int TFormZeichnungStueckliste::FindRow(const QStringList& patterns, int start) const
{
    // The leading colons call the free function, which the method of the same name would hide.
    return ::FindRow(m_model, GetConfig(), GetDatabaseLanguage(), patterns, start);
}

bool TFormZeichnungStueckliste::Find(const QStringList& patterns, int start)
{
    const int row = FindRow(patterns, start);
    // The row is selected before the owner hears of it. Without a match the selection stays as it
    // was.
    if (row >= 0) {
        SelectRow(row);
        emit RowFound(row);
    }
    return row >= 0;
}

TPartsListSpot TFormZeichnungStueckliste::SpotAt(const QPoint& point) const
{
    const TNqGridSpot spot = m_grid->SpotAt(point);
    return {spot.item ? spot.item->Index() : -1, spot.column, spot.icon, point};
}

// The drawing does not move under a mouse that has just picked the row there.
void TFormZeichnungStueckliste::FollowSelection()
{
    // Reading the mark also clears it, so it holds the drawing still for one change of selection
    // only.
    const bool isFromDrawing = std::exchange(m_rowPickedInDrawing, -1) == SelectedRow();
    if (TStueckRow* row = SelectedRowObject())
        row->clickedColumn = m_grid->currentIndex().column();
    UpdateButtons();
    if (SelectedRow() < 0)
        return;
    // A selection made while the grid lacks the focus does not move the drawing either.
    if (m_grid->hasFocus() && !isFromDrawing)
        ShowSelectedRowInDrawing();
    emit SelectionChanged();
}

void TFormZeichnungStueckliste::FollowMouse(const QEvent& event)
{
    switch (event.type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: {
        const auto& mouse = static_cast<const QMouseEvent&>(event);
        m_mouse = mouse.position().toPoint();
        // With a button held down the user is clicking or dragging, and no hint is due.
        if (mouse.buttons() == Qt::NoButton)
            m_itemHintTimer->start();
        break;
    }
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        // The second press of a double click arrives as its own event type. The flag stays set
        // through the release that follows, so that TellClickLater can skip it, and the next
        // single press clears it.
        m_isSecondClick = event.type() == QEvent::MouseButtonDblClick;
        m_itemHintTimer->stop();
        break;
    case QEvent::Leave:
    case QEvent::Hide:
        m_itemHintTimer->stop();
        break;
    default:
        break;
    }
}

// The owner may open a dialog or show another assembly: the grid has to be done with the mouse by then. On a
// busy machine, the user may have clicked another row meanwhile. A double click on an icon is one command.
void TFormZeichnungStueckliste::TellClickLater(Qt::KeyboardModifiers modifiers)
{
    if (m_isSecondClick)
        return;
    const auto positionAt = [this](const TPartsListSpot& spot) {
        return spot.row < 0 ? TPositionKey() : m_model.Row(spot.row).position;
    };
    const TPartsListSpot clicked = SpotAt(m_mouse);
    m_lastClick = {m_lastClick.number + 1, positionAt(clicked), clicked.icon};
    // The copies of point and click belong to this click, while m_lastClick is read when the call
    // runs. If clicks 7 and 8 hit the same icon before either is told, 7 finds the number at 8
    // with the same place and is dropped, and 8 is told.
    const auto tell = [=, this, point = m_mouse, click = m_lastClick] {
        const TPartsListSpot spot = SpotAt(point);
        // Whoever sees nothing happen clicks again.
        const bool isRepeated = click.number != m_lastClick.number &&
                                click.position == m_lastClick.position && click.icon == m_lastClick.icon;
        // The list may have been sorted or refilled in the meantime, so the click counts only if
        // the same position is still under the point.
        if (spot.row < 0 || positionAt(spot) != click.position || isRepeated)
            return;
        if (modifiers & Qt::ShiftModifier) {
            emit CellShiftClicked(spot);
        } else if (modifiers == Qt::NoModifier) {
            // A row that is already selected is not selected again, which keeps a selection of
            // several rows.
            if (!IsRowSelected(spot.row))
                SelectRow(spot.row);
            emit CellClicked(spot);
        }
    };
    // Queued to this form, so Qt drops the call if the form is gone before it runs.
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

// Enter names no column.
void TFormZeichnungStueckliste::ActivateLater(int column)
{
    const auto activate = [this, column] {
        // The row is fetched when the call runs, as the selection may have changed or vanished
        // since.
        TStueckRow* row = SelectedRowObject();
        if (row && column >= 0)
            row->clickedColumn = column;
        // Only a double click on the icons asks the query. If it returns true the activation ends
        // here; without a query the row is activated as usual.
        if (row && !(column == ColumnIcons && OnRowDblClickQuery && OnRowDblClickQuery(*row)))
            emit RowActivated(nullptr);
    };
    QMetaObject::invokeMethod(this, activate, Qt::QueuedConnection);
}
