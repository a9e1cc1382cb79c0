// TFormStdSucheUndPdf: the search page, for parts, for documents, and for both at once.
#pragma once

#include "frame/pages.h"
#include "search/part_criteria.h"

#include <array>

class QLineEdit;
class QSplitter;
class QStackedWidget;
class QTabBar;
class TDocumentHitList;
class THitList;
class TPartHitList;
class TSearchPanel;
struct TReplacedPart;
struct TPageRegistry;

void RegisterSearchPage(TPageRegistry& registry);

// Implemented in a file a duty: search_page.cpp, search_page_searches.cpp.
class TFormStdSucheUndPdf : public TSearchPage
{
    Q_OBJECT

public:
    enum TKind : quint8
    {
        Parts,
        Documents,
        Combined
    };

    // Each kind keeps what was typed and found while another is shown.
    struct TPane
    {
        QSplitter* splitter = nullptr;
        TSearchPanel* panel = nullptr;
        TPartHitList* parts = nullptr;  // it has one of these, or both
        TDocumentHitList* documents = nullptr;
        std::optional<int> movedWidth;  // of the panel

        QList<THitList*> Lists() const;
        THitList* ListWithHits() const;  // the one with the focus, or else the first; none without hits
    };

    TFormStdSucheUndPdf(TArvForm& owner, TPageHost& host);
    ~TFormStdSucheUndPdf() override;

    void SetPartSearchVisible(bool isVisible) override { SetKindVisible(Parts, isVisible); }
    void SetDocumentSearchVisible(bool isVisible) override { SetKindVisible(Documents, isVisible); }
    void SetCombinedSearchVisible(bool isVisible) override { SetKindVisible(Combined, isVisible); }
    void SetFullTextAtStart(bool isOn) override { m_startsWithDocuments = isOn; }
    void SetSearchHistory(bool isOn) override { m_offersHistory = isOn; }
    void AttachQuickSearch(QToolBar* bar) override;
    void QuickSearchFor(const QString& word) override;

    void SetSearchAssembly(const TAssemblyKey& scope) override;
    void SetSearchDocument(const TDocumentKey& scope) override;

    std::optional<TPositionKey> GetSelectedPart() const override;
    std::optional<TAssemblyKey> GetSelectedAssembly() const override;
    std::optional<TDocumentHit> GetSelectedDocumentHit() const override;
    void ClearSearches() override;
    void StoreState() override;

    void SetActive(bool active) override;
    void DatabaseChanged(TArvDbs& dbs, bool& continueToChildren) override;
    void DisplayFilterChanged(TArvForm&) override { RepeatSearches(); }
    void Requery(int, int) override { RepeatSearches(); }
    QIcon GetPageIcon() const override;

    void ShowKind(TKind kind);
    const TPane& Pane(TKind kind) const { return m_panes[kind]; }

protected:
    void RefreshTexts() override;

private:
    struct TPartSearch
    {
        QString number = {};                     // that may have been replaced
        QList<QList<TPartCriteria>> wider = {};  // what else to look for, until something is found
        int widerCount = 0;                      // of those that have begun
        bool isAwaited = true;                   // else it opens no hit, and offers nothing
    };

    void MakePane(TKind kind);
    void SetKindVisible(TKind kind, bool isVisible);
    const TPane& CurrentPane() const;
    void ShowStatus();
    void ShowScope();
    void LoadState();

    void Search(TKind kind);
    void QuickSearch();
    void AskForAnotherWord();  // in the quick search
    void PartSearchFinished(const TPane& pane);
    void OfferSuccessors(TPartHitList& list, const TReplacedPart& part);
    void ChooseScope();
    void RepeatSearches();
    void RepeatPartSearch(TPartHitList& list);

    TPageHost& m_host;
    QTabBar* m_kinds;
    QStackedWidget* m_stack;
    std::array<TPane, 3> m_panes;
    QPointer<QLineEdit> m_quickField;
    QPointer<QAction> m_quickAction;  // that holds the field in its bar

    bool m_startsWithDocuments = false;
    bool m_offersHistory = false;
    bool m_wasActive = false;
    TAssemblyKey m_root = {"0"};
    TAssemblyKey m_scope = m_root;  // the user's choice
    TDocumentKey m_documentRoot;

    QHash<const TPartHitList*, TPartSearch> m_searches;
    bool m_goesToOnlyHit = false;
    const TPartHitList* m_chosenParts = nullptr;  // where the user has chosen last
    const TDocumentHitList* m_chosenDocuments = nullptr;
};
