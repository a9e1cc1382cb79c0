/*
 * Drives the string grid as a user would, with real mouse and key events on a shown window, and
 * checks what it then holds, selects, paints or reports. Most tests fill a small grid whose rows
 * can be told apart by one letter, so that a whole selection or order is compared as one short
 * string. Callbacks and signal handlers stand in for the owner of the grid: they refuse a change,
 * rebuild the rows in mid-action, supply children or throw. Painting, deferred signals and timers
 * need the event loop, so such tests process events or wait before they compare.
 */
#include "interface/grid/string_grid.h"

#include "foundation/system/errors.h"
#include "interface/forms/flyer.h"
#include "interface/forms/form.h"
#include "interface/grid/grid_drag_and_drop.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/grid_texts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QClipboard>
#include <QHeaderView>
#include <QMimeData>
#include <QPushButton>
#include <QScopeGuard>
#include <QScrollBar>

namespace {

// A table with a letter and a number in each row.
class TLetterGrid : public TNqStringGrid
{
public:
    // The grid must be shown, active and focused before a test begins, since key events go to the
    // focused widget and places are taken from the laid-out rows.
    explicit TLetterGrid(const QString& letters = "abcdefgh")
    {
        SetColumns({{.caption = "Letter", .sortKind = TSortKind::Text, .canFilter = true},
                    {.caption = "Number",
                     .kind = TNqFieldKind::Number,
                     .isEditable = true,
                     .sortKind = TSortKind::Number}});
        // The numbers run against the letters: with eight rows, a gets 8 and h gets 1. Sorting by
        // one column thus reverses the other, and column 1 reads "87654321" at the start.
        for (int i = 0; i < letters.size(); ++i)
            AddItem({letters[i], QString::number(letters.size() - i)});
        resize(400, 400);
        show();
        setFocus();
        static_cast<void>(QTest::qWaitForWindowActive(this));
    }

    // Gives viewport coordinates, so events for this place belong to the viewport. It reaches
    // top-level rows alone, and must be asked anew after scrolling, sorting or a change of the
    // header's height.
    QPoint Place(int row, int column = 0) const { return visualRect(model()->index(row, column)).center(); }

    void Click(int row, Qt::KeyboardModifiers modifiers = {}, int column = 0)
    {
        QTest::mouseClick(viewport(), Qt::LeftButton, modifiers, Place(row, column));
    }

    // Counts from the left edge of the column, as scrolled. Ten pixels down is still within the
    // caption, while the distance from the left decides between the caption and the filter button
    // near 85.
    void ClickHeader(int column, int fromLeft)
    {
        const int left = header()->sectionViewportPosition(column);
        QTest::mouseClick(header()->viewport(), Qt::LeftButton, {}, {left + fromLeft, 10});
    }

    // The letters of the selected rows, the focused one in capitals.
    QString Selection() const
    {
        // Letters come in the order of the rows, not of the clicks. If the focused row isn't
        // selected, no letter is a capital, which tells "cef" from "ceF".
        QString letters;
        for (TNqGridItem* item : SelectedItems())
            letters += item == GetSelectedItem() ? item->GetText().toUpper() : item->GetText();
        return letters;
    }

    QString Texts(int column = 0) const
    {
        QString texts;
        for (TNqGridItem* item : Items())
            texts += item->GetText(column);
        return texts;
    }
};

}  // namespace

// Qt Test runs the private slots one by one and calls a slot ending in _data first, to get the
// rows for the slot of the same name. Each test builds its own grid, so none depends on the order.
class TStringGridTest : public QObject
{
    Q_OBJECT

private slots:
    void SelectsByMouseAndKeys_data();
    void SelectsByMouseAndKeys();
    void KeepsToRefusedChange();
    void BearsOwnerWhoFillsItAnew_data();
    void BearsOwnerWhoFillsItAnew();
    void ClickLeadsFromEditorToEditor();
    void SearchesFromARowWithoutTexts();
    void WidensColumnsOfNumbersUnlessTheUserHasNarrowedThem();
    void TextsGiveWayWhereRoomIsShort();
    void TakesWhatIsTypedRightBehindAClick();
    void EnterGoesDownAColumnOfNumbers();
    void ForgetsFocusOfDeletedRow();
    void BearsMissingColumns();
    void BearsFewerColumnsInBranch();
    void SelectsManyRows();
    void FillsItsWidth();
    void WrapsTextsInsteadOfWidening();
    void StaysAtItsColumns();
    void BringsDeepNodeIntoView();
    void SettlesWhenWidestRowPeeksUp();
    void ShowsFocusAndBeingDisabled();
    void LeavesNothingOfFormerFocus();
    void PutsOutRowThatMouseHasLeft();
    void KeepsLineIconsReadable();
    void FindsByFirstLetters();
    void SortsByCaption();
    void SortsWithMarkerRowAtTheEnd();
    void HidesRows();
    void FiltersInHeader();
    void KeepsRowsInPlaceWhileClickLeavesFilter();
    void LoadsChildrenWhenExpanded();
    void TellsExpandButtonFromRow();
    void MovesFocusToCollapsedNode();
    void CopiesVisibleTexts();
    void TellsWhatLiesUnderMouse();
    void ShowsHints();
    void TellsFailureOfCallbackOnce();
    void TakesWhatIsDropped();
};

using TAction = std::function<void(TLetterGrid&)>;

void TStringGridTest::SelectsByMouseAndKeys_data()
{
    QTest::addColumn<TAction>("act");
    QTest::addColumn<QString>("selection");

    // Each row is one user action and the selection it must lead to, starting from row 2, which is
    // "C".
    const auto row = [](const char* name, const QString& selection, const TAction& act) {
        QTest::newRow(name) << act << selection;
    };
    row("click", "E", [](auto& grid) { grid.Click(4); });
    row("another one", "cE", [](auto& grid) { grid.Click(4, Qt::ControlModifier); });
    row("all to here", "cdeF", [](auto& grid) { grid.Click(5, Qt::ShiftModifier); });
    row("the other way", "Bc", [](auto& grid) {
        // The first click selects c to f. The second starts from c again, not from f, so b and c
        // remain and b has the focus.
        grid.Click(5, Qt::ShiftModifier);
        grid.Click(1, Qt::ShiftModifier);
    });
    row("without one", "cef", [](auto& grid) {
        // Taking d out of "cdeF" moves the focus to d all the same. The focused row is then
        // unselected, and no capital is left in "cef".
        grid.Click(5, Qt::ShiftModifier);
        grid.Click(3, Qt::ControlModifier);
    });
    row("beside the rows", "F", [](auto& grid) {
        // A click right of the last column hits no row, yet it reduces the selection to the
        // focused row.
        grid.Click(5, Qt::ShiftModifier);
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {350, 20});
    });
    row("key", "D", [](auto& grid) { QTest::keyClick(&grid, Qt::Key_Down); });
    row("keys with Shift", "deF", [](auto& grid) {
        QTest::keyClick(&grid, Qt::Key_Down);
        QTest::keyClick(&grid, Qt::Key_Down, Qt::ShiftModifier);
        QTest::keyClick(&grid, Qt::Key_Down, Qt::ShiftModifier);
    });
    row("keys with Ctrl", "cE", [](auto& grid) {
        // With Ctrl the arrows move the focus from c over d to e and leave the selection alone;
        // then the space bar adds e.
        QTest::keyClick(&grid, Qt::Key_Down, Qt::ControlModifier);
        QTest::keyClick(&grid, Qt::Key_Down, Qt::ControlModifier);
        QTest::keyClick(&grid, Qt::Key_Space, Qt::ControlModifier);
    });
    row("last", "H", [](auto& grid) { QTest::keyClick(&grid, Qt::Key_End); });
    row("all", "abCdefgh", [](auto& grid) { QTest::keyClick(&grid, Qt::Key_A, Qt::ControlModifier); });
}

