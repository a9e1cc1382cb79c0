/*
 * Builds a whole demo catalogue in one folder from the sample files: project settings, database,
 * documents, price files and updates. BuildDemoCatalogue first removes the project files of an
 * earlier build, then fills one plain project, and makes each further project from a copy of its
 * file with other settings on top. The plain project is sealed at the very end, so a build that
 * breaks off leaves it without a seal. What fails on the way ends the build with an NqException.
 */
#include "builder/demo_catalogue.h"

#include "builder/steps.h"
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "drivers/drivers.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "search/document_index.h"
#include "sql/driver_registry.h"

#include <QDir>

namespace {

constexpr int dataVersion = 41;
const QString plainProject = "ARV";
const QString demoIdentifier = "DEMO";
const QString securitySection = "Security";
const QString sealKey = "Security\\Pruefsumme";

void Open(TArvConfig& config, const QString& fileName)
{
    if (!config.OpenProjectFile(fileName))
        throw NqException("Could not open " + fileName);
}

// Until the new ones are sealed, no viewer opens what is half built.
void RemoveProjectFiles(const QDir& folder)
{
    // QDir compares name filters without regard to case, so this finds "ARV.NQK" as well as
    // "*.nqk". A folder with other contents but no project file is refused; a new or empty one
    // passes.
    const QFileInfoList files = folder.entryInfoList({"*.nqk"}, QDir::Files);
    if (files.isEmpty() && !folder.isEmpty())
        throw NqException(folder.path() + " holds other files, which are left as they are.");
    // All files are looked at before the first is deleted, so that a foreign project stops the
    // build with the folder unchanged.
    for (const QFileInfo& file : files) {
        TArvConfig config;
        Open(config, file.filePath());
        if (config.GetCatalogIdentifier() != demoIdentifier)
            throw NqException(file.filePath() + " belongs to another catalogue, which is left as it is.");
    }
    // Asks for the test projects too, whatever is built now, so that those of an earlier build for
    // tests do not stay behind. A demo project without settings among the samples is kept.
    const QStringList own = TSamples(true).FilesIn("settings");
    for (const QFileInfo& file : files)
        if (own.contains(file.completeBaseName() + ".tsv") && !ForceDeleteFile(file.filePath(), true))
            throw NqException("Could not replace " + file.filePath());
}

// The catalogue is of January 2026, older than its updates.
const QDateTime dateOfCatalogue({2026, 1, 15}, {12, 0});

// With stamps of today, the order lists would pass for ones that somebody works on.
void DateRows(TArvDbs& dbs, const QStringList& tables)
{
    for (const QString& table : tables)
        if (!IsUserDataTable(table) || table == PREISE || table == BESTELL)
            dbs.GetDataBase().CreateAbfrageSqlString(
                "update " + table + " set t_stamp = '" + DateTimeToHexStamp(dateOfCatalogue) + u'\'', {});
}

void BuildDatabase(const TSamples& samples, TArvConfig& config, const TDemoOptions& options)
{
    if (!FindDriver(config.GetDatabaseType()))
        RegisterDrivers();
    TArvDbs dbs(config);
    dbs.SetConnected(true);
    if (!dbs.IsConnected())
        throw NqException("Could not open the database of " + config.GetProjectFileName());

    const auto description = config.GetDataBaseDescription();
    QStringList keptTables;
    QStringList newTables;
    for (const TArvDataBaseTable& table : description->tables) {
        // A table of the user is kept if it exists and no reset was asked for. The prices count as
        // the catalogue's own here and are always made anew.
        const bool isUsers = IsUserDataTable(table.Name()) && table.Name() != PREISE;
        (isUsers && !options.resetsUserData && dbs.TableExists(table.Name()) ? keptTables : newTables) +=
            table.Name();
    }
    TArvTransaction transaction(dbs, newTables);
    dbs.CreateTables(*description, newTables);
    FillTables(samples, dbs, keptTables);
    FillPool(samples, dbs);
    DateRows(dbs, newTables);
    transaction.Commit();
    // The documents need the filled tables, since the parts lists printed in them and the names of
    // the drawings are read from there. The index comes after them because it is made from the
    // written files.
    WriteDocuments(samples, dbs);
    // The samples for tests contain broken documents on purpose, so problems with them do not end
    // the build.
    if (const QStringList problems = IndexDocuments(dbs); !problems.isEmpty() && !options.forTests)
        throw NqException(problems.join(u'\n'));
}

// For the user to load. Without the byte-order mark, a text file counts as Windows-1252.
void WritePriceFiles(const TSamples& samples, const QDir& folder)
{
    for (const QString& name : samples.FilesIn("prices"))
        WriteTextToFile(folder.filePath("Preise/" + name), "\xEF\xBB\xBF" + samples.Read("prices/" + name));
}

void DateCatalogue(const QDir& folder)
{
    // Has to follow the filling of the tables, as each write would set the time anew. Qt sets file
    // times only on an open file.
    QFile file(folder.filePath("Data/KATALOG.adt"));
    if (!file.open(QFile::ReadWrite) || !file.setFileTime(dateOfCatalogue, QFile::FileModificationTime))
        throw NqException("Could not date " + file.fileName());
}

void PresetLanguages(TArvConfig& config, const QString& language)
{
    config.Write(keys::InstallLanguage, language);
    config.SetViewerLanguage(language);
    config.SetDatabaseLanguage(language);
    // A language without documents falls back to "EN" here, while the texts of viewer and database
    // still follow the wish.
    config.SetDocumentLanguage(config.GetDocumentLanguages().contains(language) ? language : QString("EN"));
}

void Seal(TArvConfig& config)
{
    // A seal that is already there stays as it is, so this must come after the last change to the
    // settings.
    if (!config.KeyExists(sealKey) && !config.WriteChecksum(securitySection, sealKey))
        throw NqException("Could not seal " + config.GetProjectFileName());
    const QFileInfo file(config.GetProjectFileName());
    QFile::remove(file.dir().filePath(file.completeBaseName() + ".~nqk"));  // the backup, which has no seal
}

}  // namespace

