/*
 * Checks that a click is dropped if it was made before the user could see the new content below
 * it. The test builds mouse events with chosen timestamps and hands them to TLateClicks::IsLate
 * itself, without sending them through Qt. The list fills the left half of the window, so x = 50
 * hits it and x = 150 does not.
 */
#include "interface/forms/late_clicks.h"
#include "support/test_runner.h"

#include <QMouseEvent>
#include <QPaintEvent>
#include <QPushButton>
#include <QThread>

class TLateClicksTest : public QObject
{
    Q_OBJECT

private slots:
    // Another list comes, and is painted, while the clicks wait.
    void AClickIsForTheListThatWasSeen()
    {
        QWidget window;
        window.resize(200, 100);
        QWidget list(&window);
        list.resize(100, 100);
        window.show();
        QVERIFY(QTest::qWaitForWindowExposed(&window));
        TLateClicks clicks;
        QElapsedTimer display;
        display.start();
        const auto isDropped = [&](int x, qint64 time, QEvent::Type type = QEvent::MouseButtonPress) {
            QMouseEvent event(type, QPointF(x, 50), QPointF(x, 50), Qt::LeftButton, Qt::LeftButton,
                              Qt::NoModifier);
            event.setTimestamp(quint64(time));
            return clicks.IsLate(*window.windowHandle(), event);
        };
        QVERIFY(!isDropped(50, display.elapsed()));
        // The pauses keep the moments apart: "before" is at about 50 ms, the new content and its
        // painting at about 100, the last clicks at about 150.
        QThread::msleep(50);
        const qint64 before = display.elapsed();
        QThread::msleep(50);
        TLateClicks::NoteNewContent(list);
        QVERIFY(isDropped(50, display.elapsed()));  // not painted yet
        // The paint event tells the object that the list is now visible. The answer does not
        // matter here.
        clicks.IsLate(list, QPaintEvent(list.rect()));
        QThread::msleep(50);
        QVERIFY(isDropped(50, before));
        // The release must share the fate of its press, or a widget would get half a click.
        QVERIFY(isDropped(50, before, QEvent::MouseButtonRelease));
        QVERIFY(!isDropped(150, before));  // beside the list
        QVERIFY(!isDropped(50, display.elapsed()));
        QVERIFY(!isDropped(50, display.elapsed(), QEvent::MouseButtonRelease));
    }
};

ORVANE_TEST(TLateClicksTest)
#include "late_clicks_test.moc"