void TStringGridTest::SelectsByMouseAndKeys()
{
    QFETCH(const TAction, act);
    TLetterGrid grid;
    grid.SelectRow(2);
    // Delivers the signal for the row selected above, so that the spy counts what the action
    // causes and nothing else.
    QCoreApplication::processEvents();
    QSignalSpy changes(&grid, &TNqStringGrid::SelectionChanged);
    act(grid);
    QTEST(grid.Selection(), "selection");
    // The signal is deferred to the event loop. An action of several steps, such as three keys, is
    // therefore told once, when the selection has settled.
    QVERIFY(changes.isEmpty());
    QCoreApplication::processEvents();
    QCOMPARE(changes.size(), 1);
}

void TStringGridTest::KeepsToRefusedChange()
{
    TLetterGrid grid;
    grid.SelectRow(2);
    // Rows c and d are now selected and d has the focus.
    grid.Click(3, Qt::ControlModifier);
    QString asked;
    // Notes each row that the grid asks about and refuses it, so the order of the questions can be
    // checked as well.
    grid.OnChanging = [&asked](const TNqGridItem& next) {
        asked += next.GetText();
        return false;
    };
    const QSignalSpy clicks(&grid, &TNqStringGrid::CellClicked);
    grid.Click(4);
    grid.Click(5, Qt::ShiftModifier);
    grid.Click(6, Qt::ControlModifier);
    // A refused click must not be reported as a click on the cell either, whichever modifier was
    // held.
    QVERIFY(clicks.isEmpty());
    QTest::keyClick(&grid, Qt::Key_Up);
    QTest::keyClick(&grid, 'h');
    // Row d has the focus already, so nothing is asked. Of "efgch", e, f and g come from the
    // clicks, c from the arrow up and h from the typed letter. The click does drop c from the
    // selection, which leaves "D".
    grid.Click(3);
    QCOMPARE(asked, "efgch");
    QCOMPARE(grid.Selection(), "D");

    bool isDragged = false;
    grid.DragAndDrop().OnStartDrag = [&isDragged]() -> QMimeData* {
        isDragged = true;
        return nullptr;
    };
    // Pressing on f is refused, so the movement that follows must not drag d, the row that is
    // still selected. Two moves carry the mouse well away from where it was pressed.
    QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, grid.Place(5));
    for (const int row : {6, 7})
        QTest::mouseMove(grid.viewport(), grid.Place(row));
    QTest::mouseRelease(grid.viewport(), Qt::LeftButton, {}, grid.Place(7));
    QVERIFY(!isDragged);
    QCOMPARE(grid.Selection(), "D");
}

void TStringGridTest::BearsOwnerWhoFillsItAnew_data()
{
    QTest::addColumn<TAction>("act");
    const auto row = [](const char* name, const TAction& act) { QTest::newRow(name) << act; };
    // Opens an editor in the number column of row 3 and types into whatever has the focus, which
    // is that editor. Leaving it calls the owner's store callback.
    const auto edit = [](TLetterGrid& grid, const QString& typed) {
        grid.EditCell(grid.Row(3), 1);
        QTest::keyClicks(QApplication::focusWidget(), typed);
    };
    row("key", [](auto& grid) { QTest::keyClick(&grid, Qt::Key_Down); });
    row("letter", [](auto& grid) { QTest::keyClicks(&grid, "f"); });
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Tab})
        row(key == Qt::Key_Tab ? "Tab in a cell" : "arrow in a cell", [=](auto& grid) {
            edit(grid, "");
            QTest::keyClick(QApplication::focusWidget(), key);
        });
    row("another cell", [=](auto& grid) {
        edit(grid, "1");
        // Storing the "1" replaces all rows, so the row asked for is gone before its editor could
        // open, and the call has to report failure.
        QVERIFY(!grid.EditCell(grid.Row(5), 1));
    });
    row("deleted row", [=](auto& grid) {
        edit(grid, "1");
        // The reference to row 5 is taken before the open editor stores its text. Storing destroys
        // that row, so the grid must notice that its argument no longer exists.
        grid.DeleteItem(grid.Row(5));
    });
    row("selected row", [=](auto& grid) {
        edit(grid, "1");
        grid.SelectRow(5);
    });
    row("fewer rows", [=](auto& grid) {
        edit(grid, "1");
        // The editor has to store before rows are cut off. The refill leaves two rows, so setting
        // the count to 2 then removes neither x nor y.
        grid.SetRowCount(2);
    });
    row("check box", [](auto& grid) {
        grid.SetColumnFieldKind(1, TNqFieldKind::Boolean);
        grid.Click(3, {}, 1);
    });
    row("expanded row", [](auto& grid) {
        grid.Row(3).SetChildrenUnknown(true);
        grid.Expand(grid.Row(3));
    });
    for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Plus, Qt::Key_Left, Qt::Key_Minus})
        row(qPrintable("branch by " + QKeySequence(key).toString()), [=](auto& grid) {
            // Left and minus need an open branch to close, so a child is added and brought into
            // view. Right and plus need a closed one whose children have yet to be asked for.
            if (key == Qt::Key_Left || key == Qt::Key_Minus)
                grid.MakeVisible(grid.AddItem({"child"}, &grid.Row(3)));
            else
                grid.Row(3).SetChildrenUnknown(true);
            QTest::keyClick(&grid, key);
        });
    row("branch by mouse", [](auto& grid) {
        grid.Row(3).SetChildrenUnknown(true);
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {20, grid.Place(3).y()});
    });
}

// As one does who saves the row that is left, and reads all rows again.
void TStringGridTest::BearsOwnerWhoFillsItAnew()
{
    // Whatever the action, the callback it sets off destroys every row while the grid is still in
    // the middle of handling the event. Afterwards just the new rows may be there.
    QFETCH(const TAction, act);
    TLetterGrid grid;
    const auto fill = [&grid] {
        grid.SetRowCount(0);
        grid.AddItem({"x"});
        grid.AddItem({"y"});
        return true;
    };
    // Comes before the callbacks are set, or this very change would already refill the grid.
    grid.SelectRow(3);
    // Answers true, so the grid goes on with the change although the row it was heading for has
    // been destroyed.
    grid.OnChanging = [=](const TNqGridItem&) { return fill(); };
    grid.OnChildrenNeeded = [=](const TNqGridItem&) { fill(); };
    connect(&grid, &TNqStringGrid::Collapsed, &grid, fill);
    grid.OnEditorNeeded = [&grid, fill](const TNqGridItem&, int column) {
        return grid.Columns()[column].kind == TNqFieldKind::Boolean
                   ? MakeCheckBoxEditor(false, [=](bool) { return fill(); })
                   : MakeTextEditor("", [=](const QString&) { return fill(); });
    };
    // If a click is reported after the refill, its spot must name a row that exists, not the one
    // that was under the mouse.
    connect(&grid, &TNqStringGrid::CellClicked, &grid,
            [](const TNqGridSpot& spot) { QCOMPARE(spot.item->GetText(), "x"); });
    act(grid);
    QCOMPARE(grid.Texts(), "xy");
}

