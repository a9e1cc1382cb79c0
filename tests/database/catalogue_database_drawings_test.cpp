/*
 * Follows drawings from a file through ImportDrawingFile into the blob of a POOL row and back
 * through ReadPoolImage. On the way a picture may be kept, converted, turned upright or refused,
 * and a refused one must leave the old drawing untouched. Hotspots decide about turning, whether
 * they come from a .sen file beside the picture or from LINKS rows, because their coordinates fit
 * the picture as it is stored. Further cases cover icons, the export of hotspots and the settings
 * for 3D models.
 */
#include "database/records/drawing_import.h"
#include "database/records/pool_records.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "pictures/hotspot_files.h"
#include "pictures/picture_codecs.h"
#include "pictures/svg/svg_files.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TDrawingPoolTest : public QObject
{
    Q_OBJECT

private slots:
    void ConvertsWhatViewsReadBadly_data();
    void ConvertsWhatViewsReadBadly();
    void TurnsPhotosButNotUnderHotspots();
    void KeepsTheOldDrawing();
    void PreparesSvgDrawings();
    void KeepsStampsInImportMode();
    void StoresIcons();
    void ExportsHotspots();
    void ReadsSettingsFor3D();
};

namespace {

// A database with the one drawing D1. Each Import writes to the same row, so a case can import
// several files in turn and see which one is stored; the messages of all these calls add up.
struct TOneDrawing : TTestDatabase
{
    // The import fills a row that is already there and fails without one.
    TOneDrawing() { dbs.InsertRecord(POOL, MakeRecord({{POOL::P_IMAGES, "D1"}})); }

    bool Import(const QString& name, const QByteArray& bytes)
    {
        WriteTextToFile(folder.filePath(name), bytes);
        return ImportDrawingFile(dbs, {"D1"}, folder.filePath(name), &messages);
    }
    // No picture and an empty one look the same here: both give an empty array.
    QByteArray Stored() { return dbs.ReadPoolImage({"D1"}).value_or(QByteArray()); }
    // Reads the first row, which is D1 as long as a case adds no other.
    QString Field(const QString& name) { return dbs.ReadAllRecords(POOL).GetRecord(0).GetValue(name); }

    QStringList messages;
};

// Twice as wide as high, so that a quarter turn shows in the size. The dot is black for a mono
// picture, as that depth holds only two colours.
QByteArray MakePicture(TExportFormat format, QImage::Format depth = QImage::Format_RGB32)
{
    QImage image(16, 8, QImage::Format_RGB32);
    image.fill(Qt::white);
    image.setPixelColor(3, 3, depth == QImage::Format_Mono ? Qt::black : Qt::red);
    return WritePicture({image.convertToFormat(depth)}, format);
}

}  // namespace

void TDrawingPoolTest::ConvertsWhatViewsReadBadly_data()
{
    QTest::addColumn<QByteArray>("bytes");
    // None means that the bytes are stored exactly as they came.
    QTest::addColumn<TPictureFormat>("convertedTo");
    using enum TExportFormat;
    QTest::newRow("BMP") << MakePicture(Bmp) << TPictureFormat::Png;
    QTest::newRow("PCX") << MakePicture(Pcx) << TPictureFormat::Png;
    QTest::newRow("GIF") << MakePicture(Gif) << TPictureFormat::Png;
    QTest::newRow("TIFF") << MakePicture(Tiff) << TPictureFormat::Png;
    // A mono TIFF stays a TIFF and is only packed anew, while the coloured one above becomes a
    // PNG.
    QTest::newRow("scan") << MakePicture(TiffPackBits, QImage::Format_Mono) << TPictureFormat::Tiff;
    // The segment goes in behind the first two bytes of the JPEG. The length of 10 is given
    // because the literal contains zero bytes, and the literal is split because the E of "Exif"
    // would otherwise be read as part of the hexadecimal escape.
    QTest::newRow("EXIF") << MakePicture(Jpeg).insert(2, QByteArray("\xFF\xE1\0\x08"
                                                                    "Exif\0\0",
                                                                    10))
                          << TPictureFormat::Jpeg;
    QTest::newRow("JFIF") << MakePicture(Jpeg) << TPictureFormat::None;
    QTest::newRow("PNG") << MakePicture(Png) << TPictureFormat::None;
    QTest::newRow("group 4") << MakePicture(TiffGroup4, QImage::Format_Mono) << TPictureFormat::None;
    // Read as a TIFF file, its bytes would say that it is packed by LZW.
    QTest::newRow("EPS") << QByteArray::fromHex("c5d0d3c6 08000000 0100 0301 0300 01000000 05000000")
                         << TPictureFormat::None;
    QTest::newRow("DXF") << QByteArray("0\nSECTION\n") << TPictureFormat::None;
}

