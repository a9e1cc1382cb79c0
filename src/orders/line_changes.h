// What the change of an order's line means for its values, its price and other lines.
#pragma once

#include "orders/order_list.h"

class TArvConfig;
class TArvDbs;

bool HaveSameCurrency(const TOrderLine& a, const TOrderLine& b);
// Whoever orders a piece for the left side hasn't changed his mind about those for the right. It gets a line
// of its own, or joins the one that has the same values.
TLineChange SplitOtherPieces(const TArvConfig& config, const QList<TOrderLine>& lines,
                             const TLineChange& change);
// One more part for the order: its line gets more pieces, or there is a new one. Where nobody is asked, only
// a line gets them that has the same remarks, and the same price if that was typed.
TLineChange ChangeThatAdds(TArvDbs& dbs, const QString& language, const TOrderList& order,
                           const TOrderLine& added, bool isAsked);
// The other list gets only what the user adds to the quantity in this one.
TLineChange ForAnotherList(TLineChange change);
