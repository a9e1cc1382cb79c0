/*
 * Makes an icon of a language library's flag, scaled as it is read to fit 24 by 15 units times the
 * pixel ratio.
 */
#include "frame/language_flag.h"

#include "foundation/text/language_libraries.h"
#include "interface/style/looks.h"

#include <QBuffer>
#include <QImageReader>

QIcon FlagOfLibrary(const TNqLPluginManager& languages, const QString& code, double pixelRatio)
{
    QByteArray picture = languages.GetFlagBitmap(code);
    QBuffer bytes(&picture);
    QImageReader reader(&bytes);
    // The proportions are kept: a picture of 60 by 30 in a box of 24 by 15 becomes 24 by 12.
    reader.setScaledSize(
        reader.size().scaled(QSize(Scaled(24), Scaled(15)) * pixelRatio, Qt::KeepAspectRatio));
    return QPixmap::fromImageReader(&reader);
}
