// A plug-in with a static object that can't be made.
#include "plugins/api/arv_plugin.h"

#include <map>
#include <stdexcept>
#include <string>

static std::map<std::string, std::string> ReadSettings() { throw std::runtime_error("no settings"); }

static const std::map<std::string, std::string> settings = ReadSettings();

extern "C" void InitW(ArvWindow, ArvWideTable* table)
{
    table->NotifyCatalogueReady = [] {
        for (const auto& [name, value] : settings)
            throw std::logic_error(name + value);
    };
}
