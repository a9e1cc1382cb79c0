// TfrmGearPanWindow: the overview of a flat drawing. It shows the whole, marks the part that the main view
// shows, and lets the user move that part.
#pragma once

#include "imaging/viewport.h"

#include <QImage>
#include <QWidget>

// Rectangles and points are in the units of the drawing.
class TfrmGearPanWindow : public QWidget
{
    Q_OBJECT

public:
    explicit TfrmGearPanWindow(QWidget* parent = nullptr);

    void SetImage(const QImage& image, const QRectF& bounds);
    void SetVisibleRect(const QRectF& rect);
    const QRectF& VisibleRect() const { return m_visibleRect; }

signals:
    void PositionChosen(const QPointF& point);  // for the middle of the main view

protected:
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QRectF Marked() const;  // in the window

    QImage m_image;
    QImage m_reduced;
    TViewport m_viewport;
    QRectF m_visibleRect;
    QPointF m_grip;  // from the pointer to the middle of the marked part, while it is dragged
};
