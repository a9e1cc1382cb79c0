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
    bool GoesOn(const QKeyEvent& key) const;  // with it
    // What was typed on a question over an entry or a page, or on a button of an entry, since the last call,
    // up to each Enter or Tab: it went nowhere, and the user may not have heard it.
    static QStringList TakeLost();

private:
    void NoteLost(const QKeyEvent& key);

    // The time of the last text, or of the first Enter behind it; 0 when the user looks
    quint32 m_lastTyped = 0;
    quint32 m_longestPause = 0;  // behind that; a longer one tells that he looks
    QString m_lost;              // since the last Enter or Tab
};
