// Part numbers as people and programs write them: "1K0 615 301", "1k0-615.301" and "1K0615301" are one.
#pragma once

#include <QStringList>

// Also "ß": scanners that are set to American keyboards send it to German computers for a dash.
bool IsMarkInNumber(QChar c);
QString WithoutSeparators(const QString& number);  // in capitals
// Letters and digits between the marks, in capitals, and without zeros before the first
QStringList GroupsOfNumber(const QString& number);
// Marks may be missing, or be others, but never stand in other places: "12-27" isn't "122-7".
bool AreSameNumbers(const QString& a, const QString& b);
