#include "documents/text_viewer.h"

#include "documents/browser_page_view.h"
#include "documents/document_files.h"
#include "documents/page_address.h"
#include "documents/text_page_view.h"
#include "foundation/files/paths.h"
#include "interface/style/looks.h"

#include <QAction>
#include <QStackedWidget>

TTextViewer::TTextViewer(TNqForm* owner)
    : TArvDokuForm(owner),
      m_views(new QStackedWidget),
      m_textView(new TTextPageView),
      m_browserView(new TBrowserPageView)
{
    AddBackToLink([this] { GoBack(); });
    AddZoomTools([this](int steps) { m_view->Zoom(steps); }, "!!Normale Schriftgröße");
    for (TPageView* view : {m_textView, m_browserView}) {
        m_views->addWidget(view);
        connect(view, &TPageView::LinkClicked, this, &TTextViewer::FollowLink, Qt::QueuedConnection);
        connect(view, &TPageView::CanGoBackChanged, this, &TTextViewer::UpdateBack);
        connect(view, &TPageView::PrintWanted, this, &TTextViewer::Print, Qt::QueuedConnection);
    }
    SetView(m_views);
    Choose(m_textView);
}

void TTextViewer::Choose(TPageView* view)
{
    const bool hasFocus = m_views->isAncestorOf(window()->focusWidget());
    m_view = view;
    m_views->setCurrentWidget(view);
    m_views->setFocusProxy(view);
    if (hasFocus)
        view->setFocus();
}

bool TTextViewer::ReadDocument()
{
    m_word.clear();
    OpenDocument();
    return true;
}

void TTextViewer::OpenFile(const TDocumentFolder& file)
{
    TPageView* view = GetDocumentKind(file.FileName()) == TDocumentKind::Html ? m_browserView : m_textView;
    TPageView* before = m_view;
    Choose(view);  // a browser lays out what it shows
    try {
        view->Open(file);
    } catch (...) {
        Choose(before);
        throw;
    }
    if (!m_word.isEmpty())
        m_view->MarkWord(m_word);
}

void TTextViewer::OpenDocument()
{
    OpenFile(Document());
    m_trail.clear();
    UpdateBack();
}

void TTextViewer::ReturnToDocument()
{
    if (!m_trail.isEmpty() || m_view->Document().FileName() != ToDiskPath(FileName()))
        OpenDocument();
}

void TTextViewer::FollowLink(const QUrl& link)
{
    if (link == QUrl(wayBackAddress))
        return BackToLink()->trigger();
    const TDocumentKind kind = GetDocumentKind(m_view->Document().FileOf(link));
    if (kind != TDocumentKind::Html && kind != TDocumentKind::Text)
        return FollowLinkOut(m_view->Document(), link);
    const TPlace here = {m_view->Document(), m_view->Place()};
    OpenFile(here.document.Linked(link));
    m_trail += here;
    UpdateBack();
    m_view->ScrollTo(OrderOf(link.fragment(QUrl::FullyDecoded)));
}

void TTextViewer::UpdateBack() { BackToLink()->setEnabled(m_view->CanGoBack() || !m_trail.isEmpty()); }

void TTextViewer::GoBack()
{
    if (m_view->CanGoBack())
        return m_view->GoBack();
    if (m_trail.isEmpty())  // the browser tells later that it has gone back
        return;
    const TPlace place = m_trail.takeLast();
    UpdateBack();
    if (place.document != m_view->Document())
        OpenFile(place.document);
    m_view->ScrollTo(place.place);
}

void TTextViewer::ForgetWayBack() { m_view->ForgetWayBack(); }

int TTextViewer::OrderOf(const QString& position) const
{
    return position.startsWith(u'@') ? position.mid(1).toInt() : m_view->FindAnchor(position).value_or(0);
}

void TTextViewer::ShowTarget(const QString& position)
{
    ReturnToDocument();
    m_view->ScrollTo(OrderOf(position));
}

std::optional<QString> TTextViewer::ReadersPosition() const
{
    if (m_view->Document().FileName() != ToDiskPath(FileName()))
        return {};
    return u'@' + QString::number(m_view->Place());
}

QStringList TTextViewer::MarkWord(const QString& word)
{
    ReturnToDocument();
    m_word = word;
    return m_view->MarkWord(word);
}

void TTextViewer::ShowHit(int index)
{
    ReturnToDocument();
    m_view->ShowHit(index);
}

void TTextViewer::PrintOn(const TPrintRequest& request) { m_view->Print(request, PrintTitle()); }
