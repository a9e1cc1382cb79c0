// The objects of EMF+ files: what their drawing records name by a number.
#pragma once

#include "pictures/vector/metafile_record.h"

#include <variant>

// Flags of records and of paths: how their points are stored.
constexpr quint32 emfPlusShortNumbers = 0x4000;
constexpr quint32 emfPlusRelativePoints = 0x800;
QPolygonF ReadEmfPlusPoints(TMetafileRecord& record, qint64 count, quint32 flags);
QPainterPath ReadEmfPlusPath(TMetafileRecord& record);

enum class TEmfPlusUnit : quint32
{
    World,
    Display,
    Pixel,
    Point,
    Inch,
    Document,  // 300 are an inch
    Millimetre
};

struct TEmfPlusPen
{
    QPen pen;  // without its width
    double width = 0;
    TEmfPlusUnit unit = TEmfPlusUnit::World;
};

struct TEmfPlusFont
{
    QFont ToFont() const;

    double size = 0;
    TEmfPlusUnit unit = TEmfPlusUnit::World;
    quint32 style = 0;
    QString family = {};
};

struct TEmfPlusTextFormat
{
    bool wraps = true;
    // 0 at the start, 1 in the middle, 2 at the end of the box.
    quint32 across = 0;
    quint32 down = 0;
    double margin = 1.0 / 6;  // beside the text, in parts of the font's size
};

// Regions and images are decoded only when they are used: a region needs the transform, an image much memory.
struct TEmfPlusRegion
{
    QByteArray bytes;
};

struct TEmfPlusImage
{
    QImage Read() const;  // null for a metafile, and for what is damaged

    QByteArray bytes;
};

using TEmfPlusObject = std::variant<std::monostate, QBrush, TEmfPlusPen, QPainterPath, TEmfPlusRegion,
                                    TEmfPlusImage, TEmfPlusFont, TEmfPlusTextFormat>;

// Nothing for a kind that is not used.
TEmfPlusObject ReadEmfPlusObject(int kind, const QByteArray& bytes);
