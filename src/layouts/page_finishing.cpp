/*
 * Sets the paper of a page and, once a document is filled, brings its marked pages to the end.
 * With duplex, FinishPages first makes the two sides of each sheet agree in size and kind; then it
 * walks through the pages and moves those whose marker says so. The marker is the control object
 * attached to a page, and MarkerOf supplies one where it is missing. Each kind is cleared as it is
 * read, which is what lets the walk come to an end.
 */
#include "layouts/page_finishing.h"

#include "foundation/text/numbers.h"
#include "printing/print_document.h"

namespace {

int PaperCodeOf(TPageSizeType type)
{
    constexpr int uprightLedger = 3;  // the code that bears the name lies on its side
    constexpr int a2 = 66;
    switch (type) {
    case TPageSizeType::A4:
        return PaperCode::A4;
    case TPageSizeType::Letter:
        return PaperCode::Letter;
    case TPageSizeType::A3:
        return PaperCode::A3;
    case TPageSizeType::Ledger:
        return uprightLedger;
    case TPageSizeType::PrinterDefault:
        return PaperCode::OfPrinter;
    case TPageSizeType::A2:
        return a2;
    case TPageSizeType::UserDefined:
    case TPageSizeType::A1:
    case TPageSizeType::A0:
        // These have no code of their own here, so SetCurrentPageFormat has to give their width
        // and height as well.
        return PaperCode::Custom;
    }
    return PaperCode::A4;
}

// A page without a control object, or with one of another class, gets a new marker that leaves it
// in place. Pages count from 1 but PageIndex from 0, hence page - 1. The document owns the marker.
TPrintTypePageAtEndObject& MarkerOf(TNqVPEngine& document, int page)
{
    if (!dynamic_cast<TPrintTypePageAtEndObject*>(document.GetPageControl(page)))
        document.SetPageControl(page,
                                std::make_unique<TPrintTypePageAtEndObject>(TPageAtEnd::Stays, page - 1));
    return static_cast<TPrintTypePageAtEndObject&>(*document.GetPageControl(page));
}

void MatchSidesOfSheet(TNqVPEngine& document, int frontPage)
{
    const int backPage = frontPage + 1;
    const TPageFormat front = document.GetPageFormat(frontPage);
    const TPageFormat back = document.GetPageFormat(backPage);
    // Taken in 64 bits, as two sides of 50000 already exceed an int.
    const auto area = [](const TPageFormat& format) { return qint64(format.width) * format.height; };
    if (area(back) < area(front)) {
        document.SetPageFormat(backPage, front);
        // A back page is bound at its right edge, so its content shifts by the added width: from
        // 2100 to 4200 it moves 2100 to the right. A front page is bound at the left and needs no
        // shift when it grows.
        document.OffsetPage(backPage, front.width - back.width, 0);  // it stays at the binding
    } else if (area(front) < area(back)) {
        document.SetPageFormat(frontPage, back);
    }

    TPageAtEnd& frontKind = MarkerOf(document, frontPage).Kind;
    TPageAtEnd& backKind = MarkerOf(document, backPage).Kind;
    // Relies on the order of TPageAtEnd: if the front stays and the back leaves a placeholder,
    // both leave one.
    frontKind = backKind = std::max(frontKind, backKind);
}

// With a bar at its outer edge, by which it is found in the stack.
void AppendPlaceholder(TNqVPEngine& document, const TPrintTypePageAtEndObject& marker, bool isDuplex)
{
    document.AppendPage();
    document.SetPagePrinter({});
    TPageSizeValue paper;
    paper.SetType(TPageSizeType::PrinterDefault);
    SetCurrentPageFormat(document, paper, false);
    // Asked for only after the format is set, since the text and the bar are fitted to this size.
    const int width = document.GetPageWidth();
    const int height = document.GetPageHeight();

    document.ResetTextAttributes();
    document.SetFont({.name = GetPrintFontName(), .size = 20});
    document.SetLineAlignment(TMixedStringAlign::Centre);
    document.WritePlainText(0, 0, width, height,
                            TranslateText("!!Platzhalter für") + u' ' + marker.PageName + "\r\n" +
                                TranslateText("!!Seite") + u' ' + marker.PageNumber,
                            TMixedStringAlign::Centre, TMixedStringAlign::Centre);

    constexpr int bar = 100;
    // An odd PageIndex is a back page, whose outer edge is the left one. Front pages, and all
    // pages without duplex, have the bar at the right.
    const int left = isDuplex && marker.PageIndex % 2 == 1 ? 0 : width - bar;
    document.SetPenWidth(1);
    document.SetPenColor(Qt::black);
    document.SetFillColor(Qt::black);
    document.SetTransparent(false);
    document.AddBox(left, bar, left + bar, height - bar);
    document.SetPenWidth(0);
    document.SetPenColor(Qt::white);
    document.SetTransparent(true);
    document.ResetTextAttributes();
}

}  // namespace

void SetCurrentPageFormat(TNqVPEngine& document, const TPageSizeValue& size, bool isLandscape)
{
    const int code = PaperCodeOf(size.GetType());
    document.SetPaperFormat(code);
    // A code with a known paper size needs no more; for the others the size must be given in
    // figures.
    if (!GetPaperSize(code)) {
        document.SetPageWidth(RoundToNearest(size.GetWidth()));
        document.SetPageHeight(RoundToNearest(size.GetHeight()));
    }
    document.SetOrientation(isLandscape ? PageOrientation::Landscape : PageOrientation::Portrait);
}

void FinishPages(TNqVPEngine& document, bool isDuplex)
{
    // The sides are paired by page number, so this must come before any page moves. Of five pages,
    // 1 and 2 are matched, then 3 and 4; the last has no partner and is left alone.
    for (int front = 1; isDuplex && front < document.GetPageCount(); front += 2)
        MatchSidesOfSheet(document, front);

    for (int page = 1; page <= document.GetPageCount();) {
        TPrintTypePageAtEndObject& marker = MarkerOf(document, page);
        // Cleared before the move, or the page would be moved again when the walk meets it at the
        // end, and so without end.
        const TPageAtEnd kind = std::exchange(marker.Kind, TPageAtEnd::Stays);
        if (kind == TPageAtEnd::Moves) {
            // Exchanging neighbours keeps the others in order: if 2 moves, 1 2 3 4 becomes 1 3 4
            // 2. The page number is not raised, because old page 3 now stands there and has yet to
            // be looked at.
            for (int next = page + 1; next <= document.GetPageCount(); ++next)
                document.ExchangePages(next - 1, next);
            continue;
        }
        if (kind == TPageAtEnd::LeavesPlaceholder) {
            AppendPlaceholder(document, marker, isDuplex);
            // One exchange is enough here, as the placeholder takes the very place of the page: 1
            // 2 3 P becomes 1 P 3 2.
            document.ExchangePages(page, document.GetPageCount());
        }
        ++page;
    }
}
