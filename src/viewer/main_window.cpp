#include "viewer/main_window.h"

#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "dialogs/language_dialog.h"
#include "fields/vis_object.h"
#include "foundation/text/translation.h"
#include "frame/link_command.h"
#include "frame/plugin_manager.h"
#include "frame/status_bar.h"
#include "interface/forms/form_building.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "viewer/background_form.h"
#include "viewer/configured_pictures.h"
#include "viewer/help_window.h"
#include "viewer/main_tool_bar.h"
#include "viewer/start_screen.h"
#include "viewer/viewer_keys.h"

#include <QActionGroup>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <QStackedWidget>
#include <QToolButton>

namespace {

enum TPanel
{
    TimePanel,
    DatePanel,
    SparePanel,
    TextPanel,
};

}  // namespace

TMainWindow::TMainWindow(const TArvSession& session, TStartOptions options, TPageRegistry registry)
    : TArvMainForm(session, std::move(options)),
      m_registry(std::move(registry)),
      m_menuBar(new QMenuBar),
      m_pageActions(new QActionGroup(this)),
      m_toolBar(new TMainToolBar),
      m_workArea(new QStackedWidget),
      m_statusBar(new TStatusBar),
      m_handOver(handOverName),
      m_linkChannel(linkChannelName)
{
    CreateMenus();
    CreateStatusBar();
    auto* layout = MakeTightLayout<QVBoxLayout>(this);
    layout->addWidget(m_menuBar);
    layout->addWidget(m_toolBar);
    layout->addWidget(m_workArea, 1);
    layout->addWidget(m_statusBar);

    connect(&m_handOver, &TProcessListener::MessageReceived, this, &TMainWindow::ReceiveHandOver);
    m_linkChannel.OnQuestion = [this](const QByteArray& message) { return WMLinkCommand(message); };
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
    actions.mainSelection =
        AddCommand(file, "Maschinenauswahl1", {}, this, &TMainWindow::ChooseMainSelection);
    AddCommand(file, "Menu_Exit", "!!Programm be&enden", this, &QWidget::close, Qt::CTRL | Qt::Key_Q);

    m_viewMenu = &addMenu("MenueAnsicht", "!!&Ansicht");
    actions.search = AddCommand(*m_viewMenu, "Suche1", "!!&Suche", this, [this] { SelectPage(SearchPage); });
    actions.basket =
        AddCommand(*m_viewMenu, "Bestellung1", "!!Beste&llung", this, [this] { SelectPage(BasketPage); });
    actions.search->setIcon(GetNamedPicture("ImgSearchBig"));
    actions.basket->setIcon(GetNamedPicture("ImgShopBasketBig"));
    for (QAction* page : {actions.search, actions.basket})
        m_pageActions->addAction(page)->setCheckable(true);

    actions.back =
        AddCommand(*this, "SpeedButtonZurueck", "!!&Zurück", this, &TMainWindow::GoBack, QKeySequence::Back);
    actions.forward =
        AddCommand(*this, "SpeedButtonVor", "!!&Vor", this, &TMainWindow::GoForward, QKeySequence::Forward);
    actions.back->setIcon(GetNamedPicture("ImgBackBig"));
    actions.forward->setIcon(GetNamedPicture("ImgForwardBig"));

    m_printMenu = &addMenu("ElMenuItemPrint", "!!D&rucken");
    const auto addPrint = [&](TPrintScope scope, const QString& name, const QString& caption) {
        actions.printCatalogue[scope] = AddCommand(*m_printMenu, name, caption, this, [this, scope] {
            if (auto* page = qobject_cast<TCataloguePage*>(ActiveView()))
                page->PrintCurrent(scope);
        });
    };
    addPrint(TPrintScope::Drawing, "Menu_AktuelleZeichnung", "!!Aktuelle &Zeichnung...");
    addPrint(TPrintScope::Section, "MenuPrintAktuellenAusschnitt", "!!Aktuellen Zeichnungsausschnitt...");
    addPrint(TPrintScope::PartsList, "Menu_AktuelleStckliste", "!!Aktuelle &Stückliste...");
    addPrint(TPrintScope::DrawingAndPartsList, "AktuelleZeichnungundStckliste1",
             "!!Aktuelle Zeichnung und Stückliste...");
    addPrint(TPrintScope::AllSheetsAndPartsList, "MenuItemPrintComplete",
             "!!Alle Zeichnungen und Stückliste...");
    actions.printDocument =
        AddCommand(*m_printMenu, "MenuItemPrintPdf", "!!Dokument drucken...", this, [this] {
            if (auto* page = qobject_cast<TDocumentPage*>(ActiveView()))
                page->Print();
        });
    actions.printOrder = AddCommand(*m_printMenu, "MenuItemPrintOrder", "!!Aktuelle Bestelll&iste drucken...",
                                    this, [this] { m_basketPage->PrintBasket(); });

    QMenu& options = addMenu("Optionen1", "!!Optionen");
    actions.update =
        AddCommand(options, "Aktualisierung1", "!!Aktualisierung...", this, [this] { StartUpdate(false); });
    AddCommand(options, "Sprache1", "!!Sprache...", this, &TMainWindow::Sprache1Click);
    actions.emailOptions = AddCommand(options, "EmailOptionen1", "!!E-Mail-Optionen...", this, [this] {
        m_registry.ShowEmailSetup(*this, !GetConfig().Read(keys::QuotationSystem));
    });
    actions.selectPrices = AddCommand(options, "mnu_SelectPreise", "!!Anzeige von Preisen...", this, [this] {
        if (m_registry.ShowPriceSelection(*this))
            RefreshTexts();
    });
    actions.importPrices = AddCommand(options, "mnu_ImportPreise", "!!Preisinformation einlesen...", this,
                                      &TMainWindow::ImportPricesClick);
    AddCommand(options, "Menu_BestAdrUpdate", "!!Aktualisiere Benutzereinstellungen...", this,
               &TMainWindow::Menu_BestAdrUpdateClick);
    actions.autoPreview = AddCommand(options, "autoPreview", "!!automatischer Wechsel zum Preview", this,
                                     &TMainWindow::AutoPreviewClick);
    actions.autoPreview->setCheckable(true);

    QMenu& help = addMenu("Menu_Hilfe", "!!&Hilfe");
    AddCommand(help, "Menu_Inhalt", "!!In&halt", this, [this] { ShowHelp(helpContents); });
    help.addSeparator();
    AddCommand(help, "Menu_Infober", "!!Info &über...", this, [this] { ShowAboutBox(false); });
}

