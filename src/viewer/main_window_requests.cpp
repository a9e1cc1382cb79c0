/*
 * Carries out what other parts of the program ask of the main window: show a place in a catalogue
 * or document, fill the basket, open related information, refresh the views. To show something, it
 * looks for the user page that has the assembly or document, selects that page and leaves the rest
 * to it. Refreshes are queued or timed, and one that can't run yet leaves its flags set for a
 * later call.
 */
#include "catalogue/assembly_picker.h"
#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "documents/document_links_form.h"
#include "foundation/system/message_pump.h"
#include "frame/frame_keys.h"
#include "frame/related_info_registry.h"
#include "information/history_page.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "prints/parts_list/parts_list_print.h"
#include "viewer/main_window.h"
#include "viewer/viewer_keys.h"

bool TMainWindow::IsChapterInDocumentPage(const TDocumentKey& document) const
{
    // A copy, so that the caller's key stays as it is, whatever FindDocument does with its
    // argument.
    TDocumentKey found = document;
    return m_userPages.FindDocument(found, GetConfig().GetDocumentLanguages()) != nullptr;
}

void TMainWindow::ShowAssemblySheet(const TAssemblyKey& assembly, int sheet)
{
    if (TCataloguePage* page = m_userPages.FindCatalogue(assembly)) {
        SelectUserPage(*page);
        page->ShowAssembly(assembly, sheet);
    }
}

void TMainWindow::ShowCatalogueRow(const TPositionKey& position)
{
    const TKeepRows keep(GetDbs());  // page, tree and list ask for the same way
    if (TCataloguePage* page = m_userPages.FindCatalogue(position.assembly)) {
        SelectUserPage(*page);  // first: a large drawing may keep the user waiting
        page->ShowAssemblyOf(position);
        page->SelectPosition(position.runningNumber);
    }
}

void TMainWindow::ShowAssemblyPath(const TAssemblyPath& path, const QString& runningNumber)
{
    // The page of a device begins below the top.
    for (TAssemblyPath rest = path; !rest.isEmpty(); rest.removeFirst())
        if (m_links.LinkShowPath(false, rest)) {
            m_userPages.FindCatalogue(rest.first())->SelectPosition(runningNumber);
            return;
        }
    ShowInfoMessage("!!Diese Stelle liegt außerhalb der geöffneten Kataloge.");
}

void TMainWindow::TellListHasChanged()
{
    ShowInfoMessage("!!Die Stückliste hat sich inzwischen geändert. Bitte wählen Sie das Teil noch einmal.");
}

// Who scans a label may have the focus in the tree, or on the drawing.
void TMainWindow::QuickSearchFor(const QString& word)
{
    // The catalogue page in front gets the first try, and the search page only what that page
    // didn't find. Without a search page neither is asked.
    auto* page = qobject_cast<TCataloguePage*>(ActiveView());
    if (m_searchPage && !(page && page->SelectPartByNumber(word)))
        m_searchPage->QuickSearchFor(word);
}

// The way to the hit leads through the assembly below which it was looked for.
void TMainWindow::ShowSelectedPartHit()
{
    const std::optional<TPositionKey> hit = m_searchPage ? m_searchPage->GetSelectedPart() : std::nullopt;
    if (!hit)
        return TellListHasChanged();
    // Without a scope any page that has the assembly of the hit will do. With one, its page has to
    // be open, or nothing is shown.
    const std::optional<TAssemblyKey> scope = m_searchPage->GetSelectedAssembly();
    if (!scope) {
        ShowCatalogueRow(*hit);
    } else if (TCataloguePage* page = m_userPages.FindCatalogue(*scope)) {
        SelectUserPage(*page);
        page->ShowAssembly(*scope, 0);
        page->ShowAssemblyOf(*hit);
        page->SelectPosition(hit->runningNumber);
    }
}

bool TMainWindow::IsSelectedSearchPart(const TPositionKey& position) const
{
    // Without a selected part the comparison is false for any position, also for an empty one.
    return m_searchPage && m_searchPage->GetSelectedPart() == position;
}

