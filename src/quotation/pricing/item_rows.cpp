/*
 * Reads the catalogue rows for a whole basket at once, then answers for single items from memory.
 * The constructor turns each part into a key for its material and one for its price, and fetches
 * only the tables that the wanted fields name. Keys and rows follow the order of the basket, so an
 * item's index also finds its row.
 */
#include "quotation/pricing/item_rows.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "database/part_history.h"
#include "sql/many_keys.h"

#include <algorithm>

static bool HasRows(const QString& table) { return table == MAT || table == PREISE; }

std::vector<TMaterialKey> FindPartsOf(const TOrder& order, TArvDbs& catalogue)
{
    std::vector<TMaterialKey> parts;
    for (int i = 0; i < order.Basket.Count(); ++i)
        parts.push_back(order.Basket.GetItem(i).GetMaterial());
    return FindCurrentVersions(catalogue, std::move(parts));
}

TItemRows::TItemRows(TArvDbs& catalogue, const TOrder& order, const std::vector<TTableField>& fields)
{
    const TKeepRows keep(catalogue);
    const bool hasCountries = !catalogue.GetConfig().Read(keys::PricesWithoutCountry);
    // With PricesWithoutCountry set, the price keys get an empty country.
    const QString country = hasCountries ? order.GetFieldText(ORDERTAB::O_BASELKZ) : QString();
    std::vector<TArvKey> materials;
    std::vector<TArvKey> prices;
    for (const TMaterialKey& material : FindPartsOf(order, catalogue)) {
        materials.push_back({{MAT::M_MATNR, material.number}, {MAT::M_VER, material.version}});
        prices.push_back(catalogue.GetPriceKey(material, order.GetFieldText(ORDERTAB::O_BASEWKZ), country));
    }
    const auto isNeeded = [&](const QString& table) {
        return std::ranges::find(fields, table, &TTableField::table) != fields.end();
    };
    if (isNeeded(MAT))
        m_materials = ReadRecordOfEach(catalogue, MAT, materials);
    if (isNeeded(PREISE))
        m_prices = ReadRecordOfEach(catalogue, PREISE, prices);
}

QString TItemRows::GetValue(int item, const TTableField& field) const
{
    const TArvRecord* row = FindRow(item, field.table);
    return row ? row->GetValue(field.field) : QString();
}

std::optional<QString> TItemRows::TakeCategory(int index, const TTableField& field,
                                               TBasketItemCalcData& item) const
{
    // A row's value replaces the remembered category, even when it is empty. Without a row in MAT
    // or PREISE the remembered one stays, while a field of another table sets an empty text.
    if (FindRow(index, field.table) || !HasRows(field.table))
        item.SetCategory(GetValue(index, field));
    return item.GetCategory();
}

const TArvRecord* TItemRows::FindRow(int item, const QString& table) const
{
    if (!HasRows(table))
        return nullptr;
    // at() throws for a table that the constructor didn't read, so ask only for tables among its
    // fields.
    const auto& row = (table == MAT ? m_materials : m_prices).at(size_t(item));
    return row ? &*row : nullptr;
}
