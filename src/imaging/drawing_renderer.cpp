/*
 * Paints a drawing from pictures that another thread makes one at a time. Paint works out the
 * wanted tile in screen pixels, fills the exposed region from the whole picture and the latest
 * tile, and orders a tile when neither holds the wanted one. TakeResult stores the finished tile,
 * and Rendered asks for another painting, which may order the next. A new drawing or new colours
 * discard all pictures; a job still running shares ownership of its source, and its result is
 * ignored.
 */
#include "imaging/drawing_renderer.h"

#include "foundation/system/failure_log.h"
#include "interface/style/shapes.h"

#include <QCoreApplication>
#include <QPainter>
#include <QPointer>
#include <QPromise>
#include <QSemaphore>
#include <QThreadPool>
#include <mutex>

namespace {

// A short wait for the first picture is calmer than an empty view that flashes up.
constexpr int firstPictureWaitMs = 200;

QImage OnWhite(const QImage& image, QSize size)
{
    // A null image stays null, which the callers take as failure. All others leave here with 32
    // bits a pixel, as IsLineArt and Recolor read their rows as QRgb.
    if (image.isNull() || (image.size() == size && !image.hasAlphaChannel()))
        return image.convertToFormat(QImage::Format_RGB32);
    QImage result(size, QImage::Format_RGB32);
    result.fill(Qt::white);
    QPainter(&result).drawImage(result.rect(), image);
    return result;
}

// Mostly white and without colour. A grey photograph is none: its negative would help nobody.
bool IsLineArt(const QImage& image)
{
    qint64 all = 0;
    qint64 bright = 0;
    qint64 coloured = 0;
    // Every second pixel of every second row is enough. A picture of 1000 x 800 gives 200000
    // samples: more than 100000 must be bright and at most 40 coloured.
    for (int y = 0; y < image.height(); y += 2) {
        const auto* row = reinterpret_cast<const QRgb*>(image.constScanLine(y));
        for (int x = 0; x < image.width(); x += 2) {
            const auto [low, high] = std::minmax({qRed(row[x]), qGreen(row[x]), qBlue(row[x])});
            ++all;
            bright += low > 200;
            coloured += high - low > 32;
        }
    }
    return bright * 2 > all && coloured * 5000 <= all;
}

void Recolor(QImage& image, const QColor& ink, const QColor& paper)
{
    // Black turns into ink, white into paper, and greys lie between. With a channel of 200 in the
    // ink and 30 in the paper, grey 128 gives 200 - 85 = 115.
    std::array<QRgb, 256> shades;
    for (int grey = 0; grey < 256; ++grey) {
        const auto mix = [&](int dark, int light) { return dark + (light - dark) * grey / 255; };
        shades[size_t(grey)] =
            qRgb(mix(ink.red(), paper.red()), mix(ink.green(), paper.green()), mix(ink.blue(), paper.blue()));
    }
    for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            row[x] = shades[size_t(qGray(row[x]))];
    }
}

QRectF Scaled(const QRectF& rect, double factor) { return {rect.topLeft() * factor, rect.size() * factor}; }

}  // namespace

QThreadPool& RenderThreads()
{
    // The application owns the pool and its destruction waits for running jobs. The QPointer then
    // turns null, so a later application gets a new pool.
    static QPointer<QThreadPool> pool;
    if (!pool)
        pool = new QThreadPool(qApp);
    return *pool;
}

struct TDrawingRenderer::TSource
{
    QImage Render(const QRectF& area, QSize size)
    {
        // RenderNow may come from the window's thread while a job renders; it then waits here for
        // its turn.
        const std::scoped_lock lock(mutex);
        return OnWhite(drawing.render(area, size), size);
    }

    TFlatDrawing drawing;
    std::mutex mutex;
};

TDrawingRenderer::TDrawingRenderer()
{
    connect(&m_job, &QFutureWatcherBase::finished, this, [this] {
        // The signal may be late: Order may have taken the result already, or the watcher may have
        // a newer job that is still running.
        if (!m_isBusy || !m_job.isFinished())
            return;
        TakeResult();
        emit Rendered();
    });
}

