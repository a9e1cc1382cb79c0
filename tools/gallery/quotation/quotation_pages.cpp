// The quotation system with a basket in each state: its page, its wizards and its dialogs.
#include "demo.h"

#include "interface/style/looks.h"
#include "quotation/addresses/addresses_form.h"
#include "quotation/baskets/basket_choice.h"
#include "quotation/baskets/quotation_page.h"
#include "quotation/conversion/conversion_window.h"
#include "quotation/conversion/table_selection.h"
#include "quotation/exports/export_dialog.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/catalogue_lengths.h"
#include "quotation/records/quotation_tables.h"
#include "quotation/reports/report_dialog.h"
#include "quotation/settings/currency_table.h"
#include "quotation/settings/discount_page.h"
#include "quotation/settings/selection_lists_page.h"
#include "quotation/settings/settings_window.h"
#include "quotation/wizards/new_database_wizard.h"
#include "quotation/wizards/order_wizard.h"
#include "quotation/wizards/quote_wizard.h"
#include "support/test_quotation.h"

#include <QCoreApplication>

namespace {

// Owns the sample quotation as a child of the application, so it is destroyed together with the
// application object and not later among the static objects. The application has to exist when
// this is built.
struct TSampleQuotation : QObject
{
    explicit TSampleQuotation(const TArvConfig& catalogue)
        : QObject(QCoreApplication::instance()),
          quotation(&catalogue, [&catalogue](TArvConfig& config) {
              // The description of the quotation database is first built for its data version,
              // then fitted to that of the catalogue, and only then written to the new
              // configuration.
              TArvDataBaseDescription description = config.BuildDataBaseDescription(quotationDataVersion);
              FitToCatalogue(*catalogue.GetDataBaseDescription(), description);
              config.WriteDataBaseDescription(description);
          })
    {}

