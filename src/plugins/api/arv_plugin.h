/* Everything that a plug-in of the viewer needs, in C or C++. docs/plugins.md tells how one is found and
 * started.
 *
 * A plug-in fills the entries that it offers into a table of functions, and leaves the others as they are. It
 * exports InitW, and keeps the table's address, for the viewer's own functions stand in it. An older one
 * without them, whose texts are 8-bit, exports Init instead. The declarations are at the end.
 *
 * Arguments. An empty text is a null pointer. A buffer holds zeros, or the value that is to be changed; its
 * room is given as ARV_..., zero included. Texts, lists and records belong to the viewer and last until the
 * call returns. So do buffers; what a plug-in returns itself, it keeps, and the viewer copies it at once. All
 * calls come in the thread of the windows, and the viewer's own functions have to be called in it. A plug-in
 * that works in a thread of its own keeps what it finds until it is asked. "strtod" and "printf" use the
 * point there, whatever the user's language. The "size" at the start of a table or record is its sizeof.
 *
 * Waiting. A function may handle messages while it waits for its server, for example. Only those that have to
 * answer at once may not: the viewer asks them while it reads or paints rows, and wouldn't survive it.
 *
 * Several plug-ins. In brackets stands how their answers combine:
 *     [one]    only the plug-in that it concerns is called
 *     [each]   all are called, and nothing is expected of them
 *     [any]    all are asked; one true is enough
 *     [all]    they are asked until one answers false; true when all agree
 *     [first]  they are asked until one answers true, and that one decides
 *     [last]   all are asked; the last answer counts
 *     [pass]   each gets what the one before it has made of the value
 *     [unused] this viewer doesn't call it; the entry is there for plug-ins that offer it
 */
#ifndef ARV_PLUGIN_H
#define ARV_PLUGIN_H

#include <stddef.h>
#include <stdint.h>

/* Texts end with a zero. char16_t is UTF-16; char is Windows-1252, or UTF-8 where that is said. */
#ifndef __cplusplus
#include <uchar.h>
#endif

/* A list of texts is one block: an "s", the text and a zero for each, and one more zero at the end. An empty
 * list is two zeros. A record is such a list of names and values by turns: name, value, name, value. An array
 * of records is an array of pointers to them that ends with a null pointer. */

typedef int16_t ArvBool; /* 0 is false, anything else true; the viewer sends -1 */
typedef void* ArvWindow; /* the address of a QWidget */
typedef void (*ArvCommand)(void);

/* Room, in characters and with the zero at the end. A function that gets a buffer without its size may write,
 * or has to offer, as much as its comment says. What is longer is cut. */
enum
{
    ARV_SHORT_TEXT = 1000,
    ARV_TEXT = 4000,
    ARV_PAGE_TEXT = 10000,
    ARV_LONG_TEXT = 40000
};

