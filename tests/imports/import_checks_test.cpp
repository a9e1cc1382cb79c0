/*
 * Checks what stands between a spreadsheet and the import: which fields are offered for the
 * columns, how a column mapping is stored and checked, how prices are read, and how actions and
 * the import rate are told. Most tests are tables, with a _data method that fills the rows and a
 * method of the same name that runs once for each. A price is first judged alone by
 * CheckPriceFormat; where one price can be read in two ways, TPriceNotation collects the whole
 * list and then settles it. The expected findings are the German texts shown to the user.
 */
#include "imports/import_checks.h"

#include "configuration/built_in_tables.h"
#include "imports/import_rate.h"
#include "support/test_database.h"
#include "support/test_runner.h"

namespace {

// Builds one column of a mapping; the one language applies to all its targets.
TExcelUmsetzFeld Column(const QStringList& systemFields, const QStringList& targets = {},
                        const QString& language = {})
{
    TExcelUmsetzFeld column;
    column.SystemFelder = systemFields;
    for (const QString& target : targets)
        column.AddTarget(target, language);
    return column;
}

QStringList NamesOf(const std::vector<AnzRec>& fields)
{
    QStringList names;
    for (const AnzRec& field : fields)
        names += field.name;
    return names;
}

}  // namespace

class TImportChecksTest : public QObject
{
    Q_OBJECT

private slots:
    void EachImportOffersItsFields()
    {
        using enum TImportKind;
        QCOMPARE(NamesOf(GetOfferedSystemFields(ImportKinds(Prices), 31)),
                 QStringList({"", "MaterialNr", "MaterialVer", "Preis BestNr", "Aktion beim Import",
                              "Preis WKZ", "Preis Preis", "Preis LKZ"}));
        // With 30 the list stops one field earlier than with 31, which adds "Preis LKZ".
        QCOMPARE(NamesOf(GetOfferedSystemFields(ImportKinds(Prices), 30)).last(), "Preis Preis");
        // Two rows of the table have this name, and both fit.
        QCOMPARE(NamesOf(GetOfferedSystemFields(ImportKinds(Materials, DrawingPool), 41)).count("SprachKrzl"),
                 1);
        QCOMPARE(GetOfferedSystemFields(ImportKinds(Enumerations, EnumerationsOfFields), 41).size(), 10u);
    }

    void AMappingComesBackFromTheConfiguration()
    {
        TTestDatabase database;
        TExcelUmsetzListe mapping;
        mapping.Add(Column({"MaterialNr"}));
        // An empty column between others must keep its place, as the position ties an entry to its
        // column. The empty one added at the end is not loaded again, so four columns come back as
        // three.
        mapping.Add({});
        mapping.Add(Column({"Bezeichnung", "BezfremdEN", "Preis Preis"}, {" MAT.M_FREE ", " "}, "DE"));
        mapping.GetColumn(2).PropertyName = "Farbe";
        mapping.Add({});
        mapping.SaveToConfig(database.config, "TEST\\Felder");

        TExcelUmsetzListe loaded;
        loaded.LoadFromConfig(database.config, "TEST\\Felder");
        QCOMPARE(loaded.Count(), 3);
        QVERIFY(loaded.GetColumn(1).IsEmpty());
        const TExcelUmsetzFeld& last = loaded.GetColumn(2);
        // "Bezeichnung" and "BezfremdEN" do not come back as system fields but as targets on
        // MAT.M_TEXTNR, the second with the language EN from its name.
        QCOMPARE(last.SystemFelder, QStringList("Preis Preis"));
        QCOMPARE(last.PropertyName, "Farbe");
        QStringList targets;
        for (int i = 0; i < last.TargetCount(); ++i)
            targets += last.GetTarget(i) + u'/' + last.GetTargetLanguage(i);
        // The spaces around the first target are gone, and the blank target was dropped.
        QCOMPARE(targets, QStringList({"MAT.M_FREE/DE", "MAT.M_TEXTNR/", "MAT.M_TEXTNR/EN"}));
    }

