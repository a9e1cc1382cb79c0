/*
 * Judges whether a table row is printed, in passes over a flat list of items. Comparisons are
 * first reduced to the tokens "1" and "0", then each bracket is replaced by its result, and the
 * chain that is left runs from left to right. With a equal to b and c above d, a = b and ( c < d )
 * becomes 1 and ( 0 ), then 1 and 0, then false. The verdict carries the answer and whether the
 * syntax was sound; IsValid passes on only the answer.
 */
#include "layouts/row_filter.h"

#include "configuration/key_tree.h"
#include "foundation/containers/sort_object.h"
#include "foundation/text/patterns.h"
#include "layouts/stored_items.h"

namespace {

using TFilter = TPrintPropertyRowFilter;
using TField = TPrintPropertyTextDataField;
using TOperator = TPrintPropertyRowFilterOperator;

// The defaults are the verdict on a filter that cannot be read: the row prints, and the syntax
// counts as faulty. EvaluateChain and ResolveBrackets return them as {}.
struct TVerdict
{
    bool value = true;
    bool isSound = false;
};

QString TokenOf(bool value) { return QChar(value ? u'1' : u'0'); }

bool IsValueToken(const QString& token) { return token == u'1' || token == u'0'; }

// Each comparison becomes its result; the other operators stay.
std::optional<QStringList> EvaluateComparisons(const std::vector<TFilter::TItem>& items)
{
    const auto isComparison = [](const TOperator* item) {
        return item && TFilter::ComparisonOperators().contains(item->Text);
    };
    QStringList tokens;
    for (size_t at = 0; at < items.size(); ++at) {
        if (const auto* link = std::get_if<TOperator>(&items[at])) {
            if (isComparison(link))
                return {};
            tokens << link->Text;
            continue;
        }
        // A comparison takes three items, so two more must follow the field. This keeps both
        // increments of at below within the list.
        if (at + 2 >= items.size())
            return {};
        const auto& left = std::get<TField>(items[at]);
        const auto* comparison = std::get_if<TOperator>(&items[++at]);
        const auto* right = std::get_if<TField>(&items[++at]);
        if (!isComparison(comparison) || !right)
            return {};
        tokens << TokenOf(TFilter::CompareValues(left.Value, right->Value, comparison->Text));
    }
    return tokens;
}

TVerdict EvaluateChain(const QStringList& tokens)
{
    // value() gives an empty text past the end, so a chain without tokens fails here instead of
    // reading beyond the list.
    if (!IsValueToken(tokens.value(0)))
        return {};
    bool value = tokens[0] == u'1';
    for (qsizetype at = 1; at < tokens.size(); at += 2) {
        // "and" binds no tighter than "or": 1 or 1 and 0 is taken as (1 or 1) and 0, which gives
        // 0.
        const bool isAnd = tokens[at] == u"and";
        if ((!isAnd && tokens[at] != u"or") || !IsValueToken(tokens.value(at + 1)))
            return {value, false};
        const bool next = tokens[at + 1] == u'1';
        value = isAnd ? value && next : value || next;
    }
    return {value, true};
}

TVerdict ResolveBrackets(const QStringList& tokens)
{
    QList<QStringList> chains(1);  // the whole, and each bracket that is open
    for (const QString& token : tokens) {
        if (token == u'(') {
            chains.emplace_back();
        } else if (token == u')' && chains.size() > 1) {
            const TVerdict inner = EvaluateChain(chains.takeLast());
            if (!inner.isSound)
                return {};
            chains.last() << TokenOf(inner.value);
        } else {
            // A ")" without an open bracket lands here too and makes the chain unsound at that
            // spot.
            chains.last() << token;
        }
    }
    // More than one chain at the end means that a bracket was never closed.
    return chains.size() == 1 ? EvaluateChain(chains.first()) : TVerdict();
}

TVerdict Judge(const std::vector<TFilter::TItem>& items)
{
    const std::optional<QStringList> tokens = EvaluateComparisons(items);
    return tokens ? ResolveBrackets(*tokens) : TVerdict();
}

}  // namespace

void TPrintPropertyRowFilter::InsertItem(int index, const TItem& item)
{
    Items.insert(Items.begin() + std::clamp(index, 0, GetItemCount()), item);
}

void TPrintPropertyRowFilter::CollectFields(TPrintFields& fields)
{
    // The pointers lead into Items itself, so they hold only until an item is inserted or deleted.
    for (TItem& item : Items)
        if (auto* field = std::get_if<TField>(&item))
            fields.push_back(field);
}

int TPrintPropertyRowFilter::GetFieldCount() const
{
    return int(
        std::ranges::count_if(Items, [](const TItem& item) { return std::holds_alternative<TField>(item); }));
}

TPrintPropertyTextDataField& TPrintPropertyRowFilter::GetField(int index)
{
    // The index counts fields only: in a = b, field 1 is b, although it is item 2.
    TPrintFields fields;
    CollectFields(fields);
    return *fields.at(size_t(index));
}

bool TPrintPropertyRowFilter::IsValid() const { return Judge(Items).value; }

bool TPrintPropertyRowFilter::Evaluate(QString& errorText) const
{
    const TVerdict verdict = Judge(Items);
    errorText = verdict.isSound ? QString() : TranslateText("!!Syntaxfehler");
    return verdict.value;
}

const QStringList& TPrintPropertyRowFilter::ComparisonOperators()
{
    static const QStringList operators = {"=", "<>", "<", ">", "<=", ">=", "like", "not like"};
    return operators;
}

bool TPrintPropertyRowFilter::CompareValues(const QString& left, const QString& right,
                                            const QString& comparison)
{
    // Equality takes the texts as they stand, case included, without the padding that the ordering
    // operators use.
    if (comparison == u'=' || comparison == u"<>")
        return (left == right) == (comparison == u'=');
    if (comparison.endsWith(u"like"))
        return MatchesWildcard(left, right, Qt::CaseInsensitive, true) == (comparison == u"like");
    // The sign of the order picks the character that the operator must contain: equal texts pick
    // "=", which "<=" has and "<" lacks.
    const int order = PadNumbersForSort(left).compare(PadNumbersForSort(right));
    return comparison.contains(order < 0 ? u'<' : order > 0 ? u'>' : u'=');
}

void TPrintPropertyRowFilter::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    Items.clear();
    for (const QString& key : ListedKeys(config, ChildKey(path, "Values"))) {
        const QString type = config.ReadString(ChildKey(key, "Typ"));
        if (type == u"Operator")
            Items.emplace_back(TOperator{config.ReadString(ChildKey(key, "Value"))});
        else if (type == u"Feld")
            std::get<TField>(Items.emplace_back(TField())).LoadFromConfig(config, key);
    }
}

void TPrintPropertyRowFilter::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    const QString list = ChildKey(path, "Values");
    // Without this, saving three items over five would leave No4 and No5 behind, and loading would
    // read them back.
    config.DeleteKey(list);
    for (int number = 1; const TItem& item : Items) {
        const QString key = NumberedKey(list, number++);
        if (const auto* field = std::get_if<TField>(&item)) {
            config.WriteString(ChildKey(key, "Typ"), "Feld");
            field->SaveToConfig(config, key);
        } else {
            config.WriteString(ChildKey(key, "Typ"), "Operator");
            config.WriteString(ChildKey(key, "Value"), std::get<TOperator>(item).Text);
        }
    }
}
