/*
 * Draws the hint of a hotspot as a small rounded panel over the gear. ShowHint stores the text,
 * colours and style, measures the text and places the panel; paintEvent then draws from these
 * members alone, with the same style that was measured.
 */
#include "imaging/link_hint.h"

#include <QPainter>

namespace {

constexpr QMargins padding(8, 4, 8, 4);
constexpr QSize keptFree(5, 5);

// At the left of the pointer, which would cover it at the right; there only when the left has no room.
QPoint PlaceBeside(QPoint pointer, QSize size, QSize room)
{
    // A panel 120 wide with the pointer at 300 starts at 170. With the pointer at 100 it would
    // start at -30, so it goes to 120 instead. The clamp needs an upper bound of at least 0, which
    // ShowHint ensures by limiting the size to the room.
    const int atLeft = pointer.x() - size.width() - 10;
    return {std::clamp(atLeft < 0 ? pointer.x() + 20 : atLeft, 0, room.width() - size.width()),
            std::clamp(pointer.y() + 9, 0, room.height() - size.height())};
}

}  // namespace

TLinkHintPanel::TLinkHintPanel(QWidget* gear) : QWidget(gear)
{
    setObjectName("HintPanel");
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
}

void TLinkHintPanel::ShowHint(const TGearLink& link, const TGearOptions& options, QPoint pointer)
{
    if (link.hint != m_text)
        m_renderer.SetPictureSource(options.onHtmlImageNeeded);
    m_text = link.hint;
    m_ground = link.hintColor.value_or(palette().toolTipBase().color());
    // The palette's text colour suits only the palette's own ground, so a hint with its own ground
    // gets black.
    const QColor textColor = link.hintColor ? Qt::black : palette().toolTipText().color();
    m_style = {.font = font(),
               .color = link.hintFontColor.value_or(textColor),
               .linkColor = palette().link().color(),
               .alignment = options.hintAlign | Qt::AlignTop,
               .wraps = true};

    const QSize room = parentWidget()->size();
    // A gear of 400 by 300 allows a panel of 395 by 295, and text 379 wide after 8 at each side.
    // In a tiny gear the panel shrinks to nothing, but the text is still measured with a width of
    // 1.
    const QSize largest = (room - keptFree).expandedTo({0, 0});
    const int textWidth = std::max(1, largest.shrunkBy(padding).width());
    const QSize size = m_renderer.Size(m_text, m_style, textWidth).grownBy(padding).boundedTo(largest);
    setGeometry({PlaceBeside(pointer, size, room), size});
    show();
    raise();
    update();
}

void TLinkHintPanel::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(palette().dark().color());
    painter.setBrush(m_ground);
    // The half pixel puts the thin outline on pixel centres, so it stays sharp and inside the
    // panel.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    m_renderer.Paint(painter, rect() - padding, m_text, m_style);
}
