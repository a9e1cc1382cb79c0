#include "viewer/configured_pictures.h"

#include "configuration/config.h"
#include "foundation/files/paths.h"
#include "interface/style/named_pictures.h"

#include <QImageReader>

QPixmap ReadPicture(const TArvConfig& config, const TPathKey& key)
{
    const QString file = config.Read(key);
    if (file.isEmpty())
        return {};
    QImageReader reader(ToDiskPath(file));
    reader.setDecideFormatFromContent(true);
    return QPixmap::fromImageReader(&reader);
}

QIcon ReadButtonPicture(const TArvConfig& config, const TPathKey& key, const QString& builtInName)
{
    const QPixmap picture = ReadPicture(config, key);
    return picture.isNull() ? GetNamedPicture(builtInName) : QIcon(picture);
}
