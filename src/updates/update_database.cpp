#include "updates/update_database.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "search/document_index.h"
#include "updates/installed_updates.h"
#include "updates/price_updates_in_effect.h"
#include "updates/updates_keys.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

QString GetUserFolder(const TArvConfig& catalogue)
{
    return ToDiskPath(ExcludeTrailingSlash(catalogue.GetUpdateDir()));
}

void WriteSettings(TArvConfig& project, const QString& folder, const QString& edition,
                   const QString& language)
{
    TUpdateGuard batch(project);
    project.Write(keys::AdsTableDataFolder, folder + "/Data");
    project.Write(keys::AdsTableLocalFolder, folder + "/Data");
    project.Write(keys::PdfPath, folder + "/Doku");
    project.Write(keys::CdStart, false);
    project.Write(keys::CatalogueEdition, edition);
    project.Write(keys::DatabaseType, "ADSTABLE");
    project.Write(keys::ViewerLanguage, language);
    project.Write(keys::DatabaseLanguage, language);
    project.Write(keys::DocumentLanguage, language);
    batch.Commit();
}

// The stamp marks the rows that an update deletes. Old catalogues have none.
void AddChangeStamps(TArvConfig& project)
{
    TArvDataBaseDescription description = project.BuildDataBaseDescription();
    for (const TArvDataBaseTable& table : description.tables)
        if (!table.HasField(KATALOG::T_STAMP))
            description.AddField(table.Name(), {KATALOG::T_STAMP, 8});
    project.WriteDataBaseDescription(description);
}

bool IsDiscMissing(const TArvConfig& catalogue)
{
    return catalogue.IsDatabaseLocal() &&
           !QFileInfo::exists(ToDiskPath(catalogue.Read(keys::AdsTableDataFolder)));
}

bool IsInstalledAnew(const TArvConfig& catalogue, TArvDbs& dbs)
{
    const QStringList updated = catalogue.Read(keys::UpdatedCatalogue);
    return updated.value(0) == catalogue.GetCatalogIdentifier() &&
           updated.value(1) != GetInstallationTime(dbs);
}

// Others write to a server, too, and its backups come back. Older data can't tell whose prices are there.
// Tables beside the catalogue can do so once new prices have marked them. They may be a copy from before
// that: programs that note the date of the prices have always marked the tables as well.
bool CanTellOfPrices(const TArvConfig& catalogue, TArvDbs& dbs)
{
    if (!CanTellOfLastPrices(dbs))
        return false;
    const bool hasNewPrices =
        !catalogue.Read(keys::InstalledPriceUpdates).isEmpty() || catalogue.Read(keys::PricesWereLoaded);
    const auto wereMarked = [&] {
        return !dbs.ReadKeyValue(keys::LastPriceUpdate).isEmpty() ||
               !catalogue.Read(keys::DateOfPrices).isEmpty();
    };
    return !dbs.IsLocal() || (hasNewPrices && wereMarked());
}

// Prices have no database of their own: a catalogue that has been installed since brings its old ones, unless
// its maker has them kept. A copy of the user's own outlives that, and so do those on a server that is only
// repaired.
bool ArePricesReplaced(const TArvConfig& catalogue, TArvDbs& dbs)
{
    return ReadNumberOfLastPrices(dbs) == 0 &&
           (!catalogue.CdStart || catalogue.Read(keys::OwnPricesWereReplaced));
}

QStringList IdentityOf(const TArvConfig& catalogue, TArvDbs& dbs)
{
    return {catalogue.GetCatalogIdentifier(), GetInstallationTime(dbs)};
}

void AdoptCatalogue(TArvConfig& catalogue, TArvDbs& dbs)
{
    catalogue.Write(keys::UpdatedCatalogue, IdentityOf(catalogue, dbs));
}

// Also those in the user's own database when the present catalogue takes updates itself: a later one may not.
void DeleteUpdates(TArvConfig& catalogue, TArvDbs& dbs)
{
    const QString fileName = GetUpdateProjectFile(catalogue);
    if (!ForceDeleteFile(fileName, true) && SafeFileExists(fileName))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {fileName}));
    ForgetInstalledUpdates(catalogue, dbs);
    // Texts of old updates would hide those of the catalogue.
    DeleteDirectoryTree(GetUpdateIndexFolder(catalogue), true);
    DeleteDirectoryTree(GetUserFolder(catalogue) + "/Data", false);
}

