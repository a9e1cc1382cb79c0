// TEditFeld: a column of a record grid, or a field of a record dialog. TEditFelder: a list of them.
#pragma once

#include "configuration/parts_list_description.h"

class QFont;
class TArvConfig;
class TArvRecord;

struct TEditFeld : TStuecklistenFeld
{
    TEditFeld() = default;
    explicit TEditFeld(const TStuecklistenFeld& setting) : TStuecklistenFeld(setting) {}

    int SortPosition = -1;  // in a sort over several columns; -1: not sorted
    bool SortDescending = false;
    bool Sorted = false;
    bool ReadOnly = false;           // in the record dialog
    bool UseCurrentLanguage = true;  // its editor follows the database language, not the column's own

    void ResetSortState();  // and ReadOnly
    bool ExistsInDescription(const TArvConfig& config) const;
    QString GetCaption(const TArvConfig& config, const QString& captionLanguage, bool fieldNames) const;
    QString GetRecordValue(const TArvRecord& record) const;  // empty when the record lacks the field
    bool RecordHasField(const TArvRecord& record) const;
};

struct TColumnWidths
{
    QList<int> chars;
    QList<int> pixels;
    int total = -1;  // in pixels, with one between two columns
};

// The visible list holds those that were visible when AddFeld took them: they get editors in the record
// dialog. A wrong index is a std::out_of_range.
class TEditFelder
{
public:
    int Count() const { return int(m_fields.size()); }
    const TEditFeld& GetField(int index) const { return m_fields.at(size_t(index)); }
    TEditFeld& GetField(int index) { return m_fields.at(size_t(index)); }
    auto begin() const { return m_fields.begin(); }
    auto end() const { return m_fields.end(); }

    void Clear() { *this = {}; }
    void AddFeld(const TEditFeld& field);            // std::logic_error when its key is no "TABLE.FIELD"
    void Insert(int index, const TEditFeld& field);  // never into the visible list
    void Delete(int index);
    void RemoveByKey(const QString& key);  // all of that key
    void AssignStuecklistenFelder(const TStuecklistenFelder& source);

    int VisibleCount() const { return int(m_isInVisibleList.count(true)); }
    const TEditFeld* GetVisibleField(int visibleIndex) const;  // nullptr outside the visible list
    int VisibleIndexOf(int index) const;                       // -1 when it is not in the visible list
    TEditFelder GetVisibleFelderOfFeldName(const QString& fieldName) const;
    int CountVisibleFieldsNamed(const QString& fieldName) const;

    int IndexOfKey(const QString& key) const;  // -1 when there is none
    const TEditFeld* FindByKey(const QString& key) const;
    const TEditFeld* FindByTableField(const QString& table, const QString& field) const;
    bool IsDuplicate(const QString& table, const QString& field) const;
    QStringList GetRecordValues(const TArvRecord& record) const;  // one for each definition

    // A field that is shown in several columns keeps the language of each.
    void SetFieldLanguage(const QString& language);

    void LoadTableFields(const QString& table, const TArvConfig& config, bool allFields);
    void LoadIconFields(const TArvConfig& config);
    void LoadDokulinkFields(const TArvConfig& config);
    void RemoveFieldsNotInDescription(const TArvConfig& config);

    TEditFelder GetSortFields() const;  // by their sort positions
    void ResetSortState();

    TColumnWidths ComputeColumnWidths(const TArvConfig& config, const QFont& font, int maxChars) const;
    QStringList GetColumnCaptions(const TArvConfig& config, const QString& language, bool fieldNames) const;

    QString keyField;                                                 // "TABLE.FIELD"
    std::shared_ptr<const TStuecklistenFelderMatrixOptionen> matrix;  // none when the matrix is off

private:
    std::vector<TEditFeld> m_fields;
    QList<bool> m_isInVisibleList;  // for each of them
};

int CharsToPixels(const QFont& font, int chars);  // the width of a column for so many characters
