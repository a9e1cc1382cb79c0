// TBaugruppenHierarchie and TKapitelHierarchie: where an assembly or a chapter is used. These trees grow
// upwards through the catalogue: the children of a node are those that hold it. where_used.h builds them.
#pragma once

#include "database/places.h"

#include <memory>
#include <vector>

template <typename TNode, typename TId>
class THierarchyNode
{
public:
    TId id;
    bool hiddenByFilter = false;  // the row that has made the node

    THierarchyNode() = default;
    THierarchyNode(const THierarchyNode&) = delete;  // its children point to it
    THierarchyNode& operator=(const THierarchyNode&) = delete;

    const TNode* Parent() const { return m_parent; }
    int Count() const { return int(m_children.size()); }
    const TNode& GetChild(int index) const { return *m_children.at(size_t(index)); }
    TNode& AddChild(const TId& childId)
    {
        TNode& child = *m_children.emplace_back(std::make_unique<TNode>());
        child.id = childId;
        child.m_parent = static_cast<TNode*>(this);
        return child;
    }
    void Clear()  // keeps the parent and the mark
    {
        id = {};
        m_children.clear();
    }

private:
    const TNode* m_parent = nullptr;
    std::vector<std::unique_ptr<TNode>> m_children;
};

class TBaugruppenHierarchie : public THierarchyNode<TBaugruppenHierarchie, TAssemblyKey>
{
public:
    bool HasAncestor(const TAssemblyKey& assembly) const;  // the node itself is none
    int
    DistanceTo(const TAssemblyKey& assembly) const;  // steps from parent to parent; -1 when it never comes
    // This node and those below it that are one of the assemblies, each before its children.
    std::vector<const TBaugruppenHierarchie*> CollectNodes(const QList<TAssemblyKey>& assemblies) const;
};

class TKapitelHierarchie : public THierarchyNode<TKapitelHierarchie, TChapterId>
{
public:
    bool HasAncestor(const TDocumentKey& node) const;
};

// The chapters in which a document or a link is used.
class TKapitelVerwendung
{
public:
    void Add(const TChapterId& chapter) { m_chapters += chapter; }
    bool Contains(const TChapterId& chapter) const { return m_chapters.contains(chapter); }
    void Clear() { m_chapters.clear(); }

    auto begin() const { return m_chapters.begin(); }
    auto end() const { return m_chapters.end(); }

private:
    QList<TChapterId> m_chapters;
};
