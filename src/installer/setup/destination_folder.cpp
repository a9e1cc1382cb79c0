/*
 * Checks the folders that an installation may go to, finds catalogues that are already installed,
 * and words the questions to ask before one is replaced. FindInstalledCatalogue reads the project
 * in one folder; ListInstalled calls it for the configured folder, for those in menus and for
 * moved ones, and FindNewest picks from that list. The chosen folder lives in TInstCfgList:
 * SetFolder writes it, and whatever asks for InstallFolder() later works on it, so a folder must
 * be stored before its contents are judged.
 */
#include "installer/setup/destination_folder.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/opened_installations.h"
#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/bigger_ini_file.h"
#include "installer/setup/cd_set_copy.h"
#include "installer/setup/dead_links.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/install_log.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/quotes_in_place.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/user_tables.h"

#include <QFileInfo>
#include <optional>
#include <unistd.h>

namespace {

// The backup path is built from InstallFolder(), so it is set again after the folder; in the other
// order it would still lie in the former one. A plain file of that name gives the flag "0", as a
// missing folder does.
void SetFolder(TInstCfgList& parameters, const TInstParam& param, const QString& path)
{
    parameters.SetInstallParam(param, path, QFileInfo(ToDiskPath(path)).isDir() ? "1" : "0");
    parameters.SetInstallParam(params::BackupPath,
                               parameters.InstallFolder() + BackslashesToSlashes(params::BackupPath.value),
                               parameters.Flag(params::InstDir));
}

// The catalogue of an installation without its own data may have been replaced, while the prices are here.
QString EditionOfInstallation(const TArvConfig& project)
{
    const QString noted = project.Read(keys::CatalogueEdition);
    const QString present = GetCatalogueEdition(project);
    return IsNewerEdition(noted, present) ? noted : present;
}

QString ToText(const QDate& date) { return QLocale().toString(date, LocalDateFormat(QLocale())); }

// As the user reads them. Editions of one date have their versions instead.
struct TEditionDates
{
    QString installed;
    QString offered;
};

// Nothing when the installed edition isn't newer. Its rows may be newer than the file that they came in, so
// it is asked only what the packed one can tell. The archive has the time of another zone.
std::optional<TEditionDates> CompareWithSet(const TInstCfgList& parameters, const TArvConfig& medium,
                                            const QString& installed)
{
    const QDate dateOfInstalled = GetDateAsPacked(installed);
    const QDate dateOfOffered = ReadDateOfCatalogue(parameters, medium).toUTC().date();
    // One day of difference is let pass, because of the time zone: with 10 May offered, an
    // installed 11 May gives nothing, and 12 May is newer. Without a valid date of the packed
    // catalogue there is nothing to compare.
    const bool isNewer = dateOfOffered.isValid() && dateOfInstalled > dateOfOffered.addDays(1);
    return isNewer ? std::optional(TEditionDates{ToText(dateOfInstalled), ToText(dateOfOffered)})
                   : std::nullopt;
}

std::optional<TEditionDates> CompareWithMedium(const TInstCfgList& parameters, const TArvConfig& medium,
                                               const QString& installed)
{
    const QString data = ToDiskPath(parameters.MediumFolder() + "/Data");
    const QString offered = GetEditionIn(data, ReadAgeOfEdition(parameters, medium, data));
    if (!HoldsEarlierEdition(data, offered, installed))
        return std::nullopt;
    // When the data of both have the same date, the last changes tell them apart: data of 1 March
    // in both, changed on 9 and on 5 March, are shown as 9 and 5 March.
    const bool haveSameParts = GetDateOfData(installed) == GetDateOfData(offered);
    const auto dateOf = haveSameParts ? GetDateOfLastChange : GetDateOfData;
    const TEditionDates versions = {GetVersionOfEdition(installed), GetVersionOfEdition(offered)};
    const bool haveVersions = !versions.installed.isEmpty() && !versions.offered.isEmpty();
    // The versions take the place of equal dates only when both editions have one; otherwise the
    // dates are shown even if they are equal.
    return dateOf(installed) == dateOf(offered) && haveVersions
               ? versions
               : TEditionDates{ToText(dateOf(installed)), ToText(dateOf(offered))};
}

// The text has room for the dates of both.
QString DescribeNewerEdition(const TInstCfgList& parameters, const TArvConfig& medium,
                             const TInstalledCatalogue& installed, const QString& text)
{
    if (installed.isOther || installed.edition.isEmpty())
        return {};
    const auto compare = parameters.IsOn(params::CdSatz) ? CompareWithSet : CompareWithMedium;
    const auto dates = compare(parameters, medium, installed.edition);
    return dates ? WideFormat(TranslateText(text), {dates->installed, dates->offered}) : QString();
}

// He may open what somebody else has installed, but not replace it.
bool BelongsToUser(const QString& folder)
{
    // Write access alone isn't enough: root, or the members of a group, may write to folders of
    // others.
    return QFileInfo(folder).ownerId() == geteuid() && CanWriteInDirectory(folder);
}

QList<TInstalledCatalogue> ListInstalled(const TInstCfgList& parameters, const TArvConfig& medium)
{
    QStringList folders = ListMovedInstallations(medium);
    // Only the moved installations are tested for their owner. The configured folder and those
    // from menus count whoever owns them, and mayReplace tells later whether this user may write
    // there.
    folders.removeIf([](const QString& folder) { return !BelongsToUser(folder); });
    QList<TInstalledCatalogue> installed;
    for (const QString& folder :
         QStringList(parameters.InstallFolder()) + ListInstallationsInMenus() + folders)
        if (const TInstalledCatalogue found = FindInstalledCatalogue(parameters, medium, folder);
            !found.description.isEmpty() && !found.isOther)
            installed += found;
    return installed;
}

// The catalogue was on its way to a server when the installer was ended.
bool IsMovePending(const TInstCfgList& parameters)
{
    const auto log = OpenInstallLog(parameters.InstallLogFile());
    const QString userFile = parameters.InInstallFolder("LOCAL/" + userTablesFileName);
    return log && !ReadFormerProject(*log, userFile).fileName.isEmpty();
}

TInstalledCatalogue FindNewest(const QList<TInstalledCatalogue>& installed)
{
    // An entry without an edition gives way to whichever follows it. An empty list leaves the
    // default, with no edition and mayReplace false, and callers rely on these instead of asking
    // whether something was found.
    TInstalledCatalogue newest;
    for (const TInstalledCatalogue& found : installed)
        if (newest.edition.isEmpty() || IsNewerEdition(found.edition, newest.edition))
            newest = found;
    return newest;
}

}  // namespace

