#include "foundation/containers/string_maps.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/text.h"

#include <algorithm>

namespace {

template <typename TPairs>
auto SortedPlace(TPairs& pairs, const QString& key)
{
    return std::lower_bound(pairs.begin(), pairs.end(), key, [](const auto& pair, const QString& k) {
        return WideCompareStr(pair.first, k) < 0;
    });
}

template <typename TPairs>
int IndexInSorted(const TPairs& pairs, const QString& key)
{
    const auto place = SortedPlace(pairs, key);
    return place != pairs.end() && place->first == key ? int(place - pairs.begin()) : -1;
}

}  // namespace

int TMapStrToStr::IndexOfKey(const QString& key) const
{
    if (m_sorted)
        return IndexInSorted(m_pairs, key);
    const auto place =
        std::find_if(m_pairs.begin(), m_pairs.end(), [&](const auto& p) { return p.first == key; });
    return place == m_pairs.end() ? -1 : int(place - m_pairs.begin());
}

std::optional<QString> TMapStrToStr::TryGetValue(const QString& key) const
{
    const int index = IndexOfKey(key);
    return index < 0 ? std::nullopt : std::optional(m_pairs[size_t(index)].second);
}

QString TMapStrToStr::GetValueDefault(const QString& key, const QString& defaultValue) const
{
    return TryGetValue(key).value_or(defaultValue);
}

void TMapStrToStr::SetValue(const QString& key, const QString& value)
{
    if (const int index = IndexOfKey(key); index >= 0)
        m_pairs[size_t(index)].second = value;
    else
        m_pairs.emplace(m_sorted ? SortedPlace(m_pairs, key) : m_pairs.end(), key, value);
}

const std::pair<QString, QString>& TMapStrToStr::GetPair(int index) const
{
    return m_pairs.at(size_t(index));
}

QString TMapStrToStr::GetKey(int index) const
{
    return index < 0 || index >= Count() ? QString() : m_pairs[size_t(index)].first;
}

void TMapStrToStr::Remove(const QString& key) { DeleteAt(IndexOfKey(key)); }

void TMapStrToStr::DeleteAt(int index)
{
    if (index >= 0 && index < Count())
        m_pairs.erase(m_pairs.begin() + index);
}

void TMapStrToStr::SetSorted(bool sorted)
{
    if (sorted && !m_sorted) {
        std::sort(m_pairs.begin(), m_pairs.end(),
                  [](const auto& a, const auto& b) { return WideCompareStr(a.first, b.first) < 0; });
    }
    m_sorted = sorted;
}

QString TMapStrToStr::ToText(const QString& separator) const
{
    QString text;
    for (const auto& [key, value] : m_pairs)
        text += ReplaceAll(key, separator, "_") + separator + ReplaceAll(value, separator, "_") + separator;
    return text;
}

void TMapStrToStr::FromText(const QString& separator, const QString& text)
{
    Clear();
    const QStringList parts = SplitString(text, separator);
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2)
        SetValue(parts[i], parts[i + 1]);
}

int TMapStrToInt::IndexOfKey(const QString& key) const { return IndexInSorted(m_pairs, key); }

std::optional<int> TMapStrToInt::TryGetValue(const QString& key) const
{
    const int index = IndexOfKey(key);
    return index < 0 ? std::nullopt : std::optional(m_pairs[size_t(index)].second);
}

void TMapStrToInt::SetValue(const QString& key, int value)
{
    const auto place = SortedPlace(m_pairs, key);
    if (place != m_pairs.end() && place->first == key)
        place->second = value;
    else
        m_pairs.emplace(place, key, value);
}

std::optional<QString> TMapIntToStr::TryGetValue(int index) const
{
    if (index < 0)
        throw std::out_of_range("TMapIntToStr: negative index");
    if (index >= Count() || m_texts[size_t(index)].isEmpty())
        return std::nullopt;
    return m_texts[size_t(index)];
}

void TMapIntToStr::SetValue(int index, const QString& text)
{
    if (index < 0)
        throw std::out_of_range("TMapIntToStr: negative index");
    if (index >= Count())
        m_texts.resize(size_t(index) + 1);
    m_texts[size_t(index)] = text;
}
