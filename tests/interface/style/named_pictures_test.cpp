/*
 * Checks how pictures are found by name: known and unknown names, a change of palette, files in a
 * theme folder that take precedence, and pictures set by the user. Icons are compared as rendered
 * images of 16 pixels, because QIcon has no comparison of its own. Shown() does the rendering, and
 * Plain() supplies pictures of one colour to compare with or to feed in. The palette belongs to
 * the whole application, so the test that changes it puts it back; the user's pictures stay set,
 * in the test that runs last.
 */
#include "interface/style/named_pictures.h"

#include "support/test_runner.h"

#include <QApplication>
#include <QFile>
#include <QImage>
#include <QPalette>
#include <QTemporaryDir>

namespace {

// One space separates two names, so each line but the last ends with one. Without it two names
// would fuse, and a doubled space would make split() yield an empty name; either changes the count
// of 127.
const QString allNames =
    "ImgBauteil imgNotiz ImgBaugruppe ImgDoku imgFilter imgForward imgForwardModul imgBack "
    "imgBackModul ImgOriginalSize imgMouseZoom imgPan ImgError imgUebersicht imgParentModul "
    "imgZoomPlus imgZoomMinus imgPrinter imgShopBasketBig imgBackBig imgForwardBig imgSearch "
    "imgBearbeiten imgShopBasket imgUpdate imgImExport imgSearchBig imgDock imgUndock ImgLink "
    "ImgBrokenLink ImgImage imgHotspotSmall imgBookClose imgBookOpen imgBookLeaf imgBookCloseWithLeaf "
    "imgBookOpenWithLeaf imgButtonGlyph imgCancel imgCopy imgFolderClose imgFolderOpen imgFolderLeaf "
    "imgHistory ImgNoteAnlagen ImgNoteImageNote ImgNoteSended ImgNoteSend imgPartlistDown "
    "imgPartlistRight imgPreview imgPrintPreview imgShowOnlyItemsOnImage imgShowTree imgSmallCancel "
    "imgSmallDelete imgSmallEdit imgSmallNew imgSmallSave imgBaugruppenEdit imgMaterialEdit "
    "imgZeichnungEdit imgHotspotGlyph imgHauptauswahlBig imgDokuBig imgTeilekatalog imgBasisDokuEdit "
    "imgKapitelEdit imgDokuLinkEdit ImgDbBtn imgSmallDeleteSm ImgOk ImgSearchMed imgNotizEdit "
    "ImgSemiTrans ImgFocus ImgHideSelected ImgAnimBack ImgAnimStop ImgAnimPause ImgAnimPlay Img3DView "
    "Img2DView ImgRelatedInfo ImgMemoReadOnly ImgGreenMarker ImgDummyHeight ImgBauteilUser "
    "ImgBaugruppeUser ImgBoolFalse ImgBoolTrue ImgLeer ImgBoolFalseCb ImgBoolTrueCb ImgBoolFalsePoint "
    "ImgBoolTruePoint imgButtonDown imgButtonMaterial imgButtonUp imgDockRight imgDockBottom "
    "imgDockFloat imgToClipboard imgFromClipBoard imgUsage imgUsageReverse ImgRTF imgLogoTellmar "
    "imgAddZeichnung imgDokuNone imgPrinterBig ImgPlus ImgMinus ImgTableFieldIcon imgColFilterEnabled "
    "imgColFilterActive ImgHorzStrich bgMain ImgTransferIncoming ImgTransferOutgoing "
    "imgAccountLedgers imgIndexes imgSelect ImgPostSquare ImgMailNew imgSmallDefaults";

// The common format matters: QImage finds two images of different formats unequal even if they
// look the same. A QPixmap can be passed too, since it converts to QIcon.
QImage Shown(const QIcon& picture)
{
    return picture.pixmap(16).toImage().convertToFormat(QImage::Format_ARGB32);
}

QPixmap Plain(const QColor& colour)
{
    QPixmap pixmap(16, 16);
    pixmap.fill(colour);
    return pixmap;
}

}  // namespace

class TNamedPicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void HasAPictureForEveryName();
    void UnknownNamesGiveTheErrorPicture();
    void FollowsThePalette_data();
    void FollowsThePalette();
    void ThemeFolderWins();
    void UserPicturesReplaceTheirs();
};

void TNamedPicturesTest::HasAPictureForEveryName()
{
    const QImage error = Shown(GetNamedPicture("ImgError"));
    const QImage blank = Shown(Plain(Qt::transparent));
    const QStringList names = allNames.split(' ');
    QCOMPARE(names.size(), 127);
    for (const QString& name : names) {
        const QImage image = Shown(GetNamedPicture(name));
        QVERIFY2(!image.isNull(), qPrintable(name));
        // A name that is not found gives the error picture, so only ImgError itself may look like
        // it.
        QVERIFY2(image != error || name == "ImgError", qPrintable(name));
        // ImgLeer and ImgDummyHeight may be fully transparent; with another name, a blank image
        // means that nothing was drawn.
        QVERIFY2(image != blank || name == "ImgLeer" || name == "ImgDummyHeight", qPrintable(name));
    }
    QCOMPARE(GetCILogoPicture().size(), QSize(722, 490));
    QCOMPARE(GetCIButtonPicture().size(), QSize(161, 21));
}

