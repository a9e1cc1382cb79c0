/*
 * Draws the EMF+ records that are packed into the comments of a metafile. PlayComment cuts a
 * comment into records, and Play hands each to a method for its group. Objects are collected in a
 * table under their number, and later records name them by it. The current state holds the
 * transforms and the clip, and can be saved and restored by number. Shapes are read in the units
 * of the drawing and mapped to the picture just before they reach the canvas, while the clip is
 * kept in the picture's own pixels and must be given to the canvas after each change.
 */
#include "pictures/vector/emf_plus_player.h"

#include "foundation/text/encodings.h"
#include "pictures/sign_fonts.h"
#include "pictures/vector/metafile_player.h"

#include <QtMath>
#include <cmath>
#include <numbers>

// Entries without a number count on from the one above, and Play sorts records by ranges of them.
// A new entry in between would shift all that follow.
enum class TEmfPlusPlayer::TKind : quint16
{
    Header = 0x4001,
    GetDeviceContext = 0x4004,
    Object = 0x4008,
    Clear,
    FillBoxes,
    DrawBoxes,
    FillPolygon,
    DrawLines,
    FillEllipse,
    DrawEllipse,
    FillPie,
    DrawPie,
    DrawArc,
    FillRegion,
    FillPath,
    DrawPath,
    FillClosedCurve,
    DrawClosedCurve,
    DrawCurve,
    DrawBezierCurves,
    DrawImage,
    DrawImageOnPoints,
    DrawText,
    Save = 0x4025,
    Restore,
    BeginContainer,
    BeginPlainContainer,
    EndContainer,
    SetWorld,
    ResetWorld,
    MultiplyWorld,
    MoveWorld,
    ScaleWorld,
    TurnWorld,
    SetPage,
    ResetClip,
    ClipToBox,
    ClipToPath,
    ClipToRegion,
    MoveClip,
    DrawGlyphs
};

