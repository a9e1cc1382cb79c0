/*
 * Drives the cell editors of a TNqStringGrid with keys and mouse and checks when a typed value
 * reaches its cell, where editing goes on and what a refusal leaves behind. A test goes to a cell
 * by Click or EditCell, sends keys to whichever widget has the focus, and leaves the cell in some
 * way. Tests that need another editor set OnEditorNeeded; the makers used there get the present
 * value and a callback that returns whether it accepts the new one. Message boxes and windows are
 * answered by TScriptedWindows, which has to be told its answers before the key that opens them.
 */
#include "interface/edits/inplace_editor.h"

#include "interface/edits/memo_edit.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QComboBox>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

// An order list on a form that makes its columns anew in another language, as many do.
class TOrderForm : public TNqForm
{
public:
    // Each row starts as 0, part, 10, old. The wait matters because Type and Press send keys to
    // the application's focus widget, which exists only while a window is active.
    TOrderForm()
    {
        auto* layout = new QVBoxLayout(this);
        layout->addWidget(&grid);
        layout->addWidget(&save);
        for (const char* part : {"bolt", "nut", "washer"})
            grid.AddItem({"0", QLatin1String(part), "10", "old"});
        RefreshTexts();
        resize(500, 400);
        show();
        static_cast<void>(QTest::qWaitForWindowActive(this));
    }

    // Joins the four cells, as in "0 bolt 10 old", so that one comparison also shows a value that
    // went into the wrong cell.
    QString Texts(int row) const
    {
        QStringList texts;
        for (int column = 0; column < 4; ++column)
            texts += grid.Row(row).GetText(column);
        return texts.join(u' ');
    }

    void Click(int row, int column)
    {
        // visualRect is in viewport coordinates, so the click has to go to the viewport and not to
        // the grid itself.
        const QPoint place = grid.visualRect(grid.model()->index(row, column)).center();
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, place);
    }

    TNqStringGrid grid;
    QPushButton save{"&Save"};

protected:
    // Closing saves as well, so a value still in the editor must be in the grid before this runs.
    void closeEvent(QCloseEvent*) override { save.click(); }
    void RefreshTexts() override
    {
        // This may run while a cell is being edited, and the typed value must outlive the change
        // of columns. Part is the one column that can't be edited.
        grid.SetColumns({{.caption = "Order", .kind = TNqFieldKind::Boolean, .isEditable = true},
                         {.caption = "Part"},
                         {.caption = "Quantity", .isEditable = true},
                         {.caption = "Remark", .isEditable = true}});
    }
};

// The first key may open an editor, which gets the others.
void Type(const QString& text)
{
    // Only Latin-1 text can be typed this way, as toLatin1 gives 0 for other characters.
    for (const QChar& character : text)
        QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
}

void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {})
{
    QTest::keyClick(QApplication::focusWidget(), key, modifiers);
}

// An editor that claims no key for itself and accepts without storing anything. It shows whether a
// shortcut of its control gets through even so.
class TMemoEditor : public TNqTreeInplaceEditor
{
public:
    QWidget* MakeControl(QWidget* parent) override { return new TNqMemoEdit(parent); }
    bool TakeValue() override { return true; }
    bool UsesKey(const QKeyEvent&) const override { return false; }
};

}  // namespace

using TLeave = std::function<void(TOrderForm&)>;

class TInplaceEditorTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsValueHoweverItIsLeft_data();
    void KeepsValueHoweverItIsLeft();
    void ComesBackToOldValue();
    void RefusesValue();
    void MovesOnAtEndsOfText();
    void PassesRowsWithoutEditor();
    void TurnsCheckBoxes();
    void KeepsLongText();
    void KeepsHiddenDecimals();
    void TakesNoNumberOutOfRange();
    void ChoosesFromList();
    void EditsLanguages();
    void LeavesShortcutsToControl();
};

