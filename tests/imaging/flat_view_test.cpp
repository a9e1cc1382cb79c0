/*
 * Paints the flat view into images and searches them for known colours, to check where the
 * drawing, its hotspots and their marks lie. The sharp picture is made in the background while the
 * view shows a stretched one, so a helper repaints until the view reports it sharp. Cases start
 * with a 500 by 500 view on a sheet of 2000 by 1000 units: at zoom 100 the scale is a quarter and
 * the sheet covers y from 125 to 375. Many positions below follow from this.
 */
#include "imaging/flat_view.h"

#include "imaging/link_hint.h"
#include "imaging/pan_window.h"
#include "imaging/raster_view.h"
#include "support/test_runner.h"
#include "test_drawings.h"

#include <QScrollBar>
#include <QSemaphore>

namespace {

class TOpenGear : public TNqGearDll
{
public:
    using TNqGearDll::SetDrawing;
};

QImage Picture(QWidget& view, int density = 1)
{
    QImage image(view.size() * density, QImage::Format_RGB32);
    // The ratio keeps the view's own coordinates while the image gets density times as many pixels
    // each way; positions found in it are therefore device pixels.
    image.setDevicePixelRatio(density);
    view.render(&image);
    return image;
}

QImage SharpPicture(TFlatView& view, int density = 1)
{
    QImage image;
    view.SetPaintEnabled(false);  // the screen would ask for its own density
    const bool isSharp = QTest::qWaitFor([&] {
        // Painting asks for the sharp picture, and the events handled between two tries let it
        // arrive. The image is drawn before the question, so a true answer applies to it.
        view.SetPaintEnabled(true);
        image = Picture(view, density);
        view.SetPaintEnabled(false);
        return view.IsSharp();
    });
    view.SetPaintEnabled(true);
    return isSharp ? image : QImage();
}

QRect BoxOf(const QImage& image, const QColor& color)
{
    QRect box;
    for (int y = 0; y < image.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(image.constScanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            // Takes exact matches only, so blended edge pixels do not count. Both values carry an
            // alpha of 255 as long as the image is RGB32. Without a match the box stays null.
            if (row[x] == color.rgb())
                box |= QRect(x, y, 1, 1);
        }
    }
    return box;
}

void Drag(QWidget& view, QPoint from, QPoint to)
{
    QTest::mousePress(&view, Qt::LeftButton, {}, from);
    MoveMouse(view, to, Qt::LeftButton);
    QTest::mouseRelease(&view, Qt::LeftButton, {}, to);
}

}  // namespace

class TFlatViewTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void MarkLiesOnItsCallout_data();
    void MarkLiesOnItsCallout();
    void OwnerMayPaintTheHotspots();
    void DarkPaletteTurnsOnlyLines();
    void ZoomingDoesNotWaitForTheSharpPicture();
    void WhatCannotBePaintedIsNoWhiteSheet();
    void ClicksFindTheNearestHotspot();
    void DraggingMovesAndIsNoClick();
    void RectangleFillsTheView();
    void HintFollowsTheMouse();
    void ScrollBarsAndOverviewMoveTheView();
    void GivesTheShownSection();
    void OddDrawingsAndHotspotsDoNoHarm();

private:
    std::unique_ptr<TOpenGear> m_view;
    QStringList m_clicks;
};

void TFlatViewTest::init()
{
    m_view = std::make_unique<TOpenGear>();
    m_view->resize(500, 500);
    m_view->SetPicture(TDrawingPicture(MakeDrawing()));
    m_view->show();
    m_clicks.clear();
    connect(m_view.get(), &TFlatView::LinkClicked,
            [&](const TGearLink* link) { m_clicks << (link ? link->key : "-"); });
    connect(m_view.get(), &TFlatView::LinkDoubleClicked,
            [&](const TGearLink* link) { m_clicks << link->key + "!"; });
}

