/*
 * Tests helpers that work on the controls of any form: sorting the tab order, disabling all but
 * some parts, finding a title, setting properties by name and cleaning the text of a line edit.
 * Each test builds its own small window, calls the helper and then looks at the controls, partly
 * by sending keys and clicks to them. The tests share no state.
 */
#include "interface/forms/control_tools.h"

#include "interface/forms/form.h"
#include "interface/style/title_bar.h"
#include "support/test_runner.h"

#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>
#include <QTabWidget>
#include <QToolTip>
#include <QVBoxLayout>

class TControlToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void TabOrderFollowsPositions();
    void ClosedOrderCanBeReadButNotChanged();
    void FormTitleIsWithoutFile();
    void SetsPropertiesByName();
    void FiltersAroundCaret();
};

void TControlToolsTest::TabOrderFollowsPositions()
{
    TNqForm form;
    // Listed in the order in which the tab key should reach them. Below they are put into the
    // layouts in another order, so the order of creation or insertion cannot pass for that of the
    // positions.
    QList<QWidget*> expected = {new QLineEdit, new QSpinBox, new QLineEdit, new QLineEdit};
    auto* group = new QWidget;
    auto* row = new QHBoxLayout(group);
    auto* layout = new QVBoxLayout(&form);
    layout->addWidget(expected[3]);
    row->addWidget(expected[2]);
    row->insertWidget(0, expected[1]);
    row->insertWidget(0, expected[0]);
    // From the back to the front, so that the first label does not shift the place of the second:
    // field, label, field, label, field.
    for (int place : {2, 1})
        row->insertWidget(place, new QLabel("bis"));
    layout->insertWidget(0, group);
    auto* buttons = new QHBoxLayout;
    layout->addLayout(buttons);
    // Each button is inserted at index 4 and pushes the former ones back. They stand as Help,
    // Cancel, OK from left to right but are expected as OK, Cancel, Help, beginning with the
    // default button.
    for (const char* caption : {"Help", "Cancel", "OK"}) {
        expected.insert(4, new QPushButton(QLatin1String(caption)));
        buttons->addWidget(expected[4]);
    }
    static_cast<QPushButton*>(expected[4])->setDefault(true);

    // Called before the form is first shown, so the helper cannot count on positions that showing
    // would have set.
    SortTabOrderByPosition(form);
    form.show();
    expected[0]->setFocus();
    for (QWidget* control : expected) {
        QCOMPARE(form.focusWidget(), control);
        QTest::keyClick(control, Qt::Key_Tab);
    }
}

void TControlToolsTest::ClosedOrderCanBeReadButNotChanged()
{
    QWidget window;
    auto* pages = new QTabWidget(&window);
    auto* address = new QWidget;
    auto* name = new QLineEdit(address);
    auto* amount = new QWidget;
    auto* total = new QLineEdit(amount);
    pages->addTab(address, "Adresse");
    pages->addTab(amount, "Summe");
    window.show();

    DisableControlsExcept(window, {amount});
    QVERIFY(!name->isEnabled());
    QVERIFY(total->isEnabled());
    // Page 0 is open at first, so each click has to turn the page, also to the one that is
    // disabled.
    for (int page : {1, 0}) {
        QTest::mouseClick(pages->tabBar(), Qt::LeftButton, {}, pages->tabBar()->tabRect(page).center());
        QCOMPARE(pages->currentIndex(), page);
    }
}

void TControlToolsTest::FormTitleIsWithoutFile()
{
    TNqForm form;
    // The path of the running test program serves as the file name. It is cut off together with
    // the dash, while an ordinary word behind a dash stays.
    form.SetCaption("Katalog - " + QCoreApplication::applicationFilePath());
    QCOMPARE(GetFormTitle(&form), "Katalog");
    form.SetCaption("Katalog - Bagger");
    QCOMPARE(GetFormTitle(&form), "Katalog - Bagger");
    const QLabel label("Menge");
    QCOMPARE(GetFormTitle(&label), "Menge");
}

void TControlToolsTest::SetsPropertiesByName()
{
    TNqTitle title;
    SetStringPropertyByName(&title, "Caption", "Suche");
    QCOMPARE(title.GetCaption(), "Suche");

    QLineEdit edit;
    SetBooleanProperty(&edit, "ReadOnly", true);
    QVERIFY(edit.isReadOnly());
    SetIntegerPropertyByName(&edit, "MaxLength", 5);
    QCOMPARE(edit.maxLength(), 5);
    // Names are found whatever their case. A bool counts as an enum with true as 1; an int
    // property or a null object gives -1.
    QCOMPARE(GetEnumPropertyOrdinal(&edit, "EchoMode"), int(QLineEdit::Normal));
    QCOMPARE(GetEnumPropertyOrdinal(&edit, "readonly"), 1);
    QCOMPARE(GetEnumPropertyOrdinal(&edit, "MaxLength"), -1);
    QCOMPARE(GetEnumPropertyOrdinal(nullptr, "EchoMode"), -1);

    // A wrong type, an unknown name and a null object are passed over. QObject::setProperty alone
    // would add "Unknown" as a dynamic property, which the last check rules out.
    SetBooleanProperty(&edit, "MaxLength", true);
    SetStringPropertyByName(&edit, "Unknown", "x");
    SetStringPropertyByName(nullptr, "Caption", "x");
    QCOMPARE(edit.maxLength(), 5);
    QVERIFY(edit.dynamicPropertyNames().isEmpty());

    // Class names, unlike property names, must match in case, and QObject is not counted although
    // QLineEdit derives from it.
    QVERIFY(InheritsFromClassName(&edit, "QWidget"));
    QVERIFY(!InheritsFromClassName(&edit, "qwidget"));
    QVERIFY(!InheritsFromClassName(&edit, "QObject"));
}

void TControlToolsTest::FiltersAroundCaret()
{
    QLineEdit edit("a1b2c3");
    // The caret stands behind "a1b". One character before it is dropped, so it has to move from 3
    // to 2.
    edit.setCursorPosition(3);
    FilterEditChars(edit, {"a..z"});
    QCOMPARE(edit.text(), "abc");
    QCOMPARE(edit.cursorPosition(), 2);

    // Text set by the program comes back unchanged. Once something is inserted, line breaks and
    // tabs turn into blanks, with one blank for "\r\n".
    edit.setText("two\nlines");
    QCOMPARE(GetLineText(edit), "two\nlines");
    edit.insert("\r\nand\ta tab");
    QCOMPARE(GetLineText(edit), "two lines and a tab");

    TellWhenFull(edit);
    edit.clear();
    // Set after TellWhenFull, so the number in the tip must be read when the tip is made. Three
    // characters still fit; the fourth is refused and brings the tip.
    edit.setMaxLength(3);
    edit.insert("abc");
    QCOMPARE(QToolTip::text(), "");
    edit.insert("d");
    QTRY_VERIFY(QToolTip::text().contains("3 Zeichen"));
}

ORVANE_TEST(TControlToolsTest)
#include "control_tools_test.moc"
