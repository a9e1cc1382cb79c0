/*
 * Turns a drawing file into a picture file that the document can place. PrepareDrawingForPrint
 * renders SVG and 3-D drawings to PNG, measures the result, crops or turns it where needed and
 * remembers the answer. Measure keeps the last picture it loaded, so that CropAndTurn can take it
 * over without a second read. New files are registered with the data object, which deletes them
 * and drops this loader, with its cached paths, at the same time.
 */
#include "layouts/drawing_loader.h"

#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "layouts/data_object.h"
#include "pictures/raster/raster.h"
#include "pictures/svg/svg_export.h"
#include "printing/paper.h"

namespace {

constexpr int renderedSide = 4000;

// Shared by all loaders, and empty until SetModelConverterForPrint is called.
TModelConverter modelConverter;

bool NeedsRendering(const QString& fileName) { return IsGearExtension(ExtractExtNoDot(fileName)); }

void Crop(TDrawingPicture& picture, const TCropSpec& crop)
{
    // Gives the first and last pixel along one side, the last at least one behind the first, so
    // that the cut is never empty. Of 1000 pixels, 25 to 75 percent gives 250 and 750, while 100
    // to 100 percent gives 998 and 999.
    const auto span = [](int pixels, double from, double to) {
        const auto at = [&](double percent) { return RoundToNearest(pixels * percent / 100); };
        const int first = std::max(0, std::min(at(from), pixels - 2));
        return std::pair(first, std::max(first + 1, std::min(at(to), pixels - 1)));
    };
    const auto [left, right] = span(picture.GetImageWidth(), crop.left, crop.right);
    const auto [top, bottom] = span(picture.GetImageHeight(), crop.top, crop.bottom);
    picture.CropToRect({QPoint(left, top), QPoint(right, bottom)});
}

// Both comparisons are strict, so a square picture is never turned.
bool LiesAcross(const QSize& picture, bool isTargetTall)
{
    return isTargetTall ? picture.width() > picture.height() : picture.height() > picture.width();
}

}  // namespace

int TPrintGearSingletonObject::GetDrawingSize(const QString& fileName)
{
    return NeedsRendering(fileName) ? 0 : Measure(fileName).longSide;
}

TPreparedDrawing TPrintGearSingletonObject::PrepareDrawingForPrint(const QString& fileName, bool turn,
                                                                   const TCropSpec& crop,
                                                                   const QSizeF& target)
{
    const bool isTall = target.width() > 0 && target.height() > target.width();
    // Only the shape of the target changes the result, not its size, so targets of different sizes
    // share an entry. Crop values join the key only when cropping is on.
    QString key = fileName + u'|' + BoolToText(turn) + BoolToText(isTall);
    if (crop.isCropped)
        key += QString("|%1 %2 %3 %4").arg(crop.left).arg(crop.top).arg(crop.right).arg(crop.bottom);
    // Failures are remembered too, so a drawing that could not be rendered is neither tried nor
    // reported again for the same key.
    if (const auto known = m_prepared.constFind(key); known != m_prepared.cend())
        return *known;

    TPreparedDrawing drawing = {NeedsRendering(fileName) ? Render(fileName) : fileName};
    drawing.size = Measure(drawing.fileName).pixels;
    // When nothing has to change, the file is used as it is and no temporary copy arises.
    if (!drawing.size.isEmpty() && (crop.isCropped || (turn && LiesAcross(drawing.size, isTall))))
        drawing = CropAndTurn(drawing, crop, turn, isTall);
    // Frees the pixels once they are no longer needed; the sizes stay in m_measures.
    m_measuredPicture.Clear();
    return m_prepared[key] = drawing;
}

