#include "interface/forms/control_tools.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/translation.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form.h"
#include "interface/style/application.h"

#include <QBoxLayout>
#include <QCursor>
#include <QDeadlineTimer>
#include <QFontMetrics>
#include <QLabel>
#include <QTabBar>
#include <QThread>
#include <QWindow>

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

void AppendTabOrder(QWidget& parent, QWidgetList& order)
{
    if (parent.layout())
        parent.layout()->activate();  // a form that was never shown has its positions only now
    for (QWidget* control : InReadingOrder(ChildControls(parent))) {
        // Qt ignores an order that goes through a control without focus, such as a label.
        if (!control->focusProxy() && control->focusPolicy() != Qt::NoFocus)
            order += control;
        AppendTabOrder(*control, order);
    }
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

void SortTabOrderByPosition(QWidget& parent)
{
    QWidgetList order;
    AppendTabOrder(parent, order);
    for (qsizetype i = 1; i < order.size(); ++i)
        QWidget::setTabOrder(order[i - 1], order[i]);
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

void ShowAtOnce(QWidget& window)
{
    window.show();
    const QDeadlineTimer patience(500);
    while (!window.windowHandle()->isExposed() && !patience.hasExpired() &&
           LetMessagesThrough(QEventLoop::ExcludeUserInputEvents))
        QThread::msleep(1);
    window.repaint();
}

std::unique_ptr<TNqForm> CreateHostMessageForm(const QString& message, bool show, QWidget* hosted)
{
    auto form = std::make_unique<TNqForm>();
    form->setWindowFlags(Qt::SplashScreen | Qt::WindowStaysOnTopHint);
    if (hosted)
        hosted->setParent(form.get());

    auto* panel = new QLabel(TranslateText(message));
    panel->setAutoFillBackground(true);
    panel->setAlignment(Qt::AlignCenter);
    panel->setMinimumSize(form->ScaleForDpi(200), form->ScaleForDpi(40));
    QFont bold = panel->font();
    bold.setBold(true);
    panel->setFont(bold);
    auto* layout = new QVBoxLayout(form.get());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(panel);

    form->adjustSize();
    if (hosted)
        hosted->resize(form->size());
    form->CenterOnScreen();
    if (show)
        ShowAtOnce(*form);
    return form;
}

void ProcessMessagesAndIdle()
{
    LetMessagesThrough();
    if (const auto* application = qobject_cast<TNqApplication*>(qApp); application && application->OnIdle)
        application->OnIdle();
}
