// TScriptedOdbc: stands in for the ODBC driver while it lives. It notes the statements that are sent, and
// answers those that it is told.
#pragma once

#include <QSqlDatabase>
#include <QSqlRecord>

struct TScriptedOdbc
{
    struct TAnswer
    {
        QString beginning;  // of the statements that get it; the first that fits counts
        QSqlRecord columns = {};
        QList<QStringList> rows = {};
        QString errorCode = {};  // when they fail, or their rows can't be read
    };

    TScriptedOdbc();
    ~TScriptedOdbc();

    void Answer(const QString& beginning, const QStringList& columns, const QList<QStringList>& rows);
    QStringList TakeStatements() { return std::exchange(statements, {}); }

    QList<TAnswer> answers;
    QStringList keyFields;   // of every table
    QStringList statements;  // each with " <- " and its values, if it has some
    QString connectionText;
};
