/*
 * Writes one editable record to its table and keeps the copy in memory in step with the row. Plain
 * fields are written first and multi-language texts after them, inside one transaction, and the
 * record is marked as saved only once that has been committed. Updates look for the row under the
 * loaded key, so an edited key can replace it. Save builds on the update and turns a vanished row
 * into a message, while WriteAsOne lets derived records join several writes and take back their
 * state on failure.
 */
#include "database/catalogue_database.h"
#include "database/records/editable_record.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/translation.h"

bool TArvDatenSatz::ExistsInDataBase(TArvDbs& dbs) const
{
    return dbs.RecordExists(GetTableName(), GetKey());
}

void TArvDatenSatz::CheckLanguageKeys()
{
    for (const TArvKeyField& field : GetKey()) {
        if (IsLanguageKeyName(field.name) && !IsValidLanguage(field.value)) {
            const QString error = TranslateText("!!Ungültiges Sprachkürzel");
            // The entry in the error list keeps the field and its value, which the exception does
            // not carry.
            m_state.errors.AddErrorWithContext(error, {field.name}, {field.value});
            throw NqException(error);
        }
    }
}

// Texts and blobs are written on their own.
TArvRecord TArvDatenSatz::PlainValues(const TArvDbs& dbs) const
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    TArvRecord row;
    for (int i = 0; i < GetRecord().FieldCount(); ++i) {
        const TArvField& field = GetRecord().GetField(i);
        const TArvDataBaseField* described = description->FindField(GetTableName(), field.Name());
        // A field that the description does not know counts as plain and is written with the row.
        if (!described || (!described->isMultiLanguage && described->DataType() != TDataType::Binary))
            row.SetValue(field.Name(), field.value);
    }
    return row;
}

// Gives the numbers that the texts have now.
TArvRecord TArvDatenSatz::WriteTexts(TArvDbs& dbs, bool withEmptyOnes, QStringList* warnings) const
{
    TArvRecord numbers;
    for (int i = 0; i < GetRecord().FieldCount(); ++i) {
        const TArvMultiSprache* texts = Texts().GetItem(i);
        if (!texts)
            continue;
        TArvMultiSprache filled;
        filled.MergeNonEmptyFrom(*texts);
        const QString& field = GetRecord().GetField(i).Name();
        // An update passes the empty languages along, because a filtered copy could not tell that
        // a text was cleared. An insert has no earlier text to clear.
        dbs.WriteMultiLanguageField(GetTableName(), GetKey(), field, withEmptyOnes ? *texts : filled,
                                    warnings);
        // Without a row the field stays out of the result, and MarkSaved then leaves its value as
        // it is.
        if (const TArvDbsQuery row = dbs.OpenStoredRows(GetTableName(), GetKey()); !row.Eof())
            numbers.SetValue(field, row.ReadQueryRecord().GetValue(field));
    }
    return numbers;
}

void TArvDatenSatz::MarkSaved(const TArvRecord& textNumbers)
{
    for (int i = 0; i < textNumbers.FieldCount(); ++i)
        SetValueSilently(textNumbers.GetField(i).Name(), textNumbers.GetField(i).value);
    MarkUnchanged();
}

void TArvDatenSatz::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    RequireKeys();
    CheckLanguageKeys();
    dbs.RefuseRowsOfUpdate(GetTableName(), GetKey());
    TArvTransaction transaction(dbs, {GetTableName()});
    dbs.InsertRecord(GetTableName(), PlainValues(dbs), warnings);
    const TArvRecord textNumbers = WriteTexts(dbs, false, warnings);
    transaction.Commit();
    MarkSaved(textNumbers);
}

void TArvDatenSatz::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings)
{
    RequireKeys();
    dbs.RefuseRowsOfUpdate(GetTableName(), GetLoadedKey());
    TArvTransaction transaction(dbs, {GetTableName()});
    if (!dbs.RecordExists(GetTableName(), GetLoadedKey()))
        throw NqException(TranslateText("!!Datensatz nicht gefunden!"));
    const TArvRecord textNumbers = UpdateStoredRow(dbs, {}, warnings);
    transaction.Commit();
    MarkSaved(textNumbers);
}

