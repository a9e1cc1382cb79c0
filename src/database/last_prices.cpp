#include "database/last_prices.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/price_marks.h"
#include "database/shipped_prices.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"

#include <algorithm>

static const QString loadedByHand = TPriceOrigin().update;

// In the catalogue's own database, for all who share the prices: the date of each update behind its number,
// the last one, which came before the loaded prices, and the stamps of their rows. The first one ends the
// key, and the last one is its value.
static const QString sharedDates = keys::DateOfLastPrices + '\\';
static const QString updateBelow = keys::LoadedPrices + "\\Below";
static const QString sharedStamps = keys::LoadedPrices + "\\Stamps\\";

static const QString replacedUpdates = "UPDATES";  // behind the days of the loaded prices

// The value for all who share the prices, or else the one in the user's settings
static QString ReadShared(TArvDbs& catalogue, const QString& key, const TConfigKey<QString>& own)
{
    const TArvConfig& config = catalogue.GetConfig();
    const QString common = config.CdStart ? QString() : catalogue.ReadKeyValue(key);
    return common.isEmpty() ? config.Read(own) : common;
}

QStringList GetShownPrices(const TArvConfig& catalogue)
{
    return QStringList{GetPriceCountryCode(catalogue), GetCurrentCurrency(catalogue)} +
           catalogue.Read(keys::StampsOfLoadedPrices);
}

int NoticeOf(const QDate& dateOfList) { return dateOfList.month() == 1 ? longestNotice : usualNotice; }

bool IsDatedTooFarAhead(const QDate& dateOfList)
{
    return QDate::currentDate().daysTo(dateOfList) > NoticeOf(dateOfList);
}

bool CanTellOfLastPrices(TArvDbs& catalogue)
{
    return catalogue.GetConfig().GetDataVersion() >= firstWith::KeyValues && catalogue.TableExists(KEYVALUE);
}

// It may be dated ahead.
static QDate ReadDateOfLastUpdate(TArvDbs& catalogue)
{
    return QDate::fromString(ReadShared(catalogue, keys::DateOfLastPrices, keys::DateOfPrices), Qt::ISODate);
}

QDate DateOfPricesInEffect(TArvDbs& catalogue)
{
    const QDate date = ReadDateOfLastUpdate(catalogue);
    return IsDatedTooFarAhead(date) ? QDate() : date;
}

bool IsInEffect(TArvDbs& catalogue, const TPriceOrigin& origin)
{
    return !origin.keepsNewer ||
           (origin.wasTaken && !origin.update.isEmpty() && DateOfPricesInEffect(catalogue) <= origin.date);
}

// Who loads an old list himself wants it in the place of all that were installed before, also of one that is
// dated ahead.
static QDate DayOfLoading(TArvDbs& catalogue)
{
    const QDate today = QDate::currentDate();
    QDate day = today;
    for (const QDate& date : {ReadDateOfLastUpdate(catalogue).addDays(1), DateOfLoadedPrices(catalogue)})
        if (date <= today.addDays(longestNotice))
            day = std::max(day, date);
    return day;
}

static QString DescribeLoading(TArvDbs& catalogue, const TPriceOrigin& origin)
{
    QStringList words = {QDate::currentDate().toString(Qt::ISODate),
                         DayOfLoading(catalogue).toString(Qt::ISODate)};
    if (origin.replacesUpdates)
        words += replacedUpdates;
    return words.join(u' ');
}

// As old as the catalogue, so that they are in the place of those that it had before.
static QDate DayOfCatalogue(TArvDbs& catalogue)
{
    const QDate day = GetDateOfData(GetCatalogueEdition(catalogue));
    return day.isValid() ? day : QDate(2000, 1, 1);  // any update is newer
}

// Its own prices were written before it was installed.
static QString LastStampOfCatalogue(TArvDbs& catalogue)
{
    const QDateTime installed = GetDateOfInstallation(catalogue);
    return DateTimeToHexStamp(installed.isValid() ? installed.toLocalTime()
                                                  : DayOfCatalogue(catalogue).endOfDay());
}

