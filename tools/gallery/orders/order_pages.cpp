// The order list of the demo catalogue, and its quantity dialog.
#include "demo.h"

#include "frame/pages.h"
#include "orders/order_fields.h"
#include "orders/order_page.h"
#include "orders/quantity_dialog.h"

namespace {

// The form is created on the demo's host and made active before it is returned.
const TGalleryPage orderPage("orders", [](TDemo& demo) {
    auto* page = new TFormStdBestell(demo, demo.host);
    page->SetActive(true);
    return page;
});

// Shows the dialog in two states side by side in the code: one gets the line of row 00003 in
// assembly 4110-0000, the other an empty value in its place.
const TGalleryPage quantityPage("order-quantity", [](TDemo& demo) {
    const TStuecklistenFelder fields = ReadOrderFields(demo.GetConfig());
    const TOrderLine part =
        MakeOrderLine(demo.GetDbs(), demo.GetDatabaseLanguage(), {{{"4110-0000", "A"}, "00003"}});
    return MakePageOfForms({new TFormOrderQuantity(demo, "!!Bestellen", fields, part),
                            new TFormOrderQuantity(demo, "!!Neue Position", fields, {})});
});

}  // namespace
