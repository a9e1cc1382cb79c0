/*
 * These tests feed hand-built drawings to the readers of vector pictures and check what comes out.
 * Byte strings for WMF, EMF, EMF+, DXF and EPS are put together from records or groups, then
 * either loaded as a picture and probed for colours, or, for many DXF cases, turned into a shape
 * whose outlines are measured. Probes use a sheet of 200 by 100 units, so one set of boxes serves
 * different formats and resolutions. Tests with a partner ending in _data run once per row of that
 * table. The limits on memory and time are shared by the whole process, so they are put back after
 * every run.
 */
#include "pictures/vector/vector_readers.h"

#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "pictures/drawing_picture.h"
#include "pictures/raster/raster.h"
#include "pictures/sample_pictures.h"
#include "pictures/sample_vectors.h"
#include "pictures/vector/dxf_shapes.h"
#include "support/test_runner.h"

using namespace std::chrono_literals;

namespace {

// The darkest pixel in a box of the sheet, as the nearest pure colour.
QColor InkIn(const QImage& image, const QRectF& box, double margin = 0)
{
    // Turns sheet units into pixels. The margin is counted in sheet units on both sides, so a
    // width of 4000 pixels gives 20 pixels per unit without a margin and 4000 / 208, about 19.2,
    // with a margin of 4.
    const double scale = image.width() / (200 + 2 * margin);
    const QRect pixels = QTransform::fromScale(scale, scale).mapRect(box.translated(margin, margin)).toRect();
    // Starting from white means that a white result proves the whole box to be empty, while one
    // dark pixel is enough to give a colour. Where colours meet in a box, the one with the lowest
    // grey value wins, so blue beats red and red beats green.
    QRgb ink = qRgb(255, 255, 255);
    for (int y = pixels.top(); y <= pixels.bottom(); ++y) {
        for (int x = pixels.left(); x <= pixels.right(); ++x)
            ink = qGray(image.pixel(x, y)) < qGray(ink) ? image.pixel(x, y) : ink;
    }
    // Rounding each channel to 0 or 255 absorbs soft edges: (200, 30, 30) counts as red and (100,
    // 100, 100) as black, but a faint (200, 200, 200) counts as white.
    const auto pure = [](int part) { return part > 127 ? 255 : 0; };
    return {pure(qRed(ink)), pure(qGreen(ink)), pure(qBlue(ink))};
}

// Builds blocks B0 to B<depth>, where B0 holds the innermost groups and each later block inserts
// the one before it ten times. The text grows by a fixed step per level while the drawing grows
// tenfold: depth 20 stands for 10^20 copies of the innermost part. Depth 0 gives B0 alone.
QByteArray NestedBlocks(int depth, const QByteArray& innermost)
{
    QByteArray blocks = "0 BLOCK 2 B0 " + innermost + " 0 ENDBLK";
    for (int level = 1; level <= depth; ++level) {
        blocks += " 0 BLOCK 2 B" + QByteArray::number(level) +
                  (" 0 INSERT 2 B" + QByteArray::number(level - 1)).repeated(10) + " 0 ENDBLK";
    }
    return blocks;
}

}  // namespace

// Qt Test finds the private slots through the meta-object and runs them as tests. A slot named
// like a test with _data at its end fills the rows that the test fetches by column name, so these
// names and the column names must stay in step.
class TVectorReadersTest : public QObject
{
    Q_OBJECT

private slots:
    void cleanup();
    void PaintsTheSameSheetFromEveryFormat_data();
    void PaintsTheSameSheetFromEveryFormat();
    void PutsDxfShapesWhereTheyBelong_data();
    void PutsDxfShapesWhereTheyBelong();
    void HatchesCoverTheirAreas_data();
    void HatchesCoverTheirAreas();
    void ShowsDxfCallouts();
    void DxfLeadersHaveTheArrowsOfTheirStyles();
    void HidesWhatIsNotVisible_data();
    void HidesWhatIsNotVisible();
    void ReadsTheSignsOfDxfTexts();
    void AlignsParagraphsOfDxfTexts();
    void DxfTextsChangeTheirHeights();
    void StacksFractionsLimitsAndPowers();
    void WhiteInDxfDrawingsIsWhite();
    void DxfPartsLieAsTheyWereArranged();
    void TextsOfMetafilesFollowTheirFont();
    void BlendsTheBitmapsOfAnEmf();
    void KeepsAPatternWithinItsShape();
    void LeavesThePhotosOfAnEmfAsTheyAreStored();
    void PutsEmfPlusShapesWhereTheyBelong_data();
    void PutsEmfPlusShapesWhereTheyBelong();
    void EndsOnHostileFiles_data();
    void EndsOnHostileFiles();
    void PostScriptShowsHairlines();
    void PostScriptTouchesNoFile();

private:
    // Both limits are read when the test object is built, before a test can change them, and so
    // hold the values to return to.
    const qint64 m_memoryLimit = PictureMemoryLimit();
    const std::chrono::milliseconds m_timeLimit = PictureTimeLimit();
};

// Qt Test calls this after every test function and every data row, also when a check has failed
// and left the test early. That keeps the tight limits of one test from reaching the next.
void TVectorReadersTest::cleanup()
{
    // The stored limit is shifted down by 20 bits, from bytes to units of 1024 * 1024 bytes,
    // before it goes to the setter: 268435456 becomes 256.
    SetPictureMemoryLimit(int(m_memoryLimit >> 20));
    SetPictureTimeLimit(m_timeLimit);
}

