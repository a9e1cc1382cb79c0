/*
 * Checks which rows the display filter lets through, how the user's choice survives saving and
 * loading, and how plug-ins add conditions of their own. Filter definitions and the chosen state
 * lie in separate sections of the config; Load brings them together by filter name, or by place
 * where no name is stored. RecordPasses then compares the chosen values with the columns that a
 * filter's items name for the given table. A filter either includes matching rows or, with
 * NoValue, excludes them, and a row it cannot judge passes in both modes.
 */
#include "database/display_filter.h"

#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TDisplayFilterTest : public QObject
{
    Q_OBJECT

private slots:
    void ComparesValues_data();
    void ComparesValues();
    void KeepsTheUsersState();
    void FindsTheStateOfAFilterByItsName();
    void AsksPlugIns();
    void CopiesTheItemsOfOneTable()
    {
        const TArvFilteritems items = {{MAT, "FROM"}, {KATALOG, "K_POS"}, {MAT, "TO"}};
        const TArvFilteritems found = CopyItemsOfTable(items, MAT);
        // Both MAT items are kept in their order although an item of another table stands between
        // them.
        QVERIFY(found.size() == 2 && found[0].Von == "FROM" && found[1].Von == "TO");
    }
};

namespace {

// A plug-in that refuses position 13 and names two fields, one of them unknown. It counts how
// often it is asked for them.
struct TPlugIns : IArvRecordFilter
{
    bool HasRecordFilter() override { return true; }
    bool RecordPasses(const QString&, const TArvRecord& record) override
    {
        return record.GetValue(KATALOG::K_POS) != u"13";
    }
    QStringList GetFilterConditions() override
    {
        ++questions;
        return {"KATALOG.K_POS", "MAT.M_UNKNOWN"};
    }
    int questions = 0;
};

// Defines two filters: Year, which has no items, and Serial, which treats M_BESTNR to M_MATNR of a
// MAT row as a range. Year takes index 0, so Serial is found at 1.
void DefineSerialNumbers(TArvConfig& config)
{
    const QString key = keys::FilterSection + "\\Filter1";
    config.WriteString(keys::FilterSection + "\\Filter0\\Filtername", "Year");
    config.WriteString(key + "\\Filtername", "Serial");
    for (const QString& list : {keys::FilterSection, key + "\\Filteritems"})
        config.WriteAttribute(list, "Count", "99999999");  // the lists end before that
    for (const TAttribute& attribute :
         QList<TAttribute>{{"Tabelle", MAT}, {"Von", MAT::M_BESTNR}, {"Bis", MAT::M_MATNR}, {"Typ", "1"}})
        config.WriteAttribute(key + "\\Filteritems\\Item0", attribute.name, attribute.value);
}

}  // namespace

