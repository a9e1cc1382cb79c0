// TAdditionalCharges: what a quote costs beside its items, such as packing and freight.
#pragma once

#include "configuration/merged_rows.h"

#include <QString>
#include <map>
#include <optional>
#include <vector>

class IArvConfigNat;

struct TAdditionalCharge
{
    QString description = {};
    double amount = 0;  // in cents when it is shown or summed; converted ones have more decimals
    double tax = 0;     // in percent
    // So it follows that when the rate or the country changes, unlike a typed one. Unknown in settings and
    // quotes of earlier versions.
    std::optional<bool> hasTaxOfCountry = {};

    bool operator==(const TAdditionalCharge&) const = default;
};

class TAdditionalCharges
{
public:
    int Count() const { return int(m_charges.size()); }
    const TAdditionalCharge& GetItem(int index) const { return m_charges.at(size_t(index)); }
    TAdditionalCharge& GetItem(int index) { return m_charges.at(size_t(index)); }
    void Add(const TAdditionalCharge& charge) { m_charges.push_back(charge); }
    void AddCharge(const QString& description, double amount, double tax) { Add({description, amount, tax}); }
    void AddChargeFromTexts(const QString& description, const QString& amount, const QString& tax);
    void Delete(int index) { m_charges.erase(m_charges.begin() + index); }
    void Clear() { m_charges.clear(); }
    bool Contains(const QString& description) const;
    void Multiply(double factor);       // the amounts, for another currency
    void MarkTaxOfCountry(double tax);  // those with this rate have it, where that is unknown
    void SetTaxOfCountry(double tax);   // to those that have it
    bool operator==(const TAdditionalCharges&) const = default;
    void MergeStored(const TAdditionalCharges& loaded, const TAdditionalCharges& stored)  // as TLandCodeRecs
    {
        m_charges = MergeRows(m_charges, loaded.m_charges, stored.m_charges, &TAdditionalCharge::description);
    }

    // A tax below 0 counts in the total only.
    double NetTaxed() const;
    double NetUntaxed() const;
    double NetSum() const { return NetTaxed() + NetUntaxed(); }
    std::map<double, double> NetByTax() const;  // by RoundTax, without those that have none
    double TaxSum() const;                      // in cents, as that of a basket
    double Total() const;

    // As a basket keeps them: "Description=…", "Amount=…" and "Tax=…" for each. Either decimal mark is read.
    // "TaxOfCountry=0,2" at the end numbers those that have it; earlier versions read over that.
    QString ToText(const QString& separator) const;
    void FromText(const QString& separator, const QString& text);

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

private:
    double SumOf(double (*valueOf)(const TAdditionalCharge&)) const;

    std::vector<TAdditionalCharge> m_charges;
};
