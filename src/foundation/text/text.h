// Texts: letter case, comparing, cutting, filling, searching, replacing, formatting.
// Positions count from 1, and 0 means "not found".
#pragma once

#include <QLocale>
#include <QString>
#include <QStringList>
#include <QVariant>

// Letter case goes code unit by code unit and does not depend on the locale: a text keeps its length. All
// forms of a letter have one capital. That of "ı" and "İ" is "I", since "i" and "I" belong to both, and that
// of "ẞ" is "ß", which has no capital in most fonts.
QChar CapitalOf(QChar character);
QString WideUpperCase(QString text);
// Arabic and Persian keyboards have digits of their own, and input methods for Japanese and Chinese write all
// digits, and letters too, in another width.
QString WithUsualDigits(const QString& text);
QString WideLowerCase(QString text);

// -1, 0 or 1 by code units; a text that begins the other one comes first.
int WideCompareStr(QStringView a, QStringView b);
// The same for the texts in upper case.
int WideCompareText(QStringView a, QStringView b);

// Fills the place-holders of a format text: %[-][width][.precision]letter with the letters s, d, u, x, f, g,
// n and e, where "*" takes width or precision from the arguments and "%%" stands for one "%". A place-holder
// without an argument stays as it is written, so a wrong translation is seen and harms nothing. A text that
// ends with a full stop, such as a Hungarian date, takes the place of the sentence's own.
QString WideFormat(const QString& format, const QVariantList& arguments, const QLocale& locale = QLocale());

QString LeftChars(const QString& text, int count);
QString RightChars(const QString& text, int count);
QString PadLeft(const QString& text, int length, QChar fill);
QString PadRight(const QString& text, int length, QChar fill);
QString TextBeforeChar(const QString& text, QChar character);  // empty without the character
QString TextAfterChar(const QString& text, QChar character);   // the whole text without the character
QString ShortenMiddle(const QString& text, int maximum);  // half, " ...... ", half: may exceed the maximum
QString ShortenEnd(const QString& text, int maximum);

// White space here is every character below 33, and nothing else.
QString TrimWide(const QString& text);
QString TrimRightWide(const QString& text);
QString TrimPunctuation(const QString& text);
QString TrimWideAtNul(const QString& text);

QString BackslashesToSlashes(QString text);
QString SlashesToBackslashes(QString text);
QString DoubleBackslashes(const QString& text);

bool ContainsChar(const QString& text, QChar character);
int CountChar(const QString& text, QChar character);  // -1 when it does not occur
int CountCharsInSet(const QString& text, const QString& characters);
int LastPos(const QString& part, const QString& text);
int CountOccurrencesWide(const QString& part, const QString& text);  // overlapping ones count

QString ReplaceAll(QString text, const QString& old, const QString& replacement);
QString ReplaceFirstWide(QString text, const QString& old, const QString& replacement);
QString RemoveChar(QString text, QChar character);
QString RemoveAllWide(QString text, const QString& part);  // until none is left, not even a newly joined one

QString JoinWithTabs(const QStringList& texts);
QString JoinWithTab(const QString& first, const QString& second);
QString JoinThreeWithTab(const QString& first, const QString& second, const QString& third);
// For a text without a tab: false, first = the whole text, second = "Invalid String".
bool SplitAtTab(const QString& text, QString& first, QString& second);
bool SplitAtTwoTabs(const QString& text, QString& first, QString& second, QString& third);
