// HTML documents on the documents page of the demo catalogue.
#include "documents/browser_page_view.h"

#include "document_reader.h"
#include "documents/browser_pages.h"
#include "documents/document_text.h"
#include "foundation/files/file_tools.h"
#include "imaging/pdf_document.h"
#include "imaging/pdf_pages_view.h"
#include "interface/grid/string_grid.h"
#include "pictures/picture_codecs.h"
#include "printing/print_request.h"
#include "support/scripted_windows.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

#include <QAction>
#include <QPdfDocument>
#include <QScrollBar>
#include <QTcpServer>

namespace {

// The text of the page that the reader sees, which is empty when another view shows it.
QString ShownText(TReader& reader)
{
    const auto& pages = ControlOf<TPdfPagesView>(reader.page);
    QString text;
    for (int page = 0; pages.isVisible() && page < pages.Document().PageSizes().size(); ++page)
        text += pages.Document().TextOf(page).value_or(QString()) + u' ';
    return text.simplified();
}

void Open(TReader& reader, const QByteArray& html)
{
    reader.page.SelectDocumentChapter(torques);
    WriteTextToFile(reader.FileOf(sealGuide), html);
    reader.page.SelectDocumentChapter(sealGuide);
}

void ClickLink(TReader& reader, QPoint place)
{
    QTest::mouseClick(ControlOf<TPdfPagesView>(reader.page).viewport(), Qt::LeftButton, {}, place);
    QCoreApplication::processEvents();
}

}  // namespace

class THtmlDocumentsTest : public QObject
{
    Q_OBJECT

private slots:
    void ChaptersLinksAndTheWayBack();
    void StepsThroughHitsOfAnEncipheredPage();
    void ShowsAllOfThePage_data();
    void ShowsAllOfThePage();
    void GetsNothingFromOutside();
    void PicturesOfAllKinds();
    void PrintsWidePagesWhole();
    void SurvivesTheEndOfItsProgram();
};

void THtmlDocumentsTest::ChaptersLinksAndTheWayBack()
{
    TReader reader;
    reader.Choose("SEAL", "00002");
    QVERIFY(ShownText(reader).contains("Pumpe freischalten"));
    QCOMPARE(reader.Chapter(), "Gleitringdichtung einbauen");
    auto& pages = ControlOf<TPdfPagesView>(reader.page);
    pages.verticalScrollBar()->setValue(pages.verticalScrollBar()->value() - 30);
    QCOMPARE(reader.Chapter(), "Gleitringdichtung ausbauen");

    Open(reader,
         "<body style='margin:0'><a href='werkzeug.html' style='display:block;height:300px'>Werkzeug</a>"
         "<a href='mailto:service@example.com' style='display:block;height:300px'>Mail</a>");
    ClickLink(reader, {100, 300});
    QCOMPARE(reader.openings.Take(), QStringList("service@example.com"));
    ClickLink(reader, {100, 80});
    QVERIFY(reader.Position() == "none" && ShownText(reader).contains("Abziehvorrichtung"));
    ControlOf<QAction>(reader.page, "LinkBack").trigger();
    QCOMPARE(ShownText(reader), "Werkzeug Mail");
    ClickLink(reader, {100, 80});
    auto& tree = ControlOf<TArvKapitelTreeView>(reader.page).TreeView();
    emit tree.CellClicked({.item = tree.GetSelectedItem(), .column = 0}, {});
    QCOMPARE(ShownText(reader), "Werkzeug Mail");

    auto& links = ControlOf<TPdfPagesView>(reader.page);
    links.setFocus();
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return})
        QTest::keyClick(&links, key);
    QCoreApplication::processEvents();
    QCOMPARE(reader.openings.Take(), QStringList("service@example.com"));

    Open(reader, "<a href='#Gr\xC3\xB6\xC3\x9F"
                 "e 5%' style='display:block;height:2000px'>x</a>"
                 "<p id='Gr\xC3\xB6\xC3\x9F"
                 "e 5%'>y<p style='height:2000px'>");
    const QString top = reader.Position();
    ClickLink(reader, {100, 80});
    QVERIFY(reader.Position() != top);
    reader.page.GoToPosition({});
    reader.page.GoToPosition("Größe 5%");
    QVERIFY(reader.Position() != top);
}

