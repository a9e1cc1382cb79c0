/*
 * Checks the picture readers and writers against each other, against libtiff and against Qt. The
 * tests make a file, by TDrawingPicture's own export, with libtiff or from bytes set by hand, read
 * it through ReadPicture or TDrawingPicture, and compare pixels, depth, resolution and format.
 * Their pictures come largely from SampleImage, whose uneven pattern shows a wrong turn or a slip
 * at the end of a row. Damaged files are expected to give a null image or an empty picture. The
 * limit on memory outlives the test that changes it, so that test has to put it back.
 */
#include "pictures/picture_codecs.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "pictures/raster/raster.h"
#include "pictures/raster/tiff_codec.h"
#include "pictures/sample_pictures.h"
#include "support/test_runner.h"

#include <tiffio.h>

class TPictureCodecsTest : public QObject
{
    Q_OBJECT

private slots:
    void EveryPictureGoesIntoEveryFormat_data();
    void EveryPictureGoesIntoEveryFormat();
    void ReadsEveryLayoutOfTiff_data();
    void ReadsEveryLayoutOfTiff();
    void SetsScansUpright();
    void TurnsThePagesOfTiff_data();
    void TurnsThePagesOfTiff();
    void ReadsOpacitiesBehindColourNumbers();
    void ReadsInksOfSixteenBits();
    void ReadsPcxOfSixteenColours();
    void ReadsGifLikeQt();
    void ReadsJpegWithoutApplicationHeader();
    void CountsAScanByItsOwnBits();
    void RefusesWhatIsCutOff();
    void KeepsPaleLinesInGroup4();
    void PutsWhatIsTransparentOnWhite();
    void LeavesNoPictureWhenLoadingFails();
    void SavesAsTiffAndKeepsTheOldFileOtherwise();
};

// Five pictures times eight formats make 40 rows. Three formats share the name TIF, so the number
// of the format goes into the row's name to keep the rows apart.
void TPictureCodecsTest::EveryPictureGoesIntoEveryFormat_data()
{
    using enum TExportFormat;
    QTest::addColumn<QImage>("image");
    QTest::addColumn<TExportFormat>("format");
    QTest::addColumn<QString>("name");
    // One bit a pixel, yet neither black nor white: 0 is dark blue and 1 pale yellow. A codec that
    // drops the colour table of a one-bit picture fails on it.
    QImage blueprint = SampleImage(QImage::Format_Mono);
    blueprint.setColorTable({qRgb(0, 0, 120), qRgb(255, 255, 200)});
    const std::pair<const char*, QImage> images[] = {{"scan", SampleImage(QImage::Format_Mono)},
                                                     {"blueprint", blueprint},
                                                     {"grey", SampleImage(QImage::Format_Grayscale8)},
                                                     {"palette", SampleImage(QImage::Format_Indexed8)},
                                                     {"colour", SampleImage(QImage::Format_RGB32)}};
    const std::pair<TExportFormat, const char*> formats[] = {
        {Bmp, "BMP"}, {Jpeg, "JPG"}, {Pcx, "PCX"},          {Gif, "GIF"},
        {Png, "PNG"}, {Tiff, "TIF"}, {TiffPackBits, "TIF"}, {TiffGroup4, "TIF"}};
    for (const auto& [kind, image] : images) {
        for (const auto& [format, name] : formats)
            QTest::addRow("%s as %s %d", kind, name, int(format))
                << image << format << QString::fromLatin1(name);
    }
}

void TPictureCodecsTest::EveryPictureGoesIntoEveryFormat()
{
    QFETCH(const QImage, image);
    QFETCH(const TExportFormat, format);
    QFETCH(const QString, name);
    TDrawingPicture picture(image);
    // The two resolutions differ so that a codec that swaps them is caught.
    picture.SetDpiX(400);
    picture.SetDpiY(200);
    picture.SetExportFormat(format);
    // The list above has no format 99. The name compared below fits only if this call leaves the
    // earlier choice in place.
    picture.SetExportFormat(TExportFormat(99));
    TDrawingPicture back;
    QVERIFY(back.LoadFromBytes(picture.ExportToBytes()));
    QCOMPARE(back.GetFormatName(), name);
    QCOMPARE(back.Size(), image.size());
    // GIF has no field for a resolution, so its reader falls back to 96.
    QCOMPARE(QSize(back.GetDpiX(), back.GetDpiY()),
             format == TExportFormat::Gif ? QSize(96, 96) : QSize(400, 200));
    // No format is set on the loaded picture, so this holds only if loading also makes the format
    // read the one to export.
    QCOMPARE(FindPictureFormat(back.ExportToBytes()), back.Format());

    // Group 4 stores one bit a pixel, so the original is reduced in the same way before the two
    // are compared.
    if (format == TExportFormat::TiffGroup4)
        picture.ReduceToBits(1);
    // JPEG loses detail. GIF does not here, even from RGB32, because the sample has at most 200
    // colours and a GIF palette holds 256.
    if (format != TExportFormat::Jpeg)
        QVERIFY(HaveSamePixels(back.Image(), picture.Image()));
    // A GIF has at most 8 bits a pixel, so the RGB32 sample cannot come back with its own depth.
    if (format != TExportFormat::Jpeg && (format != TExportFormat::Gif || image.depth() <= 8))
        QCOMPARE(back.GetBitsPerPixel(), picture.GetBitsPerPixel());
}

