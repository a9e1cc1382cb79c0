// EMF: records of 32-bit fields, each led by its kind and its size.
#include "foundation/text/encodings.h"
#include "pictures/raster/raster.h"
#include "pictures/vector/emf_plus_player.h"
#include "pictures/vector/metafile_player.h"
#include "pictures/vector/metafile_record.h"
#include "pictures/vector/vector_readers.h"

namespace {

// Turns an EMF file into a raster picture by playing its records in order onto a vector canvas.
// ReadEmf takes size and density from the header, then hands the records, already past kind and
// size, to Play. From there a record falls through PlayObject and PlayPathOrClip to PlayDrawing,
// where unknown kinds are dropped. What one record leaves for the next (settings, objects, path,
// clip) is kept by the one TMetafilePlayer. The fields are read in sequence, so the order of reads
// and skips must follow the record's layout. A second player shares the canvas for EMF+ comments
// and can silence the EMF records.
constexpr int boundsSize = 16;  // many records start with the box around what they paint

// The values are the kinds as the file stores them. A number stands where the sequence jumps and
// the rest count on from it, so ByteText is 83 and ShortCurves 85. A new kind in the wrong place
// shifts those after it. PlayDrawing also relies on Curves to Polygons and ShortCurves to
// ShortPolygons having the same order.
enum class TEmf : quint32
{
    Curves = 2,
    Polygon,
    Polyline,
    CurvesTo,
    LinesTo,
    Polylines,
    Polygons,
    WindowExtent,
    WindowOrigin,
    ViewportExtent,
    ViewportOrigin,
    End = 14,
    MapMode = 17,
    GroundMode,
    FillMode,
    MixMode,
    TextAlignment = 22,
    TextColor = 24,
    GroundColor,
    MoveTo = 27,
    ExcludeClip = 29,
    IntersectClip,
    Save = 33,
    Restore,
    SetWorld,
    ChangeWorld,
    SelectObject,
    CreatePen,
    CreateBrush,
    DeleteObject,
    Ellipse = 42,
    Box,
    RoundBox,
    Arc,
    Chord,
    Pie,
    LineTo = 54,
    ArcTo,
    ArcDirection = 57,
    BeginPath = 59,
    EndPath,
    CloseFigure,
    FillPath,
    FillAndStrokePath,
    StrokePath,
    ClipToPath = 67,
    AbortPath,
    Comment = 70,
    ClipToRegion = 75,
    CopyBitmap,
    StretchBitmap,
    StretchBitmapFromBelow = 81,
    CreateFont,
    ByteText,
    WideText,
    ShortCurves,  // Curves to Polygons once more, with points of 16 bits
    ShortPolygons = 91,
    CreateMonoBrush = 93,
    CreateBitmapBrush,
    CreateStyledPen,
    ByteTexts,
    WideTexts,
    ShortText = 108,
    BlendBitmap = 114
};

using TArc = TMetafilePlayer::TArc;
using TClip = TMetafilePlayer::TClip;

// Stock objects are selected by number without ever being created in the file, so they must be in
// place before the first record plays. The order of the calls gives the numbers: brushes 0 to 4,
// the empty brush 5, pens 6 to 8, fonts 10 to 17, all with the top bit set.
void AddStockObjects(TMetafilePlayer& player)
{
    quint32 index = 0x80000000;
    for (const int grey : {255, 192, 128, 64, 0})
        player.SetObject(index++, QBrush(QColor(grey, grey, grey)));
    player.SetObject(index++, QBrush());
    for (const QPen& pen : {QPen(Qt::white, 0), QPen(Qt::black, 0), QPen(Qt::NoPen)})
        player.SetObject(index++, pen);
    // The index stands at 9 here and is raised before its first use, so number 9 gets no object
    // and the fonts start at 10.
    while (++index <= 0x80000011)
        player.SetObject(index, TMetafileFont());
}

// The transform comes before the mode in the record. With Qt the left factor acts first: mode 2
// applies the change before the present world, mode 3 after it. Mode 1 resets to identity, and
// other modes put the change in place of the world.
QTransform ChangedWorld(const QTransform& world, TMetafileRecord& record)
{
    const QTransform change = record.Transform();
    const quint32 how = record.Read<quint32>();
    return how == 1 ? QTransform() : how == 2 ? change * world : how == 3 ? world * change : change;
}

// By where it lies in the record, and how long it is.
QByteArrayView ReadPiece(TMetafileRecord& record)
{
    const quint32 place = record.Read<quint32>();
    const quint32 count = record.Read<quint32>();
    // An empty piece is taken from place 0, so whatever its place field holds does not matter.
    return record.BytesAt(count ? place : 0, count);
}

// Takes four fields, place and length of the header and then of the pixels, and leaves the record
// just behind them, where PlayBitmap and PlayBitmapFromBelow read on. Without a header the image
// is null.
QImage ReadBitmap(TMetafileRecord& record)
{
    const QByteArrayView header = ReadPiece(record);
    const QByteArrayView bits = ReadPiece(record);
    return header.isEmpty() ? QImage() : TMetafilePlayer::ReadBitmap(header, bits);
}

// The blending tells the opacity of the whole, and whether each pixel has one of its own besides.
QImage ReadBlendedBitmap(TMetafileRecord& record, quint32 blending)
{
    // The copy reads the same four fields a second time to reach the raw bytes, while the record
    // itself moves past them once, so that the source's size comes next for PlayBitmap.
    TMetafileRecord pieces = record;
    const QImage colors = ReadBitmap(record);
    TMetafileRecord header(ReadPiece(pieces));
    const QByteArrayView bits = ReadPiece(pieces);
    if (colors.isNull())
        return {};
    // Skips the header's own size and the width to reach the height, whose sign tells the order of
    // the rows: positive means the bottom row is stored first.
    header.Skip(8);
    const bool isFromBelow = header.Read<qint32>() > 0;
    const int opacity = blending >> 16 & 0xFF;
    // Pixels have their own opacity when the top byte of the blending is 1 and there are four
    // bytes for each pixel. The length check also keeps the index into the bits below from running
    // past their end.
    const bool hasOwn = blending >> 24 == 1 && bits.size() >= 4 * qint64(colors.width()) * colors.height();
    QImage image = AllocateImage(colors.width(), colors.height(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        // The decoded image is addressed from the top but the raw bits in stored order, so the row
        // is mirrored for files from below: with 10 rows, y = 0 reads stored row 9.
        const qint64 row = isFromBelow ? image.height() - 1 - y : y;
        auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int own = hasOwn ? uchar(bits[4 * (row * image.width() + x) + 3]) : 255;
            // The format needs colours no greater than their alpha, hence the limit before
            // scaling. With colour 200, own opacity 128 and whole opacity 128, the colour becomes
            // 128 * 128 / 255 = 64, and so does the alpha.
            const auto part = [&](int color) { return std::min(color, own) * opacity / 255; };
            const QRgb color = colors.pixel(x, y);
            line[x] = qRgba(part(qRed(color)), part(qGreen(color)), part(qBlue(color)), own * opacity / 255);
        }
    }
    return image;
}

// Expects the record just behind the object's number. The skipped fields are the width, the
// orientation, and the four single bytes for precision, quality and pitch.
TMetafileFont ReadFont(TMetafileRecord& record)
{
    TMetafileFont font = {.height = record.Read<qint32>()};
    record.Skip(4);
    // The remainder keeps its sign: 3650 becomes 50, and -900 stays -900.
    font.tenthsOfDegree = record.Read<qint32>() % 3600;
    record.Skip(4);
    font.weight = record.Read<qint32>();
    font.isItalic = record.Read<quint8>();
    font.isUnderlined = record.Read<quint8>();
    font.isStruckOut = record.Read<quint8>();
    font.codePage = TMetafileFont::CodePageOf(record.Read<quint8>());
    record.Skip(4);
    // The name has room for 32 characters of 16 bits and ends at the first zero; what follows the
    // zero is leftover. A shorter record gives what it has.
    font.family = Utf16ToWide(record.Bytes(std::min<qint64>(record.Left(), 64))).section(QChar(), 0, 0);
    return font;
}

// The first 16 bytes place a pattern bitmap, which is not used. The width counts only if the style
// has its flag, otherwise MakePen gets 0.
QPen ReadStyledPen(TMetafileRecord& record)
{
    constexpr quint32 hasWidth = 0x10000;
    record.Skip(16);
    const quint32 style = record.Read<quint32>();
    const quint32 width = record.Read<quint32>();
    const bool isHollow = record.Read<quint32>() == 1;
    return isHollow ? QPen(Qt::NoPen)
                    : TMetafilePlayer::MakePen(style, style & hasWidth ? width : 0, record.Color());
}

// PlayObject has read the object's number before. Fonts and styled pens are told apart first
// because their layouts do not begin with the style field that is read after them. For the two
// bitmap brushes that field is read just to get past it.
TMetafilePlayer::TObject ReadObject(TEmf kind, TMetafileRecord& record)
{
    if (kind == TEmf::CreateFont)
        return ReadFont(record);
    if (kind == TEmf::CreateStyledPen)
        return ReadStyledPen(record);
    const quint32 style = record.Read<quint32>();
    if (kind == TEmf::CreatePen) {
        // The width is stored as a point of which x counts, but both halves must be read for the
        // colour to come next.
        const double width = record.Point<qint32>().x();
        return TMetafilePlayer::MakePen(style, width, record.Color());
    }
    if (kind == TEmf::CreateBrush) {
        // Read in a statement of its own, since C++ does not fix the order in which arguments are
        // evaluated, and the colour stands before the hatch.
        const QColor color = record.Color();
        return TMetafilePlayer::MakeBrush(style, color, record.Read<quint32>());
    }
    return TMetafilePlayer::MakeBrush(ReadBitmap(record));
}

constexpr quint32 byGlyphs = 0x10, withoutBox = 0x100;

// Reads the fixed fields in sequence, while letters and advances are fetched from the places these
// fields name. Afterwards the record stands at the next text, which PlayTexts needs for several
// texts in one record.
TMetafileText ReadText(TMetafileRecord& record, bool isWide, int codePage)
{
    constexpr quint32 advancesInPairs = 0x2000;
    TMetafileText text = {.place = record.Point<qint32>()};
    // Held in 64 bits so that the products with the size of a letter or an advance below cannot
    // overflow.
    const qint64 length = record.Read<quint32>();
    const quint32 textPlace = record.Read<quint32>();
    text.options = record.Read<quint32>();
    if (!(text.options & withoutBox))
        text.box = record.Rect<qint32>();
    if (length == 0) {
        // Passes the place of the advances, which an empty text has too, so that a following text
        // starts at the right field. The last text may lack it.
        record.Skip(std::min<qint64>(record.Left(), 4));
        return text;
    }
    text.text = isWide ? Utf16ToWide(record.BytesAt(textPlace, 2 * length))
                       : CodePageToWide(record.BytesAt(textPlace, length), codePage);
    if (text.options & byGlyphs)
        text.text = TMetafilePlayer::TextOfGlyphs(text.text);
    if (const quint32 advancesPlace = record.Read<quint32>()) {
        // In pairs, an advance has a horizontal and a vertical part of 4 bytes each; the first is
        // kept and the second skipped. Three letters then take 24 bytes and still give three
        // advances.
        const int size = text.options & advancesInPairs ? 8 : 4;
        for (TMetafileRecord advances(record.BytesAt(advancesPlace, size * length)); advances.Left() > 0;) {
            text.advances << advances.Read<qint32>();
            advances.Skip(size - 4);
        }
    }
    return text;
}

void PlayTexts(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    // Behind the bounds stand the graphics mode and two scales, 12 bytes, which are not used.
    record.Skip(boundsSize + 12);
    const bool isWide = kind == TEmf::WideText || kind == TEmf::WideTexts;
    const bool isSeveral = kind == TEmf::ByteTexts || kind == TEmf::WideTexts;
    for (quint32 left = isSeveral ? record.Read<quint32>() : 1; left > 0; --left)
        player.DrawText(ReadText(record, isWide, player.State().font.codePage));
}

// Without places for its letters
void PlayShortText(TMetafilePlayer& player, TMetafileRecord& record)
{
    constexpr quint32 inBytes = 0x200;
    TMetafileText text = {.place = record.Point<qint32>()};
    const qint64 length = record.Read<quint32>();
    text.options = record.Read<quint32>();
    record.Skip(12);
    if (!(text.options & withoutBox))
        text.box = record.Rect<qint32>();
    // Here the letters follow directly instead of being placed by a field. Single bytes are the
    // low halves of 16-bit characters, so they are widened as Latin-1 and not by the font's code
    // page.
    text.text = text.options & inBytes ? QString::fromLatin1(record.Bytes(length))
                                       : Utf16ToWide(record.Bytes(2 * length));
    if (text.options & byGlyphs)
        text.text = TMetafilePlayer::TextOfGlyphs(text.text);
    player.DrawText(text);
}

// T is the type of a coordinate, 32 or 16 bits; the kind must be one from Curves to Polygons, so
// PlayDrawing translates the short kinds first.
template <typename T>
void PlayPoints(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    record.Skip(boundsSize);
    qint64 figures = 1;
    if (kind == TEmf::Polylines || kind == TEmf::Polygons) {
        figures = record.Read<quint32>();
        // The total number of points, which the counts of the single figures make superfluous.
        record.Skip(4);
    }
    switch (kind) {
    case TEmf::Curves:
        return player.DrawCurves(record.Points<T>(record.Read<quint32>()));
    case TEmf::CurvesTo:
        return player.CurvesTo(record.Points<T>(record.Read<quint32>()));
    case TEmf::LinesTo:
        return player.LinesTo(record.Points<T>(record.Read<quint32>()));
    case TEmf::Polygon:
    case TEmf::Polygons:
        return player.DrawShape(record.Polygons<quint32, T>(figures, true));
    default:
        // A single line has its one point count where several have their list of counts, so both
        // are read alike with figures at 1.
        return player.DrawLines(record.Polygons<quint32, T>(figures, false));
    }
}

void PlayArc(TMetafilePlayer& player, TArc kind, TMetafileRecord& record)
{
    const QRectF box = record.Rect<qint32>();
    const QPolygonF ends = record.Points<qint32>(2);
    player.DrawArc(kind, box, ends[0], ends[1]);
}

void PlayBitmap(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    record.Skip(boundsSize);
    const QRectF target = record.Box<qint32>();
    const bool isBlended = kind == TEmf::BlendBitmap;
    const quint32 operation = record.Read<quint32>();  // or how to blend
    const QPointF corner = record.Point<qint32>();
    record.Skip(32);  // the source's transform, ground colour and kind of palette
    const QImage bitmap = isBlended ? ReadBlendedBitmap(record, operation) : ReadBitmap(record);
    // A blend without pixels has nothing to paint. Other kinds go on with a null image, because
    // some raster operations need no source.
    if (isBlended && bitmap.isNull())
        return;
    // CopyBitmap stores no source size and takes the target's, made positive. The other kinds have
    // it as the last field, right behind the pieces that were read above.
    player.DrawBitmap(target, isBlended ? 0 : operation, bitmap,
                      kind == TEmf::CopyBitmap ? QRectF(corner, target.normalized().size())
                                               : QRectF(corner, corner + record.Point<qint32>()));
}

void PlayBitmapFromBelow(TMetafilePlayer& player, TMetafileRecord& record)
{
    record.Skip(boundsSize);
    const QPointF corner = record.Point<qint32>();
    QRectF source = record.Box<qint32>();
    const QImage bitmap = ReadBitmap(record);
    // The source box is measured from the bitmap's lower edge, the image from its upper one. In a
    // bitmap 100 high, a box from 10 to 40 moves to the top 100 - 40 = 60.
    source.moveTop(bitmap.height() - source.bottom());
    record.Skip(4);
    const quint32 operation = record.Read<quint32>();
    player.DrawBitmap({corner, corner + record.Point<qint32>()}, operation, bitmap, source);
}

// A record without region data lifts the clip, whatever its mode says. Otherwise a region header
// gives the number of boxes, followed by its size and bounds, which are skipped. The mode is cast
// as it stands, so the values of TClip must remain those of the file.
void PlayClipRegion(TMetafilePlayer& player, TMetafileRecord& record)
{
    const bool hasRegion = record.Read<quint32>() > 0;
    const auto how = TClip(record.Read<qint32>());
    if (!hasRegion)
        return player.ResetClip();
    record.Skip(8);
    const qint64 count = record.Read<quint32>();
    record.Skip(4 + boundsSize);
    QList<QRectF> boxes;
    while (boxes.size() < count)
        boxes << record.Rect<qint32>();
    player.ClipToDeviceBoxes(how, boxes);
}

void PlayDrawing(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    if (kind >= TEmf::Curves && kind <= TEmf::Polygons)
        return PlayPoints<qint32>(player, kind, record);
    // Maps a short kind to its long twin by its distance from the start of the range: 87 - 85 + 2
    // = 4, a Polyline.
    if (kind >= TEmf::ShortCurves && kind <= TEmf::ShortPolygons)
        return PlayPoints<qint16>(player, TEmf(int(kind) - int(TEmf::ShortCurves) + int(TEmf::Curves)),
                                  record);
    switch (kind) {
    case TEmf::MoveTo:
        return player.MoveTo(record.Point<qint32>());
    case TEmf::LineTo:
        return player.LinesTo(record.Points<qint32>(1));
    case TEmf::Box:
        return player.DrawBox(record.Rect<qint32>());
    case TEmf::RoundBox: {
        const QRectF box = record.Rect<qint32>();
        return player.DrawBox(box, record.Point<qint32>());
    }
    case TEmf::Ellipse:
        return player.DrawEllipse(record.Rect<qint32>());
    case TEmf::Arc:
        return PlayArc(player, TArc::Open, record);
    case TEmf::Chord:
        return PlayArc(player, TArc::Chord, record);
    case TEmf::Pie:
        return PlayArc(player, TArc::Pie, record);
    case TEmf::ArcTo:
        return PlayArc(player, TArc::Onward, record);
    case TEmf::ByteText:
    case TEmf::WideText:
    case TEmf::ByteTexts:
    case TEmf::WideTexts:
        return PlayTexts(player, kind, record);
    case TEmf::ShortText:
        return PlayShortText(player, record);
    case TEmf::CopyBitmap:
    case TEmf::StretchBitmap:
    case TEmf::BlendBitmap:
        return PlayBitmap(player, kind, record);
    case TEmf::StretchBitmapFromBelow:
        return PlayBitmapFromBelow(player, record);
    default:
        return;
    }
}

void PlayPathOrClip(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    switch (kind) {
    case TEmf::BeginPath:
        return player.BeginPath();
    case TEmf::EndPath:
    case TEmf::AbortPath:
        return player.EndPath();
    case TEmf::CloseFigure:
        return player.CloseFigure();
    case TEmf::FillPath:
    case TEmf::FillAndStrokePath:
    case TEmf::StrokePath:
        // The first flag asks for filling, the second for the outline; FillAndStrokePath passes
        // both tests.
        return player.DrawPath(kind != TEmf::StrokePath, kind != TEmf::FillPath);
    case TEmf::ClipToPath:
        return player.ClipToPath(TClip(record.Read<qint32>()));
    case TEmf::ClipToRegion:
        return PlayClipRegion(player, record);
    case TEmf::IntersectClip:
        return player.ClipToBox(TClip::And, record.Rect<qint32>());
    case TEmf::ExcludeClip:
        return player.ClipToBox(TClip::Without, record.Rect<qint32>());
    default:
        return PlayDrawing(player, kind, record);
    }
}

void PlayObject(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    switch (kind) {
    case TEmf::CreatePen:
    case TEmf::CreateStyledPen:
    case TEmf::CreateBrush:
    case TEmf::CreateMonoBrush:
    case TEmf::CreateBitmapBrush:
    case TEmf::CreateFont: {
        // The number must be taken before ReadObject reads on, so it cannot move into the call's
        // arguments, whose order is open.
        const quint32 index = record.Read<quint32>();
        return player.SetObject(index, ReadObject(kind, record));
    }
    case TEmf::SelectObject:
        return player.SelectObject(record.Read<quint32>());
    case TEmf::DeleteObject:
        return player.DeleteObject(record.Read<quint32>() & 0x7FFFFFFF);  // stock objects stay
    default:
        return PlayPathOrClip(player, kind, record);
    }
}

void Play(TMetafilePlayer& player, TEmf kind, TMetafileRecord& record)
{
    TMetafileState& state = player.State();
    // Makes an assignment something that can be returned, so that these cases leave the switch
    // like the others.
    const auto set = [](auto& setting, auto value) { setting = value; };
    switch (kind) {
    case TEmf::Save:
        return player.Save();
    case TEmf::Restore:
        return player.Restore(record.Read<qint32>());
    case TEmf::MapMode:
        return set(state.mapMode, record.Read<qint32>());
    case TEmf::WindowOrigin:
        return set(state.windowOrigin, record.Point<qint32>());
    case TEmf::WindowExtent:
        return set(state.windowExtent, record.Point<qint32>());
    case TEmf::ViewportOrigin:
        return set(state.viewportOrigin, record.Point<qint32>());
    case TEmf::ViewportExtent:
        return set(state.viewportExtent, record.Point<qint32>());
    case TEmf::SetWorld:
        return set(state.world, record.Transform());
    case TEmf::ChangeWorld:
        return set(state.world, ChangedWorld(state.world, record));
    case TEmf::GroundMode:
        return set(state.groundMode, record.Read<qint32>());
    case TEmf::FillMode:
        return set(state.fillMode, record.Read<qint32>());
    case TEmf::MixMode:
        return set(state.mixMode, record.Read<qint32>());
    case TEmf::ArcDirection:
        return set(state.arcDirection, record.Read<qint32>());
    case TEmf::TextAlignment:
        return set(state.textAlignment, record.Read<quint32>());
    case TEmf::TextColor:
        return set(state.textColor, record.Color());
    case TEmf::GroundColor:
        return set(state.groundColor, record.Color());
    default:
        return PlayObject(player, kind, record);
    }
}

}  // namespace

