/*
 * Rebuilds the plug-ins' part of a popup menu each time it is called, recognising its own earlier
 * entries by their object name.
 */
#include "frame/plugin_menu.h"

#include "frame/arv_form.h"
#include "frame/plugin_manager.h"

#include <QCursor>
#include <QMenu>

static const QString entryName = "PluginMenuEntry";

void ShowPluginMenuEntries(QMenu& menu, TArvForm& form, const TItemInfoSubject& subject)
{
    qDeleteAll(menu.findChildren<QAction*>(entryName, Qt::FindDirectChildrenOnly));
    TAPIPluginManager* plugins = form.FindApiPluginManager();
    for (int plugin = 0; plugins && plugin < plugins->PluginCount(); ++plugin)
        for (int entry = 0; const auto caption = plugins->GetItemMenuEntry(plugin, entry, subject); ++entry) {
            // The lambda holds its own copy of the subject, so the caller's may be gone when the
            // entry is clicked.
            QAction* action = menu.addAction(
                *caption, &form, [=] { plugins->RunItemMenuEntry(plugin, entry, QCursor::pos(), subject); });
            action->setObjectName(entryName);
        }
}
