// What stands on the pages of a print document. Places count from the top left corner of the paper.
#pragma once

#include "pictures/mixed_strings.h"
#include "printing/paper.h"

#include <memory>
#include <variant>

struct TVPEFont
{
    QString name = "ARIAL";
    int size = 10;  // points
    bool bold = false;
    bool underline = false;
    bool italic = false;
    bool strikeOut = false;
};

// How a text is set in its rectangle.
struct TVPETextFormat
{
    TVPEFont font = {};
    QRgb color = qRgb(0, 0, 0);
    TMixedStringAlign lineAlign = TMixedStringAlign::Start;  // of the lines among each other
    TMixedStringAlign hAlign = TMixedStringAlign::Start;
    TMixedStringAlign vAlign = TMixedStringAlign::Start;
    int charPitch = 0;  // 0 for the font's own widths
    int rotation = 0;   // tenths of a degree, clockwise
    bool wordWrap = false;
    double lineSpacing = 1;
};

struct TVPEWideStringTextObject
{
    QRect rect;
    QString text;  // a mixed string
    TVPETextFormat format;
};

struct TVPEPictureObject
{
    QRect rect;
    QString fileName;
};

// Widths of pens are dots of the screen or the printer.
struct TVPELineObject
{
    QLine line;
    int penWidth = 0;  // 0 is as thin as 1
    QRgb color = 0;
};

struct TVPEBoxObject
{
    QRect rect;
    int penWidth = 0;  // 0 for no outline
    QRgb penColor = 0;
    bool transparent = true;
    QRgb fillColor = 0;
};

using TVPEObject = std::variant<TVPEWideStringTextObject, TVPEPictureObject, TVPELineObject, TVPEBoxObject>;

// The base of what a caller wants to remember with a page.
class TVPEPageControl
{
public:
    virtual ~TVPEPageControl() = default;
};

struct TNqPagePrinter
{
    QString name;
    QString setupFile;
};

struct TVPEPage
{
    std::vector<TVPEObject> objects;  // in the order in which they are drawn
    TPageFormat format;
    int printerIndex = -1;
    std::unique_ptr<TVPEPageControl> control;
};
