/*
 * Turns SVG samples into pictures of other formats. LoadSvg parses the bytes or throws, Render
 * draws the whole picture at a scale on a ground colour, and EncodePicture writes the image in the
 * format that its extension names. MakePicture chains the three for one file name, but saves PNG
 * through Qt itself, on a transparent ground.
 */
#include "builder/sample_pictures.h"

#include "foundation/system/errors.h"
#include "pictures/picture_codecs.h"
#include "pictures/raster/raster.h"

#include <QBuffer>
#include <QFileInfo>

QByteArray ReadDrawing(const TSamples& samples, const QString& name)
{
    return samples.Read("drawings/" + name + ".svg");
}

TSvgPicture LoadSvg(const QByteArray& bytes)
{
    QString error;
    const std::optional<TSvgPicture> picture = TSvgPicture::Load(bytes, error);
    if (!picture)
        throw NqException(error);
    return *picture;
}

QImage Render(const TSvgPicture& picture, double scale, const QColor& ground)
{
    return picture.RenderPart({{0, 0}, picture.Size()}, (picture.Size() * scale).toSize(), ground);
}

QByteArray EncodePicture(const QImage& image, const QString& extension)
{
    static const QHash<QString, TExportFormat> formats = {{"bmp", TExportFormat::Bmp},
                                                          {"gif", TExportFormat::Gif},
                                                          {"jpg", TExportFormat::Jpeg},
                                                          {"png", TExportFormat::Png},
                                                          {"tif", TExportFormat::TiffGroup4}};
    // An unknown extension and a failed encoding both end in empty bytes, so the one check below
    // catches the two.
    const QByteArray bytes =
        formats.contains(extension) ? WritePicture({ToPlainImage(image)}, formats[extension]) : QByteArray();
    if (bytes.isEmpty())
        throw NqException("A picture can't be written as " + extension);
    return bytes;
}

QByteArray MakePicture(const TSamples& samples, const QString& fileName)
{
    // baseName ends at the first dot and suffix begins after the last one: "wear.gif" reads
    // pictures/wear.svg and is encoded as "gif".
    const QFileInfo file(fileName);
    const TSvgPicture picture = LoadSvg(samples.Read("pictures/" + file.baseName() + ".svg"));
    if (file.suffix() != "png")
        return EncodePicture(Render(picture, 1), file.suffix());
    QBuffer png;
    Render(picture, 1, Qt::transparent).save(&png, "PNG");
    return png.data();
}
