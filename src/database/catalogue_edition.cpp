#include "database/catalogue_edition.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/database_keys.h"
#include "database/installed_tables.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "sql/driver_registry.h"

#include <QFileInfo>
#include <QHash>

namespace {

// A checksum of the catalogue's file as it came: a copy of its disc may have other dates
const TConfigKey<QString> installedContents = {"INSTALL\\CONTENTS"};
// In a database: the identifier of its catalogue
const QString storedIdentifier = "INSTALL\\CATALOGUE";

QFileInfo CatalogueFile(const QString& dataFolder)
{
    const QString folder = ToDiskPath(dataFolder);
    return QFileInfo(folder + u'/' + ListFolder(folder, "KATALOG.*").value(0, "KATALOG"));
}

QString TextOf(const QDateTime& time) { return time.toUTC().toString("yyyyMMddHHmmsszzz"); }

const QString dateFormat = "yyyyMMddHHmmss";

// Copies keep the date of their original.
QString MarkOf(const QFileInfo& file)
{
    return file.exists()
               ? QString::number(file.size()) + u'-' + file.lastModified().toUTC().toString(dateFormat)
               : QString();
}

QString DateOf(const QString& mark) { return mark.section(u'-', 1); }

QString ReadStored(TArvDbs& server, const QString& key)
{
    return server.TableExists(KEYVALUE) ? server.ReadKeyValue(key) : QString();
}

// Empty when an older program has put the catalogue there.
QString ReadOnServer(TArvDbs& catalogue, const TConfigKey<QString>& key)
{
    const TDriverType* type = FindDriver(catalogue.GetConfig().GetDatabaseType());
    return type && !type->isLocal ? ReadStored(catalogue, key.key) : QString();
}

QString IdentifierOf(TArvDbs& catalogue)
{
    return catalogue.TruncateToFieldLength(catalogue.GetConfig().GetCatalogIdentifier(), KEYVALUE,
                                           KEYVALUE::KV_VALUE);
}

}  // namespace

void NoteInstallation(TArvConfig& project, const QString& dataFolder, const QDateTime& time)
{
    project.Write(keys::CatalogueEdition, MarkOf(CatalogueFile(dataFolder)));
    project.Write(installedContents, ChecksumOfFile(CatalogueFile(dataFolder).filePath()).left(32));
    project.Write(keys::InstallationTime, TextOf(time));
}

// A copy of the catalogue's file may have another date. Only then the file is read.
static bool HasInstalledContents(const TArvConfig& project, const QFileInfo& file)
{
    static QHash<QString, QString> checksums;  // by path and mark
    const QString noted = project.Read(keys::CatalogueEdition);
    if (!noted.startsWith(QString::number(file.size()) + u'-'))
        return false;
    QString& checksum = checksums[file.filePath() + MarkOf(file)];
    if (checksum.isEmpty())
        checksum = ChecksumOfFile(file.filePath()).left(32);
    return checksum == project.Read(installedContents);
}

QString GetUnfinishedInstallationFile(const QString& dataFolder)
{
    return ToDiskPath(dataFolder + "/INSTALLATION.mark");
}

// A catalogue on a disc is known by its files, because another disc may lie there by now. Those of an
// installation may change as they are used.
QString GetCatalogueEdition(const TArvConfig& project)
{
    const QString noted = project.Read(keys::CatalogueEdition);
    const QString folder = ToDiskPath(project.Read(keys::AdsTableDataFolder));
    if (!QFileInfo::exists(folder))
        return noted;
    const bool isOnDisc = noted.isEmpty() ? !CanWriteInDirectory(folder)
                                          : !IsInside(QFileInfo(project.GetProjectFileName()).path(), folder);
    const bool isUnfinished = QFileInfo::exists(GetUnfinishedInstallationFile(folder));
    const QFileInfo file = CatalogueFile(folder);
    const QString mark = isOnDisc || isUnfinished ? MarkOf(file) : QString();
    const bool isAsNoted =
        mark.isEmpty() || mark == noted || (!isUnfinished && HasInstalledContents(project, file));
    return isAsNoted ? noted : mark;
}

QString GetInstallationTime(const TArvConfig& project)
{
    const QFileInfo unfinished(GetUnfinishedInstallationFile(project.Read(keys::AdsTableDataFolder)));
    return unfinished.exists() ? TextOf(unfinished.lastModified()) : project.Read(keys::InstallationTime);
}

void NoteInstallation(TArvDbs& catalogue)
{
    const TArvConfig& project = catalogue.GetConfig();
    catalogue.WriteKeyValue(keys::CatalogueEdition.key, GetCatalogueEdition(project));
    catalogue.WriteKeyValue(keys::InstallationTime.key, GetInstallationTime(project));
    catalogue.WriteKeyValue(installedContents.key, project.Read(installedContents));
    catalogue.WriteKeyValue(storedIdentifier, IdentifierOf(catalogue));
}

QString GetCatalogueEdition(TArvDbs& catalogue)
{
    const QString stored = ReadOnServer(catalogue, keys::CatalogueEdition);
    return stored.isEmpty() ? GetCatalogueEdition(catalogue.GetConfig()) : stored;
}

QString GetInstallationTime(TArvDbs& catalogue)
{
    const QString stored = ReadOnServer(catalogue, keys::InstallationTime);
    return stored.isEmpty() ? GetInstallationTime(catalogue.GetConfig()) : stored;
}

QDate GetDateOfEdition(TArvDbs& catalogue)
{
    return QDateTime::fromString(DateOf(GetCatalogueEdition(catalogue)), dateFormat).date();
}

QString ReadOtherCatalogue(TArvDbs& server)
{
    const QString stored = ReadStored(server, storedIdentifier);
    return stored == IdentifierOf(server) ? QString() : stored;
}

bool HoldsThisEdition(TArvDbs& server)
{
    const QString stored = ReadStored(server, keys::CatalogueEdition.key);
    const QString storedContents = ReadStored(server, installedContents.key);
    const QString contents = server.GetConfig().Read(installedContents);
    const bool isSame = contents.isEmpty() || storedContents.isEmpty()
                            ? stored == GetCatalogueEdition(server.GetConfig())
                            : storedContents == contents;
    return !stored.isEmpty() && isSame && ReadOtherCatalogue(server).isEmpty();
}

bool HoldsNewerEdition(TArvDbs& server)
{
    const QString own = GetCatalogueEdition(server.GetConfig());
    return !own.isEmpty() && DateOf(ReadStored(server, keys::CatalogueEdition.key)) > DateOf(own);
}
