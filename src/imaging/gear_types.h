// What the drawing views, their host and its callers say to each other. A drawing view is called a gear.
#pragma once

#include "interface/style/html_renderer.h"
#include "pictures/hotspots.h"
#include "pictures/link_source.h"

enum TGearCapability : quint16
{
    capThreeD = 1 << 0,  // the tools for zooming don't apply
    capExtraFunctions = 1 << 1,
    capSemiTransparent = 1 << 2,
    capFocusPart = 1 << 3,
    capHideParts = 1 << 4,
    capAnimation = 1 << 5,
    capAnimationStop = 1 << 6,  // animations that can also go back to their start
    capMeasure = 1 << 7,
    capComments = 1 << 8,
    capSelectComplete = 1 << 9,
    capDetailWindow = 1 << 10,
    capUnloadWhenHidden = 1 << 11
};
using TGearCapabilities = QFlags<TGearCapability>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TGearCapabilities)

// How a 3-D drawing is shown.
enum TDisplayModeBit : quint8
{
    dmSemiTransparent = 1,
    dmFocusSelected = 2,
    dmMeasure = 4,
    dmComments = 8,
    dmSelectComplete = 16
};
using TDisplayMode = QFlags<TDisplayModeBit>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TDisplayMode)

enum class TAnimationCommand : quint8
{
    Reverse,
    Stop,  // and back to the start
    Pause,
    Play
};

// Whether a 3-D model is fitted into the view when it has loaded.
enum TImageFitMode
{
    ifmAlways,
    ifmSet,
    ifmNever
};

inline TImageFitMode ParseImageFitMode(const QString& text)
{
    return text == "ifmSet" ? ifmSet : text == "ifmNever" ? ifmNever : ifmAlways;
}

// What dragging with the left button does in a flat drawing.
enum class TMouseTool
{
    Hand,
    ZoomRectangle
};

// The part of the drawing that is shown, in percent of its width and height; only when it is zoomed.
struct TVisibleArea
{
    bool zoomed = false;
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

// Paints a hotspot in place of the gear. The box is where it lies in the view.
using TOnLinkPaint = std::function<void(QPainter& painter, const TGearLink& link, const QRectF& box)>;

// The settings that a gear only reads.
struct TGearOptions
{
    // For the hotspots that have no look of their own
    QColor colorLink = QColor(0, 255, 0);
    TLinkStyle linkStyle = lsLine;
    QColor colorLinkMarkiert = QColor(255, 128, 128);
    TLinkStyle linkStyleMarkiert = lsFull;

    bool drawXOR = false;  // no gear paints differently for it
    Qt::Alignment hintAlign = Qt::AlignHCenter;
    TLinkSource linkSource;
    TImageFitMode imageFitMode = ifmAlways;
    TMouseTool mouseTool = TMouseTool::Hand;
    TOnLinkPaint onLinkPaint;
    THtmlRenderer::TPictureSource onHtmlImageNeeded;  // for the pictures in hints
};
