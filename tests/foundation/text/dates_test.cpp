/*
 * Checks the conversions between dates and their text forms: hexadecimal row stamps, display
 * formats, compact ISO times and eight-digit dates. A row stamp holds the days since 16 December
 * 1959 in its first four hex digits and the fraction of the day in the last four. The reading
 * functions answer bad input in different ways, and the tests pin down which does what.
 */
#include "foundation/text/dates.h"

#include "foundation/text/translation.h"
#include "support/test_runner.h"

class TDatesTest : public QObject
{
    Q_OBJECT

private slots:
    void WritesRowStamps();
    void BringsEveryRowStampBack();
    void ShowsRowStamps();
    void Formats_data();
    void Formats();
    void TellsDateNumbers();
    void ReadsDates();
    void ReadsNumbersOfDates();
    void TakesSkippedHoursLater();
};

void TDatesTest::WritesRowStamps()
{
    QCOMPARE(DateTimeToHexStamp(QDate(1959, 12, 16).startOfDay()), "00000000");
    // 0x3922 is 14626 days, and 0x8000 of 0x10000 is half a day, so noon.
    QCOMPARE(DateTimeToHexStamp({QDate(2000, 1, 1), QTime(12, 0)}), "39228000");
    // Days before the first one are held at zero.
    QCOMPARE(DateTimeToHexStamp(QDate(1900, 1, 1).startOfDay()), "00000000");
    const QDateTime time(QDate(2026, 12, 26), QTime(23, 59, 59, 700));
    // A step is 86,400 s / 65,536, about 1318 ms, so rounding to the nearest one is off by 659 ms
    // at most. This time rounds up to midnight and has to carry into the day.
    QVERIFY(qAbs(HexStampToDateTime(DateTimeToHexStamp(time)).msecsTo(time)) < 660);
}

void TDatesTest::BringsEveryRowStampBack()
{
    // Goes through each step of one day, as reading cuts the time to milliseconds and writing must
    // still land on the same step.
    for (int time = 0; time <= 0xFFFF; ++time) {
        const QString stamp = "3922" + QString::number(time, 16).toUpper().rightJustified(4, u'0');
        if (DateTimeToHexStamp(HexStampToDateTime(stamp)) != stamp)
            QFAIL(qPrintable(stamp));
    }
}

void TDatesTest::ShowsRowStamps()
{
    QCOMPARE(HexStampToText("39228000", "yyyymmddhhmm"), "200001011200");
    QCOMPARE(HexStampToText("39228000  ", {}, QLocale(QLocale::German)), "01.01.2000 12:00:00");
    QCOMPARE(HexStampToText("39228000", {}, QLocale(QLocale::English)), "1/1/2000 12:00:00 PM");
    QCOMPARE(HexStampToText("  ", "yyyy"), "");
}

void TDatesTest::Formats_data()
{
    // The name of each row is the format itself. mm means minutes after hours and the month
    // elsewhere, while nn means minutes.
    QTest::addColumn<QString>("expected");

    QTest::newRow("dd.mm.yyyy hh:nn") << "05.03.2009 14:07";
    QTest::newRow("yyyy-mm-dd hh:mm:ss") << "2009-03-05 14:07:09";
    QTest::newRow("hh:mm dd/mm/yy") << "14:07 05/03/09";
    QTest::newRow("HHNNSS") << "140709";
    QTest::newRow("d. mmmm yyyy") << "5. März 2009";
}

void TDatesTest::Formats()
{
    const QDateTime dateTime(QDate(2009, 3, 5), QTime(14, 7, 9));
    QTEST(FormatDateTime(dateTime, QString::fromLatin1(QTest::currentDataTag())), "expected");
    SetCurrentLanguage("AR");
    const auto german = qScopeGuard([] { SetCurrentLanguage("DE"); });
    // Arabic could bring digits of its own, but a number made of a date must keep the plain ones.
    QCOMPARE(FormatDateTime(dateTime, "yyyymmdd"), "20090305");
}

void TDatesTest::TellsDateNumbers()
{
    // Month 13 passes, so this is no check of the calendar, although day 00 is refused.
    QVERIFY(IsDateNumber("20091301"));
    for (const QString& text : QStringList{"20090300", "2009030", "2009-3-5", ""})
        QVERIFY2(!IsDateNumber(text), qPrintable(text));
}

void TDatesTest::ReadsDates()
{
    const QDateTime dateTime(QDate(2009, 3, 5), QTime(14, 7, 9));
    QCOMPARE(DateTimeToCompactIso(dateTime), "20090305T140709");
    QCOMPARE(DateTimeFromCompactIso("20090305T140709"), dateTime);
    QCOMPARE(DateTimeToCompactIso({}), "");
    for (const QString& text :
         QStringList{"", "20090305 140709", "20090305T1407", "20091305T140709", "20090305T146109"})
        QVERIFY2(!DateTimeFromCompactIso(text).isValid(), qPrintable(text));
    QCOMPARE(YyyymmddToDisplayDate("20090305"), "05.03.2009");
    // The day doesn't exist, so the text comes back unchanged.
    QCOMPARE(YyyymmddToDisplayDate("20090231"), "20090231");
}

void TDatesTest::ReadsNumbersOfDates()
{
    const QDate date(2009, 3, 5);
    QCOMPARE(DateToYYYYMMDD(date), "20090305");
    QCOMPARE(ParseYYYYMMDD("20090305"), date);
    QCOMPARE(YYYYMMDDToDate("20090305"), date.startOfDay());
    // Text of the wrong shape gives no value at all, whereas eight digits with month 13 give a
    // value holding an invalid date. Callers have to check both.
    for (const QString& text : QStringList{"2009", "2009030", "2009 3 5", ""})
        QVERIFY2(!ParseYYYYMMDD(text), qPrintable(text));
    QVERIFY(!ParseYYYYMMDD("20091305")->isValid());
    // The fallback differs as well: the start of today for a wrong shape, the current time for an
    // impossible date.
    QCOMPARE(YYYYMMDDToDate("2009"), QDate::currentDate().startOfDay());
    QVERIFY(qAbs(YYYYMMDDToDate("20091305").secsTo(QDateTime::currentDateTime())) < 60);
}

void TDatesTest::TakesSkippedHoursLater()
{
    const QByteArray timeZone = qgetenv("TZ");
    const auto restore = qScopeGuard([&] { timeZone.isEmpty() ? qunsetenv("TZ") : qputenv("TZ", timeZone); });
    qputenv("TZ", "Europe/Berlin");
    // On this night Berlin's clocks go from 2:00 to 3:00, so 2:30 doesn't exist and moves on by
    // the skipped hour. 4:30 shows that later times are left alone.
    QCOMPARE(DateTimeFromCompactIso("20260329T023000").time(), QTime(3, 30));
    QCOMPARE(DateTimeFromCompactIso("20260329T043000").time(), QTime(4, 30));
}

ORVANE_TEST(TDatesTest)
#include "dates_test.moc"
