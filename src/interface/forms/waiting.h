// What the user sees while the program works: the wait cursor, a message, windows that still paint.
// Longer work shows a progress dialog (progress.h).
#pragma once

#include <QElapsedTimer>
#include <QString>
#include <QTimer>
#include <memory>

class QWidget;
class TNqForm;

// TWaitCursorHelperObject: another mouse cursor over all windows, as long as it lives.
class [[nodiscard]] TWaitCursorHelperObject
{
public:
    explicit TWaitCursorHelperObject(Qt::CursorShape cursor);
    ~TWaitCursorHelperObject();
    Q_DISABLE_COPY_MOVE(TWaitCursorHelperObject)
};

inline TWaitCursorHelperObject CreateWaitCursor(Qt::CursorShape cursor = Qt::WaitCursor)
{
    return TWaitCursorHelperObject(cursor);
}

// Shows the window and lets it paint itself, for work that lets no messages through.
void ShowAtOnce(QWidget& window);

// For long work behind a window that was just closed, which would stay on the screen meanwhile: lets those
// below it paint themselves.
void PaintUncoveredWindows();

// A message in a small window on top of all others. A control that needs a window to work in gets it there,
// below the message.
std::unique_ptr<TNqForm> CreateHostMessageForm(const QString& message, bool show, QWidget* hosted = nullptr);

void ProcessMessagesAndIdle();

// TTimerPace: for the slot of a timer that asks a server. After a call that took long, as it does when the
// server is silent, the next one comes later, so that the window can be used in between.
class [[nodiscard]] TTimerPace
{
public:
    TTimerPace(QTimer& timer, std::chrono::milliseconds interval) : m_timer(timer), m_interval(interval)
    {
        m_clock.start();
    }
    ~TTimerPace()
    {
        m_timer.setInterval(std::max(m_interval, std::chrono::milliseconds(10 * m_clock.elapsed())));
    }
    Q_DISABLE_COPY_MOVE(TTimerPace)

private:
    QTimer& m_timer;
    std::chrono::milliseconds m_interval;
    QElapsedTimer m_clock;
};
