/*
 * Takes the main window from its first views to its end. CreateViews builds the fixed pages and
 * connects the plug-ins, then StartUp opens the database and the first pages; if it returns false,
 * StartHasFailed offers another project or closes. DatabaseStateChanged and FilterChanged pass
 * changes on to the forms and then to the plug-ins. Closing asks the pages first, then stores
 * their state once, guarded by m_isClosed and m_isStarted.
 */
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/transfer/table_conversion.h"
#include "database/transfer/user_computers.h"
#include "drivers/sql_errors.h"
#include "fields/user_settings.h"
#include "fields/vis_object.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/user_name.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "frame/update_reminder.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "interface/style/application.h"
#include "interface/style/looks.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"
#include "updates/updates_on_server.h"
#include "viewer/earlier_editions.h"
#include "viewer/lists_on_server.h"
#include "viewer/main_tool_bar.h"
#include "viewer/main_window.h"
#include "viewer/own_tables.h"
#include "viewer/plugin_commands.h"
#include "viewer/start_screen.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <QCloseEvent>
#include <QScreen>
#include <QThread>

namespace {

// Runs one step of the program's end. A failure is shown, and the next step follows.
void Attempt(const std::function<void()>& step)
{
    // Holds back only what derives from std::exception; anything else goes on to the caller.
    try {
        step();
    } catch (const std::exception& error) {
        HandleApplicationException(error);
    }
}

// Tells all forms that the database was opened or closed, from the newest to the oldest. A form that has told
// its own forms itself ends that there.
void TellDatabaseChanged(TNqForm& form, TArvDbs& dbs)
{
    bool continueToChildren = true;
    // A form that isn't a TArvForm is told nothing itself, but the forms it owns are still
    // reached.
    if (auto* viewerForm = qobject_cast<TArvForm*>(&form))
        viewerForm->DatabaseChanged(dbs, continueToChildren);
    const QList<TNqForm*> owned = continueToChildren ? form.OwnedForms() : QList<TNqForm*>();
    // Telling one form may delete another. The list is therefore a copy of guarded pointers, and a
    // form that has gone meanwhile is null and skipped.
    for (const QPointer<TNqForm>& child : QList<QPointer<TNqForm>>(owned.rbegin(), owned.rend()))
        if (child)
            TellDatabaseChanged(*child, dbs);
}

// False when the user doesn't wait for its end.
bool WaitForRunningUpdate(const QString& projectFolder)
{
    if (!IsUpdateRunning(projectFolder))
        return true;
    const auto progress =
        TUserPrompts::Current().StartProgress("!!Der Katalog wird gerade installiert", true);
    progress->SetMessage("!!Er öffnet sich, sobald das fertig ist.");
    while (IsUpdateRunning(projectFolder))
        if (QThread::msleep(50); progress->IsCancelled())
            return false;
    return true;
}

void TellOfUnfinishedUpdate(const TArvConfig& config)
{
    const QString folder = QFileInfo(config.GetProjectFileName()).path();
    // The wait comes first, because the file says that an installation broke off only when none is
    // running any more. Who cancels the wait gets no message.
    if (WaitForRunningUpdate(folder) && SafeFileExists(GetUnfinishedUpdateFile(folder)))
        ShowInfoMessage(
            "!!Die Installation einer neuen Ausgabe wurde nicht beendet. Bis Sie sie wiederholen, "
            "können Dokumente und Katalog aus verschiedenen Ausgaben sein.");
}

// Another computer may have brought the next edition to the server. Its documents don't lie there. And
// whoever has installed only the user's files has his prices among them, while the catalogue is on a disc or
// a share, where an older one may take its place, too.
void TellOfOtherEdition(TArvConfig& config, const QString& edition)
{
    // On a server the installed edition is read from the configuration's own data, otherwise from
    // the setting that the installation left. An older edition is of interest only without a
    // server; TellOfOlderEdition deals with the other case.
    const bool isOnServer = !config.IsDatabaseLocal();
    const QString installed = isOnServer ? GetCatalogueEdition(config) : config.Read(keys::CatalogueEdition);
    const bool isNewer = IsNewerEdition(edition, installed);
    const bool isOlder = !isOnServer && IsNewerEdition(installed, edition);
    // Each edition is told of once in a row: after the first start with it, ToldEdition is equal
    // and the function ends here.
    if ((!isNewer && !isOlder) || edition == config.Read(keys::ToldEdition))
        return;
    if (isOnServer)
        ShowInfoMessage(
            "!!Der Katalog auf dem Server ist neuer als der auf diesem Computer. Bis Sie die neue "
            "Ausgabe auch hier installieren, zeigt das Programm die bisherigen Dokumente.");
    else if (config.Read(keys::WithPrices) && isNewer)
        ShowInfoMessage("!!Der Katalog ist neuer als die Installation auf diesem Computer. Bis Sie die neue "
                        "Ausgabe auch hier installieren, zeigt das Programm die bisherigen Preise.");
    else if (config.Read(keys::WithPrices))
        ShowInfoMessage("!!Der Katalog wurde durch eine ältere Ausgabe ersetzt. Das Programm zeigt weiter "
                        "die Preise der neueren, die auf diesem Computer installiert ist.");
    // Noted even where no message applied, as for a local catalogue without prices.
    config.Write(keys::ToldEdition, edition);
}

// Its database may have been put back from a backup, with the prices of that time.
void TellOfOlderEdition(TArvConfig& config, const QString& edition)
{
    // The edition is kept together with its project file, since editions of two projects can't be
    // compared. At the first start, or after a change of project, last has another file in front,
    // so the pair is only stored.
    const QStringList now = {config.GetProjectFileName(), edition};
    const QStringList last = config.Read(keys::LastEditionOnServer);
    if (config.IsDatabaseLocal() || edition.isEmpty() || now == last)
        return;
    // Stored before the message, so the next start with the same older edition finds an equal pair
    // and says nothing.
    config.Write(keys::LastEditionOnServer, now);
    if (now[0] == last.value(0) && IsNewerEdition(last.value(1), edition))
        ShowInfoMessage("!!Auf dem Server liegt eine ältere Ausgabe des Katalogs als bisher, mit ihren "
                        "Preisen. Bitte installieren Sie die neueste noch einmal.");
}

// False when the server went away meanwhile. Each step can be done again.
bool PrepareUserTables(TArvDbs& dbs)
{
    // These conversions stand outside attempt: a failure here ends the preparation and reaches the
    // caller, while each step further down may fail without stopping the next.
    for (const QString& table : {NOTIZ, BEST_H, BESTELL})
        ConvertTable(dbs, table, false);
    ConvertTable(dbs, PREISE, true);
    bool isComplete = true;
    // Shows the failure of a step and goes on. Only a cut connection makes the result false, so
    // that CompleteOpening tries again; another failure is shown but wouldn't be cured by
    // repeating. The exception is thrown on so that the outer Attempt can show it.
    const auto attempt = [&](const std::function<void()>& step) {
        Attempt([&] {
            try {
                step();
            } catch (const TConnectionCut&) {
                isComplete = false;
                throw;
            }
        });
    };
    attempt([&] { FollowMovedLists(dbs); });
    attempt([&] { SendForgottenTables(dbs); });
    attempt([&] { SendOwnTables(dbs); });
    attempt([&] { SendListsOfEarlierEditions(dbs); });
    attempt([&] { StoreLateSendings(dbs); });
    {
        const TKeepRows keep(dbs);  // both ask what the server knows of this user's computers
        attempt([&] { NoteUserComputer(dbs); });
        attempt([&] { NoteListsThatHaveLeft(dbs); });
    }
    DeliverWaitingTables(dbs);
    attempt([&] { RememberPartsOfNotes(dbs); });
    attempt([&] { TOrderStore(dbs, GetCurrentUserName()).FollowLogin(); });
    return isComplete;
}

}  // namespace

