/*
 * Checks the tables that are declared for the data versions, what a configuration file makes of
 * them, how a description is written and read back, and the cache that shares built objects. Tests
 * that need a configuration write keys into m_config and hand it to Build, which joins it with the
 * tables of the newest version used here. A description does not follow later writes to the
 * configuration, so tests build again after a change. Since init replaces the configuration file
 * before a test function runs, the tests do not depend on their order.
 */
#include "configuration/built_in_tables.h"
#include "configuration/config_file.h"
#include "configuration/database_description_io.h"
#include "configuration/description_cache.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

namespace {

// Filled during static initialisation, when the order between source files is not fixed by the
// language. If the names were objects built at run time in another file, this list could copy them
// while still empty. B_EMPF counts from 0, so index 19 is B_EMPF20.
const QStringList namesAtStart = {KATALOG, KATALOG::K_VARI, BEST_H::B_EMPF[19]};

constexpr int currentVersion = 41;

TArvDataBaseDescription Build(const IArvConfigNat& config)
{
    return BuildDataBaseDescription(config, DeclareBuiltInTables(currentVersion), currentVersion);
}

// Sums the fields over the whole description, so that one number notices a field lost or added in
// whichever table.
int FieldCount(const TArvDataBaseDescription& description)
{
    int count = 0;
    for (const TArvDataBaseTable& table : description.tables)
        count += table.fields.Count();
    return count;
}

}  // namespace

class TDatabaseDescriptionTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void NamesAreThereBeforeOtherConstants();
    void TablesOfEveryVersionAreSound();
    void FieldsFollowTheDataVersion();
    void LengthsFollowTheConfiguration();
    void ConfigurationAddsTables();
    void WrittenDescriptionComesBack();
    void UnstorableNameChangesNothing();
    void CacheSharesWhatIsFresh();

private:
    QTemporaryDir m_folder;
    std::unique_ptr<TArvConfigXMLFast> m_config;
};

// Qt Test calls this before each test function, while m_folder lives as long as the test object.
// Without the removal, a length written by one test would still be in the file for the next.
void TDatabaseDescriptionTest::init()
{
    QFile::remove(m_folder.filePath("Arv.nqk"));
    m_config = std::make_unique<TArvConfigXMLFast>(m_folder.filePath("Arv.nqk"));
}

void TDatabaseDescriptionTest::NamesAreThereBeforeOtherConstants()
{
    QCOMPARE(namesAtStart, QStringList({"KATALOG", "K_VARI", "B_EMPF20"}));
}

void TDatabaseDescriptionTest::TablesOfEveryVersionAreSound()
{
    for (int version = 19; version <= currentVersion; ++version) {
        const TArvDataBaseDescription description = DeclareBuiltInTables(version);
        for (const TArvDataBaseTable& table : description.tables) {
            const auto place = [&](const QString& name) {
                return qPrintable(QString("%1.%2 in %3").arg(table.Name(), name).arg(version));
            };
            // Collected completely before the indexes are looked at, since an index is sound when
            // the fields it names are in this set. The comparison is exact, so an index has to
            // spell a field as the table does.
            QSet<QString> names;
            for (const TArvDataBaseField& field : table.fields) {
                QVERIFY2(!names.contains(field.Name()), place(field.Name()));
                names += field.Name();
            }
            for (const TArvDataBaseIndex& index : table.builtInIndexes)
                for (const QString& field : index.fields)
                    QVERIFY2(names.contains(field), place(field));
            QVERIFY2(table.GetPrimaryIndex(), place("primary key"));
        }
    }
    // Totals at both ends of the range: 18 tables with 162 fields grow to 29 with 318. The loop
    // above can't notice a field that is missing altogether, these numbers can. Whoever adds a
    // field to one of these two versions has to adapt them.
    QCOMPARE(DeclareBuiltInTables(19).tables.Count(), 18);
    QCOMPARE(FieldCount(DeclareBuiltInTables(19)), 162);
    QCOMPARE(DeclareBuiltInTables(currentVersion).tables.Count(), 29);
    QCOMPARE(FieldCount(DeclareBuiltInTables(currentVersion)), 318);
}

