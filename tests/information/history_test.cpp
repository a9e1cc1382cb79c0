/*
 * Tests how the chain of older and newer numbers of a part is shown and how parts are picked from
 * it for an order or a search. AddSuccessor() links two numbers, and TReplacedScrew builds a
 * branching chain from such links. The tests walk it through the history page of the information
 * window or through the dialogs of ChooseOrderPartsByHistory() and ChooseHistoryParts(). What was
 * ordered is read from the host's list of requests or from the chosen records.
 */
#include "configuration/config_keys.h"
#include "configuration/parts_list_description_io.h"
#include "database/database_keys.h"
#include "information/history_page.h"
#include "information/test_window.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

namespace {

// Links version A of one number to version A of the next.
void AddSuccessor(TArvDbs& dbs, const QString& older, const QString& newer, const QString& quantity = "1",
                  bool isOrderable = true)
{
    TArvRecord row = MakeRecord({{HISTORY::H_MATNR_A, older},
                                 {HISTORY::H_MVER_A, "A"},
                                 {HISTORY::H_MATNR_N, newer},
                                 {HISTORY::H_MVER_N, "A"}});
    // Databases before version 36 have no quantity or order flags in a link, so these fields are
    // not set for them. The rows with version 35 depend on that.
    if (dbs.GetConfig().GetDataVersion() >= 36) {
        row.SetValue(HISTORY::H_MENGE, quantity);
        row.SetBoolean(HISTORY::H_BESTFLAG, isOrderable);
        row.SetBoolean(HISTORY::H_BACKFLAG, true);
    }
    dbs.InsertRecord(HISTORY, row);
}

// Each screw, of which the position has four, is followed by two of a number without a material, and each of
// those by a seal, which stands in the same list, and three ball races.
struct TReplacedScrew : TTestWindow
{
    explicit TReplacedScrew(int dataVersion = 41) : TTestWindow(dataVersion)
    {
        config.Write(keys::ShowNewerParts, true);
        AddSuccessor(dbs, "4711", "GONE", "2");
        // An empty quantity counts as one: 4 screws * 2 * 1 makes 8 of 4712. For 4713 it is 4 * 2
        // * 3 = 24, but the false in its link keeps it out when orders go by the history.
        AddSuccessor(dbs, "GONE", "4712", "");
        AddSuccessor(dbs, "GONE", "4713", "3", false);
        for (const QString& part : QStringList{"4712", "4713"})
            dbs.UpdateRecord(MAT, {{MAT::M_MATNR, part}}, MakeRecord({{MAT::M_BESTFLAG, "1"}}));
    }

    // A quantity of "0" stands for none given; the 4 of the position is then used, if a choice is
    // offered.
    int Order(TArvRecords& chosen, const QString& quantity = "0")
    {
        return ChooseOrderPartsByHistory(form, {{"PUMP", "A"}, "00002"}, {"4711", "A"}, quantity, chosen);
    }
};

// Writes "number@position x quantity" without blanks, as in "4712@00003x8", so that one comparison
// covers the part, its place in the list and the multiplied amount.
QString Summary(const TArvRecords& positions)
{
    QStringList texts;
    for (const TArvRecord& row : positions)
        texts += row.GetValue(KATALOG::K_MATNR) + u'@' + row.GetValue(KATALOG::K_LFDNR) + u'x' +
                 row.GetValue(KATALOG::K_MENGE);
    return texts.join(u' ');
}

}  // namespace

class THistoryTest : public QObject
{
    Q_OBJECT

private slots:
    void ShowsChainsAndOrdersTheirEnds();
    void ChoosesForAnOrder_data();
    void ChoosesForAnOrder();
    void AsksOnlyWhereThereIsAChoice();
    void EndsCircles();
    void ShowsPricesWhereThereAreSome();
    void TellsWhereASuccessorIsOrdered();
};

