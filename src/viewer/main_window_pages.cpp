#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/translation.h"
#include "frame/document_root.h"
#include "frame/plugin_manager.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/waiting.h"
#include "viewer/background_form.h"
#include "viewer/configured_pictures.h"
#include "viewer/main_tool_bar.h"
#include "viewer/main_window.h"
#include "viewer/page_settings.h"
#include "viewer/start_selection.h"
#include "viewer/viewer_keys.h"

#include <QActionGroup>
#include <QMenu>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QStackedWidget>

namespace {

// A button without a word would be a riddle.
QString TextOrAnyOther(const TArvMultiSprache& texts, const QString& language)
{
    for (const QString& candidate : QStringList(language) + texts.GetLanguages())
        if (const QString text = texts.GetText(candidate); !text.isEmpty())
            return text;
    return {};
}

}  // namespace

TArvViewerForm* TMainWindow::UserPageForm(int index) const
{
    return index >= 0 && index < m_userPages.size() ? m_userPages[index].form : nullptr;
}

int TMainWindow::IndexOfUserPage(const TArvViewerForm& form) const
{
    return int(PagesOf<TArvViewerForm>().indexOf(&form));
}

TArvViewerForm* TMainWindow::ActiveView() const
{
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
    TArvViewerForm* before = ActiveView();
    m_page = page;
    m_userPage = userPage;
    TArvViewerForm* view = ActiveView();
    if (before && before != view)
        before->SetActive(false);

    if (QAction* checked = m_pageActions->checkedAction())
        checked->setChecked(false);
    m_workArea->setCurrentWidget(view ? static_cast<QWidget*>(view) : m_background);
    if (view) {
        QAction* action = page == SearchPage   ? m_actions.search
                          : page == BasketPage ? m_actions.basket
                                               : m_userPages[userPage].action;
        action->setChecked(true);
        view->SetActive(true);
        SortTabOrderByPosition(*view);
        if (!focusWidget() || !focusWidget()->isVisible())  // at the start, and for another device
            view->setFocus();
    }
    ShowStatusText(view ? view->GetStatusCaption() : QString());
    UpdatePrintCommands();
}

void TMainWindow::AdoptPage(TArvViewerForm& page)
{
    m_workArea->addWidget(&page);
    page.SetActive(false);
    page.SetLogo(m_smallLogo);
    connect(&page, &TArvForm::RelatedInfoRequested, this, &TMainWindow::ShowRelatedInfo);
    connect(&page, &TArvForm::StatusCaptionChanged, this, [this, &page](const QString& text) {
        if (&page == ActiveView())
            ShowStatusText(text);
    });
}

void TMainWindow::AddUserPage(TArvViewerForm& form, const TArvMultiSprache& caption, bool isFromDatabase,
                              const QIcon& picture)
{
    auto* action = new QAction(picture, {}, &form);
    action->setCheckable(true);
    if (m_userPages.size() < 9)
        action->setShortcut(Qt::CTRL | Qt::Key(Qt::Key_1 + m_userPages.size()));
    connect(action, &QAction::triggered, this, [this, &form] { SelectUserPage(form); });
    m_pageActions->addAction(action);
    m_viewMenu->insertAction(m_actions.search, action);
    m_userPages += {&form, action, caption, isFromDatabase};
    RefreshUserPageCaptions();
}

void TMainWindow::RefreshUserPageCaptions()
{
    for (const TUserWindowListType& page : m_userPages)
        page.action->setText(page.isFromDatabase
                                 ? TextOrAnyOther(page.caption, GetDatabaseLanguage()).replace(u'&', "&&")
                                 : TextOrAnyOther(page.caption, CurrentLanguage()));
}

TCataloguePage* TMainWindow::MakeCataloguePage(const TAssemblyKey& root)
{
    if (!m_registry.MakeCataloguePage)
        return nullptr;
    std::unique_ptr<TCataloguePage> page(m_registry.MakeCataloguePage(*this, *this));
    AdoptPage(*page);
    page->ApplySettings(ReadCataloguePageSettings(GetConfig(), GetUserSettings()));
    page->SetAutoPreview(GetConfig().Read(keys::AutoPreview));
    page->SetUpdateMarks(UpdateMarksEnabled());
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
    page->SetShowUpdateMarks(UpdateMarksEnabled());
    page->SetRootDocument(root);
    return page.release();
}

void TMainWindow::AddDefaultPages()
{
    const TArvConfig& config = GetConfig();
    RemoveUserPages();
    if (auto* page =
            MakeCataloguePage({config.Read(keys::RootAssembly), config.Read(keys::RootAssemblyVersion)}))
        AddUserPage(*page, config.ReadMultiSprache(keys::CataloguePageCaption, "!!&Teilekatalog"), false,
                    ReadButtonPicture(config, keys::CataloguePagePicture, "ImgTeilekatalog"));
    if (config.Read(keys::WithDocuments))
        if (auto* page = MakeDocumentPage(GetDocumentRootNode(config, GetDocumentLanguage())))
            AddUserPage(*page, config.ReadMultiSprache(keys::DocumentPageCaption, "!!&Dokumentation"), false,
                        ReadButtonPicture(config, keys::DocumentPagePicture, "ImgDokuBig"));
    SetSearchScope();
}

