/*
 * Builds WMF, EMF, EMF+, DXF and EPS files from numbers, without any library for these formats.
 * Words, Longs and Floats turn values into little-endian bytes, the record functions add kind and
 * size, and the Make functions add the header and the end. SampleWmf, SampleEmf, SampleEmfPlus,
 * SampleDxf and SampleEps draw much the same scene on 200 x 100: a red square, a blue line, a half
 * circle, the text 12 and something green at the lower left. A shape moved in one of them has to
 * be moved in the others to keep them comparable.
 */
#include "pictures/sample_vectors.h"

#include "foundation/text/encodings.h"

#include <bit>

namespace {

// Windows colours have red in the lowest byte. The EMF+ records below use the opposite order.
constexpr int red = 0x0000FF, blue = 0xFF0000;

// Two pixels side by side: green, and black.
const QByteArray bitmapHeader = Longs({40, 2, 1}) + Words({1, 24}) + QByteArray(24, 0);
// One row of blue, green, red triples, filled up with two bytes to a multiple of four. The length
// is given because the text starts with a zero and would otherwise count as empty.
const QByteArray bitmapBits("\0\xFF\0\0\0\0\0\0", 8);
constexpr qint64 copying = 0xCC0020;

// Has to stand at the start of each EMF+ object, and again before the brush inside a pen.
const QByteArray plusVersion = Longs({0xDBC01002});

}  // namespace

// Low byte first. Negative values keep their two's complement: -20 becomes EC FF.
QByteArray Words(const QList<int>& values)
{
    QByteArray bytes;
    for (const int value : values)
        bytes.append(char(value)).append(char(value >> 8));
    return bytes;
}

// Takes 64-bit values so that a list can hold both -20 and 0xFF0000FF; only the low 32 bits are
// written.
QByteArray Longs(const QList<qint64>& values)
{
    QByteArray bytes;
    for (const qint64 value : values)
        bytes += Words({int(value & 0xFFFF), int(value >> 16 & 0xFFFF)});
    return bytes;
}

// Writes the bit pattern of each number: 1.0 is 0x3F800000 and becomes 00 00 80 3F.
QByteArray Floats(const QList<float>& values)
{
    QByteArray bytes;
    for (const float value : values)
        bytes += Longs({std::bit_cast<quint32>(value)});
    return bytes;
}

// The size comes first and counts 16-bit words, with 3 for itself and the kind: one word of fields
// gives 4. The fields need an even number of bytes, or the size comes out short.
QByteArray WmfRecord(int kind, const QByteArray& fields)
{
    return Longs({3 + fields.size() / 2}) + Words({kind}) + fields;
}

// The optional front part has a box of 200 x 100 units at 100 units an inch, which makes 2 x 1
// inches. The plain header has room for 8 objects and leaves the size of the file at 0. The record
// of kind 0 ends the file.
QByteArray MakeWmf(const QByteArray& records, bool isPlaceable)
{
    const QByteArray placeable = Longs({0x9AC6CDD7}) + Words({0, 0, 0, 200, 100, 100, 0, 0, 0});
    return (isPlaceable ? placeable : QByteArray()) + Words({1, 9, 0x300, 0, 0, 8, 0, 0, 0}) + records +
           WmfRecord(0);
}

// Unlike in WMF, the kind comes first and the size counts bytes, including these 8. The fields
// have to be a multiple of four bytes long.
QByteArray EmfRecord(int kind, const QByteArray& fields) { return Longs({kind, 8 + fields.size()}) + fields; }

// The frame is 20,000 x 10,000 hundredths of a millimetre, 200 x 100 mm, on a device of 400 x 300
// pixels and as many millimetres, so one unit is one pixel and one millimetre. The 8 handles
// include number 0, which leaves 1 to 7 for objects.
QByteArray MakeEmf(const QByteArray& records)
{
    return EmfRecord(1, Longs({0, 0, 199, 99, 0, 0, 20'000, 10'000}) + " EMF" +
                            Longs({0x10000, 0, 0, 8, 0, 0, 0, 400, 300, 400, 300})) +
           records + EmfRecord(14, Longs({0, 16, 20}));
}

// Two sizes follow the flags: the whole record with its 12 bytes of head, then the fields alone.
// Without fields they are 12 and 0.
QByteArray EmfPlusRecord(int kind, int flags, const QByteArray& fields)
{
    return Words({kind, flags}) + Longs({12 + fields.size(), fields.size()}) + fields;
}

// EMF+ travels inside EMF comments (kind 70). The length counts the 4 letters of the mark as well
// as the records.
QByteArray EmfPlusComment(const QByteArray& records)
{
    return EmfRecord(70, Longs({4 + records.size()}) + "EMF+" + records);
}

