// Colours as layouts store them: a number with red in its lowest byte, or a name. Negative numbers and some
// names stand for colours of the desktop; on paper these are always those of a light one.
#pragma once

#include <QColor>

QColor ColorFromStored(int stored);
QColor ColorFromStoredName(const QString& name);  // "clRed", "$000000FF" or "255"; black when it is none

int ColorToStored(const QColor& color);
QString ColorToStoredName(const QColor& color);  // "$000000FF"
