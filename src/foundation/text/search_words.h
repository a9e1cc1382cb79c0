// Finds typed words in texts, which write them with signs that no keyboard has, and break them at the
// end of a line.
#pragma once

#include <QRegularExpression>
#include <QStringList>
#include <functional>

// What was copied from elsewhere, in the letters and hyphens that a keyboard gives. It looks the same.
QString WithTypedLetters(const QString& text);
// "M12 × 40" becomes "M12 x 40", "G1¼" becomes "G1 1/4", and every dash a hyphen. Romanian keyboards have "ş"
// or "ș", which look the same: it becomes "ș".
QString WithKeyboardSigns(const QString& text);
// "螺栓M12" becomes "螺栓 M12". A mere number stays with its word: "2速" is the second gear.
QString WithGapsBesideEastAsian(QString text);

// "М12" in Greek or Cyrillic letters is "M12", since nobody changes the keyboard for one letter.
QString WithLatinLetters(QString capitals);
QStringList InOtherAlphabets(const QString& capitals);  // in Latin letters first

// What is typed in the plural finds the singular, too: "roulements" a "roulement", and "Dichtungen" a
// "Dichtungssatz". Where the result ends with a blank, the word of the text must end there: "Ringe" finds an
// "O-Ring", but "Schraube" no "Verschraubung". Other words stay as they are.
QString InSingular(const QString& word, const QString& language);

QString WithoutAccents(const QString& text);  // in capitals: "Tête" is "TETE"
// Also with Latin letters for those that look like them, wide ones included, and with a keyboard's hyphens
QString InPlainLetters(const QString& text);
// As MatchesWildcard, for two texts in capitals: "TÊTE" and "TETE" are the same, and "GEHÄUSE" is also
// "GEHAUSE" and "GEHAEUSE".
bool MatchesInAnySpelling(const QString& text, const QString& pattern, bool wholeText);
// A pattern for databases, which know no such rule. It leaves letters open that may have accents, but keeps
// enough of them, or the database would hand over most of its texts. In a short word that may be only the
// first ones.
QString PatternForAnySpelling(const QString& pattern);

// The words of a search. A size is one of them: "M12 × 40" becomes "M12x40". "*" stands for any characters
// but blanks, "?" for one.
QStringList SplitSearch(const QString& typed);
// Whether any text may have a word that begins so
using TIsWritten = std::function<bool(const QString& beginning)>;
// The beginnings that a text may have where the word fits, up to its first uncertain character. There may be
// several spellings, or none.
QStringList CertainBeginnings(const QString& word, const TIsWritten& isWritten);
QRegularExpression PatternOfWord(const QString& word);
QRegularExpression PatternOfAnyWord(const QString& typed);

// A word that was broken at the end of a line is whole again. Where its hyphen stood is a wordBreak, since it
// may have been there anyway.
constexpr QChar wordBreak(0x2027);
QString JoinBrokenWords(const QString& text);
