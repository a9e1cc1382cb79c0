// Routines for Qt's plain tables, whose cells are of a window's own making. All other lists are a
// TNqStringGrid.
#pragma once

#include <QSize>
#include <QString>

class QModelIndex;
class QPainter;
class QPixmap;
class QRect;
class QTableView;
class QTableWidget;

void ClearAdvGrid(QTableWidget& grid);                   // leaves one empty row
int RealColumnIndex(const QTableView& grid, int index);  // of a visible column, counted from 0; 0 without one

// Columns and rows grow until their texts fit, those of the headers too when asked for. None becomes smaller.
void AutoSizeAdvGrid(QTableView& grid, bool withHeaders, const QSize& extra = {0, 0});

// A picture at the left and a text beside it, cut where it is too long, on the ground of the cell's row.
void DrawAdvGridCell(const QTableView& grid, QPainter& painter, const QRect& place, const QModelIndex& cell,
                     const QString& text, Qt::Alignment alignment, const QPixmap& picture);
void DrawAdvGridCellText(const QTableView& grid, QPainter& painter, const QRect& place,
                         const QModelIndex& cell, Qt::Alignment alignment, const QPixmap& picture);
