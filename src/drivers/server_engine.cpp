#include "drivers/server_engine.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "drivers/server_settings.h"
#include "drivers/sql_errors.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QDebug>
#include <QFileInfo>
#include <algorithm>

namespace {

QString ToStoredText(const QString& text, TNqPersistStringType type, bool blankForEmpty)
{
    if (text.isEmpty() && blankForEmpty)
        return " ";
    if (type == TNqPersistStringType::pstWideString)
        return text;
    return Cp1252ToWide(type == TNqPersistStringType::pstString ? WideToCp1252(text) : WideToUtf8(text));
}

QString FromStoredText(const QString& stored, TNqPersistStringType type, bool blankForEmpty)
{
    if (blankForEmpty && stored == u' ')
        return {};
    return type == TNqPersistStringType::pstUTF8String ? Utf8ToWide(WideToCp1252(stored)) : stored;
}

QString DescribeRefusal(const NqException& error)
{
    return TranslateText("!!Datenbankanmeldung fehlgeschlagen") + "\r\n(" +
           TranslateText(error.Text()).trimmed() + ")";
}

}  // namespace

TServerEngine::TServerEngine(TArvConfig& config, const QString& driver, const TSqlDialect& dialect)
    : TArvDbsDataBaseSQL(config, driver, dialect),
      m_driver(driver)
{}

std::optional<TLogin> TServerEngine::Connect(const TLogin& login, bool askLogin)
{
    if (IsConnected())
        return login;
    LoadSettings();
    if (!askLogin || !IsLoginUsed()) {
        Open(login);
        return login;
    }
    const auto tryLogin = [this](const TLogin& tried) {
        try {
            Open(tried);
            return QString();
        } catch (const NqException& error) {
            return error.Text();
        }
    };
    return AskLogin(login, {tryLogin, m_refusal});
}

// What is known of the server and its tables still holds.
std::optional<TLogin> TServerEngine::LogInAgain()
{
    const auto open = [this](const TLogin& login) {
        try {
            OpenConnection(Connection(), login);
            return QString();
        } catch (const NqException& error) {
            return DescribeRefusal(error);
        }
    };
    const QString refusal = open(m_login);
    const std::optional<TLogin> login = refusal.isEmpty() ? m_login : AskLogin(m_login, {open, refusal});
    if (login)
        m_login = *login;
    return login;
}

void TServerEngine::Open(const TLogin& login)
{
    try {
        OpenConnection(Connection(), login);
        ExamineServer();
        m_login = login;
        m_place = PlaceOnServer(Config());
        m_dateOfProject = QFileInfo(Config().GetProjectFileName()).lastModified();
        m_isMissing = false;
        if (m_purpose == TOpenFor::Filling)
            TryToCreateTable();
    } catch (const NqException& error) {
        Disconnect();
        m_refusal = DescribeRefusal(error);
        m_isMissing = dynamic_cast<const TMissingDatabase*>(&error);
        if (!m_isMissing || m_purpose != TOpenFor::Looking)
            throw NqException(m_refusal);
    }
}

// And takes it back. To read the user's rights would be harder: they come from users, roles and hosts, and
// each server lists them in its own way.
void TServerEngine::TryToCreateTable()
{
    TArvDataBaseTable table("ORVANE_TEST");
    table.fields.Add(TArvDataBaseField("NAME"));
    table.builtInIndexes = {{.fields = {"NAME"}, .isUnique = true}};
    StartTransaction();
    try {
        CreateTable(table, nullptr);
    } catch (const NqException& error) {
        throw NqException(TranslateText("!!Auf dem Server konnten keine Tabellen angelegt werden. Bitte "
                                        "melden Sie sich mit einem Benutzer an, der das darf.") +
                          "\r\n" + error.Text());
    }
    Rollback();
}

void TServerEngine::Disconnect()
{
    if (Connection().IsInTransaction())
        Rollback();
    TArvDbsDataBaseSQL::Disconnect();
}

