// TArvConfigNat: several configuration files as one key tree. The catalogue's project file holds every key,
// but for those below the prefix of another file: "USER" is the user's own.
#pragma once

#include "configuration/config_file.h"

// Below "USER": how the viewer was arranged, and what orders remember, such as the recipient. That of a
// project is its publisher's, who has opened it without a user's file. Users don't get it.
inline const QString personalSection = "UserSettings";

// std::logic_error for every key while no file is open.
class TArvConfigNat : public IArvConfigNat
{
public:
    // Files. False when the file cannot be read; the user then knows why.
    bool OpenProjectFile(const QString& fileName);  // closes all others; no name: closes only
    const QString& GetProjectFileName() const { return m_projectFileName; }
    bool MountFile(const QStringList& prefixes, const QString& fileName);
    void CloseFiles() { m_files.clear(); }
    bool HasFiles() const { return !m_files.empty(); }
    void ReloadProjectFile() { FileForKey({}).Reload(); }
    QString GetFileNameForKey(const QString& key) const { return FileForKey(key).FileName(); }
    bool IsReadOnly(bool showMessage = false) const;  // the project file

    double GetFileVersion() const { return FileForKey({}).GetVersion(); }  // of the project file's format
    void SetFileVersion(double version) { FileForKey({}).SetVersion(version); }
    void SetProgVersion(const QString& key, const QString& version);

    // Stored paths are relative to this folder; without one, to the folder of their own file.
    void SetBasePath(const QString& folder) { m_basePath = folder; }
    const QString& GetBasePath() const { return m_basePath; }

    // The user's file lies in the user's own folder and begins as a copy of the project's "USER" section, but
    // for personalSection.
    QString GetUserConfigDir() const;
    QString FindUserFile() const;  // empty before he has started the catalogue
    QString CreateUserFile();      // its name, also when it is there already
    bool WasUserFileCreated() const { return m_userFileCreated; }
    bool IsUserFileAway() const { return m_isUserFileAway; }  // another one takes its place for this run
    bool AddMissingUserKeys();         // new keys of the project; true when there were some
    void FollowEdition();              // what a new one gives, where the user has changed nothing
    void UpdateUserFileFromProject();  // orders, prices and downloads as in the project again
    bool UseLocalPath() const;         // the user's own folder is the one that the registry names

    // A section's checksum proves that nobody changed it outside the program. In mode 0 the order of the keys
    // makes no difference.
    QString ComputeChecksum(const QString& key, int mode = 0) const;
    bool VerifyChecksum(const QString& key, const QString& checksumKey) const;
    bool WriteChecksum(const QString& key, const QString& checksumKey);

    // Changes when the settings mean something else than before. Who writes here and not through a TArvConfig
    // sets a new one, so that the TArvConfig builds its descriptions again.
    const QString& GetStorageChangeId() const { return m_changeId; }
    void SetChangeId(const QString& id) { m_changeId = id; }

    int GetPluginCount() const { return ReadAttributeInt("Security\\Plugin", "Count"); }
    QStringList GetPluginNames() const;
    QStringList CollectMultiLanguageTexts() const { return FileForKey({}).CollectMultiLanguageTexts(); }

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
    struct TMount
    {
        QStringList prefixes;
        std::unique_ptr<TArvConfigXMLFast> file;
    };

    TArvConfigXMLFast& FileForKey(const QString& key) const;
    TArvConfigXMLFast& FileOfEdition() const;  // with what the project gives the user (separate_settings.h)
    void NoteEarlierEditionThatCameLater();

    std::vector<TMount> m_files;
    QString m_projectFileName;
    QString m_basePath;
    QString m_changeId;
    bool m_userFileCreated = false;
    bool m_isUserFileAway = false;
};
