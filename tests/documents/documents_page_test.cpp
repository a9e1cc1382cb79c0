// The documents page on the demo catalogue. HTML documents have a test of their own.
#include "documents/documents_page.h"

#include "document_reader.h"
#include "documents/document_files.h"
#include "documents/document_text.h"
#include "documents/document_viewer.h"
#include "documents/documents_keys.h"
#include "documents/external_documents.h"
#include "documents/single_document_window.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/crypt.h"
#include "foundation/text/encodings.h"
#include "imaging/gear_classes.h"
#include "imaging/pdf_application.h"
#include "imaging/pdf_pages_view.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "pictures/picture_codecs.h"
#include "printing/print_request.h"
#include "support/made_pdf.h"
#include "support/scripted_windows.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

#include <QLineEdit>
#include <QPainter>
#include <QPdfDocument>
#include <QScrollBar>
#include <QSignalSpy>
#include <QSpinBox>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>

namespace {

// A black page and a white one, 16 x 16 pixels of one bit each.
QByteArray MakeTiffOfTwoPages()
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    // The header takes 8 bytes and the pixels of both pages 64, so the first directory starts at
    // 72. A directory has a count of 2 bytes, 8 entries of 12 and a link of 4, together 102.
    constexpr quint32 firstPage = 72;
    constexpr quint32 pageSize = 2 + 8 * 12 + 4;
    stream << quint16(0x4949) << quint16(42) << firstPage;
    // A page is 16 rows of 2 bytes, so the first 32 bytes are the black page and the rest the
    // white one.
    for (int pixels = 0; pixels < 64; ++pixels)
        stream << quint8(pixels < 32 ? 0x00 : 0xFF);
    for (const quint32 page : {0, 1}) {
        stream << quint16(8);
        // The entries must stay in rising order of their tags. The sixth says where the pixels
        // begin: 8 for the first page, 8 + 32 = 40 for the second.
        const std::pair<quint16, quint32> entries[] = {
            {256, 16}, {257, 16}, {258, 1}, {259, 1}, {262, 1}, {273, 8 + page * 32}, {278, 16}, {279, 32}};
        for (const auto& [tag, value] : entries)
            stream << tag << quint16(4) << quint32(1) << value;
        // The link to the next directory: 72 + 102 = 174 after the first page, and 0 after the
        // second, which ends the file's list of pages.
        stream << (page == 0 ? firstPage + pageSize : 0);
    }
    return bytes;
}

// Hidden labels are left out, since a text that nobody can see tells the reader nothing.
bool Tells(QWidget& widget, const QString& word)
{
    return std::ranges::any_of(widget.findChildren<QLabel*>(), [&](const QLabel* label) {
        return label->isVisible() && label->text().contains(word);
    });
}

}  // namespace

class TDocumentsPageTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs once before the tests, as the drawing views must be known before one of them opens a
    // drawing.
    void initTestCase() { RegisterDrawingViews(); }
    void ChaptersTurnPagesAndFollowTheReader();
    void KeepsItsPlaceThroughReloadingAndHistory();
    void ShowsWhatAnUpdateHasReplaced();
    void CyclesAndMissingOrDamagedFiles();
    void PdfWithNamedPagesOrPassword();
    void PdfLinksAndTheWayBack();
    void TextsInEitherEncoding();
    void StepsThroughHits_data();
    void StepsThroughHits();
    void ExternalChapters();
    void EncipheredDocumentsLookAndPrintTheSame_data();
    void EncipheredDocumentsLookAndPrintTheSame();
    void PrintingLeavesNoPlainCopy();
    void SvgWithAPictureBeside();
    void PagesOfATiffTurnAndPrint();
    void AsksBeforeAnythingRuns();
    void SingleWindows();
};

