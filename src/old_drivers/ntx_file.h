// The index files of Clipper (*.NTX): trees of keys, each with the number of its record.
#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

struct TSortedKeys
{
    int keyLength = 0;
    QByteArray keys;               // one after the other, in the order of the records
    std::vector<quint32> numbers;  // of the records, in the order of their keys

    QByteArrayView KeyOf(quint32 number) const
    {
        return QByteArrayView(keys).sliced(qsizetype(number - 1) * keyLength, keyLength);
    }
    void Sort(quint32 recordCount);  // equal keys by their records' numbers
};

constexpr int longestIndexKey = 250;

// The fields of an index file's keys, as in "K_VARI+K_VER". Empty when it is no index or can't be read.
QString ReadIndexExpression(const QString& path);
// Replaces the whole index file. NqException when the expression or the keys are too long for it.
void WriteIndexFile(const QString& path, const QString& expression, const TSortedKeys& keys);
