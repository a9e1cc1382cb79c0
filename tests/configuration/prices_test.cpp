/*
 * Checks that price texts become exact whole amounts and that prices are shown, converted and
 * stored as the configuration says. Amounts are qint64 counts of ten-thousandths, so 12,50 is
 * 125000. QtTest calls init before each test and each data row; it leaves a new file in m_config
 * with the home country DE in EUR and a second country CH in CHF. Tests then change keys there,
 * and the next formatting call has to follow the change. A function ending in _data fills the
 * table that the test of the same name fetches by column name.
 */
#include "configuration/prices.h"

#include "configuration/config_file.h"
#include "support/test_runner.h"

class TPricesTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void ReadsAmounts_data();
    void ReadsAmounts();
    void WritesAmounts_data();
    void WritesAmounts();
    void ShowsPrices_data();
    void ShowsPrices();
    void FollowsTheSystem();
    void ConvertsBetweenCountries();
    void ShowsZeroAsText();
    void OldCataloguesNameTheCurrencyBehind();
    void StoresPrices_data();
    void StoresPrices();
    void FitsInput();
    void CountriesComeBack();
    void UpdatesCountries();

private:
    QTemporaryDir m_folder;
    std::optional<TArvConfigXMLFast> m_config;
    // Baseline that shows the bare number, so that a currency in a result has another cause than
    // these settings.
    const TPriceTypeConfig m_plain = {.priceUseOsSettings = false, .priceShowCurrSymbol = false};
};

void TPricesTest::init()
{
    const QString fileName = m_folder.filePath("Arv.nqk");
    // Ends the previous object before its file is removed; emplace alone would destroy it only
    // after the removal.
    m_config.reset();
    QFile::remove(fileName);
    m_config.emplace(fileName);
    m_config->WriteString("USER\\Preis\\aktlkz", "DE");

    TLandCodeRecs countries;
    countries.AddSimple("DE", "EUR", true, "DE", "auf Anfrage");
    countries.Add({.land = "CH", .wkz = "CHF", .text = "", .spk = "DE", .rate = 1.5});
    countries.SaveToConfig(*m_config, landCodesKey);
}

void TPricesTest::ReadsAmounts_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<std::optional<qint64>>("amount");

    const auto row = [](const QString& text, std::optional<qint64> amount) {
        QTest::addRow("%s", qUtf8Printable(text)) << text << amount;
    };
    row("12,50", 125000);
    row(" 12.5 ", 125000);
    // The fifth decimal is half of the smallest unit and rounds away from zero: -0.5 units become
    // -1. No digit is needed before the point.
    row("-.00005", -1);
    row("0", 0);
    row("922337203685477.5806", std::numeric_limits<qint64>::max() - 1);
    // The highest amount accepted is one below the largest qint64; the largest value itself
    // already counts as out of range.
    row("922337203685477.5807", std::nullopt);
    // Two separators are not sorted into thousands and decimals; the text is refused.
    row("1.234,56", std::nullopt);
    row("1.234.567", std::nullopt);
    row("1 234", std::nullopt);
    row("auf Anfrage", std::nullopt);
    row(",", std::nullopt);
    row("", std::nullopt);
}

void TPricesTest::ReadsAmounts()
{
    QFETCH(const QString, text);
    QTEST(PriceTextToCurrency(text), "amount");
}

void TPricesTest::WritesAmounts_data()
{
    QTest::addColumn<qint64>("amount");
    QTest::addColumn<int>("decimals");
    QTest::addColumn<QString>("text");

    QTest::newRow("two decimals") << qint64(125000) << 2 << "12,50";
    // -123450 is -12.345, and the half rounds away from zero.
    QTest::newRow("half goes up") << qint64(-123450) << 2 << "-12,35";
    QTest::newRow("less than one") << qint64(7) << 4 << "0,0007";
    // -0.0007 rounds to zero at two decimals, and the minus has to go with it.
    QTest::newRow("minus zero") << qint64(-7) << 2 << "0,00";
    QTest::newRow("none") << qint64(995000) << 0 << "100";
    QTest::newRow("many") << qint64(12345) << 6 << "1,234500";
    // These are 19 digits, while a double keeps about 16, so the text must come from integer
    // arithmetic.
    QTest::newRow("no double holds it") << std::numeric_limits<qint64>::max() << 4 << "922337203685477,5807";
}

void TPricesTest::WritesAmounts()
{
    QFETCH(const qint64, amount);
    QFETCH(const int, decimals);
    QTEST(FormatCurrencyAmount(amount, decimals, ","), "text");
}