void TDocumentsPageTest::ChaptersTurnPagesAndFollowTheReader()
{
    TReader reader;
    reader.Choose("MANUAL", "00002");
    // The pointer turns null if the viewer is destroyed. Both chapters lie in the same file, so
    // the second has to turn the page in the same viewer, from 5 to 3.
    const QPointer<TArvDokuForm> viewer = reader.page.Viewer();
    QCOMPARE(reader.Position(), "5");
    reader.Choose("MANUAL", "00001");
    QVERIFY(viewer && reader.Position() == "3");

    auto& field = ControlOf<QLineEdit>(reader.page, "PageField");
    // Page numbers are typed in, and the tree has to follow. Page 2 lies before page 3, where the
    // first chapter under MANUAL opens, so it falls to "Betriebsanleitung".
    for (const auto& [page, chapter] : QList<std::pair<QString, QString>>{
             {"16", "Gleitringdichtung"}, {"7", "Aufstellen und anschließen"}, {"2", "Betriebsanleitung"}}) {
        field.setText(page);
        QTest::keyClick(&field, Qt::Key_Return);
        QCOMPARE(reader.Chapter(), chapter);
        // After the jump the field adds the number of pages to what was typed: "16" becomes "16 /
        // 20".
        QCOMPARE(field.text(), page + " / 20");
    }

    auto& pages = ControlOf<TPdfPagesView>(reader.page);
    QTest::keyClick(&pages, Qt::Key_End);
    QCOMPARE(reader.Chapter(), "Ersatzteile und Stilllegung");
    reader.Choose("REPAIR", "00001");
    // Zooming in makes the page wider than the view. Neither that nor one small step down may lead
    // away from page 13, where this chapter begins.
    ControlOf<QAction>(reader.page, "ZoomIn").trigger();
    pages.verticalScrollBar()->triggerAction(QScrollBar::SliderSingleStepAdd);
    QVERIFY(reader.Position() == "13" && pages.horizontalScrollBar()->maximum() > 0);
}

void TDocumentsPageTest::KeepsItsPlaceThroughReloadingAndHistory()
{
    TReader reader;
    reader.Choose("MANUAL", "00002");
    // Page 8 is away from page 5, where the chapter opens. Selecting the chapter again would give
    // 5, so 8 proves that the position itself was kept.
    reader.page.GoToPosition("8");
    THistoryObject entry = {.Valid = true, .Data = {}};
    reader.page.FillHistoryEntry(entry);
    reader.page.LoadTree();
    // Lets work that the reload has put off run before the place is checked.
    QCoreApplication::processEvents();
    QVERIFY(reader.Chapter() == "Aufstellen und anschließen" && reader.Position() == "8");

    reader.Choose("SEAL", "00001");
    reader.page.GoToHistoryEntry(entry);
    QVERIFY(reader.Chapter() == "Aufstellen und anschließen" && reader.Position() == "8");

    // The manual is not below this root, so the entry leads nowhere and no viewer is left. The
    // drawing is found here although its own language is DE.
    reader.page.SetRootDocument({"EN", "START-EN"});
    reader.page.GoToHistoryEntry(entry);
    QVERIFY(!reader.page.Viewer() && reader.page.HasDocument(drawing) && !reader.page.HasDocument(manual));
    // The entry still holds Valid = true from before. With no document in view it must be
    // overwritten with false, not left alone.
    reader.page.FillHistoryEntry(entry);
    QVERIFY(!entry.Valid);
}

void TDocumentsPageTest::ShowsWhatAnUpdateHasReplaced()
{
    TReader reader;
    reader.page.SelectDocumentChapter(torques);
    // The file changes behind the page while it is in view. No chapter is chosen again; the event
    // alone must make the page read it anew.
    WriteTextToFile(reader.FileOf(torques), "M8: 111 Nm");
    QEvent refresh(QEvent::LanguageChange);
    QCoreApplication::sendEvent(&reader.page, &refresh);
    QCOMPARE(reader.page.Viewer()->findChild<QTextBrowser*>()->toPlainText(), "M8: 111 Nm");
}

