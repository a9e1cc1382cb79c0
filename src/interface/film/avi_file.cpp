/*
 * Reads an AVI file's chunks once into tables of places, and fetches pictures and samples from the
 * disk on demand. Open walks the nested lists; the stream headers must come before the data,
 * because TakeData and TakeIndex sort chunks by the stream numbers that the headers set. ReadFrame
 * then goes through QImage for bitmaps and JPEG, or through DecodeFrame, which keeps its place
 * between calls. ReadSamples treats the sound chunks as one run of bytes. Both move the position
 * of the one open file, so their calls must not overlap.
 */
#include "interface/film/avi_file.h"

#include <QtEndian>
#include <algorithm>

namespace {

constexpr int longestSide = 8192;  // in pixels
// Lengths in a file can be wrong, so these limits bound what is read at once and how deep
// ReadChunks calls itself.
constexpr qint64 largestHeader = 1 << 16;
constexpr qint64 largestIndex = 1 << 24;
constexpr int deepestList = 4;

// Gives 0 for a number that lies beyond the end, so the callers' checks for 0 also catch headers
// that are too short.
template <typename TNumber>
TNumber NumberAt(const QByteArray& bytes, qsizetype offset)
{
    return offset + qsizetype(sizeof(TNumber)) <= bytes.size()
               ? qFromLittleEndian<TNumber>(bytes.data() + offset)
               : TNumber(0);
}

// "01wb" belongs to stream 1.
int StreamOfChunk(const QByteArray& id)
{
    const int tens = id[0] - '0';
    const int ones = id[1] - '0';
    return tens >= 0 && tens <= 9 && ones >= 0 && ones <= 9 ? tens * 10 + ones : -1;
}

// QImage reads such pictures with the header that a file has before them.
QByteArray WithFileHeader(const QByteArray& format, const QByteArray& pixels)
{
    QByteArray header("BM\0\0\0\0\0\0\0\0\0\0\0\0", 14);
    // The length of the whole goes to offset 2, the start of the pixels to offset 10: with a
    // format of 40 bytes, 14 + 40 = 54.
    qToLittleEndian(quint32(header.size() + format.size() + pixels.size()), header.data() + 2);
    qToLittleEndian(quint32(header.size() + format.size()), header.data() + 10);
    return header + format + pixels;
}

}  // namespace

bool TAviFile::Open(const QString& fileName)
{
    m_file.setFileName(fileName);
    if (!m_file.open(QFile::ReadOnly))
        return false;
    const QByteArray head = m_file.read(12);
    if (!head.startsWith("RIFF") || !head.endsWith("AVI "))
        return false;
    ReadChunks(12, m_file.size(), 0);
    return !m_frames.empty() && m_frameInterval > 0;
}

// A file that is cut off gives the frames before its end.
void TAviFile::ReadChunks(qint64 begin, qint64 end, int depth)
{
    for (qint64 offset = begin; offset + 8 <= end;) {
        const QByteArray head = ReadAt(offset, 12);
        if (head.size() < 8)
            break;
        const QByteArray id = head.first(4);
        const qint64 data = offset + 8;
        // A length that reaches beyond the enclosing list is cut to its end.
        const qint64 size = std::min<qint64>(NumberAt<quint32>(head, 4), end - data);
        if (id == "LIST" && head.endsWith("strl"))
            ReadStreamHeaders(data + 4, data + size);
        else if (id == "LIST" && size >= 4 && depth < deepestList)
            ReadChunks(data + 4, data + size, depth + 1);
        else if (id == "idx1")
            TakeIndex(ReadAt(data, std::min(size, largestIndex)));
        else if (id != "LIST")
            TakeData(StreamOfChunk(id), {data, size, 0});
        // Data of odd length has a filler byte after it: 5 bytes take up 6.
        offset = data + size + size % 2;
    }
}

