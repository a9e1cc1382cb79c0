#include "sql/sql_history.h"

#include "foundation/system/error_cascade.h"

static QStringList history;

void AddSqlHistory(const QString& sql)
{
    if (history.size() == 100)
        history.removeFirst();
    history += sql;
}

QString GetLastSqlHistory() { return history.isEmpty() ? QString() : history.last(); }

void ReportLastSql()
{
    GlobalErrorCascade().Clear();
    GlobalErrorCascade().AddError(GetLastSqlHistory());
    GlobalErrorCascade().AddError("Error at SQL");
}