void TDocumentsPageTest::CyclesAndMissingOrDamagedFiles()
{
    TReader reader;
    reader.Choose("T-BACK", "00001");
    // This chapter leads back up the tree. It gets no children, or the tree would go on without
    // end.
    QCOMPARE(reader.page.ChapterTree().TreeView().GetSelectedItem()->ChildCount(), 0);

    // The file begins like a PDF but has nothing behind the header, so it must be called damaged
    // and not missing.
    WriteTextToFile(reader.FileOf(manual), "%PDF-1.4 and no more");
    for (const auto& [key, word] :
         {std::pair(TDocumentKey{"DE", "T-MISSING", "1"}, QString("nicht gefunden")),
          std::pair(manual, QString("beschädigt"))}) {
        reader.page.SelectDocumentChapter(key);
        // Searching with no readable document must do no harm.
        reader.page.SearchInDocument("Pumpe");
        QVERIFY(!reader.page.CanPrint());
        QVERIFY(Tells(reader.page, word));
    }
}

void TDocumentsPageTest::PdfWithNamedPagesOrPassword()
{
    // The second page can be reached by three kinds of name: the title of an outline entry, the
    // old list of destinations and the tree of names. The file has no cross-reference table, so
    // the objects must be found without one. Object 8 lies unused until the trailer names it
    // further down.
    const QByteArray pdf = R"(%PDF-1.4
1 0 obj <</Type /Catalog /Pages 2 0 R /Outlines 5 0 R
          /Dests <</old [4 0 R /Fit]>> /Names <</Dests <</Names [(kap.zwei) <</D [4 0 R /Fit]>>]>>>>>> endobj
2 0 obj <</Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 595 842]>> endobj
3 0 obj <</Type /Page /Parent 2 0 R>> endobj
4 0 obj <</Type /Page /Parent 2 0 R>> endobj
5 0 obj <</First 6 0 R>> endobj
6 0 obj <</Title (Pumpe) /Dest [3 0 R /Fit] /First 7 0 R>> endobj
7 0 obj <</Title (Wartung) /Dest [4 0 R /Fit]>> endobj
8 0 obj <</Filter /Standard /V 1 /R 2 /P -4 /O (no password fits these 32 bytes.)
          /U (no password fits these 32 bytes.)>> endobj
trailer <</Root 1 0 R>>)";
    TReader reader;
    WriteTextToFile(reader.FileOf(manual), pdf);
    reader.page.SelectDocumentChapter(manual);
    for (const QString& name : QStringList{"wartung", "old", "kap.zwei"}) {
        // Going back to page 1 first makes each name move the view by itself. Names are found
        // whatever their case: "wartung" finds "Wartung".
        reader.page.GoToPosition("pumpe");
        QCOMPARE(reader.Position(), "1");
        reader.page.GoToPosition(name);
        QCOMPARE(reader.Position(), "2");
    }

    // Another document is chosen first, so that the manual is not in view while its file is
    // replaced and is opened afresh afterwards.
    reader.page.SelectDocumentChapter(torques);
    // "/Root" stands in the trailer alone, so the replacement turns just that place into a
    // reference to object 8.
    WriteTextToFile(reader.FileOf(manual), QByteArray(pdf).replace("/Root", "/Encrypt 8 0 R /Root"));
    reader.page.SelectDocumentChapter(manual);
    QVERIFY(Tells(reader.page, "Passwort"));
    try {
        ReadDocumentText(reader.FileOf(manual), {});  // as the index does
        QFAIL("It was read");
    } catch (const NqException& error) {
        QVERIFY(error.Text().contains("Passwort"));
    }
    // A document that the page cannot show can still be handed to another program. The opening is
    // noted here by its file name.
    ControlOf<QAbstractButton>(*reader.page.Viewer(), "ButtonOpenOutside").click();
    QCOMPARE(reader.openings.Take(), QStringList("betriebsanleitung.pdf"));
}

