/*
 * Shows a picture file page by page and prints it. ReadDocument keeps the bytes of the file and
 * finds where the pages of a TIFF begin; ShowPage then has LoadInto decode the one page that is
 * wanted. Printing goes through LoadInto too, but with a second view, so m_drawing and m_page stay
 * as they are.
 */
#include "documents/picture_viewer.h"

#include "documents/document_files.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/image_viewer.h"
#include "interface/style/looks.h"
#include "pictures/raster/tiff_codec.h"
#include "printing/painted_pages.h"

#include <QAction>
#include <QBuffer>
#include <QLabel>
#include <QPainter>

constexpr int printedLongSide = 4000;                                                // pixels
constexpr QMargins printedMargins = QMargins() + TPaintedPages::Resolution * 2 / 5;  // a centimetre

TPictureViewer::TPictureViewer(TNqForm* owner)
    : TArvDokuForm(owner),
      m_drawing(new TFormBaseImageViewer(this)),
      m_pageLabel(new QLabel)
{
    m_previous = AddTool("PreviousPage", "imgBack", "!!Vorherige Seite", Qt::CTRL | Qt::Key_PageUp,
                         [this] { ShowPage(m_page - 1); });
    m_pageLabel->setObjectName("PageLabel");
    QAction* label = Bar().addWidget(m_pageLabel);
    m_next = AddTool("NextPage", "imgForward", "!!Nächste Seite", Qt::CTRL | Qt::Key_PageDown,
                     [this] { ShowPage(m_page + 1); });
    // Kept together because ReadDocument hides them all for a document of one page.
    m_pageTools = {m_previous, label, m_next, Bar().addSeparator()};
    m_drawing->SetExternalToolbar(&Bar());
    SetView(m_drawing);
}

bool TPictureViewer::LoadInto(TFormBaseImageViewer& drawing, int page) const
{
    const QString extension = ExtractExtNoDot(FileName());
    if (IsSvgExtension(extension) && Password().isEmpty()) {
        drawing.LoadDrawingFile(FileName());  // with the pictures that lie beside it
    } else {
        QBuffer bytes;
        // Without several TIFF pages, the page number isn't used and the bytes go as they are.
        // Else they are arranged so that the wanted page comes first for the decoder.
        bytes.setData(m_tiffPages.size() > 1 ? StartTiffWith(m_bytes, m_tiffPages[page]) : m_bytes);
        bytes.open(QIODevice::ReadOnly);
        drawing.LoadDrawingStream(&bytes, true, IsSvgExtension(extension) ? extension : QString());
    }
    return drawing.ImageViewer().IsLoaded();
}

bool TPictureViewer::ReadDocument()
{
    m_bytes = ReadDocumentBytes(FileName(), Password());
    m_drawing->SetDrawingName(QFileInfo(ToDiskPath(FileName())).completeBaseName());
    // Has to be set before PageCount is asked, which counts these and gives 1 for an empty list.
    m_tiffPages = IsTiff(m_bytes) ? FindTiffPages(m_bytes) : QList<quint64>();
    for (QAction* tool : std::as_const(m_pageTools))
        tool->setVisible(PageCount() > 1);
    ShowPage(0);
    return m_drawing->ImageViewer().IsLoaded();
}

void TPictureViewer::ShowPage(int page)
{
    m_page = std::clamp(page, 0, PageCount() - 1);
    LoadInto(*m_drawing, m_page);
    m_pageLabel->setText(QString("%1 / %2").arg(m_page + 1).arg(PageCount()));
    m_previous->setEnabled(m_page > 0);
    m_next->setEnabled(m_page + 1 < PageCount());
}

void TPictureViewer::ShowTarget(const QString& position)
{
    // Positions count from 1. An empty one or a name gives 0, is raised to 1, and so means the
    // first page. The page on show isn't decoded again.
    if (const int page = std::max(1, position.toInt()) - 1; page != m_page)
        ShowPage(page);
}

// All of each page, from a view of its own: the reader's may be zoomed.
void TPictureViewer::PrintOn(const TPrintRequest& request)
{
    TFormBaseImageViewer whole(this);
    QImage picture;
    int loaded = -1;
    const auto load = [&](int page) {
        // Format and painting both ask for the page, which is decoded once if they do so in turn.
        // One picture is held at a time.
        if (std::exchange(loaded, page) != page)
            picture =
                LoadInto(whole, page) ? whole.ImageViewer().RenderVisibleArea(printedLongSide) : QImage();
        if (picture.isNull())
            throw NqException("!!Das Dokument konnte nicht gedruckt werden");
    };
    const auto isLandscape = [&](int page) {
        load(page);
        return picture.width() > picture.height();
    };
    const auto paint = [&](int page, QPainter& painter, const QRect& sheet) {
        load(page);
        // The largest size that fits between the margins: a picture of 4000 x 3000 in a space of
        // 2000 x 2000 becomes 2000 x 1500.
        QRect place({}, picture.size().scaled(sheet.size().shrunkBy(printedMargins), Qt::KeepAspectRatio));
        place.moveCenter(sheet.center());
        painter.drawImage(place, picture);
    };
    // Lets a document that can't be drawn fail before printing starts.
    load(0);
    TPaintedPages{PrintTitle(), PageCount(), isLandscape, paint}.Print(request);
}
