/*
 * Carries rows, keys and blobs between callers and the database engine. Values to be stored are
 * normalized, cut to the length of their column and stamped, and the keys and conditions that look
 * for them are cut alike. Row writers such as InsertRecord notify the handler, drop the remembered
 * rows through BeginWriting, hand the prepared record to the engine and notify again. Queries come
 * back through WithRowFilter, which can make them skip rows. CopyTableFrom builds on the same
 * methods, with notifications and new stamps switched off.
 */
#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/block_reader.h"
#include "sql/connection.h"

#include <QScopedValueRollback>
#include <algorithm>

static const QString valueIsCut = "!!Das Feld %s.%s kann nur Werte mit maximal %d Zeichen aufnehmen, der "
                                  "einzufügende Wert (\"%s\") wird abgeschnitten";

// Booleans and prices in one form, whatever they were typed like. A text that is no price stays as it is.
static QString NormalizeValue(TDataType type, const QString& value, const TArvConfig& config)
{
    if (type == TDataType::Boolean)
        return BoolToText(TextToBool(value));
    if (type == TDataType::Price)
        return NormalizeStoredPrice(value, config).value_or(value);
    return value;
}

// A negative size stands for a missing file, and an empty result means that there is nothing to
// report. The text is not yet translated: LoadBlobFromFile does that and adds the file name.
static QString BlobFileWarning(qint64 size, qint64 maximum)
{
    if (size < 0)
        return "!!Datei wurde nicht gefunden:";
    if (size > maximum)
        return "!!Datei ist zu lang:";
    return size == 0 ? QString("!!Datei hat die Länge 0:") : QString();
}

// Lengths count UTF-16 units, so the result can be one unit shorter than asked. With length 4 and
// a surrogate pair at the indexes 3 and 4, only the first 3 units are kept.
static QString CutText(const QString& text, qsizetype length, bool keepStart)
{
    if (text.size() <= length)
        return text;
    // Half of a character of two units is none.
    if (keepStart)
        return text.left(length - (length > 0 && text[length - 1].isHighSurrogate() ? 1 : 0));
    // The kept part starts at size - length. For 5 units and length 4 that is index 1; if a low
    // surrogate stands there, its other half is lost at index 0, and 3 units are kept.
    return text.right(length - (length > 0 && text[text.size() - length].isLowSurrogate() ? 1 : 0));
}

// The limit applies to the length that the engine reports for the stored text, not to the number
// of characters. Texts for unknown fields, fields without a length, binary fields and pictures
// come back whole.
QString TArvDbsNat::TruncateToFieldLength(const QString& text, const QString& table, const QString& field,
                                          bool keepStart)
{
    if (text.isEmpty())
        return text;
    const std::optional<TFieldInfo> info = GetFieldInfo(table, field);
    const bool hasLength =
        info && info->length > 0 && info->kind != TDataType::Binary && info->kind != TDataType::Pictures;
    if (!hasLength)
        return text;
    // A character may take the room of several.
    for (qsizetype length = info->length;; --length) {
        // Each round cuts the original text anew. If an engine counts two for an umlaut, "äöüx" in
        // a field of length 4 is tried with 4 characters (7), 3 (6) and 2 (4), and "äö" is
        // returned.
        const QString cut = CutText(text, length, keepStart);
        // Length 0 ends the loop whatever the engine reports, so the length never becomes
        // negative.
        if (length == 0 || GetDataBase().GetStoredLength(*info, cut) <= info->length)
            return cut;
    }
}

// While somebody types, a failing database lookup must not get in the way, so the text then stays
// as it is. ToStoredRecord cuts it again when it is stored.
QString TArvDbsNat::CutWhileTyping(const QString& text, const QString& table, const QString& field)
{
    try {
        return TruncateToFieldLength(text, table, field);
    } catch (const NqException&) {
        return text;
    }
}

// A field without a known length fits any text, since nothing is cut then. Unlike in
// CutWhileTyping, a failing lookup reaches the caller as an exception.
bool TArvDbsNat::FitsFieldLength(const QString& text, const QString& table, const QString& field)
{
    return TruncateToFieldLength(text, table, field) == text;
}

QString TArvDbsNat::CutValue(const QString& table, const TArvField& field, QStringList* warnings)
{
    const QString cut = TruncateToFieldLength(field.value, table, field.Name());
    // The field info can be used without a test here: a value only changes if
    // TruncateToFieldLength found a length for the field.
    if (warnings && cut != field.value)
        *warnings +=
            WideFormat(TranslateText(valueIsCut),
                       {table, field.Name(), GetFieldInfo(table, field.Name())->length, field.value});
    return cut;
}

