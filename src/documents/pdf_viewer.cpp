/*
 * Joins the PDF view to the frame of the document viewer, which gets its targets, places, hits and
 * printing from m_pdf. Pages count from 1 in targets, hits and the page field but from 0 in m_pdf,
 * so each crossing adds or takes off 1. ReadDocument comes first, since targets are looked up in
 * the open document. The signal Changed leads to UpdateTools, which brings the page field and both
 * buttons into step with the page shown.
 */
#include "documents/pdf_viewer.h"

#include "documents/document_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imaging/pdf_application.h"
#include "imaging/pdf_panel.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/style/looks.h"

#include <QAction>
#include <QEvent>
#include <QLineEdit>
#include <cmath>

TFormPdfReaderHttp::TFormPdfReaderHttp(TNqForm* owner) : TArvDokuForm(owner), m_pdf(new TNqPdf)
{
    AddBackToLink();
    m_previous = AddTool("PreviousPage", "imgBack", "!!Vorherige Seite", Qt::CTRL | Qt::Key_PageUp,
                         [this] { m_pdf->GotoPage(m_pdf->GetCurrentPage() - 1); });
    MakePageField();
    m_next = AddTool("NextPage", "imgForward", "!!Nächste Seite", Qt::CTRL | Qt::Key_PageDown,
                     [this] { m_pdf->GotoPage(m_pdf->GetCurrentPage() + 1); });
    Bar().addSeparator();
    AddZoomTools(
        [this](int steps) {
            // Steps multiply, so that as many steps back undo them: from 1, two steps lead to
            // 1.5625, and two back to 1 again.
            m_pdf->View().SetZoom(steps == 0 ? 1 : m_pdf->View().Zoom() * std::pow(1.25, steps));
        },
        "!!Seitenbreite");
    SetView(m_pdf);
    connect(m_pdf, &TNqPdf::Changed, this, &TFormPdfReaderHttp::UpdateTools);
    // The place is taken while the signal is handled, so it is still the one that the reader
    // leaves.
    connect(&m_pdf->View(), &TPdfPagesView::LeavingByLink, this, [this] {
        emit PlaceToKeep();
        LinkFollowed(PlaceInView());
    });
    // Queued, so that the code that reports the click has returned before the link is followed.
    connect(m_pdf, &TNqPdf::LinkClicked, this, &TFormPdfReaderHttp::FollowLink, Qt::QueuedConnection);
}

void TFormPdfReaderHttp::MakePageField()
{
    m_pageField = new QLineEdit;
    m_pageField->setObjectName("PageField");
    m_pageField->setToolTip("!!Gehe zu Seite");
    m_pageField->setAlignment(Qt::AlignCenter);
    m_pageField->setFixedSize(Scaled(96), Scaled(Measure::ControlInBar));
    new TValueClicks(*m_pageField);
    m_pageField->installEventFilter(this);
    connect(m_pageField, &QLineEdit::returnPressed, this, &TFormPdfReaderHttp::GoToTypedPage);
    Bar().addWidget(m_pageField);
}

bool TFormPdfReaderHttp::eventFilter(QObject* watched, QEvent* event)
{
    // A number that was typed but not confirmed gives way to that of the page shown.
    if (event->type() == QEvent::FocusOut)
        UpdateTools();
    return TArvDokuForm::eventFilter(watched, event);
}

void TFormPdfReaderHttp::GoToTypedPage()
{
    // The field reads "3 / 12", and the user may change just the first number: "5 / 12" gives 5.
    // What is no number gives 0 and leads to the hint. 99 passes here, and ShowTarget takes it to
    // the last page.
    const int page = WithUsualDigits(m_pageField->text()).section(u'/', 0, 0).toInt();
    if (page > 0)
        ShowTarget(QString::number(page));
    else
        TellBelow(*m_pageField, WideFormat(TranslateText("!!Bitte geben Sie eine Zahl von %s bis %s ein."),
                                           {QString("1"), QString::number(PageCount())}));
    UpdateTools();
    m_pdf->setFocus();
}

// Links into the catalogue are link commands, with line breaks for the tabs.
void TFormPdfReaderHttp::FollowLink(const QString& address)
{
    if (address.contains("\r\n"))
        emit GetAcrobatApp().OnArvLinkCommando(address);
    else
        FollowLinkOut(Document(), QUrl(address));
}

void TFormPdfReaderHttp::UpdateTools()
{
    const int page = m_pdf->GetCurrentPage() + 1;
    m_pageField->setText(QString("%1 / %2").arg(page).arg(PageCount()));
    m_previous->setEnabled(page > 1);
    m_next->setEnabled(page < PageCount());
}

// Of a file that is not enciphered, no more is read than is shown.
bool TFormPdfReaderHttp::ReadDocument()
{
    // The names belong to the document before.
    m_namedPages.clear();
    const bool isOpen =
        Password().isEmpty()
            ? m_pdf->OpenDocument(FileName())
            : m_pdf->OpenDocumentFromMemory(ReadDocumentBytes(FileName(), Password()), FileName());
    // This is the PDF's own password, not the one that ReadDocumentBytes gets.
    if (m_pdf->NeedsPassword())
        throw NqException("!!Das Dokument ist mit einem Passwort geschützt");
    if (isOpen)
        UpdateTools();
    return isOpen && PageCount() > 0;
}

// Gives the page from 1, or 0 for an empty or unknown position. A number is taken as a page before
// it is looked up as a name. Names that weren't found are kept as well, as -1 + 1 = 0, and so are
// searched for once per document.
int TFormPdfReaderHttp::OrderOf(const QString& position) const
{
    bool isNumber = false;
    if (const int page = position.toInt(&isNumber); isNumber || position.isEmpty())
        return page;
    if (!m_namedPages.contains(position))
        m_namedPages[position] = m_pdf->FindNamedPage(position).value_or(-1) + 1;
    return m_namedPages[position];
}

void TFormPdfReaderHttp::ShowTarget(const QString& position)
{
    m_pdf->GotoPage(std::min(std::max(OrderOf(position), 1), PageCount()) - 1);
}

std::any TFormPdfReaderHttp::PlaceInView() { return m_pdf->View().Place(); }

bool TFormPdfReaderHttp::ShowPlace(const std::any& place)
{
    if (const auto* there = std::any_cast<TPdfPagesView::TPlace>(&place))
        m_pdf->View().ShowPlace(*there);
    return true;
}

std::optional<QString> TFormPdfReaderHttp::ReadersPosition() const
{
    return QString::number(m_pdf->GetCurrentPage() + 1);
}

// The marks and the hits come from one list in the same order, which lets ShowHit use the index of
// a hit for its mark. A place on page 2 of m_pdf with its corner at 71.6, 140.2 becomes
// "3,72,140".
QStringList TFormPdfReaderHttp::MarkWord(const QString& word)
{
    const QList<TPdfPlace> places = m_pdf->FindText(word);
    m_pdf->View().SetMarks(places);
    QStringList hits;
    for (const TPdfPlace& place : places) {
        const QPoint corner = place.areas.value(0).topLeft().toPoint();
        hits += QString("%1,%2,%3").arg(place.page + 1).arg(corner.x()).arg(corner.y());
    }
    return hits;
}

void TFormPdfReaderHttp::ShowHit(int index) { m_pdf->View().ShowMark(index); }

int TFormPdfReaderHttp::PageCount() const { return m_pdf->GetNumPages(); }

void TFormPdfReaderHttp::PrintOn(const TPrintRequest& request) { m_pdf->PrintPages(request); }