QString ReadAgeOfEdition(const TInstCfgList& parameters, const TArvConfig& medium, const QString& dataFolder)
{
    // When the user's own prices are kept, those of the medium won't be used, so their age must
    // not count: the price file is then passed as an empty name.
    const bool bringsPrices = !TUserTables::TablesToKeep(medium).contains(PREISE);
    const QString priceFile = parameters.IsOn(params::CdSatz)  // packed there, but installed by now
                                  ? parameters.InInstallFolder("LOCAL/" + userTablesFileName)
                                  : ToDiskPath(parameters.MediumFolder() + "/Data/" + userTablesFileName);
    return GetAgeOfEdition(ReadLastChange(dataFolder + u'/' + catalogueFileName,
                                          medium.ReadEncryptedString(keys::AdsTablePassword),
                                          bringsPrices ? priceFile : QString()),
                           ReadIniValue(parameters.MediumFolder() + "/INSTALL.INI", "CDVERSION", "VERSION"));
}

bool CanCreateFolder(const QString& folder)
{
    if (!IsAbsolutePath(folder))
        return false;
    const QString path = ToDiskPath(folder);
    QStringList made;  // the innermost first
    // Must run before mkpath, after which new folders look like old ones. For /home/a/b/c with
    // only /home/a there, it collects c and then b.
    for (QString part = path; !QFileInfo::exists(part); part = QFileInfo(part).path())
        made += part;
    const bool isMade = QDir().mkpath(path);
    // rmdir takes only empty folders, so an inner one must go before the one around it. This also
    // clears what a failed mkpath has made halfway.
    for (const QString& part : made)
        QDir().rmdir(part);
    return isMade;
}

bool CheckFolder(TInstCfgList& parameters, const TInstParam& param, const QString& folder)
{
    const QString path = ExcludeTrailingSlash(ToNativePath(TrimWide(folder)));
    // Stored first, because IsOn below reads the flag that SetFolder has just set: an existing
    // folder must be writable, a missing one must be possible to create. The folder stays stored
    // even when the answer is false.
    SetFolder(parameters, param, path);
    return IsAbsolutePath(path) &&
           (parameters.IsOn(param) ? CanWriteInDirectory(path) : CanCreateFolder(path));
}

QString ComplaintAboutContents(const TInstCfgList& parameters)
{
    // Canonical paths see through links, so a link to the medium is recognised, too. They are
    // empty for what doesn't exist, hence the question whether the target does. The texts are
    // returned untranslated.
    const QFileInfo target(ToDiskPath(parameters.InstallFolder()));
    if (target.exists() &&
        target.canonicalFilePath() == QFileInfo(parameters.MediumFolder()).canonicalFilePath())
        return "!!Der Katalog kann nicht in den Ordner installiert werden, aus dem er kommt.";
    if (HoldsQuotes(parameters.InInstallFolder("DATA/" + catalogueFileName)) &&
        ListSettingsOfQuotesInPlace(parameters).isEmpty())
        return "!!Der Katalog kann nicht in den Ordner einer Angebotsdatenbank installiert werden.";
    return {};
}

