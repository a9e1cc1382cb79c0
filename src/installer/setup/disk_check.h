// TDiskCheck: whether an installation fits on its disks.
#pragma once

#include "installer/setup/install_parameters.h"

#include <QStorageInfo>

class TArvConfig;

struct TDiskCheck  // in bytes
{
    QString folder = {};  // of the installation, on the disk that this is about
    qint64 free = -1;     // -1 when the disk doesn't tell
    qint64 needed = 0;    // by all new files together
    // How much more than now is in use at the worst moment: each new file is written beside the old one that
    // it replaces. This is what the user is told.
    qint64 peak = 0;

    bool IsShort() const { return free >= 0 && free < peak; }
    QString Free() const;  // to show
    QString Needed() const;
};

QStorageInfo DiskOf(const QString& path);  // which need not exist yet
qint64 GetFreeSpace(const QString& path);  // for this user; -1 when the disk doesn't tell
// Computes the sizes, and also stores them as parameters. Folders of the installation may be links or mounts:
// a disk that is too small is told first, else that of the installation folder.
TDiskCheck CheckDiskSpace(TInstCfgList& parameters, const TArvConfig& config);
