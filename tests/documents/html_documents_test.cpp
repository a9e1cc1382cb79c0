// HTML documents on the documents page of the demo catalogue.
#include "documents/browser_page_view.h"

#include "document_reader.h"
#include "documents/browser_pages.h"
#include "documents/document_folder.h"
#include "documents/document_text.h"
#include "documents/linked_files.h"
#include "foundation/files/file_tools.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "pictures/picture_codecs.h"
#include "printing/print_request.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_print_server.h"
#include "support/test_runner.h"

#include <QAction>
#include <QBuffer>
#include <QPdfDocument>
#include <QTcpServer>

namespace {

// Drives the documents page through HTML files that the tests write themselves, and checks what is
// shown, found, opened or printed. The reader puts a page into the file of the seal guide, selects
// that chapter and asks the browser by script for texts and places. ClickLink sends real mouse
// events, because a user's click and a script's call may have different effects. States that
// arrive later are polled with the QTRY macros, while a plain comparison after a call demands that
// the call has already done its work. Tests of reading and printing alone use files in a temporary
// folder without the reader.
struct THtmlReader : TReader
{
    // Files written here are neighbours of the guide, so the pages under test reach them by
    // relative links such as b.html.
    QDir Folder() { return QFileInfo(FileOf(sealGuide)).dir(); }

    // Another chapter is selected while the file is overwritten. Selecting the guide is then a
    // change of chapter and loads the new text, even if the guide was on display before.
    void Open(const QByteArray& html)
    {
        page.SelectDocumentChapter(torques);
        WriteTextToFile(FileOf(sealGuide), html);
        page.SelectDocumentChapter(sealGuide);
    }

    QVariant Ask(const QString& script) { return ControlOf<TBrowserPageView>(page).Ask(script); }
    QString Text() { return Ask("document.body.innerText").toString().simplified(); }
    // The index counts the links of the main document from 0; those within frames are not among
    // them. The rectangle is relative to the visible part of the page, so the link must be
    // scrolled into view or the click lands elsewhere.
    void ClickLink(int index)
    {
        const QString area = QString("document.links[%1].getBoundingClientRect()").arg(index);
        const QPoint place(Ask(area + ".left").toInt() + 5, Ask(area + ".top").toInt() + 5);
        QWidget* browser = &ControlOf<TBrowserPageView>(page);
        // The outer view delegates its focus to an inner widget. The click has to go to the end of
        // that chain, where the browser takes its input.
        while (browser->focusProxy())
            browser = browser->focusProxy();
        QTest::mouseClick(browser, Qt::LeftButton, {}, place);
    }
};

// Only the top 200 rows are searched, so the sheet must be at least that high and a test page
// needs its coloured part near the top. The colour has to match exactly, so a blended edge does
// not count.
bool HasColor(const QImage& sheet, const QColor& color)
{
    for (int y = 0; y < 200; ++y)
        for (int x = 0; x < sheet.width(); ++x)
            if (sheet.pixelColor(x, y) == color)
                return true;
    return false;
}

}  // namespace

class THtmlDocumentsTest : public QObject
{
    Q_OBJECT

private slots:
    void ChaptersLinksAndTheWayBack();
    void APagesOwnBackButtonServesTheUserOnly();
    void FormsLeadOnAsLinksDo();
    void FramesHaveLinksAndAWayBack();
    void StepsThroughHitsOfAnEncipheredPage();
    void HitsAreFoundAcrossStylesAndFrames();
    void SignsAndPicturesThatBrowsersDontKnow();
    void GetsNothingFromOutside();
    void APageOfAnUpdateFindsTheRestInTheCatalogue();
    void OldPagesEscapeWindowsLetters();
    void APageGetsItsFilesAsTheyAreNow();
    void APageThatNeverEndsIsGivenUp();
    void AnotherChapterMayComeWhileAPageIsLoading();
    void AFrameThatAScriptLeavesOpenIsShown();
    void ReadsAllOfThePage_data();
    void ReadsAllOfThePage();
    void PrintsWhatIsSeen();
    void NothingOfAWidePageIsCutOff_data();
    void NothingOfAWidePageIsCutOff();
    void SurvivesTheEndOfItsProgram();
};