namespace {

constexpr quint32 hasColor = 0x8000;  // in place of a brush's number
constexpr quint32 isClosed = 0x2000;
// The same bit as isClosed: what it means depends on the kind of record.
constexpr quint32 comesLast = 0x2000;  // of a transform
constexpr quint32 numberMask = 0xFF;
constexpr size_t mostSavedStates = 500;
constexpr int mostClipBoxes = 20'000;
constexpr int longestText = 2000;

QRectF ReadBox(TMetafileRecord& record, quint32 flags)
{
    return flags & emfPlusShortNumbers ? record.Box<qint16>() : record.Box<float>();
}

QPainterPath ReadBoxes(TMetafileRecord& record, quint32 flags)
{
    const qint64 count = record.Read<quint32>();
    if (count > TVectorCanvas::mostPathElements)
        RefuseDrawing();
    QPainterPath path;
    for (qint64 i = 0; i < count; ++i)
        path.addRect(ReadBox(record, flags));
    return path;
}

// The angles are those that the eye sees; the ellipse is drawn as a circle that is then stretched.
double AngleOnCircle(double degrees, const QSizeF& ellipse)
{
    const double seen = qDegreesToRadians(degrees);
    // On an ellipse 200 wide and 100 high, 45 degrees to the eye are atan2(200, 100), about 63.4
    // degrees on the circle.
    const double angle = std::atan2(ellipse.width() * std::sin(seen), ellipse.height() * std::cos(seen));
    constexpr double fullTurn = 2 * std::numbers::pi;
    // atan2 knows only half a turn to either side, so whole turns are put back. 405 degrees seen
    // on that ellipse give 423.4, not 63.4, and the sweep of an arc keeps its length and
    // direction.
    return angle + fullTurn * std::round((seen - angle) / fullTurn);
}

QPainterPath ReadArc(TMetafileRecord& record, quint32 flags, bool isPie)
{
    const double start = record.Read<float>();
    const double sweep = std::clamp<double>(record.Read<float>(), -360, 360);
    const QRectF box = ReadBox(record, flags);
    const double first = AngleOnCircle(start, box.size());
    QPainterPath path;
    if (isPie)
        path.moveTo(box.center());
    // The matrix stretches the unit circle to the box. Both ends are converted and then
    // subtracted, because equal sweeps seen on an ellipse are not equal on the circle.
    AddArc(path, {box.width() / 2, 0, 0, box.height() / 2, box.center().x(), box.center().y()}, first,
           AngleOnCircle(start + sweep, box.size()) - first);
    if (isPie)
        path.closeSubpath();
    return path;
}

QPainterPath ReadLines(TMetafileRecord& record, quint32 flags, bool isPolygon)
{
    QPainterPath path;
    path.addPolygon(ReadEmfPlusPoints(record, record.Read<quint32>(), flags));
    if (isPolygon)
        path.closeSubpath();
    return path;
}

// The numbers are the same in regions and in the flags of records.
QRegion Combined(const QRegion& first, const QRegion& second, int how)
{
    // 0, like any number not listed, replaces the first region by the second.
    const QRegion region = how == 1   ? first & second
                           : how == 2 ? first | second
                           : how == 3 ? first ^ second
                           : how == 4 ? first - second
                           : how == 5 ? second - first
                                      : second;
    // A region of very many boxes is costly to combine again, so it is widened to the box around
    // it. The clip then lets more through than the file asked for.
    return region.rectCount() > mostClipBoxes ? QRegion(region.boundingRect()) : region;
}

// Maps a part of a picture to the parallelogram with these corners: the two upper ones, and the lower left
// one.
QTransform PlaceOn(const QRectF& source, const QPolygonF& corners)
{
    const QPointF across = corners[1] - corners[0];
    const QPointF down = corners[2] - corners[0];
    // The source is moved to the origin and shrunk to a square of side 1, which is then spanned by
    // the two edges. The middle of the source becomes (0.5, 0.5) and lands in the middle of the
    // parallelogram.
    return QTransform::fromTranslate(-source.left(), -source.top()) *
           QTransform::fromScale(1 / source.width(), 1 / source.height()) *
           QTransform(across.x(), across.y(), down.x(), down.y(), corners[0].x(), corners[0].y());
}

QPolygonF CornersOf(const QRectF& box)
{
    return QPolygonF(QList{box.topLeft(), box.topRight(), box.bottomLeft()});
}

}  // namespace

TEmfPlusPlayer::TEmfPlusPlayer(TVectorCanvas& canvas, const QTransform& deviceToPicture) : m_canvas(canvas)
{
    m_state.device = deviceToPicture;
    m_state.clip = canvas.Rect();
}

// Null when the number is free or holds an object of another type, so each caller has to check.
// The pointer leads into the table and holds only until that number is filled again.
template <typename T>
const T* TEmfPlusPlayer::Object(quint32 number) const
{
    const auto found = m_objects.find(number);
    return found == m_objects.end() ? nullptr : std::get_if<T>(&found->second);
}

double TEmfPlusPlayer::DotsOf(TEmfPlusUnit unit) const
{
    switch (unit) {
    case TEmfPlusUnit::Point:
        return m_dotsPerInch / 72;
    case TEmfPlusUnit::Inch:
        return m_dotsPerInch;
    case TEmfPlusUnit::Document:
        return m_dotsPerInch / 300;
    case TEmfPlusUnit::Millimetre:
        return m_dotsPerInch / 25.4;
    // World, display and pixel units count as one dot each.
    default:
        return 1;
    }
}

// The size of a length in the picture. World units go through the whole transform, the others only
// through that of the device.
double TEmfPlusPlayer::PixelsOf(double length, TEmfPlusUnit unit) const
{
    const bool isLogical = unit == TEmfPlusUnit::World;
    const QTransform transform = isLogical ? ToPicture() : m_state.device;
    // The root of the determinant is the mean scale of both directions: 2 across and 8 down give
    // 4.
    return std::abs(length) * DotsOf(unit) * std::sqrt(std::abs(transform.determinant()));
}