void TVectorReadersTest::PaintsTheSameSheetFromEveryFormat_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<QString>("format");
    QTest::addColumn<int>("dpi");
    // The expected resolution follows from the physical size of the sheet wherever the format
    // states one. At 4000 pixels, 508 dpi means 200 mm for the EMF, and 1440 dpi means 200 points
    // for the EPS, as 200 / 72 inch * 1440 is 4000.
    QTest::newRow("WMF") << SampleWmf() << "WMF" << 2000;
    QTest::newRow("WMF, not placeable") << SampleWmf(false) << "WMF" << 96;
    QTest::newRow("EMF") << SampleEmf() << "EMF" << 508;
    // This record carries opaque black, yet the row expects the same colours and white gaps as its
    // neighbours. It must therefore leave no trace when the file also holds plain EMF records for
    // the same sheet.
    const QByteArray black = EmfPlusRecord(0x4009, 0, Longs({0xFF000000}));
    QTest::newRow("EMF with EMF+ twins")
        << SampleEmf(EmfPlusComment(EmfPlusHeader(true) + black)) << "EMF" << 508;
    QTest::newRow("EMF+") << SampleEmfPlus() << "EMF" << 508;
    QTest::newRow("DXF") << SampleDxf() << "DXF" << 96;
    QTest::newRow("DXF, binary") << ToBinaryDxf(SampleDxf(), false) << "DXF" << 96;
    QTest::newRow("DXF, old binary") << ToBinaryDxf(SampleDxf(), true) << "DXF" << 96;
    QTest::newRow("EPS") << SampleEps() << "EPS" << 1440;
    // Puts a deferred box and a trailer mark in front of the real box, so the first box comment
    // gives no numbers and the reader has to go on to the next one. The added lines end in a bare
    // carriage return, which must count as a line end too.
    const QByteArray boxAtEnd = SampleEps().replace("%%Bou", "%%BoundingBox: (atend)\r%%Trailer\r%%Bou");
    // The binary header is three numbers of four bytes: the mark, the start and the length of the
    // PostScript. Hence the start at 12. The bytes after that length belong to the preview and
    // must not be run as PostScript.
    QTest::newRow("EPS with a preview, box at the end")
        << Longs({0xC6D3D0C5, 12, boxAtEnd.size()}) + boxAtEnd + "preview"
        << "EPS" << 1440;
}

void TVectorReadersTest::PaintsTheSameSheetFromEveryFormat()
{
    QFETCH(const QByteArray, bytes);
    QFETCH(const QString, format);
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(bytes));
    QCOMPARE(picture.GetFormatName(), format);
    QTEST(picture.GetDpiX(), "dpi");
    // The DXF picture has a margin of 4 units around the sheet, which makes it 208 by 108 units:
    // 4000 * 108 / 208 is 2076.9, rounded to 2077. The other formats show the bare sheet at 2 to
    // 1.
    QCOMPARE(picture.Size(), QSize(4000, format == "DXF" ? 2077 : 2000));

    const auto inkIn = [&](const QRectF& box) {
        return InkIn(picture.Image(), box, format == "DXF" ? 4 : 0);
    };
    // The boxes lie in sheet units with y pointing down. Coloured ones need some ink of that
    // colour inside a shape, and white ones check that nothing spills into a gap, as a single dark
    // pixel would show.
    QCOMPARE(inkIn({11, 11, 28, 28}), Qt::red);
    QCOMPARE(inkIn({41, 5, 5, 40}), Qt::white);
    QCOMPARE(inkIn({85, 19, 2, 2}), Qt::blue);
    QCOMPARE(inkIn({119, 19, 2, 2}), Qt::black);
    QCOMPARE(inkIn({102, 42, 36, 20}), Qt::white);
    QCOMPARE(inkIn({160, 20, 9, 10}), Qt::black);
    QCOMPARE(inkIn({171, 20, 9, 10}), Qt::black);
    QCOMPARE(inkIn({150, 35, 40, 20}), Qt::white);
    QCOMPARE(inkIn({22, 68, 6, 4}), Qt::green);
    QCOMPARE(inkIn({56, 66, 8, 8}), Qt::white);
}

void TVectorReadersTest::PutsDxfShapesWhereTheyBelong_data()
{
    QTest::addColumn<QByteArray>("entity");
    QTest::addColumn<QRect>("box");
    // The boxes keep the direction of DXF, where y points up, so the second number of a box is its
    // lowest y and not its upper edge.
    const auto add = [](const char* name, const QByteArray& entity, const QRect& box) {
        QTest::newRow(name) << entity << box;
    };
    add("arc through 0 degrees", "0 ARC 40 100 50 270 51 90", {0, -100, 100, 200});
    // An extrusion of -1 along z mirrors x. The centre at 10 moves to -10 and the quarter circle
    // reaches left from there to -110, while y stays as it is.
    add("arc from behind", "0 ARC 10 10 40 100 50 0 51 90 230 -1", {-110, 0, 100, 100});
    add("upright half ellipse", "0 ELLIPSE 11 0 21 100 40 0.5 41 0 42 3.14159", {-50, -100, 50, 200});
    // The bulge sits on the last vertex and so bends the segment that closes the outline, from
    // (100, 0) back to (0, 0). A bulge of -1 is a half circle run clockwise, here with radius 50
    // and its lowest point at y = -50.
    add("closing bulge", "0 LWPOLYLINE 70 1 10 0 20 0 10 100 20 0 42 -1", {0, -50, 100, 50});
    // A width that tapers from 20 to 0 is part of the outline and reaches 10 to either side. In
    // the next row the width stays at 9, and the expected box follows the middle of the line
    // instead.
    add("arrow", "0 LWPOLYLINE 10 0 20 0 10 50 20 0 40 20 41 0 10 80 20 0", {0, -10, 80, 20});
    add("wide frame, closed twice",
        "0 LWPOLYLINE 70 1 10 0 20 0 40 9 41 9 10 99 20 0 40 9 41 9 10 99 20 50 40 9 41 9 10 0 20 0",
        {0, 0, 99, 50});
    // The first segment has a width of 20 but no length, and so no direction to spread its width
    // in. It must add nothing to the box.
    add("repeated vertex", "0 POLYLINE 0 VERTEX 10 0 20 0 40 20 41 20 0 VERTEX 10 0 20 0 0 VERTEX 10 99 20 9",
        {0, 0, 99, 9});
    // The half circle has a radius of 50 and its width falls from 20 to 0 on the way. At the start
    // it reaches 10 beyond x = 0, and at the lowest point, halfway, the width is 10, which gives
    // -50 - 5 = -55.
    add("curved arrow", "0 POLYLINE 40 20 41 0 0 VERTEX 10 0 20 0 42 1 0 VERTEX 10 100 20 0 42 0",
        {-10, -55, 110, 55});
    // The weight of 3 pulls the curve towards its middle point. Halfway along, the height is 0.5 *
    // 3 * 100 / (0.25 + 0.5 * 3 + 0.25) = 75, where equal weights would give 50.
    add("weighted spline",
        "0 SPLINE 71 2 40 0 40 0 40 0 40 1 40 1 40 1 41 1 41 3 41 1 10 0 20 0 10 50 20 100 10 100 20 0",
        {0, 0, 100, 75});
    add("parallel lines",
        "0 MLINE 71 1 10 0 20 0 11 0 21 0 13 0 23 1 74 1 41 5 75 0 74 1 41 -5 75 0 "
        "11 100 21 0 13 0 23 1 74 1 41 5 75 0 74 1 41 -5 75 0",
        {0, -5, 100, 10});
    // The face names vertices 1, 2 and 7, but there are three vertices. The index beyond the list
    // has to be dropped, which leaves the edge from (1, 1) to (5, 9), and the unused vertex at 99
    // must not widen the box.
    add("face of a mesh",
        "0 POLYLINE 70 64 0 VERTEX 10 1 20 1 0 VERTEX 10 5 20 9 0 VERTEX 10 99 20 99 0 VERTEX 71 1 72 2 73 "
        "-7",
        {1, 1, 4, 8});
    add("a filled circle",
        "0 HATCH 10 0 20 0 30 0 2 SOLID 70 1 71 0 91 1 92 3 72 1 73 1 93 2 10 0 20 0 42 1 10 100 20 0 42 1 "
        "97 0 75 0 76 1 98 1 10 9 20 9",
        {0, -50, 100, 100});
    // The corners of the clip are given relative to the middle of the image, with y pointing down.
    // From -0.5 to 0 is therefore the upper half, y from 25 to 50 in the drawing.
    add("upper half of a cover", "0 WIPEOUT 10 5 20 0 11 100 21 0 12 0 22 50 14 -0.5 24 -0.5 14 0.5 24 0",
        {5, 25, 100, 25});
    add("lines of another format around it", "LT2,0.05; 0 LINE 10 0 20 0 11 50 21 9 LT;", {0, 0, 50, 9});
}

