#include "viewer/data_location.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "database/catalogue_edition.h"
#include "database/installed_tables.h"
#include "database/price_marks.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "viewer/viewer_keys.h"

#include <QCryptographicHash>
#include <QScopeGuard>
#include <algorithm>

namespace {

const QStringList listsAndNotes = {BEST_H, BESTELL, NOTIZ};

QString UserFileIn(const QString& folder) { return ToDiskPath(folder + u'/' + userTablesFileName); }

bool HasLocalEngine(const TArvConfig& config) { return config.GetDatabaseType() == "ADSTABLE"; }

bool CanUseInPlace(const QString& folder)
{
    return CanWriteInDirectory(folder) && !IsFileWriteProtected(UserFileIn(folder));
}

// Copies the user's tables with their journals, which belong to them.
void CopyUserTables(const QString& fromFolder, const QString& localFolder)
{
    const TFoundFiles found =
        SearchFiles(fromFolder, userTablesFileName + u'*', TSearchMode::RelativePathsInFolder);
    if (!found.unreadableFolders.isEmpty())
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht gelesen werden"), {fromFolder}));
    for (const QString& name : found.files) {
        const QString copy = localFolder + u'/' + name;
        CopyFileIfChanged(fromFolder + u'/' + name, copy);
        QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);
    }
}

// The project that last used a folder of the user's, and when: a copy of his home may have other dates.
struct TLastUse
{
    QString project;  // empty in a folder that was made before they were noted
    QString time;

    bool IsOf(const TArvConfig& config) const
    {
        return project.isEmpty() || project == config.GetProjectFileName();
    }
};

QString TimeText(const QDateTime& time) { return time.toUTC().toString(Qt::ISODateWithMs); }

QString LastUseFileIn(const QString& folder) { return ToDiskPath(folder + "/CATALOGUE.mark"); }

TLastUse ReadLastUse(const QString& folder)
{
    const QString file = LastUseFileIn(folder);
    const QStringList lines =
        SafeFileExists(file) ? QString::fromUtf8(TSourceFile(file).readAll()).split(u'\n') : QStringList();
    return {lines.value(0), lines.value(1, TimeText(QFileInfo(UserFileIn(folder)).lastModified()))};
}

void NoteUse(const TArvConfig& config, const QString& folder)
{
    const QString use = config.GetProjectFileName() + u'\n' + TimeText(QDateTime::currentDateTime());
    WriteTextToFile(LastUseFileIn(folder), use.toUtf8());
}

// Editions of one installation may have different identifiers, and then each has a folder of its own for the
// same user. The one that was used last; none for a catalogue that nobody has installed. The installation may
// have been moved since, or lie elsewhere on a new computer.
QString FindFolderOfEarlierEdition(const TArvConfig& config)
{
    if (GetInstallationTime(config).isEmpty())
        return {};
    const QString base = config.Storage().GetUserConfigDir();
    QString newest;
    QString time;
    for (const QString& name : ListFolder(base, "*", QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString folder = base + u'/' + name + "/ARV1";
        const TLastUse use = ReadLastUse(folder);
        const bool isOurs = use.IsOf(config) || !SafeFileExists(use.project);
        if (isOurs && SafeFileExists(UserFileIn(folder)) && time < use.time) {
            newest = folder;
            time = use.time;
        }
    }
    return newest;
}

void OpenIn(TArvDbs& database, const QString& folder)
{
    database.GetConfig().SetLocalDatabaseDir(folder);
    database.CreateDriver(database.GetConfig().GetDatabaseType());
    database.GetDataBase().Connect({}, false);
}

bool HasListsOrNotes(TArvDbs& database)
{
    return std::ranges::any_of(listsAndNotes, [&](const QString& table) {
        return database.TableExists(table) && !database.IsTableEmpty(table);
    });
}

QString TextOfRow(const TArvDbsQuery& rows)
{
    QString text;
    for (int column = 0; column < rows.Columns().size(); ++column)
        text += rows.ReadQueryFieldByIndex(column) + u'\t';
    return text;
}

QSet<QString> ReadListsAndNotes(TArvDbs& database)
{
    QSet<QString> found;
    for (const QString& table : listsAndNotes)
        if (database.TableExists(table))
            for (TArvDbsQuery rows = database.OpenTable(table); !rows.Eof(); rows.Next())
                found += table + TextOfRow(rows);
    return found;
}

// A checksum of all prices, empty when there are none.
QByteArray FingerprintOfPrices(TArvDbs& database)
{
    if (!database.TableExists(PREISE) || database.IsTableEmpty(PREISE))
        return {};
    QCryptographicHash hash(QCryptographicHash::Sha256);
    for (TArvDbsQuery rows = database.OpenTable(PREISE); !rows.Eof(); rows.Next())
        hash.addData(WideToUtf8(TextOfRow(rows)));
    return hash.result().toHex();
}

QString PriceMarkIn(const QString& folder) { return ToDiskPath(folder + "/PREISE.mark"); }

bool IsAsInstalled(const TArvConfig& config, const QString& userFile)
{
    const QString log = QFileInfo(ToDiskPath(config.GetProjectFileName())).path() + "/Uninstall.log";
    return SafeFileExists(log) && AreTablesAsInstalled(TArvConfigXML(log), userFile);
}

// Who has lists, notes or imported prices in a folder of his own keeps them there when the catalogue can be
// written to later. Those that he has written in another installation, or from a disc, come first when
// nothing is written in this one that they don't hold.
bool HasOwnData(TArvConfig& config, const QString& catalogueFolder)
{
    const QString folder = ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()) + "/ARV1");
    if (config.Read(keys::DeleteLocalFiles) || !SafeFileExists(UserFileIn(folder)))
        return false;
    const auto takeBack =
        qScopeGuard([&, before = config.GetLocalDatabaseDir()] { config.SetLocalDatabaseDir(before); });
    bool isInUse = false;
    try {
        isInUse = ReadLastUse(folder).IsOf(config);
        TArvDbs own(config);
        OpenIn(own, folder);
        if (!isInUse) {
            if (IsAsInstalled(config, UserFileIn(catalogueFolder)))
                return HasListsOrNotes(own);
            TArvDbs here(config);
            OpenIn(here, catalogueFolder);
            const QSet<QString> rowsHere = ReadListsAndNotes(here);
            const QSet<QString> ownRows = ReadListsAndNotes(own);
            return ownRows.size() > rowsHere.size() && ownRows.contains(rowsHere);
        }
        const QString mark = PriceMarkIn(folder);
        return HasListsOrNotes(own) ||
               (SafeFileExists(mark) && TSourceFile(mark).readAll() != FingerprintOfPrices(own));
    } catch (const NqException& error) {
        LogFailure(error);
        return isInUse;  // opening it tells what is wrong with it
    }
}

