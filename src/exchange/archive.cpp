/*
 * Reads zip archives entry after entry through libarchive, from a single file or from a row of
 * volumes, and can write the entries to disk. Next moves to an entry and describes it, and
 * ReadBlock then brings its bytes until it returns false. Unpack and the entry stream both read
 * through ReadBlock, so the password check and the limit on unpacked bytes hold for either. That
 * limit runs on across the entries of one reader.
 */
#include "exchange/archive.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>
#include <archive.h>
#include <archive_entry.h>
#include <cerrno>
#include <clocale>
#include <limits>

namespace {

TArchiveEntry::TKind KindOf(archive_entry* entry)
{
    switch (archive_entry_filetype(entry)) {
    case AE_IFREG:
        return TArchiveEntry::File;
    case AE_IFDIR:
        return TArchiveEntry::Folder;
    default:
        return TArchiveEntry::Other;
    }
}

// Names that aren't marked as UTF-8 come from DOS, or from programs that write UTF-8 all the same.
QString DecodeName(const QByteArray& name)
{
    constexpr int dos = 850;
    // The byte 0x81 alone is no valid UTF-8, so it is read by the DOS code page and becomes "ü".
    // Plain ASCII comes out the same either way.
    return name.isValidUtf8() ? QString::fromUtf8(name) : CodePageToWide(name, dos);
}

TArchiveEntry DescribeEntry(archive_entry* entry)
{
    TArchiveEntry result;
    result.name = BackslashesToSlashes(DecodeName(archive_entry_pathname(entry)));
    if (archive_entry_size_is_set(entry))
        result.size = archive_entry_size(entry);
    result.kind = KindOf(entry);
    if (archive_entry_mtime_is_set(entry))
        result.date = QDateTime::fromSecsSinceEpoch(archive_entry_mtime(entry));
    result.permissions = int(archive_entry_perm(entry));
    result.isEnciphered = archive_entry_is_encrypted(entry) != 0;
    return result;
}

// The library turns names into the character set of the user, and loses the letters that it lacks. While one
// of these lives, that set is UTF-8.
class TUtf8Names
{
public:
    // Changes the locale of the calling thread only, and keeps the one before for the destructor.
    // So an object must end in the thread that made it.
    TUtf8Names() : m_before(uselocale(Utf8())) {}
    ~TUtf8Names() { uselocale(m_before); }
    Q_DISABLE_COPY_MOVE(TUtf8Names)

private:
    static locale_t Utf8()
    {
        static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        return utf8;
    }

    const locale_t m_before;
};

}  // namespace

// What libarchive hands back to its two callbacks. The number is that of the volume asked for
// last, 0 before the first.
struct TArchiveReader::TVolumes
{
    static la_ssize_t Read(archive* reader, void* self, const void** data);
    static la_int64_t Skip(archive* reader, void* self, la_int64_t size);

    TFindVolume find;
    int number = 0;
    QFile file = {};
    QByteArray block = {};
};

la_ssize_t TArchiveReader::TVolumes::Read(archive* reader, void* self, const void** data)
{
    auto& volumes = *static_cast<TVolumes*>(self);
    QFile& file = volumes.file;
    // libarchive goes on using the block after the return, until it asks for the next, so the
    // memory belongs to the object and not to this call.
    volumes.block.resize(1024 * 1024);
    for (;;) {
        // No open file counts as a volume at its end. So the first call finds size 0, raises the
        // number from 0 to 1 and opens volume 1; the same step later leads from 1 to 2.
        const qint64 size = file.isOpen() ? file.read(volumes.block.data(), volumes.block.size()) : 0;
        *data = volumes.block.constData();
        if (size > 0)
            return la_ssize_t(size);
        if (size == 0) {
            file.close();
            file.setFileName(ToDiskPath(volumes.find(++volumes.number)));
        }
        // Running out of volumes is an error, as libarchive would take a 0 for the regular end of
        // the data.
        if (size < 0 || file.fileName().isEmpty() || !file.open(QFile::ReadOnly | QFile::Unbuffered)) {
            archive_set_error(reader, EIO, "no volume");
            return -1;
        }
    }
}

// Within the volume; what lies behind it is read.
la_int64_t TArchiveReader::TVolumes::Skip(archive*, void* self, la_int64_t size)
{
    QFile& file = static_cast<TVolumes*>(self)->file;
    const qint64 place = file.pos();
    // Tells how far it really went, which may be less than asked. At place 900 in a volume of 1000
    // bytes, a skip of 300 returns 100, and the other 200 are read from the next volume.
    return file.seek(std::min<qint64>(place + size, file.size())) ? file.pos() - place : 0;
}

// Volumes are unpacked without a practical limit. m_volumes is declared before m_archive and so
// destroyed after it, which keeps the callback data alive until the archive is closed.
TArchiveReader::TArchiveReader(const TFindVolume& findVolume)
    : m_volumes(new TVolumes{findVolume}),
      m_archive(archive_read_new(), archive_read_free),
      m_rest(std::numeric_limits<qint64>::max())
{
    const TUtf8Names names;
    // The callbacks offer no way to seek backwards, so the format must be read in one pass from
    // the front.
    archive_read_support_format_zip_streamable(m_archive.get());
    if (archive_read_open2(m_archive.get(), m_volumes.get(), nullptr, TVolumes::Read, TVolumes::Skip,
                           nullptr) != ARCHIVE_OK)
        Fail("!!Datei %s ist beschädigt");
}

