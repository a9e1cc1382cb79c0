/*
 * Checks what can be told of a picture from its first bytes, without decoding it. Most rows are
 * bare signatures, while the TIFF rows are real files from libtiff, because their compression,
 * byte order and depth stand in tags. A last test reads tags from a directory built by hand, with
 * entries that a writer wouldn't produce. What isn't recognised gives a default TImageFileInfo,
 * not an error.
 */
#include "pictures/image_file_info.h"

#include "pictures/sample_pictures.h"
#include "support/test_runner.h"

#include <tiffio.h>

class TImageFileInfoTest : public QObject
{
    Q_OBJECT

private slots:
    void TellsTheKindByTheFirstBytes_data();
    void TellsTheKindByTheFirstBytes();
    void ReadsTagsOfShortAndLongNumbers();
};

void TImageFileInfoTest::TellsTheKindByTheFirstBytes_data()
{
    using enum TPictureFormat;
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<TImageFileInfo>("info");
    const auto row = [](const char* name, const QByteArray& bytes, const TImageFileInfo& info) {
        QTest::newRow(name) << bytes << info;
    };
    row("empty", "", {});
    row("BMP", "BM", {Bmp});
    row("GIF", "GIF89a", {Gif});
    row("PCX", MakePcx(4, 1), {Pcx});
    row("icon", QByteArray::fromHex("00000100"), {Icon});
    row("PNG", "\x89PNG\r\n\x1A\n", {Png});
    // The signature counts only when all eight bytes are there.
    row("half a PNG signature", "\x89PNG", {});
    // The fourth byte is the JPEG marker, the two dots stand for the length of the segment, and
    // the name follows at offset 6. Marker and name must fit together: FF DB with JFIF behind it
    // is refused below.
    row("JFIF", "\xFF\xD8\xFF\xE0..JFIF", {Jpeg, TJpegKind::Jfif});
    row("Exif", "\xFF\xD8\xFF\xE1..Exif", {Jpeg, TJpegKind::Exif});
    row("IPTC", "\xFF\xD8\xFF\xED..Photoshop 3.0", {Jpeg, TJpegKind::Iptc});
    row("Adobe", "\xFF\xD8\xFF\xEE..Adobe", {Jpeg, TJpegKind::Adobe});
    row("JPEG without such a header", "\xFF\xD8\xFF\xDB..JFIF", {});
    const QImage scan = SampleImage(QImage::Format_Mono);
    // The flag is true for little-endian files, so the rows written with "wb" expect false. The
    // last number is the bits of one sample, which makes it 8 and not 24 for colour.
    row("group 4", MakeTiff(scan, {COMPRESSION_CCITTFAX4}), {Tiff, {}, TTiffCompression::Group4, true, 1});
    row("Huffman, big-endian", MakeTiff(scan, {COMPRESSION_CCITTRLE, "wb"}),
        {Tiff, {}, TTiffCompression::Group3, false, 1});
    row("LZW, three samples", MakeTiff(SampleImage(QImage::Format_RGB32), {COMPRESSION_LZW, "wb"}),
        {Tiff, {}, TTiffCompression::Lzw, false, 8});
    row("Deflate", MakeTiff(scan, {COMPRESSION_ADOBE_DEFLATE}), {Tiff, {}, TTiffCompression::Other, true, 1});
}

void TImageFileInfoTest::TellsTheKindByTheFirstBytes()
{
    QFETCH(QByteArray, bytes);
    QFETCH(const TImageFileInfo, info);
    QBuffer stream(&bytes);
    stream.open(QIODevice::ReadOnly);
    // Leaves the stream at its end, so the reader has to go back to the start itself.
    stream.readAll();
    QCOMPARE(ReadImageFileInfoFromStream(stream), info);
}

void TImageFileInfoTest::ReadsTagsOfShortAndLongNumbers()
{
    // Big-endian, with the directory at offset 8. It announces six entries but holds five, so
    // looking for tag 6 runs into the end of the data.
    QByteArray bytes = QByteArray::fromHex("4d4d002a 00000008 0006"
                                           "0001 0004 00000001 00020007"  // a long number
                                           "0002 0004 00000002 00000004"  // two of them, elsewhere
                                           "0003 0003 00000004 00000002"  // four short ones
                                           "0004 0001 00000001 09090909"  // a byte
                                           "0005 0003 00000003 fffffff0");
    QBuffer stream(&bytes);
    stream.open(QIODevice::ReadOnly);
    QList<int> values;
    for (int tag = 1; tag <= 6; ++tag)
        values += ReadTiffTag(stream, tag);
    // Of 0x00020007 only the lower 16 bits are returned, hence 7. Tag 2 points to offset 4, where
    // the header holds 8. The four short numbers, the byte and the offset beyond the end all give
    // 0.
    QCOMPARE(values, QList({7, 8, 0, 0, 0, 0}));
    QCOMPARE(ReadImageFileInfo("missing.png"), TImageFileInfo());
}

ORVANE_TEST(TImageFileInfoTest)
#include "image_file_info_test.moc"
