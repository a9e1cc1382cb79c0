/*
 * Derives sizes, fonts and colours from the program's font and palette, and builds the shared
 * widgets from them. Measures go through Scaled, texts through SetTextKind, and colours come from
 * palette roles or from ColorOf. Bars and the empty notice fix their sizes when they are
 * constructed, so the program's font has to be set before that. Headings and the empty notice
 * adapt to the room they get later, when they are painted or resized.
 */
#include "interface/style/looks.h"

#include "interface/forms/component_translation.h"
#include "interface/forms/message_scroller.h"

#include <QApplication>
#include <QHelpEvent>
#include <QPainter>
#include <QScrollArea>
#include <QToolButton>
#include <QToolTip>
#include <QVBoxLayout>

namespace {

constexpr double standardTextSize = 13;

class TWideHandle : public QSplitterHandle
{
public:
    using QSplitterHandle::QSplitterHandle;

protected:
    // The margins lie over the neighbours: they take the mouse, but are not painted.
    void resizeEvent(QResizeEvent*) override
    {
        const int reach = Scaled(4);
        setContentsMargins(orientation() == Qt::Horizontal ? QMargins(reach, 0, reach, 0)
                                                           : QMargins(0, reach, 0, reach));
        // The mask cuts the painting down to the line. This attribute lets the mouse reach the
        // margins all the same; without it they could not be grabbed.
        setAttribute(Qt::WA_MouseNoMask);
        setMask(contentsRect());
    }

    // Qt tells nothing when the handle moves away from under the mouse, as when a list changes its place.
    void moveEvent(QMoveEvent*) override
    {
        // While a button is held, the handle may be moving because it is dragged, and then it has
        // to stay highlighted.
        if (QApplication::mouseButtons() != Qt::NoButton || rect().contains(mapFromGlobal(QCursor::pos())))
            return;
        QHoverEvent left(QEvent::HoverLeave, QPointF(-1, -1), QPointF(-1, -1), QPointF());
        QApplication::sendEvent(this, &left);
    }
};

// The hints of a bar's buttons name their shortcuts.
class TShortcutHints : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        // The filter begins at the bar and passes itself on to each child that is added, so it
        // also meets buttons that are made for later actions.
        if (event->type() == QEvent::ChildAdded)
            static_cast<QChildEvent*>(event)->child()->installEventFilter(this);
        // The type is asked for only now, because a child may not be fully constructed yet when
        // its ChildAdded event arrives.
        auto* button = event->type() == QEvent::ToolTip ? qobject_cast<QToolButton*>(watched) : nullptr;
        const QAction* action = button ? button->defaultAction() : nullptr;
        if (!action || action->shortcut().isEmpty())
            return false;
        const QString shortcut = action->shortcut().toString(QKeySequence::NativeText);
        QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(),
                           action->toolTip() + " (" + shortcut + ')', button);
        // Keeps the button from showing its own hint over this one. Actions without a shortcut
        // leave it to Qt.
        return true;
    }
};

int HeightOf(TBarKind kind)
{
    // In the order of TBarKind.
    constexpr int heights[] = {52, 48, 40, 56};
    return Scaled(heights[int(kind)]);
}

}  // namespace

int Scaled(int pixels)
{
    // QFontInfo gives the size in pixels even where the font was set in points. With a font of 16
    // pixels, Scaled(40) is 40 * 16 / 13 = 49.2, thus 49.
    return qRound(pixels * QFontInfo(QApplication::font()).pixelSize() / standardTextSize);
}

QFont FontOf(TTextKind kind)
{
    // In the order of TTextKind. With a font of 10 points, a Name gets 10 * 17 / 13, about 13.1
    // points. The program's font must have its size in points for this.
    constexpr int sizes[] = {17, 15, 13, 13, 12, 13};
    QFont font = QApplication::font();
    font.setPointSizeF(font.pointSizeF() * sizes[int(kind)] / standardTextSize);
    // Relies on the order of TTextKind: Name, Headline and Caption come first. SetTextKind
    // compares in the same way.
    font.setBold(kind <= TTextKind::Caption);
    return font;
}