void TVectorReadersTest::PutsDxfShapesWhereTheyBelong()
{
    QFETCH(const QByteArray, entity);
    const QByteArray bytes = MakeDxf(entity);
    const TDxfShape shape = DxfShapeOf(TDxfFile(bytes).entities);
    // Strokes and filled areas are kept apart in a shape, and the box joins both. An empty path
    // has a null box, which the union leaves out, and rounding hides small errors such as the
    // shortened pi of the half ellipse.
    QTEST((shape.lines.boundingRect() | shape.areas.boundingRect()).toRect(), "box");
}

void TVectorReadersTest::HatchesCoverTheirAreas_data()
{
    QTest::addColumn<QByteArray>("groups");
    const QByteArray square =
        "91 2 92 3 72 0 73 1 93 4 10 0 20 0 10 100 20 0 10 100 20 100 10 0 20 100 97 0 ";
    // The two halves of the round hole come as separate paths. This arc runs clockwise, so its
    // angles from 0 to 180 sweep the lower half; the other one is written as an ellipse of ratio
    // 1, runs the other way round and covers the upper half.
    const QByteArray hole =
        "92 1 93 2 72 2 10 50 20 50 40 20 50 0 51 180 73 0 72 1 10 30 20 50 11 70 21 50 97 0 ";
    const QByteArray otherHalf =
        "92 1 93 2 72 3 10 50 20 50 11 20 21 0 40 1 50 0 51 180 73 1 72 1 10 70 20 50 11 30 "
        "21 50 97 0 ";
    // The pattern is made of upright lines, two units apart and starting at x = 1. A box five
    // units wide within the hatch thus meets at least two of them, which lets the same probes
    // serve the filled and the lined hatch.
    const QByteArray pattern = "75 0 76 1 52 0 41 1 78 1 53 90 43 1 44 0 45 -2 46 0 79 0 98 1 10 0 20 0";
    QTest::newRow("filled") << "2 SOLID 70 1 71 0 " + square + hole + otherHalf + "75 0 76 1 98 1 10 9 20 9";
    QTest::newRow("with lines") << "2 ANSI31 70 0 71 0 " + square + hole + otherHalf + pattern;
}

void TVectorReadersTest::HatchesCoverTheirAreas()
{
    QFETCH(const QByteArray, groups);
    const QByteArray bytes = MakeDxf("0 HATCH 10 0 20 0 30 0 " + groups);
    const TDxfShape shape = DxfShapeOf(TDxfFile(bytes).entities);
    const auto covers = [&](const QRectF& box) {
        return shape.areas.intersects(box) || shape.lines.intersects(box);
    };
    QCOMPARE((shape.areas.boundingRect() | shape.lines.boundingRect()).toRect().height(), 100);
    // These probes lie in the square near a corner, above the hole and below it. The next ones lie
    // in the upper and lower half of the hole, and just outside the square.
    QVERIFY(covers({5, 5, 5, 5}) && covers({50, 75, 5, 5}) && covers({50, 20, 5, 5}));
    QVERIFY(!covers({50, 55, 5, 5}) && !covers({50, 40, 5, 5}) && !covers({101, 5, 5, 5}));
}

