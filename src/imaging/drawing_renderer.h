// TDrawingRenderer: paints a flat drawing without making the window wait. It stretches the pictures at hand
// while another thread makes the sharp one.
#pragma once

#include "imaging/viewport.h"

#include <QColor>
#include <QFutureWatcher>
#include <QImage>
#include <functional>
#include <memory>

class QPainter;
class QThreadPool;

// Not the global pool: QPainter waits for that one, and would then wait for a drawing.
QThreadPool& RenderThreads();

// A drawing of any kind, as far as showing it goes.
struct TFlatDrawing
{
    QRectF bounds;  // in the units of its hotspots
    // The area, in those units, as a picture of the size, or a null image; what is transparent will lie on
    // white. It is called in other threads, one at a time, and also after the view has gone: it must own what
    // it reads.
    std::function<QImage(const QRectF& area, QSize size)> render;
};

class TDrawingRenderer : public QObject
{
    Q_OBJECT

public:
    TDrawingRenderer();

    void SetDrawing(TFlatDrawing drawing);
    // Lines in black and grey on white take these colours. Drawings in colour keep theirs.
    void SetColors(const QColor& ink, const QColor& paper);

    // Fills the place of the drawing, and orders what is missing.
    void Paint(QPainter& painter, const TViewport& viewport, const QRegion& exposed);
    bool IsSharp() const { return m_isSharp; }  // what was painted last
    // Not even the whole could be painted. Where only a part fails, the whole stays stretched.
    bool HasFailed() const { return m_whole.scale > 0 && m_whole.image.isNull(); }
    bool HasDarkPaper() const { return m_whole.isLineArt && m_paper.lightness() < 128; }
    const QImage& WholePicture() const { return m_whole.image; }  // at about the size of the view

    QImage RenderNow(const QRectF& area,
                     QSize size) const;  // in the drawing's own colours; null when it fails

signals:
    void Rendered();  // time to paint again

private:
    struct TSource;

    // Pixels of the whole drawing at a scale, counted from its top left corner.
    struct TTile
    {
        bool Holds(const TTile& other) const
        {
            return qFuzzyCompare(scale, other.scale) && pixels.contains(other.pixels);
        }

        double scale = 0;
        QRect pixels;
        bool isWhole = false;
        bool isLineArt = false;
        QImage image = {};
    };

    static TTile Render(TSource& source, TTile tile, const QColor& ink, const QColor& paper);
    void PaintTile(QPainter& painter, const TTile& tile, double scale, const QRect& target) const;
    TTile MakeTile(double scale, const QRect& pixels) const;
    TTile NextTile(const TTile& wanted, double fitScale) const;
    void Order(const TTile& tile);
    void TakeResult();
    void Forget();

    std::shared_ptr<TSource> m_source;
    QColor m_ink = Qt::black;
    QColor m_paper = Qt::white;
    TTile m_whole;  // stands in wherever the latest one doesn't reach
    TTile m_latest;
    bool m_isSharp = false;
    bool m_isBusy = false;
    QFutureWatcher<TTile> m_job;
};
