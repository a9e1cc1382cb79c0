/*
 * Checks how picture files are imported, made transparent, resized and kept as icons. The tests
 * write their input into a temporary folder, run one function on it and load the resulting file
 * again to look at its size, format and pixels. Most inputs come from RedOnWhite, whose white
 * corner and red middle are what HasClearCorner relies on.
 */
#include "fields/picture_files.h"

#include "fields/fields_keys.h"
#include "fields/gif_transparency.h"
#include "fields/icon_containers.h"
#include "fields/picture_import.h"
#include "fields_catalogue.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "interface/style/named_pictures.h"
#include "pictures/picture_codecs.h"
#include "support/test_runner.h"

#include <QPainter>

class TPictureFilesTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs before each test and each data row. Replacing the folder deletes the previous one, so
    // no file of an earlier row can be mistaken for a result.
    void init() { m_folder.emplace(); }
    void ImportsPictures_data();
    void ImportsPictures();
    void TellsWhyAnImportFailed();
    void ReplacesAnOlderPictureOfTheName();
    void SetsAndRemovesTransparency_data();
    void SetsAndRemovesTransparency();
    void SurvivesDamagedGifFiles();
    void ResizesIntoTheSameFormat();
    void KeepsIconsOfFilesAndNames();
    void LoadsTheCataloguesIcons();

private:
    // Writes the bytes under the name and returns the full path. A name used twice in one test
    // overwrites the first file.
    QString File(const QString& name, const QByteArray& bytes)
    {
        WriteTextToFile(m_folder->filePath(name), bytes);
        return m_folder->filePath(name);
    }
    TPictureTarget Target() const { return {m_folder->filePath("out"), "icon"}; }

    std::optional<QTemporaryDir> m_folder;
};

// The red block has half the width and height and starts at a quarter of each: for 200 × 50 it is
// 100 × 25 at (50, 12). The corner therefore stays white and the centre is red.
static QByteArray RedOnWhite(QSize size, TExportFormat format)
{
    QImage picture = MakePicture(size, Qt::white);
    // The temporary painter ends with this statement, so the picture is no longer being painted on
    // when it is written.
    QPainter(&picture).fillRect(QRect(QPoint(), size / 2).translated(size.width() / 4, size.height() / 4),
                                Qt::red);
    return WritePicture({picture}, format);
}

// Whether the corner is left out, for a picture whose middle shows.
static bool HasClearCorner(const QString& fileName)
{
    const QImage shown = LoadPictureFile(fileName).ShownImage();
    return shown.pixelColor(0, 0).alpha() == 0 && shown.pixelColor(shown.rect().center()).alpha() == 255;
}

void TPictureFilesTest::ImportsPictures_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<TImportOptions>("options");
    QTest::addColumn<QString>("format");
    QTest::addColumn<QSize>("size");
    QTest::addColumn<bool>("isClear");
    const auto add = [](const char* name, const QByteArray& bytes, TImportOptions options,
                        const QString& format, QSize size, bool isClear) {
        QTest::newRow(name) << bytes << options << format << size << isClear;
    };
    using enum TExportFormat;
    // Choosing the first pixel's own palette index makes the white background the transparent
    // colour.
    const QByteArray clearGif =
        SetGifTransparency(RedOnWhite({200, 50}, Gif), [](quint8 first) { return first; });
    // The icon size limits each side to 64 by itself and does not keep the ratio: 200 × 50 becomes
    // 64 × 50.
    add("icon size", RedOnWhite({200, 50}, Bmp), {.iconSize = true}, "png", {64, 50}, true);
    add("shrunk", RedOnWhite({200, 50}, Pcx), {.preShrink = true}, "png", {16, 16}, true);
    add("opaque", RedOnWhite({20, 20}, Tiff), {.transparent = false}, "png", {20, 20}, false);
    // The width is cut down to 1300 even without options, while the height of 800 stays.
    add("scan", RedOnWhite({2000, 800}, TiffGroup4), {}, "png", {1300, 800}, true);
    add("small scan", RedOnWhite({20, 20}, TiffGroup4), {}, "png", {20, 20}, true);
    add("photo", RedOnWhite({100, 100}, Jpeg), {.iconSize = true}, "jpg", {64, 64}, false);
    // Turns the JFIF header into that of an Exif file: the fourth byte changes from the APP0
    // marker E0 to APP1, E1, and the name follows. The bytes must still be recognised as a JPEG.
    add("camera's photo", RedOnWhite({20, 20}, Jpeg).replace(3, 1, "\xE1").replace("JFIF", "Exif"), {}, "jpg",
        {20, 20}, false);
    // Transparency is not forced on a PNG file: with the same default options that clear the
    // corner of the small scan, this one stays opaque.
    add("opaque png", RedOnWhite({20, 20}, Png), {}, "png", {20, 20}, false);
    add("transparent gif", clearGif, {.iconSize = true}, "gif", {64, 50}, true);
    add("windows icon", BytesOf(MakePicture({32, 32}, Qt::red, Qt::transparent), "ico"), {}, "png", {32, 32},
        true);
}

