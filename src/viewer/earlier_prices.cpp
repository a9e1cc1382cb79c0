#include "viewer/earlier_prices.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/shipped_prices.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "viewer/own_tables.h"

#include <QFileInfo>

// The user's own copy takes the installation's prices, unless he has imported others.
static bool HasPricesOfInstallation(TArvConfig& config)
{
    if (!config.CdStart)
        return true;
    try {
        TArvDbs own(config);
        OpenTables(own);
        return !HasImportedPrices(own);
    } catch (const NqException& error) {  // the start tells what is wrong with it
        LogFailure(error);
        return false;
    }
}

void TellOfEarlierPrices(TArvConfig& config)
{
    const QString installed = UserFileIn(config.Read(keys::AdsTableLocalFolder));
    // After an installation that was killed, the start tells that instead.
    const bool isUnfinished =
        SafeFileExists(GetUnfinishedUpdateFile(QFileInfo(config.GetProjectFileName()).path()));
    if (!isUnfinished && config.IsDatabaseLocal() && HasPricesOfOtherEdition(config, installed) &&
        HasPricesOfInstallation(config))
        TUserPrompts::Current().Tell(
            "!!Die Preise gehören zu einer anderen Ausgabe des Katalogs: Die Datei mit den Notizen und "
            "Bestellungen stammt aus einer Sicherungskopie. Bitte installieren Sie den Katalog neu. "
            "Notizen und Bestelllisten bleiben dabei erhalten.",
            TPromptKind::Warning);
}
