/*
 * Marks widgets with dynamic properties and reads these marks when a key arrives. For text that
 * the focused control has no use for, FindOpener looks for the dialog or button that begins an
 * entry. Begin sets that off and sends the same key on to the focused field of the entry dialog
 * that is active by then.
 */
#include "interface/forms/typed_entries.h"

#include "interface/forms/form.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QPushButton>
#include <QScopeGuard>
#include <QWindow>
#include <algorithm>

static constexpr const char* entryMark = "takesKeysAhead";
static constexpr const char* nextMark = "beginsNextEntry";
static constexpr const char* openerMark = "opensEntry";
static int commandsOfPages = 0;  // that run now

// Objects of the library for web pages can't be asked for their type. They get no keys.
const QKeyEvent* FindPress(const QObject& receiver, const QEvent& event)
{
    const bool isOfKey = event.type() == QEvent::KeyPress || event.type() == QEvent::ShortcutOverride;
    if (!isOfKey || !receiver.isWindowType())
        return nullptr;
    const bool isInPopup = static_cast<const QWindow&>(receiver).type() == Qt::Popup;
    const bool isFirst = event.type() == (isInPopup ? QEvent::ShortcutOverride : QEvent::KeyPress);
    return isFirst ? static_cast<const QKeyEvent*>(&event) : nullptr;
}

bool IsTyping(const QKeyEvent& key)
{
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // Shift makes no command: "A" counts as typing, while Ctrl+A and the space bar don't.
    return !isCommand && !key.text().isEmpty() && key.text().front().isPrint() && key.key() != Qt::Key_Space;
}

bool HasField(const QWidget* focused) { return focused && focused->testAttribute(Qt::WA_InputMethodEnabled); }

bool TakesText(const QWidget* focused, const QString& text)
{
    const auto* box = qobject_cast<const QComboBox*>(focused);
    // With the items "Red" and "Green", "g" stays with the box and "7" doesn't; this kind of match
    // ignores case.
    const bool choosesInBox = box && !text.isEmpty() && !box->property(openerMark).isValid() &&
                              box->findText(text, Qt::MatchStartsWith) >= 0;
    return HasField(focused) || choosesInBox;
}

void TTypedEntries::LetTypeAhead(QWidget& entry) { entry.setProperty(entryMark, true); }

void TTypedEntries::LetBeginNext(QWidget& entry, const std::function<bool()>& beginNext)
{
    // Begin calls this without testing it, so it must hold a function.
    entry.setProperty(nextMark, QVariant::fromValue(beginNext));
}

void TTypedEntries::LetOpen(QWidget& part, QPushButton& opener)
{
    // The property holds a bare pointer, so the button must live as long as keys may be typed in
    // this part.
    part.setProperty(openerMark, QVariant::fromValue(&opener));
}

bool TTypedEntries::IsEntry(const QWidget* window) { return window && window->property(entryMark).toBool(); }

void TTypedEntries::RunOverPage(const std::function<void()>& command)
{
    // A count and not a flag, so that a command may run within another; the guard also takes it
    // back when the command throws.
    ++commandsOfPages;
    const auto end = qScopeGuard([] { --commandsOfPages; });
    command();
}

bool TTypedEntries::IsEntryWindow(const QObject& receiver)
{
    const auto* widget = qobject_cast<const QWidget*>(&receiver);
    // Buttons that open an entry carry the same mark, so it counts here only on a window.
    return widget && widget->isWindow() && IsEntry(widget);
}

bool TTypedEntries::IsQuestionOverEntry()
{
    const auto* dialog = qobject_cast<TNqForm*>(QApplication::activeModalWidget());
    return dialog && !IsEntry(dialog) &&
           (commandsOfPages > 0 || std::ranges::any_of(TNqForm::OpenModalForms(), IsEntry));
}

// Text is the next number wherever there is no field for it, as behind a line that was edited or deleted. And
// a question may have taken the Enter that was to press the button. It is the focused one, if it opens an
// entry, else the one on the same page.
QWidget* TTypedEntries::FindOpener(QWidget* focused, const QString& text)
{
    if (!focused || TakesText(focused, text))
        return nullptr;
    if (focused->window()->property(nextMark).isValid())
        return qobject_cast<QComboBox*>(focused) ? nullptr : focused->window();  // letters choose there
    if (IsEntry(focused))
        return qobject_cast<QPushButton*>(focused);
    // The nearest level wins. A button named by LetOpen has to be enabled; one found among the
    // direct children must be visible as well.
    for (const QWidget* page = focused; page; page = page->parentWidget()) {
        if (auto* button = page->property(openerMark).value<QPushButton*>(); button && button->isEnabled())
            return button;
        for (QPushButton* button : page->findChildren<QPushButton*>(Qt::FindDirectChildrenOnly))
            if (IsEntry(button) && button->isVisible() && button->isEnabled())
                return button;
    }
    return nullptr;
}

bool TTypedEntries::Begin(QWidget& opener, const QKeyEvent& firstKey)
{
    // The key event is gone when this runs, so its parts are copied. If the active window is no
    // entry by then, such as a message that came up instead, the key is dropped.
    const auto type = [text = firstKey.text(), code = firstKey.key(), time = firstKey.timestamp()] {
        const QWidget* entry = QApplication::activeModalWidget();
        QKeyEvent press(QEvent::KeyPress, code, Qt::NoModifier, text);
        press.setTimestamp(time);
        if (QWidget* field = IsEntry(entry) ? entry->focusWidget() : nullptr)
            QCoreApplication::sendEvent(field, &press);
    };
    auto* button = qobject_cast<QPushButton*>(&opener);
    // When the present entry can't be ended, this returns before the key is queued, and the key
    // goes nowhere from here.
    if (!button && !opener.property(nextMark).value<std::function<bool()>>()())
        return false;
    // Queued before the click: a click that runs a modal dialog returns only when that is closed,
    // and the key has to arrive while it is open.
    QMetaObject::invokeMethod(&opener, type, Qt::QueuedConnection);
    if (button)
        button->click();
    return true;
}
