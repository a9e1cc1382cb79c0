// TStyle: how controls are painted.
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "interface/style/shapes.h"
#include "interface/style/style.h"

#include <QApplication>
#include <QDateTime>
#include <QPainter>
#include <QStyleOption>
#include <QTimer>

namespace {

// A disabled control never counts as hot, even with the mouse over it.
bool IsHot(const QStyleOption& option)
{
    return option.state & QStyle::State_Enabled && option.state & QStyle::State_MouseOver;
}

// Whoever clicks a button knows where he is.
bool ShowsFocus(const QStyleOption& option)
{
    // Qt sets State_KeyboardFocusChange once the focus has been moved with the keyboard, so focus
    // gained by a click alone shows no border.
    return option.state & QStyle::State_HasFocus && option.state & QStyle::State_KeyboardFocusChange;
}

// Chooses between the Active and Disabled groups only. The Inactive group is never asked for, so
// controls keep their colours when their window loses the focus.
QColor Color(const QStyleOption& option, QPalette::ColorRole role)
{
    const bool isEnabled = option.state & QStyle::State_Enabled;
    return option.palette.color(isEnabled ? QPalette::Active : QPalette::Disabled, role);
}

// Lies on top of what is there, so callers paint the ground first.
void PaintFocusBorder(QPainter& painter, const QStyleOption& option, const QRect& place)
{
    PaintRoundBox(painter, place, {}, Color(option, QPalette::Link), 2);
}

void PaintLineBelow(QPainter& painter, const QStyleOption& option)
{
    // Moving the top down by height - 1 leaves just the last row: a rectangle 30 high has its top
    // moved by 29 and keeps 1.
    painter.fillRect(option.rect.adjusted(0, option.rect.height() - 1, 0, 0), option.palette.mid());
}

// The line that marks the current page of a tab bar.
void PaintAccentLine(QPainter& painter, const QStyleOption& option, int margin)
{
    // Takes the lowest Scaled(3) rows of the whole rectangle, shortened by the margin at both
    // ends.
    painter.fillRect(option.rect.adjusted(margin, option.rect.height() - Scaled(3), -margin, 0),
                     Color(option, QPalette::Link));
}

void PaintField(QPainter& painter, const QStyleOption& option)
{
    // A disabled or read-only field takes the window's colour and a fainter line, so that it
    // doesn't look like a place to type in.
    const bool isOpen = option.state & QStyle::State_Enabled && !(option.state & QStyle::State_ReadOnly);
    PaintRoundBox(painter, option.rect, Color(option, isOpen ? QPalette::Base : QPalette::Window),
                  Color(option, isOpen ? QPalette::Dark : QPalette::Mid));
    // Unlike buttons, a field shows its focus after a click too, hence no ShowsFocus here.
    if (option.state & QStyle::State_HasFocus)
        PaintFocusBorder(painter, option, option.rect);
}

// True for the line edit inside a spin box or an editable combo box, where the outer control has
// already painted the field. Without a widget or a parent the answer is false.
bool IsPartOfField(const QWidget* edit)
{
    const QWidget* parent = edit ? edit->parentWidget() : nullptr;
    return parent && (parent->inherits("QAbstractSpinBox") || parent->inherits("QComboBox"));
}

bool IsFilled(const QStyleOption& option)
{
    // The cast gives null for options of another type, so a tool button, which PaintTool also
    // sends through PaintButton, is never filled.
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
    return button && button->features & QStyleOptionButton::DefaultButton;
}

void PaintButton(QPainter& painter, const QStyleOption& option)
{
    const bool isDown = option.state & (QStyle::State_Sunken | QStyle::State_On);
    // The text colour is mixed into the ground, which darkens light looks and lightens dark ones.
    // Down is tested before hot because a pressed button usually has the mouse over it too: it
    // gets 0.16, not 0.07.
    const QColor ground = MixColors(Color(option, IsFilled(option) ? QPalette::Highlight : QPalette::Button),
                                    Color(option, QPalette::Text),
                                    isDown          ? 0.16
                                    : IsHot(option) ? 0.07
                                                    : 0);
    const QColor line = MixColors(Color(option, QPalette::Mid), Color(option, QPalette::Dark), 0.3);
    // A filled button passes an invalid colour for the line, as its ground already sets it off.
    PaintRoundBox(painter, option.rect, ground, IsFilled(option) ? QColor() : line);
    // The usual border in the link colour could hardly be told from a filled ground, so here the
    // ring lies 3 further in and has the colour of the text.
    if (ShowsFocus(option) && IsFilled(option))
        PaintRoundBox(painter, option.rect.adjusted(3, 3, -3, -3), {},
                      Color(option, QPalette::HighlightedText));
    else if (ShowsFocus(option))
        PaintFocusBorder(painter, option, option.rect);
}

// Side by side, in the middle of the place.
void PaintIconAndText(QPainter& painter, const QRect& place, const QIcon& icon, const QSize& iconSize,
                      const QString& text, const QColor& color, const QStyleOption& option)
{
    // The underlined letters appear only once the keyboard is in use.
    const int flags =
        option.state & QStyle::State_KeyboardFocusChange ? Qt::TextShowMnemonic : Qt::TextHideMnemonic;
    // Measured with TextShowMnemonic in both cases, so that the & is not counted and the text
    // doesn't shift when the underline appears.
    const int textWidth = text.isEmpty() ? 0 : painter.fontMetrics().size(Qt::TextShowMnemonic, text).width();
    const int iconWidth = icon.isNull() ? 0 : iconSize.width() + (text.isEmpty() ? 0 : Scaled(8));
    // If Scaled(8) is 8, an icon 16 wide and a text 40 wide in a place of 100 give iconWidth 24
    // and left (100 - 24 - 40) / 2 = 18, so the text starts at 42. When there is too little room,
    // max keeps the start at the left edge and the text loses its end instead.
    const int left = place.left() + std::max(0, place.width() - iconWidth - textWidth) / 2;
    InColor(icon, color)
        .paint(&painter, left, place.top() + (place.height() - iconSize.height()) / 2, iconSize.width(),
               iconSize.height(), Qt::AlignCenter,
               option.state & QStyle::State_Enabled ? QIcon::Normal : QIcon::Disabled,
               option.state & QStyle::State_On ? QIcon::On : QIcon::Off);
    painter.setPen(color);
    painter.drawText(QRect(QPoint(left + iconWidth, place.top()), place.bottomRight()),
                     flags | Qt::AlignVCenter, text);
}

void PaintIconAboveText(QPainter& painter, const QRect& place, const QStyleOptionToolButton& tool,
                        const QColor& color)
{
    QRect icon = place;
    icon.setHeight(tool.iconSize.height());
    QRect text = place;
    text.setHeight(painter.fontMetrics().height());
    // Centres icon, gap and text as one block. With a place 60 high, an icon of 24, a gap of 4 and
    // a text of 16, the icon starts at 8 and the text at 36, which leaves 8 below.
    icon.moveTop(place.top() + (place.height() - icon.height() - Scaled(4) - text.height()) / 2);
    // QRect::bottom() is the last row inside the rectangle, hence the + 1.
    text.moveTop(icon.bottom() + 1 + Scaled(4));
    PaintIconAndText(painter, icon, tool.icon, tool.iconSize, {}, color, tool);
    PaintIconAndText(painter, text, {}, {}, tool.text, color, tool);
}

void MakeBold(QPainter& painter)
{
    QFont font = painter.font();
    font.setBold(true);
    painter.setFont(font);
}

void PaintButtonLabel(QPainter& painter, const QStyleOptionButton& button)
{
    // Must come before PaintIconAndText, which measures the text with the font set on the painter.
    if (IsFilled(button))
        MakeBold(painter);
    // Keeps the right end free for the menu arrow; the label is centred in what remains.
    const int arrow = button.features & QStyleOptionButton::HasMenu ? Scaled(14) : 0;
    PaintIconAndText(
        painter, button.rect.adjusted(0, 0, -arrow, 0), button.icon, button.iconSize, button.text,
        Color(button, IsFilled(button) ? QPalette::HighlightedText : QPalette::ButtonText), button);
}

// The look depends on the kind of TBar the button sits in directly. Without a widget, or with
// another parent, bar is null and isIn is false for every kind.
void PaintTool(QPainter& painter, const QStyleOptionToolButton& tool, const QWidget* widget)
{
    const auto* bar = widget ? qobject_cast<const TBar*>(widget->parentWidget()) : nullptr;
    const auto isIn = [bar](TBarKind kind) { return bar && bar->Kind() == kind; };
    const bool isOn = tool.state & QStyle::State_On;
    // In the main bar a checked button stands for the current page: it gets the accent line and
    // the link colour instead of a box.
    const bool isPage = isOn && isIn(TBarKind::Main);
    // Only the box, the focus border and the label shrink to face. The accent line below still
    // uses the whole of tool.rect and so lies on the edge of the bar.
    const int around = isIn(TBarKind::Main) ? Scaled(6) : 0;
    const QRect face = tool.rect.adjusted(around, around, -around, -around);
    if (isIn(TBarKind::Buttons) || !(tool.state & QStyle::State_AutoRaise))
        PaintButton(painter, tool);
    else if (IsHot(tool) || tool.state & QStyle::State_Sunken || (isOn && !isPage))
        PaintRoundBox(painter, face, Color(tool, QPalette::Midlight));
    // Other checked buttons get a short line in the middle. If Scaled(8) is 8, a face from 0 to 39
    // has its centre at 19, so the line starts at 19 + 1 - 8 = 12 and leaves 12 free on both
    // sides.
    if (isPage)
        PaintAccentLine(painter, tool, Scaled(8));
    else if (isOn)
        painter.fillRect(face.center().x() + 1 - Scaled(8), face.bottom() - 2, Scaled(16), 2,
                         Color(tool, QPalette::Link));
    if (ShowsFocus(tool))
        PaintFocusBorder(painter, tool, face);

    const QColor color = Color(tool, isPage                          ? QPalette::Link
                                     : isIn(TBarKind::Area) && !isOn ? QPalette::PlaceholderText
                                                                     : QPalette::ButtonText);
    QRect label = face;
    // The chevron stands in the rightmost Scaled(20), but the label gives up only Scaled(14), as
    // the chevron's place includes some air.
    if (tool.features & (QStyleOptionToolButton::HasMenu | QStyleOptionToolButton::MenuButtonPopup)) {
        PaintChevron(painter, face.adjusted(face.width() - Scaled(20), 0, 0, 0), Qt::DownArrow, color);
        label.setRight(face.right() - Scaled(14));
    }
    // PaintIconAndText and PaintIconAboveText measure with the painter's font, so it has to be set
    // before them.
    painter.setFont(tool.font);
    // A button meant to show only its icon falls back to its text when it has none, or it would be
    // blank.
    const bool isIconOnly = tool.toolButtonStyle == Qt::ToolButtonIconOnly && !tool.icon.isNull();
    // An arrow type replaces both icon and text.
    if (tool.arrowType != Qt::NoArrow)
        PaintChevron(painter, label, tool.arrowType, color);
    else if (tool.toolButtonStyle == Qt::ToolButtonTextUnderIcon)
        PaintIconAboveText(painter, label, tool, color);
    else
        PaintIconAndText(painter, label, tool.toolButtonStyle == Qt::ToolButtonTextOnly ? QIcon() : tool.icon,
                         tool.iconSize, isIconOnly ? QString() : tool.text, color, tool);
}

void PaintRadioButton(QPainter& painter, const QStyleOption& option)
{
    const bool isOn = option.state & QStyle::State_On;
    const QRectF circle = QRectF(option.rect).adjusted(0.5, 0.5, -0.5, -0.5);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Color(option, isOn ? QPalette::Highlight : QPalette::Dark));
    painter.setBrush(Color(option, isOn ? QPalette::Highlight : QPalette::Base));
    painter.drawEllipse(circle);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Color(option, QPalette::HighlightedText));
    // The dot's radius is a fifth of the circle's width: an option 16 wide gives a circle of 15
    // and a dot with radius 3.
    if (isOn)
        painter.drawEllipse(circle.center(), circle.width() / 5, circle.width() / 5);
}

