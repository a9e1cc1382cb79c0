/*
 * Draws the objects of a page with a QPainter and measures texts by the same layout. A device
 * reaches the document through the callbacks that ConnectDevice sets; its render callback leads to
 * RenderPage, which sends each object to the matching overload of TObjectPainter. There lines,
 * boxes and pictures are converted to device dots, while texts stay in hundredths of a millimetre
 * under a scaled painter. Measuring and drawing share StyleOf, so both work with equal font
 * heights and spacing.
 */
#include "foundation/files/file_tools.h"
#include "printing/print_device.h"
#include "printing/print_document.h"

#include <QPainter>
#include <QScopeGuard>

namespace {

// Texts are laid out in hundredths of a millimetre on every device, so that they always break alike.
constexpr int textUnitsPerTenth = 10;
// A point is about 35.28 units, taken here as 36: a 10 point font is 360 units, or 3.6 mm, high.
// Another value would break texts at other places.
constexpr int textUnitsPerPoint = 36;
constexpr int thickestRule = 10;

TMixedStringStyle StyleOf(const TVPETextFormat& format)
{
    return {.fontName = format.font.name,
            .fontHeight = -double(format.font.size) * textUnitsPerPoint,
            .bold = format.font.bold,
            .italic = format.font.italic,
            .strikeOut = format.font.strikeOut,
            .underline = format.font.underline,
            .color = format.color,
            .angle = format.rotation,
            .charWidth = double(format.charPitch) * textUnitsPerTenth,
            .wordWrap = format.wordWrap,
            .lineSpacing = format.lineSpacing,
            .lineAlign = format.lineAlign,
            .hAlign = format.hAlign,
            .vAlign = format.vAlign};
}

QRectF ColumnOf(int width) { return {0, 0, double(width) * textUnitsPerTenth, 1e6}; }

// TObjectPainter: draws objects with a painter that counts the dots of the device.
class TObjectPainter
{
public:
    TObjectPainter(TNqPrinterBasic& device, QPainter& painter, TMixedStringPictureSource onPicture)
        : m_device(device),
          m_painter(painter),
          m_onPicture(std::move(onPicture))
    {}

    void operator()(const TVPEWideStringTextObject& text)
    {
        if (text.text.isEmpty() || text.rect.isEmpty())
            return;
        const QRectF rect(QPointF(text.rect.topLeft()) * textUnitsPerTenth,
                          QSizeF(text.rect.size()) * textUnitsPerTenth);
        // The scale is applied on top of the transform the painter already has. At 1.2 dots per
        // tenth of a millimetre, one text unit becomes 0.12 dots. The old transform must return
        // afterwards, because the other kinds of object pass coordinates in dots.
        const QTransform before = m_painter.transform();
        m_painter.scale(m_device.ToDeviceX(1) / textUnitsPerTenth, m_device.ToDeviceY(1) / textUnitsPerTenth);
        DrawMixedString(m_painter, rect, text.text, StyleOf(text.format), m_onPicture, rect);
        m_painter.setTransform(before);
    }

    void operator()(const TVPEPictureObject& object)
    {
        const QRect box = ToDevice(object.rect);
        if (box.isEmpty() || !SafeFileExists(object.fileName))
            return;
        const TDrawingPicture& picture = m_device.LoadPicture(object.fileName);
        if (picture.IsEmpty())
            return DrawCrossedBox(box);
        // The picture keeps its proportions and is centred: 100 x 100 in a box of 400 x 200 dots
        // becomes 200 x 200, moved 100 to the right.
        const QSize size = picture.Size().scaled(box.size(), Qt::KeepAspectRatio);
        const QRect place(box.topLeft() +
                              QPoint((box.width() - size.width()) / 2, (box.height() - size.height()) / 2),
                          size);
        // A very flat picture can shrink to a height of 0. Paper skips it here, the preview in
        // DrawScaled, before anything is divided by that height.
        if (m_device.IsPreview())
            DrawScaled(picture, place);
        else if (!size.isEmpty())
            m_painter.drawImage(place, m_device.LoadPictureForPaper(object.fileName, size));
    }

    void operator()(const TVPELineObject& line)
    {
        SetPen(line.color, line.penWidth);
        m_painter.drawLine(ToDevice(line.line.p1()), ToDevice(line.line.p2()));
    }

    void operator()(const TVPEBoxObject& box)
    {
        // ToDevice cuts both edges down to whole dots, so thickness depends on position: at 1.18
        // dots per tenth, a height of 2 gives 2 dots from y = 3 (3 to 5) but 3 dots from y = 4 (4
        // to 7). Rounding the height itself gives 2 in both cases.
        QRect rect = ToDevice(box.rect);
        // Rules of one width are equally thick, wherever they fall between the dots.
        if (box.rect.height() <= thickestRule)
            rect.setHeight(qRound(m_device.ToDeviceY(box.rect.height())));
        if (box.rect.width() <= thickestRule)
            rect.setWidth(qRound(m_device.ToDeviceX(box.rect.width())));
        if (!box.transparent)
            m_painter.fillRect(rect, QColor(box.fillColor));
        // Width 0 means no outline and must not reach SetPen, which would raise it to 1.
        if (box.penWidth > 0) {
            SetPen(box.penColor, box.penWidth);
            m_painter.drawRect(rect);
        }
    }

private:
    QPoint ToDevice(QPoint point) const
    {
        return {int(m_device.ToDeviceX(point.x())), int(m_device.ToDeviceY(point.y()))};
    }

