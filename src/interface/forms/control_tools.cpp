#include "interface/forms/control_tools.h"

#include "foundation/files/file_tools.h"
#include "foundation/text/patterns.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form.h"

#include <QApplication>
#include <QCursor>
#include <QFontMetrics>
#include <QHeaderView>
#include <QLayout>
#include <QLineEdit>
#include <QMetaProperty>
#include <QPushButton>
#include <QRegularExpression>
#include <QTabBar>
#include <QTableView>
#include <QTimer>
#include <QToolTip>

namespace {

QWidgetList ChildControls(const QWidget& parent)
{
    QWidgetList children = parent.findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
    children.removeIf([](const QWidget* child) { return child->isWindow(); });
    return children;
}

// Controls that overlap vertically stand in one row.
bool ComesAfter(const QRect& a, const QRect& b)
{
    if (a.top() > b.bottom() || b.top() > a.bottom())
        return a.top() > b.bottom();
    return std::pair(a.left(), a.top()) > std::pair(b.left(), b.top());
}

// This order is not transitive, so a control's place is the number of controls that it comes after.
QWidgetList InReadingOrder(const QWidgetList& controls)
{
    std::vector<std::pair<qsizetype, QWidget*>> places;
    for (QWidget* control : controls) {
        const auto isBefore = [&](const QWidget* other) {
            return ComesAfter(control->geometry(), other->geometry());
        };
        places.emplace_back(std::count_if(controls.begin(), controls.end(), isBefore), control);
    }
    std::stable_sort(places.begin(), places.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    QWidgetList ordered;
    for (const auto& place : places)
        ordered += place.second;
    return ordered;
}

// The last field leads to the window's main button, which stands at the right of its row.
void TurnButtonRow(QWidgetList& controls)
{
    const auto main = std::ranges::find_if(controls, [](const QWidget* control) {
        const auto* button = qobject_cast<const QPushButton*>(control);
        return button && button->isDefault();
    });
    if (main == controls.end())
        return;
    auto first = main;
    while (first != controls.begin() && qobject_cast<QPushButton*>(first[-1]) &&
           first[-1]->y() == main[0]->y())
        --first;
    std::reverse(first, main + 1);
}

void AppendTabOrder(QWidget& parent, QWidgetList& order)
{
    if (parent.layout())
        parent.layout()->activate();  // a form that was never shown has its positions only now
    QWidgetList controls = InReadingOrder(ChildControls(parent));
    TurnButtonRow(controls);
    for (QWidget* control : std::as_const(controls)) {
        if (control->isHidden() && control->testAttribute(Qt::WA_WState_ExplicitShowHide))
            continue;  // such as the other pages of a stack, which may hold hundreds
        // Qt ignores an order that goes through a control without focus, such as a label.
        if (!control->focusProxy() && control->focusPolicy() != Qt::NoFocus)
            order += control;
        AppendTabOrder(*control, order);
    }
}

QMetaProperty FindProperty(const QObject* object, const QString& name)
{
    for (int i = 0; object && i < object->metaObject()->propertyCount(); ++i) {
        const QMetaProperty property = object->metaObject()->property(i);
        if (name.compare(QLatin1String(property.name()), Qt::CaseInsensitive) == 0)
            return property;
    }
    return {};
}

void WriteProperty(QObject* object, const QString& name, const QVariant& value)
{
    const QMetaProperty property = FindProperty(object, name);
    if (property.metaType() == value.metaType())
        property.write(object, value);
}

QString KeepMatching(QString text, const QStringList& patterns)
{
    return text.removeIf([&](QChar character) { return !CharMatchesAnyPattern(character, patterns); });
}

}  // namespace

QString GetFormTitle(const QWidget* control)
{
    const auto* form = qobject_cast<const TNqForm*>(control);
    if (!form)
        return control ? control->property(PropertyOfName(control, "Caption")).toString() : QString();
    const QString caption = form->GetCaption();
    const qsizetype end = caption.indexOf(" - ");
    return end >= 0 && SafeFileExists(caption.mid(end + 3)) ? caption.left(end) : caption;
}

QWidget* SortTabOrderByPosition(QWidget& parent)
{
    QWidgetList order;
    AppendTabOrder(parent, order);
    for (qsizetype i = 1; i < order.size(); ++i)
        QWidget::setTabOrder(order[i - 1], order[i]);
    const auto first = std::ranges::find_if(order, &QWidget::isEnabled);
    return first == order.end() ? nullptr : *first;
}

int GetFontCharWidth(const QFont& font) { return GetTextWidthInFont(font, "A"); }

int GetTextWidthInFont(const QFont& font, const QString& text)
{
    return std::max(1, QFontMetrics(font).horizontalAdvance(text));
}

int GetFontHeight(const QFont& font) { return QFontMetrics(font).height(); }

void PlaceOverPanel(const QWidget& panel, QWidget& control)
{
    const QPoint corner = panel.mapToGlobal(QPoint(0, 0));
    control.move(control.parentWidget() ? control.parentWidget()->mapFromGlobal(corner) : corner);
}

void CenterControlHorizontally(QWidget& control)
{
    if (control.parentWidget())
        control.move((control.parentWidget()->width() - control.width()) / 2, control.y());
}

void InvalidateControlTree(QWidget& control)
{
    control.update();
    for (QWidget* child : control.findChildren<QWidget*>())
        child->update();
}

void UpdateComponentTree(QWidget& control)
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);  // new texts may need more room
    InvalidateControlTree(control);
    control.repaint();
}

