// The documents page on the demo catalogue.
#include "documents/documents_page.h"

#include "document_reader.h"
#include "documents/browser_pages.h"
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
#include "imaging/pdf_pages_view.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "pictures/picture_codecs.h"
#include "printing/print_request.h"
#include "support/scripted_windows.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

#include <QLineEdit>
#include <QPainter>
#include <QPdfDocument>
#include <QScrollBar>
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
    constexpr quint32 firstPage = 72;
    constexpr quint32 pageSize = 2 + 8 * 12 + 4;
    stream << quint16(0x4949) << quint16(42) << firstPage;
    for (int pixels = 0; pixels < 64; ++pixels)
        stream << quint8(pixels < 32 ? 0x00 : 0xFF);
    for (const quint32 page : {0, 1}) {
        stream << quint16(8);
        const std::pair<quint16, quint32> entries[] = {
            {256, 16}, {257, 16}, {258, 1}, {259, 1}, {262, 1}, {273, 8 + page * 32}, {278, 16}, {279, 32}};
        for (const auto& [tag, value] : entries)
            stream << tag << quint16(4) << quint32(1) << value;
        stream << (page == 0 ? firstPage + pageSize : 0);
    }
    return bytes;
}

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
    // HTML pages are shown as on a machine without a browser. Those of one have a test of their own.
    void initTestCase()
    {
        RegisterDrawingViews();
        TBrowserPages::Program = "missing_program";
    }
    void ChaptersTurnPagesAndFollowTheReader();
    void AnchorsAndLinksOfHtml();
    void KeepsItsPlaceThroughReloadingAndHistory();
    void ShowsWhatAnUpdateHasReplaced();
    void CyclesAndMissingOrDamagedFiles();
    void PdfWithNamedPagesOrPassword();
    void TextsInEitherEncoding();
    void StepsThroughHits_data();
    void StepsThroughHits();
    void ExternalChapters();
    void EncipheredDocumentsLookAndPrintTheSame_data();
    void EncipheredDocumentsLookAndPrintTheSame();
    void WideDocumentsFitOnPaper_data();
    void WideDocumentsFitOnPaper();
    void PrintingLeavesNoPlainCopy();
    void HostileHtmlGetsNothing();
    void PicturesOfHtmlAtOddSizes();
    void OldHtmlShowsOrSaysWhyNot_data();
    void OldHtmlShowsOrSaysWhyNot();
    void HtmlShowsAsInABrowser_data();
    void HtmlShowsAsInABrowser();
    void AChapterClickedAgainLeavesTheLinkedDocument();
    void LinksIntoTablesAndLists();
    void StylesAndSizesOfHtml();
    void ColumnsHaveRoomForTheirWords();
    void PicturesOfAllKinds();
    void PagesOfATiffTurnAndPrint();
    void AsksBeforeAnythingRuns();
    void SingleWindows();
};

void TDocumentsPageTest::ChaptersTurnPagesAndFollowTheReader()
{
    TReader reader;
    reader.Choose("MANUAL", "00002");
    const QPointer<TArvDokuForm> viewer = reader.page.Viewer();
    QCOMPARE(reader.Position(), "5");
    reader.Choose("MANUAL", "00001");
    QVERIFY(viewer && reader.Position() == "3");

    auto& field = ControlOf<QLineEdit>(reader.page, "PageField");
    for (const auto& [page, chapter] : QList<std::pair<QString, QString>>{
             {"16", "Gleitringdichtung"}, {"7", "Aufstellen und anschließen"}, {"2", "Betriebsanleitung"}}) {
        field.setText(page);
        QTest::keyClick(&field, Qt::Key_Return);
        QCOMPARE(reader.Chapter(), chapter);
        QCOMPARE(field.text(), page + " / 20");
    }

    auto& pages = ControlOf<TPdfPagesView>(reader.page);
    QTest::keyClick(&pages, Qt::Key_End);
    QCOMPARE(reader.Chapter(), "Ersatzteile und Stilllegung");
    reader.Choose("REPAIR", "00001");
    ControlOf<QAction>(reader.page, "ZoomIn").trigger();
    pages.verticalScrollBar()->triggerAction(QScrollBar::SliderSingleStepAdd);
    QVERIFY(reader.Position() == "13" && pages.horizontalScrollBar()->maximum() > 0);
}

void TDocumentsPageTest::AnchorsAndLinksOfHtml()
{
    TReader reader;
    reader.Choose("SEAL", "00002");
    auto& browser = ControlOf<QTextBrowser>(reader.page);
    QCoreApplication::processEvents();
    QCOMPARE(browser.cursorForPosition({0, 24}).block().text(), "Einbauen");
    QCOMPARE(reader.Chapter(), "Gleitringdichtung einbauen");
    browser.verticalScrollBar()->setValue(browser.verticalScrollBar()->value() - 100);
    QCOMPARE(reader.Chapter(), "Gleitringdichtung ausbauen");

    emit browser.anchorClicked(QUrl("mailto:service@example.com"));
    QCoreApplication::processEvents();
    QCOMPARE(reader.openings.Take(), QStringList("service@example.com"));

    TScriptedWindows windows;
    windows.Press(ModalOk);
    emit browser.anchorClicked(QUrl("missing.html"));
    QCoreApplication::processEvents();

    const QString place = reader.Position();
    emit browser.anchorClicked(QUrl("WERKZEUG.html"));
    QTRY_COMPARE(reader.Position(), "none");
    ControlOf<QAction>(reader.page, "LinkBack").trigger();
    QCOMPARE(reader.Position(), place);

    reader.page.SelectDocumentChapter(torques);
    WriteTextToFile(reader.FileOf(sealGuide), "<base href='../gleitringdichtung/tools/'><p>Text");
    reader.page.SelectDocumentChapter(sealGuide);
    emit ControlOf<QTextBrowser>(reader.page).anchorClicked(QUrl("../werkzeug.html"));
    QTRY_COMPARE(reader.Position(), "none");
}

