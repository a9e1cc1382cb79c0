#include "documents/picture_viewer.h"

#include "documents/document_files.h"
#include "foundation/file_types.h"
#include "foundation/paths.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/image_viewer.h"
#include "interface/looks.h"

#include <QBuffer>
#include <QPainter>
#include <QPrinter>

constexpr int printedLongSide = 4000;  // pixels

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
bool TPictureViewer::PrintOn(QPrinter& printer)
{
    TFormBaseImageViewer whole(this);
    const QImage picture =
        LoadInto(whole) ? whole.ImageViewer().RenderVisibleArea(printedLongSide) : QImage();
    printer.setPageOrientation(picture.width() > picture.height() ? QPageLayout::Landscape
                                                                  : QPageLayout::Portrait);
    QPainter painter;
    if (picture.isNull() || !painter.begin(&printer))
        return false;
    QRect place({}, picture.size().scaled(painter.viewport().size(), Qt::KeepAspectRatio));
    place.moveCenter(painter.viewport().center());
    painter.setRenderHint(QPainter::LosslessImageRendering);
    painter.drawImage(place, picture);
    return painter.end();
}
