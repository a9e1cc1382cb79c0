// The codes, signs and names by which people and price lists call countries and currencies
#pragma once

#include <QString>

// "€" is "EUR". A sign of several currencies, such as "$", is that of the country if it can be, and else
// stays as it is.
QString CurrencyCodeOf(const QString& typed, const QString& ofCountry = {});
QString CodeOfTerritory(const QString& country);      // by its own, English, German or French name
QString CurrencyOfTerritory(const QString& country);  // by its ISO code; empty for others
bool IsKnownCurrency(const QString& typed);           // as a code, a sign or a name
bool IsCurrency(const QString& typed);                // or a code that only a catalogue knows
bool IsCurrencySign(const QString& typed);            // a code or sign as countries write it, no mere letter
bool HasCents(const QString& currency);               // "1,250" yen are more than a thousand

enum class TCurrencySign
{
    None,     // other words
    Fitting,  // or nothing at all
    OfAnotherCurrency,
    Unreadable  // "€" from another character set: "?", "Û" or "‚Ç¨"
};
// What stands beside a price in the currency
TCurrencySign JudgeCurrencySign(const QString& sign, const QString& currency);
