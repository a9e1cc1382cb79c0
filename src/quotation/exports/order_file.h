// The files of an export: their names, and the lines of the order file, whose columns have fixed widths.
#pragma once

#include "quotation/exports/quote_export.h"

QString MakeFileNamePart(const QString& text);  // as a part of a file name; "U" when it is beyond that
// The name of an exported file without folder and extension, such as "anna_Q_000123_header". A file that is
// mailed gets a new name each time.
QString MakeExportName(const TOrder& order, TExportType type, bool isMailed);

struct TOrderFile
{
    QString name;     // without folder
    QString ownName;  // to take instead while the file of another order has that name
    QStringList lines;
};

// The order file for an order that the exporter has written. The account number comes from the quotation
// configuration.
TOrderFile MakeOrderFile(TFileExportQuoteBase& exporter, const IArvConfigNat& quotation);
