/*
 * Runs SQL through Qt's drivers, on a server once SetServer was called and on SQLite files
 * otherwise, and turns errors into exceptions. Run sends a statement as it is or takes a prepared
 * query from a small store, to which Keep returns it. Fail finds out whether the connection is
 * cut; RepeatWhenCut then lets harmless work open it again and run once more. A transaction may be
 * begun only with its first write, and once it is lost, m_lostBecause refuses further writes until
 * Rollback or Close.
 */
#include "drivers/sql_connection.h"

#include "drivers/mysql_wait.h"
#include "drivers/silent_server.h"
#include "drivers/sql_errors.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "sql/driver.h"
#include "sql/sql_dialect.h"
#include "sql/sql_history.h"

#include <QDeadlineTimer>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QSqlDriver>
#include <QSqlField>
#include <QSqlIndex>
#include <algorithm>
#include <sqlite3.h>

namespace {

constexpr size_t maxPrepared = 15;
constexpr qint64 silence = 5000;  // milliseconds
// A server that can't be reached counts as silent only if the attempt took this long; a quick
// refusal holds nobody up.
constexpr qint64 slowRefusal = 1000;

const QString connectionIsCut = "!!Die Verbindung zum Datenbankserver ist unterbrochen.";

// Qt finds connections by name, and a second one under the same name would replace the first.
QString NextConnectionName()
{
    static int number = 0;
    return "Orvane" + QString::number(++number);
}

// Only the database's own words: Qt's misleads with "Unable to fetch row" for a row that can't be written.
QString ReasonOf(const QSqlError& error)
{
    return error.databaseText().isEmpty() ? error.text() : error.databaseText();
}

// The first error ends them.
QSqlError RunAll(const QStringList& statements, bool areSentTogether, const QSqlDatabase& database)
{
    QSqlError error;
    for (const QString& sql : areSentTogether ? QStringList(statements.join("; ")) : statements) {
        QSqlQuery query(sql, database);
        // Walks through all results, because the error of a later statement shows only when its
        // result is reached.
        while (query.nextResult()) {
        }
        error = query.lastError();
        if (error.isValid())
            break;
    }
    return error;
}

// Decides what may be sent twice. A statement that begins in another way, even with a blank,
// counts as writing.
bool OnlyReads(const QString& sql)
{
    return sql.startsWith(u"select ", Qt::CaseInsensitive) || sql.startsWith(u"show ", Qt::CaseInsensitive);
}

}  // namespace

bool TSqlConnection::LastErrorIs(int code) const { return HasErrorCode(m_lastError, code); }

// A server is asked by its probe, files by HasLostFile. Files without that function count as
// present.
bool TSqlConnection::IsAnswering() const
{
    return m_server ? AskAside(m_server->probe).has_value() : !HasLostFile || !HasLostFile();
}

// Asks for m_isCut too, because the message says that the password is no longer accepted: it is
// meant for opening a lost connection again.
bool TSqlConnection::IsLoginRefused() const
{
    return m_isCut && m_server &&
           std::ranges::any_of(m_server->loginErrors, [this](int code) { return LastErrorIs(code); });
}

bool TSqlConnection::WasKeptOut() const
{
    const QList<int> codes = m_server ? m_server->lockErrors : QList<int>{SQLITE_BUSY};
    return std::ranges::any_of(codes, [this](int code) { return LastErrorIs(code); });
}

// Drivers have many words for a lost connection, so the server is asked.
void TSqlConnection::NoteFailure(const QSqlError& error)
{
    // The error is stored before the probe runs, and AskAside leaves it alone, so Reason can still
    // explain it.
    m_lastError = error;
    m_isCut = !IsAnswering();
}

QString TSqlConnection::Reason() const
{
    if (m_isCut && !m_server)
        return DescribeLostFile();
    // A refused login implies a cut, so it has to be asked first, or its message would never
    // appear. The database's own words follow in parentheses.
    const QString explanation = IsLoginRefused()
                                    ? TranslateText("!!Der Datenbankserver nimmt das Passwort nicht mehr an.")
                                : m_isCut      ? TranslateText(connectionIsCut)
                                : WasKeptOut() ? TranslateText(othersWrite)
                                               : ExplainSqlError(m_lastError, m_database.driverName());
    const QString reason = ReasonOf(m_lastError);
    return explanation.isEmpty() ? reason : explanation + "\r\n(" + reason + ")";
}

