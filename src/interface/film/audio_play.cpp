/*
 * Feeds a range of a film's samples to a sound device that pulls them. Play sets the range, opens
 * the object for reading and hands it to OpenDevice; the device then calls readData, which moves
 * m_currentSample towards m_endSample. The film must outlive the playing, as only a pointer to it
 * is kept.
 */
#include "interface/film/audio_play.h"

#include "foundation/files/paths.h"
#include "interface/film/sound_device.h"

#include <QLibrary>
#include <cstring>

// The library is loaded by the first film with sound: what it stands on is large.
std::unique_ptr<QObject> TAudioPlay::OpenSoundDevice(TAudioPlay& samples, const TAviSoundFormat& format)
{
    static const auto open = reinterpret_cast<TOpenSoundDevice*>(
        QLibrary::resolve(GetProgramDir() + "/film_sound", openSoundDeviceName));
    constexpr int buffers = 8;
    return std::unique_ptr<QObject>(open ? open(samples, format.channels, format.samplesPerSecond,
                                                format.bitsPerSample, buffers * samples.BufferSize())
                                         : nullptr);
}

bool TAudioPlay::Play(TAviFile& film, qint64 start, qint64 end)
{
    Stop();
    m_film = &film;
    m_sampleSize = film.SampleSize();
    m_currentSample = std::max<qint64>(start, 0);
    m_endSample = end < 0 ? film.SampleCount() : end;
    if (!film.HasSound() || m_currentSample >= m_endSample)
        return false;
    open(ReadOnly | Unbuffered);
    m_device = OpenDevice(*this, film.SoundFormat());
    return IsPlaying();
}

void TAudioPlay::Stop()
{
    // The device goes first, as it may read from this object until it is deleted.
    m_device.reset();
    close();
}

qint64 TAudioPlay::readData(char* data, qint64 size)
{
    // Whole samples only: with 4 bytes each and 4410 bytes asked for, 2048 / 4 = 512 samples. At
    // the end of the range the count is 0.
    const qint64 count = std::min(m_endSample - m_currentSample, std::min(size, BufferSize()) / m_sampleSize);
    const QByteArray samples = m_film->ReadSamples(m_currentSample, count);
    m_currentSample += samples.size() / m_sampleSize;
    std::memcpy(data, samples.data(), size_t(samples.size()));
    return samples.size();
}
