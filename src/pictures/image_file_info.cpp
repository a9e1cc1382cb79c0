/*
 * Tells the format of a picture from its first 32 bytes and, for what may be a TIFF, looks up two
 * tags. InfoBySignature falls back to Tiff when nothing matches, so ReadTiffTag must cope with
 * arbitrary data. It does so through TTiffNumbers, which turns each offset outside the stream into
 * a 0. The functions move the position of the stream and do not put it back.
 */
#include "pictures/image_file_info.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"

#include <QtEndian>
#include <string_view>

using namespace std::literals;

namespace {

constexpr int bitsPerSampleTag = 258;
constexpr int compressionTag = 259;

// TTiffNumbers: the numbers of a TIFF stream in its byte order; 0 beyond its end.
class TTiffNumbers
{
public:
    explicit TTiffNumbers(QIODevice& stream) : m_stream(stream)
    {
        const QByteArray start = stream.seek(0) ? stream.read(4) : QByteArray();
        // Big-endian files have the 42 in the fourth byte, behind a zero. Everything else is read
        // as little-endian, even what is no TIFF at all.
        m_isBigEndian = start.size() == 4 && start.startsWith("MM") && start[3] == 42;
    }

    quint16 Short(qint64 offset) { return Read<quint16>(offset); }
    quint32 Long(qint64 offset) { return Read<quint32>(offset); }

private:
    template <typename T>
    T Read(qint64 offset)
    {
        char bytes[sizeof(T)];
        constexpr qint64 size = sizeof(T);
        // Offsets come from the file itself and may point anywhere. They are 64 bits wide, so
        // adding to a 32-bit value from the file cannot overflow, and a short read gives 0 instead
        // of unset bytes.
        if (offset + size > m_stream.size() || !m_stream.seek(offset) || m_stream.read(bytes, size) != size)
            return 0;
        return m_isBigEndian ? qFromBigEndian<T>(bytes) : qFromLittleEndian<T>(bytes);
    }

    QIODevice& m_stream;
    bool m_isBigEndian;
};

// An entry has its tag at 0, its type at 2, its count at 4 and, at 8, four bytes with the value or
// the offset of the values.
int EntryValue(TTiffNumbers& numbers, qint64 entry)
{
    constexpr int shortType = 3;
    constexpr int longType = 4;
    const int type = numbers.Short(entry + 2);
    const quint32 count = numbers.Long(entry + 4);
    const qint64 value = entry + 8;
    // Two shorts fit into the four bytes, three do not. With 8, 8, 8 stored at offset 200 the
    // field holds 200, and the short read there is 8.
    if (type == shortType && count >= 1 && count <= 3)
        return numbers.Short(count == 3 ? numbers.Long(value) : value);
    if (type == longType && count >= 1)
        return quint16(numbers.Long(count > 1 ? numbers.Long(value) : value));
    return 0;
}

TTiffCompression CompressionClass(int tagValue)
{
    switch (tagValue) {
    case 1:
        return TTiffCompression::Uncompressed;
    case 2:
    case 3:
        return TTiffCompression::Group3;
    case 4:
        return TTiffCompression::Group4;
    case 5:
        return TTiffCompression::Lzw;
    case 32773:
        return TTiffCompression::PackBits;
    default:
        return TTiffCompression::Other;
    }
}

TImageFileInfo InfoBySignature(std::string_view start)
{
    // The suffix keeps the zero bytes. As a plain literal the text would end at the first of them,
    // be empty and match every file.
    if (start.starts_with("\0\0\1\0"sv))
        return {TPictureFormat::Icon};
    if (start.starts_with("GIF"))
        return {TPictureFormat::Gif};
    if (start.starts_with("BM"))
        return {TPictureFormat::Bmp};
    // Indexing needs at least three bytes; the caller passes all 32, however short the file is.
    if (start[0] == 10 && start[2] == 1)
        return {TPictureFormat::Pcx};
    if (start.starts_with("\x89PNG\r\n\x1A\n"))
        return {TPictureFormat::Png};

    static constexpr struct
    {
        std::string_view marker;
        std::string_view name;
        TJpegKind kind;
    } jpegHeaders[] = {{"\xFF\xD8\xFF\xE0", "JFIF", TJpegKind::Jfif},
                       {"\xFF\xD8\xFF\xE1", "Exif", TJpegKind::Exif},
                       {"\xFF\xD8\xFF\xED", "Photoshop 3.0", TJpegKind::Iptc},
                       {"\xFF\xD8\xFF\xEE", "Adobe", TJpegKind::Adobe}};
    // Bytes 4 and 5 hold the length of the segment, which varies, so the name is compared from
    // byte 6.
    for (const auto& header : jpegHeaders) {
        if (start.starts_with(header.marker) && start.substr(6).starts_with(header.name))
            return {TPictureFormat::Jpeg, header.kind};
    }
    return {.isLittleEndian = start.starts_with("II*\0"sv)};
}

}  // namespace

TImageFileInfo ReadImageFileInfoFromStream(QIODevice& stream)
{
    // Zeroed because a short or unreadable stream leaves the rest untouched, and zeros match no
    // signature.
    char start[32] = {};
    if (stream.seek(0))
        stream.read(start, sizeof start);
    TImageFileInfo info = InfoBySignature({start, sizeof start});
    if (info.format == TPictureFormat::Tiff) {
        info.bitsPerSample = ReadTiffTag(stream, bitsPerSampleTag);
        info.compression = CompressionClass(ReadTiffTag(stream, compressionTag));
    }
    return info;
}

TImageFileInfo ReadImageFileInfo(const QString& fileName)
{
    if (!SafeFileExists(fileName))
        return {};
    TSourceFile file(fileName);
    return ReadImageFileInfoFromStream(file);
}

TPictureFormat DetectImageFileTypeFromStream(QIODevice& stream)
{
    return ReadImageFileInfoFromStream(stream).format;
}

TPictureFormat DetectImageFileType(const QString& fileName) { return ReadImageFileInfo(fileName).format; }

int ReadTiffTag(QIODevice& stream, int tag)
{
    TTiffNumbers numbers(stream);
    const qint64 directory = numbers.Long(4);
    const int count = numbers.Short(directory);
    for (int i = 0; i < count; ++i) {
        // The entries follow the two-byte count. In a directory at 8 the third one starts at 8 + 2
        // + 24 = 34. If the directory lies beyond the end, the count is 0 and the loop does not
        // run.
        const qint64 entry = directory + 2 + 12 * i;
        if (numbers.Short(entry) == tag)
            return EntryValue(numbers, entry);
    }
    return 0;
}

QString PictureFormatName(TPictureFormat format)
{
    switch (format) {
    case TPictureFormat::Wmf:
        return "WMF";
    case TPictureFormat::Dxf:
        return "DXF";
    case TPictureFormat::Eps:
        return "EPS";
    case TPictureFormat::Bmp:
        return "BMP";
    case TPictureFormat::Tiff:
        return "TIF";
    case TPictureFormat::Gif:
        return "GIF";
    case TPictureFormat::Pcx:
        return "PCX";
    case TPictureFormat::Jpeg:
        return "JPG";
    case TPictureFormat::Png:
        return "PNG";
    case TPictureFormat::Emf:
        return "EMF";
    default:
        return {};
    }
}

QString PictureFormatExtension(TPictureFormat format)
{
    // Has to come before the lookup, as a format without a name gets ".tif".
    if (format == TPictureFormat::Flt)
        return ".flt";
    const QString name = PictureFormatName(format);
    return name.isEmpty() ? QString(".tif") : u'.' + name.toLower();
}
