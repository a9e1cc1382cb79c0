// The settings dialogs of the engines in old_drivers, for programs that also register those.
#pragma once

void RegisterOldEngineDialogs();
