/* A plug-in in C, with 8-bit texts. */
#include "plugins/api/arv_plugin.h"

#include <stdio.h>
#include <string.h>

static char lastItem[ARV_TEXT];

static int GetLevel(char *level)
{
    /* The literal is in two parts because the "e" would otherwise count as a further hex digit of
       \xDF. */
    strcpy(level, "Gr\xF6\xDF" "e"); /* in Windows-1252 */
    return (int)strlen(level);
}

static ArvBool QueryItemInfo(const ArvAnsiItem *item)
{
    lastItem[0] = 0;
    /* Each round appends at the present end with the room that is left, so long texts are cut. A
       null text leaves an empty part: "a", null, "b" begin as "a||b|". */
    for (int i = 0; i < 14; ++i)
        snprintf(lastItem + strlen(lastItem), sizeof(lastItem) - strlen(lastItem), "%s|",
                 item->texts[i] ? item->texts[i] : "");
    return item->size == sizeof(ArvAnsiItem);
}

static ArvBool GetItemMenuEntry(int entry, const ArvAnsiItem *item, char *caption)
{
    /* Called for lastItem alone, which it fills; its answer doesn't matter here. */
    QueryItemInfo(item);
    strcpy(caption, lastItem);
    return entry == 0;
}

/* To the brim, without a zero */
static ArvBool GetOrderButtonCaption(char *caption)
{
    memset(caption, 'x', ARV_TEXT);
    return 1;
}

static void TranslatePluginText(char *text) { strcat(text, "\xDF"); }

/* Defined in a library of its own, so the plug-in works only where that one is found too. */
int PartOfPlugin(void);
static ArvBool Yes(void) { return (ArvBool)PartOfPlugin(); }

void Init(ArvWindow mainWindow, ArvAnsiTable *table);
void Init(ArvWindow mainWindow, ArvAnsiTable *table)
{
    (void)mainWindow;
    table->GetLastPluginText = GetLevel;
    table->QueryItemInfo = QueryItemInfo;
    table->GetItemMenuEntry = GetItemMenuEntry;
    table->GetOrderButtonCaption = GetOrderButtonCaption;
    table->TranslatePluginText = TranslatePluginText;
    table->DeclinesStartScreen = Yes;
}

static void Command(void) {}

ArvCommand GetMenuItem(const char **menu, const char **item, const char **extra);
/* The texts are literals, so the pointers stay valid after the call. */
ArvCommand GetMenuItem(const char **menu, const char **item, const char **extra)
{
    *menu = "Zubeh\xF6r";
    *item = "Schmal";
    *extra = "";
    return Command;
}
