#include "drivers/mysql_engine.h"

#include "configuration/built_in_tables.h"
#include "drivers/sql_clauses.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QUuid>
#include <algorithm>

namespace {

constexpr int unknownDatabaseError = 1049;
constexpr int databaseExistsError = 1007;
constexpr int accessDeniedError = 1045;
constexpr int lockTimeoutError = 1205;
constexpr int deadlockError = 1213;
constexpr int unknownTableError = 1051;
constexpr int noSuchTableError = 1146;
// Lengths in characters, of four bytes each
constexpr int maxTextLength = 16383;
constexpr int maxRowLength = 16000;  // without long texts, and with some room for what the server adds
constexpr int maxIndexLength = 768;
constexpr int maxIndexLengthOfMyIsam = 250;

TSqlDialect Dialect(bool isUnicode) { return *SqlStatementClassForType(TMySqlSettings::typeName, isUnicode); }

bool IsLong(TDataType type)
{
    return type == TDataType::LongText || type == TDataType::Pictures || type == TDataType::Binary;
}

// A lock that viewers agree on. It has a name for the whole server, of 64 characters at most.
QString LockName(const QString& table) { return "md5(concat(database(), '." + table + "'))"; }

bool HasIndexOn(const TArvDataBaseTable& table, const QString& field)
{
    for (int position = 0; position < table.IndexCount(); ++position)
        if (table.GetIndex(position).fields.contains(field))
            return true;
    return false;
}

// The longest texts that stand in no index become long ones, until a row has room for all.
TArvDataBaseTable FitIntoRow(TArvDataBaseTable table)
{
    int length = 0;
    std::vector<TArvDataBaseField*> texts;
    for (TArvDataBaseField& field : table.fields) {
        if (IsLong(field.DataType()))
            continue;
        length += field.Length();
        if (!HasIndexOn(table, field.Name()))
            texts.push_back(&field);
    }
    std::ranges::sort(texts, std::greater(), &TArvDataBaseField::Length);
    for (TArvDataBaseField* field : texts) {
        if (length <= maxRowLength)
            break;
        length -= field->Length();
        field->SetDataType(TDataType::LongText);
    }
    return table;
}

// Longer than half a page of InnoDB, if each character takes four bytes.
bool HasLongRows(const TArvDataBaseTable& table)
{
    return !CheckRowLength(table, 7000 / 4, TNqPersistStringType::pstString).isEmpty();
}

bool IsUnicodeCollation(const QString& name) { return name.contains("utf8") || name.contains("ucs2"); }

}  // namespace

TArvDbsDataBaseMySQLDAC::TArvDbsDataBaseMySQLDAC(TArvConfig& config)
    : TArvDbsDataBaseMySQLDAC(config, "QMYSQL")
{}

TArvDbsDataBaseMySQLDAC::TArvDbsDataBaseMySQLDAC(TArvConfig& config, const QString& driver)
    : TServerEngine(config, driver, Dialect(true)),
      m_settings(TMySqlSettings::Load(config))
{
    Connection().HasLostTransaction = [&connection = Connection()] {
        return connection.LastErrorIs(deadlockError) || connection.LastErrorIs(lockTimeoutError);
    };
}

void TArvDbsDataBaseMySQLDAC::LoadSettings()
{
    m_settings = TMySqlSettings::Load(Config());
    m_maxTransactionRows = m_settings.maxTransactionRows;
}

std::optional<TLogin> TArvDbsDataBaseMySQLDAC::AskLogin(const TLogin& suggested,
                                                        const TLoginCheck& check) const
{
    return LoginDialogServer(TranslateText("!!MySQL Direkt"), m_settings.host, m_settings.databaseName,
                             suggested, check);
}