// The flag, 1 or 0, tells a reader whether the EMF records alone hold the same picture again.
QByteArray EmfPlusHeader(bool hasEmfTwins)
{
    return EmfPlusRecord(0x4001, hasEmfTwins, plusVersion + Longs({0, 72, 72}));
}

// Takes a drawing as codes and values on one line. Each run of white space becomes one line break,
// and only then does an underscore become a blank, so a value with a blank is written with an
// underscore: _turn gives " turn". The other order would break such values apart.
QByteArray MakeDxf(const QByteArray& entities, const QByteArray& blocks, const QByteArray& tables)
{
    const auto section = [](const char* name, const QByteArray& groups) {
        return " 0 SECTION 2 " + QByteArray(name) + ' ' + groups + " 0 ENDSEC";
    };
    const QByteArray groups = "999 comment" + section("TABLES", tables) + section("BLOCKS", blocks) +
                              section("ENTITIES", entities) + " 0 EOF";
    return groups.simplified().replace(' ', "\r\n").replace('_', ' ');
}

// Turns the pairs of lines from MakeDxf into the binary form, where the code decides how the value
// is stored. The branches cover the codes of SampleDxf; a code outside them is written as text
// ending in zero.
QByteArray ToBinaryDxf(const QByteArray& text, bool hasShortCodes)
{
    // Older files have codes of one byte, with 255 as the sign that two bytes follow: 230 is E6,
    // and 999 is FF E7 03. The newer form has two bytes throughout.
    const auto code = [&](int number) -> QByteArray {
        if (!hasShortCodes)
            return Words({number});
        return number < 255 ? QByteArray(1, char(number)) : '\xFF' + Words({number});
    };
    const QByteArrayList lines = QByteArray(text).replace("\r", "").split('\n');
    // The length 22 takes in the zero that closes the mark.
    QByteArray bytes("AutoCAD Binary DXF\r\n\x1A\0", 22);
    // Lines come in pairs of code and value; a last line without a partner is left out.
    for (qsizetype i = 0; i + 1 < lines.size(); i += 2) {
        const int number = lines[i].toInt();
        bytes += code(number);
        if ((number >= 10 && number < 60) || number == 230) {
            // A double goes out as its two halves, the lower first: 1.0 gives 0 and 0x3FF00000.
            const auto value = std::bit_cast<quint64>(lines[i + 1].toDouble());
            bytes += Longs({qint64(value), qint64(value >> 32)});
        } else if (number >= 60 && number < 80) {
            bytes += Words({lines[i + 1].toInt()});
        } else {
            bytes += lines[i + 1] + '\0';
        }
        // They come right behind the opening comment, so a reader that skips one of them by a
        // wrong length loses its place before the first section. 310 and 1004 carry a byte of
        // length, here 4, before their data.
        if (i == 0)  // the kinds of values that the drawing lacks
            bytes += code(90) + Longs({7}) + code(160) + Longs({7, 0}) + code(290) + '\7' + code(310) +
                     "\4text" + code(1004) + "\4text" + code(1071) + Longs({7});
    }
    return bytes;
}

// The box is 200 x 100 with its lower left corner at 50, -20. The translation moves the origin
// there, so programs draw from 0, 0 with y running up, while a reader that ignores the corner
// shows them shifted.
QByteArray MakeEps(const QByteArray& program)
{
    return "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 50 -20 250 80\n50 -20 translate\n" + program +
           "\n%%EOF\n";
}