void TFlatViewTest::MarkLiesOnItsCallout_data()
{
    QTest::addColumn<bool>("isScan");
    QTest::addColumn<int>("zoom");
    QTest::addColumn<int>("density");
    for (const bool isScan : {true, false}) {
        for (const auto& [zoom, density] : {std::pair(100, 1), {100, 2}, {333, 1}, {2000, 2}})
            QTest::addRow("%s, %d %%, density %d", isScan ? "scan" : "colour", zoom, density)
                << isScan << zoom << density;
    }
}

void TFlatViewTest::MarkLiesOnItsCallout()
{
    QFETCH(bool, isScan);
    QFETCH(int, zoom);
    QFETCH(int, density);
    // The bar is white or blue here, so that black is left to the number alone.
    QImage drawing = MakeDrawing(isScan ? Qt::white : Qt::blue);
    m_view->SetPicture(TDrawingPicture(
        isScan ? drawing.convertToFormat(QImage::Format_Mono, Qt::ThresholdDither) : drawing));
    m_view->AddLink(MakeLink("5"));
    m_view->SelectLinksByKey("5");
    m_view->SetZoom(zoom);
    m_view->CenterLink(m_view->GetLink(0));

    const QImage shown = SharpPicture(*m_view, density).copy(0, 0, 470 * density, 470 * density);
    const QRectF tint = BoxOf(shown, m_view->options.colorLinkMarkiert);
    const QRectF number = BoxOf(shown, Qt::black);  // stays black under the tint
    const QRectF ring = BoxOf(shown, m_view->palette().link().color());
    QVERIFY(tint.contains(number) && ring.contains(tint));
    QVERIFY(QLineF(tint.center(), number.center()).length() <= 1.5);
    QVERIFY(std::abs(tint.width() - tint.height()) <= 1);
    QCOMPARE(shown.pixelColor(ring.topLeft().toPoint() - QPoint(density, density)),
             QColor(Qt::white));  // it is round
}

void TFlatViewTest::OwnerMayPaintTheHotspots()
{
    m_view->options.onLinkPaint = [](QPainter& painter, const TGearLink&, const QRectF& box) {
        painter.fillRect(box, Qt::magenta);
    };
    m_view->AddLink(MakeLink("5"));
    const QImage shown = SharpPicture(*m_view);
    QVERIFY(BoxOf(shown, Qt::magenta).contains(100, 205));
    QVERIFY(BoxOf(shown, Qt::yellow).isNull());
}

void TFlatViewTest::DarkPaletteTurnsOnlyLines()
{
    QPalette dark;
    dark.setColor(QPalette::Base, "#191d21");
    dark.setColor(QPalette::Text, "#e4e9ed");
    m_view->setPalette(dark);
    m_view->AddLink(MakeLink("5"));
    // At (50, 350) lies blank sheet, at (350, 300) the bar, and at (50, 50) nothing of the sheet,
    // which begins at y 125.
    const QPoint paper(50, 350);
    const QPoint bar(350, 300);
    QImage shown = SharpPicture(*m_view);
    QCOMPARE(shown.pixelColor(paper), dark.base().color());
    QCOMPARE(shown.pixelColor(bar), dark.text().color());
    const QColor tint = shown.pixelColor(100, 205);
    QVERIFY(tint.lightness() < 128 && tint.red() > tint.blue());

    // A colour picture keeps its white paper and its red; only the area around the sheet follows
    // the palette.
    m_view->SetPicture(TDrawingPicture(MakeDrawing(Qt::red)));
    shown = SharpPicture(*m_view);
    QCOMPARE(shown.pixelColor(paper), QColor(Qt::white));
    QCOMPARE(shown.pixelColor(bar), QColor(Qt::red));
    QCOMPARE(shown.pixelColor(50, 50), dark.base().color());
}

