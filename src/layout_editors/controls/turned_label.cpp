/*
 * Paints a text in several shifted copies, which give it relief or a shadow, and turns it by any
 * angle. The setters store their values and ask for a repaint; paintEvent then picks the copies
 * and DrawCaption draws one of them. A named style fills in the effects, while different effects
 * set directly make the style Custom.
 */
#include "layout_editors/controls/turned_label.h"

#include <QPainter>
#include <array>

namespace {

QPoint StepOf(TDirection direction)
{
    // The number of the direction is the index, so the entries must keep the order of the enum.
    // The y axis points down: {-1, -1} is up and to the left.
    constexpr std::array<QPoint, 9> steps = {
        {{0, 0}, {0, -1}, {0, 1}, {-1, 0}, {1, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}}};
    return steps[size_t(direction)];
}

TLabelEffects EffectsOf(TShadowStyle style)
{
    using enum TDirection;
    switch (style) {
    case TShadowStyle::Raised:
        return {UpLeft, 1};
    case TShadowStyle::RaisedColor:
        return {UpLeft, 1, DownRight, 1, 1, true};
    case TShadowStyle::RaisedShadow:
        return {UpLeft, 1, DownRight, 1, 1};
    case TShadowStyle::RaisedThickShadow:
        return {UpLeft, 1, DownRight, 1, 4};
    case TShadowStyle::Recessed:
        return {DownRight, 1};
    case TShadowStyle::RecessedColor:
        return {DownRight, 1, UpLeft, 1, 1, true};
    case TShadowStyle::RecessedShadow:
        return {DownRight, 1, UpLeft, 1, 1};
    case TShadowStyle::Shadow:
        return {None, 0, DownRight, 2, 1};
    case TShadowStyle::ThickShadow:
        return {None, 0, DownRight, 1, 4};
    default:
        return {};
    }
}

}  // namespace

TNqLabel::TNqLabel(const QString& text, QWidget* parent) : QLabel(text, parent)
{
    setTextFormat(Qt::PlainText);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    SetAutoSize(true);
}

void TNqLabel::SetAngle(int degrees)
{
    // The remainder of a negative number is negative in C++, hence the second step: -90 becomes
    // 270, and 450 becomes 90.
    m_angle = (degrees % 360 + 360) % 360;
    // The size hint of QLabel is that of the straight text, so a turned one takes the space of the
    // layout instead. Going back to 0 does not restore the automatic size.
    if (m_angle > 0)
        SetAutoSize(false);
    update();
}

void TNqLabel::SetOffset(const QPoint& offset)
{
    m_offset = offset;
    if (offset.x() > 0 || offset.y() > 0)
        SetAutoSize(false);
    update();
}

void TNqLabel::SetAutoSize(bool isOn)
{
    m_isAutoSize = isOn;
    const QSizePolicy::Policy policy = isOn ? QSizePolicy::Fixed : QSizePolicy::Expanding;
    setSizePolicy(policy, policy);
}

void TNqLabel::SetShadowStyle(TShadowStyle style)
{
    // Custom keeps the effects that are already set.
    if (style != TShadowStyle::Custom)
        m_effects = EffectsOf(style);
    m_style = style;
    update();
}

void TNqLabel::SetEffects(const TLabelEffects& effects)
{
    if (effects == m_effects)
        return;
    m_effects = effects;
    m_style = TShadowStyle::Custom;
    update();
}

void TNqLabel::enterEvent(QEnterEvent* event)
{
    QLabel::enterEvent(event);
    emit OnMouseEnter();
}

void TNqLabel::leaveEvent(QEvent* event)
{
    QLabel::leaveEvent(event);
    emit OnMouseLeave();
}

void TNqLabel::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const auto colorOr = [this](const QColor& color, QPalette::ColorRole role) {
        return color.isValid() ? color : palette().color(role);
    };
    const QColor light = colorOr(m_effects.highlightColor, QPalette::Light);
    const QColor dark = colorOr(m_effects.shadowColor, QPalette::Dark);
    // A disabled text looks engraved, with a light copy one pixel to the lower right; its effects
    // are left out.
    if (!isEnabled()) {
        DrawCaption(painter, {1, 1}, palette().color(QPalette::Light));
        DrawCaption(painter, {}, palette().color(QPalette::Dark));
        return;
    }
    if (m_style != TShadowStyle::None) {
        const QPoint step = StepOf(m_effects.shadowDirection);
        // A depth of 1 and a size of 4 give copies 1, 2, 3 and 4 steps away, which merge into a
        // thick shadow. The later copies cover the earlier ones, so the face must come last.
        for (int i = 0; i < m_effects.shadowSize; ++i)
            DrawCaption(painter, step * (m_effects.shadowDepth + i), dark);
        DrawCaption(painter, StepOf(m_effects.highlightDirection) * m_effects.highlightDepth, light);
    }
    DrawCaption(painter, {}, palette().color(m_effects.isFaceColored ? QPalette::Button : foregroundRole()));
}

// A turned text is one block, which is aligned as a whole.
void TNqLabel::DrawCaption(QPainter& painter, const QPoint& offset, const QColor& color) const
{
    const QRect area = contentsRect().translated(m_offset + offset);
    painter.setPen(color);
    if (m_angle == 0) {
        painter.drawText(area, int(alignment()) | Qt::TextExpandTabs | (wordWrap() ? Qt::TextWordWrap : 0),
                         text());
        return;
    }
    const QRect straight = fontMetrics().boundingRect(QRect(), Qt::TextExpandTabs, text());
    // Positive angles turn clockwise in QPainter; the minus makes m_angle count the other way.
    const QTransform turn = QTransform().rotate(-m_angle);
    // The box around the turned text can begin at negative coordinates: 100 by 20 at 90 degrees
    // becomes 20 by 100 with its top at -100. Subtracting that corner in the translation below
    // brings the box to its place.
    const QRect turned = turn.mapRect(QRect({}, straight.size()));
    // A text larger than the area is placed from the top left corner, whatever the alignment.
    const QRect place =
        QStyle::alignedRect(Qt::LeftToRight, alignment(), turned.size().boundedTo(area.size()), area);
    painter.save();
    painter.translate(place.topLeft() - turned.topLeft());
    painter.rotate(-m_angle);
    painter.drawText(QRect({}, straight.size()), Qt::TextExpandTabs | Qt::TextDontClip, text());
    painter.restore();
}
