#include "updates/update_files.h"
#include "updates/installed_updates.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "updates/updates_keys.h"
#include "updates/updates_on_server.h"

#include <QFileInfo>
#include <algorithm>
#include <array>
#include <functional>

namespace {

const QString anyCatalogue = "QBY";

void CheckName(const QString& name)
{
    if (!IsPlainFileName(name))
        throw NqException(WideFormat(TranslateText("!!Der Dateiname %s ist nicht zulässig."), {name}));
}

// Web servers know no backslashes.
QString ArchiveOf(const TArvUpdateItem& update) { return BackslashesToSlashes(update.GetZipName()); }

// They become names of folders and files here.
QStringList NamesOf(const TArvUpdateItem& update)
{
    return QStringList(update.Number) + ArchiveOf(update).split(u'/');
}

QStringList SortedNumbers(const QList<TArvUpdateItem>& updates)
{
    QStringList numbers;
    for (const TArvUpdateItem& update : updates)
        numbers += update.Number;
    SortStringsNatural(numbers);
    return numbers;
}

bool HasInstalledAnother(const TArvConfig& config, const TArvUpdates& updates, const QString& last)
{
    const QString catalogueId = config.GetCatalogIdentifier();
    const auto isLast = [&](const TArvUpdateItem& item) {
        return item.Number == last && item.Kind != TUpdateKind::Knowledge;
    };
    return std::ranges::any_of(updates.Items, isLast) &&
           std::ranges::none_of(updates.Items, [&](const TArvUpdateItem& item) {
               return isLast(item) && IsShownInCatalogue(item, catalogueId);
           });
}

bool FollowsInstalled(QStringList installed, const QStringList& chosen)
{
    if (chosen.isEmpty())
        return true;
    SortStringsNatural(installed);
    int last = installed.isEmpty() ? chosen[0].toInt() - 1 : installed.last().toInt();
    return last >= 0 && std::ranges::all_of(chosen, [&](const QString& number) {
               return std::exchange(last, number.toInt()) < number.toInt();
           });
}

// The numbers of price lists may begin anew, but not all lists are dated.
bool IsOlder(const TArvUpdateItem& a, const TArvUpdateItem& b)
{
    const QDate dateOfA = a.KnownDate();
    const QDate dateOfB = b.KnownDate();
    if (a.Kind == TUpdateKind::Prices && dateOfA.isValid() && dateOfB.isValid() && dateOfA != dateOfB)
        return dateOfA < dateOfB;
    return IsLowerNumber(a.Number, b.Number);
}

// By its number and its date. Where they contradict each other, one of them is a mistake.
bool IsSurelyNewer(const TArvUpdateItem& a, const TArvUpdateItem& b)
{
    const QDate dateOfA = a.KnownDate();
    const QDate dateOfB = b.KnownDate();
    return IsLowerNumber(b.Number, a.Number) &&
           (!dateOfA.isValid() || !dateOfB.isValid() || dateOfA >= dateOfB);
}

bool IsDatedPriceList(const TArvUpdateItem& update)
{
    return update.Kind == TUpdateKind::Prices && update.KnownDate().isValid();
}

void AskAboutOlder(const QString& question, const QList<TArvUpdateItem>& older, QList<TArvUpdateItem>& chosen)
{
    if (older.isEmpty() ||
        TUserPrompts::Current().Ask(WideFormat(TranslateText(question), {SortedNumbers(older).join(", ")}),
                                    TPromptKind::Warning, PromptYes | PromptNo, PromptNo) == PromptYes)
        return;
    chosen.removeIf([&](const TArvUpdateItem& update) { return older.contains(update); });
}

}  // namespace