// The pages put their sizes into the user's settings when they go; closing the database saves those.
TMainWindow::~TMainWindow()
{
    RemoveViews();
    Attempt([this] { CloseProject(); });
    // Taken off only after CloseProject, because it is DatabaseStateChanged that saves the user's
    // settings when the connection ends.
    GetDbs().OnConnect = {};
    GetDbs().OnChange = {};
    StopListeningToPlugins();
}

void TMainWindow::ShowStartScreen()
{
    if (!m_startScreen && !PluginHandlesStartScreen())
        MakeStartScreen();
}

void TMainWindow::MakeStartScreen()
{
    m_startScreen = new TArvStartBild(this);
    ShowAtOnce(*m_startScreen);
}

// The member is null before the destructor runs, so code called from there doesn't meet a
// half-deleted screen.
void TMainWindow::HideStartScreen() { delete std::exchange(m_startScreen, nullptr); }

// Leaves every page pointer null, so it can be called twice, as it is when views are rebuilt and
// when the window is destroyed.
void TMainWindow::RemoveViews()
{
    m_isStarted = false;
    m_pluginCommands->RemovePluginToolButtons();
    RemoveUserPages();
    ClearHistory();
    if (m_searchPage)
        m_searchPage->AttachQuickSearch(nullptr);
    delete std::exchange(m_searchPage, nullptr);
    delete std::exchange(m_basketPage, nullptr);
    delete std::exchange(m_relatedInfo, nullptr);
    m_selection.Reset();
}

