/*
 * Connects the plug-in manager's callbacks to the main window and takes them off again. A request
 * for the basket goes through FindParts, which turns the named records into additions with a known
 * position or material, and then to AddToBasket. The other requests go straight to the plug-in
 * commands, the related-info window or the filter. ReloadFilter does nothing but set a flag while
 * messages are being let through.
 */
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "search/parts_by_number.h"
#include "viewer/main_window.h"
#include "viewer/plugin_commands.h"

namespace {

// Goes from the exact version to the sole one, then to a replacement. If MAT has versions A and B,
// a request for B returns B; one without a version can only be met by the history.
std::optional<TMaterialKey> FindMaterial(TArvDbs& dbs, const TMaterialKey& named, bool resolvesHistory)
{
    if (named.number.isEmpty())
        return {};
    const TArvRecords versions = dbs.ReadRecords(MAT, {{MAT::M_MATNR, named.number}});
    if (versions.IndexOfValues({{MAT::M_VER, named.version}}) >= 0)
        return named;
    // A version that was named but isn't there is not exchanged for the sole one; it goes on to
    // the history.
    if (versions.Count() == 1 && named.version.isEmpty())
        return TMaterialKey{named.number, versions.GetRecord(0).GetValue(MAT::M_VER)};
    const auto replaced = resolvesHistory ? FindReplacedPartIn(dbs, named.number) : std::nullopt;
    return replaced && !replaced->offersOlderParts ? std::optional(replaced->material) : std::nullopt;
}

// A plug-in may leave out versions and positions, and name what the catalogue doesn't have.
QList<TBasketAddition> FindParts(TArvDbs& dbs, const TArvRecords& named, bool resolvesHistory)
{
    QList<TBasketAddition> parts;
    QStringList unknown;
    const bool ordersOnePiece = dbs.GetConfig().Read(keys::OrdersOnePiece);
    for (TBasketAddition part : AdditionsOf(named, resolvesHistory)) {
        if (ordersOnePiece)
            part.quantity.clear();  // most plug-ins copy that of the parts list
        TArvKey key = PositionKey(part.position);
        // An empty field would look for a row where it is empty, so only the named ones stay in
        // the key.
        std::erase_if(key, [](const TArvKeyField& field) { return field.value.isEmpty(); });
        const auto position =
            part.position.runningNumber.isEmpty() ? std::nullopt : dbs.ReadRecord(KATALOG, key);
        // Keeps the position as it was asked for, for the message below; part.position now has the
        // full key of the row found, or nothing.
        const TPositionKey wanted =
            std::exchange(part.position, position ? PositionOfRow(*position) : TPositionKey());
        // A catalogue may list parts that it has no further data of.
        bool isKnown =
            position && (part.material.number.isEmpty() || part.material == MaterialOfRow(*position));
        if (const auto material =
                isKnown ? std::nullopt : FindMaterial(dbs, part.material, resolvesHistory)) {
            part.material = *material;
            isKnown = true;
        }
        if (isKnown)
            parts += part;
        else if (!part.material.number.isEmpty())
            unknown += part.material.number;
        else
            unknown += (wanted.assembly.number + u' ' + wanted.runningNumber).trimmed();
    }
    // An addition with neither material nor position left an empty string, which is no reason for
    // a message.
    unknown.removeAll(QString());
    if (!unknown.isEmpty())
        ShowInfoMessage(
            WideFormat(TranslateText("!!Für Materialnummer/Bestellnummer %s wurde kein Material gefunden."),
                       {unknown.join(", ")}));
    return parts;
}

}  // namespace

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
        return AddToBasket(FindParts(GetDbs(), positions, resolvesHistory));
    };
    plugins.OnChangeFilter = [this] { ReloadFilter(); };
}

void TMainWindow::StopListeningToPlugins()
{
    // The callbacks hold a pointer to this window, so they have to go before it does.
    TAPIPluginManager& plugins = GetApiPluginManager();
    plugins.OnNewMenuItem = {};
    plugins.OnGetAppParam = {};
    plugins.OnShowRelInfoEvent = {};
    plugins.OnAddBasket = {};
    plugins.OnChangeFilter = {};
}

void TMainWindow::ReloadFilter()
{
    m_isFilterWaiting = IsLettingMessagesThrough();
    if (m_isFilterWaiting)
        return;
    GetDbs().GetFilter().Load(GetConfig(), &GetApiPluginManager());
    FilterChanged();
}
