/*
 * Tests the PDF side from the document up to the panel, the printing and the messages to other
 * programs. Most tests write a small PDF or build one from raw objects, open it in a TPdfDocument
 * or a TNqPdf panel, and then look at painted pixels, found places or extracted text. The panel
 * paints in the background, so its picture is polled until it is right. The last tests send
 * fixed-size records between message endpoints and check the answers of TNqAcrobatApp.
 */
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "imaging/pdf_application.h"
#include "imaging/pdf_document.h"
#include "imaging/pdf_panel.h"
#include "pictures/raster/raster.h"
#include "printing/print_request.h"
#include "support/made_pdf.h"
#include "support/scripted_prompts.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

#include <QPainter>
#include <QPdfDocument>
#include <QPdfWriter>
#include <QScrollBar>

namespace {

constexpr std::chrono::seconds patience(20);

// Each page has a square from one inch to two; the second page lies on its side.
void WritePdf(const QString& fileName, int pages, const QColor& color = Qt::red)
{
    QPdfWriter writer(fileName);
    // At 72 dots per inch one unit is one point, so the square covers 72 to 144 points in both
    // directions.
    writer.setResolution(72);
    writer.setPageMargins({});
    QPainter painter(&writer);
    for (int page = 0; page < pages; ++page) {
        if (page > 0) {
            // The orientation applies to the next page begun, so it must be set before newPage and
            // turned back for the third page.
            writer.setPageOrientation(page == 1 ? QPageLayout::Landscape : QPageLayout::Portrait);
            writer.newPage();
        }
        painter.fillRect(72, 72, 72, 72, color);
    }
}

// Builds a request of 8200 bytes: eight bytes of header, then five texts of 256 bytes each at 8,
// 264, 520, 776 and 1032, then zeros. The first four header bytes, low byte first, are 0x2008 =
// 8200, the length itself. The last text holds the result, so a "?" there means that nobody has
// filled it in.
QByteArray MakeRecord(const QByteArray& kind, const QByteArray& function, const QByteArray& first = "12")
{
    QByteArray bytes = QByteArray::fromHex("08200000 01000000");  // the address in it is not the sender's
    for (const QByteArray& text : {kind, function, first, QByteArray("34"), QByteArray("?")})
        bytes += text.leftJustified(256, '\0');
    return bytes.leftJustified(8200, '\0');
}

// With the word "Pumpe"
QByteArray MakePumpPage(const QByteArray& attributes)
{
    const QByteArray text = "BT /F 20 Tf 150 150 Td (Pumpe) Tj ET";
    return MakePdf({"<</Type /Catalog /Pages 2 0 R>>",
                    "<</Type /Pages /Count 1 /Kids [3 0 R] " + attributes + ">>",
                    "<</Type /Page /Parent 2 0 R /Resources <</Font <</F 4 0 R>>>> /Contents 5 0 R>>",
                    "<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>",
                    "<</Length " + QByteArray::number(text.size()) + ">> stream\n" + text + "\nendstream"});
}

// Paints the first page at one pixel per point and joins all pixels that are clearly opaque. The
// threshold of 100 leaves out faint edges, and a page without ink gives an empty rectangle.
QRect InkOn(TPdfDocument& document)
{
    const QImage image = document.PaintPage(0, document.PageSizes()[0].toSize());
    QRect ink;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qAlpha(image.pixel(x, y)) > 100)
                ink |= QRect(x, y, 1, 1);
    return ink;
}

}  // namespace

class TPdfTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { WritePdf(m_file, 5); }
    void OpensAndTurnsPages();
    void StaysOnThePageThatWasAskedFor();
    void NeverShowsAPageOfTheDocumentBefore();
    void EndsOnHostileFiles_data();
    void EndsOnHostileFiles();
    void ShowsFilledInForms();
    void FindsWordsInTheOrderOfLongDocuments();
    void MarksLieOnTheWord_data();
    void MarksLieOnTheWord();
    void PrintsTextsAsTexts_data() { MarksLieOnTheWord_data(); }
    void PrintsTextsAsTexts();
    void ReadsArabicLigatures();
    void ClosesOnlyThatVeryFile();
    void PrintsInTrueSize();
    void RunningReaderBlocks();
    void AnswersRequests_data();
    void AnswersRequests();
    void RequestGetsItsAnswerDuringTheSend();

