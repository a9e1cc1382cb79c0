#include "orders/item_reader.h"

#include "configuration/countries_and_currencies.h"
#include "database/catalogue_database.h"
#include "foundation/text/numbers.h"
#include "foundation/text/typed_part_numbers.h"
#include "interface/edits/typed_numbers.h"
#include "orders/order_list.h"
#include "orders/typed_parts.h"
#include "search/parts_by_number.h"
#include "sql/driver.h"

#include <QLocale>
#include <QRegularExpression>
#include <algorithm>

static constexpr double many = 100;         // from here on, a quantity may be a part's number
static constexpr double unusual = 1e6;      // it hardly is a quantity
static constexpr qsizetype mostDigits = 4;  // of a quantity that stands right before a number
static constexpr qsizetype shortest = 7;    // of a number by hand: a shorter one may be a price or a size

bool IsFew(const QString& typed) { return ParseQuantity(typed).value_or(many) < many; }

std::optional<bool> TItemReader::IsKnown(const QString& number, bool mayHaveFillingZeros) const
{
    const std::pair asked(number, mayHaveFillingZeros);
    try {
        if (!m_known.contains(asked))
            m_known.insert(asked, IsNumberOfPart(m_dbs, number, mayHaveFillingZeros));
        return m_known.value(asked);
    } catch (const TConnectionCut&) {
        return std::nullopt;
    }
}

// Mails name a part "4110-0030 Cover". Words that the catalogue doesn't use may tell more, such as "left".
// But it may have lost the name of a replaced part.
QString TItemReader::FindNumberBesideName(const QString& typed) const
{
    static const QRegularExpression withName("^(.*?\\d.*?)[\\s,;:]+(\\p{L}{3,}.*)$");
    const QRegularExpressionMatch match = withName.match(typed);
    const QString number = match.captured(1);
    if (number.isEmpty() || !IsKnown(number).value_or(false))
        return {};
    const std::optional<TMaterialKey> part = FindPartOfNumber(m_dbs, number);
    const QString name = part ? m_dbs.GetMaterialText(m_language, *part) : QString();
    if (name.contains(match.captured(2), Qt::CaseInsensitive))
        return number;
    const std::optional<TReplacedPart> replaced = FindReplacedPart(m_dbs, number);
    return replaced && !replaced->offersOlderParts ? number : QString();
}

// With its currency, or as "42,-"
static bool IsPrice(const QString& text)
{
    const auto isCurrency = [](const QString& unit) {
        return JudgeCurrencySign(unit, {}) == TCurrencySign::Fitting;
    };
    const QString amount = WithoutUnits(text, isCurrency);
    return amount != text && !PlainNumber(amount, GroupMarkOf(QLocale())).isEmpty();
}

// From the end, since "41300070 EUR" is no price in "41300070 EUR 42".
static QStringList WithoutPrices(QStringList words)
{
    for (qsizetype first = words.size() - 1; first >= 0; --first)
        for (const qsizetype count : {2, 1})  // "EUR 42", or "42€"
            if (first + count <= words.size() && IsPrice(words.mid(first, count).join(u' ')))
                words.remove(first, count);
    return words;
}

QString TItemReader::FindNumberIn(const QStringList& words) const
{
    const QString text = WithoutPrices(words).join(u' ');
    return IsKnown(text).value_or(false) ? text : FindNumberBesideName(text);
}

// Also of "3x4711" and "4711x3"
static QStringList WordsOf(const QString& typed)
{
    static const QRegularExpression counted("^(\\d{1,3}[x×])(\\S+)$|^(\\S*\\d)([x×]\\d{1,3})$",
                                            QRegularExpression::CaseInsensitiveOption);
    QStringList words = counted.match(typed).capturedTexts().mid(1);
    words.removeAll(QString());
    return words.isEmpty() ? typed.split(u' ', Qt::SkipEmptyParts) : words;
}

