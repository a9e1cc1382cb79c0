// The SQL statements that ran last in this program, so that a message can name the one that failed.
#pragma once

#include <QString>

void AddSqlHistory(const QString& sql);  // keeps the last 100
int CountSqlQuestions();                 // so far, without what an engine asks about its own files
QString GetLastSqlHistory();             // empty when there is none

// Puts the last statement into the global error cascade, in place of what was there.
void ReportLastSql();
