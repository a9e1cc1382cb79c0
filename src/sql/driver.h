// TArvDbsDataBase: what a database engine can do. TArvDbsNat is the only one who talks to it.
#pragma once

#include "configuration/config.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "sql/query.h"
#include "sql/sql_model.h"

#include <unordered_map>

enum class TNqPersistStringType : quint8  // how an engine stores texts
{
    pstString,      // Windows-1252
    pstUTF8String,  // the bytes of UTF-8
    pstWideString   // Unicode
};

QString NqPersistStringTypeToString(TNqPersistStringType type);
TNqPersistStringType StringToNqPersistStringType(const QString& name);  // NqException for an unknown one

struct TFieldInfo  // a column as the database has it
{
    QString name;  // in upper case
    TDataType kind = TDataType::Text;
    int length = 0;       // in characters; 0 for blobs
    int keyPosition = 0;  // in the primary key, from 1; 0 for all others
};

struct TBlobStart
{
    QByteArray bytes;
    qint64 size = 0;  // of the whole blob

    bool operator==(const TBlobStart&) const = default;
};

struct TReplicationInfo  // whether the server exchanges the rows of this database with others
{
    bool publishes = false;
    bool subscribes = false;
};

// A commit that the server has not answered: the rows may have been stored. To write them again could store
// them twice.
class TUnansweredCommit : public NqException
{
public:
    using NqException::NqException;
};

// The server doesn't answer any more. Later it may.
class TConnectionCut : public NqException
{
public:
    using NqException::NqException;
};

// Another viewer is writing there. Later it may go well.
class TKeptOut : public NqException
{
public:
    using NqException::NqException;
};

// What a database on a server is opened for. Files make no difference.
enum class TOpenFor : quint8
{
    Use,
    Looking,  // a server that lacks the database is no error: the login is kept, and nothing is open
    Filling   // makes a missing one, and refuses a login that may not create tables
};

// Names are those of the catalogue, in upper case; each engine writes them in its own way. Whatever fails is
// an NqException; the SQL history names the statement.
class TArvDbsDataBase
{
public:
    explicit TArvDbsDataBase(TArvConfig& config) : m_config(config) {}
    virtual ~TArvDbsDataBase() = default;

    // The login that worked; nothing when the user cancelled. An engine without a login returns it as it is.
    virtual std::optional<TLogin> Connect(const TLogin& login, bool askLogin) = 0;
    virtual void SetPurpose(TOpenFor) {}              // before Connect
    virtual bool IsMissing() const { return false; }  // as the server has answered to Connect
    virtual void Disconnect() = 0;
    virtual bool IsConnected() const = 0;
    virtual bool IsSameDataBase(const TArvDbsDataBase& other) const = 0;  // whether both share tables
    virtual bool HasSameCatalogue(const TArvDbsDataBase& other) const { return IsSameDataBase(other); }
    virtual QStringList ListVersionInfo() const = 0;  // NAME=value
    virtual TNqPersistStringType GetPersistStringType() const { return TNqPersistStringType::pstWideString; }
    // Texts as the columns hold them, whose lengths count this form.
    virtual QString ToPersistString(const QString& text) const { return text; }
    virtual QString FromPersistString(const QString& stored) const { return stored; }
    // How many of the column's characters a text takes.
    virtual qsizetype GetStoredLength(const TFieldInfo&, const QString& text) const
    {
        return ToPersistString(text).size();
    }
    // A value as people read it, without what the columns of this database add to it.
    virtual QString AdjustDisplayText(const QString& value) const { return value; }
    virtual QString ToLikePattern(const QString& pattern) const = 0;     // from one with * and ?
    virtual QString GetSelectTableName(const QString& table) const = 0;  // as a select writes it
    virtual QString GetSelectFieldName(const QString& field) const = 0;
    virtual TReplicationInfo GetReplicationInfo() const { return {}; }
    virtual QString GetStoredPassword() const { return {}; }  // of the tables, and of the documents with them

    virtual void StartTransaction() = 0;  // not nested
    virtual void Commit() = 0;            // takes everything back when it fails
    virtual void Rollback() = 0;
    // Brings the table's columns up to date. In a transaction, it first waits for others who write there, and
    // keeps them out until the end; the table need not exist. All that writes begins with it.
    virtual void BeginWriting(const QString& table) = 0;
    // Off: to write to a table where another viewer writes fails at once. For work that timers repeat.
    virtual void SetWaitsForOthers(bool) {}

    // A server is not asked again for a table that was there within the last minute.
    virtual bool TableExists(const QString& table) const;
    // Replaces one of its name, which stays when the new one fails.
    virtual void CreateTable(const TArvDataBaseTable& table, QStringList* warnings) = 0;
    virtual QList<QStringList> ListIndexFields(const QString& table) const = 0;
    // The columns of a table are read once and remembered. A table that does not exist has none.
    const std::vector<TFieldInfo>& GetColumns(const QString& table) const;
    std::optional<TFieldInfo> GetFieldInfo(const QString& table, const QString& field) const;