void TMainWindow::CreateStatusBar()
{
    for (int panel = TimePanel; panel < TextPanel; ++panel)
        m_statusBar->AddTextPanel();
    m_statusBar->AddTextPanel(Qt::AlignHCenter, true);
    DefaultStatusPanel = TextPanel;

    auto* progress = new QWidget;  // as wide as the clock, so that the text stands in the middle
    progress->setFixedWidth(Scaled(120));
    m_busySign = new TNqBiAutoProgress;
    m_progressBar = new TNqProgressBar;
    m_progressBar->setTextVisible(false);
    auto* bars = MakeTightLayout<QHBoxLayout>(progress, styleSpacing);
    for (QWidget* bar : QList<QWidget*>{m_busySign, m_progressBar}) {
        bars->addWidget(bar);
        bar->hide();
    }
    m_statusBar->AddControlPanel(progress);

    m_languageButton = new QToolButton;
    m_languageButton->setObjectName("Flag");
    m_languageButton->setAutoRaise(true);
    m_languageButton->setFocusPolicy(Qt::NoFocus);  // the keyboard has the menu
    m_languageButton->setToolTip("!!Sprache...");
    m_languageButton->setIconSize({Scaled(24), Scaled(15)});
    m_languageButton->setFixedSize(Scaled(40), Scaled(24));
    connect(m_languageButton, &QToolButton::clicked, this, &TMainWindow::Sprache1Click);
    m_statusBar->AddControlPanel(m_languageButton);

    auto* clock = new QTimer(this);
    clock->callOnTimeout(this, &TMainWindow::ShowClock);
    clock->setTimerType(Qt::PreciseTimer);
    clock->start(1000);
    ShowClock();
}

void TMainWindow::ShowClock()
{
    const QDateTime now = QDateTime::currentDateTime();
    m_statusBar->SetPanelText(TimePanel, now.toString("hh:mm:ss"));
    m_statusBar->SetPanelText(DatePanel, now.toString("yyyy-MM-dd"));
}

void TMainWindow::ShowLanguageIndicator()
{
    m_languageButton->setIcon(
        GetConfig().ShowLanguageFlags() ? FlagOfInterfaceLanguage(*this, CurrentLanguage()) : QIcon());
    m_languageButton->setText(CurrentLanguage());
}

void TMainWindow::UpdateCommands()
{
    const TArvConfig& config = GetConfig();
    const bool hasPrices = config.GetDataVersion() < firstWith::Currencies || config.Read(keys::WithPrices);
    const bool hasPages = !m_userPages.isEmpty() || m_searchPage || m_basketPage;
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
    m_actions.autoPreview->setVisible(!PagesOf<TCataloguePage>().isEmpty() && config.Read(keys::WithPreview));
    m_actions.autoPreview->setChecked(config.Read(keys::AutoPreview));
    UpdatePrintCommands();
    ArrangeToolButtons();
}

