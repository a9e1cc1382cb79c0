// TTestInstallation: the demo catalogue as a medium, and a folder to install it into.
#pragma once

#include "configuration/config.h"
#include "installer/setup/install_work.h"
#include "support/demo_copy.h"

#include <map>

struct TTestInstallation
{
    TTestInstallation();

    QString MediumFile(const QString& name) const { return medium.folder.filePath(name); }
    QString InstalledFile(const QString& name) const { return parameters.InInstallFolder(name); }
    bool Install();  // copies the files of the medium; false when that failed
    // With shortcuts and settings, as the installer does it.
    bool InstallAll(const std::function<void(TInstallWork& copying)>& onStart = {});
    // Moves the installed catalogue to the server of that project, and tells of the moments at which it may
    // be killed.
    bool MoveTo(const TArvConfig& server, const std::function<void(const QString& moment)>& atMoment = {});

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
// Every row with a digest of its blobs, by the names of the tables.
std::map<QString, QStringList> AllData(const QString& projectFile);
void AddNote(const QString& projectFile, const QString& text);
