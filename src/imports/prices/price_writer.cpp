/*
 * Writes price rows in blocks. A block of plain insertions is first offered to the database as one
 * merge; if that isn't done, the stored rows of its keys are read together and each row is applied
 * by its action. To save queries, the writer keeps in mind whether the table was empty and which
 * keys it has inserted itself.
 */
#include "imports/prices/price_writer.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/dates.h"

static constexpr size_t rowsAtOnce = 200;

// The tab keeps the fields apart: without it, "1" and "23" would give the same text as "12" and
// "3".
static QString ComparableKey(const TArvKey& key)
{
    QString text;
    for (const TArvKeyField& field : key)
        text += ComparableKeyValue(field.value) + u'\t';
    return text;
}

TPriceWriter::TPriceWriter(TArvDbs& dbs)
    : m_dbs(dbs),
      m_keyFields(dbs.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE)),
      m_wasEmpty(dbs.IsTableEmpty(PREISE))
{}

void TPriceWriter::Write(std::span<const TPriceRow> rows, QStringList& warnings,
                         const std::function<bool()>& goesOn)
{
    while (!rows.empty()) {
        // 450 rows make blocks of 200, 200 and 50.
        const auto next = rows.first(std::min(rowsAtOnce, rows.size()));
        const bool isWritten = Merge(next);
        if (!isWritten && !m_wasEmpty) {
            std::vector<TArvKey> keys;
            for (const TPriceRow& row : next)
                keys.push_back(KeyOf(row.record));
            m_storedKeys = TStoredKeys(m_dbs, PREISE, keys, TStoredKeys::Rows);
        }
        for (const TPriceRow& row : next) {
            // Asked for merged rows, too, though their block is already written as a whole.
            if (!goesOn())
                return;
            if (!isWritten)
                Apply(row, warnings);
        }
        rows = rows.subspan(next.size());
    }
}

// Most price lists have no other rows than these.
bool TPriceWriter::Merge(std::span<const TPriceRow> rows)
{
    TArvRecords records;
    for (const TPriceRow& row : rows) {
        if (row.action != TImportAction::Insert)
            return false;
        records.Add(row.record);
    }
    const bool isDone = m_dbs.MergeRecords(PREISE, records);
    // Merged rows aren't entered in m_ownRows. Once some are written, the table must no longer
    // count as empty, or Exists would miss them in later blocks.
    m_wasEmpty = m_wasEmpty && !isDone;
    return isDone;
}

void TPriceWriter::Apply(const TPriceRow& row, QStringList& warnings)
{
    const TArvKey key = KeyOf(row.record);
    const std::optional<TArvRecord> stored = m_storedKeys.TakeRow(key);
    const bool exists = stored || Exists(key);
    QStringList* updateWarnings = row.action == TImportAction::Update ? &warnings : nullptr;
    // An insertion whose key exists changes the stored row instead, without warnings. An update or
    // deletion without a stored row does nothing.
    if (row.action == TImportAction::Insert && !exists)
        Insert(row.record, &warnings);
    else if (row.action == TImportAction::Delete && exists)
        m_dbs.DeleteRecords(PREISE, key);
    else if (stored)
        m_dbs.ChangeRecord(PREISE, key, *stored, row.record, updateWarnings);
    else if (exists)
        m_dbs.UpdateRecord(PREISE, key, row.record, updateWarnings);
}

void TPriceWriter::Insert(const TArvRecord& record, QStringList* warnings)
{
    m_dbs.InsertRecord(PREISE, record, warnings);
    m_ownRows += ComparableKey(KeyOf(record));
}

void TPriceWriter::Stamp(std::span<const TPriceRow> rows, const QString& stamp)
{
    constexpr size_t keysAtOnce = 100;
    if (!m_dbs.FieldExists(PREISE, PREISE::T_STAMP))
        return;
    while (!rows.empty()) {
        const auto next = rows.first(std::min(keysAtOnce, rows.size()));
        std::vector<TArvKey> keys;
        for (const TPriceRow& row : next)
            keys.push_back(KeyOf(row.record));
        m_dbs.ExecuteUpdate({PREISE, PREISE::T_STAMP, stamp, EqualsAnyKey(PREISE, keys)});
        rows = rows.subspan(next.size());
    }
}

bool TPriceWriter::Exists(const TArvKey& key)
{
    // The database is asked only if the key may be there: among the own rows, or among the stored
    // keys if the table wasn't empty.
    const bool mayExist =
        m_ownRows.contains(ComparableKey(key)) || (!m_wasEmpty && m_storedKeys.MayHaveRows(key));
    return mayExist && m_dbs.RecordExists(PREISE, key);
}

TArvKey TPriceWriter::KeyOf(const TArvRecord& record) const
{
    TArvKey key = record.GetValues(m_keyFields);
    for (TArvKeyField& field : key)
        field.value = m_dbs.TruncateToFieldLength(field.value, PREISE, field.name);
    return key;
}
