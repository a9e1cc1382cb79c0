// TFlatView: what the gears of all flat drawings share: zooming, panning, painting, hotspots, the overview.
#pragma once

#include "imaging/drawing_renderer.h"
#include "imaging/image_view.h"

class QRubberBand;
class TfrmGearPanWindow;
class THotspotPainter;

// The view behaves like a map: the wheel zooms to the place under the mouse, and the drawing is dragged by
// hand. A gear loads its drawing and hands it to SetDrawing.
//
// Implemented in a file a duty: flat_view.cpp, flat_view_input.cpp.
class TFlatView : public TNqImageView
{
    Q_OBJECT

public:
    explicit TFlatView(QWidget* parent = nullptr);
    ~TFlatView() override;

    const TViewport& Viewport() const { return m_viewport; }
    bool IsSharp() const { return m_isPainted && m_renderer.IsSharp(); }  // nothing stretched is shown
    void CenterOn(const QPointF& inImage);
    const TGearLink* LinkAt(const QPointF& inView) const;

    bool IsLoaded() const override { return !m_viewport.IsEmpty(); }
    int GetZoom() const override { return qRound(m_viewport.Zoom()); }
    void SetZoom(int zoom) override;  // 100 fits the drawing; cut to GetMaxZoom, ignored unless positive
    double ZoomToRect(const QRect& inView) override;
    void DrawRubberBand(QPoint first, QPoint second) override;
    int ViewToImageX(int x) const override;
    int ViewToImageY(int y) const override;
    void ScrollToImagePoint(int x, int y) override;
    TVisibleArea GetVisibleArea() const override;
    QImage RenderVisibleArea(int longSide) const override;
    void ShowPanWindow(QWidget* parent) override;
    void ClosePanWindow() override;
    void ShowDetailWindow(bool) override {}
    bool IsDetailWindowVisible() const override { return false; }

    void ClearLinks() override;
    const TGearLink* GetLinkAtCursor() const override;
    void CenterLink(const TGearLink& link) override;
    void UpdateLinkHint() override;

protected:
    void SetDrawing(TFlatDrawing drawing);  // one without bounds unloads
    // Where the hotspot lies in the drawing. One without a place is neither painted nor hit.
    virtual std::optional<QRectF> LinkArea(int index) const;
    void ZoomToArea(double zoom, const QRectF& inView);  // its middle comes into the middle
    virtual void ViewportChanged();

    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    // From a press to its release. It is a click until the mouse has moved some way.
    struct TDrag
    {
        Qt::MouseButton button;
        QPoint start;
        QPoint last;
        bool spansRectangle = false;
        bool hasMoved = false;
    };

    void ShowRendered();
    int LinkIndexAt(const QPointF& inView) const;  // -1 for none
    THotspotPainter HotspotPainter() const;
    void PaintLinks(QPainter& painter, const QRect& exposed) const;
    void RepaintLink(int index);
    void ZoomBy(double factor, const QPointF& inView);
    void MoveBy(const QPointF& distance);
    void EndDrag();
    void UpdateScrollBars();
    void UpdatePanWindow();

    TViewport m_viewport;
    TDrawingRenderer m_renderer;
    QPointer<TfrmGearPanWindow> m_panWindow;
    QRubberBand* m_rubberBand;
    std::optional<TDrag> m_drag;
    int m_linkUnderMouse = -1;
    int m_reportedZoom = 100;
    bool m_isPainted = false;  // since the viewport changed
};

constexpr double zoomStep = 1.25;  // of a notch of the wheel, a key, a button
