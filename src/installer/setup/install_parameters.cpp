#include "installer/setup/install_parameters.h"

#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/folder_names.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/registry.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/system_queries.h"

#include <QDate>
#include <QFileInfo>
#include <algorithm>

namespace {

const QString mainProduct = "TAMSEL";
const QString languageValue = "Akt.Sprache";

QString LanguageKey(const QString& programKey) { return programKey + "\\Sprache"; }

QString PathKey(const QString& path) { return SpellingKey(BackslashesToSlashes(path)); }

// Puts the medium's folder before the entry, unless the entry is that folder itself.
QString BelowMedium(const QString& medium, const QString& entry)
{
    const QString native = BackslashesToSlashes(entry);
    return WideCompareText(native, medium) == 0 ? medium : medium + native;
}

// True for the user's tables and for what they lie in.
bool HoldsUserTables(const TInstCfgList& parameters, const QString& path)
{
    const QString userFile = parameters.InInstallFolder("LOCAL/" + userTablesFileName);
    return userFile.startsWith(path + u'/') || path.startsWith(userFile);  // the table's journal too
}

QStringList ListedPaths(const TInstCfgList& parameters, const TInstParam& list)
{
    QStringList paths;
    for (const QString& entry : parameters.List(list)) {
        const QString path = parameters.InInstallFolder(TrimWide(entry));
        if (!TrimWide(entry).isEmpty() && IsInside(parameters.InstallFolder(), path) &&
            !HoldsUserTables(parameters, QDir::cleanPath(path)))
            paths += path;
    }
    return paths;
}

// Where the backup folder will keep what lay at this place. What an earlier installation has put there stays.
QString PlaceInBackup(const TInstCfgList& parameters, const QString& place)
{
    const QString path = ToDiskPath(ToNativePath(parameters.Value(params::BackupPath)) + u'/' +
                                    QDir(parameters.InstallFolder()).relativeFilePath(place));
    return QFileInfo::exists(path) ? path + QDateTime::currentDateTime().toString("_yyyyMMdd_HHmmss_zzz")
                                   : path;
}

}  // namespace

void TInstCfgList::SetInstallParam(const TInstParam& param, const QString& value, const QString& flag)
{
    const auto item = std::ranges::find(m_items, param.name, &TInstCFGItem::name);
    if (item == m_items.end())
        m_items.push_back({param.name, value, flag});
    else
        *item = {param.name, value, flag};
}

const TInstCFGItem* TInstCfgList::FindInstallParam(const QString& name) const
{
    const auto item = std::ranges::find(m_items, name, &TInstCFGItem::name);
    return item == m_items.end() ? nullptr : &*item;
}

const TInstCFGItem* TInstCfgList::Find(const TInstParam& param) const
{
    const TInstCFGItem* item = FindInstallParam(param.name);
    if (!item && !param.complaint.isEmpty())
        TUserPrompts::Current().Tell(param.complaint, TPromptKind::Information);
    return item;
}

QString TInstCfgList::Value(const TInstParam& param) const
{
    const TInstCFGItem* item = Find(param);
    return item ? item->value : param.value;
}

QString TInstCfgList::Flag(const TInstParam& param) const
{
    const TInstCFGItem* item = Find(param);
    return item ? item->flag : param.flag;
}

QStringList TInstCfgList::List(const TInstParam& param) const
{
    const QString value = Value(param);
    return value.isEmpty() ? QStringList() : value.split(u'|');
}

QString TInstCfgList::InInstallFolder(const QString& relativePath) const
{
    QString path = BackslashesToSlashes(relativePath);
    while (path.startsWith(u'/'))
        path.remove(0, 1);
    return ToDiskPath(InstallFolder() + u'/' + path);
}

bool TInstCfgList::IsUpdate() const
{
    return !IsOn(params::IsDovrelInstall) && SafeFileExists(InstallLogFile()) &&
           SafeFileExists(InInstallFolder("Arv.nqk"));
}

