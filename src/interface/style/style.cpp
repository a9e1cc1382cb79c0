// TStyle: colours, measures and manners.
#include "interface/style/style.h"

#include "interface/edits/value_clicks.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>
#include <QStatusBar>
#include <QStyleOption>
#include <QToolButton>

namespace {

// Buttons and fields are lower in a bar, and as high as a row in a list.
int HeightOfControl(const QWidget* control)
{
    // Goes from the control itself up to its window, which is not looked at. The nearest list or
    // bar decides; a bar of kind Buttons is passed over, and the search goes on above it. Without
    // a control, the loop ends at once and the ordinary height remains.
    for (const QWidget* around = control; around && !around->isWindow(); around = around->parentWidget()) {
        if (qobject_cast<const QAbstractItemView*>(around))
            return Scaled(Measure::Row);
        if (const auto* bar = qobject_cast<const TBar*>(around); bar && bar->Kind() != TBarKind::Buttons)
            return Scaled(Measure::ControlInBar);
    }
    return Scaled(Measure::Control);
}

// Measures the text twice in the widget's font, or in the application's when there is no widget.
// Sizes that are worked out from the plain text add this, so that the text still fits when it is
// bold.
int GrowthWhenBold(const QString& text, const QWidget* widget)
{
    QFont font = widget ? widget->font() : QFont();
    const int plain = QFontMetrics(font).horizontalAdvance(text);
    font.setBold(true);
    return QFontMetrics(font).horizontalAdvance(text) - plain;
}

// Wide enough for its texts. Qt keeps it within the screen.
int WidthOfOpenedList(const QComboBox& box)
{
    // The scroll bar takes width from the rows only when there are more entries than the list
    // shows at once: with 12 entries and room for 10 its extent is added, with 10 it is not. The
    // frame counts on both sides.
    const int scrollBar =
        box.count() > box.maxVisibleItems() ? box.style()->pixelMetric(QStyle::PM_ScrollBarExtent) : 0;
    return box.view()->sizeHintForColumn(box.modelColumn()) + scrollBar +
           2 * box.style()->pixelMetric(QStyle::PM_DefaultFrameWidth);
}

QSize SizeOfButton(const QStyleOptionButton& button, const QSize& contents, const QWidget* widget)
{
    // Contents that are higher than usual, such as a large icon, make the button grow instead of
    // being cut off.
    const int height = std::max(HeightOfControl(widget), contents.height() + Scaled(8));
    // A square button for one to three dots, and for no text at all, as with a button that has
    // only an icon: there both counts are 0. "Up" has two characters but no dot, so it goes on to
    // the ordinary width.
    if (button.text.size() <= 3 && button.text.count(u'.') == button.text.size())
        return {height, height};
    const int room = button.icon.isNull() ? Scaled(24) : Scaled(32);
    // At density 1, contents of 60 with room of 24 and 4 for bold make 88, so the least width of
    // 96 applies; contents of 90 give 118.
    return {std::max(Scaled(96), contents.width() + room + GrowthWhenBold(button.text, widget)), height};
}

QSize SizeOfTool(const QStyleOptionToolButton& tool, const QSize& contents, const QWidget* widget)
{
    // Only the direct parent counts as the bar here. A tool that lies deeper is measured by
    // HeightOfControl, which looks further up.
    const auto* bar = widget ? qobject_cast<const TBar*>(widget->parentWidget()) : nullptr;
    const int side = bar && bar->Kind() == TBarKind::Area ? Scaled(Measure::ControlInBar)
                     : bar                                ? Scaled(Measure::Control)
                                                          : HeightOfControl(widget);
    const bool hasText = tool.toolButtonStyle != Qt::ToolButtonIconOnly;
    // Room for an arrow is added only where the menu belongs to the whole button, not where it has
    // a part of its own to click.
    const bool hasArrow = tool.features & QStyleOptionToolButton::HasMenu &&
                          !(tool.features & QStyleOptionToolButton::MenuButtonPopup);
    // Without text, the width gets the same margin as the height, so square contents give a square
    // button: 22 × 22 with a side of 32 makes 22 + 32 - 22 = 32. Contents of 40 × 22 make 50.
    const int width = hasText ? contents.width() + Scaled(24) : contents.width() + side - contents.height();
    // In a main bar the tool is as high as the bar itself, whatever its contents need.
    return {std::max(side, width) + (hasArrow ? Scaled(14) : 0),
            bar && bar->Kind() == TBarKind::Main ? bar->height() : std::max(side, contents.height())};
}

// A form would put the label above the middle of a field as high as ours.
void LevelWithField(QLabel& label)
{
    // Needs a label with a parent, which polish() ensures by leaving out labels that are windows.
    // The search finds every form below the parent, also those the label is not part of; for these
    // the row stays -1, itemAt() gives null and the loop goes on.
    for (const QFormLayout* form : label.parentWidget()->findChildren<QFormLayout*>()) {
        int row = -1;
        QFormLayout::ItemRole role = QFormLayout::FieldRole;
        form->getWidgetPosition(&label, &row, &role);
        const QLayoutItem* field = form->itemAt(row, QFormLayout::FieldRole);
        if (!field || role != QFormLayout::LabelRole || label.wordWrap())
            continue;
        const QWidget* control = field->widget();  // while it is hidden, its item has no size
        const QSize size = control ? control->sizeHint() : field->sizeHint();
        const auto* text = qobject_cast<const QLabel*>(control);
        const bool isText = text && text->wordWrap();  // the label stands beside its first line
        // A field higher than an ordinary control, such as a text of many lines, counts only with
        // that height, so the label stands beside its top and not its middle.
        const int height = isText ? 0 : std::min(size.height(), Scaled(Measure::Control));
        // A field of 32 and a line of 18 give a margin of (32 - 18) / 2 = 7. Where the label's
        // line is higher than the field, the margin is 0 rather than negative.
        const int above = std::max(0, height - label.fontMetrics().height()) / 2;
        label.setContentsMargins(0, above, 0, 0);
        // The margin sets the height of the text only if the text is aligned to the top. The
        // horizontal alignment stays as it was.
        label.setAlignment((label.alignment() & Qt::AlignHorizontal_Mask) | Qt::AlignTop);
    }
}

// No arrows at its ends: the groove is all of it.
QRect PartOfScrollBar(const QStyleOptionSlider& bar, QStyle::SubControl part)
{
    const bool isAcross = bar.orientation == Qt::Horizontal;
    const int length = isAcross ? bar.rect.width() : bar.rect.height();
    // In 64 bits, because the range and the product below can exceed an int. With a length of 400,
    // values from 0 to 300 and a page of 100, the whole is 400 and the handle's share 100.
    const qint64 whole = qint64(bar.maximum) - bar.minimum + bar.pageStep;
    const int share = whole > 0 ? int(qint64(length) * bar.pageStep / whole) : length;
    // In a very long document the share would shrink to almost nothing, so the handle keeps at
    // least the height of a row, but never more than the bar has.
    const int handle = std::min(length, std::max(share, Scaled(Measure::Row)));
    // The handle's start moves over what the handle leaves free. In the example above that is 300,
    // so the value 150 starts at 150. Using the full length would push the handle out of the bar
    // at the maximum.
    const int start = QStyle::sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition,
                                                      length - handle, bar.upsideDown);
    // The end is not part of the span, so the parts before, on and after the handle meet without
    // gap or overlap and together fill the groove.
    const auto span = [&](int from, int to) {
        return isAcross ? QRect(from, 0, to - from, bar.rect.height())
                        : QRect(0, from, bar.rect.width(), to - from);
    };
    switch (part) {
    case QStyle::SC_ScrollBarGroove:
        return span(0, length);
    case QStyle::SC_ScrollBarSubPage:
        return span(0, start);
    case QStyle::SC_ScrollBarSlider:
        return span(start, start + handle);
    case QStyle::SC_ScrollBarAddPage:
        return span(start + handle, length);
    // The buttons for single lines, among others, get an empty place, so there is nothing of them
    // to hit.
    default:
        return {};
    }
}

