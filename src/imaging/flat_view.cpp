/*
 * Shows a flat drawing with scroll bars, hotspots and an optional overview window. A viewport
 * converts between view and image coordinates, and a renderer supplies the picture. Methods that
 * move or zoom change the viewport first and then call ViewportChanged, which brings bars,
 * overview, hotspot hint and zoom report into line and asks for a repaint. Painting draws what the
 * renderer has; when it reports a finished picture, ShowRendered repaints or, after a failure,
 * gives the drawing up.
 */
#include "imaging/flat_view.h"

#include "foundation/text/translation.h"
#include "imaging/hotspot_painter.h"
#include "imaging/pan_window.h"
#include "interface/forms/form_building.h"
#include "interface/style/shapes.h"

#include <QPaintEvent>
#include <QPainter>
#include <QRubberBand>
#include <QScrollBar>
#include <QVBoxLayout>

TFlatView::TFlatView(QWidget* parent)
    : TNqImageView(parent),
      m_rubberBand(new QRubberBand(QRubberBand::Rectangle, this))
{
    // Qt no longer erases the background, so paintEvent has to fill every pixel that the drawing
    // leaves free.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::StrongFocus);
    SetPaintControl(this);
    m_rubberBand->hide();
    m_viewport.SetCovered(VertBar().sizeHint().width());

    connect(&m_renderer, &TDrawingRenderer::Rendered, this, &TFlatView::ShowRendered);
    const auto follow = [this] {
        // Bars count against the offset: where the range ends at 0, a bar at 120 places the
        // drawing's left edge at -120. UpdateScrollBars does the reverse.
        m_viewport.MoveTo(m_viewport.OffsetRange().bottomRight() -
                          QPoint(HorzBar().value(), VertBar().value()));
        ViewportChanged();
    };
    for (const QScrollBar* bar : {&HorzBar(), &VertBar()}) {
        connect(bar, &QScrollBar::valueChanged, this, follow);
        // A bar stays visible while its slider is held, even if it is no longer needed, so the
        // release has to decide again.
        connect(bar, &QScrollBar::sliderReleased, this, &TFlatView::UpdateScrollBars);
    }
}

// Its parent is the widget that ShowPanWindow was given, not this view, so it wouldn't go by
// itself.
TFlatView::~TFlatView() { delete m_panWindow; }

void TFlatView::SetDrawing(TFlatDrawing drawing)
{
    m_viewport.Resize(size());
    // The bounds are needed before the drawing is moved into the renderer.
    m_viewport.SetDrawing(drawing.bounds);
    m_renderer.SetDrawing(std::move(drawing));
    ViewportChanged();
}

// A white sheet would pass for the drawing, so one that can't be painted counts as unreadable.
void TFlatView::ShowRendered()
{
    if (m_renderer.HasFailed()) {
        // The drawing is dropped before Loaded goes out, because listeners ask for the state when
        // they receive it.
        LoadFromFile({});
        emit Loaded();
        return;
    }
    UpdatePanWindow();
    update();
}

void TFlatView::resizeEvent(QResizeEvent* event)
{
    TNqImageView::resizeEvent(event);
    m_viewport.Resize(size());
    ViewportChanged();
}

void TFlatView::ViewportChanged()
{
    // Holds until paintEvent has drawn the new state.
    m_isPainted = false;
    UpdateScrollBars();
    UpdatePanWindow();
    UpdateLinkHint();
    update();
    // Reports only a zoom that differs from the last one reported. The new value is stored before
    // the signal, so a listener that comes back here with the same zoom causes no second report.
    if (std::exchange(m_reportedZoom, GetZoom()) != GetZoom())
        emit ZoomChanged(GetZoom());
}

