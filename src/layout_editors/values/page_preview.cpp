/*
 * Works out which sheet a layout node is positioned on and paints that sheet in miniature, with
 * its margins and the node's rectangle. FindPreviewPage walks up from the node and returns sizes
 * and offsets as plain values, so the painting needs no access to the layout tree.
 * PaintPagePreview centres the paper in the area, then scales the painter, after which all drawing
 * is done in page units.
 */
#include "layout_editors/values/page_preview.h"

#include "foundation/text/numbers.h"
#include "layouts/layout_band.h"
#include "layouts/layout_page.h"

TPreviewPage FindPreviewPage(const TPrintConfigBaseObject* node)
{
    if (!node)
        return {};
    // The band is looked for before the page, so a node inside a band gets the band's size even
    // when a page lies further up. Both margins then stay zero.
    if (const auto* band = node->FindAncestorOfClass<TPrintBand>()) {
        const QSizeF size = band->GetDesignRect().size();
        return {{RoundToNearest(size.width()), RoundToNearest(size.height())}};
    }
    if (const auto* page = node->FindAncestorOfClass<TPrintPage>())
        return {{page->GetEffectivePageWidth(), page->GetEffectivePageHeight()},
                page->GetPageOffset(true),
                page->GetPageOffset(false)};
    return {};
}

// A docked object keeps only its own thickness and takes the other length from the page. On a page
// of 2100 by 2970, Bottom with height 200 gives y = 2770 and width 2100.
static QRectF ObjectOn(const QSize& page, const TPrintPosition& position)
{
    switch (position.anchor) {
    case TPrintAnchor::Top:
        return {0, 0, double(page.width()), position.height};
    case TPrintAnchor::Bottom:
        return {0, page.height() - position.height, double(page.width()), position.height};
    case TPrintAnchor::Left:
        return {0, 0, position.width, double(page.height())};
    case TPrintAnchor::Right:
        return {page.width() - position.width, 0, position.width, double(page.height())};
    default:
        return position.GetRect();
    }
}

void PaintPagePreview(QPainter& painter, const QSize& area, const TPreviewPage& page,
                      const TPrintPosition& position)
{
    // The longer side of the page fills 90 percent of the area's width: at 280 pixels a page 2970
    // long gives 252 / 2970, about 0.085 pixels per unit. The 1 in the list prevents a division by
    // zero for an empty page.
    const double scale = area.width() * 0.9 / std::max({1, page.size.width(), page.size.height()});
    const QSizeF size = QSizeF(page.size) * scale;
    const QRectF paper({(area.width() - size.width()) / 2, (area.height() - size.height()) / 2}, size);
    const double shadow = area.height() / 40;
    painter.fillRect(paper.translated(shadow, shadow), Qt::black);
    painter.fillRect(paper, Qt::white);

    // The clip is set before the painter is moved and scaled, so it is in pixels of the area. It
    // comes after the shadow, which it would cut off, and leaves one pixel around the paper for
    // lines on its edge.
    painter.setClipRect(paper.adjusted(-1, -1, 1, 1));
    painter.translate(paper.topLeft());
    painter.scale(scale, scale);
    const auto setPen = [&](const QColor& color, bool isBack) {
        QPen pen(color, 1, isBack ? Qt::DotLine : Qt::SolidLine);
        // A cosmetic pen ignores the painter's scale; otherwise the lines would shrink to a
        // fraction of a pixel.
        pen.setCosmetic(true);
        painter.setPen(pen);
    };
    const auto drawMargins = [&](const QPoint& margins, bool isBack) {
        setPen(Qt::red, isBack);
        if (margins.x() != 0)
            painter.drawLine(margins.x(), 0, margins.x(), page.size.height());
        if (margins.y() != 0)
            painter.drawLine(0, margins.y(), page.size.width(), margins.y());
    };
    // Back margins come first, so that the solid front lines cover the dotted ones where both
    // coincide.
    drawMargins(page.backMargins, true);
    drawMargins(page.frontMargins, false);

    const QRectF object = ObjectOn(page.size, position);
    // Only a free object moves with the margins, so it is drawn once for the back page and once
    // for the front. A docked one refers to the paper's edge and is drawn once.
    const bool isFree = position.anchor == TPrintAnchor::None;
    if (isFree) {
        setPen(Qt::black, true);
        painter.drawRect(object.translated(page.backMargins));
    }
    setPen(Qt::black, false);
    painter.drawRect(isFree ? object.translated(page.frontMargins) : object);
}