void THtmlDocumentsTest::ChaptersLinksAndTheWayBack()
{
    THtmlReader reader;
    reader.Choose("SEAL", "00002");
    QVERIFY(reader.Text().contains("Pumpe freischalten"));
    QCOMPARE(reader.Chapter(), "Gleitringdichtung einbauen");
    // The guide was opened at its second chapter. Scrolling up a little brings the previous one
    // into view, and the chapter shown has to follow without any click.
    reader.Ask("scrollBy(0, -100)");
    QTRY_COMPARE(reader.Chapter(), "Gleitringdichtung ausbauen");

    // The literal is split because the e after it is a hexadecimal digit and would be read as part
    // of the escape. The name holds umlauts, a blank and a bare percent sign, which starts no
    // valid escape in a link.
    const QByteArray anchor = "Gr\xC3\xB6\xC3\x9F"
                              "e 5%";
    reader.Open(
        "<a href='werkzeug.html'>Werkzeug</a> <a href='mailto:service@example.com'>Mail</a> <a href='#" +
        anchor + "'>x</a><p style='height:2000px'><p id='" + anchor + "'>y<p style='height:2000px'>");
    reader.ClickLink(1);
    // The address arrives without its mailto scheme. qWaitFor stops at the first match, whereas
    // QTRY_VERIFY may evaluate its expression again after success and so take the openings a
    // second time.
    QVERIFY(QTest::qWaitFor([&] { return reader.openings.Take() == QStringList("service@example.com"); }));
    const QString top = reader.Position();
    reader.ClickLink(2);
    QTRY_VERIFY(reader.Position() != top);
    auto& back = ControlOf<QAction>(reader.page, "LinkBack");
    back.trigger();
    QTRY_COMPARE(reader.Position(), top);
    // One step back uses up the whole way, so the mail link before it has not counted as a step.
    QVERIFY(!back.isEnabled());
    // A position is given as the plain name of the anchor, with nothing escaped, and the jump is
    // done when the call returns.
    reader.page.GoToPosition("Größe 5%");
    QVERIFY(reader.Position() != top);

    // The page must be at its top again, as ClickLink presses at the place where the link is
    // visible.
    reader.page.GoToPosition("@0");
    reader.ClickLink(0);
    QTRY_VERIFY(reader.Text().contains("Abziehvorrichtung"));
    // A page reached by a link is no chapter of the catalogue and so has no position to report.
    QCOMPARE(reader.Position(), "none");
    back.trigger();
    QVERIFY(reader.Text().startsWith("Werkzeug Mail"));
    // A script that sets the location leads on just as a link does.
    reader.Ask("location.href = 'werkzeug.html'");
    QTRY_COMPARE(reader.Position(), "none");
    auto& tree = ControlOf<TArvKapitelTreeView>(reader.page).TreeView();
    // The item is already selected, so the selection doesn't change. The click itself has to bring
    // the chapter back from the linked page.
    emit tree.CellClicked({.item = tree.GetSelectedItem(), .column = 0}, {});
    QVERIFY(reader.Text().startsWith("Werkzeug Mail"));
}

void THtmlDocumentsTest::APagesOwnBackButtonServesTheUserOnly()
{
    THtmlReader reader;
    // Both spellings of a back button are tried, one as the address of the link and one as its
    // click handler, which reaches the history through the window.
    for (const QByteArray& link :
         {"href='javascript:history.back()'", "href='#' onclick='window.history.go(-1)'"}) {
        // The page calls for the way back twice on its own, once while it is being read and once
        // when it has loaded. Neither call may leave it, or it could never be seen.
        WriteTextToFile(reader.Folder().filePath("b.html"),
                        "<a " + link +
                            ">back</a><script>history.back(); onload = () => history.go(-1)</script>");
        reader.Open("<a href='b.html'>on</a>");
        reader.ClickLink(0);
        QTRY_COMPARE(reader.Text(), "back");
        // That nothing happens can't be polled for, so the scripts get time to take effect before
        // the text is compared again.
        QTest::qWait(700);
        QCOMPARE(reader.Text(), "back");
        reader.ClickLink(0);
        QTRY_COMPARE(reader.Text(), "on");
        // The page's own button has used the reader's way back, so no step is left for the
        // reader's button.
        QVERIFY(!ControlOf<QAction>(reader.page, "LinkBack").isEnabled());
    }
}