void TAviFile::ReadStreamHeaders(qint64 begin, qint64 end)
{
    QByteArray header;
    QByteArray format;
    for (qint64 offset = begin; offset + 8 <= end;) {
        const QByteArray head = ReadAt(offset, 8);
        const qint64 size = NumberAt<quint32>(head, 4);
        if (size > largestHeader)
            break;
        if (head.startsWith("strh"))
            header = ReadAt(offset + 8, size);
        else if (head.startsWith("strf"))
            format = ReadAt(offset + 8, size);
        offset += 8 + size + size % 2;
    }
    if (header.startsWith("vids") && m_pictureStream < 0)
        TakePictureStream(header, format);
    else if (header.startsWith("auds") && m_soundStream < 0)
        TakeSoundStream(header, format);
    // Streams that were refused count too, because the chunk ids number the streams in the order
    // of their headers.
    ++m_streamCount;
}

void TAviFile::TakePictureStream(const QByteArray& header, const QByteArray& format)
{
    const QByteArray codec = format.mid(16, 4);
    // A negative height only says that the lines come from the top down.
    const QSize size(NumberAt<qint32>(format, 4), int(std::abs(qint64(NumberAt<qint32>(format, 8)))));
    const quint32 scale = NumberAt<quint32>(header, 20);
    const quint32 rate = NumberAt<quint32>(header, 24);
    m_isJpeg = codec.toUpper() == "MJPG";
    if (size.isEmpty() || std::max(size.width(), size.height()) > longestSide || rate == 0)
        return;
    if (!m_isJpeg && codec != QByteArray(4, '\0')) {
        m_decoder = TFilmDecoder::Open(format, size);
        if (!m_decoder)
            return;
    }
    // Set only after the checks, so a stream that is refused leaves room for a later one.
    m_pictureStream = m_streamCount;
    m_pictureFormat = format;
    m_frameSize = size;
    m_startFrame = int(NumberAt<quint32>(header, 28));
    // Scale / rate is the length of a frame in seconds, rounded here to milliseconds: 1 / 15 gives
    // (1000 + 7) / 15 = 67. The minimum keeps the result within an int; a result of 0 makes Open
    // fail.
    m_frameInterval = int(std::min(qint64(scale) * 1000 + rate / 2, qint64(INT_MAX) * rate) / rate);
}

// Only plain samples of 8 or 16 bits; others would be noise.
void TAviFile::TakeSoundStream(const QByteArray& header, const QByteArray& format)
{
    constexpr quint16 plainSamples = 1;
    const TAviSoundFormat sound = {NumberAt<quint16>(format, 2), int(NumberAt<quint32>(format, 4)),
                                   NumberAt<quint16>(format, 14)};
    const qint64 sampleSize = NumberAt<quint32>(header, 44);
    // The sample size must agree with the format: 2 channels of 16 bits make 4 bytes. Otherwise
    // m_sampleSize is 0 and HasSound is false, while the pictures can still be shown.
    const bool isKnown = NumberAt<quint16>(format, 0) == plainSamples &&
                         (sound.bitsPerSample == 8 || sound.bitsPerSample == 16) &&
                         sound.samplesPerSecond > 0 && sampleSize > 0 &&
                         sampleSize == sound.channels * sound.bitsPerSample / 8;
    m_soundStream = m_streamCount;
    m_soundFormat = sound;
    m_sampleSize = isKnown ? int(sampleSize) : 0;
}

void TAviFile::TakeData(int stream, const TChunk& chunk)
{
    if (stream < 0)
        return;
    if (stream == m_pictureStream) {  // an empty chunk shows the picture before it once more
        m_frames.push_back(chunk.size > 0 || m_frames.empty() ? chunk : m_frames.back());
    } else if (stream == m_soundStream && chunk.size > 0) {
        m_sound.push_back({chunk.offset, chunk.size, m_soundBytes});
        m_soundBytes += chunk.size;
    }
}

// An entry has the id of its chunk, flags, the place and the length.
void TAviFile::TakeIndex(const QByteArray& index)
{
    constexpr quint32 isWhole = 0x10;
    // Entries are taken in their order, so the nth one of the picture stream is matched with frame
    // n.
    for (qsizetype entry = 0; entry + 16 <= index.size(); entry += 16)
        if (StreamOfChunk(index.mid(entry, 2)) == m_pictureStream)
            m_isWhole.push_back(NumberAt<quint32>(index, entry + 4) & isWhole);
}