int NumberOfPrices(const QByteArray& fingerprint) { return fingerprint.left(7).toInt(nullptr, 16) + 1; }

// Prices share their file with the notes, so its date says little about them. A mark beside the user's copy
// has the date of the catalogue's file as it was last seen, and the fingerprint of its prices: those that the
// user has imported stay until the catalogue, or another edition that he opens, really brings others.
//
// Lists and notes come along when the user has none here: he may have written them in the catalogue's file
// while he was allowed to.
void RefreshTables(TArvConfig& config, const QString& catalogueFolder, const QString& localFolder,
                   bool isNewCopy)
{
    const QFileInfo mark(PriceMarkIn(localFolder));
    const QByteArray marked = mark.exists() ? TSourceFile(mark.filePath()).readAll() : QByteArray();
    const int number = ReadPriceMarkOfFile(UserFileIn(localFolder), TPriceMark::Catalogue);
    const QDateTime date = QFileInfo(UserFileIn(catalogueFolder)).lastModified();
    // An edition that is installed later may be older, and some file systems count in steps of two seconds.
    const bool isSameFile = mark.exists() && std::abs(date.secsTo(mark.lastModified())) <= 2;
    if (!date.isValid() || (isSameFile && number == NumberOfPrices(marked)))
        return;
    const auto backToLocal = qScopeGuard([&] { config.SetLocalDatabaseDir(localFolder); });
    TArvDbs shipped(config);
    OpenIn(shipped, catalogueFolder);
    const QByteArray fingerprint = FingerprintOfPrices(shipped);
    TArvDbs local(config);
    OpenIn(local, localFolder);
    const bool isKnown =
        number == 0 ? mark.exists() && marked == fingerprint : number == NumberOfPrices(fingerprint);
    const bool isToTake = !isNewCopy && !isKnown && !fingerprint.isEmpty();
    if (isNewCopy || isToTake)
        config.Write(keys::OwnPricesWereReplaced, true);
    if (isToTake)
        local.CopyTableFrom(shipped, PREISE);
    if (!isNewCopy && !HasListsOrNotes(local) && HasListsOrNotes(shipped))
        for (const QString& table : listsAndNotes)
            local.CopyTableFrom(shipped, table);
    WritePriceMark(local, TPriceMark::Catalogue, NumberOfPrices(fingerprint));
    TTargetFile newMark(mark.filePath());
    newMark.Write(fingerprint);
    newMark.SetFileDate(date);
    newMark.Commit();
}

// Makes the languages that the installation and the catalogue suggest the user's own choice.
void AdoptLanguages(TArvConfig& config)
{
    TUpdateGuard batch(config);
    config.SetViewerLanguage(config.GetInstallViewerLanguage());
    config.SetDocumentLanguage(config.GetDocumentLanguage());
    config.SetDatabaseLanguage(config.GetDatabaseLanguage());
    batch.Commit();
}