private:
    QTemporaryDir m_folder;
    const QString m_file = m_folder.filePath("Handbuch Ölpumpe.pdf");
};

void TPdfTest::OpensAndTurnsPages()
{
    TNqPdf panel;
    panel.resize(400, 300);
    panel.show();
    // Turning pages with no document open must do no harm.
    panel.GotoPage(1);
    QVERIFY(panel.OpenDocument(m_file));
    panel.GotoPage(3);
    // Pages count from 0 and the file has five, so 5 is out of range and page 3 stays.
    panel.GotoPage(5);
    QCoreApplication::processEvents();
    QCOMPARE(panel.GetCurrentPage(), 3);
    QVERIFY(panel.View().verticalScrollBar()->value() > 1000);
    QVERIFY(panel.OpenDocument(m_file));
    QCOMPARE(panel.GetCurrentPage(), 0);
    QTRY_COMPARE(panel.grab().toImage().pixelColor(72, 72), Qt::red);

    WriteTextToFile(m_folder.filePath("damaged.pdf"), "%PDF-1.4 and no more");
    // A file that cannot be opened leaves the former name in place but no pages to print. Only an
    // empty name clears the name too.
    for (const QString& name : QStringList{"damaged.pdf", "missing.pdf"}) {
        QVERIFY(!panel.OpenDocument(m_folder.filePath(name)));
        QCOMPARE(panel.GetFileName(), m_file);
        QVERIFY(panel.GetCurrentPage() == 0 && !panel.PrintAllPages());
        panel.grab();
    }
    QVERIFY(!panel.OpenDocument({}));
    QCOMPARE(panel.GetFileName(), "");
}

// A chapter names its page before the panel has its place.
void TPdfTest::StaysOnThePageThatWasAskedFor()
{
    TNqPdf panel;
    QVERIFY(panel.OpenDocument(m_file));
    // The middle of the square is 108 points from the corner of a page 595 points wide, and the
    // page fills the width of the view. At 400 pixels this is 400 * 108 / 595 = 72, the point that
    // other tests look at too.
    const auto showsTopOf = [&](int page) {
        const int square = panel.View().viewport()->width() * 108 / 595;
        return panel.GetCurrentPage() == page && panel.grab().toImage().pixelColor(square, square) == Qt::red;
    };
    panel.GotoPage(3);
    QCOMPARE(panel.GetCurrentPage(), 3);
    panel.resize(400, 300);
    panel.show();
    QTRY_VERIFY(showsTopOf(3));
    // Each new width changes the scale and with it the scroll position of every page, so the view
    // must go back to the top of page 3.
    for (const int width : {900, 300}) {
        panel.resize(width, 300);
        QTRY_VERIFY(showsTopOf(3));
    }
    QScrollBar& bar = *panel.View().verticalScrollBar();
    // Scrolling by hand ends the hold on the top of the page. After the next resize the same page
    // is shown, but no longer from its top.
    bar.setValue(bar.value() + 100);
    panel.resize(900, 300);
    QTRY_VERIFY(panel.View().width() == 900 && panel.GetCurrentPage() == 3 && !showsTopOf(3));
    panel.GotoPage(3);
    QTRY_VERIFY(showsTopOf(3));
}

void TPdfTest::NeverShowsAPageOfTheDocumentBefore()
{
    WritePdf(m_folder.filePath("blue.pdf"), 5, Qt::blue);
    TNqPdf panel;
    panel.resize(400, 300);
    panel.show();
    QVERIFY(panel.OpenDocument(m_file));
    // Delivers the events that wait, such as those of showing and resizing, before the first
    // picture is asked for.
    QCoreApplication::sendPostedEvents();
    panel.grab();
    QThread::msleep(100);  // the page is painted, and on its way to the view
    QVERIFY(panel.OpenDocument(m_folder.filePath("blue.pdf")));
    QTRY_COMPARE(panel.grab().toImage().pixelColor(72, 72), Qt::blue);
}

