#include "drivers/local_engine.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "drivers/enciphered_file.h"
#include "drivers/sql_clauses.h"
#include "drivers/sql_errors.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QScopeGuard>
#include <algorithm>
#include <sqlite3.h>
#include <sys/stat.h>

// When the program ends in the middle of a transaction, SQLite takes it back in both files together. That
// needs its rollback journal: with a write-ahead log each file would be on its own.

namespace {

const QString inMemory = ":memory:";  // SQLite's name for a database without a file

// The SQL functions "upper", since SQLite's own knows English letters only, and "plain".
template <auto spell>
void InCapitals(sqlite3_context* context, int, sqlite3_value** arguments)
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(arguments[0]));
    if (!text)
        return;
    // A search comes here for every text of the catalogue, and most of them have no others.
    const QByteArrayView bytes(text, sqlite3_value_bytes(arguments[0]));
    if (std::array<char, 256> upper; size_t(bytes.size()) <= upper.size()) {
        uchar allBits = 0;
        std::ranges::transform(bytes, upper.begin(), [&](char letter) {
            allBits |= uchar(letter);
            return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter;
        });
        if (allBits < 0x80)
            return sqlite3_result_text(context, upper.data(), int(bytes.size()), SQLITE_TRANSIENT);
    }
    const QByteArray upper = spell(QString::fromUtf8(text)).toUtf8();
    sqlite3_result_text(context, upper.constData(), int(upper.size()), SQLITE_TRANSIENT);
}

void OpenFile(const QString& path, const std::function<void()>& open)
{
    try {
        open();
    } catch (const NqException& error) {
        const QString text = TranslateText("!!Die Datenbank %s kann nicht geöffnet werden.");
        throw NqException(WideFormat(text, {path}) + "\r\n(" + error.Text() + ")\r\n\r\n" +
                          TranslateText("!!Bitte prüfen Sie den Datenträger. Ist die Datei beschädigt, "
                                        "ersetzen Sie sie durch eine Sicherungskopie."));
    }
}

std::pair<dev_t, ino_t> IdentityOf(const QString& path)
{
    struct stat status = {};
    stat(QFile::encodeName(path).constData(), &status);
    return {status.st_dev, status.st_ino};
}

}  // namespace

TArvDbsDataBaseADSTable::TArvDbsDataBaseADSTable(TArvConfig& config)
    : TArvDbsDataBaseSQL(
          config, "QSQLITE",
          {.rowLimit = TSqlRowLimit::Limit, .hasGlob = true, .hasRowValues = true, .plainCall = "plain(%1)"})
{
    Connection().HasLostTransaction = [this] { return sqlite3_get_autocommit(Handle()) != 0; };
    Connection().HasLostFile = [this] { return HasLostCatalogue(); };
    Connection().DescribeLostFile = [this] { return DescribeMissingCatalogue(Config()); };
    Connection().OpenFilesAgain = [this] { OpenFilesAgain(); };
}

std::optional<TLogin> TArvDbsDataBaseADSTable::Connect(const TLogin& login, bool)
{
    return IsConnected() || Open(false) ? std::optional(login) : std::nullopt;
}

bool TArvDbsDataBaseADSTable::Open(bool createsMissing)
{
    auto closeAgain = qScopeGuard([this] { Disconnect(); });
    if (!OpenFiles(createsMissing))
        return false;
    closeAgain.dismiss();
    return true;
}

