#include "drivers/local_engine.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "foundation/errors.h"
#include "foundation/paths.h"
#include "foundation/text.h"
#include "foundation/translation.h"

#include <algorithm>
#include <sqlite3.h>

// When the program ends in the middle of a transaction, SQLite takes it back in both files together. That
// needs its rollback journal: with a write-ahead log each file would be on its own.

namespace {

// SQLite opens the user's file and attaches the catalogue to it. The other way round, a catalogue on a disc
// would make the user's file read-only too.
const QString userSchema = "main";
const QString catalogueSchema = "kat";

QString SchemaOf(const QString& table) { return IsUserDataTable(table) ? userSchema : catalogueSchema; }

// SQLite's own "upper" knows English letters only.
void Upper(sqlite3_context* context, int, sqlite3_value** arguments)
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(arguments[0]));
    if (!text)
        return;
    const QByteArray upper = WideUpperCase(QString::fromUtf8(text)).toUtf8();
    sqlite3_result_text(context, upper.constData(), int(upper.size()), SQLITE_TRANSIENT);
}

}  // namespace

TArvDbsDataBaseADSTable::TArvDbsDataBaseADSTable(TArvConfig& config)
    : TArvDbsDataBaseSQL(config, "QSQLITE", {.rowLimit = TSqlRowLimit::Limit, .hasGlob = true})
{}

std::optional<TLogin> TArvDbsDataBaseADSTable::Connect(const TLogin& login, bool)
{
    if (IsConnected())
        return login;
    if (!Config().ReadEncryptedString(keys::AdsTablePassword).isEmpty())
        throw NqException("!!Die Datenbank dieses Katalogs hat ein Passwort. Solche Kataloge können nicht "
                          "geöffnet werden.");
    try {
        OpenFiles();
    } catch (const NqException&) {
        Disconnect();
        throw;
    }
    return login;
}

void TArvDbsDataBaseADSTable::OpenFiles()
{
    const QString dataFolder = Config().Read(keys::AdsTableDataFolder);
    const QString localFolder = Config().GetLocalDatabaseDir(dataFolder);
    for (const QString& folder : {dataFolder, localFolder})
        QDir().mkpath(ToDiskPath(folder));  // where that fails, opening the file tells why
    m_userFile = ToDiskPath(localFolder + "/BEST_H.adt");
    m_catalogueFile = ToDiskPath(dataFolder + "/KATALOG.adt");

    OpenFile(m_userFile, userSchema, [this] { Connection().Open(m_userFile); });
    OpenFile(m_catalogueFile, catalogueSchema, [this] {
        Connection().Execute("attach database :File as " + catalogueSchema, {{":File", m_catalogueFile}});
    });
    // Others can read until the commit, as long as what it will write fits into memory: 64 MB instead of 2.
    Connection().Execute("pragma kat.cache_size = -65536");
    sqlite3_create_function(*static_cast<sqlite3* const*>(Connection().Handle().constData()), "upper", 1,
                            SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, Upper, nullptr, nullptr);
}

void TArvDbsDataBaseADSTable::OpenFile(const QString& fileName, const QString& schema,
                                       const std::function<void()>& open)
{
    try {
        open();
        ReadSchema(schema);
    } catch (const NqException& error) {
        const QString text = TranslateText("!!Die Datenbank %s kann nicht geöffnet werden.");
        throw NqException(WideFormat(text, {fileName}) + "\r\n(" + error.Text() + ")");
    }
}

// SQLite looks into a file, and sees what others have done to its tables, only when it is asked something.
void TArvDbsDataBaseADSTable::ReadSchema(const QString& schema)
{
    Connection().ReadRows("select count(*) from " + schema + ".sqlite_master");
}

bool TArvDbsDataBaseADSTable::IsSameDataBase(const TArvDbsDataBase& other) const
{
    const auto* local = dynamic_cast<const TArvDbsDataBaseADSTable*>(&other);
    return local && (local->m_userFile == m_userFile || local->m_catalogueFile == m_catalogueFile);
}

QStringList TArvDbsDataBaseADSTable::ListVersionInfo() const
{
    return {"VERSION=SQLite " + QString::fromLatin1(sqlite3_libversion())};
}

