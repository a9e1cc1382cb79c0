#include "database/last_prices.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/price_marks.h"
#include "database/shipped_prices.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"

void NoteLastPrices(TArvDbs& catalogue, const TPriceOrigin& origin,
                    const QMap<QString, QStringList>& currencies, const std::optional<QString>& installation)
{
    if (catalogue.GetConfig().IsHostMode())  // it makes the prices of the catalogue
        return;
    NoteOwnPrices(catalogue, origin.update);
    if (catalogue.GetConfig().CdStart)
        return;
    if (catalogue.IsLocal())
        AcceptPrices(catalogue);
    if (catalogue.GetConfig().GetDataVersion() < firstWith::KeyValues)
        return;
    try {
        TArvTransaction transaction(catalogue, {KEYVALUE});  // waits for who is just replacing it
        if (installation && *installation != GetInstallationTime(catalogue))
            return;
        KeepMarkOfFile(catalogue);
        catalogue.WriteKeyValue(keys::LastPriceUpdate, origin.update);
        catalogue.WriteKeyValue(keys::DateOfLastPrices, origin.date.toString(Qt::ISODate));
        for (const auto& [country, ofCountry] : currencies.asKeyValueRange())
            catalogue.WriteKeyValue(keys::PriceLists + country, ofCountry.join(u' '));
        transaction.Commit();
    } catch (const NqException& error) {  // prices lie beside the notes, where more may be written
        LogFailure("Other users of the catalogue can't be told of its new prices", error);
    }
}

void NoteOwnPrices(TArvDbs& catalogue, const QString& update)
{
    if (catalogue.IsLocal())
        WritePriceMark(catalogue, TPriceMark::Update, NumberOfPrices(update));
}

int NumberOfPrices(const QString& update)
{
    const int number = update.toInt();
    const bool isPlain = number > 0 && QString::number(number) == update;
    return isPlain ? number : -1 - qChecksum(update.toUtf8());
}

int ReadNumberOfLastPrices(TArvDbs& catalogue)
{
    if (catalogue.IsLocal())
        return ReadPriceMark(catalogue, TPriceMark::Update);
    const QString last = catalogue.ReadKeyValue(keys::LastPriceUpdate);
    return last.isEmpty() ? 0 : NumberOfPrices(last);
}

bool WerePricesLoaded(TArvDbs& catalogue)
{
    return ReadNumberOfLastPrices(catalogue) == NumberOfPrices(TPriceOrigin().update);
}

void RefuseUpdatesAfterOthers()
{
    throw NqException(
        "!!Inzwischen hat jemand anders eine Aktualisierung installiert. Bitte prüfen Sie noch einmal, "
        "welche vorhanden sind.");
}
