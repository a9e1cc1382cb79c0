#include "drivers/oracle_engine.h"

#include "configuration/built_in_tables.h"
#include "drivers/odbc.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/connection.h"

#include <QScopeGuard>

namespace {

constexpr int noSuchTableError = 942;
constexpr int maxTextLength = 4000;

TSqlDialect Dialect()
{
    TSqlDialect dialect = *SqlStatementClassForType(TOracleSettings::typeName, true);
    dialect.likeSuffix = " escape '\\'";
    return dialect;
}

bool IsLongText(TDataType type) { return type == TDataType::LongText || type == TDataType::Pictures; }

}  // namespace

TArvDbsDatabaseSQLOracleNative::TArvDbsDatabaseSQLOracleNative(TArvConfig& config)
    : TArvDbsDataBaseADO(config, Dialect())
{
    TArvDbsDatabaseSQLOracleNative::LoadSettings();
    // For Oracle an empty text is null, which equals nothing.
    SetStorage({.configured = TNqPersistStringType::pstUTF8String, .blankForEmpty = true});
}

void TArvDbsDatabaseSQLOracleNative::LoadSettings()
{
    m_settings = TOracleSettings::Load(Config());
    m_maxTransactionRows = m_settings.maxTransactionRows;
}

std::optional<TLogin> TArvDbsDatabaseSQLOracleNative::AskLogin(const TLogin& suggested,
                                                               const TLoginCheck& check) const
{
    return LoginDialogAlias(TranslateText("!!Oracle SQL Direkt"), m_settings.alias, suggested, check);
}

QString TArvDbsDatabaseSQLOracleNative::BuildConnectionText(const TLogin& login) const
{
    return OracleConnectionText(m_settings.alias, login);
}

TSqlServer TArvDbsDatabaseSQLOracleNative::DescribeServer() const
{
    return {.session = {"alter session set nls_length_semantics = char"},  // else new columns count bytes
            .probe = "select 1 from dual",
            .missingTableErrors = {noSuchTableError}};
}

bool TArvDbsDatabaseSQLOracleNative::IsSameDataBase(const TArvDbsDataBase& other) const
{
    const auto* oracle = dynamic_cast<const TArvDbsDatabaseSQLOracleNative*>(&other);
    return oracle && oracle->m_settings.alias == m_settings.alias &&
           oracle->m_settings.tableSpace == m_settings.tableSpace;
}

QStringList TArvDbsDatabaseSQLOracleNative::ListVersionInfo() const
{
    // Not every user may see these views.
    const auto firstValue = [this](const QString& sql) {
        return Connection().AskAside(sql).value_or(QString());
    };
    return {"VERSION=" + firstValue("select banner from v$version"),
            "OCI-VERSION=" + firstValue("select client_version from v$session_connect_info where sid = "
                                        "sys_context('USERENV', 'SID')"),
            "OracleHome=" + qEnvironmentVariable("ORACLE_HOME")};
}

QList<QStringList> TArvDbsDatabaseSQLOracleNative::ListIndexFields(const QString& table) const
{
    const QString sql = "select * from ALL_IND_COLUMNS where TABLE_OWNER = :Owner and TABLE_NAME = :Name "
                        "order by COLUMN_POSITION";
    const TArvKey parameters = {{":Owner", WideUpperCase(m_settings.tableSpace)},
                                {":Name", WideUpperCase(CurrentName(table))}};
    return GroupIndexFields(Connection().OpenQuery({}, sql, parameters), "INDEX_NAME", "COLUMN_NAME");
}

// Columns of a fixed length fill their values with blanks.
QString TArvDbsDatabaseSQLOracleNative::AdjustDisplayText(const QString& value) const
{
    return TrimRightWide(value);
}

void TArvDbsDatabaseSQLOracleNative::UpdateRecord(const QString& table, const TArvKey& key,
                                                  const TArvRecord& record)
{
    const auto isLarge = [](const TFieldInfo& column) {
        return column.kind == TDataType::LongText || column.kind == TDataType::Binary;
    };
    if (!m_settings.specialUpdateMode || key.empty() || std::ranges::any_of(GetColumns(table), isLarge))
        TArvDbsDataBaseADO::UpdateRecord(table, key, record);
    else if (!ChangesOnlyStamp(table, key, record))
        DeleteAndInsert(table, key, record);
}

