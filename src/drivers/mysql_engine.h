// TArvDbsDataBaseMySQLDAC: the engine for MySQL and MariaDB, "MySQLNative".
#pragma once

#include "drivers/server_engine.h"
#include "drivers/server_settings.h"
#include "sql/blob_parts.h"

// Turns the work of the engine into SQL for the server, shaped by facts read from the server
// itself. OpenConnection uses m_settings and the answer of DescribeServer. ExamineServer then
// reads the packet limit, the storage engines and the collations of existing tables. New tables,
// index lengths and the largest blob follow from these, so until it has run they rest on the
// initial values below.
class TArvDbsDataBaseMySQLDAC : public TServerEngine, public TBlobsInParts
{
public:
    explicit TArvDbsDataBaseMySQLDAC(TArvConfig& config);

    bool IsSameDataBase(const TArvDbsDataBase& other) const override;
    QStringList ListVersionInfo() const override;
    QList<QStringList> ListIndexFields(const QString& table) const override;
    // A limit of 16'777'216 gives 16'677'216, which leaves room in the packet for the rest of the
    // statement.
    qint64 GetMaxBlobSize() const override { return m_maxPacketSize - 100'000; }
    QHash<QString, TBlobStart> ReadBlobStarts(const QString& table, const TArvKey& key,
                                              const QString& nameField, const QString& field,
                                              int length) override;
    // Only the part with start 0 also brings the length and SHA-256 of the whole blob. Without a
    // matching row the part is empty.
    TBlobPart ReadBlobPart(const QString& table, const TArvKey& key, const QString& field, qint64 start,
                           int length) override;
    QHash<QByteArray, qint64> ListBlobSizes(const QString& table, const QString& field) override;

    // False when some table of the catalogue holds 8-bit texts. New tables then do so too.
    bool IsUnicode() const { return m_isUnicode; }

protected:
    TArvDbsDataBaseMySQLDAC(TArvConfig& config, const QString& driver);

    void LoadSettings() override;
    std::optional<TLogin> AskLogin(const TLogin& suggested, const TLoginCheck& check) const override;
    virtual TSqlServer DescribeServer() const;
    void OpenConnection(TSqlConnection& connection, const TLogin& login) const override;
    void ExamineServer() override;

    void LockTable(const QString& name) override { LockTables({name}); }
    // Asks for the locks in list order within one select and stops at the first refusal: 0 means
    // all are held, 3 that the third was refused.
    void LockTables(const QStringList& names) override;
    QString HashOf(const QString& column) const override { return "crc32(" + column + ")"; }
    QString UnlockStatement(const QStringList& names) const override;
    QStringList CreateStatements(const TArvDataBaseTable& table, const QString& name) const override;
    QStringList CheckNewTable(const TArvDataBaseTable& table) const override;
    void ReplaceTables(const std::vector<TReplacement>& replacements) override;
    bool InsertsRowsTogether() const override { return m_createsInnoDb; }
    bool HasReplaceStatement() const override { return true; }
    // A row merged with equal values keeps its old t_stamp, unless the mark 'DEL' comes or goes.
    QString MergeClause(const QStringList& keyFields, const QStringList& fields) const override;

    QString GetColumnType(const TArvDataBaseField& field) const override;
    // With three columns each gets 768 / 3 = 256 characters, or 250 / 3 = 83 without InnoDB.
    QString IndexedColumn(const TArvDataBaseField& field, qsizetype columnCount) const override;
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;
    TColumnsOfTables ReadColumns(const QStringList& tables) const;  // of those that exist

    TMySqlSettings m_settings;

private:
    void ExamineCollations(const std::vector<TArvDbsQuery::TRow>& tables);  // name and collation
    void CreateDatabase(const TSqlServer& server) const;

    QString m_serverVersion;
    qint64 m_maxPacketSize = 1'023'999;
    bool m_hasInnoDb = true;
    bool m_createsInnoDb = true;
    bool m_isUnicode = true;
    // CreateStatements takes the character set from the part before the first underscore.
    QString m_collation = "utf8mb4_bin";  // of new tables
};