void TFlatViewTest::ZoomingDoesNotWaitForTheSharpPicture()
{
    // One permit lets the first picture through; later ones wait until the case allows them.
    // Shared ownership keeps the semaphore alive for a worker that outlasts the case.
    const auto permits = std::make_shared<QSemaphore>(1);
    // Also runs when a check fails and returns early, so that no worker stays blocked.
    const auto releaseAll = qScopeGuard([&] { permits->release(100); });
    const TDrawingPicture picture(MakeDrawing(Qt::blue));
    m_view->SetDrawing({.bounds = QRectF(0, 0, 2000, 1000), .render = [=](const QRectF& area, QSize size) {
                            permits->acquire();
                            return picture.RenderPart(area, size);
                        }});
    QVERIFY(!SharpPicture(*m_view).isNull());

    TurnWheel(*m_view, {350, 300}, 2);
    TurnWheel(*m_view, {350, 300}, 2);
    // Four notches of 1.25 each take 100 to 244.
    QCOMPARE(m_view->GetZoom(), 244);
    const QRect stretched = BoxOf(Picture(*m_view), Qt::blue);
    QVERIFY(!m_view->IsSharp());
    permits->release();
    const QRect sharp = BoxOf(SharpPicture(*m_view), Qt::blue);
    // The bar's centre lay under the mouse, and zooming with the wheel keeps that point in place.
    QVERIFY((sharp.center() - QPoint(350, 300)).manhattanLength() <= 3);
    QVERIFY((stretched.topLeft() - sharp.topLeft()).manhattanLength() <= 6);

    // It may go while a picture is under way.
    TurnWheel(*m_view, {350, 300}, 1);
    Picture(*m_view);
    m_view.reset();
    permits->release();
    // The render still has to finish and its result be delivered, with the view already gone.
    qApp->findChild<QThreadPool*>()->waitForDone();
    QCoreApplication::processEvents();
}

void TFlatViewTest::WhatCannotBePaintedIsNoWhiteSheet()
{
    const auto works = std::make_shared<std::atomic_bool>(true);
    const TDrawingPicture picture(MakeDrawing(Qt::blue));
    const TFlatDrawing drawing = {.bounds = QRectF(0, 0, 2000, 1000),
                                  .render = [=](const QRectF& area, QSize size) {
                                      return *works ? picture.RenderPart(area, size) : QImage();
                                  }};
    m_view->SetDrawing(drawing);
    QVERIFY(!SharpPicture(*m_view).isNull());
    *works = false;
    for (const int zoom : {100, 120}) {  // the whole fails, then a part: the picture at hand stays
        // Larger than before, so the picture at hand is too coarse and a new one is asked for. Its
        // failure also ends the waiting: the view counts as sharp with the old picture.
        m_view->resize(1200, 1200);
        m_view->SetZoom(zoom);
        QVERIFY(!BoxOf(SharpPicture(*m_view), Qt::blue).isEmpty());
    }
    // A section for the caller is rendered afresh, so here the failure shows as a null image.
    QVERIFY(m_view->RenderVisibleArea(100).isNull());

    QSignalSpy loaded(m_view.get(), &TFlatView::Loaded);
    m_view->SetDrawing(drawing);
    Picture(*m_view);
    QVERIFY(loaded.wait());
    // Loaded is sent after a failure too; IsLoaded tells the outcome.
    QVERIFY(!m_view->IsLoaded());
}

void TFlatViewTest::ClicksFindTheNearestHotspot()
{
    m_view->AddLink(MakeLink("1"));  // 10 pixels around (105, 205)
    // 80 units are 20 pixels, which centres the second hotspot at (125, 205).
    m_view->AddLink(MakeLink("2", calloutRect.translated(80, 0)));
    // The point (91, 219) lies just outside the first and still counts; (117, 205) is 12 pixels
    // from the first centre but 8 from the second; (105, 225) is too far from both.
    for (const QPoint at : {QPoint(105, 205), {91, 219}, {117, 205}, {105, 225}})
        QTest::mouseClick(m_view.get(), Qt::LeftButton, {}, at);
    QTest::mouseClick(m_view.get(), Qt::RightButton, {}, {105, 205});
    QTest::mouseDClick(m_view.get(), Qt::LeftButton, {}, {125, 205});
    QCOMPARE(m_clicks, QStringList({"1", "1", "2", "-", "2!"}));
}

