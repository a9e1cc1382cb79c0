// TProductFamily: an assembly whose sub-assemblies are variants of one product and share most of their parts.
// For a print it has one list with each part once, and the quantity of every variant beside the others.
#pragma once

#include "database/records/catalogue_node.h"

#include <functional>

// TPartProductMatrix: a row for each part, a column for each family.
class TPartProductMatrix
{
public:
    explicit TPartProductMatrix(int familyCount = 0) : m_familyCount(familyCount) {}

    int GetFamilyCount() const { return m_familyCount; }
    int GetRowCount() const { return int(m_rows.size()); }
    double GetAmount(int row, int family) const;  // -1 when there is no such one
    void SetAmount(int row, int family, double amount) { m_rows[row][family] = amount; }
    void AddRow() { m_rows.append(QList<double>(m_familyCount)); }
    void ArrangeRows(const QList<int>& order);  // the old places of the rows

private:
    int m_familyCount;
    QList<QList<double>> m_rows;
};

// A part of several lists, with all its positions there.
class TPartWithOriginalKeys : public TStueckListenEntry
{
public:
    std::vector<TArvKey> OccurrenceKeys;
};

class TProductFamilyPartList
{
public:
    std::function<void(int position, int count, const QString& family)> OnProgress;

    void Build(TArvDbs& dbs, TKatalogKnotenList& families);
    int GetCount() const { return int(m_parts.size()); }
    const TPartWithOriginalKeys& GetPart(int index) const { return *m_parts.at(size_t(index)); }
    const TPartProductMatrix& GetMatrix() const { return m_matrix; }

private:
    void AddEntry(const TArvDbs& dbs, int family, const TStueckListenEntry& entry);
    int FindSamePart(const TArvDbs& dbs, const TStueckListenEntry& part) const;  // -1 when there is none

    std::vector<std::unique_ptr<TPartWithOriginalKeys>> m_parts;
    TPartProductMatrix m_matrix;
};

class TProductFamily : public TKatalogKnoten
{
public:
    void Clear() override;
    void Load(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language) override;
    void AssignFrom(const TKatalogKnoten& other) override;
    bool IsComplete() const override;  // the families have one level, which is not its own

    const TKatalogKnotenList& GetFamilies() const { return m_families; }
    TProductFamilyPartList& GetPartList() { return m_partList; }

private:
    void BuildPartList();

    TKatalogKnotenList m_families;
    TProductFamilyPartList m_partList;
};

// TPrintMatrixData: the same as rows of KATALOG, for a print.
class TPrintMatrixData
{
public:
    TPrintMatrixData(TArvDbs& dbs, const TAssemblyKey& assembly);

    int GetFamilyCount() const { return Families.Count(); }
    const TArvRecord& GetFamily(int index) const { return Families.GetRecord(index); }
    double GetAmount(int part, int family) const { return Amounts.GetAmount(part, family); }

    TArvRecords Families;  // their headers
    TArvRecords Parts;     // each as it stands in the first list that has it
    TPartProductMatrix Amounts;
};
