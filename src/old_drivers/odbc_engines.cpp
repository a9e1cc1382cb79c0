/*
 * Adapts three server engines to ODBC data sources. Each constructor loads the stored settings,
 * and LoadSettings hands the server's own engine the part of them that it uses. ExamineServer and
 * GetColumnType let the shared base class do its work first and then add to its result or trim it.
 */
#include "old_drivers/odbc_engines.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"

#include <QScopeGuard>
#include <algorithm>

namespace {

bool IsLong(TDataType type)
{
    return type == TDataType::LongText || type == TDataType::Pictures || type == TDataType::Binary;
}

}  // namespace

TArvDbsDatabaseSQLMSQL::TArvDbsDatabaseSQLMSQL(TArvConfig& config) : TArvDbsDataBaseBDE(config)
{
    // While a base class is being constructed it can't reach this override, so each engine loads
    // its settings itself.
    TArvDbsDatabaseSQLMSQL::LoadSettings();
}

void TArvDbsDatabaseSQLMSQL::LoadSettings()
{
    m_source = TOdbcSettings::Load(Config(), TOdbcSettings::sqlServer);
    m_maxTransactionRows = m_source.maxTransactionRows;
    // Starts from defaults, so that loading again keeps nothing of the previous settings.
    m_settings = {};
    m_settings.persistStringType = m_source.persistStringType;  // decides on the types of columns
    ApplyStorageType(m_source.persistStringType);
}

void TArvDbsDatabaseSQLMSQL::ExamineServer()
{
    TArvDbsDataBaseBDE::ExamineServer();
    // The settings name the data source but no database, so the server is asked for it. Without an
    // answer the name is empty.
    m_settings.initialCatalog = Connection().AskAside("select db_name()").value_or(QString());
}

TArvDbsDatabaseSQLOracle::TArvDbsDatabaseSQLOracle(TArvConfig& config) : TArvDbsDataBaseBDE(config)
{
    TArvDbsDatabaseSQLOracle::LoadSettings();
}

void TArvDbsDatabaseSQLOracle::LoadSettings()
{
    m_source = TOdbcSettings::Load(Config(), TOdbcSettings::oracle);
    m_maxTransactionRows = m_source.maxTransactionRows;
    m_settings = {.alias = m_source.alias,
                  .tableSpace = m_source.tableSpace,
                  .specialUpdateMode = m_source.specialUpdateMode};
}

QString TArvDbsDatabaseSQLOracle::WithOwner(const QString& name) const
{
    // Oracle keeps names that were created without quotes in upper case.
    return WideUpperCase(TArvDbsDataBaseBDE::WithOwner(name));
}

QString TArvDbsDatabaseSQLOracle::GetColumnType(const TArvDataBaseField& field) const
{
    const QString type = TArvDbsDataBaseBDE::GetColumnType(field);
    // Everything from the first " DEFAULT" on is dropped: "CLOB DEFAULT ''" becomes "CLOB".
    return IsLong(field.DataType()) ? type.section(" DEFAULT", 0, 0) : type;  // without a default
}

TArvDbsDatabaseSQLMySql::TArvDbsDatabaseSQLMySql(TArvConfig& config)
    : TArvDbsDataBaseBDE(config, QString("QODBC"))
{
    TArvDbsDatabaseSQLMySql::LoadSettings();
}

void TArvDbsDatabaseSQLMySql::LoadSettings()
{
    m_source = TOdbcSettings::Load(Config(), TOdbcSettings::mySql);
    // The row limit isn't taken over: StartTransaction does nothing in this engine.
    m_settings = {};
    m_settings.persistStringType = m_source.persistStringType;
}

// The server may compare texts otherwise than the catalogue does, so memory looks at the rows again.
void TArvDbsDatabaseSQLMySql::ExamineServer()
{
    TArvDbsDataBaseBDE::ExamineServer();
    SetDialect(*SqlStatementClassForType(TOdbcSettings::mySql, false));
}

QString TArvDbsDatabaseSQLMySql::GetColumnType(const TArvDataBaseField& field) const
{
    // Only an empty default is removed, and only in this lower-case spelling; " default 0" would
    // stay.
    return TArvDbsDataBaseBDE::GetColumnType(field).remove(" default ''");
}
