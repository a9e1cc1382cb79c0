// TTestInstallation: the demo catalogue as a medium, and a folder to install it into.
#pragma once

#include "configuration/config.h"
#include "installer/setup/install_work.h"
#include "support/demo_copy.h"

struct TTestInstallation
{
    TTestInstallation();

    QString MediumFile(const QString& name) const { return medium.folder.filePath(name); }
    QString InstalledFile(const QString& name) const { return parameters.InInstallFolder(name); }
    bool Install();  // copies the files of the medium; false when that failed
    // With shortcuts and settings, as the installer does it.
    bool InstallAll(const std::function<void(TInstallWork& copying)>& onStart = {});

    TDemoCopy medium;
    QTemporaryDir home;
    TArvConfig config;
    TInstCfgList parameters;
};

void WriteFile(const QString& path, const QByteArray& content);

// A note with an attachment that no catalogue has by itself, and an order.
void AddOwnData(const QString& projectFile, const QString& noteText);
// All rows of notes and orders as the installed project finds them, with their attachments.
QStringList OwnData(const QString& projectFile);