// After a failure the history gets the values as well; a successful statement leaves only its text
// there.
void TSqlConnection::Fail(const QSqlQuery& query, const QString& sql, const TArvKey& parameters)
{
    AddSqlHistory(sql + "\r\n" + FormatNameValueLines(parameters));
    ReportLastSql();
    Fail(query.lastError());
}

void TSqlConnection::Fail(const QSqlError& error)
{
    NoteFailure(error);
    const QString reason = Reason();
    // What the transaction has written so far is gone. m_hasBegun stays set, so RepeatWhenCut
    // won't run the last statement alone, and m_lostBecause makes later writes fail. value_or
    // keeps the first reason, since later errors only follow from it.
    if (m_hasBegun && (m_isCut || (HasLostTransaction && HasLostTransaction()))) {
        m_lostBecause = m_lostBecause.value_or(reason);
        m_database.rollback();     // on some servers, the start of a transaction commits what is left
        m_database.transaction();  // catches what SQL text from outside may still write
    }
    Throw(reason);
}

void TSqlConnection::Throw(const QString& reason) const
{
    if (m_isCut)
        throw TConnectionCut(reason);
    if (WasKeptOut())
        throw TKeptOut(reason);
    throw NqException(reason);
}

// Servers end connections that have been idle for some hours, and the next statement fails at once. One that
// got no answer for long is not repeated, since the window stands still meanwhile, unless the server is
// there.
template <typename TWork>
auto TSqlConnection::RepeatWhenCut(const TWork& work, bool isHarmless)
{
    // Stands before the clock and the try block: the time for opening again doesn't count as
    // silence, and a failure to open is not repeated.
    EnsureOpen();
    const QDeadlineTimer silent(silence);
    try {
        return work();
    } catch (const NqException&) {
        // A cut noticed after 100 ms allows a second try; after 6 seconds only WasForgotten does.
        const bool tookLong = silent.hasExpired() && !WasForgotten(m_database);
        // Writing twice could change rows twice, and within a begun transaction the earlier
        // statements would be missing from the new connection.
        if (!isHarmless || !m_isCut || m_hasBegun || tookLong)
            throw;
    }
    // The work calls EnsureOpen itself, which opens the cut connection again. A second failure
    // goes to the caller.
    return work();
}

// Bytes become text only if the server is known to give texts that way and they are valid UTF-8;
// other bytes give an empty text. FromStoredText comes last and sees the empty ones too.
QString TSqlConnection::TextOf(const QVariant& value) const
{
    QString text;
    if (value.metaType().id() != QMetaType::QByteArray)
        text = value.toString();
    else if (const QByteArray bytes = value.toByteArray();
             m_server && m_server->givesTextsAsBytes && !bytes.isEmpty() && bytes.isValidUtf8())
        text = QString::fromUtf8(bytes);
    if (FromStoredText)
        return FromStoredText(text);
    return text;
}

void TSqlConnection::BindAndRun(QSqlQuery& query, const QString& sql, const TArvKey& parameters)
{
    for (const TArvKeyField& parameter : parameters) {
        // WithValues does the same for values that are written into the statement; FromStoredText
        // in TextOf is the way back.
        const QString value = ToStoredText ? ToStoredText(parameter.value) : parameter.value;
        // A null text would be stored as null, which equals nothing.
        query.bindValue(parameter.name, value.isNull() ? QString("") : value);
    }
    if (!query.exec())
        Fail(query, sql, parameters);
    AddSqlHistory(sql);
}

std::vector<TArvDbsQuery::TRow> TSqlConnection::TakeRows(QSqlQuery& query, const QString& sql,
                                                         const TArvKey& parameters, int maxRows,
                                                         const QList<int>& blobs)
{
    const int columnCount = query.record().count();
    std::vector<TArvDbsQuery::TRow> rows;
    // The limit is checked before the next row is fetched, so with 3 no fourth row is asked for. 0
    // means all rows.
    while ((maxRows <= 0 || std::ssize(rows) < maxRows) && query.next()) {
        TArvDbsQuery::TRow& row = rows.emplace_back();
        row.reserve(columnCount);
        // Latin-1 maps each byte to one character, so a blob passes through the text unchanged.
        for (int i = 0; i < columnCount; ++i)
            row += blobs.contains(i) ? QString::fromLatin1(query.value(i).toByteArray())
                                     : TextOf(query.value(i));
    }
    // next() returns false at the end and after an error alike; only the error tells a complete
    // result from a broken one.
    if (query.lastError().isValid())
        Fail(query, sql, parameters);
    return rows;
}

