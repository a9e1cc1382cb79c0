/*
 * Makes, shows and removes the pages of the work area. AddDefaultPages and BuildMainSelection both
 * remove the old user pages, have the registry make new ones, give each an action, and then set
 * the scope of the search. m_page and m_userPage say what shows; ActiveView turns them into a
 * form, and SelectPage changes them together with the buttons, status text and print menu. The
 * history stores the same two values, so its entries are void once the user pages are replaced.
 */
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "frame/document_root.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/waiting.h"
#include "viewer/background_form.h"
#include "viewer/configured_pictures.h"
#include "viewer/main_tool_bar.h"
#include "viewer/main_window.h"
#include "viewer/page_settings.h"
#include "viewer/print_menu.h"
#include "viewer/viewer_keys.h"

#include <QActionGroup>
#include <QMenu>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QStackedWidget>

using namespace std::chrono_literals;

TArvViewerForm* TMainWindow::ActiveView() const
{
    // May be null in each case: a project can be without search or basket, and the index of a user
    // page may not exist.
    switch (m_page) {
    case SearchPage:
        return m_searchPage;
    case BasketPage:
        return m_basketPage;
    default:
        return UserPageForm(m_userPage);
    }
}

void TMainWindow::SelectPage(TPage page, int userPage)
{
    AddHistoryEntry();  // "Back" leads to the row whose icon was clicked, not to the one before
    // Has to be asked before the two fields change, as the answer depends on them. The same goes
    // for the history entry above.
    TArvViewerForm* before = ActiveView();
    m_page = page;
    m_userPage = userPage;
    TArvViewerForm* view = ActiveView();
    if (before && before != view)
        before->SetActive(false);

    // If there is no view, no button is left checked.
    if (QAction* checked = m_pageActions->checkedAction())
        checked->setChecked(false);
    // The background stands in for a missing page. The cast gives both branches a common type.
    m_workArea->setCurrentWidget(view ? static_cast<QWidget*>(view) : m_background);
    if (view) {
        QAction* action = page == SearchPage   ? m_actions.search
                          : page == BasketPage ? m_actions.basket
                                               : m_userPages.Action(userPage);
        action->setChecked(true);
        view->SetActive(true);
        SortTabOrderByPosition(*view);
        if (!focusWidget() || !focusWidget()->isVisible())  // at the start, and for another device
            view->setFocus();
    }
    ShowStatusText(view ? view->GetStatusCaption() : QString());
    m_printMenu->SetPage(view);
    // A page that couldn't be read while the connection was broken is read when it comes to the
    // front.
    ReadUnreadPage();
}

void TMainWindow::AdoptPage(TArvViewerForm& page)
{
    // The stacked widget becomes the parent of the page and so owns it.
    m_workArea->addWidget(&page);
    page.SetActive(false);
    page.SetLogo(m_smallLogo);
    connect(&page, &TArvForm::RelatedInfoRequested, this, &TMainWindow::ShowRelatedInfo);
    // A hidden page may change its text at any time. Nothing is lost by ignoring that, as
    // SelectPage asks for the caption when the page is shown.
    connect(&page, &TArvForm::StatusCaptionChanged, this, [this, &page](const QString& text) {
        if (&page == ActiveView())
            ShowStatusText(text);
    });
}

void TMainWindow::AddUserPage(TArvViewerForm& form, const TArvMultiSprache& caption, bool isFromDatabase,
                              const QIcon& picture)
{
    // The form is the parent, so deleting a page also removes its action from the menu and the
    // group.
    auto* action = new QAction(picture, {}, &form);
    action->setCheckable(true);
    // The count doesn't include this page yet: the first gets Ctrl+1 (count 0), the ninth Ctrl+9
    // (count 8), and further ones have no shortcut.
    if (UserPageCount() < 9)
        action->setShortcut(Qt::CTRL | Qt::Key(Qt::Key_1 + UserPageCount()));
    // Bound to the form and not to an index, which is looked up at the time of the click.
    connect(action, &QAction::triggered, this, [this, &form] { SelectUserPage(form); });
    m_pageActions->addAction(action);
    // User pages stand above the search, in the order in which they were added.
    m_viewMenu->insertAction(m_actions.search, action);
    m_userPages.Add({&form, action, caption, isFromDatabase}, GetDatabaseLanguage());
}

TCataloguePage* TMainWindow::MakeCataloguePage(const TAssemblyKey& root)
{
    if (!m_registry.MakeCataloguePage)
        return nullptr;
    // Deletes the page if a later step throws. After release() the work area, which AdoptPage made
    // its parent, owns it.
    std::unique_ptr<TCataloguePage> page(m_registry.MakeCataloguePage(*this, *this));
    AdoptPage(*page);
    page->TranslateNow();  // else its first showing would read all rows once more
    page->ApplySettings(ReadCataloguePageSettings(GetConfig(), GetUserSettings()));
    page->SetAutoPreview(GetConfig().Read(keys::AutoPreview));
    page->SetUpdateMarks(UpdateMarksEnabled());
    // Settings, preview and marks are in place by now, so the assembly shown next already follows
    // them.
    page->SetRoot(root);
    page->ShowAssemblyInTreeAndList(root);
    return page.release();
}