// Returns false for a comment that holds something else, and true for one of ours even if its
// records are not played.
bool TEmfPlusPlayer::PlayComment(TMetafileRecord& comment)
{
    constexpr quint32 signature = 0x2B464D45;
    constexpr int headSize = 12;
    if (comment.Left() < 8)
        return false;
    // The size in the file includes the signature. The subtraction is done in signed 64 bits, so
    // that a size below 4 turns negative and is caught.
    const qint64 size = comment.Read<quint32>() - qint64(sizeof signature);
    if (size < 0 || comment.Read<quint32>() != signature)
        return false;
    // The canvas is shared, and its clip may have been changed since the last comment.
    m_canvas.SetClip(m_state.clip);
    // A record that gave the drawing away to the plain records did so only until the next comment.
    m_isInCharge = m_isNeeded;
    for (TMetafileRecord records(comment.Bytes(std::min(size, comment.Left())));
         records.Left() >= headSize;) {
        m_canvas.CheckTime();
        // A copy, so that reading the head does not move the outer record. The size counts the
        // head as well, and Bytes below takes the record from its start.
        TMetafileRecord head = records;
        const auto kind = TKind(head.Read<quint16>());
        const quint32 flags = head.Read<quint16>();
        // With the lowest bit set, the file holds the same drawing as plain EMF records too. Those
        // are then used, and ours are left out.
        if (kind == TKind::Header)
            m_isNeeded = m_isInCharge = !(flags & 1);
        if (!m_isNeeded)
            break;
        TMetafileRecord record(records.Bytes(head.Read<quint32>()));
        record.Skip(headSize);
        Play(kind, flags, record);
    }
    return true;
}

void TEmfPlusPlayer::Play(TKind kind, quint32 flags, TMetafileRecord& record)
{
    // The three ranges rely on the order of TKind. SetPage lies between the transforms and the
    // clips and falls through to the settings.
    if (kind >= TKind::FillBoxes && kind <= TKind::DrawBezierCurves)
        return PlayShape(kind, flags, record);
    if (kind >= TKind::SetWorld && kind <= TKind::TurnWorld)
        return PlayTransform(kind, flags, record);
    if (kind >= TKind::ResetClip && kind <= TKind::MoveClip)
        return PlayClip(kind, flags, record);
    switch (kind) {
    case TKind::Object:
        return CollectObject(flags, record);
    case TKind::Clear:
        // The canvas's rectangle is already in pixels and must not go through the transform.
        return m_canvas.Fill(BoxPath(m_canvas.Rect()), QColor::fromRgba(record.Read<quint32>()));
    case TKind::DrawImage:
    case TKind::DrawImageOnPoints:
        return PlayImage(kind, flags, record);
    case TKind::DrawText:
        return PlayText(flags, record);
    case TKind::DrawGlyphs:
        return PlayGlyphs(flags, record);
    default:
        return PlaySetting(kind, flags, record);
    }
}