bool TArvDbsDataBaseADSTable::OpenFiles(bool createsMissing)
{
    const QString dataFolder = Config().Read(keys::AdsTableDataFolder);
    const QString localFolder = Config().GetLocalDatabaseDir(dataFolder);
    m_user.path = ToDiskPath(localFolder + u'/' + userTablesFileName);
    m_catalogue.path = ToDiskPath(dataFolder + u'/' + catalogueFileName);
    m_prices.path = ToDiskPath(Config().GetPriceFile());
    QStringList missing = {ToDiskPath(dataFolder), ToDiskPath(localFolder), m_user.path, m_catalogue.path};
    missing.removeIf([](const QString& path) { return QFileInfo::exists(path); });
    if (createsMissing)
        QDir().mkpath(ToDiskPath(dataFolder));  // where that fails, opening the file tells why
    m_dataFolderUse.emplace(ToDiskPath(dataFolder), TFolderUse::Shared);
    if (m_dataFolderUse->IsRefused())
        return false;
    m_isInMemory = !createsMissing && !QFileInfo::exists(m_catalogue.path);
    m_openCatalogue = IdentityOf(m_catalogue.path);
    QString userAddress = QFileInfo::exists(m_user.path) ? m_user.path : inMemory;
    QString catalogueAddress = inMemory;

    std::unique_ptr<TEncipheredFile> catalogue;
    if (!m_isInMemory) {
        QDir().mkpath(ToDiskPath(localFolder));
        OpenFile(m_catalogue.path,
                 [&] { catalogue = TEncipheredFile::Unlock(m_catalogue.path, GetStoredPassword()); });
        if (!catalogue)
            throw NqException("!!Passwort in Konfigurationsdatei passt nicht zu Datenbankpasswort");
        userAddress = catalogue->AddressOfHost(m_user.path);
        catalogueAddress = catalogue->Address();
    }
    OpenFile(m_user.path, [&] {
        Connection().Open(userAddress);
        ReadSchema(m_user);
    });
    Attach(m_catalogue, catalogueAddress);
    if (!m_prices.path.isEmpty())
        Attach(m_prices, m_isInMemory ? inMemory : catalogue->AddressOfHost(m_prices.path));
    // Other viewers can read until the commit if its pages fit into SQLite's cache: 64 MB instead of 2.
    Connection().Execute("pragma kat.cache_size = -65536");
    const auto addFunction = [this](const char* name, auto* function) {
        sqlite3_create_function(Handle(), name, 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, function,
                                nullptr, nullptr);
    };
    addFunction("upper", InCapitals<WideUpperCase>);
    addFunction("plain", InCapitals<InPlainLetters>);
    for (const QString& made : missing)
        ShareNew(made);
    return true;
}

// What can't be read from a medium that was pulled out looks damaged to SQLite, also when the medium is back.
bool TArvDbsDataBaseADSTable::HasLostCatalogue() const
{
    const int code = Connection().LastError().nativeErrorCode().toInt() & 0xFF;  // the rest tells details
    return (code == SQLITE_CORRUPT || code == SQLITE_IOERR) &&
           IdentityOf(m_catalogue.path) != m_openCatalogue;
}

void TArvDbsDataBaseADSTable::OpenFilesAgain()
{
    if (!OpenFiles(false) || std::exchange(m_isInMemory, false))  // else a transaction would make a new file
        throw TConnectionCut(DescribeMissingCatalogue(Config()));
}

void TArvDbsDataBaseADSTable::Attach(const TFile& file, const QString& address)
{
    OpenFile(file.path, [&] {
        Connection().Execute("attach database :File as " + QString::fromLatin1(file.schema),
                             {{":File", address}});
        ReadSchema(file);
    });
}

void TArvDbsDataBaseADSTable::Disconnect()
{
    TArvDbsDataBaseSQL::Disconnect();
    m_dataFolderUse.reset();
}

QString TArvDbsDataBaseADSTable::GetStoredPassword() const
{
    return Config().ReadEncryptedString(keys::AdsTablePassword);
}

// SQLite looks into a file, and sees what others have done to its tables, only when it is asked something.
void TArvDbsDataBaseADSTable::ReadSchema(const TFile& file) const
{
    Connection().ReadRows("select count(*) from " + file.Qualified("sqlite_master"));
}

TArvDbsDataBaseADSTable::TFile& TArvDbsDataBaseADSTable::FileOf(const QString& table) const
{
    if (table == PREISE && !m_prices.path.isEmpty())
        return m_prices;
    return IsUserDataTable(table) ? m_user : m_catalogue;
}

sqlite3* TArvDbsDataBaseADSTable::Handle() const
{
    return *static_cast<sqlite3* const*>(Connection().Handle().constData());
}

// The file's data version as SQLite last saw it; this does not touch the disk.
unsigned TArvDbsDataBaseADSTable::DataVersion(const TFile& file) const
{
    unsigned version = 0;
    sqlite3_file_control(Handle(), file.schema, SQLITE_FCNTL_DATA_VERSION, &version);
    return version;
}

bool TArvDbsDataBaseADSTable::HaveTablesChanged(TFile& file) const
{
    const QString version = Connection().ReadRows("pragma " + file.Qualified("schema_version")).at(0).at(0);
    file.dataVersion = DataVersion(file);
    if (version == file.schemaVersion)
        return false;
    ForgetColumns();
    ReadSchema(file);
    file.schemaVersion = version;
    return true;
}

