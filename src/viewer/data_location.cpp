#include "viewer/data_location.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "viewer/viewer_keys.h"

#include <QCryptographicHash>
#include <QScopeGuard>

namespace {

QString UserFileIn(const QString& folder) { return ToDiskPath(folder + u'/' + userTablesFileName); }

bool HasLocalEngine(const TArvConfig& config) { return config.GetDatabaseType() == "ADSTABLE"; }

bool CanUseInPlace(const QString& folder)
{
    return CanWriteInDirectory(folder) && !IsFileWriteProtected(UserFileIn(folder));
}

// Journals too: they belong to their file.
void CopyUserTables(const QString& catalogueFolder, const QString& localFolder)
{
    for (const QString& name : ListFolder(catalogueFolder, userTablesFileName + u'*')) {
        const QString copy = localFolder + u'/' + name;
        CopyFileIfChanged(catalogueFolder + u'/' + name, copy);
        QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);
    }
}

void OpenIn(TArvDbs& database, const QString& folder)
{
    database.GetConfig().SetLocalDatabaseDir(folder);
    database.CreateDriver(database.GetConfig().GetDatabaseType());
    database.GetDataBase().Connect({}, false);
}

// Empty without prices.
QByteArray FingerprintOfPrices(TArvDbs& database)
{
    if (!database.TableExists(PREISE) || database.IsTableEmpty(PREISE))
        return {};
    QCryptographicHash hash(QCryptographicHash::Sha256);
    for (TArvDbsQuery rows = database.OpenTable(PREISE); !rows.Eof(); rows.Next())
        for (int column = 0; column < rows.Columns().size(); ++column)
            hash.addData(WideToUtf8(rows.ReadQueryFieldByIndex(column) + u'\t'));
    return hash.result().toHex();
}

// Prices share their file with the notes, so its date says little about them. A mark beside the user's copy
// has the date of the catalogue's file as it was last seen, and the fingerprint of its prices: those that the
// user has imported stay until the catalogue really brings others.
void RefreshPrices(TArvConfig& config, const QString& catalogueFolder, const QString& localFolder,
                   bool isNewCopy)
{
    const QFileInfo mark(localFolder + "/PREISE.mark");
    const QDateTime date = QFileInfo(UserFileIn(catalogueFolder)).lastModified();
    if (!date.isValid() || date <= mark.lastModified())
        return;
    const auto backToLocal = qScopeGuard([&] { config.SetLocalDatabaseDir(localFolder); });
    TArvDbs shipped(config);
    OpenIn(shipped, catalogueFolder);
    const QByteArray fingerprint = FingerprintOfPrices(shipped);
    const bool isKnown =
        isNewCopy || (mark.exists() && TSourceFile(mark.filePath()).readAll() == fingerprint);
    if (!isKnown && !fingerprint.isEmpty()) {
        TArvDbs local(config);
        OpenIn(local, localFolder);
        local.CopyTableFrom(shipped, PREISE);
    }
    TTargetFile newMark(mark.filePath());
    newMark.Write(fingerprint);
    newMark.SetFileDate(date);
    newMark.Commit();
}

// What the installation and the catalogue suggest becomes the user's own choice.
void AdoptLanguages(TArvConfig& config)
{
    TUpdateGuard batch(config);
    config.SetViewerLanguage(config.GetInstallViewerLanguage());
    config.SetDocumentLanguage(config.GetDocumentLanguage());
    config.SetDatabaseLanguage(config.GetDatabaseLanguage());
    batch.Commit();
}

void FillNewFolder(TArvConfig& config, const QString& catalogueFolder, const QString& localFolder)
{
    auto takeBack = qScopeGuard([&] { DeleteDirectoryTree(localFolder, true); });
    if (config.Storage().WasUserFileCreated())
        AdoptLanguages(config);
    CopyUserTables(catalogueFolder, localFolder);
    takeBack.dismiss();
}

struct TLocalFolder
{
    QString path;
    bool isNew;
};

// Making it is the test, so two viewers that start together never take the same one for their own.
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
        config.Read(keys::CdStart) || (HasLocalEngine(config) && !CanUseInPlace(catalogueFolder));
    if (!config.CdStart)
        return;

    const bool isForThisRun = config.Read(keys::DeleteLocalFiles);
    bool hasFolder = false;
    try {
        const QString base = ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()));
        // A viewer that starts beside this one must not open tables that are still being copied.
        const TFileLock lock(base + "/ARV", std::chrono::minutes(2));
        const TLocalFolder local = MakeLocalFolder(base, isForThisRun);
        if (local.isNew)
            FillNewFolder(config, catalogueFolder, local.path);
        config.SetLocalDatabaseDir(local.path);
        hasFolder = true;
        if (isForThisRun)
            m_folderOfThisRun = local.path;
        else if (HasLocalEngine(config))
            RefreshPrices(config, catalogueFolder, local.path, local.isNew);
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