QByteArray SampleWmf(bool isPlaceable)
{
    const auto pen = [](int style, int color) {
        return WmfRecord(0x2FA, Words({style, 1, 0}) + Longs({color}));
    };
    // Objects are selected by number alone, and a number depends on which were free when the
    // object was created. A further object in the list can shift the later numbers.
    const auto select = [](int number) { return WmfRecord(0x12D, Words({number})); };
    // WMF fields run backwards: the extent {100, 200} is 200 wide and 100 high, and the line
    // starts at x 50, y 20. The dashed red pen is number 1 and the brush 2; deleting the pen frees
    // 1 for the blue one, and the font gets 3. The clip below y 80 holds only between save (0x1E)
    // and restore (0x127), so the arc after it is drawn whole. The last record takes one source
    // pixel, the green one, and stretches it to 30 x 20.
    return MakeWmf(
        WmfRecord(0x20B, Words({0, 0})) + WmfRecord(0x20C, Words({100, 200})) +
            // The palette takes number 0, and the blue pen gets the number that is freed.
            WmfRecord(0xF7, Words({0x300, 0})) + pen(1, red) +
            WmfRecord(0x2FC, Words({0}) + Longs({red}) + Words({0})) + WmfRecord(0x1F0, Words({1})) +
            pen(0, blue) + select(2) + WmfRecord(0x324, Words({4, 10, 10, 40, 10, 40, 40, 10, 40})) +
            WmfRecord(0x1E) + select(1) + WmfRecord(0x214, Words({20, 50})) +
            WmfRecord(0x213, Words({20, 90})) + WmfRecord(0x416, Words({100, 200, 80, 0})) +
            WmfRecord(0x61C, Words({4, 4, 90, 70, 60, 50})) +
            WmfRecord(0x538, Words({2, 3, 2, 100, 85, 110, 95, 100, 95, 120, 85, 130, 95})) +
            WmfRecord(0x127, Words({-1})) + WmfRecord(0x817, Words({40, 100, 40, 140, 60, 140, 20, 100})) +
            WmfRecord(0x2FB, Words({-20, 0, 0, 0, 700, 0, 0, 0, 0}) + "DejaVu Sans" + '\0') + select(3) +
            WmfRecord(0x12E, Words({24 | 6})) +
            WmfRecord(0xA32, Words({32, 170, 2, 0}) + "12" + Words({13, 13})) +
            WmfRecord(0xF43,
                      Longs({copying}) + Words({0, 1, 1, 0, 0, 20, 30, 60, 10}) + bitmapHeader + bitmapBits),
        isPlaceable);
}

QByteArray SampleEmf(const QByteArray& firstRecords)
{
    // Many drawing records start with a bounding box of 16 bytes; it is left at zero here.
    const QByteArray bounds(16, 0);
    const auto record = [](int kind, const QList<qint64>& fields = {}) {
        return EmfRecord(kind, Longs(fields));
    };
    // The name has a fixed field of 32 UTF-16 units, hence the filling up to 64 bytes. The first
    // number is the handle, 3, by which the font is selected.
    const QByteArray font =
        Longs({3, -20, 0, 0, 0, 700, 0, 0}) + WideToUtf16(u"DejaVu Sans").leftJustified(64, 0);
    // The second transform is applied before the first: 0, 0 moves to 5, 5 and doubles to 10, 10,
    // and 15 ends at 40. The other order would misplace the square. Offsets inside records count
    // from their start: the bitmap header lies at 8 + 16 + 56 = 80 and its bits at 80 + 40 = 120,
    // so a field added before them changes both. For the text, window extent -1 and origin 100
    // turn y 68 into 100 - 68 = 32, the height used in SampleWmf.
    return MakeEmf(firstRecords +
                   // The square is a path under a world transform.
                   record(39, {1, 0, red, 0}) + record(37, {1}) + record(33) +
                   EmfRecord(35, Floats({2, 0, 0, 2, 0, 0})) +
                   EmfRecord(36, Floats({1, 0, 0, 1, 5, 5}) + Longs({2})) + record(59) + record(27, {0, 0}) +
                   record(54, {15, 0}) + EmfRecord(88, bounds + Longs({3}) + Words({15, 5, 15, 10, 15, 15})) +
                   EmfRecord(6, bounds + Longs({1, 0, 15})) + record(61) + record(60) +
                   EmfRecord(62, bounds) + record(34, {-1}) + record(33) +
                   record(95, {2, 0, 0, 0, 0, 0x10000, 1, 0, blue, 0, 0}) + record(37, {2}) +
                   EmfRecord(90, bounds + Longs({1, 2, 2}) + Words({50, 20, 90, 20})) +
                   EmfRecord(75, Longs({48, 5, 32, 1, 1, 16}) + bounds + Longs({0, 80, 200, 100})) +
                   record(39, {4, 2, red, 3}) + record(37, {4}) + record(42, {50, 55, 70, 95}) +
                   record(34, {-1}) + record(45, {100, 20, 140, 60, 140, 40, 100, 40}) +
                   EmfRecord(81, bounds + Longs({10, 60, 0, 0, 1, 1, 80, 40, 120, 8, 0, copying, 30, 20}) +
                                     bitmapHeader + bitmapBits) +
                   // The text stands on a page whose y runs up.
                   record(17, {8}) + record(9, {1, -1}) + record(10, {0, 100}) + EmfRecord(82, font) +
                   record(37, {3}) + record(22, {24 | 6}) +
                   EmfRecord(84, bounds + Longs({1, 0, 0, 170, 68, 2, 76, 0}) + bounds + Longs({80}) +
                                     WideToUtf16(u"12") + Longs({13, 13})));
}