void THtmlDocumentsTest::FormsLeadOnAsLinksDo()
{
    THtmlReader reader;
    WriteTextToFile(reader.Folder().filePath("b.html"),
                    "<a href='c.html'>on</a> <script>document.write(location.search)</script>");
    // This page sends its form as soon as it is read and is therefore only passed through on the
    // way to the end.
    WriteTextToFile(reader.Folder().filePath("c.html"),
                    "<form action='d.html'></form><script>document.forms[0].submit()</script>");
    WriteTextToFile(reader.Folder().filePath("d.html"), "end");
    // The hidden field holds M 8& once the entity is decoded. Sent with the form, the blank
    // becomes a plus and the ampersand %26, which gives ?size=M+8%26.
    reader.Open("<a href='javascript:document.forms[0].submit()'>send</a>"
                "<form action='b.html'><input type=hidden name=size value='M 8&amp;'></form>");
    auto& back = ControlOf<QAction>(reader.page, "LinkBack");
    reader.ClickLink(0);
    QTRY_COMPARE(reader.Text(), "on ?size=M+8%26");
    reader.ClickLink(0);
    QTRY_COMPARE(reader.Text(), "end");
    back.trigger();
    // The way back skips the page that forwarded itself, since returning there would lead straight
    // on to the end again. The query has to be kept too, as the page writes its text from it.
    QCOMPARE(reader.Text(), "on ?size=M+8%26");
    back.trigger();
    QCOMPARE(reader.Text(), "send");
    QVERIFY(!back.isEnabled());
}

void THtmlDocumentsTest::FramesHaveLinksAndAWayBack()
{
    THtmlReader reader;
    WriteTextToFile(reader.Folder().filePath("a.html"), "one <a href='b.html'>two</a><a href='c.odt'>");
    WriteTextToFile(reader.Folder().filePath("c.odt"), "x");
    WriteTextToFile(reader.Folder().filePath("b.html"), "two <a href='index.html' target=_top>home</a>");
    reader.Open("<frameset><frame src='a.html'></frameset>");
    auto& back = ControlOf<QAction>(reader.page, "LinkBack");
    // The main document is only a frameset, so the text has to be asked of the frame. ClickLink
    // can't reach into it either, hence the clicks by script.
    const auto shown = [&] { return reader.Ask("frames[0].document.body.innerText").toString(); };
    const auto clickLink = [&] { reader.Ask("frames[0].document.links[0].click()"); };
    QVERIFY(!back.isEnabled());
    clickLink();
    QTRY_COMPARE(shown(), "two home");
    QTRY_VERIFY(back.isEnabled());  // the frame may show the page before the reader knows of it
    back.trigger();
    QTRY_COMPARE(shown(), "one two");
    QTRY_VERIFY(!back.isEnabled());
    clickLink();
    QTRY_COMPARE(shown(), "two home");
    // The link has _top as its target and replaces the whole frameset, not only the frame. The
    // document then starts again with a.html in its frame.
    clickLink();
    QTRY_COMPARE(shown(), "one two");
    // The browser can't show this kind of file, so it is handed to the outside and the frame isn't
    // led on.
    reader.Ask("frames[0].document.links[1].click()");
    QVERIFY(QTest::qWaitFor([&] { return reader.openings.Take() == QStringList("c.odt"); }));
}

void THtmlDocumentsTest::StepsThroughHitsOfAnEncipheredPage()
{
    THtmlReader reader;
    reader.Encipher();
    reader.page.SelectDocumentChapter(sealGuide);
    reader.page.SearchInDocument("HÜLSE");
    auto& next = ControlOf<QAbstractButton>(reader.page, "ButtonFundstelleNext");
    QCOMPARE(reader.Chapter(), "Gleitringdichtung ausbauen");
    QTRY_VERIFY(Shows(reader.page, ColorOf(TSpecialColor::MarkedHotspot, QPalette(Qt::white))));
    // The search itself shows the first hit, so counting begins at 1. Each click goes one hit
    // further, and the loop relies on the button being disabled at the last one.
    int count = 1;
    for (; next.isEnabled(); ++count)
        next.click();
    // The steps must agree with the hits in the text as read without the view, here with the
    // password of the enciphered file.
    QCOMPARE(count, ReadDocumentText(reader.FileOf(sealGuide), "geheim").count("hülse", Qt::CaseInsensitive));
    QCOMPARE(reader.Chapter(), "Gleitringdichtung einbauen");
    reader.page.SearchInDocument("Zeppelin");
    QVERIFY(!next.isVisible());
}