void THistoryTest::ShowsChainsAndOrdersTheirEnds()
{
    TReplacedScrew test;
    test.Show(keys::HistoryPage);
    TNqStringGrid& tree = test.Grid("treeNewerParts");
    QCOMPARE(TextsOf(tree), "4711|>GONE|>>4712|>>4713");
    // The two ends of the chain, 4712 and 4713, are selected from the start, so an order without
    // any choice takes these.
    QCOMPARE(tree.SelectedItems().size(), 2);

    // GONE has no material and can't be ordered alone. With 4713 selected as well the button
    // works, and the host is asked for 4713 only.
    tree.SelectItem(tree.Items()[1]);
    Settle();
    QVERIFY(!ControlOf<QAbstractButton>(test.window, "btnOrder").isEnabled());
    tree.SetSelected(*tree.Items()[3], true);
    Settle();
    Click(test.window, "btnOrder");
    Settle();
    QCOMPARE(test.host.asked, {"order 24x4713"});
    QVERIFY(!test.window.isVisible());

    // On the way back the quantities 2 and 3 of the links aren't applied: one 4711 is asked for.
    test.Show(keys::HistoryPage, {.position = {{"BEARING", "A"}, "00002"}, .material = {"4713", "A"}});
    test.Grid("treeOlderParts").SelectItem(test.Grid("treeOlderParts").Items().last());
    Settle();
    Click(test.window, "btnOrder");
    Settle();
    QCOMPARE(test.host.asked.last(), "order 1x4711");

    test.host.hasEverything = false;
    test.Show(keys::HistoryPage);
    QVERIFY(!ControlOf<QAbstractButton>(test.window, "btnOrder").isVisible());
}

void THistoryTest::ChoosesForAnOrder_data()
{
    QTest::addColumn<int>("dataVersion");
    QTest::addColumn<bool>("ordersByHistory");
    QTest::addColumn<QString>("quantity");  // none: that of the position
    QTest::addColumn<QString>("positions");
    // By materials both ends are ordered. By history 4713 drops out, and 2.5 * 2 = 5 of 4712
    // remain. Version 35 has neither quantities nor flags in its links, so both ends come with the
    // 5 asked for. 4712 stands in the list itself and gets its own position 00003, while 4713
    // keeps that of the screw, 00002.
    QTest::newRow("by materials") << 41 << false << "0"
                                  << "4712@00003x8 4713@00002x24";
    QTest::newRow("by history") << 41 << true << "2.5"
                                << "4712@00003x5";
    QTest::newRow("before quantities") << 35 << true << "5"
                                       << "4712@00003x5 4713@00002x5";
}

void THistoryTest::ChoosesForAnOrder()
{
    QFETCH(int, dataVersion);
    QFETCH(bool, ordersByHistory);
    QFETCH(QString, quantity);
    TReplacedScrew test(dataVersion);
    test.config.WriteBool(keys::PartHistory + "\\Options\\BestHistory", ordersByHistory);
    TScriptedWindows windows;
    // The answer is queued first because Order() returns only after the dialog has closed. It
    // changes no selection, so the preselected ends are ordered.
    windows.Answer([](QWidget& dialog) { Click(dialog, "btnOrder"); });
    TArvRecords chosen;
    QCOMPARE(test.Order(chosen, quantity), ModalOk);
    QTEST(Summary(chosen), "positions");
}

void THistoryTest::AsksOnlyWhereThereIsAChoice()
{
    TReplacedScrew test;
    TScriptedWindows windows;
    TArvRecords chosen;
    test.config.Write(keys::ShowNewerParts, false);
    // No answer is queued: without newer parts the number itself comes back at once, with its
    // quantity unchanged.
    QCOMPARE(test.Order(chosen), ModalOk);
    QCOMPARE(Summary(chosen), "4711@00002x0");

    // The part itself may be chosen as it may be in the parts list, where its position needs no flag.
    test.config.Write(keys::ShowNewerParts, true);
    test.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}}, MakeRecord({{MAT::M_BESTFLAG, "1"}}));
    test.dbs.UpdateRecord(KATALOG, {{KATALOG::K_MATNR, "4711"}}, MakeRecord({{KATALOG::K_BESTFLAG, ""}}));
    windows.Answer([&](QWidget& dialog) {
        auto& tree = ControlOf<TNqStringGrid>(dialog, "treeNewerParts");
        tree.SelectItem(tree.Items()[0]);
        Settle();
        Click(dialog, "btnOrder");
    });
    QCOMPARE(test.Order(chosen), ModalOk);
    QCOMPARE(Summary(chosen), "4711@00002x4");

    // chosen still holds the 4711 of the order before, so this also shows that a cancelled dialog
    // empties it.
    windows.Answer([](QWidget& dialog) { dialog.close(); });
    QCOMPARE(test.Order(chosen), ModalCancel);
    QCOMPARE(chosen.Count(), 0);

    // With true the older parts are searched, with false the newer ones. Nothing comes before
    // 4711, so there is no dialog to answer.
    QVERIFY(!ChooseHistoryParts(test.form, {"4711", "A"}, true, chosen));
    windows.Answer([](QWidget& dialog) { Click(dialog, "btnOrder"); });
    QVERIFY(ChooseHistoryParts(test.form, {"GONE", "A"}, false, chosen));
    QCOMPARE(ColumnOf(chosen, KATALOG::K_MATNR), "4712 4713");

    // Who only searches needs no part that can be ordered, and not the number that wasn't found.
    test.dbs.UpdateRecord(MAT, {{MAT::M_MATNR, "4711"}}, MakeRecord({{MAT::M_BESTFLAG, ""}}));
    windows.Answer([](QWidget& dialog) { Click(dialog, "btnOrder"); });
    QVERIFY(ChooseHistoryParts(test.form, {"GONE", "A"}, true, chosen));
    QCOMPARE(ColumnOf(chosen, KATALOG::K_MATNR), "4711");
}

