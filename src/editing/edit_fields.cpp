/*
 * Holds the columns of grids and record dialogs and works out their captions, widths, language and
 * sort order. A list is filled from settings or from the configured columns of a table, and
 * AddFeld notes for each column whether it was visible at that moment. That note lives in a second
 * list beside the columns, so whatever adds or removes a column must change both at the same
 * index. The note and the column's own isVisible can drift apart later, and methods differ in
 * which of the two they read.
 */
#include "editing/edit_fields.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/lookups.h"
#include "editing/edit_columns.h"
#include "foundation/text/field_keys.h"
#include "interface/forms/control_tools.h"
#include "sql/record.h"

#include <QLocale>
#include <algorithm>

namespace {

int WidthInChars(const TEditFeld& field, const TArvDataBaseDescription& description)
{
    if (description.IsLanguageField(field.GetTableName(), field.GetFieldName()))
        return field.width + 2;
    // The sample date has two digits for day and month, so it is as long as short dates get; a
    // date of 8 characters gives a width of 15.
    if (field.GetFieldName() == MAT::T_STAMP)  // a date and a time of day
        return int(QLocale().toString(QDate(2000, 12, 31), QLocale::ShortFormat).size()) + 7;
    // A text in several languages takes the general text length unless the column was given a
    // width of its own.
    return field.isMultiLanguage && field.isStandardWidth ? description.GetTextLength() : field.width;
}

}  // namespace

// With characters 7 pixels wide, 10 of them make 10 * 7 + 3 = 73 pixels.
int CharsToPixels(const QFont& font, int chars) { return chars * GetFontCharWidth(font) + 3; }

void TEditFeld::ResetSortState()
{
    SortPosition = -1;
    SortDescending = Sorted = ReadOnly = false;
}

bool TEditFeld::ExistsInDescription(const TArvConfig& config) const
{
    const auto description = config.GetDataBaseDescription();
    const TArvDataBaseField* described = description->FindFieldByKey(key);
    // Being found by key is not enough; the name must match exactly too.
    return described && described->Name() == GetFieldName();
}

QString TEditFeld::GetCaption(const TArvConfig& config, const QString& captionLanguage, bool fieldNames) const
{
    const QString own = caption.GetTextOrOther(captionLanguage);
    // A multi-language field without a caption of its own shows its field name, not the configured
    // caption that other fields fall back to.
    if (fieldNames || (isMultiLanguage && own.isEmpty()))
        return GetFieldName();
    return own.isEmpty() ? config.GetFieldCaptionByKey(key, captionLanguage) : own;
}

QString TEditFeld::GetRecordValue(const TArvRecord& record) const { return record.GetValue(GetFieldName()); }

bool TEditFeld::RecordHasField(const TArvRecord& record) const { return record.HasField(GetFieldName()); }

void TEditFelder::AddFeld(const TEditFeld& field)
{
    if (field.GetTableName().isEmpty() || field.GetFieldName().isEmpty())
        throw std::logic_error("TEditFelder.AddFeld: Invalid Field");
    // Visibility is noted here once; changing isVisible afterwards does not move the column into
    // or out of the visible list.
    m_isInVisibleList.append(field.isVisible);
    m_fields.push_back(field);
}

void TEditFelder::Insert(int index, const TEditFeld& field)
{
    // An index equal to Count() is allowed and appends.
    if (index < 0 || index > Count())
        throw std::out_of_range("TEditFelder.Insert");
    m_fields.insert(m_fields.begin() + index, field);
    m_isInVisibleList.insert(index, false);
}

void TEditFelder::Delete(int index)
{
    if (index < 0 || index >= Count())
        throw std::out_of_range("TEditFelder.Delete");
    m_fields.erase(m_fields.begin() + index);
    m_isInVisibleList.remove(index);
}

void TEditFelder::RemoveByKey(const QString& key)
{
    const QString removed = key;  // it may be that of a definition
    // Runs from the end, because Delete moves later columns down and a forward loop would skip the
    // one after each hit.
    for (int i = Count() - 1; i >= 0; --i)
        if (GetField(i).key == removed)
            Delete(i);
}

void TEditFelder::AssignStuecklistenFelder(const TStuecklistenFelder& source)
{
    // Clear also resets keyField and matrix, so they are copied after it. If AddFeld throws on a
    // bad key, the columns before it remain.
    Clear();
    for (const TStuecklistenFeld& setting : source)
        AddFeld(TEditFeld(setting));
    keyField = source.keyField;
    matrix = source.matrix;
}

const TEditFeld* TEditFelder::GetVisibleField(int visibleIndex) const
{
    for (int i = 0; i < Count(); ++i)
        if (m_isInVisibleList[i] && visibleIndex-- == 0)
            return &GetField(i);
    return nullptr;
}

int TEditFelder::VisibleIndexOf(int index) const
{
    // The reverse of GetVisibleField: with true, false, true, index 2 has one visible column
    // before it and gives 1. value() answers false for an index out of range.
    return m_isInVisibleList.value(index) ? int(m_isInVisibleList.first(index).count(true)) : -1;
}

