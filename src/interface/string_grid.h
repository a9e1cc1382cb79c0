// TNqStringGrid: every table and every tree of the program. It keeps the texts of its rows or asks for them.
#pragma once

#include "foundation/sort_object.h"
#include "foundation/string_table.h"
#include "interface/grid_item.h"
#include "interface/html_renderer.h"
#include "interface/inplace_editor.h"

#include <QElapsedTimer>
#include <QIcon>
#include <QTreeView>

class QMimeData;
class TFlyer;
class TNqGridCells;
class TNqGridEditing;
class TNqStringGridHeader;

enum class TNqFieldKind
{
    Text,
    Number,   // at the right
    Boolean,  // a check box for texts such as "1" and "0"
};

struct TNqGridColumn
{
    QString caption = {};  // this and the hint may be "!!" texts
    int width = 100;       // in pixels
    TNqFieldKind kind = TNqFieldKind::Text;
    Qt::Alignment alignment = {};  // none: as the kind wants it
    bool isVisible = true;
    bool stretches = false;  // takes the room that the others leave
    bool isEditable = false;
    std::optional<TSortKind> sortKind = {};  // how a click on the caption sorts; none: it doesn't
    bool canFilter = false;                  // the user can enter a filter below the caption
    QString filter = {};
    QString hint = {};

    Qt::Alignment AlignmentOfTexts() const;
};

struct TNqCellStyle
{
    QFont font;
    QColor color = {};                   // none: what can be read on the background
    QColor background = {};              // none: the grid's
    std::optional<bool> isChecked = {};  // a check box
    QList<QIcon> icons = {};             // between the check box and the text
};

// What lies under a point of the grid.
struct TNqGridSpot
{
    TNqGridItem* item = nullptr;  // none beside the rows
    int column = -1;
    bool isCheckBox = false;
    int icon = -1;        // which of the cell's icons
    THtmlSpot html = {};  // the link or picture in the cell's text
};

class TNqStringGrid : public QTreeView
{
    Q_OBJECT

public:
    explicit TNqStringGrid(QWidget* parent = nullptr);  // with one column and no header
    ~TNqStringGrid() override;

    // Columns. The header shows when one of them has a caption.
    const QList<TNqGridColumn>& Columns() const { return m_columns; }
    void SetColumns(const QList<TNqGridColumn>& columns);
    void SetColumn(int column, const TNqGridColumn& settings);
    void SetColumnFieldKind(int column, TNqFieldKind kind);

    // Rows. Only those of the first level have numbers. A wrong number is a std::out_of_range.
    int RowCount() const;
    void SetRowCount(int count);
    TNqGridItem& Row(int row) const;
    TNqGridItem& AddItem(const QStringList& texts = {}, TNqGridItem* parent = nullptr);
    void DeleteItem(TNqGridItem& item);
    void DeleteChildren(TNqGridItem& item);
    QList<TNqGridItem*> Items() const;            // all, from top to bottom
    void SetFilteredVisibility(bool isFiltered);  // false: hidden rows show too
    void Refresh();                               // when the callbacks have something new to say

    // Texts and looks that are not stored here. They are asked for whenever a cell is painted.
    std::function<QString(TNqGridItem& row, int column)> OnTextNeeded;
    std::function<void(TNqGridItem& row, int column, TNqCellStyle& style)> OnStyleNeeded;
    // What it paints comes over the cell.
    std::function<void(QPainter& painter, const QRect& cell, TNqGridItem& row, int column)> OnItemDraw;
    void SetOnHtmlImageNeeded(THtmlRenderer::TPictureSource pictures);
    QColor LineColor;  // between the cells of a table; see SetGridLineColors

    // Sorting. The header marks the column; -1 is none.
    void SetSortMark(int column, Qt::SortOrder order);
    void Sort();
    // Below 0: a stands above b. 0: their texts decide.
    std::function<int(TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order)> OnCompareItemsEx;

    // Trees
    void Expand(TNqGridItem& item, bool expand = true);
    bool IsExpanded(const TNqGridItem& item) const;
    std::function<void(TNqGridItem& parent)> OnChildrenNeeded;  // see SetChildrenUnknown

    // One row has the focus. It is selected, and others can be too.
    void SetMultiSelect(bool isMultiSelect);  // on at first
    int GetSelectedRow() const;               // the focused one; -1 when there is none
    void SelectRow(int row);                  // alone, and scrolls to it
    TNqGridItem* GetSelectedItem() const;
    void SelectItem(TNqGridItem* item);
    QList<TNqGridItem*> SelectedItems() const;  // from top to bottom
    bool IsSelected(const TNqGridItem& item) const;
    void SetSelected(TNqGridItem& item, bool isSelected);  // leaves the others and the focus alone
    std::function<bool(TNqGridItem& next)> OnChanging;     // false: the user may not go there

    // Editing. setEditTriggers(NoEditTriggers) makes the whole grid read-only.
    std::function<TInplaceEditor(TNqGridItem& row, int column)> OnEditorNeeded;  // none: stays as it is
    bool EditCell(TNqGridItem& item, int column);
    bool FinishEditing();  // takes the value; false when it was refused