QByteArray TAviFile::ReadAt(qint64 offset, qint64 size)
{
    return m_file.seek(offset) ? m_file.read(size) : QByteArray();
}

QByteArray TAviFile::ReadPicture(int frame)
{
    const TChunk& chunk = m_frames[size_t(frame)];
    constexpr qint64 largestFrame = qint64(longestSide) * longestSide * 4;
    return ReadAt(chunk.offset, std::min(chunk.size, largestFrame));
}

QImage TAviFile::ReadFrame(int frame)
{
    if (frame < 0 || frame >= FrameCount())
        return {};
    if (m_decoder)
        return DecodeFrame(frame);
    const QByteArray data = ReadPicture(frame);
    const QImage picture = m_isJpeg ? QImage::fromData(data, "JPG")
                                    : QImage::fromData(WithFileHeader(m_pictureFormat, data), "BMP");
    // A picture of another size than the header promised counts as damaged.
    return picture.size() == m_frameSize ? picture : QImage();
}

// The decoder goes on from the frame before, or from the last whole one.
QImage TAviFile::DecodeFrame(int frame)
{
    // The index can be absent or shorter than the film, so the search starts at its last entry at
    // most. Without any entry this is -1, and decoding begins at frame 0.
    int whole = std::min(frame, int(m_isWhole.size()) - 1);
    while (whole > 0 && !m_isWhole[size_t(whole)])
        --whole;
    // Say frames 0 and 10 are whole and 3 was decoded last. Frame 5 goes on with 4 and 5; frame 12
    // begins anew at 10, which saves decoding 4 to 9; frame 2 lies behind and begins anew at 0.
    if (frame < m_decodedFrame || whole > m_decodedFrame + 1) {
        m_decoder->BeginAnew();
        m_decodedFrame = std::max(whole, 0) - 1;
    }
    while (m_decodedFrame < frame) {
        ++m_decodedFrame;
        // TakeData copies the entry before for an empty chunk. Its change is already in the
        // decoder's picture, and decoding it again would apply it twice.
        const bool isShownAgain = m_decodedFrame > 0 && m_frames[size_t(m_decodedFrame)].offset ==
                                                            m_frames[size_t(m_decodedFrame) - 1].offset;
        if (isShownAgain)
            continue;
        if (const QImage next = m_decoder->Decode(ReadPicture(m_decodedFrame)); !next.isNull())
            m_decoded = next;  // some decoders give a picture only with the one after it
    }
    return m_decoded;
}

qint64 TAviFile::SampleAtFrame(int frame) const
{
    // Divided last, to lose little: frame 30 at 67 ms and 22050 samples per second is 2010 * 22050
    // / 1000 = 44320.
    return qint64(frame) * m_frameInterval * m_soundFormat.samplesPerSecond / 1000;
}

QByteArray TAviFile::ReadSamples(qint64 first, qint64 count)
{
    const qint64 begin = std::clamp<qint64>(first, 0, SampleCount()) * m_sampleSize;
    const qint64 end = std::min(begin + count * m_sampleSize, SampleCount() * m_sampleSize);
    // Finds the first chunk that starts after begin, so the one before it holds begin. With chunks
    // at 0, 1000 and 2000, byte 1500 lies 500 bytes into the second. The loop runs only when there
    // is sound to read, so that chunk exists.
    auto chunk = std::ranges::upper_bound(m_sound, begin, {}, &TChunk::position);
    QByteArray samples;
    while (begin + samples.size() < end) {
        const TChunk& current = *std::prev(chunk);
        const qint64 skipped = begin + samples.size() - current.position;
        const qint64 wanted = std::min(current.size - skipped, end - begin - samples.size());
        const QByteArray part = ReadAt(current.offset + skipped, wanted);
        samples += part;
        // Data that is cut off ends the answer, since the next chunk's bytes would not join on to
        // it.
        if (part.size() < wanted)
            break;
        ++chunk;
    }
    return samples;
}