void TPictureCodecsTest::ReadsEveryLayoutOfTiff_data()
{
    QTest::addColumn<QImage>("image");
    QTest::addColumn<QByteArray>("bytes");
    // The picture expected and the one given to libtiff are made alike, so any difference arises
    // in writing or reading the TIFF.
    const auto row = [](const char* name, QImage::Format format, const TTiffLayout& layout) {
        QTest::newRow(name) << SampleImage(format) << MakeTiff(SampleImage(format), layout);
    };
    row("Huffman", QImage::Format_Mono, {COMPRESSION_CCITTRLE});
    row("group 3, big-endian", QImage::Format_Mono, {COMPRESSION_CCITTFAX3, "wb"});
    // 83 x 37 pixels need 3 x 2 tiles of 32, and the last ones reach beyond the picture; the
    // reader has to cut them.
    row("group 4 in tiles", QImage::Format_Mono, {COMPRESSION_CCITTFAX4, "wl", 32});
    // The 8 makes libtiff write BigTIFF, whose offsets are 64 bits wide.
    row("grey, Deflate, with long offsets", QImage::Format_Grayscale8, {COMPRESSION_ADOBE_DEFLATE, "w8"});
    row("grey in tiles", QImage::Format_Grayscale8, {COMPRESSION_PACKBITS, "wb", 16});
    row("colour, LZW", QImage::Format_RGB32, {COMPRESSION_LZW, "wb"});
    row("colour in tiles", QImage::Format_RGB32, {COMPRESSION_PACKBITS, "wl", 16});
}

void TPictureCodecsTest::ReadsEveryLayoutOfTiff()
{
    QFETCH(const QImage, image);
    QFETCH(const QByteArray, bytes);
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromBytes(bytes));
    // Compared on its own, since HaveSamePixels converts both sides and would not notice a scan
    // that comes back as RGB32.
    QCOMPARE(picture.Image().format(), image.format());
    QVERIFY(HaveSamePixels(picture.Image(), image));
    // MakeTiff writes 100 dots a centimetre, and 100 * 2.54 = 254 dots an inch.
    QCOMPARE(picture.GetDpiY(), 254);
}

void TPictureCodecsTest::SetsScansUpright()
{
    for (const QImage& stored : {SampleImage(QImage::Format_Mono), SampleImage(QImage::Format_RGB32)}) {
        const auto read = [&](int orientation) {
            return ReadPicture(MakeTiff(stored, {.orientation = orientation})).image;
        };
        // The first stored row is the bottom one here, so setting it upright is a flip from top to
        // bottom. The next two store a side of the picture as their first row and need a quarter
        // turn.
        QVERIFY(HaveSamePixels(read(ORIENTATION_BOTLEFT), stored.mirrored()));
        QVERIFY(HaveSamePixels(read(ORIENTATION_RIGHTTOP), stored.transformed(QTransform().rotate(90))));
        QVERIFY(HaveSamePixels(read(ORIENTATION_LEFTBOT), stored.transformed(QTransform().rotate(-90))));

        QByteArray png = WritePicture({stored}, TExportFormat::Png);
        // Puts an eXIf chunk right before the IDAT chunk, whose length field starts 4 bytes ahead
        // of its name. The chunk has 0x1a = 26 bytes: a big-endian TIFF header and one entry, tag
        // 0x0112 (orientation) with the value 8, followed by the checksum.
        png.insert(png.indexOf("IDAT") - 4,
                   QByteArray::fromHex("0000001a 65584966 4d4d002a 00000008 0001 0112 0003 00000001 00080000 "
                                       "00000000 86583034"));
        QVERIFY(HaveSamePixels(ReadPicture(png).image, stored.transformed(QTransform().rotate(-90))));
        QVERIFY(HaveSamePixels(ReadPicture(WithoutTurning(png)).image, stored));
        // 270 degrees clockwise is the same turn as the -90 above.
        QCOMPARE(FindTurnOfSideways(png), 270);
    }
}

