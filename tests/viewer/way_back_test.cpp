// "Back" and "Forward" through documents, in the real viewer.
#include "documents/browser_page_view.h"
#include "documents/documents_page.h"
#include "foundation/files/file_tools.h"
#include "support/test_runner.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_parts.h"

namespace {

// A demo whose seal manual is replaced by small linked pages: index.html leads to b.html, that to
// go.html, and from there to a frame set whose frame goes from one.html to two.html. Tests call
// Start, then ScrollToLink, which stores the link's position, and then ClickLink, which uses it.
struct TManual : TOwnDemo
{
    // "go.html" leads on by itself.
    TManual()
    {
        const QDir pages(folder.filePath("Doku/de/gleitringdichtung"));
        // The tall paragraphs push the links out of view, so that pages have to be scrolled and a
        // restored position can be told from the top.
        const QByteArray room = "<p style='height:3000px'>";
        WriteTextToFile(pages.filePath("index.html"),
                        "<a href='#end'>end</a>" + room + "<p id=end><a href='b.html'>b</a>" + room);
        WriteTextToFile(pages.filePath("b.html"), room + "<a href='go.html'>go</a>" + room);
        WriteTextToFile(pages.filePath("go.html"),
                        "<script>setTimeout(() => location = 'frames.html', 100)</script>");
        WriteTextToFile(pages.filePath("frames.html"), "<frameset><frame src='one.html'></frameset>");
        WriteTextToFile(pages.filePath("one.html"), "<a href='two.html'>two</a>");
        WriteTextToFile(pages.filePath("two.html"), "two");
    }

    QVariant Ask(const QString& script) { return window.findChild<TBrowserPageView*>()->Ask(script); }

    QString Seen()
    {
        // Describes the place as text: the page, the page in its frame if there is one, and the
        // scroll position in hundreds of pixels. "index.html at 31" stands for about 3100 pixels;
        // the rounding hides small differences.
        if (!qobject_cast<TFormStdDoku*>(window.ActiveView()))
            return "catalogue";
        return Ask("var nameOf = page => page.URL.split('/').pop().split('#')[0];"
                   "nameOf(document) + (frames[0] ? ' with ' + nameOf(frames[0].document) : '') + ' at ' +"
                   "Math.round(scrollY / 100)")
            .toString();
    }

    void ScrollToLink(int index)
    {
        // Takes the link from the frame if there is one, otherwise from the page itself. The
        // position is measured after scrolling, relative to the visible area and 5 pixels inside
        // the link, which is what a mouse click needs.
        link = Ask(QString("var link = (frames[0] ? frames[0].document : document).links[%1];"
                           "link.scrollIntoViewIfNeeded(); var area = link.getBoundingClientRect();"
                           "[area.left + 5, area.top + 5]")
                       .arg(index))
                   .toList();
        // The browser learns later how far its page has been scrolled.
        const auto* view = window.findChild<TBrowserPageView*>();
        // Waits until the view and the page agree to within 2 pixels. A click before that could
        // leave the page while the view still holds the old position.
        QTRY_VERIFY(std::abs(view->PlaceInView().offset - Ask("scrollY").toDouble()) < 2);
    }

    void ClickLink(Qt::MouseButton button = Qt::LeftButton)
    {
        QWidget* browser = window.findChild<TBrowserPageView*>();
        // Mouse events have to go to the inner widget that handles the browser's input, which is
        // found at the end of the chain of focus proxies.
        while (browser->focusProxy())
            browser = browser->focusProxy();
        QTest::mouseClick(browser, button, {}, {link.value(0).toInt(), link.value(1).toInt()});
    }

    // This member is built before the constructor's body writes the pages. That is early enough,
    // because the viewer is started only later, by the tests.
    TTestViewer viewer = TTestViewer({"-STARTCONFIG:" + ProjectFile()}, RegisterViewerParts());
    TMainWindow& window = viewer.window;
    QVariantList link;  // its place
};

}  // namespace

class TWayBackTest : public QObject
{
    Q_OBJECT

private slots:
    void GoesLinkByLink()
    {
        TManual manual;
        QVERIFY(manual.viewer.Start());
        QStringList seen = {manual.Seen()};
        QVERIFY(manual.window.RunLinkCommand("D\tRA-4115", false));
        for (const auto& [link, wanted] :
             QList<std::pair<int, QString>>{{0, "index.html at 31"},
                                            {1, "b.html at 0"},
                                            {0, "frames.html with one.html at 0"},
                                            {0, "frames.html with two.html at 0"}}) {
            manual.ScrollToLink(link);
            // The place is noted after scrolling and just before the click. Going back must
            // therefore restore the position that was left, not the top of the page. The page
            // go.html is never noted, so neither direction may stop there.
            seen += manual.Seen();
            manual.ClickLink();
            QTRY_COMPARE(manual.Seen(), wanted);
        }
        seen += manual.Seen();
        // The last entry is the present place, so the way back begins one before it and ends at
        // the first, where the viewer started.
        for (qsizetype place = seen.size() - 2; place >= 0; --place) {
            manual.window.ApplicationIdle();
            manual.ClickLink(Qt::BackButton);
            QTRY_COMPARE(manual.Seen(), seen[place]);
        }
        QVERIFY(!manual.window.CanGoBack());
        for (const QString& place : seen.sliced(1)) {
            manual.window.GoForward();
            QTRY_COMPARE(manual.Seen(), place);
        }
        QVERIFY(!manual.window.CanGoForward());
    }

    void PassesOverTheLinksOfAMissingDocument()
    {
        TManual manual;
        QVERIFY(manual.viewer.Start() && manual.window.RunLinkCommand("D\tRA-4115", false));
        manual.ScrollToLink(1);
        manual.ClickLink();
        QTRY_COMPARE(manual.Seen(), "b.html at 0");
        QVERIFY(manual.window.RunLinkCommand("D\tTB-9000", false));
        const QString file = manual.folder.filePath("Doku/de/gleitringdichtung/index.html");
        // The file disappears only after the page has been visited, so the history still holds its
        // places.
        QVERIFY(QFile::rename(file, file + ".old"));
        manual.window.GoBack();
        manual.window.ApplicationIdle();
        // Counting every place, two steps back from TB-9000 would end at index.html. The missing
        // document's places are passed over, so the catalogue is reached instead, and two steps
        // forward end at TB-9000 rather than b.html.
        manual.window.GoBack();
        QCOMPARE(manual.Seen(), "catalogue");
        for (int step = 0; step < 2; ++step)
            manual.window.GoForward();
        const auto* documents = qobject_cast<TFormStdDoku*>(manual.window.ActiveView());
        QCOMPARE(documents->SelectedNodeData()->document.number, "TB-9000");
        QVERIFY(!manual.window.CanGoForward());
    }
};

ORVANE_TEST(TWayBackTest)
#include "way_back_test.moc"