bool MayBeMadeAnew()
{
    TUserPrompts& prompts = TUserPrompts::Current();
    const QString question =
        TranslateText("!!Unterschiedliche Datenbankversion zwischen CD und Aktualisierungsdatenbank!") +
        "\r\n" + TranslateText("!!Soll die Datenbank jetzt erzeugt werden?");
    return prompts.Ask(question, TPromptKind::Error, PromptYes | PromptNo, PromptYes) == PromptYes &&
           prompts.Ask("!!Die Daten der Datenbank werden gelöscht, möchten Sie fortfahren?",
                       TPromptKind::Information, PromptOk | PromptCancel, PromptCancel) == PromptOk;
}

// Others who share the prices may have replaced them, or a backup. Without stamps, only the catalogue's
// prices are known to have done so.
bool AreLoadedPricesReplaced(TArvDbs& catalogue, bool areReplaced)
{
    TArvConfig& config = catalogue.GetConfig();
    if (!config.Read(keys::PricesWereLoaded))
        return false;
    const int known = config.Read(keys::RowsOfLoadedPrices);
    const std::optional<int> rows = CountOwnLoadedPrices(catalogue);
    if (known == 0 || !rows)
        return areReplaced;
    if (*rows > known)
        config.Write(keys::RowsOfLoadedPrices, *rows);
    return *rows < known;
}

// Newer than the last update. The prices that the catalogue had before that don't count, whatever their day:
// the user has replaced them on purpose, and the same ones may be back.
bool HasNewerPrices(const TArvConfig& catalogue, TArvDbs& dbs)
{
    const QDate dateOfLast = QDate::fromString(catalogue.Read(keys::DateOfPrices), Qt::ISODate);
    const QDate updated = DateFromYyyymmdd(catalogue.Read(keys::UpdatedCatalogue).value(1));
    return dateOfLast.isValid() && dbs.FieldExists(PREISE, PREISE::T_STAMP) &&
           HasRowsSince(dbs, PREISE, updated.isValid() ? std::max(dateOfLast, updated) : dateOfLast);
}

void TellLostPriceUpdates(QStringList lost, const QStringList& inEffect)
{
    lost.removeAll({});  // older programs have listed the catalogue's own prices so
    lost.removeIf([&](const QString& number) { return inEffect.contains(number); });
    SortStringsNatural(lost);
    const auto isLater = [&](const QString& number) { return IsLowerNumber(lost.constLast(), number); };
    if (lost.isEmpty() || std::ranges::any_of(inEffect, isLater))
        return;
    TUserPrompts::Current().Tell(
        WideFormat(TranslateText("!!Ihre letzten Preisaktualisierungen sind nicht mehr in Kraft. Wenn es "
                                 "keine neueren gibt, installieren Sie diese bitte unter „Aktualisierung“ "
                                 "noch einmal: %s"),
                   {lost.join(", ")}),
        TPromptKind::Information);
}

}  // namespace

bool HasRowsSince(TArvDbs& dbs, const QString& table, const QDate& date,
                  const std::function<bool(const QString& stamp)>& counts)
{
    const QString country = table == PREISE ? dbs.GetPriceCountry() : QString();
    const auto endOf = [&](const QDate& day) {
        TArvKey key;
        if (!country.isEmpty() && dbs.FieldExists(PREISE, PREISE::P_IDKEY))
            key.push_back({PREISE::P_IDKEY, country});
        key.push_back({KATALOG::T_STAMP, DateTimeToHexStamp(day.endOfDay())});
        return key;
    };
    if (!dbs.TableExists(table) || !dbs.FieldExists(table, KATALOG::T_STAMP))
        return dbs.TableExists(table);
    TArvDbsQuery rows =
        dbs.OpenRangeQuery(table, endOf(date), endOf(QDate::currentDate()), {}, counts ? 0 : 1);
    while (counts && !rows.Eof() && !counts(rows.ReadQueryRecord().GetValue(KATALOG::T_STAMP)))
        rows.Next();
    return !rows.Eof();
}

bool HasSeparateUpdateDatabase(const TArvConfig& catalogue)
{
    return !catalogue.Read(keys::UpdatesMainDatabase);
}

QString GetUpdateProjectFile(const TArvConfig& catalogue)
{
    return ToDiskPath(GetUserFolder(catalogue) + u'/' + updateProjectName);
}

QString GetDocumentFolder(const TArvConfig& catalogue)
{
    const QString folder = catalogue.GetPdfPath();
    return ToDiskPath(ExcludeTrailingSlash(folder.isEmpty() ? catalogue.FolderOfKey({}) : folder));
}

