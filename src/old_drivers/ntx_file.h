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

// What the keys are made of, such as "K_VARI+K_VER". Empty when the file is no index or can't be read.
QString ReadIndexExpression(const QString& path);
// Always the whole file. NqException when the expression or its keys are too long for one.
void WriteIndexFile(const QString& path, const QString& expression, const TSortedKeys& keys);
