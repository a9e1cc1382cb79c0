// Ways into the documentation, in the real viewer: link commands, also while plug-ins refresh its pages.
#include "configuration/built_in_tables.h"
#include "documents/document_viewer.h"
#include "documents/documents_page.h"
#include "foundation/system/message_pump.h"
#include "support/demo_copy.h"
#include "support/test_runner.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_parts.h"

namespace {

// Reading this document runs a callback and then the message loop, so work that the callback
// queues comes due in the middle of the load.
struct TLoadingDocument : TArvDokuForm
{
    TLoadingDocument(TNqForm* owner, std::function<void()> work)
        : TArvDokuForm(owner),
          whileLoading(std::move(work))
    {
        SetView(new QWidget);
    }
    void PrintOn(const TPrintRequest&) override {}
    bool ReadDocument() override
    {
        whileLoading();
        // The condition never becomes true, so messages run for the whole 300 ms, long enough for
        // a zero timer started in whileLoading to fire before the load is over.
        LetMessagesThroughUntil([] { return false; }, std::chrono::milliseconds(300));
        return true;
    }
    void ShowTarget(const QString& position) override { shown = position; }

    std::function<void()> whileLoading;
    QString shown;
};

}  // namespace

class TLinksToChaptersTest : public QObject
{
    Q_OBJECT

private slots:
    void LeadToChapterAndPage()
    {
        const TDemoCopy demo;
        TTestViewer viewer({"-STARTCONFIG:" + demo.ProjectFile()}, RegisterViewerParts());
        QVERIFY(viewer.Start());
        auto* page = viewer.window.findChild<TFormStdDoku*>();
        // Does one slice of the page's idle work by hand, then reads what is selected. A "-"
        // stands for no viewer, a "?" for a viewer without a position.
        const auto place = [&] {
            bool done = true;
            page->DoIdle(done);
            return page->SelectedNodeData()->text + u' ' +
                   (page->Viewer() ? page->Viewer()->CurrentPosition().value_or("?") : QString("-"));
        };
        // Commands may differ in form and still meet: "D" with PB-4100 and page 2, and "K3" with
        // sheet 00003, both end at "Kupplung prüfen 2".
        const QList<std::pair<QString, QString>> links = {
            {"D2\tBA-4100\t3\t16\tDE", "Gleitringdichtung 16"},
            {"D2\tBA-4100\t3", "Betriebsanleitung 1"},
            {"D\tPB-4100\t2", "Kupplung prüfen 2"},
            {"K\tREPAIR", "Wartung und Reparatur 12"},
            {"K2\tWORKSHOP\t", "Für die Werkstatt -"},
            {"K3\tDE\tMANUAL\t\t6", "Aufstellen und anschließen 6"},
            {"K3\tDE\tWORKSHOP\t\t00003", "Kupplung prüfen 2"}};

        for (const auto& link : links)
            QVERIFY2(viewer.window.RunLinkCommand(link.first, true), qPrintable(link.first));
        for (const QString& link : QStringList{"D\tNONE", "D2\tBA-4100\t2", "K\tNONE", "K3\tEN\tK80", "K"})
            QVERIFY2(!viewer.window.RunLinkCommand(link, false), qPrintable(link));
        // Neither the checks nor the refused links may have opened the page or selected a node in
        // it.
        QVERIFY(viewer.window.ActiveView() != page && !page->SelectedNodeData());

        for (const auto& [link, wanted] : links) {
            QVERIFY(viewer.window.RunLinkCommand(link, false) && viewer.window.ActiveView() == page);
            QCOMPARE(place(), wanted);
        }
    }

    void RefreshesWaitForTheDocumentThatLoads_data()
    {
        QTest::addColumn<bool>("isFilter");
        QTest::newRow("views") << false;
        QTest::newRow("filter") << true;
    }

    void RefreshesWaitForTheDocumentThatLoads()
    {
        QFETCH(bool, isFilter);
        const TDemoCopy demo;
        TTestViewer viewer({"-STARTCONFIG:" + demo.ProjectFile()}, RegisterViewerParts());
        QVERIFY(viewer.Start());
        auto* page = viewer.window.findChild<TFormStdDoku*>();
        // The chapters go first, so the refresh that follows finds none for the open document.
        const auto refresh = [&] {
            viewer.objects.dbs.EmptyTable(KAPITEL);
            if (isFilter)
                viewer.objects.plugins.OnChangeFilter();
            else
                viewer.window.RefreshViews();
        };
        // Becomes null when the document is destroyed, which is how the end of the test sees it
        // go.
        QPointer<TLoadingDocument> document;
        page->OnCreateViewer = [&](TArvForm& owner, const QString&) {
            return document =
                       new TLoadingDocument(&owner, [&] { QTimer::singleShot(0, &viewer.window, refresh); });
        };
        // The refresh fires inside ReadDocument. It has to be held back until the load is over, or
        // the document would be gone before ShowTarget gave it "2".
        QVERIFY(viewer.window.RunLinkCommand("K3\tDE\tWORKSHOP\t\t00003", false));
        QVERIFY(document);
        QCOMPARE(document->shown, "2");
        QTRY_VERIFY(!document);  // its chapter is gone
    }
};

ORVANE_TEST(TLinksToChaptersTest)
#include "links_to_chapters_test.moc"
