// The editable records of one table each: TMaterial, the master data of a part; TInfoDaten and TZusatzDaten,
// additional data of a position and of an assembly; TDokDatensatz, the base of those of documents.
#pragma once

#include "configuration/built_in_tables.h"
#include "database/records/editable_record.h"

// A new number or version is carried into the positions and document links of the part.
class TMaterial : public TArvDatenSatz
{
public:
    TMaterial() : TArvDatenSatz(MAT) {}

    QString GetMaterialNumber() const { return Value(MAT::M_MATNR); }
    QString GetMaterialVersion() const { return Value(MAT::M_VER); }
    void AssignMaterial(const TMaterial& other) { AssignFrom(other); }

    bool IsInUse(TArvDbs& dbs) const override;
    QStringList FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const override;

protected:
    void KeyChangedHook(TArvDbs& dbs) override;
};

class TInfoDaten : public TArvDatenSatz
{
public:
    TInfoDaten() : TArvDatenSatz(INFO) {}
};

class TZusatzDaten : public TArvDatenSatz
{
public:
    TZusatzDaten() : TArvDatenSatz(ZUSATZ) {}
};

class TDokDatensatz : public TArvDatenSatz
{
public:
    using TArvDatenSatz::TArvDatenSatz;
};
