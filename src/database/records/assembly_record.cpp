/*
 * Loads, stores, renames and deletes the header row of an assembly together with a second record
 * for its master data. Inserts and updates first bring the keys of the two records into line, then
 * write the header row and after it the material. One hook carries a changed key into the other
 * tables, another clears them before a deletion. Both hooks search by the stored key, not by the
 * edited one, because the rows in the database still have that.
 */
#include "database/records/assembly_record.h"

#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "database/katalog_rows.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"

namespace {

struct TAssemblyTable
{
    QString name;
    QStringList keyFields;            // hold the number and the version of an assembly
    QString runningNumberField = {};  // where rows belong to single positions
};

// ownerFields tell in whose parts list a row stands, childFields which assembly it stands for. In
// a header row the two pairs are equal; in a use within another parts list they differ.
const QStringList ownerFields = {KATALOG::K_VARI, KATALOG::K_VER};
const QStringList childFields = {KATALOG::K_SACH, KATALOG::K_SVER};
const QStringList positionFields = {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR};
const QStringList structureFields = {STRUKT::S_KVARI, STRUKT::S_KVER};

bool HasTable(const TArvDbs& dbs, const QString& table)
{
    return dbs.GetConfig().GetDataBaseDescription()->HasTable(table);
}

// Beside KATALOG, the tables whose rows mean nothing without their assembly.
std::vector<TAssemblyTable> DependentTables(const TArvDbs& dbs)
{
    // STRUKT is not among them, because its nodes outlive the assembly. Both callers treat it
    // separately.
    std::vector<TAssemblyTable> tables = {
        {INFO, {INFO::I_VARI, INFO::I_VER}, INFO::I_LFDNR},
        {ZUSATZ, {ZUSATZ::Z_VARI, ZUSATZ::Z_VER}},
        {IMAGES, {IMAGES::I_TIFFNAME, IMAGES::I_VER}},
        {DOKULINK, {DOKULINK::D_KVARI, DOKULINK::D_KVER}},
        {CUSTPROP, {CUSTPROP::C_KVARI, CUSTPROP::C_KVER}, CUSTPROP::C_KLFDNR}};
    // A database may lack some of these tables. They are dropped here, so the callers need not ask
    // again.
    std::erase_if(tables, [&](const TAssemblyTable& table) { return !HasTable(dbs, table.name); });
    return tables;
}

// In an empty key, rows of parts and their document links would recognise themselves.
bool NamesAssembly(const TArvKey& key) { return !key[0].value.isEmpty() || !key[1].value.isEmpty(); }

// The positions that stand for an assembly in other parts lists, also those that are hidden.
TArvRecords FindUses(TArvDbs& dbs, const TArvKey& childKey)
{
    // The header row has the same K_SACH and K_SVER as the uses, so this key finds it as well and
    // it has to be taken out again.
    TArvRecords uses = TArvDbs::ReadRows(dbs.OpenStoredRows(KATALOG, childKey));
    uses.DeleteIf([](const TArvRecord& row) { return !IsSubAssemblyRow(row) || IsAssemblyHeaderRow(row); });
    return uses;
}

// Deletes the document links of a deleted position. From data version 2.7 on, all positions of the assembly
// with the same material share them.
void DeleteLinksOfPosition(TArvDbs& dbs, const TArvRecord& position)
{
    // Call this only after the row of the position is deleted, else RecordExists finds the
    // position itself and the links stay. If three positions share a material, the first two
    // deletions leave the links alone and the third removes them.
    const TLinkedItem item = {AssemblyOfRow(position), MaterialOfRow(position)};
    const TArvKey sharers = position.GetValues(ownerFields + QStringList{KATALOG::K_MATNR, KATALOG::K_MVER});
    if (const auto key = DocumentLinksKey(item, dbs.GetConfig().GetDataVersion());
        key && !item.material.IsEmpty() && !dbs.RecordExists(KATALOG, sharers))
        dbs.DeleteRecordsWithTexts(DOKULINK, *key);
}

// A deleted assembly may have left notes under the new key. Those that come get free numbers beside them.
void MovePositionNotes(TArvDbs& dbs, const TArvKey& oldKey, const QStringList& newKey)
{
    const QStringList keyNames = dbs.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(NOTIZ);
    const TArvKey notes = {
        {NOTIZ::N_TYP, "S"}, {NOTIZ::N_KVARI, oldKey[0].value}, {NOTIZ::N_KVER, oldKey[1].value}};
    // The notes are read in full before the first one is changed, so the updates do not disturb
    // the reading.
    for (const TArvRecord& note : TArvDbs::ReadRows(dbs.OpenStoredRows(NOTIZ, notes))) {
        TArvRecord moved = note;
        moved.SetValue(NOTIZ::N_KVARI, newKey[0]);
        moved.SetValue(NOTIZ::N_KVER, newKey[1]);
        // Counts upwards until the whole key is free. If 00003 and 00004 are taken under the new
        // key, a note numbered 00003 is stored as 00005.
        while (dbs.RecordExists(NOTIZ, moved.GetValues(keyNames)))
            moved.SetValue(NOTIZ::N_LFDNR, FormatFiveDigits(moved.GetValue(NOTIZ::N_LFDNR).toInt() + 1));
        dbs.UpdateRecord(NOTIZ, note.GetValues(keyNames), moved);
    }
}

// Fields without a value become empty, and values beyond the fields are ignored. So a full key of
// four values can be given for two fields, and an empty list clears them.
TArvRecord RowOf(const QStringList& fields, const QStringList& values)
{
    TArvRecord row;
    for (qsizetype i = 0; i < fields.size(); ++i)
        row.SetValue(fields[i], values.value(i));
    return row;
}

}  // namespace

