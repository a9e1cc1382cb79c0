// TArvDbsDataBaseSQL: all that changes rows.
#include "drivers/sql_clauses.h"
#include "drivers/sql_engine.h"
#include "foundation/system/errors.h"

#include <algorithm>

// Builds the statements that insert, change and delete rows, and runs them on the connection. The
// work is handed to Write as a lambda, so that BeginWriting comes first and an engine can put its
// own handling around it. Values travel as numbered parameters, which must be collected in the
// order in which the statement names them, while blobs go separately under names that begin with
// ":Blob". Inserts without blobs, or with a single one, share the text kept in m_lastInsert.
// Writing several rows at once depends on what the engine says it can do.
void TArvDbsDataBaseSQL::Write(const QString& table, const std::function<void()>& write, int)
{
    BeginWriting(table);
    write();
}

bool TArvDbsDataBaseSQL::ChangesOnlyStamp(const QString& table, const TArvKey& key, const TArvRecord& record)
{
    for (const TFieldInfo& column : GetColumns(table))
        if (column.kind == TDataType::LongText || column.kind == TDataType::Binary)
            return false;
    // A key that finds no row, or several, counts as a real change, as there is no single row to
    // compare with.
    TArvDbsQuery row = OpenQuery(table, key, {});
    return row.GetQueryRecordCount() == 1 && HasNothingNew(row.ReadQueryRecord(), record);
}

void TArvDbsDataBaseSQL::InsertRecordWithBlob(const QString& table, const TArvRecord& record,
                                              const QString& field, const QByteArray& data)
{
    Write(table, [&] {
        TArvKey parameters;
        QStringList columns;
        // Other binary columns are left out of the statement, so the database gives them their
        // default.
        for (const TFieldInfo& column : ExistingColumns(table)) {
            if (column.kind == TDataType::Binary)
                continue;
            columns += column.name;
            AddParameter(record.GetValue(column.name), parameters);
        }
        // The blob's field must come last and be a binary column, since InsertStatement puts
        // ":Blob" only there. It has no entry in the parameters.
        if (field.isEmpty())
            m_connection->Execute(InsertStatement(table, columns), parameters);
        else
            m_connection->WriteBlob(InsertStatement(table, columns << field), parameters, data);
    });
}

void TArvDbsDataBaseSQL::InsertRecords(const QString& table, const TArvRecords& records)
{
    if (!InsertsRowsTogether() || records.Count() < 2)
        return TArvDbsDataBase::InsertRecords(table, records);
    const auto insertAll = [&] {
        try {
            InsertRows(table, {records.begin(), records.end()}, {});
        } catch (const NqException&) {
            // Trying again is possible only because InsertsRowsTogether promises that a failed
            // statement leaves none of its rows behind. Otherwise the first ones would be inserted
            // twice.
            TArvDbsDataBase::InsertRecords(table, records);  // tells which row it was
        }
    };
    Write(table, insertAll, records.Count());
}

// Returns false before anything is written when the rows can't be merged, and the caller must then
// store them in another way. The key fields must be the table's own, in the same order.
bool TArvDbsDataBaseSQL::MergeRecords(const QString& table, const QStringList& keyFields,
                                      const TArvRecords& records)
{
    if (records.Count() == 0 || keyFields.isEmpty() || GetKeyFields(table) != keyFields)
        return false;
    // The first record speaks for all: a field that it lacks is not changed in rows that exist. If
    // it has only the key and NAME in a table that also has PRICE, the clause changes NAME alone,
    // though new rows are still inserted with both columns.
    QStringList changed;
    for (const TFieldInfo& column : ExistingColumns(table))
        if (column.kind != TDataType::Binary && column.keyPosition == 0 &&
            records.GetRecord(0).HasField(column.name))
            changed += column.name;
    const QString clause = changed.isEmpty() ? QString() : MergeClause(keyFields, changed);
    if (clause.isEmpty())
        return false;
    const auto merge = [&] {
        const std::span<const TArvRecord> rows(records.begin(), records.end());
        try {
            InsertRows(table, rows, clause);
        } catch (const NqException&) {
            // A row that was already stored is merged once more, which does no harm. The first row
            // that fails ends the loop with its exception.
            for (size_t i = 0; i < rows.size(); ++i)
                InsertRows(table, rows.subspan(i, 1), clause);  // tells which row it was
        }
    };
    Write(table, merge, records.Count());
    return true;
}

