/*
 * Carries out drawing commands against a current state: it maps logical places through world, page
 * and device to picture pixels, then fills, strokes or clips on the canvas. Lines and shapes pass
 * through Draw, which hands them to Paint, or to Collect between BeginPath and EndPath. The
 * collected path is already in pixels, so later changes of the mapping do not move it, and drawing
 * it or clipping to it leaves it empty. Texts can be collected too, while bitmaps are painted at
 * once. The clip is held by the state and by the canvas, so both must change together.
 */
#include "pictures/vector/metafile_player.h"

#include "pictures/raster/raster.h"
#include "pictures/sign_fonts.h"

#include <QFontMetricsF>
#include <QtEndian>
#include <cmath>
#include <numbers>
#include <numeric>

namespace {

// Bounds on what one file can make us hold. Too many saved states push out the oldest, too many
// objects refuse the drawing, and too ragged a clip becomes its bounding box.
constexpr size_t mostSavedStates = 500;
constexpr quint32 mostObjects = 0x10000;
constexpr int mostClipBoxes = 20'000;
constexpr int coveringGround = 2;

// Height and angle are left out here; DrawText and TextTransform bring them in as scale and
// rotation.
QFont ToFont(const TMetafileFont& wanted)
{
    QFont font = OutlineFont(wanted.family);
    font.setBold(wanted.weight >= 600);
    font.setItalic(wanted.isItalic);
    font.setUnderline(wanted.isUnderlined);
    font.setStrikeOut(wanted.isStruckOut);
    return font;
}

// Our font is seldom the file's. Its letters are squeezed where they would not fit the room that they have.
QPainterPath SpacedOutline(const QFont& font, const QString& text, const QList<double>& advances)
{
    const double room = std::reduce(advances.begin(), advances.end());
    // Room 80 for a text of natural width 100 gives 0.8. Room 30 stops at 0.5, and room 150 gives
    // 1, so letters are spread but never widened.
    const double squeeze =
        std::clamp(room / std::max(1.0, QFontMetricsF(font).horizontalAdvance(text)), 0.5, 1.0);
    QPainterPath outline;
    // Squeezed letters may still overlap, and with the odd-even rule the overlap would become a
    // hole.
    outline.setFillRule(Qt::WindingFill);
    double x = 0;
    // Advances count UTF-16 units, so there must be one for each unit of the text. The second half
    // of a surrogate pair draws nothing, but its advance still moves x.
    for (qsizetype i = 0; i < text.size(); x += advances[i++]) {
        if (!text[i].isLowSurrogate()) {
            const QString letter = text.mid(i, text[i].isHighSurrogate() ? 2 : 1);
            outline.addPath(QTransform(squeeze, 0, 0, 1, x, 0).map(TextOutline(font, letter)));
        }
    }
    return outline;
}

// Hebrew runs from the right, Arabic letters join, and the signs of Hindi move around each other.
bool IsSetAsAWhole(const QString& text)
{
    // One such character is enough to have the whole text drawn in one piece.
    return std::ranges::any_of(text, [](QChar c) {
        return c.isMark() || c.direction() == QChar::DirR || c.direction() == QChar::DirAL;
    });
}

}  // namespace

int TMetafileFont::CodePageOf(int characterSet)
{
    constexpr int latin1 = 28591;  // leaves the letters of sign fonts as they are
    static const QHash<int, int> codePages = {
        {2, latin1}, {128, 932},  {129, 949},  {130, 1361}, {134, 936},  {136, 950}, {161, 1253}, {162, 1254},
        {163, 1258}, {177, 1255}, {178, 1256}, {186, 1257}, {204, 1251}, {222, 874}, {238, 1250}, {255, 850}};
    // A set that is not listed, 0 among them, is read as code page 1252.
    return codePages.value(characterSet, 1252);
}

TMetafilePlayer::TMetafilePlayer(TVectorCanvas& canvas, const QRectF& frame, const QSizeF& dotsPerMillimetre)
    : m_canvas(canvas),
      m_dotsPerMillimetre(dotsPerMillimetre)
{
    // The translation, though added last, works first. With a frame from 100 to 300 on a canvas
    // 400 wide, device x 150 becomes (150 - 100) * 2 = 100. The sides of the frame divide, so they
    // must not be zero.
    m_deviceToPicture.scale(canvas.Rect().width() / frame.width(), canvas.Rect().height() / frame.height());
    m_deviceToPicture.translate(-frame.left(), -frame.top());
    // Clips are combined with the one before, so the first must be the whole canvas; an empty
    // region would stay empty under And.
    m_state.clip = canvas.Rect();
}

