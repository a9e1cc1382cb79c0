#include "viewer/viewer_parts.h"

#include "catalogue/catalogue_page.h"
#include "dialogs/dialogs.h"
#include "drivers/drivers.h"
#include "imaging/gear_classes.h"

TPageRegistry RegisterViewerParts()
{
    RegisterDrivers();
    RegisterDialogs();
    RegisterDrawingViews();
    TPageRegistry pages;
    RegisterCataloguePages(pages);
    return pages;
}
