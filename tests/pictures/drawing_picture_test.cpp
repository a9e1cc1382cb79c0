/*
 * Checks TDrawingPicture by comparing what it renders, turns, crops and resizes with values worked
 * out from the source image. MeanGrey is the slow but simple reference for shades, and
 * HaveSamePixels serves where nothing may be lost. Two of the tests run on the same four kinds of
 * image, from 1 bit to colour. The last test leaves that class and follows a bitmap with
 * transparent pixels into the store and out again. Many expected numbers rest on the sample being
 * 83 x 37 pixels.
 */
#include "pictures/drawing_picture.h"

#include "pictures/bitmaps.h"
#include "pictures/sample_pictures.h"
#include "support/test_runner.h"

namespace {

// How bright the area is, pixel by pixel, with paper around the image.
double MeanGrey(const QImage& image, const QRectF& area)
{
    // Adds up darkness weighted by the share of each pixel that lies in the area, then divides by
    // the whole area. What lies outside the image adds no ink and so counts as white: one black
    // pixel and one outside give 255 - 255 / 2 = 127.5. The area must not be empty, as it is the
    // divisor.
    double ink = 0;
    // Rounded outwards, so that pixels at the edge that are only partly covered take part. If the
    // area misses the image, this is empty, the loops don't run and the result is 255.
    const QRect touched = area.toAlignedRect() & image.rect();
    for (int y = touched.top(); y <= touched.bottom(); ++y) {
        for (int x = touched.left(); x <= touched.right(); ++x) {
            const QRectF shared = area & QRectF(x, y, 1, 1);
            ink += shared.width() * shared.height() * (255 - qGray(image.pixel(x, y)));
        }
    }
    return 255 - ink / (area.width() * area.height());
}

void AddKindsOfPictures()
{
    QTest::addColumn<QImage>("image");
    QTest::newRow("scan") << SampleImage(QImage::Format_Mono);
    QTest::newRow("grey") << SampleImage(QImage::Format_Grayscale8);
    QTest::newRow("palette") << SampleImage(QImage::Format_Indexed8);
    QTest::newRow("colour") << SampleImage(QImage::Format_RGB32);
}

}  // namespace

class TDrawingPictureTest : public QObject
{
    Q_OBJECT

private slots:
    void ShadesAScanByTheShareOfInk_data();
    void ShadesAScanByTheShareOfInk();
    void RendersThePartThatIsAskedFor_data() { AddKindsOfPictures(); }
    void RendersThePartThatIsAskedFor();
    void TurnsClockwise_data() { AddKindsOfPictures(); }
    void TurnsClockwise();
    void CropsAndLowersTheResolution();
    void ResizesAndReduces();
    void StoredBitmapsKeepWhatIsTransparent();
};

void TDrawingPictureTest::ShadesAScanByTheShareOfInk_data()
{
    QTest::addColumn<QRectF>("area");
    QTest::addColumn<QSize>("size");
    QTest::newRow("whole") << QRectF(0, 0, 256, 37) << QSize(23, 7);
    QTest::newRow("to one pixel") << QRectF(0, 0, 256, 37) << QSize(1, 1);
    QTest::newRow("between pixels") << QRectF(13.4, 2.7, 170.2, 30.1) << QSize(120, 21);
    // The boxes are 128 / 16 = 8 pixels wide and start at 8, so each begins and ends on a whole
    // byte of the 1-bit rows.
    QTest::newRow("up to the end of a word") << QRectF(8, 0, 128, 37) << QSize(16, 5);
    QTest::newRow("enlarged") << QRectF(60.5, 10.25, 9, 6) << QSize(31, 20);
    QTest::newRow("with paper around") << QRectF(-50, -9, 400, 60) << QSize(40, 12);
    // The image ends at 256, so only paper is expected here.
    QTest::newRow("beside it") << QRectF(300, 0, 10, 10) << QSize(3, 3);
}