void TPricesTest::ShowsPrices_data()
{
    QTest::addColumn<QString>("stored");
    QTest::addColumn<QString>("shown");

    QTest::newRow("number") << "12.5"
                            << "EUR 12,50";
    QTest::newRow("with currency") << "EUR 12.50"
                                   << "EUR 12,50";
    QTest::newRow("thousands") << "1.234,56"
                               << "1.234,56";
    // CHF is not the home currency, so the text stays as stored, even its decimal point.
    QTest::newRow("other currency") << "CHF 12.50"
                                    << "CHF 12.50";
    QTest::newRow("text") << "abc"
                          << "abc";
    QTest::newRow("empty") << ""
                           << "";
}

void TPricesTest::ShowsPrices()
{
    QFETCH(const QString, stored);
    QTEST(FormatPrice(stored, *m_config, {.priceUseOsSettings = false}), "shown");
}

void TPricesTest::FollowsTheSystem()
{
    const TPriceTypeConfig settings;
    // The locale supplies the decimal mark but no grouping: 1234,50 and not 1.234,50.
    QCOMPARE(FormatPrice("1234.5", *m_config, settings, QLocale("de_DE")), "EUR 1234,50");
    QCOMPARE(FormatPrice("1234.5", *m_config, settings, QLocale("en_US")), "EUR 1234.50");
    // Yen are shown without decimals, but the currency here is EUR and keeps two even under a
    // Japanese locale.
    QCOMPARE(FormatPrice("0.45", *m_config, settings, QLocale("ja_JP")), "EUR 0.45");
    QCOMPARE(FormatPriceInCurrency("74", "JPY", settings, QLocale("ja_JP")), "JPY 74");
    QCOMPARE(FormatPriceInCurrency("74", "CHF", settings, QLocale("de_DE")), "CHF 74,00");
    const TPriceTypeConfig withoutMark = {
        .priceUseOsSettings = false, .priceDecChar = "", .priceShowCurrSymbol = false};
    QCOMPARE(FormatPrice("12.5", *m_config, withoutMark, QLocale("de_DE")), "12,50");
}

void TPricesTest::ConvertsBetweenCountries()
{
    TPriceTypeConfig settings = m_plain;
    settings.priceUseDefCurr = false;
    settings.priceLandCode = "CH";
    // The stored 15 counts as CHF and is shown in EUR: 15 / 1.5 = 10.
    QCOMPARE(FormatPrice("15", *m_config, settings), "10,00");
    // Item1 is the second entry, CH. No rate can be read from 1;5, so the price stays unconverted
    // and names CHF although m_plain switches the currency off; a bare 15,00 would pass for EUR.
    m_config->WriteAttribute("USER\\Preis\\LandCodes\\Item1", "Rate", "1;5");
    QCOMPARE(FormatPrice("15", *m_config, settings), "CHF 15,00");
    settings.priceLandCode = "US";
    QCOMPARE(FormatPrice("15", *m_config, settings), "15,00");
}

void TPricesTest::ShowsZeroAsText()
{
    QCOMPARE(FormatPrice("0.00", *m_config, m_plain), "0,00");
    TPriceTypeConfig settings = m_plain;
    settings.priceShowAltText = true;
    QCOMPARE(FormatPrice("0.00", *m_config, settings), "auf Anfrage");
    // From here the VIEWER keys outweigh the passed settings: the currency appears although it is
    // off there, and the text for zero is gone although it is on.
    m_config->WriteBool("VIEWER\\Preis\\PreisGlobalVisConfig", true);
    m_config->WriteBool("VIEWER\\Preis\\PreisMitWKZ", true);
    QCOMPARE(FormatPrice("0.00", *m_config, settings), "EUR 0,00");
}

void TPricesTest::OldCataloguesNameTheCurrencyBehind()
{
    m_config->WriteFloat("DATABASE\\Version", 3.0);
    SetCurrentCurrency(*m_config, "USD");
    const TPriceTypeConfig settings = {.priceUseOsSettings = false};
    // At version 3.0 the trailing DEM is dropped and the current currency stands in front by its
    // sign. The number is not converted.
    QCOMPARE(FormatPrice("12.50 DEM", *m_config, settings), "$ 12,50");
    QCOMPARE(FormatPrice("USD 12,50", *m_config, settings), "$ 12,50");  // from a price list
    QCOMPARE(FormatPrice("12.50", *m_config, settings), "$ 12,50");
    // The same price and currency give the code USD at 3.1 and no currency at 1.6.
    m_config->WriteFloat("DATABASE\\Version", 3.1);
    QCOMPARE(FormatPrice("12.50", *m_config, settings), "USD 12,50");
    m_config->WriteFloat("DATABASE\\Version", 1.6);
    QCOMPARE(FormatPrice("12.50", *m_config, settings), "12,50");
}

