/*
 * Builds small parts catalogues in test databases and checks the answers to where a part, an
 * assembly, a drawing or a chapter is used. Trees of holders are flattened by Outline into one
 * line of text, so a single comparison covers names, order, nesting and hidden steps, while lists
 * of positions are reduced to one column. The cases share no data: each makes its own catalogue
 * and then adds or hides rows, and an expected text depends on the changes made so far in its
 * case.
 */
#include "database/where_used.h"

#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/position_lists.h"
#include "database/usage_rows.h"
#include "foundation/containers/black_white_cache.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

class TWhereUsedTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsEveryWayUp();
    void ReadsALevelInOneQuery();
    void RemembersNoWrongAnswerInACycle();
    void KeepsHitsThatCanBeReached();
    void FindsTheNearestOfCountlessWays();
    void ListsUses();
    void CollectsPositionsBelowAnAssembly();
    void FollowsTheUpdate();
    void ClimbsChapters_data();
    void ClimbsChapters();
};

static QString NameOf(const TAssemblyKey& id) { return id.number; }
static QString NameOf(const TChapterId& id) { return id.node.number + "." + id.runningNumber; }

// Serves assembly and chapter trees alike through the NameOf overloads. The holders of a node
// stand in brackets behind it, so reading to the right is climbing: BEARING(MOTOR(PUMP)) says that
// BEARING is in MOTOR and MOTOR in PUMP.
template <typename TNode>
static QString Outline(const TNode& node)  // "-" marks what is hidden
{
    QStringList children;
    for (int i = 0; i < node.Count(); ++i)
        children += Outline(node.GetChild(i));
    // The flag is the length of the string: false gives no dash, true gives one. The dash belongs
    // to the step from the node below: in BEARING(-PUMP) the row of PUMP that holds BEARING is
    // hidden, though PUMP itself may be shown.
    const QString name = QString(node.hiddenByFilter, u'-') + NameOf(node.id);
    return children.isEmpty() ? name : name + "(" + children.join(u' ') + ")";
}

static TAssemblyKey Id(const QString& number) { return {number, "A"}; }

static TArvRecord Material(const QString& number)
{
    return MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, "A"}});
}

static TArvRecords PositionsOf(TArvDbs& dbs, const QStringList& materials)
{
    TArvRecords positions;
    for (const QString& material : materials)
        AddPositionsOfMaterial(dbs, positions, Material(material), true);
    return positions;
}

void TWhereUsedTest::FindsEveryWayUp()
{
    TTestCatalogue catalogue;
    TBaugruppenHierarchie tree;
    catalogue.HideRows(KATALOG, KATALOG::K_POS, {"4"});
    BuildAssemblyHierarchy(catalogue.dbs, tree, Id("BEARING"), true);
    QCOMPARE(Outline(tree), "BEARING(MOTOR(PUMP(0)) -PUMP(0))");
    const auto pumps = tree.CollectNodes({Id("PUMP")});
    QCOMPARE(pumps.size(), 2u);
    // From BEARING by way of MOTOR to PUMP is two steps. The second PUMP holds BEARING directly,
    // so MOTOR isn't between them and the distance is -1.
    QCOMPARE(pumps[0]->DistanceTo(Id("BEARING")), 2);
    QCOMPARE(pumps[1]->DistanceTo(Id("MOTOR")), -1);

    // With false the hidden step is left out instead of marked, and the climb ends at the given
    // PUMP, so the root 0 is missing. Building into a used tree replaces its nodes, as the two
    // empty results below show.
    BuildAssemblyHierarchy(catalogue.dbs, tree, Id("BEARING"), false, Id("PUMP"));
    QCOMPARE(Outline(tree), "BEARING(MOTOR(PUMP))");
    BuildAssemblyHierarchy(catalogue.dbs, tree, {"BEARING", "B"}, false);
    QCOMPARE(tree.Count(), 0);
    BuildAssemblyHierarchy(catalogue.dbs, tree, {}, false);
    QCOMPARE(tree.Count(), 0);

    catalogue.AddSubAssembly("BEARING", "PUMP");
    // BEARING now holds PUMP, which closes a ring. Its own holders, MOTOR and PUMP, are both on
    // the way already, so the branch ends at BEARING instead of going round.
    BuildAssemblyHierarchy(catalogue.dbs, tree, Id("MOTOR"), false);
    QCOMPARE(Outline(tree), "MOTOR(PUMP(0 BEARING))");
}

