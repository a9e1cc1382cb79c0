#include "installer/setup/after_copy.h"

#include "configuration/config.h"
#include "database/catalogue_edition.h"
#include "database/shipped_prices.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_name.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/acrobat_programs.h"
#include "installer/setup/bigger_ini_file.h"
#include "installer/setup/dead_links.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/installed_places.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/uninstallation.h"
#include "updates/updates_keys.h"

#include <QFileInfo>

namespace {

const QString openConfig = "/OPENCONFIG";

void OpenProject(TArvConfig& project, const QString& fileName)
{
    if (!SafeFileExists(fileName) || !project.OpenProjectFile(fileName))
        throw NqException(WideFormat(TranslateText("!!Datei %s nicht gefunden !"), {fileName}));
}

}  // namespace

TAfterCopy::TAfterCopy(TInstCfgList& parameters, const TArvConfig& config)
    : m_parameters(parameters),
      m_config(config),
      m_isDovrel(IsDovrel(config))
{}

void TAfterCopy::Run()
{
    InstallAcrobatPlugIn(m_parameters.MediumFolder(), "OVFulltextCreator.api");
    m_age = ReadAgeOfEdition(m_parameters, m_config, CatalogueFolder("DATA"));
    UpdateLog([this](TArvConfigXML& log) {
        WriteUninstallSection(log, true);
        if (m_isDovrel)
            Attempt(m_parameters.InInstallFolder("Arv.nqk"), [this] { HandOverLanguage(); });
        else
            PrepareProjects(log);
    });
}

void TAfterCopy::MakeRemovable()
{
    if (SafeFileExists(m_parameters.InInstallFolder(m_parameters.Value(params::UninstFileName))))
        UpdateLog([this](TArvConfigXML& log) { WriteUninstallSection(log, false); });
}

