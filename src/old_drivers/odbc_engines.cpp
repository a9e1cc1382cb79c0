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
    TArvDbsDatabaseSQLMSQL::LoadSettings();
}

void TArvDbsDatabaseSQLMSQL::LoadSettings()
{
    m_source = TOdbcSettings::Load(Config(), TOdbcSettings::sqlServer);
    m_maxTransactionRows = m_source.maxTransactionRows;
    m_settings = {};
    m_settings.persistStringType = m_source.persistStringType;  // decides on the types of columns
    SetStorage({.configured = m_source.persistStringType, .isUnicode = false});
}

void TArvDbsDatabaseSQLMSQL::ExamineServer()
{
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
    m_settings = {.alias = m_source.alias, .tableSpace = m_source.tableSpace};
}

QString TArvDbsDatabaseSQLOracle::WithOwner(const QString& name) const
{
    return WideUpperCase(TArvDbsDataBaseBDE::WithOwner(name));
}

QString TArvDbsDatabaseSQLOracle::GetColumnType(const TArvDataBaseField& field) const
{
    const QString type = TArvDbsDataBaseBDE::GetColumnType(field);
    return IsLong(field.DataType()) ? type.section(u' ', 0, 0) : type;  // without a default
}

void TArvDbsDatabaseSQLOracle::UpdateRecord(const QString& table, const TArvKey& key,
                                            const TArvRecord& record)
{
    const bool isReplaced = m_source.specialUpdateMode && !key.empty() &&
                            std::ranges::none_of(GetColumns(table), IsLong, &TFieldInfo::kind);
    if (!isReplaced)
        TArvDbsDataBaseBDE::UpdateRecord(table, key, record);
    else if (!ChangesOnlyStamp(table, key, record))
        DeleteAndInsert(table, key, record);
}

// All of it or nothing, also in a transaction that goes on after an error.
void TArvDbsDatabaseSQLOracle::DeleteAndInsert(const QString& table, const TArvKey& key,
                                               const TArvRecord& record)
{
    Write(table, [&] {
        const int maxRows = std::exchange(m_maxTransactionRows, 0);  // no commit in between
        const auto restore = qScopeGuard([&] { m_maxTransactionRows = maxRows; });
        std::vector<TArvRecord> rows;
        for (TArvDbsQuery query = OpenQuery(table, key, {}); !query.Eof(); query.Next())
            rows.push_back(query.ReadQueryRecord());
        Connection().Execute("savepoint arv_update");
        try {
            DeleteRecords(table, key);
            for (TArvRecord& row : rows) {
                for (int i = 0; i < record.FieldCount(); ++i)
                    row.SetValue(record.GetField(i).Name(), record.GetField(i).value);
                InsertRecord(table, row);
            }
        } catch (const NqException&) {
            Connection().Execute("rollback to savepoint arv_update");
            throw;
        }
    });
}

TArvDbsDatabaseSQLMySql::TArvDbsDatabaseSQLMySql(TArvConfig& config)
    : TArvDbsDataBaseBDE(config, QString("QODBC"))
{
    TArvDbsDatabaseSQLMySql::LoadSettings();
}

void TArvDbsDatabaseSQLMySql::LoadSettings()
{
    m_source = TOdbcSettings::Load(Config(), TOdbcSettings::mySql);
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
    return TArvDbsDataBaseBDE::GetColumnType(field).remove(" default ''");
}