/* Fails to compile when a member does not stand in its slot. Every slot is as large as a pointer. */
#ifdef __cplusplus
#define ARV_SLOT(table, member, slot)                                                                        \
    static_assert(offsetof(table, member) == (slot) * sizeof(void*), #table "." #member)
#else
#define ARV_SLOT(table, member, slot)                                                                        \
    _Static_assert(offsetof(table, member) == (slot) * sizeof(void*), #table "." #member)
#endif

/* A picture: rows from the top, each pixel 0x00RRGGBB. The colour of the lower left pixel is transparent.
 * One without any other colour is taken for no picture, and without a picture there is nothing to click on.
 * Icons of rows show in 16 by 16 pixels, those of buttons in 22 by 22. Larger ones are reduced. */
typedef struct ArvBitmap
{
    int32_t width;
    int32_t height;
    const uint32_t* pixels;
} ArvBitmap;

/* A thing that the user looks at. texts[0] is its kind; the others are empty where nothing is said.
 *
 *   "K", a row of a parts list: [1] to [7] K_VARI, K_VER, K_LFDNR, K_SACH, K_SVER, K_MATNR, K_MVER; [16] the
 * name of the part. The path has the keys and the versions of the assemblies from the root down, as two
 * lists. "I", a drawing: [1] number, [2] version. "D", a chapter: [8] to [16] its language, K_KNOTEN,
 * K_KNVER, K_LFDNR, and its document's language, number, version and page, then the chapter's text. */
typedef struct ArvItemEx
{
    uint32_t size;
    const char16_t* texts[17];
    const char16_t* pathAssemblies; /* may be null */
    const char16_t* pathVersions;
} ArvItemEx;

/* The same with fewer texts. In the entries of menus they are [0] to [13], and the name of a part stands in
 * [13]; in all others they are [0] to [8], [10], [11], [13], [14] and [16] of the long record. */
typedef struct ArvItem
{
    uint32_t size;
    const char16_t* texts[14];
} ArvItem;

typedef struct ArvAnsiItem
{
    uint32_t size;
    const char* texts[14];
} ArvAnsiItem;

/* What the information window shows something about. Only the values of the thing itself are filled: a part
 * is in material (K_MATNR), while item (K_SACH) may be null. */
typedef struct ArvRelatedInfo
{
    uint32_t size;
    const char16_t* contextKey; /* DATABASE\RelatedInfo\Stueckliste, ...\Image or ...\Doku */
    const char16_t* pageKey;    /* the BaseKey of the page that is to show first */
    const char16_t *assembly, *assemblyVersion, *runningNumber, *item, *itemVersion, *material,
        *materialVersion;
    const char16_t *drawing, *drawingVersion;
    const char16_t *chapterLanguage, *chapter, *chapterVersion, *chapterNumber, *documentLanguage, *document,
        *documentVersion, *page, *chapterText;
    const char16_t* pathAssemblies; /* two lists, or null */
    const char16_t* pathVersions;
    const char16_t *contextAssembly, *contextAssemblyVersion; /* from which the request comes */
} ArvRelatedInfo;

typedef void (*ArvButtonState)(int button, ArvBool* isEnabled,
                               ArvBool* isVisible); /* now; and as it is to be */

typedef struct ArvWideTable
{
    uint32_t size;

    /* [last] Is the assembly of the level that GetLastPluginText names to be shown? Both come for each row
     * that is read: answer at once. */
    ArvBool (*BroadcastTexts)(const char16_t* assembly, const char16_t* version);
    /* [last] The level (K_EBENE) of the assemblies to ask about. Returns the length. ARV_SHORT_TEXT */
    int (*GetLastPluginText)(char16_t* level);

    /* [one] Something to tell about an item: is there any, show it at a point of the screen, the icon for it.
     * The entries ...Ex take their place where a plug-in has them. The first question comes for every row
     * that the user sees, and has to be answered at once, as the third: ask no server or file for each. */
    ArvBool (*QueryItemInfo)(const ArvItem* item);
    void (*ShowItemInfo)(int x, int y, const ArvItem* item);
    const ArvBitmap* (*GetItemInfoIcon)(const ArvItem* item);

    /* [any] Are notes to be hidden? Asked each time before chapters are loaded, and once for the page with
     * the parts. */
    ArvBool (*QueryAllPluginsFlag)(void);

    /* [one] Entries of an item's popup menu, from 0 on until one answers false. "&&" stands for "&", which
     * marks the letter of a key. ARV_TEXT */
    ArvBool (*GetItemMenuEntry)(int entry, const ArvItem* item, char16_t* caption);
    void (*RunItemMenuEntry)(int entry, int x, int y, const ArvItem* item);

    /* [all] May the order list be mailed (1), printed (2), exported (3)? Asked before the user confirms it,
     * and also for a list that has gone out and is printed or exported as a copy: its B_RECH20 tells when.
     * Whoever refuses tells him why. What is written into the order meanwhile goes out with it. Orders of
     * the quotation system go out without this question. */
    ArvBool (*ConfirmOrderAction)(const char16_t* order, int action);
    ArvCommand unused10;
    /* [one] A button in the order list, if the first answers true. Before a click, kind 1 and 2 save the
     * list, and kind 0 doesn't. ARV_TEXT */
    ArvBool (*GetOrderButtonCaption)(char16_t* caption);
    void (*OrderButtonClick)(const char16_t* order, const char16_t* user);
    int (*GetOrderButtonKind)(void);
    /* [any] Is a button of the order list to be turned off? 200 edit entry, 201 delete entry, 203 new
     * position, 300 new list, 301 delete list, 302 print, 303 export, 304 mail, 305 import, -1 any other */
    ArvBool (*QueryOrderButtonState)(int button, ArvBool isEnabled);
    /* [one] A file that goes with the order. The quotation system gives the name that it proposes for its
     * order file in place of the user, and writes the file under the name that comes back, which needs its
     * folder. With several plug-ins, each gets the name from the one before, and only the last name is
     * written. ARV_TEXT, Windows-1252 */
    void (*GetOrderText)(const char16_t* order, const char16_t* user, char* file);
    /* [unused] ARV_TEXT, Windows-1252. The value itself stands in the buffer too, as far as it fits; a buffer
     * that comes back as it was leaves the value whole. */
    void (*FilterOrderValue)(const char16_t* text1, const char16_t* text2, const char16_t* text3,
                             const char16_t* value, char* changed);
    /* [unused] */
    ArvBool (*QueryOrderFlag)(const char16_t* order, const char16_t* user);

    /* [any] Is the start screen to be left out? With this entry, it does not come first in any case: the
     * plug-in may show one of its own. */
    ArvBool (*DeclinesStartScreen)(void);
    ArvCommand unused19;
    /* [any] Is the program to end before it has started? */
    ArvBool (*RequestsProgramEnd)(void);
    /* [one] False: a newer viewer is needed. The version has no dots here; CheckFullVersion takes this one's
     * place. */
    ArvBool (*CheckVersion)(const char16_t* version);

    /* [one] A text of the plug-in, which its translation replaces: menu items, with "!!" in front, buttons,
     * pages. ARV_TEXT, UTF-8 */
    void (*TranslatePluginText)(char* text);
    /* [last] of those that answer anything but -1. Updates: 2 before a server is asked for them, 3 when the
     * user wants one of kind "K". The text is empty. */
    int (*NotifyUpdateStep)(int step, const char16_t* text);
    /* [each] The page with the order lists is made. */
    ArvBool (*NotifyOrderWindow)(ArvWindow window);
    void (*NotifyWindow)(const char16_t* name, ArvWindow window); /* "MAINWINDOW", each time it shows */

    /* [all] Is this column ("TABLE.FIELD") of a parts list to be shown? Other windows show it anyway. */
    ArvBool (*IsFieldVisible)(const char16_t* field);
    ArvBool (*QueryItemInfoEx)(const ArvItemEx* item);
    void (*ShowItemInfoEx)(int x, int y, const ArvItemEx* item);
    const ArvBitmap* (*GetItemInfoIconEx)(const ArvItemEx* item);

    /* The first plug-in with this entry lets the user choose the device, below that node of the structure
     * (STRUKT.S_VKNOTEN), and answers with another such node. Only a catalogue with a main selection asks.
     * False: he has cancelled. The flag says whether he can choose again later. For a node without pages,
     * the viewer lets him choose itself. */
    ArvBool (*GetStartAssembly)(const char16_t* root, const char16_t* rootVersion, ArvBool* offersChoice,
                                char16_t* node, int nodeSize, char16_t* version, int versionSize);
    /* [all] Asked often, to turn the menu items on and off: answer at once, without a message. */
    ArvBool (*MayPrintDocuments)(void);
    /* [each] The program ends. */
    void (*NotifyClosing)(void);

    /* [one] Buttons of the main window, from 0 on until one answers false. The picture has several glyphs
     * side by side: normal, disabled, pressed, checked. The state is asked for often: answer at once.
     * ARV_TEXT both */
    ArvBool (*GetToolButton)(int button, char16_t* caption, char16_t* hint, ArvCommand* click,
                             const ArvBitmap** picture, int* glyphs, ArvButtonState* state);

    /* THE VIEWER'S. The value of a parameter, if it has one now and that fits the size:
     *   "ActiveWindow": the page that shows, as "ArvActive" (parts), "DocuActive", "SearchActive",
     * "BasketActive", or empty for any other
     *   "ActiveStructText": the device that the user has chosen
     *   "ActiveKatalogKVari", "ActiveKatalogKVer": number and version of the assembly that shows
     *   "ActiveKapitelText", "ActiveKapSprache", "ActiveKapNr", "ActiveKapVer", "ActiveKapLfdNr": text,
     * language, number, version and running number of the chapter that shows */
    ArvBool (*GetAppParam)(const char16_t* name, char16_t* value, int size);

    /* [one] A value of the plug-in. ARV_TEXT, UTF-8. "HdrTo": the address that orders are mailed to,
     * "OrderStandardXMLFilename": the name that is proposed for an exported one, "AllowPriceImport": despite
     * its name, "1" forbids the import by the command line. */
    void (*QueryPluginText)(const char16_t* key, char* value);
    ArvCommand unused36, unused37;
    /* [each] The database was opened or closed. */
    int (*NotifyDatabaseChanged)(void);
    ArvCommand unused39, unused40;
    /* [pass] How the item of a menu looks. The command tells whose it is. */
    void (*UpdateMenuItemState)(ArvCommand command, ArvBool* isEnabled, ArvBool* isVisible,
                                ArvBool* isChecked);

    /* [unused] The editor of an order's field. The first three have 400 characters, the value 1000, the
     * lines, which CR LF parts, 1000 more than they are long. The new lines and value go into the two buffers
     * at the end. */
    ArvBool (*EditOrderField)(char16_t* text1, char16_t* text2, char16_t* text3, char16_t* lines,
                              ArvBool flag1, ArvBool flag2, char16_t* value, char16_t** newLines,
                              char16_t** newValue);

    /* [one] Parameters of the plug-in by name. ARV_LONG_TEXT. The update window asks for "DlgCookies" and
     * "DlgState" after an answer 2 to NotifyUpdateStep(2), goes on at "Done", and sets both. */
    void (*GetPluginParam)(const char16_t* name, char16_t* value);
    /* [first] */
    ArvBool (*SetPluginParam)(const char16_t* name, const char16_t* value);
    ArvCommand unused45, unused46;

    /* [one] Pages of the information window. A description is "name=value" with tabs between: SectionKey, as
     * the contextKey of ArvRelatedInfo, BaseKey, DisplayText, and the flags IsDVVisible, DefaultVisible and
     * IsCommonInfo, which are "1" or "0". docs/plugins.md explains them. CreateRelatedInfoPage
     * returns the number by which the page is called from then on. SetRelatedInfoRequest tells what the page
     * is about, before it shows for the first time, too. To show it, the plug-in puts a QWidget into the
     * window that it gets; without a window, the page is hidden. RelatedInfoPageHasContent is asked once for
     * each part: a page that doesn't know yet answers true, and one without this entry counts as empty. For
     * each part, the page is made anew, and called in this order: Create..., Load..., SetRelatedInfoRequest,
     * ...HasContent, Embed...Form, Destroy.... The viewer sees itself to whether the page is visible; the key
     * is its BaseKey, for more settings of its own. SaveRelatedInfoPageVisibility and EmbedRelatedInfoPage
     * are [unused]. */
    int (*GetRelatedInfoPageCount)(void);
    void (*GetRelatedInfoPageInfo)(int page, char16_t* description, int size);
    int (*CreateRelatedInfoPage)(int page);
    void (*DestroyRelatedInfoPage)(int instance);
    void (*SaveRelatedInfoPageVisibility)(int instance, const char16_t* key);
    void (*LoadRelatedInfoPageVisibility)(int instance, const char16_t* key);
    void (*EmbedRelatedInfoPage)(int instance, ArvWindow summary);
    void (*EmbedRelatedInfoPageForm)(int instance, ArvWindow page);
    void (*SetRelatedInfoRequest)(int instance, const ArvRelatedInfo* request);
    ArvBool (*RelatedInfoPageHasContent)(int instance);

    /* THE VIEWER'S. Opens the information window; puts parts, as records of KATALOG, into the basket, which
     * is false when nothing was added, because the user has cancelled for example. The quotation system takes
     * only those with K_VARI, K_VER and K_LFDNR, and names the others in the log. */
    void (*ShowRelatedInfo)(const ArvRelatedInfo* request);
    ArvBool (*AddToBasket)(const char16_t* const* records, ArvBool offersSuccessors);
    ArvCommand unused59;

    /* [first] A hotspot that leads to another assembly: its hint, and where it leads. The hint is also asked
     * for with a null buffer, to learn whether the plug-in knows the hotspot. It gets the number of the
     * sheet, "1" for the first; the other one gets none, and gives the target's counted from 0. ARV_LONG_TEXT
     * all */
    ArvBool (*GetAssemblyLinkHint)(const char16_t* root, const char16_t* rootVersion,
                                   const char16_t* assembly, const char16_t* version, const char16_t* sheet,
                                   const char16_t* key, const char16_t* keyVersion, char16_t* hint);
    ArvBool (*ResolveAssemblyLink)(const char16_t* root, const char16_t* rootVersion,
                                   const char16_t* assembly, const char16_t* version, const char16_t* sheet,
                                   const char16_t* key, const char16_t* keyVersion, char16_t* target,
                                   char16_t* targetVersion, char16_t* targetSheet);

    /* THE VIEWER'S. Its texts: the number of a German one, without "!!", or -1, and the text of a number in
     * a language such as "EN". Offer ARV_LONG_TEXT. */
    int (*FindTextId)(const char16_t* unused, const char16_t* german);
    ArvBool (*GetText)(const char16_t* language, int id, char16_t* text);

    /* [unused] */
    ArvBool (*CheckOrderQuantity)(const char16_t* text, ArvBool flag1, ArvBool flag2);
    /* [unused] Takes the place of EditOrderField. A plug-in that changes the record returns a new one, which
     * it frees when FreeRecord is called. */
    ArvBool (*EditOrderFieldEx)(char16_t* text1, char16_t* text2, char16_t* text3, char16_t* lines,
                                ArvBool flag1, ArvBool flag2, char16_t* value, char16_t** newLines,
                                char16_t** newValue, const char16_t* record, char16_t** newRecord);
    void (*FreeRecord)(char16_t* record);

    /* [unused] Additional fields of orders. ARV_LONG_TEXT all */
    int (*GetOrderFieldCount)(void);
    void (*GetOrderFieldInfo)(int field, char16_t* text1, char16_t* text2, char16_t* text3, char16_t* text4,
                              const char16_t* language, int size);
    void (*GetOrderFieldValue)(const char16_t* key, const char16_t* text, const char16_t* recordA,
                               const char16_t* recordB, char16_t* value, int size, ArvBool flag);
    /* [unused] As FilterOrderValue */
    void (*FilterOrderFieldText)(const char16_t* text1, const char16_t* text2, const char16_t* text3,
                                 const char16_t* value, char* changed, int number);

    /* The display filter. [first] Is there one? [all] Does a row pass? The table's name has 400 characters.
     * Both come for each row that is read: answer at once. [one] The fields it looks at, as "TABLE.FIELD"
     * with CR between. They count until the filter changes. */
    ArvBool (*HasRecordFilter)(void);
    ArvBool (*RecordPasses)(char16_t* table, const char16_t* record);
    ArvBool (*GetFilterConditions)(char16_t* fields, int size);
    /* THE VIEWER'S. To be called when the filter has changed */
    void (*FilterChanged)(void);
    ArvCommand unused75;

    ArvBool (*CheckFullVersion)(const char16_t* version);
    /* [unused] An order's line before it is stored; as EditOrderFieldEx */
    ArvBool (*CheckOrderRecord)(char16_t* text1, char16_t* text2, char16_t* text3, char16_t* lines,
                                char16_t** newLines, ArvBool flag1, ArvBool flag2, const char16_t* record,
                                char16_t** newRecord);
    ArvCommand unused78[8];
    /* [each] The user has set the filter. */
    int (*NotifyFilterChanged)(void);
    ArvCommand unused87[11];
    /* [all] The database is open. False ends the program. */
    ArvBool (*StartPlugins)(void);
    ArvCommand unused99;

    /* [one] Fields for print layouts: context 0 catalogue, 1 parts list, 2 order. Only a layout of the
     * publisher's that names a field asks for it. An order gives neither record nor its table, so all its
     * rows have the same value. Lines end with "\r\n". Table and name are the plug-in's own, and together say
     * which field it is. PrintFieldAppliesTo is asked where a layout is edited; its field context is 2 in the
     * charges of an order, 3 and 5 in a parts list, else 0. The flag is 0 for the rows of a parts list, else
     * 1. ARV_LONG_TEXT all */
    int (*GetPrintFieldCount)(void);
    ArvBool (*PrintFieldAppliesTo)(int field, int fieldContext, int isPicture, int printContext);
    void (*GetPrintFieldInfo)(int field, char16_t* table, char16_t* name, char16_t* tableCaption,
                              char16_t* caption, const char16_t* language, int size);
    void (*GetPrintFieldValue)(const char16_t* table, const char16_t* name, int flag, int printContext,
                               const char16_t* recordTable, const char16_t* record, const char16_t* language,
                               char16_t* value, int size);
    ArvCommand unused104[12];

    /* [unused] The head of an order: a value, which the plug-in may change, and fields of its own.
     * ARV_LONG_TEXT */
    void (*FilterOrderHeaderValue)(int number, const char16_t* section, const char16_t* field,
                                   char16_t* value, int size);
    int (*GetOrderPanelFieldCount)(void);
    void (*GetOrderPanelField)(int field, const char16_t* panel, int* number1, int* number2, char16_t* text1,
                               char16_t* text2, int size);
    ArvCommand unused119[22];

    /* [all] ARV_LONG_TEXT. Before and after the import of an update from that folder. The text is a list of
     * messages for the user. False only keeps the other plug-ins from being asked. An error before the import
     * ends the update; after it, the update stays, and the user reads that the plug-in's step has failed. */
    ArvBool (*BeforeUpdateImport)(const char16_t* folder, char16_t* messages);
    ArvBool (*AfterUpdateImport)(const char16_t* folder, char16_t* messages);
    /* [each] The catalogue is open, and the user's tables are ready. */
    void (*NotifyCatalogueReady)(void);
    ArvCommand unused144[2];
} ArvWideTable;

/* The entries of the same names, with 8-bit texts. */
typedef struct ArvAnsiTable
{
    uint32_t size;
    ArvBool (*BroadcastTexts)(const char* assembly, const char* version);
    int (*GetLastPluginText)(char* level);
    ArvBool (*QueryItemInfo)(const ArvAnsiItem* item);
    void (*ShowItemInfo)(int x, int y, const ArvAnsiItem* item);
    const ArvBitmap* (*GetItemInfoIcon)(const ArvAnsiItem* item);
    ArvBool (*QueryAllPluginsFlag)(void);
    ArvBool (*GetItemMenuEntry)(int entry, const ArvAnsiItem* item, char* caption);
    void (*RunItemMenuEntry)(int entry, int x, int y, const ArvAnsiItem* item);
    ArvBool (*ConfirmOrderAction)(const char* order, int action);
    ArvCommand unused10;
    ArvBool (*GetOrderButtonCaption)(char* caption);
    void (*OrderButtonClick)(const char* order, const char* user);
    int (*GetOrderButtonKind)(void);
    ArvBool (*QueryOrderButtonState)(int button, ArvBool isEnabled);
    void (*GetOrderText)(const char* order, const char* user, char* file);
    ArvCommand unused16[3];
    ArvBool (*DeclinesStartScreen)(void);
    ArvCommand unused20;
    ArvBool (*RequestsProgramEnd)(void);
    ArvCommand unused22;
    void (*TranslatePluginText)(char* text); /* Windows-1252 */
    int (*NotifyUpdateStep)(int step, const char* text);
    ArvBool (*NotifyOrderWindow)(ArvWindow window);
} ArvAnsiTable;

/* What a plug-in exports, for the viewer to call: one of the first two, and the others as it likes. */
#if defined(__GNUC__)
#define ARV_EXPORT __attribute__((visibility("default")))
#else
#define ARV_EXPORT
#endif
#ifdef __cplusplus
extern "C" {
#endif

ARV_EXPORT void InitW(ArvWindow mainWindow, ArvWideTable* table);
ARV_EXPORT void Init(ArvWindow mainWindow, ArvAnsiTable* table);

/* Comes first, with 1. A plug-in that has it, even an empty one, gives the texts of GetMenuItem in UTF-8, and
 * any other in Windows-1252. */
ARV_EXPORT void SetUTF8Mode(int isOn);
/* Adds an item to a menu, which is made where it is missing. Null: none. A German text that the viewer knows
 * finds its menu in every language: "Datei" is "File" in an English window. "&" marks the letter of a key,
 * "&&" is shown as one. The third text isn't used. */
ARV_EXPORT ArvCommand GetMenuItem(const char** menu, const char** item, const char** extra);

#ifdef __cplusplus
}
#endif

/* The places of the entries never change. */
ARV_SLOT(ArvWideTable, BroadcastTexts, 1);
ARV_SLOT(ArvWideTable, GetLastPluginText, 2);
ARV_SLOT(ArvWideTable, QueryItemInfo, 3);
ARV_SLOT(ArvWideTable, ShowItemInfo, 4);
ARV_SLOT(ArvWideTable, GetItemInfoIcon, 5);
ARV_SLOT(ArvWideTable, QueryAllPluginsFlag, 6);
ARV_SLOT(ArvWideTable, GetItemMenuEntry, 7);
ARV_SLOT(ArvWideTable, RunItemMenuEntry, 8);
ARV_SLOT(ArvWideTable, ConfirmOrderAction, 9);
ARV_SLOT(ArvWideTable, GetOrderButtonCaption, 11);
ARV_SLOT(ArvWideTable, OrderButtonClick, 12);
ARV_SLOT(ArvWideTable, GetOrderButtonKind, 13);
ARV_SLOT(ArvWideTable, QueryOrderButtonState, 14);
ARV_SLOT(ArvWideTable, GetOrderText, 15);
ARV_SLOT(ArvWideTable, FilterOrderValue, 16);
ARV_SLOT(ArvWideTable, QueryOrderFlag, 17);
ARV_SLOT(ArvWideTable, DeclinesStartScreen, 18);
ARV_SLOT(ArvWideTable, RequestsProgramEnd, 20);
ARV_SLOT(ArvWideTable, CheckVersion, 21);
ARV_SLOT(ArvWideTable, TranslatePluginText, 22);
ARV_SLOT(ArvWideTable, NotifyUpdateStep, 23);
ARV_SLOT(ArvWideTable, NotifyOrderWindow, 24);
ARV_SLOT(ArvWideTable, NotifyWindow, 25);
ARV_SLOT(ArvWideTable, IsFieldVisible, 26);
ARV_SLOT(ArvWideTable, QueryItemInfoEx, 27);
ARV_SLOT(ArvWideTable, ShowItemInfoEx, 28);
ARV_SLOT(ArvWideTable, GetItemInfoIconEx, 29);
ARV_SLOT(ArvWideTable, GetStartAssembly, 30);
ARV_SLOT(ArvWideTable, MayPrintDocuments, 31);
ARV_SLOT(ArvWideTable, NotifyClosing, 32);
ARV_SLOT(ArvWideTable, GetToolButton, 33);
ARV_SLOT(ArvWideTable, GetAppParam, 34);
ARV_SLOT(ArvWideTable, QueryPluginText, 35);
ARV_SLOT(ArvWideTable, NotifyDatabaseChanged, 38);
ARV_SLOT(ArvWideTable, UpdateMenuItemState, 41);
ARV_SLOT(ArvWideTable, EditOrderField, 42);
ARV_SLOT(ArvWideTable, GetPluginParam, 43);
ARV_SLOT(ArvWideTable, SetPluginParam, 44);
ARV_SLOT(ArvWideTable, GetRelatedInfoPageCount, 47);
ARV_SLOT(ArvWideTable, GetRelatedInfoPageInfo, 48);
ARV_SLOT(ArvWideTable, CreateRelatedInfoPage, 49);
ARV_SLOT(ArvWideTable, DestroyRelatedInfoPage, 50);
ARV_SLOT(ArvWideTable, SaveRelatedInfoPageVisibility, 51);
ARV_SLOT(ArvWideTable, LoadRelatedInfoPageVisibility, 52);
ARV_SLOT(ArvWideTable, EmbedRelatedInfoPage, 53);
ARV_SLOT(ArvWideTable, EmbedRelatedInfoPageForm, 54);
ARV_SLOT(ArvWideTable, SetRelatedInfoRequest, 55);
ARV_SLOT(ArvWideTable, RelatedInfoPageHasContent, 56);
ARV_SLOT(ArvWideTable, ShowRelatedInfo, 57);
ARV_SLOT(ArvWideTable, AddToBasket, 58);
ARV_SLOT(ArvWideTable, GetAssemblyLinkHint, 60);
ARV_SLOT(ArvWideTable, ResolveAssemblyLink, 61);
ARV_SLOT(ArvWideTable, FindTextId, 62);
ARV_SLOT(ArvWideTable, GetText, 63);
ARV_SLOT(ArvWideTable, CheckOrderQuantity, 64);
ARV_SLOT(ArvWideTable, EditOrderFieldEx, 65);
ARV_SLOT(ArvWideTable, FreeRecord, 66);
ARV_SLOT(ArvWideTable, GetOrderFieldCount, 67);
ARV_SLOT(ArvWideTable, GetOrderFieldInfo, 68);
ARV_SLOT(ArvWideTable, GetOrderFieldValue, 69);
ARV_SLOT(ArvWideTable, FilterOrderFieldText, 70);
ARV_SLOT(ArvWideTable, HasRecordFilter, 71);
ARV_SLOT(ArvWideTable, RecordPasses, 72);
ARV_SLOT(ArvWideTable, GetFilterConditions, 73);
ARV_SLOT(ArvWideTable, FilterChanged, 74);
ARV_SLOT(ArvWideTable, CheckFullVersion, 76);
ARV_SLOT(ArvWideTable, CheckOrderRecord, 77);
ARV_SLOT(ArvWideTable, NotifyFilterChanged, 86);
ARV_SLOT(ArvWideTable, StartPlugins, 98);
ARV_SLOT(ArvWideTable, GetPrintFieldCount, 100);
ARV_SLOT(ArvWideTable, PrintFieldAppliesTo, 101);
ARV_SLOT(ArvWideTable, GetPrintFieldInfo, 102);
ARV_SLOT(ArvWideTable, GetPrintFieldValue, 103);
ARV_SLOT(ArvWideTable, FilterOrderHeaderValue, 116);
ARV_SLOT(ArvWideTable, GetOrderPanelFieldCount, 117);
ARV_SLOT(ArvWideTable, GetOrderPanelField, 118);
ARV_SLOT(ArvWideTable, BeforeUpdateImport, 141);
ARV_SLOT(ArvWideTable, AfterUpdateImport, 142);
ARV_SLOT(ArvWideTable, NotifyCatalogueReady, 143);
ARV_SLOT(ArvWideTable, unused144, 144);

ARV_SLOT(ArvAnsiTable, BroadcastTexts, 1);
ARV_SLOT(ArvAnsiTable, GetLastPluginText, 2);
ARV_SLOT(ArvAnsiTable, QueryItemInfo, 3);
ARV_SLOT(ArvAnsiTable, ShowItemInfo, 4);
ARV_SLOT(ArvAnsiTable, GetItemInfoIcon, 5);
ARV_SLOT(ArvAnsiTable, QueryAllPluginsFlag, 6);
ARV_SLOT(ArvAnsiTable, GetItemMenuEntry, 7);
ARV_SLOT(ArvAnsiTable, RunItemMenuEntry, 8);
ARV_SLOT(ArvAnsiTable, ConfirmOrderAction, 9);
ARV_SLOT(ArvAnsiTable, GetOrderButtonCaption, 11);
ARV_SLOT(ArvAnsiTable, OrderButtonClick, 12);
ARV_SLOT(ArvAnsiTable, GetOrderButtonKind, 13);
ARV_SLOT(ArvAnsiTable, QueryOrderButtonState, 14);
ARV_SLOT(ArvAnsiTable, GetOrderText, 15);
ARV_SLOT(ArvAnsiTable, DeclinesStartScreen, 19);
ARV_SLOT(ArvAnsiTable, RequestsProgramEnd, 21);
ARV_SLOT(ArvAnsiTable, TranslatePluginText, 23);
ARV_SLOT(ArvAnsiTable, NotifyUpdateStep, 24);
ARV_SLOT(ArvAnsiTable, NotifyOrderWindow, 25);

#endif
