/*
 * Tests a password against the head of a database file before SQLite reads the pages, and lends
 * the derived key to the VFS. Unlock opens the raw file and FindKey reads its head, or first
 * writes one if the file is empty. The outcome is no value for a refused password, an empty key
 * for an ordinary file, or a key of 64 bytes. Only the last gives the object a key number other
 * than 0, which its addresses carry and its destructor takes back.
 */
#include "drivers/enciphered_file.h"

#include "drivers/cipher_vfs.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"

#include <QCryptographicHash>
#include <QThread>
#include <gcrypt.h>
#include <sqlite3.h>

namespace {

// The head of a file: the mark, the salt, the hash of the key; then zeros.
constexpr QByteArrayView mark = "Orvane cipher 1\n";
constexpr int saltSize = 16;
// The head doesn't record this number: with another one, existing files would refuse their own
// passwords.
constexpr int rounds = 50'000;

void Check(int result)
{
    if (result != SQLITE_OK)
        throw NqException(QString::fromLatin1(sqlite3_errstr(result)));
}

// TRawFile: the bytes of a database file. It goes through SQLite, because closing a file in any other way
// would end the locks of all connections that this process has to it.
class TRawFile
{
public:
    explicit TRawFile(const QString& path)
    {
        sqlite3* database = nullptr;
        const int result = sqlite3_open(WideToUtf8(path).constData(), &database);
        // Owned before the check, since SQLite hands out a connection to be closed even when
        // opening fails.
        m_database.reset(database);
        Check(result);
        Check(sqlite3_file_control(database, "main", SQLITE_FCNTL_FILE_POINTER, &m_file));
    }

    QByteArray ReadHead() const  // empty when the file is
    {
        sqlite3_int64 size = 0;
        Check(Disk().xFileSize(m_file, &size));
        // A shorter file gives a shorter head, because SQLite reports a read past the end as an
        // error.
        QByteArray head(std::min<qsizetype>(size, cipherPageSize), 0);
        if (!head.isEmpty())
            Check(Disk().xRead(m_file, head.data(), int(head.size()), 0));
        return head;
    }

    // When several programs make the file at once, the first one gives it its head.
    void WriteHeadIfEmpty(const QByteArray& head)
    {
        Lock();
        // Asked again under the lock, as another program may have written its head since the
        // caller looked.
        if (!ReadHead().isEmpty())
            return;
        const int result = Disk().xWrite(m_file, head.constData(), int(head.size()), 0);
        // Half a head would make the file neither empty nor readable, so it is emptied before the
        // error is thrown.
        if (result != SQLITE_OK)
            Disk().xTruncate(m_file, 0);
        Check(result);
        Check(Disk().xSync(m_file, SQLITE_SYNC_NORMAL));
    }

private:
    const sqlite3_io_methods& Disk() const { return *m_file->pMethods; }

    void Lock()  // until the file is closed
    {
        for (int attempt = 1;; ++attempt) {
            int result = Disk().xLock(m_file, SQLITE_LOCK_SHARED);
            if (result == SQLITE_OK)
                result = Disk().xLock(m_file, SQLITE_LOCK_RESERVED);
            // With pauses of 10 ms, 500 attempts take about 5 seconds; then the caller gets
            // SQLite's "busy" as an exception.
            if (result != SQLITE_BUSY || attempt == 500)
                return Check(result);
            // The shared lock goes too, or it would hold up a writer that waits for the readers to
            // leave.
            Disk().xUnlock(m_file, SQLITE_LOCK_NONE);
            QThread::msleep(10);
        }
    }

    // Owns what m_file points to; closing it also ends the lock.
    std::unique_ptr<sqlite3, decltype(&sqlite3_close)> m_database = {nullptr, sqlite3_close};
    sqlite3_file* m_file = nullptr;
};

QByteArray DeriveKey(const QString& password, const QByteArray& salt)
{
    const QByteArray secret = WideToUtf8(password);
    QByteArray key(cipherKeySize, 0);
    const gcry_error_t error =
        gcry_kdf_derive(secret.constData(), size_t(secret.size()), GCRY_KDF_PBKDF2, GCRY_MD_SHA512,
                        salt.constData(), size_t(salt.size()), rounds, size_t(key.size()), key.data());
    if (error != 0)
        throw NqException(QString::fromLocal8Bit(gcry_strerror(error)));
    return key;
}

QByteArray MakeHead(const QByteArray& salt, const QByteArray& key)
{
    const QByteArray hash = QCryptographicHash::hash(key, QCryptographicHash::Sha256);
    // 16 bytes of mark, 16 of salt and 32 of hash make 64; zeros fill the other 4032.
    return (mark.toByteArray() + salt + hash).leftJustified(cipherPageSize, 0);
}

QByteArray MakeSalt()
{
    QByteArray salt(saltSize, 0);
    gcry_randomize(salt.data(), saltSize, GCRY_STRONG_RANDOM);
    return salt;
}

// Empty for an ordinary file.
std::optional<QByteArray> FindKey(TRawFile& file, const QString& password)
{
    if (password.isEmpty())
        return file.ReadHead().startsWith(mark) ? std::nullopt : std::optional(QByteArray());
    StartCipherLibrary();
    if (file.ReadHead().size() < cipherPageSize) {
        const QByteArray salt = MakeSalt();
        file.WriteHeadIfEmpty(MakeHead(salt, DeriveKey(password, salt)));
    }
    // Read again, since another program's head may have won. The password then has to fit that
    // one, with its salt. A file of 100 bytes got no head above and, unless it begins like an
    // ordinary one, ends as "not a database".
    const QByteArray head = file.ReadHead();
    if (head.startsWith("SQLite format"))
        return std::nullopt;
    if (!head.startsWith(mark) || head.size() < cipherPageSize)
        Check(SQLITE_NOTADB);
    const QByteArray salt = head.mid(mark.size(), saltSize);
    const QByteArray key = DeriveKey(password, salt);
    return head == MakeHead(salt, key) ? std::optional(key) : std::nullopt;
}

}  // namespace

std::unique_ptr<TEncipheredFile> TEncipheredFile::Unlock(const QString& path, const QString& password)
{
    TRawFile file(path);
    const std::optional<QByteArray> key = FindKey(file, password);
    return std::unique_ptr<TEncipheredFile>(key ? new TEncipheredFile(path, *key) : nullptr);
}

TEncipheredFile::TEncipheredFile(const QString& path, const QByteArray& key)
    : m_path(path),
      m_keyNumber(key.isEmpty() ? 0 : LendCipherKey(key))
{}

TEncipheredFile::~TEncipheredFile() { TakeBackCipherKey(m_keyNumber); }

QString TEncipheredFile::Address() const { return m_keyNumber ? CipherAddress(m_path, m_keyNumber) : m_path; }

QString TEncipheredFile::AddressOfHost(const QString& path) const
{
    return m_keyNumber ? CipherAddress(path, 0) : path;
}
