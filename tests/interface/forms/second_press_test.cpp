/*
 * Checks how TSecondPress tells a press meant for the window before from one meant for the window
 * now in view. The tests hand it events one by one, and IsSecond returns true for a press that is
 * to be dropped. Show, paint, hide and focus events tell it what is new; key and mouse presses are
 * then judged against that. Two clocks are at work: a view grows old in real time, hence the
 * waits, while key presses carry m_time, which stands still unless a test moves it.
 */
#include "interface/forms/second_press.h"
#include "interface/forms/typed_entries.h"
#include "support/test_runner.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QStackedWidget>
#include <QWindow>

class TSecondPressTest : public QObject
{
    Q_OBJECT

private slots:
    // The filter starts without memory in every test; m_time and the two windows are carried on.
    void init() { m_presses = {}; }

    void AKeyIsRepeatedInANewView_data()
    {
        QTest::addColumn<int>("first");
        QTest::addColumn<int>("second");
        QTest::addColumn<bool>("isDropped");
        // The same key again in a new view is dropped. Another key is a deliberate answer, and
        // Down may be repeated because it only moves.
        QTest::newRow("Enter twice") << int(Qt::Key_Return) << int(Qt::Key_Return) << true;
        QTest::newRow("a command and its answer") << int(Qt::Key_Delete) << int(Qt::Key_Return) << false;
        QTest::newRow("steps") << int(Qt::Key_Down) << int(Qt::Key_Down) << false;
    }
    void AKeyIsRepeatedInANewView()
    {
        QFETCH(int, first);
        QFETCH(int, second);
        QFETCH(bool, isDropped);
        QVERIFY(!Press(m_page, first));
        // Repeating a key is no reason to drop it as long as the view stays the same.
        QVERIFY(!Press(m_page, first));
        Focus(m_dialog);
        QCOMPARE(Press(m_dialog, second), isDropped);
        // After 600 ms the dialog is no longer new, and the same key counts.
        QTest::qWait(600);
        QVERIFY(!Press(m_dialog, second));
    }

    void AChoiceInAListIsNoAnswerToTheQuestionBehindIt()
    {
        QWindow list;
        list.setFlags(Qt::Popup);
        // The popup gets the key as a ShortcutOverride and not as a KeyPress; it must be
        // remembered all the same.
        QVERIFY(!Press(list, Qt::Key_Return, QEvent::ShortcutOverride));
        Focus(m_dialog);
        QVERIFY(Press(m_dialog, Qt::Key_Return));
        QTest::qWait(400);
        QVERIFY(!Press(m_dialog, Qt::Key_Return));
    }

    void EscLeavesOneWindowAfterTheOther()
    {
        Focus(m_dialog);
        QVERIFY(!Press(m_dialog, Qt::Key_Escape));
        Focus(m_page);
        // Escape is repeated in a window that has just got the focus, yet it passes: the page was
        // there before and is not a new question.
        QVERIFY(!Press(m_page, Qt::Key_Escape));
        // Now a window is newly shown, so the same Escape would answer a question that nobody has
        // read. It is dropped, also when repeated.
        QVERIFY(!m_presses.IsSecond(m_dialog, QShowEvent()));  // "Save first?"
        Focus(m_dialog);
        QVERIFY(Press(m_dialog, Qt::Key_Escape));
        QVERIFY(Press(m_dialog, Qt::Key_Escape));
    }

    void APageIsNewUntilItWasSeen()
    {
        QStackedWidget pages;
        auto* page = new QWidget;
        pages.addWidget(page);
        QVERIFY(!Press(m_page, Qt::Key_Return));
        QVERIFY(!m_presses.IsSecond(*page, QShowEvent()));
        QTest::qWait(400);  // it is being filled
        // 400 ms have passed, but the page has not been painted. The time to look at it begins
        // with its first paint.
        QVERIFY(Press(m_page, Qt::Key_Return));
        QVERIFY(!m_presses.IsSecond(*page, QPaintEvent(QRect())));
        QTest::qWait(0);
        QVERIFY(Press(m_page, Qt::Key_Return));
        QTest::qWait(400);
        QVERIFY(!Press(m_page, Qt::Key_Return));
        QVERIFY(!m_presses.IsSecond(*page, QShowEvent()));
        // A page hidden before it was painted must no longer hold back keys, or they would be
        // dropped for good.
        QVERIFY(!m_presses.IsSecond(*page, QHideEvent()));
        QVERIFY(!Press(m_page, Qt::Key_Return));
    }

    // "Delete" is disabled behind the last row, and the next button has the focus.
    void AButtonIsPressedOnce()
    {
        QPushButton button;
        button.show();
        button.setFocus();
        QVERIFY(QTest::qWaitForWindowActive(&button));
        // The press names m_page, but what counts is the button that has the focus in the
        // application.
        QVERIFY(!Press(m_page, Qt::Key_Space));
        QVERIFY(Press(m_page, Qt::Key_Space));
        // This moves the time stamp of the next press by 600 ms without waiting.
        m_time += 600;
        QVERIFY(!Press(m_page, Qt::Key_Space));
        button.setAutoRepeat(true);  // as that to the next hit
        // The time stamp is the same as before, but a button that repeats itself is meant to be
        // pressed in quick succession.
        QVERIFY(!Press(m_page, Qt::Key_Space));
    }

    void EntriesAreTypedWithoutLooking()
    {
        QPushButton opener;
        opener.show();
        opener.setFocus();
        // The plain button has to come first, as the mark set by LetTypeAhead stays on it.
        for (const bool isEntry : {false, true}) {
            if (isEntry)
                TTypedEntries::LetTypeAhead(opener);
            Focus(m_dialog);
            // The result does not matter; this is the press that the next one repeats in the other
            // window.
            Press(m_dialog, Qt::Key_Return);
            Focus(*opener.windowHandle());
            QCOMPARE(Press(*opener.windowHandle(), Qt::Key_Return), !isEntry);
        }
    }

    void ASecondClickIsForTheWindowBefore()
    {
        Focus(m_dialog);
        QVERIFY(!Click(m_page, {100, 100}));
        QVERIFY(!Click(m_page, {100, 100}));
        QVERIFY(!Click(m_dialog, {200, 100}));  // he has moved the mouse there
        // The mouse has not moved since the last click, but another window now lies beneath it, so
        // the click is dropped. The double click that follows at this place is dropped too.
        QVERIFY(Click(m_page, {200, 100}));
        QVERIFY(Click(m_page, {200, 100}, QEvent::MouseButtonDblClick));
    }

private:
    void Focus(QWindow& window)
    {
        window.show();
        window.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        // The filter is told of the new focus by hand; a change of focus itself is never a second
        // press.
        QVERIFY(!m_presses.IsSecond(window, QFocusEvent(QEvent::FocusIn)));
    }
    bool Press(const QWindow& window, int key, QEvent::Type type = QEvent::KeyPress)
    {
        QKeyEvent event(type, key, {});
        // A key event made by hand has the time stamp 0, so it is given the time of the test.
        event.setTimestamp(m_time);
        return m_presses.IsSecond(window, event);
    }
    bool Click(const QWindow& window, const QPointF& place, QEvent::Type type = QEvent::MouseButtonPress)
    {
        return m_presses.IsSecond(window,
                                  QMouseEvent(type, place, place, place, Qt::LeftButton, Qt::LeftButton, {}));
    }

    TSecondPress m_presses;
    quint64 m_time = 1000;  // the display's
    QWindow m_page, m_dialog;
};

ORVANE_TEST(TSecondPressTest)
#include "second_press_test.moc"