void THtmlDocumentsTest::HitsAreFoundAcrossStylesAndFrames()
{
    THtmlReader reader;
    WriteTextToFile(reader.Folder().filePath("a.txt"), "Wellen");
    // Letters in different styles still make one word, while Wel and le in two paragraphs must
    // not.
    reader.Open(
        "<p>Die Wel<b>le</b>, Welle<p style='display:none'>Welle<p>Wel<p>le<iframe src='a.txt'></iframe>"
        "<details><summary>x</summary><p id=fold>Wellen</details>");
    reader.page.SearchInDocument("welle");
    // Each mark is listed as the number of its hit and its text. The first hit is split by the
    // bold letters and has two marks with the same number, 0Wel and 0le. Of Wellen only the part
    // searched for is marked.
    QCOMPARE(reader
                 .Ask("viewer.pages().flatMap(page => [...page.querySelectorAll('mark')]).map("
                      "mark => mark.dataset.hit + mark.textContent).join()")
                 .toString(),
             "0Wel,0le,1Welle,2Welle,3Welle");
    reader.page.GoToPosition("fold");
    // A closed details element gives its content no place on the page, so the jump needs it to be
    // open.
    QVERIFY(reader.Ask("document.querySelector('details').open").toBool());
}

void THtmlDocumentsTest::SignsAndPicturesThatBrowsersDontKnow()
{
    THtmlReader reader;
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::cyan);
    WriteTextToFile(reader.Folder().filePath("a.tif"), WritePicture({picture}, TExportFormat::Tiff));
    // The W in the Symbol font stands for an Ω and has to become that letter in the text. The
    // fraction is read as 3 4, while the annotation of the formula must not appear.
    reader.Open(
        "<img src='a.tif'><span style='font-family:Symbol'>5 W</span> <math><semantics><mfrac><mn>3</mn>"
        "<mn>4</mn></mfrac><annotation>no</annotation></semantics></math>");
    QCOMPARE(reader.Text(), "5 Ω 3 4");
    QTRY_VERIFY(Shows(reader.page, Qt::cyan));
}

void THtmlDocumentsTest::GetsNothingFromOutside()
{
    THtmlReader reader;
    const QDir folder = reader.Folder();
    const QString secret = reader.folder.filePath("secret.png");
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::magenta);
    picture.save(secret);
    picture.fill(Qt::cyan);
    // One folder above the page still belongs to the catalogue, so this picture has to appear. It
    // is cyan and the one that must stay out is magenta, which tells them apart on the screen.
    picture.save(folder.filePath("../shared.png"));
    QFile::link(secret, folder.filePath("link.png"));
    WriteTextToFile(folder.filePath("run.sh"), "#!/bin/sh\n");
    QTcpServer server;
    QVERIFY(server.listen(QHostAddress::LocalHost));
    // The server takes any free port and never answers. It serves only to notice whether something
    // connects.
    const QString address = QString("http://127.0.0.1:%1/x").arg(server.serverPort());

    // The page tries each way it has to load, open or go to something. For the socket, mid(4) cuts
    // off http and leaves the rest of the address to follow ws.
    QString html = "<link rel=preconnect href='" + address + "'><link rel=stylesheet href='" + address +
                   "'><iframe src='" + address + "'></iframe><iframe src='file://" + secret +
                   "'></iframe><script>alert(1); fetch('" + address + "'); new WebSocket('ws" +
                   address.mid(4) + "'); window.open('" + address + "'); location = 'file://" + secret +
                   "'</script>";
    // The same magenta picture is asked for by path, by file address, by a relative path and
    // through a link in the page's own folder. The permitted picture comes last.
    for (const QString& source : {secret, "file://" + secret, folder.relativeFilePath(secret),
                                  QString("link.png"), address, QString("../shared.png")})
        html += "<img width=40 height=40 src='" + source + "'>";
    reader.Open(html.toUtf8());
    // Cyan has to be seen first. Before that, the absence of magenta would prove nothing, as no
    // picture might have been drawn yet.
    QTRY_VERIFY(Shows(reader.page, Qt::cyan));
    QVERIFY(!Shows(reader.page, Qt::magenta));
    QVERIFY(!server.waitForNewConnection(100));
    reader.Ask("location.href = '" + address + "'");
    QTest::qWait(700);
    QCOMPARE(reader.openings.Take(), QStringList());

    TScriptedWindows windows;
    windows.Press(ModalOk);
    // The signal stands for clicks of the user. Only the web page is passed on to be opened,
    // recorded by the last part of its address; the missing file, the programs and the path with
    // backslashes are not.
    for (const QString& link : QStringList{"missing.html", "run.sh", "file:///bin/sh",
                                           "..\\..\\..\\secret.png", "https://localhost/page"})
        emit ControlOf<TBrowserPageView>(reader.page).LinkClicked(QUrl(link));
    QCoreApplication::processEvents();
    QCOMPARE(reader.openings.Take(), QStringList("page"));
}