// Sets both fields, since a row whose K_SACH differs from its K_VARI would no longer be the
// header.
void TKnotenDaten::SetAssemblyNumber(const QString& number)
{
    SetValueSilently(KATALOG::K_VARI, number);
    SetValueSilently(KATALOG::K_SACH, number);
}

void TKnotenDaten::SetAssemblyVersion(const QString& version)
{
    SetValueSilently(KATALOG::K_VER, version);
    SetValueSilently(KATALOG::K_SVER, version);
}

bool TKnotenDaten::IsWholeCatalogue() const
{
    return IsCatalogueRoot({GetAssemblyNumber(), GetAssemblyVersion()});
}

bool TKnotenDaten::IsValidHeader() const
{
    return HasKeyNames() && m_material.HasKeyNames() && GetRecord().HasFields(ownerFields + childFields) &&
           IsAssemblyHeaderRow(GetRecord());
}

const TArvDatenSatz* TKnotenDaten::FindRecordOf(const QString& table) const
{
    return table == MAT ? &m_material : nullptr;
}

// The order matters: the hooks and IsInUse take entries 0 and 1 of the key as number and version.
void TKnotenDaten::LoadKeyNames(TArvDbs&) { SetKeyNames(ownerFields + childFields); }

void TKnotenDaten::Clear()
{
    TArvDatenSatz::Clear();
    m_material.Clear();
}

void TKnotenDaten::InitEmpty(TArvDbs& dbs)
{
    TArvDatenSatz::InitEmpty(dbs);
    SetStoredValue(KATALOG::K_LFDNR, FormatFiveDigits(0));
    m_material.InitEmpty(dbs);
}

// A record of another kind brings no material, and the one held here then stays as it is.
void TKnotenDaten::AssignFrom(const TArvDatenSatz& other)
{
    TArvDatenSatz::AssignFrom(other);
    if (const auto* header = dynamic_cast<const TKnotenDaten*>(&other))
        m_material.AssignMaterial(header->m_material);
}

void TKnotenDaten::LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged)
{
    TArvDatenSatz::LoadFromRecord(dbs, row, markUnchanged);
    // The base must have loaded the row first, since the material is looked up by the number and
    // version in it.
    m_material.LoadByKeys(dbs, {GetMaterialNumber(), GetMaterialVersion()});
}