void TInplaceEditorTest::KeepsValueHoweverItIsLeft_data()
{
    QTest::addColumn<TLeave>("leave");
    // nextRow is the row selected afterwards, and goesOn tells whether another text editor is open
    // then. From Quantity in row 0, Tab goes on in the same row and Down in row 1, both with an
    // open editor, while Enter goes to row 1 and stops editing.
    QTest::addColumn<int>("nextRow");
    QTest::addColumn<bool>("goesOn");

    const auto row = [](const char* name, int nextRow, bool goesOn, const TLeave& leave) {
        QTest::newRow(name) << leave << nextRow << goesOn;
    };
    row("Tab", 0, true, [](auto&) { Press(Qt::Key_Tab); });
    row("Shift+Tab", 0, false, [](auto&) { Press(Qt::Key_Backtab); });
    row("Enter", 1, false, [](auto&) { Press(Qt::Key_Return); });
    row("arrow", 1, true, [](auto&) { Press(Qt::Key_Down); });
    row("click in the grid", 2, false, [](auto& form) { form.Click(2, 1); });
    row("click on a button", 0, false, [](auto& form) { QTest::mouseClick(&form.save, Qt::LeftButton); });
    row("language", 0, false, [](auto&) { ChangeInterfaceLanguage("FR"); });
    // Alt+S is the mnemonic of the button captioned "&Save".
    row("shortcut", 0, false, [](auto&) { Press(Qt::Key_S, Qt::AltModifier); });
    // This button leaves the focus in the editor, so losing the focus can't be what stores the
    // value.
    row("button that takes no focus", 0, false, [](auto& form) {
        form.save.setFocusPolicy(Qt::NoFocus);
        QTest::mouseClick(&form.save, Qt::LeftButton);
    });
    row("menu", 0, false, [](auto& form) {
        QMenuBar menus(&form);
        menus.addMenu("File")->addAction("Save", &form.save, &QPushButton::click);
        menus.show();
        QTest::mouseClick(&menus, Qt::LeftButton, {}, menus.actionGeometry(menus.actions()[0]).center());
        // Triggering the action directly clicks Save. The menu bar lives only as long as this
        // lambda, so all of it has to happen here.
        menus.actions()[0]->menu()->actions()[0]->trigger();
    });
    row("closing", 0, false, [](auto& form) { form.close(); });
}

void TInplaceEditorTest::KeepsValueHoweverItIsLeft()
{
    QFETCH(const TLeave, leave);
    TOrderForm form;
    QString saved;
    // Records what a save would see at the moment of the click, not what the grid holds later.
    connect(&form.save, &QPushButton::clicked, &form, [&] { saved = form.Texts(0); });
    form.Click(0, 2);
    Type("25");
    leave(form);
    QCOMPARE(form.Texts(0), "0 bolt 25 old");
    // saved stays empty where the way out clicks nothing. If Save was clicked, its handler must
    // have seen 25 already.
    QTRY_VERIFY(saved.isEmpty() || saved == form.Texts(0));
    QTEST(form.grid.GetSelectedRow(), "nextRow");
    QTEST(qobject_cast<QLineEdit*>(QApplication::focusWidget()) != nullptr, "goesOn");
    // The language row leaves French behind, which the following tests must not inherit.
    ChangeInterfaceLanguage("DE");
}

void TInplaceEditorTest::ComesBackToOldValue()
{
    TOrderForm form;
    form.Click(0, 2);
    Type("25");
    Press(Qt::Key_Escape);
    QCOMPARE(form.Texts(0), "0 bolt 10 old");
    // Escape ends only the editing: the grid gets the focus back and the form stays open.
    QVERIFY(form.grid.hasFocus());
    QVERIFY(form.isVisible());
}

void TInplaceEditorTest::RefusesValue()
{
    TOrderForm form;
    QStringList offered;
    form.grid.OnEditorNeeded = [&](TNqGridItem& row, int column) {
        return MakeTextEditor(row.GetText(column), [&](const QString& text) {
            offered += text;
            ShowInfoMessage("not this one");
            form.activateWindow();
            // The wait returns true once the form is active again after the message, so the
            // callback returns false and refuses the text.
            return !QTest::qWaitForWindowActive(&form);
        });
    };
    TScriptedWindows windows;
    // One answer for each of the three offers below.
    for (int i = 0; i < 3; ++i)
        windows.Press(ModalOk);
    form.Click(0, 2);
    Press(Qt::Key_F2);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Backtab);
    QVERIFY(offered.isEmpty());  // nothing was changed yet
    // The 5 is offered on Tab and, as the refused text stays in the editor, again on Return. The 6
    // is then added to it, so the click offers 56. After this third refusal the click still
    // selects row 2, and the cell is back at 10.
    Type("5");
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    Type("6");
    form.Click(2, 1);
    QCOMPARE(offered, QStringList({"5", "5", "56"}));
    QCOMPARE(form.grid.GetSelectedRow(), 2);
    QCOMPARE(form.Texts(0), "0 bolt 10 old");
}