void TDocumentsPageTest::KeepsItsPlaceThroughReloadingAndHistory()
{
    TReader reader;
    reader.Choose("MANUAL", "00002");
    reader.page.GoToPosition("8");
    THistoryObject entry = {.Valid = true, .Data = {}};
    reader.page.FillHistoryEntry(entry);
    reader.page.LoadTree();
    QCoreApplication::processEvents();
    QVERIFY(reader.Chapter() == "Aufstellen und anschließen" && reader.Position() == "8");

    reader.Choose("SEAL", "00001");
    reader.page.GoToHistoryEntry(entry);
    QVERIFY(reader.Chapter() == "Aufstellen und anschließen" && reader.Position() == "8");

    reader.page.SetRootDocument({"EN", "START-EN"});
    reader.page.GoToHistoryEntry(entry);
    QVERIFY(!reader.page.Viewer() && reader.page.HasDocument(drawing) && !reader.page.HasDocument(manual));
    reader.page.FillHistoryEntry(entry);
    QVERIFY(!entry.Valid);
}

void TDocumentsPageTest::ShowsWhatAnUpdateHasReplaced()
{
    TReader reader;
    reader.page.SelectDocumentChapter(torques);
    WriteTextToFile(reader.FileOf(torques), "M8: 111 Nm");
    QEvent refresh(QEvent::LanguageChange);
    QCoreApplication::sendEvent(&reader.page, &refresh);
    QCOMPARE(reader.page.Viewer()->findChild<QTextBrowser*>()->toPlainText(), "M8: 111 Nm");
}

void TDocumentsPageTest::CyclesAndMissingOrDamagedFiles()
{
    TReader reader;
    reader.Choose("T-BACK", "00001");
    QCOMPARE(reader.page.ChapterTree().TreeView().GetSelectedItem()->ChildCount(), 0);

    WriteTextToFile(reader.FileOf(manual), "%PDF-1.4 and no more");
    for (const auto& [key, word] :
         {std::pair(TDocumentKey{"DE", "T-MISSING", "1"}, QString("nicht gefunden")),
          std::pair(manual, QString("beschädigt"))}) {
        reader.page.SelectDocumentChapter(key);
        reader.page.SearchInDocument("Pumpe");
        QVERIFY(!reader.page.CanPrint());
        QVERIFY(Tells(reader.page, word));
    }
}

void TDocumentsPageTest::PdfWithNamedPagesOrPassword()
{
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
        reader.page.GoToPosition("pumpe");
        QCOMPARE(reader.Position(), "1");
        reader.page.GoToPosition(name);
        QCOMPARE(reader.Position(), "2");
    }

    reader.page.SelectDocumentChapter(torques);
    WriteTextToFile(reader.FileOf(manual), QByteArray(pdf).replace("/Root", "/Encrypt 8 0 R /Root"));
    reader.page.SelectDocumentChapter(manual);
    QVERIFY(Tells(reader.page, "Passwort"));
    ControlOf<QAbstractButton>(*reader.page.Viewer(), "ButtonOpenOutside").click();
    QCOMPARE(reader.openings.Take(), QStringList("betriebsanleitung.pdf"));
}