void TFlatViewTest::DraggingMovesAndIsNoClick()
{
    m_view->SetZoom(400);
    const QPoint before(m_view->ViewToImageX(0), m_view->ViewToImageY(0));
    Drag(*m_view, {200, 200}, {260, 170});
    // At 400 a pixel is one unit. The sheet follows the hand, so the unit in the view's corner
    // moves the opposite way.
    QCOMPARE(QPoint(m_view->ViewToImageX(0), m_view->ViewToImageY(0)), before - QPoint(60, -30));
    QVERIFY(m_clicks.isEmpty());
    Drag(*m_view, {200, 200}, {202, 201});  // a hand that shakes
    QCOMPARE(m_clicks.size(), 1);

    m_view->ScrollToImagePoint(before.x(), before.y());
    QCOMPARE(m_view->Viewport().VisiblePart().topLeft(), before);
    QTest::keyClick(m_view.get(), Qt::Key_0);
    QCOMPARE(m_view->GetZoom(), 100);
    // Raises the zoom by a fraction of a percent. The key has to undo this too, or a scroll bar
    // could remain and shrink the client area.
    TurnWheel(*m_view, {9, 9}, 0.01);  // as a touchpad does
    QTest::keyClick(m_view.get(), Qt::Key_0);
    QCOMPARE(m_view->GetClientRect(), m_view->rect());
}

void TFlatViewTest::RectangleFillsTheView()
{
    QSignalSpy zooms(m_view.get(), &TFlatView::ZoomChanged);
    m_view->options.mouseTool = TMouseTool::ZoomRectangle;
    // Dragged from the lower right corner. 125 pixels, both ends counted, are 500 units, and (200,
    // 200) is (800, 300) on the sheet.
    Drag(*m_view, {324, 324}, {200, 200});
    QCOMPARE(m_view->Viewport().VisiblePart(), QRectF(800, 300, 500, 500));
    QCOMPARE(zooms, QList<QVariantList>({{400}}));

    m_view->SetZoom(100);
    // The same rectangle given by a call yields 200 where dragging gave 400, so the view need only
    // contain the section.
    QCOMPARE(m_view->ZoomToRect({200, 200, 125, 125}), 200.0);
    QVERIFY(m_view->Viewport().VisiblePart().contains(QRectF(800, 300, 500, 500)));
    m_view->ZoomToRect({10, 10, 0, 0});
    QCOMPARE(m_view->GetZoom(), m_view->GetMaxZoom());
}

void TFlatViewTest::HintFollowsTheMouse()
{
    m_view->AddLink(MakeLink("1", {0, 300, 40, 40}, "<html><b>Laufrad</b></html>"));
    m_view->AddLink(MakeLink("2", {1900, 300, 40, 40}, "Welle"));
    m_view->AddLink(MakeLink("3"));
    m_view->SelectLinksByList({"1", "3"});
    const auto* hint = m_view->findChild<TLinkHintPanel*>();

    MoveMouse(*m_view, {5, 205});
    QVERIFY(hint->isVisible() && m_view->IsOverSelectedLink());
    QCOMPARE(hint->pos(), QPoint(25, 214));
    const QImage atRest = SharpPicture(*m_view).copy(450, 180, 50, 30);
    MoveMouse(*m_view, {480, 205});
    QCOMPARE(hint->Text(), "Welle");
    // With no room to the right, the hint ends 10 pixels left of the mouse.
    QCOMPARE(hint->x() + hint->width(), 470);
    QVERIFY(!m_view->IsOverSelectedLink());
    QVERIFY(Picture(*m_view).copy(450, 180, 50, 30) != atRest);  // it lights up
    MoveMouse(*m_view, {105, 205});
    QVERIFY(!hint->isVisible() && !m_view->IsOverSelectedLink());
    QCOMPARE(m_view->cursor().shape(), Qt::PointingHandCursor);

    MoveMouse(*m_view, {5, 205});
    // The hotspot under the mouse goes away; the next move must not touch it.
    m_view->ClearLinks();
    QVERIFY(!hint->isVisible() && !m_view->GetLinkAtCursor());
    MoveMouse(*m_view, {6, 205});
}

