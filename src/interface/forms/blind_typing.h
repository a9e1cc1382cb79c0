// TBlindTyping: text on a button, or on a question that has come up behind an entry. The user looks
// elsewhere, and the Tabs and the Enter that follow would press whatever they meet.
#pragma once

#include <QtGlobal>

class QKeyEvent;

class TBlindTyping
{
public:
    // An arrow, Esc or a pause tells that he looks.
    bool Includes(const QKeyEvent& key);
    void End() { m_lastText = 0; }

private:
    quint32 m_lastText = 0;  // its time; 0 when the user looks
};

bool IsQuestionOverEntry();
