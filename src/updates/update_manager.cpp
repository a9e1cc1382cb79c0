/*
 * Runs the modal window in which the user fetches the list of updates and installs those chosen
 * from it. A check deletes the old "update.txt" in the import folder, downloads a new one, reads
 * it into m_updates, matches that with what is installed and fills the grid. A start takes the
 * choice from the grid, hands it to a TUpdateRun and lets plug-ins synchronise knowledge
 * afterwards. Both work under a lock on the import folder, since other viewers may use the same
 * one. m_isRunning and m_isListLoaded carry the state between the handlers, and EnableControls
 * derives from them what can be clicked. What the caller needs to know gathers in m_result until
 * the window closes.
 */
#include "updates/update_manager.h"
#include "updates/installed_updates.h"

#include "configuration/config.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/price_import.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/dialog_layout.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "updates/connection_form.h"
#include "updates/update_database.h"
#include "updates/update_files.h"
#include "updates/update_grid.h"
#include "updates/update_plugins.h"
#include "updates/update_run.h"
#include "updates/updates_keys.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QPlainTextEdit>
#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

// At most about 20 updates of the bar in a second (1000 / 50).
constexpr int progressInterval = 50;  // milliseconds

}  // namespace

// CheckOnShow must be set before ShowModal, because showEvent uses it up. The result is read after
// the window has closed, so it includes what the close button stores.
TUpdateResult RunUpdateManager(TArvForm& owner, bool checksAtOnce)
{
    TFormupdateManager manager(owner);
    manager.CheckOnShow = checksAtOnce;
    manager.ShowModal();
    return manager.Result();
}

// The widgets that MakeUpdatesArea and EnableControls touch are made in the initialiser list or by
// the side buttons, so EnableControls may run only near the end of the body.
TFormupdateManager::TFormupdateManager(TArvForm& owner)
    : TArvViewerForm(&owner),
      m_client(this),
      m_importFolder(ToDiskPath(ExcludeTrailingSlash(GetConfig().GetUserDataDir()) + "/Import")),
      m_enable(Named("cbEnableUpdate", new QCheckBox("!!Katalogaktualisierung verwenden "))),
      m_configure(MakeButton("BtnDownloadConfig", "!!Konfiguration Download", this,
                             &TFormupdateManager::BtnDownloadConfigClick)),
      m_grid(Named("GridUpdate", new TUpdateGrid)),
      m_emptyNotice(new TEmptyNotice),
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
    m_close = layout->AddSideButton("!!Schließen");
    m_close->setObjectName("btnClose");
    m_break = layout->AddSideButton("!!Abbruch");  // the last one: when it goes, a late click hits nothing
    m_break->setObjectName("BtnBreak");
    KeepFromLateKeys(*m_break);
    m_break->hide();
    m_start = layout->AddSideButton("!!Starte Aktualisierung");
    m_start->setObjectName("btnStartUpd");
    layout->SetMainStep(*m_start);
    connect(m_check, &QPushButton::clicked, this, &TFormupdateManager::btn_CheckupdatesClick);
    connect(m_break, &QPushButton::clicked, this, &TFormupdateManager::BtnBreakClick);
    connect(m_close, &QPushButton::clicked, this, &TFormupdateManager::btnCloseClick);
    connect(m_start, &QPushButton::clicked, this, &TFormupdateManager::btnStartUpdClick);

    m_client.LoadSettings(GetConfig(), keys::UpdateSource, umDownload);
    m_client.OnSSLAuth = [this](const QStringList&, const QStringList& issuer, const QString& status) {
        return WebClientSLLAuth(issuer, status);
    };
    // Checks and installations lock this folder and write into it, so it is made before the first
    // click can come.
    QDir().mkpath(m_importFolder);
    QDir().mkpath(GetUpdateDocumentFolder(GetConfig()));
    // The box gets its value before the signal is connected. The explicit call of EnableControls
    // below is needed anyway, because toggled doesn't come when the stored value equals the one
    // that the box already has.
    m_enable->setChecked(GetConfig().Read(keys::UserWantsUpdates));
    connect(m_enable, &QCheckBox::toggled, this, &TFormupdateManager::EnableControls);
    EnableControls();
    resize(Scaled(860), Scaled(620));
}