// The pages are turned, and so are the areas of their links: those of the first lie below each other.
void TDocumentsPageTest::PdfLinksAndTheWayBack()
{
    // The first four lead to page 2 in different ways, the fifth to a mail address and the sixth
    // to a file beside the manual, with \374 for ü. The last is no address but a command to this
    // program, with line breaks in it.
    const QByteArrayList links = {"/Dest [4 0 R /XYZ 0 842 0]",
                                  "/A <</S /GoTo /D [4 0 R /Fit]>>",
                                  "/A <</S /GoTo /D (kap.zwei)>>",
                                  "/Dest /old",
                                  "/A <</S /URI /URI (mailto:service@example.com)>>",
                                  "/A <</S /GoToR /F (pr\\374fung.xls) /D [1 /Fit]>>",
                                  "/A <</S /URI /URI (E\\r\\n4110-0000\\r\\nA)>>"};
    QByteArray annotations;
    for (int left = 0; const QByteArray& link : links) {
        // Each area is a strip 30 points wide and as high as the page: link 2 covers 60 to 90.
        const QByteArray area = QByteArray::number(left) + " 0 " + QByteArray::number(left + 30) + " 842";
        annotations += "<</Subtype /Link /Rect [" + area + "] " + link + ">> ";
        left += 30;
    }
    TReader reader;
    WriteTextToFile(
        reader.FileOf(manual),
        MakePdf({"<</Type /Catalog /Pages 2 0 R /Dests <</old [4 0 R /Fit]>> "
                 "/Names <</Dests <</Names [(kap.zwei) <</D [4 0 R /XYZ 200 842 0]>>]>>>>>>",
                 "<</Type /Pages /Count 3 /Kids [3 0 R 4 0 R 5 0 R] /MediaBox [0 0 595 842] /Rotate 90>>",
                 "<</Type /Page /Parent 2 0 R /Annots [" + annotations + "]>>",
                 "<</Type /Page /Parent 2 0 R /Annots [<</Subtype /Link /Rect [0 0 595 842] /Dest [3 0 "
                 "R]>>]>>",
                 "<</Type /Page /Parent 2 0 R>>"}));
    reader.page.SelectDocumentChapter(manual);
    auto& pages = ControlOf<TPdfPagesView>(reader.page);
    auto& back = ControlOf<QAction>(reader.page, "LinkBack");
    // Turned, the page is 842 points wide and fills the view but for a gap on either side. In a
    // view of 874 pixels with a gap of 16, a point is one pixel, and link 2 has its middle at 16 +
    // 75 = 91 from the top.
    const auto placeOf = [&](int link) {
        const int gap = Scaled(16);
        return QPoint(100, gap + (30 * link + 15) * (pages.viewport()->width() - 2 * gap) / 842);
    };
    const auto showsHand = [&](int link) {
        // The first move goes one pixel aside, so that the second is a real move even if the mouse
        // already stands on the link.
        QTest::mouseMove(pages.viewport(), placeOf(link) + QPoint(1, 0));
        QTest::mouseMove(pages.viewport(), placeOf(link));
        return pages.viewport()->cursor().shape() == Qt::PointingHandCursor;
    };
    // The pages are drawn after opening, so this waits for the links and for the pictures of all
    // three pages.
    QTRY_VERIFY(showsHand(0) && pages.PicturesInMemory() == 3);
    // The number after the last link points below all strips, where no hand may appear. Nothing
    // has been followed yet, so there is no way back.
    QVERIFY(!showsHand(int(links.size())) && !back.isEnabled());
    QList<int> tops;
    for (const int link : {0, 1, 2, 3}) {
        QTRY_VERIFY(showsHand(link));
        QTest::mouseClick(pages.viewport(), Qt::LeftButton, {}, placeOf(link));
        // The first click has brought page 2 under the mouse, and that page is one large link back
        // to page 1. The second press of a double click must not follow it, or the position would
        // be 1 again.
        QTest::mouseDClick(pages.viewport(), Qt::LeftButton, {}, placeOf(link));  // only the second press
        QTest::mouseRelease(pages.viewport(), Qt::LeftButton, {}, placeOf(link));
        QCOMPARE(reader.Position(), "2");
        tops += pages.verticalScrollBar()->value();
        back.trigger();
        // One step back uses up the whole way, so the click and the double click together count as
        // one jump.
        QVERIFY(reader.Position() == "1" && !back.isEnabled());
    }
    QVERIFY(tops[0] == tops[1] && tops[2] > tops[1]);  // it leads to the middle of the page

    // The link to another file needs that file beside the manual.
    WriteTextToFile(QFileInfo(reader.FileOf(manual)).dir().filePath("prüfung.xls"), "1");
    QSignalSpy commands(&GetAcrobatApp(), &TNqAcrobatApp::OnArvLinkCommando);
    for (const int link : {4, 5, 6}) {
        QTRY_VERIFY(showsHand(link));
        QTest::mouseClick(pages.viewport(), Qt::LeftButton, {}, placeOf(link));
    }
    // The command arrives later, so it is waited for. The escapes in the link have become real
    // line breaks by then.
    QTRY_COMPARE(commands.value(0).value(0).toString(), "E\r\n4110-0000\r\nA");
    // The mail address comes without its "mailto:", and the command is not among the things
    // opened.
    QCOMPARE(reader.openings.Take(), QStringList({"service@example.com", "prüfung.xls"}));

    ShowDocumentSingle(reader.page, reader.FileOf(manual), {}, {}, {});
    const QWidget& window = *reader.form.OwnedForms().last();
    const auto& document = ControlOf<TArvDokuForm>(window);
    // The point lies just below the gap above the page, 20 against 16, and so inside the strip of
    // the first link.
    const auto click = [&](Qt::MouseButton button) {
        QTest::mouseClick(ControlOf<TPdfPagesView>(window).viewport(), button, {}, {100, Scaled(20)});
        return document.CurrentPosition();
    };
    QTRY_COMPARE(click(Qt::LeftButton), "2");
    // The back button of the mouse goes the same way back as the action does in the page.
    QCOMPARE(click(Qt::BackButton), "1");
}