void THtmlDocumentsTest::APageOfAnUpdateFindsTheRestInTheCatalogue()
{
    const QTemporaryDir folder;
    for (const QString& name :
         QStringList{"update/de/a.html", "update/de/b.html", "doku/de/b.html", "doku/c.png", "d.png"})
        WriteTextToFile(folder.filePath(name), "x");
    const QStringList folders = {folder.filePath("update"), folder.filePath("doku")};
    const TDocumentFolder updated(folder.filePath("update/de/a.html"), folders, {});
    const TDocumentFolder old(folder.filePath("doku/de/a.html"), folders, {});
    // Both pages get the same answers. For the old one doku/de/b.html exists as well, but the
    // folder of the update is listed first and wins. The picture c.png is missing there and comes
    // from doku, while d.png exists but lies outside both folders and gives an empty name.
    for (const TDocumentFolder& document : {updated, old}) {
        QCOMPARE(document.FileOf(QUrl("b.html")), folder.filePath("update/de/b.html"));
        QCOMPARE(document.FileOf(QUrl("../c.png")), folder.filePath("doku/c.png"));
        QCOMPARE(document.FileOf(QUrl("../../d.png")), QString());
    }
}

void THtmlDocumentsTest::OldPagesEscapeWindowsLetters()
{
    THtmlReader reader;
    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::cyan);
    QVERIFY(reader.Folder().mkdir("Öl"));
    QVERIFY(picture.save(reader.Folder().filePath("Öl/Größe 5%.png")));
    // The escapes are single bytes of the Windows encoding, %D6 for Ö, %F6 for ö and %DF for ß,
    // and are not valid UTF-8. The escaped percent sign must still become a plain one.
    reader.Open("<img src='%D6l/Gr%F6%DFe%205%25.png'>");
    QTRY_VERIFY(Shows(reader.page, Qt::cyan));
    // The search for linked files has to resolve the name as the view does, or a picture that is
    // shown would be missing from the list.
    TNqFileParser parser;
    parser.Parse(reader.FileOf(sealGuide), {});
    QCOMPARE(parser.Links, QStringList(reader.Folder().filePath("Öl/Größe 5%.png")));
}

void THtmlDocumentsTest::APageGetsItsFilesAsTheyAreNow()
{
    const QTemporaryDir folder;
    TBrowserPageView view;
    for (const QString& seen : QStringList{"old", "new"}) {
        const QString page = folder.filePath(seen + ".html");
        // The style sheet keeps its name but changes its content, so a copy remembered from the
        // first round would hide the wrong paragraph. With old, the rule hides each paragraph
        // except the one with that id.
        WriteTextToFile(folder.filePath("a.css"), "p:not(#" + seen.toUtf8() + "){display:none}");
        WriteTextToFile(page, "<link rel=stylesheet href=a.css><p id=old>old<p id=new>new");
        view.Open(TDocumentFolder(page, {}, {}));
        QCOMPARE(view.Ask("document.body.innerText").toString().trimmed(), seen);
        QCOMPARE(view.Ask("getComputedStyle(document.body).maxWidth"), "none");  // of pages without a style
        QCOMPARE(ReadDocumentText(page, {}).trimmed(), seen);
    }
}

