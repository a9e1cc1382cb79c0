/*
 * Checks that ReadPicture() turns picture files in formats Qt doesn't read itself into a usable
 * picture. The bytes of a small red TIFF or PCX are stored in a file, a setting points to it, and
 * size and colour of the result are compared.
 */
#include "viewer/configured_pictures.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"
#include "pictures/picture_codecs.h"
#include "support/test_runner.h"
#include "viewer/viewer_keys.h"

class TConfiguredPicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsWhatQtDoesNot_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        QImage red(8, 8, QImage::Format_RGB32);
        red.fill(Qt::red);
        QTest::newRow("TIFF") << WritePicture({red}, TExportFormat::Tiff);
        // A PCX of 8 x 8 pixels in three planes; each row is a run of eight for each.
        QByteArray pcx(128, 0);
        pcx.replace(0, 12, QByteArray::fromHex("0A0501080000000007000700"));
        pcx.replace(64, 4, QByteArray::fromHex("00030800"));
        QTest::newRow("PCX") << pcx + QByteArray::fromHex("C8FFC800C800").repeated(8);
    }

    void ReadsWhatQtDoesNot()
    {
        QFETCH(const QByteArray, bytes);
        const QTemporaryDir folder;
        TArvConfig config;
        config.OpenProjectFile(folder.filePath("Arv.nqk"));
        // The file name has no suffix, so it gives no hint of the format.
        WriteTextToFile(folder.filePath("logo"), bytes);
        config.Write(keys::TopLogo, folder.filePath("logo"));
        const QImage picture = ReadPicture(config, keys::TopLogo).toImage();
        QCOMPARE(picture.size(), QSize(8, 8));
        // The size alone could be right with rows or planes mixed up, hence the look at a pixel
        // inside.
        QCOMPARE(picture.pixelColor(3, 3), Qt::red);
    }
};

ORVANE_TEST(TConfiguredPicturesTest)
#include "configured_pictures_test.moc"
