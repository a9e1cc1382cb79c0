/*
 * Turns an error into text for Qt's warning log, written without quotes; an NqException,
 * recognised by its dynamic type, also gets the file and line where it arose.
 */
#include "foundation/system/failure_log.h"

#include "foundation/system/errors.h"

#include <QDebug>

// The text of an error, with the place where it arose, if it knows that.
static QString Describe(const std::exception& reason)
{
    const QString text = QString::fromUtf8(reason.what());
    const auto* error = dynamic_cast<const NqException*>(&reason);
    if (!error)
        return text;
    // Only the part after the last "/src/" is kept: "/x/src/foundation/a.cpp" becomes
    // "foundation/a.cpp".
    const QString file = QString::fromUtf8(error->Origin().file_name()).section("/src/", -1);
    return text + " (" + file + u':' + QString::number(error->Origin().line()) + u')';
}

void LogFailure(const QString& text) { qWarning().noquote() << text; }

void LogFailure(const std::exception& reason) { LogFailure(Describe(reason)); }

void LogFailure(const QString& whatFailed, const std::exception& reason)
{
    LogFailure(whatFailed + ": " + Describe(reason));
}
