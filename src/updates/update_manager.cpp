#include "updates/update_manager.h"

#include "configuration/config.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "updates/connection_form.h"
#include "updates/updates_keys.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QPlainTextEdit>
#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

enum TColumn
{
    StatusColumn,
    NumberColumn,
    CatalogueColumn,
    DateColumn,
    DescriptionColumn,
    ArchiveColumn
};

// What plug-ins are asked
constexpr int beforeCheck = 2;
constexpr int handledByPlugin = 2;

// A network that wants a login sends its own page, whatever file is asked for.
bool IsWebPage(const QString& fileName)
{
    QByteArray start;
    TSourceFile(fileName).ReadBlock(start);
    start = start.left(200).toLower();
    return start.contains("<!doctype html") || start.contains("<html");
}

}  // namespace

TUpdateResult RunUpdateManager(TArvForm& owner, bool checksAtOnce)
{
    TFormupdateManager manager(owner);
    manager.CheckOnShow = checksAtOnce;
    manager.ShowModal();
    return manager.Result();
}

TFormupdateManager::TFormupdateManager(TArvForm& owner)
    : TArvViewerForm(&owner),
      m_client(*this),
      m_importFolder(ToDiskPath(ExcludeTrailingSlash(GetConfig().GetUserDataDir()) + "/Import")),
      m_enable(Named("cbEnableUpdate", new QCheckBox("!!Katalogaktualisierung verwenden "))),
      m_configure(MakeButton("BtnDownloadConfig", "!!Konfiguration Download", this,
                             &TFormupdateManager::BtnDownloadConfigClick)),
      m_grid(Named("GridUpdate", new TNqStringGrid)),
      m_messages(Named("lbxMeldung", new QPlainTextEdit)),
      m_status(Named("WebStatus", new QLabel)),
      m_progress(Named("Progress", new TNqProgressBar))
{
    HelpContext = 5002;
    auto* layout = new TDialogLayout(*this, "!!Aktualisierung");
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    layout->Fields().setSpacing(Scaled(12));
    auto* switches = new QHBoxLayout;
    switches->addWidget(m_enable);
    switches->addStretch();
    switches->addWidget(m_configure);
    layout->Fields().addLayout(switches);
    layout->Fields().addWidget(MakeUpdatesArea(), 1);

    m_check = layout->AddSideButton("!!Auf Updates prüfen");
    m_check->setObjectName("btn_Checkupdates");
    m_break = layout->AddSideButton("!!Abbruch");
    m_break->setObjectName("BtnBreak");
    m_break->hide();
    m_close = layout->AddSideButton("!!Schließen");
    m_close->setObjectName("btnClose");
    m_start = layout->AddSideButton("!!Starte Aktualisierung");
    m_start->setObjectName("btnStartUpd");
    layout->SetMainStep(*m_start);
    connect(m_check, &QPushButton::clicked, this, &TFormupdateManager::btn_CheckupdatesClick);
    connect(m_break, &QPushButton::clicked, this, &TFormupdateManager::BtnBreakClick);
    connect(m_close, &QPushButton::clicked, this, &TFormupdateManager::btnCloseClick);
    connect(m_start, &QPushButton::clicked, this, &TFormupdateManager::btnStartUpdClick);

    m_client.LoadSettings(GetConfig(), keys::UpdateSource, umDownload);
    QDir().mkpath(m_importFolder);
    QDir().mkpath(GetUpdateDocumentFolder(GetConfig()));
    m_enable->setChecked(GetConfig().Read(keys::UserWantsUpdates));
    connect(m_enable, &QCheckBox::toggled, this, &TFormupdateManager::EnableControls);
    EnableControls();
    resize(Scaled(860), Scaled(620));
}

QWidget* TFormupdateManager::MakeUpdatesArea()
{
    SetUpGrid();
    auto* caption = Named("lb_Update", new QLabel("!!Installierte bzw. verfügbare Updates"));
    SetTextKind(*caption, TTextKind::Caption);
    m_status->setWordWrap(true);  // errors name files and servers
    m_progress->hide();
    m_messages->setReadOnly(true);
    m_area = Named("GB_update", new QWidget);
    auto* layout = MakeTightLayout<QVBoxLayout>(m_area, Scaled(8));
    layout->addWidget(caption);
    layout->addWidget(m_grid, 3);
    layout->addWidget(m_messages, 2);
    layout->addWidget(m_status);
    layout->addWidget(m_progress);
    return m_area;
}

