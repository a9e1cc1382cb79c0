// TMainWindow: the viewer's main window: menus, buttons, status bar, and the pages between them.
#pragma once

#include "foundation/system/process_endpoint.h"
#include "foundation/text/multi_language_text.h"
#include "frame/page_registry.h"
#include "viewer/main_form.h"

class QActionGroup;
class QMenu;
class QStackedWidget;
class QToolButton;
class TArvStartBild;
class TFormBackground;
class TFormDlgEinstieg;
class THelpWindow;
class TMainToolBar;
class TNqBiAutoProgress;
class TNqProgressBar;
class TPluginCommands;
class TStatusBar;

// It has three pages: the user pages, one for each catalogue and each documentation that the project offers;
// the search; the basket.
//
// Implemented in a file a duty: main_window.cpp (its controls), main_window_start.cpp, main_window_pages.cpp,
// main_window_requests.cpp, main_window_links.cpp, main_window_commands.cpp, main_window_plugins.cpp.
class TMainWindow : public TArvMainForm, public TPageHost
{
    Q_OBJECT

public:
    enum TPage
    {
        UserPages,
        SearchPage,
        BasketPage
    };

    TMainWindow(const TArvSession& session, TStartOptions options, TPageRegistry registry);
    ~TMainWindow() override;

    bool IsStarted() const { return m_isStarted; }
    void SelectPage(TPage page, int userPage = 0);
    TArvViewerForm* ActiveView() const;  // none while the work area is empty
    int UserPageCount() const { return int(m_userPages.size()); }
    TArvViewerForm* UserPageForm(int index) const;  // none for a wrong index

    // TPageHost
    bool HasBasket() const override { return m_basketPage != nullptr; }
    bool HasRelatedInfo() const override { return m_relatedInfo != nullptr; }
    bool IsRelatedInfoPageVisible(const QString& subject, const QString& page = {}) const override;
    bool HasDocumentLinks() const override;
    bool ShowDocumentLinks(TArvForm& asker, const TRelInfoPart& part) override;
    bool IsAssemblyInCataloguePage(const TAssemblyKey& assembly) const override;
    void ShowCatalogueRow(const TPositionKey& position) override;
    void ShowAssemblyPath(const TAssemblyPath& path, const QString& runningNumber) override;
    void ShowAssemblySheet(const TAssemblyKey& assembly, int sheet) override;
    void RefreshCataloguePages() override;
    void RefreshViews() override;
    bool IsChapterInDocumentPage(const TDocumentKey& document) const override;
    void ShowDocumentFromRelatedInfo(const TDocumentKey& document, const QString& position) override;
    void ShowSearchPage() override { SelectPage(SearchPage); }
    void ShowSelectedPartHit() override;
    void ShowSelectedDocumentHit() override;
    bool IsSelectedSearchPart(const TPositionKey& position) const override;
    std::optional<TAssemblyKey> SelectAssembly(TArvForm& asker, const TAssemblyKey& root,
                                               const TAssemblyKey& current) override;
    TArvRecords ChooseHistoryParts(TArvForm& asker, const QString& material, const QString& version,
                                   bool older) override;
    void AddToBasket(const TPositionKey& position) override;
    void AddRecordsToBasket(const TArvRecords& positions, bool resolvesHistory) override;
    bool RunLinkCommand(const QString& command, bool checkOnly) override;
    void QueueLinkCommand(const QString& command) override;
    void QueueAcrobatLink(const QString& command) override;

    // TArvForm
    TArvDbs& GetQuotationDbs() const override;
    bool IsQuotationSystem() const override { return m_basketPage && m_basketPage->IsQuotationSystem(); }
    void DoIdle(bool& done) override;
    void RefreshTexts() override;
    void ShowProgress(bool isBusy) override;
    void ShowProgressPosition(int position, int maximum) override;
    void ShowHelp(int context) override;

signals:
    void Started();  // a project is open and its first page shows

protected:
    bool CreateViews() override;
    bool StartUp() override;
    void StartHasFailed() override;
    std::optional<QString> ChooseProject() override;
    void ShowStartScreen() override;
    void HideStartScreen() override;
    void FillHistoryEntry(THistoryObject& entry) override;
    void GoToHistoryEntry(const THistoryObject& entry) override;
    bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const override;

    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;  // the buttons for back and forward
    void showEvent(QShowEvent* event) override;

private:
    struct TUserWindowListType
    {
        TArvViewerForm* form;
        QAction* action;  // the form's
        TArvMultiSprache caption;
        bool isFromDatabase;  // else the caption is in the language of the interface
    };

    // What is both a menu item and a button is one action.
    struct TActions
    {
        QAction *openProject, *mainSelection, *search, *basket, *back, *forward;
        QAction *printDocument, *printOrder;
        QAction *update, *emailOptions, *selectPrices, *importPrices, *autoPreview;
        QMap<TPrintScope, QAction*> printCatalogue;
    };

    // Controls
    void CreateMenus();
    void CreateStatusBar();
    void ArrangeToolButtons();
    void UpdateCommands();  // which of them the project offers
    void UpdatePrintCommands();
    void UpdateMainSelectionButton();
    void LoadLogos();
    void ShowClock();
    void ShowLanguageIndicator();
    void SetWorkAreaHidden(bool hide);

