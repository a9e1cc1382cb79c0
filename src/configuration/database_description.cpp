#include "configuration/database_description.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

TArvDataBaseField::TArvDataBaseField(const QString& name, int length, TDataType type, int fieldFlags,
                                     TLengthClass fieldLengthClass, bool isMultiLanguageField)
    : flags(fieldFlags),
      lengthClass(fieldLengthClass),
      isMultiLanguage(isMultiLanguageField),
      typeConfig(DefaultTypeConfig(type)),
      m_name(WideUpperCase(name)),
      m_length(length),
      m_dataType(type)
{}

void TArvDataBaseField::SetLength(int length)
{
    m_length = length;
    if (auto* price = std::get_if<TPriceTypeConfig>(&typeConfig))
        price->pricePreDecCount = length - price->priceDecCount - 1;
}

void TArvDataBaseField::SetDataType(TDataType type)
{
    if (type == m_dataType)
        return;
    m_dataType = type;
    typeConfig = DefaultTypeConfig(type);
}

bool TArvDataBaseField::SameDefinition(const TArvDataBaseField& other) const
{
    return m_name == other.m_name && m_length == other.m_length && flags == other.flags &&
           m_dataType == other.m_dataType && lengthClass == other.lengthClass &&
           isMultiLanguage == other.isMultiLanguage;
}

TArvDataBaseTable::TArvDataBaseTable(const QString& name, const QString& tableCaption, bool isBuiltInTable)
    : caption(tableCaption),
      isBuiltIn(isBuiltInTable),
      m_name(name)
{}

QString TArvDataBaseTable::GetCaption(const QString& languageCode) const
{
    return caption.isEmpty() ? m_name : TranslateText(caption, languageCode);
}

const TArvDataBaseIndex& TArvDataBaseTable::GetIndex(int position) const
{
    const int builtInCount = int(builtInIndexes.size());
    return position < builtInCount ? builtInIndexes.at(size_t(position))
                                   : userIndexes.at(size_t(position - builtInCount));
}

const TArvDataBaseIndex* TArvDataBaseTable::GetPrimaryIndex() const
{
    for (const auto* indexes : {&builtInIndexes, &userIndexes})
        for (const TArvDataBaseIndex& index : *indexes)
            if (index.isUnique)
                return &index;
    return nullptr;
}

QStringList TArvDataBaseTable::GetPrimaryKeyFields() const
{
    const TArvDataBaseIndex* primary = GetPrimaryIndex();
    return primary ? primary->fields : QStringList();
}

bool TArvDataBaseTable::SameIndexes(const TArvDataBaseTable& other) const
{
    const auto same = [](const TArvDataBaseIndex& a, const TArvDataBaseIndex& b) { return a.SameFields(b); };
    return std::ranges::equal(builtInIndexes, other.builtInIndexes, same) &&
           std::ranges::equal(userIndexes, other.userIndexes, same);
}

bool TArvDataBaseTable::SameStructure(const TArvDataBaseTable& other) const
{
    const auto same = [](const TArvDataBaseField& a, const TArvDataBaseField& b) {
        return a.SameDefinition(b);
    };
    return std::ranges::equal(fields, other.fields, same) && SameIndexes(other);
}

const TArvDataBaseField* TArvDataBaseDescription::FindField(const QString& table, const QString& field) const
{
    const TArvDataBaseTable* owner = FindTable(table);
    if (!owner)
        return nullptr;
    const TArvDataBaseField* found = owner->FindField(field);
    return found ? found : owner->FindField(WideUpperCase(field));
}

const TArvDataBaseField* TArvDataBaseDescription::FindFieldByKey(const QString& key) const
{
    const TTableField names = SplitTableField(key);
    return FindField(names.table, names.field);
}

TPriceTypeConfig TArvDataBaseDescription::GetPriceSettings(const QString& key) const
{
    const TArvDataBaseField* field = FindFieldByKey(key);
    const auto* settings = field ? std::get_if<TPriceTypeConfig>(&field->typeConfig) : nullptr;
    return settings ? *settings : TPriceTypeConfig();
}

QStringList TArvDataBaseDescription::GetPrimaryKeyFields(const QString& table) const
{
    const TArvDataBaseTable* found = FindTable(table);
    return found ? found->GetPrimaryKeyFields() : QStringList();
}

