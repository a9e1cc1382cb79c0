/*
 * Builds the main window from menus, tool bar, work area and status bar, and keeps it up to date
 * with configuration, plug-ins and server. UpdateCommands decides which commands show and then
 * arranges the buttons. DoIdle does the recurring work: it follows changed settings, asks for a
 * new login and takes up what had to wait. After a broken connection, m_refreshTimer calls
 * ReadAgain until the server answers; that refreshes the frame and the page in view, and leaves
 * the other pages in m_unreadPages for ReadUnreadPage. Much of this depends on m_isStarted, which
 * SetWorkAreaHidden sets.
 */
#include "viewer/main_window.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/last_prices.h"
#include "dialogs/language_dialog.h"
#include "drivers/refused_login.h"
#include "fields/vis_object.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "frame/plugin_manager.h"
#include "imaging/pdf_application.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/typed_entries.h"
#include "interface/forms/waiting.h"
#include "interface/style/application.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "updates/updates_keys.h"
#include "viewer/background_form.h"
#include "viewer/configured_pictures.h"
#include "viewer/help_window.h"
#include "viewer/lists_on_server.h"
#include "viewer/main_status_bar.h"
#include "viewer/main_tool_bar.h"
#include "viewer/plugin_commands.h"
#include "viewer/print_menu.h"
#include "viewer/start_screen.h"
#include "viewer/viewer_keys.h"

#include <QActionGroup>
#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <QScopeGuard>
#include <QStackedWidget>

using namespace std::chrono_literals;

namespace {

constexpr auto refreshInterval = 3s;
constexpr auto firstRefresh = 500ms;  // most connections break for a moment only

// The three languages are compared as one list, in FollowOtherViewers and RefreshTexts, so a
// change of any of them is noticed.
QStringList ChosenLanguages(const TArvConfig& config)
{
    return {config.GetViewerLanguage(), config.GetDatabaseLanguage(), config.GetDocumentLanguage()};
}

}  // namespace

TMainWindow::TMainWindow(const TArvSession& session, TStartOptions options, TPageRegistry registry)
    : TArvMainForm(session, std::move(options)),
      m_registry(std::move(registry)),
      m_menuBar(new QMenuBar),
      m_pageActions(new QActionGroup(this)),
      m_toolBar(new TMainToolBar),
      m_workArea(new QStackedWidget),
      m_statusBar(new TMainStatusBar),
      m_selection(*this),
      m_links(*this, m_userPages, StartOptions())
{
    // The menus come first, as the plug-in commands get the menu bar and the later code uses the
    // actions.
    CreateMenus();
    m_pluginCommands = std::make_unique<TPluginCommands>(*this, *m_menuBar);
    DefaultStatusPanel = TMainStatusBar::TextPanel;
    connect(m_statusBar, &TMainStatusBar::LanguageClicked, this, &TMainWindow::Sprache1Click);
    connect(&GetAcrobatApp(), &TNqAcrobatApp::OnArvLinkCommando, this, &TMainWindow::QueueAcrobatLink);
    if (auto* application = qobject_cast<TNqApplication*>(qApp))
        connect(application, &TNqApplication::Failed, this, [this](const std::exception& exception) {
            const bool isCut = dynamic_cast<const TConnectionCut*>(&exception) && m_isStarted;
            // A running timer isn't started again, or a series of failures would put off the next
            // attempt each time.
            if (isCut && !m_refreshTimer.isActive())
                m_refreshTimer.start(firstRefresh);
        });
    connect(&m_refreshTimer, &QTimer::timeout, this, &TMainWindow::ReadAgain);
    // The refresh timer, in contrast, repeats until ReadAgain stops it.
    m_viewsTimer.setSingleShot(true);
    connect(&m_viewsTimer, &QTimer::timeout, this, &TMainWindow::RefreshViewsNow);
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_menuBar);
    layout->addWidget(m_toolBar);
    layout->addWidget(m_workArea, 1);
    layout->addWidget(m_statusBar);
}

