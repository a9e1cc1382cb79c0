/*
 * Keeps a mark in each folder of updates that says which installation owns the folder and which
 * ones had it before, and works out from these marks where the user has opened a catalogue. An
 * installation is a folder, an edition and a time; the time recognizes it again after its folder
 * was renamed or moved. NoteOwnerOfUpdates writes the marks, FollowRenamedInstallations corrects
 * the folders in them, and ListInstallations joins them to one list that the public queries
 * filter. Nothing is held in memory, so each query reads the disk again.
 */
#include "database/opened_installations.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/paths.h"
#include "foundation/text/encodings.h"

#include <QFileInfo>
#include <algorithm>
#include <filesystem>

namespace {

QString FirstFolder(const TArvConfig& catalogue)
{
    // Without the slash at its end, since ListFolders appends the names of further folders to it.
    return ToDiskPath(ExcludeTrailingSlash(catalogue.GetUserDataDir()));
}

QString OwnerFileIn(const QString& folder) { return ToDiskPath(folder + "/CATALOGUE.mark"); }

QStringList LinesOf(const TOpenedInstallation& owner)
{
    // OwnerAt takes these two lines apart again, so both must change together.
    return {owner.folder, owner.edition + u'/' + owner.time};
}

// Two lines for the owner, one for when its edition was installed first, then two for each removed
// installation that had the folder before: the user's lists and notes may still lie there.
constexpr qsizetype firstRemoved = 3;

QStringList ReadOwnerFile(const QString& folder)
{
    const QString file = OwnerFileIn(folder);
    return SafeFileExists(file) ? Utf8ToWide(TSourceFile(file).readAll()).split(u'\n') : QStringList();
}

TOpenedInstallation OwnerAt(const QStringList& lines, qsizetype line)
{
    // Lines past the end read as empty, so a missing mark gives an owner with empty fields. Only
    // the last slash separates the time: "A/B/T" is edition "A/B" and time "T".
    const QString installation = lines.value(line + 1);
    return {lines.value(line), installation.section(u'/', 0, -2), installation.section(u'/', -1)};
}

QStringList ListFolders(const QString& base)
{
    // The numbers begin at 2 and end at the first gap: when only base exists, the result is base
    // and base/Updates2. A folder behind a gap is not found.
    QStringList folders = {base};
    while (QFileInfo::exists(folders.last()))
        folders += base + "/Updates" + QString::number(folders.size() + 1);
    return folders;
}

// The user may have a new name since a program that has noted no homes.
QString InRenamedHome(const QString& stored)
{
    const QString installation = InPresentHome(stored);
    const QString home = QDir::homePath();
    const QString homes = QFileInfo(home).path() + u'/';
    if (!installation.startsWith(homes))
        return installation;
    // With the home /home/new, a noted /home/old/ARV becomes /home/new/ARV, but only if that
    // exists; otherwise the noted path stays.
    const QString moved = home + installation.mid(installation.indexOf(u'/', homes.size()));
    return QFileInfo::exists(moved) ? moved : installation;
}

// A backup of the last edition may come to a new computer after the next one, with the time when it was
// installed on the old one. Who goes back to an older edition installs it last.
bool Follows(const TOpenedInstallation& next, const TOpenedInstallation& earlier)
{
    return IsNewerEdition(next.edition, earlier.edition) && next.time > earlier.time;
}

bool HasInstallation(const QString& folder,
                     const std::function<bool(const TOpenedInstallation& present)>& isWanted)
{
    // A project file that can't be opened counts as no match.
    return std::ranges::any_of(ListFolder(folder, "*.nqk"), [&](const QString& name) {
        TArvConfig project;
        return project.OpenProjectFile(folder + u'/' + name) && isWanted(GetInstallation(project));
    });
}

// Another catalogue may lie in its place by now.
bool IsStillThere(const TOpenedInstallation& installation)
{
    // The folder is not compared, since the noted path may be spelled differently from the
    // canonical one.
    return HasInstallation(installation.folder, [&](const TOpenedInstallation& present) {
        return present.edition == installation.edition && present.time == installation.time;
    });
}

// The time of its installation stays the same. What was opened from a disc has none.
bool IsOwnerMoved(const QStringList& lines)
{
    // After a move from /a to /b, NoteOwnerOfUpdates has put /b into the owner's lines and /a
    // among the removed ones, both with the same time. That pair is what is looked for here.
    const QString time = OwnerAt(lines, 0).time;
    for (qsizetype line = firstRemoved; line < lines.size(); line += 2)
        if (!time.isEmpty() && OwnerAt(lines, line).time == time)
            return true;
    return false;
}

// In the order in which he has opened them first
std::vector<TOpenedInstallation> ListInstallations(const QString& userDataFolder)
{
    std::vector<TOpenedInstallation> installations;
    // A removed one may be back from the wastebasket.
    const auto add = [&](TOpenedInstallation owner, bool isRemoved) {
        owner.folder = InRenamedHome(owner.folder);
        // A removed one is dropped when another catalogue has taken its folder, but stays when the
        // folder holds none, because ListInstallationsBefore wants those that are gone.
        if (!owner.folder.isEmpty() && std::ranges::find(installations, owner) == installations.end() &&
            !(isRemoved && owner.HasCatalogue() && !IsStillThere(owner)))
            installations.push_back(owner);
    };
    // The removed ones had the folder before its owner, so they are added first.
    // ListInstallationsBefore depends on this order.
    for (const QString& folder : ListFolders(userDataFolder)) {
        const QStringList lines = ReadOwnerFile(folder);
        for (qsizetype line = firstRemoved; line < lines.size(); line += 2)
            add(OwnerAt(lines, line), true);
        add(OwnerAt(lines, 0), false);
    }
    return installations;
}

QStringList ListFoldersOfAllEditions(const TArvConfig& catalogue)
{
    QStringList folders = ListFolders(FirstFolder(catalogue));
    for (const TEditionData& edition :
         ListDataOfOtherEditions(catalogue.Storage().GetUserConfigDir(), catalogue.GetCatalogIdentifier()))
        folders += ListFolders(edition.folder);
    return folders;
}

// Where an installation has replaced another one, the user's lists and notes have stayed. Where it has come
// into a new folder of the same name, they have gone with the old one, which may still be in the wastebasket.
QStringList FollowRenamedInstallations(QStringList lines, const TOpenedInstallation& own,
                                       const std::function<bool()>& isFolderNew)
{
    for (qsizetype line = 0; line < lines.size(); line = std::max(line + 2, firstRemoved)) {
        TOpenedInstallation former = OwnerAt(lines, line);
        former.folder = InRenamedHome(former.folder);
        // Without a time there is nothing to search for, and an entry with our own time is this
        // installation itself.
        if (former.time.isEmpty() || former.time == own.time)
            continue;
        const bool isOccupied = QFileInfo::exists(former.folder);
        const bool isOwner = line == 0;
        // A missing folder counts as renamed unless it may just be away. The owner's folder, if it
        // exists, counts only when this installation lies in it and has come into a new one;
        // isFolderNew is not asked before that. A removed one counts when another catalogue lies
        // in its place.
        const bool isElsewhere = !isOccupied ? !MayBeAway(former.folder)
                                 : isOwner   ? IsSameFolder(former.folder, own.folder) && isFolderNew()
                                             : former.HasCatalogue() && !IsStillThere(former);
        const QString renamed = isElsewhere ? FindRenamedFolder(former.folder, former.time) : QString();
        // Only the folder is replaced; edition and time in the next line stay valid. An owner that
        // isn't found is also noted among the removed ones, and IsOwnerMoved keeps the next call
        // from adding it again.
        if (!renamed.isEmpty())
            lines[line] = renamed;
        else if (isElsewhere && isOwner && isOccupied && !IsOwnerMoved(lines))
            lines += LinesOf(former);
    }
    return lines;
}

}  // namespace

