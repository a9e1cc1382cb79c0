/*
 * Lays the pages out as one vertical strip and keeps the reader's place as an anchor, which ties a
 * spot of a page to a spot of the view. Jumps, marks and zooming set the anchor and call Arrange,
 * which works out the page rectangles and puts the scroll bars where the anchor wants them;
 * scrolling by the user goes the other way and takes the anchor from the scroll bars. Painting
 * drives the pictures: paintEvent requests one that is missing, TakePicture stores it and
 * repaints. A page's links come with its picture, so until then it has none to click.
 */
#include "imaging/pdf_pages_view.h"

#include "foundation/text/translation.h"
#include "imaging/pdf_document.h"
#include "interface/style/looks.h"
#include "interface/style/shapes.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <cmath>

namespace {

constexpr int longestPictureSide = 6000;  // pixels; larger pages are stretched
constexpr double highestPage = 20;        // times its width
constexpr double readingLine = 1.0 / 3;   // of the view's height

int Gap() { return Scaled(16); }

}  // namespace

TPdfPagesView::TPdfPagesView(QWidget* parent)
    : QAbstractScrollArea(parent),
      m_document(new TPdfDocument(this))
{
    setFrameShape(NoFrame);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);  // coming and going, it would change the pages' height
    verticalScrollBar()->setSingleStep(Scaled(Measure::Row));
    horizontalScrollBar()->setSingleStep(Scaled(Measure::Row));
    viewport()->setBackgroundRole(QPalette::Window);
    // Without tracking, moves arrive only while a button is down, and the cursor would not change
    // over a link.
    viewport()->setMouseTracking(true);
    connect(m_document, &TPdfDocument::PagePainted, this, &TPdfPagesView::TakePicture);
    connect(m_document, &TPdfDocument::Opened, this, &TPdfPagesView::ReadPageSizes);
}

void TPdfPagesView::ReadPageSizes()
{
    m_pointSizes.clear();
    // At least one point each way, because Arrange, LinkAt and PaintMarks divide by these sizes or
    // by what is derived from them.
    for (const QSizeF& points : m_document->PageSizes())
        m_pointSizes += points.expandedTo({1, 1});
    ShowPage(0);
}

// Rebuilds the strip for the present view and zoom, then scrolls to m_anchor, which it only reads.
void TPdfPagesView::Arrange()
{
    // Setting ranges and values calls scrollContentsBy, which would otherwise replace the anchor
    // by a half-arranged position.
    const QScopedValueRollback arranging(m_isArranging, true);
    const QSize view = viewport()->size();
    // With a gap of 16, a view 1000 wide gives pages of 968 at zoom 1. At zoom 0.5 they are 484
    // wide and start at 258, in the middle; at zoom 2 they are 1936 wide, start at 16 and can be
    // scrolled by 968.
    const int width = std::max(1, qRound((view.width() - 2 * Gap()) * m_zoom));
    const int left = std::max(Gap(), (view.width() - width) / 2);
    int top = Gap();
    m_pageRects.clear();
    for (const QSizeF& points : std::as_const(m_pointSizes)) {
        const double shape = std::min(points.height() / points.width(), highestPage);
        m_pageRects += QRect(left, top, width, std::max(1, qRound(width * shape)));
        top += m_pageRects.last().height() + Gap();
    }
    horizontalScrollBar()->setRange(0, std::max(0, width + 2 * Gap() - view.width()));
    horizontalScrollBar()->setPageStep(view.width());
    verticalScrollBar()->setRange(0, std::max(0, top - view.height()));
    verticalScrollBar()->setPageStep(view.height() - Scaled(Measure::Row));  // a line stays in sight
    viewport()->update();
    if (m_pageRects.isEmpty())
        return;
    const QRect page = m_pageRects[m_anchor.page];
    // The ranges have to be set before, as a value is cut to its range. Where the cut keeps the
    // anchor from its spot, the anchor still stays as it is, and the next Arrange tries again.
    horizontalScrollBar()->setValue(
        qRound(page.left() + m_anchor.onPage.x() * page.width() - m_anchor.inView.x() * view.width()));
    // Counts from the gap above the page, as AnchorAt does. A page at 1016 that is 1400 high, with
    // a gap of 16 and an anchor of 0.5 at the top of the view, gives 1016 - 16 + 700 = 1700.
    verticalScrollBar()->setValue(qRound(page.top() - Gap() + m_anchor.onPage.y() * page.height() -
                                         m_anchor.inView.y() * view.height()));
}