QString GetUpdateDocumentFolder(const TArvConfig& catalogue)
{
    return HasSeparateUpdateDatabase(catalogue) ? ToDiskPath(GetUserFolder(catalogue) + "/Doku")
                                                : GetDocumentFolder(catalogue);
}

void WritePriceUpdates(TArvConfig& catalogue, const QStringList& inEffect)
{
    WriteInstalledUpdates(catalogue, {ReadInstalledUpdates(catalogue).data, inEffect});
}

// A new edition brings its own price list, and its installer moves the one that lay in that place. The user
// has loaded that one if he did so before the edition came, and nobody has told him yet that it was replaced.
static QString FindMovedPriceFile(const TArvConfig& catalogue)
{
    const QString day = catalogue.Read(keys::OwnLoadedPrices).section(u' ', 0, 0);
    const QDateTime edition = GetDateOfInstallation(catalogue);
    if (!catalogue.Read(keys::PricesWereLoaded) ||
        (edition.isValid() && QDate::fromString(day, Qt::ISODate) > edition.date()))
        return {};
    const QString folder = QFileInfo(ToDiskPath(catalogue.GetProjectFileName())).path();
    const QString loaded = ToDiskPath(catalogue.Read(keys::LastPriceFile));
    if (!IsInside(folder, loaded))
        return {};
    const QFileInfo place(folder + "/Backup/" + QDir(folder).relativeFilePath(loaded));
    QStringList names = ListFolder(place.path(), place.fileName() + u'*');
    names.sort();  // the later ones end with their date
    return names.isEmpty() ? QString() : place.path() + u'/' + names.last();
}

void TellLoadedPricesReplaced(TArvConfig& catalogue)
{
    QString message =
        TranslateText("!!Preise, die von Hand geladen wurden, sind durch andere ersetzt worden. "
                      "Wenn es Ihre eigenen sind, laden Sie die Preisliste bitte noch einmal. Eine Liste des "
                      "Herstellers kann inzwischen veraltet sein.");
    if (const QString moved = FindMovedPriceFile(catalogue); !moved.isEmpty())
        message +=
            "\r\n\r\n" + WideFormat(TranslateText("!!Die frühere Preisliste liegt jetzt hier: %s"), {moved});
    TUserPrompts::Current().Tell(message, TPromptKind::Information);
    catalogue.Write(keys::PricesWereLoaded, false);  // now that he has read it
}

void NoteRowsOfLoadedPrices(TArvDbs& catalogue)
{
    TArvConfig& config = catalogue.GetConfig();
    const int rows = CountOwnLoadedPrices(catalogue).value_or(0);
    config.Write(keys::PricesWereLoaded, rows > 0);
    config.Write(keys::RowsOfLoadedPrices, rows);
}

void TellSomeLoadedPricesReplaced(TArvDbs& catalogue)
{
    TellLoadedPricesReplaced(catalogue.GetConfig());
    NoteRowsOfLoadedPrices(catalogue);
}

void ForgetReplacedPrices(TArvConfig& catalogue, TArvDbs& dbs, bool isOtherCatalogue)
{
    const bool canTell = catalogue.CdStart || CanTellOfPrices(catalogue, dbs) || isOtherCatalogue ||
                         IsInstalledAnew(catalogue, dbs);
    const bool areReplaced = canTell && ArePricesReplaced(catalogue, dbs);
    const bool areLoadedGone = AreLoadedPricesReplaced(dbs, areReplaced);
    if (areLoadedGone)
        TellSomeLoadedPricesReplaced(dbs);
    if (!canTell)
        return;
    const QStringList listed = catalogue.Read(keys::InstalledPriceUpdates);
    const QStringList inEffect = FollowPrices(dbs, areReplaced, IsInstalledAnew(catalogue, dbs));
    // Of another one, all updates are told about.
    if (!areLoadedGone && inEffect != listed && !isOtherCatalogue && !HasNewerPrices(catalogue, dbs))
        TellLostPriceUpdates(listed, inEffect);
    TUpdateGuard batch(catalogue);
    if (areLoadedGone || inEffect != listed) {
        WritePriceUpdates(catalogue, inEffect);
        if (areReplaced) {
            catalogue.Write(keys::DateOfPrices, dbs.ReadKeyValue(keys::DateOfLastPrices));
            catalogue.Write(keys::OwnLoadedPrices, dbs.ReadKeyValue(keys::LoadedPrices));
        }
        AdoptCatalogue(catalogue, dbs);
    }
    if (catalogue.Read(keys::OwnPricesWereReplaced))  // the user has read what has become of his own
        catalogue.Write(keys::OwnPricesWereReplaced, false);
    batch.Commit();
}

