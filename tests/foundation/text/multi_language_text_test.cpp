/*
 * Checks a value that holds one text per language, in the order in which languages were added.
 * Value builds such a value from pairs and Text prints it in stored order, so comparisons of the
 * printed form also cover order, upper-case codes and empty texts. The tests go from lookup over
 * two kinds of equality to merging and change reports.
 */
#include "foundation/text/multi_language_text.h"

#include "support/test_runner.h"

class TMultiLanguageTextTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsLanguagesInAnyCase();
    void Compares_data();
    void Compares();
    void TakesTextsOfAnother();
    void ReportsChangesButNotToCopies();
};

using TTexts = QList<std::pair<QString, QString>>;

static TArvMultiSprache Value(const TTexts& texts)
{
    TArvMultiSprache value;
    for (const auto& [language, text] : texts)
        value.SetText(language, text);
    return value;
}

static QString Text(const TArvMultiSprache& value)
{
    QString text;
    for (const QString& language : value.GetLanguages())
        text += language + "=" + value.GetText(language) + " ";
    return text;
}

void TMultiLanguageTextTest::FindsLanguagesInAnyCase()
{
    // "FR" finds the entry made as "fr" and replaces its text in place, so French stays first.
    TArvMultiSprache value = Value({{"fr", "a"}, {"de", "b"}, {"FR", "c"}});
    QCOMPARE(Text(value), "FR=c DE=b ");
    QCOMPARE(value.GetText("De"), "b");
    QVERIFY(value.HasLanguage("dE"));
    QCOMPARE(value.GetText("EN"), "");
    // A language that is already there keeps its text; just the new one starts empty.
    value.AddLanguages({"de", "en"});
    QCOMPARE(Text(value), "FR=c DE=b EN= ");
    value.ClearTexts();
    // Clearing empties the texts but keeps the three languages, and IsEmpty looks at the texts
    // alone.
    QCOMPARE(value.Count(), 3);
    QVERIFY(value.IsEmpty());
    value.SetLanguages({"it"});
    QCOMPARE(Text(value), "IT= ");
}

void TMultiLanguageTextTest::Compares_data()
{
    QTest::addColumn<TTexts>("first");
    QTest::addColumn<TTexts>("second");
    QTest::addColumn<bool>("isEqual");
    QTest::addColumn<bool>("isEquivalent");

    QTest::newRow("both empty") << TTexts{} << TTexts{} << true << true;
    QTest::newRow("other order") << TTexts{{"DE", "a"}, {"EN", "b"}} << TTexts{{"en", "b"}, {"de", "a"}}
                                 << true << true;
    // An empty text matters for IsEqual, whereas IsEquivalent treats it like a missing language.
    QTest::newRow("empty text") << TTexts{{"DE", "a"}} << TTexts{{"DE", "a"}, {"EN", ""}} << false << true;
    QTest::newRow("empty texts in other languages")
        << TTexts{{"DE", ""}} << TTexts{{"EN", ""}} << false << true;
    QTest::newRow("letter case") << TTexts{{"DE", "a"}} << TTexts{{"DE", "A"}} << false << false;
    QTest::newRow("another language") << TTexts{{"DE", "a"}} << TTexts{{"EN", "a"}} << false << false;
}

void TMultiLanguageTextTest::Compares()
{
    QFETCH(const TTexts, first);
    QFETCH(const TTexts, second);
    QTEST(Value(first).IsEqual(Value(second)), "isEqual");
    QTEST(Value(first).IsEquivalent(Value(second)), "isEquivalent");
}

void TMultiLanguageTextTest::TakesTextsOfAnother()
{
    const TArvMultiSprache value = Value({{"DE", "a"}, {"EN", "b"}});
    const TArvMultiSprache source = Value({{"EN", ""}, {"DE", "x"}, {"FR", "y"}});

    TArvMultiSprache merged = value;
    // MergeFrom takes over empty texts and adds languages, UpdateFrom touches only languages
    // already present, and MergeNonEmptyFrom adds languages but skips empty texts, so EN keeps
    // "b".
    merged.MergeFrom(source);
    QCOMPARE(Text(merged), "DE=x EN= FR=y ");
    TArvMultiSprache updated = value;
    updated.UpdateFrom(source);
    QCOMPARE(Text(updated), "DE=x EN= ");
    TArvMultiSprache filled = value;
    filled.MergeNonEmptyFrom(source);
    QCOMPARE(Text(filled), "DE=x EN=b FR=y ");
}

void TMultiLanguageTextTest::ReportsChangesButNotToCopies()
{
    // Declared before the value whose handler refers to it, so it lives longer.
    int changes = 0;
    TArvMultiSprache value = Value({{"DE", "a"}});
    value.isFile = true;
    value.onChange = [&] { ++changes; };
    // A copy takes isFile along but not the handler, or changing the copy would be counted here.
    TArvMultiSprache copy = value;
    copy.SetText("DE", "b");
    QVERIFY(copy.isFile);
    QCOMPARE(changes, 0);

    // Assignment keeps the target's own handler and reports once.
    value = copy;
    QCOMPARE(value.GetText("DE"), "b");
    QCOMPARE(changes, 1);
    // Merging this single language raises the count by two, from 1 to 3.
    value.MergeFrom(copy);
    QCOMPARE(changes, 3);
}

ORVANE_TEST(TMultiLanguageTextTest)
#include "multi_language_text_test.moc"
