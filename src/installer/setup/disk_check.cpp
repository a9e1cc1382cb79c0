/*
 * Adds up what an installation will take of each disk that it writes to, and reports the one that
 * is too small, if there is one. CheckDiskSpace lists the new files, from the archive's directory
 * or from the medium; TDisks finds the TDiskUse for the place of each, and that keeps a running
 * total and its peak. The peak depends on the order of the entries, so they follow the course of
 * the installation. Free space and need also go into the parameters.
 */
#include "installer/setup/disk_check.h"

#include "configuration/config.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/cd_set_copy.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/medium_copy.h"
#include "installer/setup/user_tables.h"

#include <QHash>
#include <QLocale>
#include <algorithm>
#include <filesystem>
#include <map>
#include <sys/stat.h>

namespace {

constexpr qint64 roomForLargeFiles = 100'000'000;  // what a set with such files is said to need in addition
constexpr qint64 roomForFolders = 500'000;         // and for the installer's log

// A file fills whole blocks. Network drives tell the size of their packets instead, so none is asked.
qint64 SizeOnDisk(qint64 size)
{
    // Rounded up to whole blocks: 1 byte takes 4096, 4097 bytes take 8192, and an empty file takes
    // 0.
    constexpr qint64 block = 4096;
    return (size + block - 1) / block * block;
}

qint64 SizeOf(const QString& path) { return std::max<qint64>(0, GetFileSize64(path)); }

struct TNewFiles
{
    QList<TPackedFile> files;
    qint64 parts = 0;  // in bytes, of large files that are in pieces first
};

TNewFiles FilesOfCdSet(const TInstCfgList& parameters, const TArvConfig& config)
{
    QList<TPackedFile> packed;
    try {
        packed = ReadArchiveDirectory(StartRootPath(parameters, config));
    } catch (const NqException& error) {
        // An unreadable directory doesn't stop the check; it goes on with what is known without
        // it.
        LogFailure(error);
    }
    const TExcludedFiles excluded(parameters);
    packed.removeIf([&](const TPackedFile& file) { return excluded.Contains(file.name); });
    TNewFiles found;
    for (const TLargeFile& large : ReadLargeFiles(config)) {
        qint64 size = 0;
        // The pieces leave the list and count as the one file that they are joined into: 600 and
        // 400 MB give a file of 1000 MB, and as much again in parts.
        packed.removeIf([&](const TPackedFile& file) {
            const bool isPart = large.HasPart(file.name);
            size += isPart ? file.size : 0;
            return isPart;
        });
        found.files += {large.name, size};
        found.parts += size;
    }
    found.files += packed;
    return found;
}

TNewFiles FilesOfMedium(const TInstCfgList& parameters)
{
    TNewFiles found;
    for (const QString& path : ListFilesToCopy(parameters).files)
        found.files += {path.mid(parameters.MediumFolder().size() + 1), SizeOf(path)};
    return found;
}

// TDiskUse: what an installation takes of one disk.
class TDiskUse
{
public:
    void Write(qint64 size)
    {
        m_taken += size;
        check.peak = std::max(check.peak, m_taken);
    }
    void Replace(qint64 oldSize, qint64 newSize)
    {
        // The new file is written while the old one is still there. With 10 MB taken, 5 MB in
        // place of 4 MB raise the peak to 15 and leave 11. The old size is never taken off needed.
        check.needed += SizeOnDisk(newSize);
        Write(SizeOnDisk(newSize));
        m_taken -= SizeOnDisk(oldSize);
    }

    TDiskCheck check;

private:
    qint64 m_taken = 0;
};

// TDisks: those that an installation is written to. Its folders may be links or mounts.
class TDisks
{
public:
    explicit TDisks(const TInstCfgList& parameters) : m_parameters(parameters) {}