// Rows are found by the values that were stored, and those were cut.
TArvKey TArvDbsNat::CutKey(const QString& table, TArvKey key)
{
    // The key is a copy, so the caller keeps the full values. A value of 12 characters in a column
    // of 10 was stored with 10 and is only found with these 10.
    for (TArvKeyField& field : key)
        field.value = TruncateToFieldLength(field.value, table, field.name);
    return key;
}

// Walks through nested conditions and shortens in place those operands that are compared with a
// whole stored value.
void TArvDbsNat::CutValues(TSqlCondition& condition, const TSqlSelect& select)
{
    for (TSqlConditionItem& item : condition.items) {
        auto* simple = std::get_if<TSqlSimpleCondition>(&item.condition);
        if (!simple) {
            CutValues(std::get<TSqlCondition>(item.condition), select);
            continue;
        }
        // Only "=" and "<>" compare with the whole value. A pattern such as "%abc%" for a column
        // of length 3 would lose a wildcard if it were cut, and would then match other rows.
        auto* value = std::get_if<QString>(&simple->operand);
        // Quotes are not part of the value.
        if (!value || value->startsWith(u'\'') || (simple->comparison != "=" && simple->comparison != "<>"))
            continue;
        // A condition names its table by the alias of a join, but field lengths are known by table
        // name. A name that is no alias is taken as the table itself.
        const auto join = std::ranges::find(select.joins, simple->column.table, &TSqlJoin::alias);
        const QString& table = join == select.joins.end() ? simple->column.table : join->table;
        *value = TruncateToFieldLength(*value, table, simple->column.field);
    }
}

// Goes before a write to the table and returns the engine, so that the write can be chained to it.
TArvDbsDataBase& TArvDbsNat::BeginWriting(const QString& table)
{
    // ReadRecord and ReadRecords answer from this memory, and a row left in it would still show
    // the values from before the write.
    m_rowMemory.Forget();
    GetDataBase().BeginWriting(table);
    return GetDataBase();
}

// To write a part of the key takes a database several times as long, even if it stays the same.
static TArvRecord ChangesOf(const TArvRecord& stored, const TArvRecord& record)
{
    TArvRecord changes;
    for (int i = 0; i < record.FieldCount(); ++i) {
        const TArvField& field = record.GetField(i);
        // A field that the stored row lacks counts as changed. From stored A=1, B=2 and new A=1,
        // B=3, C=4 only B=3 and C=4 are left to write.
        const TArvField* before = stored.FieldByName(field.Name());
        if (!before || before->value != field.value)
            changes.SetValue(field.Name(), field.value);
    }
    return changes;
}

// Works on a copy, so the caller's record keeps its values. The stamp is set after the loop and is
// therefore neither normalized nor cut; in ImportMode the record keeps the stamp it came with.
TArvRecord TArvDbsNat::ToStoredRecord(const QString& table, TArvRecord record, QStringList* warnings)
{
    const int dataVersion = m_config.GetDataVersion();
    const auto description = m_config.GetDataBaseDescription();
    for (int i = 0; i < record.FieldCount(); ++i) {
        TArvField& field = record.GetField(i);
        const TArvDataBaseField* described = description->FindField(table, field.Name());
        // Normalizing has to come before cutting, because a shortened text might no longer be read
        // as the same price. Fields missing from the description are only cut.
        if (described && dataVersion >= firstWith::TypedValues)
            field.value = NormalizeValue(described->DataType(), field.value, m_config);
        field.value = CutValue(table, field, warnings);
    }
    // The tables of other kinds of databases have it in all versions.
    if (!ImportMode &&
        (dataVersion >= firstWith::ChangeStamps || description->FindField(table, KATALOG::T_STAMP)))
        record.SetValue(KATALOG::T_STAMP, HexStampNow());
    return record;
}

TArvRecords TArvDbsNat::ToStoredRecords(const QString& table, const TArvRecords& records,
                                        QStringList* warnings)
{
    TArvRecords stored;
    for (const TArvRecord& record : records)
        stored.Add(ToStoredRecord(table, record, warnings));
    return stored;
}

TArvDbsQuery TArvDbsNat::WithRowFilter(TArvDbsQuery query) const
{
    if (MaySkipRows())
        query.SetSkipRow(OnSkipRow);
    return query;
}

TArvDbsQuery TArvDbsNat::OpenTable(const QString& table, const QStringList& order, int maxRows)
{
    return WithRowFilter(GetDataBase().OpenTable(table, order, maxRows));
}

