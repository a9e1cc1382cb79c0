#include "installer/setup/install_work.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_edition.h"
#include "database/installed_tables.h"
#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/file_of_user.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/quotes_in_place.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/system_queries.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <QSet>

using namespace std::chrono_literals;

namespace {

const QString fileIsInUse = "!!Datei wird evt. von einem anderen Programm benutzt.";
const QString accessIsDenied =
    "!!Diese Datei kann nicht ersetzt werden. Bitte prüfen Sie die Zugriffsrechte der Datei und ihres "
    "Ordners.";
const QString diskIsFull = "!!Auf dem Datenträger ist kein Platz für diese Datei.";

// Stores the paths relative to the installation folder, which is where the project file will lie in the end.
void WriteViewerPaths(const QString& projectFile, const QString& installFolder, const QString& localFolder)
{
    TArvConfig project;
    if (!project.OpenProjectFile(projectFile))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + projectFile);
    project.Storage().SetBasePath(installFolder);
    TUpdateGuard batch(project);
    project.Write(keys::CdStart, false);
    project.Write(keys::AdsTableLocalFolder, localFolder);
    batch.Commit();
}

// The same for all paths that lead to a file, through links and in any letter case.
QString NameOf(const QString& path)
{
    const QFileInfo file(path);
    if (file.exists())
        return WideUpperCase(file.canonicalFilePath());
    const QString folder = file.dir().canonicalPath();  // empty for a missing one
    return WideUpperCase(folder.isEmpty() ? path : folder + u'/' + file.fileName());
}

// Throws what would fail later, when other files have taken their places.
void CheckReplaceable(const QString& path) { const TInstalledFile neverCommitted(path); }

}  // namespace

TInstallWork::TInstallWork(TInstCfgList& parameters, const TArvConfig& config)
    : m_parameters(parameters),
      m_config(config)
{}

bool TInstallWork::Run()
{
    const TSharedFiles shared(m_parameters);
    m_kind = Kind();
    m_userTables.emplace(m_parameters.InstallFolder());
    m_isUpdate = !m_kind.isDovrel && m_parameters.IsUpdate();
    m_hasBegun = Prepare();
    if (m_hasBegun) {
        FindPlaces();
        CopyFiles();
        m_parameters.SetInstallParam(params::IncompleteDocuments, m_incompleteDocuments.join(u'|'));
        m_hasReplacedProject = !IsStopped() && ReplaceEdition();
        m_hasBroughtAll = m_hasReplacedProject && !HasFailures();
        if (HasCatalogue() && QFile::remove(m_catalogue.place))  // it still waits there
            RemoveEmptyFolders({m_catalogue.path});
        if (m_hasReplacedProject && m_parameters.IsOn(params::UseLocalPath))
            SetPersonalDirIfChanged(m_parameters.PersonalFolder(), true);
        if (m_hasReplacedProject)
            CleanUp();
        else
            BringBackEarlierFiles();
        if (!IsStopped())
            RegisterControlLibraries();
    }
    if (m_isAborted) {
        m_failures.Add(AbortedObject(), m_kind.abortMessage);
        m_parameters.SetFlag(params::InstError, true);
    }
    m_userTables->DeleteWorkFolder();  // the log needs its room on a full disk
    WriteLog();
    m_serverLogin = m_userTables->ServerLogin();
    m_userTables.reset();  // viewers can open the catalogue again
    return !m_parameters.IsOn(params::InstError);
}

void TInstallWork::ReadEarlierLog()
{
    const auto log = OpenInstallLog(m_parameters.InstallLogFile(), Qt::CaseInsensitive);
    if (!log)
        return;
    m_earlierFiles = ReadInstalledFiles(*log, m_parameters.InstallFolder());
    for (const QString& path : std::as_const(m_earlierFiles))
        m_namesOfEarlierFiles += NameOf(path);
    m_earlierPriceFiles = ReadInstallLogList(*log, logPriceFiles);
    m_emptyFolders = ReadInstallLogList(*log, logEmptyFolders);
    m_hasOnlyInstalledTables = AreTablesAsInstalled(*log, m_userTables->UserFile());
    if (!IsOnServer(ProjectFile()))  // else the move has ended
        m_former = ReadFormerProject(*log, m_userTables->UserFile());
}

