/*
 * Builds a print document as pages that hold lists of objects. Setters change the current format,
 * text and box attributes, and the drawing methods copy these into each new object, so a later
 * change leaves earlier objects alone. OpenDocument starts afresh with one page; AppendPage adds
 * another and makes it the current one. Pages count from 1 here, and lengths are tenths of a
 * millimetre. DrawFrameLine builds table frames on top of this and has neighbouring pieces joined.
 */
#include "printing/print_document.h"

#include "foundation/text/numbers.h"

namespace {

constexpr int beyondPaper = 100;

// The width is the plain difference: from 10 to 50 it is 40, and right() is 49. A QRect made from
// two corner points would count both and be one wider.
QRect RectBetween(int x1, int y1, int x2, int y2) { return {x1, y1, x2 - x1, y2 - y1}; }

}  // namespace

// The order matters: the new page takes over the format and the index of the printer, so both must
// be reset first. Named graphics stay, unlike in ClearDocument.
void TNqVPEngine::OpenDocument()
{
    m_pages.clear();
    m_pagePrinters.clear();
    m_pagePrinterIndex = -1;
    SetDefaults();
    AppendPage();
}

void TNqVPEngine::ClearDocument()
{
    m_namedGraphics.clear();
    m_pages.clear();
    m_pagePrinters.clear();
    m_pagePrinterIndex = -1;
}

// Paper code and collation outlive the reset. Width and height return to 2100 by 2970 whatever the
// paper is.
void TNqVPEngine::SetDefaults()
{
    m_format = {.paperCode = m_format.paperCode};
    m_text = {};
    m_box = usualBox;
    m_directPrint = {.collate = m_directPrint.collate};
    m_currentPage = 0;
}

void TNqVPEngine::AppendPage()
{
    m_pages.push_back({{}, m_format, m_pagePrinterIndex, nullptr});
    // The count is also the number of the last page; 0, as SetDefaults leaves it, stands for no
    // page.
    m_currentPage = GetPageCount();
}

void TNqVPEngine::OffsetPage(int page, int dx, int dy)
{
    const auto offset = [&](auto& object) {
        // Lines keep their place in a QLine, the other kinds in a rectangle; the compiler picks
        // the branch for each kind.
        if constexpr (requires { object.line; })
            object.line.translate(dx, dy);
        else
            object.rect.translate(dx, dy);
    };
    for (TVPEObject& object : Page(page).objects)
        std::visit(offset, object);
}

void TNqVPEngine::SetPageControl(int page, std::unique_ptr<TVPEPageControl> control)
{
    Page(page).control = std::move(control);
}

// The page is upright again afterwards, so a landscape orientation has to be set after the paper.
// A code without a size keeps the current width and height.
void TNqVPEngine::SetPaperFormat(int paperCode)
{
    const QSize size = GetPaperSize(paperCode).value_or(QSize(m_format.width, m_format.height));
    m_format = {paperCode, PageOrientation::Portrait, size.width(), size.height()};
    ApplyPageFormat();
}

void TNqVPEngine::SetOrientation(int orientation)
{
    // Only a change swaps the sides, so setting landscape twice leaves 2970 by 2100 as it is.
    if (orientation != m_format.orientation)
        std::swap(m_format.width, m_format.height);
    m_format.orientation = orientation;
    ApplyPageFormat();
}

void TNqVPEngine::SetPageWidth(int width)
{
    m_format.width = width;
    ApplyPageFormat();
}

void TNqVPEngine::SetPageHeight(int height)
{
    m_format.height = height;
    ApplyPageFormat();
}

void TNqVPEngine::ResetTextAttributes()
{
    m_text = {};
    m_box.fillColor = usualBox.fillColor;
}

void TNqVPEngine::WriteText(int x1, int y1, int x2, int y2, const QString& mixedString,
                            TMixedStringAlign hAlign, TMixedStringAlign vAlign, bool wordWrap,
                            double lineSpacing)
{
    // -1 stands for an edge 100 beyond the paper. On a page 2100 wide, -1 for both x gives -100 to
    // 2200.
    const QRect rect = RectBetween(x1 == -1 ? -beyondPaper : x1, y1 == -1 ? -beyondPaper : y1,
                                   x2 == -1 ? m_format.width + beyondPaper : x2,
                                   y2 == -1 ? m_format.height + beyondPaper : y2);
    // A copy, so that alignment, wrapping and spacing hold for this text alone.
    TVPETextFormat format = m_text;
    format.hAlign = hAlign;
    format.vAlign = vAlign;
    format.wordWrap = wordWrap;
    format.lineSpacing = lineSpacing;
    Add(TVPEWideStringTextObject{rect, mixedString, std::move(format)});
}

void TNqVPEngine::WritePlainText(int x1, int y1, int x2, int y2, const QString& text,
                                 TMixedStringAlign hAlign, TMixedStringAlign vAlign, bool wordWrap,
                                 double lineSpacing)
{
    WriteText(x1, y1, x2, y2, EscapeMixedStringText(text), hAlign, vAlign, wordWrap, lineSpacing);
}

