// TXmlTreeReader: how both kinds of tree read XML. A ":" in a name is an ordinary character, and an entity
// that the file uses without declaring it, "&nbsp;" for example, stands for nothing.
#pragma once

#include "configuration/key_tree.h"
#include "foundation/text/xml_reader.h"

class TXmlTreeReader : private QXmlStreamEntityResolver, public TXmlReader
{
public:
    explicit TXmlTreeReader(const QByteArray& bytes) : TXmlReader(bytes)
    {
        setNamespaceProcessing(false);
        setEntityResolver(this);
    }

    // Like readNext, but refuses what would fill the memory as a tree, or the stack when one is walked.
    TokenType ReadNode()
    {
        constexpr int mostNodes = 2'000'000;
        const TokenType token = readNext();
        m_depth += (token == StartElement) - (token == EndElement);
        if (m_depth > int(deepestLevel))
            raiseError("Too many elements inside each other.");
        else if (++m_nodes > mostNodes)
            raiseError("Too many elements.");
        return token;
    }

private:
    // Empty, but not null, which would refuse the file.
    QString resolveUndeclaredEntity(const QString&) override { return ""; }

    int m_depth = 0;
    int m_nodes = 0;
};
