// Elements that an SVG drawing places several times with "use", but which have to differ from place to place.
#pragma once

#include <QList>

class TSvgTree;
class TXmlNode;

// Gives each "use" that shows one of these elements a copy of its own, inside itself: there, the copy has the
// size and the styles of its place. Those that would look the same share one.
void GiveCopiesToUses(TSvgTree& tree, const QList<const TXmlNode*>& elements);
