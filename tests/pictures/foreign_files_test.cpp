// Pictures that other people made: some from packages that we install, and so the same on every machine; or
// all below ORVANE_FOREIGN_PICTURES.
#include "foundation/files/checked_files.h"
#include "pictures/sample_pictures.h"
#include "pictures/svg/svg_elements.h"
#include "pictures/svg/svg_picture.h"
#include "support/test_runner.h"

#include <QImageReader>

namespace {

// Being set is enough, even to an empty text. The answer decides which folders are searched,
// whether files are left out and whether large ones are passed over.
bool HasOwnFolder() { return qEnvironmentVariableIsSet("ORVANE_FOREIGN_PICTURES"); }

void AddFiles(const QStringList& extensions)
{
    // The folders are walked once per run and the result is shared by both tests. Suffixes are
    // kept in small letters, so "PNG" is found under "png"; links are skipped, so a file isn't
    // listed again under another name.
    static const auto filesByExtension = [] {
        QMap<QString, QStringList> files;
        const QStringList folders = HasOwnFolder()
                                        ? QStringList(qEnvironmentVariable("ORVANE_FOREIGN_PICTURES"))
                                        : QStringList{"/usr/share/icons/breeze", "/usr/share/cmake-3.25"};
        for (const QString& folder : folders) {
            QDirIterator walk(folder, QDir::Files | QDir::NoSymLinks | QDir::Readable,
                              QDirIterator::Subdirectories);
            while (walk.hasNext()) {
                const QFileInfo file = walk.nextFileInfo();
                files[file.suffix().toLower()] += file.filePath();
            }
        }
        return files;
    }();
    QTest::addColumn<QString>("name");
    for (const QString& extension : extensions) {
        QStringList names = filesByExtension.value(extension);
        // A directory walk has no fixed order; sorting makes the choice below the same each time.
        names.sort();
        // Takes at most 25 installed files of a kind, spread over the list: 100 names give a step
        // of 1 + 100 / 25 = 5 and so 20 files. In one's own folder each file is taken.
        for (qsizetype i = 0; i < names.size(); i += HasOwnFolder() ? 1 : 1 + names.size() / 25) {
            if (HasOwnFolder() || QFileInfo(names[i]).size() < 200'000)
                QTest::newRow(qPrintable(names[i])) << names[i];
        }
    }
    if (std::ranges::none_of(extensions, [](const QString& kind) { return filesByExtension.contains(kind); }))
        QSKIP("There are no such files.");
}

int CountDifferentPixels(const QImage& first, const QImage& second)
{
    // Exceeds whatever limit a caller sets, and keeps the loops from reading outside the second
    // image.
    if (first.size() != second.size())
        return INT_MAX;
    int count = 0;
    // Counts only pixels whose greys are more than 32 levels apart, as two renderers smooth edges
    // differently.
    for (int y = 0; y < first.height(); ++y)
        for (int x = 0; x < first.width(); ++x)
            count += std::abs(qGray(first.pixel(x, y)) - qGray(second.pixel(x, y))) > 32;
    return count;
}

}  // namespace

class TForeignFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void PicturesComeThroughOurWriters_data()
    {
        AddFiles({"bmp", "gif", "ico", "jpg", "pcx", "png", "tif", "tiff"});
    }
    void PicturesComeThroughOurWriters();
    void DrawingsArePaintedOrRefusedWithAReason_data() { AddFiles({"svg", "svgz"}); }
    void DrawingsArePaintedOrRefusedWithAReason();
};

void TForeignFilesTest::PicturesComeThroughOurWriters()
{
    QFETCH(const QString, name);
    TDrawingPicture picture;
    if (!picture.LoadFromFile(name)) {
        // A refusal is accepted only if Qt fails as well. It looks at the content, so that a wrong
        // suffix isn't what makes it fail.
        QImageReader other(name);
        other.setDecideFormatFromContent(true);
        QVERIFY(other.read().isNull());
        QSKIP("Qt cannot read it either.");
    }
    // Both formats store pixels without loss, so the comparison can be exact.
    for (const TExportFormat format : {TExportFormat::TiffPackBits, TExportFormat::Pcx})
        QVERIFY(HaveSamePixels(ReadPicture(Exported(picture.Image(), format)).image, picture.Image()));
}

void TForeignFilesTest::DrawingsArePaintedOrRefusedWithAReason()
{
    QFETCH(const QString, name);
    QString error;
    const std::optional<TSvgPicture> picture = TSvgPicture::LoadFromFile(name, error);
    // Fitted into 200 x 200, but at least one pixel each way: a drawing of 1000 x 2 would
    // otherwise get a height of 0. For a refused drawing the size only fills in the command, since
    // the exit code is all that counts then.
    const QSize size = picture
                           ? picture->Size().scaled(200, 200, Qt::KeepAspectRatio).toSize().expandedTo({1, 1})
                           : QSize(9, 9);
    QProcess tool;
    // The white background leaves no clear pixels in the image to compare with.
    tool.start("rsvg-convert", {"-b", "white", "-w", QString::number(size.width()), "-h",
                                QString::number(size.height()), name});
    // Fails too if the tool isn't installed or takes longer than Qt's 30 seconds.
    QVERIFY(tool.waitForFinished());
    // Both must agree on which drawings can be read at all.
    QCOMPARE(picture.has_value(), tool.exitCode() == 0);
    if (!picture) {
        QVERIFY(!error.isEmpty());
        return;
    }
    const QImage expected = QImage::fromData(tool.readAll(), "png");
    QCOMPARE_LE(CountDifferentPixels(picture->RenderPart({{}, picture->Size()}, size), expected), 40);

    // A hotspot would lie on each of its texts.
    TSvgDocument document = TSvgDocument::Parse(TSourceFile(name).readAll(), error).value();
    // Lengths in per cent depend on the viewport, so the texts are measured at the size that
    // ElementBox works with.
    document.SetViewportSize(picture->Size());
    for (const TSvgElement& text : document.GetElementsByTagName("text")) {
        const QRectF measured = text.GetCTM().mapRect(TSvgTextContentElement{text}.GetTextBounds());
        // Texts for which nothing was painted are passed over. For the rest the centre of the
        // measured box has to lie in the painted one; the edges may differ.
        if (const std::optional<QRectF> painted = picture->ElementBox(text.GetAttribute("id"));
            painted && !painted->isEmpty())
            QVERIFY2(painted->contains(measured.center()),
                     qPrintable(text.GetAttribute("id") + QDebug::toString(QList{measured, *painted})));
    }
}

ORVANE_TEST(TForeignFilesTest)
#include "foreign_files_test.moc"
