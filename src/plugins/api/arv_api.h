/* ArvApiDll: the library through which plug-ins reach the open catalogue. The viewer registers its functions
 * here when it starts, and GetRegisteredApi hands them out. They are called in the thread of the windows. An
 * error is a C++ exception, which passes through the caller. */
#ifndef ARV_API_H
#define ARV_API_H

#include "arv_plugin.h"

/* Settings. Keys are UTF-8, as "USER\Name". The value and the buffer have room for ARV_LONG_TEXT. Values and
 * results are Windows-1252, or UTF-8 for the commands marked with +100 when 100 is added to them. [length]
 * returns that of the text in the buffer, [list] leaves a list there, [flag] "1" or "0", [text] another text.
 *
 * What belongs to the user goes below "USER\". All other keys stand in the catalogue's file, which he often
 * can't write: the change is left out then, and the log says so. */
typedef int (*ArvGetConfig)(int command, const char* key, char* value, char* buffer);

enum ArvConfigCommand
{
    ARV_READ_STRING = 1,  /* +100 [length]; the value is the default, as in all that read */
    ARV_WRITE_STRING = 2, /* +100 */
    ARV_READ_PATH = 3,    /* [length] */
    ARV_WRITE_PATH = 4,
    ARV_READ_BOOL = 5, /* [flag] */
    ARV_WRITE_BOOL = 6,
    ARV_READ_LEVEL_NAMES = 7, /* of parts lists, with "|" between [length] */
    ARV_WRITE_CHECKSUM = 8,   /* of the section, into the key that the value names in UTF-8 */
    ARV_READ_INTEGER = 9,     /* [text] */
    ARV_WRITE_INTEGER = 10,
    ARV_READ_SUB_KEYS = 11,   /* +100 [list] */
    ARV_WRITE_SUB_KEYS = 12,  /* +100; the value is the list of names, and all others are deleted */
    ARV_READ_LIST = 13,       /* +100 [list] */
    ARV_WRITE_LIST = 14,      /* +100; the value is the list */
    ARV_GET_FILE_OF_KEY = 15, /* [text] */
    ARV_END_UPDATE = 16,      /* changes between these two are written together */
    ARV_BEGIN_UPDATE = 17,
    ARV_IS_HOST_MODE = 18,     /* [flag] */
    ARV_GET_PROJECT_FILE = 19, /* [text] */
    ARV_READ_ATTRIBUTE = 20,   /* +100 [length]; the value names the attribute, here and below */
    ARV_WRITE_ATTRIBUTE = 21,  /* +100; from the buffer */
    ARV_KEY_EXISTS = 22,       /* returns 1 or 0 */
    ARV_COUNT_PLUGINS = 23,    /* those that the catalogue names; returns the number */
    ARV_GET_PLUGIN_NAMES = 24, /* +100 [list] */
    ARV_DELETE_KEY = 25,
    ARV_IS_READ_ONLY = 26,     /* [flag]; a true value tells the user */
    ARV_HAS_FILES = 27,        /* [flag] */
    ARV_GET_FILE_VERSION = 28, /* [text] */
    ARV_NOTIFY_CHANGED = 29,
    ARV_GET_CHANGE_ID = 30, /* [text] */
    /* All UTF-8. A stored value is a type letter and its text. These two do nothing unless the value is a
       number. */
    ARV_READ_RAW =
        125, /* the text [text], and the letter's code into the value; returns 1 when there is one */
    ARV_WRITE_RAW = 126,       /* the buffer's text with the letter of that code */
    ARV_READ_ATTRIBUTES = 127, /* [list] of "name|value" */
    ARV_PATH_HAS_ATTRIBUTE =
        128 /* whether the key or one above it has the buffer's text there; returns 1 or 0 */
};

/* Translates a text that begins with "!!", and returns the length. The buffer has room for ARV_LONG_TEXT. */
typedef int (*ArvTranslate)(const char* text, char* buffer);
typedef int (*ArvTranslateW)(const char16_t* text, char16_t* buffer);

/* Adds an item to a menu of the main window. It belongs to the plug-in that was loaded last, so InitW
 * is the place for it. The texts are written as those of GetMenuItem. */
typedef void (*ArvAddMenu)(const char* menu, const char* item, const char* extra, ArvCommand command);