void TDocumentsPageTest::TextsInEitherEncoding()
{
    const QTemporaryDir folder;
    const QString text = "Größe für 5 €";
    // Both kinds of file are written once in UTF-8 and once in code page 1252 and must read the
    // same. The € is a good probe, as Latin-1 does not have it.
    for (const QString& file : {folder.filePath("a.txt"), folder.filePath("a.htm")})
        for (const QByteArray& bytes : {WideToUtf8(text), WideToCp1252(text)}) {
            WriteTextToFile(file, bytes);
            QCOMPARE(ReadDocumentText(file, {}), text);
            // Here the language decides the code page. Without "SR" the byte for č would be read
            // as è, since 1250 and 1252 use the same one for both.
            WriteTextToFile(file, WideToCodePageText("Šrafovi čaure", 1250));
            QCOMPARE(ReadDocumentText(file, {}, "SR"), "Šrafovi čaure");
        }
}

void TDocumentsPageTest::StepsThroughHits_data()
{
    QTest::addColumn<QString>("number");
    QTest::addColumn<QString>("word");
    QTest::addColumn<QString>("lastChapter");
    QTest::newRow("PDF") << "BA-4100"
                         << "trockenlauf"
                         << "Betrieb und Störungen";
}

void TDocumentsPageTest::StepsThroughHits()
{
    QFETCH(QString, number);
    QFETCH(QString, word);
    TReader reader;
    // The data give just the number, so the full key is looked up from it.
    const TDocumentKey key = number == manual.number ? manual : sealGuide;
    reader.page.SelectDocumentChapter(key);
    reader.page.SearchInDocument(word);
    auto& previous = ControlOf<QAbstractButton>(reader.page, "ButtonFundstellePrevious");
    auto& next = ControlOf<QAbstractButton>(reader.page, "ButtonFundstelleNext");
    QVERIFY(next.isVisible() && !previous.isEnabled());
    // The search already shows the first hit, so the count starts at 1: three hits take two clicks
    // until the button for the next one is disabled.
    int count = 1;
    for (; next.isEnabled(); ++count) {
        next.click();
        // Each hit has to be painted in the colour of the marked one, not merely counted.
        QTRY_VERIFY(Shows(*reader.page.Viewer(), ColorOf(TSpecialColor::MarkedHotspot, QPalette(Qt::white))));
    }
    // The hits in the view must be as many as the word has in the plain text, whatever its case.
    QCOMPARE(count, ReadDocumentText(reader.FileOf(key), {}).count(word, Qt::CaseInsensitive));
    QTEST(reader.Chapter(), "lastChapter");
    // A word that is not there takes the buttons away.
    reader.page.SearchInDocument("Zeppelin");
    QVERIFY(!next.isVisible());
}

