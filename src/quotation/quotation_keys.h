// The settings of the quotation system. Those of the catalogue stand in its project file, those of the dealer
// in the quotation configuration.
#pragma once

#include "configuration/config_keys.h"
#include "imports/imports_keys.h"
#include "quotation/records/order_record.h"

inline constexpr int quotationHelpContext = 5031;  // baskets, quotes and orders
inline constexpr int quotationSetupHelpContext = 5032;

namespace keys {

// The catalogue's
inline const TPathKey QuotationConfiguration = {"USER\\Quotation\\QuotationNqK"};     // the ".ovo" file
inline const TPathKey SettingsHelpFile = {"HELPFILES\\QUOTATION\\HelpFileSettings"};  // a PDF file
inline const TConfigKey<int> RateDecimals = {"VIEWER\\Preis\\DefLenKomma", 2};
inline const QString ReportFilter = "USER\\Quotation\\Reports\\Filter";

// The dealer's
inline const QString LookupFields = "QUOTATION\\LookupFields";
inline const QString DefaultCharges = "QUOTATION\\AdditionalCharges";
// The catalogue's name of each group that he has renamed, a tab, and his own
inline const TConfigKey<QStringList> DiscountGroupNames = {"QUOTATION\\Quote\\Discount\\GroupNames"};
inline const TConfigKey<QString> AccountCode = {
    "QUOTATION\\AccountCode"};  // without it there is no order file
inline const TConfigKey<QString> DeliveryAddressId = {"QUOTATION\\DelADDR", "00"};
// Quotes for them have been closed without a tax, after a question.
inline const TConfigKey<QStringList> CountriesWithoutTax = {"QUOTATION\\Quote\\WithoutTax"};
inline const TPathKey DealerLogo = {"QUOTATION\\Misc\\DealerLogo"};
inline const TConfigKey<int> ExportType = {"QUOTATION\\Export\\Type", 2};  // a TExportType, or -1
inline const TPathKey HtmlEditor = {"QUOTATION\\Export\\HTML\\Editor"};
inline const TPathKey QuoteTemplate = {"QUOTATION\\Export\\HTML\\QuoteTemplate"};
inline const TPathKey OrderTemplate = {"QUOTATION\\Export\\HTML\\OrderTemplate"};

// The settings that quotes and orders have apart. Fields are "TABLE.FIELD".
struct TOrderModeKeys
{
    explicit TOrderModeKeys(const QString& section);

    // The catalogue's
    QString basketFields;
    TConfigKey<bool> roundsToPackages;
    TConfigKey<QString> discountType;
    TConfigKey<QStringList> priceFields;  // the dealer may choose one of them, else it is the first
    TConfigKey<QString> packSizeField;
    TConfigKey<QString> categoryField;
    TConfigKey<QString> packagePriceType;
    // The dealer's
    TConfigKey<QString> priceField;
    // Either's: the dealer's own discounts count, and the catalogue's as long as he has none.
    QString discount;
    QString discounts;
};

const TOrderModeKeys& KeysOf(TOrderMode mode);

}  // namespace keys