    void TheCheckNamesWhatIsWrong_data()
    {
        QTest::addColumn<QList<QStringList>>("columns");  // system fields, "|", targets with their language
        QTest::addColumn<QString>("finding");
        const QStringList material = {"MaterialNr"};
        // One target may be used twice if the languages differ.
        QTest::newRow("fine") << QList<QStringList>{material,
                                                    {"|", "MAT.M_TEXTNR", "DE"},
                                                    {"|", "MAT.M_TEXTNR", "EN"}}
                              << "";
        // The missing field is MaterialNr, which the test below passes as required.
        QTest::newRow("not mapped") << QList<QStringList>{{"Preis WKZ"}} << "wurde nicht zugeordnet!";
        QTest::newRow("twice") << QList<QStringList>{material, material} << "doppelt zugeordnet";
        QTest::newRow("target twice")
            << QList<QStringList>{material, {"|", "MAT.M_TEXTNR", "DE"}, {"|", "MAT.M_TEXTNR", "DE"}}
            << "doppelt";
        QTest::newRow("not there") << QList<QStringList>{material, {"|", "MAT.NONE", ""}}
                                   << "nicht in Datenbank";
        QTest::newRow("no language") << QList<QStringList>{material, {"|", "MAT.M_TEXTNR", ""}}
                                     << "eine Sprache";
        // A column with the language of each row takes the place of a fixed language at the
        // target.
        QTest::newRow("language in the file")
            << QList<QStringList>{material, {"SprachKrzl"}, {"|", "MAT.M_TEXTNR", ""}} << "";
    }
    void TheCheckNamesWhatIsWrong()
    {
        QFETCH(QList<QStringList>, columns);
        QFETCH(QString, finding);
        const TTestDatabase database;
        TExcelUmsetzListe mapping;
        // A first entry of "|" marks a column with a target and its language; otherwise the
        // entries are system fields.
        for (const QStringList& column : columns)
            mapping.Add(column[0] == "|" ? Column({}, {column[1]}, column[2]) : Column(column));
        QStringList findings;
        QCOMPARE(CheckColumnMapping(database.config, mapping, findings, {"MaterialNr"}, "!!Preise"),
                 finding.isEmpty());
        // An empty finding is contained in any text, so the next line also checks that nothing was
        // reported.
        QVERIFY2(findings.join(u'|').contains(finding), qPrintable(findings.join(u'|')));
        QCOMPARE(findings.isEmpty(), finding.isEmpty());
    }