void THistoryTest::EndsCircles()
{
    TTestWindow test;
    AddSuccessor(test.dbs, "4711", "4712");
    AddSuccessor(test.dbs, "4712", "4711");
    test.Show(keys::HistoryPage);
    QVERIFY(test.Grid("treeOlderParts").isVisible());
    // The number that closes the circle is shown once more, and the notice below it ends the
    // branch. Without such an end the tree would grow forever.
    QCOMPARE(TextsOf(test.Grid("treeOlderParts")), "4711|>4712|>>4711|>>>!!Rekursion entdeckt");
}

void THistoryTest::ShowsPricesWhereThereAreSome()
{
    // The price column is hidden for FR, where there are no prices. A new session for each country
    // keeps the settings of one from reaching the other.
    for (const QString& country : QStringList{"FR", "DE"}) {
        TReplacedScrew test;
        TStuecklistenFelder fields;
        // A width of 4 is too narrow for "5000.20", so the column has to grow to hold it.
        for (const QString& key : QStringList{"MAT.M_MATNR", "PREISE.P_PREIS"})
            fields.Add({.key = key, .width = 4});
        WriteStuecklistenFelder(test.config, keys::PartHistory + "\\DetailInfo", fields);
        test.AddPrice("4712", "5000.20");
        test.config.Write(keys::PriceCountry, country);
        test.Show(keys::HistoryPage);
        TNqStringGrid& tree = test.Grid("treeNewerParts");
        QCOMPARE(tree.Columns()[1].isVisible, country == u"DE");
        if (country == u"FR")
            continue;
        // GONE has no material and shows "---", while 4713 has one without a price and stays
        // empty.
        QCOMPARE(TextsOf(tree, {0, 1}), "4711,0.35|>GONE,---|>>4712,5000.20|>>4713,");
        QVERIFY(tree.columnWidth(1) >= tree.CellWidth(*tree.Items()[2], 1));  // in bold
    }
}

void THistoryTest::TellsWhereASuccessorIsOrdered()
{
    TReplacedScrew test;
    TScriptedWindows windows;
    // The label lives no longer than the dialog, so its text is copied before the dialog is
    // closed.
    const auto situationOf = [&](const QString& part) {
        QString situation;
        windows.Answer([&](QWidget& dialog) {
            situation = ControlOf<QLabel>(dialog, "HistInfo").text();
            dialog.close();
        });
        TArvRecords chosen;
        ChooseHistoryParts(test.form, {part, "A"}, true, chosen);
        return situation;
    };
    const QString offered = "!!Das neue ist bestellbar";
    QVERIFY(situationOf("4712").contains(offered));
    // GONE is a newer number too, but has no material to order. Once newer parts are switched off,
    // the hint is missing for 4712 as well.
    QVERIFY(!situationOf("GONE").contains(offered));
    test.config.Write(keys::ShowNewerParts, false);
    QVERIFY(!situationOf("4712").contains(offered));
}

ORVANE_TEST(THistoryTest)
#include "history_test.moc"