TDocumentPage* TMainWindow::MakeDocumentPage(const TDocumentKey& root)
{
    if (!m_registry.MakeDocumentPage)
        return nullptr;
    std::unique_ptr<TDocumentPage> page(m_registry.MakeDocumentPage(*this, *this));
    AdoptPage(*page);
    page->TranslateNow();
    page->SetShowUpdateMarks(UpdateMarksEnabled());
    // Comes last, as with the catalogue page, when language and marks have been set.
    page->SetRootDocument(root);
    return page.release();
}

void TMainWindow::AddDefaultPages()
{
    const TArvConfig& config = GetConfig();
    // Comes first, so that the shortcuts are counted from 1 again.
    RemoveUserPages();
    // No page results if the registry has no maker for it, and then no button is added either. The
    // "false" says that the caption comes from the configuration and not from the database.
    if (auto* page =
            MakeCataloguePage({config.Read(keys::RootAssembly), config.Read(keys::RootAssemblyVersion)}))
        AddUserPage(*page, config.ReadMultiSprache(keys::CataloguePageCaption, "!!&Teilekatalog"), false,
                    ReadButtonPicture(config, keys::CataloguePagePicture, "ImgTeilekatalog"));
    if (config.Read(keys::WithDocuments))
        if (auto* page = MakeDocumentPage(GetDocumentRootNode(config, GetDocumentLanguage())))
            AddUserPage(*page, config.ReadMultiSprache(keys::DocumentPageCaption, "!!&Dokumentation"), false,
                        ReadButtonPicture(config, keys::DocumentPagePicture, "ImgDokuBig"));
    // Depends on how many pages of each kind there are, so it has to wait until all have been
    // added.
    SetSearchScope();
}

void TMainWindow::AddStructurePage(const TArvRecord& row)
{
    const QString kind = row.GetValue(STRUKT::S_TYP);
    const QString root = row.GetValue(STRUKT::S_KVARI);
    const QString version = row.GetValue(STRUKT::S_KVER);
    TArvViewerForm* page = nullptr;
    // "K" makes a catalogue page, "D" a document page in the current language. Rows of any other
    // kind add nothing.
    if (kind == "K")
        page = MakeCataloguePage({root, version});
    else if (kind == "D")
        page = MakeDocumentPage({GetDocumentLanguage(), root, version});
    if (!page)
        return;
    const TArvMultiSprache caption =
        GetDbs().LoadTexts(JoinTableField(STRUKT, STRUKT::S_TEXT), row.GetValue(STRUKT::S_TEXT));
    AddUserPage(*page, caption, true,
                QPixmap::fromImage(GetVis().PaintIcons(row.GetValue(STRUKT::S_ICON)).ShownImage()));
}

void TMainWindow::RemoveUserPages()
{
    // The list is emptied before the forms are deleted. Thus the tool bar is arranged without the
    // old actions while these still exist, and ActiveView finds no user page that is about to go.
    const QList<TUserWindowListType> pages = m_userPages.TakeAll();
    ArrangeToolButtons();
    for (const TUserWindowListType& page : pages)
        delete page.form;
}

QString TMainWindow::NameCataloguePages() const
{
    QStringList names;
    // SetSearchScope uses assembly "0" for a search through everything. If a page contains it, the
    // loop ends at once and the result is empty: there is no limitation to name.
    for (int i = 0; i < m_userPages.Count() && !IsAssemblyInCataloguePage({"0"}); ++i)
        if (qobject_cast<TCataloguePage*>(m_userPages.Form(i)))
            names += m_userPages.Action(i)->iconText();  // without the "&" of its shortcut
    return names.join(", ");
}