    TTestQuotation quotation;
};

// Built at the first call, from the configuration of the demo passed then. Later calls return the
// same quotation whatever demo they pass, so what one page changes in it the others see too.
TTestQuotation& Sample(TDemo& demo)
{
    static auto* sample = new TSampleQuotation(demo.GetConfig());
    return sample->quotation;
}

// Prepares the configuration, then creates the page, tells it about the database and makes it
// active. The other pages here start with this, as their forms need the inner Page() to work on.
// Each call creates another page on the demo's host.
TFormStdQuotation* MakePage(TDemo& demo)
{
    TArvConfig& config = demo.GetConfig();
    // Quotes and orders have their own keys for the price fields, so both are written.
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
        config.Write(keys::KeysOf(mode).priceFields, {"PREISE.P_PREIS"});
    // Links the catalogue to the sample quotation by its project file, and must be done before the
    // form is created.
    config.Write(keys::QuotationConfiguration, Sample(demo).config.GetProjectFileName());
    auto* page = new TFormStdQuotation(demo, demo.host);
    // DatabaseChanged takes this by reference and may change it; nothing here depends on the
    // result.
    bool continueToChildren = true;
    page->Page().DatabaseChanged(demo.GetDbs(), continueToChildren);
    page->SetActive(true);
    return page;
}

// Loads the basket with the given id from the sample database and opens a wizard on it. Only the
// wizard is put on the gallery page; the quotation page is made just to give it the form it works
// on.
template <typename TWizard>
QWidget* MakeWizard(TDemo& demo, const QString& basket)
{
    TOrder order;
    order.LoadById(Sample(demo).dbs, basket);
    return MakePageOfForms({new TWizard(MakePage(demo)->Page(), order)});
}

const TGalleryPage quotationPage("quotation", [](TDemo& demo) { return MakePage(demo); });
// The two wizards need baskets in different states: this one starts from an open basket, the next
// from one that is already a quote.
const TGalleryPage quotePage("quotation-quote", [](TDemo& demo) {
    return MakeWizard<TFormQuote>(demo, Sample(demo).openBasket);
});
const TGalleryPage orderPage("quotation-order",
                             [](TDemo& demo) { return MakeWizard<TFormOrder>(demo, Sample(demo).quote); });
const TGalleryPage settingsPage("quotation-settings", [](TDemo& demo) {
    return MakePageOfForms({new TFormSettings(MakePage(demo)->Page())});
});
const TGalleryPage addressesPage("quotation-addresses", [](TDemo& demo) {
    auto* addresses = new TFormAddresses(MakePage(demo)->Page());
    // The form does not get its contents from the constructor alone, so its settings are loaded
    // before it is shown.
    addresses->LoadSettings();
    return MakePageOfForms({addresses});
});
const TGalleryPage databasePage("quotation-database", [](TDemo& demo) {
    return MakePageOfForms({new TFormOrderOptionenWizard(MakePage(demo)->Page())});
});
const TGalleryPage choicePage("quotation-choice", [](TDemo& demo) {
    // Both dialogs work on one page, so MakePage is called once and its result kept.
    TFormQuotation& page = MakePage(demo)->Page();
    return MakePageOfForms({new TFormNewCloneBasket(page), new TFormSelectOrder(page)});
});
const TGalleryPage outputPage("quotation-output", [](TDemo& demo) {
    TFormQuotation& page = MakePage(demo)->Page();
    return MakePageOfForms({new TFormShowReport(page), new TFormExport(page)});
});
const TGalleryPage conversionPage("quotation-conversion", [](TDemo& demo) {
    return MakePageOfForms(
        {new TKonvertDataBase(demo, {}),
         new TFormSelectTables(demo, {.caption = "!!Tabellen konvertieren", .targetVersion = 31})});
});

// Gives the settings pages a common minimum width, scaled like the rest of the interface, because
// here they stand outside their settings window.
QWidget* MakeSettingsPages(const QList<TNqForm*>& pages)
{
    for (TNqForm* page : pages)
        page->setMinimumWidth(Scaled(720));
    return MakePageOfForms(pages);
}

// The dealer's page, and that of a host
const TGalleryPage discountsPage("quotation-discounts", [](TDemo& demo) {
    TRabattsatzRecs discounts;
    // Three categories with two rates each, so six rates in all. They are saved below before a
    // form is created, because LoadSettings reads the configuration.
    for (const QString& category : QStringList{"WEAR", "NORM", "UNIT"}) {
        discounts.AddRate(category, "A", -10, 500);
        discounts.AddRate(category, "B", -5, 1000);
    }
    discounts.UseLimit = true;
    discounts.SaveToConfig(demo.GetConfig(), keys::KeysOf(TOrderMode::Quote).discounts);
    QList<TNqForm*> forms;
    // The mode is switched before the form is created and loaded, so the first form is the
    // dealer's and the second the host's.
    for (const bool isHost : {false, true}) {
        demo.GetConfig().SetHostMode(isHost);
        auto* page = new TFormConfigRabatt(MakePage(demo)->Page());
        page->LoadSettings();
        forms += page;
    }
    // The configuration belongs to the demo and is used by other pages, so the host mode must not
    // stay on.
    demo.GetConfig().SetHostMode(false);
    return MakeSettingsPages(forms);
});

const TGalleryPage listsPage("quotation-lists", [](TDemo& demo) {
    auto* page = new TfrmListEditConfig(MakePage(demo)->Page());
    page->LoadSettings();
    return MakeSettingsPages({page});
});

const TGalleryPage currenciesPage("quotation-currencies", [](TDemo& demo) {
    QList<TNqForm*> forms;
    // Kind and the two display options are set before LoadSettings. Only the base table hides the
    // conversion; the dealer's table shows it.
    for (const auto kind : {TCurrencyTableKind::Base, TCurrencyTableKind::Dealer}) {
        auto* page = new TFormPreiseConfig(MakePage(demo)->Page());
        page->Kind = kind;
        page->ShowDefaultMarker = true;
        page->HideConversion = kind == TCurrencyTableKind::Base;
        page->LoadSettings();
        forms += page;
    }
    return MakeSettingsPages(forms);
});

}  // namespace
