// What an update run does with files and lists: which names it accepts, which updates may be installed, and
// what it leaves behind.
#pragma once

#include "exchange/web_copy.h"
#include "updates/update_imports.h"
#include "updates/update_list.h"

bool IsShownInCatalogue(const TArvUpdateItem& update, const QString& catalogueId);
// The text when there is nothing to install; it names the kinds that the list has.
QString BuildNoUpdateMessage(const TArvUpdates& updates);

// With AllUpdatesInOrder: whether these may follow what is installed. A list of installed updates that
// belongs to another catalogue is emptied first.
bool CheckUpdateOrder(TArvConfig& config, const TArvUpdates& updates, QStringList chosen);

// In the order in which they are to be installed, each with a folder of its own. An NqException when the list
// gives a number or an archive a name that leads elsewhere.
QList<TChosenUpdate> PlanUpdates(const QList<TArvUpdateItem>& chosen, const QString& importFolder);

// Deletes all but logs when the folder holds what an update is made of. Empty subfolders go in any case.
void ClearUpdateFolder(const QString& folder);

// "a=1;b=2"
TNqWebCookies ParseCookies(const QString& text);
