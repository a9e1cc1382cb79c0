// TLateClicks: while the program waits for a slow server, its windows show what was there before, and the
// user goes on clicking. Such a click was meant for what lay under the mouse then, not for the button or the
// row that has come there since.
#pragma once

#include <QHash>
#include <optional>

class QEvent;
class QMouseEvent;
class QObject;
class QWidget;
class QWindow;

class TLateClicks
{
public:
    // Sees all events. True for such a click.
    bool IsLate(const QObject& receiver, const QEvent& event);
    // For a view that shows something else from now on, such as another parts list. It is there when it is
    // painted.
    static void NoteNewContent(const QWidget& view);

private:
    bool IsLateIn(const QWindow& window, const QMouseEvent& mouse);
    static void NotePainted();  // all of it
    qint64 TimeOf(const QMouseEvent& event);
    static bool HasChangedSince(qint64 time, const QWindow& window, const QMouseEvent& click);

    // When what is new there was painted; none before that. The views may be gone: they are only compared.
    static inline QHash<const QObject*, std::optional<qint64>> m_changes;
    std::optional<qint64> m_displayBegan;  // the display's time 0 on our clock
    bool m_isButtonDown = false;           // by such a click
};
