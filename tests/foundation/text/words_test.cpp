/*
 * Splits sample texts at white space, the no-break space included, and expects upper-case words in
 * their order, repeats kept.
 */
#include "foundation/text/words.h"

#include "support/test_runner.h"

class TWordsTest : public QObject
{
    Q_OBJECT

private slots:
    void SplitsTexts_data();
    void SplitsTexts();
};

void TWordsTest::SplitsTexts_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QStringList>("words");

    QTest::newRow("blanks") << " eins  zwei\r\neins\u00A0drei" << QStringList{"EINS", "ZWEI", "EINS", "DREI"};
    QTest::newRow("ideographs") << "螺丝abc" << QStringList{"螺", "丝", "ABC"};
    // Behind letters or digits an ideograph stays in their word; at the start, as in the row
    // above, each stands alone.
    QTest::newRow("ideograph behind letters") << "M8螺 x" << QStringList{"M8螺", "X"};
    QTest::newRow("nothing") << "  " << QStringList();
}

void TWordsTest::SplitsTexts()
{
    QFETCH(const QString, text);
    QTEST(SplitIntoWords(text), "words");
}

ORVANE_TEST(TWordsTest)
#include "words_test.moc"