TSqlConnection::TSqlConnection(const QString& driver)
    : m_name(NextConnectionName()),
      m_database(QSqlDatabase::addDatabase(driver, m_name))
{
    if (driver == "QSQLITE")
        m_database.setConnectOptions("QSQLITE_OPEN_URI");  // enciphered files are opened by their address
}

TSqlConnection::~TSqlConnection()
{
    // Drops the prepared queries as well, which must be gone before Qt removes their connection.
    Close();
    m_database = {};  // Qt removes a connection that nobody holds
    QSqlDatabase::removeDatabase(m_name);
}

// Belongs before Open, which uses these values. It also makes the object treat its database as a
// server's rather than as files.
void TSqlConnection::SetServer(const TSqlServer& server)
{
    m_server = server;
    m_database.setHostName(server.host);
    m_database.setPort(server.port);
    m_database.setUserName(server.login.user);
    m_database.setPassword(server.login.password);
    m_database.setConnectOptions(server.options);
}

void TSqlConnection::Open(const QString& database)
{
    // Prepared queries belong to the connection that is about to be replaced.
    m_prepared.clear();
    m_database.setDatabaseName(database);
    const QDeadlineTimer slow(slowRefusal);
    m_lastError = m_database.open() ? QSqlError() : m_database.lastError();
    NoteSilence(m_database, slow.hasExpired() && IsServerUnreachable(m_lastError));
    if (m_database.isOpen() && m_database.driverName() == "QMYSQL")
        WaitWhileStatementRuns(m_database);
    // Runs at each opening, so a connection that was opened again has the same session settings as
    // the first.
    if (m_server && !m_lastError.isValid())
        m_lastError = RunAll(m_server->session, m_server->takesStatementsTogether, m_database);
    // A failed session statement counts like a failed login. m_isCut is cleared only below, so
    // Reason and Throw still know whether a lost connection was being opened again.
    if (m_lastError.isValid() || !m_database.isOpen()) {
        m_database.close();
        Throw(Reason());
    }
    m_isCut = false;
}

void TSqlConnection::Close()
{
    m_prepared.clear();
    m_isInTransaction = m_hasBegun = false;
    m_lostBecause.reset();
    m_isCut = false;
    m_database.close();
}

QVariant TSqlConnection::Handle() const { return m_database.driver()->handle(); }

void TSqlConnection::EnsureOpen()
{
    if (!IsOpen())  // Qt has no words for that error
        throw NqException("!!TArvDbs hat noch keine gültige Datenbank");
    // Fails at once in place of another long wait. Within a begun transaction the statement is
    // still tried.
    if (m_server && !m_hasBegun && IsServerSilent(m_database))
        throw TConnectionCut(TranslateText(connectionIsCut));
    if (m_isCut) {
        // After a lost transaction the connection stays cut until the caller rolls back. Otherwise
        // the remaining writes would reach a new connection without the earlier ones.
        CheckCanWrite();
        OpenAgain();
    }
    // An old error would otherwise still answer LastErrorIs and WasKeptOut.
    if (m_lastError.isValid())
        m_lastError = QSqlError();
}

void TSqlConnection::OpenAgain()
{
    if (m_server)
        return Open(m_database.databaseName());
    // If OpenFilesAgain throws while the database is open, the files count as cut and the next
    // EnsureOpen tries again. On success m_isCut stays as OpenFilesAgain left it.
    auto stayCut = qScopeGuard([this] { m_isCut = m_database.isOpen(); });
    OpenFilesAgain();
    stayCut.dismiss();
}

void TSqlConnection::CheckCanWrite() const
{
    if (m_lostBecause)
        throw NqException(*m_lostBecause);
}

// Whatever changes rows runs it first.
void TSqlConnection::PrepareToWrite()
{
    CheckCanWrite();
    // A transaction that StartTransaction only noted begins here, with its first write.
    if (m_isInTransaction && !m_hasBegun)
        Begin();
}

