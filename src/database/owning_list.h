// TOwningList: editable records or catalogue nodes, which stay where they are and may be of derived kinds.
#pragma once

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
    void DeleteLast() { m_items.pop_back(); }
    void Clear() { m_items.clear(); }

    void AssignFrom(const TOwningList& other)  // the copies are of the kind T itself
    {
        TOwningList copies;
        for (const std::unique_ptr<T>& item : other)
            copies.AddNew().AssignFrom(*item);
        *this = std::move(copies);
    }

private:
    std::vector<std::unique_ptr<T>> m_items;
};
