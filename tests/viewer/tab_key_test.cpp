// Where the focus goes in the real viewer: with the tab key, and when a page is shown.
#include "documents/document_viewer.h"
#include "documents/documents_page.h"
#include "orders/order_page.h"
#include "support/test_runner.h"
#include "viewer/searching_viewer.h"

#include <QPushButton>

class TTabKeyTest : public QObject
{
    Q_OBJECT

    using TShow = std::function<void(TSearchingViewer& arv)>;

private slots:
    void VisitsEveryStopOnceAndComesHome_data()
    {
        QTest::addColumn<TShow>("show");
        QTest::addColumn<QStringList>("passes");  // some of its stops, in their order
        // Lets the rows below name their stops before the longer function, although the columns
        // are filled the other way round.
        const auto row = [](const char* name, const QStringList& passes, const TShow& show) {
            QTest::newRow(name) << show << passes;
        };
        row("catalogue", {"TreeView", "GridListe"}, [](TSearchingViewer& arv) {
            QVERIFY(arv.viewer.window.RunLinkCommand("E\t4110-0000\tA", false));
        });
        row("documents", {"PageField"}, [](TSearchingViewer& arv) {
            QVERIFY(arv.viewer.window.RunLinkCommand("D2\tBA-4100\t3\t16\tDE", false));
        });
        row("search", {"btnScope", "btnSearch", "btnClear", "btnGoto"}, [](TSearchingViewer& arv) {
            arv.viewer.window.ShowSearchPage();
            arv.Enter(arv.Field(MAT::M_TEXTNR), "spaltring saugseitig");
            QCOMPARE(arv.Hits().Grid().RowCount(), 1);
        });
        row("order", {"cbxOrders", "btnNewItem", "GridBestelliste", "btnMail"},
            [](TSearchingViewer& arv) { arv.viewer.window.SelectPage(TMainWindow::BasketPage); });
    }

    void VisitsEveryStopOnceAndComesHome()
    {
        QFETCH(const TShow, show);
        QFETCH(const QStringList, passes);
        const TOwnDemo demo;
        TSearchingViewer arv(demo);
        show(arv);
        TMainWindow& window = arv.viewer.window;
        QSet<QWidget*> expected;
        // Collects what the tab key ought to reach. A control with a focus proxy is left out
        // because its proxy takes the focus in its place, and hidden or disabled ones can't take
        // it at all.
        for (QWidget* control : window.findChildren<QWidget*>())
            if (control->focusPolicy() & Qt::TabFocus && !control->focusProxy() && control->isVisible() &&
                control->isEnabled() && !control->isWindow())
                expected += control;

        QWidget* home = window.focusWidget();
        // The walk ends on coming back to this control, so it must itself be one of the stops.
        QVERIFY(home && expected.contains(home));
        QWidgetList visited;
        do {
            QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
            QWidget* stop = window.focusWidget();
            const QByteArray name = stop->metaObject()->className() + (u' ' + stop->objectName()).toUtf8();
            // A stop seen twice means a circle that leaves out the starting point, such as B, C,
            // B. Without this check the loop would never end.
            QVERIFY2(!visited.contains(stop), name);
            visited += stop;
            const QImage focused = stop->grab().toImage();
            stop->clearFocus();
            // The control is drawn with and without the focus, and the pictures must differ, so
            // that the user can see where the focus is.
            QVERIFY2(stop->grab().toImage() != focused, name);
            // The focus was taken away for the second picture and must return, so that the next
            // Tab goes on from here.
            stop->setFocus(Qt::TabFocusReason);
        } while (visited.last() != home);
        for (const QWidget* missed : expected - QSet<QWidget*>(visited.begin(), visited.end()))
            QFAIL(missed->metaObject()->className() + (u' ' + missed->objectName()).toUtf8());

        QStringList names;
        for (const QWidget* stop : visited)
            if (passes.contains(stop->objectName()))
                names += stop->objectName();
        // The walk begins behind the home control, so the names may start in the middle of the
        // circle. With TreeView as home they are GridListe, TreeView; moving the first to the end
        // gives TreeView, GridListe. The test for the first name keeps the loop from running
        // forever when that stop is missing.
        while (names.contains(passes.first()) && names.first() != passes.first())
            names.append(names.takeFirst());
        QCOMPARE(names, passes);

        QTest::keyClick(window.focusWidget(), Qt::Key_Backtab);
        // The focus is back home, the last entry, so one step backwards must reach the last but
        // one: C after B, C, home. If home is the only stop, the index is -1 and the default, home
        // itself, is expected.
        QCOMPARE(window.focusWidget(), visited.value(visited.size() - 2, home));
    }

    void ADocumentThatALinkOpensGetsTheKeys()
    {
        const TOwnDemo demo;
        TSearchingViewer arv(demo);
        TMainWindow& window = arv.viewer.window;
        const auto& page = ControlOf<TFormStdDoku>(window);
        QVERIFY(window.RunLinkCommand("D2\tBA-4100\t3\t5\tDE", false));
        // The focus must lie inside the document's viewer, since the key press below goes to
        // whatever has the focus.
        QVERIFY(page.Viewer() && page.Viewer()->isAncestorOf(window.focusWidget()));
        QTest::keyClick(window.focusWidget(), Qt::Key_PageDown);
        QVERIFY(page.Viewer());
    }

    // The order page turns to its items there, and the documents page closes its document.
    void AHiddenPageTakesNoKeys()
    {
        const TOwnDemo demo;
        TSearchingViewer arv(demo);
        TMainWindow& window = arv.viewer.window;
        QVERIFY(window.RunLinkCommand("D2\tBA-4100\t3\t5\tDE", false));
        // The document stays open on its page while the order page comes to the front. Both pages
        // are then hidden by the catalogue and still have something to do.
        window.SelectPage(TMainWindow::BasketPage);
        auto& orders = ControlOf<TFormStdBestell>(window);
        ControlOf<QPushButton>(orders, "btnNewOrder").click();
        QVERIFY(window.RunLinkCommand("E\t4110-0000\tA", false));
        auto& list = ControlOf<QWidget>(*window.ActiveView(), "GridListe");
        list.setFocus();
        // A question to the user would open a window and take the focus itself, so it is switched
        // off.
        QVERIFY(orders.AddToBasket({{.position = {{"4110-0000", "A"}, "00003"}, .asksUser = false}}));
        QCOMPARE(window.focusWidget(), &list);
        ControlOf<TFormStdDoku>(window).SetRootDocument({"EN", "0"});
        QCOMPARE(window.focusWidget(), &list);
    }
};

ORVANE_TEST(TTabKeyTest)
#include "tab_key_test.moc"
