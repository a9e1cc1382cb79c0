#include "updates/price_updates_in_effect.h"

#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "foundation/containers/string_lists.h"
#include "updates/installed_updates.h"
#include "updates/update_list.h"
#include "updates/updates_keys.h"

#include <algorithm>

// Price lists of one day are those of several countries. Older programs didn't note the days.
QStringList WithoutNewerPrices(const TArvConfig& catalogue, QStringList numbers, const QString& last)
{
    const QDate dateOfLast = ReadDateOfPriceUpdate(catalogue, last);
    numbers.removeIf([&](const QString& number) {
        const QDate date = ReadDateOfPriceUpdate(catalogue, number);
        return date.isValid() && dateOfLast.isValid() ? date > dateOfLast && !IsDatedTooFarAhead(date)
                                                      : IsLowerNumber(last, number);
    });
    return numbers;
}

QStringList WithoutReplacedByHand(const TArvConfig& catalogue, QStringList listed)
{
    const QStringList behind = catalogue.Read(keys::PriceListsBehindLoaded);
    listed.removeIf([&](const QString& number) { return !behind.contains(number); });
    return listed;
}

// Of these lists, those that were installed before somebody has loaded prices by hand, or behind these since:
// the user has decided that, and isn't asked again.
static QStringList BehindLoadedPrices(TArvDbs& dbs, QStringList listed)
{
    const TArvConfig& config = dbs.GetConfig();
    const QString last = config.CdStart ? QString() : ReadUpdateBelowLoaded(dbs);
    if (last.isEmpty())
        return listed;
    const QStringList before = WithoutNewerPrices(config, listed, last);
    const QStringList since = config.Read(keys::PriceListsBehindLoaded);
    listed.removeIf(
        [&](const QString& number) { return !before.contains(number) && !since.contains(number); });
    return listed;
}

// With those that anybody has installed for all who share the prices
static QStringList WithCommonUpdates(TArvDbs& dbs, QStringList listed)
{
    const QMap<QString, QDate> common = ReadCommonPriceUpdates(dbs);
    for (const auto& [number, date] : common.asKeyValueRange()) {
        if (!ReadDateOfPriceUpdate(dbs.GetConfig(), number).isValid())
            NoteDateOfPriceUpdate(dbs.GetConfig(), number, date);
        if (!listed.contains(number))
            listed += number;
    }
    return listed;
}

// The updates whose prices are there. A backup may have taken the place of the user's own copy, another
// edition, which has a list of its own, may use it too, and others write to the same server.
static QStringList FollowOwnPrices(TArvDbs& dbs, QStringList listed)
{
    const int mark = ReadNumberOfLastPrices(dbs);
    if (mark == 0) {
        NoteOwnPrices(dbs, listed.value(listed.size() - 1));
        return listed;
    }
    if (mark == NumberOfPrices({}))  // those of the catalogue
        return {};
    if (WerePricesLoaded(dbs))
        return BehindLoadedPrices(dbs, listed);
    const QString common = dbs.GetConfig().CdStart ? QString() : dbs.ReadKeyValue(keys::LastPriceUpdate);
    if (const QString last = NumberOfPrices(common) == mark ? common : QString::number(mark);
        NumberOfPrices(last) == mark && !listed.contains(last))
        listed = WithCommonUpdates(dbs, listed << last);
    SortStringsNatural(listed);
    const auto last = std::ranges::find(listed, mark, NumberOfPrices);
    return last == listed.end() ? QStringList() : WithoutNewerPrices(dbs.GetConfig(), listed, *last);
}

QStringList WithoutOfferedAgain(TArvDbs& dbs, const QStringList& listed)
{
    return AreUpdatesReplacedByHand(dbs) ? WithoutReplacedByHand(dbs.GetConfig(), listed)
                                         : FollowOwnPrices(dbs, listed);
}

// An own copy has taken the later ones of the prices that others have installed or loaded for all, and so it
// takes what is known of them.
static QStringList FollowCommonPrices(TArvDbs& dbs, const QStringList& listed, bool areReplaced)
{
    TArvConfig& config = dbs.GetConfig();
    const auto takeLater = [&](const TConfigKey<QString>& key, const QString& common) {
        const bool isLater = areReplaced || config.Read(key) <= common;
        if (isLater)
            config.Write(key, common);
        return isLater;
    };
    const QString last = dbs.ReadKeyValue(keys::LastPriceUpdate);
    const bool hasLaterUpdate = takeLater(keys::DateOfPrices, dbs.ReadKeyValue(keys::DateOfLastPrices));
    const bool hasLaterLoad = takeLater(keys::OwnLoadedPrices, dbs.ReadKeyValue(keys::LoadedPrices));
    if (areReplaced || (last == TPriceOrigin().update ? hasLaterLoad : hasLaterUpdate && !last.isEmpty()))
        NoteOwnPrices(dbs, last);
    if (AreUpdatesReplacedByHand(dbs))
        config.Write(keys::DateOfPrices, {});
    return WithoutOfferedAgain(dbs, WithCommonUpdates(dbs, listed));
}

QStringList FollowPrices(TArvDbs& dbs, bool areReplaced, bool isInstalledAnew)
{
    const TArvConfig& catalogue = dbs.GetConfig();
    QStringList listed = areReplaced ? QStringList() : catalogue.Read(keys::InstalledPriceUpdates);
    // Who has joined a server has the updates that it knows, and not those that he had installed before.
    if (!areReplaced && !dbs.IsLocal() && isInstalledAnew)
        listed = WithCommonUpdates(dbs, {});
    if (catalogue.CdStart && catalogue.Read(keys::OwnPricesWereReplaced))
        return FollowCommonPrices(dbs, listed, areReplaced);
    return areReplaced ? QStringList() : FollowOwnPrices(dbs, listed);
}