QPen TMetafilePlayer::MakePen(quint32 style, double width, const QColor& color)
{
    constexpr Qt::PenStyle lines[] = {Qt::SolidLine,      Qt::DashLine, Qt::DotLine,   Qt::DashDotLine,
                                      Qt::DashDotDotLine, Qt::NoPen,    Qt::SolidLine, Qt::DashLine};
    constexpr Qt::PenCapStyle caps[] = {Qt::RoundCap, Qt::SquareCap, Qt::FlatCap, Qt::RoundCap};
    constexpr Qt::PenJoinStyle joins[] = {Qt::RoundJoin, Qt::BevelJoin, Qt::SvgMiterJoin, Qt::RoundJoin};
    // The masks match the lengths of the tables, so any style finds an entry. Style 0x2201 gives
    // dashes from its lowest bits, a flat cap from bits 8 and 9, and a mitred join from bits 12
    // and 13.
    return QPen(color, std::abs(width), lines[style & 7], caps[style >> 8 & 3], joins[style >> 12 & 3]);
}

QBrush TMetafilePlayer::MakeBrush(quint32 style, const QColor& color, quint32 hatch)
{
    constexpr Qt::BrushStyle hatches[] = {Qt::HorPattern,   Qt::VerPattern,   Qt::FDiagPattern,
                                          Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern};
    // Style 1 paints nothing. Any other style is solid, and so is style 2 with a hatch number
    // beyond the table.
    if (style != 2 || hatch >= std::size(hatches))
        return style == 1 ? QBrush() : QBrush(color);
    QBrush brush(color, hatches[hatch]);
    brush.setTransform(QTransform::fromScale(3, 3));
    return brush;
}

QBrush TMetafilePlayer::MakeBrush(const QImage& pattern)
{
    const QImage mean = pattern.isNull() ? pattern : RenderImagePart(pattern, pattern.rect(), {1, 1});
    // Without a pattern the brush paints nothing.
    return mean.isNull() ? QBrush() : QBrush(mean.pixelColor(0, 0));
}

QImage TMetafilePlayer::ReadBitmap(QByteArrayView header, QByteArrayView bits)
{
    // The bits may be a complete PNG or JPEG file, which needs no header. Otherwise a bitmap file
    // is put together: 14 bytes of file header, the given header, then the bits.
    QByteArray file = bits.toByteArray();
    const TPictureFormat format = FindPictureFormat(file);
    if (format != TPictureFormat::Png && format != TPictureFormat::Jpeg) {
        QByteArray fileHeader = QByteArray("BM").leftJustified(14, 0);
        // Byte 10 tells where the pixels begin: a header of 40 bytes gives 54. Without separate
        // bits the header view holds the pixels too, and their start is not known here, so 0 is
        // written.
        qToLittleEndian<quint32>(bits.isEmpty() ? 0 : 14 + header.size(), fileHeader.data() + 10);
        file.prepend(fileHeader.append(header));
    }
    return ToPlainImage(ReadPicture(WithoutTurning(file)).image);  // the drawing itself turns it
}

// Glyph numbers hold only in the writer's font, but the usual fonts have ASCII from glyph 3 on.
QString TMetafilePlayer::TextOfGlyphs(QString glyphs)
{
    // Glyph 36 becomes 65, the letter A. Each glyph yields exactly one character, so a list of
    // advances still fits the text.
    for (QChar& letter : glyphs)
        letter = letter.unicode() >= 3 && letter.unicode() <= 97 ? QChar(letter.unicode() + 29) : u'?';
    return glyphs;
}

void TMetafilePlayer::Save()
{
    // Dropping the oldest state keeps levels that are counted back from the latest right.
    if (m_saved.size() == mostSavedStates)  // by a writer that never restores
        m_saved.erase(m_saved.begin());
    m_saved.push_back(m_state);
}

void TMetafilePlayer::Restore(int level)
{
    // With three saved states, level -1 gives index 2, the latest, and level 1 gives index 0, the
    // first. Level 0 and levels out of range change nothing.
    const qint64 index = level < 0 ? std::ssize(m_saved) + level : level - 1;
    if (index < 0 || index >= std::ssize(m_saved))
        return;
    m_state = m_saved[index];
    // The restored state goes too, with all that were saved after it.
    m_saved.resize(index);
    m_canvas.SetClip(m_state.clip);
}