    // Hints, when the mouse rests on a cell: what OnCellHint says, else the whole of a text that is cut.
    void SetCellHints(bool isOn);
    std::function<T2DStringArray(const TNqGridSpot& spot)> OnCellHint;  // labels and values

    // Places
    TNqGridSpot SpotAt(const QPoint& point) const;  // of the viewport
    bool IsGridItemInView(const TNqGridItem& item) const;
    void MakeVisible(const TNqGridItem& item);
    int CellWidth(TNqGridItem& item, int column) const;  // that shows all of it
    QPoint GetGridPressPoint() const { return m_pressPoint; }

    // Texts for other programs. Hidden columns are left out; stripped texts are never HTML.
    QString TextOf(TNqGridItem& item, int column) const;  // also of a hidden column
    QString GetCellText(TNqGridItem& item, int column, bool stripHtml = false) const;
    QString GetRowsText(const QString& separator, bool withHeader, bool stripHtml, bool selectedOnly) const;
    QString GetColumnText(int column, bool selectedOnly, bool stripHtml) const;
    void CopySelectedRowsToClipboard(bool withHeader, bool stripHtml) const;
    void CopyAllRowsToClipboard(bool withHeader, bool stripHtml) const;
    void CopyColumnToClipboard(int column, bool selectedOnly, bool stripHtml) const;
    void CopyCellToClipboard(int column, bool stripHtml) const;           // of the focused row
    void CopyGridCellAtPoint(const QPoint& point, bool stripHtml) const;  // the column there, the focused row
    // With a caption line, and without a line end after the last row
    QString GetGridText(int firstColumn, const QString& separator, bool includeHidden, bool stripHtml) const;
    void CopyGridRowsToClipboard(int firstColumn, bool includeHidden, bool stripHtml) const;
    T2DStringArray GridToStringArray(bool stripHtml) const;

    // Selected rows that are dragged away, and what is dropped on the grid
    std::function<QMimeData*()> OnStartDrag;
    std::function<Qt::DropAction(const QMimeData& data, const TNqGridSpot& spot)> OnTargetDrag;
    std::function<void(const QMimeData& data, const TNqGridSpot& spot)> OnTargetDrop;

signals:
    void SelectionChanged();  // once, when all of a change is done
    void CellClicked(const TNqGridSpot& spot, Qt::KeyboardModifiers modifiers);
    void CellActivated(const TNqGridSpot& spot);  // by a double click, or by Enter: then column is -1
    void CellPointed(const TNqGridSpot& spot);    // the mouse moves over it
    void Collapsed(TNqGridItem& item);
    void HeaderClicked(int column);
    void HeaderMouseMove(const QMouseEvent& event);
    void ColumnResized(int column);  // by the user
    void FilterChanged(int column);  // by the user

protected:
    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override;
    int sizeHintForColumn(int column) const override;
    void changeEvent(QEvent* event) override;
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                 const QModelIndex& index) const override;
    void dropEvent(QDropEvent* event) override;
    void keyboardSearch(const QString& typed) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
    void startDrag(Qt::DropActions actions) override;

private:
    friend class TNqGridEditing;
    friend class TNqGridItem;
    friend class TNqGridModel;

    void ArrangeColumns();
    int NextColumn(int column, int step) const;  // that is visible; -1 or their number at the ends
    int FocusedColumn() const;                   // -1 when none is visible
    int ColumnWithText(TNqGridItem& item) const;
    void BecomeTree();
    bool OutlivesEditing(const TNqGridItem& item);  // ends it
    void DeleteRows(TNqGridItem& parent, int first, int count);
    void ShowOrHide(const TNqGridItem& item);

    int IndentationOf(const TNqGridItem& item) const;
    void PaintFocus(QPainter& painter, const QRect& row) const;
    void TellFailureLater() const;
    T2DStringArray HintOf(const TNqGridSpot& spot) const;
    void ShowHint(const QPoint& point);

    void TellSelectionLater();
    bool MayGoTo(const QModelIndex& next) const;
    bool IsExpandButton(const QPoint& point) const;
    bool HasFocusedItem(const TNqGridSpot& spot) const;
    bool AllowsDrop(QDropEvent& event) const;
    void GoToNextCell(int key);

    TNqGridModel* m_model;
    TNqStringGridHeader* m_header;
    std::unique_ptr<TNqGridCells> m_cells;
    TNqGridEditing* m_editing;
    TFlyer* m_hint;

    QList<TNqGridColumn> m_columns;
    bool m_isArranging = false;  // the columns change, but not by the user
    int m_sortColumn = -1;
    Qt::SortOrder m_sortOrder = Qt::AscendingOrder;
    bool m_isFiltered = true;
    bool m_hasCellHints = true;
    T2DStringArray m_shownHint;

    mutable bool m_hasFailed = false;
    bool m_isSelectionToTell = false;
    QPoint m_pressPoint;
    QString m_typed;  // to search for
    QElapsedTimer m_lastTyped;
};