void TFormupdateManager::SetUpGrid()
{
    const auto column = [](int title, int width) {
        return TNqGridColumn{
            .caption = updateColumnTitles[title], .width = Scaled(width), .sortKind = TSortKind::Text};
    };
    QList<TNqGridColumn> columns = {{.caption = "!!Status", .width = Scaled(120)},
                                    column(0, 90),
                                    column(1, 100),
                                    column(2, 110),
                                    column(3, 200),
                                    column(4, 150)};
    columns[NumberColumn].sortKind = TSortKind::Natural;
    columns[DescriptionColumn].stretches = true;
    columns[StatusColumn].isEditable = true;
    m_grid->SetColumns(columns);
    m_grid->OnStyleNeeded = [](TNqGridItem& item, int column, TNqCellStyle& style) {
        const TRow* row = item.DataAs<TRow>();
        if (row && column == StatusColumn && row->HasCheckBox())
            style.isChecked = row->isChecked;
    };
    m_grid->OnCompareItemsEx = [](TNqGridItem& a, TNqGridItem& b, int column, Qt::SortOrder order) {
        if (column != DateColumn)
            return 0;
        const int days = int(b.DataAs<TRow>()->update.Date.daysTo(a.DataAs<TRow>()->update.Date));
        return order == Qt::AscendingOrder ? days : -days;
    };
    m_grid->OnEditorNeeded = [this](TNqGridItem& item, int) -> TInplaceEditor {
        const TRow& row = *item.DataAs<TRow>();
        if (!row.HasCheckBox())
            return nullptr;
        return MakeCheckBoxEditor(row.isChecked, [this, &item](bool) {
            ToggleRow(item);
            return true;
        });
    };
    connect(m_grid, &TNqStringGrid::CellClicked, this, [this](const TNqGridSpot& spot) {
        if (spot.item && spot.column == StatusColumn && !spot.isCheckBox)
            ToggleRow(*spot.item);
    });
    connect(m_grid, &TNqStringGrid::CellActivated, this, [this](const TNqGridSpot& spot) {
        if (spot.item && spot.column != StatusColumn)
            ToggleRow(*spot.item);
    });
}

void TFormupdateManager::ToggleRow(TNqGridItem& item)
{
    TRow& row = *item.DataAs<TRow>();
    if (!row.HasCheckBox() || row.isForced || m_isRunning)
        return;
    row.isChecked = !row.isChecked;
    m_grid->Refresh();
}

void TFormupdateManager::EnableControls()
{
    const bool isOn = m_enable->isChecked();
    m_start->setEnabled(isOn && !m_isRunning && m_isListLoaded &&
                        SafeFileExists(m_importFolder + u'/' + updateListFile));
    m_check->setEnabled(isOn && !m_isRunning);
    m_configure->setEnabled(isOn && !m_isRunning);
    m_enable->setEnabled(!m_isRunning);
    m_close->setEnabled(!m_isRunning);
    m_area->setEnabled(isOn);
}

void TFormupdateManager::AddMessage(const QString& text)
{
    m_messages->appendPlainText(TranslateText(text).simplified());
    m_messages->repaint();
}

void TFormupdateManager::SetStatus(const QString& text) { m_status->setText(TranslateText(text)); }

void TFormupdateManager::SaveSwitches()
{
    if (m_enable->isChecked() == GetConfig().Read(keys::UserWantsUpdates))
        return;
    GetConfig().Write(keys::UserWantsUpdates, m_enable->isChecked());
    m_result.settingsChanged = true;
}

void TFormupdateManager::showEvent(QShowEvent* event)
{
    TArvViewerForm::showEvent(event);
    if (std::exchange(CheckOnShow, false))
        QMetaObject::invokeMethod(this, &TFormupdateManager::btn_CheckupdatesClick, Qt::QueuedConnection);
}

void TFormupdateManager::closeEvent(QCloseEvent* event)
{
    if (m_isRunning) {  // what is being installed must end first
        BtnBreakClick();
        event->ignore();
        return;
    }
    const TFileLock lock(m_importFolder, 0ms);
    if (lock.IsLocked())  // else another viewer needs what is there
        ClearUpdateFolder(m_importFolder);
    TArvViewerForm::closeEvent(event);
}