void TDisplayFilterTest::ComparesValues_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<QString>("stored");  // a value, or "from..to"
    QTest::addColumn<QString>("chosen");
    QTest::addColumn<bool>("isIncluded");
    QTest::addColumn<bool>("passesExclusion");

    const auto row = [](TFilterKind kind, const QString& stored, const QString& chosen, bool isIncluded,
                        bool passesExclusion) {
        QTest::addRow("%d: %s / %s", int(kind), qPrintable(stored), qPrintable(chosen))
            << int(kind) << stored << chosen << isIncluded << passesExclusion;
    };
    using enum TFilterKind;
    // Numbers are compared by value, so 0200 equals 200, and one match among the chosen values is
    // enough.
    row(Number, "0200", "100 200", true, false);
    row(Number, "300", "100 200", false, true);
    row(Number, "300", "", true, true);
    // A stored value that is empty or no number cannot be judged, so the row passes in both modes.
    row(Number, "", "100", true, true);
    row(Number, "n/a", "100", true, true);
    row(Number, "1000..1999", "2500 1999", true, false);
    row(Number, "1000..1999", "999", false, true);
    // An upper bound of 0 leaves the range open, and the chosen value is too large for 32 bits.
    row(Number, "1000..0", "9000000000", true, false);
    // A range with one empty bound need not give opposite answers in the two modes: 999 against
    // "1000.." fails both, while 5 against "..1999" passes both.
    row(Number, "1000..", "999", false, false);
    row(Number, "..1999", "5", true, true);
    row(Number, "x..1999", "2500", true, true);
    row(Date, "20240101..20241231", "20250101", false, true);
    // Day 00 is no date, so the range is not judged and the row passes in both modes.
    row(Date, "20240100..20241231", "20250101", true, true);
    row(Text, "ABC", "AB*", true, false);
    row(Text, "XAB", "AB*", false, true);
    row(Text, "ABC", "AB abc", true, false);
    // A stored text can hold several values, and each is compared on its own. In the next row the
    // comma within 4,0m must not split it.
    row(Text, "X1, AB7", "AB7", true, false);
    row(Text, "3,0m; 4,0m", "4,0m", true, false);
    // Hyphens and letter case are ignored, but a point is not: 1.5kW must not match 15kW.
    row(Text, "P204100, P204101", "p-204101", true, false);
    row(Text, "1.5kW", "15kW", false, true);
    // Text bounds compare character by character, so B2 lies between B10 and B20.
    row(Text, "B10..B20", "B2", true, false);
    row(Text, "B10..B20", "b15", true, false);
    row(Text, "P-204 100..P-205000", "p204999", true, false);
    // Simply dropping the hyphens would place K8012000 between K800001 and K899999. The hyphen
    // therefore has to count where it separates digits.
    row(Text, "K8-00001..K8-99999", "K80-12000", false, true);
    row(Text, "K8-00001..K8-99999", "k8-01500", true, false);
    row(Text, "..P-204999", "p204000", true, true);
    // A lone hyphen counts as a stored value that does not match, not as an empty one, which would
    // pass in both modes.
    row(Text, "-", "40", false, true);
    row(Text, "..B20", "C", false, false);
    row(Enumeration, "A..B", "C", true, true);
}

void TDisplayFilterTest::ComparesValues()
{
    QFETCH(int, kind);
    QFETCH(QString, stored);
    QFETCH(QString, chosen);
    const QStringList bounds = stored.split("..");
    // A single value has no second bound, and value(1) then gives an empty text instead of reading
    // past the end of the list.
    const TArvRecord record = MakeRecord({{"FROM", bounds[0]}, {"TO", bounds.value(1)}});

    TArvFilter filter;
    filter.Enabled = true;
    filter.AddFilter({});  // as nameless as the next one
    // Two filters with the same empty name must stay separate, or GetFilter(1) would have nothing
    // to return.
    filter.AddFilter({});
    TArvFilterTyp& type = filter.GetFilter(1);
    type.Active = true;
    type.Art = TFilterKind(kind);
    type.Items = {{MAT, "FROM", "TO", bounds.size() == 2 ? TFilterItemType::Range : TFilterItemType::Single}};
    type.AddValues(chosen.split(u' ', Qt::SkipEmptyParts));

    QTEST(filter.RecordPasses(MAT, record), "isIncluded");
    // The same filter is turned from including into excluding, so both answers rest on the same
    // values and items.
    type.Logic = TFilterLogic::NoValue;
    QTEST(filter.RecordPasses(MAT, record), "passesExclusion");
    // No item names a column of IMAGES, so the filter has no say over its rows.
    QVERIFY(filter.RecordPasses(IMAGES, record));
}

