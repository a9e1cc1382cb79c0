#include "interface/forms/foreign_call.h"

#include "foundation/system/user_prompts.h"
#include "interface/forms/form.h"
#include "interface/style/enter_key.h"

#include <QAction>
#include <QApplication>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QTimer>
#include <QWindow>
#include <deque>
#include <functional>

using namespace std::chrono_literals;

namespace {

constexpr auto longestPatience = 3s;
constexpr char isPlaceOfPlugin[] = "isPlaceOfPlugin";

// The places in an event are those of the mouse, and go on with it.
struct TMousePlace
{
    QPointF inWindow;
    QPointF onScreen;
};

struct THeldEvent
{
    QPointer<QObject> receiver;
    QPointer<const QWindow> window;  // that the user was in
    std::unique_ptr<QEvent> event;
    TMousePlace place;
    QDeadlineTimer patience{longestPatience};  // of the user
};

TMousePlace PlaceOf(const QEvent& event)
{
    if (!event.isSinglePointEvent())
        return {};
    const auto& mouse = static_cast<const QSinglePointEvent&>(event);
    return {mouse.position(), mouse.globalPosition()};
}

// The event as it was. A wheel turns what is below the mouse by now.
std::unique_ptr<QEvent> TakeEvent(THeldEvent& held)
{
    const auto* mouse = dynamic_cast<const QMouseEvent*>(held.event.get());
    if (!mouse)
        return std::move(held.event);
    const auto& [inWindow, onScreen] = held.place;
    auto event = std::make_unique<QMouseEvent>(mouse->type(), inWindow, inWindow, onScreen, mouse->button(),
                                               mouse->buttons(), mouse->modifiers(), mouse->pointingDevice());
    event->setTimestamp(mouse->timestamp());
    return event;
}

std::deque<THeldEvent> heldEvents;
const QEvent* heldEventOnItsWay = nullptr;
std::optional<QPointF> lastClick;  // on the screen; none after a key
std::optional<TTrigger> triggerOfDroppedInput;
int runningCommands = 0;

// For the whole program: trees, drawings and text fields have cursors of their own.
void ShowWaiting(bool isOn)
{
    static bool isShown = false;
    if (std::exchange(isShown, isOn) != isOn)
        isOn ? QApplication::setOverrideCursor(Qt::WaitCursor) : QApplication::restoreOverrideCursor();
}

// The one that gets the user's input. A dialog for a window that it doesn't name keeps him from nothing.
const QWidget* TopWindow()
{
    if (const QWidget* popup = QApplication::activePopupWidget())
        return popup;
    const QWidget* dialog = QApplication::activeModalWidget();
    const bool blocksNone = dialog && dialog->windowModality() == Qt::WindowModal && !dialog->parentWidget();
    return blocksNone ? nullptr : dialog;
}

// Its key goes through, and the close event that follows waits: InsistsOnEnd sees by that whether the user
// has tried before.
bool IsCommandToEnd(const QObject& receiver)
{
    const auto* command = qobject_cast<const QAction*>(&receiver);
    return command && command->menuRole() == QAction::QuitRole;
}

bool IsInput(const QObject& receiver, const QEvent& event)
{
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::ContextMenu:
    case QEvent::Close:
        return receiver.isWindowType();
    case QEvent::MouseMove:
        return receiver.isWindowType() && static_cast<const QMouseEvent&>(event).buttons() != Qt::NoButton;
    case QEvent::Shortcut:
        return !IsCommandToEnd(receiver);
    default:
        return false;
    }
}

bool IsInPlaceOfPlugin(const QWidget* control)
{
    while (control && !control->property(isPlaceOfPlugin).toBool())
        control = control->parentWidget();
    return control;
}

// What the mouse does with a pressed button belongs to where it was pressed.
bool IsForPageOfPlugin(const QWidget& window, const QEvent& event)
{
    static bool isPressedThere = false;
    if (!event.isPointerEvent())
        return event.type() != QEvent::Close && IsInPlaceOfPlugin(window.focusWidget());
    const QPoint point = static_cast<const QSinglePointEvent&>(event).position().toPoint();
    if (event.type() != QEvent::MouseMove && event.type() != QEvent::MouseButtonRelease)
        isPressedThere = IsInPlaceOfPlugin(window.childAt(point));
    return isPressedThere;
}

// A plug-in may wait for what the user does in a window or a page of its own. Menus of the viewer close at
// any time.
bool IsForViewer(const QObject& receiver, const QEvent& event)
{
    const QWidget* window = receiver.isWindowType()
                                ? QWidget::find(static_cast<const QWindow&>(receiver).winId())
                                : QApplication::activeWindow();
    const bool isMenu = window && window->windowType() == Qt::Popup;
    if (qobject_cast<const TNqForm*>(window))
        return !IsForPageOfPlugin(*window, event);
    return isMenu && event.type() != QEvent::Close;
}

