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

    // Some errors end the transaction. An engine that can tell answers here, and the connection then refuses
    // to write, and to commit, until the rollback.
    std::function<bool()> HasLostTransaction;

    bool IsInTransaction() const { return m_isInTransaction; }
    void StartTransaction();
    void Commit();  // takes everything back when it fails
    void Rollback();

    void Execute(const QString& sql, const TArvKey& parameters = {});
    std::vector<TArvDbsQuery::TRow> ReadRows(const QString& sql, const TArvKey& parameters = {});
    // With the columns that it finds.
    TArvDbsQuery OpenQuery(const QString& table, const QString& sql, const TArvKey& parameters);

    // The first value that is found, none when it is empty; and a statement that writes the data as ":Blob".
    std::optional<QByteArray> ReadBlob(const QString& sql, const TArvKey& parameters);
    void WriteBlob(const QString& sql, const TArvKey& parameters, const QByteArray& data);

private:
    struct TStatement
    {
        QString sql;
        QSqlQuery query;
    };

    void CheckIsOpen() const;  // Qt has no words for that error
    void CheckCanWrite() const;
    [[noreturn]] void Fail(const QSqlQuery& query, const QString& sql, const TArvKey& parameters);
    void BindAndRun(QSqlQuery& query, const QString& sql, const TArvKey& parameters);
    std::vector<TArvDbsQuery::TRow> TakeRows(QSqlQuery& query, const QString& sql, const TArvKey& parameters);
    QSqlQuery Prepare(const QString& sql);
    QSqlQuery Run(const QString& sql, const TArvKey& parameters);
    void Keep(const QString& sql, QSqlQuery query);  // ready to run again

    QString m_name;  // among the connections of Qt
    QSqlDatabase m_database;
    std::vector<TStatement> m_prepared;  // the oldest first
    bool m_isInTransaction = false;
    std::optional<QString> m_lostBecause;  // the error that ended the transaction
};
