/*
 * Turns files and streams into a TDrawingPicture and passes it through SetPicture, which keeps it
 * for questions about size and for export, and gives the base class a function that renders parts
 * of it.
 */
#include "imaging/raster_view.h"

#include "foundation/files/file_tools.h"
#include "pictures/hotspot_files.h"

void TNqGearDll::SetPicture(const TDrawingPicture& picture)
{
    m_picture = picture;
    // The function holds its own copy of the picture and does not depend on m_picture.
    SetDrawing(
        {.bounds = QRectF({0, 0}, picture.Size()),
         .render = [picture](const QRectF& area, QSize size) { return picture.RenderPart(area, size); }});
}

void TNqGearDll::LoadFromFile(const QString& fileName)
{
    TDrawingPicture picture;
    if (!fileName.isEmpty())
        picture.LoadFromFile(fileName);
    SetPicture(picture);
}

bool TNqGearDll::LoadFromStreamDefault(QIODevice& stream)
{
    TDrawingPicture picture;
    const bool isRead = picture.LoadFromStream(stream);
    SetPicture(picture);
    return isRead;
}

void TNqGearDll::SaveAsImage(const QString& fileName, int)
{
    TDrawingPicture(m_picture).SaveAsImage(fileName);
}

double TNqGearDll::ZoomToRect(const QRect& inView)
{
    if (m_picture.IsEmpty())
        return GetZoom();
    const QSizeF part = Viewport().ToImage(QRectF(inView)).size().expandedTo({1, 1});
    // In percent; the tighter side decides. A part of 500 by 500 from a picture of 2000 by 1000
    // gives min(4, 2), so 200.
    const double zoom = 100 * std::min(GetImageWidth() / part.width(), GetImageHeight() / part.height());
    ZoomToArea(zoom, inView);
    return zoom;
}

void TNqGearDll::LoadLinks(THotSpotLinksArray& links)
{
    if (const QString sideFile = SenFileName(GetFileName()); SafeFileExists(sideFile))
        ReadSenFile(sideFile, links);
}