// The connection gets copies: queries that still have blocks to read may keep it beyond the engine.
void TServerEngine::SetStorage(const TStorage& storage)
{
    m_persistStringType = storage.configured;
    const auto type = storage.isUnicode ? TNqPersistStringType::pstWideString : storage.configured;
    const bool blank = storage.blankForEmpty;
    Connection().ToStoredText = Connection().FromStoredText = nullptr;
    if (type == TNqPersistStringType::pstWideString && !blank)
        return;
    Connection().ToStoredText = [=](const QString& text) { return ToStoredText(text, type, blank); };
    Connection().FromStoredText = [=](const QString& text) { return FromStoredText(text, type, blank); };
}

QString TServerEngine::ToPersistString(const QString& text) const
{
    return Connection().ToStoredText ? Connection().ToStoredText(text) : text;
}

QString TServerEngine::FromPersistString(const QString& stored) const
{
    return Connection().FromStoredText ? Connection().FromStoredText(stored) : stored;
}

QString TServerEngine::ToLikePattern(const QString& pattern) const
{
    QString like;
    for (const QChar character : pattern)
        like += character == u'*'   ? QString("%")
                : character == u'?' ? QString("_")
                                    : EscapeForLike(character);
    return like;
}

QString TServerEngine::EscapeForLike(QChar character) const
{
    return QStringView(u"%_\\").contains(character) ? QString("\\") + character : QString(character);
}

void TServerEngine::RefuseLock() { throw TKeptOut(TranslateText(othersWrite)); }

void TServerEngine::Commit()
{
    try {
        if (!m_replacements.empty()) {
            ReplaceTables(m_replacements);
            for (const TReplacement& replacement : m_replacements)
                if (replacement.hasOld)  // until now, it was the only copy
                    m_tablesToDrop += replacement.oldName;
            ForgetTables();
        }
        if (Connection().Commit(m_tablesToDrop.isEmpty() ? UnlockStatement(m_lockedTables) : QString()))
            m_lockedTables.clear();
    } catch (const NqException&) {
        Rollback();
        throw;
    }
    CleanUpTransaction();
}

void TServerEngine::Rollback()
{
    if (!m_replacements.empty())
        ForgetTables();
    Connection().Rollback();
    CleanUpTransaction();
}

// Tables that stay behind, as they do after a lost connection, go when their table is next created.
void TServerEngine::CleanUpTransaction()
{
    m_writeCount = 0;
    m_marks.clear();
    m_replacements.clear();
    m_secondConnection.reset();
    for (const QString& name : std::exchange(m_tablesToDrop, {})) {
        try {
            if (!Connection().IsCut())
                Connection().RunIfTableExists(DropStatement(name));
        } catch (const NqException& error) {
            LogFailure("The table " + name + " could not be dropped", error);
        }
    }
    // Fails only with the connection, which frees the locks too.
    if (const QString unlock = UnlockStatement(std::exchange(m_lockedTables, {}));
        !unlock.isEmpty() && !Connection().IsCut())
        Connection().AskAside(unlock);
}

// Plug-ins may create, change and drop tables by such statements, which give no rows.
TArvDbsQuery TServerEngine::CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters)
{
    TArvDbsQuery query = TArvDbsDataBaseSQL::CreateAbfrageSqlString(sql, parameters);
    if (query.Columns().isEmpty())
        ForgetTables();
    return query;
}

void TServerEngine::BeginWriting(const QString& table)
{
    if (!m_lockedTables.contains(ServerName(table)))
        BeginWritingAll({table});
}

// An installation may move the catalogue to another server, or back, while others have it open. What they
// write to the former one would be missing from their next start on.
void TServerEngine::CheckPlace()
{
    const QString fileName = Config().GetProjectFileName();
    const QDateTime date = QFileInfo(fileName).lastModified();
    TArvConfig project;
    if (date == m_dateOfProject || !project.OpenProjectFile(fileName))
        return;
    if (PlaceOnServer(project) != m_place)
        throw NqException(
            "!!Die Datenbank liegt jetzt an einem anderen Ort. Bitte starten Sie das Programm neu.");
    m_dateOfProject = date;
}

