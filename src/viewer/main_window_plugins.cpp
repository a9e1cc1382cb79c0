#include "database/catalogue_database.h"
#include "viewer/main_window.h"
#include "viewer/plugin_commands.h"

// What plug-ins may ask of the program, and add to it
void TMainWindow::ListenToPlugins()
{
    TAPIPluginManager& plugins = GetApiPluginManager();
    plugins.OnNewMenuItem = [this](const TPluginMenuItem& item) {
        m_pluginCommands->AddPluginMenuItem(item);
    };
    plugins.OnGetAppParam = [this](const QString& name) { return m_pluginCommands->GetAppParam(name); };
    plugins.OnShowRelInfoEvent = [this](const TRelInfoData& request) { ShowRelatedInfo(request); };
    plugins.OnAddBasket = [this](const TArvRecords& positions, bool resolvesHistory) {
        return AddToBasket(AdditionsOf(positions, resolvesHistory));
    };
    plugins.OnChangeFilter = [this] {
        GetDbs().GetFilter().Load(GetConfig(), &GetApiPluginManager());
        FilterChanged();
    };
}

void TMainWindow::StopListeningToPlugins()
{
    TAPIPluginManager& plugins = GetApiPluginManager();
    plugins.OnNewMenuItem = {};
    plugins.OnGetAppParam = {};
    plugins.OnShowRelInfoEvent = {};
    plugins.OnAddBasket = {};
    plugins.OnChangeFilter = {};
}
