// NqException: an error whose text is meant for the user.
#pragma once

#include <QString>
#include <source_location>
#include <stdexcept>

// The text may be a "!!" text; whoever shows it translates it. Our own mistakes are std::logic_error instead.
class NqException : public std::runtime_error
{
public:
    explicit NqException(const QString& text, std::source_location origin = std::source_location::current())
        : std::runtime_error(text.toStdString()),
          m_text(text),
          m_origin(origin)
    {}

    const QString& Text() const { return m_text; }
    const std::source_location& Origin() const { return m_origin; }  // for the log

private:
    QString m_text;
    std::source_location m_origin;
};