void TDrawingRenderer::SetDrawing(TFlatDrawing drawing)
{
    Forget();
    m_source.reset();
    // Without a source Paint does nothing and RenderNow gives a null image.
    if (!drawing.bounds.isEmpty()) {
        m_source = std::make_shared<TSource>();
        m_source->drawing = std::move(drawing);
    }
}

void TDrawingRenderer::SetColors(const QColor& ink, const QColor& paper)
{
    // The colours are part of the finished pictures, so a change makes those useless.
    if (ink == m_ink && paper == m_paper)
        return;
    m_ink = ink;
    m_paper = paper;
    Forget();
}

void TDrawingRenderer::Forget()
{
    // Cancelling doesn't interrupt a picture in the making. A new job may start beside it, but the
    // mutex of a shared source keeps them apart.
    m_job.cancel();
    m_whole = m_latest = {};
    m_isSharp = m_isBusy = false;
}

QImage TDrawingRenderer::RenderNow(const QRectF& area, QSize size) const
{
    return m_source && !size.isEmpty() ? m_source->Render(area, size) : QImage();
}

TDrawingRenderer::TTile TDrawingRenderer::MakeTile(double scale, const QRect& pixels) const
{
    // At scale 2, bounds of 300 x 200 give 600 x 400 pixels, and a request for 200 x 200 at (500,
    // 300) is clipped to 100 x 100. Needs a source. Whether it is line art comes from the whole
    // picture, as a part alone could mislead.
    const QRect all({0, 0}, (m_source->drawing.bounds.size() * scale).toSize().expandedTo({1, 1}));
    return {.scale = scale,
            .pixels = pixels & all,
            .isWhole = pixels.contains(all),
            .isLineArt = m_whole.isLineArt};
}

void TDrawingRenderer::Paint(QPainter& painter, const TViewport& viewport, const QRegion& exposed)
{
    if (!m_source)
        return;
    // From here on everything counts in pixels of the screen, so that a sharp picture is copied as it is.
    const double density = painter.deviceTransform().m11();
    // The drawing's top left corner on the screen. Taking it from the view gives pixels counted as
    // in a tile.
    const QPoint origin = (viewport.Placed().topLeft() * density).toPoint();
    const QRect view = Scaled(viewport.View(), density).toAlignedRect();
    const TTile wanted = MakeTile(viewport.Scale() * density, view.translated(-origin));
    if (wanted.pixels.isEmpty())
        return;
    // A failed tile keeps its scale and pixels, so it counts as held and isn't ordered again and
    // again.
    const auto orderMissing = [&] {
        if (!m_isBusy && !m_latest.Holds(wanted) && !m_whole.Holds(wanted))
            Order(NextTile(wanted, viewport.FitScale() * density));
    };
    // The first picture is ordered before painting, since it may arrive within the short wait and
    // be painted right now.
    if (m_whole.scale == 0)
        orderMissing();
    const TTile& best = m_whole.Holds(wanted) ? m_whole : m_latest;
    m_isSharp = best.Holds(wanted);

    QRect covered;
    // The part of the wanted tile that the best one can supply, converted to the wanted scale.
    if (!best.image.isNull())
        covered = (Scaled(best.pixels, wanted.scale / best.scale) & QRectF(wanted.pixels)).toRect();
    for (const QRect& part : exposed) {
        const TSavedPainter saved(painter);
        painter.setClipRect(part);  // within a plain rectangle, stretching is many times faster
        // From here one unit is one screen pixel. The clip had to come earlier, as the exposed
        // parts count in the painter's former units.
        painter.scale(1 / density, 1 / density);
        painter.translate(origin);
        // Around the covered part the whole picture is stretched, or paper is filled in while
        // there is none.
        for (const QRect& rest : QRegion(wanted.pixels) - covered)
            PaintTile(painter, m_whole, wanted.scale, rest);
        PaintTile(painter, best, wanted.scale, covered);
    }
    orderMissing();  // not earlier: the other thread may take this one's turn
}

