#include "installer/setup/uninstallation.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/installed_tables.h"
#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "installer/setup/dead_links.h"
#include "installer/setup/install_log.h"
#include "installer/setup/program_names.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/shortcuts.h"
#include "installer/setup/user_tables.h"

#include <QFileInfo>
#include <algorithm>

namespace {

const QString logName = "Uninstall.log";
const QString section = "Deinstall\\";

QString UninstallerIn(const QString& folder)
{
    return ToDiskPath(folder + u'/' + OwnProgramName("NqUninstall.exe"));
}

QString TimeOfInstallation(const QString& folder)
{
    TArvConfig project;
    return project.OpenProjectFile(ToDiskPath(folder + "/Arv.nqk")) ? project.Read(keys::InstallationTime)
                                                                    : QString();
}

// Writes nothing to find out: the disk may be full.
bool MayChange(const QString& folder) { return QFileInfo(NearestExistingFolder(folder)).isWritable(); }

// Their settings, and the tables beside the one that has their name
bool BelongsToQuotes(const QString& path)
{
    return path.endsWith(".ovo", Qt::CaseInsensitive) ||
           HoldsQuotes(QFileInfo(path).path() + u'/' + catalogueFileName);
}

}  // namespace

TUninstallation::TUninstallation(const QString& programFolder)
    : m_folder(QFileInfo(ToDiskPath(programFolder)).canonicalFilePath())
{
    m_log = OpenInstallLog(ToDiskPath(m_folder + u'/' + logName));
    if (!m_log)
        return;
    m_name = ExtractFileNameWithoutExt(m_log->ReadString(section + "AppLink"), true);
    m_isForAllUsers = m_log->ReadAttribute(section + "AppGroup", "User") == "1";
    FindInstalledFiles();
}

TUninstallation::~TUninstallation() = default;

// Reads the installed files from the log. A mere copy of an installation has a log as well, which names the
// files of the original; nothing is removed then. Where a moved installation was, single files may be left,
// or the next one has come.
void TUninstallation::FindInstalledFiles()
{
    const QStringList logged = ReadInstallLogList(*m_log, logFiles);
    const QStringList files = ReadInstalledFiles(*m_log, m_folder);
    QStringList formerFolders;
    for (const QString& path : files != logged ? logged : QStringList())
        if (SafeFileExists(path))
            formerFolders += QFileInfo(path).path();
    formerFolders.removeDuplicates();
    m_isCopy = std::ranges::any_of(formerFolders, [this](const QString& folder) {
        return IsOtherInstallation(folder, m_folder) &&
               TimeOfInstallation(folder) == TimeOfInstallation(m_folder);
    });
    QHash<QString, QString> folders;  // as the log and as the disk spells them
    for (const QString& path : m_isCopy ? QStringList() : files) {
        const QFileInfo file(ToNativePath(path));
        if (!folders.contains(file.path()))
            folders[file.path()] = QFileInfo(ToDiskPath(file.path())).canonicalFilePath();
        const QString& folder = folders[file.path()];
        if (folder.isEmpty())  // it is gone
            continue;
        const bool isHere = folder == m_folder || folder.startsWith(m_folder + u'/');
        (isHere ? m_files : m_filesElsewhere) += ToDiskPath(folder + u'/' + file.fileName());
    }
    if (m_files.isEmpty() && !logged.isEmpty())
        m_log.reset();
}

bool TUninstallation::HasRights() const
{
    const TSpecialFolder menu = MenuFolder();
    return MayChange(m_folder) && (menu == TSpecialFolder::Programs || MayChange(GetSpecialFolderPath(menu)));
}

bool TUninstallation::LockCatalogueWhenClosed()
{
    m_lock = std::make_unique<TUserTables>(m_folder);
    return m_lock->LockCatalogueWhenClosed(ToDiskPath(m_folder + "/Arv.nqk"), true);
}

void TUninstallation::RemoveFile(const QString& path)
{
    const QFileInfo file(path);
    if ((file.isFile() || file.isSymLink()) && !QFile::remove(path))
        m_notRemoved += path;
}

