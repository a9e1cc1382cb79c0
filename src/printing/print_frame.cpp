/*
 * Draws a filled background and then the frame lines, which therefore lie on top of it. Both steps
 * change the document's pen and fill settings, so a caller must set its own again before adding
 * further boxes.
 */
#include "printing/print_frame.h"

#include "foundation/text/numbers.h"
#include "printing/print_document.h"

namespace {

void FillBackground(TNqVPEngine& document, const QRectF& rect, const QColor& color)
{
    document.SetPenWidth(0);
    document.SetFillColor(color);
    document.SetTransparent(false);
    // A left edge of -0.6 would round to -1 and is raised to 0.
    document.AddBox(std::max(0, RoundToNearest(rect.left())), RoundToNearest(rect.top()),
                    RoundToNearest(rect.right()), RoundToNearest(rect.bottom()));
    document.SetPenColor(Qt::white);
    document.SetFillColor(Qt::white);
    document.SetTransparent(true);
}

}  // namespace

void DrawPrintFrame(const TPrintFrame& frame, const QRectF& rect, TNqVPEngine& document,
                    const QColor& background, bool isTransparent)
{
    if (!isTransparent)
        FillBackground(document, rect, background);
    const auto draw = [&](TPrintFrame::TSideIndex index, const QPointF& from, const QPointF& to) {
        const bool isCommon = frame.kind == TPrintFrameKind::AllSides;
        // With AllSides the left side's width counts for all four and isOn is ignored: left 5 and
        // top 2 draw a top line of 5. With UserDefined each side follows its own values.
        const TPrintFrame::TSide& side = frame.sides[isCommon ? TPrintFrame::Left : index];
        if (isCommon || (frame.kind == TPrintFrameKind::UserDefined && side.isOn))
            DrawFrameLine(document, side.width, from.x(), from.y(), to.x(), to.y());
    };
    draw(TPrintFrame::Top, rect.topLeft(), rect.topRight());
    draw(TPrintFrame::Bottom, rect.bottomLeft(), rect.bottomRight());
    draw(TPrintFrame::Left, rect.topLeft(), rect.bottomLeft());
    draw(TPrintFrame::Right, rect.topRight(), rect.bottomRight());
}