void THtmlDocumentsTest::APageThatNeverEndsIsGivenUp()
{
    THtmlReader reader;
    {
        TScriptedPrompts prompts;
        // The endless script keeps the page from finishing, so only cancelling the progress gets
        // the reader out of the wait. The prompts are confined to this block, and the next page
        // must load normally without them.
        prompts.CancelProgressAfter(5);
        reader.Open("<script>for (;;) {}</script>");
        QCOMPARE(prompts.TakeTexts().size(), 1);
        QVERIFY(!reader.page.CanPrint());
    }
    reader.Open("two");
    QCOMPARE(reader.Text(), "two");
}

void THtmlDocumentsTest::AnotherChapterMayComeWhileAPageIsLoading()
{
    THtmlReader reader;
    reader.page.SelectDocumentChapter(torques);
    // The timer can fire only when events are processed, and between here and the comparison that
    // happens only while the guide is loading. The second choice therefore comes in the middle of
    // the first and has to win.
    QTimer::singleShot(0, &reader.page, [&] { reader.page.SelectDocumentChapter(manual); });
    reader.page.SelectDocumentChapter(sealGuide);
    QCOMPARE(reader.Chapter(), "Betriebsanleitung");
    // The form of the chapter that was overtaken may be deleted a little later, but it must not
    // stay.
    QTRY_COMPARE(reader.page.findChildren<TArvDokuForm*>().size(), 1);
}

void THtmlDocumentsTest::AFrameThatAScriptLeavesOpenIsShown()
{
    THtmlReader reader;
    TScriptedPrompts prompts;
    prompts.CancelProgressAfter(50);
    // The script writes into the frame without closing its document, so the frame never reports
    // that it has loaded. What was written has to be kept even when the wait is cancelled.
    reader.Open("<iframe></iframe><script>frames[0].document.write('25 Nm')</script>");
    prompts.TakeTexts();
    QCOMPARE(reader.Ask("frames[0].document.body.innerText"), "25 Nm");
}

void THtmlDocumentsTest::ReadsAllOfThePage_data()
{
    QTest::addColumn<QByteArray>("html");
    QTest::addColumn<QString>("text");
    QTest::newRow("a box that scrolls")
        << QByteArray("<div style='height:60px;overflow:auto'><p>1<p>2<p>3<p>4<p>5</div>") << "1 2 3 4 5";
    // The bytes are not valid UTF-8 and the page names no encoding, so the reader has to fall back
    // to the older one.
    QTest::newRow("older encoding") << QByteArray("Gr\xF6\xDF"
                                                  "e")
                                    << "Größe";
    QTest::newRow("text that a script shows")
        << QByteArray("<p onclick='f()'>more<p style='display:none'>25 Nm<div style='max-height:0;"
                      "overflow:hidden'>36</div>")
        << "more 25 Nm 36";
    QTest::newRow("tabs") << QByteArray(
                                 "<style>div{display:none} :checked+label+div{display:block}</style>"
                                 "<input type=radio name=a checked hidden><label>K 80</label><div>25 Nm</div>"
                                 "<input type=radio name=a hidden><label>K 100</label><div>49 Nm</div>")
                          << "K 80 25 Nm K 100 49 Nm";
    // The box is 99 pixels wide and begins 99 pixels left of the page, so nothing of it can be
    // seen and its text is left out.
    QTest::newRow("a menu outside")
        << QByteArray(
               "<div style='position:fixed;left:-99px;width:99px;overflow:auto'>Kapitel_mit_langem_Namen"
               "</div>text")
        << "text";
    QTest::newRow("frames") << QByteArray("<frameset><frame src='a.txt'><frame src='b.html'></frameset>")
                            << "menu 25 µm";
}

void THtmlDocumentsTest::ReadsAllOfThePage()
{
    QFETCH(QByteArray, html);
    const QTemporaryDir folder;
    WriteTextToFile(folder.filePath("a.txt"), "menu");
    WriteTextToFile(folder.filePath("b.html"), "<b>25</b> \xB5m");
    WriteTextToFile(folder.filePath("page.html"), html);
    QTEST(ReadDocumentText(folder.filePath("page.html"), {}).simplified(), "text");
}

