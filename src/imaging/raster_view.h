// TNqGearDll: the gear of scans, photographs and flat vector drawings: of all that TDrawingPicture reads.
#pragma once

#include "imaging/flat_view.h"
#include "pictures/drawing_picture.h"

// Hotspots count in pixels of the picture. What cannot be read leaves the gear empty, without an error.
class TNqGearDll : public TFlatView
{
    Q_OBJECT

public:
    using TFlatView::TFlatView;

    const TDrawingPicture& Picture() const { return m_picture; }
    void SetPicture(const TDrawingPicture& picture);

    void LoadFromFile(const QString& fileName) override;
    bool LoadFromStreamDefault(QIODevice& stream) override;
    QString GetFileName() const override { return m_picture.GetFileName(); }
    int GetImageWidth() const override { return m_picture.GetImageWidth(); }
    int GetImageHeight() const override { return m_picture.GetImageHeight(); }
    int GetBitsPerPixel() const override { return m_picture.GetBitsPerPixel(); }
    void ExportToFile(const QString& fileName) override { m_picture.ExportToFile(fileName); }
    void SaveAsImage(const QString& fileName, int maxSize) override;  // always in full size
    QString SavedImageExtension() const override { return "tif"; }
    void CopyToClipboard() override { CopyDIBToClipboard(m_picture); }
    double ZoomToRect(const QRect& inView) override;  // by the share of the picture that the rectangle covers
    void LoadLinks(THotSpotLinksArray& links) override;

private:
    TDrawingPicture m_picture;
};
