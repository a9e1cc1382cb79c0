/*
 * Rejects mouse clicks that are older than the content they would hit. NoteNewContent marks a view
 * as changed, and its first paint or the queued NotePainted gives the mark a time. A press is then
 * compared with the marks under the mouse, after TimeOf has brought its time to the program's
 * clock. The marks are shared by all objects of the class.
 */
#include "interface/forms/late_clicks.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <utility>

static qint64 Now()  // in milliseconds
{
    static const QElapsedTimer clock = [] {
        QElapsedTimer started;
        started.start();
        return started;
    }();
    return clock.elapsed();
}

// Some views are covered by their own controls, and paint nothing. They are there when the program has
// nothing else to do.
void TLateClicks::NoteNewContent(const QWidget& view)
{
    static bool isPlanned = false;
    m_changes[&view].reset();
    // Many changes in a row share one queued pass; the flag falls before that runs, so that later
    // ones plan another.
    if (!std::exchange(isPlanned, true))
        QMetaObject::invokeMethod(
            qApp,
            [] {
                isPlanned = false;
                NotePainted();
            },
            Qt::QueuedConnection);
}

bool TLateClicks::IsLate(const QObject& receiver, const QEvent& event)
{
    switch (event.type()) {
    case QEvent::Paint:
        // Only the first paint after a change counts. If later ones did too, plain repainting
        // would make good clicks late.
        if (const auto change = m_changes.find(&receiver); change != m_changes.end() && !*change)
            *change = Now();
        return false;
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

bool TLateClicks::IsLateIn(const QWindow& window, const QMouseEvent& mouse)
{
    const qint64 time = TimeOf(mouse);
    // The press decides for its moves and its release, so that no control gets half a click.
    if (mouse.type() == QEvent::MouseButtonRelease)
        return std::exchange(m_isButtonDown, false);
    if (mouse.type() == QEvent::MouseMove)
        return m_isButtonDown && mouse.buttons() != Qt::NoButton;
    m_isButtonDown = HasChangedSince(time, window, mouse);
    return m_isButtonDown;
}

void TLateClicks::NotePainted()
{
    constexpr qint64 longestWait = 60'000;  // of a click
    const qint64 now = Now();
    // A view without a time has the age 0 here and stays; the next loop gives it one.
    m_changes.removeIf([&](auto change) { return now - change->value_or(now) > longestWait; });
    for (std::optional<qint64>& seen : m_changes)
        seen = seen.value_or(now);
}

// The display has a clock of its own. The event that has come quickest tells how the two differ.
qint64 TLateClicks::TimeOf(const QMouseEvent& event)
{
    const qint64 now = Now();
    const auto time = qint64(event.timestamp());
    // Display time 5000 read at 1200 gives -3800, and 5100 read at 1350 gives -3750. The smaller
    // stays, so the second click was made at 1300 and has waited 50 ms.
    m_displayBegan = std::min(now - time, m_displayBegan.value_or(now - time));
    return time + *m_displayBegan;
}

bool TLateClicks::HasChangedSince(qint64 time, const QWindow& window, const QMouseEvent& click)
{
    const QWidget* top = QWidget::find(window.winId());
    const QWidget* place = top ? top->childAt(click.position().toPoint()) : nullptr;
    // A mark on a view also covers the controls in it. One not yet painted counts as newer than
    // the click.
    for (; place && !place->isWindow(); place = place->parentWidget())
        if (const auto change = m_changes.constFind(place);
            change != m_changes.cend() && change->value_or(time + 1) > time)
            return true;
    return false;
}
