// Dates and times as the catalogue stores and shows them. A text that is no date gives an invalid one.
#pragma once

#include <QDateTime>
#include <QLocale>
#include <QString>
#include <optional>

// Pictures are made of d, m, y, h (24 hours), n and s, as in "dd.mm.yyyy hh:nn"; an "m" behind the hours
// means minutes; "mmmm" and "dddd" are names in the interface language. Without a picture: the locale's short
// date with the whole year, and its time with seconds.
QString FormatDateTime(const QDateTime& dateTime, const QString& picture = {},
                       const QLocale& locale = QLocale());
QString ConvertDateFormatPicture(QString picture);  // the same picture as Qt writes it
QString TextWithTimestamp(const QString& text);     // "text (now)"
// In the user's language or in one of the program's own, whole or its beginning; 0 when no month, or several,
// begin so.
int MonthOfName(const QString& name);
QDate DateWithMonthName(const QString& text);  // "31 Mar 2027", "Mar 31, 2027"
// As people write it, and programs with a time behind it: "3.1.27", "2027-01-03", "03012027", "3 Jan 2027".
// The format tells in which order, but where there are dots that it lacks, the day comes first.
QDate DateAsTyped(const QString& typed, const QString& format);
// The locale's own pictures, with the whole year and with seconds, as Qt writes them.
QString LocalDateFormat(const QLocale& locale);
QString LocalTimeFormat(const QLocale& locale);
QString LocalDateTimeFormat(const QLocale& locale);

// Row stamps: four hexadecimal digits for the day, from 1959-12-16 to 2139-05-21, and four for the time,
// exact to 0.7 seconds. What is not hexadecimal counts as 0.
QString DateTimeToHexStamp(const QDateTime& dateTime);
QString HexStampNow();
QDateTime HexStampToDateTime(const QString& stamp);
QString HexStampToText(const QString& stamp, const QString& picture = {}, const QLocale& locale = QLocale());

bool IsDateNumber(const QString& text);  // eight digits, the last two not "00"; no look at month and year
QDate DateFromYyyymmdd(const QString& text);
QString DateToYYYYMMDD(const QDate& date);
// None when the text holds no three numbers; they may still form no date.
std::optional<QDate> ParseYYYYMMDD(const QString& text);
// To show, not to store: today when the text holds no numbers, this moment when they form no date.
QDateTime YYYYMMDDToDate(const QString& text);
QString YyyymmddToDisplayDate(const QString& text);  // dd.mm.yyyy; a text that is no date stays as it is

// yyyymmddThhnnss; an invalid time is the empty text.
QDateTime DateTimeFromCompactIso(const QString& text);
QString DateTimeToCompactIso(const QDateTime& dateTime);