void TPdfTest::EndsOnHostileFiles_data()
{
    QTest::addColumn<QByteArray>("objects");
    QTest::addColumn<bool>("isPainted");
    const QByteArray page = "3 0 obj <</Type /Page /Parent 2 0 R>> endobj ";
    // Object 5 is the root of the bookmarks in these files. Its entry 6 names itself as its first
    // child, so a walk without a limit would never come back.
    QTest::newRow("bookmark in itself")
        << page + "5 0 obj <</First 6 0 R>> endobj 6 0 obj <</Title (a) /First 6 0 R>> endobj" << true;
    QTest::newRow("bookmarks in a circle")
        << page + "5 0 obj <</First 6 0 R>> endobj 6 0 obj <</Title (a) /Next 7 0 R>> endobj "
                  "7 0 obj <</Title (b) /Next 6 0 R>> endobj"
        << true;

    const auto stream = [](int number, const QByteArray& entries, const QByteArray& content) {
        return QByteArray::number(number) + " 0 obj <<" + entries + " /Length " +
               QByteArray::number(content.size()) + ">> stream\n" + content + "\nendstream endobj\n";
    };
    // Gives a page or form the name F for the form with that number, so that "/F Do" paints it.
    const auto resources = [](int form) {
        return "/Resources <</XObject <</F " + QByteArray::number(form) + " 0 R>>>>";
    };
    QByteArray forms = "3 0 obj <</Type /Page /Parent 2 0 R /Contents 9 0 R " + resources(10) + ">> endobj " +
                       stream(9, {}, "/F Do");
    // Each of the forms 10 to 18 paints the next one ten times, so form 19 would be painted 10^9
    // times. That cannot end in time, and the page is expected to stay unpainted.
    for (int form = 10; form < 19; ++form)
        forms += stream(form, "/Type /XObject /Subtype /Form /BBox [0 0 99 99] " + resources(form + 1),
                        QByteArray("/F Do ").repeated(10));
    QTest::newRow("forms that multiply")
        << forms + stream(19, "/Type /XObject /Subtype /Form /BBox [0 0 99 99]", "0 0 9 9 re f") << false;
}

void TPdfTest::EndsOnHostileFiles()
{
    QFETCH(const QByteArray, objects);
    QFETCH(const bool, isPainted);
    // The limit is shared by the whole process, so it is put back even when a check fails and
    // leaves the test early.
    const auto restore = qScopeGuard([before = PictureTimeLimit()] { SetPictureTimeLimit(before); });
    SetPictureTimeLimit(std::chrono::seconds(3));
    TNqPdf panel;
    panel.resize(400, 300);
    panel.show();
    // The bytes have no cross-reference table, so the reader has to find the objects by itself.
    QVERIFY(panel.OpenDocumentFromMemory(
        "%PDF-1.4\n1 0 obj <</Type /Catalog /Pages 2 0 R /Outlines 5 0 R>> endobj\n"
        "2 0 obj <</Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 595 842]>> "
        "endobj\n" +
            objects + "\ntrailer <</Root 1 0 R>>",
        "hostile.pdf"));
    // A missing name or text gives no early hit that could end the search, so it must end by
    // itself in spite of the circles.
    QVERIFY(!panel.FindNamedPage("missing"));
    QCOMPARE(panel.View().Document().PaintPage(0, {100, 100}).isNull(), !isPainted);
    QCOMPARE(panel.FindText("missing").size(), 0);
    panel.grab();  // asks for the page, and the document goes while that is painted
    QVERIFY(panel.OpenDocument(m_file));
    QTRY_COMPARE(panel.grab().toImage().pixelColor(72, 72), Qt::red);
}

