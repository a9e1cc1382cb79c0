// TPositionMark: by what a position of a parts list is known again. Its running number doesn't do: an update
// or another edition may give that to another part, and the position another part, such as a new version or a
// successor.
#pragma once

#include "database/places.h"

#include <optional>
#include <vector>

class TArvRecords;

struct TListedPart
{
    QString runningNumber;
    TMaterialKey part;
};
using TListedParts = std::vector<TListedPart>;  // of one assembly, in their order

TListedParts PartsOf(const TAssemblyKey& assembly, const TArvRecords& positions);

struct TPositionMark
{
    TMaterialKey part;
    int turn = 0;    // which of the part's positions it is, from 1; 0 when it has only this one
    QString before;  // checksums of the parts beside it
    QString behind;

    static TPositionMark Make(const TListedParts& parts, const QString& runningNumber);  // empty when absent
    // With tabs between the values
    static TPositionMark Read(const QString& text);
    QString Text() const;

    // The running number that the position has now. The parts may be only those of the same number. Where
    // several can be meant, the nearest to the former running number is taken.
    std::optional<QString> FindPart(const TListedParts& parts, const QString& formerNumber) const;
    // The same for a position that has another part by now; it needs the whole list.
    std::optional<QString> FindPlace(const TListedParts& parts, const QString& formerNumber) const;
};