void TDisplayFilterTest::KeepsTheUsersState()
{
    TTestDatabase database;
    TArvConfig& config = database.config;
    TArvFilter& filter = database.dbs.GetFilter();
    int changes = 0;
    database.dbs.OnFilterChanged = [&] { ++changes; };
    DefineSerialNumbers(config);

    // A second filter object plays the settings dialog: it reaches the database's own filter only
    // through the config.
    TArvFilter edited;
    edited.Load(config, nullptr);
    QVERIFY(edited.HasVisibleFilters() && !edited.IsActive());
    edited.FindFilter("Serial")->Active = true;
    // The second value does not fit a number filter and must be gone after loading.
    edited.FindFilter("Serial")->Values = {"1500", "no number"};
    edited.SaveState(config);
    QCOMPARE(config.VerifyChecksumWithMessage(filterStateSection, filterStateSection + "\\Pruefsumme"), "");

    filter.Load(config, nullptr);
    // Loading an unchanged state again must not report a change, so the count stays at 1.
    filter.Load(config, nullptr);
    QCOMPARE(changes, 1);
    QCOMPARE(filter.GetFilter(1).Values, QStringList{"1500"});
    QCOMPARE(filter.GetFilterFields(config), QStringList{"MAT.M_BESTNR"});
    // 1500 lies within 1000 to 1999, but not within 1000 to 1499 in the next line.
    QVERIFY(filter.RecordPasses(MAT, MakeRecord({{MAT::M_BESTNR, "1000"}, {MAT::M_MATNR, "1999"}})));
    QVERIFY(!filter.RecordPasses(MAT, MakeRecord({{MAT::M_BESTNR, "1000"}, {MAT::M_MATNR, "1499"}})));

    // Given the config, this also stores the state. Otherwise the next Load would switch Serial on
    // again.
    filter.DeactivateAll(&config);
    filter.Load(config, nullptr);
    QVERIFY(!filter.IsActive());
    QCOMPARE(changes, 2);
    // Deactivating keeps the chosen values, so the user need not enter them again.
    QCOMPARE(filter.GetFilter(1).Values, QStringList{"1500"});
}

void TDisplayFilterTest::FindsTheStateOfAFilterByItsName()
{
    TTestDatabase database;
    TArvConfig& config = database.config;
    DefineSerialNumbers(config);
    TArvFilter filter;
    filter.Load(config, nullptr);
    filter.FindFilter("Serial")->Active = true;
    filter.SaveState(config);

    // The definitions move up a place while the stored state stays put: Serial is now at 0, but
    // its state still lies under Filter1.
    config.WriteString(keys::FilterSection + "\\Filter0\\Filtername", "Serial");
    config.WriteString(keys::FilterSection + "\\Filter1\\Filtername", "Unit");
    // This state has no name, so it can only be matched by its place.
    config.WriteStringList(filterStateSection + "\\Filter2\\FilterPreValues", {"230"});
    config.WriteString(keys::FilterSection + "\\Filter2\\Filtername", "Voltage");
    filter.Load(config, nullptr);
    QCOMPARE(filter.GetActiveFilterNames(), QStringList("Serial"));
    QCOMPARE(filter.GetFilter(2).PreValues, QStringList("230"));

    for (const QString& state : QStringList{"\\Filter0", "\\Filter1"})  // as older programs have stored it
        config.DeleteKey(filterStateSection + state + "\\Filtername");
    filter.Load(config, nullptr);
    // Without names the place decides, and the active state under Filter1 now falls to Unit.
    QCOMPARE(filter.GetActiveFilterNames(), QStringList("Unit"));
}

void TDisplayFilterTest::AsksPlugIns()
{
    TTestDatabase database;
    TPlugIns plugins;
    TArvFilter filter;
    filter.Load(database.config, &plugins);
    QCOMPARE(filter.GetFilterFields(database.config), QStringList{"KATALOG.K_POS"});
    QCOMPARE(filter.GetFilterFields(database.config, {MAT}), QStringList{"MAT.M_UNKNOWN"});
    // Both calls of GetFilterFields must use the answer kept from Load, so the count stays at 1.
    QCOMPARE(plugins.questions, 1);  // by Load, before trees are filled

    TArvRecord row = MakeRecord(AssemblyHeaderKey({"PUMP", "A"}));
    row.SetValue(KATALOG::K_POS, "13");
    // The plug-in would refuse position 13, but an assembly's header row passes regardless. With
    // K_SVER set to B the row is no longer the header of PUMP A, and the refusal takes effect.
    QVERIFY(filter.RecordPasses(KATALOG, row));
    row.SetValue(KATALOG::K_SVER, "B");
    QVERIFY(!filter.RecordPasses(KATALOG, row));
}

ORVANE_TEST(TDisplayFilterTest)
#include "display_filter_test.moc"