void TFlatViewTest::ScrollBarsAndOverviewMoveTheView()
{
    QCOMPARE(m_view->GetClientRect(), m_view->rect());
    m_view->SetZoom(150);
    QVERIFY(m_view->HorzBar().isVisible() && !m_view->VertBar().isVisible());
    m_view->SetZoom(190);
    Drag(*m_view, {200, 200}, {200, 300});  // lower than the view, but pushed over its edge
    QVERIFY(m_view->VertBar().isVisible());
    m_view->SetZoom(400);
    m_view->HorzBar().setValue(m_view->HorzBar().maximum());
    QCOMPARE(m_view->ViewToImageX(m_view->GetClientRect().width()), 2000);

    QWidget frame;
    frame.resize(200, 100);
    m_view->ShowPanWindow(&frame);
    frame.show();
    const QPointer overview = frame.findChild<TfrmGearPanWindow*>();
    // Ten units to a pixel: the click centres the view on (500, 400). Moving on without a button
    // changes nothing.
    QTest::mouseClick(overview, Qt::LeftButton, {}, {50, 40});
    MoveMouse(*overview, {100, 50});
    QCOMPARE(m_view->Viewport().VisiblePart(), QRectF(250, 150, 500, 500));
    // Starts inside the frame, so the view moves by the way dragged, 100 and 50 units, instead of
    // centring on the mouse.
    Drag(*overview, {30, 20}, {40, 25});
    QCOMPARE(overview->VisibleRect(), QRectF(350, 200, 500, 500));
    // Only about 33 units are visible now, 3 pixels in the overview, yet the frame has to stay
    // wide enough to see.
    m_view->SetZoom(6000);
    SharpPicture(*m_view);
    QCOMPARE_GE(BoxOf(Picture(*overview), overview->palette().link().color()).width(), 10);
    m_view.reset();
    QVERIFY(!overview);
}

void TFlatViewTest::GivesTheShownSection()
{
    QVERIFY(!m_view->GetVisibleArea().zoomed);
    m_view->SetZoom(400);
    m_view->ScrollToImagePoint(1100, 400);
    const TVisibleArea area = m_view->GetVisibleArea();
    QVERIFY(area.zoomed);
    // The area is in percent of the sheet: 1100 of 2000 is 55, 400 of 1000 is 40.
    QCOMPARE(QRectF(QPointF(area.left, area.top), QPointF(area.right, area.bottom)), QRectF(55, 40, 25, 50));
    // 250 pixels for 500 units halve the bar, from 400 by 200 units to 200 by 100 pixels.
    QCOMPARE(BoxOf(m_view->RenderVisibleArea(250), Qt::black), QRect(50, 100, 200, 100));
}

void TFlatViewTest::OddDrawingsAndHotspotsDoNoHarm()
{
    // The width of this rectangle exceeds an int, and the next one is turned inside out.
    m_view->AddLink(MakeLink("1", {QPoint(INT_MIN, INT_MIN), QPoint(INT_MAX, INT_MAX)}, "everywhere"));
    m_view->AddLink(MakeLink("1", {QPoint(9, 9), QPoint(-9, -9)}));
    m_view->SelectLinksByKey("1");
    for (const QSize size : {QSize(1, 1), {30000, 1}, {1, 30000}}) {
        QImage image(size, QImage::Format_Mono);
        image.fill(1);
        m_view->SetPicture(TDrawingPicture(image));
        // Nothing is compared: the case passes if extreme shapes and zooms and a view of one pixel
        // neither crash nor hang.
        for (const auto& [zoom, side] : {std::pair(100, 200), {6000, 200}, {1, 200}, {100, 1}}) {
            m_view->resize(side, side);
            m_view->SetZoom(zoom);
            MoveMouse(*m_view, {0, 0});
            Picture(*m_view);
            m_view->RenderVisibleArea(100);
        }
    }
}

ORVANE_TEST(TFlatViewTest)
#include "flat_view_test.moc"
