// TArvConfigXMLFast: one configuration file in memory, kept in step with the file on disk, which other
// programs and other viewers may change at the same time.
#pragma once

#include "configuration/node.h"

#include <QElapsedTimer>
#include <functional>

// A writer locks out other writers, reads the file again when it has changed, applies its own changes and
// replaces the file as a whole. So no change of another process is lost, and whatever happens the file is
// complete. A file that could not be read is never written.
class TArvConfigXMLFast : public IArvConfigNat
{
public:
    explicit TArvConfigXMLFast(const QString& fileName);  // a missing file is made by the first change
    ~TArvConfigXMLFast() override;

    const QString& FileName() const { return m_fileName; }
    bool IsReadOnly() const;  // write-protected, on a disc for example: changes to it are dropped
    void Reload() const;      // NqException when the file is damaged; the last good tree then stays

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
    QString FolderOfKey(const QString& key) const override;
    void BeginUpdate() override;
    void EndUpdate() override;

private:
    using TChange = std::function<void(TNqKConnector&)>;

    // What tells one state of the file from another: the time alone is too coarse for quick writers.
    struct TStamp
    {
        quint64 inode = 0;
        qint64 size = -1;  // -1: there is no file
        qint64 nanoseconds = 0;

        bool operator==(const TStamp&) const = default;
    };

    TStamp ReadStamp() const;
    bool IsFileNewer() const;  // also true for one that is still damaged
    const TNqKConnector& FreshTree() const;
    void CatchUp();
    void Change(const TChange& change);
    void Save();
    void ForgetChanges();
    void CountMissingFile() const;

    QString m_fileName;
    mutable TNqKConnector m_tree;
    mutable TStamp m_stamp;  // of the file when it was read or written last
    mutable bool m_isDamaged = false;
    mutable int m_missingReloads = 0;
    mutable QElapsedTimer m_sinceLoad;
    mutable QElapsedTimer m_sinceLook;  // at the file's stamp
    int m_updateDepth = 0;
    std::vector<TChange> m_changes;  // made in the tree and not yet in the file
};

// Before a file is written: the last state of a catalogue project stays beside it.
void KeepBackup(const QString& fileName);
