// The install log "Uninstall.log": what an installation has put on the machine, and what went wrong. The
// uninstaller removes an installation by it.
#pragma once

#include "configuration/xml_file.h"

#include <memory>

// The lists of the log. A failure has its object in Error and its message, untranslated, at the same place in
// Errortext.
inline const QString logFiles = "Files";
inline const QString logErrors = "Error";
inline const QString logErrorTexts = "Errortext";
// Checksums of the price files that installations have brought. A user may save his own under the same name.
inline const QString logPriceFiles = "PriceFiles";
bool MayBePriceFile(const QString& path);
// The user's own folders that were empty before, by their paths in the installation folder
inline const QString logEmptyFolders = "EmptyFolders";

void WriteInstallLogList(TArvConfigXML& log, const QString& section, const QStringList& entries);
QStringList ReadInstallLogList(const TArvConfigXML& log, const QString& section);  // also from older logs
// The files that the log names, where they lie now: the folder may have been moved with its log, or copied.
QStringList ReadInstalledFiles(const TArvConfigXML& log, const QString& folder);
void WriteInstallLogValue(TArvConfigXML& log, const QString& key, const QString& text,
                          const QString& userFlag = {});

// The project file of the earlier edition. It leads to the server that has the notes and orders until the new
// edition has moved there too; meanwhile the new edition has a copy of them.
struct TFormerProject
{
    QString fileName = {};       // empty when there is none
    bool isCopyChanged = false;  // the user has written notes or orders since
};
// Unless the edition will move, the user has left that server, and the former project is forgotten.
void NoteFormerProject(TArvConfigXML& log, const QString& projectFile, const QString& userFile,
                       bool willMove);
TFormerProject ReadFormerProject(const TArvConfigXML& log, const QString& userFile);

// True when the folder holds an installation, and not the one in ownFolder.
bool IsOtherInstallation(const QString& folder, const QString& ownFolder);
// The first line of a log is the XML declaration. The installer accepts it in any letter case.
bool IsInstallLog(const QString& fileName, Qt::CaseSensitivity sensitivity = Qt::CaseSensitive);
// Null when there is none, or a damaged one.
std::unique_ptr<TArvConfigXML> OpenInstallLog(const QString& fileName,
                                              Qt::CaseSensitivity sensitivity = Qt::CaseSensitive);

// TInstallFailures: the failures of one installation.
class TInstallFailures
{
public:
    void Add(const QString& object, const QString& message);  // an empty object becomes a blank
    void Clear();
    bool IsEmpty() const { return m_objects.isEmpty(); }
    const QStringList& Objects() const { return m_objects; }
    const QStringList& Messages() const { return m_messages; }

    void Read(const TArvConfigXML& log);
    void Write(TArvConfigXML& log) const;

private:
    QStringList m_objects;
    QStringList m_messages;
};

// The entry in the system's list of installed programs. Errors are NqExceptions.
struct TUninstallEntry
{
    QString keyName;
    QString displayName;
    QString uninstallCommand;
    QString displayIcon;
};
// The name of its key, which is the same for all installations of one catalogue in one language.
QString UninstallKeyName(const QString& language, const QString& catalogue);
QString UninstallEntryPath(const QString& keyName);      // its key in the registry
QString LanguageOfInstallation(const QString& logFile);  // by that name; empty when there is none
void WriteUninstallRegistryEntry(const TUninstallEntry& entry);
// Installations of one catalogue in several folders share the entry. The last one has it; when that goes,
// another one gets it.
void RemoveUninstallRegistryEntry(const TArvConfigXML& log, const QString& ownFolder);
void RemoveUninstallEntriesOf(const QStringList& folders);  // without their logs: they were deleted by hand

// Lets a control library register itself. An empty name does nothing; an NqException says what failed.
void RegisterComServer(const QString& folder, const QString& fileName);
