/*
 * Builds pages with TNqVPEngine, draws them into images and PDF files, and compares where the ink
 * lies, which text is read back and how large the paper is. Shown() gives the picture of the first
 * page as on screen and Pdf() the file as for paper, so that the two can be held against each
 * other. InkOf() and IsNear() reduce a picture to a rectangle and compare it with some room for
 * rounding. Page positions are tenths of a millimetre. A fresh document is opened before each
 * test, while the folder is kept.
 */
#include "printing/object_texts.h"
#include "printing/print_document.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "printing/print_device.h"
#include "printing/printed_pages.h"
#include "support/test_runner.h"

namespace {

// One fixed font, because the expected line breaks and ink rectangles depend on the width of its
// letters.
const QString font = "DejaVu Sans";
const QString sentence =
    "Sechskantschraube mit Flansch, verzinkt, für das Gehäuse der Pumpe, nur paarweise tauschen";

// At this resolution a pixel is a tenth of a millimetre.
QImage Shown(const TNqVPEngine& document, QSize size, double dpi = TenthsPerInch)
{
    // The resolution sets the scale: at half of TenthsPerInch a position of 100 falls on pixel 50,
    // so the caller has to halve the size as well.
    TNqPrinterBasicPreview device({dpi, dpi});
    QImage image(size, QImage::Format_RGB32);
    // A new QImage has undefined content, which InkOf() could take for ink.
    image.fill(Qt::white);
    QPainter painter(&image);
    // Pages count from 0 here, but from 1 in calls such as GetPageObjects() and OffsetPage().
    document.RenderPage(device, 0, painter);
    return image;
}

QRect InkOf(const QImage& image)
{
    QRect ink;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            // Pale pixels at smoothed edges, of grey 200 and above, do not count. A page without
            // ink gives a null rectangle.
            if (qGray(image.pixel(x, y)) < 200)
                ink |= QRect(x, y, 1, 1);
        }
    }
    return ink;
}

bool IsNear(const QRect& a, const QRect& b, int room)
{
    // Each rectangle must lie within the other one grown by room, so no edge may be off by more
    // than that: with room 8 a left edge at 108 matches 100, one at 109 does not. A null rectangle
    // is contained in nothing, so a blank page does not pass.
    const QMargins margins(room, room, room, room);
    return (a + margins).contains(b) && (b + margins).contains(a);
}

}  // namespace

class TPrintDocumentTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    TNqVPEngine m_document;

    // Writes to the same file name each time, so a later call replaces the file of an earlier one.
    QString Pdf()
    {
        const QString file = m_folder.filePath("print.pdf");
        m_document.WritePdf(file);
        return file;
    }

