// TExcelUmsetzListe: the meaning of all columns of an import file. TExcelUmsetzFeld: the meaning of one
// column.
#pragma once

#include "configuration/config.h"
#include "imports/mapping/system_fields.h"

// Database fields are written as "TABLE.FIELD".
class TExcelUmsetzFeld
{
public:
    QStringList SystemFelder;
    QString PropertyName;  // stored with the mapping; imports don't use it
    QString PropertySprache;

    // Targets: the fields of the database that get the column's value, and their languages.
    void AddTarget(const QString& field, const QString& language = {});
    void SetTargetLanguage(int index, const QString& language);  // a wrong index is ignored
    int TargetCount() const { return int(m_targets.size()); }
    const QString& GetTarget(int index) const { return m_targets.at(index); }
    QString GetTargetLanguage(int index) const { return m_languages.value(index); }
    void Clear();  // clears all but PropertyName
    bool IsEmpty() const { return SystemFelder.isEmpty() && m_targets.isEmpty() && PropertyName.isEmpty(); }

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

private:
    void ConvertLegacyNames();

    QStringList m_targets;
    QStringList m_languages;
};

class TExcelUmsetzListe
{
public:
    std::vector<AnzRec> OfferedFields;  // the system fields that the user can choose, with their captions

    void Add(const TExcelUmsetzFeld& column) { m_columns.push_back(column); }
    int Count() const { return int(m_columns.size()); }
    void SetMappingColumnCount(int count) { m_columns.resize(size_t(count)); }
    TExcelUmsetzFeld& GetColumn(int index) { return m_columns.at(size_t(index)); }
    const TExcelUmsetzFeld& GetColumn(int index) const { return m_columns.at(size_t(index)); }
    void Clear() { m_columns.clear(); }

    // How many columns are mapped to this system field, or to this database field in this language
    int CountUses(const QString& name, const QString& language = {}) const;
    bool IsMapped(const QString& name, const QString& language = {}) const
    {
        return CountUses(name, language) > 0;
    }
    QString GetSystemFieldCaption(const QString& name) const;  // the name when it isn't offered

    // Names that are mapped twice and names that the database lacks. The second function of each pair returns
    // captions instead.
    QStringList GetDuplicateNames() const;
    QStringList GetDuplicateFields() const;
    QStringList GetUnknownFieldNames(const TArvConfig& config) const;
    QStringList GetFieldsNotInDatabase(const TArvConfig& config) const;

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;  // without empty columns at the end

private:
    QStringList CaptionsOf(const QStringList& names) const;

    std::vector<TExcelUmsetzFeld> m_columns;
};
