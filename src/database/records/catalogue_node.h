// TKatalogKnoten: an assembly as one object, with its header, caption, sheets and parts list (TStueckliste).
#pragma once

#include "database/records/assembly_record.h"
#include "database/records/position_record.h"
#include "database/records/sheet_records.h"

// The positions without the header row, in the natural order of their running numbers.
class TStueckliste : public TAssemblyList<TStueckListenEntry>
{
public:
    void Init(TArvDbs& dbs, const TAssemblyKey& assembly);
    void AssignFrom(const TStueckliste& other);
    TStueckListenEntry& GetEntry(int index) { return GetItem(index); }

    // For whoever numbers positions. The list itself never does.
    void SetManualNumbering(bool isManual) { m_isNumberedManually = isManual; }
    bool IsNumberedManually() const { return m_isNumberedManually; }

protected:
    TArvRecords ReadRows(TArvDbs& dbs, const TAssemblyKey& assembly) const override;

private:
    bool m_isNumberedManually = false;
};

class TKatalogKnotenList;

// The number "0" without a version is the whole catalogue. Parts list and sheets follow a key that is changed
// in the header with SetValue; updating the header moves their rows.
class TKatalogKnoten
{
public:
    TKatalogKnoten();
    virtual ~TKatalogKnoten() = default;

    virtual void Clear();  // keeps the language
    void InitEmpty(TArvDbs& dbs);
    // Without a language, in that of the database. A missing header is told by the header record's errors.
    virtual void Load(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language = {});
    virtual void AssignFrom(const TKatalogKnoten& other);
    virtual bool IsComplete() const;

    TArvDbs* GetDbs() const { return m_dbs; }
    const QString& GetLanguage() const { return m_language; }
    const QString& GetCaption() const { return m_caption; }
    bool IsWholeCatalogue() const { return m_header.IsWholeCatalogue(); }
    QString GetLevel() const { return m_header.GetLevel(); }
    QString GetAssemblyNumber() const { return m_header.GetAssemblyNumber(); }
    QString GetAssemblyVersion() const { return m_header.GetAssemblyVersion(); }
    TAssemblyKey GetAssembly() const { return {GetAssemblyNumber(), GetAssemblyVersion()}; }
    const TMaterial& GetMaterial() const { return m_header.GetMaterial(); }
    const TKnotenDaten& GetNodeData() const { return m_header; }
    TKnotenDaten& GetNodeData() { return m_header; }
    TStueckliste& GetPartsList() { return m_partsList; }
    TKnotenZeichnungen& GetSheets() { return m_sheets; }

    // The sub-assemblies in the order of the parts list, in the language of the database.
    void LoadChildren(TKatalogKnotenList& children, bool eachOnce);

private:
    void OnNodeKeyChanged(const QString& field, const QString& value);

    TArvDbs* m_dbs = nullptr;
    QString m_language = "undefined";
    QString m_caption;
    TKnotenDaten m_header;
    TStueckliste m_partsList;
    TKnotenZeichnungen m_sheets;
};

// An index of -1 stands for none.
class TKatalogKnotenList : public TOwningList<TKatalogKnoten>
{
public:
    const TKatalogKnoten& GetNode(int index) const { return GetItem(index); }
    TKatalogKnoten& GetNode(int index) { return GetItem(index); }
    int IndexOfAssembly(const TAssemblyKey& assembly) const;
    int IndexOfNode(const TKatalogKnoten& node) const;
    int AddUnique(std::unique_ptr<TKatalogKnoten> node);  // drops one whose assembly is listed
    void AssignNodes(const TKatalogKnotenList& other);    // in place of its own, plain nodes
};
