// TArvDbsNat: the connection to a catalogue database. It runs the engine, and reads and writes rows.
#pragma once

#include "database/driver.h"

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
// Implemented in a file a duty: connection.cpp, data_access.cpp, update_database.cpp.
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

    std::function<void()> OnConnect;  // it was opened or closed, or could not be opened
    bool ConnectEventsEnabled = true;
    TChangeHandler OnChange;
    bool NotifyChanges = true;
    TArvDbsQuery::TSkipRow OnSkipRow;  // hides rows of the main database
    bool ImportMode = false;           // rows keep their time stamps

    // Types of databases; driver_registry.h lists them. The message, in English, tells why one cannot be
    // used.
    static bool IsDatabaseTypeAvailable(const QString& typeName);
    static QString GetTypeUnavailableMessage(const QString& typeName);
    bool IsConfiguredTypeAvailable() const { return IsDatabaseTypeAvailable(m_config.GetDatabaseType()); }
    QString GetConfiguredTypeUnavailableMessage() const
    {
        return GetTypeUnavailableMessage(m_config.GetDatabaseType());
    }

    TArvConfig& GetConfig() const { return m_config; }
    TArvDbsDataBase& GetDataBase();  // that of the configured type, unless another was created
    const QString& GetDataBaseType() const { return m_typeName; }
    void CreateDriver(const QString& typeName);

    // Opening tells the user why it failed; ask IsConnected. It is an NqException when the program lacks what
    // the type needs. The user logs in once, and again when the login is refused.
    bool IsConnected() const { return m_driver && m_driver->IsConnected(); }
    virtual void SetConnected(bool open);
    void Reconnect();                   // with the login that is stored for the type, if there is one
    void LoginAs(const TLogin& login);  // with this one only
    void SetLoginFlag() { m_askLogin = true; }
    const TLogin& GetLogin() const { return m_login; }
    void FireConnectEvent() const;
    bool IsSameDataBase(TArvDbsNat& other) { return GetDataBase().IsSameDataBase(other.GetDataBase()); }

    // Levels may be nested: only the outermost one reaches the database. A commit that fails takes everything
    // back. Use TArvTransaction.
    void StartTransaction();
    void Commit();
    void Rollback();
    int GetTransactionCount() const { return m_transactionCount; }

    // Tables and fields
    bool TableExists(const QString& table) { return GetDataBase().TableExists(table); }
    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings = nullptr)  // replaces the old one
    {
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
    bool FitsFieldLength(const QString& text, const QString& table, const QString& field);

    // Queries, as the engine opens them
    TArvDbsQuery OpenTable(const QString& table, const QStringList& order = {}, int maxRows = 0);
    TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order = {});
    TArvDbsQuery OpenQueryLike(const QString& table, const TArvKey& patterns);
    TArvDbsQuery OpenRangeQuery(const QString& table, const TArvKey& lower, const TArvKey& upper,
                                const QStringList& order = {}, int maxRows = 0);
    TArvDbsQuery OpenSelect(const TSqlSelect& select);
    TArvDbsQuery OpenSqlQuery(const QString& sql, const TArvKey& parameters = {});

    // Records of both databases
    std::optional<TArvRecord> ReadRecord(const QString& table, const TArvKey& key);
    TArvRecords ReadRecords(const QString& table, const TArvKey& key);
    TArvRecords ReadRecordsLike(const QString& table, const TArvKey& patterns);
    TArvRecords ReadAllRecords(const QString& table);
    // With upper, letter case makes no difference.
    TArvRecords ReadRecordsBySelect(const QString& table, const TArvKey& key, bool upper = false);
    TArvRecords ReadRecordsLikeBySelect(const QString& table, const TArvKey& patterns, bool upper = false);
    bool RecordExists(const QString& table, const TArvKey& key);  // also one that is marked as deleted

    // The update database
    bool AttachUpdateDataBase(TArvConfig* config);  // none detaches it; false when it was not opened now
    bool IsUpdateDataBaseActive() const;
    TArvDbsNat* GetUpdateDataBase() const { return m_updateDataBase.get(); }
    std::optional<TArvRecord> ReadUpdateRecord(const QString& table, const TArvKey& key);
    TArvRecords ReadUpdateRecords(const QString& table, const TArvKey& key);

    // Writing
    void InsertRecord(const QString& table, const TArvRecord& record, QStringList* warnings = nullptr);
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record,
                      QStringList* warnings = nullptr);
    void DeleteRecords(const QString& table, const TArvKey& key);
    void DeleteRecordsLike(const QString& table, const TArvKey& patterns);
    void EmptyTable(const QString& table);
    void ExecuteUpdate(const TSqlFieldUpdate& update);
    void NotifyChange(TChange change, const QString& table, const TArvRecord& record,
                      const TArvKey& key) const;

    // Blobs. None when the row has none. Whoever stores one that is missing or too long gets false and a
    // warning, and the old one stays; without a file name it is cleared.
    std::optional<QByteArray> ReadBlob(const QString& table, const TArvKey& key, const QString& field,
                                       bool alsoUpdate = false);
    bool SaveBlobToFile(const QString& table, const TArvKey& key, const QString& field,
                        const QString& fileName, bool alsoUpdate = false);
    bool WriteBlob(const QString& table, const TArvKey& key, const QString& field, const QByteArray& data,
                   QStringList* warnings = nullptr);
    bool LoadBlobFromFile(const QString& table, const TArvKey& key, const QString& field,
                          const QString& fileName, QStringList* warnings = nullptr);

protected:
    static TArvRecords ReadRows(TArvDbsQuery query);
    TArvDbsNat& OwnerOfTable(const QString& table);  // the update database has the catalogue's tables

private:
    enum class TAskLogin : quint8
    {
        Never,
        WhenRefused,
        AtOnce
    };
    using TOpenQuery = std::function<TArvDbsQuery(TArvDbsNat& database)>;

    void Open(const TLogin& login, TAskLogin ask);
    void Close();
    std::optional<TLogin> Connect(const TLogin& login, TAskLogin ask);

    TArvDbsQuery WithRowFilter(TArvDbsQuery query) const;
    QString CutValue(const QString& table, const TArvField& field, QStringList* warnings);
    TArvKey CutKey(const QString& table, TArvKey key);
    TArvRecord ToStoredRecord(const QString& table, TArvRecord record, QStringList* warnings);
    TArvDbsNat& SourceOfUpdates(const QString& table);  // this one when there are none
    TArvRecords ReadUpdates(const QString& table, const TOpenQuery& open);
    TArvRecords ReadMerged(const QString& table, const TOpenQuery& open, bool dropsDeleted);

    TArvConfig& m_config;
    std::unique_ptr<TArvDbsDataBase> m_driver;
    QString m_typeName;
    TLogin m_login;  // the last one that worked
    bool m_askLogin = true;
    int m_transactionCount = 0;
    std::unique_ptr<TArvDbsNat> m_updateDataBase;
};

// TArvTransaction: one level of a transaction. What is not committed is rolled back.
class TArvTransaction
{
public:
    explicit TArvTransaction(TArvDbsNat& database) : m_database(&database) { database.StartTransaction(); }
    ~TArvTransaction();
    TArvTransaction(const TArvTransaction&) = delete;
    TArvTransaction& operator=(const TArvTransaction&) = delete;

    void Commit() { std::exchange(m_database, nullptr)->Commit(); }

private:
    TArvDbsNat* m_database;  // none when it is over
};