void TMainWindow::CreateMenus()
{
    const auto addMenu = [this](const QString& name, const QString& caption) -> QMenu& {
        return *Named(name, m_menuBar->addMenu(caption));
    };
    TActions& actions = m_actions;

    QMenu& file = addMenu("Menu_Datei", "!!&Datei");
    actions.openProject = AddCommand(file, "ProjektOeffnen", "!!Projekt öffnen...", this,
                                     &TMainWindow::ProjektOeffnenClick, QKeySequence::Open);
    file.addSeparator();
    // The caption is empty here; UpdateMainSelectionButton takes it from the configuration, in the
    // current language.
    actions.mainSelection =
        AddCommand(file, "Maschinenauswahl1", {}, this, &TMainWindow::ChooseMainSelection);
    AddCommand(file, "Menu_Exit", "!!Programm be&enden", this, &QWidget::close, Qt::CTRL | Qt::Key_Q)
        ->setMenuRole(QAction::QuitRole);

    m_viewMenu = &addMenu("MenueAnsicht", "!!&Ansicht");
    actions.search = AddCommand(*m_viewMenu, "Suche1", "!!&Suche", this, [this] { SelectPage(SearchPage); });
    actions.basket =
        AddCommand(*m_viewMenu, "Bestellung1", "!!Beste&llung", this, [this] { SelectPage(BasketPage); });
    actions.search->setIcon(GetNamedPicture("ImgSearchBig"));
    actions.basket->setIcon(GetNamedPicture("ImgShopBasketBig"));
    // The action group is exclusive, as is Qt's default, so checking one page's action unchecks
    // the others.
    for (QAction* page : {actions.search, actions.basket})
        m_pageActions->addAction(page)->setCheckable(true);

    // These two belong to the window and not to a menu; ArrangeToolButtons puts them at the end of
    // the tool bar.
    actions.back =
        AddCommand(*this, "SpeedButtonZurueck", "!!&Zurück", this, &TMainWindow::GoBack, QKeySequence::Back);
    actions.forward =
        AddCommand(*this, "SpeedButtonVor", "!!&Vor", this, &TMainWindow::GoForward, QKeySequence::Forward);
    actions.back->setIcon(GetNamedPicture("ImgBackBig"));
    actions.forward->setIcon(GetNamedPicture("ImgForwardBig"));

    m_printMenu = new TPrintMenu(m_menuBar);
    m_menuBar->addMenu(m_printMenu);
    CreateOptionsMenu(addMenu("Optionen1", "!!Optionen"));

    QMenu& help = addMenu("Menu_Hilfe", "!!&Hilfe");
    AddCommand(help, "Menu_Inhalt", "!!In&halt", this, [this] { ShowHelp(helpContents); });
    help.addSeparator();
    AddCommand(help, "Menu_Infober", "!!Info &über...", this, [this] { ShowAboutBox(false); });
}

// Some commands call functions of the registry that may not be set. They don't test this
// themselves: UpdateCommands hides the commands for e-mail and for the choice of prices if their
// function is missing.
void TMainWindow::CreateOptionsMenu(QMenu& options)
{
    TActions& actions = m_actions;
    actions.update =
        AddCommand(options, "Aktualisierung1", "!!Aktualisierung...", this, [this] { StartUpdate(false); });
    AddCommand(options, "Sprache1", "!!Sprache...", this, &TMainWindow::Sprache1Click);
    actions.emailOptions = AddCommand(options, "EmailOptionen1", "!!E-Mail-Optionen...", this, [this] {
        m_registry.ShowEmailSetup(*this, !GetConfig().Read(keys::QuotationSystem));
    });
    actions.selectPrices = AddCommand(options, "mnu_SelectPreise", "!!Anzeige von Preisen...", this, [this] {
        // The texts are read again only if the dialog reports a change.
        if (m_registry.ShowPriceSelection(*this, false))
            RefreshTexts();
    });
    actions.importPrices = AddCommand(options, "mnu_ImportPreise", "!!Preisinformation einlesen...", this,
                                      &TMainWindow::ImportPricesClick);
    AddCommand(options, "Menu_BestAdrUpdate", "!!Aktualisiere Benutzereinstellungen...", this,
               &TMainWindow::Menu_BestAdrUpdateClick);
    actions.autoPreview = AddCommand(options, "autoPreview", "!!automatischer Wechsel zum Preview", this,
                                     &TMainWindow::AutoPreviewClick);
    actions.autoPreview->setCheckable(true);
}

void TMainWindow::ShowLanguageIndicator()
{
    const bool hasFlags = GetConfig().ShowLanguageFlags();
    // Without flags the icon is null, and the status bar shows the language code in its place.
    m_statusBar->ShowLanguage(CurrentLanguage(),
                              hasFlags ? FlagOfInterfaceLanguage(*this, CurrentLanguage()) : QIcon());
}