    // Prices are expected in German notation, with a comma and no thousands marks. A row has three
    // possible outcomes: the price is rewritten, it stays as typed because it is no plain amount,
    // or it is replaced by "!!Zahlenformat?" and reported.
    void PricesAreRewrittenOrReported_data()
    {
        QTest::addColumn<QString>("price");
        QTest::addColumn<QString>("stored");
        QTest::addColumn<bool>("isReported");
        QTest::newRow("point") << "12.5"
                               << "12,50" << false;
        // A whole number gets no cents added, unlike one that ends in a dash, such as "67,-".
        QTest::newRow("whole") << "1284"
                               << "1284" << false;
        QTest::newRow("letters") << "auf Anfrage"
                                 << "auf Anfrage" << false;
        // With two different marks the last one is the decimal mark: "1.284,5" and "1,284.5" are
        // the same price.
        for (const QString& typed : QStringList{"1.284,5", "1,284.5", "1.284,50 €"})
            QTest::newRow(qPrintable("two marks, as in " + typed)) << typed << "1284,50" << false;
        // A mark that occurs twice can only separate thousands, and groups of two digits as in
        // "12,84,500" are accepted. The dash stands for the cents and so brings ",00".
        for (const QString& typed : QStringList{"1.284.500", "1,284,500 €", "12,84,500", "12,84,500.-"})
            QTest::newRow(qPrintable("millions, as in " + typed))
                << typed << (typed.endsWith(u'-') ? "1284500,00" : "1284500") << false;
        // None of these can be a decimal mark, so the comma that follows is the only one.
        for (const QString& mark : QStringList{" ", "\u00A0", "\u202F", "?", "'", "’", "´", "`", "‘", "′"})
            QTest::newRow(qPrintable("thousands by " + mark)) << "1" + mark + "284,5"
                                                              << "1284,50" << false;
        for (const QString& typed :
             QStringList{"67.1 €", "€67.1", "EUR 67,10", "67.10\u00A0EUR", "eur 67.1", "67,10 Euro"})
            QTest::newRow(qPrintable("currency, as in " + typed)) << typed << "67,10" << false;
        for (const QString& typed :
             QStringList{"67,-", "67.--", "67,– €", "67.−", "67:-", "'67,-", "６７.-", "67 ,- €"})
            QTest::newRow(qPrintable("no cents, as in " + typed)) << typed << "67,00" << false;
        for (const QString& typed :
             QStringList{"1.284.-", "1,284.-", "1'284.-", "1.284,-", "1 284:-", "1 284 ,-"})
            QTest::newRow(qPrintable("thousands without cents, as in " + typed))
                << typed << "1284,00" << false;
        // A dash in front of a bare decimal mark stands for a missing whole amount and is no minus
        // sign: "-.90" is 0,90, but "-0.90" in the next row stays negative.
        for (const QString& typed : QStringList{"-.90", "–.90", "—.90", "--.90", "-,90 €", "EUR -.90",
                                                "EUR–.90", "-.90 *", ".90", ".90 EUR", "EUR .90", "€.90"})
            QTest::newRow(qPrintable("only cents, as in " + typed)) << typed << "0,90" << false;
        QTest::newRow("negative") << "-0.90"
                                  << "-0,90" << false;
        QTest::newRow("dash behind a number") << "12-.90"
                                              << "12-.90" << false;
        // Small raised digits right behind the decimal mark are the cents, so "67,¹⁰" is 67,10,
        // but behind complete cents they are a footnote and are dropped.
        for (const QString& typed :
             QStringList{"67.10 *", "67.10¹", "67,10 1)", "67.10†", "67,10 € *)", "67,10¹²", "67,¹⁰",
                         "67,10* €", "67,10¹ €", "67,10 1) €", "67,10 €¹²", "67,10¹,²", "67,10 € ¹ ²",
                         "67,10 1), 2)", "67,10 a)", "¹67,10", "*) 67,10", "EUR¹ 67,10", "67,¹⁰ €²"})
            QTest::newRow(qPrintable("footnote, as in " + typed)) << typed << "67,10" << false;
        for (const QString& typed : QStringList{"67¹", "67* €", "67 €¹,²", "67 ¹⁾", "67 12)"})
            QTest::newRow(qPrintable("whole with a footnote: " + typed)) << typed << "67" << false;
        // Here the extra digits or signs could belong to the amount: "67¹⁰" may mean 67,10 or a
        // footnote 10, and "5*67,10" is a product. Such prices stay untouched.
        for (const QString& typed :
             QStringList{"67¹⁰", "67 €¹⁰", "1.267¹⁰", "67,1⁰", "67,¹", "67,¹⁰¹", "67,101)", "P 10 *",
                         "5*67,10", "5 * 67,10", "67,10 * 5", "6¹7", "67,10 (10)", "67,10/m²", "67½"})
            QTest::newRow(qPrintable("no footnote: " + typed)) << typed << typed << false;
        QTest::newRow("currency and thousands") << "1'284.50 €"
                                                << "1284,50" << false;
        // These look like amounts but cannot be trusted: the currency is not the EUR of the
        // record, or a group has two digits where three are needed.
        for (const QString& typed : QStringList{"$67.10", "67.10 GBP", "Fr. 67.10", "1.28,50", "1.28.500"})
            QTest::newRow(qPrintable("doubtful: " + typed)) << typed << "!!Zahlenformat?" << true;
        // Without a recognisable amount there is nothing to doubt, so the text stays and no
        // message is written.
        for (const QString& typed : QStringList{"P 10", "ab 67.10", "67.10 €/m", "€"})
            QTest::newRow(qPrintable("no amount: " + typed)) << typed << typed << false;
        // A zero price is replaced by the text that the test gives for its country, "ask".
        QTest::newRow("zero") << "0,00"
                              << "ask" << false;
        QTest::newRow("too long") << "99999999999"
                                  << "99999999999" << false;
    }
    void PricesAreRewrittenOrReported()
    {
        QFETCH(QString, price);
        QFETCH(QString, stored);
        QFETCH(bool, isReported);
        TLandCodeRecs countries;
        countries.AddSimple("DE", "EUR", true, "DE", "ask");
        TArvRecord record =
            MakeRecord({{PREISE::P_MATNR, "4711"}, {PREISE::P_WKZ, "EUR"}, {PREISE::P_PREIS, price}});
        // Only a doubtful price may add a message; a rewritten one changes silently.
        QStringList messages;
        CheckPriceFormat("DE", record, countries, &messages, true, QLocale(QLocale::German));
        QCOMPARE(record.GetValue(PREISE::P_PREIS), stored);
        QCOMPARE(messages.size(), isReported ? 1 : 0);
    }