void UpdateMainFormControls()
{
    if (TNqForm::MainForm())
        UpdateComponentTree(*TNqForm::MainForm());
}

QPoint GetCursorPosSafe() { return QCursor::pos(); }

void KeepFromLateKeys(QWidget& button) { button.setFocusPolicy(Qt::NoFocus); }

void TrySetFocus(QWidget* control)
{
    if (control && control->isEnabled())
        control->setFocus();
}

void RestoreActiveControlFocus()
{
    if (const QWidget* window = QApplication::activeWindow(); window && window->focusWidget())
        window->focusWidget()->setFocus();
}

void DisableControlsExcept(QWidget& parent, const QList<QWidget*>& kept)
{
    for (QWidget* child : ChildControls(parent)) {
        const auto isAround = [child](const QWidget* control) { return child->isAncestorOf(control); };
        if (kept.contains(child) || qobject_cast<QTabBar*>(child))
            continue;
        if (std::any_of(kept.begin(), kept.end(), isAround))
            DisableControlsExcept(*child, kept);
        else
            child->setEnabled(false);
    }
}

void SetStringPropertyByName(QObject* control, const QString& name, const QString& text)
{
    const QByteArray property = control ? PropertyOfName(control, name) : QByteArray();
    WriteProperty(control, property.isEmpty() ? name : QString::fromLatin1(property), text);
}

void SetIntegerPropertyByName(QObject* control, const QString& name, int value)
{
    WriteProperty(control, name, value);
}

void SetBooleanProperty(QObject* control, const QString& name, bool value)
{
    WriteProperty(control, name, value);
}

int GetEnumPropertyOrdinal(const QObject* control, const QString& name)
{
    const QMetaProperty property = FindProperty(control, name);
    const bool isEnum = property.isEnumType() || property.metaType().id() == QMetaType::Bool;
    return isEnum ? property.read(control).toInt() : -1;
}

bool InheritsFromClassName(const QObject* object, const QString& className)
{
    return object && className != "QObject" && object->inherits(qPrintable(className));
}

void SetEditEnabled(QLineEdit& edit, bool enabled, const QString& text)
{
    edit.setEnabled(enabled);
    edit.setText(enabled ? text : QString());
}

void SetEditEnabledWithDefault(QLineEdit& edit, bool enabled, const QString& text, const QString& defaultText)
{
    SetEditEnabled(edit, enabled, text.isEmpty() ? defaultText : text);
}

QString GetLineText(const QLineEdit& edit)
{
    static const QRegularExpression breaks("\\R|\\t");
    return edit.isModified() ? edit.text().replace(breaks, " ") : edit.text();
}

void TellBelow(QLineEdit& edit, const QString& text)
{
    // The menu by which something was pasted closes first, and would take the hint along.
    constexpr std::chrono::milliseconds menuCloses(200);
    QTimer::singleShot(menuCloses, &edit, [&edit, text] {
        QToolTip::showText(edit.mapToGlobal(edit.rect().bottomLeft()), text, &edit);
    });
}

void TellWhenFull(QLineEdit& edit)
{
    QObject::connect(&edit, &QLineEdit::inputRejected, &edit, [&edit] {
        if (edit.text().size() >= edit.maxLength())
            TellBelow(edit,
                      WideFormat(TranslateText("!!Hier passen nur %s Zeichen hinein."), {edit.maxLength()}));
    });
}

void FilterEditChars(QLineEdit& edit, const QStringList& patterns)
{
    const QString text = KeepMatching(edit.text(), patterns);
    if (text == edit.text())
        return;
    const qsizetype caret = KeepMatching(edit.text().left(edit.cursorPosition()), patterns).size();
    edit.setText(text);
    edit.setCursorPosition(int(caret));
}

void SetRowHeightFromFont(QTableView& grid)
{
    const int height = grid.fontMetrics().height() + 2;
    grid.verticalHeader()->setDefaultSectionSize(height);
    grid.horizontalHeader()->setFixedHeight(height);
}