    TDiskUse& DiskOfFile(const QString& relativePath)
    {
        const QString path = BackslashesToSlashes(relativePath);
        const QString folder = path.left(path.lastIndexOf(u'/') + 1);
        TDiskUse*& disk = m_byFolder[folder];
        if (!disk)
            disk = &Find(ExcludeTrailingSlash(m_parameters.InInstallFolder(folder)));
        return *disk;
    }

    // The first one that is too small, else that of the installation folder
    TDiskCheck Worst()
    {
        for (const auto& [device, disk] : m_disks)
            if (disk.check.IsShort())
                return disk.check;
        return DiskOfFile({}).check;
    }

private:
    TDiskUse& Find(const QString& folder)
    {
        struct stat status = {};
        // The folder may not exist yet, so the nearest existing one tells the device.
        stat(QFile::encodeName(NearestExistingFolder(folder)).constData(), &status);
        TDiskUse& disk = m_disks[status.st_dev];
        // An empty folder marks a new entry, so the free space is read when a device is first met.
        if (disk.check.folder.isEmpty()) {
            disk.check.folder = folder;
            disk.check.free = GetFreeSpace(folder);
        }
        return disk;
    }

    const TInstCfgList& m_parameters;
    QHash<QString, TDiskUse*> m_byFolder;
    // A map doesn't move its entries when others are added, so the pointers in m_byFolder and the
    // references handed out stay valid.
    std::map<dev_t, TDiskUse> m_disks;
};

}  // namespace

static QString Kilobytes(qint64 bytes) { return QLocale().toString(bytes / 1024) + " KByte"; }

QString TDiskCheck::Free() const { return free < 0 ? TranslateText("!!unbekannt") : Kilobytes(free); }
// Shows the peak, which includes temporary files; the field needed leaves those out.
QString TDiskCheck::Needed() const { return Kilobytes(peak); }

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
    const TNewFiles found = isCdSet ? FilesOfCdSet(parameters, config) : FilesOfMedium(parameters);
    const bool replacesFiles = SafeFileExists(parameters.InstallLogFile());  // else they go to "Backup"
    const QString userFile = "LOCAL/" + userTablesFileName;
    qint64 userTables = SizeOf(parameters.InInstallFolder(userFile));

    TDisks disks(parameters);
    TDiskUse& installation = disks.DiskOfFile({});
    installation.Replace(0, roomForFolders);
    // Pieces and saved tables go through Write, not Replace: they raise the peak, but don't count
    // as needed.
    installation.Write(found.parts);
    installation.Write(2 * userTables);  // they are saved first, and then written into a new file
    for (const TPackedFile& file : found.files) {
        LetMessagesThrough();
        // The size of such a table is also added to userTables, for the disk that holds the user's
        // file.
        if (TUserTables::IsTableFile(file.name, parameters.List(params::LocalTables))) {
            installation.Replace(0, file.size);
            userTables += file.size;
            continue;
        }
        const QString place = parameters.InInstallFolder(file.name);
        // The old catalogue file is there until the end, so its space can't be counted as freed
        // meanwhile.
        const bool staysToTheEnd = place.endsWith(u'/' + catalogueFileName, Qt::CaseInsensitive);
        const qint64 oldSize = replacesFiles && !staysToTheEnd ? SizeOf(place) : 0;
        disks.DiskOfFile(file.name).Replace(oldSize, file.size);
    }
    // There is one TDiskUse for each device, so comparing addresses tells whether LOCAL lies on
    // another disk, which then needs room for the tables, too.
    if (TDiskUse& disk = disks.DiskOfFile(userFile); &disk != &installation)
        disk.Replace(0, userTables);

    TDiskCheck check = disks.Worst();
    // Added to a copy after Worst has chosen, so it changes neither the choice nor the peak.
    if (isCdSet && config.ReadAttributeInt(keys::LargeFiles, "Count") > 0)
        check.needed += roomForLargeFiles;
    parameters.SetInstallParam(params::FreeSpace, QString::number(check.free));
    parameters.SetInstallParam(params::InstSize, QString::number(check.needed));
    return check;
}
