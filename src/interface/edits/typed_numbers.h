// Numbers as people type and paste them. "," and "." both are the decimal mark: a typed 1.5 never reads
// as 15. They part thousands only where they can mean nothing else, as in 1.234,5 and 1.234.567, and where
// the other one is the decimal mark of the user's country: 1.234 is a thousand in German and French.
#pragma once

#include <QString>
#include <functional>

class QLocale;

// Part thousands in Switzerland; people type whichever their keyboard has.
inline const QString apostrophes = "'’‘´`′";

QString GroupMarkOf(const QLocale& locale);
// Without a group mark, for numbers that have three decimals rather than thousands.
QString WithoutGroupMarks(QString number, const QString& groupMark);
// With "." as decimal mark, and nothing between the digits. Empty for all that is no number: "12 50" and
// "5-6" are slips, not 1250 and 56.
QString PlainNumber(const QString& typed, const QString& groupMark);

QString WithCents(QString price);  // "12,00" for "12,-"

// Whether this may stand beside the number, such as "€" or "pcs."
using TUnitCheck = std::function<bool(const QString&)>;
inline bool IsPercentSign(const QString& unit) { return unit == "%"; }
inline bool IsNoUnit(const QString&) { return false; }
// What isn't the number's own unit stays, and no number has it: 12 USD aren't EUR 12, and "5k" is no 5.
QString WithoutUnits(const QString& typed, const TUnitCheck& isUnit);
