// Order lists that their user may have sent where this catalogue doesn't see it: on a server, while he helps
// himself with the disc, in a later edition that has taken them over, or in a copy with which another
// computer has left the server. Or they went out from here, and the server has come back from a backup since.
// His settings name them, because a mark in their rows would pass for a change, and go with the rows. Only a
// list whose mail is under way, or was when the viewer or its connection broke off, has a mark there.
#pragma once

#include "orders/order_list.h"

class TArvConfig;
class TArvDbs;

inline const QString maybeSentElsewhere =
    "!!Diese Bestellliste wurde vielleicht schon auf dem Server, an einem anderen Computer oder in einer "
    "neueren Ausgabe gesendet.";

// Leaves out empty ones and those sent here. On a server, these take the place of those that were noted
// before.
void NoteUsedElsewhere(TArvDbs& own, const QStringList& ids);
void NoteTakenByLaterEdition(TArvDbs& own, const QStringList& ids);
void ForgetLaterEdition(TArvConfig& config);                    // what was sent there is known here
void NoteSending(TArvConfig& config, const TOrderList& order);  // its SentField is stored
// The orders that went out from here, the last one first: of each its number, its beginning and SentField.
// They may have been deleted since.
QList<TOrderList> ReadSendings(const TArvConfig& config);
void TakeBackSending(TArvConfig& config, const TOrderList& order, const QString& sent);
void ForgetUse(TArvConfig& config, const QString& id);  // of a list that begins anew
// Another computer of the user's may have left with a copy of his open lists. It asks before it sends them,
// and so does this one. That may happen at any time, also while a list shows here.
void NoteListsThatHaveLeft(TArvDbs& server);
bool MayBeSentElsewhere(const TArvConfig& config, const TOrderList& order);

// A list has gone out, and its SentField isn't stored yet. When that fails until the program ends, the next
// start does it.
void NoteUnstoredSending(TArvConfig& config, const TOrderList& order);
bool IsUnstoredSendingNoted(const TArvConfig& config, const TOrderList& order);
void StoreLateSendings(TArvDbs& dbs);