bool TUninstallation::BelongsToUser(const QString& path) const
{
    // Quotes may have taken the place of a catalogue that has moved to a server.
    return HoldsNotesOrOrders(path) || HoldsQuotes(path) || IsOwnPriceFile(path);
}

void TUninstallation::RemoveFilesOnMedium(const TInstCfgList& parameters)
{
    const QString local = m_folder + "/LOCAL/";
    for (const QString& path : std::as_const(m_files))
        if (!path.startsWith(local, Qt::CaseInsensitive) && !BelongsToUser(path) &&
            parameters.StaysOnMedium(path.mid(m_folder.size() + 1)))
            RemoveFile(path);
    RemoveEmptyFolders(m_files, m_folder, ReadInstallLogList(*m_log, logEmptyFolders));
    // A user may save his own under the name of one that has gone.
    QStringList files = ReadInstallLogList(*m_log, logFiles);
    files.removeIf([](const QString& path) { return !SafeFileExists(path); });
    WriteInstallLogList(*m_log, logFiles, files);
}

void TUninstallation::RemoveFiles()
{
    TUserTables(m_folder).DeleteLeftWorkFolder();
    const QString uninstaller = UninstallerIn(m_folder);
    m_hasNotesOnServer = IsOnServer(ToDiskPath(m_folder + "/Arv.nqk"));
    const auto keeps = [this](const QString& path) { return HoldsNotesOrOrders(path); };
    std::ranges::copy_if(m_filesElsewhere, std::back_inserter(m_keptNotes), keeps);
    if (!m_hasNotesOnServer && std::ranges::any_of(m_files, keeps))
        KeepProjectBesideNotes();
    for (const QString& path : std::as_const(m_files)) {
        const bool isKept = HoldsNotesOrOrders(path);
        if (isKept)
            m_keptNotes += path;
        if (isKept && m_hasNotesOnServer)
            PutAside(path);
        if (isKept || path == uninstaller || BelongsToUser(path))
            continue;
        RemoveFile(path);
        if (path.endsWith(".nqk", Qt::CaseInsensitive))  // a project's last state, kept when it was changed
            RemoveFile(ToDiskPath(path.chopped(3) + "~nqk"));
        LetMessagesThrough();
    }
    RemoveEmptyFolders(m_files, m_folder, ReadInstallLogList(*m_log, logEmptyFolders));
}

void TUninstallation::KeepProjectBesideNotes()
{
    const QString place = TUserTables(m_folder).ProjectOfRemoved();
    QFile::rename(ToDiskPath(m_folder + "/Arv.nqk"), place);  // unless a killed removal has done so
    m_keptNotes += place;
}