// The date of the edition alone can be that of a copy. Prices that have come by updates aren't the edition's.
QList<TArvUpdateItem> FindOlderThanCatalogue(TArvDbs& dbs, const QList<TArvUpdateItem>& updates)
{
    const TArvConfig& config = dbs.GetConfig();
    const QDate edition = GetDateOfEdition(dbs);
    const auto findLast = [&](TUpdateKind kind, const std::function<bool(const QDate&)>& hasRowsSince) {
        QList<QDate> dates;
        for (const TArvUpdateItem& update : updates)
            if (update.Kind == kind && update.KnownDate().isValid() && update.KnownDate() < edition)
                dates += update.KnownDate();
        std::ranges::sort(dates, std::greater());
        const auto last = std::ranges::find_if(dates, hasRowsSince);
        return last == dates.end() ? QDate() : *last;
    };
    const auto hasData = [&](const QDate& date) {
        return HasRowsSince(dbs, KATALOG, date) || HasRowsSince(dbs, MAT, date);
    };
    const TPriceSources sources(dbs);
    std::function<bool(const QString&)> isNotOfUser;  // reads all rows, where one is enough otherwise
    if (WerePricesLoaded(dbs))
        isNotOfUser = [&](const QString& stamp) { return sources.Of(stamp) != TPriceSource::User; };
    const auto hasPrices = [&](const QDate& date) { return HasRowsSince(dbs, PREISE, date, isNotOfUser); };
    const bool hasOwnPrices = config.Read(keys::InstalledPriceUpdates).isEmpty();
    const QMap<TUpdateKind, QDate> last = {
        {TUpdateKind::Data, findLast(TUpdateKind::Data, hasData)},
        {TUpdateKind::Prices, hasOwnPrices ? findLast(TUpdateKind::Prices, hasPrices) : QDate()}};
    const TInstalledUpdates installed = ReadInstalledUpdates(config);
    QList<TArvUpdateItem> older;
    for (const TArvUpdateItem& update : updates)
        if (const QDate date = update.KnownDate();
            date.isValid() && date <= last.value(update.Kind) && !installed.Contains(update))
            older += update;
    return older;
}

bool IsShownInCatalogue(const TArvUpdateItem& update, const QString& catalogueId)
{
    return catalogueId.isEmpty() || catalogueId == anyCatalogue ||
           ReplaceInvalidFileNameChars(update.CdId).compare(catalogueId, Qt::CaseInsensitive) == 0;
}

QString BuildNoUpdateMessage(const TArvUpdates& updates)
{
    QStringList kinds;
    if (updates.HasKind(TUpdateKind::Data))
        kinds += TranslateText("!!Datenupdate");
    if (updates.HasKind(TUpdateKind::Prices))
        kinds += TranslateText("!!Preisupdate");
    const QString text = TranslateText("!!Keine Aktualisierung vorhanden!");
    return kinds.isEmpty() ? text : kinds.join(u'/') + "\r\n " + text;
}

// Updates may be left out, but none may come behind a newer one. Prices are apart from the rest: when they
// were lost with the catalogue's tables, they come again behind data that have stayed.
bool CheckUpdateOrder(TArvConfig& config, const TArvUpdates& updates, const QList<TArvUpdateItem>& chosen)
{
    if (chosen.isEmpty())
        return false;
    QStringList all = config.Read(keys::InstalledUpdates);
    SortStringsNatural(all);
    if (!all.isEmpty() && HasInstalledAnother(config, updates, all.last())) {
        TUpdateGuard batch(config);
        config.Write(keys::CatalogueOfInstalledUpdates, config.GetCatalogIdentifier());
        WriteInstalledUpdates(config, {});
        batch.Commit();
    }
    TInstalledUpdates installed = ReadInstalledUpdates(config);
    return std::ranges::all_of(std::array{false, true}, [&](bool ofPrices) {
        QList<TArvUpdateItem> ofKind = chosen;
        ofKind.removeIf(
            [&](const TArvUpdateItem& update) { return (update.Kind == TUpdateKind::Prices) != ofPrices; });
        return FollowsInstalled(installed.Of(ofPrices), SortedNumbers(ofKind));
    });
}

void FindPricesInOldList(TArvConfig& config, const TArvUpdates& updates)
{
    if (!config.Read(keys::UpdatedCatalogue).isEmpty() || !config.Read(keys::InstalledPriceUpdates).isEmpty())
        return;
    QStringList prices = config.Read(keys::InstalledUpdates);
    prices.removeIf([&](const QString& number) {
        return updates.IndexOfNumber(number, TUpdateKind::Prices) < 0 ||
               updates.IndexOfNumber(number, TUpdateKind::Data) >= 0;
    });
    config.Write(keys::InstalledPriceUpdates, prices);
}

