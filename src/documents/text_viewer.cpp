/*
 * Shows HTML files in a browser view and all other files in a text view, and lets the reader
 * follow links from one to the next. Files are opened through OpenFile, which picks the view,
 * makes it current and notes the place in m_lastPlace. PlaceInView compares that note with the
 * present place to find steps that the view took by itself. Targets, words and hits belong to the
 * viewer's own document, so their methods first go back to it when a linked file is on show.
 */
#include "documents/text_viewer.h"

#include "documents/browser_page_view.h"
#include "documents/document_files.h"
#include "documents/page_address.h"
#include "documents/text_page_view.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/message_pump.h"
#include "interface/style/looks.h"

#include <QStackedWidget>

TTextViewer::TTextViewer(TNqForm* owner)
    : TArvDokuForm(owner),
      m_views(new QStackedWidget),
      m_textView(new TTextPageView),
      m_browserView(new TBrowserPageView)
{
    AddBackToLink();
    // The lambda reads m_view at each call, so the zoom goes to whichever view is chosen then.
    AddZoomTools([this](int steps) { m_view->Zoom(steps); }, "!!Normale Schriftgröße");
    for (TPageView* view : {m_textView, m_browserView}) {
        m_views->addWidget(view);
        // Queued, so that the view has finished with its own event before FollowLink opens another
        // file in it.
        connect(
            view, &TPageView::LinkClicked, this, [this](const QUrl& link) { FollowLink(link, true); },
            Qt::QueuedConnection);
        connect(
            view, &TPageView::LedOn, this, [this](const QUrl& link) { FollowLink(link, false); },
            Qt::QueuedConnection);
        connect(view, &TPageView::StepTaken, this, [this] {
            if (IsInLongWork())  // on the way to another place
                return;
            Place();
            emit PlaceToKeep();
        });
        connect(view, &TPageView::PrintWanted, this, &TTextViewer::Print, Qt::QueuedConnection);
    }
    SetView(m_views);
    Choose(m_textView);
}

void TTextViewer::Choose(TPageView* view)
{
    // Asked before the switch, because the stack hides the former view, which then loses the
    // focus.
    const bool hasFocus = m_views->isAncestorOf(window()->focusWidget());
    m_view = view;
    m_views->setCurrentWidget(view);
    m_views->setFocusProxy(view);
    if (hasFocus)
        view->setFocus();
}

bool TTextViewer::ReadDocument()
{
    // OpenFile would mark a word left from the former document in the new one.
    m_word.clear();
    OpenFile(Document());
    return true;
}

void TTextViewer::OpenFile(const TDocumentFolder& file, int step)
{
    TPageView* view = GetDocumentKind(file.FileName()) == TDocumentKind::Html ? m_browserView : m_textView;
    TPageView* before = m_view;
    Choose(view);  // a browser lays out what it shows
    try {
        // When the view can't go back to that step, the file is opened afresh.
        if (!view->ReturnTo(file, step))
            view->Open(file);
    } catch (...) {
        Choose(before);
        m_lastPlace.reset();  // a new browser may show the page again
        throw;
    }
    m_lastPlace = CurrentPlace();
    if (!m_word.isEmpty())
        m_view->MarkWord(m_word);
}

void TTextViewer::ReturnToDocument()
{
    if (m_view->Document() == Document())
        return;
    OpenFile(Document());
    ForgetLinks();
}

// A page that leads on by itself would do so again, so nobody returns to it.
void TTextViewer::FollowLink(const QUrl& link, bool isByReader)
{
    if (link == QUrl(wayBackAddress))
        return ReturnToLink();
    const TDocumentKind kind = GetDocumentKind(m_view->Document().FileOf(link));
    if (kind != TDocumentKind::Html && kind != TDocumentKind::Text)
        return FollowLinkOut(m_view->Document(), link);
    emit PlaceToKeep();
    // Taken before OpenFile replaces m_lastPlace and the document on show. The call may itself
    // record a step within the page, which so comes before this link.
    const std::any from = PlaceInView();
    OpenFile(m_view->Document().Linked(link));
    if (isByReader)
        LinkFollowed(from);
    m_view->ScrollTo(OrderOf(link.fragment(QUrl::FullyDecoded)));
}

TTextViewer::TPlace TTextViewer::CurrentPlace() const
{
    return {m_view->Document(), m_view->PlaceInView(), m_view->Step()};
}

// A browser follows links to anchors and within frames by itself.
std::any TTextViewer::PlaceInView()
{
    const TPlace place = CurrentPlace();
    const std::optional<TPlace> before = std::exchange(m_lastPlace, place);
    // If step 2 was noted and the same document is now at step 3, the view has moved on by itself,
    // and the noted place becomes the one to go back to. Files opened by OpenFile don't count,
    // since it renews the note.
    if (before && before->step != place.step && before->document == place.document)
        LinkFollowed(*before);
    return place;
}

bool TTextViewer::ShowPlace(const std::any& place)
{
    const auto* there = std::any_cast<TPlace>(&place);
    if (!there)
        return true;
    try {
        OpenFile(there->document, there->step);
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
    // ReturnTo may have brought the view to this very place already.
    if (m_view->PlaceInView() != there->place)
        m_view->ShowPlace(there->place);
    return true;
}

void TTextViewer::DoIdle(bool&) { Place(); }

int TTextViewer::OrderOf(const QString& position) const
{
    // "@120" gives 120 without a look at the document. A name is looked up in the current view,
    // and an unknown one gives 0.
    return position.startsWith(u'@') ? position.mid(1).toInt() : m_view->FindAnchor(position).value_or(0);
}

void TTextViewer::ShowTarget(const QString& position)
{
    ReturnToDocument();
    m_view->ScrollTo(OrderOf(position));
}

std::optional<QString> TTextViewer::ReadersPosition() const
{
    // A number counts only within the viewer's own document, so there is no position while a
    // linked file is on show.
    if (m_view->Document().FileName() != ToDiskPath(FileName()))
        return {};
    return u'@' + QString::number(m_view->Place());
}

QStringList TTextViewer::MarkWord(const QString& word)
{
    ReturnToDocument();
    // Kept for OpenFile, which marks it in files opened later. Set after the return, or the word
    // would be marked twice.
    m_word = word;
    return m_view->MarkWord(word);
}

void TTextViewer::ShowHit(int index)
{
    ReturnToDocument();
    m_view->ShowHit(index);
}

void TTextViewer::PrintOn(const TPrintRequest& request) { m_view->Print(request, PrintTitle()); }
