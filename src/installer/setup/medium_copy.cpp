/*
 * Chooses the files that an installation takes from a medium, looks for damage on it, and hands
 * the files to InstallFile one after the other. TMediumSearch does the searching for all of this
 * and keeps the order in which files were added, so the order of the calls in ListFilesToCopy is
 * the order of installation. FindFaultOfMedium belongs before the copying, as its messages say
 * that nothing has been installed. Paths stay below the medium's folder until CopyFiles cuts that
 * part off and asks TargetOf for the place.
 */
#include "installer/setup/medium_copy.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/cut_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/system/built_in_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/urls.h"
#include "installer/setup/setup_tools.h"
#include "sql/connection.h"

#include <QFileInfo>
#include <QSet>
#include <algorithm>
#include <functional>

namespace {

// Kept by file systems at the top of a disk, often for the administrator alone.
const QStringList foldersOfDisk = {"lost+found", "System Volume Information", "$RECYCLE.BIN",
                                   ".Trash*",    ".Spotlight-V100",           ".fseventsd"};

// Empty for a catalogue on a server, whose tables aren't on the medium.
QString ExtensionOfTables(const TArvConfig& project)
{
    if (project.GetDatabaseType() == "APOLLO")
        return ".DBF";
    return project.IsDatabaseLocal() ? QString(".adt") : QString();
}

// TMediumSearch: files of the medium, each once, without those that are never copied.
class TMediumSearch
{
public:
    // The excluded folders are complete before the first search. Without the target among them, an
    // installation into the medium would find its own copies.
    explicit TMediumSearch(const TInstCfgList& parameters)
        : m_medium(parameters.MediumFolder()),
          m_excludedFolders(parameters.FoldersNotCopied()),
          m_excludedFiles(parameters)
    {
        // The user may install into a folder of the medium.
        if (const QString target = parameters.InstallFolder(); IsInside(m_medium, target))
            m_excludedFolders += target;
        // Masks are resolved to the names that are really there, so ".Trash*" can become
        // ".Trash-1000".
        for (const QString& mask : foldersOfDisk)
            for (const QString& name : ListFolder(m_medium, mask, QDir::Dirs | QDir::Hidden))
                m_excludedFolders += m_medium + u'/' + name;
    }

    // A file that an earlier call has added keeps its earlier place in the order.
    void Add(const QString& folder, const QString& mask, TSearchMode mode)
    {
        for (const QString& path : Search(folder, mask, mode))
            AddFile(path);
    }

    // Other files may begin with the name of a table.
    void AddTables(const QStringList& tables, const QStringList& masks)
    {
        for (const QString& mask : masks)
            for (const QString& path : Search(m_medium, mask, TSearchMode::FullPathsInTree))
                if (TUserTables::IsTableFile(path, tables))
                    AddFile(path);
    }

    // Refers into this object, so whoever needs the list for longer has to copy it.
    const TMediumFiles& Found() const { return m_found; }

    // Leaves out the excluded folders but not the excluded files, so the tests for damage also see
    // files that aren't copied.
    TFoundFiles ListAll() const
    {
        return SearchFiles(m_medium, {}, TSearchMode::FullPathsInTree, m_excludedFolders, {}, true);
    }