// In a database of their own, the updates outlive a catalogue that is installed once more. Several catalogues
// may share the user's settings.
bool UpdatesBelongToCatalogue(const TArvConfig& catalogue, TArvDbs& dbs)
{
    if (HasSeparateUpdateDatabase(catalogue)) {
        TArvConfig project;
        const QString fileName = GetUpdateProjectFile(catalogue);
        return IsDiscMissing(catalogue) || !SafeFileExists(fileName) || !project.OpenProjectFile(fileName) ||
               IsSameEdition(project.Read(keys::CatalogueEdition), GetCatalogueEdition(dbs));
    }
    const QString installed = GetInstallationTime(dbs);
    const QStringList updated = catalogue.Read(keys::UpdatedCatalogue);
    return updated.isEmpty()
               ? installed.isEmpty()
               : updated[0] != catalogue.GetCatalogIdentifier() || updated.value(1) == installed;
}

bool HasCatalogueOfUpdates(const TArvConfig& catalogue, TArvDbs& dbs)
{
    return catalogue.Read(keys::UpdatedCatalogue) == IdentityOf(catalogue, dbs) &&
           UpdatesBelongToCatalogue(catalogue, dbs);
}

void RemoveUpdatesOfOtherCatalogue(TArvConfig& catalogue, TArvDbs& dbs)
{
    const qsizetype countBefore = catalogue.Read(keys::InstalledUpdates).size();
    const bool isOther = !UpdatesBelongToCatalogue(catalogue, dbs);
    ForgetReplacedPrices(catalogue, dbs, isOther);
    if (!isOther)
        return;
    dbs.AttachUpdateDataBase(nullptr);
    DeleteUpdates(catalogue, dbs);
    if (HasSeparateUpdateDatabase(catalogue))
        DeleteDirectoryTree(GetUpdateDocumentFolder(catalogue), false);
    if (catalogue.Read(keys::InstalledUpdates).size() < countBefore)
        TUserPrompts::Current().Tell(
            "!!Der Katalog wurde neu installiert. Die bisherigen Aktualisierungen gehören nicht zu ihm und "
            "wurden entfernt. Bitte prüfen Sie, ob es neue gibt.",
            TPromptKind::Information);
}

// One that is noted may have been installed anew since the update was written, or earlier ones. The next
// start finds out.
void NoteUpdatedCatalogue(TArvConfig& catalogue, TArvDbs& dbs)
{
    if (catalogue.Read(keys::UpdatedCatalogue).value(0) != catalogue.GetCatalogIdentifier())
        AdoptCatalogue(catalogue, dbs);
}

void ForgetInstalledUpdates(TArvConfig& catalogue, TArvDbs& dbs)
{
    TUpdateGuard batch(catalogue);
    catalogue.Write(keys::InstalledUpdates, catalogue.Read(keys::InstalledPriceUpdates));
    catalogue.Write(keys::UpdateIsNew, true);
    AdoptCatalogue(catalogue, dbs);
    batch.Commit();
}

void ForgetNewerUpdates(TArvConfig& catalogue, const QString& number, bool ofPrices)
{
    TInstalledUpdates installed = ReadInstalledUpdates(catalogue);
    QStringList& ofKind = installed.Of(ofPrices);
    const qsizetype count = ofKind.size();
    if (ofPrices)
        ofKind = WithoutNewerPrices(catalogue, ofKind, number);
    else
        ofKind.removeIf([&](const QString& other) { return IsLowerNumber(number, other); });
    if (ofKind.size() < count)
        WriteInstalledUpdates(catalogue, installed);
}

void NoteLastData(TArvDbs& catalogue, const QString& number)
{
    catalogue.WriteKeyValue(keys::LastDataUpdate, number);
}

void NoteListBehindLoaded(TArvConfig& catalogue, const QString& number, bool isBehind)
{
    QStringList lists;  // one that is in effect ends what was decided about the others
    if (isBehind) {
        lists = catalogue.Read(keys::PriceListsBehindLoaded);
        lists.removeIf([&](const QString& other) { return IsSameNumber(other, number); });
        lists += number;
    }
    catalogue.Write(keys::PriceListsBehindLoaded, lists);
}

