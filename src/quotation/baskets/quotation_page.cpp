/*
 * Builds the page from the list of orders and, below it, the items of the selected one, and keeps
 * buttons and menu in step with configuration, connection and selection. A selection goes from the
 * list through OrdersSelectionChanged to ShowOrder, which hands the order to the items and to
 * UpdateButtons. UpdateState covers the wider changes and calls UpdateButtons as well. The
 * configuration must exist before the database, and both before the two forms; the destructor
 * starts with the forms. TFormStdQuotation wraps the page, passes activation down to it and its
 * signal up.
 */
#include "quotation/baskets/quotation_page.h"

#include "foundation/files/file_tools.h"
#include "foundation/text/translation.h"
#include "frame/page_registry.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/form_building.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "quotation/baskets/basket_items.h"
#include "quotation/baskets/orders_grid.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/quotation_database.h"
#include "quotation/reports/report_dialog.h"
#include "quotation/settings/settings_window.h"

#include <QMenu>
#include <QMenuBar>
#include <QShortcut>
#include <QStackedWidget>

void RegisterQuotationPage(TPageRegistry& pages)
{
    // Only a factory is stored here; configuration, database and forms come into being when it is
    // called.
    pages.MakeQuotationPage = [](TArvForm& owner, TPageHost& host) {
        return new TFormStdQuotation(owner, host);
    };
}

static QHBoxLayout* MakeRow(int verticalMargin)
{
    auto* row = new QHBoxLayout;
    row->setContentsMargins(Scaled(16), Scaled(verticalMargin), Scaled(16), Scaled(verticalMargin));
    row->setSpacing(Scaled(8));
    return row;
}

// m_dbs is built from *m_config. That works because the header declares m_config first: members
// are initialised in the order of their declaration, not of this list.
TFormQuotation::TFormQuotation(TArvForm& owner, TPageHost& host)
    : TArvForm(&owner),
      m_host(host),
      m_config(std::make_unique<TOrderArvConfig>()),
      m_dbs(std::make_unique<TOrderArvDbs>(*m_config)),
      m_content(new QStackedWidget),
      m_panel(Named("PanelMain", new QWidget)),
      m_emptyNotice(new TEmptyNotice)
{
    HelpContext = quotationHelpContext;
    m_config->MainConfig = &GetConfig();
    OpenConfiguration();
    // Both callbacks are set only after OpenConfiguration, so nothing that happens in there can
    // reach them while m_orders and m_items are still null.
    m_dbs->OnConnect = [this] { DbsConnected(); };
    m_dbs->OnChange = [this](TChange change, const QString& table, const TArvRecord& record,
                             const TArvKey& key) {
        ForEachForm([&](TArvForm& form) { form.NotifyDatabaseEvent(change, table, record, key); });
    };

    // The grid's base class asks this page for GetQuotationConfig and GetQuotationDbs while it is
    // constructed, so both objects must exist by now.
    m_orders = new TFormOrders(*this);
    m_items = new TFormOrderItems(*this, host);
    connect(m_orders, &TFormOrders::OnSelectionChanged, this, &TFormQuotation::OrdersSelectionChanged);
    m_orders->GetRecordGrid().SetOnNew([this] { NewBasket(); });
    m_orders->GetRecordGrid().SetOnDelete([this] { DeleteOrder(); });
    connect(m_items, &TArvForm::RelatedInfoRequested, this, &TArvForm::FireRelatedInfoRequest);

    // A number typed into either list but not found there goes on to the host's quick search.
    for (const TArvForm* lists : std::initializer_list<TArvForm*>{m_orders, m_items})
        for (const TNqStringGrid* grid : lists->findChildren<TNqStringGrid*>())
            connect(grid, &TNqStringGrid::NumberNotFound, this,
                    [&host](const QString& typed) { host.QuickSearchFor(typed); });

    auto* upper = Named("PanelOrders", new QWidget);
    auto* upperLayout = MakeTightLayout<QVBoxLayout>(upper);
    upperLayout->addWidget(MakeOrdersBar());
    upperLayout->addWidget(MakeHairline());
    upperLayout->addWidget(m_orders, 1);
    auto* splitter = new TSplitter(Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(upper);
    splitter->addWidget(m_items);
    splitter->setSizes({Scaled(300), Scaled(300)});
    auto* panelLayout = MakeTightLayout<QVBoxLayout>(m_panel);
    panelLayout->addWidget(splitter, 1);
    panelLayout->addWidget(MakeHairline());
    panelLayout->addLayout(MakeDocumentBar());

    m_content->addWidget(m_panel);
    m_content->addWidget(m_emptyNotice);
    SetGround(*this, QPalette::Base);
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_content);
    // Needs the buttons that MakeOrdersBar and MakeDocumentBar have made. There is no menu yet, so
    // its part is skipped.
    UpdateState();
}

