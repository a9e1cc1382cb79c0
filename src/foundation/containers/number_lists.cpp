#include "foundation/containers/number_lists.h"

#include "foundation/containers/string_lists.h"

#include <algorithm>
#include <compare>
#include <stdexcept>

namespace {

void CheckIndex(int index, int count)
{
    if (index < 0 || index >= count)
        throw std::out_of_range("list index " + std::to_string(index) + " of " + std::to_string(count));
}

template <typename TNumber>
int IndexOfNumber(const std::vector<TNumber>& values, TNumber value)
{
    const auto place = std::find(values.begin(), values.end(), value);
    return place == values.end() ? -1 : int(place - values.begin());
}

}  // namespace

int TIntList::Add(int value)
{
    m_values.push_back(value);
    return Count() - 1;
}

void TIntList::Insert(int index, int value)
{
    CheckIndex(index, Count() + 1);
    m_values.insert(m_values.begin() + index, value);
}

int TIntList::IndexOf(int value) const { return IndexOfNumber(m_values, value); }

QString TIntList::ToText(const QString& separator) const
{
    QStringList texts;
    for (const int value : m_values)
        texts += QString::number(value);
    return texts.join(separator);
}

bool TIntList::FromText(const QString& separator, const QString& text)
{
    Clear();
    for (const QString& part : SplitString(text, separator)) {
        if (part.isEmpty())
            continue;
        bool isNumber = false;
        const int value = part.toInt(&isNumber);
        if (!isNumber)
            return false;
        Add(value);
    }
    return true;
}

int TFloatList::Add(double value)
{
    m_values.push_back(value);
    return Count() - 1;
}

int TFloatList::AddList(const TFloatList& other)
{
    const std::vector<double> added = other.m_values;  // the other list may be this one
    m_values.insert(m_values.end(), added.begin(), added.end());
    return int(added.size());
}

void TFloatList::Insert(int index, double value)
{
    CheckIndex(index, Count() + 1);
    m_values.insert(m_values.begin() + index, value);
}

void TFloatList::Delete(int index)
{
    CheckIndex(index, Count());
    m_values.erase(m_values.begin() + index);
}

void TFloatList::Exchange(int a, int b) { std::swap(m_values.at(size_t(a)), m_values.at(size_t(b))); }

void TFloatList::Move(int from, int to)
{
    CheckIndex(to, Count());
    const double value = Get(from);
    Delete(from);
    Insert(to, value);
}

int TFloatList::IndexOf(double value) const { return IndexOfNumber(m_values, value); }

std::optional<int> TFloatList::Find(double value) const
{
    const int index = IndexOf(value);
    return index < 0 ? std::nullopt : std::optional(index);
}

QDataStream& operator<<(QDataStream& stream, const TFloatList& list)
{
    return stream << list.min << list.max << QList<double>(list.m_values.begin(), list.m_values.end());
}

QDataStream& operator>>(QDataStream& stream, TFloatList& list)
{
    QList<double> values;
    list = TFloatList();
    stream >> list.min >> list.max >> values;
    if (stream.status() == QDataStream::Ok)
        list.m_values.assign(values.begin(), values.end());
    return stream;
}

void TFloatList::Sort()
{
    // Unlike "<", this order also has a place for a value that is no number.
    std::sort(m_values.begin(), m_values.end(), [](double a, double b) { return std::weak_order(a, b) < 0; });
}
