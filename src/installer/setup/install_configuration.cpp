#include "installer/setup/install_configuration.h"

#include "configuration/config.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/text_files.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/program_names.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/system_queries.h"

#include <QFileInfo>

namespace {

bool IsTrue(const QString& attribute) { return WideUpperCase(attribute) == "TRUE"; }

// Tables that an update keeps: the user's tables in the formats of older catalogues.
QString TablesKeptInUpdate()
{
    QStringList files;
    for (const QString& folder : QStringList{"DATA", "LOCAL"})
        for (const QString& name : QStringList{"BEST_H.DBF", "BEST_H.DBT", "BEST_H1.NTX", "BESTELL.DBF",
                                               "BESTELL.DBT", "BESTELL1.NTX", "BESTELL2.NTX", "NOTIZ.DBF",
                                               "NOTIZ.DBT", "NOTIZ1.NTX", "NOTIZ2.NTX"})
            files += folder + u'\\' + name;
    return files.join(u'|');
}

QString ProgramName(const TArvConfig& config)
{
    const QString name = QFileInfo(config.Read(keys::InstalledProgram)).fileName();
    return OwnProgramName(name.isEmpty() ? keys::InstalledProgram.defaultValue : name);
}

// Below it, the user's settings for this catalogue lie in the folder that the medium names. Another catalogue
// may have another location.
QString LocationOfUserData(const TArvConfig& config)
{
    QString folder = config.Storage().GetUserConfigDir();
    QStringList names =
        BackslashesToSlashes(config.Read(keys::InstallFolder)).split(u'/', Qt::SkipEmptyParts);
    while (!names.isEmpty() && folder.endsWith(u'/' + names.last(), Qt::CaseInsensitive))
        folder.chop(names.takeLast().size() + 1);
    return folder;
}

// TInstallConfigReader: reads the configuration into the parameters, once.
class TInstallConfigReader
{
public:
    TInstallConfigReader(TInstCfgList& parameters, const TArvConfig& config)
        : m_parameters(parameters),
          m_config(config)
    {}

    void ReadLanguages()
    {
        SetList(params::AvailLang, m_config.GetInstallLanguages());
        SetList(params::AvailLangViewer, m_config.GetViewerLanguages());
    }

    void ReadChosenLanguages()
    {
        ApplyInstallLanguage(m_config);
        Set(params::InstSprache, WideUpperCase(m_config.GetInstallLanguage()));
        Set(params::InstViewerSprache, WideUpperCase(m_config.GetInstallViewerLanguage()));
    }

    void ReadKindAndNames()
    {
        SetViewerLanguagePageParam(m_parameters, m_config);
        m_parameters.SetFlag(params::CdSatz, IsCdSet(m_config));
        m_parameters.SetFlag(params::IsDovrelInstall,
                             IsTrue(m_config.ReadAttribute(keys::InstallSection, "Dovrel")));
        SetFlag(params::SyncSprachen, keys::SyncLanguages);
        Set(params::Copyright, TextOf(keys::InstallCopyright, {}));
        const QString name = TextOf(keys::InstallationName, "Tellmar Orvane");
        Set(params::InstName, name);
        Set(params::InstNameCp, name);
        Set(params::AppExeName, ProgramName(m_config));
        const QString program = FirstMatchingFile(m_parameters.MediumFolder(), ProgramName(m_config));
        ReadAppVersionParams(m_parameters, program.isEmpty() ? m_parameters.MediumFolder() + u'/' +
                                                                   OwnProgramName("install.exe")
                                                             : program);
    }

    void ReadChoices()
    {
        ReadInstallFolder();
        QStringList modes = m_config.Read(keys::InstallModes);
        if (IsCdSet(m_config))  // a packed catalogue can't stay on its disc
            modes.removeIf([](const QString& mode) { return WideCompareText(mode, u"CD") == 0; });
        SetList(params::InstallModi, modes);
        ReadProduct();
        Set(params::CdId, m_config.ReadString(keys::CatalogIdentifier.key));
        LoadList(params::BlackList, params::BlackListFile);
        LoadList(params::BackupList, params::BackupListFile);
        const QString mode = ReadInstallMode(m_config);
        m_parameters.SetInstallParam(params::SelectMode, mode, ModeNumber(mode));
        SetFlag(params::InstallAcrobat, keys::InstallsAcrobat);
        SetFlag(params::InstallAcrobatStart, keys::OffersAcrobat);
        SetFlag(params::InstallSvg, keys::InstallsSvgViewer);
        SetFlag(params::SelectProject, keys::InstallSelectsProject);
        SetFlag(params::UseLocalPath, keys::UseLocalPath);
        Set(params::PersonalDir,
            m_config.Read(keys::UseLocalPath) ? LocationOfUserData(m_config) : GetPersonalFolder());
    }