bool TInstCfgList::StaysOnMedium(const QString& relativePath) const
{
    QString path = u'/' + BackslashesToSlashes(relativePath);
    while (path.startsWith("//"))
        path.remove(0, 1);
    const QString folder = m_mediumFolder + path.left(path.lastIndexOf(u'/'));
    return IsBesideMedium() && !IsOn(params::CopyMode) &&
           !ProgramFolders().contains(folder, Qt::CaseInsensitive);
}

QString TInstCfgList::PersonalFolder() const
{
    const TInstCFGItem* item = Find(params::PersonalDir);
    return item ? item->value : GetPersonalFolder();
}

QString TInstCfgList::ViewerLanguage() const
{
    if (const TInstCFGItem* item = Find(params::InstViewerSprache))
        return item->value;
    TUserPrompts::Current().Tell("No Viewer Startlanguage  defined !\n\r   use German for default",
                                 TPromptKind::Information);
    return Value(params::InstSprache);
}

QString TInstCfgList::CdVersion() const
{
    const TInstCFGItem* item = Find(params::InstCdVersion);
    return item ? item->value : QDate::currentDate().toString("MM/yyyy");
}

QStringList TInstCfgList::FoldersNotCopied() const
{
    QStringList folders = List(params::NoCopyDirList);
    for (QString& folder : folders)
        folder = WideUpperCase(BelowMedium(m_mediumFolder, folder));
    return folders;
}

QStringList TInstCfgList::ProgramFolders() const
{
    QStringList folders = List(params::SrcDirProgList);
    for (QString& folder : folders)
        folder = WideUpperCase(folder) == "ROOT" ? m_mediumFolder : BelowMedium(m_mediumFolder, folder);
    return folders;
}

QStringList TInstCfgList::DataFolders() const
{
    const QStringList excluded = FoldersNotCopied();
    QStringList folders = List(params::SrcDirDataList);
    for (QString& folder : folders)
        folder = BelowMedium(m_mediumFolder, folder);
    folders.removeIf([&](const QString& folder) { return excluded.contains(WideUpperCase(folder)); });
    return folders;
}

QStringList TInstCfgList::LocalTableMasks() const
{
    QStringList masks = List(params::LocalTables);
    for (QString& mask : masks)
        mask += "*.*";
    return masks;
}

TExcludedFiles::TExcludedFiles(const TInstCfgList& parameters)
{
    QStringList files = parameters.List(params::NoCopyList);
    files += parameters.Value(params::LogFile);  // the log of an installation that the medium was made from
    if (parameters.IsUpdate())
        files += parameters.List(params::NoUpdateList);
    for (const QString& file : files)
        m_files += PathKey(file);
}

bool TExcludedFiles::Contains(const QString& relativePath) const
{
    return m_files.contains(PathKey(relativePath));
}

const QList<TInstModes>& InstModes()
{
    static const QList<TInstModes> modes = {{"VOLL", "!!Voll", true},
                                            {"CD", "!!Benutzer", true},
                                            {"NETZWERK", "!!Netzwerk", true},
                                            {"ACROBAT", "!!Acrobat", false},
                                            {"SVG", "!!SVG", false}};
    return modes;
}

QString GetInstallModeCaption(int index)
{
    return index >= 0 && index < InstModes().size() ? InstModes()[index].caption : QString();
}

int FindInstallMode(const QString& name)
{
    const auto mode = std::ranges::find(InstModes(), name, &TInstModes::name);
    return mode == InstModes().end() ? -1 : int(mode - InstModes().begin());
}

