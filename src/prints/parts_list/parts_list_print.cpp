#include "prints/parts_list/parts_list_print.h"

#include "database/lookups.h"
#include "frame/arv_form.h"
#include "interface/forms/form_utilities.h"
#include "printing/print_document.h"
#include "prints/parts_list/parts_list_data.h"
#include "prints/parts_list/parts_list_layout.h"

void PrintAssemblyPartsList(TArvForm& asker, const TPartsListPrintJob& job)
{
    TPrintDataObjectStkListe data(asker.GetSession(), job);  // the document shows its temporary drawings
    TNqVPEngine document;
    {
        const auto cursor = CreateWaitCursor();
        document.SetTitle(GetNodeCaptionByKeys(asker.GetDbs(), job.assembly.number, job.assembly.version,
                                               job.databaseLanguage, TranslateText("!!Gesamter Katalog")));
        TPrintConfigStkListe layout;
        layout.SetDataObject(data);
        layout.LoadLayout(asker.GetConfig());
        if (layout.IsEmpty())
            layout.BuildDefault();
        document.SetPreviewInchRulers(layout.IsInchSystem());
        document.OpenDocument();
        layout.SetEngine(document);
        layout.Print();
    }
    document.ShowPreview(true);
}