void TDocumentsPageTest::TextsInEitherEncoding()
{
    const QTemporaryDir folder;
    const QString text = "Größe für 5 €";
    for (const QString& file : {folder.filePath("a.txt"), folder.filePath("a.htm")})
        for (const QByteArray& bytes : {WideToUtf8(text), WideToCp1252(text)}) {
            WriteTextToFile(file, bytes);
            QCOMPARE(ReadDocumentText(file, {}), text);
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
    QTest::newRow("HTML") << "RA-4115"
                          << "HÜLSE"
                          << "Gleitringdichtung einbauen";
}

void TDocumentsPageTest::StepsThroughHits()
{
    QFETCH(QString, number);
    QFETCH(QString, word);
    TReader reader;
    const TDocumentKey key = number == manual.number ? manual : sealGuide;
    reader.page.SelectDocumentChapter(key);
    reader.page.SearchInDocument(word);
    auto& previous = ControlOf<QAbstractButton>(reader.page, "ButtonFundstellePrevious");
    auto& next = ControlOf<QAbstractButton>(reader.page, "ButtonFundstelleNext");
    QVERIFY(next.isVisible() && !previous.isEnabled());
    int count = 1;
    for (; next.isEnabled(); ++count) {
        next.click();
        QTRY_VERIFY(Shows(*reader.page.Viewer(), ColorOf(TSpecialColor::MarkedHotspot, QPalette(Qt::white))));
    }
    QCOMPARE(count, ReadDocumentText(reader.FileOf(key), {}).count(word, Qt::CaseInsensitive));
    QTEST(reader.Chapter(), "lastChapter");
    reader.page.SearchInDocument("Zeppelin");
    QVERIFY(!next.isVisible());
}

void TDocumentsPageTest::ExternalChapters()
{
    TReader reader;
    TScriptedWindows windows;
    reader.Choose("WORKSHOP", "00002");
    reader.Choose("WORKSHOP", "00004");  // the same file
    QCOMPARE(reader.openings.Take(), QStringList("Prüfblätter.pdf"));
    QVERIFY(!reader.page.Viewer());
    THistoryObject entry;
    reader.page.FillHistoryEntry(entry);
    reader.page.LoadTree();
    reader.Choose("WORKSHOP", "00003");
    QCOMPARE(reader.Position(), "2");
    reader.page.GoToHistoryEntry(entry);
    QCOMPARE(reader.openings.Take(), QStringList());

    reader.Encipher();
    reader.Choose("WORKSHOP", "00001");
    reader.Choose("WORKSHOP", "00004");
    QVERIFY(reader.page.CanPrint());

    reader.config.Write(keys::SavesExternalDocuments, true);
    reader.Choose("WORKSHOP", "00001");
    windows.Choose(reader.folder.filePath("copy.pdf"));
    reader.Choose("WORKSHOP", "00004");
    QCOMPARE(reader.openings.Take(), QStringList("copy.pdf"));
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
        reader.Choose("0", "00001");
        reader.page.SelectDocumentChapter({"DE", number, "1"});
        const QString file = reader.folder.filePath("printed.pdf");
        QPdfDocument printed;
        if (reader.page.CanPrint()) {
            reader.page.Viewer()->PrintOn(
                {.printer = {{}, smallPaper}, .outputFile = file, .allPages = false});
            printed.load(file);
        }
        return printed.render(0, {300, 300});
    };
    const QImage plain = look();
    QImage blank = plain;
    blank.fill(plain.pixel(0, 0));
    QVERIFY(plain != blank);
    reader.Encipher();
    QCOMPARE(look(), plain);
}

void TDocumentsPageTest::WideDocumentsFitOnPaper_data()
{
    QTest::addColumn<QString>("html");
    const QString words = QString("Text ").repeated(40);
    QTest::newRow("table") << "<table width=1200><tr><td width=1100>A<td bgcolor=red>B</table>";
    QTest::newRow("listing") << "<pre>" + words + "<b style='background:red'>B</b></pre>";
    QTest::newRow("very long line") << "<p style='white-space:nowrap'>" + words.repeated(9) +
                                           "<b style='background:red'>B</b>";
}

void TDocumentsPageTest::WideDocumentsFitOnPaper()
{
    QFETCH(QString, html);
    TReader reader;
    WriteTextToFile(reader.FileOf(sealGuide), html.toUtf8());
    reader.page.SelectDocumentChapter(sealGuide);
    const QString file = reader.folder.filePath("printed.pdf");
    reader.page.Viewer()->PrintOn({.outputFile = file});
    QPdfDocument printed;
    printed.load(file);
    const QImage page = printed.render(0, {1200, 1700});
    int red = 0;
    for (int y = 0; y < page.height(); ++y)
        for (int x = 0; x < page.width(); ++x)
            red += page.pixelColor(x, y) == Qt::red ? 1 : 0;
    QVERIFY(red > 20);
}

void TDocumentsPageTest::PrintingLeavesNoPlainCopy()
{
    TTestPrintServer server;
    TReader reader;
    TScriptedWindows windows;
    reader.Encipher();
    const auto lastChange = [] { return QFileInfo(GetWritableTempDir()).lastModified(); };
    const QDateTime before = lastChange();
    for (const TDocumentKey& key : {manual, sealGuide, drawing}) {
        reader.page.SelectDocumentChapter(key);
        windows.Answer([&](QWidget& dialog) {
            reader.page.SelectDocumentChapter(key == manual ? drawing : manual);  // a late key press
            QVERIFY(!dialog.findChild<QWidget*>("cb_ToFile"));
            ControlOf<QSpinBox>(dialog, "ed_Last").setValue(1);  // the manual has twenty pages
            ControlOf<QAbstractButton>(dialog, "OKBtn").click();
        });
        reader.page.Print();
        QPdfDocument printed;
        printed.load(server.TakeJobs().value(0).pdfFile);
        QVERIFY(printed.pageCount() > 0);
    }
    QCOMPARE(lastChange(), before);
}

