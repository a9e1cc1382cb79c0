#include "updates/attached_updates.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_edition.h"
#include "database/last_prices.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/later_versions.h"
#include "imports/prices/list_of_catalogue.h"
#include "updates/installed_updates.h"
#include "updates/price_lists.h"
#include "updates/update_folder.h"
#include "updates/update_imports.h"
#include "updates/updates_keys.h"

#include <QDir>

static std::unique_ptr<TArvConfig> AttachInstalled(TArvConfig& catalogue, TArvDbs& dbs)
{
    dbs.AttachUpdateDataBase(nullptr);
    const TKeepRows keep(dbs);  // every step asks which installation and which prices the catalogue has
    try {
        FollowPriceLists(dbs);
        ChooseUpdateFolder(catalogue);  // also tells later editions that this one was opened
        if (!catalogue.Read(keys::WithUpdates)) {
            ForgetReplacedPrices(catalogue, dbs);
            return {};
        }
        RemoveUpdatesOfOtherCatalogue(catalogue, dbs);
    } catch (const TConnectionCut&) {
        throw;
    } catch (const NqException& error) {  // their rows must not replace those of this catalogue
        LogFailure("The updates of another catalogue can't be told apart or removed", error);
        return {};
    }
    try {
        FinishInterruptedUpdate(catalogue, dbs);
    } catch (const TConnectionCut&) {
        throw;
    } catch (const NqException& error) {  // the update is offered again
        LogFailure("An update was interrupted and can't be completed", error);
    }
    if (!HasSeparateUpdateDatabase(catalogue)) {
        if (catalogue.Read(keys::UpdateIsNew))
            catalogue.Write(keys::InstalledUpdates, catalogue.Read(keys::InstalledPriceUpdates));
        return {};
    }

    const QString fileName = GetUpdateProjectFile(catalogue);
    QFileInfo(fileName).dir().mkpath(".");
    if (!SafeFileExists(fileName)) {
        ForgetInstalledUpdates(catalogue, dbs);
        return {};
    }
    auto project = std::make_unique<TArvConfig>();
    if (!project->OpenProjectFile(fileName)) {  // the catalogue would look as if it had none
        TUserPrompts::Current().Tell(WideFormat(TranslateText("!!Fehler in Updatedatei: %s"), {fileName}),
                                     TPromptKind::Warning);
        return {};
    }
    if (project->GetDataVersion() != catalogue.GetDataVersion()) {
        ForceDeleteFile(fileName, true);
        ForgetInstalledUpdates(catalogue, dbs);
        return {};
    }
    if (catalogue.Read(keys::UserWantsUpdates))
        dbs.AttachUpdateDataBase(project.get());
    return project;
}

// Whatever has brought new parts, and also when the program was killed just behind it. Prices that came with
// the catalogue stay as they are: by a checksum of them, other users learn of new ones.
static void PriceNewParts(TArvConfig& catalogue, TArvDbs& dbs)
{
    if (!catalogue.Read(keys::WithPrices) || catalogue.IsHostMode() || !dbs.TableExists(PREISE))
        return;
    QStringList parts;
    if (!HasSeparateUpdateDatabase(catalogue) || dbs.IsUpdateDataBaseActive())
        parts = ReadInstalledUpdates(catalogue).data;
    if (dbs.IsLocal())
        parts += GetInstallationTime(dbs);
    if (parts == catalogue.Read(keys::PricedParts) || ReadNumberOfLastPrices(dbs) == 0)
        return;
    GivePricesToNewParts(dbs);
    GivePricesToLaterVersions(dbs);
    catalogue.Write(keys::PricedParts, parts);
}

std::unique_ptr<TArvConfig> AttachUpdates(TArvConfig& catalogue, TArvDbs& dbs)
{
    std::unique_ptr<TArvConfig> project = AttachInstalled(catalogue, dbs);
    try {
        PriceNewParts(catalogue, dbs);
        TellOfNewListOfCatalogue(dbs);
    } catch (const TConnectionCut&) {
        dbs.AttachUpdateDataBase(nullptr);  // its project goes now
        throw;
    } catch (const NqException& error) {  // the next start tries it again
        LogFailure("The prices of new parts or of a new list can't be read", error);
    }
    return project;
}
