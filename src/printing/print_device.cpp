/*
 * Answers questions about pages through callbacks and runs a print job from them. The base class
 * settles paper and size and keeps the pictures that pages share; preview and printer differ in
 * their resolution. Print works out the range and order of the copies, then first tries to pass on
 * finished PDF and draws the pages one by one if there is none. Page numbers of a request count
 * from 1, those of the callbacks from 0.
 */
#include "printing/print_device.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/progress.h"
#include "interface/style/looks.h"
#include "interface/style/named_pictures.h"
#include "pictures/raster/raster.h"
#include "printing/print_job.h"

namespace {

// What goes into a PDF is first given 32 bits a pixel, a gigabyte for a large scan. Only a picture of one bit
// whose first colour is black stays as it is; others need be no finer than twice the dots.
QImage PrepareForPaper(const TDrawingPicture& picture, QSize dots)
{
    QImage image = picture.Image();
    if (IsBlackAndWhite(image)) {
        // Both steps belong together: a white 0 becomes a 1, which the new table calls white
        // again. Either step alone would give the negative.
        image.invertPixels();
        image.setColorTable({qRgb(0, 0, 0), qRgb(255, 255, 255)});
    } else if (image.width() > 2 * dots.width()) {
        // For 1000 dots, a picture 3000 pixels wide is brought down to 2000, while one of 2000
        // stays as it is.
        image = picture.RenderPart(image.rect(), 2 * dots);
    }
    return image;
}

}  // namespace

// A paper code with a known size overrules the width and height of the callback; they count only
// for other codes. A default of Custom says nothing about its size here, so A4 takes its place. A
// default of OfPrinter passes through, which the preview relies on.
TPageFormat TNqPrinterBasic::GetPageFormat(int pageIndex, int defaultPaperCode) const
{
    TPageFormat format = OnGetPageFormat ? OnGetPageFormat(pageIndex) : TPageFormat();
    if (format.paperCode == PaperCode::OfPrinter)
        format.paperCode = defaultPaperCode == PaperCode::Custom ? PaperCode::A4 : defaultPaperCode;
    if (const std::optional<QSize> size = GetPaperSize(format.paperCode)) {
        format.width = size->width();
        format.height = size->height();
    }
    return format;
}

QSize TNqPrinterBasic::GetPageSize(int pageIndex, int defaultPaperCode) const
{
    const TPageFormat format = GetPageFormat(pageIndex, defaultPaperCode);
    const QSize size(format.width, format.height);
    // Known papers are listed upright and must be turned here. A size given by width and height is
    // already as it is drawn; turning it would undo its orientation.
    return format.IsLandscape() && GetPaperSize(format.paperCode) ? size.transposed() : size;
}

void TNqPrinterBasic::RenderPage(int pageIndex, QPainter& painter) const
{
    if (OnRenderPage)
        OnRenderPage(pageIndex, painter);
}

// The entry is made even when reading fails, so a missing file is not tried again for each page.
// The reference lasts only until another picture is added or forgotten, as the hash may then move
// its entries.
const TDrawingPicture& TNqPrinterBasic::LoadPicture(const QString& fileName)
{
    if (!m_pictures.contains(fileName))
        m_pictures[fileName].picture.LoadFromFile(fileName);
    return m_pictures[fileName].picture;
}

const QImage& TNqPrinterBasic::LoadPictureForPaper(const QString& fileName, QSize dots)
{
    const TDrawingPicture& picture = LoadPicture(fileName);
    // The entry exists by now, so this adds nothing and the reference above stays valid.
    TKnownPicture& known = m_pictures[fileName];
    // Only the last size is kept. While it stays the same, the very same image is returned, by
    // which a PDF can tell that it has it already.
    if (std::exchange(known.dots, dots) != dots)
        known.forPaper = PrepareForPaper(picture, dots);
    return known.forPaper;
}

void TNqPrinterBasic::ForgetPicturesExcept(const QStringList& fileNames)
{
    m_pictures.removeIf([&](const auto& entry) { return !fileNames.contains(entry.key()); });
}

double TNqPrinterBasicPrint::GetResolutionX() const { return TPrintJob::Resolution; }

