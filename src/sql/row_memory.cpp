/*
 * Keeps rows in a hash, under one text made of the table, the kind of answer and the key.
 * TKeepRows objects may nest: each raises a counter, and the last to go empties the hash.
 */
#include "sql/row_memory.h"

#include "sql/connection.h"

static QString NameOf(const QString& table, const TArvKey& key, TRowMemory::TAnswer answer)
{
    QString name = table + QChar(answer);
    // The null character ends a field, so that neighbours can't run together. The same fields in
    // another order give another name.
    for (const TArvKeyField& field : key)
        name += field.name + u'=' + field.value + QChar::Null;
    return name;
}

const TArvRecords* TRowMemory::Find(const QString& table, const TArvKey& key, TAnswer answer) const
{
    if (m_rows.isEmpty())
        return nullptr;
    const auto found = m_rows.constFind(NameOf(table, key, answer));
    return found == m_rows.cend() ? nullptr : &*found;
}

void TRowMemory::Keep(const QString& table, const TArvKey& key, TAnswer answer, const TArvRecords& rows)
{
    constexpr int mostRows = 5000;
    if (IsKeeping() && rows.Count() <= mostRows)
        m_rows.insert(NameOf(table, key, answer), rows);
}

TKeepRows::TKeepRows(TArvDbsNat& database) : m_memory(database.GetRowMemory()) { ++m_memory.m_keepers; }

TKeepRows::~TKeepRows()
{
    if (--m_memory.m_keepers == 0)
        m_memory.Forget();
}
