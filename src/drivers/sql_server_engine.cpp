#include "drivers/sql_server_engine.h"

#include "configuration/built_in_tables.h"
#include "drivers/odbc.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QScopeGuard>

namespace {

constexpr int invalidObjectError = 208;
constexpr int cannotDropError = 3701;
constexpr int wrongLoginError = 18456;
constexpr int lockTimeoutError = 1222;
constexpr int deadlockError = 1205;
constexpr int maxRowBytes = 8060;
constexpr int maxTextLength = 4000;
constexpr char firstCollation[] = "Latin1_General_BIN2";

// When texts are stored as bytes of UTF-8, the server can't tell the case of letters.
TSqlDialect Dialect(TNqPersistStringType type)
{
    TSqlDialect dialect =
        *SqlStatementClassForType(TSqlServerSettings::typeName, type != TNqPersistStringType::pstUTF8String);
    dialect.hasNamedParameters = true;  // Qt makes "?" of them
    return dialect;
}

// A lock that viewers agree on, so that readers need not wait for it. It belongs to the database.
QString LockName(const QString& table) { return "'arv." + table + u'\''; }

// The server's bits come as "1" or as "true".
bool IsSet(const QString& bit) { return bit == "1" || bit == "true"; }

}  // namespace

TArvDbsDatabaseADOMSSQL::TArvDbsDatabaseADOMSSQL(TArvConfig& config) : TArvDbsDataBaseADO(config, Dialect({}))
{
    TArvDbsDatabaseADOMSSQL::LoadSettings();
    // Some drivers begin a transaction with its first statement. Before the first lock, none can be lost.
    Connection().HasLostTransaction = [this] {
        const QString isLost =
            HasLocks() ? QString("@@trancount = 0") : "@@trancount = 0 and @@options & 2 = 0";
        return Connection().AskAside("select count(*) where " + isLost) == "1";
    };
}

void TArvDbsDatabaseADOMSSQL::LoadSettings()
{
    m_settings = TSqlServerSettings::Load(Config());
    m_maxTransactionRows = m_settings.maxTransactionRows;
    ApplyStorageType(m_settings.persistStringType);
}

void TArvDbsDatabaseADOMSSQL::ApplyStorageType(TNqPersistStringType type)
{
    SetDialect(Dialect(type));
    SetStorage({.configured = type, .isUnicode = false});
}

std::optional<TLogin> TArvDbsDatabaseADOMSSQL::AskLogin(const TLogin& suggested,
                                                        const TLoginCheck& check) const
{
    return LoginDialogServer(TranslateText("!!Microsoft SQL-Server über ADO"), m_settings.dataSource,
                             m_settings.initialCatalog, suggested, check);
}

QString TArvDbsDatabaseADOMSSQL::BuildConnectionText(const TLogin& login) const
{
    return SqlServerConnectionText(m_settings.dataSource, m_settings.initialCatalog,
                                   IsLoginUsed() ? std::optional(login) : std::nullopt);
}

QString TArvDbsDatabaseADOMSSQL::LockTimeout() const
{
    return "set lock_timeout " + QString::number(LockSeconds() * 1000);
}

TSqlServer TArvDbsDatabaseADOMSSQL::DescribeServer() const
{
    // Some drivers begin with a limit that cuts blobs. An error must not end the transaction by itself.
    return {.session = {LockTimeout() + "; set textsize 2147483647; set xact_abort off"},
            .missingTableErrors = {invalidObjectError, cannotDropError},
            .loginErrors = {wrongLoginError},
            .lockErrors = {lockTimeoutError, deadlockError}};
}

