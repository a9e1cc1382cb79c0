/*
 * Merges the parts lists of an assembly's sub-assemblies into one list of distinct parts and a
 * matrix of their quantities. Loading or assigning the node fetches its children; the build then
 * adds their entries family by family, sorts the parts and reorders the matrix with them. Outside
 * the sorting step, a part's index is its row in the matrix and a family's index its column. The
 * print data takes the result over as records in that same order.
 */
#include "prints/catalogue/product_family.h"

#include "database/catalogue_database.h"
#include "database/katalog_rows.h"

double TPartProductMatrix::GetAmount(int row, int family) const
{
    // QList::value gives an empty row or -1 beyond the end, so -1 means a missing cell. A family
    // without the part has 0 instead, with which AddRow fills a new row.
    return row < 0 || family < 0 ? -1 : m_rows.value(row).value(family, -1);
}

void TPartProductMatrix::ArrangeRows(const QList<int>& order)
{
    // An order of {2, 0, 1} puts the old row 2 first, then the old rows 0 and 1.
    QList<QList<double>> rows;
    for (const int row : order)
        rows += m_rows.at(row);
    m_rows = rows;
}

void TProductFamilyPartList::Build(TArvDbs& dbs, TKatalogKnotenList& families)
{
    m_parts.clear();
    m_matrix = TPartProductMatrix(families.Count());
    for (int family = 0; family < families.Count(); ++family) {
        TKatalogKnoten& node = families.GetNode(family);
        if (OnProgress)
            OnProgress(family + 1, families.Count(), node.GetCaption());
        for (int i = 0; i < node.GetPartsList().Count(); ++i)
            AddEntry(dbs, family, node.GetPartsList().GetEntry(i));
    }

    // Sorts the parts by their running numbers, and counts these anew.
    TArvRecords numbers;
    for (int part = 0; part < GetCount(); ++part) {
        TArvRecord number;
        number.SetValue(KATALOG::K_LFDNR, GetPart(part).GetSequenceNumber());
        number.SetInt64("PART", part);
        numbers.Add(number);
    }
    numbers.SortByKinds({{KATALOG::K_LFDNR, TSortKind::Natural}});
    QList<int> order;
    std::vector<std::unique_ptr<TPartWithOriginalKeys>> parts;
    for (const TArvRecord& number : numbers) {
        order += number.GetValue("PART").toInt();
        // Each index stands in the order once, so no part is moved twice. The new numbers count
        // from 1, as the size is taken after the append.
        parts.push_back(std::move(m_parts[size_t(order.last())]));
        parts.back()->SetSequenceNumber(FormatFiveDigits(int(parts.size())));
    }
    m_parts = std::move(parts);
    m_matrix.ArrangeRows(order);
}

// A part that stands twice in one family has the quantity of the later position.
void TProductFamilyPartList::AddEntry(const TArvDbs& dbs, int family, const TStueckListenEntry& entry)
{
    int part = FindSamePart(dbs, entry);
    if (part < 0) {
        part = GetCount();
        m_parts.push_back(std::make_unique<TPartWithOriginalKeys>());
        m_parts.back()->AssignEntry(entry);
        m_matrix.AddRow();
    }
    const double quantity = entry.GetQuantity();
    // GetAmount answers -1 for a missing cell, so a quantity of -1 goes in as 1.
    m_matrix.SetAmount(part, family, quantity == -1 ? 1 : quantity);
    // The key comes from the entry, so it keeps the original number when Build renumbers the part.
    m_parts[size_t(part)]->OccurrenceKeys.push_back(
        PositionKey({{entry.GetAssemblyNumber(), entry.GetAssemblyVersion()}, entry.GetSequenceNumber()}));
}

int TProductFamilyPartList::FindSamePart(const TArvDbs& dbs, const TStueckListenEntry& part) const
{
    static const QStringList ofPlace = {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR, KATALOG::K_MENGE};
    const auto found = std::ranges::find_if(
        m_parts, [&](const auto& known) { return known->MatchesPart(dbs, part, ofPlace); });
    return found == m_parts.end() ? -1 : int(found - m_parts.begin());
}

void TProductFamily::Clear()
{
    TKatalogKnoten::Clear();
    m_families.Clear();
    // This drops the OnProgress handler along with the parts.
    m_partList = {};
}

void TProductFamily::Load(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language)
{
    TKatalogKnoten::Load(dbs, assembly, language);
    BuildPartList();
}

void TProductFamily::AssignFrom(const TKatalogKnoten& other)
{
    TKatalogKnoten::AssignFrom(other);
    BuildPartList();
}

void TProductFamily::BuildPartList()
{
    LoadChildren(m_families, true);
    m_partList.Build(*GetDbs(), m_families);
}

bool TProductFamily::IsComplete() const
{
    // Without families all_of is true, and GetNode(0) is not reached.
    return TKatalogKnoten::IsComplete() && std::ranges::all_of(m_families, [this](const auto& family) {
               return family->GetLevel() != GetLevel() &&
                      family->GetLevel() == m_families.GetNode(0).GetLevel();
           });
}

TPrintMatrixData::TPrintMatrixData(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    TProductFamily family;
    family.Load(dbs, assembly, {});
    for (const auto& node : family.GetFamilies())
        Families.Add(node->GetNodeData().GetRecord());
    const TProductFamilyPartList& parts = family.GetPartList();
    for (int i = 0; i < parts.GetCount(); ++i) {
        // The part has the number that Build gave it. Its first occurrence key puts back the
        // assembly and number of the first list that has it; AddEntry leaves no part without a
        // key.
        TArvRecord record = parts.GetPart(i).GetRecord();
        for (const TArvKeyField& field : parts.GetPart(i).OccurrenceKeys.front())
            record.SetValue(field.name, field.value);
        Parts.Add(record);
    }
    Amounts = parts.GetMatrix();
}
