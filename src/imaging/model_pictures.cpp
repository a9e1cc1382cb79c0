/*
 * Each function loads a drawing into a gear widget that sits in a message form, lets the gear
 * render it, and exports the picture as PNG.
 */
#include "imaging/model_pictures.h"

#include "imaging/jt_gear.h"
#include "imaging/xvl_gear.h"
#include "interface/forms/form.h"
#include "interface/forms/waiting.h"
#include "pictures/drawing_picture.h"

namespace {

const QString workingText = "Converting drawing";

void WritePng(const QImage& image, const QString& pngFile)
{
    TDrawingPicture picture(image);
    picture.SetExportFormat(TExportFormat::Png);
    picture.ExportToFile(pngFile);
}

}  // namespace

void RenderXvlToPng(const QString& drawingFile, const QString& pngFile, QSize size)
{
    auto* gear = new TNqXVLGearIE;
    const auto window = CreateHostMessageForm(workingText, true, gear);
    gear->LoadFromFile(drawingFile);
    gear->FitView();
    WritePng(gear->RenderPicture(size.width()), pngFile);
}

void RenderJtToPng(const QString& drawingFile, const QString& pngFile, QSize& size)
{
    // The caller's own variable is cut, so it holds the size used: 3000 x 1500 becomes 2000 x
    // 1500. The gear and the picture both depend on the cut size.
    size = size.boundedTo({2000, 2000});
    auto* gear = new TNqJTGear;
    const auto window = CreateHostMessageForm(workingText, true, gear);
    gear->resize(size);
    gear->LoadFromFile(drawingFile);
    WritePng(gear->RenderPicture(size.width()), pngFile);
}
