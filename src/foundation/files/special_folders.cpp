/*
 * Answers where the special folders lie, by mapping them to Qt's standard locations, and keeps the
 * user's choice of a personal folder in the registry. RecordPersonalDir stores the folder together
 * with the home of that moment. ReadPersonalDir compares the two, so that a folder within the home
 * follows when the home has moved.
 */
#include "foundation/files/special_folders.h"

#include "foundation/files/paths.h"
#include "foundation/system/registry.h"
#include "foundation/system/user_name.h"

#include <QStandardPaths>

namespace {

const QString personalDirKey = "SOFTWARE\\Tellmar\\Viewer\\NqPersonalDir";
const QString personalDirValue = "PersonalDir";
const QString homeValue = "Home";  // where the user's home was then

QString OfUser(QStandardPaths::StandardLocation location)
{
    return QStandardPaths::writableLocation(location);
}

// The last place that is searched is the one of the whole machine.
QString OfMachine(QStandardPaths::StandardLocation location)
{
    // last() must not meet an empty list, so a location that is passed here needs at least one
    // folder.
    return QStandardPaths::standardLocations(location).last();
}

}  // namespace

QString GetSpecialFolderPath(TSpecialFolder folder)
{
    switch (folder) {
    case TSpecialFolder::Desktop:
    case TSpecialFolder::DesktopDirectory:
        return OfUser(QStandardPaths::DesktopLocation);
    case TSpecialFolder::Programs:
    case TSpecialFolder::StartMenu:
        return OfUser(QStandardPaths::ApplicationsLocation);
    case TSpecialFolder::CommonPrograms:
    case TSpecialFolder::CommonStartMenu:
        return OfMachine(QStandardPaths::ApplicationsLocation);
    case TSpecialFolder::Startup:
    case TSpecialFolder::AltStartup:
        // Desktops that follow the freedesktop rules start the entries of "autostart" below the
        // configuration folders at login.
        return OfUser(QStandardPaths::GenericConfigLocation) + "/autostart";
    case TSpecialFolder::CommonStartup:
    case TSpecialFolder::CommonAltStartup:
        return OfMachine(QStandardPaths::GenericConfigLocation) + "/autostart";
    case TSpecialFolder::Personal:
        return OfUser(QStandardPaths::DocumentsLocation);
    case TSpecialFolder::Fonts:
        return OfUser(QStandardPaths::FontsLocation);
    case TSpecialFolder::Templates:
        return OfUser(QStandardPaths::TemplatesLocation);
    case TSpecialFolder::ApplicationData:
        return OfUser(QStandardPaths::GenericDataLocation);
    case TSpecialFolder::InternetCache:
        return OfUser(QStandardPaths::GenericCacheLocation);
    default:
        // Kinds without a counterpart give an empty path, which callers have to expect.
        return {};
    }
}

QString GetPersonalFolder() { return ExcludeTrailingSlash(GetSpecialFolderPath(TSpecialFolder::Personal)); }

QString GetDownloadFolder() { return ExcludeTrailingSlash(OfUser(QStandardPaths::DownloadLocation)); }

QStringList GetMediaFolders()
{
    // Desktops mount removable media below one or the other, depending on the system. Whether the
    // folders exist is not checked.
    return {"/media/" + GetCurrentUserName(), "/run/media/" + GetCurrentUserName()};
}

QString ReadPersonalDir(const QString& defaultFolder, bool useRegistry)
{
    const auto read = [](const QString& name) {
        return ReadRegistryStringDefault(TRegistryRoot::CurrentUser, personalDirKey, name, {});
    };
    // An empty text stands both for "not wanted" and for "not recorded"; either way the default is
    // used, and it is never moved with the home.
    const QString recorded = useRegistry ? read(personalDirValue) : QString();
    const QString folder = ToNativePath(recorded.isEmpty() ? defaultFolder : recorded);
    const QString formerHome = recorded.isEmpty() ? QString() : read(homeValue);
    // With "/home/a/Docs" recorded under the home "/home/a", a present home of "/mnt/a" gives
    // "/mnt/a/Docs". The slash added on both sides lets the home itself match, but not "/home/ab".
    const bool movesWithHome = !formerHome.isEmpty() && (folder + u'/').startsWith(formerHome + u'/');
    return movesWithHome ? QDir::homePath() + folder.mid(formerHome.size()) : folder;
}

bool RecordPersonalDir(const QString& folder)
{
    const auto write = [](const QString& name, const QString& value) {
        return WriteRegistryValue(TRegistryRoot::CurrentUser, personalDirKey, name, value);
    };
    // The recorded home may stay behind, as ReadPersonalDir does not read it without a folder.
    if (folder.isEmpty())
        return RemoveRegistryValue(TRegistryRoot::CurrentUser, personalDirKey, personalDirValue);
    // The first write that fails ends the chain. The folder comes last, so a new one is not stored
    // unless its home has been written.
    return write({}, {}) && write(homeValue, QDir::homePath()) && write(personalDirValue, folder);
}
