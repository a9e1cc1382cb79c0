#include "installer/setup/disk_check.h"

#include "configuration/config.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "installer/setup/cd_set_copy.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/medium_copy.h"

#include <filesystem>

namespace {

constexpr qint64 roomForLargeFiles = 100'000'000;  // while their parts are joined

QList<TPackedFile> FilesOfCdSet(const TInstCfgList& parameters, const TArvConfig& config, bool isUpdate)
{
    QList<TPackedFile> files;
    try {
        files = ReadArchiveDirectory(StartRootPath(parameters, config));
    } catch (const NqException& error) {
        LogFailure(error);
    }
    const TExcludedFiles excluded(parameters, isUpdate);
    files.removeIf([&](const TPackedFile& file) { return excluded.Contains(file.name); });
    return files;
}

QList<TPackedFile> FilesOfMedium(const TInstCfgList& parameters, bool isUpdate)
{
    QList<TPackedFile> files;
    for (const QString& path : ListFilesToCopy(parameters, isUpdate).files)
        files += {path.mid(parameters.MediumFolder().size() + 1), GetFileSize64(path)};
    return files;
}

// Room for the user's tables twice: they are saved first, and then written into a new file.
qint64 RoomForUserTables(const TInstCfgList& parameters)
{
    return 2 * std::max<qint64>(0, GetFileSize64(parameters.InInstallFolder("LOCAL/" + userTablesFileName)));
}

}  // namespace

QStorageInfo DiskOf(const QString& path) { return QStorageInfo(NearestExistingFolder(path)); }

qint64 GetFreeSpace(const QString& path)
{
    // Works also on a volume that the system doesn't list.
    std::error_code error;
    const auto space =
        std::filesystem::space(QFile::encodeName(NearestExistingFolder(path)).constData(), error);
    return error ? -1 : qint64(space.available);
}

TDiskCheck CheckDiskSpace(TInstCfgList& parameters, const TArvConfig& config)
{
    const bool isCdSet = parameters.IsOn(params::CdSatz);
    TDiskCheck check;
    check.isUpdate = SafeFileExists(parameters.InstallLogFile());
    check.free = GetFreeSpace(parameters.InstallFolder());
    if (isCdSet && config.ReadAttributeInt(keys::LargeFiles, "Count") > 0)
        check.needed = roomForLargeFiles;
    qint64 taken = check.needed + RoomForUserTables(parameters);
    check.peak = taken;
    for (const TPackedFile& file : isCdSet ? FilesOfCdSet(parameters, config, check.isUpdate)
                                           : FilesOfMedium(parameters, check.isUpdate)) {
        check.needed += file.size;
        taken += file.size;
        check.peak = std::max(check.peak, taken);
        if (check.isUpdate)
            taken -= std::max<qint64>(0, GetFileSize64(parameters.InInstallFolder(file.name)));
    }
    parameters.SetInstallParam(params::FreeSpace, QString::number(check.free));
    parameters.SetInstallParam(params::InstSize, QString::number(check.needed));
    return check;
}