void TMetafilePlayer::SetObject(quint32 index, const TObject& object)
{
    if (m_objects.size() > mostObjects)
        RefuseDrawing();
    m_objects[index] = object;
}

void TMetafilePlayer::SelectObject(quint32 index)
{
    // Selecting copies the object into the state, so it stays in use when its index is deleted or
    // set anew. An unknown index or an empty object leaves the state as it was.
    const auto found = m_objects.find(index);
    if (found == m_objects.end())
        return;
    if (const auto* pen = std::get_if<QPen>(&found->second))
        m_state.pen = *pen;
    else if (const auto* brush = std::get_if<QBrush>(&found->second))
        m_state.brush = *brush;
    else if (const auto* font = std::get_if<TMetafileFont>(&found->second))
        m_state.font = *font;
}

void TMetafilePlayer::MoveTo(const QPointF& point)
{
    m_state.position = point;
    // The next line or curve then starts a new figure in a collected path instead of joining the
    // last one.
    m_isFigureOpen = false;
}

void TMetafilePlayer::LinesTo(const QPolygonF& points)
{
    QPainterPath path;
    // The current position is the first point, and Draw moves the position to the last one.
    path.addPolygon(QList{m_state.position} + points);
    Draw(path, false, true);
}

void TMetafilePlayer::CurvesTo(const QPolygonF& points)
{
    Draw(CurvePath(QList{m_state.position} + points), false, true);
}

// These neither use nor move the position.
void TMetafilePlayer::DrawLines(const QPainterPath& path) { Draw(path, false); }

void TMetafilePlayer::DrawCurves(const QPolygonF& points) { Draw(CurvePath(points), false); }

void TMetafilePlayer::DrawShape(const QPainterPath& path) { Draw(path, true); }

void TMetafilePlayer::DrawBox(const QRectF& box, const QPointF& cornerEllipse)
{
    QPainterPath path;
    // The corner is given as the full size of its ellipse, while Qt takes radii.
    path.addRoundedRect(box.normalized(), std::abs(cornerEllipse.x()) / 2, std::abs(cornerEllipse.y()) / 2);
    DrawShape(path);
}

void TMetafilePlayer::DrawEllipse(const QRectF& box)
{
    QPainterPath path;
    path.addEllipse(box);
    DrawShape(path);
}

void TMetafilePlayer::DrawArc(TArc kind, const QRectF& box, const QPointF& towardsStart,
                              const QPointF& towardsEnd)
{
    constexpr double fullTurn = 2 * std::numbers::pi;
    const QPointF centre = box.center();
    const QSizeF radius = box.normalized().size() / 2;
    const auto angleOf = [&](const QPointF& point) {
        // Measures the angle as if the ellipse were a circle. With radii 20 and 10, a point 20
        // across and 10 down lies at 45 degrees. Multiplying by the other radius avoids a division
        // by zero for a flat box.
        return std::atan2((point.y() - centre.y()) * radius.width(),
                          (point.x() - centre.x()) * radius.height());
    };
    // The direction is meant as it looks on the device, where y runs down.
    const bool isClockwise = m_state.arcDirection == 2;
    // Where y runs down, growing angles look clockwise; a page that mirrors one axis reverses
    // that.
    const double sign = isClockwise == (PageTransform().determinant() > 0) ? 1 : -1;
    double sweep = sign * (angleOf(towardsEnd) - angleOf(towardsStart));
    // Equal directions give a sweep of 0, which becomes the whole ellipse.
    if (sweep <= 0)
        sweep += fullTurn;

    QPainterPath path;
    if (kind == TArc::Pie || kind == TArc::Onward)
        path.moveTo(kind == TArc::Pie ? centre : m_state.position);
    AddArc(path, {radius.width(), 0, 0, radius.height(), centre.x(), centre.y()}, angleOf(towardsStart),
           sign * sweep);
    const bool isClosed = kind == TArc::Pie || kind == TArc::Chord;
    if (isClosed)
        path.closeSubpath();
    Draw(path, isClosed, kind == TArc::Onward);
}

