// The settings of the price lists and their import.
#pragma once

#include "configuration/config_keys.h"

inline constexpr int priceHelpContext = 8079;

namespace keys {

// What price lists there are, and which of them the user sees
inline const TConfigKey<int> PriceSelectionGroup = {"USER\\Preis\\ActSelGroup"};
// Country and currency of the list that the user has chosen, while the interface language doesn't offer it
inline const TConfigKey<QStringList> AwaitedPriceList = {"USER\\Preis\\AwaitedList"};
inline const TConfigKey<int> LongestCurrencyCode = {"VIEWER\\Preis\\DefLenWkz", 4};
inline const TConfigKey<int> LongestCountryCode = {"VIEWER\\Preis\\DefLenLand", 2};

// The price file that the user loads
inline const TConfigKey<bool> PriceFileIsPacked = {"VIEWER\\Preis\\Packer"};
inline const TConfigKey<bool> PriceFileHasLanguage = {"VIEWER\\Preis\\SpezLang"};
inline const TConfigKey<QString> PriceFileName = {"VIEWER\\Preis\\PreisDatei"};
inline const TPathKey LastPriceFile = {"USER\\Preis\\ImportDir"};
// The time of the installation whose own list he has loaded
inline const TConfigKey<QString> EditionOfLoadedList = {"USER\\Preis\\ListEdition"};

// How price files are read
inline const TConfigKey<bool> PricesByOrderNumber = {"VIEWER\\Preis\\PreisAnBestNr"};
inline const TConfigKey<bool> PriceImportDeletesOld = {"TAMSEL\\IMPORT\\Preise\\DeleteOld"};
inline const TConfigKey<bool> PriceImportMayNotDelete = {"TAMSEL\\Rights\\Import\\Price\\DeleteNotAllowed"};
inline const QString PriceImportFiles = "TAMSEL\\IMPORT\\Preise\\PreisDatei";
inline const TConfigKey<bool> PriceImportWritesLog = {"TAMSEL\\IMPORT\\Preise\\WriteLog"};
inline const TPathKey PriceImportLog = {"TAMSEL\\IMPORT\\Preise\\LogDateiName", "Log\\ImportPrice.log"};
inline const QString PriceImportTextFormat = "TAMSEL\\IMPORT\\Preise\\PreisFelderFormat";
inline const QString PriceImportMapping = "TAMSEL\\IMPORT\\Preise\\PreisFelder";

// In the configuration of the quotation database
inline const QString QuotationCountries = "QUOTATION\\CurrencyConfig\\LandCodes";
inline const QString QuotationDealerCountries = "QUOTATION\\CurrencyConfigDealer\\LandCodes";
inline const TConfigKey<QString> QuotationCountry = {"QUOTATION\\CurrencyConfig\\SelectedCurrency\\Land"};
inline const TConfigKey<QString> QuotationCurrency = {"QUOTATION\\CurrencyConfig\\SelectedCurrency\\Wkz"};
// New quotes have this one. The prices of the catalogue are in the one above.
inline const TConfigKey<QString> DealerCurrency = {"QUOTATION\\CurrencyConfigDealer\\SelectedCurrency\\Wkz"};
inline const TConfigKey<QString> DealerCountry = {"QUOTATION\\CurrencyConfigDealer\\SelectedCurrency\\Land"};

}  // namespace keys
