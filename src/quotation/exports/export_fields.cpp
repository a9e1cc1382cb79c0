/*
 * Keeps the fields of an export in a plain list in the order they were added, and searches it by
 * name from the front. Add and AddCopies allow duplicates; a search then finds the first.
 */
#include "quotation/exports/export_fields.h"

#include <algorithm>

const TExportField* TExportFields::GetItem(int index) const
{
    return index < 0 || index >= Count() ? nullptr : &m_fields[size_t(index)];
}

const TExportField* TExportFields::FindByName(const QString& name) const
{
    const auto found = std::ranges::find(m_fields, name, &TExportField::Name);
    return found == end() ? nullptr : &*found;
}

void TExportFields::AddOrUpdate(const TExportField& field)
{
    const auto found = std::ranges::find(m_fields, field.Name, &TExportField::Name);
    if (found == end())
        Add(field);
    else
        *found = field;
}

void TExportFields::AddCopies(const TExportFields& other)
{
    // Loops over a copy, because Add may reallocate m_fields, which is the list being read when a
    // list is added to itself.
    for (const TExportField& field : std::vector(other.m_fields))
        Add(field);
}
