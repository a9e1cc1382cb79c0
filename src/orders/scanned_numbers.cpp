#include "orders/scanned_numbers.h"

#include "foundation/text/numbers.h"
#include "orders/order_list.h"
#include "orders/scanned_text.h"
#include "orders/typed_parts.h"
#include "sql/driver.h"

static constexpr qsizetype mostDigits = 4;  // of a quantity
static constexpr double unusualQuantity = 1e6;

std::optional<bool> TScannedNumbers::IsKnown(const QString& typed, bool mayHaveFillingZeros) const
{
    try {
        return IsNumberOfPart(m_dbs, typed, mayHaveFillingZeros);
    } catch (const TConnectionCut&) {
        return std::nullopt;
    }
}

qsizetype TScannedNumbers::FindIn(const QString& typed) const
{
    constexpr qsizetype shortestNumber = 5;
    if (IsKnown(typed).value_or(false))
        return 0;
    for (qsizetype digits = 1; digits <= mostDigits && digits + shortestNumber <= typed.size(); ++digits)
        if (ParseQuantity(typed.left(digits)) && IsKnown(typed.mid(digits), false).value_or(false))
            return digits;  // zeros behind it are its own: in "1041300070", it is 10
    return -1;
}

// A short one may be the quantity all the same.
qsizetype TScannedNumbers::FindInQuantity(const QString& typed) const
{
    constexpr double shortest = 1e5;  // a digit, and a number of five
    const std::optional<double> quantity = ParseQuantity(typed);
    if (quantity && *quantity < shortest)
        return -1;
    const qsizetype digits = FindIn(typed);
    return digits == 0 && quantity && *quantity < unusualQuantity ? -1 : digits;
}

qsizetype TScannedNumbers::FindInOtherField(const QString& typed) const
{
    constexpr qsizetype shortest = 7;  // a shorter one may be a price or a size
    return typed.size() < shortest || !HasDigit(typed) ? -1 : FindIn(typed);
}

bool TScannedNumbers::HasQuantityBefore(const TScannedText& number) const
{
    return !number.Number().isEmpty() && number.Before().size() <= mostDigits &&
           ParseQuantity(number.Before()) && !IsKnown(number.Before() + number.Number()).value_or(true);
}

std::optional<TCountedNumber> TScannedNumbers::FindCounted(const QString& typed) const
{
    constexpr double tooMany = 1000;  // it may be another part's number
    const auto isDigit = [](QChar character) { return character.isDigit(); };
    const QStringList words = typed.split(u' ', Qt::SkipEmptyParts);
    if (words.size() < 2 || IsKnown(typed).value_or(true))
        return std::nullopt;
    for (const qsizetype count : {2, 1})  // "3 x", or "3x" and "3"
        for (const bool isBefore : {true, false}) {
            const qsizetype others = words.size() - count;
            const QString counted = words.mid(isBefore ? 0 : others, count).join(u' ');
            const std::optional<double> quantity = others > 0 ? ParseQuantity(counted) : std::nullopt;
            if (!quantity || *quantity >= tooMany || counted.startsWith(u'0'))
                continue;
            const QString number = words.mid(isBefore ? count : 0, others).join(u' ');
            if (IsKnown(number).value_or(false))
                return TCountedNumber{number, *quantity, !std::ranges::all_of(counted, isDigit)};
        }
    return std::nullopt;
}

// Who doesn't see that a quantity was refused puts the next part's number in its place, and so does a scanner
// that ends each number with Tab.
bool TScannedNumbers::LooksLikePart(const QString& typed, bool wasRefused) const
{
    constexpr double many = 100;
    const std::optional<double> quantity = ParseQuantity(typed);
    if (!quantity)  // with a quantity before its number, it may be too long for one
        return FindIn(typed) > 0;
    return *quantity >= unusualQuantity ||
           ((wasRefused || *quantity >= many) && IsKnown(typed).value_or(false));
}