    // Start and end
    void CreateFixedPages();
    void MakeStartScreen();
    void RemoveViews();
    void SizeWindow();
    bool OpenDatabase();
    bool OpenFirstPages();
    void DatabaseStateChanged();
    void FilterChanged();
    void RemindOfUpdates();
    void AskKeepFilters();
    bool MayCloseProject();
    void PrepareToClose();

    // Pages
    void AdoptPage(TArvViewerForm& page);
    void AddUserPage(TArvViewerForm& form, const TArvMultiSprache& caption, bool isFromDatabase,
                     const QIcon& picture);
    TCataloguePage* MakeCataloguePage(const TAssemblyKey& root);
    TDocumentPage* MakeDocumentPage(const TDocumentKey& root);
    void AddStructurePage(const TArvRecord& row);
    void AddDefaultPages();
    void RemoveUserPages();
    void RefreshUserPageCaptions();
    void SetSearchScope();
    void UpdateUpdateMarks();
    bool HasMainSelection(bool withChoice = false) const;
    bool ChooseMainSelection();
    void BuildMainSelection(const QString& node, const QString& version);
    template <typename TKind>
    QList<TKind*> PagesOf() const
    {
        QList<TKind*> pages;
        for (const TUserWindowListType& page : m_userPages)
            if (auto* form = qobject_cast<TKind*>(page.form))
                pages += form;
        return pages;
    }
    int IndexOfUserPage(const TArvViewerForm& form) const;
    void SelectUserPage(const TArvViewerForm& form) { SelectPage(UserPages, IndexOfUserPage(form)); }

    // Requests
    TCataloguePage* FindCataloguePage(const TAssemblyKey& assembly) const;  // the first that reaches it
    TDocumentPage* FindDocumentPage(TDocumentKey& document) const;  // fills in a language that is missing
    void ShowRelatedInfo(TRelInfoData request);

    // Plug-ins
    void ListenToPlugins();
    void StopListeningToPlugins();

    // Links
    void ReceiveHandOver(const QByteArray& argumentBlock);
    bool WMLinkCommand(const QByteArray& message);
    void HandleStartOptions(const TStartOptions& options);
    void ImportPriceFile(const QString& fileName);
    void Queue(std::function<void()> work);
    void WMRunQueuedLink();
    bool LinkShowDocument(bool checkOnly, TDocumentKey document, const QString& position);
    bool LinkShowChapter(bool checkOnly, const TDocumentKey& chapter, const QString& position = {});
    bool LinkShowPart(bool checkOnly, const TAssemblyKey& assembly, const QString& material,
                      const QString& materialVersion, const QString& sheet = {});
    bool LinkShowMaterial(bool checkOnly, const QString& material, const QString& version);
    bool LinkShowImage(bool checkOnly, const QString& drawing, const QString& version);
    bool LinkShowStructure(bool checkOnly, const QString& node, const QString& version);
    bool LinkShowPath(bool checkOnly, const TAssemblyPath& path);

    // Commands
    void ProjektOeffnenClick();
    void OpenAnotherProject(std::optional<QString> fileName);
    void StartUpdate(bool checksAtOnce);
    void RunUpdateManager(bool checksAtOnce);
    bool UpdatesEnabled() const;
    bool UpdateMarksEnabled() const;
    void Sprache1Click();
    void ImportPricesClick();
    void Menu_BestAdrUpdateClick();
    void AutoPreviewClick(bool isOn);
    void ShowAboutBox(bool endsByItself);

    const TPageRegistry m_registry;

    QMenuBar* m_menuBar;
    QMenu* m_viewMenu = nullptr;
    QMenu* m_printMenu = nullptr;
    TActions m_actions = {};
    QActionGroup* m_pageActions;
    TMainToolBar* m_toolBar;
    QStackedWidget* m_workArea;
    TStatusBar* m_statusBar;
    TNqBiAutoProgress* m_busySign = nullptr;
    TNqProgressBar* m_progressBar = nullptr;
    QToolButton* m_languageButton = nullptr;
    QPixmap m_smallLogo;
    std::unique_ptr<TPluginCommands> m_pluginCommands;

    // Forms that it owns. Those of a project go with it.
    QList<TUserWindowListType> m_userPages;
    TSearchPage* m_searchPage = nullptr;
    TFormBestell* m_basketPage = nullptr;
    TRelatedInfoWindow* m_relatedInfo = nullptr;
    TFormBackground* m_background = nullptr;
    TArvStartBild* m_startScreen = nullptr;
    TFormDlgEinstieg* m_startSelection = nullptr;
    THelpWindow* m_help = nullptr;

    TPage m_page = UserPages;
    int m_userPage = 0;
    bool m_isStarted = false;  // not while the pages are being replaced
    bool m_isClosed = false;
    bool m_hasUserSettings = false;  // they were loaded, and so may be saved
    bool m_selectionOffersChoice = true;
    bool m_hasUsedStartOptions = false;

    TProcessListener m_handOver;
    TProcessListener m_linkChannel;
    QList<std::function<void()>> m_queue;  // of links and price files
    bool m_isRunningQueued = false;
};