void PaintSpinBox(QPainter& painter, const QStyleOptionSpinBox& box, const QStyle& style,
                  const QWidget* widget)
{
    if (box.frame)
        PaintField(painter, box);
    if (box.buttonSymbols == QAbstractSpinBox::NoButtons)
        return;
    for (const bool isUp : {true, false}) {
        const QStyle::SubControl part = isUp ? QStyle::SC_SpinBoxUp : QStyle::SC_SpinBoxDown;
        // The bool factors pull in only the outer edge: the upper button loses 3 at its top, the
        // lower one 3 at its bottom, and they still meet in the middle.
        const QRect place = style.subControlRect(QStyle::CC_SpinBox, &box, part, widget)
                                .adjusted(3, isUp * 3, -3, !isUp * -3);
        // Each direction is judged by itself: at the maximum the upper chevron looks disabled
        // while the lower one stays usable.
        const bool canStep =
            box.stepEnabled & (isUp ? QAbstractSpinBox::StepUpEnabled : QAbstractSpinBox::StepDownEnabled);
        if (canStep && IsHot(box) && box.activeSubControls == part)
            PaintRoundBox(painter, place, Color(box, QPalette::Midlight));
        // Color() would go by the state of the whole box, so the palette group is chosen here for
        // each button.
        PaintChevron(painter, place, isUp ? Qt::UpArrow : Qt::DownArrow,
                     box.palette.color(canStep ? QPalette::Active : QPalette::Disabled, QPalette::Text));
    }
}