bool TMainWindow::CreateViews()
{
    // The views of an earlier project go first, so this can be called again for the next one.
    RemoveViews();
    m_links.Listen();
    ListenToPlugins();
    StartApi();
    TAPIPluginManager& plugins = GetApiPluginManager();
    plugins.NotifyWindow("MAINWINDOW", *this);
    m_pluginCommands->CreatePluginToolButtons();
    // ShowStartScreen may have made one already, and m_startScreen has room for just one.
    if (!m_startScreen && !plugins.DeclinesStartScreen())
        MakeStartScreen();
    // A plug-in may want the program to end as soon as it has been told of the window. No page
    // exists yet, so the caller only has to stop.
    if (plugins.RequestsProgramEnd()) {
        close();
        return false;
    }
    LoadLogos();
    // Keeps the empty area out of sight. Without a main selection, OpenFirstPages shows it again
    // once the default pages are in.
    SetWorkAreaHidden(true);
    CreateFixedPages();
    return true;
}

// A maker that is missing in the registry leaves its pointer null, which is why the other methods
// test these pointers before use.
void TMainWindow::CreateFixedPages()
{
    const TArvConfig& config = GetConfig();
    if (m_registry.MakeRelatedInfoWindow)
        m_relatedInfo = m_registry.MakeRelatedInfoWindow(*this, *this);

    if (m_registry.MakeSearchPage) {
        m_searchPage = m_registry.MakeSearchPage(*this, *this);
        AdoptPage(*m_searchPage);
        // Data of an earlier version has no search history, whatever the setting says.
        m_searchPage->SetSearchHistory(config.GetDataVersion() >= firstWith::SearchHistory &&
                                       config.Read(keys::WithSearchHistory));
        m_searchPage->SetFullTextAtStart(config.Read(keys::WithSearchedDocuments) &&
                                         config.Read(keys::FullTextAtStart));
        if (config.ReadAttributeBool(keys::QuickSearch, "Active"))
            m_searchPage->AttachQuickSearch(m_toolBar->RightEnd());
    }

    // Quotations and orders share m_basketPage, so there is one or the other. If the chosen maker
    // is missing, the other one doesn't step in.
    const auto& makeBasket =
        config.Read(keys::QuotationSystem) ? m_registry.MakeQuotationPage : m_registry.MakeOrderList;
    if (makeBasket) {
        m_basketPage = makeBasket(*this, *this);
        AdoptPage(*m_basketPage);
        m_basketPage->AddMainMenuItems(*m_menuBar);
    }
}

bool TMainWindow::StartUp()
{
    try {
        SizeWindow();
        // close() sets m_isClosed in closeEvent, and the test below then ends the start before the
        // database is opened.
        if (m_startScreen && !m_startScreen->WaitUntilReady())
            close();
        HideStartScreen();
        if (m_isClosed || !OpenDatabase() || !OpenFirstPages())
            return false;
    } catch (const std::exception& error) {
        HandleApplicationException(error);
        return false;
    }

    // The start options count once; opening another project in the same window doesn't carry them
    // out again.
    if (!std::exchange(m_hasUsedStartOptions, true))
        m_links.HandleOwnStartOptions();
    emit Started();
    RemindOfUpdates();
    return true;
}

void TMainWindow::StartHasFailed()
{
    // A window that has been closed during the start doesn't ask for another project.
    if (StartOptions().choosesProject && !m_isClosed)
        OpenAnotherProject(ChooseProject());
    else
        close();
}