    void ReadFixedLists()
    {
        m_parameters.SetFlag(params::AcrobatApi, true);
        Set(params::LogFile, "Uninstall.log");
        Set(params::BlackListFile, "BlackList.txt");
        Set(params::BackupListFile, "Backuplist.txt");
        Set(params::NoUpdateList, TablesKeptInUpdate());
        Set(params::NoCopyDirList, "\\ADOBE|\\EXTINSTALLER");
        Set(params::NoCopyList, WideUpperCase(FilesNotCopied().join(u'|')));
        ReadFolderLists();
        Set(params::SrcDirNetList, "ROOT|\\LOGO");
        Set(params::AcrobatDir, "ADOBE");
        Set(params::LocalTables, "BEST_H|BESTELL|NOTIZ|PREISE");
    }

    void ReadShortcuts()
    {
        Set(params::PrgGroupName, TextOf(keys::ProgramGroup, "Orvane"));
        Set(params::PrgLinkName, TextOf(keys::ProgramLinkName, "Tellmar Orvane"));
        Set(params::UninstLinkName, TextOf(keys::UninstallLinkName, "Deinstallation"));
        Set(params::UserDokuLinkName, TextOf(keys::ManualLinkName, "Quickstart"));
        Set(params::UserDocu, ManualOnMedium());
        Set(params::UninstFileName, OwnProgramName("NqUninstall.exe"));
        Set(params::TranslateLinks, {});
        SetFlag(params::MakeDesktopLink, keys::MakesDesktopLink);
        SetFlag(params::MakeLinkFile, keys::MakesLinkFile);
        SetFlag(params::MakeHandbuchLink, keys::MakesManualLink);
        SetFlag(params::MakeHandbuchGroup, keys::MakesManualGroup);
        SetFlag(params::AllUsers, keys::ForAllUsers);
        Set(params::StartApp, ProgramToStart(m_parameters, m_config));
        Set(params::StartUninstall, m_parameters.InstallFolder() + u'/' + OwnProgramName("NqUninstall.exe"));
        SetFlag(params::StartAfterInst, keys::StartsAfterInstallation);
    }

private:
    void Set(const TInstParam& param, const QString& value) { m_parameters.SetInstallParam(param, value); }
    void SetList(const TInstParam& param, const QStringList& list)
    {
        Set(param, WideUpperCase(list.join(u'|')));
    }
    void SetFlag(const TInstParam& param, const TConfigKey<bool>& key)
    {
        m_parameters.SetFlag(param, m_config.Read(key));
    }

    QString TextOf(const QString& key, const QString& defaultText) const
    {
        const QString text =
            m_config.ReadMultiSprache(key).GetTextOrOther(m_parameters.Value(params::InstSprache));
        return text.isEmpty() ? defaultText : text;
    }

    static QString ModeNumber(const QString& mode)
    {
        const int number = FindInstallMode(mode);
        return QString::number(number >= 0 && InstModes()[number].isInstallMode ? number : 0);
    }

    void ReadInstallFolder()
    {
        const QString named = m_config.ReadString(keys::InstallFolder.key);
        const QString folder =
            FolderNamedByMedium(m_parameters, named.isEmpty() ? QString("\\OrvaneKat") : named);
        Set(params::InstDir, folder);
        Set(params::BackupPath, folder + BackslashesToSlashes(params::BackupPath.value));
    }

    void ReadProduct()
    {
        const QString product = m_config.ReadAttribute(keys::InstallSection, "Product");
        if (product.isEmpty())
            m_parameters.SetFlag(params::IsDovrelInstall, false);
        else
            Set(params::ProductId, product);
    }

    void LoadList(const TInstParam& param, const TInstParam& fileParam)
    {
        const QString fileName = m_parameters.MediumFolder() + u'/' + m_parameters.Value(fileParam);
        if (!SafeFileExists(fileName))
            return;
        QStringList lines;
        for (TUnicodeFileReader reader(fileName, IsUtf8File(fileName)); !reader.Eof();)
            lines += reader.ReadLine();
        Set(param, lines.join(u'|'));
    }

    QStringList FilesNotCopied() const
    {
        QStringList files = {OwnProgramName("INSTALL.EXE"),
                             "INSTALLER",
                             "INSTALL.INI",
                             OwnProgramName("AUTOSTART.EXE"),
                             "STARTMEDIUM",
                             "INSTALL.CFG",
                             "SETUPICON.ICO",
                             "AUTORUN.INF"};
        AddMatchingFileNames(files, m_parameters.MediumFolder(), OwnLibraryName("install_locale*.dll"));
        if (IsDovrel(m_config))
            files +=
                {"ACE32.DLL",  "ADSLOC32.DLL", "ADSLOCAL.CFG",          "ANSI.CHR",      "AXCWS32.DLL",
                 "CUSTOM.XML", "ARVLINK.API",  "OVFulltextCreator.api", "Blacklist.txt", "Backuplist.txt"};
        return files;
    }

