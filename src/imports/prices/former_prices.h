// What a price list changes about the prices that are stored. These are read once for all questions.
#pragma once

#include "imports/prices/price_rows.h"

#include <functional>
#include <span>

class TArvDbs;

QStringList VersionOf(const TArvRecord& price);  // of a part, in a country and currency
bool IsSamePrice(const TArvRecord& a, const TArvRecord& b);
// Where a file has several prices of a part, the last one counts. It is null when that is to be deleted.
QHash<QStringList, const TArvRecord*> FindLastPrices(std::span<const TPriceRow> rows);

// Without the currency that older catalogues store beside the price
TArvRecords ReadStoredPrices(TArvDbs& catalogue);
// False when others have written since. Ask in a transaction, which keeps them from it.
bool AreStillStored(TArvDbs& catalogue, const TArvRecords& prices);

// The parts and versions that the list leaves their price: versions beside which it names others, parts that
// it names for other countries only, and all parts when it has numbers that the catalogue doesn't know, for
// some may be the same parts.
QStringList ListFormerPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows,
                             bool hasUnknownNumbers);
// The parts and versions that have no price any more when the list takes the place of all prices
QStringList ListEndedPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows);
struct TNewerPrices  // than those of a list
{
    QStringList parts = {};  // that keep another price
    // Of the prices in the list that the user sees, or of all when it has none for his country and currency
    int loaded = 0;       // the part keeps another one that was loaded by hand
    int others = 0;       // all the rest
    bool areAll = false;  // no price is left that anybody would see
};
// Takes those rows out whose prices here are newer than an update of that day.
TNewerPrices LeaveOutOlderPrices(TArvDbs& catalogue, const TArvRecords& stored, std::vector<TPriceRow>& rows,
                                 const QDate& date);
// Asks the user whether the catalogue's prices may replace newer ones. These are the changes, as listed
// below.
bool MayGoBackToCataloguePrices(const QStringList& changes, bool hasOtherPrices);
// Of the stored rows whose price the list has, too
QStringList ListStampsOfSamePrices(const TArvRecords& stored, std::span<const TPriceRow> rows);
// Takes those rows of the maker out whose price is in effect.
void LeaveOutStoredPrices(const TArvRecords& stored, std::vector<TPriceRow>& rows);
// Whether the list takes the place of those that updates have brought for the same countries: it has most of
// their parts, and another price for one at least, or for one of the user's own. A whole list may differ from
// them in a few corrections.
bool ReplacesUpdates(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows);
// The parts whose row has no price that can be read, and that keep the one they have
QStringList ListPartsWithoutNewPrice(const TArvRecords& stored, std::span<const TPriceRow> unread,
                                     std::span<const TPriceRow> rows);
// Shows the notation of each row what its part has cost.
void CompareWithFormer(const TArvRecords& stored, std::span<const TPriceRow> rows, const QStringList& fields,
                       const std::function<TPriceNotation&(const TPriceRow&)>& notationOf);
// Whether the list changes nothing: it may be an earlier one that was sent again.
bool HasOnlyStoredPrices(const TArvRecords& stored, std::span<const TPriceRow> rows);
inline const QString allWereInEffect = "!!Alle Preise dieser Liste galten schon.";
QStringList ListPartNumbers(std::span<const TPriceRow> rows);
QStringList ListUnknownNumbers(std::span<const TPriceRow> rows);
// The parts whose stored price the list changes, each with the old and the new one. Of several rows of a
// part, the last one counts. Prices that were loaded by hand come first: they may be the user's own, and a
// message shows only the first changes.
QStringList ListChangedPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows);
QString DescribeChangedPrices(const QStringList& changes);  // for the user, with the first of them
// Those that cost nothing now, unless the catalogue has a text for them
inline const QString costNothing = "!!Diese Teile kosten jetzt 0,00 (%s): %s.";
QStringList ListFreeParts(const TArvConfig& config, std::span<const TPriceRow> rows);
inline const QString costLessThanNothing =
    "!!Diese Teile haben einen negativen Preis, der Bestellungen billiger macht (%s): %s.";
QStringList ListNegativePrices(std::span<const TPriceRow> rows);
