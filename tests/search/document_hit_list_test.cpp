/*
 * Checks that a search over documents filed under chapters fills its grid without a database query
 * for each row. A full-text index and matching database rows are built first, then the hit list
 * searches from a start node, and the cells are read while selects are counted. The index writer
 * is closed before the search so that its texts can be found.
 */
#include "search/document_hit_list.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/html_text.h"
#include "interface/grid/string_grid.h"
#include "search/document_index.h"
#include "support/select_count.h"
#include "support/test_page_host.h"
#include "support/test_runner.h"
#include "support/test_session.h"

namespace {

struct TDocumentsHost : TTestHost
{
    bool IsChapterInDocumentPage(const TDocumentKey&) const override { return true; }
};

}  // namespace

class TDocumentHitListTest : public QObject
{
    Q_OBJECT

private slots:
    void AsksForTheChaptersTogether();
};

void TDocumentHitListTest::AsksForTheChaptersTogether()
{
    TSelectCount selects;
    TTestSession session;
    TNqLucene index(GetFullTextIndexFolder(session.config));
    index.OpenWriter(true);
    const auto addChapter = [&](const QString& node, const QString& number, const TArvKey& target) {
        TArvRecord row = MakeRecord({{KAPITEL::K_SPRACH, "DE"},
                                     {KAPITEL::K_KNOTEN, node},
                                     {KAPITEL::K_LFDNR, number},
                                     {KAPITEL::K_TEXT, "Kapitel " + number}});
        for (const auto& [name, value] : target)
            row.SetValue(name, value);
        session.dbs.InsertRecord(KAPITEL, row);
    };
    // Node 0 holds one chapter that points on to node MANUALS, so the twenty document chapters lie
    // one level below where the search begins.
    addChapter("0", "1", {{KAPITEL::K_VSPRACH, "DE"}, {KAPITEL::K_VKNOTEN, "MANUALS"}});
    for (int i = 10; i < 30; ++i) {
        const QString number = QString::number(i);
        session.dbs.InsertRecord(
            DOKU, MakeRecord({{DOKU::D_SPRACH, "DE"}, {DOKU::D_NR, number}, {DOKU::D_TITEL, number}}));
        addChapter("MANUALS", number, {{KAPITEL::K_DSPRACH, "DE"}, {KAPITEL::K_NR, number}});
        index.AddText("Kavitation", FullTextKeyOf({"DE", number}));
    }
    index.CloseWriter();

    TDocumentsHost host;
    TDocumentHitList list(session.form, host);
    list.Search("kavitation", {"DE", "0"});
    QCOMPARE(list.Grid().RowCount(), 20);
    // Drops the selects spent so far, so that the count below covers just the reading of the
    // cells.
    selects.Take();
    for (TNqGridItem* hit : list.Grid().Items()) {
        const auto text = [&](int column) { return HtmlToCellText(list.Grid().TextOf(*hit, column)); };
        // A document's title is its bare number, such as 10, so a cell reading Kapitel 10 must
        // come from the chapter row.
        QCOMPARE(text(1), "Kapitel " + text(0));
    }
    // One query per row would give at least 20 here.
    const int count = selects.Take();
    QVERIFY2(count < 10, qPrintable(QString::number(count)));
}

ORVANE_TEST(TDocumentHitListTest)
#include "document_hit_list_test.moc"