void TDrawingPictureTest::ShadesAScanByTheShareOfInk()
{
    QFETCH(const QRectF, area);
    QFETCH(const QSize, size);
    const QImage scan = SampleImage(QImage::Format_Mono).scaled(256, 37);
    const QImage part = TDrawingPicture(scan).RenderPart(area, size);
    QCOMPARE(part.size(), size);
    // The piece of the scan that one pixel of the result stands for, such as 256 / 23 = 11.1 by 37
    // / 7 = 5.3 pixels in the first row.
    const QSizeF box(area.width() / size.width(), area.height() / size.height());
    for (int y = 0; y < size.height(); ++y) {
        for (int x = 0; x < size.width(); ++x) {
            const double expected =
                MeanGrey(scan, {area.topLeft() + QPointF(x * box.width(), y * box.height()), box});
            // The result holds whole grey levels while the reference is a fraction, hence the
            // tolerance.
            QCOMPARE_LE(std::abs(qGray(part.pixel(x, y)) - expected), 1.5);
        }
    }
}

void TDrawingPictureTest::RendersThePartThatIsAskedFor()
{
    QFETCH(const QImage, image);
    const TDrawingPicture picture(image);
    // At its own size a part must be an exact copy, without any smoothing.
    QVERIFY(HaveSamePixels(picture.RenderPart({9, 4, 70, 30}, {70, 30}), image.copy(9, 4, 70, 30)));
    // Enlarged five times, pixel 22 has its centre at 22.5 / 5 = 4.5, the very middle of source
    // pixel 4. That is pixel (9 + 4, 4 + 4) of the image, where smoothing towards the neighbours
    // matters least.
    const QRgb enlarged = picture.RenderPart({9, 4, 10, 10}, {50, 50}).pixel(22, 22);
    QCOMPARE_LE(std::abs(qGray(enlarged) - qGray(image.pixel(13, 8))), 1);

    // So large that the picture is reduced in several bands.
    const QImage reduced =
        TDrawingPicture(image.scaled(image.size() * 60)).RenderPart({-60, 0, 84 * 60, 37 * 60}, {252, 111});
    // 5040 / 252 and 2220 / 111 both reduce by 20, so a source pixel, enlarged to 60, becomes a
    // block of 3 x 3. The part starts 60 to the left of the image, which leaves columns 0 to 2 as
    // paper.
    QCOMPARE(reduced.pixelColor(1, 50), Qt::white);
    // Walks down a slanting line through the image and reads the middle of each block, so a band
    // that is shifted or left out shows at some y.
    for (int y = 0; y < 37; ++y)
        QCOMPARE_LE(
            std::abs(qGray(reduced.pixel(3 + 2 * y * 3 + 1, y * 3 + 1)) - qGray(image.pixel(2 * y, y))), 1);
}

void TDrawingPictureTest::TurnsClockwise()
{
    QFETCH(const QImage, image);
    TDrawingPicture picture(image);
    // Makes the two resolutions differ, or the swap below couldn't be seen.
    picture.SetDpiX(200);
    picture.Rotate(90);
    // A quarter turn clockwise takes (x, y) to (height - 1 - y, x), so (9, 4) moves to (32, 9).
    QCOMPARE(picture.Image().pixel(36 - 4, 9), image.pixel(9, 4));
    QCOMPARE(QSize(picture.GetDpiX(), picture.GetDpiY()), QSize(96, 200));
    // With the turn above these make four quarter turns: 450 and -270 both count as 90, and 90.04
    // is near enough to be taken for 90. The pixels must come back unchanged.
    for (const double degrees : {450.0, -270.0, 90.04})
        picture.Rotate(degrees);
    QVERIFY(HaveSamePixels(picture.Image(), image));
    for (const double degrees : {-90, 540, -90})
        picture.Rotate(degrees);
    QVERIFY(HaveSamePixels(picture.Image(), image));
    QCOMPARE(picture.Image().format(), image.format());

    picture.Rotate(
        30);  // the top left corner is now the highest point, and the top right of the box is empty
    // 83 cos 30° + 37 sin 30° = 90.4 and 83 sin 30° + 37 cos 30° = 73.5, both rounded up.
    QCOMPARE(picture.Size(), QSize(91, 74));
    QCOMPARE(MeanGrey(picture.Image(), {60, 0, 20, 15}), 255);
    QCOMPARE_LT(MeanGrey(picture.Image(), {15, 8, 15, 15}), 230);
    // A scan stays at 1 bit even after a slanting turn, and the other kinds don't fall to it.
    QCOMPARE(picture.GetBitsPerPixel() == 1, image.depth() == 1);
}

