/*
 * Answers questions that are put in terms of Windows on a system that isn't Windows. Versions of
 * Java and .NET and some folders come from registry values; where these are missing, the answer is
 * empty or a folder usual on Unix. The version of Windows is a position in a fixed list, and the
 * rights are those of the process's effective user.
 */
#include "installer/setup/system_queries.h"

#include "configuration/languages.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/registry.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "installer/setup/setup_tools.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QSysInfo>
#include <unistd.h>

namespace {

constexpr TRegistryRoot machine = TRegistryRoot::LocalMachine;
const QString systemKey = "Software\\Microsoft\\Windows\\CurrentVersion";

// The order is part of the meaning: a code is the position counted from 1, so 1 is "Windows 95"
// and 11 "Windows XP". A name added at the end also raises the version that this system reports.
const QStringList versionNames = {"Windows 95",     "Windows 95 OSR2", "Windows 98",     "Windows 98 SE",
                                  "Windows ME",     "Windows NT 3.1",  "Windows NT 3.5", "Windows NT 3.51",
                                  "Windows NT 4.0", "Windows 2000",    "Windows XP"};

QString FolderFromRegistry(const QString& name, const QString& defaultFolder)
{
    const QString folder = ReadRegistryStringDefault(machine, systemKey, name, {});
    // Only the registry's value is converted; a default must be a native path already.
    return ExcludeTrailingSlash(folder.isEmpty() ? defaultFolder : ToNativePath(folder));
}

}  // namespace

// value() gives an empty text for positions outside the list, so code 0 needs no check.
QString WindowsVersionName(int code) { return versionNames.value(code - 1); }

int WindowsVersionCode() { return int(versionNames.size()); }

QString WindowsVersionText()
{
    const QString version = QSysInfo::productVersion();
    const QString minor = NthField(version, 2, u'.');
    // "22.04" stays as it is, and "12" becomes "12.0".
    return NthField(version, 1, u'.') + u'.' + (minor.isEmpty() ? "0" : minor);
}

int WindowsLanguageId()
{
    const QString locale = QLocale::system().name();
    // American English has an entry of its own; other locales go by their first two letters,
    // "de_DE" by "de".
    const int position = IndexOfLanguage(locale == "en_US" ? QString("US") : locale.left(2));
    // A language that isn't in the table counts as the first one there.
    const TLanguage& language = LanguageTable().at(std::max(position, 0));
    // The upper byte holds the sublanguage, 0x04 when the table names none. For German, whose
    // primary number is 7, this is 0x0407, or 1031.
    return (language.sub == 0 ? 0x04 : language.sub) << 8 | language.primary;
}

// The effective user counts, so an installer started through sudo is an administrator's.
bool IsAdminMember() { return geteuid() == 0; }

void ShutdownWindows()
{
    TUserPrompts::Current().Tell("!!Bitte starten Sie den Rechner neu, damit die Installation wirksam wird.",
                                 TPromptKind::Information);
}

QString JavaRuntimeVersion()
{
    return ReadRegistryStringDefault(machine, "Software\\JavaSoft\\Java Runtime Environment",
                                     "CurrentVersion", {});
}

QStringList ListDotNetVersions()
{
    const QString root =
        ReadRegistryStringDefault(machine, "Software\\Microsoft\\.NETFramework", "InstallRoot", {});
    // Registry keys alone don't suffice: the folder they name must exist as well.
    if (root.isEmpty() || !QFileInfo(ToDiskPath(root)).isDir())
        return {};
    QStringList versions;
    for (const QString& name : ListRegistryKeys(machine, "Software\\Microsoft\\NET Framework Setup\\NDP")) {
        const qsizetype firstDigit = name.indexOf(QRegularExpression("[0-9]"));
        // "v2.0.50727" gives "2.0". A key without a digit adds an empty text, and equal versions
        // are not merged.
        versions += TakeVersionParts(firstDigit < 0 ? QString() : name.mid(firstDigit), 2);
    }
    return versions;
}

QString GetHighestDotNetVersion()
{
    QString highest;
    for (const QString& version : ListDotNetVersions())
        if (highest.isEmpty() || CompareVersionText(version, highest) > 0)
            highest = version;
    return highest;
}

QString TakeVersionParts(const QString& version, int count)
{
    // A version with fewer parts is returned whole.
    return version.split(u'.').mid(0, count).join(u'.');
}

QString ProgramFilesFolder()
{
    // Only root can normally write to "/opt"; others install below their own application data.
    return FolderFromRegistry("ProgramFilesDir", IsAdminMember()
                                                     ? QString("/opt")
                                                     : GetSpecialFolderPath(TSpecialFolder::ApplicationData));
}

QString CommonFilesFolder()
{
    // The default follows the program folder, also when the registry has named that one.
    return FolderFromRegistry("CommonFilesDir", ProgramFilesFolder() + "/Common Files");
}

QString SystemFolder() { return "/usr/lib"; }

QString WindowsFolder() { return "/usr"; }

void WritePersonalDir(const QString& folder)
{
    // A failure is only logged, so callers go on and don't learn of it.
    if (!RecordPersonalDir(folder))
        LogFailure("The folder of the user's own data can't be recorded");
}

void SetPersonalDirIfChanged(const QString& folder, bool force)
{
    // With force, the record is written even when the folder is the present one.
    if (force || WideCompareText(folder, GetPersonalFolder()) != 0)
        WritePersonalDir(folder);
}
