/*
 * Checks an ini file that is read into memory, changed there and written back only if something
 * changed. The tests put raw bytes on disk, work through TBigIniFile, and compare either the
 * values or the bytes of the file afterwards. Options and the callback for repeated sections must
 * be set before SetFileName, which does the reading. Pending changes are written by Flush, by a
 * change of the file name and when the object goes away.
 */
#include "foundation/files/big_ini_file.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

#include <QTemporaryDir>

class TBigIniFileTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this before every test function and every data row, so each starts with an
    // empty file.
    void init() { WriteTextToFile(m_path, ""); }
    void ReadsSectionsAndKeys();
    void CleansLinesAsTold();
    void KeepsTheFirstOfRepeatedSections();
    void LetsTheCallerMergeRepeatedSections();
    void WritesOnlyChanges();
    void ReadsUtf8WithoutAMark();
    void KeepsTheEncodingOfTheFile_data();
    void KeepsTheEncodingOfTheFile();
    void BringsBackNumbersAndDates_data();
    void BringsBackNumbersAndDates();
    void TakesDefaultsForWhatIsNoNumber();
    void RefusesWhatWouldNotComeBack();

private:
    // Must stay in front of m_path, which is built from it; members are initialised in the order
    // of their declaration.
    QTemporaryDir m_root;
    const QString m_path = m_root.filePath("settings.ini");
};

void TBigIniFileTest::ReadsSectionsAndKeys()
{
    WriteTextToFile(m_path, "lost=1\r\n[START]\r\nUSER\\ViewerSprache=DE\r\n;x=1\r\n\r\nno key\r\n"
                            "blank = a=b\r\n=empty\r\n\x1A\r\n[Empty]\r\n");
    // The backslash and the capital letters still have to lead to settings.ini.
    const TBigIniFile file(m_root.path() + "\\SETTINGS.INI");
    QCOMPARE(file.ReadSections(), QStringList({"START", "Empty"}));
    QCOMPARE(file.ReadSection("start"), QStringList({"USER\\ViewerSprache", ";x", "blank "}));
    // The line without a key and the one that begins with = count as lines, though not as keys.
    // The blank line and the one holding only the control character 1A are left out.
    QCOMPARE(file.ReadSectionValues("START").size(), 5);
    QCOMPARE(file.ReadString("Start", "user\\viewersprache", "EN"), "DE");
    // The blank before the = belongs to the key, so blank without it is not found and the default
    // comes back. The value starts right after the first =.
    QCOMPARE(file.ReadString("START", "blank", "EN"), "EN");
    QCOMPARE(file.ReadString("START", "blank "), " a=b");
    // ValueExists minds the case of the key, unlike ReadString and SectionExists.
    QVERIFY(!file.ValueExists("START", "user\\viewersprache"));
    QVERIFY(file.ValueExists("START", "USER\\ViewerSprache"));
    QVERIFY(file.SectionExists("empty"));
}

void TBigIniFileTest::CleansLinesAsTold()
{
    WriteTextToFile(m_path, "[A]\n;x=1\nno key\na \t=\t \"b = c\"\nd='\ne=f  \n  \n");
    TBigIniFile file;
    file.skipCommentLines = file.keyLinesOnly = file.trimAroundEquals = true;
    file.stripValueQuotes = file.trimLineEnds = true;
    file.SetFileName(m_path);
    // Only the outer quotes of a go and the second = stays. The single quote of d has no partner
    // and is kept. Comment, keyless and blank lines disappear.
    QCOMPARE(file.ReadSectionValues("A"), QStringList({"a=b = c", "d='", "e=f"}));
}

void TBigIniFileTest::KeepsTheFirstOfRepeatedSections()
{
    const QByteArray text = "[A]\r\nx=1\r\n[b]\r\ny=1\r\n[a]\r\nz=1\r\n";
    WriteTextToFile(m_path, text);
    {
        const TBigIniFile file(m_path);
        QCOMPARE(file.ReadSections(), QStringList({"A", "b"}));
        QCOMPARE(file.ReadSectionValues("a"), QStringList("x=1"));
    }
    // The second [a] is left out when reading, but as nothing was changed it must survive in the
    // file.
    QCOMPARE(TSourceFile(m_path).readAll(), text);
}

