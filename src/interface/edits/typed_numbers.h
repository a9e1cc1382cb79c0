// Numbers as people type and paste them. "," and "." both are the decimal mark: a typed 1.5 never reads
// as 15. They part thousands only where they can mean nothing else, as in 1.234,5 and 1.234.567, and where
// the other one is the decimal mark of the user's country: 1.234 is a thousand in German and French.
#pragma once

#include <QString>

class QLocale;

// Part thousands in Switzerland; people type whichever their keyboard has.
inline const QString apostrophes = "'’‘´`′";

// Without blanks and apostrophes, which part thousands in some countries, nor the invisible signs of copied
// texts; with the usual digits and minus
QString WithoutDigitSpacing(const QString& text);
QString GroupMarkOf(const QLocale& locale);
// Without a group mark, for numbers that have three decimals rather than thousands. Blanks and apostrophes
// must part whole groups, unlike above: "12 50" stays as it is.
QString WithoutGroupMarks(QString number, const QString& groupMark);
bool EndsInsideGroup(const QString& number);  // "1.234.5", on the way to a million
// A blank or apostrophe that parts no group of three digits: "1 5" is a slip, not 15, and 5' are feet.
bool HasStraySpacing(const QString& text);