void TArvDbsDataBaseSQL::InsertRows(const QString& table, std::span<const TArvRecord> records,
                                    const QString& mergeClause)
{
    QStringList columns;
    for (const TFieldInfo& column : ExistingColumns(table))
        if (column.kind != TDataType::Binary)
            columns += column.name;
    // Row by row and in the order of the columns, because InsertStatement numbers its places that
    // way.
    TArvKey parameters;
    for (const TArvRecord& record : records)
        for (const QString& column : std::as_const(columns))
            AddParameter(record.GetValue(column), parameters);
    // The clause is added to a copy, so the remembered statement serves plain inserts and merges
    // alike.
    m_connection->Execute(InsertStatement(table, columns, int(records.size())) + mergeClause, parameters);
}

// Imports write hundreds of thousands of rows with the same one.
const QString& TArvDbsDataBaseSQL::InsertStatement(const QString& table, const QStringList& columns,
                                                   int rowCount)
{
    const QString sqlTable = GetSqlTableName(table);
    // The reference that is returned holds good until a call with another table, other columns or
    // another number of rows replaces the text.
    if (m_lastInsert.table == sqlTable && m_lastInsert.columns == columns &&
        m_lastInsert.rowCount == rowCount)
        return m_lastInsert.sql;
    QStringList rows;
    for (int row = 0; row < rowCount; ++row) {
        QStringList places;
        // The numbers run on through the rows: with three columns, the second row has 3, 4 and 5.
        // A blob in the last place uses up a number without having a parameter, so it can only be
        // written with a single row.
        for (qsizetype i = 0; i < columns.size(); ++i)
            places += SqlParamName(size_t(row * columns.size() + i));
        // Blobs are left out, unless one is written with the row.
        if (const std::optional<TFieldInfo> last = GetFieldInfo(table, columns.last());
            last && last->kind == TDataType::Binary)
            places.last() = ":Blob";
        rows += u'(' + places.join(u',') + u')';
    }
    m_lastInsert = {sqlTable, columns, rowCount,
                    "insert into " + sqlTable + " (" + JoinSqlFieldNames(columns) + ") values " +
                        rows.join(u',')};
    return m_lastInsert.sql;
}

void TArvDbsDataBaseSQL::UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record)
{
    Update(table, key, record, false);
}

void TArvDbsDataBaseSQL::UpdateRecordWithBlobs(const QString& table, const TArvKey& key,
                                               const TArvRecord& record)
{
    Update(table, key, record, true);
}

// Changes only the columns that the record has. Without withBlobs, binary fields in the record are
// passed over and keep their old content.
void TArvDbsDataBaseSQL::Update(const QString& table, const TArvKey& key, const TArvRecord& record,
                                bool withBlobs)
{
    Write(table, [&] {
        TArvKey parameters;
        QMap<QString, QByteArray> blobs;
        QStringList changes;
        for (const TFieldInfo& column : ExistingColumns(table)) {
            const TArvField* field = record.FieldByName(column.name);
            const bool isBlob = column.kind == TDataType::Binary;
            if (!field || (isBlob && !withBlobs))
                continue;
            QString place = ":Blob" + QString::number(blobs.size());
            // A binary value is held as text with one character for each byte, which toLatin1
            // turns back into the bytes.
            if (isBlob)
                blobs[place] = field->value.toLatin1();
            else
                place = AddParameter(field->value, parameters);
            changes += GetSqlFieldName(column.name) + " = " + place;
        }
        // Comes after the loop so that the key's values follow the new ones in the parameters, as
        // they do in the statement.
        const QString where = BuildWhereClause(m_dialect, CheckKey(key), parameters);
        const QString sql = "update " + GetSqlTableName(table) + " set " + changes.join(", ") + where;
        // A record without any matching field runs no statement, as "set" with nothing behind it
        // is not valid SQL.
        if (!blobs.isEmpty())
            m_connection->WriteBlobs(sql, parameters, blobs);
        else if (!changes.isEmpty())
            m_connection->Execute(sql, parameters);
    });
}

