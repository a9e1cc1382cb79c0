// TInstCfgList: every decision of one installation, as named parameters. The configuration fills them, the
// pages change them, and the work reads them.
#pragma once

#include "foundation/files/paths.h"
#include "foundation/text/multi_language_text.h"
#include "installer/setup/moved_files.h"

#include <QSet>
#include <QStringList>
#include <vector>

// A parameter's name, and what it gives while it isn't set.
struct TInstParam
{
    QString name;
    QString value = {};
    QString flag = "0";
    QString complaint = {};  // the message when it isn't set, not translated
};

struct TInstCFGItem
{
    QString name;
    QString value;  // a text, a native path, or a list with "|" between its entries
    QString flag;   // "1" and "0", or a number
};

namespace params {

// Choices and states: flags, unless something else is said
inline const TInstParam SelectMode = {"SELECTMODE", "VOLL"};  // the value names the mode, the flag numbers it
inline const TInstParam InstallModi = {"INSTALLMODI", {}, "0", "No Installmodes defined !"};  // a list
inline const TInstParam CdSatz = {"CDSATZ"};
inline const TInstParam CopyMode = {"COPYMODE"};  // in CD mode, "1" copies the data and not the program
inline const TInstParam SelectProject = {"SELECTPROJECT"};
inline const TInstParam InstallAcrobat = {"INSTALLACROBAT"};
inline const TInstParam InstallAcrobatStart = {"INSTALLACROBATSTART"};
inline const TInstParam InstallSvg = {"INSTALLSVG"};
inline const TInstParam AcrobatApi = {"ACROBATAPI"};
inline const TInstParam NoViewerSprachDlg = {"NOVIEWERSPRACHDLG"};  // "1": the wizard has the page
inline const TInstParam SyncSprachen = {"SYNCSPRACHEN"};
inline const TInstParam IsDovrelInstall = {"ISDOVRELINSTALL"};
inline const TInstParam UseLocalPath = {"USELOCALPATH"};
inline const TInstParam MakeDesktopLink = {"MAKEDESKTOPLINK"};
inline const TInstParam MakeLinkFile = {"MAKELINKFILE"};
inline const TInstParam MakeHandbuchLink = {"MAKEHANDBUCHLINK"};
inline const TInstParam MakeHandbuchGroup = {"MAKEHANDBUCHGROUP"};
inline const TInstParam AllUsers = {"ALLUSERS", {}, "1"};
inline const TInstParam StartAfterInst = {"STARTAFTERINST"};
inline const TInstParam TranslateLinks = {"TRANSLATELINKS"};
inline const TInstParam InstError = {"INSTERROR"};
inline const TInstParam DialogCount = {"DIALOGCCOUNT"};

// Names, texts and languages
inline const TInstParam InstName = {"INSTNAME", "Installprojekt Tellmar"};
inline const TInstParam InstNameCp = {"INSTNAMECP", "Installprojekt Tellmar"};
inline const TInstParam Copyright = {"COPYRIGHT"};
inline const TInstParam AppVersion = {"APPVERSION", "0.00"};
inline const TInstParam AppVersionCp = {"APPVERSIONCP"};
inline const TInstParam AppFullVersion = {"APPFULLVERSION", "0.00"};
inline const TInstParam InstCdVersion = {"INSTCDVERSION"};  // read it by CdVersion
inline const TInstParam PrgGroupName = {"PRGGROUPNAME", "Orvane"};
inline const TInstParam PrgLinkName = {"PRGLINKNAME", "Parts catalouge"};
inline const TInstParam UninstLinkName = {"UNINSTLINKNAME", "Deinstalltion ARV"};
inline const TInstParam UserDokuLinkName = {"USERDOKULINKNAME", "Quickstart"};
inline const TInstParam UserDocu = {"USERDOCU"};
inline const TInstParam AvailLang = {"AVAILLANG", {}, "0", "No Installlanguages defined !"};  // a list
inline const TInstParam AvailLangViewer = {
    "AVAILLANGVIEWER", {}, "0", "No Viewerlanguages defined !"};  // a list
inline const TInstParam InstSprache = {"INSTSPRACHE", "de", "0",
                                       "No Startlanguage  defined !\n\r   use German for default"};
inline const TInstParam InstViewerSprache = {"INSTVIEWERSPRACHE"};  // read it by ViewerLanguage
// That in which the catalogue has started for this user so far; set when he is asked for another one
inline const TInstParam LanguageOfUser = {"LANGUAGEOFUSER"};
inline const TInstParam ProductId = {"PRODUCTID"};
inline const TInstParam CdId = {"CDID"};

// Folders, files and lists
inline const TInstParam InstDir = {"INSTDIR", "\\\\", "vFalse"};  // "1": it was there before
inline const TInstParam BackupPath = {"BACKUPPATH", "\\Backup"};
inline const TInstParam FormerProject = {"FORMERPROJECT"};  // a copy of that of the earlier installation
// That of an edition in another folder, whose shortcuts have gone to this one
inline const TInstParam FormerProjectInMenu = {"FORMERPROJECTINMENU"};
inline const TInstParam PersonalDir = {"PEROSONALDIR"};  // read it by PersonalFolder
inline const TInstParam ProgramFilesPath = {"WINDOWSPRPOGPATH"};
inline const TInstParam WindowsPath = {"WINDOWSPATH"};
inline const TInstParam WindowsSystemPath = {"WINDOWSSYSTEMPATH"};
inline const TInstParam CommonFilesPath = {"COMMONFILESPATH"};
inline const TInstParam WinVersion = {"WINVERSION", "0.0"};
inline const TInstParam AppExeName = {"APPEXENAME", "Arv.exe"};
inline const TInstParam StartApp = {"STARTAPP", "not defined"};
inline const TInstParam StartUninstall = {"STARTUNINSTALL"};
inline const TInstParam UninstFileName = {"UNINSTFILENAME", "NqUninstall.exe"};
inline const TInstParam LogFile = {"LOGFILE", "Uninstall.log"};
inline const TInstParam BlackListFile = {"BLACKLISTFILE", "BlackList.txt"};
inline const TInstParam BackupListFile = {"BACKUPLISTFILE", "Backuplist.txt"};
inline const TInstParam BlackList = {"BLACKLIST"};  // these are lists
inline const TInstParam BackupList = {"BACKUPLIST"};
inline const TInstParam NoUpdateList = {"NOUPDATELIST"};
inline const TInstParam NoCopyList = {"NOCOPYLIST"};
inline const TInstParam NoCopyDirList = {"NOCOPYDIRLIST"};    // read it by FoldersNotCopied
inline const TInstParam SrcDirProgList = {"SRCDIRPROGLIST"};  // read it by ProgramFolders
inline const TInstParam SrcDirDataList = {"SRCDIRDATALIST"};  // read it by DataFolders
inline const TInstParam SrcDirNetList = {"SRCDIRNETLIST"};
inline const TInstParam LocalTables = {"LOCALTABLES"};  // read it by LocalTableMasks
inline const TInstParam AcrobatDir = {"ACROBATDIR", "ACROBAT"};

// Results of the disk check
inline const TInstParam FreeSpace = {"FREESPACE"};
inline const TInstParam InstSize = {"INSTSIZE"};

// Result of the copying: the documents that have come only in part or not at all, a list
inline const TInstParam IncompleteDocuments = {"INCOMPLETEDOCUMENTS"};

}  // namespace params

