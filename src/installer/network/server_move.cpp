#include "installer/network/server_move.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/transfer/copy_history.h"
#include "database/transfer/table_conversion.h"
#include "database/transfer/table_files.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"
#include "installer/setup/setup_tools.h"
#include "sql/stored_login.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <algorithm>

namespace {

const QString wasStopped = "!!Fehler oder Abbruch durch Benutzer";
const QString isInUse = "!!Datei wird evt. von einem anderen Programm benutzt.";

// What the database says about the tables that a new catalogue leaves there
TArvRecords ReadKeyValuesAbout(const QStringList& keptTables, TArvDbs& server)
{
    TArvRecords values;
    if (keptTables.isEmpty() || !server.TableExists(KEYVALUE))
        return values;
    const bool keepsPrices = keptTables.contains(PREISE);
    for (const TArvRecord& row : server.ReadAllRecords(KEYVALUE)) {
        const QString key = row.GetValue(KEYVALUE::KV_KEY);
        const bool isAboutPrices = key == keys::LastPriceUpdate || key == keys::DateOfLastPrices ||
                                   key.startsWith(keys::LoadedPrices) || key.startsWith(keys::PriceLists);
        if (key.startsWith(userTablesIdentifier) || (keepsPrices && isAboutPrices))
            values.Add(row);
    }
    return values;
}

// What each site has sent may be thousands of rows.
void WriteKeyValues(TArvDbs& server, const TArvRecords& values)
{
    if (!server.TableExists(KEYVALUE))
        return;
    const auto keyOf = [](const TArvRecord& row) { return row.GetValue(KEYVALUE::KV_KEY); };
    QSet<QString> replaced = {userTablesIdentifier};
    for (const TArvRecord& row : values)
        replaced += keyOf(row);
    TArvTransaction transaction(server);
    for (const TArvRecord& row : server.ReadAllRecords(KEYVALUE))
        if (replaced.contains(keyOf(row)))
            server.DeleteRecords(KEYVALUE, {{KEYVALUE::KV_KEY, keyOf(row)}});
    InsertKeyValues(server, values);
    transaction.Commit();
}

// Texts may be left of tables that the catalogue no longer has. The server doesn't get them.
void DeleteLeftTexts(TArvDbs& dbs)
{
    QStringList missingTables;
    for (const TArvDataBaseTable& table : dbs.GetConfig().GetDataBaseDescription()->tables)
        if (!dbs.TableExists(table.Name()))
            missingTables += table.Name();
    dbs.DeleteTextsOfTables(missingTables);
}

void CopyServerSettings(const TArvConfig& source, TArvConfig& target)
{
    const QString type = source.GetDatabaseType();
    TUpdateGuard update(target);
    target.CopyKeyFrom(source, "DATABASE\\" + type);
    target.Write(keys::DatabaseType, type);
    target.Write(keys::CreateOnDelete, source.Read(keys::CreateOnDelete));
    target.CopyKeyFrom(source, keys::WithUpdatePassword.key);
    target.CopyKeyFrom(source, keys::UpdatePassword);
    update.Commit();
}

}  // namespace

TServerMove::TServerMove(TInstCfgList& parameters, const std::optional<TLogin>& login)
    : ExportFolder(parameters.InInstallFolder("DBExport")),
      m_parameters(parameters),
      m_formerLogin(login),
      m_project(parameters.InInstallFolder("Arv.nqk")),
      m_serverProject(parameters.InInstallFolder("Arv_Net.nqk")),
      m_localProject(m_project),
      m_userFile(parameters.InInstallFolder("LOCAL/" + userTablesFileName))
{
    if (login)
        dbs.SetLogin(*login);
}

TServerMove::~TServerMove()
{
    dbs.SetConnected(false);
    config.Storage().CloseFiles();
    // Deletes the further project files and their backups: they may hold a login.
    for (const QString& name : ListFolder(m_parameters.InstallFolder(), "Arv_Net.*"))
        QFile::remove(m_parameters.InInstallFolder(name));
}