void TVectorReadersTest::ShowsDxfCallouts()
{
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(SampleDxfCallouts("12 180 22 80")));  // the text reaches into the margin
    // The width is fixed at 4000 pixels, so a drawing that gets wider shows as a lower picture.
    // Text that stays within the margin leaves the size alone; starting at 195 it runs out
    // further, and the height falls below 2000.
    QCOMPARE(picture.Size(), QSize(4000, 2077));
    QVERIFY(picture.LoadFromBytes(SampleDxfCallouts("12 195 22 80")));
    QVERIFY(picture.Size().height() < 2000);

    QVERIFY(picture.LoadFromBytes(SampleDxfCallouts()));
    const auto inkIn = [&](const QRectF& box) { return InkIn(picture.Image(), box, 4); };
    QCOMPARE(inkIn({142, 20, 20, 20}), Qt::red);  // text
    QCOMPARE(inkIn({134, 29, 2, 2}), Qt::red);    // the end of its line
    QCOMPARE(inkIn({113, 69, 1, 1}), Qt::red);    // arrowhead
    QCOMPARE(inkIn({56, 26, 8, 8}), Qt::green);   // attribute
    QCOMPARE(inkIn({69, 29, 2, 2}), Qt::green);   // block
    QCOMPARE(inkIn({15, 82, 2, 2}), Qt::green);   // arrowhead that is a block
}

void TVectorReadersTest::DxfLeadersHaveTheArrowsOfTheirStyles()
{
    const QByteArray sheet = "0 LWPOLYLINE 70 1 10 0 20 0 10 200 20 0 10 200 20 100 10 0 20 100 ";
    // The first leader names its style in other letters, which must still match, and takes a scale
    // of 2 and an arrow size of 15: 30 units, from x = 20 to 50. The second overrides the size
    // with 10 and the arrow with the block behind handle D0. The third switches its arrow off.
    const QByteArray leaders = "0 LEADER 3 Large 10 20 20 80 10 90 20 80 "
                               "0 LEADER 3 LARGE 10 20 20 50 10 90 20 50 "
                               "1001 ACAD 1000 DSTYLE 1002 { 1070 341 1005 D0 1070 41 1040 10 1002 } "
                               "0 LEADER 3 LARGE 71 0 10 20 20 20 10 90 20 20";
    TDrawingPicture picture;
    // The name of the record type needs its underscore to be recognised, so the replacement puts
    // it back wherever the built text holds a space there.
    QVERIFY(picture.LoadFromBytes(MakeDxf(sheet + leaders,
                                          "0 BLOCK 2 BAR 0 LINE 62 1 10 0 20 .5 11 -1 21 .5 0 ENDBLK",
                                          "0 DIMSTYLE 2 LARGE 40 2 41 15 0 BLOCK_RECORD 5 D0 2 BAR")
                                      .replace("BLOCK RECORD", "BLOCK_RECORD")));
    const auto inkIn = [&](const QRectF& box) { return InkIn(picture.Image(), box, 4); };
    // With y turned round, the leaders lie at 20, 50 and 80. A head of 30 units still covers x =
    // 44 a little off its line; one that ignored the scale would end at 35.
    QCOMPARE(inkIn({44, 17, 1, 1}), Qt::black);
    // The red line of the block is scaled by 2 * 10 and turned towards the tip, so it runs from x
    // = 20 to 40, ten units below the leader. Red at 38 and white at 42 pin its length to 20, not
    // the 30 of the style.
    QCOMPARE(inkIn({38, 59, 1, 2}), Qt::red);
    QCOMPARE(inkIn({42, 59, 1, 2}), Qt::white);
    QCOMPARE(inkIn({44, 77, 1, 1}), Qt::white);
}

void TVectorReadersTest::HidesWhatIsNotVisible_data()
{
    QTest::addColumn<QByteArray>("entities");
    // The attribute lies on layer 0 and is visible by itself. It has to vanish with the insert
    // that it belongs to.
    const QByteArray attribute = " 0 ATTRIB 8 0 1 M 40 90 10 90 20 10 0 SEQEND";
    QTest::newRow("entity") << QByteArray("0 CIRCLE 60 1 40 900");
    QTest::newRow("entity of a block") << QByteArray("0 INSERT 2 STATES");
    QTest::newRow("block with an attribute") << "0 INSERT 2 STATES 60 1" + attribute;
    QTest::newRow("block on a layer that is off") << "0 INSERT 2 STATES 8 OFF" + attribute;
    QTest::newRow("block on a frozen layer") << "0 INSERT 2 STATES 8 FROZEN" + attribute;
}

void TVectorReadersTest::HidesWhatIsNotVisible()
{
    QFETCH(const QByteArray, entities);
    TDrawingPicture picture;
    // A negative colour switches a layer off and flag 1 freezes it. The frame gives the sheet its
    // size of 200 by 100.
    QVERIFY(picture.LoadFromBytes(MakeDxf(
        "0 LWPOLYLINE 70 1 10 0 20 0 10 200 20 0 10 200 20 100 10 0 20 100 " + entities,
        "0 BLOCK 2 STATES 0 CIRCLE 60 1 40 900 0 ENDBLK", "0 LAYER 2 OFF 62 -1 0 LAYER 2 FROZEN 70 1")));
    // Hidden parts must not count towards the extent either: a circle with a radius of 900 would
    // change the size of the picture long before its ink showed inside the frame.
    QCOMPARE(picture.Size(), QSize(4000, 2077));
    QCOMPARE(InkIn(picture.Image(), {5, 5, 190, 90}, 4), Qt::white);
}

void TVectorReadersTest::ReadsTheSignsOfDxfTexts()
{
    const auto outline = [](const QByteArray& text, const QByteArray& codePage = "ANSI_1252") {
        const QByteArray bytes = MakeDxf("0 MTEXT 1 " + text, "9 $DWGCODEPAGE 3 " + codePage);
        return DxfShapeOf(TDxfFile(bytes).entities).areas;
    };
    const QPainterPath plain = outline("Ø8_ä__12%d");
    QVERIFY(outline(R"({\fArial|b0;\L%%c}%%u8_\U+00e4_^I12%%%d)") == plain);
    // The literal is split because a hex escape takes in every hex digit after it, and the 8 would
    // become part of the number.
    QVERIFY(outline("\xD8"
                    "8_\xE4__12%d") == plain);
    // \P starts a new line, so the outline grows beyond 2. The slash and the single percent sign
    // here are plain text.
    QVERIFY(outline(R"(Ø8\Pä_1/2%d)").boundingRect().height() > 2);
    QVERIFY(outline("\xA3o\xBFysko", "ANSI_1250") == outline("Łożysko"));
    QVERIFY(outline("\xA3o\xBFysko", "ISO8859-2") == outline("Łożysko"));
}

