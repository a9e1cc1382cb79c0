/*
 * Searches the trees of use. As children are the holders of a node, going to the parent leads down
 * in the catalogue, to what the node contains.
 */
#include "database/hierarchies.h"

bool TBaugruppenHierarchie::HasAncestor(const TAssemblyKey& assembly) const
{
    return Parent() && Parent()->DistanceTo(assembly) >= 0;
}

int TBaugruppenHierarchie::DistanceTo(const TAssemblyKey& assembly) const
{
    // The node itself has distance 0, its parent 1; HasAncestor therefore starts at the parent.
    int distance = 0;
    for (const TBaugruppenHierarchie* node = this; node; node = node->Parent(), ++distance)
        if (node->id == assembly)
            return distance;
    return -1;
}

std::vector<const TBaugruppenHierarchie*>
TBaugruppenHierarchie::CollectNodes(const QList<TAssemblyKey>& assemblies) const
{
    // The pointers belong to the tree and end with it or with Clear. An assembly used in several
    // places comes once for each.
    std::vector<const TBaugruppenHierarchie*> nodes;
    if (assemblies.contains(id))
        nodes.push_back(this);
    for (int i = 0; i < Count(); ++i)
        for (const TBaugruppenHierarchie* node : GetChild(i).CollectNodes(assemblies))
            nodes.push_back(node);
    return nodes;
}

bool TKapitelHierarchie::HasAncestor(const TDocumentKey& node) const
{
    for (const TKapitelHierarchie* above = Parent(); above; above = above->Parent())
        if (above->id.node == node)
            return true;
    return false;
}
