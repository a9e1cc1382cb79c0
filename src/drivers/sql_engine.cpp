#include "drivers/sql_engine.h"

#include "configuration/built_in_tables.h"
#include "drivers/sql_clauses.h"
#include "drivers/table_reader.h"
#include "foundation/system/errors.h"
#include "foundation/text/patterns.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

namespace {

TArvKey ParametersOf(const TArvSqlStatement& statement)
{
    TArvKey parameters;
    for (int i = 0; i < statement.ParameterCount(); ++i)
        parameters.push_back({u':' + statement.GetParameterName(i), statement.GetParameterValue(i)});
    return parameters;
}

QStringList NamesOf(const std::vector<TFieldInfo>& columns)
{
    QStringList names;
    for (const TFieldInfo& column : columns)
        names += column.name;
    return names;
}

TArvDbsQuery KeepMatchingRows(TArvDbsQuery query, const TSqlSelect& select, int maxRows)
{
    std::vector<TArvDbsQuery::TRow> rows;
    for (; !query.Eof() && (maxRows <= 0 || std::ssize(rows) < maxRows); query.Next()) {
        if (!RecordMatchesSelect(query, select))
            continue;
        TArvDbsQuery::TRow& row = rows.emplace_back();
        for (int i = 0; i < query.Columns().size(); ++i)
            row += query.ReadQueryFieldByIndex(i);
    }
    return {query.GetQueryTableName(), query.Columns(), std::move(rows)};
}

}  // namespace

TArvDbsDataBaseSQL::TArvDbsDataBaseSQL(TArvConfig& config, const QString& driver, const TSqlDialect& dialect)
    : TArvDbsDataBase(config),
      m_connection(std::make_shared<TSqlConnection>(driver)),
      m_dialect(dialect)
{}

QString TArvDbsDataBaseSQL::GetSelectFieldName(const QString& field) const { return GetSqlFieldName(field); }

void TArvDbsDataBaseSQL::Disconnect()
{
    ForgetTables();
    m_connection->Close();
}

// A transaction that is taken back takes the tables with it that were made in it.

void TArvDbsDataBaseSQL::Commit()
{
    try {
        m_connection->Commit();
    } catch (const NqException&) {
        ForgetTables();
        throw;
    }
}

void TArvDbsDataBaseSQL::Rollback()
{
    ForgetTables();
    m_connection->Rollback();
}

QString TArvDbsDataBaseSQL::ColumnsClause(const TArvDataBaseTable& table) const
{
    QStringList columns;
    for (const TArvDataBaseField& field : table.fields)
        columns += GetSqlFieldName(field.Name()) + ' ' + GetColumnType(field);
    if (table.GetPrimaryIndex())
        columns += "primary key(" + JoinSqlFieldNames(table.GetPrimaryKeyFields()) + ")";
    return "(" + columns.join(", ") + ")";
}

QStringList TArvDbsDataBaseSQL::CreateIndexStatements(const TArvDataBaseTable& table, const QString& prefix,
                                                      const QString& sqlTableName) const
{
    QStringList statements;
    for (int position = 0; position < table.IndexCount(); ++position) {
        const TArvDataBaseIndex& index = table.GetIndex(position);
        if (table.IsPrimaryIndex(index))
            continue;
        QStringList columns;
        for (const QString& name : index.fields) {
            const TArvDataBaseField* field = table.FindField(name);
            columns += field ? IndexedColumn(*field, index.fields.size()) : GetSqlFieldName(name);
        }
        // Texts may differ behind the part that the index holds.
        const bool isWhole = columns.join(u',') == JoinSqlFieldNames(index.fields);
        columns.removeAll(QString());
        if (!columns.isEmpty())
            statements += (index.isUnique && isWhole ? QString("create unique index ") : "create index ") +
                          prefix + QString::number(position) + " on " + sqlTableName + " (" +
                          columns.join(u',') + ")";
    }
    return statements;
}

