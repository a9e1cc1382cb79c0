// TArvConfig: the one object through which everybody reads and writes settings. The catalogue's project file
// and the user's file appear as one key tree; variants of the configuration lie over it.
#pragma once

#include "configuration/config_storage.h"
#include "configuration/database_description.h"
#include "configuration/description_cache.h"
#include "configuration/parts_list_description.h"

#include <QDate>

// With a read variant V, a key is read from "Variants\V\" + key when that element or one above it carries
// Valid = "true". With an edit variant, every write goes there and makes it valid. Where the project file is
// write-protected, the user's own settings of a variant stand in the user's file, below "USER\Variants\V".
//
// Implemented in a file a subject: config.cpp, config_descriptions.cpp, config_languages.cpp,
// config_secrets.cpp.
class TArvConfig : public IArvConfigNat
{
public:
    QString ReadVariant;
    QString EditVariant;
    bool CdStart = false;  // the catalogue runs from a disc

    bool OpenProjectFile(const QString& fileName);
    void MountUserFile();  // after the project file; NqException when the user's file cannot be read
    // Another catalogue of the maker may share the user's file, and have left its own settings there since.
    // Call it when the user turns to this one.
    void FollowOwnEdition();
    const QString& GetProjectFileName() const { return m_storage.GetProjectFileName(); }
    const QString& GetUserFileName() const { return m_userFileName; }
    // The files themselves, which know no variants.
    TArvConfigNat& Storage() { return m_storage; }
    const TArvConfigNat& Storage() const { return m_storage; }

    bool WriteChecksum(const QString& key, const QString& checksumKey);
    // A warning for the user when the section was changed outside the program; else empty.
    QString VerifyChecksumWithMessage(const QString& key, const QString& checksumKey) const;

    // Versions
    int GetDataVersion() const;  // of the catalogue's database, in tenths: 41 is version 4.1
    void SetDataVersion(int tenths);
    bool CheckFileVersion(bool ask);  // false when the project file is newer than this program
    void ChangeFileVersion(double version);
    void ConvertStuecklistenDescription();  // into the form that the file's version has
    void WriteProgVersion();

    // Variants
    QStringList GetVariantNames() const;
    void AddVariant(const QString& name);
    void DeleteVariant(const QString& name);
    void MarkVariantKeyValid(const QString& key, const QString& variant);
    void PruneInvalidVariantKeys(const QString& key);  // valid keys and the way to them stay
    bool SameKeyContent(const QString& key1, const QString& key2) const;

    // The catalogue and its folders
    QString GetCatalogIdentifier(bool withAuxiliary = false) const;
    QString GetUserDataDir() const;  // the user's own files of this catalogue
    QString GetUpdateDir() const;    // his updates of it, there or in a folder that was set
    void SetUpdateDir(const QString& folder) { m_updateDir = folder; }  // until the next project file
    QString GetDatabaseType() const;
    bool IsDatabaseLocal() const;  // one file: neither a server nor the dBASE tables of old catalogues
    QString GetLocalDatabaseDir(const QString& defaultFolder = {}) const;
    void SetLocalDatabaseDir(const QString& folder);  // a host stores it; else until the next project file
    // The file of the user's prices, when it isn't that of his other tables. Another folder ends that.
    const QString& GetPriceFile() const { return m_priceFile; }
    void SetPriceFile(const QString& fileName) { m_priceFile = fileName; }
    QString GetPdfPath() const;
    void SetPdfPath(const QString& path);
    QString ExpandProjectPath(const QString& path) const { return ExpandPath({}, path); }
    bool IsOrderActive() const;

    QDate ReadAttributeDate(const QString& key, const QString& name) const;  // today when it is no date
    void WriteAttributeDate(const QString& key, const QString& name, const QDate& date);

    // Languages. A chosen language that is not offered gives the first one that is.
    static QStringList GetSelectableLanguages();
    QStringList GetViewerLanguages(bool wholeTable = false) const;  // the whole table only for a host
    QStringList GetInstallLanguages(bool wholeTable = false) const;
    QStringList GetDatabaseLanguages() const;
    QStringList GetDocumentLanguages() const;
    QString ForceViewerLanguage(const QString& code) const;
    QString ForceInstallLanguage(const QString& code) const;
    virtual QString GetViewerLanguage() const;
    void SetViewerLanguage(const QString& code);  // "!!" texts are translated into it from now on
    QString GetDatabaseLanguage() const;
    void SetDatabaseLanguage(const QString& code);
    QString GetDocumentLanguage() const;
    void SetDocumentLanguage(const QString& code);
    QString GetInstallLanguage() const;
    QString GetInstallViewerLanguage() const;
    void SetConfiguredLanguagesOnly(bool isOn) { m_configuredLanguagesOnly = isOn; }
    bool ShowLanguageFlags() const;

