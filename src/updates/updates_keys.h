// The settings of the catalogue's updates.
#pragma once

#include "configuration/config_keys.h"
#include "database/database_keys.h"
#include "sql/sql_keys.h"

namespace keys {

inline const QString UpdateSource = "USER\\Update";  // the section that has the connection settings below it
inline const TPathKey UpdateFolder = {"USER\\Update\\Download\\File\\Folder"};
inline const TConfigKey<bool> UserWantsUpdates = {"USER\\Update\\MitUpdate"};
inline const TConfigKey<bool> WithUpdateMarks = {"TAMSEL\\Update\\MitUpdateMarks"};
inline const TConfigKey<bool> UpdatesMainDatabase = {"TAMSEL\\Update\\UpdateMainDB"};
inline const TConfigKey<bool> AllUpdatesInOrder = {"TAMSEL\\Update\\Fixed"};
// ReadInstalledUpdates tells data and prices apart: a number that both have stands here twice.
inline const TConfigKey<QStringList> InstalledUpdates = {"USER\\Update\\UpdateList"};
// Those among them that have changed prices, which lie in the catalogue's own tables
inline const TConfigKey<QStringList> InstalledPriceUpdates = {"USER\\Update\\PriceList"};
// Of which he has said that the prices stay that were loaded by hand since
inline const TConfigKey<QStringList> PriceListsBehindLoaded = {"USER\\Update\\BehindLoaded"};
// How the updates with these numbers stood in the source's list: a number may be used again for another one.
inline const TConfigKey<QStringList> RowsOfInstalledUpdates = {"USER\\Update\\KnownRows"};
inline const TConfigKey<bool> PricesWereLoaded = {"USER\\Update\\PricesLoaded"};  // by hand
// That he knows to be there. Older programs didn't count them.
inline const TConfigKey<int> RowsOfLoadedPrices = {"USER\\Update\\LoadedRows", 1};
// The user's own copy has taken prices of the catalogue, and the lists above don't know it yet.
inline const TConfigKey<bool> OwnPricesWereReplaced = {"USER\\Update\\PricesReplaced"};
// Those that the user's price lists were made from: the installation of the catalogue, and the stamp of the
// last prices that were installed since
inline const TConfigKey<QStringList> ListedPrices = {"USER\\Update\\ListedPrices"};
// The installation and the data updates whose parts have got the prices that hold for all versions
inline const TConfigKey<QStringList> PricedParts = {"USER\\Update\\PricedParts"};
// Updates on the server whose files are missing here, when the user was told of them last
inline const TConfigKey<QStringList> ToldMissingFiles = {"USER\\Update\\MissingFiles"};
inline const TConfigKey<QString> CatalogueOfInstalledUpdates = {"USER\\Update\\AktUpdCdId"};
// The catalogue that updates were written to: its identifier, and the time of its installation
inline const TConfigKey<QStringList> UpdatedCatalogue = {"USER\\Update\\Catalogue"};
// The folder of the updates that all these tell about. Those in other folders have a list of their own there.
inline const TConfigKey<QString> FolderOfInstalledUpdates = {"USER\\Update\\Folder"};
inline const TConfigKey<bool> WithFullTextIndex = {"DATABASE\\Doku\\Volltext\\UseLucene"};

}  // namespace keys