void TAfterCopy::RemoveDataOnMedium() const
{
    const QString folder = m_parameters.InstallFolder();
    if (m_isDovrel || !m_parameters.IsBesideMedium())
        return;
    const TSharedFiles shared(m_parameters);
    const TOwnerOfHome owner(folder);
    try {
        for (const QString& file : ListFiles(folder, "*.nqk")) {  // the user may have saved some
            TArvConfig project;
            if (!project.OpenProjectFile(file) || IsInside(folder, project.Read(keys::AdsTableDataFolder)))
                return;
        }
        if (TUninstallation installed(folder); installed.HasLog())
            installed.RemoveFilesOnMedium(m_parameters);
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

void TAfterCopy::UpdateLog(const std::function<void(TArvConfigXML& log)>& update)
{
    const TSharedFiles shared(m_parameters);
    const TOwnerOfHome owner(m_parameters.InstallFolder());  // nobody else could start the program there
    try {
        // The name of the old uninstall entry contains its language, which may have been another one.
        if (TUninstallation earlier(m_parameters.InstallFolder()); earlier.HasLog())
            earlier.RemoveRegistryEntry();
        TArvConfigXML log(m_parameters.InstallLogFile());
        m_failures.Read(log);
        TUpdateGuard batch(log);
        update(log);
        m_failures.Write(log);
        batch.Commit();
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

void TAfterCopy::Attempt(const QString& object, const std::function<void()>& step)
{
    try {
        step();
    } catch (const NqException& error) {
        m_failures.Add(object, error.Text());
    }
}

// Who shares the folder of an installation for all may update it, but its entries belong to the
// administrator.
bool TAfterCopy::MustKeepMenu(const TArvConfigXML& log) const
{
    const QString link = log.ReadString("Deinstall\\UninstallLink");
    return log.ReadAttribute("Deinstall\\AppGroup", "User") == "1" && SafeFileExists(link) &&
           !LeadsElsewhere(link) && !CanWriteInDirectory(QFileInfo(link).path());
}

void TAfterCopy::WriteUninstallSection(TArvConfigXML& log, bool isComplete)
{
    m_isUpdate = !log.ReadString("Deinstall\\UninstallLink").isEmpty();
    // Without its log, an earlier catalogue may still be there, and work.
    const bool isNew =
        !m_isUpdate && (isComplete || !SafeFileExists(m_parameters.InInstallFolder("Arv.nqk")));
    RemoveDeadLinks(isNew ? m_parameters.InstallFolder() : QString());
    m_keepsMenu = MustKeepMenu(log);
    const bool forAll = IsForAllUsers(m_parameters);
    m_groupFolder = forAll ? TSpecialFolder::CommonPrograms : TSpecialFolder::Programs;

    WriteInstallLogValue(log, "Deinstall\\RegKey", UninstallKeyName());
    if (!m_keepsMenu)
        WriteInstallLogValue(log, "Deinstall\\AppGroup", m_parameters.Value(params::PrgGroupName),
                             forAll ? "1" : "0");
    if (isComplete)
        MakeShortcuts(log);
    MakeShortcut(log, "UninstallLink", [this] { return MakeUninstallShortcut(); });
}

void TAfterCopy::MakeShortcuts(TArvConfigXML& log)
{
    if (m_parameters.IsOn(params::CopyMode)) {
        m_parameters.SetInstallParam(params::StartApp, ProgramToStart(m_parameters, m_config));
    } else {
        MakeShortcut(log, "AppLink", [this] { return MakeProgramShortcut(); });
        if (m_parameters.IsOn(params::MakeLinkFile))
            MakeLinkFile(log);
        if (m_parameters.IsOn(params::MakeDesktopLink))
            MakeShortcut(log, "DesktopLink",
                         [this] { return MakeLink(BuildProgramLink(), TSpecialFolder::Desktop); });
    }
    if (m_parameters.IsOn(params::MakeHandbuchGroup))
        MakeShortcut(log, "HandbuchLink", [this] { return MakeLink(BuildManualLink(), m_groupFolder); });
    if (m_parameters.IsOn(params::MakeHandbuchLink))
        MakeShortcut(log, "DesktopLinkHandbuch",
                     [this] { return MakeLink(BuildManualLink(), TSpecialFolder::Desktop); });
}

// Makes a shortcut, and deletes that of an earlier installation when it has another name, for example in
// another language.
void TAfterCopy::MakeShortcut(TArvConfigXML& log, const QString& key, const std::function<QString()>& make)
{
    Attempt(" ", [&] {
        const QString logKey = "Deinstall\\" + key;
        const QString earlier = InPresentHome(log.ReadString(logKey));
        const QString linkFile = make();
        if (linkFile.isEmpty())
            return;
        if (earlier != linkFile && SafeFileExists(earlier) && !LeadsElsewhere(earlier))
            QFile::remove(ToDiskPath(earlier));
        WriteInstallLogValue(log, logKey, linkFile);
    });
}

bool TAfterCopy::LeadsElsewhere(const QString& linkFile) const
{
    return IsOtherInstallation(WorkingFolderOfLink(linkFile), m_parameters.InstallFolder());
}

// A later edition keeps what users have always clicked, and so does an earlier one when some of them couldn't
// open this one.
bool TAfterCopy::MustKeepName(const QString& linkFile) const
{
    if (!LeadsElsewhere(linkFile))
        return false;
    if (FindUnsuitablePlace(m_parameters))
        return true;
    const auto installed = FindInstalledCatalogue(m_parameters, m_config, WorkingFolderOfLink(linkFile));
    const QString data = CatalogueFolder("DATA");
    return !installed.isOther && HoldsEarlierEdition(data, GetEditionIn(data, m_age), installed.edition);
}

// What users have always clicked opens the edition that was installed last. An earlier one gets its folder's
// name into its own. False when the shortcut is that of another catalogue.
bool TAfterCopy::TakeNameOfEarlierEdition(const TShellLinkInfo& info, TSpecialFolder folder) const
{
    const QString linkFile = ShellLinkFile(info, folder);
    const QString earlier = WorkingFolderOfLink(linkFile);
    const TInstalledCatalogue installed = FindInstalledCatalogue(m_parameters, m_config, earlier);
    const bool isSameAgain =  // or the one before, which is repaired
        m_isUpdate && !IsNewerEdition(GetEditionIn(CatalogueFolder("DATA"), m_age), installed.edition);
    if (isSameAgain || installed.isOther)
        return false;
    TShellLinkInfo renamed = info;
    const QString addition = info.description + " (" + QFileInfo(earlier).fileName();
    renamed.description = addition + u')';
    const auto isTaken = [&](const QString& link) {  // else it has stayed when the folder was deleted
        return SafeFileExists(link) && WorkingFolderOfLink(link) != earlier;
    };
    for (int number = 2; isTaken(ShellLinkFile(renamed, folder)); ++number)
        renamed.description = addition + u' ' + QString::number(number) + u')';
    const QString newFile = ShellLinkFile(renamed, folder);
    try {
        TArvConfigXML log(FindFileIgnoringCase(ToDiskPath(earlier + "/Uninstall.log")));
        for (const QString& key : log.ReadSubKeyPaths("Deinstall"))
            if (const QString logKey = "Deinstall\\" + key;
                InPresentHome(log.ReadString(logKey)) == linkFile) {
                WriteInstallLogValue(log, logKey, newFile);  // its uninstaller removes it by that
                RenameLink(linkFile, newFile, renamed.description);
                // A failed installation takes the uninstaller's shortcut only, and opens nothing.
                if (key == "AppLink" || key == "DesktopLink")
                    m_parameters.SetInstallParam(params::FormerProjectInMenu,
                                                 ToDiskPath(earlier + "/Arv.nqk"));
                return true;
            }
    } catch (const NqException& error) {  // somebody else's installation: both keep their names
        LogFailure(error);
    }
    return false;
}

// Catalogues of one publisher may have the same names for their manuals and uninstallers. Empty when the
// earlier link stays.
QString TAfterCopy::MakeLink(TShellLinkInfo info, TSpecialFolder folder) const
{
    if (m_keepsMenu && folder == m_groupFolder)
        return {};
    if (folder == TSpecialFolder::Desktop)
        info.groupName.clear();
    const QString name = info.description;
    if (MustKeepName(ShellLinkFile(info, folder)))
        info.description += " (" + QFileInfo(m_parameters.InstallFolder()).fileName() + u')';
    QString addition = m_parameters.Value(params::InstNameCp);
    for (int number = 2;
         LeadsElsewhere(ShellLinkFile(info, folder)) && !TakeNameOfEarlierEdition(info, folder); ++number) {
        if (addition.isEmpty() || addition == name)
            addition = QString::number(number);
        info.description = name + " (" + std::exchange(addition, {}) + u')';
    }
    return CreateShellLinkInFolder(info, folder);
}

TShellLinkInfo TAfterCopy::BuildLinkInfo(const QString& fileName, const QString& shortcutName) const
{
    const QString folder = m_parameters.InstallFolder();
    QString target = m_parameters.InInstallFolder(fileName);
    if (m_isDovrel)
        if (const QString found =
                FirstMatchingFileByMode(folder, QFileInfo(target).fileName(), TSearchMode::FullPathsInTree);
            !found.isEmpty())
            target = found;
    return {.target = target,
            .groupName = m_parameters.Value(params::PrgGroupName),
            .description = shortcutName,
            .workingFolder = m_isDovrel ? QFileInfo(target).path() : folder,
            .iconFile = {}};
}

bool TAfterCopy::StartsWithProjectSelection() const
{
    return m_parameters.IsBesideMedium() && m_parameters.IsOn(params::SelectProject);
}

TShellLinkInfo TAfterCopy::BuildProgramLink() const
{
    TShellLinkInfo info =
        BuildLinkInfo(m_parameters.Value(params::AppExeName), m_parameters.Value(params::PrgLinkName));
    if (const QString icon = CatalogueIcon(); SafeFileExists(icon))
        info.iconFile = icon;
    if (StartsWithProjectSelection())
        info.arguments = {openConfig};
    return info;
}

// The manual may have stayed on the medium, as the data do.
TShellLinkInfo TAfterCopy::BuildManualLink() const
{
    const QString manual = m_parameters.Value(params::UserDocu);
    TShellLinkInfo info = BuildLinkInfo(manual, m_parameters.Value(params::UserDokuLinkName));
    if (m_parameters.IsBesideMedium() && (m_parameters.StaysOnMedium(manual) || !SafeFileExists(info.target)))
        info.target =
            ToDiskPath(QDir::cleanPath(m_parameters.MediumFolder() + u'/' + BackslashesToSlashes(manual)));
    return info;
}

// The icon that came with the catalogue, with its installed path, else the viewer's.
QString TAfterCopy::CatalogueIcon() const
{
    const QString icon = m_config.Read(keys::ProgramIcon);
    const QString medium = m_parameters.MediumFolder() + u'/';
    const QString installed =
        icon.startsWith(medium) ? m_parameters.InInstallFolder(icon.mid(medium.size())) : icon;
    return SafeFileExists(installed) ? installed : m_parameters.InInstallFolder("arv.svg");
}

QString TAfterCopy::MakeProgramShortcut()
{
    const TShellLinkInfo info = BuildProgramLink();
    m_parameters.SetInstallParam(
        params::StartApp, StartsWithProjectSelection() ? info.target + u' ' + openConfig : info.target);
    return MakeLink(info, m_groupFolder);
}

// Makes a shortcut beside the program, which is uninstalled like all other files.
void TAfterCopy::MakeLinkFile(TArvConfigXML& log)
{
    const TShellLinkInfo info = BuildProgramLink();
    const QString linkFile = LinkFileBesideTarget(info.description, info.target);
    if (!CreateLinkBesideTarget(info))
        return m_failures.Add(" ", WideFormat(TranslateText("!!Datei %s kann nicht geschrieben werden"),
                                              {LinkFileName(info.description)}));
    QStringList files = ReadInstallLogList(log, logFiles);
    if (!linkFile.isEmpty() && !files.contains(linkFile))
        WriteInstallLogList(log, logFiles, files << linkFile);
}

QString TAfterCopy::UninstallKeyName() const
{
    const QString catalogue = m_parameters.Value(params::CdId);
    return ::UninstallKeyName(m_parameters.Value(params::InstSprache),
                              catalogue.isEmpty() ? m_parameters.Value(params::InstNameCp) : catalogue);
}

QString TAfterCopy::MakeUninstallShortcut()
{
    const TShellLinkInfo info =
        BuildLinkInfo(m_parameters.Value(params::UninstFileName), m_parameters.Value(params::UninstLinkName));
    m_parameters.SetInstallParam(params::StartUninstall, info.target);
    Attempt(" ", [&] {
        WriteUninstallRegistryEntry({.keyName = UninstallKeyName(),
                                     .displayName = m_parameters.Value(params::InstNameCp) + " (" +
                                                    m_parameters.Value(params::InstSprache) + u')',
                                     .uninstallCommand = info.target,
                                     .displayIcon = m_parameters.Value(params::StartApp)});
    });
    return MakeLink(info, m_groupFolder);
}

// Further project files show the same catalogue in other ways, and the same notes and orders.
void TAfterCopy::PrepareProjects(const TArvConfigXML& log)
{
    m_parameters.SetInstallParam(params::InstCdVersion,
                                 ReadIniValue(m_parameters.MediumFolder() + "/INSTALL.INI", "CDVERSION",
                                              "VERSION", m_parameters.CdVersion()));
    const QString folder = QFileInfo(m_parameters.InInstallFolder("Arv.nqk")).path();
    for (const QString& path : ReadInstallLogList(log, logFiles))
        if (IsExtensionInList(ExtractExtNoDot(path), {u"NQK"}) && QFileInfo(path).path() == folder &&
            SafeFileExists(path))
            Attempt(path, [&] { WriteProjectSettings(path); });
    QFile::remove(GetUnfinishedInstallationFile(m_parameters.InInstallFolder("DATA")));
}

QString TAfterCopy::CatalogueFolder(const QString& name) const
{
    return m_parameters.IsBesideMedium() && !m_parameters.IsOn(params::CopyMode)
               ? ToDiskPath(m_parameters.MediumFolder() + u'/' + name)
               : m_parameters.InInstallFolder(name);
}

void TAfterCopy::WriteProjectSettings(const QString& projectFile)
{
    const QString language = m_parameters.ViewerLanguage();

    TArvConfig project;
    OpenProject(project, projectFile);
    if (projectFile != m_parameters.InInstallFolder("Arv.nqk") &&
        WideCompareText(project.Read(keys::AdsTableDataFolder), m_parameters.InInstallFolder("DATA")) != 0)
        return;  // another catalogue
    TUpdateGuard batch(project);
    project.Write(keys::AdsTableLocalFolder, m_parameters.InInstallFolder("LOCAL"));
    project.Write(keys::AdsTableDataFolder, CatalogueFolder("DATA"));
    project.Write(keys::PdfPath, CatalogueFolder("DOKU"));
    // A catalogue may bring its updates along.
    if (const QString updates = project.ReadString(keys::UpdateFolder.key);
        !updates.isEmpty() && QFileInfo(CatalogueFolder(updates)).isDir())
        project.Write(keys::UpdateFolder, CatalogueFolder(updates));
    NoteInstallation(project, CatalogueFolder("DATA"), m_time, m_age);
    NoteShippedPrices(project, m_parameters.InInstallFolder("LOCAL/" + userTablesFileName));
    project.Write(keys::CdStart, false);
    project.Write(keys::DeleteLocalFiles, false);
    project.SetViewerLanguage(language);
    project.Write(keys::InstallViewerLanguage, language);         // what each user's first start takes
    SetCurrentLanguage(m_parameters.Value(params::InstSprache));  // the installer keeps its own
    project.SetDatabaseLanguage(language);
    project.SetDocumentLanguage(language);
    project.Write(keys::InstallSelectsProject,
                  m_parameters.IsOn(params::SelectProject) && !m_parameters.IsOn(params::CdSatz));
    batch.Commit();
}

void TAfterCopy::HandOverLanguage()
{
    const QString programKey = GetProductRegistryKey(m_parameters);
    if (!m_parameters.IsOn(params::SyncSprachen) || programKey.isEmpty() ||
        !ReadRegistryLanguage(programKey).isEmpty())
        return;
    const QString language = m_parameters.Value(params::InstSprache);
    WriteRegistryLanguage(programKey, language);
    const QString projectFile = m_parameters.InInstallFolder("Orvane/Arv.nqk");
    if (!IsMainProduct(m_parameters) || !SafeFileExists(projectFile))
        return;
    TArvConfig project;
    OpenProject(project, projectFile);
    project.SetDatabaseLanguage(language);
}

void TAfterCopy::PrepareStartFromMedium()
{
    if (m_isDovrel)
        return;
    const QString medium = m_parameters.MediumFolder();
    InstallAcrobatPlugIn(medium, "OVFulltextCreator.api");
    TArvConfig project;
    OpenProject(project, ToDiskPath(medium + "/Arv.nqk"));
    TArvConfigNat& storage = project.Storage();
    if (!CanWriteInDirectory(storage.GetUserConfigDir()) || !storage.FindUserFile().isEmpty())
        return;
    TArvConfigXMLFast userFile(storage.CreateUserFile());
    TUpdateGuard batch(userFile);
    userFile.Write(keys::ViewerLanguage, m_parameters.ViewerLanguage());
    userFile.Write(keys::DatabaseLanguage, m_config.GetDatabaseLanguage());
    userFile.Write(keys::DocumentLanguage, m_config.GetDatabaseLanguage());
    batch.Commit();
}
