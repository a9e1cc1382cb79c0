/*
 * Prints the text of a layout object and measures it beforehand. Print places the object and hands
 * its text to WriteTextInRect, which draws the frame, sets up the document, writes the text and
 * adds leaders if they are active. Measuring and writing share TextFormat and the same rounded
 * width, so a height from MeasureHeight also fits the written text, and PartText can split a text
 * by it. Pictures named in a text are registered with the document before either step.
 */
#include "layouts/text_object.h"

#include "fields/vis_object.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "layouts/data_object.h"
#include "layouts/stored_colors.h"
#include "printing/print_document.h"
#include "printing/print_frame.h"

namespace {

TMixedStringAlign Mirrored(TMixedStringAlign align)
{
    if (align == TMixedStringAlign::Centre)
        return align;
    return align == TMixedStringAlign::Start ? TMixedStringAlign::End : TMixedStringAlign::Start;
}

// The lines of a turned text keep to the edge of the rectangle at which the whole stands.
TMixedStringAlign LineAlignment(const TVPETextFormat& format)
{
    // Rotation counts in tenths of a degree. At 0 and 1800 the lines run horizontally and follow
    // hAlign; at 900 and 2700 they run vertically, so vAlign decides. From 1800 on they run the
    // opposite way, which swaps start and end: 2700 with vAlign Start gives End, while 900 keeps
    // Start.
    const TMixedStringAlign along = format.rotation % 1800 == 0 ? format.hAlign : format.vAlign;
    return format.rotation < 1800 ? along : Mirrored(along);
}

}  // namespace

bool TPrintTextObject::Print()
{
    if (!IsPrintedOnCurrentPage())
        return true;
    // The position has to be prepared before GetOutputRect is asked, and is committed after the
    // base class has printed.
    PreparePrintPosition();
    WriteTextAt(GetText(), GetOutputRect(), true);
    TPrintPageObject::Print();
    CommitPrintPosition();
    return true;
}

void TPrintTextObject::WriteTextInRect(const QString& text, const QRectF& rect, bool measureOnly,
                                       bool withFrame) const
{
    TNqVPEngine& document = Engine();
    // The frame goes first, because its background would otherwise cover the text.
    if (withFrame)
        DrawPrintFrame(GetFrame(), rect, document, ColorFromStored(BackColor.Color), BackColor.Transparent);
    if (measureOnly)
        return;

    const TVPETextFormat format = TextFormat();
    document.SetFont(format.font);
    document.SetTextColor(format.color);
    document.SetCharPitch(format.charPitch);
    document.SetRotation(format.rotation);
    document.SetLineAlignment(format.lineAlign);
    document.SetTransparent(true);

    const QRectF inner = Align.Inner(rect);
    RegisterTextPictures(text);
    // Its size is rounded as in MeasureHeight. A little less could break it into one line more than has room.
    const int left = RoundToNearest(inner.left());
    // Left edge and width are rounded separately: 10.6 and 20.6 give 11 to 32, the 21 units that
    // were measured. Rounding the right edge of 31.2 instead would leave 20.
    const int top = RoundToNearest(inner.top());
    if (!text.isEmpty())
        document.WriteText(left, top, left + RoundToNearest(inner.width()),
                           top + RoundToNearest(inner.height()), text, format.hAlign, format.vAlign,
                           format.wordWrap, format.lineSpacing);
    if (FillChar.Active && format.rotation == 0)
        WriteLeaders(TrimWide(text), format, rect, inner);
    // The rotation stays set in the document, so what is written next would be turned as well.
    document.SetRotation(0);
}

// Leader dots stand on multiples of their distance, so that those of all lines and cells lie below each
// other.
void TPrintTextObject::WriteLeaders(const QString& text, const TVPETextFormat& format, const QRectF& outer,
                                    const QRectF& inner) const
{
    const int step = RoundToNearest(FillChar.Space);
    // A step of 0 would divide by zero below, and a centred text leaves no single side for
    // leaders.
    if (step <= 0 || format.hAlign == TMixedStringAlign::Centre)
        return;
    TNqVPEngine& document = Engine();
    const int width =
        text.isEmpty() ? 0 : document.MeasureText(text, format, RoundToNearest(inner.width())).width();

    int first = int(std::ceil(outer.left() / step)) * step;
    double last = inner.right() - width - step / 2;
    if (format.hAlign == TMixedStringAlign::Start) {
        // Both divisions round down and can lose almost two steps together, hence the two that are
        // added. With step 50, an inner left edge of 130 and a width of 145, textEnd is 200 though
        // the text ends at 275; the leaders start at 300.
        const int textEnd = (RoundToNearest(inner.left()) / step + width / step) * step;
        first = text.isEmpty() ? std::max(first, textEnd) : textEnd + 2 * step;
        last = outer.right();
    }

    document.SetLineAlignment(TMixedStringAlign::Centre);
    for (int x = first; x <= last; x += step)
        document.WritePlainText(x - step, RoundToNearest(inner.top()), x + step,
                                RoundToNearest(inner.bottom()), FillChar.FillChar, TMixedStringAlign::Centre,
                                format.vAlign, false);
}

double TPrintTextObject::MeasureHeight(const QString& text) const
{
    const double margins = Align.Margins.top() + Align.Margins.bottom();
    if (GetRotation() % 1800 != 0)
        return margins;
    RegisterTextPictures(text);
    const int width = RoundToNearest(Align.Inner(GetDesignRect()).width());
    static const TNqVPEngine blank;  // for a layout that is still being built
    const TNqVPEngine& document = GetEngine() ? *GetEngine() : blank;
    return document.MeasureText(text, TextFormat(), width).height() + margins;
}

std::pair<QString, QString> TPrintTextObject::PartText(const QString& text, double height) const
{
    // The height has to include the margins, as MeasureHeight adds them to each trial. For a text
    // that runs up or down, each trial gives the margins alone.
    return PartMixedString(text, [&](const QString& start) { return MeasureHeight(start) <= height; });
}

void TPrintTextObject::RegisterTextPictures(const QString& text) const
{
    if (!text.contains(u'#'))
        return;
    for (const QString& name : ListMixedStringPictures(text))
        if (!Engine().HasNamedGraphic(name))
            Engine().AddNamedGraphic(name, Data().GetVisObject().PaintPrintReference(name));
}

TVPETextFormat TPrintTextObject::TextFormat() const
{
    const TConfigFont font = Font.PrintFont();
    TVPETextFormat format = {.font = {.name = font.name,
                                      .size = std::abs(font.size),
                                      .bold = bool(font.style & TConfigFont::Bold),
                                      .underline = bool(font.style & TConfigFont::Underline),
                                      .italic = bool(font.style & TConfigFont::Italic),
                                      .strikeOut = bool(font.style & TConfigFont::StrikeOut)},
                             .color = ColorFromStoredName(font.color).rgb(),
                             .hAlign = Align.GetHorzAlign(),
                             .vAlign = Align.GetVertAlign(),
                             .charPitch = GetPlacement(),
                             .rotation = GetRotation(),
                             .wordWrap = WordWrap.Value,
                             .lineSpacing = Font.RowHeight};
    // This comes last, because LineAlignment reads the rotation and both alignments from the
    // format.
    format.lineAlign = LineAlignment(format);
    return format;
}
