/*
 * Runs the SQL that the select builders produce against small catalogues and compares the rows
 * that come back, so the statements are judged by their results and not by their wording. The
 * parts list is read twice, once by a joined select and once row by row, and both must agree for
 * each data version tried. The searches for parts, texts and document links are checked against
 * fixed rows. Run turns a result into sorted text, so those checks do not depend on the order in
 * which the database delivers rows.
 */
#include "database/katalog_rows.h"
#include "database/lookups.h"
#include "database/parts_list_select.h"
#include "support/test_catalogue.h"
#include "support/test_runner.h"

class TCatalogueSelectTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsWhatTheRowReaderReads_data();
    void ReadsWhatTheRowReaderReads();
    void SearchesParts_data();
    void SearchesParts();
    void SearchesTexts();
    void FindsLinksThatNothingOpens();
};

// Fields are joined with a bar, so an empty value still shows as a gap, as in "PUMP|4712|Seal|"
// for a missing price.
static QStringList Run(TArvDbs& dbs, const TSqlSelect& select)  // a text for each row, sorted
{
    QStringList rows;
    for (TArvDbsQuery query = dbs.OpenSelect(select); !query.Eof(); query.Next()) {
        QStringList values;
        for (int i = 0; i < query.Columns().size(); ++i)
            values += query.ReadQueryFieldByIndex(i);
        rows += values.join(u'|');
    }
    rows.sort();
    return rows;
}

void TCatalogueSelectTest::ReadsWhatTheRowReaderReads_data()
{
    QTest::addColumn<int>("dataVersion");
    for (const int version : {19, 30, 31, 35, 41})
        QTest::addRow("%d", version) << version;
}

void TCatalogueSelectTest::ReadsWhatTheRowReaderReads()
{
    QFETCH(int, dataVersion);
    TTestCatalogue catalogue(dataVersion);
    TArvDbs& dbs = catalogue.dbs;
    // Rows that a careless join would lose: UNKNOWN is added as a position without a material,
    // HEADLESS as a sub-assembly without a header. Both still have to appear in the list.
    catalogue.AddPart("PUMP", "UNKNOWN");
    catalogue.AddSubAssembly("PUMP", "HEADLESS");
    catalogue.AddPrice("4712", "9.00", "FR");
    dbs.InsertRecord(INFO,
                     MakeRecord({{INFO::I_VARI, "PUMP"}, {INFO::I_VER, "A"}, {INFO::I_LFDNR, "00003"}}));
    for (const QString& assembly : QStringList{"MOTOR", "HEADLESS"})
        dbs.InsertRecord(ZUSATZ, MakeRecord({{ZUSATZ::Z_VARI, assembly}, {ZUSATZ::Z_VER, "A"}}));
    catalogue.HideRows(MAT, MAT::M_TEXTNR, {"BEARING"});
    // A filter on a column that does not exist must hide nothing, or the list would come out
    // empty.
    catalogue.HideRows(KATALOG, "K_UNKNOWN", {"1"});

    TStuecklistenFelder fields;
    for (const QString& key :
         QStringList{"POOL.P_VER", "KATALOG.K_POS", "INFO.I_LFDNR", "ZUSATZ.Z_VARI", "PREISE.P_PREIS"})
        fields.Add({.key = key});
    fields.Add({.key = "MAT.M_TEXTNR", .isMultiLanguage = true});
    fields.Add({.key = "MAT.M_TEXTNR", .language = "DE", .isMultiLanguage = true});
    TPartsListSqlSelect select;
    select.BuildPartsListSelect(dbs, {"PUMP", "A"}, "EN", GetCurrentPriceChoice(dbs), fields, false);

    QList<QStringList> joined;
    for (TArvDbsQuery query = dbs.OpenSelect(select); !query.Eof(); query.Next()) {
        // The row reader applies the display filter itself, while the select returns raw rows, so
        // both halves of each joined row are checked here before they are compared.
        if (!dbs.GetFilter().RecordPasses(KATALOG, ReadQueryRowIntoRecord(query, KATALOG, fields)) ||
            !dbs.GetFilter().RecordPasses(MAT, ReadQueryRowIntoRecord(query, MAT, fields)))
            continue;
        QStringList& values = joined.emplace_back();
        for (int i = 0; i < fields.Count(); ++i)
            values += query.ReadQueryFieldByIndex(i);
    }
    QList<QStringList> rowByRow;
    for (const TArvRecord& row : dbs.ReadPartsList({"PUMP", "A"}, false, true).rows)
        rowByRow.append(
            dbs.GetPartsListRowTexts("EN", fields, {{{"PUMP", "A"}, row.GetValue(KATALOG::K_LFDNR)}, &row}));
    // No sorting here: the select has to deliver the positions in the same order as the row
    // reader.
    QCOMPARE(joined, rowByRow);
    // PUMP starts with four positions, two are added above, and BEARING is hidden by its material:
    // 4 + 2 - 1 = 5.
    QCOMPARE(joined.size(), 5);
    // Seven fields were requested but six values come back, because POOL.P_VER yields no column.
    // K_POS is therefore the first value, here 2.
    QCOMPARE(joined[1].first(6).join(u'|'), "2|||0.35|Screw|Schraube");

    select.BuildPartsListSelect(dbs, {"PUMP", "A"}, "DE", {}, fields, true);
    const QStringList header = Run(dbs, select);
    // Only the start is compared, since the select returns more columns behind the requested ones.
    // The four empty values are position, INFO, ZUSATZ and price.
    QVERIFY(header.size() == 1 && header[0].startsWith("||||Pumpe|Pumpe|"));
}

