#include "foundation/system/disc_events.h"

#include "foundation/files/paths.h"
#include "foundation/system/registry.h"

#include <QDir>
#include <algorithm>
#include <memory>
#include <mntent.h>
#include <zlib.h>

static const QString policies = "Software\\Microsoft\\Windows\\CurrentVersion\\Policies\\Explorer";
static const QString silentDrives = "NoDriveTypeAutoRun";  // a bit for each type of drive
constexpr quint32 discDrives = 0x20;

TCDOptions::~TCDOptions()
{
    if (Reset && GetAutoRun() != m_original)
        Restore();
}

bool TCDOptions::GetAutoRun() const
{
    return !(ReadRegistryDword(TRegistryRoot::CurrentUser, policies, silentDrives).value_or(0) & discDrives);
}

void TCDOptions::SetAutoRun(bool isOn)
{
    if (const auto drives = ReadRegistryDword(TRegistryRoot::CurrentUser, policies, silentDrives))
        WriteRegistryDword(TRegistryRoot::CurrentUser, policies, silentDrives,
                           isOn ? *drives & ~discDrives : *drives | discDrives);
}

// The file system's own identifier is a text of varying length here.
static quint32 SerialNumberOf(const QByteArray& device)
{
    const QDir identifiers("/dev/disk/by-uuid");
    const QString wanted = QFileInfo(QString::fromLocal8Bit(device)).canonicalFilePath();
    for (const QFileInfo& identifier : identifiers.entryInfoList(QDir::System | QDir::Files)) {
        const QByteArray name = identifier.fileName().toLatin1();
        if (identifier.canonicalFilePath() == wanted)
            return quint32(crc32(0, reinterpret_cast<const Bytef*>(name.data()), uInt(name.size())));
    }
    return 0;
}

// The system's list is read, and no drive is asked: one on a dead network never answers.
static QList<TMountedMedium> ListMountedMedia()
{
    QList<TMountedMedium> media;
    const std::unique_ptr<FILE, int (*)(FILE*)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
    while (const mntent* mount = mounts ? getmntent(mounts.get()) : nullptr) {
        const QByteArray device = mount->mnt_fsname;
        const QByteArray type = mount->mnt_type;
        if (device.startsWith("/dev/"))
            media.push_back({QString::fromLocal8Bit(mount->mnt_dir), type == "iso9660" || type == "udf",
                             SerialNumberOf(device)});
    }
    return media;
}

std::function<QList<TMountedMedium>()> TCDEvents::ListMedia = ListMountedMedia;

TCDEvents::TCDEvents(QObject* parent) : QObject(parent)
{
    m_timer.setInterval(1000);
    connect(&m_timer, &QTimer::timeout, this, &TCDEvents::Compare);
    SetEnabled(true);
}

void TCDEvents::SetEnabled(bool isEnabled)
{
    m_media = isEnabled ? ListMedia() : QList<TMountedMedium>();
    if (isEnabled)
        m_timer.start();
    else
        m_timer.stop();
}

void TCDEvents::Compare()
{
    const QList<TMountedMedium> before = std::exchange(m_media, ListMedia());
    const QList<TMountedMedium> now = m_media;  // who is told may switch this off
    if (NotifyMode != TNotifyMode::nmEvent)
        return;
    for (const TMountedMedium& medium : before)
        if (!now.contains(medium))
            emit AfterRemove(medium.drive);
    for (const TMountedMedium& medium : now)
        if (!before.contains(medium))
            emit AfterArrival(medium.drive);
}

QString TCDEvents::GetVolumeId(const QString& drive)
{
    for (const TMountedMedium& medium : ListMedia())
        if (medium.drive == drive)
            return QString("%1%2")
                .arg(medium.serialNumber >> 16, 3, 16, QChar(u'0'))
                .arg(medium.serialNumber & 0xFFFF, 4, 16, QChar(u'0'))
                .toUpper();
    return "-1";
}

QString TCDEvents::DriveOfPath(const QString& path)
{
    QString drive;
    for (const TMountedMedium& medium : ListMedia())
        if (medium.drive.size() > drive.size() && (medium.drive == path || IsInside(medium.drive, path)))
            drive = medium.drive;
    return drive;
}

QStringList TCDEvents::ListCDDrives()
{
    QStringList drives;
    for (const TMountedMedium& medium : ListMedia())
        if (medium.isDisc)
            drives += medium.drive;
    return drives;
}