void TStringGridTest::ClickLeadsFromEditorToEditor()
{
    // Qt warns when a view is told to close an editor that it doesn't own. Any such warning fails
    // the test, even if the texts come out right.
    QTest::failOnWarning(QRegularExpression("closeEditor"));
    TLetterGrid grid;
    connect(&grid, &TNqStringGrid::CellClicked, &grid,
            [&](const TNqGridSpot& spot) { grid.EditCell(*spot.item, spot.column); });
    // Each click closes one editor and has the handler open the next. The return to row 0 checks
    // that a cell can be edited a second time.
    for (const int row : {0, 1, 0}) {
        grid.Click(row, {}, 1);
        QTest::keyClicks(grid.focusWidget(), "9");
    }
    // Moving the current cell ends the last editor and stores its text. Each 9 replaces the whole
    // content, so 8 and 7 become 9 and 9, and "654321" is untouched.
    grid.setCurrentIndex(grid.model()->index(3, 1));
    QCOMPARE(grid.Texts(1), "99654321");
}

void TStringGridTest::SearchesFromARowWithoutTexts()
{
    TLetterGrid grid;
    // The added row stands last, at index 8, and has no text in any column. The search must
    // compare it without fault and go round to c at row 2.
    grid.SelectItem(&grid.AddItem({}));
    QTest::keyClicks(&grid, "c");
    QCOMPARE(grid.GetSelectedRow(), 2);
}

void TStringGridTest::WidensColumnsOfNumbersUnlessTheUserHasNarrowedThem()
{
    TLetterGrid grid;
    grid.SetColumnFieldKind(1, TNqFieldKind::Number);
    grid.Row(7).SetText(1, "HUF 121,513,600.00");
    grid.ShowWholeNumbers();
    const int needed = grid.CellWidth(grid.Row(7), 1);
    QCOMPARE(grid.columnWidth(1), needed);
    // Stands for the user dragging the edge of the column. From then on this width counts, even
    // though the number no longer fits.
    grid.header()->resizeSection(1, needed / 2);
    grid.ShowWholeNumbers();
    QCOMPARE(grid.columnWidth(1), needed / 2);
}

// Numbers hand over what they don't need, and stay whole. What the user has widened stays as wide.
void TStringGridTest::TextsGiveWayWhereRoomIsShort()
{
    TLetterGrid grid;
    // Together the columns want 500 pixels in a window of 400. Price gives up what its longest
    // number doesn't need, and Name takes the rest, so that the header ends exactly at the edge of
    // the viewport.
    grid.SetColumns({{.caption = "Name", .width = 300, .stretches = true},
                     {.caption = "Price", .width = 200, .kind = TNqFieldKind::Number}});
    grid.Row(7).SetText(1, "EUR 513,600.00");
    grid.ShowWholeNumbers();
    QCOMPARE(grid.header()->length(), grid.viewport()->width());
    QCOMPARE(grid.columnWidth(1), grid.CellWidth(grid.Row(7), 1));
    grid.resize(700, 400);
    // With 700 pixels there is room for both, so Price gets its full 200 back; the earlier
    // narrowing must not stick.
    QCOMPARE(grid.columnWidth(1), 200);
    grid.resize(150, 400);  // too narrow in any case
    QCOMPARE(grid.columnWidth(0), 300);
    grid.header()->resizeSection(0, 350);
    grid.resize(400, 400);
    QCOMPARE(grid.columnWidth(0), 350);
}

void TStringGridTest::TakesWhatIsTypedRightBehindAClick()
{
    TLetterGrid grid;
    grid.SelectRow(3);
    grid.Click(3, {}, 1);
    // No events are processed between click and keys, so the editor must have the focus as soon as
    // the click returns. Otherwise the digits would go to the search for rows.
    QTest::keyClicks(QApplication::focusWidget(), "25");
    QVERIFY(grid.FinishEditing());
    // The cell held 5. The typed text replaces it, where adding to it would give "525" or "255".
    QCOMPARE(grid.Row(3).GetText(1), "25");
}

void TStringGridTest::EnterGoesDownAColumnOfNumbers()
{
    TLetterGrid grid;
    grid.SetColumnFieldKind(1, TNqFieldKind::Number);
    grid.EditCell(grid.Row(5), 1);
    for (const int row : {6, 7, 7}) {
        // The event is built by hand because its accepted flag is read after delivery, which a
        // simulated key click wouldn't show.
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        // Has to be read before the key is sent, since the key changes the selected row: from 5 to
        // 6, from 6 to 7, and then it stays at 7.
        const bool isLast = grid.GetSelectedRow() == 7;
        QApplication::sendEvent(QApplication::focusWidget(), &enter);
        QCOMPARE(grid.GetSelectedRow(), row);
        QCOMPARE(enter.isAccepted(), !isLast);  // then it reaches the window's button
    }
}

void TStringGridTest::ForgetsFocusOfDeletedRow()
{
    TLetterGrid grid;
    grid.SelectRow(2);
    grid.DeleteItem(grid.Row(1));
    // The focus belongs to the row, not to its index: with b gone, c moves up from 2 to 1.
    QCOMPARE(grid.GetSelectedRow(), 1);
    grid.DeleteItem(grid.Row(1));
    // Deleting the focused row itself leaves no row selected; no neighbour takes over.
    QCOMPARE(grid.GetSelectedRow(), -1);
    QCOMPARE(grid.Selection(), "");
    // The valid indices end at RowCount() - 1. Even -1, which GetSelectedRow returns for no row,
    // can't be passed to SelectRow.
    for (const int row : {-1, grid.RowCount()})
        QVERIFY_EXCEPTION_THROWN(grid.SelectRow(row), std::out_of_range);
    grid.SetRowCount(0);
    QTest::keyClick(&grid, Qt::Key_Down);
    QCOMPARE(grid.GetSelectedRow(), -1);
}

void TStringGridTest::BearsMissingColumns()
{
    TLetterGrid grid;
    grid.SelectRow(2);
    grid.SetColumns({{.isVisible = false}});
    // The first pass runs with one hidden column, the second with no column at all. Painting,
    // selecting, typing and clicking must get by without a visible cell in both.
    for (int i = 0; i < 2; ++i) {
        grid.grab();
        grid.SelectRow(1);
        QTest::keyClicks(&grid, "b");
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {5, 5});
        grid.SetColumns({});
    }
    // Eight rows and the line of captions give nine line ends, with nothing between them.
    QCOMPARE(GetRowsText(grid, "\t", true, true, false), QString("\r\n").repeated(9));
}