// The gap above a page belongs to that page. What lies above the first page gives 0, what lies
// below the last gives the last. Without pages the result is 0 too, so callers that use it as an
// index check for that first.
int TPdfPagesView::PageAt(int y) const
{
    const auto below =
        std::ranges::upper_bound(m_pageRects, y + verticalScrollBar()->value() + Gap(), {}, &QRect::top);
    return std::max(0, int(below - m_pageRects.begin()) - 1);
}

QRect TPdfPagesView::PageRect(int page) const
{
    return m_pageRects[page].translated(-horizontalScrollBar()->value(), -verticalScrollBar()->value());
}

// The reverse of what Arrange does with the scroll bars. Without pages or with an empty view there
// is nothing to divide by, and the old anchor stays.
TPdfPagesView::TAnchor TPdfPagesView::AnchorAt(const QPointF& point) const
{
    if (m_pageRects.isEmpty() || viewport()->size().isEmpty())
        return m_anchor;
    const int page = PageAt(int(point.y()));
    const QRect rect = PageRect(page);
    return {page,
            {(point.x() - rect.left()) / rect.width(), (point.y() - rect.top() + Gap()) / rect.height()},
            {point.x() / viewport()->width(), point.y() / viewport()->height()}};
}

// Keeps the sideways position. The page's size is looked up only for a top above 0, so ShowPage(0)
// also works while there are no pages.
void TPdfPagesView::ShowPage(int page, double top)
{
    const double y = top > 0 ? top / m_pointSizes.at(page).height() : 0;
    m_anchor = {page, {AnchorAt({viewport()->width() / 2.0, 0}).onPage.x(), y}, {0.5, 0}};
    Arrange();
    // Has to be said here: scrollContentsBy does not follow the page during Arrange, and a short
    // last page may never get to the top.
    SetCurrentPage(page);
}

void TPdfPagesView::SetCurrentPage(int page)
{
    if (std::exchange(m_currentPage, page) != page)
        emit Changed();
}

void TPdfPagesView::SetZoom(double zoom) { ZoomAround(zoom, {viewport()->width() / 2.0, 0}); }

void TPdfPagesView::ZoomAround(double zoom, const QPointF& point)
{
    // Taken while the page rectangles are still those of the old zoom. As the anchor holds
    // fractions, Arrange brings the same spot back under the point.
    m_anchor = AnchorAt(point);
    m_zoom = std::clamp(zoom, MinZoom, MaxZoom);
    Arrange();
    emit Changed();
}

void TPdfPagesView::SetMarks(const QList<TPdfPlace>& marks)
{
    m_marks = marks;
    m_currentMark = -1;
    viewport()->update();
}

void TPdfPagesView::ShowMark(int index)
{
    const TPdfPlace& mark = m_marks.at(m_currentMark = index);
    // A mark without areas gives the page's upper left corner.
    const QPointF spot = mark.areas.value(0).center();
    const QSizeF points = m_pointSizes.at(mark.page);
    m_anchor = {mark.page, {spot.x() / points.width(), spot.y() / points.height()}, {0.5, readingLine}};
    Arrange();
    SetCurrentPage(mark.page);
}

void TPdfPagesView::resizeEvent(QResizeEvent*) { Arrange(); }

void TPdfPagesView::scrollContentsBy(int, int dy)
{
    viewport()->update();
    if (m_isArranging)
        return;
    m_anchor = AnchorAt({viewport()->width() / 2.0, 0});
    // Moving sideways leaves the current page alone, also one that ShowPage has set and that lies
    // below the reading line.
    if (dy == 0)
        return;
    // The first and the last page may never reach the reading line.
    const QScrollBar& bar = *verticalScrollBar();
    if (bar.value() == 0 || bar.value() == bar.maximum())
        SetCurrentPage(bar.value() == 0 ? 0 : int(m_pageRects.size()) - 1);
    else
        SetCurrentPage(PageAt(int(viewport()->height() * readingLine)));
}