TArvDbsQuery TArvDbsNat::OpenQuery(const QString& table, const TArvKey& key, const QStringList& order)
{
    return WithRowFilter(GetDataBase().OpenQuery(table, CutKey(table, key), order));
}

// Leaves out the row filter, so that rows which other queries skip are found too. IsHeldByUpdate
// depends on that.
TArvDbsQuery TArvDbsNat::OpenStoredRows(const QString& table, const TArvKey& key)
{
    return GetDataBase().OpenQuery(table, CutKey(table, key), {});
}

TArvDbsQuery TArvDbsNat::OpenQueryLike(const QString& table, const TArvKey& patterns)
{
    return WithRowFilter(GetDataBase().OpenQueryLike(table, patterns));
}

// The bounds are passed on uncut, since a shorter bound would move the range. In a column of
// length 3 the lower bound "abcd" leaves out the row "abc", but cut to "abc" it would let it in.
TArvDbsQuery TArvDbsNat::OpenRangeQuery(const QString& table, const TArvKey& lower, const TArvKey& upper,
                                        const QStringList& order, int maxRows)
{
    return WithRowFilter(GetDataBase().OpenRangeQuery(table, lower, upper, order, maxRows));
}

// Cuts the values in a copy, both in the where part and in the conditions of the joins. Aliases
// are looked up in the original select.
TArvDbsQuery TArvDbsNat::OpenSelect(const TSqlSelect& select)
{
    TSqlSelect cut = select;
    CutValues(cut.where, select);
    for (TSqlJoin& join : cut.joins)
        CutValues(join.on, select);
    return WithRowFilter(GetDataBase().CreateAbfrageSql(cut));
}

// Neither the statement nor its parameters are cut here, so the caller has to pass values in the
// form in which they are stored.
TArvDbsQuery TArvDbsNat::OpenSqlQuery(const QString& sql, const TArvKey& parameters)
{
    return WithRowFilter(GetDataBase().CreateAbfrageSqlString(sql, parameters));
}

QString TArvDbsNat::ReadDisplayText(const TArvDbsQuery& query, const QString& field)
{
    // The engine adjusts the text first. A text function set on the query gets the adjusted text
    // and may change it further.
    QString text = GetDataBase().AdjustDisplayText(query.ReadQueryField(field));
    if (query.GetTextFunction())
        query.GetTextFunction()(field, text);
    return text;
}

// The handler sees record and key as the caller passed them, not the cut and stamped form. An
// exception from a handler called before the write prevents the write, and one from the engine
// prevents the notification after it.
void TArvDbsNat::NotifyChange(TChange change, const QString& table, const TArvRecord& record,
                              const TArvKey& key) const
{
    const auto handler = OnChange;  // it may remove itself
    if (NotifyChanges && handler)
        handler(change, table, record, key);
}

void TArvDbsNat::InsertRecord(const QString& table, const TArvRecord& record, QStringList* warnings)
{
    NotifyChange(TChange::BeforeInsert, table, record, {});
    BeginWriting(table).InsertRecord(table, ToStoredRecord(table, record, warnings));
    NotifyChange(TChange::AfterInsert, table, record, {});
}

void TArvDbsNat::InsertRecordWithBlob(const QString& table, const TArvRecord& record, const QString& field,
                                      const QByteArray& data)
{
    NotifyChange(TChange::BeforeInsert, table, record, {});
    // No list of warnings is passed on, so values are cut here without a message. The blob goes to
    // the engine as it is.
    BeginWriting(table).InsertRecordWithBlob(table, ToStoredRecord(table, record, nullptr), field, data);
    NotifyChange(TChange::AfterInsert, table, record, {});
}

// The engine gets all rows in one call between two rounds of notifications. At the first
// AfterInsert the last row has therefore been written too.
void TArvDbsNat::InsertRecords(const QString& table, const TArvRecords& records)
{
    for (const TArvRecord& record : records)
        NotifyChange(TChange::BeforeInsert, table, record, {});
    BeginWriting(table).InsertRecords(table, ToStoredRecords(table, records));
    for (const TArvRecord& record : records)
        NotifyChange(TChange::AfterInsert, table, record, {});
}