void TPdfTest::FindsWordsInTheOrderOfLongDocuments()
{
    constexpr int pageCount = 130;
    const QTemporaryDir folder;
    const QString file = folder.filePath("long.pdf");
    {
        // The inner block destroys the painter and the writer, which completes the file before it
        // is opened.
        QPdfWriter writer(file);
        QPainter painter(&writer);
        for (int page = 0; page < pageCount; ++page) {
            painter.drawText(500, 500, "Dichtung");
            if (page + 1 < pageCount)
                writer.newPage();
        }
    }
    TNqPdf panel;
    QVERIFY(panel.OpenDocument(file));
    const QList<TPdfPlace> places = panel.FindText("dichtung");
    // Each page has the word once, so the places must run through the pages in order, whatever way
    // the search divides its work.
    QCOMPARE(places.size(), pageCount);
    for (int page = 0; page < pageCount; ++page)
        QCOMPARE(places[page].page, page);
}

// The fields lie below each other.
void TPdfTest::ShowsFilledInForms()
{
    // Object 4 paints green, so the colour tells whether an appearance stored in the file was
    // used. The texts and the choice are drawn anew in the red of their own settings, even where a
    // stored one exists. For a button the value /Yes decides and not /AS: without an appearance it
    // is drawn in black, with one for Yes it is green, and with one for No alone nothing is shown.
    const std::pair<QByteArray, QColor> fields[] = {
        {"/FT /Tx /V (Pumpe) /DA (/Helv 0 Tf 1 0 0 rg)", Qt::red},
        {"/FT /Tx /V (Pumpe) /DA (/Helv 12 Tf 1 0 0 rg) /AP <</N 4 0 R>>", Qt::red},
        {"/FT /Ch /V (p) /Opt [[(p) (Pumpe)]] /DA (1 0 0 rg)", Qt::red},
        {"/FT /Btn /V /Yes /AS /Yes", Qt::black},
        {"/FT /Btn /V /Yes /AS /Off /AP <</N <</Yes 4 0 R>>>>", Qt::green},
        {"/FT /Btn /V /Yes /AS /No /AP <</N <</No 4 0 R>>>>", Qt::transparent},
        {"/FT /Tx /V (Pumpe) /F 2 /AP <</N 4 0 R>>", Qt::transparent}};  // hidden
    // The objects 5 to 11 are the seven fields, appended below in the order of the table.
    const QByteArray numbers = "[5 0 R 6 0 R 7 0 R 8 0 R 9 0 R 10 0 R 11 0 R]";
    QByteArrayList objects = {
        "<</Type /Catalog /Pages 2 0 R /AcroForm <</NeedAppearances true /Fields " + numbers + ">>>>",
        "<</Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 100 280]>>",
        "<</Type /Page /Parent 2 0 R /Annots " + numbers + ">>",
        "<</Subtype /Form /BBox [0 0 100 40] /Length 24>> stream\n0 1 0 rg 0 0 100 40 re f\nendstream"};
    // Each field is 40 points high, from the top of the page down: the first is [0 240 100 280],
    // and seven of them fill the 280 points.
    for (int top = 280; const auto& [field, color] : fields) {
        const QByteArray area = QByteArray::number(top - 40) + " 100 " + QByteArray::number(top);
        objects += "<</Subtype /Widget /Rect [0 " + area + "] " + field + ">>";
        top -= 40;
    }
    TPdfDocument document;
    QVERIFY(document.OpenBytes(MakePdf(objects)));
    // Three pixels per point make each field 120 pixels high.
    const QImage image = document.PaintPage(0, {300, 840});
    for (int top = 0; const auto& [field, color] : fields) {
        QSet<QRgb> colors;
        // Leaves out two pixels at the top and bottom, so that smoothed edges of a neighbour do
        // not count.
        for (int y = top + 2; y < top + 118; ++y)
            for (int x = 0; x < 300; ++x)
                colors += image.pixel(x, y);
        // A visible field must contain its colour among others; a transparent one may contain
        // nothing else.
        QVERIFY2(colors.contains(color.rgba()) && (color.alpha() > 0 || colors.size() == 1), field);
        top += 120;
    }
}

