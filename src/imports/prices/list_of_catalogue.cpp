/*
 * Finds the price list that came with a catalogue, unpacks it if needed and remembers for which
 * installation it was loaded. NoteLoadedListOfCatalogue stores the time of installation under
 * EditionOfLoadedList. TellOfNewListOfCatalogue compares that mark at a later start and either
 * renews it or, after a message, deletes it, so that the user is told once.
 */
#include "imports/prices/list_of_catalogue.h"

#include "database/catalogue_edition.h"
#include "database/last_prices.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "imports/prices/price_importer.h"

#include <QFileInfo>
#include <QTemporaryDir>

// Empty when there is none, or when it has been written since the installation. Other files that lie beside
// it are often the user's.
static QString FindListOfCatalogue(const TArvConfig& config)
{
    TArvConfig project;  // without the user's settings
    const bool isOpen = !config.IsHostMode() && project.OpenProjectFile(config.GetProjectFileName());
    const QString proposed = isOpen ? project.Read(keys::LastPriceFile) : QString();
    const QFileInfo list(ToDiskPath(PriceFileIn(config, proposed)));
    const QDateTime installed = GetDateOfInstallation(project);
    // A file dated less than a minute after the installation still counts as copied by it.
    // Installed at 10:00:00, one of 10:00:59 is accepted and one of 10:01:00 is not. Without a
    // valid date of installation, it is enough that the file exists.
    constexpr int copying = 60;  // seconds
    const bool isItsOwn = !proposed.isEmpty() && SafeFileExists(list.filePath()) &&
                          !(installed.isValid() && list.lastModified() >= installed.addSecs(copying));
    return isItsOwn ? list.filePath() : QString();
}

QStringList ReadListOfCatalogue(TArvDbs& catalogue, const QString& folder, const TUnpackProgress& onProgress)
{
    const QString list = FindListOfCatalogue(catalogue.GetConfig());
    if (list.isEmpty())
        return {};
    if (QFileInfo(list).suffix().compare("zip", Qt::CaseInsensitive) != 0)
        return {list};
    // An archive that can't be unpacked is logged and treated like a missing list, so callers need
    // no error handling for it.
    try {
        return UnpackPriceFile(catalogue, list, folder, onProgress);
    } catch (const NqException& error) {  // the user loads another
        LogFailure(error);
        return {};
    }
}

void NoteLoadedListOfCatalogue(TArvConfig& catalogue)
{
    catalogue.Write(keys::EditionOfLoadedList, GetInstallationTime(catalogue));
}

void TellOfNewListOfCatalogue(TArvDbs& catalogue)
{
    TArvConfig& config = catalogue.GetConfig();
    const QString loaded = config.Read(keys::EditionOfLoadedList);
    // Nothing to tell if no list was loaded, if it was that of this installation, or if there are
    // prices from elsewhere. These checks come before the costly unpacking.
    if (loaded.isEmpty() || loaded == GetInstallationTime(config) || !HasOnlyCataloguePrices(catalogue))
        return;
    // Deletes its contents at the end of the function, so the files must be compared before that.
    const QTemporaryDir folder;
    const QStringList files = ReadListOfCatalogue(catalogue, folder.path());
    if (files.isEmpty() || !TFormImportPreise::HasOtherPrices(catalogue, files))
        return NoteLoadedListOfCatalogue(config);  // the edition after this one may have others
    TUserPrompts::Current().Tell(
        WideFormat(TranslateText("!!Bitte laden Sie die Preisliste des Katalogs noch einmal. Er wurde neu "
                                 "installiert, und jetzt gelten andere Preise als in seiner Liste. Sie "
                                 "finden diese unter „Preisinformation einlesen“: %s"),
                   {FindListOfCatalogue(config)}),
        TPromptKind::Information);
    config.DeleteKey(keys::EditionOfLoadedList.key);  // now that he has read it
}
