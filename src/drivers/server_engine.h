// TServerEngine: what the engines share whose database is on a server.
#pragma once

#include "drivers/sql_engine.h"
#include "foundation/system/errors.h"
#include "sql/stored_login.h"

#include <QDateTime>
#include <QDeadlineTimer>

// The server answers, but lacks the database.
class TMissingDatabase : public NqException
{
public:
    using NqException::NqException;
};

// Every write runs in a transaction, which keeps other writers out of its table until it ends.
//
// A table that is created does not replace the old one at once, because most servers would commit that. It
// is filled under a second name, which only this connection knows, and takes the old one's place with the
// commit. So the others read the old table until then, and it outlives errors and commits in between.
class TServerEngine : public TArvDbsDataBaseSQL
{
public:
    std::optional<TLogin> Connect(const TLogin& login, bool askLogin) override;
    void SetPurpose(TOpenFor purpose) override { m_purpose = purpose; }
    bool IsMissing() const override { return m_isMissing; }
    bool IsLoginRefused() const { return IsLoginUsed() && Connection().IsLoginRefused(); }
    std::optional<TLogin> LogInAgain();  // asks the user, and opens the lost connection
    void Disconnect() override;
    bool TableExists(const QString& table) const override;
    TNqPersistStringType GetPersistStringType() const override { return m_persistStringType; }
    QString ToPersistString(const QString& text) const override;
    QString FromPersistString(const QString& stored) const override;

    void Commit() override;
    void Rollback() override;
    TArvDbsQuery CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters) override;
    void BeginWriting(const QString& table) override;
    void BeginWritingAll(const QStringList& tables) override;
    QString ReadChangeMark(const QString& table) override;
    void SetWaitsForOthers(bool waits) override { m_waitsForOthers = waits; }

    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings) override;
    // The lines that would replace the table, for an administrator to run. Nothing is sent.
    QStringList GetCreateTableScript(const TArvDataBaseTable& table) const;

protected:
    int LockSeconds() const { return m_waitsForOthers ? 10 : 0; }  // how long a writer waits for another
    static constexpr int longTextLength = 1'000'000'000;

    struct TStorage
    {
        TNqPersistStringType configured = TNqPersistStringType::pstWideString;
        bool isUnicode = true;  // the columns are, whatever is configured
        bool blankForEmpty = false;
    };
    struct TReplacement
    {
        TArvDataBaseTable table;
        QString name;  // the names are in lower case, without an owner
        QString newName;
        QString oldName;  // where the old table may be put aside; it is dropped afterwards
        bool hasOld;
        QString mark = {};  // of the old table while it was locked; see MarkBeforeReplacing
    };

    TServerEngine(TArvConfig& config, const QString& driver, const TSqlDialect& dialect);

    virtual void LoadSettings() = 0;
    virtual bool IsLoginUsed() const { return true; }
    virtual std::optional<TLogin> AskLogin(const TLogin& suggested, const TLoginCheck& check) const = 0;
    // Throws TMissingDatabase, or makes the database when it is to be filled.
    virtual void OpenConnection(TSqlConnection& connection, const TLogin& login) const = 0;
    TOpenFor Purpose() const { return m_purpose; }
    virtual void ExamineServer() {}  // once it is connected
    void SetStorage(const TStorage& storage);

    // The following functions get table names as the server has them: in lower case, and without an owner.
    virtual QString WithOwner(const QString& name) const { return name; }
    virtual void LockTable(const QString& name) = 0;    // the table may be missing, or locked already
    virtual void LockTables(const QStringList& names);  // one after the other, so that nobody waits for ever
    virtual QString UnlockStatement(const QStringList&) const { return {}; }  // unless the commit does it
    [[noreturn]] static void RefuseLock();
    bool HasLocks() const { return !m_lockedTables.empty(); }
    virtual QString DropStatement(const QString& name) const { return "drop table " + WithOwner(name); }
    virtual QStringList CreateStatements(const TArvDataBaseTable& table, const QString& name) const = 0;
    virtual QString HashOf(const QString& column) const = 0;  // SQL for a number that can be summed up
    virtual QStringList CheckNewTable(const TArvDataBaseTable&) const { return {}; }  // warnings for the user
    virtual bool DoesCreatingCommit() const { return true; }
    // Changes with the rows of the table, which may be missing. For servers on which a commit in between lets
    // others write to it.
    virtual QString MarkBeforeReplacing(const QString&) { return {}; }
    virtual void ReplaceTables(const std::vector<TReplacement>& replacements) = 0;  // right before the commit

    static QString ServerName(const QString& table);
    QString CurrentName(const QString& table) const;  // the new table's, while it is being replaced
    QString GetSqlTableName(const QString& table) const override { return WithOwner(CurrentName(table)); }
    QString ToLikePattern(const QString& pattern) const override;
    virtual QString EscapeForLike(QChar character) const;  // with a backslash

    void Write(const QString& table, const std::function<void()>& write, int rowCount) override;
    // The columns of a table come with those of others: whoever needs one table soon needs more.
    using TColumnsOfTables = std::unordered_map<QString, std::vector<TFieldInfo>>;
    std::optional<std::vector<TFieldInfo>> TakeColumnsReadAhead(const QString& table) const;
    void KeepColumnsReadAhead(TColumnsOfTables columns) const;
    QStringList TablesToReadWith(const QString& table) const;  // begins with the given table

    void RefreshColumns(const QString& table) const override;
    bool WereColumnsStale(const QString& table) const override;
    void ForgetTables() override;

    int m_maxTransactionRows = 0;

private:
    static constexpr qint64 columnsLifetime = 60'000;  // milliseconds
    static constexpr qint64 readAheadLifetime = 10'000;

    void Open(const TLogin& login);
    void TryToCreateTable();
    void CheckPlace();
    void InTransaction(const std::function<void()>& work);
    void CountWrites(int rowCount);
    void MarkLockedTables();
    TSqlConnection& ConnectionForCreating();
    void CleanUpTransaction();

    QString m_driver;
    TLogin m_login;
    TOpenFor m_purpose = TOpenFor::Use;
    bool m_isMissing = false;
    QString m_refusal;  // of the last login that was tried
    QString m_place;    // as PlaceOnServer gives it, when the connection was opened
    QDateTime m_dateOfProject;
    bool m_waitsForOthers = true;
    TNqPersistStringType m_persistStringType = TNqPersistStringType::pstWideString;
    mutable QDeadlineTimer m_columnsExpire = QDeadlineTimer(columnsLifetime);
    mutable TColumnsOfTables m_columnsReadAhead;
    mutable QDeadlineTimer m_readAheadExpires;

    // The state of the open transaction
    int m_writeCount = 0;
    QStringList m_lockedTables;
    // Of the locked tables, from before the first commit in between; empty for those that this transaction
    // has written to
    QHash<QString, QString> m_marks;
    std::vector<TReplacement> m_replacements;
    QStringList m_tablesToDrop;  // when the transaction ends
    std::unique_ptr<TSqlConnection> m_secondConnection;
};

// Lists the fields of each index, from rows with the name of an index and one of its fields in their order.
QList<QStringList> GroupIndexFields(TArvDbsQuery rows, const QString& indexColumn,
                                    const QString& fieldColumn);
