// The PDF panel with a short manual.
#include "foundation/files/temporary_files.h"
#include "gallery.h"
#include "imaging/pdf_panel.h"
#include "pictures/svg/svg_picture.h"

#include <QPainter>
#include <QPdfWriter>

namespace {

// Writes two pages with a heading and the same drawing. The painter is destroyed before the writer
// at the end of the method, which completes the file, so the caller can open it straight
// afterwards.
void WriteManual(const QString& fileName)
{
    QString error;
    const TSvgPicture drawing = TSvgPicture::LoadFromFile(":/samples/drawings/pump-end-1.svg", error).value();
    QPdfWriter writer(fileName);
    // Must come before width() and height() are read, because they count in pixels of this
    // resolution.
    writer.setResolution(200);
    QPainter painter(&writer);
    painter.setFont(QFont("Noto Sans", 18, QFont::Bold));
    const QSize size = drawing.Size().scaled(writer.width(), writer.height(), Qt::KeepAspectRatio).toSize();
    const QImage picture = drawing.RenderPart({{0, 0}, drawing.Size()}, size);
    for (int page = 0; const QString& heading : QStringList{"1  Pumpe zerlegen", "2  Pumpe zusammenbauen"}) {
        // The writer starts with a page of its own; a new one before the first heading would leave
        // a blank page.
        if (page++ > 0)
            writer.newPage();
        painter.drawText(100, 150, heading);
        painter.drawImage(0, 220, picture);
    }
}

QWidget* MakePdfPage()
{
    const QString fileName = MakeTempFileName("pdf");
    WriteManual(fileName);
    auto* panel = new TNqPdf;
    panel->OpenDocument(fileName);
    return panel;
}

}  // namespace

ORVANE_GALLERY_PAGE("!!Dokument", MakePdfPage)