void TMetafilePlayer::DrawText(const TMetafileText& text)
{
    constexpr quint32 atPosition = 1, right = 2, centred = 6, bottom = 8, baseLine = 24;
    constexpr int usualHeight = 16;
    const QPainterPath box = ToPicture().map(BoxPath(text.box));
    // This stands before the test for empty text, because a box without letters is still filled.
    if (text.options & TMetafileText::opaque)
        m_canvas.Fill(box, m_state.groundColor);
    if (text.text.isEmpty())
        return;

    const QFont font = ToFont(m_state.font);
    const QFontMetricsF metrics(font);
    const double height = m_state.font.height ? m_state.font.height : usualHeight;
    // A negative height measures the letters, a positive one the whole line: height 30 with a font
    // line of 60 gives 0.5.
    const double scale = height < 0 ? -height / outlineFontSize : height / metrics.height();
    const QTransform page = PageTransform() * m_deviceToPicture;
    // Letters take their size from the vertical scale, while advances are logical units across.
    // Dividing advances by this value brings them into units of the font.
    const double unitsAcross = scale * std::abs(page.m22() / page.m11());  // logical ones for one of the font

    const QString letters = WithSignsOfFont(text.text.left(2000), m_state.font.family);
    QList<double> advances = text.advances.mid(0, letters.size());
    for (double& advance : advances)
        advance /= unitsAcross;
    const double room = std::reduce(advances.begin(), advances.end());
    // Missing, too few or worthless advances are ignored, and the font's own widths hold.
    const bool isSpaced = advances.size() == letters.size() && room > 0;
    const double width = isSpaced ? room : metrics.horizontalAdvance(letters);

    const quint32 alignment = m_state.textAlignment;
    // The value for centred contains the bit for right, and that for the base line the bit for
    // bottom, so the larger values are compared whole and first.
    const double share = (alignment & centred) == centred ? 0.5 : alignment & right ? 1 : 0;
    const double drop = (alignment & baseLine) == baseLine ? 0
                        : alignment & bottom               ? -metrics.descent()
                                                           : metrics.ascent();
    // The shift is in units of the font and comes before scale and rotation, so turned text is
    // aligned along its own line.
    const QTransform place = QTransform::fromTranslate(-share * width, drop) *
                             TextTransform(alignment & atPosition ? m_state.position : text.place, scale);
    // Must follow the placing, which needs the old position. The position moves on by the width
    // for left alignment, back by it for right, and stays for centred.
    if (alignment & atPosition)
        m_state.position.rx() += (1 - 2 * share) * width * unitsAcross;

    const bool isWhole = !isSpaced || IsSetAsAWhole(letters);
    // Letters that must stay together cannot be spaced singly, so the whole outline is stretched:
    // room 120 for a natural width of 100 gives 1.2.
    const double stretch = isWhole ? width / std::max(1.0, metrics.horizontalAdvance(letters)) : 1;
    const QPainterPath outline =
        place.map(isWhole ? QTransform::fromScale(stretch, 1).map(TextOutline(font, letters))
                          : SpacedOutline(font, letters, advances));
    if (m_isCollecting)
        return Collect(outline, false);
    // This narrower clip goes to the canvas alone; the state keeps its own, which is set again at
    // the end.
    if (text.options & TMetafileText::clipped)
        m_canvas.SetClip(m_state.clip & m_canvas.ToRegion(box));
    if (m_state.groundMode == coveringGround)
        m_canvas.Fill(place.map(BoxPath({0, -metrics.ascent(), width, metrics.height()})),
                      m_state.groundColor);
    m_canvas.Fill(outline, m_state.textColor);
    if (text.options & TMetafileText::clipped)
        m_canvas.SetClip(m_state.clip);
}

void TMetafilePlayer::DrawBitmap(const QRectF& target, quint32 operation, const QImage& bitmap, QRectF source)
{
    // The third byte of the operation tells how to combine: 0x00CC0020 gives 0xCC, which is not
    // listed below and so simply copies the bitmap.
    const quint8 code = quint8(operation >> 16);
    if (bitmap.isNull()) {
        constexpr int invert = 0x55;
        const std::map<int, QBrush> fills = {
            {0x00, Qt::black}, {invert, Qt::white}, {0xF0, m_state.brush}, {0xFF, Qt::white}};
        // Inverting ignores the colour of the source; the white brush just marks the area. Codes
        // that are not in the table paint nothing.
        if (code == invert)
            m_canvas.SetMix(QPainter::RasterOp_NotDestination, false);
        if (fills.contains(code))
            m_canvas.Fill(ToPicture().map(BoxPath(target)), fills.at(code));
        m_canvas.SetMix(QPainter::CompositionMode_SourceOver, true);
        return;
    }
    // They put a picture with a mask together.
    const auto mode = code == 0x88   ? QPainter::RasterOp_SourceAndDestination
                      : code == 0xEE ? QPainter::RasterOp_SourceOrDestination
                      : code == 0x66 ? QPainter::RasterOp_SourceXorDestination
                                     : QPainter::CompositionMode_SourceOver;
    // The source may reach beyond the bitmap. An empty one ends here, before its sides divide.
    const QRect piece = (source.normalized() & QRectF(bitmap.rect())).toRect();
    if (piece.isEmpty())
        return;
    QTransform place = QTransform::fromTranslate(target.left(), target.top());
    place.scale(target.width() / source.width(), target.height() / source.height());
    // Keeps the cut piece where it would lie in the full source. If the source starts at -10 and
    // is doubled in size, the piece starts 20 units into the target. Negative sides mirror the
    // picture.
    place.translate(piece.left() - source.left(), piece.top() - source.top());
    m_canvas.DrawImage(piece == bitmap.rect() ? bitmap : bitmap.copy(piece), place * ToPicture(), mode);
}

