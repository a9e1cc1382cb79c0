/*
 * Builds the parts of SQL statements that depend on field names, key values and the dialect. Field
 * names are checked by GetSqlFieldName before they enter a text. Values stay out of the text:
 * AddParameter appends them to the caller's list and returns a placeholder, so a clause is only
 * valid together with the list it was built with. Conditions are gathered in a list, and
 * WhereClause joins them at the end.
 */
#include "drivers/sql_clauses.h"

#include "foundation/text/text.h"

#include <algorithm>
#include <deque>

namespace {

// Rows are compared field by field: a >= 1 and not (a = 1 and b < 2). An index helps with the first part
// only.
QStringList CompareFields(const QStringList& fields, const QStringList& values, QChar inside)
{
    // The sign "inside" points into the range: ">" for a lower bound, "<" for an upper one. Each
    // further field excludes the rows that equal the bound so far and then lie outside it; a third
    // field c adds "not (a = 1 and b = 2 and c < 3)". A placeholder may thus occur several times
    // for one parameter.
    const QChar outside = inside == u'>' ? u'<' : u'>';
    QStringList conditions;
    QString sameSoFar;
    for (qsizetype i = 0; i < fields.size(); ++i) {
        conditions += i == 0 ? fields[i] + ' ' + inside + "= " + values[i]
                             : "not (" + sameSoFar + fields[i] + ' ' + outside + ' ' + values[i] + ")";
        sameSoFar += fields[i] + " = " + values[i] + " and ";
    }
    return conditions;
}

QStringList RangeBound(const TSqlDialect& dialect, const TArvKey& bound, size_t first, QChar inside,
                       TArvKey& parameters)
{
    QStringList fields;
    QStringList values;
    for (size_t i = first; i < bound.size(); ++i) {
        fields += GetSqlFieldName(bound[i].name);
        values += AddParameter(bound[i].value, parameters);
    }
    // One field needs no row value. Without fields the list stays empty, and that side of the
    // range is open.
    if (!dialect.hasRowValues || fields.size() < 2)
        return CompareFields(fields, values, inside);
    return {"(" + fields.join(u',') + ") " + inside + "= (" + values.join(u',') + ")"};
}

}  // namespace

QString GetSqlFieldName(const QString& name) { return WideLowerCase(CheckFieldName(name)); }

QString JoinSqlFieldNames(const QStringList& names)
{
    QStringList sqlNames;
    for (const QString& name : names)
        sqlNames += GetSqlFieldName(name);
    return sqlNames.join(u',');
}

QString OrderByClause(const QStringList& names)
{
    return names.isEmpty() ? QString() : " order by " + JoinSqlFieldNames(names);
}

QString WithRowLimit(const TSqlDialect& dialect, const QString& select, int maxRows)
{
    if (maxRows <= 0)
        return select;
    const QString count = QString::number(maxRows);
    // Keeps the text from the first space on, so the statement must begin with "select": "select a
    // from t" with 10 becomes "select top 10 a from t".
    if (dialect.rowLimit == TSqlRowLimit::Top)
        return "select top " + count + select.mid(select.indexOf(u' '));
    // Oracle numbers rows before it sorts them, so the limit stands around the sorted select.
    if (dialect.rowLimit == TSqlRowLimit::RowNumber)
        return "select * from (" + select + ") where rownum <= " + count;
    return select + " limit " + count;
}

const QString& SqlParamName(size_t position)
{
    // A deque leaves references to its elements valid when it grows at the end, and callers hold
    // such references.
    static std::deque<QString> names;  // every row that is written needs them
    while (names.size() <= position)
        names.push_back(":Param" + QString::number(names.size()));
    return names[position];
}

const QString& AddParameter(const QString& value, TArvKey& parameters)
{
    // The number is the count of parameters so far, so several clauses can share one list: after
    // two parameters comes ":Param2".
    const QString& name = SqlParamName(parameters.size());
    parameters.push_back({name, value});
    return name;
}

QString WhereClause(const QStringList& conditions)
{
    return conditions.isEmpty() ? QString() : " where (" + conditions.join(") and (") + ")";
}

// The index knows the column's own collation only. It finds the rows, and the other one chooses among them.
QString BuildWhereClause(const TSqlDialect& dialect, const TArvKey& key, TArvKey& parameters)
{
    const QLatin1String exactCollation(dialect.exactCollation);
    QStringList conditions;
    for (const TArvKeyField& field : key) {
        const QString comparison =
            GetSqlFieldName(field.name) + " = " + AddParameter(field.value, parameters);
        conditions += comparison;
        if (!exactCollation.isEmpty())
            conditions += comparison + " collate " + exactCollation;
    }
    return WhereClause(conditions);
}

QString BuildRangeClause(const TSqlDialect& dialect, const TArvKey& lower, const TArvKey& upper,
                         TArvKey& parameters)
{
    const auto isSame = [](const TArvKeyField& a, const TArvKeyField& b) {
        return a.name == b.name && a.value == b.value;
    };
    // Leading fields that agree in both bounds become equalities, and only the rest is compared.
    // From (a=1, b=2) to (a=1, b=5) gives a = 1, b >= 2 and b <= 5. Both ends belong to the range.
    const auto firstDifferent = std::ranges::mismatch(lower, upper, isSame).in1;
    const TArvKey same(lower.begin(), firstDifferent);
    QStringList conditions;
    for (const TArvKeyField& field : same)
        conditions += GetSqlFieldName(field.name) + " = " + AddParameter(field.value, parameters);
    conditions += RangeBound(dialect, lower, same.size(), u'>', parameters);
    conditions += RangeBound(dialect, upper, same.size(), u'<', parameters);
    return WhereClause(conditions);
}