    QRect ToDevice(const QRect& rect) const
    {
        const QPoint from = ToDevice(rect.topLeft());
        // The far edge is the start plus the width, since QRect::bottomRight() lies one short of
        // it. Boxes that share an edge thus get the same dot for it and meet without a gap.
        const QPoint to = ToDevice(rect.topLeft() + QPoint(rect.width(), rect.height()));
        return {from, QSize(to.x() - from.x(), to.y() - from.y())};
    }

    void SetPen(QRgb color, int width)
    {
        m_painter.setPen(
            QPen(QColor(color), std::max(1, width), Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    }

    void DrawCrossedBox(const QRect& box)
    {
        SetPen(qRgb(0, 0, 0), 1);
        m_painter.drawRect(box);
        m_painter.drawLine(box.topLeft(), box.bottomRight());
        m_painter.drawLine(box.topRight(), box.bottomLeft());
    }

    // Thin lines of a scan turn grey instead of vanishing. Only what can be seen is scaled.
    void DrawScaled(const TDrawingPicture& picture, const QRect& place)
    {
        const QRect shown =
            m_painter.hasClipping() ? place & m_painter.clipBoundingRect().toAlignedRect() : place;
        if (shown.isEmpty())
            return;
        // Leads from dots within the place to pixels of the picture. With 2000 pixels on 500 dots
        // the factor is 4, so a visible part that starts 100 dots in begins at pixel 400.
        const QTransform toPicture = QTransform::fromScale(double(picture.GetImageWidth()) / place.width(),
                                                           double(picture.GetImageHeight()) / place.height());
        const QRectF area = toPicture.mapRect(QRectF(shown.translated(-place.topLeft())));
        m_painter.drawImage(shown,
                            picture.RenderPart(area, shown.size() * m_painter.device()->devicePixelRatio()));
    }

    TNqPrinterBasic& m_device;
    QPainter& m_painter;
    TMixedStringPictureSource m_onPicture;
};

}  // namespace

TMixedStringPictureSource TNqVPEngine::PictureSource() const
{
    return [this](TNqBitmap& bitmap, const QString& name) { LoadNamedGraphic(bitmap, name); };
}

QSize TNqVPEngine::MeasureText(const QString& mixedString, const TVPETextFormat& format, int width) const
{
    const TMixedStringStyle style = StyleOf(format);
    TMixedStringGraphicList lines = ParseMixedString(mixedString, PictureSource(), style.fontHeight);
    const TMixedStringCorners corners = LayoutMixedString(lines, ColumnOf(width), style);
    const double blockWidth = QLineF(corners[0], corners[1]).length() / textUnitsPerTenth;
    // The lengths of the block's edges do not change when it is turned. A width of 1234 units is
    // returned as 124 tenths. The 1e-6 below keeps a height of 42 that was computed as 41.9999999
    // from becoming 41.
    const double blockHeight = QLineF(corners[0], corners[3]).length() / textUnitsPerTenth;
    // A line must be narrower than its room.
    return {blockWidth > 0 ? int(blockWidth) + 1 : 0, int(blockHeight + 1e-6)};
}

QSize TNqVPEngine::MeasurePlainText(const QString& text, const TVPETextFormat& format, int width) const
{
    return MeasureText(EscapeMixedStringText(text), format, width);
}

QStringList TNqVPEngine::BreakPlainText(const QString& text, const TVPETextFormat& format, int width) const
{
    TMixedStringGraphicList lines = ParseMixedString(EscapeMixedStringText(text));
    // The layout changes the list in place. Only after it does each entry stand for one broken
    // line, so the texts must be read afterwards.
    LayoutMixedString(lines, ColumnOf(width), StyleOf(format));
    QStringList texts;
    for (const TMixedStringGraphic& line : std::as_const(lines))
        texts += MixedStringText(line);
    return texts;
}

void TNqVPEngine::RenderPage(TNqPrinterBasic& device, int pageIndex, QPainter& painter) const
{
    if (pageIndex < 0 || pageIndex >= GetPageCount())
        return;
    const std::vector<TVPEObject>& objects = GetPageObjects(pageIndex + 1);
    QStringList pictureFiles;
    for (const TVPEObject& object : objects) {
        if (const auto* picture = std::get_if<TVPEPictureObject>(&object))
            pictureFiles += picture->fileName;
    }
    // Pictures of this page stay loaded for the next repaint, those of other pages are given up.
    device.ForgetPicturesExcept(pictureFiles);

    painter.save();
    const auto restore = qScopeGuard([&] { painter.restore(); });
    painter.setBrush(Qt::NoBrush);
    painter.setRenderHints(QPainter::LosslessImageRendering | QPainter::SmoothPixmapTransform);
    TObjectPainter objectPainter(device, painter, PictureSource());
    // Objects are drawn in the order they were added, so a later one covers an earlier one.
    for (const TVPEObject& object : objects)
        std::visit(objectPainter, object);
}

// The callbacks hold references to the document and the device, so both must live as long as they
// may be called. They read the document anew at each call, and an index outside it yields a
// default format.
void TNqVPEngine::ConnectDevice(TNqPrinterBasic& device) const
{
    device.OnGetPageCount = [this] { return GetPageCount(); };
    device.OnGetPageFormat = [this](int index) {
        return index >= 0 && index < GetPageCount() ? GetPageFormat(index + 1) : TPageFormat();
    };
    device.OnRenderPage = [this, &device](int index, QPainter& painter) {
        RenderPage(device, index, painter);
    };
}
