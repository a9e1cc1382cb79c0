#include "updates/update_database.h"

#include "database/database_keys.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "search/document_index.h"
#include "updates/updates_keys.h"

#include <QScopeGuard>

namespace {

QString GetUserFolder(const TArvConfig& catalogue)
{
    return ToDiskPath(ExcludeTrailingSlash(catalogue.GetUserDataDir()));
}

void WriteSettings(TArvConfig& project, const QString& folder, const QString& language)
{
    TUpdateGuard batch(project);
    project.Write(keys::AdsTableDataFolder, folder + "/Data");
    project.Write(keys::AdsTableLocalFolder, folder + "/Data");
    project.Write(keys::PdfPath, folder + "/Doku");
    project.Write(keys::CdStart, false);
    project.Write(keys::DatabaseType, "ADSTABLE");
    project.Write(keys::ViewerLanguage, language);
    project.Write(keys::DatabaseLanguage, language);
    project.Write(keys::DocumentLanguage, language);
    batch.Commit();
}

bool MayBeMadeAnew()
{
    TUserPrompts& prompts = TUserPrompts::Current();
    const QString question =
        TranslateText("!!Unterschiedliche Datenbankversion zwischen CD und Aktualisierungsdatenbank!") +
        "\r\n" + TranslateText("!!Soll die Datenbank jetzt erzeugt werden?");
    return prompts.Ask(question, TPromptKind::Error, PromptYes | PromptNo, PromptYes) == PromptYes &&
           prompts.Ask("!!Die Daten der Datenbank werden gelöscht, möchten Sie fortfahren?",
                       TPromptKind::Information, PromptOk | PromptCancel, PromptCancel) == PromptOk;
}

}  // namespace

bool HasSeparateUpdateDatabase(const TArvConfig& catalogue)
{
    return !catalogue.Read(keys::UpdatesMainDatabase);
}

QString GetUpdateProjectFile(const TArvConfig& catalogue)
{
    return ToDiskPath(GetUserFolder(catalogue) + "/Arv_up.nqk");
}

QString GetUpdateDocumentFolder(const TArvConfig& catalogue)
{
    if (HasSeparateUpdateDatabase(catalogue))
        return ToDiskPath(GetUserFolder(catalogue) + "/Doku");
    const QString folder = catalogue.GetPdfPath();
    return ToDiskPath(ExcludeTrailingSlash(folder.isEmpty() ? catalogue.FolderOfKey({}) : folder));
}

bool PrepareUpdateDatabase(TArvConfig& catalogue, TArvDbs& dbs)
{
    if (!catalogue.Read(keys::WithUpdates) || !HasSeparateUpdateDatabase(catalogue))
        return false;
    const QString fileName = GetUpdateProjectFile(catalogue);
    if (SafeFileExists(fileName)) {
        TArvConfig project;
        if (project.OpenProjectFile(fileName) && project.GetDataVersion() == catalogue.GetDataVersion())
            return true;
        if (!MayBeMadeAnew())
            return false;
    }
    CreateUpdateProject(catalogue, dbs);
    return true;
}

// The project file gets its name when the database is whole.
void CreateUpdateProject(TArvConfig& catalogue, TArvDbs& dbs)
{
    dbs.AttachUpdateDataBase(nullptr);
    const QString fileName = GetUpdateProjectFile(catalogue);
    const QString folder = GetUserFolder(catalogue);
    const QString newFile = folder + "/Arv_up.new";
    for (const QString& name : QStringList{"/Doku", "/Import"})
        QDir().mkpath(folder + name);
    if (!ForceDeleteFile(fileName, true) && SafeFileExists(fileName))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {fileName}));
    {
        TUpdateGuard batch(catalogue);
        catalogue.Write(keys::InstalledUpdates, {});
        catalogue.Write(keys::UpdateIsNew, true);
        batch.Commit();
    }
    // Texts of old updates would hide those of the catalogue.
    DeleteDirectoryTree(GetUpdateIndexFolder(catalogue), true);
    DeleteDirectoryTree(folder + "/Data", false);
    QFile::remove(newFile);
    CopyFileIfChanged(catalogue.GetProjectFileName(), newFile);
    QFile::setPermissions(newFile, QFile::ReadOwner | QFile::WriteOwner);  // that on a disc is read-only
    {
        TArvConfig project;
        if (!project.OpenProjectFile(newFile))
            throw NqException(WideFormat(TranslateText("!!Fehler in Updatedatei: %s"), {newFile}));
        WriteSettings(project, folder, catalogue.GetInstallLanguage());
        TArvDbs database(project);
        if (!database.CreateDataBase(catalogue.GetDataVersion()))
            throw NqException("!!Es gibt keine Datenbank, in die Aktualisierungen importiert werden können.");
    }
    if (!QFile::rename(newFile, fileName))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht kopiert werden"), {fileName}));
}

TUpdateTarget::TUpdateTarget(TArvConfig& catalogue, const TLogin& login)
{
    if (HasSeparateUpdateDatabase(catalogue)) {
        m_project = std::make_unique<TArvConfig>();
        const QString fileName = GetUpdateProjectFile(catalogue);
        if (SafeFileExists(fileName) && m_project->OpenProjectFile(fileName))
            m_dbs = std::make_unique<TArvDbs>(*m_project);
    } else {
        m_dbs = std::make_unique<TArvDbs>(catalogue);
        m_dbs->SetLogin(login);
    }
    if (m_dbs)
        m_dbs->SetConnected(true);
    if (!m_dbs || !m_dbs->IsConnected())
        throw NqException("!!Es gibt keine Datenbank, in die Aktualisierungen importiert werden können.");
}
