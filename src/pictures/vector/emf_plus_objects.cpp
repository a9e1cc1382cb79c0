/*
 * Turns the stored bytes of EMF+ objects into brushes, pens, paths, fonts and text formats that Qt
 * can draw with. ReadEmfPlusObject picks a reader by the kind of object, and the readers take
 * their fields one after another from a shared TMetafileRecord. As that record only moves forward,
 * a field that is not used must still be read or skipped, and the order of the reads is the order
 * in the file. Regions and images are passed on as bytes and decoded later, and the functions for
 * points and paths also serve the player directly.
 */
#include "pictures/vector/emf_plus_objects.h"

#include "foundation/text/encodings.h"
#include "pictures/raster/raster.h"
#include "pictures/vector/metafile_player.h"

namespace {

// Six floats of four bytes each.
constexpr int transformSize = 24;

QColor ReadColor(TMetafileRecord& record) { return QColor::fromRgba(record.Read<quint32>()); }

// Always as many as a byte can name: the painter looks them up without a check.
QList<QRgb> ReadPalette(TMetafileRecord& record)
{
    QList<QRgb> colors(256, qRgb(0, 0, 0));
    record.Skip(4);
    // A larger count is cut to 256, and entries that the file leaves out stay black.
    const qsizetype count = std::min<qsizetype>(record.Read<quint32>(), colors.size());
    for (qsizetype i = 0; i < count; ++i)
        colors[i] = record.Read<quint32>();
    return colors;
}

// Takes pixels that stand in the record as they are. A format that is not in the table gives a
// null image, and so does a height or row length that is not positive.
QImage ReadPixels(TMetafileRecord& record, int width, int height, int rowBytes, quint32 format)
{
    constexpr quint32 hasPalette = 0x10000;
    static const QHash<quint32, QImage::Format> formats = {
        {0x30101, QImage::Format_Mono},    {0x30803, QImage::Format_Indexed8},
        {0x21005, QImage::Format_RGB555},  {0x21006, QImage::Format_RGB16},
        {0x21808, QImage::Format_BGR888},  {0x22009, QImage::Format_RGB32},
        {0x26200A, QImage::Format_ARGB32}, {0xE200B, QImage::Format_ARGB32_Premultiplied}};
    // The palette stands in front of the pixels, so it must be read first.
    const QList<QRgb> colors = format & hasPalette ? ReadPalette(record) : QList<QRgb>();
    if (!formats.contains(format) || height <= 0 || rowBytes <= 0)
        return {};
    // The product is taken in 64 bits, since two large 32-bit numbers would overflow.
    const QByteArrayView pixels = record.Bytes(qint64(rowBytes) * height);
    // A QImage made over foreign memory does not own it. The copy lets the image outlive the bytes
    // of the record.
    QImage image =
        QImage(reinterpret_cast<const uchar*>(pixels.data()), width, height, rowBytes, formats[format])
            .copy();
    if (!colors.isEmpty())
        image.setColorTable(colors);
    return image;
}

// A vector drawing could hold another, and so on without end.
bool IsVectorDrawing(const QByteArray& bytes)
{
    const TPictureFormat format = FindPictureFormat(bytes);
    return format == TPictureFormat::Wmf || format == TPictureFormat::Emf || format == TPictureFormat::Eps ||
           format == TPictureFormat::Dxf;
}

// A bitmap holds either bare pixels or a whole picture file. The fields for size and format come
// first in both cases, but only bare pixels need them.
QImage ReadImage(TMetafileRecord& record)
{
    constexpr quint32 bitmap = 1, inFileForm = 1;
    record.Skip(4);
    if (record.Read<quint32>() != bitmap)
        return {};
    const int width = record.Read<qint32>();
    const int height = record.Read<qint32>();
    const int rowBytes = record.Read<qint32>();
    const quint32 format = record.Read<quint32>();
    if (record.Read<quint32>() != inFileForm)
        return ReadPixels(record, width, height, rowBytes, format);
    const QByteArray file = record.Bytes(record.Left()).toByteArray();
    return IsVectorDrawing(file) ? QImage() : ReadPicture(WithoutTurning(file)).image;
}

// The first six patterns are drawn as lines. The others become one even colour halfway between the
// two: black on white gives 127 for red, green and blue.
QBrush ReadHatch(TMetafileRecord& record)
{
    constexpr quint32 hatched = 2, linePatterns = 6;
    const quint32 pattern = record.Read<quint32>();
    const QColor color = ReadColor(record);
    const QColor ground = ReadColor(record);
    if (pattern < linePatterns)
        return TMetafilePlayer::MakeBrush(hatched, color, pattern);
    return QColor((color.red() + ground.red()) / 2, (color.green() + ground.green()) / 2,
                  (color.blue() + ground.blue()) / 2, (color.alpha() + ground.alpha()) / 2);
}

QBrush ReadGradient(TMetafileRecord& record, quint32 parts, quint32 wrapMode)
{
    constexpr quint32 hasTransform = 2, hasColors = 4, clamped = 4;
    const QRectF box = record.Box<float>();
    // It always runs level from the left edge to the right one. A slant comes from the transform
    // of the brush.
    QLinearGradient gradient(box.topLeft(), box.topRight());
    // 0 repeats the colours, 1 to 3 mirror them, and from 4 on the outermost colours go on.
    gradient.setSpread(wrapMode == 0        ? QGradient::RepeatSpread
                       : wrapMode < clamped ? QGradient::ReflectSpread
                                            : QGradient::PadSpread);
    gradient.setColorAt(0, ReadColor(record));
    gradient.setColorAt(1, ReadColor(record));
    record.Skip(8);
    // The transform stands before the list of colours and must be taken out first.
    const QTransform transform = parts & hasTransform ? record.Transform() : QTransform();
    if (parts & hasColors) {
        constexpr quint32 mostColors = 1000;  // each is put in its place among all others
        const quint32 count = record.Read<quint32>();
        if (count > mostColors)
            RefuseDrawing();
        // The file lists all places and then all colours. With the places in a record of their
        // own, the loop can read one of each in step.
        TMetafileRecord places(record.Bytes(4 * qint64(count)));
        while (places.Left() > 0) {
            const double place = places.Read<float>();
            // A place outside 0 to 1, or one that is not a number, counts as 0. A colour at a
            // place that already has one replaces it, so the list can override the two colours set
            // above.
            gradient.setColorAt(place >= 0 && place <= 1 ? place : 0, ReadColor(record));
        }
    }
    QBrush brush(gradient);
    brush.setTransform(transform);
    return brush;
}

// Solid and hatched brushes have their colours right behind the kind. The others start with flags
// and a wrap mode. A kind that is not known ends as an empty brush.
QBrush ReadBrush(TMetafileRecord& record)
{
    constexpr quint32 hasTransform = 2;
    enum TKind : quint32
    {
        Solid,
        Hatched,
        Textured,
        Radial,
        Linear
    };
    record.Skip(4);
    const quint32 kind = record.Read<quint32>();
    if (kind == Solid)
        return ReadColor(record);
    if (kind == Hatched)
        return ReadHatch(record);
    const quint32 parts = record.Read<quint32>();
    const quint32 wrapMode = record.Read<quint32>();
    if (kind == Linear)
        return ReadGradient(record, parts, wrapMode);
    if (kind == Radial)
        return ReadColor(record);  // that of its middle
    record.Skip(parts & hasTransform ? transformSize : 0);
    return kind == Textured && record.Left() > 0 ? TMetafilePlayer::MakeBrush(ToPlainImage(ReadImage(record)))
                                                 : QBrush();
}

// In widths of the pen: a dash, a gap, and so on. The painter wants as many of both.
QList<qreal> ReadDashes(TMetafileRecord& record)
{
    constexpr double shortest = 0.5, longest = 1e4;
    constexpr int most = 12;
    QList<qreal> pattern;
    while (record.Left() > 0 && pattern.size() < most) {
        const double length = record.Read<float>();
        // The comparison is false for a NaN as well, which thus becomes the shortest length.
        pattern << (length > shortest ? std::min(length, longest) : shortest);
    }
    // An odd pattern is repeated once: 3, 1, 2 becomes 3, 1, 2, 3, 1, 2. Dashes and gaps swap
    // roles in the second half, as they would when the pattern starts over.
    return pattern.size() % 2 ? pattern + pattern : pattern;
}

// Which parts there are, the flags tell; they stand in the order of these.
TEmfPlusPen ReadPen(TMetafileRecord& record)
{
    enum TPart : quint32
    {
        Transform = 1,
        StartCap = 2,
        EndCap = 4,
        Join = 8,
        MiterLimit = 0x10,
        LineStyle = 0x20,
        DashCap = 0x40,
        DashOffset = 0x80,
        Dashes = 0x100,
        Alignment = 0x200,
        Stripes = 0x400,
        OwnStartCap = 0x800,
        OwnEndCap = 0x1000
    };
    constexpr Qt::PenCapStyle caps[] = {Qt::FlatCap, Qt::SquareCap, Qt::RoundCap, Qt::RoundCap};
    constexpr Qt::PenJoinStyle joins[] = {Qt::MiterJoin, Qt::BevelJoin, Qt::RoundJoin, Qt::MiterJoin};
    constexpr Qt::PenStyle styles[] = {Qt::SolidLine,   Qt::DashLine,       Qt::DotLine,
                                       Qt::DashDotLine, Qt::DashDotDotLine, Qt::DashLine};
    record.Skip(8);
    const quint32 parts = record.Read<quint32>();
    const auto unit = TEmfPlusUnit(record.Read<quint32>());
    const double width = record.Read<float>();
    // Gives 0 and reads nothing when the flag is missing. Calls whose result is dropped are there
    // to step over a part that is present.
    const auto number = [&](TPart part) { return parts & part ? record.Read<quint32>() : 0; };
    record.Skip(parts & Transform ? transformSize : 0);
    const quint32 cap = number(StartCap);
    number(EndCap);
    const quint32 join = number(Join);
    number(MiterLimit);
    const quint32 style = number(LineStyle);
    number(DashCap);
    number(DashOffset);
    // Set aside in a record of its own, because the pen can be made only after the brush at the
    // very end has been read.
    TMetafileRecord dashes(record.Bytes(4 * qint64(number(Dashes))));
    number(Alignment);
    record.Skip(4 * qint64(number(Stripes)));
    // The caps of the writer's own making are led by their size in bytes, unlike the dashes and
    // stripes, which are counted in floats.
    record.Skip(number(OwnStartCap));
    record.Skip(number(OwnEndCap));

    const QBrush brush = ReadBrush(record);
    // The pen is drawn in one colour, so a gradient gives its first one.
    const QColor color = brush.gradient() ? brush.gradient()->stops().first().second : brush.color();
    QPen pen(color, 0, styles[std::min<quint32>(style, 5)], caps[cap & 3], joins[join & 3]);
    // Setting a pattern also switches the pen to its custom style, so it has to come after the
    // style from the table.
    if (const QList<qreal> pattern = ReadDashes(dashes); !pattern.isEmpty())
        pen.setDashPattern(pattern);
    // The width travels beside the pen, because its size in pixels depends on the transform at the
    // time of drawing.
    return {pen, width, unit};
}

TEmfPlusFont ReadFont(TMetafileRecord& record)
{
    record.Skip(4);
    // Initialisers in braces are evaluated from left to right, so these reads follow the file.
    // Reordering the members of the struct would mean reading them in another way.
    TEmfPlusFont font = {.size = record.Read<float>(),
                         .unit = TEmfPlusUnit(record.Read<quint32>()),
                         .style = record.Read<quint32>()};
    record.Skip(4);
    // The length counts UTF-16 units of two bytes.
    font.family = Utf16ToWide(record.Bytes(2 * qint64(record.Read<quint32>())));
    return font;
}

TEmfPlusTextFormat ReadTextFormat(TMetafileRecord& record)
{
    constexpr quint32 withoutWrapping = 0x1000;
    record.Skip(4);
    TEmfPlusTextFormat format = {.wraps = !(record.Read<quint32>() & withoutWrapping)};
    record.Skip(4);
    // Values above 2 are taken as 2, since the player computes with them as shares of the spare
    // room.
    format.across = std::min(record.Read<quint32>(), 2U);
    format.down = std::min(record.Read<quint32>(), 2U);
    record.Skip(16);  // digits, tabulators and hot keys
    format.margin = record.Read<float>();
    return format;
}

// A byte, or two when the highest bit is set.
int ReadStep(TMetafileRecord& record)
{
    // The number is signed, with 7 bits in the short form and 15 in the long one. 0x7F is 127 -
    // 128 = -1, and the two bytes 0x81 0x02 give 258.
    const int first = record.Read<quint8>();
    const bool isLong = first & 0x80;
    const int value = isLong ? (first & 0x7F) << 8 | record.Read<quint8>() : first;
    const int half = isLong ? 0x4000 : 0x40;
    return value < half ? value : value - 2 * half;
}

// Gives one byte per point, or unpacks runs: 0x03 0x01 stands for three points of kind 1. The last
// run may reach beyond the count, so callers must go by the count and not by the size.
QByteArray ReadPointKinds(TMetafileRecord& record, qint64 count, bool areRepeated)
{
    if (!areRepeated)
        return record.Bytes(count).toByteArray();
    QByteArray kinds;
    while (kinds.size() < count) {
        const int repeats = record.Read<quint8>() & 0x3F;
        kinds.append(repeats, char(record.Read<quint8>()));
    }
    return kinds;
}

}  // namespace

