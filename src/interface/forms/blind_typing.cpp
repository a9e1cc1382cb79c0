#include "interface/forms/blind_typing.h"

#include "interface/forms/keys_ahead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>

static QStringList lostEntries;

QStringList TBlindTyping::TakeLost() { return std::exchange(lostEntries, {}); }

void TBlindTyping::End()
{
    m_lastText = 0;
    m_lost.clear();
}

bool TBlindTyping::Includes(const QKeyEvent& key)
{
    const bool isOverEntry = TKeysAhead::IsQuestionOverEntry();
    const quint32 timeToLookUp = isOverEntry ? 5000 : 2000;
    const auto time = quint32(key.timestamp());
    const bool isText = IsTyping(key);
    const QWidget* focused = QApplication::focusWidget();
    if (isText && !HasField(focused) && (isOverEntry || qobject_cast<const QPushButton*>(focused)))
        m_lastText = time;
    else if (isText || (key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down) ||
             key.key() == Qt::Key_Escape || time - m_lastText > timeToLookUp)
        End();
    if (m_lastText != 0 && isOverEntry)
        NoteLost(key);
    return m_lastText != 0;
}

void TBlindTyping::NoteLost(const QKeyEvent& key)
{
    const QString text = key.text();
    if (!text.isEmpty() && text.front().isPrint())
        m_lost += text;
    else if (!text.isEmpty() && !m_lost.isEmpty())
        lostEntries += std::exchange(m_lost, {});
}