void TVectorReadersTest::AlignsParagraphsOfDxfTexts()
{
    const auto middle = [](const QByteArray& text) {
        const QByteArray bytes = MakeDxf("0 MTEXT 40 10 41 200 " + text);
        return qRound(DxfShapeOf(TDxfFile(bytes).entities).areas.boundingRect().center().x() / 10);
    };
    // The frame is 200 wide and the result is the middle of the glyph in tens. Attached at the
    // left, the frame runs from 0 to 200, so centred text gives 10 and right-aligned text about
    // 20. Attached at the centre it runs from -100 to 100, so left-aligned text gives -10.
    QCOMPARE(middle(R"(71 1 1 \pxqc;8)"), 10);
    QCOMPARE(middle(R"(71 1 1 \pi0,qr;8)"), 20);
    QCOMPARE(middle(R"(71 2 1 \pql;8)"), -10);
    QCOMPARE(middle(R"(71 2 1 8)"), 0);
}

void TVectorReadersTest::DxfTextsChangeTheirHeights()
{
    const auto height = [](const QByteArray& text) {
        const QByteArray bytes = MakeDxf("0 MTEXT 40 10 1 " + text);
        return qRound(DxfShapeOf(TDxfFile(bytes).entities).areas.boundingRect().height());
    };
    QCOMPARE(height("H"), 10);
    QCOMPARE(height(R"(\H25;H)"), 25);
    // A factor with x multiplies the current height and ends with its braces. The second H is back
    // at 10, and the box shows the taller one.
    QCOMPARE(height(R"({\H2x;H}H)"), 20);
    QCOMPARE(height(R"({\fArial|b0;\H0.5x;H})"), 5);
}

// "1 1/2" must not read as "11/2", nor 10⁵ as 105.
void TVectorReadersTest::StacksFractionsLimitsAndPowers()
{
    const auto reachesOut = [](const QByteArray& text) {
        const QByteArray bytes = MakeDxf("0 MTEXT 40 10 1 " + text);  // capitals reach from -10 to 0
        const QRectF box = DxfShapeOf(TDxfFile(bytes).entities).areas.boundingRect();
        // DXF has y pointing up, so bottom() is the upper edge of the text here. The slack of 2
        // keeps the round parts of plain digits from counting as raised or lowered.
        return std::pair(box.bottom() > 2, box.top() < -12);  // above and below
    };
    for (const QByteArray text : {R"(1\S1/2;)", R"(1{\H0.7x;\S1#2;})", R"(1\S+0,1^-0,2;)"})
        QCOMPARE(reachesOut(text), std::pair(true, true));
    QCOMPARE(reachesOut(R"(10\S5^_;)"), std::pair(true, false));
    QCOMPARE(reachesOut(R"(H\S^2;O)"), std::pair(false, true));
    // No result is compared here; the call has to come back from unusual input.
    reachesOut(R"(\U+E0001\S2/%%0103;)");  // signs that we use ourselves, and a line break in a fraction
}

// White areas keep lines away from numbers, and white numbers stand on dark balloons.
void TVectorReadersTest::WhiteInDxfDrawingsIsWhite()
{
    const QByteArray square = " 10 0 20 0 11 100 21 0 12 0 22 100 13 100 23 100";
    const QByteArray number = " 0 TEXT 1 M 40 50 72 4 11 50 21 50";
    const auto colors = [&](const QByteArray& entities) {
        TDrawingPicture picture;
        // The line runs from corner to corner and passes beneath the square, so a white area that
        // failed to cover it would leave black pixels in the first case.
        picture.LoadFromBytes(MakeDxf("0 LINE 10 0 20 0 11 200 21 100 0 SOLID" + entities));
        const QImage sheet = picture.RenderPart(picture.Image().rect(), {200, 100});
        QSet<QRgb> found;
        for (int y = 28; y < 72; ++y)
            for (int x = 28; x < 72; ++x)
                if (const QRgb color = sheet.pixel(x, y); color == 0xFFFFFFFF || color == 0xFF000000)
                    found += color;
        return found;
    };
    const QSet<QRgb> blackAndWhite = {0xFFFFFFFF, 0xFF000000};
    QCOMPARE(colors(" 62 255" + square), QSet<QRgb>{0xFFFFFFFF});
    QCOMPARE(colors(" 62 7 420 16777215" + square + number), blackAndWhite);
    QCOMPARE(colors(" 62 7" + square + number + " 62 255"), blackAndWhite);
    QCOMPARE(colors(" 62 255" + square + number + " 62 255"), blackAndWhite);  // white on white would be lost
}

void TVectorReadersTest::DxfPartsLieAsTheyWereArranged()
{
    const QByteArray parts =
        "0 LINE 5 1 10 0 20 0 11 200 21 100 0 SOLID 5 A 10 0 20 0 11 200 21 0 12 0 22 100 13 200 23 100 "
        "0 WIPEOUT 5 B 10 0 20 0 11 100 21 0 12 0 22 100 14 -0.5 24 -0.5 14 0.5 24 0.5";
    const auto isCovered = [](const QByteArray& entities, const QByteArray& blocks, const QByteArray& order) {
        TDrawingPicture picture;
        picture.LoadFromBytes(MakeDxf(entities, blocks, order));
        return InkIn(picture.RenderPart(picture.Image().rect(), {200, 100}), {30, 40, 20, 20}) == Qt::white;
    };
    // Swaps the places of the two parts: A is sorted as if it were B, and B as if it were A. The
    // dark area then lies over the cover. Without the table, the order in the file decides.
    const QByteArray backwards = "0 SORTENTSTABLE 5 F 330 E 331 A 5 B 331 B 5 A";
    QVERIFY(isCovered(parts, {}, {}));
    QVERIFY(!isCovered(parts, {}, backwards));
    // The order has to hold for parts inside a block as well.
    QVERIFY(!isCovered("0 INSERT 2 ALL", "0 BLOCK 2 ALL " + parts + " 0 ENDBLK", backwards));
}

