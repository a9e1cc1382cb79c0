// TKnotenZeichnung: a sheet of an assembly as an editable record, with the drawing that it shows.
// TKnotenZeichnungen: all sheets of one assembly.
#pragma once

#include "database/records/assembly_list.h"
#include "database/records/multi_table_record.h"
#include "database/records/pool_records.h"

// A sheet refers to an entry of the pool or, where the data version has none, to a drawing; only in the
// second case does the record have the fields of the table POOL. Saving writes the row of IMAGES alone.
class TKnotenZeichnung : public TArvDatensatzMultTables
{
public:
    TKnotenZeichnung() : TArvDatensatzMultTables(IMAGES) {}

    QString GetImages() const { return Value(IMAGES::I_IMAGES); }
    QString GetPoolVersion() const { return Value(IMAGES::I_PVER); }
    void SetAssemblyNumber(const QString& number) { SetValue(IMAGES, IMAGES::I_TIFFNAME, number); }
    void SetAssemblyVersion(const QString& version) { SetValue(IMAGES, IMAGES::I_VER, version); }
    TPoolZeichnung* GetPoolDrawing() { return UsesEntry() ? nullptr : &m_drawing; }
    TPoolEntry& GetPoolEntry();  // an NqException where there are none
    bool IsLoadedComplete() const;
    void AssignDrawing(const TKnotenZeichnung& other) { AssignFrom(other); }

    void Clear() override;
    void InitEmpty(TArvDbs& dbs) override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged) override;
    bool SameAs(const TArvDatenSatz& other) const override;

protected:
    const TArvDatenSatz* FindRecordOf(const QString& table) const override;

private:
    bool UsesEntry() const;
    TArvDatenSatz& PoolRecord();

    TPoolZeichnung m_drawing;
    TPoolEntry m_entry;
    TArvDbs* m_dbs = nullptr;
};

// In the order of I_BLATT as a text: "1", "10", "2".
class TKnotenZeichnungen : public TAssemblyList<TKnotenZeichnung>
{
public:
    void InitEmpty() { Clear(); }
    bool IsComplete() const;  // as far as they have been read

protected:
    TArvRecords ReadRows(TArvDbs& dbs, const TAssemblyKey& assembly) const override;
};