// Must be called again whenever a page, a registry function's precondition or a configuration
// value used here changes. Commands that don't apply are hidden, not greyed.
void TMainWindow::UpdateCommands()
{
    const TArvConfig& config = GetConfig();
    // Data older than the version with currencies is taken to have prices, without a look at the
    // key; from that version on, the key decides.
    const bool hasPrices = config.GetDataVersion() < firstWith::Currencies || config.Read(keys::WithPrices);
    const bool hasPages = UserPageCount() > 0 || m_searchPage || m_basketPage;
    m_actions.openProject->setVisible(HasProjectMenu());
    m_actions.mainSelection->setVisible(HasMainSelection(true));
    m_actions.search->setVisible(m_searchPage && config.Read(keys::WithSearch));
    m_actions.basket->setVisible(m_basketPage);
    m_viewMenu->menuAction()->setVisible(hasPages);
    m_actions.back->setVisible(hasPages);
    m_actions.forward->setVisible(hasPages);
    m_actions.update->setVisible(m_registry.RunUpdateManager && config.Read(keys::WithUpdates));
    m_actions.emailOptions->setVisible(bool(m_registry.ShowEmailSetup));
    m_actions.importPrices->setVisible(m_registry.ShowPriceImport && hasPrices);
    m_actions.selectPrices->setVisible(m_registry.ShowPriceSelection && hasPrices &&
                                       config.GetDataVersion() >= firstWith::PriceCountries);
    m_actions.autoPreview->setVisible(!m_userPages.OfKind<TCataloguePage>().isEmpty() &&
                                      config.Read(keys::WithPreview));
    m_actions.autoPreview->setChecked(config.Read(keys::AutoPreview));
    m_printMenu->SetPage(ActiveView());
    // This comes after the visibility is set, because the tool bar leaves out invisible actions
    // when it breaks its rows.
    ArrangeToolButtons();
}

void TMainWindow::ArrangeToolButtons()
{
    // Both arrows are also passed as clear icons, so they are among the first to lose their
    // captions when that saves a row.
    const QList<QAction*> ways = {m_actions.back, m_actions.forward};
    // The null pointers are the lines between groups. If the main selection is hidden, its line
    // goes too, as no row begins with one.
    const QList<QAction*> beforePages = {m_actions.mainSelection, nullptr};
    const QList<QAction*> afterPlugins = {m_actions.basket, nullptr};
    m_toolBar->SetButtons(beforePages + m_userPages.Actions() + QList<QAction*>{m_actions.search} +
                              m_pluginCommands->ToolButtonActions() + afterPlugins + ways,
                          ways);
}

void TMainWindow::UpdateMainSelectionButton()
{
    const TArvConfig& config = GetConfig();
    m_actions.mainSelection->setIcon(
        ReadButtonPicture(config, keys::MainSelectionPicture, "ImgHauptauswahlBig"));
    m_actions.mainSelection->setText(
        config.ReadMultiSprache(keys::MainSelectionCaption, "!!&Hauptauswahl").GetText(CurrentLanguage()));
}

// Creates m_background, which SetWorkAreaHidden uses without a test, so this must have run before.
void TMainWindow::LoadLogos()
{
    m_toolBar->SetLogo(ReadPicture(GetConfig(), keys::TopLogo));
    m_toolBar->SetPicturesAboveCaptions(GetConfig().Read(keys::PicturesAboveCaptions));
    m_smallLogo = ReadPicture(GetConfig(), keys::SmallLogo);
    // Deleting the old background also takes it out of the work area, so the stack never holds two
    // of them.
    delete m_background;
    m_background = new TFormBackground(this);
    m_workArea->addWidget(m_background);
}

void TMainWindow::SetWorkAreaHidden(bool hide)
{
    // With the flag off, idle work and failed connections start no reading while the window is
    // loading.
    m_isStarted = !hide;
    for (QWidget* bar : QList<QWidget*>{m_menuBar, m_toolBar, m_statusBar})
        bar->setHidden(hide);
    m_background->SetLoading(hide);
    // When the bars come back, the background stays the current widget until a page is selected
    // elsewhere.
    if (hide)
        m_workArea->setCurrentWidget(m_background);
}

// Keeps what the window shows now, so that FollowOtherViewers can tell a change made by another
// viewer from the present state.
void TMainWindow::NoteShownChoices()
{
    m_shownLanguages = ChosenLanguages(GetConfig());
    m_shownPrices = GetShownPrices(GetConfig());
    m_shownUpdates = GetConfig().Read(keys::InstalledUpdates);
}