void TPdfTest::MarksLieOnTheWord_data()
{
    QTest::addColumn<QByteArray>("page");
    // Covers the quarter turns, a box that does not start at 0, a crop box with its corners
    // swapped on a page of fractional height, and a crop box that reaches beyond the page.
    for (const char* page :
         {"/MediaBox [0 0 300 200]", "/MediaBox [0 0 300 200] /Rotate 90",
          "/MediaBox [0 0 300 200] /Rotate 180", "/MediaBox [0 0 300 200] /Rotate -90",
          "/MediaBox [100 50 400 250]", "/MediaBox [0 0 400 300.5] /CropBox [350 250 100 50] /Rotate 90",
          "/MediaBox [0 0 400 300] /CropBox [50 40 350 900]"})
        QTest::newRow(page) << QByteArray(page);
}

void TPdfTest::MarksLieOnTheWord()
{
    QFETCH(const QByteArray, page);
    TPdfDocument document;
    QVERIFY(document.OpenBytes(MakePumpPage(page)));
    const QRect ink = InkOn(document);
    QRectF mark;
    const auto places = document.Find(QRegularExpression("pumpe", QRegularExpression::CaseInsensitiveOption));
    // A hit may consist of several areas, so they are joined. If nothing was found, value gives an
    // empty list and the check below fails instead of reading past the end.
    for (const QRectF& area : places.value(0).value(0))
        mark |= area;
    // Tested in both directions: the mark must cover the ink, and may not extend more than three
    // pixels beyond it.
    QVERIFY2(mark.marginsAdded({2, 2, 2, 2}).contains(ink) &&
                 ink.marginsAdded({3, 3, 3, 3}).contains(mark.toRect()),
             qPrintable(QDebug::toString(QList<QRectF>{mark, ink})));
}

// In the middle of a sheet that is larger, and turned like the page.
void TPdfTest::PrintsTextsAsTexts()
{
    QFETCH(const QByteArray, page);
    TNqPdf panel;
    QVERIFY(panel.OpenDocumentFromMemory(MakePumpPage(page), "pump.pdf"));
    TPdfDocument document;
    QVERIFY(document.OpenBytes(MakePumpPage(page)));
    const QString file = m_folder.filePath("texts.pdf");
    QVERIFY(panel.PrintPages({.outputFile = file}));

    TPdfDocument printed;
    QVERIFY(printed.OpenFile(file));
    // Text can be read back only if it was printed as text and not as a picture of the page.
    QCOMPARE(printed.TextOf(0).value_or(QString()).trimmed(), "Pumpe");
    // What the sheet is larger than the page is divided equally, so the ink moves by half the
    // difference in each direction.
    const QSizeF margins = printed.PageSizes()[0] - document.PageSizes()[0];
    const QRect expected =
        InkOn(document).translated(qRound(margins.width() / 2), qRound(margins.height() / 2));
    const QRect ink = InkOn(printed);
    QVERIFY2(ink.marginsAdded({2, 2, 2, 2}).contains(expected) &&
                 expected.marginsAdded({2, 2, 2, 2}).contains(ink),
             qPrintable(QDebug::toString(QList<QRect>{expected, ink})));
}

// A page has its glyphs from left to right; one of them stands for lam and alef.
void TPdfTest::ReadsArabicLigatures()
{
    const auto stream = [](const QByteArray& content) {
        return "<</Length " + QByteArray::number(content.size()) + ">> stream\n" + content + "\nendstream";
    };
    // The map below turns a into meem, b into the pair lam and alef, and c into seen. The painted
    // "abc" is therefore read from the right: seen, lam, alef, meem. Reversing single letters
    // instead of whole glyphs would swap lam and alef.
    const QByteArray font = "<</Type /Font /Subtype /Type1 /BaseFont /Helvetica /ToUnicode 6 0 R>>";
    TPdfDocument document;
    QVERIFY(document.OpenBytes(MakePdf(
        {"<</Type /Catalog /Pages 2 0 R>>", "<</Type /Pages /Count 1 /Kids [3 0 R]>>",
         "<</Type /Page /Parent 2 0 R /MediaBox [0 0 300 200] /Resources <</Font <</F 4 0 R /G 7 0 R>>>> "
         "/Contents 5 0 R>>",
         font, stream("BT /F 20 Tf 50 150 Td (abc) Tj /G 20 Tf 0 -50 Td (abc) Tj ET"),
         stream("begincmap 1 begincodespacerange <00> <ff> endcodespacerange 3 beginbfchar <61> <0645> "
                "<62> <06440627> <63> <0633> endbfchar endcmap"),
         font})));
    const QString word = "\u0633\u0644\u0627\u0645";
    // simplified turns the line break between the two lines into one space.
    QCOMPARE(document.TextOf(0).value_or(QString()).simplified(), word + " " + word);
    QCOMPARE(document.Find(QRegularExpression(word)).value(0).size(), 2);
}

