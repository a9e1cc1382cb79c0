/*
 * Builds the parts of a select, writes conditions as text and judges them against rows in memory.
 * A condition is a tree of groups and simple conditions. Compose walks it and asks a callback for
 * the text of each simple condition, so one walk can serve several renderings. Evaluate walks it
 * with three possible answers, because some questions only a database can settle.
 */
#include "sql/sql_model.h"

#include "foundation/text/patterns.h"
#include "foundation/text/text.h"

#include <algorithm>

void TSqlFieldList::AddFields(const QString& table, const QStringList& fields)
{
    for (const QString& field : fields)
        AddField(table, field);
}

void TSqlOrderByFieldList::AddField(const QString& table, const QString& field, TSqlDirection direction)
{
    append({{table, field}, direction});
}

void TSqlOrderByFieldList::AddFields(const QString& table, const QStringList& fields, TSqlDirection direction)
{
    for (const QString& field : fields)
        AddField(table, field, direction);
}

QString TSqlOrderByField::WithDirection(const QString& columnText) const
{
    // The value of the direction is the index, so the order must be that of TSqlDirection. The
    // first entry adds no keyword.
    static const QStringList directions = {"", "asc", "desc"};
    return columnText + u' ' + directions[int(direction)];
}

QString TSqlOrderByField::AsText() const
{
    return WithDirection(caseSensitive ? column.AsText() : "Upper(" + column.AsText() + ")");
}

TSqlSimpleCondition TSqlSimpleCondition::WithoutQuotes() const
{
    TSqlSimpleCondition result = *this;
    auto* literal = std::get_if<QString>(&result.operand);
    // The size is checked because a single quote would count as both the opening and the closing
    // one.
    if (!literal || literal->size() < 2 || !literal->startsWith(u'\'') || !literal->endsWith(u'\''))
        return result;
    // Quotes in a "like" ask for the exact text: like with 'abc' becomes "=" with abc. In other
    // comparisons only '' changes, into an empty text, and 'abc' keeps its quotes as characters.
    // The original condition stays as it is, so a caller can compare both and see that "like" was
    // replaced.
    if (comparison == "like") {
        result.comparison = "=";
        *literal = TrimWide(literal->mid(1, literal->size() - 2));
    } else if (literal->size() == 2) {
        literal->clear();
    }
    return result;
}

QString TSqlSimpleCondition::Compose(const QString& left, const QString& right) const
{
    return comparison.isEmpty() ? "( Invalid Condition )" : left + u' ' + comparison + u' ' + right;
}

QString TSqlSimpleCondition::AsText() const
{
    if (const auto* literal = std::get_if<QString>(&operand))
        return Compose(column.AsText(), "'" + *literal + "'");
    const auto* other = std::get_if<TSqlField>(&operand);
    return Compose(column.AsText(), other ? other->AsText() : "null");
}

void TSqlCondition::AddItem(const TSqlConditionItem& item)
{
    items.push_back(item);
    // The first item has nothing to be connected with. An "or" there would make Ask close a group
    // that is still empty and counts as Yes, so that the whole condition would hold for any row.
    items.front().connector = TSqlConnector::And;
}

void TSqlCondition::AddCondition(const TSqlCondition& group, TSqlConnector connector)
{
    AddItem({connector, group});
}

void TSqlCondition::AddFieldCondition(const TSqlField& left, const QString& comparison,
                                      const TSqlField& right, TSqlConnector connector)
{
    AddItem({connector, TSqlSimpleCondition{left, comparison, right, {}}});
}

void TSqlCondition::AddValueCondition(const TSqlField& field, const QString& comparison, const QString& value,
                                      TSqlConnector connector)
{
    AddFunctionCondition({}, field, comparison, value, connector);
}

void TSqlCondition::AddFunctionCondition(const QString& function, const TSqlField& field,
                                         const QString& comparison, const QString& value,
                                         TSqlConnector connector)
{
    AddItem({connector, TSqlSimpleCondition{field, comparison, value, function}});
}

void TSqlCondition::AddIsNullCondition(const TSqlField& field, TSqlConnector connector)
{
    AddItem({connector, TSqlSimpleCondition{field, "is", {}, {}}});
}