void SetSystemInstallParams(TInstCfgList& parameters)
{
    parameters.SetInstallParam(params::WindowsPath, WindowsFolder());
    parameters.SetInstallParam(params::WindowsSystemPath, SystemFolder());
    parameters.SetInstallParam(params::ProgramFilesPath, ProgramFilesFolder());
    parameters.SetInstallParam(params::CommonFilesPath, CommonFilesFolder());
    parameters.SetInstallParam(params::WinVersion, WindowsVersionText());
    for (const TInstParam& param :
         {params::InstError, params::StartAfterInst, params::CdSatz, params::CopyMode})
        parameters.SetFlag(param, false);
    parameters.SetFlag(params::SelectProject, true);
}

QString ReadAppVersionParams(TInstCfgList& parameters, const QString& programFile)
{
    const QString caption = TranslateText("!!Version");
    const QString version = TrimWide(GetFileVersion(programFile));
    if (version.isEmpty())
        return caption;
    const QString text = caption + u' ' + NthField(version, 1, u'.') + u'.' + NthField(version, 2, u'.');
    parameters.SetInstallParam(params::AppVersion, text);
    parameters.SetInstallParam(params::AppVersionCp, text);
    parameters.SetInstallParam(params::AppFullVersion, version);
    return text;
}

void WriteRegistryLanguage(const QString& programKey, const QString& language)
{
    if (!programKey.isEmpty() && !language.isEmpty() &&
        !WriteRegistryValue(TRegistryRoot::CurrentUser, LanguageKey(programKey), languageValue, language))
        LogFailure("The language of " + programKey + " can't be stored");
}

QString ReadRegistryLanguage(const QString& programKey)
{
    return programKey.isEmpty() ? QString()
                                : ReadRegistryStringDefault(TRegistryRoot::CurrentUser,
                                                            LanguageKey(programKey), languageValue, {});
}

QString GetProductRegistryKey(const TInstCfgList& parameters)
{
    static const QMap<QString, QString> keysOfProducts = {{mainProduct, "SOFTWARE\\Tellmar\\Tamsel"},
                                                          {"TAMSEL-NET", "SOFTWARE\\Tellmar\\Tamsel"},
                                                          {"EDITOR", "SOFTWARE\\Tellmar\\Editor"}};
    return keysOfProducts.value(parameters.Value(params::ProductId));
}

bool IsMainProduct(const TInstCfgList& parameters)
{
    return parameters.Value(params::ProductId) == mainProduct;
}

QList<TMovedFile> MoveListedFilesToBackup(const TInstCfgList& parameters, const TInstParam& list)
{
    QList<TMovedFile> moved;
    for (const QString& path : ListedPaths(parameters, list)) {
        if (SafeFileExists(path)) {
            const QString backup = PlaceInBackup(parameters, path);
            try {
                CopyInstalledFile(path, backup);
                if (QFile::remove(path))
                    moved += {path, backup};
            } catch (const NqException& error) {
                LogFailure(error);
            }
        }
        LetMessagesThrough();
    }
    return moved;
}

QString MoveToBackup(const TInstCfgList& parameters, const QString& path, const QString& place)
{
    const QString backup = PlaceInBackup(parameters, place);
    MakeInstalledFolder(QFileInfo(backup).path());
    if (QDir().rename(path, backup))
        return backup;
    LogFailure(path + " can't be moved to " + backup);
    return {};
}

QList<TMovedFile> RemoveListedFolders(const TInstCfgList& parameters, const TInstParam& list,
                                      const QStringList& installedFiles)
{
    QList<TMovedFile> moved;
    for (const QString& folder : ListedPaths(parameters, list)) {
        if (!ExtractExtNoDot(folder).isEmpty() || !QFileInfo(folder).isDir())
            continue;
        for (const QString& file : installedFiles)
            if (file.startsWith(folder + u'/'))
                QFile::remove(file);
        RemoveEmptyFolders(installedFiles, QFileInfo(folder).path());
        if (!QFileInfo::exists(folder) || QDir().rmdir(folder))
            continue;
        if (const QString backup = MoveToBackup(parameters, folder, folder); !backup.isEmpty())
            moved += {folder, backup};
    }
    return moved;
}