// The window keeps its size for another project, unless just one of the two projects is a kiosk.
void TMainWindow::SizeWindow()
{
    const bool isKiosk = GetConfig().Read(keys::Kiosk);
    // The frameless flag still tells whether the previous project was a kiosk.
    if (isVisible() && isKiosk == windowFlags().testFlag(Qt::FramelessWindowHint))
        return;
    const bool isMaximized = !isKiosk && GetConfig().Read(keys::Fullscreen);
    const QRect area = screen()->availableGeometry();
    // Changing this flag hides a window that was visible, so the last line has to show it again.
    setWindowFlag(Qt::FramelessWindowHint, isKiosk);
    setWindowState(Qt::WindowNoState);
    setMinimumSize(Scaled(320), Scaled(320));  // however many rows the buttons of plug-ins take
    if (isKiosk) {
        setGeometry(area);
    } else {  // a maximised window has this size when the user restores it
        const QSize frame(ScaleForDpi(8), ScaleForDpi(32));
        // At a scale of 100 %, an area of 1920 x 1040 gives a maximised window a restored size of
        // 1536 x 832. A normal one gets 800 x 600, but on an area of 1024 x 600 only 800 x 568, so
        // that its frame fits, too.
        const QSize usual = isMaximized ? area.size() * 0.8 : QSize(ScaleForDpi(800), ScaleForDpi(600));
        resize(usual.boundedTo(area.size() - frame));
        CenterOnScreen();
    }
    isMaximized ? showMaximized() : show();
}

bool TMainWindow::OpenDatabase()
{
    TArvDbs& dbs = GetDbs();
    if (!dbs.IsConfiguredTypeAvailable()) {
        ShowErrorMessage(
            TranslateText("!!Die Datenbank kann nicht geöffnet werden, da ein Treiberproblem vorliegt:") +
            "\r\n\r\n" + dbs.GetConfiguredTypeUnavailableMessage());
        return false;
    }
    // Reconnect must not reach DatabaseStateChanged yet: the forms would be told of a database
    // that may turn out to have no catalogue.
    dbs.OnConnect = {};
    PassOnDatabaseChanges();
    dbs.Reconnect();
    if (!dbs.IsConnected())
        return false;
    if (!dbs.TableExists(KATALOG)) {
        ShowErrorMessage(DescribeMissingCatalogue(GetConfig()));
        return false;
    }
    CheckPendingUpdate();  // a server tells only now which edition it has
    TellOfUnfinishedUpdate(GetConfig());
    const QString edition = GetCatalogueEdition(dbs);
    TellOfOtherEdition(GetConfig(), edition);
    TellOfOlderEdition(GetConfig(), edition);
    TellOfMissingFiles(dbs);
    dbs.OnConnect = [this] { DatabaseStateChanged(); };
    // Called by hand, as the connection was made while OnConnect was empty. It loads the user's
    // settings, so they are there before the plug-ins start.
    DatabaseStateChanged();
    if (!GetApiPluginManager().StartPlugins()) {
        close();
        return false;
    }
    // Comes before the plug-ins hear that the catalogue is ready, so they find the user's tables
    // converted. What a cut connection left undone is noted for CompleteOpening.
    m_areTablesUnprepared = !PrepareUserTables(dbs);
    GetApiPluginManager().NotifyCatalogueReady();
    // Filters of the project before must not stay among the loaded ones. OnFilterChanged is set
    // only after loading, so this first load doesn't run through FilterChanged.
    dbs.GetFilter().Clear();
    dbs.GetFilter().Load(GetConfig(), FindApiPluginManager());
    dbs.OnFilterChanged = [this] { FilterChanged(); };
    return true;
}

void TMainWindow::CompleteOpening()
{
    if (AreUpdatesMissing()) {
        CheckPendingUpdate();
        // The searches were made before the missing updates were looked at, so their hits may no
        // longer fit.
        if (m_searchPage)
            m_searchPage->ClearSearches();
    }
    // Goes through all the steps again, including those that succeeded the first time.
    if (m_areTablesUnprepared)
        m_areTablesUnprepared = !PrepareUserTables(GetDbs());
}

bool TMainWindow::OpenFirstPages()
{
    UpdateMainSelectionButton();
    ShowLanguageIndicator();
    NoteShownChoices();
    if (!HasMainSelection()) {
        const auto cursor = CreateWaitCursor();
        const TKeepRows keep(GetDbs());
        AddDefaultPages();
        SetWorkAreaHidden(false);
    } else if (!ChooseMainSelection()) {
        // Without a chosen main selection there is nothing to show, and the start counts as
        // failed.
        return false;
    }
    UpdateCommands();
    // The setting has no effect while the search command is hidden; the user pages come up then.
    const bool startsWithSearch = m_actions.search->isVisible() && GetConfig().Read(keys::StartsWithSearch);
    SelectPage(startsWithSearch ? SearchPage : UserPages);
    return true;
}

