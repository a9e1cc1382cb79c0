/*
 * Checks conversions between Unicode text and byte text in given code pages, and the guesses that
 * choose an encoding where nothing marks it. Fixed byte values pin the mappings, while round trips
 * show that both directions agree. The tests share no state, so their order doesn't matter.
 */
#include "foundation/text/encodings.h"

#include "support/test_runner.h"

class TEncodingsTest : public QObject
{
    Q_OBJECT

private slots:
    void BringsAllBytesBack();
    void MapsSpecialCharacters();
    void ConvertsToCodePages();
    void TheLanguageTellsTheCodePage();
    void MisreadTextsAreFound();
};

void TEncodingsTest::BringsAllBytesBack()
{
    QByteArray bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes += char(byte);
    // Code page 1252 leaves a few bytes such as 0x81 unassigned; they need characters of their own
    // too, or the way back would lose them.
    QCOMPARE(WideToCp1252(Cp1252ToWide(bytes)), bytes);
    QVERIFY(IsCp1252Text(Cp1252ToWide(bytes)));
}

void TEncodingsTest::MapsSpecialCharacters()
{
    // The euro sign owns byte 0x80, so U+0080 becomes a question mark, while U+0081 keeps its
    // number.
    QCOMPARE(WideToCp1252(u"€\u0080\u0081ж"), "\x80?\x81?");
    QCOMPARE(Cp1252ToWide("\x9f"), "\u0178");
    QCOMPARE(WideToByteText(u"€\u0080ж"), "\x80\x80?");
    QCOMPARE(WideToAnsiLowBytes(u"€A"), "\xac"
                                        "A");
}

void TEncodingsTest::ConvertsToCodePages()
{
    QCOMPARE(WideToCodePageText("Öж", 1251), "?\xe6");
    QCOMPARE(WideToCodePageText("Öж", 1252), "\xd6?");
    QCOMPARE(WideToCodePageText("łж", 28592), "\xb3?");
    QCOMPARE(WideToCodePageText("Öж", 99999), "\xd6?");
    QCOMPARE(WideToCodePageText("a😀b", 1251), "a?b");
    // A lone high surrogate costs one question mark and must not swallow the b behind it.
    QCOMPARE(WideToCodePageText(QString("a") + QChar(0xD83D) + "bc", 1251), "a?bc");
    QCOMPARE(WideToCodePageText(QString(3000, u'ж'), 1251), QByteArray(3000, '\xe6'));
    QCOMPARE(CodePageToWide("\xa3o\xbfysko", 1250), "Łożysko");
    QCOMPARE(CodePageToWide("\xf9\xec\xe5", 1255), "של\u05d5");
    QCOMPARE(CodePageToWide("a\x81", 932), "a\uFFFD");
    QCOMPARE(CodePageToWide("\xd6", 99999), "Ö");
}

void TEncodingsTest::TheLanguageTellsTheCodePage()
{
    const auto check = [](const QString& language, const QString& text, int codePage) {
        QCOMPARE(UnmarkedTextToWide(WideToCodePageText(text, codePage), language), text);
        QCOMPARE(UnmarkedTextToWide(WideToUtf8(text), language), text);
    };
    // SR comes with both 1250 and 1251, so the bytes have to decide, not the language alone.
    check("SR", "Ručica: šćućurena čaura „žuta“", 1250);
    check("SR", "Održavanje žica – šđčćž", 1250);
    check("SR", "Љуљашка", 1251);
    check("sr", "<p>M8 – Замена уља", 1251);
    check("RU", "Ölfilter für Geräte", 1252);
    check("EL", "Βίδα", 1253);
    check("JA", "ネジ", 932);
    check("DE", "Größe", 1252);
    check({}, "Größe", 1252);
}

void TEncodingsTest::MisreadTextsAreFound()
{
    const QString meant = "1\u00A0284,50\u202F€ für Łódź";
    const QString misread = Cp1252ToWide(WideToUtf8(meant));
    QCOMPARE(WithRightEncoding(misread), meant);
    QCOMPARE(WithRightEncoding(QString::fromLatin1(WideToUtf8(meant))), meant);
    QCOMPARE(WithRightEncoding(Cp1252ToWide(WideToUtf8(misread))), meant);
    // É and a no-break space are C9 A0 in code page 1252, which is also well-formed UTF-8, yet
    // this text must stay as it is.
    for (const QString& right : {meant, QString("Größe"), QString("TARIF MODIFIÉ\u00A0:"),
                                 Cp1252ToWide(WideToCodePageText("12 元", 936))})
        QCOMPARE(WithRightEncoding(right), right);
}

ORVANE_TEST(TEncodingsTest)
#include "encodings_test.moc"
