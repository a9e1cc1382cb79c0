// DXF: the binary form. Behind a signature the groups follow each other without gaps: a code, and a value
// whose kind the code tells.
#include "pictures/raster/raster.h"
#include "pictures/vector/dxf_file.h"
#include "pictures/vector/metafile_record.h"

namespace {

const QByteArrayView signature("AutoCAD Binary DXF\r\n\x1A\0", 22);

enum class TValueKind
{
    Text,   // ends with a zero
    Bytes,  // led by their number
    Byte,
    Short,
    Long,
    VeryLong,
    Double
};

struct TCodeRange
{
    int first;  // up to the next one's
    TValueKind kind;
};

constexpr TCodeRange codeRanges[] = {
    {0, TValueKind::Text},     {10, TValueKind::Double},  {60, TValueKind::Short},
    {80, TValueKind::Text},    {90, TValueKind::Long},    {100, TValueKind::Text},
    {110, TValueKind::Double}, {150, TValueKind::Text},   {160, TValueKind::VeryLong},
    {170, TValueKind::Short},  {180, TValueKind::Text},   {210, TValueKind::Double},
    {240, TValueKind::Text},   {270, TValueKind::Short},  {290, TValueKind::Byte},
    {300, TValueKind::Text},   {310, TValueKind::Bytes},  {320, TValueKind::Text},
    {370, TValueKind::Short},  {390, TValueKind::Text},   {400, TValueKind::Short},
    {410, TValueKind::Text},   {420, TValueKind::Long},   {430, TValueKind::Text},
    {440, TValueKind::Long},   {460, TValueKind::Double}, {470, TValueKind::Text},
    {1004, TValueKind::Bytes}, {1005, TValueKind::Text},  {1010, TValueKind::Double},
    {1060, TValueKind::Short}, {1071, TValueKind::Long},  {1072, TValueKind::Text},
};

QByteArray ReadValue(TMetafileRecord& groups, int code)
{
    switch (std::prev(std::ranges::upper_bound(codeRanges, code, {}, &TCodeRange::first))->kind) {
    case TValueKind::Text:
        return groups.TextToZero().toByteArray().replace('\n', ' ');
    case TValueKind::Bytes:
        return groups.Bytes(groups.Read<quint8>()).toByteArray().toHex();
    case TValueKind::Byte:
        return QByteArray::number(groups.Read<quint8>());
    case TValueKind::Short:
        return QByteArray::number(groups.Read<qint16>());
    case TValueKind::Long:
        return QByteArray::number(groups.Read<qint32>());
    case TValueKind::VeryLong:
        return QByteArray::number(groups.Read<qint64>());
    case TValueKind::Double:
        return QByteArray::number(groups.Read<double>(), 'g', QLocale::FloatingPointShortest);
    }
    return {};
}

}  // namespace

bool IsBinaryDxf(const QByteArray& bytes) { return bytes.startsWith(signature); }

QByteArray BinaryDxfToText(const QByteArray& bytes)
{
    TMetafileRecord groups(bytes);
    groups.Skip(signature.size());
    // Old files have codes of one byte, and 255 before those that need two. The first code tells: its second
    // byte would be a letter, or above.
    const bool hasShortCodes = uchar(groups.BytesAt(signature.size() + 1, 1).front()) >= ' ';
    QByteArray text;
    while (groups.Left() > 0 && !text.endsWith("\n0\nEOF\n")) {
        int code = hasShortCodes ? groups.Read<quint8>() : groups.Read<quint16>();
        if (hasShortCodes && code == 255)
            code = groups.Read<quint16>();
        text += QByteArray::number(code) + '\n' + ReadValue(groups, code) + '\n';
        if (text.size() > PictureMemoryLimit() / 4)
            RefuseDrawing();
    }
    return text;
}
