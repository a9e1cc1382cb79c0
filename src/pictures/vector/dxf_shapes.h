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

// The shape of the first entity; the others are needed for the vertices that follow a POLYLINE. Empty for an
// INSERT, and for entities that are not painted.
TDxfShape DxfShapeOf(TDxfEntities entities);
// Flat entities count in a plane of their own, which may be turned over or tilted.
QTransform DxfPlaneOf(const TDxfEntity& entity);

TDxfShape DxfHatch(const TDxfEntity& entity);                // in its plane
QPainterPath DxfTextOutline(const TDxfEntity& entity);       // TEXT and ATTRIB, in their plane
QPainterPath DxfParagraphOutline(const TDxfEntity& entity);  // MTEXT