void TInplaceEditorTest::MovesOnAtEndsOfText()
{
    TOrderForm form;
    form.grid.EditCell(form.grid.Row(1), 2);
    const auto edited = [] { return qobject_cast<QLineEdit*>(QApplication::focusWidget()); };
    // The first Right stays within the editor and goes to the end of 10; only the second, pressed
    // at the end, moves to the next cell.
    Press(Qt::Key_Right);
    QCOMPARE(edited()->text(), "10");
    Press(Qt::Key_Right);
    QCOMPARE(edited()->text(), "old");
    // After the last column, Tab goes on in the next row, past the check box and the Part column,
    // to Quantity.
    Press(Qt::Key_Tab);
    QCOMPARE(form.grid.GetSelectedRow(), 2);
    // At the start of the text, Left goes back the same way, to Remark in row 1.
    Press(Qt::Key_Home);
    Press(Qt::Key_Left);
    QCOMPARE(edited()->text(), "old");
    QCOMPARE(form.grid.GetSelectedRow(), 1);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Tab);
    QVERIFY(edited());
    // This is the last cell that can be edited, so Tab closes the editor and leaves the focus in
    // the grid.
    Press(Qt::Key_Tab);
    QVERIFY(!edited());
    QVERIFY(form.grid.hasFocus());
}

void TInplaceEditorTest::PassesRowsWithoutEditor()
{
    TOrderForm form;
    int lastLocked = 1;
    int asked = 0;
    form.grid.OnEditorNeeded = [&](TNqGridItem& row, int) {
        // Rows 1 to lastLocked get no editor, which a null pointer tells the grid.
        const bool isLocked = row.Index() > 0 && row.Index() <= lastLocked;
        return isLocked ? nullptr : MakeTextEditor("", [](const QString&) { return true; });
    };
    // Counts the calls and always agrees, as the count is above 0 by then.
    form.grid.OnChanging = [&](const TNqGridItem&) { return ++asked > 0; };
    form.grid.EditCell(form.grid.Row(0), 3);
    Press(Qt::Key_Tab);
    QCOMPARE(form.grid.GetSelectedRow(), 2);
    // Only one change of row was asked about: none for row 1, which was passed over.
    QCOMPARE(asked, 1);
    // With rows 1 and 2 locked there is no further editor to go to, so the selection stays in row
    // 0.
    lastLocked = 2;
    form.grid.EditCell(form.grid.Row(0), 3);
    Press(Qt::Key_Tab);
    QCOMPARE(form.grid.GetSelectedRow(), 0);
}

void TInplaceEditorTest::TurnsCheckBoxes()
{
    TOrderForm form;
    form.Click(0, 0);
    form.Click(1, 0);
    QCOMPARE(form.Texts(0), "1 bolt 10 old");
    // The click had set row 1 to 1 and Space turns it back to 0. The key 1 must not be written
    // into the cell as text.
    Press(Qt::Key_Space);
    Press(Qt::Key_1);
    QCOMPARE(form.Texts(1), "0 nut 10 old");
    form.grid.setEditTriggers(QAbstractItemView::NoEditTriggers);
    form.Click(0, 0);
    Press(Qt::Key_Space);
    QCOMPARE(form.Texts(0), "1 bolt 10 old");
}

void TInplaceEditorTest::KeepsLongText()
{
    TOrderForm form;
    // A QLineEdit takes 32767 characters unless told otherwise, so an editor left at that would
    // cut this text.
    form.grid.Row(0).SetText(3, QString(40000, u'a'));
    form.grid.EditCell(form.grid.Row(0), 3);
    Press(Qt::Key_End);
    Type("b");
    Press(Qt::Key_Return);
    QCOMPARE(form.grid.Row(0).GetText(3).size(), 40001);
}