bool TOpenedInstallation::HasCatalogue() const { return !ListFolder(folder, "*.nqk").isEmpty(); }

bool TOpenedInstallation::IsGone() const { return !HasCatalogue() && !MayBeAway(folder + "/ARV.NQK"); }

TOpenedInstallation GetInstallation(const TArvConfig& catalogue)
{
    return {InPresentHome(QFileInfo(catalogue.GetProjectFileName()).canonicalPath()),
            GetCatalogueEdition(catalogue), catalogue.Read(keys::InstallationTime)};
}

bool IsSameFolder(const QString& a, const QString& b)
{
    std::error_code isMissing;
    // Links and mounts make different paths lead to one folder, which equivalent() recognizes.
    // When it fails, as for a missing folder, the two count as different.
    return a == b || std::filesystem::equivalent(a.toStdString(), b.toStdString(), isMissing);
}

QStringList ListUpdateFolders(const TArvConfig& catalogue) { return ListFolders(FirstFolder(catalogue)); }

TOpenedInstallation GetOwnerOfUpdates(const QString& folder)
{
    TOpenedInstallation owner = OwnerAt(ReadOwnerFile(folder), 0);
    owner.folder = InPresentHome(owner.folder);
    return owner;
}

void NoteOwnerOfUpdates(const TArvConfig& catalogue, const QString& folder)
{
    const QStringList lines = ReadOwnerFile(folder);
    const TOpenedInstallation owner = GetInstallation(catalogue), former = OwnerAt(lines, 0);
    if (former == owner)
        return;
    QStringList removed = lines.mid(firstRemoved);
    // A former owner in the same folder has been replaced there, so it is not kept as a removed
    // one.
    if (!former.folder.isEmpty() && former.folder != owner.folder)
        removed += LinesOf(former);
    const QStringList first = {TimeOfEdition(FirstFolder(catalogue), owner.edition, owner.time)};
    WriteTextToFile(OwnerFileIn(folder), (LinesOf(owner) + first + removed).join(u'\n').toUtf8());
}

