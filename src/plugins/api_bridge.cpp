#include "plugins/api_bridge.h"

#include "foundation/files/paths.h"
#include "foundation/text/char_buffers.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "plugins/api_queries.h"
#include "plugins/plugin_loader.h"

namespace {

int Translate(const char* text, char* buffer)
{
    return CopyToCharBuffer(WideToCp1252(TranslateText(Cp1252ToWide(text))), buffer, ARV_LONG_TEXT);
}

int TranslateW(const char16_t* text, char16_t* buffer)
{
    return CopyWideToBuffer(TranslateText(QStringView(text).toString()), buffer, ARV_LONG_TEXT);
}

void AddMenu(const char* menu, const char* item, const char*, ArvCommand command)
{
    if (TPluginLoader* manager = CurrentPluginManager())
        manager->AddMenuItem(menu, item, command);
}

void RegisterApiCallbacks()
{
    SetCallbackGetConfig(ApiGetConfig);
    SetCallbackTranslate(Translate);
    SetCallbackTranslateW(TranslateW);
    SetCallbackAddMenue(AddMenu);
    const ApiExportRecord record = MakeApiExportRecord();
    SetExportFunktionRecord(&record);
    const ApiExportRecordW wideRecord = MakeApiExportRecordW();
    SetExportFunktionRecordW(&wideRecord);
}

}  // namespace

void StartApiLibrary(TArvForm& mainWindow)
{
    StartupApi(WideToCp1252(GetProgramDir()), nullptr, static_cast<QWidget*>(&mainWindow), 1);
    RegisterApiCallbacks();
}

void EndApiLibrary()
{
    CloseApiQueries();
    ::ShutdownApi();
}