// The arrows are on the side away from the digits, so that no click on a number changes it.
QRect PartOfSpinBox(const QStyleOptionSpinBox& box, QStyle::SubControl part, const QWidget* widget)
{
    const int width = box.buttonSymbols == QAbstractSpinBox::NoButtons ? 0 : Scaled(24);
    const auto* edit = qobject_cast<const QAbstractSpinBox*>(widget);
    // The option does not carry the alignment, so the widget is asked. Without one, the arrows are
    // at the right.
    const bool hasDigitsAtRight = edit && edit->alignment() & Qt::AlignRight;
    const int left = hasDigitsAtRight ? 0 : box.rect.width() - width;
    // Beside the arrows the text keeps clear of their width of 24; with no arrows that is 0, and
    // the ordinary margin of 8 takes its place.
    const int margin = Scaled(8), besideArrows = std::max(width, margin);
    const int half = box.rect.height() / 2;
    switch (part) {
    case QStyle::SC_SpinBoxUp:
        return {left, 0, width, half};
    // Takes what is left of the height, so an odd one leaves no gap: 33 is split into 16 and 17.
    case QStyle::SC_SpinBoxDown:
        return {left, half, width, box.rect.height() - half};
    case QStyle::SC_SpinBoxEditField:
        return hasDigitsAtRight ? box.rect.adjusted(besideArrows, 2, -margin, -2)
                                : box.rect.adjusted(margin, 2, -besideArrows, -2);
    default:
        return box.rect;
    }
}

}  // namespace