void SetTextKind(QWidget& label, TTextKind kind)
{
    label.setFont(FontOf(kind));
    label.setForegroundRole(kind == TTextKind::Error     ? QPalette::BrightText
                            : kind <= TTextKind::Caption ? QPalette::WindowText
                                                         : QPalette::PlaceholderText);
    if (kind == TTextKind::Error)
        ShowMessageWithField(label);
}

bool IsDark(const QPalette& palette)
{
    return palette.color(QPalette::Active, QPalette::Window).lightness() < 128;
}

QColor ColorOf(TSpecialColor color, const QPalette& palette)
{
    // Both tables are in the order of TSpecialColor. QColor ignores the missing alpha of such a
    // value and makes the colour opaque.
    constexpr QRgb light[] = {0xb35c00, 0xffefa8, 0x8a1c13, 0xd9e8f3, 0x8cc6f0};
    constexpr QRgb dark[] = {0xf0b429, 0x46390f, 0xffd28a, 0x152e43, 0x0f4a78};
    return (IsDark(palette) ? dark : light)[int(color)];
}

QColor MixColors(const QColor& a, const QColor& b, double partOfB)
{
    // A part of 0 gives a, and 1 gives b. Mixing 35 with 255 at 0.3 gives 35 + 66 = 101. The alpha
    // of both colours is dropped.
    const auto mix = [partOfB](int x, int y) { return qRound(x + (y - x) * partOfB); };
    return {mix(a.red(), b.red()), mix(a.green(), b.green()), mix(a.blue(), b.blue())};
}

void SetGround(QWidget& area, QPalette::ColorRole role)
{
    area.setBackgroundRole(role);
    area.setAutoFillBackground(true);
}

QWidget* MakeHairline(Qt::Orientation orientation)
{
    auto* line = new QWidget;
    SetGround(*line, QPalette::Mid);
    if (orientation == Qt::Horizontal)
        line->setFixedHeight(1);
    else
        line->setFixedWidth(1);
    return line;
}

THeading* MakeCaption(const QString& text, TTextKind kind)
{
    auto* caption = new THeading(text, kind);
    caption->setContentsMargins({});
    return caption;
}

void UseBareLook(QScrollArea& area)
{
    area.setFrameShape(QFrame::NoFrame);
    area.setFocusPolicy(Qt::NoFocus);
    area.setWidgetResizable(true);
}

TBar::TBar(TBarKind kind, QWidget* parent) : QToolBar(parent), m_kind(kind)
{
    // Has to come before the first action is added, as the filter learns of children only when
    // they arrive.
    installEventFilter(new TShortcutHints(this));
    setMovable(false);
    setContextMenuPolicy(Qt::PreventContextMenu);  // a main window would offer to hide it
    // Has to precede the margins, which are reckoned from height().
    setFixedHeight(HeightOf(kind));
    if (kind == TBarKind::Main || kind == TBarKind::Buttons)
        setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    // The left margin is the upper one: Qt's layout of tool bars mixes the two up.
    const int margin =
        kind == TBarKind::Main
            ? 0
            : (height() - Scaled(kind == TBarKind::Area ? Measure::ControlInBar : Measure::Control)) / 2;
    // What the bar is higher than its controls is split evenly. Unscaled, that is (56 - 40) / 2 =
    // 8 for Buttons, 4 for HeadingLine and 2 for Area.
    layout()->setContentsMargins(margin, margin, kind == TBarKind::Main ? Scaled(8) : margin, margin);
    layout()->setSpacing(kind == TBarKind::Buttons       ? Scaled(8)
                         : kind == TBarKind::HeadingLine ? Scaled(4)
                                                         : 0);
}

void TBar::AddStretch()
{
    auto* room = new QWidget;
    room->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    addWidget(room);
}