// Where several statements fit in one message, the start is only noted, and one that writes
// nothing costs no commit. Other databases begin at once. The flag is set last, so a failure
// leaves no transaction behind.
void TSqlConnection::StartTransaction()
{
    if (m_server && m_server->takesStatementsTogether)
        EnsureOpen();
    else
        Begin();
    m_isInTransaction = true;
}

void TSqlConnection::Begin()
{
    const auto begin = [this] {
        EnsureOpen();
        if (m_database.transaction())
            return;
        NoteFailure(m_database.lastError());
        Throw(Reason());
    };
    // Harmless to repeat, since nothing has been written yet. m_hasBegun is set only afterwards,
    // because RepeatWhenCut refuses to repeat once it is set.
    RepeatWhenCut(begin, true);
    m_hasBegun = true;
}

// Returns the first value of the first row, so the statement must give one. If the transaction is
// still to begin, "begin" travels in the same message and saves a question to the server.
QString TSqlConnection::BeginWith(const QString& sql)
{
    if (!m_isInTransaction || m_hasBegun)
        return ReadRows(sql).at(0).at(0);
    const auto begin = [&] {
        QSqlQuery query = RunUnprepared("begin; " + sql);
        // Set as soon as "begin" has worked: if the statement behind it fails, Rollback still has
        // something to take back.
        m_hasBegun = true;
        // The first result belongs to "begin"; nextResult moves on to that of the statement.
        if (!query.nextResult() || !query.next())
            Fail(query, sql, {});
        return TextOf(query.value(0));
    };
    return RepeatWhenCut(begin, true);
}

// Returns true if "next" was sent along with the commit, so on false the caller still has to run
// it. That includes a transaction that never began.
bool TSqlConnection::Commit(const QString& next)
{
    m_isInTransaction = false;
    if (!m_lostBecause && !m_hasBegun)
        return false;
    if (!m_lostBecause) {
        const bool runsNext = !next.isEmpty() && m_server && m_server->takesStatementsTogether;
        QSqlQuery query(m_database);
        if (runsNext ? query.exec("commit; " + next) : m_database.commit()) {
            m_hasBegun = false;
            return runsNext;
        }
        NoteFailure(runsNext ? query.lastError() : m_database.lastError());
    }
    // When the line breaks during the commit, nobody knows whether the server carried it out,
    // unlike a transaction already known to be lost. Both values are read before Rollback, which
    // clears m_lostBecause.
    const bool isUnanswered = !m_lostBecause && m_isCut;
    const QString reason = m_lostBecause.value_or(Reason());
    Rollback();
    if (isUnanswered)
        throw TUnansweredCommit(
            reason + "\r\n\r\n" +
            TranslateText("!!Es ist ungewiss, ob die letzte Änderung gespeichert wurde. Bitte "
                          "sehen Sie nach, bevor Sie sie wiederholen."));
    throw NqException(reason);
}

void TSqlConnection::CommitAndGoOn()
{
    try {
        Commit();
        StartTransaction();
    } catch (const NqException& error) {
        // Commit has already rolled back. With both members set, the caller's next writes are
        // refused in place of running outside a transaction, until it calls Rollback itself.
        m_isInTransaction = true;  // for the caller it still is
        m_lostBecause = error.Text();
        throw;
    }
}

void TSqlConnection::Rollback()
{
    // Fails only when nothing is left to take back: after a serious error the database has done it.
    if (m_hasBegun && m_database.isOpen())
        m_database.rollback();
    // Clearing m_lostBecause lets writes through again.
    m_isInTransaction = m_hasBegun = false;
    m_lostBecause.reset();
}

void TSqlConnection::Execute(const QString& sql, const TArvKey& parameters)
{
    PrepareToWrite();
    QSqlQuery query = Run(sql, parameters);
    Keep(sql, parameters, std::move(query));
}

// Reading doesn't call PrepareToWrite, so a transaction that was only noted stays unbegun.
std::vector<TArvDbsQuery::TRow> TSqlConnection::ReadRows(const QString& sql, const TArvKey& parameters,
                                                         const QList<int>& blobs)
{
    QSqlQuery query = Run(sql, parameters);
    std::vector<TArvDbsQuery::TRow> rows = TakeRows(query, sql, parameters, 0, blobs);
    Keep(sql, parameters, std::move(query));
    return rows;
}