void TMainWindow::PrintAssemblyPartsList(TArvForm& asker, const TPartsListPrintJob& job)
{
    ::PrintAssemblyPartsList(asker, job);
}

std::optional<TAssemblyKey> TMainWindow::SelectAssembly(TArvForm& asker, const TAssemblyKey& root,
                                                        const TAssemblyKey& current)
{
    const std::optional<TPickedAssembly> picked = SelectAssemblyDialog(asker, root, current, true);
    return picked ? std::optional(picked->assembly) : std::nullopt;
}

TArvRecords TMainWindow::ChooseHistoryParts(TArvForm& asker, const TMaterialKey& material, bool older)
{
    TArvRecords chosen;
    // If the dialog returns false, the result is empty, even if something was put into chosen
    // before.
    return ::ChooseHistoryParts(asker, material, older, chosen) ? chosen : TArvRecords();
}

void TMainWindow::ShowSelectedDocumentHit()
{
    std::optional<TDocumentHit> hit = m_searchPage ? m_searchPage->GetSelectedDocumentHit() : std::nullopt;
    if (TDocumentPage* page =
            hit ? m_userPages.FindDocument(hit->document, GetConfig().GetDocumentLanguages()) : nullptr) {
        const auto waitCursor = CreateWaitCursor();
        SelectUserPage(*page);
        page->SelectDocumentChapter(hit->document);
        page->SearchInDocument(hit->text);
    }
}

void TMainWindow::ShowDocumentFromRelatedInfo(const TDocumentKey& document, const QString& position)
{
    m_links.LinkShowDocument(false, document, position);
}

void TMainWindow::QueueAcrobatLink(const QString& command)
{
    // A command "a\r\nb" is queued as "a\tb", in one line. A single \n stays.
    QueueLinkCommand(QString(command).replace("\r\n", "\t"));
}

bool TMainWindow::AddToBasket(const QList<TBasketAddition>& picked)
{
    if (!m_basketPage)
        return false;
    // A copy that FollowPickedParts may change, while the numbers are taken from the parts as they
    // were picked.
    QList<TBasketAddition> parts = picked;
    if (!NamePartsIfCut(NumbersOf(picked), [&] { return FollowPickedParts(GetDbs(), parts); })) {
        TellListHasChanged();
        // Queued, because the caller may be the very list whose rows are to be refreshed; it
        // returns first.
        QMetaObject::invokeMethod(this, &TMainWindow::RefreshPositions, Qt::QueuedConnection);
        return false;
    }
    if (m_basketPage->IsBasketPending())
        SelectPage(BasketPage);
    return m_basketPage->AddToBasket(parts);
}

bool TMainWindow::IsRelatedInfoPageVisible(const QString& subject, const QString& page) const
{
    // A page that begins with a backslash lies below the subject: "X" and "\Y" give "X\Y". Any
    // other name is taken as it is, and an empty one asks for any page of the subject.
    const QString pageKey = page.startsWith(u'\\') ? subject + page : page;
    return HasRelatedInfo() && (page.isEmpty() ? AnyRelatedInfoPageVisible(GetConfig(), subject, true)
                                               : ::IsRelatedInfoPageVisible(GetConfig(), subject, pageKey));
}

bool TMainWindow::HasDocumentLinks() const
{
    return IsRelatedInfoPageVisible(keys::PartRelatedInfo, keys::DocumentLinksPage);
}

bool TMainWindow::ShowDocumentLinks(TArvForm& asker, const TRelInfoPart& part)
{
    return ::ShowDocumentLinks(asker, part,
                               {std::bind_front(&TMainWindow::IsChapterInDocumentPage, this),
                                std::bind_front(&TMainWindow::ShowDocumentFromRelatedInfo, this)});
}