void TStringGridTest::BearsFewerColumnsInBranch()
{
    TLetterGrid grid;
    grid.EditCell(grid.AddItem({"x"}, &grid.Row(0)), 1);
    // A persistent index is kept up to date by the model, as a view does for a cell it remembers.
    // This one points at the child x, while the current cell is in column 1.
    const QPersistentModelIndex underMouse = grid.currentIndex().siblingAtColumn(0);
    // One column is left, so the column of the current cell vanishes while its editor is open. The
    // focus must stay with the row x.
    grid.SetColumns({{}});
    grid.setFocus();
    grid.grab();
    QCOMPARE(grid.Selection(), "X");
    grid.SelectRow(1);
    grid.DeleteChildren(grid.Row(0));
    // The index turns invalid if the model announces the removal of children properly. Otherwise
    // it would still point to a destroyed row.
    QVERIFY(!underMouse.isValid());
}

void TStringGridTest::SelectsManyRows()
{
    TLetterGrid grid;
    TNqGridItem& child = grid.AddItem({"x"}, &grid.Row(0));
    grid.SelectRow(2);
    // The rows are given out of order and include a child. They join the selection without
    // clearing it or moving the focus, hence "axCdeh" with c still in capitals.
    grid.SetSelected({&grid.Row(7), &child, &grid.Row(3), &grid.Row(4), &grid.Row(0)}, true);
    QCOMPARE(grid.Selection(), "axCdeh");
    // Row f isn't selected, so taking it out changes nothing, and d is the one letter that goes.
    grid.SetSelected({&grid.Row(3), &grid.Row(5)}, false);
    QCOMPARE(grid.Selection(), "axCeh");
}

void TStringGridTest::FillsItsWidth()
{
    TLetterGrid grid;
    // The fixed widths of 20 and 5 are kept as given, however small, and the third column takes
    // what remains of the viewport.
    grid.SetColumns({{.caption = "!", .width = 20}, {.width = 5}, {.stretches = true}});
    QCOMPARE(grid.columnWidth(0), 20);
    QCOMPARE(grid.header()->length(), grid.viewport()->width());
}

void TStringGridTest::WrapsTextsInsteadOfWidening()
{
    TNqStringGrid grid;
    grid.SetColumns({{}, {.stretches = true}});
    // Rows with more than one line may wrap. Both rows below are such rows, but a picture has
    // nowhere to break.
    grid.OnStyleNeeded = [](TNqGridItem& row, int, TNqCellStyle& style) {
        style.wraps = row.LineCount() > 1;
    };
    grid.SetOnHtmlImageNeeded([](const QString&) { return QPixmap(700, 40); });
    // On one line, the 500 characters would be far wider than the window. Wrapped, they leave the
    // header exactly as wide as the viewport.
    grid.AddItem({"Note", QString("long ").repeated(100)}).SetLineCount(12);
    grid.resize(500, 400);
    grid.show();
    // The widths are settled in the event loop, after the row has been added and the window shown.
    QTest::qWait(10);
    QCOMPARE(grid.header()->length(), grid.viewport()->width());

    grid.AddItem({"Picture", "<html><img src=\"wide\"></html>"}).SetLineCount(3);
    QTest::qWait(10);
    // The picture is 700 pixels wide and can't be wrapped, so here the column does grow, beyond
    // the window of 500.
    QCOMPARE_GT(grid.columnWidth(1), 700);
}

void TStringGridTest::StaysAtItsColumns()
{
    TLetterGrid grid("abcdefghijklmnopqrstuvwxyz");
    // Two columns of 300 pixels in a window of 400 leave something to scroll sideways, and 26 rows
    // leave something to scroll down.
    grid.SetColumns({{.width = 300, .sortKind = TSortKind::Text}, {.width = 300, .isEditable = true}});
    grid.SelectRow(0);
    QScrollBar& bar = *grid.horizontalScrollBar();
    bar.setValue(150);
    QTest::keyClick(&grid, Qt::Key_End);
    // The last row must come into view by scrolling down alone. The same holds for sorting and for
    // MakeVisible, so the bar still stands at 150 afterwards.
    QVERIFY(grid.IsGridItemInView(grid.Row(25)));
    grid.SetSortMark(0, Qt::DescendingOrder);
    grid.Sort();
    grid.MakeVisible(grid.Row(20));
    QCOMPARE(bar.value(), 150);

    // The row has no children to open, so the arrow goes to column 1. That ends at 600, the right
    // edge of all columns, and is in full view at the far end of the bar.
    QTest::keyClick(&grid, Qt::Key_Right);
    QCOMPARE(bar.value(), bar.maximum());
    bar.setValue(0);
    // Editing a cell counts as going to it, unlike bringing its row into view.
    grid.EditCell(grid.Row(1), 1);
    QCOMPARE(bar.value(), bar.maximum());
}

void TStringGridTest::BringsDeepNodeIntoView()
{
    TNqStringGrid tree;
    tree.resize(150, 600);
    tree.show();
    TNqGridItem* node = nullptr;
    // Each node becomes the parent of the next, so the last one is indented by eleven levels more
    // than the first.
    for (int level = 0; level < 12; ++level)
        node = &tree.AddItem({"bearing"}, node);
    tree.SelectItem(node);
    // The node must show at least 60 pixels from its left edge on, enough to read its beginning in
    // a window of 150.
    QVERIFY(tree.viewport()->rect().contains(tree.visualRect(tree.currentIndex()).topLeft() + QPoint(60, 0)));
    tree.SelectRow(0);
    tree.SelectItem(&tree.AddItem({QString("long ").repeated(20)}, &tree.Row(0)));
    // This text is wider than the window too, but begins close to the left. Its beginning matters
    // more than its end, so the bar has to go back to 0.
    QCOMPARE(tree.horizontalScrollBar()->value(), 0);
}

// The scroll bar that the last row asks for covers that row.
void TStringGridTest::SettlesWhenWidestRowPeeksUp()
{
    TNqStringGrid tree;
    for (const int length : {1, 1, 1, 1, 40})
        tree.AddItem({QString("bearing ").repeated(length)});
    // Four rows fit, and five pixels of the fifth, whose text is forty times as long, peek out
    // below them.
    tree.resize(200, tree.sizeHintForRow(0) * 4 + 5);
    tree.show();
    int changes = 0;
    connect(tree.horizontalScrollBar(), &QScrollBar::rangeChanged, &tree, [&] { ++changes; });
    QTest::qWait(50);
    // If the bar vanished again once it hid the long row, the row would reappear and ask for it
    // anew, without end. At most two changes of range show that it has come to rest.
    QCOMPARE_LE(changes, 2);
    QVERIFY(tree.horizontalScrollBar()->isVisible());
}

void TStringGridTest::ShowsFocusAndBeingDisabled()
{
    TLetterGrid grid;
    grid.SelectRow(2);
    // Takes a picture of one row as painted at this moment, so that two states can be compared
    // without knowing their colours.
    const auto row = [&grid](int number) {
        return grid.viewport()->grab(grid.visualRect(grid.model()->index(number, 0))).toImage();
    };
    const QImage focused = row(2);
    const QImage enabled = row(0);
    grid.clearFocus();
    // The row is still selected here; the loss of the focus alone has to be visible. Row 0, which
    // isn't selected, shows the effect of disabling.
    QVERIFY(row(2) != focused);
    grid.setEnabled(false);
    QVERIFY(row(0) != enabled);
}