void TInplaceEditorTest::KeepsHiddenDecimals()
{
    // Has to come before the form, since widgets take the default locale when they are made. The
    // guard restores it even if a check fails and returns early.
    QLocale::setDefault(QLocale::German);
    const auto restoreLocale = qScopeGuard([] { QLocale::setDefault(QLocale::system()); });
    TOrderForm form;
    double price = 1.2345;
    form.grid.OnEditorNeeded = [&](TNqGridItem&, int) {
        return MakeNumberEditor(
            price,
            [&](double number) {
                price = number;
                return true;
            },
            {.decimals = 2}, IsNoUnit);
    };
    form.Click(0, 2);
    // The editor shows 1.2345 with two decimals. Leaving it untouched must not store the rounded
    // 1.23.
    for (const Qt::Key leave : {Qt::Key_Return, Qt::Key_Down, Qt::Key_PageUp}) {
        Press(Qt::Key_F2);
        Press(leave);
        QCOMPARE(price, 1.2345);
    }
    form.Click(0, 2);
    Type("2.5");
    Press(Qt::Key_Down);  // as in a spreadsheet
    QCOMPARE(price, 2.5);
    // Clicked again but not typed into, the cell must keep 2.5; Down mustn't count it down.
    form.Click(0, 2);
    form.Click(0, 2);
    Press(Qt::Key_Down);
    QCOMPARE(price, 2.5);

    Press(Qt::Key_F2);
    // The spin edit has the focus, but its text is in a QLineEdit inside it. After the click, 100
    // must replace the old number and not mix with it.
    QTest::mouseClick(QApplication::focusWidget()->findChild<QLineEdit*>(), Qt::LeftButton);
    Type("100");
    Press(Qt::Key_Return);
    QCOMPARE(price, 100);

    // Neither the clicks on the cell nor a double click in the editor is an input, so 2.1 has to
    // stay.
    price = 2.1;
    form.Click(0, 2);
    form.Click(0, 2);
    QTest::mouseDClick(QApplication::focusWidget(), Qt::LeftButton, {}, {5, 5});  // where the arrows are now
    Press(Qt::Key_Return);
    QCOMPARE(price, 2.1);

    price = 0.001;  // shows as 0, as an empty cell does
    form.Click(0, 2);
    // The typed 0 looks like what was shown before, yet it is an input and must replace 0.001.
    Type("0");
    Press(Qt::Key_Return);
    QCOMPARE(price, 0.0);
}

// Nor is any other number taken from it, such as 3 from -3.
void TInplaceEditorTest::TakesNoNumberOutOfRange()
{
    TOrderForm form;
    // None of the inputs below gives 0.001, so it shows whether anything was stored.
    double discount = 0.001;
    form.grid.OnEditorNeeded = [&](TNqGridItem&, int) {
        return MakeNumberEditor(
            discount,
            [&](double number) {
                discount = number;
                return true;
            },
            {.maximum = 100, .emptyIsNone = true},
            [](const QString& unit) {
                // Decides which texts beside the number count as its unit.
                return QStringList{"%", "EUR", "Stk."}.contains(unit);
            });
    };
    TScriptedWindows windows;
    // -3 and 150 are out of range and USD is no known unit; the others can't be read as one
    // number.
    for (const QString& typed :
         QStringList{"-3", "150", "-", "5*6.5", "ca. 3", "5k", "O5", "12 USD", "1 5", "12½"}) {
        form.Click(0, 2);
        windows.Press(ModalOk);
        Type(typed);
        Press(Qt::Key_Return);
        QCOMPARE(windows.TakeTexts(), QStringList("!!Bitte geben Sie eine Zahl von 0 bis 100 ein."));
        form.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&form));
        QCOMPARE(form.grid.GetSelectedRow(), 0);
        Press(Qt::Key_Return);  // the old number stands there again
        QCOMPARE(discount, 0.001);
    }
    // The unit may stand before or after the number, and ",-" stands for no cents.
    for (const QString& typed : QStringList{"10 %", "EUR 10,-", "10 Stk."}) {
        form.Click(0, 2);
        Type(typed);
        Press(Qt::Key_Return);
        // Checks the stored number and puts 0.001 back for the next round.
        QCOMPARE(std::exchange(discount, 0.001), 10.0);
    }
    form.Click(0, 2);
    Press(Qt::Key_F2);
    // With emptyIsNone, an emptied editor is no error but gives 0.
    Press(Qt::Key_A, Qt::ControlModifier);
    Press(Qt::Key_Backspace);
    Press(Qt::Key_Return);
    QCOMPARE(discount, 0.0);
}

