/*
 * Copies the wanted plug-ins from TEST_PLUGIN_DIR into a temporary folder.
 */
#include "support/plugin_folder.h"

#include <QFile>
#include <QRegularExpression>
#include <stdexcept>

TPluginFolder::TPluginFolder(const QStringList& plugins)
{
    for (const QString& plugin : plugins) {
        // "Wide1" becomes "Wide": ArvPlugWide.so is copied as ArvPlugWide1.so.
        const QString kind = QString(plugin).remove(QRegularExpression("\\d+$"));
        if (!QFile::copy(TEST_PLUGIN_DIR "/ArvPlug" + kind + ".so", File("ArvPlug" + plugin + ".so")))
            throw std::runtime_error("no such plug-in");
    }
}
