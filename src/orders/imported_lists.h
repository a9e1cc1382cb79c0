// Tells whether an order file brings a list that stands here already: a second one would order all parts
// again.
#pragma once

#include "orders/order_list.h"

class TArvConfig;
class TOrderStore;

struct TListHere
{
    TOrderList list;
    bool isSame;  // else its sender may have corrected it, and exported it again
};

std::optional<TListHere> FindListHere(const TOrderStore& store, const TArvConfig& config,
                                      const TOrderList& imported);
