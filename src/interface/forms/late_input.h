// TLateInput: while the program waits for a slow server, its windows show what was there before, and the
// user goes on. A click was meant for what lay under the mouse then, not for the button or the row that has
// come there since. And a command that is given again before he has seen what it did is the same wish.
#pragma once

#include <QHash>
#include <QPointer>
#include <optional>

class QEvent;
class QInputEvent;
class QKeySequence;
class QMouseEvent;
class QObject;
class QPushButton;
class QWidget;
class QWindow;

class TLateInput
{
public:
    // Sees all events. True for such a click or command.
    bool IsLate(const QObject& receiver, const QEvent& event);
    // For a view that shows something else from now on, such as another parts list. It is there when it is
    // painted.
    static void NoteNewContent(const QObject& view);

private:
    friend class TGivenCommand;
    using TTime = std::optional<qint64>;
    bool IsLateIn(const QWindow& window, const QMouseEvent& mouse);
    static void NotePainted();  // all of it
    static TTime TimeOf(const QInputEvent& event);
    bool IsGivenAgain(const QObject& control) const;  // by the last key
    static bool HasChangedSince(TTime time, const QObject& view);
    static bool HasChangedSince(TTime time, const QWindow& window, const QMouseEvent& click);

    // When what is new there was painted; none before that. The views may be gone: they are only compared.
    static inline QHash<const QObject*, TTime> m_changes;
    static inline TTime m_displayBegan;    // the display's time 0 on our clock
    static inline int m_shownEntries = 0;  // so far
    bool m_isButtonDown = false;           // by such a click
    TTime m_timeOfKey;                     // of the last one
};

// TGivenCommand: lives while an event is handled. When that was a command, its control does something else
// from now on: "Delete" takes the next row. Who types entries without looking may give theirs ahead.
class [[nodiscard]] TGivenCommand
{
public:
    TGivenCommand(const QObject& receiver, const QEvent& event);
    ~TGivenCommand();
    Q_DISABLE_COPY_MOVE(TGivenCommand)

private:
    const QPointer<const QObject> m_control;
    const int m_entriesBefore;
};

// What the button or shortcut does, if that is done once for each wish; else nullptr. Buttons that make
// steps, such as to the next hit, repeat by themselves, and actions unless they say that they don't.
const QObject* FindCommand(const QObject& control);

// The key presses the button while that list has the focus: both are one command.
void LetKeyPress(QPushButton& button, QWidget& list, const QKeySequence& key);
