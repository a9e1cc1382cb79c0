/*
 * Answers the calls that plug-ins make into the viewer. Those about parameters, related
 * information, the basket or the filter look up the current manager at each call and pass
 * converted arguments to its handler. The handler is checked before the tests of TPlugin, so a
 * call that nobody would take logs nothing. The two text functions go straight to the translations
 * and need no manager.
 */
#include "plugins/plugin_callbacks.h"

#include "foundation/text/translation.h"
#include "plugins/item_records.h"
#include "plugins/pair_lists.h"
#include "plugins/plugin_loader.h"

// Sets just these six entries and leaves the others alone. TPlugin::NotifyClosing also uses it,
// for the table that a plug-in keeps until the process ends.
void LendCallbacks(ArvWideTable& table)
{
    table.GetAppParam = PluginCallbackGetAppParam;
    table.ShowRelatedInfo = PluginCallbackShowRelatedInfo;
    table.AddToBasket = PluginCallbackAddToBasket;
    table.FindTextId = PluginCallbackFindTextId;
    table.GetText = PluginCallbackGetText;
    table.FilterChanged = PluginCallbackFilterChanged;
}

// A value that is too long leaves the buffer as it was.
ArvBool PluginCallbackGetAppParam(const char16_t* name, char16_t* value, int size)
{
    const TPluginLoader* manager = CurrentPluginManager();
    if (!manager || !manager->OnGetAppParam || !TPlugin::IsInWindowsThread("GetAppParam"))
        return ToArvBool(false);
    const std::optional<QString> answer = manager->OnGetAppParam(QStringView(name).toString());
    const QString text = answer.value_or(QString());
    // The size has to include the closing zero: abc needs 4. A size of 0 or less ends here as
    // well, before anything is written.
    if (text.size() >= size)
        return ToArvBool(false);
    CopyWideToBuffer(text, value, size);
    return ToArvBool(answer.has_value());
}

void PluginCallbackShowRelatedInfo(const ArvRelatedInfo* request)
{
    const TPluginLoader* manager = CurrentPluginManager();
    // The order matters: a null request is refused before it is read, and the busy test runs only
    // once MayChangeWindows has ruled out another thread.
    if (manager && manager->OnShowRelInfoEvent && request && TPlugin::MayChangeWindows("ShowRelatedInfo") &&
        !TPlugin::IsViewerBusy("ShowRelatedInfo"))
        manager->OnShowRelInfoEvent(ReadRelatedInfo(*request));
}

ArvBool PluginCallbackAddToBasket(const char16_t* const* records, ArvBool offersSuccessors)
{
    const TPluginLoader* manager = CurrentPluginManager();
    // False stands for a refused call as well as for a handler that returned false.
    return ToArvBool(manager && manager->OnAddBasket && records && TPlugin::MayChangeWindows("AddToBasket") &&
                     !TPlugin::IsViewerBusy("AddToBasket") &&
                     manager->OnAddBasket(PairsArrayToRecords(records), offersSuccessors != 0));
}

int PluginCallbackFindTextId(const char16_t*, const char16_t* german)
{
    return FindTextIdOfKey(QStringView(german).toString());
}

ArvBool PluginCallbackGetText(const char16_t* language, int id, char16_t* text)
{
    // The plug-in gives no size, so its buffer must have room for ARV_LONG_TEXT characters.
    // Without a translation the buffer is left as it was.
    const QString translation = GetTextOfId(QStringView(language).toString(), id);
    if (!translation.isEmpty())
        CopyWideToBuffer(translation, text, ARV_LONG_TEXT);
    return ToArvBool(!translation.isEmpty());
}

void PluginCallbackFilterChanged()
{
    const TPluginLoader* manager = CurrentPluginManager();
    if (manager && manager->OnChangeFilter && TPlugin::MayChangeWindows("FilterChanged"))
        manager->OnChangeFilter();
}
