// The fuzz targets; fuzzing.h tells how to run them for long. A new format needs a row with a sound file.
#include "pictures/fuzzing.h"
#include "pictures/sample_pictures.h"
#include "pictures/sample_vectors.h"
#include "pictures/svg/svg_elements.h"
#include "pictures/svg/svg_picture.h"
#include "support/test_runner.h"

#include <tiffio.h>

// Qt Test calls a slot ending in _data first and then the slot of the same name once for each row.
// Each test hands Fuzz the sound bytes and a reader, and Fuzz begins by checking that the reader
// takes them undamaged. A reader here must therefore return true only when its whole path has
// worked, or a broken sample would go unnoticed.
class TDamagedFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void Pictures_data();
    void Pictures();
    void Svg_data();
    void Svg();
    void SvgTexts();
};

void TDamagedFilesTest::Pictures_data()
{
    const QImage scan = SampleImage(QImage::Format_Mono);
    const QImage grey = SampleImage(QImage::Format_Grayscale8);
    const QImage palette = SampleImage(QImage::Format_Indexed8);
    const QImage colour = SampleImage(QImage::Format_RGB32);
    QTest::addColumn<QByteArray>("sound");
    // In libtiff's modes "wb" writes big-endian numbers and "wl" little-endian ones, so the damage
    // meets both byte orders.
    QTest::newRow("TIFF, group 3") << MakeTiff(scan, {COMPRESSION_CCITTFAX3, "wb"});
    QTest::newRow("TIFF, group 4") << Exported(scan, TExportFormat::TiffGroup4);
    QTest::newRow("TIFF, group 4 in tiles") << MakeTiff(scan, {COMPRESSION_CCITTFAX4, "wl", 32});
    QTest::newRow("TIFF, palette") << Exported(palette, TExportFormat::TiffPackBits);
    QTest::newRow("TIFF, JPEG") << MakeTiff(grey, {COMPRESSION_JPEG});
    QTest::newRow("TIFF, colour") << MakeTiff(colour, {COMPRESSION_LZW, "wl", 0, ORIENTATION_RIGHTTOP});
    QTest::newRow("TIFF, colour in tiles") << MakeTiff(colour, {COMPRESSION_ADOBE_DEFLATE, "wb", 16});
    QTest::newRow("PCX, 1 bit") << Exported(scan, TExportFormat::Pcx);
    QTest::newRow("PCX, 4 bits") << MakePcx(4, 1);
    QTest::newRow("PCX, 4 planes") << MakePcx(1, 4);
    QTest::newRow("PCX, 8 bits") << Exported(palette, TExportFormat::Pcx);
    QTest::newRow("PCX, 24 bits") << Exported(colour, TExportFormat::Pcx);
    QTest::newRow("BMP, 1 bit") << Exported(scan, TExportFormat::Bmp);
    QTest::newRow("BMP, 8 bits") << Exported(palette, TExportFormat::Bmp);
    QTest::newRow("PNG") << Exported(palette, TExportFormat::Png);
    QTest::newRow("JPEG") << Exported(colour, TExportFormat::Jpeg);
    QTest::newRow("GIF") << Exported(palette, TExportFormat::Gif);
    QTest::newRow("GIF, 1 bit") << Exported(scan, TExportFormat::Gif);
    QBuffer icon;
    // QImage::save opens the closed buffer for writing by itself.
    colour.copy(0, 0, 16, 16).save(&icon, "ico");
    QTest::newRow("icon") << icon.data();
    QTest::newRow("WMF") << SampleWmf();
    QTest::newRow("EMF") << SampleEmf();
    QTest::newRow("EMF+") << SampleEmfPlus();
    QTest::newRow("DXF") << SampleDxf();
    QTest::newRow("DXF, binary") << ToBinaryDxf(SampleDxf(), false);
    QTest::newRow("DXF, callouts") << SampleDxfCallouts();
    QTest::newRow("EPS") << SampleEps();
}

void TDamagedFilesTest::Pictures()
{
    QFETCH(const QByteArray, sound);
    const auto read = [](const QByteArray& bytes) {
        QBuffer stream;
        stream.setData(bytes);
        stream.open(QIODevice::ReadOnly);
        // The result is ignored, since this call only has to survive the bytes. The stream isn't
        // rewound afterwards, so LoadFromStream has to cope with wherever it was left.
        ReadImageFileInfoFromStream(stream);
        TDrawingPicture picture;
        // Rendering runs only for what could be loaded. It is part of the reader so that damage
        // which passes the loader but upsets the painting shows up too.
        return picture.LoadFromStream(stream) && !picture.RenderPart({0, 0, 100, 50}, {30, 15}).isNull();
    };
    // 30 replaces the default of 200 rounds, but ORVANE_FUZZ_ROUNDS overrides both numbers.
    if (FindPictureFormat(sound) == TPictureFormat::Eps)
        Fuzz(sound, read, 30);  // each starts a program
    else
        Fuzz(sound, read);
}

void TDamagedFilesTest::Svg_data()
{
    QTest::addColumn<QByteArray>("sound");
    QTest::newRow("plain") << SampleSvg();
    // qCompress puts the length in four bytes before the zlib stream; without them a bare zlib
    // stream is left.
    QTest::newRow("packed") << qCompress(SampleSvg()).sliced(4);
}

void TDamagedFilesTest::Svg()
{
    QFETCH(const QByteArray, sound);
    Fuzz(sound, [](const QByteArray& bytes) {
        QString error;
        // The sound sample must hold an element with the id "callout", or the check that opens
        // Fuzz fails.
        const std::optional<TSvgPicture> picture = TSvgPicture::Load(bytes, error);
        return picture && !picture->RenderPart({{}, picture->Size()}, {60, 30}).isNull() &&
               picture->ElementBox("callout");
    });
}

void TDamagedFilesTest::SvgTexts()
{
    // A small text that still leads through many parsers: a style sheet with a comment and two
    // selectors, the font shorthand, chained transforms, a nested viewport, and lengths in per
    // cent, em and pt.
    const QByteArray sound =
        "<svg viewBox='0,0 90 90'><style>/* a */ g .n, #x {font: bold 9pt/2 'DejaVu Sans', serif}</style>"
        "<g transform='rotate(9 1 1) matrix(1 0 0 2 3 4)'><svg x='5%' width='4em' viewBox='1 1 9 9'>"
        "<text class='n' x='1' style='text-anchor:end;letter-spacing:1'> 1 <tspan y='2' dx='3' "
        "font-size='80%' baseline-shift='sub'>2 </tspan></text></svg></g></svg>";
    Fuzz(sound, [](const QByteArray& bytes) {
        QString error;
        const std::optional<TSvgDocument> document = TSvgDocument::Parse(bytes, error);
        // Unites the boxes of the texts after mapping each by its own matrix. If parsing fails,
        // the loop gets an empty list, the union stays empty and the reader reports a refusal.
        QRectF all;
        for (const TSvgElement& element :
             document ? document->GetElementsByTagName("*") : QList<TSvgElement>())
            if (const auto text = element.As<TSvgTextContentElement>(); text && !text->GetText().isEmpty())
                all |= text->GetCTM().mapRect(text->GetTextBounds());
        return !all.isEmpty();
    });
}

ORVANE_TEST(TDamagedFilesTest)
#include "damaged_files_test.moc"
