// TArvDbsNat: the connection to a catalogue database. It runs the engine, and reads and writes rows.
#pragma once

#include "sql/driver.h"
#include "sql/row_memory.h"

enum class TChange : quint8
{
    BeforeInsert,
    AfterInsert,
    BeforeUpdate,
    AfterUpdate,
    BeforeDelete,
    AfterDelete
};

// An update database may lie over the main one: its rows replace those of the same key, come in addition or,
// marked as deleted, hide them. Who reads records sees both as one; queries and all that writes know the main
// database only. The user's own tables take no part in this.
//
// A value that is too long for its field is cut, and the warnings, if wanted, tell so.
//
// Implemented in a file a duty: connection.cpp, connection_data.cpp, connection_updates.cpp.
class TArvDbsNat
{
public:
    explicit TArvDbsNat(TArvConfig& config) : m_config(config) {}
    virtual ~TArvDbsNat() = default;
    TArvDbsNat(const TArvDbsNat&) = delete;
    TArvDbsNat& operator=(const TArvDbsNat&) = delete;

    // Deletions have no record, insertions no key.
    using TChangeHandler = std::function<void(TChange change, const QString& table, const TArvRecord& record,
                                              const TArvKey& key)>;

    std::function<void()> OnConnect;  // after each attempt to open, and after closing
    bool ConnectEventsEnabled = true;
    TChangeHandler OnChange;
    bool NotifyChanges = true;
    bool CreatingTables = false;          // others may want to leave the database alone meanwhile
    TArvDbsQuery::TSkipRow OnSkipRow;     // hides rows of the main database, in selects too
    std::function<bool()> IsSkipRowIdle;  // true: for now that hides nothing
    bool MaySkipRows() const { return OnSkipRow && !(IsSkipRowIdle && IsSkipRowIdle()); }
    bool ImportMode = false;  // rows keep their time stamps

    // The types of databases that driver_registry.h has, with their captions.
    static void ListDatabaseTypes(QStringList& names, QStringList& captions);
    static void ListLocalDatabaseTypes(QStringList& names, QStringList& captions);  // made of files
    // The message, in English, tells why a type cannot be used.
    static bool IsDatabaseTypeAvailable(const QString& typeName);
    static QString GetTypeUnavailableMessage(const QString& typeName);
    bool IsConfiguredTypeAvailable() const { return IsDatabaseTypeAvailable(m_config.GetDatabaseType()); }
    QString GetConfiguredTypeUnavailableMessage() const
    {
        return GetTypeUnavailableMessage(m_config.GetDatabaseType());
    }

    TArvConfig& GetConfig() const { return m_config; }
    TArvDbsDataBase& GetDataBase();  // the engine; made for the configured type if there is none
    const QString& GetDataBaseType() const { return m_engine->typeName; }
    bool IsLocal() const { return GetDataBaseType() == u"ADSTABLE"; }
    static bool IsNativeDatabaseType(const QString& typeName);  // not one of earlier catalogues
    bool IsNativeDatabaseTypeEx() const { return IsNativeDatabaseType(GetDataBaseType()); }
    void CreateDriver(const QString& typeName);

    // Opening tells the user why it failed; ask IsConnected. It is an NqException when the program lacks what
    // the type needs. The user logs in once, and again when the login is refused.
    bool IsConnected() const { return m_engine->driver && m_engine->driver->IsConnected(); }
    int ConnectionNumber() const { return m_connectionNumber; }  // another one each time it is opened
    virtual void SetConnected(bool open);
    void Open(TOpenFor purpose = TOpenFor::Use);
    void Reconnect(TOpenFor purpose = TOpenFor::Use);  // with the login that is stored for the type, if any
    void LoginAs(const TLogin& login);                 // never asks for another one
    void SetLoginFlag() { m_askLogin = true; }
    const TLogin& GetLogin() const { return m_login; }
    void SetLogin(const TLogin& login);  // for the next time it is opened; asks only when it is refused
    void FireConnectEvent() const;
    bool IsSameDataBase(TArvDbsNat& other) { return GetDataBase().IsSameDataBase(other.GetDataBase()); }

    // Levels may be nested: only the outermost one reaches the database. A commit that fails takes everything
    // back. So does a serious error, such as a full disk; then nothing can be written until the outermost
    // level has ended. Use TArvTransaction.
    void StartTransaction();
    void Commit();
    void Rollback();
    int GetTransactionCount() const { return m_engine->transactionCount; }

