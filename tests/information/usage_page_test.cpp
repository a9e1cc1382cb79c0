/*
 * Checks the page that shows in which assemblies a part is used, by turning its tree into one line
 * of text and comparing that. ShowUsage() sets the direction and the top assembly, opens the page
 * for the screw and waits for the search, which goes on after the page is shown. Other tests
 * choose a row and read from the host which way was taken, build catalogues too large to list in
 * full, or stop the search halfway.
 */
#include "editing/editing_clipboard.h"
#include "information/test_window.h"
#include "information/usage_tree.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"

#include <QPushButton>

class TUsagePageTest : public QObject
{
    Q_OBJECT

private slots:
    void ShowsEveryWay_data();
    void ShowsEveryWay();
    void GoesAlongTheChosenWay_data();
    void GoesAlongTheChosenWay();
    void EndsInMillionsOfWays();
    void StopsALongSearch();
    void CopiesThePart();
};

namespace {

// The option is written before Show(), so that it holds for this search. The top "MOTOR" gets the
// version "A", while "0" and the empty top get none. Without the wait at the end a test could read
// a tree that is still growing.
void ShowUsage(TTestWindow& test, bool isTopDown, const QString& top = "0")
{
    test.config.WriteBool(keys::PartRelatedInfo + "\\Usage\\Options\\ShowUsageTopDown", isTopDown);
    TRelInfoPart screw = Screw();
    screw.contextAssembly = {top, top.size() > 1 ? QString("A") : ""};
    test.Show(keys::UsagePage, screw);
    QTRY_VERIFY_WITH_TIMEOUT(!ControlOf<TFormUsageTree>(test.window).IsSearching(), 60'000);
}

QString Outline(TTestWindow& test)  // the assemblies by their numbers, with quantities
{
    // Removes a blank and a single word in brackets after it, so that the rows can be compared by
    // number and quantity.
    return TextsOf(test.Grid("UsageTree"), {0, 2}).remove(QRegularExpression(R"( \(\w+\))"));
}

}  // namespace

void TUsagePageTest::ShowsEveryWay_data()
{
    QTest::addColumn<bool>("isTopDown");
    QTest::addColumn<QString>("top");
    QTest::addColumn<QString>("change");
    QTest::addColumn<QString>("outline");
    // Upwards, a row on the first level holds the screw itself, and the rows below it lead to what
    // contains it: 6 are in BEARING, which is in MOTOR, which is in PUMP. Top down, the same four
    // ways start at PUMP and each ends in a row for the screw.
    const char* up = "BEARING,6|>MOTOR,1|>>PUMP,1|>PUMP,1|MOTOR,2|>PUMP,1|PUMP,4";
    const char* down =
        "PUMP,1|>MOTOR,1|>>BEARING,1|>>>Schraube,6|>>Schraube,2|>Schraube,4|>BEARING,1|>>Schraube,6";
    // The values must follow the order of the columns above. QTest stores a const char* as a
    // QString, so top and change can be fetched as such.
    const auto row = [](const char* name, bool isTopDown, const char* top, const char* change,
                        const QString& text) { QTest::newRow(name) << isTopDown << top << change << text; };
    row("upwards", false, "0", "", QLatin1String(up));
    row("top down", true, "0", "", QLatin1String(down));
    row("below one assembly", false, "MOTOR", "", "BEARING,6|>MOTOR,1|MOTOR,2");
    row("down from one assembly", true, "MOTOR", "", "MOTOR,|>BEARING,1|>>Schraube,6|>Schraube,2");
    row("a cycle that leads nowhere", false, "0", "cycle", QLatin1String(up));
    row("the same top down", true, "0", "cycle", QLatin1String(down));
    row("not in the catalogue", false, "0", "orphan", QLatin1String(up));
    row("without a top", false, "", "orphan", QLatin1String(up) + "|SPARE,9");
    row("filter", false, "0", "filter", "BEARING,6|>PUMP,1|PUMP,4");
    row("filter without a top", false, "", "filter", "BEARING,6|>PUMP,1|PUMP,4");
}

void TUsagePageTest::ShowsEveryWay()
{
    QFETCH(bool, isTopDown);
    QFETCH(QString, top);
    QFETCH(QString, change);
    TTestWindow test;
    // Added for each row of data, but it stays without any link unless the change is "cycle" or
    // "orphan". As an orphan it holds nine screws and hangs below nothing, so it shows up only
    // when no top is given.
    test.AddAssembly("SPARE", "Vorrat", "Stock");
    if (change == "cycle") {
        test.AddSubAssembly("BEARING", "SPARE");
        test.AddSubAssembly("SPARE", "BEARING");
    } else if (change == "orphan") {
        test.AddPart("SPARE", "4711", 9);
    } else if (change == "filter") {
        // Hiding MOTOR takes away the ways through it as well as its own row, so of BEARING's two
        // ways only the direct one to PUMP is left.
        test.HideRows(KATALOG, KATALOG::K_MATNR, {"MOTOR"});
    }
    ShowUsage(test, isTopDown, top);
    QTEST(Outline(test), "outline");
}

void TUsagePageTest::GoesAlongTheChosenWay_data()
{
    QTest::addColumn<bool>("isTopDown");
    QTest::addColumn<int>("row");
    QTest::addColumn<QString>("place");
    QTest::newRow("the first way on") << false << 0 << "0 PUMP MOTOR BEARING 00002";
    QTest::newRow("the short way") << false << 3 << "0 PUMP BEARING 00002";
    QTest::newRow("the part") << true << 4 << "0 PUMP MOTOR 00002";
    // Row 6 is the BEARING directly below PUMP. An assembly is shown at its own position within
    // the one above, so the way ends in PUMP with 00004.
    QTest::newRow("an assembly") << true << 6 << "0 PUMP 00004";
}

void TUsagePageTest::GoesAlongTheChosenWay()
{
    QFETCH(bool, isTopDown);
    QFETCH(int, row);
    TTestWindow test;
    ShowUsage(test, isTopDown);
    TNqStringGrid& tree = test.Grid("UsageTree");
    tree.SelectItem(tree.Items().at(row));
    QTest::keyClick(&tree, Qt::Key_Return);
    Settle();
    QTEST(test.host.asked.join(u' '), "place");
    QVERIFY(!test.window.isVisible());
}

void TUsagePageTest::EndsInMillionsOfWays()
{
    TTestWindow test;
    // Each level is built into the one above twice, which doubles the ways 30 times, to 2^30 or
    // more than a billion. The tree has to stop at 200 rows at the most.
    for (int level = 0; level < 30; ++level) {
        test.AddAssembly(QString("L%1").arg(level), "Ebene", "Level");
        for (int twice = 0; twice < 2; ++twice)
            test.AddSubAssembly(level ? QString("L%1").arg(level - 1) : "PUMP", QString("L%1").arg(level));
    }
    test.AddPart("L29", "4711");
    ShowUsage(test, false);
    TNqStringGrid& tree = test.Grid("UsageTree");
    QVERIFY(tree.Items().size() <= 200);
    tree.SelectRow(1);
    // A way still has to be complete: "0", PUMP and the 30 levels make 32.
    QCOMPARE(ControlOf<TFormUsageTree>(test.window).GetSelectedUsage()->path.size(), 32);
}

void TUsagePageTest::StopsALongSearch()
{
    TTestWindow test;
    test.Show(keys::UsagePage);
    QVERIFY(QTest::qWaitForWindowActive(&test.window));
    // A chain takes a query for each link, and so more than one slice.
    TArvTransaction transaction(test.dbs, {KATALOG});
    // Link 0 puts MOTOR into assembly "1", link 1 puts "1" into "2", and so on up to "3000". The
    // search has to climb this chain one by one.
    for (int link = 0; link < 3000; ++link)
        test.dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, QString::number(link + 1)},
                                                   {KATALOG::K_LFDNR, "00001"},
                                                   {KATALOG::K_SACH, link ? QString::number(link) : "MOTOR"},
                                                   {KATALOG::K_SVER, link ? QString() : "A"}}));
    transaction.Commit();
    auto& form = ControlOf<TFormUsageTree>(test.window);
    form.ShowUsageOfMaterial({"4711", "A"});
    // No events are processed between the call and this check, so the search can't have gone on in
    // the meantime.
    QVERIFY(form.IsSearching() && !form.btnGotoMat->isEnabled());

    TScriptedWindows windows;
    windows.Press(ModalOk);
    QTest::keyClick(&test.Grid("UsageTree"), Qt::Key_Escape);
    QVERIFY(windows.TakeTexts().value(0).contains("abgebrochen"));
    QVERIFY(!form.IsSearching() && test.window.isVisible());
    // Stopping keeps what was found: three rows, as many as there are assemblies that hold the
    // screw directly.
    QCOMPARE(test.Grid("UsageTree").RowCount(), 3);
}

void TUsagePageTest::CopiesThePart()
{
    TTestWindow test;
    ShowUsage(test, false);
    QTest::keyClick(&test.Grid("UsageTree"), Qt::Key_C, Qt::ControlModifier);
    // Upwards the rows are assemblies, so 4711 can't come from the selected row: the part whose
    // usage is shown is copied.
    QCOMPARE(ColumnOf(GetDovrelClipBoard(), MAT::M_MATNR), "4711");
}

ORVANE_TEST(TUsagePageTest)
#include "usage_page_test.moc"