TArvDbsQuery TSqlConnection::OpenQuery(const QString& table, const QString& sql, const TArvKey& parameters,
                                       int maxRows)
{
    QSqlQuery query = Run(sql, parameters);
    const QSqlRecord record = query.record();
    // Taken from the result's description, so the columns are known even without rows.
    QStringList columns;
    for (int i = 0; i < record.count(); ++i)
        columns += record.fieldName(i).toUpper();
    std::vector<TArvDbsQuery::TRow> rows = TakeRows(query, sql, parameters, maxRows);
    // Once a table has changed, "*" finds other columns, and Qt would only have room for the old ones.
    if (!sql.contains(u'*'))
        Keep(sql, parameters, std::move(query));
    return {table, columns, std::move(rows)};
}

// Needs a server, whose codes tell a missing table from other errors. For a missing table the
// query comes back inactive, and the result is empty.
std::optional<QSqlRecord> TSqlConnection::RunIfTableExists(const QString& sql)
{
    const QSqlQuery query = RepeatWhenCut([&] { return RunUnprepared(sql, {}, true); }, OnlyReads(sql));
    return query.isActive() ? std::optional(query.record()) : std::nullopt;
}

// Calls neither EnsureOpen nor Fail and leaves m_lastError alone, so IsAnswering can use it in the
// middle of handling a failure. A failed question and one without rows both give nothing.
std::optional<QString> TSqlConnection::AskAside(const QString& sql) const
{
    QSqlQuery query(m_database);
    query.setForwardOnly(true);
    return query.exec(sql) && query.next() ? std::optional(query.value(0).toString()) : std::nullopt;
}

QStringList TSqlConnection::PrimaryKeyOf(const QString& table)
{
    EnsureOpen();
    const QSqlIndex key = m_database.primaryIndex(table);
    if (m_database.lastError().isValid())
        Fail(m_database.lastError());
    QStringList fields;
    for (int i = 0; i < key.count(); ++i)
        fields += key.fieldName(i).toUpper();
    return fields;
}

// No row, a NULL and an empty blob all give nothing.
std::optional<QByteArray> TSqlConnection::ReadBlob(const QString& sql, const TArvKey& parameters)
{
    QSqlQuery query = Run(sql, parameters);
    const QByteArray data = query.next() ? query.value(0).toByteArray() : QByteArray();
    if (query.lastError().isValid())  // ODBC fetches the value only now
        Fail(query, sql, parameters);
    return data.isEmpty() ? std::nullopt : std::optional(data);
}

// The statement must select the name first and the data second. Empty data are left out, and of
// two rows with one name the later counts.
QHash<QString, QByteArray> TSqlConnection::ReadBlobs(const QString& sql, const TArvKey& parameters)
{
    QSqlQuery query = Run(sql, parameters);
    QHash<QString, QByteArray> blobs;
    while (query.next())
        if (const QByteArray data = query.value(1).toByteArray(); !data.isEmpty())
            blobs.insert(TextOf(query.value(0)), data);
    if (query.lastError().isValid())
        Fail(query, sql, parameters);
    Keep(sql, parameters, std::move(query));
    return blobs;
}

// The keys of the blobs are placeholders in the statement, and empty data are stored as NULL. It
// doesn't go through RepeatWhenCut, so a write that was cut off is not sent again.
void TSqlConnection::WriteBlobs(const QString& sql, const TArvKey& parameters,
                                const QMap<QString, QByteArray>& blobs)
{
    PrepareToWrite();
    const QVariant nothing = QVariant(QMetaType(QMetaType::QByteArray));
    QSqlQuery query = Prepare(sql);
    for (const auto& [name, data] : blobs.asKeyValueRange())
        query.bindValue(name, data.isEmpty() ? nothing : data);
    BindAndRun(query, sql, parameters);
    for (const QString& name : blobs.keys())
        query.bindValue(name, nothing);  // Qt would hold the data as long as the statement
    Keep(sql, parameters, std::move(query));
}

QSqlQuery TSqlConnection::Prepare(const QString& sql)
{
    // Comes before the search, because opening again empties m_prepared.
    EnsureOpen();
    const auto kept = std::ranges::find(m_prepared, sql, &TStatement::sql);
    if (kept != m_prepared.end()) {
        // The query leaves the store while it is in use, so the same SQL run meanwhile gets one of
        // its own.
        QSqlQuery query = std::move(kept->query);
        m_prepared.erase(kept);
        return query;
    }
    QSqlQuery query(m_database);
    query.setForwardOnly(true);
    if (!query.prepare(sql))
        Fail(query, sql, {});
    return query;
}