QPalette MakePalette(bool isDark)
{
    struct TColor
    {
        QList<QPalette::ColorRole> roles;
        QRgb light;
        QRgb dark;
    };
    // These roles share one colour, and they are also among those that turn pale when disabled.
    const QList<QPalette::ColorRole> texts = {QPalette::Text, QPalette::WindowText, QPalette::ButtonText,
                                              QPalette::ToolTipText};
    const TColor colors[] = {
        {{QPalette::Window}, 0xf0f3f5, 0x22272c},
        {{QPalette::Base}, 0xffffff, 0x191d21},
        {texts, 0x1a2228, 0xe4e9ed},
        {{QPalette::PlaceholderText}, 0x55626d, 0xa3aeb8},
        {{QPalette::Highlight}, 0x17659f, 0x1f6ea8},
        {{QPalette::HighlightedText}, 0xffffff, 0xffffff},
        {{QPalette::Link, QPalette::LinkVisited}, 0x17659f, 0x6cb6ec},
        {{QPalette::AlternateBase}, 0xd9e8f3, 0x25425a},
        {{QPalette::Midlight}, 0xe3e8ec, 0x2f363d},
        {{QPalette::Mid}, 0xd5dbe0, 0x363e46},
        {{QPalette::Dark, QPalette::Shadow}, 0x7f8b95, 0x76828d},
        {{QPalette::Button, QPalette::Light, QPalette::ToolTipBase}, 0xffffff, 0x2d343a},
        {{QPalette::BrightText}, 0xb3261e, 0xff9a90},
    };
    QPalette palette;
    // Without a group, setColor() sets the active, inactive and disabled colours alike. The
    // disabled ones below must therefore come after this loop, or it would overwrite them.
    for (const TColor& color : colors)
        for (const QPalette::ColorRole role : color.roles)
            palette.setColor(role, isDark ? color.dark : color.light);
    const QColor pale = QRgb(isDark ? 0x69747e : 0x98a3ac);
    for (const QPalette::ColorRole role :
         texts + QList{QPalette::PlaceholderText, QPalette::Link, QPalette::HighlightedText, QPalette::Dark})
        palette.setColor(QPalette::Disabled, role, pale);
    // With this, a selection in a disabled control is a quiet grey, and the pale HighlightedText
    // set above is what lies on it. PaintCheckBox takes both from the palette, so a disabled check
    // box needs no case of its own.
    palette.setColor(QPalette::Disabled, QPalette::Highlight, palette.color(QPalette::Midlight));
    return palette;
}

