// TFolderUse: tells the programs on this machine that the files of a folder are open. SQLite locks a file
// only while it reads or writes, and a file must not be replaced under a connection that rests.
#pragma once

#include <QString>
#include <set>

class TFolderUse
{
public:
    enum TKind
    {
        Shared,    // waits for one who has it alone, and soon tells the user what for
        Exclusive  // doesn't wait
    };

    TFolderUse(const QString& folder, TKind kind);
    ~TFolderUse();
    TFolderUse(const TFolderUse&) = delete;

    // Somebody else has the folder, and with Shared the user has cancelled. Never on a file system without
    // such locks.
    bool IsRefused() const { return m_isRefused; }
    // The other users of this machine who have the folder, as far as they are known
    std::set<QString> OtherUsers() const;

private:
    bool TryToLock(TKind kind) const;

    int m_handle;
    bool m_isRefused = false;
};