void TBigIniFileTest::LetsTheCallerMergeRepeatedSections()
{
    WriteTextToFile(m_path, "[A]\r\nx=1\r\n[b]\r\ny=1\r\n[a]\r\nz=1\r\n[A]\r\nw=1\r\n");
    TBigIniFile file;
    // Called for each repetition with the lines of both sections. Returning false drops the
    // earlier section and keeps the later one, which has taken over the lines: first x and z, then
    // x, z and w. So the section ends up at the place and with the spelling of the last one.
    file.onDuplicateSection = [](const QString&, QStringList& earlier, QStringList& later) {
        later = earlier + later;
        return false;
    };
    file.SetFileName(m_path);
    QCOMPARE(file.ReadSections(), QStringList({"b", "A"}));
    QCOMPARE(file.ReadSectionValues("a"), QStringList({"x=1", "z=1", "w=1"}));
}

void TBigIniFileTest::WritesOnlyChanges()
{
    const QByteArray text = "lost\r\n[A]\r\nx=1\r\n[B]\r\ny=2\r\n";
    WriteTextToFile(m_path, text);
    TBigIniFile file(m_path);
    // The same value under another case of the section name is no change.
    file.WriteString("a", "x", "1");
    // Deleting from an unknown section creates it in memory, but that alone does not cause the
    // file to be written.
    file.DeleteKey("New", "x");
    QVERIFY(file.SectionExists("New"));
    file.Flush();
    QCOMPARE(TSourceFile(m_path).readAll(), text);

    file.WriteBool("A", "X", true);
    file.WriteInteger("C", "z", -5);
    // An empty key together with an empty value removes the whole section.
    file.WriteString("B", "", "");
    file.Flush();
    // Once written, the file is built anew from the sections: the line before the first section is
    // gone, the key has its new spelling, and a blank line follows each section.
    QCOMPARE(TSourceFile(m_path).readAll(), "[A]\r\nX=1\r\n\r\n[C]\r\nz=-5\r\n\r\n");
    // This was the only key of the section, and a section left empty is not written.
    file.DeleteKey("c", "Z");
    // Giving up the file name has to save the pending deletion first, as no Flush was called.
    file.SetFileName("");
    QCOMPARE(TSourceFile(m_path).readAll(), "[A]\r\nX=1\r\n\r\n");
}

void TBigIniFileTest::ReadsUtf8WithoutAMark()
{
    // The first text holds ü as the two bytes of UTF-8. The second has the single byte FC, which
    // is not valid UTF-8, so it must be read as ANSI.
    for (const QByteArray& text : {QByteArray("f\xC3\xBCr Pumpen"), QByteArray("f\xFCr Pumpen")}) {
        WriteTextToFile(m_path, "[A]\nx=" + text);
        QCOMPARE(TBigIniFile(m_path).ReadString("A", "x"), "für Pumpen");
    }
}

void TBigIniFileTest::KeepsTheEncodingOfTheFile_data()
{
    QTest::addColumn<QByteArray>("before");
    QTest::addColumn<QString>("value");
    QTest::addColumn<bool>("isUtf16");
    QTest::newRow("ANSI") << QByteArray() << "ä€" << false;
    QTest::newRow("more than ANSI can hold") << QByteArray() << "α" << true;
    // A file with a UTF-8 mark is written back as UTF-16.
    QTest::newRow("UTF-8") << QByteArray("\xEF\xBB\xBF") << "ä" << true;
    QTest::newRow("UTF-8 without a mark") << QByteArray("[A]\ny=\xC3\xBC") << "ä" << false;
    // In ANSI these two characters are the bytes C3 A4, which are also the UTF-8 form of ä. Only
    // UTF-16 brings them back unchanged.
    QTest::newRow("ANSI that would be read as UTF-8") << QByteArray() << "Ã¤" << true;
}

