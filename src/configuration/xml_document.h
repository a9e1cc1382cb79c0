// TXmlDocument: an XML document as a tree. Saving it gives back all that the file held, also the blanks
// between elements, comments and the order of attributes.
#pragma once

#include "configuration/key_tree.h"

#include <list>
#include <vector>

class TXmlNode
{
public:
    enum TKind
    {
        Element,
        Text,
        CData,
        Markup  // a comment, an instruction, a document type: the text is all of it
    };

    explicit TXmlNode(const QString& elementName = {}) : name(elementName) {}
    TXmlNode(TKind nodeKind, const QString& nodeText) : kind(nodeKind), text(nodeText) {}

    const TXmlNode* FindChild(const QString& childName) const;  // the first element of that name
    TXmlNode* FindChild(const QString& childName);
    TXmlNode& AddChild(const QString& childName);  // an element on a line of its own
    void RemoveChild(const QString& childName);    // with its line
    std::vector<TXmlNode*> Descendants();          // all elements below, each before its own

    std::optional<QString> FindAttribute(const QString& attributeName) const;
    QString GetAttribute(const QString& attributeName) const;  // empty when it is missing
    void SetAttribute(const QString& attributeName, const QString& value);

    QString TextContent() const;           // all texts in and below the node
    void SetText(const QString& newText);  // of an element; its child elements stay

    // Names, texts and values are plain; Save escapes them.
    TKind kind = Element;
    QString name;
    QString text;
    QList<TAttribute> attributes;
    std::list<TXmlNode> children;  // a node stays where it is when others come and go
};

// A new document is an empty configuration file.
class TXmlDocument
{
public:
    TXmlDocument();

    // The document, or nothing and what is wrong.
    static std::optional<TXmlDocument> Parse(const QByteArray& bytes, QString& error);
    QByteArray Save() const;  // in UTF-8, with CR LF

    TXmlNode root;
    std::list<TXmlNode> before;  // comments and the like outside the root
    std::list<TXmlNode> after;
};

// The value of a configuration element: its own texts, without blanks between them, without CDATA.
QString GetNodeText(const TXmlNode& node);

// Escape and unescape an attribute in XML that is written without TXmlDocument, which does so itself.
QString EncodeXmlText(const QString& text);
QString DecodeXmlText(const QString& text);