void TNqVPEngine::AddPicture(int x1, int y1, int x2, int y2, const QString& fileName)
{
    Add(TVPEPictureObject{RectBetween(x1, y1, x2, y2), fileName});
}

void TNqVPEngine::AddLine(int x1, int y1, int x2, int y2)
{
    Add(TVPELineObject{{x1, y1, x2, y2}, m_box.penWidth, m_box.penColor});
}

void TNqVPEngine::AddBox(int x1, int y1, int x2, int y2)
{
    TVPEBoxObject box = m_box;
    box.rect = RectBetween(x1, y1, x2, y2);
    Add(box);
}

// To be called only when the newest two objects are a line and then its bar, as std::get relies on
// it. Texts written since the pair before are skipped, so the cells of a table row do not keep its
// frame in pieces. A line from 0 to 100 and one from 100 to 250 at the same height become one from
// 0 to 250, if pens, fill and bar height match.
void TNqVPEngine::JoinFrameLines()
{
    std::vector<TVPEObject>& objects = Page(m_currentPage).objects;
    const auto last = objects.rbegin();
    // Iterators run backwards: last[0] is the newest bar and last[1] its line, and the search
    // starts behind them.
    const auto earlier = std::find_if_not(last + 2, objects.rend(), [](const TVPEObject& object) {
        return std::holds_alternative<TVPEWideStringTextObject>(object);
    });
    // With fewer than two objects left, earlier[1] would lie outside the list.
    if (objects.rend() - earlier < 2)
        return;
    const auto& nextBar = std::get<TVPEBoxObject>(last[0]);
    const auto& next = std::get<TVPELineObject>(last[1]);
    auto* bar = std::get_if<TVPEBoxObject>(&earlier[0]);
    auto* line = std::get_if<TVPELineObject>(&earlier[1]);
    if (!bar || !line || line->line.p2() != next.line.p1() || line->line.dy() != 0 || next.line.dy() != 0)
        return;
    const auto looksOf = [](const TVPELineObject& l, const TVPEBoxObject& b) {
        return std::tuple(l.penWidth, l.color, b.rect.top(), b.rect.height(), b.penWidth, b.transparent,
                          b.fillColor);
    };
    if (looksOf(*line, *bar) != looksOf(next, nextBar))
        return;
    line->line.setP2(next.line.p2());
    bar->rect.setRight(nextBar.rect.right());
    // Comes last, because next and nextBar refer to the two objects that go here.
    objects.resize(objects.size() - 2);
}

void TNqVPEngine::LoadNamedGraphic(TNqBitmap& bitmap, const QString& name) const
{
    // A name that is not known leaves the bitmap as it was.
    bitmap = m_namedGraphics.value(name, bitmap);
}

void TNqVPEngine::AddPagePrinter(const QString& name, const QString& setupFile)
{
    if (!HasPagePrinter(name))
        m_pagePrinters.append({name, setupFile});
}

// An unknown name gives -1, which means no printer of its own. Pages appended later take over the
// same index.
void TNqVPEngine::SetPagePrinter(const QString& name)
{
    m_pagePrinterIndex = IndexOfPagePrinter(name);
    Page(m_currentPage).printerIndex = m_pagePrinterIndex;
}

TNqPagePrinter TNqVPEngine::GetPagePrinter(int page) const
{
    return m_pagePrinters.value(Page(page).printerIndex);
}

int TNqVPEngine::IndexOfPagePrinter(const QString& name) const
{
    const auto found = std::ranges::find(m_pagePrinters, name, &TNqPagePrinter::name);
    return found == m_pagePrinters.end() ? -1 : int(found - m_pagePrinters.begin());
}

// Draws a thin line and a filled bar around it. A width of 5 from (100, 200) to (500, 200) gives a
// bar from (98, 198) to (503, 203), as the odd unit goes behind the line. Widths below 1 count as
// 1. The document is left with a transparent white fill and a white pen of width 0, so callers
// must set their own attributes afterwards.
void DrawFrameLine(TNqVPEngine& document, int width, double x1, double y1, double x2, double y2)
{
    // Makes level lines run from left to right, which the joining needs: it compares the end of
    // one with the start of the next.
    const QRectF line = QRectF(QPointF(x1, y1), QPointF(x2, y2)).normalized();
    document.SetFillColor(Qt::black);
    document.SetTransparent(false);
    document.SetPenWidth(1);
    document.SetPenColor(Qt::black);
    document.AddLine(RoundToNearest(line.left()), RoundToNearest(line.top()), RoundToNearest(line.right()),
                     RoundToNearest(line.bottom()));
    const int before = std::max(1, width) / 2;
    const int behind = std::max(1, width) - before;
    // The line alone shows where a dot is wider than the bar; an outline would make the bar too thick.
    document.SetPenWidth(0);
    document.AddBox(RoundToNearest(line.left() - before), RoundToNearest(line.top() - before),
                    RoundToNearest(line.right() + behind), RoundToNearest(line.bottom() + behind));
    // Must follow directly, while line and bar are still the newest two objects.
    document.JoinFrameLines();
    document.SetPenColor(Qt::white);
    document.SetTransparent(true);
    document.SetFillColor(Qt::white);
}