bool EndsProgram(const QObject& receiver, const QEvent& event)
{
    const TNqForm* mainForm = TNqForm::MainForm();
    return event.type() == QEvent::Close && mainForm && mainForm->windowHandle() == &receiver;
}

// The command that keeps the program from ending may wait for an answer there.
void RaiseWindowsOfPlugins()
{
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible() && !qobject_cast<TNqForm*>(window)) {
            window->raise();
            window->activateWindow();
        }
}

// A plug-in may wait for ever. Whoever then closes the main window once more can end the program.
bool InsistsOnEnd(const QObject& receiver, const QEvent& event)
{
    return EndsProgram(receiver, event) && std::ranges::any_of(heldEvents, [&](const THeldEvent& held) {
               return held.receiver == &receiver && held.event->type() == QEvent::Close &&
                      held.patience.hasExpired();
           });
}

// What the user did behind his first try is dropped: it would keep the question waiting. Unless he confirms,
// the program goes on.
bool ConfirmsEnd()
{
    const auto isClose = [](const THeldEvent& held) { return held.event->type() == QEvent::Close; };
    heldEvents.erase(std::ranges::find_if(heldEvents, isClose), heldEvents.end());
    return TUserPrompts::Current().Ask(
               "!!Ein Plug-in arbeitet noch. Was es gerade tut, eine Bestellung zum Beispiel, kann "
               "verloren gehen. Möchten Sie das Programm trotzdem beenden?",
               TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == PromptYes;
}

// Without it, a plug-in that waits for ever would keep the program alive without a window.
void EndWaitsWithMainWindow()
{
    QTimer::singleShot(0ms, qApp, [] {
        if (const TNqForm* mainForm = TNqForm::MainForm(); !mainForm || !mainForm->isVisible())
            QCoreApplication::exit();
    });
}

bool IsOnButton(const QObject& receiver, const QPointF& place)
{
    const QWidget* window = QWidget::find(static_cast<const QWindow&>(receiver).winId());
    return window && qobject_cast<const QAbstractButton*>(window->childAt(place.toPoint()));
}

// Whoever sees nothing happen clicks again. A double click differs from that, but not on a button.
bool IsRepeatedClick(const QObject& receiver, const QEvent& event)
{
    static bool isRepeated = false;
    if (event.type() == QEvent::MouseButtonRelease)
        return std::exchange(isRepeated, false);
    if (event.type() != QEvent::MouseButtonPress && event.type() != QEvent::MouseButtonDblClick)
        return false;
    if (static_cast<const QMouseEvent&>(event).flags() & Qt::MouseEventCreatedDoubleClick)
        return true;  // the double click itself comes next
    const QPointF place = PlaceOf(event).inWindow;
    const QEvent::Type earlier = IsOnButton(receiver, place) ? QEvent::MouseButtonPress : event.type();
    isRepeated = std::ranges::any_of(heldEvents, [&](const THeldEvent& held) {
        return held.receiver == &receiver && held.event->type() == earlier &&
               (held.place.inWindow - place).manhattanLength() < QApplication::startDragDistance();
    });
    return isRepeated;
}

bool IsClick(const QEvent& event)
{
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick ||
           event.type() == QEvent::MouseButtonRelease;
}

bool IsOnScreen(const QAbstractButton* button, const QPointF& place)
{
    return button && button->rect().contains(button->mapFromGlobal(place).toPoint());
}

bool IsKeyOfButtons(const QEvent& event)
{
    if (event.type() != QEvent::KeyPress && event.type() != QEvent::KeyRelease)
        return false;
    const int key = static_cast<const QKeyEvent&>(event).key();
    return key == Qt::Key_Space || IsEnter(key);
}

bool IsDropped(const QObject& receiver, const QEvent& event)
{
    if (!triggerOfDroppedInput || !receiver.isWindowType())
        return false;
    const auto& [click, button] = *triggerOfDroppedInput;
    if (!IsClick(event))
        return button && button->hasFocus() && IsKeyOfButtons(event);
    const QPointF place = PlaceOf(event).onScreen;
    return IsOnScreen(button, place) ||
           (click && (place - *click).manhattanLength() < QApplication::startDragDistance());
}

TTrigger LastTrigger()
{
    auto* button = qobject_cast<QAbstractButton*>(QApplication::focusWidget());
    const bool isAnother = lastClick && !IsOnScreen(button, *lastClick);
    return {lastClick, isAnother ? nullptr : button};
}

// A shortcut goes to its command, not to a window.
const QWindow* WindowOf(const QObject& receiver)
{
    return receiver.isWindowType() ? static_cast<const QWindow*>(&receiver) : QGuiApplication::focusWindow();
}

bool IsBlockedByDialog(const QWindow* window)
{
    const QWindow* dialog = QGuiApplication::modalWindow();
    return dialog && window && window != dialog && !dialog->isAncestorOf(window);
}

}  // namespace