// A line with round ends along the middle of the place.
void PaintRod(QPainter& painter, const QRectF& place, Qt::Orientation orientation, int thickness,
              const QColor& color)
{
    // Changing the height or width keeps the top left corner, so the rod has to be moved back to
    // the centre afterwards. The painter is left with antialiasing on and without a pen, which
    // PaintSlider relies on.
    QRectF rod = place;
    if (orientation == Qt::Horizontal)
        rod.setHeight(thickness);
    else
        rod.setWidth(thickness);
    rod.moveCenter(place.center());
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawRoundedRect(rod, thickness / 2.0, thickness / 2.0);
}

void PaintScrollBar(QPainter& painter, const QStyleOptionSlider& bar, const QRect& handle,
                    const QWidget* widget)
{
    // A scroll area keeps its scroll bars in a container widget of their own, so the area is the
    // grandparent, not the parent.
    const QWidget* container = widget ? widget->parentWidget() : nullptr;
    const auto* area = container ? qobject_cast<QAbstractScrollArea*>(container->parentWidget()) : nullptr;
    // The ground takes the colour role of the viewport, so that the bar blends with the contents
    // beside it. Outside a scroll area the parent's role serves, and without a parent the
    // window's.
    const QWidget* beside = area ? area->viewport() : container;
    const QColor ground = Color(bar, beside ? beside->backgroundRole() : QPalette::Window);
    painter.fillRect(bar.rect, ground);
    // Sunken keeps the handle wide while it is dragged, even if the mouse leaves the bar.
    const bool isUsed = IsHot(bar) || bar.state & QStyle::State_Sunken;
    // With nothing to scroll only the ground is painted.
    if (bar.maximum > bar.minimum)
        PaintRod(painter, handle.adjusted(3, 3, -3, -3), bar.orientation, Scaled(isUsed ? 8 : 6),
                 MixColors(ground, Color(bar, QPalette::Dark), isUsed ? 1 : 0.7));
}

