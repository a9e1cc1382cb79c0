/*
 * Runs searches against small catalogues built in code and compares the hits with expected places
 * such as "PUMP/6", assembly and position. Typed text becomes a request in RequestFor, FindAll
 * lets a TPartFinder run to its end, and Places turns the hits into one sorted string. The
 * table-driven cases share catalogues filled once in initTestCase, where the order of the parts
 * fixes the expected positions. Tests that change data, filters or settings build a catalogue of
 * their own. Others look at order, slices, the number of SELECTs, an attached update, and the
 * lookups of replaced and whole numbers.
 */
#include "search/part_finder.h"

#include "configuration/parts_list_description_io.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "editing/every_field.h"
#include "search/parts_by_number.h"
#include "search/search_keys.h"
#include "support/select_count.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <list>

namespace {

// What is typed, as in "MAT.M_TEXTNR=Schraube KATALOG.K_POS=2".
TPartRequest RequestFor(const TArvConfig& config, const QString& typed, const TAssemblyKey& scope = {"0"})
{
    TPartCriteria criteria;
    for (const QString& entry : typed.split(u' ')) {
        // The name ends at the first '='; section(u'=', 1) below takes all the rest, so a value
        // may itself contain '='.
        const TTableField name = SplitTableField(entry.section(u'=', 0, 0));
        // The result is dereferenced unchecked, so a test may only pass values for which
        // MakeCriterion yields a criterion.
        criteria +=
            *MakeCriterion(config, DescribeField(config, name.table, name.field), entry.section(u'=', 1));
    }
    // All entries go into one set of criteria, which must hold together for a hit. The search
    // fields become the columns of the hits, and Places relies on their order.
    return {{criteria}, ReadSearchFields(config), "DE", scope};
}

// A new finder for each call, so nothing carries over from an earlier search. One call without a
// deadline yields what the request allows: 1000 hits where mostHits is left alone.
std::vector<TPartHit> FindAll(TArvDbs& dbs, const TPartRequest& request)
{
    return TPartFinder(dbs, request).Continue(QDeadlineTimer::Forever);
}

QString Places(TArvDbs& dbs, const TPartRequest& request)  // assembly and position of each hit
{
    QStringList places;
    // values[3] is the position only with the columns of ReadSearchFields. A request with an empty
    // field list, as some tests build, must not come here.
    for (const TPartHit& hit : FindAll(dbs, request))
        places += hit.Position().assembly.number + u'/' + hit.values[3];
    // Sorted as text, so that the finder's own order does not matter here. Expected strings must
    // follow suit: "PUMP/3 PUMP/34 PUMP/9", not by number. A test of the order has to use FindAll.
    places.sort();
    return places.join(u' ');
}

QString Places(TArvDbs& dbs, const QString& typed, const TAssemblyKey& scope = {"0"})
{
    return Places(dbs, RequestFor(dbs.GetConfig(), typed, scope));
}

// More than the first slices hold: 1,700 washers, each once in the motor.
void AddWashers(TTestCatalogue& catalogue)
{
    // One transaction around all 3,400 or more inserts, instead of one for each.
    TArvTransaction transaction(catalogue.dbs);
    for (int i = 0; i < 1700; ++i) {
        const QString number = "W" + QString::number(i);
        catalogue.AddMaterial(number, "Scheibe " + QString::number(i), {});
        // Keys run from 10000 to 11699. All have five digits like the other row keys ("00002"), so
        // their order as text is also their order as numbers.
        TArvRecord row = MakeRecord(PositionKey({{"MOTOR", "A"}, QString::number(10000 + i)}));
        row.SetValue(KATALOG::K_MATNR, number);
        row.SetValue(KATALOG::K_MVER, "A");
        catalogue.dbs.InsertRecord(KATALOG, row);
    }
    transaction.Commit();
}

}  // namespace

// Qt Test finds the private slots by name: it calls initTestCase first and cleanupTestCase last,
// and Finds once for each row that Finds_data adds. A new test needs only a new slot.
class TPartFinderTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    // Destroys the catalogues right after the last test rather than together with the test object.
    void cleanupTestCase() { m_catalogues.clear(); }
    void Finds_data();
    void Finds();
    void FindsPricesAsPeopleWriteThem();
    void FindsWholeWordsFirst();
    void FindsOtherFormsOfWords();
    void FindsByTheCataloguesOwnFields();
    void FindsNamesInTheLanguagesOfTheColumns();
    void KeepsToScopeAndFilter();
    void SeesTheUpdate();
    void AnUpdateTakesFewQuestions();
    void GoesSliceBySlice();
    void FindsReplacedNumbers();
    void FindsWholeNumbersWithBlanksAndOtherMarks();
    void FindsNumbersWithBlanksBeforeTheirNames();

private:
    // A list builds each catalogue in place and never moves it, so the reference from emplace_back
    // stays valid. A test that writes to one of these would change the results of the tests after
    // it.
    std::list<TTestCatalogue> m_catalogues;  // only read
};