    // Among the programs and tables: to open each document would take long on a disc.
    QString FindIncompleteFile(bool hasAll, const QString& extensionOfTables) const
    {
        static const QStringList programs = {"arv",         "svg_painter", "pdf_reader",
                                             "html_reader", "film_reader", "NqUninstall"};
        // Missing files count as a fault only if the caller expects a whole catalogue and this
        // library is there. The tests for cut off and empty files below run in either case.
        if (hasAll && SafeFileExists(m_medium + "/ArvApiDll.so"))  // which the program needs
            if (const QString missing = FindMissingFile(extensionOfTables); !missing.isEmpty())
                return missing;
        for (const QString& folder : {m_medium, m_medium + "/Data"})
            for (const QString& path : SearchFiles(folder, {}, TSearchMode::FullPathsInFolder).files) {
                const QFileInfo file(path);
                // A cut off file is a fault whatever its type; an empty one only if it is a
                // program, a library, a table or a project.
                const bool needsContent = programs.contains(file.fileName()) ||
                                          IsExtensionInList(file.suffix(), {u"SO", u"ADT", u"DBF", u"NQK"});
                if (IsCutOff(path) || (file.size() == 0 && needsContent))
                    return path;
            }
        // A missing keys file is no fault at this point: where it is needed, FindMissingFile has
        // already reported it.
        const QString keys = m_medium + "/keys.json";
        return SafeFileExists(keys) && !IsKeysFileWhole(keys) ? keys : QString();
    }

private:
    QString FindMissingFile(const QString& extensionOfTables) const
    {
        QStringList neededFiles = {"/arv", "/svg_painter", "/pdf_reader", "/keys.json"};
        if (!extensionOfTables.isEmpty())
            neededFiles += "/Data/" + KATALOG + extensionOfTables;
        for (const QString& needed : std::as_const(neededFiles))
            if (!SafeFileExists(m_medium + needed))
                return m_medium + needed;
        // For a catalogue on a server, no tables are expected on the medium.
        if (extensionOfTables.isEmpty())
            return {};
        // The user's tables come with the prices, and may lie in any folder.
        const QString userTables = BEST_H + extensionOfTables;
        const QString usualPlace = m_medium + "/Data/" + userTables;
        // Put off into a function, because searching the whole tree is slow. It runs only if the
        // file isn't at its usual place, and that place is named if the search finds nothing
        // either.
        const auto find = [&] {
            return SearchFiles(m_medium, userTables, TSearchMode::FullPathsInTree, m_excludedFolders);
        };
        return SafeFileExists(usualPlace) || !find().files.isEmpty() ? QString() : usualPlace;
    }

    QStringList Search(const QString& folder, const QString& mask, TSearchMode mode)
    {
        const TFoundFiles found = SearchFiles(folder, mask, mode, m_excludedFolders, {}, true);
        // Collected over all searches, which may overlap, hence the duplicates. CopyFiles reports
        // these folders and lets an update stop for them.
        m_found.unreadableFolders += found.unreadableFolders;
        m_found.unreadableFolders.removeDuplicates();
        return found.files;
    }

    void AddFile(const QString& path)
    {
        // Exclusions are matched against the path relative to the medium: with the medium
        // /media/cd, /media/cd/Data/a.adt is tested as Data/a.adt.
        if (m_excludedFiles.Contains(path.mid(m_medium.size() + 1)) || m_known.contains(path))
            return;
        m_known += path;
        m_found.files += path;
    }

    // Counted on to have no slash at its end, since size() + 1 characters are cut off to get a
    // relative path.
    QString m_medium;
    QStringList m_excludedFolders;
    TExcludedFiles m_excludedFiles;
    QSet<QString> m_known;
    TMediumFiles m_found;
};

// A full disk still takes the names of files. A few empty documents may be as their maker has left them.
QString FindEmptyDocument(const TFoundFiles& found)
{
    QStringList empty = found.emptyFiles;
    empty.removeIf(std::not_fn(IsNeverEmpty));
    const auto documents = std::ranges::count_if(found.files, IsNeverEmpty);
    // One empty document is tolerated, and one more for each full hundred. With 250 documents the
    // limit is 1 + 2 = 3, so the fourth empty one makes it a fault.
    return empty.size() > 1 + documents / 100 ? empty[0] : QString();
}

QString FindDamagedIndex(const TFoundFiles& found)
{
    // The index may lie in any folder. The test that has to look into the file comes last, so
    // empty and cut off ones are settled before.
    for (const QString& path : found.files)
        if (path.endsWith(u'/' + fullTextFileName, Qt::CaseInsensitive) &&
            (found.emptyFiles.contains(path) || IsCutOff(path) || IsDamagedCatalogue(path, {})))
            return path;
    return {};
}

}  // namespace

