#include "foundation/system/error_cascade.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/translation.h"

#include <algorithm>

void TNqError::SetText(const QString& text, const QStringList& detailLines)
{
    message = text;
    details = detailLines;
    time = QDateTime::currentDateTime();
}

void TNqError::SetNamedValues(const QString& text, const QStringList& names, const QStringList& values)
{
    QStringList lines;
    for (qsizetype i = 0; i < std::min(names.size(), values.size()); ++i)
        lines += " " + names[i] + " : " + values[i];
    SetText(text, lines);
}

QString TNqError::GetDetailsText() const { return JoinStrings(details, " ", true); }

QString TNqError::FormatLine(const QString& languageCode) const
{
    const QString language = languageCode.isEmpty() ? QString("EN") : languageCode;
    return time.toString("yyyy-MM-dd hh:mm:ss") + " " + TranslateText(message, language) + " " +
           GetDetailsText() + " ";
}

void TNqErrorCascade::AddError(const QString& message, const QStringList& details)
{
    m_errors.emplace_back().SetText(message, details);
}

void TNqErrorCascade::AddErrorWithContext(const QString& message, const QStringList& names,
                                          const QStringList& values)
{
    m_errors.emplace_back().SetNamedValues(message, names, values);
}

void TNqErrorCascade::AddErrors(const TNqErrorCascade& other)
{
    const std::vector<TNqError> added = other.m_errors;  // the other cascade may be this one
    m_errors.insert(m_errors.end(), added.begin(), added.end());
}

void TNqErrorCascade::AddTextLines(const QStringList& lines)
{
    for (const QString& line : lines)
        AddError(line);
}

TNqErrorCascade& GlobalErrorCascade()
{
    static TNqErrorCascade cascade;
    return cascade;
}
