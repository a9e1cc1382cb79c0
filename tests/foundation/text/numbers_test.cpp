/*
 * Checks how numbers are read from text and written to it: booleans, rounding, floats with a fixed
 * or local decimal mark, integer limits, and page or column numbering. Locales are passed in
 * explicitly, so the results don't depend on the machine's settings. Where a function can fail,
 * the tests pin what it gives back instead of a number.
 */
#include "foundation/text/numbers.h"

#include "support/test_runner.h"

class TNumbersTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsBooleans();
    void RoundsHalvesAwayFromZero();
    void WritesAndReadsFloats();
    void FormatsForTheLocale();
    void LocalizesDecimals_data();
    void LocalizesDecimals();
    void TellsIntegers_data();
    void TellsIntegers();
    void NumbersPages();
};

void TNumbersTest::ReadsBooleans()
{
    for (const QString& text : QStringList{"Ja", "true", "X", "yes", "1", "wahr"})
        QVERIFY2(TextToBool(text), qPrintable(text));
    // The space before the 1 isn't trimmed away, so that text counts as false.
    for (const QString& text : QStringList{"0", "N", "nein", "", " 1"})
        QVERIFY2(!TextToBool(text), qPrintable(text));
}

void TNumbersTest::RoundsHalvesAwayFromZero()
{
    QCOMPARE(RoundToNearest(0.5), 1);
    QCOMPARE(RoundToNearest(-0.5), -1);
    QCOMPARE(RoundToNearest(1.4999), 1);
    // This is the largest double below one half. Adding 0.5 and cutting off would give 1, since
    // the sum itself rounds up to 1.0.
    QCOMPARE(RoundToNearest(0.49999999999999994), 0);
}

void TNumbersTest::WritesAndReadsFloats()
{
    // The sum is really 0.30000000000000004, so the text must use fewer digits than the double
    // holds.
    QCOMPARE(FloatToTextWithDot(0.1 + 0.2), "0.3");
    QCOMPARE(FloatToTextWithDot(-1234567.25), "-1234567.25");
    QCOMPARE(TryTextToFloatWithDot("12,5"), 12.5);
    QCOMPARE(TryTextToFloatWithDot(FloatToTextWithDot(1e300)), 1e300);
    // Grouped digits are refused rather than guessed at, and 1e999 is too large for a double.
    for (const QString& text : QStringList{"", "abc", "1.234,5", "12 5", "nan", "inf", "1e999"})
        QVERIFY2(!TryTextToFloatWithDot(text), qPrintable(text));
    // Here a failure gives zero, which a caller can't tell from a real zero; the Try form can.
    QCOMPARE(TextToFloatWithDot("abc"), 0.0);
}

void TNumbersTest::FormatsForTheLocale()
{
    const QLocale german(QLocale::German);
    // The rounded number has 7 characters, so two spaces fill the width of 9.
    QCOMPARE(FormatFloatFixed(u'f', 9, 2, 1234.567, german), "  1234,57");
    QCOMPARE(FormatFloatFixed(u'n', 0, 2, 1234.567, german), "1.234,57");
    // An unknown letter is treated like f.
    QCOMPARE(FormatFloatFixed(u'x', 0, 1, 255, german), "255,0");
}

void TNumbersTest::LocalizesDecimals_data()
{
    QTest::addColumn<QLocale>("locale");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("expected");

    const QLocale german(QLocale::German);
    QTest::newRow("filled") << german << "12.5"
                            << "12,50";
    QTest::newRow("nothing behind the mark") << german << "7."
                                             << "7,00";
    // Decimals are filled up to the currency's number but not cut, so the third one stays.
    QTest::newRow("more decimals stay") << german << "3,125"
                                        << "3,125";
    QTest::newRow("no mark") << german << "42"
                             << "42";
    QTest::newRow("English") << QLocale(QLocale::English) << "12,5"
                             << "12.50";
    // The yen has no decimals to fill up, yet the mark is still changed and the 5 is kept.
    QTest::newRow("a currency without decimals") << QLocale(QLocale::Japanese) << "12,5"
                                                 << "12.5";
}

void TNumbersTest::LocalizesDecimals()
{
    QFETCH(const QLocale, locale);
    QFETCH(const QString, text);
    QTEST(LocalizeDecimalText(text, locale), "expected");
}

void TNumbersTest::TellsIntegers_data()
{
    QTest::addColumn<bool>("fits32");
    QTest::addColumn<bool>("fits64");

    QTest::newRow("-2147483648") << true << true;
    QTest::newRow("2147483648") << false << true;
    QTest::newRow("-9223372036854775808") << false << true;
    QTest::newRow("9223372036854775808") << false << false;
    // The last text is an Arabic-Indic digit; such digits don't count, though Unicode classes them
    // as decimal.
    for (const char* text : {"", "-", "+5", " 5", "5 ", "1-2", "0x5", "٣"})
        QTest::newRow(text) << false << false;
}

void TNumbersTest::TellsIntegers()
{
    // The row name is the input and has to be decoded as UTF-8 because of that digit.
    const QString text = QString::fromUtf8(QTest::currentDataTag());
    QTEST(IsIntegerText(text), "fits32");
    QTEST(IsInt64Text(text), "fits64");
}

void TNumbersTest::NumbersPages()
{
    QCOMPARE(IntToRoman(1994), "MCMXCIV");
    QCOMPARE(IntToRoman(48, true), "xlviii");
    QCOMPARE(IntToRoman(0), "");
    // Letters count from 1 without a zero digit: 53 is 2 * 26 + 1, so BA, and 702 is 26 * 26 + 26,
    // so ZZ. Zero gives a space and negative numbers nothing, while INT_MAX guards against
    // overflow.
    const std::map<int, QString> columns = {
        {-5, ""},   {0, " "},   {1, "A"},    {26, "Z"},    {27, "AA"},
        {52, "AZ"}, {53, "BA"}, {702, "ZZ"}, {703, "AAA"}, {INT_MAX, "FXSHRXW"}};
    for (const auto& [number, letters] : columns)
        QCOMPARE(ColumnLetters(number), letters);
    QCOMPARE(ColumnLetters(28, true), "ab");
}

ORVANE_TEST(TNumbersTest)
#include "numbers_test.moc"
