/*
 * Drives TPartHitList through a test session and a host that stands for its surroundings, and
 * checks the rows a search leaves in the grid, which of them the order command passes on, and what
 * the display costs in selects. The tests set up session.vis before they build the list, start a
 * search and then let the event loop run until IsSearching turns false, since the search goes on
 * after Search has returned. The two hosts override single answers of TTestHost to record or delay
 * what the list asks of them.
 */
#include "search/part_hit_list.h"

#include "database/database_keys.h"
#include "interface/forms/form.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/select_count.h"
#include "support/test_page_host.h"
#include "support/test_runner.h"
#include "support/test_session.h"

#include <QMenu>
#include <QSignalSpy>
#include <QThread>

namespace {

struct TOrderingHost : TTestHost
{
    // One entry for a call, with the assembly numbers joined by blanks, so that two calls can be
    // told from one call with two parts.
    QStringList ordered;

    bool AddToBasket(const QList<TBasketAddition>& parts) override
    {
        QStringList assemblies;
        for (const TBasketAddition& part : parts)
            assemblies += part.position.assembly.number;
        ordered += assemblies.join(u' ');
        return true;
    }
};

struct TSlowHost : TTestHost
{
    bool IsAssemblyInCataloguePage(const TAssemblyKey& assembly) const override
    {
        // Holds up the calling thread at each question, so that the search still runs when the
        // test repeats it.
        QThread::msleep(50);
        return assembly != TAssemblyKey{"0"};
    }
};

}  // namespace

class TPartHitListTest : public QObject
{
    Q_OBJECT

private slots:
    void OrdersOnlyWhatCanBeOrdered();
    void FinishesASearchThatBeginsAnew();
    void AsksForTheAssembliesTogether();
    void WidensColumnsForTheirTexts();
};

void TPartHitListTest::OrdersOnlyWhatCanBeOrdered()
{
    TTestSession session;
    session.vis.Setup(session.config, session.dbs);
    session.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}}, MakeRecord({{MAT::M_BESTFLAG, "1"}}));
    session.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4713"}}, MakeRecord({{MAT::M_BESTFLAG, "0"}}));
    // Only MOTOR gets this flag in KATALOG, which the last check depends on.
    session.dbs.UpdateRecord(KATALOG, {{KATALOG::K_VARI, "MOTOR"}}, MakeRecord({{KATALOG::K_BESTFLAG, "1"}}));
    TOrderingHost host;
    TPartHitList list(session.form, host);
    list.Search(CriteriaForWord(session.config, "471"), {"MOTOR", "A"});
    QTRY_VERIFY(!list.IsSearching());
    QCOMPARE(list.Grid().RowCount(), 3);
    // Full-width digits have to find the same three rows as the plain ones.
    list.Search(CriteriaForWord(session.config, "４７１"), {"MOTOR", "A"});
    QTRY_VERIFY(!list.IsSearching());
    QCOMPARE(list.Grid().RowCount(), 3);

    // Takes the path of the user: the request builds the menu, and its second action orders. The
    // exchange empties the record, so a result covers one order only; an empty text means that no
    // assembly reached the basket.
    const auto order = [&] {
        emit list.Grid().customContextMenuRequested({});
        ControlOf<QMenu>(list).actions().at(1)->trigger();
        return std::exchange(host.ordered, {}).join(u';');
    };
    // The test has selected nothing yet, so this order covers what the search left selected.
    QCOMPARE(order(), "BEARING");
    list.Grid().SelectRow(2);
    QCOMPARE(order(), "");
    list.Grid().selectAll();
    TScriptedWindows windows;
    // Has to be scripted before the order, because the message comes up while the action is still
    // running.
    windows.Press(ModalOk);
    QCOMPARE(order(), "BEARING MOTOR");
    // Two of the three rows were ordered, and the message names the one left out.
    QVERIFY(windows.TakeTexts().value(0).contains("4713 Kugelring"));

    session.config.Write(keys::ShowNewerParts, true);
    session.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4713"},
                                                  {HISTORY::H_MVER_A, "A"},
                                                  {HISTORY::H_MATNR_N, "4712"},
                                                  {HISTORY::H_MVER_N, "A"}}));
    QCOMPARE(order(), "BEARING MOTOR BEARING");  // the basket offers the successor
    session.dbs.DeleteRecords(HISTORY, {{HISTORY::H_MATNR_A, "4713"}});

    session.config.Write(keys::OrdersWholeLists, true);  // only positions with a flag of their own
    // The order leaves rows out again, so its message needs another answer.
    windows.Press(ModalOk);
    QCOMPARE(order(), "MOTOR");
}

