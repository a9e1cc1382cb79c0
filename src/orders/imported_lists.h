// Tells whether an order file brings a list that stands here already, and whether another version of a list
// has gone out: a second one would order all parts again.
#pragma once

#include "orders/order_list.h"

class TArvConfig;
class TOrderStore;

enum class TLikeness
{
    Doubtful,      // it has parts of that list, but may be another order
    OtherVersion,  // its sender may have corrected it, and exported it again
    Same
};

struct TListHere
{
    TOrderList list;
    TLikeness likeness;
    bool mayBeOrdered = false;                             // it has gone out, or nobody knows
    QList<std::pair<TOrderLine, TOrderLine>> shared = {};  // parts that are in both: as imported, and here
};

std::optional<TListHere> FindListHere(const TOrderStore& store, const TArvConfig& config,
                                      const TOrderList& imported);
// Another version, whose parts the order would bring again. One that has been deleted since is known by its
// number and SentField alone.
std::optional<TOrderList> FindOrderedVersion(const TOrderStore& store, const TArvConfig& config,
                                             const TOrderList& order);