void PaintSlider(QPainter& painter, const QStyleOptionSlider& slider, const QRect& handle)
{
    const int end = Scaled(4);
    const bool isAcross = slider.orientation == Qt::Horizontal;
    PaintRod(painter, slider.rect.adjusted(end, end, -end, -end), slider.orientation, 2,
             Color(slider, QPalette::Dark));
    const QPointF middle = QRectF(slider.rect).center();
    // Only the position along the slider comes from the handle; across it the knob stays on the
    // middle of the rod.
    const QPointF center = isAcross ? QPointF(QRectF(handle).center().x(), middle.y())
                                    : QPointF(middle.x(), QRectF(handle).center().y());
    // Needs no pen of its own: PaintRod has left the painter with Qt::NoPen, so the knob has no
    // outline.
    painter.setBrush(Color(slider, IsHot(slider) ? QPalette::Text : QPalette::PlaceholderText));
    painter.drawEllipse(center, Scaled(6), Scaled(6));
    if (ShowsFocus(slider))
        PaintFocusBorder(painter, slider, slider.rect);
}

// The block that runs through a bar without an end. TNqBiAutoProgress has settings for it.
QRectF RunningBlock(const QStyleOptionProgressBar& bar, const QRectF& groove)
{
    // The settings are read as properties by name; the usual value serves when there is no style
    // object or it lacks the property.
    const auto setting = [&bar](const char* name, int usual) {
        const QVariant value = bar.styleObject ? bar.styleObject->property(name) : QVariant();
        return value.isValid() ? value.toInt() : usual;
    };
    const double length = setting("PercentFill", 20) / 100.0;
    // One run takes Steps times StepTime milliseconds, 40 * 25 = 1000 by default. The factor is
    // widened first so that large settings can't overflow an int.
    const qint64 runTime = qint64(setting("Steps", 40)) * setting("StepTime", 25);
    // The position follows from the clock alone, so nothing has to be stored between two
    // paintings.
    const double phase = double(QDateTime::currentMSecsSinceEpoch() % runTime) / double(runTime);
    // Runs from one block length before the groove to its end. In a groove 200 wide starting at 0,
    // with 20 percent, left is -40 at phase 0, 80 at 0.5 and nearly 200 at the end. The
    // intersection below cuts off what lies outside.
    const double left = groove.left() + groove.width() * (phase * (1 + length) - length);
    return groove & QRectF(left, groove.top(), groove.width() * length, groove.height());
}

