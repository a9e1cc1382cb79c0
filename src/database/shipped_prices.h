// Which prices an edition has brought. The installation's own tables and its project both tell it, so it
// shows when somebody has put back the tables from a backup that is older than the edition.
#pragma once

#include <QString>

class TArvConfig;
class TArvDbs;

void MarkShippedPrices(TArvDbs& newTables);                            // of an installation
void NoteShippedPrices(TArvConfig& project, const QString& userFile);  // as its tables are marked
void AcceptPrices(TArvDbs& installed);  // newer ones than the edition's were stored there

// False when nobody can tell. No database of this program may have the file open.
bool HasPricesOfOtherEdition(const TArvConfig& project, const QString& userFile);
