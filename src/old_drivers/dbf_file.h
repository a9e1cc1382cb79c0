// TDbfFile: the records of a table in the format of dBASE III and Clipper (*.DBF), as bytes.
#pragma once

#include "old_drivers/random_access_file.h"

#include <vector>

struct TDbfField
{
    QString name;     // in upper case
    char type = 'C';  // a text; 'M' is the number of a memo
    int length = 0;
    int offset = 0;       // in the record, whose first byte tells whether it is deleted
    bool isBlob = false;  // what the memo holds; the file doesn't tell

    QByteArrayView In(QByteArrayView record) const { return record.sliced(offset, length); }
};

// Records are numbered from 1. Those that are deleted stay until the table is packed. Other programs may
// write to the table too; a change of its mark tells so.
class TDbfFile
{
public:
    static constexpr int longestName = 10;

    // Replaces the file by an empty table. NqException for fields that the format has no room for.
    static void Create(const QString& path, std::vector<TDbfField> fields);
    static QString ChangeMark(const QString& path);  // empty when there is no such file

    explicit TDbfFile(const QString& path);

    const std::vector<TDbfField>& Fields() const { return m_fields; }
    std::vector<TDbfField>& Fields() { return m_fields; }
    const TDbfField* FindField(const QString& name) const;
    quint32 RecordCount() const { return m_recordCount; }  // with those that are deleted
    QByteArray EmptyRecord() const { return QByteArray(m_recordLength, ' '); }

    QByteArrayView ReadRecord(quint32 number);  // valid until the next call
    static bool IsDeleted(QByteArrayView record) { return record[0] == '*'; }

    void AppendRecord(QByteArrayView record);
    void WriteRecord(quint32 number, QByteArrayView record);
    void DeleteRecord(quint32 number);
    // Writes a new file without the deleted records. This object goes on reading the old one.
    void Pack();

    [[noreturn]] void FailDamaged(const QString& place) const { m_file.FailDamaged(place); }

private:
    void ReadFields();
    qint64 OffsetOf(quint32 number) const { return m_headerLength + qint64(number - 1) * m_recordLength; }

    TRandomAccessFile m_file;
    std::vector<TDbfField> m_fields;
    int m_headerLength = 0;
    int m_recordLength = 0;
    quint32 m_recordCount = 0;

    QByteArray m_block;  // the records that were read last, from the first number up to the end
    quint32 m_blockStart = 1;
    quint32 m_blockEnd = 1;
};
