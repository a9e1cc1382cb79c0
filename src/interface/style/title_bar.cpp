/*
 * Paints a heading: a bold caption, a second line below it and, in the flat style, a glyph at the
 * right end, all over a plain or gradient ground. The setters store their value and ask for a
 * repaint; those for the two texts also call updateGeometry, because the width hint depends on
 * them. Painting and size hints share CaptionFont and Margin, so a change there affects both.
 */
#include "interface/style/title_bar.h"

#include "interface/style/canvas_text.h"
#include "interface/style/looks.h"

#include <QPainter>

TNqTitle::TNqTitle(const QString& caption, QWidget* parent) : QWidget(parent), m_caption(caption)
{
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void TNqTitle::SetCaption(const QString& caption)
{
    if (caption == m_caption)
        return;
    m_caption = caption;
    updateGeometry();
    update();
}

void TNqTitle::SetSubCaption(const QString& subCaption)
{
    m_subCaption = subCaption;
    updateGeometry();
    update();
}

void TNqTitle::SetTitleStyle(TTitleStyle style)
{
    m_style = style;
    update();
}

void TNqTitle::SetGlyph(const QIcon& glyph)
{
    m_glyph = glyph;
    update();
}

void TNqTitle::SetFromColor(const QColor& color)
{
    m_fromColor = color;
    update();
}

void TNqTitle::SetToColor(const QColor& color)
{
    m_toColor = color;
    update();
}

void TNqTitle::SetDirection(bool fromLeftToRight)
{
    m_fromLeftToRight = fromLeftToRight;
    update();
}

void TNqTitle::SetAlignment(Qt::Alignment alignment)
{
    // Only the horizontal part is kept, as paintEvent works out the height itself and adds
    // AlignTop.
    m_alignment = alignment & Qt::AlignHorizontal_Mask;
    update();
}

QFont TNqTitle::CaptionFont() const
{
    QFont captionFont = font();
    // QFont::pixelSize() is -1 for a font set in points; QFontInfo gives the size really used.
    captionFont.setPixelSize(QFontInfo(captionFont).pixelSize() + Scaled(2));
    captionFont.setBold(true);
    return captionFont;
}

int TNqTitle::Margin() const { return Scaled(16); }

QSize TNqTitle::sizeHint() const
{
    const QFontMetrics captionMetrics(CaptionFont());
    const int width =
        std::max(captionMetrics.horizontalAdvance(m_caption), fontMetrics().horizontalAdvance(m_subCaption));
    return {width + 2 * Margin(), minimumSizeHint().height()};
}

// Two lines high also without a second one, so that the page below doesn't jump when there is one.
QSize TNqTitle::minimumSizeHint() const
{
    const int textHeight = QFontMetrics(CaptionFont()).height() + fontMetrics().height();
    // The width may shrink to nothing, because paintEvent shortens texts that don't fit.
    return {0, textHeight + Margin()};
}

void TNqTitle::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    PaintGround(painter);
    QRect area = rect().adjusted(Margin(), 0, -Margin(), 0);
    if (m_style == tsFlat && !m_glyph.isNull()) {
        const int size = Scaled(32);
        // If Scaled changes nothing, a widget 400 wide has an area from 16 to 383: the glyph
        // starts at 384 - 32 = 352 and the texts keep 368 - 32 - 16 = 320.
        m_glyph.paint(&painter, area.right() + 1 - size, (height() - size) / 2, size, size);
        area.setWidth(area.width() - size - Margin());
    }

    const int captionHeight = QFontMetrics(CaptionFont()).height();
    const int subCaptionHeight = m_subCaption.isEmpty() ? 0 : fontMetrics().height();
    // Centres the lines that exist, so a caption alone stands in the middle.
    area.setTop((height() - captionHeight - subCaptionHeight) / 2);
    const auto paintLine = [&](const QString& text) {
        painter.drawText(area, int(m_alignment | Qt::AlignTop),
                         EllipsizeText(painter.fontMetrics(), text, area.width()));
    };
    painter.setPen(palette().color(foregroundRole()));
    painter.setFont(CaptionFont());
    paintLine(m_caption);
    painter.setFont(font());
    // On a gradient the second line keeps the caption's colour.
    if (!HasGradient())
        painter.setPen(palette().color(QPalette::PlaceholderText));
    area.setTop(area.top() + captionHeight);
    paintLine(m_subCaption);
}

void TNqTitle::PaintGround(QPainter& painter) const
{
    const QColor ground = palette().color(m_style == tsFlat ? QPalette::Base : QPalette::Window);
    painter.fillRect(rect(), ground);
    if (HasGradient()) {
        QLinearGradient gradient(QPointF(), m_fromLeftToRight ? rect().topRight() : rect().bottomLeft());
        // A colour that isn't set gives way to the ground, so one colour alone fades into it.
        gradient.setColorAt(0, m_fromColor.isValid() ? m_fromColor : ground);
        gradient.setColorAt(1, m_toColor.isValid() ? m_toColor : ground);
        painter.fillRect(rect(), gradient);
    }
    // Comes last, or the gradient would cover it.
    painter.fillRect(0, height() - 1, width(), 1, palette().mid());
}
