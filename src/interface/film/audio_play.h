// TAudioPlay: plays a range of a film's sound. The sound device takes from it what it needs next.
#pragma once

#include "interface/film/avi_file.h"

#include <QIODevice>
#include <functional>
#include <memory>

class TAudioPlay : public QIODevice
{
    Q_OBJECT

public:
    ~TAudioPlay() override { Stop(); }

    // A negative start is the first sample, a negative end lies behind the last one. False when there is
    // nothing to play, or nothing to play it on.
    bool Play(TAviFile& film, qint64 start, qint64 end);
    void Stop();
    bool IsPlaying() const { return m_device != nullptr; }
    qint64 BufferSize() const { return std::max<qint64>(m_sampleSize, 2048); }  // in bytes

    // Begins to take the samples, until the answer is deleted; none without a sound device.
    using TOpenDevice =
        std::function<std::unique_ptr<QObject>(TAudioPlay& samples, const TAviSoundFormat& format)>;
    TOpenDevice OpenDevice = OpenSoundDevice;

protected:
    qint64 readData(char* data, qint64 size) override;
    qint64 writeData(const char*, qint64) override { return -1; }

private:
    static std::unique_ptr<QObject> OpenSoundDevice(TAudioPlay& samples, const TAviSoundFormat& format);

    TAviFile* m_film = nullptr;
    int m_sampleSize = 0;
    qint64 m_currentSample = 0;
    qint64 m_endSample = 0;
    std::unique_ptr<QObject> m_device;
};
