// The previews of the prints: an assembly, a quote, and a whole catalogue with a layout like a manual.
#include "database/lookups.h"
#include "demo.h"
#include "printing/preview_form.h"
#include "printing/print_document.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_print_data.h"
#include "prints/parts_list/parts_list_data.h"
#include "prints/parts_list/parts_list_layout.h"
#include "prints/sample_catalogue.h"
#include "prints/sample_order.h"

namespace {

// What a preview shows as long as it lives
template <typename TLayout, typename TData>
struct TRun
{
    // Data is built from the demo's session and whatever further arguments its type needs; the
    // catalogue, for one, needs none. Only then are the data and the document given to the layout.
    template <typename... TArguments>
    explicit TRun(TDemo& demo, const TArguments&... arguments) : data(demo.GetSession(), arguments...)
    {
        layout.SetDataObject(data);
        layout.SetEngine(document);
    }

    // The order of the members matters: they are destroyed from the last to the first, so the
    // layout goes before the data and the document it was connected to.
    TNqVPEngine document;
    TData data;
    TLayout layout;
};

// Expects a run whose layout is already built. The document is opened, filled by the layout and
// then connected to the preview. The connected function holds the shared pointer, so the document
// can still be printed after the page function has returned.
template <typename TAnyRun>
QWidget* ShowPages(const std::shared_ptr<TAnyRun>& run, const QString& title)
{
    run->document.OpenDocument();
    run->layout.Print();
    auto* preview = new TFormNqArvPreview(title);
    run->document.ConnectDevice(preview->Device());
    QObject::connect(preview, &TFormNqArvPreview::PrintRequest, [run] { run->document.PrintDocument(); });
    return preview;
}

const TGalleryPage partsListPage("print-parts-list", [](TDemo& demo) {
    // The languages of viewer and database are both set to the current one, so texts and captions
    // agree in the preview.
    const TPartsListPrintJob job = {.assembly = {"4110-0000", "A"},
                                    .scope = TPrintScope::AllSheetsAndPartsList,
                                    .matchesRowsToSheets = true,
                                    .viewerLanguage = CurrentLanguage(),
                                    .databaseLanguage = CurrentLanguage()};
    const auto run = std::make_shared<TRun<TPrintConfigStkListe, TPrintDataObjectStkListe>>(demo, job);
    run->layout.BuildDefault();
    return ShowPages(run, run->data.GetAssemblyCaption());
});

const TGalleryPage quotePage("print-quote", [](TDemo& demo) {
    // Static, so the sample order stays valid for the data object after this function ends, and is
    // built once however often the page is opened.
    static const TSampleOrder order(45);
    const auto run = std::make_shared<TRun<TPrintConfigBestell, TPrintDataObjectBestell>>(
        demo, order, TOrderDocumentKind::Quote, CurrentLanguage());
    run->layout.BuildDefault();
    return ShowPages(run, GetOrderKindCaption(TOrderDocumentKind::Quote));
});

const TGalleryPage cataloguePage("print-catalogue", [](TDemo& demo) {
    const auto run = std::make_shared<TRun<TPrintConfig, TPrintDataObjectCatalog>>(demo);
    // The language is set before ShowPages prints, since the pages are made there and not when the
    // preview is shown.
    run->data.PrintLanguages = {CurrentLanguage()};
    BuildSampleCatalogue(run->layout, {"Pos.", "Teilenummer", "Bezeichnung", "Menge", "Seite"});
    return ShowPages(run, TranslateText(wholeCatalogueCaption));
});

}  // namespace
