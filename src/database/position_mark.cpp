/*
 * Describes a position by its part, by how often the assembly has that part and by checksums of up
 * to three neighbours on each side, and finds the position that fits such a description best in a
 * later list. Making and searching both go through SumsOf and SumsBeside, and marks are stored as
 * text, so a change to the checksum or to the order of the values makes stored marks useless.
 */
#include "database/position_mark.h"

#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"
#include "foundation/text/encodings.h"

#include <QCryptographicHash>
#include <algorithm>

namespace {

// Of each part, and of both ends of the list. Other versions of a part are the same one here.
QStringList SumsOf(const TListedParts& parts)
{
    // The dash at each end shifts the list by one: the part at index i has its checksum at i + 1.
    QStringList sums = {"-"};
    for (const TListedPart& listed : parts) {
        const QByteArray number = WideToUtf8(listed.part.number);
        // Four hex digits keep the mark short. They allow 65536 values, so different parts can
        // share one, and a checksum is a hint but no proof.
        sums += Utf8ToWide(QCryptographicHash::hash(number, QCryptographicHash::Sha1).toHex().left(4));
    }
    return sums + QStringList("-");
}

QStringList SumsBeside(const QStringList& sums, qsizetype index)
{
    QStringList beside;
    // The nearest come first, which LikenessOf needs for its weights. For B in the list A, B, C
    // this gives the sums of A and C, then both dashes, then two empty texts from beyond the ends.
    for (const int distance : {1, 2, 3})
        beside += {sums.value(index - distance), sums.value(index + distance)};
    return beside;
}

// Those directly beside count twice.
int LikenessOf(const QStringList& sums, const QStringList& others)
{
    int points = 0;
    // A mark may have been shortened, so only the common length is compared. Places beyond the
    // ends are empty on both sides and earn nothing. A full match gives 2 + 2 + 4 = 8 points.
    for (qsizetype i = 0; i < std::min(sums.size(), others.size()); ++i)
        if (!sums[i].isEmpty() && sums[i] == others[i])
            points += i < 2 ? 2 : 1;
    return points;
}

}  // namespace

TListedParts PartsOf(const TAssemblyKey& assembly, const TArvRecords& positions)
{
    TListedParts parts;
    for (const TArvRecord& position : positions)
        if (AssemblyOfRow(position) == assembly && !IsAssemblyHeaderRow(position))
            parts.push_back({position.GetValue(KATALOG::K_LFDNR), MaterialOfRow(position)});
    // Sorted as numbers, since as text 10 would stand before 9.
    std::ranges::sort(parts, {}, [](const TListedPart& listed) { return listed.runningNumber.toInt(); });
    return parts;
}

TPositionMark TPositionMark::Make(const TListedParts& parts, const QString& runningNumber)
{
    const auto here = std::ranges::find(parts, runningNumber, &TListedPart::runningNumber);
    // A position without a part number can't be known again by it and gets an empty mark, as an
    // absent one does.
    if (here == parts.end() || here->part.number.isEmpty())
        return {};
    const auto isSame = [&](const TListedPart& listed) { return listed.part.number == here->part.number; };
    return {here->part, int(std::ranges::count_if(parts, isSame)),
            SumsBeside(SumsOf(parts), here - parts.begin() + 1)};
}

TPositionMark TPositionMark::Read(const QString& text)
{
    const QStringList values = text.split(u'\t');
    // Missing values become empty texts and a count of 0, with which FindOnly finds nothing.
    return {{values.value(0), values.value(1)}, values.value(2).toInt(), values.mid(3)};
}

QString TPositionMark::Text() const
{
    // The number stands first with a tab behind it; ReadNotesAround searches for just this
    // beginning.
    return (QStringList{part.number, part.version, QString::number(count)} + beside).join(u'\t');
}

const TListedPart* TPositionMark::FindOnly(const TListedParts& parts) const
{
    const auto isSame = [&](const TListedPart& listed) { return listed.part.number == part.number; };
    const bool isOnly = count == 1 && std::ranges::count_if(parts, isSame) == 1;
    // Points into the caller's list and is valid only as long as that is.
    return isOnly ? &*std::ranges::find_if(parts, isSame) : nullptr;
}

// A part that stood there once is itself wherever it stands now. Of several, one that has left its place
// counts less than the place: one of two screws may have been replaced.
const TListedPart* TPositionMark::FindMostSimilar(const TListedParts& parts, const QString& formerNumber,
                                                  const QStringList& successors) const
{
    const auto isSame = [&](const TListedPart& listed) { return listed.part.number == part.number; };
    const bool isPartDecisive = count == 1 || std::ranges::none_of(parts, isSame);
    const QStringList sums = SumsOf(parts);
    const auto likeness = [&](qsizetype i) {
        const TListedPart& listed = parts[size_t(i)];
        // The part itself goes before its successors, and these before all others.
        const int kinship = isSame(listed) ? 2 : int(successors.contains(listed.part.number));
        const int distance = std::abs(listed.runningNumber.toInt() - formerNumber.toInt());
        // A part that stood beside the position is most likely still that neighbour and not the
        // replacement, so it gets no points.
        const bool isOneBeside = kinship == 0 && beside.contains(sums[i + 1]);
        const int points = isOneBeside ? 0
                                       : 2 * (kinship > 0) + (listed.part == part) +
                                             LikenessOf(beside, SumsBeside(sums, i + 1)) + (distance == 0);
        // Compared from left to right: kinship if it decides, then points, then nearness. If B in
        // A, B, C was replaced by X at the same number, X gets 6 for its neighbours and 1 for its
        // number, while A and C get 0.
        return std::tuple(isPartDecisive ? kinship : 0, points, -distance);
    };
    const TListedPart* found = nullptr;
    std::tuple<int, int, int> best;
    // Of equals the first stays. The first part is taken even without any points, so a list that
    // isn't empty always gives a result.
    for (qsizetype i = 0; i < std::ssize(parts); ++i)
        if (const auto current = likeness(i); !found || current > best) {
            found = &parts[size_t(i)];
            best = current;
        }
    return found;
}
