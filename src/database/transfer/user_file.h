// The file of the user's tables can be opened without the catalogue that belongs to it. That may be on a
// server, on a disc that is no longer there, or be replaced at the moment.
#pragma once

#include <functional>

class QString;
class TArvDbs;

// The database has a copy of the catalogue's project, which is changed. The empty folder stands for the
// catalogue.
void OpenUserFile(TArvDbs& database, const QString& tablesFolder, const QString& emptyFolder);
// Opens it beside the server that has the catalogue, for as long as the work takes.
void UseUserFile(const QString& tablesFolder, TArvDbs& server, const std::function<void(TArvDbs& own)>& work);
