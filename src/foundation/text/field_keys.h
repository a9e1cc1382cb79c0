// Keys of catalogue fields, "TABLE.FIELD", and comparisons of lists of texts.
#pragma once

#include <QString>
#include <QStringList>
#include <algorithm>

struct TTableField
{
    QString table;
    QString field;
};

TTableField SplitTableField(const QString& key);  // at the first "."; both are empty without one
QString JoinTableField(const QString& table, const QString& field);

struct TFieldKey
{
    QString key;             // "TABLE.FIELD"
    bool isFlagged = false;  // "TABLE.FIELD.V"
};

TFieldKey ParseFieldKey(const QString& text);

inline bool BothEmptyW(const QString& a, const QString& b) { return a.isEmpty() && b.isEmpty(); }
inline bool AllEmptyW(const QStringList& texts) { return std::ranges::all_of(texts, &QString::isEmpty); }
inline bool SameWideStringArrays(const QStringList& a, const QStringList& b) { return a == b; }
