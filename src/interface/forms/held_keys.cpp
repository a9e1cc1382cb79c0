/*
 * Tells the repetitions of a held key from new presses by comparing the key and time of a press
 * with those of the last release. The state carries over from event to event, so it must see them
 * in the order in which they come.
 */
#include "interface/forms/held_keys.h"

#include "interface/forms/late_input.h"
#include "interface/style/enter_key.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QTextEdit>

static bool IsForLines(const QObject& control)
{
    return qobject_cast<const QTextEdit*>(&control) || qobject_cast<const QPlainTextEdit*>(&control);
}

bool THeldKeys::IsRepetition(const QObject& receiver, const QEvent& event)
{
    if (event.type() == QEvent::KeyRelease || event.type() == QEvent::KeyPress ||
        event.type() == QEvent::ShortcutOverride) {
        const auto& key = static_cast<const QKeyEvent&>(event);
        const std::pair now(key.key(), key.timestamp());
        // A key that a program types is pressed and released in one moment, too, but isn't held.
        if (event.type() != QEvent::KeyRelease) {
            m_isHeld = now.second != 0 && now == m_released;
            m_pressedAt = now.second;
        } else if (now.second != m_pressedAt) {
            // A release at 500 followed by a press of the same key at 500 means held; a press at
            // 620 is new.
            m_released = now;
        }
        const bool isRepeated = event.type() == QEvent::KeyPress && (m_isHeld || key.isAutoRepeat());
        return isRepeated && receiver.isWidgetType() &&
               (key.key() == Qt::Key_Escape || qobject_cast<const QAbstractButton*>(&receiver) ||
                (IsEnter(key.key()) && !IsForLines(receiver)));
    }
    // A shortcut event carries no time, so the key event before it has decided.
    return m_isHeld && event.type() == QEvent::Shortcut && FindCommand(receiver);
}