// People copy "3 x 4711" from a mail, and write it so themselves.
std::optional<TTypedItem> TItemReader::FindCounted(const QStringList& words) const
{
    const auto isDigit = [](QChar character) { return character.isDigit(); };
    for (const qsizetype count : {2, 1})  // "3 x", or "3x" and "3"
        for (const bool isBefore : {true, false}) {
            const qsizetype others = words.size() - count;
            const QString counted = words.mid(isBefore ? 0 : others, count).join(u' ');
            const std::optional<double> quantity = others > 0 ? ParseQuantity(counted) : std::nullopt;
            if (!quantity || *quantity >= tooMany || counted.startsWith(u'0'))
                continue;
            const QString withNext = words.mid(isBefore ? 0 : others - 1, count + 1).join(u' ');
            if (IsPrice(counted) || IsPrice(withNext))
                continue;
            const bool isBare = std::ranges::all_of(counted, isDigit);  // it may be a version
            const QStringList otherWords = words.mid(isBefore ? count : 0, others);
            if (const QString number = FindNumberIn(otherWords); !number.isEmpty())
                return TTypedItem{.number = number, .quantity = *quantity, .isSure = !isBare};
            const bool isSize = !isBefore && !counted.front().isDigit();  // "M8 x 20"
            const QString rest = otherWords.join(u' ');
            if (!isBare && !isSize && IsWholeNumber(rest + u'*'))
                return TTypedItem{.number = rest, .quantity = *quantity, .isSure = false};
        }
    return std::nullopt;
}

// For cells that only may be the quantity: "12.00" can be a price whose currency the heading has, "40 mm" a
// size, and a number before that of the part the one of its position. 0 for all other cells.
static double QuantityIfMeant(const QString& cell)
{
    static const QRegularExpression counted("^\\s*(\\d{1,3})([.,]00|\\s*\\p{L}+\\.?)?\\s*$");
    return counted.match(cell).captured(1).toDouble();
}

// Most lists have the quantity behind the number. Empty cells count: one without a price may part the
// quantity from the mark of a wearing part.
TTypedItem TItemReader::ReadRow(const QString& row) const
{
    if (row.contains(u'\n'))
        return {.number = row};  // several, which the dialog refuses
    const QStringList cells = row.trimmed().split(u'\t');
    const auto isPart = [this](const QString& cell) {
        return HasDigit(cell) && !IsFew(cell) && IsKnown(cell).value_or(false);
    };
    const auto isQuantity = [&](const QString& cell) {
        static const QRegularExpression cents("[.,]\\d\\d$");
        return ParseQuantity(cell) && !cell.contains(cents) && !isPart(cell);
    };
    auto number = std::ranges::find_if(cells, isPart);
    if (number == cells.end() && cells.size() - cells.count(QString()) == 2 && isQuantity(cells.last()))
        number = cells.begin();  // of a part that only the user knows
    if (number == cells.end())
        return {.number = row};
    TTypedItem item = {.number = number->trimmed()};
    if (const auto found = std::find_if(number + 1, cells.end(), isQuantity); found != cells.end()) {
        item.quantity = *ParseQuantity(*found);
        item.isSure = found + 1 == cells.end() || !isQuantity(*(found + 1));
        return item;
    }
    QStringList others(number + 1, cells.end());
    std::reverse_copy(cells.begin(), number, std::back_inserter(others));
    const auto meant = std::ranges::find_if(others, QuantityIfMeant);
    item.quantity = meant == others.end() ? 0 : QuantityIfMeant(*meant);
    item.isSure = item.quantity <= 1;
    return item;
}

