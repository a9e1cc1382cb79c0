/*
 * Runs SQL over ODBC for Qt Sql: the driver holds the connection, and each result holds one
 * statement on it. A statement passes through Run, which repeats it after a timeout, and
 * TakeResult, which moves on to the first result with columns; fetch and data then read the rows.
 * Results outlive connections, so both sides compare connection numbers before a handle is used.
 * Once the driver has been told to give up, its number reads 0, and its results stop calling ODBC
 * until it is opened again.
 */
#include "drivers/odbc_driver.h"

#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlField>
#include <QSqlIndex>
#include <QSqlRecord>
#include <QSqlResult>
#include <functional>
#include <sql.h>
#include <sqlext.h>
#include <sqlucode.h>

namespace {

// Texts go to and from ODBC by casting the UTF-16 of QString, which works only where the driver
// manager has wide characters of two bytes.
static_assert(sizeof(SQLWCHAR) == sizeof(char16_t));

// Also limits the test by a second connection, which goes through open() as well.
constexpr SQLULEN loginSeconds = 10;
// The limit for one run, not for all of them together. A Timeout of 30 gives runs of 30, 60, 120,
// 240 and 480 seconds; 960 would be too long.
constexpr int maxStatementSeconds = 600;
constexpr qsizetype longestShortText = 4000;  // in characters; longer ones need another type
const QString lockTimeoutError = "1222";      // of SQL Server: it has answered

// ODBC declares its input texts as not const. The pointer is good only while the QString lives
// unchanged, so keep the text in a variable if the driver needs it after the call.
SQLWCHAR* Characters(const QString& text) { return const_cast<SQLWCHAR*>(text.utf16()); }

// ODBC takes attributes that are numbers in the pointer argument itself, not behind it.
SQLPOINTER Number(SQLULEN number) { return reinterpret_cast<SQLPOINTER>(number); }

// MariaDB's driver takes some letters, such as "Ø", for halves of a character, and cuts wide texts too early.
bool MiscountsWideTexts(SQLHANDLE connection)
{
    // Filled with zeros, so that a failed call leaves an empty name, which counts as another
    // driver.
    char16_t name[256] = {};
    SQLGetInfoW(connection, SQL_DRIVER_NAME, name, sizeof name, nullptr);
    return QString::fromUtf16(name).contains("maodbc");
}

// Joins all messages that the last call left on the handle. The next call on the same handle
// discards them, so this must come first. isTimeout is only ever set to true here; the caller
// clears it.
QSqlError ErrorOf(SQLSMALLINT kind, SQLHANDLE handle, QSqlError::ErrorType type, bool* isTimeout = nullptr)
{
    QStringList messages;
    QStringList codes;
    char16_t state[6];
    char16_t message[SQL_MAX_MESSAGE_LENGTH];
    SQLINTEGER code = 0;
    SQLSMALLINT length = 0;
    for (SQLSMALLINT i = 1;
         SQL_SUCCEEDED(SQLGetDiagRecW(kind, handle, i, reinterpret_cast<SQLWCHAR*>(state), &code,
                                      reinterpret_cast<SQLWCHAR*>(message), std::size(message), &length));
         ++i) {
        messages += QString::fromUtf16(message);
        codes += QString::number(code);
        // HYT00 and HYT01 are the states of timeouts. HYT00 with code 0 counts as one, with 1222
        // it doesn't: that server is there, and needs no test.
        if (isTimeout && QStringView(state).startsWith(u"HYT") && codes.last() != lockTimeoutError)
            *isTimeout = true;
    }
    // The native codes are joined by semicolons, such as "1222;0", so one error may hold several.
    return {"", messages.join(u' '), type, codes.join(u';')};
}

bool IsBinary(SQLSMALLINT type)
{
    return type == SQL_BINARY || type == SQL_VARBINARY || type == SQL_LONGVARBINARY;
}

// Numbers, dates and all the rest are declared as Double, though ReadValue gives them as texts,
// too. Only the difference between binary and other columns changes how a value is read.
QMetaType TypeOf(SQLSMALLINT type)
{
    switch (type) {
    case SQL_CHAR:
    case SQL_VARCHAR:
    case SQL_LONGVARCHAR:
    case SQL_WCHAR:
    case SQL_WVARCHAR:
    case SQL_WLONGVARCHAR:
        return QMetaType(QMetaType::QString);
    default:
        return QMetaType(IsBinary(type) ? QMetaType::QByteArray : QMetaType::Double);
    }
}

class TOdbcResult : public QSqlResult
{
public:
    explicit TOdbcResult(const TOdbcDriver* driver)
        : QSqlResult(driver),
          m_connectionNumber(driver->ConnectionNumber())
    {
        // Rows come from the driver one at a time and aren't kept, so there is no way back.
        setForwardOnly(true);
    }
    ~TOdbcResult() override { FreeStatement(); }

protected:
    // Preparing takes a turn to the server of its own, which pays from the second run on.
    bool prepare(const QString& sql) override
    {
        // Nothing is sent yet but the request for a new handle. The first exec() sends the text
        // directly, the second one prepares it, and later ones only execute it.
        m_sql = sql;
        m_hasRun = m_isPrepared = false;
        return Renew();
    }
    bool exec() override
    {
        if (!IsUsable())
            return false;
        // A cursor left open by the last run would make preparing or executing fail.
        SQLFreeStmt(m_statement, SQL_CLOSE);
        if (m_hasRun && !m_isPrepared)
            m_isPrepared = Succeeds(SQLPrepareW(m_statement, Characters(m_sql), SQL_NTS));
        if (m_hasRun && !m_isPrepared)
            return false;
        // Set before the outcome is known: after a failed first run, the next one prepares as
        // well.
        m_hasRun = true;
        const auto execute = [this] {
            return m_isPrepared ? SQLExecute(m_statement)
                                : SQLExecDirectW(m_statement, Characters(m_sql), SQL_NTS);
        };
        // The driver reads m_bound while it executes, also when Run repeats the statement. Only
        // then may the copies go; the next exec() binds anew.
        const bool works = Bind() && Run(execute, Odbc()->Timeout());
        m_bound.clear();
        return works;
    }
    bool reset(const QString& sql) override
    {
        // A block commits step by step, so it can't be cut off and run again.
        const int seconds = sql.contains("execute immediate") ? 0 : Odbc()->Timeout();
        return Renew() && Run([&] { return SQLExecDirectW(m_statement, Characters(sql), SQL_NTS); }, seconds);
    }
    void detachFromResultSet() override
    {
        // Ends the cursor but keeps the handle with what was prepared on it, so exec() can follow.
        if (IsUsable())
            SQLFreeStmt(m_statement, SQL_CLOSE);
    }