// The forms look at configuration and database, which are gone when the base class would delete them.
TFormQuotation::~TFormQuotation()
{
    // The callbacks go first, so that nothing the database reports during the teardown reaches
    // forms that are being deleted.
    m_dbs->OnConnect = {};
    m_dbs->OnChange = {};
    delete m_items;
    delete m_orders;
    // The menu bar is its parent and may have deleted it already; the QPointer is null then, and
    // the delete does nothing.
    delete m_menu;
    m_dbs->SetConnected(false);
    DeleteFileAndForget(m_temporaryFile);
}

TArvConfig& TFormQuotation::GetQuotationConfig() const { return *m_config; }

TArvDbs& TFormQuotation::GetQuotationDbs() const { return *m_dbs; }

QWidget* TFormQuotation::MakeOrdersBar()
{
    m_new = MakeButton("btnNew", "!!Neuer Warenkorb", this, &TFormQuotation::NewBasket);
    m_copy = MakeButton("btnCopyOrder", "!!Kopieren", this, &TFormQuotation::CopyOrder);
    m_delete = MakeButton("btnDeleteOrder", "!!Löschen", this, &TFormQuotation::DeleteOrder);
    QHBoxLayout* row = MakeRow(4);
    row->addWidget(new THeading("!!bestehende Angebote/Bestellungen", TTextKind::Caption), 1);
    for (QPushButton* button : {m_new, m_copy, m_delete})
        row->addWidget(button);
    auto* bar = Named("PanelButtons", new QWidget);
    bar->setLayout(row);
    SetGround(*bar, QPalette::Window);
    return bar;
}

TFormQuotation::TDocumentMenu TFormQuotation::MakeDocumentMenu(const QString& name, const QString& caption,
                                                               void (TFormQuotation::*command)(TOrderMode))
{
    auto* menu = new QMenu(this);
    // "Print" with "Quote" gives the action "menuPrintQuote" under the button "btnPrint". The
    // action's lambda holds command and mode by value, because it runs long after this function
    // has returned.
    const auto add = [&](const QString& kind, const QString& text, TOrderMode mode) {
        return AddCommand(*menu, "menu" + name + kind, text, this,
                          [this, command, mode] { (this->*command)(mode); });
    };
    const TDocumentMenu made = {MakeButton("btn" + name, caption),
                                add("Quote", "!!Angebot", TOrderMode::Quote),
                                add("Order", "!!Bestellung", TOrderMode::Order)};
    made.button->setMenu(menu);
    return made;
}

QLayout* TFormQuotation::MakeDocumentBar()
{
    // Create and Edit run the same command; UpdateButtons decides which of the two is enabled for
    // an order.
    m_create = MakeDocumentMenu("Create", "!!Erzeuge", &TFormQuotation::EditDocument);
    m_edit = MakeDocumentMenu("Edit", "!!Bearbeiten", &TFormQuotation::EditDocument);
    m_print = MakeDocumentMenu("Print", "!!Drucken", &TFormQuotation::PrintDocument);
    m_export = MakeDocumentMenu("Export", "!!Exportieren", &TFormQuotation::ExportDocument);
    m_settings = MakeButton("btnSettings", "!!Einstellungen", this, [this] { ShowQuotationSettings(*this); });
    m_create.button->setDefault(true);
    m_print.button->setIcon(GetNamedPicture("imgPrinter"));
    // The shortcut belongs to the page, so a disabled button wouldn't stop it; hence the test.
    new QShortcut(QKeySequence::Print, this, this, [this] {
        if (m_print.button->isEnabled())
            m_print.button->showMenu();  // quote or order
    });
    QHBoxLayout* row = MakeRow(8);
    for (const TDocumentMenu& menu : {m_create, m_edit, m_print, m_export})
        row->addWidget(menu.button);
    row->addStretch();
    row->addWidget(m_settings);
    return row;
}

void TFormQuotation::AddMainMenuItems(QMenuBar& menuBar)
{
    m_menu = Named("MenuQuotation", new QMenu("!!Angebot-/Bestellsystem", &menuBar));
    m_connect =
        AddCommand(*m_menu, "MenuConnect", "!!Datenbank verbinden", this, &TFormQuotation::ToggleConnection);
    // Clicks the button instead of opening the settings itself, and a disabled button ignores the
    // click.
    m_settingsItem = AddCommand(*m_menu, "MenuSettings", "!!Einstellungen", m_settings, &QPushButton::click);
    m_reports =
        AddCommand(*m_menu, "MenuReports", "!!Berichte", this, [this] { ShowQuoteReportDialog(*this); });
    // Goes in front of the last menu: with three there, it becomes the third of four. In an empty
    // bar, the null pointer appends it.
    menuBar.insertMenu(menuBar.actions().isEmpty() ? nullptr : menuBar.actions().last(), m_menu);
    TranslateComponent(m_menu);
    // The constructor's call came before there was a menu, so its items get their state and the
    // connect caption here.
    UpdateState();
}