void TPartFinderTest::initTestCase()
{
    // The same content in two data versions; every row of Finds has to give the same places in
    // both.
    for (const int dataVersion : {41, 30}) {
        TTestCatalogue& catalogue = m_catalogues.emplace_back(dataVersion);
        // PUMP already has positions 1 to 4, so this part becomes PUMP/5, OIL PUMP/6, EYE PUMP/7
        // and so on to TURKISH at PUMP/34. Add new parts to PUMP at the end only, or all expected
        // places behind them shift.
        catalogue.AddPart("PUMP", "4711");
        catalogue.AddMaterial("OIL", "ÖL [5%_'] G ¼, 4 × 54, 0–10 bar, 1,5 l, 38 H7", "Oil");
        catalogue.AddPart("PUMP", "OIL");
        catalogue.AddMaterial("EYE", "Écrou à œil, Gehäuse, Füße, Kühler, fossé, 4 m²", {});
        catalogue.AddPart("PUMP", "EYE");
        catalogue.AddMaterial("CAPS", "VIS A TETE, KUEHLER, VA-50", {});
        catalogue.AddPart("PUMP", "CAPS");
        catalogue.AddMaterial("AB-12.34", "Flansch, O-Ring, V-Gürtel, Radial-Wellendichtring", {});
        catalogue.AddPart("PUMP", "AB-12.34");
        catalogue.AddMaterial("GREEK", "Κέλυφος, Подъёмник, şaibă, băț, ⌀25, 90º", {});
        catalogue.AddPart("PUMP", "GREEK");
        catalogue.AddMaterial("ARAB", "كاسه نمد, أنبوب, صمّام ۱۲۵, Болт М18х65", {});
        catalogue.AddPart("PUMP", "ARAB");
        catalogue.AddMaterial("NFD", "Leuchtko\u0308rper, Šroub, ruční hřídel, Pierścień", {});
        catalogue.AddPart("PUMP", "NFD");
        catalogue.AddMaterial("MARKS", "řetěz, nůž, đai ốc, 7 m²", {});
        catalogue.AddPart("PUMP", "MARKS");
        catalogue.AddMaterial("5678-9012", "Haube", {});
        catalogue.AddPart("PUMP", "5678-9012");
        for (const QString& name :
             QStringList{"Textilnute", "TNut", "T-Nut", "Oberhaken Ø 7, V-Rohr", "O-Haken 7"}) {
            catalogue.AddMaterial(name, name, {});
            catalogue.AddPart("PUMP", name);
        }
        catalogue.AddMaterial("ASIA", "2速六角螺栓 DIN 1 M12, モーターM8, 볼트 M16, 销 φ9", {});
        catalogue.AddPart("PUMP", "ASIA");
        // IST-77 and İST-77 are two parts that differ only in the dot of the I; a search for
        // either spelling is expected to find both.
        for (const QString& number :
             QStringList{"MIL-4", "KİT.5", "IST-77", "İST-77", "ÉCROU-M20", "KAYIŞ-10"}) {
            catalogue.AddMaterial(number, "Satz", {});
            catalogue.AddPart("PUMP", number);
        }
        // Numbers and names as they arrive from other documents: full-width letters, an en dash, a
        // no-break hyphen, and a soft hyphen within a word.
        const std::initializer_list<std::pair<QString, QString>> copied = {
            {"ＸＹ－１", "ＬＥＤランプ, Ｖベルト　７ｍｍ, ﾌﾟｰﾘｰ, ＰＶＣ"},
            {"C–55", "Man\u00ADguito"},
            {"B‑56", "Satz"},
            {"ＧＨ５", "Satz"}};
        for (const auto& [number, name] : copied) {
            catalogue.AddMaterial(number, name, {});
            catalogue.AddPart("PUMP", number);
        }
        // The first two differ only in their leading zeros, so they show whether a number typed
        // with zeros meets the right one.
        for (const QString& number : QStringList{"0054321", "54321", "XA-829/0"}) {
            catalogue.AddMaterial(number, "Satz", {});
            catalogue.AddPart("PUMP", number);
        }
        catalogue.AddMaterial("TURKISH", "İç bilezik, İp, ISI", {});
        catalogue.AddPart("PUMP", "TURKISH");
        // OLD is placed in no other assembly, so no way leads to it from the root. Its screw 4711
        // and its name "Altes Lager" must therefore not turn up in any result.
        catalogue.AddAssembly("OLD", "Altes Lager", "Old bearing");
        catalogue.AddPart("OLD", "4711");
    }
}