void TFlatView::UpdateScrollBars()
{
    const QRectF range = m_viewport.OffsetRange();
    const QRectF placed = m_viewport.Placed();
    // A drawing that sticks out by no more than half a pixel counts as fitting, so rounding
    // doesn't call up a bar. For a view 400 wide the page step is 400 and the single step 20.
    const auto set = [this](QScrollBar& bar, int view, bool sticksOut, double maximum, double position) {
        // Without the blocker, setting a bar would move the viewport to the rounded position and
        // come back here.
        const QSignalBlocker blocker(bar);
        bar.setRange(0, qRound(maximum));
        bar.setValue(qRound(position));
        bar.setPageStep(view);
        bar.setSingleStep(std::max(1, view / 20));
        SetBarVisible(bar, sticksOut || bar.isSliderDown());
    };
    set(HorzBar(), width(), placed.left() < -0.5 || placed.right() > width() + 0.5, range.width(),
        range.right() - placed.left());
    set(VertBar(), height(), placed.top() < -0.5 || placed.bottom() > height() + 0.5, range.height(),
        range.bottom() - placed.top());
}

void TFlatView::SetZoom(int zoom)
{
    if (zoom <= 0 || zoom == m_viewport.Zoom())
        return;
    // The centre of the view stays in place. Only the upper limit is applied here; callers see to
    // the lower one.
    m_viewport.ZoomAt(std::min(zoom, GetMaxZoom()), m_viewport.View().center());
    ViewportChanged();
}

double TFlatView::ZoomToRect(const QRect& inView)
{
    const QRectF area(inView.topLeft(), inView.size().expandedTo({1, 1}));
    // The tighter direction decides: in a view of 800 by 600 at zoom 100, a rectangle of 200 by
    // 100 allows 4 and 6 times, giving 400. An empty rectangle counts as one pixel, which avoids
    // dividing by zero.
    const double zoom = m_viewport.Zoom() * std::min(width() / area.width(), height() / area.height());
    ZoomToArea(zoom, area);
    // This is the zoom that the rectangle asked for, not the limited one that was set.
    return zoom;
}

void TFlatView::ZoomToArea(double zoom, const QRectF& inView)
{
    // Must be taken before zooming, since the conversion depends on the current zoom.
    const QPointF middle = m_viewport.ToImage(inView.center());
    // Rounds down, so that the area still fits: 266.7 becomes 266.
    m_viewport.ZoomAt(std::floor(std::clamp<double>(zoom, 100, GetMaxZoom())), inView.center());
    CenterOn(middle);
}

void TFlatView::CenterOn(const QPointF& inImage)
{
    m_viewport.CenterOn(inImage);
    ViewportChanged();
}

void TFlatView::ScrollToImagePoint(int x, int y)
{
    m_viewport.Bring(QPointF(x, y), {0, 0});
    ViewportChanged();
}

int TFlatView::ViewToImageX(int x) const { return int(m_viewport.ToImage(QPointF(x, 0)).x()); }

int TFlatView::ViewToImageY(int y) const { return int(m_viewport.ToImage(QPointF(0, y)).y()); }

TVisibleArea TFlatView::GetVisibleArea() const
{
    if (m_viewport.IsEmpty() || GetZoom() <= 100)
        return {};
    const QRectF& bounds = m_viewport.Bounds();
    // Bounds need not start at 0, so the part is first made relative to their corner. With bounds
    // from 50 and 1000 wide, a part from 300 to 800 gives left 25 and right 75 percent.
    const QRectF part = m_viewport.VisiblePart().translated(-bounds.topLeft());
    return {.zoomed = true,
            .left = 100 * part.left() / bounds.width(),
            .top = 100 * part.top() / bounds.height(),
            .right = 100 * part.right() / bounds.width(),
            .bottom = 100 * part.bottom() / bounds.height()};
}

QImage TFlatView::RenderVisibleArea(int longSide) const
{
    const QRectF part = m_viewport.VisiblePart();
    // Keeps the proportions of the part: 800 by 600 with a long side of 4000 is rendered at 4000
    // by 3000.
    return m_renderer.RenderNow(part, part.size().scaled(longSide, longSide, Qt::KeepAspectRatio).toSize());
}

