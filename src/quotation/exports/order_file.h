// The files of an export: their names, and the lines of the order file, whose columns have fixed widths.
#pragma once

#include "quotation/exports/quote_export.h"

QString MakeFileNamePart(const QString& text);  // as a part of a file name; "U" when it is beyond that
// Without folder and extension: "anna_Q_000123_header". What is mailed gets a new name each time.
QString MakeExportName(const TOrder& order, TExportType type, bool isMailed);

struct TOrderFile
{
    QString name;  // without folder
    QStringList lines;
};

// Of an exporter that has written an order. The account is that of the quotation configuration.
TOrderFile MakeOrderFile(TFileExportQuoteBase& exporter, const IArvConfigNat& quotation);
