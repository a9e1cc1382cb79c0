// Small routines around a grid.
#pragma once

#include "interface/grid/string_grid.h"

int GetRowHeightForFont(const QFont& font);   // the least for one line
void ScaleGridToScreen(TNqStringGrid& grid);  // its columns, from 96 dots per inch
void SetGridLineColors(TNqStringGrid& grid);  // soft lines that fit the palette
inline QColor GetGridThemeButtonFace(const TNqStringGrid& grid)
{
    return grid.palette().color(QPalette::Button);
}

// A wrong row is ignored, and never in view.
void SetGridRowMultiline(TNqStringGrid& grid, int row, int lineCount);
bool IsGridRowInView(const TNqStringGrid& grid, int row);

int CheckBoxSize();
void DrawCheckBox(bool isChecked, QPainter& painter, const QRect& place);  // in the middle