// Copies the catalogue's tables into the new folder, or those that the user has written in an earlier
// edition; then returns the folder of that edition.
QString FillNewFolder(TArvConfig& config, const QString& catalogueFolder, const QString& localFolder,
                      bool isForThisRun)
{
    auto takeBack = qScopeGuard([&] { DeleteDirectoryTree(localFolder, true); });
    if (config.Storage().WasUserFileCreated())
        AdoptLanguages(config);
    const QString earlier = isForThisRun ? QString() : FindFolderOfEarlierEdition(config);
    CopyUserTables(earlier.isEmpty() ? catalogueFolder : earlier, localFolder);
    if (const QString mark = PriceMarkIn(earlier); !earlier.isEmpty() && SafeFileExists(mark))
        CopyFileIfChanged(mark, PriceMarkIn(localFolder));
    takeBack.dismiss();
    return earlier;
}

// Who has a damaged file deletes it, and gets the catalogue's anew. An empty one, such as a backup that was
// cut short, would count as a database without tables.
bool CopyMissingTables(const QString& catalogueFolder, const QString& localFolder)
{
    const QFileInfo file(UserFileIn(localFolder));
    const bool isMissing = !file.exists();
    if (isMissing)
        CopyUserTables(catalogueFolder, localFolder);
    else if (file.size() == 0)
        throw NqException(
            WideFormat(TranslateText("!!Die Datenbank %s kann nicht geöffnet werden."), {file.filePath()}) +
            "\r\n\r\n" +
            TranslateText(
                "!!Bitte prüfen Sie den Datenträger. Ist die Datei beschädigt, ersetzen Sie sie durch "
                "eine Sicherungskopie."));
    return isMissing;
}

struct TLocalFolder
{
    QString path;
    bool isNew;
};

// Creates the folder without looking for it first, so that two viewers that start together never both take it
// for new.
TLocalFolder MakeLocalFolder(const QString& base, bool isForThisRun)
{
    QDir().mkpath(base);
    for (int number = 1;; ++number) {
        const QString path = ToDiskPath(base + "/ARV" + QString::number(number));
        if (QDir().mkdir(path))
            return {path, true};
        if (!QFileInfo::exists(path))
            throw NqException(TranslateText("!!Der Ordner kann nicht angelegt werden:") + u' ' + path);
        if (!isForThisRun)
            return {path, false};
    }
}

}  // namespace

void TDataLocation::SetUpDataLocation(TArvConfig& config)
{
    const QString catalogueFolder =
        ExcludeTrailingSlash(config.GetLocalDatabaseDir(config.Read(keys::AdsTableDataFolder)));
    config.CdStart =
        config.Read(keys::CdStart) ||
        (HasLocalEngine(config) && (!CanUseInPlace(catalogueFolder) || HasOwnData(config, catalogueFolder)));
    if (!config.CdStart)
        return;

    const bool isForThisRun = config.Read(keys::DeleteLocalFiles);
    bool hasFolder = false;
    try {
        const QString base = ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()));
        // A viewer that starts beside this one must not open tables that are still being copied.
        const TFileLock lock(base + "/ARV", std::chrono::minutes(2));
        const TLocalFolder local = MakeLocalFolder(base, isForThisRun);
        const bool isCopyOfCatalogue =
            local.isNew ? FillNewFolder(config, catalogueFolder, local.path, isForThisRun).isEmpty()
                        : HasLocalEngine(config) && CopyMissingTables(catalogueFolder, local.path);
        config.SetLocalDatabaseDir(local.path);
        hasFolder = true;
        if (isForThisRun)
            m_folderOfThisRun = local.path;
        else
            NoteUse(config, local.path);
        if (!isForThisRun && HasLocalEngine(config))
            RefreshTables(config, catalogueFolder, local.path, isCopyOfCatalogue);
    } catch (const NqException& error) {
        const QString consequence =
            hasFolder ? TranslateText("!!Die neuen Preise des Katalogs konnten nicht übernommen werden.")
                      : TranslateText("!!Notizen und Bestellungen können nicht gespeichert werden.");
        TUserPrompts::Current().Tell(consequence + "\r\n\r\n" + TranslateText(error.Text()),
                                     TPromptKind::Warning);
    }
}

void TDataLocation::DeleteLocalFilesOnExit() { DeleteLocalFiles(std::exchange(m_folderOfThisRun, {})); }

void TDataLocation::DeleteLocalFiles(const QString& folder)
{
    if (folder.isEmpty())
        return;
    if (SafeFileExists(UserFileIn(folder)))
        DeleteDirectoryTree(folder, true);
    else
        QDir().rmdir(folder);  // an empty one, when the database never opened
}
