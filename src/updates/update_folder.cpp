#include "updates/update_folder.h"

#include "configuration/config_file.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <filesystem>
#include <functional>

namespace {

// The installation that the updates in a folder belong to
struct TOwner
{
    QString folder;
    QString edition;
    QString time;  // when it was installed

    bool operator==(const TOwner&) const = default;
    bool HasCatalogue() const { return !ListFolder(folder, "*.nqk").isEmpty(); }
    bool IsGone() const { return !HasCatalogue() && !MayBeAway(folder + "/ARV.NQK"); }
};

// A folder may be mounted at two places.
bool IsSameFolder(const QString& a, const QString& b)
{
    std::error_code isMissing;
    return a == b || std::filesystem::equivalent(a.toStdString(), b.toStdString(), isMissing);
}

QString OwnerFileIn(const QString& folder) { return ToDiskPath(folder + "/CATALOGUE.mark"); }

TOwner OwnerFor(const TArvConfig& catalogue)
{
    return {InPresentHome(QFileInfo(catalogue.GetProjectFileName()).canonicalPath()),
            GetCatalogueEdition(catalogue), catalogue.Read(keys::InstallationTime)};
}

QStringList LinesOf(const TOwner& owner) { return {owner.folder, owner.edition + u'/' + owner.time}; }

// Two lines for the owner, one for when its edition was installed first, then two for each removed
// installation that had the folder before: the user's lists and notes may still lie there.
constexpr qsizetype firstRemoved = 3;

QStringList ReadOwnerFile(const QString& folder)
{
    const QString file = OwnerFileIn(folder);
    return SafeFileExists(file) ? Utf8ToWide(TSourceFile(file).readAll()).split(u'\n') : QStringList();
}

TOwner OwnerAt(const QStringList& lines, qsizetype line)
{
    const QString installation = lines.value(line + 1);
    return {lines.value(line), installation.section(u'/', 0, -2), installation.section(u'/', -1)};
}

// Empty when nobody has used the folder yet, and for updates of older programs.
TOwner OwnerOf(const QString& folder)
{
    TOwner owner = OwnerAt(ReadOwnerFile(folder), 0);
    owner.folder = InPresentHome(owner.folder);
    return owner;
}

// An installation over an earlier edition leaves a copy of that one's project.
bool HasReplaced(const TArvConfig& catalogue, const QString& edition)
{
    const QString folder = QFileInfo(catalogue.GetProjectFileName()).path();
    return !edition.isEmpty() && std::ranges::any_of(ListFolder(folder, "*.~wk"), [&](const QString& name) {
        TArvConfig earlier;
        return earlier.OpenProjectFile(folder + u'/' + name) &&
               IsSameEdition(earlier.Read(keys::CatalogueEdition), edition);
    });
}

// The computers that share a user's home may get the next edition one after the other, all in the same place.
bool IsOnNewerComputer(const TOwner& owner, const TArvConfig& catalogue)
{
    return IsNewerEdition(owner.edition, GetCatalogueEdition(catalogue)) &&
           !HasReplaced(catalogue, owner.edition);
}

bool MayTakeOver(const TArvConfig& catalogue, const QString& folder)
{
    if (const TOwner owner = OwnerOf(folder); !owner.folder.isEmpty())
        return owner.IsGone();
    const QString projectFile = ToDiskPath(folder + u'/' + updateProjectName);
    TArvConfig project;
    if (!SafeFileExists(projectFile) || !project.OpenProjectFile(projectFile))
        return true;
    const QString edition = project.Read(keys::CatalogueEdition);
    return IsSameEdition(edition, GetCatalogueEdition(catalogue)) || HasReplaced(catalogue, edition);
}

QString FirstFolder(const TArvConfig& catalogue)
{
    return ToDiskPath(ExcludeTrailingSlash(catalogue.GetUserDataDir()));
}

void NoteOwner(const TArvConfig& catalogue, const QString& folder)
{
    const QStringList lines = ReadOwnerFile(folder);
    const TOwner owner = OwnerFor(catalogue), former = OwnerAt(lines, 0);
    if (former == owner)
        return;
    QStringList removed = lines.mid(firstRemoved);
    if (!former.folder.isEmpty() && former.folder != owner.folder)
        removed += LinesOf(former);
    const QStringList first = {TimeOfEdition(FirstFolder(catalogue), owner.time)};
    WriteTextToFile(OwnerFileIn(folder), (LinesOf(owner) + first + removed).join(u'\n').toUtf8());
}

// The last one doesn't exist yet.
QStringList ListFolders(const QString& base)
{
    QStringList folders = {base};
    while (QFileInfo::exists(folders.last()))
        folders += base + "/Updates" + QString::number(folders.size() + 1);
    return folders;
}

QString FindFolder(const TArvConfig& catalogue)
{
    const QStringList folders = ListFolders(FirstFolder(catalogue));
    const TOwner own = OwnerFor(catalogue);
    const std::function<bool(const QString&)> rules[] = {
        [&](const QString& folder) {
            const TOwner owner = OwnerOf(folder);
            return owner.edition == own.edition && owner.time == own.time &&
                   IsSameFolder(owner.folder, own.folder);
        },
        [&](const QString& folder) {
            const TOwner owner = OwnerOf(folder);
            return owner.folder == own.folder && IsSameEdition(owner.edition, own.edition);
        },
        [&](const QString& folder) {
            const TOwner owner = OwnerOf(folder);
            return owner.folder == own.folder && !IsOnNewerComputer(owner, catalogue);
        },
        [&](const QString& folder) {  // the installation was moved
            const TOwner owner = OwnerOf(folder);
            return owner.edition == own.edition && owner.time == own.time && !owner.HasCatalogue();
        },
        [&](const QString& folder) {  // it lies elsewhere on a new computer
            const TOwner owner = OwnerOf(folder);
            return !own.edition.isEmpty() && IsSameEdition(owner.edition, own.edition) &&
                   !owner.HasCatalogue();
        },
        [&](const QString& folder) { return MayTakeOver(catalogue, folder); }};
    for (const auto& fits : rules)
        if (const auto found = std::ranges::find_if(folders, fits); found != folders.end())
            return *found;
    return folders.last();  // a new one
}

QString ListFileIn(const QString& folder) { return ToDiskPath(folder + "/Updates.cfg"); }

QString FolderOfLastInstallation(const TArvConfig& catalogue, const QString& ownFolder)
{
    QStringList folders = ListFolders(FirstFolder(catalogue));
    folders.removeAll(ownFolder);
    return *std::ranges::max_element(folders, {}, [](const QString& folder) { return OwnerOf(folder).time; });
}

// The next edition may lie beside the last one, or have another identifier. Its user is told what becomes of
// the prices that he has loaded.
void HandOnLoadedPrices(const IArvConfigNat& last, const QString& identifier, const QString& nextFile)
{
    if (!last.Read(keys::PricesWereLoaded))
        return;
    TArvConfigXMLFast nextList(nextFile);
    IArvConfigNat& next = nextList;
    TUpdateGuard batch(next);
    next.Write(keys::PricesWereLoaded, true);
    next.Write(keys::OwnLoadedPrices, last.Read(keys::OwnLoadedPrices));
    next.Write(keys::StampsOfLoadedPrices, last.Read(keys::StampsOfLoadedPrices));
    next.Write(keys::UpdatedCatalogue, {identifier, last.Read(keys::UpdatedCatalogue).value(1)});
    batch.Commit();
}

// The list of the installed updates stands among the user's settings, which several catalogues may share. It
// is that of the first one; the others have a file of their own for it. All this may move with the user's
// home, so the folder is told from that of the settings.
void ChooseList(TArvConfig& catalogue, const QString& folder)
{
    const QDir settings(catalogue.Storage().GetUserConfigDir());
    const QString place = settings.relativeFilePath(folder);
    const QString listed = catalogue.Read(keys::FolderOfInstalledUpdates);
    const QStringList owner = catalogue.Read(keys::UpdatedCatalogue);
    const bool isOfThisCatalogue = owner.isEmpty() || owner.constFirst() == catalogue.GetCatalogIdentifier();
    // A list without its folder, as older programs have left it, tells about the first one of its catalogue.
    if (isOfThisCatalogue && (listed.isEmpty() || !settings.exists(listed)))
        catalogue.Write(keys::FolderOfInstalledUpdates, settings.relativeFilePath(FirstFolder(catalogue)));
    const QString file = ListFileIn(folder);
    const bool hasOwnFile = catalogue.Read(keys::FolderOfInstalledUpdates) != place;
    if (hasOwnFile && !SafeFileExists(file)) {
        const QString lastFile = ListFileIn(FolderOfLastInstallation(catalogue, folder));
        if (SafeFileExists(lastFile) && CanBeParsed(lastFile))
            HandOnLoadedPrices(TArvConfigXMLFast(lastFile), catalogue.GetCatalogIdentifier(), file);
        else if (AreEditionsOfOne({settings.dirName(), catalogue.GetCatalogIdentifier()},
                                  {settings.dirName(), owner.value(0)}))
            HandOnLoadedPrices(catalogue, catalogue.GetCatalogIdentifier(), file);
    }
    if (hasOwnFile && catalogue.Storage().GetFileNameForKey(keys::InstalledUpdates.key) != file &&
        !catalogue.Storage().MountFile(
            {keys::InstalledUpdates.key, keys::InstalledPriceUpdates.key, keys::DateOfPrices.key,
             keys::DatesOfPriceUpdates.key, keys::PricesWereLoaded.key, keys::RowsOfLoadedPrices.key,
             keys::OwnLoadedPrices.key, keys::StampsOfLoadedPrices.key, keys::CatalogueOfInstalledUpdates.key,
             keys::UpdatedCatalogue.key, keys::UpdateIsNew.key, keys::ToldMissingFiles.key,
             keys::PricedParts.key},
            file))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + file);
}

}  // namespace

