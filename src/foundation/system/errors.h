// NqException: an error whose text is meant for the user.
#pragma once

#include <QString>
#include <stdexcept>

// The text may be a "!!" text; whoever shows it translates it. Our own mistakes are std::logic_error instead.
class NqException : public std::runtime_error
{
public:
    explicit NqException(const QString& text) : std::runtime_error(text.toStdString()), m_text(text) {}

    const QString& Text() const { return m_text; }

private:
    QString m_text;
};
