// TArvDbsDatabaseSQLOracleNative: the engine for Oracle, "OracleNative".
#pragma once

#include "drivers/ado_engine.h"
#include "drivers/server_settings.h"

class TArvDbsDatabaseSQLOracleNative : public TArvDbsDataBaseADO
{
public:
    explicit TArvDbsDatabaseSQLOracleNative(TArvConfig& config);

    bool IsSameDataBase(const TArvDbsDataBase& other) const override;
    QStringList ListVersionInfo() const override;
    QList<QStringList> ListIndexFields(const QString& table) const override;
    QString AdjustDisplayText(const QString& value) const override;
    qsizetype GetStoredLength(const TFieldInfo& column, const QString& text) const override;
    void UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record) override;

protected:
    void LoadSettings() override;
    std::optional<TLogin> AskLogin(const TLogin& suggested, const TLoginCheck& check) const override;
    QString BuildConnectionText(const TLogin& login) const override;
    TSqlServer DescribeServer() const override;

    QString WithOwner(const QString& name) const override;
    void LockTable(const QString& name) override;
    QString HashOf(const QString& column) const override { return "ora_hash(" + column + ")"; }
    QStringList CreateStatements(const TArvDataBaseTable& table, const QString& name) const override;
    QString MarkBeforeReplacing(const QString& table) override;
    void ReplaceTables(const std::vector<TReplacement>& replacements) override;

    QString GetColumnType(const TArvDataBaseField& field) const override;
    QString IndexedColumn(const TArvDataBaseField& field, qsizetype columnCount) const override;
    std::vector<TFieldInfo> LoadFieldInfo(const QString& table) const override;

    TOracleSettings m_settings;

private:
    void DeleteAndInsert(const QString& table, const TArvKey& key, const TArvRecord& record);
};
