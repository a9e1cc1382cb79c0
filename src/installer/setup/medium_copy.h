// TMediumCopy: installs from one medium, as a whole or only what the user needs beside it.
#pragma once

#include "installer/setup/install_work.h"

#include <optional>

struct TMediumFiles  // full paths
{
    QStringList files;
    QStringList unreadableFolders;
};

// The files that the mode of the installation asks for.
TMediumFiles ListFilesToCopy(const TInstCfgList& parameters);

// Why nothing can be installed from the medium: a file of it, and what the user can do.
struct TMediumFault
{
    QString description;
    QString file;
    QString advice;
};
// The name of a file isn't UTF-8, as some programs unpack it from a ZIP file of Windows, and neither the
// installer nor the viewer could open it. Or the catalogue, a program, the full-text index or many documents
// were copied only in part: those that work are not to be replaced by them.
std::optional<TMediumFault> FindFaultOfMedium(const TInstCfgList& parameters, const TArvConfig& medium);

// Documents that the catalogue names, relative to the medium, when it lacks more than a quarter of them: its
// copy has broken off. Makers leave out a few for good. Those that lie elsewhere don't count.
QStringList FindMissingDocuments(const TInstCfgList& parameters, const TArvConfig& medium);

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
