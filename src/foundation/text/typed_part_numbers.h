// What a typed part number may stand for, where no part has it as it was typed.
#pragma once

#include <QString>

// A pattern for databases, which know no such rule: it finds more.
QString PatternForAnySeparators(const QString& number);
QString InPlainLettersAndDigits(const QString& number);
// Worn plates are misread: "4130-0O70" and "4l30-0070" are "4130-0070".
QString WithDigitsForLetters(const QString& number);
bool HasLetter(const QString& text);
// And no beginning of many: shorter ones would find too much. The pattern ends in "*".
bool IsWholeNumber(const QString& pattern);
// The number in a text that also has a name or a version, with gaps of this kind. Else empty.
QString NumberBesideName(const QString& typed, QChar gap);
// Other systems print "000000000041100030" for "41100030". Else empty: callers look for the number as it
// stands first, since some really begin with zeros.
QString WithoutFillingZeros(const QString& typed);
