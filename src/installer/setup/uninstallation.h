// TUninstallation: removes an installation by its install log.
#pragma once

#include "configuration/xml_file.h"

#include <memory>

// The four steps come in this order. What can't be removed stays, and is among the leftovers.
class TUninstallation
{
public:
    explicit TUninstallation(const QString& programFolder);  // of the uninstaller
    ~TUninstallation();

    bool HasLog() const { return m_log != nullptr; }           // else there is nothing to uninstall
    const QString& ApplicationName() const { return m_name; }  // may be empty

    void RemoveFiles();
    void RemoveShortcuts();
    void RemoveRegistryEntry();
    void RemoveFolders();  // with the log and the project

    QStringList Leftovers() const;  // files other than the uninstaller

private:
    void RemoveShortcut(const QString& key, const QString& folder) const;

    QString m_folder;
    QString m_name;
    std::unique_ptr<TArvConfigXML> m_log;
};
