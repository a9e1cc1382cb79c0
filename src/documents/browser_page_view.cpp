#include "documents/browser_page_view.h"

#include "documents/browser_pages.h"
#include "documents/document_files.h"
#include "documents/document_folder.h"
#include "documents/pdf_viewer.h"
#include "foundation/system/errors.h"
#include "imaging/pdf_document.h"
#include "imaging/pdf_panel.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "pictures/raster/raster.h"
#include "printing/painted_pages.h"

#include <QPainter>
#include <QVBoxLayout>
#include <cmath>

namespace {

constexpr int sheetWidth = 960;       // in the pixels of HTML, as the next
constexpr double printedMargin = 52;  // with that of most pages it makes two centimetres
constexpr double dotsPerPixel = TPaintedPages::Resolution / 96.0;

}  // namespace

TBrowserPageView::TBrowserPageView() : m_pdf(new TNqPdf)
{
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_pdf);
    setFocusProxy(m_pdf);
}

TBrowserPageView::~TBrowserPageView() = default;

void TBrowserPageView::Open(const TDocumentFolder& document)
{
    const std::optional<TBrowserPage> page = TBrowserPages::Instance().Show(document, QSizeF(sheetWidth, 0));
    if (!page || !m_pdf->OpenDocumentFromMemory(page->pdf, document.FileName()))
        throw NqException(DocumentForBrowserText(document.FileName()));
    m_document = std::make_unique<TDocumentFolder>(document);
    m_anchors = page->anchors;
    TPdfPagesView& view = m_pdf->View();
    m_sheets = view.Document().PageSizes();
    view.SetWidestPage(Scaled(sheetWidth));
    QList<TPdfPlace> places;
    for (const TPageLink& link : page->links)
        places += {link.sheet, {link.area}};
    view.SetLinks(places);
    connect(&view, &TPdfPagesView::LinkClicked, this,
            [this, links = page->links](int index) { emit LinkClicked(links[index].target); });
}

void TBrowserPageView::Zoom(int steps)
{
    m_pdf->View().SetZoom(steps == 0 ? 1 : m_pdf->View().Zoom() * std::pow(1.125, steps));
}

int TBrowserPageView::PlaceOf(int sheet, double top) const
{
    for (int before = 0; before < sheet; ++before)
        top += m_sheets[before].height();
    return qRound(top);
}

int TBrowserPageView::Place() const
{
    const auto [sheet, top] = m_pdf->View().ReadersPlace();
    return PlaceOf(sheet, top);
}

std::optional<int> TBrowserPageView::FindAnchor(const QString& name) const
{
    const auto anchor = m_anchors.constFind(name);
    return anchor == m_anchors.end() ? std::nullopt : std::optional(PlaceOf(anchor->sheet, anchor->top));
}

void TBrowserPageView::ScrollTo(int place)
{
    int sheet = 0;
    double top = place;
    while (sheet < m_sheets.size() - 1 && top >= m_sheets[sheet].height())
        top -= m_sheets[sheet++].height();
    m_pdf->View().ShowTop(sheet, top);
}

QStringList TBrowserPageView::MarkWord(const QString& word) { return MarkHits(*m_pdf, word); }

void TBrowserPageView::ShowHit(int index) { m_pdf->View().ShowMark(index); }

void TBrowserPageView::Print(const TPrintRequest& request, const QString& title)
{
    const QSizeF body =
        (QSizeF(TPaintedPages::GetSheetSize(request)) / dotsPerPixel).shrunkBy(QMarginsF() + printedMargin);
    const std::optional<TBrowserPage> page = TBrowserPages::Instance().Show(*m_document, body);
    TPdfDocument pdf;
    if (!page || !pdf.OpenBytes(page->pdf))
        throw NqException(DocumentForBrowserText(m_document->FileName()));
    const auto paint = [&](int sheet, QPainter& painter, const QRect&) {
        const QImage picture = pdf.PaintPage(sheet, (body * dotsPerPixel).toSize());
        if (picture.isNull())
            throw NqException("!!Die Seite kann nicht angezeigt werden");
        painter.scale(dotsPerPixel, dotsPerPixel);
        painter.drawImage(QRectF({printedMargin, printedMargin}, body), ToPlainImage(picture));
        QFont numberFont = font();
        numberFont.setPixelSize(12);
        painter.setFont(numberFont);
        painter.drawText(
            QRectF(printedMargin, body.height() + printedMargin, body.width(), printedMargin * 2 / 3),
            Qt::AlignRight | Qt::AlignBottom, QString::number(sheet + 1));
    };
    TPaintedPages{.title = title, .count = int(pdf.PageSizes().size()), .paint = paint}.Print(request);
}
