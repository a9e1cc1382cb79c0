#include "fields/gif_transparency.h"

namespace {

constexpr char extensionMark = 0x21;
constexpr char frameMark = 0x2C;
constexpr qsizetype headerSize = 13;
constexpr qsizetype frameHeaderSize = 10;

// The extension that tells how the next frame is shown: mark, label, length, flags, two bytes of delay, the
// transparent colour, end.
const QByteArray plainControl("\x21\xF9\x04\0\0\0\0\0", 8);
constexpr qsizetype controlFlags = 3;
constexpr qsizetype controlColor = 6;

quint8 ByteAt(const QByteArray& bytes, qsizetype position)  // 0 behind the end
{
    return position < bytes.size() ? quint8(bytes[position]) : 0;
}

qsizetype PaletteSize(quint8 flags) { return flags & 0x80 ? 3 << ((flags & 7) + 1) : 0; }

// Goes past a chain of blocks, each behind its length, and gives what they hold.
QByteArray ReadBlocks(const QByteArray& gif, qsizetype& position)
{
    QByteArray data;
    for (quint8 length; (length = ByteAt(gif, position++)) != 0; position += length)
        data += gif.mid(position, length);
    return data;
}

// Nothing can be repeated yet, so the first code that does not clear the table is a colour itself.
quint8 FirstPixel(const QByteArray& codes, int colorBits)
{
    const int codeBits = std::min(colorBits, 8) + 1;
    for (qsizetype bit = 0;; bit += codeBits) {
        const int bytes = ByteAt(codes, bit / 8) | ByteAt(codes, bit / 8 + 1) << 8;
        const int code = bytes >> bit % 8 & ((1 << codeBits) - 1);
        if (code != 1 << (codeBits - 1))
            return quint8(code);
    }
}

}  // namespace

QByteArray SetGifTransparency(const QByteArray& gif, const TChooseGifColor& choose)
{
    qsizetype position = headerSize + PaletteSize(ByteAt(gif, 10));
    QByteArray result = "GIF89a" + gif.mid(6, position - 6);  // the older version knows no transparency
    QByteArray control = plainControl;
    while (ByteAt(gif, position) == extensionMark || ByteAt(gif, position) == frameMark) {
        const qsizetype start = position;
        if (gif[start] == extensionMark) {
            position += 2;
            ReadBlocks(gif, position);
            const QByteArray extension = gif.mid(start, position - start);
            if (extension.size() == plainControl.size() && extension.startsWith(plainControl.left(3)))
                control = extension;
            else
                result += extension;
            continue;
        }
        position += frameHeaderSize + PaletteSize(ByteAt(gif, start + frameHeaderSize - 1));
        const int colorBits = ByteAt(gif, position++);
        const std::optional<quint8> color = choose(FirstPixel(ReadBlocks(gif, position), colorBits));
        control[controlFlags] = char((control[controlFlags] & ~1) | (color ? 1 : 0));
        control[controlColor] = char(color.value_or(0));
        result += std::exchange(control, plainControl) + gif.mid(start, position - start);
    }
    return position > gif.size() ? QByteArray() : QByteArray(result + ';');
}