void TWhereUsedTest::ReadsALevelInOneQuery()
{
    TEngineSpy spy;
    TTestCatalogue catalogue;
    TArvTransaction transaction(catalogue.dbs);
    for (int i = 0; i < 1001; ++i) {  // one more than a query asks for
        const QString holder = "H" + QString::number(i);
        catalogue.AddSubAssembly(holder, "RING");
        catalogue.AddSubAssembly("TOP" + QString::number(i % 100), holder);
    }
    transaction.Commit();
    spy.selectCount = 0;
    TBaugruppenHierarchie tree;
    BuildAssemblyHierarchy(catalogue.dbs, tree, Id("RING"), false);
    QCOMPARE(tree.Count(), 1001);
    for (int i = 0; i < tree.Count(); ++i)
        QCOMPARE(tree.GetChild(i).Count(), 1);
    QCOMPARE(spy.selectCount, 3);  // two levels above the part, one of them too large
}

void TWhereUsedTest::RemembersNoWrongAnswerInACycle()
{
    TTestCatalogue catalogue;
    catalogue.AddSubAssembly("AXLE", "MOTOR");  // is tried before PUMP, and leads back only
    catalogue.AddSubAssembly("MOTOR", "AXLE");
    TBlackWhiteCache2Strings cache;
    // The climb from MOTOR meets AXLE, which leads back to MOTOR. That dead end holds for this
    // climb alone: AXLE is reachable through MOTOR, so storing it as unreachable would make the
    // next check fail.
    QVERIFY(IsAssemblyReachable(catalogue.dbs, Id("PUMP"), Id("MOTOR"), cache, true));
    QVERIFY(IsAssemblyReachable(catalogue.dbs, Id("PUMP"), Id("AXLE"), cache, true));

    catalogue.HideRows(KATALOG, KATALOG::K_VARI, {"PUMP"});
    // The old cache still says yes although PUMP is hidden by now, so a cache is good for one
    // state of the filters. The new one may store MOTOR as unreachable, since the whole ring has
    // been searched.
    QVERIFY(IsAssemblyReachable(catalogue.dbs, Id("PUMP"), Id("AXLE"), cache, true));
    TBlackWhiteCache2Strings newCache;
    QVERIFY(!IsAssemblyReachable(catalogue.dbs, Id("PUMP"), Id("AXLE"), newCache, true));
    QVERIFY(newCache.IsBlack("MOTOR", "A"));
}

void TWhereUsedTest::KeepsHitsThatCanBeReached()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    catalogue.AddPart("LOST", "4711");
    TArvRecords hits = PositionsOf(dbs, {"4712", "4711"});
    // The list passed in is shortened as well: LOST holds 4711 but is in no assembly itself, so
    // its row goes. Later calls work on what is left.
    QVERIFY(HasReachableRow(dbs, hits));
    QCOMPARE(ColumnOf(hits, KATALOG::K_VARI), "PUMP BEARING MOTOR");

    catalogue.HideRows(KATALOG, KATALOG::K_SACH, {"MOTOR"});
    QVERIFY(HasReachableRow(dbs, hits));
    QCOMPARE(ColumnOf(hits, KATALOG::K_VARI), "PUMP BEARING");
    QCOMPARE(FindNearestAssembly(dbs, Id("BEARING")).number, "BEARING");
    // Both filters on KATALOG apply together: the direct row at position 4 is closed now, the way
    // through MOTOR was closed before, and the search has to go up to PUMP.
    catalogue.HideRows(KATALOG, KATALOG::K_POS, {"4"});
    QCOMPARE(FindNearestAssembly(dbs, Id("BEARING")).number, "PUMP");

    catalogue.HideRows(MAT, MAT::M_MATNR, {"PUMP"});
    QVERIFY(!HasReachableRow(dbs, hits));
}

