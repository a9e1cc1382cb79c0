#include "documents/browser_page_view.h"

#include "documents/browser_pages.h"
#include "documents/document_files.h"
#include "documents/document_folder.h"
#include "documents/pdf_viewer.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "imaging/pdf_document.h"
#include "imaging/pdf_panel.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "pictures/raster/raster.h"
#include "printing/painted_pages.h"

#include <QPainter>
#include <QScrollBar>
#include <QVBoxLayout>
#include <QWheelEvent>
#include <cmath>

namespace {

constexpr int sheetWidth = 780;       // in the pixels of HTML, as the next
constexpr double printedMargin = 52;  // with that of most pages it makes two centimetres
constexpr double pointsPerPixel = 0.75;
constexpr double zoomStep = 1.125;
constexpr double dotsPerPixel = TPaintedPages::Resolution / 96.0;

}  // namespace

TBrowserPageView::TBrowserPageView() : m_pdf(new TNqPdf)
{
    MakeTightLayout<QVBoxLayout>(this)->addWidget(m_pdf);
    setFocusProxy(m_pdf);
    m_zooming.setSingleShot(true);
    m_zooming.setInterval(300);
    connect(&m_zooming, &QTimer::timeout, this, &TBrowserPageView::FitLinesToZoom);
}

TBrowserPageView::~TBrowserPageView() = default;

void TBrowserPageView::Open(const TDocumentFolder& document)
{
    m_zooming.stop();
    Load(document, sheetWidth);
    m_normalHeight = Height();
    m_word.clear();
}

// A page that doesn't fit into the width gets wider sheets, and is seen smaller.
void TBrowserPageView::Load(const TDocumentFolder& document, double normalWidth)
{
    const double zoom = std::pow(zoomStep, m_zoomSteps);
    const double width = normalWidth / zoom;
    const std::optional<TBrowserPage> page = TBrowserPages::Instance().Show(document, QSizeF(width, 0));
    if (!page || !m_pdf->OpenDocumentFromMemory(page->pdf, document.FileName()))
        throw NqException(DocumentForBrowserText(document.FileName()));
    m_document = std::make_unique<TDocumentFolder>(document);
    m_anchors = page->anchors;
    TPdfPagesView& view = m_pdf->View();
    m_sheets = view.Document().PageSizes();
    QList<TPdfPlace> places;
    for (const TPageLink& link : page->links)
        places += {link.sheet, {link.area}};
    view.SetLinks(places);
    connect(&view, &TPdfPagesView::LinkClicked, this,
            [this, links = page->links](int index) { emit LinkClicked(links[index].target); });
    view.viewport()->installEventFilter(this);
    const double sheet = m_sheets.value(0).width() / pointsPerPixel;
    m_normalWidth = std::max(normalWidth, sheet);
    view.SetWidestPage(Scaled(qRound(sheet * zoom)));
    view.SetZoom(std::max(1.0, sheet * zoom / m_normalWidth));
    view.horizontalScrollBar()->setValue(0);
}

// The sheet grows at once, and its lines are broken anew as soon as the user has chosen the size.
void TBrowserPageView::Zoom(int steps)
{
    const int before = std::exchange(m_zoomSteps, steps == 0 ? 0 : std::clamp(m_zoomSteps + steps, -4, 10));
    TPdfPagesView& view = m_pdf->View();
    view.SetZoom(view.Zoom() * std::pow(zoomStep, m_zoomSteps - before));
    view.horizontalScrollBar()->setValue(0);
    m_zooming.start();
}

void TBrowserPageView::FitLinesToZoom()
{
    const int place = Place();
    QString nearest;
    for (const QString& name : m_anchors.keys())
        if (const int anchor = *FindAnchor(name);
            anchor <= place && anchor >= FindAnchor(nearest).value_or(0))
            nearest = name;
    const int before = FindAnchor(nearest).value_or(0);
    try {
        Load(TDocumentFolder(*m_document), m_normalWidth);
    } catch (const NqException& error) {  // then only the sheet has grown
        LogFailure(error);
        return;
    }
    ScrollTo(FindAnchor(nearest).value_or(0) + place - before);
    if (!m_word.isEmpty())
        MarkHits(*m_pdf, m_word);
}

bool TBrowserPageView::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Wheel) {
        const auto& wheel = static_cast<QWheelEvent&>(*event);
        if (wheel.modifiers().testFlag(Qt::ControlModifier) && wheel.angleDelta().y() != 0) {
            Zoom(wheel.angleDelta().y() > 0 ? 1 : -1);
            return true;
        }
    }
    return TPageView::eventFilter(watched, event);
}

double TBrowserPageView::Height() const
{
    double height = 0;
    for (const QSizeF& sheet : m_sheets)
        height += sheet.height();
    return height;
}

int TBrowserPageView::PlaceOf(int sheet, double top) const
{
    for (int before = 0; before < sheet; ++before)
        top += m_sheets[before].height();
    return qRound(top * m_normalHeight / Height());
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
    double top = place * Height() / m_normalHeight;
    while (sheet < m_sheets.size() - 1 && top >= m_sheets[sheet].height())
        top -= m_sheets[sheet++].height();
    m_pdf->View().ShowTop(sheet, top);
}

QStringList TBrowserPageView::MarkWord(const QString& word)
{
    m_word = word;
    return MarkHits(*m_pdf, word);
}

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