    bool fetchFirst() override { return fetch(0); }
    bool fetchLast() override { return false; }
    bool fetch(int row) override
    {
        // Only the next row can be had. Before the first row at() is -1, so 0 is accepted; asking
        // for the same row again fails.
        if (!isActive() || !IsUsable() || row != at() + 1)
            return false;
        m_values.clear();
        const SQLRETURN outcome = SQLFetch(m_statement);
        // Succeeds lets SQL_NO_DATA pass, so the end of the rows needs a test of its own. After a
        // real error, lastError() is set.
        if (outcome == SQL_NO_DATA || !Succeeds(outcome)) {
            setAt(QSql::AfterLastRow);
            return false;
        }
        setAt(row);
        return true;
    }
    // Reads columns from left to right and keeps them: not all drivers give them in any order, or twice.
    QVariant data(int column) override
    {
        // On a new row, data(2) reads columns 0, 1 and 2, and data(0) then comes from the list.
        // ReadValue adds a null when it fails, so the loop ends even then.
        while (m_values.size() <= column && IsUsable())
            m_values += ReadValue(int(m_values.size()));
        return m_values.value(column);
    }
    bool isNull(int column) override { return data(column).isNull(); }
    // Tells Qt that the number of rows is unknown.
    int size() override { return -1; }
    int numRowsAffected() override
    {
        SQLLEN count = -1;
        return IsUsable() && SQL_SUCCEEDED(SQLRowCount(m_statement, &count)) ? int(count) : -1;
    }
    QSqlRecord record() const override { return m_record; }

private:
    const TOdbcDriver* Odbc() const { return static_cast<const TOdbcDriver*>(driver()); }
    // The end of the connection has freed it.
    bool IsUsable() const
    {
        // Openings count from 1, and a closed or silent connection gives 0, so a statement made
        // before matches neither that nor a later opening.
        return m_statement && Odbc() && Odbc()->ConnectionNumber() == m_connectionNumber;
    }
    void FreeStatement()
    {
        if (IsUsable())
            SQLFreeHandle(SQL_HANDLE_STMT, m_statement);
        // On a connection given up, the handle is only forgotten here; disconnecting frees it.
        m_statement = nullptr;
    }
    bool Renew()
    {
        FreeStatement();
        setActive(false);
        setAt(QSql::BeforeFirstRow);
        m_connectionNumber = Odbc()->ConnectionNumber();
        m_statement = Odbc()->NewStatement();
        return m_statement;
    }
    // Turns an outcome into lastError(). SQL_NO_DATA is no failure: it marks the end of rows or
    // results, or an update that met no row. After a timeout, it also finds out by a second
    // connection whether waiting on makes sense, and leaves m_hasTimedOut for Run.
    bool Succeeds(SQLRETURN outcome)
    {
        if (SQL_SUCCEEDED(outcome) || outcome == SQL_NO_DATA)
            return true;
        m_hasTimedOut = false;
        setLastError(ErrorOf(SQL_HANDLE_STMT, m_statement, QSqlError::StatementError, &m_hasTimedOut));
        if (m_hasTimedOut && !Odbc()->IsServerAnswering())
            Odbc()->GiveUp();
        return false;
    }

