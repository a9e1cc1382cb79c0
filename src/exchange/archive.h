// TArchiveReader: a zip archive, entry after entry. What fails is an NqException that names the archive.
#pragma once

#include <QDateTime>
#include <QIODevice>
#include <QStringList>
#include <functional>
#include <memory>

struct TArchiveEntry
{
    enum TKind
    {
        File,
        Folder,
        Other  // a link, for example
    };

    QString name;      // with "/" between folders; not checked in any way
    qint64 size = -1;  // unpacked, as the archive says; -1 when it doesn't
    TKind kind = File;
    QDateTime date;       // of the last change; invalid when unknown
    int permissions = 0;  // as chmod takes them
    bool isEnciphered = false;
};

// Told while an entry is unpacked, with the bytes that it has brought so far; false stops the work.
using TUnpackProgress = std::function<bool(const TArchiveEntry& entry, qint64 done)>;

class TArchiveReader
{
public:
    // The limit is for all that is unpacked: a small archive can hold more than the disk.
    static constexpr qint64 largestContent = qint64(64) << 30;
    explicit TArchiveReader(const QString& fileName, qint64 maximumSize = largestContent);
    // An archive that was cut into volumes. Each is needed once, from its beginning to its end, so the next
    // one may come on another disc. The function gives the file of a volume, counted from 1; none ends the
    // reading.
    using TFindVolume = std::function<QString(int number)>;
    explicit TArchiveReader(const TFindVolume& findVolume);
    ~TArchiveReader();

    bool Next();  // false behind the last entry
    const TArchiveEntry& Entry() const { return m_entry; }

    bool ReadBlock(QByteArray& block);  // of the entry; false at its end
    // Writes the entry into this file, which gets its date. The folder bounds what the entry may touch: an
    // NqException when the file, by ".." or links, lies outside, or when the entry is neither file nor
    // folder. False when it was stopped; an older file then stays.
    bool Unpack(const QString& folder, const QString& fileName, const TUnpackProgress& onProgress = {});

private:
    friend class TArchiveEntryStream;

    [[noreturn]] void Fail(const QString& text) const;

    QString m_fileName;
    struct TVolumes;
    std::unique_ptr<TVolumes> m_volumes;
    std::unique_ptr<struct archive, int (*)(struct archive*)> m_archive;
    TArchiveEntry m_entry;
    qint64 m_rest;  // of the limit
};

// TArchiveEntryStream: the reader's current entry, for those who read from a device. What goes wrong ends the
// reading; CheckError then throws it.
class TArchiveEntryStream : public QIODevice
{
public:
    explicit TArchiveEntryStream(TArchiveReader& reader);

    void CheckError() const;
    bool isSequential() const override { return true; }

protected:
    qint64 readData(char* data, qint64 maximum) override;
    qint64 writeData(const char*, qint64) override { return -1; }

private:
    TArchiveReader& m_reader;
    QByteArray m_block;
    qsizetype m_position = 0;
    QString m_error;
};

// Unpacks the entries that are wanted, in their folders; older files of the same names are replaced. The
// names of the files written, with the folder, in the archive's order. When it was stopped, they are fewer.
QStringList UnpackArchive(const QString& archive, const QString& folder,
                          const std::function<bool(const TArchiveEntry&)>& isWanted = {},
                          const TUnpackProgress& onProgress = {},
                          qint64 maximumSize = TArchiveReader::largestContent);
