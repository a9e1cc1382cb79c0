#include "database/records/editable_record.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

const TArvMultiSprache* TArvDatenSatz::TRow::GetTexts(const QString& field) const
{
    return texts.GetItem(values.IndexOfField(field));
}

QString TArvDatenSatz::TRow::GetValue(const QString& field, const QString& language) const
{
    const TArvMultiSprache* found = GetTexts(field);
    return found ? found->GetText(language) : values.GetValue(field);
}

bool TArvDatenSatz::TRow::SameAs(const TRow& other) const
{
    return values.Equals(other.values, {KATALOG::T_STAMP}) && texts.SameAs(other.texts, false);
}

void TArvDatenSatz::Clear()
{
    m_state.current = {};
    m_state.loaded = {};
    m_state.isStored = false;
    m_state.errors.Clear();
}

void TArvDatenSatz::LoadKeyNames(TArvDbs& dbs)
{
    if (GetTableName().isEmpty())
        throw NqException("Tablename Missing");
    SetKeyNames(dbs.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(GetTableName()));
}

void TArvDatenSatz::InitEmpty(TArvDbs& dbs)
{
    Clear();
    LoadKeyNames(dbs);
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    if (const TArvDataBaseTable* table = description->FindTable(GetTableName()))
        for (const TArvDataBaseField& field : table->fields)
            if (field.DataType() != TDataType::Binary)
                SetValueSilently(field.Name(), {});
    Texts().Init(dbs, GetTableName(), GetRecord());
    m_state.loaded = m_state.current;
}

void TArvDatenSatz::InitEmptyForLanguage(TArvDbs& dbs, const QString& language)
{
    InitEmpty(dbs);
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    for (int i = 0; i < GetRecord().FieldCount(); ++i)
        if (const QString field = GetRecord().GetField(i).Name();
            description->IsLanguageField(GetTableName(), field))
            SetStoredValue(field, language);
}

void TArvDatenSatz::AssignFrom(const TArvDatenSatz& other) { m_state = other.m_state; }

void TArvDatenSatz::LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged)
{
    TArvRecord values = row;  // which may be our own
    Clear();
    m_state.current.values = std::move(values);
    Texts().Init(dbs, GetTableName(), GetRecord());
    if (markUnchanged)
        MarkUnchanged();
}

void TArvDatenSatz::LoadKeysAndRecord(TArvDbs& dbs, const TArvRecord& row)
{
    LoadKeyNames(dbs);
    LoadFromRecord(dbs, row, true);
}

void TArvDatenSatz::Load(TArvDbs& dbs, const QStringList& keyValues)
{
    LoadKeyNames(dbs);
    RequireKeys();
    TArvKey key;
    for (const QString& name : m_state.keyNames)
        key.push_back({name, keyValues.value(qsizetype(key.size()))});
    if (const std::optional<TArvRecord> row = dbs.ReadRecord(GetTableName(), key)) {
        LoadFromRecord(dbs, *row, true);
        return;
    }
    InitEmpty(dbs);
    QString error = TranslateText("!!Datensatz nicht gefunden!") + " " + TranslateText("!!Tabelle:") + " " +
                    GetTableName() + " ";
    for (size_t i = 0; i < key.size(); ++i)
        error += " Schluessel" + QString::number(i) + " : " + key[i].value + " ";
    m_state.errors.AddError(error);
}

bool TArvDatenSatz::IsComplete() const
{
    return GetRecord().FieldCount() > 0 && GetRecord().FieldCount() >= m_state.keyNames.size();
}

void TArvDatenSatz::CheckTable(const QString& table) const
{
    if (table != GetTableName())
        throw NqException(TranslateText("!!Ungültige Tabelle"));
}

int TArvDatenSatz::FieldIndex(const QString& field) const
{
    const int index = GetRecord().IndexOfField(field);
    if (index < 0)
        throw NqException(TranslateText("!!Feld nicht vorhanden"));
    return index;
}

void TArvDatenSatz::RequireKeys() const
{
    if (m_state.keyNames.isEmpty())
        throw NqException(TranslateText("!!Keine Primärschlüssel vorhanden"));
}

bool TArvDatenSatz::HasField(const QString& table, const QString& field) const
{
    CheckTable(table);
    return GetRecord().HasField(field);
}

QString TArvDatenSatz::GetValue(const QString& table, const QString& field, const QString& language) const
{
    CheckTable(table);
    FieldIndex(field);
    return m_state.current.GetValue(field, language);
}

const TArvMultiSprache* TArvDatenSatz::GetMultiLanguage(const QString& table, const QString& field) const
{
    CheckTable(table);
    return m_state.current.GetTexts(field);
}

void TArvDatenSatz::SetValue(const QString& table, const QString& field, const QString& value)
{
    CheckTable(table);
    const QString oldValue = std::exchange(m_state.current.values.GetField(FieldIndex(field)).value, value);
    if (m_onKeyChange && IsKeyField(field))
        m_onKeyChange(*this, table, value, oldValue, field);
}

