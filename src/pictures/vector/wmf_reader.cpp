// WMF: records of 16-bit words, whose fields mostly stand in reverse order.
#include "foundation/text/encodings.h"
#include "pictures/vector/metafile_player.h"
#include "pictures/vector/metafile_record.h"
#include "pictures/vector/vector_readers.h"

#include <set>

namespace {

constexpr QByteArrayView placeableSignature = "\xD7\xCD\xC6\x9A";
constexpr int headerSize = 18;

enum class TWmf : quint16
{
    End = 0x0000,
    Save = 0x001E,
    CreatePalette = 0x00F7,
    GroundMode = 0x0102,
    MixMode = 0x0104,
    FillMode = 0x0106,
    Restore = 0x0127,
    SelectClipRegion = 0x012C,
    SelectObject = 0x012D,
    TextAlignment = 0x012E,
    CreateBitmapBrush = 0x0142,
    DeleteObject = 0x01F0,
    CreateDeviceBitmapBrush = 0x01F9,
    GroundColor = 0x0201,
    TextColor = 0x0209,
    WindowOrigin = 0x020B,
    WindowExtent = 0x020C,
    MoveWindow = 0x020F,
    LineTo = 0x0213,
    MoveTo = 0x0214,
    CreatePen = 0x02FA,
    CreateFont = 0x02FB,
    CreateBrush = 0x02FC,
    Polygon = 0x0324,
    Polyline = 0x0325,
    ExcludeClip = 0x0415,
    IntersectClip = 0x0416,
    Ellipse = 0x0418,
    Box = 0x041B,
    Text = 0x0521,
    Polygons = 0x0538,
    RoundBox = 0x061C,
    FillBox = 0x061D,
    CreateRegion = 0x06FF,
    Arc = 0x0817,
    Pie = 0x081A,
    Chord = 0x0830,
    CopyBitmap = 0x0940,
    SpacedText = 0x0A32,
    StretchBitmap = 0x0B41,
    StretchBitmapFromBelow = 0x0F43
};

// Hands each record to visit with a reader of its own, so fields left unread don't shift the next
// record. The records are taken by value: the caller's reader stays at its place, and ReadWmf can
// go through them twice.
template <typename TVisit>
void ForEachRecord(TMetafileRecord records, TVisit visit)
{
    for (;;) {  // a file without its last record is cut off, and refused
        const qint64 words = records.Read<quint32>();
        const auto kind = TWmf(records.Read<quint16>());
        if (kind == TWmf::End)
            return;
        // The length includes its own 2 words and the code's 1, so 5 words leave 4 bytes of
        // fields. A length below 3 gives a negative count, which BytesAt refuses.
        TMetafileRecord record(records.Bytes(2 * (words - 3)));
        visit(kind, record);
    }
}

QPointF ReversedPoint(TMetafileRecord& record) { return record.Point<qint16>().transposed(); }

// Bottom, right, top, left: the words 80, 200, 10, 20 make the box from (20, 10) to (200, 80). The
// second corner needs its own variable because it is read first.
QRectF ReversedCorners(TMetafileRecord& record)
{
    const QPointF last = ReversedPoint(record);
    return {ReversedPoint(record), last};
}

QRectF ReversedPlaceAndSize(TMetafileRecord& record)
{
    const QPointF size = ReversedPoint(record);
    return {ReversedPoint(record), QSizeF(size.x(), size.y())};
}

// Texts fill whole words, so one of 5 bytes is followed by one more byte. At the end of a record
// that byte may be absent.
QString PaddedText(TMetafileRecord& record, int length, int codePage)
{
    const QString text = CodePageToWide(record.Bytes(length), codePage);
    record.Skip(std::min<qint64>(length % 2, record.Left()));
    return text;
}

TMetafileText ReadSpacedText(TMetafileRecord& record, int codePage)
{
    TMetafileText text = {.place = ReversedPoint(record)};
    const int length = record.Read<quint16>();
    text.options = record.Read<quint16>();
    // The box stands in the record only when one of these options is set, and has its fields in
    // plain order, left first. Reading it without them would eat into the text.
    if (text.options & (TMetafileText::opaque | TMetafileText::clipped))
        text.box = record.Rect<qint16>();
    text.text = PaddedText(record, length, codePage);
    while (record.Left() >= 2 && text.advances.size() < length)
        text.advances << record.Read<qint16>();
    return text;
}

TMetafileFont ReadFont(TMetafileRecord& record)
{
    TMetafileFont font = {.height = record.Read<qint16>()};
    record.Skip(2);
    font.tenthsOfDegree = record.Read<qint16>();
    record.Skip(2);
    font.weight = record.Read<qint16>();
    font.isItalic = record.Read<quint8>();
    font.isUnderlined = record.Read<quint8>();
    font.isStruckOut = record.Read<quint8>();
    font.codePage = TMetafileFont::CodePageOf(record.Read<quint8>());
    record.Skip(4);
    // The name takes up to 32 bytes and ends at its first zero; what stands behind that is cut
    // off.
    font.family = Cp1252ToWide(record.Bytes(std::min<qint64>(record.Left(), 32))).section(QChar(), 0, 0);
    return font;
}

// None for a record that makes no object. Objects that are of no use here take a number all the same.
std::optional<TMetafilePlayer::TObject> ReadObject(TWmf kind, TMetafileRecord& record)
{
    switch (kind) {
    case TWmf::CreatePen: {
        const quint16 style = record.Read<quint16>();
        // The width is a point of which only x counts, but both words must be read to reach the
        // colour.
        const double width = record.Point<qint16>().x();
        return TMetafilePlayer::MakePen(style, width, record.Color());
    }
    case TWmf::CreateBrush: {
        // Style and colour are read in statements of their own, because C++ doesn't fix the order
        // in which a call's arguments are evaluated.
        const quint16 style = record.Read<quint16>();
        const QColor color = record.Color();
        return TMetafilePlayer::MakeBrush(style, color, record.Read<quint16>());
    }
    case TWmf::CreateBitmapBrush:
        record.Skip(4);
        return TMetafilePlayer::MakeBrush(TMetafilePlayer::ReadBitmap(record.Bytes(record.Left())));
    case TWmf::CreateDeviceBitmapBrush:
        return QBrush(Qt::lightGray);
    case TWmf::CreateFont:
        return ReadFont(record);
    case TWmf::CreatePalette:
    case TWmf::CreateRegion:
        return TMetafilePlayer::TObject();
    default:
        return std::nullopt;
    }
}

// TObjectNumbers: a new object gets the lowest number that is free.
class TObjectNumbers
{
public:
    // After 0, 1 and 2 are taken and 1 is freed, the next object gets 1 and the one after it 3.
    // Records that select or delete objects name them by these numbers, so one wrong number would
    // mix up later objects.
    quint32 Take() { return m_freed.empty() ? m_count++ : m_freed.extract(m_freed.begin()).value(); }