void TMetafilePlayer::BeginPath()
{
    m_path = {};
    m_isCollecting = true;
    m_isFigureOpen = false;
}

void TMetafilePlayer::CloseFigure()
{
    m_path.closeSubpath();
    m_isFigureOpen = false;
}

void TMetafilePlayer::DrawPath(bool isFilled, bool isStroked)
{
    // The path needs no mapping any more, but pen, brush and mixing are those of now, not of the
    // time when it was collected.
    Paint(std::exchange(m_path, {}), isFilled, isStroked);
}

void TMetafilePlayer::ClipToPath(TClip how)
{
    m_path.setFillRule(FillRule());
    Clip(how, m_canvas.ToRegion(std::exchange(m_path, {})));
}

void TMetafilePlayer::ClipToBox(TClip how, const QRectF& box)
{
    // Mapped as a path, a box in a turned world clips as a turned box.
    Clip(how, m_canvas.ToRegion(ToPicture().map(BoxPath(box))));
}

void TMetafilePlayer::ClipToDeviceBoxes(TClip how, const QList<QRectF>& boxes)
{
    QRegion region;
    for (const QRectF& box : boxes) {
        m_canvas.CheckTime();
        // World and page are left out, as these boxes are already in device units.
        region += m_canvas.ToRegion(m_deviceToPicture.map(BoxPath(box)));
        // Checked within the loop, so that adding each further box does not become slower and
        // slower.
        if (region.rectCount() > mostClipBoxes)
            region = region.boundingRect();
    }
    Clip(how, region);
}

QTransform TMetafilePlayer::PageTransform() const
{
    constexpr double millimetresOfModes[] = {0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};  // 2 to 6; y runs up
    constexpr int evenMapMode = 7;
    const TMetafileState& s = m_state;
    QPointF scale(1, 1);
    if (s.mapMode >= 2 && s.mapMode < evenMapMode) {
        // In mode 2 with 4 dots per millimetre, 100 units are 10 millimetres, or 40 dots. The
        // minus makes y run up.
        scale = QPointF(m_dotsPerMillimetre.width(), -m_dotsPerMillimetre.height()) *
                millimetresOfModes[s.mapMode - 2];
    } else if (s.mapMode >= evenMapMode && s.windowExtent.x() != 0 && s.windowExtent.y() != 0) {
        // An extent of zero cannot divide, so the scale then stays 1.
        scale = {s.viewportExtent.x() / s.windowExtent.x(), s.viewportExtent.y() / s.windowExtent.y()};
        // This mode keeps proportions by taking the smaller scale for both axes, each with its own
        // sign: 2 and -3 become 2 and -2.
        if (const double least = std::min(std::abs(scale.x()), std::abs(scale.y())); s.mapMode == evenMapMode)
            scale = {std::copysign(least, scale.x()), std::copysign(least, scale.y())};
    }
    return {scale.x(),
            0,
            0,
            scale.y(),
            s.viewportOrigin.x() - s.windowOrigin.x() * scale.x(),
            s.viewportOrigin.y() - s.windowOrigin.y() * scale.y()};
}

// Letters are neither mirrored nor stretched by the mapping of the page.
QTransform TMetafilePlayer::TextTransform(const QPointF& place, double scale) const
{
    const QTransform page = PageTransform() * m_deviceToPicture;
    // Undoes the mirroring that ToPicture brings in at the end, so letters stand upright where y
    // runs up.
    const double upright = std::copysign(1.0, page.m22() * m_state.world.determinant());
    QTransform transform = QTransform::fromTranslate(place.x(), place.y());
    // Dividing by the signed horizontal scale cancels it later: with page scales -2 and 3, both
    // directions of a letter end up scaled by 3.
    transform.scale(scale * std::abs(page.m22()) / page.m11(), scale * upright);
    // The file counts against the clock and Qt with it, where y runs down. The rotation works
    // before the scaling, so letters are not skewed.
    transform.rotate(-m_state.font.tenthsOfDegree / 10.0);
    return transform * ToPicture();
}

