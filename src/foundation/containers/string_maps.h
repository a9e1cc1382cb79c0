// Maps from texts or small numbers to texts, numbers and objects. Keys compare code unit by code unit.
#pragma once

#include <QString>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

// TMapStrToStr: unique keys with a text each, sorted by key unless switched to the order of adding.
class TMapStrToStr
{
public:
    int Count() const { return int(m_pairs.size()); }
    int IndexOfKey(const QString& key) const;  // -1 when absent
    std::optional<QString> TryGetValue(const QString& key) const;
    QString GetValueDefault(const QString& key, const QString& defaultValue) const;
    void SetValue(const QString& key, const QString& value);
    const std::pair<QString, QString>& GetPair(int index) const;  // std::out_of_range for a wrong index
    QString GetKey(int index) const;                              // empty for a wrong index
    void Remove(const QString& key);
    void DeleteAt(int index);
    void Clear() { m_pairs.clear(); }

    bool GetSorted() const { return m_sorted; }
    void SetSorted(bool sorted);

    // Key, separator, value, separator, … A separator inside a key or value becomes "_".
    QString ToText(const QString& separator) const;
    void FromText(const QString& separator, const QString& text);

    auto begin() const { return m_pairs.begin(); }
    auto end() const { return m_pairs.end(); }

private:
    std::vector<std::pair<QString, QString>> m_pairs;
    bool m_sorted = true;
};

// TMapStrToInt: unique keys, sorted, with a number each.
class TMapStrToInt
{
public:
    int Count() const { return int(m_pairs.size()); }
    int IndexOfKey(const QString& key) const;
    std::optional<int> TryGetValue(const QString& key) const;
    void SetValue(const QString& key, int value);
    void Clear() { m_pairs.clear(); }

private:
    std::vector<std::pair<QString, int>> m_pairs;
};

// TMapStrToObject: unique keys in the order of adding, each with an object that belongs to the map.
template <typename TObject>
class TMapStrToObject
{
public:
    int Count() const { return int(m_pairs.size()); }
    void Clear() { m_pairs.clear(); }

    TObject* GetObject(const QString& key) const  // none when absent
    {
        for (const auto& [ownKey, object] : m_pairs)
            if (ownKey == key)
                return object.get();
        return nullptr;
    }

    void SetObject(const QString& key, std::unique_ptr<TObject> object)
    {
        for (auto& pair : m_pairs) {
            if (pair.first == key) {
                pair.second = std::move(object);
                return;
            }
        }
        m_pairs.emplace_back(key, std::move(object));
    }

    const std::pair<QString, std::unique_ptr<TObject>>& GetPair(int index) const
    {
        return m_pairs.at(size_t(index));
    }

private:
    std::vector<std::pair<QString, std::unique_ptr<TObject>>> m_pairs;
};

// TMapIntToStr: texts by small numbers from 0 on. An absent and an empty text are the same.
class TMapIntToStr
{
public:
    int Count() const { return int(m_texts.size()); }
    std::optional<QString> TryGetValue(int index) const;  // std::out_of_range for a negative index
    void SetValue(int index, const QString& text);
    void Clear() { m_texts.clear(); }

private:
    std::vector<QString> m_texts;
};
