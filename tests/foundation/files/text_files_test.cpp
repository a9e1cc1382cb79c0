/*
 * Checks reading and writing text line by line in four encodings: where lines end, which bytes
 * reach the disk, how much memory a large file takes and what happens on errors.
 * TUnicodeFileWriter and TUnicodeFileReader are tried against each other and against raw bytes.
 * What a writer has written replaces the file at Close() or when it leaves its scope normally;
 * after a failure or an exception the old file must still be there. The tests share one path, so
 * each that reads it writes it first.
 */
#include "foundation/files/text_files.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/full_disk.h"
#include "support/test_runner.h"

#include <QScopeGuard>
#include <QTemporaryDir>
#include <sys/mman.h>
#include <unistd.h>

namespace {

// Takes the second field of statm, the resident pages, and counts 4096 bytes for each: 120 pages
// give 491,520. If the file can't be opened the result is 0.
qint64 ResidentBytes()
{
    QFile file("/proc/self/statm");
    return file.open(QFile::ReadOnly) ? file.readAll().split(' ').value(1).toLongLong() * 4096 : 0;
}

}  // namespace

class TTextFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsLines_data();
    void ReadsLines();
    void WritesLines_data();
    void WritesLines();
    void ReadsAcrossBlocks_data() { AddEncodings(); }
    void ReadsAcrossBlocks();
    void ReadsLargeFilesInSteadyMemory_data() { AddEncodings(); }
    void ReadsLargeFilesInSteadyMemory();
    void ReportsWhatFails();
    void ReportsWhatCanBeReadOnlyInPart();
    void KeepsTheOldFileWhenTheDiskIsFull_data();
    void KeepsTheOldFileWhenTheDiskIsFull();
    void KeepsTheOldFileAfterAnException();

private:
    static void AddEncodings();

    // Must stand before m_path, which is built from it, as members are initialized in the order of
    // their declaration. Nothing here makes "new folder", so the first write has to.
    QTemporaryDir m_folder;
    const QString m_path = m_folder.filePath("new folder/lines.txt");
};

// Pairs each encoding with Qt's own converter, which the memory test uses to make its bytes.
// Latin-1 can stand for ANSI there because ß, the one letter beyond ASCII in that text, has the
// same byte in both.
void TTextFilesTest::AddEncodings()
{
    QTest::addColumn<TTextEncoding>("encoding");
    QTest::addColumn<QStringConverter::Encoding>("qtEncoding");
    QTest::newRow("ANSI") << TTextEncoding::Ansi << QStringConverter::Latin1;
    QTest::newRow("UTF-8") << TTextEncoding::Utf8 << QStringConverter::Utf8;
    QTest::newRow("UTF-16 little-endian") << TTextEncoding::Utf16LittleEndian << QStringConverter::Utf16LE;
    QTest::newRow("UTF-16 big-endian") << TTextEncoding::Utf16BigEndian << QStringConverter::Utf16BE;
}

void TTextFilesTest::ReadsLines_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<bool>("assumeUtf8");
    QTest::addColumn<QStringList>("lines");
    const auto bytes = [](const char* hex) { return QByteArray::fromHex(hex); };
    QTest::newRow("empty") << QByteArray() << false << QStringList();
    QTest::newRow("only a UTF-8 mark") << bytes("EFBBBF") << false << QStringList();
    QTest::newRow("only a UTF-16 mark") << bytes("FFFE") << false << QStringList();
    // The empty line between two line ends counts, but a line end at the very end opens no further
    // line: "a\n" is one line.
    QTest::newRow("no last line end") << QByteArray("a\r\n\r\nb") << false << QStringList{"a", "", "b"};
    QTest::newRow("last line end") << QByteArray("a\n") << false << QStringList{"a"};
    // The length is given because the text contains a NUL. That NUL is dropped, and CR CR LF ends
    // one line, not two.
    QTest::newRow("CR CR LF and NUL") << QByteArray("x\0y\r\r\nz", 7) << false << QStringList{"xy", "z"};
    // Byte 80 is € in Windows-1252 but a control character in Latin-1. The next row reads the same
    // C3A4 as one letter, since UTF-8 is assumed there.
    QTest::newRow("ANSI") << bytes("C3A480") << false << QStringList{"Ã¤€"};
    QTest::newRow("UTF-8 assumed") << bytes("C3A4") << true << QStringList{"ä"};
    QTest::newRow("mark before assumption") << bytes("FFFEE400") << true << QStringList{"ä"};
    // The first character, U+0A00, contains the byte 0A, which must not pass for a line end; the
    // real one is 000A. The single byte 42 at the end makes no character and is dropped.
    QTest::newRow("UTF-16 with an odd byte")
        << bytes("FEFF0A00000A004142") << false << QStringList{"\u0A00", "A"};
}

