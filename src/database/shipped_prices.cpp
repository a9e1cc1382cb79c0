/*
 * Derives a mark from the prices themselves, stores it in the tables and in the project, and later
 * compares the two.
 */
#include "database/shipped_prices.h"

#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/price_marks.h"

// Below 0, unlike those of a user's own copy: its file may take the place of the installed one.
void MarkShippedPrices(TArvDbs& newTables)
{
    const QByteArray fingerprint = FingerprintOfPrices(newTables);
    // Seven hex digits fit into an int, and the extra -1 keeps even "0000000" below 0; 0 is left
    // for tables without a fingerprint.
    WritePriceMark(newTables, TPriceMark::Catalogue,
                   fingerprint.isEmpty() ? 0 : -1 - fingerprint.left(7).toInt(nullptr, 16));
}

void NoteShippedPrices(TArvConfig& project, const QString& userFile)
{
    project.Write(keys::ShippedPrices, ReadPriceMarkOfFile(userFile, TPriceMark::Catalogue));
}

void AcceptPrices(TArvDbs& installed)
{
    WritePriceMark(installed, TPriceMark::Catalogue, installed.GetConfig().Read(keys::ShippedPrices));
}

bool HasPricesOfOtherEdition(const TArvConfig& project, const QString& userFile)
{
    const int shipped = project.Read(keys::ShippedPrices);
    const int present = ReadPriceMarkOfFile(userFile, TPriceMark::Catalogue);
    // Only two negative marks can be compared; 0 or a positive one on either side gives false.
    return shipped < 0 && present < 0 && present != shipped;
}
