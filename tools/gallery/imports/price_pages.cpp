// The windows around price lists.
#include "demo.h"

#include "imports/imports_keys.h"
#include "imports/prices/price_file_dialog.h"
#include "imports/prices/price_import_wizard.h"
#include "imports/prices/price_selection.h"

namespace {

const TGalleryPage filePage("prices-file",
                            [](TDemo& demo) { return MakePageOfForms({new TFormPreisDlg(demo)}); });

const TGalleryPage selectionPage("prices-selection",
                                 [](TDemo& demo) { return MakePageOfForms({new TFormSelectPreise(demo)}); });

// With the price file that the demo brings along
const TGalleryPage wizardPage("prices-wizard", [](TDemo& demo) {
    demo.GetConfig().WritePathList(keys::PriceImportFiles, {demo.GetConfig().Read(keys::LastPriceFile)});
    return MakePageOfForms({new TFormPreisExcelImport(demo)});
});

}  // namespace
