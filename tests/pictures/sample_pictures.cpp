/*
 * Makes the pictures and files that the tests read back. SampleImage draws a pattern computed from
 * the coordinates, and Exported sends a picture through TDrawingPicture's own writer. MakeTiff and
 * MakePcx go round that writer, one with libtiff and the other byte by byte, so that the readers
 * are also tried on files the program did not write. Nothing is kept between calls, and the same
 * arguments give the same picture.
 */
#include "pictures/sample_pictures.h"

#include <QColorSpace>
#include <QPainter>
#include <QTemporaryFile>
#include <tiffio.h>

QImage SampleImage(QImage::Format format)
{
    QImage image(83, 37, format);
    // Also clears the 5 spare bits behind the 83rd pixel in the last byte of a one-bit row, which
    // the loops below do not reach.
    image.fill(0);
    if (format == QImage::Format_Mono)
        image.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
    // The blue runs past 255 and qRgb keeps its low byte: 100 * 7 = 700 gives 188. Red equals the
    // index, so no two colours are alike.
    for (int i = 0; format == QImage::Format_Indexed8 && i < 256; ++i)
        image.setColor(i, qRgb(i, 255 - i, i * 7));
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            // Stays within 56 to 255, so it fits a byte and gives at most 200 colours. At x = 7, y
            // = 5 it is (2 * 29 + 2 * 53 + 0) % 200 + 56 = 220: a white pixel in Mono, since 220 %
            // 3 is 1, and (220, 35, 110) in RGB32.
            const int value = (x / 3 * 29 + y / 2 * 53 + x / 20 * y) % 200 + 56;
            if (format == QImage::Format_Mono)
                image.setPixel(x, y, value % 3 == 0);
            else if (image.depth() == 8)
                image.scanLine(y)[x] = uchar(value);
            else
                image.setPixel(x, y, qRgb(value, 255 - value, value / 2));
        }
    }
    return image;
}

// Compares the colours shown, whatever the depth, and ignores opacity and colour space. Two null
// images would be equal, so the first is checked, or two failed reads would pass.
bool HaveSamePixels(const QImage& a, const QImage& b)
{
    const auto pixels = [](QImage image) {
        image.setColorSpace({});
        return image.convertToFormat(QImage::Format_RGB32);
    };
    return !a.isNull() && pixels(a) == pixels(b);
}

QByteArray Exported(const QImage& image, TExportFormat format)
{
    TDrawingPicture picture(image);
    picture.SetExportFormat(format);
    return picture.ExportToBytes();
}

QByteArray PhotoOnItsSide()
{
    QImage stored(64, 32, QImage::Format_RGB32);
    stored.fill(Qt::red);
    // The painter is a temporary and ends with this statement, so it has let go of the image
    // before the export.
    QPainter(&stored).fillRect(0, 0, 32, 32, Qt::blue);
    // An Exif segment goes in behind the two opening bytes. Its length 0x22 = 34 counts itself, 6
    // bytes of name and 26 of a little-endian TIFF with orientation 6, which asks for a quarter
    // turn clockwise.
    return Exported(stored, TExportFormat::Jpeg)
        .insert(2, QByteArray::fromHex("ffe1 0022 457869660000 49492a00 08000000 "
                                       "0100 1201 0300 01000000 06000000 00000000"));
}