void TArvDbsDataBaseADSTable::RefreshColumns(const QString& table) const { HaveTablesChanged(FileOf(table)); }

bool TArvDbsDataBaseADSTable::WereColumnsStale(const QString& table) const
{
    TFile& file = FileOf(table);
    return IsConnected() && DataVersion(file) != file.dataVersion && HaveTablesChanged(file);
}

// The mark is the data version of the whole file, so no row is read.
// Windows ask all the time, so this waits for no writer: the mark is empty while one has locked the file.
QString TArvDbsDataBaseADSTable::ReadChangeMark(const QString& table)
{
    const int patience = Connection().ReadRows("pragma busy_timeout").at(0).at(0).toInt();
    sqlite3_busy_timeout(Handle(), 0);
    const auto waitAgain = qScopeGuard([&] { sqlite3_busy_timeout(Handle(), patience); });
    try {
        return Connection().ReadRows("pragma " + FileOf(table).Qualified("data_version")).at(0).at(0);
    } catch (const NqException&) {
        if (Connection().LastErrorIs(SQLITE_BUSY))
            return {};
        throw;
    }
}

void TArvDbsDataBaseADSTable::ForgetTables()
{
    ForgetColumns();
    for (TFile* file : {&m_user, &m_catalogue, &m_prices})
        file->schemaVersion.clear();  // a number that was taken back may come again
}

void TArvDbsDataBaseADSTable::StartTransaction()
{
    if (m_isInMemory) {
        Disconnect();
        if (!Open(true))
            throw NqException("!!Der Katalog wird gerade installiert");
    }
    m_user.isLocked = m_catalogue.isLocked = m_prices.isLocked = false;
    TArvDbsDataBaseSQL::StartTransaction();
}

// Each file is locked on its own, so that notes can be saved while somebody fills the catalogue.
void TArvDbsDataBaseADSTable::BeginWriting(const QString& table)
{
    TFile& file = FileOf(table);
    if (Connection().IsInTransaction()) {
        if (file.isLocked)
            return;
        // Takes the lock and does nothing else: these files are never vacuumed.
        Connection().Execute("pragma " + file.Qualified("incremental_vacuum"));
    }
    RefreshColumns(table);
    file.isLocked = Connection().IsInTransaction();
}

void TArvDbsDataBaseADSTable::SetWaitsForOthers(bool waits)
{
    if (IsConnected())
        sqlite3_busy_timeout(Handle(), waits ? 5000 : 0);  // as Qt opens it
}

bool TArvDbsDataBaseADSTable::IsSameDataBase(const TArvDbsDataBase& other) const
{
    const auto* local = dynamic_cast<const TArvDbsDataBaseADSTable*>(&other);
    return HasSameCatalogue(other) || (local && local->m_user.path == m_user.path);
}

bool TArvDbsDataBaseADSTable::HasSameCatalogue(const TArvDbsDataBase& other) const
{
    const auto* local = dynamic_cast<const TArvDbsDataBaseADSTable*>(&other);
    return local && local->m_catalogue.path == m_catalogue.path;
}

QStringList TArvDbsDataBaseADSTable::ListVersionInfo() const
{
    return {"VERSION=SQLite " + QString::fromLatin1(sqlite3_libversion())};
}

void TArvDbsDataBaseADSTable::CreateTable(const TArvDataBaseTable& table, QStringList*)
{
    TArvDataBaseTable local = table;
    std::erase_if(local.builtInIndexes, std::mem_fn(&TArvDataBaseIndex::isNotLocal));
    std::erase_if(local.userIndexes, std::mem_fn(&TArvDataBaseIndex::isNotLocal));
    const bool isAlone = !Connection().IsInTransaction();
    if (isAlone)
        StartTransaction();
    try {
        ReplaceTable(local);
    } catch (const NqException&) {
        if (isAlone)
            Rollback();
        throw;
    }
    if (isAlone)
        Commit();
}

