// The shapes that controls are painted from.
#pragma once

#include <QPainter>
#include <QPalette>

// TSavedPainter: when it goes, the painter has its settings back.
class TSavedPainter
{
public:
    explicit TSavedPainter(QPainter& painter) : m_painter(painter) { painter.save(); }
    ~TSavedPainter() { m_painter.restore(); }
    Q_DISABLE_COPY_MOVE(TSavedPainter)

private:
    QPainter& m_painter;
};

// The border lies inside the place. An invalid colour is not painted.
void PaintRoundBox(QPainter& painter, const QRect& place, const QColor& ground, const QColor& border = {},
                   int borderWidth = 1);
// Around an area that has the focus, where nothing inside shows it.
void PaintFocusOfArea(const QWidget& area, QWidget& surface);
// In the middle of the place; size is its longer side at density 1.
void PaintChevron(QPainter& painter, const QRect& place, Qt::ArrowType direction, const QColor& color,
                  int size = 8);
void PaintCheckBox(QPainter& painter, const QRect& place, const QPalette& palette, Qt::CheckState state);
