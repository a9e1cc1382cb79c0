// TSqlConnection: a connection to a database through Qt Sql.
#pragma once

#include "database/query.h"

#include <QSqlDatabase>
#include <QSqlQuery>

// Values are always parameters, whose names are those in the text, with the colon. A query is read to its end
// at once, so it never stands in the way of others. What fails is an NqException with the database's own
// words; the SQL history then holds the statement with its values.
class TSqlConnection
{
public:
    explicit TSqlConnection(const QString& driver);  // as Qt names it
    ~TSqlConnection();
    TSqlConnection(const TSqlConnection&) = delete;

    void Open(const QString& database);
    void Close();
    bool IsOpen() const { return m_database.isOpen(); }
    QVariant Handle() const;  // of the database's own library

    void StartTransaction();
    void Commit();  // takes everything back when it fails
    void Rollback();

    void Execute(const QString& sql, const TArvKey& parameters = {});
    std::vector<TArvDbsQuery::TRow> ReadRows(const QString& sql, const TArvKey& parameters = {});
    TArvDbsQuery OpenQuery(const QString& sql, const TArvKey& parameters);  // with the columns it finds

    // The first value that is found, none when it is empty; and a statement that writes the data as ":Blob".
    std::optional<QByteArray> ReadBlob(const QString& sql, const TArvKey& parameters);
    void WriteBlob(const QString& sql, const TArvKey& parameters, const QByteArray& data);

private:
    struct TStatement
    {
        QString sql;
        QSqlQuery query;
    };

    QSqlQuery Prepare(const QString& sql);
    QSqlQuery Run(const QString& sql, const TArvKey& parameters);
    void Keep(const QString& sql, QSqlQuery query);  // ready to run again
    void CheckOpen() const;

    QString m_name;  // among the connections of Qt
    QSqlDatabase m_database;
    std::vector<TStatement> m_prepared;  // the oldest first
};
