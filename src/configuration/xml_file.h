// TArvConfigXML: one XML file opened directly, as a tree of keys or as a document.
#pragma once

#include "configuration/key_file.h"
#include "configuration/xml_document.h"

struct TXmlFileOptions
{
    QString password = {};   // the file is enciphered as a whole
    bool isTyped = true;     // else values have no type letter in the file and are all texts
    bool showErrors = true;  // where a file is damaged, before the exception
};

// In keys "/" counts as "\", and empty segments don't count. What can't be written is an NqException.
class TArvConfigXML : public TKeyFile
{
public:
    // Makes a missing file. NqException when the file is damaged.
    explicit TArvConfigXML(const QString& fileName, const TXmlFileOptions& options = {});
    ~TArvConfigXML() override { EndOpenUpdate(); }

    bool IsLoaded() const { return !HasFault(); }  // false when it is no XML: the password is wrong, perhaps

    // The document, for direct changes that SaveFile writes. After the first call, only Reload reads the file
    // again.
    TXmlDocument& Document();
    void SaveFile() { Save(); }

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

private:
    std::optional<TFault> Load(const QByteArray& stored) const override;
    QByteArray Store() const override;

    TXmlNode* Find(const QString& key) const;

    TXmlFileOptions m_options;
    mutable TXmlDocument m_document;
    mutable bool m_isOldProject = false;  // converted in memory
};