// Two rows per level over 40 levels make 2^40 ways, about a million million. A search that walked
// them one by one would not come to an end, so nodes already seen must not be climbed again.
void TWhereUsedTest::FindsTheNearestOfCountlessWays()
{
    TTestCatalogue catalogue;
    TArvTransaction transaction(catalogue.dbs);
    catalogue.AddSubAssembly("MOTOR", "L0");
    for (int level = 0; level < 40; ++level)  // each doubles the ways
        for (int i = 0; i < 2; ++i)
            catalogue.AddSubAssembly("L" + QString::number(level), "L" + QString::number(level + 1));
    catalogue.AddSubAssembly("L40", "L39");  // a cycle is no way to the top
    transaction.Commit();
    QCOMPARE(FindNearestAssembly(catalogue.dbs, Id("L40")).number, "L40");
    // Hides the rows that hold L30 and L7. The way up from L40 to L30 is cut at L30, that from L29
    // to L7 at L7, so L6 is the first holder with an open way to the top.
    catalogue.HideRows(KATALOG, KATALOG::K_SACH, {"L30", "L7"});
    QCOMPARE(FindNearestAssembly(catalogue.dbs, Id("L40")).number, "L6");
}

void TWhereUsedTest::ListsUses()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    QCOMPARE(ListMaterialUsage(dbs, {"4711", "A"}, true, Id("MOTOR")).GetColumn(3),
             (QStringList{"6", "", "4"}));
    QCOMPARE(ListMaterialUsage(dbs, {"MOTOR", "A"}, true).GetColumn(0), QStringList{"PUMP"});

    TArvRecord header;
    catalogue.HideRows(KATALOG, KATALOG::K_VARI, {"MOTOR"});
    QCOMPARE(ListParentAssemblies(dbs, Id("BEARING"), true, {}, &header).GetColumn(2), QStringList{"00004"});
    QCOMPARE(header.GetValue(KATALOG::K_EBENE), "Group");
    catalogue.HideRows(MAT, MAT::M_MATNR, {"BEARING"});
    // True heeds the filters and finds nothing, as the part itself is hidden. False ignores them
    // and finds both holders, even the hidden MOTOR.
    QCOMPARE(ListParentAssemblies(dbs, Id("BEARING"), true).RowCount(), 0);
    QCOMPARE(ListParentAssemblies(dbs, Id("BEARING"), false).RowCount(), 2);

    dbs.InsertRecord(IMAGES, MakeRecord({{IMAGES::I_TIFFNAME, "PUMP"}, {IMAGES::I_IMAGES, "SHEET"}}));
    QCOMPARE(ListDrawingAssemblies(dbs, {"SHEET"}, true).GetColumn(0), QStringList{"PUMP"});
}

void TWhereUsedTest::CollectsPositionsBelowAnAssembly()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    catalogue.AddPart("MOTOR", "4711");
    TArvRecords positions = PositionsOf(dbs, {"4711", "MOTOR"});
    AddPositionsOfPrice(dbs, positions, *dbs.ReadPriceRecord({"4711", "A"}, "EUR", "DE"), true);
    QCOMPARE(ColumnOf(positions, KATALOG::K_VARI), "BEARING MOTOR MOTOR PUMP PUMP");
    // The rows of MOTOR itself count as below it, and so does that of BEARING, which MOTOR holds.
    // The two of PUMP lie above and drop out.
    QCOMPARE(ColumnOf(FilterPositionsUnderAssembly(dbs, positions, Id("MOTOR")), KATALOG::K_VARI),
             "BEARING MOTOR MOTOR");
    QCOMPARE(FilterPositionsUnderAssembly(dbs, positions, {catalogueRoot, ""}).Count(), 5);
}