void TMainWindow::UpdatePrintCommands()
{
    const TArvViewerForm* view = ActiveView();
    const auto* catalogue = qobject_cast<const TCataloguePage*>(view);
    const auto* documents = qobject_cast<const TDocumentPage*>(view);
    const bool printsCatalogue = catalogue && catalogue->CanPrint();
    const bool printsOrders = view && view == m_basketPage && !IsQuotationSystem();
    const int sheets = printsCatalogue ? catalogue->SheetCount() : 0;

    QMap<TPrintScope, QAction*>& prints = m_actions.printCatalogue;
    for (auto print = prints.begin(); print != prints.end(); ++print)
        (*print)->setVisible(print.key() == TPrintScope::AllSheetsAndPartsList ? sheets > 1
                                                                               : printsCatalogue);
    prints[TPrintScope::Drawing]->setEnabled(sheets > 0);
    prints[TPrintScope::DrawingAndPartsList]->setEnabled(sheets > 0);
    prints[TPrintScope::Section]->setEnabled(sheets > 0 && !catalogue->IsPreviewMode() &&
                                             catalogue->CanPrintSection());
    m_actions.printDocument->setVisible(documents);
    m_actions.printDocument->setEnabled(documents && documents->CanPrint());
    m_actions.printOrder->setVisible(printsOrders);
    m_actions.printOrder->setEnabled(printsOrders && m_basketPage->HasBaskets());
    m_printMenu->menuAction()->setVisible(printsCatalogue || documents || printsOrders);
}

void TMainWindow::ArrangeToolButtons()
{
    QList<QAction*> buttons = {m_actions.mainSelection, nullptr};
    for (const TUserWindowListType& page : m_userPages)
        buttons += page.action;
    m_toolBar->SetButtons(buttons + QList<QAction*>{m_actions.search, m_actions.basket, nullptr,
                                                    m_actions.back, m_actions.forward});
}

void TMainWindow::UpdateMainSelectionButton()
{
    const TArvConfig& config = GetConfig();
    m_actions.mainSelection->setIcon(
        ReadButtonPicture(config, keys::MainSelectionPicture, "ImgHauptauswahlBig"));
    m_actions.mainSelection->setText(
        config.ReadMultiSprache(keys::MainSelectionCaption, "!!&Hauptauswahl").GetText(CurrentLanguage()));
}

void TMainWindow::LoadLogos()
{
    m_toolBar->SetLogo(ReadPicture(GetConfig(), keys::TopLogo));
    m_toolBar->SetPicturesAboveCaptions(GetConfig().Read(keys::PicturesAboveCaptions));
    m_smallLogo = ReadPicture(GetConfig(), keys::SmallLogo);
    delete m_background;
    m_background = new TFormBackground(this);
    m_workArea->addWidget(m_background);
}

void TMainWindow::SetWorkAreaHidden(bool hide)
{
    m_isStarted = !hide;
    for (QWidget* bar : QList<QWidget*>{m_menuBar, m_toolBar, m_statusBar})
        bar->setHidden(hide);
    m_background->SetLoading(hide);
    if (hide)
        m_workArea->setCurrentWidget(m_background);
}

void TMainWindow::DoIdle(bool&)
{
    m_actions.back->setEnabled(m_isStarted && CanGoBack());
    m_actions.forward->setEnabled(m_isStarted && CanGoForward());
    if (m_isStarted)
        UpdatePrintCommands();
    if (!m_queue.isEmpty())  // it has waited for a dialog or for the start
        QMetaObject::invokeMethod(this, &TMainWindow::WMRunQueuedLink, Qt::QueuedConnection);
}

// The forms show values through the visual settings, so these come first.
void TMainWindow::RefreshTexts()
{
    if (m_isStarted) {
        GetVis().Refresh();
        RefreshUserPageCaptions();
        UpdateMainSelectionButton();
        ShowLanguageIndicator();
        m_toolBar->Arrange();
    }
    TArvMainForm::RefreshTexts();
}

void TMainWindow::ShowProgress(bool isBusy)
{
    if (isBusy)
        m_progressBar->hide();
    m_busySign->setVisible(isBusy);
    m_busySign->SetEnableAnimation(isBusy);
}

void TMainWindow::ShowProgressPosition(int position, int maximum)
{
    m_progressBar->setVisible(maximum > 0);
    if (maximum <= 0)
        return;
    ShowProgress(false);
    m_progressBar->SetMax(maximum);
    m_progressBar->SetPosition(position);
}

TArvDbs& TMainWindow::GetQuotationDbs() const
{
    return m_basketPage ? m_basketPage->GetQuotationDbs() : TArvMainForm::GetQuotationDbs();
}

// A form with a topic of its own has taken F1 already.
void TMainWindow::keyPressEvent(QKeyEvent* event)
{
    if (m_startScreen && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        m_startScreen->SetReady();
    else if (event->key() == Qt::Key_F1)
        ShowHelp(helpContents);
    else
        TArvMainForm::keyPressEvent(event);
}

void TMainWindow::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::BackButton)
        m_actions.back->trigger();
    else if (event->button() == Qt::ForwardButton)
        m_actions.forward->trigger();
}

void TMainWindow::showEvent(QShowEvent* event)
{
    TArvMainForm::showEvent(event);
    GetApiPluginManager().NotifyWindow("MAINWINDOW", *this);
}
