/*
 * Checks how the assembly tree is read, walked and kept, from the functions that read
 * sub-assemblies up to the tree view and the picker dialog. Each test builds a small catalogue in
 * which PUMP holds MOTOR and BEARING, and MOTOR holds BEARING too, then adds positions, filters or
 * a second database as it needs them. The tree reads its nodes bit by bit, so several tests have
 * to run its idle work or the event loop before they compare. Outline turns the tree into one line
 * of text for that.
 */
#include "catalogue/assembly_tree.h"

#include "catalogue/assembly_picker.h"
#include "catalogue/assembly_structure.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_windows.h"
#include "support/select_count.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

#include <QSignalSpy>

namespace {

const TAssemblyKey root = {catalogueRoot};

// The root consists of its number alone, while the other assemblies get "A" as the second part of
// their key.
TAssemblyKey Key(const QString& number) { return number == catalogueRoot ? root : TAssemblyKey{number, "A"}; }

TAssemblyPath Path(const QString& numbers)
{
    TAssemblyPath path;
    for (const QString& number : numbers.split(u' ', Qt::SkipEmptyParts))
        path += Key(number);
    return path;
}

// The base class comes first, so config and dbs exist when main takes their addresses, and main
// stands before tree for the same reason. The body of the constructor runs after all of them, so
// the description is written when the tree already exists.
struct TTreeOnCatalogue : TTestCatalogue
{
    TTreeOnCatalogue()
    {
        TStuecklistenDescription description;
        description.levels.resize(1);
        description.levels[0].name = "Group";
        // The heading is the text of its one field, so a node is shown as "Pumpe" and not by its
        // number.
        description.levels[0].headingText.SetText("DE", "%1");
        description.levels[0].headingFields = {"MAT.M_TEXTNR"};
        config.WriteStuecklistenDescription(description);
        tree.SetUseDisplayFilter(true);
    }

    void SortBy(const QString& field)
    {
        TStuecklistenDescription description = *config.GetStuecklistenDescription();
        description.levels[0].sortField = field;
        config.WriteStuecklistenDescription(description);
    }

    // As in "Pumpe(Motor+ Lager)", where "+" is the sign for expanding.
    QString Outline(TNqGridItem& node)
    {
        QStringList children;
        for (int i = 0; i < node.ChildCount(); ++i)
            children += Outline(node.Child(i));
        return tree.TreeView().TextOf(node, 0) + (node.AreChildrenUnknown() ? "+" : QString()) +
               (children.isEmpty() ? QString() : u'(' + children.join(u' ') + u')');
    }
    // Starts at the first row, so the tree must not be empty.
    QString Outline() { return Outline(tree.TreeView().Row(0)); }

    TArvForm main = TArvForm({.config = &config, .dbs = &dbs}, nullptr);
    TFormArvTreeView tree = TFormArvTreeView(&main);
};

}  // namespace

class TAssemblyTreeTest : public QObject
{
    Q_OBJECT

private slots:
    void ChildrenComeSortedAndFilteredFromBothReaders_data()
    {
        QTest::addColumn<QString>("sortField");
        QTest::addColumn<QString>("language");
        QTest::addColumn<QString>("hiddenMaterial");
        QTest::addColumn<QString>("expected");
        QTest::newRow("running numbers") << ""
                                         << "DE"
                                         << ""
                                         << "MOTOR BEARING SHAFT";
        QTest::newRow("German") << "MAT.M_TEXTNR"
                                << "DE"
                                << ""
                                << "BEARING MOTOR SHAFT";
        // The shaft is "Axle" in English and comes first, while as "Welle" it is the last in
        // German.
        QTest::newRow("English") << "MAT.M_TEXTNR"
                                 << "EN"
                                 << ""
                                 << "SHAFT BEARING MOTOR";
        // The quantities do not tell the children apart, so the running numbers decide.
        QTest::newRow("equal texts") << "KATALOG.K_MENGE"
                                     << "DE"
                                     << ""
                                     << "MOTOR BEARING SHAFT";
        // Sorting by a field of DOKU leaves the children in the order of their running numbers.
        QTest::newRow("foreign table") << "DOKU.D_NR"
                                       << "DE"
                                       << ""
                                       << "MOTOR BEARING SHAFT";
        QTest::newRow("filter") << ""
                                << "DE"
                                << "MOTOR"
                                << "BEARING SHAFT";
    }

