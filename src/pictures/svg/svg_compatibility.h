// What browsers show in an SVG drawing, and librsvg doesn't, written in ways that it knows.
#pragma once

#include <QByteArray>

QByteArray MakeSvgCompatible(const QByteArray& xml);
