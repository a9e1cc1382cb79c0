// The engines of earlier catalogues that reach their server by the name of an ODBC data source. Each is
// today's engine for that server, and says only what it does differently.
#pragma once

#include "drivers/mysql_engine.h"
#include "drivers/odbc.h"
#include "drivers/oracle_engine.h"
#include "drivers/sql_server_engine.h"
#include "old_drivers/odbc_settings.h"

// TArvDbsDataBaseBDE: what the engines over ODBC data sources share.
template <typename TServer>
class TArvDbsDataBaseBDE : public TServer
{
public:
    bool IsSameDataBase(const TArvDbsDataBase& other) const override
    {
        const auto* odbc = dynamic_cast<const TArvDbsDataBaseBDE*>(&other);
        return odbc && odbc->m_source.alias == m_source.alias &&
               odbc->m_source.tableSpace == m_source.tableSpace;
    }
    qint64 GetMaxBlobSize() const override { return 1'023'999; }

protected:
    explicit TArvDbsDataBaseBDE(TArvConfig& config, const auto&... driver) : TServer(config, driver...) {}

    bool IsLoginUsed() const override { return true; }
    std::optional<TLogin> AskLogin(const TLogin& suggested, const TLoginCheck& check) const override
    {
        return LoginDialogAlias(m_source.typeName, m_source.alias, suggested, check);
    }
    void OpenConnection(TSqlConnection& connection, const TLogin& login) const override
    {
        TSqlServer server = this->DescribeServer();
        server.options += odbcOptions;
        server.quotesValues = false;
        server.takesStatementsTogether = false;
        connection.SetServer(server);
        connection.Open(DataSourceConnectionText(m_source.alias, login) + MoreSettings());
    }

    virtual QString MoreSettings() const { return {}; }  // of the connection, for the ODBC driver
    virtual QString GetNewColumnName(const QString& field) const { return CheckFieldName(field); }
    // A line each, for the administrators who run the script.
    QString ColumnsClause(const TArvDataBaseTable& table) const override
    {
        QStringList lines;
        for (const TArvDataBaseField& field : table.fields)
            lines += GetNewColumnName(field.Name()) + u' ' + this->GetColumnType(field);
        QStringList keyFields;
        for (const QString& field : table.GetPrimaryKeyFields())
            keyFields += GetNewColumnName(field);
        if (!keyFields.isEmpty())
            lines += "primary key(" + keyFields.join(u',') + ")";
        return "(\n" + lines.join(" \n,") + ")";
    }

    TOdbcSettings m_source;
};

// "MSQL"
class TArvDbsDatabaseSQLMSQL final : public TArvDbsDataBaseBDE<TArvDbsDatabaseADOMSSQL>
{
public:
    explicit TArvDbsDatabaseSQLMSQL(TArvConfig& config);

protected:
    void LoadSettings() override;
    void ExamineServer() override;
    QString GetNewColumnName(const QString& field) const override { return GetSelectFieldName(field); }
    QString CollateClause() const override { return {}; }
};

// "Oracle"
class TArvDbsDatabaseSQLOracle final : public TArvDbsDataBaseBDE<TArvDbsDatabaseSQLOracleNative>
{
public:
    explicit TArvDbsDatabaseSQLOracle(TArvConfig& config);

protected:
    void LoadSettings() override;
    QString WithOwner(const QString& name) const override;
    QString GetColumnType(const TArvDataBaseField& field) const override;
};

// "MySQL". It has no transactions: what is written stays, also after a rollback.
class TArvDbsDatabaseSQLMySql final : public TArvDbsDataBaseBDE<TArvDbsDataBaseMySQLDAC>
{
public:
    explicit TArvDbsDatabaseSQLMySql(TArvConfig& config);

    void StartTransaction() override {}

protected:
    void LoadSettings() override;
    void ExamineServer() override;
    QString MoreSettings() const override { return "CONN_TIMEOUT=10;READ_TIMEOUT=30;WRITE_TIMEOUT=30;"; }
    QString GetColumnType(const TArvDataBaseField& field) const override;
};
