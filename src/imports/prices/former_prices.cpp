#include "imports/prices/former_prices.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "imports/prices/later_versions.h"

static QStringList Sorted(QStringList parts)
{
    parts.removeDuplicates();
    parts.sort();
    return parts;
}

QStringList ListFormerPrices(TArvDbs& catalogue, std::span<const TPriceRow> rows, bool hasUnknownNumbers)
{
    const auto valuesOf = [](const TArvRecord& price, int count) {
        QStringList values;
        for (const QString& field : {PREISE::P_IDKEY, PREISE::P_WKZ, PREISE::P_MATNR, PREISE::P_MVER})
            if (values.size() < count)
                values += price.GetValue(field);
        return values;
    };
    enum TDepth  // how much of a price's place is compared
    {
        OfList = 2,
        OfPart = 3,
        OfVersion = 4
    };
    QSet<QStringList> named;
    for (const TPriceRow& row : rows)
        if (row.match != TPriceMatch::Nothing)
            for (const int depth : {OfList, OfPart, OfVersion})
                named += valuesOf(row.record, depth);
        else if (row.action != TImportAction::Delete)
            hasUnknownNumbers = true;

    const QHash<QString, QStringList> versions = ReadVersionsOfParts(catalogue);
    QStringList left;
    for (TArvDbsQuery prices = catalogue.OpenTable(PREISE); !prices.Eof(); prices.Next()) {
        const TArvRecord price = prices.ReadQueryRecord();
        const QString part = price.GetValue(PREISE::P_MATNR);
        const QString version = price.GetValue(PREISE::P_MVER);
        const bool hasOtherVersion = named.contains(valuesOf(price, OfPart));
        if (named.contains(valuesOf(price, OfList)) && !named.contains(valuesOf(price, OfVersion)) &&
            (hasOtherVersion || hasUnknownNumbers) && versions.value(part).contains(version))
            left += hasOtherVersion ? QString(part + u' ' + version).trimmed() : part;
    }
    return Sorted(left);
}

QStringList ListFreeParts(const TArvConfig& config, std::span<const TPriceRow> rows)
{
    const TArvDataBaseField* field = config.GetDataBaseDescription()->FindField(PREISE, PREISE::P_PREIS);
    const auto* settings = field ? std::get_if<TPriceTypeConfig>(&field->typeConfig) : nullptr;
    if (HasTextForZeroPrice(config, settings ? *settings : TPriceTypeConfig()))
        return {};
    QStringList parts;
    for (const TPriceRow& row : rows)
        if (row.match == TPriceMatch::Part && PriceTextToCurrency(row.record.GetValue(PREISE::P_PREIS)) == 0)
            parts += row.record.GetValue(PREISE::P_MATNR);
    return Sorted(parts);
}
