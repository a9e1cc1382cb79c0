/*
 * Checks TCrypt in its four modes and with its ways of padding, then the hex and Base64 texts
 * around it and the conversion of whole files. Fixed results pin down the exact bytes, while round
 * trips show that deciphering undoes enciphering. What the settings tests expect depends on the
 * keys that GetBuiltInKeys() returns, so other keys there need other results here.
 */
#include "foundation/system/crypt.h"

#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "support/test_runner.h"

#include <QBuffer>

class TCryptTest : public QObject
{
    Q_OBJECT

private slots:
    void EnciphersInEveryMode_data();
    void EnciphersInEveryMode();
    void GivesBackWhatWentIn_data();
    void GivesBackWhatWentIn();
    void PadsOnlyPartOfBlock();
    void EnciphersSettings();
    void ReportsDamagedTexts();
    void ConvertsFiles();
    void LeavesFilesAlone();
    void EncodesBase64();
};

namespace {

// Makes a new object for each call, so that every text starts from the same vector and no result
// depends on an earlier one. With feedback and zero padding the result is as long as the text.
TCrypt ValueCrypt()
{
    TCrypt crypt;
    crypt.SetKey(GetBuiltInKeys().value);
    crypt.SetCipherMode(TCipherMode::CipherFeedback);
    crypt.SetZeroPadding(true);
    return crypt;
}

// A failed check returns from this helper alone: the failure is recorded, but the calling test
// goes on.
void WriteFile(const QString& path, const QByteArray& data)
{
    QFile file(path);
    QVERIFY(file.open(QIODevice::WriteOnly));
    QCOMPARE(file.write(data), data.size());
}

QByteArray ReadFile(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
}

}  // namespace

void TCryptTest::EnciphersInEveryMode_data()
{
    QTest::addColumn<TCipherMode>("mode");
    QTest::addColumn<QByteArray>("expected");
    QTest::newRow("ECB") << TCipherMode::ElectronicCodebook << QByteArray("5bb728228c357672a82a707687824a91");
    QTest::newRow("CBC") << TCipherMode::CipherBlockChaining
                         << QByteArray("f910aaac27b4f689197c4c8dbea00a5e");
    // The first 8 bytes equal those of OFB below, as both modes combine the first block with the
    // same enciphered vector. They part from the second block on.
    QTest::newRow("CFB") << TCipherMode::CipherFeedback << QByteArray("6a419ef0416898124cf499a005828efc");
    QTest::newRow("OFB") << TCipherMode::OutputFeedback << QByteArray("6a419ef041689812a53faf1edd46ab34");
}

void TCryptTest::EnciphersInEveryMode()
{
    QFETCH(const TCipherMode, mode);
    TCrypt crypt;
    crypt.SetKey(GetBuiltInKeys().value);
    crypt.SetCipherMode(mode);
    // 14 bytes go in, so the last block is incomplete and the padding shows in the result, which
    // has 16.
    QTEST(crypt.Encrypt("Orvane" + QByteArray(8, '\0')).toHex(), "expected");
}

void TCryptTest::GivesBackWhatWentIn_data()
{
    QTest::addColumn<TCipherMode>("mode");
    QTest::addColumn<bool>("hasZeroPadding");
    QTest::newRow("padded") << TCipherMode::CipherBlockChaining << false;
    QTest::newRow("padded feedback") << TCipherMode::CipherFeedback << false;
    QTest::newRow("same length") << TCipherMode::CipherBlockChaining << true;
    QTest::newRow("same length without chain") << TCipherMode::ElectronicCodebook << true;
    QTest::newRow("same length with feedback") << TCipherMode::OutputFeedback << true;
}

