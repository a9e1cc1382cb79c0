#include "database/custom_properties.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/places.h"

static QList<TCustomProperty> ReadCustomPropertyRows(TArvDbs& dbs, const QString& language,
                                                     const TPositionKey& position,
                                                     const TMaterialKey& material)
{
    QMap<QString, TCustomProperty> properties;
    for (const TArvRecord& row : dbs.ReadRecords(CUSTPROP, {{CUSTPROP::C_KVARI, position.assembly.number},
                                                            {CUSTPROP::C_KVER, position.assembly.version},
                                                            {CUSTPROP::C_KLFDNR, position.runningNumber},
                                                            {CUSTPROP::C_MATNR, material.number},
                                                            {CUSTPROP::C_MVER, material.version}})) {
        const TCustomProperty property = {row.GetValue(CUSTPROP::C_KEY), row.GetValue(CUSTPROP::C_SPRACH),
                                          row.GetValue(CUSTPROP::C_TEXT)};
        if (property.language.isEmpty() ? !properties.contains(property.key) : property.language == language)
            properties[property.key] = property;
    }
    return properties.values();
}

QList<TCustomProperty> ReadCustomPartProperties(TArvDbs& dbs, const QString& language,
                                                const TRelInfoPart& part)
{
    if (dbs.GetConfig().GetDataVersion() < firstWith::CustomProperties)
        return {};
    QList<TCustomProperty> properties = ReadCustomPropertyRows(
        dbs, language, {{part.assembly, part.assemblyVersion}, part.runningNumber}, {});
    properties += ReadCustomPropertyRows(dbs, language, {}, {part.material, part.materialVersion});
    std::ranges::stable_sort(properties, [](const TCustomProperty& a, const TCustomProperty& b) {
        return a.key.compare(b.key, Qt::CaseInsensitive) < 0;
    });
    return properties;
}