// Everything in m_area is switched off together with the check box. Spare height is shared between
// the grid and the messages by 3 to 2.
QWidget* TFormupdateManager::MakeUpdatesArea()
{
    auto* caption = Named("lb_Update", new QLabel("!!Installierte bzw. verfügbare Updates"));
    SetTextKind(*caption, TTextKind::Caption);
    m_status->setWordWrap(true);  // errors name files and servers
    m_status->hide();
    m_progress->setFixedWidth(Scaled(240));
    m_progress->hide();
    auto* state = new QHBoxLayout;  // one row: a small screen has little room for the list
    state->addWidget(m_status, 1);
    state->addWidget(m_progress);
    m_messages->setReadOnly(true);
    m_area = Named("GB_update", new QWidget);
    auto* layout = MakeTightLayout<QVBoxLayout>(m_area, Scaled(8));
    layout->addWidget(caption);
    layout->addWidget(m_grid, 3);
    m_grid->setMinimumHeight(Scaled(5 * Measure::Row / 2));  // header, a row and the scroll bar
    m_emptyNotice->SetNotice(GetNamedPicture("imgSearchBig"), "!!Hier stehen noch keine Updates",
                             "!!„Auf Updates prüfen“ holt die Liste.");
    (new QVBoxLayout(m_grid->viewport()))->addWidget(m_emptyNotice);
    layout->addWidget(m_messages, 2);
    layout->addLayout(state);
    return m_area;
}

// Works everything out anew from the check box, the two flags, the list file and the grid, so it
// has to be called after each change of one of them. While work is running, m_area stays enabled
// and just the grid is locked, which leaves the messages usable.
void TFormupdateManager::EnableControls()
{
    const bool isOn = m_enable->isChecked();
    // Flag and file are both needed. After a failed second check, m_isListLoaded is still true
    // from the first one, but the file is gone. After a change of the connection, the file is
    // still there, but the flag is false.
    const bool canStart =
        isOn && !m_isRunning && m_isListLoaded && SafeFileExists(m_importFolder + u'/' + updateListFile);
    m_start->setEnabled(canStart);
    m_start->setDefault(canStart);
    m_check->setEnabled(isOn && !m_isRunning);
    // Enter checks for updates until there is something to start.
    m_check->setDefault(!canStart);
    m_emptyNotice->setVisible(isOn && !m_isRunning && m_grid->RowCount() == 0);
    m_configure->setEnabled(isOn && !m_isRunning);
    m_enable->setEnabled(!m_isRunning);
    m_close->setEnabled(!m_isRunning);
    m_area->setEnabled(isOn);
    m_grid->IsLocked = m_isRunning;
}

// simplified() turns line breaks into spaces, so each message takes one paragraph. The repaint
// shows it at once, even when the work that follows keeps this thread busy.
void TFormupdateManager::AddMessage(const QString& text)
{
    m_messages->appendPlainText(TranslateText(text).simplified());
    m_messages->moveCursor(QTextCursor::End);
    m_messages->repaint();
}

void TFormupdateManager::ClearMessages()
{
    m_messages->clear();
    SetStatus({});
}

void TFormupdateManager::SetStatus(const QString& text)
{
    m_status->setText(TranslateText(text));
    m_status->setHidden(text.isEmpty());
}

// Writes only a real change, so that settingsChanged isn't set for nothing. The start and close
// buttons call this; closeEvent doesn't.
void TFormupdateManager::SaveSwitches()
{
    if (m_enable->isChecked() == GetConfig().Read(keys::UserWantsUpdates))
        return;
    GetConfig().Write(keys::UserWantsUpdates, m_enable->isChecked());
    m_result.settingsChanged = true;
}

// The flag is cleared as it is read, so showing the window again starts no second check. The call
// is queued to let the window appear before the check blocks or opens dialogs.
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
    // 0ms means one attempt without waiting. The folder is also left alone when the user's source
    // lies in it, because clearing it would delete the updates on offer.
    const TFileLock lock(m_importFolder, 0ms);
    if (lock.IsLocked() && !IsSourceInImportFolder())  // else another viewer needs what is there
        ClearUpdateFolder(m_importFolder);
    TArvViewerForm::closeEvent(event);
}

// When updates are in use and some are installed, but no update database is open, it is prepared
// here before the window closes. Without the lock this step is left out, and the window closes all
// the same.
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
    // The list on display came from the former connection, so it is dropped, even if the dialog
    // changed nothing. A new check is needed before anything can start.
    ShowConnectionDialog(*this, "!!Konfiguration Aktualisierung...", keys::UpdateSource, umDownload);
    m_client.LoadSettings(GetConfig(), keys::UpdateSource, umDownload);
    ClearMessages();
    m_grid->SetRowCount(0);
    m_isListLoaded = false;
    EnableControls();
}

