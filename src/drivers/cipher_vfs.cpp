#include "drivers/cipher_vfs.h"

#include "foundation/system/crypt.h"

#include <QMutex>
#include <QUrl>
#include <QtEndian>
#include <algorithm>
#include <array>
#include <gcrypt.h>
#include <map>
#include <memory>
#include <sqlite3.h>
#include <vector>

namespace {

constexpr char vfsName[] = "orvane";
constexpr int aesBlockSize = 16;

using TAesBlock = std::array<uchar, aesBlockSize>;

struct TLentKeys
{
    QMutex mutex;
    qint64 lastNumber = 0;
    std::map<qint64, QByteArray> keys;
};

TLentKeys& LentKeys()
{
    static TLentKeys lent;
    return lent;
}

QByteArray FindKey(qint64 number)
{
    const QMutexLocker lock(&LentKeys().mutex);
    const auto found = LentKeys().keys.find(number);
    return found == LentKeys().keys.end() ? QByteArray() : found->second;
}

// TCipherFile: an open file, as SQLite sees it. All results are SQLite's codes.
class TCipherFile
{
public:
    TCipherFile(sqlite3_file& disk, gcry_cipher_modes mode, const QByteArray& key) : m_disk(disk), m_key(key)
    {
        gcry_cipher_hd_t cipher = nullptr;
        gcry_cipher_open(&cipher, GCRY_CIPHER_AES256, mode, 0);
        m_cipher.reset(cipher);
        if (cipher && gcry_cipher_setkey(cipher, key.constData(), size_t(key.size())) != 0)
            m_cipher.reset();
    }
    virtual ~TCipherFile() = default;

    bool HasCipher() const { return m_cipher != nullptr; }
    const QByteArray& Key() const { return m_key; }

    virtual int HeadSize() const { return 0; }
    virtual int Read(uchar* data, int size, qint64 offset) = 0;
    virtual int Write(const uchar* data, int size, qint64 offset) = 0;

protected:
    enum TPageOwner : uchar
    {
        OfDatabase,
        OfJournal
    };

    int ReadDisk(uchar* data, int size, qint64 offset)
    {
        return m_disk.pMethods->xRead(&m_disk, data, size, offset + HeadSize());
    }
    int WriteDisk(const uchar* data, int size, qint64 offset)
    {
        return m_disk.pMethods->xWrite(&m_disk, data, size, offset + HeadSize());
    }

    // Reads a page, or its first blocks only. A page that the file doesn't hold whole reads as zeros.
    int ReadPage(TPageOwner owner, uchar* data, int size, qint64 offset)
    {
        const int result = ReadDisk(data, size, offset);
        if (result == SQLITE_IOERR_SHORT_READ)
            std::fill_n(data, size, 0);
        if (result != SQLITE_OK)
            return result;
        const bool isDone =
            SetTweak(owner, offset) && gcry_cipher_decrypt(Cipher(), data, size_t(size), nullptr, 0) == 0;
        return isDone ? SQLITE_OK : SQLITE_IOERR_READ;
    }

    int WritePage(TPageOwner owner, const uchar* data, qint64 offset)
    {
        std::array<uchar, cipherPageSize> page;
        if (!SetTweak(owner, offset) ||
            gcry_cipher_encrypt(Cipher(), page.data(), page.size(), data, page.size()) != 0)
            return SQLITE_IOERR_WRITE;
        return WriteDisk(page.data(), cipherPageSize, offset);
    }

    gcry_cipher_hd_t Cipher() const { return m_cipher.get(); }

    sqlite3_file& m_disk;

private:
    bool SetTweak(TPageOwner owner, qint64 offset)
    {
        TAesBlock tweak = {};
        qToLittleEndian(offset, tweak.data());
        tweak.back() = owner;
        return gcry_cipher_setiv(Cipher(), tweak.data(), tweak.size()) == 0;
    }

    QByteArray m_key;
    std::unique_ptr<gcry_cipher_handle, decltype(&gcry_cipher_close)> m_cipher = {nullptr, gcry_cipher_close};
};

// Each page stays where it is and as long as it is, so a crash tears no more than in an ordinary file.
class TDatabaseFile : public TCipherFile
{
public:
    TDatabaseFile(sqlite3_file& disk, const QByteArray& key) : TCipherFile(disk, GCRY_CIPHER_MODE_XTS, key) {}

    int HeadSize() const override { return cipherPageSize; }