    // What lies below NqJava belongs to the program, everything else is data.
    void ReadFolderLists()
    {
        const QString medium = m_parameters.MediumFolder();
        const bool hasSystems = SafeFileExists(medium + u'/' + OwnLibraryName("ArvPlugPms_01.dll"));
        QStringList extra = {"ROOT", "\\LOGO", "\\LOGO\\PRINT"};
        if (hasSystems)
            extra = QStringList{"ROOT", "\\LOGO", "\\SYSTEMS", "\\SYSTEM", "\\LOGO\\PRINT"};
        QStringList folders;
        QString programFolders;
        CollectFolderList(medium + "/NqJava", "\\NqJava", folders, programFolders, extra);
        Set(params::SrcDirProgList, WideUpperCase(programFolders));
        QString dataFolders;
        CollectFolderList(medium, {}, folders, dataFolders);
        Set(params::SrcDirDataList, WideUpperCase(RemoveListEntriesContaining("\\NqJava", dataFolders)));
    }

    // The manual's file on the medium; the configuration may name it with its path.
    QString ManualOnMedium() const
    {
        const QString manual = ToNativePath(TextOf(keys::Manual, {}));
        const QString medium = m_parameters.MediumFolder();
        return manual.startsWith(medium + u'/', Qt::CaseInsensitive) ? manual.mid(medium.size()) : manual;
    }

    TInstCfgList& m_parameters;
    const TArvConfig& m_config;
};

}  // namespace

QString FolderNamedByMedium(const TInstCfgList& parameters, QString folder)
{
    if (folder.mid(1, 1) == ":")
        folder.remove(0, 2);
    const bool isForShell = folder.startsWith(u'~') || folder.startsWith(u'"');
    if (!IsAbsolutePath(folder) && !isForShell)  // else it is refused later
        folder = parameters.Value(params::ProgramFilesPath) + u'/' +
                 (folder.startsWith(u'\\') ? folder.mid(1) : folder);
    return ExcludeTrailingSlash(ToNativePath(folder));
}

void ReadInstallConfig(TInstCfgList& parameters, const TArvConfig& config, bool isPartial)
{
    TInstallConfigReader reader(parameters, config);
    reader.ReadLanguages();
    if (!isPartial)
        reader.ReadChosenLanguages();
    reader.ReadKindAndNames();
    if (!isPartial)
        reader.ReadChoices();
    reader.ReadFixedLists();
    reader.ReadShortcuts();
}

// The edition of the program that edits tables lies in a folder of its own.
QString ProgramToStart(const TInstCfgList& parameters, const TArvConfig& config)
{
    const QString stored = BackslashesToSlashes(config.ReadString(keys::InstalledProgram.key));
    const bool startsOnMedium = parameters.IsOn(params::CopyMode);
    return (startsOnMedium ? parameters.MediumFolder() : parameters.InstallFolder()) + u'/' +
           (IsDovrel(config) && !stored.isEmpty() ? stored : ProgramName(config));
}

void ApplyInstallLanguage(const TArvConfig& config)
{
    const QString language = WideUpperCase(config.GetInstallLanguage());
    SetCurrentLanguage(language.isEmpty() ? "DE" : language);
}

void SetViewerLanguagePageParam(TInstCfgList& parameters, const TArvConfig& config)
{
    parameters.SetFlag(params::NoViewerSprachDlg, config.Read(keys::ViewerLanguagePage) &&
                                                      !IsDovrel(config) &&
                                                      config.ReadAttribute({}, "CDSATZ").isEmpty());
}

void CollectFolderList(const QString& baseFolder, const QString& prefix, QStringList& list,
                       QString& joinedText, const QStringList& extraEntries)
{
    list.clear();
    for (const QString& name : ListFolders(baseFolder, TFolderList::RelativePathsInTree))
        list += prefix + u'\\' + SlashesToBackslashes(name);
    list += extraEntries;
    if (!list.isEmpty())
        joinedText = list.join(u'|');
}

QString RemoveListEntriesContaining(const QString& needle, const QString& list)
{
    QStringList entries = list.split(u'|');
    entries.removeIf([&](const QString& entry) { return entry.contains(needle, Qt::CaseInsensitive); });
    return entries.isEmpty() ? list : entries.join(u'|');
}

void AddMatchingFileNames(QStringList& list, const QString& folder, const QString& mask)
{
    for (const QString& name : ListFolder(folder, mask))
        list += WideUpperCase(name);
}

bool IsDovrel(const TArvConfig& config)
{
    return !config.ReadAttribute(keys::InstallSection, "Dovrel").isEmpty();
}

QString ReadInstallMode(const TArvConfig& config)
{
    const QString mode = IsCdSet(config) ? QString() : WideUpperCase(config.Read(keys::InstallMode));
    return mode.isEmpty() ? params::SelectMode.value : mode;
}

bool IsCdSet(const TArvConfig& config) { return IsTrue(config.ReadAttribute({}, "CDSATZ")); }
