#include "installer/setup/install_log.h"

#include "database/installed_tables.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/registry.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/dead_links.h"
#include "installer/setup/program_names.h"

#include <QDateTime>
#include <QFileInfo>
#include <QLibrary>

namespace {

constexpr TRegistryRoot machine = TRegistryRoot::LocalMachine;
const QString firstLine = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
const QString versionAttribute = "ULogVersion";
constexpr int currentVersion = 2;

const QString uninstallKey = "Deinstall\\RegKey";
const QString formerProject = "Deinstall\\FormerProject";
const QString formerTablesMark = "Deinstall\\FormerTables";
const QString isMovePending = "Deinstall\\FormerTablesTime";  // empty for no; it held a time once

QString ValuesKey(const QString& section) { return section + "\\Values"; }

NqException ErrorOf(const QString& text, const QString& fileName)
{
    return NqException(WideFormat(TranslateText(text), {fileName}));
}

QString CanonicalFolder(const QString& path) { return QFileInfo(ToDiskPath(path)).canonicalFilePath(); }

// The folder that these files were installed into, by the place of the uninstaller. Empty when that is still
// the given one, or unknown.
QString FormerFolder(const QStringList& files, const QString& folder)
{
    QString former;
    for (const QString& path : files) {
        const QFileInfo file(ToNativePath(path));
        if (WideCompareText(file.fileName(), OwnProgramName("NqUninstall.exe")) != 0)
            continue;
        if (CanonicalFolder(file.path()) == CanonicalFolder(folder))
            return {};
        former = file.path();  // the last one counts: it was written last
    }
    return former;
}

QString FolderOfEntry(const QString& path)
{
    const QString uninstaller = ReadRegistryWideString(machine, path, "UnInstallString");
    return uninstaller.isEmpty() ? QString() : QFileInfo(uninstaller).path();
}

// Another installation with this entry, the last one; empty when there is none
QString FindOtherOwner(const QString& keyName, const QString& ownFolder)
{
    QString owner;
    QDateTime time;
    for (const QString& folder : ListInstallationsInMenus()) {
        if (!IsOtherInstallation(folder, ownFolder))
            continue;
        const QFileInfo file(ToDiskPath(folder + "/Uninstall.log"));
        const auto log = OpenInstallLog(file.filePath());
        if (log && log->ReadString(uninstallKey) == keyName &&
            (owner.isEmpty() || file.lastModified() > time)) {
            owner = folder;
            time = file.lastModified();
        }
    }
    return owner;
}

// Gives the entry of an installation that goes to another one of the same catalogue.
void PassEntryOn(const QString& keyName, const QString& ownFolder)
{
    const QString path = UninstallEntryPath(keyName);
    const QString owner = FolderOfEntry(path);
    const QString next = FindOtherOwner(keyName, ownFolder);
    if (next.isEmpty()) {
        for (const QString& value : QStringList{"UnInstallString", "DisplayName"})
            RemoveRegistryValue(machine, path, value);
        return;
    }
    for (const QString& value : QStringList{"UnInstallString", "DisplayIcon"})
        if (const QString file = ReadRegistryWideString(machine, path, value); file.startsWith(owner + u'/'))
            WriteRegistryWideString(machine, path, value, next + file.mid(owner.size()));
}

}  // namespace

bool MayBePriceFile(const QString& path)
{
    const QString extension = ExtractExtNoDot(path);
    return IsExcelExtension(extension) || IsExtensionInList(extension, {u"TXT", u"CSV", u"ZIP"});
}

void WriteInstallLogList(TArvConfigXML& log, const QString& section, const QStringList& entries)
{
    TUpdateGuard batch(log);
    log.DeleteKey(section);
    log.WriteAttributeInt({}, versionAttribute, currentVersion);
    log.WriteAttributeInt(section, "Count", int(entries.size()));
    log.WriteStringList(ValuesKey(section), entries);
    batch.Commit();
}

QStringList ReadInstallLogList(const TArvConfigXML& log, const QString& section)
{
    if (log.ReadAttributeInt({}, versionAttribute, -1) >= currentVersion)
        return log.ReadStringList(ValuesKey(section));
    QStringList entries;
    const int count = log.ReadAttributeInt(section, "Count", -1);
    const auto entryKey = [&](int index) { return section + "\\F" + QString::number(index); };
    for (int i = 0; i < count && log.KeyExists(entryKey(i)); ++i)
        entries += log.ReadString(entryKey(i));
    return entries;
}

QStringList ReadInstalledFiles(const TArvConfigXML& log, const QString& folder)
{
    QStringList files = ReadInstallLogList(log, logFiles);
    const QString former = FormerFolder(files, folder);
    if (former.isEmpty())
        return files;
    const QString now = ToDiskPath(folder);
    for (QString& path : files)
        if (const QString native = ToNativePath(path); native.startsWith(former + u'/'))
            path = now + native.mid(former.size());
    return files;
}

void WriteInstallLogValue(TArvConfigXML& log, const QString& key, const QString& text,
                          const QString& userFlag)
{
    log.WriteString(key, text);
    if (!userFlag.isEmpty())
        log.WriteAttribute(key, "User", userFlag);
}