void TDrawingPoolTest::ConvertsWhatViewsReadBadly()
{
    QFETCH(QByteArray, bytes);
    QFETCH(TPictureFormat, convertedTo);
    TOneDrawing pool;
    // Listed before and after the import, which must leave no temporary file behind.
    const QStringList temporaryFiles = ListFolder(GetWritableTempDir(), {});
    // The extension .pic says nothing about the format, so it has to be found from the bytes.
    QVERIFY(pool.Import("drawing.pic", bytes));
    QCOMPARE(ListFolder(GetWritableTempDir(), {}), temporaryFiles);
    QVERIFY(QFile::exists(pool.folder.filePath("drawing.pic")));
    QCOMPARE(pool.Field(POOL::P_IMGTYPE), "");
    // Of all conversions only that of a JPEG is reported, with the key of the drawing in brackets.
    QCOMPARE(pool.messages,
             convertedTo == TPictureFormat::Jpeg
                 ? QStringList(TranslateText("!!JPEG mit EXIF-Header wird gewandelt") + " (D1/)")
                 : QStringList());
    // Works in both directions: the bytes must be equal without a conversion and must differ with
    // one.
    QCOMPARE(pool.Stored() == bytes, convertedTo == TPictureFormat::None);
    if (convertedTo != TPictureFormat::None) {
        QCOMPARE(FindPictureFormat(pool.Stored()), convertedTo);
        QCOMPARE(ReadPicture(pool.Stored()).image.size(), QSize(16, 8));
    }
}

void TDrawingPoolTest::TurnsPhotosButNotUnderHotspots()
{
    const QSize stored(16, 8);
    const QSize turned(8, 16);
    // The inserted segment says that the photo lies on its side; turned by 90 degrees, 16 by 8
    // becomes 8 by 16.
    const QByteArray photo = MakePicture(TExportFormat::Jpeg)
                                 .insert(2, QByteArray::fromHex("ffe1 0022 457869660000 49492a00 08000000 "
                                                                "0100 1201 0300 01000000 06000000 00000000"));
    TOneDrawing pool;
    const auto size = [&] { return ReadPicture(pool.Stored()).image.size(); };
    QVERIFY(pool.Import("photo.jpg", photo));
    QCOMPARE(size(), turned);
    // With hotspots beside the photo the import must leave it lying, or their coordinates would
    // miss their places.
    WriteTextToFile(pool.folder.filePath("photo.sen"), "00010000200030000400TA1\r\n");
    QVERIFY(pool.Import("photo.jpg", photo));
    QCOMPARE(size(), stored);

    pool.dbs.WriteBlob(POOL, {{POOL::P_IMAGES, "D1"}}, POOL::P_DATA, photo);  // as other programs do
    // WriteBlob goes past the import, so the photo is stored lying and ReadPoolImage turns it.
    QCOMPARE(size(), turned);
    // From here on a LINKS row refers to D1, so reading no longer turns the picture.
    pool.dbs.InsertRecord(LINKS, MakeRecord({{LINKS::L_IMAGES, "D1"}}));
    QCOMPARE(size(), stored);
    int turnToUpright = 0;
    // Asked for the angle, ReadPoolImage leaves the turn to its caller: 90 degrees.
    QVERIFY(pool.dbs.ReadPoolImage({"D1"}, &turnToUpright));
    QCOMPARE(turnToUpright, 90);

    // Both byte strings are 10 long, so the exchange moves nothing else in the file.
    QByteArray scan = MakePicture(TExportFormat::TiffGroup4, QImage::Format_Mono);
    scan.replace(QByteArray::fromHex("1501 0300 01000000 0100"),   // one sample, as without this entry
                 QByteArray::fromHex("1201 0300 01000000 0600"));  // lies on its side
    pool.dbs.WriteBlob(POOL, {{POOL::P_IMAGES, "D1"}}, POOL::P_DATA, scan);
    QCOMPARE(size(), stored);
    pool.dbs.DeleteRecords(LINKS, {{LINKS::L_IMAGES, "D1"}});
    QCOMPARE(size(), turned);

    // Without this file only the LINKS rows decide in the loop below.
    QVERIFY(QFile::remove(pool.folder.filePath("photo.sen")));
    // The pass without hotspots has to come first, since the row added in the second one stays.
    for (const bool hasHotspots : {false, true}) {
        if (hasHotspots)
            pool.dbs.InsertRecord(LINKS, MakeRecord({{LINKS::L_IMAGES, "D1"}}));
        TPoolZeichnung drawing;
        drawing.LoadByKeys(pool.dbs, {"D1", ""});
        // The same rule must hold when a drawing record stores an attached file instead of
        // ImportDrawingFile.
        drawing.SetAttachedFile(pool.folder.filePath("photo.jpg"), false);
        drawing.UpdateInDataBase(pool.dbs);
        QCOMPARE(size(), hasHotspots ? stored : turned);
    }
}

