// TNqGridCells: how the cells of a grid look, and what lies where in them. Only the grid uses it.
#pragma once

#include "interface/string_grid.h"

class TNqGridCells
{
public:
    explicit TNqGridCells(const TNqStringGrid& grid) : m_grid(grid) {}

    THtmlRenderer& Renderer() { return m_renderer; }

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
    QColor GroundOf(const TCell& cell, bool isSelected) const;
    THtmlStyle TextStyleOf(const TCell& cell, bool isSelected) const;
    int IconSize() const;
    int Margin() const { return m_grid.fontMetrics().height() / 3; }

    const TNqStringGrid& m_grid;
    THtmlRenderer m_renderer;
};
