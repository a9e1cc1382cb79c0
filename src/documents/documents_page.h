// TFormStdDoku, the documents page: the tree of chapters at the left, the chapter's document at the right.
#pragma once

#include "documents/chapters.h"
#include "documents/document_viewer.h"
#include "frame/pages.h"

#include <QTimer>

class QPushButton;
class QStackedWidget;
class TArvKapitelTreeView;
class TBar;
class TEmptyNotice;
class TSplitter;
struct TPageRegistry;

void RegisterDocumentPages(TPageRegistry& registry);

struct TFormStdDokuHistory
{
    TChapterPath chapter;  // its number in the tree would change whenever a branch is read
    TReadersPlace place;
};

// Implemented in a file a duty: documents_page.cpp, documents_page_reading.cpp.
class TFormStdDoku : public TDocumentPage
{
    Q_OBJECT

public:
    TFormStdDoku(TArvForm& owner, TPageHost& host);

    std::function<TArvDokuForm*(TArvForm& owner, const QString& fileName)> OnCreateViewer;

    void SetShowUpdateMarks(bool isOn) override;
    void SetShowNotes(bool isOn);
    bool GetShowNotes() const;
    void SetUseDisplayFilter(bool isOn);
    void SetRootDocument(const TDocumentKey& root) override;
    TDocumentKey GetRootDocument() const override { return m_root; }
    void LoadTree() override;
    void RefreshNoteMarks() override;

    bool HasDocument(const TDocumentKey& document) const override;
    bool HasChapter(const TDocumentKey& chapter) const override;
    void SelectDocumentChapter(const TDocumentKey& document) override;
    void GotoChapter(const TDocumentKey& chapter, const QString& position) override;
    void GoToPosition(const QString& position) override;
    void SearchInDocument(const QString& word) override;
    std::optional<TRelInfoDocument> GetShownChapter() const override;
    bool CanPrint() const override;
    void Print() override;

    TArvKapitelTreeView& ChapterTree() const { return *m_tree; }
    TArvDokuForm* Viewer() const { return m_viewer; }
    const TDokuKnotenObject* SelectedNodeData() const;

    void SetActive(bool active) override;
    void RefreshData() override;
    void DisplayFilterChanged(TArvForm& sender) override;
    void DoIdle(bool& done) override;
    void FillHistoryEntry(THistoryObject& entry) override;
    bool GoToHistoryEntry(const THistoryObject& entry) override;
    bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const override;

protected:
    void RefreshTexts() override;

private:
    QWidget* MakeTreeSide();
    QWidget* MakeDocumentSide();
    QWidget* MakeHitBar();
    void UpdateToolbar();
    void ShowChapterStatus();

    bool SelectAndOpen(const std::function<bool()>& select);  // also the same again
    bool Select(const std::function<bool()>& select);
    void ChapterSelected();
    void FocusDocument();
    void OpenChapter();
    void ShowDocumentOfChapter();
    void OpenDocument(const TDokuKnotenObject& chapter);
    void ReloadChangedDocument();
    void CloseDocument();
    void OpenOutside();  // when the chapter is for another program
    void OpenOutsideAtRest();
    void ShowNotice(const QString& picture, const QString& why, const QString& whatHelps = {});
    void FollowViewer();
    void GoToHit(int index);
    void UpdateHitBar();

    TPageHost& m_host;
    TSplitter* m_splitter;
    TArvKapitelTreeView* m_tree;
    TBar* m_toolbar = nullptr;
    QAction* m_filter = nullptr;
    QLabel* m_filterState = nullptr;
    QAction* m_relatedInfo = nullptr;
    QStackedWidget* m_documentArea = nullptr;
    TEmptyNotice* m_notice = nullptr;
    QPushButton* m_openOutside = nullptr;
    QTimer m_selectionRests;  // on a chapter that another program opens
    QWidget* m_hitBar = nullptr;
    QPushButton* m_previousHit = nullptr;
    QPushButton* m_nextHit = nullptr;

    TDocumentKey m_root;
    bool m_usesDisplayFilter = false;
    bool m_isSelecting = false;  // the page itself does

    TDocumentKey m_document;
    QString m_fileName;
    QDateTime m_fileTime;
    TArvDokuForm* m_viewer = nullptr;
    TArvDokuForm* m_printed = nullptr;  // stays until it is printed, whatever the user opens meanwhile
    std::optional<QString> m_followedPosition;  // to which the selected chapter belongs

    QString m_searchText;
    QStringList m_hits;
    int m_hitIndex = 0;
};
