// TAviFile: the pictures and the sound of an AVI file.
#pragma once

#include "interface/film/film_decoder.h"

#include <QFile>
#include <QImage>
#include <vector>

struct TAviSoundFormat
{
    int channels = 0;
    int samplesPerSecond = 0;
    int bitsPerSample = 0;
};

class TAviFile
{
public:
    // False for a file without pictures that can be shown, or whose numbers make no sense.
    bool Open(const QString& fileName);

    int FrameCount() const { return int(m_frames.size()); }
    int StartFrame() const { return m_startFrame; }
    QSize FrameSize() const { return m_frameSize; }
    int FrameInterval() const { return m_frameInterval; }  // in milliseconds
    QImage ReadFrame(int frame);                           // a null image for one that is damaged or missing

    bool HasSound() const { return m_sampleSize > 0; }
    const TAviSoundFormat& SoundFormat() const { return m_soundFormat; }
    int SampleSize() const { return m_sampleSize; }  // in bytes, of all channels together
    qint64 SampleCount() const { return m_sampleSize > 0 ? m_soundBytes / m_sampleSize : 0; }
    qint64 SampleAtFrame(int frame) const;
    QByteArray ReadSamples(qint64 first, qint64 count);  // fewer at the end of the sound

private:
    struct TChunk
    {
        qint64 offset;
        qint64 size;
        qint64 position;  // of the first byte within the stream
    };

    void ReadChunks(qint64 begin, qint64 end, int depth);
    void ReadStreamHeaders(qint64 begin, qint64 end);
    void TakePictureStream(const QByteArray& header, const QByteArray& format);
    void TakeSoundStream(const QByteArray& header, const QByteArray& format);
    void TakeData(int stream, const TChunk& chunk);
    void TakeIndex(const QByteArray& index);
    QByteArray ReadPicture(int frame);
    QImage DecodeFrame(int frame);
    QByteArray ReadAt(qint64 offset, qint64 size);

    QFile m_file;
    int m_streamCount = 0;
    int m_pictureStream = -1;
    int m_soundStream = -1;

    std::vector<TChunk> m_frames;
    QSize m_frameSize;
    QByteArray m_pictureFormat;  // a bitmap's header with its colours
    bool m_isJpeg = false;
    std::unique_ptr<TFilmDecoder> m_decoder;  // none for uncompressed pictures and Motion-JPEG
    std::vector<bool> m_isWhole;              // of each frame; others change the one before. May be shorter
    int m_decodedFrame = -1;
    QImage m_decoded;
    int m_startFrame = 0;
    int m_frameInterval = 0;

    std::vector<TChunk> m_sound;
    TAviSoundFormat m_soundFormat;
    int m_sampleSize = 0;
    qint64 m_soundBytes = 0;
};
