// TKnotenDaten: the header row of an assembly as an editable record, with the assembly's master data.
#pragma once

#include "database/records/multi_table_record.h"
#include "database/records/part_records.h"

// All that belongs to the assembly or refers to it follows a new key, and goes when the assembly is deleted.
// Only the user's notes are never deleted. The key is K_VARI, K_VER, K_SACH and K_SVER.
class TKnotenDaten : public TArvDatensatzMultTables
{
public:
    TKnotenDaten() : TArvDatensatzMultTables(KATALOG) {}

    QString GetLevel() const { return Value(KATALOG::K_EBENE); }
    QString GetAssemblyNumber() const { return Value(KATALOG::K_VARI); }
    QString GetAssemblyVersion() const { return Value(KATALOG::K_VER); }
    QString GetMaterialNumber() const { return Value(KATALOG::K_MATNR); }
    QString GetMaterialVersion() const { return Value(KATALOG::K_MVER); }
    const TMaterial& GetMaterial() const { return m_material; }
    TMaterial& GetMaterial() { return m_material; }
    void SetAssemblyNumber(const QString& number);  // these two report no change of the key
    void SetAssemblyVersion(const QString& version);
    bool IsWholeCatalogue() const;
    bool IsValidHeader() const;
    void AssignNodeData(const TKnotenDaten& other) { AssignFrom(other); }

    void Clear() override;
    void InitEmpty(TArvDbs& dbs) override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged) override;
    void Load(TArvDbs& dbs, const QStringList& keyValues) override;  // number and version are enough
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;
    bool IsModified() const override { return TArvDatenSatz::IsModified() || m_material.IsModified(); }
    bool SameAs(const TArvDatenSatz& other) const override;
    void Revert() override;
    bool IsInUse(TArvDbs& dbs) const override;  // its own header row is a use, too
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;

protected:
    void LoadKeyNames(TArvDbs& dbs) override;
    void KeyChangedHook(TArvDbs& dbs) override;
    void BeforeDeleteHook(TArvDbs& dbs) override;
    const TArvDatenSatz* FindRecordOf(const QString& table) const override;

private:
    void PrepareNewKey(TArvDbs& dbs);
    void NameNewMaterial();
    void FollowRenamedMaterial();
    void TakeKeyOfMaterial();

    TMaterial m_material;
};
