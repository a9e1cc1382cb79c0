// TFieldsCatalogue: parts with a field of every type, and the enumeration and the icons that they use.
#pragma once

#include "fields/vis_object.h"
#include "support/test_database.h"

// MAT has U_PRICE, U_FLAG, U_SIGNS (pictures) and U_STATE. The enumeration of U_STATE has "T" (a text), "I"
// (an icon), "B" (both) and "X" (an icon that is missing). The icons are "red" (a BMP file of 20 × 10 on
// white, with a hint) and "blue" (a PNG file of 30 × 40).
struct TFieldsCatalogue : TTestDatabase
{
    explicit TFieldsCatalogue(int dataVersion = 41);

    void SetFieldType(const QString& field, TDataType type, const TTypeConfig& settings = {});
    void AddIcon(const QString& key, const QByteArray& data);
    void AddToken(const QString& token, const QString& showIcon, const QString& german, const QString& french,
                  const QByteArray& icon = {});

    TVisObject vis;
};

// A frame of one pixel, if one is given, lies around the colour.
QImage MakePicture(QSize size, const QColor& color, const QColor& frame = {});
QByteArray BytesOf(const QImage& picture, const char* format);
