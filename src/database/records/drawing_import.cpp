#include "database/records/drawing_import.h"

#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "pictures/drawing_picture.h"
#include "pictures/hotspot_files.h"
#include "pictures/raster/tiff_codec.h"
#include "pictures/svg/svg_files.h"

#include <QBuffer>
#include <QScopeGuard>

TLinkSource ReadXvlLinkFieldSettings(const TArvConfig& config)
{
    TLinkSource source;
    if (config.ReadAttribute(keys::XvlLinkField, "Typ") == "CustomProp") {
        source.section = config.Read(keys::XvlLinkSection);
        source.key = config.Read(keys::XvlLinkKey);
    }
    if (config.ReadAttributeBool(keys::XvlRegEx, "Active")) {
        source.regEx = config.Read(keys::XvlRegExValue);
        source.regExGroup = config.Read(keys::XvlRegExGroup);
    }
    source.importLevel = config.Read(keys::XvlImportLevel);
    return source;
}

void ReadXvlSecuritySettings(const TArvConfig& config, TMapStrToStr& properties)
{
    properties.SetValue("FilePassword", config.ReadEncryptedString(keys::XvlFilePassword));
    properties.SetValue("AccessControlUser", config.ReadEncryptedString(keys::XvlAccessUser));
    properties.SetValue("AccessControlPassword", config.ReadEncryptedString(keys::XvlAccessPassword));
}

static void Report(QStringList* messages, const QString& message)
{
    if (messages)
        *messages += message;
}

// The quick look finds TIFF tags in other files too, such as the preview inside an EPS drawing.
static TImageFileInfo Examine(const QString& fileName)
{
    const TImageFileInfo info = ReadImageFileInfo(fileName);
    const bool isMistaken =
        info.compression != TTiffCompression::Other && !IsTiff(TSourceFile(fileName).read(4));
    return isMistaken ? TImageFileInfo() : info;
}

static bool IsBadlyCompressed(const TImageFileInfo& info)
{
    return info.format == TPictureFormat::Tiff && (info.compression == TTiffCompression::Uncompressed ||
                                                   info.compression == TTiffCompression::PackBits);
}

static bool HasForeignHeader(const TImageFileInfo& info)
{
    return info.format == TPictureFormat::Jpeg &&
           (info.jpegKind == TJpegKind::Exif || info.jpegKind == TJpegKind::Iptc);
}

static bool NeedsConversion(const TImageFileInfo& info)
{
    return info.format == TPictureFormat::Bmp || info.format == TPictureFormat::Pcx ||
           info.format == TPictureFormat::Gif || IsBadlyCompressed(info) || HasForeignHeader(info);
}

// A text file named "drawing.tif" is no drawing. Other formats may need a program that this machine lacks.
static void CheckPicture(const QString& fileName)
{
    const QString extension = ExtractExtNoDot(fileName);
    if (IsExtensionInList(extension, {u"PDF", u"WEBP", u"HEIC", u"HEIF", u"AVIF"}))
        throw NqException(WideFormat(TranslateText("!!%s-Dateien können nicht als Zeichnung gezeigt werden. "
                                                   "Speichern Sie die Zeichnung als SVG, PNG oder TIFF."),
                                     {WideUpperCase(extension)}));
    const bool isRaster =
        IsExtensionInList(extension, {u"TIF", u"TIFF", u"PNG", u"JPG", u"JPEG", u"GIF", u"BMP", u"PCX"});
    if (isRaster && !TDrawingPicture().LoadFromFile(fileName))
        throw NqException(TranslateText("!!Fehler in Datei:") + " " + fileName);
}

// Empty when the picture cannot be read.
static QByteArray Reencode(const QByteArray& bytes, TPictureFormat format)
{
    if (format == TPictureFormat::Gif) {  // not as a drawing, which would lose what is transparent
        QBuffer png;
        ReadPicture(bytes).image.save(&png, "PNG");
        return png.data();
    }
    TDrawingPicture picture;
    picture.LoadFromBytes(bytes);
    if (format == TPictureFormat::Jpeg)
        picture.SetExportFormat(TExportFormat::Jpeg);
    else if (format == TPictureFormat::Tiff && picture.GetBitsPerPixel() == 1)
        picture.SetExportFormat(TExportFormat::TiffGroup4);
    else
        picture.SetExportFormat(TExportFormat::Png);
    return picture.ExportToBytes();
}