void TArvDatenSatz::SetLanguageValue(const QString& language, const QString& table, const QString& field,
                                     const QString& text)
{
    CheckTable(table);
    const int index = FieldIndex(field);
    const TArvMultiSprache* oldTexts = Texts().GetItem(index);
    if (!oldTexts) {
        SetValue(table, field, text);
        return;
    }
    if (language.isEmpty())
        throw NqException(TranslateText("!! keine Sprache für mehrsprachiges Feld"));
    TArvMultiSprache texts = *oldTexts;
    texts.SetText(language, text);
    Texts().SetItem(index, texts);
    SetValueSilently(field, text);
}

void TArvDatenSatz::SetMultiLanguageValue(const QString& table, const QString& field,
                                          const TArvMultiSprache& texts)
{
    CheckTable(table);
    if (const int index = FieldIndex(field); Texts().GetItem(index))
        Texts().SetItem(index, texts);
}

void TArvDatenSatz::SetValueSilently(const QString& field, const QString& value)
{
    m_state.current.values.SetValue(field, value);
}

void TArvDatenSatz::SetStoredValue(const QString& field, const QString& value)
{
    SetValueSilently(field, value);
    m_state.loaded.values.SetValue(field, value);
}

QStringList TArvDatenSatz::ValuesForColumns(TArvDbs& dbs, const TStuecklistenFelder& columns,
                                            std::initializer_list<const TArvRecord*> rows)
{
    QStringList values;
    for (const TStuecklistenFeld& column : columns) {
        const QString field = column.GetFieldName();
        const auto source =
            std::ranges::find_if(rows, [&](const TArvRecord* row) { return row->HasField(field); });
        QString value = source == rows.end() ? QString() : (*source)->GetValue(field);
        if (column.isMultiLanguage)
            value = dbs.GetText(
                column.key, column.language.isEmpty() ? dbs.GetConfig().GetViewerLanguage() : column.language,
                value);
        values += value;
    }
    return values;
}

QString TArvDatenSatz::GetOriginalValue(const QString& table, const QString& field,
                                        const QString& language) const
{
    return table == GetTableName() ? m_state.loaded.GetValue(field, language) : QString();
}

const TArvMultiSprache* TArvDatenSatz::GetOriginalMultiLanguage(const QString& table, const QString& field,
                                                                QString* loadedValue) const
{
    CheckTable(table);
    if (loadedValue)
        *loadedValue = m_state.loaded.values.GetValue(field);
    return m_state.loaded.GetTexts(field);
}

bool TArvDatenSatz::FieldChanged(const QString& table, const QString& field, const QString& language) const
{
    const TArvMultiSprache* texts = Texts().GetItem(FieldIndex(field));
    if (!texts || !language.isEmpty())
        return GetValue(table, field, language) != GetOriginalValue(table, field, language);
    const TArvMultiSprache* loadedTexts = m_state.loaded.GetTexts(field);
    return !loadedTexts || !texts->IsEqual(*loadedTexts);
}

bool TArvDatenSatz::IsModified() const { return !m_state.current.SameAs(m_state.loaded); }

bool TArvDatenSatz::SameValues(const TArvDatenSatz& other) const
{
    return m_state.current.SameAs(other.m_state.current);
}

void TArvDatenSatz::Revert() { m_state.current = m_state.loaded; }

void TArvDatenSatz::MarkUnchanged()
{
    m_state.loaded = m_state.current;
    m_state.isStored = true;
}

bool TArvDatenSatz::IsKeyField(const QString& field) const
{
    return m_state.keyNames.contains(field, Qt::CaseInsensitive);
}

QStringList TArvDatenSatz::GetKeyValues() const
{
    QStringList values;
    for (const TArvKeyField& field : GetKey())
        values += field.value;
    return values;
}

TArvKey TArvDatenSatz::GetLoadedKey() const
{
    TArvKey key;
    for (const QString& name : m_state.keyNames)
        key.push_back({name, m_state.loaded.values.GetValue(name)});
    return key;
}

TArvKey TArvDatenSatz::GetStoredKey() const { return IsStored() ? GetLoadedKey() : GetKey(); }

TArvKey TArvDatenSatz::AsKeyOf(const QStringList& names, TArvKey key)
{
    key.resize(size_t(names.size()));
    for (size_t i = 0; i < key.size(); ++i)
        key[i].name = names[qsizetype(i)];
    return key;
}

bool TArvDatenSatz::KeyChanged() const
{
    return !GetRecord().SameValues(m_state.loaded.values, m_state.keyNames);
}

bool TArvDatenSatz::AcceptsKeyValue(const QString& field, const QString& value) const
{
    return IsKeyField(field) &&
           (WideUpperCase(field) != m_state.keyNames.first() || !TrimWide(value).isEmpty());
}

bool TArvDatenSatz::IsValidLanguage(const QString& language) const
{
    return TArvConfig::GetSelectableLanguages().contains(language, Qt::CaseInsensitive);
}

bool TArvDatenSatz::IsLanguageKeyName(const QString& field)
{
    static const QStringList names = {KAPITEL::K_SPRACH,  KAPITEL::K_DSPRACH,  KAPITEL::K_VSPRACH,
                                      DOKULINK::D_SPRACH, DOKULINK::D_DSPRACH, DOKULINK::D_VSPRACH,
                                      POOL::P_SPRACH};
    return names.contains(field);
}