void TPictureFilesTest::ImportsPictures()
{
    QFETCH(QByteArray, bytes);
    QFETCH(TImportOptions, options);
    QFETCH(QString, format);
    // The extension of the input is taken from its bytes, so every row arrives under a fitting
    // name. The result must lie in the target folder, with the extension of the format that was
    // really written.
    const QString result =
        ImportPicture(File("in." + GetPictureStreamExtension(bytes), bytes), Target(), options);
    QCOMPARE(result, m_folder->filePath("out/icon." + format));
    QCOMPARE(GetPictureFileExtension(result), format);
    QTEST(LoadPictureFile(result).image.size(), "size");
    QTEST(HasClearCorner(result), "isClear");
}

void TPictureFilesTest::TellsWhyAnImportFailed()
{
    const QByteArray png = RedOnWhite({8, 8}, TExportFormat::Png);
    QStringList messages;
    // All three calls append to the same list, so the messages are checked by their position: a
    // missing file, a file cut off after 40 bytes, and a good file whose target name leads out of
    // the folder.
    QCOMPARE(ImportPicture(m_folder->filePath("none.png"), Target(), {}, &messages), "");
    QCOMPARE(ImportPicture(File("cut.png", png.left(40)), Target(), {}, &messages), "");
    QCOMPARE(ImportPicture(File("good.png", png), {Target().folder, "..\\outside"}, {}, &messages), "");
    QCOMPARE(messages.size(), 3);
    QVERIFY(messages[0].contains("none.png nicht finden"));
    QVERIFY(messages[1].contains("cut.png) konnte nicht importiert"));
    // Only the two inputs may lie here; a file written to the parent of the target folder would
    // show up in this list.
    QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files), QStringList({"cut.png", "good.png"}));
}

void TPictureFilesTest::ReplacesAnOlderPictureOfTheName()
{
    const QByteArray newer = RedOnWhite({9, 9}, TExportFormat::Png);
    const QString result =
        ConvertToWebPicture(File("a.png", RedOnWhite({8, 8}, TExportFormat::Png)), Target(), true);
    // The second picture takes over the path of the first. The third call has the same file as
    // source and target, and must neither empty nor change it.
    QCOMPARE(ConvertToWebPicture(File("b.png", newer), Target(), true), result);
    QCOMPARE(ConvertToWebPicture(result, Target(), true), result);
    QCOMPARE(TSourceFile(result).readAll(), newer);
}

void TPictureFilesTest::SetsAndRemovesTransparency_data()
{
    QTest::addColumn<QByteArray>("bytes");
    const QByteArray png = RedOnWhite({8, 8}, TExportFormat::Png);
    QTest::newRow("gif") << RedOnWhite({8, 8}, TExportFormat::Gif);
    QTest::newRow("png") << png;
    // Stores the same picture with a colour table, since transparency in a palette PNG is kept
    // differently from that in a true colour one.
    QTest::newRow("palette") << BytesOf(QImage::fromData(png).convertToFormat(QImage::Format_Indexed8),
                                        "png");
}

void TPictureFilesTest::SetsAndRemovesTransparency()
{
    QFETCH(QByteArray, bytes);
    // The name has no extension, so the format can only be told from the content.
    const QString source = File("in", bytes);
    QVERIFY(!HasTransparency(source));
    const QString clear = MakeWebPictureTransparent(source, Target(), true);
    QVERIFY(HasClearCorner(clear));
    QVERIFY(HasTransparency(clear));
    QVERIFY(GetTransparentColorOfFile(clear));

    // Source and target are the same file here: transparency is taken back in place, and the
    // pixels must be those of the source again. Both are converted to ARGB32 because QImage also
    // compares the formats.
    QCOMPARE(MakeWebPictureTransparent(clear, Target(), false), clear);
    QCOMPARE(LoadPictureFile(clear).image.convertToFormat(QImage::Format_ARGB32),
             LoadPictureFile(source).image.convertToFormat(QImage::Format_ARGB32));
}

void TPictureFilesTest::SurvivesDamagedGifFiles()
{
    const auto first = [](quint8 pixel) { return pixel; };
    const QByteArray gif = SetGifTransparency(RedOnWhite({8, 8}, TExportFormat::Gif), first);
    // Setting the same transparent colour again changes no byte, whereas a file without its last
    // four bytes gives an empty result.
    QCOMPARE(SetGifTransparency(gif, first), gif);
    QCOMPARE(SetGifTransparency(gif.chopped(4), first), QByteArray());
    // Tries every shorter length and, at every position, four bytes that matter to a GIF reader:
    // 0, the extension introducer 21, the image separator 2C and FF. The results are ignored; the
    // test passes if each call returns.
    for (qsizetype i = 0; i < gif.size(); ++i) {
        SetGifTransparency(gif.left(i), first);
        // Each round damages a fresh copy, so the errors do not add up. The length is passed
        // because a zero byte would otherwise end the text.
        for (const char byte : {'\0', '\x21', '\x2C', '\xFF'})
            SetGifTransparency(QByteArray(gif).replace(i, 1, &byte, 1), first);
    }
}