void TCatalogueSelectTest::SearchesParts_data()
{
    QTest::addColumn<QString>("values");  // assembly, number, text, price
    QTest::addColumn<QString>("onlyIn");
    QTest::addColumn<bool>("excludeHeaders");
    QTest::addColumn<QString>("found");

    QTest::newRow("by text") << "||en*|"
                             << "" << true << "PUMP|MOTOR|Engine|";
    // The header row of MOTOR itself shows up beside the position in PUMP once headers are
    // allowed.
    QTest::newRow("with headers") << "||en*|"
                                  << "" << false << "MOTOR|MOTOR|Engine| PUMP|MOTOR|Engine|";
    QTest::newRow("by text and number") << "|*2|s*|"
                                        << "" << true << "PUMP|4712|Seal|";
    QTest::newRow("by number") << "m*|471?||"
                               << "" << true << "MOTOR|4711|Screw|0.35";
    QTest::newRow("by price") << "pump|||0.3*"
                              << "" << false << "PUMP|4711|Screw|0.35";
    QTest::newRow("by text in one") << "||s*|"
                                    << "PUMP" << false << "PUMP|4711|Screw|0.35 PUMP|4712|Seal|";
    // MOTOR's own number matches the mask, yet nothing is found: a search within one assembly
    // leaves out its header even when headers are not excluded.
    QTest::newRow("by number in one") << "|*o*||"
                                      << "MOTOR" << false << "";
    QTest::newRow("all in one") << "|||"
                                << "MOTOR" << false << "MOTOR|4711|Screw|0.35 MOTOR|BEARING|Bearing|";
    // Two quotes ask for an empty text. They find 4714, which gets a German text but no English
    // one, whereas an empty mask sets no condition.
    QTest::newRow("without a text") << "||''|"
                                    << "" << true << "BEARING|4714||";
}

void TCatalogueSelectTest::SearchesParts()
{
    QFETCH(QString, values);
    QFETCH(QString, onlyIn);
    QFETCH(bool, excludeHeaders);
    TTestCatalogue catalogue;
    catalogue.AddMaterial("4714", "Stift", "");
    catalogue.AddPart("BEARING", "4714");
    // Values are matched to fields by place, so the four fields below have to be added in the
    // order assembly, number, text, price.
    TPartSearch search = {{}, values.split(u'|'), {"EUR", "DE"}};
    search.fields.Add({.key = "KATALOG.K_VARI"});
    search.fields.Add({.key = "MAT.M_MATNR"});
    search.fields.Add({.key = "MAT.M_TEXTNR", .language = "EN", .isMultiLanguage = true});
    search.fields.Add({.key = "PREISE.P_PREIS"});

    TDovRelSqlSelect select;
    const auto assembly = onlyIn.isEmpty() ? std::nullopt : std::optional<TAssemblyKey>({onlyIn, "A"});
    const QStringList names = select.BuildPartSearchSelect(catalogue.dbs, search, excludeHeaders, assembly);
    // The builder returns the column names in the order of the fields, which lets a caller label
    // the result.
    QCOMPARE(names.join(u' '), "K_VARI M_MATNR M_TEXTNR P_PREIS");
    QTEST(Run(catalogue.dbs, select).join(u' '), "found");
}

void TCatalogueSelectTest::SearchesTexts()
{
    TTestCatalogue catalogue;
    TStuecklistenFelder fields;
    fields.Add({.key = "STRUKT.S_TEXT"});
    fields.Add({.key = "MAT.M_TEXTNR"});
    TDovRelSqlSelect select;
    // The mask "*" on S_TEXT must neither widen nor narrow the result. Only pump* decides, in any
    // letter case.
    select.AddTextConditions(fields, {"*", "pump*"}, "DE");
    select.selectList.AddField(SPRACHE, SPRACHE::S_BENENN);
    QCOMPARE(Run(catalogue.dbs, select), QStringList{"Pumpe"});
}

void TCatalogueSelectTest::FindsLinksThatNothingOpens()
{
    TTestDatabase database;
    // Care is opened by the link of 0, while nothing opens 0 or Lost.
    for (const auto& [node, opens] : TArvKey{{"0", "Care"}, {"Care", ""}, {"Lost", ""}})
        database.dbs.InsertRecord(DOKULINK,
                                  MakeRecord({{DOKULINK::D_KNOTEN, node}, {DOKULINK::D_VKNOTEN, opens}}));
    TStuecklistenFelder fields;
    fields.Add({.key = "DOKULINK.D_KNOTEN"});
    TDovRelSqlSelect select;
    // D_VKNOTEN is added to the one requested field.
    QCOMPARE(select.BuildUnreferencedDocumentLinkSelect(fields), (QStringList{"D_KNOTEN", "D_VKNOTEN"}));
    // The second value comes from a link that would open the node, not from the node's own row. 0
    // itself stores Care there, yet its row reads "0|" because no such link exists.
    QCOMPARE(Run(database.dbs, select), (QStringList{"0|", "Lost|"}));
    // The same object is built a second time, so nothing of the first select may remain. The
    // orphan search also leaves out 0, although nothing opens it.
    select.BuildOrphanDocumentLinkSelect(fields);
    QCOMPARE(Run(database.dbs, select), QStringList{"Lost|"});
}

ORVANE_TEST(TCatalogueSelectTest)
#include "catalogue_select_test.moc"
