/*
 * Checks lists and maps of texts that are written as one run of zero-terminated texts and read
 * back, in narrow and in wide characters. Each text carries a leading s, and one more zero ends
 * the run. Besides the way there and back, the tests fix the exact bytes, the refusal of runs
 * without the s and the cutting at a buffer's end.
 */
#include "foundation/containers/null_separated_list.h"

#include "foundation/system/errors.h"
#include "support/test_runner.h"

class TNullSeparatedListTest : public QObject
{
    Q_OBJECT

private slots:
    void GoesThereAndBack_data();
    void GoesThereAndBack();
    void WritesTheAgreedBytes();
    void RefusesOtherForms();
    void KeepsWholeTextsInABuffer();
};

void TNullSeparatedListTest::GoesThereAndBack_data()
{
    QTest::addColumn<QStringList>("texts");

    QTest::newRow("none") << QStringList();
    // An empty text is written as s and a zero. Without the s it would be a bare zero and look
    // like the end of the run.
    QTest::newRow("empty texts") << QStringList{"", "", "a", ""};
    QTest::newRow("umlauts") << QStringList{"Öl", "s", "€"};
    QTest::newRow("long") << QStringList(3000, "Schraube");
}

void TNullSeparatedListTest::GoesThereAndBack()
{
    QFETCH(const QStringList, texts);
    QCOMPARE(NullBasedStringToList(ListToNullBasedString(texts).get()), texts);
    // The flag selects UTF-8 and has to be the same for writing and reading.
    QCOMPARE(NullBasedStringToList(ListToNullBasedString(texts, true).get(), true), texts);
    QCOMPARE(NullBasedWideStringToList(WideListToNullBasedString(texts).get()), texts);
}

void TNullSeparatedListTest::WritesTheAgreedBytes()
{
    // The lengths are given because the expected bytes contain zeros: s A 0 for the first text, s
    // 0 for the empty one, and the closing 0 make 6.
    QCOMPARE(QByteArray(ListToNullBasedString({"A", ""}).get(), 6), QByteArray("sA\0s\0\0", 6));
    QCOMPARE(QByteArray(ListToNullBasedString({}).get(), 2), QByteArray("\0\0", 2));
    TMapStrToStr map;
    map.SetValue("b", "2");
    // The value is cut at its zero character, so only 1 comes back and the x is lost.
    map.SetValue("a", QString("1") + QChar() + u'x');
    QCOMPARE(NullBasedWideStringToList(MapToNullBasedString(map).get()), QStringList({"a", "1", "b", "2"}));
}

void TNullSeparatedListTest::RefusesOtherForms()
{
    QVERIFY_EXCEPTION_THROWN(NullBasedStringToList("x"), NqException);
    // The first text is well formed; the second one, b, lacks the s.
    QVERIFY_EXCEPTION_THROWN(NullBasedWideStringToList(u"sa\0b"), NqException);
    QCOMPARE(NullBasedStringToList(nullptr), QStringList());
}

void TNullSeparatedListTest::KeepsWholeTextsInABuffer()
{
    const QStringList texts = {"a", "Öl", "c"};  // 3, 4 (in UTF-8 5) and 3 bytes, and the last zero
    for (int size = 0; size <= 12; ++size) {
        std::vector<char> buffer(size_t(size), '#');  // on the heap, under the eyes of the address sanitizer
        // The closing zero needs room too: 3 + 1 = 4 bytes for one text, 3 + 5 + 1 = 9 for two and
        // 12 for all three.
        const int fitting = size < 4 ? 0 : size < 9 ? 1 : size < 12 ? 2 : 3;
        QCOMPARE(ListToNullBasedBuffer(texts, buffer.data(), size, true), fitting == 3);
        // With no byte at all there is not even a closing zero to read; from one byte on the
        // buffer must be a complete run.
        if (size > 0)
            QCOMPARE(NullBasedStringToList(buffer.data(), true), texts.first(fitting));
    }
}

ORVANE_TEST(TNullSeparatedListTest)
#include "null_separated_list_test.moc"
