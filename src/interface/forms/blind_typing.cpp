#include "interface/forms/blind_typing.h"

#include "interface/forms/typed_entries.h"
#include "interface/style/enter_key.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>

static QStringList lostEntries;

QStringList TBlindTyping::TakeLost() { return std::exchange(lostEntries, {}); }

void TBlindTyping::End()
{
    m_lastTyped = 0;
    m_longestPause = 0;
    m_lost.clear();
}

bool TBlindTyping::GoesOn(const QKeyEvent& key) const
{
    return m_lastTyped != 0 && quint32(key.timestamp()) - m_lastTyped <= m_longestPause;
}

// Within an entry, the user may look for the quantity on his paper. Behind its Enter, text goes on at once,
// and another Enter tells that he waits for an answer.
bool TBlindTyping::Includes(const QKeyEvent& key)
{
    constexpr quint32 pauseBehindEnter = 800;
    const bool isOverEntry = TTypedEntries::IsQuestionOverEntry();
    const bool isForEntry = isOverEntry || TTypedEntries::IsEntry(QApplication::activeModalWidget());
    const auto time = quint32(key.timestamp());
    const bool isText = IsTyping(key);
    const QWidget* focused = QApplication::focusWidget();
    if (isText && !TakesText(focused, key.text()) &&
        (isOverEntry || qobject_cast<const QPushButton*>(focused))) {
        m_lastTyped = time;
        m_longestPause = isForEntry ? 5000 : 2000;
    } else if (isText || (key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down) ||
               key.key() == Qt::Key_Escape || !GoesOn(key)) {
        End();
    } else if (IsEnter(key.key()) && m_longestPause > pauseBehindEnter) {
        m_lastTyped = time;
        m_longestPause = pauseBehindEnter;
    }
    if (m_lastTyped != 0 && isForEntry)
        NoteLost(key);
    return m_lastTyped != 0;
}

void TBlindTyping::NoteLost(const QKeyEvent& key)
{
    const QString text = key.text();
    if (!text.isEmpty() && text.front().isPrint())
        m_lost += text;
    else if (!text.isEmpty() && !m_lost.isEmpty())
        lostEntries += std::exchange(m_lost, {});
}