// Frame and ground of a row reach further than its cells, which are all that Qt paints anew.
void TStringGridTest::LeavesNothingOfFormerFocus()
{
    TLetterGrid grid;
    // Reads the pixels from the screen. Grabbing the widget would paint it afresh and hide any
    // remains of the former focus.
    const auto shown = [&grid] {
        QTest::qWait(20);
        return grid.screen()->grabWindow(grid.winId()).toImage();
    };
    grid.SelectRow(1);
    shown();
    for (const Qt::KeyboardModifiers modifiers : {Qt::ShiftModifier, Qt::ControlModifier, Qt::NoModifier}) {
        // With Shift the selection grows, with Ctrl the focus moves alone, and without either the
        // selection moves along. Each leaves a different look behind on the row above.
        QTest::keyClick(&grid, Qt::Key_Down, modifiers);
        const QImage changed = shown();
        // Asks for everything to be painted anew. If that looks different from what the key press
        // left on the screen, some part had not been painted again.
        grid.viewport()->update();
        QCOMPARE(changed, shown());
    }
}

void TStringGridTest::PutsOutRowThatMouseHasLeft()
{
    TLetterGrid grid;
    QStringList painted;
    grid.OnStyleNeeded = [&](TNqGridItem& row, int, TNqCellStyle&) {
        painted += QString::number(row.Index());
    };
    const auto pointAt = [&](int row) {
        // The event goes to the window, not straight to the viewport, so that Qt passes it on as
        // it would for a real mouse.
        QTest::mouseMove(grid.windowHandle(), grid.viewport()->mapTo(&grid, grid.Place(row)));
    };
    pointAt(1);
    grid.SetRowCount(0);
    // The rows are exchanged under a mouse that stands still. The grid must still know that row 1
    // is highlighted, though the row that was there is gone.
    grid.SetRowCount(8);
    painted.clear();
    // Row 7 being painted shows that the repaint due to the new rows has come. Clearing the list
    // before that would let it pass for the one that the mouse causes.
    QTRY_VERIFY(painted.contains("7"));
    painted.clear();
    pointAt(5);
    // Row 1 must be painted again when the mouse goes to row 5, or its highlight would remain.
    QTRY_VERIFY(painted.contains("1"));
}

void TStringGridTest::KeepsLineIconsReadable()
{
    TLetterGrid grid;
    grid.SelectRow(0);
    const auto shown = [&](const QColor& color, int row) {
        QImage icon(16, 16, QImage::Format_ARGB32);
        icon.fill(color);
        // One transparent pixel makes this a shape on a see-through ground rather than a filled
        // rectangle.
        icon.setPixelColor(0, 0, Qt::transparent);
        grid.OnStyleNeeded = [=](TNqGridItem&, int, TNqCellStyle& style) {
            style.icons = {QPixmap::fromImage(icon)};
        };
        // The point lies on the icon, at half the height of the row, so its colour is that in
        // which the icon was painted.
        return grid.viewport()->grab().toImage().pixelColor(16, grid.Place(row).y());
    };
    // On the selected row a grey icon takes the colour of the selected text. On another row grey
    // stays grey, and a coloured icon is left alone even when selected.
    QCOMPARE(shown(Qt::darkGray, 0), grid.palette().color(QPalette::HighlightedText));
    QCOMPARE(shown(Qt::darkGray, 1), QColor(Qt::darkGray));
    QCOMPARE(shown(Qt::red, 0), QColor(Qt::red));
}

void TStringGridTest::FindsByFirstLetters()
{
    TNqStringGrid grid;
    grid.SetColumns({{}, {}, {}});
    // The second column holds the names, one of them as HTML and one with a non-breaking hyphen.
    // The third gets "4110-0" to "4110-40", as the count is read before the row is added.
    for (const QString& text : {QString("nut"), QString("<html><b>Bolt</b></html>"), QString("bearing"),
                                QString("belt"), QString("T‑nut")})
        grid.AddItem({"", text, "4110-" + QString::number(10 * grid.RowCount())});
    grid.show();
    grid.SelectRow(0);
    // Types without pause and tells where the focus has landed. Letters typed within the keyboard
    // interval join into one search text, so a new search needs a wait first.
    const auto found = [&grid](const QString& typed) {
        QTest::keyClicks(&grid, typed);
        return grid.GetSelectedRow();
    };
    QCOMPARE(found("b"), 1);
    // The second b follows at once. Nothing begins with "bb", so the repeated letter leads on to
    // the next name with b, from Bolt to bearing.
    QCOMPARE(found("b"), 2);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("bel"), 3);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // Without a hit the focus stays where it was.
    QCOMPARE(found("x"), 3);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("t-n"), 4);  // its hyphen is another one
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // The hyphen of "4110-20" may be left out.
    QCOMPARE(found("411020"), 2);  // stands in another column
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // "411" still fits several rows but "4111" fits none, so the focus ends on the row where the
    // search began.
    QCOMPARE(found("4111"), 2);

    grid.SetRowCount(0);
    for (const int number : {1, 10, 11, 2, 20, 22, 3, 30})
        grid.AddItem({QString::number(number), "part", {}});
    grid.SelectRow(0);
    // An exact number wins over a longer one: "1" leads to row 0, not to 10. A repeated digit
    // makes a number and doesn't step on, so "22" finds row 5. For "33" the first 3 fits, the
    // whole doesn't, and the focus returns to row 0.
    for (const auto& [item, row] : {std::pair(QString("22"), 5), {"3", 6}, {"11", 2}, {"1", 0}, {"33", 0}}) {
        QTest::qWait(QApplication::keyboardInputInterval() + 10);
        QCOMPARE(found(item), row);
    }
    grid.setCurrentIndex(grid.model()->index(6, 1));  // the user has clicked on the name
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("2"), 3);
    grid.SetColumn(0, {.hasItemNumbers = true});
    // From row 3, "10 mm" in row 4 would be the nearest hit. The column marked as holding item
    // numbers goes first, so "10" leads to row 1.
    grid.Row(4).SetText(1, "10 mm");
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("10"), 1);
    QTest::keyClick(&grid, Qt::Key_End);
    QCOMPARE(found("2"), 3);  // begins anew
    grid.AddItem({"2", "of another sheet", {}});
    // Row 8 now holds a second "2" and is the nearer one below row 5. Being secondary, it yields
    // to row 3.
    grid.IsSecondary = [](const TNqGridItem& row) { return row.Index() > 3; };
    grid.SelectRow(5);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("2"), 3);
    grid.DeleteItem(grid.Row(grid.RowCount() - 1));
    grid.IsSecondary = {};
    grid.Row(6).SetText(0, "03");
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // "03" counts as 3, so it is an exact hit and wins over "30" in row 7.
    QCOMPARE(found("3"), 6);
    grid.SetColumn(2, {.kind = TNqFieldKind::Number});
    grid.Row(1).SetText(2, "99.90");
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // The third column is now one of numbers, and amounts such as "99.90" aren't searched. The
    // focus stays at 6.
    QCOMPARE(found("99"), 6);
    grid.SetColumn(2, {});
    grid.AddItem({"40", "part", "4110-0010-1"});
    grid.AddItem({"41", "part", "4110-0010"});
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // The underscore stands for the hyphen. Row 8 begins with the same characters and comes first,
    // but row 9 equals the typed text and wins.
    QCOMPARE(found("4110_0010"), 9);
    grid.SelectRow(0);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("4110-00"), 0);  // a scanner has typed the whole number
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // The same text with 40 milliseconds between the keys is taken as typed by hand, and then the
    // beginning of a number is enough.
    QTest::keyClicks(&grid, "4110-00", Qt::NoModifier, 40);
    QVERIFY(grid.GetSelectedRow() > 7);
    grid.Row(7).SetText(1, "Ölring");
    grid.SelectRow(0);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    // The umlaut is found by its plain letter, and capitals don't matter.
    QCOMPARE(found("olr"), 7);
    grid.SelectRow(0);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QCOMPARE(found("33"), 0);
    int opened = 0;
    connect(&grid, &TNqStringGrid::CellActivated, &grid, [&] { ++opened; });
    // Return right after a failed search must not open the row that happens to have the focus.
    // Once the interval has passed, the key has its usual meaning again.
    QTest::keyClick(&grid, Qt::Key_Return);  // behind "33", which is nowhere
    QCOMPARE(opened, 0);
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QTest::keyClick(&grid, Qt::Key_Return);
    QCOMPARE(opened, 1);
}

