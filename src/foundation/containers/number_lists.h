// TIntList and TFloatList: lists of numbers. A wrong index is a std::out_of_range.
#pragma once

#include <QDataStream>
#include <QPoint>
#include <QSize>
#include <QString>
#include <limits>
#include <optional>
#include <vector>

class TIntList
{
public:
    int Count() const { return int(m_values.size()); }
    void SetCount(int count) { m_values.resize(size_t(count)); }  // new values are 0
    int Add(int value);                                           // the value's index
    void Insert(int index, int value);
    int GetItem(int index) const { return m_values.at(size_t(index)); }
    void SetItem(int index, int value) { m_values.at(size_t(index)) = value; }
    int IndexOf(int value) const;  // -1 when absent
    void Clear() { m_values.clear(); }

    QString ToText(const QString& separator) const;
    // Skips empty parts. False at the first one that is no number; the list then holds those before it.
    bool FromText(const QString& separator, const QString& text);

private:
    std::vector<int> m_values;
};

class TFloatList
{
public:
    // Bounds that go with the list; they limit nothing.
    double min = std::numeric_limits<double>::min();
    double max = std::numeric_limits<double>::max();

    int Count() const { return int(m_values.size()); }
    int Add(double value);                 // the value's index
    int AddList(const TFloatList& other);  // the number of values added
    void Insert(int index, double value);
    double Get(int index) const { return m_values.at(size_t(index)); }
    void Put(int index, double value) { m_values.at(size_t(index)) = value; }
    void Delete(int index);
    void Exchange(int a, int b);
    void Move(int from, int to);
    int IndexOf(double value) const;  // -1 when absent
    std::optional<int> Find(double value) const;
    void Sort();  // ascending
    void Clear() { m_values.clear(); }

    // The stream holds the list's bounds too. Other data read as an empty list, and set the stream's status.
    friend QDataStream& operator<<(QDataStream& stream, const TFloatList& list);
    friend QDataStream& operator>>(QDataStream& stream, TFloatList& list);

private:
    std::vector<double> m_values;
};

inline bool SameIntPair(const QPoint& a, const QPoint& b) { return a == b; }
inline bool SameIntPair(const QSize& a, const QSize& b) { return a == b; }