void TDocumentsPageTest::HostileHtmlGetsNothing()
{
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    const QString secret = reader.folder.filePath("secret.png");
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::magenta);
    picture.save(secret);
    picture.fill(Qt::cyan);
    picture.save(folder.filePath("../shared.png"));
    QFile::link(secret, folder.filePath("link.png"));
    WriteTextToFile(folder.filePath("inner.svg"),
                    "<svg xmlns:xlink='http://www.w3.org/1999/xlink'><image width='40' "
                    "height='40' xlink:href='" +
                        secret.toUtf8() + "'/></svg>");
    const QString outside = folder.relativeFilePath(reader.folder.filePath("style.css"));
    WriteTextToFile(folder.filePath(outside), "p { background-color: #ff00ff; }");
    WriteTextToFile(folder.filePath("run.sh"), "#!/bin/sh\n");

    QString html = "<head><link rel='stylesheet' type='text/css' href='" + outside +
                   "'></head><script>alert()</script><p>Text";
    for (const QString& source :
         QStringList{secret, "file://" + secret, folder.relativeFilePath(secret), "link.png",
                     folder.filePath("inner.svg"), "http://localhost/x.png", "../shared.png"})
        html += "<img width='40' height='40' src='" + source + "'>";
    WriteTextToFile(reader.FileOf(sealGuide),
                    (html + "<table background='" + secret + "'><td>Cell</table>").toUtf8());
    reader.page.SelectDocumentChapter(sealGuide);
    QTRY_VERIFY(Shows(reader.page, Qt::cyan));
    QVERIFY(!Shows(reader.page, Qt::magenta));

    auto& browser = ControlOf<QTextBrowser>(reader.page);
    for (const QString& link :
         QStringList{"run.sh", "file:///bin/sh", outside, QString(outside).replace(u'/', u'\\'),
                     "javascript:alert()", "https://localhost/page"})
        emit browser.anchorClicked(QUrl(link));
    QCoreApplication::processEvents();
    QCOMPARE(reader.openings.Take(), QStringList("page"));
    QVERIFY(browser.toPlainText().startsWith("Text"));
}