// What the methods below don't decide themselves goes to Fusion through QProxyStyle, on every
// desktop.
TStyle::TStyle() : QProxyStyle(QString("Fusion")) {}

// Qt passes the palette of the desktop, at the start and whenever that changes.
void TStyle::polish(QPalette& palette) { palette = MakePalette(IsDark(palette)); }

void TStyle::polish(QWidget* widget)
{
    // Comes first, so that what is set below has the last word over Fusion's own settings.
    QProxyStyle::polish(widget);
    if (qobject_cast<QComboBox*>(widget) || qobject_cast<QAbstractSpinBox*>(widget)) {
        // With WheelFocus, Qt would give the box the focus before the wheel event arrives, and
        // eventFilter() would then let the wheel change a spin box. Boxes with another policy,
        // such as none at all, keep it.
        if (widget->focusPolicy() == Qt::WheelFocus)
            widget->setFocusPolicy(Qt::StrongFocus);
        widget->installEventFilter(this);
        // findChild() is used without a test for null, as both kinds of box create their line edit
        // when they are made.
        if (qobject_cast<QSpinBox*>(widget) || qobject_cast<QDoubleSpinBox*>(widget))
            new TValueClicks(*widget->findChild<QLineEdit*>());
    } else if (qobject_cast<QPushButton*>(widget) || qobject_cast<QToolButton*>(widget) ||
               qobject_cast<QCheckBox*>(widget) || qobject_cast<QRadioButton*>(widget) ||
               qobject_cast<QLineEdit*>(widget)) {
        widget->installEventFilter(this);
    } else if (qobject_cast<QAbstractItemView*>(widget) &&
               qobject_cast<QComboBox*>(widget->window()->parentWidget())) {
        // The opened list of a combo box lies in a window whose parent is the box; that tells it
        // from other views, which get no filter.
        widget->installEventFilter(this);
    } else if (qobject_cast<QStatusBar*>(widget)) {
        SetTextKind(*widget, TTextKind::Small);
        widget->setMinimumHeight(Scaled(28));
        widget->setContentsMargins(Scaled(8), 0, Scaled(8), 0);
    } else if (qobject_cast<QStatusBar*>(widget->parentWidget())) {
        // Reached only by children that no branch above has taken: a button or line edit in a
        // status bar has its filter by now and keeps its colour.
        widget->setForegroundRole(QPalette::PlaceholderText);
    } else if (qobject_cast<QHeaderView*>(widget)) {
        widget->setFont(FontOf(TTextKind::Small));
    } else if (auto* label = qobject_cast<QLabel*>(widget); label && !label->isWindow()) {
        // Labels that are windows, as Qt's tool tips are, have no form to stand in.
        LevelWithField(*label);
    }
}

// What is typed into a list that has just opened means the first row that fits. Qt would pass over the
// current one, which is the first where nothing is chosen yet, and go on with what was typed when it was open
// before.
void TStyle::FollowOpenedList(QAbstractItemView& list, const QEvent& event)
{
    // Each opening marks the list anew. Only the first printable key after that starts afresh; the
    // keys that follow find no mark and add to the same search.
    if (event.type() == QEvent::Show)
        m_openedList = &list;
    if (event.type() != QEvent::KeyPress || m_openedList != &list)
        return;
    const QString text = static_cast<const QKeyEvent&>(event).text();
    // Arrow keys have no text and Enter has none that prints. They leave the mark, so a letter
    // typed after them still counts as the first.
    if (text.isEmpty() || !text[0].isPrint())
        return;
    m_openedList = nullptr;
    // An empty search makes the view forget what was typed before. Without a current row, the
    // search then begins at the top: with "Rot" and "Rosa" and the current row on "Rot", "r" finds
    // "Rot" and not "Rosa". The key itself goes on to the view, which does the searching.
    list.keyboardSearch({});
    list.setCurrentIndex({});
}