void TEmfPlusPlayer::PlaySetting(TKind kind, quint32 flags, TMetafileRecord& record)
{
    switch (kind) {
    case TKind::Header:
        record.Skip(8);
        // At least 1, so that no unit shrinks to nothing.
        m_dotsPerInch = std::clamp<quint32>(record.Read<quint32>(), 1, 10'000);
        return;
    case TKind::GetDeviceContext:
        // From here on the plain records draw, until the next comment.
        m_isInCharge = false;
        return;
    case TKind::SetPage:
        // With inches as the unit and a scale of 1, a page at 96 dots per inch gets the scale 96.
        m_state.pageScale = record.Read<float>() * DotsOf(TEmfPlusUnit(flags & numberMask));
        return;
    case TKind::Save:
        return Save(record.Read<quint32>());
    // One method serves both, because BeginContainer saves the state under its number just as Save
    // does.
    case TKind::Restore:
    case TKind::EndContainer:
        return Restore(record.Read<quint32>());
    case TKind::BeginContainer: {
        // The target box stands before the source box. Two statements keep that order, which the
        // arguments of a single call would not.
        const QPolygonF corners = CornersOf(record.Box<float>());
        const QTransform place = PlaceOn(record.Box<float>(), corners);
        return BeginContainer(place, record.Read<quint32>());
    }
    case TKind::BeginPlainContainer:
        return BeginContainer({}, record.Read<quint32>());
    default:
        return;
    }
}

void TEmfPlusPlayer::Save(quint32 number)
{
    // Room is made by dropping an entry, so the table cannot grow without limit.
    if (m_saved.size() == mostSavedStates)  // by a writer that never restores
        m_saved.erase(m_saved.begin());
    m_saved[number] = m_state;
}

// A state can be restored once, as it leaves the table with that. An unknown number changes
// nothing.
void TEmfPlusPlayer::Restore(quint32 number)
{
    if (const auto found = m_saved.find(number); found != m_saved.end()) {
        m_state = found->second;
        m_saved.erase(found);
        m_canvas.SetClip(m_state.clip);
    }
}

void TEmfPlusPlayer::BeginContainer(const QTransform& place, quint32 number)
{
    Save(number);
    // Takes the whole present transform into the device part. This must happen before the world
    // and the page are reset, because ToPicture is made from them.
    m_state.device = place * ToPicture();
    m_state.world = {};
    m_state.pageScale = 1;
}

void TEmfPlusPlayer::PlayTransform(TKind kind, quint32 flags, TMetafileRecord& record)
{
    QTransform& world = m_state.world;
    // Stays the identity for ResetWorld.
    QTransform change;
    if (kind == TKind::SetWorld || kind == TKind::MultiplyWorld)
        change = record.Transform();
    else if (kind == TKind::TurnWorld)
        change.rotate(record.Read<float>());
    else if (const bool moves = kind == TKind::MoveWorld; moves || kind == TKind::ScaleWorld) {
        const QPointF by = record.Point<float>();
        change = moves ? QTransform::fromTranslate(by.x(), by.y()) : QTransform::fromScale(by.x(), by.y());
    }
    if (kind == TKind::SetWorld || kind == TKind::ResetWorld)
        world = change;
    else
        world = flags & comesLast ? world * change : change * world;
}

void TEmfPlusPlayer::PlayClip(TKind kind, quint32 flags, TMetafileRecord& record)
{
    // The way to combine stands in bits 8 to 11, above the number of the object.
    const int how = flags >> 8 & 0xF;
    QRegion& clip = m_state.clip;
    if (kind == TKind::ResetClip) {
        clip = m_canvas.Rect();
    } else if (kind == TKind::MoveClip) {
        // Mapping the origin as well and subtracting it leaves only the movement, without the
        // shift of the transform.
        const QPointF by = ToPicture().map(record.Point<float>()) - ToPicture().map(QPointF());
        // Larger moves are ignored, and so is a NaN, for which the comparison is false. Neither
        // would fit the whole pixels of a region.
        if (by.manhattanLength() < 1e6)
            clip.translate(by.toPoint());
    } else if (kind == TKind::ClipToBox) {
        clip = Combined(clip, ToRegion(BoxPath(record.Box<float>())), how);
    } else if (const auto* path = Object<QPainterPath>(flags & numberMask)) {
        clip = Combined(clip, ToRegion(*path), how);
    } else if (const auto* region = Object<TEmfPlusRegion>(flags & numberMask)) {
        clip = Combined(clip, RegionOf(*region), how);
    }
    m_canvas.SetClip(clip);
}

QRegion TEmfPlusPlayer::ToRegion(const QPainterPath& path) const
{
    return m_canvas.ToRegion(ToPicture().map(path));
}

QRegion TEmfPlusPlayer::RegionOf(const TEmfPlusRegion& region) const
{
    TMetafileRecord nodes(region.bytes);
    // The head of the region, which its tree of nodes follows.
    nodes.Skip(8);
    return ReadRegion(nodes, 0);
}

// A node that joins two others is followed by them.
QRegion TEmfPlusPlayer::ReadRegion(TMetafileRecord& nodes, int depth) const
{
    constexpr quint32 path = 0x10000000, box = 0x10000001, nothing = 0x10000002, everything = 0x10000003;
    constexpr int deepest = 1000;
    m_canvas.CheckTime();
    const quint32 kind = nodes.Read<quint32>();
    if (kind == path) {
        // The path is led by its size, so its reader cannot run into the next node.
        TMetafileRecord record(nodes.Bytes(nodes.Read<quint32>()));
        return ToRegion(ReadEmfPlusPath(record));
    }
    if (kind == box)
        return ToRegion(BoxPath(nodes.Box<float>()));
    if (kind == nothing || kind == everything)
        return kind == everything ? QRegion(m_canvas.Rect()) : QRegion();
    // The nesting comes from the file, and each level takes room on the stack.
    if (depth == deepest)
        RefuseDrawing();
    // The first region needs a statement of its own. As two arguments of one call they could be
    // read in either order, and a difference would be turned around.
    const QRegion first = ReadRegion(nodes, depth + 1);
    return Combined(first, ReadRegion(nodes, depth + 1), int(kind));
}

// The number is either a colour or the place of a brush in the table, as the flag tells. A missing
// brush becomes an empty one.
QBrush TEmfPlusPlayer::BrushOf(quint32 flags, quint32 number) const
{
    if (flags & hasColor)
        return QColor::fromRgba(number);
    const auto* object = Object<QBrush>(number);
    QBrush brush = object ? *object : QBrush();
    // A gradient is laid out in the units of the drawing, but the path is filled in those of the
    // picture. The change is made on a copy, as the stored brush may be used again under another
    // transform.
    if (brush.gradient())
        brush.setTransform(brush.transform() * ToPicture());
    return brush;
}

void TEmfPlusPlayer::Fill(const QPainterPath& path, const QBrush& brush)
{
    m_canvas.Fill(ToPicture().map(path), brush);
}

void TEmfPlusPlayer::FillRegion(quint32 flags, TMetafileRecord& record)
{
    const QBrush brush = BrushOf(flags, record.Read<quint32>());
    if (const auto* region = Object<TEmfPlusRegion>(flags & numberMask)) {
        QPainterPath area;
        area.addRegion(RegionOf(*region));
        // The region is in pixels already. Our own Fill would map it a second time.
        m_canvas.Fill(area, brush);
    }
}

void TEmfPlusPlayer::PlayShape(TKind kind, quint32 flags, TMetafileRecord& record)
{
    if (kind == TKind::FillRegion)
        return FillRegion(flags, record);
    static constexpr TKind filled[] = {TKind::FillBoxes, TKind::FillPolygon, TKind::FillEllipse,
                                       TKind::FillPie,   TKind::FillPath,    TKind::FillClosedCurve};
    if (std::ranges::find(filled, kind) != std::end(filled)) {
        // The brush's number stands before the shape in the record, so it is read in a statement
        // of its own.
        const QBrush brush = BrushOf(flags, record.Read<quint32>());
        return Fill(ReadShape(kind, flags, record), brush);
    }
    // For DrawPath the flags name the path, so its pen stands in the data. In the other records
    // that draw lines the flags name the pen.
    const auto* pen =
        Object<TEmfPlusPen>(kind == TKind::DrawPath ? record.Read<quint32>() : flags & numberMask);
    if (!pen)
        return;
    QPen wide = pen->pen;
    // Taken in pixels, because the path is mapped before it is stroked.
    wide.setWidthF(std::min(PixelsOf(pen->width, pen->unit), 1e4));
    m_canvas.Stroke(ToPicture().map(ReadShape(kind, flags, record)), wide);
}

QPainterPath TEmfPlusPlayer::ReadShape(TKind kind, quint32 flags, TMetafileRecord& record) const
{
    switch (kind) {
    case TKind::FillBoxes:
    case TKind::DrawBoxes:
        return ReadBoxes(record, flags);
    case TKind::FillPolygon:
        return ReadLines(record, flags, true);
    case TKind::DrawLines:
        return ReadLines(record, flags, flags & isClosed);
    case TKind::FillEllipse:
    case TKind::DrawEllipse: {
        QPainterPath path;
        path.addEllipse(ReadBox(record, flags));
        return path;
    }
    case TKind::FillPie:
    case TKind::DrawPie:
    case TKind::DrawArc:
        return ReadArc(record, flags, kind != TKind::DrawArc);
    case TKind::DrawBezierCurves:
        return CurvePath(ReadEmfPlusPoints(record, record.Read<quint32>(), flags));
    case TKind::FillClosedCurve:
    case TKind::DrawClosedCurve:
    case TKind::DrawCurve: {
        const double tension = record.Read<float>();
        record.Skip(kind == TKind::DrawCurve ? 8 : 0);  // which pieces of it: all, in practice
        return CurveThrough(ReadEmfPlusPoints(record, record.Read<quint32>(), flags),
                            kind != TKind::DrawCurve, tension);
    }
    // Only FillPath and DrawPath get here. A path that is missing from the table gives an empty
    // one.
    default: {
        const auto* path = Object<QPainterPath>(flags & numberMask);
        return path ? *path : QPainterPath();
    }
    }
}

void TEmfPlusPlayer::PlayImage(TKind kind, quint32 flags, TMetafileRecord& record)
{
    const auto* object = Object<TEmfPlusImage>(flags & numberMask);
    if (!object)
        return;
    record.Skip(8);
    const QRectF source = record.Box<float>();
    // The count of the corners, which is taken to be three.
    record.Skip(kind == TKind::DrawImageOnPoints ? 4 : 0);
    const QPolygonF corners = kind == TKind::DrawImageOnPoints ? ReadEmfPlusPoints(record, 3, flags)
                                                               : CornersOf(ReadBox(record, flags));
    const QImage image = object->Read();
    const bool isSound = source.isValid() && std::isfinite(source.left() + source.top());
    // The source may reach beyond the image, and only the part they share is drawn.
    const QRect piece = isSound ? (source & QRectF(image.rect())).toRect() : QRect();
    // The first factor puts the piece back at its place in the image, so that PlaceOn can go by
    // the full source. If the source runs from -10 to 90 and the image is 50 wide, the piece
    // covers the target from 0.1 to 0.6 of its width.
    if (!piece.isEmpty())
        m_canvas.DrawImage(piece == image.rect() ? image : image.copy(piece),
                           QTransform::fromTranslate(piece.left(), piece.top()) * PlaceOn(source, corners) *
                               ToPicture(),
                           QPainter::CompositionMode_SourceOver);
}

// In the units of the drawing, for one of the outline.
double TEmfPlusPlayer::ScaleOf(const TEmfPlusFont& font) const
{
    const double size = std::abs(font.size) / outlineFontSize;
    // ToPicture brings in the page scale later, so it is divided out here. 12 points at 96 dots
    // per inch are 16 dots, or 8 units on a page with the scale 2.
    return font.unit == TEmfPlusUnit::World ? size : size * DotsOf(font.unit) / m_state.pageScale;
}

// Works in the units of the font's outline, with the box divided by the scale, and goes back to
// those of the drawing in the last step.
void TEmfPlusPlayer::PlayText(quint32 flags, TMetafileRecord& record)
{
    const auto* font = Object<TEmfPlusFont>(flags & numberMask);
    const QBrush brush = BrushOf(flags, record.Read<quint32>());
    const auto* chosenFormat = Object<TEmfPlusTextFormat>(record.Read<quint32>());
    const qint64 length = record.Read<quint32>();
    const QRectF box = record.Box<float>();
    QString text = Utf16ToWide(record.Bytes(2 * length));
    if (!font)
        return;
    text = WithSignsOfFont(text.left(longestText), font->family);
    const TEmfPlusTextFormat format = chosenFormat ? *chosenFormat : TEmfPlusTextFormat();
    const double scale = ScaleOf(*font);
    const QFont outlineFont = font->ToFont();
    const QFontMetricsF metrics(outlineFont);
    const double width = box.width() / scale;
    // A box without a width sets no limit, and its lines break only where the text does.
    const QStringList lines =
        WrapLines(text.remove(u'\r').split(u'\n'), format.wraps && width > 0 ? width : qInf(),
                  [&](const QString& line) { return metrics.horizontalAdvance(line); });
    // Negative when the text is higher than the box. It then sticks out at the bottom, on both
    // sides or at the top, depending on where it is set.
    const double spareHeight = box.height() / scale - metrics.height() * double(lines.size());
    double y = metrics.ascent() + spareHeight * format.down / 2;
    QPainterPath outline;
    outline.setFillRule(Qt::WindingFill);
    for (const QString& line : lines) {
        const double spareWidth = width - metrics.horizontalAdvance(line);
        // The factor is 1 at the start, 0 in the middle and -1 at the end, so the margin always
        // pushes the line inwards. A line in a box without width is centred on its left edge when
        // across is 1.
        const double margin = (1.0 - format.across) * format.margin * outlineFontSize;
        outline.addPath(
            TextOutline(outlineFont, line).translated(spareWidth * format.across / 2 + margin, y));
        y += metrics.height();
    }
    Fill(QTransform(scale, 0, 0, scale, box.left(), box.top()).map(outline), brush);
}

// Each letter has a place of its own on the base line, or only the first.
void TEmfPlusPlayer::PlayGlyphs(quint32 flags, TMetafileRecord& record)
{
    constexpr quint32 areCharacters = 1, onlyFirstHasPlace = 4;
    const auto* font = Object<TEmfPlusFont>(flags & numberMask);
    const QBrush brush = BrushOf(flags, record.Read<quint32>());
    const quint32 options = record.Read<quint32>();
    const bool hasTransform = record.Read<quint32>();
    const qint64 count = record.Read<quint32>();
    const QString glyphs = Utf16ToWide(record.Bytes(2 * count));
    // This decides how often the loop below runs: once for the whole text, or once for each
    // letter.
    const QPolygonF places =
        record.Points<float>(options & onlyFirstHasPlace ? std::min<qint64>(count, 1) : count);
    const QTransform transform = hasTransform ? record.Transform() : QTransform();
    if (!font)
        return;
    const double scale = ScaleOf(*font);
    const QFont outlineFont = font->ToFont();
    // Without the flag for characters the numbers name glyphs and must be turned into text first.
    const QString text = WithSignsOfFont(
        options & areCharacters ? glyphs : TMetafilePlayer::TextOfGlyphs(glyphs), font->family);
    QPainterPath outline;
    outline.setFillRule(Qt::WindingFill);
    for (qsizetype i = 0; i < places.size() && i < longestText; ++i) {
        const QString letters = options & onlyFirstHasPlace ? text : text.mid(i, 1);
        outline.addPath(QTransform(scale, 0, 0, scale, places[i].x(), places[i].y())
                            .map(TextOutline(outlineFont, letters)));
    }
    // The record's own transform acts on the placed letters before that of the drawing.
    Fill(transform.map(outline), brush);
}

// A long object comes in pieces, each led by the size of the whole.
void TEmfPlusPlayer::CollectObject(quint32 flags, TMetafileRecord& record)
{
    const bool goesOn = flags & 0x8000;
    if (goesOn || !m_pieces.isEmpty()) {
        // Looks ahead in a copy, so that the four bytes stay in the record if they turn out to
        // belong to the object.
        TMetafileRecord led = record;
        const quint32 size = led.Read<quint32>();
        if (goesOn)
            m_wholeSize = size;
        // When a last piece starts with the size of the whole, that is the lead and is dropped.
        // Otherwise its first bytes are already data.
        if (size == m_wholeSize)  // the last piece may lack it
            record = led;
    }
    m_pieces += record.Bytes(record.Left());
    // Complete when no further piece is announced or all bytes are here. For the flags 0x0305 this
    // stores an object of kind 3 under number 5. The pieces are emptied in the same step, ready
    // for the next object.
    if (!goesOn || m_pieces.size() >= m_wholeSize)
        m_objects[flags & numberMask] = ReadEmfPlusObject(flags >> 8 & 0x7F, std::exchange(m_pieces, {}));
}
