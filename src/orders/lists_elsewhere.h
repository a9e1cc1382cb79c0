// Order lists that their user may have sent where this catalogue doesn't see it: on a server, while he helps
// himself with the disc, or in a later edition that has taken them over. His settings name them, because a
// mark in their rows would pass for a change.
#pragma once

#include "orders/order_list.h"

class TArvConfig;
class TArvDbs;

inline const QString maybeSentElsewhere =
    "!!Diese Bestellliste wurde vielleicht schon auf dem Server oder in einer neueren Ausgabe gesendet.";

void NoteUsedElsewhere(TArvDbs& own, const QStringList& ids);  // leaves out empty ones and those sent here
void ForgetUseElsewhere(TArvConfig& config, const QString& id);
bool MayBeSentElsewhere(const TArvConfig& config, const TOrderList& order);