TInstalledCatalogue FindInstalledCatalogue(const TInstCfgList& parameters, const TArvConfig& medium,
                                           const QString& folder)
{
    const QString project = FindFileIgnoringCase(ToDiskPath(folder + "/Arv.nqk"));
    TArvConfig installed;
    if (!SafeFileExists(project) || !installed.OpenProjectFile(project))
        return {};
    const QString name = installed.ReadMultiSprache(keys::InstallationName)
                             .GetTextOrOther(parameters.Value(params::InstSprache));
    // The line break keeps the description from being empty even if the project has no name, as an
    // empty one means that there is no installation. mayReplace asks only for write access, not
    // for the owner as BelongsToUser does.
    return {name + u'\n' + folder, !AreEditionsOfOne(GetCatalogueName(installed), GetCatalogueName(medium)),
            EditionOfInstallation(installed), CanWriteInDirectory(QFileInfo(project).path()), folder};
}

TInstalledCatalogue FindNewestInstalled(const TInstCfgList& parameters, const TArvConfig& medium)
{
    return FindNewest(ListInstalled(parameters, medium));
}

TInstalledCatalogue FindInstalledToReplace(const TInstCfgList& parameters, const TArvConfig& medium)
{
    const QList<TInstalledCatalogue> all = ListInstalled(parameters, medium);
    // When none may be replaced, the newest of all is returned with mayReplace false, so a caller
    // must look at that before it takes the folder.
    QList<TInstalledCatalogue> replaceable = all;
    replaceable.removeIf([](const TInstalledCatalogue& installed) { return !installed.mayReplace; });
    return FindNewest(replaceable.isEmpty() ? all : replaceable);
}

QString SuggestInstallMode(const TInstCfgList& parameters, const TArvConfig& medium)
{
    const QString wanted = ReadInstallMode(medium);
    const QString project = parameters.InInstallFolder("Arv.nqk");
    TArvConfig installed;
    if (wanted != params::SelectMode.value || !SafeFileExists(project) || !installed.OpenProjectFile(project))
        return wanted;
    // Comes before the look at the data folder: a server installation with its data outside the
    // project's folder would otherwise be taken for "CD".
    if (IsOnServer(project) || IsMovePending(parameters))
        return "NETZWERK";
    const QString data = ToDiskPath(installed.Read(keys::AdsTableDataFolder));
    return IsInside(QFileInfo(project).path(), data) ? wanted : QString("CD");
}

QString DescribeNewerEdition(const TInstCfgList& parameters, const TArvConfig& medium,
                             const TInstalledCatalogue& installed)
{
    return DescribeNewerEdition(parameters, medium, installed,
                                "!!In diesem Verzeichnis ist eine neuere Ausgabe des Katalogs (vom %s) als "
                                "auf diesem Datenträger (vom %s).");
}

QString QuestionBeforeInstalling(const TInstCfgList& parameters, const TArvConfig& medium,
                                 const TInstalledCatalogue& installed)
{
    // Another catalogue is asked about first, because its edition can't be compared with that of
    // the medium.
    if (installed.isOther)
        return TranslateText("!!In diesem Verzeichnis ist schon ein anderer Katalog.") + u'\n' +
               installed.description + "\n\n" +
               TranslateText("!!Wenn Sie ihn ersetzen, ist er nicht mehr da, und seine Bestellungen und "
                             "Notizen gehören zum neuen Katalog. Trotzdem ersetzen?");
    if (const QString newer = DescribeNewerEdition(parameters, medium, installed); !newer.isEmpty())
        return newer + u' ' +
               TranslateText("!!Wenn Sie sie ersetzen, gelten wieder die älteren Daten und Preise. "
                             "Trotzdem ersetzen?");
    // The folder holds this catalogue in an edition that isn't known to be newer, so replacing it
    // needs no question. Only for a folder without a catalogue are the other installations
    // searched.
    if (!installed.description.isEmpty())
        return {};
    const TInstalledCatalogue other = FindNewestInstalled(parameters, medium);
    const QString newer = DescribeNewerEdition(parameters, medium, other,
                                               "!!Auf diesem Computer ist schon eine neuere Ausgabe des "
                                               "Katalogs (vom %s) als auf diesem Datenträger (vom %s).");
    return newer.isEmpty()
               ? newer
               : newer + u'\n' + other.description + "\n\n" +
                     TranslateText("!!In der älteren gelten die älteren Daten und Preise, auch für "
                                   "Ihre offenen Bestellungen. Trotzdem installieren?");
}

bool TakeFolderOfMedium(TInstCfgList& parameters)
{
    const QString folder = ReadIniValue(parameters.MediumFolder() + "/INSTALL.INI", "PATH", "ROOT");
    // The folder is stored without the tests of CheckFolder: true says only that the medium names
    // one, not that it can be written.
    if (!folder.isEmpty())
        SetFolder(parameters, params::InstDir, FolderNamedByMedium(parameters, folder));
    return !folder.isEmpty();
}

bool TakeFolderOfInstallation(TInstCfgList& parameters, const TArvConfig& medium)
{
    const TInstalledCatalogue earlier = FindInstalledToReplace(parameters, medium);
    // mayReplace is false as well when nothing was found. Whenever this returns false, the
    // parameters stay as they are.
    if (!earlier.mayReplace || IsSameFolder(earlier.folder, parameters.InstallFolder()))
        return false;
    SetFolder(parameters, params::InstDir, ExcludeTrailingSlash(ToNativePath(earlier.folder)));
    return true;
}