void TWhereUsedTest::FollowsTheUpdate()
{
    TTestCatalogue catalogue;
    TTestDatabase update;
    TArvDbs& dbs = catalogue.dbs;
    update.dbs.ImportMode = true;
    const auto addUpdate = [&](const QString& assembly, const QString& runningNumber, const TArvKey& values) {
        TArvKey row = PositionKey({{assembly, "A"}, runningNumber});
        row.insert(row.end(), values.begin(), values.end());
        update.dbs.InsertRecord(KATALOG, MakeRecord(row));
    };
    addUpdate("MOTOR", "00001", {{KATALOG::T_STAMP, "DEL"}});
    addUpdate("PUMP", "00002", {{KATALOG::K_MATNR, "4712"}, {KATALOG::K_MVER, "A"}});
    catalogue.config.Write(keys::UpdateIsNew, false);
    QVERIFY(dbs.AttachUpdateDataBase(&update.config));

    TBaugruppenHierarchie tree;
    BuildAssemblyHierarchy(dbs, tree, Id("BEARING"), false);
    QCOMPARE(Outline(tree), "BEARING(PUMP(0))");
    QCOMPARE(ColumnOf(PositionsOf(dbs, {"4711"}), KATALOG::K_VARI), "BEARING MOTOR");
    QCOMPARE(PositionsOf(dbs, {"4712"}).Count(), 2);
    // Asks in two calls, first for the assemblies and then for their rows. The result must agree
    // with what PositionsOf finds in one go.
    const auto inSteps = [&](const QString& part) {
        return ColumnOf(ReadMaterialUsageRows(dbs, {part, "A"}, ListAssembliesWithMaterial(dbs, {part, "A"})),
                        KATALOG::K_VARI);
    };
    QCOMPARE(inSteps("4711"), "BEARING MOTOR");
    QCOMPARE(inSteps("4712"), "PUMP PUMP");

    TStuecklistenFelder fields;
    fields.Add({.key = "MAT.M_TEXTNR", .language = "EN", .isMultiLanguage = true});
    fields.Add({.key = "MAT.M_MATNR"});
    QCOMPARE(ColumnOf(LookupTextNumbers(dbs, fields, {"se*", ""}), KATALOG::K_LFDNR), "00002");
    QCOMPARE(LookupTextNumbers(dbs, fields, {"", "471?"}).Count(), 1);
    QCOMPARE(LookupTextNumbers(dbs, fields, {"nothing", ""}).Count(), 0);
    // The update was declared after the catalogue and is destroyed before it, so it is detached
    // while both still exist.
    dbs.AttachUpdateDataBase(nullptr);
}

void TWhereUsedTest::ClimbsChapters_data()
{
    QTest::addColumn<int>("dataVersion");
    QTest::newRow("without versions") << 31;
    QTest::newRow("with versions") << 41;
}

void TWhereUsedTest::ClimbsChapters()
{
    QFETCH(int, dataVersion);
    TTestCatalogue catalogue(dataVersion);
    TArvDbs& dbs = catalogue.dbs;
    const auto addChapter = [&](const QString& node, const QString& runningNumber, const QString& opens) {
        dbs.InsertRecord(KAPITEL, MakeRecord({{KAPITEL::K_SPRACH, "DE"},
                                              {KAPITEL::K_KNOTEN, node},
                                              {KAPITEL::K_LFDNR, runningNumber},
                                              {KAPITEL::K_VSPRACH, "DE"},
                                              {KAPITEL::K_VKNOTEN, opens}}));
    };
    addChapter("0", "1", "Manual");
    addChapter("Manual", "10", "Care");
    addChapter("Manual", "9", "");
    addChapter("Care", "1", "Manual");
    // Row 10 was inserted first and also sorts before 9 as text, so this order shows that running
    // numbers are compared as numbers.
    QCOMPARE(ColumnOf(dbs.ReadChapters({"DE", "Manual"}, true), KAPITEL::K_LFDNR), "9 10");

    const TChapterId care = {{"DE", "Care"}, "1"};
    QCOMPARE(NameOf(FindNearestChapter(dbs, care)), "Care.1");
    catalogue.HideRows(KAPITEL, KAPITEL::K_LFDNR, {"10"});
    TKapitelHierarchie tree;
    BuildChapterHierarchy(dbs, tree, care, true);
    // Manual.10 opens the node of Care.1, and node Manual is opened by both 0.1 and Care.1. The
    // latter is where the climb began, so it isn't listed again.
    QCOMPARE(Outline(tree), "Care.1(-Manual.10(0.1))");
    QCOMPARE(NameOf(FindNearestChapter(dbs, care)), "Manual.10");
}

ORVANE_TEST(TWhereUsedTest)
#include "where_used_test.moc"
