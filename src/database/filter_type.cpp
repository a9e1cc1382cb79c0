/*
 * Decides whether a row passes a display filter, and keeps the lists of values that the user has
 * chosen or typed. CheckTextItem and CheckNumericItem read the fields of one condition from the
 * record and hand them to the helpers for texts or numbers, which run through the chosen values.
 * CheckValues joins the answers for these values and WithLogic turns a single answer round, so
 * both have to follow the same logic. Whether the filter is active isn't asked here; that is left
 * to the caller.
 */
#include "database/filter_type.h"

#include "foundation/text/patterns.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

namespace {

// The sign is ruled out by itself, since a minus and seven digits have the right length too.
// "20240500" names no day and fails; the month isn't looked at.
bool IsDateNumber(const QString& text)
{
    return text.size() == 8 && !text.startsWith(u'-') && IsIntegerChars(text) && !text.endsWith(u"00");
}

std::optional<qint64> ParseNumber(const TArvFilterTyp& filter, const QString& text)
{
    // A kind beyond the known ones makes every value 0. A filled single field then equals each
    // chosen value: the row passes with AnyValue and drops out with NoValue.
    if (filter.Art > TFilterKind::Enumeration)
        return 0;
    const bool isNumeric = filter.Art == TFilterKind::Number || filter.Art == TFilterKind::Date;
    return isNumeric && filter.IsValidValue(text) ? std::optional(text.toLongLong()) : std::nullopt;
}

bool WithLogic(const TArvFilterTyp& filter, bool fits)
{
    return fits != (filter.Logic == TFilterLogic::NoValue);
}

// To include a row, one chosen value is enough; to leave it in, none may exclude it.
template <typename TPasses>
bool CheckValues(const TArvFilterTyp& filter, TPasses passes)
{
    return filter.Logic == TFilterLogic::NoValue ? std::ranges::all_of(filter.Values, passes)
                                                 : std::ranges::any_of(filter.Values, passes);
}

template <typename TPasses>
bool CheckNumbers(const TArvFilterTyp& filter, TPasses passes)
{
    return CheckValues(filter, [&](const QString& text) {
        // -1 marks a chosen value that can't be compared, and it passes, as negative numbers do.
        // With AnyValue, one such value is enough to let the row in.
        const qint64 chosen = ParseNumber(filter, text).value_or(-1);
        return chosen < 0 || passes(chosen);
    });
}

bool CheckNumber(const TArvFilterTyp& filter, const QString& text)
{
    // Emptiness is tested first because ParseNumber gives 0 even for an empty text when the kind
    // is unknown.
    const qint64 number = text.isEmpty() ? -1 : ParseNumber(filter, text).value_or(-1);
    return number < 0 ||
           CheckNumbers(filter, [&](qint64 chosen) { return WithLogic(filter, chosen == number); });
}

bool CheckNumberRange(const TArvFilterTyp& filter, const QString& lowerText, const QString& upperText)
{
    // An empty bound becomes 0, which is open. One that can't be read stays without a value, and
    // then the row passes.
    const std::optional<qint64> lower = lowerText.isEmpty() ? 0 : ParseNumber(filter, lowerText);
    const std::optional<qint64> upper = upperText.isEmpty() ? 0 : ParseNumber(filter, upperText);
    if (!lower || !upper || (lowerText.isEmpty() && upperText.isEmpty()))
        return true;
    return CheckNumbers(filter, [&](qint64 chosen) {
        // A range with one bound is compared alike under either logic; NoValue turns the answer
        // round only where both are given.
        if (upperText.isEmpty())
            return chosen >= *lower;
        if (lowerText.isEmpty())
            return chosen <= *upper;
        return WithLogic(filter, NumberInRange(*lower, chosen, *upper));
    });
}

bool IsSeparator(QChar c) { return c.isSpace() || c == u'-'; }

QString WithoutGaps(QString text) { return text.removeIf(IsSeparator); }

bool CheckText(const TArvFilterTyp& filter, const QString& text)
{
    // Serial numbers are typed in small letters, too, and with other blanks and hyphens. Enumerations have
    // names of their own.
    const bool isTyped = filter.Art == TFilterKind::Text;
    // A chosen "k8 01" finds the stored "K80-1", as both shrink to the same letters and digits but
    // for their case.
    const auto fits = [&](const QString& chosen) {
        return isTyped ? MatchesWildcard(WithoutGaps(text), WithoutGaps(chosen), Qt::CaseInsensitive, true)
                       : MatchesWildcard(text, chosen, Qt::CaseSensitive, true);
    };
    return text.isEmpty() || CheckValues(filter, [&](const QString& chosen) {
               return chosen.isEmpty() || WithLogic(filter, fits(chosen));
           });
}

bool CheckTextList(const TArvFilterTyp& filter, const QString& text)
{
    if (!HasListSeparators(text))
        return CheckText(filter, text);
    // A comma ends an entry, or stands within a size such as "4,0 m": so the text is read both ways.
    const QStringList entries = ReplaceAll(text, ",", ";").split(u';') + text.split(u';');
    // "3,0 m;4,0 m" is tried as "3", "0 m", "4", "0 m", "3,0 m" and "4,0 m". With NoValue each of
    // these has to pass, so one excluded entry drops the row.
    const auto passes = [&](const QString& entry) { return CheckText(filter, TrimWide(entry)); };
    return filter.Logic == TFilterLogic::NoValue ? std::ranges::all_of(entries, passes)
                                                 : std::ranges::any_of(entries, passes);
}

// Gives the blanks and hyphens in their order, "- " for "K80-01 500". Where they stood is lost, so
// two texts count as spelled alike when kind and sequence agree.
QString SeparatorsIn(QString text)
{
    return text.removeIf([](QChar c) { return !IsSeparator(c); });
}

// Serial numbers are often typed without the blanks and hyphens that the catalogue has in them, or the other
// way round. Where they are typed like the bounds, they count: else "K8-01500" would lie among the numbers of
// the K80.
bool CheckTextRange(const TArvFilterTyp& filter, const QString& from, const QString& to)
{
    if (filter.Art == TFilterKind::Enumeration)  // tokens have no order
        return true;
    const QString lower = WideUpperCase(from), upper = WideUpperCase(to);
    return CheckValues(filter, [&](const QString& value) {
        const QString chosen = WideUpperCase(value);
        // An empty bound has no spelling. If it counted, a value typed without hyphens would seem
        // to be spelled like it.
        const auto isSpelledAlike = [&, separators = SeparatorsIn(chosen)](const QString& bound) {
            return !bound.isEmpty() && SeparatorsIn(bound) == separators;
        };
        // One bound spelled alike is enough. "K8-01500" then stays below "K80-0100", as a hyphen
        // sorts before "0"; without gaps, "K801500" would lie between "K800100" and "K809999".
        const bool isAsStored = isSpelledAlike(lower) || isSpelledAlike(upper);
        const auto spelled = [&](const QString& text) { return isAsStored ? text : WithoutGaps(text); };
        const bool isInside = TextInRange(spelled(lower), spelled(chosen), spelled(upper));
        return lower.isEmpty() || upper.isEmpty() ? isInside : WithLogic(filter, isInside);
    });
}

}  // namespace

