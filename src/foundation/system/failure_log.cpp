#include "foundation/system/failure_log.h"

#include <QDebug>

void LogFailure(const QString& text) { qWarning().noquote() << text; }

void LogFailure(const std::exception& reason) { LogFailure(QString::fromUtf8(reason.what())); }

void LogFailure(const QString& whatFailed, const std::exception& reason)
{
    LogFailure(whatFailed + ": " + QString::fromUtf8(reason.what()));
}