// With READ_COMMITTED_SNAPSHOT off, a click in one viewer waits until an import in another has ended. It can
// be switched on while nobody else uses the database, which is so when its tables are made.
void TArvDbsDatabaseADOMSSQL::ExamineServer()
{
    m_collation.clear();
    // Databases that were made elsewhere have the server's collation, for which "P10a" and "P10A" are one.
    TSqlDialect dialect = Dialect(m_settings.persistStringType);
    const QString collation = Connection().AskAside(SelectCollation()).value_or(QString());
    dialect.exactCollation = collation.isEmpty() || collation.contains("_BIN") ? "" : firstCollation;
    SetDialect(dialect);
    const auto doReadersWait = [this] {
        return Connection().AskAside("select is_read_committed_snapshot_on from sys.databases where "
                                     "database_id = db_id()") == "0";
    };
    m_readersWait = doReadersWait();
    if (!m_readersWait)
        return;
    Connection().AskAside("declare @change nvarchar(400) = 'alter database ' + quotename(db_name()) + "
                          "' set read_committed_snapshot on with no_wait'; exec (@change)");
    m_readersWait = doReadersWait();
}

bool TArvDbsDatabaseADOMSSQL::IsSameDataBase(const TArvDbsDataBase& other) const
{
    const auto* sqlServer = dynamic_cast<const TArvDbsDatabaseADOMSSQL*>(&other);
    return sqlServer && sqlServer->m_settings.dataSource == m_settings.dataSource &&
           sqlServer->m_settings.initialCatalog == m_settings.initialCatalog;
}

TArvDbsQuery TArvDbsDatabaseADOMSSQL::AskAboutDatabase(const QString& procedure) const
{
    return Connection().OpenQuery({}, "exec " + procedure + " :Name", {{":Name", m_settings.initialCatalog}});
}

QStringList TArvDbsDatabaseADOMSSQL::ListVersionInfo() const
{
    const QString version = Connection().ReadRows("select @@VERSION").at(0).at(0);
    const TArvDbsQuery database = AskAboutDatabase("sp_helpdb");
    QStringList info = {"VERSION=" + version,
                        "DB-Size=" + (database.Eof() ? QString() : database.ReadQueryField("db_size"))};
    if (m_readersWait)
        info += "READ_COMMITTED_SNAPSHOT=OFF";
    return info;
}

TReplicationInfo TArvDbsDatabaseADOMSSQL::GetReplicationInfo() const
{
    const TArvDbsQuery options = AskAboutDatabase("sp_helpreplicationdboption");
    return {.publishes = !options.Eof() && (IsSet(options.ReadQueryField("transpublish")) ||
                                            IsSet(options.ReadQueryField("mergepublish"))),
            .subscribes = !Connection().ReadRows("exec sp_helppullsubscription").empty()};
}

QList<QStringList> TArvDbsDatabaseADOMSSQL::ListIndexFields(const QString& table) const
{
    QList<QStringList> indexes;
    for (TArvDbsQuery rows = Connection().OpenQuery({}, "exec sp_helpindex '" + CurrentName(table) + "'", {});
         !rows.Eof(); rows.Next())
        indexes += WideUpperCase(rows.ReadQueryField("index_keys")).remove(u' ').split(u',');
    return indexes;
}

void TArvDbsDatabaseADOMSSQL::SetWaitsForOthers(bool waits)
{
    TArvDbsDataBaseADO::SetWaitsForOthers(waits);
    Connection().AskAside(LockTimeout());  // a connection that is lost begins with it anew
}

void TArvDbsDatabaseADOMSSQL::LockTable(const QString& name)
{
    const QString lock = LockName(name);
    const auto rows = Connection().ReadRows(
        "set nocount on; declare @result int = 0; if applock_mode('public', " + lock +
        ", 'Session') = 'NoLock' exec @result = sp_getapplock " + lock + ", 'Exclusive', 'Session', " +
        QString::number(LockSeconds() * 1000) + "; select @result");
    if (rows.at(0).at(0).toInt() < 0)
        RefuseLock();
}

QString TArvDbsDatabaseADOMSSQL::UnlockStatement(const QStringList& names) const
{
    QStringList calls;
    for (const QString& name : names)
        calls += "exec sp_releaseapplock " + LockName(name) + ", 'Session'";
    return calls.join("; ");
}

