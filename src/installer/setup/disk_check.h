// TDiskCheck: whether an installation fits on its disk.
#pragma once

#include "installer/setup/install_parameters.h"

#include <QStorageInfo>

class TArvConfig;

struct TDiskCheck  // in bytes
{
    qint64 free = -1;  // -1 when the disk doesn't tell
    qint64 needed = 0;
    // How much more than now is in use at the worst moment: each new file is written beside the old one that
    // it replaces.
    qint64 peak = 0;
    bool isUpdate = false;

    bool IsShort() const { return free >= 0 && free < peak; }
};

QStorageInfo DiskOf(const QString& path);  // which need not exist yet
qint64 GetFreeSpace(const QString& path);  // for this user; -1 when the disk doesn't tell
// Computes the sizes, and also stores them as parameters.
TDiskCheck CheckDiskSpace(TInstCfgList& parameters, const TArvConfig& config);