void TDocumentsPageTest::ExternalChapters()
{
    TReader reader;
    TScriptedWindows windows;
    // A chosen external document opens after a delay, so the noted openings are asked again until
    // the name turns up or the wait runs out. The list must hold this one name, so a file opened
    // twice at once would not pass.
    const auto waitForOpened = [&](const QString& name) {
        return QTest::qWaitFor([&] { return reader.openings.Take() == QStringList(name); });
    };
    reader.Choose("WORKSHOP", "00002");
    reader.Choose("WORKSHOP", "00004");  // the same file
    QVERIFY(waitForOpened("Prüfblätter.pdf"));
    QVERIFY(!reader.page.Viewer());
    // Chapter 00004 is left again before its delay is over, so it must not open. The wait is
    // longer than the double click time, to show that nothing comes late either.
    reader.Choose("WORKSHOP", "00003");
    reader.Choose("WORKSHOP", "00004");
    reader.Choose("WORKSHOP", "00003");  // on the way past it
    QTest::qWait(QApplication::doubleClickInterval() + 300);
    QCOMPARE(reader.openings.Take(), QStringList());
    reader.Choose("WORKSHOP", "00004");
    // Return opens the document at once, so there is no waiting here. The choice before it must
    // not add a second opening.
    QTest::keyClick(&reader.page.ChapterTree().TreeView(), Qt::Key_Return);
    QCOMPARE(reader.openings.Take(), QStringList("Prüfblätter.pdf"));
    THistoryObject entry;
    reader.page.FillHistoryEntry(entry);
    // Neither loading the tree again nor going back in the history counts as a choice by the
    // reader, so neither may open the file.
    reader.page.LoadTree();
    reader.Choose("WORKSHOP", "00003");
    QCOMPARE(reader.Position(), "2");
    reader.page.GoToHistoryEntry(entry);
    QCOMPARE(reader.openings.Take(), QStringList());

    reader.Encipher();
    reader.Choose("WORKSHOP", "00001");
    reader.Choose("WORKSHOP", "00004");
    // Before, this chapter left the page without a viewer. Now that the file is enciphered, the
    // page has something to print.
    QVERIFY(reader.page.CanPrint());

    reader.config.Write(keys::SavesExternalDocuments, true);
    reader.Choose("WORKSHOP", "00001");
    // The answer to the question where to save is laid ready before the chapter is chosen that
    // brings the question up.
    windows.Choose(reader.folder.filePath("copy.pdf"));
    reader.Choose("WORKSHOP", "00004");
    QVERIFY(waitForOpened("copy.pdf"));
    // The copy can be read without a password, so it was saved in plain.
    QVERIFY(ReadDocumentBytes(reader.folder.filePath("copy.pdf"), {}).startsWith("%PDF"));
}

void TDocumentsPageTest::EncipheredDocumentsLookAndPrintTheSame_data()
{
    QTest::addColumn<QString>("number");
    QTest::newRow("PDF") << "PB-4100";
    QTest::newRow("HTML") << sealGuide.number;
    QTest::newRow("text") << torques.number;
    QTest::newRow("drawing") << drawing.number;
}

