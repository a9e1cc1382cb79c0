/*
 * Keeps the latest statements in one list for the whole program, from which the error report takes
 * the newest.
 */
#include "sql/sql_history.h"

#include "foundation/system/error_cascade.h"

static QStringList history;
// Goes on counting when old entries are dropped: 150 selects leave 100 entries.
static int questions = 0;

void AddSqlHistory(const QString& sql)
{
    if (history.size() == 100)
        history.removeFirst();
    history += sql;
    if (!sql.startsWith("pragma"))
        ++questions;
}

int CountSqlQuestions() { return questions; }

QString GetLastSqlHistory() { return history.isEmpty() ? QString() : history.last(); }

void ReportLastSql()
{
    GlobalErrorCascade().Clear();
    GlobalErrorCascade().AddError(GetLastSqlHistory());
    GlobalErrorCascade().AddError("Error at SQL");
}
