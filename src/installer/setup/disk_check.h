// TDiskCheck: whether an installation fits on its disk.
#pragma once

#include "installer/setup/install_parameters.h"

#include <QStorageInfo>

class TArvConfig;

struct TDiskCheck  // in bytes
{
    qint64 free = -1;
    qint64 needed = 0;
    qint64 freed = 0;  // by the files that an update replaces
    bool isUpdate = false;

    bool IsShort() const { return free + freed < needed; }
};

QStorageInfo DiskOf(const QString& path);  // which need not exist yet
qint64 GetFreeSpace(const QString& path);  // for this user; -1 when the disk doesn't tell
// Also stores the sizes as parameters.
TDiskCheck CheckDiskSpace(TInstCfgList& parameters, const TArvConfig& config);