TPrintGearSingletonObject::TMeasures TPrintGearSingletonObject::Measure(const QString& fileName)
{
    if (const auto known = m_measures.constFind(fileName); known != m_measures.cend())
        return *known;
    // A missing file is not remembered and is looked for again next time. An unreadable one is
    // stored with size 0 below, so it is reported once.
    if (!SafeFileExists(fileName))
        return {};
    m_measuredFile = fileName;
    TDrawingPicture& picture = m_measuredPicture;
    if (!picture.LoadFromFile(fileName)) {
        ReportUnreadable(fileName);
        return m_measures[fileName] = {};
    }
    // 3000 pixels at 300 dpi are 10 inches, or 2540 tenths of a millimetre. A picture without a
    // resolution gets 0 instead of a division by zero.
    const auto length = [](int pixels, int dpi) {
        return dpi > 0 ? RoundToNearest(double(pixels) / dpi * TenthsPerInch) : 0;
    };
    return m_measures[fileName] = {picture.Size(),
                                   std::max(length(picture.GetImageWidth(), picture.GetDpiX()),
                                            length(picture.GetImageHeight(), picture.GetDpiY()))};
}

QString TPrintGearSingletonObject::Render(const QString& fileName)
{
    const bool isSvg = IsSvgExtension(ExtractExtNoDot(fileName));
    const QString rendered = NewTempFile("png");
    QSize size(renderedSide, renderedSide);
    try {
        if (isSvg)
            ConvertSvgToPng(fileName, rendered, size, false);
        else if (modelConverter)
            modelConverter(fileName, rendered, size);
    } catch (const NqException& failure) {
        // A failed conversion becomes a problem of the run and does not end it.
        m_data.ReportProblem(m_data.NameForUser(fileName) + ": " + TranslateText(failure.Text()));
        return {};
    }
    // The existence of the file decides about success. Without a model converter none is written,
    // and a 3-D drawing ends with an empty name.
    if (SafeFileExists(rendered))
        return rendered;
    if (isSvg)
        ReportUnreadable(fileName);
    return {};
}

TPreparedDrawing TPrintGearSingletonObject::CropAndTurn(const TPreparedDrawing& drawing,
                                                        const TCropSpec& crop, bool turn, bool isTall)
{
    TDrawingPicture picture = std::exchange(m_measuredPicture, {});
    // The kept picture may belong to another file, or be empty because Measure answered from its
    // cache; then the file is read here. If that fails, the drawing stays unchanged.
    if ((m_measuredFile != drawing.fileName || picture.IsEmpty()) && !picture.LoadFromFile(drawing.fileName))
        return drawing;
    if (crop.isCropped)
        Crop(picture, crop);
    const int turnToUpright = m_data.GetTurnToUpright(drawing.fileName);
    // The shape is checked again because cropping can alter it: the left half of a 1000 by 800
    // picture is about 500 by 800 and already suits a tall target. A registered turn takes
    // precedence over the usual 270 or 90 degrees.
    if (turn && LiesAcross(picture.Size(), isTall))
        picture.Rotate(turnToUpright != 0 ? turnToUpright : isTall ? 270 : 90);

    // Both formats keep every pixel.
    const bool isScan = IsBlackAndWhite(picture.Image());
    const QString changed = NewTempFile(isScan ? "tif" : "png");
    picture.SetExportFormat(isScan ? TExportFormat::TiffGroup4 : TExportFormat::Png);
    picture.ExportToFile(changed);
    return {changed, picture.Size()};
}

QString TPrintGearSingletonObject::NewTempFile(const QString& extension)
{
    const QString fileName = MakeTempFileName(extension);
    // Registered before anything is written, so a file left behind by a failed conversion is
    // deleted as well.
    m_data.RegisterTempFile(fileName);
    return fileName;
}

void TPrintGearSingletonObject::ReportUnreadable(const QString& fileName)
{
    m_data.ReportProblem(TranslateText("!!Datei nicht im richtigen Dateiformat:") + u'\n' +
                         m_data.NameForUser(fileName));
}

void SetModelConverterForPrint(TModelConverter converter) { modelConverter = std::move(converter); }

QSize GetPictureSize(const QString& fileName)
{
    TDrawingPicture picture;
    return picture.LoadFromFile(fileName) ? picture.Size() : QSize(0, 0);
}