    // A statement that has timed out has changed nothing, so it can run again.
    bool Run(const std::function<SQLRETURN()>& execute, int seconds)
    {
        for (;;) {
            // Closing leaves the parameters bound, so a repeated run finds them in place.
            SQLFreeStmt(m_statement, SQL_CLOSE);
            SQLSetStmtAttrW(m_statement, SQL_ATTR_QUERY_TIMEOUT, Number(SQLULEN(seconds)), SQL_IS_UINTEGER);
            if (TakeResult(execute()))
                return true;
            seconds *= 2;
            // Ends on other errors, without a limit, after GiveUp, which makes the statement
            // unusable, and when the doubled time passes the maximum.
            if (!m_hasTimedOut || seconds == 0 || !IsUsable() || seconds > maxStatementSeconds)
                return false;
        }
    }

    // The values must stay where they are until the statement has run.
    bool Bind()
    {
        const QVariantList& values = boundValues();
        // Sized once, before the first address is handed out: a vector that grows would move the
        // lengths the driver points to.
        m_bound.assign(size_t(values.size()), {});
        for (qsizetype i = 0; i < values.size(); ++i) {
            TBound& bound = m_bound[size_t(i)];
            const bool isBinary = values[i].metaType().id() == QMetaType::QByteArray;
            // Numbers and dates travel as texts, too, and the server converts them.
            const QString text = isBinary ? QString() : values[i].toString();
            bound.bytes = isBinary ? values[i].toByteArray() : ToBytes(text);
            // For a null, the driver looks at this mark and not at the bytes.
            bound.length = values[i].isNull() ? SQL_NULL_DATA : bound.bytes.size();
            // The length as the server counts it
            const qsizetype size = isBinary                   ? bound.bytes.size()
                                   : Odbc()->HasNarrowTexts() ? text.toUtf8().size()
                                                              : text.size();
            // Drivers may refuse a declared size of 0, so an empty text is declared with 1, while
            // bound.length still says 0. A size of 4000 keeps the short type, 4001 takes the long
            // one.
            if (!Succeeds(SQLBindParameter(m_statement, SQLUSMALLINT(i + 1), SQL_PARAM_INPUT,
                                           FormOf(isBinary),
                                           isBinary ? SQL_LONGVARBINARY : TextType(size > longestShortText),
                                           SQLULEN(std::max<qsizetype>(size, 1)), 0, bound.bytes.data(),
                                           bound.bytes.size(), &bound.length)))
                return false;
        }
        return true;
    }