QByteArray SampleEmfPlus()
{
    const auto record = [](int kind, const QList<qint64>& fields) { return EmfRecord(kind, Longs(fields)); };
    // The flags hold the type above the number: pen 1, of type 2, gives 0x201. Later records refer
    // to the number alone.
    const auto object = [](int kind, int number, const QByteArray& fields) {
        return EmfPlusRecord(0x4008, kind << 8 | number, plusVersion + fields);
    };
    // With ends, joins, dashes and an arrow, all of which stand before the colour.
    const auto pen = [&](int number, qint64 color) {
        // The five bits set in 0x112A announce the five parts behind the width: start, join, dash
        // style, the two dashes and the end. A reader has to step over exactly these to find the
        // colour.
        return object(2, number,
                      Longs({0, 0x112A, 0}) + Floats({1}) + Longs({2, 2, 5, 2}) + Floats({9, 1}) +
                          Longs({4, 0}) + plusVersion + Longs({0, color}));
    };
    // 11 letters take 22 bytes; one more word brings the field to a multiple of four.
    const QByteArray font = Floats({20}) + Longs({3, 1, 0, 11}) + WideToUtf16(u"DejaVu Sans") + Words({0});
    const QByteArray centred = Longs({0, 0, 1, 1, 0, 0, 0, 0}) + Floats({0.2F, 0.2F, 1}) + Longs({0, 0, 0});
    // A bitmap of 2 x 1 pixels with 8 bytes a row, 36 bytes in all with its head. The cut after 20
    // bytes below falls inside the head, so neither piece can be read alone.
    const QByteArray image = plusVersion + Longs({1, 2, 1, 8, 0x21808, 0}) + bitmapBits;
    const QByteArray allButBox = Longs({2, 4, 0x10000003, 0x10000001}) + Floats({50, 60, 30, 20});
    // EMF+ colours run from opacity through red and green to blue, so 0xFF0000FF is an opaque blue
    // here, while 0x0000FF in the EMF records is red.
    const qint64 black = 0xFF000000;
    // The blue line uses relative points in single bytes: 50, 20 and then 40, 0 further, so it
    // ends at 90, 20. Handle 0x80000008 is the stock object for no pen, which leaves the red
    // square without an outline.
    return MakeEmf(
        EmfPlusComment(EmfPlusHeader() + pen(1, 0xFF0000FF) +
                       EmfPlusRecord(0x400D, 0x801, Longs({2}) + QByteArray("\x32\x14\x28\0", 4))) +
        // This box is for other programs. The red one counts, since the EMF+ records hand over to it.
        record(43, {55, 65, 70, 80}) + EmfPlusComment(EmfPlusRecord(0x4004, 0)) + record(39, {1, 0, red, 0}) +
        record(37, {1}) + record(37, {0x80000008}) + record(43, {10, 10, 40, 40}) +
        EmfPlusComment(
            pen(2, black) + EmfPlusRecord(0x4012, 2, Floats({180, 180, 100, 20, 40, 40})) +
            object(6, 3, font) + object(7, 4, centred) +
            EmfPlusRecord(0x401C, 0x8003,
                          Longs({black, 4, 1}) + Floats({155, 15, 20, 20}) + WideToUtf16(u"1") + Words({0})) +
            EmfPlusRecord(0x4036, 0x8003,
                          Longs({black, 1, 0, 1}) + WideToUtf16(u"2") + Floats({170, 32}) + Words({0})) +
            // The picture comes in two pieces.
            EmfPlusRecord(0x4008, 0x8505, Longs({image.size()}) + image.first(20)) +
            EmfPlusRecord(0x4008, 0x505, Longs({image.size()}) + image.sliced(20)) +
            EmfPlusRecord(0x401A, 5, Longs({0, 2}) + Floats({0, 0, 1, 1, 10, 60, 30, 20})) +
            object(4, 6, allButBox) + EmfPlusRecord(0x4025, 0, Longs({1})) + EmfPlusRecord(0x4034, 0x106) +
            EmfPlusRecord(0x400A, 0xC000, Longs({black, 1}) + Words({50, 60, 30, 20})) +
            EmfPlusRecord(0x4026, 0, Longs({1}))));
}

