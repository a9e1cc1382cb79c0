/*
 * Sends each request for a value to the record that holds the table in question. The record's own
 * table is handled by the base class, and any other is looked up through FindRecordOf, which a
 * derived class supplies. Reads, writes and comparisons take the same way, so a value that was set
 * is found again in the same record.
 */
#include "database/records/multi_table_record.h"

bool TArvDatensatzMultTables::HasField(const QString& table, const QString& field) const
{
    // The own table is settled first, since FindRecordOf is not meant to be asked for it. The base
    // class is named in the call because a plain call would land here again without end.
    if (table == GetTableName())
        return TArvDatenSatz::HasField(table, field);
    const TArvDatenSatz* record = FindRecordOf(table);
    return record && record->HasField(table, field);
}

QString TArvDatensatzMultTables::GetValue(const QString& table, const QString& field,
                                          const QString& language) const
{
    if (table == GetTableName())
        return TArvDatenSatz::GetValue(table, field, language);
    const TArvDatenSatz* record = FindRecordOf(table);
    // The call is virtual, so a record found here that has further tables of its own can pass the
    // request on.
    return record ? record->GetValue(table, field, language) : QString();
}

const TArvMultiSprache* TArvDatensatzMultTables::GetMultiLanguage(const QString& table,
                                                                  const QString& field) const
{
    if (table == GetTableName())
        return TArvDatenSatz::GetMultiLanguage(table, field);
    const TArvDatenSatz* record = FindRecordOf(table);
    // Null also stands for a table that no record has, so callers must test the pointer.
    return record ? record->GetMultiLanguage(table, field) : nullptr;
}

void TArvDatensatzMultTables::SetValue(const QString& table, const QString& field, const QString& value)
{
    // FindRecordToChange gives the very object that FindRecordOf returns, without its const. A
    // derived class must therefore return a record that may really be changed, not a constant or a
    // temporary copy.
    if (table == GetTableName())
        TArvDatenSatz::SetValue(table, field, value);
    else if (TArvDatenSatz* record = FindRecordToChange(table))
        record->SetValue(table, field, value);
}

void TArvDatensatzMultTables::SetLanguageValue(const QString& language, const QString& table,
                                               const QString& field, const QString& text)
{
    if (table == GetTableName())
        TArvDatenSatz::SetLanguageValue(language, table, field, text);
    else if (TArvDatenSatz* record = FindRecordToChange(table))
        record->SetLanguageValue(language, table, field, text);
}

void TArvDatensatzMultTables::SetMultiLanguageValue(const QString& table, const QString& field,
                                                    const TArvMultiSprache& texts)
{
    if (table == GetTableName())
        TArvDatenSatz::SetMultiLanguageValue(table, field, texts);
    else if (TArvDatenSatz* record = FindRecordToChange(table))
        record->SetMultiLanguageValue(table, field, texts);
}

QString TArvDatensatzMultTables::GetOriginalValue(const QString& table, const QString& field,
                                                  const QString& language) const
{
    if (table == GetTableName())
        return TArvDatenSatz::GetOriginalValue(table, field, language);
    const TArvDatenSatz* record = FindRecordOf(table);
    return record ? record->GetOriginalValue(table, field, language) : QString();
}

const TArvMultiSprache* TArvDatensatzMultTables::GetOriginalMultiLanguage(const QString& table,
                                                                          const QString& field,
                                                                          QString* loadedValue) const
{
    if (table == GetTableName())
        return TArvDatenSatz::GetOriginalMultiLanguage(table, field, loadedValue);
    // Emptied before the lookup, so that a caller who reuses the variable does not find an older
    // value in it when no record has the table.
    if (loadedValue)
        loadedValue->clear();
    const TArvDatenSatz* record = FindRecordOf(table);
    return record ? record->GetOriginalMultiLanguage(table, field, loadedValue) : nullptr;
}

bool TArvDatensatzMultTables::FieldChanged(const QString& table, const QString& field,
                                           const QString& language) const
{
    if (table == GetTableName())
        return TArvDatenSatz::FieldChanged(table, field, language);
    const TArvDatenSatz* record = FindRecordOf(table);
    // A table without a record counts as unchanged.
    return record && record->FieldChanged(table, field, language);
}
