// TXlsRecords: the records of an XLS workbook, one after the other. Long ones go on in further records, which
// are read as one.
#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

class TXlsRecords
{
public:
    TXlsRecords(QByteArrayView stream, qsizetype place) : m_stream(stream), m_place(place) {}

    bool Next();  // false at the end of the stream
    quint16 Type() const { return m_type; }
    qsizetype Rest() const;  // bytes of the record that are not read yet
    bool HasRest() const;

    // Reading beyond the record's end throws a std::runtime_error.
    template <typename T>
    T Number();
    void Skip(qsizetype count);
    QString AnsiText(qsizetype length);
    // Reads a text behind its length field: the option flags, the characters, and the fonts within the text,
    // each with two bytes for its first character and two for its number
    QString WideText(qsizetype length, QByteArray* fonts = nullptr);

private:
    QByteArray Bytes(qsizetype count);
    QByteArrayView Take(qsizetype count);

    QByteArrayView m_stream;
    qsizetype m_place;  // of the next record
    quint16 m_type = 0;
    std::vector<QByteArrayView> m_rest;  // what is not read yet, the next part at the end
};