// The first record must have kind 1, and the signature stands at byte 40, behind kind, size,
// bounds and frame. The length is given because the literal contains zeros. Shorter input simply
// fails to match.
bool IsEmf(const QByteArray& bytes)
{
    return bytes.startsWith(QByteArrayView("\1\0\0\0", 4)) && bytes.mid(40, 4) == " EMF";
}

TRasterPicture ReadEmf(const QByteArray& bytes)
{
    TMetafileRecord header(bytes);
    header.Skip(8 + boundsSize);
    // The frame is stored in hundredths of a millimetre: 21000 becomes 210.
    const QRectF frame = QTransform::fromScale(0.01, 0.01).mapRect(header.Rect<qint32>());  // in millimetres
    header.Skip(32);
    const QPointF dots = header.Point<qint32>();
    const QPointF millimetres = header.Point<qint32>();
    // Checked before these numbers serve as divisors and give the density.
    if (std::min({dots.x(), dots.y(), millimetres.x(), millimetres.y()}) <= 0)
        RefuseDrawing();
    // Dots of the device per millimetre, for each direction. A device of 1920 dots on 480 mm has
    // 4, so a frame 210 mm wide spans 840 dots.
    const QSizeF density(dots.x() / millimetres.x(), dots.y() / millimetres.y());

    TVectorCanvas canvas(frame.size());
    TMetafilePlayer player(canvas, QTransform::fromScale(density.width(), density.height()).mapRect(frame),
                           density);
    AddStockObjects(player);
    TEmfPlusPlayer plusPlayer(canvas, player.DeviceToPicture());
    for (TMetafileRecord file(bytes);;) {  // a file without its last record is cut off, and refused
        canvas.CheckTime();
        // A copy looks ahead at kind and size while the file stays at the record's start. The
        // record is then cut out whole, with these 8 bytes, and cutting it moves the file on to
        // the next one.
        TMetafileRecord lead = file;
        const auto kind = TEmf(lead.Read<quint32>());
        if (kind == TEmf::End)
            break;
        TMetafileRecord record(file.Bytes(lead.Read<quint32>()));
        record.Skip(8);
        // EMF+ records can leave their own clip on the shared canvas, so the clip of the EMF state
        // is put back before further EMF records paint.
        if (kind == TEmf::Comment && plusPlayer.PlayComment(record))
            canvas.SetClip(player.State().clip);
        else if (!plusPlayer.IsInCharge())
            Play(player, kind, record);
    }
    const QImage image = canvas.Finish();
    // The frame's width in millimetres goes with the finished image, as pixels alone do not tell
    // the resolution.
    return {image, ResolutionOf(image, frame.width())};
}
