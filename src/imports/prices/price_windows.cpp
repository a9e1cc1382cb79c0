/*
 * Enters the price windows into the page registry, through which they are opened. The import
 * counts as done only when its dialog ends with OK.
 */
#include "imports/prices/price_windows.h"

#include "frame/page_registry.h"
#include "imports/prices/price_file_dialog.h"
#include "imports/prices/price_selection.h"

void RegisterPriceWindows(TPageRegistry& pages)
{
    pages.InitPriceSelection = InitPriceSelection;
    pages.ShowPriceSelection = ShowPriceSelection;
    pages.ShowPriceImport = [](TArvForm& owner) { return TFormPreisDlg(owner).ShowModal() == ModalOk; };
    pages.ImportPriceFile = [](TArvForm& owner, const QString& fileName) {
        TFormPreisDlg(owner).ImportPriceFile(fileName);
    };
}
