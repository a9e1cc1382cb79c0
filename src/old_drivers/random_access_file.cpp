/*
 * Gives access to a file by offset, where a call either does the whole job or throws. Nothing is
 * buffered here, so each read asks the system and each write goes straight to it.
 */
#include "old_drivers/random_access_file.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <array>
#include <ctime>
#include <sys/stat.h>

TRandomAccessFile::TRandomAccessFile(const QString& path) : m_file(ToDiskPath(path))
{
    // ExistingOnly matters for the first attempt: ReadWrite alone would create a missing file.
    const auto flags = QIODevice::ExistingOnly | QIODevice::Unbuffered;
    if (!m_file.open(QIODevice::ReadWrite | flags) && !m_file.open(QIODevice::ReadOnly | flags))
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht gelesen werden"), {Path()}) + ": " +
                          m_file.errorString());
}

QByteArray TRandomAccessFile::Read(qint64 offset, qint64 size)
{
    // A failed seek and a short read end alike: 10 bytes wanted at offset 100 of a file of 105
    // bytes give 5, and the file counts as damaged.
    QByteArray bytes = m_file.seek(offset) ? m_file.read(size) : QByteArray();
    if (bytes.size() != size)
        FailDamaged("offset " + QString::number(offset));
    return bytes;
}

void TRandomAccessFile::Write(qint64 offset, QByteArrayView bytes)
{
    if (!m_file.isWritable() || !m_file.seek(offset) ||
        m_file.write(bytes.data(), bytes.size()) != bytes.size())
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht geschrieben werden"), {Path()}) +
                          ": " + m_file.errorString());
    // The system's own time stamps are too coarse to tell two changes apart that follow each other at once.
    std::array<timespec, 2> times = {};
    // Leaves the time of the last access alone. The time of the change is set after writing, as
    // the write itself would replace it.
    times[0].tv_nsec = UTIME_OMIT;
    clock_gettime(CLOCK_REALTIME, &times[1]);
    futimens(m_file.handle(), times.data());
}

void TRandomAccessFile::FailDamaged(const QString& place) const
{
    throw NqException(WideFormat(TranslateText("!!Datei %s ist beschädigt"), {Path()}) + " (" + place + u')');
}
