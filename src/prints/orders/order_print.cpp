/*
 * Lays out an order completely before anything is shown, then lets the caller agree or change the
 * order, and at last opens the preview. If the caller agrees, the pages are made a second time.
 */
#include "prints/orders/order_print.h"

#include "frame/arv_form.h"
#include "printing/print_document.h"
#include "prints/layout_preview.h"
#include "prints/orders/order_layout.h"
#include "prints/orders/order_print_data.h"
#include "prints/prints_keys.h"

namespace {

struct TOrderPages
{
    TOrderPages(TArvForm& owner, TOrderDocumentKind kind, const IArvOrderData& order, const QString& language)
        : data(owner.GetSession(), order, kind, language)
    {
        TPrintConfigBestell layout;
        layout.SetDataObject(data);
        layout.LoadFromConfig(owner.GetConfig(), keys::OrderLayout);
        // The default takes its columns from the order, so the data object has to be set by now.
        if (layout.GetChildCount() == 0)
            layout.BuildDefault();
        // The title is the kind and the order's number; trimming removes the space that is left
        // when there is no number.
        PrintLayout(layout, (GetOrderKindCaption(kind) + u' ' + data.GetValue("MISC.O_DISPID")).trimmed(),
                    document);
    }

    // Declared before the document, it is also destroyed after it.
    TPrintDataObjectBestell data;  // has the pictures on the pages
    TNqVPEngine document;
};

}  // namespace

void PrintOrderDocument(TArvForm& owner, TOrderDocumentKind kind, const IArvOrderData& order,
                        const QString& language, const TOrderPrintOptions& options)
{
    std::optional<TOrderPages> pages(std::in_place, owner, kind, order, language);
    // With problems in the data the callback is skipped, so the order stays as it is and the
    // preview shows the first pages.
    if (options.onComplete && pages->data.GetProblems().isEmpty()) {
        if (!options.onComplete(pages->data.GetMissingPictures()))
            return;
        // Replaces pages and data, since the callback may have changed values that are already
        // printed.
        pages.emplace(owner, kind, order, language);
    }
    pages->document.ShowPreview(true, options.onPrinted);
}
