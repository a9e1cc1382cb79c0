// TMediumCopy: installs from one medium, as a whole or only what the user needs beside it.
#pragma once

#include "installer/setup/install_work.h"

struct TMediumFiles  // full paths
{
    QStringList files;
    QStringList unreadableFolders;
};

// The files that the mode of the installation asks for.
TMediumFiles ListFilesToCopy(const TInstCfgList& parameters, bool isUpdate);

class TMediumCopy : public TInstallWork
{
    Q_OBJECT

public:
    using TInstallWork::TInstallWork;

protected:
    TKind Kind() const override;
    void CopyFiles() override;
    QStringList ControlLibraries() const override;
};