// The wheel that scrolls a form changes no value on its way, nor one that was just chosen from a list. Enter
// clicks a button outside dialogs, too, and leaves check boxes and lists for the dialog's main button on
// every desktop. A right click into another field selects its text, as Tab does: "Paste" replaces it.
bool TStyle::eventFilter(QObject* control, QEvent* event)
{
    if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        // The button is still down when the focus arrives. The reason keeps out a focus that
        // returns when a menu closes, so a selection made by hand is not replaced then.
        if (event->type() == QEvent::FocusIn && QGuiApplication::mouseButtons() == Qt::RightButton &&
            static_cast<QFocusEvent*>(event)->reason() == Qt::MouseFocusReason)
            edit->selectAll();
        return false;
    }
    if (auto* list = qobject_cast<QAbstractItemView*>(control)) {
        FollowOpenedList(*list, *event);
        return false;
    }
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    const bool isEnter = IsEnter(key);
    const auto* list = qobject_cast<QComboBox*>(control);
    if (isEnter && (qobject_cast<QCheckBox*>(control) || qobject_cast<QRadioButton*>(control) ||
                    (list && !list->isEditable()))) {
        // Both steps are needed: true keeps the key from the control, and the ignored event makes
        // Qt offer it to the parent, up to the dialog. A list with an edit field is left out and
        // gets its Enter.
        event->ignore();
        return true;
    }
    if (auto* button = qobject_cast<QAbstractButton*>(control)) {
        auto* withMenu = qobject_cast<QPushButton*>(control);
        // Enter that repeats while the key is held is swallowed, so one press gives one click.
        // Other keys and events go on to the button.
        if (!isEnter || static_cast<QKeyEvent*>(event)->isAutoRepeat())
            return isEnter;
        if (withMenu && withMenu->menu())
            withMenu->showMenu();  // click() would also be told as a click, once the menu is closed
        else
            button->click();
        // The event stays accepted here, so Enter does not go on to the dialog and press its main
        // button as well.
        return true;
    }
    // Only combo boxes and spin boxes get this far. A combo box never turns with the wheel, even
    // with the focus, which it has after a choice; a spin box turns only while it has the focus.
    // The cast holds because polish() installs the filter on widgets only.
    const bool mayTurn = !qobject_cast<QComboBox*>(control) && static_cast<QWidget*>(control)->hasFocus();
    if (event->type() != QEvent::Wheel || mayTurn)
        return false;
    // Ignored, the wheel goes on to the parent, so the form scrolls although the pointer is over a
    // box.
    event->ignore();
    return true;
}

int TStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const
{
    // Built once, with the sizes at density 1. Scaled() is applied to the value found, not in the
    // table, so an entry here must not be scaled already.
    static const QHash<PixelMetric, int> measures = {
        {PM_ButtonIconSize, Measure::Icon},
        {PM_ToolBarIconSize, Measure::Icon},
        {PM_SmallIconSize, Measure::SmallIcon},
        {PM_MessageBoxIconSize, Measure::LargeIcon},
        {PM_LayoutLeftMargin, 16},
        {PM_LayoutTopMargin, 16},
        {PM_LayoutRightMargin, 16},
        {PM_LayoutBottomMargin, 16},
        {PM_LayoutHorizontalSpacing, 8},
        {PM_LayoutVerticalSpacing, 8},
        {PM_IndicatorWidth, 18},
        {PM_IndicatorHeight, 18},
        {PM_ExclusiveIndicatorWidth, 18},
        {PM_ExclusiveIndicatorHeight, 18},
        {PM_CheckBoxLabelSpacing, 8},
        {PM_RadioButtonLabelSpacing, 8},
        {PM_ScrollBarExtent, 14},
        {PM_SliderThickness, 30},
        {PM_SliderLength, 16},
        {PM_MenuBarHMargin, 8},
        {PM_MenuBarVMargin, 0},
        {PM_MenuBarItemSpacing, 0},
        {PM_MenuVMargin, 4},
        {PM_MenuHMargin, 4},
        {PM_MenuButtonIndicator, 18},
        {PM_ToolBarFrameWidth, 0},
        {PM_ToolBarItemMargin, 2},
        {PM_ToolBarSeparatorExtent, 17},
        {PM_ToolBarExtensionExtent, 24},
        {PM_TabBarTabHSpace, 24},
        {PM_TabBarTabOverlap, 0},
        {PM_TabBarBaseOverlap, 1},
        {PM_HeaderMargin, 8},
        {PM_TreeViewIndentation, 18},
        {PM_ToolTipLabelFrameWidth, 6},
    };
    // Stays one pixel at every density, so it is not in the table.
    if (metric == PM_SplitterWidth)
        return 1;
    // Asked by class name, which also covers derived classes such as QTextBrowser. Other widgets,
    // and calls without one, get Fusion's frame.
    if (metric == PM_DefaultFrameWidth && widget &&
        (widget->inherits("QTextEdit") || widget->inherits("QPlainTextEdit")))
        return Scaled(6);  // room for the round border of a field
    const auto measure = measures.find(metric);
    return measure == measures.end() ? QProxyStyle::pixelMetric(metric, option, widget) : Scaled(*measure);
}

int TStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                      QStyleHintReturn* answer) const
{
    switch (hint) {
    case SH_DialogButtonLayout:
        return QDialogButtonBox::GnomeLayout;  // the main step at the right
    case SH_FormLayoutLabelAlignment:
        return Qt::AlignLeft | Qt::AlignVCenter;
    case SH_UnderlineShortcut:
        // Menus always underline their keys. Elsewhere the line appears only once the keyboard has
        // been used to move the focus, which the option tells if there is one.
        return qobject_cast<const QMenu*>(widget) || (option && option->state & State_KeyboardFocusChange);
    case SH_Table_GridLineColor:
        // The hint is an int, so the colour travels as its 32 bits.
        return option ? int(option->palette.color(QPalette::Mid).rgba()) : 0;
    // Without this style of popup, the list opens beside the box as a plain list and does not
    // cover it like a menu.
    case SH_ComboBox_Popup:
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_EtchDisabledText:
        return false;
    default:
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }
}

