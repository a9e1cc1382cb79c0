#include "exchange/tables/xls_records.h"

#include "foundation/text/encodings.h"

#include <QtEndian>
#include <algorithm>
#include <stdexcept>

namespace {

constexpr quint16 continuation = 0x3C;
constexpr qsizetype headSize = 4;

}  // namespace

bool TXlsRecords::Next()
{
    m_rest.clear();
    while (m_place + headSize <= m_stream.size()) {
        const quint16 type = qFromLittleEndian<quint16>(m_stream.data() + m_place);
        if (!m_rest.empty() && type != continuation)
            break;
        const qsizetype size = qFromLittleEndian<quint16>(m_stream.data() + m_place + 2);
        if (m_place + headSize + size > m_stream.size())
            throw std::runtime_error("A record goes beyond the end of the workbook");
        if (m_rest.empty())
            m_type = type;
        m_rest.push_back(m_stream.sliced(m_place + headSize, size));
        m_place += headSize + size;
    }
    std::ranges::reverse(m_rest);
    return !m_rest.empty();
}

qsizetype TXlsRecords::Rest() const
{
    qsizetype size = 0;
    for (const QByteArrayView part : m_rest)
        size += part.size();
    return size;
}

// This must be quick: it is called for each text of long lists, whose records have thousands of parts.
bool TXlsRecords::HasRest() const
{
    return std::any_of(m_rest.rbegin(), m_rest.rend(), [](QByteArrayView part) { return !part.isEmpty(); });
}

// Takes at least one byte and at most this many: as many as the current part has.
QByteArrayView TXlsRecords::Take(qsizetype count)
{
    while (!m_rest.empty() && m_rest.back().isEmpty())
        m_rest.pop_back();
    if (m_rest.empty())
        throw std::runtime_error("A record is too short");
    const QByteArrayView taken = m_rest.back().first(std::min(count, m_rest.back().size()));
    m_rest.back() = m_rest.back().sliced(taken.size());
    return taken;
}

template <typename T>
T TXlsRecords::Number()
{
    const QByteArrayView bytes = Take(sizeof(T));
    if (bytes.size() < qsizetype(sizeof(T)))
        throw std::runtime_error("A record is too short");
    return qFromLittleEndian<T>(bytes.data());
}

template quint8 TXlsRecords::Number();
template quint16 TXlsRecords::Number();
template quint32 TXlsRecords::Number();
template quint64 TXlsRecords::Number();

void TXlsRecords::Skip(qsizetype count)
{
    while (count > 0)
        count -= Take(count).size();
}

QByteArray TXlsRecords::Bytes(qsizetype count)
{
    QByteArray bytes;
    while (bytes.size() < count)
        bytes += Take(count - bytes.size());
    return bytes;
}

QString TXlsRecords::AnsiText(qsizetype length) { return Cp1252ToWide(Bytes(length)); }

// The characters take one or two bytes. Where they go on in a further record, that begins with new options.
QString TXlsRecords::WideText(qsizetype length, QByteArray* fonts)
{
    constexpr quint8 twoBytes = 1;
    constexpr quint8 hasAid = 4;
    constexpr quint8 hasFormats = 8;
    quint8 options = Number<quint8>();
    const qsizetype formats = options & hasFormats ? Number<quint16>() : 0;
    const qsizetype aid = options & hasAid ? Number<quint32>() : 0;
    QString text;
    while (text.size() < length) {
        const qsizetype size = options & twoBytes ? 2 : 1;
        const QByteArrayView bytes = Take((length - text.size()) * size);
        text += size == 2 ? Utf16ToWide(bytes) : QString::fromLatin1(bytes);
        if (text.size() < length)
            options = Number<quint8>();
    }
    constexpr qsizetype formatSize = 4;
    const QByteArray ofText = Bytes(formats * formatSize);
    if (fonts)
        *fonts = ofText;
    Skip(aid);
    return text;
}
