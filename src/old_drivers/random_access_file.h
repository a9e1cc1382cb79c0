// TRandomAccessFile: reads and writes at places of a file. What fails is an NqException that names the file.
#pragma once

#include <QFile>

class TRandomAccessFile
{
public:
    explicit TRandomAccessFile(const QString& path);  // must exist; without the rights it is read-only

    QString Path() const { return m_file.fileName(); }
    qint64 Size() const { return m_file.size(); }
    QByteArray Read(qint64 offset, qint64 size);  // fails when the file ends before that
    void Write(qint64 offset, QByteArrayView bytes);

    // Throws for content that can't be right. The place, such as "record 7", helps those who repair the file.
    [[noreturn]] void FailDamaged(const QString& place) const;

private:
    QFile m_file;
};