void TFormQuotation::SetActive(bool active)
{
    // The base comes first, because UpdateState reads IsActive for the menu.
    TArvForm::SetActive(active);
    m_orders->SetActive(active);
    UpdateState();
    // Leaving the page before the queued call runs sets this back to false, so the offer doesn't
    // appear for a page that is no longer active.
    m_isToOfferDatabase = active && !m_isConfigured;
    const auto offer = [this] {  // behind the page, unless a part has asked for it already
        if (m_isToOfferDatabase)
            EnsureDatabase();
    };
    if (m_isToOfferDatabase)
        QMetaObject::invokeMethod(this, offer, Qt::QueuedConnection);
    else if (active)
        m_orders->GetRecordGrid().setFocus();
}

bool TFormQuotation::HasBaskets() const { return !m_orders->GetRecordGrid().IsEmpty(); }

void TFormQuotation::OrdersSelectionChanged() { ShowOrder(m_orders->GetSelectedOrder()); }

void TFormQuotation::ShowOrder(const TOrder* order)
{
    m_items->ShowOrder(order);
    UpdateButtons(order);
}

void TFormQuotation::UpdateButtons(const TOrder* order)
{
    // A new basket can become a quote or an order, and there is nothing to edit or print. Once it
    // is a quote, it can still become an order, and the quote can be edited, printed and exported.
    // After ordering, nothing is left to create and both edit entries are open. Without an order,
    // everything is off.
    const bool isQuote = order && order->GetTime(ORDERTAB::O_CTIME).isValid();
    const bool createsOrder = order && !order->WasOrdered();
    const bool createsQuote = createsOrder && !isQuote;
    m_create.order->setEnabled(createsOrder);
    m_create.quote->setEnabled(createsQuote);
    // createsOrder and createsQuote are false without an order too, so the edit entries have to
    // ask for the order as well.
    m_edit.order->setEnabled(order && !createsOrder);
    m_edit.quote->setEnabled(order && !createsQuote);
    m_create.button->setEnabled(createsOrder);
    m_edit.button->setEnabled(order && !createsQuote);
    // An order that is final only gets another caption; the button's entries still lead to
    // EditDocument.
    SetPropertiesAndTranslate(m_edit.button, {"Caption"},
                              {order && order->IsOrderFinal() ? QString("!!Eigenschaften") : "!!Bearbeiten"});
    m_copy->setEnabled(order);
    m_delete->setEnabled(order);
    m_print.button->setEnabled(isQuote);
    m_export.button->setEnabled(isQuote);
}

void TFormQuotation::UpdateState()
{
    const bool isConnected = m_dbs->IsConnected();
    // This depends on the configuration alone: a configured page that is disconnected still shows
    // its panel, but disabled.
    m_content->setCurrentWidget(m_isConfigured ? m_panel : static_cast<QWidget*>(m_emptyNotice));
    m_panel->setEnabled(isConnected);
    m_new->setEnabled(isConnected);
    m_settings->setEnabled(isConnected);
    // GetSelectedOrder reads from the database, so it is called only while connected; null
    // switches the order's buttons off.
    UpdateButtons(isConnected ? m_orders->GetSelectedOrder() : nullptr);
    // Null until AddMainMenuItems has run, and again once the menu has been deleted along with its
    // menu bar.
    if (!m_menu)
        return;
    m_menu->menuAction()->setEnabled(IsActive());
    m_settingsItem->setEnabled(m_settings->isEnabled());
    m_reports->setEnabled(isConnected && m_isConfigured);
    SetPropertiesAndTranslate(m_connect, {"Caption"},
                              {isConnected ? QString("!!Datenbank trennen") : "!!Datenbank verbinden"});
}

// m_page isn't set until the page's constructor has returned. Until then, this class's getters
// that forward to it must not be called, so that constructor can't ask its owner for the quotation
// configuration or database.
TFormStdQuotation::TFormStdQuotation(TArvForm& owner, TPageHost& host)
    : TFormBestell(&owner),
      m_page(new TFormQuotation(*this, host))
{
    m_page->EmbedInto(this);
    // The second hop of this signal: the items raise it, the page repeats it, and this form passes
    // it on.
    connect(m_page, &TArvForm::RelatedInfoRequested, this, &TArvForm::FireRelatedInfoRequest);
}

void TFormStdQuotation::SetActive(bool active)
{
    TFormBestell::SetActive(active);
    m_page->SetActive(active);
}
