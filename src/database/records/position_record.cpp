/*
 * Joins a position's row of KATALOG with the MAT row of its part and its INFO row, so that one
 * record can answer for the columns of all three. Loading fills the KATALOG row first, because
 * LoadDetails takes the keys of the other two from it. Copying, emptying and SameAs treat the
 * three together, while MatchesPart looks at the KATALOG row and its texts alone.
 */
#include "database/records/position_record.h"

#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "database/katalog_rows.h"
#include "foundation/text/text.h"

void TStueckListenEntry::SetAssemblyNumber(const QString& number)
{
    SetValue(KATALOG, KATALOG::K_VARI, number);
    // The texts keep a row of their own, which has to follow the new number.
    Texts().SetRowValue(KATALOG, KATALOG::K_VARI, number);
}

bool TStueckListenEntry::IsAssembly() const { return IsSubAssemblyRow(GetRecord()); }

double TStueckListenEntry::GetQuantity() const
{
    const QString text = Value(KATALOG::K_MENGE);
    // A stored "-1" gives the same result as a text that is no number.
    return IsNumberText(text) ? TryTextToFloatWithDot(text).value_or(-1) : -1;
}

// Goes through the fields of this row only: one that the other lacks ends in false, but one that
// only the other has goes unnoticed.
bool TStueckListenEntry::MatchesPart(const TArvDbs& dbs, const TStueckListenEntry& other,
                                     const QStringList& ignored) const
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    for (int i = 0; i < GetRecord().FieldCount(); ++i) {
        const TArvField& ours = GetRecord().GetField(i);
        const TArvField* theirs = other.GetRecord().FieldByName(ours.Name());
        if (!theirs)
            return false;
        if (theirs->value == ours.value || ours.Name() == KATALOG::T_STAMP ||
            ignored.contains(ours.Name(), Qt::CaseInsensitive))
            continue;
        // A multi-language field holds just the number of its texts, so a difference here proves
        // nothing; the texts themselves are compared at the end. A field that the description does
        // not know is passed over as well.
        const TArvDataBaseField* described = description->FindField(KATALOG, ours.Name());
        if (described && !described->isMultiLanguage)
            return false;
    }
    return Texts().SameAs(other.Texts(), true);
}

const TArvDatenSatz* TStueckListenEntry::FindRecordOf(const QString& table) const
{
    if (table == MAT)
        return &m_material;
    return table == INFO ? &m_info : nullptr;
}

void TStueckListenEntry::LoadDetails(TArvDbs& dbs)
{
    // The part is found by the material key, the additional data by the position itself: two
    // positions may show the same part and still have different INFO rows.
    m_material.LoadByKeys(dbs, {Value(KATALOG::K_MATNR), Value(KATALOG::K_MVER)});
    m_info.LoadByKeys(dbs, {GetAssemblyNumber(), GetAssemblyVersion(), GetSequenceNumber()});
}

void TStueckListenEntry::InitEmpty(TArvDbs& dbs)
{
    TArvDatenSatz::InitEmpty(dbs);
    m_material.InitEmpty(dbs);
    m_info.InitEmpty(dbs);
}

void TStueckListenEntry::AssignFrom(const TArvDatenSatz& other)
{
    TArvDatenSatz::AssignFrom(other);
    // From a record of another kind only the base class takes values; part and additional data
    // stay as they were.
    if (const auto* entry = dynamic_cast<const TStueckListenEntry*>(&other)) {
        m_material.AssignMaterial(entry->m_material);
        m_info.AssignFrom(entry->m_info);
    }
}

void TStueckListenEntry::LoadFromRecord(TArvDbs& dbs, const TArvRecord& row, bool markUnchanged)
{
    TArvDatenSatz::LoadFromRecord(dbs, row, markUnchanged);
    LoadDetails(dbs);
}

QStringList TStueckListenEntry::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord(), &m_material.GetRecord(), &m_info.GetRecord()});
}

bool TStueckListenEntry::SameAs(const TArvDatenSatz& other) const
{
    const auto* entry = dynamic_cast<const TStueckListenEntry*>(&other);
    return entry && SameValues(other) && m_material.SameAs(entry->m_material) && m_info.SameAs(entry->m_info);
}

bool TStueckListenEntry::AcceptsKeyValue(const QString& field, const QString& value) const
{
    // An empty value is refused for K_VARI alone, so an empty version passes.
    return !TrimWide(field).isEmpty() && (field != KATALOG::K_VARI || !TrimWide(value).isEmpty());
}

bool TStueckListenEntry::IsInUse(TArvDbs& dbs) const
{
    TDokuLinkKnotenList links;
    // The part's key comes from the loaded material, not from K_MATNR, so the details must have
    // been loaded before.
    links.LoadForPosition(dbs, {{GetAssemblyNumber(), GetAssemblyVersion()},
                                {m_material.GetMaterialNumber(), m_material.GetMaterialVersion()}});
    return links.Count() > 0;
}
