/*
 * Checks that the fields of the quotation database keep the lengths the catalogue needs, and that
 * the dealer's configuration takes its language from the catalogue. The tests declare both sets of
 * tables, compare them with FitsCatalogue and let FitToCatalogue adapt the quotation's side until
 * the two agree. Each test builds its own descriptions, so none depends on another.
 */
#include "configuration/built_in_tables.h"
#include "quotation/records/catalogue_lengths.h"
#include "quotation/records/quotation_database.h"
#include "quotation/records/quotation_tables.h"
#include "support/test_runner.h"

class TQuotationTablesTest : public QObject
{
    Q_OBJECT

private slots:
    void FieldsOfAKindAreEquallyLong_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<int>("length");
        for (const auto& [field, length] :
             std::initializer_list<std::pair<const char*, int>>{{"USERTAB.U_ID", 50},  // with OI_LFDNR
                                                                {"ORDERITEM.OI_LFDNR", 50},
                                                                {"ORDERTAB.O_DISPID", 24},
                                                                {"ADDRESS.A_ZIPCODE", 10},
                                                                {"ORDERITEM.OI_QUPRICE", 1},
                                                                {"KEYVALUE.T_STAMP", 8}})
            QTest::newRow(field) << field << length;
    }
    void FieldsOfAKindAreEquallyLong()
    {
        QFETCH(QString, field);
        TArvDataBaseDescription description;
        DeclareQuotationTables(description);
        QVERIFY(description.FindFieldByKey(field));
        QTEST(description.FindFieldByKey(field)->Length(), "length");
    }

    // A longer part number needs longer numbers of baskets too: they are of one kind.
    void TheDatabaseGrowsWithItsCatalogue()
    {
        TArvDataBaseDescription catalogue = DeclareBuiltInTables(41);
        TArvDataBaseDescription quotation;
        DeclareQuotationTables(quotation);
        QVERIFY(FitsCatalogue(catalogue, quotation));
        QVERIFY(FitsCatalogue(DeclareBuiltInTables(20), quotation));  // it has no prices by country

        // O_DISPID starts with 24 characters, as the rows of the first test show. A catalogue
        // whose key texts have 30 therefore does not fit until FitToCatalogue has raised the
        // quotation's fields to 30 too.
        catalogue.SetKindLength(TLengthClass::KeyText, 30);
        // A changed length class is a second difference, which fitting has to settle in the same
        // call: afterwards OI_KLFDNR must be of the class Own.
        catalogue.tables.Find(KATALOG)->fields.Find(KATALOG::K_LFDNR)->lengthClass = TLengthClass::Number;
        QVERIFY(!FitsCatalogue(catalogue, quotation));
        FitToCatalogue(catalogue, quotation);
        QVERIFY(FitsCatalogue(catalogue, quotation));
        QCOMPARE(quotation.FindField(ORDERTAB, ORDERTAB::O_DISPID)->Length(), 30);
        QCOMPARE(quotation.FindField(ORDERITEM, ORDERITEM::OI_KLFDNR)->lengthClass, TLengthClass::Own);
        // Fitting may touch lengths and classes, but the rest of a declaration has to survive it,
        // here the French caption.
        QVERIFY(!quotation.FindField(ORDERTAB, ORDERTAB::O_COMMENT)->captions.GetText("FR").isEmpty());
    }

    void TheLanguageIsThatOfTheCatalogue()
    {
        const QTemporaryDir folder;
        TArvConfig catalogue;
        catalogue.OpenProjectFile(folder.filePath("Arv.nqk"));
        TOrderArvConfig config;
        // Without a MainConfig there is no catalogue to ask, and the answer is an empty text, not
        // a default language.
        QCOMPARE(config.GetViewerLanguage(), "");
        config.MainConfig = &catalogue;
        QCOMPARE(config.GetViewerLanguage(), "DE");
    }
};

ORVANE_TEST(TQuotationTablesTest)
#include "quotation_tables_test.moc"
