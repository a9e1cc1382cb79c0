// Pictures that other people made: some of each kind from /usr/share, or all below ORVANE_FOREIGN_PICTURES.
#include "pictures/sample_pictures.h"
#include "pictures/svg_picture.h"
#include "support/test_runner.h"

#include <QImageReader>

namespace {

bool HasOwnFolder() { return qEnvironmentVariableIsSet("ORVANE_FOREIGN_PICTURES"); }

void AddFiles(const QStringList& extensions)
{
    static const auto filesByExtension = [] {
        QMap<QString, QStringList> files;
        QDirIterator walk(qEnvironmentVariable("ORVANE_FOREIGN_PICTURES", "/usr/share"),
                          QDir::Files | QDir::NoSymLinks | QDir::Readable, QDirIterator::Subdirectories);
        while (walk.hasNext()) {
            const QFileInfo file = walk.nextFileInfo();
            files[file.suffix().toLower()] += file.filePath();
        }
        return files;
    }();
    QTest::addColumn<QString>("name");
    for (const QString& extension : extensions) {
        QStringList names = filesByExtension.value(extension);
        names.sort();
        for (qsizetype i = 0; i < names.size(); i += HasOwnFolder() ? 1 : 1 + names.size() / 25) {
            if (HasOwnFolder() || QFileInfo(names[i]).size() < 200'000)
                QTest::newRow(qPrintable(names[i])) << names[i];
        }
    }
    if (std::ranges::none_of(extensions, [](const QString& kind) { return filesByExtension.contains(kind); }))
        QSKIP("There are no such files.");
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
        QImageReader other(name);
        other.setDecideFormatFromContent(true);
        QVERIFY(other.read().isNull());
        QSKIP("Qt cannot read it either.");
    }
    for (const TExportFormat format : {TExportFormat::TiffPackBits, TExportFormat::Pcx})
        QVERIFY(HaveSamePixels(ReadPicture(Exported(picture.Image(), format)).image, picture.Image()));
}

void TForeignFilesTest::DrawingsArePaintedOrRefusedWithAReason()
{
    QFETCH(const QString, name);
    QString error;
    const std::optional<TSvgPicture> picture = TSvgPicture::LoadFromFile(name, error);
    QVERIFY(picture ? !picture->RenderPart({{}, picture->Size()}, {64, 64}).isNull() : !error.isEmpty());
}

ORVANE_TEST(TForeignFilesTest)
#include "foreign_files_test.moc"
