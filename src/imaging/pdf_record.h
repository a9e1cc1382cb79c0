// TPdfRecord: what the viewer and a plug-in of a PDF reader send each other.
#pragma once

#include <QByteArray>
#include <optional>

// 8200 bytes: their number and the sender's address, four bytes each with the lowest first, then five texts
// of 256 bytes. The rest is unused, and an answer brings it back as it came.
class TPdfRecord
{
public:
    static constexpr int Size = 8200;
    static constexpr quint32 DataWord = 110967;  // of the messages that carry one

    enum TField
    {
        Kind,
        Function,
        FirstParameter,
        SecondParameter,
        Result
    };

    TPdfRecord();
    static std::optional<TPdfRecord> FromBytes(const QByteArray& bytes);  // none when either size is wrong
    const QByteArray& Bytes() const { return m_bytes; }

    quint32 Sender() const;
    void SetSender(quint32 address);
    QByteArray Text(TField field) const;                 // ends with its field, also without a zero
    void SetText(TField field, const QByteArray& text);  // cuts what does not fit

private:
    QByteArray m_bytes;
};
