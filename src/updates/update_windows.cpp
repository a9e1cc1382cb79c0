#include "updates/update_windows.h"

#include "frame/page_registry.h"
#include "updates/reminder_dialog.h"
#include "updates/update_manager.h"

void RegisterUpdateWindows(TPageRegistry& pages)
{
    pages.AskForUpdates = AskForUpdates;
    pages.RunUpdateManager = RunUpdateManager;
}
