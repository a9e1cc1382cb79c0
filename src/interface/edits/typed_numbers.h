// Numbers as people type and paste them. "," and "." both are the decimal mark: a typed 1.5 never reads
// as 15. They part thousands only where they can mean nothing else: in 1.234,5 and 1.234.567, and in a
// German 1.234 when fewer than three decimals are kept.
#pragma once

#include <QString>

// Without blanks and apostrophes, which part thousands in some countries, and with the usual digits and minus
QString WithoutDigitSpacing(const QString& text);
// The decimal mark is the one that the edit shows.
QString WithoutGroupMarks(QString number, int decimals, const QString& decimalMark);
bool EndsInsideGroup(const QString& number);  // "1.234.5", on the way to a million
