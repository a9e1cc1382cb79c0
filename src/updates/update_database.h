// The database that updates are written to: the catalogue's own, or a separate one of the user that lies over
// it and has a project file of its own, "Arv_up.nqk".
#pragma once

#include "database/catalogue_database.h"
#include "updates/update_list.h"

#include <functional>
#include <memory>

inline const QString updateProjectName = "Arv_up.nqk";

bool HasSeparateUpdateDatabase(const TArvConfig& catalogue);
QString GetUpdateProjectFile(const TArvConfig& catalogue);
QString GetDocumentFolder(const TArvConfig& catalogue);        // of the catalogue itself
QString GetUpdateDocumentFolder(const TArvConfig& catalogue);  // for what updates bring

// Written after that day, with a stamp that counts. Of prices, only those count that the user sees.
bool HasRowsSince(TArvDbs& dbs, const QString& table, const QDate& date,
                  const std::function<bool(const QString& stamp)>& counts = {});

// Whether they were installed over this catalogue, and not over an older edition
bool UpdatesBelongToCatalogue(const TArvConfig& catalogue, TArvDbs& dbs);
// The same of prices, also when this edition was only installed once more
bool HasCatalogueOfUpdates(const TArvConfig& catalogue, TArvDbs& dbs);
// Deletes updates that were installed over another catalogue, such as an older edition, or into a database
// that has been replaced since, and tells the user. Detaches the update database from dbs first.
void RemoveUpdatesOfOtherCatalogue(TArvConfig& catalogue, TArvDbs& dbs);
// Tells the user when the catalogue's prices have replaced his own, and takes these off his lists.
void ForgetReplacedPrices(TArvConfig& catalogue, TArvDbs& dbs, bool isOtherCatalogue = false);
// Those that are in effect now. All others can be installed again.
void WritePriceUpdates(TArvConfig& catalogue, const QStringList& inEffect);
// Remembers the catalogue that updates are written to.
void NoteUpdatedCatalogue(TArvConfig& catalogue, TArvDbs& dbs);
// So that all are offered again, but those of prices: these are in effect until the catalogue brings others.
void ForgetInstalledUpdates(TArvConfig& catalogue, TArvDbs& dbs);

// Offers those updates of the kind again whose data an older one has replaced.
void ForgetNewerUpdates(TArvConfig& catalogue, const QString& number, bool ofPrices);

// Several users may share a catalogue, and each has a list of his own. So its database tells which update of
// its tables came last, whoever installed it.
void NoteLastData(TArvDbs& catalogue, const QString& number);
// The user has loaded a price list himself. He is told when others take the place of his prices, and so is
// whoever replaces them. Price updates that have lost most of their prices by it can be installed again.
void NoteLoadedPrices(TArvDbs& catalogue);
// But for those where he has said that loaded prices stay.
void NoteListBehindLoaded(TArvConfig& catalogue, const QString& number, bool isBehind);
void NoteRowsOfLoadedPrices(TArvDbs& catalogue);  // that are left, when he knows it already
void TellLoadedPricesReplaced(TArvConfig& catalogue);
void TellSomeLoadedPricesReplaced(TArvDbs& catalogue);  // once more when the others are replaced
QStringList ReadLastUpdates(TArvDbs& catalogue);  // the data, then the prices when they are common to all
void ForgetUpdatesReplacedByOthers(TArvDbs& catalogue);

// Creates the separate database when it is missing. One of another data version is created anew if the user
// agrees, which loses its updates. False when there is no database that fits. Detaches the old one from dbs
// first.
bool PrepareUpdateDatabase(TArvConfig& catalogue, TArvDbs& dbs);
void CreateUpdateProject(TArvConfig& catalogue, TArvDbs& dbs);

// TUpdateTarget: the database that updates are written to, on a connection of its own: what windows store
// meanwhile takes no part in the transaction of an update. An NqException when it can't be opened.
class TUpdateTarget
{
public:
    TUpdateTarget(TArvConfig& catalogue, const TLogin& login);

    TArvDbs& Dbs() { return *m_dbs; }

private:
    std::unique_ptr<TArvConfig> m_project;  // of the separate database
    std::unique_ptr<TArvDbs> m_dbs;
};