QSqlQuery TSqlConnection::Run(const QString& sql, const TArvKey& parameters)
{
    const auto run = [&] {
        if (RunsUnprepared(sql, parameters))
            return RunUnprepared(sql, parameters);
        QSqlQuery query = Prepare(sql);
        BindAndRun(query, sql, parameters);
        return query;
    };
    return RepeatWhenCut(run, OnlyReads(sql));
}

// Text in quotes may look like a parameter. Our own statements quote nothing but empty text.
bool TSqlConnection::RunsUnprepared(const QString& sql, const TArvKey& parameters) const
{
    // Quotes may only come as empty pairs: "a = '' and b = :Param0" has two quotes and one pair, 2
    // = 2 * 1, and passes. "a = 'x:y'" has two quotes and no pair, so it is prepared. Keep asks
    // the same question to know whether there is a prepared query to store.
    return m_server && (parameters.empty() || (m_server->quotesValues && OnlyReads(sql) &&
                                               sql.count(u'\'') == 2 * sql.count("''")));
}

QString TSqlConnection::WithValues(const QString& sql, const TArvKey& parameters) const
{
    // Takes the whole name, so ":Param1" is not found within ":Param10". The search runs over the
    // statement and not over the result, so a colon in an inserted value does no harm. An unknown
    // placeholder is copied as it stands.
    static const QRegularExpression placeholder(":\\w+");
    QString text;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : placeholder.globalMatch(sql)) {
        const auto parameter = std::ranges::find(parameters, match.captured(), &TArvKeyField::name);
        if (parameter == parameters.end())
            continue;
        // The driver escapes bytes as the server wants them; texts it would escape by rules of its own.
        QSqlField value({}, QMetaType(QMetaType::QByteArray));
        const QByteArray bytes = (ToStoredText ? ToStoredText(parameter->value) : parameter->value).toUtf8();
        value.setValue(bytes.isNull() ? QByteArray("") : bytes);  // null bytes would become NULL
        text += sql.mid(end, match.capturedStart() - end) + m_database.driver()->formatValue(value);
        end = match.capturedEnd();
    }
    return text + sql.mid(end);
}

// Qt's MySQL driver takes rows that break off with the connection for a statement without any.
bool TSqlConnection::HasBrokenOff(const QSqlQuery& query, const QString& sql) const
{
    // The probe comes last, as it costs a question to the server.
    return m_database.driverName() == "QMYSQL" && query.isActive() && !query.isSelect() && OnlyReads(sql) &&
           !IsAnswering();
}

// Runs a statement without preparing it: one question to the server in place of three.
QSqlQuery TSqlConnection::RunUnprepared(const QString& sql, const TArvKey& parameters, bool mayLackTable)
{
    EnsureOpen();
    QSqlQuery query(m_database);
    query.setForwardOnly(true);
    const auto isLastError = [&](int code) { return HasErrorCode(query.lastError(), code); };
    // A missing table passes if the caller allows it, and the returned query is then inactive.
    if (!query.exec(parameters.empty() ? sql : WithValues(sql, parameters)) &&
        !(mayLackTable && std::ranges::any_of(m_server->missingTableErrors, isLastError)))
        Fail(query, sql, parameters);
    // The driver has reported no error, so one is made for Fail. It marks the connection as cut,
    // and the read can be repeated.
    if (HasBrokenOff(query, sql))
        Fail(QSqlError({}, "Lost connection to server during query", QSqlError::ConnectionError));
    AddSqlHistory(sql);
    return query;
}

void TSqlConnection::Keep(const QString& sql, const TArvKey& parameters, QSqlQuery query)
{
    if (RunsUnprepared(sql, parameters))
        return;
    // Releases the result but keeps the statement prepared; an unfinished read would go on holding
    // its lock in SQLite.
    query.finish();
    // Prepare takes queries out and Keep adds them at the end, so the first is the one unused for
    // longest.
    if (m_prepared.size() == maxPrepared)
        m_prepared.erase(m_prepared.begin());
    m_prepared.push_back({sql, std::move(query)});
}