void TDocumentsPageTest::EncipheredDocumentsLookAndPrintTheSame()
{
    QFETCH(QString, number);
    TReader reader;
    const TDevMode smallPaper = MakeDevMode({}, {{PrinterOption::Paper, "iso_a6_105x148mm"}});
    const auto look = [&] {
        // Choosing another chapter first makes the page open the document anew, so that after
        // enciphering it is really read from the changed file.
        reader.Choose("0", "00001");
        reader.page.SelectDocumentChapter({"DE", number, "1"});
        const QString file = reader.folder.filePath("printed.pdf");
        QPdfDocument printed;
        // If the page cannot print, nothing is loaded and the picture stays empty, which the
        // checks below turn into a failure.
        if (reader.page.CanPrint()) {
            reader.page.Viewer()->PrintOn(
                {.printer = {{}, smallPaper}, .outputFile = file, .allPages = false});
            printed.load(file);
        }
        return printed.render(0, {300, 300});
    };
    const QImage plain = look();
    // An empty sheet in the colour of the first pixel. Without this check two empty prints would
    // pass as the same.
    QImage blank = plain;
    blank.fill(plain.pixel(0, 0));
    QVERIFY(plain != blank);
    reader.Encipher();
    QCOMPARE(look(), plain);
}

void TDocumentsPageTest::PrintingLeavesNoPlainCopy()
{
    TTestPrintServer server;
    TReader reader;
    TScriptedWindows windows;
    reader.Encipher();
    // The time of a folder changes when an entry in it is made or removed. A plain copy would be
    // noticed even if it had been deleted again.
    const auto lastChange = [] { return QFileInfo(GetWritableTempDir()).lastModified(); };
    const QDateTime before = lastChange();
    for (const TDocumentKey& key : {manual, sealGuide, drawing}) {
        reader.page.SelectDocumentChapter(key);
        // The answer is laid ready before Print, which does not return until the dialog is done.
        windows.Answer([&](QWidget& dialog) {
            // Choosing another document while the dialog is open must do no harm to the printing
            // under way.
            reader.page.SelectDocumentChapter(key == manual ? drawing : manual);  // a late key press
            // For an enciphered document the dialog must not offer printing to a file, which would
            // leave a copy.
            QVERIFY(!dialog.findChild<QWidget*>("cb_ToFile"));
            ControlOf<QAbstractButton>(dialog, "rb_Range").click();  // the page in view, of twenty
            ControlOf<QAbstractButton>(dialog, "OKBtn").click();
        });
        reader.page.Print();
        QPdfDocument printed;
        printed.load(server.TakeJobs().value(0).pdfFile);
        // One page is expected of each document, the manual with its twenty included. If no job
        // arrived, value(0) gives an empty file name and the count is wrong.
        QCOMPARE(printed.pageCount(), 1);
    }
    QCOMPARE(lastChange(), before);
}

void TDocumentsPageTest::SvgWithAPictureBeside()
{
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::cyan);
    picture.save(folder.filePath("beside.png"));
    // The picture is named without a folder, so it can be found only from the place of the SVG
    // itself.
    WriteTextToFile(folder.filePath("b.svg"),
                    "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
                    "width='40' height='40'><image width='40' height='40' xlink:href='beside.png'/></svg>");
    ShowDocumentSingle(reader.page, folder.filePath("b.svg"), {}, {}, "b");
    QTRY_VERIFY(Shows(*reader.form.OwnedForms().last(), Qt::cyan));
}

void TDocumentsPageTest::PagesOfATiffTurnAndPrint()
{
    TReader reader;
    const QString file = QFileInfo(reader.FileOf(sealGuide)).dir().filePath("fax.tif");
    WriteTextToFile(file, MakeTiffOfTwoPages());
    ShowDocumentSingle(reader.page, file, {}, {}, "fax");
    QWidget& window = *reader.form.OwnedForms().last();
    // The pages differ in colour: black shows that the first is in view, and no black that it has
    // gone.
    QTRY_VERIFY(Shows(window, Qt::black));
    QVERIFY(Tells(window, "1 / 2"));
    window.findChild<QAction*>("NextPage")->trigger();
    QTRY_VERIFY(Tells(window, "2 / 2") && !Shows(window, Qt::black));

    const QString printed = reader.config.GetPdfPath() + "/printed.pdf";
    // Without allPages = false the whole document is printed, hence two pages although the second
    // alone is in view.
    ControlOf<TArvDokuForm>(window).PrintOn({.outputFile = printed});
    QPdfDocument pages;
    pages.load(printed);
    QCOMPARE(pages.pageCount(), 2);
}

