// What the viewer lends the API library: its settings, texts, menus and database. plugins/api/arv_api.h tells
// what each function does. Errors go on to whoever called it.
#pragma once

#include "plugins/api/arv_api.h"

class TArvForm;

void StartApiLibrary(TArvForm& mainWindow);
void EndApiLibrary();  // also ends all queries that were left open

int ApiGetConfig(int command, const char* key, char* value, char* buffer);
ApiExportRecord MakeApiExportRecord();
ApiExportRecordW MakeApiExportRecordW();
