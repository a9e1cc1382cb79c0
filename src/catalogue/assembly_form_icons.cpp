// TFormStdStueckListe: what the mouse does over the rows: clicks on their icons, hints, and the hover window.
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "configuration/config.h"
#include "fields/vis_object.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "interface/forms/flyer.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"

namespace {

// The document icon shows the row's own key untranslated. An icon that is not in the table leads
// to an empty text.
QString HintOfIcon(const TStueckRow& row, const QString& icon)
{
    static const QHash<QString, QString> hints = {{"ImgNotiz", "!!Notizen vorhanden"},
                                                  {"ImgShopBasket", "!!Bestellen"},
                                                  {"ImgRelatedInfo", "!!Zusatzinformationen"},
                                                  {"ImgHistory", "!!Teilehistorie"}};
    return icon == "ImgDoku" ? row.documentKey : TranslateText(hints.value(icon));
}

}  // namespace

void TFormStdStueckListe::ConnectRowIcons()
{
    using TGrid = TFormZeichnungStueckliste;
    TNqStringGrid& rows = Grid().GridListe();
    // As a child of the list it is deleted along with it. The slots connected below use it, so it
    // is made before them.
    m_flyer = new TFlyer(&rows);
    m_flyer->setObjectName("Flyer");
    m_flyer->SetTextOnly(true);
    m_flyer->SetOnHtmlImageNeeded([this](const QString& source) { return GetVis().GetValueBitmap(source); });
    // The spot given here has no mouse position, so the one GridMouseMove saved last is used. It
    // is needed to tell which picture within a cell is meant. Without a text the array stays
    // without rows.
    rows.Hints().OnCellHint = [this](const TNqGridSpot& spot) {
        T2DStringArray hint;
        if (const QString text = GridCellHint({spot.item->Index(), spot.column, spot.icon, m_mouse});
            !text.isEmpty())
            hint.AddRow({text});
        return hint;
    };
    connect(&Grid(), &TGrid::CellClicked, this, &TFormStdStueckListe::GridCellClick);
    connect(&Grid(), &TGrid::CellShiftClicked, this, &TFormStdStueckListe::GridCellShiftClick);
    connect(&Grid(), &TGrid::GridMouseMoved, this, &TFormStdStueckListe::GridMouseMove);
    connect(&Grid(), &TGrid::ItemHintWanted, this, &TFormStdStueckListe::ShowRowHint);
    connect(&Grid(), &TGrid::NumberNotFound, this,
            [this](const QString& typed) { Host().QuickSearchFor(typed); });
    // The window describes one row of one assembly, so it must go when either changes.
    connect(&Grid(), &TGrid::SelectionChanged, this, &TFormStdStueckListe::HideRowHint);
    connect(this, &TFormStdStueckListe::AssemblyShown, this, &TFormStdStueckListe::HideRowHint);
    // The viewport, and not the list itself, receives the mouse events of a Qt scroll area.
    rows.viewport()->installEventFilter(this);
}

bool TFormStdStueckListe::eventFilter(QObject* watched, QEvent* event)
{
    // After scrolling, another row may be under the mouse while the window still describes the old
    // one. The event is not swallowed here but goes on to the base class.
    if (event->type() == QEvent::Leave || event->type() == QEvent::Wheel)
        HideRowHint();
    return TArvStueckListForm::eventFilter(watched, event);
}

void TFormStdStueckListe::GridCellClick(const TPartsListSpot& spot)
{
    HideRowHint();
    // Icons react only in a row that is selected. A click on any other cell just hides the hover
    // window.
    if (spot.column != ColumnIcons || !Grid().IsRowSelected(spot.row))
        return;
    const TPartsListModel& model = Grid().Model();
    const QString icon = model.IconName(spot.row, spot.icon);
    const int plugin = model.IconPluginIndex(spot.row, spot.icon);
    if (icon == "ImgShopBasket") {
        MenuItemOrderClick();
    } else if (icon == "ImgDoku") {
        ShowRowDocuments();
    } else if (icon == "ImgNotiz") {
        RequestRelatedInfo(keys::NotesPage, keys::PartRelatedInfo);
    } else if (icon == "ImgHistory") {
        RequestRelatedInfo(keys::HistoryPage, keys::PartRelatedInfo);
    } else if (icon == "ImgRelatedInfo" || (NoInfoIcon && model.IsPartIcon(spot.row, spot.icon))) {
        RequestRelatedInfo({}, keys::PartRelatedInfo);
    } else if (plugin >= 0 && plugin < GetItemInfoPluginCount() && QueryItemInfo(plugin, spot.row)) {
        ShowRowItemInfo(plugin, spot.row);
        MarkRowChanged(spot.row);
    }
}

