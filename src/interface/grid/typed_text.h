// What is typed to search for a row: letters in quick succession belong together.
#pragma once

#include <QApplication>
#include <QElapsedTimer>

class TTypedText
{
public:
    bool GoesOn() const
    {
        return m_lastTyped.isValid() && !m_lastTyped.hasExpired(QApplication::keyboardInputInterval());
    }
    const QString& Add(const QString& typed)
    {
        m_text = GoesOn() ? m_text + typed : typed;
        m_lastTyped.start();
        return m_text;
    }
    const QString& Text() const { return m_text; }
    void Forget() { m_lastTyped.invalidate(); }  // what is typed next begins anew

private:
    QString m_text;
    QElapsedTimer m_lastTyped;
};