// A result of false tells the caller that the rows were not merged and have to be written another
// way. This happens at once if a handler wants notifications, as none are sent here, or if the
// table belongs to the update database.
bool TArvDbsNat::MergeRecords(const QString& table, const TArvRecords& records)
{
    if ((NotifyChanges && OnChange) || &SourceOfUpdates(table) != this)
        return false;
    TArvDbsDataBase& engine = BeginWriting(table);
    // One cut value is enough to give up, because cutting can make different keys equal: "abcd"
    // and "abce" both become "abc" in a column of length 3.
    QStringList cuts;
    const TArvRecords stored = ToStoredRecords(table, records, &cuts);
    return cuts.isEmpty() &&
           engine.MergeRecords(table, m_config.GetDataBaseDescription()->GetPrimaryKeyFields(table), stored);
}

void TArvDbsNat::UpdateRecord(const QString& table, const TArvKey& key, const TArvRecord& record,
                              QStringList* warnings)
{
    NotifyChange(TChange::BeforeUpdate, table, record, key);
    BeginWriting(table).UpdateRecord(table, CutKey(table, key), ToStoredRecord(table, record, warnings));
    NotifyChange(TChange::AfterUpdate, table, record, key);
}

void TArvDbsNat::UpdateRecordWithBlobs(const QString& table, const TArvKey& key, const TArvRecord& record,
                                       QStringList* warnings)
{
    NotifyChange(TChange::BeforeUpdate, table, record, key);
    BeginWriting(table).UpdateRecordWithBlobs(table, CutKey(table, key),
                                              ToStoredRecord(table, record, warnings));
    NotifyChange(TChange::AfterUpdate, table, record, key);
}

void TArvDbsNat::ReplaceRecordsWithBlobs(const QString& table, const TArvRecords& records)
{
    // There is no separate key here. The handler gets one made of the record's own primary key
    // values, so the records have to contain them.
    const QStringList keyFields = m_config.GetDataBaseDescription()->GetPrimaryKeyFields(table);
    for (const TArvRecord& record : records)
        NotifyChange(TChange::BeforeUpdate, table, record, record.GetValues(keyFields));
    BeginWriting(table).ReplaceRecordsWithBlobs(table, ToStoredRecords(table, records));
    for (const TArvRecord& record : records)
        NotifyChange(TChange::AfterUpdate, table, record, record.GetValues(keyFields));
}

void TArvDbsNat::ChangeRecord(const QString& table, const TArvKey& key, const TArvRecord& stored,
                              const TArvRecord& record, QStringList* warnings)
{
    NotifyChange(TChange::BeforeUpdate, table, record, key);
    // The comparison uses the prepared record, so a text that differs only beyond the end of its
    // column is no change. A new stamp alone causes no write either, but once another field
    // differs, ChangesOf includes the stamp. Both notifications are sent even if nothing is
    // written.
    if (const TArvRecord changed = ToStoredRecord(table, record, warnings); !HasNothingNew(stored, changed))
        BeginWriting(table).ChangeRecord(table, CutKey(table, key), ChangesOf(stored, changed));
    NotifyChange(TChange::AfterUpdate, table, record, key);
}

void TArvDbsNat::DeleteRecords(const QString& table, const TArvKey& key)
{
    NotifyChange(TChange::BeforeDelete, table, {}, key);
    BeginWriting(table).DeleteRecords(table, CutKey(table, key));
    NotifyChange(TChange::AfterDelete, table, {}, key);
}

void TArvDbsNat::DeleteRecordsLike(const QString& table, const TArvKey& patterns)
{
    NotifyChange(TChange::BeforeDelete, table, {}, patterns);
    // This deletion does not run through BeginWriting, so the remembered rows have to be dropped
    // here.
    m_rowMemory.Forget();
    GetDataBase().DeleteRecordsLike(table, patterns);
    NotifyChange(TChange::AfterDelete, table, {}, patterns);
}

void TArvDbsNat::EmptyTable(const QString& table)
{
    // Empty record and empty key tell the handler that the whole table is meant, not a single row.
    NotifyChange(TChange::BeforeDelete, table, {}, {});
    m_rowMemory.Forget();
    GetDataBase().EmptyTable(table);
    NotifyChange(TChange::AfterDelete, table, {}, {});
}

// Changes a field directly in the database, without notifying the handler.
void TArvDbsNat::ExecuteUpdate(const TSqlFieldUpdate& update)
{
    const auto description = m_config.GetDataBaseDescription();
    const TArvDataBaseField* field = description->FindField(update.table, update.field);
    // Refused before anything is touched. A field missing from the description passes this test.
    if (field && (field->DataType() == TDataType::LongText || field->DataType() == TDataType::Binary))
        throw NqException("UpdateSql: Invalid data.");
    TArvDbsDataBase& engine = BeginWriting(update.table);
    TSqlFieldUpdate cut = update;
    cut.value = TruncateToFieldLength(update.value, update.table, update.field);
    // An empty select has no joins, so each table name in the condition is taken literally.
    CutValues(cut.where, {});
    engine.UpdateSql(cut);
}

