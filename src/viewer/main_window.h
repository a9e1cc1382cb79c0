// TMainWindow: the viewer's main window: menus, buttons, status bar, and the pages between them.
#pragma once

#include "frame/page_registry.h"
#include "interface/grid/typed_text.h"
#include "viewer/link_commands.h"
#include "viewer/main_form.h"
#include "viewer/main_selection.h"
#include "viewer/user_pages.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>

class QActionGroup;
class QMenu;
class QStackedWidget;
class TArvStartBild;
class TFormBackground;
class THelpWindow;
class TMainStatusBar;
class TMainToolBar;
class TPluginCommands;
class TPrintMenu;

// The window has three pages: the user pages, one for each catalogue and each documentation that the project
// offers; the search; the basket.
//
// A duty that has fields of its own is a class, which the window holds: TLinkCommands, TMainSelection,
// TUserPages, TPluginCommands, TPrintMenu and the two bars. The window itself brings these together:
// main_window.cpp (its controls), main_window_start.cpp, main_window_pages.cpp, main_window_requests.cpp,
// main_window_commands.cpp, main_window_plugins.cpp.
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
    int UserPageCount() const { return m_userPages.Count(); }
    TArvViewerForm* UserPageForm(int index) const
    {
        return m_userPages.Form(index);
    }  // none for a wrong index
    void SelectUserPage(const TArvViewerForm& form) { SelectPage(UserPages, m_userPages.IndexOf(form)); }

    bool HasMainSelection(bool withChoice = false) const;
    void BuildMainSelection(const TStructureNode& node);
    void ImportPriceFile(const QString& fileName);

    // TPageHost
    bool HasBasket() const override { return m_basketPage != nullptr; }
    bool HasRelatedInfo() const override { return m_relatedInfo != nullptr; }
    bool IsRelatedInfoPageVisible(const QString& subject, const QString& page = {}) const override;
    bool HasDocumentLinks() const override;
    bool ShowDocumentLinks(TArvForm& asker, const TRelInfoPart& part) override;
    bool IsAssemblyInCataloguePage(const TAssemblyKey& assembly) const override
    {
        return m_userPages.FindCatalogue(assembly) != nullptr;
    }
    QString NameCataloguePages() const override;
    void ShowCatalogueRow(const TPositionKey& position) override;
    void ShowAssemblyPath(const TAssemblyPath& path, const QString& runningNumber) override;
    void ShowAssemblySheet(const TAssemblyKey& assembly, int sheet) override;
    void RefreshCataloguePages() override;
    void RefreshViews(bool withRows = false) override;
    void RefreshNoteMarks() override;
    void KeepPlace() override { AddHistoryEntry(); }
    bool ReturnToPlace(const std::function<bool(const std::any& data)>& isMeant) override
    {
        return ReturnToHistoryEntry(isMeant);
    }
    bool IsChapterInDocumentPage(const TDocumentKey& document) const override;
    void ShowDocumentFromRelatedInfo(const TDocumentKey& document, const QString& position) override;
    void ShowSearchPage() override { SelectPage(SearchPage); }
    void QuickSearchFor(const QString& word) override;
    void ShowSelectedPartHit() override;
    void ShowSelectedDocumentHit() override;
    bool IsSelectedSearchPart(const TPositionKey& position) const override;
    std::optional<TAssemblyKey> SelectAssembly(TArvForm& asker, const TAssemblyKey& root,
                                               const TAssemblyKey& current) override;
    TArvRecords ChooseHistoryParts(TArvForm& asker, const TMaterialKey& material, bool older) override;
    bool CanPrintPartsLists() const override { return true; }
    void PrintAssemblyPartsList(TArvForm& asker, const TPartsListPrintJob& job) override;
    bool AddToBasket(const QList<TBasketAddition>& picked) override;
    bool RunLinkCommand(const QString& command, bool checkOnly) override
    {
        return m_links.RunLinkCommand(command, checkOnly);
    }
    void QueueLinkCommand(const QString& command) override { m_links.QueueLinkCommand(command); }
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
    bool GoToHistoryEntry(const THistoryObject& entry) override;
    bool SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const override;

    bool eventFilter(QObject* object, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    // What is both a menu item and a button is one action.
    struct TActions
    {
        QAction *openProject, *mainSelection, *search, *basket, *back, *forward;
        QAction *update, *emailOptions, *selectPrices, *importPrices, *autoPreview;
    };

    // Controls
    void CreateMenus();
    void CreateOptionsMenu(QMenu& options);
    void ArrangeToolButtons();
    void UpdateCommands();  // shows the commands that the project offers
    void UpdateMainSelectionButton();
    void LoadLogos();
    void ShowLanguageIndicator();
    void NoteShownChoices();
    void AskForNewLogin();
    bool IsServerAnswering() const;
    void ReadAgain();
    void ReadUnreadPage();  // the one that shows
    void RefreshViewsNow();
    void FollowOtherViewers();  // where the same user may choose other texts or prices, or install an update
    void SetWorkAreaHidden(bool hide);

    // Start and end
    void CreateFixedPages();
    void MakeStartScreen();
    void RemoveViews();
    void SizeWindow();
    bool OpenDatabase();
    bool MustCompleteOpening() const { return AreUpdatesMissing() || m_areTablesUnprepared; }
    void CompleteOpening();  // does what a server that went away has prevented
    bool OpenFirstPages();
    void DatabaseStateChanged();
    void FilterChanged();
    void TellListHasChanged();
    void RemindOfUpdates();
    void AskKeepFilters();
    bool MayCloseProject();
    void PrepareToClose();
    bool TakeScanned(const QKeyEvent& key);

    // Pages
    void AdoptPage(TArvViewerForm& page);
    void AddUserPage(TArvViewerForm& form, const TArvMultiSprache& caption, bool isFromDatabase,
                     const QIcon& picture);
    TCataloguePage* MakeCataloguePage(const TAssemblyKey& root);
    TDocumentPage* MakeDocumentPage(const TDocumentKey& root);
    void AddStructurePage(const TArvRecord& row);
    void AddDefaultPages();
    void RemoveUserPages();
    void SetSearchScope();
    void UpdateUpdateMarks();
    bool ChooseMainSelection();
    void ShowRelatedInfo(TRelInfoData request);

    // Plug-ins
    void ListenToPlugins();
    void StopListeningToPlugins();
    void ReloadFilter();

    // Commands
    void ProjektOeffnenClick();
    bool MayRemovePages() const;
    void CloseProjectAndOpen(const QString& fileName);
    void OpenAnotherProject(std::optional<QString> fileName);
    void StartUpdate(bool checksAtOnce);
    void RunUpdateManager(bool checksAtOnce);
    void RefreshPositions();  // an update or another edition may have numbered them anew
    bool UpdatesEnabled() const;
    bool UpdateMarksEnabled() const;
    void Sprache1Click();
    void ImportPricesClick();
    void StayInPlace(const std::function<bool()>& readAnew);  // false: it hasn't been done
    void Menu_BestAdrUpdateClick();
    void AutoPreviewClick(bool isOn);
    void ShowAboutBox(bool endsByItself);

    const TPageRegistry m_registry;

    QMenuBar* m_menuBar;
    QMenu* m_viewMenu = nullptr;
    TPrintMenu* m_printMenu = nullptr;
    TActions m_actions = {};
    QActionGroup* m_pageActions;
    TMainToolBar* m_toolBar;
    QStackedWidget* m_workArea;
    QTimer m_refreshTimer;                 // runs while a server hasn't given what should show now
    QList<TArvViewerForm*> m_unreadPages;  // since the connection was broken; may be gone: only compared
    QDeadlineTimer m_loginPause;           // until the user may be asked again
    TTypedText m_scanned;
    QStringList m_shownLanguages;
    QStringList m_shownPrices;
    QStringList m_shownUpdates;
    TMainStatusBar* m_statusBar;
    QPixmap m_smallLogo;
    std::unique_ptr<TPluginCommands> m_pluginCommands;

    // Forms that the window owns. Those of a project are deleted when it is closed.
    TUserPages m_userPages;
    TSearchPage* m_searchPage = nullptr;
    TFormBestell* m_basketPage = nullptr;
    TRelatedInfoWindow* m_relatedInfo = nullptr;
    TFormBackground* m_background = nullptr;
    TArvStartBild* m_startScreen = nullptr;
    TMainSelection m_selection;
    THelpWindow* m_help = nullptr;

    TPage m_page = UserPages;
    int m_userPage = 0;
    bool m_isStarted = false;  // not while the pages are being replaced
    bool m_isClosed = false;
    bool m_areTablesUnprepared = false;  // those of the user
    bool m_hasUserSettings = false;      // they were loaded, and so may be saved
    bool m_hasUsedStartOptions = false;
    QTimer m_viewsTimer;  // until RefreshViews has its turn
    QElapsedTimer m_sinceViewsRefresh;
    bool m_isFilterUnread = false;  // it changed while the connection was broken
    bool m_areRowsOld = false;      // RefreshViews was asked for them, too
    // Asked for by plug-ins while a page was being loaded, which would not have survived it
    bool m_isRefreshWaiting = false;
    bool m_isFilterWaiting = false;

    TLinkCommands m_links;
};