void TPartHitListTest::FinishesASearchThatBeginsAnew()
{
    TTestSession session;
    session.vis.Setup(session.config, session.dbs);
    TSlowHost host;
    TPartHitList list(session.form, host);
    // Connected before the search starts, since a spy records only what is emitted after its
    // construction.
    const QSignalSpy finished(&list, &TPartHitList::Finished);
    list.Search(CriteriaForWord(session.config, "471"), {"0"});
    QVERIFY(list.IsSearching());
    for (int i = 0; i < 2; ++i) {  // the second time, the user no longer waits for it
        list.Repeat();
        QTRY_VERIFY(!list.IsSearching());
        // The first Repeat interrupts a running search, and both together report one end. The
        // second starts from rest and adds no signal, so the count stays 1.
        QCOMPARE(finished.size(), 1);
    }
}

void TPartHitListTest::AsksForTheAssembliesTogether()
{
    TSelectCount selects;
    TTestSession session;
    session.vis.Setup(session.config, session.dbs);
    // Numbers of two digits sort alike as texts and as numbers, which makes G10 the first row and
    // G29 the last.
    for (int i = 10; i < 30; ++i) {
        const QString assembly = "G" + QString::number(i);
        session.AddAssembly(assembly, "Gruppe", "Group");
        session.AddSubAssembly("PUMP", assembly);
        session.AddMaterial("P" + assembly, "Teil", "Part");
        session.AddPart(assembly, "P" + assembly);
    }
    TTestHost host;
    TPartHitList list(session.form, host);
    list.Search(CriteriaForWord(session.config, "Teil"), {"0"});
    QTRY_VERIFY(!list.IsSearching());
    // Drops the selects of the search itself, so that the next count covers only the texts of the
    // last column.
    selects.Take();
    QStringList assemblies;
    for (TNqGridItem* hit : list.Grid().Items())
        assemblies += list.Grid().TextOf(*hit, int(list.Grid().Columns().size()) - 1);
    int count = selects.Take();
    // With a select of its own for each of the 20 rows, the count would be at least 20.
    QVERIFY2(count < 10, qPrintable(QString::number(count)));
    QCOMPARE(assemblies.size(), 20);
    QCOMPARE(assemblies.value(0), "G10 (Gruppe)");
    QCOMPARE(assemblies.value(19), "G29 (Gruppe)");

    list.Grid().selectAll();
    selects.Take();
    // Opening the menu with all 20 rows selected must not ask for them one by one either.
    emit list.Grid().customContextMenuRequested({});
    count = selects.Take();
    QVERIFY2(count < 5, qPrintable(QString::number(count)));
}

void TPartHitListTest::WidensColumnsForTheirTexts()
{
    TTestSession session;
    session.vis.Setup(session.config, session.dbs);
    session.AddMaterial("LONG", "Zylinderschraube mit Innensechskant M12 × 45, 8.8, verzinkt", {});
    session.AddPart("PUMP", "LONG");
    TTestHost host;
    TPartHitList list(session.form, host);
    list.resize(1200, 300);
    list.Search(CriteriaForWord(session.config, "Innensechskant"), {"0"});
    QTRY_VERIFY(!list.IsSearching());
    list.show();
    TNqStringGrid& grid = list.Grid();
    // Tried repeatedly, because the width may be adjusted only once the event loop runs.
    QTRY_COMPARE_GE(grid.Columns()[1].width, grid.CellWidth(grid.Row(0), 1));
}

ORVANE_TEST(TPartHitListTest)
#include "part_hit_list_test.moc"