    // Tables and fields
    bool TableExists(const QString& table) { return GetDataBase().TableExists(table); }
    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings = nullptr)  // replaces the old one
    {
        m_rowMemory.Forget();
        GetDataBase().CreateTable(table, warnings);
    }
    QList<QStringList> ListIndexFields(const QString& table) { return GetDataBase().ListIndexFields(table); }
    std::optional<TFieldInfo> GetFieldInfo(const QString& table, const QString& field)
    {
        return GetDataBase().GetFieldInfo(table, field);
    }
    bool FieldExists(const QString& table, const QString& field) { return !!GetFieldInfo(table, field); }
    int GetTableRecordCount(const QString& table) { return GetDataBase().GetTableRecordCount(table); }
    QString TruncateToFieldLength(const QString& text, const QString& table, const QString& field,
                                  bool keepStart = true);
    // For a text that is being typed: whole while the server is away, since an error would stop the keys. Who
    // stores it is told.
    QString CutWhileTyping(const QString& text, const QString& table, const QString& field);
    bool FitsFieldLength(const QString& text, const QString& table, const QString& field);

    // How the engine writes names and values in its SQL, for those who write their own
    QString ToLowerCase(const QString& field) { return GetDataBase().GetSelectFieldName(field); }
    QString NormalizeText(const QString& table) { return GetDataBase().GetSelectTableName(table); }
    QString ToPersistString(const QString& text) { return GetDataBase().ToPersistString(text); }
    QString ToLikePattern(const QString& pattern) { return GetDataBase().ToLikePattern(pattern); }

    // Queries, as the engine opens them
    TArvDbsQuery OpenTable(const QString& table, const QStringList& order = {}, int maxRows = 0);
    TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order = {});
    TArvDbsQuery OpenStoredRows(const QString& table, const TArvKey& key);  // for writers: hides no row
    TArvDbsQuery OpenQueryLike(const QString& table, const TArvKey& patterns);
    TArvDbsQuery OpenRangeQuery(const QString& table, const TArvKey& lower, const TArvKey& upper,
                                const QStringList& order = {}, int maxRows = 0);
    TArvDbsQuery OpenSelect(const TSqlSelect& select);  // values that a field must equal are cut as keys are
    TArvDbsQuery OpenSqlQuery(const QString& sql, const TArvKey& parameters = {});
    QString ReadDisplayText(const TArvDbsQuery& query, const QString& field);  // the value as people read it

    // Records of both databases
    std::optional<TArvRecord> ReadRecord(const QString& table, const TArvKey& key);
    TArvRecords ReadRecords(const QString& table, const TArvKey& key);
    TArvRecords ReadRecordsLike(const QString& table, const TArvKey& patterns);
    TArvRecords ReadAllRecords(const QString& table);
    // The parameter "upper" makes letter case count for nothing.
    TArvRecords ReadRecordsBySelect(const QString& table, const TArvKey& key, bool upper = false);
    TArvRecords ReadRecordsLikeBySelect(const QString& table, const TArvKey& patterns, bool upper = false);
    // With a few questions to each database. Rows that only the update has stand behind the others.
    TArvRecords ReadRecordsWhere(const QString& table, const TSqlCondition& condition);
    bool RecordExists(const QString& table, const TArvKey& key);  // also one that is marked as deleted
    TRowMemory& GetRowMemory() { return m_rowMemory; }

    // The update database
    bool AttachUpdateDataBase(TArvConfig* config);  // none detaches it; false when it was not opened now
    bool IsUpdateDataBaseActive() const;
    TArvDbsNat* GetUpdateDataBase() const { return m_updateDataBase.get(); }
    TArvDbsNat& SourceOfUpdates(const QString& table);  // this one when there are none
    std::optional<TArvRecord> ReadUpdateRecord(const QString& table, const TArvKey& key);
    TArvRecords ReadUpdateRecords(const QString& table, const TArvKey& key);
    // Whether the update has such rows, or marks them as deleted. Written here, they would stay hidden.
    bool IsHeldByUpdate(const QString& table, const TArvKey& key);

    // Writing
    void InsertRecord(const QString& table, const TArvRecord& record, QStringList* warnings = nullptr);
    void InsertRecordWithBlob(const QString& table, const TArvRecord& record, const QString& field,
                              const QByteArray& data);
    void InsertRecords(const QString& table, const TArvRecords& records);  // a hundred or so, for imports
    // Inserts a hundred records or so, and changes those whose keys are there, without reading them. All have
    // the same fields. False, and nothing is written, when it takes a look at the stored rows: the engine may
    // want one, a value may be too long, the update may have the row, or somebody asks for notifications.
    bool MergeRecords(const QString& table, const TArvRecords& records);
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record,
                      QStringList* warnings = nullptr);
    // Updates one row that the caller has just read, for imports. Without a change, nothing is sent.
    void ChangeRecord(const QString& table, const TArvKey& key, const TArvRecord& stored,
                      const TArvRecord& record, QStringList* warnings = nullptr);
    void DeleteRecords(const QString& table, const TArvKey& key);
    void DeleteRecordsLike(const QString& table, const TArvKey& patterns);
    void EmptyTable(const QString& table);
    void ExecuteUpdate(const TSqlFieldUpdate& update);
    // Makes the table as it is described here, and copies the source's rows with their stamps and blobs.
    void CopyTableFrom(TArvDbsNat& source, const QString& table);
    void NotifyChange(TChange change, const QString& table, const TArvRecord& record,
                      const TArvKey& key) const;

    // Blobs: reading gives none when the row has none. Storing a missing file or too long a blob gives false
    // and a warning, and the old blob stays; without a file name it is cleared.
    std::optional<QByteArray> ReadBlob(const QString& table, const TArvKey& key, const QString& field,
                                       bool alsoUpdate = false);
    // The blobs of all rows that the key finds, by the value of another field; rows without one are left out.
    QHash<QString, QByteArray> ReadBlobs(const QString& table, const TArvKey& key, const QString& nameField,
                                         const QString& field)
    {
        return GetDataBase().ReadBlobs(table, CutKey(table, key), nameField, field);
    }
    QHash<QString, TBlobStart> ReadBlobStarts(const QString& table, const TArvKey& key,
                                              const QString& nameField, const QString& field, int length)
    {
        return GetDataBase().ReadBlobStarts(table, CutKey(table, key), nameField, field, length);
    }
    // Whole rows of the main database. The fields of blobs hold their bytes, a character each (toLatin1).
    TArvRecords ReadRecordsWithBlobs(const QString& table, const TArvKey& key);
    void UpdateRecordWithBlobs(const QString& table, const TArvKey& key, const TArvRecord& record,
                               QStringList* warnings = nullptr);
    // These rows take the places of those that have their keys, or come in addition.
    void ReplaceRecordsWithBlobs(const QString& table, const TArvRecords& records);
    bool SaveBlobToFile(const QString& table, const TArvKey& key, const QString& field,
                        const QString& fileName, bool alsoUpdate = false);
    bool WriteBlob(const QString& table, const TArvKey& key, const QString& field, const QByteArray& data,
                   QStringList* warnings = nullptr);
    bool LoadBlobFromFile(const QString& table, const TArvKey& key, const QString& field,
                          const QString& fileName, QStringList* warnings = nullptr);

    static TArvRecords ReadRows(TArvDbsQuery query);

