// Picture files on their way into a catalogue: in a format that HTML can show, and not too large.
#pragma once

#include <QSize>
#include <QStringList>

// Where a converted picture goes. The extension is added; a name that would leave the folder is refused.
struct TPictureTarget
{
    QString folder;
    QString baseName;
};

// Converting. These give the name of the file that they have written, and an empty one when they fail; an
// older file of that name then stays.
QString IconToBmpFile(const QString& iconFile, const TPictureTarget& target, bool transparent);
// GIF, PNG and JPEG files keep their format, and all others become PNG files.
QString ConvertToWebPicture(const QString& source, const TPictureTarget& target, bool transparent);
// The same; a GIF or PNG file also gains the transparency of its background, or loses all.
QString MakeWebPictureTransparent(const QString& source, const TPictureTarget& target, bool transparent);

// Resizes into a file of the same format. With keepInside, nothing is written for a picture that fits.
bool ConvertPictureFile(const QString& source, const QString& target, QSize size, bool keepInside);

struct TImportOptions
{
    bool transparent = true;
    bool preShrink = false;  // to 16 × 16
    bool iconSize = false;   // at most 64 × 64, instead of 1300 × 1000
};

// As ConvertToWebPicture, and reduced. When it fails, the messages tell the user so.
QString ImportPicture(const QString& source, const TPictureTarget& target, const TImportOptions& options,
                      QStringList* messages = nullptr);