    void ChildrenComeSortedAndFilteredFromBothReaders()
    {
        QFETCH(QString, sortField);
        QFETCH(QString, language);
        QFETCH(QString, hiddenMaterial);
        QFETCH(QString, expected);
        // Stands before the catalogue that it is attached to, and so is destroyed after it.
        TTestDatabase update;
        TTreeOnCatalogue catalogue;
        catalogue.AddAssembly("SHAFT", "Welle", "Axle");
        catalogue.AddSubAssembly("PUMP", "SHAFT");
        catalogue.dbs.UpdateRecord(KATALOG, PositionKey({{"PUMP", "A"}, "00002"}),
                                   MakeRecord({{KATALOG::K_SACH, "4711"}}));  // and yet a part
        catalogue.SortBy(sortField);
        if (!hiddenMaterial.isEmpty())
            catalogue.HideRows(MAT, MAT::M_BESTNR, {hiddenMaterial});
        // Reads anew at each call. The same question goes first to the catalogue alone and then to
        // the catalogue with an update database attached. Nothing has been written to that
        // database, so the answer must be the same.
        const auto read = [&] {
            TAssemblyPath children;
            for (const TSubAssembly& child : ReadSubAssemblies(catalogue.dbs, Key("PUMP"), language, true))
                children += child.assembly;
            return children;
        };
        QVERIFY(read() == Path(expected));
        catalogue.config.Write(keys::UpdateIsNew, false);
        QVERIFY(catalogue.dbs.AttachUpdateDataBase(&update.config));
        QVERIFY(read() == Path(expected));
    }

    void TheShortestWayThatTheFilterLeavesIsTaken()
    {
        TTreeOnCatalogue catalogue;
        TFormArvTreeView& tree = catalogue.tree;
        // PUMP and BEARING now hold each other, so the search for a way has to cope with a circle.
        catalogue.AddSubAssembly("BEARING", "PUMP");
        catalogue.AddAssembly("ALONE", "Allein", "Alone");
        tree.SetRoot({root, "Alles"});
        QVERIFY(tree.LocateAssembly(Key("BEARING")));
        QVERIFY(tree.GetSelectedPath() == Path("0 PUMP BEARING"));
        // Nothing holds ALONE, so there is no way to it, and the failed search leaves the
        // selection on BEARING.
        QVERIFY(!tree.LocateAssembly(Key("ALONE")));
        QCOMPARE(tree.SelectedVari(), "BEARING");

        tree.SelectAssembly(Key("MOTOR"), false);
        // The way goes on from the selected MOTOR to the BEARING below it, although "0 PUMP
        // BEARING" would be shorter.
        tree.SelectAssembly(Key("BEARING"), true);
        QVERIFY(tree.GetSelectedPath() == Path("0 PUMP MOTOR BEARING"));
        // The path breaks at ALONE, which gives false, yet MOTOR is selected all the same.
        QVERIFY(!tree.SelectPath(Key("MOTOR"), Path("0 ALONE MOTOR")));
        QCOMPARE(tree.SelectedVari(), "MOTOR");

        // This takes away the position by which PUMP holds BEARING directly, so only the longer
        // way through MOTOR is left.
        catalogue.HideRows(KATALOG, KATALOG::K_POS, {"4"});
        tree.SetRoot({root});
        QVERIFY(tree.LocateAssembly(Key("BEARING")));
        QVERIFY(tree.GetSelectedPath() == Path("0 PUMP MOTOR BEARING"));
    }

    void NodesAreReadWhenExpandedAndACycleEnds()
    {
        TTreeOnCatalogue catalogue;
        TFormArvTreeView& tree = catalogue.tree;
        TNqStringGrid& view = tree.TreeView();
        catalogue.AddSubAssembly("MOTOR", "PUMP");
        tree.SetRoot({root, "Alles"});
        // Only the children of the root have been read. The sign at PUMP says that it holds
        // something that is still unread.
        QCOMPARE(catalogue.Outline(), "Alles(Pumpe+)");
        QVERIFY(tree.SelectPath(Key("PUMP"), Path("0 PUMP MOTOR PUMP")));
        view.Expand(*view.GetSelectedItem());
        // The exchange sets done to true before each call and ends the loop once a call has left
        // it so. DoIdle sets it to false as long as it has more to do.
        for (bool done = false; !std::exchange(done, true);)
            tree.DoIdle(done);
        // The second PUMP lies below itself. It gets a single node with a message instead of its
        // children, which would go on without end.
        QCOMPARE(catalogue.Outline(), "Alles(Pumpe(Motor(Lager Pumpe(!!Rekursion entdeckt!)) Lager))");

        QSignalSpy changes(&tree, &TFormArvTreeView::Changed);
        // Collapsing forgets the children, so PUMP has its sign again. The selected node was among
        // them, and the selection moves up to PUMP.
        view.Expand(view.Row(0).Child(0), false);
        QCOMPARE(catalogue.Outline(), "Alles(Pumpe+)");
        // The signal may come only from the event loop, so the test waits for it.
        QTRY_COMPARE(changes.count(), 1);
        QVERIFY(tree.GetSelectedPath() == Path("0 PUMP"));
    }