void CorrectYears(const TArvConfig& config, TArvUpdates& updates)
{
    const TInstalledUpdates installed = ReadInstalledUpdates(config);
    TArvUpdateItem last = {.Number = {}, .CdId = {}};
    for (const QString& number : installed.prices)
        if (const QDate date = ReadDateOfPriceUpdate(config, number); date > last.Date.date())
            last = {.Number = number, .CdId = {}, .Date = date.startOfDay()};
    if (last.Date.isValid())
        updates.CorrectYears(last,
                             [&](const TArvUpdateItem& update) { return installed.HasAnother(update); });
}

QStringList RefuseTakenNumbers(const TArvConfig& config, TArvUpdates& updates)
{
    const TInstalledUpdates installed = ReadInstalledUpdates(config);
    QStringList numbers;
    for (TArvUpdateItem& update : updates.Items)
        if (update.Available && update.Kind == TUpdateKind::Data && installed.HasAnother(update) &&
            IsShownInCatalogue(update, config.GetCatalogIdentifier())) {
            update.Available = false;
            numbers += update.Number;
        }
    return numbers;
}

QStringList RefusePricesWithoutArchive(const TArvConfig& config, TArvUpdates& updates)
{
    const TInstalledUpdates installed = ReadInstalledUpdates(config);
    QStringList numbers;
    for (TArvUpdateItem& update : updates.Items)
        if (update.Available && update.Kind == TUpdateKind::Prices &&
            IsShownInCatalogue(update, config.GetCatalogIdentifier()) &&
            !std::ranges::all_of(NamesOf(update), IsPlainFileName)) {
            update.Available = false;
            if (!installed.Contains(update))
                numbers += update.Number;
        }
    return numbers;
}

// A price list that is issued anew replaces the corrections of the former one, which may still be offered.
static bool WasReplaced(const TArvConfig& config, const TArvUpdateItem& installed,
                        const TArvUpdateItem& other)
{
    const QDate date = ReadDateOfPriceUpdate(config, installed.Number);
    return other.Kind == TUpdateKind::Prices && date.isValid() && date < other.KnownDate();
}

static QList<TArvUpdateItem> AddInstalledBehind(TArvDbs& dbs, const TArvUpdates& updates,
                                                QList<TArvUpdateItem> chosen)
{
    const TArvConfig& config = dbs.GetConfig();
    TInstalledUpdates installed = ReadInstalledUpdates(config);
    const QStringList last = ReadLastUpdates(dbs);
    // When somebody else has installed the last one, he may have installed those before it, too.
    const auto isInstalled = [&](const TArvUpdateItem& update) {
        const bool hasPrices = update.Kind == TUpdateKind::Prices;
        const QString lastOfKind = last.value(int(hasPrices));
        const int index = lastOfKind.isEmpty() ? -1 : updates.IndexOfNumber(lastOfKind, update.Kind);
        return installed.Contains(update) || (index >= 0 && !installed.Of(hasPrices).contains(lastOfKind) &&
                                              !IsOlder(updates.Items[size_t(index)], update));
    };
    for (const TArvUpdateItem& update : updates.Items)
        if (update.Available && isInstalled(update) &&
            IsShownInCatalogue(update, config.GetCatalogIdentifier()) && !chosen.contains(update) &&
            std::ranges::any_of(chosen, [&](const TArvUpdateItem& other) {
                return other.Kind == update.Kind && IsSurelyNewer(update, other) &&
                       !WasReplaced(config, update, other) && !installed.HasAnother(other);
            })) {
            chosen += update;
            chosen.last().comesAgain = true;
        }
    return chosen;
}

static QList<TArvUpdateItem> FindOlderThanInstalled(TArvDbs& dbs, const TArvUpdates& updates,
                                                    const QList<TArvUpdateItem>& chosen)
{
    const TArvConfig& config = dbs.GetConfig();
    TInstalledUpdates installed = ReadInstalledUpdates(config);
    const QStringList ownData = installed.data;
    const QStringList last = ReadLastUpdates(dbs);
    installed.data += last.first();
    installed.prices += last.value(1);
    for (const TArvUpdateItem& update : chosen)  // comes again
        installed.Of(update.Kind == TUpdateKind::Prices).removeAll(update.Number);
    // A stick may hold nothing but what is new.
    const auto isBehindOneFromElsewhere = [&](const TArvUpdateItem& update) {
        return update.Kind == TUpdateKind::Data && std::ranges::any_of(ownData, [&](const QString& number) {
                   return updates.IndexOfNumber(number, TUpdateKind::Data) < 0 &&
                          installed.data.contains(number) && IsOlder(update, {.Number = number, .CdId = {}});
               });
    };
    QList<TArvUpdateItem> older;
    for (const TArvUpdateItem& update : chosen)
        if (!IsDatedPriceList(update) &&
            (isBehindOneFromElsewhere(update) ||
             std::ranges::any_of(updates.Items, [&](const TArvUpdateItem& other) {
                 return other.Kind == update.Kind && installed.Contains(other) &&
                        IsShownInCatalogue(other, config.GetCatalogIdentifier()) && IsOlder(update, other);
             })))
            older += update;
    return older;
}

