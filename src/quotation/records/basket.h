// TBasket: the items of a basket, each a TBasketItem.
#pragma once

#include "database/places.h"
#include "foundation/containers/string_maps.h"
#include "quotation/records/item_calculation.h"
#include "quotation/records/quotation_tables.h"

struct TStoredItem;

class TBasketItem : public TArvOrderBaseDatenSatz
{
public:
    TBasketItem() : TArvOrderBaseDatenSatz(ORDERITEM) {}

    TMapStrToStr Details;  // what the catalogue says about it, by TStuecklistenFeld::GetValueKey
    TBasketItemCalcData QuoteCalc = {*this, TOrderMode::Quote};
    TBasketItemCalcData OrderCalc = {*this, TOrderMode::Order};

    TBasketItemCalcData& Calc(TOrderMode mode) { return mode == TOrderMode::Quote ? QuoteCalc : OrderCalc; }
    const TBasketItemCalcData& Calc(TOrderMode mode) const
    {
        return mode == TOrderMode::Quote ? QuoteCalc : OrderCalc;
    }

    // The value for a column of any table, by TStuecklistenFeld::GetValueKey. KATALOG.K_MENGE is the quantity
    // of the quote.
    QString GetFieldValue(const QString& key) const;
    void SetFieldValue(const QString& key, const QString& value);
    bool HasFieldValue(const QString& key) const;  // even an empty one: the column was there with the part
    QString GetDetail(const QString& key) const { return Details.GetValueDefault(key, {}); }
    void SetDetail(const QString& key, const QString& value) { Details.SetValue(key, value); }
    TPositionKey GetPosition() const;
    TMaterialKey GetMaterial() const;
    bool HasNoCatalogueKey() const;  // it was entered by hand, or taken by its material only

    void Clear() override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void CopyFrom(const TBasketItem& item);
    void Load(TArvDbs& dbs, const QStringList& keyValues) override;
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
};

class TBasket
{
public:
    int Count() const { return int(m_items.size()); }
    const TBasketItem& GetItem(int index) const { return *m_items.at(size_t(index)); }
    TBasketItem& GetItem(int index) { return *m_items.at(size_t(index)); }
    TBasketItem& Add(std::unique_ptr<TBasketItem> item);
    TBasketItem& AddNew(TArvDbs& dbs);  // with all fields, and in neither quote nor order
    void Delete(int index) { m_items.erase(m_items.begin() + index); }
    void Clear() { m_items.clear(); }
    void Assign(const TBasket& other);

    int CountIncluded(TOrderMode mode) const;
    int IndexOfIncluded(TOrderMode mode, int position) const;                    // -1 when there are fewer
    int Find(const TPositionKey& position, const TMaterialKey& material) const;  // -1 when absent

    void SetOrderId(const QString& id);
    void Number(const QString& orderId);  // from 1, as they are stored

    double Sum(TOrderMode mode) const;
    double NetAt(TOrderMode mode, double tax) const;  // of the items with this tax, as RoundTax gives it
    double TaxSum(TOrderMode mode) const;             // in cents, so that the totals that are shown add up
    double Total(TOrderMode mode) const { return Sum(mode) + TaxSum(mode); }

    // Behind the items that are here already, in the order of their numbers.
    void Load(TArvDbs& dbs, const QString& orderId);
    // In place of the stored ones, numbered from 1. A TOrder does this when it is saved.
    void Save(TArvDbs& dbs, const QString& orderId);
    void AddStored(TArvDbs& dbs, const std::vector<TStoredItem>& items);
    std::vector<TStoredItem> AsStored() const;

private:
    std::vector<std::unique_ptr<TBasketItem>> m_items;
};
