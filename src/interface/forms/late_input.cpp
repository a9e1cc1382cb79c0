/*
 * Decides whether a click or key was made before the user could see what it would now hit. Each
 * change of content is noted without a time, and gets one when the windows have been painted, in a
 * call queued on the event loop. IsLate compares these times with the time of the input, converted
 * from the display's clock to ours. TGivenCommand surrounds the handling of an event and notes the
 * command's control as changed, so that the same command counts as late until its result is
 * painted.
 */
#include "interface/forms/late_input.h"

#include "interface/forms/typed_entries.h"
#include "interface/style/enter_key.h"

#include <QAction>
#include <QApplication>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QPushButton>
#include <QShortcut>
#include <QToolButton>
#include <QWindow>
#include <algorithm>
#include <utility>

static constexpr qint64 longestWait = 60'000;  // of a click or a key

static constexpr const char* buttonOfKey = "pressedButton";

static qint64 Now()  // in milliseconds
{
    static const QElapsedTimer clock = [] {
        QElapsedTimer started;
        started.start();
        return started;
    }();
    return clock.elapsed();
}

const QObject* FindCommand(const QObject& control)
{
    if (const auto* button = qobject_cast<const QPushButton*>(&control))
        return button->autoRepeat() ? nullptr : button;
    if (const auto* shortcut = qobject_cast<const QShortcut*>(&control)) {
        // Returns the button itself, so that a click and the key find the same entry in m_changes.
        const auto* button = shortcut->property(buttonOfKey).value<QPushButton*>();
        return shortcut->autoRepeat() ? nullptr : button ? button : &control;
    }
    const auto* tool = qobject_cast<const QToolButton*>(&control);
    // A tool button stands for its default action, which menus and keys may share; without one it
    // has no command.
    const QAction* action = tool ? tool->defaultAction() : qobject_cast<const QAction*>(&control);
    return action && !action->autoRepeat() ? action : nullptr;
}

void LetKeyPress(QPushButton& button, QWidget& list, const QKeySequence& key)
{
    // The list owns the shortcut, and the connection ends with the button if that goes first.
    auto* shortcut = new QShortcut(key, &list, &button, &QPushButton::click, Qt::WidgetShortcut);
    shortcut->setAutoRepeat(false);
    shortcut->setProperty(buttonOfKey, QVariant::fromValue(&button));
}

// The control that carries its command out when it gets the event
static const QObject* FindGivenCommand(const QObject& receiver, const QEvent& event)
{
    bool isGiven = event.type() == QEvent::Shortcut || event.type() == QEvent::MouseButtonRelease;
    if (event.type() == QEvent::KeyPress)
        isGiven = IsEnter(static_cast<const QKeyEvent&>(event).key());
    else if (event.type() == QEvent::KeyRelease)
        isGiven = static_cast<const QKeyEvent&>(event).key() == Qt::Key_Space;
    return isGiven ? FindCommand(receiver) : nullptr;
}

TGivenCommand::TGivenCommand(const QObject& receiver, const QEvent& event)
    : m_control(FindGivenCommand(receiver, event)),
      m_entriesBefore(TLateInput::m_shownEntries)
{}

// The buttons of a dialog that has closed do nothing any more.
TGivenCommand::~TGivenCommand()
{
    const auto* button = qobject_cast<const QWidget*>(m_control);
    // m_control is null if the handling deleted the control. If it opened an entry window, the
    // count differs and nothing is noted, so keys typed ahead still count.
    if (m_control && (!button || button->isVisible()) && m_entriesBefore == TLateInput::m_shownEntries)
        TLateInput::NoteNewContent(*m_control);
}

void TLateInput::NoteNewContent(const QObject& view)
{
    static bool isPlanned = false;
    m_changes[&view].reset();
    if (!std::exchange(isPlanned, true))
        QMetaObject::invokeMethod(
            qApp,
            [] {
                // Reset before painting, so that content noted meanwhile plans another call.
                isPlanned = false;
                NotePainted();
            },
            Qt::QueuedConnection);
}

