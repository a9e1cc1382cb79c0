// TArvUserSettings: how the user has arranged the viewer, from the width of the tree to that of each column.
#pragma once

#include "fields/column_descriptions.h"
#include "foundation/containers/number_lists.h"

#include <QHash>

class TArvConfig;

struct TPartsListSetting  // the columns of one level of the assemblies
{
    QString fieldNames;  // as JoinColumnKeys gives them
    TIntList widths;

    void Clear() { *this = {}; }
};

class TPartsListSettings
{
public:
    int Count() const { return int(m_levels.size()); }
    const TPartsListSetting* Find(const QString& levelName) const;
    void Add(const QString& levelName, const TPartsListSetting& setting);  // replaces the level's
    void Clear() { m_levels.clear(); }

    // A key that names no level stands for the standard level. Widths are applied only to the very columns
    // that they were stored for.
    void StoreColumns(const QString& levelKey, const TColDescriptions& columns, const TArvConfig& config);
    void ApplyColumns(const QString& levelKey, TColDescriptions& columns, const TArvConfig& config) const;
    static QString JoinColumnKeys(const TColDescriptions& columns);  // "TABLE.FIELD", with ";" between them

    void LoadFromConfig(const TArvConfig& config, const QString& path);
    void SaveToConfig(TArvConfig& config, const QString& path) const;

private:
    struct TLevel
    {
        QString name;
        TPartsListSetting setting;
    };

    std::vector<TLevel> m_levels;
};

class TArvUserSettings
{
public:
    // The keys of the settings
    static inline const QString PixelTree = "\\TreeImagePartsListSettings\\PixelTree";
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
