/*
 * Edits a table in three stacked panels: counts and table properties on top, the grid in the
 * middle, the properties of the selected cells below. The spin boxes, dialogs, menu commands and
 * moved sections change the table and then go through TableChanged, which reloads the controls
 * before it reports the change. Dragged sizes and edited properties are reported without such a
 * reload. RefreshValues carries the data the other way, from the table into the controls, and
 * m_isUpdating keeps the counts from being written back meanwhile. The clipboard and the panel
 * heights are function statics, shared by all editors.
 */
#include "layout_editors/tables/table_editor.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "layout_editors/tables/movable_sections.h"
#include "layout_editors/tables/table_dialogs.h"
#include "layout_editors/tables/table_grid.h"

#include <QFormLayout>
#include <QMenu>

namespace {

// What was copied from any table, while the program runs
TTableCopyObject& Clipboard()
{
    // Made at the first use and kept after an editor closes, so a row copied in one table can be
    // pasted into another.
    static TTableCopyObject clipboard;
    return clipboard;
}

// The splitter sizes last set by dragging, from top to bottom. Empty until a handle has been moved
// for the first time.
QList<int>& PanelHeights()
{
    static QList<int> heights;
    return heights;
}

}  // namespace

TFormPrintPropertyDlgTableConfig::TFormPrintPropertyDlgTableConfig(TPrintTableObject& table, QWidget* parent)
    : TPrintPropertyForm(parent),
      m_table(table),
      m_headerCount(MakeCount("EditHeaderCount", 0)),
      m_rowCount(MakeCount("EditRowCount", 1)),
      m_columnCount(MakeCount("EditColCount", 1)),
      m_grid(Named("Grid", new TTableGrid(table))),
      m_tableProperties(Named("PanelMainOptions", new TFormPrintObjectProperties)),
      m_cellProperties(Named("PanelOptions", new TFormPrintObjectProperties)),
      m_cellTitle(Named("LabelEigenschaftText", new THeading({}, TTextKind::Caption)))
{
    SetCaption("!!Tabelle konfigurieren...");
    auto* panels = new TSplitter(Qt::Vertical);
    panels->setChildrenCollapsible(false);
    // The cast gives the braced list a single element type, as the other two are plain QWidget
    // pointers. The stored heights follow this order.
    for (QWidget* panel : {MakeTablePanel(), static_cast<QWidget*>(m_grid), MakeCellPanel()})
        panels->addWidget(panel);
    if (!PanelHeights().isEmpty())
        panels->setSizes(PanelHeights());
    connect(panels, &QSplitter::splitterMoved, this, [panels] { PanelHeights() = panels->sizes(); });
    MakeTightLayout<QVBoxLayout>(this)->addWidget(panels);

    ConnectGrid();
    m_tableProperties->SetPrintObject(table);
    // A repaint is enough here. RefreshValues would reset the grid and fill the very property list
    // in which the user is still typing.
    for (TFormPrintObjectProperties* properties : {m_tableProperties, m_cellProperties})
        connect(properties, &TPrintPropertyForm::OnChange, this, [this] {
            m_grid->viewport()->update();
            DoChange();
        });
    // Comes last because it needs all controls, and the connections of the grid, to exist.
    RefreshValues();
}

TNqFloatSpinEdit* TFormPrintPropertyDlgTableConfig::MakeCount(const QString& name, int minimum)
{
    constexpr int maximum = 99;
    auto* count = Named(name, new TNqFloatSpinEdit);
    count->SetNumberRange({.minimum = double(minimum), .maximum = maximum});
    // Connected only after the range is set: raising the minimum to 1 can change the value from 0,
    // and TakeCounts would then run while later members are not yet constructed.
    connect(count, &QDoubleSpinBox::valueChanged, this, &TFormPrintPropertyDlgTableConfig::TakeCounts);
    return count;
}

QWidget* TFormPrintPropertyDlgTableConfig::MakeTablePanel()
{
    auto* panel = new QWidget;
    auto* sides = MakeTightLayout<QHBoxLayout>(panel, Scaled(16));
    auto* counts = new QFormLayout;
    counts->setContentsMargins(Scaled(12), Scaled(8), 0, Scaled(8));
    counts->addRow("!!Überschriften:", m_headerCount);
    counts->addRow("!!Datenzeilen:", m_rowCount);
    counts->addRow("!!Spalten:", m_columnCount);
    sides->addLayout(counts);
    sides->addWidget(m_tableProperties, 1);
    return panel;
}

QWidget* TFormPrintPropertyDlgTableConfig::MakeCellPanel()
{
    auto* panel = new QWidget;
    auto* column = MakeTightLayout<QVBoxLayout>(panel, Scaled(8));
    m_cellTitle->setContentsMargins(Scaled(12), Scaled(8), Scaled(12), 0);
    column->addWidget(m_cellTitle);
    column->addWidget(m_cellProperties, 1);
    return panel;
}

