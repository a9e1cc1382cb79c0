/*
 * Checks that files are packed and unpacked as gzip or zlib, and above all what is left when that
 * fails. init writes a fresh source and a target with the text "old" before each test run. The
 * tests pack the source, some then damage or extend the packed file byte by byte, and unpack it
 * over the target. A failure must leave "old" in place.
 */
#include "foundation/files/gzip_file.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "support/test_runner.h"

#include <QTemporaryDir>

class TGzipFileTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void CompressesAndBringsBack_data();
    void CompressesAndBringsBack();
    void UnpacksEveryMember();
    void NamesTheLevelInTheHeader();
    void KeepsTheOldTargetWhenItFails_data();
    void KeepsTheOldTargetWhenItFails();
    void RefusesWhatItCannotDo();

private:
    QTemporaryDir m_root;
    const QString m_source = m_root.filePath("source");
    const QString m_packed = m_root.filePath("packed");
    const QString m_target = m_root.filePath("target");
    QByteArray m_text;
};

void TGzipFileTest::init()
{
    m_text.clear();
    for (int i = 0; i < 50'000; ++i)  // several blocks, packed and unpacked
        m_text += QByteArray::number(i * 7919 % 100'003);
    WriteTextToFile(m_source, m_text);
    WriteTextToFile(m_target, "old");
}

void TGzipFileTest::CompressesAndBringsBack_data()
{
    QTest::addColumn<TCompression>("kind");
    QTest::addColumn<bool>("gzipFirst");
    QTest::addColumn<QByteArray>("text");
    QTest::newRow("zlib") << TCompression::Zlib << false << m_text;
    // The flag sets only which format is tried first; a file of the other format must still be
    // unpacked.
    QTest::newRow("zlib, gzip tried first") << TCompression::ZlibFastest << true << m_text;
    QTest::newRow("gzip, zlib tried first") << TCompression::Gzip << false << m_text;
    QTest::newRow("empty") << TCompression::Gzip << true << QByteArray();
}

void TGzipFileTest::CompressesAndBringsBack()
{
    QFETCH(const TCompression, kind);
    QFETCH(const bool, gzipFirst);
    QFETCH(const QByteArray, text);
    WriteTextToFile(m_source, text);
    QVERIFY(CompressFile(m_source, m_packed, kind));
    QVERIFY(DecompressFile(m_packed, m_target, gzipFirst));
    QCOMPARE(TSourceFile(m_target).readAll(), text);
}

void TGzipFileTest::UnpacksEveryMember()
{
    CompressFile(m_source, m_packed, TCompression::Gzip);
    const QByteArray member = TSourceFile(m_packed).readAll();
    // A gzip file may consist of several members, whose texts are joined. The zero bytes at the
    // end are padding and must be passed over.
    WriteTextToFile(m_packed, member + member + QByteArray(100, '\0'));
    QVERIFY(DecompressGzipFile(m_packed, m_target));
    QCOMPARE(TSourceFile(m_target).readAll(), m_text + m_text);
    // A single byte is the start of another member and not padding, so the file counts as cut off.
    WriteTextToFile(m_packed, member + member.left(1));
    QVERIFY_EXCEPTION_THROWN(DecompressGzipFile(m_packed, m_target), NqException);
}

void TGzipFileTest::NamesTheLevelInTheHeader()
{
    QByteArray standard;
    const std::vector<std::pair<TCompression, QByteArray>> headers = {
        {TCompression::Zlib, "\x78\x9C"},
        {TCompression::ZlibMaximum, "\x78\xDA"},
        {TCompression::ZlibFastest, "\x78\x01"}};
    for (const auto& [kind, header] : headers) {
        CompressFile(m_source, m_packed, kind);
        const QByteArray packed = TSourceFile(m_packed).readAll();
        QCOMPARE(packed.left(2), header);
        if (standard.isEmpty())
            standard = packed;
        // Beyond the two header bytes the three results are equal: the kind changes the level
        // named in the header, not the packed data. The first round compares the standard with
        // itself.
        QCOMPARE(packed.mid(2), standard.mid(2));
    }
}

void TGzipFileTest::KeepsTheOldTargetWhenItFails_data()
{
    QTest::addColumn<TCompression>("kind");
    QTest::addColumn<int>("damagedByte");  // from the end; 0 cuts the last byte off
    // A gzip file ends with four bytes of checksum and four of length. Byte 8 from the end is thus
    // the first of the checksum, byte 1 the last of the length.
    QTest::newRow("gzip checksum") << TCompression::Gzip << 8;
    QTest::newRow("gzip length") << TCompression::Gzip << 1;
    // A zlib stream ends with its checksum and holds no length.
    QTest::newRow("zlib checksum") << TCompression::Zlib << 1;
    QTest::newRow("cut off") << TCompression::Gzip << 0;
}

void TGzipFileTest::KeepsTheOldTargetWhenItFails()
{
    QFETCH(const TCompression, kind);
    QFETCH(const int, damagedByte);
    CompressFile(m_source, m_packed, kind);
    QByteArray packed = TSourceFile(m_packed).readAll();
    if (damagedByte == 0)
        packed.chop(1);
    else
        packed[packed.size() - damagedByte] = char(packed[packed.size() - damagedByte] ^ 1);
    WriteTextToFile(m_packed, packed);

    // DecompressFile reports failure by its result, while the functions for a single format throw.
    QVERIFY(!DecompressFile(m_packed, m_target, true));
    const auto decompress = kind == TCompression::Gzip ? DecompressGzipFile : DecompressZlibFile;
    QVERIFY_EXCEPTION_THROWN(decompress(m_packed, m_target), NqException);
    // The damage sits at the very end, where most of the text is already unpacked. The target may
    // therefore be replaced only after the final check.
    QCOMPARE(TSourceFile(m_target).readAll(), "old");
}

void TGzipFileTest::RefusesWhatItCannotDo()
{
    QVERIFY_EXCEPTION_THROWN(CompressFile(m_source, m_target, TCompression(4)),
                             ENqInvalidCompressionException);
    const QString missing = m_root.filePath("missing");
    QVERIFY(!CompressFile(missing, m_target, TCompression::Zlib));
    QVERIFY(!DecompressFile(missing, m_target, true));
    // Holds for all three calls above: neither the refused kind nor the missing source may touch
    // the target.
    QCOMPARE(TSourceFile(m_target).readAll(), "old");
}

ORVANE_TEST(TGzipFileTest)
#include "gzip_file_test.moc"