void TTextFilesTest::ReadsLines()
{
    QFETCH(const QByteArray, bytes);
    QFETCH(const bool, assumeUtf8);
    WriteTextToFile(m_path, bytes);
    TUnicodeFileReader reader(m_path, assumeUtf8);
    QStringList lines;
    while (!reader.Eof())
        lines += reader.ReadLine();
    QTEST(lines, "lines");
    // Reading on after the end gives an empty text, not an error.
    QCOMPARE(reader.ReadLine(), "");
}

void TTextFilesTest::WritesLines_data()
{
    QTest::addColumn<TTextEncoding>("encoding");
    QTest::addColumn<QByteArray>("hex");
    // ANSI gets no mark, € becomes 80, and α, which has no place in the code page, becomes 3f, a
    // question mark. The other rows begin with their mark. The digits are in lower case because
    // toHex() writes them so.
    QTest::newRow("ANSI") << TTextEncoding::Ansi << QByteArray("41803f0d0a");
    QTest::newRow("UTF-8") << TTextEncoding::Utf8 << QByteArray("efbbbf41e282acceb10d0a");
    QTest::newRow("little-endian") << TTextEncoding::Utf16LittleEndian
                                   << QByteArray("fffe4100ac20b1030d000a00");
    QTest::newRow("big-endian") << TTextEncoding::Utf16BigEndian << QByteArray("feff004120ac03b1000d000a");
}

void TTextFilesTest::WritesLines()
{
    QFETCH(const TTextEncoding, encoding);
    const QDateTime date(QDate(2020, 2, 29), QTime(12, 0));
    TUnicodeFileWriter writer(m_path, encoding);
    writer.WriteLine("A€α");
    // Set before closing, and it has to outlast Close(): the reader must report this date and not
    // the time of writing.
    writer.SetFileDate(date);
    writer.Close();
    QTEST(TSourceFile(m_path).readAll().toHex(), "hex");
    QCOMPARE(TUnicodeFileReader(m_path).FileDate(), date);
}