void TInplaceEditorTest::ChoosesFromList()
{
    TOrderForm form;
    int way = 0;
    form.grid.OnEditorNeeded = [&](TNqGridItem&, int) {
        return MakeListEditor({"mail", "truck", "train"}, way, [&](int choice) {
            way = choice;
            return true;
        });
    };
    form.grid.EditCell(form.grid.Row(0), 3);
    // Down goes from mail, choice 0, to truck, choice 1, and Return takes it.
    Press(Qt::Key_Down);
    Press(Qt::Key_Return);
    QCOMPARE(way, 1);
    QTest::qWait(10);  // else Qt takes the click for the one that closed the editor
    form.Click(0, 3);
    form.Click(0, 3);
    QTRY_VERIFY(QApplication::activePopupWidget());
    // The popup is the combo box's own container, so its parent is the box whose view gets the
    // keys.
    auto* box = qobject_cast<QComboBox*>(QApplication::activePopupWidget()->parent());
    QTest::keyClick(box->view(), Qt::Key_Down);
    QTest::keyClick(box->view(), Qt::Key_Return);
    QTRY_COMPARE(way, 2);
    QCOMPARE(form.focusWidget(), &form.grid);
}

void TInplaceEditorTest::EditsLanguages()
{
    TOrderForm form;
    QList<TArvMultiSprache> texts(3);
    // Each row has its own texts, and the callback below writes an accepted value back to them.
    for (TArvMultiSprache& text : texts) {
        text.SetText("DE", "Bolzen");
        text.SetText("EN", "bolt");
    }
    form.grid.OnEditorNeeded = [&](TNqGridItem& row, int) {
        TArvMultiSprache& text = texts[row.Index()];
        return MakeLanguageEditor(
            text,
            [&](const TArvMultiSprache& value) {
                text = value;
                return true;
            },
            "DE");
    };
    form.grid.EditCell(form.grid.Row(0), 3);
    // Typing replaces the German text. The first Down goes on to English within the same cell,
    // where the s is added to bolt; the second finds no further language and goes to row 1.
    Type("Stift");
    Press(Qt::Key_Down);
    Press(Qt::Key_End);
    Type("s");
    Press(Qt::Key_Down);
    QCOMPARE(form.grid.GetSelectedRow(), 1);
    QCOMPARE(texts[0].GetText("DE") + ' ' + texts[0].GetText("EN"), "Stift bolts");
    Type("Mutter");
    // Escape drops Mutter, so row 1 keeps its old text.
    Press(Qt::Key_Escape);
    QCOMPARE(texts[1].GetText("DE"), "Bolzen");
}

void TInplaceEditorTest::LeavesShortcutsToControl()
{
    TOrderForm form;
    form.grid.OnEditorNeeded = [](TNqGridItem&, int) { return std::make_unique<TMemoEditor>(); };
    form.grid.EditCell(form.grid.Row(0), 3);
    TScriptedWindows windows;
    // Has to be set up first, because the window opens and closes again within the Press below.
    windows.Answer([](QWidget& window) {
        QTRY_COMPARE(QApplication::activeWindow(), &window);
        QTest::keyClicks(window.focusWidget(), "new");
        QTest::keyClick(window.focusWidget(), Qt::Key_Return, Qt::ControlModifier);
    });
    Press(Qt::Key_Down, Qt::AltModifier);
    // The memo still being the focus widget shows that Alt+Down didn't close the editor or move to
    // another row.
    const auto* memo = qobject_cast<TNqMemoEdit*>(form.focusWidget());
    QVERIFY(memo);
    QCOMPARE(memo->GetText(), "new");
}

ORVANE_TEST(TInplaceEditorTest)
#include "inplace_editor_test.moc"
