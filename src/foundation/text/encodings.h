// Texts as bytes. "ANSI" is Windows-1252 on every machine, so that files look the same everywhere.
#pragma once

#include <QByteArray>
#include <QString>

char WideCharToCp1252(char16_t character);  // '?' for what the code page lacks
char16_t Cp1252CharToWide(char byte);
QByteArray WideToCp1252(QStringView text);
QString Cp1252ToWide(QByteArrayView bytes);
bool IsCp1252Text(QStringView text);  // true when the text comes back unchanged from Windows-1252

// A code unit below 256 becomes the byte of the same value, any other goes through Windows-1252.
QByteArray WideToByteText(QStringView text);
QByteArray WideToAnsiLowBytes(QStringView text);

QByteArray WideToUtf8(QStringView text);
QString Utf8ToWide(QByteArrayView bytes);
inline QByteArray EncodeUtf8(QStringView text) { return WideToUtf8(text); }
inline QString DecodeUtf8(QByteArrayView bytes) { return Utf8ToWide(bytes); }

// A program that reads UTF-8 as Windows-1252 or ISO 8859-1 shows "â‚¬", and may save that. Gives back the
// text that was meant, or the same one when nothing tells that it was misread.
QString WithRightEncoding(const QString& text);

// The code units as they stand in memory, without byte-order mark.
QByteArray WideToUtf16(QStringView text);
QString Utf16ToWide(QByteArrayView bytes);

// Any Windows code page by its number; "?" for what it lacks. An unknown code page counts as 1252.
QByteArray WideToCodePageText(const QString& text, int codePage);
QString CodePageToWide(QByteArrayView bytes, int codePage);

// A text that doesn't say how it is encoded: as UTF-8, or in the Windows code page of its language ("SR").
// Empty stands for a western one.
QString UnmarkedTextToWide(QByteArrayView bytes, const QString& language);
