#include "frame/plugin_manager.h"

QList<TPluginPrintField> TAPIPluginManager::FindPrintFields(const TPluginPrintFieldUse& use,
                                                            const QString& language)
{
    QList<TPluginPrintField> fields;
    for (int plugin = 0; plugin < PluginCount(); ++plugin)
        for (int field = 0; field < GetPrintFieldCount(plugin); ++field)
            if (PrintFieldAppliesTo(plugin, field, use))
                fields += GetPrintFieldInfo(plugin, field, language);
    return fields;
}

std::optional<QString> TAPIPluginManager::FindPrintFieldValue(const TPluginPrintFieldRequest& request)
{
    for (int plugin = PluginCount() - 1; plugin >= 0; --plugin)
        if (ServesPrintField(plugin, request.table, request.field))
            return GetPrintFieldValue(plugin, request);
    return {};
}
