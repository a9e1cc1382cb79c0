// Each start of an edition takes what the user has written, changed, sent or deleted in earlier ones since,
// unless he has changed the same here. Editions may lie beside each other or in the same place, and be used
// in turn. One that he has removed counts as earlier, whatever its date.
#pragma once

#include <QString>

class TArvConfig;
class TArvDbs;

// On a new computer, the user's login may have another name, under which he looks for his lists in all
// editions.
void FollowLoginInAllEditions(TArvConfig& config);
// The configuration leads to the tables of this edition. They may have begun with earlier ones just now.
void FollowEarlierEditions(TArvConfig& config, bool hasEarlierLists);
// The same for an edition on a server. Somebody who has left that with a copy may join it again by the next
// one.
void SendListsOfEarlierEditions(TArvDbs& server);
// Call this at the end of a run, so that the next one can tell the user when his lists are gone.
void NoteInstallationWithLists(TArvConfig& config);
// The user's own installation stays in use beside this one, and nothing but the names tells them apart.
void TellWhereTablesCameFrom(const TArvConfig& config, const QString& earlier);