void TArvDbsDataBaseSQL::ReplaceRecordsWithBlobs(const QString& table, const TArvRecords& records)
{
    const size_t rowsInStatement = HasReplaceStatement() ? 100 : 1;
    const QString verb = HasReplaceStatement() ? QString("replace") : "insert";
    const auto lengthOf = [](const TArvRecord& row) {
        qint64 length = 0;
        for (int i = 0; i < row.FieldCount(); ++i)
            length += 3 * row.GetField(i).value.size();  // in UTF-8, at most
        return length;
    };
    for (std::span<const TArvRecord> rest(records.begin(), records.end()); !rest.empty();) {
        // Together, the rows must not be longer than the server takes at once.
        size_t count = 1;
        // The first row is taken whatever its length, so the outer loop always moves on. With a
        // limit of 10 MB and rows of 4 MB each, the second makes 8 and fits, the third would make
        // 12, and count stays 2.
        for (qint64 length = lengthOf(rest.front()); count < std::min(rowsInStatement, rest.size()); ++count)
            if (length += lengthOf(rest[count]); length > GetMaxBlobSize())
                break;
        const auto next = rest.first(count);
        // A plain "insert" would fail on a key that exists, so the old row goes first. Here next
        // holds exactly one row, because rowsInStatement is 1.
        if (!HasReplaceStatement()) {
            TArvKey key;
            for (const QString& field : GetKeyFields(table))
                key.push_back({field, next.front().GetValue(field)});
            DeleteRecords(table, key);
        }
        Write(
            table, [&] { InsertWithBlobs(verb, table, next); }, int(next.size()));
        rest = rest.subspan(next.size());
    }
}

void TArvDbsDataBaseSQL::InsertWithBlobs(const QString& verb, const QString& table,
                                         std::span<const TArvRecord> records)
{
    TArvKey parameters;
    QMap<QString, QByteArray> blobs;
    QStringList rows;
    for (const TArvRecord& record : records) {
        QStringList places;
        for (const TFieldInfo& column : ExistingColumns(table)) {
            const QString value = record.GetValue(column.name);
            if (column.kind == TDataType::Binary) {
                // Numbered through all rows of the statement: with two binary columns, the second
                // row has ":Blob2" and ":Blob3". The name must be made before the blob is added,
                // which raises the count.
                places += ":Blob" + QString::number(blobs.size());
                blobs[places.last()] = value.toLatin1();
            } else {
                places += AddParameter(value, parameters);
            }
        }
        rows += u'(' + places.join(u',') + u')';
    }
    // Names all columns, blobs too, in the order in which the places were filled.
    m_connection->WriteBlobs(verb + " into " + GetSqlTableName(table) + " (" +
                                 JoinSqlFieldNames(NamesOf(GetColumns(table))) + ") values " +
                                 rows.join(u','),
                             parameters, blobs);
}

void TArvDbsDataBaseSQL::DeleteRecords(const QString& table, const TArvKey& key)
{
    Write(table, [&] {
        TArvKey parameters;
        // Must be built before the call below, since it also fills the parameters.
        const QString where = BuildWhereClause(m_dialect, CheckKey(key), parameters);
        m_connection->Execute("delete from " + GetSqlTableName(table) + where, parameters);
    });
}

void TArvDbsDataBaseSQL::DeleteRecordsLike(const QString& table, const TArvKey& patterns)
{
    Write(table, [&] {
        TArvKey parameters;
        const QString where = LikeClause(table, CheckKey(patterns), parameters);
        m_connection->Execute("delete from " + GetSqlTableName(table) + where, parameters);
    });
}

void TArvDbsDataBaseSQL::EmptyTable(const QString& table)
{
    // Not "truncate", which in MySQL would commit an open transaction.
    Write(table, [&] { m_connection->Execute("delete from " + GetSqlTableName(table)); });
}

void TArvDbsDataBaseSQL::UpdateSql(const TSqlFieldUpdate& update)
{
    Write(update.table, [&] {
        TArvSqlStatement statement = MakeStatement();
        // Rendered in a line of its own, because ParametersOf needs the finished statement and C++
        // doesn't fix the order in which arguments are evaluated.
        const QString sql = statement.RenderUpdate(update, true);
        m_connection->Execute(sql, ParametersOf(statement));
    });
}

void TArvDbsDataBaseSQL::WriteBlob(const QString& table, const TArvKey& key, const QString& field,
                                   const QByteArray& data)
{
    Write(table, [&] {
        TArvKey parameters;
        const QString where = BuildWhereClause(m_dialect, CheckKey(key), parameters);
        m_connection->WriteBlob("update " + GetSqlTableName(table) + " set " + GetSqlFieldName(field) +
                                    " = :Blob" + where,
                                parameters, data);
    });
}