void TFlatView::DrawRubberBand(QPoint first, QPoint second)
{
    const QRect band = QRect::span(first, second);
    // Drawing the same band a second time hides it; a different one moves it.
    m_rubberBand->setVisible(m_rubberBand->isHidden() || m_rubberBand->geometry() != band);
    m_rubberBand->setGeometry(band);
}

void TFlatView::ShowPanWindow(QWidget* parent)
{
    ClosePanWindow();
    // The host's layout is made once and used again when the window is reopened.
    if (!parent->layout())
        MakeTightLayout<QVBoxLayout>(parent);
    m_panWindow = new TfrmGearPanWindow;
    parent->layout()->addWidget(m_panWindow);
    connect(m_panWindow, &TfrmGearPanWindow::PositionChosen, this, &TFlatView::CenterOn);
    UpdatePanWindow();
}

void TFlatView::ClosePanWindow() { delete m_panWindow; }

void TFlatView::UpdatePanWindow()
{
    if (!m_panWindow)
        return;
    m_panWindow->SetImage(m_renderer.WholePicture(), m_viewport.Bounds());
    m_panWindow->SetVisibleRect(m_viewport.VisiblePart());
}

void TFlatView::paintEvent(QPaintEvent* event)
{
    const QColor base = palette().color(QPalette::Active, QPalette::Base);
    // On a dark palette the renderer gets the palette's text and base colours, otherwise black on
    // white.
    if (base.lightness() < 128)
        m_renderer.SetColors(palette().color(QPalette::Active, QPalette::Text), base);
    else
        m_renderer.SetColors(Qt::black, Qt::white);

    QPainter painter(this);
    // One pixel less on each side, so the ground is also filled beneath the drawing's edges. A
    // drawing of two pixels or less has no inside left, and the ground is filled everywhere.
    const QRectF placed = m_viewport.Placed().adjusted(1, 1, -1, -1);
    const QRect inside = placed.isEmpty() ? QRect() : (placed & m_viewport.View()).toRect();
    for (const QRect& beside : event->region() - inside)
        painter.fillRect(beside, GetBackColor() == Qt::white ? base : GetBackColor());
    m_renderer.Paint(painter, m_viewport, event->region());
    if (!m_renderer.WholePicture().isNull()) {
        PaintLinks(painter, event->rect());
    } else if (IsLoaded()) {
        painter.setPen(palette().placeholderText().color());
        painter.drawText(rect(), Qt::AlignCenter, TranslateText("!!Laden..."));
    }
    // Qt allows one active painter per widget, so this one ends before the focus frame and the
    // base class paint.
    painter.end();
    PaintFocusOfArea(*this, *this);
    m_isPainted = true;
    TNqImageView::paintEvent(event);
}

THotspotPainter TFlatView::HotspotPainter() const { return {options, m_viewport.Placed().size()}; }

void TFlatView::PaintLinks(QPainter& painter, const QRect& exposed) const
{
    const THotspotPainter hotspots = HotspotPainter();
    // The palette's light accent would fade on the white paper that a drawing in colour keeps.
    const bool isDark = m_renderer.HasDarkPaper();
    // The highlight colour is used only for white paper under a dark palette; the other cases take
    // the link colour.
    const bool fitsPalette = isDark || palette().base().color().lightness() >= 128;
    const QColor accent =
        palette().color(QPalette::Active, fitsPalette ? QPalette::Link : QPalette::Highlight);
    for (const bool selected : {false, true}) {  // marks lie on top
        for (int index = 0; index < GetLinkCount(); ++index) {
            const TGearLink& link = GetLink(index);
            const std::optional<QRectF> area = link.selected == selected ? LinkArea(index) : std::nullopt;
            if (!area)
                continue;
            const QRectF box = m_viewport.ToView(*area);
            // A custom painter is called for every hotspot with an area, even outside the exposed
            // part; the built-in one skips those.
            if (options.onLinkPaint)
                options.onLinkPaint(painter, link, box);
            else if (hotspots.Extent(box).intersects(exposed))
                hotspots.Paint(painter, link, box, index == m_linkUnderMouse, accent, isDark);
        }
    }
}

