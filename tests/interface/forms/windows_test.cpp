/*
 * Checks the helpers that find windows by class or title, handle the waiting events of one window
 * and pass on the mouse events of a viewer inside a host. The forwarder turns what happens on the
 * viewer into signals; a right click opens its own menu or, if it has none, asks the nearest
 * window around it that offers one.
 */
#include "interface/forms/windows.h"

#include "support/test_runner.h"

#include <QLabel>
#include <QMenu>
#include <QMouseEvent>
#include <QPushButton>

class TWindowsTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsWindows();
    void HandlesMessagesOfAWindow();
    void ForwardsTheMouse();
    void OpensTheMenuOfTheNearestWindow();
};

void TWindowsTest::FindsWindows()
{
    QWidget window;
    QLabel first(&window);
    QPushButton inner(&first);
    QLabel second(&window);
    second.setWindowTitle("Plan");
    QCOMPARE(FindChildWindow(&window, nullptr, "QLabel"), &first);
    // The search goes on behind the given child, so repeated calls walk through the children and
    // end with null.
    QCOMPARE(FindChildWindow(&window, &first, "QLabel"), &second);
    QCOMPARE(FindChildWindow(&window, &second, "QLabel"), nullptr);
    // An empty class name leaves the title to decide.
    QCOMPARE(FindChildWindow(&window, nullptr, "", "Plan"), &second);
    // The button is a grandchild; only the deep search below reaches it.
    QCOMPARE(FindChildWindow(&window, nullptr, "QPushButton"), nullptr);
    QCOMPARE(FindWindowByClassDeep(&window, "QPushButton"), &inner);
    // Class names may hold wildcards, and case does not matter.
    QVERIFY(FindThreadWindowsByClass("qwid*t").contains(&window));
    // The class fits, but the label is a child and no window of its own.
    QVERIFY(!FindThreadWindowsByClass("QLabel").contains(&first));
}

void TWindowsTest::HandlesMessagesOfAWindow()
{
    QWidget window;
    bool isDone = false;
    QMetaObject::invokeMethod(
        &window, [&] { isDone = true; }, Qt::QueuedConnection);
    // Without a window nothing is handled, so the queued call is still waiting.
    QVERIFY(!PumpWindowMessages(nullptr));
    QVERIFY(!isDone);
    QVERIFY(PumpWindowMessages(&window));
    QVERIFY(isDone);
}

void TWindowsTest::ForwardsTheMouse()
{
    QWidget host;
    QWidget viewer(&host);
    host.resize(200, 200);
    viewer.setGeometry(50, 50, 100, 100);
    QMenu menu;
    menu.addAction("Drucken");
    QStringList calls;
    TMouseForwarder forwarder(host, viewer, &menu);
    const auto note = [&](const QString& name) {
        return [&, name](const QMouseEvent& event) {
            // "down 1 10" stands for the left button at x = 10, measured in the viewer and not in
            // the host, where it would be 60.
            calls += QString("%1 %2 %3").arg(name).arg(int(event.button())).arg(event.position().x());
        };
    };
    connect(&forwarder, &TMouseForwarder::MouseMove, this, note("move"));
    connect(&forwarder, &TMouseForwarder::MouseDown, this, note("down"));
    connect(&forwarder, &TMouseForwarder::MouseUp, this, note("up"));
    connect(&forwarder, &TMouseForwarder::Click, this, [&] { calls += "click"; });
    connect(&forwarder, &TMouseForwarder::DoubleClick, this, [&] { calls += "double"; });
    host.show();
    QVERIFY(QTest::qWaitForWindowExposed(&host));

    QTest::mouseClick(&viewer, Qt::LeftButton, {}, {10, 10});
    // The exchange empties the list, so the next check sees new calls alone.
    QCOMPARE(std::exchange(calls, {}), QStringList({"down 1 10", "up 1 10", "click"}));
    QTest::mouseClick(&viewer, Qt::LeftButton, Qt::AltModifier, {10, 10});
    // With Alt held no "down" is reported, though "up" and "click" still are.
    QCOMPARE(std::exchange(calls, {}), QStringList({"up 1 10", "click"}));
    QTest::mouseDClick(&viewer, Qt::LeftButton, {}, {10, 10});
    // A double click also sends ordinary presses and releases, so just the "double" entries are
    // counted.
    QCOMPARE(std::exchange(calls, {}).count("double"), 1);
    QVERIFY(!menu.isVisible());
    QTest::mouseClick(&viewer, Qt::RightButton, {}, {10, 10});
    // The right button gives "down" and "up" but no "click"; it opens the menu instead.
    QCOMPARE(calls, QStringList({"down 2 10", "up 2 10"}));
    QVERIFY(menu.isVisible());
}

void TWindowsTest::OpensTheMenuOfTheNearestWindow()
{
    QWidget panel;
    QWidget host(&panel);
    auto* const viewer = new QWidget(&host);
    new TMouseForwarder(host, *viewer);
    panel.resize(200, 200);
    host.setGeometry(20, 20, 150, 150);
    viewer->setGeometry(30, 30, 100, 100);
    panel.setContextMenuPolicy(Qt::CustomContextMenu);
    QSignalSpy requests(&panel, &QWidget::customContextMenuRequested);
    panel.show();
    QVERIFY(QTest::qWaitForWindowExposed(&panel));

    // The viewer begins at 20 + 30 = 50 in the panel, so this point lies in it at (10, 10). The
    // click goes to the window handle to take the way of real input.
    QTest::mouseClick(panel.windowHandle(), Qt::RightButton, {}, {60, 60});
    QCOMPARE(requests.size(), 1);
    // The panel must get the place in its own coordinates, (60, 60), or its menu would open in the
    // wrong spot.
    QCOMPARE(requests[0][0].toPoint(), QPoint(60, 60));
}

ORVANE_TEST(TWindowsTest)
#include "windows_test.moc"
