// TArvSession: the objects that all windows share.
#pragma once

class TAPIPluginManager;
class TArvConfig;
class TArvDbs;
class TArvUserSettings;
class TNqLPluginManager;
class TVisObject;

// The program makes them before its main window and destroys them after it. What it has no use for is
// missing: the installer has no plug-ins.
struct TArvSession
{
    TArvConfig* config = nullptr;
    TArvDbs* dbs = nullptr;
    TVisObject* vis = nullptr;
    TArvUserSettings* userSettings = nullptr;
    TNqLPluginManager* languages = nullptr;
    TAPIPluginManager* plugins = nullptr;
};