// The letter "Ł" has another number in each of these character sets.
void TVectorReadersTest::TextsOfMetafilesFollowTheirFont()
{
    // The character set shares a word with another one-byte field and sits in its upper half,
    // hence the shift by 8. In the EMF font it is the top byte of four, and the shift is done in
    // 64 bits because 238 << 24 does not fit into an int.
    const auto wmf = [](int characterSet, const QByteArray& text) {
        return MakeWmf(WmfRecord(0x2FB, Words({-80, 0, 0, 0, 400, 0, characterSet << 8, 0, 0}) +
                                            "DejaVu Sans" + char(0)) +
                       WmfRecord(0x12D, Words({0})) + WmfRecord(0xA32, Words({10, 10, 1, 0}) + text + ' '));
    };
    const auto emf = [](int characterSet, const QByteArray& text, const QString& font = "DejaVu Sans",
                        bool isShort = false) {
        // The name field has a fixed size of 64 bytes, 32 UTF-16 units, and what follows depends
        // on the zero padding.
        const QByteArray name = WideToUtf16(font).leftJustified(64, 0);
        const QByteArray place = Longs({10, 10, 1});
        return MakeEmf(EmfRecord(82, Longs({1, -80, 0, 0, 0, 400, qint64(characterSet) << 24, 0}) + name) +
                       EmfRecord(37, Longs({1})) +
                       (isShort ? EmfRecord(108, place + Longs({0x300, 1, 0, 0}) + text + "   ")
                                : EmfRecord(83, QByteArray(16, 0) + Longs({1, 0, 0}) + place +
                                                    Longs({76, 0, 0, 0, 0, 0, 0}) + text + "   ")));
    };
    const auto image = [](const QByteArray& bytes) { return ReadPicture(bytes).image; };
    QCOMPARE(image(wmf(238, "\xA3")), image(wmf(186, "\xD9")));
    QCOMPARE(image(emf(238, "\xA3")), image(emf(186, "\xD9")));
    // The unequal pairs also rule out that the equal ones match just because both pictures are
    // blank or the character set is ignored.
    QVERIFY(image(wmf(238, "\xA3")) != image(wmf(0, "\xA3")));
    QVERIFY(image(emf(238, "\xA3")) != image(emf(0, "\xA3")));
    QCOMPARE(image(emf(2, "m", "Symbol")), image(emf(161, "\xEC", "Noto Sans")));  // a my
    QCOMPARE(image(emf(0, "7", "Arial", true)), image(emf(0, "7", "Arial")));
}

// Two pixels with an opacity of their own, the left one drawn whole and the right one not at all.
void TVectorReadersTest::BlendsTheBitmapsOfAnEmf()
{
    const QByteArray place = Longs({20, 20, 120, 60, 0x01FF0000, 0, 0}) + QByteArray(32, 0);
    // One long holds two 16-bit fields, 1 plane and 32 bits per pixel. The first pixel is opaque
    // red; the second has no opacity and would come out black if its alpha were ignored. Stretched
    // over 120 units from x = 20, they meet at x = 80.
    const QByteArray bitmap = Longs({40, 2, 1, 1 | 32 << 16, 0, 0, 0, 0, 0, 0}) + Longs({0xFFFF0000, 0});
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(
        MakeEmf(EmfRecord(114, QByteArray(16, 0) + place + Longs({108, 40, 148, 8, 2, 1}) + bitmap))));
    QCOMPARE(InkIn(picture.Image(), {30, 30, 20, 20}, 0), Qt::red);
    QCOMPARE(InkIn(picture.Image(), {110, 30, 20, 20}, 0), Qt::white);
}

// Who wrote the drawing has turned the box that they fill.
// As office programs write a gradient: the pattern with XOR, a black shape, and the pattern again.
void TVectorReadersTest::KeepsAPatternWithinItsShape()
{
    constexpr qint64 noPen = 0x80000008, black = 0x80000004;
    // Switches to XOR, fills the large box with the red brush and goes back to normal drawing. On
    // white the first pass gives cyan; the second turns cyan back to white, and black to red. The
    // return to normal in between is what lets the black shape replace the cyan instead of mixing
    // with it.
    const QByteArray pattern = EmfRecord(20, Longs({7})) + EmfRecord(37, Longs({1})) +
                               EmfRecord(43, Longs({10, 10, 90, 90})) + EmfRecord(20, Longs({13}));
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(
        MakeEmf(EmfRecord(37, Longs({noPen})) + EmfRecord(39, Longs({1, 0, 0x0000FF, 0})) + pattern +
                EmfRecord(37, Longs({black})) + EmfRecord(43, Longs({30, 30, 60, 60})) + pattern)));
    QCOMPARE(InkIn(picture.Image(), {40, 40, 10, 10}, 0), Qt::red);
    QCOMPARE(InkIn(picture.Image(), {70, 70, 10, 10}, 0), Qt::white);
}

void TVectorReadersTest::LeavesThePhotosOfAnEmfAsTheyAreStored()
{
    QByteArray photo = PhotoOnItsSide();
    // Fills the data up to a multiple of four with zeros, 1001 bytes to 1004. This has to come
    // before the record is put together, as the record states the padded size.
    photo.append(-photo.size() & 3, 0);
    const QByteArray place = Longs({20, 20, 0, 0, 64, 32, 80, 40, 120, photo.size(), 0, 0xCC0020, 120, 60});
    const QByteArray header = Longs({40, 64, 32, 1, 4, 0, 0, 0, 0, 0});
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(MakeEmf(EmfRecord(81, QByteArray(16, 0) + place + header + photo))));
    // The stored picture is blue on the left and red on the right, and these halves must keep
    // their places even though the photo lies on its side.
    QCOMPARE(InkIn(picture.Image(), {30, 30, 20, 40}), Qt::blue);
    QCOMPARE(InkIn(picture.Image(), {110, 30, 20, 40}), Qt::red);
}