class TInstCfgList
{
public:
    // The installation medium: where the installer lies.
    explicit TInstCfgList(const QString& mediumFolder = GetProgramDir()) : m_mediumFolder(mediumFolder) {}

    void SetInstallParam(const TInstParam& param, const QString& value, const QString& flag = "0");
    void SetFlag(const TInstParam& param, bool isOn) { SetInstallParam(param, {}, isOn ? "1" : "0"); }
    const TInstCFGItem* FindInstallParam(const QString& name) const;    // in this very spelling
    const std::vector<TInstCFGItem>& Items() const { return m_items; }  // in the order in which they came

    QString Value(const TInstParam& param) const;
    QString Flag(const TInstParam& param) const;
    bool IsOn(const TInstParam& param) const { return Flag(param) == "1"; }
    QStringList List(const TInstParam& param) const;

    const QString& MediumFolder() const { return m_mediumFolder; }
    QString InstallFolder() const { return ToNativePath(Value(params::InstDir)); }
    QString InInstallFolder(const QString& relativePath) const;  // as the disk spells it
    QString InstallLogFile() const { return InInstallFolder(Value(params::LogFile)); }
    // True when an edition lies in the folder. A first installation that has failed may have left its log.
    bool IsUpdate() const;
    // True when only the user's files are installed and the rest stays on the medium. A set of discs is
    // always installed as a whole.
    bool IsBesideMedium() const { return Flag(params::SelectMode) == "1" && !IsOn(params::CdSatz); }
    // True for a file that such an installation doesn't need, because the viewer reads that of the medium.
    bool StaysOnMedium(const QString& relativePath) const;
    // The catalogue's data are moved to a database server.
    bool IsNetworkMode() const { return Flag(params::SelectMode) == "2"; }
    QString PersonalFolder() const;
    QString ViewerLanguage() const;  // that of the installer when it isn't set
    QString CdVersion() const;       // this month when it isn't set

