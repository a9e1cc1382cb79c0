// THeldKeys: a held key comes from the display as releases and presses of the same moment. Qt takes such a
// press for a new one when it reads the release before the press has arrived: a held Del would delete row
// after row, a held Enter answer questions that nobody has seen, and a held Esc close window after window.
#pragma once

#include <QtGlobal>
#include <utility>

class QEvent;
class QObject;

class THeldKeys
{
public:
    // Sees all keys and shortcuts. True for what a held key must not do again.
    bool IsRepetition(const QObject& receiver, const QEvent& event);

private:
    std::pair<int, quint64> m_released;  // the key, and when
    quint64 m_pressedAt = 0;
    bool m_isHeld = false;
};
