// TTableSlices: cuts a table into ranges of one indexed field. An engine can't be stopped while it runs a
// select, so a select that looks at every row is run range by range.
#pragma once

#include "sql/sql_model.h"

#include <optional>

class TArvDbsNat;

// Where the slices of a table end, as far as they were looked for. Each end is a question to the database,
// and a search may go through the table several times.
using TSliceEnds = std::vector<std::optional<QString>>;

// The first slices are small, so that a word which stands everywhere has its hits at once.
class TTableSlices
{
public:
    TTableSlices(TArvDbsNat& database, const TSqlField& field, TSliceEnds& ends)
        : m_database(database),
          m_field(field),
          m_ends(ends)
    {}

    bool RestrictToNext(TSqlCondition& condition);  // false after the last one

private:
    std::optional<QString> FindEnd() const;  // none when the rest of the table fits

    TArvDbsNat& m_database;
    TSqlField m_field;
    TSliceEnds& m_ends;
    size_t m_next = 0;
    std::optional<QString> m_after;  // the end of the slice before
    int m_rowCount = 500;
    bool m_isOver = false;
};