TMediumFiles ListFilesToCopy(const TInstCfgList& parameters)
{
    TMediumSearch search(parameters);
    const QString medium = parameters.MediumFolder();
    // The uninstaller comes first, so that half an installation can be removed too.
    search.Add(medium, parameters.Value(params::UninstFileName), TSearchMode::FullPathsInFolder);
    // Then what an update can't be without. If that can't be read, nothing else has changed yet.
    const bool onlyData = parameters.IsOn(params::CopyMode);
    search.Add(medium, "Arv.nqk", TSearchMode::FullPathsInFolder);
    // Beside the medium, the whole data folder is copied only for CopyMode; otherwise the program
    // goes on reading it from the medium.
    if (!parameters.IsBesideMedium() || onlyData)
        search.Add(medium + "/Data", {}, TSearchMode::FullPathsInFolder);
    if (!parameters.IsBesideMedium()) {
        // Finds the files added above once more, but AddFile drops them, so they stay in front.
        search.Add(medium, {}, TSearchMode::FullPathsInTree);
        return search.Found();
    }
    // Takes just the files directly in these folders. Their sub-folders have to be listed
    // themselves to be copied.
    for (const QString& folder : onlyData ? parameters.DataFolders() : parameters.ProgramFolders())
        search.Add(folder, {}, TSearchMode::FullPathsInFolder);
    if (onlyData)
        search.Add(medium, "*.nqk", TSearchMode::FullPathsInFolder);
    // The local tables come along even if the rest of the data stays on the medium, from whatever
    // folder they lie in.
    if (!parameters.IsOn(params::IsDovrelInstall))
        search.AddTables(parameters.List(params::LocalTables), parameters.LocalTableMasks());
    return search.Found();
}

std::optional<TMediumFault> FindFaultOfMedium(const TInstCfgList& parameters, const TArvConfig& medium)
{
    const TMediumSearch search(parameters);
    // One walk over the medium serves the tests of names, index and documents.
    const TFoundFiles all = search.ListAll();
    // Comes first, because a damaged name needs other advice than a file that is cut off.
    if (const QString file = all.damagedNames.value(0); !file.isEmpty())
        return TMediumFault{
            "!!Der Name einer Datei ist beschädigt.", file,
            "!!Bitte entpacken Sie die ZIP-Datei des Katalogs mit einem Programm, das Umlaute "
            "und Akzente erhält (zum Beispiel unter Windows), oder kopieren Sie den Katalog "
            "neu. Es wurde nichts installiert."};
    // A set of discs and a Dovrel installation don't have to bring all files, so missing ones are
    // no fault there.
    const bool hasAll = !parameters.IsOn(params::CdSatz) && !parameters.IsOn(params::IsDovrelInstall);
    QString file = search.FindIncompleteFile(hasAll, ExtensionOfTables(medium));
    const QString data = parameters.MediumFolder() + "/Data/";
    // From here on, each test runs only while no fault has been found, and the first one is
    // reported.
    if (file.isEmpty() &&
        IsDamagedCatalogue(data + catalogueFileName, medium.ReadEncryptedString(keys::AdsTablePassword)))
        file = data + catalogueFileName;
    if (file.isEmpty() && IsDamagedCatalogue(data + userTablesFileName, {}))
        file = data + userTablesFileName;
    if (file.isEmpty())
        file = FindDamagedIndex(all);
    if (file.isEmpty())
        file = FindEmptyDocument(all);
    if (!file.isEmpty())
        return TMediumFault{
            "!!Eine Datei des Katalogs ist unvollständig.", file,
            "!!Bitte kopieren Sie den Katalog noch einmal vollständig hierher. Es wurde nichts "
            "installiert."};
    // Not damage, so copying again wouldn't help and the advice is another installation mode. In
    // network mode the server reads the database, so the type doesn't matter.
    if (!parameters.IsNetworkMode() && !TArvDbsNat::IsNativeDatabaseType(medium.GetDatabaseType()))
        return TMediumFault{
            "!!Der Viewer kann die Datenbank dieses Katalogs nur auf einem Server lesen.",
            medium.GetProjectFileName(),
            "!!Bitte wählen Sie die Installationsart \"Netzwerk\". Es wurde nichts installiert."};
    return std::nullopt;
}

