// TArvKapitelTreeView: the tree of chapters. A level is read one ahead of what the user has opened.
#pragma once

#include "documents/chapters.h"
#include "frame/arv_form.h"

#include <QAction>

class QMenu;
class TNqGridItem;
class TNqStringGrid;
struct TNqCellStyle;
struct TNqGridSpot;

class TArvKapitelTreeView : public TArvForm
{
    Q_OBJECT

public:
    explicit TArvKapitelTreeView(TNqForm* owner);

    // The next three settings count from the next loading on.
    void SetUseDisplayFilter(bool isOn) { m_usesDisplayFilter = isOn; }
    void SetShowUpdateMarks(bool isOn) { m_showsUpdateMarks = isOn; }
    void SetShowNotes(bool isOn) { m_showsNotes = isOn; }
    bool GetShowNotes() const { return m_showsNotes && !m_areNotesRefused; }
    void SetRelatedInfoMenuVisible(bool isVisible) { m_infoAction->setVisible(isVisible); }

    void SetRootDocument(const TDocumentKey& node);
    void LoadTree();  // open branches and the selection stay, as far as they still exist
    void RefreshNoteMarks();
    void ReloadItem(TNqGridItem& item);  // the chapters below it, unless they are in sight

    // The path to a chapter that shows the document, or to the chapter that opens the node. Empty when the
    // root doesn't lead there. Chapters that open a document in another program come last.
    TChapterPath FindDocumentChapter(const TDocumentKey& document) const;
    TChapterPath FindChapter(const TDocumentKey& node) const;

    // Selecting a chapter that doesn't exist is false, and the selection stays.
    bool SelectPath(const TChapterPath& path);
    bool GotoChapter(const TDocumentKey& node) { return SelectPath(FindChapter(node)); }
    bool SelectChapter(const TDocumentKey& node, const QString& runningNumber);  // else the node's first
    bool SelectDocumentChapter(const TDocumentKey& document)
    {
        return SelectPath(FindDocumentChapter(document));
    }
    bool SelectLinkedChapter(const TDokuKnotenObject& link) { return SelectDocumentChapter(link.document); }
    void Select(TNqGridItem& item);

    TNqStringGrid& TreeView() const { return *m_treeView; }
    static const TDokuKnotenObject& ChapterOf(TNqGridItem& item);
    const TDokuKnotenObject* SelectedChapter() const;
    std::optional<TRelInfoDocument> SelectedRequest() const;  // the same, as others ask about it
    TChapterPath SelectedPath() const;

    void MarkHit();  // the selected chapter
    void ClearHitMarks();
    void RequestRelatedInfo(const QString& preferredKey = {});  // of the selected chapter

signals:
    void ChapterSelected();  // another one, or none
    void ChapterClickedAgain();
    void ChapterActivated();  // by a double click, or by Enter

private:
    struct TChapterItem;
    static TChapterItem& DataOf(TNqGridItem& item);
    static TChapterPath PathOf(TNqGridItem* item);

    void AddChapters(TNqGridItem* parent, const QList<TDokuKnotenObject>& chapters);
    QList<TDokuKnotenObject> ReadChaptersBelow(TNqGridItem& item) const;
    TNqGridItem* FollowPath(const TChapterPath& path);
    TChapterPath FindPath(const TKapitelVerwendung& chapters) const;
    void ReadNotesAround(TNqGridItem& item) const;
    void AskForMarks(TChapterItem& item) const;
    void AddLooks(TNqGridItem& item, TNqCellStyle& style) const;
    void IconClicked(const TNqGridSpot& spot);
    void TellSelection();
    void ShowPopupMenu(const QPoint& point);

    TNqStringGrid* m_treeView;
    QMenu* m_popupMenu;
    QAction* m_infoAction;
    QAction* m_notesAction;
    TDocumentKey m_root;
    TChapterPath m_toldPath;  // for which ChapterSelected came last
    TChapterPath m_hitPath;
    bool m_usesDisplayFilter = false;
    bool m_showsUpdateMarks = false;
    bool m_showsNotes = false;
    bool m_areNotesRefused = false;  // by a plug-in, when the tree was loaded
};
