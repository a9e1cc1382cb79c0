#include "viewer/viewer_parts.h"

#include "catalogue/catalogue_page.h"
#include "dialogs/dialogs.h"
#include "drivers/drivers.h"
#include "imaging/gear_classes.h"
#include "information/information_window.h"
#include "printing/drawing_loader.h"
#include "printing/layout_classes.h"

TPageRegistry RegisterViewerParts()
{
    RegisterDrivers();
    RegisterDialogs();
    RegisterDrawingViews();
    RegisterPrintClasses();
    SetModelConverterForPrint(ConvertDrawingForPrint);
    TPageRegistry pages;
    RegisterCataloguePages(pages);
    RegisterInformationWindow(pages);
    return pages;
}