// Where-used needs to know from which assembly down it is to look. An order list also has parts of other
// machines than the chosen one.
void TMainWindow::ShowRelatedInfo(TRelInfoData request)
{
    if (!m_relatedInfo)
        return;
    // A context that the caller has given stays. Otherwise it is the configured root if there is
    // no main selection, or the root of the only catalogue page if the part's assembly is unnamed
    // or can be reached from it. With two pages open the context stays empty, as there is no
    // telling which one is meant.
    if (request.part.contextAssembly.number.isEmpty()) {
        const QList<TCataloguePage*> pages = m_userPages.OfKind<TCataloguePage>();
        const TAssemblyKey& holder = request.part.position.assembly;
        TAssemblyKey root;
        if (!HasMainSelection())
            root = {GetConfig().Read(keys::RootAssembly), GetConfig().Read(keys::RootAssemblyVersion)};
        else if (pages.size() == 1 && (holder.IsEmpty() || pages[0]->IsAssemblyReachable(holder)))
            root = pages[0]->GetRoot();
        request.part.contextAssembly = root;
    }
    m_relatedInfo->SetRequest(request);
    // A window that is already open gets the new request in place; it isn't run modally a second
    // time.
    if (m_relatedInfo->isVisible())
        m_relatedInfo->Refresh();
    else
        m_relatedInfo->ShowModal();
}

void TMainWindow::RefreshCataloguePages()
{
    for (TCataloguePage* page : m_userPages.OfKind<TCataloguePage>())
        page->RecolourRows();
}

// A plug-in may ask for it whenever the viewer asks the plug-in about a row, which it does for each new view.
// So there is a pause between two, for the user.
void TMainWindow::RefreshViews(bool withRows)
{
    // Once set, this stays until RefreshViewsNow has reloaded the rows, so a later request without
    // rows doesn't cancel an earlier one with them.
    m_areRowsOld = m_areRowsOld || withRows;
    constexpr int pause = 2000;
    const auto refreshSoon = [this] {
        // Requests that come while the timer runs are served by the same refresh. After a refresh
        // at 0 ms, a request at 500 ms starts the timer for 2000 ms and is served at 2500 ms; one
        // at 3000 ms is served at once.
        if (m_viewsTimer.isActive())
            return;
        const bool isFirst = !m_sinceViewsRefresh.isValid() || m_sinceViewsRefresh.hasExpired(pause);
        m_viewsTimer.start(isFirst ? 0 : pause);
    };
    // Queued, so that the timer is started from the event loop and not within the call of the
    // plug-in.
    QMetaObject::invokeMethod(this, refreshSoon, Qt::QueuedConnection);
}

void TMainWindow::RefreshViewsNow()
{
    // A dialog may be about one of the rows.
    m_isRefreshWaiting = IsLettingMessagesThrough() || (m_areRowsOld && QApplication::activeModalWidget());
    // m_areRowsOld isn't touched here, so the refresh that follows later still reloads the rows. A
    // dialog only holds up a refresh with rows; trees and marks are renewed behind it.
    if (m_isRefreshWaiting)
        return;
    for (TDocumentPage* page : m_userPages.OfKind<TDocumentPage>())
        page->LoadTree();
    for (TCataloguePage* page : m_userPages.OfKind<TCataloguePage>()) {
        page->RefreshTree();
        if (m_areRowsOld)
            page->ReloadRows();
        page->RefreshNoteMarks();
    }
    if (m_basketPage)
        m_basketPage->ReadBasketAgain();
    m_areRowsOld = false;
    // The clock starts after the work, so a slow refresh doesn't use up the pause that is meant
    // for the user.
    m_sinceViewsRefresh.start();
}

void TMainWindow::RefreshNoteMarks()
{
    const auto refresh = [this] {
        for (TDocumentPage* page : m_userPages.OfKind<TDocumentPage>())
            page->RefreshNoteMarks();
        for (TCataloguePage* page : m_userPages.OfKind<TCataloguePage>())
            page->RefreshNoteMarks();
    };
    // Queued with this window as context: Qt drops the call if the window is destroyed before it
    // runs.
    QMetaObject::invokeMethod(this, refresh, Qt::QueuedConnection);
}