// Tests the path that the source's list would have. An empty folder is excluded first, since it
// would give "/update.txt", which tells nothing about the source.
bool TFormupdateManager::IsSourceInImportFolder() const
{
    const QString& folder = m_client.ConnectionConfig.FileFolder;
    return m_client.IsFileCon() && !folder.isEmpty() &&
           IsInside(m_importFolder, folder + u'/' + updateListFile);
}

// A missing lock points to another program only if the folder can be written to. Without write
// access the lock can fail for that reason alone, so the caller goes on without it.
bool TFormupdateManager::MayUseImportFolder(const TFileLock& lock) const
{
    if (lock.IsLocked() || !CanWriteInDirectory(m_importFolder))
        return true;
    ShowInfoMessage("!!Dieser Katalog wird gerade von einem anderen Programm aktualisiert.");
    return false;
}

// False while a plug-in has not logged the user in.
bool TFormupdateManager::AskPluginsBeforeCheck()
{
    // Cookies of an earlier login go first, so that neither a file source nor a failed login keeps
    // them.
    m_client.Cookies.Clear();
    if (m_client.IsFileCon())
        return true;
    // No value means that the login did not succeed and ends the check. An empty text is a success
    // without cookies.
    const std::optional<QString> cookies = TUpdatePlugins(FindApiPluginManager()).LogIn();
    m_client.Cookies = ParseCookies(cookies.value_or(QString()));
    return cookies.has_value();
}

void TFormupdateManager::btn_CheckupdatesClick()
{
    // The state of the button isn't enough here, because showEvent calls this too, without a
    // click.
    if (m_isRunning || !m_enable->isChecked())
        return;
    // Held until the function returns, so it covers the download, the reading of the list and a
    // synchronisation.
    const TFileLock lock(m_importFolder, 0ms);
    if (!MayUseImportFolder(lock) || !AskPluginsBeforeCheck())
        return;
    if (IsSourceInImportFolder()) {
        ShowErrorMessage(
            TranslateText(
                "!!Diesen Ordner leert das Programm selbst. Bitte legen Sie die Aktualisierungen in "
                "einen anderen:") +
            u'\n' + m_client.ConnectionConfig.FileFolder);
        return;
    }
    ClearMessages();
    m_grid->SetRowCount(0);
    // With the old list gone, a file that is there afterwards must come from this download.
    ForceDeleteFile(m_importFolder + u'/' + updateListFile, true);
    DownloadUpdateList();
    // Cancelling is asked for first, so a cancelled transfer isn't reported as an error as well.
    if (m_client.IsCancelled()) {
        SetStatus("!!Abbruch!");
    } else if (m_client.HasError()) {
        // OnError has already put the translated text into the status line.
        ShowErrorMessage(m_status->text());
    } else if (!SafeFileExists(m_importFolder + u'/' + updateListFile)) {
        ShowInfoMessage("!!Keine Aktualisierung vorhanden!");
    } else if (m_updates.HasKind(TUpdateKind::Knowledge) && !m_updates.HasFiles()) {
        // A list with knowledge alone offers no files to choose, so the synchronisation starts at
        // once. After a web page in place of the list, m_updates is empty and nothing happens
        // here; LoadUpdateList has already told the user.
        SyncKnowledge();
    }
    EnableControls();
}

void TFormupdateManager::DownloadUpdateList()
{
    m_isRunning = true;
    EnableControls();
    // Resets the state on every way out, an exception included; otherwise the window would refuse
    // to close.
    const auto end = qScopeGuard([this] {
        m_isRunning = false;
        EnableControls();
    });
    // TUpdateRun works with the same client, so jobs, folder and handlers are set again for each
    // check.
    m_client.Items.clear();
    m_client.TargetFolder = m_importFolder;
    m_client.OnError = [this](int code, const QString& message) {
        const QString text = TransferErrorText(code, message);
        SetStatus(text);
        if (!message.isEmpty())
            AddMessage(text);
    };
    m_client.OnFileDone = [this](int) { SetStatus("!!Download erfolgreich"); };
    m_client.AddJob(updateListFile);
    m_client.Execute();
    if (!m_client.HasError() && SafeFileExists(m_importFolder + u'/' + updateListFile))
        LoadUpdateList();
}