// False when the installation can't begin. Then nothing has changed.
bool TInstallWork::Prepare()
{
    const QString folder = m_parameters.InstallFolder();
    if (!MakeInstalledFolder(folder)) {
        Fail(folder, "!!Verzeichnis konnte nicht angelegt werden");
        return false;
    }
    m_lock.emplace(m_parameters.InInstallFolder("Install"), 0ms);
    if (!m_lock->IsLocked()) {
        Fail(folder, "!!In diesem Verzeichnis wird gerade installiert.");
        return false;
    }
    if (!m_kind.isDovrel && !LockCatalogue())
        return false;
    ReadEarlierLog();  // the user may write notes until he closes the viewer
    if (!m_kind.isDovrel &&
        !(AreDisksConnected() && MakeRoomForCatalogue() && CheckUserFile() && SaveUserTables()))
        return false;
    m_hasOnlyInstalledTables |= m_savedTables.isEmpty();
    if (m_isUpdate && !m_parameters.IsBesideMedium())
        BackUpProject();
    if (m_isUpdate || m_kind.cleansNewFolders)
        m_filesInBackup = MoveListedFilesToBackup(m_parameters, params::BackupList);
    return true;
}

void TInstallWork::CleanUp()
{
    QFile::remove(m_userTables->ProjectOfRemoved());
    for (const TMovedFile& file : std::as_const(m_filesInBackup))
        if (HaveSameBytes(file.backup, file.place) && QFile::remove(file.backup))
            QDir().rmpath(QFileInfo(file.backup).path());
    // Where no earlier installation lies, the names on the black list can only be the user's own.
    if (!m_earlierFiles.isEmpty()) {
        m_filesInBackup += MoveListedFilesToBackup(m_parameters, params::BlackList);
        m_filesInBackup += RemoveListedFolders(m_parameters, params::BlackList, m_earlierFiles);
    }
    QStringList places;
    for (const TMovedFile& file : std::as_const(m_filesInBackup))
        places += file.place;
    RemoveEmptyFolders(places);
}

// An earlier edition that stays has no use for documents that only the new one has. Nor has a full disk,
// where there would be no room for the log that the uninstaller needs.
void TInstallWork::BringBackEarlierFiles()
{
    const bool takesBack = IsStopped() && (m_isUpdate || m_hasFilledDisk);
    const QStringList unneeded = takesBack ? m_newFiles : QStringList();
    for (const QString& path : unneeded)
        QFile::remove(path);
    for (const TMovedFile& file : std::as_const(m_filesInBackup))
        if (QFile::rename(file.backup, file.place))  // unless a new one is there
            QDir().rmpath(QFileInfo(file.backup).path());
    RemoveEmptyFolders(unneeded);
    const QSet<QString> removed(unneeded.begin(), unneeded.end());
    m_installedFiles.removeIf([&](const QString& path) { return removed.contains(path); });
}

