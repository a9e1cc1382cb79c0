#include "imaging/svg_gear.h"

#include "foundation/text/search_words.h"
#include "interface/forms/waiting.h"
#include "pictures/drawing_picture.h"
#include "pictures/svg/svg_export.h"
#include "pictures/svg/svg_words.h"

namespace {

constexpr double imageUnits = 1000;  // for one of the drawing
constexpr int clipboardLongSide = 500;

int ToImageUnits(double units) { return int(std::lround(std::clamp(units * imageUnits, -2e9, 2e9))); }

// In the units of the text it lies over.
QRectF StoredBox(const QRect& stored)
{
    return QRectF(QPointF(stored.topLeft()) / imageUnits, QPointF(stored.bottomRight()) / imageUnits)
        .normalized();
}

// Drawing programs put other hyphens and blanks into callouts than people type into the database.
QString KeyOf(const QString& text) { return WithTypedLetters(text).simplified(); }

bool LiesOver(const QRectF& box, const QRectF& text) { return text.isEmpty() || box.contains(text.center()); }

double Distance(const QRectF& box, const QPointF& point)
{
    const QPointF nearest(std::clamp(point.x(), box.left(), box.right()),
                          std::clamp(point.y(), box.top(), box.bottom()));
    return QLineF(point, nearest).length();
}

}  // namespace

// Dimensions, zones of a frame and tables of parts may read as the key too, and come before the callout. The
// place is in the units of the text or, where another program has made it, in those of the whole drawing.
qsizetype TNqSvgGear::FindNearest(const QList<const TText*>& texts, const QRectF& place) const
{
    // A place in whole units is far too small, and says as little as none.
    if (texts.size() == 1 || place.height() < texts.first()->bounds.height() / 100)
        return 0;
    const QRectF inDrawing = QTransform(GetRootElement()->GetCTM()).mapRect(place);
    const auto distance = [&](const TText* text) {
        if (text->bounds.isEmpty())
            return std::numeric_limits<double>::infinity();
        const QPointF centre = text->toViewport.map(text->bounds.center());
        return std::min(Distance(text->toViewport.mapRect(place), centre), Distance(inDrawing, centre));
    };
    return std::ranges::min_element(texts, {}, distance) - texts.begin();
}

int TNqSvgGear::AddLink(const TGearLink& link)
{
    if (!IsLoaded())
        return 0;
    if (m_linkData.empty())
        for (const TText& text : Texts()) {
            m_freeTexts[KeyOf(text.key)] += &text;
            if (const QString label = KeyOf(text.element.GetAttribute(wholeLabel)); !label.isEmpty())
                m_freeTexts[label] += &text;
        }

    std::optional<TLinkData>& data = m_linkData.emplace_back();
    if (QList<const TText*>& free = m_freeTexts[KeyOf(link.key)]; !free.isEmpty()) {
        const QRectF box = StoredBox(link.rect);
        const TText& text = *free.takeAt(FindNearest(free, box));
        const QRectF area = text.toViewport.mapRect(LiesOver(box, text.bounds) ? box : text.bounds);
        // Absurd numbers in a drawing must not reach the painter.
        const QRectF& bounds = Viewport().Bounds();
        const bool isPlaced = std::isfinite(area.right() + area.bottom()) && area.intersects(bounds);
        data = {text.element, isPlaced ? std::optional(area & bounds) : std::nullopt};
    }
    return TNqSvg::AddLink(link);
}

void TNqSvgGear::ClearLinks()
{
    TNqSvg::ClearLinks();
    m_linkData.clear();
    m_freeTexts.clear();
}

std::optional<QRectF> TNqSvgGear::LinkArea(int index) const
{
    const std::optional<TLinkData>& data = m_linkData.at(size_t(index));
    return data ? data->area : std::nullopt;
}

const TGearLink* TNqSvgGear::LinkOfTarget(const TSvgElement& target) const
{
    const auto found =
        std::ranges::find_if(m_linkData, [&](const auto& data) { return data && data->text.IsSame(target); });
    if (found != m_linkData.end())
        return &GetLink(int(found - m_linkData.begin()));
    const bool isPiece = UseTextElements() && target.GetNodeName() == "tspan";
    const TSvgElement::TFound whole = isPiece ? target.GetParentNode() : std::nullopt;
    return whole ? LinkOfTarget(*whole) : nullptr;
}

int TNqSvgGear::ViewToImageX(int x) const { return ToImageUnits(ViewToDocument(QPointF(x, 0)).x()); }

int TNqSvgGear::ViewToImageY(int y) const { return ToImageUnits(ViewToDocument(QPointF(0, y)).y()); }

void TNqSvgGear::ScrollToImagePoint(int x, int y)
{
    CenterOnDocumentPoint(QPointF(x, y) / imageUnits +
                          Viewport().View().center() * GetFitMetrics().unitsPerPixel);
}

void TNqSvgGear::SaveAsImage(const QString& fileName, int)
{
    if (!Picture())
        return;
    const QSizeF largest = Picture()->Size() * UnitsPerDrawingPixel() * 100;
    QSize size = largest.boundedTo({largestSvgExport, largestSvgExport}).toSize();
    SaveSvgAsPicture(*Picture(), fileName, TExportFormat::Bmp, size);
}

void TNqSvgGear::CopyToClipboard()
{
    const auto waitCursor = CreateWaitCursor();
    CopyDIBToClipboard(TDrawingPicture(CopyViewToBitmap(clipboardLongSide)));
}