void TMainWindow::RemindOfUpdates()
{
    TNqDateSlice::ReadLastUpdate();  // the first period begins with the first start
    if (!UpdatesEnabled() || !m_registry.AskForUpdates)
        return;
    TNqDateSlice reminder;
    reminder.Configure(GetConfig(), keys::UpdateSection);
    // Asking for the date above comes before all these tests, so the first period also begins
    // where no reminder is shown.
    if (!reminder.IsDue())
        return;
    switch (m_registry.AskForUpdates(*this, reminder.OffersReset())) {
    case TUpdateAnswer::UpdateNow:
        StartUpdate(true);
        break;
    case TUpdateAnswer::ResetSchedule:
        TNqDateSlice::StoreLastUpdate();
        break;
    // Nothing is stored, so the last update keeps its date and the reminder can come again.
    case TUpdateAnswer::Later:
        break;
    }
}

void TMainWindow::DatabaseStateChanged()
{
    TArvDbs& dbs = GetDbs();
    m_toolBar->setEnabled(dbs.IsConnected());
    if (dbs.IsConnected()) {
        GetVis().Refresh();
        // Cleared before loading, so that nothing of an earlier project stays for a key the new
        // one doesn't have.
        GetUserSettings().Clear();
        GetUserSettings().Load(GetConfig(), true);
        m_hasUserSettings = true;
    } else if (std::exchange(m_hasUserSettings, false)) {
        // m_hasUserSettings lets this happen once for each load. Without it, a second notice of
        // the closed database, or one before the first connection, would save settings that were
        // never loaded. A failure to save doesn't keep the forms below from being told.
        Attempt([this] { GetUserSettings().Save(GetConfig()); });
        if (m_searchPage)
            Attempt([this] { m_searchPage->StoreState(); });
    }
    TellDatabaseChanged(*this, dbs);
    GetApiPluginManager().NotifyDatabaseChanged();
}

void TMainWindow::FilterChanged()
{
    // Set just while the forms are told, so that one of them can see that the change is new. The
    // plug-ins follow when the flag is off again.
    m_isFilterUnread = true;
    ForEachForm([this](TArvForm& form) { form.DisplayFilterChanged(*this); });
    m_isFilterUnread = false;
    GetApiPluginManager().NotifyFilterChanged();
}

void TMainWindow::AskKeepFilters()
{
    TArvFilter& filter = GetDbs().GetFilter();
    if (filter.CanAutosave())
        return;
    const QString question =
        TranslateText("!!Die Filtereinstellungen wurden geändert und Filter wurden aktiviert.") + "\r\n" +
        TranslateText("!!Möchten Sie den/die aktiven Filter beibehalten?");
    // Only an outright No switches the filters off; any other way out of the dialog keeps them.
    if (ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptYes) == ModalNo)
        filter.DeactivateAll(&GetConfig());
}

// Each step has its own Attempt, so a view that can't be deactivated doesn't cost the user the
// state of the search page. The view goes first, while everything it may need is still there.
void TMainWindow::PrepareToClose()
{
    Attempt([this] {
        if (TArvViewerForm* view = ActiveView())
            view->SetActive(false);
    });
    Attempt([this] { AskKeepFilters(); });
    Attempt([this] {
        if (m_searchPage)
            m_searchPage->StoreState();
    });
}

// False when a note or an order could not be stored, and the user wants to stay.
bool TMainWindow::MayCloseProject()
{
    // The related-info window may refuse to close, and the main window then stays as well.
    if (m_relatedInfo && m_relatedInfo->isVisible() && !m_relatedInfo->close())
        return false;
    if (!m_basketPage || m_basketPage->MayClose())
        return true;
    // Brings the page that refused to the front, so the user sees what is still open.
    SelectPage(BasketPage);
    return false;
}

void TMainWindow::closeEvent(QCloseEvent* event)
{
    if (!MayCloseProject()) {
        event->ignore();
        return;
    }
    event->accept();
    // A window can get a second close event, as when StartHasFailed closes it after StartUp
    // already did. All that follows runs only for the first.
    if (std::exchange(m_isClosed, true))
        return;
    m_links.StopListening();  // a link that came now would never be shown
    if (m_startScreen)
        m_startScreen->close();
    // Cleared before the steps below, while wasStarted keeps the answer for them and for Ended. A
    // start that was broken off has no filters or search state to keep.
    const bool wasStarted = std::exchange(m_isStarted, false);
    if (wasStarted)
        PrepareToClose();
    GetApiPluginManager().NotifyClosing();
    if (!GetApiPluginManager().IsAnyAnswering()) {  // else it may be asked for one of them
        m_pluginCommands->RemovePluginToolButtons();
        ArrangeToolButtons();
    }
    if (wasStarted && GetConfig().Read(keys::AboutBoxAtClosing))
        Attempt([this] { ShowAboutBox(true); });
    emit Ended(wasStarted);
}
