// Mixed strings (mixed_string_text.h tells their form) as lines of elements: laid out in a rectangle at any
// angle, and drawn. Texts are measured at one fixed size, never on a device, so screen and paper break lines
// alike. All lengths are in the units of the painter that is to draw them.
#pragma once

#include "pictures/bitmaps.h"
#include "pictures/mixed_string_text.h"

#include <QFont>
#include <array>

class QPainter;

// A character, or a picture.
struct TMixedStringGraphicElement
{
    char32_t character = 0;
    std::optional<QImage> picture = {};  // without its transparent pixels
    QSize size = {0, 0};                 // at which the picture is drawn

    bool IsBlank() const { return !picture && character == U' '; }
};
using TMixedStringGraphic = QList<TMixedStringGraphicElement>;  // a line
using TMixedStringGraphicList = QList<TMixedStringGraphic>;

QString MixedStringText(const TMixedStringGraphic& line);       // its characters
QString MixedStringText(const TMixedStringGraphicList& lines);  // with CR LF between them

// Puts the picture of that name into the empty bitmap, or leaves it empty.
using TMixedStringPictureSource = std::function<void(TNqBitmap& bitmap, const QString& name)>;

enum class TMixedStringAlign
{
    Start,  // left or top
    End,
    Centre
};

struct TMixedStringStyle
{
    QString fontName;
    double fontHeight = -12;  // of the characters when negative, of the line when positive
    bool bold = false;
    bool italic = false;
    bool strikeOut = false;
    bool underline = false;
    QColor color = Qt::black;
    int angle = 0;         // tenths of a degree, clockwise
    double charWidth = 0;  // by which every character advances; 0 for its own width
    bool wordWrap = false;
    double lineSpacing = 1;
    TMixedStringAlign lineAlign = TMixedStringAlign::Start;  // of the lines among each other
    TMixedStringAlign hAlign = TMixedStringAlign::Start;     // of the turned block in the rectangle
    TMixedStringAlign vAlign = TMixedStringAlign::Start;
};

// Top left, top right, bottom right and bottom left of the block, as it stood before it was turned.
using TMixedStringCorners = std::array<QPointF, 4>;

// Without a source the pictures are left out. They have their own size at a font height of 10.
TMixedStringGraphicList ParseMixedString(const QString& text, const TMixedStringPictureSource& onPicture = {},
                                         double fontHeight = 10);
// With wordWrap the lines are replaced by the broken ones.
TMixedStringCorners LayoutMixedString(TMixedStringGraphicList& lines, const QRectF& rect,
                                      const TMixedStringStyle& style);

// Drawing leaves the painter as it was.
void DrawMixedString(QPainter& painter, const QRectF& rect, const QString& text,
                     const TMixedStringStyle& style, const TMixedStringPictureSource& onPicture = {},
                     const std::optional<QRectF>& clipRect = {});
void DrawMixedStringRect(QPainter& painter, const QRectF& rect, const QString& plainText,
                         const TMixedStringStyle& style, const std::optional<QRectF>& clipRect = {});

// Plain text with CR LF between lines that are narrower than the width, in pixels of the screen.
QString WrapMixedStringText(const QString& text, const QFont& font, int width);