    SQLSMALLINT TextType(bool isLong) const
    {
        if (Odbc()->HasNarrowTexts())
            return isLong ? SQL_LONGVARCHAR : SQL_VARCHAR;
        return isLong ? SQL_WLONGVARCHAR : SQL_WVARCHAR;
    }

    // How values pass between us and the driver
    SQLSMALLINT FormOf(bool isBinary) const
    {
        // ToBytes, ToText and the ending in ReadValue follow the same choice; change them
        // together, or texts are read in the wrong encoding.
        return isBinary ? SQL_C_BINARY : Odbc()->TakesUtf8() ? SQL_C_CHAR : SQL_C_WCHAR;
    }
    QByteArray ToBytes(const QString& text) const
    {
        return Odbc()->TakesUtf8() ? text.toUtf8()
                                   : QByteArray(reinterpret_cast<const char*>(text.utf16()),
                                                text.size() * qsizetype(sizeof(SQLWCHAR)));
    }
    QString ToText(const QByteArray& bytes) const
    {
        return Odbc()->TakesUtf8() ? QString::fromUtf8(bytes)
                                   : QString::fromUtf16(reinterpret_cast<const char16_t*>(bytes.constData()),
                                                        bytes.size() / qsizetype(sizeof(SQLWCHAR)));
    }

    // Some statements have several results. That of the first one with columns counts, and each error.
    bool TakeResult(SQLRETURN outcome)
    {
        setActive(false);
        setAt(QSql::BeforeFirstRow);
        m_record.clear();
        m_values.clear();
        SQLSMALLINT columns = 0;
        // With an insert followed by a select, the first outcome has no columns, and
        // SQLMoreResults leads to the select. Without any columns it goes on to SQL_NO_DATA, so an
        // error in a later statement is still found.
        for (;; outcome = SQLMoreResults(m_statement)) {
            if (!Succeeds(outcome))
                return false;
            if (SQL_SUCCEEDED(outcome))
                SQLNumResultCols(m_statement, &columns);
            if (columns > 0 || outcome == SQL_NO_DATA)
                break;
        }
        for (int i = 0; i < columns; ++i)
            m_record.append(DescribeColumn(i));
        // QSqlQuery moves through rows only if the result is both active and a select.
        setSelect(columns > 0);
        setActive(true);
        return true;
    }

    QSqlField DescribeColumn(int column)
    {
        char16_t name[256] = {};
        SQLSMALLINT nameLength = 0;
        SQLSMALLINT type = 0;
        SQLULEN size = 0;
        SQLSMALLINT digits = 0;
        SQLSMALLINT nullable = 0;
        // ODBC counts columns from 1, Qt from 0.
        SQLDescribeColW(m_statement, SQLUSMALLINT(column + 1), reinterpret_cast<SQLWCHAR*>(name),
                        std::size(name), &nameLength, &type, &size, &digits, &nullable);
        QSqlField field(QString::fromUtf16(name), TypeOf(type));
        field.setSqlType(type);
        // ODBC gives 0 for an unknown size, Qt wants -1. Sizes of long types may not fit into an
        // int, and are cut to its maximum.
        field.setLength(size == 0 ? -1 : int(std::min<SQLULEN>(size, std::numeric_limits<int>::max())));
        return field;
    }

