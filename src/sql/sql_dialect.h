// TArvSqlStatement: a select or an update as text, in the dialect of a database, and the values of its
// parameters.
#pragma once

#include "sql/sql_model.h"

#include <functional>
#include <optional>

enum class TSqlRowLimit : quint8
{
    None,
    Top,       // select top 10 …
    Limit,     // … limit 10
    RowNumber  // … where rownum<11
};

// The differences between the databases' SQL.
struct TSqlDialect
{
    TSqlRowLimit rowLimit = TSqlRowLimit::None;
    bool hasNamedParameters = true;  // ":p_0" instead of "?"
    bool joinsInWhere = false;       // "(+)" then marks the columns of a table that may have no row
    // Off: upper() knows English letters only. A text to compare then gets wildcards for all others,
    // and TSqlCondition::Evaluate has to look at the rows again.
    bool isUnicode = true;
    bool comparesLongTexts = true;  // with "="; the others know only "like" for them
    bool hasGlob = false;           // patterns keep "*" and "?" and are compared by "glob" in place of "like"
    bool hasRowValues = false;      // an index helps with "(a,b) >= (1,2)"
    const char* exactCollation = "";      // set where "=" ignores the case of letters, but keys must not
    const char* likeSuffix = "";          // after a pattern, where "like" has to be told its escape character
    const char* plainCall = "upper(%1)";  // what the function "plain" is: see TSqlCondition
};

// Catalogue files name tables and fields too, and nothing but a name may get into a statement: these throw an
// NqException for any other text.
const QString& CheckTableName(const QString& name);
const QString& CheckFieldName(const QString& name);

// The dialect of a type of database, by its name; none for an unknown one.
std::optional<TSqlDialect> SqlStatementClassForType(const QString& typeName, bool unicode);

class TArvSqlStatement
{
public:
    using THook = std::function<QString(const QString&)>;

    explicit TArvSqlStatement(const TSqlDialect& dialect = {}) : m_dialect(dialect) {}

    // How the database writes names, and how it stores texts. Without a hook they stay as they are.
    THook tableNameHook;
    THook fieldNameHook;
    THook valueHook;
    THook likeValueHook;  // for patterns with "*" and "?"

    void SetMultiLine(bool multiLine) { m_separator = multiLine ? QString("\r\n") : QString(" "); }

    // NqException for a name that is none. With the parameters off, the values stand in the text: that is for
    // people to read and must not be run.
    QString RenderSelectWithParams(const TSqlSelect& select, bool paramsOn);
    QString RenderUpdate(const TSqlFieldUpdate& update, bool paramsOn);

    // The parameters of the statement that was rendered last, in the order of their places in it.
    int ParameterCount() const { return int(m_values.size()); }
    QString GetParameterName(int index) const;  // "p_0", without a colon
    QString GetParameterValue(int index) const { return m_values.at(index); }

private:
    void Start(bool paramsOn);
    QString RenderSelectClause(const TSqlSelect& select) const;
    QString RenderFromClause(const TSqlSelect& select);
    QString RenderJoin(const TSqlJoin& join);
    QString RenderWhere(const TSqlSelect& select);
    QString RenderWhereWithJoins(const TSqlSelect& select);
    QString RenderOrderBy(const TSqlSelect& select) const;
    QString RenderRowLimit(const TSqlSelect& select) const;
    QString RenderCondition(const TSqlCondition& condition);
    QString RenderSimpleCondition(const TSqlSimpleCondition& given);
    enum class TLiteral : quint8
    {
        Value,
        Pattern,      // with "*" and "?"
        PlainPattern  // in which these are characters like others
    };
    QString RenderLiteral(const QString& text, const QString& function, TLiteral kind);
    QString PlainPattern(const QString& text) const;
    QString RenderField(const TSqlField& column, const QString& function = {}) const;
    QString CallFunction(const QString& function, const QString& argument) const;
    QString RenderTable(const QString& name) const;  // or an alias
    QString RenderFieldName(const QString& name) const;
    QString AddValue(const QString& value);

    TSqlDialect m_dialect;
    QString m_separator = " ";
    bool m_paramsOn = true;
    std::vector<QString> m_values;
    QString m_outerTable;  // whose columns get "(+)"
};

// "name = value" lines, for messages.
QString FormatNameValueLines(const TArvKey& values);
