// What the user sees while the program works: the wait cursor, a message, windows that still paint.
// Longer work shows a progress dialog (progress.h).
#pragma once

#include <QString>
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

// A message in a small window on top of all others. A control that needs a window to work in gets it there,
// below the message.
std::unique_ptr<TNqForm> CreateHostMessageForm(const QString& message, bool show, QWidget* hosted = nullptr);

void ProcessMessagesAndIdle();