void TKnotenDaten::Load(TArvDbs& dbs, const QStringList& keyValues)
{
    const QString number = keyValues.value(0);
    const QString version = keyValues.value(1);
    if (!IsCatalogueRoot({number, version})) {
        // Number and version are given twice, once as owner and once as child. A1 and 0 become A1,
        // 0, A1, 0, which leaves out a use of A1 in the list of B7, as its K_VARI is B7.
        TArvDatenSatz::Load(dbs, {number, version, number, version});
        return;
    }
    InitEmpty(dbs);  // the whole catalogue has no header row
    SetStoredValue(KATALOG::K_VARI, number);
    SetStoredValue(KATALOG::K_SACH, number);
}

QStringList TKnotenDaten::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord(), &m_material.GetRecord()});
}

bool TKnotenDaten::SameAs(const TArvDatenSatz& other) const
{
    const auto* header = dynamic_cast<const TKnotenDaten*>(&other);
    return header && SameValues(other) && m_material.SameAs(header->m_material);
}

void TKnotenDaten::Revert()
{
    TArvDatenSatz::Revert();
    m_material.Revert();
}

bool TKnotenDaten::IsInUse(TArvDbs& dbs) const
{
    // The stored number and version are searched in the child fields. Document links are read only
    // if no row of KATALOG has them.
    const TArvKey key = AsKeyOf(childFields, GetStoredKey());
    if (!NamesAssembly(key))
        return false;
    if (dbs.ReadRecord(KATALOG, key))
        return true;
    TDokuLinkKnotenList links;
    links.LoadForAssembly(dbs, {key[0].value, key[1].value});
    return links.Count() > 0;
}

// Master data that were typed for a header without any are stored where the header will find them.
void TKnotenDaten::NameNewMaterial()
{
    // A material that was loaded, or into which nothing was typed, needs no new name.
    if (m_material.IsStored() || !m_material.IsModified())
        return;
    const bool namesOne = !GetMaterialNumber().isEmpty();
    if (m_material.GetMaterialNumber().isEmpty()) {
        // A header A1, version 0, that names no part gives its own key to the material, and then
        // takes it over as K_MATNR and K_MVER below. If the header already names M5, the material
        // becomes M5 and the header stays as it is. A number typed into the material itself is
        // kept.
        m_material.SetValue(MAT, MAT::M_MATNR, namesOne ? GetMaterialNumber() : GetAssemblyNumber());
        m_material.SetValue(MAT, MAT::M_VER, namesOne ? GetMaterialVersion() : GetAssemblyVersion());
    }
    if (!namesOne)
        TakeKeyOfMaterial();
}

void TKnotenDaten::TakeKeyOfMaterial()
{
    SetValueSilently(KATALOG::K_MATNR, m_material.GetMaterialNumber());
    SetValueSilently(KATALOG::K_MVER, m_material.GetMaterialVersion());
}

void TKnotenDaten::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TKnotenDaten(), [&] {
        // Has to run before the header is written, because it may still fill K_MATNR and K_MVER.
        NameNewMaterial();
        TArvDatenSatz::InsertIntoDataBase(dbs, warnings);
        if (m_material.GetMaterialNumber().isEmpty())
            return;  // an assembly need not be a part
        // The part may be stored already, as other rows can name it too. Then it is written only
        // if it was changed here.
        if (!m_material.ExistsInDataBase(dbs))
            m_material.InsertIntoDataBase(dbs, warnings);
        else if (m_material.IsModified())
            m_material.UpdateInDataBase(dbs, warnings);
    });
}

// The row stays a header row, and does not join the positions that another assembly has without a header.
void TKnotenDaten::PrepareNewKey(TArvDbs& dbs)
{
    // Copies number and version into the child fields, in case only K_VARI or K_VER was edited.
    SetAssemblyNumber(GetAssemblyNumber());
    SetAssemblyVersion(GetAssemblyVersion());
    // Searches by the owner fields alone, so a single position under the new key is enough to
    // refuse it.
    if (KeyChanged() && dbs.RecordExists(KATALOG, AsKeyOf(ownerFields, GetKey())))
        throw NqException(TranslateText("!!Schlüssel ist in Datenbank bereits vorhanden"));
}