    // Reads a value in pieces, as SQLGetData goes on where its last call stopped. For 10000 bytes,
    // the first call fills 4096 and reports 10000; room becomes 5904, and the second call brings
    // the rest.
    QVariant ReadValue(int column)
    {
        const bool isBinary = m_record.field(column).metaType().id() == QMetaType::QByteArray;
        // Texts end with a zero, for which there must be room.
        const qsizetype ending = isBinary ? 0 : Odbc()->TakesUtf8() ? 1 : sizeof(SQLWCHAR);
        const QVariant nothing = QVariant(QMetaType(isBinary ? QMetaType::QByteArray : QMetaType::QString));
        QByteArray value;
        for (qsizetype room = 4096;;) {
            const qsizetype before = value.size();
            value.resize(before + room + ending);
            SQLLEN rest = 0;
            const SQLRETURN outcome = SQLGetData(m_statement, SQLUSMALLINT(column + 1), FormOf(isBinary),
                                                 value.data() + before, room + ending, &rest);
            // A null and a failed read both give an empty variant; only the failure sets
            // lastError().
            if (rest == SQL_NULL_DATA || !Succeeds(outcome))
                return nothing;
            // rest is what was left before this call, without the ending. SQL_NO_DATA means that
            // the piece before was the last one.
            const bool isWhole = outcome == SQL_NO_DATA || (rest != SQL_NO_TOTAL && rest <= room);
            // Cuts off the closing zero as well, so that the next piece joins without a gap.
            value.resize(before + (outcome == SQL_NO_DATA ? 0 : isWhole ? rest : room));
            if (isWhole)
                break;
            // When the driver can't tell the total, the buffer doubles: 4096, 8192, 16384 bytes
            // and so on.
            room = rest == SQL_NO_TOTAL ? value.size() : rest - room;
        }
        return isBinary ? QVariant(value) : ToText(value);
    }

    // One parameter as the driver sees it: it keeps the addresses of both the data and the length
    // until the statement runs.
    struct TBound
    {
        QByteArray bytes;
        SQLLEN length = 0;
    };

    SQLHANDLE m_statement = nullptr;
    // The opening to which m_statement belongs.
    int m_connectionNumber;
    QString m_sql;  // of a statement with parameters
    bool m_hasRun = false;
    bool m_isPrepared = false;
    // Set by Succeeds for the last error, read by Run to decide on another attempt.
    bool m_hasTimedOut = false;
    std::vector<TBound> m_bound;
    QSqlRecord m_record;
    QVariantList m_values;  // of the current row, as far as they have been read
};

}  // namespace

// Qt owns the creator from here on.
void RegisterOdbcDriver() { QSqlDatabase::registerSqlDriver("QODBC", new QSqlDriverCreator<TOdbcDriver>); }

TOdbcDriver::TOdbcDriver() = default;

TOdbcDriver::~TOdbcDriver() { Free(); }

bool TOdbcDriver::hasFeature(DriverFeature feature) const
{
    // Named placeholders are left out, so Qt turns names such as ":Name" into question marks
    // before prepare() gets the text.
    return feature == Transactions || feature == PreparedQueries || feature == PositionalPlaceholders ||
           feature == BLOB || feature == Unicode;
}

