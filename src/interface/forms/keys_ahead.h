// TKeysAhead: an entry that is typed without looking gets all its keys, also those that come while it opens
// or while the one before it closes. A question that opens instead takes none of them.
#pragma once

#include <QElapsedTimer>
#include <QList>
#include <xcb/xcb.h>

class QKeyEvent;
class QWidget;

class TKeysAhead
{
public:
    // Before it closes: without a focus, the display would drop what is typed until the next window has it.
    // When that closes at once, too, some window managers would leave the program without a focus.
    static void LeaveWindow(const QWidget& dialog);

    bool Holds(const xcb_key_press_event_t& key);  // a press or a release
    void SendOn();                                 // to the next dialog, once that has the focus
    // Presses for the window that an entry has just blocked. They are older than those that wait.
    void TakeBack(const QList<xcb_key_press_event_t>& dropped);
    // Whether it was typed before the question that gets it now had the focus
    bool IsTooEarly(const QKeyEvent& key) const;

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
