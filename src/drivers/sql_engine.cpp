/*
 * Builds the SQL text for reads of tables, keys, patterns, ranges and whole selects, and for the
 * columns and indexes of new tables, in the dialect given, and leaves running it to the
 * connection. The clause builders write their values into a parameter list passed by reference, so
 * a clause has to be built before the list goes to the connection. Reads by OpenRows and
 * OpenSelect name their columns from what is known of the table, and WithCurrentColumns repeats
 * them once when that proves stale. That knowledge is dropped on disconnect, rollback and a failed
 * commit.
 */
#include "drivers/sql_engine.h"

#include "drivers/sql_clauses.h"
#include "drivers/table_reader.h"
#include "foundation/system/errors.h"
#include "foundation/text/patterns.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

namespace {

// Applies the condition of the select once more in memory. A limit of 0 or less means none;
// otherwise reading stops once enough rows match. Values are copied in the order of the columns,
// so their positions still fit the column names returned with them.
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
    // Comes before closing, so nothing known of the tables of this database is left for the next
    // one opened.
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
    // Comes first, so the tables are forgotten even when the rollback throws.
    ForgetTables();
    m_connection->Rollback();
}

// Gives the bracketed list for creating a table, such as "(A type, B type, primary key(A))".
// Without a primary index the last part is missing.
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
    // The position becomes part of the index name and counts the primary index too, though that
    // gets no statement here. With the primary index at 0 and two others, the names end in 1 and
    // 2.
    for (int position = 0; position < table.IndexCount(); ++position) {
        const TArvDataBaseIndex& index = table.GetIndex(position);
        if (table.IsPrimaryIndex(index))
            continue;
        QStringList columns;
        for (const QString& name : index.fields) {
            const TArvDataBaseField* field = table.FindField(name);
            // IndexedColumn is told how many fields share the index, and may answer with an empty
            // text for a column that can't be in it. A field the table doesn't know goes in under
            // its plain name.
            columns += field ? IndexedColumn(*field, index.fields.size()) : GetSqlFieldName(name);
        }
        // Texts may differ behind the part that the index holds.
        const bool isWhole = columns.join(u',') == JoinSqlFieldNames(index.fields);
        // Has to come after the comparison above. If B of the fields A and B yields nothing, "A,"
        // differs from "A,B", so the index on A alone isn't made unique; otherwise it would refuse
        // rows that differ just in B.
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
        // The size of the list so far is the position of this column, which is what the blobs are
        // given by. A blob left out still takes its place under its own name, so later columns
        // keep their positions.
        const bool isLeftOut = column.kind == TDataType::Binary && !blobs.contains(columns.size());
        columns += (isLeftOut ? QString("'' as ") : "") + GetSqlFieldName(column.name);
    }
    return "select " + columns.join(u',') + " from " + GetSqlTableName(table);
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenRows(const QString& table, const QString& where,
                                          const TArvKey& parameters, const QStringList& order, int maxRows,
                                          bool withBlobs)
{
    // This may run twice, so the select list, blob positions, default order and names are worked
    // out inside, from the columns known at that moment. Taken from outside, they would be the
    // stale ones again on the second run.
    return WithCurrentColumns(table, [&]() -> TArvDbsQuery {
        const std::vector<TFieldInfo>& columns = ExistingColumns(table);
        QList<int> blobs;
        for (int i = 0; withBlobs && i < std::ssize(columns); ++i)
            if (columns[size_t(i)].kind == TDataType::Binary)
                blobs += i;
        // Without an order from the caller, the rows come sorted by the key.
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
    // The check follows the read, whether it worked or failed: old columns can make a statement
    // fail, but can also give a result that merely lacks a new column. An error is passed on if
    // the columns were current.
    try {
        TArvDbsQuery query = open();
        if (!WereColumnsStale(table))
            return query;
    } catch (const NqException&) {
        if (!WereColumnsStale(table))
            throw;
    }
    // Stands outside the try, so a second failure goes to the caller and there is no third
    // attempt.
    return open();
}

TArvDbsQuery TArvDbsDataBaseSQL::OpenTable(const QString& table, const QStringList& order, int maxRows)
{
    if (!order.isEmpty() || maxRows > 0)
        return OpenRows(table, {}, {}, order, maxRows);
    RefreshColumns(table);  // the reader can't begin again with other columns
    const QStringList keyFields = GetKeyFields(table);
    // The reader finds its way by the key fields, so a table without a key is read at once
    // instead.
    if (keyFields.isEmpty())
        return OpenRows(table, {}, {}, order);
    const QString select = SelectFrom(table);
    const QStringList columns = NamesOf(GetColumns(table));
    // The query starts without rows and gets them from the reader, which spares loading a large
    // table in one go.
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
    // The select list, order and limit are filled in on a copy; the caller's select stays as it is
    // and can be opened again.
    TSqlSelect complete = select;
    QStringList aliases;
    // Columns are named one by one so that blobs stay out of the result. Joined tables go by their
    // reference name, which keeps two joins of the same table apart.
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
    // Databases commonly refuse to sort a distinct select by columns that aren't in its list, so
    // such a select gets no default order.
    if (select.orderBy.isEmpty() && !select.distinct)
        complete.orderBy.AddFields(select.mainTable, GetKeyFields(select.mainTable));

    // Row numbers are given before the rows are sorted, so we stop reading instead.
    if (m_dialect.rowLimit == TSqlRowLimit::RowNumber && !complete.orderBy.isEmpty())
        complete.maxRows = 0;

    // The parameters come into being while the statement is rendered, so the text has to be made
    // before ParametersOf is called. The limit is also given to the connection, since the one in
    // the statement may have been set to 0 above.
    const auto open = [&](int maxRows) {
        TArvSqlStatement statement = MakeStatement(aliases);
        const QString sql = statement.RenderSelectWithParams(complete, true);
        return m_connection->OpenQuery(select.mainTable, sql, ParametersOf(statement), maxRows);
    };
    TArvDbsQuery query = open(select.maxRows);
    if (m_dialect.isUnicode)
        return query;
    // Has to be noted before the query is moved away. With a limit of 10, 10 rows may mean that
    // more exist, while 7 are all there are.
    const bool isFull = select.maxRows > 0 && query.GetQueryRecordCount() == select.maxRows;
    TArvDbsQuery matching = KeepMatchingRows(std::move(query), complete, select.maxRows);
    // If 10 rows came and 8 match, further matches may lie behind them, so the select runs again
    // without a limit. If 7 came, the matching ones among them are the whole answer.
    if (!isFull || matching.GetQueryRecordCount() == select.maxRows)
        return matching;
    complete.maxRows = 0;  // rows that don't match have taken the places of others
    return KeepMatchingRows(open(0), complete, select.maxRows);
}

TArvDbsQuery TArvDbsDataBaseSQL::CreateAbfrageSqlString(const QString& sql, const TArvKey& parameters)
{
    TArvKey named = parameters;
    // Callers name parameters without the colon, while the connection expects the name as it
    // stands in the text.
    for (TArvKeyField& parameter : named)
        parameter.name.prepend(u':');
    return m_connection->OpenQuery({}, sql, named);
}

int TArvDbsDataBaseSQL::GetTableRecordCount(const QString& table)
{
    // A count gives one row even for an empty table, so there is a first value to take.
    return m_connection->ReadRows("select count(*) from " + GetSqlTableName(table)).front().front().toInt();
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
    // The name has to come first and the blob second, as the connection makes the first column the
    // key of its result.
    return m_connection->ReadBlobs("select " + GetSqlFieldName(nameField) + "," + GetSqlFieldName(field) +
                                       " from " + GetSqlTableName(table) + where,
                                   parameters);
}

QString TArvDbsDataBaseSQL::GetSqlTableName(const QString& table) const
{
    // A table name can't be a parameter and becomes part of the statement's text, so it is checked
    // here first.
    return WideLowerCase(CheckTableName(table));
}

TArvKey TArvDbsDataBaseSQL::ParametersOf(const TArvSqlStatement& statement)
{
    TArvKey parameters;
    for (int i = 0; i < statement.ParameterCount(); ++i)
        parameters.push_back({u':' + statement.GetParameterName(i), statement.GetParameterValue(i)});
    return parameters;
}

QStringList TArvDbsDataBaseSQL::NamesOf(const std::vector<TFieldInfo>& columns)
{
    QStringList names;
    for (const TFieldInfo& column : columns)
        names += column.name;
    return names;
}

QStringList TArvDbsDataBaseSQL::GetKeyFields(const QString& table) const
{
    // A copy, because it is cut down and sorted. Key position 0 means that a column isn't in the
    // key; with B at 1 and A at 2 the result is B, A, whatever their order in the table.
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
        // Where the database can't compare long texts with "=", such a column gets the pattern
        // operator even without wildcards. Other dialects are spared looking up the field.
        const std::optional<TFieldInfo> column =
            m_dialect.comparesLongTexts ? std::nullopt : GetFieldInfo(table, name);
        return column && column->kind == TDataType::LongText;
    };
    const QString like = m_dialect.hasGlob ? QString(" glob ") : " like ";
    QStringList conditions;
    for (const auto& [name, pattern] : patterns) {
        // A lone star sets no condition, so rows with null in that field are found too, which a
        // comparison would drop.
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
    // The aliases are captured by value, since the hook leaves this method with the statement. An
    // alias is no table, so it skips the check of table names but is put into lower case in the
    // same way.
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
        // Names each value as the condition does. Column i of the row has to belong to entry i of
        // the select list; a select of everything has no such entries, so its columns count as the
        // main table's.
        const TSqlField column =
            select.IsSelectAll() ? TSqlField{select.mainTable, row.Columns()[i]} : select.selectList[i];
        if (!record.HasField(column.AsText()))  // joined tables may have fields of the same name
            record.SetValue(column.AsText(), row.ReadQueryFieldByIndex(i));
    }
    return select.where.Evaluate(record);
}