QString TSqlCondition::Compose(const QString& separator, const TTextOf& textOf) const
{
    QString text;
    for (const TSqlConditionItem& item : items) {
        const QString connector = item.connector == TSqlConnector::Or ? QString("or") : "and";
        // The connector is left out before the first item, when the text is still empty. Each item
        // gets its own brackets, so a nested group keeps its meaning whatever surrounds it.
        text += u' ' + (text.isEmpty() ? QString() : connector) + " (";
        if (const auto* condition = std::get_if<TSqlSimpleCondition>(&item.condition))
            text += textOf(*condition) + " )" + separator;
        else
            text += std::get<TSqlCondition>(item.condition).Compose(separator, textOf) + " )";
    }
    return isNot ? "not (" + text + ")" : text;
}

namespace {

// Whether a row meets a condition, as far as it can be told without the database. In this order, "and" gives
// the smaller of two answers and "or" the greater one.
enum class TAnswer
{
    No,
    Unknown,
    Yes
};

// Yes and No change places, and Unknown stays: 2 - 1 = 1.
TAnswer Not(TAnswer answer) { return TAnswer(int(TAnswer::Yes) - int(answer)); }

TAnswer Ask(const TSqlSimpleCondition& given, const TArvRecord& row)
{
    const TSqlSimpleCondition condition = given.WithoutQuotes();
    const auto* literal = std::get_if<QString>(&condition.operand);
    const TArvField* field = row.FieldByName(condition.column.AsText());
    const bool isUpper = condition.function == "upper";
    // A comparison with a column or with null, a field that the row lacks and functions other than
    // "upper" can't be judged here.
    if (!literal || !field || (!isUpper && !condition.function.isEmpty()))
        return TAnswer::Unknown;

    const QString value = isUpper ? WideUpperCase(field->value) : field->value;
    const QString wanted = isUpper ? WideUpperCase(*literal) : *literal;
    const bool isLike = condition.comparison == "like";
    const bool isSame = isLike ? MatchesWildcard(value, wanted, Qt::CaseSensitive, true) : value == wanted;
    // Databases differ in what they make of the end of a text, blanks above all.
    const bool isClose = isLike ? MatchesWildcard(value, wanted, Qt::CaseSensitive, false)
                                : TrimRightWide(value) == TrimRightWide(wanted);
    // With "=", a stored "A " and a wanted "A" are not the same but close, which gives Unknown;
    // "B" gives No.
    const TAnswer answer = isSame ? TAnswer::Yes : isClose ? TAnswer::Unknown : TAnswer::No;
    if (isLike || condition.comparison == "=")
        return answer;
    // Not leaves a close match Unknown for "<>" too. Comparisons such as "<" depend on the sort
    // order of the database, so no answer is given.
    return condition.comparison == "<>" ? Not(answer) : TAnswer::Unknown;
}

TAnswer Ask(const TSqlCondition& group, const TArvRecord& row)
{
    // Holds the best answer of the groups that an "or" has closed. Without items the result is
    // Yes, as "all" starts with it.
    TAnswer any = TAnswer::No;
    TAnswer all = TAnswer::Yes;  // of the conditions since the last "or"
    for (const TSqlConditionItem& item : group.items) {
        // "and" binds more tightly, so an "or" ends the group before it. For "a or b and c" with
        // No, Yes and Unknown, any stays No, all becomes the smaller of Yes and Unknown, and the
        // result is Unknown.
        if (item.connector == TSqlConnector::Or) {
            any = std::max(any, all);
            all = TAnswer::Yes;
        }
        // The type of the part selects the overload: a nested group comes back to this function,
        // with its own "not" applied.
        all = std::min(all, std::visit([&](const auto& part) { return Ask(part, row); }, item.condition));
    }
    const TAnswer answer = std::max(any, all);
    return group.isNot ? Not(answer) : answer;
}

}  // namespace

// Unknown counts as a match, so a row is dropped only when it surely fails; one that is kept may
// still not meet the condition.
bool TSqlCondition::Evaluate(const TArvRecord& row) const { return Ask(*this, row) != TAnswer::No; }

void TSqlSelect::Clear()
{
    selectList.clear();
    mainTable.clear();
    joins.clear();
    where = {};
    orderBy.clear();
}
