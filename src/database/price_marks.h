// What a user's own copy of his tables says about its prices. Backups take the place of this file, so a mark
// beside it could not tell. The numbers stand in the SQLite header, which leaves them to the program.
#pragma once

#include <QString>

class TArvDbs;

enum class TPriceMark : quint8
{
    Catalogue,  // the prices of the catalogue that it has met; in an installation, see shipped_prices.h
    Update      // the last price update
};

// 0 in a file that an older program has written
int ReadPriceMark(TArvDbs& openTables, TPriceMark mark);
void WritePriceMark(TArvDbs& openTables, TPriceMark mark, int number);
// Without opening the tables. Nobody in this program may have them open, who would lose his locks.
int ReadPriceMarkOfFile(const QString& priceFile, TPriceMark mark);

QByteArray FingerprintOfPrices(TArvDbs& openTables);  // a checksum of all, empty when there are none