bool IsRealFilterValue(const QString& text)
{
    // The place-holders are compared as translated, in the form in which DescribeFilterValues
    // shows them.
    return !text.isEmpty() && text != TranslateText("!!<Kein>") && text != TranslateText("!!mehrere Werte");
}

bool NumberInRange(qint64 from, qint64 value, qint64 to)
{
    // Negative bounds can't be told from missing data, so -1 to 5 lets every number in, while -3
    // to -3 takes -3 alone.
    if (from < 0 || to < 0)
        return from != to || value == from;
    return (from == 0 || value >= from) && (to == 0 || value <= to);
}

bool TextInRange(const QString& from, const QString& value, const QString& to)
{
    // Texts are compared character by character, so "9" lies behind "10". An empty lower bound
    // needs no test, as no text is smaller.
    return value >= from && (to.isEmpty() || value <= to);
}

TArvFilteritems CopyItemsOfTable(const TArvFilteritems& items, const QString& table)
{
    TArvFilteritems found;
    std::ranges::copy_if(items, std::back_inserter(found),
                         [&](const TArvFilterItem& item) { return item.Tabelle == table; });
    return found;
}

QString TArvFilterTyp::GetCaption(const QString& language) const
{
    const QString caption = Caption.GetTextOrOther(language);
    return caption.isEmpty() ? Name : caption;
}

// Only numbers and dates have a form to keep. The other kinds take any text, even an empty one.
bool TArvFilterTyp::IsValidValue(const QString& text) const
{
    if (Art == TFilterKind::Number)
        return IsInt64Text(text);
    return Art != TFilterKind::Date || IsDateNumber(text);
}

// A value that is invalid or already chosen is dropped without notice; the others keep the order
// in which they came.
void TArvFilterTyp::AddValue(const QString& text)
{
    if (IsValidValue(text) && !Values.contains(text))
        Values += text;
}

void TArvFilterTyp::AddValues(const QStringList& texts)
{
    for (const QString& text : texts)
        AddValue(text);
}

void TArvFilterTyp::AddLookupValue(const QString& text)
{
    // Values that are already offered aren't remembered a second time. The form isn't checked
    // here, unlike in AddValue.
    if (IsRealFilterValue(text) && !PreValues.contains(text) && !LookupValues.contains(text))
        LookupValues += text;
}

// Works on the caller's list and leaves the chosen values of the filter alone.
void TArvFilterTyp::RemoveInvalidValues(QStringList& texts) const
{
    texts.removeIf([this](const QString& text) { return !IsValidValue(text); });
}

bool TArvFilterTyp::CheckTextItem(const TArvRecord& record, const TArvFilterItem& item) const
{
    // Without a choice all rows pass. CheckValues would say no here with AnyValue, as none of no
    // values fits.
    if (Values.isEmpty())
        return true;
    if (item.Typ == TFilterItemType::Single)
        return CheckTextList(*this, record.GetValue(item.Von));
    return item.Typ == TFilterItemType::Range &&
           CheckTextRange(*this, record.GetValue(item.Von), record.GetValue(item.Bis));
}

// Meant for numbers and dates: for texts, truth values and enumerations ParseNumber finds nothing,
// and each single field or range would pass. So the caller has to choose between the two methods
// by the filter's kind.
bool TArvFilterTyp::CheckNumericItem(const TArvRecord& record, const TArvFilterItem& item) const
{
    if (Values.isEmpty())
        return true;
    if (item.Typ == TFilterItemType::Single)
        return CheckNumber(*this, record.GetValue(item.Von));
    return item.Typ == TFilterItemType::Range &&
           CheckNumberRange(*this, record.GetValue(item.Von), record.GetValue(item.Bis));
}
