/*
 * Checks how two texts compare under the different sort kinds: as words, as numbers, or naturally
 * with digit runs taken by value. One data-driven test holds a row for each rule and tries it in
 * both directions, so that swapping the texts must swap the sign. A second test walks through
 * Cyrillic alphabets letter by letter. German is the default locale while the class runs.
 */
#include "foundation/containers/sort_object.h"

#include "support/test_runner.h"

class TSortObjectTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { QLocale::setDefault(QLocale::German); }
    void cleanupTestCase() { QLocale::setDefault(QLocale::system()); }
    void ComparesByKind_data();
    void ComparesByKind();
    void CyrillicLettersStandInTheirAlphabets();
};

void TSortObjectTest::ComparesByKind_data()
{
    QTest::addColumn<TSortKind>("kind");
    QTest::addColumn<QString>("first");
    QTest::addColumn<QString>("second");
    QTest::addColumn<int>("expected");

    // By character code B (66) would stand before a (97).
    QTest::newRow("text without case") << TSortKind::Text << "B"
                                       << "a" << 1;
    QTest::newRow("accents") << TSortKind::Text << "Öse"
                             << "Walze" << -1;
    // The accented epsilon has a lower code than gamma, so code order would give the opposite
    // result.
    QTest::newRow("Greek, some of whose letters look like Latin ones") << TSortKind::Text << "Γάντζος"
                                                                       << "Έδρανο" << -1;
    QTest::newRow("text, not numbers") << TSortKind::Text << "10"
                                       << "9" << -1;
    QTest::newRow("numbers") << TSortKind::Number << "10"
                             << "9" << 1;
    // 1.5 is more than 1.25, although 25 is more than 5 when the digits after the mark are read as
    // a number of their own.
    QTest::newRow("decimals") << TSortKind::Number << "1,5"
                              << "1,25" << 1;
    QTest::newRow("empty is 0") << TSortKind::Number << ""
                                << "0" << 0;
    QTest::newRow("either decimal mark") << TSortKind::Number << "486.00"
                                         << "1284,00" << -1;
    // Read as 1234.5 the first would be greater; as text its 1 stands before the 5.
    QTest::newRow("thousands separators are text") << TSortKind::Number << "1.234,5"
                                                   << "5" << -1;
    QTest::newRow("a text beside a number") << TSortKind::Number << "abc"
                                            << "5" << 1;
    // Common number parsers accept nan as a value, and one that compares with nothing; here it has
    // to count as a word.
    QTest::newRow("words that look like numbers") << TSortKind::Number << "nan"
                                                  << "5" << 1;
    QTest::newRow("natural") << TSortKind::Natural << "Teil10"
                             << "teil9" << 1;
    // Neither case nor the zeros in front count, so the two are equal.
    QTest::newRow("natural with zeros in front") << TSortKind::Natural5 << "a007b"
                                                 << "A7b" << 0;
    // The first is the larger number and yet comes first: a run of nine digits is not compared by
    // its whole value.
    QTest::newRow("natural, nine digits") << TSortKind::Natural << "123456789"
                                          << "99999999" << -1;
}

void TSortObjectTest::ComparesByKind()
{
    QFETCH(const TSortKind, kind);
    QFETCH(const QString, first);
    QFETCH(const QString, second);
    QFETCH(const int, expected);
    QCOMPARE(TSortObject::CompareValues(first, second, kind), expected);
    QCOMPARE(TSortObject::CompareValues(second, first, kind), -expected);
}

void TSortObjectTest::CyrillicLettersStandInTheirAlphabets()
{
    // Each letter is followed by ш and its successor by а. If two neighbours counted as equal,
    // these second letters would decide and give 1 instead of -1.
    for (const QString& alphabet :
         {u"абвгдђежзијклљмнњопрстћуфхцчџш"_qs, u"абвгґдеєжзиіїйклмнопрстуфхцчшщьюя"_qs,
          u"абвгдѓежзѕијклљмнњопрстќуфхцчџш"_qs, u"абвгдежзийклмнопрстуфхцчшщъыьэюя"_qs})
        for (qsizetype i = 1; i < alphabet.size(); ++i)
            QCOMPARE(
                TSortObject::CompareValues(alphabet[i - 1] + u"ш"_qs, alphabet[i] + u"а"_qs, TSortKind::Text),
                -1);
}

ORVANE_TEST(TSortObjectTest)
#include "sort_object_test.moc"
