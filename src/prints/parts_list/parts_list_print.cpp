/*
 * Shows an assembly's print in the preview, using the catalogue's own layout or, if that leaves no
 * sections, the default one.
 */
#include "prints/parts_list/parts_list_print.h"

#include "database/lookups.h"
#include "frame/arv_form.h"
#include "prints/layout_preview.h"
#include "prints/parts_list/parts_list_data.h"
#include "prints/parts_list/parts_list_layout.h"

void PrintAssemblyPartsList(TArvForm& asker, const TPartsListPrintJob& job)
{
    // Declared before the layout, and so destroyed after it.
    TPrintDataObjectStkListe data(asker.GetSession(), job);
    TPrintConfigStkListe layout;
    layout.SetDataObject(data);
    layout.LoadLayout(asker.GetConfig());
    if (layout.IsEmpty())
        layout.BuildDefault();
    const QString title = GetNodeCaptionByKeys(asker.GetDbs(), job.assembly, job.databaseLanguage,
                                               TranslateText(wholeCatalogueCaption));
    ShowLayoutPreview(layout, title);
}