void TPricesTest::StoresPrices_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<std::optional<QString>>("stored");

    const auto row = [](const QString& typed, const std::optional<QString>& stored) {
        QTest::addRow("%s", qUtf8Printable(typed)) << typed << stored;
    };
    row("12,5", "12.5");
    row(" 12,5\r\n", "12.5");
    row("12 ", "12");
    row(" ", "");
    row("0,0", "0.00");
    // In ten-thousandths this is 0.1 and would round to 0, so a zero check on the scaled amount
    // would turn it into 0.00.
    row("0,00001", "0.00001");
    row("", "");
    row("1.234,56", std::nullopt);
    row("abc", std::nullopt);
}

void TPricesTest::StoresPrices()
{
    QFETCH(const QString, typed);
    QTEST(NormalizeStoredPrice(typed, *m_config), "stored");
    // Set only after the row's own check, because it changes what empty input stores; init drops
    // it before the next row.
    m_config->WriteBool("VIEWER\\Preis\\PreisNoEmpty", true);
    QCOMPARE(NormalizeStoredPrice("", *m_config), "0.00");
}

void TPricesTest::FitsInput()
{
    QVERIFY(FitsPriceFormat("123456789", {}));
    QVERIFY(FitsPriceFormat("123456789,1", {}));
    // The total of digits is not the measure: 9 + 3 is refused here, while 8 + 4 fits in the next
    // line.
    QVERIFY(!FitsPriceFormat("123456789,123", {}));
    QVERIFY(FitsPriceFormat("12345678,1234", {}));
    // A text without a mark gets a point. An existing comma is kept, longer decimals are not cut,
    // and a text with two separators is left alone.
    QCOMPARE(PadPriceDecimals("12", 2), "12.00");
    QCOMPARE(PadPriceDecimals("12,5", 2), "12,50");
    QCOMPARE(PadPriceDecimals("12,555", 2), "12,555");
    QCOMPARE(PadPriceDecimals("1.234,5", 2), "1.234,5");
    QCOMPARE(NormalizePriceText("12.5", ","), "12,5");
    QCOMPARE(NormalizePriceText("", ","), "0.00");
}

void TPricesTest::CountriesComeBack()
{
    TCurrencyRec country = {.land = "FR", .wkz = "", .text = "sur <demande>", .spk = "FR", .visible = false};
    // Zero is no usable rate for a conversion; after saving and loading it has to be 1.0.
    country.SetRate(0);
    country.taxRate = 19.6;
    country.countryTxt.SetText("DE", "Frankreich");
    TLandCodeRecs countries;
    countries.LoadFromConfig(*m_config, landCodesKey);
    countries.Add(country);
    countries.SaveToConfig(*m_config, landCodesKey);

    TLandCodeRecs read;
    read.LoadFromConfig(*m_config, landCodesKey);
    QCOMPARE(read.Count(), 3);
    QCOMPARE(read.FindFirstIncomplete(), 2);
    QVERIFY(read.GetItem(0)->visible);
    QCOMPARE(read.GetItem(1)->rate, 1.5);
    const TCurrencyRec& last = *read.GetItem(2);
    QCOMPARE(last.text, country.text);
    QCOMPARE(last.rate, 1.0);
    QCOMPARE(last.taxRate, 19.6);
    QVERIFY(!last.visible);
    QCOMPARE(last.countryTxt.GetText("DE"), "Frankreich");
}

void TPricesTest::UpdatesCountries()
{
    TLandCodeRecs countries;
    countries.LoadFromConfig(*m_config, landCodesKey);
    countries.GetItem(1)->countryTxt.SetText("DE", "Schweiz");
    // CH exists already, so its entry is updated in place: the count stays 2, the currency becomes
    // EUR and the name set above survives.
    countries.AddSimple("CH", "EUR", true, "FR", "");
    QCOMPARE(countries.Count(), 2);
    QCOMPARE(countries.GetCurrencyOfCountry("CH"), "EUR");
    QCOMPARE(countries.GetItem(1)->countryTxt.GetText("DE"), "Schweiz");
    // CH now has the spk FR, so only DE is copied. The copy is appended although its code exists:
    // DE, CH, DE.
    countries.AddCopies(countries.CopyEntriesOfLanguage("DE"));
    // There is no index 7, so nothing happens; deleting index 0 then leaves CH, DE, with DE at 1.
    countries.Delete(7);
    countries.Delete(0);
    QCOMPARE(countries.IndexOfCode("DE"), 1);
    QVERIFY(!countries.Contains("de") && !countries.FindByCode("de") && !countries.GetItem(-1));
}

ORVANE_TEST(TPricesTest)
#include "prices_test.moc"
