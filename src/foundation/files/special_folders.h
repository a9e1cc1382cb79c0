// Folders that the desktop gives to a purpose, and the folder of the user's own data.
#pragma once

#include <QStringList>

enum class TSpecialFolder
{
    Desktop = 0,
    Internet = 1,
    Programs = 2,
    Controls = 3,
    Printers = 4,
    Personal = 5,
    Favorites = 6,
    Startup = 7,
    RecentDocuments = 8,
    SendTo = 9,
    RecycleBin = 10,
    StartMenu = 11,
    DesktopDirectory = 16,
    Drives = 17,
    NetworkTop = 18,
    NetworkNeighborhood = 19,
    Fonts = 20,
    Templates = 21,
    CommonStartMenu = 22,
    CommonPrograms = 23,
    CommonStartup = 24,
    CommonDesktop = 25,
    ApplicationData = 26,
    PrinterLinks = 27,
    AltStartup = 29,
    CommonAltStartup = 30,
    CommonFavorites = 31,
    InternetCache = 32,
    Cookies = 33,
    History = 34
};

QString GetSpecialFolderPath(TSpecialFolder folder);  // empty when this desktop has no such folder
QString GetPersonalFolder();                          // the user's documents, without trailing slash
QString GetDownloadFolder();                          // where browsers and mail programs put files
QStringList GetMediaFolders();                        // where the desktop mounts what the user plugs in

// The folder of the user's own data: the one in the registry, when it is asked for and there; else the
// default.
QString ReadPersonalDir(const QString& defaultFolder, bool useRegistry);
// A folder within the user's home is found again when that is moved or copied. An empty one removes the
// record. False when it can't be written.
bool RecordPersonalDir(const QString& folder);