// Of the parts "C=DE", "O=Example", the user sees "Example"; without an "O" part, all parts joined
// by commas. Only the first "=" separates, so "O=A=B" gives "A=B". No is the default, and any
// answer but Yes refuses the connection.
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
    // Reset before reading, so that a web page or an exception leaves no list that could be
    // started.
    m_isListLoaded = false;
    m_updates.Items.clear();
    // A server may answer with a page, for a login perhaps, instead of the file. It must not be
    // read as a table of updates.
    if (IsWebPage(m_importFolder + u'/' + updateListFile)) {
        const QString text = DescribeWebPage(m_client.Url());
        SetStatus(text);
        AddMessage(text);
        ShowErrorMessage(text);
        return;
    }
    m_updates.Folder = m_importFolder;
    m_updates.LoadFromFile();
    m_isListLoaded = true;
    // These steps compare the list with what is installed and work on m_updates. The grid is
    // filled after them, so it shows the years as corrected and knows which updates were refused.
    FindPricesInOldList(GetConfig(), m_updates);
    ForgetUpdatesReplacedByOthers(GetDbs());
    CorrectYears(GetConfig(), m_updates);
    ForgetPricesOfEarlierList(GetConfig(), m_updates);
    NoteRowsOfInstalled(GetConfig(), m_updates);
    const QStringList takenNumbers = RefuseTakenNumbers(GetConfig(), m_updates);
    const QStringList withoutArchive = RefusePricesWithoutArchive(GetConfig(), m_updates);
    m_grid->ShowUpdates(m_updates, GetConfig(),
                        FindOlderThanCatalogue(GetDbs(), {m_updates.Items.begin(), m_updates.Items.end()}));
    // Translates before it puts the number in, since the text with "%s" is the key of the
    // translation.
    const auto tellOfEach = [this](const QStringList& numbers, const QString& text) {
        for (const QString& number : numbers)
            AddMessage(WideFormat(TranslateText(text), {number}));
    };
    // Three rows "12" of the same kind, catalogue and day give one message, because
    // FindRepeatedNumbers removes duplicates.
    tellOfEach(m_updates.FindRepeatedNumbers(),
               "!!Die Nummer %s steht mehrmals in der Liste der Aktualisierungen. Nur eine davon wird "
               "installiert. Bitte fragen Sie den Hersteller.");
    tellOfEach(takenNumbers,
               "!!Die Aktualisierung %s kann nicht installiert werden: Eine andere mit dieser Nummer ist "
               "schon installiert. Bitte fragen Sie den Hersteller.");
    tellOfEach(withoutArchive,
               "!!Die Aktualisierung %s kann nicht installiert werden: In der Liste steht keine zulässige "
               "Datei für sie. Bitte fragen Sie den Hersteller.");
    if (m_grid->RowCount() == 0)
        ShowInfoMessage(BuildNoUpdateMessage(m_updates));
    if (!m_grid->HasNewUpdates())
        m_result.hasImported = true;  // the next reminder can wait
}

void TFormupdateManager::btnStartUpdClick()
{
    if (m_isRunning)
        return;
    // Held for the whole installation. It is declared before the guard below, so the controls are
    // reset first and the lock is released last.
    const TFileLock lock(m_importFolder, 0ms);
    if (!MayUseImportFolder(lock))
        return;
    m_isRunning = true;
    m_break->show();
    EnableControls();
    const auto end = qScopeGuard([this] {
        m_isRunning = false;
        m_break->hide();
        m_progress->hide();
        EnableControls();
    });
    ClearMessages();
    SaveSwitches();
    m_grid->ApplyDoneMarks(GetConfig());  // another viewer may have installed some meanwhile
    // RunUpdates is called only if the list has data or prices and the choice isn't knowledge
    // alone. When it returns false, after a refused choice or a cancel, the synchronisation is
    // left out too.
    const bool goesOn = !m_updates.HasFiles() || m_grid->IsOnlyKnowledgeChosen() || RunUpdates();
    if (goesOn && m_updates.HasKind(TUpdateKind::Knowledge))
        SyncKnowledge();
}

// Only asks for the end: m_isRunning stays true until the work itself returns. m_run is null
// during the download of the list, where cancelling the client is what counts. closeEvent calls
// this too.
void TFormupdateManager::BtnBreakClick()
{
    if (m_run)
        m_run->Cancel();
    m_client.Cancel();
}

