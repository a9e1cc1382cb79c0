// TXmlReader: how XML from outside is read. QXmlStreamReader has no bound on time and memory for some small
// files: those that repeat an entity, and those that give one element thousands of attributes.
#pragma once

#include "foundation/text/text.h"

#include <QXmlStreamReader>
#include <memory>

inline constexpr int mostXmlAttributes = 1000;  // of one element

// Finds elements with more attributes than the parser compares with each other in reasonable time.
class TXmlAttributeGuard
{
public:
    bool Admits(QByteArrayView bytes);  // the next part of the file, in any encoding

private:
    enum class TPlace
    {
        Text,
        Tag,
        Value,
        Skipped  // comments, CDATA sections and processing instructions
    };

    TPlace m_place = TPlace::Text;
    quint32 m_last = 0;  // four characters
    quint32 m_end = 0;   // of what is skipped
    char m_quote = 0;
    int m_attributes = 0;
};

class TXmlReader : public QXmlStreamReader
{
public:
    explicit TXmlReader(const QByteArray& bytes);
    explicit TXmlReader(
        QIODevice& device);  // read bit by bit; entities that make the text longer are refused

    QString ErrorWithPlace() const
    {
        return WideFormat("%s (%d, %d)", {errorString(), lineNumber(), columnNumber()});
    }

private:
    std::unique_ptr<QIODevice> m_guarded;
};
