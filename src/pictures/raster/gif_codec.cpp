/*
 * Decodes the first picture of a GIF and encodes an image as a GIF of one picture, both on bytes
 * in memory that giflib reaches through callbacks. Reading is a walk along a stream: extensions,
 * then the picture's description, then its rows, so each helper must leave the file where the next
 * one starts. The canvas is made in between, when sizes and colours are known but no pixel has
 * been read. Both ways, a failure on the path gives up the whole result.
 */
#include "pictures/raster/gif_codec.h"

#include "pictures/raster/bilevel.h"
#include "pictures/raster/raster.h"

#include <QScopeGuard>
#include <array>
#include <gif_lib.h>
#include <vector>

namespace {

// Goes on to the first picture's pixels. The extensions before it tell which colour is transparent.
bool FindFrame(GifFileType* file, GraphicsControlBlock& control)
{
    GifRecordType type = UNDEFINED_RECORD_TYPE;
    while (DGifGetRecordType(file, &type) == GIF_OK && type == EXTENSION_RECORD_TYPE) {
        int code = 0;
        GifByteType* block = nullptr;  // its length, then its bytes
        if (DGifGetExtension(file, &code, &block) != GIF_OK)
            return false;
        if (block && code == GRAPHICS_EXT_FUNC_CODE)
            DGifExtensionToGCB(block[0], block + 1, &control);
        // The remaining blocks must be read up to the null that ends them, or the next record type
        // would be taken from the middle of the extension.
        while (block) {
            if (DGifGetExtensionNext(file, &block) != GIF_OK)
                return false;
        }
    }
    return type == IMAGE_DESC_RECORD_TYPE && DGifGetImageDesc(file) == GIF_OK;
}

// The ground on which the picture lies; it need not cover all of it.
QImage MakeCanvas(const GifFileType& file, int transparent)
{
    const GifImageDesc& frame = file.Image;
    const ColorMapObject* map = frame.ColorMap ? frame.ColorMap : file.SColorMap;
    if (!map || frame.Width < 1 || frame.Height < 1)
        return {};
    // A transparent number of 2 or more has no place in a table of two colours, so such a picture
    // gets 256.
    const bool isMono = map->ColorCount <= 2 && transparent < 2;
    // The canvas reaches at least to the frame's far edges, and ReadRows relies on that: a screen
    // 100 wide with a frame of 90 at 20 becomes 110 wide.
    QImage image = AllocateImage(std::max(file.SWidth, frame.Left + frame.Width),
                                 std::max(file.SHeight, frame.Top + frame.Height),
                                 isMono ? QImage::Format_Mono : QImage::Format_Indexed8);
    QList<QRgb> colours(isMono ? 2 : 256, qRgb(0, 0, 0));
    std::transform(map->Colors, map->Colors + map->ColorCount, colours.begin(),
                   [](const GifColorType& colour) { return qRgb(colour.Red, colour.Green, colour.Blue); });
    // Only the opacity is cleared; the pixels keep their number.
    if (transparent >= 0)
        colours[transparent] &= RGB_MASK;
    image.setColorTable(colours);
    image.fill(uint(transparent >= 0 ? transparent : file.SBackGroundColor));
    return image;
}

// Reads the rows first, first + step and so on. The file holds them in just that order, so the
// calls for an interlaced picture can't change places.
bool ReadRows(GifFileType* file, int first, int step, QImage& image)
{
    const GifImageDesc& frame = file->Image;
    std::vector<GifPixelType> pixels(frame.Width);
    for (int y = first; y < frame.Height; y += step) {
        if (DGifGetLine(file, pixels.data(), frame.Width) != GIF_OK)
            return false;
        uchar* row = image.scanLine(frame.Top + y);
        if (image.depth() == 8) {
            std::ranges::copy(pixels, row + frame.Left);
            continue;
        }
        // Zeros must be written too, as the canvas may have been filled with ones.
        for (int x = frame.Left; const GifPixelType pixel : pixels)
            (pixel ? SetBit : ClearBit)(row, x++);
    }
    return true;
}

bool WriteFrame(GifFileType* file, const QImage& image)
{
    const QList<QRgb> palette = PaletteOf(image);
    std::array<GifColorType, 256> colours = {};
    std::ranges::transform(palette, colours.begin(), [](QRgb colour) {
        return GifColorType{uchar(qRed(colour)), uchar(qGreen(colour)), uchar(qBlue(colour))};
    });
    // giflib wants a power of two as the count, here 2 or 256; what the palette leaves over stays
    // black.
    const ColorMapObject map = {1 << image.depth(), image.depth(), false, colours.data()};
    if (EGifPutScreenDesc(file, image.width(), image.height(), 8, 0, &map) != GIF_OK ||
        EGifPutImageDesc(file, 0, 0, image.width(), image.height(), false, nullptr) != GIF_OK)
        return false;
    for (int y = 0; y < image.height(); ++y) {
        // giflib takes a byte for each pixel and a pointer it may write to, hence a copy of one
        // row at a time.
        QImage row = image.copy(0, y, image.width(), 1);
        if (row.depth() == 1)
            row.convertTo(QImage::Format_Indexed8);
        if (EGifPutLine(file, row.bits(), row.width()) != GIF_OK)
            return false;
    }
    return true;
}

}  // namespace

QImage ReadGif(const QByteArray& bytes)
{
    QByteArrayView rest = bytes;
    const auto take = [](GifFileType* file, GifByteType* data, int size) {
        QByteArrayView& source = *static_cast<QByteArrayView*>(file->UserData);
        const qsizetype count = std::min<qsizetype>(size, source.size());
        std::copy_n(source.data(), count, data);
        source = source.sliced(count);
        return int(count);
    };
    GifFileType* file = DGifOpen(&rest, take, nullptr);
    if (!file)
        return {};
    const auto close = qScopeGuard([&] { DGifCloseFile(file, nullptr); });
    GraphicsControlBlock control = {};
    // Without this, a file that has no graphics extension would seem to have colour 0 transparent.
    control.TransparentColor = NO_TRANSPARENT_COLOR;
    QImage image = FindFrame(file, control) ? MakeCanvas(*file, control.TransparentColor) : QImage();
    if (image.isNull())
        return {};
    // Ten interlaced rows come as 0 8, 4, 2 6, 1 3 5 7 9.
    const bool isRead = file->Image.Interlace ? ReadRows(file, 0, 8, image) && ReadRows(file, 4, 8, image) &&
                                                    ReadRows(file, 2, 4, image) && ReadRows(file, 1, 2, image)
                                              : ReadRows(file, 0, 1, image);
    return isRead ? image : QImage();
}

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
    // Closing comes first in the condition because it must also happen after a failed write.
    return EGifCloseFile(file, &error) == GIF_OK && isWritten ? bytes : QByteArray();
}