    int Read(uchar* data, int size, qint64 offset) override
    {
        const int start = int(offset % cipherPageSize);
        if (start + size > cipherPageSize)
            return SQLITE_IOERR_READ;
        if (size == cipherPageSize)
            return ReadPage(OfDatabase, data, size, offset);
        // Each transaction begins with a look at a few bytes of the first page.
        std::array<uchar, cipherPageSize> page;
        const int needed = (start + size + aesBlockSize - 1) / aesBlockSize * aesBlockSize;
        const int result = ReadPage(OfDatabase, page.data(), needed, offset - start);
        std::copy_n(page.data() + start, size, data);
        return result;
    }

    int Write(const uchar* data, int size, qint64 offset) override
    {
        const bool isPage = size == cipherPageSize && offset % cipherPageSize == 0;
        return isPage ? WritePage(OfDatabase, data, offset) : SQLITE_IOERR_WRITE;
    }
};

// In a journal, only the pages are enciphered. A program that takes back a transaction in the user's file
// looks into this journal too, without a key, and must find there that it is still needed.
class TJournalFile : public TCipherFile
{
public:
    TJournalFile(sqlite3_file& disk, const QByteArray& key) : TCipherFile(disk, GCRY_CIPHER_MODE_XTS, key) {}

    int Read(uchar* data, int size, qint64 offset) override
    {
        return IsPage(size, offset) ? ReadPage(OfJournal, data, size, offset) : ReadDisk(data, size, offset);
    }

    int Write(const uchar* data, int size, qint64 offset) override
    {
        return IsPage(size, offset) ? WritePage(OfJournal, data, offset) : WriteDisk(data, size, offset);
    }

private:
    // A page stands between its number and its checksum, of four bytes each. Headers begin with a sector.
    static bool IsPage(int size, qint64 offset) { return size == cipherPageSize && offset % 8 == 4; }
};

// Written in pieces of any size, and never read by another process: a stream under a key that nobody keeps.
class TTemporaryFile : public TCipherFile
{
public:
    explicit TTemporaryFile(sqlite3_file& disk) : TCipherFile(disk, GCRY_CIPHER_MODE_CTR, MakeKey()) {}

    int Read(uchar* data, int size, qint64 offset) override
    {
        const int result = ReadDisk(data, size, offset);
        if (result == SQLITE_IOERR_SHORT_READ) {  // the zeros behind the end stay zeros
            sqlite3_int64 end = 0;
            if (m_disk.pMethods->xFileSize(&m_disk, &end) != SQLITE_OK)
                return SQLITE_IOERR_READ;
            size = int(std::clamp<qint64>(end - offset, 0, size));
        } else if (result != SQLITE_OK) {
            return result;
        }
        return Apply(data, size, offset) ? result : SQLITE_IOERR_READ;
    }

    int Write(const uchar* data, int size, qint64 offset) override
    {
        std::vector<uchar> bytes(data, data + size);
        return Apply(bytes.data(), size, offset) ? WriteDisk(bytes.data(), size, offset) : SQLITE_IOERR_WRITE;
    }

private:
    static QByteArray MakeKey()
    {
        QByteArray key(32, 0);
        gcry_randomize(key.data(), size_t(key.size()), GCRY_STRONG_RANDOM);
        return key;
    }

