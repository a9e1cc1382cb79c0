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
    const auto isSame = [&](const TListedPart& listed) { return listed.part.number == here->part.number; };
    const qsizetype index = here - parts.begin();
    return {here->part, int(std::ranges::count_if(parts, isSame)), SumOf(parts, index - 1),
            SumOf(parts, index + 1)};
}

TPositionMark TPositionMark::Read(const QString& text)
{
    const QStringList values = text.split(u'\t');
    return {{values.value(0), values.value(1)}, values.value(2).toInt(), values.value(3), values.value(4)};
}

QString TPositionMark::Text() const
{
    return QStringList{part.number, part.version, QString::number(count), before, behind}.join(u'\t');
}

const TListedPart* TPositionMark::FindOnly(const TListedParts& parts) const
{
    const auto isSame = [&](const TListedPart& listed) { return listed.part.number == part.number; };
    const bool isOnly = count == 1 && std::ranges::count_if(parts, isSame) == 1;
    return isOnly ? &*std::ranges::find_if(parts, isSame) : nullptr;
}

// A part that has left its place counts less than the place: one of two screws may have been replaced.
const TListedPart* TPositionMark::FindMostSimilar(const TListedParts& parts,
                                                  const QString& formerNumber) const
{
    const auto likeness = [&](qsizetype i) {
        const TListedPart& listed = parts[size_t(i)];
        const bool isSame = listed.part.number == part.number;
        const QString sum = SumOf(parts, i);
        const int distance = std::abs(listed.runningNumber.toInt() - formerNumber.toInt());
        if (!isSame && (sum == before || sum == behind))  // it is the one beside
            return std::pair(0, -distance);
        const int neighbours = (SumOf(parts, i - 1) == before) + (SumOf(parts, i + 1) == behind);
        return std::pair(2 * isSame + (listed.part == part) + 2 * neighbours + (distance == 0), -distance);
    };
    const TListedPart* found = nullptr;
    std::pair<int, int> best;
    for (qsizetype i = 0; i < std::ssize(parts); ++i)
        if (const auto current = likeness(i); !found || current > best) {
            found = &parts[size_t(i)];
            best = current;
        }
    return found;
}
