// TQuotationParts: the windows that the quotation page and its wizards open and that stand in other folders.
// What nobody has entered has a disabled button.
#pragma once

#include "quotation/records/additional_charges.h"
#include "quotation/records/users.h"

class TArvForm;
class TOrder;
class QWidget;

// The page of the quote wizard with the charges beside the items. The factor converts what was entered.
class TQuoteChargesPage
{
public:
    virtual ~TQuoteChargesPage() = default;

    virtual void ShowIn(QWidget* page) = 0;
    virtual void SetCurrency(const QString& currency) = 0;
    virtual void SetConversionFactor(double factor) = 0;
    virtual void SetCharges(const TAdditionalCharges& charges) = 0;
    virtual const TAdditionalCharges& GetCharges() = 0;  // with what is being typed
};

struct TQuotationParts
{
    using TShow = std::function<void(TArvForm& owner)>;
    using TOnImport = std::function<void(const QString& table, TArvRecord& record)>;

    TShow ShowSettings;
    TShow ShowBaseCurrencies;  // in the settings
    TShow ShowReports;
    TShow ImportSuppliers;  // from the addresses of the order list
    std::function<void(TArvForm& owner, TUserType type)> EditAddresses;
    std::function<void(TArvForm& owner, const TOrder& order)> ShowExport;
    // Brings the tables into the form that the quotation configuration describes. False when it was cancelled
    // or failed, and all rows are as before.
    std::function<bool(TArvForm& owner, const TOnImport& onImport)> ConvertDatabase;
    std::function<std::unique_ptr<TQuoteChargesPage>(TArvForm& owner)> MakeChargesPage;
};

inline TQuotationParts& QuotationParts()
{
    static TQuotationParts parts;
    return parts;
}