    bool Apply(uchar* data, int size, qint64 offset)
    {
        TAesBlock counter = {};
        qToBigEndian(offset / aesBlockSize, counter.data() + 8);
        TAesBlock skipped = {};
        return gcry_cipher_setctr(Cipher(), counter.data(), counter.size()) == 0 &&
               gcry_cipher_encrypt(Cipher(), skipped.data(), size_t(offset % aesBlockSize), nullptr, 0) ==
                   0 &&
               gcry_cipher_encrypt(Cipher(), data, size_t(size), nullptr, 0) == 0;
    }
};

// SQLite makes room for this structure; that of the file on the disk follows behind it.
struct THandle
{
    sqlite3_file base;
    TCipherFile* file;
};

TCipherFile& FileOf(sqlite3_file* handle) { return *reinterpret_cast<THandle*>(handle)->file; }

sqlite3_file* DiskOf(sqlite3_file* handle)
{
    return reinterpret_cast<sqlite3_file*>(reinterpret_cast<THandle*>(handle) + 1);
}

template <auto method, typename... TArguments>
int PassOn(sqlite3_file* handle, TArguments... arguments)
{
    return (DiskOf(handle)->pMethods->*method)(DiskOf(handle), arguments...);
}

int Close(sqlite3_file* handle)
{
    delete &FileOf(handle);
    return PassOn<&sqlite3_io_methods::xClose>(handle);
}

int Read(sqlite3_file* handle, void* data, int size, sqlite3_int64 offset)
{
    return FileOf(handle).Read(static_cast<uchar*>(data), size, offset);
}

int Write(sqlite3_file* handle, const void* data, int size, sqlite3_int64 offset)
{
    return FileOf(handle).Write(static_cast<const uchar*>(data), size, offset);
}

int Truncate(sqlite3_file* handle, sqlite3_int64 size)
{
    return PassOn<&sqlite3_io_methods::xTruncate>(handle, size + FileOf(handle).HeadSize());
}

int FileSize(sqlite3_file* handle, sqlite3_int64* size)
{
    const int result = PassOn<&sqlite3_io_methods::xFileSize>(handle, size);
    if (result == SQLITE_OK)
        *size = std::max<sqlite3_int64>(*size - FileOf(handle).HeadSize(), 0);
    return result;
}

// On a disk that writes atomically, SQLite would gather the journal in memory and write it in other pieces.
int DeviceCharacteristics(sqlite3_file* handle)
{
    return PassOn<&sqlite3_io_methods::xDeviceCharacteristics>(handle) & SQLITE_IOCAP_POWERSAFE_OVERWRITE;
}

// The first version has neither mapped memory nor a write-ahead log, which would go past the cipher.
const sqlite3_io_methods methods = [] {
    sqlite3_io_methods all = {};
    all.iVersion = 1;
    all.xClose = Close;
    all.xRead = Read;
    all.xWrite = Write;
    all.xTruncate = Truncate;
    all.xSync = PassOn<&sqlite3_io_methods::xSync>;
    all.xFileSize = FileSize;
    all.xLock = PassOn<&sqlite3_io_methods::xLock>;
    all.xUnlock = PassOn<&sqlite3_io_methods::xUnlock>;
    all.xCheckReservedLock = PassOn<&sqlite3_io_methods::xCheckReservedLock>;
    all.xFileControl = PassOn<&sqlite3_io_methods::xFileControl>;
    all.xSectorSize = PassOn<&sqlite3_io_methods::xSectorSize>;
    all.xDeviceCharacteristics = DeviceCharacteristics;
    return all;
}();

// None for a file that stays as it is.
std::unique_ptr<TCipherFile> MakeFile(const char* name, int flags, sqlite3_file& disk)
{
    if (flags & SQLITE_OPEN_DELETEONCLOSE)
        return std::make_unique<TTemporaryFile>(disk);
    if (flags & SQLITE_OPEN_MAIN_DB)
        if (const qint64 number = sqlite3_uri_int64(name, "lent", 0))
            return std::make_unique<TDatabaseFile>(disk, FindKey(number));
    if (flags & SQLITE_OPEN_MAIN_JOURNAL)
        if (sqlite3_file* database = sqlite3_database_file_object(name); database->pMethods == &methods)
            return std::make_unique<TJournalFile>(disk, FileOf(database).Key());
    return nullptr;
}

sqlite3_vfs* DiskVfs()
{
    static sqlite3_vfs* const vfs = sqlite3_vfs_find(nullptr);
    return vfs;
}

int Open(sqlite3_vfs*, const char* name, sqlite3_file* handle, int flags, int* usedFlags)
{
    handle->pMethods = nullptr;
    std::unique_ptr<TCipherFile> file = MakeFile(name, flags, *DiskOf(handle));
    if (!file)
        return DiskVfs()->xOpen(DiskVfs(), name, handle, flags, usedFlags);
    if (!file->HasCipher())
        return SQLITE_CANTOPEN;
    const int result = DiskVfs()->xOpen(DiskVfs(), name, DiskOf(handle), flags, usedFlags);
    if (result == SQLITE_OK)
        *reinterpret_cast<THandle*>(handle) = {{&methods}, file.release()};
    return result;
}

bool RegisterVfs()
{
    StartCipherLibrary();
    static sqlite3_vfs vfs = *DiskVfs();
    vfs.zName = vfsName;
    vfs.szOsFile += int(sizeof(THandle));
    vfs.xOpen = Open;
    return sqlite3_vfs_register(&vfs, false) == SQLITE_OK;
}

}  // namespace

qint64 LendCipherKey(const QByteArray& key)
{
    const QMutexLocker lock(&LentKeys().mutex);
    LentKeys().keys[++LentKeys().lastNumber] = key;
    return LentKeys().lastNumber;
}

void TakeBackCipherKey(qint64 number)
{
    const QMutexLocker lock(&LentKeys().mutex);
    LentKeys().keys.erase(number);
}

QString CipherAddress(const QString& path, qint64 keyNumber)
{
    [[maybe_unused]] static const bool isRegistered = RegisterVfs();  // else SQLite misses it by name
    return "file:" + QString::fromLatin1(QUrl::toPercentEncoding(path)) + "?vfs=" + vfsName +
           "&lent=" + QString::number(keyNumber);
}
