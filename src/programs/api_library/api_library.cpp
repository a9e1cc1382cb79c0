// ArvApiDll: keeps what the viewer registers, for plug-ins to fetch.
#include "plugins/api/arv_api.h"

#include <algorithm>
#include <optional>
#include <string>

namespace {

// Keeps its own copy of the folder's name, so that the pointer in api doesn't depend on the
// caller's string.
struct TRegisteredApi
{
    std::string programFolder;
    ArvApi api = {};
};
// Empty before StartupApi and after ShutdownApi; GetRegisteredApi then returns null, and pointers
// it gave earlier are no longer valid.
std::optional<TRegisteredApi> registered;

// A record of a viewer of another version may be shorter or longer than ours.
template <typename TRecord>
void CopyRecord(const TRecord* source, TRecord& copy)
{
    // Cleared first, so that members beyond a shorter record stay empty. A longer record is cut
    // off at our size.
    copy = {};
    const auto* bytes = reinterpret_cast<const char*>(source);
    std::copy_n(bytes, std::min<size_t>(source->size, sizeof(copy)), reinterpret_cast<char*>(&copy));
}

}  // namespace

const ArvApi* GetRegisteredApi() { return registered ? &registered->api : nullptr; }

void StartupApi(const char* programFolder, void*, ArvWindow mainWindow, int)
{
    registered.emplace(TRegisteredApi{programFolder});
    // Taken only once the string is in its final place, as moving a short string also moves its
    // characters.
    registered->api.programFolder = registered->programFolder.c_str();
    registered->api.mainWindow = mainWindow;
}

// This and the setters below need StartupApi to have run. Calling StartupApi again drops what they
// had set.
void SetCallbackGetConfig(ArvGetConfig callback) { registered->api.getConfig = callback; }
void SetCallbackTranslate(ArvTranslate callback) { registered->api.translate = callback; }
void SetCallbackTranslateW(ArvTranslateW callback) { registered->api.translateW = callback; }
void SetCallbackAddMenue(ArvAddMenu callback) { registered->api.addMenu = callback; }
void SetExportFunktionRecord(const ApiExportRecord* record) { CopyRecord(record, registered->api.ansi); }
void SetExportFunktionRecordW(const ApiExportRecordW* record) { CopyRecord(record, registered->api.wide); }
void ShutdownApi() { registered.reset(); }