TEditFelder TEditFelder::GetVisibleFelderOfFeldName(const QString& fieldName) const
{
    TEditFelder found;
    for (int i = 0; i < Count(); ++i) {
        if (!GetField(i).isVisible || GetField(i).GetFieldName() != fieldName)
            continue;
        // Happens when a column came through Insert, or was made visible after AddFeld had taken
        // it.
        if (!m_isInVisibleList[i])
            throw std::logic_error("TEditFelder.GetVisibleFelderOfFeldName: something wrong!");
        found.AddFeld(GetField(i));
    }
    return found;
}

// Goes by the present isVisible and the bare field name, so equal names from different tables
// count together.
int TEditFelder::CountVisibleFieldsNamed(const QString& fieldName) const
{
    return int(std::ranges::count_if(m_fields, [&](const TEditFeld& field) {
        return field.isVisible && field.GetFieldName() == fieldName;
    }));
}

int TEditFelder::IndexOfKey(const QString& key) const
{
    const auto found = std::ranges::find(m_fields, key, &TEditFeld::key);
    return found == m_fields.end() ? -1 : int(found - m_fields.begin());
}

// The pointer goes into the vector and is good until columns are added or removed.
const TEditFeld* TEditFelder::FindByKey(const QString& key) const
{
    const int index = IndexOfKey(key);
    return index < 0 ? nullptr : &GetField(index);
}

const TEditFeld* TEditFelder::FindByTableField(const QString& table, const QString& field) const
{
    return FindByKey(JoinTableField(table, field));
}

bool TEditFelder::IsDuplicate(const QString& table, const QString& field) const
{
    // The column itself is counted too, hence more than one.
    return std::ranges::count(m_fields, JoinTableField(table, field), &TEditFeld::key) > 1;
}

QStringList TEditFelder::GetRecordValues(const TArvRecord& record) const
{
    QStringList values;
    for (const TEditFeld& field : m_fields)
        values.append(field.GetRecordValue(record));
    return values;
}

void TEditFelder::SetFieldLanguage(const QString& language)
{
    for (int i = 0; i < Count(); ++i) {
        TEditFeld& field = GetField(i);
        // If a name is shown twice the count is 2, and both columns keep their languages.
        if (m_isInVisibleList[i] && field.isMultiLanguage &&
            CountVisibleFieldsNamed(field.GetFieldName()) == 1)
            field.language = language;
    }
}

void TEditFelder::LoadTableFields(const QString& table, const TArvConfig& config, bool allFields)
{
    Clear();
    // Configured columns that the database description lacks are dropped here without an error.
    for (const TStuecklistenFeld& setting : LoadEditColumns(table, config, allFields))
        if (const TEditFeld field(setting); field.ExistsInDescription(config))
            AddFeld(field);
}

void TEditFelder::LoadIconFields(const TArvConfig& config)
{
    AssignStuecklistenFelder(BuildPartsListFieldsOfTable(ICONS, config));
    RemoveByKey(JoinTableField(ICONS, ICONS::T_STAMP));
}

void TEditFelder::LoadDokulinkFields(const TArvConfig& config) { LoadTableFields(DOKULINK, config, false); }

void TEditFelder::RemoveFieldsNotInDescription(const TArvConfig& config)
{
    for (int i = Count() - 1; i >= 0; --i)
        if (!GetField(i).ExistsInDescription(config))
            Delete(i);
}

TEditFelder TEditFelder::GetSortFields() const
{
    TEditFelder sorted;
    for (const TEditFeld& field : m_fields) {
        if (!field.Sorted || field.SortPosition < 0)
            continue;
        // upper_bound places a column after those of equal position, so ties keep their list
        // order; positions 2, 0, 1 come out as 0, 1, 2. Since Insert is used, the result has an
        // empty visible list.
        const auto place = std::ranges::upper_bound(sorted, field.SortPosition, {}, &TEditFeld::SortPosition);
        sorted.Insert(int(place - sorted.begin()), field);
    }
    return sorted;
}

void TEditFelder::ResetSortState()
{
    for (TEditFeld& field : m_fields)
        field.ResetSortState();
}

TColumnWidths TEditFelder::ComputeColumnWidths(const TArvConfig& config, const QFont& font,
                                               int maxChars) const
{
    const auto description = config.GetDataBaseDescription();
    TColumnWidths widths;
    for (const TEditFeld& field : m_fields) {
        const int wanted = std::max(WidthInChars(field, *description), 1);
        // A maxChars of 0 or less means no upper limit; the lower limit of 1 keeps a column
        // without width from vanishing.
        widths.chars.append(maxChars > 0 ? std::min(wanted, maxChars) : wanted);
        widths.pixels.append(CharsToPixels(font, widths.chars.last()));
        // The total starts at -1, which takes back the gap after the last column: 73 and 45 pixels
        // give -1 + 74 + 46 = 119. Without columns it stays -1.
        widths.total += widths.pixels.last() + 1;
    }
    return widths;
}

QStringList TEditFelder::GetColumnCaptions(const TArvConfig& config, const QString& language,
                                           bool fieldNames) const
{
    QStringList captions;
    for (const TEditFeld& field : m_fields) {
        const QString caption = fieldNames ? field.GetFieldName() : field.caption.GetTextOrOther(language);
        // Unlike GetCaption, this uses the configured caption for multi-language fields too, and
        // asks for it without passing the language.
        captions.append(caption.isEmpty() ? config.GetFieldCaptionByKey(field.key) : caption);
    }
    return captions;
}