void TDocumentsPageTest::AsksBeforeAnythingRuns()
{
    const QTemporaryDir folder;
    TNotedOpenings openings;
    TScriptedWindows windows;
    // Each name is a different reason to ask: an ending in capitals, two other endings that can
    // run, a script without an ending, a script behind a harmless ending, a file marked as
    // executable and a link to one of the others.
    const QStringList programs = {"a.EXE",      "a.desktop",  "a.py",    "script",
                                  "script.rtf", "marked.rtf", "link.rtf"};
    // The last name is left out because it is made as a link below. The plain file is added for
    // the check that needs no question.
    for (const QString& name : programs.first(programs.size() - 1) + QStringList{"plain.rtf"})
        WriteTextToFile(folder.filePath(name),
                        name.startsWith("script") ? QByteArray("#!/bin/sh\n") : QByteArray("x"));
    QFile::link("a.desktop", folder.filePath("link.rtf"));
    QFile::setPermissions(folder.filePath("marked.rtf"), QFile::ReadOwner | QFile::ExeOwner);
    for (const QString& name : programs) {
        // Each file must bring up its own question, and No must keep it from opening.
        windows.Press(ModalNo);
        QVERIFY2(!OpenDocumentExternally(folder.filePath(name)), qPrintable(name));
    }
    // One Yes is laid ready for two files: a.EXE asks, and the plain one opens without a question.
    windows.Press(ModalYes);
    QVERIFY(OpenDocumentExternally(folder.filePath("a.EXE")) &&
            OpenDocumentExternally(folder.filePath("plain.rtf")));
    QCOMPARE(openings.Take(), QStringList({"a.EXE", "plain.rtf"}));
}

void TDocumentsPageTest::SingleWindows()
{
    TReader reader;
    TScriptedWindows windows;
    WriteTextToFile(reader.folder.filePath("letter.rtf"), "x");
    // Of the four calls two make windows: the letter goes to another program, and the missing file
    // brings a message that is answered with OK.
    ShowDocumentSingle(reader.page, reader.FileOf(manual), {}, "12", "Wartung");
    ShowDocumentSingle(reader.page, reader.FileOf(torques), {}, {}, {});
    ShowDocumentSingle(reader.page, reader.folder.filePath("letter.rtf"), {}, {}, {});
    windows.Press(ModalOk);
    ShowDocumentSingle(reader.page, reader.folder.filePath("missing.pdf"), {}, {}, {});
    QCOMPARE(reader.openings.Take(), QStringList("letter.rtf"));

    // The first form is the page itself and is passed over.
    const QList<TNqForm*> opened = reader.form.OwnedForms().mid(1);
    QVERIFY(opened.size() == 2 && opened[0]->GetCaption() == "Wartung" && opened[1]->isVisible());
    QCOMPARE(ControlOf<TArvDokuForm>(*opened[0]).CurrentPosition(), "12");
    opened[0]->activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(opened[0]));
    // Ctrl+P brings up a dialog that would hold the test, so its closing is laid ready first. The
    // window must survive that and still close.
    windows.Answer(&QWidget::close);  // the choice of a printer
    QTest::keyClick(opened[0], Qt::Key_P, Qt::ControlModifier);
    opened[0]->close();
    // A closed window goes away a little later, so this waits until the page and the second window
    // are left.
    QTRY_COMPARE(reader.form.OwnedForms().size(), 2);
}

ORVANE_TEST(TDocumentsPageTest)
#include "documents_page_test.moc"