void TStringGridTest::SortsByCaption()
{
    TLetterGrid grid("cbdaklmnopqr");
    grid.SelectRow(3);
    // Marks row a, the fourth of twelve. After sorting, focus and data must be found with it at
    // row 0.
    grid.Row(3).Data = 42;
    grid.ClickHeader(0, 20);
    QCOMPARE(grid.Texts(), "abcdklmnopqr");
    QCOMPARE(grid.Selection(), "A");
    QCOMPARE(*grid.Row(0).DataAs<int>(), 42);
    grid.ClickHeader(1, 20);
    // Numbers are compared by value; as texts, 10 would come before 2. A second click on the same
    // caption turns the order round.
    QCOMPARE(grid.Texts(1), "123456789101112");
    grid.ClickHeader(1, 20);
    QCOMPARE(grid.Texts(1), "121110987654321");
    QCOMPARE(grid.Selection(), "A");
}

void TStringGridTest::SortsWithMarkerRowAtTheEnd()
{
    TLetterGrid grid("bac");
    grid.AddItem({"", ""}).Data = true;
    grid.OnCompareItemsEx = [](TNqGridItem& a, TNqGridItem& b, int, Qt::SortOrder) {
        // The marker row alone has data, so marker against letter gives 1 and letter against
        // marker gives -1. Two letters give 0, which leaves them to the usual comparison. The
        // result isn't turned round for descending order, so the marker stays last both times.
        return int(a.Data.has_value()) - int(b.Data.has_value());
    };
    for (const Qt::SortOrder order : {Qt::AscendingOrder, Qt::DescendingOrder}) {
        grid.SetSortMark(0, order);
        grid.Sort();
        QCOMPARE(grid.Texts(), order == Qt::AscendingOrder ? "abc" : "cba");
        QVERIFY(grid.Row(3).Data.has_value());
    }
}

void TStringGridTest::HidesRows()
{
    TLetterGrid grid;
    grid.selectAll();
    for (const int row : {0, 2, 4})
        grid.Row(row).SetHidden(true);
    // Hidden rows don't count as selected, even though they were when everything was selected.
    QCOMPARE(grid.Selection(), "bdfgh");
    grid.SelectRow(1);
    QTest::keyClick(&grid, Qt::Key_Down);
    QCOMPARE(grid.Selection(), "D");
    // A search must not lead to a hidden row, so the focus stays on d.
    QTest::keyClick(&grid, 'a');
    QCOMPARE(grid.Selection(), "D");
    grid.SetSortMark(0, Qt::DescendingOrder);
    // Rows stay hidden through sorting. In the order h to a, the arrow skips c and goes from d to
    // b.
    grid.Sort();
    QTest::keyClick(&grid, Qt::Key_Down);
    QCOMPARE(grid.Selection(), "B");
    // The hidden rows can be reached from here on, so the next arrow gets to a.
    grid.SetFilteredVisibility(false);
    QTest::keyClick(&grid, Qt::Key_Down);
    QCOMPARE(grid.Selection(), "A");
}

void TStringGridTest::FiltersInHeader()
{
    TLetterGrid grid;
    QStringList filters;
    connect(&grid, &TNqStringGrid::FilterChanged, &grid,
            [&](int column) { filters += grid.Columns()[column].filter; });
    const int height = grid.header()->height();
    // The place of the filter button is translated to the window, because the double click is sent
    // there and its second half may meet the editor that the first has opened.
    const QPoint button = grid.header()->viewport()->mapTo(&grid, QPoint(85, 10));
    QTest::mouseDClick(grid.windowHandle(), Qt::LeftButton, {}, button);  // as some people click everything
    QVERIFY(QApplication::focusWidget()->y() >= height);                  // below the caption
    QTest::keyClicks(QApplication::focusWidget(), "bolt");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCOMPARE(filters, QStringList({"bolt"}));
    // The header grows by the line that shows the filter, and shrinks again once the filter is
    // empty.
    QVERIFY(grid.header()->height() > height);
    QVERIFY(grid.hasFocus());

    QTest::keyClick(&grid, Qt::Key_Down, Qt::AltModifier);
    QTest::keyClicks(QApplication::focusWidget(), "nut");
    // Escape drops what was typed: the filter stays "bolt" and no signal comes.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    QCOMPARE(grid.Columns()[0].filter, "bolt");
    QTest::keyClick(&grid, Qt::Key_Down, Qt::AltModifier);
    // The old filter is selected when its editor opens, so one Delete empties it.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Delete);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCOMPARE(filters, QStringList({"bolt", ""}));
    QCOMPARE(grid.header()->height(), height);

    TNqGridColumn column = grid.Columns()[0];
    column.filter = "bolt";
    // A filter set by the program isn't reported. The third entry below comes from the click on
    // the filter line that clears it.
    grid.SetColumn(0, column);
    QTest::mouseClick(grid.header()->viewport(), Qt::LeftButton, {}, {90, grid.header()->height() - 10});
    QCOMPARE(filters, QStringList({"bolt", "", ""}));

    column.filter = "nothing";
    grid.SetColumn(0, column);
    // With no rows left there is nothing to search, so a typed letter opens the filter instead.
    // The N must not get lost: it has to begin the new filter in place of "nothing".
    grid.SetRowCount(0);
    QTest::keyClick(&grid, Qt::Key_Down, Qt::AltModifier);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QTest::keyClick(&grid, Qt::Key_N);  // goes to the filter again
    QTest::keyClicks(QApplication::focusWidget(), "ut");
    QCOMPARE(qobject_cast<QLineEdit*>(QApplication::focusWidget())->text(), "nut");
    // Gives Qt another widget to pass the focus to when the filter editor disappears along with
    // its column. The focus must go to the grid all the same.
    QPushButton other(&grid);
    other.show();
    grid.SetColumns({});
    QVERIFY(grid.hasFocus());
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    // Neither the abandoned "nut" nor the Return behind it may be reported for a column that no
    // longer exists.
    QCOMPARE(filters.size(), 3);
}