void TPartFinderTest::Finds_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("places");
    // Where 4711 lies: three places come with the test catalogue, PUMP/5 from initTestCase. OLD is
    // missing on purpose.
    const char* screws = "BEARING/2 MOTOR/2 PUMP/2 PUMP/5";
    QTest::newRow("inside a text, twice in an assembly") << "MAT.M_TEXTNR=RAUB" << screws;
    QTest::newRow("umlauts in any case") << "MAT.M_TEXTNR=öl"
                                         << "PUMP/6";
    QTest::newRow("a letter in two parts, as some programs copy it") << "MAT.M_TEXTNR=o\u0308l"
                                                                     << "PUMP/6";
    QTest::newRow("a number by its beginning") << "MAT.M_MATNR=4711" << screws;
    // All mean AB-12.34: without marks, with Persian, Arabic and full-width digits mixed, with
    // slashes, and with an en dash.
    for (const char* typed : {"ab1234", "AB-۱۲٣４", "AB/12/34", "AB-12\u201334"})
        QTest::newRow(typed) << QLatin1String("MAT.M_MATNR=") + QString::fromUtf8(typed) << "PUMP/9";
    // Compound words count with and without their hyphen, and "O-Ringe" finds the singular
    // "O-Ring".
    for (const char* typed : {"oring", "O-ring", "O-Ringe", "flansche\u00A0orings", "vgürtel",
                              "radialwellend", "flansch\u00A0oring"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/9";
    QTest::newRow("a number and its name, as in a mail") << "MAT.M_MATNR=AB-1234,\u00A0O-Ring"
                                                         << "PUMP/9";
    QTest::newRow("a number and its version") << "MAT.M_MATNR=AB-1234/A"
                                              << "PUMP/9";
    for (const char* typed : {"5678\u00A09012/A", "5678\u00A09012\u00A0a", "5678\u00A09012A", "5678-9Ol2",
                              "56789OI2", "5678\u00A09o12"})
        QTest::newRow(typed) << QLatin1String("MAT.M_MATNR=") + QString::fromUtf8(typed) << "PUMP/14";
    // Zeros filled up in front are dropped if the number is not stored with them: "00054321" finds
    // 54321, but "0054321" finds the part that has exactly these zeros. What remains must then be
    // a whole number, so "00471" does not find 4711, although 471 is its beginning.
    const std::initializer_list<std::pair<const char*, const char*>> filledUp = {
        {"0000056789012", "PUMP/14"}, {"00005678-9012\u00A0Haube", "PUMP/14"},
        {"0004711", screws},          {"0054321", "PUMP/31"},
        {"00054321", "PUMP/32"},      {"00471", ""}};
    for (const auto& [typed, places] : filledUp)
        QTest::newRow(typed) << "MAT.M_MATNR=" + QString::fromUtf8(typed) << places;
    // The stored 5678-9012 has a hyphen between 8 and 9, so the piece matches only if marks are
    // ignored with placeholders too.
    QTest::newRow("a piece without its mark") << "MAT.M_MATNR=*78901*"
                                              << "PUMP/14";
    QTest::newRow("not by its end") << "MAT.M_MATNR=711"
                                    << "";
    // In 4713 the * stands for "4" and the ? for "1".
    QTest::newRow("placeholders") << "MAT.M_MATNR=*7?3"
                                  << "BEARING/1";
    // % and _ are placeholders in LIKE and the apostrophe ends a text in SQL, so each must reach
    // the database as an ordinary character.
    QTest::newRow("signs of SQL are letters") << "MAT.M_TEXTNR=[5%_']"
                                              << "PUMP/6";
    QTest::newRow("any apostrophe") << "MAT.M_TEXTNR=_’]"
                                    << "PUMP/6";
    // All meet the one name of OIL. × may be typed as x or a slash, ¼ as 1/4, the decimal comma as
    // a point, and a unit that the name lacks, as in "4x54 mm", does no harm. "4x" is a size still
    // being typed.
    for (const char* typed : {"4x54",         "4×54",
                              "4x54\u00A0mm", "4\u00A0mm\u00A0x\u00A054\u00A0mm",
                              "54mm",         "4x*",
                              "*G*1/4*",      "¼",
                              "0-10",         "*0−10*",
                              "ba*",          "*1/4",
                              "G1/4",         "bar\u00A010bar",
                              "1.5l",         "38H7",
                              "4x",           "4x54-0",
                              "1.5/l",        "G,\u00A0\"1/4\"",
                              "4/54"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/6";
    // Accents may be left out, umlauts typed as one letter or two, œ as oe, ß as ss and ² as 2.
    for (const char* typed :
         {"ecrou\u00A0a\u00A0oeil", "*ECROU", "gehause", "GEHAEUSE", "FÜSSE", "fusse", "fosse", "4m2"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/7";
    // Stored "şaibă" has a cedilla and "băț" a comma below; here it is the other way round.
    // Likewise ё meets е, ⌀ meets Ø, and the ordinal sign º meets the degree sign.
    for (const char* typed : {"ΚΕΛΥΦΟΣ", "подъемник", "șaibă", "băţ", "Ø25", "90°"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/10";
    // Persian and Arabic forms of a letter or digit are equal, and vowel and doubling signs may be
    // missing. The stored "М18х65" is written with Cyrillic М and х, the typed one mostly with
    // Latin letters.
    for (const char* typed :
         {"کاسه", "انبوب", "صمام", "صمام\u00A0125", "١٢٥", "M18", "болт\u00A0M18", "M18x65", "M18/65", "М18"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/11";
    for (const char* typed : {"leuchtkörper", "leuchtkorper", "sroub", "rucni\u00A0hridel", "pierscien"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/12";
    for (const char* typed : {"retez", "nuz", "řetez", "dai\u00A0oc", "7\u00A0m2", "7\u00A0m²"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/13";
    // 4x5 is how 4 × 54 begins, so it still finds it. 4x4 in the next row begins no stored size.
    QTest::newRow("the end of another size") << "MAT.M_TEXTNR=4x5"
                                             << "PUMP/6";
    QTest::newRow("half of another size") << "MAT.M_TEXTNR=4x4"
                                          << "";
    QTest::newRow("another gap") << "MAT.M_TEXTNR=va50"
                                 << "PUMP/8";
    QTest::newRow("capitals without accents") << "MAT.M_TEXTNR=vis\u00A0à\u00A0tête"
                                              << "PUMP/8";
    // One name is stored with ü, the other with UE; each spelling must find both.
    for (const char* typed : {"Kühler", "kuehler"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/7 PUMP/8";
    QTest::newRow("a short word with an umlaut") << "MAT.M_TEXTNR=oel"
                                                 << "PUMP/6";
    // Dotted and dotless i are equal in numbers too. The rows with 829/0 make sure that a slash
    // inside a number is not taken for the start of a version.
    const std::initializer_list<std::pair<const char*, const char*>> numbers = {
        {"MİL-4", "PUMP/21"},          {"kit.5", "PUMP/22"},         {"ist-77", "PUMP/23 PUMP/24"},
        {"İST-77", "PUMP/23 PUMP/24"}, {"IST77", "PUMP/23 PUMP/24"}, {"ecrou-m20", "PUMP/25"},
        {"ecroum20", "PUMP/25"},       {"kayis-10", "PUMP/26"},      {"éye", "PUMP/7"},
        {"*-829/*", "PUMP/33"},        {"*9/0", "PUMP/33"},          {"XA-8?9/0", "PUMP/33"}};
    for (const auto& [typed, places] : numbers)
        QTest::newRow(typed) << "MAT.M_MATNR=" + QString::fromUtf8(typed) << places;
    // Full-width Latin letters and half-width kana equal their usual forms, so "プーリー" finds the
    // stored "ﾌﾟｰﾘｰ".
    for (const char* typed :
         {"LED", "Vベルト", "ランプ", "7mm", "プーリー", "pvc", "ＬＥＤ", "LEDランプ", "ﾗﾝﾌﾟ"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/27";
    // Without its cedilla iç is "ic", which also lies inside "Dichtung" (PUMP/3) and
    // "Radial-Wellendichtring" (PUMP/9).
    QTest::newRow("iç, also in Dichtung") << "MAT.M_TEXTNR=iç"
                                          << "PUMP/3 PUMP/34 PUMP/9";
    for (const char* typed : {"ip", "İP", "i\u0307p", "ıp", "ısı", "isi"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/34";
    QTest::newRow("a soft hyphen") << "MAT.M_TEXTNR=manguito"
                                   << "PUMP/28";
    // Apostrophes around a number are not part of it, and the kind of dash makes no difference.
    const std::initializer_list<std::pair<const char*, const char*>> copied = {
        {"ＸＹ－１", "PUMP/27"}, {"XY-1", "PUMP/27"},   {"xy*1", "PUMP/27"},   {"'ＸＹ－１'", "PUMP/27"},
        {"C–55", "PUMP/28"},     {"c-55", "PUMP/28"},   {"'C–55'", "PUMP/28"}, {"B‑56", "PUMP/29"},
        {"B-56", "PUMP/29"},     {"ＧＨ５", "PUMP/30"}, {"GH5", "PUMP/30"}};
    for (const auto& [typed, places] : copied)
        QTest::newRow(typed) << "MAT.M_MATNR=" + QString::fromUtf8(typed) << places;
    // A * in front leaves only the beginning open, so the word would have to end in "ba". "bar"
    // does not, whereas "ba*" finds it.
    QTest::newRow("no end of a word") << "MAT.M_TEXTNR=*ba"
                                      << "";
    // A single letter must stand directly before its word, with or without a hyphen. Textilnute
    // has both a t and "nut" but must not appear.
    for (const char* typed : {"t\u00A0nut", "T\u00A0Nuten"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed)
                             << "PUMP/16 PUMP/17";
    // Typed behind the word, the letter has to stand alone in the name, as in "T-Nut" but not in
    // "TNut".
    QTest::newRow("a letter behind a word") << "MAT.M_TEXTNR=nut\u00A0t"
                                            << "PUMP/17";
    // "Oberhaken Ø 7" has the haken, the 7 and a sign resembling an o, yet must not be found.
    QTest::newRow("a letter that is no diameter") << "MAT.M_TEXTNR=o\u00A0haken\u00A07"
                                                  << "PUMP/19";
    QTest::newRow("a letter inside words, where none stands alone") << "MAT.M_TEXTNR=n\u00A0textil"
                                                                    << "PUMP/15";
    // These scripts put no blanks between words, so the change from one script to another has to
    // separate them: "M12螺栓" is searched as two words in any order.
    for (const char* typed :
         {"螺栓M12", "M12螺栓", "螺栓m12*", "モーター\u00A0M8*", "M8モーター", "볼트M16", "销φ9"})
        QTest::newRow(typed) << QLatin1String("MAT.M_TEXTNR=") + QString::fromUtf8(typed) << "PUMP/20";
    // The name has "2速" and, elsewhere, a lone 1 in "DIN 1". The digit counts only together with
    // the character it stands at.
    QTest::newRow("a number that belongs to its word") << "MAT.M_TEXTNR=1速"
                                                       << "";
    QTest::newRow("words in any order") << "MAT.M_TEXTNR=4x54\u00A0öl"
                                        << "PUMP/6";
    QTest::newRow("also with a placeholder") << "MAT.M_TEXTNR=ba*\u00A04x54\u00A0öl"
                                             << "PUMP/6";
    QTest::newRow("an apostrophe beside one") << "MAT.M_TEXTNR=ba*\u00A0_’]"
                                              << "PUMP/6";
    QTest::newRow("short words") << "MAT.M_TEXTNR=öl\u00A0ba"
                                 << "PUMP/6";
    // The name has both a 4 and a 10, but in "4 × 54" and "0–10", not as one size.
    QTest::newRow("another size") << "MAT.M_TEXTNR=4x10"
                                  << "";
    QTest::newRow("but all of them") << "MAT.M_TEXTNR=Fett\u00A0öl"
                                     << "";
    QTest::newRow("no other fraction") << "MAT.M_TEXTNR=3/4"
                                       << "";
    QTest::newRow("all fields hold") << "MAT.M_TEXTNR=schraube KATALOG.K_MENGE=6"
                                     << "BEARING/2";
    // "Lager" also occurs in the name of OLD and is the name of the bearing assembly itself. Only
    // the positions that use the bearing are hits.
    QTest::newRow("no header, nothing unreachable") << "MAT.M_TEXTNR=Lager"
                                                    << "MOTOR/1 PUMP/4";
    QTest::newRow("a price by its value") << "PREISE.P_PREIS=0.350 KATALOG.K_POS=5"
                                          << "PUMP/5";
    // A flag that is not stored counts as no, so 0 must also match an empty field.
    QTest::newRow("no, where nothing is stored") << "KATALOG.K_BESTFLAG=0 MAT.M_MATNR=4712"
                                                 << "PUMP/3";
    QTest::newRow("yes") << "KATALOG.K_BESTFLAG=1"
                         << "";
}

void TPartFinderTest::Finds()
{
    QFETCH(QString, typed);
    QFETCH(QString, places);
    for (TTestCatalogue& catalogue : m_catalogues)
        QCOMPARE(Places(catalogue.dbs, typed), places);
}

void TPartFinderTest::FindsPricesAsPeopleWriteThem()
{
    TTestCatalogue catalogue;
    catalogue.AddPrice("4712", "1250.5");
    catalogue.AddPrice("4713", "0");
    // The stored price 0 is a value like any other and finds only 4713, not the parts without a
    // price. Text that is no number, like "ca.3", finds nothing.
    QCOMPARE(Places(catalogue.dbs, "PREISE.P_PREIS=1250.5"), "PUMP/3");
    QCOMPARE(Places(catalogue.dbs, "PREISE.P_PREIS=0"), "BEARING/1");
    QCOMPARE(Places(catalogue.dbs, "PREISE.P_PREIS=ca.3"), "");
}

void TPartFinderTest::FindsWholeWordsFirst()
{
    for (TTestCatalogue& catalogue : m_catalogues) {
        const std::vector<TPartHit> hits =
            FindAll(catalogue.dbs, RequestFor(catalogue.config, "MAT.M_TEXTNR=nut"));
        // Textilnute, TNut and T-Nut all contain "nut", but only in T-Nut does it stand as a word
        // of its own, so that one has to lead. Places would hide this by sorting.
        QCOMPARE(hits.size(), 3u);
        QCOMPARE(MaterialOfRow(hits.front().row).number, "T-Nut");
    }
}

void TPartFinderTest::FindsOtherFormsOfWords()
{
    // Each German name serves as the number as well, so the expected results can be read as names.
    // "Plattform" and "casing" are near misses that "Platten" and "cases" must not find.
    TTestCatalogue catalogue;
    const QList<QStringList> names = {{"Grundplatte", "Valve casing 6308"},
                                      {"Plattenkleber", "Grease for valves"},
                                      {"Plattform, Stift", "Brass box"},
                                      {"Saugleitung", "Bracket with case"}};
    for (const QStringList& name : names) {
        catalogue.AddMaterial(name[0], name[0], name[1]);
        catalogue.AddPart("PUMP", name[0]);
    }
    // The language of the request decides in which language the names are searched. No columns are
    // asked for, so the number comes from the row of the hit.
    const auto find = [&](const QString& language, const QString& typed) {
        const TStuecklistenFeld name = DescribeField(catalogue.config, MAT, MAT::M_TEXTNR);
        const TPartCriteria criteria = {*MakeCriterion(catalogue.config, name, typed)};
        QStringList found;
        for (const TPartHit& hit : FindAll(catalogue.dbs, {{criteria}, {}, language}))
            found += MaterialOfRow(hit.row).number;
        return found;
    };
    // Language, typed text, and the expected numbers joined by semicolons, since one of the
    // numbers contains a comma and a blank.
    const QList<QStringList> cases = {{"DE", "Platten", "Grundplatte;Plattenkleber"},
                                      {"DE", "Platte", "Grundplatte;Plattenkleber"},
                                      {"DE", "Leitungen", "Saugleitung"},
                                      {"DE", "Stifte", "Plattform, Stift"},
                                      {"EN", "valves", "Grundplatte;Plattenkleber"},
                                      {"EN", "valves 6308", "Grundplatte"},
                                      {"EN", "brass boxes", "Plattform, Stift"},
                                      {"EN", "brass", "Plattform, Stift"},
                                      {"EN", "cases", "Saugleitung"}};
    for (const QStringList& row : cases) {
        QStringList found = find(row[0], row[1]);
        found.sort();
        // The typed text stands on both sides only to show in a failure message which case it was.
        QCOMPARE(row[1] + ": " + found.join(u';'), row[1] + ": " + row[2]);
    }
    QCOMPARE(find("EN", "valves").value(0), "Plattenkleber");  // which has the typed form
}

void TPartFinderTest::FindsByTheCataloguesOwnFields()
{
    TEveryField session;
    session.AddPart("PUMP", "P2");
    session.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "P2"},
                                              {MAT::M_VER, "A"},
                                              {"U_TEXT", "Maß 3/4\""},
                                              {"U_STATE", "STOCK"},
                                              {"U_SIGNS", "wear,hot,fragile"},
                                              {"U_NOTE", "Nicht berühren.\r\nNie mit Öl."}}));
    // How a value is compared depends on the kind of field. A note is searched across its line
    // breaks, the signs are a set of which every typed one must be there as a whole ("ear" is not
    // "wear"), and a state must match completely. The underscore in "3_4" is no placeholder.
    const QList<std::pair<QString, bool>> cases = {
        {"U_NOTE=öl", true},    {"U_NOTE=NICHT*oel?", true},    {"U_NOTE=Fett", false},
        {"U_SIGNS=Hot", true},  {"U_SIGNS=fragile,wear", true}, {"U_SIGNS=wear,cold", false},
        {"U_SIGNS=ear", false}, {"U_STATE=STOCK", true},        {"U_STATE=STO", false},
        {"U_TEXT=maß", true},   {"U_TEXT=4\"", true},           {"U_TEXT=3_4", false}};
    for (const auto& [typed, isFound] : cases)
        QVERIFY2(Places(session.dbs, "MAT." + typed) == (isFound ? u"PUMP/5" : u""), qPrintable(typed));
}

void TPartFinderTest::FindsNamesInTheLanguagesOfTheColumns()
{
    TTestCatalogue catalogue;
    const auto count = [&](const QString& word) {
        return FindAll(catalogue.dbs, {CriteriaForWord(catalogue.config, word), {}, "DE"}).size();
    };
    QCOMPARE(count("Schraube"), 3u);
    QCOMPARE(count("Screw"), 0u);
    // Counts the searches for one word under the default columns. A German name column must add
    // none, an English one exactly one, and only then is "Screw" found.
    const qsizetype searches = CriteriaForWord(catalogue.config, "Screw").size();
    for (const QString& language : QStringList{"DE", "EN"}) {
        TStuecklistenFelder columns = ReadSearchFields(catalogue.config);
        columns.Add({.key = "MAT.M_TEXTNR", .language = language});
        WriteStuecklistenFelder(catalogue.config, keys::SearchFields, columns);
        QCOMPARE(CriteriaForWord(catalogue.config, "Screw").size(), searches + (language == "EN"));
    }
    QCOMPARE(count("Schraube"), 3u);
    QCOMPARE(count("Screw"), 3u);
}

void TPartFinderTest::KeepsToScopeAndFilter()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    const QString screw = "MAT.M_TEXTNR=Schraube";
    // The scope includes the assemblies below it: BEARING lies in MOTOR, while PUMP/2 is outside.
    QCOMPARE(Places(dbs, screw, {"MOTOR", "A"}), "BEARING/2 MOTOR/2");

    TPartRequest ofPages = RequestFor(catalogue.config, screw);
    // Without a scope the choice is left to isWanted, which is asked about the assembly of a
    // position. Hidden rows have to be left out on this way too, as the checks below show.
    ofPages.scope.reset();
    ofPages.isWanted = [](const TAssemblyKey& assembly) { return assembly.number != "PUMP"; };
    QCOMPARE(Places(dbs, ofPages), "BEARING/2 MOTOR/2");

    catalogue.HideRows(MAT, MAT::M_MATNR, {"MOTOR"});  // as the tree hides it; the bearing has another way
    QCOMPARE(Places(dbs, screw), "BEARING/2 PUMP/2");
    QCOMPARE(Places(dbs, ofPages), "BEARING/2");
    // Cleared so that MOTOR is hidden by its position alone this time, with the same results. The
    // filters after this one add up: first the amount 4 removes PUMP/2, then the hidden material
    // removes the last hit.
    dbs.GetFilter().Clear();
    catalogue.HideRows(KATALOG, KATALOG::K_SACH, {"MOTOR"});
    QCOMPARE(Places(dbs, screw), "BEARING/2 PUMP/2");
    QCOMPARE(Places(dbs, ofPages), "BEARING/2");
    catalogue.HideRows(KATALOG, KATALOG::K_MENGE, {"4"});
    QCOMPARE(Places(dbs, screw), "BEARING/2");
    catalogue.HideRows(MAT, MAT::M_MATNR, {"4711"});
    QCOMPARE(Places(dbs, screw), "");
}

void TPartFinderTest::SeesTheUpdate()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    TTestDatabase update;
    update.dbs.ImportMode = true;
    // Takes the row from the catalogue, changes some values and puts the whole row into the
    // update, as an update holds complete rows.
    const auto change = [&](const QString& table, const TArvKey& key, const TArvKey& values) {
        TArvRecord row = *dbs.ReadRecord(table, key);
        for (const auto& [name, value] : values)
            row.SetValue(name, value);
        update.dbs.InsertRecord(table, row);
    };
    // The stamp DEL makes this row of the update delete the catalogue's row, so MOTOR/2 must
    // vanish from the results.
    change(KATALOG, PositionKey({{"MOTOR", "A"}, "00002"}), {{KATALOG::T_STAMP, "DEL"}});
    change(KATALOG, PositionKey({{"PUMP", "A"}, "00002"}), {{KATALOG::K_MATNR, "4713"}});
    // The changed K_LFDNR is part of the key, so this adds a row instead of replacing one:
    // BEARING/2 stays and BEARING/9 joins it.
    change(KATALOG, PositionKey({{"BEARING", "A"}, "00002"}),
           {{KATALOG::K_LFDNR, "00009"}, {KATALOG::K_POS, "9"}});
    change(SPRACHE, {{SPRACHE::S_BENENN, "Dichtung"}}, {{SPRACHE::S_BENENN, "Dichtschraube"}});
    change(MAT, {{MAT::M_MATNR, "4713"}}, {{MAT::M_BESTNR, "NEW"}});
    catalogue.config.Write(keys::UpdateIsNew, false);
    QVERIFY(dbs.AttachUpdateDataBase(&update.config));

    // MOTOR/2 is deleted and PUMP/2 now holds 4713. PUMP/3 is new here because its name has become
    // "Dichtschraube".
    QCOMPARE(Places(dbs, "MAT.M_TEXTNR=schraube"), "BEARING/2 BEARING/9 PUMP/3");
    QCOMPARE(Places(dbs, "MAT.M_TEXTNR=schraube MAT.M_MATNR=4712"), "PUMP/3");
    QCOMPARE(Places(dbs, "MAT.M_TEXTNR=Dichtung"), "");
    QCOMPARE(Places(dbs, "MAT.M_BESTNR=new"), "BEARING/1 PUMP/2");
    QCOMPARE(FindAll(dbs, RequestFor(catalogue.config, "MAT.M_MATNR=4712")).at(0).values[1], "Dichtschraube");
}

void TPartFinderTest::AnUpdateTakesFewQuestions()
{
    TSelectCount selects;
    TTestCatalogue catalogue;
    AddWashers(catalogue);
    TTestDatabase update;
    update.dbs.ImportMode = true;
    TArvTransaction transaction(update.dbs);
    // "W*5" matches the 170 washers whose number ends in 5, so the update replaces every tenth
    // position among the hits.
    for (TArvRecord row : catalogue.dbs.ReadRecordsLike(KATALOG, {{KATALOG::K_MATNR, "W*5"}})) {
        row.SetValue(KATALOG::K_MENGE, "99");
        update.dbs.InsertRecord(KATALOG, row);
    }
    for (int i = 0; i < 20'000; ++i)  // which no position uses
        update.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "N" + QString::number(i)},
                                                 {MAT::M_VER, "A"},
                                                 {MAT::M_TEXTNR, "N" + QString::number(i)}}));
    transaction.Commit();
    catalogue.config.Write(keys::UpdateIsNew, false);
    QVERIFY(catalogue.dbs.AttachUpdateDataBase(&update.config));
    // Drops what was counted while the data was built; the next Take then covers the one search
    // only.
    selects.Take();
    const std::vector<TPartHit> hits =
        FindAll(catalogue.dbs, RequestFor(catalogue.config, "MAT.M_TEXTNR=scheibe"));
    const int count = selects.Take();
    QCOMPARE(hits.size(), 1000u);
    // Fewer questions than hits, and far fewer than the 20,170 rows of the update. A search that
    // asked for each hit or each changed row would exceed this.
    QVERIFY2(count < 700, qPrintable(QString::number(count)));
    // A word without hits is no reason to stop early, so this search has to go through everything.
    QVERIFY(FindAll(catalogue.dbs, RequestFor(catalogue.config, "MAT.M_TEXTNR=nowhere")).empty());
    const int countOfAll = selects.Take();
    QVERIFY2(countOfAll < 300, qPrintable(QString::number(countOfAll)));

    const auto countFor = [&](const QString& word) {
        selects.Take();
        FindAll(catalogue.dbs,
                {CriteriaForWord(catalogue.config, word), ReadSearchFields(catalogue.config), "DE"});
        return selects.Take();
    };
    QCOMPARE_LT(countFor("W1005"), countFor("W9999") / 2);  // a whole number, and one that is nowhere
}

void TPartFinderTest::GoesSliceBySlice()
{
    TTestCatalogue catalogue;
    AddWashers(catalogue);
    catalogue.AddMaterial("KİT.5", "Satz", {});
    catalogue.AddPart("PUMP", "KİT.5");
    catalogue.AddMaterial("ＸＹ–1", "Ｖベルト", {});
    catalogue.AddPart("PUMP", "ＸＹ–1");
    TTestServer server;
    QTemporaryDir folder;
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("Arv.nqk"));
    config.WriteDataBaseDescription(*catalogue.config.GetDataBaseDescription());
    server.AddDatabase(config);
    // A second copy of the data on a database server. Both kinds of database must give the same
    // hits, including letters such as İ, full-width forms and accents.
    TArvDbs onServer(config);
    onServer.Reconnect();
    for (const QString& table : {KATALOG, MAT, SPRACHE})
        onServer.CopyTableFrom(catalogue.dbs, table);

    for (TArvDbs* dbs : {&catalogue.dbs, &onServer}) {
        QCOMPARE(Places(*dbs, "MAT.M_MATNR=kit.5"), "PUMP/5");
        QCOMPARE(Places(*dbs, "MAT.M_MATNR=xy-1"), "PUMP/6");
        QCOMPARE(Places(*dbs, "MAT.M_TEXTNR=Vベルト"), "PUMP/6");
        for (const QString& typed : QStringList{"MAT.M_TEXTNR=scheibe", "MAT.M_TEXTNR=schéibe",
                                                "MAT.M_MATNR=w", "KATALOG.K_MATNR=w"}) {
            TPartRequest request = RequestFor(catalogue.config, typed);
            // Exactly as many as there are washers, so the limit is reached without anything left
            // over and HasMoreHits must be false.
            request.mostHits = 1700;
            TPartFinder finder(*dbs, request);
            size_t count = 0;
            while (!finder.IsDone()) {
                // The deadline has already passed, so each call does the least it can and returns.
                // A slice may be empty while the finder is not done, so the loop must ask IsDone
                // and not stop at an empty result.
                const size_t found = finder.Continue(QDeadlineTimer(0)).size();
                QVERIFY(found <= 30);
                count += found;
            }
            QCOMPARE(count, 1700u);
            QVERIFY(!finder.HasMoreHits());
        }
        // The default limit of 1000 lies below the 1700 washers, so here the finder has to report
        // that there are more.
        TPartFinder finder(*dbs, RequestFor(catalogue.config, "MAT.M_TEXTNR=scheibe"));
        QCOMPARE(finder.Continue(QDeadlineTimer::Forever).size(), 1000u);
        QVERIFY(finder.HasMoreHits());
    }
}

void TPartFinderTest::FindsReplacedNumbers()
{
    TTestCatalogue catalogue;
    catalogue.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "OLD"},
                                                    {HISTORY::H_MVER_A, "B"},
                                                    {HISTORY::H_MATNR_N, "NEW-7"},
                                                    {HISTORY::H_MVER_N, "C"},
                                                    {HISTORY::H_BACKFLAG, "1"}}));
    // Gives number and version in one piece and the direction, such as "OLDB newer", or an empty
    // string if no replaced part is found.
    const auto find = [&](const QString& number) {
        const auto part = FindReplacedPartIn(catalogue.dbs, number);
        return part ? part->material.number + part->material.version +
                          (part->offersOlderParts ? " older" : " newer")
                    : QString();
    };
    // Both settings are still off, so the entry in HISTORY alone must offer nothing.
    QCOMPARE(find("old"), "");
    catalogue.config.Write(keys::ShowNewerParts, true);
    catalogue.config.Write(keys::ShowOlderParts, true);
    QCOMPARE(find("old"), "OLDB newer");
    // This entry has no H_BACKFLAG, unlike the first, whose flag lets NEW-7 lead back to the older
    // part.
    catalogue.dbs.InsertRecord(HISTORY, MakeRecord({{HISTORY::H_MATNR_A, "4130-0068"},
                                                    {HISTORY::H_MVER_A, "B"},
                                                    {HISTORY::H_MATNR_N, "4130-0070"}}));
    // The number may stand among other text, be broken across lines, carry its version, or have l
    // and O for 1 and 0.
    QCOMPARE(find("41300068 Spider 95"), "4130-0068B newer");
    QCOMPARE(find("Part: 4130-\n 0068"), "4130-0068B newer");
    QCOMPARE(find("41300068/B"), "4130-0068B newer");
    QCOMPARE(find("4l30O068"), "4130-0068B newer");
    for (const QString& number : QStringList{"NEW-7", "new7", "NE W 7", "NEW–7"})
        QCOMPARE(find(number), "NEW-7C older");
    // Only a whole number counts here; "OL" is just the beginning of OLD.
    QCOMPARE(find("OL"), "");
    // The order number of a part leads to it as well, again without regard to blanks.
    catalogue.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "NEW-7"}, {MAT::M_BESTNR, "08 15"}}));
    QCOMPARE(find("0815"), "NEW-7C older");
    catalogue.dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "PUMP"},
                                                    {KATALOG::K_VER, "A"},
                                                    {KATALOG::K_LFDNR, "00099"},
                                                    {KATALOG::K_MATNR, "OLD"},
                                                    {KATALOG::K_MVER, "B"}}));
    QCOMPARE(find("old"), "");  // it only lies outside of what was searched
}

