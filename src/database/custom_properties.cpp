#include "database/custom_properties.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"

static QList<TCustomProperty> ReadCustomPropertyRows(TArvDbs& dbs, const QString& language,
                                                     const QStringList& position, const QStringList& material)
{
    QMap<QString, TCustomProperty> properties;
    for (const TArvRecord& row : dbs.ReadRecords(CUSTPROP, {{CUSTPROP::C_KVARI, position.value(0)},
                                                            {CUSTPROP::C_KVER, position.value(1)},
                                                            {CUSTPROP::C_KLFDNR, position.value(2)},
                                                            {CUSTPROP::C_MATNR, material.value(0)},
                                                            {CUSTPROP::C_MVER, material.value(1)}})) {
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
    if (dbs.GetConfig().GetDataVersion() < 38)
        return {};
    QList<TCustomProperty> properties =
        ReadCustomPropertyRows(dbs, language, {part.assembly, part.assemblyVersion, part.runningNumber}, {});
    properties += ReadCustomPropertyRows(dbs, language, {}, {part.material, part.materialVersion});
    std::ranges::stable_sort(properties, [](const TCustomProperty& a, const TCustomProperty& b) {
        return a.key.compare(b.key, Qt::CaseInsensitive) < 0;
    });
    return properties;
}