/* The database. Rows are found by a list of field names and one of as many values; patterns are values with
 * "*" and "?". An order is a list of field names, too. Records and arrays of them are the caller's, who gives
 * them back to the table that they came from. A query stands on its first row. It is known by a number, which
 * is good until CloseQuery or until the database is closed. End each transaction that you start before you
 * return: until then, nothing that the user does is stored, and nobody else can write.
 *
 * SQL has its parameters as ":part", and their list names them without the ":". "alsoUpdate" looks into
 * installed updates, too. An empty file name clears a blob. The types of fields are 0 for a text, 1 for a
 * long one and 2 for a blob; lengths are in characters. While SetNotifyChanges is off, the viewer's windows
 * don't follow what is written, and while SetConnectEventsEnabled is, nor that the database is closed or
 * opened: turn both on again. SetCreatingTables is a flag for other plug-ins, which the viewer sets while it
 * makes tables. */
#define ARV_API_ENTRIES(Char)                                                                                \
    uint32_t size;                                                                                           \
    void (*FreeRecord)(Char * record);                                                                       \
    void (*FreeRecords)(Char * *records);                                                                    \
    void (*StartTransaction)(void);                                                                          \
    void (*Commit)(void);                                                                                    \
    void (*Rollback)(void);                                                                                  \
    void (*SetConnected)(ArvBool isOpen);                                                                    \
    ArvBool (*IsConnected)(void);                                                                            \
    void (*SetNotifyChanges)(ArvBool isOn);                                                                  \
    ArvBool (*GetNotifyChanges)(void);                                                                       \
    void (*SetCreatingTables)(ArvBool isOn);                                                                 \
    ArvBool (*GetCreatingTables)(void);                                                                      \
    Char** (*ReadRecords)(const Char* table, const Char* names, const Char* values);                         \
    Char** (*ReadAllRecords)(const Char* table);                                                             \
    Char* (*ReadRecord)(const Char* table, const Char* names, const Char* values); /* null: there is none */ \
    ArvBool (*SaveBlobToFile)(const Char* table, const Char* names, const Char* values, const Char* field,   \
                              const Char* fileName, ArvBool alsoUpdate);                                     \
    void (*LoadBlobFromFile)(const Char* table, const Char* names, const Char* values, const Char* field,    \
                             const Char* fileName);                                                          \
    void (*CreateTable)(const Char* table); /* as the catalogue describes it; replaces the old one */        \
    int32_t (*OpenQuery)(const Char* table, const Char* names, const Char* values, const Char* order);       \
    int32_t (*OpenRangeQuery)(const Char* table, const Char* names, const Char* lower, const Char* upper,    \
                              const Char* order);                                                            \
    int32_t (*OpenTable)(const Char* table, const Char* order);                                              \
    int32_t (*OpenQueryLike)(const Char* table, const Char* names, const Char* patterns);                    \
    void (*Next)(int32_t query);                                                                             \
    ArvBool (*Eof)(int32_t query);                                                                           \
    void (*CloseQuery)(int32_t query);                                                                       \
    int32_t (*GetQueryRecordCount)(int32_t query);                                                           \
    Char* (*ReadQueryRecord)(int32_t query);                                                                 \
    void (*InsertRecord)(const Char* table, const Char* record);                                             \
    void (*UpdateRecord)(const Char* table, const Char* names, const Char* values, const Char* record);      \
    void (*DeleteRecords)(const Char* table, const Char* names, const Char* values);                         \
    void (*EmptyTable)(const Char* table);                                                                   \
    ArvBool (*GetFieldInfo)(const Char* table, const Char* field, int32_t* type, int32_t* length);           \
    ArvBool (*TableExists)(const Char* table);                                                               \
    ArvBool (*RecordExists)(const Char* table, const Char* names, const Char* values);                       \
    void (*SetConnectEventsEnabled)(ArvBool isOn);                                                           \
    ArvBool (*GetConnectEventsEnabled)(void);                                                                \
    int32_t (*GetTransactionCount)(void);                                                                    \
    ArvBool (*IsUpdateDataBaseActive)(void);                                                                 \
    void (*DeleteRecordsLike)(const Char* table, const Char* names, const Char* patterns);                   \
    ArvBool (*FitsFieldLength)(const Char* text, const Char* table, const Char* field)

typedef struct ApiExportRecord
{
    ARV_API_ENTRIES(char);
    ArvCommand unused40[7];
    void (*RefreshViews)(void); /* soon; the parts list only when the viewer waits for no answer */
} ApiExportRecord;

