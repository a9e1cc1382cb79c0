// TPrintDataObjectCatalog: all assemblies of a catalogue, for their print as one document.
#pragma once

#include "prints/assembly_data.h"
#include "prints/catalogue/assembly_list.h"
#include "prints/catalogue/assembly_structure.h"
#include "prints/catalogue/page_table.h"
#include "prints/catalogue/product_family.h"
#include "sql/many_keys.h"

class TPrintConfig;

// An entry of a keyword index. No layout object prints one so far.
struct TPrintKeyword
{
    TArvKey position;
    int pageIndex = -1;  // it was never printed
    QString material = {};
    QString materialVersion = {};
};

// Implemented in a file a duty: catalogue_data.cpp, catalogue_data_lists.cpp, catalogue_data_pages.cpp.
class TPrintDataObjectCatalog : public TPrintDataObjectBaseStkListen
{
public:
    using TPrintDataObjectBaseStkListen::TPrintDataObjectBaseStkListen;

    // Set by whoever sets up the run. Without print languages, a layout that names them by number gets
    // German.
    QStringList PrintLanguages;
    QString DrawingLanguage;

    TPrintConfig* GetCatalogLayout() const;

    // The assembly that is being printed
    bool AllAssembliesDone() const { return m_index >= m_printList.Count(); }
    void NextAssembly();
    QString GetCurrentLevel();
    TAssemblyKey GetCurrentAssembly() const;
    const TPrintMatrixData* GetMatrixData() const { return m_matrix ? &*m_matrix : nullptr; }
    const TArvRecord* GetAssemblyRecord() const override;
    int GetAssemblyIndex() const override { return m_index; }

    // The print list
    int FindAssemblyIndex(const TAssemblyKey& assembly, int start) const
    {
        return m_printList.Find(assembly, start);
    }
    int GetPathDepth(int index) const;  // 1 for the root, 0 for an index without an assembly

    // Pages. What isn't printed has empty texts.
    void RecordAssemblyPage(int assemblyIndex, int pageIndex, bool isInContents) override;
    void SetPartsListEndPage(int pageIndex) { m_endPage = pageIndex; }
    QString GetAssemblyPageText(int assemblyIndex) const;
    QString GetAssemblyPageCountText(int assemblyIndex) const;
    QString GetAssemblyChapter(int assemblyIndex) const;
    QString GetChaptersText(int pageIndex) const;

    // Keywords
    void RecordKeywordEntry(const TArvRecord& record);
    void CompleteKeywordEntries();  // with those that were not printed
    void ResetKeywordCursor() { m_keywordCursor = 0; }
    void Refresh() override { m_regroupsKeywords = true; }

    void BeginPrint() override;
    void LoadData(const TAssemblyKey& assembly, bool withMatrix, const QString& drawingLanguage) override;
    TPrintPropertySort* GetSortProperty() override;
    QString GetPlaceholderValue(const QString& name) override;
    QString GetMainAssemblyDrawingFile() override;
    QStringList GetPrintLanguages() const override { return PrintLanguages; }
    QString ResolveLanguage(const QString& choice) const override;

protected:
    void FillDatabaseFields(const TArvRecord* record, const TPrintFields& fields) override;

private:
    // The lists
    void BuildAssemblyLists();
    void WalkAssembly(TPrintBaugruppenDatenList& list, const TAssemblyKey& assembly, bool repeats,
                      QList<int>& chapters, TPrintPropertySort& sort, QList<TAssemblyKey>& path,
                      const TArvRecord* reference);
    void SortAssemblyList(TPrintBaugruppenDatenList& list, TPrintPropertySort& sort);
    bool IsPrintable(const TPrintBaugruppenDaten& item);
    void LoadCurrentAssembly();
    void SkipFilteredAssemblies();
    bool LevelUsesMatrix(const QString& level) const;
    void LoadMatrix(const TAssemblyKey& assembly);

    // Values
    void FillHigherLevelField(TPrintPropertyTextDataField& field);
    const TArvRecord* FindHigherLevelRecord(const TPrintConfigDataFromHigherLevel& rule);
    QString GetPartProperty(const TArvRecord& row, const TPrintPropertyTextDataField& field);
    bool MayHaveProperties(const TArvRecord& row);

    // Pages
    void PropagatePageToAncestors(int assemblyIndex, int pageIndex);
    int FindContentsEntry(int printIndex) const;

    std::optional<TPrintStructure> m_structure;
    TPrintBaugruppenDatenList m_printList;
    TPrintBaugruppenDatenList m_contentsList;
    int m_index = 0;
    std::optional<TPrintMatrixData> m_matrix;
    std::optional<TArvRecord> m_rootHeader;
    std::optional<QString> m_mainDrawing;
    std::vector<TStoredKeys> m_propertyKeys;  // of the current parts list

    TPrintPageTable m_pages;
    int m_endPage = -1;  // of the parts lists
    std::vector<TPrintKeyword> m_keywords;
    int m_keywordCursor = 0;
    bool m_regroupsKeywords = false;
};
