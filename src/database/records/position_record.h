// TStueckListenEntry: a position of a parts list as an editable record, with its part and additional data.
#pragma once

#include "database/records/multi_table_record.h"
#include "database/records/owning_list.h"
#include "database/records/part_records.h"

// Saving and reverting concern the row of KATALOG alone.
class TStueckListenEntry : public TArvDatensatzMultTables
{
public:
    TStueckListenEntry() : TArvDatensatzMultTables(KATALOG) {}

    QString GetAssemblyNumber() const { return Value(KATALOG::K_VARI); }
    QString GetAssemblyVersion() const { return Value(KATALOG::K_VER); }
    QString GetChildNumber() const { return Value(KATALOG::K_SACH); }
    QString GetChildVersion() const { return Value(KATALOG::K_SVER); }
    QString GetSequenceNumber() const { return Value(KATALOG::K_LFDNR); }
    const TMaterial& GetMaterial() const { return m_material; }
    void SetAssemblyNumber(const QString& number);
    void SetAssemblyVersion(const QString& version) { SetValue(KATALOG, KATALOG::K_VER, version); }
    void SetSequenceNumber(const QString& number) { SetValueSilently(KATALOG::K_LFDNR, number); }
    bool IsAssembly() const;
    double GetQuantity() const;  // written with "." or ","; -1 when it is no number
    // The rows are equal but for these fields, the time stamp and the numbers of their texts.
    bool MatchesPart(const TArvDbs& dbs, const TStueckListenEntry& other, const QStringList& ignored) const;
    void LoadDetails(TArvDbs& dbs);  // a missing row leaves its record empty
    void AssignEntry(const TStueckListenEntry& other) { AssignFrom(other); }

    void InitEmpty(TArvDbs& dbs) override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged) override;
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;
    bool SameAs(const TArvDatenSatz& other) const override;
    bool AcceptsKeyValue(const QString& field, const QString& value) const override;
    bool IsInUse(TArvDbs& dbs) const override;  // documents are linked to it

protected:
    const TArvDatenSatz* FindRecordOf(const QString& table) const override;

private:
    TMaterial m_material;
    TInfoDaten m_info;
};

class TStueckListenEntryList : public TOwningList<TStueckListenEntry>
{
public:
    const TStueckListenEntry& GetEntry(int index) const { return GetItem(index); }
    TStueckListenEntry& GetEntry(int index) { return GetItem(index); }
    void AssignEntries(const TStueckListenEntryList& other) { AssignFrom(other); }
};
