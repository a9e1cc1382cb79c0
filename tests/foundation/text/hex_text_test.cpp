/*
 * Checks hexadecimal text against numbers, byte strings and streams, including what malformed
 * digits lead to.
 */
#include "foundation/text/hex_text.h"

#include "support/test_runner.h"

#include <QBuffer>

class THexTextTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsNumbers();
    void GoesThereAndBack();
    void WritesToStreams();
};

void THexTextTest::ReadsNumbers()
{
    QCOMPARE(HexTextToInt("1f"), 31);
    QCOMPARE(HexTextToInt("$1F"), 31);
    // Leading zeros don't count towards the 32 bits, and FFFFFFFF wraps to -1.
    QCOMPARE(HexTextToInt("0000FFFFFFFF"), -1);
    for (const QString& text : QStringList{"", "$", "DEL", " 5", "-5", "0x5", "1FFFFFFFF"})
        QCOMPARE(HexTextToInt(text), 0);
}

void THexTextTest::GoesThereAndBack()
{
    QCOMPARE(StrToHex("AB\xff"), "4142FF");
    QCOMPARE(HexToStr("4142ff"), "AB\xff");
    // An unreadable pair yields a zero byte, so the expected value needs its explicit length of 3.
    QCOMPARE(HexToStr("41xx42"), QByteArray("A\0B", 3));
    QCOMPARE(HexToStr("414"), "");
}

void THexTextTest::WritesToStreams()
{
    QBuffer stream;
    stream.setData("12345");
    QVERIFY(stream.open(QIODevice::ReadWrite));
    stream.seek(3);
    // Writing starts at the beginning despite the seek to 3, and the odd last digit is dropped.
    QVERIFY(HexTextToStream("41424", stream));
    QCOMPARE(stream.data(), "AB345");
    QVERIFY(!HexTextToStream("4344x5", stream));
    QCOMPARE(stream.data(), "AB345");
    QCOMPARE(StreamToHexText(stream), "4142333435");
}

ORVANE_TEST(THexTextTest)
#include "hex_text_test.moc"
