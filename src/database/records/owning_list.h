// TOwningList: editable records or catalogue nodes, which stay where they are and may be of derived kinds.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

// A wrong index is a std::out_of_range.
template <class T>
class TOwningList
{
public:
    int Count() const { return int(m_items.size()); }
    const T& GetItem(int index) const { return *m_items.at(size_t(index)); }
    T& GetItem(int index) { return *m_items.at(size_t(index)); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

    int Add(std::unique_ptr<T> item)  // the item's index
    {
        m_items.push_back(std::move(item));
        return Count() - 1;
    }
    T& AddNew() { return GetItem(Add(std::make_unique<T>())); }
    void Clear() { m_items.clear(); }

    // The items that are there take the values, so that whoever holds one still has it after a failed save
    // has put the list back. Those that are added are of the kind T itself.
    void AssignFrom(const TOwningList& other)
    {
        m_items.resize(std::min(m_items.size(), other.m_items.size()));
        for (int i = 0; i < other.Count(); ++i)
            (i < Count() ? GetItem(i) : AddNew()).AssignFrom(other.GetItem(i));
    }

private:
    std::vector<std::unique_ptr<T>> m_items;
};
