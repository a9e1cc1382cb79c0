// What "use" elements of an SVG drawing show: elements that stand elsewhere, often in several places and
// sizes.
#pragma once

#include <QList>
#include <functional>

class TSvgTree;
class TXmlNode;

// Lets the tree measure each of these elements where a "use" shows it (TSvgTree::ShowIn). For places in which
// they look different, it makes copies.
void GiveCopiesToUses(TSvgTree& tree, const QList<const TXmlNode*>& elements);

// Visits whatever shows these elements, once for each of its places. Meanwhile, the tree measures it there.
// Ends with false as soon as the visitor does.
using TVisitPlaced = std::function<bool(TXmlNode& shown)>;
bool VisitPlaced(TSvgTree& tree, const QList<const TXmlNode*>& elements, const TVisitPlaced& visit);
