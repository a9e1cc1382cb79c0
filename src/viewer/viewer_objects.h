// TViewerObjects: owns what the viewer's windows share. Each object is destroyed before those that it uses.
#pragma once

#include "database/catalogue_database.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/text/language_libraries.h"
#include "frame/session.h"
#include "plugins/plugin_loader.h"
#include "viewer/viewer_config.h"

struct TViewerObjects
{
    explicit TViewerObjects(const QString& languageFolder = GetProgramDir(),
                            const QString& pluginFolder = GetProgramDir())
        : languages(languageFolder),
          plugins(pluginFolder)
    {
        ActivateLanguageLibraries(languages);
    }

    // Passes the addresses of members, so a session must not be used after this object is gone.
    TArvSession Session() { return {&config, &dbs, &vis, &userSettings, &languages, &plugins}; }

    TViewerConfig config;
    TNqLPluginManager languages;
    TArvUserSettings userSettings;
    // Needs config above it, because members are constructed in the order of their declaration.
    // For the same reason languages is ready when the constructor's body activates it.
    TArvDbs dbs = TArvDbs(config);
    TVisObject vis;
    TPluginLoader plugins;
};