// The next installation must not take them for the user's present notes and orders.
void TUninstallation::PutAside(const QString& tables) const
{
    try {
        TUserTables::PutAside(tables, m_folder + "/Backup");
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

bool TUninstallation::HoldsNotesOrOrders(const QString& path) const
{
    if (QFileInfo(path).fileName().compare(userTablesFileName, Qt::CaseInsensitive) == 0)
        return SafeFileExists(path) && !AreTablesAsInstalled(*m_log, path);
    // Tables of earlier catalogues are never overwritten by an installation, so they may hold the user's own
    // data.
    return IsExtensionInList(ExtractExtNoDot(path), {u"DBF", u"DBT"}) &&
           TUserTables::IsTableFile(path, {NOTIZ, BEST_H, BESTELL});
}

bool TUninstallation::IsOwnPriceFile(const QString& path) const
{
    return MayBePriceFile(path) && HasOwnPrices(path);
}

bool TUninstallation::HasOwnPrices(const QString& priceFile) const
{
    const QStringList installed = ReadInstallLogList(*m_log, logPriceFiles);
    return !installed.isEmpty() && !installed.contains(ChecksumOfFile(priceFile));
}

TSpecialFolder TUninstallation::MenuFolder() const
{
    return m_isForAllUsers ? TSpecialFolder::CommonPrograms : TSpecialFolder::Programs;
}

void TUninstallation::RemoveShortcuts()
{
    const QString group = LinkGroupFolder(m_log->ReadString(section + "AppGroup"), MenuFolder());
    for (const QString& key : QStringList{"AppLink", "HandbuchLink", "UninstallLink"})
        RemoveShortcut(key, group);
    QDir().rmdir(group);  // unless somebody has put something there
    for (const QString& key : QStringList{"DesktopLink", "DesktopLinkHandbuch"})
        RemoveShortcut(key, GetSpecialFolderPath(TSpecialFolder::Desktop));
    RemoveDeadLinks();
}

// The user's home may have moved since. An administrator finds the entry in the menu of the one who has
// installed, who may have written anything into the log: only a link to this folder is removed there.
void TUninstallation::RemoveShortcut(const QString& key, const QString& folder)
{
    const QString stored = m_log->ReadString(section + key);
    if (stored.isEmpty())
        return;
    const QString path = ToNativePath(stored);
    const QString inMenu = folder + u'/' + QFileInfo(path).fileName();
    const bool isInMenu = SafeFileExists(inMenu);
    const QString link = isInMenu ? inMenu : path;
    const QString target = WorkingFolderOfLink(link);
    if (isInMenu ? !IsOtherInstallation(target, m_folder) : IsInside(m_folder, target + "/Uninstall.log"))
        RemoveFile(link);
}

void TUninstallation::RemoveRegistryEntry() { RemoveUninstallRegistryEntry(*m_log, m_folder); }

// The user's own, which installations have moved. Price files of earlier editions lie beside them.
QList<TMovedFile> TUninstallation::FindMovedFiles() const
{
    QList<TMovedFile> moved = ReadMovedFiles(*m_log, m_folder);
    moved.removeIf(
        [this](const TMovedFile& file) { return MayBePriceFile(file.place) && !HasOwnPrices(file.backup); });
    return moved;
}

void TUninstallation::RemoveFolders()
{
    const bool isMedium = m_files.isEmpty();  // that an earlier installer has installed onto itself
    for (const QString& name : QStringList{"Arv.NqK", "Arv.~NqK", "Install.lock", "UPDATE.mark"})
        if (!isMedium)
            RemoveFile(ToDiskPath(m_folder + u'/' + name));
    const QList<TMovedFile> movedFiles = FindMovedFiles();
    const QStringList emptyBefore = ReadInstallLogList(*m_log, logEmptyFolders);
    m_log.reset();
    RemoveFile(ToDiskPath(m_folder + u'/' + logName));
    // Not before the log has gone: by it, the next attempt would remove them.
    for (const TMovedFile& file : movedFiles) {
        QDir().mkpath(QFileInfo(file.place).path());
        QDir().rename(file.backup, file.place);  // unless something else is there
        RemoveEmptyFolders({file.backup}, m_folder, emptyBefore);
    }
    if (!isMedium)
        RemoveFile(UninstallerIn(m_folder));
    QDir().rmdir(m_folder);
}

QStringList TUninstallation::RemainingFiles() const
{
    QStringList files = CollectFiles(m_folder, {}, TSearchMode::FullPathsInTree);
    files.removeAll(QCoreApplication::applicationFilePath());
    std::ranges::copy_if(m_filesElsewhere, std::back_inserter(files), SafeFileExists);
    return files;
}

QStringList TUninstallation::RemainingFiles(bool areInstalled) const
{
    QStringList files = RemainingFiles();
    files.removeIf([&](const QString& path) {
        const bool isInstalled = m_notRemoved.contains(path) || m_filesElsewhere.contains(path);
        return isInstalled != areInstalled || m_keptNotes.contains(path) || BelongsToQuotes(path);
    });
    return files;
}

bool TUninstallation::HasKeptQuotes() const { return std::ranges::any_of(RemainingFiles(), BelongsToQuotes); }
