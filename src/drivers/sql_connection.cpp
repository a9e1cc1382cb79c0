#include "drivers/sql_connection.h"

#include "database/sql_dialect.h"
#include "database/sql_history.h"
#include "foundation/errors.h"

#include <QSqlDriver>
#include <QSqlError>
#include <QSqlRecord>
#include <algorithm>

namespace {

constexpr size_t maxPrepared = 15;

QString NextConnectionName()
{
    static int number = 0;
    return "Orvane" + QString::number(++number);
}

// What Qt adds to the database's words misleads: "Unable to fetch row" for a row that can't be written.
QString ReasonOf(const QSqlError& error)
{
    return error.databaseText().isEmpty() ? error.text() : error.databaseText();
}

}  // namespace

void TSqlConnection::Fail(const QSqlQuery& query, const QString& sql, const TArvKey& parameters)
{
    AddSqlHistory(sql + "\r\n" + FormatNameValueLines(parameters));
    ReportLastSql();
    const QString reason = ReasonOf(query.lastError());
    if (m_isInTransaction && HasLostTransaction && HasLostTransaction()) {
        m_lostBecause = m_lostBecause.value_or(reason);
        m_database.transaction();  // catches what SQL text from outside may still write
    }
    throw NqException(reason);
}

void TSqlConnection::BindAndRun(QSqlQuery& query, const QString& sql, const TArvKey& parameters)
{
    for (const TArvKeyField& parameter : parameters) {
        // A null text would be stored as null, which equals nothing.
        query.bindValue(parameter.name, parameter.value.isNull() ? QString("") : parameter.value);
    }
    if (!query.exec())
        Fail(query, sql, parameters);
    AddSqlHistory(sql);
}

std::vector<TArvDbsQuery::TRow> TSqlConnection::TakeRows(QSqlQuery& query, const QString& sql,
                                                         const TArvKey& parameters)
{
    const int columnCount = query.record().count();
    std::vector<TArvDbsQuery::TRow> rows;
    while (query.next()) {
        TArvDbsQuery::TRow& row = rows.emplace_back();
        row.reserve(columnCount);
        for (int i = 0; i < columnCount; ++i) {
            const QVariant value = query.value(i);
            row += value.metaType().id() == QMetaType::QByteArray ? QString() : value.toString();
        }
    }
    if (query.lastError().isValid())
        Fail(query, sql, parameters);
    return rows;
}

TSqlConnection::TSqlConnection(const QString& driver)
    : m_name(NextConnectionName()),
      m_database(QSqlDatabase::addDatabase(driver, m_name))
{}

TSqlConnection::~TSqlConnection()
{
    Close();
    m_database = {};  // Qt removes a connection that nobody holds
    QSqlDatabase::removeDatabase(m_name);
}

void TSqlConnection::Open(const QString& database)
{
    m_database.setDatabaseName(database);
    if (!m_database.open())
        throw NqException(ReasonOf(m_database.lastError()));
}

void TSqlConnection::Close()
{
    m_prepared.clear();
    m_isInTransaction = false;
    m_lostBecause.reset();
    m_database.close();
}

QVariant TSqlConnection::Handle() const { return m_database.driver()->handle(); }

void TSqlConnection::CheckIsOpen() const
{
    if (!IsOpen())
        throw NqException("!!TArvDbs hat noch keine gültige Datenbank");
}

void TSqlConnection::CheckCanWrite() const
{
    if (m_lostBecause)
        throw NqException(*m_lostBecause);
}

void TSqlConnection::StartTransaction()
{
    CheckIsOpen();
    if (!m_database.transaction())
        throw NqException(ReasonOf(m_database.lastError()));
    m_isInTransaction = true;
}

void TSqlConnection::Commit()
{
    m_isInTransaction = false;
    if (!m_lostBecause && m_database.commit())
        return;
    const QString reason = m_lostBecause.value_or(ReasonOf(m_database.lastError()));
    Rollback();
    throw NqException(reason);
}

void TSqlConnection::Rollback()
{
    // Fails only when nothing is left to take back: after a serious error the database has done it.
    m_database.rollback();
    m_isInTransaction = false;
    m_lostBecause.reset();
}

void TSqlConnection::Execute(const QString& sql, const TArvKey& parameters)
{
    CheckCanWrite();
    QSqlQuery query = Run(sql, parameters);
    Keep(sql, std::move(query));
}

std::vector<TArvDbsQuery::TRow> TSqlConnection::ReadRows(const QString& sql, const TArvKey& parameters)
{
    QSqlQuery query = Run(sql, parameters);
    std::vector<TArvDbsQuery::TRow> rows = TakeRows(query, sql, parameters);
    Keep(sql, std::move(query));
    return rows;
}

TArvDbsQuery TSqlConnection::OpenQuery(const QString& table, const QString& sql, const TArvKey& parameters)
{
    QSqlQuery query = Run(sql, parameters);
    QStringList columns;
    for (int i = 0; i < query.record().count(); ++i)
        columns += query.record().fieldName(i).toUpper();
    std::vector<TArvDbsQuery::TRow> rows = TakeRows(query, sql, parameters);
    // Once a table has changed, "*" finds other columns, and Qt would only have room for the old ones.
    if (!sql.contains(u'*'))
        Keep(sql, std::move(query));
    return {table, columns, std::move(rows)};
}

// Statements with blobs are not kept: Qt would hold the data as long as the statement.

std::optional<QByteArray> TSqlConnection::ReadBlob(const QString& sql, const TArvKey& parameters)
{
    QSqlQuery query = Run(sql, parameters);
    if (!query.next() && query.lastError().isValid())
        Fail(query, sql, parameters);
    if (!query.isValid())
        return std::nullopt;
    const QByteArray data = query.value(0).toByteArray();
    return data.isEmpty() ? std::nullopt : std::optional(data);
}

void TSqlConnection::WriteBlob(const QString& sql, const TArvKey& parameters, const QByteArray& data)
{
    CheckCanWrite();
    QSqlQuery query = Prepare(sql);
    query.bindValue(":Blob", data.isEmpty() ? QVariant(QMetaType(QMetaType::QByteArray)) : data);
    BindAndRun(query, sql, parameters);
}

QSqlQuery TSqlConnection::Prepare(const QString& sql)
{
    CheckIsOpen();
    const auto kept = std::ranges::find(m_prepared, sql, &TStatement::sql);
    if (kept != m_prepared.end()) {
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
    QSqlQuery query = Prepare(sql);
    BindAndRun(query, sql, parameters);
    return query;
}

void TSqlConnection::Keep(const QString& sql, QSqlQuery query)
{
    query.finish();
    if (m_prepared.size() == maxPrepared)
        m_prepared.erase(m_prepared.begin());
    m_prepared.push_back({sql, std::move(query)});
}