void TNamedPicturesTest::UnknownNamesGiveTheErrorPicture()
{
    // The lookup ignores case, as this name and the lower-case imgerror below show.
    QVERIFY(NamedPictureExists("IMGBAUTEIL"));
    QVERIFY(!NamedPictureExists("ImgNothing"));
    QCOMPARE(Shown(GetNamedPicture("ImgNothing")), Shown(GetNamedPicture("imgerror")));

    QList<QIcon> images = FillImageListFromNamedPictures({"ImgNothing", "ImgDoku"});
    QVERIFY(!AddNamedPictureToImageList(images, "ImgNothing"));
    QVERIFY(AddNamedPictureToImageList(images, "ImgBauteil"));
    // Four names were asked for, two of them unknown, and three entries result. ImgBauteil came
    // last, so it has index 2.
    QCOMPARE(images.size(), 3);
    QCOMPARE(Shown(images[2]), Shown(GetNamedPicture("ImgBauteil")));
}

void TNamedPicturesTest::FollowsThePalette_data()
{
    QTest::addColumn<QString>("name");
    QTest::newRow("icon of the theme") << "ImgAnimStop";
    QTest::newRow("drawing of our own") << "ImgHorzStrich";
}

void TNamedPicturesTest::FollowsThePalette()
{
    QFETCH(QString, name);
    const QIcon picture = GetNamedPicture(name);
    // Renders the same QIcon anew on each call, though it was fetched before the palette changed,
    // so the colour must be chosen when painting. The pixel (8, 7) has to lie on the strokes of
    // both drawings.
    const auto lightness = [&](QIcon::Mode mode) {
        return picture.pixmap(16, mode).toImage().pixelColor(8, 7).lightness();
    };
    const QPalette before = QApplication::palette();
    // A failing QVERIFY returns at once; the guard restores the palette even then.
    const auto restore = qScopeGuard([&] { QApplication::setPalette(before); });

    // QPalette derives the other colours from this one: dark text on white, light text on black.
    // Lightness runs from 0 to 255, so 64 and 192 mark the darkest and the lightest quarter.
    QApplication::setPalette(QPalette(Qt::white));
    QVERIFY(lightness(QIcon::Normal) < 64);
    QVERIFY(lightness(QIcon::Selected) > 192);
    QApplication::setPalette(QPalette(Qt::black));
    QVERIFY(lightness(QIcon::Normal) > 192);
}

void TNamedPicturesTest::ThemeFolderWins()
{
    const QTemporaryDir folder;
    // A QVERIFY in here leaves only the lambda, not the test.
    const auto write = [&](const QString& name, const QByteArray& content) {
        QFile file(folder.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
    };
    // The file is in upper case but is asked for as imgSearch, so names of files are matched
    // without regard to case as well.
    write("IMGSEARCH.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1">
                                  <rect width="1" height="1" fill="#ff0000"/></svg>)");
    write("ImgDoku.png", "no picture");
    QVERIFY(Plain(Qt::green).save(folder.filePath("imgbauteil.png")));

    // Has to be announced before the list reads the folder; the test also fails if this warning
    // never comes.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("ImgDoku.png is damaged"));
    const TNamedPictureList pictures(folder.path());
    QCOMPARE(Shown(pictures.GetPicture("imgSearch")), Shown(Plain(Qt::red)));
    QCOMPARE(Shown(pictures.GetPicture("ImgBauteil")), Shown(Plain(Qt::green)));
    // A damaged file does not hide the built-in picture, which is used instead.
    QCOMPARE(Shown(pictures.GetPicture("ImgDoku")), Shown(GetNamedPicture("ImgDoku")));
}

void TNamedPicturesTest::UserPicturesReplaceTheirs()
{
    // Until the user sets a picture, the one of the part stands in. This must be checked before
    // the setters, whose pictures are used from then on.
    QCOMPARE(Shown(GetNamedPicture("ImgBauteilUser")), Shown(GetNamedPicture("ImgBauteil")));
    SetUserPartPicture(Plain(Qt::red));
    SetUserAssemblyPicture(Plain(Qt::green));
    QCOMPARE(Shown(GetNamedPicture("ImgBauteilUser")), Shown(Plain(Qt::red)));
    QCOMPARE(Shown(GetNamedPicture("ImgBaugruppeUser")), Shown(Plain(Qt::green)));
    QVERIFY(Shown(GetNamedPicture("ImgBauteil")) != Shown(Plain(Qt::red)));
}

ORVANE_TEST(TNamedPicturesTest)
#include "named_pictures_test.moc"
