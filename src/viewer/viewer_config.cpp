/*
 * Leads a catalogue's paths to the place where its disc is mounted now. ReadPath takes the path
 * from the base class and keeps it if it is empty, installed, or found on a disc that isn't
 * another catalogue's. Otherwise it tries the move noted in m_disc and, if that no longer fits,
 * has FindMovedDisc search the mounted media. FindOtherCatalogue recognises a foreign disc in the
 * old place and remembers its answers in m_otherCatalogues.
 */
#include "viewer/viewer_config.h"

#include "configuration/config_keys.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "drivers/local_engine.h"
#include "foundation/files/paths.h"
#include "foundation/system/disc_events.h"

#include <QFileInfo>

namespace {

bool HasCatalogue(const QString& dataFolder) { return !ListFolder(dataFolder, "KATALOG.*").isEmpty(); }

}  // namespace

QString TViewerConfig::ReadPath(const QString& key, const QString& defaultPath) const
{
    const QString path = TArvConfig::ReadPath(key, defaultPath);
    const auto isInstalled = [&](const QString& place) {
        return place.isEmpty() || place.startsWith(FolderOfKey({}) + u'/');
    };
    if (isInstalled(path))
        return path;
    // With the data installed, no other place is looked at: it may be on a network drive that doesn't answer.
    const QString dataFolder = TArvConfig::ReadPath(keys::AdsTableDataFolder.key);
    if (isInstalled(dataFolder))
        return path;
    const QString other = FindOtherCatalogue(dataFolder);
    const QString otherDisc = QFileInfo(other).path();
    const bool isOnOtherDisc = !other.isEmpty() && path.startsWith(otherDisc + u'/');
    if (!isOnOtherDisc && !FindFileIgnoringCase(path).isEmpty())
        return path;
    // An empty m_disc passes the prefix test with any absolute path, as the prefix is then just
    // "/". It fails at exists().
    const auto isOnDisc = [&] {
        return path.startsWith(m_disc.from + u'/') && QFileInfo::exists(m_disc.to) &&
               FindOtherCatalogue(m_disc.to + dataFolder.mid(m_disc.from.size())).isEmpty();
    };
    if (!isOnDisc())
        m_disc = FindMovedDisc();
    // From "/media/a/CAT" to "/run/CAT", the path "/media/a/CAT/data/x.tif" becomes
    // "/run/CAT/data/x.tif".
    if (isOnDisc())
        return m_disc.to + path.mid(m_disc.from.size());
    // With the other project at "/media/CAT/p.prj", "/media/CAT/pics/x.tif" becomes
    // "/media/CAT/p.prj/pics/x.tif", which can't exist.
    return isOnOtherDisc ? other + path.mid(otherDisc.size()) : path;  // nothing lies below a file
}

// A catalogue that nobody has installed may have its data anywhere.
QString TViewerConfig::FindOtherCatalogue(const QString& dataFolder) const
{
    const QFileInfo file(ToDiskPath(dataFolder + u'/' + catalogueFileName));
    if (!file.exists())
        return {};
    // The file's time is part of the key, so another disc mounted in the same place is compared
    // anew.
    const QStringList compared = {GetProjectFileName(), file.filePath(),
                                  file.lastModified().toString(Qt::ISODateWithMs)};
    const auto known = m_otherCatalogues.constFind(compared.join(u'\n'));
    if (known != m_otherCatalogues.constEnd())
        return *known;
    // The entry is made before the comparison, so the early return below is remembered as "the
    // same catalogue" too.
    QString& other = m_otherCatalogues[compared.join(u'\n')];
    const QString edition = Read(keys::CatalogueEdition);
    if (edition.isEmpty() || HoldsEdition(dataFolder, edition))
        return {};
    const QString name = QFileInfo(GetProjectFileName()).fileName();
    // Climbs from the folder above the data and stops at the first project of this name, whether
    // or not it can be opened.
    for (QString folder = QFileInfo(dataFolder).path(); folder.size() > 1; folder = QFileInfo(folder).path())
        if (const QString project = FindFileIgnoringCase(folder + u'/' + name); !project.isEmpty()) {
            TArvConfig disc;
            if (disc.OpenProjectFile(project) &&
                !AreEditionsOfOne(GetCatalogueName(disc), GetCatalogueName(*this)))
                other = project;
            break;
        }
    return other;
}

// Takes each folder above the noted one for the old mount point and puts the rest behind each
// drive. For "/media/a/CAT/data" and the drive "/run/CAT" it tries "/run/CAT/data", then
// "/run/CAT/CAT/data". The result is empty if the noted folder still has this catalogue.
TViewerConfig::TMovedDisc TViewerConfig::FindMovedDisc() const
{
    const QString noted = TArvConfig::ReadPath(keys::AdsTableDataFolder.key);
    if (noted.isEmpty() || (HasCatalogue(noted) && FindOtherCatalogue(noted).isEmpty()))
        return {};
    const QString edition = Read(keys::CatalogueEdition);
    for (const TMountedMedium& medium : TCDEvents::ListMedia())
        for (QString folder = QFileInfo(noted).path(); folder.size() > 1; folder = QFileInfo(folder).path())
            if (HoldsEdition(medium.drive + noted.mid(folder.size()), edition))
                return {folder, medium.drive};
    return {};
}
