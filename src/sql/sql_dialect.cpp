/*
 * Turns the model of a select or an update into SQL text for one dialect and gathers the values of
 * its parameters on the way. A rendering begins with Start, which empties the values; the clauses
 * then go down to RenderLiteral and AddValue, which stores a value and returns what stands for it
 * in the text. Names are checked before they get in. Joins and row limits land in different
 * clauses depending on the dialect, so several methods ask m_dialect whether it's their turn.
 */
#include "sql/sql_dialect.h"

#include "foundation/containers/string_lists.h"
#include "foundation/system/errors.h"
#include "foundation/text/patterns.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>
#include <stdexcept>

// What an entry doesn't set keeps the default of TSqlDialect. The argument unicode counts only for
// the two branches that pass it on: "ADSTABLE" is never Unicode here, and the Oracle types are by
// default. The names are compared with their letter case.
std::optional<TSqlDialect> SqlStatementClassForType(const QString& typeName, bool unicode)
{
    if (typeName == "ADSTABLE")
        return TSqlDialect{.isUnicode = false};
    if (typeName == "ADOMSSQL" || typeName == "MSQL")
        return TSqlDialect{.rowLimit = TSqlRowLimit::Top,
                           .hasNamedParameters = false,
                           .isUnicode = unicode,
                           .comparesLongTexts = false};
    if (typeName == "OracleNative" || typeName == "Oracle")
        return TSqlDialect{.rowLimit = TSqlRowLimit::RowNumber,
                           .joinsInWhere = true,
                           .comparesLongTexts = false,
                           .plainCall = "to_single_byte(upper(%1))"};
    if (typeName == "MySQLNative" || typeName == "MySQL")
        return TSqlDialect{.rowLimit = TSqlRowLimit::Limit,
                           .isUnicode = unicode,
                           .plainCall = "convert(%1 using utf8mb4) collate utf8mb4_unicode_520_ci"};
    return std::nullopt;
}

namespace {

// The limit of 128 is needed because isLetterOrNumber also accepts letters such as "ü". Blanks,
// quotes and dots fail, so a name can't end early and bring in other SQL. An empty text passes.
bool IsName(const QString& text)
{
    return std::ranges::all_of(text, [](QChar character) {
        return character == u'_' || (character.unicode() < 128 && character.isLetterOrNumber());
    });
}

QString ApplyHook(const TArvSqlStatement::THook& hook, const QString& text)
{
    return hook ? hook(text) : text;
}

// Characters that "like" may treat specially, and those beyond ASCII, become "%": "Größe_1" turns
// into "GR%%E%1". As "%" stands for any number of characters, the result may match more rows than
// wanted.
QString UpperCaseWithWildcards(QString text)
{
    for (QChar& character : text)
        character = QStringView(u"_[\\").contains(character) || character.unicode() > 127
                        ? QChar(u'%')
                        : character.toUpper();
    return text;
}

}  // namespace

const QString& CheckTableName(const QString& name)
{
    if (!IsName(name))
        throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + name);
    return name;
}

const QString& CheckFieldName(const QString& name)
{
    if (!IsName(name))
        throw NqException(TranslateText("!!Feld nicht vorhanden") + ": " + name);
    return name;
}

// Parameters are numbered as they are rendered. So every text is put together piece by piece, in the order in
// which it is read: C++ may evaluate the operands of a "+" in any order.

QString TArvSqlStatement::RenderSelectWithParams(const TSqlSelect& select, bool paramsOn)
{
    Start(paramsOn);
    QString text = RenderSelectClause(select);
    text += RenderFromClause(select);
    text += RenderWhere(select);
    text += RenderOrderBy(select);
    // The other kinds of limit are written elsewhere: Top in the select clause, RowNumber in the
    // where clause.
    if (m_dialect.rowLimit == TSqlRowLimit::Limit)
        text += m_separator + RenderRowLimit(select);
    return text;
}

QString TArvSqlStatement::RenderUpdate(const TSqlFieldUpdate& update, bool paramsOn)
{
    Start(paramsOn);
    QString text = " update " + RenderTable(update.table) + " set " + RenderFieldName(update.field) + " = ";
    text += RenderLiteral(update.value, {}, TLiteral::Value);
    // Without conditions no "where" is written, and the update changes all rows of the table.
    if (!update.where.items.empty())
        text += " where " + m_separator + RenderCondition(update.where);
    return text;
}

QString TArvSqlStatement::GetParameterName(int index) const
{
    if (index < 0 || index >= ParameterCount()) {
        throw std::out_of_range("TArvSqlStatement.GetParameterName: Falscher Indexwert: " +
                                std::to_string(index));
    }
    return "p_" + QString::number(index);
}

void TArvSqlStatement::Start(bool paramsOn)
{
    // All three are reset, so that numbering starts at p_0 again. m_outerTable may still be set
    // when a wrong name threw an exception in the midst of the joins.
    m_paramsOn = paramsOn;
    m_values.clear();
    m_outerTable.clear();
}

