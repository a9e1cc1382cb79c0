/*
 * Checks when a click into an edit field selects its value, so that typing replaces it, and when
 * it just sets the cursor, so that typing goes on. Two tests cover right clicks and the context
 * menu. The third takes its actions from a table, plays each on a plain QLineEdit with
 * TValueClicks and on the line edit inside a TNqFloatSpinEdit, then types a 7 and reads the result
 * from the text: "7" for a replaced value, "12.507" for a cursor behind it.
 */
#include "interface/edits/value_clicks.h"

#include "interface/edits/float_spin_edit.h"
#include "support/test_runner.h"

#include <QApplication>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using TUse = std::function<void(QLineEdit& edit)>;

class TValueClicksTest : public QObject
{
    Q_OBJECT

private slots:
    void TypingReplacesValueOrGoesOn_data();
    void TypingReplacesValueOrGoesOn();

    void ContextMenuIsForWholeValue()
    {
        QLineEdit edit("12.50");
        new TValueClicks(edit);
        edit.show();
        QTest::mouseClick(&edit, Qt::RightButton);
        // QTest sends the click straight to the widget, past the window that would turn it into a
        // context menu event, so that event is sent by hand.
        QContextMenuEvent event(QContextMenuEvent::Mouse, {}, {});
        QApplication::sendEvent(&edit, &event);
        QVERIFY(QApplication::activePopupWidget());
        QApplication::activePopupWidget()->close();
        QCOMPARE(edit.selectedText(), "12.50");
    }

    void RightClickIntoAnyTextIsForAllOfIt()
    {
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        // Comes first in the tab order and so takes the focus when the window opens; the field has
        // to be without it before the first click.
        layout->addWidget(new QPushButton);
        QLineEdit edit("Muster GmbH");
        layout->addWidget(&edit);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        const auto click = [&](Qt::MouseButton button) {
            QTest::mouseClick(window.windowHandle(), button, {}, edit.geometry().center());
            if (QWidget* menu = QApplication::activePopupWidget())
                menu->close();
            return edit.selectedText();
        };
        QCOMPARE(click(Qt::RightButton), "Muster GmbH");
        QCOMPARE(click(Qt::LeftButton), "");
        QCOMPARE(click(Qt::RightButton), "");  // the cursor stands where he wants it
    }
};

// Behind the last digit
static QPoint End(const QLineEdit& edit) { return {edit.width() - 2, edit.height() / 2}; }

static void Click(QLineEdit& edit) { QTest::mouseClick(&edit, Qt::LeftButton, {}, End(edit)); }

static void Drag(QLineEdit& edit, int distance)
{
    QTest::mousePress(&edit, Qt::LeftButton, {}, End(edit));
    const QPointF place = End(edit) - QPoint(distance, 0);
    // The move names the left button as held; without that QLineEdit would not extend the
    // selection.
    QMouseEvent move(QEvent::MouseMove, place, edit.mapToGlobal(place), Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(&edit, &move);
    QTest::mouseRelease(&edit, Qt::LeftButton, {}, place.toPoint());
}

// Keys go to whatever has the focus. For the spin edit that is the spin box, the focus proxy of
// its line edit.
static void Type(const QString& text) { QTest::keyClicks(QApplication::focusWidget(), text); }

void TValueClicksTest::TypingReplacesValueOrGoesOn_data()
{
    QTest::addColumn<TUse>("use");
    QTest::addColumn<QString>("text");
    const auto row = [](const char* name, const QString& text, const TUse& use) {
        QTest::newRow(name) << use << text;
    };
    const auto tabInto = [](QLineEdit& edit) {
        (edit.focusProxy() ? edit.focusProxy() : &edit)->setFocus(Qt::TabFocusReason);
    };
    row("first click", "7", Click);
    row("first click of a shaking hand", "7", [](auto& edit) { Drag(edit, 6); });
    row("double click", "7", [](auto& edit) { QTest::mouseDClick(&edit, Qt::LeftButton, {}, End(edit)); });
    row("a click where the tab key has led", "7", [=](auto& edit) {
        tabInto(edit);
        Click(edit);
    });
    row("a click when the value was entered", "7", [](auto& edit) {
        Click(edit);
        Type("33");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        Click(edit);
    });
    row("second click", "12.507", [](auto& edit) {
        Click(edit);
        Click(edit);
    });
    // The tab key selects 12.50 and 33 replaces it. The click must not select again, so the 7
    // makes 337.
    row("a click into what was just typed", "337", [=](auto& edit) {
        tabInto(edit);
        Type("33");
        Click(edit);
    });
    // Starts 2 pixels inside the right edge and runs over the width of "50" plus 3, so just these
    // two digits are selected and 12.50 becomes 12.7.
    row("a part is dragged over", "12.7",
        [](auto& edit) { Drag(edit, edit.fontMetrics().horizontalAdvance("50") + 3); });
}

void TValueClicksTest::TypingReplacesValueOrGoesOn()
{
    QFETCH(const TUse, use);
    QFETCH(const QString, text);
    // Set before the edits are built, since a widget takes over the default locale when it is
    // created. The guard resets it even if a check returns early.
    QLocale::setDefault(QLocale::c());
    const auto restoreLocale = qScopeGuard([] { QLocale::setDefault(QLocale::system()); });
    QWidget window;
    QLineEdit line("12.50");
    new TValueClicks(line);
    TNqFloatSpinEdit number;
    number.setValue(12.5);
    auto* layout = new QVBoxLayout(&window);
    layout->addWidget(new QPushButton);
    for (QWidget* edit : {static_cast<QWidget*>(&line), static_cast<QWidget*>(&number)}) {
        edit->setFixedWidth(120);
        layout->addWidget(edit);
    }
    line.setAlignment(Qt::AlignRight);
    number.setAlignment(Qt::AlignRight);
    window.show();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    for (QLineEdit* edit : {&line, number.findChild<QLineEdit*>()}) {
        use(*edit);
        Type("7");
        QCOMPARE(edit->text(), text);
    }
}

ORVANE_TEST(TValueClicksTest)
#include "value_clicks_test.moc"
