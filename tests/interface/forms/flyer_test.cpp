/*
 * Tests the small window TFlyer, which shows texts in cells beside its owner. The tests cover its
 * size, which follows the cells, its place, which must stay on the screen and off the mouse, and
 * its hiding by a click or along with its owner.
 */
#include "interface/forms/flyer.h"

#include "support/test_runner.h"

#include <QLineEdit>
#include <QScreen>

class TFlyerTest : public QObject
{
    Q_OBJECT

private slots:
    void GrowsWithItsCells();
    void StaysOnScreenWithoutFocus();
    void HidesByClickAndWithOwner();
};

void TFlyerTest::GrowsWithItsCells()
{
    QWidget owner;
    TFlyer flyer(&owner);
    flyer.SetCell(0, 0, "Part:");
    const QSize small = flyer.size();
    // 250 characters have to wrap: the height more than doubles while the width grows by less than
    // 350 pixels.
    flyer.SetCell(1, 3, QString("4711 ").repeated(50));
    QCOMPARE(flyer.GetCell(0, 0), "Part:");
    QCOMPARE(flyer.GetCell(1, 2), "");
    QVERIFY(flyer.height() > 2 * small.height());
    QVERIFY(flyer.width() < small.width() + 350);
    flyer.Clear();
    flyer.SetCell(0, 0, "Part:");
    QCOMPARE(flyer.size(), small);
}

void TFlyerTest::StaysOnScreenWithoutFocus()
{
    QLineEdit owner;
    owner.show();
    QVERIFY(QTest::qWaitForWindowActive(&owner));
    owner.setFocus();
    TFlyer flyer(&owner);
    flyer.SetCell(0, 0, "Part");
    const QRect screen = owner.screen()->availableGeometry();
    // One point is the last pixel of the screen, the other lies 50 pixels outside it, so the flyer
    // has to be pushed back from both sides.
    for (const QPoint& corner : {screen.bottomRight(), screen.topLeft() - QPoint(50, 50)}) {
        flyer.move(corner);
        flyer.ShowFlyer(true);
        QVERIFY(flyer.isVisible());
        QVERIFY(screen.contains(flyer.geometry()));
    }
    flyer.move(screen.bottomRight());
    // Growing while visible must move it as well, since it already touches the corner.
    flyer.SetCell(1, 5, "a longer text than before");
    QVERIFY(screen.contains(flyer.geometry()));
    QVERIFY(owner.hasFocus());

    // Just 10 pixels above the lower edge there is no room below the mouse, so the flyer has to go
    // above it.
    const QPoint mouse = screen.bottomLeft() + QPoint(100, -10);
    flyer.PlaceNear(mouse);
    QVERIFY(flyer.geometry().bottom() < mouse.y());

    // A screen 1000 pixels high gives 40 lines, meant to be too tall for the space above or below
    // the middle. The flyer then has to go beside the mouse, to the left near the right edge and
    // to the right near the left edge.
    flyer.SetCell(0, 0, QString("line\n").repeated(screen.height() / 25));
    for (const int fromRight : {10, screen.width() - 10}) {
        const QPoint middle(screen.right() - fromRight, screen.center().y());
        flyer.PlaceNear(middle);
        QVERIFY(screen.contains(flyer.geometry()));
        QVERIFY(!flyer.geometry().contains(middle));  // there it would hide itself
    }
}

void TFlyerTest::HidesByClickAndWithOwner()
{
    QWidget window;
    QWidget owner(&window);
    TFlyer flyer(&owner);
    flyer.SetCell(0, 0, "Part");
    window.show();
    flyer.ShowFlyer(true);
    QTest::mouseClick(&flyer, Qt::LeftButton);
    QVERIFY(!flyer.isVisible());
    flyer.ShowFlyer(true);
    // The owner is hidden here just through its parent, and the flyer has to follow that, too.
    window.hide();
    QVERIFY(!flyer.isVisible());
}

ORVANE_TEST(TFlyerTest)
#include "flyer_test.moc"
