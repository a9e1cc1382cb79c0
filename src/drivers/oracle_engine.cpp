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
constexpr int wrongLoginError = 1017;
constexpr int busyError = 54;
constexpr int lockTimeoutError = 30006;
constexpr int deadlockError = 60;
constexpr int readOnlyTableError = 12081;     // while another viewer replaces the table
constexpr int changedMeanwhileError = 20001;  // our own
constexpr int maxTextLength = 4000;           // in characters, and in bytes of UTF-8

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
    // New columns must count characters, not bytes. And a logon trigger may have set an order that differs
    // from that of the comparisons; tables that are read in blocks would then lose rows.
    const QString settings = "nls_length_semantics = char nls_sort = binary nls_comp = binary";
    return {.options = "NarrowTexts;",  // Oracle would convert the column, and read the whole table
            .session = {"alter session set " + settings},
            .probe = "select 1 from dual",
            .missingTableErrors = {noSuchTableError},
            .loginErrors = {wrongLoginError},
            .lockErrors = {busyError, lockTimeoutError, deadlockError, readOnlyTableError,
                           changedMeanwhileError}};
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

qsizetype TArvDbsDatabaseSQLOracleNative::GetStoredLength(const TFieldInfo& column, const QString& text) const
{
    if (column.length > maxTextLength)  // a CLOB
        return text.size();
    return std::max(text.size(), text.toUtf8().size() - maxTextLength + column.length);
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

// Put together by the server, since drivers write long numbers in different ways.
QString TArvDbsDatabaseSQLOracleNative::MarkBeforeReplacing(const QString& table)
{
    if (!TableExists(table))
        return {};
    const QString stamps =
        GetFieldInfo(table, KATALOG::T_STAMP) ? QString(" || ' ' || sum(ora_hash(t_stamp))") : QString();
    return Connection().ReadRows("select count(*)" + stamps + " from " + GetSqlTableName(table)).at(0).at(0);
}

// Each step commits, and frees all locks, as commits in between have done. So another viewer that has waited
// may have written to an old table, or still do so: from the first step on, none of them can be changed any
// more, and they are compared with what they were when their rows were copied.
// After an error, everything goes back to its place. It is sent as one block, which the server finishes even
// if the viewer is killed.
void TArvDbsDatabaseSQLOracleNative::ReplaceTables(const std::vector<TReplacement>& replacements)
{
    const auto run = [](const QString& sql) { return "execute immediate '" + sql + "'; "; };
    const auto tolerate = [](const QString& step) {
        return "begin " + step + "exception when others then null; end; ";
    };
    QString compare;
    QString replace;
    QString putBack;
    QString cleanUp;
    for (const TReplacement& replacement : replacements) {
        const auto& [table, name, newName, oldName, hasOld, mark] = replacement;
        const QString alter = "alter table " + WithOwner(name);
        putBack += tolerate(run(alter + " rename to " + newName));  // fails unless the new one stands there
        if (hasOld) {
            compare += run(alter + " read only") + "if mark_of('" + WithOwner(name) + "') <> '" + mark +
                       "' then raise_application_error(-" + QString::number(changedMeanwhileError) + ", '" +
                       name + "'); end if; ";
            replace += run(alter + " rename to " + oldName);
            putBack += tolerate(run("alter table " + WithOwner(oldName) + " rename to " + name)) +
                       tolerate(run(alter + " read write"));
            cleanUp += tolerate(run(DropStatement(oldName)));  // frees the names of its indexes
        }
        replace += run("alter table " + WithOwner(newName) + " rename to " + name);
        for (int position = 0; position < table.IndexCount(); ++position)
            if (const QString number = QString::number(position);
                !table.IsPrimaryIndex(table.GetIndex(position)))
                cleanUp += tolerate(
                    run("alter index " + WithOwner(newName) + number + " rename to " + name + number));
    }
    // Tables of old catalogues may lack the time stamp.
    const QString markOf = "function mark_of(name varchar2) return varchar2 is mark varchar2(99); begin "
                           "execute immediate 'select count(*) || '' '' || sum(ora_hash(t_stamp)) from ' || "
                           "name into mark; return mark; "
                           "exception when others then execute immediate 'select count(*) from ' || name "
                           "into mark; return mark; end; ";
    Connection().Execute(
        "declare " + markOf + "begin " + tolerate(run("alter session set ddl_lock_timeout = 10")) + "begin " +
        compare + replace + "exception when others then " + putBack + "raise; end; " + cleanUp + "end;");
}

QString TArvDbsDatabaseSQLOracleNative::GetColumnType(const TArvDataBaseField& field) const
{
    if (field.DataType() == TDataType::Binary)
        return "BLOB";
    const bool isLong = IsLongText(field.DataType());
    const bool isClob = isLong ? m_settings.useCLob : field.Length() > maxTextLength;
    const int length = isLong ? maxTextLength : field.Length();
    return (isClob ? QString("CLOB") : "varchar(" + QString::number(length) + " char)") +
           " DEFAULT ' ' not null";
}

QString TArvDbsDatabaseSQLOracleNative::IndexedColumn(const TArvDataBaseField& field,
                                                      qsizetype columnCount) const
{
    return field.Length() > maxTextLength ? QString() : TArvDbsDataBaseADO::IndexedColumn(field, columnCount);
}

std::vector<TFieldInfo> TArvDbsDatabaseSQLOracleNative::LoadFieldInfo(const QString& table) const
{
    std::vector<TFieldInfo> columns = TArvDbsDataBaseADO::LoadFieldInfo(table);
    if (columns.empty())
        return columns;
    // The driver may tell the length in bytes.
    const QString owner = m_settings.tableSpace.isEmpty()
                              ? QString("user")
                              : u'\'' + WideUpperCase(m_settings.tableSpace) + u'\'';
    for (const QStringList& row : Connection().ReadRows(
             "select column_name, char_length from all_tab_columns where char_length > 0 and owner = " +
             owner + " and table_name = '" + WideUpperCase(CurrentName(table)) + u'\''))
        if (const auto column = std::ranges::find(columns, row[0], &TFieldInfo::name);
            column != columns.end() && column->kind == TDataType::Text)
            column->length = row[1].toInt();
    const auto description = Config().GetDataBaseDescription();
    for (TFieldInfo& column : columns) {
        const TArvDataBaseField* field = description->FindField(table, column.name);
        if (column.length == maxTextLength && field && IsLongText(field->DataType()))
            column.kind = TDataType::LongText;
    }
    return columns;
}
