#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "viewer/main_window.h"
#include "viewer/plugin_commands.h"

// A plug-in may name parts without their version, and such as the catalogue doesn't have.
static QList<TBasketAddition> KnownParts(TArvDbs& dbs, const QList<TBasketAddition>& parts)
{
    QList<TBasketAddition> known;
    QStringList unknown;
    for (TBasketAddition part : parts) {
        TMaterialKey& material = part.material;
        const bool isByItself = part.position.assembly.number.isEmpty() && !material.number.isEmpty();
        const TArvRecords versions =
            isByItself ? dbs.ReadRecords(MAT, {{MAT::M_MATNR, material.number}}) : TArvRecords();
        if (material.version.isEmpty() && versions.Count() == 1)
            material.version = versions.GetRecord(0).GetValue(MAT::M_VER);
        if (!isByItself || versions.IndexOfValues({{MAT::M_VER, material.version}}) >= 0)
            known += part;
        else
            unknown += material.number;
    }
    if (!unknown.isEmpty())
        ShowInfoMessage(
            WideFormat(TranslateText("!!Für Materialnummer/Bestellnummer %s wurde kein Material gefunden."),
                       {unknown.join(", ")}));
    return known;
}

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
        return AddToBasket(KnownParts(GetDbs(), AdditionsOf(positions, resolvesHistory)));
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