void TStringGridTest::KeepsRowsInPlaceWhileClickLeavesFilter()
{
    // The interval applies to the whole application, so it is put back even if a check ends the
    // test early.
    const auto restore = qScopeGuard(
        [interval = QApplication::doubleClickInterval()] { QApplication::setDoubleClickInterval(interval); });
    QApplication::setDoubleClickInterval(20);
    TLetterGrid grid;
    for (const QString& filter : QStringList{"", "bolt"}) {
        grid.SelectRow(0);
        grid.ClickHeader(0, 85);
        QTest::keyClicks(QApplication::focusWidget(), filter);
        const int height = grid.header()->height();
        // Taken with the filter editor open, since the editor makes the header taller and moves
        // the rows down.
        const QPoint place = grid.viewport()->mapTo(&grid, grid.Place(3));
        QTest::mousePress(grid.windowHandle(), Qt::LeftButton, {}, place);
        // Waits five times the double click interval with the button held down. If the header
        // shrank in that time, the rows would move and the button would come up over another one.
        QTest::qWait(100);
        QCOMPARE(grid.header()->height(), height);
        QCOMPARE(grid.Columns()[0].filter, "");
        QTest::mouseRelease(grid.windowHandle(), Qt::LeftButton, {}, place);
        // The release lets the editor close and the filter take effect, and the click still counts
        // for row 3, where it was pressed.
        QTRY_VERIFY(!grid.header()->findChild<QLineEdit*>()->isVisible());
        QCOMPARE(grid.Columns()[0].filter, filter);
        QCOMPARE(grid.Selection(), "D");
    }
}

void TStringGridTest::LoadsChildrenWhenExpanded()
{
    TNqStringGrid tree;
    int asked = 0;
    // The first call supplies two children, of which motor claims to have some of its own. Later
    // calls add nothing, which must be accepted as an answer too.
    tree.OnChildrenNeeded = [&](TNqGridItem& parent) {
        if (++asked > 1)
            return;
        tree.AddItem({"motor"}, &parent).SetChildrenUnknown(true);
        tree.AddItem({"gear"}, &parent);
    };
    TNqGridItem& root = tree.AddItem({"machine"});
    root.SetChildrenUnknown(true);
    tree.show();
    tree.SelectRow(0);
    QTest::keyClick(&tree, Qt::Key_Right);
    QTest::keyClick(&tree, Qt::Key_Left, Qt::AltModifier);  // is "Back"
    QVERIFY(tree.IsExpanded(root));
    QCOMPARE(root.ChildCount(), 2);
    QCOMPARE(root.Child(0).Parent(), &root);
    tree.SelectItem(&root.Child(0));
    // GetSelectedRow counts top-level rows, so a selected child gives -1 although GetSelectedItem
    // would find it.
    QCOMPARE(tree.GetSelectedRow(), -1);
    QTest::keyClick(&tree, Qt::Key_Right);
    QCOMPARE(asked, 2);
    // An empty answer settles the matter: motor isn't asked about again.
    QVERIFY(!root.Child(0).AreChildrenUnknown());

    // Throws the children away on collapsing and marks them as unknown, so that the next expansion
    // asks for them anew.
    connect(&tree, &TNqStringGrid::Collapsed, &tree, [&](TNqGridItem& item) {
        tree.DeleteChildren(item);
        item.SetChildrenUnknown(true);
    });
    tree.Expand(root, false);
    QCOMPARE(root.ChildCount(), 0);
    // The selected child has been destroyed by the handler; the focus must already have moved to
    // the root.
    QCOMPARE(tree.GetSelectedItem(), &root);
    tree.Expand(root);
    QCOMPARE(asked, 3);
}

void TStringGridTest::TellsExpandButtonFromRow()
{
    TLetterGrid grid;
    grid.AddItem({"child"}, &grid.Row(0));
    grid.SelectRow(0);
    const QSignalSpy clicks(&grid, &TNqStringGrid::CellClicked);
    const QSignalSpy activations(&grid, &TNqStringGrid::CellActivated);
    // Five pixels from the left lies the expand button. It opens the branch without counting as a
    // click on the row, and a double click there doesn't activate the row.
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {5, grid.Place(0).y()});
    QVERIFY(grid.IsExpanded(grid.Row(0)));
    QTest::mouseDClick(grid.viewport(), Qt::LeftButton, {}, {5, grid.Place(0).y()});
    QVERIFY(clicks.isEmpty() && activations.isEmpty());

    grid.OnChanging = [](const TNqGridItem&) { return false; };
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {5, grid.Place(3).y()});  // has no such button
    // Row d has no children, so the same place belongs to the row itself. The owner is asked,
    // refuses, and a keeps the focus.
    QCOMPARE(grid.Selection(), "A");
}

void TStringGridTest::MovesFocusToCollapsedNode()
{
    TLetterGrid grid;
    grid.SelectItem(&grid.AddItem({"x"}, &grid.Row(0)));
    // Collapsing would hide the focused child, so it counts as leaving that row. If the owner
    // refuses, the branch stays open with X; if he agrees, it closes and a gets the focus.
    for (const bool mayLeave : {false, true}) {
        grid.OnChanging = [=](const TNqGridItem&) { return mayLeave; };
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {20, grid.Place(0).y()});
        QCOMPARE(grid.IsExpanded(grid.Row(0)), !mayLeave);
        QCOMPARE(grid.Selection(), mayLeave ? "A" : "X");
    }
}

void TStringGridTest::CopiesVisibleTexts()
{
    TNqStringGrid grid;
    grid.SetColumns({{.caption = "A"}, {.caption = "X", .isVisible = false}, {.caption = "B"}});
    grid.AddItem({"a1", "x\t1", "b1"});
    grid.AddItem({"<html><b>a</b>2</html>", "x2", "b\r\n2"});
    grid.SelectRow(1);
    const auto copied = [] { return QGuiApplication::clipboard()->text(); };
    // The hidden column is left out, HTML becomes plain text, and the line break inside b2 becomes
    // a space, so that each row stays on one line.
    CopySelectedRowsToClipboard(grid, true, true);
    QCOMPARE(copied(), "A\tB\r\na2\tb 2\r\n");
    CopyAllRowsToClipboard(grid, false, false);
    QCOMPARE(copied(), "a1\tb1\r\n<html><b>a</b>2</html>\tb 2\r\n");
    // Column 1 is hidden, so its two rows yield two empty lines.
    CopyColumnToClipboard(grid, 1, false, true);
    QCOMPARE(copied(), "\r\n\r\n");
    // A single cell keeps its line break, as there are no rows or columns to be confused with it.
    CopyCellToClipboard(grid, 2, true);
    QCOMPARE(copied(), "b\r\n2");
    // Starts at column 1 and this time includes the hidden one. The tab inside "x\t1" becomes a
    // space, or it would look like a further column. No line end follows the last row.
    CopyGridRowsToClipboard(grid, 1, true, true);
    QCOMPARE(copied(), "X\tB\r\nx 1\tb1\r\nx2\tb 2");
    grid.SetRowCount(0);
    // Without rows the captions remain, and copying a cell empties the clipboard instead of
    // leaving the former text in it.
    QCOMPARE(GetGridText(grid, 0, ";", false, true), "A;B");
    CopyCellToClipboard(grid, 2, true);
    QCOMPARE(copied(), "");
}

