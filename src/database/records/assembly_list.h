// TAssemblyList: the editable records of one kind that an assembly has, read when first needed.
#pragma once

#include "database/places.h"
#include "database/records/owning_list.h"
#include "sql/record.h"

class TArvDbs;

template <class T>
class TAssemblyList
{
public:
    virtual ~TAssemblyList() = default;

    // Reads nothing yet. The first call that needs the items does.
    void Init(TArvDbs& dbs, const TAssemblyKey& assembly)
    {
        Clear();
        m_state = {&dbs, assembly, false};
    }
    // The default state counts as loaded, so a cleared list is empty and asks no database.
    void Clear()
    {
        m_items.Clear();
        m_state = {};
    }
    // A list that was not read yet stays unread in the copy, which then reads for itself.
    void AssignFrom(const TAssemblyList& other)
    {
        m_items.AssignFrom(other.m_items);
        m_state = other.m_state;
    }
    void Load()  // anew
    {
        // Filled apart from m_items, so the old items stay if reading throws.
        TOwningList<T> items;
        if (m_state.dbs)
            for (const TArvRecord& row : ReadRows(*m_state.dbs, m_state.assembly))
                items.AddNew().LoadKeysAndRecord(*m_state.dbs, row);
        m_items = std::move(items);
        m_state.isLoaded = true;
    }

    int Count() { return Items().Count(); }
    T& GetItem(int index) { return Items().GetItem(index); }
    // Unlike Count and GetItem, this never starts reading, so it is empty before the first access.
    const TOwningList<T>& ItemsReadSoFar() const { return m_items; }

    // Every record gets it, in memory.
    void SetAssemblyNumber(const QString& number)
    {
        Rename(&T::SetAssemblyNumber, m_state.assembly.number, number);
    }
    void SetAssemblyVersion(const QString& version)
    {
        Rename(&T::SetAssemblyVersion, m_state.assembly.version, version);
    }
    bool IsModified() const { return m_state.isModified; }  // by these two

protected:
    virtual TArvRecords ReadRows(TArvDbs& dbs, const TAssemblyKey& assembly) const = 0;

private:
    struct TState
    {
        // Not owned. It must outlive the list as long as that may still read.
        TArvDbs* dbs = nullptr;
        TAssemblyKey assembly;
        bool isLoaded = true;
        bool isModified = false;
    };

    TOwningList<T>& Items()
    {
        if (!m_state.isLoaded)
            Load();
        return m_items;
    }
    void Rename(void (T::*set)(const QString&), QString& keyPart, const QString& value)
    {
        // Items() must come before the key changes: an unread list is read here under the old key,
        // the one its rows still have in the database.
        for (const std::unique_ptr<T>& item : Items())
            (*item.*set)(value);
        keyPart = value;
        m_state.isModified = true;
    }

    TOwningList<T> m_items;
    TState m_state;
};