    // Without an order, rows come in that of the primary key. A limit of 0 is none.
    virtual TArvDbsQuery OpenTable(const QString& table, const QStringList& order, int maxRows) = 0;
    virtual TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order) = 0;
    virtual TArvDbsQuery OpenQueryLike(const QString& table, const TArvKey& patterns) = 0;  // with * and ?
    virtual TArvDbsQuery OpenRangeQuery(const QString& table, const TArvKey& lower, const TArvKey& upper,
                                        const QStringList& order, int maxRows) = 0;
    virtual TArvDbsQuery CreateAbfrageSql(const TSqlSelect& select) = 0;
    virtual TArvDbsQuery CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters) = 0;
    virtual int GetTableRecordCount(const QString& table) = 0;
    // A text that changes when others write to the table. It may also change without that.
    virtual QString ReadChangeMark(const QString& table) = 0;

    // An empty key is refused: EmptyTable is there for that. Fields that the table lacks are passed over, and
    // so are blobs.
    void InsertRecord(const QString& table, const TArvRecord& record)
    {
        InsertRecordWithBlob(table, record, {}, {});
    }
    virtual void InsertRecordWithBlob(const QString& table, const TArvRecord& record, const QString& field,
                                      const QByteArray& data) = 0;
    // Inserts each record as InsertRecord does, with the same errors. A server may take them all at once.
    virtual void InsertRecords(const QString& table, const TArvRecords& records);
    // Inserts each record, or changes the row that has its key, unless only the stamp is new. All records
    // have the same fields. False, and nothing is written, if the engine can't, or the table has another key.
    virtual bool MergeRecords(const QString&, const QStringList& /*keyFields*/, const TArvRecords&)
    {
        return false;
    }
    virtual void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record) = 0;
    // Updates one row that the caller has read, and in which something is new.
    virtual void ChangeRecord(const QString& table, const TArvKey& key, const TArvRecord& record)
    {
        UpdateRecord(table, key, record);
    }
    virtual void DeleteRecords(const QString& table, const TArvKey& key) = 0;
    virtual void DeleteRecordsLike(const QString& table, const TArvKey& patterns) = 0;
    virtual void EmptyTable(const QString& table) = 0;
    virtual void UpdateSql(const TSqlFieldUpdate& update) = 0;

    virtual qint64 GetMaxBlobSize() const { return 2147483647; }
    virtual std::optional<QByteArray> ReadBlob(const QString& table, const TArvKey& key,
                                               const QString& field) = 0;
    // The blobs of all rows that the key finds, by the value of another field; rows without one are left out.
    virtual QHash<QString, QByteArray> ReadBlobs(const QString& table, const TArvKey& key,
                                                 const QString& nameField, const QString& field) = 0;
    // The same, but no more than so many bytes of each. An engine that can't read these alone reads all.
    virtual QHash<QString, TBlobStart> ReadBlobStarts(const QString& table, const TArvKey& key,
                                                      const QString& nameField, const QString& field,
                                                      int length);
    virtual void WriteBlob(const QString& table, const TArvKey& key, const QString& field,
                           const QByteArray& data) = 0;

protected:
    TArvConfig& Config() const { return m_config; }

    // Texts, long texts and blobs, in the order of the table; none when there is no such table.
    virtual std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const = 0;
    // Forgets the columns if others may have changed the table. Engines that can tell cheaply forget less.
    virtual void RefreshColumns(const QString& table) const { m_columns.erase(table); }
    void ForgetColumns() const { m_columns.clear(); }

public:  // What a server may do in one turn. The others do it step by step, or leave the blobs out.
    virtual void BeginWritingAll(const QStringList& tables)
    {
        for (const QString& table : tables)
            BeginWriting(table);
    }
    // The fields of blobs hold their bytes, a character each (toLatin1).
    virtual TArvDbsQuery OpenQueryWithBlobs(const QString& table, const TArvKey& key)
    {
        return OpenQuery(table, key, {});
    }
    virtual void UpdateRecordWithBlobs(const QString& table, const TArvKey& key, const TArvRecord& record)
    {
        UpdateRecord(table, key, record);
    }
    virtual void ReplaceRecordsWithBlobs(const QString& table, const TArvRecords& records)
    {
        InsertRecords(table, records);
    }

private:
    std::vector<TFieldInfo> LoadColumns(const QString& table) const;

    TArvConfig& m_config;
    mutable std::unordered_map<QString, std::vector<TFieldInfo>> m_columns;
};

// Whether a record would change only the time stamp of the stored row. A mark of deletion is a change.
bool HasNothingNew(const TArvRecord& stored, const TArvRecord& record);

const TArvKey& CheckKey(const TArvKey& key);  // NqException for an empty one, which would mean every row

// Warnings for the user when a new table has fields that are too long for the database.
QStringList CheckRowLength(const TArvDataBaseTable& table, int limit, TNqPersistStringType type);
QStringList CheckFieldLengths(const TArvConfig& config, const TArvDataBaseTable& table, int limit);
