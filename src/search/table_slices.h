// TTableSlices: cuts a table into ranges of one indexed field. An engine can't be stopped while it runs a
// select, so a select that looks at every row is run range by range.
#pragma once

#include "sql/sql_model.h"

#include <optional>

class TArvDbsNat;

// The first slices are small, so that a word which stands everywhere has its hits at once.
class TTableSlices
{
public:
    TTableSlices(TArvDbsNat& database, const TSqlField& field) : m_database(database), m_field(field) {}

    bool RestrictToNext(TSqlCondition& condition);  // false after the last one

private:
    std::optional<QString> FindEnd() const;  // none when the rest of the table fits

    TArvDbsNat& m_database;
    TSqlField m_field;
    std::optional<QString> m_after;  // the end of the slice before
    int m_rowCount = 500;
    bool m_isOver = false;
};
