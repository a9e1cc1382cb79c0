// TStuecklistenDescription: how parts lists look on every level of the assemblies. Their lists of columns,
// TStuecklistenFelder, also describe other lists with catalogue fields.
#pragma once

#include "foundation/text/multi_language_text.h"

#include <array>
#include <memory>
#include <vector>

class TArvDataBaseDescription;
struct TStuecklistenFelderMatrixOptionen;

struct TStuecklistenFeld  // one column
{
    QString key;  // "TABLE.FIELD"
    TArvMultiSprache caption = {};
    bool isStandardCaption = true;  // the one that the database description gives
    int width = 0;                  // in characters
    bool isStandardWidth = true;
    QString language = {};         // of the texts, when the column has one of its own
    bool isMultiLanguage = false;  // as the database description says

    bool isVisible = true;
    bool isInLinks = false;
    bool isInFlyer = false;
    bool isInRelatedInfo = false;
    bool isInExport = false;
    bool isMandatory = false;
    bool isEditable = false;
    bool isNotManuallyEditable = false;
    bool isUsageField = false;  // the value stands in the assembly's own row
    bool isAccumulated = false;
    QString urlParameterName = {};  // in links

    QString GetTableName() const;
    QString GetFieldName() const;
    // Tells columns of one field apart: "TABLE.FIELD", with ".V" for a usage field, and "@DE" behind that for
    // texts in a language of their own
    QString GetValueKey() const;
    // In another language when there is none in this one. A column may have none at all.
    QString GetCaption(const QString& viewerLanguage) const;
};

class TStuecklistenFelder
{
public:
    int Count() const { return int(m_fields.size()); }
    const TStuecklistenFeld& GetItem(int index) const { return m_fields.at(size_t(index)); }
    TStuecklistenFeld& GetItem(int index) { return m_fields.at(size_t(index)); }
    auto begin() const { return m_fields.begin(); }
    auto end() const { return m_fields.end(); }
    auto begin() { return m_fields.begin(); }
    auto end() { return m_fields.end(); }

    void Add(const TStuecklistenFeld& field) { m_fields.push_back(field); }
    void Insert(int index, const TStuecklistenFeld& field) { m_fields.insert(begin() + index, field); }
    void AddMissing(const TStuecklistenFelder& other);  // those whose values are not here yet
    void Delete(int index) { m_fields.erase(begin() + index); }
    void RemoveByKey(const QString& key);

    // Positions are -1 and settings nullptr when there is none.
    int IndexOfKey(const QString& key, bool usageFieldsOnly = false) const;
    int IndexOfKeyAndKind(const QString& table, const QString& field, bool isUsageField) const;
    int IndexOfFieldName(const QString& field, int start = 0) const;
    int IndexOfTableField(const QString& table, const QString& field, int start = 0) const;
    int IndexOfTableFieldLanguage(const QString& table, const QString& field, int start,
                                  const QString& language) const;
    const TStuecklistenFeld* FindByKey(const QString& key, bool usageFieldsOnly = false) const;
    const TStuecklistenFeld* FindByValueKey(const QString& key) const;
    const TStuecklistenFeld* FindByTableField(const QString& table, const QString& field,
                                              bool usageFieldsOnly = false) const;
    const TStuecklistenFeld* GetKeyFeld() const { return FindByKey(keyField); }
    bool HasTable(const QString& table) const;
    int VisibleCount() const;
    const TStuecklistenFeld* GetVisibleItem(int index) const;  // counted among the visible ones

    QString keyField;                                                 // "TABLE.FIELD"
    std::shared_ptr<const TStuecklistenFelderMatrixOptionen> matrix;  // none when the matrix is off

private:
    std::vector<TStuecklistenFeld> m_fields;
};

// Shows the parts of several product families beside each other.
struct TStuecklistenFelderMatrixOptionen
{
    int width = 3;
    int height = 15;
    TArvMultiSprache headingText;
    QStringList headingFields;  // "TABLE.FIELD"
    TStuecklistenFelder productDialogFields;
};

// One level of the assemblies.
struct TEbenenDaten
{
    QString name;
    TArvMultiSprache text;
    TStuecklistenFelder fields;
    TArvMultiSprache headingText;  // above the list, with %1, %2, … for the heading fields
    QStringList headingFields;
    QString sortField;        // "TABLE.FIELD", as the next one
    QString sheetIndexField;  // holds the sheet of the drawing
    QString icon;             // a file
    bool isIconTransparent = true;
    std::array<int, 4> linkColors = {0x00FFFF, 0x8080FF, 0x00FF00, 0x8080FF};  // 0xBBGGRR
    std::array<int, 4> linkForms = {5, 5, 5, 5};

    const TStuecklistenFeld* GetSortField() const { return fields.FindByKey(sortField); }
    const TStuecklistenFeld* GetSheetIndexField() const { return fields.FindByKey(sheetIndexField); }
};

struct TStuecklistenDescription
{
    std::vector<TEbenenDaten> levels;
    QString standardLevel;

    const TEbenenDaten* FindLevel(const QString& name) const;  // the last of that name
    const TEbenenDaten* GetStandardLevel() const;              // else the first; nullptr without levels
    const TEbenenDaten* GetLevel(const QString& name) const;   // else the standard level
};

// Columns for editing, of which there may be several sets.
struct TStuecklistenFelderEdit
{
    QString name;
    TStuecklistenFelder fields;
};

struct TStuecklistenFelderEditListe
{
    std::vector<TStuecklistenFelderEdit> lists;
    QString standardType;  // the name of one
};