// The figure stands beside the bar.
void PaintProgress(QPainter& painter, const QStyleOptionProgressBar& bar)
{
    QRectF groove = bar.rect;
    if (bar.textVisible && !bar.text.isEmpty()) {
        painter.setPen(Color(bar, QPalette::PlaceholderText));
        painter.drawText(bar.rect, Qt::AlignRight | Qt::AlignVCenter, bar.text);
        // Room is kept for the widest usual figure, whatever the text says now, so that the bar
        // doesn't change its length as the figure grows.
        groove.setWidth(groove.width() - bar.fontMetrics.horizontalAdvance("100 %") - Scaled(8));
    }
    PaintRod(painter, groove, Qt::Horizontal, Scaled(6), Color(bar, QPalette::Mid));
    QRectF done = groove;
    if (bar.maximum > bar.minimum) {
        const double part = (double(bar.progress) - bar.minimum) / (double(bar.maximum) - bar.minimum);
        // A QProgressBar that has been reset stands below its minimum; max makes that an empty bar
        // instead of a negative width.
        done.setWidth(groove.width() * std::max(0.0, part));
    } else {
        done = RunningBlock(bar, groove);
        // Each painting orders the next one in 30 ms, which keeps the block running without a
        // timer object to manage. As the widget is the timer's context, a call still pending is
        // dropped when it is destroyed.
        if (auto* widget = qobject_cast<QWidget*>(bar.styleObject))
            QTimer::singleShot(30, widget, qOverload<>(&QWidget::update));
    }
    // Skipped at the minimum and while the running block is still outside the groove.
    if (!done.isEmpty())
        PaintRod(painter, done, Qt::Horizontal, Scaled(6), Color(bar, QPalette::Link));
}