// With several pages of a kind, or none, the search goes through everything.
void TMainWindow::SetSearchScope()
{
    if (!m_searchPage)
        return;
    const QList<TCataloguePage*> catalogues = m_userPages.OfKind<TCataloguePage>();
    const QList<TDocumentPage*> documents = m_userPages.OfKind<TDocumentPage>();
    // With one catalogue and two documentations, parts are searched below the root of that
    // catalogue, but documents from "0", which means all of them in the current language.
    m_searchPage->SetSearchAssembly(catalogues.size() == 1 ? catalogues[0]->GetRoot() : TAssemblyKey{"0"});
    m_searchPage->SetSearchDocument(documents.size() == 1 ? documents[0]->GetRootDocument()
                                                          : TDocumentKey{GetDocumentLanguage(), "0"});

    const TArvConfig& config = GetConfig();
    const bool searchesDocuments = !documents.isEmpty() && config.Read(keys::WithSearchedDocuments);
    m_searchPage->SetPartSearchVisible(!catalogues.isEmpty());
    m_searchPage->SetDocumentSearchVisible(searchesDocuments && config.Read(keys::WithFullTextSearch));
    // Needs pages of both kinds as well as its own setting. Document pages alone give just the
    // full-text search, if that is switched on.
    m_searchPage->SetCombinedSearchVisible(searchesDocuments && !catalogues.isEmpty() &&
                                           config.Read(keys::WithCombinedSearch));
}

void TMainWindow::UpdateUpdateMarks()
{
    // For pages that already exist; new ones ask for the setting when they are made.
    for (TCataloguePage* page : m_userPages.OfKind<TCataloguePage>())
        page->SetUpdateMarks(UpdateMarksEnabled());
    for (TDocumentPage* page : m_userPages.OfKind<TDocumentPage>())
        page->SetShowUpdateMarks(UpdateMarksEnabled());
}

bool TMainWindow::HasMainSelection(bool withChoice) const
{
    return m_selection.Exists() && (!withChoice || m_selection.OffersChoice());
}

// Cancelling leaves the pages as they were.
bool TMainWindow::ChooseMainSelection()
{
    const bool wasStarted = m_isStarted;
    std::optional<TStartAssembly> choice;
    SetWorkAreaHidden(true);
    // Runs on every way out, even after an exception. The work area stays hidden in one case:
    // nothing was chosen and the window hadn't started, so there are no pages to return to.
    const auto showAgain = qScopeGuard([&] {
        if (choice || wasStarted)
            SetWorkAreaHidden(false);
    });

    choice = m_selection.Choose();
    PaintUncoveredWindows();
    // Without a choice, the page that showed before is selected again with the same index.
    if (choice)
        BuildMainSelection(choice->node);
    else
        SelectPage(m_page, m_userPage);
    return choice.has_value();
}

void TMainWindow::BuildMainSelection(const TStructureNode& node)
{
    // Deleting pages must wait until they are free, so this tries again every 100 ms with its own
    // copy of the node. Without user pages there is nothing to wait for. Callers can't rely on the
    // new pages being there when this returns.
    if (UserPageCount() > 0 && !MayRemovePages())
        return QTimer::singleShot(100ms, this, [=, this] { BuildMainSelection(node); });
    const auto cursor = CreateWaitCursor();
    // While this is false, FillHistoryEntry marks its entries as not valid, so no half-built state
    // gets into the history. The old value comes back at the end of the method.
    const QScopedValueRollback noHistory(m_isStarted, false);
    TArvRecords rows =
        GetDbs().ReadRecords(STRUKT, {{STRUKT::S_KNOTEN, node.number}, {STRUKT::S_VER, node.version}});
    // The order of the rows becomes the order of the pages, and so decides on their shortcuts too.
    rows.Sort({STRUKT::S_LFDNR});
    RemoveUserPages();
    // Old entries hold indexes of pages, which would now lead to other pages.
    ClearHistory();
    for (const TArvRecord& row : rows)
        AddStructurePage(row);
    SetSearchScope();
    UpdateCommands();
    // Selects the first page. If no row has given one, the background shows.
    SelectPage(UserPages);
}

void TMainWindow::FillHistoryEntry(THistoryObject& entry)
{
    entry.Valid = m_isStarted && GetDbs().IsConnected();
    entry.PageIndex = m_page;
    // Search and basket always store 0, so that two entries for them compare as equal. The index
    // left in m_userPage would tell them apart.
    entry.ItemIndex = m_page == UserPages ? m_userPage : 0;
    if (entry.Valid && m_page == UserPages && ActiveView())
        ActiveView()->FillHistoryEntry(entry);
}

bool TMainWindow::SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const
{
    if (a.PageIndex != b.PageIndex || a.ItemIndex != b.ItemIndex)
        return false;
    // Two entries for the search, or two for the basket, are the same place. For a user page with
    // equal indexes, the page itself compares what it has stored.
    const TArvViewerForm* form = a.PageIndex == UserPages ? UserPageForm(a.ItemIndex) : nullptr;
    return !form || form->SameHistoryEntry(a, b);
}

bool TMainWindow::GoToHistoryEntry(const THistoryObject& entry)
{
    // The page has to be in front first, because ActiveView then gives the form that knows how to
    // read the rest of the entry. An empty work area counts as success.
    SelectPage(TPage(entry.PageIndex), entry.ItemIndex);
    return !ActiveView() || ActiveView()->GoToHistoryEntry(entry);
}