void TDrawingPictureTest::CropsAndLowersTheResolution()
{
    const QImage scan = SampleImage(QImage::Format_Mono);
    TDrawingPicture picture(scan);
    picture.SetDpiX(300);
    // Too narrow, beyond the left edge, one pixel wider than the image, and of negative size: each
    // must leave the picture as it is.
    for (const QRect& refused :
         {QRect(5, 5, 1, 9), QRect(-1, 0, 9, 9), QRect(0, 0, 84, 9), QRect(9, 9, -5, -5)})
        picture.CropToRect(refused);
    QCOMPARE(picture.Size(), scan.size());
    // A QRect made from two points includes both, which would be 42 x 31. The crop leaves out the
    // last column and row and gives 41 x 30.
    picture.CropToRect({QPoint(3, 6), QPoint(44, 36)});
    QVERIFY(HaveSamePixels(picture.Image(), scan.copy(3, 6, 41, 30)));
    // 300 * 41 / 83 = 148.2: the resolution falls with the width, and the vertical one takes the
    // same value.
    QCOMPARE(QSize(picture.GetDpiX(), picture.GetDpiY()), QSize(148, 148));
}

void TDrawingPictureTest::ResizesAndReduces()
{
    const QImage scan = SampleImage(QImage::Format_Mono);
    TDrawingPicture picture(scan);
    // A size of zero and one that is far too large are ignored; the comparison at the end would
    // fail if either had spoilt the pixels.
    picture.ResizeImage(0, 10);
    picture.ResizeImage(1'000'000, 1'000'000);
    picture.ResizeImage(166, 74);
    QCOMPARE(picture.GetBitsPerPixel(), 1);
    // Reducing gives 8 bits to make room for greys. Here each pixel covers four equal ones, so the
    // original comes back exactly.
    picture.ResizeImage(83, 37);
    QCOMPARE(picture.GetBitsPerPixel(), 8);
    QVERIFY(HaveSamePixels(picture.Image(), scan));

    QImage greys(2, 1, QImage::Format_Grayscale8);
    greys.bits()[0] = 127;
    greys.bits()[1] = 128;
    picture.SetImage(greys);
    // Asking for 4 bits leaves a grey image at 8; only 1 bit changes it, with the border between
    // 127 and 128.
    picture.ReduceToBits(4);
    QCOMPARE(picture.GetBitsPerPixel(), 8);
    picture.ReduceToBits(1);
    QCOMPARE(picture.Image().pixelColor(0, 0), Qt::black);
    QCOMPARE(picture.Image().pixelColor(1, 0), Qt::white);
}

void TDrawingPictureTest::StoredBitmapsKeepWhatIsTransparent()
{
    QImage icon(2, 2, QImage::Format_ARGB32);
    icon.fill(Qt::black);
    icon.setPixelColor(0, 1, Qt::magenta);
    icon.setPixelColor(1, 0, Qt::transparent);
    TNqBitmap bitmap;
    DrawPictureToBitmap(icon, bitmap, false);
    // Without keeping transparency, the clear pixel is laid on white.
    QCOMPARE(bitmap.ShownImage().pixelColor(1, 0), Qt::white);
    DrawPictureToBitmap(icon, bitmap, true);
    bitmap.transparent = true;
    bitmap.texts.SetText("DE", "Lager");

    TNqBitmaps store;
    QCOMPARE(store.Add({}), 0);
    QCOMPARE(store.Add(bitmap), 1);
    // Changes the caller's bitmap after it was added, to prove that the store holds its own copy.
    bitmap.image.fill(Qt::red);
    QVERIFY(!store.GetBitmap(-1) && !store.GetBitmap(2) && !store.GetBitmap(0)->HasImage());
    QCOMPARE(store.GetBitmap(1)->texts.GetText("DE"), "Lager");
    const QImage shown = store.GetBitmap(1)->ShownImage();
    // Black stays opaque, and the clear pixel stays clear. The magenta one at the bottom left,
    // opaque in the icon, comes out clear as well once the bitmap is marked as transparent.
    QCOMPARE(QList({shown.pixel(0, 0), shown.pixel(1, 0), shown.pixel(0, 1)}),
             QList<QRgb>({0xFF000000, 0, 0}));
}

ORVANE_TEST(TDrawingPictureTest)
#include "drawing_picture_test.moc"
