// TArvConfigXMLFast: a configuration file that holds nothing but keys, and finds them quickly.
#pragma once

#include "configuration/key_file.h"
#include "configuration/node.h"

// Changes to a write-protected file are dropped. When the file stays away, the program ends.
class TArvConfigXMLFast : public TKeyFile
{
public:
    explicit TArvConfigXMLFast(const QString& fileName);  // a missing file is made by the first change
    ~TArvConfigXMLFast() override { EndOpenUpdate(); }

    double GetVersion() const;  // of the format, 1.0 when absent
    void SetVersion(double version);
    void SetProgVersion(const QString& version);
    // "key<TAB>language<TAB>text" for each text that is kept in several languages.
    QStringList CollectMultiLanguageTexts() const;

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
    QByteArray Store() const override { return m_tree.Save(); }
    bool DropsChanges() const override { return IsReadOnly(); }
    void FileStaysAway() const override;

    const TNqKConnector& FreshTree() const;

    mutable TNqKConnector m_tree;
};