/* Texts that go into a buffer are cut to its size, and the whole length is returned. */
typedef struct ApiExportRecordW
{
    ARV_API_ENTRIES(char16_t);
    void (*LoginAs)(const char16_t* user, const char16_t* password);
    int32_t (*GetPassword)(char16_t* buffer, int32_t size);
    int32_t (*GetUserName)(char16_t* buffer, int32_t size);
    char16_t** (*ReadRecordsLike)(const char16_t* table, const char16_t* names, const char16_t* patterns);
    int32_t (*OpenRangeQueryLimited)(const char16_t* table, const char16_t* names, const char16_t* lower,
                                     const char16_t* upper, const char16_t* order, int32_t maxRows);
    int32_t (*OpenTableLimited)(const char16_t* table, const char16_t* order, int32_t maxRows);
    ArvBool (*GetFieldInfoEx)(const char16_t* table, const char16_t* field, int32_t* type, int32_t* length,
                              ArvBool isUnicode);
    void (*RefreshViews)(void);
    void (*TruncateToFieldLength)(char16_t* text, const char16_t* table, const char16_t* field,
                                  ArvBool keepStart);
    ArvBool (*IsNativeDatabaseType)(void);
    void (*First)(int32_t query);
    int32_t (*ToLowerCase)(const char16_t* field, char16_t* buffer, int32_t size); /* a field's name in SQL */
    int32_t (*NormalizeText)(const char16_t* table, char16_t* buffer,
                             int32_t size); /* a table's name in SQL */
    void (*ToLikePattern)(const char16_t* pattern, char16_t* buffer,
                          int32_t size); /* for LIKE, from one with * and ? */
    void (*ToPersistString)(const char16_t* text, char16_t* buffer,
                            int32_t size); /* as the database stores it */
    int32_t (*OpenSqlQuery)(const char16_t* sql, const char16_t* names, const char16_t* values);
    char16_t** (*ReadRecordsBySelect)(const char16_t* table, const char16_t* names, const char16_t* values,
                                      int32_t ignoresCase);
    void (*FreeText)(char16_t* text); /* one of the next two, which return null for an empty value */
    char16_t* (*ReadQueryField)(int32_t query, const char16_t* field);
    char16_t* (*ReadQueryFieldByIndex)(int32_t query, int32_t field);
    ArvCommand unused60[3];
} ApiExportRecordW;

/* What the viewer has registered, in copies of the library's own */
typedef struct ArvApi
{
    const char* programFolder; /* Windows-1252 */
    ArvWindow mainWindow;
    ArvGetConfig getConfig;
    ArvTranslate translate;
    ArvTranslateW translateW;
    ArvAddMenu addMenu;
    ApiExportRecord ansi;
    ApiExportRecordW wide;
} ArvApi;

#ifdef __cplusplus
extern "C" {
#endif

const ArvApi* GetRegisteredApi(void); /* null while no viewer has started it */

/* For the viewer */
void StartupApi(const char* programFolder, void* instance, ArvWindow mainWindow, int mode);
void SetCallbackGetConfig(ArvGetConfig callback);
void SetCallbackTranslate(ArvTranslate callback);
void SetCallbackTranslateW(ArvTranslateW callback);
void SetCallbackAddMenue(ArvAddMenu callback);
void SetExportFunktionRecord(const ApiExportRecord* record);
void SetExportFunktionRecordW(const ApiExportRecordW* record);
void ShutdownApi(void);

#ifdef __cplusplus
}
#endif

#define ARV_API_SLOTS(record)                                                                                \
    ARV_SLOT(record, FreeRecord, 1);                                                                         \
    ARV_SLOT(record, SetCreatingTables, 10);                                                                 \
    ARV_SLOT(record, ReadRecords, 12);                                                                       \
    ARV_SLOT(record, SaveBlobToFile, 15);                                                                    \
    ARV_SLOT(record, OpenQuery, 18);                                                                         \
    ARV_SLOT(record, Next, 22);                                                                              \
    ARV_SLOT(record, InsertRecord, 27);                                                                      \
    ARV_SLOT(record, GetFieldInfo, 31);                                                                      \
    ARV_SLOT(record, GetTransactionCount, 36);                                                               \
    ARV_SLOT(record, FitsFieldLength, 39);                                                                   \
    ARV_SLOT(record, RefreshViews, 47)
ARV_API_SLOTS(ApiExportRecord);
ARV_API_SLOTS(ApiExportRecordW);
ARV_SLOT(ApiExportRecordW, LoginAs, 40);
ARV_SLOT(ApiExportRecordW, GetFieldInfoEx, 46);
ARV_SLOT(ApiExportRecordW, First, 50);
ARV_SLOT(ApiExportRecordW, OpenSqlQuery, 55);
ARV_SLOT(ApiExportRecordW, ReadQueryFieldByIndex, 59);

#endif