void TMetafilePlayer::Draw(const QPainterPath& logical, bool isFilled, bool goesOn)
{
    // Taken before the mapping, since the position is a logical place.
    if (goesOn)
        m_state.position = logical.currentPosition();
    if (m_isCollecting)
        Collect(ToPicture().map(logical), goesOn);
    else
        Paint(ToPicture().map(logical), isFilled, true);
}

void TMetafilePlayer::Collect(const QPainterPath& path, bool goesOn)
{
    if (path.isEmpty())
        return;
    // Joining keeps successive lines one figure, so that closing or filling takes them together;
    // an added path would start its own.
    if (goesOn && m_isFigureOpen)
        m_path.connectPath(path);
    else
        m_path.addPath(path);
    m_isFigureOpen = goesOn;
    if (m_path.elementCount() > TVectorCanvas::mostPathElements)
        RefuseDrawing();
}

// Office programs paint a pattern with XOR, a black shape, and the pattern again, which leaves it inside the
// shape only. A smooth edge of that shape would get wild colours.
void TMetafilePlayer::BeginMix()
{
    using Mode = QPainter::CompositionMode;
    constexpr int xorMode = 7, copyMode = 13;
    constexpr Mode modes[] = {
        Mode::RasterOp_ClearDestination,        Mode::RasterOp_NotSourceAndNotDestination,
        Mode::RasterOp_NotSourceAndDestination, Mode::RasterOp_NotSource,
        Mode::RasterOp_SourceAndNotDestination, Mode::RasterOp_NotDestination,
        Mode::RasterOp_SourceXorDestination,    Mode::RasterOp_NotSourceOrNotDestination,
        Mode::RasterOp_SourceAndDestination,    Mode::RasterOp_NotSourceXorDestination,
        Mode::CompositionMode_Destination,      Mode::RasterOp_NotSourceOrDestination,
        Mode::CompositionMode_SourceOver,       Mode::RasterOp_SourceOrNotDestination,
        Mode::RasterOp_SourceOrDestination,     Mode::RasterOp_SetDestination};
    const int mode =
        m_state.mixMode >= 1 && m_state.mixMode <= std::ssize(modes) ? m_state.mixMode : copyMode;
    const bool isXor = mode == xorMode;
    // A run of XOR shapes counts once. In the sequence XOR, black shape, XOR, the first run turns
    // masking on, the shape is drawn without smoothing, and the second run turns it off.
    if (isXor && !m_wasXor)
        m_isMasking = !m_isMasking;
    m_wasXor = isXor;
    m_canvas.SetMix(modes[mode - 1], mode == copyMode && !m_isMasking);
}

void TMetafilePlayer::Paint(QPainterPath path, bool isFilled, bool isStroked)
{
    BeginMix();
    if (isFilled) {
        path.setFillRule(FillRule());
        // A hatch paints just its lines, so the ground colour goes below it first.
        if (m_state.brush.style() > Qt::SolidPattern && m_state.groundMode == coveringGround)
            m_canvas.Fill(path, m_state.groundColor);
        m_canvas.Fill(path, m_state.brush);
    }
    if (isStroked) {
        QPen pen = m_state.pen;
        // The path is in pixels, but the pen's width is logical. Scales of 2 and 8 have the
        // determinant 16, so the width grows by its root, 4.
        const double width = pen.widthF() * std::sqrt(std::abs(ToPicture().determinant()));
        pen.setWidthF(width > 0 ? std::min(width, 1e4) : 0);
        m_canvas.Stroke(path, pen);
    }
    // Texts and bitmaps do not call BeginMix, so the usual mixing must be back before they come.
    m_canvas.SetMix(QPainter::CompositionMode_SourceOver, true);
}

void TMetafilePlayer::Clip(TClip how, const QRegion& region)
{
    QRegion& clip = m_state.clip;
    clip = how == TClip::And       ? clip & region
           : how == TClip::Or      ? clip | region
           : how == TClip::Xor     ? clip ^ region
           : how == TClip::Without ? clip - region
                                   : region;
    // The bounding box may show more than was asked for, but it keeps later clipping quick.
    if (clip.rectCount() > mostClipBoxes)
        clip = clip.boundingRect();
    m_canvas.SetClip(clip);
}
