// Ordered sets: of items that compare themselves, of texts, and of lists of texts.
#pragma once

#include <QStringList>
#include <map>
#include <memory>
#include <vector>

class TBinTreeItem
{
public:
    virtual ~TBinTreeItem() = default;
    virtual int Compare(const TBinTreeItem& other) const = 0;  // above 0 when this one comes first

    int count = 1;  // how often an equal item was added
};

// TBinTree: owns its items, which are all of one class.
class TBinTree
{
public:
    // The item that is now in the tree: the given one, or an equal one, which then counts one more.
    TBinTreeItem& AddOrFind(std::unique_ptr<TBinTreeItem> item);
    bool Add(std::unique_ptr<TBinTreeItem> item);  // true when an equal one was there
    bool Remove(const TBinTreeItem& item) { return m_items.erase(&item) > 0; }
    bool Contains(const TBinTreeItem& item) const { return m_items.contains(&item); }
    void Clear() { m_items.clear(); }

private:
    struct TComesFirst
    {
        bool operator()(const TBinTreeItem* a, const TBinTreeItem* b) const { return a->Compare(*b) > 0; }
    };
    std::map<const TBinTreeItem*, std::unique_ptr<TBinTreeItem>, TComesFirst> m_items;
};

class TNqStringTreeItem : public TBinTreeItem
{
public:
    explicit TNqStringTreeItem(const QString& text) : m_text(text) {}
    int Compare(const TBinTreeItem& other) const override;

private:
    QString m_text;
};

// TNqBTreeStringList: a set of texts.
class TNqBTreeStringList
{
public:
    void Add(const QString& text);
    bool Contains(const QString& text) const { return m_tree.Contains(TNqStringTreeItem(text)); }

private:
    TBinTree m_tree;
};

// TIndexedNqBTree: a tree that also knows the order in which its items were added.
class TIndexedNqBTree
{
public:
    TBinTreeItem& AddOrFind(std::unique_ptr<TBinTreeItem> item);
    bool Add(std::unique_ptr<TBinTreeItem> item);  // true when an equal one was there
    bool Remove(const TBinTreeItem& item);
    bool Contains(const TBinTreeItem& item) const { return m_tree.Contains(item); }
    void Clear();

    int Count() const { return int(m_index.size()); }
    const TBinTreeItem& Items(int position) const { return *m_index.at(size_t(position)); }

private:
    TBinTree m_tree;
    std::vector<const TBinTreeItem*> m_index;
};

class TNqStringsBTreeItem : public TBinTreeItem
{
public:
    explicit TNqStringsBTreeItem(const QStringList& strings) : m_strings(strings) {}
    int Compare(const TBinTreeItem& other) const override;
    const QString& Strings(int position) const { return m_strings.at(position); }

private:
    QStringList m_strings;
};

// TNqStringsBTree: a set of lists of texts.
class TNqStringsBTree : public TIndexedNqBTree
{
public:
    void AddStrings(const QStringList& strings) { Add(std::make_unique<TNqStringsBTreeItem>(strings)); }
    bool ContainsStrings(const QStringList& strings) const { return Contains(TNqStringsBTreeItem(strings)); }
    const TNqStringsBTreeItem& GetItem(int position) const;
};