QString StampOf(TArvDbs& catalogue, const TPriceOrigin& origin)
{
    const QString now = HexStampNow();  // as rows get it that are written now
    if (!origin.IsLoadedByHand()) {
        const QDate date = origin.update.isEmpty() ? DayOfCatalogue(catalogue) : origin.date;
        return date.isValid() && !IsDatedTooFarAhead(date) ? DateTimeToHexStamp(date.startOfDay()) : now;
    }
    const QDate day = DayOfLoading(catalogue);
    return day == QDate::currentDate() ? now : DateTimeToHexStamp(QDateTime(day, QTime::currentTime()));
}

void NoteLastPrices(TArvDbs& catalogue, const TPriceOrigin& origin,
                    const QMap<QString, QStringList>& currencies, const std::optional<QString>& installation)
{
    if (catalogue.GetConfig().IsHostMode())  // it makes the prices of the catalogue
        return;
    const bool isInEffect = IsInEffect(catalogue, origin);
    if (isInEffect)
        NoteOwnPrices(catalogue, origin.update);
    const bool isLoaded = origin.IsLoadedByHand();
    const QString loaded = isLoaded ? DescribeLoading(catalogue, origin) : QString();
    if (isLoaded)
        catalogue.GetConfig().Write(keys::OwnLoadedPrices, loaded);
    if (isInEffect && origin.update.isEmpty())
        catalogue.GetConfig().Write(keys::DateOfPrices, {});
    if (catalogue.GetConfig().CdStart)
        return;
    if (catalogue.IsLocal())
        AcceptPrices(catalogue);
    if (catalogue.GetConfig().GetDataVersion() < firstWith::KeyValues)
        return;
    try {
        TArvTransaction transaction(catalogue, {KEYVALUE});  // waits for who is just replacing it
        if (installation && *installation != GetInstallationTime(catalogue))
            return;
        KeepMarkOfFile(catalogue);
        if (!isLoaded && !origin.update.isEmpty() && !origin.isBehindLoaded)
            catalogue.WriteKeyValue(sharedDates + origin.update, origin.date.toString(Qt::ISODate));
        if (isInEffect) {
            catalogue.WriteKeyValue(keys::LastPriceUpdate, origin.update);
            catalogue.WriteKeyValue(keys::DateOfLastPrices,
                                    isLoaded ? QString() : origin.date.toString(Qt::ISODate));
            catalogue.WriteKeyValue(isLoaded ? keys::LoadedPrices : updateBelow,
                                    isLoaded ? loaded : origin.update);
        }
        for (const auto& [country, ofCountry] : currencies.asKeyValueRange())
            catalogue.WriteKeyValue(keys::PriceLists + country, ofCountry.join(u' '));
        transaction.Commit();
    } catch (const NqException& error) {  // prices lie beside the notes, where more may be written
        LogFailure("Other users of the catalogue can't be told of its new prices", error);
    }
}

void NoteOwnPrices(TArvDbs& catalogue, const QString& update)
{
    if (catalogue.IsLocal())
        WritePriceMark(catalogue, TPriceMark::Update, NumberOfPrices(update));
}

// The time of each load by hand: the first stamp of its rows, and the last one. Behind that stands how many
// of its prices an update or a colleague has brought again, "5E8030A1 7".
using TLoads = QMap<QString, QString>;

static QString LastStampOf(const QString& load) { return load.section(u' ', 0, 0); }
static int RepeatedIn(const QString& load) { return load.section(u' ', 1).toInt(); }

static TLoads LastOf(TLoads loads)
{
    constexpr qsizetype mostCounted = 50;  // each is a condition when rows are counted
    while (loads.size() > mostCounted)
        loads.erase(loads.cbegin());
    return loads;
}

static TLoads ReadOwnLoads(const TArvConfig& config)
{
    const QStringList stamps = config.Read(keys::StampsOfLoadedPrices);
    TLoads loads;
    for (qsizetype i = 1; i < stamps.size(); i += 2)
        loads[stamps[i - 1]] = stamps[i];
    return loads;
}