QString TArvSqlStatement::RenderSelectClause(const TSqlSelect& select) const
{
    QStringList columns;
    for (const TSqlField& column : select.selectList)
        columns += RenderField(column);
    QString text = (select.distinct ? QString("select distinct ") : "select ") + m_separator;
    // This limit has to stand after "distinct" and before the columns.
    if (m_dialect.rowLimit == TSqlRowLimit::Top)
        text += RenderRowLimit(select) + m_separator;
    text += columns.isEmpty() ? QString("*") : columns.join(u',');
    // The text holds only keywords, names and a number, so changing its case can't damage a value.
    return WideLowerCase(text);
}

QString TArvSqlStatement::RenderRowLimit(const TSqlSelect& select) const
{
    // Zero or less means no limit.
    if (select.maxRows <= 0)
        return {};
    switch (m_dialect.rowLimit) {
    case TSqlRowLimit::Top:
        return " top " + QString::number(select.maxRows);
    case TSqlRowLimit::Limit:
        return "limit" + m_separator + QString::number(select.maxRows);
    case TSqlRowLimit::RowNumber:
        // The sum is done in 64 bits: a maxRows of 2147483647 gives rownum<2147483648 instead of
        // overflowing.
        return "rownum<" + QString::number(qint64(select.maxRows) + 1);
    case TSqlRowLimit::None:
        break;
    }
    return {};
}

QString TArvSqlStatement::RenderFromClause(const TSqlSelect& select)
{
    QString text = m_separator + " from " + m_separator + RenderTable(select.mainTable);
    // These dialects only list the tables here; RenderWhereWithJoins writes the conditions that
    // join them.
    if (m_dialect.joinsInWhere) {
        for (const TSqlJoin& join : select.joins)
            text += u',' + RenderTable(join.table) + u' ' + CheckTableName(join.alias);
        return text;
    }
    text += u' ' + m_separator;
    for (const TSqlJoin& join : select.joins)
        text += RenderJoin(join) + u' ';
    return text;
}

QString TArvSqlStatement::RenderJoin(const TSqlJoin& join)
{
    // The order must be that of TSqlJoinType, whose value is the index.
    static const QStringList types = {"inner join", "left join", "left outer join"};
    QString text = types[int(join.type)] + u' ' + RenderTable(join.table) + u' ';
    if (!join.alias.isEmpty())
        text += u' ' + RenderTable(join.alias) + u' ';
    return text + "on " + m_separator + "( " + RenderCondition(join.on) + " )" + m_separator;
}

QString TArvSqlStatement::RenderWhere(const TSqlSelect& select)
{
    if (m_dialect.joinsInWhere)
        return RenderWhereWithJoins(select);
    return select.where.items.empty() ? QString() : "where " + m_separator + RenderCondition(select.where);
}

QString TArvSqlStatement::RenderWhereWithJoins(const TSqlSelect& select)
{
    QString text;
    for (const TSqlJoin& join : select.joins) {
        // While the condition of an outer join is rendered, RenderField puts "(+)" after the
        // columns of this table.
        m_outerTable = join.type == TSqlJoinType::Inner ? QString() : join.ReferenceName();
        if (!text.isEmpty())
            text += "and " + m_separator;
        text += "( " + RenderCondition(join.on) + " )" + m_separator + u' ';
    }
    // Otherwise the filter and the sort columns would get the "(+)" of the last join too.
    m_outerTable.clear();
    if (!select.where.items.empty()) {
        // "and" binds more tightly than "or": without the brackets, "join and a or b" would let
        // rows through that meet b but not the join. Looking at this level is enough, since
        // Compose puts nested groups in brackets itself.
        const bool hasOr = std::ranges::any_of(select.where.items, [](const TSqlConditionItem& item) {
            return item.connector == TSqlConnector::Or;
        });
        const QString condition = RenderCondition(select.where);
        text += text.isEmpty() ? m_separator : "and " + m_separator;
        text += hasOr ? "(" + condition + " )" : condition;  // the joins hold for all of it
    }
    if (const QString limit = RenderRowLimit(select); !limit.isEmpty())
        text += m_separator + (text.isEmpty() ? limit : "and" + m_separator + "(" + limit + ")");
    return text.isEmpty() ? text : m_separator + "where " + m_separator + text;
}

QString TArvSqlStatement::RenderOrderBy(const TSqlSelect& select) const
{
    QStringList columns;
    for (const TSqlOrderByField& entry : select.orderBy)
        columns += entry.WithDirection(RenderField(entry.column, entry.caseSensitive ? QString() : "upper"));
    return columns.isEmpty() ? QString() : WideLowerCase(" order by " + m_separator + columns.join(u','));
}

QString TArvSqlStatement::RenderCondition(const TSqlCondition& condition)
{
    // Compose visits the simple conditions from left to right, nested ones included, so the values
    // are stored in the order of their places.
    return condition.Compose(m_separator,
                             [this](const TSqlSimpleCondition& part) { return RenderSimpleCondition(part); });
}