// Stands here because TVolumes is complete only in this file, and its unique_ptr needs that to
// delete it.
TArchiveReader::~TArchiveReader() = default;

TArchiveReader::TArchiveReader(const QString& fileName, qint64 maximumSize)
    : m_fileName(ToDiskPath(fileName)),
      m_archive(archive_read_new(), archive_read_free),
      m_rest(maximumSize)
{
    constexpr size_t blockSize = 64 * 1024;
    TSourceFile check(fileName);  // says why a file can't be read
    const TUtf8Names names;
    archive_read_support_format_zip(m_archive.get());
    const QByteArray name = QFile::encodeName(m_fileName);
    if (archive_read_open_filename(m_archive.get(), name.constData(), blockSize) != ARCHIVE_OK)
        Fail("!!Datei %s ist beschädigt");
}

void TArchiveReader::Fail(const QString& text) const
{
    // For volumes, the message names the one being read.
    throw NqException(WideFormat(TranslateText(text), {m_volumes ? m_volumes->file.fileName() : m_fileName}));
}

bool TArchiveReader::Next()
{
    const TUtf8Names names;
    archive_entry* entry = nullptr;
    const int status = archive_read_next_header(m_archive.get(), &entry);
    if (status == ARCHIVE_EOF)
        return false;
    if (status < ARCHIVE_WARN)  // warnings are about names and attributes
        Fail("!!Datei %s ist beschädigt");
    // Copied at once, since the library uses its entry again for the next header. Behind the last
    // entry, the description of that one stays.
    m_entry = DescribeEntry(entry);
    return true;
}

bool TArchiveReader::ReadBlock(QByteArray& block)
{
    if (m_entry.isEnciphered)
        Fail("!!Datei %s ist mit einem Passwort geschützt");
    constexpr qsizetype blockSize = 64 * 1024;
    block.resize(blockSize);
    const la_ssize_t size = archive_read_data(m_archive.get(), block.data(), blockSize);
    if (size < 0)
        Fail("!!Datei %s ist beschädigt");
    // Counts the bytes that really come out, not the size that the archive states. With a limit of
    // 100000, a first block of 65536 leaves 34464, and a second of that size throws. Reaching the
    // limit exactly is allowed.
    m_rest -= size;
    if (m_rest < 0)
        Fail("!!Der Inhalt der Datei %s ist zu groß");
    block.resize(size);
    return size > 0;
}

bool TArchiveReader::Unpack(const QString& folder, const QString& fileName, const TUnpackProgress& onProgress)
{
    const QString target = ToDiskPath(fileName);
    // Comes before anything is created on the disk, folders included.
    if (m_entry.kind == TArchiveEntry::Other || !IsInside(folder, target))
        throw NqException(WideFormat(TranslateText("!!Das Archiv %s enthält einen unzulässigen Eintrag: %s"),
                                     {m_fileName, m_entry.name}));
    if (m_entry.kind == TArchiveEntry::Folder) {
        QDir().mkpath(target);
        return true;
    }
    TTargetFile file(target);
    QByteArray block;
    // The count grows only after the body, so the progress adds the current block itself.
    for (qint64 done = 0; ReadBlock(block); done += block.size()) {
        file.Write(block);
        if (onProgress && !onProgress(m_entry, done + block.size()))
            return false;
    }
    file.SetFileDate(m_entry.date);
    file.Commit();
    return true;
}

TArchiveEntryStream::TArchiveEntryStream(TArchiveReader& reader) : m_reader(reader)
{
    // Unbuffered, because m_block already holds what has been read ahead.
    open(ReadOnly | Unbuffered);
}

qint64 TArchiveEntryStream::readData(char* data, qint64 maximum)
{
    try {
        // A new block is fetched only when the last one is used up.
        if (m_position == m_block.size()) {
            m_position = 0;
            if (!m_reader.ReadBlock(m_block))
                return -1;
        }
    } catch (const NqException& error) {
        // The exception ends here, and its text is kept. To the reader of the stream an error
        // looks like the end, so CheckError has to be called after reading to tell them apart.
        m_error = error.Text();
        m_block.clear();
        return -1;
    }
    // May be less than asked without being the end: 100000 bytes wanted from a fresh block of
    // 65536 give 65536.
    const qsizetype size = std::min<qsizetype>(maximum, m_block.size() - m_position);
    std::copy_n(m_block.constData() + m_position, size, data);
    m_position += size;
    return size;
}

void TArchiveEntryStream::CheckError() const
{
    if (!m_error.isEmpty())
        throw NqException(m_error);
}

QStringList UnpackArchive(const QString& archive, const QString& folder,
                          const std::function<bool(const TArchiveEntry&)>& isWanted,
                          const TUnpackProgress& onProgress, qint64 maximumSize)
{
    QStringList files;
    TArchiveReader reader(archive, maximumSize);
    while (reader.Next()) {
        const TArchiveEntry& entry = reader.Entry();
        if (isWanted && !isWanted(entry))
            continue;
        const QString target = ToNativePath(folder) + u'/' + entry.name;
        if (!reader.Unpack(folder, target, onProgress))
            return files;
        // Folders are created but not listed.
        if (entry.kind == TArchiveEntry::File)
            files += target;
    }
    return files;
}
