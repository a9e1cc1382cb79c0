// What an update run does with files and lists: which names it accepts, which updates may be installed, and
// what it leaves behind.
#pragma once

#include "exchange/web_copy.h"
#include "updates/update_imports.h"
#include "updates/update_list.h"

bool IsShownInCatalogue(const TArvUpdateItem& update, const QString& catalogueId);
// What the user is told when there is nothing to install. Names the kinds of updates in the list.
QString BuildNoUpdateMessage(const TArvUpdates& updates);

// The maker may still offer updates of earlier editions, for those who have them.
QList<TArvUpdateItem> FindOlderThanCatalogue(TArvDbs& dbs, const QList<TArvUpdateItem>& updates);

// For catalogues with the setting AllUpdatesInOrder: whether the chosen updates may follow the installed
// ones. Empties the list of installed updates first when it belongs to another catalogue.
bool CheckUpdateOrder(TArvConfig& config, const TArvUpdates& updates, const QList<TArvUpdateItem>& chosen);

// Older programs didn't note which of the installed updates were price lists.
void FindPricesInOldList(TArvConfig& config, const TArvUpdates& updates);

// Gives those price lists of January this year's date that have last year's by mistake. Installed ones tell
// it that are gone from the list.
void CorrectYears(const TArvConfig& config, TArvUpdates& updates);

// Data updates are known by their numbers alone, also in the database of a server. Those that have the number
// of another one that is installed become unavailable. Returns their numbers.
QStringList RefuseTakenNumbers(const TArvConfig& config, TArvUpdates& updates);

// Makes price lists unavailable for which the list of updates names no archive, or one outside its source.
// Returns the numbers of those that aren't installed.
QStringList RefusePricesWithoutArchive(const TArvConfig& config, TArvUpdates& updates);

// A new edition may begin the list anew, while the prices of the old one are still in use. Then a number that
// is installed stands for other prices, which are newer than all that are.
void ForgetPricesOfEarlierList(TArvConfig& config, const TArvUpdates& updates);

// Whether prices here were loaded by hand after that day, by anybody who shares them. They count as long as
// some of them are there.
bool HasNewerLoadedPrices(TArvDbs& dbs, const QDate& date);
// Asks the user when that is so for one of the chosen lists. Else the newer prices stay.
bool MayReplaceNewerPrices(TArvDbs& dbs, const QList<TArvUpdateItem>& chosen);

// Asks the user when a chosen update is older than the catalogue, or than one of its kind that he or another
// user of the catalogue has installed. When he refuses, the older ones are left out. He isn't asked here
// about price lists with a date that are older than others: MayReplaceNewerPrices does that.
QList<TArvUpdateItem> LeaveOutOlder(TArvDbs& dbs, const TArvUpdates& updates, QList<TArvUpdateItem> chosen);

// The chosen updates without those that LeaveOutOlder leaves out, and with the newer ones that are installed:
// each brings whole rows, so an older one would undo theirs if they didn't come after it again.
QList<TArvUpdateItem> FindUpdatesToInstall(TArvDbs& dbs, const TArvUpdates& updates,
                                           QList<TArvUpdateItem> chosen);

// Sorts the updates into the order of their installation and gives each a folder of its own. An NqException
// when the number of an update or the name of its archive leads out of the import folder.
QList<TChosenUpdate> PlanUpdates(const QList<TArvUpdateItem>& chosen, const QString& importFolder);

// A network that wants a login sends its own page, whatever file is asked for.
bool IsWebPage(const QString& fileName);
QString DescribeWebPage(const QString& expected);  // the file or address in whose place it came

// Deletes all files but logs.
void EmptyUpdateFolder(const QString& folder);
// Does so if there is an XML or text file among them: then they belong to an update.
// Removes empty subfolders in any case.
void ClearUpdateFolder(const QString& folder);

// Reads cookies as plug-ins give them: "a=1;b=2".
TNqWebCookies ParseCookies(const QString& text);
