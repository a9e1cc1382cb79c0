// Icons of a catalogue that are nothing but dark or grey lines on a clear ground. They would vanish on a
// picked row and on a dark palette, and take the colour of the text there.
#pragma once

#include <QPixmap>

bool IsLineIcon(const QPixmap& picture);
QPixmap TintLineIcon(QPixmap picture, const QColor& color);