void THtmlDocumentsTest::PrintsWhatIsSeen()
{
    THtmlReader reader;
    reader.Open(
        "<body onclick='color.style.background=\"#f0f\"'><p id=color>x<table width=1500><tr><td>M8<td>25"
        "<td bgcolor=cyan>36</table><p style='display:none'>Cookies<p style='opacity:0'>Torques"
        "<p style='height:1500px'>x<p>Ende");
    // The click colours the first paragraph by script. Magenta on the sheet shows that the page is
    // printed in its present state and not read afresh from the file.
    reader.Ask("document.body.click()");
    const QTemporaryDir folder;
    const QString file = folder.filePath("out.pdf");
    TPrintRequest request;
    request.outputFile = file;
    reader.page.Viewer()->PrintOn(request);
    QPdfDocument printed;
    printed.load(file);
    QCOMPARE(printed.pageCount(), 2);
    const QString text = printed.getAllText(0).text();
    QVERIFY(text.contains("M8"));                                    // can be searched
    QVERIFY(text.contains("Torques") && !text.contains("Cookies"));  // the first fades in later
    QVERIFY(printed.getAllText(1).text().contains('2'));             // the number of the page
    const QImage sheet = printed.render(0, {600, 848});
    QVERIFY(HasColor(sheet, Qt::magenta) && HasColor(sheet, Qt::cyan));
}

void THtmlDocumentsTest::NothingOfAWidePageIsCutOff_data()
{
    QTest::addColumn<QByteArray>("html");
    QTest::addColumn<bool>("fitsTheSheet");  // so that other texts keep their size
    QTest::newRow("a table")
        << QByteArray("<table><tr><td><div style='width:1200px'>M8</div><td bgcolor=cyan>36</table>") << true;
    // At 2400 pixels the content would become too small if it were squeezed onto the sheet, so the
    // page may grow instead.
    QTest::newRow("a very wide table, centred")
        << QByteArray("<style>body{max-width:700px;margin:auto}</style>"
                      "<table><tr><td><div style='width:2400px'>M8</div><td bgcolor=cyan>36</table>")
        << false;
    QTest::newRow("a picture")
        << QByteArray("<svg width=4000 height=500 viewBox='0 0 4000 500'><rect x=3900 width=100 height=500 "
                      "fill=cyan /></svg>")
        << true;
    // Preformatted text doesn't wrap, so 300 characters stand in one line before the coloured end.
    QTest::newRow("a line") << QByteArray("<pre>" + QByteArray("Nm 25 ").repeated(50) +
                                          "<span style='background:cyan'>36</span></pre>")
                            << true;
}

void THtmlDocumentsTest::NothingOfAWidePageIsCutOff()
{
    QFETCH(QByteArray, html);
    const QTemporaryDir folder;
    const QString file = folder.filePath("page.html");
    WriteTextToFile(file, html);
    constexpr QSizeF sheet(690, 1000);
    QBuffer pdf;
    pdf.setData(TBrowserPages::Instance().Print(TDocumentFolder(file, {}, {}), {}, sheet).value());
    pdf.open(QBuffer::ReadOnly);
    // The document reads from the buffer while it is in use. Declared after it, it is destroyed
    // first.
    QPdfDocument printed;
    printed.load(&pdf);
    // The whole page is scaled into the image whatever its size, so a missing cyan means that the
    // right end was cut off.
    QVERIFY(HasColor(printed.render(0, {690, 1000}), Qt::cyan));
    QTEST(printed.pagePointSize(0).width() < sheet.width(), "fitsTheSheet");
}

void THtmlDocumentsTest::SurvivesTheEndOfItsProgram()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("a.html");
    WriteTextToFile(file, "one");
    QCOMPARE(ReadDocumentText(file, {}), "one");
    // The shared instance is deleted by hand, as if its program had ended. The next read has to
    // manage without it and mustn't use what is gone.
    delete &TBrowserPages::Instance();
    QCOMPARE(ReadDocumentText(file, {}), "one");
}

ORVANE_TEST(THtmlDocumentsTest)
#include "html_documents_test.moc"
