// Elements that an SVG drawing places several times with "use", but which have to differ from place to place.
#pragma once

#include <QList>

class TSvgTree;
class TXmlNode;

// Lets the tree show each of these elements where a "use" places it, in the size and the styles of that
// place. When it is placed in several sizes, the others get copies.
void GiveCopiesToUses(TSvgTree& tree, const QList<const TXmlNode*>& elements);
