#include "documents/picture_viewer.h"

#include "documents/document_files.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/image_viewer.h"
#include "interface/style/looks.h"
#include "printing/painted_pages.h"

#include <QBuffer>
#include <QPainter>

constexpr int printedLongSide = 4000;                                                // pixels
constexpr QMargins printedMargins = QMargins() + TPaintedPages::Resolution * 2 / 5;  // a centimetre

TPictureViewer::TPictureViewer(TNqForm* owner)
    : TArvDokuForm(owner),
      m_drawing(new TFormBaseImageViewer(this))
{
    m_drawing->SetExternalToolbar(&Bar());
    SetView(m_drawing);
}

bool TPictureViewer::LoadInto(TFormBaseImageViewer& drawing)
{
    QBuffer bytes;
    bytes.setData(ReadDocumentBytes(FileName(), Password()));
    bytes.open(QIODevice::ReadOnly);
    const QString extension = ExtractExtNoDot(FileName());
    drawing.LoadDrawingStream(&bytes, true, IsSvgExtension(extension) ? extension : QString());
    return drawing.ImageViewer().IsLoaded();
}

bool TPictureViewer::ReadDocument() { return LoadInto(*m_drawing); }

// All of it, from a view of its own: the reader's may be zoomed.
void TPictureViewer::PrintOn(const TPrintRequest& request)
{
    TFormBaseImageViewer whole(this);
    const QImage picture =
        LoadInto(whole) ? whole.ImageViewer().RenderVisibleArea(printedLongSide) : QImage();
    if (picture.isNull())
        throw NqException("!!Das Dokument konnte nicht gedruckt werden");
    const auto paint = [&](int, QPainter& painter, const QRect& sheet) {
        QRect place({}, picture.size().scaled(sheet.size().shrunkBy(printedMargins), Qt::KeepAspectRatio));
        place.moveCenter(sheet.center());
        painter.drawImage(place, picture);
    };
    TPaintedPages{PrintTitle(), 1, [&](int) { return picture.width() > picture.height(); }, paint}.Print(
        request);
}
