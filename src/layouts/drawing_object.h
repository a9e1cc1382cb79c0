// TPrintDrawingObject: the base of every picture of a layout. TPrintStaticDrawingObject: a picture that the
// layout itself names, such as a logo.
#pragma once

#include "layouts/drawing_loader.h"
#include "layouts/page_object.h"

class TPrintDrawingObject : public TPrintPageObject
{
public:
    explicit TPrintDrawingObject(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyFrame Frame{"Frame", this, "!!Rahmen"};
    // A picture that is too large always shrinks. Without Scale, a small one has 0.1 mm for a pixel.
    TPrintPropertyBool Scale{"Scale", this, "!!Bild einpassen"};
    TPrintPropertyBool Turn{"Turn", this, "!!automatische Bilddrehung"};
    TPrintPropertyColor BackColor{"BackColor", this, "!!Hintergrundfarbe"};

    virtual QString GetFileName() const = 0;
    virtual TPrintFrame GetFrame() const { return Frame.Frame; }
    virtual bool GetScale() const { return Scale.Value; }
    virtual bool GetTurn() const { return Turn.Value; }
    virtual TCropSpec GetCropSpec() const { return {}; }

    bool Print() override;  // false without a file, and for a missing one, of which the page tells
    int GetDrawingSize(const QString& fileName) const;  // its long side in 0.1 mm

protected:
    void AnnounceDrawing(const QString& fileName) const;  // in PrepareData: pages choose by its size

private:
    QRectF DrawFrame() const;
    QRectF PlacePicture(const QSizeF& pixels, const QRectF& area) const;
    void WriteNotice(const QString& text, const QRectF& rect, TMixedStringAlign align) const;
};

class TPrintStaticDrawingObject : public TPrintDrawingObject
{
public:
    explicit TPrintStaticDrawingObject(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyGraphic FileName{"FileName", this, "!!Datei"};

    QString GetFileName() const override { return m_resolvedFile; }
    void PrepareData() override;
    bool Print() override;
    QString GetCaption() const override { return CaptionWithName("!!statisches Bild"); }
    void CopyPicturesTo(const QString& folder) override;  // and then names the copies

private:
    QString ResolveFile() const;

    QString m_resolvedFile;
};