void TFormupdateManager::SyncKnowledge()
{
    AddMessage("!!Der Wissensabgleich wird gestartet");
    TUpdatePlugins(FindApiPluginManager()).SyncKnowledge();
    AddMessage("!!Aktualisierung abgeschlossen");
}

bool TFormupdateManager::CheckChoice(const QList<TArvUpdateItem>& chosen)
{
    // Returns false so that callers can return its result directly. The status line and the
    // messages get one text, the dialog box may get another.
    const auto refuse = [this](const QString& message, const QString& box) {
        SetStatus(message);
        AddMessage(message);
        AddMessage("!!Abbruch!");
        ShowInfoMessage(box);
        return false;
    };
    // The order is checked even for an empty choice, which may mean that nothing is left to
    // install; the message then says so. If an empty choice passes this check, or the setting is
    // off, the last test refuses it.
    if (GetConfig().Read(keys::AllUpdatesInOrder) && !CheckUpdateOrder(GetConfig(), m_updates, chosen)) {
        const QString text = chosen.isEmpty()
                                 ? BuildNoUpdateMessage(m_updates)
                                 : QString("!!Falsche Reihenfolge oder keine Aktualisierung gewählt!");
        return refuse(text, text);
    }
    return !chosen.isEmpty() ||
           refuse("!!Keine Aktualisierung gewählt!", "!!Bitte wählen Sie eine Aktualisierung aus");
}

bool TFormupdateManager::RunUpdates()
{
    QList<TArvUpdateItem> chosen = m_grid->ChosenUpdates();
    if (!CheckChoice(chosen))
        return false;
    TUpdateRun run(GetConfig(), GetDbs(), m_client, m_importFolder);
    // The list that comes back replaces the user's choice and is what gets installed. An empty one
    // ends the run like a cancel.
    chosen = FindUpdatesToInstall(GetDbs(), m_updates, chosen);
    if (chosen.isEmpty()) {
        SetStatus("!!Abbruch!");
        return false;
    }
    run.ReplacesNewerPrices = MayReplaceNewerPrices(GetDbs(), chosen);
    run.Plugins = FindApiPluginManager();
    run.ImportPrices = [this](const QStringList& files, const TPriceImportOptions& options,
                              TPriceImportReport* report) {
        return RunPriceImport(*this, files, options, report);
    };
    run.OnMessage = [this](const QString& text) { AddMessage(text); };
    run.OnStatus = [this](const QString& text) { SetStatus(text); };
    run.OnProgress = [this](qint64 position, qint64 maximum) { ShowWorkProgress(position, maximum); };
    // Marks installed updates while the run is still going, so they stay marked if it is cancelled
    // later.
    run.OnInstalled = [this] {
        NoteRowsOfInstalled(GetConfig(), m_updates);
        m_grid->ApplyDoneMarks(GetConfig());
    };
    // m_run points to a local object. The guard is declared after it and therefore runs first, so
    // BtnBreakClick can't reach a run that is already destroyed.
    m_run = &run;
    const auto end = qScopeGuard([this] { m_run = nullptr; });
    const TUpdateRunResult result = run.Install(chosen);
    // Added with |= because the user can start several runs in one window, and a later one without
    // imports must not wipe out the result of an earlier one.
    m_result.hasImported |= result.hasImported;
    m_result.hasNewStructure |= result.hasNewStructure;
    if (result.hasReplacedLoadedPrices)
        TellSomeLoadedPricesReplaced(GetDbs());
    // Any end other than a cancel counts as going on, so the synchronisation of knowledge can
    // still follow.
    return result.end != TUpdateRunResult::Cancelled;
}

void TFormupdateManager::ShowWorkProgress(qint64 position, qint64 maximum)
{
    // Calls that come too soon are dropped entirely, even the last one, so the bar may stop short
    // of its end. The first call passes because the timer isn't valid yet.
    if (m_sinceProgress.isValid() && m_sinceProgress.elapsed() < progressInterval)
        return;
    m_progress->setVisible(position > 0);
    m_progress->SetMax(100);
    // 30 of 120 gives 25. An unknown maximum of 0 gives 0 instead of a division by zero.
    m_progress->SetPosition(maximum > 0 ? int(100 * position / maximum) : 0);
    // Lets a click on the break button arrive during the work. The timer starts afterwards, so the
    // time spent on messages doesn't count towards the interval.
    LetMessagesThrough();
    m_sinceProgress.start();
}
