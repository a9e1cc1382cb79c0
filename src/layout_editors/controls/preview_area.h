// TPreviewArea: shows what a function paints, on white: it stands for paper.
#pragma once

#include <QMouseEvent>
#include <QPainter>
#include <QWidget>
#include <functional>

// Passes its painter to OnPaint and the position of a left click, in its own coordinates, to
// OnClick. OnPaint must be set before the area is shown, since it is called unchecked; OnClick may
// stay unset.
class TPreviewArea : public QWidget
{
public:
    explicit TPreviewArea(const QSize& size) { setFixedSize(size); }

    std::function<void(QPainter& painter)> OnPaint;
    std::function<void(const QPoint& point)> OnClick;

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        OnPaint(painter);
    }
    void mousePressEvent(QMouseEvent* event) override
    {
        if (OnClick && event->button() == Qt::LeftButton)
            OnClick(event->pos());
    }
};
