// TTestPlugins: the plug-ins of a folder, loaded for a small catalogue.
#pragma once

#include "plugins/plugin_loader.h"
#include "support/plugin_folder.h"
#include "support/test_session.h"

struct TTestPlugins : TTestSession
{
    explicit TTestPlugins(const QStringList& names) : folder(names), loader(folder.Path()) {}
    ~TTestPlugins() { loader.ShutdownApi(); }

    void Start() { loader.StartApi(form); }
    QString TakeCalls(int plugin = 0) { return loader.GetPluginParam(plugin, "calls").trimmed(); }

    TPluginFolder folder;
    TPluginLoader loader;
};