void TBar::paintEvent(QPaintEvent*)
{
    // The line is at the top of a Buttons bar, and at the bottom of Main and HeadingLine.
    if (m_kind != TBarKind::Area)
        QPainter(this).fillRect(0, m_kind == TBarKind::Buttons ? 0 : height() - 1, width(), 1,
                                palette().mid());
}

THeading::THeading(const QString& text, TTextKind kind, QWidget* parent) : QLabel(text, parent)
{
    setTextFormat(Qt::PlainText);
    SetTextKind(*this, kind);
    setContentsMargins(Scaled(8), 0, Scaled(8), 0);
}

QSize THeading::minimumSizeHint() const
{
    // The width of 0 lets a layout make the heading narrower than its text; QLabel would insist on
    // the whole line, and nothing would ever be shortened.
    return wordWrap() ? QLabel::minimumSizeHint() : QSize(0, sizeHint().height());
}

void THeading::paintEvent(QPaintEvent* event)
{
    if (wordWrap())
        return QLabel::paintEvent(event);
    const QRect area = contentsRect();
    const bool fits = fontMetrics().horizontalAdvance(text()) <= area.width();
    // The conversion keeps characters such as "<" from being read as HTML, and lets a long hint
    // wrap. The hint is renewed at each painting, since both the text and the width can change.
    setToolTip(fits ? QString() : Qt::convertFromPlainText(text(), Qt::WhiteSpaceNormal));
    QPainter(this).drawText(area, int(alignment()) | Qt::TextSingleLine,
                            fits ? text() : fontMetrics().elidedText(text(), Qt::ElideRight, area.width()));
}

QSplitterHandle* TSplitter::createHandle() { return new TWideHandle(orientation(), this); }

// Paints its icon in the disabled mode, which makes it pale. Whoever sets the icon has to call
// update().
class TEmptyNotice::TPaleIcon : public QWidget
{
public:
    QIcon icon;

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        icon.paint(&painter, rect(), Qt::AlignCenter, QIcon::Disabled);
    }
};

TEmptyNotice::TEmptyNotice(QWidget* parent)
    : QWidget(parent),
      m_icon(new TPaleIcon),
      m_why(new QLabel),
      m_whatHelps(new QLabel)
{
    m_icon->setFixedSize(Scaled(Measure::LargeIcon), Scaled(Measure::LargeIcon));
    SetTextKind(*m_why, TTextKind::Headline);
    SetTextKind(*m_whatHelps, TTextKind::Second);
    auto* layout = new QVBoxLayout(this);
    layout->addStretch();
    layout->addWidget(m_icon, 0, Qt::AlignHCenter);
    for (QLabel* line : {m_why, m_whatHelps}) {
        line->setTextFormat(Qt::PlainText);
        line->setAlignment(Qt::AlignCenter);
        line->setWordWrap(true);
        layout->addWidget(line);
    }
    layout->addStretch();
}

void TEmptyNotice::SetNotice(const QIcon& icon, const QString& why, const QString& whatHelps)
{
    m_icon->icon = icon;
    m_icon->update();
    m_why->setText(why);
    m_whatHelps->setText(whatHelps);
    // Has to come before FitIcon, because a translated text may need more lines.
    TranslateComponent(this);
    FitIcon();
}

void TEmptyNotice::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    FitIcon();
}

// In a low area, the words are what counts.
void TEmptyNotice::FitIcon()
{
    const QMargins margins = layout()->contentsMargins();
    // The icon's height is fixed and counts even while it is hidden. So the result depends on the
    // room and the words alone, and the icon does not flicker between shown and hidden.
    int needed = m_icon->height() + margins.top() + margins.bottom() + 2 * layout()->spacing();
    for (const QLabel* line : {m_why, m_whatHelps})
        needed += line->heightForWidth(width() - margins.left() - margins.right());
    m_icon->setVisible(needed <= height());
}