void TStringGridTest::TellsWhatLiesUnderMouse()
{
    TLetterGrid grid;
    // Two icons without a picture still take up their places, so the second can be hit at 30
    // pixels.
    grid.OnStyleNeeded = [](TNqGridItem&, int column, TNqCellStyle& style) {
        if (column == 0)
            style.icons = QList<QIcon>(2);
    };
    grid.Row(2).SetText(1, "<html><a href=\"4711\">a long link</a></html>");
    QList<TNqGridSpot> clicked;
    connect(&grid, &TNqStringGrid::CellClicked, &grid, [&](const TNqGridSpot& spot) { clicked += spot; });
    grid.Click(2, {}, 1);
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {30, grid.Place(1).y()});
    // Lies right of the columns and must not be reported, which leaves two clicks in the list.
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {350, 20});
    QCOMPARE(clicked.size(), 2);
    QCOMPARE(clicked[0].html.link, "4711");
    QCOMPARE(clicked[1].item, &grid.Row(1));
    QCOMPARE(clicked[1].icon, 1);
}

void TStringGridTest::ShowsHints()
{
    TLetterGrid grid;
    grid.Row(1).SetText(0, "a text that is much too long for its column");
    const auto hint = [&grid](int row) {
        // Sends the event that Qt gives when the mouse rests, which saves the wait for it.
        QHelpEvent rest(QEvent::ToolTip, grid.Place(row), {});
        QCoreApplication::sendEvent(grid.viewport(), &rest);
        const auto* flyer = grid.findChild<TFlyer*>();
        return flyer->isVisible() ? flyer->GetCell(0, 0) : QString();
    };
    // A text that fits needs no hint; one that is cut off is shown in full.
    QCOMPARE(hint(0), "");
    QCOMPARE(hint(1), grid.Row(1).GetText());
    grid.Hints().OnCellHint = [](const TNqGridSpot& spot) {
        T2DStringArray texts;
        texts.AddRow({"row " + QString::number(spot.item->Index())});
        return texts;
    };
    QCOMPARE(hint(2), "row 2");
    QTest::mouseMove(grid.viewport(), grid.Place(3));
    // While a hint is open, moving the mouse changes it at once, without a new rest.
    QCOMPARE(grid.findChild<TFlyer*>()->GetCell(0, 0), "row 3");
    grid.Hints().OnGetCellHintLeft = [](const TNqGridSpot& spot) { return 10 * spot.item->Index(); };
    QCOMPARE(hint(2), "row 2");
    // The callback gives 10 times the row, so row 2 puts the hint 20 pixels from the left edge of
    // the viewport.
    QCOMPARE(grid.viewport()->mapFromGlobal(grid.findChild<TFlyer*>()->pos()).x(), 20);
    grid.Hints().SetCellHints(false);
    // Row 1 is still cut off, but switching off the hints goes before that.
    QCOMPARE(hint(1), "");
}

void TStringGridTest::TellsFailureOfCallbackOnce()
{
    TLetterGrid grid;
    TScriptedWindows windows;
    // The answer to the message is laid down before anything can fail, as a modal window would
    // otherwise stop the test.
    windows.Press(ModalOk);
    grid.OnTextNeeded = [](TNqGridItem&, int) -> QString { throw NqException("no database"); };
    // Painting, moving and resting the mouse can all need the text and meet the same exception.
    // The user must not get a message for each, nor one for each round.
    for (int i = 0; i < 3; ++i) {
        grid.viewport()->repaint();
        QTest::mouseMove(grid.viewport(), grid.Place(i, 1));
        QHelpEvent rest(QEvent::ToolTip, grid.Place(i), {});
        QCoreApplication::sendEvent(grid.viewport(), &rest);
        QCoreApplication::processEvents();
    }
    QCOMPARE(windows.TakeTexts(), QStringList({"no database"}));
}

void TStringGridTest::TakesWhatIsDropped()
{
    TLetterGrid grid;
    QMimeData file;
    file.setText("drawing.svg");
    // Plays a drag that comes in over row 5 and goes on to the given place. Both events must be
    // accepted, even if row 5 itself takes nothing: Qt sends no moves after a refused entry.
    const auto dragTo = [&](const QPoint& place) {
        QDragEnterEvent enter(grid.Place(5), Qt::CopyAction, &file, Qt::LeftButton, {});
        QCoreApplication::sendEvent(grid.viewport(), &enter);
        QDragMoveEvent move(place, Qt::CopyAction, &file, Qt::LeftButton, {});
        QCoreApplication::sendEvent(grid.viewport(), &move);
        return enter.isAccepted() && move.isAccepted();
    };
    const auto drop = [&](int row) {
        const QPoint place = grid.Place(row);
        if (!dragTo(place))
            return false;
        // Shift asks for moving, and the source would allow it. The target has chosen to copy, so
        // copying is what the source must be told.
        QDropEvent dropped(place, Qt::CopyAction | Qt::MoveAction, &file, Qt::LeftButton, Qt::ShiftModifier);
        QCoreApplication::sendEvent(grid.viewport(), &dropped);
        return dropped.dropAction() == Qt::CopyAction;
    };
    // Without callbacks the grid takes nothing.
    QVERIFY(!drop(1));
    grid.DragAndDrop().OnTargetDrag = [](const QMimeData&, const TNqGridSpot& spot) {
        // There may be no row under the mouse, so the item is tested before its text is read.
        return spot.item && spot.item->GetText() == "b" ? Qt::CopyAction : Qt::IgnoreAction;
    };
    grid.DragAndDrop().OnTargetDrop = [](const QMimeData& data, const TNqGridSpot& spot) {
        spot.item->SetText(1, data.text());
    };
    QVERIFY(!drop(0));
    QVERIFY(drop(1));
    QCOMPARE(grid.Row(1).GetText(1), "drawing.svg");
    // The target is forgotten after the drop, or the row would go on looking like one.
    QVERIFY(!grid.DragAndDrop().Target());

    grid.SetRowCount(50);
    dragTo(grid.Place(1));
    QCOMPARE(grid.DragAndDrop().Target(), &grid.Row(1));
    // Three pixels above the lower edge, the grid scrolls by itself as long as the drag stays
    // there. That runs on a timer, hence the repeated check.
    dragTo({20, grid.viewport()->height() - 3});
    QTRY_VERIFY(grid.verticalScrollBar()->value() > 1);
}

ORVANE_TEST(TStringGridTest)
#include "string_grid_test.moc"
