#include "configuration/parts_list_description.h"

#include "foundation/text/field_keys.h"

#include <algorithm>

namespace {

// The position of the first setting, from the start on, for which the condition holds.
template <typename TCondition>
int IndexWhere(const TStuecklistenFelder& fields, int start, TCondition condition)
{
    for (int i = start; i < fields.Count(); ++i)
        if (condition(fields.GetItem(i)))
            return i;
    return -1;
}

}  // namespace

QString TStuecklistenFeld::GetTableName() const { return SplitTableField(key).table; }

QString TStuecklistenFeld::GetFieldName() const { return SplitTableField(key).field; }

QString TStuecklistenFeld::GetValueKey() const
{
    const QString ofRow = isUsageField ? QString(key + ".V") : key;
    return isMultiLanguage && !language.isEmpty() ? QString(ofRow + u'@' + language) : ofRow;
}

QString TStuecklistenFeld::GetCaption(const QString& viewerLanguage) const
{
    return caption.GetTextOrOther(viewerLanguage);
}

void TStuecklistenFelder::AddMissing(const TStuecklistenFelder& other)
{
    for (const TStuecklistenFeld& field : other)
        if (!FindByValueKey(field.GetValueKey()))
            Add(field);
}

void TStuecklistenFelder::RemoveByKey(const QString& key)
{
    std::erase_if(m_fields, [&](const TStuecklistenFeld& field) { return field.key == key; });
}

int TStuecklistenFelder::IndexOfKey(const QString& key, bool usageFieldsOnly) const
{
    return IndexWhere(*this, 0, [&](const TStuecklistenFeld& field) {
        return field.key == key && (field.isUsageField || !usageFieldsOnly);
    });
}

int TStuecklistenFelder::IndexOfKeyAndKind(const QString& table, const QString& field,
                                           bool isUsageField) const
{
    const QString key = JoinTableField(table, field);
    return IndexWhere(*this, 0, [&](const TStuecklistenFeld& item) {
        return item.key == key && item.isUsageField == isUsageField;
    });
}

int TStuecklistenFelder::IndexOfFieldName(const QString& field, int start) const
{
    return IndexWhere(*this, start,
                      [&](const TStuecklistenFeld& item) { return item.GetFieldName() == field; });
}

int TStuecklistenFelder::IndexOfTableField(const QString& table, const QString& field, int start) const
{
    const QString key = JoinTableField(table, field);
    return IndexWhere(*this, start, [&](const TStuecklistenFeld& item) { return item.key == key; });
}

int TStuecklistenFelder::IndexOfTableFieldLanguage(const QString& table, const QString& field, int start,
                                                   const QString& language) const
{
    const QString key = JoinTableField(table, field);
    return IndexWhere(*this, start, [&](const TStuecklistenFeld& item) {
        return item.key == key && item.language == language;
    });
}

const TStuecklistenFeld* TStuecklistenFelder::FindByKey(const QString& key, bool usageFieldsOnly) const
{
    const int index = IndexOfKey(key, usageFieldsOnly);
    return index < 0 ? nullptr : &GetItem(index);
}

const TStuecklistenFeld* TStuecklistenFelder::FindByValueKey(const QString& key) const
{
    const int index =
        IndexWhere(*this, 0, [&](const TStuecklistenFeld& field) { return field.GetValueKey() == key; });
    return index < 0 ? nullptr : &GetItem(index);
}

const TStuecklistenFeld* TStuecklistenFelder::FindByTableField(const QString& table, const QString& field,
                                                               bool usageFieldsOnly) const
{
    return FindByKey(JoinTableField(table, field), usageFieldsOnly);
}

bool TStuecklistenFelder::HasTable(const QString& table) const
{
    return std::ranges::any_of(*this, [&](const auto& field) { return field.GetTableName() == table; });
}

int TStuecklistenFelder::VisibleCount() const
{
    return int(std::ranges::count(*this, true, &TStuecklistenFeld::isVisible));
}

const TStuecklistenFeld* TStuecklistenFelder::GetVisibleItem(int index) const
{
    for (const TStuecklistenFeld& field : *this)
        if (field.isVisible && index-- == 0)
            return &field;
    return nullptr;
}

const TEbenenDaten* TStuecklistenDescription::FindLevel(const QString& name) const
{
    const auto found = std::find_if(levels.rbegin(), levels.rend(),
                                    [&](const TEbenenDaten& level) { return level.name == name; });
    return found == levels.rend() ? nullptr : &*found;
}

const TEbenenDaten* TStuecklistenDescription::GetStandardLevel() const
{
    if (const TEbenenDaten* standard = FindLevel(standardLevel))
        return standard;
    return levels.empty() ? nullptr : &levels.front();
}

const TEbenenDaten* TStuecklistenDescription::GetLevel(const QString& name) const
{
    const TEbenenDaten* level = FindLevel(name);
    return level ? level : GetStandardLevel();
}
