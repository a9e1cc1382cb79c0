// The kind of a picture file, told by its first bytes. This is the quick look that decides whether a file is
// converted before it is stored; what a file really holds is known once TDrawingPicture has read it.
#pragma once

#include <QString>

class QIODevice;

enum class TPictureFormat
{
    None = 0,
    Wmf = 1,
    Dxf = 2,
    Eps = 4,
    Bmp = 8,
    Tiff = 16,
    Gif = 32,
    Pcx = 64,
    Jpeg = 128,
    Png = 256,
    Emf = 512,
    Flt = 2048,
    Icon = 32768
};

enum class TTiffCompression
{
    Other = 0,
    Uncompressed = 3,
    Lzw = 64,
    Group3 = 128,  // and the modified Huffman code
    Group4 = 160,
    PackBits = 192
};

enum class TJpegKind
{
    Jfif,
    Exif,
    Iptc,
    Adobe
};

struct TImageFileInfo
{
    // Tiff also stands for all that has no known signature: vector drawings, JPEG files without an
    // application header, missing files.
    TPictureFormat format = TPictureFormat::Tiff;
    TJpegKind jpegKind = TJpegKind::Jfif;
    // The next three are known of TIFF files only.
    TTiffCompression compression = TTiffCompression::Other;
    bool isLittleEndian = false;
    int bitsPerSample = 0;  // 0 with more than three samples

    bool operator==(const TImageFileInfo&) const = default;
};

TImageFileInfo ReadImageFileInfoFromStream(QIODevice& stream);  // from its start
TImageFileInfo ReadImageFileInfo(const QString& fileName);      // an NqException when it cannot be opened
TPictureFormat DetectImageFileTypeFromStream(QIODevice& stream);
TPictureFormat DetectImageFileType(const QString& fileName);

// The low 16 bits of the tag's first value in the first directory; 0 when there is none.
int ReadTiffTag(QIODevice& stream, int tag);

QString PictureFormatName(TPictureFormat format);       // "TIF", "JPG", …; empty for icons and FLT
QString PictureFormatExtension(TPictureFormat format);  // ".jpg", …; ".tif" for icons and None