void TPartFinderTest::FindsWholeNumbersWithBlanksAndOtherMarks()
{
    TTestCatalogue catalogue;
    const QString number = "DIN 912/M8x40";
    catalogue.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, "A"}}));
    catalogue.dbs.InsertRecord(KATALOG, MakeRecord({{KATALOG::K_VARI, "PUMP"},
                                                    {KATALOG::K_VER, "A"},
                                                    {KATALOG::K_LFDNR, "00099"},
                                                    {KATALOG::K_MATNR, number},
                                                    {KATALOG::K_MVER, "A"}}));
    // As stored, with a blank for the slash, and with ß in its place. Each must find the one
    // position despite the blanks within the number.
    for (const QString& typed : {number, QString("din 912 m8x40"), QString("din 912ßm8x40")})
        QVERIFY2(FindPartByNumber(catalogue.dbs, typed).size() == 1, qPrintable(typed));
}

void TPartFinderTest::FindsNumbersWithBlanksBeforeTheirNames()
{
    TTestCatalogue catalogue;
    // The numbers differ only in the last digit and share their name, so one hit proves that the
    // whole number was compared.
    for (const QString& number : QStringList{"392 199 23", "392 199 24"}) {
        catalogue.AddMaterial(number, "Federring M8, vorn", {});
        catalogue.AddPart("PUMP", number);
    }
    const auto count = [&](const QString& typed) {
        const QList<TPartCriteria> criteria = CriteriaForNumberAndName(catalogue.config, typed);
        // No criteria means that the text holds no number followed by a name, as in "Federring
        // vorn". That counts as 0, just like a search without hits, and no finder is started.
        return criteria.isEmpty() ? 0 : int(FindAll(catalogue.dbs, {criteria, {}, "DE"}).size());
    };
    QCOMPARE(count("392 199 23\tFederring M8, vorn"), 1);
    // The number exists, but the words behind it do not fit its name, so both parts of the text
    // must hold.
    QCOMPARE(count("392 199 23 Schraube"), 0);
    QCOMPARE(count("Federring vorn"), 0);
}

// The class with Q_OBJECT is declared in this .cpp, so the code that moc generates for it has to
// be included below, after the class.
ORVANE_TEST(TPartFinderTest)
#include "part_finder_test.moc"
