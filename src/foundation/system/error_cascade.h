// TNqErrorCascade: errors that belong together, such as those of one failed SQL statement.
#pragma once

#include <QDateTime>
#include <QStringList>
#include <vector>

struct TNqError
{
    QString message;  // may be a "!!" text
    QStringList details;
    QDateTime time;

    void Clear() { *this = {}; }
    void SetText(const QString& text, const QStringList& detailLines = {});
    void SetNamedValues(const QString& text, const QStringList& names, const QStringList& values);
    QString GetDetailsText() const;
    QString FormatLine(const QString& languageCode) const;  // for a log; no code stands for English
};

class TNqErrorCascade
{
public:
    void AddError(const QString& message, const QStringList& details = {});
    void AddErrorWithContext(const QString& message, const QStringList& names, const QStringList& values);
    void AddErrors(const TNqErrorCascade& other);
    void AddTextLines(const QStringList& lines);  // an error for each line
    void Clear() { m_errors.clear(); }

    int Count() const { return int(m_errors.size()); }
    const TNqError& GetError(int index) const { return m_errors.at(size_t(index)); }

private:
    std::vector<TNqError> m_errors;
};

TNqErrorCascade& GlobalErrorCascade();  // the one that database engines fill
