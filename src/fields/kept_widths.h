// The widths that the user gives to the columns of a grid, and to the tree beside a page.
#pragma once

#include <QStringList>

class QSplitter;
class TArvUserSettings;
class TNqStringGrid;

// Under the name of the list. Called whenever the grid has got other columns; the fields tell these apart.
void KeepColumnWidths(TNqStringGrid& grid, TArvUserSettings& settings, const QString& list,
                      const QStringList& fields);

// Under this key of the settings. Called when the page is made, and whenever the settings have been read.
void KeepTreeWidth(QSplitter& splitter, TArvUserSettings& settings, const QString& key, int usualWidth);
