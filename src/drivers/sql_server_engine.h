// TArvDbsDatabaseADOMSSQL: the engine for Microsoft SQL Server, "ADOMSSQL".
#pragma once

#include "drivers/ado_engine.h"
#include "drivers/server_settings.h"

class TArvDbsDatabaseADOMSSQL : public TArvDbsDataBaseADO
{
public:
    explicit TArvDbsDatabaseADOMSSQL(TArvConfig& config);
    ~TArvDbsDatabaseADOMSSQL() override { Connection().HasLostTransaction = {}; }  // queries may outlive it

    bool IsSameDataBase(const TArvDbsDataBase& other) const override;
    QStringList ListVersionInfo() const override;
    TReplicationInfo GetReplicationInfo() const override;
    QList<QStringList> ListIndexFields(const QString& table) const override;
    void SetWaitsForOthers(bool waits) override;

protected:
    void LoadSettings() override;
    bool IsLoginUsed() const override { return !m_settings.useNTSecurity; }
    std::optional<TLogin> AskLogin(const TLogin& suggested, const TLoginCheck& check) const override;
    QString BuildConnectionText(const TLogin& login) const override;
    TSqlServer DescribeServer() const override;
    void ExamineServer() override;

    void LockTable(const QString& name) override;
    QString UnlockStatement(const QStringList& names) const override;
    QString HashOf(const QString& column) const override
    {
        return "cast(checksum(" + column + ") as bigint)";
    }
    QString DropStatement(const QString& name) const override { return "drop table dbo." + name; }
    QStringList CreateStatements(const TArvDataBaseTable& table, const QString& name) const override;
    QStringList CheckNewTable(const TArvDataBaseTable& table) const override;
    bool DoesCreatingCommit() const override { return false; }
    void ReplaceTables(const std::vector<TReplacement>& replacements) override;

    QString GetColumnType(const TArvDataBaseField& field) const override;
    QString IndexedColumn(const TArvDataBaseField& field, qsizetype columnCount) const override;
    QString EscapeForLike(QChar character) const override;

    void ApplyStorageType(TNqPersistStringType type);
    virtual QString CollateClause() const;  // of new columns

    TSqlServerSettings m_settings;

private:
    QString LockTimeout() const;
    QString SelectCollation() const;
    TArvDbsQuery AskAboutDatabase(const QString& procedure) const;

    bool m_readersWait = false;   // for writers: READ_COMMITTED_SNAPSHOT is off
    mutable QString m_collation;  // of new columns, once it is known
};
