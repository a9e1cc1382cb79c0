// TKeyFile: a tree of keys in memory, kept in step with its file, which other programs and other viewers may
// change at the same time. What the tree and the bytes look like is left to the derived class.
#pragma once

#include "configuration/key_tree.h"

#include <QElapsedTimer>
#include <functional>

// A writer locks out other writers, reads the file again, applies its own changes and replaces the file as a
// whole. So no change of another process is lost, and whatever happens the file is complete. A file that
// could not be read is never written, and a change that could not be written is taken back.
//
// Other programs write in place, so a file counts as damaged only when it stays so. Opening, Reload and
// changes wait for that and then throw an NqException. Reads never wait or throw: they give the last good
// tree.
class TKeyFile : public IArvConfigNat
{
public:
    const QString& FileName() const { return m_fileName; }
    bool IsReadOnly() const;  // write-protected, on a disc for example
    void Reload() const;

    QString FolderOfKey(const QString& key) const override;
    void BeginUpdate() override;
    void EndUpdate() override;

protected:
    // Why the file gave no tree.
    struct TFault
    {
        enum TKind
        {
            Foreign,  // no file of this kind: opening it is no error, changing it is one
            Damaged,
            Forbidden,
            Busy
        };

        TKind kind = Damaged;
        QString explanation = {};  // for the user, who needs none when it is empty
    };

    explicit TKeyFile(const QString& fileName);

    virtual std::optional<TFault> Load(const QByteArray& stored) const = 0;  // with a fault, the tree stays
    virtual QByteArray Store() const = 0;
    virtual bool DropsChanges() const { return false; }  // instead of failing to write them
    virtual void FileStaysAway() const {}

    bool HasFault() const { return m_fault.has_value(); }
    void ThrowOnFault() const;

    void BeforeReading() const;
    void BeforeChanging();  // a value that looks unchanged may have become another one since the last look
    void Change(const std::function<void()>& change);  // may be called again, on a newer tree
    void Save();
    void EndOpenUpdate() noexcept;  // for the destructor of the class that holds the tree
    // The tree is changed from outside from now on: it is written as it is, and only Reload replaces it.
    void HandOut() { m_isHandedOut = true; }

private:
    // Tells whether the file has changed: its time alone is too coarse for quick writers.
    struct TStamp
    {
        quint64 inode = 0;
        qint64 size = -1;  // -1: there is no file
        qint64 nanoseconds = 0;

        bool operator==(const TStamp&) const = default;
    };

    TStamp ReadStamp() const;
    void Read() const;
    void ReadPatiently() const;
    static void Tell(TFault fault);
    bool MayFaultPass() const;
    void Explain() const;
    void CountMissingFile() const;
    bool WriteUnderLock();
    void TakeBackChanges();

    QString m_fileName;
    mutable std::optional<QByteArray> m_stored;  // the bytes from which the tree came, or which it gave last
    mutable TStamp m_stamp;                      // of the file when it was read or written last
    mutable std::optional<TFault> m_fault;
    mutable bool m_isExplained = false;
    mutable int m_missingReads = 0;
    mutable QElapsedTimer m_sinceLook;  // at the stamp
    mutable QElapsedTimer m_sinceRead;
    mutable QElapsedTimer m_sinceNews;  // for how long a fault and the stamp have been as they are
    bool m_isHandedOut = false;
    int m_updateDepth = 0;
    std::vector<std::function<void()>> m_changes;  // made in the tree and not yet in the file
};