QString BuildDemoCatalogue(const QString& folderName, const TDemoOptions& options)
{
    const QDir folder(QDir(folderName).absolutePath());
    if (!folder.mkpath("."))
        throw NqException("Could not make the folder " + folder.path());
    RemoveProjectFiles(folder);

    const TSamples samples(options.forTests);
    const QString plainFile = folder.filePath(plainProject + ".NQK");
    TArvConfig config;
    Open(config, plainFile);
    ApplySettings(samples, plainProject, config);
    config.SetDataVersion(dataVersion);
    DescribeCatalogue(samples, config);
    // Before BuildDatabase, because WriteDocuments reads this key to decide whether the files are
    // enciphered.
    if (options.isEnciphered)
        config.WriteEncryptedString(keys::AdsTablePassword, "Laufrad", 0);
    BuildDatabase(samples, config, options);
    DateCatalogue(folder);
    WritePriceFiles(samples, folder);
    WriteUpdates(samples, config, folder.filePath("Updates"));
    if (!options.language.isEmpty())
        PresetLanguages(config, options.language);

    for (const QString& file : samples.FilesIn("settings")) {
        // "ARV.tsv" gives "ARV", the plain project, which is finished already.
        const QString project = file.section(u'.', 0, 0);
        if (project == plainProject)
            continue;
        const QString fileName = folder.filePath(project + ".nqk");
        CopyFileIfChanged(plainFile, fileName);
        TArvConfig other;
        Open(other, fileName);
        ApplySettings(samples, project, other);
        Seal(other);
    }
    // Only after the copies are made: a seal in the plain file would be copied along, and Seal
    // would then leave it in projects whose settings differ.
    Seal(config);
    return plainFile;
}
