// TArvDbsDataBaseApollo: catalogues whose tables are dBASE files with Clipper's indexes, "APOLLO".
#pragma once

#include "old_drivers/nq_table.h"
#include "sql/driver.h"

#include <map>

// How the fields hold texts: in Windows-1252 or, for other versions of Windows, as hexadecimal digits.
struct TApolloCoding
{
    bool isHex = false;
    TNqPersistStringType type = TNqPersistStringType::pstUTF8String;  // of what the digits stand for

    QByteArray EncodeValue(const QString& text) const;
    QString DecodeValue(QByteArrayView stored) const;
};

struct TApolloFolders
{
    QString data;   // the catalogue's tables
    QString local;  // the user's own

    static TApolloFolders Read(const TArvConfig& config);
    // Reads the folders, and converts the settings of an older project, which has one folder.
    static TApolloFolders Load(TArvConfig& config);
    void Write(TArvConfig& config) const;
};

// The dBASE files limit the engine: it finds rows by the leading fields of an index only, and knows no SQL.
// A transaction can't be taken back: it only puts off the writing of indexes. Deleted rows stay in the file,
// and count, until there are a hundred of them.
class TArvDbsDataBaseApollo final : public TArvDbsDataBase
{
public:
    explicit TArvDbsDataBaseApollo(TArvConfig& config) : TArvDbsDataBase(config) {}

    std::optional<TLogin> Connect(const TLogin& login, bool askLogin) override;  // there is no login
    void Disconnect() override;
    bool IsConnected() const override { return m_isConnected; }
    bool IsSameDataBase(const TArvDbsDataBase& other) const override;
    bool HasSameCatalogue(const TArvDbsDataBase& other) const override;
    QStringList ListVersionInfo() const override { return {"VERSION=dBASE III"}; }
    TNqPersistStringType GetPersistStringType() const override { return m_coding.type; }
    QString ToPersistString(const QString& text) const override;
    QString FromPersistString(const QString& stored) const override;
    QString ToLikePattern(const QString& pattern) const override { return pattern; }
    QString GetSelectTableName(const QString& table) const override { return table; }
    QString GetSelectFieldName(const QString& field) const override { return field; }

    void StartTransaction() override;
    void Commit() override;
    void Rollback() override { Commit(); }
    void BeginWriting(const QString& table) override { RefreshColumns(table); }

    void CreateTable(const TArvDataBaseTable& table, QStringList* warnings) override;
    void CheckTable(const QString& table);  // packs it and makes its indexes anew
    QList<QStringList> ListIndexFields(const QString& table) const override;

    TArvDbsQuery OpenTable(const QString& table, const QStringList& order, int maxRows) override;
    TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order) override;
    TArvDbsQuery OpenQueryLike(const QString& table, const TArvKey& patterns) override;
    TArvDbsQuery OpenRangeQuery(const QString& table, const TArvKey& lower, const TArvKey& upper,
                                const QStringList& order, int maxRows) override;
    TArvDbsQuery CreateAbfrageSql(const TSqlSelect& select) override;
    TArvDbsQuery CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters) override;
    int GetTableRecordCount(const QString& table) override;  // with deleted rows
    QString ReadChangeMark(const QString& table) override;

    void InsertRecordWithBlob(const QString& table, const TArvRecord& record, const QString& field,
                              const QByteArray& data) override;
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record) override;
    void DeleteRecords(const QString& table, const TArvKey& key) override;
    void DeleteRecordsLike(const QString& table, const TArvKey& patterns) override;
    void EmptyTable(const QString& table) override;
    void UpdateSql(const TSqlFieldUpdate& update) override;

    // Blobs are found by any fields, not only by those of an index.
    std::optional<QByteArray> ReadBlob(const QString& table, const TArvKey& key,
                                       const QString& field) override;
    QHash<QString, QByteArray> ReadBlobs(const QString& table, const TArvKey& key, const QString& nameField,
                                         const QString& field) override;
    void WriteBlob(const QString& table, const TArvKey& key, const QString& field,
                   const QByteArray& data) override;

protected:
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;

private:
    struct TOpenTable
    {
        std::shared_ptr<TNqTable> table;
        QString mark;  // of its file, when it was opened or written here
    };
    using TTable = std::shared_ptr<TNqTable>;
    using TNumbers = std::vector<quint32>;

    QString FolderOf(const QString& table) const;
    QString PathOf(const QString& table) const { return FolderOf(table) + u'/' + table + ".DBF"; }
    TTable OpenDataset(const QString& table) const;  // NqException when there is none
    void ReleaseCachedQueries() const { m_tables.clear(); }

    std::vector<TNqTable::TValue> Encode(const TArvKey& key) const;
    TArvDbsQuery ReadRows(const TTable& table, const TNumbers& numbers, int maxRows) const;

    // The numbers of records that are not deleted
    TNumbers FindRecords(TNqTable& table, const TArvKey& key) const;
    TNumbers FindRecordsLike(TNqTable& table, const TArvKey& patterns) const;
    TNumbers FindRecordsByAnyFields(TNqTable& table, const TArvKey& key) const;

    void SetFields(TNqTable& table, QByteArray& bytes, const TArvRecord& record) const;
    void Delete(const TTable& table, const TNumbers& numbers);
    void DeleteAndPack(const TTable& table, const TNumbers& numbers);
    void FinishWriting(const TTable& table, bool haveKeysChanged = true);
    void Pack(const TTable& table);

    TApolloFolders m_folders;
    TApolloCoding m_coding;
    bool m_isConnected = false;
    bool m_isInTransaction = false;
    QStringList m_tablesToIndex;             // at the end of the transaction
    std::map<QString, int> m_deletedCounts;  // since this engine was made
    // Open tables: opening and sorting one takes long.
    mutable std::map<QString, TOpenTable> m_tables;
};