void TServerEngine::BeginWritingAll(const QStringList& tables)
{
    CheckPlace();
    QStringList names;
    for (const QString& table : tables) {
        const QString name = ServerName(table);
        if (m_lockedTables.contains(name) || names.contains(name))
            continue;
        RefreshColumns(table);  // they are read when they are needed, which is after the wait
        m_columnsReadAhead.erase(table);
        names += name;
    }
    if (Connection().IsInTransaction() && !names.isEmpty()) {
        LockTables(names);
        m_lockedTables += names;
    }
}

void TServerEngine::LockTables(const QStringList& names)
{
    for (const QString& name : names)
        LockTable(name);
}

// Each viewer stamps the rows that it writes by its own clock. The newest stamp would hide rows that were
// written by slower clocks, so the mark sums up all stamps.
QString TServerEngine::ReadChangeMark(const QString& table)
{
    const QString stamps = GetFieldInfo(table, KATALOG::T_STAMP)
                               ? ", sum(" + HashOf(GetSelectFieldName(KATALOG::T_STAMP)) + ")"
                               : QString();
    const QString sql = "select count(*)" + stamps + " from " + GetSqlTableName(table);
    return Connection().ReadRows(sql).at(0).join(u' ');
}

void TServerEngine::InTransaction(const std::function<void()>& work)
{
    if (Connection().IsInTransaction())
        return work();
    StartTransaction();
    try {
        work();
    } catch (...) {
        Rollback();
        throw;
    }
    Commit();
}

void TServerEngine::Write(const QString& table, const std::function<void()>& write, int rowCount)
{
    InTransaction([&] {
        BeginWriting(table);
        m_marks[ServerName(table)].clear();
        CountWrites(rowCount);
        write();
    });
}

// Keeps the server's log small in long imports.
void TServerEngine::CountWrites(int rowCount)
{
    m_writeCount += rowCount;
    if (m_maxTransactionRows <= 0 || m_writeCount <= m_maxTransactionRows)
        return;
    m_writeCount = 0;
    MarkLockedTables();
    Connection().CommitAndGoOn();
    LockTables(m_lockedTables);
}

// The commit lets others write to tables whose rows have been read already, and that will be replaced later.
void TServerEngine::MarkLockedTables()
{
    for (const QString& name : std::as_const(m_lockedTables))
        if (!m_marks.contains(name) && CurrentName(name) == name)
            m_marks[name] = MarkBeforeReplacing(name);
}

void TServerEngine::CreateTable(const TArvDataBaseTable& table, QStringList* warnings)
{
    if (warnings)
        for (const QString& warning : CheckNewTable(table))
            if (!warnings->contains(warning))  // some are about the whole database
                *warnings += warning;
    InTransaction([&] {
        BeginWriting(table.Name());
        const QString name = ServerName(table.Name());
        TReplacement replacement = {table, name, name + "$new", name + "$old", TableExists(table.Name())};
        while (m_tablesToDrop.contains(replacement.newName))  // this transaction has made one before
            replacement.newName += u'$';
        m_tablesToDrop += replacement.newName;

        TSqlConnection& connection = ConnectionForCreating();
        connection.RunIfTableExists(DropStatement(replacement.newName));
        if (replacement.hasOld)
            connection.RunIfTableExists(DropStatement(replacement.oldName));
        for (const QString& sql : CreateStatements(table, replacement.newName))
            connection.Execute(sql);

        if (const auto before = std::ranges::find(m_replacements, name, &TReplacement::name);
            before != m_replacements.end()) {
            replacement.hasOld = before->hasOld;
            replacement.mark = before->mark;
            m_replacements.erase(before);
        } else if (replacement.hasOld) {
            const QString mark = m_marks.value(name);
            replacement.mark = mark.isEmpty() ? MarkBeforeReplacing(name) : mark;
        }
        ForgetTables();
        m_replacements.push_back(replacement);
    });
}

