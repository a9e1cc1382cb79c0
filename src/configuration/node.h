// TNqKNodeElement: one element of a configuration file, with all that is below it. TNqKConnector: the whole
// tree, read from and written to the file's bytes.
#pragma once

#include "configuration/key_tree.h"

#include <QHash>
#include <memory>
#include <vector>

class TNqKNodeElement
{
public:
    explicit TNqKNodeElement(const QString& name = {}) : m_name(name) {}

    const QString& Name() const { return m_name; }
    void SetName(const QString& name) { m_name = name; }
    const std::vector<std::unique_ptr<TNqKNodeElement>>& Children() const { return m_children; }

    TNqKNodeElement* FindChild(const QString& name) const;  // the first of that name
    TNqKNodeElement& AddChild(const QString& name);
    void RemoveChild(const QString& name);

    const TAttribute* FindAttribute(const QString& name) const;
    void SetAttribute(const QString& name, const QString& value);

    QString text;
    QList<TAttribute> attributes;  // in the order in which they were set first

private:
    QString m_name;
    std::vector<std::unique_ptr<TNqKNodeElement>> m_children;
    mutable QHash<QString, TNqKNodeElement*> m_index;  // of many children, made when one is looked for
};

class TNqKConnector
{
public:
    TNqKConnector() : m_root(std::make_unique<TNqKNodeElement>("TELLMAR")) {}

    // The whole tree, or nothing and what is wrong.
    static std::optional<TNqKConnector> Parse(const QByteArray& bytes, QString& error);
    QByteArray Save() const;

    TNqKNodeElement& Root() const { return *m_root; }
    TNqKNodeElement* FindNode(const QString& key) const;
    // NqException for a key that could not be read back from a file.
    TNqKNodeElement& FindOrCreateNode(const QString& key);
    void DeleteNode(const QString& key);  // the root stays
    bool PathHasAttributeValue(const QString& key, const QString& name, const QString& value) const;

private:
    std::unique_ptr<TNqKNodeElement> m_root;
};

// An NqException for what no file could be read with: a key with such a name, or one that is too deep, and an
// attribute that an element with these can't have.
void CheckKey(const QString& key);
void CheckAttribute(const QList<TAttribute>& present, const QString& name);

// The text of an element as it comes back from a file, where every line break is CR LF.
QString NormalizeLineBreaks(QString text);
