/*
 * Puts off reading a row's texts until somebody needs them, and then reads those of all its
 * multi-language fields at once. Init keeps the row and an empty slot; Items fills the slot, which
 * copies of the list share, so a read through one copy serves the others. SetItem gives its list a
 * new slot instead of changing the shared one. The database given to Init must outlive the first
 * read.
 */
#include "database/records/record_texts.h"

#include "database/catalogue_database.h"

#include <algorithm>

void TEditMultiSprachListe::Init(TArvDbs& dbs, const QString& table, const TArvRecord& row)
{
    m_dbs = &dbs;
    m_table = table;
    m_row = row;
    // A new slot, since copies may still use the old one for the previous row.
    m_items = std::make_shared<std::optional<TItems>>();
}

bool TEditMultiSprachListe::IsMultiLanguageField(int index) const
{
    return m_dbs && index >= 0 && index < m_row.FieldCount() &&
           m_dbs->GetConfig().GetDataBaseDescription()->IsMultiLanguageField(m_table,
                                                                             m_row.GetField(index).Name());
}

const TEditMultiSprachListe::TItems& TEditMultiSprachListe::Items() const
{
    if (HasRead())
        return **m_items;
    // One element for each field keeps the indexes equal to those of the row; plain fields stay
    // without a value.
    TItems items(size_t(m_row.FieldCount()));
    for (int i = 0; i < m_row.FieldCount(); ++i) {
        if (!IsMultiLanguageField(i))
            continue;
        const TArvField& field = m_row.GetField(i);
        TEditMultiSprache& texts = items[size_t(i)].emplace();
        // Without a number there is nothing to load, but the languages are added all the same.
        if (!field.value.isEmpty())
            texts = m_dbs->LoadTexts(JoinTableField(m_table, field.Name()), field.value);
        texts.AddLanguages(m_dbs->GetConfig().GetDatabaseLanguages());
    }
    return m_items->emplace(std::move(items));
}

const TArvMultiSprache* TEditMultiSprachListe::GetItem(int index) const
{
    // Whoever asks for plain fields only has no texts read.
    if (!HasRead() && !IsMultiLanguageField(index))
        return nullptr;
    const TItems& items = Items();
    // A negative index becomes a huge size_t and so fails the same test as one past the end.
    return size_t(index) < items.size() && items[size_t(index)] ? &*items[size_t(index)] : nullptr;
}

void TEditMultiSprachListe::SetItem(int index, const TArvMultiSprache& texts)
{
    // Works on a copy, because other lists may share the slot.
    TItems items = Items();
    if (size_t(index) >= items.size())
        return;
    items[size_t(index)] = texts;
    m_items = std::make_shared<std::optional<TItems>>(std::move(items));
}

void TEditMultiSprachListe::SetRowValue(const QString& table, const QString& field, const QString& value)
{
    if (table != m_table)
        return;
    Items();  // by the numbers that the row has had so far
    // A new number does not bring its texts: those just read stay until Init or SetItem.
    m_row.SetValue(field, value);
}

bool TEditMultiSprachListe::SameTextNumbers(const TEditMultiSprachListe& other) const
{
    if (m_row.FieldCount() != other.m_row.FieldCount())
        return false;
    for (int i = 0; i < m_row.FieldCount(); ++i) {
        const TArvField& ours = m_row.GetField(i);
        const TArvField& theirs = other.m_row.GetField(i);
        if ((ours.Name() != theirs.Name() || ours.value != theirs.value) && IsMultiLanguageField(i))
            return false;
    }
    return true;
}

bool TEditMultiSprachListe::Differs(const TEditMultiSprachListe& other, bool compareTexts) const
{
    // One shared slot means the same texts, read or not, even if SetRowValue has changed one of
    // the rows.
    if (m_items == other.m_items)
        return false;
    // With equal numbers nothing needs to be read. Once either list has been read, the contents
    // decide, and the other is read for it.
    if (!HasRead() && !other.HasRead()) {
        if (SameTextNumbers(other))
            return false;
        if (!compareTexts)
            return true;
    }
    return !std::ranges::equal(Items(), other.Items(), [](const auto& ours, const auto& theirs) {
        return ours && theirs ? ours->IsEquivalent(*theirs) : !ours && !theirs;
    });
}