bool TServerMove::Fail(const QString& object, const QString& message)
{
    m_parameters.SetFlag(params::InstError, true);
    try {
        TArvConfigXML log(m_parameters.InstallLogFile());
        TInstallFailures failures;
        failures.Read(log);
        failures.Add(object, message);
        failures.Write(log);
    } catch (const NqException& error) {
        LogFailure(error);
    }
    return false;
}

bool TServerMove::Attempt(const std::function<bool()>& step)
{
    try {
        return step();
    } catch (const NqException& error) {
        return Fail({}, error.Text());
    }
}

void TServerMove::OpenProject(const QString& fileName)
{
    dbs.SetConnected(false);
    if (!config.OpenProjectFile(fileName))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + fileName);
}

bool TServerMove::KeepViewersOut()
{
    m_installation.emplace(m_parameters.InstallFolder(), LoginToFormerServer());
    return m_installation->LockCatalogueWhenClosed(m_localProject) ||
           Fail(m_parameters.InInstallFolder("DATA/" + catalogueFileName), isInUse);
}

bool TServerMove::OpenServerProject()
{
    return Attempt([&] {
        if (!KeepViewersOut())
            return false;
        WaitOnFormerServer();
        m_installation.reset();  // the export opens it as a viewer does
        try {
            CopyInstalledFile(m_localProject, m_serverProject);
        } catch (const NqException& error) {
            LogFailure(error);
            return Fail(m_project, "!!Datei kann nicht kopiert werden");
        }
        OpenProject(m_serverProject);
        if (TArvConfig former; OpenFormerProject(former))
            CopyServerSettings(former, config);
        return true;
    });
}

bool TServerMove::OpenFormerProject(TArvConfig& former) const
{
    return IsOnServer(m_parameters.Value(params::FormerProject), former) &&
           TArvDbs::IsNativeDatabaseType(former.GetDatabaseType());  // others open only in earlier viewers
}

void TServerMove::ConnectTo(TArvDbs& former) const
{
    const TArvConfig& project = former.GetConfig();
    const std::optional<TLogin> stored = ReadLoginInfo(project, project.GetDatabaseType());
    // The password may have been changed since the login was stored.
    former.GetDataBase().Connect(dbs.IsConnected() ? dbs.GetLogin() : stored.value_or(dbs.GetLogin()), false);
}

// Also the one for the new server, if that is the same.
std::optional<TLogin> TServerMove::LoginToFormerServer() const
{
    TArvConfig former;
    if (m_formerLogin || dbs.GetLogin().user.isEmpty() || !OpenFormerProject(former))
        return m_formerLogin;
    return PlaceOnServer(former) == PlaceOnServer(config) ? std::optional(dbs.GetLogin()) : std::nullopt;
}

// An earlier move may have ended while it replaced the tables there.
bool TServerMove::HasCatalogue(TArvConfig& former) const
{
    try {
        TArvDbs server(former);
        ConnectTo(server);
        return server.TableExists(KATALOG) && !server.IsTableEmpty(KATALOG);
    } catch (const NqException& error) {  // it doesn't answer at the moment
        LogFailure(error);
        return true;
    }
}

// After an attempt that has failed, the user may have written notes here. The next installation takes those
// of the server in their place.
bool TServerMove::SendOwnRows()
{
    const TFormerProject former = ReadFormerProject(TArvConfigXML(m_parameters.InstallLogFile()), m_userFile);
    if (!former.isCopyChanged)
        return true;
    try {
        TUserTables(m_parameters.InstallFolder(), LoginToFormerServer())
            .SendNewRows(m_project, former.fileName);
        return true;
    } catch (const NqException& error) {  // it doesn't answer at the moment
        LogFailure(error);
        return false;
    }
}

// False when there is none that still has its catalogue.
bool TServerMove::UseFormerServer()
{
    TArvConfig former;
    if (IsOnServer(m_project) || !OpenFormerProject(former) || !HasCatalogue(former) || !SendOwnRows())
        return false;
    CopyInstalledFile(m_parameters.Value(params::FormerProject), m_serverProject);
    ReplaceProject();
    return true;
}

