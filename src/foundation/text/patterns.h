// Patterns: wildcards, sets of characters, regular expressions, the form of an e-mail address.
#pragma once

#include <QString>
#include <QStringList>

// "*" stands for any characters, also none, and "?" for exactly one. Unless the whole text has to match, a
// beginning of it is enough.
bool MatchesWildcard(QStringView text, QStringView pattern, Qt::CaseSensitivity sensitivity, bool wholeText);
bool HasWildcards(const QString& text);       // "*" or "?"
bool HasListSeparators(const QString& text);  // "," or ";"

bool CharInRange(QChar character, QChar low, QChar high);
bool CharInText(QChar character, const QString& text);
// A pattern is a range ("a..z", "..z" or "a..") or else the characters themselves.
bool CharMatchesAnyPattern(QChar character, const QStringList& patterns);

// The text of a group in the first match of a regular expression; group 0 is the whole match. Without a match
// it is empty, or tells so in words when it is to be shown.
QString RegExMatchGroup(const QString& expression, const QString& input, int group,
                        bool tellWhenNone = false);

bool IsValidEmailAddress(const QString& text);  // English letters, digits, "-._" and one "@"