// Relies on the grid having set its model already, since the selection model connected here comes
// into being with it. Refresh only resets that model, so the connections last.
void TFormPrintPropertyDlgTableConfig::ConnectGrid()
{
    connect(m_grid->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &TFormPrintPropertyDlgTableConfig::ShowSelectedCells);
    // Only what was dragged: the grid may not show the other sizes exactly.
    connect(m_grid, &TTableGrid::RowResized, this, [this](int row, int height) {
        // Rows are counted through the whole table, headers first. The grid shows the dragged
        // height already and needs no reload.
        GetTableRow(m_table, row).Height.Value = height;
        m_table.ColumnsChanged();
        DoChange();
    });
    // A single column is as wide as its dialog says.
    connect(m_grid, &TTableGrid::ColumnResized, this, [this](int column, int width) {
        if (m_table.GetColumnCount() == 1)
            return;
        // The attributes are a copy: only the width is replaced, and the others go back as they
        // were.
        TTableColumnAttributes attributes = m_table.GetColumnAttributes(column);
        attributes.width = width;
        m_table.SetColumnAttributes(column, attributes);
        DoChange();
    });

    QHeaderView& columns = *m_grid->horizontalHeader();
    QHeaderView& rows = *m_grid->verticalHeader();
    MakeSectionsMovable(columns, [this](int from, int to) { MoveColumn(from, to); });
    MakeSectionsMovable(rows, [this](int from, int to) { MoveRow(from, to); });
    // Qt also tells double clicks beside the sections, with -1.
    connect(&columns, &QHeaderView::sectionDoubleClicked, this, [this](int column) {
        if (column >= 0)
            EditColumn(column);
    });
    connect(&rows, &QHeaderView::sectionDoubleClicked, this, [this](int row) {
        if (row >= 0)
            EditRow(row);
    });

    // Gives an area a context menu. placeAt turns a point of that area into a place in the table,
    // and a negative row or column, as Qt returns beside the cells and sections, means that no
    // menu opens.
    const auto offerMenu = [this](QWidget& area, const std::function<TTablePlace(const QPoint&)>& placeAt) {
        area.setContextMenuPolicy(Qt::CustomContextMenu);
        connect(&area, &QWidget::customContextMenuRequested, this,
                [this, &area, placeAt](const QPoint& point) {
                    const TTablePlace place = placeAt(point);
                    if (place.row >= 0 && place.column >= 0)
                        ShowMenu(place, area.mapToGlobal(point));
                });
    };
    // The menu belongs to the viewport and not to the grid because indexAt expects viewport
    // coordinates, which do not include the headers.
    offerMenu(*m_grid->viewport(), [this](const QPoint& point) {
        const QModelIndex cell = m_grid->indexAt(point);
        return TTablePlace{TTablePart::Cell, cell.row(), cell.column()};
    });
    offerMenu(columns, [&columns](const QPoint& point) {
        // A column has no row of its own. The 0 only lets the place pass the check for negative
        // numbers.
        return TTablePlace{TTablePart::Column, 0, columns.logicalIndexAt(point)};
    });
    offerMenu(rows, [&rows](const QPoint& point) {
        return TTablePlace{TTablePart::Row, rows.logicalIndexAt(point), 0};
    });
}

void TFormPrintPropertyDlgTableConfig::RefreshValues()
{
    // Without this, setting the first box would run TakeCounts while the others still hold old
    // numbers. With boxes at 0, 1 and 1 and a table of 1 header, 3 data rows and 4 columns, the
    // table would be cut to one data row and one column.
    m_isUpdating = true;
    m_headerCount->setValue(m_table.Headers.GetRowCount());
    m_rowCount->setValue(m_table.Rows.GetRowCount());
    m_columnCount->setValue(m_table.GetColumnCount());
    m_isUpdating = false;

    // Read before the reset, which clears the current cell. At the first call it is invalid, and
    // its -1 and -1 lead SelectCell to the cell at 0, 0. If row 6 was current and only 5 rows are
    // left, row 4 is selected.
    const QModelIndex current = m_grid->currentIndex();
    m_grid->Refresh();
    m_table.ColumnsChanged();
    m_grid->SelectCell(current.row(), current.column());
    m_tableProperties->RefreshValues();
    // The cell properties are given pointers to cells, so they must get those of the present
    // selection once rows or columns may have gone.
    ShowSelectedCells();
}

void TFormPrintPropertyDlgTableConfig::TableChanged()
{
    RefreshValues();
    DoChange();
}

