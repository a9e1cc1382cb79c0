// TPageRuler: the centimetres or inches along one edge of a page, and where the mouse is.
#pragma once

#include <QWidget>
#include <optional>

struct TRulerMark
{
    int position = 0;  // pixels from the corner of the page
    int length = 0;
    std::optional<int> number = {};
};

// A unit is a centimetre or an inch, and has up to ten marks; none where they would run into each other.
QList<TRulerMark> ListRulerMarks(double pixelsPerUnit, int extent);

class TPageRuler : public QWidget
{
public:
    explicit TPageRuler(Qt::Orientation orientation);

    void SetPage(int start, int extent, double pixelsPerUnit);  // in pixels of the ruler
    void SetMarker(int position);                               // -1 for none

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QLine Stroke(int position, int length) const;

    const bool m_isTop;
    int m_start = 0;
    int m_extent = 0;
    QList<TRulerMark> m_marks;
    int m_marker = -1;
};