// A dialog may be about the prices that show, or be the one that changes them.
void TMainWindow::FollowOtherViewers()
{
    if (!m_isStarted)
        return;
    // The language is followed even while a dialog is open; everything after the next test waits
    // until it is closed.
    if (ChosenLanguages(GetConfig()) != m_shownLanguages)
        ChangeInterfaceLanguage(GetConfig().GetViewerLanguage());
    if (QApplication::activeModalWidget())
        return;
    if (GetConfig().Read(keys::InstalledUpdates) != m_shownUpdates) {
        CheckPendingUpdate();  // the first one brings a database that wasn't there when this viewer started
        RefreshPositions();
    }
    if (GetShownPrices(GetConfig()) != m_shownPrices)
        RefreshTexts();
    // The lists can go to the server while this window, of the disc, stays open.
    if (QGuiApplication::applicationState() == Qt::ApplicationActive && WereListsUsedOnServer(GetConfig())) {
        BeginListBesideThoseOnServer(GetDbs());
        if (m_basketPage)
            m_basketPage->ShowCurrentBasket();
    }
}

// Notes and orders that can't be stored are tried again by themselves, as soon as the server lets the user
// in. Whoever cancels isn't asked again at once, unless he has read another message that something failed.
void TMainWindow::AskForNewLogin()
{
    const QWidget* modal = QApplication::activeModalWidget();
    if (modal && !qobject_cast<const TArvForm*>(modal))  // notes are written in a modal window, too
        m_loginPause = {};
    else if (m_isStarted && IsLoginRefused(GetDbs()) && m_loginPause.hasExpired() &&
             !QApplication::activePopupWidget() && !LogInAgain(GetDbs()))
        m_loginPause.setRemainingTime(1min);
}

// Runs again and again while the program is idle, so each step first tests whether there is
// something to do.
void TMainWindow::DoIdle(bool&)
{
    FollowOtherViewers();
    AskForNewLogin();
    // Starting a running timer would begin its three seconds anew at each idle call, and it might
    // never fire.
    if (m_isStarted && MustCompleteOpening() && !m_refreshTimer.isActive())
        m_refreshTimer.start(refreshInterval);
    // A refresh asked for during a modal dialog is made up for here once the dialog is closed.
    if (m_isRefreshWaiting && !QApplication::activeModalWidget())
        RefreshViews();
    if (m_isFilterWaiting && m_isStarted)
        ReloadFilter();
    m_actions.back->setEnabled(m_isStarted && CanGoBack());
    m_actions.forward->setEnabled(m_isStarted && CanGoForward());
    if (m_isStarted)
        m_printMenu->SetPage(ActiveView());
    // Buttons may have come or gone, which can change the rows.
    if (m_pluginCommands->QueryPluginButtonStates())
        m_toolBar->Arrange();
    m_links.ContinueQueue();
}

// Reads a change mark just to see whether the reading fails; the value isn't used. A database that
// isn't connected counts as answering, since there is nothing to ask.
bool TMainWindow::IsServerAnswering() const
{
    try {
        if (GetDbs().IsConnected())
            GetDbs().GetDataBase().ReadChangeMark(BEST_H);
        return true;
    } catch (const NqException&) {
        return false;
    }
}

// After a broken connection, what was to be read still shows in its former state, or not at all. A page that
// is just being loaded would not survive it. At the end of a slow line, each page keeps the user waiting, so
// the hidden ones are read when they show.
void TMainWindow::ReadAgain()
{
    const TTimerPace pace(m_refreshTimer, refreshInterval);
    if (!m_isStarted)  // new pages read everything by themselves
        return m_refreshTimer.stop();
    // The timer goes on running here, so the next tick tries again.
    if (IsLettingMessagesThrough() || QApplication::activeModalWidget() ||
        QApplication::activePopupWidget() || !IsServerAnswering())
        return;
    CompleteOpening();
    // The opening can fail once more; then too the timer keeps running, and no page is read yet.
    if (MustCompleteOpening())
        return;
    m_refreshTimer.stop();
    // The page in view is on the list as well; ReadUnreadPage at the end takes it off again.
    m_unreadPages = m_workArea->findChildren<TArvViewerForm*>(Qt::FindDirectChildrenOnly);
    {
        // Qt passes a language change on from parent to child. The filter stops it at the work
        // area, so menus and bars get it but the pages don't. The guard removes the filter even if
        // an exception ends the block, as later language changes must reach the pages.
        m_workArea->installEventFilter(this);
        const auto end = qScopeGuard([this] { m_workArea->removeEventFilter(this); });
        QEvent again(QEvent::LanguageChange);  // so that controls get their texts, too
        QCoreApplication::sendEvent(this, &again);
    }
    // If a change of the filter couldn't be read before, it is carried out in full now; otherwise
    // only the plug-ins are told.
    if (m_isFilterUnread)
        FilterChanged();
    else
        GetApiPluginManager().NotifyFilterChanged();
    ReadUnreadPage();
}