void TArvDbsNat::CopyTableFrom(TArvDbsNat& source, const QString& table)
{
    const auto description = m_config.GetDataBaseDescription();
    const TArvDataBaseTable* described = description->FindTable(table);
    if (!described)
        throw NqException(TranslateText("!!Ungültige Tabelle") + ": " + table);
    // All is read first: the source may turn out to be this very database.
    const TArvRecords rows = ReadRows(source.GetDataBase().OpenTable(table, {}, 0));
    // The row number is kept instead of a key, because the key is worked out twice: with the
    // source for reading and with this database for writing.
    std::vector<std::tuple<int, QString, QByteArray>> blobs;  // with their row and field
    // The source may lack a field that the description here contains. Rows without a blob add no
    // entry.
    for (const TArvDataBaseField& field : described->fields)
        if (field.DataType() == TDataType::Binary && source.FieldExists(table, field.Name()))
            for (int i = 0; i < rows.Count(); ++i)
                if (const auto data = source.ReadBlob(table, KeyOfStoredRow(source, table, rows.GetRecord(i)),
                                                      field.Name()))
                    blobs.emplace_back(i, field.Name(), *data);

    // ImportMode keeps the stamps of the copied rows, where InsertRecord would otherwise set new
    // ones. Both switches return to their former values on leaving, also after an exception.
    const QScopedValueRollback keepStamps(ImportMode, true);
    const QScopedValueRollback noNotifications(NotifyChanges, false);
    TArvTransaction transaction(*this);
    CreateTable(*described);
    for (const TArvRecord& row : rows)
        InsertRecord(table, row);
    // The rows have to be in place first, since each blob is written to a row found by its key.
    for (const auto& [row, field, data] : blobs)
        WriteBlob(table, KeyOfStoredRow(*this, table, rows.GetRecord(row)), field, data);
    transaction.Commit();
}

TArvRecords TArvDbsNat::ReadRecordsWithBlobs(const QString& table, const TArvKey& key)
{
    return ReadRows(GetDataBase().OpenQueryWithBlobs(table, CutKey(table, key)));
}

bool TArvDbsNat::SaveBlobToFile(const QString& table, const TArvKey& key, const QString& field,
                                const QString& fileName, bool alsoUpdate)
{
    // The blob is read before the target file is opened, so a missing one leaves the file alone.
    // An empty blob is not a missing one and gives a file of length 0.
    const std::optional<QByteArray> data = ReadBlob(table, key, field, alsoUpdate);
    if (!data)
        return false;
    TTargetFile file(fileName);
    file.Write(*data);
    file.Commit();
    return true;
}

// A blob above the engine's maximum is refused with false. An empty one is stored, with no more
// than a warning. Without a list of warnings the result is the same, just without messages.
bool TArvDbsNat::WriteBlob(const QString& table, const TArvKey& key, const QString& field,
                           const QByteArray& data, QStringList* warnings)
{
    const bool isTooLong = data.size() > GetDataBase().GetMaxBlobSize();
    if (warnings && isTooLong)
        *warnings += TranslateText("!!Stream ist zu lang");
    if (warnings && data.isEmpty())
        *warnings += TranslateText("!!Stream hat die Länge 0");
    if (!isTooLong)
        BeginWriting(table).WriteBlob(table, CutKey(table, key), field, data);
    return !isTooLong;
}

// An empty file name stores an empty blob, which clears the field.
bool TArvDbsNat::LoadBlobFromFile(const QString& table, const TArvKey& key, const QString& field,
                                  const QString& fileName, QStringList* warnings)
{
    QByteArray data;
    if (!fileName.isEmpty()) {
        // The size is tested before reading, so that a file that is too long is never loaded into
        // memory.
        const qint64 size = GetFileSize64(fileName);
        const QString warning = BlobFileWarning(size, GetDataBase().GetMaxBlobSize());
        if (warnings && !warning.isEmpty())
            *warnings += TranslateText(warning) + " " + fileName;
        // A missing file (negative size) and one above the maximum stop here. A file of length 0
        // has had its warning by now but is still stored as an empty blob.
        if (size != 0 && !warning.isEmpty())
            return false;
        TSourceFile file(fileName);
        for (QByteArray block; file.ReadBlock(block);)
            data += block;
    }
    BeginWriting(table).WriteBlob(table, CutKey(table, key), field, data);
    return true;
}