QPolygonF ReadEmfPlusPoints(TMetafileRecord& record, qint64 count, quint32 flags)
{
    // Relative points are always stored as steps, so that flag is tested before the one for short
    // numbers.
    if (!(flags & emfPlusRelativePoints))
        return flags & emfPlusShortNumbers ? record.Points<qint16>(count) : record.Points<float>(count);
    // The loop below builds its points one at a time, so the count from the file is checked before
    // it starts.
    if (count > TVectorCanvas::mostPathElements)
        RefuseDrawing();
    QPolygonF points;
    // The place is kept from one round to the next, as each step starts from the point before. The
    // steps (5, 3) and (-1, 2) give the points (5, 3) and (4, 5).
    for (QPointF place; points.size() < count; points << place) {
        place.rx() += ReadStep(record);
        place.ry() += ReadStep(record);
    }
    return points;
}

QPainterPath ReadEmfPlusPath(TMetafileRecord& record)
{
    constexpr quint32 hasRepeatedKinds = 0x1000;
    constexpr int kindMask = 0xF, start = 0, curve = 3, closes = 0x80;
    record.Skip(4);
    const qint64 count = record.Read<quint32>();
    const quint32 flags = record.Read<quint32>();
    // All points come first, then all their kinds.
    const QPolygonF points = ReadEmfPlusPoints(record, count, flags);
    const QByteArray kinds = ReadPointKinds(record, count, flags & hasRepeatedKinds);
    QPainterPath path;
    for (qsizetype i = 0; i < count; ++i) {
        const int kind = kinds[i] & kindMask;
        if (kind == start) {
            path.moveTo(points[i]);
        } else if (kind == curve && i + 2 < count) {
            path.cubicTo(points[i], points[i + 1], points[i + 2]);
            // Moves on to the end point of the curve, whose kind also tells whether the figure
            // closes here.
            i += 2;
        } else {
            path.lineTo(points[i]);
        }
        if (kinds[i] & closes)
            path.closeSubpath();
    }
    return path;
}

// The size is left out on purpose: the player scales the outlines by it.
QFont TEmfPlusFont::ToFont() const
{
    QFont font = OutlineFont(family);
    font.setBold(style & 1);
    font.setItalic(style & 2);
    font.setUnderline(style & 4);
    font.setStrikeOut(style & 8);
    return font;
}

// Decodes anew on each call and keeps nothing.
QImage TEmfPlusImage::Read() const
{
    TMetafileRecord record(bytes);
    return ReadImage(record);
}

TEmfPlusObject ReadEmfPlusObject(int kind, const QByteArray& bytes)
{
    TMetafileRecord record(bytes);
    switch (kind) {
    case 1:
        return ReadBrush(record);
    case 2:
        return ReadPen(record);
    case 3:
        return ReadEmfPlusPath(record);
    case 4:
        return TEmfPlusRegion{bytes};
    case 5:
        return TEmfPlusImage{bytes};
    case 6:
        return ReadFont(record);
    case 7:
        return ReadTextFormat(record);
    // The empty variant makes every later search for this number come back without an object.
    default:
        return {};
    }
}
