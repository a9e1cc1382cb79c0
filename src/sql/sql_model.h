// TSqlSelect and TSqlFieldUpdate: statements as values. TArvSqlStatement writes them in a database's dialect.
#pragma once

#include "foundation/text/field_keys.h"
#include "sql/record.h"

#include <functional>
#include <variant>

struct TSqlField
{
    QString table;  // or its alias
    QString field;

    QString AsText() const { return JoinTableField(table, field); }
};

struct TSqlFieldList : QList<TSqlField>
{
    void AddField(const QString& table, const QString& field) { append({table, field}); }
    void AddFields(const QString& table, const QStringList& fields);
};

enum class TSqlDirection : quint8
{
    None,
    Ascending,
    Descending
};

struct TSqlOrderByField
{
    TSqlField column;
    TSqlDirection direction = TSqlDirection::Ascending;
    bool caseSensitive = true;  // otherwise ordered by the text in upper case

    QString WithDirection(const QString& columnText) const;
    QString AsText() const;
};

struct TSqlOrderByFieldList : QList<TSqlOrderByField>
{
    void AddField(const QString& table, const QString& field,
                  TSqlDirection direction = TSqlDirection::Ascending);
    void AddFields(const QString& table, const QStringList& fields,
                   TSqlDirection direction = TSqlDirection::Ascending);
};

// The null, a literal text or another column.
using TSqlOperand = std::variant<std::monostate, QString, TSqlField>;

struct TSqlSimpleCondition
{
    TSqlField column;
    QString comparison;  // as SQL writes it: "=", "<>", "like", "is" …
    TSqlOperand operand;
    QString function;  // such as "upper", for both sides, or none

    // A pattern in quotes asks for just that text, "'M8*'" for M8* itself. Two quotes are the empty text.
    TSqlSimpleCondition WithoutQuotes() const;
    QString Compose(const QString& left, const QString& right) const;  // of sides that are written already
    QString AsText() const;
};

enum class TSqlConnector : quint8
{
    And,  // binds closer than Or
    Or
};

struct TSqlConditionItem;

// TSqlCondition: a group of conditions, each of which may be a group again.
struct TSqlCondition
{
    std::vector<TSqlConditionItem> items;
    bool isNot = false;  // the whole group is negated

    void AddItem(const TSqlConditionItem& item);
    void AddCondition(const TSqlCondition& group, TSqlConnector connector = TSqlConnector::And);
    void AddFieldCondition(const TSqlField& left, const QString& comparison, const TSqlField& right,
                           TSqlConnector connector = TSqlConnector::And);
    void AddValueCondition(const TSqlField& field, const QString& comparison, const QString& value,
                           TSqlConnector connector = TSqlConnector::And);
    // Compares both sides through an SQL function: upper(T.F) like upper('m8*'). The function "plain"
    // is upper without accents and in letters of the usual width, as far as the database can do that.
    void AddFunctionCondition(const QString& function, const TSqlField& field, const QString& comparison,
                              const QString& value, TSqlConnector connector = TSqlConnector::And);
    void AddIsNullCondition(const TSqlField& field, TSqlConnector connector = TSqlConnector::And);
    void ToggleNot() { isNot = !isNot; }

    // Looks at a row that the database has found, whose fields are named "TABLE.FIELD". False only for one
    // that clearly fails: what can't be told here, such as how two columns compare, is left to the database.
    bool Evaluate(const TArvRecord& row) const;

    // The text of the group, from the texts of its comparisons.
    using TTextOf = std::function<QString(const TSqlSimpleCondition&)>;
    QString Compose(const QString& separator, const TTextOf& textOf) const;
    QString AsText() const { return Compose("\r\n", &TSqlSimpleCondition::AsText); }
};

struct TSqlConditionItem
{
    TSqlConnector connector = TSqlConnector::And;  // to what stands before it
    std::variant<TSqlSimpleCondition, TSqlCondition> condition;
};

enum class TSqlJoinType : quint8
{
    Inner,
    Left,
    LeftOuter  // the same, written out
};

struct TSqlJoin
{
    TSqlJoinType type = TSqlJoinType::Inner;
    QString table;
    QString alias;  // or none
    TSqlCondition on;

    QString ReferenceName() const { return alias.isEmpty() ? table : alias; }
};

struct TSqlSelect
{
    bool distinct = false;
    TSqlFieldList selectList;  // all columns when empty
    QString mainTable;
    std::vector<TSqlJoin> joins;
    TSqlCondition where;
    TSqlOrderByFieldList orderBy;
    int maxRows = -1;  // only a number above 0 is a limit

    bool IsSelectAll() const { return selectList.isEmpty(); }
    void Clear();  // keeps distinct and maxRows
};

// Sets one field in all rows that meet the condition.
struct TSqlFieldUpdate
{
    QString table;
    QString field;
    QString value;
    TSqlCondition where;
};
