// The windows around updates, as the main window knows them.
#pragma once

struct TPageRegistry;

void RegisterUpdateWindows(TPageRegistry& pages);
