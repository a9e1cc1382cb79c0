/*
 * Turns an image into a one-frame GIF in memory through giflib. The image is brought to at most 8
 * bits per pixel, then palette, descriptors and rows go out in the order giflib needs, and a
 * callback appends its output to the result. Any failure gives an empty array.
 */
#include "pictures/gif_writer.h"

#include "pictures/raster.h"

#include <array>
#include <gif_lib.h>

namespace {

bool WriteFrame(GifFileType* file, const QImage& image)
{
    const QList<QRgb> palette = PaletteOf(image);
    std::array<GifColorType, 256> colours = {};
    std::ranges::transform(palette, colours.begin(), [](QRgb colour) {
        return GifColorType{uchar(qRed(colour)), uchar(qGreen(colour)), uchar(qBlue(colour))};
    });
    // The map has 2 entries at depth 1 and 256 at depth 8; a shorter palette is filled up with
    // black from the zeroed array.
    const ColorMapObject map = {1 << image.depth(), image.depth(), false, colours.data()};
    if (EGifPutScreenDesc(file, image.width(), image.height(), 8, 0, &map) != GIF_OK ||
        EGifPutImageDesc(file, 0, 0, image.width(), image.height(), false, nullptr) != GIF_OK)
        return false;
    for (int y = 0; y < image.height(); ++y) {
        QImage row = image.copy(0, y, image.width(), 1);
        // giflib takes a byte per pixel, not packed bits.
        if (row.depth() == 1)
            row.convertTo(QImage::Format_Indexed8);
        if (EGifPutLine(file, row.bits(), row.width()) != GIF_OK)
            return false;
    }
    return true;
}

}  // namespace

QByteArray WriteGif(const QImage& image)
{
    if (image.isNull() || image.width() > 0xFFFF || image.height() > 0xFFFF)
        return {};
    QByteArray bytes;
    const auto append = [](GifFileType* file, const GifByteType* data, int size) {
        static_cast<QByteArray*>(file->UserData)->append(QByteArrayView(data, size));
        return size;
    };
    int error = 0;
    GifFileType* file = EGifOpen(&bytes, append, &error);
    if (!file)
        return {};
    const bool isWritten =
        WriteFrame(file, image.depth() > 8 ? image.convertToFormat(QImage::Format_Indexed8) : image);
    // Closing comes first in the condition because it frees the handle even after a failed write,
    // and it adds the trailer to the bytes.
    return EGifCloseFile(file, &error) == GIF_OK && isWritten ? bytes : QByteArray();
}
