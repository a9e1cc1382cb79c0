// The settings that the database library reads, each with its type and its value while none is stored.
#pragma once

#include "sql/sql_keys.h"

namespace keys {

// 3D drawings. Those without a type have attributes or secrets.
inline const QString XvlLinkField = "DATABASE\\IMAGES\\XVL\\LinkField";
inline const TConfigKey<QString> XvlLinkSection = {XvlLinkField + "\\Section"};
inline const TConfigKey<QString> XvlLinkKey = {XvlLinkField + "\\Key"};
inline const QString XvlRegEx = "DATABASE\\IMAGES\\XVL\\RegEx";
inline const TConfigKey<QString> XvlRegExValue = {XvlRegEx + "\\Value"};
inline const TConfigKey<int> XvlRegExGroup = {XvlRegEx + "\\Group"};
inline const TConfigKey<int> XvlImportLevel = {"DATABASE\\IMAGES\\XVL\\ImportLevel", 1};
inline const QString XvlFilePassword = "VIEWER\\XVLViewer\\Security\\FilePassword";
inline const QString XvlAccessUser = "VIEWER\\XVLViewer\\Security\\AccessControl\\User";
inline const QString XvlAccessPassword = "VIEWER\\XVLViewer\\Security\\AccessControl\\Password";

inline const TConfigKey<bool> SeqNrAutomatic = {"DATABASE\\Edit\\PartsEditOptions\\SeqNrAutomatic", true};
inline const TConfigKey<bool> CreateOnDelete = {"DATABASE\\CreateOnDelete", true};

// The history of parts
inline const QString PartHistory = "DATABASE\\RelatedInfo\\Stueckliste\\History";
inline const TConfigKey<bool> ShowOlderParts = {PartHistory + "\\Options\\ShowOlderParts", true};
inline const TConfigKey<bool> ShowNewerParts = {PartHistory + "\\Options\\ShowNewerParts"};
inline const TConfigKey<bool> OrdersByHistory = {PartHistory + "\\Options\\BestHistory"};
inline const TConfigKey<bool> HistoryBackChainUnique = {PartHistory + "\\Options\\HistoryBackChainUnique"};

// The numbers that order lists got when the installation moved to a server: user, former and new number, with
// tabs between them
inline const TConfigKey<QStringList> MovedOrderLists = {"INSTALL\\ORDERLISTS"};
// The date of the last price update that the user has installed, "2028-01-01". A list of prices that is newer
// isn't installed, even when its number is.
inline const TConfigKey<QString> DateOfPrices = {"USER\\Update\\PriceDate"};
// Of each price update that he has ever installed, with its number: "2028-01-31 7"
inline const TConfigKey<QStringList> DatesOfPriceUpdates = {"USER\\Update\\PriceDates"};
// As LoadedPrices below, for who has a copy of his own, and for older data
inline const TConfigKey<QString> OwnLoadedPrices = {"USER\\Update\\LoadedPrices"};
// The first and the last stamp of the rows that the user has loaded himself, for one load after the other
inline const TConfigKey<QStringList> StampsOfLoadedPrices = {"USER\\Update\\LoadedStamps"};
inline const TConfigKey<int> ShippedPrices = {"INSTALL\\PRICES"};  // their mark
// In the catalogue's own database: the last updates that have changed it
inline const QString LastDataUpdate = "Update\\Data";
inline const QString LastPriceUpdate = "Update\\Prices";
inline const QString DateOfLastPrices = "Update\\PriceDate";
// A user has loaded them by hand: the day, and the one from which they count, "2028-01-31 2028-01-31". These
// differ behind a list that is dated ahead. "UPDATES" follows when they have replaced most prices of updates.
inline const QString LoadedPrices = "Update\\LoadedPrices";
inline const QString PriceLists = LastPriceUpdate + '\\';  // begins the key of each country with prices

// When it is set, a part is orderable only if its position allows it too.
inline const TConfigKey<bool> OrdersWholeLists = {"DATABASE\\Bestellung\\BestellStkLst"};
// Of the part that is picked, whatever the parts list says. Several successors may take its place.
inline const TConfigKey<bool> OrdersOnePiece = {"DATABASE\\Bestellung\\Menge1"};

// The display filter
inline const QString FilterSection = "DATABASE\\SNRFilter";
inline const TConfigKey<bool> FilterAutosaveCd = {"DATABASE\\SNRFilter\\AutosaveCD", true};
inline const TConfigKey<bool> CdStart = {"VIEWER\\CD-Start"};
// Whether the user's own tables are deleted at the end. Without it, that is so for a start from a disc
// (CdStart).
inline const TConfigKey<bool> DeleteLocalFiles = {"USER\\DeleteLocal"};

}  // namespace keys