TSqlServer TArvDbsDataBaseMySQLDAC::DescribeServer() const
{
    return {
        // A viewer that waited for a lock must see what was written meanwhile. One that stalls in the middle
        // of a transaction, in a closed notebook, must not keep its locks. MariaDB has a limit for just that;
        // each of the two servers skips the comment of the other.
        .session = {"set session transaction isolation level read committed",
                    "set autocommit = 1, sql_mode = 'STRICT_ALL_TABLES', lock_wait_timeout = 25, "
                    "innodb_lock_wait_timeout = 25 /*M!100300 , idle_transaction_timeout = 60 */ "
                    "/*!50700 , wait_timeout = 60 */"},
        .missingTableErrors = {unknownTableError, noSuchTableError},
        .loginErrors = {accessDeniedError},
        .lockErrors = {lockTimeoutError, deadlockError},
        .givesTextsAsBytes = true,  // those that are compared exactly
        .quotesValues = true,
        .takesStatementsTogether = true,
    };
}

void TArvDbsDataBaseMySQLDAC::OpenConnection(TSqlConnection& connection, const TLogin& login) const
{
    // With an empty host or "localhost", the client would look for a socket file, whatever the port.
    const bool isThisMachine = m_settings.host.isEmpty() || m_settings.host == "localhost";
    TSqlServer server = DescribeServer();
    server.host = isThisMachine ? QString("127.0.0.1") : m_settings.host;
    server.port = m_settings.port;
    server.login = login;
    // Windows stand still while the server is silent. For a busy one, mysql_wait.h goes on waiting.
    server.options = "MYSQL_OPT_CONNECT_TIMEOUT=10;MYSQL_OPT_READ_TIMEOUT=30;MYSQL_OPT_WRITE_TIMEOUT=30";
    connection.SetServer(server);
    try {
        connection.Open(m_settings.databaseName);
    } catch (const NqException& error) {
        if (!connection.LastErrorIs(unknownDatabaseError))
            throw;
        if (Purpose() != TOpenFor::Filling)
            throw TMissingDatabase(error.Text());
        CreateDatabase(server);
        connection.Open(m_settings.databaseName);
    }
}

// Makes the database on the server. Its tables name their character set and collation themselves.
void TArvDbsDataBaseMySQLDAC::CreateDatabase(const TSqlServer& server) const
{
    TSqlConnection connection("QMYSQL");
    connection.SetServer(server);
    connection.Open({});
    try {
        connection.Execute("create database `" + ReplaceAll(m_settings.databaseName, "`", "``") +
                           "` character set utf8mb4 collate utf8mb4_bin");
    } catch (const NqException& error) {
        if (connection.LastErrorIs(databaseExistsError))  // somebody else was quicker
            return;
        throw NqException(WideFormat(TranslateText("!!Die Datenbank %s konnte auf dem Server nicht angelegt "
                                                   "werden. Bitte legen Sie sie dort an, oder melden Sie "
                                                   "sich mit einem Benutzer an, der das darf."),
                                     {m_settings.databaseName}) +
                          "\r\n" + error.Text());
    }
}

void TArvDbsDataBaseMySQLDAC::ExamineServer()
{
    // The first row has the facts of the server, the others those of its tables.
    std::vector<TArvDbsQuery::TRow> rows = Connection().ReadRows(
        "select version(), @@max_allowed_packet, count(*), ifnull(max(support = 'DEFAULT'), 0), 0 from "
        "information_schema.engines where engine = 'InnoDB' and support in ('YES', 'DEFAULT') union all "
        "select convert(table_name using utf8mb4), convert(table_collation using utf8mb4), 0, 0, 1 from "
        "information_schema.tables where table_schema = database() and table_collation is not null "
        "order by 5");
    const QStringList facts = rows.front();
    rows.erase(rows.begin());
    m_serverVersion = facts[0];
    m_maxPacketSize = facts[1].toLongLong();
    m_hasInnoDb = facts[2].toInt() > 0;
    m_createsInnoDb = m_hasInnoDb && (m_settings.supportTransactions || facts[3] == "1");
    ExamineCollations(rows);
    SetDialect(Dialect(m_isUnicode));
    SetStorage({.configured = m_settings.persistStringType, .isUnicode = m_isUnicode});
}