// Copies the old project file, for a user who wants to go back. While a move to a server is pending, the
// project before it still counts. A copy of the same day stays: after a second attempt, the project in place
// is that of the first one.
void TInstallWork::BackUpProject()
{
    if (!SafeFileExists(ProjectFile()))
        return;
    const QString name = m_parameters.InInstallFolder("Arv_" + QDate::currentDate().toString("yyyyMMdd"));
    QString copy = name + ".~wk";
    for (int number = 2; SafeFileExists(copy) && !HaveSameBytes(copy, ProjectFile()); ++number)
        copy = name + u'(' + QString::number(number) + ").~wk";
    try {
        CopyInstalledFile(ProjectFile(), copy);
        LogFile(copy);
        m_parameters.SetInstallParam(params::FormerProject,
                                     m_former.fileName.isEmpty() ? copy : m_former.fileName);
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

// From here on, nothing but the log tells where the notes and orders are that others go on writing.
void TInstallWork::NoteServerOfTables()
{
    const QString project = m_parameters.Value(params::FormerProject);
    const bool willMove = m_parameters.IsNetworkMode();
    // What the user has written after a move that failed is still to be sent there.
    if ((willMove && m_former.isCopyChanged) || !IsOnServer(project))
        return;
    try {
        TArvConfigXML log(m_parameters.InstallLogFile());
        NoteFormerProject(log, project, m_userTables->UserFile(), willMove);
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

bool TInstallWork::LockCatalogue()
{
    if (m_userTables->LockCatalogueWhenClosed(ProjectFile()))
        return true;
    const QString installed = m_parameters.InInstallFolder("DATA/" + catalogueFileName);
    Fail(SafeFileExists(installed) ? installed : ProjectFile(), fileIsInUse);
    return false;
}

// A folder that an earlier installation has filled is empty while the disk or share is away that is mounted
// there. What comes into it now is hidden later, by the old prices or the old catalogue.
bool TInstallWork::AreDisksConnected()
{
    if (!SafeFileExists(ProjectFile()))  // somebody has begun to remove the installation
        return true;
    QStringList files = {m_userTables->UserFile()};
    if (!IsOnServer(ProjectFile()))
        files += m_parameters.InInstallFolder("DATA/" + catalogueFileName);
    for (const QString& file : std::as_const(files)) {
        const QDir folder = QFileInfo(file).dir();
        if (!m_namesOfEarlierFiles.contains(NameOf(file)) || !folder.exists() ||
            !folder.isEmpty(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot))
            continue;
        const QString question = WideFormat(
            TranslateText("!!Der Ordner %s ist leer. Liegt sein Inhalt auf einem Netzlaufwerk oder "
                          "einem anderen Datenträger, verbinden Sie diesen bitte zuerst. Möchten "
                          "Sie trotzdem in den leeren Ordner installieren?"),
            {folder.path()});
        if (TUserPrompts::Current().Ask(question, TPromptKind::Warning, PromptYes | PromptNo, PromptNo) ==
            PromptYes)
            continue;
        FailToRead(file);
        return false;
    }
    return true;
}

bool TInstallWork::MakeRoomForCatalogue()
{
    try {
        MoveQuotesAside(m_parameters);
        return true;
    } catch (const NqException& error) {
        FailToWrite(m_parameters.InInstallFolder("DATA/" + catalogueFileName), error);
        return false;
    }
}

// Found out later, it would leave the new catalogue with the old prices.
bool TInstallWork::CheckUserFile()
{
    if (m_userTables->CanReplaceUserFile())
        return true;
    Fail(m_userTables->UserFile(), accessIsDenied);
    return false;
}

void TInstallWork::FindPlaces()
{
    if (m_kind.isDovrel)
        return;
    for (const TWaitingFile& file : {TWaitingFile{ProjectFile(), NewProjectFile()},
                                     TWaitingFile{m_userTables->UserFile(), m_userTables->NewUserFile()}})
        m_places.insert(WideUpperCase(file.path), file);
}

bool TInstallWork::IsCatalogue(const QString& path) const
{
    return path.endsWith(u'/' + catalogueFileName, Qt::CaseInsensitive) &&
           WideUpperCase(path) == WideUpperCase(m_parameters.InInstallFolder("DATA/" + catalogueFileName));
}

// The catalogue, its projects and the user's tables belong together: they take their places when all files
// are there. The catalogue waits beside its place, which may be on a larger disk.
TInstallWork::TWaitingFile TInstallWork::PlaceOf(const QString& target) const
{
    const QFileInfo file(target);
    if (m_kind.isDovrel)
        return {target, target};
    if (IsCatalogue(target))
        return {target, file.path() + "/~Katalog.neu"};
    const bool isProject = IsExtensionInList(ExtractExtNoDot(target), {u"NQK"}) &&
                           file.path() == QFileInfo(ProjectFile()).path();
    const QString place = isProject ? QFileInfo(NewProjectFile()).path() + u'/' + file.fileName() : target;
    return m_places.value(WideUpperCase(target), {target, place});
}

void TInstallWork::InstallFile(const QString& target,
                               const std::function<bool(const TInstallTarget& place)>& write)
{
    const auto [path, place] = PlaceOf(target);
    // Notes and orders in dBASE files can't be moved into the new files, so the old ones stay.
    if (!m_kind.isDovrel && IsExtensionInList(ExtractExtNoDot(path), {u"DBF", u"DBT", u"NTX"}) &&
        TUserTables::IsTableFile(path, {NOTIZ, BEST_H, BESTELL}) && SafeFileExists(path)) {
        LogFile(path);
        return;
    }
    const bool waits = place != path;
    bool isWritten = false;
    const auto leaveNoFolder = qScopeGuard([&] {
        if (!isWritten)
            RemoveEmptyFolders({path});
    });
    try {
        if (!SafeFileExists(path)) {
            NoteEmptyFolder(path);
            if (!waits)
                m_newFiles += path;
        } else if (waits) {
            CheckReplaceable(path);
        }
        const bool isOfUser = !waits && MayBelongToUser(path);
        TFileOfUser old(isOfUser ? path : QString());
        TInstallTarget file = place;
        if (NeedsMark() && !waits && !isOfUser &&
            path != m_parameters.InInstallFolder(m_parameters.Value(params::UninstFileName)))
            file.beforeChange = [this] { MarkAsUnfinished(); };
        file.onCutOff = [&] {
            m_incompleteDocuments += QDir(m_parameters.InstallFolder()).relativeFilePath(path);
            return !isOfUser;  // the uninstaller would take the user's for ours
        };
        isWritten = write(file);
        if (!isWritten)
            return;
        LogFile(path);
        if (waits && IsCatalogue(path))
            m_catalogue = {path, place};
        if (MoveToBackup(old, path))
            m_newFiles += path;
        // The old database's journal would be played back into the new one.
        if (path.endsWith(".adt", Qt::CaseInsensitive) && !waits)
            QFile::remove(path + "-journal");
    } catch (const NqException& error) {
        FailToWrite(path, error);
        if (waits || m_hasFilledDisk)
            GiveUp();
    }
    LetWindowPaint();
}

bool TInstallWork::MoveToBackup(TFileOfUser& old, const QString& path)
{
    const QString backup = old.MoveToBackup(m_parameters);
    if (!backup.isEmpty())
        m_filesInBackup += {path, backup};
    return !backup.isEmpty();
}

// Those of the files, but for the user's own
void TInstallWork::RemoveEmptyFolders(const QStringList& files) const
{
    ::RemoveEmptyFolders(files, m_parameters.InstallFolder(), m_emptyFolders);
}

// The uninstaller leaves the folder that this file comes into, or below, when it is there already.
void TInstallWork::NoteEmptyFolder(const QString& path)
{
    QFileInfo folder(QFileInfo(path).path());
    while (!folder.exists())
        folder.setFile(folder.path());
    if (QDir(folder.filePath())
            .isEmpty(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot))
        m_emptyFolders += QDir(m_parameters.InstallFolder()).relativeFilePath(folder.filePath());
}

void TInstallWork::MarkAsUnfinished()
{
    if (!NeedsMark())
        return;
    const QString mark = GetUnfinishedUpdateFile(m_parameters.InstallFolder());
    WriteTextToFile(mark, MarkOfThisProcess());
    LogFile(mark);
    m_isMarkedAsUnfinished = true;
}

bool TInstallWork::MayBelongToUser(const QString& path) const
{
    return !m_kind.isDovrel && !IsOfEarlierEdition({path, path});
}

// False for a file that no earlier installation has brought, or not as it is now.
bool TInstallWork::IsOfEarlierEdition(const TMovedFile& file) const
{
    return m_namesOfEarlierFiles.contains(NameOf(file.place)) &&
           (!MayBePriceFile(file.place) || m_earlierPriceFiles.contains(ChecksumOfFile(file.backup)));
}

QString TInstallWork::TargetOf(const QString& relativePath) const
{
    const QString path = BackslashesToSlashes(relativePath);
    if (!m_kind.isDovrel && TUserTables::IsTableFile(path, m_parameters.List(params::LocalTables)))
        return m_parameters.InInstallFolder("LOCAL/" + QFileInfo(path).fileName());
    // Earlier installers have left a file in both spellings, of which the viewer shows the composed one.
    const QString composed = m_parameters.InInstallFolder(path.normalized(QString::NormalizationForm_C));
    return SafeFileExists(composed) ? composed : m_parameters.InInstallFolder(path);
}

TCopyProgress TInstallWork::FileProgressEvent()
{
    return [this](qint64 done, qint64 size) {
        emit FileProgress(size > 0 ? int(done * 100 / size) : 100);
        LetWindowPaint();
        return !m_isAborted;
    };
}

// Painted for each of many small files, the window would take longer than the files.
void TInstallWork::LetWindowPaint()
{
    if (!m_pause.hasExpired())
        return;
    LetMessagesThrough();
    m_pause.setRemainingTime(100);  // milliseconds
}

QString TInstallWork::NewProjectFile() const
{
    return QFileInfo(m_userTables->NewUserFile()).path() + u'/' + QFileInfo(ProjectFile()).fileName();
}

// Until here an earlier installation has only got other documents and programs.
bool TInstallWork::ReplaceEdition()
{
    if (!m_kind.isDovrel && !(IsCatalogueWhole() && FinishUserTables()))
        GiveUp();
    if (!IsStopped() && !ReplaceCatalogue())
        GiveUp();
    if (IsStopped())
        return false;
    NoteServerOfTables();
    return FinishProject();
}

// The copy has just been written, so its pages are still in memory. On the medium, reading them takes long.
bool TInstallWork::IsCatalogueWhole()
{
    if (!HasCatalogue() ||
        !IsDamagedCatalogue(m_catalogue.place, m_config.ReadEncryptedString(keys::AdsTablePassword),
                            TDamageSearch::AllPages))
        return true;
    Fail(m_catalogue.path, "!!Eine Datei des Katalogs ist unvollständig.");
    return false;
}

// While the old project still stands, viewers must not take the new catalogue for the old one.
bool TInstallWork::ReplaceCatalogue()
{
    const auto& [path, place] = m_catalogue;
    if (!HasCatalogue())
        return true;
    const QString mark = GetUnfinishedInstallationFile(QFileInfo(path).path());
    const bool wasMarked = SafeFileExists(mark);  // by an installation that was killed
    try {
        SyncToDisk(place);
        if (SafeFileExists(path)) {
            WriteTextToFile(mark, {});
            SyncToDisk(mark);
            LogFile(mark);
        }
        TFileOfUser old(MayBelongToUser(path) ? path : QString());
        if (const int error = RenameOver(place, path))
            ThrowNotWritten(path, error);
        QFile::remove(path + "-journal");  // it would be played back into the new file
        MoveToBackup(old, path);
        return true;
    } catch (const NqException& error) {
        FailToWrite(path, error);
        if (!wasMarked)
            QFile::remove(mark);
        return false;
    }
}

bool TInstallWork::FinishProject()
{
    const bool isNew = !m_kind.isDovrel && SafeFileExists(NewProjectFile());
    if (!isNew && !m_kind.isDovrel && m_parameters.IsOn(params::InstError))
        return false;  // the failure is recorded already
    const QString project = isNew ? NewProjectFile() : ProjectFile();
    if (!SafeFileExists(project))
        return true;
    try {
        WriteViewerPaths(project, m_parameters.InstallFolder(), m_parameters.InInstallFolder("LOCAL"));
        SyncToDisk(project);
        const QString waiting = QFileInfo(NewProjectFile()).path();
        for (const QString& name : isNew ? ListFolder(waiting, "*.nqk") : QStringList()) {
            const QString path = m_parameters.InInstallFolder(name);
            TFileOfUser old(MayBelongToUser(path) ? path : QString());
            CopyInstalledFile(waiting + u'/' + name, path);
            MoveToBackup(old, path);
        }
        SyncToDisk(ProjectFile());
        return true;
    } catch (const NqException& error) {
        FailToWrite(ProjectFile(), error);
        return false;
    }
}

void TInstallWork::RegisterControlLibraries()
{
    for (const QString& path : ControlLibraries()) {
        try {
            RegisterComServer(QFileInfo(path).path(), QFileInfo(path).fileName());
        } catch (const NqException& error) {
            m_failures.Add(path, error.Text());
            if (m_kind.needsControlLibraries)
                m_parameters.SetFlag(params::InstError, true);
            TUserPrompts::Current().Tell(error.Text(), TPromptKind::Error);
            return;
        }
    }
}

void TInstallWork::FailToWrite(const QString& path, const NqException& error)
{
    LogFailure(error);
    const bool isFull = dynamic_cast<const EDiskFull*>(&error);
    if (const auto* unreadable = dynamic_cast<const EUnreadableFile*>(&error))
        FailToRead(unreadable->path);
    else if (dynamic_cast<const EAccessDenied*>(&error))
        Fail(path, accessIsDenied);
    else
        Fail(path, isFull ? diskIsFull : fileIsInUse);
    m_hasFilledDisk |= isFull;
}

void TInstallWork::FailToRead(const QString& path) { Fail(path, "!!Diese Datei kann nicht gelesen werden."); }

void TInstallWork::Fail(const QString& path, const QString& message)
{
    m_failures.Add(u'(' + m_parameters.Value(params::InstSprache) + ") " + path, message);
    m_parameters.SetFlag(params::InstError, true);
}
