/*
 * Reads XML with bounds on entities and on the attributes of an element. A small state machine
 * follows the raw bytes just far enough to count the equals signs in a tag. Bytes in memory pass
 * it as a whole before parsing, whereas a device is wrapped in another one that checks each block
 * as the parser asks for it.
 */
#include "foundation/text/xml_reader.h"

#include <QIODevice>

namespace {

constexpr qsizetype mostExpanded = 16 << 20;  // characters that all entities of a file may add

// The first character lands in the highest byte, as in m_last, so that the two can be compared.
// Four characters fit at most.
constexpr quint32 Code(const char* characters)
{
    quint32 code = 0;
    while (*characters)
        code = code << 8 | uchar(*characters++);
    return code;
}

// Ends the file where the guard refuses it.
class TGuardedDevice : public QIODevice
{
public:
    explicit TGuardedDevice(QIODevice& source) : m_source(source) { open(ReadOnly | Unbuffered); }

    bool isSequential() const override { return true; }

protected:
    qint64 readData(char* data, qint64 maximum) override
    {
        const qint64 count = m_source.read(data, maximum);
        // A refused block becomes a read error. An end or an error of the source passes unchanged.
        return count > 0 && !m_guard.Admits({data, count}) ? -1 : count;
    }
    qint64 writeData(const char*, qint64) override { return -1; }

private:
    QIODevice& m_source;
    // One guard for all blocks, since a tag may go on in the next one.
    TXmlAttributeGuard m_guard;
};

}  // namespace

bool TXmlAttributeGuard::Admits(QByteArrayView bytes)
{
    // Forgetting the last characters keeps the opening from serving as the end: "<!-->" does not
    // close its own comment.
    const auto skipTo = [this](quint32 end) {
        m_place = TPlace::Skipped;
        m_end = end;
        m_last = 0;
    };
    for (const char byte : bytes) {
        if (byte == 0)  // the other half of a character in UTF-16
            continue;
        m_last = m_last << 8 | uchar(byte);
        switch (m_place) {
        case TPlace::Text:
            if (byte == '<') {
                m_place = TPlace::Tag;
                m_attributes = 0;
            }
            break;
        case TPlace::Tag:
            if (byte == '"' || byte == '\'') {
                // Within quotes, "=" and ">" are plain text.
                m_place = TPlace::Value;
                m_quote = byte;
            } else if (byte == '>') {
                m_place = TPlace::Text;
            } else if (byte == '=' && ++m_attributes > mostXmlAttributes) {
                return false;
            } else if (m_last == Code("<!--")) {
                skipTo(Code("-->"));
            } else if ((m_last & 0xFFFFFF) == Code("<![")) {
                skipTo(Code("]]>"));
            } else if ((m_last & 0xFFFF) == Code("<?")) {
                skipTo(Code("?>"));
            }
            break;
        case TPlace::Value:
            if (byte == m_quote)
                m_place = TPlace::Tag;
            break;
        case TPlace::Skipped:
            // "?>" is compared by two characters, "-->" and "]]>" by three.
            if (byte == '>' && (m_last & (m_end > 0xFFFF ? 0xFFFFFF : 0xFFFF)) == m_end)
                m_place = TPlace::Text;
            break;
        }
    }
    return true;
}

TXmlReader::TXmlReader(const QByteArray& bytes) : QXmlStreamReader(bytes)
{
    // The limit holds for each use of an entity.
    constexpr qsizetype usualLimit = 4096;
    // The limit shrinks as ampersands grow in number: up to 4096 of them leave 4096 characters
    // each, a million leave 16. The 1 avoids a division by zero.
    setEntityExpansionLimit(
        int(std::min(usualLimit, mostExpanded / std::max<qsizetype>(1, bytes.count('&')))));
    if (!TXmlAttributeGuard().Admits(bytes))
        raiseError("Too many attributes in one element.");
}

// The wrapper belongs to this reader, but the device does not and must last as long as it is read.
TXmlReader::TXmlReader(QIODevice& device) : m_guarded(std::make_unique<TGuardedDevice>(device))
{
    setDevice(m_guarded.get());
    // Ampersands cannot be counted before a stream has been read.
    setEntityExpansionLimit(0);
}
