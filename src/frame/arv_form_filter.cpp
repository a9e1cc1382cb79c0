/*
 * Shows on a label whether a filter is active, and runs the dialog that edits it. The dialog is a
 * function kept here once for the whole program, so SetFilterDialog has to run before
 * EditDisplayFilter calls it. The settings link the dialog and the filter: the filter is loaded
 * from them before the dialog and again after it.
 */
#include "configuration/config.h"
#include "database/filter_values.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "frame/plugin_manager.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

namespace {

TArvForm::TShowFilterDialog& FilterDialog()
{
    // A static within the function is created at the first call, so a registration during program
    // start finds it ready.
    static TArvForm::TShowFilterDialog show;
    return show;
}

}  // namespace

void TArvForm::SetFilterDialog(TShowFilterDialog show) { FilterDialog() = std::move(show); }

bool TArvForm::ShowFilterState(const TArvFilter* filter, QLabel* label) const
{
    if (!filter || !label)
        return false;
    const bool isActive = filter->HasActiveFilter();
    const QString text = isActive ? TranslateText("!!Aktiv") : QString();
    const QFont font = isActive ? FontOf(TTextKind::Caption) : label->font();
    if (label->text() != text || label->font() != font) {  // idle work calls this, and setting them paints
        label->setText(text);
        label->setFont(font);
        label->setForegroundRole(isActive ? QPalette::BrightText : QPalette::WindowText);
    }
    // Other filters can become active while the label's text stays the same, so the tooltip is set
    // outside the comparison.
    label->setToolTip(DescribeActiveFilters(*filter, GetConfig().GetViewerLanguage()));
    return filter->HasVisibleFilters();
}

// The dialog works on the settings; the filter takes from there what the user has confirmed.
bool TArvForm::EditDisplayFilter(TArvFilter* filter, TArvConfig* config, const QString& caption)
{
    if (!filter)
        return false;
    if (!filter->Enabled) {
        ShowInfoMessage("!!Keine Filter konfiguriert");
        return false;
    }
    TArvConfig& settings = config ? *config : GetConfig();
    filter->Load(settings, FindApiPluginManager());
    FilterDialog()(*this, settings, caption);
    filter->Load(settings, FindApiPluginManager());
    return filter->HasActiveFilter();
}