bool TLateInput::IsLate(const QObject& receiver, const QEvent& event)
{
    switch (event.type()) {
    case QEvent::Show:
        m_shownEntries += TTypedEntries::IsEntryWindow(receiver);
        return false;
    case QEvent::ShortcutOverride:
    case QEvent::KeyPress: {
        const auto& key = static_cast<const QKeyEvent&>(event);
        // Kept for the Shortcut event that may follow, as that has no timestamp.
        m_timeOfKey = TimeOf(key);
        return (IsEnter(key.key()) || key.key() == Qt::Key_Space) && IsGivenAgain(receiver);
    }
    case QEvent::Shortcut:
        return IsGivenAgain(receiver);
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
        return receiver.isWindowType() &&
               IsLateIn(static_cast<const QWindow&>(receiver), static_cast<const QMouseEvent&>(event));
    default:
        return false;
    }
}

bool TLateInput::IsLateIn(const QWindow& window, const QMouseEvent& mouse)
{
    const TTime time = TimeOf(mouse);
    // A refused press takes its moves and its release with it, so no widget gets half a click.
    if (mouse.type() == QEvent::MouseButtonRelease)
        return std::exchange(m_isButtonDown, false);
    if (mouse.type() == QEvent::MouseMove)
        return m_isButtonDown && mouse.buttons() != Qt::NoButton;
    m_isButtonDown = HasChangedSince(time, window, mouse);
    return m_isButtonDown;
}

bool TLateInput::IsGivenAgain(const QObject& control) const
{
    const QObject* command = FindCommand(control);
    return command && HasChangedSince(m_timeOfKey, *command);
}

void TLateInput::NotePainted()
{
    for (QWidget* window : QApplication::topLevelWidgets()) {
        // Sent, not posted: the painting is done before the time is taken.
        QEvent paint(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(window, &paint);
    }
    const qint64 now = Now();
    // Unpainted entries count as 0 ms old and stay.
    m_changes.removeIf([&](auto change) { return now - change->value_or(now) > longestWait; });
    for (TTime& seen : m_changes)
        seen = seen.value_or(now);
}

// The display has a clock of its own. The event that has come quickest tells how the two differ. That clock
// begins anew after some weeks. What a program types has no time.
TLateInput::TTime TLateInput::TimeOf(const QInputEvent& event)
{
    const qint64 now = Now();
    const auto time = qint64(event.timestamp());
    if (time == 0)
        return std::nullopt;
    const qint64 began = now - time;
    // The smallest difference wins. With now 10000 and time 4000 it is 6000; an event of time 5000
    // handled at 11500 gives 6500, so 6000 stays and the result is 11000: it waited 500 ms. A
    // difference more than a minute larger means a restarted clock.
    if (!m_displayBegan || began < *m_displayBegan || began > *m_displayBegan + longestWait)
        m_displayBegan = began;
    return time + *m_displayBegan;
}

bool TLateInput::HasChangedSince(TTime time, const QObject& view)
{
    const auto change = m_changes.constFind(&view);
    // An entry without a time isn't painted yet, so any timed input is late for it.
    return time && change != m_changes.cend() && (!*change || *change > time);
}

bool TLateInput::HasChangedSince(TTime time, const QWindow& window, const QMouseEvent& click)
{
    const QWidget* top = QWidget::find(window.winId());
    const QWidget* place = top ? top->childAt(click.position().toPoint()) : nullptr;
    // Asked separately, since an action isn't among the parents walked below.
    const QObject* command = place ? FindCommand(*place) : nullptr;
    if (command && HasChangedSince(time, *command))
        return true;
    // New content in a surrounding view counts for all that lies in it, but the window itself
    // isn't asked.
    for (; place && !place->isWindow(); place = place->parentWidget())
        if (HasChangedSince(time, *place))
            return true;
    return false;
}