// Blobs are read by key only, so a list of drawings doesn't load them all.
QString TArvDbsDataBaseSQL::SelectFrom(const QString& table, const QList<int>& blobs) const
{
    QStringList columns;
    for (const TFieldInfo& column : ExistingColumns(table)) {
        const bool isLeftOut = column.kind == TDataType::Binary && !blobs.contains(columns.size());
        columns += (isLeftOut ? QString("'' as ") : "") + GetSqlFieldName(column.name);
    }
    return "select " + columns.join(u',') + " from " + GetSqlTableName(table);
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenRows(const QString& table, const QString& where,
                                          const TArvKey& parameters, const QStringList& order, int maxRows,
                                          bool withBlobs)
{
    return WithCurrentColumns(table, [&]() -> TArvDbsQuery {
        const std::vector<TFieldInfo>& columns = ExistingColumns(table);
        QList<int> blobs;
        for (int i = 0; withBlobs && i < std::ssize(columns); ++i)
            if (columns[size_t(i)].kind == TDataType::Binary)
                blobs += i;
        const QString sorted =
            SelectFrom(table, blobs) + where + OrderByClause(order.isEmpty() ? GetKeyFields(table) : order);
        const QString sql = WithRowLimit(m_dialect, sorted, maxRows);
        return {table, NamesOf(GetColumns(table)), m_connection->ReadRows(sql, parameters, blobs)};
    });
}

// Asking before each read whether others have changed the table would take as long as the read.
TArvDbsQuery TArvDbsDataBaseSQL::WithCurrentColumns(const QString& table,
                                                    const std::function<TArvDbsQuery()>& open)
{
    try {
        TArvDbsQuery query = open();
        if (!WereColumnsStale(table))
            return query;
    } catch (const NqException&) {
        if (!WereColumnsStale(table))
            throw;
    }
    return open();
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenTable(const QString& table, const QStringList& order, int maxRows)
{
    if (!order.isEmpty() || maxRows > 0)
        return OpenRows(table, {}, {}, order, maxRows);
    RefreshColumns(table);  // the reader can't begin again with other columns
    const QStringList keyFields = GetKeyFields(table);
    if (keyFields.isEmpty())
        return OpenRows(table, {}, {}, order);
    const QString select = SelectFrom(table);
    const QStringList columns = NamesOf(GetColumns(table));
    return {table, columns, {}, TTableReader(m_connection, m_dialect, select, columns, keyFields)};
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenQuery(const QString& table, const TArvKey& key, const QStringList& order)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(m_dialect, key, parameters);
    return OpenRows(table, where, parameters, order);
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenQueryWithBlobs(const QString& table, const TArvKey& key)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(m_dialect, key, parameters);
    return OpenRows(table, where, parameters, {}, 0, true);
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenQueryLike(const QString& table, const TArvKey& patterns)
{
    TArvKey parameters;
    const QString where = LikeClause(table, patterns, parameters);
    return OpenRows(table, where, parameters, {});
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenRangeQuery(const QString& table, const TArvKey& lower,
                                                const TArvKey& upper, const QStringList& order, int maxRows)
{
    TArvKey parameters;
    const QString where = BuildRangeClause(m_dialect, lower, upper, parameters);
    return OpenRows(table, where, parameters, order, maxRows);
}

TArvDbsQuery TArvDbsDataBaseSQL::CreateAbfrageSql(const TSqlSelect& select)
{
    return WithCurrentColumns(select.mainTable, [&] { return OpenSelect(select); });
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenSelect(const TSqlSelect& select)
{
    TSqlSelect complete = select;
    QStringList aliases;
    const auto addColumns = [&](const QString& table, const QString& referenceName) {
        for (const TFieldInfo& column : ExistingColumns(table))
            if (column.kind != TDataType::Binary)
                complete.selectList.AddField(referenceName, column.name);
    };
    if (select.IsSelectAll())
        addColumns(select.mainTable, select.mainTable);
    for (const TSqlJoin& join : select.joins) {
        if (select.IsSelectAll())
            addColumns(join.table, join.ReferenceName());
        aliases += join.alias;
    }
    if (select.orderBy.isEmpty() && !select.distinct)
        complete.orderBy.AddFields(select.mainTable, GetKeyFields(select.mainTable));

    // Row numbers are given before the rows are sorted, so we stop reading instead.
    if (m_dialect.rowLimit == TSqlRowLimit::RowNumber && !complete.orderBy.isEmpty())
        complete.maxRows = 0;

    const auto open = [&](int maxRows) {
        TArvSqlStatement statement = MakeStatement(aliases);
        const QString sql = statement.RenderSelectWithParams(complete, true);
        return m_connection->OpenQuery(select.mainTable, sql, ParametersOf(statement), maxRows);
    };
    TArvDbsQuery query = open(select.maxRows);
    if (m_dialect.isUnicode)
        return query;
    const bool isFull = select.maxRows > 0 && query.GetQueryRecordCount() == select.maxRows;
    TArvDbsQuery matching = KeepMatchingRows(std::move(query), complete, select.maxRows);
    if (!isFull || matching.GetQueryRecordCount() == select.maxRows)
        return matching;
    complete.maxRows = 0;  // rows that don't match have taken the places of others
    return KeepMatchingRows(open(0), complete, select.maxRows);
}

TArvDbsQuery TArvDbsDataBaseSQL::CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters)
{
    TArvKey named = parameters;
    for (TArvKeyField& parameter : named)
        parameter.name.prepend(u':');
    return m_connection->OpenQuery({}, sql, named);
}

int TArvDbsDataBaseSQL::GetTableRecordCount(const QString& table)
{
    return m_connection->ReadRows("select count(*) from " + GetSqlTableName(table)).front().front().toInt();
}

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
    TArvDbsQuery row = OpenQuery(table, key, {});
    return row.GetQueryRecordCount() == 1 && HasNothingNew(row.ReadQueryRecord(), record);
}

void TArvDbsDataBaseSQL::InsertRecordWithBlob(const QString& table, const TArvRecord& record,
                                              const QString& field, const QByteArray& data)
{
    Write(table, [&] {
        TArvKey parameters;
        QStringList columns;
        for (const TFieldInfo& column : ExistingColumns(table)) {
            if (column.kind == TDataType::Binary)
                continue;
            columns += column.name;
            AddParameter(record.GetValue(column.name), parameters);
        }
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
            TArvDbsDataBase::InsertRecords(table, records);  // tells which row it was
        }
    };
    Write(table, insertAll, records.Count());
}

bool TArvDbsDataBaseSQL::MergeRecords(const QString& table, const QStringList& keyFields,
                                      const TArvRecords& records)
{
    if (records.Count() == 0 || keyFields.isEmpty() || GetKeyFields(table) != keyFields)
        return false;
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
    TArvKey parameters;
    for (const TArvRecord& record : records)
        for (const QString& column : std::as_const(columns))
            AddParameter(record.GetValue(column), parameters);
    m_connection->Execute(InsertStatement(table, columns, int(records.size())) + mergeClause, parameters);
}

// Imports write hundreds of thousands of rows with the same one.
const QString& TArvDbsDataBaseSQL::InsertStatement(const QString& table, const QStringList& columns,
                                                   int rowCount)
{
    const QString sqlTable = GetSqlTableName(table);
    if (m_lastInsert.table == sqlTable && m_lastInsert.columns == columns &&
        m_lastInsert.rowCount == rowCount)
        return m_lastInsert.sql;
    QStringList rows;
    for (int row = 0; row < rowCount; ++row) {
        QStringList places;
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
            if (isBlob)
                blobs[place] = field->value.toLatin1();
            else
                place = AddParameter(field->value, parameters);
            changes += GetSqlFieldName(column.name) + " = " + place;
        }
        const QString where = BuildWhereClause(m_dialect, CheckKey(key), parameters);
        const QString sql = "update " + GetSqlTableName(table) + " set " + changes.join(", ") + where;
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
        for (qint64 length = lengthOf(rest.front()); count < std::min(rowsInStatement, rest.size()); ++count)
            if (length += lengthOf(rest[count]); length > GetMaxBlobSize())
                break;
        const auto next = rest.first(count);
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
                places += ":Blob" + QString::number(blobs.size());
                blobs[places.last()] = value.toLatin1();
            } else {
                places += AddParameter(value, parameters);
            }
        }
        rows += u'(' + places.join(u',') + u')';
    }
    m_connection->WriteBlobs(verb + " into " + GetSqlTableName(table) + " (" +
                                 JoinSqlFieldNames(NamesOf(GetColumns(table))) + ") values " +
                                 rows.join(u','),
                             parameters, blobs);
}

