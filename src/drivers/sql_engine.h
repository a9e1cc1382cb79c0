// TArvDbsDataBaseSQL: what all engines share that speak SQL.
#pragma once

#include "drivers/sql_connection.h"
#include "sql/driver.h"
#include "sql/sql_dialect.h"

#include <span>

class TArvDbsDataBaseSQL : public TArvDbsDataBase
{
public:
    void Disconnect() override;
    bool IsConnected() const override { return m_connection->IsOpen(); }
    QString GetSelectTableName(const QString& table) const override { return GetSqlTableName(table); }
    QString GetSelectFieldName(const QString& field) const override;

    void StartTransaction() override { m_connection->StartTransaction(); }
    void Commit() override;
    void Rollback() override;

    TArvDbsQuery OpenTable(const QString& table, const QStringList& order, int maxRows) override;
    TArvDbsQuery OpenQuery(const QString& table, const TArvKey& key, const QStringList& order) override;
    TArvDbsQuery OpenQueryLike(const QString& table, const TArvKey& patterns) override;
    TArvDbsQuery OpenRangeQuery(const QString& table, const TArvKey& lower, const TArvKey& upper,
                                const QStringList& order, int maxRows) override;
    TArvDbsQuery CreateAbfrageSql(const TSqlSelect& select) override;
    TArvDbsQuery CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters) override;
    int GetTableRecordCount(const QString& table) override;

    void InsertRecordWithBlob(const QString& table, const TArvRecord& record, const QString& field,
                              const QByteArray& data) override;
    void InsertRecords(const QString& table, const TArvRecords& records) override;
    bool MergeRecords(const QString& table, const QStringList& keyFields,
                      const TArvRecords& records) override;
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record) override;
    void DeleteRecords(const QString& table, const TArvKey& key) override;
    void DeleteRecordsLike(const QString& table, const TArvKey& patterns) override;
    void EmptyTable(const QString& table) override;
    void UpdateSql(const TSqlFieldUpdate& update) override;

    std::optional<QByteArray> ReadBlob(const QString& table, const TArvKey& key,
                                       const QString& field) override;
    QHash<QString, QByteArray> ReadBlobs(const QString& table, const TArvKey& key, const QString& nameField,
                                         const QString& field) override;
    void WriteBlob(const QString& table, const TArvKey& key, const QString& field,
                   const QByteArray& data) override;
    TArvDbsQuery OpenQueryWithBlobs(const QString& table, const TArvKey& key) override;
    void UpdateRecordWithBlobs(const QString& table, const TArvKey& key, const TArvRecord& record) override;
    void ReplaceRecordsWithBlobs(const QString& table, const TArvRecords& records) override;

protected:
    TArvDbsDataBaseSQL(TArvConfig& config, const QString& driver, const TSqlDialect& dialect);

    virtual QString GetSqlTableName(const QString& table) const;  // as all statements write it
    virtual QString GetColumnType(const TArvDataBaseField& field) const = 0;
    // After a table was read, or could not be: whether its columns were out of date. They are forgotten then.
    virtual bool WereColumnsStale(const QString& table) const = 0;
    virtual void ForgetTables() { ForgetColumns(); }  // after a rollback, for example
    // Each statement that changes rows runs in here, beginning with its look at the columns.
    virtual void Write(const QString& table, const std::function<void()>& write, int rowCount = 1);
    virtual bool InsertsRowsTogether() const { return false; }  // and none of them when one fails
    virtual bool HasReplaceStatement() const { return false; }  // "replace into", for several rows
    // The end of an "insert" that changes these fields of the row that has its key, unless only the stamp is
    // new. Empty when the database has no such statement.
    virtual QString MergeClause(const QStringList& /*keyFields*/, const QStringList& /*fields*/) const
    {
        return {};
    }

    TSqlConnection& Connection() const { return *m_connection; }
    const TSqlDialect& GetDialect() const { return m_dialect; }
    void SetDialect(const TSqlDialect& dialect) { m_dialect = dialect; }
    QStringList GetKeyFields(const QString& table) const;
    // Whether an update would change nothing but the time stamp. Always false with long texts or blobs.
    bool ChangesOnlyStamp(const QString& table, const TArvKey& key, const TArvRecord& record);

    // The columns and the primary key, as "create table" lists them
    virtual QString ColumnsClause(const TArvDataBaseTable& table) const;
    // A "create index" for each index but the primary one, named by the prefix and its position.
    QStringList CreateIndexStatements(const TArvDataBaseTable& table, const QString& prefix,
                                      const QString& sqlTableName) const;
    // The column as "create index" names it in an index of so many columns; empty if it can't be in one.
    virtual QString IndexedColumn(const TArvDataBaseField& field, qsizetype) const
    {
        return GetSelectFieldName(field.Name());
    }

private:
    const std::vector<TFieldInfo>& ExistingColumns(const QString& table) const;    // NqException without any
    QString SelectFrom(const QString& table, const QList<int>& blobs = {}) const;  // with these columns
    TArvDbsQuery OpenRows(const QString& table, const QString& where, const TArvKey& parameters,
                          const QStringList& order, int maxRows = 0, bool withBlobs = false);
    void Update(const QString& table, const TArvKey& key, const TArvRecord& record, bool withBlobs);
    void InsertRows(const QString& table, std::span<const TArvRecord> records, const QString& mergeClause);
    void InsertWithBlobs(const QString& verb, const QString& table, std::span<const TArvRecord> records);
    TArvDbsQuery OpenSelect(const TSqlSelect& select);
    TArvDbsQuery WithCurrentColumns(const QString& table, const std::function<TArvDbsQuery()>& open);
    QString LikeClause(const QString& table, const TArvKey& patterns, TArvKey& parameters) const;
    TArvSqlStatement MakeStatement(const QStringList& aliases = {}) const;
    static TArvKey ParametersOf(const TArvSqlStatement& statement);
    static QStringList NamesOf(const std::vector<TFieldInfo>& columns);
    const QString& InsertStatement(const QString& table, const QStringList& columns, int rowCount = 1);

    std::shared_ptr<TSqlConnection> m_connection;  // also held by queries that still have blocks to read
    TSqlDialect m_dialect;
    struct
    {
        QString table;
        QStringList columns;
        int rowCount;
        QString sql;
    } m_lastInsert;
};

// Whether a row may belong to the select, as far as memory can tell. Engines whose SQL finds too much skip
// the others.
bool RecordMatchesSelect(const TArvDbsQuery& row, const TSqlSelect& select);