TTypedItem TItemReader::ReadNumber(const TItemText& typed) const
{
    const QString& text = typed.text;
    if (text.contains(u'\t'))
        return ReadRow(text);
    const QStringList words = WordsOf(text);
    const bool hasDigitsBefore = typed.scannedFrom > 0 && typed.scannedFrom <= mostDigits;
    if ((words.size() < 2 && !hasDigitsBefore) || IsKnown(text).value_or(true))
        return {.number = text};
    const QString before = text.left(hasDigitsBefore ? typed.scannedFrom : 0);
    if (const std::optional<double> quantity = ParseQuantity(before))
        return {.number = text.mid(typed.scannedFrom), .quantity = *quantity};
    if (const std::optional<TTypedItem> counted = FindCounted(words))
        return *counted;
    const QString number = FindNumberIn(words);
    return {.number = number.isEmpty() ? text : number};
}

// Digits may stand before it that were typed earlier. Zeros behind them are the quantity's: in "1041300070",
// it is 10.
std::optional<TTypedItem> TItemReader::FindNext(const TItemText& typed) const
{
    constexpr qsizetype shortestNumber = 5;
    const QString& text = typed.text;
    if (IsKnown(text).value_or(false))
        return TTypedItem{.number = text, .isNext = true};
    for (qsizetype digits = 1; digits <= std::min(mostDigits, text.size() - 1); ++digits) {
        const bool isScanned = digits == typed.scannedFrom;
        const std::optional<double> quantity = ParseQuantity(text.left(digits));
        if (quantity && text[digits - 1].isDigit() && (isScanned || digits + shortestNumber <= text.size()) &&
            IsKnown(text.mid(digits), isScanned).value_or(false))
            return TTypedItem{.number = text.mid(digits).trimmed(), .quantity = *quantity, .isNext = true};
    }
    return std::nullopt;
}

TTypedItem TItemReader::ReadQuantity(const TItemText& typed) const
{
    const double quantity = ParseQuantity(typed.text).value_or(0);
    if (IsFew(typed.text))
        return {.quantity = quantity};
    const std::optional<TTypedItem> next = FindNext(typed);
    if (next && (quantity == 0 || quantity >= unusual || typed.IsScanned()))
        return *next;
    return {.quantity = quantity,
            .isSure = !next && quantity < unusual && (quantity > 0 || !typed.IsScanned())};
}

// Behind a number that the catalogue doesn't know comes its description. Who scans the next one there, or in
// the price behind it, hasn't seen it. And paper may have the quantity before the number.
TTypedItem TItemReader::ReadBehindNumber(const TItemText& typed, const QString& number) const
{
    const QString& text = typed.text;
    if (!HasDigit(text) || IsFew(text))
        return {};
    const bool isBehindQuantity = IsFew(number) && !IsKnown(number).value_or(true);
    if (text.size() < shortest && !typed.IsScanned() && !isBehindQuantity)
        return {};
    std::optional<TTypedItem> next = FindNext(typed);
    static const QRegularExpression word("\\p{L}{4}");  // of a text that a program has typed
    if (!next && typed.IsScanned() && !text.contains(word) &&
        IsWholeNumber(text.mid(typed.scannedFrom) + u'*'))
        next = {.number = text.mid(typed.scannedFrom),
                .quantity = ParseQuantity(text.left(typed.scannedFrom)).value_or(0),
                .isNext = true};  // nobody scans a description
    if (next && next->quantity == 0 && isBehindQuantity)
        return {.number = next->number, .quantity = *ParseQuantity(number)};
    return next.value_or(TTypedItem());
}

// What stands before a scanned number was there earlier, and is no quantity.
TTypedItem TItemReader::ReadOther(const TItemText& typed) const
{
    const QString number = typed.text.mid(std::max<qsizetype>(typed.scannedFrom, 0));
    const bool mayBePart =
        HasDigit(number) && !IsFew(number) && (typed.IsScanned() || number.size() >= shortest);
    if (mayBePart && IsKnown(number).value_or(false))
        return {.number = number, .isNext = true};
    return {};
}

// A number alone describes no part, except for a name such as that of a bearing.
TTypedItem TItemReader::ReadDescription(const QString& typed)
{
    const double quantity = ParseQuantity(typed).value_or(0);
    return quantity < unusual ? TTypedItem{.quantity = quantity, .isSure = quantity < many} : TTypedItem();
}