void TFormupdateManager::btnCloseClick()
{
    if (m_enable->isChecked() && !GetConfig().Read(keys::InstalledUpdates).isEmpty() &&
        !GetDbs().GetUpdateDataBase()) {
        const TFileLock lock(m_importFolder, 0ms);
        if (lock.IsLocked())  // else another viewer may just be making it
            PrepareUpdateDatabase(GetConfig(), GetDbs());
    }
    SaveSwitches();
    SetModalResult(ModalOk);
}

void TFormupdateManager::BtnDownloadConfigClick()
{
    ShowConnectionDialog(*this, "!!Konfiguration Aktualisierung...", keys::UpdateSource, umDownload);
    m_client.LoadSettings(GetConfig(), keys::UpdateSource, umDownload);
    m_messages->clear();
    m_grid->SetRowCount(0);
}

bool TFormupdateManager::MayUseImportFolder(const TFileLock& lock) const
{
    if (lock.IsLocked() || !CanWriteInDirectory(m_importFolder))
        return true;
    ShowInfoMessage("!!Dieser Katalog wird gerade von einem anderen Programm aktualisiert.");
    return false;
}

// A plug-in may log the user in to the server. False when it has not come to an end.
bool TFormupdateManager::AskPluginsBeforeCheck()
{
    m_pluginCookies.clear();
    if (m_client.IsFileCon())
        return true;
    QString state;
    if (CallPluginUpdateHook(beforeCheck) == handledByPlugin) {
        m_pluginCookies = GetPluginValue("DlgCookies");
        state = GetPluginValue("DlgState");
        if (state != "Done")
            return false;
    }
    SetPluginValue("DlgCookies", m_pluginCookies);
    SetPluginValue("DlgState", state);
    return true;
}

void TFormupdateManager::btn_CheckupdatesClick()
{
    if (m_isRunning || !m_enable->isChecked())
        return;
    const TFileLock lock(m_importFolder, 0ms);
    if (!MayUseImportFolder(lock) || !AskPluginsBeforeCheck())
        return;
    m_messages->clear();
    m_grid->SetRowCount(0);
    ForceDeleteFile(m_importFolder + u'/' + updateListFile, true);
    DownloadUpdateList();
    if (m_isCancelled) {
        SetStatus("!!Abbruch!");
    } else if (m_client.HasError()) {
        ShowErrorMessage(m_status->text());
    } else if (!SafeFileExists(m_importFolder + u'/' + updateListFile)) {
        ShowInfoMessage("!!Keine Aktualisierung vorhanden!");
    } else if (m_updates.HasKind(knowledgeUpdate) && !m_updates.HasKind("D") && !m_updates.HasKind("P")) {
        SyncKnowledge();
    }
    EnableControls();
}

void TFormupdateManager::DownloadUpdateList()
{
    m_isRunning = true;
    m_isCancelled = false;
    EnableControls();
    const auto end = qScopeGuard([this] {
        m_isRunning = false;
        EnableControls();
    });
    BindClient();
    m_client.AddJob(updateListFile);
    m_client.Execute();
    if (!m_client.HasError() && SafeFileExists(m_importFolder + u'/' + updateListFile))
        LoadUpdateList();
}

void TFormupdateManager::BindClient()
{
    m_client.Items.clear();
    m_client.TargetFolder = m_importFolder;
    m_client.Cookies = ParseCookies(m_pluginCookies);
    m_client.OnError = [this](int code, const QString& message) { WebClientError(code, message); };
    m_client.OnFileDone = [this](int) { SetStatus("!!Download erfolgreich"); };
    m_client.OnCancelClick = [this] { BtnBreakClick(); };
    m_client.OnSSLAuth = [this](const QStringList&, const QStringList& issuer, const QString& status) {
        return WebClientSLLAuth(issuer, status);
    };
}

void TFormupdateManager::WebClientError(int code, const QString& message)
{
    const QString text = TranslateText("!!Fehler-Statuscode: ") + QString::number(code) + u' ' + message;
    SetStatus(text);
    if (!message.isEmpty())
        AddMessage(text);
}