// What stands in the catalogue's own database, by what follows this beginning of the key
static QMap<QString, QString> ReadCommon(TArvDbs& catalogue, const QString& beginning)
{
    QMap<QString, QString> values;
    if (CanTellOfLastPrices(catalogue))
        for (const TArvRecord& row : catalogue.ReadAllRecords(KEYVALUE))
            if (const QString key = row.GetValue(KEYVALUE::KV_KEY); key.startsWith(beginning))
                values[key.mid(beginning.size())] = row.GetValue(KEYVALUE::KV_VALUE);
    return values;
}

static TLoads ReadAllLoads(TArvDbs& catalogue)
{
    TLoads loads = ReadOwnLoads(catalogue.GetConfig());
    if (!catalogue.GetConfig().CdStart)
        loads.insert(ReadCommon(catalogue, sharedStamps));
    return loads;
}

// Whatever replaces a row gives it another stamp.
static std::optional<int> CountRows(TArvDbs& catalogue, const TLoads& loads)
{
    if (loads.isEmpty() || !catalogue.FieldExists(PREISE, PREISE::T_STAMP))
        return {};
    TSqlSelect select;
    select.mainTable = PREISE;
    select.selectList.AddFields(PREISE, {PREISE::T_STAMP});
    for (const auto& [first, last] : LastOf(loads).asKeyValueRange()) {
        TSqlCondition ofLoad;
        ofLoad.AddValueCondition(select.selectList[0], ">=", first);
        ofLoad.AddValueCondition(select.selectList[0], "<=", LastStampOf(last));
        select.where.AddCondition(ofLoad, TSqlConnector::Or);
    }
    return catalogue.GetDataBase().CreateAbfrageSql(select).GetQueryRecordCount();
}

static void WriteOwnLoads(TArvConfig& config, const TLoads& loads)
{
    QStringList stamps;
    for (const auto& [first, last] : LastOf(loads).asKeyValueRange())
        stamps << first << last;
    config.Write(keys::StampsOfLoadedPrices, stamps);
}

static void ShareLoad(TArvDbs& catalogue, const QString& firstStamp, const QString& load)
{
    if (catalogue.GetConfig().CdStart || !catalogue.TableExists(KEYVALUE))
        return;
    try {
        catalogue.WriteKeyValue(sharedStamps + firstStamp, load);
    } catch (const NqException& error) {
        LogFailure("Other users of the catalogue can't be told of its new prices", error);
    }
}

// The first stamp of the load that has written a row; empty when it wasn't loaded by hand.
static QString FindLoad(const TLoads& loads, const QString& stamp)
{
    const auto next = loads.upperBound(stamp);
    const auto load = next == loads.cbegin() ? loads.cend() : std::prev(next);
    return load != loads.cend() && stamp <= LastStampOf(*load) ? load.key() : QString();
}

// Those of the loads that had rows with these stamps
static TLoads AddRepeated(const TLoads& loads, const QStringList& stamps)
{
    QMap<QString, int> counts;
    for (const QString& stamp : stamps)
        if (const QString first = FindLoad(loads, stamp); !first.isEmpty())
            ++counts[first];
    TLoads repeated;
    for (const auto& [first, count] : counts.asKeyValueRange())
        repeated[first] =
            LastStampOf(loads[first]) + u' ' + QString::number(RepeatedIn(loads[first]) + count);
    return repeated;
}

void NoteLoadedRows(TArvDbs& catalogue, const QString& firstStamp, const QStringList& repeated)
{
    TArvConfig& config = catalogue.GetConfig();
    if (config.IsHostMode())
        return;
    TLoads own = ReadOwnLoads(config);
    TLoads changed = AddRepeated(ReadAllLoads(catalogue), repeated);
    changed.removeIf([&](const auto& load) { return own.contains(load.key()); });  // has these rows still
    changed[firstStamp] = own[firstStamp] = std::max(firstStamp, HexStampNow());
    WriteOwnLoads(config, own);
    for (const auto& [first, load] : changed.asKeyValueRange())
        ShareLoad(catalogue, first, load);
}