QByteArray MakeTiff(const QImage& image, const TTiffLayout& layout)
{
    QTemporaryFile file;
    file.open();
    TIFF* tiff = TIFFOpen(QFile::encodeName(file.fileName()).constData(), layout.mode);
    QImage pixels = image.depth() > 8 ? image.convertToFormat(QImage::Format_RGB888) : image;
    // A set bit is black in the Mono sample, which TIFF calls "min is white".
    const int grey = image.depth() == 1 ? PHOTOMETRIC_MINISWHITE : PHOTOMETRIC_MINISBLACK;
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, image.width());
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, image.height());
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, std::min(image.depth(), 8));
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, image.depth() > 8 ? 3 : 1);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, image.depth() > 8 ? PHOTOMETRIC_RGB : grey);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, layout.compression);
    TIFFSetField(tiff, TIFFTAG_ORIENTATION, layout.orientation);
    TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_CENTIMETER);
    TIFFSetField(tiff, TIFFTAG_XRESOLUTION, 100.0);
    TIFFSetField(tiff, TIFFTAG_YRESOLUTION, 100.0);
    // Libtiff takes whole tiles without gaps between rows; copy() fills what lies beyond the
    // picture with 0. QImage pads rows to 4 bytes, so a Mono tile needs a side that is a multiple
    // of 32, while 16 will do for grey and RGB.
    if (const int side = layout.tileSide) {
        TIFFSetField(tiff, TIFFTAG_TILEWIDTH, side);
        TIFFSetField(tiff, TIFFTAG_TILELENGTH, side);
        for (int y = 0; y < image.height(); y += side) {
            for (int x = 0; x < image.width(); x += side)
                TIFFWriteTile(tiff, pixels.copy(x, y, side, side).bits(), x, y, 0, 0);
        }
    } else {
        // 37 rows make strips of 16, 16 and 5, so the last one is short.
        TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, 16);
        for (int y = 0; y < image.height(); ++y)
            TIFFWriteScanline(tiff, pixels.scanLine(y), y);
    }
    TIFFClose(tiff);
    return file.readAll();
}

QByteArray MakePcx(int bits, int planes, bool hasPalette)
{
    QByteArray bytes(128, 0);
    // The window runs from 2, 7 to 5, 7, both included: 5 - 2 + 1 = 4 pixels in one row. A reader
    // that takes the last corner for the size fails.
    bytes.replace(0, 12, QByteArray::fromHex("0a050100 0200 0700 0500 0700"));
    bytes[1] = hasPalette ? 5 : 3;
    bytes[3] = char(bits);
    bytes.replace(16, 15, QByteArray::fromHex("000000 0000aa 00aa00 ffffff aa0000"));
    bytes[65] = char(planes);
    bytes[66] = 2;
    // The one run of the planes reaches from the third into the fourth.
    return bytes + QByteArray::fromHex(planes == 1 ? "4210" : "2000 4000 80c300");
}

QByteArray SampleSvg()
{
    // The delimiter svg is needed because the text itself contains a bracket followed by a quote,
    // as in url(#shade), which would end a plain raw string. Half scale and an offset of 100 put
    // the plate at 20, 10 to 60, 40.
    return R"svg(<?xml version="1.0"?>
<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="200" height="100"
     viewBox="100,0,400,200">
  <style>.thin { stroke: #444; stroke-width: 1.5; stroke-dasharray: 6 2 1 2; fill: none }</style>
  <defs>
    <clipPath id="clip"><circle cx="400" cy="150" r="40"/></clipPath>
    <linearGradient id="shade"><stop offset="0" stop-color="blue"/><stop offset="1"/></linearGradient>
    <marker id="tip" markerWidth="4" markerHeight="4"><path d="M0 0L4 2L0 4z"/></marker>
    <path id="bolt" d="M0 0h20v8c-5 5-15 5-20 0a4 4 0 0 1 0-8z"/>
  </defs>
  <g transform="translate(100 0)"><rect id="plate" x="40" y="20" width="80" height="60" fill="#f00"/></g>
  <rect x="350" y="110" width="100" height="80" fill="url(#shade)" clip-path="url(#clip)" opacity="0.8"/>
  <use xlink:href="#bolt" transform="matrix(1 0.2 -0.2 1 130 150)"/>
  <polyline class="thin" points="230,60 280,40 300,40" marker-end="url(#tip)"/>
  <text id="callout" x="320" y="50" font-family="DejaVu Sans" font-size="30">1<tspan dy="2">2</tspan></text>
</svg>)svg";
}