    // Folders of the medium with their full paths, whose letter case need not be the disk's.
    QStringList FoldersNotCopied() const;
    QStringList ProgramFolders() const;
    QStringList DataFolders() const;
    QStringList LocalTableMasks() const;

private:
    const TInstCFGItem* Find(const TInstParam& param) const;  // complains when it isn't set

    QString m_mediumFolder;
    std::vector<TInstCFGItem> m_items;
};

// Files of the medium that are not copied: some never, and some not in an update.
class TExcludedFiles
{
public:
    explicit TExcludedFiles(const TInstCfgList& parameters);
    bool Contains(const QString& relativePath) const;  // in any letter case

private:
    QSet<QString> m_files;
};

struct TInstModes
{
    QString name;
    QString caption;  // a "!!" text
    bool isInstallMode;
};

// Positions 0 to 2 are the numbers of the modes in the flag of SELECTMODE.
const QList<TInstModes>& InstModes();
QString GetInstallModeCaption(int index);  // empty for an unknown one
int FindInstallMode(const QString& name);  // in this very spelling; -1 when absent

// Sets what the system tells, and the states with which an installation begins.
void SetSystemInstallParams(TInstCfgList& parameters);
// The caption "Version 4.0" of the program file, which also becomes a parameter.
QString ReadAppVersionParams(TInstCfgList& parameters, const QString& programFile);

// The interface language of the program with this registry key. An empty key is ignored.
void WriteRegistryLanguage(const QString& programKey, const QString& language);
QString ReadRegistryLanguage(const QString& programKey);
QString GetProductRegistryKey(const TInstCfgList& parameters);  // of PRODUCTID; empty when it has none
bool IsMainProduct(const TInstCfgList& parameters);             // the product brings a catalogue of its own

// Moves the files that the list (BLACKLIST or BACKUPLIST) names from the installation folder to the backup
// folder. The user's own tables always stay.
QList<TMovedFile> MoveListedFilesToBackup(const TInstCfgList& parameters, const TInstParam& list);
// Moves a file or folder to where the backup folder keeps what lay at the given place, and returns that path:
// an empty one when it failed.
QString MoveToBackup(const TInstCfgList& parameters, const QString& path, const QString& place);
// Deletes the installed files in the listed folders, and the folders. One that has other files, which may be
// the user's, moves into the backup folder.
QList<TMovedFile> RemoveListedFolders(const TInstCfgList& parameters, const TInstParam& list,
                                      const QStringList& installedFiles);