void TPictureCodecsTest::TurnsThePagesOfTiff_data()
{
    QTest::addColumn<QByteArray>("mode");
    // Both byte orders, each with 32-bit and with 64-bit offsets, since finding and moving a page
    // depends on both.
    for (const char* mode : {"wl", "wb", "wl8", "wb8"})
        QTest::newRow(mode) << QByteArray(mode);
}

void TPictureCodecsTest::TurnsThePagesOfTiff()
{
    QFETCH(const QByteArray, mode);
    const QTemporaryDir folder;
    const QString file = folder.filePath("a.tif");
    TIFF* tiff = TIFFOpen(QFile::encodeName(file).constData(), mode.constData());
    for (const auto& [width, kind] : {std::pair(10, 0), {5, FILETYPE_REDUCEDIMAGE}, {20, 0}, {30, 0}}) {
        // TIFFWriteDirectory starts an empty directory, so all tags are set again for each page.
        TIFFSetField(tiff, TIFFTAG_SUBFILETYPE, kind);
        TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, width);
        TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, 1);
        TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8);
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
        QByteArray row(width, 0);
        TIFFWriteScanline(tiff, row.data(), 0);
        TIFFWriteDirectory(tiff);
    }
    TIFFClose(tiff);

    const QByteArray bytes = TSourceFile(file).readAll();
    QList<int> widths;
    // Each page found is made the first of the file, because ReadPicture is given no page number.
    // The picture 5 wide is marked as a reduced copy of another and must not count as a page.
    for (const quint64 page : FindTiffPages(bytes))
        widths += ReadPicture(StartTiffWith(bytes, page)).image.width();
    QCOMPARE(widths, QList({10, 20, 30}));
}

void TPictureCodecsTest::ReadsOpacitiesBehindColourNumbers()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("a.tif");
    for (const int bits : {4, 8}) {
        TIFF* tiff = TIFFOpen(QFile::encodeName(file).constData(), "w");
        TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, 2);
        TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, 1);
        TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, bits);
        TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, 2);
        TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_PALETTE);
        // Colour 1 is full red and the others are black. 256 entries are enough for both depths,
        // as 4 bits use only 16 of them.
        std::array<quint16, 256> red = {0, 0xFFFF}, others = {};
        TIFFSetField(tiff, TIFFTAG_COLORMAP, red.data(), others.data(), others.data());
        const quint16 kind = EXTRASAMPLE_UNASSALPHA;
        TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, 1, &kind);
        // Each pixel is a colour number and then its opacity. At 4 bits, 1f is colour 1 with full
        // opacity and 00 is colour 0 with none; at 8 bits the same values take two bytes a pixel.
        QByteArray row = QByteArray::fromHex(bits == 4 ? "1f00" : "01ff0000");
        TIFFWriteScanline(tiff, row.data(), 0);
        TIFFClose(tiff);
        const QImage image = ReadPicture(TSourceFile(file).readAll()).image;
        QCOMPARE(image.pixelColor(0, 0), QColor(Qt::red));
        QCOMPARE(image.pixelColor(1, 0).alpha(), 0);
    }
}

void TPictureCodecsTest::ReadsInksOfSixteenBits()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("a.tif");
    TIFF* tiff = TIFFOpen(QFile::encodeName(file).constData(), "wb");
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, 2);
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, 1);
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 16);
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, 4);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_SEPARATED);
    // Four inks a pixel: cyan, magenta, yellow, black. Full magenta and yellow give red. 0x8080 of
    // black is 128 on a scale of 255, which leaves 255 - 128 = 127 of each light.
    std::array<quint16, 8> row = {0, 0xFFFF, 0xFFFF, 0, 0, 0, 0, 0x8080};
    TIFFWriteScanline(tiff, row.data(), 0);
    TIFFClose(tiff);
    const QImage image = ReadPicture(TSourceFile(file).readAll()).image;
    QCOMPARE(image.pixelColor(0, 0), QColor(Qt::red));
    QCOMPARE(image.pixelColor(1, 0), QColor(127, 127, 127));
}

