/*
 * Joins the libraries to the viewer before it starts. Drivers, dialogs, drawing views, prints and
 * layout editors are registered by calls without arguments, so nothing of theirs is in the
 * returned object. The pages are different: one TPageRegistry is passed from call to call, gathers
 * them and is returned.
 */
#include "viewer/viewer_parts.h"

#include "catalogue/catalogue_page.h"
#include "dialogs/dialogs.h"
#include "dialogs/email.h"
#include "documents/document_server.h"
#include "documents/documents_page.h"
#include "drivers/drivers.h"
#include "imaging/gear_classes.h"
#include "imaging/image_view.h"
#include "imports/prices/price_windows.h"
#include "information/information_window.h"
#include "layout_editors/layout_editors.h"
#include "layouts/drawing_loader.h"
#include "layouts/layout_classes.h"
#include "orders/order_page.h"
#include "prints/prints.h"
#include "quotation/baskets/quotation_page.h"
#include "search/search_page.h"
#include "updates/update_windows.h"

TPageRegistry RegisterViewerParts()
{
    RegisterDrivers();
    RegisterDialogs();
    RegisterDrawingViews();
    TNqImageView::SetDocumentServer(MakeDocumentUrl);
    RegisterPrintClasses();
    RegisterPrints();
    RegisterLayoutEditors();
    SetModelConverterForPrint(ConvertDrawingForPrint);
    TPageRegistry pages;
    // The email object lives just as long as this call, and the choice of attachments has to be
    // set before its dialog is shown.
    pages.ShowEmailSetup = [](TArvForm& owner, bool offersAttachments) {
        TNqEmail email(owner);
        email.SetShowAttachmentChoice(offersAttachments);
        email.ShowSetupDialog();
    };
    RegisterCataloguePages(pages);
    RegisterInformationWindow(pages);
    RegisterSearchPage(pages);
    RegisterDocumentPages(pages);
    RegisterOrderList(pages);
    RegisterQuotationPage(pages);
    RegisterPriceWindows(pages);
    RegisterUpdateWindows(pages);
    return pages;
}
