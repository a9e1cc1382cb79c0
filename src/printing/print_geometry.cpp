/*
 * Holds the values that describe a layout: positions, frames and page sizes, with lengths in
 * tenths of a millimetre. The setters of frame and page size keep dependent fields in step, so
 * assigning a field directly calls for ApplyKind on a frame. Further functions convert units and
 * supply lists of names.
 */
#include "printing/print_geometry.h"

#include <cmath>

namespace {

double LengthOfUnit(TMassSystem system) { return system == TMassSystem::Inch ? 254 : 100; }

}  // namespace

bool TPrintPosition::Equals(const TPrintPosition& other) const
{
    // The tuple holds references into p, so p must itself be a reference. A field missing from
    // this list does not affect equality.
    const auto compared = [](const TPrintPosition& p) {
        return std::tie(p.x, p.y, p.width, p.height, p.maxHeight, p.minHeight, p.anchor, p.autoHeight);
    };
    return compared(*this) == compared(other);
}

void TPrintFrame::SetKind(TPrintFrameKind newKind)
{
    kind = newKind;
    if (kind != TPrintFrameKind::None && kind != TPrintFrameKind::AllSides)
        return;
    for (TSide& side : sides)
        side.isOn = kind == TPrintFrameKind::AllSides;
}

void TPrintFrame::SetLineWidth(int width)
{
    // The width is remembered for every kind but reaches the sides only with AllSides. SetKind
    // does not copy it; ApplyKind does both.
    lineWidth = width;
    if (kind != TPrintFrameKind::AllSides)
        return;
    for (TSide& side : sides)
        side.width = width;
}

void TPrintFrame::ApplyKind()
{
    SetKind(kind);
    SetLineWidth(lineWidth);
}

void TPageSizeValue::SetType(TPageSizeType type)
{
    m_type = type;
    // Keeps the last fixed size as the start for a type without one: after A3, such a type begins
    // with 2970 x 4200. The type must be set first, as Size() reads it.
    m_size = Size();
}

bool TPageSizeValue::Equals(const TPageSizeValue& other) const
{
    return m_type == other.m_type && Size() == other.Size();
}

QSizeF TPageSizeValue::Size() const
{
    switch (m_type) {
    case TPageSizeType::A4:
    case TPageSizeType::PrinterDefault:
        return {2100, 2970};
    case TPageSizeType::Letter:
        return {2159, 2794};
    case TPageSizeType::A3:
        return {2970, 4200};
    case TPageSizeType::Ledger:
        return {2794, 4318};
    case TPageSizeType::A2:
        return {4200, 5940};
    case TPageSizeType::A1:
        return {5940, 8410};
    case TPageSizeType::A0:
        return {8410, 11890};
    default:
        return m_size;
    }
}

QRectF KeepInside(const QRectF& rect, const QRectF& clip)
{
    QRectF kept = rect;
    // Moving comes before cutting. In a clip from 0 to 100, a span from 90 to 120 moves to 70 to
    // 100 at full size; one from 0 to 150 moves to -50 to 100 and is then cut to 0 to 100.
    kept.translate(std::max(0.0, clip.left() - kept.left()), std::max(0.0, clip.top() - kept.top()));
    kept.translate(std::min(0.0, clip.right() - kept.right()), std::min(0.0, clip.bottom() - kept.bottom()));
    kept.setLeft(std::max(kept.left(), clip.left()));
    kept.setTop(std::max(kept.top(), clip.top()));
    return kept;
}

double ToDisplayUnit(TMassSystem system, double length)
{
    // Four decimals remain: 100 tenths are 0.3937 inch, which FromDisplayUnit turns into 99.9998,
    // not 100.
    return std::round(length / LengthOfUnit(system) * 10000) / 10000;
}

double FromDisplayUnit(TMassSystem system, double value) { return value * LengthOfUnit(system); }

QStringList MassSystemNames() { return {"cm", "inch"}; }

QStringList AlignmentNames()
{
    // Row by row, so the index is 3 * row + column: "Mitte/Rechts" is 3 * 1 + 2 = 5.
    return {"!!Oben/Links",   "!!Oben/Mitte",  "!!Oben/Rechts", "!!Mitte/Links", "!!Mitte/Mitte",
            "!!Mitte/Rechts", "!!Unten/Links", "!!Unten/Mitte", "!!Unten/Rechts"};
}

QStringList RotationNames() { return {"!!0 Grad", "!!90 Grad", "!!180 Grad", "!!270 Grad"}; }

QStringList PageCounterStyleNames()
{
    return {"!!Numerisch", "!!Alpha groß", "!!Alpha klein", "!!Römisch groß", "!!Römisch klein"};
}

QStringList FontStyleNames() { return {"!!Fett", "!!Kursiv", "!!Unterstrichen", "!!Durchgestrichen"}; }

QStringList PageSizeNames()
{
    return {"!!Benutzerdefiniert", "A4", "Letter", "A3", "Ledger", "!!Standardgröße", "A2", "A1", "A0"};
}