void TArvDbsDataBaseSQL::DeleteRecords(const QString& table, const TArvKey& key)
{
    Write(table, [&] {
        TArvKey parameters;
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
    Write(table, [&] { m_connection->Execute("delete from " + GetSqlTableName(table)); });
}

void TArvDbsDataBaseSQL::UpdateSql(const TSqlFieldUpdate& update)
{
    Write(update.table, [&] {
        TArvSqlStatement statement = MakeStatement();
        const QString sql = statement.RenderUpdate(update, true);
        m_connection->Execute(sql, ParametersOf(statement));
    });
}

std::optional<QByteArray> TArvDbsDataBaseSQL::ReadBlob(const QString& table, const TArvKey& key,
                                                       const QString& field)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(m_dialect, key, parameters);
    return m_connection->ReadBlob(
        "select " + GetSqlFieldName(field) + " from " + GetSqlTableName(table) + where, parameters);
}

QHash<QString, QByteArray> TArvDbsDataBaseSQL::ReadBlobs(const QString& table, const TArvKey& key,
                                                         const QString& nameField, const QString& field)
{
    TArvKey parameters;
    const QString where = BuildWhereClause(m_dialect, key, parameters);
    return m_connection->ReadBlobs("select " + GetSqlFieldName(nameField) + "," + GetSqlFieldName(field) +
                                       " from " + GetSqlTableName(table) + where,
                                   parameters);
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

QString TArvDbsDataBaseSQL::GetSqlTableName(const QString& table) const
{
    return WideLowerCase(CheckTableName(table));
}

QStringList TArvDbsDataBaseSQL::GetKeyFields(const QString& table) const
{
    std::vector<TFieldInfo> columns = ExistingColumns(table);
    std::erase_if(columns, [](const TFieldInfo& column) { return column.keyPosition == 0; });
    std::ranges::sort(columns, {}, &TFieldInfo::keyPosition);
    return NamesOf(columns);
}

const std::vector<TFieldInfo>& TArvDbsDataBaseSQL::ExistingColumns(const QString& table) const
{
    const std::vector<TFieldInfo>& columns = GetColumns(table);
    if (columns.empty())
        throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + table);
    return columns;
}

QString TArvDbsDataBaseSQL::LikeClause(const QString& table, const TArvKey& patterns,
                                       TArvKey& parameters) const
{
    const auto needsLike = [&](const QString& name, const QString& pattern) {
        if (HasWildcards(pattern))
            return true;
        const std::optional<TFieldInfo> column =
            m_dialect.comparesLongTexts ? std::nullopt : GetFieldInfo(table, name);
        return column && column->kind == TDataType::LongText;
    };
    const QString like = m_dialect.hasGlob ? QString(" glob ") : " like ";
    QStringList conditions;
    for (const auto& [name, pattern] : patterns) {
        if (pattern == "*")
            continue;
        const QString field = GetSqlFieldName(name);
        conditions += needsLike(name, pattern)
                          ? field + like + AddParameter(ToLikePattern(pattern), parameters) +
                                QLatin1String(m_dialect.likeSuffix)
                          : field + " = " + AddParameter(pattern, parameters);
    }
    return WhereClause(conditions);
}

TArvSqlStatement TArvDbsDataBaseSQL::MakeStatement(const QStringList& aliases) const
{
    TArvSqlStatement statement(m_dialect);
    statement.tableNameHook = [this, aliases](const QString& name) {
        return aliases.contains(name) ? WideLowerCase(name) : GetSqlTableName(name);
    };
    statement.fieldNameHook = GetSqlFieldName;
    statement.likeValueHook = [this](const QString& pattern) { return ToLikePattern(pattern); };
    return statement;
}

bool RecordMatchesSelect(const TArvDbsQuery& row, const TSqlSelect& select)
{
    TArvRecord record;
    for (int i = 0; i < row.Columns().size(); ++i) {
        const TSqlField column =
            select.IsSelectAll() ? TSqlField{select.mainTable, row.Columns()[i]} : select.selectList[i];
        if (!record.HasField(column.AsText()))  // joined tables may have fields of the same name
            record.SetValue(column.AsText(), row.ReadQueryFieldByIndex(i));
    }
    return select.where.Evaluate(record);
}
