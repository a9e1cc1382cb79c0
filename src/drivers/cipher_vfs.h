// The file system (VFS) through which SQLite reaches enciphered files. It stands on SQLite's own, and leaves
// all locking to that.
#pragma once

#include <QByteArray>
#include <QString>

inline constexpr int cipherPageSize = 4096;  // also of the head of a file, which SQLite doesn't see
inline constexpr int cipherKeySize = 64;

// Addresses are logged, so they name a key by a number. Files that are open keep a key that is taken back.
qint64 LendCipherKey(const QByteArray& key);
void TakeBackCipherKey(qint64 number);

// Key number 0: the file itself is an ordinary one, and only temporary files are enciphered.
QString CipherAddress(const QString& path, qint64 keyNumber);