void TVectorReadersTest::PutsEmfPlusShapesWhereTheyBelong_data()
{
    QTest::addColumn<QByteArray>("records");
    QTest::addColumn<QRect>("box");
    const QByteArray version = Longs({0xDBC01002});
    const QByteArray black = Longs({0xFF000000});
    // Flag 0x8000 says that the first number is the colour itself. Without it, as in the gradient
    // row, that number names an object stored before.
    const auto fill = [&](int kind, const QByteArray& fields) {
        return EmfPlusRecord(kind, 0x8000, black + fields);
    };
    const QByteArray box = fill(0x400A, Longs({1}) + Floats({10, 10, 20, 10}));
    // The steps take (x, y) to (60 - 2y, x): the turn applies first, then the move by 30, and the
    // stretch last because its flag appends it. The box from (10, 10) to (30, 20) thus lands on x
    // from 20 to 40 and y from 10 to 30.
    const QByteArray change = EmfPlusRecord(0x402D, 0, Floats({30, 0})) +  // moves, turns, then stretches all
                              EmfPlusRecord(0x402F, 0, Floats({90})) +
                              EmfPlusRecord(0x402E, 0x2000, Floats({2, 1}));
    // Packs the points as 16-bit numbers and the types as runs: one start, three curve points, one
    // closing line. The curve goes three quarters of the way to its control points, 10 + 0.75 * 40
    // = 40, and the line out to x = 60 encloses no area, so the box ends at 50.
    const QByteArray path = version + Longs({5, 0x5000}) + Words({10, 10, 10, 50, 50, 50, 50, 10, 60, 10}) +
                            QByteArray("\1\0\3\3\1\x81", 6) + Words({0});
    // The unit square is stretched by 20 and moved by 10, so the gradient spans the filled box. It
    // goes from black to pure blue, which has a grey value of 39 and still counts as ink.
    const QByteArray gradient = version + Longs({4, 2, 0}) + Floats({0, 0, 1, 1}) +
                                Longs({0xFF000000, 0xFF0000FF, 0, 0}) + Floats({20, 0, 0, 1, 10, 0});
    QTest::newRow("page in points") << EmfPlusRecord(0x4030, 3, Floats({2})) + box << QRect(20, 20, 40, 20);
    QTest::newRow("transforms") << change + box << QRect(20, 10, 20, 20);
    // Maps the source from (10, 10), 50 by 100, onto the target at (100, 0), 50 by 50. Widths stay
    // and heights halve, so the box of 20 by 10 becomes 20 by 5.
    QTest::newRow("container") << EmfPlusRecord(0x4027, 0,
                                                Floats({100, 0, 50, 50, 10, 10, 50, 100}) + Longs({1})) +
                                      box
                               << QRect(100, 0, 20, 5);
    QTest::newRow("clipped") << EmfPlusRecord(0x4032, 0x100, Floats({15, 0, 5, 99})) + box
                             << QRect(15, 10, 5, 10);
    // The angle is measured as seen, not along the stretched circle. The ray at 45 degrees meets
    // the ellipse 22.4 below the centre, hence 22; stretching the angle would give 17.7.
    QTest::newRow("pie") << fill(0x4010, Floats({0, 45, 0, 0, 100, 50})) << QRect(50, 25, 50, 22);
    QTest::newRow("curve without tension")
        << fill(0x4016, Floats({0}) + Longs({4}) + Floats({0, 0, 100, 0, 100, 50, 0, 50}))
        << QRect(0, 0, 100, 50);
    QTest::newRow("path") << EmfPlusRecord(0x4008, 0x301, path) + EmfPlusRecord(0x4014, 0x8001, black)
                          << QRect(10, 10, 40, 30);
    QTest::newRow("gradient") << EmfPlusRecord(0x4008, 0x101, gradient) +
                                     EmfPlusRecord(0x400A, 0, Longs({1, 1}) + Floats({10, 10, 20, 10}))
                              << QRect(10, 10, 20, 10);
    // All 16 pixels point to entry 9 of a palette without entries. The row expects them to be
    // drawn dark.
    const QByteArray pixelsBeyondPalette =
        version + Longs({1, 4, 4, 4, 0x30803, 0, 0, 0}) + QByteArray(16, 9);
    QTest::newRow("picture without its colours")
        << EmfPlusRecord(0x4008, 0x505, pixelsBeyondPalette) +
               EmfPlusRecord(0x401A, 5, Longs({0, 2}) + Floats({0, 0, 4, 4, 10, 10, 20, 10}))
        << QRect(10, 10, 20, 10);
}

void TVectorReadersTest::PutsEmfPlusShapesWhereTheyBelong()
{
    QFETCH(const QByteArray, records);
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(MakeEmf(EmfPlusComment(EmfPlusHeader() + records))));
    // Drawn at 200 by 100, one pixel is one unit, so the box of dark pixels can be compared with
    // the expected numbers directly.
    const QImage sheet = picture.RenderPart(picture.Image().rect(), {200, 100});
    QRect inked;
    for (int y = 0; y < sheet.height(); ++y)
        for (int x = 0; x < sheet.width(); ++x)
            if (qGray(sheet.pixel(x, y)) < 128)
                inked |= QRect(x, y, 1, 1);
    QTEST(inked, "box");
}

