// RunPriceImport: imports price lists without asking the user anything, with the settings of the catalogue.
#pragma once

#include "database/last_prices.h"
#include "imports/prices/price_rows.h"

#include <QStringList>

class TArvForm;

struct TPriceImportOptions
{
    QString logFileName = {};  // gets the whole log at the end
    bool fillPriceWithText = false;
    bool oldPriceFormat = false;  // without countries
    bool isLogUnicode = false;
    TPriceOrigin origin = {};
    QStringList catalogueLists = {};  // that the catalogue has brought, for a file that the user loads
};

struct TPriceImportReport
{
    // Why it has failed, or what the user should know of a successful import. Empty when all went well, and
    // when the user has cancelled it.
    QStringList findings = {};
    bool hasWarnings = false;  // among them; else they are good to know
    TTakenPrices taken = TTakenPrices::Some;
    TKeptParts parts = {};
};

// By its name, which may have folders, beside the letters and left-overs of office programs in an archive
bool IsLikePriceList(const QString& fileName);

// Whether each file has the same content as one of the lists
bool AreAmong(const QStringList& files, const QStringList& lists);

// What a message box can show of an import that has read so many prices (0: it has failed): the first of its
// findings, below the count.
QStringList SummarizeFindings(const QStringList& findings, int priceCount);

// Imports the files together. False when the settings are not fit for that, when the files hold no price, and
// when the user has cancelled it; an NqException for a file that can't be read. In each of these cases the
// prices are as before.
bool RunPriceImport(TArvForm& owner, const QStringList& priceFiles, const TPriceImportOptions& options,
                    TPriceImportReport* report = nullptr);