    void OnlyAnAssemblyBelowGivesTheSign()
    {
        TTestDatabase update;
        TTreeOnCatalogue catalogue;
        // BEARING gets a position, but one with a mere part, so it still does not count as holding
        // an assembly.
        catalogue.dbs.UpdateRecord(KATALOG, PositionKey({{"BEARING", "A"}, "00001"}),
                                   MakeRecord({{KATALOG::K_SACH, "4713"}, {KATALOG::K_ART, "T"}}));
        const TAssemblyPath asked = Path("0 PUMP MOTOR BEARING GONE");
        QVERIFY(KeepThoseWithSubAssemblies(catalogue.dbs, asked) == Path("0 PUMP MOTOR"));
        // BEARING is all that MOTOR holds, so MOTOR drops out with it. PUMP stays because it still
        // holds MOTOR.
        catalogue.HideRows(MAT, MAT::M_MATNR, {"BEARING"});
        QVERIFY(KeepThoseWithSubAssemblies(catalogue.dbs, asked) == Path("0 PUMP"));

        // Writes a row to the update database under the key of a position, so that it takes the
        // place of the catalogue's row with the same key, or adds one.
        const auto change = [&](const QString& assembly, const QString& position, const QString& item) {
            TArvRecord row = MakeRecord({{KATALOG::K_SACH, item}, {KATALOG::K_SVER, "A"}});
            for (const TArvKeyField& field : PositionKey({{assembly, "A"}, position}))
                row.SetValue(field.name, field.value);
            update.dbs.InsertRecord(KATALOG, row);
        };
        // Rows without an item leave MOTOR with nothing, while BEARING gets SHAFT in place of its
        // part.
        change("MOTOR", "00001", {});
        change("MOTOR", "00002", {});
        change("BEARING", "00001", "SHAFT");
        catalogue.config.Write(keys::UpdateIsNew, false);
        QVERIFY(catalogue.dbs.AttachUpdateDataBase(&update.config));
        QVERIFY(KeepThoseWithSubAssemblies(catalogue.dbs, asked) == Path("0 PUMP BEARING"));
        // Without the filter MOTOR would count again if the catalogue's own rows were used. It
        // stays out, so the rows of the update database are what decides.
        catalogue.dbs.GetFilter().DeactivateAll(nullptr);
        QVERIFY(KeepThoseWithSubAssemblies(catalogue.dbs, asked) == Path("0 PUMP BEARING"));
    }

    void ManySiblingsTakeFewQueries()
    {
        TSelectCount selects;
        TTreeOnCatalogue catalogue;
        catalogue.AddAssembly("BOX", "Kiste", "Box");
        QStringList expected;
        TArvTransaction transaction(catalogue.dbs);
        for (int i = 0; i < 50; ++i) {
            const QString number = "G" + QString::number(i);
            // G7 is held by BOX but has no record of its own, so its node has to show the number
            // instead of a text.
            if (i != 7)
                catalogue.AddAssembly(number, "Gruppe" + QString::number(i), {});
            catalogue.AddSubAssembly("BOX", number);
            // Every third group holds something: BEARING if its number is even, MOTOR if it is
            // odd. MOTOR is hidden below, so only multiples of six get the sign: "Gruppe6+", but
            // "Gruppe3" without it.
            if (i % 3 == 0)
                catalogue.AddSubAssembly(number, i % 2 ? QString("MOTOR") : "BEARING");
            expected += (i == 7 ? number : "Gruppe" + QString::number(i)) + (i % 6 == 0 ? "+" : QString());
        }
        transaction.Commit();
        catalogue.HideRows(MAT, MAT::M_BESTNR, {"MOTOR"});

        selects.Take();
        catalogue.tree.SetRoot({Key("BOX")});
        for (bool done = false; !std::exchange(done, true);)
            catalogue.tree.DoIdle(done);
        QCOMPARE(catalogue.Outline(), "Kiste(" + expected.join(u' ') + ")");
        const int count = selects.Take();
        // One query for each of the 50 siblings would break the limit. The lower bound makes sure
        // that the queries are counted at all.
        QVERIFY2(count > 0 && count < 20, qPrintable(QString::number(count)));
    }