// The small one must not take the stripe from the large one, nor the tall one all memory.
void TDocumentsPageTest::PicturesOfHtmlAtOddSizes()
{
    TReader reader;
    QImage picture(200, 200, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter(&picture).fillRect(100, 0, 8, 200, Qt::cyan);
    picture.convertToFormat(QImage::Format_Mono, {0xffffffff, 0xff00ffff})
        .save(QFileInfo(reader.FileOf(sealGuide)).dir().filePath("a.png"));
    WriteTextToFile(reader.FileOf(sealGuide), "<img src='a.png' width='100'><img src='a.png' width='8'>"
                                              "<p><img src='./a.png' width='9' height='1e30'>");
    reader.page.SelectDocumentChapter(sealGuide);
    QTRY_VERIFY(Shows(reader.page, Qt::cyan));
}

void TDocumentsPageTest::OldHtmlShowsOrSaysWhyNot_data()
{
    QTest::addColumn<QByteArray>("html");
    QTest::addColumn<QString>("text");  // none: the notice
    QTest::newRow("frames") << QByteArray(
                                   "<frameset cols='9,*'><frame src='a.htm'><frame src='b.htm'></frameset>")
                            << QString();
    QTest::newRow("tables in tables") << QByteArray("<table><tr><td>").repeated(3000) << QString();
    QTest::newRow("link without head")
        << QByteArray("<html><link rel=stylesheet href='a.css'><body>Pumpe") << "Pumpe";
    QTest::newRow("missing picture") << QByteArray("<p>Die <img src='a.png' alt='Pumpe'>") << "Die Pumpe";
    QTest::newRow("Cyrillic") << QByteArray("<meta http-equiv=Content-Type content='text/html; "
                                            "charset=windows-1251'><body>\xCD\xE0\xF1\xEE\xF1")
                              << "Насос";
    QTest::newRow("Latin 1") << QByteArray("<meta charset=\"iso-8859-1\"><p>\x80 5, \xD6l") << "€ 5, Öl";
}

void TDocumentsPageTest::OldHtmlShowsOrSaysWhyNot()
{
    QFETCH(QByteArray, html);
    QFETCH(QString, text);
    TReader reader;
    WriteTextToFile(reader.FileOf(sealGuide), html);
    reader.page.SelectDocumentChapter(sealGuide);
    QCOMPARE(reader.page.CanPrint(), !text.isEmpty());
    if (text.isEmpty())
        QVERIFY(Tells(reader.page, "Browser"));
    else
        QCOMPARE(ControlOf<QTextBrowser>(reader.page).toPlainText().trimmed(), text);
}

void TDocumentsPageTest::HtmlShowsAsInABrowser_data()
{
    QTest::addColumn<QString>("html");
    QTest::addColumn<QString>("text");  // "*": a picture; for the other signs see SignsOf
    const auto row = [](const char* name, const QString& html, const QString& text) {
        QTest::newRow(name) << html << text;
    };
    row("blocks",
        "<h1>A</h1><img src='a.png'>b<section><h3>C</h3><article>D</article><aside>E</aside></section>",
        "A|*b|C|D|E");
    row("a quotation mark too many", "A <a href=\"b.html\"\">B</a> 16 bar, <a href=\"c.html\">C</a>",
        "A B 16 bar, C");
    row("hidden",
        "<style><!-- .x {display: none} --></style>A<span class=x>no</span>"
        "<div class=x><p>no</p><ul><li>no</ul></div><table><tr class=x><td>no<tr><td>B</table>"
        "C<table class=x><tr><td>no</table><p style='display:none'>no</p><p>D<p class=x>no<div>E</div>",
        "A|B|C|D|E");
    row("shown by another rule",
        "<style>.x{display:none} .k80 .x{display:block} .x a{display:inline} .y:hover{display:block}</style>"
        "<p class=x>no <a>no</a></p><p class='x y'>A<div class=k80><p class=x>B",
        "A|B");
    row("less than", "<p>p < 5 bar, T > 3</p><table><tr><td><5</table>", "p < 5 bar, T > 3|<5");
    row("shown by a script", "<script>show('a')</script><p style='display:none'>A", "A");
    row("areas", "<img src='a.png'><map><area href='b.htm' alt='Pumpe'><area href='Motor.htm'></map>",
        "*|Pumpe   Motor");
    row("embedded",
        "<p><svg viewBox='0 0 9 9'><text>no</text></svg><object data='a.png'>no</object><embed src='a.png'>"
        "<iframe src='Motor.htm'></iframe>",
        "***Motor");
    row("numbers",
        "<ol start=3><li><p>A</p><li>B<ul><li>C</ul><li value=7>D</ol><ol type=a start=5><li>E</ol>"
        "<ol start=1><li>F<li>G<li value=9>H</ol><ol start=3 style='list-style:upper-roman'><li>I</ol>"
        "<ul><li><input type=checkbox checked>J<li><input type=checkbox>K</ul>",
        "3. A|4. B|C|7. D|e. E|F|G|9. H|III. I|☑ J|☐ K");
    row("raised and lowered",
        "<style>sub,sup{font-size:75%;line-height:0;position:relative;vertical-align:baseline}"
        "sup{top:-.5em}</style>10<sup>5</sup>Pa, H<sub>2</sub>O",
        "10^5Pa, H_2O");
    row("rules that Qt doesn't know",
        "<style>@charset 'utf-8'; @font-face{src:url(a;b)} :root{--c:#f00} a:not(.b){color:red} .x{*zoom:1} "
        ".x{filter:progid:a.b(c='}')} /* } */ @supports (display:grid){.old{text-decoration:line-through}} "
        ".red{color:blue; &:hover{color:blue} color:red !important; color:var(--c)} .red{color:green}</style>"
        "<b class=old>45</b> 50 <a class=red>A</a><a class=x>B</a>",
        "~45 50 !AB");
    row("media",
        "<style media=print>p{color:red}</style><style>@media (max-width:500px){p{color:red}} "
        "@media only screen and (min-width:62em){.a{color:red}} @media print, (width>=600px){.b{color:red}} "
        "@media not print{.c{color:red}}</style><p class=a>A<p class=b>B<p class=c>C<p>D",
        "!A|!B|!C|D");
    row("linked sheets",
        "<link rel=stylesheet href='a.css'><link rel=stylesheet media=print href='b.css'>A<i class=old>B</i>",
        "A~B");
    row("selectors",
        "<style>ul.a > li + li b, [title^=x], #c{color:red} .a .a > b{color:red}</style><ul "
        "class=a><li><b>A</b>"
        "<li><b>B</b></ul><p title=xy>C<p id=c>D<div class=a><div class=a><b>E</b></div><b>F</b></div>",
        "A|!B|!C|!D|!E|F");
    row("struck out", "<s>A <a href='b.htm' style='text-decoration:none'>B</a></s> C", "~A ~B C");
    row("white on an unknown ground",
        "<p style='color:#fff;background:var(--x)'>A<p style='color:#fff;background:#900'>B", "A|?B");
    row("borders",
        "<style>td{border:0 solid red} .grid td{border-width:1px}</style><table><tr><td>A</table>"
        "<table class=grid><tr><td>B</table><table><tr><td style='border:solid windowtext 1.0pt'>C</table>",
        "A|[B|[C");
    row("white on a known ground",
        "<style>p{background:#900 url(a.png) no-repeat;color:#fff} .g{background:linear-gradient(red,blue)} "
        "thead{background:#036;color:#fff}</style><body bgcolor=navy text=white>A<p>B<p class=g>C"
        "<table><thead><tr><td>D</thead></table>",
        "A|?B|?C|?D");
    row("lines without a block",
        "<div>5</div>10<ul><li><div>5</div><b>10</b><li></li></ul><table><tr><td><div>5</div>15</table>"
        "<p>A<i style='display:block'>5</i><i style='display:block'>10</i>B",
        "5|10|5|10| |5|15|A|5|10|B");
    row("columns without a table",
        "<style>.row{display:flex} i{display:inline-block}</style><div class=row><b>M8</b><b>25</b></div>"
        "<p><i>M8</i><i>25</i><p><b style='margin-right:2em'>5</b>10, (<b style='padding:2px'>5</b>)",
        "M8 25 |M8 25 |5 10, (5)");
    row("formulas",
        "<math><mfrac><mn>3</mn><mn>4</mn></mfrac><annotation>no</annotation></math>, "
        "<math><mfrac><mrow><mi>a"
        "</mi><mo>+</mo><mi>b</mi></mrow><mn>4</mn></mfrac></math>, <math><msup><mn>10</mn><mn>5</mn></msup>"
        "</math>, 10<span style='position:relative;top:-.4em'>5</span>",
        "3/4, (a+b)/4, 10^5, 10^5");
    row("more formulas",
        "<math><mn>2</mn><mfrac><mn>3</mn><mn>4</mn></mfrac></math>, <math><msqrt><mn>2</mn></msqrt></math>, "
        "<math><msqrt><mi>a</mi><mo>+</mo><mi>b</mi></msqrt></math>, "
        "<math><mroot><mn>8</mn><mn>3</mn></mroot>"
        "</math>, <math><msup><mfrac><mn>1</mn><mn>2</mn></mfrac><mn>3</mn></msup></math>, "
        "<i><math><mi>A</mi>"
        "</math></i><i aria-hidden=true>no</i>",
        "2 3/4, √2, √(a+b), 8^(1/3), (1/2)^3, A");
    row("blocks in what has none",
        "<del><p>A</p></del><p>B</p><span style='color:red'><div>C</div>D</span><p>E</p><s>F<div>G</div></s>H"
        "<p><font color=red>I<p>J",
        "~A|B|!C|!D|E|~F|~G|H|!I|!J");
    row("texts beside the cells", "<table>A<tr>B<td>C</table>", "A B |C");
    row("names of characters",
        "5 k&ohm;, &half;, &leq; 5, M&uumlller, &#8212 R&D &foo; &lt;b&gt; &notin;"
        "<table><tr><td>&LT;</table>",
        "5 kΩ, ½, ≤ 5, Müller, — R&D &foo; <b> ∉|<");
    row("hidden rows and items",
        "<table><tr><td>A<td>B<tr style='display:none'><td rowspan=2>no<td>no<tr><td>C<td>D</table>"
        "<ol start=2><li style='display:none'>no<li><ul><li>E</ul><li>F</ol><div "
        "style='display:none'><p><b>no</p></div><p>G",
        "A|B|C|D|2.  |E|3. F|G");
    row("texts of objects",
        "<style>.x{position:absolute;clip:rect(0,0,0,0)} .y{position:absolute;left:-999em}</style><input "
        "value='42 mm'><input type=hidden value=no><img data-src='a.png' alt=A><i class=x>no</i><i class=y>no"
        "</i><select><option>B<option>C</select>",
        "42 mmA|B|C");
    row("base", "<base href='sub/'><img src='../a.png' alt=no><img src='a.png' alt=A>", "*A");
    row("light and dark",
        "<style>@media (prefers-color-scheme:dark){.a{display:none}} @media "
        "(prefers-color-scheme:light){.b{display:none}}</style><p class=a>A<p class=b>no",
        "A");
    row("newer selectors",
        "<style>.x:not(.y):not(.z){color:red} .a:is(.b,.c), p:has(>.d), i:last-of-type, b:only-child, "
        "td:nth-last-child(2n), [id=E i]{display:none}</style><p class=x>A<p class='x y'>B<p class='a c'>no"
        "<p><i class=d>no</i><p>C<i>D</i><i>no</i><p><b>no</b><p id=e>no<table><tr><td>no<td>F<td>no<td>G"
        "</table>",
        "!A|B|CD|F|G");
    row("signs in the place of letters",
        "<i style='font-family:Symbol'>&middot;<b style='font:7pt \"Times New Roman\"'>&nbsp;a </b>&nbsp;m"
        "&#61616;</i><i style='font-family:Wingdings'>à</i>",
        "• a  µ°→");
    row("invisible",
        "<style>a{visibility:hidden} p:hover a{visibility:visible}</style><script></script><p>80<a>no</a>",
        "80");
    row("visible in what is not",
        "10<i style='visibility:hidden'>no<b style='visibility:visible'>B</b></i>"
        "<p style='display:none'>no<b style='visibility:visible'>no</b>",
        "10 B");
    row("texts of a style sheet",
        "<style>.warn:before{content:'Warnung: ';color:red} .unit::after{content:' ' attr(title)} "
        ".neg:before{content:'\\2212 '} .x:after{content:'.';visibility:hidden} b:before{content:'\\f0c1'} "
        "td:after{content:'%'} p:hover:after{content:'no'} .note:before{content:'; "
        "\"A\"';display:block}</style>"
        "<p class=warn><i class=unit title=Nm>25</i>, <i class='neg x'>5</i><p class=note><b>B</b>"
        "<table><tr><td>C</table>",
        "!Warnung: 25 Nm, −5|; \"A\"|B|C%");
    row("counters",
        "<style>h2{counter-increment:a;counter-reset:b} h3{counter-increment:b} "
        "h2:before{content:counter(a,upper-roman) '. '} h3:before{content:counter(a) '.' counter(b) ' '} "
        "ol{counter-reset:i} li{display:block} li:before{counter-increment:i;content:counters(i,'.') ' '}"
        "</style><h2>A</h2><h3>B</h3><h3>C</h3><h2>D</h2><h3>E</h3><ol><li>F<ol><li>G<li>H</ol><li>I</ol>",
        "I. A|1.1 B|1.2 C|II. D|2.1 E|1 F|1.1 G|1.2 H|2 I");
}

static QString SignsOf(const QTextBlock& block, const QTextCharFormat& format)
{
    const QTextCursor place(block);
    const QTextTable* table = place.currentTable();
    QString signs;
    for (const auto& [isTrue, sign] :
         {std::pair(table && table->cellAt(place).format().toTableCellFormat().leftBorder() > 0, u'['),
          std::pair(format.fontStrikeOut(), u'~'),
          std::pair(format.verticalAlignment() == QTextCharFormat::AlignSuperScript, u'^'),
          std::pair(format.verticalAlignment() == QTextCharFormat::AlignSubScript, u'_'),
          std::pair(format.foreground().color() == Qt::red, u'!'),
          std::pair(format.foreground().color() == Qt::white, u'?')})
        if (isTrue)
            signs += sign;
    return signs;
}

void TDocumentsPageTest::HtmlShowsAsInABrowser()
{
    QFETCH(QString, html);
    QFETCH(QString, text);
    TReader reader;
    QImage(9, 9, QImage::Format_RGB32).save(QFileInfo(reader.FileOf(sealGuide)).dir().filePath("a.png"));
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    WriteTextToFile(folder.filePath("a.css"), "@import 'c.css'; @import 'a.css';");
    WriteTextToFile(folder.filePath("b.css"), "i{display:none}");
    WriteTextToFile(folder.filePath("c.css"), ".old{text-decoration:line-through}");
    WriteTextToFile(reader.FileOf(sealGuide), html.toUtf8());
    reader.page.SelectDocumentChapter(sealGuide);
    QStringList lines;
    const QTextDocument& document = *ControlOf<QTextBrowser>(reader.page).document();
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        lines += QString();
        for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece)
            lines.last() += SignsOf(block, piece.fragment().charFormat()) + piece.fragment().text();
    }
    lines.removeAll(QString());
    QString shown = lines.join(u'|').replace(QChar::ObjectReplacementCharacter, u'*');
    shown.replace(QChar::Nbsp, u' ');
    QCOMPARE(shown.trimmed(), text);
}

