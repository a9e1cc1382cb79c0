/*
 * Loads a configured picture with Qt first and with the program's own codecs second; failures give
 * a null picture, which ReadButtonPicture replaces with a built-in one.
 */
#include "viewer/configured_pictures.h"

#include "configuration/config.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "interface/style/named_pictures.h"
#include "pictures/picture_codecs.h"

#include <QImageReader>

QPixmap ReadPicture(const TArvConfig& config, const TPathKey& key)
{
    const QString file = config.Read(key);
    if (file.isEmpty())
        return {};
    QImageReader reader(ToDiskPath(file));
    // The content decides, so a wrong extension does no harm.
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    const QPixmap picture = QPixmap::fromImageReader(&reader);
    // A missing file ends here without a log entry; only one that exists and that Qt can't decode
    // goes on to the second attempt.
    if (!picture.isNull() || !SafeFileExists(file))
        return picture;
    try {
        return QPixmap::fromImage(
            ReadPicture(TSourceFile(file).readAll()).image);  // PCX or TIFF, for example
    } catch (const NqException& error) {
        LogFailure(error);
        return {};
    }
}

QIcon ReadButtonPicture(const TArvConfig& config, const TPathKey& key, const QString& builtInName)
{
    const QPixmap picture = ReadPicture(config, key);
    return picture.isNull() ? GetNamedPicture(builtInName) : QIcon(picture);
}