    // As they stand beside the prices of their country
    void CurrencySignsAreKnown_data()
    {
        QTest::addColumn<QString>("currency");
        QTest::addColumn<QStringList>("prices");
        const auto add = [](const char* currency, const QStringList& prices) {
            QTest::newRow(currency) << currency << prices;
        };
        // The sign is read together with the currency of the record. "Rs." therefore fits both INR
        // and PKR, and "kr" both SEK and NOK.
        add("EUR", {"67,10 euros", "67,10 ευρώ"});
        add("SEK", {"67,10 kr", "67,10 Kr.", "kr. 67,10"});
        add("NOK", {"Kr 67,10", "kr. 67,10"});
        add("PLN", {"67,10 zł", "67,10zl"});
        add("CZK", {"67,10 Kč", "67,10 Kc", "67,10 kè"});
        add("RUB", {"67,10 ₽", "67,10 руб.", "67,10 р.", "67,10 ðóá."});
        add("INR", {"₹67.10", "Rs. 67.10"});
        add("PKR", {"Rs. 67.10"});
        add("CNY", {"¥67.10", "￥67.10", "67.10元", "RMB 67.10", "£¤67.10", "67.10Ôª"});
    }
    void CurrencySignsAreKnown()
    {
        QFETCH(QString, currency);
        QFETCH(QStringList, prices);
        for (const QString& price : prices) {
            TArvRecord record = MakeRecord({{PREISE::P_WKZ, currency}, {PREISE::P_PREIS, price}});
            // No country and no list for messages are given, and the C locale writes a point, so
            // each price must become 67.10.
            CheckPriceFormat({}, record, {}, nullptr, false, QLocale::c());
            QVERIFY2(record.GetValue(PREISE::P_PREIS) == "67.10", qPrintable(price));
        }
    }

