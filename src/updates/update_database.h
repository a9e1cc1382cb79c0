// The database that updates are written to: the catalogue's own, or a separate one of the user that lies over
// it and has a project file of its own, "Arv_up.nqk".
#pragma once

#include "database/catalogue_database.h"

#include <memory>

bool HasSeparateUpdateDatabase(const TArvConfig& catalogue);
QString GetUpdateProjectFile(const TArvConfig& catalogue);
QString GetUpdateDocumentFolder(const TArvConfig& catalogue);  // for what updates bring

// Updates belong to the catalogue over which they were installed. Over another one, such as a new edition,
// they go, and so do those that were written to a database that has been replaced. The user is told when
// there were some. The catalogue's database lets go of theirs before.
void RemoveUpdatesOfOtherCatalogue(TArvConfig& catalogue, TArvDbs& dbs);
void NoteUpdatedCatalogue(TArvConfig& catalogue);    // when an update was installed
void ForgetInstalledUpdates(TArvConfig& catalogue);  // all are offered again

// Makes the separate database when it is missing. One of another data version is made anew if the user
// agrees, and loses its updates. False when there is none that fits. The catalogue's database lets go of it
// before.
bool PrepareUpdateDatabase(TArvConfig& catalogue, TArvDbs& dbs);
void CreateUpdateProject(TArvConfig& catalogue, TArvDbs& dbs);

// TUpdateTarget: that database, on a connection of its own, so that what windows store meanwhile takes no
// part in the transaction of an update. An NqException when it can't be opened.
class TUpdateTarget
{
public:
    TUpdateTarget(TArvConfig& catalogue, const TLogin& login);

    TArvDbs& Dbs() { return *m_dbs; }

private:
    std::unique_ptr<TArvConfig> m_project;  // of the separate database
    std::unique_ptr<TArvDbs> m_dbs;
};