    // Secrets are stored enciphered, by one of two schemes: 0 (older) and 1.
    QString ReadEncryptedString(const QString& key, const QString& defaultValue = {}) const;
    void WriteEncryptedString(const QString& key, const QString& value, int scheme);

    // The tables of the catalogue's database, and how its parts lists look. They are shared and never change:
    // who wants to change one writes a copy.
    std::shared_ptr<const TArvDataBaseDescription> GetDataBaseDescription() const;
    TArvDataBaseDescription BuildDataBaseDescription(int dataVersion = 0) const;  // 0: the catalogue's
    void WriteDataBaseDescription(const TArvDataBaseDescription& description);
    std::shared_ptr<const TStuecklistenDescription> GetStuecklistenDescription() const;
    void WriteStuecklistenDescription(const TStuecklistenDescription& description);
    TStuecklistenFelder ReadStuecklistenFelder(const QString& key) const;
    QStringList GetPartsListLevelNames() const;

    // Captions in the language, or in that of the viewer; else in another one, else the name.
    QString GetFieldCaption(const QString& table, const QString& field, const QString& language = {}) const;
    QString GetFieldCaptionByKey(const QString& key, const QString& language = {}) const;  // "TABLE.FIELD"
    QString GetFieldCaption(const TStuecklistenFeld& field) const;  // its own; without one, as above
    QString GetTableCaption(const QString& table, const QString& language = {}) const;

    // A new id tells that what others have made of the configuration is out of date.
    const QString& GetChangeId() const { return m_storage.GetStorageChangeId(); }
    void NotifyChanged();
    void CheckForChanges() const;  // drops the descriptions that are out of date

    // The program's own switches, the same for all catalogues
    static bool IsUnicodeLogEnabled();
    static bool IsTimeStampLogEnabled();  // until it is switched off
    static void SetTimeStampLogFile(bool isOn);
    QString GetSystemId() const;  // of this user; empty for a host
    // A host is another program that edits the catalogue through this object.
    void SetHostMode(bool isOn) { m_hostMode = isOn; }
    bool IsHostMode() const { return m_hostMode; }

    void WriteFont(const QString& key, const TConfigFont& font) override;
    void WriteRects(const QString& key, const QList<TConfigRect>& rects) override;
    QString ReadPath(const QString& key, const QString& defaultPath = {}) const override;
    QStringList ReadPathList(const QString& key) const override;
    void WritePath(const QString& key, const QString& path) override;
    void WritePathList(const QString& key, const QStringList& paths) override;
    void SetSubKeyNames(const QString& key, const QStringList& names) override;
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

protected:
    // Overridden for databases with other tables, such as that of the quotation system.
    virtual TArvDataBaseDescription DeclareBuiltInTables(int dataVersion) const;

private:
    bool OffersWholeTable(bool isWanted) const;
    QString OwnVariantKey(const QString& variant, const QString& key) const;  // empty when there is none
    QString ReadKey(const QString& key) const;                                // where the read variant has it
    QString EditKey(const QString& key);  // where the edit variant takes it

    TArvConfigNat m_storage;
    QString m_userFileName;
    bool m_hasOwnVariants = false;       // in the user's file
    mutable int m_dataVersion = 0;       // not read yet
    mutable QString m_localDatabaseDir;  // empty: not read yet
    QString m_priceFile;
    QString m_updateDir;               // empty: that of the user
    mutable QString m_descriptionsId;  // the change id for which they were built
    mutable TDescriptionCache<TArvDataBaseDescription> m_databaseDescriptions;
    mutable TDescriptionCache<TStuecklistenDescription> m_partsListDescriptions;
    bool m_hostMode = false;
    bool m_configuredLanguagesOnly = false;
};

bool IsUserDataTable(const QString& table);  // it holds the user's own data, not the catalogue's
