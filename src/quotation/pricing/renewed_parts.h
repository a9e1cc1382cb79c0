// What the catalogue has changed about the parts of a basket since they came in.
#pragma once

#include "foundation/text/field_keys.h"

class TArvConfig;
class TArvDbs;
class TItemRows;
class TOrder;

// The parts have come in with the versions of that time, and with what the columns showed then. They get
// today's, unless users type them. What a closed quote shows stays; its order gets order numbers of its own.
void RenewParts(TArvDbs& catalogue, const TArvConfig& quotation, TOrder& order);

// The basket keeps the catalogue's price as well, to show it. It stays where the user may have typed it.
void RenewShownPrices(TOrder& order, const TItemRows& rows, const TArvConfig& config,
                      const TTableField& field);
