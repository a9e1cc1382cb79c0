// TBlindTyping: text on a button, or on a question that has come up behind an entry. The user looks
// elsewhere, and the Tabs and the Enter that follow would press whatever they meet.
#pragma once

#include <QStringList>

class QKeyEvent;

class TBlindTyping
{
public:
    // An arrow, Esc or a pause tells that he looks.
    bool Includes(const QKeyEvent& key);
    void End();
    // What was typed on a question over an entry since the last call, up to each Enter or Tab: it went
    // nowhere, and the user may not have heard it.
    static QStringList TakeLost();

private:
    void NoteLost(const QKeyEvent& key);

    quint32 m_lastText = 0;  // its time; 0 when the user looks
    QString m_lost;          // since the last Enter or Tab
};
