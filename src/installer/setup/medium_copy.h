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

// A file or folder of the medium whose name isn't UTF-8, as some programs unpack it from a ZIP file of
// Windows; empty without one. Neither the installer nor the viewer could open it.
QString FindDamagedName(const TInstCfgList& parameters);
inline const QString nameIsDamaged = "!!Der Name einer Datei ist beschädigt.";
inline const QString howToMendNames =
    "!!Bitte entpacken Sie die ZIP-Datei des Katalogs mit einem Programm, das Umlaute und Akzente "
    "erhält (zum Beispiel unter Windows), oder kopieren Sie den Katalog neu. Es wurde nichts "
    "installiert.";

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
