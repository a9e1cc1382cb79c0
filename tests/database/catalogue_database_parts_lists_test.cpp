/*
 * Reads parts lists, row values, captions and prices from a test catalogue that already has the
 * assembly PUMP. Each case builds its own TTestCatalogue, reads through its dbs member, then hides
 * rows or changes options and settings and reads again. The expected strings join several results,
 * so that one comparison covers values, order and gaps.
 */
#include "configuration/config_keys.h"
#include "database/katalog_rows.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

class TPartsListsTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsWhatTheFilterShows();
    void GathersValuesOfRelatedRows();
    void FillsCaptions();
    void FindsThePriceOfTheCountry();
};

void TPartsListsTest::ReadsWhatTheFilterShows()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    // Gives the level and the part numbers in order as one text; keepHeader adds the row of the
    // assembly itself in front.
    const auto read = [&](bool keepHeader, bool useFilter) {
        const TPartsList list = dbs.ReadPartsList({"PUMP", "A"}, keepHeader, useFilter);
        return list.level + ": " + ColumnOf(list.rows, KATALOG::K_MATNR);
    };
    QCOMPARE(read(false, true), "Machine: MOTOR 4711 4712 BEARING");
    // One filter works on the row itself and drops 4711, whose amount is 4. The other works on the
    // material and drops MOTOR.
    catalogue.HideRows(KATALOG, KATALOG::K_MENGE, {"4"});
    catalogue.HideRows(MAT, MAT::M_BESTNR, {"MOTOR"});
    QCOMPARE(read(true, true), "Machine: PUMP 4712 BEARING");
    // Without the filter both rows are back although the settings still hide them.
    QCOMPARE(read(false, false), "Machine: MOTOR 4711 4712 BEARING");

    dbs.UpdateRecord(KATALOG, PartsListKey({catalogueRoot}), MakeRecord({{KATALOG::K_EBENE, "Top"}}));
    QCOMPARE(dbs.ReadPartsList({catalogueRoot, ""}, false, false).level, "Top");
    QCOMPARE(dbs.GetAssemblyLevel({catalogueRoot, ""}), "Top");
    // The part comes first and the assembly second; the other way round there is no such row.
    QVERIFY(dbs.KatalogRowExists({"MOTOR", "A"}, {"PUMP", "A"}));
    QVERIFY(!dbs.KatalogRowExists({"PUMP", "A"}, {"MOTOR", "A"}));
}

void TPartsListsTest::GathersValuesOfRelatedRows()
{
    TTestCatalogue catalogue;
    TStuecklistenFelder fields;
    fields.Add({.key = "KATALOG.K_MENGE"});
    fields.Add({.key = "MAT.M_TEXTNR", .isMultiLanguage = true});
    // A usage field takes its value from the assembly PUMP instead of the part in the row. Its own
    // language goes before that of the call, hence "Pumpe" beside the English "Screw".
    fields.Add({.key = "MAT.M_TEXTNR", .language = "DE", .isMultiLanguage = true, .isUsageField = true});
    fields.Add({.key = "PREISE.P_PREIS"});
    fields.Add({.key = "INFO.I_LFDNR"});
    fields.Add({.key = "POOL.P_VER"});
    const auto texts = [&](const QString& runningNumber) {
        return catalogue.dbs.GetPartsListRowTexts("EN", fields, {{{"PUMP", "A"}, runningNumber}}, "-")
            .join(u'|');
    };
    // The missing INFO value shows the given "-", while the POOL value stays empty.
    QCOMPARE(texts("00002"), "4|Screw|Pumpe|0.35|-|");
    // There is no row 00099, so amount and part text become "-", but the assembly is known and
    // still gives its text.
    QCOMPARE(texts("00099"), "-|-|Pumpe||-|");
    // These are the stored values: text numbers 4712 and PUMP instead of the texts, and nothing in
    // place of missing ones.
    QCOMPARE(catalogue.dbs.FillPartsListValues(fields, {{{"PUMP", "A"}, "00003"}}).join(u'|'),
             "1|4712|PUMP|||");
    catalogue.HideRows(PREISE, PREISE::P_WKZ, {"EUR"});
    QCOMPARE(texts("00002"), "4|Screw|Pumpe||-|");
}

void TPartsListsTest::FillsCaptions()
{
    TTestCatalogue catalogue;
    TArvDbs& dbs = catalogue.dbs;
    // The text contains "%1" itself, which must not be taken for a placeholder once it has been
    // put into the caption.
    catalogue.AddAssembly("VALVE", "Ventil 5%1", "");
    TStuecklistenDescription description;
    TNodeCaptionOptions options = {.description = &description, .captionLanguage = "DE"};
    QCOMPARE(dbs.GetNodeCaption({"VALVE", "A"}, "DE", options), "VALVE (Ventil 5%1)");
    // There is no English text, so the brackets stay empty; with keepsEmptyPlaceholders the "%2"
    // remains visible.
    QCOMPARE(dbs.GetNodeCaption({"VALVE", "A"}, "EN", options), "VALVE ()");
    QCOMPARE(dbs.GetNodeCaption({"VALVE", "B"}, "DE"), "");
    options.keepsEmptyPlaceholders = true;
    QCOMPARE(dbs.GetNodeCaption({"VALVE", "A"}, "EN", options), "VALVE (%2)");

    TEbenenDaten& level = description.levels.emplace_back();
    // The heading is taken in captionLanguage, the values in the language of the call, hence
    // "Pump". "%10" is the tenth field, the part text. There is no eleventh, so "%11" is read as
    // "%1" and a 1, which gives "Machine1". The percent sign without a number stays.
    level.headingText.SetText("DE", "%10, 100%: %11");
    level.headingFields = QStringList(9, "KATALOG.K_EBENE") << "MAT.M_TEXTNR";
    QCOMPARE(dbs.GetNodeCaption({"PUMP", "A"}, "EN", options), "Pump, 100%: Machine1");
}

void TPartsListsTest::FindsThePriceOfTheCountry()
{
    TTestCatalogue catalogue;
    catalogue.AddPrice("4711", "0.30", "");
    QCOMPARE(catalogue.dbs.GetPositionPrice({{"PUMP", "A"}, "00002"}), "0.35");
    catalogue.config.Write(keys::PriceCountry, "FR");
    // No price is stored for this country, and the one without a country does not step in until
    // the setting allows it.
    QCOMPARE(catalogue.dbs.GetPositionPrice({{"PUMP", "A"}, "00002"}), "");
    catalogue.config.Write(keys::PricesWithoutCountry, true);
    QCOMPARE(catalogue.dbs.GetPositionPrice({{"PUMP", "A"}, "00002"}), "0.30");

    // In data version 30 the country is not compared, so the price is found for FR as well.
    TTestCatalogue old(30);
    old.config.Write(keys::PriceCountry, "FR");
    QCOMPARE(old.dbs.GetPositionPrice({{"PUMP", "A"}, "00002"}), "0.35");
}

ORVANE_TEST(TPartsListsTest)
#include "catalogue_database_parts_lists_test.moc"
