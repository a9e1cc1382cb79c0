/*
 * Reads the CUSTPROP rows of a part twice, once by its position and once by its material, and
 * merges the two lists into one. Each reading first settles which language of a property counts.
 * Data older than firstWith::CustomProperties gives an empty list without a query.
 */
#include "database/custom_properties.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/places.h"
#include "sql/many_keys.h"

static TArvKey PropertiesKey(const TPositionKey& position, const TMaterialKey& material)
{
    return {{CUSTPROP::C_KVARI, position.assembly.number},
            {CUSTPROP::C_KVER, position.assembly.version},
            {CUSTPROP::C_KLFDNR, position.runningNumber},
            {CUSTPROP::C_MATNR, material.number},
            {CUSTPROP::C_MVER, material.version}};
}

static QList<TCustomProperty> ReadProperties(TArvDbs& dbs, const QString& language, const TArvKey& key)
{
    QMap<QString, TCustomProperty> properties;
    for (const TArvRecord& row : dbs.ReadRecords(CUSTPROP, key)) {
        const TCustomProperty property = {row.GetValue(CUSTPROP::C_KEY), row.GetValue(CUSTPROP::C_SPRACH),
                                          row.GetValue(CUSTPROP::C_TEXT)};
        // A row without a language is taken only while its key has none yet, and a row in the
        // wanted language replaces whatever is there. So the order of the rows doesn't matter: ""
        // then "de", or "de" then "" both end with "de".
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
    const TArvKey ofPosition = PropertiesKey(part.position, {});
    const TArvKey ofMaterial = PropertiesKey({}, part.material);
    const TKeepRows keep(dbs);
    ReadAhead(dbs, CUSTPROP, {ofPosition, ofMaterial});
    QList<TCustomProperty> properties = ReadProperties(dbs, language, ofPosition);
    properties += ReadProperties(dbs, language, ofMaterial);
    // The map has sorted by case, and only within each half. The sort is stable, so when both
    // halves have the same key, both stay and the position's comes first.
    std::ranges::stable_sort(properties, [](const TCustomProperty& a, const TCustomProperty& b) {
        return a.key.compare(b.key, Qt::CaseInsensitive) < 0;
    });
    return properties;
}