std::optional<QRectF> TFlatView::LinkArea(int index) const
{
    const QRect& rect = GetLink(index).rect;
    // QRect's bottom right is the last pixel inside, so one is added after the corners are put in
    // order. From x 10 and width 20 the corners are 10 and 29, and the area is 20 wide again, also
    // if they were swapped.
    return QRectF(rect.topLeft(), rect.bottomRight()).normalized().adjusted(0, 0, 1, 1);
}

// The first hotspot that holds the point, else the nearest one within reach.
int TFlatView::LinkIndexAt(const QPointF& inView) const
{
    const THotspotPainter hotspots = HotspotPainter();
    int nearest = -1;
    double shortest = std::numeric_limits<double>::max();
    for (int index = 0; index < GetLinkCount() && !m_viewport.IsEmpty(); ++index) {
        const std::optional<QRectF> area = LinkArea(index);
        if (!area)
            continue;
        const QRectF box = m_viewport.ToView(*area);
        if (box.contains(inView))
            return index;
        const double distance = QLineF(box.center(), inView).length();
        // The distance runs to the centre of the hotspot, and one out of reach doesn't count
        // however near it is.
        if (distance < shortest && hotspots.Target(box).contains(inView)) {
            nearest = index;
            shortest = distance;
        }
    }
    return nearest;
}

const TGearLink* TFlatView::LinkAt(const QPointF& inView) const
{
    const int index = LinkIndexAt(inView);
    return index < 0 ? nullptr : &GetLink(index);
}

const TGearLink* TFlatView::GetLinkAtCursor() const { return Pointer() ? LinkAt(*Pointer()) : nullptr; }

void TFlatView::ClearLinks()
{
    TNqImageView::ClearLinks();
    // The old index could point past the end of the next list when UpdateLinkHint repaints it.
    m_linkUnderMouse = -1;
}

void TFlatView::CenterLink(const TGearLink& link)
{
    // The hotspot may be a copy, such as the one that a click reports.
    for (int index = 0; index < GetLinkCount(); ++index) {
        // Compares key and place, since a key alone may belong to several hotspots.
        if (GetLink(index).key != link.key || GetLink(index).rect != link.rect)
            continue;
        if (const std::optional<QRectF> area = LinkArea(index))
            return CenterOn(area->center());
    }
}

void TFlatView::UpdateLinkHint()
{
    // A button that is pressed but hasn't moved yet still counts as hovering, so the hotspot keeps
    // its mark.
    const bool isDragging = m_drag && m_drag->hasMoved;
    const int index = Pointer() && !isDragging ? LinkIndexAt(*Pointer()) : -1;
    if (index != m_linkUnderMouse) {
        // Both the hotspot just left and the one just entered are repainted; -1 is ignored.
        RepaintLink(std::exchange(m_linkUnderMouse, index));
        RepaintLink(index);
    }
    if (index >= 0)
        return TNqImageView::UpdateLinkHint();
    HideLinkHint();
    // During a drag its own kind decides the cursor, even if the mouse tool changes meanwhile.
    if (isDragging ? m_drag->spansRectangle : options.mouseTool == TMouseTool::ZoomRectangle)
        setCursor(Qt::CrossCursor);
    else if (GetZoom() <= 100)
        setCursor(Qt::ArrowCursor);
    else
        setCursor(isDragging ? Qt::ClosedHandCursor : Qt::OpenHandCursor);
}

void TFlatView::RepaintLink(int index)
{
    // The painted extent can differ from the hotspot's box, so the painter is asked for it.
    // Aligning outward takes in pixels that are only partly covered.
    if (const std::optional<QRectF> area = index < 0 ? std::nullopt : LinkArea(index))
        update((HotspotPainter().Extent(m_viewport.ToView(*area)) & m_viewport.View()).toAlignedRect());
}