void TArvDbsDataBaseADSTable::ReplaceTable(const TArvDataBaseTable& table)
{
    Connection().Execute("savepoint new_table");
    try {
        BeginWriting(table.Name());
        const QString name = GetSqlTableName(table.Name());
        const bool exists = TableExists(table.Name());
        ForgetColumns();
        if (exists)
            Connection().Execute("drop table " + name);
        Connection().Execute("create table " + name + u' ' + ColumnsClause(table));
        // An index can't share its name with a table, and no table has a "$" in its name.
        for (const QString& sql : CreateIndexStatements(table, name + u'$', WideLowerCase(table.Name())))
            Connection().Execute(sql);
    } catch (const NqException&) {
        // If the error has ended the whole transaction, "rollback to" throws it again.
        ForgetTables();
        Connection().Execute("rollback to new_table");
        Connection().Execute("release new_table");
        throw;
    }
    Connection().Execute("release new_table");
}

QList<QStringList> TArvDbsDataBaseADSTable::ListIndexFields(const QString& table) const
{
    const TArvKey parameters = {{":Table", WideLowerCase(table)},
                                {":Schema", QString::fromLatin1(FileOf(table).schema)}};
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
    if (sql.contains(u'*')) {
        ReadSchema(m_user);
        ReadSchema(m_catalogue);
        if (!m_prices.path.isEmpty())
            ReadSchema(m_prices);
    }
    return TArvDbsDataBaseSQL::CreateAbfrageSqlString(sql, parameters);
}

void TArvDbsDataBaseADSTable::UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record)
{
    BeginWriting(table);
    // Otherwise updates would hold rows in which nothing is new.
    if (key.empty() || !ChangesOnlyStamp(table, key, record))
        TArvDbsDataBaseSQL::UpdateRecord(table, key, record);
}

// A select would read the whole blob, also for a part of it. Its length alone costs nothing.
QHash<QString, TBlobStart> TArvDbsDataBaseADSTable::ReadBlobStarts(const QString& table, const TArvKey& key,
                                                                   const QString& nameField,
                                                                   const QString& field, int length)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(GetDialect(), key, parameters);
    const QString sql = "select " + GetSqlFieldName(nameField) + ",rowid,length(" + GetSqlFieldName(field) +
                        ") from " + GetSqlTableName(table) + where;
    QHash<QString, TBlobStart> starts;
    for (const QStringList& row : Connection().ReadRows(sql, parameters)) {
        const qint64 size = row[2].toLongLong();
        if (size == 0)
            continue;
        TBlobStart start = {QByteArray(std::min<qint64>(size, length), Qt::Uninitialized), size};
        sqlite3_blob* blob = nullptr;
        const auto close = qScopeGuard([&] { sqlite3_blob_close(blob); });
        if (sqlite3_blob_open(Handle(), FileOf(table).schema, table.toUtf8(), field.toUtf8(),
                              row[1].toLongLong(), 0, &blob) != SQLITE_OK ||
            sqlite3_blob_read(blob, start.bytes.data(), int(start.bytes.size()), 0) != SQLITE_OK)
            throw NqException(QString::fromUtf8(sqlite3_errmsg(Handle())));
        starts.insert(row[0], start);
    }
    return starts;
}

QString TArvDbsDataBaseADSTable::MergeClause(const QStringList& keyFields, const QStringList& fields) const
{
    QStringList changes;
    QStringList news;
    for (const QString& field : fields) {
        const QString column = GetSelectFieldName(field);
        changes += column + " = excluded." + column;
        news += field == KATALOG::T_STAMP ? QString("(t_stamp = 'DEL') <> (excluded.t_stamp = 'DEL')")
                                          : column + " is not excluded." + column;
    }
    return " on conflict (" + WideLowerCase(keyFields.join(u',')) + ") do update set " + changes.join(", ") +
           " where " + news.join(" or ");
}

// In patterns of SQLite's "glob", "[" begins a set of characters.
QString TArvDbsDataBaseADSTable::ToLikePattern(const QString& pattern) const
{
    return QString(pattern).replace(u'[', "[[]");
}

QString TArvDbsDataBaseADSTable::GetSqlTableName(const QString& table) const
{
    return FileOf(table).Qualified(TArvDbsDataBaseSQL::GetSqlTableName(table));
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
    // The pragma as a table, which takes parameters, would read both files.
    const QString name = TArvDbsDataBaseSQL::GetSqlTableName(table);
    const auto rows =
        Connection().ReadRows("pragma " + FileOf(table).Qualified("table_info('" + name + "')"));
    std::vector<TFieldInfo> columns;
    for (const QStringList& row : rows) {
        TFieldInfo& column = columns.emplace_back();
        column.name = WideUpperCase(row[1]);
        column.keyPosition = row[5].toInt();
        const QString type = WideLowerCase(row[2]);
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