void TDrawingRenderer::PaintTile(QPainter& painter, const TTile& tile, double scale,
                                 const QRect& target) const
{
    if (target.isEmpty())
        return;
    // From the target's scale to the tile's, then to its image: x = 400 at scale 2 is 200 at scale
    // 1, and 50 in a tile that starts at 150.
    const QRectF source = Scaled(target, tile.scale / scale).translated(-tile.pixels.topLeft());
    if (tile.image.isNull())
        painter.fillRect(target, m_paper);
    else
        painter.drawImage(QRectF(target), tile.image, source & QRectF(tile.image.rect()));
}

TDrawingRenderer::TTile TDrawingRenderer::NextTile(const TTile& wanted, double fitScale) const
{
    // Someone who has zoomed in gets the whole drawing first, to have something to stretch. The
    // test of the latest tile keeps a whole that failed from being ordered without end.
    if (!wanted.isWhole && !m_latest.isWhole && m_whole.scale * 2 < fitScale)
        return MakeTile(fitScale, QRect(0, 0, INT_MAX, INT_MAX));
    // After a change of scale only the visible part is made, which is quickest.
    if (!qFuzzyCompare(wanted.scale, m_latest.scale))
        return wanted;
    // The drawing is being moved, and will go on moving.
    const int more = std::min(wanted.pixels.width(), wanted.pixels.height()) / 3;
    // A view of 900 x 600 gets 200 pixels more on each side, 1300 x 1000 before clipping, so that
    // short moves need no new tile.
    return MakeTile(wanted.scale, wanted.pixels.adjusted(-more, -more, more, more));
}

// Only one tile is made at a time. When it is there, the next painting orders what is wanted by then.
void TDrawingRenderer::Order(const TTile& tile)
{
    // Shared, because the job and this method both use them and either may end first.
    const auto promise = std::make_shared<QPromise<TTile>>();
    const auto done = std::make_shared<QSemaphore>();
    promise->start();
    m_job.setFuture(promise->future());
    m_isBusy = true;
    // Render is static and all it needs is copied, so the job may outlive this object.
    RenderThreads().start([=, source = m_source, ink = m_ink, paper = m_paper] {
        if (!promise->isCanceled())
            promise->addResult(Render(*source, tile, ink, paper));
        // Finish comes before the release, so that whoever acquires the semaphore finds the result
        // ready.
        promise->finish();
        done->release();
    });
    if (m_whole.scale == 0 && done->tryAcquire(1, firstPictureWaitMs)) {
        TakeResult();
        // Queued, because this runs within a painting, which can't be asked to start again.
        QMetaObject::invokeMethod(this, &TDrawingRenderer::Rendered, Qt::QueuedConnection);
    }
}

TDrawingRenderer::TTile TDrawingRenderer::Render(TSource& source, TTile tile, const QColor& ink,
                                                 const QColor& paper)
{
    const QRectF area = Scaled(tile.pixels, 1 / tile.scale).translated(source.drawing.bounds.topLeft());
    // An exception must not leave the pool's thread. The tile then comes back with a null image.
    try {
        tile.image = source.Render(area, tile.pixels.size());
    } catch (const std::exception& error) {
        LogFailure("A drawing could not be painted", error);
    }
    // Black on white is how line art looks already, so it needs neither the test nor the
    // recolouring.
    if (tile.image.isNull() || (ink == Qt::black && paper == Qt::white))
        return tile;
    if (tile.isWhole)
        tile.isLineArt = IsLineArt(tile.image);
    if (tile.isLineArt)
        Recolor(tile.image, ink, paper);
    return tile;
}

void TDrawingRenderer::TakeResult()
{
    m_isBusy = false;
    m_latest = m_job.result();
    // A failed whole replaces only one without a picture; a good one remains for stretching.
    if (m_latest.isWhole && (!m_latest.image.isNull() || m_whole.image.isNull()))
        m_whole = m_latest;
}