void TServerMove::ReturnToServer()
{
    Attempt([&] {
        UseFormerServer();
        return true;
    });
}

// The user may take his time in the wizard. Were the installer killed there, nobody would notice that he
// works on a copy, without the notes of the others.
void TServerMove::WaitOnFormerServer()
{
    const QString copy = m_parameters.InInstallFolder("Arv_Net.~wk");
    CopyInstalledFile(m_project, copy);
    if (UseFormerServer())
        m_localProject = copy;
}

// Viewers of the earlier edition have gone on writing on its server while the files were copied and the
// wizard was open. After an attempt that has failed, the user may have written here as well.
bool TServerMove::SaveUserTablesAgain()
{
    TArvConfigXML log(m_parameters.InstallLogFile());
    if (ReadFormerProject(log, m_userFile).fileName.isEmpty())
        return true;
    if (!KeepViewersOut())
        return false;
    const TFormerProject former = ReadFormerProject(log, m_userFile);  // written until the viewer was closed
    {
        const auto prompt = TUserPrompts::Current().StartProgress(
            TranslateText("!!Lokale Tabellen werden gesichert."), false);
        QString saved;
        try {
            if (former.isCopyChanged)
                m_installation->SendNewRows(m_localProject, former.fileName);
            m_installation->ReadLocalAttachments(m_localProject, ShowIn(*prompt));
            saved = m_installation->BackupUserTables(former.fileName, ShowIn(*prompt));
        } catch (const NqException& error) {  // the server doesn't answer any more, so the first copy counts
            LogFailure(error);
        }
        if (!saved.isEmpty()) {
            m_installation->RestoreUserTables(m_localProject, saved, ShowIn(*prompt));
            if (former.isCopyChanged)
                m_installation->PutUserFileAside(ToNativePath(m_parameters.Value(params::BackupPath)));
            m_installation->ReplaceUserFile();
            NoteFormerProject(log, former.fileName, m_userFile, true);
        }
    }
    m_installation.reset();
    return true;
}

bool TServerMove::Export(const TExport& exportAll)
{
    return Attempt([&] {
        if (!SaveUserTablesAgain())
            return false;
        if (TrimWide(ExportFolder).isEmpty() || !QDir().mkpath(ExportFolder))
            return Fail(ExportFolder, "!!Verzeichnis konnte nicht angelegt werden");
        OpenProject(m_localProject);
        if (ExportFolder == m_parameters.InInstallFolder("DBExport"))
            DeleteTableFiles(*config.GetDataBaseDescription(), ExportFolder);  // those of a failed attempt
        else if (!MakeRoomForExport(*config.GetDataBaseDescription(), ExportFolder))
            return Fail({}, wasStopped);
        m_exportMark.emplace(*config.GetDataBaseDescription(), ExportFolder);
        dbs.SetConnected(true);
        if (!dbs.IsConnected())
            return Fail({}, wasStopped);
        if (config.IsDatabaseLocal())  // tables of an older type aren't used again
            for (const QString& table : {NOTIZ, BEST_H, BESTELL})  // as the viewer does when it starts
                ConvertTable(dbs, table, false);
        NoteInstallation(dbs);
        DeleteLeftTexts(dbs);  // they would count, and be missed on the server
        m_attachments = ListStoredAttachments(dbs);
        m_userFileDate = QFileInfo(m_userFile).lastModified();
        const std::optional<TRowCounts> counts = exportAll(ExportFolder);
        dbs.SetConnected(false);
        m_rowCounts = counts.value_or(TRowCounts());
        return counts.has_value() || Fail({}, wasStopped);
    });
}