void TPictureCodecsTest::ReadsPcxOfSixteenColours()
{
    // The same four pixels as one plane of 4 bits, as four planes of 1 bit, and as four planes in
    // a file marked as having no palette.
    for (const QByteArray& bytes : {MakePcx(4, 1), MakePcx(1, 4), MakePcx(1, 4, false)}) {
        const QImage image = ReadPicture(bytes).image;
        QCOMPARE(image.size(), QSize(4, 1));
        QCOMPARE(QList({image.pixel(0, 0), image.pixel(1, 0), image.pixel(2, 0), image.pixel(3, 0)}),
                 QList({0xFFAA0000, 0xFF00AA00, 0xFF0000AA, 0xFF000000}));
        // The first file loses both of its bytes of pixels, the other two their closing run; a row
        // that is not filled must give no picture.
        QVERIFY(ReadPicture(bytes.chopped(2)).image.isNull());
    }
}

void TPictureCodecsTest::ReadsGifLikeQt()
{
    for (const QImage::Format format : {QImage::Format_Mono, QImage::Format_Indexed8}) {
        // Its rows are now interlaced, it lies at 3, 2 on a larger ground, and colour 1 is transparent.
        QByteArray bytes = Exported(SampleImage(format), TExportFormat::Gif);
        // The frame starts behind 13 bytes of header and screen description and a table of 3 bytes
        // a colour: at 19 for two colours, at 781 for 256.
        const int frame = 13 + (format == QImage::Format_Mono ? 2 : 256) * 3;
        bytes[frame + 9] = 0x40;
        bytes[frame + 1] = 3;
        bytes[frame + 3] = 2;
        bytes[6] = bytes[8] = 90;
        // This block comes last because it pushes the frame back by 8 bytes, after which the
        // offsets above no longer hold.
        bytes.insert(frame, QByteArray::fromHex("21f9 04 01 0000 01 00"));
        // Premultiplying turns every fully transparent pixel into zero, so a colour hidden beneath
        // it makes no difference.
        const auto shown = [](const QImage& image) {
            return image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
        };
        QCOMPARE(shown(ReadPicture(bytes).image), shown(QImage::fromData(bytes, "gif")));
        QCOMPARE(ReadPicture(bytes).image.format(), format);
    }
}

void TPictureCodecsTest::CountsAScanByItsOwnBits()
{
    // A failed check returns from the test at once; the guard still restores the limit. Reading it
    // gives bytes and setting it takes megabytes, hence the shift by 20.
    const auto restore =
        qScopeGuard([limit = PictureMemoryLimit()] { SetPictureMemoryLimit(int(limit >> 20)); });
    const QImage scan = SampleImage(QImage::Format_Mono);
    for (const TExportFormat format : {TExportFormat::Png, TExportFormat::Gif}) {
        // Needed in each round, since the round before ends with a limit of 1. At one bit a pixel
        // 3000 x 3000 takes about 1.1 million bytes: within 2 MB, but over 1 MB.
        SetPictureMemoryLimit(2);
        const QByteArray fitting = Exported(scan.scaled(1000, 1000), format);
        const QByteArray tooLarge = Exported(scan.scaled(3000, 3000), format);
        SetPictureMemoryLimit(1);
        // 1000 x 1000 takes 125,000 bytes as one bit a pixel but 4 million at 32 bits, so it fits
        // only if it is counted by its own depth.
        QCOMPARE(ReadPicture(fitting).image.depth(), 1);
        QVERIFY(ReadPicture(tooLarge).image.isNull());
    }
}

void TPictureCodecsTest::RefusesWhatIsCutOff()
{
    using enum TExportFormat;
    for (const QImage::Format kind : {QImage::Format_Mono, QImage::Format_RGB32}) {
        for (const TExportFormat format : {Bmp, Gif, Pcx, Png, Tiff}) {
            const QByteArray bytes = Exported(SampleImage(kind), format);
            // The first two bytes serve as the message, for example BM for a BMP.
            QVERIFY2(ReadPicture(bytes.first(bytes.size() * 3 / 4)).image.isNull(), bytes.first(2));
        }
    }
}

void TPictureCodecsTest::KeepsPaleLinesInGroup4()
{
    const QImage scan = ToPlainImage(SampleImage(QImage::Format_Mono));
    QImage pale = scan;
    // This blue has a grey of about 181, lighter than the middle, so a plain cut at half
    // brightness would turn the lines white. They are expected to come out black, as in the scan.
    pale.setColor(1, qRgb(150, 180, 255));
    QVERIFY(HaveSamePixels(ReadPicture(Exported(pale, TExportFormat::TiffGroup4)).image, scan));
}

