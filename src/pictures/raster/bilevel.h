// Work on the bits of a plain Mono image, as raster.h describes it. Qt would first make 32 bits of each,
// which for a large scan is a gigabyte.
#pragma once

#include <QImage>

inline bool IsBitSet(const uchar* row, qsizetype x) { return row[x / 8] & (0x80 >> x % 8); }
inline void SetBit(uchar* row, qsizetype x) { row[x / 8] |= uchar(0x80 >> x % 8); }
inline void ClearBit(uchar* row, qsizetype x) { row[x / 8] &= uchar(~(0x80 >> x % 8)); }

// The area at the size, as Indexed8: each pixel is as dark as the share of it that ink covers.
QImage ShadeBilevel(const QImage& image, const QRectF& area, QSize size);

QImage TurnBilevelByQuarter(const QImage& image, bool clockwise);
QImage TransformBilevel(const QImage& image, const QTransform& toResult, QSize size);