bool TServerMove::Import(const TImport& importAll)
{
    return Attempt([&] {
        if (!KeepViewersOut())
            return false;
        // Somebody has written notes or orders meanwhile, which the server would not get.
        if (QFileInfo(m_userFile).lastModified() != m_userFileDate)
            return Fail(m_userFile, isInUse);
        OpenProject(m_serverProject);
        dbs.SetConnected(true);
        if (!dbs.IsConnected())
            return Fail({}, wasStopped);
        if (!MayReplaceCatalogue(dbs, agreedCatalogue))
            return FailToReplace();
        CheckAttachmentSizes(m_attachments, dbs.GetDataBase().GetMaxBlobSize());
        // Other sites may have this edition there already, with newer prices and updates.
        bool isThere = HoldsThisEdition(dbs) && IsWhole();
        if (!isThere) {
            if (!LogInToReplaceCatalogue(dbs, agreedCatalogue))
                return FailToReplace();
            isThere = HoldsThisEdition(dbs) && IsWhole();
        }
        const QStringList keptTables = ListTablesToKeep(dbs);
        if (!isThere && !ReplaceCatalogue(importAll, keptTables))
            return false;
        if (keptTables.isEmpty()) {
            m_installation->NoteImportedRows(m_localProject, dbs);
        } else {
            const auto prompt = TUserPrompts::Current().StartProgress(
                TranslateText("!!Notizen und Bestelllisten werden auf den Server gebracht."), false);
            config.Write(keys::MovedOrderLists,
                         m_installation->SendNewRows(m_localProject, dbs, ShowIn(*prompt)));
        }
        ReplaceProject();
        DeleteLocalFiles();
        return true;
    });
}

bool TServerMove::FailToReplace()
{
    return Fail({}, dbs.IsConnected() && HoldsNewerEdition(dbs) ? newerEditionStays : wasStopped);
}

bool TServerMove::ReplaceCatalogue(const TImport& importAll, const QStringList& keptTables)
{
    for (const QString& table : keptTables)
        m_rowCounts.erase(table);
    const TArvRecords keptValues = ReadKeyValuesAbout(keptTables, dbs);
    if (!importAll(ExportFolder, config.GetDataVersion(), keptTables))
        return Fail({}, wasStopped);
    dbs.SetConnected(true);
    if (!dbs.IsConnected())
        return Fail({}, wasStopped);
    WriteKeyValues(dbs, keptValues);
    if (HaveAllRowsArrived())
        return true;
    dbs.WriteKeyValue(keys::CatalogueEdition.key, {});  // so that the next attempt replaces it again
    return false;
}

// False when tables are missing, or rows that no update can have deleted. Prices and the user's own tables
// may have fewer than the catalogue brings.
bool TServerMove::IsWhole()
{
    const bool isUpdated = !dbs.ReadKeyValue(keys::LastDataUpdate).isEmpty();
    return std::ranges::all_of(m_rowCounts, [&](const auto& exported) {
        const auto& [table, count] = exported;
        if (!dbs.TableExists(table))
            return false;
        if (count == 0 || QStringList{NOTIZ, BEST_H, BESTELL, KEYVALUE}.contains(table))
            return true;
        return isUpdated || table == PREISE ? !dbs.IsTableEmpty(table)
                                            : dbs.GetTableRecordCount(table) >= count;
    });
}

bool TServerMove::HaveAllRowsArrived()
{
    for (const auto& [table, exported] : m_rowCounts) {
        const int arrived = exported > 0 ? dbs.GetTableRecordCount(table) : 0;
        if (arrived < exported)
            return Fail(WideFormat("%s: %d / %d", {table, arrived, exported}),
                        "!!Es sind nicht alle Datensätze angekommen.");
    }
    return true;
}

// The installed project moves last. While it is local, the next installation repeats the move, and sends the
// notes that are written here.
void TServerMove::ReplaceProject()
{
    OpenProject(m_serverProject);
    MoveOtherProjects();
    config.Storage().CloseFiles();
    SyncToDisk(m_serverProject);
    if (const int error = RenameOver(m_serverProject, m_project))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht geschrieben werden"), {m_project}) +
                          ": " + qt_error_string(error));
    SyncToDisk(m_project);
    OpenProject(m_project);
}