TForeignCall::TForeignCall() : m_topWindow(TopWindow()) { m_calls.push_back(this); }

TForeignCall::~TForeignCall()
{
    std::erase(m_calls, this);
    if (m_calls.empty())
        ShowWaiting(false);
    SendHeldEventsIn(0ms);
}

bool TForeignCall::IsHoldingBack()
{
    const QWidget* top = TopWindow();
    return Innermost() && (!top || top == Innermost()->m_topWindow);
}

void TForeignCall::GivePlace(QWidget& place) { place.setProperty(isPlaceOfPlugin, true); }

// What arrives while some are still held comes behind them, but for windows that those close. Long work knows
// itself what the user may do.
bool TForeignCall::HoldsBack(QObject& receiver, QEvent& event)
{
    if (IsDropped(receiver, event))
        return true;
    if (IsClick(event) && receiver.isWindowType())
        lastClick = PlaceOf(event).onScreen;
    else if (event.type() == QEvent::KeyPress)
        lastClick.reset();
    if (event.type() == QEvent::MouseMove && receiver.isWindowType())  // perhaps into a window of the plug-in
        ShowWaiting(!heldEvents.empty() && (IsHoldingBack() || runningCommands > 0) &&
                    IsForViewer(receiver, event));
    const bool comesBehind = !heldEvents.empty() && event.type() != QEvent::Close && !IsInLongWork();
    const bool endsCommand = runningCommands > 0 && EndsProgram(receiver, event);
    const bool mayWait = Innermost() ? IsHoldingBack() : comesBehind || endsCommand;
    if (!mayWait || &event == heldEventOnItsWay || !IsInput(receiver, event) || !IsForViewer(receiver, event))
        return false;
    if (InsistsOnEnd(receiver, event)) {
        const bool isConfirmed = ConfirmsEnd();
        if (!isConfirmed)
            RaiseWindowsOfPlugins();
        else if (Innermost())  // perhaps one that was told of the end
            EndWaitsWithMainWindow();
        event.setAccepted(isConfirmed);
        return !isConfirmed;
    }
    if (IsRepeatedClick(receiver, event))
        return true;
    heldEvents.push_back(
        {&receiver, WindowOf(receiver), std::unique_ptr<QEvent>(event.clone()), PlaceOf(event)});
    ShowWaiting(IsHoldingBack() || endsCommand);
    if (endsCommand)
        RaiseWindowsOfPlugins();
    if (event.type() == QEvent::Close)
        event.ignore();  // the window is still open
    SendHeldEventsIn(20ms);
    return true;
}

void TForeignCall::SendHeldEventsIn(std::chrono::milliseconds delay)
{
    static bool isPlanned = false;
    if (heldEvents.empty() || Innermost() || std::exchange(isPlanned, true))
        return;
    QTimer::singleShot(delay, qApp, [] {
        isPlanned = false;
        if (heldEvents.empty())
            return;
        const bool endsCommand = runningCommands > 0 && heldEvents.front().event->type() == QEvent::Close;
        if (IsInLongWork() || endsCommand)
            SendHeldEventsIn(20ms);
        else if (!Innermost())
            SendNextHeldEvent();
    });
}

// One at a time: each may open a dialog, which is to get the next ones.
void TForeignCall::SendNextHeldEvent()
{
    THeldEvent next = std::move(heldEvents.front());
    heldEvents.pop_front();
    SendHeldEventsIn(0ms);
    if (!next.receiver || IsBlockedByDialog(next.window))
        return;
    const std::unique_ptr<QEvent> event = TakeEvent(next);
    const QScopedValueRollback<const QEvent*> onItsWay(heldEventOnItsWay, event.get());
    QCoreApplication::sendEvent(next.receiver, event.get());
}

// The first timer waits until the caller has returned to the event loop, the second for the input that comes
// then.
static void AfterWaitingInput(const std::function<void()>& act)
{
    QTimer::singleShot(0ms, qApp, [act] { QTimer::singleShot(100ms, qApp, act); });
}

TRepetitionGuard::TRepetitionGuard() : m_trigger(LastTrigger())
{
    ++runningCommands;
    m_time.start();
}

TRepetitionGuard::~TRepetitionGuard()
{
    constexpr int patience = 200;
    if (--runningCommands == 0)
        ShowWaiting(false);
    if (!m_time.hasExpired(patience))
        return;
    triggerOfDroppedInput = m_trigger;
    AfterWaitingInput([] { triggerOfDroppedInput.reset(); });
}
