/*
 * Checks that input given before the user saw its effect is dropped, for clicks on changed lists
 * and for commands that are repeated while the program is busy. Timestamps decide, not the moment
 * of delivery, so the tests stamp their events with times from one running clock. An event can
 * thus be delivered after some work and still count as given during it. Commands that make steps
 * or open entries are the exception, since there each repetition is meant.
 */
#include "interface/forms/late_input.h"
#include "interface/forms/typed_entries.h"
#include "support/test_runner.h"

#include <QMouseEvent>
#include <QPushButton>
#include <QShortcut>
#include <QThread>

class TLateInputTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs once before all tests, so the times go on rising from one test or data row to the next.
    void initTestCase() { m_display.start(); }

    // Another list comes, and is painted, while the clicks wait.
    void AClickIsForTheListThatWasSeen()
    {
        QWidget window;
        window.resize(200, 100);
        QWidget list(&window);
        list.resize(100, 100);
        window.show();
        QVERIFY(QTest::qWaitForWindowExposed(&window));
        TLateInput clicks;
        // Asks about a left click at height 50. The list covers x from 0 to 100, so 50 lies on it
        // and 150 beside it.
        const auto isDropped = [&](int x, qint64 time, QEvent::Type type = QEvent::MouseButtonPress) {
            QMouseEvent event(type, QPointF(x, 50), QPointF(x, 50), Qt::LeftButton, Qt::LeftButton,
                              Qt::NoModifier);
            event.setTimestamp(quint64(time));
            return clicks.IsLate(*window.windowHandle(), event);
        };
        QVERIFY(!isDropped(50, m_display.elapsed()));
        QThread::msleep(50);
        const qint64 before = m_display.elapsed();
        QThread::msleep(50);
        TLateInput::NoteNewContent(list);
        QVERIFY(isDropped(50, m_display.elapsed()));  // not painted yet
        // Lets Qt deliver the paint event. Here the painting is noticed without the test passing
        // it on.
        QCoreApplication::processEvents();
        QThread::msleep(50);
        QVERIFY(isDropped(50, before));
        // A release without its press would be half a click, so it is dropped as well.
        QVERIFY(isDropped(50, before, QEvent::MouseButtonRelease));
        QVERIFY(!isDropped(150, before));  // beside the list
        QVERIFY(!isDropped(50, m_display.elapsed()));
        QVERIFY(!isDropped(50, m_display.elapsed(), QEvent::MouseButtonRelease));
    }

    // The server answers slowly, and the same command comes again: twice while that lasts, and once when the
    // user has seen what it did.
    void ACommandThatIsGivenAgainUnseenIsTheSameWish_data()
    {
        QTest::addColumn<int>("first");  // a key, or 0 for a click
        QTest::addColumn<int>("again");
        QTest::addColumn<bool>("makesSteps");
        QTest::addColumn<bool>("opensEntry");
        QTest::newRow("clicks") << 0 << 0 << false << false;
        QTest::newRow("Enter on the button") << int(Qt::Key_Return) << int(Qt::Key_Return) << false << false;
        QTest::newRow("its key") << int(Qt::Key_Delete) << int(Qt::Key_Delete) << false << false;
        QTest::newRow("a click, then its key") << 0 << int(Qt::Key_Delete) << false << false;
        // With makesSteps, giving the command again means one step more, so nothing may be
        // dropped.
        QTest::newRow("clicks to the next hit") << 0 << 0 << true << false;
        QTest::newRow("the key to the next hit")
            << int(Qt::Key_Delete) << int(Qt::Key_Delete) << true << false;
        QTest::newRow("entries are typed without looking") << 0 << 0 << false << true;
    }
    void ACommandThatIsGivenAgainUnseenIsTheSameWish()
    {
        QFETCH(int, first);
        QFETCH(int, again);
        QFETCH(bool, makesSteps);
        QFETCH(bool, opensEntry);
        QWidget window;
        QPushButton button(&window);
        button.move(m_nextPlace, 0);  // a second click in one place would be for the last window
        m_nextPlace += 30;
        // Clicks must not take the focus from the window, where the shortcut is awaited.
        button.setFocusPolicy(Qt::NoFocus);
        // Creates the QShortcut as a child of the window, which is where it is looked up below.
        LetKeyPress(button, window, Qt::Key_Delete);
        // Auto-repeat on the button and on its shortcut is what marks a command as one that makes
        // steps.
        button.setAutoRepeat(makesSteps);
        window.findChild<QShortcut*>()->setAutoRepeat(makesSteps);
        int done = 0;
        connect(&button, &QPushButton::clicked, &window, [&] {
            // The entry is gone again before the pause begins. Having opened it is enough for the
            // later clicks to count.
            if (opensEntry) {
                QWidget entry;
                TTypedEntries::LetTypeAhead(entry);
                entry.show();
            }
            // Plays the slow server. The click handler runs inside Give, so the first Give returns
            // after 200 ms at the earliest.
            QThread::msleep(200);
            ++done;
        });
        window.setFocusPolicy(Qt::StrongFocus);
        window.show();
        window.setFocus();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        const qint64 begin = m_display.elapsed();
        // The command is at work from 0 to at least 200 ms. The repetitions stamped 100 and 150
        // fall into that time and are dropped, although the second is sent after a pause in which
        // the window could be painted. The last one bears the present time and counts, which makes
        // 2. Where repetitions are meant, all 4 count.
        Give(window, button, first, begin);
        Give(window, button, again, begin + 100);
        QTest::qWait(50);
        Give(window, button, again, begin + 150);
        Give(window, button, again, m_display.elapsed());
        QCOMPARE(done, opensEntry || makesSteps ? 4 : 2);
    }

private:
    // Gives one command with the chosen time: a click for 0, a shortcut for Delete, else a key
    // press and release on the button.
    static void Give(QWidget& window, QPushButton& button, int key, qint64 time)
    {
        const QPointF place = button.geometry().center();
        if (key == Qt::Key_Delete) {
            // A key event sent straight to a widget passes by Qt's shortcuts, so this key needs
            // another way.
            qt_sendShortcutOverrideEvent(&window, ulong(time), key, {});
            return;
        }
        for (const bool isDown : {true, false}) {
            // Qt reports the buttons that are down after the event, so there are none at the
            // release.
            QMouseEvent click(isDown ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease, place,
                              window.mapToGlobal(place), Qt::LeftButton,
                              isDown ? Qt::LeftButton : Qt::NoButton, {});
            QKeyEvent press(isDown ? QEvent::KeyPress : QEvent::KeyRelease, key, {});
            click.setTimestamp(quint64(time));
            press.setTimestamp(quint64(time));
            if (key == 0)
                QCoreApplication::sendEvent(window.windowHandle(), &click);
            else
                QCoreApplication::sendEvent(&button, &press);
        }
    }

    QElapsedTimer m_display;  // its clock
    // Goes up by 30 with each data row, so the buttons stand at 0, 30, 60 and so on.
    int m_nextPlace = 0;
};

ORVANE_TEST(TLateInputTest)
#include "late_input_test.moc"