// Only ReadAgain listens, which leaves the pages out.
bool TMainWindow::eventFilter(QObject* object, QEvent* event)
{
    return (object == m_workArea && event->type() == QEvent::LanguageChange) ||
           TArvMainForm::eventFilter(object, event);
}

// A catalogue page reads its rows with its texts, and stays in place; once more would take as long again.
void TMainWindow::ReadUnreadPage()
{
    TArvViewerForm* page = ActiveView();
    // This also covers the case of no active page, as the list holds no null pointer.
    if (!m_unreadPages.contains(page))
        return;
    // The page stays on the list, and the timer leads back through ReadAgain.
    if (!IsServerAnswering())  // what is shown stays in view
        return m_refreshTimer.start(refreshInterval);
    // Taken off before the reading starts, so that a further call during it doesn't read the same
    // page twice.
    m_unreadPages.removeOne(page);
    const auto cursor = CreateWaitCursor();
    const TKeepRows keep(GetDbs());
    THistoryObject place;
    // The place must be noted before the page reads anew, since it is where GoToHistoryEntry
    // returns to at the end.
    page->FillHistoryEntry(place);
    QEvent again(QEvent::LanguageChange);
    QCoreApplication::sendEvent(page, &again);
    // A catalogue page without a valid place does go on, and is read like the other pages.
    if (place.Valid && qobject_cast<TCataloguePage*>(page))
        return;
    page->ForEachForm([this](TArvForm& form) { form.DisplayFilterChanged(*this); });
    page->GoToHistoryEntry(place);
}

// The forms show values through the visual settings, so these come first.
void TMainWindow::RefreshTexts()
{
    if (m_isStarted) {
        // The comparison must precede NoteShownChoices, which overwrites m_shownLanguages and
        // would hide the change.
        if (ChosenLanguages(GetConfig()) != m_shownLanguages)
            ShowStatusText(ActiveView() ? ActiveView()->GetStatusCaption() : QString());
        NoteShownChoices();
        GetVis().Refresh();
        m_userPages.RefreshCaptions(GetDatabaseLanguage());
        UpdateMainSelectionButton();
        ShowLanguageIndicator();
        m_pluginCommands->RefreshPluginTexts();
        // New captions have other widths, so the buttons may need more rows or fewer.
        m_toolBar->Arrange();
    }
    // Before the start, only this part runs; the window's own texts are left alone.
    TArvMainForm::RefreshTexts();
}

void TMainWindow::ShowProgress(bool isBusy) { m_statusBar->ShowProgress(isBusy); }

void TMainWindow::ShowProgressPosition(int position, int maximum)
{
    m_statusBar->ShowProgressPosition(position, maximum);
}

// The basket page may work with a database of its own, so it is asked first.
TArvDbs& TMainWindow::GetQuotationDbs() const
{
    return m_basketPage ? m_basketPage->GetQuotationDbs() : TArvMainForm::GetQuotationDbs();
}

// A form with a topic of its own has taken F1 already.
void TMainWindow::keyPressEvent(QKeyEvent* event)
{
    // While the start screen exists, Enter belongs to it and never reaches the scanned text.
    if (m_startScreen && IsEnter(event->key()))
        m_startScreen->SetReady();
    else if (event->key() == Qt::Key_F1)
        ShowHelp(helpContents);
    else if (!TakeScanned(*event))
        TArvMainForm::keyPressEvent(event);
}

// On a drawing, for instance, nobody else takes a number and its Enter.
bool TMainWindow::TakeScanned(const QKeyEvent& key)
{
    // Characters are collected but not taken: the function still returns false for them, so they
    // go on to the base class.
    if (IsTyping(key))
        m_scanned.Add(key.text());
    // Without a digit it is no number: after "abc", Enter goes on as an ordinary key, while after
    // "4711" it is taken here.
    if (!IsEnter(key.key()) || !m_scanned.GoesOn() || !HasDigit(m_scanned.Text()))
        return false;
    m_scanned.Forget();
    QuickSearchFor(m_scanned.Text());
    return true;
}

void TMainWindow::showEvent(QShowEvent* event)
{
    TArvMainForm::showEvent(event);
    // Plug-ins are told at every showing, not just the first, and after the base class has handled
    // the event.
    GetApiPluginManager().NotifyWindow("MAINWINDOW", *this);
}
