// TPositionMark: by what a position of a parts list is known again. Its running number doesn't do: an update
// or another edition may give that to another part, and the position another part, such as a new version or a
// successor.
#pragma once

#include "database/places.h"

#include <QStringList>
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
    int count = 0;       // of the assembly's positions with the part
    QStringList beside;  // checksums of the parts before and behind it, then of those next to them, and so on

    static TPositionMark Make(const TListedParts& parts, const QString& runningNumber);  // empty when absent
    // With tabs between the values
    static TPositionMark Read(const QString& text);
    QString Text() const;

    // The position where the assembly has only one with the part's number. None where there was another one,
    // too: then the parts beside it have to decide.
    const TListedPart* FindOnly(const TListedParts& parts) const;
    // The most similar position of the whole list, which may have another part by now: one of its successors
    // if they are there. None in an empty list.
    const TListedPart* FindMostSimilar(const TListedParts& parts, const QString& formerNumber,
                                       const QStringList& successors) const;
};