void TPdfPagesView::wheelEvent(QWheelEvent* event)
{
    // One notch of a usual wheel is 120, so two notches zoom by 1.44, and two back undo it.
    if (event->modifiers().testFlag(Qt::ControlModifier))
        ZoomAround(m_zoom * std::pow(1.2, event->angleDelta().y() / 120.0), event->position());
    else
        QAbstractScrollArea::wheelEvent(event);
}

void TPdfPagesView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Home)
        verticalScrollBar()->triggerAction(QScrollBar::SliderToMinimum);
    else if (event->key() == Qt::Key_End)
        verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum);
    else if (event->key() == Qt::Key_Space)
        verticalScrollBar()->triggerAction(QScrollBar::SliderPageStepAdd);
    else
        QAbstractScrollArea::keyPressEvent(event);
}

void TPdfPagesView::mousePressEvent(QMouseEvent* event)
{
    m_dragPoint = event->pos();
    m_pressPoint = event->pos();
}

void TPdfPagesView::mouseMoveEvent(QMouseEvent* event)
{
    if (!event->buttons().testFlag(Qt::LeftButton)) {
        viewport()->setCursor(LinkAt(event->pos()) ? Qt::PointingHandCursor : Qt::ArrowCursor);
        return;
    }
    // Old position minus new: dragging down by 10 lowers the scroll value by 10, and the page
    // follows the pointer.
    const QPoint step = std::exchange(m_dragPoint, event->pos()) - event->pos();
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + step.x());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + step.y());
}

// The second click of a double click has no press: it would follow a link of the page that the first led to.
void TPdfPagesView::mouseReleaseEvent(QMouseEvent* event)
{
    // Each press counts for one release only. It is a click if the pointer has hardly moved: with
    // a drag distance of 10, a way of 6 across and 5 down is already a drag.
    const std::optional<QPoint> pressed = std::exchange(m_pressPoint, std::nullopt);
    if (event->button() != Qt::LeftButton || !pressed ||
        (event->pos() - *pressed).manhattanLength() >= QApplication::startDragDistance())
        return;
    if (const std::optional<TPdfLink> link = LinkAt(event->pos()))
        FollowLink(*link);
}

std::optional<TPdfLink> TPdfPagesView::LinkAt(const QPoint& point) const
{
    if (m_pageRects.isEmpty())
        return std::nullopt;
    const int page = PageAt(point.y());
    const QRect rect = PageRect(page);
    // From pixels to points, in which links are measured: on a page of 600 points shown 1200
    // pixels wide, 100 pixels from its left edge are 50 points.
    const QPointF place((point.x() - rect.left()) * m_pointSizes[page].width() / rect.width(),
                        (point.y() - rect.top()) * m_pointSizes[page].height() / rect.height());
    for (const TPdfLink& link : m_pictures.value(page).links)
        if (link.area.contains(place))
            return link;
    return std::nullopt;
}

void TPdfPagesView::FollowLink(const TPdfLink& link)
{
    if (!link.address.isEmpty()) {
        emit LinkClicked(link.address);
        return;
    }
    // The name is looked up only when the link has no page of its own. Either may lead to a page
    // that is not there, which ShowPage could not take.
    const TPdfTarget target = link.target.page >= 0 ? link.target : m_document->FindDestination(link.name);
    if (target.page < 0 || target.page >= m_pageRects.size())
        return;
    // Sent before the jump, so that a listener that asks for Place() still gets the place being
    // left.
    emit LeavingByLink();
    ShowPage(target.page, target.top);
    viewport()->unsetCursor();
}

