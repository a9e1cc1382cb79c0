// TPluginFolder: a folder with plug-ins, for a viewer to load. Link the tests with test_plugins.
#pragma once

#include <QStringList>
#include <QTemporaryDir>

class TPluginFolder
{
public:
    // Each is "Wide", "Narrow", "Failing", "HalfBuilt", "Refusing" or "None", and a "1" or so behind that for
    // a second one.
    explicit TPluginFolder(const QStringList& plugins);

    QString Path() const { return m_folder.path(); }
    QString File(const QString& name) const { return m_folder.filePath(name); }

private:
    QTemporaryDir m_folder;
};
