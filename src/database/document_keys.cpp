#include "database/document_keys.h"

#include "configuration/built_in_tables.h"

std::optional<TArvKey> DocumentLinksKey(const TLinkedItem& item, int dataVersion)
{
    TArvKey key = {{DOKULINK::D_KVARI, item.assembly}, {DOKULINK::D_KVER, item.assemblyVersion}};
    if (dataVersion >= 27) {
        key.push_back({DOKULINK::D_MATNR, item.material});
        key.push_back({DOKULINK::D_MVER, item.materialVersion});
    } else if (item.HasAssembly() && !item.HasMaterial()) {
        key.push_back({DOKULINK::D_KLFDNR, {}});
    } else {
        return std::nullopt;
    }
    return key;
}

TArvKey NotesKey(const TNotizParameter& subject, int dataVersion)
{
    TArvKey key = {{NOTIZ::N_SPRACH, subject.language},
                   {NOTIZ::N_KVARI, subject.key},
                   {NOTIZ::N_KVER, subject.version},
                   {NOTIZ::N_KLFDNR, subject.position}};
    if (dataVersion >= 15)
        key.push_back({NOTIZ::N_TYP, subject.type});
    if (dataVersion >= 32)
        key.push_back({NOTIZ::N_DVER, subject.documentVersion});
    return key;
}
