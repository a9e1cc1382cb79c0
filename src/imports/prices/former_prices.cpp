#include "imports/prices/former_prices.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "imports/prices/part_numbers.h"

#include <algorithm>

static QStringList Sorted(QStringList parts)
{
    parts.removeDuplicates();
    parts.sort();
    return parts;
}

QStringList ListFormerPrices(TArvDbs& catalogue, TPartNumbers& numbers, std::span<const TPriceRow> rows)
{
    const auto isUnknown = [](const TPriceRow& row) {
        return row.match == TPriceMatch::Nothing && row.action != TImportAction::Delete;
    };
    if (std::ranges::none_of(rows, isUnknown))
        return {};
    const auto valuesOf = [](const TArvRecord& price, const QStringList& fields) {
        QStringList values;
        for (const QString& field : fields)
            values += price.GetValue(field);
        return values;
    };
    const QStringList ofList = {PREISE::P_IDKEY, PREISE::P_WKZ};
    const QStringList ofPart = ofList + QStringList(PREISE::P_MATNR);
    QSet<QStringList> lists, priced;
    for (const TPriceRow& row : rows)
        if (row.match != TPriceMatch::Nothing) {
            lists += valuesOf(row.record, ofList);
            priced += valuesOf(row.record, ofPart);
        }
    QStringList left;
    for (TArvDbsQuery prices = catalogue.OpenTable(PREISE); !prices.Eof(); prices.Next()) {
        const TArvRecord price = prices.ReadQueryRecord();
        const QString part = price.GetValue(PREISE::P_MATNR);
        if (lists.contains(valuesOf(price, ofList)) && !priced.contains(valuesOf(price, ofPart)) &&
            numbers.Knows(part))
            left += part;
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