// Here y runs up. The block's base is 5, 5, so its solid covers 0 to 10; scaled by 3, turned by 90
// degrees and placed at 40, 60 it fills 10 to 40 by 60 to 90, the red square. Its colour 0 stands
// for that of the insert.
QByteArray SampleDxf()
{
    // Names differ in case between use and definition, as in square and SQUARE. Layer OFF has a
    // negative colour, which switches it off, and code 67 puts the circle on the paper; if
    // counted, its radius of 9000 would dwarf the drawing. The polyline's direction of -1 mirrors
    // x, so -100 lands at 100.
    return MakeDxf(
        R"(0 LWPOLYLINE 70 1 10 0 20 0 10 200 20 0 10 200 20 100 10 0 20 100
           0 INSERT 2 square 62 1 10 40 20 60 41 3 42 3 50 90
           0 LINE 8 Blue 10 50 20 80 11 90 21 80
           0 POLYLINE 230 -1 0 VERTEX 10 -100 20 60 42 1 0 VERTEX 10 -140 20 60 0 SEQEND
           0 TEXT 1 %%u12 40 15 72 4 10 0 20 0 11 170 21 75
           0 INSERT 2 SQUARE 62 3 10 10 20 25 70 2 44 10
           0 INSERT 2 SQUARE 8 OFF 10 55 20 25
           0 CIRCLE 67 1 40 9000
           0 ELLIPSE 6 DASHED 10 100 20 20 11 15 21 0 40 0.5 41 0 42 3
           0 SPLINE 71 2 40 0 40 0 40 0 40 1 40 1 40 1 10 120 20 10 10 130 20 30 10 140 20 10
           0 MTEXT 10 150 20 30 40 5 41 40 71 1 1 {\fArial;M8}_x_\U+00D8\P\S1^2;_turn)",
        "0 BLOCK 2 SQUARE 10 5 20 5 0 SOLID 62 0 10 5 20 5 11 15 21 5 12 5 22 15 13 15 23 15 0 ENDBLK",
        "0 LAYER 2 BLUE 62 5 0 LAYER 2 OFF 62 -1 0 LTYPE 2 DASHED 49 3 49 -1 49 0 49 -1");
}

// The caller chooses textPlace, the codes for the place of the text; they go inside the context
// data, before the leader, so they must be whole pairs of code and value.
QByteArray SampleDxfCallouts(const QByteArray& textPlace)
{
    const auto leader = [](const QByteArray& tip, const QByteArray& bend) {
        return " 302 LEADER{ 290 1 291 1 " + bend + " 11 1 21 0 40 10 304 LEADER_LINE{ " + tip +
               " 305 } 303 } 301 } 170 1 291 1 ";
    };
    const QByteArray frame = "0 LWPOLYLINE 70 1 10 0 20 0 10 200 20 0 10 200 20 100 10 0 20 100 ";
    const QByteArray text =
        "0 MULTILEADER 62 1 300 CONTEXT_DATA{ 40 5 41 20 140 12 290 1 304 M 13 1 23 0 171 1 " + textPlace +
        leader("10 110 20 20", "10 130 20 70");
    // Refers to other parts by handle: 341 to the block record A1 (written a1 here), 342 to A2,
    // the box, and 330 to the attribute definition A3, whose text becomes M. The angle 1.5708 is a
    // quarter turn in radians.
    const QByteArray balloon = "0 MULTILEADER 62 3 300 CONTEXT_DATA{ 140 12 290 0 296 1 "
                               "341 a1 15 60 25 70 16 2 26 2 46 1.5708" +
                               leader("10 20 20 20", "10 40 20 70") + "342 A2 330 A3 177 1 302 M";
    // MakeDxf has turned the underscore of this name into a blank, so it is put back in the
    // finished text.
    return MakeDxf(frame + text + balloon,
                   R"(0 BLOCK 2 BALLOON 10 1 20 1
                      0 CIRCLE 62 0 10 1 20 1 40 5
                      0 ATTDEF 62 0 5 A3 1 ? 40 4 72 4 11 1 21 1 0 ENDBLK
                      0 BLOCK 2 BOX 0 SOLID 62 0 10 -0.5 20 -0.5 11 0.5 21 -0.5 12 -0.5 22 0.5 13 0.5 23 0.5
                      0 ENDBLK)",
                   "0 BLOCK_RECORD 5 A1 2 Balloon 0 BLOCK_RECORD 5 A2 2 BOX")
        .replace("BLOCK RECORD", "BLOCK_RECORD");
}

// With y running up, the red square at 60 to 90 is the one at 10 to 40 from the top. The print
// writes to the interpreter's output, so text arriving there must not be mistaken for part of the
// picture.
QByteArray SampleEps()
{
    return MakeEps(R"(1 0 0 setrgbcolor 10 60 30 30 rectfill (a message) print
        0 0 1 setrgbcolor 50 80 moveto 90 80 lineto stroke
        0 1 0 setrgbcolor 10 20 30 20 rectfill
        0 setgray 120 60 20 0 180 arc stroke
        /Helvetica-Bold 20 selectfont 159 68 moveto (12) show showpage)");
}