void NoteRepeatedPrices(TArvDbs& catalogue, const QStringList& stamps)
{
    const TLoads changed = AddRepeated(ReadAllLoads(catalogue), stamps);
    TLoads own = ReadOwnLoads(catalogue.GetConfig());
    for (const auto& [first, load] : changed.asKeyValueRange()) {
        if (own.contains(first))
            own[first] = load;
        ShareLoad(catalogue, first, load);
    }
    if (!changed.isEmpty())
        WriteOwnLoads(catalogue.GetConfig(), own);
}

QSet<QString> FindStampsOfCommonLoads(TArvDbs& catalogue, const QSet<QString>& stamps)
{
    const TLoads loads = ReadCommon(catalogue, sharedStamps);
    QSet<QString> found;
    for (const QString& stamp : stamps)
        if (!FindLoad(loads, stamp).isEmpty())
            found += stamp;
    return found;
}

static std::optional<int> CountPrices(TArvDbs& catalogue, const TLoads& loads)
{
    std::optional<int> count = CountRows(catalogue, loads);
    if (count)
        for (const QString& load : LastOf(loads))
            *count += RepeatedIn(load);
    return count;
}

std::optional<int> CountOwnLoadedPrices(TArvDbs& catalogue)
{
    TLoads loads = ReadOwnLoads(catalogue.GetConfig());
    if (loads.isEmpty())
        return {};
    const TLoads all = ReadAllLoads(catalogue);  // a colleague may have installed the update
    for (const QString& first : loads.keys())
        loads[first] = all[first];
    return CountPrices(catalogue, loads);
}

std::optional<int> CountLoadedPrices(TArvDbs& catalogue)
{
    return CountPrices(catalogue, ReadAllLoads(catalogue));
}

std::optional<int> CountLoadedRows(TArvDbs& catalogue)
{
    return CountRows(catalogue, ReadAllLoads(catalogue));
}

TPriceSources::TPriceSources(TArvDbs& catalogue)
    : m_loads(ReadAllLoads(catalogue)),
      m_areLoadsKnown(!m_loads.isEmpty() || !WerePricesLoaded(catalogue)),  // older programs didn't note them
      m_ofCatalogueList(StampOf(catalogue, {.update = {}})),
      m_lastOfCatalogue(LastStampOfCatalogue(catalogue))
{}

// Such a list gives its rows the beginning of its day. All others have the time at which they were written.
static bool IsOfDatedList(const QString& stamp)
{
    const QDate day = HexStampToDateTime(stamp).date();
    return day.isValid() && stamp == DateTimeToHexStamp(day.startOfDay());
}

bool TPriceSources::IsOfDatedUpdate(const QString& stamp) const
{
    return IsOfDatedList(stamp) && stamp != m_ofCatalogueList;
}

TPriceSource TPriceSources::Of(const QString& stamp) const
{
    if (!FindLoad(m_loads, stamp).isEmpty())
        return TPriceSource::User;
    const bool isOfUpdate = stamp > m_lastOfCatalogue || IsOfDatedUpdate(stamp);
    return isOfUpdate ? TPriceSource::Update : TPriceSource::Catalogue;
}

bool TPriceSources::IsNewerThan(const QDate& update, const QString& stamp) const
{
    return stamp > DateTimeToHexStamp(update.endOfDay()) &&
           (!m_areLoadsKnown || IsOfDatedUpdate(stamp) || Of(stamp) == TPriceSource::User);
}