bool TOdbcDriver::open(const QString& connectionText, const QString&, const QString&, const QString&, int,
                       const QString& options)
{
    // Must come before m_isSilent is cleared: Free asks a silent server for a rollback only if
    // disconnecting fails.
    Free();
    setLastError({});
    m_isSilent = false;
    // Kept with its password for the test by a second connection.
    m_connectionText = connectionText;
    // "Timeout=30;NarrowTexts" gives 30. Without the option the result is 0, which means no limit.
    m_timeout = options.section("Timeout=", 1).section(u';', 0, 0).toInt();
    m_hasNarrowTexts = options.contains("NarrowTexts");
    if (SQL_SUCCEEDED(SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &m_environment))) {
        // ODBC wants the version before a connection can be allocated. If allocating fails, the
        // handle stays null, and the calls below fail with it.
        SQLSetEnvAttr(m_environment, SQL_ATTR_ODBC_VERSION, Number(SQL_OV_ODBC3), SQL_IS_UINTEGER);
        SQLAllocHandle(SQL_HANDLE_DBC, m_environment, &m_connection);
    }
    SQLSetConnectAttrW(m_connection, SQL_ATTR_LOGIN_TIMEOUT, Number(loginSeconds), SQL_IS_UINTEGER);
    // NOPROMPT makes a connection text that lacks something fail, instead of opening a dialog of
    // the driver.
    const bool isOpened = SQL_SUCCEEDED(SQLDriverConnectW(m_connection, nullptr, Characters(connectionText),
                                                          SQL_NTS, nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT));
    // Counts failed openings, too, so results of the former connection stay unusable in either
    // case.
    ++m_connectionNumber;
    if (!isOpened)
        setLastError(ErrorOf(SQL_HANDLE_DBC, m_connection, QSqlError::ConnectionError));
    m_takesUtf8 = isOpened && MiscountsWideTexts(m_connection);
    setOpenError(!isOpened);
    setOpen(isOpened);
    return isOpened;
}

void TOdbcDriver::close()
{
    Free();
    setOpen(false);
    setOpenError(false);
}

// Leaves isOpen() as it was, since it needs that itself; open() and close() set it afterwards.
void TOdbcDriver::Free()
{
    // Some drivers refuse to disconnect in a transaction, whose locks would then last as long as the program.
    // A silent server is asked to roll back only in that case, since its answer may take long.
    if (IsAnswering())
        SQLEndTran(SQL_HANDLE_DBC, m_connection, SQL_ROLLBACK);
    if (isOpen() && !SQL_SUCCEEDED(SQLDisconnect(m_connection))) {
        SQLEndTran(SQL_HANDLE_DBC, m_connection, SQL_ROLLBACK);
        SQLDisconnect(m_connection);
    }
    if (m_connection)
        SQLFreeHandle(SQL_HANDLE_DBC, m_connection);
    if (m_environment)
        SQLFreeHandle(SQL_HANDLE_ENV, m_environment);
    // The destructor may call this again after close(), and must find nothing left to free.
    m_connection = m_environment = nullptr;
}

bool TOdbcDriver::IsServerAnswering() const
{
    // The temporary driver disconnects by itself at the end of the line. The wait is bounded by
    // loginSeconds.
    return TOdbcDriver().open(m_connectionText, {}, {}, {}, -1, {});
}

// ODBC has no call to begin a transaction: with autocommit off, the next statement starts one.
bool TOdbcDriver::SetAutoCommit(bool isOn)
{
    if (SQL_SUCCEEDED(SQLSetConnectAttrW(m_connection, SQL_ATTR_AUTOCOMMIT,
                                         Number(isOn ? SQL_AUTOCOMMIT_ON : SQL_AUTOCOMMIT_OFF),
                                         SQL_IS_UINTEGER)))
        return true;
    setLastError(ErrorOf(SQL_HANDLE_DBC, m_connection, QSqlError::TransactionError));
    return false;
}

// True means that the server has committed or rolled back, even if autocommit can't be turned on
// again. After a failure, autocommit stays off and the transaction may still be open.
bool TOdbcDriver::EndTransaction(bool keeps)
{
    if (!IsAnswering())
        return false;
    if (SQL_SUCCEEDED(SQLEndTran(SQL_HANDLE_DBC, m_connection, keeps ? SQL_COMMIT : SQL_ROLLBACK))) {
        if (!SetAutoCommit(true))
            GiveUp();  // it has done this, and would store nothing that follows
        return true;
    }
    setLastError(ErrorOf(SQL_HANDLE_DBC, m_connection, QSqlError::TransactionError));
    return false;
}