void TDatabaseDescriptionTest::FieldsFollowTheDataVersion()
{
    // Pairs of neighbouring versions pin down where a change begins: BEST_H grows from 47 to 89
    // fields exactly at 26, and the key of PREISE gets P_IDKEY as its last field at 31.
    QCOMPARE(DeclareBuiltInTables(25).FindTable(BEST_H)->fields.Count(), 47);
    QCOMPARE(DeclareBuiltInTables(26).FindTable(BEST_H)->fields.Count(), 89);
    QCOMPARE(DeclareBuiltInTables(30).GetPrimaryKeyFields(PREISE),
             QStringList({"P_MATNR", "P_MVER", "P_WKZ"}));
    QCOMPARE(DeclareBuiltInTables(31).GetPrimaryKeyFields(PREISE).last(), PREISE::P_IDKEY);
    QVERIFY(!DeclareBuiltInTables(40).FindField(ENUMLINK, ENUMLINK::E_DEFAULT));
    // The field is asked for in lower case on purpose: field names are found whatever their case.
    // For table names this does not hold, as ConfigurationAddsTables shows with "own".
    QVERIFY(DeclareBuiltInTables(41).FindField(ENUMLINK, "e_default"));
}

void TDatabaseDescriptionTest::LengthsFollowTheConfiguration()
{
    // Builds anew at each call and so sees what was written just before. The field found belongs
    // to the temporary description, which lives until the return expression is done; keep the
    // length, not the field. A key that is not found would be dereferenced here too, so use
    // existing ones.
    const auto length = [&](const QString& key) { return Build(*m_config).FindFieldByKey(key)->Length(); };
    QCOMPARE(length("ENUM.E_SHOWICON"), 10);
    QCOMPARE(length("MAT.M_TEXTNR"), 24);
    // Kept in a variable because price below is a reference into it.
    const TArvDataBaseDescription description = Build(*m_config);
    const TTypeConfig& price = description.FindField(PREISE, PREISE::P_PREIS)->typeConfig;
    QCOMPARE(std::get<TPriceTypeConfig>(price).pricePreDecCount, 21);

    // One longer field makes its class longer. A name in lower case is that of the same field.
    m_config->WriteInteger("DATABASE\\TABLES\\KATALOG\\Felder\\k_pos\\Size", 40);
    QCOMPARE(length("KATALOG.K_POS"), 40);
    QCOMPARE(length("MAT.M_MATNR"), 40);
    // Still 14 fields: the entry for k_pos changed K_POS and did not add a second field beside it.
    QCOMPARE(Build(*m_config).FindTable(KATALOG)->fields.Count(), 14);

    // The default for part numbers outranks the 40 written for the single field, so K_POS goes
    // back to 30. M_TEXTNR rises from 24 to 30 and not to 99, while T_STAMP keeps its 8.
    m_config->WriteAttributeInt("DATABASE\\TABLES", "DefaultLenMatNr", 30);
    m_config->WriteAttributeInt("DATABASE\\TABLES", "DefaultLenUserDefined", 99);
    QCOMPARE(length("KATALOG.K_POS"), 30);
    QCOMPARE(length("MAT.M_TEXTNR"), 30);
    QCOMPARE(length("MAT.T_STAMP"), 8);
    m_config->WriteAttributeInt("DATABASE\\TABLES", "DefaultLenMatNr", 60);
    QCOMPARE(length("BESTELL.B_FELD1"), 60);  // which may hold a part number
}

void TDatabaseDescriptionTest::ConfigurationAddsTables()
{
    // Writing the type of one field is enough to create the table. It then has 2 fields, COLOUR
    // and the T_STAMP that is added to it.
    m_config->WriteInteger("DATABASE\\TABLES\\OWN\\Felder\\Colour\\Typ", int(TDataType::Enumeration));
    // An index without fields is dropped when the description is built, hence the IndexCount of 0
    // below.
    m_config->WriteStringList("DATABASE\\TABLES\\OWN\\UserIndexe\\A\\Fields", {});
    TArvDataBaseDescription description = Build(*m_config);
    const TArvDataBaseTable* table = description.FindTable("OWN");
    QVERIFY(table && table->IsUserTable() && table->userOptions.useInUpdate);
    QCOMPARE(table->fields.Count(), 2);
    QVERIFY(description.IsEnumField("OWN", "COLOUR"));
    QCOMPARE(table->FindField(MAT::T_STAMP)->Length(), 8);
    QCOMPARE(table->IndexCount(), 0);
    QVERIFY(!description.FindField("own", "COLOUR"));

    // Lookup by name has to work after a deletion as well. The pointer in table is no longer used
    // from here on, because deleting may move the tables.
    description.tables.Delete(description.tables.IndexOf(KATALOG));
    QVERIFY(!description.HasTable(KATALOG));
    QVERIFY(description.FindField("OWN", "COLOUR"));
}