// Tables can only be joined where their collations agree, so new ones follow those that are there.
void TArvDbsDataBaseMySQLDAC::ExamineCollations(const std::vector<TArvDbsQuery::TRow>& tables)
{
    const auto description = Config().GetDataBaseDescription();
    m_isUnicode = true;
    m_collation.clear();
    for (const QStringList& row : tables) {
        if (!m_isUnicode || !description->HasTable(WideUpperCase(row[0])))
            continue;
        m_isUnicode = IsUnicodeCollation(row[1]);
        if (!m_isUnicode || row[1].startsWith("utf8mb4"))
            m_collation = row[1];
    }
    if (!m_collation.isEmpty())
        return;
    // The first two tell "A" from "A ", as the local engine does; MariaDB has the one and MySQL the other.
    const auto best = Connection().ReadRows(
        "select collation_name from information_schema.collations where collation_name in "
        "('utf8mb4_nopad_bin', 'utf8mb4_0900_bin', 'utf8mb4_bin') order by length(collation_name) desc");
    m_collation = best.empty() ? QString("utf8_bin") : best.front().front();
}

bool TArvDbsDataBaseMySQLDAC::IsSameDataBase(const TArvDbsDataBase& other) const
{
    const auto* mySql = dynamic_cast<const TArvDbsDataBaseMySQLDAC*>(&other);
    if (!mySql || !IsConnected() || !mySql->IsConnected())
        return mySql && mySql->m_settings.host == m_settings.host &&
               mySql->m_settings.port == m_settings.port &&
               mySql->m_settings.databaseName == m_settings.databaseName;
    // A server has several names. But only its own connections see a lock of this one.
    const QString lock = "concat('" + QUuid::createUuid().toString(QUuid::Id128) + "', md5(database()))";
    Connection().ReadRows("select get_lock(" + lock + ", 0)");
    const auto seen = mySql->Connection().ReadRows("select is_used_lock(" + lock + ") is not null");
    Connection().ReadRows("select release_lock(" + lock + ")");
    return seen.at(0).at(0) == "1";
}

QStringList TArvDbsDataBaseMySQLDAC::ListVersionInfo() const
{
    return {"version=" + m_serverVersion, m_hasInnoDb ? QString("have_innodb=YES") : "have_innodb=NO",
            "all tables are Unicode= " + TranslateText(m_isUnicode ? QString("!!Ja") : "!!Nein")};
}

// The whole blobs would take long on a slow line.
QHash<QString, TBlobStart> TArvDbsDataBaseMySQLDAC::ReadBlobStarts(const QString& table, const TArvKey& key,
                                                                   const QString& nameField,
                                                                   const QString& field, int length)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(GetDialect(), key, parameters);
    const QString blob = GetSqlFieldName(field);
    const QString sql = "select " + GetSqlFieldName(nameField) + ",left(" + blob + ',' +
                        QString::number(length) + "),length(" + blob + ") from " + GetSqlTableName(table) +
                        where;
    QHash<QString, TBlobStart> starts;
    for (const QStringList& row : Connection().ReadRows(sql, parameters, {1}))
        if (const qint64 size = row[2].toLongLong(); size > 0)
            starts.insert(row[0], {row[1].toLatin1(), size});
    return starts;
}

TBlobPart TArvDbsDataBaseMySQLDAC::ReadBlobPart(const QString& table, const TArvKey& key,
                                                const QString& field, qint64 start, int length)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(GetDialect(), key, parameters);
    const QString blob = GetSqlFieldName(field);
    const QString ofWhole = start == 0 ? ",length(" + blob + "),sha2(" + blob + ",256)" : QString();
    const QString sql = "select substring(" + blob + ',' + QString::number(start + 1) + ',' +
                        QString::number(length) + ')' + ofWhole + " from " + GetSqlTableName(table) + where;
    const auto rows = Connection().ReadRows(sql, parameters, {0});
    if (rows.empty())
        return {};
    const QStringList& row = rows.front();
    return {row[0].toLatin1(), row.value(1).toLongLong(), row.value(2).toLatin1()};
}

