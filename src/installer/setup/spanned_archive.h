// TSpannedArchive: a zip archive that was cut into volumes of any size. It is read from its beginning to its
// end, so that each volume is needed once, and the next one may come on another disc.
#pragma once

#include "foundation/system/errors.h"

#include <QDateTime>
#include <QFile>
#include <functional>

struct archive;

class EDamagedArchive : public NqException  // or one whose next volume didn't come
{
public:
    using NqException::NqException;
};

class TSpannedArchive
{
public:
    // Gives the file of the volume, counted from 1. An empty name ends the reading.
    using TFindVolume = std::function<QString(int number)>;

    explicit TSpannedArchive(TFindVolume findVolume);
    ~TSpannedArchive();
    TSpannedArchive(const TSpannedArchive&) = delete;

    struct TEntry
    {
        QString name;
        qint64 size = 0;
        QDateTime date = {};
        bool isFolder = false;
    };

    // The next entry; none at the end. Errors are EDamagedArchive.
    std::optional<TEntry> Next();
    QByteArrayView ReadBlock();  // of the entry; empty at its end

private:
    static long ReadVolumes(archive*, void* self, const void** data);
    [[noreturn]] void Fail() const;

    TFindVolume m_findVolume;
    int m_number = 0;
    QFile m_volume;
    QByteArray m_buffer;
    archive* m_archive;
};