// A safety copy of it has not been used since.
QString FindRenamedFolder(const QString& formerFolder, const QString& time)
{
    const QString place = QFileInfo(formerFolder).path();
    QStringList folders;
    // Only folders directly beside the former one are searched, so one that was moved elsewhere is
    // not found.
    for (const QString& name : ListFolder(place, "*", QDir::Dirs | QDir::NoDotAndDotDot))
        if (const QString folder = place + u'/' + name;
            HasInstallation(folder, [&](const TOpenedInstallation& present) { return present.time == time; }))
            folders += folder;
    // Among several copies with the same time, the one whose LOCAL was changed last wins.
    const auto lastUsed = std::ranges::max_element(
        folders, {}, [](const QString& folder) { return QFileInfo(folder + "/LOCAL").lastModified(); });
    return lastUsed == folders.end() ? QString() : *lastUsed;
}

void FollowRenamedInstallations(const TArvConfig& catalogue, const std::function<bool()>& isFolderNew)
{
    const TOpenedInstallation own = GetInstallation(catalogue);
    for (const QString& folder : ListFoldersOfAllEditions(catalogue)) {
        const QStringList noted = ReadOwnerFile(folder);
        const QStringList present = FollowRenamedInstallations(noted, own, isFolderNew);
        // Marks without a change are not written again.
        if (present != noted)
            WriteTextToFile(OwnerFileIn(folder), present.join(u'\n').toUtf8());
    }
}

QStringList ListInstallationsBefore(const TArvConfig& catalogue,
                                    const std::function<bool(const QString& installation)>& isThisOne)
{
    const TOpenedInstallation own = GetInstallation(catalogue);
    QStringList installations;
    bool isOpenedBefore = true;
    for (const TOpenedInstallation& other : ListInstallations(FirstFolder(catalogue))) {
        isOpenedBefore = isOpenedBefore && !isThisOne(other.folder);
        // Say editions 1, 2 and 3 were installed and opened in this order, and this is 2. Then 1
        // is listed, as it doesn't follow 2, and 3 is not, unless it is gone. If this one was
        // never opened, all others count as opened before it.
        if ((isOpenedBefore ? !Follows(other, own) : Follows(own, other)) || other.IsGone())
            installations.prepend(other.folder);
    }
    return installations;
}

QStringList ListInstallationsBefore(const TArvConfig& catalogue)
{
    return ListInstallationsBefore(catalogue, [own = GetInstallation(catalogue).folder](
                                                  const QString& other) { return IsSameFolder(other, own); });
}

QStringList ListOpenedInstallations(const TArvConfig& catalogue)
{
    return ListOpenedInstallations(FirstFolder(catalogue));
}

QStringList ListOpenedInstallations(const QString& userDataFolder)
{
    QStringList installations;
    // A folder can occur twice, since ListInstallations drops only entries that agree in edition
    // and time too.
    for (const TOpenedInstallation& owner : ListInstallations(userDataFolder))
        installations += owner.folder;
    return installations;
}

bool IsEditionRemoved(const QString& userDataFolder)
{
    // Also true when no installation is noted at all. One without a time counts as removed even if
    // its folder is there.
    return std::ranges::all_of(ListInstallations(userDataFolder), [](const TOpenedInstallation& owner) {
        return owner.time.isEmpty() || owner.IsGone();
    });
}

QStringList ListMovedInstallations(const TArvConfig& catalogue)
{
    QStringList installations;
    for (const QString& folder : ListFoldersOfAllEditions(catalogue)) {
        const QStringList lines = ReadOwnerFile(folder);
        TOpenedInstallation owner = OwnerAt(lines, 0);
        owner.folder = InRenamedHome(owner.folder);
        // The second test leaves out an owner whose folder now holds another catalogue.
        if (IsOwnerMoved(lines) && IsStillThere(owner))
            installations += owner.folder;
    }
    return installations;
}
