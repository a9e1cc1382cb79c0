/*
 * Combines the answers of single plug-ins into one, by looping over their numbers and calling the
 * virtual queries that a derived manager overrides.
 */
#include "frame/plugin_manager.h"

#include "configuration/parts_list_description.h"

void TAPIPluginManager::HideRefusedFields(TStuecklistenFelder& fields)
{
    // A plug-in can only take a field away: one that is hidden already stays hidden, and is not
    // asked about.
    for (TStuecklistenFeld& field : fields)
        field.isVisible = field.isVisible && IsFieldVisible(field.key);
}

QStringList TAPIPluginManager::FindPluginTexts(const QString& key)
{
    QStringList texts;
    // Texts keep the order of the plug-ins, so the answers "A", "", "B", "A" give "A", "B".
    for (int plugin = 0; plugin < PluginCount(); ++plugin)
        if (const QString text = QueryPluginText(key, plugin); !text.isEmpty() && !texts.contains(text))
            texts += text;
    return texts;
}

QList<TPluginPrintField> TAPIPluginManager::FindPrintFields(const TPluginPrintFieldUse& use,
                                                            const QString& language)
{
    QList<TPluginPrintField> fields;
    for (int plugin = 0; plugin < PluginCount(); ++plugin)
        for (int field = 0, count = GetPrintFieldCount(plugin); field < count; ++field)
            if (PrintFieldAppliesTo(plugin, field, use))
                fields += GetPrintFieldInfo(plugin, field, language);
    return fields;
}

std::optional<QString> TAPIPluginManager::FindPrintFieldValue(const TPluginPrintFieldRequest& request)
{
    // Searching backwards lets the last plug-in that serves the field win. Its answer ends the
    // search even when it is an empty text; no value at all means that none serves the field.
    for (int plugin = PluginCount() - 1; plugin >= 0; --plugin)
        if (ServesPrintField(plugin, request.table, request.field))
            return GetPrintFieldValue(plugin, request);
    return {};
}
