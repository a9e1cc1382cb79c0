// The catalogue page, and its dialogs.
#include "catalogue/catalogue_page.h"

#include "catalogue/assembly_form.h"
#include "catalogue/assembly_picker.h"
#include "catalogue/drawing_list_form.h"
#include "catalogue/list_search_dialog.h"
#include "catalogue/order_position_dialog.h"
#include "catalogue/row_ordering.h"
#include "demo.h"

namespace {

// Builds the catalogue page with assembly 4110-0000 A open and position 00009 selected, and
// registers it and a page of three dialogs under their names. The dialogs start from such a page:
// the order dialog and the list search take their contents from its parts list, and the picker
// takes its root.
TFormTreeImageView* MakeCataloguePage(TDemo& demo)
{
    auto* page = new TFormTreeImageView(demo, demo.host);
    page->ApplySettings({.hasListSearch = true, .hasSheetPreview = true, .iconOrder = {}});
    page->SetRoot({"0"});
    page->SetActive(true);
    page->ShowAssembly({"4110-0000", "A"}, 0);
    page->SelectPosition("00009");
    return page;
}

QWidget* MakeDialogs(TDemo& demo)
{
    TFormTreeImageView* page = MakeCataloguePage(demo);
    TFormZeichnungStueckliste& list = page->PartsList().Grid();
    // The rows are collected around the selected one, so the position that MakeCataloguePage
    // selects decides what the order dialog contains.
    const QList<int> rows = CollectSamePositionRows(list.Model(), list.SelectedRow());
    auto* order = new TFormDlgPosBest(demo, PositionsOfRows(list.Model(), rows));
    auto* search = new TFormInfoPanel(demo);
    search->Prepare(page->GetShownAssembly(), list);
    auto* picker = new TFormDlgSelectBaugruppe(demo);
    picker->SetRoot(page->GetRoot());
    return MakePageOfForms({order, picker, search});
}

const TGalleryPage cataloguePage("catalogue", MakeCataloguePage);
const TGalleryPage dialogsPage("catalogue-dialogs", MakeDialogs);

}  // namespace
