// Lines of separated text as cells, with quotes as office programs write them: around a whole cell, which may
// then hold separators, and doubled inside it. All other quotes belong to the cell's text, as in 3/4" valve.
#pragma once

#include <QStringList>

QStringList SplitCells(const QString& line, const QString& separator);
// Joins the lines of rows in which a cell in quotes goes on in the next line. A quote that is never closed
// holds no further lines.
QStringList JoinBrokenRows(const QStringList& lines, const QString& separator);
QString JoinCells(QStringList cells, const QString& separator);  // SplitCells makes the same cells of it
