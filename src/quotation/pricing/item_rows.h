// TItemRows: what the catalogue says about the items of a basket, read for all of them at once.
#pragma once

#include "foundation/text/field_keys.h"
#include "quotation/records/order.h"

#include <optional>

class TArvDbs;

// The parts of the basket, in the versions that the catalogue has now
std::vector<TMaterialKey> FindPartsOf(const TOrder& order, TArvDbs& catalogue);

class TItemRows
{
public:
    TItemRows(TArvDbs& catalogue, const TOrder& order, const std::vector<TTableField>& fields);

    QString GetValue(int item, const TTableField& field) const;  // empty without a row, and of other tables
    bool HasRow(int item, const QString& table) const { return FindRow(item, table) != nullptr; }
    // The item remembers its category, for the time after its part has left the catalogue.
    std::optional<QString> TakeCategory(int index, const TTableField& field, TBasketItemCalcData& item) const;

private:
    const TArvRecord* FindRow(int item, const QString& table) const;

    std::vector<std::optional<TArvRecord>> m_materials;
    std::vector<std::optional<TArvRecord>> m_prices;
};