void TVectorReadersTest::EndsOnHostileFiles_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<bool>("isShown");
    const QByteArray line = " 0 LINE 11 9 21 9";
    const auto insert = [](const QByteArray& groups, const QByteArray& blocks) {
        return MakeDxf("0 INSERT 2 " + groups, blocks);
    };
    // The block inserts itself beside a line. The loop has to be cut while the line is still
    // shown.
    QTest::newRow("DXF, block in itself") << insert("B0", NestedBlocks(0, "0 INSERT 2 B0" + line)) << true;
    QTest::newRow("DXF, blocks that multiply") << insert("B20", NestedBlocks(20, line)) << false;
    // The block is empty but asked for in 2000000000 rows and as many columns. Nothing is ever
    // drawn, so a limit that counts drawn parts alone would not end this.
    QTest::newRow("DXF, copies of nothing")
        << insert("B0 70 2000000000 71 2000000000", NestedBlocks(0, {})) << false;
    QTest::newRow("DXF, vast extent") << MakeDxf("0 LINE 10 -1e100 11 1e100 21 1") << true;
    QTest::newRow("DXF, cut off") << SampleDxf().chopped(40) << false;
    QTest::newRow("WMF, record of no length") << MakeWmf(Longs({0}) + Words({0x1E})) << false;
    QTest::newRow("WMF, cut off") << SampleWmf().chopped(20) << false;
    // The last 6 bytes of a WMF, like the last 20 of an EMF, are its closing record. What is left
    // consists of whole records, so the missing end itself must make the reading fail.
    QTest::newRow("WMF, cut off between records") << SampleWmf().chopped(6) << false;
    QTest::newRow("EMF, cut off between records") << SampleEmf().chopped(20) << false;
    QTest::newRow("EMF, record of no length") << MakeEmf(Longs({33, 0})) << false;
    QTest::newRow("EMF, huge count") << MakeEmf(EmfRecord(8, QByteArray(16, 0) + Longs({-1, -1, -1})))
                                     << false;
    QTest::newRow("EMF, nothing understood") << MakeEmf(EmfRecord(70, Longs({4}) + "EMF+")) << false;
    // Each ellipse is valid and cheap; it is their number that has to run into the time limit.
    QTest::newRow("EMF, work without end")
        << MakeEmf(EmfRecord(42, Longs({0, 0, 200, 100})).repeated(500'000)) << false;
    QTest::newRow("EMF+, region without end")
        << MakeEmf(EmfPlusComment(EmfPlusHeader() +
                                  EmfPlusRecord(0x4008, 0x401, Longs({0, 0}) + Longs({1}).repeated(100'000)) +
                                  EmfPlusRecord(0x4034, 1)))
        << false;
    const QByteArray manyColors = Longs({0, 4, 4, 0}) + Longs({0}).repeated(8) + Longs({100'000});
    QTest::newRow("EMF+, gradient of many colours")
        << MakeEmf(EmfPlusComment(
               EmfPlusHeader() + EmfPlusRecord(0x4008, 0x101, manyColors + Longs({0}).repeated(200'000)) +
               EmfPlusRecord(0x400A, 0x8000, Longs({0xFF000000, 1}) + Floats({10, 10, 20, 10}))))
        << false;
    QTest::newRow("DXF, binary, cut off") << ToBinaryDxf(SampleDxf(), false).chopped(9) << false;
    QTest::newRow("EPS, all beside its box") << MakeEps("900 900 9 9 rectfill") << false;
    QTest::newRow("EPS, loop") << MakeEps("{} loop") << false;
    // Takes showpage from systemdict, so a version of it defined in another dictionary is passed
    // by.
    QTest::newRow("EPS, pages without end") << MakeEps("{systemdict /showpage get exec} loop") << false;
    // The open bracket keeps all the strings on the stack, about 585 MB, so none of them can be
    // freed on the way.
    QTest::newRow("EPS, all memory") << MakeEps("[ 9000 {65000 string} repeat ]") << false;
    // The square is painted before the error, and the picture must be refused all the same.
    QTest::newRow("EPS, error") << MakeEps("0 0 9 9 rectfill unknown") << false;
}

void TVectorReadersTest::EndsOnHostileFiles()
{
    QFETCH(const QByteArray, bytes);
    // Tight limits make the endless rows end soon. They hold for the whole process until cleanup
    // restores them.
    SetPictureMemoryLimit(4);
    SetPictureTimeLimit(1s);
    // The format has to be recognised first, or an empty result would say nothing about the reader
    // behind it.
    QVERIFY(FindPictureFormat(bytes) != TPictureFormat::None);
    QTEST(!ReadPicture(bytes).image.isNull(), "isShown");
}

void TVectorReadersTest::PostScriptShowsHairlines()
{
    // A width of 0 asks for the thinnest line the device can draw. Scaled down or softened it
    // could fade to a light grey, which InkIn would report as white. At x = 100 the line passes y
    // = 50, in the middle of the probed box.
    const QImage image = ReadPicture(MakeEps("0 setlinewidth 0 49 moveto 200 51 lineto stroke")).image;
    QCOMPARE(InkIn(image, {99, 48, 2, 4}), Qt::black);
}

void TVectorReadersTest::PostScriptTouchesNoFile()
{
    SetPictureMemoryLimit(1);
    // Ghostscript takes further options from this variable. The one set here would lift its file
    // protection, and the deeds below have to fail in spite of it.
    qputenv("GS_OPTIONS", "-dNOSAFER");
    const QTemporaryDir folder("/tmp/orvane");  // which the safe mode would leave open
    const QByteArray secret = folder.filePath("secret").toUtf8();
    const QByteArray made = folder.filePath("made").toUtf8();
    WriteTextToFile(folder.filePath("secret"), "1");
    for (const QByteArray& deed :
         QByteArrayList{'(' + secret + ") (r) file", '(' + secret + ") deletefile", '(' + made + ") (w) file",
                        "(%pipe%touch " + made + ") (r) file"}) {
        // The result is turned round so that a refusal can be seen: stopped gives true when the
        // deed raises an error, and then the sheet is painted black. A deed that went through
        // leaves it white and fails the test.
        const QImage image = ReadPicture(MakeEps('{' + deed + "} stopped {0 0 200 100 rectfill} if")).image;
        QVERIFY2(!image.isNull() && InkIn(image, {9, 9, 1, 1}) == Qt::black, deed.data());
    }
    // Looks at the folder itself as well: the first file must still be there, and neither the
    // write nor the shell command may have made a second one.
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("secret"));
}

ORVANE_TEST(TVectorReadersTest)
#include "vector_readers_test.moc"