void TBigIniFileTest::KeepsTheEncodingOfTheFile()
{
    QFETCH(const QByteArray, before);
    QFETCH(const QString, value);
    WriteTextToFile(m_path, before);
    // The temporary object saves when it is destroyed at the end of this statement, so the next
    // line already finds the new file.
    TBigIniFile(m_path).WriteString("A", "x", value);
    QTEST(TSourceFile(m_path).readAll().startsWith("\xFF\xFE"), "isUtf16");
    QCOMPARE(TBigIniFile(m_path).ReadString("A", "x"), value);
}

void TBigIniFileTest::BringsBackNumbersAndDates_data()
{
    QTest::addColumn<QLocale>("locale");
    QTest::addColumn<QStringList>("texts");
    QTest::newRow("German") << QLocale(QLocale::German)
                            << QStringList{"1234567,25", "06.02.1931", "17:04:09", "06.02.1931 17:04:09"};
    // The year has four digits, so 1931 cannot come back as a year of another century.
    QTest::newRow("US English") << QLocale(QLocale::English)
                                << QStringList{"1234567.25", "2/6/1931", "5:04:09 PM", "2/6/1931 5:04:09 PM"};
}

void TBigIniFileTest::BringsBackNumbersAndDates()
{
    QFETCH(const QLocale, locale);
    const QDateTime value(QDate(1931, 2, 6), QTime(17, 4, 9));
    // Without a file name the values live in memory only.
    TBigIniFile file;
    file.WriteFloat("A", "number", 1234567.25, locale);
    file.WriteDate("A", "date", value.date(), locale);
    file.WriteTime("A", "time", value.time(), locale);
    file.WriteDateTime("A", "both", value, locale);
    QTEST(QStringList({file.ReadString("A", "number"), file.ReadString("A", "date"),
                       file.ReadString("A", "time"), file.ReadString("A", "both")}),
          "texts");
    QCOMPARE(file.ReadFloat("A", "number", 0, locale), 1234567.25);
    QCOMPARE(file.ReadDate("A", "date", {}, locale), value.date());
    QCOMPARE(file.ReadTime("A", "time", {}, locale), value.time());
    QCOMPARE(file.ReadDateTime("A", "both", {}, locale), value);
    // A date without a time is read as the start of that day.
    QCOMPARE(file.ReadDateTime("A", "date", {}, locale), value.date().startOfDay());
    // A number is no date, so the default is returned.
    QCOMPARE(file.ReadDate("A", "number", value.date(), locale), value.date());
}

void TBigIniFileTest::TakesDefaultsForWhatIsNoNumber()
{
    WriteTextToFile(m_path, "[A]\na=0x1F\nb=$fF\nc=12abc\nd=2\ne=1.234\nf=010\n");
    const TBigIniFile file(m_path);
    QCOMPARE(file.ReadInteger("A", "a", 0), 31);
    QCOMPARE(file.ReadInteger("A", "b", 0), 255);
    // Digits followed by letters are not read in part: the result is the default 7 and not 12.
    QCOMPARE(file.ReadInteger("A", "c", 7), 7);
    // A leading zero does not mean octal, which would give 8.
    QCOMPARE(file.ReadInteger("A", "f", 0), 10);
    QVERIFY(file.ReadBool("A", "d", false));
    QVERIFY(file.ReadBool("A", "missing", true));
    // The point is a thousands separator in German, and such a text is refused instead of being
    // read as 1234 or 1.234.
    QCOMPARE(file.ReadFloat("A", "e", 0.5, QLocale(QLocale::German)), 0.5);
}

void TBigIniFileTest::RefusesWhatWouldNotComeBack()
{
    TBigIniFile file(m_path);
    // Written as it is, the line break would start a section B at the next reading.
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A", "x", "1\n[B]"), NqException);
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A\r", "x", "1"), NqException);
    // The line would read [x=y] and be taken for the head of a section.
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A", "[x", "y]"), NqException);
    // The line x=y=1 would come back as key x with the value y=1.
    QVERIFY_EXCEPTION_THROWN(file.WriteString("A", "x=y", "1"), NqException);
    // A refused write must not leave even an empty section behind.
    QVERIFY(!file.SectionExists("A"));
    // Allowed, because [x]=y does not end with a bracket and so cannot pass for a section head.
    file.WriteString("A", "[x]", "y");
}

ORVANE_TEST(TBigIniFileTest)
#include "big_ini_file_test.moc"
