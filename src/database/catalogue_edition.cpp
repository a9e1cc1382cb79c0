#include "database/catalogue_edition.h"

#include "configuration/config_keys.h"
#include "database/database_keys.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"

#include <QDateTime>
#include <QFileInfo>

namespace {

const QString timeFormat = "yyyyMMddHHmmss";

// Copies keep the date of their original.
QString MarkOfFiles(const QString& dataFolder)
{
    const QString folder = ToDiskPath(dataFolder);
    const QStringList names = ListFolder(folder, "KATALOG.*");
    if (names.isEmpty())
        return {};
    const QFileInfo file(folder + u'/' + names[0]);
    return QString::number(file.size()) + u'-' + file.lastModified().toUTC().toString(timeFormat);
}

}  // namespace

void NoteInstallation(TArvConfig& project, const QString& dataFolder)
{
    project.Write(keys::CatalogueEdition, MarkOfFiles(dataFolder));
    project.Write(keys::InstallationTime, QDateTime::currentDateTimeUtc().toString(timeFormat));
}

// A catalogue on a disc is known by its files. Those that can be written may change as they are used.
QString GetCatalogueEdition(const TArvConfig& project)
{
    const QString noted = project.Read(keys::CatalogueEdition);
    const QString folder = ToDiskPath(project.Read(keys::AdsTableDataFolder));
    const bool isOnDisc = noted.isEmpty() && QFileInfo::exists(folder) && !CanWriteInDirectory(folder);
    return isOnDisc ? MarkOfFiles(folder) : noted;
}

QString GetInstallationTime(const TArvConfig& project) { return project.Read(keys::InstallationTime); }