    void Free(quint32 number)
    {
        // A number not yet given out must not enter the set, or it would be handed out twice: from
        // the set and from the count. Freeing one twice in a row changes nothing.
        if (number < m_count)
            m_freed.insert(number);
    }

private:
    std::set<quint32> m_freed;
    quint32 m_count = 0;
};

void PlayBitmap(TMetafilePlayer& player, TWmf kind, TMetafileRecord& record)
{
    // A record without a bitmap has one word more before its target, and is as long as its code says.
    const bool hasBitmap = record.Left() > 2 * (int(kind) >> 8);
    // hasBitmap has to be settled before this first read, since Left shrinks. A CopyBitmap record,
    // 0x0940, has 9 words without a bitmap: 2 for the operation, 2 for the source, 1 extra and 4
    // for the target. Only one longer than these 18 bytes carries a bitmap.
    const quint32 operation = record.Read<quint32>();
    if (kind == TWmf::StretchBitmapFromBelow)
        record.Skip(2);
    QRectF source =
        kind == TWmf::CopyBitmap ? QRectF(ReversedPoint(record), QSizeF()) : ReversedPlaceAndSize(record);
    if (!hasBitmap)
        record.Skip(2);
    const QRectF target = ReversedPlaceAndSize(record);
    const QImage bitmap = hasBitmap ? TMetafilePlayer::ReadBitmap(record.Bytes(record.Left())) : QImage();
    // This record gives only the corner of its source, so the size is taken from the target.
    if (kind == TWmf::CopyBitmap)
        source.setSize(target.normalized().size());
    // Here the source is counted from the bitmap's bottom row. In a bitmap 100 high, a source at
    // 10 with height 30 ends at 40, and so starts at row 60 from the top.
    if (kind == TWmf::StretchBitmapFromBelow)
        source.moveTop(bitmap.height() - source.bottom());
    player.DrawBitmap(target, operation, bitmap, source);
}

void PlayArc(TMetafilePlayer& player, TMetafilePlayer::TArc kind, TMetafileRecord& record)
{
    const QPointF end = ReversedPoint(record);
    const QPointF start = ReversedPoint(record);
    player.DrawArc(kind, ReversedCorners(record), start, end);
}

void PlayDrawing(TMetafilePlayer& player, TWmf kind, TMetafileRecord& record)
{
    switch (kind) {
    case TWmf::MoveTo:
        return player.MoveTo(ReversedPoint(record));
    case TWmf::LineTo:
        return player.LinesTo(QList{ReversedPoint(record)});
    case TWmf::Polyline:
        // A line or a polygon is a count followed by its points, the same layout as Polygons with
        // one entry. These points have x before y, unlike the single points of other records.
        return player.DrawLines(record.Polygons<quint16, qint16>(1, false));
    case TWmf::Polygon:
        return player.DrawShape(record.Polygons<quint16, qint16>(1, true));
    case TWmf::Polygons:
        return player.DrawShape(record.Polygons<quint16, qint16>(record.Read<quint16>(), true));
    case TWmf::Box:
        return player.DrawBox(ReversedCorners(record));
    case TWmf::RoundBox: {
        const QPointF corner = ReversedPoint(record);
        return player.DrawBox(ReversedCorners(record), corner);
    }
    case TWmf::Ellipse:
        return player.DrawEllipse(ReversedCorners(record));
    case TWmf::Arc:
        return PlayArc(player, TMetafilePlayer::TArc::Open, record);
    case TWmf::Chord:
        return PlayArc(player, TMetafilePlayer::TArc::Chord, record);
    case TWmf::Pie:
        return PlayArc(player, TMetafilePlayer::TArc::Pie, record);
    case TWmf::Text: {
        const QString text = PaddedText(record, record.Read<quint16>(), player.State().font.codePage);
        return player.DrawText({.place = ReversedPoint(record), .text = text});
    }
    case TWmf::SpacedText:
        return player.DrawText(ReadSpacedText(record, player.State().font.codePage));
    case TWmf::FillBox: {
        const quint32 operation = record.Read<quint32>();
        return player.DrawBitmap(ReversedPlaceAndSize(record), operation);
    }
    case TWmf::CopyBitmap:
    case TWmf::StretchBitmap:
    case TWmf::StretchBitmapFromBelow:
        return PlayBitmap(player, kind, record);
    default:
        return;
    }
}

// Map mode and viewport belong to whoever shows the file, so their records are passed over.
void Play(TMetafilePlayer& player, TWmf kind, TMetafileRecord& record)
{
    TMetafileState& state = player.State();
    const auto set = [](auto& setting, auto value) { setting = value; };
    switch (kind) {
    case TWmf::Save:
        return player.Save();
    case TWmf::Restore:
        return player.Restore(record.Read<qint16>());
    case TWmf::SelectObject:
        return player.SelectObject(record.Read<quint16>());
    case TWmf::GroundMode:
        return set(state.groundMode, record.Read<quint16>());
    case TWmf::MixMode:
        return set(state.mixMode, record.Read<quint16>());
    case TWmf::FillMode:
        return set(state.fillMode, record.Read<quint16>());
    case TWmf::TextAlignment:
        return set(state.textAlignment, record.Read<quint16>());
    case TWmf::GroundColor:
        return set(state.groundColor, record.Color());
    case TWmf::TextColor:
        return set(state.textColor, record.Color());
    case TWmf::WindowOrigin:
        return set(state.windowOrigin, ReversedPoint(record));
    case TWmf::WindowExtent:
        return set(state.windowExtent, ReversedPoint(record));
    case TWmf::MoveWindow:
        return set(state.windowOrigin, state.windowOrigin + ReversedPoint(record));
    case TWmf::IntersectClip:
        return player.ClipToBox(TMetafilePlayer::TClip::And, ReversedCorners(record));
    case TWmf::ExcludeClip:
        return player.ClipToBox(TMetafilePlayer::TClip::Without, ReversedCorners(record));
    case TWmf::SelectClipRegion:
        // Whichever region the record names, the clip is only lifted, as ReadObject keeps no
        // regions.
        return player.ResetClip();
    default:
        return PlayDrawing(player, kind, record);
    }
}

// The first extent other than 0 by 0 counts. Without one the extent stays empty, and
// VectorPictureSize refuses the drawing. The origin is (0, 0) until a WindowOrigin or MoveWindow
// record changes it during play.
QRectF FirstWindow(const TMetafileRecord& records)
{
    QPointF extent;
    ForEachRecord(records, [&](TWmf kind, TMetafileRecord& record) {
        if (kind == TWmf::WindowExtent && extent.isNull())
            extent = ReversedPoint(record);
    });
    return {QPointF(), extent};
}

}  // namespace