    void StepsGoToSiblingsAndAreToldOnce()
    {
        TTreeOnCatalogue catalogue;
        TFormArvTreeView& tree = catalogue.tree;
        tree.SetRoot({root});
        tree.SelectAssembly(Key("MOTOR"), false);
        // MOTOR is the first child of PUMP. Among its siblings nothing comes before it, but with
        // true the step may leave them.
        QVERIFY(!tree.HasPreviousNode(false) && tree.HasPreviousNode(true));
        QSignalSpy changes(&tree, &TFormArvTreeView::Changed);
        tree.SelectNextNode(false);
        // The signal need not come from within SelectNextNode, so the events are run before
        // counting.
        QCoreApplication::processEvents();
        QCOMPARE(changes.count(), 1);
        QCOMPARE(tree.SelectedVari(), "BEARING");
        // BEARING also lies below MOTOR. That nothing follows, even with true, shows that the
        // sibling was reached, which is the last node of the tree.
        QVERIFY(!tree.HasNextNode(false) && !tree.HasNextNode(true));
    }

    void TheRootsComeBackWithTheDatabase()
    {
        TTreeOnCatalogue catalogue;
        catalogue.tree.SetRoot({Key("PUMP")});
        catalogue.dbs.SetConnected(false);
        catalogue.tree.RefreshData();
        QCOMPARE(catalogue.tree.TreeView().RowCount(), 0);
        // The rows are gone without a connection, but the root is remembered, and the next refresh
        // builds the tree from it.
        QVERIFY(catalogue.tree.GetRootKeys() == Key("PUMP"));
        catalogue.dbs.SetConnected(true);
        catalogue.tree.RefreshData();
        QCOMPARE(catalogue.tree.GetSelectedText(), "Pumpe");
    }

    void ATreeThatCantBeReadStaysAndIsReadLater()
    {
        TTreeOnCatalogue catalogue;
        catalogue.tree.SetRoot({Key("PUMP")});
        const QString outline = catalogue.Outline();
        // This reference is used again after the failed Reload, so it relies on the old nodes
        // being kept.
        TNqGridItem& pump = catalogue.tree.TreeView().Row(0);
        const auto rename = [&](const QString& from, const QString& to) {
            catalogue.dbs.OpenSqlQuery("alter table " + from + " rename to " + to);
        };

        // With the table under another name, each reading of the positions throws.
        rename(KATALOG, "GONE");
        QVERIFY_THROWS_EXCEPTION(NqException, catalogue.tree.Reload());
        QCOMPARE(catalogue.Outline(), outline);
        catalogue.tree.TreeView().Expand(pump, false);
        QVERIFY_THROWS_EXCEPTION(NqException, catalogue.tree.TreeView().Expand(pump));
        // The failed reading leaves the node collapsed and its children unknown, so expanding it
        // later reads again instead of showing it as empty.
        QVERIFY(!catalogue.tree.TreeView().IsExpanded(pump) && pump.AreChildrenUnknown());

        rename("GONE", KATALOG);
        catalogue.tree.TreeView().Expand(pump);
        QCOMPARE(catalogue.Outline(), outline);
    }

    void ThePickerGivesWhatTheKeysHaveChosen()
    {
        TTreeOnCatalogue catalogue;
        TScriptedWindows windows;
        const auto pick = [&](const QString& current, const QList<Qt::Key>& keys) {
            // The answer has to be set before the dialog opens, because the call below returns
            // only when the dialog is closed. The focus is asked for anew at each key, as a key
            // may move it.
            windows.Answer([keys](QWidget& dialog) {
                for (const Qt::Key key : keys)
                    QTest::keyClick(dialog.focusWidget(), key);
            });
            return SelectAssemblyDialog(catalogue.main, root, Key(current), false);
        };
        QCOMPARE(pick("MOTOR", {Qt::Key_Down, Qt::Key_Return}).value().caption, "Lager");
        // A current assembly that is not in the tree leaves the root selected, and Return takes
        // that.
        QVERIFY(pick("NOWHERE", {Qt::Key_Return}).value().assembly == root);
        QVERIFY(!pick("MOTOR", {Qt::Key_Escape}));
    }
};

ORVANE_TEST(TAssemblyTreeTest)
#include "assembly_tree_test.moc"
