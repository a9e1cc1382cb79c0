/*
 * Moves icons and drawings from the catalogue to files the user names, and picture files into
 * temporary bitmaps. An export reads the stored bytes, recognises their format, proposes a name in
 * a save dialog and then writes the bytes unchanged or converts them. Icons in JPEG, GIF or PNG
 * take a short route with a single file filter; the rest go the general way, where the chosen
 * extension can ask for another format. One table links formats, filters and extensions for both
 * routes.
 */
#include "editing/picture_transfer.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/picture_import.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "pictures/drawing_picture.h"

#include <QFileInfo>

namespace {

struct TFileKind
{
    TPictureFormat format;
    TExportFormat exportFormat;
    QString filter;
    QStringList extensions;  // the usual one first
};

// The order counts: a position here is also the index of the filter in the general dialog, where
// the filter for all files comes behind the last.
const QList<TFileKind> fileKinds = {
    {TPictureFormat::Tiff,
     TExportFormat::TiffGroup4,
     "!!TIFF-Dateien(*.tiff, *.tif)|*.tif;*.tiff",
     {"tif", "tiff"}},
    {TPictureFormat::Bmp, TExportFormat::Bmp, "!!Bitmap-Dateien(*.bmp)|*.bmp", {"bmp"}},
    {TPictureFormat::Jpeg, TExportFormat::Jpeg, "!!JPG-Dateien(*.jpg, *.jpeg)|*.jpg;*.jpeg", {"jpg", "jpeg"}},
    {TPictureFormat::Gif, TExportFormat::Gif, "!!GIF-Dateien (*.gif)|*.gif", {"gif"}},
    {TPictureFormat::Pcx, TExportFormat::Pcx, "!!PCX-Dateien (*.pcx)|*.pcx", {"pcx"}},
    {TPictureFormat::Png, TExportFormat::Png, "!!PNG-Dateien (*.png)|*.png", {"png"}},
};

const TFileKind* KindOfFormat(TPictureFormat format)
{
    const auto found = std::ranges::find(fileKinds, format, &TFileKind::format);
    return found == fileKinds.end() ? nullptr : &*found;
}

const TFileKind* KindOfName(const QString& fileName)
{
    const auto found = std::ranges::find_if(fileKinds, [&](const TFileKind& kind) {
        return kind.extensions.contains(ExtractExtNoDot(fileName), Qt::CaseInsensitive);
    });
    return found == fileKinds.end() ? nullptr : &*found;
}

QString AllFilters()
{
    QStringList filters;
    for (const TFileKind& kind : fileKinds)
        filters += TranslateText(kind.filter);
    filters += TranslateText("!!Alle Dateien(*.*)|*.*");
    return filters.join(u'|');
}

void ProposeName(TFileRequest& request, const TDrawingKey& key, const QString& extension)
{
    // A number plan.tif with version 2 and extension png is proposed as plan_2.png. An empty
    // number becomes picture, and an empty extension adds no dot.
    QString name = TrimWide(ExtractFileNameWithoutExt(ReplaceInvalidFileNameChars(key.number), false));
    if (name.isEmpty())
        name = "picture";
    if (const QString version = TrimWide(key.version); !version.isEmpty())
        name += u'_' + ReplaceInvalidFileNameChars(version);
    request.fileName = extension.isEmpty() ? name : QString(name + u'.' + extension);
    request.defaultExtension = extension;
}

std::optional<QByteArray> ReadIcon(TArvDbs& dbs, const QString& icon)
{
    return dbs.ReadBlob(ICONS, {{ICONS::I_ICON, icon}}, ICONS::I_DATA, true);
}

}  // namespace

bool ExportIcon(const TFileRequest& request, TArvDbs& dbs, const QString& icon)
{
    bool needsGeneralRoute = true;
    const bool isWritten = ExportIconDirect(request, dbs, icon, needsGeneralRoute);
    // The direct route asks for the general one before it shows a dialog, so the user does not get
    // two.
    return needsGeneralRoute ? ExportPictureDialog(request, dbs, {icon}, true) : isWritten;
}

bool ExportIconDirect(TFileRequest request, TArvDbs& dbs, const QString& icon, bool& needsGeneralRoute)
{
    const QByteArray bytes = ReadIcon(dbs, icon).value_or(QByteArray());
    const TPictureFormat format = FindPictureFormat(bytes);
    needsGeneralRoute =
        format != TPictureFormat::Jpeg && format != TPictureFormat::Gif && format != TPictureFormat::Png;
    if (needsGeneralRoute)
        return false;
    // Not null, as the three formats that get here are in the table.
    const TFileKind& kind = *KindOfFormat(format);
    request.filter = TranslateText(kind.filter);
    request.filterIndex = 0;
    ProposeName(request, {icon}, kind.extensions.first());
    const std::optional<QString> fileName = ShowSaveFileDialog(request);
    if (fileName)
        WriteTextToFile(*fileName, bytes);
    return fileName.has_value();
}

bool ExportPictureDialog(TFileRequest request, TArvDbs& dbs, const TDrawingKey& key, bool isIcon)
{
    const std::optional<QByteArray> bytes = isIcon ? ReadIcon(dbs, key.number) : dbs.ReadPoolImage(key);
    if (!bytes)
        return false;
    // Vector drawings, and what cannot be read, go out as they are.
    TDrawingPicture picture;
    const TFileKind* stored = KindOfFormat(FindPictureFormat(*bytes));
    // A picture that cannot be decoded counts as one of unknown format, so it is not converted
    // later.
    if (stored && !picture.LoadFromBytes(*bytes))
        stored = nullptr;
    const TFileKind* proposed = stored ? stored : KindOfName(key.number);
    request.filter = AllFilters();
    // A stored PNG gives 5; when neither bytes nor number tell a kind, it is 6, the filter for all
    // files.
    request.filterIndex = int(proposed ? proposed - fileKinds.data() : fileKinds.size());
    ProposeName(request, key, stored ? stored->extensions.first() : ExtractExtNoDot(key.number).toLower());

    const std::optional<QString> fileName = ShowSaveFileDialog(request);
    if (!fileName)
        return false;
    // Converts only between two different known kinds. A stored TIFF saved as x.png is converted;
    // as x.tiff or x.abc it keeps its bytes. Comparing pointers is enough, since both point into
    // the one table.
    if (const TFileKind* wanted = KindOfName(*fileName); stored && wanted && wanted != stored) {
        picture.SetExportFormat(wanted->exportFormat);
        picture.ExportToFile(*fileName);
    } else {
        WriteTextToFile(*fileName, *bytes);
    }
    if (!isIcon)
        dbs.ExportLinks(key, ExtractFileNameWithoutExt(*fileName, false) + ".SEN");
    return true;
}

bool ImportPictureToBitmap(const QString& fileName, QString& convertedFile, bool iconSize,
                           QStringList* problems)
{
    // True does not promise a converted file here: the caller has to look at convertedFile.
    if (!SafeFileExists(fileName))
        return true;
    const QFileInfo target(MakeTempFileName("BMP"));
    // Only folder and base name come from the temporary name; the file to use and delete is the
    // one returned.
    convertedFile =
        ImportPicture(fileName, {target.path(), target.baseName()}, {.iconSize = iconSize}, problems);
    if (convertedFile.isEmpty() && !problems)
        ShowErrorMessage("!!Die Datei konnte nicht in das interne Format gewandelt werden.");
    return !convertedFile.isEmpty();
}
