// TDbtFile: the long texts and blobs of a table, in the memo format of dBASE III and Clipper (*.DBT).
#pragma once

#include "old_drivers/random_access_file.h"

// A memo begins with a block, whose number the record holds, and ends at the byte 1A. Most programs write
// that twice, and there a blob may hold single ones. We store bytes that hold this one as Base64 behind a
// mark, which other programs show as it is. What a change or a deletion leaves behind stays in the file, as
// with those programs.
class TDbtFile
{
public:
    static void Create(const QString& path);

    explicit TDbtFile(const QString& path) : m_file(path) {}

    QByteArray Read(quint32 block, bool isBlob);
    quint32 Append(QByteArrayView memo);  // its block

private:
    bool HasDoubleEnds();

    TRandomAccessFile m_file;
};
