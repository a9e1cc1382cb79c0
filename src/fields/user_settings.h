// TArvUserSettings: how the user has arranged the viewer, from the width of the tree to that of each column.
#pragma once

#include "foundation/containers/number_lists.h"

#include <QHash>
#include <QStringList>
#include <algorithm>

class TArvConfig;

// TPartsListSettings: the widths that the user has given to the columns of lists: those of a parts list under
// the name of its level, those of others under that of their table.
class TPartsListSettings
{
public:
    // The columns have a width, and tell whether the user has narrowed them. They get widths only when these
    // were stored for the very same fields.
    template <typename TColumns>
    void StoreColumns(const QString& list, const QStringList& fields, const TColumns& columns);
    template <typename TColumns>
    void ApplyColumns(const QString& list, const QStringList& fields, TColumns& columns) const;
    void Clear() { m_lists.clear(); }

    void LoadFromConfig(const TArvConfig& config, const QString& path);
    void SaveToConfig(TArvConfig& config, const QString& path) const;

private:
    struct TList
    {
        QString name;
        QString fields;  // with ";" between them
        TIntList widths;
    };

    void Add(const TList& list);  // replaces that of the same name

    std::vector<TList> m_lists;
};

template <typename TColumns>
void TPartsListSettings::StoreColumns(const QString& list, const QStringList& fields, const TColumns& columns)
{
    TList kept = {list, fields.join(u';'), {}};
    for (const auto& column : columns)
        kept.widths.Add(column.width);
    Add(kept);
}

template <typename TColumns>
void TPartsListSettings::ApplyColumns(const QString& list, const QStringList& fields, TColumns& columns) const
{
    const auto kept = std::ranges::find(m_lists, list, &TList::name);
    if (kept == m_lists.end() || kept->fields != fields.join(u';'))
        return;
    for (int i = 0; auto& column : columns) {
        if (i == kept->widths.Count())
            return;
        const int width = kept->widths.GetItem(i++);
        column.isResized = width != column.width;
        column.isNarrowed = width < column.width;
        column.width = width;
    }
}

class TArvUserSettings
{
public:
    // The keys of the settings
    static inline const QString PixelTree = "\\TreeImagePartsListSettings\\PixelTree";
    static inline const QString PixelChapters = "\\DocumentSettings\\PixelTree";
    static inline const QString PercentImageLandscape = "\\TreeImagePartsListSettings\\PercentImageLandscape";
    static inline const QString PercentImagePortrait = "\\TreeImagePartsListSettings\\PercentImagePortrait";
    static inline const QString ShowTree = "\\ShowTree";
    static inline const QString StuecklisteUnten = "\\StuecklisteUnten";  // the list is below the drawing

    int GetInt(const QString& key) const { return m_numbers.value(key); }  // 0 when it was never set
    void SetInt(const QString& key, int value) { m_numbers[key] = value; }
    bool GetBool(const QString& key) const { return GetInt(key) != 0; }
    void SetBool(const QString& key, bool value) { SetInt(key, value ? 1 : 0); }

    TPartsListSettings& PartsListSettings() { return m_partsLists; }
    const TPartsListSettings& PartsListSettings() const { return m_partsLists; }

    void Clear();
    void Load(const TArvConfig& config, bool fromUser);  // else as the catalogue suggests them
    void Save(TArvConfig& config) const;
    void Reset(TArvConfig& config);  // also forgets what was saved, for all catalogues

    // Where the user's file keeps the columns of this catalogue.
    static QString GetUserKeyPath(TArvConfig& config, bool create);

private:
    QHash<QString, int> m_numbers;
    TPartsListSettings m_partsLists;
};