void TDocumentsPageTest::AChapterClickedAgainLeavesTheLinkedDocument()
{
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    WriteTextToFile(reader.FileOf(sealGuide), "<p>A");
    WriteTextToFile(folder.filePath("b.htm"), "<p>B");
    reader.page.SelectDocumentChapter(sealGuide);
    auto& browser = ControlOf<QTextBrowser>(reader.page);
    emit browser.anchorClicked(QUrl("b.htm"));
    QTRY_COMPARE(browser.toPlainText(), "B");
    auto& tree = ControlOf<TArvKapitelTreeView>(reader.page).TreeView();
    emit tree.CellClicked({.item = tree.GetSelectedItem(), .column = 0}, {});
    QCOMPARE(browser.toPlainText(), "A");
}

void TDocumentsPageTest::LinksIntoTablesAndLists()
{
    TReader reader;
    const QByteArray gap = QByteArray("<p>Text</p>").repeated(100);
    const QString longFile = QFileInfo(reader.FileOf(sealGuide)).dir().filePath("long.htm");
    WriteTextToFile(
        longFile,
        QByteArray("<h2>Text</h2><p>" + QByteArray("Text ").repeated(100) + "<ul><li>a</ul>").repeated(1500) +
            "<p id='b'>B</p>" + gap);
    WriteTextToFile(reader.FileOf(sealGuide),
                    gap + "<table id='t' width='100%'><tr id='r'><td id='c'><p>A</p></table>" + gap +
                        "<ol id='l'><li>B</ol>" + gap);
    reader.page.SelectDocumentChapter(sealGuide);
    auto& browser = ControlOf<QTextBrowser>(reader.page);
    for (const QString& link : QStringList{"#l", "#t", "#l", "#r", "#l", "#c", "long.htm#b"}) {
        emit browser.anchorClicked(QUrl(link));
        QCoreApplication::processEvents();
        QCOMPARE(browser.cursorForPosition({browser.viewport()->width() / 2, 24}).block().text(),
                 QString(link == u"#l" || link == u"long.htm#b" ? u'B' : u'A'));
    }
}

