// MergeRows: for tables of settings that two viewers change at once.
#pragma once

#include <QHash>
#include <QStringList>
#include <functional>
#include <vector>

template <typename TRow>
class TRowsByName
{
public:
    template <typename TNameOf>
    TRowsByName(const std::vector<TRow>& rows, const TNameOf& nameOf)
    {
        for (const TRow& row : rows) {
            QString name = std::invoke(nameOf, row);
            while (m_rows.contains(name))  // several may have one name
                name += u'\t';
            names += name;
            m_rows.insert(name, &row);
        }
    }

    const TRow* Find(const QString& name) const { return m_rows.value(name); }

    QStringList names;

private:
    QHash<QString, const TRow*> m_rows;
};

inline constexpr auto takeChangedRow = [](const auto& own, const auto& loaded, const auto& stored) {
    return own == loaded ? stored : own;
};

// The rows that are stored by now, with what the user has changed in his own since they were loaded. A row
// that is in all three is merged by the function.
template <typename TRow, typename TNameOf, typename TMerge = decltype(takeChangedRow)>
std::vector<TRow> MergeRows(const std::vector<TRow>& own, const std::vector<TRow>& loaded,
                            const std::vector<TRow>& stored, const TNameOf& nameOf,
                            const TMerge& merge = takeChangedRow)
{
    if (stored == loaded)
        return own;
    const TRowsByName<TRow> ownRows(own, nameOf);
    const TRowsByName<TRow> loadedRows(loaded, nameOf);
    const TRowsByName<TRow> storedRows(stored, nameOf);
    std::vector<TRow> merged;
    for (const QString& name : storedRows.names) {
        const TRow* mine = ownRows.Find(name);
        const TRow* before = loadedRows.Find(name);
        if (mine && before)
            merged.push_back(merge(*mine, *before, *storedRows.Find(name)));
        else if (mine || !before)  // else the user has deleted it
            merged.push_back(mine ? *mine : *storedRows.Find(name));
    }
    for (const QString& name : ownRows.names) {
        const TRow* mine = ownRows.Find(name);
        const TRow* before = loadedRows.Find(name);
        if (!storedRows.Find(name) && !(before && *before == *mine))
            merged.push_back(*mine);
    }
    return merged;
}