bool TArvDataBaseDescription::IsMultiLanguageField(const QString& table, const QString& field) const
{
    const TArvDataBaseField* found = FindField(table, field);
    return found && found->isMultiLanguage;
}

bool TArvDataBaseDescription::IsEnumField(const QString& table, const QString& field) const
{
    const TArvDataBaseField* found = FindField(table, field);
    return found && found->DataType() == TDataType::Enumeration;
}

bool TArvDataBaseDescription::IsLanguageField(const QString& table, const QString& field) const
{
    static const QStringList names = {DOKU::D_SPRACH,    DOKULINK::D_DSPRACH, DOKULINK::D_VSPRACH,
                                      KAPITEL::K_SPRACH, KAPITEL::K_DSPRACH,  KAPITEL::K_VSPRACH};
    return FindField(table, field) && names.contains(field);
}

bool TArvDataBaseDescription::HasBinaryField(const QString& table) const
{
    const TArvDataBaseTable* found = FindTable(table);
    return found && std::ranges::any_of(found->fields, [](const TArvDataBaseField& field) {
               return field.DataType() == TDataType::Binary;
           });
}

TArvDataBaseTable& TArvDataBaseDescription::ExistingTable(const QString& name)
{
    if (TArvDataBaseTable* table = tables.Find(name))
        return *table;
    throw std::logic_error("Table muß erstellt werden, noch nicht da");
}

void TArvDataBaseDescription::AddField(const QString& table, const TArvDataBaseField& field)
{
    ExistingTable(table).fields.Add(field);
}

void TArvDataBaseDescription::AddIndex(const QString& table, const TArvDataBaseIndex& index)
{
    ExistingTable(table).builtInIndexes.push_back(index);
}

int TArvDataBaseDescription::GetKindLength(TLengthClass lengthClass) const
{
    const int length = m_kindLengths.at(size_t(lengthClass));
    if (length > 0)
        return length;
    int longest = 0;
    for (const TArvDataBaseTable& table : tables)
        for (const TArvDataBaseField& field : table.fields)
            if (field.lengthClass == lengthClass && !field.isMultiLanguage &&
                !(field.flags & TArvDataBaseField::FixedLength))
                longest = std::max(longest, field.Length());
    return longest > 0 ? longest : 10;
}

void TArvDataBaseDescription::SetKindLength(TLengthClass lengthClass, int length)
{
    m_kindLengths.at(size_t(lengthClass)) = length;
    if (lengthClass != TLengthClass::Own)
        ApplyKindLength(lengthClass, length);
}

void TArvDataBaseDescription::ApplyKindLength(TLengthClass lengthClass, int length)
{
    for (TArvDataBaseTable& table : tables)
        for (TArvDataBaseField& field : table.fields)
            if (field.lengthClass == lengthClass && !field.isMultiLanguage)
                field.SetLength(length);
}

int TArvDataBaseDescription::GetTextLength() const
{
    const TArvDataBaseField* text = FindField(SPRACHE, SPRACHE::S_BENENN);
    return text ? text->Length() : GetKindLength(TLengthClass::LongText);
}

int TArvDataBaseDescription::GetTextNumberLength() const
{
    const TArvDataBaseField* number = FindField(SPRACHE, SPRACHE::S_TEXTNR);
    return number ? number->Length() : GetKindLength(TLengthClass::KeyText);
}

void TArvDataBaseDescription::Normalize()
{
    const int textNumberLength = GetTextNumberLength();
    for (TArvDataBaseTable& table : tables) {
        for (TArvDataBaseField& field : table.fields) {
            if (field.IsBoolean()) {
                field.lengthClass = TLengthClass::Flag;
                field.SetLength(1);
            }
            if (field.isMultiLanguage)
                field.SetLength(textNumberLength);
        }
    }
    // The lines of orders hold part numbers in columns of long text.
    if (const int number = GetKindLength(TLengthClass::KeyText);
        GetKindLength(TLengthClass::LongText) < number)
        SetKindLength(TLengthClass::LongText, number);
    for (int i = int(TLengthClass::Own) + 1; i < lengthClassCount; ++i)
        ApplyKindLength(TLengthClass(i), GetKindLength(TLengthClass(i)));
}

QString GetForbiddenInputChars(const QString& table, const QString& field)
{
    return table == ENUM && field == ENUM::E_TOKEN ? QString(";,") : QString();
}
