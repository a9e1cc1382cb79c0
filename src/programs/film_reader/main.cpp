// film_reader: decodes the pictures of one film for the program that started it. A damaged film can crash a
// decoder, or keep it busy without end; here only this process ends of it. interface/film/film_decoder.h
// tells what it is sent, and what it answers.
#include "programs/process_limits.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>
#include <vector>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace {

// One gibibyte, set as the limit for the data of the process.
constexpr rlim_t mostMemory = 1 << 30;
constexpr std::int64_t timeForPicture = 10'000;  // milliseconds

// One deleter for all the FFmpeg objects: the type of the pointer selects the function. Those that
// take the address of a pointer get that of the parameter, a copy.
struct TRelease
{
    void operator()(AVCodecContext* decoder) const { avcodec_free_context(&decoder); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};

template <typename T>
using TOwned = std::unique_ptr<T, TRelease>;
using TBytes = std::vector<std::uint8_t>;

// Copies byte by byte, so the offset needs no alignment. Too few bytes give 0, which lets the
// constructor of TDecoder refuse a short header by its size or measures.
template <typename TNumber>
TNumber NumberAt(const TBytes& bytes, size_t offset)
{
    TNumber number = 0;
    if (offset + sizeof number <= bytes.size())
        std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

// TDecoder: decodes the pictures of one stream. Its format is the header of a bitmap, its colours, and what
// the codec adds.
class TDecoder
{
public:
    // Reads a BITMAPINFOHEADER: width at 4, height at 8, bits per pixel at 14 and the codec's tag
    // at 16. A negative height only means that the rows run from top to bottom, so its sign is
    // dropped. On failure m_decoder stays null, which IsReady reports.
    explicit TDecoder(const TBytes& format)
        : m_width(NumberAt<std::int32_t>(format, 4)),
          m_height(std::abs(NumberAt<std::int32_t>(format, 8)))
    {
        constexpr size_t headerSize = 40;
        const AVCodecTag* const tags[] = {avformat_get_riff_video_tags(), nullptr};
        const AVCodec* codec =
            avcodec_find_decoder(av_codec_get_id(tags, NumberAt<std::uint32_t>(format, 16)));
        if (!codec || format.size() < headerSize || m_width <= 0 || m_height <= 0)
            return;
        TOwned<AVCodecContext> decoder(avcodec_alloc_context3(codec));
        decoder->width = decoder->coded_width = m_width;
        decoder->height = decoder->coded_height = m_height;
        decoder->bits_per_coded_sample = NumberAt<std::uint16_t>(format, 14);
        decoder->codec_tag = NumberAt<std::uint32_t>(format, 16);
        // Low delay and a single thread keep the decoder from holding pictures back, as Decode
        // expects the picture of a packet right after sending it.
        decoder->flags |= AV_CODEC_FLAG_LOW_DELAY;
        decoder->thread_count = 1;
        decoder->extradata_size = int(format.size() - headerSize);
        // Allocated by FFmpeg's own function because the context frees it, and with zeroed padding
        // because decoders may read beyond the end. A format of 1064 bytes leaves 1024 here, as
        // for 256 colours of four bytes.
        decoder->extradata = static_cast<std::uint8_t*>(
            av_mallocz(size_t(decoder->extradata_size) + AV_INPUT_BUFFER_PADDING_SIZE));
        std::copy(format.begin() + headerSize, format.end(), decoder->extradata);
        if (avcodec_open2(decoder.get(), codec, nullptr) == 0)
            m_decoder = std::move(decoder);
    }

    bool IsReady() const { return m_decoder != nullptr; }
    // For a jump within the film: the decoder forgets the earlier pictures, and the colours go
    // along with the next packet again. Needs a decoder that IsReady.
    void BeginAnew()
    {
        avcodec_flush_buffers(m_decoder.get());
        m_hasColours = false;
    }

    // Returns four bytes for each pixel, blue first; nothing when the bytes give no picture.
    TBytes Decode(const TBytes& bytes)
    {
        if (av_new_packet(m_packet.get(), int(bytes.size())) != 0)
            return {};
        std::ranges::copy(bytes, m_packet->data);
        // Must stand between av_new_packet, which resets the side data, and the sending.
        AddColours();
        const int sent = avcodec_send_packet(m_decoder.get(), m_packet.get());
        av_packet_unref(m_packet.get());
        // A packet that the decoder accepts without giving a picture yet also counts as none.
        if (sent != 0 || avcodec_receive_frame(m_decoder.get(), m_frame.get()) != 0)
            return {};
        // The old scaler is released first, since sws_getCachedContext either returns it for
        // unchanged measures or frees it and makes another. Still owned here, it would be freed
        // twice.
        m_scaler.reset(sws_getCachedContext(m_scaler.release(), m_frame->width, m_frame->height,
                                            AVPixelFormat(m_frame->format), m_width, m_height,
                                            AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr, nullptr));
        if (!m_scaler)
            return {};
        constexpr size_t block = 64;  // the scaler writes only whole ones
        // A width of 100 needs 400 bytes a row, rounded up to 448.
        const size_t length = size_t(m_width) * 4, withRest = (length + block - 1) / block * block;
        TBytes pixels(withRest * size_t(m_height));
        std::uint8_t* const planes[] = {pixels.data()};
        const int lengths[] = {int(withRest)};
        sws_scale(m_scaler.get(), m_frame->data, m_frame->linesize, 0, m_frame->height, planes, lengths);
        // Closes the gaps between the rows: with 400 of 448 bytes used, row 1 moves from 448 to
        // 400. Going from the top down, no row is overwritten before it has been moved.
        for (size_t row = 1; row < size_t(m_height); ++row)
            std::copy_n(pixels.data() + row * withRest, length, pixels.data() + row * length);
        pixels.resize(length * size_t(m_height));
        return pixels;
    }

private:
    // Some decoders want the colours of a bitmap beside its first picture.
    void AddColours()
    {
        // Colours go only with the first packet after the start or BeginAnew, and only for up to 8
        // bits per pixel.
        if (std::exchange(m_hasColours, true) || m_decoder->bits_per_coded_sample > 8)
            return;
        std::uint8_t* side = av_packet_new_side_data(m_packet.get(), AV_PKT_DATA_PALETTE, AVPALETTE_SIZE);
        if (!side)
            return;
        // Colours that the format doesn't supply stay black.
        std::memset(side, 0, AVPALETTE_SIZE);
        std::memcpy(side, m_decoder->extradata, size_t(std::min(m_decoder->extradata_size, AVPALETTE_SIZE)));
        // The fourth byte of a bitmap's colour is reserved and usually 0, which would read as
        // transparent here.
        for (int opacity = 3; opacity < AVPALETTE_SIZE; opacity += 4)
            side[opacity] = 255;
    }

    int m_width;
    int m_height;
    TOwned<AVCodecContext> m_decoder;
    TOwned<AVPacket> m_packet{av_packet_alloc()};
    TOwned<AVFrame> m_frame{av_frame_alloc()};
    TOwned<SwsContext> m_scaler;
    bool m_hasColours = false;
};

// Input that ends midway counts as a failure, which ends the loop in main.
bool Receive(void* bytes, size_t count) { return std::fread(bytes, 1, count, stdin) == count; }

bool Receive(TBytes& message)
{
    // A message is its length in four bytes, then that many bytes. A length of 0 is valid and
    // gives an empty message.
    std::uint32_t length = 0;
    if (!Receive(&length, sizeof length))
        return false;
    message.resize(length);
    return Receive(message.data(), length);
}

// Sends one byte, 1 or 0, and then the pixels without a length: there are width times height times
// four bytes. Without the flush the answer could stay in the buffer while the other side waits for
// it.
void Answer(bool isDone, const TBytes& pixels = {})
{
    std::putchar(isDone);
    std::fwrite(pixels.data(), 1, pixels.size(), stdout);
    std::fflush(stdout);
}

}  // namespace

int main()
{
    // The limits are set before any input is read, so that they cover all work on the film. No
    // core file is written after a crash.
    LimitResource(RLIMIT_CORE, 0);
    LimitResource(RLIMIT_DATA, mostMemory);
    av_log_set_level(AV_LOG_QUIET);
    TBytes message;
    // The first message is the format, answered with the single byte alone. Each later one is a
    // picture's data or empty.
    if (!Receive(message))
        return EXIT_FAILURE;
    TDecoder decoder(message);
    Answer(decoder.IsReady());
    while (decoder.IsReady() && Receive(message)) {
        // An empty message gets no answer, so the sender mustn't wait for one.
        if (message.empty()) {
            decoder.BeginAnew();
            continue;
        }
        // The time covers decoding and answering. It is lifted afterwards, so that waiting for the
        // next message doesn't count.
        LimitTime(timeForPicture);
        const TBytes pixels = decoder.Decode(message);
        Answer(!pixels.empty(), pixels);
        LimitTime(0);
    }
}
