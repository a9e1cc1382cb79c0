// Values that an SVG drawing names once for many elements: "--face: #dbe8f3" and "var(--face, white)".
#pragma once

#include <QHash>

class TSvgTree;

using TSvgVariables = QHash<QString, QString>;

// Adds what an element declares to what it inherits.
void DeclareVariables(TSvgVariables& variables, const QHash<QString, QString>& properties);

bool MayUseVariables(const QByteArray& xml);
// librsvg, and whoever measures the texts, then needs to know only the values.
void WriteVariables(TSvgTree& tree);
