#include "viewer/viewer_config.h"

#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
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
    // With the data installed, no other place is looked at: it may be on a network drive that doesn't answer.
    if (isInstalled(path) || isInstalled(TArvConfig::ReadPath(keys::AdsTableDataFolder.key)) ||
        !FindFileIgnoringCase(path).isEmpty())
        return path;
    const auto isOnDisc = [&] { return path.startsWith(m_disc.from + u'/') && QFileInfo::exists(m_disc.to); };
    if (!isOnDisc())
        m_disc = FindMovedDisc();
    return isOnDisc() ? m_disc.to + path.mid(m_disc.from.size()) : path;
}

TViewerConfig::TMovedDisc TViewerConfig::FindMovedDisc() const
{
    const QString noted = TArvConfig::ReadPath(keys::AdsTableDataFolder.key);
    if (noted.isEmpty() || HasCatalogue(noted))
        return {};
    const QString edition = Read(keys::CatalogueEdition);
    for (const TMountedMedium& medium : TCDEvents::ListMedia())
        for (QString folder = QFileInfo(noted).path(); folder.size() > 1; folder = QFileInfo(folder).path())
            if (HoldsEdition(medium.drive + noted.mid(folder.size()), edition))
                return {folder, medium.drive};
    return {};
}
