// The windows around price lists, as the main window knows them.
#pragma once

struct TPageRegistry;

void RegisterPriceWindows(TPageRegistry& pages);