// The part carries its new key into the stored row; the next update would write the old one back.
void TKnotenDaten::FollowRenamedMaterial()
{
    // Holds only while the header still names the part by its old key. When M5 is renamed to M6, a
    // header with M5 takes M6; one that was meanwhile pointed to M9 keeps M9.
    if (m_material.IsStored() && GetMaterialNumber() == m_material.GetOriginalValue(MAT, MAT::M_MATNR) &&
        GetMaterialVersion() == m_material.GetOriginalValue(MAT, MAT::M_VER))
        TakeKeyOfMaterial();
}

void TKnotenDaten::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings)
{
    if (!IsModified())
        return;
    WriteAsOne(dbs, TKnotenDaten(), [&] {
        PrepareNewKey(dbs);
        NameNewMaterial();
        // Must come before the header is written, or the row would keep the old number of the
        // part.
        FollowRenamedMaterial();
        TArvDatenSatz::UpdateInDataBase(dbs, warnings);
        if (m_material.IsModified() && m_material.IsStored())
            m_material.UpdateInDataBase(dbs, warnings);
        else if (m_material.IsModified())
            m_material.InsertIntoDataBase(dbs, warnings);
    });
}

void TKnotenDaten::KeyChangedHook(TArvDbs& dbs)
{
    const TArvKey oldKey = GetStoredKey();
    if (!NamesAssembly(oldKey))
        return;
    dbs.RefuseRowsOfUpdate(KATALOG, AsKeyOf(childFields, oldKey));
    // Each use is found by its own place in the other parts list, and only its child fields are
    // replaced. A position of B7 that stood for A1 now stands for A2 and keeps its running number.
    for (const TArvRecord& use : FindUses(dbs, AsKeyOf(childFields, oldKey)))
        dbs.UpdateRecord(KATALOG, use.GetValues(positionFields), RowOf(childFields, GetKeyValues()));
    // Moves the parts list itself, whose rows have the assembly as their owner.
    CarryKeyInto(dbs, KATALOG, ownerFields);
    for (const TAssemblyTable& table : DependentTables(dbs))
        CarryKeyInto(dbs, table.name, table.keyFields);
    if (HasTable(dbs, STRUKT))
        CarryKeyInto(dbs, STRUKT, structureFields);
    // Notes are not carried over like the other tables, since their keys may be taken at the new
    // place.
    MovePositionNotes(dbs, oldKey, GetKeyValues());
}

void TKnotenDaten::BeforeDeleteHook(TArvDbs& dbs)
{
    const TArvKey key = GetStoredKey();
    if (!NamesAssembly(key))
        return;
    const std::vector<TAssemblyTable> tables = DependentTables(dbs);
    dbs.RefuseRowsOfUpdate(KATALOG, AsKeyOf(ownerFields, key));
    dbs.RefuseRowsOfUpdate(KATALOG, AsKeyOf(childFields, key));
    // First the positions in other parts lists go, each with what hangs on its running number. The
    // assembly's own rows follow after the loop.
    for (const TArvRecord& position : FindUses(dbs, AsKeyOf(childFields, key))) {
        const TArvKey use = position.GetValues(positionFields);
        dbs.DeleteRecordWithTexts(KATALOG, use);
        // Only now that the row is gone can this tell whether another position still needs the
        // links.
        DeleteLinksOfPosition(dbs, position);
        // Tables without a running number cannot tell single positions apart, so they are passed
        // over here.
        for (const TAssemblyTable& table : tables)
            if (!table.runningNumberField.isEmpty())
                dbs.DeleteRecordsWithTexts(
                    table.name, AsKeyOf(table.keyFields + QStringList(table.runningNumberField), use));
    }
    for (const TAssemblyTable& table : tables)
        dbs.DeleteRecordsWithTexts(table.name, AsKeyOf(table.keyFields, key));
    // Takes the header and the positions of this list. Sub-assemblies named there keep their own
    // rows, which have another owner.
    dbs.DeleteRecordsWithTexts(KATALOG, AsKeyOf(ownerFields, key));
    if (HasTable(dbs, STRUKT))  // its nodes stay: others may hang below them
        dbs.UpdateRecord(STRUKT, AsKeyOf(structureFields, key), RowOf(structureFields, {}));
}