std::optional<QString> ConvertDrawingForImport(const QString& fileName, const QString& displayName,
                                               QStringList* messages, bool hasHotspots)
try {
    const TImageFileInfo info = Examine(fileName);
    if (info.format == TPictureFormat::Tiff && info.compression == TTiffCompression::Lzw)
        throw NqException(fileName + " " +
                          TranslateText("!!LZW-Komprimierte TIFF-Zeichnungen werden nicht unterstützt"));
    if (!NeedsConversion(info)) {
        CheckPicture(fileName);
        return fileName;
    }
    if (HasForeignHeader(info)) {
        const QString message = info.jpegKind == TJpegKind::Iptc
                                    ? TranslateText("!!JPEG mit IPTC-Header wird gewandelt")
                                    : TranslateText("!!JPEG mit EXIF-Header wird gewandelt");
        Report(messages, displayName.isEmpty() ? message : message + " (" + displayName + ")");
    }
    QByteArray bytes = TSourceFile(fileName).readAll();
    if (hasHotspots || SafeFileExists(SenFileName(fileName)))  // hotspots count the pixels as they are stored
        bytes = WithoutTurning(bytes);
    const QByteArray converted = Reencode(bytes, info.format);
    if (converted.isEmpty())
        throw NqException(TranslateText("!!Fehler in Datei:") + " " + fileName);
    const QString convertedName = MakeTempFileName(ExtractExtNoDot(fileName));
    WriteTextToFile(convertedName, converted);
    return convertedName;
} catch (const NqException& error) {
    Report(messages, error.Text());
    return std::nullopt;
}

std::optional<QString> PrepareDrawingFile(const QString& fileName, const QString& displayName,
                                          QStringList* messages, bool hasHotspots)
{
    if (!FileExistsNoWildcard(fileName))
        return fileName;
    const QString extension = ExtractExtNoDot(fileName);
    if (IsSvgExtension(extension))
        return PrepareSvgForDisplay(fileName, messages);
    return IsGearExtension(extension) ? fileName
                                      : ConvertDrawingForImport(fileName, displayName, messages, hasHotspots);
}

bool ImportDrawingFileEx(TArvDbs& dbs, const TDrawingKey& drawing, const QString& fileName,
                         QStringList* messages, bool hasHotspots)
{
    if (!SafeFileExists(fileName)) {
        Report(messages, WideFormat(TranslateText("!!Kann Datei %s nicht finden"), {fileName}));
        return false;
    }
    const std::optional<QString> prepared =
        PrepareDrawingFile(fileName, drawing.number + "/" + drawing.version, messages, hasHotspots);
    if (!prepared)
        return false;
    const QScopeGuard cleanUp([&] {
        if (*prepared != fileName)
            ForceDeleteFile(*prepared, true);
    });
    return dbs.ImportPoolImage(drawing, *prepared, messages);
}

static TEmbeddedHotspotReader& EmbeddedHotspotReader()
{
    static TEmbeddedHotspotReader reader;
    return reader;
}

void RegisterEmbeddedHotspotReader(TEmbeddedHotspotReader reader)
{
    EmbeddedHotspotReader() = std::move(reader);
}

THotSpotLinksArray ReadHotspotsOfDrawing(const TArvConfig& config, const QString& fileName)
{
    THotSpotLinksArray links;
    if (EmbeddedHotspotReader() && IsGearExtension(ExtractExtNoDot(fileName))) {
        TMapStrToStr properties;
        ReadXvlSecuritySettings(config, properties);
        EmbeddedHotspotReader()(fileName, links, ReadXvlLinkFieldSettings(config), properties);
    } else {
        ReadSenFile(SenFileName(fileName), links);
    }
    return links;
}
