/*
 * Streams whole files through zlib in blocks, so that their size does not matter for memory.
 * Compressing and decompressing share Convert, which reads, calls the given step (deflate or
 * inflate) and writes until zlib reports the end of the stream. Commit comes last, after all steps
 * have succeeded; an exception before it leaves the function without it, while the scope guard
 * still frees zlib's state.
 */
#include "foundation/files/gzip_file.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QScopeGuard>
#include <array>
#include <zlib.h>

namespace {

constexpr int zlibFormat = MAX_WBITS;
// In zlib the window bits also choose the wrapping: 15 means a zlib header, 15 + 16 = 31 a gzip
// header.
constexpr int gzipFormat = MAX_WBITS + 16;

// Sends the source through zlib until the end of the compressed stream, where zlib has checked its checksum.
template <typename TStep>
void Convert(z_stream& stream, TSourceFile& source, TTargetFile& target, TStep step)
{
    QByteArray input;
    std::array<char, 64 * 1024> output;
    bool isAtEnd = false;
    for (int status = Z_OK; status != Z_STREAM_END;) {
        // The next block is read only when zlib has used up the last one, because next_in points
        // into it.
        if (stream.avail_in == 0) {
            isAtEnd = !source.ReadBlock(input);
            stream.next_in = reinterpret_cast<Bytef*>(input.data());
            stream.avail_in = uInt(input.size());
        }
        stream.next_out = reinterpret_cast<Bytef*>(output.data());
        stream.avail_out = uInt(output.size());
        status = step(isAtEnd);
        // Z_BUF_ERROR lands here too. Inflate returns it when it gets no more input, so a source
        // that is cut off counts as damaged and does not loop forever.
        if (status != Z_OK && status != Z_STREAM_END)
            throw NqException(WideFormat(TranslateText("!!Datei %s ist beschädigt"), {source.fileName()}));
        // avail_out is the room that zlib left unused: with 1000 of 65536 bytes left, 64536 are
        // written.
        target.Write(QByteArrayView(output).chopped(stream.avail_out));
    }
}

// Gzip files that were put one behind the other are a gzip file. Anything else behind the end is padding.
bool BeginNextMember(z_stream& stream, TSourceFile& source)
{
    // The last block may reach beyond the end of the member. With 300 bytes unused, the source
    // goes back by 300, and avail_in becomes 0 so that Convert reads afresh from there.
    source.seek(source.pos() - std::exchange(stream.avail_in, 0));
    return source.peek(1) == "\x1F" && inflateReset(&stream) == Z_OK;
}

bool Decompress(const QString& source, const QString& target, int format)
{
    if (!SafeFileExists(source))
        return false;
    TSourceFile from(source);
    TTargetFile to(target);
    z_stream stream = {};
    if (inflateInit2(&stream, format) != Z_OK)
        throw std::bad_alloc();
    const auto end = qScopeGuard([&] { inflateEnd(&stream); });
    // Every member is appended to the same target. A zlib file ends with its first stream,
    // whatever follows.
    do
        Convert(stream, from, to, [&](bool) { return inflate(&stream, Z_NO_FLUSH); });
    while (format == gzipFormat && BeginNextMember(stream, from));
    to.Commit();
    return true;
}

}  // namespace

bool CompressFile(const QString& source, const QString& target, TCompression kind)
{
    // The check relies on Zlib being the first and Gzip the last enumerator; a new kind belongs
    // between them.
    if (kind < TCompression::Zlib || kind > TCompression::Gzip)
        throw ENqInvalidCompressionException("Ungültige Kompression angegeben");
    if (!SafeFileExists(source))
        return false;
    TSourceFile from(source);
    TTargetFile to(target);
    z_stream stream = {};
    const int format = kind == TCompression::Gzip ? gzipFormat : zlibFormat;
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, format, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    const auto end = qScopeGuard([&] { deflateEnd(&stream); });
    // Z_FINISH has to wait for the end of the source. It is then repeated until deflate has
    // written out the rest and the checksum.
    Convert(stream, from, to,
            [&](bool isAtEnd) { return deflate(&stream, isAtEnd ? Z_FINISH : Z_NO_FLUSH); });

    // The two header bytes, read as one number, must be a multiple of 31: 0x78DA is 31 * 998 and
    // 0x7801 is 31 * 991. The checksum at the end covers only the uncompressed data and stays
    // valid.
    if (kind == TCompression::ZlibMaximum || kind == TCompression::ZlibFastest) {
        to.seek(1);  // the header's second byte names the level
        to.Write(kind == TCompression::ZlibMaximum ? "\xDA" : "\x01");
    }
    to.Commit();
    return true;
}

bool DecompressZlibFile(const QString& source, const QString& target)
{
    return Decompress(source, target, zlibFormat);
}

bool DecompressGzipFile(const QString& source, const QString& target)
{
    return Decompress(source, target, gzipFormat);
}

bool DecompressFile(const QString& source, const QString& target, bool gzipFirst)
{
    for (const int format : {gzipFirst ? gzipFormat : zlibFormat, gzipFirst ? zlibFormat : gzipFormat}) {
        try {
            // A missing source returns false right here, without a try of the other format.
            return Decompress(source, target, format);
        } catch (const NqException&) {
            // The other format may fit.
        }
    }
    return false;
}
