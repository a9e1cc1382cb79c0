// TSortObject: sorts whatever can be counted, compared and swapped by position.
#pragma once

#include <QString>
#include <optional>
#include <vector>

enum class TSortKind : quint8
{
    Text = 0,
    Number = 1,
    Natural = 2,
    Natural3 = 3,
    Natural4 = 4,
    Natural5 = 5
};

class TSortObject
{
public:
    virtual ~TSortObject() = default;

    void Sort();            // ascending; does nothing when IsSorted
    bool IsSorted() const;  // stops at the first pair out of order

    // -1, 0 or 1. Numbers compare by value, as they are stored (empty counts as 0), and fall back to text
    // when either is none; natural order compares digit runs by value; text ignores letter case, and has
    // letters with accents beside those without.
    static int CompareValues(const QString& first, const QString& second, TSortKind kind);

protected:
    virtual int Count() const = 0;
    virtual int Compare(int a, int b) const = 0;  // below, equal to or above 0
    virtual void Swap(int a, int b) = 0;

private:
    void HeapSort();
    void SiftUp(int item);
    void SiftDown(int last);
};

// TSortValue: a text made ready for many comparisons.
class TSortValue
{
public:
    TSortValue(const QString& text, TSortKind kind, bool descending = false);
    int Compare(const TSortValue& other) const;  // as CompareValues; both values are made alike

private:
    QString m_text;                  // for natural order with padded numbers
    std::optional<double> m_number;  // only of the kind Number
    bool m_descending;
};

// The places of rows with these values, in sorted order. What SortRows is made of.
std::vector<int> SortedOrder(std::vector<std::vector<TSortValue>> rows);

// Sorts by the first of the values that valuesOf gives for a row, then by the next. Rows that are equal in
// all of them keep their order.
template <typename TRow, typename TValuesOf>
void SortRows(std::vector<TRow>& rows, TValuesOf valuesOf)
{
    std::vector<std::vector<TSortValue>> values;
    values.reserve(rows.size());
    for (const TRow& row : rows)
        values.push_back(valuesOf(row));
    std::vector<TRow> sorted;
    sorted.reserve(rows.size());
    for (const int place : SortedOrder(std::move(values)))
        sorted.push_back(std::move(rows[size_t(place)]));
    rows = std::move(sorted);
}

// Every run of up to eight digits as eight digits, so that texts sort by the numbers in them.
QString PadNumbersForSort(const QString& text);
