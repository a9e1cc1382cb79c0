/*
 * Checks how a drawing is fitted, zoomed, moved and centred in a view, and how slider positions
 * map to zooms. The viewport tests start from MakeViewport, whose 500 × 500 view fits the default
 * drawing at scale 0.25 and leaves 125 free above and below. Zoom is a percentage of the fitted
 * size, so 400 means scale 1 there.
 */
#include "imaging/viewport.h"

#include "support/test_runner.h"

namespace {

TViewport MakeViewport(const QRectF& bounds = {0, 0, 2000, 1000})
{
    TViewport viewport;
    viewport.Resize({500, 500});
    viewport.SetDrawing(bounds);
    return viewport;
}

}  // namespace

class TViewportTest : public QObject
{
    Q_OBJECT

private slots:
    void FitsAndCentres();
    void PointUnderTheMouseStays();
    void DrawingCannotBeLost();
    void SliderMappingsUndoEachOther();
};

void TViewportTest::FitsAndCentres()
{
    TViewport viewport = MakeViewport({-100, 40, 2000, 1000});
    QCOMPARE(viewport.Placed(), QRectF(0, 125, 500, 250));
    QCOMPARE(viewport.ToImage(QPointF(1, 126)), QPointF(-96, 44));

    viewport.ZoomAt(400, {250, 250});
    QCOMPARE(viewport.Scale(), 1.0);
    viewport.CenterOn({500, 500});
    // Resizing keeps the zoom and the centre: the fitted scale is now 0.5, so 400 means scale 2,
    // and 1000 × 600 shows 500 × 300 around (500, 500).
    viewport.Resize({1000, 600});
    QCOMPARE(viewport.VisiblePart(), QRectF(250, 350, 500, 300));
}

void TViewportTest::PointUnderTheMouseStays()
{
    for (const QPointF mouse : {QPointF(3, 127), QPointF(499, 374), QPointF(100, 200)}) {
        TViewport viewport = MakeViewport();
        const QPointF point = viewport.ToImage(mouse);
        for (double zoom = 110; zoom < 6000; zoom *= 1.25) {
            viewport.ZoomAt(zoom, mouse);
            QVERIFY(QLineF(viewport.ToView(point), mouse).length() < 0.001);
        }
        viewport.ZoomAt(100, {400, 30});
        QCOMPARE(viewport.Placed(), QRectF(0, 125, 500, 250));
    }
}

void TViewportTest::DrawingCannotBeLost()
{
    TViewport viewport = MakeViewport();
    viewport.SetCovered(10);
    viewport.ZoomAt(400, {0, 0});
    viewport.MoveTo({1e6, 1e6});
    // MoveTo stops the top edge at 125, where the fitted drawing has it, while CenterOn below lets
    // it go on to 0.
    QCOMPARE(viewport.Placed().topLeft(), QPointF(0, 125));
    viewport.MoveTo({-1e6, -1e6});
    // 490 is the width of 500 less the covered 10.
    QCOMPARE(viewport.Placed().bottomRight(), QPointF(490, 375));
    viewport.CenterOn({0, 0});
    QCOMPARE(viewport.Placed().topLeft(), QPointF(0, 0));
}

void TViewportTest::SliderMappingsUndoEachOther()
{
    QCOMPARE(SliderPositionToZoom(100, 6000, 100), 100);
    // Half of the slider's way reaches only 379, which leaves finer steps for the small zooms.
    QCOMPARE(SliderPositionToZoom(100, 6000, 3050), 379);
    QCOMPARE(SliderPositionToZoom(100, 6000, 6000), 6000);
    QCOMPARE(ZoomToSliderPosition(100, 6000, 100), 100);
    QCOMPARE(ZoomToSliderPosition(100, 6000, 7000), 7000);
    for (int zoom = 100; zoom <= 6000; zoom += 7) {
        const int back = SliderPositionToZoom(100, 6000, ZoomToSliderPosition(100, 6000, zoom));
        // Rounding may lose a little but never add: up to 1 at zoom 100, up to 12 at 5994.
        QVERIFY(back <= zoom && zoom - back <= 1 + zoom / 500);
    }
}

ORVANE_TEST(TViewportTest)
#include "viewport_test.moc"
