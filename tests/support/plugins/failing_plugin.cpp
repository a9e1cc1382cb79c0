// A plug-in whose start fails when it has filled half of its table.
#include "plugins/api/arv_api.h"

#include <stdexcept>

extern "C" void InitW(ArvWindow, ArvWideTable* table)
{
    table->StartPlugins = []() -> ArvBool { throw std::logic_error("called after its start has failed"); };
    GetRegisteredApi()->addMenu("Fehler", "Geht nicht", "", [] {});
    throw std::runtime_error("no licence");
}
