/*
 * Marks each row of a loaded list as the maker's or the user's, and whether it would replace a
 * newer price. The listed, stored and catalogue prices are looked up under the same key,
 * VersionOf, and then compared. Only flags of the rows change, while the lookups point into the
 * records.
 */
#include "imports/prices/price_owners.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/last_prices.h"
#include "imports/prices/former_prices.h"

#include <algorithm>

void FindOwners(TArvDbs& catalogue, const TArvRecords& stored, std::span<TPriceRow> rows,
                std::span<const TPriceRow> ofCatalogue, bool isItsFile)
{
    QMultiHash<QStringList, const TArvRecord*> shipped;  // several lists may have the same part
    for (const TPriceRow& row : ofCatalogue)
        shipped.insert(VersionOf(row.record), &row.record);
    const QHash<QStringList, const TArvRecord*> listed = FindLastPrices(rows);
    QHash<QStringList, const TArvRecord*> present;
    for (const TArvRecord& price : stored)
        if (listed.contains(VersionOf(price)))
            present.insert(VersionOf(price), &price);
    const TPriceSources sources(catalogue);
    const bool hasNewer = !HasOnlyCataloguePrices(catalogue);

    for (TPriceRow& row : rows) {
        const QStringList version = VersionOf(row.record);
        const TArvRecord* price = listed.value(version);
        const TArvRecord* former = present.value(version);
        if (!price)  // it is to be deleted
            continue;
        // Without a stored price the source counts as the catalogue, so that such a row can be the
        // maker's but never replaces a newer price.
        const TPriceSource source =
            former ? sources.Of(former->GetValue(PREISE::T_STAMP)) : TPriceSource::Catalogue;
        const bool isStored = former && IsSamePrice(*price, *former);
        const bool isShipped = std::ranges::any_of(
            shipped.values(version), [&](const TArvRecord* other) { return IsSamePrice(*price, *other); });
        row.isOfMaker = isItsFile || (source != TPriceSource::User && (isStored || isShipped));
        // If an update has stored 13 and the list repeats the catalogue's 12, the row is the
        // maker's and replaces a newer price; a listed 13 is already stored and replaces nothing.
        row.replacesNewer = row.isOfMaker && !isStored && source != TPriceSource::Catalogue && hasNewer;
    }
}
