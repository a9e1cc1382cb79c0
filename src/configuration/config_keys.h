// The keys of the settings, each with its type and its value while none is stored:
//     config.Read(keys::ViewerLanguage)
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// Sections that files and variants of their own are made of
inline const QString UserSection = "USER";
inline const QString VariantsSection = "Variants";

// Languages: what is offered, and what the user has chosen
inline const TConfigKey<QStringList> ViewerLanguages = {"VIEWER\\LANGUAGES", {"DE"}};
inline const TConfigKey<QStringList> DatabaseLanguages = {"DATABASE\\LANGUAGES", {"DE"}};
inline const TConfigKey<QStringList> DocumentLanguages = {"DATABASE\\Doku\\LANGUAGES", {"DE"}};
inline const TConfigKey<QStringList> InstallLanguages = {"INSTALL\\AVAILLANG", {"DE"}};
inline const TConfigKey<QString> ViewerLanguage = {"USER\\ViewerSprache", "DE"};
inline const TConfigKey<QString> DatabaseLanguage = {"USER\\DataBaseSprache", "DE"};
inline const TConfigKey<QString> DocumentLanguage = {"USER\\DokuSprache", "DE"};
inline const TConfigKey<QString> InstallLanguage = {"INSTALL\\INSTSPRACHE", "DE"};
inline const TConfigKey<QString> InstallViewerLanguage = {"INSTALL\\INSTVIEWERSPRACHE"};
inline const TConfigKey<bool> ShowLanguageFlags = {"Global\\ShowLangFlags", true};

// The catalogue
inline const TConfigKey<QString> CatalogIdentifier = {"VIEWER\\Kennung", "QBY"};
inline const TConfigKey<bool> ShowsCatalogIdentifier = {"VIEWER\\MitKennung"};
inline const TConfigKey<QStringList> AuxiliaryIdentifiers = {"VIEWER\\AuxCdIdentifier"};
inline const QString InstallationName = "INSTALL\\INSTNAME";  // in several languages
inline const TConfigKey<QString> InstallFolder = {"INSTALL\\INSTDIR", "Tellmar"};
inline const TConfigKey<bool> UseLocalPath = {"INSTALL\\USELOCALPATH"};
inline const TConfigKey<bool> InstallSelectsProject = {"INSTALL\\SELECTPROJECT"};
inline const TConfigKey<QString> InstallationTime = {"INSTALL\\TIME"};  // a disc has none
inline const TConfigKey<QString> CatalogueEdition = {"INSTALL\\EDITION"};
inline const TPathKey ProgramIcon = {"VIEWER\\Icon"};
inline const TConfigKey<bool> OrderActive = {"DATABASE\\Bestellung\\OrderActiv", true};

// The database
inline const TConfigKey<double> DataVersion = {"DATABASE\\Version", 4.1};
inline const TConfigKey<QString> DatabaseType = {"DATABASE\\TYP", "ADSTABLE"};
inline const TPathKey ApolloLocalFolder = {"DATABASE\\Apollo\\Verzeichnis\\Local"};
inline const TPathKey AdsTableDataFolder = {"DATABASE\\AdsTable\\Verzeichnis\\Data", "Data"};
inline const TPathKey AdsTableLocalFolder = {"DATABASE\\AdsTable\\Verzeichnis\\Local"};
inline const QString AdsTablePassword = "DATABASE\\AdsTable\\Password";  // enciphered
// Enciphered. There when the tables have got another password than the documents and their full-text index.
inline const QString DocumentPassword = "DATABASE\\Doku\\Password";
inline const TPathKey PdfPath = {"DATABASE\\Doku\\PDFPath"};

// Prices: what the user has chosen, and how the catalogue shows them
inline const TConfigKey<QString> PriceCountry = {"USER\\Preis\\aktlkz", "DE"};
inline const TConfigKey<QString> Currency = {"USER\\Preis\\aktwkz", "EUR"};
inline const TConfigKey<QStringList> Currencies = {"USER\\Preis\\allwkz"};
inline const TConfigKey<QStringList> PriceCountries = {"USER\\Preis\\allLand"};  // that have prices
inline const TConfigKey<bool> WithPrices = {"VIEWER\\Preis\\aktiv"};
inline const TConfigKey<bool> PricesWithoutCountry = {"VIEWER\\Preis\\AltePreisDatei"};
inline const TConfigKey<bool> SamePriceFormatEverywhere = {"VIEWER\\Preis\\PreisGlobalVisConfig"};
inline const TConfigKey<bool> TextForZeroPrice = {"VIEWER\\Preis\\FillPreis"};
inline const TConfigKey<bool> CurrencyBeforePrice = {"VIEWER\\Preis\\PreisMitWKZ"};
inline const TConfigKey<bool> NoEmptyPrice = {"VIEWER\\Preis\\PreisNoEmpty"};

// Updates of the catalogue, and who may load them
inline const TConfigKey<bool> WithUpdates = {"VIEWER\\MitUpdate"};
inline const TConfigKey<bool> WithUpdatePassword = {"TAMSEL\\Update\\WithUpdatePass"};
inline const QString UpdatePassword = "TAMSEL\\Update\\UpdatePassword";  // enciphered

// Long imports and exports leave the machine to other work.
inline const TConfigKey<bool> RunsInBackground = {"TAMSEL\\BackgroundProcess"};

// The program's own settings stand in the registry of the user, below this key.
inline const QString ProgramRegistryPath = "SOFTWARE\\Tellmar\\Tamsel";

}  // namespace keys
