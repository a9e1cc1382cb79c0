// The search page on the demo catalogue, with hits.
#include "search/search_page.h"

#include "demo.h"
#include "search/search_panel.h"

namespace {

// Makes both extra searches visible, enters a condition for material numbers with 411 in the parts
// panel, and then emits the panel's own signal in place of a click on its search button. The state
// has to be set before the signal.
QWidget* MakeSearch(TDemo& demo)
{
    auto* page = new TFormStdSucheUndPdf(demo, demo.host);
    page->SetDocumentSearchVisible(true);
    page->SetCombinedSearchVisible(true);
    TSearchPanel& panel = *page->Pane(TFormStdSucheUndPdf::Parts).panel;
    panel.RefreshTexts();
    panel.SetState({"MAT.M_MATNR=411"});
    emit panel.SearchRequested();
    return page;
}

const TGalleryPage searchPage("search", MakeSearch);

}  // namespace
