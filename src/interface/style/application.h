// TNqApplication: the last net under every event, and the looks of every window.
#pragma once

#include "interface/forms/held_keys.h"
#include "interface/forms/late_input.h"
#include "interface/forms/lost_keys.h"
#include "interface/forms/second_press.h"

#include <QApplication>
#include <functional>

class TNqApplication : public QApplication
{
    Q_OBJECT

public:
    TNqApplication(int& argc, char** argv);

    std::function<void()> OnIdle;  // a slice of the program's idle work

    // What an event handler throws goes to HandleApplicationException, and the program goes on. A window
    // whose closing failed stays open.
    bool notify(QObject* receiver, QEvent* event) override;
    static int EventDepth() { return m_eventDepth; }  // how many events are being handled within each other
    // False in a callback of the main loop that Qt knows nothing of: nobody there catches what it throws.
    static bool IsHandlingEvent();

signals:
    // What an event handler has thrown, of which the user was told, or idle work, of which he wasn't.
    void Failed(const std::exception& exception);

protected:
    bool event(QEvent* event) override;

private:
    bool NotifyOtherThread(QObject& receiver, QEvent& event);
    bool Deliver(QObject& receiver, QEvent& event);

    TLostKeys m_lostKeys;
    TLateInput m_lateInput;
    TSecondPress m_secondPress;
    THeldKeys m_heldKeys;
    static inline int m_eventDepth = 0;
    static inline int m_loopOfEvent = 0;  // in which the innermost event is being handled
};

// Writes the failure log and tells the user. An NqException without a text is a deliberate, silent end of
// what was going on.
void HandleApplicationException(const std::exception& exception);
QString FailureLogName();

QString GetDialogFontName();   // of every window
QString GetUnicodeFontName();  // the first font of print layouts
inline QString GetLanguageFontName() { return GetDialogFontName(); }