// An update may have brought a shorter document since.
void TPdfPagesView::ShowPlace(const TPlace& place)
{
    const int last = int(m_pageRects.size()) - 1;
    if (place.anchor.page > last)
        return ShowPage(last);
    m_anchor = place.anchor;
    Arrange();
    // Limited apart from the anchor's page: it is taken at the reading line, further down, and may
    // be a later page.
    SetCurrentPage(std::min(place.currentPage, last));
}

QSize TPdfPagesView::PictureSize(int page) const
{
    const QSize size = m_pageRects[page].size() * devicePixelRatio();
    const QSize limit(longestPictureSide, longestPictureSide);
    // In device pixels. A page of 4000 by 8000 is requested as 3000 by 6000 and stretched when it
    // is drawn.
    return size.boundedTo(limit) == size ? size : size.scaled(limit, Qt::KeepAspectRatio);
}

// Requests the pictures one at a time, so that nothing is painted for pages that the reader has raced past.
void TPdfPagesView::RequestNextPicture()
{
    if (m_isRendering || m_pageRects.isEmpty())
        return;
    const int first = PageAt(0);
    const int last = PageAt(viewport()->height());
    QList<int> wanted;
    for (int page = first; page <= last; ++page)
        wanted += page;
    // The neighbours come after the pages in view, the next before the previous. Those that don't
    // exist are passed over in the loop below.
    if (m_zoom < 2)
        wanted += {last + 1, first - 1};
    m_pictures.removeIf([&](const auto& picture) { return !wanted.contains(picture.key()); });
    for (const int page : std::as_const(wanted))
        if (page >= 0 && page < m_pageRects.size() && m_pictures.value(page).size != PictureSize(page)) {
            m_isRendering = true;
            m_document->RequestPage(page, PictureSize(page));
            return;
        }
}

void TPdfPagesView::TakePicture(int page, QSize size, const TPaintedPage& painted)
{
    m_isRendering = false;
    // A page that could not be painted is stored too: its size matches, so it is not requested
    // again and again. A picture no longer wanted goes with the next request.
    m_pictures[page] = {size, painted.image, painted.links};
    viewport()->update();  // which asks for the next
}

void TPdfPagesView::paintEvent(QPaintEvent*)
{
    if (m_pageRects.isEmpty())
        return;
    RequestNextPicture();
    QPainter painter(viewport());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (int page = PageAt(0); page <= PageAt(viewport()->height()); ++page) {
        const QRect rect = PageRect(page);
        painter.fillRect(rect.adjusted(-1, -1, 1, 1), palette().mid());
        painter.fillRect(rect, Qt::white);
        const TPicture picture = m_pictures.value(page);
        painter.drawImage(rect, picture.image);  // stretched, until that of this size has come
        // A size without an image means that painting failed; no size means that nothing has come
        // yet.
        if (picture.image.isNull() && !picture.size.isEmpty())
            painter.drawText(rect, Qt::AlignCenter | Qt::TextWordWrap,
                             TranslateText("!!Die Seite kann nicht angezeigt werden"));
        PaintMarks(painter, page);
    }
    // A widget can have only one active painter, so this one ends before the viewport is handed
    // on.
    painter.end();
    PaintFocusOfArea(*this, *viewport());
}

void TPdfPagesView::PaintMarks(QPainter& painter, int page) const
{
    const QPalette paper(Qt::white);
    const QRect rect = PageRect(page);
    painter.save();
    // Multiplying leaves black letters black and colours only the white around them.
    painter.setCompositionMode(QPainter::CompositionMode_Multiply);
    painter.translate(rect.topLeft());
    painter.scale(rect.width() / m_pointSizes[page].width(), rect.height() / m_pointSizes[page].height());
    for (int index = 0; index < m_marks.size(); ++index) {
        if (m_marks[index].page != page)
            continue;
        const TSpecialColor color =
            index == m_currentMark ? TSpecialColor::MarkedHotspot : TSpecialColor::SearchHitGround;
        // Widened in points, since the painter is scaled: the margin grows with the zoom.
        for (const QRectF& area : m_marks[index].areas)
            painter.fillRect(area.adjusted(-1, -2, 1, 2), ColorOf(color, paper));
    }
    painter.restore();
}
