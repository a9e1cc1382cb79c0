// The functions of the viewer that stand in the table of every wide plug-in.
#pragma once

#include "plugins/api/arv_plugin.h"

void LendCallbacks(ArvWideTable& table);

ArvBool PluginCallbackGetAppParam(const char16_t* name, char16_t* value, int size);
void PluginCallbackShowRelatedInfo(const ArvRelatedInfo* request);
ArvBool PluginCallbackAddToBasket(const char16_t* const* records, ArvBool offersSuccessors);
int PluginCallbackFindTextId(const char16_t* unused, const char16_t* german);
ArvBool PluginCallbackGetText(const char16_t* language, int id, char16_t* text);
void PluginCallbackFilterChanged();