void TPictureCodecsTest::ReadsJpegWithoutApplicationHeader()
{
    // Behind the two opening bytes stands the JFIF header, 2 bytes of marker and 16 of content.
    // The resolution goes with it, hence the 96 below.
    QByteArray bytes = Exported(SampleImage(QImage::Format_RGB32), TExportFormat::Jpeg).remove(2, 18);
    QBuffer stream(&bytes);
    stream.open(QIODevice::ReadOnly);
    // Detection answers Tiff for these bytes, while loading from the same stream afterwards still
    // finds a JPEG and names it so.
    QCOMPARE(DetectImageFileTypeFromStream(stream), TPictureFormat::Tiff);
    TDrawingPicture picture;
    QVERIFY(picture.LoadFromStream(stream));
    QCOMPARE(picture.GetFileName(), "FileStream.jpg");
    QCOMPARE(picture.GetDpiX(), 96);
}

void TPictureCodecsTest::PutsWhatIsTransparentOnWhite()
{
    QImage icon(16, 16, QImage::Format_ARGB32);
    // Qt::transparent is black with an opacity of 0, so merely dropping the opacity would make the
    // ground black. The one opaque black pixel has to stay black.
    icon.fill(Qt::transparent);
    icon.setPixel(1, 0, qRgba(0, 0, 0, 255));
    for (const char* format : {"ico", "png"}) {
        QBuffer file;
        QVERIFY(icon.save(&file, format));
        // ReadPicture keeps the opacity; the white ground comes in only when TDrawingPicture loads
        // the file.
        QCOMPARE(qAlpha(ReadPicture(file.data()).image.pixel(0, 0)), 0);
        TDrawingPicture picture;
        QVERIFY(picture.LoadFromBytes(file.data()));
        QCOMPARE(picture.Image().pixelColor(0, 0), Qt::white);
        QCOMPARE(picture.Image().pixelColor(1, 0), Qt::black);
    }
}

void TPictureCodecsTest::LeavesNoPictureWhenLoadingFails()
{
    const QTemporaryDir folder;
    const QByteArray png = Exported(SampleImage(QImage::Format_RGB32), TExportFormat::Png);
    // PNG bytes under the name of a TIFF: the format has to come from the content. Where case
    // matters in file names, loading WHOLE.TIF also needs a search that ignores it.
    WriteTextToFile(folder.filePath("whole.tif"), png);
    WriteTextToFile(folder.filePath("half.png"), png.first(png.size() / 2));
    for (const QString& name : {folder.filePath("missing.png"), folder.filePath("half.png"), folder.path()}) {
        // A picture is loaded first in each round, so that the failed load has something to clear:
        // a missing file, one cut in half, and a folder.
        TDrawingPicture picture;
        QVERIFY(picture.LoadFromFile(folder.filePath("WHOLE.TIF")));
        QCOMPARE(picture.Format(), TPictureFormat::Png);
        QVERIFY(!picture.LoadFromFile(name));
        QVERIFY(picture.IsEmpty() && picture.GetFileName().isEmpty());
        QCOMPARE(picture.Format(), TPictureFormat::Tiff);
        QCOMPARE(picture.GetBitsPerPixel(), 1);
    }
}

void TPictureCodecsTest::SavesAsTiffAndKeepsTheOldFileOtherwise()
{
    const QTemporaryDir folder;
    const QString name = folder.filePath("saved.tif");
    WriteTextToFile(name, "old");
    TDrawingPicture picture;
    // An empty picture is refused with false; the failures further down throw instead. None of
    // them may touch the old file.
    QVERIFY(!picture.SaveAsImage(name));
    // GIF stores the width in 16 bits, so 70,000 pixels exceed its 65,535 and the export has to
    // fail.
    picture.SetImage(SampleImage(QImage::Format_Mono).scaled(70'000, 1));
    picture.SetExportFormat(TExportFormat::Gif);
    QVERIFY_THROWS_EXCEPTION(NqException, picture.ExportToFile(name));
    QVERIFY_THROWS_EXCEPTION(NqException, picture.SaveAsImage(name + "/below a file.tif"));
    QCOMPARE(TSourceFile(name).readAll(), "old");

    QVERIFY(picture.SaveAsImage(name));
    // GIF is still the export format, yet SaveAsImage writes a TIFF: Group 4 for one bit a pixel,
    // and PackBits after the change of depth below.
    QCOMPARE(ReadImageFileInfo(name).compression, TTiffCompression::Group4);
    QVERIFY(picture.LoadFromFile(name));
    QCOMPARE(picture.GetDpiY(), 300);
    picture.ConvertColorDepth(3);
    QVERIFY(picture.SaveAsImage(name));
    QCOMPARE(ReadImageFileInfo(name).compression, TTiffCompression::PackBits);
}

ORVANE_TEST(TPictureCodecsTest)
#include "picture_codecs_test.moc"
