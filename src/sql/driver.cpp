/*
 * Contains what database drivers share: remembered column information, simple versions of bulk
 * operations, and checks of records and table definitions. GetFieldInfo and TableExists rely on
 * GetColumns, which loads the columns of a table when they are first needed and keeps them in
 * m_columns. LoadColumns corrects the types reported by the database with the help of the
 * description.
 */
#include "sql/driver.h"

#include "configuration/built_in_tables.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <algorithm>

namespace {

// The position of a name is the numeric value of its type, and both conversions depend on it. A
// new name has to be put in the same place as in the enumeration.
const QStringList storageNames = {"pstString", "pstUTF8String", "pstWideString"};

// Databases know nothing of these types, which are stored as texts.
bool IsStoredAs(const TFieldInfo& column, TDataType type)
{
    return (type == TDataType::Boolean && column.kind == TDataType::Text && column.length == 1) ||
           (type == TDataType::Pictures && column.kind == TDataType::LongText);
}

bool HasFixedLength(const TArvDataBaseField& field)
{
    return field.DataType() != TDataType::LongText && field.DataType() != TDataType::Binary;
}

}  // namespace

QString NqPersistStringTypeToString(TNqPersistStringType type) { return storageNames.at(int(type)); }

TNqPersistStringType StringToNqPersistStringType(const QString& name)
{
    // An empty name counts as the first type, while an unknown one raises an exception.
    const qsizetype index = name.isEmpty() ? 0 : storageNames.indexOf(name);
    if (index < 0)
        throw NqException("StringToNqPersistStringType: unknown Type");
    return TNqPersistStringType(index);
}

std::optional<TFieldInfo> TArvDbsDataBase::GetFieldInfo(const QString& table, const QString& field) const
{
    const std::vector<TFieldInfo>& columns = GetColumns(table);
    // Only the name searched for is put in upper case, so the loaded column names have to be in
    // upper case already.
    const auto column = std::ranges::find(columns, field.toUpper(), &TFieldInfo::name);
    return column == columns.end() ? std::nullopt : std::optional(*column);
}

bool TArvDbsDataBase::TableExists(const QString& table) const
{
    // Refreshing first makes the answer depend on the database and not on what was remembered.
    RefreshColumns(table);
    return !GetColumns(table).empty();
}

// Returns a reference into m_columns, so it should not be kept across a refresh of the same table;
// GetFieldInfo returns a copy. An empty list stands for a missing table and is checked again at
// each call, while a filled one is returned without asking the database.
const std::vector<TFieldInfo>& TArvDbsDataBase::GetColumns(const QString& table) const
{
    if (const auto known = m_columns.find(table); known != m_columns.end() && !known->second.empty())
        return known->second;
    RefreshColumns(table);  // one that was missing may have come since
    const auto known = m_columns.find(table);
    return known != m_columns.end() ? known->second : m_columns[table] = LoadColumns(table);
}

std::vector<TFieldInfo> TArvDbsDataBase::LoadColumns(const QString& table) const
{
    std::vector<TFieldInfo> columns = LoadFieldInfo(table);
    const auto description = Config().GetDataBaseDescription();
    for (TFieldInfo& column : columns) {
        const TArvDataBaseField* field = description->FindField(table, column.name);
        // A text column of length 1 becomes a Boolean only if the description says so.
        // TruncateToFieldLength relies on the corrected type to leave pictures uncut.
        if (field && IsStoredAs(column, field->DataType())) {
            column.kind = field->DataType();
            column.length = field->Length();
        }
    }
    return columns;
}

bool HasNothingNew(const TArvRecord& stored, const TArvRecord& record)
{
    // A new stamp is no news in itself, but a changed deletion mark is.
    if (record.HasField(KATALOG::T_STAMP) && record.IsDeleted() != stored.IsDeleted())
        return false;
    for (int i = 0; i < record.FieldCount(); ++i) {
        const TArvField& field = record.GetField(i);
        // The stamp and fields that the stored row lacks give a null pointer here and do not count
        // as differences.
        const TArvField* before =
            field.Name() == KATALOG::T_STAMP ? nullptr : stored.FieldByName(field.Name());
        if (before && before->value != field.value)
            return false;
    }
    return true;
}

// Returns the same key, so the check can stand right where the key is used.
const TArvKey& CheckKey(const TArvKey& key)
{
    if (key.empty())
        throw NqException(TranslateText("!!Keine Primärschlüssel vorhanden"));
    return key;
}

// Inserts row by row. If the third row fails, two are already written, and undoing them is left to
// the caller's transaction.
void TArvDbsDataBase::InsertRecords(const QString& table, const TArvRecords& records)
{
    for (const TArvRecord& record : records)
        InsertRecord(table, record);
}

// Reads the blobs in full and shortens them afterwards. For a blob of 5000 bytes and length 100
// the entry contains the first 100 bytes and the full size 5000.
QHash<QString, TBlobStart> TArvDbsDataBase::ReadBlobStarts(const QString& table, const TArvKey& key,
                                                           const QString& nameField, const QString& field,
                                                           int length)
{
    QHash<QString, TBlobStart> starts;
    for (const auto& [name, data] : ReadBlobs(table, key, nameField, field).asKeyValueRange())
        starts.insert(name, {data.left(length), data.size()});
    return starts;
}

QStringList CheckRowLength(const TArvDataBaseTable& table, int limit, TNqPersistStringType type)
{
    int length = 0;
    for (const TArvDataBaseField& field : table.fields)
        if (HasFixedLength(field))
            length += field.Length();
    // The limit is in bytes, and wide strings take two for each character. Fields of 3000 and 2000
    // characters make 10000, which exceeds a limit of 8000, although 5000 would not.
    if (type == TNqPersistStringType::pstWideString)
        length *= 2;
    if (length <= limit)
        return {};
    const QString text = TranslateText("!!Summe variable Feldlängen, übersteigt %d Bytes (%d)");
    return {table.Name() + ": " + WideFormat(text, {limit, length})};
}

// Tests each field by itself and gives one warning for each that is too long. A length equal to
// the limit is allowed.
QStringList CheckFieldLengths(const TArvConfig& config, const TArvDataBaseTable& table, int limit)
{
    const QString text = TranslateText("!!Definierte Feldlänge %d übersteigt maximal zulässige Länge %d");
    QStringList warnings;
    for (const TArvDataBaseField& field : table.fields)
        if (HasFixedLength(field) && field.Length() > limit)
            warnings += table.GetCaption() + "." + config.GetFieldCaption(table.Name(), field.Name()) + ": " +
                        WideFormat(text, {field.Length(), limit});
    return warnings;
}
