#include "foundation/containers/binary_tree.h"

#include "foundation/text/text.h"

TBinTreeItem& TBinTree::AddOrFind(std::unique_ptr<TBinTreeItem> item)
{
    const TBinTreeItem* key = item.get();
    const auto [place, isNew] = m_items.try_emplace(key, std::move(item));
    if (!isNew)
        ++place->second->count;
    return *place->second;
}

bool TBinTree::Add(std::unique_ptr<TBinTreeItem> item) { return AddOrFind(std::move(item)).count > 1; }

int TNqStringTreeItem::Compare(const TBinTreeItem& other) const
{
    return WideCompareStr(static_cast<const TNqStringTreeItem&>(other).m_text, m_text);
}

void TNqBTreeStringList::Add(const QString& text) { m_tree.Add(std::make_unique<TNqStringTreeItem>(text)); }

TBinTreeItem& TIndexedNqBTree::AddOrFind(std::unique_ptr<TBinTreeItem> item)
{
    TBinTreeItem& own = m_tree.AddOrFind(std::move(item));
    if (own.count == 1)
        m_index.push_back(&own);
    return own;
}

bool TIndexedNqBTree::Add(std::unique_ptr<TBinTreeItem> item) { return AddOrFind(std::move(item)).count > 1; }

bool TIndexedNqBTree::Remove(const TBinTreeItem& item)
{
    std::erase_if(m_index, [&](const TBinTreeItem* own) { return own->Compare(item) == 0; });
    return m_tree.Remove(item);
}

void TIndexedNqBTree::Clear()
{
    m_index.clear();
    m_tree.Clear();
}

int TNqStringsBTreeItem::Compare(const TBinTreeItem& other) const
{
    const QStringList& others = static_cast<const TNqStringsBTreeItem&>(other).m_strings;
    return (m_strings < others) - (others < m_strings);
}

const TNqStringsBTreeItem& TNqStringsBTree::GetItem(int position) const
{
    return static_cast<const TNqStringsBTreeItem&>(Items(position));
}