void TPictureFilesTest::ResizesIntoTheSameFormat()
{
    const QString source = File("in", RedOnWhite({32, 8}, TExportFormat::Bmp));
    const QString target = m_folder->filePath("resized");
    // A picture of 32 × 8 already fits into 32 × 32, so the call succeeds without writing a file.
    QVERIFY(ConvertPictureFile(source, target, {32, 32}, true));
    QVERIFY(!SafeFileExists(target));
    // With true the ratio is kept, which gives 16 × 8; with false the picture is stretched to the
    // full 16 × 16.
    QVERIFY(ConvertPictureFile(source, target, {16, 16}, true));
    QCOMPARE(LoadPictureFile(target).image.size(), QSize(16, 8));
    QVERIFY(ConvertPictureFile(source, target, {16, 16}, false));
    QCOMPARE(LoadPictureFile(target).image.size(), QSize(16, 16));
    QCOMPARE(GetPictureFileExtension(target), "bmp");
    QVERIFY(!ConvertPictureFile(File("text", "no picture"), target, {16, 16}, false));
}

void TPictureFilesTest::KeepsIconsOfFilesAndNames()
{
    const QString wide = File("wide.bmp", RedOnWhite({32, 16}, TExportFormat::Bmp));
    const QString large = File("large.png", RedOnWhite({32, 32}, TExportFormat::Png));
    QCOMPARE(MaxPictureHeight({"ImgBauteil", large, "none"}), 32);

    TIconContainerImgList images;
    // The image list refuses the picture of 32 × 32 with -1, but takes the one of 32 × 16 and
    // gives it back as 16 × 16.
    QCOMPARE(images.AddPicture(large, true), -1);
    QCOMPARE(images.GetImage(images.AddPicture(wide, true)).size(), QSize(16, 16));

    TIconContainerBmpList bitmaps;
    // Two entries remain of four names: the unknown one is left out and the repeated file counts
    // once.
    bitmaps.AddPictures({wide, "none", "ImgBauteil", wide});
    QCOMPARE(bitmaps.Count(), 2);
    QCOMPARE(bitmaps.MaxWidth(), 32);
    // From here on the pictures must come from the list, since the file is gone. The same entry
    // serves both the transparent and the opaque drawing.
    QFile::remove(wide);
    QCOMPARE(bitmaps.DrawPicture(wide, true).ShownImage().pixelColor(0, 0).alpha(), 0);
    QCOMPARE(bitmaps.DrawPicture(wide, false).ShownImage().pixelColor(0, 0), Qt::white);
    // Dropping the files moves the named picture up to index 0, and the deleted file can no longer
    // be read.
    bitmaps.RemoveFileEntries();
    QCOMPARE(bitmaps.IndexOfName("ImgBauteil"), 0);
    QVERIFY(bitmaps.PictureToGraphic(wide, true).isNull());
}

void TPictureFilesTest::LoadsTheCataloguesIcons()
{
    const auto shown = [](const QString& name) { return GetNamedGraphic(name).toImage(); };
    TArvConfig config;
    config.OpenProjectFile(m_folder->filePath("Arv.nqk"));
    config.WriteString(keys::DefaultAssemblyIcon, "imgUsage");
    config.WritePath(keys::DefaultPartIcon, File("part.bmp", RedOnWhite({16, 16}, TExportFormat::Bmp)));
    config.WriteAttributeBool(keys::DefaultPartIcon, "IsStandard", false);
    config.WriteAttributeBool(keys::DefaultPartIcon, "IsTransparent", false);
    LoadDefaultIcons(config);
    QCOMPARE(shown("ImgBaugruppeUser"), shown("imgUsage"));
    QCOMPARE(shown("ImgBauteilUser").pixelColor(0, 0), Qt::white);

    config.WriteString(keys::DefaultAssemblyIcon, "");
    // Overwrites the configured picture with bytes that are none. The second load must then put
    // the standard picture back instead of keeping the white one from the first.
    File("part.bmp", "damaged");
    LoadDefaultIcons(config);
    QCOMPARE(shown("ImgBaugruppeUser"), shown("ImgBaugruppe"));
    QCOMPARE(shown("ImgBauteilUser"), shown("ImgBauteil"));
}

ORVANE_TEST(TPictureFilesTest)
#include "picture_files_test.moc"
