/*
 * Checks the helpers that split texts into lists, join them again, drop entries and sort
 * naturally. Splitting is tested from a table in which each text is split twice, without and with
 * an empty last part, since only that part depends on the flag. The other tests call the helpers
 * directly and compare whole lists, so order and case count as well.
 */
#include "foundation/containers/string_lists.h"

#include "support/test_runner.h"

class TStringListsTest : public QObject
{
    Q_OBJECT

private slots:
    void Splits_data();
    void Splits();
    void Joins();
    void RemovesEntries();
    void SortsNaturally();
};

void TStringListsTest::Splits_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QChar>("quote");
    QTest::addColumn<QStringList>("expected");
    QTest::addColumn<bool>("endsEmpty");  // whether there is an empty last part to ask for

    const QChar none;
    QTest::newRow("empty") << "" << none << QStringList() << true;
    // Empty parts in front and in the middle are kept whatever the flag says.
    QTest::newRow("empty parts") << ";a;;b" << none << QStringList{"", "a", "", "b"} << false;
    QTest::newRow("separator at the end") << "a;b;" << none << QStringList{"a", "b"} << true;
    QTest::newRow("quoted") << "\"a;b\";c" << QChar(u'"') << QStringList{"a;b", "c"} << false;
    // Blanks outside the quotes are dropped and those inside kept; the unquoted part keeps its
    // leading blank.
    QTest::newRow("blanks around quotes") << " \" x\" ; y" << QChar(u'"') << QStringList{" x", " y"} << false;
    // A doubled quote does not end the quoted part, and it stays doubled in the result.
    QTest::newRow("quotes inside") << "\"a\"\"b\";c" << QChar(u'"') << QStringList{"a\"\"b", "c"} << false;
    // Only a quote at the start of a part protects separators; this one comes after the a, so the
    // text is split inside it.
    QTest::newRow("quote later in a part")
        << "a\"b;c\"" << QChar(u'"') << QStringList{"a\"b", "c\""} << false;
    // A quote that is never closed is an ordinary character, but the separator after it does not
    // split.
    QTest::newRow("open quote") << "\"a;b" << QChar(u'"') << QStringList{"\"a;b"} << false;
    QTest::newRow("empty quotes at the end") << "a;\"\"" << QChar(u'"') << QStringList{"a"} << true;
}

void TStringListsTest::Splits()
{
    QFETCH(const QString, text);
    QFETCH(const QChar, quote);
    // Not const, because the empty last part is added for the second comparison.
    QFETCH(QStringList, expected);
    QFETCH(const bool, endsEmpty);
    QCOMPARE(SplitString(text, ";", false, quote), expected);
    if (endsEmpty)
        expected += "";
    QCOMPARE(SplitString(text, ";", true, quote), expected);
}

void TStringListsTest::Joins()
{
    QCOMPARE(JoinStrings({"a", "b"}, ";", true), "a;b;");
    QCOMPARE(JoinStrings({}, ";", true), "");
    QCOMPARE(LineCount(""), 1);
    QCOMPARE(LineCount(JoinWideLines({"a", "b"})), 2);
    // An empty separator finds nothing to split at, so the text comes back whole.
    QCOMPARE(SplitString("a;b", ""), QStringList("a;b"));
    QCOMPARE(SplitAtEitherSeparator("a,b;c", ",", ";"), QStringList({"a", "b", "c"}));
}

void TStringListsTest::RemovesEntries()
{
    QStringList list = {"b", "a", "B", "b", "a"};
    // With false the first of equal entries stays. B differs from b and is kept.
    RemoveDuplicates(list, false);
    QCOMPARE(list, QStringList({"b", "a", "B"}));
    list += "b";
    // With true the last one stays: from b a B b the leading b goes, which moves b to the end.
    RemoveDuplicates(list, true);
    QCOMPARE(list, QStringList({"a", "B", "b"}));
    RemoveStringsFromList(list, {"a", "b", "x"});
    QCOMPARE(list, QStringList("B"));
}

void TStringListsTest::SortsNaturally()
{
    // Teil 01 and Teil 1a agree up to the number 1, so the a decides; 9 comes before 10, and the
    // small t does not matter.
    QStringList list = {"Teil 10", "teil 9", "Teil 1a", "Teil 01"};
    SortStringsNatural(list);
    QCOMPARE(list, QStringList({"Teil 01", "Teil 1a", "teil 9", "Teil 10"}));
}

ORVANE_TEST(TStringListsTest)
#include "string_lists_test.moc"