void TDocumentsPageTest::StylesAndSizesOfHtml()
{
    TReader reader;
    QImage(300, 200, QImage::Format_RGB32).save(QFileInfo(reader.FileOf(sealGuide)).dir().filePath("a.png"));
    WriteTextToFile(reader.FileOf(sealGuide), "<!--[if mso]><style>b {color: blue}</style><![endif]-->"
                                              "<STYLE type='text/css'>\n<!--\nb {color: red}\n-->\n</STYLE>"
                                              "<!-- <style> --><b>A</b><del>B</del>"
                                              "<img src='a.png' style='width:60px;height:20px'>"
                                              "<img src='a.png' width='50%'><img src='a.png' width='100%'>");
    reader.page.SelectDocumentChapter(sealGuide);
    QList<QTextCharFormat> formats;
    const QTextBlock line = ControlOf<QTextBrowser>(reader.page).document()->firstBlock();
    for (QTextBlock::iterator piece = line.begin(); !piece.atEnd(); ++piece)
        formats += piece.fragment().charFormat();
    QCOMPARE(formats.size(), 5);
    QCOMPARE(formats[0].foreground().color(), Qt::red);
    QVERIFY(formats[1].fontStrikeOut());
    QCOMPARE(formats[2].toImageFormat().width(), 3 * formats[2].toImageFormat().height());
    QCOMPARE(formats[4].toImageFormat().width(), 2 * formats[3].toImageFormat().width());
}

