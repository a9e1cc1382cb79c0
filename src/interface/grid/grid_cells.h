// TNqGridCells: how the cells of a grid look, and what lies where in them. Only the grid uses it.
#pragma once

#include "interface/grid/string_grid.h"

class TNqGridCells
{
public:
    explicit TNqGridCells(const TNqStringGrid& grid) : m_grid(grid) {}

    THtmlRenderer& Renderer() { return m_renderer; }

    QRect FaceOf(const QRect& row) const;  // what is coloured when the row is selected
    QColor ColorOfIcons(bool isSelected) const;
    void PaintGround(QPainter& painter, const QRect& row, bool isSelected, bool isHot) const;
    void PaintBorder(QPainter& painter, const QRect& place, bool isSelected) const;
    void Paint(QPainter& painter, const QRect& place, TNqGridItem& item, int column, bool isSelected,
               bool isHot);
    TNqGridSpot SpotAt(const QPoint& point, const QRect& place, TNqGridItem& item, int column);
    int WidthOf(TNqGridItem& item, int column);  // that shows all of it
    bool HasCheckBox(TNqGridItem& item, int column) const;
    int RowHeight(int lineCount) const;

private:
    // A cell's text and look, and where its parts are.
    struct TCell
    {
        QString text;
        TNqCellStyle style;
        Qt::Alignment alignment;
        QRect checkBox = {};
        QList<QRect> icons = {};
        QRect textPlace = {};
    };

    TCell CellOf(TNqGridItem& item, int column) const;
    TCell CellOf(TNqGridItem& item, int column, const QRect& place) const;
    bool IsFilled(bool isSelected) const;
    QColor GroundOf(const QColor& own, bool isSelected, bool isHot) const;
    THtmlStyle TextStyleOf(const TCell& cell, bool isSelected) const;

    const TNqStringGrid& m_grid;
    THtmlRenderer m_renderer;
};