void TTextFilesTest::ReadsAcrossBlocks()
{
    QFETCH(const TTextEncoding, encoding);
    // 300,001 characters in one line, far more than a reader working in blocks would hold at once.
    // The short lines after it grow with their number, so letters and line ends fall at shifting
    // places in the blocks.
    const QString longLine = "x" + QString("äöü").repeated(100'000);
    {
        // There is no Close() here: leaving the scope has to finish the file.
        TUnicodeFileWriter writer(m_path, encoding);
        writer.WriteLine(longLine);
        for (int i = 0; i < 20'000; ++i)
            writer.WriteLine("ä" + QString::number(i));
    }
    TUnicodeFileReader reader(m_path);
    // The reader is told nothing about the encoding and has to find it in the file, even for ANSI,
    // which has no mark.
    QCOMPARE(reader.Encoding(), encoding);
    QCOMPARE(reader.ReadLine(), longLine);
    for (int i = 0; i < 20'000; ++i)
        QCOMPARE(reader.ReadLine(), "ä" + QString::number(i));
    QVERIFY(reader.Eof());
}

void TTextFilesTest::ReadsLargeFilesInSteadyMemory()
{
    QFETCH(const TTextEncoding, encoding);
    QFETCH(const QStringConverter::Encoding, qtEncoding);
    constexpr qint64 fileSize = 100'000'000;
    // 50 MB, so a reader that loads the whole file of 100 MB fails.
    constexpr qint64 allowedGrowth = fileSize / 2;
    const QString line = QString("Schraube, groß;").repeated(80);
    const QByteArray block = QStringEncoder(qtEncoding)((line + "\r\n").repeated(1000));
    TUnicodeFileWriter writer(m_path, encoding);
    qint64 count = 0;
    // Writes ready-made blocks past WriteLine(), which saves time. A line has 15 * 80 = 1200
    // characters, so an ANSI block has 1,202,000 bytes, and 84 blocks, or 84,000 lines, pass the
    // limit.
    for (; writer.Stream()->size() < fileSize; count += 1000)
        writer.Stream()->write(block);
    writer.Close();

    // The sanitizer keeps 230 to 256 MB of freed memory: let it have them before.
    for (int i = 0; i < 300; ++i)
        QByteArray(1'000'000, 'x').detach();

    const qint64 before = ResidentBytes();
    TUnicodeFileReader reader(m_path);
    // Counts down what was written: 0 at the end means that no line was lost or added. Memory is
    // looked at once in 1000 lines, as each look opens a file.
    for (; !reader.Eof(); --count) {
        QCOMPARE(reader.ReadLine().size(), line.size());
        if (count % 1000 == 0)
            QVERIFY(ResidentBytes() < before + allowedGrowth);
    }
    QCOMPARE(count, 0);
}

void TTextFilesTest::ReportsWhatFails()
{
    QVERIFY_EXCEPTION_THROWN(TUnicodeFileReader(m_folder.filePath("missing")), NqException);
    QVERIFY_EXCEPTION_THROWN(TUnicodeFileReader(m_folder.path()), NqException);
    QVERIFY_EXCEPTION_THROWN(TUnicodeFileWriter(m_folder.path(), TTextEncoding::Ansi), NqException);
}

// The memory of this program reads well up to a page that isn't there, as a disk does up to a damaged place.
void TTextFilesTest::ReportsWhatCanBeReadOnlyInPart()
{
    // Maps two pages and gives the second one back, so that the address right after the first
    // leads nowhere. The guard has just the first left to release.
    const size_t page = size_t(sysconf(_SC_PAGESIZE));
    void* pages = mmap(nullptr, 2 * page, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    munmap(static_cast<char*>(pages) + page, page);
    const auto release = qScopeGuard([&] { munmap(pages, page); });
    TSourceFile file("/proc/self/mem");
    // An offset in this file is an address in the process. One page can be read before the
    // failure, and readAll() must throw rather than return that part as if it were the whole.
    QVERIFY(file.seek(qint64(pages)));
    QVERIFY_EXCEPTION_THROWN(file.readAll(), NqException);
}

void TTextFilesTest::KeepsTheOldFileWhenTheDiskIsFull_data()
{
    QTest::addColumn<int>("lines");
    QTest::addColumn<int>("length");
    // With the mark and the line ends this makes 3 + 2 * 1002 = 2007 bytes, a little over the 1500
    // below. The other rows go far beyond.
    QTest::newRow("seen when it closes") << 2 << 1000;
    QTest::newRow("seen while it writes") << 1000 << 1000;
    QTest::newRow("seen in the middle of a line") << 1 << 100'000;
}

void TTextFilesTest::KeepsTheOldFileWhenTheDiskIsFull()
{
    QFETCH(const int, lines);
    QFETCH(const int, length);
    WriteTextToFile(m_path, "old");
    QString message;
    try {
        // Declared before the writer and so destroyed after it: the limit still holds while the
        // writer cleans up, and is gone when the catch block runs.
        const TFullDisk fullDisk(1500);
        TUnicodeFileWriter writer(m_path, TTextEncoding::Utf8);
        for (int i = 0; i < lines; ++i)
            writer.WriteLine(QString(length, u'x'));
        writer.Close();
    } catch (const NqException& error) {
        message = error.Text();
    }
    // The ending is the system's text for a file that exceeds its size limit. Without an exception
    // the message would be empty and fail here too.
    QVERIFY2(message.contains(m_path) && message.endsWith("File too large"), qPrintable(message));
    QCOMPARE(TSourceFile(m_path).readAll(), "old");
    // Hidden files are listed as well, so that a half-written helper file would be noticed.
    QCOMPARE(QDir(m_folder.filePath("new folder")).entryList(QDir::Files | QDir::Hidden), {"lines.txt"});
}

void TTextFilesTest::KeepsTheOldFileAfterAnException()
{
    WriteTextToFile(m_path, "old");
    try {
        TUnicodeFileWriter writer(m_path, TTextEncoding::Ansi);
        writer.WriteLine("half");
        // The writer is destroyed before the catch block starts. Its destructor has to tell this
        // from a normal end of scope and drop "half".
        throw NqException("no more rows");
    } catch (const NqException&) {
        QCOMPARE(TSourceFile(m_path).readAll(), "old");
    }
}

ORVANE_TEST(TTextFilesTest)
#include "text_files_test.moc"
