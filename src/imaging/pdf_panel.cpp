/*
 * Puts a view and its document into the panel as a pair that serves for one document; closing a
 * used one replaces both, and both ways of opening close first. Questions about pages and text go
 * to the document, the current page and jumps to the view. Printing gives TPaintedPages the title,
 * the number of pages and callbacks, by which it can have a page painted as a picture or pages
 * copied as a PDF document.
 */
#include "imaging/pdf_panel.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/search_words.h"
#include "imaging/pdf_application.h"
#include "imaging/pdf_document.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "pictures/raster/raster.h"
#include "printing/painted_pages.h"
#include "printing/printer_dialogs.h"

#include <QFileInfo>
#include <QPainter>
#include <QVBoxLayout>

namespace {

constexpr double pointsPerInch = 72;
constexpr int longestPrintedSide = 7000;  // pixels; plans larger than A2 get fewer to the inch

}  // namespace

TNqPdf::TNqPdf(QWidget* parent) : QWidget(parent)
{
    MakeTightLayout<QVBoxLayout>(this);
    ReplaceView();
    GetAcrobatApp().AddPanel(*this);
}

// A view that got another document would still take the pages that its thread has painted of the one before.
void TNqPdf::ReplaceView()
{
    // The new view is made while the old one still exists, so that the focus can pass from one to
    // the other.
    TPdfPagesView* before = std::exchange(m_view, new TPdfPagesView(this));
    m_document = &m_view->Document();
    connect(m_view, &TPdfPagesView::Changed, this, &TNqPdf::Changed);
    connect(m_view, &TPdfPagesView::LinkClicked, this, &TNqPdf::LinkClicked);
    layout()->addWidget(m_view);
    m_view->show();
    setFocusProxy(m_view);
    if (!before)
        return;
    if (before->hasFocus())
        m_view->setFocus();
    // The old document is a child of the old view and goes with it; m_document already points to
    // the new one.
    delete before;
    layout()->activate();
}

bool TNqPdf::OpenDocument(const QString& fileName)
{
    if (fileName.isEmpty())
        m_fileName.clear();
    if (!GetAcrobatApp().IsAvailable(true))
        return false;
    // A first failure is answered by CloseDocumentsNamed and one more attempt. An empty name fails
    // both times, but Load has closed the document by then.
    if (!Load(fileName)) {
        GetAcrobatApp().CloseDocumentsNamed(fileName);
        if (!Load(fileName))
            return false;
    }
    m_fileName = fileName;
    return true;
}

// The name is not used for reading; it is only kept for GetFileName and the print title.
bool TNqPdf::OpenDocumentFromMemory(const QByteArray& bytes, const QString& fileName)
{
    CloseDocument();
    m_document->OpenBytes(bytes);
    if (IsValid())
        m_fileName = fileName;
    return IsValid();
}

bool TNqPdf::Load(const QString& fileName)
{
    CloseDocument();
    return !fileName.isEmpty() && m_document->OpenFile(fileName);
}

void TNqPdf::CloseDocument()
{
    // A view whose document is still unused can take the next one, so the first opening does not
    // replace it.
    if (m_document->IsUsed())
        ReplaceView();
}

bool TNqPdf::IsValid() const { return m_document->IsOpen(); }

bool TNqPdf::NeedsPassword() const { return m_document->NeedsPassword(); }

// Being 0 without a document, it makes GotoPage refuse any page.
int TNqPdf::GetNumPages() const { return IsValid() ? int(m_document->PageSizes().size()) : 0; }

int TNqPdf::GetCurrentPage() const { return m_view->CurrentPage(); }

void TNqPdf::GotoPage(int page)
{
    if (page >= 0 && page < GetNumPages())
        m_view->ShowPage(page);
}

std::optional<int> TNqPdf::FindNamedPage(const QString& name) const
{
    return m_document->FindNamedPage(name);
}

QList<TPdfPlace> TNqPdf::FindText(const QString& words) const
{
    const QList<TPdfDocument::TFound> found = m_document->Find(PatternOfAnyWord(words));
    QList<TPdfPlace> places;
    // The position in the list is the page. Two places on page 0, none on page 1 and one on page 2
    // give marks for the pages 0, 0 and 2, in this order.
    for (int page = 0; page < found.size(); ++page)
        for (const QList<QRectF>& areas : found[page])
            places += {page, areas};
    return places;
}

bool TNqPdf::PrintAllPages()
{
    if (!IsValid())
        return false;
    const std::optional<TPrintRequest> request =
        AskForPrintRequest(PrintTitle(), GetNumPages(), true, GetCurrentPage() + 1);
    return request && PrintPages(*request);
}

bool TNqPdf::PrintAllPagesSilent() { return PrintPages({}); }

bool TNqPdf::PrintPages(const TPrintRequest& request) const
{
    // The right to print is asked only of an open document; without one, the last line returns
    // false with no message.
    if (IsValid() && !m_document->MayBePrinted()) {
        ShowInfoMessage(
            "!!Dieses Dokument darf nicht gedruckt werden. So hat es sein Herausgeber festgelegt.");
        return false;
    }
    const auto isLandscape = [this](int page) {
        const QSizeF points = m_document->PageSizes().value(page);
        return points.width() > points.height();
    };
    const auto copy = [&](const QList<int>& pages) {
        // The sheet's size comes in dots and is passed on in points: at a resolution of 600, 4960
        // dots would be 595.2 points.
        return m_document->CopyPages({.pages = pages,
                                      .sheet = QSizeF(TPaintedPages::GetSheetSize(request)) * pointsPerInch /
                                               TPaintedPages::Resolution,
                                      .staysProtected = !request.outputFile.isEmpty()});
    };
    const TPaintedPages pages = {PrintTitle(), GetNumPages(), isLandscape,
                                 std::bind_front(&TNqPdf::PaintPage, this), copy};
    return IsValid() && pages.Print(request);
}

QString TNqPdf::PrintTitle() const { return QFileInfo(ToNativePath(m_fileName)).completeBaseName(); }

void TNqPdf::PaintPage(int page, QPainter& painter, const QRect& sheet) const
{
    QSize size = (m_document->PageSizes().value(page) / pointsPerInch * TPaintedPages::Resolution).toSize();
    if (size.isEmpty())
        return;
    // Shrinks to the sheet but never enlarges: 2000 by 1000 on a sheet of 1000 by 1400 becomes
    // 1000 by 500.
    size.scale(size.boundedTo(sheet.size()), Qt::KeepAspectRatio);
    QRect place({}, size);
    place.moveCenter(sheet.center());
    // Limits the picture only, not its place on the paper: a place of 14000 by 7000 gets a picture
    // of 7000 by 3500, stretched to fill it.
    size.scale(size.boundedTo({longestPrintedSide, longestPrintedSide}), Qt::KeepAspectRatio);
    const QImage picture = m_document->PaintPage(page, size);
    if (picture.isNull())
        throw NqException("!!Die Seite kann nicht angezeigt werden");
    painter.drawImage(place, ToPlainImage(picture));
}
