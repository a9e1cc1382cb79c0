// What the library film_sound offers: it plays plain samples, and stands apart so that only films load it.
#pragma once

#include <QtGlobal>

class QIODevice;
class QObject;

// The object takes samples until it is deleted. None without a sound device.
using TOpenSoundDevice = QObject*(QIODevice& samples, int channels, int samplesPerSecond, int bitsPerSample,
                                  qint64 bufferSize);

inline constexpr char openSoundDeviceName[] = "OpenSoundDevice";