// Runs when any of the three boxes changes and takes over all three numbers, so the boxes must
// agree with the table beforehand.
void TFormPrintPropertyDlgTableConfig::TakeCounts()
{
    if (m_isUpdating)
        return;
    m_table.Headers.SetRowCount(m_headerCount->WholeNumber());
    m_table.Rows.SetRowCount(m_rowCount->WholeNumber());
    SetTableColumnCount(m_table, m_columnCount->WholeNumber());
    TableChanged();
}

void TFormPrintPropertyDlgTableConfig::ShowSelectedCells()
{
    const QList<QPoint> places = m_grid->SelectedCells();
    QList<TPrintConfigBaseObject*> cells;
    // In these points x is the column and y the row.
    for (const QPoint& place : places)
        cells += &GetTableRow(m_table, place.y()).GetCell(place.x());
    m_cellProperties->SetPrintObjects(cells);
    m_cellTitle->setText(CellTitle(places));
}

QString TFormPrintPropertyDlgTableConfig::CellTitle(const QList<QPoint>& cells) const
{
    const int headers = m_table.Headers.GetRowCount();
    QString title = TranslateText("!!Eigenschaften für Zelle:");
    if (cells.size() == 1) {
        const int row = cells.first().y();
        const QString format = row < headers ? QString("!!Überschrift (Zeile: %s, Spalte: %s)")
                                             : "!!Datenzelle (Zeile: %s, Spalte: %s)";
        return title + u' ' +
               WideFormat(TranslateText(format),
                          {QString::number(row < headers ? row + 1 : row - headers + 1),
                           QString::number(cells.first().x() + 1)});
    }
    // Several cells are listed as row and column, counted from 1 through the whole table, so the
    // headers count too: the first two cells of the top row give "(1,1) (1,2)".
    for (const QPoint& cell : cells)
        title += " (" + QString::number(cell.y() + 1) + u',' + QString::number(cell.x() + 1) + u')';
    return title;
}

void TFormPrintPropertyDlgTableConfig::EditColumn(int column)
{
    // The dialog works on a copy, so cancelling it leaves the table as it was.
    TTableColumnAttributes attributes = m_table.GetColumnAttributes(column);
    if (!ShowColumnPropertiesDialog(attributes,
                                    m_table.IsInchSystem() ? TMassSystem::Inch : TMassSystem::Centimetre,
                                    m_table.OffersMatrixColumns()))
        return;
    m_table.SetColumnAttributes(column, attributes);
    TableChanged();
}

void TFormPrintPropertyDlgTableConfig::EditRow(int row)
{
    if (ShowRowPropertiesDialog(GetTableRow(m_table, row)))
        TableChanged();
}

void TFormPrintPropertyDlgTableConfig::MoveColumn(int from, int to)
{
    // Exchanges neighbours step by step, so the columns in between keep their order. Moving 1 to 3
    // in A B C D gives A C B D and then A C D B. Equal positions exchange nothing.
    for (int step = from < to ? 1 : -1, at = from; at != to; at += step)
        m_table.ExchangeColumns(at, at + step);
    TableChanged();
}

// A row stays among those of its kind.
void TFormPrintPropertyDlgTableConfig::MoveRow(int from, int to)
{
    const int headers = m_table.Headers.GetRowCount();
    TPrintTableObjectRows& rows = from < headers ? m_table.Headers : m_table.Rows;
    const int first = from < headers ? 0 : headers;
    // With 2 headers and 4 data rows, dragging row 3 to 0 means child 1 to -2, which is clamped to
    // 0: it becomes the first data row and not a header.
    rows.MoveChild(from - first, std::clamp(to - first, 0, rows.GetRowCount() - 1));
    TableChanged();
}

// The commands refer to local variables of this method. That works because exec returns only after
// the menu has closed.
void TFormPrintPropertyDlgTableConfig::ShowMenu(const TTablePlace& place, const QPoint& onScreen)
{
    QMenu menu;
    const auto add = [&](const QString& name, const QString& caption, const std::function<void()>& run) {
        return AddCommand(menu, name, TranslateText(caption), this, [this, run] {
            m_table.ColumnsChanged();
            run();
        });
    };
    const auto copy = [&] { Clipboard().Copy(m_table, place); };
    const auto remove = [&] {
        DeleteTablePart(m_table, place);
        TableChanged();
    };
    // Only whole rows and columns can be cut or deleted. A single cell can just be copied or
    // pasted over.
    if (place.part != TTablePart::Cell)
        add("MenuCut", "!!Ausschneiden", [&] {
            // Copying must come first, as the part is gone from the table afterwards.
            copy();
            remove();
        });
    add("MenuCopy", "!!Kopieren", copy);
    add("MenuPaste", "!!Einfügen", [&] {
        Clipboard().Paste(m_table, place);
        TableChanged();
    })->setEnabled(Clipboard().CanPaste(place.part));
    if (place.part != TTablePart::Cell)
        add("MenuDelete", "!!Löschen", remove);
    menu.exec(onScreen);
}
