/*
 * Runs the price import on small files and compares what it leaves behind: the price table, the
 * findings for the user, the lists of countries and currencies, the log and the state of the
 * connection. A typical test makes its own fixture, writes rows to a file, calls RunPriceImport
 * and reads the table back as text. Tests of cancelling, of failures and of two connections drive
 * TFormImportPreise directly, and one clicks through the wizard. Many cases are tables of rows in
 * a slot ending in _data, which the slot of the same name works through.
 */
#include "imports/prices/price_import.h"

#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "imports/prices/later_versions.h"
#include "imports/prices/price_import_wizard.h"
#include "interface/grid/string_grid.h"
#include "price_fixture.h"
#include "sql/sql_keys.h"
#include "support/full_disk.h"
#include "support/python_script.h"
#include "support/scripted_windows.h"
#include "support/select_count.h"
#include "support/test_runner.h"

#include <QComboBox>
#include <QPushButton>
#include <QStackedWidget>

// The price that the catalogue holds before an import, in the form that Prices() returns. Tests
// expect it beside the new prices when a file doesn't name 4711, and alone when an import fails.
static const QString oldPrice = "4711 A EUR 0.35 DE";

// With DE and EUR set, a finding names a part of this list by its number alone and a part of
// another list with country and currency, as in "4712 (CH CHF)".
struct TGermanPrices : TPriceFixture  // are those that the user sees
{
    TGermanPrices()
    {
        config.Write(keys::PriceCountry, QString("DE"));
        SetCurrentCurrency(config, "EUR");
    }

    // Starts from an empty report, so a test that imports several times sees the findings of the
    // last run. The file has the same name each time, so nothing of an earlier list is left beside
    // it.
    bool Import(const QString& rows, const TPriceOrigin& origin = {})
    {
        report = {};
        return RunPriceImport(form, {PriceFile(rows)}, {.origin = origin}, &report);
    }

    TPriceImportReport report;
};

// Qt Test calls the private slots one after the other. Each test builds its own fixture, so no
// price or setting passes from one test to the next, and their order doesn't matter.
class TPriceImportTest : public QObject
{
    Q_OBJECT

private slots:
    void PricesAreAddedAndChanged()
    {
        TPriceFixture fixture;
        fixture.config.Write(keys::PriceImportDeletesOld, true);  // counts only for imports by hand
        const QString log = fixture.folder.filePath("log/price.log");
        // The row of empty cells ends the list, which is why 4713 behind it is missing from the
        // expected prices. 4711 goes from 0.35 to 0.50: a single decimal gets a second one, while
        // the whole amounts 1284 and 3 stay as they are.
        const QString file = fixture.PriceFile("4711;A;EUR;0,5;DE\n4712;A;EUR;1284;DE\n4712;A;EUR;9.9;AT\n"
                                               "4712;A;CHF;3;DEUTSCH\n;;;;\n4713;A;EUR;1;DE\n");
        QVERIFY(RunPriceImport(fixture.form, {file}, {.logFileName = log}));
        QCOMPARE(fixture.Prices(), QStringList({"4711 A EUR 0.50 DE", "4712 A CHF 3 DEUTSCH",
                                                "4712 A EUR 9.90 AT", "4712 A EUR 1284 DE"}));
        // Codes that are too long stay out of the table of countries.
        TLandCodeRecs countries;
        countries.LoadFromConfig(fixture.config, landCodesKey);
        QCOMPARE(countries.Count(), 2);
        QCOMPARE(countries.GetCurrencyOfCountry("AT"), "EUR");
        // DEUTSCH is no country code, but it has a price and so can be chosen. The order is that
        // in which the file first names the countries, not that of the price table.
        QCOMPARE(fixture.config.Read(keys::PriceCountries), QStringList({"DE", "AT", "DEUTSCH"}));
        QCOMPARE(fixture.config.Read(keys::Currencies), QStringList({"EUR", "CHF"}));
        QFile content(log);
        QVERIFY(content.open(QFile::ReadOnly));
        // Without isLogUnicode the log has one byte for each character, so Latin-1 is enough to
        // find the words below. MaterialsAreFoundByTheirOrderNumbers reads the other form.
        const QString lines = QString::fromLatin1(content.readAll());
        QVERIFY(lines.contains("AT/EUR"));
        QVERIFY(lines.contains(QString(54, u'*') + "\r\n!!Import erfolgreich abgeschlossen"));
    }

