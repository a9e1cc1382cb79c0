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

TDxfShape DxfHatch(const TDxfEntity& entity);           // in its plane
QPainterPath DxfTextOutline(const TDxfEntity& entity);  // TEXT and ATTRIB, in their plane

struct TDxfParagraph
{
    QString text;  // with marks for fonts, colours and breaks
    QTransform place;
    double height = 1;  // of a capital letter
    double width = 0;   // at which lines break, if above 0
    double lineSpacing = 1;
    int anchor = 1;  // three rows of three, from the top left
};
TDxfParagraph DxfParagraphOf(const TDxfEntity& entity);  // MTEXT
QPainterPath DxfParagraphOutline(const TDxfParagraph& paragraph);

// A MULTILEADER: a text or a block, and arrows that lead from it to what it tells about.
struct TDxfCallout
{
    struct TBlock
    {
        QByteArray handle;
        QTransform transform;
    };

    TDxfShape shape;  // all but the blocks
    std::vector<TBlock> blocks;
    QHash<QByteArray, TDxfGroup> attributes;  // the texts in the blocks, by the handles of their ATTDEF
};
TDxfCallout DxfCallout(const TDxfEntity& entity);
TDxfCallout DxfArrowOf(const TDxfEntity& leader, const TDxfEntity& dimensionStyle);  // of a LEADER