bool IsWmf(const QByteArray& bytes)
{
    // In memory or on disk; the header's length in words; version 1 or 3.
    const auto isOneOf = [&](int place, char a, char b) { return bytes[place] == a || bytes[place] == b; };
    // Bytes 1 to 4 are the type's high byte, the length 9 as a little-endian word and the
    // version's low byte; byte 5 is the version's high byte, as in 0x0300. The size is checked
    // before a byte is indexed, and the explicit 4 keeps the zeros in the comparison.
    return bytes.startsWith(placeableSignature) ||
           (bytes.size() > headerSize && isOneOf(0, 1, 2) && bytes.mid(1, 4) == QByteArray("\0\x09\0\0", 4) &&
            isOneOf(5, 1, 3));
}

TRasterPicture ReadWmf(const QByteArray& bytes)
{
    TMetafileRecord file(bytes);
    QRectF window;
    double unitsPerInch = 0;
    if (bytes.startsWith(placeableSignature)) {
        // Passes over the signature of 4 bytes and a handle of 2. Behind the box and the units, 4
        // reserved bytes and a checksum of 2 are skipped likewise.
        file.Skip(6);
        window = file.Rect<qint16>();
        unitsPerInch = file.Read<quint16>();
        file.Skip(6);
    }
    file.Skip(headerSize);
    // A box 2880 wide at 1440 units per inch is 50.8 mm. This comes before the window may be
    // replaced, since an extent from FirstWindow has no known scale.
    const double millimetres = unitsPerInch > 0 ? std::abs(window.width()) / unitsPerInch * 25.4 : 0;
    if (window.isNull())
        window = FirstWindow(file);

    // A window may have a negative width or height. The canvas needs positive sizes, while the
    // player is given the extent with its sign.
    TVectorCanvas canvas(window.normalized().size());
    TMetafilePlayer player(canvas, {0, 0, 1, 1});
    player.State().mapMode = TMetafileState::freeMapMode;
    // Starting values for files that draw before they set a window; their own window records
    // replace these.
    player.State().windowOrigin = window.topLeft();
    player.State().windowExtent = {window.width(), window.height()};
    TObjectNumbers numbers;
    ForEachRecord(file, [&](TWmf kind, TMetafileRecord& record) {
        // Records that paint nothing never reach Admit, so the time is checked here for each one.
        canvas.CheckTime();
        // ReadObject reads nothing when it returns none, so the other branches find the record at
        // its first field. An empty object still takes a number.
        if (const auto object = ReadObject(kind, record)) {
            player.SetObject(numbers.Take(), *object);
        } else if (kind == TWmf::DeleteObject) {
            const quint16 number = record.Read<quint16>();
            player.DeleteObject(number);
            numbers.Free(number);
        } else {
            Play(player, kind, record);
        }
    });
    const QImage image = canvas.Finish();
    return {image, ResolutionOf(image, millimetres)};
}
