// Countries with their currencies as a text file: a line each, with tabs between number, country, currency,
// text and language. Rates, taxes and names stay behind.
#pragma once

#include "configuration/prices.h"

struct TCountryFile
{
    TLandCodeRecs countries;
    bool isUtf16 = false;
};

// Reads the countries of a file. A line counts when it has codes for a country and a currency, and is the
// first one of its country. An NqException when the file can't be read.
TCountryFile ReadCountryFile(const QString& fileName, int longestCountry, int longestCurrency);
void WriteCountryFile(const QString& fileName, const TCountryFile& file);
