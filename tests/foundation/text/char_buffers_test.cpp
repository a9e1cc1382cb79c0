/*
 * Checks the functions that copy text into raw character buffers and those that create and free
 * such buffers. Sizes given to the copying functions include the closing zero, so a buffer of n
 * holds at most n - 1 characters.
 */
#include "foundation/text/char_buffers.h"

#include "support/test_runner.h"

// Buffers of the exact size lie on the heap, where the address sanitizer sees every byte written too far.
class TCharBuffersTest : public QObject
{
    Q_OBJECT

private slots:
    void CutsToTheBuffer_data();
    void CutsToTheBuffer();
    void MakesBuffers();
    void EndsWhatFillsABuffer();
};

void TCharBuffersTest::CutsToTheBuffer_data()
{
    QTest::addColumn<int>("size");
    QTest::addColumn<QString>("expected");

    QTest::newRow("room to spare") << 9 << "Teil";
    // Four letters and the zero make exactly 5. With 4 the last letter gives way to the zero.
    QTest::newRow("just fits") << 5 << "Teil";
    QTest::newRow("one too small") << 4 << "Tei";
    QTest::newRow("only the zero") << 1 << "";
    QTest::newRow("no room at all") << 0 << "";
}

void TCharBuffersTest::CutsToTheBuffer()
{
    QFETCH(const int, size);
    QFETCH(const QString, expected);
    // The filling of # shows a missing zero, since comparing would then read on past the end of
    // the buffer.
    std::vector<char16_t> wide(size_t(size), u'#');
    std::vector<char16_t> copy(size_t(size), u'#');
    std::vector<char> bytes(size_t(size), '#');

    // The result is the number of characters copied without the zero, for example 3 for a size of
    // 4. CopyWideChars returns its target instead.
    QCOMPARE(CopyWideToBuffer(u"Teil", wide.data(), size), expected.size());
    QCOMPARE(CopyWideChars(copy.data(), u"Teil", size), copy.data());
    QCOMPARE(CopyToCharBuffer("Teil", bytes.data(), size), expected.size());
    // A buffer of size 0 has no room even for the zero, so there is nothing to read.
    if (size > 0) {
        QCOMPARE(QStringView(wide.data()), expected);
        QCOMPARE(QStringView(copy.data()), expected);
        QCOMPARE(QByteArrayView(bytes.data()), expected.toLatin1());
    }
}

void TCharBuffersTest::MakesBuffers()
{
    QCOMPARE(QStringView(NewWideBuffer(u"Öl").get()), u"Öl");
    QCOMPARE(WideStrLen(NewWideBuffer({}).get()), 0);
    QCOMPARE(QByteArrayView(NewAnsiBuffer("ab").get()), "ab");
    // release gives up ownership, so FreeWideBuffer has to free the buffer.
    FreeWideBuffer(NewWideBuffer(u"handed over").release());
    FreeWideBuffer(nullptr);
}

void TCharBuffersTest::EndsWhatFillsABuffer()
{
    const TWideBuffer buffer = AllocWideBuffer(3);
    MoveWideChars(buffer.get(), u"abc", 3);
    // The three characters fill the requested size, so the zero must lie in a place beyond it.
    QCOMPARE(WideStrLen(buffer.get()), 3);
}

ORVANE_TEST(TCharBuffersTest)
#include "char_buffers_test.moc"
