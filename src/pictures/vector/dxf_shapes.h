// What the entities of a DXF file look like from above, in the units of the drawing; y runs up.
#pragma once

#include "pictures/vector/dxf_file.h"

#include <QPainterPath>
#include <QTransform>

struct TDxfShape
{
    QPainterPath lines = {};
    QPainterPath areas = {};
    double lineWidth = 0;
};

// Of the first entity; the others are there for the vertices that follow a POLYLINE. Empty for what is not
// painted, and for an INSERT.
TDxfShape DxfShapeOf(TDxfEntities entities);
// Flat entities count in a plane of their own, which may be turned over or tilted.
QTransform DxfPlaneOf(const TDxfEntity& entity);

TDxfShape DxfHatch(const TDxfEntity& entity);                // in its plane
QPainterPath DxfTextOutline(const TDxfEntity& entity);       // TEXT and ATTRIB, in their plane
QPainterPath DxfParagraphOutline(const TDxfEntity& entity);  // MTEXT