bool TNqPrinterBasicPrint::Print(const QString& documentName, const QString& progressText,
                                 const TPrintRequest& request)
{
    // Checked before there is a job. A last page beyond the end is no error and is merely cut off
    // below.
    if (const int count = GetPageCount(); !request.allPages && count > 0 && request.firstPage > count)
        throw NqException(WideFormat(TranslateText("!!Diese Seiten gibt es nicht: Die letzte ist Seite %s."),
                                     {QString::number(count)}));
    const TPrinterChoice printer = CompletePrinterChoice(request.printer);
    const int defaultPaperCode = GetDevModePaper(printer.setup);
    TPrintJob job(documentName.isEmpty() ? "No Title" : documentName, printer, request.outputFile,
                  request.isConfidential);

    const int first = request.allPages ? 1 : std::max(1, request.firstPage);
    const int last = request.allPages ? GetPageCount() : std::min(GetPageCount(), request.lastPage);
    const int copies = std::max(1, request.copies);
    // Else a page would stand on its own back.
    const int passes = request.collate || job.IsTwoSided() ? copies : 1;
    // Exact, as passes is either copies or 1. Pages 2 and 3 in three copies come as 2 3 2 3 2 3 in
    // three passes, or as 2 2 2 3 3 3 in one.
    const int copiesOfPage = copies / passes;

    TNqFortDLG progress;
    progress.SetImage(GetNamedGraphic("ImgPrinterBig", QSize(1, 1) * Scaled(Measure::LargeIcon)));
    progress.Start("!!Drucken...");
    if (OnCopyPages) {
        progress.SetMessage(progressText);
        QList<int> pass;
        for (int page = first; page <= last; ++page)
            pass += QList<int>(copiesOfPage, page - 1);
        // False means that nothing was added to the job, so the drawing below can start afresh
        // with it.
        if (AddCopiedPages(job, pass, passes, defaultPaperCode)) {
            if (progress.CheckCancelled())
                return false;
            job.Finish();
            return true;
        }
    }
    progress.SetProgressMax(std::max(0, last - first + 1) * copies);
    int position = 0;
    for (int pass = 1; pass <= passes; ++pass) {
        job.StartCopy();
        for (int page = first; page <= last; ++page) {
            for (int copy = 1; copy <= copiesOfPage; ++copy) {
                const QString place = copies > 1 ? WideFormat(TranslateText("!!Seite %s bis %s Kopie %s"),
                                                              {QString::number(page), QString::number(last),
                                                               QString::number(pass * copy)})
                                                 : WideFormat(TranslateText("!!Seite %s bis %s"),
                                                              {QString::number(page), QString::number(last)});
                progress.SetMessage(progressText + u'\n' + place);
                progress.SetProgressPosition(++position);
                if (progress.CheckCancelled())
                    return false;
                RenderPage(page - 1, job.StartPage(GetPageSize(page - 1, defaultPaperCode)));
            }
        }
    }
    // The loop asks before each page, so this catches a cancel during the last one, while Finish
    // is still to come.
    if (progress.CheckCancelled())
        return false;
    job.Finish();
    return true;
}

// Passes on both sides of the paper each begin on a new sheet.
bool TNqPrinterBasicPrint::AddCopiedPages(TPrintJob& job, const QList<int>& pass, int passes,
                                          int paperCode) const
{
    // Three pages in two passes become two documents of 0 1 2 when two-sided, so the second does
    // not begin on the back of page 3. Otherwise they are one document of 0 1 2 0 1 2.
    const int documents = job.IsTwoSided() ? passes : 1;
    QList<int> pages;
    for (int i = 0; i < passes / documents; ++i)
        pages += pass;
    const QByteArray pdf = pages.isEmpty() ? QByteArray() : OnCopyPages(pages);
    // The fresh device has no callbacks and so gives the upright sheet of that paper.
    for (int i = 0; i < documents && !pdf.isEmpty(); ++i)
        job.AddDocument(pdf, TNqPrinterBasicPrint().GetPageSize(0, paperCode));
    return !pdf.isEmpty();
}