private slots:
    void init()
    {
        // Drops the pages, formats and text settings of the test before.
        m_document = {};
        m_document.OpenDocument();
        m_document.SetFontName(font);
    }

    void EveryPageKeepsItsOwnPaper()
    {
        m_document.SetOrientation(PageOrientation::Landscape);  // on the printer's paper
        m_document.PageBreak();
        m_document.SetPaperFormat(PaperCode::A3);
        m_document.PageBreak();
        // Sets nothing but the orientation, yet the page is 4200 wide: PageBreak() has carried
        // over the A3 of the page before.
        m_document.SetOrientation(PageOrientation::Landscape);
        QCOMPARE(m_document.GetPageWidth(), 4200);
        m_document.PageBreak();
        m_document.SetPaperFormat(PaperCode::Custom);
        m_document.SetPageWidth(1000);
        m_document.SetPageHeight(1500);
        // Turns the 1000 by 1500 set above, which makes 150 by 100 mm.
        m_document.SetOrientation(PageOrientation::Landscape);
        // The pages take their paper along, so the A3 in landscape is now page 2 and the upright
        // one page 3.
        m_document.ExchangePages(2, 3);

        const TPrintedPages pages(Pdf());
        QCOMPARE(pages.Count(), 4);
        QCOMPARE(pages.Millimetres(1), QSize(297, 210));
        QCOMPARE(pages.Millimetres(2), QSize(420, 297));
        QCOMPARE(pages.Millimetres(3), QSize(297, 420));
        QCOMPARE(pages.Millimetres(4), QSize(150, 100));

        // Choosing a page that does not exist is still accepted; drawing on it is what throws.
        m_document.SetCurrentPage(5);
        QVERIFY_THROWS_EXCEPTION(std::out_of_range, m_document.AddLine(0, 0, 1, 1));
    }

    void TextsBreakAlikeAtEveryZoomAndOnPaper()
    {
        // The height measured for a width of 500 becomes the height of the rectangle below, so it
        // must hold all four lines.
        const QSize size = m_document.MeasurePlainText(sentence, {.font = {font}, .wordWrap = true}, 500);
        m_document.WritePlainText(100, 100, 600, 100 + size.height(), sentence);

        TPrintedPages pages(Pdf());
        QCOMPARE(
            pages.Text(1),
            "Sechskantschraube mit\nFlansch, verzinkt, für das\nGehäuse der Pumpe, nur\npaarweise tauschen");
        const QRect onPaper = InkOf(pages.Picture(1, {2100, 2970}).copy(0, 0, 700, 400));
        QVERIFY(IsNear(onPaper, {{100, 100}, size}, 8));
        // Image and resolution shrink or grow together, and the ink is scaled back before it is
        // compared. At 0.25 a pixel covers four tenths, so the room of 8 is two pixels.
        for (const double scale : {0.25, 0.5, 2.0}) {
            const QRect ink = InkOf(Shown(m_document, QSize(700, 400) * scale, TenthsPerInch * scale));
            QVERIFY(IsNear(QTransform::fromScale(1 / scale, 1 / scale).mapRect(ink), onPaper, 8));
        }
    }

    void TextsAreTurnedAndCutAtTheirRectangle()
    {
        // 900 is a quarter turn. The rectangle from 100, 100 to 300, 200 moves to 150, 120 to 350,
        // 220, and the turned text may use no more than its height of 100, which the expected 98
        // shows.
        m_document.SetRotation(900);
        m_document.WritePlainText(100, 100, 300, 200, "Hydraulikpumpe", TMixedStringAlign::End,
                                  TMixedStringAlign::Start, false);
        m_document.OffsetPage(1, 50, 20);
        QVERIFY(IsNear(InkOf(Shown(m_document, {400, 400})), {312, 122, 36, 98}, 5));

        // Four times -1 gives the A4 page of 2100 by 2970 with 100 more on every side, thus 2300
        // by 3170 starting at -100.
        m_document.WriteText(-1, -1, -1, -1, "x");
        QCOMPARE(std::get<TVPEWideStringTextObject>(m_document.GetPageObjects(1).back()).rect,
                 QRect(-100, -100, 2300, 3170));
    }

    void NamedPicturesStandInMixedTextsOnly()
    {
        TNqBitmap mark;
        mark.image = QImage(10, 10, QImage::Format_RGB32);
        mark.image.fill(Qt::red);
        m_document.AddNamedGraphic("Mark", mark);
        // WriteText() puts the picture in place of #Mark# and reads ## as a single #, while
        // WritePlainText() leaves both signs as they are.
        m_document.WriteText(0, 0, 500, 100, "#Mark#Nr. ##1");
        m_document.WritePlainText(0, 100, 500, 200, "#Mark#");
        // The mark has just 10 by 10 pixels, so red at 18, 25 also shows that it is enlarged.
        QCOMPARE(Shown(m_document, {50, 50}).pixelColor(18, 25), Qt::red);
        QCOMPARE(TPrintedPages(Pdf()).Text(1), "Nr. #1\n#Mark#");
    }

    void PicturesAreFittedAndDamagedOnesCrossedOut()
    {
        QImage scan(400, 200, QImage::Format_Mono);
        scan.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
        scan.fill(0);
        // The painter is a temporary and ends with this statement, so the scan is complete when it
        // is saved.
        QPainter(&scan).fillRect(0, 0, 200, 200, Qt::color1);
        QVERIFY(scan.save(m_folder.filePath("scan.png")));
        WriteTextToFile(m_folder.filePath("damaged.png"), "no picture");
        m_document.AddPicture(100, 100, 300, 300, m_folder.filePath("scan.png"));
        m_document.AddPicture(400, 100, 500, 200, m_folder.filePath("missing.png"));
        m_document.AddPicture(100, 400, 200, 500, m_folder.filePath("damaged.png"));

        for (const QImage& page :
             {Shown(m_document, {600, 600}), TPrintedPages(Pdf()).Picture(1, {2100, 2970})}) {
            // The scan of 400 by 200 fits the square of 200 as 200 by 100, centred from y 150 on,
            // and its left half is the black one. Ink of the missing picture at x 400 would widen
            // the rectangle.
            QVERIFY(IsNear(InkOf(page.copy(0, 0, 600, 350)), {100, 150, 100, 100}, 2));
            // The cut starts at y 350, so the crossed-out box at 400 is found at 50, filling its
            // rectangle.
            QVERIFY(IsNear(InkOf(page.copy(0, 350, 600, 250)), {100, 50, 100, 100}, 2));
        }
    }

    void LargePicturesStaySmallInThePdf()
    {
        QImage scan(4000, 2000, QImage::Format_Mono);
        scan.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
        scan.fill(0);
        QVERIFY(scan.save(m_folder.filePath("scan.png")));
        QImage photo(2000, 1000, QImage::Format_RGB32);
        photo.fill(Qt::red);
        QVERIFY(photo.save(m_folder.filePath("photo.png")));
        for (int page = 1; page <= 2; ++page) {
            m_document.AddPicture(0, 0, TenthsPerInch, TenthsPerInch, m_folder.filePath("scan.png"));
            m_document.AddPicture(0, 500, TenthsPerInch, 1000, m_folder.filePath("photo.png"));
            m_document.PageBreak();
        }
        const QByteArray pdf = TSourceFile(Pdf()).readAll();
        // Two pictures on two pages each make two images in the file, so a repeated picture is
        // stored once.
        QCOMPARE(pdf.count("/Subtype /Image"), 2);
        QVERIFY(pdf.contains("/Width 4000\n/Height 2000\n/BitsPerComponent 1"));
        // The photo is one inch wide on paper and is reduced from 2000 to 600 pixels, whereas the
        // black and white scan keeps its 4000 at the same width.
        QVERIFY(pdf.contains("/Width 600\n"));
    }

    void ObjectsComeBackFromTheirTexts()
    {
        const QString picture = m_folder.filePath("logo.png");
        QVERIFY(QImage(4, 4, QImage::Format_RGB32).save(picture));
        m_document.SetTextColor(QColor(255, 128, 0));
        m_document.SetBold(true);
        // The text holds a tab and a line break on purpose, as tabs also separate the fields of
        // the saved line.
        m_document.WriteText(10, 20, 300, 400, "Pos.\t1\r\nSchraube", TMixedStringAlign::Centre,
                             TMixedStringAlign::End, false, 1.25);
        m_document.AddPicture(5, 6, 7, 8, picture);
        m_document.AddLine(9, 8, 7, 6);
        m_document.AddBox(1, 2, 30, 40);
        for (const TVPEObject& object : m_document.GetPageObjects(1)) {
            const QString line = SaveToText(object, m_folder.path());
            TVPEObject read = object;
            // Empties the object but keeps its kind, so whatever it holds afterwards can come from
            // the line alone.
            std::visit([](auto& kind) { kind = {}; }, read);
            QVERIFY2(LoadFromText(read, m_folder.path(), line), qPrintable(line));
            // A picture comes back under another file name, so its line cannot be compared; the
            // file it names must load instead.
            if (const auto* copy = std::get_if<TVPEPictureObject>(&read))
                QVERIFY(copy->fileName != picture && QImage(copy->fileName).width() == 4);
            else
                QCOMPARE(SaveToText(read, m_folder.path()), line);
            // Cuts off the last field, and an incomplete line must be refused.
            QVERIFY(!LoadFromText(read, m_folder.path(), line.section(u'\t', 0, -2)));
        }
        TVPEObject outside = TVPEPictureObject();
        // A name that leads out of the folder must be refused, too.
        QVERIFY(!LoadFromText(outside, m_folder.path(), "../logo.png\t0\t0\t1\t1"));
    }

    void AFrameLineIsABarOfItsWidth()
    {
        DrawFrameLine(m_document, 3, 900, 500, 100, 500);
        // A bar 3 wide around the line from 100 to 900 reaches one further at both ends: 99 to 901
        // is 803 across and 499 to 501 is 3 high. Drawing from right to left must make no
        // difference.
        QCOMPARE(InkOf(Shown(m_document, {1000, 600})), QRect(QPoint(99, 499), QSize(803, 3)));
        QVERIFY(m_document.GetTransparent());

        for (int y = 10; y < 16; ++y) {  // on paper, a tenth of a millimetre is no whole number of dots
            m_document.OpenDocument();
            DrawFrameLine(m_document, 3, 10, y, 30, y);
            // At 300 dots an inch a width of 3 is about 3.5 dots. It must come out as 4 at all six
            // heights, not as 3 or 4 depending on where the line falls.
            QCOMPARE(InkOf(Shown(m_document, {40, 40}, 300)).height(), 4);
        }
    }
};

ORVANE_TEST(TPrintDocumentTest)
#include "print_document_test.moc"
