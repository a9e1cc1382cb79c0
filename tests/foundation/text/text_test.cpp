/*
 * Checks general text helpers: formatting with percent placeholders, comparison, letter case,
 * cutting, padding, searching and splitting. Formatting runs from a table with a German locale,
 * which explains the decimal commas; the other tests call the functions directly. Many cases fix
 * what happens when something isn't found, since the functions answer this differently.
 */
#include "foundation/text/text.h"

#include "support/test_runner.h"

class TTextTest : public QObject
{
    Q_OBJECT

private slots:
    void Formats_data();
    void Formats();
    void ComparesByCodeUnitsOrWithoutCase();
    void KeepsLengthInUpperCase();
    void CutsAndShortens();
    void SearchesAndReplaces();
    void SplitsAtTabs();
};

void TTextTest::Formats_data()
{
    QTest::addColumn<QString>("format");
    QTest::addColumn<QVariantList>("arguments");
    QTest::addColumn<QString>("expected");

    // The "%s" inside an argument must not be taken for another placeholder, or "b" would land
    // there.
    QTest::newRow("texts") << "Datei %s in %s" << QVariantList{"a%s", "b"} << "Datei a%s in b";
    QTest::newRow("full stops") << "Vom %s. Bis %s. %s.xml, %s..." << QVariantList{"3. 9.", "9.", "a.", "b."}
                                << "Vom 3. 9. Bis 9. a..xml, b....";
    // A placeholder without an argument stays visible and raises no error.
    QTest::newRow("missing argument") << "%s und %d" << QVariantList{"a"} << "a und %d";
    QTest::newRow("unknown letter") << "100 %q, %" << QVariantList{1} << "100 %q, %";
    QTest::newRow("percent sign") << "%d %%" << QVariantList{46} << "46 %";
    // Precision counts digits without the sign, so -12 gets eight digits behind its minus.
    QTest::newRow("digits") << "%3.3d.%8.8d" << QVariantList{7, -12} << "007.-00000012";
    // The stars take 8 and 2 from the list before the value itself is used.
    QTest::newRow("width and precision as arguments")
        << "[%*.*f]" << QVariantList{8, 2, 3.14159} << "[    3,14]";
    QTest::newRow("left") << "[%-5s]" << QVariantList{"ab"} << "[ab   ]";
    QTest::newRow("thousands") << "%.2n %f" << QVariantList{1234.5, 1234.5} << "1.234,50 1234,50";
    QTest::newRow("general") << "%g %x" << QVariantList{0.1, 255} << "0,1 FF";
}

void TTextTest::Formats()
{
    QFETCH(const QString, format);
    QFETCH(const QVariantList, arguments);
    QTEST(WideFormat(format, arguments, QLocale(QLocale::German)), "expected");
}

void TTextTest::ComparesByCodeUnitsOrWithoutCase()
{
    QCOMPARE(WideCompareStr(u"abc", u"abcd"), -1);
    // By code unit a (0x61) comes after B (0x42); without case the order turns round.
    QCOMPARE(WideCompareStr(u"a", u"B"), 1);
    QCOMPARE(WideCompareText(u"a", u"B"), -1);
    QCOMPARE(WideCompareText(u"ÄBC", u"äbc"), 0);
    QCOMPARE(WideCompareText(u"ab", u"A"), 1);
}

void TTextTest::KeepsLengthInUpperCase()
{
    // One character in gives one out, so ß doesn't become SS and positions stay valid.
    QCOMPARE(WideUpperCase("straße, STRAẞE, iıİ, σς"), "STRAßE, STRAßE, III, ΣΣ");
    QCOMPARE(WideLowerCase("ÄÖ"), "äö");
}

void TTextTest::CutsAndShortens()
{
    QCOMPARE(TextBeforeChar("a=b=c", u'='), "a");
    QCOMPARE(TextAfterChar("a=b=c", u'='), "b=c");
    // Without the sign, the part before is empty and the part after is the whole text.
    QCOMPARE(TextBeforeChar("abc", u'='), "");
    QCOMPARE(TextAfterChar("abc", u'='), "abc");
    // The limit counts the kept characters, 25 on each side; the dots and spaces come on top.
    QCOMPARE(ShortenMiddle(QString(60, u'x'), 50), QString(25, u'x') + " ...... " + QString(25, u'x'));
    // Four characters are kept, "Ein" and a space, and the space goes before the dots are added.
    QCOMPARE(ShortenEnd("Ein langer Name", 4), "Ein...");
    QCOMPARE(TrimWide("\t a b \r\n"), "a b");
    QCOMPARE(TrimWide("  "), "");
    QCOMPARE(TrimPunctuation("(-Teil 5!?"), "Teil 5");
    QCOMPARE(PadLeft("7", 3, u'0'), "007");
    QCOMPARE(PadRight("1234", 3, u'0'), "1234");
}

void TTextTest::SearchesAndReplaces()
{
    // A missing character gives -1, not zero.
    QCOMPARE(CountChar("abc", u'x'), -1);
    // Positions count from 1, which leaves 0 for "not found".
    QCOMPARE(LastPos("aa", "aaa"), 2);
    QCOMPARE(LastPos("b", "aaa"), 0);
    // Overlapping finds count, at the first and the second letter.
    QCOMPARE(CountOccurrencesWide("aa", "aaa"), 2);
    QCOMPARE(ReplaceAll("aXbX", "X", "XX"), "aXXbXX");
    QCOMPARE(ReplaceFirstWide("aXbX", "X", ""), "abX");
    // Removal repeats until nothing is found: taking "ab" out of "aabb" leaves a new "ab".
    QCOMPARE(RemoveAllWide("aabb", "ab"), "");
    QCOMPARE(RemoveAllWide("xaaabbby", "ab"), "xy");
    QCOMPARE(DoubleBackslashes("\\\\server\\x"), "\\\\\\\\server\\\\x");
}

void TTextTest::SplitsAtTabs()
{
    QString first;
    QString second;
    QString third;
    QVERIFY(SplitAtTwoTabs("a\tb\tc\td", first, second, third));
    // Only the first two tabs split; later ones stay in the third part.
    QCOMPARE(QStringList({first, second, third}), QStringList({"a", "b", "c\td"}));
    QVERIFY(!SplitAtTab("abc", first, second));
    // Without a tab the first part still receives the text, and the second a fixed notice.
    QCOMPARE(QStringList({first, second}), QStringList({"abc", "Invalid String"}));
}

ORVANE_TEST(TTextTest)
#include "text_test.moc"
