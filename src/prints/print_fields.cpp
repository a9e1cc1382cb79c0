/*
 * Offers the user the fields that a print layout can show, and takes apart the names of those that
 * come from plug-ins. The brackets put around plug-in names here are what SplitBracketedField
 * later recognises them by.
 */
#include "prints/print_fields.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "frame/plugin_manager.h"

static QString InBrackets(const QString& name) { return u'[' + name + u']'; }

std::optional<TTableField> SplitBracketedField(const QString& key)
{
    const auto [table, field] = SplitTableField(key);
    const auto isBracketed = [](const QString& name) {
        // Three characters mean at least one between the brackets: "[A].[B]" gives A and B, while
        // "[].[B]" and "A.[B]" give nothing.
        return name.size() >= 3 && name.startsWith(u'[') && name.endsWith(u']');
    };
    if (!isBracketed(table) || !isBracketed(field))
        return {};
    return TTableField{table.sliced(1).chopped(1), field.sliced(1).chopped(1)};
}

QString SelectPrintField(const TPrintConfigBase& layout, TFieldChoice choice, const QString& current,
                         TFieldContext context)
{
    constexpr TFieldTypeSet printedTypes = 0x7C0;  // prices, enumerations and pictures
    // Replaces the types that the caller set, whereas tables are added to the caller's. The choice
    // is a copy, so the caller's own stays unchanged.
    choice.types = standardFieldTypes | printedTypes;
    if (context == TFieldContext::TypeSection)
        choice.tables += IMAGES;
    const TArvConfig& config = layout.GetConfig();
    if (TAPIPluginManager* plugins = layout.GetPluginManager())
        for (const TPluginPrintField& field : plugins->FindPrintFields(
                 {int(context), false, int(layout.GetPrintContext())}, config.GetViewerLanguage()))
            choice.virtualTables.FindOrAddTable(InBrackets(field.table), field.tableCaption)
                .AddField(InBrackets(field.field), field.fieldCaption);

    const QString chosen = SelectDatabaseField(config, choice, current);
    // Empty tells the caller that nothing changed.
    return chosen == current ? QString() : chosen;
}