void TArvDbsDataBaseADSTable::CreateTable(const TArvDataBaseTable& table, QStringList* warnings)
{
    TArvDataBaseTable local = table;
    std::erase_if(local.builtInIndexes, std::mem_fn(&TArvDataBaseIndex::isNotLocal));
    std::erase_if(local.userIndexes, std::mem_fn(&TArvDataBaseIndex::isNotLocal));
    Connection().Execute("savepoint new_table");
    try {
        TArvDbsDataBaseSQL::CreateTable(local, warnings);
        Connection().Execute("release new_table");
    } catch (const NqException&) {
        ForgetNewTable();
        throw;
    }
}

void TArvDbsDataBaseADSTable::ForgetNewTable()
{
    try {
        Connection().Execute("rollback to new_table");
        Connection().Execute("release new_table");
    } catch (const NqException&) {
        // Outside a transaction the release is a commit, which others can prevent; after a serious error,
        // such as a full disk, SQLite has taken back the whole transaction itself.
        Connection().Rollback();
    }
}

QList<QStringList> TArvDbsDataBaseADSTable::ListIndexFields(const QString& table) const
{
    const TArvKey parameters = {{":Table", WideLowerCase(table)}, {":Schema", SchemaOf(table)}};
    const auto rows = Connection().ReadRows(
        "select list.name, field.name from pragma_index_list(:Table, :Schema) list, "
        "pragma_index_info(list.name, :Schema) field order by list.seq desc, field.seqno",
        parameters);
    QList<QStringList> indexes;
    QString lastName;
    for (const QStringList& row : rows) {
        if (row[0] != lastName)
            indexes += QStringList();
        lastName = row[0];
        indexes.back() += WideUpperCase(row[1]);
    }
    return indexes;
}

TArvDbsQuery TArvDbsDataBaseADSTable::CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters)
{
    // Qt makes room for the columns of a "select *" before SQLite looks whether others have changed the
    // table.
    ReadSchema(userSchema);
    ReadSchema(catalogueSchema);
    return TArvDbsDataBaseSQL::CreateAbfrageSqlString(sql, parameters);
}

void TArvDbsDataBaseADSTable::UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record)
{
    // Otherwise updates would hold rows in which nothing is new.
    if (key.empty() || !ChangesOnlyStamp(table, key, record))
        TArvDbsDataBaseSQL::UpdateRecord(table, key, record);
}

bool TArvDbsDataBaseADSTable::ChangesOnlyStamp(const QString& table, const TArvKey& key,
                                               const TArvRecord& record)
{
    for (const TFieldInfo& column : GetColumns(table))
        if (column.kind == TDataType::LongText || column.kind == TDataType::Binary)
            return false;
    TArvDbsQuery row = OpenQuery(table, key, {});
    if (row.GetQueryRecordCount() != 1)
        return false;
    for (int i = 0; i < record.FieldCount(); ++i) {
        const TArvField& field = record.GetField(i);
        if (field.Name() != KATALOG::T_STAMP && row.QueryHasField(field.Name()) &&
            row.ReadQueryField(field.Name()) != field.value)
            return false;
    }
    return true;
}

QString TArvDbsDataBaseADSTable::GetSqlTableName(const QString& table) const
{
    return SchemaOf(table) + u'.' + TArvDbsDataBaseSQL::GetSqlTableName(table);
}

QString TArvDbsDataBaseADSTable::GetColumnType(const TArvDataBaseField& field) const
{
    switch (field.DataType()) {
    case TDataType::Binary:
        return "blob";
    case TDataType::LongText:
    case TDataType::Pictures:
        return "text";
    default:
        return "varchar(" + QString::number(field.Length()) + ")";
    }
}

std::vector<TFieldInfo> TArvDbsDataBaseADSTable::LoadFieldInfo(const QString& table) const
{
    const TArvKey parameters = {{":Table", WideLowerCase(table)}, {":Schema", SchemaOf(table)}};
    const auto rows = Connection().ReadRows(
        "select name, type, pk from pragma_table_info(:Table, :Schema) order by cid", parameters);
    std::vector<TFieldInfo> columns;
    for (const QStringList& row : rows) {
        TFieldInfo& column = columns.emplace_back();
        column.name = WideUpperCase(row[0]);
        column.keyPosition = row[2].toInt();
        const QString type = WideLowerCase(row[1]);
        if (type == "blob") {
            column.kind = TDataType::Binary;
        } else if (type == "text") {
            column.kind = TDataType::LongText;
            column.length = 65535;
        } else {  // varchar(24)
            column.length = type.section(u'(', 1).section(u')', 0, 0).toInt();
        }
    }
    return columns;
}
