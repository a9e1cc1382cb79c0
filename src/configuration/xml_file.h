// TArvConfigXML: one XML file opened directly, as a tree of keys or as a document.
#pragma once

#include "configuration/xml_document.h"

#include <QElapsedTimer>
#include <functional>

struct TXmlFileOptions
{
    QString password = {};   // the file is enciphered as a whole
    bool isTyped = true;     // else values have no type letter in the file and are all texts
    bool showErrors = true;  // where a file is damaged, before the exception
};

// In keys "/" counts as "\", and empty segments don't count. What can't be written is an NqException. A file
// that did not load is never written over.
class TArvConfigXML : public IArvConfigNat
{
public:
    // Makes a missing file. NqException when the file is damaged.
    explicit TArvConfigXML(const QString& fileName, const TXmlFileOptions& options = {});
    ~TArvConfigXML() override;

    const QString& FileName() const { return m_fileName; }
    bool IsLoaded() const { return m_isLoaded; }  // false when it is no XML: the password is wrong, perhaps
    bool IsReadOnly() const;
    void Reload() const;

    // For changes to the document itself, which SaveFile then writes. From now on only Reload reads the file
    // again.
    TXmlDocument& Document();
    void SaveFile();

    std::optional<QString> FindRaw(const QString& key) const override;
    void WriteRaw(const QString& key, const QString& raw) override;
    std::optional<QString> FindAttribute(const QString& key, const QString& name) const override;
    QList<TAttribute> ReadAttributes(const QString& key) const override;
    void WriteAttribute(const QString& key, const QString& name, const QString& value) override;
    bool KeyExists(const QString& key) const override;
    QStringList ReadSubKeyNames(const QString& key) const override;
    void DeleteKey(const QString& key) override;
    void ClearValue(const QString& key) override;
    bool PathHasAttributeValue(const QString& key, const QString& name, const QString& value) const override;
    QString FolderOfKey(const QString& key) const override;
    void BeginUpdate() override;
    void EndUpdate() override;

private:
    using TChange = std::function<void(TXmlNode& root)>;

    TXmlNode* Find(const QString& key) const;
    void Change(const TChange& change);
    void Load(const QByteArray& text) const;
    void Write(const QByteArray& text) const;
    [[noreturn]] void ThrowDamaged() const;

    QString m_fileName;
    TXmlFileOptions m_options;
    mutable TXmlDocument m_document;
    mutable QByteArray m_stored;  // what the file held when it was read or written last
    mutable bool m_isLoaded = false;
    mutable QElapsedTimer m_sinceLoad;
    bool m_isHandedOut = false;
    int m_updateDepth = 0;
    std::vector<TChange> m_changes;  // made in the document and not yet in the file
};
