// What may happen in the real viewer while a search for parts runs.
#include "support/test_runner.h"
#include "viewer/searching_viewer.h"

#include <QThread>

namespace {

// Starts a search for "*" and comes back in the middle of it.
void BeginLongSearch(TSearchingViewer& arv)  // it has its first hits when this returns
{
    arv.viewer.objects.dbs.OnSkipRow = [](const QString&, const TArvDbsQuery&) {
        QThread::msleep(1);  // a slow line
        return false;
    };
    arv.Field(MAT::M_MATNR).setText("*");
    QTest::keyClick(&arv.Field(MAT::M_MATNR), Qt::Key_Return);
    // Also stops when the search ends without a hit, which would otherwise loop for ever; the
    // check below then fails.
    while (arv.Hits().Grid().RowCount() == 0 && arv.Hits().IsSearching())
        QCoreApplication::processEvents();
    QVERIFY(arv.Hits().IsSearching());
}

}  // namespace

class TLongSearchTest : public QObject
{
    Q_OBJECT

private slots:
    void EscapeEndsALongSearch();
    void ALongSearchOutlivesLanguageAndDatabase();
};

void TLongSearchTest::EscapeEndsALongSearch()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    arv.viewer.window.ShowSearchPage();
    BeginLongSearch(arv);
    // No messages run between the key and the checks, so the search must have ended within the key
    // press, keeping the hits it had.
    QTest::keyClick(&arv.Field(MAT::M_MATNR), Qt::Key_Escape);
    QVERIFY(!arv.Hits().IsSearching());
    QVERIFY(arv.Hits().Grid().RowCount() > 0);
}

void TLongSearchTest::ALongSearchOutlivesLanguageAndDatabase()
{
    const TOwnDemo demo;
    TSearchingViewer arv(demo);
    TViewerObjects& objects = arv.viewer.objects;
    TNqStringGrid& grid = arv.Hits().Grid();
    arv.viewer.window.ShowSearchPage();
    BeginLongSearch(arv);
    objects.config.SetDatabaseLanguage("EN");
    arv.viewer.window.RefreshTexts();
    arv.Wait();
    // Without its first letter the word fits "Schraube" as well as compounds with a small s.
    QVERIFY(arv.Column(1).contains("screw") && !arv.Column(1).contains("chraube"));

    grid.SetSortMark(int(grid.Columns().size()) - 1, Qt::AscendingOrder);  // by names that are still unread
    BeginLongSearch(arv);
    // Cutting the connection has to end the search at once, while the text in the field outlives
    // the reconnection.
    objects.dbs.SetConnected(false);
    QVERIFY(!arv.Hits().IsSearching());
    objects.dbs.SetConnected(true);
    QCOMPARE(arv.Field(MAT::M_MATNR).text(), "*");

    objects.dbs.SetConnected(false);
    // Reset while disconnected, so connecting again has no "*" to bring back.
    objects.userSettings.Reset(objects.config);
    objects.dbs.SetConnected(true);
    QCOMPARE(arv.Field(MAT::M_MATNR).text(), "");
    // Ends with the window closing over a running search.
    BeginLongSearch(arv);
    arv.viewer.window.close();
}

ORVANE_TEST(TLongSearchTest)
#include "long_search_test.moc"