// All of it or nothing, also in a transaction that goes on after an error.
void TArvDbsDatabaseSQLOracleNative::DeleteAndInsert(const QString& table, const TArvKey& key,
                                                     const TArvRecord& record)
{
    const auto replaceRows = [&] {
        const int maxRows = std::exchange(m_maxTransactionRows, 0);  // no commit in between
        const auto restore = qScopeGuard([&] { m_maxTransactionRows = maxRows; });
        TArvRecords rows = TArvDbsNat::ReadRows(OpenQuery(table, key, {}));
        Connection().Execute("savepoint arv_update");
        try {
            DeleteRecords(table, key);
            for (int row = 0; row < rows.Count(); ++row) {
                for (int i = 0; i < record.FieldCount(); ++i)
                    rows.GetRecord(row).SetValue(record.GetField(i).Name(), record.GetField(i).value);
                InsertRecord(table, rows.GetRecord(row));
            }
        } catch (const NqException&) {
            Connection().Execute("rollback to savepoint arv_update");
            throw;
        }
    };
    Write(table, replaceRows, 1);
}

QString TArvDbsDatabaseSQLOracleNative::WithOwner(const QString& name) const
{
    return m_settings.tableSpace.isEmpty() ? name : CheckTableName(m_settings.tableSpace) + u'.' + name;
}

void TArvDbsDatabaseSQLOracleNative::LockTable(const QString& name)
{
    Connection().RunIfTableExists("lock table " + WithOwner(name) + " in exclusive mode " +
                                  (LockSeconds() > 0 ? "wait " + QString::number(LockSeconds()) : "nowait"));
}

QStringList TArvDbsDatabaseSQLOracleNative::CreateStatements(const TArvDataBaseTable& table,
                                                             const QString& name) const
{
    const QString owned = WithOwner(name);
    const QString ofReaders = IsUserDataTable(table.Name()) ? QString("all") : "select";
    return QStringList("create table " + owned + u' ' + ColumnsClause(table)) +
           CreateIndexStatements(table, owned, owned) +
           QStringList{"grant all on " + owned + " to TELLMAR_ARV_USER_WRITE",
                       "grant " + ofReaders + " on " + owned + " to TELLMAR_ARV_USER_READONLY"};
}

// Each step commits. They are sent as one block, which the server finishes even if the viewer is killed.
void TArvDbsDatabaseSQLOracleNative::ReplaceTables(const std::vector<TReplacement>& replacements)
{
    QStringList steps;
    for (const auto& [table, name, newName, oldName, hasOld] : replacements) {
        if (hasOld)
            steps += "alter table " + WithOwner(name) + " rename to " + oldName;
        steps += "alter table " + WithOwner(newName) + " rename to " + name;
        if (hasOld)
            steps += DropStatement(oldName);  // frees the names of its indexes
        for (int position = 0; position < table.IndexCount(); ++position)
            if (const QString number = QString::number(position);
                !table.IsPrimaryIndex(table.GetIndex(position)))
                steps += "alter index " + WithOwner(newName) + number + " rename to " + name + number;
    }
    Connection().Execute("begin execute immediate '" + steps.join("'; execute immediate '") + "'; end;");
}

QString TArvDbsDatabaseSQLOracleNative::GetColumnType(const TArvDataBaseField& field) const
{
    if (field.DataType() == TDataType::Binary)
        return "BLOB";
    const bool isLong = IsLongText(field.DataType());
    const QString type = isLong && m_settings.useCLob
                             ? QString("CLOB")
                             : "varchar(" + QString::number(isLong ? maxTextLength : field.Length()) + ")";
    return type + " DEFAULT ' ' not null";
}

std::vector<TFieldInfo> TArvDbsDatabaseSQLOracleNative::LoadFieldInfo(const QString& table) const
{
    std::vector<TFieldInfo> columns = TArvDbsDataBaseADO::LoadFieldInfo(table);
    const auto description = Config().GetDataBaseDescription();
    for (TFieldInfo& column : columns) {
        const TArvDataBaseField* field = description->FindField(table, column.name);
        if (column.length == maxTextLength && field && IsLongText(field->DataType()))
            column.kind = TDataType::LongText;
    }
    return columns;
}
