/* A plug-in that ends the program when the database is open. */
#include "plugins/api/arv_plugin.h"

static ArvBool No(void) { return 0; }

void InitW(ArvWindow mainWindow, ArvWideTable *table);
void InitW(ArvWindow mainWindow, ArvWideTable *table)
{
    (void)mainWindow;
    table->StartPlugins = No;
}