QStringList FindMissingDocuments(const TInstCfgList& parameters, const TArvConfig& medium)
{
    const QString folder = parameters.MediumFolder();
    // Composed and upper case: an é stored as e plus accent matches one stored as a single
    // character.
    const auto nameOf = [](const QString& path) {  // as the viewer finds it, in any spelling
        return WideUpperCase(path.normalized(QString::NormalizationForm_C));
    };
    QSet<QString> present;
    for (const QString& path : SearchFiles(folder, {}, TSearchMode::RelativePathsInTree).files)
        present += nameOf(path);
    QStringList missing;
    int count = 0;
    for (const QString& place : ReadDocumentPlaces(folder + "/Data/" + catalogueFileName,
                                                   medium.ReadEncryptedString(keys::AdsTablePassword))) {
        // Places are relative to Doku. "..\a.pdf" becomes "a.pdf" on the medium and counts, while
        // "..\..\a.pdf" becomes "../a.pdf", lies outside and is skipped.
        const QString path = QDir::cleanPath("Doku/" + BackslashesToSlashes(place));
        if (IsHttpUrl(place) || IsAbsolutePath(place) || path.startsWith("../"))
            continue;
        // Web addresses, absolute paths and places outside have been skipped before, so they don't
        // change the share below.
        ++count;
        if (!present.contains(nameOf(path)))
            missing += path;
    }
    // Reported only if more than a quarter is missing. Of 100 documents, 25 missing give 100 > 100
    // and an empty list; 26 give 104 > 100 and all 26 names. Without any documents, 0 > 0 gives an
    // empty list too.
    return missing.size() * 4 > count ? missing : QStringList();
}

TInstallWork::TKind TMediumCopy::Kind() const
{
    return {.isDovrel = m_parameters.IsOn(params::IsDovrelInstall),
            .cleansNewFolders = true,
            .needsControlLibraries = true,
            .abortMessage = "!!Abbruch durch Anwender."};
}

void TMediumCopy::CopyFiles()
{
    const auto [files, unreadableFolders] = ListFilesToCopy(m_parameters);
    for (const QString& folder : unreadableFolders)
        FailToRead(folder);
    if (files.isEmpty())  // somebody has taken out the disc
        Fail(m_parameters.MediumFolder(), "!!Datei nicht gefunden");
    // GiveUp stops an update, whose earlier edition then stays. A first installation goes on with
    // the files that could be found, unless the disk is full.
    if (files.isEmpty() || !unreadableFolders.isEmpty())
        GiveUp();
    // Runs parallel to files: the same index belongs to the same file. All targets are needed at
    // once, because LogComingFiles lists them before the first is written.
    QStringList targets;
    for (const QString& source : files)
        targets += TargetOf(source.mid(m_parameters.MediumFolder().size() + 1));
    NoteMissingDocuments(FindMissingDocuments(m_parameters, m_config));
    if (!IsStopped())
        LogComingFiles(targets);
    // Asked again before each file, since InstallFile can end the work through an abort or a
    // failure.
    for (int i = 0; i < files.size() && !IsStopped(); ++i) {
        const QString& source = files[i];
        const QString& target = targets[i];
        emit FileStarted(ShortenPath(source), ShortenPath(target));
        if (IsExtensionInList(ExtractExtNoDot(source), {u"DBF"}))  // the old indexes of this table
            DeleteMatchingFiles(QFileInfo(target).path(), ExtractFileNameWithoutExt(source, true) + "*.ntx");
        // The copy goes to the place that InstallFile passes in, which needn't be the target yet.
        // The result is handed on, as false means that the copying was stopped.
        InstallFile(target, [&](const TInstallTarget& place) {
            return CopyInstalledFile(source, place, FileProgressEvent());
        });
        // Counts files that failed as well, so the display reaches its end even if some couldn't
        // be copied.
        emit TotalProgress(i + 1, int(files.size()));
    }
}

// When the program stays on the medium, so do the control libraries, and are registered there.
QStringList TMediumCopy::ControlLibraries() const
{
    // The same exclusions apply as for copying, so a library that was left out isn't registered.
    TMediumSearch search(m_parameters);
    search.Add(m_parameters.MediumFolder(), "*.OCX", TSearchMode::FullPathsInTree);
    QStringList libraries = search.Found().files;
    // The search yields places on the medium. They are changed to the installed ones unless the
    // program stays there.
    for (QString& path : libraries)
        if (!m_parameters.IsBesideMedium())
            path = TargetOf(path.mid(m_parameters.MediumFolder().size() + 1));
    return libraries;
}