void TDatabaseDescriptionTest::WrittenDescriptionComesBack()
{
    TArvDataBaseDescription description = Build(*m_config);
    TArvDataBaseTable table("OWN");
    // The field names come from the numbers of the types, and the lines below look them up as O_0,
    // O_3, O_6 and O_9. If the enumeration is renumbered, Find no longer meets these names.
    for (const auto type : {TDataType::Text, TDataType::Boolean, TDataType::Price, TDataType::Pictures})
        table.fields.Add({"O_" + QString::number(int(type)), 12, type});
    table.fields.Find("O_0")->captions.SetText("DE", "Größe");
    table.fields.Find("O_3")->typeConfig = TBooleanTypeConfig{2};
    table.fields.Find("O_6")->typeConfig = TPriceTypeConfig{.priceLandCode = "CH", .pricePreDecCount = 9};
    table.fields.Find("O_9")->typeConfig = TPictureTypeConfig{true, {{"tool", 1}, {"oil", 0}}};
    table.fields.Add({MAT::T_STAMP, 8, TDataType::Text, 15});
    table.userIndexes = {{{"O_0", "O_3"}, true}, {{"O_0"}, false, true}};
    // allwaysCopy is not named here and keeps its default, which the last check expects to be true
    // after reading.
    table.userOptions = {.useInUpdate = false, .useInFilter = true};
    description.AddTable(table);
    description.tables.Find(MAT)->userIndexes = {{{MAT::M_STATUS}}};
    // Comes before writing and comparing, so that the expected tables have the same normalised
    // form as those read back.
    description.Normalize();
    WriteDataBaseDescription(*m_config, description);

    const TArvDataBaseDescription read = Build(*m_config);
    QCOMPARE(read.tables.Count(), description.tables.Count());
    for (const TArvDataBaseTable& expected : description.tables) {
        const TArvDataBaseTable* found = read.FindTable(expected.Name());
        // Type settings and captions are compared separately below, in addition to the structure.
        // The check of found has to come first, since the loop dereferences it.
        QVERIFY2(found && found->SameStructure(expected), qPrintable(expected.Name()));
        for (const TArvDataBaseField& field : expected.fields) {
            QVERIFY(found->FindField(field.Name())->typeConfig == field.typeConfig);
            QVERIFY(found->FindField(field.Name())->captions.IsEquivalent(field.captions));
        }
    }
    const TArvDataBaseTable& own = *read.FindTable("OWN");
    QVERIFY(own.GetIndex(0).isUnique && own.GetIndex(1).isUpperCase);
    QVERIFY(!own.userOptions.useInUpdate && own.userOptions.allwaysCopy && own.userOptions.useInFilter);
}

void TDatabaseDescriptionTest::UnstorableNameChangesNothing()
{
    TArvDataBaseDescription description = Build(*m_config);
    // A first complete write sets the baseline. Otherwise the keys of the built-in tables would be
    // missing in before, and a difference would say nothing about OWN.
    WriteDataBaseDescription(*m_config, description);
    const QStringList before = m_config->ReadSubKeyPaths({});
    description.AddTable(TArvDataBaseTable("OWN"));
    // A blank can't be part of an XML element name. The name has to be refused before the first
    // key is written: OWN is new, so a half finished write would leave additional paths.
    description.AddField("OWN", {"TWO WORDS"});
    QVERIFY_EXCEPTION_THROWN(WriteDataBaseDescription(*m_config, description), NqException);
    QCOMPARE(m_config->ReadSubKeyPaths({}), before);
}

void TDatabaseDescriptionTest::CacheSharesWhatIsFresh()
{
    int built = 0;
    // The value is the number of the build, so a result tells whether it was built or taken from
    // the cache.
    const auto build = [&] { return ++built; };
    TDescriptionCache<int> cache;
    const auto first = cache.Get("", 40, build);
    // Compares the pointers, not the numbers: the second call must hand out the same object.
    // Another name or another version builds again, giving 2 and 3.
    QCOMPARE(cache.Get("", 40, build), first);
    QCOMPARE(*cache.Get("variant", 40, build), 2);
    QCOMPARE(*cache.Get("", 41, build), 3);
    cache.Clear();
    QCOMPARE(*cache.Get("", 41, build), 4);
    // Whoever still holds a description keeps it after Clear and after newer ones were built.
    QCOMPARE(*first, 1);

    TDescriptionCache<int> forgetful(std::chrono::milliseconds(1));
    forgetful.Get("", 40, build);
    // Longer than the lifetime of 1 ms, so the object is stale. The count stood at 4; the first
    // Get makes it 5 and the one after the pause 6.
    QTest::qSleep(5);
    QCOMPARE(*forgetful.Get("", 40, build), 6);
}

ORVANE_TEST(TDatabaseDescriptionTest)
#include "database_description_test.moc"