void NoteLoadedPrices(TArvDbs& catalogue)
{
    TArvConfig& config = catalogue.GetConfig();
    TUpdateGuard batch(config);
    // They may have been loaded by mistake. So the lists whose prices they have replaced can be installed
    // again, but for those where the user has said that the loaded prices stay.
    if (!WerePricesLoaded(catalogue)) {  // the user wanted the catalogue's own prices back
        config.Write(keys::PriceListsBehindLoaded, {});
        WritePriceUpdates(config, {});
    } else if (AreUpdatesReplacedByHand(catalogue)) {
        WritePriceUpdates(config, WithoutReplacedByHand(config, config.Read(keys::InstalledPriceUpdates)));
    }
    NoteRowsOfLoadedPrices(catalogue);
    if (!HasOnlyCataloguePrices(catalogue))  // also where nobody can count them
        config.Write(keys::PricesWereLoaded, true);
    NoteUpdatedCatalogue(config, catalogue);
    batch.Commit();
}

QStringList ReadLastUpdates(TArvDbs& catalogue)
{
    QStringList numbers = {catalogue.ReadKeyValue(keys::LastDataUpdate)};
    if (!catalogue.GetConfig().CdStart)
        numbers += catalogue.ReadKeyValue(keys::LastPriceUpdate);
    return numbers;
}

void ForgetUpdatesReplacedByOthers(TArvDbs& catalogue)
{
    TArvConfig& config = catalogue.GetConfig();
    const QString last = catalogue.ReadKeyValue(keys::LastDataUpdate);
    if (!HasSeparateUpdateDatabase(config) && !last.isEmpty())
        ForgetNewerUpdates(config, last, false);
    if (config.CdStart || catalogue.ReadKeyValue(keys::LastPriceUpdate).isEmpty())
        return;
    const QStringList listed = config.Read(keys::InstalledPriceUpdates);
    if (const QStringList inEffect = WithoutOfferedAgain(catalogue, listed); inEffect != listed)
        WritePriceUpdates(config, inEffect);
}

bool PrepareUpdateDatabase(TArvConfig& catalogue, TArvDbs& dbs)
{
    if (!catalogue.Read(keys::WithUpdates) || !HasSeparateUpdateDatabase(catalogue))
        return false;
    const QString fileName = GetUpdateProjectFile(catalogue);
    if (SafeFileExists(fileName)) {
        TArvConfig project;
        if (project.OpenProjectFile(fileName) && project.GetDataVersion() == catalogue.GetDataVersion())
            return true;
        if (!MayBeMadeAnew())
            return false;
    }
    CreateUpdateProject(catalogue, dbs);
    return true;
}

// The project file gets its final name when the database is complete.
void CreateUpdateProject(TArvConfig& catalogue, TArvDbs& dbs)
{
    dbs.AttachUpdateDataBase(nullptr);
    const QString fileName = GetUpdateProjectFile(catalogue);
    const QString folder = GetUserFolder(catalogue);
    const QString newFile = folder + "/Arv_up.new";
    QDir().mkpath(folder + "/Doku");
    DeleteUpdates(catalogue, dbs);
    QFile::remove(newFile);
    CopyFileIfChanged(catalogue.GetProjectFileName(), newFile);
    // The original on a disc is read-only.
    QFile::setPermissions(newFile, QFile::ReadOwner | QFile::WriteOwner);
    {
        TArvConfig project;
        if (!project.OpenProjectFile(newFile))
            throw NqException(WideFormat(TranslateText("!!Fehler in Updatedatei: %s"), {newFile}));
        WriteSettings(project, folder, GetCatalogueEdition(dbs), catalogue.GetInstallLanguage());
        if (catalogue.GetDataVersion() < firstWith::ChangeStamps)
            AddChangeStamps(project);
        TArvDbs database(project);
        if (!database.CreateDataBase(catalogue.GetDataVersion()))
            throw NqException("!!Es gibt keine Datenbank, in die Aktualisierungen importiert werden können.");
    }
    if (!QFile::rename(newFile, fileName))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {fileName}));
}

TUpdateTarget::TUpdateTarget(TArvConfig& catalogue, const TLogin& login)
{
    if (HasSeparateUpdateDatabase(catalogue)) {
        m_project = std::make_unique<TArvConfig>();
        const QString fileName = GetUpdateProjectFile(catalogue);
        if (SafeFileExists(fileName) && m_project->OpenProjectFile(fileName))
            m_dbs = std::make_unique<TArvDbs>(*m_project);
    } else {
        m_dbs = std::make_unique<TArvDbs>(catalogue);
        m_dbs->SetLogin(login);
    }
    if (m_dbs)
        m_dbs->SetConnected(true);
    if (!m_dbs || !m_dbs->IsConnected())
        throw NqException("!!Es gibt keine Datenbank, in die Aktualisierungen importiert werden können.");
}