void ChooseUpdateFolder(TArvConfig& catalogue)
{
    const QString settingsFolder = catalogue.Storage().GetUserConfigDir();
    QDir().mkpath(settingsFolder);
    const TFileLock lock(settingsFolder + "/Updates", std::chrono::seconds(10));  // others may start now too
    const QString folder = FindFolder(catalogue);
    QDir().mkpath(folder);
    NoteOwner(catalogue, folder);
    TUpdateGuard batch(catalogue);  // reads the settings again, where they may just have chosen a list
    ChooseList(catalogue, folder);
    batch.Commit();
    catalogue.SetUpdateDir(folder);
}

// The user may have a new name since a program that has noted no homes.
static QString InRenamedHome(const QString& installation)
{
    const QString home = QDir::homePath();
    const QString homes = QFileInfo(home).path() + u'/';
    if (!installation.startsWith(homes))
        return installation;
    const QString moved = home + installation.mid(installation.indexOf(u'/', homes.size()));
    return QFileInfo::exists(moved) ? moved : installation;
}

// A backup of the last edition may come to a new computer after the next one, with the time when it was
// installed on the old one. Who goes back to an older edition installs it last.
static bool Follows(const TOwner& next, const TOwner& earlier)
{
    return IsNewerEdition(next.edition, earlier.edition) && next.time > earlier.time;
}

