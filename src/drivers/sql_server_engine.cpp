#include "drivers/sql_server_engine.h"

#include "configuration/built_in_tables.h"
#include "drivers/odbc.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

namespace {

constexpr int invalidObjectError = 208;
constexpr int cannotDropError = 3701;
constexpr int maxRowBytes = 8060;

TSqlDialect Dialect()
{
    TSqlDialect dialect = *SqlStatementClassForType(TSqlServerSettings::typeName, true);
    dialect.hasNamedParameters = true;  // Qt makes "?" of them
    return dialect;
}

// The server's bits come as "1" or as "true".
bool IsSet(const QString& bit) { return bit == "1" || bit == "true"; }

}  // namespace

TArvDbsDatabaseADOMSSQL::TArvDbsDatabaseADOMSSQL(TArvConfig& config) : TArvDbsDataBaseADO(config, Dialect())
{
    TArvDbsDatabaseADOMSSQL::LoadSettings();
    Connection().HasLostTransaction = [&connection = Connection()] {
        return connection.AskAside("select @@trancount") == "0";
    };
}

void TArvDbsDatabaseADOMSSQL::LoadSettings()
{
    m_settings = TSqlServerSettings::Load(Config());
    m_maxTransactionRows = m_settings.maxTransactionRows;
    SetStorage({.configured = m_settings.persistStringType, .isUnicode = false});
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
    return {.session = {LockTimeout(),
                        "set textsize 2147483647"},  // some drivers begin with a limit that cuts blobs
            .missingTableErrors = {invalidObjectError, cannotDropError}};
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
    return {"VERSION=" + version,
            "DB-Size=" + (database.Eof() ? QString() : database.ReadQueryField("db_size"))};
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
    Connection().RunIfTableExists("select top 1 1 from " + name + " with (tablockx, holdlock)");
}

QStringList TArvDbsDatabaseADOMSSQL::CreateStatements(const TArvDataBaseTable& table,
                                                      const QString& name) const
{
    return QStringList("create table dbo." + name + u' ' + ColumnsClause(table)) +
           CreateIndexStatements(table, ServerName(table.Name()), name);
}

QStringList TArvDbsDatabaseADOMSSQL::CheckNewTable(const TArvDataBaseTable& table) const
{
    // The many fields of an order are never all filled.
    if (table.Name() == BEST_H || table.Name() == BESTELL)
        return {};
    return CheckRowLength(table, maxRowBytes, m_settings.persistStringType);
}

void TArvDbsDatabaseADOMSSQL::ReplaceTables(const std::vector<TReplacement>& replacements)
{
    for (const TReplacement& replacement : replacements) {
        if (replacement.hasOld)
            Connection().Execute(DropStatement(replacement.name));
        Connection().Execute("exec sp_rename 'dbo." + replacement.newName + "', '" + replacement.name + "'");
    }
}

QString TArvDbsDatabaseADOMSSQL::GetColumnType(const TArvDataBaseField& field) const
{
    const QString national =
        m_settings.persistStringType == TNqPersistStringType::pstWideString ? "n" : QString();
    switch (field.DataType()) {
    case TDataType::Binary:
        return "image";
    case TDataType::LongText:
    case TDataType::Pictures:
        return national + "text";
    default:
        return national + "varchar(" + QString::number(field.Length()) + ") not null DEFAULT ('')";
    }
}

QString TArvDbsDatabaseADOMSSQL::EscapeForLike(QChar character) const
{
    return QStringView(u"%_[").contains(character) ? QString("[") + character + u']' : QString(character);
}