void TDrawingPoolTest::KeepsTheOldDrawing()
{
    const TEngineSpy spy;
    TOneDrawing pool;
    // This is the drawing that has to survive the failures below; its extension is kept in
    // P_IMGTYPE in capitals as written.
    QVERIFY(pool.Import("old.JT", "old"));
    // A directory with one entry: the compression is 5.
    QVERIFY(
        !pool.Import("lzw.tif", QByteArray::fromHex("49492a00 08000000 0100 0301 0300 01000000 05000000")));
    QVERIFY(pool.messages.at(0).contains("LZW"));
    QVERIFY(!pool.Import("plan.pdf", "%PDF-1.7"));
    QVERIFY(!pool.Import("damaged.gif", "GIF89a"));
    QVERIFY(!pool.Import("damaged.svg", "<?xml version='1.0'?><svg"));
    // One byte more than the largest blob that the spy lets the engine take.
    QVERIFY(!pool.Import("long.xv2", QByteArray(spy.maxBlobSize + 1, 'x')));
    QVERIFY(!ImportDrawingFile(pool.dbs, {"D1"}, pool.folder.filePath("missing.tif"), &pool.messages));
    // The file is good this time, but no POOL row has this key.
    QVERIFY(!ImportDrawingFile(pool.dbs, {"no row"}, pool.folder.filePath("old.JT"), &pool.messages));
    // Seven refused imports, one message each; neither the blob nor the type has changed.
    QCOMPARE(pool.messages.size(), 7);
    QCOMPARE(pool.Stored(), "old");
    QCOMPARE(pool.Field(POOL::P_IMGTYPE), "JT");
}

void TDrawingPoolTest::PreparesSvgDrawings()
{
    TOneDrawing pool;
    QVERIFY(pool.Import("plan.svg", "<?xml version='1.0'?><svg id='plan' onload='run()'/>"));
    QCOMPARE(pool.Field(POOL::P_IMGTYPE), "svg");
    // The drawing is stored packed, so it has to be unpacked before its text can be searched.
    const QByteArray svg = UnpackSvg(pool.Stored()).value_or(QByteArray());
    // The id survives the import, the script in the onload attribute does not.
    QVERIFY(svg.contains("plan") && !svg.contains("run()"));
}

void TDrawingPoolTest::KeepsStampsInImportMode()
{
    TOneDrawing pool;
    pool.dbs.ImportMode = true;
    pool.dbs.UpdateRecord(POOL, {{POOL::P_IMAGES, "D1"}}, MakeRecord({{POOL::T_STAMP, "old"}}));
    QVERIFY(pool.Import("model.jt", "model"));
    // Joined, the two fields give "old" when the stamp was kept and the type was not filled in,
    // although the file ends in .jt.
    QCOMPARE(pool.Field(POOL::T_STAMP) + pool.Field(POOL::P_IMGTYPE), "old");
    pool.dbs.ImportMode = false;
    // The same import outside import mode sets a new stamp.
    QVERIFY(pool.Import("model.jt", "model"));
    QVERIFY(pool.Field(POOL::T_STAMP) != "old");
}

void TDrawingPoolTest::StoresIcons()
{
    TTestDatabase database;
    const QString source = database.folder.filePath("source");
    const QString target = database.folder.filePath("target");
    WriteTextToFile(source, "icon");
    // Without an ICONS row there is nothing to save, which is reported by false and not by an
    // exception.
    QVERIFY(!database.dbs.SaveIconToFile("tool", target));
    database.dbs.InsertRecord(ICONS, MakeRecord({{ICONS::I_ICON, "tool"}}));
    QVERIFY(database.dbs.ImportIcon("tool", source));
    QVERIFY(database.dbs.SaveIconToFile("tool", target));
    QCOMPARE(TSourceFile(target).readAll(), "icon");
}

