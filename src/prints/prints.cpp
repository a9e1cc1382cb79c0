/*
 * Registers the classes of the three print layouts, for parts lists, orders and catalogues,
 * together with their sections and page objects. Stored layouts name their parts by class, so this
 * has to run before one of them is loaded.
 */
#include "prints/prints.h"

#include "layouts/layout_classes.h"
#include "prints/catalogue/catalogue_layout.h"
#include "prints/catalogue/catalogue_objects.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_objects.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/parts_list/parts_list_objects.h"

void RegisterPrints()
{
    // A new section or object class needs its own line in its layout's group, also when it derives
    // from a registered one, as TPrintViewerStkLstAutoObject does from TPrintViewerStkLstObject.
    RegisterPrintClass<TPrintConfigStkListe>();
    RegisterPrintClass<TPrintDataObjectStkListeViewerSection>();
    RegisterPrintClass<TPrintViewerDrawingObject>();
    RegisterPrintClass<TPrintViewerStkLstObject>();
    RegisterPrintClass<TPrintViewerStkLstAutoObject>();
    RegisterPrintClass<TPrintViewerStkLstHeading>();

    RegisterPrintClass<TPrintConfigBestell>();
    RegisterPrintClass<TPrintQuoteTypSection>();
    RegisterPrintClass<TPrintOrderTypSection>();
    RegisterPrintClass<TPrintRequestTypSection>();
    RegisterPrintClass<TPrintViewerBestellLstObject>();
    RegisterPrintClass<TPrintViewerBestellQuoteAddCharges>();
    RegisterPrintClass<TPrintOrderHeadObject>();
    RegisterPrintClass<TPrintQuoteIconObject>();

    RegisterPrintClass<TPrintConfig>();
    RegisterPrintClass<TPrintDataControlSection>();
    RegisterPrintClass<TPrintStkLstSection>();
    RegisterPrintClass<TPrintStkLstTypSection>();
    RegisterPrintClass<TPrintStkLstObject>();
    RegisterPrintClass<TPrintStkDrawingObject>();
}