// A removed installation may be back from the wastebasket, or another catalogue lies in its place by now.
static bool IsReplaced(const TOwner& removed)
{
    return removed.HasCatalogue() &&
           std::ranges::none_of(ListFolder(removed.folder, "*.nqk"), [&](const QString& name) {
               TArvConfig project;
               if (!project.OpenProjectFile(removed.folder + u'/' + name))
                   return false;
               const TOwner present = OwnerFor(project);
               return present.edition == removed.edition && present.time == removed.time;
           });
}

// In the order in which he has opened them first
static std::vector<TOwner> ListInstallations(const QString& userDataFolder)
{
    std::vector<TOwner> installations;
    const auto add = [&](TOwner owner, bool isRemoved) {
        owner.folder = InRenamedHome(InPresentHome(owner.folder));
        if (!owner.folder.isEmpty() && std::ranges::find(installations, owner) == installations.end() &&
            !(isRemoved && IsReplaced(owner)))
            installations.push_back(owner);
    };
    for (const QString& folder : ListFolders(userDataFolder)) {
        const QStringList lines = ReadOwnerFile(folder);
        for (qsizetype line = firstRemoved; line < lines.size(); line += 2)
            add(OwnerAt(lines, line), true);
        add(OwnerAt(lines, 0), false);
    }
    return installations;
}

QStringList ListInstallationsBefore(const TArvConfig& catalogue,
                                    const std::function<bool(const QString& installation)>& isThisOne)
{
    const TOwner own = OwnerFor(catalogue);
    QStringList installations;
    bool isOpenedBefore = true;
    for (const TOwner& other : ListInstallations(FirstFolder(catalogue))) {
        isOpenedBefore = isOpenedBefore && !isThisOne(other.folder);
        if (isOpenedBefore ? !Follows(other, own) : Follows(own, other))
            installations.prepend(other.folder);
    }
    return installations;
}

QStringList ListInstallationsBefore(const TArvConfig& catalogue)
{
    return ListInstallationsBefore(catalogue, [own = OwnerFor(catalogue).folder](const QString& other) {
        return IsSameFolder(other, own);
    });
}

QStringList ListOpenedInstallations(const TArvConfig& catalogue)
{
    return ListOpenedInstallations(FirstFolder(catalogue));
}

QStringList ListOpenedInstallations(const QString& userDataFolder)
{
    QStringList installations;
    for (const TOwner& owner : ListInstallations(userDataFolder))
        installations += owner.folder;
    return installations;
}
