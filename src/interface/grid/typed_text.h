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
        if (!GoesOn())
            m_began.start();
        m_text = GoesOn() ? m_text + typed : typed;
        m_lastTyped.start();
        return m_text;
    }
    const QString& Text() const { return m_text; }
    bool IsScanned() const  // asked right behind a key: nobody types so fast
    {
        constexpr qint64 slowest = 30;  // milliseconds for each key
        return m_text.size() > 2 && m_began.elapsed() <= slowest * (m_text.size() - 1);
    }
    void Forget() { m_lastTyped.invalidate(); }  // what is typed next begins anew

private:
    QString m_text;
    QElapsedTimer m_began;
    QElapsedTimer m_lastTyped;
};
