// Booleans and numbers as text. Stored numbers have "." as decimal mark, shown ones follow the locale.
#pragma once

#include <QLocale>
#include <QString>
#include <optional>

QString BoolToText(bool value);  // "1" or "0"
inline int BoolToInt(bool value) { return value ? 1 : 0; }
bool TextToBool(const QString& text);  // true when it begins with 1, J, T, W, X or Y in either case

QString FormatFiveDigits(int number);  // with leading zeros

int RoundToNearest(double value);  // halves away from zero

QString FloatToTextWithDot(double value);                          // up to 15 significant digits
std::optional<double> TryTextToFloatWithDot(const QString& text);  // "," counts as "."
double TextToFloatWithDot(const QString& text);                    // 0 when it is no number

// The letter is f (fixed), n (with thousands separators) or g (general); blanks on the left fill the width.
QString FormatFloatFixed(QChar letter, int width, int precision, double value,
                         const QLocale& locale = QLocale());
// A number with at least and at most so many decimals; zeros behind the least ones are left out.
QString FormatDecimals(double value, int least, int most, const QLocale& locale = QLocale());
int CurrencyDecimals(const QLocale& locale = QLocale());
// A number typed with "," or "." gets the locale's decimal mark and at least the decimals of its currency.
QString LocalizeDecimalText(const QString& text, const QLocale& locale = QLocale());

bool HasDigit(const QString& text);
bool ContainsDecimalMark(const QString& text);
bool IsNumberText(const QString& text);    // only digits and "+,-."
bool IsIntegerChars(const QString& text);  // only digits, behind a "-" perhaps
bool IsIntegerText(const QString& text);   // the same, and fits 32 bits
bool IsInt64Text(const QString& text);
std::optional<int> SubstrToInt(const QString& text, int position, int count);

QString IntToRoman(int number, bool lowerCase = false);     // empty below 1
QString ColumnLetter(int number);                           // A to Z, a blank for 0, else empty
QString ColumnLetters(int number, bool lowerCase = false);  // A, … Z, AA, AB, …; a blank for 0, empty below
