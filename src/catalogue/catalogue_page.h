// TFormTreeImageView, the catalogue page: the tree of assemblies beside the assembly form, always in step.
#pragma once

#include "frame/pages.h"

class TFormArvTreeView;
class TFormStdStueckListe;
class TSplitter;
struct TGearLink;
struct TPageRegistry;

void RegisterCataloguePages(TPageRegistry& registry);

class TFormTreeImageView : public TCataloguePage
{
    Q_OBJECT

public:
    TFormTreeImageView(TArvForm& owner, TPageHost& host);

    TFormArvTreeView& Tree() const { return *m_tree; }
    TFormStdStueckListe& PartsList() const { return *m_partsList; }

    void ApplySettings(const TCataloguePageSettings& settings) override;
    void SetAutoPreview(bool isOn) override;
    void SetUpdateMarks(bool isOn) override;
    void SetShowTree(bool isShown);

    void SetRoot(const TAssemblyKey& root) override;
    TAssemblyKey GetRoot() const override;
    TAssemblyKey GetShownAssembly() const override;
    bool IsAssemblyReachable(const TAssemblyKey& assembly) const override;

    void ShowAssemblyInTreeAndList(const TAssemblyKey& assembly) override;
    void ShowAssembly(const TAssemblyKey& assembly, int sheet) override;
    void ShowAssemblyOf(const TPositionKey& position) override;
    void ShowAssemblyWith(const TAssemblyKey& assembly, const TMaterialKey& part) override;
    void ShowAssemblyAlongPath(const TAssemblyPath& path) override;
    bool SelectPosition(const QString& runningNumber) override;
    bool SelectPartByMaterial(const TMaterialKey& material) override;
    bool SelectPartByNumber(const QString& typed) override;
    bool ShowSheetByIndexText(const QString& index) override;

    int SheetCount() const override;
    bool IsPreviewMode() const override;
    bool CanPrint() const override;
    bool CanPrintSection() const override;
    void PrintCurrent(TPrintScope scope) override;
    void RecolourRows() override;
    void RefreshNoteMarks() override;
    void RefreshTree() override;
    void ReloadRows() override;

    void SetActive(bool active) override;
    void RefreshData() override;
    void RefreshTexts() override;
    void SetLogo(const QPixmap& logo) override;
    void FillHistoryEntry(THistoryObject& entry) override;
    bool GoToHistoryEntry(const THistoryObject& entry) override;
    bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const override;

private:
    QString ReadChangeMark() const;
    bool IsOutdated() const;  // others have changed the catalogue since
    void ConnectPartsList();
    void TreeSelectionChanged();
    void PartsListNavigated();
    void SyncTreeToPartsList();
    bool RebuildTree();  // false when the old path leads nowhere now
    void ShowTreeToggled();
    void LinkClicked(const TGearLink& link);
    void ApplyTreeWidth();

    TSplitter* m_splitter;
    TFormArvTreeView* m_tree;
    TFormStdStueckListe* m_partsList;
    THistoryObject m_placeAtClosing;
    QString m_changeMark;      // of the catalogue, from before what is shown was read
    bool m_isSyncing = false;  // one of the two is being led to the other, and its echo is not heard
    bool m_isDrawingLoading = false;
};
