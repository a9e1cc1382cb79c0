// TArvDbsBlockReader: reads all rows of a table in the order of its key, with only one block in memory.
#pragma once

#include "sql/connection.h"

#include <algorithm>

// Rows come as they are stored: no update lies over them, and none is hidden. A table without its key is read
// by one query.
class TArvDbsBlockReader
{
public:
    void SetBlockSize(int rows) { m_blockSize = std::max(rows, 2); }

    bool Open(TArvDbsNat& database, const QString& table);  // false when there is no such table
    bool ReadNext(TArvRecord& record);                      // false at the end
    void Close() { m_query = {}; }

    const QStringList& KeyFields() const { return m_keyFields; }  // those that the table has
    bool NoKeyMode() const { return m_noKeyMode; }

private:
    void OpenBlock(const TArvKey& start);

    TArvDbsNat* m_database = nullptr;
    QString m_table;
    QStringList m_keyFields;
    bool m_noKeyMode = false;
    int m_blockSize = 10'000;
    TArvDbsQuery m_query;
    int m_rowsInBlock = 0;  // given out so far
};

bool HasAllKeyFields(TArvDbsNat& database, const QString& table);  // false for a table that is not there
void RemoveMissingFields(TArvDbsNat& database, const QString& table, QStringList& fields);
// The values that find a stored row again: the key that the table really has, else all of its texts.
TArvKey KeyOfStoredRow(TArvDbsNat& database, const QString& table, const TArvRecord& row);