void NoteFormerProject(TArvConfigXML& log, const QString& projectFile, const QString& userFile, bool willMove)
{
    TUpdateGuard batch(log);
    WriteInstallLogValue(log, formerProject, projectFile);
    WriteInstallLogValue(log, formerTablesMark, ChecksumOfFile(userFile));
    WriteInstallLogValue(log, isMovePending, willMove ? "1" : QString());
    batch.Commit();
}

TFormerProject ReadFormerProject(const TArvConfigXML& log, const QString& userFile)
{
    const QString fileName = log.ReadString(formerProject);
    if (log.ReadString(isMovePending).isEmpty() || !SafeFileExists(fileName))
        return {};
    return {.fileName = fileName,
            .isCopyChanged = log.ReadString(formerTablesMark) != ChecksumOfFile(userFile)};
}

bool IsInstallLog(const QString& fileName, Qt::CaseSensitivity sensitivity)
{
    if (!SafeFileExists(fileName))
        return false;
    try {
        return TUnicodeFileReader(fileName, true).ReadLine().compare(firstLine, sensitivity) == 0;
    } catch (const NqException&) {
        return false;
    }
}

std::unique_ptr<TArvConfigXML> OpenInstallLog(const QString& fileName, Qt::CaseSensitivity sensitivity)
{
    if (!IsInstallLog(fileName, sensitivity))
        return nullptr;
    try {
        return std::make_unique<TArvConfigXML>(fileName, TXmlFileOptions{.showErrors = false});
    } catch (const NqException& error) {
        LogFailure(error);
        return nullptr;
    }
}

bool IsOtherInstallation(const QString& folder, const QString& ownFolder)
{
    return !folder.isEmpty() && CanonicalFolder(folder) != CanonicalFolder(ownFolder) &&
           IsInstallLog(ToDiskPath(folder + "/Uninstall.log"));
}

void TInstallFailures::Add(const QString& object, const QString& message)
{
    m_objects += object.isEmpty() ? " " : object;
    m_messages += message;
}

void TInstallFailures::Clear()
{
    m_objects.clear();
    m_messages.clear();
}

void TInstallFailures::Read(const TArvConfigXML& log)
{
    m_objects = ReadInstallLogList(log, logErrors);
    m_messages = ReadInstallLogList(log, logErrorTexts);
}

void TInstallFailures::Write(TArvConfigXML& log) const
{
    WriteInstallLogList(log, logErrors, m_objects);
    WriteInstallLogList(log, logErrorTexts, m_messages);
}

QString UninstallKeyName(const QString& language, const QString& catalogue)
{
    return "Orvane (" + language + ") " + ReplaceAll(catalogue, "\\", "_");
}

QString LanguageOfInstallation(const QString& logFile)
{
    const auto log = OpenInstallLog(logFile);
    const QString name = log ? log->ReadString(uninstallKey) : QString();
    return name.section(u'(', 1).section(u')', 0, 0);
}

QString UninstallEntryPath(const QString& keyName)
{
    return "\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\" + keyName;
}

void WriteUninstallRegistryEntry(const TUninstallEntry& entry)
{
    const QString path = UninstallEntryPath(entry.keyName);
    CreateRegistryKeyWide(machine, path, {});
    WriteRegistryWideString(machine, path, "UnInstallString", entry.uninstallCommand);
    WriteRegistryWideString(machine, path, "DisplayName", entry.displayName);
    WriteRegistryWideString(machine, path, "DisplayIcon", entry.displayIcon);
}

void RemoveUninstallRegistryEntry(const TArvConfigXML& log, const QString& ownFolder)
{
    const QString keyName = log.ReadString(uninstallKey);
    const QString name = TrimWide(keyName).split(u'\\', Qt::SkipEmptyParts).join(u'\\');
    if (name.isEmpty() || WideCompareText(name, u"Uninstall") == 0)  // that would be the list itself
        return;
    if (!IsOtherInstallation(FolderOfEntry(UninstallEntryPath(name)), ownFolder))
        PassEntryOn(name, ownFolder);
}

void RemoveUninstallEntriesOf(const QStringList& folders)
{
    for (const QString& keyName : ListRegistryKeys(machine, UninstallEntryPath({})))
        if (const QString folder = FolderOfEntry(UninstallEntryPath(keyName)); folders.contains(folder))
            PassEntryOn(keyName, folder);
}

void RegisterComServer(const QString& folder, const QString& fileName)
{
    if (TrimWide(fileName).isEmpty())
        return;
    const QString path = ToDiskPath(folder + u'/' + fileName);
    if (!SafeFileExists(path))
        throw ErrorOf("!!Datei %s nicht gefunden !", path);
    QLibrary library(path);
    if (!library.load())
        throw ErrorOf("!!Datei %s kann nicht geladen werden !", path);
    const auto registerServer = reinterpret_cast<int (*)()>(library.resolve("DllRegisterServer"));
    const int result = registerServer ? registerServer() : 0;
    library.unload();
    if (!registerServer)
        throw ErrorOf("!!Keine Registrierungsroutine in Datei %s vorhanden !", path);
    if (result != 0)
        throw ErrorOf("!!Registrierung der Datei %s nicht erfolgreich !", path);
}