// A catalogue may have more projects, one with quotes for example. Those that read the same local files
// follow it to the server.
void TServerMove::MoveOtherProjects()
{
    for (const QString& name : ListFolder(m_parameters.InstallFolder(), "*.nqk")) {
        const QString fileName = m_parameters.InInstallFolder(name);
        TArvConfig project;
        if (fileName == m_project || fileName == m_serverProject || !project.OpenProjectFile(fileName))
            continue;
        const bool readsSameFiles = project.IsDatabaseLocal() && project.Read(keys::AdsTableDataFolder) ==
                                                                     config.Read(keys::AdsTableDataFolder);
        if (!readsSameFiles && !m_otherProjects.contains(name))
            continue;
        if (!m_otherProjects.contains(name))
            m_otherProjects += name;
        CopyServerSettings(config, project);
        project.Write(keys::DataVersion, config.Read(keys::DataVersion));
        project.Write(keys::MovedOrderLists, config.Read(keys::MovedOrderLists));
        SyncToDisk(fileName);
    }
}

// Deletes the local tables. The user's own notes and orders also stay here, in a file of their own.
void TServerMove::DeleteLocalFiles()
{
    const QString folder = m_parameters.InInstallFolder("DATA");
    for (const QString& mask : QStringList{"*.adt", "*.adi", "*.adm"})
        for (const QString& name : ListFolder(folder, mask))
            if (name != userTablesFileName)
                ForceDeleteFile(folder + u'/' + name, true);
    DeleteTableFiles(*config.GetDataBaseDescription(), ExportFolder);
    QDir().rmdir(m_parameters.InInstallFolder("DBExport"));  // unless the user has files there
}

bool HasEditionOnServer(const TInstCfgList& parameters, const TArvConfig& medium)
{
    const QTemporaryDir folder(GetWritableTempDir() + "/server");
    const QString fileName = folder.filePath("project.nqk");
    const QString data = ToDiskPath(parameters.MediumFolder() + "/Data");
    TArvConfig installed, project;
    try {
        CopyInstalledFile(medium.GetProjectFileName(), fileName);
        if (!IsOnServer(parameters.InInstallFolder("Arv.nqk"), installed) ||
            !project.OpenProjectFile(fileName))
            return false;
        CopyServerSettings(installed, project);
        NoteInstallation(project, data, QDateTime::currentDateTime(),
                         ReadAgeOfEdition(parameters, medium, data));
        const std::optional<TLogin> login = ReadLoginInfo(project, project.GetDatabaseType());
        TArvDbs server(project);
        return login && server.GetDataBase().Connect(*login, false) && HoldsThisEdition(server);
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

bool StayOnServer(TInstCfgList& parameters, const std::optional<TLogin>& login)
{
    TServerMove move(parameters, login);
    const auto exportAll = [&](const QString& folder) {
        TDatabaseExport work(move.dbs);
        return work.Run(folder) ? std::optional(work.RowCounts()) : std::nullopt;
    };
    const auto replaceNothing = [](const QString&, int, const QStringList&) { return false; };
    const bool isDone = move.OpenServerProject() && move.Export(exportAll) && move.Import(replaceNothing);
    if (!isDone)
        move.ReturnToServer();
    return isDone;
}

QString DescribeUnexpectedPlace(const TInstCfgList& parameters)
{
    const bool hasReplacedOneOnServer = IsOnServer(parameters.Value(params::FormerProject));
    if (!hasReplacedOneOnServer && !IsOnServer(parameters.Value(params::FormerProjectInMenu)))
        return {};
    if (!IsOnServer(parameters.InInstallFolder("Arv.nqk")))
        return "!!Diese Installation arbeitet jetzt mit einer lokalen Kopie des Katalogs. Notizen und "
               "Bestellungen, die andere auf dem Server schreiben, sind hier nicht zu sehen.";
    return hasReplacedOneOnServer && parameters.IsOn(params::InstError)
               ? QString(
                     "!!Der Katalog wird weiter vom Server gelesen, in seiner bisherigen Ausgabe, bis Sie "
                     "die Installation wiederholen.")
               : QString();
}