    // The other prices tell what the mark or sign of the first one means.
    void MarksAndSignsFollowTheList_data()
    {
        QTest::addColumn<QString>("currency");
        QTest::addColumn<QStringList>("prices");
        QTest::addColumn<QString>("first");
        QTest::addColumn<bool>("isInDoubt");
        const auto add = [](const char* name, const QStringList& prices, const QString& first,
                            bool isInDoubt = false, const char* currency = "EUR") {
            QTest::newRow(name) << currency << prices << first << isInDoubt;
        };
        // One mark before three digits is either thousands or decimals. With no other price to
        // compare, 1.335 stays as it is and the doubt is described.
        add("alone", {"1.335"}, "1.335", true);
        // The comma of 586,25 is a decimal mark, so the point in 1.335 separates thousands.
        add("other decimals", {"1.335", "586,25"}, "1335");
        add("millions", {"1.335", "586", "1.335.000"}, "1335");
        // The dash stands for the cents, so the point before 586 separates thousands.
        add("no cents", {"1.335", "1.586.-"}, "1335");
        // JPY has no cents, so the comma is taken for thousands, unless another price has decimals
        // behind the same mark, as in the next row.
        add("a currency without cents", {"1,335", "586"}, "1335", false, "JPY");
        add("cents where the currency has none", {"1,335", "586,00"}, "1,335", true, "JPY");
        // 0.125 cannot be thousands, which proves that the point is a decimal mark and that three
        // decimals are usual in this list.
        add("three decimals", {"1.335", "0.125"}, "1.335");
        add("any number of them", {"1.335", "2.5"}, "1.335");
        // Here the point is a decimal mark, but always with two digits behind it, so three digits
        // fit neither reading.
        add("other thousands", {"1.335", "1,586.25"}, "1.335", true);
        add("cents with the same mark", {"1.335", "586.25"}, "1.335", true);
        add("two programs", {"1.335", "1 586,25"}, "1.335", true);
        add("a number typed by hand", {"1.335", "1 586"}, "1.335", true);
        // An unreadable sign behind every amount is taken for the currency and dropped. A text
        // such as "a.A." has no amount and does not count against it.
        for (const QString& sign : QStringList{"?", "Û", "‚Ç¨", "¤", "\uFFFD"})
            add(qPrintable("all with " + sign), {"1.335 " + sign, "586,25 " + sign, "a.A."}, "1335");
        // Another price has the real currency sign, so the question mark may be meant as one and
        // stays.
        add("perhaps a doubt", {"586,25 ?", "1.335,00 €"}, "586,25 ?");
        // Neither a fraction nor a unit is a currency sign, even if it stands behind every price.
        add("fractions", {"67 ½", "68 ½"}, "67 ½");
        add("pieces", {"10 шт", "5 шт"}, "10 шт");
    }
    void MarksAndSignsFollowTheList()
    {
        QFETCH(QString, currency);
        QFETCH(QStringList, prices);
        QFETCH(bool, isInDoubt);
        TPriceNotation notation;
        const auto recordOf = [&](const QString& price) {
            return MakeRecord({{PREISE::P_WKZ, currency}, {PREISE::P_PREIS, price}});
        };
        // All prices have to be added before one is settled, as the later ones decide how the
        // first is read.
        for (const QString& price : prices)
            notation.Add(recordOf(price));
        TArvRecord first = recordOf(prices[0]);
        notation.Settle(first);
        QTEST(first.GetValue(PREISE::P_PREIS), "first");
        QCOMPARE(notation.DescribeDoubt().isEmpty(), !isInDoubt);
    }

    void ActionsAndTheRate()
    {
        QVERIFY(ParseImportAction(" update ") == TImportAction::Update);
        QVERIFY(ParseImportAction("DELETE") == TImportAction::Delete);
        // An unknown word counts as Insert; case and surrounding spaces do not matter.
        QVERIFY(ParseImportAction("remove") == TImportAction::Insert);

        TImportRate rate;
        rate.Reset(1000);
        for (int i = 0; i < 99; ++i)
            rate.CountRecord();
        // The times are milliseconds, counted from the 1000 given to Reset. With 99 records there
        // is an answer, but without a rate; 200 ms later there is no answer at all.
        QCOMPARE(rate.Tell(21'000, false), "");
        QVERIFY(!rate.Tell(21'200, false));
        for (int i = 0; i < 101; ++i)
            rate.CountRecord();
        // 99 + 101 records in 20 seconds are 200, or 600 a minute.
        QCOMPARE(rate.Tell(21'000, true), " (600.0/min)");
    }
};

ORVANE_TEST(TImportChecksTest)
#include "import_checks_test.moc"