void TCryptTest::GivesBackWhatWentIn()
{
    QFETCH(const TCipherMode, mode);
    QFETCH(const bool, hasZeroPadding);
    TCrypt crypt;
    crypt.SetCipherMode(mode);
    crypt.SetZeroPadding(hasZeroPadding);
    // Sizes on both sides of the 8-byte block, and large ones for the stream. One object serves
    // all of them in both directions, so no run may leave anything behind for the next.
    for (const int size : {0, 1, 7, 8, 13, 64 * 1024, 200'001}) {
        // The second half is NULs: size 13 gives 6 times x and 7 NULs. They belong to the data and
        // must not be taken off as padding.
        QByteArray data = QByteArray(size, 'x').replace(size / 2, size, QByteArray(size - size / 2, '\0'));
        QByteArray enciphered = crypt.Encrypt(data);
        // Ordinary padding adds 1 to 8 bytes, even to full blocks: 7 becomes 8, 8 becomes 16 and 0
        // becomes 8.
        QCOMPARE(enciphered.size(), hasZeroPadding ? size : size / 8 * 8 + 8);

        QBuffer source(&enciphered);
        QBuffer target;
        QVERIFY(source.open(QIODevice::ReadOnly) && target.open(QIODevice::WriteOnly));
        QVERIFY(crypt.DecryptStream(source, target));
        QVERIFY2(target.data() == data, qPrintable(QString::number(size)));
    }
}

void TCryptTest::PadsOnlyPartOfBlock()
{
    TCrypt crypt;
    crypt.SetNoExtraPadBlock(true);
    // Four UTF-16 characters fill a block of 8 bytes exactly, so no second block follows: 16 hex
    // digits.
    const QString four = crypt.EncryptWideToHex("abcd");
    QCOMPARE(four.size(), 16);
    QCOMPARE(crypt.DecryptHexToWide(four), "abcd");
    // The 6 bytes of "abc" are filled up with 00 02. With this setting deciphering leaves them in
    // place, and read as little-endian they are the character U+0200.
    QCOMPARE(crypt.DecryptHexToWide(crypt.EncryptWideToHex("abc")), QString("abc") + QChar(0x0200));
}

void TCryptTest::EnciphersSettings()
{
    const TBuiltInKeys keys = GetBuiltInKeys();
    // The older form puts the salt before the value and enciphers one byte per character: 24 + 6 =
    // 30 bytes, or 40 characters of Base64. After deciphering, mid(24) cuts the salt off again.
    const QByteArray older =
        EncryptWithPassPhrase(WideToCp1252(keys.valueSalt + "Geheim"), keys.valuePassPhrase);
    QCOMPARE(EncodeBase64(older), "PceFajx1cEdxxln9MfL+exUpEjWUdXW9DKr1Akxz");
    QCOMPARE(DecryptWithPassPhrase(older, keys.valuePassPhrase).mid(24), "Geheim");

    QCOMPARE(ValueCrypt().EncryptWideToHex("Geheim"), "62338D91470DFD12DF9D4D37");
    QCOMPARE(ValueCrypt().EncryptWideToHex("Ключ1"), "3F37D3956109DF163BCE");
    // Digits may be in lower case, and a single one left over at the end is ignored.
    QCOMPARE(ValueCrypt().DecryptHexToWide("3f37d3956109df163bceA"), "Ключ1");
    QCOMPARE(ValueCrypt().EncryptWideToHex(""), "");
    QCOMPARE(ValueCrypt().DecryptHexToWide(""), "");
}

void TCryptTest::ReportsDamagedTexts()
{
    QVERIFY_EXCEPTION_THROWN(ValueCrypt().DecryptHexToWide("62338D91470DFD12xF9D4D37"), NqException);
    // A whole block, but made with another key and mode, so no valid padding comes out.
    QVERIFY_EXCEPTION_THROWN(TCrypt().DecryptHexToWide("62338D91470DFD12"), NqException);
    // Three ways to be wrong: a length that isn't a multiple of 4, a = in the middle and a letter
    // outside the alphabet.
    QVERIFY_EXCEPTION_THROWN(DecodeBase64("QUI"), NqException);
    QVERIFY_EXCEPTION_THROWN(DecodeBase64("QU=I"), NqException);
    QVERIFY_EXCEPTION_THROWN(DecodeBase64("QÜII"), NqException);
}

void TCryptTest::ConvertsFiles()
{
    const QTemporaryDir folder;
    const QString plain = folder.filePath("plain.xml");
    const QByteArray document = "<?xml version=\"1.0\"?>" + QByteArray(100'000, '\0');
    WriteFile(plain, document);

    // Neither of these two folders exists yet; the conversion has to make them.
    const QString enciphered = folder.filePath("new/folder/enciphered.xml");
    QVERIFY(EncryptFileToFile(plain, enciphered, "Paßwort"));
    QVERIFY(DecryptFileToFile(enciphered, folder.filePath("again.xml"), "Paßwort"));
    QCOMPARE(ReadFile(folder.filePath("again.xml")), document);

    // True means that the bytes were converted, not that the password fitted. Here a wrong one
    // shows only in the content.
    QVERIFY(DecryptFileToFile(enciphered, folder.filePath("wrong.xml"), "Passwort"));
    QVERIFY(!ReadFile(folder.filePath("wrong.xml")).startsWith("<?xml"));

    EncryptFileInPlace(plain, "Paßwort");
    // The same text and password give the same bytes, in place or in another file.
    QCOMPARE(ReadFile(plain), ReadFile(enciphered));
}

void TCryptTest::LeavesFilesAlone()
{
    const QTemporaryDir folder;
    const QString missing = folder.filePath("missing");
    const QString damaged = folder.filePath("damaged");
    WriteFile(damaged, "no cipher text");

    // Must pass quietly and not create the file.
    EncryptFileInPlace(missing, "x");
    QVERIFY(!EncryptFileToFile(missing, folder.filePath("target"), "x"));
    QVERIFY(!DecryptFileToFile(damaged, folder.filePath("target"), "x"));
    QVERIFY(!EncryptFileToFile(damaged, damaged, "x"));
    // The target would lie inside a file, so it can't be created. This throws, while the
    // unsuitable sources above just return false.
    QVERIFY_EXCEPTION_THROWN(EncryptFileToFile(damaged, damaged + "/target", "x"), NqException);
    QCOMPARE(ReadFile(damaged), "no cipher text");
    // Refused conversions must not leave a target behind, not even an empty one.
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("damaged"));
}

void TCryptTest::EncodesBase64()
{
    // The bits of FB FF 00 in groups of six are 62, 63, 60 and 0, which covers both special
    // characters, + and /. The length is given because of the NUL.
    QCOMPARE(EncodeBase64(QByteArray("\xFB\xFF\0", 3)), "+/8A");
    QCOMPARE(EncodeBase64("A"), "QQ==");
    QCOMPARE(EncodeBase64(""), "");
    QCOMPARE(DecodeBase64("+/8A"), QByteArray("\xFB\xFF\0", 3));
    QCOMPARE(DecodeBase64("QQ=="), "A");
    QCOMPARE(DecodeBase64(""), "");
}

ORVANE_TEST(TCryptTest)
#include "crypt_test.moc"