QList<TArvUpdateItem> LeaveOutOlder(TArvDbs& dbs, const TArvUpdates& updates, QList<TArvUpdateItem> chosen)
{
    QList<TArvUpdateItem> wanted = chosen;
    chosen.removeIf([&](const TArvUpdateItem& update) {  // brings only its files
        return update.Kind == TUpdateKind::Data && IsUpdateOnServer(dbs, update.Number);
    });
    AskAboutOlder("!!Älter als bereits installierte Aktualisierungen: %s. Neuere Daten werden durch ältere "
                  "ersetzt. Trotzdem installieren?",
                  FindOlderThanInstalled(dbs, updates, chosen), wanted);
    chosen.removeIf([&](const TArvUpdateItem& update) { return !wanted.contains(update); });
    AskAboutOlder("!!Älter als der installierte Katalog: %s. Neuere Daten werden durch ältere ersetzt. "
                  "Trotzdem installieren?",
                  FindOlderThanCatalogue(dbs, chosen), wanted);
    return wanted;
}

QList<TArvUpdateItem> FindUpdatesToInstall(TArvDbs& dbs, const TArvUpdates& updates,
                                           QList<TArvUpdateItem> chosen)
{
    // Where the maker has used a number twice, the later update counts.
    chosen.removeIf([all = chosen](const TArvUpdateItem& update) {
        return std::ranges::any_of(all, [&](const TArvUpdateItem& other) {
            return other.Number == update.Number && other.Kind == update.Kind &&
                   other.KnownDate() > update.KnownDate();
        });
    });
    const QList<TArvUpdateItem> wanted =
        LeaveOutOlder(dbs, updates, AddInstalledBehind(dbs, updates, chosen));
    chosen.removeIf([&](const TArvUpdateItem& update) { return !wanted.contains(update); });
    return AddInstalledBehind(dbs, updates, chosen);
}

bool HasNewerLoadedPrices(TArvDbs& dbs, const QDate& date)
{
    if (date >= DateOfLoadedPrices(dbs))
        return false;
    const std::optional<int> rows = CountLoadedRows(dbs);
    return rows ? *rows > 0 : WerePricesLoaded(dbs);
}

bool MayReplaceNewerPrices(TArvDbs& dbs, const QList<TArvUpdateItem>& chosen)
{
    const QDate last = DateOfPricesInEffect(dbs);
    const bool comeAgain = std::ranges::any_of(chosen, [&](const TArvUpdateItem& update) {
        return IsDatedPriceList(update) && update.KnownDate() == last;
    });
    QStringList older;  // with the dates, as one of them may be a typing mistake
    bool areLoaded = false;
    for (const TArvUpdateItem& update : chosen) {
        if (!IsDatedPriceList(update))
            continue;
        const bool isBehindLoaded = HasNewerLoadedPrices(dbs, update.KnownDate());
        areLoaded |= isBehindLoaded;
        if (isBehindLoaded || (update.KnownDate() < last && !comeAgain))
            older += update.Number + " (" +
                     QLocale().toString(update.Date.date(), LocalDateFormat(QLocale())) + u')';
    }
    // What was loaded later isn't always newer: it may have been last year's list by mistake.
    const QString question = areLoaded
                                 ? QString("!!Seit diesen Preislisten wurden Preise von Hand geladen: %s. "
                                           "Die von Hand geladenen Preise ersetzen? Neuere Listen ersetzen "
                                           "sie in jedem Fall.")
                                 : QString("!!Älter als Preise, die schon installiert sind: %s. Die neueren "
                                           "Preise ersetzen? Für alle anderen Teile gelten in jedem Fall die "
                                           "Preise der Aktualisierung.");
    return !older.isEmpty() && TUserPrompts::Current().Ask(
                                   WideFormat(TranslateText(question), {older.join(", ")}),
                                   TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) == PromptYes;
}

