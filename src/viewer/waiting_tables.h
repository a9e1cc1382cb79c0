// While the place of a user's notes and orders is away or write-protected, he goes on in a folder of his
// home. What he writes there joins the others as soon as their place is back, and the next edition takes it.
#pragma once

#include <QString>

class TArvConfig;
class TArvDbs;

QString GetWaitingFolder(const TArvConfig& config);  // for the tables of this installation
// Whether the user has last written in the tables of the installation itself
bool WereTablesInPlace(const TArvConfig& config);
bool WereTablesInPlace(const QString& installation);         // its folder, which may have lost its catalogue
QStringList ListWaitingTables(const QString& installation);  // the folders of those that are to come there
void NoteTablesInPlace(const TArvConfig& config, bool areInPlace);

void DeliverWaitingTables(TArvConfig& config);  // to those that the configuration leads to
void DeliverWaitingTables(TArvDbs& server);     // where the catalogue may be by now