void TDocumentsPageTest::ColumnsHaveRoomForTheirWords()
{
    TReader reader;
    WriteTextToFile(reader.FileOf(sealGuide),
                    "<table width='90'><tr><td width='60'>Teil</td><td width='20'>Bestellmenge</td></table>"
                    "<table cellpadding=0><tr><td style='padding:0cm 5.4pt'>8,8<td>10,9</table>"
                    "<table cellpadding=0><tr><td style='padding:1px'>25<td>36.50 Nm</table>");
    reader.page.SelectDocumentChapter(sealGuide);
    const QTextDocument& text = *ControlOf<QTextBrowser>(reader.page).document();
    QTRY_COMPARE(text.find("Bestellmenge").block().layout()->lineCount(), 1);
    const auto paddingOf = [&](const QString& words) {
        const QTextCursor cell = text.find(words);
        return cell.currentTable()->cellAt(cell).format().toTableCellFormat().rightPadding();
    };
    QCOMPARE(paddingOf("8,8"), 7);
    QCOMPARE(paddingOf("25"), 3);
}

void TDocumentsPageTest::PicturesOfAllKinds()
{
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::cyan);
    WriteTextToFile(folder.filePath("a.tif"), WritePicture({picture}, TExportFormat::Tiff));
    const QByteArray svg =
        "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
        "width='40' height='40'>";
    WriteTextToFile(folder.filePath("a.svg"), svg + "<rect width='40' height='40' fill='#f0f'/></svg>");
    WriteTextToFile(
        reader.FileOf(sealGuide),
        "<img src='a.tif'><img src='a.svg'><img src='data:image/svg+xml,%3Csvg xmlns=%22http://"
        "www.w3.org/2000/svg%22%3E%3Crect width=%2240%22 height=%2240%22 fill=%22lime%22/%3E%3C/svg%3E'>");
    reader.page.SelectDocumentChapter(sealGuide);
    QTRY_VERIFY(Shows(reader.page, Qt::cyan) && Shows(reader.page, Qt::magenta) &&
                Shows(reader.page, Qt::green));

    picture.save(folder.filePath("beside.png"));
    WriteTextToFile(folder.filePath("b.svg"),
                    svg + "<image width='40' height='40' xlink:href='beside.png'/></svg>");
    ShowDocumentSingle(reader.page, folder.filePath("b.svg"), {}, "b");
    QTRY_VERIFY(Shows(*reader.form.OwnedForms().last(), Qt::cyan));
}

void TDocumentsPageTest::PagesOfATiffTurnAndPrint()
{
    TReader reader;
    const QString file = QFileInfo(reader.FileOf(sealGuide)).dir().filePath("fax.tif");
    WriteTextToFile(file, MakeTiffOfTwoPages());
    ShowDocumentSingle(reader.page, file, {}, "fax");
    QWidget& window = *reader.form.OwnedForms().last();
    QTRY_VERIFY(Shows(window, Qt::black));
    QVERIFY(Tells(window, "1 / 2"));
    window.findChild<QAction*>("NextPage")->trigger();
    QTRY_VERIFY(Tells(window, "2 / 2") && !Shows(window, Qt::black));

    const QString printed = reader.config.GetPdfPath() + "/printed.pdf";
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
    const QStringList programs = {"a.EXE",      "a.desktop",  "a.py",    "script",
                                  "script.rtf", "marked.rtf", "link.rtf"};
    for (const QString& name : programs.first(programs.size() - 1) + QStringList{"plain.rtf"})
        WriteTextToFile(folder.filePath(name),
                        name.startsWith("script") ? QByteArray("#!/bin/sh\n") : QByteArray("x"));
    QFile::link("a.desktop", folder.filePath("link.rtf"));
    QFile::setPermissions(folder.filePath("marked.rtf"), QFile::ReadOwner | QFile::ExeOwner);
    for (const QString& name : programs) {
        windows.Press(ModalNo);
        QVERIFY2(!OpenDocumentExternally(folder.filePath(name)), qPrintable(name));
    }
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
    ShowDocumentSingle(reader.page, reader.FileOf(manual), "12", "Wartung");
    ShowDocumentSingle(reader.page, reader.FileOf(torques), {}, {});
    ShowDocumentSingle(reader.page, reader.folder.filePath("letter.rtf"), {}, {});
    windows.Press(ModalOk);
    ShowDocumentSingle(reader.page, reader.folder.filePath("missing.pdf"), {}, {});
    QCOMPARE(reader.openings.Take(), QStringList("letter.rtf"));

    const QList<TNqForm*> opened = reader.form.OwnedForms().mid(1);
    QVERIFY(opened.size() == 2 && opened[0]->GetCaption() == "Wartung" && opened[1]->isVisible());
    QCOMPARE(ControlOf<TArvDokuForm>(*opened[0]).CurrentPosition(), "12");
    opened[0]->close();
    QTRY_COMPARE(reader.form.OwnedForms().size(), 2);
}

ORVANE_TEST(TDocumentsPageTest)
#include "documents_page_test.moc"