void TPdfTest::ClosesOnlyThatVeryFile()
{
    const QTemporaryDir elsewhere;
    // The same file name in another folder shows that the whole path is compared.
    const QString namesake = elsewhere.filePath(QFileInfo(m_file).fileName());
    WritePdf(namesake, 1);
    TNqPdf panel;
    TNqPdf other;
    // The temporary panel is destroyed at the end of this statement, so the call below must not
    // reach for it.
    QVERIFY(TNqPdf().OpenDocument(m_file) && panel.OpenDocument(m_file) && other.OpenDocument(namesake));
    GetAcrobatApp().CloseDocumentsNamed(m_file);
    QVERIFY(!panel.IsValid() && other.IsValid());
}

void TPdfTest::PrintsInTrueSize()
{
    TNqPdf panel;
    QVERIFY(panel.OpenDocument(m_file));
    // Pages are counted from 1 here, so 2 and 3 are the landscape page and the one after it, and
    // the first sheet measures 842 by 595.
    TPrintRequest request = {
        .outputFile = m_folder.filePath("printed.pdf"), .allPages = false, .firstPage = 2, .lastPage = 3};
    QVERIFY(panel.PrintPages(request));

    QPdfDocument printed;
    printed.load(request.outputFile);
    QCOMPARE(printed.pageCount(), 2);
    QCOMPARE(printed.pagePointSize(0).toSize(), QSize(842, 595));
    for (const int page : {0, 1}) {
        const QImage image = printed.render(page, printed.pagePointSize(page).toSize());
        // The square runs from 72 to 144. The points lie three pixels inside and outside its
        // edges, which shows both scale and position without depending on smoothed pixels.
        QVERIFY(image.pixelColor(75, 75) == Qt::red && image.pixelColor(141, 141) == Qt::red);
        QVERIFY(image.pixelColor(69, 69) != Qt::red && image.pixelColor(147, 147) != Qt::red);
    }

    // On A5 the square stands seven tenths as far from the corner: nothing is cut off.
    const TTestPrintServer server;
    request.printer = {"Buero", MakeDevMode("Buero", {{PrinterOption::Paper, "iso_a5_148x210mm"}})};
    QVERIFY(panel.PrintPages(request));
    printed.load(request.outputFile);
    // A5 is 148 mm wide against 210 mm for A4, a factor of 0.705. The square then runs from about
    // 51 to 101, so 54 is inside and 105 outside.
    const QImage shrunk = printed.render(1, printed.pagePointSize(1).toSize());
    QVERIFY(shrunk.pixelColor(54, 54) == Qt::red && shrunk.pixelColor(105, 105) != Qt::red);
}

void TPdfTest::RunningReaderBlocks()
{
    TScriptedPrompts prompts;
    TNqAcrobatApp app;
    // Each look at the titles uses up one sighting. The first call finds the reader and gives up
    // without a prompt, the second is cancelled, and the third looks again after OK and finds it
    // gone. The title "About Acrobat Reader" never counts, or the wait would not end.
    int timesSeen = 3;
    app.ListWindowTitles = [&] {
        return QStringList{"About Acrobat Reader", timesSeen-- > 0 ? "ACROBAT READER - a.pdf" : QString()};
    };
    QVERIFY(!app.IsAvailable(false));
    prompts.Answer(PromptCancel);
    QVERIFY(!app.IsAvailable(true));
    prompts.Answer(PromptOk);
    QVERIFY(app.IsAvailable(true));
    QCOMPARE(prompts.TakeTexts().size(), 2);
    // Once the check has succeeded, a reader that appears later no longer makes it fail.
    timesSeen = 1;
    QVERIFY(app.IsAvailable(false));
}

