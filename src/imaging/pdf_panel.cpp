#include "imaging/pdf_panel.h"

#include "foundation/paths.h"
#include "imaging/pdf_application.h"
#include "interface/form_utilities.h"

#include <QEvent>
#include <QFileInfo>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfPageNavigator>
#include <QPdfView>
#include <QPrintDialog>
#include <QPrinter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QVBoxLayout>

#ifdef __has_feature
#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#define ORVANE_LEAKS_ARE_CHECKED
#endif
#endif

namespace {

constexpr double pointsPerInch = 72;
constexpr double printedDpi = 300;
constexpr double longestPrintedSide = 7000;  // pixels; plans larger than A2 get fewer to the inch

// TPagesView keeps the reader's place when its width changes, and with it the height of the pages. Qt's view
// keeps the number of pixels that it is scrolled by.
class TPagesView : public QPdfView
{
public:
    using QPdfView::QPdfView;

    void ShowPage(int page)
    {
        const QScopedValueRollback placing(m_isPlacing, true);
        m_page = page;
        verticalScrollBar()->setValue(0);  // a jump to the current page would do nothing
        pageNavigator()->jump(page, {});
    }

protected:
    void resizeEvent(QResizeEvent* event) override
    {
        const QScopedValueRollback placing(m_isPlacing, true);
        QPdfView::resizeEvent(event);
        if (m_page)
            ShowPage(*m_page);
        else
            verticalScrollBar()->setValue(qRound(m_shareAbove * DocumentHeight()));
    }

    void scrollContentsBy(int dx, int dy) override
    {
        QPdfView::scrollContentsBy(dx, dy);
        if (m_isPlacing)
            return;
        m_page.reset();
        m_shareAbove = verticalScrollBar()->value() / DocumentHeight();
    }

private:
    double DocumentHeight() const
    {
        return std::max(1, verticalScrollBar()->maximum() + viewport()->height());
    }

    std::optional<int> m_page;  // that was asked for, until the user scrolls
    double m_shareAbove = 0;
    bool m_isPlacing = false;
};

QPdfView* MakeView(QWidget* parent)
{
#ifdef ORVANE_LEAKS_ARE_CHECKED
    const __lsan::ScopedDisabler notOurs;  // Qt 6.4 never frees the few bytes of a view's gesture recognizer
#endif
    return new TPagesView(parent);
}

}  // namespace

TNqPdf::TNqPdf(QWidget* parent) : QWidget(parent)
{
    (new QVBoxLayout(this))->setContentsMargins(0, 0, 0, 0);
    ReplaceView();
    GetAcrobatApp().AddPanel(*this);
}

// A document that closes as it is deleted would still tell its view, which is gone by then.
TNqPdf::~TNqPdf() { m_document->close(); }

// A view that got another document would still take the pages that its thread has painted of the one before.
void TNqPdf::ReplaceView()
{
    QPdfView* before = std::exchange(m_view, MakeView(this));
    m_document = new QPdfDocument(m_view);  // its last child, so it outlives that thread
    m_view->setFrameShape(QFrame::NoFrame);
    m_view->setPageMode(QPdfView::PageMode::MultiPage);
    m_view->setZoomMode(QPdfView::ZoomMode::FitToWidth);
    m_view->setDocument(m_document);
    UseQuietGround();
    layout()->addWidget(m_view);
    m_view->show();
    setFocusProxy(m_view);
    if (!before)
        return;
    if (before->hasFocus())
        m_view->setFocus();
    before->hide();
    before->deleteLater();
    layout()->activate();
}

// The view paints the space around its pages in the colour of borders.
void TNqPdf::UseQuietGround()
{
    QPalette colors;
    colors.setColor(QPalette::Dark, palette().color(QPalette::Mid));
    m_view->setPalette(colors);
}

void TNqPdf::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::PaletteChange && m_view)
        UseQuietGround();
}

bool TNqPdf::OpenDocument(const QString& fileName)
{
    if (fileName.isEmpty())
        m_fileName.clear();
    if (!GetAcrobatApp().IsAvailable(true))
        return false;
    if (!Load(fileName)) {
        GetAcrobatApp().CloseDocumentsNamed(fileName);
        if (!Load(fileName))
            return false;
    }
    m_fileName = fileName;
    return true;
}

bool TNqPdf::Load(const QString& fileName)
{
    CloseDocument();
    return !fileName.isEmpty() && m_document->load(ToDiskPath(fileName)) == QPdfDocument::Error::None &&
           IsValid();
}

void TNqPdf::CloseDocument()
{
    if (m_document->status() == QPdfDocument::Status::Null)
        return;
    m_document->close();
    ReplaceView();
}

bool TNqPdf::IsValid() const { return m_document->status() == QPdfDocument::Status::Ready; }

int TNqPdf::GetNumPages() const { return IsValid() ? m_document->pageCount() : 0; }

int TNqPdf::GetCurrentPage() const { return IsValid() ? m_view->pageNavigator()->currentPage() : 0; }

void TNqPdf::GotoPage(int page)
{
    if (page >= 0 && page < GetNumPages())
        static_cast<TPagesView*>(m_view)->ShowPage(page);
}

bool TNqPdf::PrintAllPages()
{
    if (!IsValid())
        return false;
    QPrinter printer(QPrinter::HighResolution);
    QPrintDialog dialog(&printer, this);
    dialog.setMinMax(1, GetNumPages());
    return dialog.exec() == QDialog::Accepted && PrintPages(printer);
}

bool TNqPdf::PrintAllPagesSilent()
{
    QPrinter printer(QPrinter::HighResolution);
    // Without any printer, Qt would write a file that nobody asked for.
    return printer.outputFormat() == QPrinter::NativeFormat && PrintPages(printer);
}

bool TNqPdf::PrintPages(QPrinter& printer)
{
    const auto waitCursor = CreateWaitCursor();
    const QPageRanges wanted = printer.pageRanges();
    printer.setDocName(QFileInfo(ToNativePath(m_fileName)).fileName());
    printer.setFullPage(true);
    QPainter painter;
    for (int page = 0; page < GetNumPages(); ++page) {
        if (!wanted.isEmpty() && !wanted.contains(page + 1))
            continue;
        const QSizeF points = m_document->pagePointSize(page);
        printer.setPageOrientation(points.width() > points.height() ? QPageLayout::Landscape
                                                                    : QPageLayout::Portrait);
        if (!(painter.isActive() ? printer.newPage() : painter.begin(&printer)))
            return false;
        PaintPage(painter, printer, page);
    }
    return painter.isActive() && painter.end();
}

void TNqPdf::PaintPage(QPainter& painter, const QPrinter& printer, int page)
{
    const QSizeF inches = m_document->pagePointSize(page) / pointsPerInch;
    if (inches.isEmpty())
        return;
    const double dpi = std::min(printedDpi, longestPrintedSide / std::max(inches.width(), inches.height()));
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    QRectF place({0, 0}, inches * printer.resolution());
    place.moveCenter(printer.paperRect(QPrinter::DevicePixel).center());
    painter.setRenderHint(QPainter::LosslessImageRendering);
    painter.drawImage(place, m_document->render(page, (inches * dpi).toSize(), options));
}
