// TLostKeys: what the user types while a dialog opens goes to the window before it, and is lost. An Enter
// that follows would confirm the dialog without it: a quantity of 1 in place of 12.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QElapsedTimer>
#include <QList>
#include <xcb/xcb.h>

class QEvent;
class QKeyEvent;
class QObject;
class QWidget;

class TLostKeys : public QAbstractNativeEventFilter
{
public:
    TLostKeys();

    // For a dialog that people fill in again and again with their eyes on paper: what they type while it
    // opens or closes waits for the next window. A question that opens instead gets none of it. For the
    // button of such a dialog: text opens it, too.
    static void LetTypeAhead(QWidget& entry);

    // Whether the user has typed on since the last call, while a question stood over such a dialog. All that
    // is lost, and he may not have heard it.
    static bool TakeLostEntry();

    bool nativeEventFilter(const QByteArray& eventType, void* message, qintptr* result) override;
    // Sees all that windows get. True for keys that nobody means for this window: the first Enter behind a
    // lost key, so that the dialog stays open and the user looks, and all that belongs to a text for which
    // there is no field.
    bool Spoils(const QObject& receiver, const QEvent& event);

private:
    void NotePressed(quint32 time);
    bool IsTypedAhead(const xcb_key_press_event_t& key);
    void SendOn();
    bool BeginsEntry(const QKeyEvent& key);
    bool IsTypedBlindly(const QKeyEvent& key);

    QList<quint32> m_pressed;   // the display's times of the last keys, whether a window got them or not
    quint32 m_lastCommand = 0;  // the time of the last click or key that may have opened a window
    const QObject* m_lastWindow = nullptr;  // may be gone: only compared
    quint32 m_lost = 0;                     // the time of a lost key; 0 without one
    quint32 m_typedInVain = 0;              // the time of the last text without a field; 0 without one

    QList<xcb_key_press_event_t> m_waiting;  // presses and releases
    QElapsedTimer m_lastWaiting;
    bool m_isTurning = false;  // a key is being handled that may open or close an entry
    int m_onTheWay = 0;        // keys that the display is to bring once more
    xcb_window_t m_entry = 0;  // the last one, which may be gone
};
