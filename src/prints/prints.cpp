#include "prints/prints.h"

#include "layouts/layout_classes.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/parts_list/parts_list_objects.h"

void RegisterPrints()
{
    RegisterPrintClass<TPrintConfigStkListe>();
    RegisterPrintClass<TPrintDataObjectStkListeViewerSection>();
    RegisterPrintClass<TPrintViewerDrawingObject>();
    RegisterPrintClass<TPrintViewerStkLstObject>();
    RegisterPrintClass<TPrintViewerStkLstAutoObject>();
    RegisterPrintClass<TPrintViewerStkLstHeading>();
}
