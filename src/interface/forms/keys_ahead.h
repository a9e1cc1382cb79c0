// TKeysAhead: dialogs that people fill in again and again with their eyes on paper get all that is typed,
// also what comes while one opens or closes. A question that opens instead takes none of it.
#pragma once

#include <QElapsedTimer>
#include <QList>
#include <functional>
#include <xcb/xcb.h>

class QEvent;
class QKeyEvent;
class QObject;
class QPushButton;
class QWidget;

class TKeysAhead
{
public:
    // For such a dialog, and for the button that opens it: text does so, too.
    static void LetTypeAhead(QWidget& entry);
    // For a dialog that stays open for the next entry: text without a field ends this one.
    static void LetBeginNext(QWidget& entry, const std::function<void()>& beginNext);
    // Text in this part of a page presses the button, also while another sheet of the page hides it.
    static void LetOpen(QWidget& part, QPushButton& opener);
    static bool IsEntry(const QWidget* window);
    static bool IsQuestionOverEntry();
    // Before it closes: without a focus, the display would drop what is typed until the next window has it.
    // When that closes at once, too, some window managers would leave the program without a focus.
    static void LeaveWindow(const QWidget& dialog);

    bool Holds(const xcb_key_press_event_t& key);  // a press or a release
    void SendOn();                                 // to the next dialog, once that has the focus
    // Presses for the window that an entry has just blocked. They are older than those that wait.
    void TakeBack(const QList<xcb_key_press_event_t>& dropped);
    // Whether it was typed before the question that gets it now had the focus
    bool IsTooEarly(const QKeyEvent& key) const;

    // The button or dialog that begins an entry with this key; nullptr when it begins none
    static QWidget* FindOpenerFor(const QKeyEvent& key);
    static void BeginEntry(QWidget& opener, const QKeyEvent& firstKey);

private:
    bool IsForNext(const xcb_key_press_event_t& key);
    void WaitForTurn();
    void DropEscForClosedWindow();

    QList<xcb_key_press_event_t> m_waiting;
    QElapsedTimer m_lastWaiting;
    bool m_isTurning = false;  // a key is being handled that may open or close an entry
    QElapsedTimer m_lastSent;
    quint32 m_newestSent = 0;  // the display's time of that key
    int m_onTheWay = 0;        // keys that the display is to bring once more
    int m_waitingAgain = 0;    // the first of those that wait: they came back, and are older than the others
    xcb_window_t m_entry = 0;  // the last one, which may be gone
};

quint8 KindOf(const xcb_key_press_event_t& event);  // XCB_KEY_PRESS, or that of another event
// The first that a window gets of a pressed key; nullptr for other events. An open list chooses by the event
// that looks for shortcuts, and a question behind the choice is answered before the press itself comes.
const QKeyEvent* FindPress(const QObject& receiver, const QEvent& event);
bool IsTyping(const QKeyEvent& key);    // text, and no command
bool HasField(const QWidget* focused);  // that text goes into
