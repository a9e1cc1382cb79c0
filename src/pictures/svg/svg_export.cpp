/*
 * Loads an SVG file, paints it onto a bitmap in the drawing's own proportions and writes that as a
 * picture file. The size goes through the calls by reference: it comes in as the box to fit and
 * goes out as the pixels taken, from which the scale is computed. For a large PNG a Java process
 * is tried first, and the painting here steps in when that reports false.
 */
#include "pictures/svg/svg_export.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/processes.h"
#include "pictures/svg/svg_elements.h"
#include "pictures/svg/svg_files.h"
#include "pictures/svg/svg_labels.h"
#include "pictures/vector/refused_drawing.h"

#include <QImageReader>
#include <QScopeGuard>
#include <unistd.h>

namespace {

std::optional<TSvgPicture> LoadForExport(const QString& svgFile, bool fast)
{
    if (!SafeFileExists(svgFile))
        return std::nullopt;
    TSourceFile file(svgFile);
    QByteArray bytes = file.readAll();
    QString error;
    const std::optional<TSvgDocument> document = fast ? TSvgDocument::Parse(bytes, error) : std::nullopt;
    if (std::optional<TSvgSvgElement> root = document ? document->GetRootElement() : std::nullopt) {
        // These properties are inherited, so the root's values reach the elements that don't set
        // their own.
        for (const QString& property : QStringList{"image-rendering", "text-rendering", "shape-rendering"})
            root->SetStyleProperty(property, "optimizeSpeed");
        bytes = document->Save();
    }
    std::optional<TSvgPicture> picture = TSvgPicture::Load(bytes, error, QFileInfo(file).absolutePath());
    if (!picture)
        LogFailure(svgFile + ": " + error);
    return picture;
}

double Export(const QString& svgFile, const QString& fileName, TExportFormat format, QSize& size, bool fast)
{
    const std::optional<TSvgPicture> picture = LoadForExport(svgFile, fast);
    if (!picture)
        return 1;
    SaveSvgAsPicture(*picture, fileName, format, size);
    // This must follow the saving, which replaces the box by the pixels taken. A drawing and view
    // box of 300 x 200 in a box of 100 x 100 take 100 x 67; the ratios 0.333 and 0.335 differ by
    // rounding, and the smaller one counts.
    const QSizeF units = picture->ViewBox().isEmpty() ? picture->Size() : picture->ViewBox().size();
    return std::min(size.width() / units.width(), size.height() / units.height());
}

}  // namespace

QImage RenderToBitmap(const TSvgPicture& picture, QSize& size)
{
    // A drawing of 400 x 300 in a box of 1000 x 1000 takes 1000 x 750. One of 1000 x 2 in 100 x
    // 100 would round to a height of 0, hence the minimum of one pixel.
    size = picture.Size().scaled(size, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
    const QImage image = picture.RenderPart({{0, 0}, picture.Size()}, size);
    if (image.isNull())
        RefuseDrawing();
    return image;
}

void SaveSvgAsPicture(const TSvgPicture& picture, const QString& fileName, TExportFormat format, QSize& size)
{
    WriteTextToFile(fileName, WritePicture({.image = RenderToBitmap(picture, size)}, format));
}

double ExportSvgToPngFile(const QString& svgFile, const QString& pngFile, QSize& size, bool fast)
{
    size = size.boundedTo({largestSvgExport, largestSvgExport});
    return Export(svgFile, pngFile, TExportFormat::Png, size, fast);
}

double ExportSvgToBitmapFile(const QString& svgFile, const QString& bmpFile, QSize& size, bool fast)
{
    return Export(svgFile, bmpFile, TExportFormat::Bmp, size, fast);
}

void ConvertSvgToPng(const QString& svgFile, const QString& pngFile, QSize& size, bool fast)
{
    const int longSide = std::max(size.width(), size.height());
    // A long side of 2000 is still painted here, 2001 asks the converter. That is told only the
    // long side, so the size is read back from its file.
    if (longSide > largestSvgExport && ConvertSvgWithJava(svgFile, pngFile, longSide, GetProgramDir()))
        size = QImageReader(ToDiskPath(pngFile), "png").size();
    else
        Export(svgFile, pngFile, TExportFormat::Png, size, fast);
}

bool ConvertSvgWithJava(const QString& svgFile, const QString& pngFile, int longSide,
                        const QString& programFolder)
{
    const QString java = ToDiskPath(programFolder + "/NqJava/java/bin/java");
    const QString converter = ToDiskPath(programFolder + "/NqJava/ov_svgconverter.jar");
    if (!SafeFileExists(java) || !SafeFileExists(converter))
        return false;
    const QFileInfo input(MakeTempFileNameInSubdir("svg", "converter"));
    QString inputName = input.filePath();
    QString outputName = input.path() + u'/' + input.completeBaseName() + ".png";
    // Set up before the first write, so that both files are deleted on each way out below.
    const auto tidy = qScopeGuard([&] {
        DeleteFileAndForget(inputName);
        DeleteFileAndForget(outputName);
    });
    // In megabytes; a quarter of it becomes the start heap, up to 128: 256 give 64, and 512 or
    // more give 128.
    const qint64 megabytes = qint64(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20;
    try {
        WriteTextToFile(inputName,
                        ReplaceHtmlLabels(UnpackSvg(TSourceFile(svgFile).readAll()).value_or(QByteArray())));
        if (StartProcessAndWait(java, {QString("-Xms%1m").arg(std::min<qint64>(megabytes / 4, 128)),
                                       "-Xmx1024m", "-jar", converter, "png", QString::number(longSide),
                                       input.path(), input.fileName()}) != 0)
            return false;
        // Reached only after exit code 0, so a failed run leaves an old PNG alone.
        WriteTextToFile(pngFile, TSourceFile(outputName).readAll());
        return true;
    } catch (const NqException& failure) {
        LogFailure(failure);
        return false;
    }
}