void THtmlDocumentsTest::StepsThroughHitsOfAnEncipheredPage()
{
    TReader reader;
    reader.Encipher();
    reader.page.SelectDocumentChapter(sealGuide);
    reader.page.SearchInDocument("HÜLSE");
    auto& next = ControlOf<QAbstractButton>(reader.page, "ButtonFundstelleNext");
    QCOMPARE(reader.Chapter(), "Gleitringdichtung ausbauen");
    int count = 1;
    for (; next.isEnabled(); ++count)
        next.click();
    QCOMPARE(count, ReadDocumentText(reader.FileOf(sealGuide), "geheim").count("hülse", Qt::CaseInsensitive));
    QCOMPARE(reader.Chapter(), "Gleitringdichtung einbauen");
}

void THtmlDocumentsTest::ShowsAllOfThePage_data()
{
    QTest::addColumn<QByteArray>("html");
    QTest::addColumn<QString>("text");
    QTest::newRow("a script") << QByteArray("25 Nm<script>document.body.innerHTML = '99'</script>")
                              << "25 Nm";
    QTest::newRow("styles for the screen")
        << QByteArray("<style>@media screen {.p {display:none}} @media print {.s {display:none}}</style>"
                      "<p class=s>screen<p class=p>print")
        << "screen";
    QTest::newRow("a box that scrolls")
        << QByteArray("<div style='height:60px;overflow:auto'><p>1<p>2<p>3<p>4<p>5</div>") << "1 2 3 4 5";
    QTest::newRow("a box fixed to the window")
        << QByteArray("<p style='position:fixed;top:0;z-index:-1'>menu</p>" +
                      QByteArray("<p style='height:2000px'>x").repeated(3))
        << "menu x x x";
    QTest::newRow("older encoding") << QByteArray("Gr\xF6\xDF"
                                                  "e")
                                    << "Größe";
    QTest::newRow("signs and formulas")
        << QByteArray(
               "<span style='font-family:Symbol'>5 W</span> <math><mfrac><mn>3</mn><mn>4</mn></mfrac></math>")
        << "5 Ω 3 4";
    QTest::newRow("text that a script shows")
        << QByteArray("<p onclick='f()'>more<p style='display:none'>25 Nm") << "more 25 Nm";
    QTest::newRow("a missing picture") << QByteArray("Die <img src='a.png' alt='Pumpe'>") << "Die Pumpe";
    QTest::newRow("text that fades in")
        << QByteArray("<script></script><style>@keyframes f{from{opacity:0}} b{animation:f 9s} "
                      "i{opacity:0;transition:opacity 9s}</style><b>25</b> <i>Nm</i>")
        << "25 Nm";
    QTest::newRow("tabs") << QByteArray(
                                 "<style>div{display:none} :checked+label+div{display:block}</style>"
                                 "<input type=radio name=a checked hidden><label>K 80</label><div>25 Nm</div>"
                                 "<input type=radio name=a hidden><label>K 100</label><div>49 Nm</div>")
                          << "K 80 25 Nm K 100 49 Nm";
    QTest::newRow("a menu outside")
        << QByteArray(
               "<div style='position:fixed;left:-99px;width:99px;overflow:auto'>Kapitel_mit_langem_Namen"
               "</div>text")
        << "text";
    QTest::newRow("frames") << QByteArray("<frameset><frame src='a.txt'><frame src='b.html'></frameset>")
                            << "menu 25 Nm";
    QTest::newRow("nothing") << QByteArray("<script></script>") << "";
}

