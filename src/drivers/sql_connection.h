// TSqlConnection: a connection to a database through Qt Sql.
#pragma once

#include "foundation/system/user_prompts.h"
#include "sql/query.h"

#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlQuery>
#include <QSqlRecord>

struct TSqlServer  // what a connection has to know when its database is on a server
{
    QString host = {};  // with ODBC, these three stand in the name of the database
    int port = -1;
    TLogin login = {};
    QString options = {};        // of Qt's driver
    QStringList session = {};    // the statements with which each connection begins
    QString probe = "select 1";  // fails only when the connection is lost
    QList<int> missingTableErrors = {};
    QList<int> loginErrors = {};  // the user or his password is wrong
    QList<int> lockErrors = {};   // others write to what the statement needs
    bool givesTextsAsBytes = false;
    bool quotesValues = false;  // its driver can. A read then takes one turn, where parameters take three
    // It takes several statements in one turn, and a select sees the same inside a transaction as outside. So
    // a transaction begins with its first lock or write, and one that only reads costs nothing.
    bool takesStatementsTogether = false;
};

// Values are always parameters, whose names are those in the text, with the colon. A query is read to its end
// at once, so it never stands in the way of others. What fails is an NqException with the database's own
// words; the SQL history then holds the statement with its values.
//
// A connection to a server that gets lost still counts as open. It takes its transaction with it; outside of
// one it is made anew by the next statement, and a select that met the loss is repeated. The same goes for a
// file that was on a medium.
class TSqlConnection
{
public:
    explicit TSqlConnection(const QString& driver);  // as Qt names it
    ~TSqlConnection();
    TSqlConnection(const TSqlConnection&) = delete;

    void SetServer(const TSqlServer& server);
    void Open(const QString& database);
    void Close();
    bool IsOpen() const { return m_isCut || m_database.isOpen(); }
    bool IsCut() const { return m_isCut; }
    bool IsLoginRefused() const;  // the last attempt to open it again has met that
    bool IsAnswering() const;     // asks the server, or looks for the file
    QVariant Handle() const;      // the connection object of the database's own library

    // Some errors end the transaction. An engine that can tell answers here, and the connection then refuses
    // to write, and to commit, until the rollback.
    std::function<bool()> HasLostTransaction;
    // A file can go with its medium. An engine of files tells whether the last error came from that, and
    // opens them again; while one is away, that fails.
    std::function<bool()> HasLostFile;
    std::function<QString()> DescribeLostFile;
    std::function<void()> OpenFilesAgain;
    // Convert all parameters, and all values read, for a database that doesn't store texts as they are.
    std::function<QString(const QString&)> ToStoredText;
    std::function<QString(const QString&)> FromStoredText;

    const QSqlError& LastError() const { return m_lastError; }  // none when the last statement worked
    bool LastErrorIs(int code) const;                           // by the database's own number
    bool WasKeptOut() const;                                    // the last statement, by others who write

    bool IsInTransaction() const { return m_isInTransaction; }
    void StartTransaction();
    // Takes everything back when it fails; TUnansweredCommit when nobody can tell. True when it has also run
    // the other statement, whose result doesn't matter.
    bool Commit(const QString& next = {});
    void CommitAndGoOn();  // when it fails, the transaction is lost
    void Rollback();

    void Execute(const QString& sql, const TArvKey& parameters = {});
    QString BeginWith(const QString& sql);  // gives the first value of a select that takes locks
    // The columns of blobs, if they are named, come as their bytes, a character each.
    std::vector<TArvDbsQuery::TRow> ReadRows(const QString& sql, const TArvKey& parameters = {},
                                             const QList<int>& blobs = {});
    // The query knows the names of its columns. Rows beyond the limit, if there is one, are not fetched.
    TArvDbsQuery OpenQuery(const QString& table, const QString& sql, const TArvKey& parameters,
                           int maxRows = 0);

    // The first value that is found, none when it is empty; and a statement that writes the data as ":Blob".
    std::optional<QByteArray> ReadBlob(const QString& sql, const TArvKey& parameters);
    // Blobs of the second column, by the text in the first one; empty blobs are left out.
    QHash<QString, QByteArray> ReadBlobs(const QString& sql, const TArvKey& parameters);
    void WriteBlob(const QString& sql, const TArvKey& parameters, const QByteArray& data)
    {
        WriteBlobs(sql, parameters, {{":Blob", data}});
    }
    void WriteBlobs(const QString& sql, const TArvKey& parameters, const QMap<QString, QByteArray>& blobs);

    // The columns that the statement finds; none when its table is missing, which is no error here.
    std::optional<QSqlRecord> RunIfTableExists(const QString& sql);
    // The first value, or none when it fails. Neither the history nor the last error know of it.
    std::optional<QString> AskAside(const QString& sql) const;
    QStringList PrimaryKeyOf(const QString& table);
    void ForgetStatements() { m_prepared.clear(); }  // they have room for the columns as they were

private:
    struct TStatement
    {
        QString sql;
        QSqlQuery query;
    };

    void EnsureOpen();
    void OpenAgain();
    void Begin();
    void PrepareToWrite();
    void NoteFailure(const QSqlError& error);
    QString Reason() const;  // of the last error
    template <typename TWork>
    auto RepeatWhenCut(const TWork& work, bool isHarmless);
    QString TextOf(const QVariant& value) const;
    void CheckCanWrite() const;
    [[noreturn]] void Throw(const QString& reason) const;  // as the kind that the last error is
    [[noreturn]] void Fail(const QSqlError& error);
    [[noreturn]] void Fail(const QSqlQuery& query, const QString& sql, const TArvKey& parameters);
    void BindAndRun(QSqlQuery& query, const QString& sql, const TArvKey& parameters);
    std::vector<TArvDbsQuery::TRow> TakeRows(QSqlQuery& query, const QString& sql, const TArvKey& parameters,
                                             int maxRows = 0, const QList<int>& blobs = {});
    QSqlQuery Prepare(const QString& sql);
    QSqlQuery Run(const QString& sql, const TArvKey& parameters);
    QSqlQuery RunUnprepared(const QString& sql, const TArvKey& parameters = {}, bool mayLackTable = false);
    bool HasBrokenOff(const QSqlQuery& query, const QString& sql) const;
    bool RunsUnprepared(const QString& sql, const TArvKey& parameters) const;
    QString WithValues(const QString& sql, const TArvKey& parameters) const;
    void Keep(const QString& sql, const TArvKey& parameters, QSqlQuery query);  // ready to run again

    QString m_name;  // among the connections of Qt
    QSqlDatabase m_database;
    std::optional<TSqlServer> m_server;
    bool m_isCut = false;
    QSqlError m_lastError;
    std::vector<TStatement> m_prepared;  // the oldest first
    bool m_isInTransaction = false;
    bool m_hasBegun = false;               // and the server knows of it
    std::optional<QString> m_lostBecause;  // the error that ended the transaction
};
