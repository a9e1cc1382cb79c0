/*
 * Lets the user pick a field for a layout from database tables and from what plug-ins offer in the
 * given context, and answers with an empty string when the choice is the current field.
 */
#include "prints/field_selection.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "dialogs/field_picker.h"
#include "frame/plugin_manager.h"

static QString InBrackets(const QString& name) { return u'[' + name + u']'; }

QString SelectPrintField(const TPrintConfigBase& layout, const QStringList& tables, const QString& current,
                         TFieldContext context)
{
    constexpr TFieldTypeSet printedTypes = 0x7C0;  // prices, enumerations and pictures
    TFieldChoice choice = {.tables = tables, .types = standardFieldTypes | printedTypes};
    if (context == TFieldContext::TypeSection)
        choice.tables += IMAGES;
    const TArvConfig& config = layout.GetConfig();
    // A layout may have no plug-in manager. Fields of the same plug-in table gather under one
    // virtual table, which is looked up by its name in brackets, such as [X] for X.
    if (TAPIPluginManager* plugins = layout.GetPluginManager())
        for (const TPluginPrintField& field : plugins->FindPrintFields(
                 {int(context), false, int(layout.GetPrintContext())}, config.GetViewerLanguage()))
            choice.virtualTables.FindOrAddTable(InBrackets(field.table), field.tableCaption)
                .AddField(InBrackets(field.field), field.fieldCaption);

    const QString chosen = SelectDatabaseField(config, choice, current);
    return chosen == current ? QString() : chosen;
}
