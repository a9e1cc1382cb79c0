// The library film_sound: the sound device that films play on.
#include "interface/film/sound_device.h"

#include <QAudioSink>
#include <QMediaDevices>

// Null means that there is no output device or that it can't play this format.
extern "C" Q_DECL_EXPORT QObject* OpenSoundDevice(QIODevice& samples, int channels, int samplesPerSecond,
                                                  int bitsPerSample, qint64 bufferSize)
{
    QAudioFormat format;
    format.setChannelCount(channels);
    format.setSampleRate(samplesPerSecond);
    // Only 8 gives unsigned bytes; any other depth is played as signed 16-bit samples.
    format.setSampleFormat(bitsPerSample == 8 ? QAudioFormat::UInt8 : QAudioFormat::Int16);
    const QAudioDevice device = QMediaDevices::defaultAudioOutput();
    if (device.isNull() || !device.isFormatSupported(format))
        return nullptr;
    // Without a parent, the sink belongs to the caller.
    auto* sink = new QAudioSink(device, format);
    // Has to come before the start, later it has no effect.
    sink->setBufferSize(bufferSize);
    sink->start(&samples);
    return sink;
}

static_assert(std::is_same_v<decltype(OpenSoundDevice), TOpenSoundDevice>);