void ForgetPricesOfEarlierList(TArvConfig& config, const TArvUpdates& updates)
{
    const QDate last = QDate::fromString(config.Read(keys::DateOfPrices), Qt::ISODate);
    const auto isNewer = [&](const TArvUpdateItem& update) {
        const QDate date = update.KnownDate();
        const QDate installed = ReadDateOfPriceUpdate(config, update.Number);
        // The correction of the list before this one may have made it later.
        const bool isSame = installed.isValid() && (installed == date || installed == update.Date.date());
        return update.Kind == TUpdateKind::Prices && last.isValid() && !isSame &&
               (installed.isValid() ? date >= last : date > last) &&
               IsShownInCatalogue(update, config.GetCatalogIdentifier());
    };
    QStringList prices = config.Read(keys::InstalledPriceUpdates);
    for (const TArvUpdateItem& update : updates.Items)
        if (isNewer(update) &&
            prices.removeIf([&](const QString& number) { return IsSameNumber(number, update.Number); }) > 0)
            WritePriceUpdates(config, prices);
}

QList<TChosenUpdate> PlanUpdates(const QList<TArvUpdateItem>& chosen, const QString& importFolder)
{
    QStringList folders;
    QHash<QString, TArvUpdateItem> updates;  // by folder
    for (const TArvUpdateItem& item : chosen) {
        std::ranges::for_each(NamesOf(item), CheckName);
        const bool isBesideData =
            item.Kind == TUpdateKind::Prices && chosen.contains({.Number = item.Number, .CdId = {}});
        const QString folder = item.Number + (isBesideData ? QString(" P") : QString());
        if (folders.contains(folder, Qt::CaseInsensitive))
            throw NqException(
                WideFormat(TranslateText("!!Die Aktualisierung %s ist mehrfach gewählt."), {item.Number}));
        folders += folder;
        updates[folder] = item;
    }
    SortStringsNatural(folders);
    QList<TChosenUpdate> plan;
    for (const QString& folder : folders) {
        const TArvUpdateItem& item = updates[folder];
        plan += {.number = item.Number,
                 .folder = importFolder + u'/' + folder,
                 .kind = item.Kind,
                 .archive = ArchiveOf(item),
                 .date = item.KnownDate(),
                 .comesAgain = item.comesAgain};
    }
    return plan;
}

bool IsWebPage(const QString& fileName)
{
    QByteArray start;
    TSourceFile(fileName).ReadBlock(start);
    start = start.left(200).toLower();
    const bool isText = !start.contains('\0');  // an archive may begin with a page of the catalogue's
    return isText && (start.contains("<!doctype html") || start.contains("<html"));
}

QString DescribeWebPage(const QString& expected)
{
    return WideFormat(
        TranslateText(
            "!!Statt %s ist eine Webseite gekommen. Vielleicht verlangt das Netz, etwa ein WLAN, "
            "eine Anmeldung. Bitte melden Sie sich im Browser an, und versuchen Sie es noch einmal."),
        {expected});
}

void EmptyUpdateFolder(const QString& folder)
{
    for (const QString& file : CollectFiles(folder, "*", TSearchMode::FullPathsInTree))
        if (!IsExtensionInList(QFileInfo(file).suffix(), {u"LOG"}))
            ForceDeleteFile(file, true);
    DeleteDirectoryTree(folder, false, true);
}

void ClearUpdateFolder(const QString& folder)
{
    const auto isOfUpdate = [](const QString& file) {
        return IsExtensionInList(QFileInfo(file).suffix(), {u"XML", u"TXT"});
    };
    if (std::ranges::any_of(CollectFiles(folder, "*", TSearchMode::FullPathsInTree), isOfUpdate))
        EmptyUpdateFolder(folder);
    else
        DeleteDirectoryTree(folder, false, true);
}

TNqWebCookies ParseCookies(const QString& text)
{
    TNqWebCookies cookies;
    for (const QString& part : text.split(u';', Qt::SkipEmptyParts))
        cookies.Add(TextBeforeChar(part, u'=').trimmed(), TextAfterChar(part, u'=').trimmed());
    return cookies;
}
