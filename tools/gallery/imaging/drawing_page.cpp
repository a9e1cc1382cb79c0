// One exploded drawing with its hotspots, in each format that the drawing views show.
#include "foundation/files/checked_files.h"
#include "gallery.h"
#include "imaging/drawing_viewer_form.h"
#include "imaging/image_viewer.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "pictures/drawing_picture.h"
#include "pictures/svg/svg_picture.h"
#include "pictures/vector/vector_readers.h"

#include <QBuffer>
#include <QComboBox>
#include <QPainter>
#include <QVBoxLayout>

namespace {

const QString sampleFile = ":/samples/drawings/pump-end-1.svg";

// As the catalogue holds it.
struct TSheet
{
    QByteArray bytes;
    double scale = 1;  // units of its hotspots for a pixel of the sample
    // Filled for SVG and the 3D types; raster and vector sheets leave it empty.
    QString fileType = {};
    QPointF offset = {};  // of the sample's corner, in its pixels
};

// Draws the sample enlarged and exports it in the given format. The hotspots are in pixels of the
// enlarged image, so the factor of the enlargement is their scale too.
TSheet MakeRasterSheet(const TSvgPicture& sample, TExportFormat format)
{
    const bool isScan = format == TExportFormat::TiffGroup4;
    // Group 4 holds black and white alone, without grey to smooth the lines, so the scan is drawn
    // at three times the size instead of one and a half.
    const double scale = isScan ? 3 : 1.5;
    QImage image = sample.RenderPart({{0, 0}, sample.Size()}, (sample.Size() * scale).toSize());
    if (!isScan) {
        QPainter painter(&image);
        // Screen lightens dark places and leaves white as it is: black lines take on the green of
        // the fill, and a white ground stays white.
        painter.setCompositionMode(QPainter::CompositionMode_Screen);
        painter.fillRect(image.rect(), QColor(0x10, 0x50, 0x38));
    }
    TDrawingPicture picture(image);
    picture.SetExportFormat(format);
    return {picture.ExportToBytes(), scale};
}

TSheet MakeVectorSheet(const TSvgPicture& sample, const QString& kind)
{
    // Beside the SVG lies a file of the same name for each kind: "DXF" opens pump-end-1.dxf.
    QFile file(QString(sampleFile).replace("svg", kind.toLower()));
    file.open(QIODevice::ReadOnly);
    // A DXF has an empty margin around the drawing, here in pixels of the sample. Were dxfMargin
    // 0.05 and the sample 1000 pixels wide, the margin would be 50, and vectorLongSide units would
    // span 1100 pixels. The hotspots must then move by 50 pixels before they are scaled.
    const double margin = kind == "DXF" ? dxfMargin * sample.Size().width() : 0;
    return {.bytes = file.readAll(),
            .scale = vectorLongSide / (sample.Size().width() + 2 * margin),
            .offset = {margin, margin}};
}

// Shows the sample in the format chosen in the box. Entry i of the box belongs to m_makers[i],
// which AddKind ensures by adding to both. A choice or the first showing runs Load, which makes
// the sheet anew, gives its bytes to the viewer and lays the hotspots over it.
class TDrawingPage : public TNqForm
{
public:
    TDrawingPage() : m_form(new TFormBaseImageViewer(this)), m_kinds(new QComboBox)
    {
        AddKind("SVG", [](const TSvgPicture&) {
            return TSheet{TSourceFile(sampleFile).readAll(), 1000, "SVG"};
        });
        AddRasterKind("TIFF", TExportFormat::TiffGroup4);
        AddRasterKind("PNG", TExportFormat::Png);
        AddRasterKind("JPEG", TExportFormat::Jpeg);
        AddRasterKind("BMP", TExportFormat::Bmp);
        AddRasterKind("GIF", TExportFormat::Gif);
        AddRasterKind("PCX", TExportFormat::Pcx);
        for (const QString& kind : QStringList{"DXF", "WMF", "EMF", "EPS"})
            AddKind(kind, [kind](const TSvgPicture& sample) { return MakeVectorSheet(sample, kind); });
        for (const QString& type : QStringList{"XV3", "JT"})  // without a player nobody reads the bytes
            AddKind("3D: " + type, [type](const TSvgPicture&) { return TSheet{"model", 1, type}; });

        auto* bar = new TBar(TBarKind::Area);
        bar->addWidget(m_kinds);
        bar->AddStretch();
        m_form->SetExternalToolbar(bar);
        m_form->ShowNoteButton(true);
        SetGround(*this, QPalette::Base);
        auto* layout = MakeTightLayout<QVBoxLayout>(this);
        layout->addWidget(bar);
        layout->addWidget(m_form, 1);

        // Connected after the box is filled, since the first entry added to an empty box becomes
        // the current one and would start Load too early.
        connect(m_kinds, &QComboBox::currentIndexChanged, this, &TDrawingPage::Load);
        connect(m_form, &TFormBaseImageViewer::LinkClicked, this,
                [this](const TGearLink* link) { m_form->SelectPart(link ? link->key : QString()); });
    }

protected:
    void showEvent(QShowEvent* event) override
    {
        TNqForm::showEvent(event);
        // Loads when the page is first shown; a later showing keeps the drawing that is there.
        if (!m_form->ImageViewer().HasGear())
            Load();
    }

private:
    using TMakeSheet = std::function<TSheet(const TSvgPicture& sample)>;

    void AddKind(const QString& name, const TMakeSheet& make)
    {
        m_kinds->addItem(name);
        m_makers << make;
    }

    void AddRasterKind(const QString& name, TExportFormat format)
    {
        AddKind(name, [format](const TSvgPicture& sample) { return MakeRasterSheet(sample, format); });
    }

    void Load()
    {
        QString error;
        const TSvgPicture sample = TSvgPicture::LoadFromFile(sampleFile, error).value();
        TSheet sheet = m_makers[m_kinds->currentIndex()](sample);
        // The buffer reads from sheet.bytes without a copy, so the sheet has to outlive it.
        QBuffer stream(&sheet.bytes);
        stream.open(QIODevice::ReadOnly);
        m_form->LoadDrawingStream(&stream, false, sheet.fileType);

        const QPalette onPaper(Qt::white);
        // Stops at the first number without an element, so the callouts of the sample have to be
        // numbered from 1 without a gap: if callout-4 were missing, 5 and those after it would get
        // no hotspot.
        for (int number = 1; const auto box = sample.ElementBox(QString("callout-%1").arg(number));
             ++number) {
            // The corner is shifted and then scaled, while the size is just scaled. On a PNG with
            // the scale 1.5 and no offset, a box at (100, 40) of 20 × 10 becomes a hotspot at
            // (150, 60) of 30 × 15. Callout 5 gets the key "5" and the hint 4108-1050.
            m_form->ImageViewer().AddLink({
                .rect =
                    QRectF((box->topLeft() + sheet.offset) * sheet.scale, box->size() * sheet.scale).toRect(),
                .key = QString::number(number),
                .hint = QString("<html><b>Pos. %1</b><br>4108-%2</html>").arg(number).arg(1000 + 10 * number),
                .linkColor = ColorOf(TSpecialColor::Hotspot, onPaper),
                .linkStyle = lsFull,
                .selectedColor = ColorOf(TSpecialColor::MarkedHotspot, onPaper),
                .selectedStyle = lsFull,
            });
        }
        m_form->SelectPart("5");
    }

    TFormBaseImageViewer* m_form;
    QComboBox* m_kinds;
    QList<TMakeSheet> m_makers;
};

const TGalleryPage drawingPage("drawing", [] { return new TDrawingPage; });

}  // namespace
