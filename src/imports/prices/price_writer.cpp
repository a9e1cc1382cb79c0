#include "imports/prices/price_writer.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"

static constexpr size_t rowsAtOnce = 200;

TPriceWriter::TPriceWriter(TArvDbs& dbs)
    : m_dbs(dbs),
      m_keyFields(dbs.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE)),
      m_wasEmpty(dbs.IsTableEmpty(PREISE))
{}

void TPriceWriter::Write(std::span<const TPriceRow> rows, QStringList& warnings,
                         const std::function<bool()>& goesOn)
{
    while (!rows.empty()) {
        const auto next = rows.first(std::min(rowsAtOnce, rows.size()));
        if (!m_wasEmpty) {
            std::vector<TArvKey> keys;
            for (const TPriceRow& row : next)
                keys.push_back(KeyOf(row.record));
            m_storedKeys = TStoredKeys(m_dbs, PREISE, keys);
        }
        for (const TPriceRow& row : next) {
            if (!goesOn())
                return;
            Apply(row, warnings);
        }
        rows = rows.subspan(next.size());
    }
}

void TPriceWriter::Apply(const TPriceRow& row, QStringList& warnings)
{
    const bool exists = Exists(row.record);
    if (row.action == TImportAction::Insert && !exists)
        Insert(row.record, &warnings);
    else if (row.action == TImportAction::Delete && exists)
        m_dbs.DeleteRecords(PREISE, KeyOf(row.record));
    else if (exists)
        m_dbs.UpdateRecord(PREISE, KeyOf(row.record), row.record,
                           row.action == TImportAction::Update ? &warnings : nullptr);
}

void TPriceWriter::Insert(const TArvRecord& record, QStringList* warnings)
{
    m_dbs.InsertRecord(PREISE, record, warnings);
    m_ownRows += ComparableKey(record);
}

bool TPriceWriter::Exists(const TArvRecord& record)
{
    const bool mayExist =
        m_ownRows.contains(ComparableKey(record)) || (!m_wasEmpty && m_storedKeys.MayHaveRows(KeyOf(record)));
    return mayExist && m_dbs.RecordExists(PREISE, KeyOf(record));
}

// As it is stored: too long values are cut.
QString TPriceWriter::ComparableKey(const TArvRecord& record) const
{
    QString key;
    for (const QString& field : m_keyFields)
        key += ComparableKeyValue(m_dbs.TruncateToFieldLength(record.GetValue(field), PREISE, field)) + u'\t';
    return key;
}