QHash<QByteArray, qint64> TArvDbsDataBaseMySQLDAC::ListBlobSizes(const QString& table, const QString& field)
{
    const QString blob = GetSqlFieldName(field);
    QHash<QByteArray, qint64> sizes;
    for (const QStringList& row :
         Connection().ReadRows("select sha2(" + blob + ",256),length(" + blob + ") from " +
                                   GetSqlTableName(table) + " where length(" + blob + ") > 0",
                               {}, {}))
        sizes.insert(row[0].toLatin1(), row[1].toLongLong());
    return sizes;
}

QList<QStringList> TArvDbsDataBaseMySQLDAC::ListIndexFields(const QString& table) const
{
    return GroupIndexFields(Connection().OpenQuery({}, "SHOW INDEX FROM " + GetSqlTableName(table), {}),
                            "Key_name", "Column_name");
}

// "lock tables" would commit, and keep the readers out.
void TArvDbsDataBaseMySQLDAC::LockTables(const QStringList& names)
{
    QString firstRefused = "0";  // counted from 1
    for (qsizetype i = names.size(); i > 0; --i) {
        const QString lock = LockName(names[i - 1]);
        firstRefused = "if(if(is_used_lock(" + lock + ") = connection_id(), 1, get_lock(" + lock + ", " +
                       QString::number(LockSeconds()) + ")) = 1, " + firstRefused + ", " +
                       QString::number(i) + ")";
    }
    const int refused = Connection().BeginWith("select " + firstRefused).toInt();
    if (refused == 0)
        return;
    if (refused > 1)
        Connection().AskAside(UnlockStatement(names.first(refused - 1)));
    RefuseLock();
}

QString TArvDbsDataBaseMySQLDAC::UnlockStatement(const QStringList& names) const
{
    QStringList calls;
    for (const QString& name : names)
        calls += "release_lock(" + LockName(name) + ")";
    return calls.isEmpty() ? QString() : "do " + calls.join(", ");
}

QStringList TArvDbsDataBaseMySQLDAC::CreateStatements(const TArvDataBaseTable& described,
                                                      const QString& name) const
{
    const TArvDataBaseTable table = FitIntoRow(described);
    QString create = "create table " + name + u' ' + ColumnsClause(table);
    if (m_settings.supportTransactions && m_hasInnoDb)
        create += " engine = InnoDB";
    create += " CHARACTER SET " + m_collation.section(u'_', 0, 0) + " COLLATE " + m_collation;
    QStringList statements =
        QStringList(create) + CreateIndexStatements(table, ServerName(table.Name()), name);
    // InnoDB would refuse BEST_H for the longest row that can be thought of. Real addresses fit.
    if (m_hasInnoDb && HasLongRows(table))
        statements.prepend("set innodb_strict_mode = off");
    return statements;
}

QStringList TArvDbsDataBaseMySQLDAC::CheckNewTable(const TArvDataBaseTable& table) const
{
    QStringList warnings = CheckFieldLengths(Config(), table, maxTextLength);
    if (m_settings.supportTransactions && !m_hasInnoDb)
        warnings += TranslateText("!!Datenbank unterstützt keine Transaktionstabellen");
    if (!m_isUnicode)
        warnings +=
            TranslateText("!!Datenbank unterstützt kein UTF8. Das verlangsamt alle Datenbankzugriffe");
    return warnings;
}

// One statement commits and renames all tables, so a viewer that is killed leaves all or nothing.
void TArvDbsDataBaseMySQLDAC::ReplaceTables(const std::vector<TReplacement>& replacements)
{
    QStringList moves;
    for (const TReplacement& replacement : replacements) {
        if (replacement.hasOld)
            moves += replacement.name + " to " + replacement.oldName;
        moves += replacement.newName + " to " + replacement.name;
    }
    Connection().Execute("rename table " + moves.join(", "));
}

