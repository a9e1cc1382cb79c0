/*
 * Stands in for an ODBC connection with a Qt SQL driver that answers from a script and logs what
 * it is asked. Constructing a TScriptedOdbc publishes it through the file-wide script pointer and
 * registers the driver as QODBC. Driver and results then reach the script only through that
 * pointer, so it must outlive their use. Executed statements and transaction steps land in one
 * list, which preserves their relative order.
 */
#include "drivers/scripted_odbc.h"

#include "drivers/odbc_driver.h"

#include <QRegularExpression>
#include <QSqlDriver>
#include <QSqlError>
#include <QSqlField>
#include <QSqlIndex>
#include <QSqlResult>

namespace {

TScriptedOdbc* script = nullptr;

class TResult : public QSqlResult
{
public:
    explicit TResult(const QSqlDriver* driver) : QSqlResult(driver) {}

protected:
    bool exec() override
    {
        // Bound values become part of the logged text, so values 1 and null after "SELECT ?" give
        // "SELECT ? <- 1|null". Going through reset() gives prepared and direct statements the
        // same logging and matching.
        QStringList values;
        for (const QVariant& value : boundValues())
            values += value.isNull() ? QString("null") : value.toString();
        return reset(executedQuery() + " <- " + values.join(u'|'));
    }
    bool reset(const QString& sql) override
    {
        // Runs of spaces collapse before matching, so an answer's beginning must be written with
        // single spaces.
        script->statements += QString(sql).replace(QRegularExpression(" +"), " ");
        const auto answer = std::ranges::find_if(script->answers, [&](const TScriptedOdbc::TAnswer& one) {
            return script->statements.back().startsWith(one.beginning);
        });
        // An unmatched statement gets an empty answer: it succeeds as a non-select without rows.
        m_answer = answer == script->answers.end() ? TScriptedOdbc::TAnswer() : *answer;
        // An error code accompanied by rows lets execution succeed; data() then reports the error
        // when a column is read.
        const bool works = m_answer.errorCode.isEmpty() || !m_answer.rows.isEmpty();
        if (!works)
            Refuse();
        setActive(works);
        setSelect(!m_answer.columns.isEmpty());
        setAt(QSql::BeforeFirstRow);
        return works;
    }
    bool fetch(int row) override
    {
        if (row < size())
            setAt(row);
        return row < size();
    }
    bool fetchFirst() override { return fetch(0); }
    bool fetchLast() override { return false; }
    QVariant data(int column) override
    {
        if (!m_answer.errorCode.isEmpty())
            Refuse();
        // Needs a prior successful fetch, since at() indexes the rows directly; a column beyond a
        // short row yields an empty string.
        return m_answer.rows[at()].value(column);
    }
    bool isNull(int) override { return false; }
    int size() override { return int(m_answer.rows.size()); }
    int numRowsAffected() override { return 0; }
    QSqlRecord record() const override { return m_answer.columns; }

private:
    void Refuse() { setLastError({"", "refused", QSqlError::StatementError, m_answer.errorCode}); }

    TScriptedOdbc::TAnswer m_answer;
};

class TDriver : public QSqlDriver
{
public:
    bool hasFeature(DriverFeature feature) const override
    {
        // Without Transactions, QSqlDatabase would return false before reaching
        // beginTransaction().
        return feature == Transactions || feature == PreparedQueries || feature == PositionalPlaceholders;
    }
    bool open(const QString& database, const QString&, const QString&, const QString&, int,
              const QString&) override
    {
        script->connectionText = database;
        setOpen(true);
        return true;
    }
    void close() override { setOpen(false); }
    bool beginTransaction() override { return Note("BEGIN"); }
    bool commitTransaction() override { return Note("COMMIT"); }
    bool rollbackTransaction() override { return Note("ROLLBACK"); }
    QSqlResult* createResult() const override { return new TResult(this); }
    QSqlIndex primaryIndex(const QString&) const override
    {
        QSqlIndex key;
        for (const QString& field : script->keyFields)
            key.append(QSqlField(field));
        return key;
    }

private:
    static bool Note(const QString& step)
    {
        script->statements += step;
        return true;
    }
};

}  // namespace

TScriptedOdbc::TScriptedOdbc()
{
    script = this;
    // Qt takes ownership of the creator and replaces one already registered under this name.
    QSqlDatabase::registerSqlDriver("QODBC", new QSqlDriverCreator<TDriver>);
}

TScriptedOdbc::~TScriptedOdbc() { RegisterOdbcDriver(); }

void TScriptedOdbc::Answer(const QString& beginning, const QStringList& columns,
                           const QList<QStringList>& rows)
{
    QSqlRecord record;
    for (const QString& column : columns) {
        QSqlField field(column, QMetaType(QMetaType::QString));
        field.setSqlType(12);  // ODBC's varchar
        record.append(field);
    }
    // Prepending makes the latest matching answer win, so a later call can override an earlier
    // one.
    answers.prepend({beginning, record, rows});
}
