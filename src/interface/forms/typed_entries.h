// TTypedEntries: dialogs that people fill in again and again with their eyes on paper, such as "New item".
// The filters of keys ask here which windows those are, and text without a field begins the next entry.
#pragma once

#include <QString>
#include <functional>

class QEvent;
class QKeyEvent;
class QObject;
class QPushButton;
class QWidget;

class TTypedEntries
{
public:
    // For such a dialog, and for the button that opens it: text does so, too.
    static void LetTypeAhead(QWidget& entry);
    // For a dialog that stays open for the next entry: text without a field ends this one. False when that
    // can't be stored.
    static void LetBeginNext(QWidget& entry, const std::function<bool()>& beginNext);
    // Text in this part of a page presses the button, also while another sheet of the page hides it. A box
    // within it keeps the letters that choose there; one that is such a part itself keeps none.
    static void LetOpen(QWidget& part, QPushButton& opener);
    // Runs a command of a page on which text begins an entry. Its windows are like questions over an entry:
    // who calls this tells what TBlindTyping::TakeLost has at the end.
    static void RunOverPage(const std::function<void()>& command);
    static bool IsEntry(const QWidget* window);
    static bool IsEntryWindow(const QObject& receiver);  // of an event
    static bool IsQuestionOverEntry();                   // or a message, or a progress

    // The button or dialog that begins an entry with this text for the focused control; nullptr when none
    // does
    static QWidget* FindOpener(QWidget* focused, const QString& text = {});
    static bool Begin(QWidget& opener, const QKeyEvent& firstKey);
};

// The first that a window gets of a pressed key; nullptr for other events. An open list chooses by the event
// that looks for shortcuts, and a question behind the choice is answered before the press itself comes.
const QKeyEvent* FindPress(const QObject& receiver, const QEvent& event);
bool IsTyping(const QKeyEvent& key);                          // text, and no command
bool HasField(const QWidget* focused);                        // that text goes into
bool TakesText(const QWidget* focused, const QString& text);  // in its field, or to choose in its box