protected:
    TArvKey CutKey(const QString& table, TArvKey key);
    TArvDbsNat& OwnerOfTable(const QString& table);  // the update database has the catalogue's tables

private:
    enum class TAskLogin : quint8
    {
        Never,
        WhenRefused,
        AtOnce
    };
    struct TEngine
    {
        std::unique_ptr<TArvDbsDataBase> driver;
        QString typeName;
        int transactionCount = 0;
    };
    using TOpenQuery = std::function<TArvDbsQuery(TArvDbsNat& database)>;

    void Open(const TLogin& login, TAskLogin ask, TOpenFor purpose = TOpenFor::Use);
    void Close();
    std::optional<TLogin> Connect(const TLogin& login, TAskLogin ask);

    TArvDbsQuery WithRowFilter(TArvDbsQuery query) const;
    QString CutValue(const QString& table, const TArvField& field, QStringList* warnings);
    void CutValues(TSqlCondition& condition, const TSqlSelect& select);
    TArvDbsDataBase& BeginWriting(const QString& table);  // before the lengths of its fields are asked for
    TArvRecord ToStoredRecord(const QString& table, TArvRecord record, QStringList* warnings);
    TArvRecords ToStoredRecords(const QString& table, const TArvRecords& records,
                                QStringList* warnings = nullptr);
    void ShareEngineWithUpdate();  // if both are open, and the same
    std::optional<TArvRecord> FindRecord(const QString& table, const TArvKey& key);
    TArvRecords ReadUpdates(const QString& table, const TOpenQuery& open);
    TArvRecords ReadMerged(const QString& table, const TArvKey& asked, const TOpenQuery& open,
                           bool dropsDeleted);

    TArvConfig& m_config;
    std::shared_ptr<TEngine> m_engine = std::make_shared<TEngine>();
    // An update database that is the main one: a connection of its own would wait for the other's locks.
    bool m_borrowsEngine = false;
    int m_connectionNumber = 0;
    TLogin m_login;  // the last one that worked
    bool m_askLogin = true;
    TRowMemory m_rowMemory;
    std::unique_ptr<TArvDbsNat> m_updateDataBase;
};

// TArvTransaction: one level of a transaction. What is not committed is rolled back.
//
// A transaction that reads before it writes names the tables that it will write: transaction(dbs, {NOTIZ}).
// It then waits for other writers at its start; once it has read, it can't wait for them and would fail.
class TArvTransaction
{
public:
    explicit TArvTransaction(TArvDbsNat& database) : m_database(&database) { database.StartTransaction(); }
    TArvTransaction(TArvDbsNat& database, const QStringList& writtenTables);
    ~TArvTransaction();
    TArvTransaction(const TArvTransaction&) = delete;
    TArvTransaction& operator=(const TArvTransaction&) = delete;

    void Commit() { std::exchange(m_database, nullptr)->Commit(); }

private:
    TArvDbsNat* m_database;  // none when it is over
};

// For long work with a window, which must not stand still while others write to these tables: until they have
// finished, the function is called many times a second. Null when it returns false. Its first call has a text
// for the user, the others have none.
std::unique_ptr<TArvTransaction> BeginWhenFree(TArvDbsNat& database, const QStringList& writtenTables,
                                               const std::function<bool(const QString& text)>& goesOn);
