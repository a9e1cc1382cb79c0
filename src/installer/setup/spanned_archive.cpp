/*
 * Joins the volumes into one stream for libarchive, which calls ReadVolumes whenever it needs more
 * bytes. Opening already reads, so the constructor may ask for the first volume. Callers take an
 * entry with Next and then its data with ReadBlock until that is empty. Errors of the archive and
 * of the volumes both leave through Fail.
 */
#include "installer/setup/spanned_archive.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <archive.h>
#include <archive_entry.h>
#include <cerrno>

namespace {
constexpr qsizetype blockSize = 1024 * 1024;
}  // namespace

TSpannedArchive::TSpannedArchive(TFindVolume findVolume)
    : m_findVolume(std::move(findVolume)),
      m_archive(archive_read_new())
{
    // This reader goes by the headers before each entry. The usual one would seek to the directory
    // at the archive's end, which lies on the last volume.
    archive_read_support_format_zip_streamable(m_archive);
    // libarchive keeps this pointer for its callbacks, so the object must stay where it is.
    if (archive_read_open(m_archive, this, nullptr, ReadVolumes, nullptr) != ARCHIVE_OK)
        Fail();
}

TSpannedArchive::~TSpannedArchive() { archive_read_free(m_archive); }

long TSpannedArchive::ReadVolumes(archive* reader, void* self, const void** data)
{
    auto& own = *static_cast<TSpannedArchive*>(self);
    // libarchive reads from this buffer after the return, so it is a member and not a local
    // variable.
    own.m_buffer.resize(blockSize);
    for (;;) {
        const qint64 size = own.m_volume.isOpen() ? own.m_volume.read(own.m_buffer.data(), blockSize) : 0;
        if (size > 0) {
            *data = own.m_buffer.constData();
            return long(size);
        }
        // No volume is open at first, so this also fetches number 1. The end of a volume is never
        // reported as the end of the data: the loop goes on with the next one.
        if (size == 0) {
            own.m_volume.close();
            own.m_volume.setFileName(own.m_findVolume(++own.m_number));
        }
        // An empty file name can't be opened, and so becomes an error here.
        if (size < 0 || !own.m_volume.open(QFile::ReadOnly | QFile::Unbuffered)) {
            archive_set_error(reader, EIO, "%s", own.m_volume.errorString().toUtf8().constData());
            return -1;
        }
    }
}

std::optional<TSpannedArchive::TEntry> TSpannedArchive::Next()
{
    archive_entry* entry = nullptr;
    const int result = archive_read_next_header(m_archive, &entry);
    if (result == ARCHIVE_EOF)
        return std::nullopt;
    // After a warning the entry can still be used.
    if (result != ARCHIVE_OK && result != ARCHIVE_WARN)
        Fail();
    // There is no UTF-8 form when the stored name can't be converted; then its raw bytes are
    // decoded as a local file name.
    const char* name = archive_entry_pathname_utf8(entry);
    return TEntry{.name = name ? QString::fromUtf8(name) : QFile::decodeName(archive_entry_pathname(entry)),
                  .size = archive_entry_size(entry),
                  .date = QDateTime::fromSecsSinceEpoch(archive_entry_mtime(entry)),
                  .isFolder = archive_entry_filetype(entry) == AE_IFDIR};
}

// The view points into libarchive's memory and holds only until the next call that reads. Next
// skips what is left of an entry.
QByteArrayView TSpannedArchive::ReadBlock()
{
    const void* data = nullptr;
    size_t size = 0;
    la_int64_t offset = 0;
    const int result = archive_read_data_block(m_archive, &data, &size, &offset);
    if (result == ARCHIVE_EOF)
        return {};
    if (result != ARCHIVE_OK)
        Fail();
    return {static_cast<const char*>(data), qsizetype(size)};
}

void TSpannedArchive::Fail() const
{
    const char* reason = archive_error_string(m_archive);
    throw EDamagedArchive(TranslateText("!!Das Archiv ist beschädigt oder unvollständig.") +
                          (reason ? "\r\n" + QString::fromUtf8(reason) : QString()));
}
