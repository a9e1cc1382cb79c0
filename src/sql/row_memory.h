// TRowMemory: the rows that one piece of work has read by their keys, since it may need them in several
// places. It holds something only while a TKeepRows lives, and writing to the database empties it.
#pragma once

#include "sql/record.h"

#include <QHash>

class TArvDbsNat;

class TRowMemory
{
public:
    enum TAnswer : quint8
    {
        FirstRow,
        AllRows
    };

    bool IsKeeping() const { return m_keepers > 0; }
    const TArvRecords* Find(const QString& table, const TArvKey& key, TAnswer answer) const;
    void Keep(const QString& table, const TArvKey& key, TAnswer answer, const TArvRecords& rows);
    void Forget() { m_rows.clear(); }

private:
    friend class TKeepRows;

    int m_keepers = 0;
    QHash<QString, TArvRecords> m_rows;
};

// TKeepRows: while it lives, the database doesn't ask again for what was read by a key. Around short work,
// such as opening an assembly: what others write meanwhile is not seen.
class TKeepRows
{
public:
    explicit TKeepRows(TArvDbsNat& database);
    ~TKeepRows();
    TKeepRows(const TKeepRows&) = delete;

private:
    TRowMemory& m_memory;
};