QSize TStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                               const QWidget* widget) const
{
    const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    // Sets the width as given but never makes the height less than Fusion's, so large fonts keep
    // their room.
    const auto grown = [&](int width, int height) { return QSize(width, std::max(size.height(), height)); };
    switch (type) {
    case CT_PushButton:
        // Gets the bare contents, not Fusion's size, as the function adds all the room itself.
        return SizeOfButton(*static_cast<const QStyleOptionButton*>(option), contents, widget);
    case CT_ToolButton:
        return SizeOfTool(*static_cast<const QStyleOptionToolButton*>(option), contents, widget);
    case CT_LineEdit:
        return grown(contents.width() + Scaled(20), HeightOfControl(widget));
    case CT_ComboBox:
    case CT_SpinBox:
        // The 40 covers what subControlRect() takes from the text at density 1: 9 + 26 = 35 in a
        // combo box, 24 + 8 = 32 in a spin box with arrows. Whoever widens those must look here,
        // too.
        return {contents.width() + Scaled(40),
                std::max(option->fontMetrics.height() + Scaled(8), HeightOfControl(widget))};
    case CT_CheckBox:
    case CT_RadioButton:
        return grown(size.width(), Scaled(Measure::Row));
    case CT_ItemViewItem:
        // Of these 8, SE_ItemViewItemText puts 4 before the text.
        return grown(size.width() + Scaled(8), Scaled(Measure::Row));
    case CT_MenuBarItem:
        return grown(contents.width() + Scaled(16), Scaled(Measure::Row));
    case CT_MenuItem: {
        const auto kind = static_cast<const QStyleOptionMenuItem*>(option)->menuItemType;
        // A separator keeps its own height; as high as a row, it would leave a hole in the menu.
        return kind == QStyleOptionMenuItem::Separator ? size : grown(size.width(), Scaled(Measure::Row));
    }
    case CT_HeaderSection:
        // Qt counts PM_HeaderMargin above and below the text as well as beside it. Part of that is
        // taken off the height again, but not below the height of a column header.
        return {size.width(), std::max(size.height() - Scaled(8), Scaled(Measure::ColumnHeader))};
    case CT_TabBarTab:
        // Has room for the text in bold, so a tab need not change its width when its text becomes
        // bold.
        return grown(size.width() + GrowthWhenBold(static_cast<const QStyleOptionTab*>(option)->text, widget),
                     Scaled(Measure::Control));
    default:
        return size;
    }
}

QRect TStyle::subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const
{
    const QRect place = QProxyStyle::subElementRect(element, option, widget);
    switch (element) {
    case SE_LineEditContents: {
        // The line edits inside spin boxes have no frame. PartOfSpinBox has already left their
        // margin, so a second one here would narrow the text.
        const bool hasFrame = static_cast<const QStyleOptionFrame*>(option)->lineWidth > 0;
        return hasFrame ? place.adjusted(Scaled(8), 0, -Scaled(4), 0) : place;
    }
    case SE_CheckBoxClickRect:
    case SE_RadioButtonClickRect:
        // A click anywhere in the control's place counts, also beside the text.
        return option->rect;
    case SE_TreeViewDisclosureItem:  // up to the text
        return place.adjusted(0, 0, Scaled(8), 0);
    case SE_ItemViewItemText: {
        const bool isRow = static_cast<const QStyleOptionViewItem*>(option)->showDecorationSelected;
        return isRow ? place.adjusted(Scaled(4), 0, 0, 0) : place;
    }
    default:
        return place;
    }
}

QRect TStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                             const QWidget* widget) const
{
    if (control == CC_ScrollBar)
        return PartOfScrollBar(*static_cast<const QStyleOptionSlider*>(option), part);
    if (control == CC_SpinBox)
        return PartOfSpinBox(*static_cast<const QStyleOptionSpinBox*>(option), part, widget);
    const QRect whole = option->rect;
    // The last 28 at the right: in a box 200 wide, the arrow's place begins at 172.
    if (control == CC_ComboBox && part == SC_ComboBoxArrow)
        return whole.adjusted(whole.width() - Scaled(28), 0, 0, 0);
    if (control == CC_ComboBox && part == SC_ComboBoxEditField)
        return whole.adjusted(Scaled(9), 2, -Scaled(26), -2);
    const QRect place = QProxyStyle::subControlRect(control, option, part, widget);
    // The list only grows: if its texts need 240 and the place has 180, 60 are added at the right.
    // If they need less, it stays as wide as it was.
    if (const auto* box = qobject_cast<const QComboBox*>(widget); box && part == SC_ComboBoxListBoxPopup)
        return place.adjusted(0, 0, std::max(WidthOfOpenedList(*box) - place.width(), 0), 0);
    const bool isTitle = control == CC_GroupBox && (part == SC_GroupBoxLabel || part == SC_GroupBoxCheckBox);
    // Only the title and its check box move down. The frame and the contents stay where Fusion
    // puts them.
    return isTitle ? place.translated(0, Scaled(8)) : place;  // below the line
}