void TDrawingPoolTest::ExportsHotspots()
{
    TTestDatabase database;
    // The text is also the running number, so each hotspot needs a text of its own.
    const auto add = [&](const QString& kind, const QString& text, const QString& left) {
        database.dbs.InsertRecord(LINKS, MakeRecord({{LINKS::L_IMAGES, "D1"},
                                                     {LINKS::L_LFDNR, text},
                                                     {LINKS::L_ART, kind},
                                                     {LINKS::L_TEXT, text},
                                                     {LINKS::L_KOORD_L, left},
                                                     {LINKS::L_KOORD_O, "20"},
                                                     {LINKS::L_KOORD_R, "300"},
                                                     {LINKS::L_KOORD_U, "400"}}));
    };
    const QString file = database.folder.filePath("drawing.SEN");
    database.dbs.ExportImageLinks({"D1"}, file);
    // A drawing without hotspots still gets its file, an empty one.
    QCOMPARE(GetFileSize64(file), 0);

    add("T", "A1", "10");
    add("", "Ü2", "99999");
    // Each line has left, top, right and bottom with five digits each, then the kind and the text:
    // 10, 20, 300 and 400 give 00010000200030000400. An empty kind is written as a blank to keep
    // the columns, and "Ü" takes one byte. The literal is split so that the 2 is not read as part
    // of the escape.
    const QByteArray expected = "00010000200030000400TA1\r\n99999000200030000400 \xDC"
                                "2\r\n";
    database.dbs.ExportImageLinks({"D1"}, file);
    QCOMPARE(TSourceFile(file).readAll(), expected);
    THotSpotLinksArray links;
    ReadSenFile(file, links);
    // Read back, the blank is an empty kind again, so kind and text together give just the text.
    QCOMPARE(links.GetArt(1) + links.GetText(1), "Ü2");

    // None of these fits into five digits: the first two have six characters, the last is no
    // number. The exception must leave the file of the earlier export whole.
    for (const QString& left : QStringList{"100000", "-10000", "x"}) {
        database.dbs.UpdateRecord(LINKS, {{LINKS::L_TEXT, "A1"}}, MakeRecord({{LINKS::L_KOORD_L, left}}));
        QVERIFY_THROWS_EXCEPTION(NqException, database.dbs.ExportImageLinks({"D1"}, file));
        QCOMPARE(TSourceFile(file).readAll(), expected);
    }
    // The row A1 still has "x" as its left edge from the loop, so the export would throw if it
    // wrote the LINKS rows of an SVG drawing.
    database.dbs.InsertRecord(POOL, MakeRecord({{POOL::P_IMAGES, "D1"}, {POOL::P_IMGTYPE, "svg"}}));
    database.dbs.ExportImageLinks({"D1"}, file);  // it holds them itself
}

void TDrawingPoolTest::ReadsSettingsFor3D()
{
    TTestDatabase database;
    TArvConfig& config = database.config;
    const QString xvl = "DATABASE\\IMAGES\\XVL\\";
    config.WriteString(xvl + "LinkField\\Key", "Position");
    config.WriteInteger(xvl + "RegEx\\Group", 2);
    // Key and group are in the configuration but not switched on, so the defaults hold: no key,
    // group 0, level 1.
    TLinkSource source = ReadXvlLinkFieldSettings(config);
    QVERIFY(source.key.isEmpty() && source.regExGroup == 0 && source.importLevel == 1);

    // The type makes the key count and the attribute Active makes the group count.
    config.WriteAttribute(xvl + "LinkField", "Typ", "CustomProp");
    config.WriteAttributeBool(xvl + "RegEx", "Active", true);
    source = ReadXvlLinkFieldSettings(config);
    QVERIFY(source.key == "Position" && source.regExGroup == 2);

    // Stored encrypted, the name has to come out readable under the property name of the viewer.
    config.WriteEncryptedString("VIEWER\\XVLViewer\\Security\\AccessControl\\User", "anna", 1);
    TMapStrToStr properties;
    ReadXvlSecuritySettings(config, properties);
    QCOMPARE(properties.GetValueDefault("AccessControlUser", {}), "anna");
}

ORVANE_TEST(TDrawingPoolTest)
#include "catalogue_database_drawings_test.moc"
