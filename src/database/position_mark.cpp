#include "database/position_mark.h"

#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"
#include "foundation/text/encodings.h"

#include <QCryptographicHash>
#include <algorithm>

namespace {

// Other versions of a part are the same one here. What lies before the first part and behind the last has a
// sum, too.
QString SumOf(const TListedParts& parts, qsizetype index)
{
    if (index < 0 || index >= std::ssize(parts))
        return "-";
    const QByteArray number = WideToUtf8(parts[size_t(index)].part.number);
    return Utf8ToWide(QCryptographicHash::hash(number, QCryptographicHash::Sha1).toHex().left(4));
}

}  // namespace

TListedParts PartsOf(const TAssemblyKey& assembly, const TArvRecords& positions)
{
    TListedParts parts;
    for (const TArvRecord& position : positions)
        if (AssemblyOfRow(position) == assembly && !IsAssemblyHeaderRow(position))
            parts.push_back({position.GetValue(KATALOG::K_LFDNR), MaterialOfRow(position)});
    std::ranges::sort(parts, {}, [](const TListedPart& listed) { return listed.runningNumber.toInt(); });
    return parts;
}

TPositionMark TPositionMark::Make(const TListedParts& parts, const QString& runningNumber)
{
    const auto here = std::ranges::find(parts, runningNumber, &TListedPart::runningNumber);
    if (here == parts.end() || here->part.number.isEmpty())
        return {};
    const auto isSame = [&](const TListedPart& listed) { return listed.part == here->part; };
    const bool isOnly = std::ranges::count_if(parts, isSame) == 1;
    const qsizetype index = here - parts.begin();
    return {here->part, isOnly ? 0 : int(std::count_if(parts.begin(), here + 1, isSame)),
            SumOf(parts, index - 1), SumOf(parts, index + 1)};
}

TPositionMark TPositionMark::Read(const QString& text)
{
    const QStringList values = text.split(u'\t');
    return {{values.value(0), values.value(1)}, values.value(2).toInt(), values.value(3), values.value(4)};
}

QString TPositionMark::Text() const
{
    return QStringList{part.number, part.version, QString::number(turn), before, behind}.join(u'\t');
}

std::optional<QString> TPositionMark::FindPart(const TListedParts& parts, const QString& formerNumber) const
{
    TListedParts same;
    std::ranges::copy_if(parts, std::back_inserter(same),
                         [&](const TListedPart& listed) { return listed.part == part; });
    if (same.empty())
        std::ranges::copy_if(parts, std::back_inserter(same),
                             [&](const TListedPart& listed) { return listed.part.number == part.number; });
    if (same.empty())
        return {};
    if (turn > 0)
        return same[std::min(size_t(turn), same.size()) - 1].runningNumber;
    const auto distance = [&](const TListedPart& listed) {
        return std::abs(listed.runningNumber.toInt() - formerNumber.toInt());
    };
    return std::ranges::min_element(same, {}, distance)->runningNumber;
}

// It is between the same parts as before, or has its former number and one of them beside it.
std::optional<QString> TPositionMark::FindPlace(const TListedParts& parts, const QString& formerNumber) const
{
    std::optional<QString> found;
    for (qsizetype i = 0; i < std::ssize(parts); ++i) {
        const QString& number = parts[size_t(i)].runningNumber;
        const bool isBehind = SumOf(parts, i - 1) == before && SumOf(parts, i) != behind;
        const bool isBefore = SumOf(parts, i + 1) == behind && SumOf(parts, i) != before;
        if (isBehind && isBefore)
            return number;
        if ((isBehind || isBefore) && number == formerNumber)
            found = number;
    }
    return found;
}
