/*
 * Loads a sheet's row of IMAGES and then, by its I_IMAGES and I_PVER, what the sheet shows from
 * the pool. The configuration decides whether that is an entry or a single drawing, and PoolRecord
 * makes this choice for loading and emptying. It depends on m_dbs, which InitEmpty, LoadFromRecord
 * or a copy from another sheet sets; until then the drawing is used.
 */
#include "database/records/sheet_records.h"

#include "database/catalogue_database.h"
#include "foundation/system/errors.h"

#include <algorithm>

bool TKnotenZeichnung::UsesEntry() const { return m_dbs && HasPoolEntries(m_dbs->GetConfig()); }

TArvDatenSatz& TKnotenZeichnung::PoolRecord()
{
    if (UsesEntry())
        return m_entry;
    return m_drawing;
}

TPoolEntry& TKnotenZeichnung::GetPoolEntry()
{
    if (!UsesEntry())
        throw NqException("TKnotenZeichnung.GetPoolEntry only in Version >= 3.6");
    return m_entry;
}

const TArvDatenSatz* TKnotenZeichnung::FindRecordOf(const QString& table) const
{
    return table == POOL && !UsesEntry() ? &m_drawing : nullptr;
}

bool TKnotenZeichnung::IsLoadedComplete() const
{
    // A row read with fewer columns is not complete, nor is a sheet that has never met a database.
    return m_dbs && GetRecord().HasFields({IMAGES::I_TIFFNAME, IMAGES::I_VER, IMAGES::I_BLATT,
                                           IMAGES::I_IMAGES, IMAGES::I_PVER});
}

void TKnotenZeichnung::Clear()
{
    TArvDatenSatz::Clear();
    // Both are cleared, whichever is in use; m_dbs stays, and with it the choice between them.
    m_drawing.Clear();
    m_entry.Clear();
}

void TKnotenZeichnung::InitEmpty(TArvDbs& dbs)
{
    TArvDatenSatz::InitEmpty(dbs);
    // Has to come before PoolRecord, which would otherwise pick the drawing even where the pool
    // has entries.
    m_dbs = &dbs;
    PoolRecord().InitEmpty(dbs);
}

void TKnotenZeichnung::AssignFrom(const TArvDatenSatz& other)
{
    // Tested first, so that a record of another kind changes nothing at all.
    const auto* sheet = dynamic_cast<const TKnotenZeichnung*>(&other);
    if (!sheet)
        return;
    TArvDatenSatz::AssignFrom(other);
    m_drawing.AssignPool(sheet->m_drawing);
    m_entry.AssignEntry(sheet->m_entry);
    m_dbs = sheet->m_dbs;
}

void TKnotenZeichnung::LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged)
{
    TArvDatenSatz::LoadFromRecord(dbs, row, markUnchanged);
    m_dbs = &dbs;
    PoolRecord().LoadByKeys(dbs, {GetImages(), GetPoolVersion()});
}

bool TKnotenZeichnung::SameAs(const TArvDatenSatz& other) const
{
    const auto* sheet = dynamic_cast<const TKnotenZeichnung*>(&other);
    return sheet && SameValues(other) && m_drawing.SameAs(sheet->m_drawing) && m_entry.SameAs(sheet->m_entry);
}

TArvRecords TKnotenZeichnungen::ReadRows(TArvDbs& dbs, const TAssemblyKey& assembly) const
{
    TArvRecords rows =
        dbs.ReadRecords(IMAGES, {{IMAGES::I_TIFFNAME, assembly.number}, {IMAGES::I_VER, assembly.version}});
    rows.Sort({IMAGES::I_BLATT});
    return rows;
}

bool TKnotenZeichnungen::IsComplete() const
{
    // True when no sheet has been read yet.
    return std::ranges::all_of(ItemsReadSoFar(), &TKnotenZeichnung::IsLoadedComplete);
}