    void ActionsAreCarriedOutInTheirOrder()
    {
        TPriceFixture fixture;
        fixture.MapColumns({SystemField::Material, SystemField::MaterialVersion, SystemField::Currency,
                            SystemField::Price, SystemField::Country, SystemField::Action});
        const QString longKey(30, u'7');  // is cut to 24 characters
        // Traced row by row: an update of the unknown part "new" adds nothing. The first DELETE
        // takes the old price of 4711, and the second finds none and does no harm. 4712 gets 5 and
        // is then updated to 6. The two long numbers are the same after 24 characters, so 8
        // replaces 7.
        const QString file = fixture.PriceFile("new;A;EUR;1;DE; update \n"
                                               "4711;A;EUR;2;DE;DELETE\n"
                                               "4711;A;EUR;3;DE;DELETE\n"
                                               "4712;A;EUR;4;DE;remove\n"
                                               "4712;A;EUR;5;DE\n"
                                               "4712;A;EUR;6;DE;UPDATE\n" +
                                               longKey + ";A;EUR;7;DE\n" + longKey + "8;A;EUR;8;DE\n");
        QVERIFY(RunPriceImport(fixture.form, {file}, {}));
        QCOMPARE(fixture.Prices(), QStringList({"4712 A EUR 6 DE", QString(24, u'7') + " A EUR 8 DE"}));

        // Rows that are written together are known to those behind them.
        fixture.dbs.EmptyTable(PREISE);
        QString many;
        for (int i = 0; i < 200; ++i)
            many += QString("%1;A;EUR;1;DE\n").arg(i);
        // The parts are numbered 0 to 199 and the last row deletes 7, which leaves 199. If the
        // deletion looked just at rows already in the table, it could miss a 7 that is still
        // waiting to be written.
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile(many + "7;A;EUR;1;DE;DELETE\n")}, {}));
        QCOMPARE(fixture.Prices().size(), 199);
    }

    void TooLongValuesAreCut()
    {
        TPriceFixture fixture;
        // The second version has six characters and is stored as "12345". The row is kept, and the
        // finding behind the count of prices shows the full value, so that the user can look it up
        // in his file.
        const QString file = fixture.PriceFile("4712;A;EUR;1;DE\n4712;123456;EUR;2;DE\n");
        TPriceImportReport report;
        QStringList& told = report.findings;
        QVERIFY(RunPriceImport(fixture.form, {file}, {}, &report));
        QCOMPARE(fixture.Prices(), QStringList({oldPrice, "4712 12345 EUR 2 DE", "4712 A EUR 1 DE"}));
        QVERIFY2(told.size() == 2 && told[1].contains("123456"), qPrintable(told.join(u'\n')));
    }

    // Office programs write texts in quotes, whatever the publisher's program has stored for its own files.
    void QuotesAroundCellsAreRemoved()
    {
        TPriceFixture fixture;
        fixture.config.WriteBool(keys::PriceImportTextFormat + "\\Hochkommata", false);
        // The first row loses the quotes around its cells. In the second the quote of 3/4" stands
        // at the end of a cell that doesn't begin with one, so it belongs to the number and has to
        // stay.
        const QString file =
            fixture.PriceFile("\"4711\";\"A\";\"EUR\";\"77,70\";\"DE\"\n3/4\";A;EUR;12.5;\"DE\"\n");
        QVERIFY(RunPriceImport(fixture.form, {file}, {}));
        QCOMPARE(fixture.Prices(), QStringList({"3/4\" A EUR 12.50 DE", "4711 A EUR 77.70 DE"}));
    }

    // The settings expect ";".
    void UsualSeparatorsAreFound_data()
    {
        // Each case gives the whole file, with its own titles or none, the last price expected in
        // the table and a part of the finding. An empty finding means that the user must be told
        // nothing.
        QTest::addColumn<QString>("rows");
        QTest::addColumn<QString>("lastPrice");
        QTest::addColumn<QString>("finding");
        QTest::newRow("tab") << "1\t2\t3\t4\t5\n4712\tA\tEUR\t1,50\tDE\n"
                             << "4712 A EUR 1.50 DE"
                             << "";
        // The quotes keep the comma of "1,50" inside its cell. Without them the row would have six
        // cells and the price would be 1.
        QTest::newRow("comma") << "1,2,3,4,5\n4712,A,EUR,\"1,50\",DE\n"
                               << "4712 A EUR 1.50 DE"
                               << "";
        // One ";" in a description must not win over the tabs, although the settings ask for ";".
        // The sixth column isn't mapped and is left alone.
        QTest::newRow("tab, and the usual one in a text")
            << "1\t2\t3\t4\t5\tText\n4712\tA\tEUR\t1,50\tDE\tM8; verzinkt\n"
            << "4712 A EUR 1.50 DE"
            << "";
        // Rows here end with a lone carriage return. The price expected as the last one is that of
        // the first row, so a row that was dropped as a title would show up at once.
        QTest::newRow("lines of old Macs") << "4713;A;EUR;1;DE\r4712;A;EUR;1,50;DE\r"
                                           << "4713 A EUR 1 DE"
                                           << "";
        // A line of plain text below the prices is neither read as a row nor told.
        QTest::newRow("a remark") << "1\t2\t3\t4\t5\n4712\tA\tEUR\t1,50\tDE\nohne MwSt.\n"
                                  << "4712 A EUR 1.50 DE"
                                  << "";
        // The first line holds a price instead of titles and must be read. Part 4713 comes last in
        // the table, so the check hits exactly this line.
        QTest::newRow("no titles") << "4713;A;EUR;1,50;DE\n4712;A;EUR;2;DE\n"
                                   << "4713 A EUR 1.50 DE"
                                   << "";
        // Both rows are for 4712 A, and EUR is sorted behind CHF, so the last price again comes
        // from the first line.
        QTest::newRow("no titles, two countries") << "4712;A;EUR;1,50;DE\n4712;A;CHF;2;CH\n"
                                                  << "4712 A EUR 1.50 DE"
                                                  << "";
        QTest::newRow("blanks from a web page") << "1\t2\t3\t4\t5\n4712\u00A0\tA\tEUR\t1,50\tDE\u00A0\n"
                                                << "4712 A EUR 1.50 DE"
                                                << "";
        // Each row of prices is one quoted cell here. It has to be split once more at ";", and
        // "1.500,50 €" then becomes 1500.50.
        QTest::newRow("whole rows in quotes") << "1;2;3;4;5\n\"4712;A;EUR;1.500,50 €;DE\"\n"
                                              << "4712 A EUR 1500.50 DE"
                                              << "";
        // Here the quotes of the cells were doubled when the whole row was put in quotes. They
        // have to be undone twice: first for the row, then for each cell.
        QTest::newRow("whole rows instead of cells in quotes")
            << "\"1\"\";\"\"2\"\";\"\"3\"\";\"\"4\"\";\"\"5\"\n"
               "\"4712\"\";\"\"A\"\";\"\"EUR\"\";\"\"1.500,50 €\"\";\"\"DE\"\n"
            << "4712 A EUR 1500.50 DE"
            << "";
        // The comma inside "1.500,50 €" was taken for a separator, so the row falls apart into
        // "4712;A;EUR;1.500" and "50 €;DE". Putting it together would be guessing; no price is
        // stored and the user reads about the other separator.
        QTest::newRow("cut rows") << "\"1;2;3;4;5\",\n\"4712;A;EUR;1.500\",\"50 €;DE\"\n"
                                  << oldPrice << "prices.txt mit einem anderen Trennzeichen gelesen";
        QTest::newRow("too few columns") << "1,2,3\n4712,A,EUR\n"
                                         << oldPrice << "prices.txt hat zu wenige Spalten";
    }
    void UsualSeparatorsAreFound()
    {
        QFETCH(QString, rows);
        QFETCH(QString, finding);
        TPriceFixture fixture;
        const QString file = fixture.folder.filePath("prices.txt");
        WriteTextToFile(file, rows.toUtf8());
        TPriceImportReport report;
        QStringList& findings = report.findings;
        const bool isDone = RunPriceImport(fixture.form, {file}, {}, &report);
        QTEST(fixture.Prices().last(), "lastPrice");
        // Parts 4712 and 4713 are sorted behind 4711, so the last price differs from the old one
        // as soon as anything was stored. Success has to mean just that.
        QCOMPARE(isDone, fixture.Prices().last() != oldPrice);
        QCOMPARE(findings.size(), finding.isEmpty() ? 0 : 2);
        // With no findings, value(1) is an empty text, and an empty text contains an empty
        // finding. So this line also holds for the cases that expect silence.
        QVERIFY(findings.value(1).contains(finding));
    }

    // "1,250.00" without quotes between commas would be one euro.
    void NumbersThatCommasCutAreLeftOut()
    {
        TPriceFixture fixture;
        fixture.MapColumns(
            {SystemField::Country, SystemField::Material, SystemField::Currency, SystemField::Price});
        const QString file = fixture.folder.filePath("prices.csv");
        // The titles have five cells. The first row has six, because "1,250.00" was cut into 1 and
        // 250.00, and is left out. The other two have five, so their prices 2 and 3.50 count, and
        // 100 and 5 are the stock.
        WriteTextToFile(file, "Country,Part,Currency,Price,Stock\nDE,4711,EUR,1,250.00,3\nDE,4712,EUR,2,100\n"
                              "DE,4713,EUR,3.50,5\n");
        TPriceImportReport report;
        QVERIFY(RunPriceImport(fixture.form, {file}, {}, &report));
        // No version is mapped, so the prices are also stored with an empty version. The filter
        // keeps those of version A, which the catalogue has.
        QCOMPARE(fixture.Prices().filter(" A "),
                 QStringList({oldPrice, "4712 A EUR 2 DE", "4713 A EUR 3.50 DE"}));
        QVERIFY2(report.findings.filter("Spalte 4, Zeile 2").size() == 1,
                 qPrintable(report.findings.join(u'|')));
    }

    void NumbersNeedOnlyLookLikeThoseOfTheCatalogue()
    {
        TPriceFixture fixture;
        // The second number is written with an ordinary hyphen and the third with a dash. The file
        // writes the second with a no-break space and a no-break hyphen and must hit it all the
        // same.
        for (const QString& number : QStringList{"009301", "9 1-A", "9 2–A", "93.50"})
            fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, "01"}}));
        // Lost zeros are found again (9301 is 009301, 93.5 is 93.50, version 1 is 01), and raised
        // digits and a star count as footnotes (4712¹, "4713 *", "A ²"). 9,3E+11 has lost digits
        // that nobody can restore, so it is told instead of matched.
        const QString file = fixture.PriceFile("9\u00A01\u2011A;01;EUR;1;DE\n9 2–A;1;EUR;2;DE\n"
                                               "9301;1;EUR;3;DE\n93.5;1;EUR;4;DE\n9,3E+11;1;EUR;5;DE\n"
                                               "4712;A;EUR;8;AT\n4712¹;A;EUR;6;DE\n4713 *;A ²;EUR;7;DE\n");
        TPriceImportReport report;
        QStringList& findings = report.findings;
        QVERIFY(RunPriceImport(fixture.form, {file}, {}, &report));
        for (const QString& price :
             QStringList{"009301 01 EUR 3 DE", "9 1-A 01 EUR 1 DE", "9 2–A 01 EUR 2 DE", "93.50 01 EUR 4 DE",
                         "4712 A EUR 6 DE", "4713 A EUR 7 DE"})
            QVERIFY2(fixture.Prices().contains(price), qPrintable(price));
        QVERIFY(findings.join(u'\n').contains("9,3E+11"));
    }

    void SpreadsheetsCutNumbersAndVersions_data()
    {
        // A part is written as "number version", and what follows the first blank is the version.
        // The prices expected are the whole table, because the test empties it before the import.
        QTest::addColumn<QStringList>("parts");
        QTest::addColumn<QString>("rows");
        QTest::addColumn<QStringList>("prices");
        const QString part = "00123456 01";
        const QString price = "00123456 01 EUR 1 DE";
        const auto add = [](const char* name, const QStringList& parts, const QString& rows,
                            const QStringList& prices) { QTest::newRow(name) << parts << rows << prices; };
        // 123456 isn't in the catalogue, but 00123456 is, so the zeros are put back in number and
        // version. 00999999 fits no part and stays as the file has it.
        add("another number is whole", {part}, "123456;1;EUR;1;DE\n00999999;01;EUR;2;DE\n",
            {price, "00999999 01 EUR 2 DE"});
        // A list that has 00123456 as well as 123456 means two parts. Filling up the second would
        // overwrite the price 1 of the first with 2.
        add("the part stands there with its zeros, too", {part}, "00123456;01;EUR;1;DE\n123456;01;EUR;2;DE\n",
            {price, "123456 01 EUR 2 DE"});
        // The same pair in two countries is no contradiction: DE and CH come from different
        // programs in one file, so the CHF row is filled up to 00123456 01.
        add("only the rows of another country have them", {part}, "00123456;01;EUR;1;DE\n123456;1;CHF;2;CH\n",
            {"00123456 01 CHF 2 CH", price});
        // A number that the catalogue knows exactly as written is taken as it is, even if one with
        // more zeros exists.
        add("the catalogue has both", {part, "123456 01"}, "123456;1;EUR;1;DE\n", {"123456 01 EUR 1 DE"});
        add("decimals", {part}, "123456.0;1.0;EUR;1;DE\n", {price});
        // 0815 and 0815* stand side by side, as do the versions A and A*, so the star makes a
        // difference here and isn't cut off. The price without a version also goes to 0815 A in
        // DE, while A in AT has its own price 2.
        add("the same number with a mark", {"0815 A"},
            "0815;;EUR;1;DE\n0815*;;EUR;9;DE\n0815;A;EUR;2;AT\n0815;A*;EUR;9;AT\n",
            {"0815  EUR 1 DE", "0815 A EUR 2 AT", "0815 A EUR 1 DE", "0815 A* EUR 9 AT", "0815*  EUR 9 DE"});
        const QStringList series = {"9250.1 A", "9250.10 A", "9251 1.1", "9251 1.10"};
        // "9250,1" may be 9250.1 or a 9250.10 that has lost its zero. With both in the catalogue
        // the row can't be assigned, so number and version stay as written.
        add("amounts that may be two", series, "9250,1;A;EUR;1;DE\n9251;1,1;EUR;2;DE\n",
            {"9250,1 A EUR 1 DE", "9251 1,1 EUR 2 DE"});
        // Here the list has 9250,1 and 9250,10, so it has kept its zeros and each row finds its
        // own part. The same holds for versions 1,1 and 1,10.
        add("amounts beside those with their zeros", series,
            "9250,1;A;EUR;1;DE\n9250,10;A;EUR;2;DE\n9251;1,1;EUR;3;DE\n9251;1,10;EUR;4;DE\n",
            {"9250.1 A EUR 1 DE", "9250.10 A EUR 2 DE", "9251 1.1 EUR 3 DE", "9251 1.10 EUR 4 DE"});
        // In contrast to the case with the same version, 0815* comes with version B alone, and the
        // catalogue has 0815 B. So the star is a footnote and is dropped.
        add("a footnote at one version", {"0815 A", "0815 B"}, "0815;A;EUR;1;DE\n0815*;B;EUR;2;DE\n",
            {"0815 A EUR 1 DE", "0815 B EUR 2 DE"});
        // 0815-07* is a part of its own, so its star must survive while the raised digits behind
        // both numbers go. The dot, or no mark at all, stands for the hyphen.
        add("other marks, and an exchange part", {"0815-07 A", "0815-07* A"},
            "0815.07²;A;EUR;1;DE\n081507*¹;A;EUR;2;DE\n", {"0815-07 A EUR 1 DE", "0815-07* A EUR 2 DE"});
        add("the user's decimal mark", {"9250.35 2.1"}, "9250,35;2,1;EUR;1;DE\n", {"9250.35 2.1 EUR 1 DE"});
        // 647001 has just one part with these digits and no letter, 647.001. The parts with /A and
        // /B must not make it ambiguous.
        add("dots that a spreadsheet takes for thousands", {"647.001 A", "647.001/A A", "647.001/B A"},
            "647001;A;EUR;1;DE\n647.001/A;A;EUR;2;DE\n", {"647.001 A EUR 1 DE", "647.001/A A EUR 2 DE"});
        add("another program's marks and letters", {"1K0-615-301-a 01"}, "1K0615301A;01;EUR;1;DE\n",
            {"1K0-615-301-a 01 EUR 1 DE"});
        // Without its marks 471112 fits both 4711-12 and 47-1112. Either choice could price the
        // wrong part, so the number is stored as it stands.
        add("two numbers with the same letters and digits", {"4711-12 01", "47-1112 01"},
            "471112;01;EUR;1;DE\n", {"471112 01 EUR 1 DE"});
        // The digits agree (12-27 and 122-7 are both 1227), but both sides have marks and these
        // stand in different places. Comparing digits alone would mix up different parts.
        add("marks in other places", {"122-7 01", "100-10 01", "4110.12 01"},
            "12-27;01;EUR;1;DE\n1001-0;01;EUR;2;DE\n4110.1.2;01;EUR;3;DE\n",
            {"1001-0 01 EUR 2 DE", "12-27 01 EUR 1 DE", "4110.1.2 01 EUR 3 DE"});
        // Nothing is left of "-" once the marks are gone, and nothing must not match a part. M6
        // must not be drawn to M8 either, just because the catalogue has no other.
        add("one short number", {"M8 01"}, "M6;01;EUR;1;DE\n-;01;EUR;2;DE\n",
            {"- 01 EUR 2 DE", "M6 01 EUR 1 DE"});
        // Version 1.10 comes after 1.9 and isn't 1.1, so a zero at the end of a version isn't
        // dropped when the file shows it.
        add("a version with another zero", {"9250 1.1"}, "9250;1.10;EUR;1;DE\n", {"9250 1.10 EUR 1 DE"});
        add("apostrophes", {part}, "'00123456;'01;EUR;1;DE\n", {price});
        // How many zeros a version gets depends on the part it belongs to: 1 becomes 01 for
        // 00123456 and 001 for 00901.
        add("versions of two widths", {part, "00901 001"}, "123456;1;EUR;1;DE\n901;1;EUR;2;DE\n",
            {price, "00901 001 EUR 2 DE"});
        // The number is clear and gets its zeros, but version 1 may be 01 or 1.0. So just the
        // version stays as written.
        add("two versions that it may be", {part, "00123456 1.0"}, "123456;1;EUR;1;DE\n",
            {"00123456 1 EUR 1 DE"});
        add("zeros that the catalogue doesn't have", {"123456 1"}, "00123456;01;EUR;1;DE\n",
            {"123456 1 EUR 1 DE"});
        // The catalogue has 0815 with an empty version, so an empty version in the list names this
        // very part. The price must not spread to 0815 A.
        add("no version, as the part", {"0815 ", "0815 A"}, "0815;;EUR;1;DE\n", {"0815  EUR 1 DE"});
        // Here no part has an empty version, so the price 1 stands for the versions that the list
        // doesn't name: 01 and 03 get it, and 02 keeps its own price 2.
        add("no version, of three", {part, "00123456 02", "00123456 03"},
            "123456;2;EUR;2;DE\n123456;;EUR;1;DE\n",
            {"00123456  EUR 1 DE", price, "00123456 02 EUR 2 DE", "00123456 03 EUR 1 DE"});
    }
    void SpreadsheetsCutNumbersAndVersions()
    {
        QFETCH(QStringList, parts);
        QFETCH(QString, rows);
        TPriceFixture fixture;
        // For "0815 " the second section is empty, which gives a part without a version.
        for (const QString& part : parts)
            fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, part.section(u' ', 0, 0)},
                                                      {MAT::M_VER, part.section(u' ', 1)}}));
        fixture.dbs.EmptyTable(PREISE);
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile(rows)}, {}));
        QTEST(fixture.Prices(), "prices");
    }

    // Its star looks like a footnote when a correction names it alone.
    void PartsKeepTheirPriceBesideTheirExchangeParts()
    {
        // The first list prices 4712 at 9 and 4712* at 5. The second names 4712* alone at 4, and
        // this must not land on 4712. The exchange part was priced before, so its star counts even
        // if the catalogue doesn't have it; just the finding differs between the two rounds.
        for (const bool areBothInCatalogue : {false, true}) {
            TPriceFixture fixture;
            if (areBothInCatalogue)
                fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4712*"}, {MAT::M_VER, "A"}}));
            QVERIFY(
                RunPriceImport(fixture.form, {fixture.PriceFile("4712;A;EUR;9;DE\n4712*;A;EUR;5;DE\n")}, {}));
            TPriceImportReport report;
            QStringList& told = report.findings;
            QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("4712*;A;EUR;4;DE\n")}, {}, &report));
            QCOMPARE(fixture.Prices(), QStringList({oldPrice, "4712 A EUR 9 DE", "4712* A EUR 4 DE"}));
            const QString expected =
                areBothInCatalogue ? QString("bisherigen Preis (1): 4712 A.") : QString("Keines dieser");
            QVERIFY2(told.join(u'|').contains(expected), qPrintable(told.join(u'|')));
        }
    }

    void PartsOfAnUpdateAreFoundWithoutTheirZeros()
    {
        TPriceFixture fixture;
        TTestDatabase update;
        // The part exists in the attached update alone, not in the catalogue itself. The row
        // "12346;1" can get its zeros back only if the search covers both.
        update.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "0012346"}, {MAT::M_VER, "01"}}));
        fixture.config.Write(keys::UpdateIsNew, false);
        QVERIFY(fixture.dbs.AttachUpdateDataBase(&update.config));
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("12346;1;EUR;1;DE\n")}, {}));
        QVERIFY(fixture.Prices().contains("0012346 01 EUR 1 DE"));
        // "update" is declared after "fixture" and so is destroyed first. Detaching it here keeps
        // the fixture's session from outliving a database that is still attached.
        fixture.dbs.AttachUpdateDataBase(nullptr);
    }

    // A list may name parts that the catalogue is yet to get, each time in another way.
    void NewPartsTakeTheLastPrice()
    {
        TPriceFixture fixture;
        QVERIFY(RunPriceImport(
            fixture.form,
            {fixture.PriceFile("0012346;;EUR;1;DE\n1K0 815 300;;EUR;1;DE\n93-50-11;;EUR;1;DE\n")}, {}));
        QVERIFY(RunPriceImport(
            fixture.form, {fixture.PriceFile("12346;;EUR;2;DE\n1K0815300;;EUR;2;DE\n0012346;;CHF;2;CH\n")},
            {}));
        fixture.dbs.ImportMode = true;  // keeps stamps
        // This is the part of 93-50-11 in yet another spelling. Its price 2 has a very early
        // stamp, so the price 1 from the first file is the later one, and 935011 B is expected to
        // get 1.
        fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "93 50 11"},
                                                     {PREISE::P_MVER, ""},
                                                     {PREISE::P_WKZ, "EUR"},
                                                     {PREISE::P_IDKEY, "DE"},
                                                     {PREISE::P_PREIS, "2"},
                                                     {PREISE::T_STAMP, "00010000"}}));
        fixture.dbs.ImportMode = false;
        // The parts arrive after their prices. 0012346 and 12346 were priced at 1 and then 2 in
        // EUR, so the later 2 has to win although the other spelling fits exactly.
        for (const QString& number : QStringList{"0012346", "1K0 815 300", "935011"})
            fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, number}, {MAT::M_VER, "B"}}));
        GivePricesToNewParts(fixture.dbs);
        GivePricesToLaterVersions(fixture.dbs);
        // The prices stored under the spellings of the lists have no version and stay in the
        // table. The filter shows just what the new parts were given.
        QCOMPARE(fixture.Prices().filter(" B "),
                 QStringList({"0012346 B CHF 2 CH", "0012346 B EUR 2 DE", "1K0 815 300 B EUR 2 DE",
                              "935011 B EUR 1 DE"}));
    }

    void VersionsThatOnlyColleaguesHaveTakeThePrice()
    {
        TPriceFixture fixture;
        // B and C get prices but no record in MAT, as if another user's catalogue had them. The
        // price without a version must reach B through the price table, and C keeps the 3 that the
        // same file names for it.
        for (const QString& version : QStringList{"B", "C"})
            fixture.dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "4711"},
                                                         {PREISE::P_MVER, version},
                                                         {PREISE::P_WKZ, "EUR"},
                                                         {PREISE::P_IDKEY, "DE"},
                                                         {PREISE::P_PREIS, "1"}}));
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("4711;;EUR;2;DE\n4711;C;EUR;3;DE\n")}, {}));
        QCOMPARE(fixture.Prices().filter("4711 "),
                 QStringList({"4711  EUR 2 DE", "4711 A EUR 2 DE", "4711 B EUR 2 DE", "4711 C EUR 3 DE"}));
    }

    // Else versions that come later would get the old price.
    void ANewerListEndsThePriceOfAllVersions()
    {
        TPriceFixture fixture;
        fixture.dbs.EmptyTable(PREISE);
        // This part really has an empty version. Its price without a version therefore belongs to
        // a part and has to outlast the second list.
        fixture.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "4713"}, {MAT::M_VER, ""}}));
        QVERIFY(RunPriceImport(fixture.form,
                               {fixture.PriceFile("4711;;EUR;1;DE\n4711;;EUR;1;AT\n4712;;EUR;1;DE\n"
                                                  "4713;;EUR;1;DE\nnew;;EUR;1;DE\n")},
                               {}));
        QVERIFY(RunPriceImport(fixture.form,
                               {fixture.PriceFile("4711;A;EUR;2;DE\n4712;A;EUR;2;DE\n4712;;EUR;3;DE\n"
                                                  "4713;A;EUR;2;DE\nnew;A;EUR;2;DE\n")},
                               {}));
        // Two blanks mark an empty version. 4711 in AT stays because the new list has no AT, 4712
        // is named again without a version at 3, and 4713 is a part of its own. The prices of 4711
        // in DE and of "new" are gone, since the list now prices version A.
        QCOMPARE(fixture.Prices().filter("  "),
                 QStringList({"4711  EUR 1 AT", "4712  EUR 3 DE", "4713  EUR 1 DE"}));
    }

    // So an update that a host makes of what is new has none of them.
    void AHostWritesNoEqualPrices()
    {
        const TSelectCount selects;
        TPriceFixture fixture;
        fixture.config.SetHostMode(true);
        // The file names 4711 twice, first with the changing price and then with 0,35. So a second
        // import with another first row still asks for the same final prices: 500 parts and 4711
        // make 501.
        const auto import = [&](const QString& changed) {
            QString rows = "4711;A;EUR;" + changed + ";DE\n4711;A;EUR;0,35;DE\n";
            for (int i = 0; i < 500; ++i)
                rows += QString("P%1;A;EUR;%2,5;DE\n").arg(i).arg(i);
            return RunPriceImport(fixture.form, {fixture.PriceFile(rows)}, {.origin = {.update = "1"}});
        };
        QVERIFY(import("1"));
        const QStringList prices = fixture.Prices();
        QCOMPARE(prices.size(), 501);
        QVERIFY(prices.contains(oldPrice));  // the last row of a price counts
        // The mark "old" shows which rows are written later, because a written price gets a new
        // stamp. If 501 rows still have it after the second import, none was touched.
        fixture.dbs.ExecuteUpdate({PREISE, PREISE::T_STAMP, "old", {}});
        // Reads the counter once and drops the result, so that the next Take() counts just the
        // second import.
        selects.Take();
        QVERIFY(import("0.35"));
        const int count = selects.Take();
        // The file has 502 rows. Fewer than 30 queries means that the stored prices are compared
        // in groups; one query for each row would fail here.
        QVERIFY2(count < 30, qPrintable(QString::number(count)));
        QCOMPARE(fixture.Prices(), prices);
        QCOMPARE(fixture.dbs.ReadRecords(PREISE, {{PREISE::T_STAMP, "old"}}).Count(), 501);
    }

    void MaterialsAreFoundByTheirOrderNumbers()
    {
        TPriceFixture fixture;
        fixture.config.Write(keys::PricesByOrderNumber, true);
        fixture.MapColumns(
            {SystemField::OrderNumber, SystemField::Currency, SystemField::Price, SystemField::Country});
        // Version B gets the same order number as 4712 A, so the first row has to set a price for
        // both versions.
        fixture.dbs.InsertRecord(
            MAT, MakeRecord({{MAT::M_MATNR, "4712"}, {MAT::M_VER, "B"}, {MAT::M_BESTNR, "4712"}}));
        fixture.dbs.InsertRecord(
            MAT, MakeRecord({{MAT::M_MATNR, "4714"}, {MAT::M_VER, "A"}, {MAT::M_BESTNR, "0815"}}));
        // Order numbers are compared exactly: 0815 finds 4714, but 815 doesn't, or the price would
        // be 6 instead of 5. The row without a number brings nothing, and "none" is named in the
        // log.
        const QString file = fixture.PriceFile("4712;EUR;1;DE\nnone;EUR;2;DE\n;EUR;3;DE\n4713;EUR;4;DE\n"
                                               "0815;EUR;5;DE\n815;EUR;6;DE\n");
        const QString log = fixture.folder.filePath("price.log");
        QVERIFY(RunPriceImport(fixture.form, {file}, {.logFileName = log, .isLogUnicode = true}));
        QCOMPARE(fixture.Prices(), QStringList({oldPrice, "4712 A EUR 1 DE", "4712 B EUR 1 DE",
                                                "4713 A EUR 4 DE", "4714 A EUR 5 DE"}));
        QFile content(log);
        QVERIFY(content.open(QFile::ReadOnly));
        const QByteArray text = content.readAll();
        // The log is UTF-16 here, two bytes for each character, so the size in bytes is halved.
        QVERIFY(QString::fromUtf16(reinterpret_cast<const char16_t*>(text.constData()), text.size() / 2)
                    .contains("none wurde kein Material gefunden"));
    }

    void FilesWithoutCountries()
    {
        TPriceFixture fixture;
        fixture.config.Write(keys::PricesWithoutCountry, true);
        // The file does name a country, but with this setting it isn't stored. The expected price
        // ends with a blank where the country would be, and the list to choose from shows "XX" for
        // it.
        const QString file = fixture.PriceFile("4712;A;EUR;1;DE\n");
        QVERIFY(RunPriceImport(fixture.form, {file}, {.oldPriceFormat = true}));
        QCOMPARE(fixture.Prices(), QStringList({oldPrice, "4712 A EUR 1 "}));
        QCOMPARE(fixture.config.Read(keys::PriceCountries), QStringList("XX"));
    }

    // One that brings a single country leaves the choice of the others, as long as they have prices.
    void EarlierPriceListsCanStillBeChosen()
    {
        TPriceFixture fixture;
        // The last row has no country and is listed as XX. When the US price is deleted and a list
        // for DE alone follows, CH and XX can still be chosen, while US and USD go because no
        // price is left for them.
        QVERIFY(RunPriceImport(fixture.form,
                               {fixture.PriceFile("4711;A;EUR;1;DE\n4711;A;CHF;2;CH\n4711;A;USD;3;US\n"
                                                  "4711;A;EUR;4;\n")},
                               {}));
        fixture.dbs.DeleteRecords(PREISE, {{PREISE::P_IDKEY, "US"}});
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("4711;A;EUR;5;DE\n")}, {}));
        QCOMPARE(fixture.config.Read(keys::PriceCountries), QStringList({"DE", "CH", "XX"}));
        QCOMPARE(fixture.config.Read(keys::Currencies), QStringList({"EUR", "CHF"}));
    }

    // What was left out, or why there is nothing; the old price and the lists to choose from stay then.
    void TheUserIsToldWhatIsMissing_data()
    {
        QTest::addColumn<QString>("rows");
        QTest::addColumn<QStringList>("prices");
        QTest::addColumn<QStringList>("findings");
        const auto add = [](const char* name, const QString& rows, const QStringList& prices,
                            const QStringList& findings) {
            QTest::newRow(name) << rows << prices << findings;
        };
        const QString good = "4712;A;EUR;1;DE\n";
        const QString read = "4712 A EUR 1 DE";
        add("nothing", good + "\n\n", {oldPrice, read}, {});
        add("an empty row", good + "\n4713;A;EUR;1;DE\n", {oldPrice, read},
            {"Eingelesene Preise: 1", "prices.txt wurde nur bis Zeile 2 gelesen"});
        // Empty rows above the first price don't end the list, since many lists begin with a
        // heading and a gap.
        add("a title and an empty row above", "\n;;;;\nNr.;Ver.;WKZ;Preis;Land\n" + good, {oldPrice, read},
            {});
        add("a title above", "Ab 1.1.2027;;;;\nArtikel;Index;WKZ;Preis;LKZ\n" + good, {oldPrice, read}, {});
        add("an empty row below the titles", "\n4711;A;EUR;a.A.;DE\n" + good, {"4711 A EUR a.A. DE", read},
            {"Eingelesene Preise: 2", "0.35 → a.A."});
        // A complete row without a part number ends the list when others follow, so 4713 isn't
        // read. In the next case it is the last row, and just the missing number is told.
        add("a row without a part", good + ";A;EUR;1;DE\n4713;A;EUR;1;DE\n", {oldPrice, read},
            {"Eingelesene Preise: 1", "nur bis Zeile 2 gelesen", "Zeile: 3 Materialnummer"});
        add("a part without its number at the end", good + ";A;EUR;1;DE\n", {oldPrice, read},
            {"Eingelesene Preise: 1", "Zeile: 3 Materialnummer"});
        // An empty price must not erase the one that is there: 4711 keeps 0.35 and is named. Each
        // missing cell is told with its line and field.
        add("empty cells", "4711;A;EUR;;DE\n4711;A;;1;DE\n" + good, {oldPrice, read},
            {"Eingelesene Preise: 1", "gültigen Preis und behalten ihren bisherigen (1): 4711.",
             "Zeile: 2 Preis", "Zeile: 3 Währungskürzel"});
        // A dash, alone, doubled or with a currency sign, counts as an empty price rather than as
        // a text to store.
        add("dashes", "4711;A;EUR;-;DE\n" + good + "4713;A;EUR;– €;DE\n4713;A;EUR;--;DE\n", {oldPrice, read},
            {"Eingelesene Preise: 1", "bisherigen (1): 4711.", "Zeile: 2 Preis", "Zeile: 4 Preis",
             "Zeile: 5 Preis"});
        // Rows of sums are known by their words in several languages. They are neither stored nor
        // told, even below an empty row.
        add("a sum", good + "Summe;;EUR;1;\nRazem;;EUR;1;\n\nGesamt (netto):;;EUR;1;\n", {oldPrice, read},
            {});
        // These sums have no word that is known, but they lack a currency. They must not end the
        // list, so 4713 between them is still read.
        add("a sum that no word tells",
            good + "4712 gesamt:;;;1;\n;;;1;\nSkupaj;;;2;\n4713;A;EUR;1;DE\n;;EUR;3;\n\nSkupaj;;;5;\n",
            {oldPrice, read, "4713 A EUR 1 DE"}, {"Eingelesene Preise: 2", "Zeile: 3 Währungskürzel"});
        add("a price below zero", good + "4713;A;EUR;-2,5;DE\n", {oldPrice, read, "4713 A EUR -2.50 DE"},
            {"Eingelesene Preise: 2", "negativen Preis, der Bestellungen billiger macht (1): 4713."});
        add("another column before the country", "4712;A;EUR;1;2640\n", {oldPrice},
            {"kein Preis gelesen", "Zeile 2: „2640“ kann kein Länderkürzel"});
        // "Ulm" has the three letters of a currency code but is none. The row is left out, and the
        // good row below it is still read.
        add("a list of dealers", "1001;Ulm;Ulm;89073;DE\n" + good, {oldPrice, read},
            {"Eingelesene Preise: 1", "Zeile 2: „Ulm“ kann kein Währungskürzel"});
        for (const QString& currency : QStringList{"€", "EURO", "Euros", "eur"})
            add(qPrintable(currency), "4712;A;" + currency + ";1;DE\n", {oldPrice, read}, {});
        for (const QString& country : QStringList{"de", "D", "Deutschland", "Germany"})
            add(qPrintable(country), "4712;A;EUR;1;" + country + '\n', {oldPrice, read}, {});
        // Units of quantity are as short as country codes. "St" must be refused here, while "ST"
        // in capitals passes as a country in a later case and is told as a new list.
        for (const QString& cell : QStringList{"St", "pc", "PCE", "Pump"})
            add(qPrintable(cell + " in place of the country"), "4712;A;EUR;1;" + cell + '\n', {oldPrice},
                {"kein Preis gelesen", "Zeile 2: „" + cell + "“ kann kein Länderkürzel"});
        add("descriptions in place of the versions",
            "4711;Casing;EUR;1;DE\n4712;Pump;EUR;1;DE\n4713;Impeller;EUR;1;DE\n", {oldPrice},
            {"Erwartete Spalten", "Zeile 2: „Casing“ kann kein Versionskennzeichen"});
        // A price may be a word, and a version may look like an amount, so neither cell is wrong
        // by its form. The "A" in the column of prices has to be recognised as the value of
        // another column.
        add("prices in place of the versions", "4711;2,5;EUR;A;DE\nB7;3;EUR;A;DE\nB8;4;EUR;A;DE\n",
            {oldPrice}, {"Erwartete Spalten", "Zeile 2: „A“ steht in einer anderen Spalte"});
        add("prices in place of the numbers", "2,5;A;EUR;4711;DE\n", {oldPrice},
            {"Erwartete Spalten", "Zeile 2: „4711“ steht in einer anderen Spalte"});
        add("countries in place of the prices", "4712;76,5;EUR;DE\n4713;25,9;EUR;DE\n", {oldPrice},
            {"Erwartete Spalten", "Zeile 2: „DE“ kann kein Preis"});
        // Words in place of a price are accepted and stored as they stand, here even over the old
        // price. The change is shown as "0.35 → gratis".
        add("parts without a price beside others", "4711;A;EUR;gratis;DE\n" + good,
            {"4711 A EUR gratis DE", read}, {"Eingelesene Preise: 2", "0.35 → gratis"});
        add("a part on request alone", "4712;A;EUR;Preis auf Anfrage;DE\n",
            {oldPrice, "4712 A EUR Preis auf Anfrage DE"}, {});
        add("another country", "4712;A;EUR;1;ST\n", {oldPrice, "4712 A EUR 1 ST"},
            {"Eingelesene Preise: 1", "bisherigen Preislisten: ST EUR (1)"});
        add("two marks", "4712;A;EUR;1.284,00;DE\n", {oldPrice, "4712 A EUR 1284.00 DE"}, {});
        add("hundreds of millions", "4712;A;EUR;121.284.000,00;DE\n",
            {oldPrice, "4712 A EUR 121284000.00 DE"}, {});
        // The cells contain marks without width and signs for the writing direction. They can't be
        // seen, but left in place they would keep 4712 from being found.
        add("letters that nobody sees", "4712\u200B;A\u200E;\uFEFFEUR;\u200F1 \u200F€;DE\u2060\n",
            {oldPrice, read}, {});
        // The same row twice is no contradiction and isn't told. 4713 has two different prices:
        // the lower row wins with 2, and the part is named. The count of 4 is that of rows read,
        // not of prices stored.
        add("last year's price behind this one", good + good + "4713;A;EUR;1;DE\n4713;A;EUR;2;DE\n",
            {oldPrice, read, "4713 A EUR 2 DE"}, {"Eingelesene Preise: 4", "verschiedene Preise: 4713."});
        add("two prices for all versions", "4713;;EUR;1;DE\n4713;;EUR;2;DE\n",
            {oldPrice, "4713  EUR 2 DE", "4713 A EUR 2 DE"},
            {"Eingelesene Preise: 2", "verschiedene Preise: 4713."});
        // "1.335" may be one euro and a third or more than a thousand. With nothing in the file to
        // settle it, the price is stored as written and the user is asked to check.
        add("perhaps thousands", good + "4713;A;EUR;1.335;DE\n", {oldPrice, read, "4713 A EUR 1.335 DE"},
            {"Eingelesene Preise: 2", "Preise wie 1.335"});
        // "586,25" shows that the comma is the decimal mark of this list. So the dot in "1.335"
        // separates thousands, the price is 1335, and no doubt is left to tell.
        add("thousands beside cents", "4712;A;EUR;586,25;DE\n4713;A;EUR;1.335;DE\n",
            {oldPrice, "4712 A EUR 586.25 DE", "4713 A EUR 1335 DE"}, {});
        // "586.-" has no digits behind its dot, so it says nothing about what the dot in "1.335"
        // means.
        add("perhaps thousands beside no cents", "4712;A;EUR;586.-;DE\n4713;A;EUR;1.335;DE\n",
            {oldPrice, "4712 A EUR 586.00 DE", "4713 A EUR 1.335 DE"},
            {"Eingelesene Preise: 2", "Preise wie 1.335"});
        // Neither a price of zero nor one with another currency in its cell settles the meaning of
        // the dot. The row that says EUR but has "CHF 72.50" isn't taken as a number: a text about
        // the number format is stored instead.
        add("perhaps thousands beside other currencies",
            "4712;A;EUR;0.00;DE\n4713;A;EUR;1.335;DE\n4714;A;EUR;CHF 72.50;DE\n",
            {oldPrice, "4712 A EUR 0.00 DE", "4713 A EUR 1.335 DE", "4714 A EUR Zahlenformat? DE"},
            {"Eingelesene Preise: 3", "0,00 (1): 4712.", "kennt der Katalog nicht (1): 4714.",
             "bisherigen Preis (1): 4711.", "Preise wie 1.335", "4714 = CHF 72.50"});
        // The letters of "zł" and "Kč" have the codes B3 and E8 in the code page of Central
        // Europe. Read in the Western one they appear as ³ and è, and they still have to lead to
        // PLN and CZK.
        add("Polish and Czech letters in our code page",
            "4712;A;PLN;6 420,00 z³;DE\n4713;A;z³;1;DE\n4713;A;Kè;2;DE\n",
            {oldPrice, "4712 A PLN 6420.00 DE", "4713 A CZK 2 DE", "4713 A PLN 1 DE"},
            {"Eingelesene Preise: 3", "PLN"});
        add("a sign of many currencies", "4712;A;$;1;US\n", {oldPrice, "4712 A USD 1 US"}, {});
        add("perhaps thousands beside words", "4712;A;EUR;a.A.;DE\n4713;A;EUR;1.335 €;DE\n",
            {oldPrice, "4712 A EUR a.A. DE", "4713 A EUR 1.335 DE"},
            {"Eingelesene Preise: 2", "Preise wie 1.335"});
        // The dots of a date inside a text are no decimal marks, so they must not decide about
        // "1.335".
        add("perhaps thousands beside a date", "4712;A;EUR;neu ab 1.7.27;DE\n4713;A;EUR;1.335;DE\n",
            {oldPrice, "4712 A EUR neu ab 1.7.27 DE", "4713 A EUR 1.335 DE"},
            {"Eingelesene Preise: 2", "Preise wie „neu ab 1.7.27“", "Preise wie 1.335"});
        // "0.5" uses the dot for decimals, "1.335.000" for thousands. Each is clear by itself, but
        // together they leave "1.335" open.
        add("perhaps thousands beside millions",
            "4712;A;EUR;0.5;DE\n4713;A;EUR;1.335;DE\n4712;A;CHF;1.335.000;DE\n",
            {oldPrice, "4712 A CHF 1335000 DE", "4712 A EUR 0.50 DE", "4713 A EUR 1.335 DE"},
            {"Eingelesene Preise: 3", "DE CHF (1)", "Preise wie 1.335"});
        // A number that begins with zero can't have thousands behind its dot. So "0.125" proves
        // that this list has three decimals, and "1.335" is stored without a doubt.
        add("three decimals", "4712;A;EUR;0.125;DE\n4713;A;EUR;1.335;DE\n",
            {oldPrice, "4712 A EUR 0.125 DE", "4713 A EUR 1.335 DE"}, {});
        add("another price where the country should be", good + "4713;A;EUR;2,5;27.84\n", {oldPrice, read},
            {"Eingelesene Preise: 1", "Zeile 3: „27.84“ kann kein Länderkürzel"});
        add("a price where the currency should be", "4712;A;66,45;EUR;DE\n", {oldPrice},
            {"kein Preis gelesen", "Zeile 2: „66,45“ kann kein Währungskürzel"});
        // The titles are separated by ";", so this row is a single cell and the cells behind the
        // part number are missing. It must not be split by commas on its own.
        add("another separator", "4110-0010,A,EUR,44.50,DE\n", {oldPrice},
            {"kein Preis gelesen", "Zeile: 2 Währungskürzel"});
        add("another maker's parts", "B7;A;EUR;1;DE\n", {oldPrice, "B7 A EUR 1 DE"},
            {"Eingelesene Preise: 1", "Keines dieser Teile"});
        add("parts without their versions", "4712;;EUR;1,5;DE\n",
            {oldPrice, "4712  EUR 1.50 DE", "4712 A EUR 1.50 DE"}, {});
        // The price of 4713 B is stored, but the catalogue has 4713 in version A. Nobody would see
        // this price, so the user is told.
        add("a part in another version", good + "4713;B;EUR;1;DE\n", {oldPrice, read, "4713 B EUR 1 DE"},
            {"Eingelesene Preise: 2", "anderen Versionen (1): 4713 B. Diese Preise sieht niemand."});
        add("a part that it doesn't name, and one that nobody knows", good + "new;A;EUR;2;DE\n",
            {oldPrice, read, "new A EUR 2 DE"},
            {"Eingelesene Preise: 2", "kennt der Katalog nicht (1): new.", "bisherigen Preis (1): 4711."});
        // Version A isn't in the list and keeps 0.35, while the price goes to a version that the
        // catalogue doesn't have. Both are told, since a wrong version in the file looks just like
        // this.
        add("a version beside which it names another", "4711;B;EUR;2;DE\n", {oldPrice, "4711 B EUR 2 DE"},
            {"Eingelesene Preise: 1", "bisherigen Preis (1): 4711 A.", "Keines dieser Teile"});
        add("a price of nothing", good + "4713;A;EUR;0,00;DE\n", {oldPrice, read, "4713 A EUR 0.00 DE"},
            {"Eingelesene Preise: 2", "kosten jetzt 0,00 (1): 4713."});
        add("a date above the prices", "Liste;;;1.7.27;\n;;;;\n" + good, {oldPrice, read}, {});
        add("a date in their first column", "01.07.2027;;;;\n;;;;\n" + good, {oldPrice, read}, {});
        // Spreadsheets turn numbers such as 01-02-26 into dates. The original can't be restored,
        // so the parts are stored as they stand and named for the user to check.
        add("part numbers that became dates",
            good + "01/02/26;A;EUR;1;DE\n02. Jan;A;EUR;1;DE\n1 Feb 2026;A;EUR;1;DE\n",
            {"01/02/26 A EUR 1 DE", "02. Jan A EUR 1 DE", "1 Feb 2026 A EUR 1 DE", oldPrice, read},
            {"Eingelesene Preise: 4", "bisherigen Preis (1): 4711.",
             "verändert: 01/02/26, 02. Jan, 1 Feb 2026."});
        // A price that was turned into a date is left out, unlike a part number: 4711 keeps its
        // old price, and both cells are quoted in the findings.
        add("prices that became dates", good + "4711;A;EUR;Jän 38;DE\n4713;A;EUR;20. Mrz;DE\n",
            {oldPrice, read},
            {"Eingelesene Preise: 1", "bisherigen (1): 4711.", "4711 = Jän 38", "4713 = 20. Mrz"});
        // The texts that a spreadsheet shows for a failed formula or a column that is too narrow
        // are no prices. Stored as words, like "gratis", they would replace a real price.
        add("failed formulas", good + "4711;A;EUR;#N/A;DE\n4713;A;EUR;#DIV/0!;DE\n4713;A;EUR;###;DE\n",
            {oldPrice, read},
            {"Eingelesene Preise: 1", "bisherigen (1): 4711.", "4711 = #N/A", "#DIV/0!", "4713 = ###"});
        add("two rows of titles", "Nr;Ver;Whg;Preis;Land\n;;(ISO);je St;\n" + good, {oldPrice, read}, {});
        // Titles may contain digits, such as a year or a date. They must not pass for a first
        // price, because the empty row below them would then end the list.
        add("titles with a year", "Liste 2027;;;;\nTeilenr.;Ver;WKZ;Preis 2027;LKZ\n;;;;\n" + good,
            {oldPrice, read}, {});
        add("titles with more digits", "Liste;;;;\nTeil (1);Ver;WKZ;ab 1.1.2027;LKZ\n" + good,
            {oldPrice, read}, {});
        add("titles in another language",
            "Lijst;;;;\nArtikelnr.;Versie;Valuta;Prijs 2027 (EUR);Land\n" + good, {oldPrice, read}, {});
        add("a letterhead", "Felder: 5;;von;5;\n;;;gültig ab;1.7.27\n;;;;\n" + good, {oldPrice, read},
            {"Eingelesene Preise: 1", "Zeile 2: „von“ kann kein Währungskürzel"});
        // A row with a single filled cell is a heading, wherever it stands, and isn't told as an
        // incomplete price.
        add("headings of groups", "Lager;;;;\n" + good + "Pumpe;;;;\n;;Motor;;\n", {oldPrice, read}, {});
        add("a sign that isn't known", "4712;A;EUR;18 zzz;DE\n4713;A;EUR;2 zzz;DE\n",
            {oldPrice, "4712 A EUR 18 zzz DE", "4713 A EUR 2 zzz DE"},
            {"Eingelesene Preise: 2", "Preise wie „18 zzz“"});
        // The file ends without a line break, within the currency. A file that was cut off can be
        // lacking more than this row, so the end is told.
        add("half a file", good + "4713;A;E", {oldPrice, read},
            {"Eingelesene Preise: 1", "endet mitten in einer Zeile"});
        // "3" could be the beginning of 35 or 3,50. The price must not be stored, although it
        // looks like a whole number.
        add("half a price", good + "4713;A;EUR;3", {oldPrice, read},
            {"Eingelesene Preise: 1", "endet mitten in einer Zeile"});
        add("no price", {}, {oldPrice}, {"kein Preis gelesen"});
    }
    void TheUserIsToldWhatIsMissing()
    {
        QFETCH(QString, rows);
        QFETCH(QStringList, findings);
        TPriceFixture fixture;
        // An earlier choice that no price stands behind. After a successful import it has to be
        // gone, and after a failed one it must be unchanged, which the comparison below checks in
        // both directions.
        fixture.config.Write(keys::PriceCountries, QStringList("CH"));
        TLandCodeRecs countries;
        countries.SetCurrency("DE", "EUR");
        countries.SetCurrency("US", "USD");
        countries.SaveToConfig(fixture.config, landCodesKey);
        TPriceImportReport report;
        QStringList& told = report.findings;
        const bool isDone = RunPriceImport(fixture.form, {fixture.PriceFile(rows)}, {}, &report);
        // The marks "!!" are taken out here and in the findings below, so the cases can be written
        // without them.
        QTEST(fixture.Prices().replaceInStrings("!!", ""), "prices");
        QCOMPARE(isDone, fixture.Prices().size() > 1);
        // The last word of the last price is its country. The cases bring prices for one country
        // each, so this one alone has to be offered.
        const QString country = fixture.Prices().last().section(' ', -1);
        QCOMPARE(fixture.config.Read(keys::PriceCountries), QStringList(isDone ? country : "CH"));
        // The number is compared first. This catches findings that nobody expected and keeps the
        // index in the loop below within the list.
        QCOMPARE(told.size(), findings.size());
        for (int i = 0; i < findings.size(); ++i)
            QVERIFY2(told[i].remove("!!").contains(findings[i]), qPrintable(told[i]));
    }

    void FormerPricesTellThousandsFromDecimals_data()
    {
        QTest::addColumn<QString>("former");
        QTest::addColumn<QString>("listed");
        QTest::addColumn<QStringList>("prices");
        QTest::addColumn<bool>("isInDoubt");
        const QString pumps = "4712;A;EUR;3696,00;DE\n4713;A;EUR;1797,60;DE\n";
        const QString screws = "4712;A;EUR;1,24;DE\n4713;A;EUR;0,12;DE\n";
        // Before, 4712 cost 3696.00. As 3450 the new price is close to that, as 3.45 it would be
        // about a thousandth, so the comma must separate thousands.
        QTest::newRow("whole amounts") << pumps << "4712;A;EUR;3,450;DE\n4713;A;EUR;980;DE\n"
                                       << QStringList({"4712 A EUR 3450 DE", "4713 A EUR 980 DE"}) << false;
        QTest::newRow("with a dot, and a new part")
            << pumps << "4712;A;EUR;3.450;DE\n4713;A;EUR;1.725;DE\n4714;A;EUR;2.110;DE\n"
            << QStringList({"4712 A EUR 3450 DE", "4713 A EUR 1725 DE", "4714 A EUR 2110 DE"}) << false;
        // 1100 to 3450 is a rise to about three times the price, but 3.45 would be a fall to less
        // than a three-hundredth. The far nearer reading wins without a doubt.
        QTest::newRow("three times as much") << "4712;A;EUR;1100;DE\n"
                                             << "4712;A;EUR;3,450;DE\n"
                                             << QStringList("4712 A EUR 3450 DE") << false;
        QTest::newRow("three decimals")
            << screws << "4712;A;EUR;1.250;DE\n4713;A;EUR;0.125;DE\n"
            << QStringList({"4712 A EUR 1.250 DE", "4713 A EUR 0.125 DE"}) << false;
        // 1.24 to 1.250 fits three decimals, but one such price alone isn't enough to be sure. It
        // is stored as written and the doubt is told; the case above has a second price, "0.125",
        // that settles it.
        QTest::newRow("only one that shows them")
            << screws << "4712;A;EUR;1.250;DE\n"
            << QStringList({"4712 A EUR 1.250 DE", "4713 A EUR 0.12 DE"}) << true;
        // One former price speaks for thousands (3696.00 to 3.450), the other for decimals (1.24
        // to 1.250). Since they contradict each other, both stay as written.
        QTest::newRow("both") << "4712;A;EUR;3696,00;DE\n4713;A;EUR;1,24;DE\n"
                              << "4712;A;EUR;3.450;DE\n4713;A;EUR;1.250;DE\n"
                              << QStringList({"4712 A EUR 3.450 DE", "4713 A EUR 1.250 DE"}) << true;
        // The former price is in CHF and says nothing about one in EUR, even for the same part.
        QTest::newRow("none in this currency")
            << "4712;A;CHF;3696,00;DE\n"
            << "4712;A;EUR;3.450;DE\n"
            << QStringList({"4712 A CHF 3696.00 DE", "4712 A EUR 3.450 DE"}) << true;
    }
    void FormerPricesTellThousandsFromDecimals()
    {
        QFETCH(QString, former);
        QFETCH(QString, listed);
        QFETCH(QStringList, prices);
        QFETCH(bool, isInDoubt);
        TPriceFixture fixture;
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile(former)}, {}));
        TPriceImportReport report;
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile(listed)}, {}, &report));
        QCOMPARE(fixture.Prices(), QStringList(oldPrice) + prices);
        QCOMPARE(report.findings.join(u' ').contains("drei Nachkommastellen"), isInDoubt);
    }

    void PricesForManyPiecesAreTold()
    {
        TPriceFixture fixture;
        // Writes a sixth column that isn't mapped, with its own title and a unit for each row, and
        // returns whether the user is warned of prices for more than one piece. 4712 has the unit,
        // and each of the others stands in a row for 4713.
        const auto tells = [&](const QString& titles, const QString& unit = "100 Stück",
                               const QStringList& others = {}) {
            const QString file = fixture.folder.filePath("units.txt");
            QString rows = titles + "\n4712;A;EUR;1;DE;" + unit + u'\n';
            for (const QString& other : others)
                rows += "4713;A;EUR;1;DE;" + other + u'\n';
            WriteTextToFile(file, rows.toUtf8());
            TPriceImportReport report;
            QStringList& told = report.findings;
            RunPriceImport(fixture.form, {file}, {}, &report);
            return told.join(u' ').contains("mehr als ein Stück");
        };
        QVERIFY(tells("Nr;Ver;Whg;Preis;Land;PE"));
        // With "Lager" as its title the sixth column is a stock, so "100 Stück" in it doesn't
        // count. The warning has to come from the title of the price.
        QVERIFY(tells("Nr;Ver;Whg;Preis je 100 St.;Land;Lager"));
        QVERIFY(tells("Preisliste 2027\n\nNr;Ver;Whg;Preis;Land;PE"));
        QVERIFY(tells("Alle Preise je 100 Stück;;;;;\nNr;Ver;Whg;Preis;Land;Lager"));
        QVERIFY(tells("Nr;Ver;Whg;Preis je 1’000 St.;Land;Lager"));
        QVERIFY(tells("Nr;Ver;Whg;Preis;Land;per", "1000"));
        QVERIFY(tells("Nr;Ver;Whg;Preis;Land;PreisEinh.", "je 100 ST"));
        QVERIFY(!tells("Nr;Ver;Whg;Preis;Land;PreisEinh.", "je 1 ST"));
        // These titles name quantities that aren't units of the price: the freight for 100 kg, a
        // lowest order of 10 and a date behind "per". The sixth column again has "100 Stück" as a
        // stock and must not count either.
        QVERIFY(!tells("Preise in EUR. Fracht je 100 kg: 25 EUR;;;;;\nNr;Ver;Whg;Preis;Land;Lager"));
        QVERIFY(!tells("Nr;Ver;Whg;Preis;Land;Einheit", "Stück"));
        QVERIFY(!tells("Nr;Ver;Whg;Preis ab 10 St.;Land;Lager"));
        QVERIFY(!tells("Preise per 10.1.2027;;;;;\nNr;Ver;Whg;Preis;Land;Lager"));
        // This title tells nothing, so the cells have to decide by what stands beside what.
        const QString anyTitle = "Nr;Ver;Whg;Preis;Land;X";
        // Told: "100 St" beside a plain "St", and 1.000 beside 100 and 1, which are the steps that
        // price units have.
        QVERIFY(tells(anyTitle, "100 St", {"St", "m", ""}));
        QVERIFY(tells(anyTitle, "1.000", {"100", "1"}));
        QVERIFY(tells(anyTitle, "per 100", {"each"}));
        // Not told: the same quantity in each filled cell, or numbers like 25 and 0,35 that are no
        // usual price units. Percentages and dates don't count either.
        QVERIFY(!tells(anyTitle, "100 St", {"100 St", ""}));
        QVERIFY(!tells(anyTitle, "100", {"1", "25"}));
        QVERIFY(!tells(anyTitle, "10 %", {"1 %"}));
        QVERIFY(!tells(anyTitle, "10", {"1", "0,35"}));
        QVERIFY(!tells(anyTitle, "01.10.2027", {"1"}));
        // A title for a lowest order or a packing unit explains the quantities, so even "100 St"
        // beside "St" has nothing to do with the price.
        QVERIFY(!tells("Nr;Ver;Whg;Preis;Land;Mindestmenge", "100", {"1"}));
        QVERIFY(!tells("Nr;Ver;Whg;Preis;Land;VE", "100 St", {"St"}));
    }

    // The new price may stand behind the one that is read.
    void OtherPricesOfTheFileAreTold()
    {
        TPriceFixture fixture;
        // Returns the columns that the finding names, or an empty text if it names none. The five
        // mapped columns are A to E, so the first one that a case adds is F.
        const auto columns = [&](const QString& titles, const QStringList& cells) {
            QString rows = "Nr;Ver;Whg;Preis;Land;" + titles + u'\n';
            // The number goes into both places of the pattern: row 0 becomes part 4711 at 111,50,
            // row 1 part 4712 at 112,50. The cells of a case are compared with these prices.
            for (int i = 0; i < cells.size(); ++i)
                rows += QString("47%1;A;EUR;1%1,50;DE;").arg(11 + i) + cells[i] + u'\n';
            const QString file = fixture.folder.filePath("columns.csv");
            WriteTextToFile(file, rows.toUtf8());
            TPriceImportReport report;
            RunPriceImport(fixture.form, {file}, {}, &report);
            const QStringList told = report.findings.filter("weitere Preise");
            return told.value(0).section("Spalte ", 1);
        };
        // Amounts somewhat above the prices read, one with a currency sign and one cell empty, as
        // a list of new prices would have them.
        const QStringList similar = {"120", "130,10", "201,50 €", ""};
        QCOMPARE(columns("Preis neu", {"", "1,20"}), "F (Preis neu).");
        QCOMPARE(columns("VK", {"", "30,00"}), "F (VK).");
        QCOMPARE(columns("Zuschlag", {"30 %"}), "F (Zuschlag).");
        QCOMPARE(columns("Lager;Preis ab 01.02.2027", {"3;120"}), "G (Preis ab 01.02.2027).");
        QCOMPARE(columns(";Nr;Ver;Whg;Preis;Land", {";5711;A;EUR;3,20;DE"}), "J (Preis).");
        // The title has no word for a price, so the amounts themselves give the column away. In
        // the next case the same amounts are passed over, because the title says that they are
        // old.
        QCOMPARE(columns("ab Februar", similar), "F (ab Februar).");
        QCOMPARE(columns("Preis alt", similar), "");
        QCOMPARE(columns("Preisgruppe", {"12", "13", "14"}), "");
        QCOMPARE(columns("Unité de prix", {"100", "1"}), "");
        QCOMPARE(columns("Preis gültig ab", {"01.02.2027", "01.02.2027"}), "");
        QCOMPARE(columns("Gewicht", {"0,35", "12", "1,5", "110"}), "");
        // The column repeats the prices that were read, 112,5 being the same as 112,50. There is
        // nothing new to point out.
        QCOMPARE(columns("Preis", {"111,50", "112,5"}), "");
    }

    void ATitleOfFormerPricesIsTold()
    {
        TPriceFixture fixture;
        // The column mapped as the price has a title that says "former price" in three languages.
        // The plain "Preis" is the counter-check, with the same new price behind it.
        for (const auto& [title, isTold] : {std::pair<QString, bool>("Ancien prix", true),
                                            {"Old price", true},
                                            {"Alter Preis", true},
                                            {"Preis", false}}) {
            const QString file = fixture.folder.filePath("titles.csv");
            WriteTextToFile(file,
                            ("Nr;Ver;Whg;" + title + ";Land;Preis neu\n4711;A;EUR;1,50;DE;2\n").toUtf8());
            TPriceImportReport report;
            QVERIFY(RunPriceImport(fixture.form, {file}, {}, &report));
            QCOMPARE(report.findings.join(u' ').contains(u'„' + title + u'“'), isTold);
        }
    }

    // A part may have last year's price in a hidden row, above or below this year's.
    void HiddenRowsAreReadAndTold()
    {
        TPriceFixture fixture;
        // Rows 1, 4 and 5 are hidden. 4711 has its hidden price 1 above the visible 2, 4712 has
        // its hidden 1 below, and the visible one must win both times. 4713 has a hidden row
        // alone, which is still read.
        QVERIFY(RunPython(fixture.folder.path(), R"(
import openpyxl
book = openpyxl.Workbook()
for part, price in [(4711, 1), (4711, 2), (4712, 2), (4712, 1), (4713, 1)]:
    book.active.append([str(part), "A", "EUR", price, "DE"])
for row in [1, 4, 5]: book.active.row_dimensions[row].hidden = True
book.save("prices.xlsx")
)"));
        TPriceImportReport report;
        QVERIFY(RunPriceImport(fixture.form, {fixture.folder.filePath("prices.xlsx")}, {}, &report));
        QCOMPARE(fixture.Prices(), QStringList({"4711 A EUR 2 DE", "4712 A EUR 2 DE", "4713 A EUR 1 DE"}));
        const QString told = report.findings.join(u'|');
        // The three hidden rows are told. The two prices of one part aren't called different,
        // because a hidden row and a visible one don't contradict each other.
        QVERIFY2(told.contains("ausgeblendet (3)") && !told.contains("verschiedene"), qPrintable(told));
    }

    void OtherSheetsWithPricesAreTold()
    {
        TPriceFixture fixture;
        // A new workbook already has one sheet, so the active index 1 is "2027". Of the others,
        // "2026", "short" and "other" have to be named. "cover" and "terms" contain a currency but
        // no list, and "stock" has numbers without titles or a currency.
        QVERIFY(RunPython(fixture.folder.path(), R"(
import openpyxl
book = openpyxl.Workbook()
sheets = {"2027": [["List 2027"], [], ["1", "2", "3", "4", "5"], ["4711", "A", "EUR", 2, "DE"]],
          "2026": [["List 2026"], [], ["1", "2", "3", "4", "5"], ["4711", "A", "EUR", 1, "DE"]],
          "short": [["Part", "Price in €"], ["4712", "3,50", "€"]],
          "other": [["Part", "4"], ["4712", 3]],
          "cover": [["Price list", "2027"], ["Currency", "EUR"], ["Valid from", "1.1.2027"]],
          "terms": [["Minimum order", 50, "EUR"], ["Contact", "Ulm", "89073", "0731 123"]],
          "stock": [["4711", "A", 5, 12.5], ["4712", "B", 7, 1]]}
for name, rows in sheets.items():
    sheet = book.create_sheet(name)
    for row in rows: sheet.append(row)
book.active = 1
book.save("prices.xlsx")
)"));
        TPriceImportReport report;
        QVERIFY(RunPriceImport(fixture.form, {fixture.folder.filePath("prices.xlsx")}, {}, &report));
        const QString told = report.findings.join(u'|');
        QVERIFY2(told.contains("nicht 2026, short, other."), qPrintable(told));
    }

    void PricesBehindATitlePageAreRead_data()
    {
        // The text is a Python list that goes into the script as it is. An empty price means that
        // nothing may be read.
        QTest::addColumn<QString>("sheets");  // the first one is active
        QTest::addColumn<QString>("price");
        QTest::newRow("title page") << "[cover, prices(2)]"
                                    << "2";
        QTest::newRow("a single cell") << "[[['Price list']], terms, prices(2)]"
                                       << "2";
        QTest::newRow("nothing") << "[[], prices(2)]"
                                 << "2";
        // The title page is active and two sheets could be meant. Choosing one would be a guess,
        // so the import has to fail.
        QTest::newRow("two lists") << "[cover, prices(2), prices(3)]"
                                   << "";
        // If the active sheet has prices, it is the one that counts, and a second list doesn't
        // matter.
        QTest::newRow("the active one has prices") << "[prices(2), prices(3)]"
                                                   << "2";
    }
    void PricesBehindATitlePageAreRead()
    {
        QFETCH(QString, sheets);
        QFETCH(QString, price);
        TPriceFixture fixture;
        // The default sheet is removed, so the first one created is active. prices() puts 150 rows
        // of another part above 4799, whose price tells which sheet was read.
        QVERIFY(RunPython(fixture.folder.path(), QString(R"(
import openpyxl
cover = [["Price list", "2027"], ["Currency", "EUR"], ["Valid from", "1.1.2027"]]
terms = [["Minimum order", 50, "EUR"], ["Contact", "Ulm", "89073", "0731 123"]]
def prices(price): return [["1", "2", "3", "4", "5"]] + [["x", "A", "EUR", 1, "DE"]] * 150 + [["4799", "A", "EUR", price, "DE"]]
book = openpyxl.Workbook()
book.remove(book.active)
for rows in %1:
    sheet = book.create_sheet()
    for row in rows: sheet.append(row)
book.save("prices.xlsx")
)")
                                                     .arg(sheets)));
        const QString file = fixture.folder.filePath("prices.xlsx");
        QCOMPARE(RunPriceImport(fixture.form, {file}, {}), !price.isEmpty());
        QStringList stored;
        for (const TArvRecord& row : fixture.dbs.ReadRecords(PREISE, {{PREISE::P_MATNR, "4799"}}))
            stored += row.GetValue(PREISE::P_PREIS);
        QCOMPARE(stored.join(u' '), price);
    }

    // Such parts keep their old prices there. A few in another currency don't take the place of a country's
    // list.
    void PricesOfOtherListsAreCounted()
    {
        TPriceFixture fixture;
        TPriceImportReport report;
        QStringList& told = report.findings;
        const auto import = [&](const QString& rows) {
            told.clear();
            return RunPriceImport(fixture.form, {fixture.PriceFile(rows)}, {}, &report);
        };
        const QString usual = "4711;A;EUR;1;DE\n4711;A;CHF;1;CH\n";
        // The second import changes nothing. Its two findings are the count and the remark that
        // the prices were in effect already.
        QVERIFY(import(usual) && import(usual));
        QCOMPARE(told.size(), 2);  // nothing but that these prices were in effect
        QVERIFY(import(usual + "4712;A;EUR;1;EU\n4713;A;EUR;1;EU\n4712;A;EUR;1;DE/AT\n4712;A;USD;1;DE\n"
                               "4712;A;EUR;1;Polen\n4713;A;EUR;1;Polen\n4713;A;EUR;4;\n"));
        QCOMPARE(told.size(), 3);
        // Lists without an earlier price are counted by country and currency: DE has one price in
        // USD, EU two in EUR, and the price without a country appears as XX. "DE/AT" and "Polen"
        // are no codes and come in a finding of their own.
        QVERIFY2(told[1].contains(": DE USD (1), EU EUR (2), XX EUR (1)"), qPrintable(told[1]));
        QVERIFY2(told[2].contains(" DE/AT, Polen "), qPrintable(told[2]));
        const auto currencyOf = [&](const QString& country) {
            TLandCodeRecs countries;
            countries.LoadFromConfig(fixture.config, landCodesKey);
            return countries.GetCurrencyOfCountry(country);
        };
        // DE had a single price in USD beside its EUR, so the currency of the country must not
        // change.
        QCOMPARE(currencyOf("DE"), "EUR");
        QVERIFY(import("4711;A;USD;1;DE\n4712;A;USD;1;DE\n"));  // the whole list has changed
        QVERIFY(!told.join(u' ').contains("DE USD"));           // this list had a price before
        QCOMPARE(currencyOf("DE"), "USD");
        // AT has two prices in EUR and one in USD, so the greater number decides.
        QVERIFY(import("4711;A;EUR;1;AT\n4712;A;EUR;1;AT\n4713;A;USD;1;AT\n"));
        QCOMPARE(currencyOf("AT"), "EUR");
        QVERIFY(import("4713;A;EUR;1;AT\n4714;A;EUR;1;AT\n"));
        QVERIFY(import("4711;A;USD;1;AT\n"));  // the second of the list's files
        QCOMPARE(currencyOf("AT"), "USD");
    }

    void AMissingCountryIsToldEachTime()
    {
        TGermanPrices fixture;
        const TPriceImportReport& report = fixture.report;
        QVERIFY(fixture.Import("4711;A;EUR;1;DE\n"));
        // The second round imports the same rows again. By then there are prices without a
        // country, and still the missing country has to be told, not the remark that the prices
        // were in effect.
        for (int time = 0; time < 2; ++time) {
            QVERIFY(fixture.Import("4711;A;EUR;2\n4712;A;EUR;2\n"));
            const QString told = report.findings.join(u'|');
            QVERIFY2(told.contains("(2): 4711, 4712.") && told.contains("Spalte E, zum Beispiel „DE“"),
                     qPrintable(told));
            QVERIFY2(!told.contains("Anzeige von Preisen") && !told.contains("galten schon"),
                     qPrintable(told));
        }
        // The list without a country now comes with an update. From then on it is a real list, and
        // the user's own file without a country is no mistake any more.
        QVERIFY(fixture.Import("4711;A;EUR;3;\n", {.update = "1", .date = QDate::currentDate()}));
        QVERIFY(fixture.Import("4711;A;EUR;2;\n"));  // the maker has such a list
        QVERIFY2(!report.findings.join(u'|').contains("fehlt"), qPrintable(report.findings.join(u'|')));
    }

    void OldPricesOfOneCountryAreTold()
    {
        TPriceFixture fixture;
        TPriceImportReport report;
        QStringList& told = report.findings;
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("4711;A;EUR;1;DE\n4711;A;CHF;1;CH\n")}, {}));
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("4711;A;EUR;2;DE\n4712;A;CHF;2;CH\n")}, {},
                               &report));
        // Both countries are in the second file, but 4711 is named for DE alone. Its price in CH
        // stays at 1 and is told with country and currency.
        QVERIFY2(told.value(2).contains("bisherigen Preis (1): 4711 (CH CHF)."), qPrintable(told.join(u' ')));
    }

    void APriceThatAUserHasChangedIsTold()
    {
        TGermanPrices fixture;
        const TPriceImportReport& report = fixture.report;
        const QString older = "4711;A;EUR;1;DE\n4711;A;CHF;2;CH\n4712;;EUR;3,5;DE\n4712;A;CHF;4;CH\n";
        // An update that brings first prices has nothing to tell. Brought a second time it changes
        // nothing, which is told, and so is a row behind an empty one.
        QVERIFY(fixture.Import(older, {.update = "1"}));
        QCOMPARE(report.findings, QStringList());
        QVERIFY(fixture.Import(older, {.update = "2"}));
        QVERIFY2(report.findings.value(1).contains("galten schon"), qPrintable(report.findings.join(u'|')));
        QVERIFY(fixture.Import(older + "\n4711;A;EUR;7;DE\n", {.update = "2"}));
        QVERIFY2(report.findings.value(1).contains("nur bis Zeile"), qPrintable(report.findings.join(u'|')));
        QVERIFY(
            fixture.Import("4711;A;EUR;1,10;DE\n4711;A;CHF;2,2;CH\n4712;A;CHF;4,4;CH\n4712;A;EUR;3,50;DE\n",
                           {.update = "3"}));
        QCOMPARE(report.findings, QStringList());
        QVERIFY(fixture.Import(older));
        QCOMPARE(report.findings.size(), 2);
        // Three prices fall back, but the finding counts parts: 4711 is shown with the price of
        // the user's own list, DE EUR, and its change in CH gets no line. 4712 changed in CH
        // alone, so the list is added.
        QVERIFY2(report.findings[1].contains("(2):\r\n4711: 1.10 → 1.00\r\n4712 (CH CHF): 4.40 → 4.00"),
                 qPrintable(report.findings[1]));
        QVERIFY(!report.hasWarnings);
        QVERIFY(fixture.Import(older));
        QVERIFY2(report.findings.value(1).contains("galten schon"), qPrintable(report.findings.join(u'|')));
        QVERIFY(!report.hasWarnings);
        // The price of 4711 rises from 1 to 5 and 4712 now costs nothing. This has to set the mark
        // for warnings, which the equal and slightly lower prices above must leave unset.
        QVERIFY(fixture.Import("4711;A;EUR;5;DE\n4712;A;EUR;0;DE\n"));
        QVERIFY2(report.findings.size() == 3 && report.hasWarnings, qPrintable(report.findings.join(u'|')));

        // The first are his own: a message shows no more than these of a long list.
        QVERIFY(fixture.Import(older, {.update = "4", .date = QDate(2020, 1, 1)}));
        QVERIFY(fixture.Import("4712;A;CHF;8;CH\n"));
        QVERIFY(fixture.Import("4711;A;EUR;6;DE\n4712;A;CHF;9;CH\n"));
        // 4712 in CHF had the price 8 from the user's own file, while 4711 still had the one from
        // the update. So 4712 comes first, although 4711 stands above it in the file.
        QVERIFY2(report.findings.value(1).contains("(2):\r\n4712 (CH CHF): 8.00 → 9.00\r\n4711: "),
                 qPrintable(report.findings.join(u'|')));

        // The parts list shows two decimals.
        QVERIFY(fixture.Import("4711;A;EUR;68,2088;DE\n"));
        QVERIFY2(report.findings.value(1).contains("6.00 → 68.21"), qPrintable(report.findings.join(u'|')));
        QVERIFY(fixture.Import("4711;A;EUR;68,21;DE\n"));
        // With two decimals both amounts would read 68.21 and the change would look like none. So
        // four are shown here, while 6.00 → 68.21 above gets by with two.
        QVERIFY2(report.findings.value(1).contains("68.2088 → 68.2100"),
                 qPrintable(report.findings.join(u'|')));
    }

    // A price that the workbook doesn't know must not erase the one that is there.
    void ErrorsInAWorkbookLeaveTheirRowOut()
    {
        TPriceFixture fixture;
        // openpyxl stores "=2*3" without a result, since it doesn't calculate, so the reader finds
        // no price there. The error in the sixth cell of 4712 is outside the mapped columns and
        // must not cost the row. The xls file, made by xlwt, has a formula of the same kind.
        QVERIFY(RunPython(fixture.folder.path(), R"(
import openpyxl, xlwt
book = openpyxl.Workbook()
rows = [["1", "2", "3", '#N/A', "5"], ["4711", "A", "EUR", '#N/A', "DE"], ["4711", "A", "EUR", "=2*3", "DE"],
        ["4712", "A", "EUR", 2, "DE", '#N/A']]
for row in rows: book.active.append(row)
book.save("prices.xlsx")
book = xlwt.Workbook()
sheet = book.add_sheet("prices")
for column, cell in enumerate(["4711", "A", "EUR", xlwt.Formula("2*3"), "DE"]): sheet.write(1, column, cell)
book.save("prices.xls")
)"));
        TPriceImportReport report;
        QStringList& told = report.findings;
        QVERIFY(RunPriceImport(fixture.form, {fixture.folder.filePath("prices.xlsx")}, {}, &report));
        QCOMPARE(fixture.Prices(), QStringList({oldPrice, "4712 A EUR 2 DE"}));
        QCOMPARE(told.size(), 4);
        QVERIFY2(told[1].contains("bisherigen (1): 4711."), qPrintable(told[1]));
        QVERIFY(told[2].contains("Spalte 4, Zeile 2") && told[3].contains("Spalte 4, Zeile 3"));
        QVERIFY(!RunPriceImport(fixture.form, {fixture.folder.filePath("prices.xls")}, {}));
        QCOMPARE(fixture.Prices().first(), oldPrice);
    }

    // Cells that hold numbers don't tell what the marks in other cells' texts mean.
    void DoubtsRemainBesideNumbersOfAWorkbook()
    {
        TPriceFixture fixture;
        // The parts are numbered from 4711, so D6 is 4716, whose 0.3 is shown as 30%. The text
        // "1.190" belongs to 4714 and stays in doubt: 586.25 is a stored number and shows no
        // decimal mark that somebody typed.
        QVERIFY(RunPython(fixture.folder.path(), R"(
import datetime, openpyxl
book = openpyxl.Workbook()
for part, price in enumerate(["4", 586.25, 2296.13445378151, "1.190", datetime.date(2027, 5, 1), 0.3, "+25 %"], 4711): book.active.append([str(part), "A", "EUR", price, "DE"])
book.active["D6"].number_format = "0%"
book.save("prices.xlsx")
)"));
        TPriceImportReport report;
        QStringList& told = report.findings;
        QVERIFY(RunPriceImport(fixture.form, {fixture.folder.filePath("prices.xlsx")}, {}, &report));
        QCOMPARE(told.size(), 6);
        QVERIFY(told[4].contains("30%") && told[5].contains("+25 %"));
        // Four prices count, 4711 to 4714. The date, the 30% and the "+25 %" are left out and
        // told.
        QVERIFY(told[0].contains("Preise: 4") && told[1].contains("0.35 → 4.00"));
        QVERIFY2(told[2].contains("Preise wie 1.190") && told[3].contains("falschen Zahlenformat"),
                 qPrintable(told.join(u'|')));
    }

    void AMissingFileIsAnError()
    {
        TPriceFixture fixture;
        QVERIFY_THROWS_EXCEPTION(NqException,
                                 RunPriceImport(fixture.form, {fixture.folder.filePath("none.txt")}, {}));
    }

    void ThePricesOfTheMakersOwnFieldsAreReadAlike()
    {
        TPriceFixture fixture;
        fixture.AddOwnPriceField();
        // "1.500" is settled by the marks of the other prices.
        const QString file =
            fixture.PriceFile("4711;A;EUR;2.000;DE;1.500\n4712;A;EUR;2.000,50;DE;1.500,25 €\n"
                              "4713;A;EUR;99,90;DE;\n4714;A;EUR;1;DE;5 kg\n");
        QVERIFY(RunPriceImport(fixture.form, {file}, {}));
        QStringList prices;
        for (const TArvRecord& row : fixture.dbs.ReadAllRecords(PREISE))
            prices += row.GetValue(PREISE::P_PREIS) + ' ' + row.GetValue("U_DEALER");
        QCOMPARE(prices, QStringList({"2000 1500", "2000.50 1500.25", "99.90 ", "1 5 kg"}));
    }

    void WithoutAMappingTheUserReadsWhatIsMissing()
    {
        TPriceFixture fixture;
        fixture.MapColumns({SystemField::Material});
        TPriceImportReport report;
        QStringList& problems = report.findings;
        QVERIFY(!RunPriceImport(fixture.form, {fixture.PriceFile("4711\n")}, {}, &report));
        // The first finding names what isn't mapped. No row may be read before that is settled, so
        // the old price stays alone in the table.
        QCOMPARE(problems.size(), 2);
        QVERIFY(problems[0].contains("wurde nicht zugeordnet!"));
        QCOMPARE(fixture.Prices(), QStringList(oldPrice));
    }

    // The old prices and the settings of the connection stay, whatever ends the import.
    void AFailedImportChangesNothing_data()
    {
        QTest::addColumn<QString>("failure");
        for (const QString& failure : QStringList({"cancel", "full disk", "damaged file"}))
            QTest::newRow(qPrintable(failure)) << failure;
    }
    void AFailedImportChangesNothing()
    {
        QFETCH(QString, failure);
        TPriceFixture fixture;
        QString rows;
        // So many rows keep the import busy long enough for the timer or the full disk to strike
        // in the middle of it.
        for (int i = 0; i < 30'000; ++i)
            rows += QString("%1;A;EUR;%2;DE\n").arg(i).arg(i);
        QStringList files = {fixture.PriceFile(rows)};
        // The damaged workbook comes second, so the import fails after it has met a good file.
        if (failure == "damaged file")
            WriteTextToFile(files.emplace_back(fixture.folder.filePath("damaged.xlsx")), "no workbook");

        TFormImportPreise importer(fixture.dbs);
        importer.LoadSettings();
        importer.SetFileLists({files});
        QStringList log;
        importer.OnMessage = [&](const QString& text, int, bool) { log += text; };
        QTimer cancel;
        connect(&cancel, &QTimer::timeout, this, [&] { importer.SetCancelled(true); });
        std::optional<TFullDisk> disk;
        if (failure == "cancel")
            cancel.start(0);
        else if (failure == "full disk")
            disk.emplace(QFileInfo(fixture.folder.filePath("Data/BEST_H.adt")).size() + 100'000);
        // Cancelling is a normal end: CheckAndRun returns false and the log says so. A full disk
        // and a damaged file leave through an exception instead.
        bool hasThrown = false;
        try {
            QVERIFY(!importer.CheckAndRun());
        } catch (const NqException&) {
            hasThrown = true;
        }
        // The disk is released before the checks, which use the database again.
        disk.reset();
        QCOMPARE(hasThrown, failure != "cancel");
        QCOMPARE(log.join(u'\n').contains("vom Benutzer abgebrochen"), failure == "cancel");
        QCOMPARE(fixture.Prices(), QStringList(oldPrice));
        // No transaction may stay open, and both switches have to be on again whichever way the
        // import ended. Otherwise later work on this connection would go unnoticed or unsaved.
        QCOMPARE(fixture.dbs.GetTransactionCount(), 0);
        QVERIFY(fixture.dbs.NotifyChanges && fixture.dbs.ConnectEventsEnabled);
    }

    void EscCancelsAnImportInAWindow()
    {
        TPriceFixture fixture;
        fixture.form.show();
        QString rows;
        for (int i = 0; i < 30'000; ++i)
            rows += QString("%1;A;EUR;1;DE\n").arg(i);
        QTimer user;
        // The timer fires whenever the event loop is idle, so Esc is pressed as soon as the import
        // shows a modal window and again until that window is gone.
        user.callOnTimeout([] {
            if (QWidget* window = QApplication::activeModalWidget())
                QTest::keyClick(window, Qt::Key_Escape);
        });
        user.start(0);
        QVERIFY(!RunPriceImport(fixture.form, {fixture.PriceFile(rows)}, {}));
        QCOMPARE(fixture.Prices(), QStringList(oldPrice));
    }

    // An update then may be the older one.
    void PricesThatCameMeanwhileAreMet()
    {
        TPriceFixture fixture;
        TArvDbs others(fixture.config);
        others.SetConnected(true);
        TFormImportPreise importer(fixture.dbs);
        // A second connection changes the price inside a transaction that it holds open. The
        // import meets the lock, says that it is waiting, and this message makes the others
        // commit. What the import read before may then be out of date.
        const auto importWhileOthersWrite = [&](const QString& theirPrice, const TPriceOrigin& origin) {
            auto theirs = std::make_unique<TArvTransaction>(others, QStringList(PREISE));
            others.ExecuteUpdate({PREISE, PREISE::P_PREIS, theirPrice, {}});
            importer.LoadSettings();
            importer.SetFileLists({{fixture.PriceFile("4711;A;EUR;2;DE\n")}});
            importer.Origin = origin;
            importer.LetsUserCancel = true;
            importer.OnMessage = [&](const QString& text, int, bool) {
                if (text.contains("Warten") && theirs)
                    std::exchange(theirs, nullptr)->Commit();
            };
            return importer.CheckAndRun();
        };
        // An update must not overwrite a price that came while it waited, so it gives up with an
        // exception and the others' price 1 remains.
        QVERIFY_THROWS_EXCEPTION(NqException, importWhileOthersWrite("1", {.update = "20"}));
        QCOMPARE(fixture.Prices(), QStringList("4711 A EUR 1 DE"));
        QVERIFY(importWhileOthersWrite("3", {}));  // the user's own file
        QCOMPARE(fixture.Prices(), QStringList("4711 A EUR 2 DE"));
        QCOMPARE(importer.GetFindings().size(), 1);
        // The change is told from 3.00, the price that the others have just written. A 1.00 here
        // would mean that the import still went by what it had read before waiting.
        QVERIFY2(importer.GetFindings()[0].contains("4711: 3.00 → 2.00"),
                 qPrintable(importer.GetFindings()[0]));
    }

    void AHostReopensItsDatabase()
    {
        TPriceFixture fixture;
        fixture.config.SetHostMode(true);
        int events = 0;
        // Set after the fixture has connected, so just the events of the import are counted.
        fixture.dbs.OnConnect = [&] { ++events; };
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("4712;A;EUR;1;DE\n")}, {}));
        QCOMPARE(events, 2);  // closed at the beginning, opened at the end
        QVERIFY(fixture.dbs.IsConnected() && fixture.dbs.ConnectEventsEnabled && fixture.dbs.NotifyChanges);
        QCOMPARE(fixture.Prices().size(), 2);
    }

    // What the user sets in the wizard is what the next import by itself goes by.
    void TheWizardByHand()
    {
        TPriceFixture fixture;
        // Takes away the fixture's mapping, so that the import can succeed only with what is
        // chosen in the wizard. The columns of the file are in another order for the same reason.
        fixture.MapColumns({});
        fixture.config.WritePathList(keys::PriceImportFiles, {fixture.PriceFile("EUR;4712;7;A;DE\n")});
        TFormPreisExcelImport wizard(fixture.form);
        const QStackedWidget* pages = wizard.GetPageControl();
        Click(wizard, "ButtonWeiter");
        QCOMPARE(pages->currentIndex(), int(TFormPreisExcelImport::TextFormatPage));
        Click(wizard, "ButtonWeiter");
        QCOMPARE(pages->currentIndex(), int(TFormPreisExcelImport::MappingPage));
        auto& column = ControlOf<QComboBox>(wizard, "ComboBoxSpalte");
        auto& role = ControlOf<QComboBox>(wizard, "ComboBoxSystem1");
        const QStringList roles = {SystemField::Currency, SystemField::Material, SystemField::Price,
                                   SystemField::MaterialVersion, SystemField::Country};
        QCOMPARE(column.count(), roles.size());
        for (int i = 0; i < roles.size(); ++i) {
            // The column has to be chosen first, because the role box then applies to it. Roles
            // are looked up by their data, which doesn't depend on the text shown.
            column.setCurrentIndex(i);
            role.setCurrentIndex(role.findData(roles[i]));
        }
        Click(wizard, "ButtonWeiter");
        QCOMPARE(pages->currentIndex(), int(TFormPreisExcelImport::CheckPage));
        TScriptedWindows windows;
        // The answer is prepared before the click on ButtonStarten, as the click returns only when
        // the window with the price lists is closed.
        windows.Answer([](QWidget& priceLists) {
            Click(priceLists, "SelectAll");
            ControlOf<TNqStringGrid>(priceLists).SelectRow(0);
            // The button may be enabled a little later than the selection, so the test waits for
            // it instead of looking once.
            QTRY_VERIFY(ControlOf<QPushButton>(priceLists, "Btn_Ok").isEnabled());
            Click(priceLists, "Btn_Ok");
        });
        Click(wizard, "ButtonStarten");
        QCOMPARE(fixture.Prices(), QStringList({oldPrice, "4712 A EUR 7 DE"}));
        QCOMPARE(ControlOf<QPushButton>(wizard, "ButtonEnde").text(), "!!Schließen");

        // A second file with the same order of columns, imported without the wizard. It is read
        // correctly only if the wizard has saved its mapping.
        QVERIFY(RunPriceImport(fixture.form, {fixture.PriceFile("EUR;4713;8;A;DE\n")}, {}));
        QCOMPARE(fixture.Prices().last(), "4713 A EUR 8 DE");
    }
};

// The class with Q_OBJECT is defined in a .cpp file, so the output of moc has to be included below
// it.
ORVANE_TEST(TPriceImportTest)
#include "price_import_test.moc"
