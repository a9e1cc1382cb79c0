// Parts of the catalogue that users type into an order list by their number.
#pragma once

#include "frame/pages.h"
#include "orders/order_list.h"
#include "search/part_finder.h"

#include <optional>
#include <vector>

class TArvConfig;
class TArvDbs;

struct TTypedPart
{
    TBasketAddition addition;
    std::vector<TPartHit> places = {};  // where it can be ordered from, in each version that was meant
    TMaterialKey blocked = {};          // the same part, when it can't be ordered

    bool SharesNumber() const;  // the places are those of several parts: only the user knows which he means
};

const QStringList& TypedNumberKeys();  // the fields whose number names a part, the first one first
QString TypedNumberIn(const TOrderLine& line);
TMaterialKey TypedPartIn(const TOrderLine& line);  // with the version, if that has a field of its own
// Of parts that neither the catalogue nor the user describes. One may be a quantity that was typed as a part,
// or have the next one's number for a description.
QStringList FindBareNumbers(const TOrderList& order);
// Finds the part, or what has replaced it; nothing where the catalogue doesn't know the number. A part that
// can't be ordered is an error for the user.
std::optional<TTypedPart> FindTypedPart(TArvDbs& dbs, const QString& language, const TOrderList& order,
                                        const TOrderLine& typed);
// Other programs may write order files that name parts by nothing but their numbers. Parts that can't be
// ordered are told when the list goes out.
void DescribeImportedNumbers(TArvDbs& dbs, const QString& language, TOrderList& order);
bool IsNumberOfPart(TArvDbs& dbs, const QString& typed, bool mayHaveFillingZeros = true);
// A part may stand in many assemblies: the one that the list has it from, or the first. Empty without hits.
TPositionKey ChoosePosition(const TOrderList& order, const std::vector<TPartHit>& hits);
TPositionKey ChoosePosition(const TOrderList& order, std::vector<TPartHit> hits, const TMaterialKey& part);
// The line gets the other values that were typed, where users may change them or the catalogue has none.
// False when the catalogue's own stand in place of some.
bool TakeTyped(const TArvConfig& config, const TOrderValues& typed, TOrderLine& line);
// To a part in the place of another: what the user has filled in, and the catalogue leaves empty
void TakeRemarks(const TArvConfig& config, const TOrderLine& from, TOrderLine& to);
