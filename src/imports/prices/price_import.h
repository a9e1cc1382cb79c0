// Price lists that are imported without asking anything, with the settings that the catalogue has.
#pragma once

#include <QStringList>

class TArvForm;

struct TPriceImportOptions
{
    QString logFileName = {};  // gets the whole log at the end
    bool fillPriceWithText = false;
    bool oldPriceFormat = false;  // without countries
    bool isLogUnicode = false;
};

// The files are imported together. False when the settings are not fit for it, when the files hold no price,
// and when it was cancelled; an NqException for a file that can't be read. In each of these cases the prices
// are as before.
// The findings tell the user why, or what a successful import has left out. There are none when all went well
// and when he has cancelled it.
bool RunPriceImport(TArvForm& owner, const QStringList& priceFiles, const TPriceImportOptions& options,
                    QStringList* findings = nullptr);
