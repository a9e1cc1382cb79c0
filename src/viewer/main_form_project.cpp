#include "configuration/away_data.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/database_description_io.h"
#include "database/catalogue_database.h"
#include "dialogs/password_dialog.h"
#include "drivers/folder_use.h"
#include "drivers/local_engine.h"
#include "drivers/sql_errors.h"
#include "fields/vis_object.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/application.h"
#include "updates/attached_updates.h"
#include "viewer/earlier_prices.h"
#include "viewer/main_form.h"
#include "viewer/viewer_keys.h"

#include <QScopedValueRollback>

namespace {

QString WithAdvice(const QString& failure, const QString& advice)
{
    return failure + "\r\n\r\n" + TranslateText(advice);
}

bool CheckWriteAccess(const TArvConfig& config)
{
    const QString folder = ReadPersonalDir(GetPersonalFolder(), config.Storage().UseLocalPath());
    if (CanWriteInDirectory(folder))
        return true;
    ShowErrorMessage(WithAdvice(WideFormat("Path \"%s\" is not available for write access", {folder}),
                                "!!In diesem Ordner liegen Ihre Einstellungen. Bitte geben Sie ihn zum "
                                "Schreiben frei, oder schaffen Sie dort Platz."));
    return false;
}

void MountUserFile(TArvConfig& config)
{
    try {
        config.MountUserFile();
    } catch (const NqException& error) {
        throw NqException(
            WithAdvice(TranslateText(error.Text()),
                       "!!Diese Datei enthält Ihre Einstellungen, aber keine Notizen und Bestellungen. Bitte "
                       "schaffen Sie Platz für sie, oder benennen Sie sie um, wenn sie beschädigt ist."));
    }
}

QString DataFolder(const TArvConfig& config) { return ToDiskPath(config.Read(keys::AdsTableDataFolder)); }

// An empty file is none: earlier versions have left it where a catalogue was away. A server answers later.
bool HasCatalogue(const TArvConfig& config)
{
    return !config.IsDatabaseLocal() || QFileInfo(DataFolder(config) + u'/' + catalogueFileName).size() > 0;
}

// Nothing is set up for a catalogue whose share or disk is away: folders and tables that begin in its place
// would pass for the user's own at the next start. While it is installed, the user is told before the start
// screen asks him to go on.
bool FindCatalogue(const TArvConfig& config)
{
    if (config.IsDatabaseLocal() && TFolderUse(DataFolder(config), TFolderUse::Shared).IsRefused())
        return false;
    if (HasCatalogue(config))
        return true;
    ShowErrorMessage(DescribeMissingCatalogue(config));
    return HasCatalogue(config);  // the disc may be there now
}

// For whoever looks after the machine: which program has used the settings, and whose they are.
void LeaveProgramVersionAndSystemId(TArvConfig& config)
{
    try {
        config.WriteProgVersion();
        config.GetSystemId();  // makes it at the first start
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

}  // namespace

bool TArvMainForm::Start()
{
    for (;;) {
        const std::optional<QString> fileName =
            m_options.choosesProject ? ChooseProject() : m_options.projectFile;
        if (fileName && OpenProject(*fileName, m_options.isPlainFile)) {
            QMetaObject::invokeMethod(this, &TArvMainForm::WMStartUp, Qt::QueuedConnection);
            return true;
        }
        if (!fileName || !m_options.choosesProject)
            return false;
    }
}

bool TArvMainForm::OpenProject(const QString& fileName, bool isPlainFile)
{
    try {
        if (OpenConfiguration(fileName, isPlainFile) && CreateViews() && RunStartupChecks())
            return true;
    } catch (const std::exception& error) {
        HandleApplicationException(error);
    }
    HideStartScreen();
    return false;
}

bool TArvMainForm::OpenConfiguration(const QString& fileName, bool isPlainFile)
{
    CloseProject();
    TArvConfig& config = GetConfig();
    config.ReadVariant = config.EditVariant = m_options.choosesProject ? QString() : m_options.variant;
    if (!SafeFileExists(fileName) || !config.OpenProjectFile(fileName)) {
        const QString away = DescribeAwayFolder(QFileInfo(fileName).path());
        ShowInfoMessage(WithAdvice(WideFormat("Could not open File %s", {fileName}),
                                   away.isEmpty() ? QString("!!Bitte legen Sie den Datenträger des Katalogs "
                                                            "ein, oder installieren Sie den Katalog neu.")
                                                  : away));
        return false;
    }
    if (!m_hasProjectMenu)
        m_hasProjectMenu =
            config.Read(keys::AlwaysShowProjectMenu) || config.Read(keys::InstallSelectsProject);

    // The user's language is known only with the user's file, and the start screen is to speak it.
    ChangeInterfaceLanguage(config.GetViewerLanguage());
    LoadApplicationIcon();
    UpdateCaption();
    if (!CheckWriteAccess(config))
        return false;
    // A plain file holds the user's settings itself. One that can't would drop each language and filter.
    if (!isPlainFile || config.Storage().IsReadOnly())
        MountUserFile(config);
    ChangeInterfaceLanguage(config.GetViewerLanguage());
    ShowStartScreen();
    if (!FindCatalogue(config))
        return false;

    if (!config.IsDatabaseLocal())  // else the engine holds the folder of the data
        m_projectUse.emplace(QFileInfo(fileName).path(), TFolderUse::Shared);
    if (m_projectUse && m_projectUse->IsRefused())
        return false;
    const QString language = CurrentLanguage();
    m_dataLocation.SetUpDataLocation(config);
    if (language != config.GetViewerLanguage())  // that of the installation, at the first start
        ChangeInterfaceLanguage(config.GetViewerLanguage());
    TellOfEarlierPrices(config);
    GetVis().Setup(config, GetDbs());
    GetDbs().OnSkipRow = [this](const QString& table, const TArvDbsQuery& query) {
        return !AcceptCatalogueRow(table, query);
    };
    GetDbs().IsSkipRowIdle = [this] { return GetApiPluginManager().GetLastPluginText().isEmpty(); };
    return true;
}

void TArvMainForm::StartApi()
{
    if (std::exchange(m_isApiStarted, true))
        return;
    GetApiPluginManager().StartApi(*this);
    GetApiPluginManager().RegisterPluginRelatedInfoPages();
}

// Before they have been started, the plug-ins are loaded just for this question.
bool TArvMainForm::PluginHandlesStartScreen()
{
    TAPIPluginManager& plugins = GetApiPluginManager();
    if (m_isApiStarted)
        return plugins.HasStartScreenEntry();
    plugins.StartApi(*this);
    const bool isHandled = plugins.HasStartScreenEntry();
    plugins.ShutdownApi();
    return isHandled;
}

void TArvMainForm::CloseProject()
{
    TArvDbs& dbs = GetDbs();
    dbs.CloseDataBase(true);
    m_dataLocation.NoteLists(GetConfig());
    dbs.AttachUpdateDataBase(nullptr);
    dbs.OnSkipRow = {};
    dbs.IsSkipRowIdle = {};
    dbs.OnFilterChanged = {};
    dbs.GetFilter().Clear();
    m_updateProject.reset();
    m_dataLocation.DeleteLocalFilesOnExit();
    m_projectUse.reset();
}

bool TArvMainForm::RunStartupChecks()
{
    UpdateCaption();
    if (!GetConfig().CheckFileVersion(false) || !CheckSecurity())
        return false;
    if (TArvConfigNat& project = GetConfig().Storage(); !project.IsReadOnly())
        WriteFieldTypeCode(project, PREISE, PREISE::P_PREIS, TDataType::Price);
    LeaveProgramVersionAndSystemId(GetConfig());
    m_programDisc.Watch(GetConfig().CdStart);
    return true;
}

// The seal is that of the project itself: no variant may lay another password over it.
bool TArvMainForm::CheckSecurity()
{
    TArvConfig& config = GetConfig();
    const QScopedValueRollback noVariant(config.ReadVariant, QString());
    const QString complaint = config.VerifyChecksumWithMessage(keys::SecuritySection, keys::SecurityChecksum);
    if (!complaint.isEmpty()) {
        ShowInfoMessage(TranslateText("!!Die Katalogdatei wurde verändert oder ist beschädigt.") + "\r\n" +
                        TranslateText("!!Bitte installieren Sie den Katalog neu.") + "\r\n\r\n" + complaint);
        return false;
    }
    const QString password = config.ReadEncryptedString(keys::CataloguePassword);
    return password.isEmpty() || ShowPasswordDialog(password);
}

void TArvMainForm::CheckPendingUpdate()
{
    m_areUpdatesMissing = false;
    try {
        m_updateProject = AttachUpdates(GetConfig(), GetDbs());
    } catch (const TConnectionCut& error) {
        LogFailure("The updates wait for the server", error);
        m_areUpdatesMissing = true;
    }
}

bool TArvMainForm::AcceptCatalogueRow(const QString& table, const TArvDbsQuery& query) const
{
    if (table != KATALOG)
        return true;
    TAPIPluginManager& plugins = GetApiPluginManager();
    const QString level = plugins.GetLastPluginText();
    if (level.isEmpty())
        return true;
    const TArvRecord row = query.ReadQueryRecord();
    const QString assembly = row.GetValue(KATALOG::K_VARI);
    const QString item = row.GetValue(KATALOG::K_SACH);
    return row.GetValue(KATALOG::K_EBENE) != level || item == assembly || plugins.BroadcastTexts(item, {}) ||
           plugins.BroadcastTexts(assembly, {});
}
