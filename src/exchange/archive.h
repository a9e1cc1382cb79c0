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
    // For an archive that was cut into volumes. Each volume is read once, from beginning to end, so the next
    // one may come on another disc. The function returns the file of a volume, counted from 1; an empty name
    // ends the reading.
    using TFindVolume = std::function<QString(int number)>;
    explicit TArchiveReader(const TFindVolume& findVolume);
    ~TArchiveReader();

    bool Next();  // false behind the last entry
    const TArchiveEntry& Entry() const { return m_entry; }

    bool ReadBlock(QByteArray& block);  // of the entry; false at its end
    // Writes the entry into fileName, with the date of the entry. An NqException when that file, by ".." or
    // links, lies outside the folder, or when the entry is neither file nor folder. False when onProgress has
    // stopped it; an older file then stays.
    bool Unpack(const QString& folder, const QString& fileName, const TUnpackProgress& onProgress = {});

private:
    friend class TArchiveEntryStream;

    [[noreturn]] void Fail(const QString& text) const;

    QString m_fileName;
    struct TVolumes;
    std::unique_ptr<TVolumes> m_volumes;
    std::unique_ptr<struct archive, int (*)(struct archive*)> m_archive;
    TArchiveEntry m_entry;
    qint64 m_rest;  // bytes that may still be unpacked
};

// TArchiveEntryStream: the reader's current entry as a QIODevice. An error ends the reading; CheckError then
// throws it.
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

// Unpacks the wanted entries into their folders, and replaces older files of the same names. Returns the full
// paths of the written files in the order of the archive; only some of them when onProgress has stopped it.
QStringList UnpackArchive(const QString& archive, const QString& folder,
                          const std::function<bool(const TArchiveEntry&)>& isWanted = {},
                          const TUnpackProgress& onProgress = {},
                          qint64 maximumSize = TArchiveReader::largestContent);
