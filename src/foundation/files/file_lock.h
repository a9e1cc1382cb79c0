// TFileLock: only one process at a time writes a file. The system ends the lock of a process that dies.
#pragma once

#include <QString>
#include <chrono>

class TFileLock
{
public:
    // Waits for others; then IsLocked tells whether it is ours. Readers need no lock: files are replaced as a
    // whole.
    TFileLock(const QString& fileName, std::chrono::milliseconds patience);
    ~TFileLock();
    TFileLock(const TFileLock&) = delete;
    TFileLock& operator=(const TFileLock&) = delete;

    bool IsLocked() const { return m_handle >= 0; }

private:
    QByteArray m_lockFile;  // beside the file
    int m_handle = -1;
};