void TPdfTest::AnswersRequests_data()
{
    QTest::addColumn<int>("word");
    QTest::addColumn<QByteArray>("request");
    QTest::addColumn<QByteArray>("answer");
    const QByteArray test = MakeRecord("ANFRAGE", "TESTARV");
    const auto link = [](const QByteArray& first) { return MakeRecord("ANFRAGE", "STLINKCALLBACK", first); };
    // An empty answer means that none is sent at all, while "?" means that the request was
    // answered without a result.
    QTest::newRow("test") << 110967 << test << QByteArray("ANTWORT ?");
    QTest::newRow("wide") << 110967 << MakeRecord("ANFRAGEW", "TESTARV") << QByteArray("ANTWORTW ?");
    QTest::newRow("handled") << 110967 << link("12") << QByteArray("ANTWORT 1");
    QTest::newRow("not handled") << 110967 << link("13") << QByteArray("ANTWORT ?");
    // An exception in the handler must not escape into the message loop; the answer is then the
    // same as for an unhandled link.
    QTest::newRow("handler fails") << 110967 << link("0") << QByteArray("ANTWORT ?");
    // 254 zeros and "12" fill all 256 bytes and leave no room for a closing null. Reading must
    // stop at the end of the field and still give 12.
    QTest::newRow("text without end")
        << 110967 << link(QByteArray(254, '0') + "12") << QByteArray("ANTWORT 1");
    QTest::newRow("other function") << 110967 << MakeRecord("ANFRAGE", "OTHER") << QByteArray();
    QTest::newRow("other word") << 1 << test << QByteArray();
    // Eight bytes are missing from the 8200, so the record is refused. In the next row the length
    // is right, but the size in the header is not.
    QTest::newRow("short") << 110967 << test.left(8192) << QByteArray();
    QTest::newRow("size field") << 110967 << QByteArray(test).replace(0, 1, "\1") << QByteArray();
}

void TPdfTest::AnswersRequests()
{
    QFETCH(int, word);
    QFETCH(QByteArray, request);
    GetAcrobatApp().OnLinkCallback = [](int first, int second) {
        if (first == 0)
            throw NqException("failed");
        return first == 12 && second == 34;
    };
    TMessageEndpoint plugIn;
    QByteArray answer;
    plugIn.OnMessage = [&](const TDataMessage& message) {
        const TPdfRecord record = TPdfRecord::FromBytes(message.data).value();
        answer = record.Text(TPdfRecord::Kind) + ' ' + record.Text(TPdfRecord::Result);
        QCOMPARE(record.Sender(), GetAcrobatApp().Address());
        // Bytes 264 to 1031 hold the function and both arguments, 3 * 256 = 768, and come back
        // unchanged.
        QCOMPARE(message.data.mid(264, 768), request.mid(264, 768));
    };
    const quint32 viewer = TMessageEndpoint::Find(TNqPdfKommHelperWindow::Caption, patience);
    // The answer arrives while Send is still running, so it can be compared right afterwards
    // without waiting.
    QVERIFY(plugIn.Send(viewer, quint32(word), request, patience));
    QTEST(answer, "answer");
}

void TPdfTest::RequestGetsItsAnswerDuringTheSend()
{
    TNqAcrobatApp peer;
    TPdfRecord record;
    record.SetText(TPdfRecord::Function, "TESTARV");
    // Both ends live in this process, so the peer must receive the request and reply before
    // SendRecord returns. The reply then replaces the contents of record, including the sender.
    QVERIFY(GetAcrobatApp().SendRecord(peer.Address(), record, true, false));
    QCOMPARE(record.Text(TPdfRecord::Kind), "ANTWORTW");
    QCOMPARE(record.Sender(), peer.Address());
    QVERIFY(!GetAcrobatApp().SendRecord(0, record, false, false));
    // The peer sends no answer to a function it does not know, and that makes the call fail just
    // as the address 0 does.
    record.SetText(TPdfRecord::Function, "OTHER");
    QVERIFY(!GetAcrobatApp().SendRecord(peer.Address(), record, false, false));
}

ORVANE_TEST(TPdfTest)
#include "pdf_test.moc"
