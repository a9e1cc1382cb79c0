// TNqStringGrid: every table and every tree of the program. It keeps the texts of its rows or asks for them.
// Beside it stand grid_texts.h (for the clipboard), grid_hints.h, grid_drag_and_drop.h and grid_tools.h.
#pragma once

#include "interface/edits/inplace_editor.h"
#include "interface/grid/grid_types.h"
#include "interface/grid/typed_text.h"

#include <QTreeView>

class TNqGridCells;
class TNqGridDragAndDrop;
class TNqGridEditing;
class TNqGridHints;
class TNqStringGridHeader;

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
    std::function<bool(const TNqGridItem& row)> IsSecondary;  // what is typed finds other rows first
    // What it paints comes over the cell.
    std::function<void(QPainter& painter, const QRect& cell, TNqGridItem& row, int column)> OnItemDraw;
    void SetOnHtmlImageNeeded(THtmlRenderer::TPictureSource pictures);
    QString TextOf(TNqGridItem& item, int column) const;  // asked for or stored
    QColor LineColor;  // between the rows of a table; see SetGridLineColors

    // Sorting. The header marks the column; -1 is none.
    void SetSortMark(int column, Qt::SortOrder order);
    void Sort();
    // Below 0: a stands above b. 0: their texts decide.
    std::function<int(TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order)> OnCompareItemsEx;

    // Trees
    void UseTreeLook();  // for finding the way: grey ground, no lines, the current row tinted and bold
    void Expand(TNqGridItem& item, bool expand = true);
    bool IsExpanded(const TNqGridItem& item) const;
    std::function<void(TNqGridItem& parent)> OnChildrenNeeded;  // see SetChildrenUnknown

    // Selection. The focused row is always selected; with SetMultiSelect, others can be too.
    void SetMultiSelect(bool isMultiSelect);  // on at first
    int GetSelectedRow() const;               // the focused one; -1 when there is none
    void SelectRow(int row);                  // alone, and scrolls to it
    void SelectNearestRow(int row);           // none in an empty grid
    void GoOnBesideDeleted(int row);  // with the focus: on its button, the next key would delete another row
    TNqGridItem* GetSelectedItem() const;
    void SelectItem(TNqGridItem* item);
    QList<TNqGridItem*> SelectedItems() const;  // from top to bottom
    bool IsSelected(const TNqGridItem& item) const;
    void SetSelected(TNqGridItem& item, bool isSelected);  // leaves the others and the focus alone
    void SetSelected(const QList<TNqGridItem*>& items, bool isSelected);  // much quicker than one by one
    std::function<bool(TNqGridItem& next)> OnChanging;                    // false: the user may not go there

    // Editing. setEditTriggers(NoEditTriggers) makes the whole grid read-only.
    std::function<TInplaceEditor(TNqGridItem& row, int column)> OnEditorNeeded;  // none: stays as it is
    bool EditCell(TNqGridItem& item, int column);
    // Enter then leads from cell to cell, to the row's end. Esc in the first one takes the row back.
    bool EditNewRow(TNqGridItem& item, int column, const std::function<void()>& takeBack = {});
    bool FinishEditing();  // takes the value; false when it was refused

    // Places
    TNqGridSpot SpotAt(const QPoint& point) const;  // of the viewport
    bool IsGridItemInView(const TNqGridItem& item) const;
    void MakeVisible(const TNqGridItem& item);
    int CellWidth(TNqGridItem& item, int column) const;  // that shows all of it
    int sizeHintForColumn(int column) const override;    // of the rows on screen
    void ShowWholeNumbers();  // in columns that are wide enough: 513,600 must not look like 51,360
    QPoint GetGridPressPoint() const { return m_pressPoint; }

    TNqGridHints& Hints() { return *m_hints; }
    TNqGridDragAndDrop& DragAndDrop() { return *m_dragAndDrop; }

signals:
    void SelectionChanged();  // once, when all of a change is done
    void CellClicked(const TNqGridSpot& spot, Qt::KeyboardModifiers modifiers);
    void CellActivated(const TNqGridSpot& spot);  // by a double click, or by Enter: then column is -1
    void CellPointed(const TNqGridSpot& spot);    // the mouse moves over it
    void NumberNotFound(const QString& typed);    // that ended with Enter, as scanners do
    void Collapsed(TNqGridItem& item);
    void HeaderClicked(int column);
    void HeaderMouseMove(const QMouseEvent& event);
    void ColumnResized(int column);                      // by the user
    void FilterChanged(int column, bool isLeftByClick);  // by the user, with Enter or a click elsewhere

protected:
    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override;
    void changeEvent(QEvent* event) override;
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                 const QModelIndex& index) const override;
    void keyboardSearch(const QString& typed) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
    void startDrag(Qt::DropActions actions) override;

private:
    friend class TNqGridCells;
    friend class TNqGridEditing;
    friend class TNqGridHints;
    friend class TNqGridItem;
    friend class TNqGridModel;

    void ArrangeColumns();
    int LeastWidthOf(const TNqGridColumn& column) const;
    bool IsInNumbersToFill(TNqGridItem& item) const;  // and there are more of them below
    int NextColumn(int column, int step) const;       // that is visible; -1 or their number at the ends
    int NextToEdit(const QModelIndex& row, int column, int step) const;  // the same, of those that can be
    int FocusedColumn() const;                                           // -1 when none is visible
    QList<QList<int>> ColumnsToSearch(const QString& typed, TNqGridItem& start) const;
    int ColumnWithText(TNqGridItem& item) const;
    void BecomeTree();
    void NoteTurnedBranch(const QModelIndex& branch);
    void TellTurnedBranches(bool isByUser);
    void ScrollToNode(TNqGridItem& node);
    bool OutlivesEditing(const TNqGridItem& item);  // ends it
    void DeleteRows(TNqGridItem& parent, int first, int count);
    void ShowOrHide(const TNqGridItem& item);

    int IndentationOf(const TNqGridItem& item) const;
    void PaintFocus(QPainter& painter, const QRect& row) const;
    void TellFailureLater() const;

    QSet<TNqGridItem*> SetOfSelected() const;
    void TellSelectionLater();
    bool MayGoTo(const QModelIndex& next) const;
    bool IsExpandButton(const QPoint& point) const;
    bool HasFocusedItem(const TNqGridSpot& spot) const;
    void GoToNextCell(int key);

    TNqGridModel* m_model;
    TNqStringGridHeader* m_header;
    std::unique_ptr<TNqGridCells> m_cells;
    TNqGridEditing* m_editing;
    TNqGridHints* m_hints;
    TNqGridDragAndDrop* m_dragAndDrop;

    QList<TNqGridColumn> m_columns;
    QWidget* m_closingEditor = nullptr;
    bool m_isArranging = false;  // the columns change, but not by the user
    int m_sortColumn = -1;
    Qt::SortOrder m_sortOrder = Qt::AscendingOrder;
    bool m_isFiltered = true;
    bool m_hasTreeLook = false;
    QList<QPersistentModelIndex> m_turnedBranches;  // expanded or collapsed, and not yet told

    mutable bool m_hasFailed = false;
    bool m_isSelectionToTell = false;
    int m_paintedMouseY = INT_MIN;
    QPoint m_pressPoint;
    bool m_isMouseInUse = false;  // and not the keyboard
    TTypedText m_typed;
    QPersistentModelIndex m_rowBeforeTyping;
    QPersistentModelIndex m_newRow;          // see EditNewRow
    std::function<void()> m_takeBackNewRow;  // none once another cell is edited
    bool m_isTypedInVain = false;
};