bool TFormupdateManager::WebClientSLLAuth(const QStringList& issuer, const QString& status)
{
    QString organisation = issuer.join(", ");
    for (const QString& part : issuer)
        if (part.section(u'=', 0, 0).trimmed() == "O")
            organisation = part.section(u'=', 1).trimmed();
    const QString text = TranslateText("!!Der Server hat folgendes Zertifikat geliefert") + "\n\n" +
                         TranslateText("!!Aussteller:") + u' ' + organisation + u'\n' +
                         TranslateText("!!Folgende Probleme wurden für das Zertifikat ermittelt:") + u'\n' +
                         status + "\n\n" + TranslateText("!!Möchen Sie die Verbindung fortsetzen?");
    return ShowMessageDialog(text, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) == ModalYes;
}

void TFormupdateManager::LoadUpdateList()
{
    m_isListLoaded = false;
    m_updates.Items.clear();
    if (IsWebPage(m_importFolder + u'/' + updateListFile)) {
        const QString text = WideFormat(TranslateText("!!Fehler in Updatedatei: %s"), {m_client.Url()});
        SetStatus(text);
        AddMessage(text);
        ShowErrorMessage(text);
        return;
    }
    const QString catalogueId = GetConfig().GetCatalogIdentifier();
    m_updates.Folder = m_importFolder;
    m_updates.LoadFromFile();
    m_isListLoaded = true;
    m_grid->SetRowCount(0);
    for (const TArvUpdateItem& update : m_updates.Items)
        if (IsShownInCatalogue(update, catalogueId))
            m_grid
                ->AddItem({{},
                           update.Number,
                           update.CdId,
                           QLocale().toString(update.Date.date(), LocalDateFormat(QLocale())),
                           update.Description,
                           update.GetZipName()})
                .Data = TRow{.update = update};
    ApplyDoneMarks();
    if (m_grid->RowCount() > 0)
        return;
    ShowInfoMessage(BuildNoUpdateMessage(m_updates));
    m_result.hasImported = true;  // the next reminder can wait
}

void TFormupdateManager::ApplyDoneMarks()
{
    const QStringList installed = GetConfig().Read(keys::InstalledUpdates);
    const bool isForced = GetConfig().Read(keys::AllUpdatesInOrder);
    for (TNqGridItem* item : m_grid->Items()) {
        TRow& row = *item->DataAs<TRow>();
        row.isInstalled = row.update.Kind != knowledgeUpdate && installed.contains(row.update.Number);
        row.isForced = isForced && row.HasCheckBox();
        row.isChecked = row.HasCheckBox() && (row.isChecked || row.isForced);
        const QString state = row.isInstalled        ? QString("!!installiert")
                              : row.update.Available ? QString("!!verfügbar")
                                                     : QString("!!nicht verfügbar");
        item->SetText(StatusColumn, TranslateText(state));
    }
    m_grid->Refresh();
}

QList<TArvUpdateItem> TFormupdateManager::ChosenUpdates() const
{
    QList<TArvUpdateItem> chosen;
    for (TNqGridItem* item : m_grid->Items())
        if (const TRow* row = item->DataAs<TRow>(); row->isChecked && row->update.Kind != knowledgeUpdate)
            chosen += row->update;
    return chosen;
}

bool TFormupdateManager::IsOnlyKnowledgeChosen() const
{
    return ChosenUpdates().isEmpty() && std::ranges::any_of(m_grid->Items(), [](TNqGridItem* item) {
               return item->DataAs<TRow>()->isChecked;
           });
}

// The last plug-in with an answer decides.
int TFormupdateManager::CallPluginUpdateHook(int code)
{
    int answer = 1;
    TAPIPluginManager* plugins = FindApiPluginManager();
    for (int i = 0; plugins && i < plugins->PluginCount(); ++i)
        if (const int own = plugins->NotifyUpdateStep(i, code, {}); own != -1)
            answer = own;
    return answer;
}

QString TFormupdateManager::GetPluginValue(const QString& name)
{
    TAPIPluginManager* plugins = FindApiPluginManager();
    for (int i = 0; plugins && i < plugins->PluginCount(); ++i)
        if (const QString value = plugins->GetPluginParam(i, name); !value.isEmpty())
            return value;
    return {};
}

void TFormupdateManager::SetPluginValue(const QString& name, const QString& value)
{
    TAPIPluginManager* plugins = FindApiPluginManager();
    for (int i = 0; plugins && i < plugins->PluginCount(); ++i)
        if (plugins->SetPluginParam(i, name, value))
            return;
}
