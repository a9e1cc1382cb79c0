#include "imports/prices/former_prices.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/part_numbers.h"

#include <algorithm>

static QString DescribeParts(const QString& text, QStringList parts)
{
    parts.removeDuplicates();
    parts.sort();
    return parts.isEmpty()
               ? QString()
               : WideFormat(TranslateText(text), {QString::number(parts.size()), JoinFirst(parts, 5)});
}

QString DescribeFormerPrices(TArvDbs& catalogue, TPartNumbers& numbers, std::span<const TPriceRow> rows)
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
    return DescribeParts(
        "!!Diese Teile stehen nicht in der Liste und behalten ihren bisherigen Preis (%s): %s.", left);
}

QString DescribeFreeParts(const TArvConfig& config, std::span<const TPriceRow> rows)
{
    const TArvDataBaseField* field = config.GetDataBaseDescription()->FindField(PREISE, PREISE::P_PREIS);
    const auto* settings = field ? std::get_if<TPriceTypeConfig>(&field->typeConfig) : nullptr;
    if (HasTextForZeroPrice(config, settings ? *settings : TPriceTypeConfig()))
        return {};
    QStringList parts;
    for (const TPriceRow& row : rows)
        if (row.match == TPriceMatch::Part && PriceTextToCurrency(row.record.GetValue(PREISE::P_PREIS)) == 0)
            parts += row.record.GetValue(PREISE::P_MATNR);
    return DescribeParts("!!Diese Teile kosten jetzt 0,00 (%s): %s.", parts);
}
