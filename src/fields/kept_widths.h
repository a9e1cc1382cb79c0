// The widths that the user gives to the columns of a grid are kept under the name of its list.
#pragma once

#include <QStringList>

class TArvUserSettings;
class TNqStringGrid;

// Called whenever the grid has got other columns. The fields tell these apart.
void KeepColumnWidths(TNqStringGrid& grid, TArvUserSettings& settings, const QString& list,
                      const QStringList& fields);