void TMainWindow::AddStructurePage(const TArvRecord& row)
{
    const QString kind = row.GetValue(STRUKT::S_TYP);
    const QString root = row.GetValue(STRUKT::S_KVARI);
    const QString version = row.GetValue(STRUKT::S_KVER);
    TArvViewerForm* page = nullptr;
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
    const QList<TUserWindowListType> pages = std::exchange(m_userPages, {});
    ArrangeToolButtons();
    for (const TUserWindowListType& page : pages)
        delete page.form;
}

// With several pages of a kind, or none, the search goes through everything.
void TMainWindow::SetSearchScope()
{
    if (!m_searchPage)
        return;
    const QList<TCataloguePage*> catalogues = PagesOf<TCataloguePage>();
    const QList<TDocumentPage*> documents = PagesOf<TDocumentPage>();
    m_searchPage->SetSearchAssembly(catalogues.size() == 1 ? catalogues[0]->GetRoot() : TAssemblyKey{"0"});
    m_searchPage->SetSearchDocument(documents.size() == 1 ? documents[0]->GetRootDocument()
                                                          : TDocumentKey{GetDocumentLanguage(), "0"});

    const TArvConfig& config = GetConfig();
    const bool searchesDocuments = !documents.isEmpty() && config.Read(keys::WithSearchedDocuments);
    m_searchPage->SetPartSearchVisible(!catalogues.isEmpty());
    m_searchPage->SetDocumentSearchVisible(searchesDocuments && config.Read(keys::WithFullTextSearch));
    m_searchPage->SetCombinedSearchVisible(searchesDocuments && !catalogues.isEmpty() &&
                                           config.Read(keys::WithCombinedSearch));
}

void TMainWindow::UpdateUpdateMarks()
{
    for (TCataloguePage* page : PagesOf<TCataloguePage>())
        page->SetUpdateMarks(UpdateMarksEnabled());
    for (TDocumentPage* page : PagesOf<TDocumentPage>())
        page->SetShowUpdateMarks(UpdateMarksEnabled());
}

bool TMainWindow::HasMainSelection(bool withChoice) const
{
    const TArvConfig& config = GetConfig();
    const bool hasStructure =
        !config.Read(keys::StructureRoot).isEmpty() || !config.Read(keys::StructureRootVersion).isEmpty();
    return hasStructure && (!withChoice || m_selectionOffersChoice);
}

// Cancelling leaves the pages as they were.
bool TMainWindow::ChooseMainSelection()
{
    const bool wasStarted = m_isStarted;
    std::optional<TStartAssembly> choice;
    SetWorkAreaHidden(true);
    const auto showAgain = qScopeGuard([&] {
        if (choice || wasStarted)
            SetWorkAreaHidden(false);
    });

    const TStartAssembly root = {GetConfig().Read(keys::StructureRoot),
                                 GetConfig().Read(keys::StructureRootVersion)};
    if (GetApiPluginManager().HasStartAssemblyEntry()) {
        choice = GetApiPluginManager().GetStartAssembly(root);
    } else {
        if (!m_startSelection)
            m_startSelection = new TFormDlgEinstieg(this);
        m_startSelection->Load(root.node, root.version);
        const bool offersChoice = !m_startSelection->IsAutoSelect();
        if (m_startSelection->Choose())
            choice = {m_startSelection->GetSelectedNode(), m_startSelection->GetSelectedVersion(),
                      offersChoice};
    }
    if (choice) {
        m_selectionOffersChoice = choice->offersChoice;
        BuildMainSelection(choice->node, choice->version);
    } else {
        SelectPage(m_page, m_userPage);
    }
    return choice.has_value();
}

void TMainWindow::BuildMainSelection(const QString& node, const QString& version)
{
    const auto cursor = CreateWaitCursor();
    const QScopedValueRollback noHistory(m_isStarted, false);
    TArvRecords rows = GetDbs().ReadRecords(STRUKT, {{STRUKT::S_KNOTEN, node}, {STRUKT::S_VER, version}});
    rows.Sort({STRUKT::S_LFDNR});
    RemoveUserPages();
    ClearHistory();
    for (const TArvRecord& row : rows)
        AddStructurePage(row);
    SetSearchScope();
    UpdateCommands();
    SelectPage(UserPages);
}

void TMainWindow::FillHistoryEntry(THistoryObject& entry)
{
    entry.Valid = m_isStarted && GetDbs().IsConnected();
    entry.PageIndex = m_page;
    entry.ItemIndex = m_page == UserPages ? m_userPage : 0;
    if (entry.Valid && m_page == UserPages && ActiveView())
        ActiveView()->FillHistoryEntry(entry);
}

bool TMainWindow::SameHistoryEntry(const THistoryObject& a, const THistoryObject& b) const
{
    if (a.PageIndex != b.PageIndex || a.ItemIndex != b.ItemIndex)
        return false;
    const TArvViewerForm* form = a.PageIndex == UserPages ? UserPageForm(a.ItemIndex) : nullptr;
    return !form || form->SameHistoryEntry(a, b);
}

void TMainWindow::GoToHistoryEntry(const THistoryObject& entry)
{
    SelectPage(TPage(entry.PageIndex), entry.ItemIndex);
    if (m_page == UserPages && ActiveView())
        ActiveView()->GoToHistoryEntry(entry);
}
