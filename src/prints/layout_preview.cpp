/*
 * Runs a layout into a print document, which gets its title and rulers before it is opened and
 * becomes the layout's engine before the layout prints.
 */
#include "prints/layout_preview.h"

#include "layouts/layout_root.h"
#include "printing/print_document.h"

void PrintLayout(TPrintConfigBase& layout, const QString& title, TNqVPEngine& document)
{
    document.SetTitle(title);
    document.SetPreviewInchRulers(layout.IsInchSystem());
    document.OpenDocument();
    layout.SetEngine(document);
    layout.Print();
}

void ShowLayoutPreview(TPrintConfigBase& layout, const QString& title)
{
    TNqVPEngine document;
    PrintLayout(layout, title, document);
    document.ShowPreview(true);
}
