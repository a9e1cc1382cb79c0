// TNqBitmap and its store: the small pictures that stand for the values of fields.
#pragma once

#include "foundation/text/multi_language_text.h"

#include <QColor>
#include <QImage>
#include <optional>
#include <vector>

// A value; copies share their pixels.
struct TNqBitmap
{
    QImage image;
    QString name;
    TArvMultiSprache texts;  // its hint
    bool bmpSource = false;  // from a BMP file, which cannot say itself what is transparent
    bool transparent = false;
    std::optional<QColor> transparentColor;  // without one, that of the bottom left pixel

    void Assign(const TNqBitmap& source) { *this = source; }
    void Assign(const QImage& source) { image = source; }  // name, texts and bmpSource stay
    void Clear() { *this = {}; }

    bool HasImage() const { return !image.isNull(); }
    int Width() const { return image.width(); }
    int Height() const { return image.height(); }
    QColor TransparentColor() const;
    QImage ShownImage() const;  // when it is transparent, without the pixels of that colour
};

// TNqBitmapData: a stored picture.
class TNqBitmapData
{
public:
    TNqBitmapData() { m_bitmap.transparent = true; }

    void Assign(const TNqBitmapData& source) { *this = source; }
    void LoadToBitmap(TNqBitmap& bitmap) const { bitmap = m_bitmap; }
    void StoreFromBitmap(const TNqBitmap& bitmap) { m_bitmap = bitmap; }

private:
    TNqBitmap m_bitmap;
};

class TNqBitmaps
{
public:
    void Clear() { m_entries.clear(); }
    int GetCount() const { return int(m_entries.size()); }
    int Add(const TNqBitmap& bitmap);                     // its index; an empty one takes a place too
    std::optional<TNqBitmap> GetBitmap(int index) const;  // none outside the list

private:
    std::vector<TNqBitmapData> m_entries;
};

// Gives the bitmap the picture in true colour, on white. With keepTransparent it lies on the colour of its
// own bottom left pixel, which becomes the bitmap's transparent colour.
void DrawPictureToBitmap(const QImage& picture, TNqBitmap& bitmap, bool keepTransparent);
