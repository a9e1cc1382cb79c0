/*
 * Reads and writes the numbers and texts of a record directly in its byte array, at fixed offsets,
 * so that Bytes() can be sent as it is.
 */
#include "imaging/pdf_record.h"

#include "foundation/text/char_buffers.h"

#include <QtEndian>

namespace {

constexpr int senderOffset = 4;
constexpr int fieldSize = 256;

// The texts follow the two numbers: Result, the fifth, starts at 8 + 4 * 256 = 1032.
int OffsetOf(TPdfRecord::TField field) { return 8 + field * fieldSize; }

}  // namespace

TPdfRecord::TPdfRecord() : m_bytes(Size, '\0') { qToLittleEndian<qint32>(Size, m_bytes.data()); }

std::optional<TPdfRecord> TPdfRecord::FromBytes(const QByteArray& bytes)
{
    if (bytes.size() != Size || qFromLittleEndian<qint32>(bytes.data()) != Size)
        return std::nullopt;
    TPdfRecord record;
    record.m_bytes = bytes;
    return record;
}

quint32 TPdfRecord::Sender() const { return qFromLittleEndian<quint32>(m_bytes.data() + senderOffset); }

void TPdfRecord::SetSender(quint32 address) { qToLittleEndian(address, m_bytes.data() + senderOffset); }

QByteArray TPdfRecord::Text(TField field) const
{
    const char* text = m_bytes.data() + OffsetOf(field);
    return {text, qsizetype(qstrnlen(text, fieldSize))};
}

void TPdfRecord::SetText(TField field, const QByteArray& text)
{
    char* place = m_bytes.data() + OffsetOf(field);
    // Otherwise the end of a longer text from before would stay behind a shorter one and be sent
    // along.
    std::fill_n(place, fieldSize, '\0');
    CopyToCharBuffer(text, place, fieldSize);
}