// Orders the selected rows directly, without the choice between rows of the same position that a
// plain click may offer.
void TFormStdStueckListe::GridCellShiftClick(const TPartsListSpot& spot)
{
    HideRowHint();
    if (spot.column == ColumnIcons && Grid().Model().IconName(spot.row, spot.icon) == "ImgShopBasket")
        OrderSelectedRows();
}

void TFormStdStueckListe::GridMouseMove(const TPartsListSpot& spot)
{
    // Kept for GridCellHint, which is called without a mouse position.
    m_mouse = spot.point;
    QWidget& rows = *Grid().GridListe().viewport();
    const bool isOnIcon = spot.column == ColumnIcons && spot.icon >= 0;
    // The part's icon does not count as a button. It gets the information cursor only where it
    // stands in for the information icon and part information is on offer.
    if (isOnIcon && !Grid().Model().IsPartIcon(spot.row, spot.icon))
        rows.setCursor(Qt::PointingHandCursor);
    else if (isOnIcon && NoInfoIcon && m_offers.partInfo)
        rows.setCursor(RelatedInfoCursor());
    else
        rows.unsetCursor();
    // Moving the mouse only updates a window that is already open. It first opens through
    // ItemHintWanted.
    if (m_flyer->isVisible())
        ShowRowHint(spot);
}

// The hint of the icon, or of the picture that stands for a value.
QString TFormStdStueckListe::GridCellHint(const TPartsListSpot& spot) const
{
    const TPartsListModel& model = Grid().Model();
    if (spot.column == ColumnIcons)
        return HintOfIcon(model.Row(spot.row), model.IconName(spot.row, spot.icon));
    // A selected row has the hover window instead, and the columns before ColumnFirstField hold no
    // field values.
    if (spot.column < ColumnFirstField || Grid().IsRowSelected(spot.row))
        return {};
    const TColDescription& column = model.columns.GetItem(spot.column);
    // GetImageAtPos gets the distance from the start of the cell's content, not from the edge of
    // the list. With the mouse at 150, the column at 100 and Scaled(8) giving 8, x is 42.
    const int x = spot.point.x() - Grid().GridListe().columnViewportPosition(spot.column) - Scaled(8);
    return GetVis()
        .GetImageAtPos(column.tableName, column.fieldName, model.GetCellText(spot.column, spot.row), x,
                       GetDatabaseLanguage())
        .hint;
}

// The fields of the selected part, while the mouse rests on its row.
void TFormStdStueckListe::ShowRowHint(const TPartsListSpot& spot)
{
    // Over an icon the icon's own hint is shown, and the two would cover each other.
    if (!Grid().IsRowSelected(spot.row) || (spot.column == ColumnIcons && spot.icon >= 0)) {
        HideRowHint();
        return;
    }
    // Within one row the window is neither filled again nor moved, so it does not trail after the
    // mouse.
    if (m_flyer->isVisible() && spot.row == m_flyerRow)
        return;
    m_flyerRow = spot.row;
    m_flyer->SetRows(DescribeRow(spot.row));
    // Placed only after it has its rows, since the place is worked out from the window's size. If
    // the first cell is empty, ShowFlyer is told not to show it.
    PlaceFlyer(spot.point);
    m_flyer->ShowFlyer(!m_flyer->GetCell(0, 0).isEmpty());
}

// In a corner of the drawing that is next to the list, where it hides neither a row nor the part's number.
void TFormStdStueckListe::PlaceFlyer(const QPoint& mouse)
{
    if (!Grid().IsDrawingVisible()) {
        m_flyer->PlaceNear(Grid().GridListe().viewport()->mapToGlobal(mouse));
        return;
    }
    const QWidget& panel = Grid().DrawingPanel();
    const int gap = Scaled(4);
    // The right and bottom corner positions at which the window still fits. A panel of 800 x 600,
    // a window of 200 x 100 and a gap of 4 give 596 and 496. In a panel that is too small the gap
    // is the least value, so that the window does not start outside it.
    const QSize room = (panel.size() - m_flyer->size() - QSize(gap, gap)).expandedTo({gap, gap});
    const bool isRight = Grid().IsPartsListRight();
    // With the list on the right this is the top right corner, in the example (596, 4); with the
    // list below it is the bottom left one, (4, 496).
    const QPoint nextToList =
        panel.mapToGlobal(isRight ? QPoint(room.width(), gap) : QPoint(gap, room.height()));
    // If the selected part's hotspot lies under that corner, the window goes to the bottom right
    // one, which borders on the list in both layouts.
    const bool hidesPart = Grid().HasSelectedHotspotIn({nextToList, m_flyer->size()});
    m_flyer->move(hidesPart ? panel.mapToGlobal(QPoint(room.width(), room.height())) : nextToList);
}

void TFormStdStueckListe::HideRowHint() { m_flyer->hide(); }