TSqlConnection& TServerEngine::ConnectionForCreating()
{
    if (!DoesCreatingCommit())
        return Connection();
    // Servers end a connection that has been idle while the rows of a large table were written.
    if (!m_secondConnection || !m_secondConnection->IsAnswering()) {
        auto second = std::make_unique<TSqlConnection>(m_driver);
        OpenConnection(*second, m_login);
        m_secondConnection = std::move(second);
    }
    return *m_secondConnection;
}

QStringList TServerEngine::GetCreateTableScript(const TArvDataBaseTable& table) const
{
    const QString name = ServerName(table.Name());
    QStringList lines;
    for (const QString& sql : QStringList(DropStatement(name)) + CreateStatements(table, name))
        lines << QString() << (sql + u';').split(u'\n') << QString();
    return lines;
}

QString TServerEngine::ServerName(const QString& table) { return WideLowerCase(CheckTableName(table)); }

QString TServerEngine::CurrentName(const QString& table) const
{
    const QString name = ServerName(table);
    const auto replacement = std::ranges::find(m_replacements, name, &TReplacement::name);
    return replacement == m_replacements.end() ? name : replacement->newName;
}

// A start on a slow line asks a dozen times for the same table. After an error, callers wait for the server.
bool TServerEngine::TableExists(const QString& table) const
{
    if (m_columnsExpire.hasExpired() || Connection().LastError().isValid())
        RefreshColumns(table);
    return !GetColumns(table).empty();
}

void TServerEngine::RefreshColumns(const QString& table) const
{
    if (!m_lockedTables.contains(ServerName(table)))
        TArvDbsDataBaseSQL::RefreshColumns(table);
}

std::optional<std::vector<TFieldInfo>> TServerEngine::TakeColumnsReadAhead(const QString& table) const
{
    if (m_readAheadExpires.hasExpired())
        m_columnsReadAhead.clear();
    const auto node = m_columnsReadAhead.extract(table);
    return node ? std::optional(std::move(node.mapped())) : std::nullopt;
}

void TServerEngine::KeepColumnsReadAhead(TColumnsOfTables columns) const
{
    if (columns.empty())  // a transaction reads few, and the next reader needs those that are known
        return;
    m_columnsReadAhead = std::move(columns);
    m_readAheadExpires.setRemainingTime(readAheadLifetime);
}

// All tables of the catalogue; in a transaction, only those that it writes to, since imports ask often.
QStringList TServerEngine::TablesToReadWith(const QString& table) const
{
    QStringList tables = {table};
    const auto description = Config().GetDataBaseDescription();
    for (const TArvDataBaseTable& described : description->tables)
        if (described.Name() != table &&
            (!Connection().IsInTransaction() || m_lockedTables.contains(ServerName(described.Name()))))
            tables += described.Name();
    return tables;
}

// To ask the server would double the time of each read. Columns that are gone make it fail, and new ones are
// seen within a minute.
bool TServerEngine::WereColumnsStale(const QString&) const
{
    const bool hasFailed =
        Connection().LastError().isValid() && !Connection().IsCut() && !Connection().WasKeptOut();
    if (Connection().LastError().isValid())  // who waits for the server must ask it
        m_columnsReadAhead.clear();
    if (hasFailed || m_columnsExpire.hasExpired()) {
        ForgetColumns();
        m_columnsReadAhead.clear();
        Connection().ForgetStatements();
        m_columnsExpire.setRemainingTime(columnsLifetime);
    }
    return hasFailed;
}

void TServerEngine::ForgetTables()
{
    ForgetColumns();
    m_columnsReadAhead.clear();
    Connection().ForgetStatements();
}

QList<QStringList> GroupIndexFields(TArvDbsQuery rows, const QString& indexColumn, const QString& fieldColumn)
{
    QStringList names;
    QList<QStringList> indexes;
    for (; !rows.Eof(); rows.Next()) {
        const QString name = rows.ReadQueryField(indexColumn);
        if (!names.contains(name)) {
            names += name;
            indexes += QStringList();
        }
        indexes[names.indexOf(name)] += WideUpperCase(rows.ReadQueryField(fieldColumn));
    }
    return indexes;
}
