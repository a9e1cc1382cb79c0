/*
 * Prints pages that paint themselves by wrapping them in a local print device, whose callbacks
 * pass its questions on to the functions of the struct. The device chooses between copied PDF and
 * painting, and GetSheetSize gives the painter the sheet in dots.
 */
#include "printing/painted_pages.h"

#include "printing/print_device.h"
#include "printing/print_job.h"

#include <QPainter>

static_assert(TPaintedPages::Resolution == TPrintJob::Resolution);

QSize TPaintedPages::GetSheetSize(const TPrintRequest& request)
{
    const int paperCode = GetDevModePaper(CompletePrinterChoice(request.printer).setup);
    // A device without callbacks answers with an upright page on the given paper. 2100 by 2970
    // tenths become 2480 by 3508 dots.
    return TNqPrinterBasicPrint().GetPageSize(0, paperCode) * Resolution / TenthsPerInch;
}

bool TPaintedPages::Print(const TPrintRequest& request) const
{
    TNqPrinterBasicPrint device;
    device.OnGetPageCount = [this] { return count; };
    device.OnGetPageFormat = [this](int page) {
        const bool isTurned = isLandscape && isLandscape(page);
        return TPageFormat{.orientation = isTurned ? PageOrientation::Landscape : PageOrientation::Portrait};
    };
    // The sheet is worked out once, before printing starts, and is turned page by page.
    device.OnRenderPage = [this, upright = GetSheetSize(request)](int page, QPainter& painter) {
        painter.save();
        painter.setRenderHint(QPainter::LosslessImageRendering);
        paint(page, painter, {{}, isLandscape && isLandscape(page) ? upright.transposed() : upright});
        painter.restore();
    };
    device.OnCopyPages = copy;
    if (!device.Print(title, title, request))
        return false;
    // Only a real printer can be stopped; a job that goes to a file has none to ask about.
    if (request.outputFile.isEmpty())
        TellIfPrinterIsStopped(request.printer.name);
    return true;
}
