// TColDescription: one column of a parts list. TColDescriptions: all of them.
#pragma once

#include "foundation/containers/sort_object.h"

struct TColDescription
{
    QString caption = {};
    int sortPosition = -1;  // its rank among the columns that the list is sorted by; -1: none of them
    bool sortDescending = false;
    TSortKind compareKind = TSortKind::Text;
    int width = 0;            // in pixels
    bool isResized = false;   // by the user
    bool isNarrowed = false;  // by the user
    bool visible = false;
    QString tableName = {};
    QString fieldName = {};

    void Reset() { *this = {.tableName = tableName, .fieldName = fieldName}; }
};

// A wrong index is a std::out_of_range.
class TColDescriptions
{
public:
    int Count() const { return int(m_columns.size()); }
    void SetCount(int count) { m_columns.resize(size_t(count)); }
    const TColDescription& GetItem(int index) const { return m_columns.at(size_t(index)); }
    TColDescription& GetItem(int index) { return m_columns.at(size_t(index)); }

    auto begin() { return m_columns.begin(); }
    auto end() { return m_columns.end(); }
    auto begin() const { return m_columns.begin(); }
    auto end() const { return m_columns.end(); }

private:
    std::vector<TColDescription> m_columns;
};