// The fields are set one after the other, so the stamp comes before those that it is compared with.
QString TArvDbsDataBaseMySQLDAC::MergeClause(const QStringList&, const QStringList& fields) const
{
    QStringList changes;
    QStringList news = {"(t_stamp = 'DEL') <> (values(t_stamp) = 'DEL')"};
    for (const QString& field : fields) {
        if (field == KATALOG::T_STAMP)
            continue;
        const QString column = GetSelectFieldName(field);
        const QString value = "values(" + column + ")";
        changes += column + " = " + value;
        news += "not (binary " + column + " <=> binary " + value + ")";
    }
    if (fields.contains(KATALOG::T_STAMP))
        changes.prepend("t_stamp = if(" + news.join(" or ") + ", values(t_stamp), t_stamp)");
    return " on duplicate key update " + changes.join(", ");
}

QString TArvDbsDataBaseMySQLDAC::GetColumnType(const TArvDataBaseField& field) const
{
    switch (field.DataType()) {
    case TDataType::Binary:
        return "longblob";
    case TDataType::LongText:
    case TDataType::Pictures:
        return "longtext";
    default:
        return "varchar(" + QString::number(field.Length()) + ") not null default ''";
    }
}

// An index may hold the first part of a text.
QString TArvDbsDataBaseMySQLDAC::IndexedColumn(const TArvDataBaseField& field, qsizetype columnCount) const
{
    const qsizetype length = (m_createsInnoDb ? maxIndexLength : maxIndexLengthOfMyIsam) / columnCount;
    const QString column = TServerEngine::IndexedColumn(field, columnCount);
    return field.Length() > length ? column + u'(' + QString::number(length) + u')' : column;
}

std::vector<TFieldInfo> TArvDbsDataBaseMySQLDAC::LoadFieldInfo(const QString& table) const
{
    if (auto known = TakeColumnsReadAhead(table))
        return *std::move(known);
    const QStringList tables = TablesToReadWith(table);
    TColumnsOfTables columns = ReadColumns(tables);
    // The schema leaves out a table that another viewer is just replacing. A select waits for that.
    for (int again = 0; !columns.contains(table) && again < 3; ++again) {
        if (!Connection().RunIfTableExists("select 1 from " + CurrentName(table) + " limit 0"))
            break;
        columns = ReadColumns(tables);
    }
    std::vector<TFieldInfo> found = std::move(columns[table]);
    columns.erase(table);
    KeepColumnsReadAhead(std::move(columns));
    return found;
}

TServerEngine::TColumnsOfTables TArvDbsDataBaseMySQLDAC::ReadColumns(const QStringList& tables) const
{
    QHash<QString, QString> tablesByName;
    for (const QString& table : tables)
        tablesByName[CurrentName(table)] = table;
    const QString ofTables = " where table_schema = database() and table_name in ('" +
                             QStringList(tablesByName.keys()).join("','") + "')";
    // Converted, since the schema's own tables need not agree on a collation.
    const QString names = "select convert(table_name using utf8mb4), convert(column_name using utf8mb4), ";
    // The places in the primary keys come first.
    const auto rows = Connection().ReadRows(
        names + "'' as kind, seq_in_index as length, 0 as place from information_schema.statistics" +
        ofTables + " and index_name = 'PRIMARY' union all " + names +
        "data_type, ifnull(character_maximum_length, 0), ordinal_position from information_schema.columns" +
        ofTables + " order by place");
    TColumnsOfTables columns;
    QHash<QStringList, int> keyPositions;
    for (const QStringList& row : rows) {
        const QStringList name = {row[0], row[1]};
        if (row[4] == "0") {
            keyPositions[name] = row[3].toInt();
            continue;
        }
        TFieldInfo& column = columns[tablesByName.value(row[0].toLower())].emplace_back();
        column.name = WideUpperCase(row[1]);
        column.keyPosition = keyPositions.value(name);
        if (row[2].endsWith("blob") || row[2].endsWith("binary")) {
            column.kind = TDataType::Binary;
        } else if (row[2].endsWith("text")) {
            column.kind = TDataType::LongText;
            column.length = longTextLength;
        } else {
            column.length = row[3].toInt();
        }
    }
    return columns;
}
