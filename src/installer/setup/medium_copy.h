// TMediumCopy: installs from one medium, as a whole or only what the user needs beside it.
#pragma once

#include "installer/setup/install_work.h"

struct TFileToCopy
{
    QString source;
    QString target;
};

// What the mode of the installation asks for, without what the lists of the parameters exclude.
QList<TFileToCopy> ListFilesToCopy(const TInstCfgList& parameters, const QStringList& excludedFiles);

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