TArvRecord TArvDatenSatz::UpdateStoredRow(TArvDbs& dbs, const TArvRecord& blobs, QStringList* warnings)
{
    // Tested only for a changed key, since an unchanged one would find the record's own row.
    if (KeyChanged() && dbs.RecordExists(GetTableName(), GetKey()))
        throw NqException(TranslateText("!!Schlüssel ist in Datenbank bereits vorhanden"));
    TArvRecord row = PlainValues(dbs);
    // PlainValues has left out the binary fields, so the caller's blobs are added here.
    for (int i = 0; i < blobs.FieldCount(); ++i)
        row.SetValue(blobs.GetField(i).Name(), blobs.GetField(i).value);
    if (blobs.FieldCount() > 0)
        dbs.UpdateRecordWithBlobs(GetTableName(), GetLoadedKey(), row, warnings);
    else
        dbs.UpdateRecord(GetTableName(), GetLoadedKey(), row, warnings);
    // Comes after the update, because WriteTexts looks for the row under the current key, which
    // may be new.
    TArvRecord textNumbers = WriteTexts(dbs, true, warnings);
    if (KeyChanged())
        KeyChangedHook(dbs);
    return textNumbers;
}

void TArvDatenSatz::DeleteFromDataBase(TArvDbs& dbs)
{
    RequireKeys();
    dbs.RefuseRowsOfUpdate(GetTableName(), GetStoredKey());
    // The record keeps its texts, and may be inserted again.
    m_state.current.texts.Read();
    m_state.loaded.texts.Read();
    TArvTransaction transaction(dbs, {GetTableName()});
    BeforeDeleteHook(dbs);
    dbs.DeleteRecordWithTexts(GetTableName(), GetStoredKey());
    transaction.Commit();
}

bool TArvDatenSatz::Save(TArvDbs& dbs)
{
    RequireKeys();
    const TArvKey key = GetStoredKey();
    try {
        UpdateInDataBase(dbs);
        return true;
    } catch (const TUnansweredCommit&) {
        // A commit without an answer must not reach the lookup below, which could report the row
        // as deleted.
        throw;
    } catch (const NqException&) {
        // A row that is still there means the update failed for another reason, which the caller
        // has to hear.
        if (dbs.RecordExists(GetTableName(), key))
            throw;
    }
    TUserPrompts::Current().Tell(TranslateText("!!Datensatz wurde in der Zwischenzeit gelöscht.") + "\n" +
                                     TranslateText("!!Speichern nicht möglich!"),
                                 TPromptKind::Error);
    dbs.NotifyChange(TChange::AfterDelete, GetTableName(), GetRecord(), key);
    return false;
}

void TArvDatenSatz::CarryKeyInto(TArvDbs& dbs, const QString& table, const QStringList& fields) const
{
    dbs.RefuseRowsOfUpdate(table, AsKeyOf(fields, GetStoredKey()));
    TArvRecord change;
    // If the key goes from 4711/A to 4712/A, what the other table holds under 4711/A is given
    // 4712/A.
    for (const TArvKeyField& field : AsKeyOf(fields, GetKey()))
        change.SetValue(field.name, field.value);
    dbs.UpdateRecord(table, AsKeyOf(fields, GetStoredKey()), change);
}

void TArvDatenSatz::WriteAsOne(TArvDbs& dbs, TArvDatenSatz&& spare, const std::function<void()>& write)
{
    // The spare has to be of the caller's own kind, or AssignFrom would not keep the parts that a
    // derived record adds.
    spare.AssignFrom(*this);
    try {
        TArvTransaction transaction(dbs, {GetTableName()});
        write();
        transaction.Commit();
    } catch (...) {
        // An inner write may already have marked the record as saved when a later one fails, so
        // the whole state is put back. The errors are handed to the spare first, or AssignFrom
        // would wipe out what explains the failure.
        spare.m_state.errors = m_state.errors;
        AssignFrom(spare);
        throw;
    }
}