// Finds the collation of the catalogue's oldest table; no row without one. "nolock", since tables that
// another viewer is just creating would hold up the login.
QString TArvDbsDatabaseADOMSSQL::SelectCollation() const
{
    QStringList names;
    for (const TArvDataBaseTable& table : Config().GetDataBaseDescription()->tables)
        names += u'\'' + ServerName(table.Name()) + u'\'';
    return "select top 1 c.collation_name from sys.tables t with (nolock) "
           "join sys.columns c with (nolock) on c.object_id = t.object_id "
           "where c.collation_name is not null and t.name in (" +
           names.join(u',') + ") order by t.create_date";
}

// Tables can only be joined where their collations agree, so new ones follow those that are there. The first
// ones tell "P10a" from "P10A", as all other engines do.
QString TArvDbsDatabaseADOMSSQL::CollateClause() const
{
    if (!m_collation.isEmpty() || !IsConnected())  // not connected: for a script
        return " collate " + (m_collation.isEmpty() ? QString(firstCollation) : m_collation);
    const auto rows = Connection().ReadRows(SelectCollation());
    m_collation = rows.empty() ? QString(firstCollation) : rows[0][0];
    return " collate " + m_collation;
}

QStringList TArvDbsDatabaseADOMSSQL::CreateStatements(const TArvDataBaseTable& table,
                                                      const QString& name) const
{
    return QStringList("create table dbo." + name + u' ' + ColumnsClause(table)) +
           CreateIndexStatements(table, ServerName(table.Name()), name);
}

QStringList TArvDbsDatabaseADOMSSQL::CheckNewTable(const TArvDataBaseTable& table) const
{
    QStringList warnings;
    if (m_readersWait)
        warnings +=
            TranslateText("!!In dieser Datenbank ist READ_COMMITTED_SNAPSHOT ausgeschaltet. Wer liest, "
                          "wartet dort auf jeden, der schreibt.");
    // The many fields of an order are never all filled.
    if (table.Name() == BEST_H || table.Name() == BESTELL)
        return warnings;
    return warnings + CheckRowLength(table, maxRowBytes, m_settings.persistStringType);
}

void TArvDbsDatabaseADOMSSQL::ReplaceTables(const std::vector<TReplacement>& replacements)
{
    // The old tables go when the last reader is through with them, and a whole import depends on it.
    Connection().Execute("set lock_timeout 60000");
    const auto restore = qScopeGuard([this] { Connection().AskAside(LockTimeout()); });
    for (const TReplacement& replacement : replacements) {
        if (replacement.hasOld)
            Connection().Execute(DropStatement(replacement.name));
        Connection().Execute("exec sp_rename 'dbo." + replacement.newName + "', '" + replacement.name + "'");
    }
}

QString TArvDbsDatabaseADOMSSQL::GetColumnType(const TArvDataBaseField& field) const
{
    if (field.DataType() == TDataType::Binary)
        return "image";
    const QString national =
        m_settings.persistStringType == TNqPersistStringType::pstWideString ? "n" : QString();
    const bool isLong = field.DataType() == TDataType::LongText || field.DataType() == TDataType::Pictures ||
                        field.Length() > maxTextLength;
    return isLong ? national + "text" + CollateClause()
                  : national + "varchar(" + QString::number(field.Length()) + ')' + CollateClause() +
                        " not null DEFAULT ('')";
}

QString TArvDbsDatabaseADOMSSQL::IndexedColumn(const TArvDataBaseField& field, qsizetype columnCount) const
{
    return field.Length() > maxTextLength ? QString() : TArvDbsDataBaseADO::IndexedColumn(field, columnCount);
}

QString TArvDbsDatabaseADOMSSQL::EscapeForLike(QChar character) const
{
    return QStringView(u"%_[").contains(character) ? QString("[") + character + u']' : QString(character);
}
