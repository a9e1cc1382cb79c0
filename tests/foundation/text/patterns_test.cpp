/*
 * Checks three ways to test text against a pattern, wildcards, character sets and regular
 * expressions, together with a check of e-mail addresses. A wildcard pattern can be asked to cover
 * the whole text or just its beginning, so each table row states both answers. The remaining tests
 * mix hits and near misses, placed right beside the limits of a pattern.
 */
#include "foundation/text/patterns.h"

#include "support/test_runner.h"

class TPatternsTest : public QObject
{
    Q_OBJECT

private slots:
    void MatchesWildcards_data();
    void MatchesWildcards();
    void IgnoresCaseOnDemand();
    void EndsOnManyStars();
    void MatchesCharacters();
    void FindsGroups();
    void ChecksEmailAddresses();
};

void TPatternsTest::MatchesWildcards_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("pattern");
    QTest::addColumn<bool>("matchesWhole");
    QTest::addColumn<bool>("matchesBeginning");

    QTest::newRow("plain") << "abc"
                           << "abc" << true << true;
    QTest::newRow("beginning") << "abcd"
                               << "abc" << false << true;
    QTest::newRow("text too short") << "ab"
                                    << "abc" << false << false;
    QTest::newRow("star inside") << "abc"
                                 << "a*c" << true << true;
    QTest::newRow("star inside, more text") << "abcd"
                                            << "a*c" << false << true;
    // The first "ab" with its c fits the beginning but leaves text over; the star has to reach on
    // to the second one, where "abd" ends the text.
    QTest::newRow("star takes a second chance") << "abcxabd"
                                                << "*ab?" << true << true;
    QTest::newRow("star for nothing") << "ac"
                                      << "a**c*" << true << true;
    QTest::newRow("question mark needs one") << "ab"
                                             << "ab?" << false << false;
    // An empty pattern fits any beginning but covers only an empty text.
    QTest::newRow("empty pattern") << "a"
                                   << "" << false << true;
    QTest::newRow("both empty") << ""
                                << "" << true << true;
    // A star in the text is an ordinary character and must not act as a wildcard.
    QTest::newRow("star in the text") << "a*b"
                                      << "a?c" << false << false;
}

void TPatternsTest::MatchesWildcards()
{
    QFETCH(const QString, text);
    QFETCH(const QString, pattern);
    QTEST(MatchesWildcard(text, pattern, Qt::CaseSensitive, true), "matchesWhole");
    QTEST(MatchesWildcard(text, pattern, Qt::CaseSensitive, false), "matchesBeginning");
}

void TPatternsTest::IgnoresCaseOnDemand()
{
    QVERIFY(MatchesWildcard(u"Übersicht", u"ü*S", Qt::CaseInsensitive, false));
    QVERIFY(!MatchesWildcard(u"Katalog", u"kat", Qt::CaseSensitive, false));
}

void TPatternsTest::EndsOnManyStars()
{
    // The b is missing from the text, so matching must fail. Trying each way to share 5000 letters
    // among 50 stars would practically not end, so this passes only if the search gives up earlier
    // choices.
    QVERIFY(
        !MatchesWildcard(QString(5000, u'a'), QString("*a").repeated(50) + u'b', Qt::CaseSensitive, true));
}

void TPatternsTest::MatchesCharacters()
{
    // Two dots make a range, open on one side if a limit is missing: "..!" reaches up to the
    // exclamation mark and "ü.." starts at ü. Other patterns list single characters, and an empty
    // one matches nothing.
    const QStringList patterns = {"", "-", "0..9", "..!", "ü..", "xyz", "a.b."};
    for (const QChar character : QStringView(u"-059!üÿyab."))
        QVERIFY2(CharMatchesAnyPattern(character, patterns), qPrintable(QString(character)));
    // Near misses: the quotation mark follows "!", the slash and colon enclose the digits, c
    // follows b, and w precedes x.
    for (const QChar character : QStringView(u"\"/:cw"))
        QVERIFY2(!CharMatchesAnyPattern(character, patterns), qPrintable(QString(character)));
}

void TPatternsTest::FindsGroups()
{
    QCOMPARE(RegExMatchGroup("(\\d+)-(\\d+)", "Nr. 4711-08", 0), "4711-08");
    QCOMPARE(RegExMatchGroup("(\\d+)-(\\d+)", "Nr. 4711-08", 2, true), "08");
    // An empty expression gives an empty result even with messages switched on.
    QCOMPARE(RegExMatchGroup("", "a", 0, true), "");
    // One expression finds nothing and the other is invalid; both end the same way, and the last
    // argument decides whether a message replaces the empty result.
    for (const QString& expression : QStringList{"b", "(a"}) {
        QCOMPARE(RegExMatchGroup(expression, "a", 0), "");
        QVERIFY(RegExMatchGroup(expression, "a", 0, true).endsWith("Keine Übereinstimmung gefunden"));
    }
}

void TPatternsTest::ChecksEmailAddresses()
{
    QVERIFY(IsValidEmailAddress("ersatz-teile.2@werk_1.example"));
    for (const QString& text : QStringList{"", "werk.example", "a@b@c", "a b@c", "ä@b", "a@b;c@d"})
        QVERIFY2(!IsValidEmailAddress(text), qPrintable(text));
}

ORVANE_TEST(TPatternsTest)
#include "patterns_test.moc"