QString TArvSqlStatement::RenderSimpleCondition(const TSqlSimpleCondition& given)
{
    TSqlSimpleCondition condition = given.WithoutQuotes();
    const QString left = RenderField(condition.column, condition.function);
    // The function is applied to both columns, and no parameter is added.
    if (const auto* column = std::get_if<TSqlField>(&condition.operand))
        return condition.Compose(left, RenderField(*column, condition.function));
    const auto* literal = std::get_if<QString>(&condition.operand);
    if (!literal)
        return condition.Compose(left, "null");
    // Quotes make "=" of "like".
    const bool isExact = given.comparison == "like" && condition.comparison == "=";
    // Such a dialect goes back to "like" for an exact search. The literal is then a PlainPattern,
    // so that "*" and "?" in it don't become wildcards.
    if (isExact && !m_dialect.comparesLongTexts)
        condition.comparison = "like";
    const bool isPattern = condition.comparison == "like";
    // This stores exactly one value, which the test on m_values.back() below relies on. With "="
    // and "upper" in a dialect that isn't Unicode, "Müller" is stored as "M%LLER"; the additional
    // "%" is what changes "=" to "like".
    QString right = RenderLiteral(*literal, condition.function,
                                  !isPattern ? TLiteral::Value
                                  : isExact  ? TLiteral::PlainPattern
                                             : TLiteral::Pattern);
    if (isPattern)
        right += QLatin1String(m_dialect.likeSuffix);
    // The change comes last, because the steps above recognise a pattern by its "like".
    if (isPattern && m_dialect.hasGlob)
        condition.comparison = "glob";
    // Wildcards in place of letters need a "like".
    if (condition.comparison == "=" && m_values.back().count(u'%') > literal->count(u'%'))
        condition.comparison = "like";
    return condition.Compose(left, right);
}

QString TArvSqlStatement::RenderLiteral(const QString& text, const QString& function, TLiteral kind)
{
    QString value = text;
    // For a loose value the program changes the case itself, so the SQL function is left out on
    // this side and no hook is called.
    const bool isLoose = (function == "upper" || function == "plain") && !m_dialect.isUnicode;
    // A likeValueHook gets the pattern with "*" and "?" untouched. A loose value never reaches it,
    // so the signs are replaced here in any case: "a?ü*" becomes "a_ü%" and then "A%%%".
    if (kind == TLiteral::Pattern && !m_dialect.isUnicode && (isLoose || !likeValueHook))
        value.replace(u'*', u'%').replace(u'?', u'_');
    if (isLoose)
        return AddValue(UpperCaseWithWildcards(value));
    if (kind == TLiteral::PlainPattern)
        return CallFunction(function, AddValue(PlainPattern(value)));
    return CallFunction(function,
                        AddValue(ApplyHook(kind == TLiteral::Pattern ? likeValueHook : valueHook, value)));
}

QString TArvSqlStatement::PlainPattern(const QString& text) const
{
    // The text goes through the hook one character at a time, while wildcards pass by it. So the
    // hook can't turn them into those of the database.
    QString pattern;
    for (const QChar character : text)
        pattern += HasWildcards(character) ? QString(character) : ApplyHook(likeValueHook, character);
    return pattern;
}

QString TArvSqlStatement::RenderField(const TSqlField& column, const QString& function) const
{
    if (m_dialect.rowLimit == TSqlRowLimit::RowNumber && WideUpperCase(column.field) == "ROWNUM")
        return column.field;  // belongs to no table
    QString text = RenderTable(column.table) + u'.' + RenderFieldName(column.field);
    // The mark belongs to the column and has to be inside a function call, as in upper(t.f(+)).
    if (column.table == m_outerTable)
        text += "(+)";
    return CallFunction(function, text);
}

QString TArvSqlStatement::CallFunction(const QString& function, const QString& argument) const
{
    // "plain" is no SQL function but stands for the template of the dialect, whose %1 takes the
    // argument.
    if (function == "plain")
        return QString::fromLatin1(m_dialect.plainCall).arg(argument);
    return function.isEmpty() ? argument : function + "(" + argument + ")";
}

QString TArvSqlStatement::RenderTable(const QString& name) const
{
    // The check comes before the hook, whose result may contain characters that the check refuses.
    return ApplyHook(tableNameHook, CheckTableName(name));
}

QString TArvSqlStatement::RenderFieldName(const QString& name) const
{
    return ApplyHook(fieldNameHook, CheckFieldName(name));
}

QString TArvSqlStatement::AddValue(const QString& value)
{
    // The value is stored first, so its index is the count minus one: the third one gets ":p_2".
    // It is stored with the parameters off too, as RenderSimpleCondition looks at it afterwards.
    // In that mode a quote is doubled, and 5'6 is written as '5''6'.
    m_values.push_back(value);
    if (!m_paramsOn)
        return "'" + ReplaceAll(value, "'", "''") + "'";
    return m_dialect.hasNamedParameters ? ":" + GetParameterName(ParameterCount() - 1) : QString("?");
}

QString FormatNameValueLines(const TArvKey& values)
{
    QStringList lines;
    for (const TArvKeyField& field : values)
        lines += field.name + " = " + field.value;
    return JoinWideLines(lines);
}
