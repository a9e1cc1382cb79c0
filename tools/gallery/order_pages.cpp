// The order list of the demo catalogue, and its quantity dialog.
#include "demo_page.h"

#include "frame/pages.h"
#include "orders/order_fields.h"
#include "orders/order_page.h"
#include "orders/quantity_dialog.h"

namespace {

// TDemoPage gets a function that builds the page from the demo. The page is set active before it
// is handed back.
QWidget* MakeOrderPage()
{
    return new TDemoPage([](TDemoPage& demo) {
        auto* page = new TFormStdBestell(demo, demo.host);
        page->SetActive(true);
        return page;
    });
}

QWidget* MakeQuantityPage()
{
    return new TDemoPage([](TDemoPage& demo) {
        const TStuecklistenFelder fields = ReadOrderFields(demo.GetConfig());
        // The line is made from row 00003 of assembly 4110-0000, version A, with its texts in the
        // database language.
        const TOrderLine part =
            MakeOrderLine(demo.GetDbs(), demo.GetDatabaseLanguage(), {{{"4110-0000", "A"}, "00003"}});
        // The same dialog twice: first with the part read above, then with no part given, as for a
        // new position.
        return MakePageOfForms({new TFormOrderQuantity(demo, "!!Bestellen", fields, part),
                                new TFormOrderQuantity(demo, "!!Neue Position", fields, {})});
    });
}

}  // namespace

ORVANE_GALLERY_PAGE("!!Bestellliste", MakeOrderPage)
ORVANE_GALLERY_PAGE("!!Neue Position", MakeQuantityPage)