void PaintTab(QPainter& painter, const QStyleOptionTab& tab)
{
    const bool isCurrent = tab.state & QStyle::State_Selected;
    if (isCurrent) {
        PaintAccentLine(painter, tab, Scaled(8));
        // Set before the text is painted, so that PaintIconAndText centres it by its bold width.
        MakeBold(painter);
    }
    if (ShowsFocus(tab))
        PaintFocusBorder(painter, tab, tab.rect.adjusted(0, 4, 0, -4));
    PaintIconAndText(painter, tab.rect, tab.icon, tab.iconSize, tab.text,
                     Color(tab, isCurrent || IsHot(tab) ? QPalette::Text : QPalette::PlaceholderText), tab);
}

QPixmap MakeSign(QStyle::StandardPixmap kind)
{
    const QPalette palette = QApplication::palette();
    // Counted in device pixels, so that the sign is drawn at full resolution on dense screens.
    const int size = qRound(Scaled(Measure::LargeIcon) * qApp->devicePixelRatio());
    QPixmap sign(size, size);
    // A new pixmap has undefined contents until it is filled.
    sign.fill(Qt::transparent);
    QPainter painter(&sign);
    painter.setRenderHint(QPainter::Antialiasing);
    // From here on everything is given on a grid of 40 by 40: at a size of 80 the factor is 2 and
    // the pen of 4 becomes 8 pixels wide.
    painter.scale(size / 40.0, size / 40.0);
    const bool isWarning = kind == QStyle::SP_MessageBoxWarning;
    const bool isError = kind == QStyle::SP_MessageBoxCritical;
    const QColor color = isWarning ? ColorOf(TSpecialColor::Warning, palette)
                                   : palette.color(isError ? QPalette::BrightText : QPalette::Link);
    // The pen has the colour of the brush: it rounds the triangle's corners and makes each shape 2
    // larger on all sides, so the circle from 4 to 36 reaches from 2 to 38.
    painter.setPen(QPen(color, 4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(color);
    if (isWarning)
        painter.drawPolygon(QPolygon({{20, 5}, {37, 34}, {3, 34}}));
    else
        painter.drawEllipse(4, 4, 32, 32);

    // The mark has the colour of the page, as if cut out of the shape.
    painter.setPen(QPen(palette.base(), 3.5, Qt::SolidLine, Qt::RoundCap));
    QFont font = FontOf(TTextKind::Caption);
    // In grid units too, as the painter's scale also applies to text.
    font.setPixelSize(22);
    painter.setFont(font);
    if (isError)
        painter.drawLines(QList<QLine>{{14, 14, 26, 26}, {26, 14, 14, 26}});
    else
        painter.drawText(QRect(0, isWarning ? 3 : 0, 40, 40), Qt::AlignCenter,
                         QChar(isWarning                               ? u'!'
                               : kind == QStyle::SP_MessageBoxQuestion ? u'?'
                                                                       : u'i'));
    return sign;
}

}  // namespace

void TStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                           const QWidget* widget) const
{
    // The helpers leave pens, fonts and render hints behind on the painter. This object stands
    // until the call ends, whichever case returns.
    const TSavedPainter saved(*painter);
    const QRect place = option->rect;
    switch (element) {
    case PE_PanelButtonCommand:
        return PaintButton(*painter, *option);
    case PE_PanelLineEdit:
        // A line edit without a frame gets a plain ground, except inside a spin box or combo box:
        // there it would paint over the field of the outer control.
        if (static_cast<const QStyleOptionFrame*>(option)->lineWidth > 0)
            PaintField(*painter, *option);
        else if (!IsPartOfField(widget))
            painter->fillRect(place, option->palette.base());
        return;
    case PE_Frame:
        // Text editors look like the other fields, with ground and focus border; other frames are
        // a plain line.
        if (widget && (widget->inherits("QTextEdit") || widget->inherits("QPlainTextEdit")))
            return PaintField(*painter, *option);
        painter->setPen(Color(*option, QPalette::Mid));
        return painter->drawRect(QRectF(place).adjusted(0.5, 0.5, -0.5, -0.5));
    case PE_PanelMenu:
    case PE_PanelTipLabel:
        // The whole place is filled with the line's colour, then all but the outermost pixel with
        // the ground, which leaves a border 1 wide.
        painter->fillRect(place,
                          MixColors(option->palette.mid().color(), option->palette.dark().color(), 0.5));
        return painter->fillRect(place.adjusted(1, 1, -1, -1), option->palette.toolTipBase());
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck:
        // NoChange is tested first, so it wins if On is set as well.
        return PaintCheckBox(*painter, place, option->palette,
                             option->state & State_NoChange ? Qt::PartiallyChecked
                             : option->state & State_On     ? Qt::Checked
                                                            : Qt::Unchecked);
    case PE_IndicatorRadioButton:
        return PaintRadioButton(*painter, *option);
    case PE_IndicatorBranch:
        if (option->state & State_Children)
            PaintChevron(*painter, place, option->state & State_Open ? Qt::DownArrow : Qt::RightArrow,
                         Color(*option, option->state & State_Selected ? QPalette::HighlightedText
                                                                       : QPalette::PlaceholderText));
        return;
    case PE_IndicatorArrowDown:
        // For a push button with a menu the option is a QStyleOptionButton, so a filled one gets
        // an arrow in the colour of its label.
        return PaintChevron(
            *painter, place, Qt::DownArrow,
            Color(*option, IsFilled(*option) ? QPalette::HighlightedText : QPalette::ButtonText));
    case PE_IndicatorToolBarSeparator:
        // Centred: if Scaled changes nothing, a place 40 high has its centre at 19, and the line
        // runs from 8 to 31 with 8 free at both ends.
        return painter->fillRect(place.center().x(), place.center().y() - Scaled(11), 1, Scaled(24),
                                 option->palette.mid());
    case PE_FrameFocusRect:
        // Push buttons are left out because PaintButton already draws their focus.
        if (option->state & State_KeyboardFocusChange && !(widget && widget->inherits("QPushButton")))
            PaintFocusBorder(*painter, *option, place);
        return;
    case PE_FrameTabBarBase:
        return PaintLineBelow(*painter, *option);
    case PE_FrameTabWidget:
    case PE_FrameGroupBox:
    case PE_PanelStatusBar:
        return painter->fillRect(place.left(), place.top(), place.width(), 1, option->palette.mid());
    case PE_PanelScrollAreaCorner:
        return painter->fillRect(place, option->palette.base());
    // Left empty on purpose, as the default case would let the base style draw a frame;
    // PE_PanelMenu has already given menus their border.
    case PE_FrameMenu:
    case PE_FrameStatusBarItem:
        return;
    default:
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void TStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                         const QWidget* widget) const
{
    const TSavedPainter saved(*painter);
    switch (element) {
    case CE_PushButtonLabel:
        return PaintButtonLabel(*painter, *static_cast<const QStyleOptionButton*>(option));
    case CE_TabBarTab:
        return PaintTab(*painter, *static_cast<const QStyleOptionTab*>(option));
    case CE_ProgressBar:
        return PaintProgress(*painter, *static_cast<const QStyleOptionProgressBar*>(option));
    case CE_Splitter:
        return painter->fillRect(option->rect,
                                 IsHot(*option) ? option->palette.link() : option->palette.mid());
    case CE_HeaderSection:
    case CE_HeaderEmptyArea:
        painter->fillRect(option->rect, option->palette.base());
        return PaintLineBelow(*painter, *option);
    case CE_MenuBarItem:
    case CE_MenuItem: {
        // A copy, because the option is const and its state has to be changed below.
        QStyleOptionMenuItem item = *static_cast<const QStyleOptionMenuItem*>(option);
        // A separator with a text goes on to the base style as a heading.
        if (item.menuItemType == QStyleOptionMenuItem::Separator && item.text.isEmpty())
            return painter->fillRect(item.rect.left(), item.rect.center().y(), item.rect.width(), 1,
                                     item.palette.mid());
        if (item.state & State_Selected && item.state & State_Enabled)
            PaintRoundBox(*painter, item.rect,
                          Color(item, element == CE_MenuItem ? QPalette::AlternateBase : QPalette::Midlight));
        // The highlight is painted already. With these flags left in, the base style would lay its
        // own over it.
        item.state &= ~(State_Selected | State_Sunken);
        if (element == CE_MenuItem)
            return QProxyStyle::drawControl(element, &item, painter, widget);
        return PaintIconAndText(*painter, item.rect, {}, {}, item.text, Color(item, QPalette::Text), item);
    }
    case CE_ComboBoxLabel: {  // Qt cuts a text off that is too long
        QStyleOptionComboBox box = *static_cast<const QStyleOptionComboBox*>(option);
        // What the label needs besides the text. With an icon 16 wide the margin is 22, so an edit
        // field of 120 leaves 98 for the text, which loses its middle and keeps both ends.
        const int margin = box.currentIcon.isNull() ? 2 : box.iconSize.width() + 6;
        const int room = subControlRect(CC_ComboBox, &box, SC_ComboBoxEditField, widget).width() - margin;
        box.currentText = box.fontMetrics.elidedText(box.currentText, Qt::ElideMiddle, room);
        return QProxyStyle::drawControl(element, &box, painter, widget);
    }
    case CE_MenuBarEmptyArea:
    case CE_SizeGrip:
    case CE_ToolBar:
        return;
    default:
        QProxyStyle::drawControl(element, option, painter, widget);
    }
}

void TStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                                const QWidget* widget) const
{
    const TSavedPainter saved(*painter);
    const auto placeOf = [&](SubControl part) { return subControlRect(control, option, part, widget); };
    switch (control) {
    case CC_ToolButton:
        return PaintTool(*painter, *static_cast<const QStyleOptionToolButton*>(option), widget);
    case CC_ComboBox:
        PaintField(*painter, *option);
        return PaintChevron(*painter, placeOf(SC_ComboBoxArrow), Qt::DownArrow,
                            Color(*option, QPalette::Text));
    // Passes this style along, so that the buttons are drawn where its own subControlRect puts
    // them.
    case CC_SpinBox:
        return PaintSpinBox(*painter, *static_cast<const QStyleOptionSpinBox*>(option), *this, widget);
    // Only the handle's place is asked for; arrows and the areas for paging are not drawn.
    case CC_ScrollBar:
        return PaintScrollBar(*painter, *static_cast<const QStyleOptionSlider*>(option),
                              placeOf(SC_ScrollBarSlider), widget);
    case CC_Slider:
        return PaintSlider(*painter, *static_cast<const QStyleOptionSlider*>(option),
                           placeOf(SC_SliderHandle));
    default:
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
}

QIcon TStyle::standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const
{
    switch (icon) {
    case SP_MessageBoxInformation:
    case SP_MessageBoxQuestion:
    case SP_MessageBoxWarning:
    case SP_MessageBoxCritical:
        // Drawn anew at each call with the application's palette of that moment, so an icon
        // fetched earlier keeps its old colours.
        return MakeSign(icon);
    case SP_LineEditClearButton:
        return GetNamedPicture("imgSmallDeleteSm");
    case SP_ToolBarHorizontalExtensionButton:
        return GetThemePicture("overflow-menu");
    default:
        return QProxyStyle::standardIcon(icon, option, widget);
    }
}