bool TOdbcDriver::beginTransaction() { return IsAnswering() && SetAutoCommit(false); }

bool TOdbcDriver::commitTransaction() { return EndTransaction(true); }

bool TOdbcDriver::rollbackTransaction() { return EndTransaction(false); }

QSqlResult* TOdbcDriver::createResult() const { return new TOdbcResult(this); }

void* TOdbcDriver::NewStatement() const
{
    SQLHANDLE statement = nullptr;
    if (!IsAnswering() || !SQL_SUCCEEDED(SQLAllocHandle(SQL_HANDLE_STMT, m_connection, &statement)))
        return nullptr;
    // Run sets its own limit for each attempt; this one serves primaryIndex, which doesn't go
    // through Run.
    if (m_timeout > 0)
        SQLSetStmtAttrW(statement, SQL_ATTR_QUERY_TIMEOUT, Number(SQLULEN(m_timeout)), SQL_IS_UINTEGER);
    return statement;
}

// Catalogue functions compare names as they are stored. Where unquoted names are stored in
// capitals, "arv.item" must be asked for as "ARV.ITEM". If the driver doesn't answer, the name
// stays unchanged.
QString TOdbcDriver::InCaseOfNames(const QString& name) const
{
    SQLUSMALLINT letterCase = 0;
    SQLGetInfoW(m_connection, SQL_IDENTIFIER_CASE, &letterCase, sizeof letterCase, nullptr);
    return letterCase == SQL_IC_UPPER ? name.toUpper() : letterCase == SQL_IC_LOWER ? name.toLower() : name;
}

// Qt asks for keys of a driver that it doesn't let change.
void TOdbcDriver::NoteError(const QSqlError& error) const
{
    const_cast<TOdbcDriver*>(this)->setLastError(error);
}

QSqlIndex TOdbcDriver::primaryIndex(const QString& table) const
{
    NoteError({});
    QSqlIndex index(table);
    const SQLHANDLE statement = NewStatement();
    if (!statement) {
        NoteError(ErrorOf(SQL_HANDLE_DBC, m_connection, QSqlError::ConnectionError));
        return index;
    }
    // "arv.item" gives the owner "arv" and the name "item"; a plain "item" gives no owner, and the
    // search isn't narrowed to one.
    const QString owner = InCaseOfNames(table.section(u'.', 0, -2));
    const QString name = InCaseOfNames(table.section(u'.', -1));
    SQLRETURN outcome = SQLPrimaryKeysW(statement, nullptr, 0, owner.isEmpty() ? nullptr : Characters(owner),
                                        SQL_NTS, Characters(name), SQL_NTS);
    // Sorted by position in the key, whatever the order of the rows.
    QMap<SQLSMALLINT, QString> columns;
    while (SQL_SUCCEEDED(outcome) && SQL_SUCCEEDED(outcome = SQLFetch(statement))) {
        char16_t column[256] = {};
        SQLSMALLINT position = 0;
        // Column 4 is the column's name and 5 its position in the key, read from left to right as
        // some drivers demand.
        SQLGetData(statement, 4, SQL_C_WCHAR, column, sizeof column, nullptr);
        SQLGetData(statement, 5, SQL_C_SSHORT, &position, sizeof position, nullptr);
        columns[position] = QString::fromUtf16(column);
    }
    // Only SQL_NO_DATA shows that all rows were read. Otherwise the columns found so far are
    // dropped, as part of a key would pass for the whole.
    if (outcome != SQL_NO_DATA) {
        NoteError(ErrorOf(SQL_HANDLE_STMT, statement, QSqlError::StatementError));
        columns.clear();
    }
    // Only after ErrorOf, which reads its messages from this handle.
    SQLFreeHandle(SQL_HANDLE_STMT, statement);
    for (const QString& column : std::as_const(columns))
        index.append(QSqlField(column));
    return index;
}
