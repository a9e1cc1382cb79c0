// TNamedList: an ordered list whose items are found by name without a search.
#pragma once

#include <QHash>
#include <QString>
#include <utility>
#include <vector>

// An item tells its name by Name() and keeps it while it is in the list. Of several with one name, the first
// is found.
template <typename TItem>
class TNamedList
{
public:
    int Count() const { return int(m_items.size()); }
    const TItem& GetItem(int index) const { return m_items.at(size_t(index)); }
    int IndexOf(const QString& name) const { return m_positions.value(name, -1); }

    const TItem* Find(const QString& name) const
    {
        const int index = IndexOf(name);
        return index < 0 ? nullptr : &m_items[size_t(index)];
    }
    TItem* Find(const QString& name) { return const_cast<TItem*>(std::as_const(*this).Find(name)); }

    TItem& Add(TItem item)
    {
        if (!m_positions.contains(item.Name()))
            m_positions.insert(item.Name(), Count());
        return m_items.emplace_back(std::move(item));
    }

    void Delete(int index)
    {
        std::vector<TItem> items = std::exchange(m_items, {});
        items.erase(items.begin() + index);
        m_positions.clear();
        for (TItem& item : items)
            Add(std::move(item));
    }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    std::vector<TItem> m_items;
    QHash<QString, int> m_positions;
};
