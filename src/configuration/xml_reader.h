// TXmlReader: how both kinds of tree read XML. A ":" in a name is an ordinary character, and an entity that
// the file uses without declaring it, "&nbsp;" for example, stands for nothing.
#pragma once

#include "foundation/text/text.h"

#include <QXmlStreamReader>

class TXmlReader : private QXmlStreamEntityResolver, public QXmlStreamReader
{
public:
    explicit TXmlReader(const QByteArray& bytes) : QXmlStreamReader(bytes)
    {
        setNamespaceProcessing(false);
        setEntityResolver(this);
    }

    QString ErrorWithPlace() const
    {
        return WideFormat("%s (%d, %d)", {errorString(), lineNumber(), columnNumber()});
    }

private:
    // Empty, but not null, which would refuse the file.
    QString resolveUndeclaredEntity(const QString&) override { return ""; }
};