void CorrectPriceStamps(TArvDbs& catalogue)
{
    const bool hasMarks = !catalogue.GetConfig().CdStart && catalogue.TableExists(KEYVALUE);
    const QDate date =
        hasMarks ? QDate::fromString(catalogue.ReadKeyValue(keys::DateOfLastPrices), Qt::ISODate) : QDate();
    if (!date.isValid() || !catalogue.FieldExists(PREISE, PREISE::T_STAMP) ||
        CountLoadedRows(catalogue).value_or(0) > 0)
        return;
    TSqlCondition later;
    later.AddValueCondition({PREISE, PREISE::T_STAMP}, ">", DateTimeToHexStamp(date.endOfDay()));
    catalogue.ExecuteUpdate({PREISE, PREISE::T_STAMP, DateTimeToHexStamp(date.startOfDay()), later});
}

int NumberOfPrices(const QString& update)
{
    const int number = update.toInt();
    const bool isPlain = number > 0 && QString::number(number) == update;
    return isPlain ? number : -1 - qChecksum(update.toUtf8());
}

int ReadNumberOfLastPrices(TArvDbs& catalogue)
{
    if (catalogue.IsLocal())
        return ReadPriceMark(catalogue, TPriceMark::Update);
    const QString last = catalogue.ReadKeyValue(keys::LastPriceUpdate);
    return last.isEmpty() ? 0 : NumberOfPrices(last);
}

bool WerePricesLoaded(TArvDbs& catalogue)
{
    return ReadNumberOfLastPrices(catalogue) == NumberOfPrices(loadedByHand);
}

bool AreUpdatesReplacedByHand(TArvDbs& catalogue)
{
    const QString loaded = ReadShared(catalogue, keys::LoadedPrices, keys::OwnLoadedPrices);
    return WerePricesLoaded(catalogue) && loaded.section(u' ', 2, 2) == replacedUpdates;
}

// A backup of the prices alone may be older than what the catalogue says.
QString ReadUpdateBelowLoaded(TArvDbs& catalogue)
{
    const bool isNoted = catalogue.ReadKeyValue(keys::LastPriceUpdate) == loadedByHand;
    return isNoted ? catalogue.ReadKeyValue(updateBelow) : QString();
}

QMap<QString, QDate> ReadCommonPriceUpdates(TArvDbs& catalogue)
{
    const QMap<QString, QString> common = ReadCommon(catalogue, sharedDates);
    QMap<QString, QDate> dates;
    for (const auto& [number, date] : common.asKeyValueRange())
        dates[number] = QDate::fromString(date, Qt::ISODate);
    const QString last = catalogue.ReadKeyValue(updateBelow);
    if (!last.isEmpty() && !dates.contains(last))  // older programs have noted no other
        dates[last] = {};
    return dates;
}

QDate DateOfLoadedPrices(TArvDbs& catalogue)
{
    const QString loaded = ReadShared(catalogue, keys::LoadedPrices, keys::OwnLoadedPrices);
    return QDate::fromString(loaded.section(u' ', 1, 1), Qt::ISODate);
}

bool HasOnlyCataloguePrices(TArvDbs& catalogue)
{
    const int last = ReadNumberOfLastPrices(catalogue);
    return last == 0 || last == NumberOfPrices({});
}

// A price that hasn't changed for years is as new as the list that is in effect.
bool IsFromBeforeUpdate(TArvDbs& catalogue, const QString& stamp)
{
    if (WerePricesLoaded(catalogue))  // nobody can tell how new they are
        return false;
    const QDate ofList =
        HasOnlyCataloguePrices(catalogue) ? DayOfCatalogue(catalogue) : DateOfPricesInEffect(catalogue);
    const QDate ofPrice = std::max(HexStampToDateTime(stamp).date(), ofList);
    const auto isNewer = [&](const QString& dated) {
        const QDate date = QDate::fromString(dated.section(u' ', 0, 0), Qt::ISODate);
        return date > ofPrice && !IsDatedTooFarAhead(date);
    };
    return ofList.isValid() &&
           std::ranges::any_of(catalogue.GetConfig().Read(keys::DatesOfPriceUpdates), isNewer);
}

void RefuseUpdatesAfterOthers()
{
    throw NqException(
        "!!Inzwischen hat jemand anders eine Aktualisierung installiert. Bitte prüfen Sie noch einmal, "
        "welche vorhanden sind.");
}
