/*
 * Judges the place of an installation and returns the first obstacle as a warning: programs may
 * not run there, others can't enter the target, or others can't enter the medium's folder although
 * part of the catalogue stays in it. A folder that doesn't exist yet is judged by the nearest one
 * that does. The note about keeping the medium is made separately.
 */
#include "installer/setup/installed_places.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"
#include "installer/setup/setup_tools.h"

#include <QFileInfo>
#include <sys/statvfs.h>

namespace {

const QString notForAll = "!!Nicht alle Benutzer dieses Computers werden den Katalog haben.";

// Disks of one user, and folders in his home, lie below one that nobody else may enter.
QString FindClosedFolder(const QString& path)
{
    // Climbs from the folder to just below the root and overwrites closed on the way, so the
    // topmost closed folder wins. With /media/user and /media/user/disk both closed, the result is
    // /media/user. Links are resolved first, so that the real parents are tested.
    QString closed;
    for (QFileInfo folder(QFileInfo(NearestExistingFolder(path)).canonicalFilePath());
         folder.isAbsolute() && !folder.isRoot(); folder.setFile(folder.path()))
        if (!folder.permission(QFile::ExeOther))
            closed = folder.filePath();
    return closed;
}

// In the home of a user, root installs for him.
bool IsForOwnerOfHome(const TInstCfgList& parameters)
{
    // Nothing reads owner, but it has to exist while IsForAllUsers is evaluated: the answer may
    // then differ from the one that FindUnsuitablePlace got before.
    const TOwnerOfHome owner(parameters.InstallFolder());
    return !IsForAllUsers(parameters);
}

bool AreProgramsForbidden(const QString& path)
{
    struct statvfs disk = {};
    // If the disk can't be queried, programs count as allowed and there is no warning.
    return statvfs(QFile::encodeName(NearestExistingFolder(path)).constData(), &disk) == 0 &&
           disk.f_flag & ST_NOEXEC;
}

}  // namespace

std::optional<TPlaceWarning> FindUnsuitablePlace(const TInstCfgList& parameters)
{
    const QString folder = parameters.InstallFolder();
    // CopyMode lifts this test, as ListFilesToCopy treats it as data only.
    if (!parameters.IsOn(params::CopyMode) && AreProgramsForbidden(folder))
        return TPlaceWarning{"!!Der Katalog wird dort nicht starten.", folder,
                             "!!Auf diesem Datenträger dürfen keine Programme ausgeführt werden. Bitte "
                             "wählen Sie ein Verzeichnis auf einem anderen."};
    if (!IsForAllUsers(parameters))
        return std::nullopt;
    const QString closed = FindClosedFolder(folder);
    // Without a closed folder, the warning comes from the home's owner and names the target
    // itself.
    if (!closed.isEmpty() || IsForOwnerOfHome(parameters))
        return TPlaceWarning{notForAll, closed.isEmpty() ? folder : closed,
                             "!!Dieser Ordner ist nicht für alle. Wenn die anderen den Katalog brauchen, "
                             "wählen Sie bitte ein anderes Verzeichnis."};
    const QString closedMedium =
        parameters.IsBesideMedium() ? FindClosedFolder(parameters.MediumFolder()) : QString();
    if (!closedMedium.isEmpty())
        return TPlaceWarning{
            notForAll, closedMedium,
            "!!Dieser Ordner ist nicht für alle, und ein Teil des Katalogs bleibt dort. Wenn "
            "ihn die anderen brauchen, wählen Sie bitte eine andere Installationsart, oder "
            "starten Sie Install in einem Ordner, den alle öffnen dürfen."};
    return std::nullopt;
}

QString DescribeNeededMedium(const TInstCfgList& parameters)
{
    const QString medium = parameters.MediumFolder();
    // The text is translated here already, unlike those of TPlaceWarning.
    return parameters.IsBesideMedium() && IsOnFixedDrive(medium + "/Arv.nqk")
               ? TranslateText(
                     "!!Ein Teil des Katalogs bleibt in diesem Ordner. Bitte löschen und verschieben "
                     "Sie ihn nicht, solange Sie den Katalog benutzen:") +
                     u'\n' + medium
               : QString();
}