void THtmlDocumentsTest::ShowsAllOfThePage()
{
    QFETCH(QByteArray, html);
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    WriteTextToFile(folder.filePath("a.txt"), "menu");
    WriteTextToFile(folder.filePath("b.html"), "<b style='display:block;height:300px'>25</b> Nm");
    Open(reader, html);
    QTEST(ShownText(reader), "text");
    QCOMPARE(reader.page.CanPrint(), !ShownText(reader).isEmpty());
}

void THtmlDocumentsTest::GetsNothingFromOutside()
{
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    const QString secret = reader.folder.filePath("secret.png");
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::magenta);
    picture.save(secret);
    picture.fill(Qt::cyan);
    picture.save(folder.filePath("../shared.png"));
    QTcpServer server;
    QVERIFY(server.listen(QHostAddress::LocalHost));
    const QString address = QString("http://127.0.0.1:%1/x").arg(server.serverPort());
    QFile::link(secret, folder.filePath("link.png"));
    WriteTextToFile(folder.filePath("run.sh"), "#!/bin/sh\n");

    QString html = "<link rel=preconnect href='" + address + "'><link rel=stylesheet href='" + address +
                   "'><iframe src='" + address + "'></iframe><iframe src='file://" + secret + "'></iframe>";
    for (const QString& source : {secret, "file://" + secret, folder.relativeFilePath(secret),
                                  QString("link.png"), address, QString("../shared.png")})
        html += "<img width=40 height=40 src='" + source + "'>";
    Open(reader, html.toUtf8());
    QTRY_VERIFY(Shows(reader.page, Qt::cyan));
    QVERIFY(!Shows(reader.page, Qt::magenta));
    QVERIFY(!server.waitForNewConnection(100));

    TScriptedWindows windows;
    windows.Press(ModalOk);
    for (const QString& link :
         QStringList{"missing.html", "run.sh", "file:///bin/sh", "..\\..\\..\\secret.png",
                     "javascript:alert()", "https://localhost/page"})
        emit ControlOf<TBrowserPageView>(reader.page).LinkClicked(QUrl(link));
    QCoreApplication::processEvents();
    QCOMPARE(reader.openings.Take(), QStringList("page"));
}

void THtmlDocumentsTest::PicturesOfAllKinds()
{
    TReader reader;
    const QDir folder = QFileInfo(reader.FileOf(sealGuide)).dir();
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::cyan);
    WriteTextToFile(folder.filePath("a.tif"), WritePicture({picture}, TExportFormat::Tiff));
    WriteTextToFile(folder.filePath("a.svg"),
                    "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='40'>"
                    "<rect width='40' height='40' fill='#f0f'/></svg>");
    Open(reader, "<img src='a.tif'><img src='a.svg'>");
    QTRY_VERIFY(Shows(reader.page, Qt::cyan) && Shows(reader.page, Qt::magenta));
}

void THtmlDocumentsTest::PrintsWidePagesWhole()
{
    TReader reader;
    Open(reader,
         "<table width=1500><tr><td>M8<td>25<td align=right>36</table><p style='height:3000px'>x<p>Ende");
    const QTemporaryDir folder;
    const QString file = folder.filePath("out.pdf");
    TPrintRequest request;
    request.outputFile = file;
    reader.page.Viewer()->PrintOn(request);
    QPdfDocument printed;
    printed.load(file);
    QCOMPARE(printed.pageCount(), 2);
    // The last column is painted at the right edge.
    const QImage sheet = printed.render(0, {600, 848}).convertToFormat(QImage::Format_Grayscale8);
    bool isThere = false;
    for (int y = 0; y < 120; ++y)
        for (int x = 500; x < 550; ++x)
            isThere |= qGray(sheet.pixel(x, y)) < 128;
    QVERIFY(isThere);
}

void THtmlDocumentsTest::SurvivesTheEndOfItsProgram()
{
    TReader reader;
    Open(reader, "one");
    QCOMPARE(ShownText(reader), "one");
    delete &TBrowserPages::Instance();
    Open(reader, "two");
    QCOMPARE(ShownText(reader), "two");
}

ORVANE_TEST(THtmlDocumentsTest)
#include "html_documents_test.moc"
